/*
 * Offers the points, lines and areas of a job in drop-down boxes, and opens data management or a
 * survey from within such a box. Each control wraps one DataManagementComboBoxC, whose kind
 * decides which list iterator it creates. That iterator is shared: the chooser opened by OpenTable
 * walks it, and the controls read the selected entry from it. The survey and the chooser both
 * report to OnActiveControllerClosed, which tells them apart by the id they were added under.
 */
#include "DataManagement/FWK_DataPickers.h"

#include "DataManagement/FWK_DataManagement.h"
#include "Points/FWK_DMRecords.h"

#include "Framework/FWK_ComboLineFactory.h"
#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Framework/FWK_LineIds.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "PointEntry/FWK_SurveyModel.h"

#include "Tokens/DataManagement.h"

namespace FWK {

namespace {

constexpr long CTL_DATA_MANAGEMENT = 1;
constexpr long CTL_SURVEY = 2;

const ComboLineFactoryC<DataManagementPointCtrlC, LINE_POINT_PICKER, POINT_ID_TOK> s_pointPicker;
const ComboLineFactoryC<DataManagementLineCtrlC, LINE_LINE_PICKER, LINE_ID_TOK> s_linePicker;
const ComboLineFactoryC<DataManagementAreaCtrlC, LINE_AREA_PICKER, AREA_ID_TOK> s_areaPicker;

}  // namespace

DataManagementComboBoxC::DataManagementComboBoxC(DMSettingsC::PageViewT kind, ODM::DbDatabaseC* database,
                                                 const DMSettingsC* settings)
    : m_eKind(kind), m_poDatabase(database), m_oSettings(settings ? *settings : DMSettingsC())
{
    // The flag false looks the text up as a plain ID, while true expects the unique string of one
    // entry.
    if (!m_oSettings.GetPointToSelect().IsEmpty())
        SetSelectedStr(m_oSettings.GetPointToSelect(), false);
}

GUI::ListIteratorC* DataManagementComboBoxC::CreateIterator()
{
    // Any kind other than lines and areas gets a point list. chooseMeasured casts to that type
    // without a check, so a survey may only be started on a box of points.
    switch (m_eKind) {
    case DMSettingsC::PV_Lines:
        return new LineListIteratorC(m_poDatabase, &m_oSettings.GetLineFilterSettings());
    case DMSettingsC::PV_Areas:
        return new AreaListIteratorC(m_poDatabase, &m_oSettings.GetAreaFilterSettings());
    default:
        return new PointListIteratorC(m_poDatabase, &m_oSettings.GetPointFilterSettings());
    }
}

GUI::TableDialogC* DataManagementComboBoxC::OpenTable(unsigned short key)
{
    // Kept as a unique string, so that OnActiveControllerClosed can go back to exactly this entry
    // when the table is left without a choice.
    m_sBefore = GetSelectedStr(true);
    if (IsCharacterSearchKey(key)) {
        // Letters search in the list, even when data management was left on its map.
        DMConfigSetC record;
        // Loaded before the change, so that saving replaces the last page and keeps the other
        // settings of the record.
        record.LoadConfig();
        record.SetLastPage(m_eKind);
        record.SaveConfig();
    }
    // The chooser walks the list of the box, so its selection is that of the box.
    auto* list = GetIterator();
    // The casts that do not fit the list give null, so a box of lines hands over its line iterator
    // and two null pointers.
    auto* chooser = new DataManagementControllerC(m_poDatabase, dynamic_cast<PointListIteratorC*>(list),
                                                  dynamic_cast<LineListIteratorC*>(list),
                                                  dynamic_cast<AreaListIteratorC*>(list), &m_oSettings, true);
    AddController(CTL_DATA_MANAGEMENT, chooser, true);
    return chooser->GetTableDialog(m_eKind);
}

void DataManagementComboBoxC::OnActiveControllerClosed(long id, long code)
{
    // The point is read from the survey model before the controller is destroyed. The notice goes
    // out last, when the new selection already stands.
    if (id == CTL_SURVEY) {
        if (const auto* survey = dynamic_cast<SurveyModelC*>(GetController(id)->GetModel()))
            chooseMeasured(survey->GetPointRef());
        DestroyController(id);
        m_oSurveyClosed.Notify(0);
    } else if (code != EC_KEY_CONT) {
        // The chooser moves the selection of the box while the user browses, so any end other than
        // EC_KEY_CONT has to restore the former entry.
        SetSelectedStr(m_sBefore, true);
    }
}

bool DataManagementComboBoxC::StartSurvey(unsigned long modifier)
{
    auto* survey = ControllerFactoryContainerC::Instance()->CreateController(CTL_ID_SURVEY);
    if (!survey)
        return false;
    // The bits are added to those the model already has: 1 with a modifier of 4 gives 5.
    if (auto* model = dynamic_cast<SurveyModelC*>(survey->GetModel()))
        model->SetSurveyModifier(model->GetSurveyModifier() | modifier);
    AddController(CTL_SURVEY, survey, true);
    return true;
}

/** Chooses the measured point or, where the list shows a mean in its place, that mean. */
void DataManagementComboBoxC::chooseMeasured(const ODM::DbTechnicalPointRefC& point)
{
    // The list was read before the measurement, so it has to be refreshed before the new point can
    // be found. If its unique string has no entry, the plain ID is tried. A point that is not in
    // the database leaves the selection alone.
    static_cast<PointListIteratorC*>(GetIterator())->Refresh();
    if (point.IsInDB() && !SetSelectedStr(PointListIteratorC::CreateUniqueString(point), true))
        SetSelectedStr(DBCommonFunctionsC::GetPointId(point), false);
}

DataManagementPointCtrlC::DataManagementPointCtrlC(ODM::DbDatabaseC* database, const DMSettingsC* settings)
{
    SetInputCtrl(new DataManagementComboBoxC(DMSettingsC::PV_Points, database, settings),
                 GUI::IC_ComboBoxDyn);
    GetTextCtrl()->SetTextTok(POINT_ID_TOK);
}

void DataManagementPointCtrlC::SurveyOnF5(const GUI::StandardDialogC* page, unsigned long modifier,
                                          bool enable, const FKDef* key)
{
    // A key from the caller is copied, but its receiver and active state are overwritten, so the
    // key press arrives at this control in either case. Without a page or with enable false, F5
    // gets an empty definition.
    FKDef definition = key ? *key : FKDef(SURVEY_KEY_TOK, this);
    definition.receiver = this;
    definition.active = true;
    m_ulSurveyModifier = modifier;
    SetFunctionKey(KEY_F5, page && enable ? definition : FKDef());
}

PointListIteratorC& DataManagementPointCtrlC::points() const
{
    return static_cast<PointListIteratorC&>(*GetComboBoxDynInputCtrl()->GetIterator());
}

ODM::DbTechnicalPointRefC DataManagementPointCtrlC::GetSelectedPoint() const
{
    // An empty box gives a null reference, whatever entry the iterator stands on.
    return IsEmpty() ? ODM::DbTechnicalPointRefC() : points().GetCurrentPointRef();
}

StringC DataManagementPointCtrlC::GetSelectedPointStr(bool unique) const
{
    return GetComboBoxDynInputCtrl()->GetSelectedStr(unique);
}

bool DataManagementPointCtrlC::SelectedPoint(const StringC& text, bool unique)
{
    return GetComboBoxDynInputCtrl()->SetSelectedStr(text, unique);
}

bool DataManagementPointCtrlC::SelectedPointRef(const ODM::DbTechnicalPointRefC& point)
{
    // A null reference is refused before a unique string is built from it.
    return !point.IsNull() && SelectedPoint(PointListIteratorC::CreateUniqueString(point), true);
}

DataManagementFeatureCtrlC::DataManagementFeatureCtrlC(DMFeatureTypeT type, ODM::DbDatabaseC* database,
                                                       const DMSettingsC* settings)
{
    // Any type other than DMF_Lines is treated as areas, for the kind of the list as well as for
    // the label.
    const bool lines = type == DMF_Lines;
    SetInputCtrl(new DataManagementComboBoxC(lines ? DMSettingsC::PV_Lines : DMSettingsC::PV_Areas, database,
                                             settings),
                 GUI::IC_ComboBoxDyn);
    GetTextCtrl()->SetTextTok(lines ? LINE_ID_TOK : AREA_ID_TOK);
}

ODM::DbFeatureRefC DataManagementFeatureCtrlC::GetSelectedPoint() const
{
    // Returns a line or an area in spite of its name. The cast holds because the constructor
    // creates the box with one of these two kinds.
    return IsEmpty() ? ODM::DbFeatureRefC()
                     : static_cast<FeatureListIteratorC*>(GetComboBoxDynInputCtrl()->GetIterator())
                           ->GetCurrentFeatureRef();
}

bool DataManagementFeatureCtrlC::SelectedPoint(const StringC& featureId)
{
    return GetComboBoxDynInputCtrl()->SetSelectedStr(featureId, false);
}

}  // namespace FWK
