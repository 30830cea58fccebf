#pragma once

#include "Interfaces/DeviceLines.h"

#include "Framework/FWK_ControllerFactory.h"
#include "Interfaces/FWK_EditPortDeviceCtrl.h"
#include "Settings/FWK_ConfigController.h"
#include "Settings/FWK_Form.h"

namespace FWK {

/** One item of a configuration set. */
template <class Item>
class ItemModelC : public ConfigModelC {
public:
    bool LoadConfigData() { return m_oItem.get(GetConfigSetProxy()) == RC_OK; }
    bool StoreConfigData()
    {
        return m_oItem.checkConsistency(GetConfigSetProxy()) == RC_OK &&
               m_oItem.activate(GetConfigSetProxy(), true) == RC_OK;
    }

    Item m_oItem;
};

/** The page of an interface that is either off or has a port. All its other lines wait until it is on. */
template <class Model>
class PortPageC : public DevicePageC<Model> {
public:
    explicit PortPageC(Model* model) : DevicePageC<Model>(model) { m_oPort.SetModel(model); }

    bool IsUsed() const { return m_poUse->GetComboBoxInputCtrl()->GetSelectedId() == 1; }
    /** Puts the chosen device on the port; true when there is nothing to do. */
    bool ActivatePort() { return !IsUsed() || m_oPort.ActivateSelectedPort(); }

protected:
    template <class Get, class Set>
    GUI::ComboLineCtrlC* AddUse(unsigned short label, Get get, Set set)
    {
        m_poUse = this->AddYesNo(label, get, set);
        this->InsertEmptyLineHalf();
        return m_poUse;
    }

    template <class Get, class Set>
    void AddPort(EditPortDeviceCtrlC::InterfaceT interface, DevicesModelC::DMC_DeviceMgntConfig purpose,
                 unsigned long kinds, Get get, Set set)
    {
        m_oPort.HideNotAvailableItems(true);
        m_oPort.EnableF4OnParent(purpose, true);
        m_oPort.EnableF5OnParent(purpose, true);
        m_oPort.SetInterfaceConfigID(interface);
        m_oPort.SetPortType(kinds);
        m_oPort.AddToDialog(this);
        this->InsertEmptyLineHalf();
        this->AddField([this, get] { m_oPort.SetPort(std::invoke(get, this->model())); },
                       [this, set] { std::invoke(set, this->model(), m_oPort.GetPort()); });
    }

    void ShowStates() override
    {
        DevicePageC<Model>::ShowStates();
        m_oPort.SetCtrlState(StateIf(IsUsed()));
    }

    /** Can be edited only while the interface is on. */
    GUI::ComboLineCtrlC* Waiting(GUI::ComboLineCtrlC* line)
    {
        this->EnableBy(m_poUse, line);
        return line;
    }

    EditPortDeviceCtrlC m_oPort;

private:
    GUI::ComboLineCtrlC* m_poUse = nullptr;
};

/** Registers such a page. There is none on an instrument without a port for it. */
template <class Controller, unsigned long controllerId, EditPortDeviceCtrlC::InterfaceT interface>
class PortPageFactoryC : public ControllerFactoryC<Controller, controllerId> {
public:
    GUI::ControllerC* Create(GUI::ControllerC* parent) const override
    {
        return EditPortDeviceCtrlC::HasPortFor(interface)
                   ? ControllerFactoryC<Controller, controllerId>::Create(parent)
                   : nullptr;
    }
};

/** Takes the settings of such a page once its port is ready. */
template <class Page, class Model>
class PortPageControllerC : public ConfigModelPageC<Model> {
public:
    PortPageControllerC() : m_poPage(new Page(&this->model())) { this->AddDialog(0, m_poPage, true); }

    bool Accept() override
    {
        // ActivatePort tells the user when the port is refused.
        return TakeOver(*m_poPage) && m_poPage->ActivatePort() && ConfigModelPageC<Model>::Accept();
    }

protected:
    Page* m_poPage;
};

}  // namespace FWK
