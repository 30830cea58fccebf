#pragma once

#include "Framework/FWK_FactoryTable.h"

namespace GUI {
class ComboLineCtrlC;
class ModelC;
}  // namespace GUI

namespace FWK {

/** Makes one kind of combo line. */
class ComboLineFactoryI {
public:
    ComboLineFactoryI(const ComboLineFactoryI&) = delete;
    ComboLineFactoryI& operator=(const ComboLineFactoryI&) = delete;
    virtual ~ComboLineFactoryI() = default;

    /** Name of the line where the user chooses lines. */
    virtual unsigned short GetNameTok() const { return m_unNameTok; }

    unsigned long GetApplId() const { return m_ulApplId; }

    /** The line belongs to the caller until a dialog takes it. */
    virtual GUI::ComboLineCtrlC* Create() const = 0;

protected:
    ComboLineFactoryI(unsigned short nameTok, unsigned long applId) : m_unNameTok(nameTok), m_ulApplId(applId)
    {
    }

private:
    unsigned short m_unNameTok;
    unsigned long m_ulApplId;
};

/** All combo lines by number. Each application has numbers of its own; the first factory serves. */
class ComboLineFactoryContainerC {
public:
    static ComboLineFactoryContainerC* Instance();

    /** Destroys the registry, not the factories. */
    static void Cleanup();

    /** False when the number is taken. */
    bool RegisterFactory(unsigned short lineId, ComboLineFactoryI* factory, unsigned long applId);

    /** False when the number is not registered; true also without a registry. */
    static bool UnRegisterFactory(unsigned short lineId, unsigned long applId);

    /** Null when nobody registered the number. */
    ComboLineFactoryI* GetFactory(unsigned short lineId, unsigned long applId = 0) const;

    /** Null when the number is unknown or the line does not take the model. The line belongs to the caller.
     */
    GUI::ComboLineCtrlC* CreateComboLineCtrl(unsigned short lineId, GUI::ModelC* model = nullptr,
                                             unsigned long applId = 0) const;

private:
    FactoryTableC<ComboLineFactoryI> m_oFactories;
};

/** Registers a line class for as long as the object lives. */
template <class Line, unsigned short lineId, unsigned short nameTok, unsigned long applId = 0>
class ComboLineFactoryC : public ComboLineFactoryI {
public:
    ComboLineFactoryC()
        : ComboLineFactoryI(nameTok, applId),
          m_bRegistered(ComboLineFactoryContainerC::Instance()->RegisterFactory(lineId, this, applId))
    {
    }

    ~ComboLineFactoryC() override
    {
        if (m_bRegistered) {
            ComboLineFactoryContainerC::UnRegisterFactory(lineId, applId);
        }
    }

    GUI::ComboLineCtrlC* Create() const override { return new Line; }

private:
    bool m_bRegistered;
};

/** For a class that serves several lines: it is built with the number of the line. */
template <class Line, unsigned short lineId, unsigned short nameTok, unsigned long applId = 0>
class TypedComboLineFactoryC : public ComboLineFactoryC<Line, lineId, nameTok, applId> {
public:
    GUI::ComboLineCtrlC* Create() const override { return new Line(lineId); }
};

}  // namespace FWK
