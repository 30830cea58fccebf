#pragma once

#include "Framework/FWK_FactoryTable.h"

#include "GUI_Controller.h"

namespace FWK {

/** Makes one kind of controller. */
class ControllerFactoryI {
public:
    ControllerFactoryI(const ControllerFactoryI&) = delete;
    ControllerFactoryI& operator=(const ControllerFactoryI&) = delete;
    virtual ~ControllerFactoryI() = default;

    /** The controller belongs to the caller until a host takes it. The parent may be null. */
    virtual GUI::ControllerC* Create(GUI::ControllerC* parent) const = 0;

protected:
    ControllerFactoryI() = default;
};

/** All controllers that others open by number. Each application has numbers of its own; the first factory
 * serves. */
class ControllerFactoryContainerC {
public:
    static ControllerFactoryContainerC* Instance();

    /** Destroys the registry, not the factories. */
    static void Cleanup();

    /** False when the number is taken. */
    bool RegisterFactory(unsigned long controllerId, ControllerFactoryI* factory, unsigned long applId);

    /** False when the number is not registered; true also without a registry. */
    static bool UnRegisterFactory(unsigned long controllerId, unsigned long applId);

    /** Null when nobody registered the number. */
    ControllerFactoryI* GetFactory(unsigned long controllerId, unsigned long applId = 0) const;

    /** Null when nobody registered the number. The controller has it as its type and belongs to the caller.
     */
    GUI::ControllerC* CreateController(unsigned long controllerId, unsigned long applId = 0,
                                       GUI::ControllerC* parent = nullptr) const;

private:
    FactoryTableC<ControllerFactoryI> m_oFactories;
};

/** Registers a controller class for as long as the object lives. */
template <class Controller, unsigned long controllerId, unsigned long applId = 0>
class ControllerFactoryC : public ControllerFactoryI {
public:
    ControllerFactoryC()
        : m_bRegistered(ControllerFactoryContainerC::Instance()->RegisterFactory(controllerId, this, applId))
    {
    }

    ~ControllerFactoryC() override
    {
        if (m_bRegistered)
            ControllerFactoryContainerC::UnRegisterFactory(controllerId, applId);
    }

    GUI::ControllerC* Create(GUI::ControllerC* parent) const override
    {
        auto* controller = new Controller;
        if (parent)
            controller->SetParent(parent);
        return controller;
    }

private:
    bool m_bRegistered;
};

}  // namespace FWK
