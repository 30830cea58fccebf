/*
 * Lets the user pick a record of the coordinate system database in a combo line. The line makes an
 * iterator over the records and a combo box on top of it; opening the box shows a management
 * dialog on that same iterator. The record chosen at that moment is kept in m_oFormer, and
 * pagesClosed puts it back unless the dialog ended with EC_KEY_CONT. The traits at the top decide
 * for each record kind which controller opens and whether "none" can be chosen.
 */
#include "CoordSystems/FWK_RecordPickers.h"

#include "ModelManagement.h"
#include "RecordKinds.h"

#include "CoordSystems/FWK_CrdSysManagement.h"
#include "Framework/FWK_ComboLineFactory.h"
#include "Framework/FWK_LineIds.h"
#include "Jobs/FWK_AppSystemInfo.h"

#include "GUI_TableDialog.h"
#include "Tokens/CoordSystems.h"

#include <type_traits>

namespace FWK {

namespace {

// Kinds that live in files: they get the model controller and are imported before their list is
// built.
template <class Record>
constexpr bool IS_MODEL =
    std::is_same_v<Record, ODM::DbGeoidModelC> || std::is_same_v<Record, ODM::DbCSCSModelC>;

template <class Record>
constexpr bool MAY_BE_NONE =
    !std::is_same_v<Record, ODM::DbTransformationSetC> && !std::is_same_v<Record, ODM::DbEllipsoidC>;

// Both controllers take the same arguments, so OpenTable can construct either without knowing the
// kind.
template <class Record>
struct ManagementOfC {
    using TypeT = std::conditional_t<IS_MODEL<Record>, ModelManagementControllerC<Record>,
                                     DefinitionManagementControllerC<Record>>;
};

template <>
struct ManagementOfC<ODM::DbTransformationSetC> {
    using TypeT = CrdSysManagementControllerC;
};

ComboLineFactoryC<CrdSysComboLineC, LINE_COORDINATE_SYSTEM, COORDINATE_SYSTEM_TOK> s_systemLine;
ComboLineFactoryC<EllipsoidComboLineC, LINE_ELLIPSOID, ELLIPSOID_TOK> s_ellipsoidLine;
ComboLineFactoryC<ProjectionComboLineC, LINE_PROJECTION, PROJECTION_TOK> s_projectionLine;
ComboLineFactoryC<TransformationComboLineC, LINE_TRANSFORMATION, TRANSFORMATION_TOK> s_transformationLine;
ComboLineFactoryC<GeoidComboLineC, LINE_GEOID, GEOID_MODEL_TOK> s_geoidLine;
ComboLineFactoryC<CscsComboLineC, LINE_CSCS, CSCS_MODEL_TOK> s_cscsLine;

}  // namespace

template <class Record>
Record* RecordComboBoxC<Record>::GetSelected()
{
    // Neither the "none" entry nor an empty text stands for a record, so callers must expect a
    // null pointer.
    const bool chosen = !IsNoneSelected() && !GetSelectedStr(false).IsEmpty();
    // The cast holds because RecordComboLineC gives the box a RecordListIteratorC of the same
    // record kind.
    return chosen ? static_cast<RecordListIteratorC<Record>*>(GetIterator())->GetCurrent() : nullptr;
}

template <class Record>
GUI::TableDialogC* RecordComboBoxC<Record>::OpenTable(unsigned short)
{
    // Taken before the dialog exists, since editing the list can change what the box has selected.
    m_oFormer = GetSelected();
    m_bOpen = true;
    auto* application = new GUI::SingleControllerAppC;
    auto* controller = new typename ManagementOfC<Record>::TypeT(
        application, static_cast<RecordListIteratorC<Record>*>(GetIterator()), HasNoneOption());
    application->SetCaptionTok(MANAGEMENT_CAPTION_TOK);
    application->SetController(controller);
    GUI::AppMgntC::SetActiveApp(application);
    return static_cast<GUI::TableDialogC*>(controller->GetDialog(0));
}

template <class Record>
void RecordComboBoxC<Record>::pagesClosed(long code)
{
    m_bOpen = false;
    // With EC_KEY_CONT the new choice stays. With other codes the former record is selected again
    // by its present name, or "none" if it is no longer in the database.
    if (code != EC_KEY_CONT) {
        // The user may have renamed or deleted the former record in the list.
        SetSelectedStr(m_oFormer.IsInDB() ? ShownName(*m_oFormer) : StringC(0, NONE_TOK), false);
    }
    // The base class comes last, so it already finds the restored selection.
    ComboBoxDynCtrlC::pagesClosed(code);
}

template <class Record>
RecordComboLineC<Record>::RecordComboLineC(ODM::DbDatabaseC* database, ODM::FilterC<Record>* filter)
{
    // This must be "if constexpr": ImportModels is instantiated for the two model kinds only.
    // False keeps message boxes away while a line is being built.
    if constexpr (IS_MODEL<Record>)
        ImportModels<Record>(MODEL_FILES_SYSTEM, false);
    // A null database stands for the coordinate system database of the application.
    auto* records = new RecordListIteratorC<Record>(
        database ? database : AppSystemInfoC::Instance()->GetCoordSysDatabase(), filter);
    auto* box = new RecordComboBoxC<Record>(records);
    box->SetNoneOption(MAY_BE_NONE<Record>);
    if (MAY_BE_NONE<Record>)
        box->SetSelectedStr(StringC(0, NONE_TOK), false);
    SetInputCtrl(box, GUI::IC_ComboBoxDyn);
    GetTextCtrl()->SetTextTok(TEXTS<Record>.label);
}

// The member templates are defined in this file, so a new record kind needs an entry in both lists
// below.
template class RecordComboBoxC<ODM::DbTransformationSetC>;
template class RecordComboBoxC<ODM::DbEllipsoidC>;
template class RecordComboBoxC<ODM::DbProjectionC>;
template class RecordComboBoxC<ODM::DbTransformationC>;
template class RecordComboBoxC<ODM::DbGeoidModelC>;
template class RecordComboBoxC<ODM::DbCSCSModelC>;

template class RecordComboLineC<ODM::DbTransformationSetC>;
template class RecordComboLineC<ODM::DbEllipsoidC>;
template class RecordComboLineC<ODM::DbProjectionC>;
template class RecordComboLineC<ODM::DbTransformationC>;
template class RecordComboLineC<ODM::DbGeoidModelC>;
template class RecordComboLineC<ODM::DbCSCSModelC>;

}  // namespace FWK
