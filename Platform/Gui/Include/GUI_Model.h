#pragma once

#include "UTL_RefCounter.h"

namespace GUI {

/** The data on which controllers and dialogs work. A model counts its holders, and is deleted when the last
 * one lets go. */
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

    /** Null lets go of the model. An override may refuse the new model and answer false. */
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
