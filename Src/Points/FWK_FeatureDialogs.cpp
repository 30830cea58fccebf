/*
 * Provides two modal dialogs: one asks for the id of a new line or area, the other lets the user
 * choose an existing one from a list. The first closes with EC_KEY_CONT only when IsNewFeatureId
 * accepts the id. In the second, accepting a row does the same as F1, and GetSelectedFeatureRef
 * gives the feature on which the list stands.
 */
#include "Points/FWK_FeatureDialogs.h"

#include "Points/FWK_DMRecords.h"
#include "Points/FWK_DataManagementLists.h"

#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Settings/FWK_NewComboLine.h"

#include "Tokens/Points.h"

namespace FWK {

bool IsNewFeatureId(const StringC& id, DMFeatureTypeT type, const ODM::DbDatabaseC* job)
{
    if (id.IsEmpty()) {
        ShowMessage(MsgDefC(MSG_NR_NO_PARAMETER_ENTERED, 0,
                            StringC(0, type == DMF_Areas ? AREA_ID_TOK : LINE_ID_TOK)));
        return false;
    }
    // The type is not part of the search; it only chooses the word in the message above.
    return DBCommonFunctionsC::CheckIfFeatureExistsRef(id, job, true).IsNull();
}

DMFeatureNameModalDialogC::DMFeatureNameModalDialogC(DMFeatureTypeT type, ODM::DbDatabaseC* job)
    : m_eType(type), m_poJob(job),
      m_poName(NewComboLine(GUI::IC_String, type == DMF_Areas ? AREA_ID_TOK : LINE_ID_TOK))
{
    SetTitleTok(type == DMF_Areas ? NEW_AREA_TOK : NEW_LINE_TOK);
    SetHelpTok(NEW_LINE_AREA_HELP_TOK);
    SetFunctionKey(KEY_F1, CONT_TOK);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
    m_poName->GetStringInputCtrl()->SetCharsCountMax(DBCommonFunctionsC::POINT_ID_LENGTH);
    AddCtrl(m_poName);
}

void DMFeatureNameModalDialogC::OnF1Pressed()
{
    // With an empty id or one in use the dialog stays open, so that the user can correct it.
    if (IsNewFeatureId(GetFeatureName(), m_eType, m_poJob))
        Close(EC_KEY_CONT);
}

DataManagementFeatureModalDlgC::DataManagementFeatureModalDlgC(DMFeatureTypeT type)
    : m_oListObserver(this, &DataManagementFeatureModalDlgC::OnListEvent)
{
    const bool areas = type == DMF_Areas;
    SetTitleTok(areas ? CHOOSE_AREA_TOK : CHOOSE_LINE_TOK);
    SetHelpTok(CHOOSE_LINE_AREA_HELP_TOK);
    SetFunctionKey(KEY_F1, CONT_TOK);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
    // The two iterators have different types, so one is cast to their base: the conditional needs
    // a common type.
    auto* list = new FeatureListCtrlC(areas ? static_cast<FeatureListIteratorC*>(new AreaListIteratorC)
                                            : new LineListIteratorC);
    AddTable(list);
    list->InitTable();
    DMConfigSetC record;
    record.LoadConfig();
    // The views have to exist before one is chosen, so this comes after InitTable.
    list->SetConfig(areas ? record.GetAreaView() : record.GetLineView());
    m_oListObserver.Attach(list->GetSubject());
}

void DataManagementFeatureModalDlgC::OnListEvent(unsigned short code, unsigned long)
{
    if (code == GUI::BaseCtrlC::NTF_ROW_ACCEPTED)
        OnF1Pressed();
}

ODM::DbFeatureRefC DataManagementFeatureModalDlgC::GetSelectedFeatureRef() const
{
    // The cast holds because the constructor adds a FeatureListCtrlC as the table.
    return static_cast<FeatureListCtrlC*>(GetTable())->GetFeatures()->GetCurrentFeatureRef();
}

}  // namespace FWK
