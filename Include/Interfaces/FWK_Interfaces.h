#pragma once

#include "Framework/FWK_ListPage.h"
#include "Settings/FWK_ConfigController.h"

namespace FWK {

/** The ways in which the instrument exchanges data: each with the port and the device that it uses. */
class InterfacesDialogC : public ListPageC {
public:
    enum ColT { colInterface, colPort, colDevice };
    /** The page of the interfaces, or one that begins with the ports. */
    enum DlgT { DLG_INTERFACES = 0, DLG_PORTS = 1 };

    explicit InterfacesDialogC(GUI::FunctionKeyI& controller, DlgT kind = DLG_INTERFACES);

    /** The row that was last left with CONT is selected again. */
    void OnDialogActivated() override;
    void OnDialogClosed(long code) override;

private:
    unsigned long record() const;

    DlgT m_eKind;
};

/** A page of interfaces. A derived page adds them when it begins, and knows what stands in their rows. */
class InterfacesControllerC : public OBS::CommandC, public ConfigControllerC {
public:
    InterfacesControllerC();

    void OnActiveControllerClosed(long id, long code) override;

    OBS::SubjectC* GetListCtrlSubject() const { return m_poDialog->GetTable()->GetSubject(); }

protected:
    /** Interfaces have ids from 0 on. */
    bool AddInterface(short id);
    bool InsertInterface(short before, short id);
    bool RemoveInterface(short id);
    void RefreshInterface(short id);
    /** -1 while none is selected. */
    short GetSelectedInterface() const;

    virtual void GetInterfaceTexts(short id, StringC& interface, StringC& port, StringC& device) = 0;
    virtual void UpdateFunctionKeys() {}

private:
    InterfacesDialogC* m_poDialog;
    std::vector<short> m_vIds;
};

}  // namespace FWK
