/*
 * Shows interfaces as a table with the port and device of each, and brings the cells up to date
 * after a page opened from it closes. The dialog sets up the columns and remembers the selected
 * row between visits; the controller fills the rows and updates the function keys through
 * OnMarked. The interface id is also the row id, so the ids in m_vIds are enough to refresh the
 * rows.
 */
#include "Interfaces/FWK_Interfaces.h"

#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_Records.h"

#include "CPI_Archive.h"
#include "CPI_Properties.h"
#include "Tokens/Interfaces.h"
#include "UTL_Log.h"

namespace FWK {

namespace {

constexpr unsigned long VERSION = 1;

}  // namespace

InterfacesDialogC::InterfacesDialogC(GUI::FunctionKeyI& controller, DlgT kind)
    : ListPageC(controller, new GUI::ListMultiColCtrlC), m_eKind(kind)
{
    using ViewT = GUI::ListConfigColsC;
    SetCaptionTok(CONFIG_CAPTION_TOK);
    SetTitleTok(INTERFACES_TITLE_TOK);
    SetHelpTok(CPI::HasProperty(CPI::PROP_JOBS_AND_EXPORT_ONLY) ? REDUCED_INTERFACES_HELP_TOK
                                                                : INTERFACES_HELP_TOK);
    GetTable()->AddColTok(T_CONF_INTERFACE_TOK, 0, colInterface);
    GetTable()->AddColTok(P_PORT_TOK, 0, colPort);
    GetTable()->AddColTok(P_DEVICE_TOK, 0, colDevice);
    // All three columns exist in the table; the view decides which are shown and in what order.
    // DLG_PORTS gives port, interface, device, and DLG_INTERFACES gives interface, port, device.
    ViewT view;
    if (kind == DLG_PORTS)
        view.AddCol(ViewT::CW_7, ViewT::AL_LEFT, colPort);
    view.AddCol(ViewT::CW_12, ViewT::AL_LEFT, colInterface);
    if (kind == DLG_INTERFACES)
        view.AddCol(ViewT::CW_7, ViewT::AL_LEFT, colPort);
    view.AddCol(ViewT::CW_AUTO, ViewT::AL_RIGHT, colDevice);
    GetTable()->AddColConfig(view, true);
    GetTable()->SetConfig(0);
}

unsigned long InterfacesDialogC::record() const
{
    // Two records keep the remembered row of the interface list apart from that of the other
    // kinds, which share one.
    return m_eKind == DLG_INTERFACES ? TMP_INTERFACES_ROW : TMP_INTERFACES_ROW_OTHER;
}

void InterfacesDialogC::OnDialogActivated()
{
    CPI::TemporaryArchiveC archive(0, record());
    unsigned short row = 0;
    if (ReadRecord(archive, VERSION, row)) {
        GetTable()->SetSelectedId(row);
        // Calls the handler directly, so the function keys fit the restored row. OnMarked has to
        // be set before the dialog is activated.
        OnMarked();
    }
    ListPageC::OnDialogActivated();
}

void InterfacesDialogC::OnDialogClosed(long code)
{
    // Leaving in another way keeps the row remembered earlier.
    if (code == EC_KEY_CONT) {
        CPI::TemporaryArchiveC archive(0, record());
        UTL_CHECK(WriteRecord(archive, VERSION, GetTable()->GetSelectedId()));
    }
    ListPageC::OnDialogClosed(code);
}

InterfacesControllerC::InterfacesControllerC() : m_poDialog(new InterfacesDialogC(*this))
{
    SetModel(new ConfigModelC);
    AddDialog(0, m_poDialog, true);
    m_poDialog->OnMarked = [this] { UpdateFunctionKeys(); };
}

void InterfacesControllerC::OnActiveControllerClosed(long id, long)
{
    // Interfaces can share a port: what was changed for one shows in others, too.
    for (const short interface : m_vIds)
        RefreshInterface(interface);
    UpdateFunctionKeys();
    DestroyController(id);
}

bool InterfacesControllerC::AddInterface(short id)
{
    const bool added = m_poDialog->GetTable()->AddRow(static_cast<unsigned short>(id));
    m_vIds.push_back(id);
    // The row has to exist first, because this writes into the cells of the row with that id.
    RefreshInterface(id);
    return added;
}

bool InterfacesControllerC::InsertInterface(short before, short id)
{
    GUI::ListMultiColCtrlC& table = *m_poDialog->GetTable();
    const bool added = table.InsertItem(*table.CreateRow(), static_cast<unsigned short>(before),
                                        static_cast<unsigned short>(id));
    // m_vIds keeps the order of adding, not that of the rows; it only serves to refresh them.
    m_vIds.push_back(id);
    RefreshInterface(id);
    return added;
}

bool InterfacesControllerC::RemoveInterface(short id)
{
    std::erase(m_vIds, id);
    return m_poDialog->GetTable()->RemoveItem(static_cast<unsigned short>(id));
}

void InterfacesControllerC::RefreshInterface(short id)
{
    // The cast below would turn -1 into row 65535.
    if (id < 0)
        return;
    StringC interface, port, device;
    GetInterfaceTexts(id, interface, port, device);
    const auto row = static_cast<unsigned short>(id);
    m_poDialog->GetTable()->SetCellStr(InterfacesDialogC::colInterface, row, interface);
    m_poDialog->GetTable()->SetCellStr(InterfacesDialogC::colPort, row, port);
    m_poDialog->GetTable()->SetCellStr(InterfacesDialogC::colDevice, row, device);
}

short InterfacesControllerC::GetSelectedInterface() const
{
    return static_cast<short>(m_poDialog->GetTable()->GetSelectedId());
}

}  // namespace FWK
