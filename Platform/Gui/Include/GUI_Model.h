#pragma once

#include "UTL_RefCounter.h"

namespace GUI {

/** What controllers and dialogs work on; counted, it goes with its last holder. */
class ModelC : public UTL::RefCounterC {
public:
    /** Nothing clears the mark by itself. */
    void Modified(bool modified = true) { m_bModified = modified; }
    bool IsModified() const { return m_bModified; }

private:
    bool m_bModified = false;
};

/** Holds a model. Copies share it. */
class ModelHandlerC {
public:
    virtual ~ModelHandlerC() = default;

    /** Null lets go. An override may refuse the model and answer false. */
    virtual bool SetModel(ModelC* model)
    {
        m_spModel = UTL::RefPtrC<ModelC>(model);
        return true;
    }
    ModelC* GetModel() const { return m_spModel.get(); }

private:
    UTL::RefPtrC<ModelC> m_spModel;
};

}  // namespace GUI
