#include "Coding/FWK_CodelistComboLine.h"

#include "Coding/FWK_CodelistManagement.h"
#include "Framework/FWK_ComboLineFactory.h"
#include "Framework/FWK_LineIds.h"
#include "Jobs/FWK_DatabaseListIterator.h"

#include "GUI_TableDialog.h"
#include "Tokens/common.h"

namespace FWK {

namespace {

constexpr long CTL_TABLE = 0;

const ComboLineFactoryC<CodelistComboLineC, LINE_CODELIST, CODELIST_LINE_TOK> s_codelistLine;

}  // namespace

CodelistComboBoxC::CodelistComboBoxC() : m_oObserver(this, &CodelistComboBoxC::OnCodelistManagementClosed) {}

DatabaseListIteratorC& CodelistComboBoxC::codelists()
{
    return static_cast<DatabaseListIteratorC&>(*GetIterator());
}

ODM::DbDatabaseInfoC* CodelistComboBoxC::GetSelectedDbInfo() { return codelists().GetDbDatabaseInfo(); }

void CodelistComboBoxC::SetInitCodelist(const ODM::DbDatabaseInfoC* info, AppSystemInfoC::eDevicesT device)
{
    SetDevice(device);
    m_osInitCodelist = info ? info->GetJobName() : StringC();
    InitIterator(&codelists());
}

void CodelistComboBoxC::SetDevice(AppSystemInfoC::eDevicesT device)
{
    m_eDevice = device;
    codelists().SetDevice(device);
    codelists().Refresh();
}

GUI::ListIteratorC* CodelistComboBoxC::CreateIterator()
{
    m_oObserver.Attach(CodelistManagementControllerC::GetCodelistManagementSubject());
    return new DatabaseListIteratorC(m_eDevice, ODM::DbJobC::JK_Codelist, ODM::DbJobC::JSK_Ordinary);
}

void CodelistComboBoxC::InitIterator(GUI::ListIteratorC* iterator)
{
    const StringC name =
        m_osInitCodelist ? *m_osInitCodelist : CodelistManagementControllerC::GetCurrentCodelistName();
    if (name.IsEmpty() || !iterator->Search(name))
        iterator->Reset();
}

GUI::TableDialogC* CodelistComboBoxC::OpenTable(unsigned short)
{
    auto* table = new CodelistManagementControllerC(nullptr, true);
    auto* codelist = static_cast<CodelistModelC*>(table->GetModel());
    codelist->SetDbInfo(GetSelectedDbInfo());
    codelist->SetDevice(m_eDevice);
    AddController(CTL_TABLE, table, true);
    return static_cast<GUI::TableDialogC*>(table->GetDialog(0));
}

/** Any table of codelists may have changed what there is to choose from; the table that this choice has
 * opened may also have changed the choice. */
void CodelistComboBoxC::OnCodelistManagementClosed(unsigned short, unsigned long)
{
    // The chosen codelist may have been renamed.
    codelists().Refresh();
    StringC chosen = codelists().GetElementStr();
    if (const auto* table = GetController(CTL_TABLE); table && table->GetModel()->IsModified()) {
        chosen = static_cast<const CodelistModelC*>(table->GetModel())->GetDisplayName();
        // The choice made in the table is taken over only once: when another table closes later, it may be
        // outdated.
        table->GetModel()->Modified(false);
    }
    if (!SetSelectedStr(chosen, false)) {
        codelists().Reset();
        SetSelectedStr(codelists().GetElementStr(), false);
    }
}

bool CodelistComboBoxC::ValidateActivate()
{
    return CodelistManagementControllerC::CheckCompatibility(GetSelectedDbInfo(), m_eDevice, true);
}

bool CodelistComboBoxC::Activate()
{
    CodelistModelC chosen;
    chosen.SetDbInfo(GetSelectedDbInfo());
    chosen.SetDevice(m_eDevice);
    CodelistManagementControllerC::ActivateCodelist(&chosen, true, m_bNoImport);
    return true;
}

CodelistComboLineC::CodelistComboLineC()
{
    SetInputCtrl(new CodelistComboBoxC, GUI::IC_ComboBoxDyn);
    GetTextCtrl()->SetTextTok(CODELIST_LINE_TOK);
}

}  // namespace FWK
