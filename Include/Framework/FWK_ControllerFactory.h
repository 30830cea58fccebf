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
    /** The parameter is the number of the controller, as in the other factories. It is not kept: the registry
     * has it. */
    explicit ControllerFactoryI(unsigned long = 0) {}
};

/** The factories of all controllers that other rooms open by number. Each application has numbers of its own.
 * When a number is registered twice, the first factory stays. A stand-in (RANK_STAND_IN) may be registered
 * beside it, and serves while there is no other. */
class ControllerFactoryContainerC {
public:
    static ControllerFactoryContainerC* Instance();

    /** Destroys the registry, not the factories. */
    static void Cleanup();

    /** False when the number is taken. */
    bool RegisterFactory(unsigned long controllerId, ControllerFactoryI* factory, unsigned long applId,
                         RankT rank = RANK_OWN);

    /** False when the number is not registered; true also without a registry. */
    static bool UnRegisterFactory(unsigned long controllerId, unsigned long applId, RankT rank = RANK_OWN);

    /** Null when nobody registered the number. */
    ControllerFactoryI* GetFactory(unsigned long controllerId, unsigned long applId = 0) const;

    /** Null when nobody registered the number. The controller gets the number as its type and belongs to the
     * caller. */
    GUI::ControllerC* CreateController(unsigned long controllerId, unsigned long applId = 0,
                                       GUI::ControllerC* parent = nullptr) const;

private:
    FactoryTableC<ControllerFactoryI> m_oFactories;
};

/** A factory that stands in the registry for as long as it lives, unless its number was taken. */
template <unsigned long controllerId, unsigned long applId = 0, RankT rank = RANK_OWN>
class RegisteredControllerFactoryC : public ControllerFactoryI {
public:
    ~RegisteredControllerFactoryC() override
    {
        if (m_bRegistered)
            ControllerFactoryContainerC::UnRegisterFactory(controllerId, applId, rank);
    }

protected:
    RegisteredControllerFactoryC()
        : m_bRegistered(
              ControllerFactoryContainerC::Instance()->RegisterFactory(controllerId, this, applId, rank))
    {
    }

private:
    bool m_bRegistered;
};

/** Registers a controller class. */
template <class Controller, unsigned long controllerId, unsigned long applId = 0, RankT rank = RANK_OWN>
class ControllerFactoryC : public RegisteredControllerFactoryC<controllerId, applId, rank> {
public:
    GUI::ControllerC* Create(GUI::ControllerC* parent) const override
    {
        auto* controller = new Controller;
        if (parent)
            controller->SetParent(parent);
        return controller;
    }
};

/** A page that the instrument opens while no add-on brings it. */
template <class Controller, unsigned long controllerId>
using StandInControllerFactoryC = ControllerFactoryC<Controller, controllerId, 0, RANK_STAND_IN>;

/** Registers a page that works on the model of the page that opens it, its parent. */
template <class Controller, class Model, unsigned long controllerId>
class PageOfModelFactoryC : public RegisteredControllerFactoryC<controllerId> {
public:
    GUI::ControllerC* Create(GUI::ControllerC* parent) const override
    {
        return parent ? new Controller(static_cast<Model*>(parent->GetModel())) : nullptr;
    }
};

}  // namespace FWK
