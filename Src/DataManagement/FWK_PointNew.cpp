/*
 * Runs the dialog in which the user types a new point, with one page for the coordinates and one
 * for the code, both filled from the model. On F1 the base controller calls Validate, then Write
 * and OnWritten within one write transaction, and OnStored after that. Validate leaves its results
 * in m_oPosition and m_oReplaced, and the later steps rely on them, so none of these may run
 * before it. The model carries the id, position, default code and database, also before the pages
 * exist.
 */
#include "DataManagement/FWK_PointPages.h"

#include "PointCoordsDlg.h"
#include "PointStoring.h"
#include "Points/FWK_DMRecords.h"
#include "Points/FeaturesOnPoints.h"

#include "Coding/FWK_EnterAttributes.h"
#include "Coding/FWK_StdCode.h"
#include "DataManagement/FWK_AveragePages.h"
#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_Sensor.h"
#include "Jobs/FWK_CodeConfigSet.h"
#include "Jobs/FWK_CompletedPosition.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_PointSources.h"
#include "Jobs/FWK_TransactionManager.h"
#include "Points/FWK_AverageHelper.h"
#include "Points/FWK_MeasResults.h"
#include "Points/FWK_PointsOfId.h"
#include "Points/NewFeatures.h"
#include "Settings/FWK_CodingSettings.h"

#include "OBS_Later.h"
#include "Tokens/DataManagement.h"
#include "Tokens/common.h"

namespace FWK {

using SDI::PositionC;

namespace {

// No code below uses this object; it exists for its construction, which ties the controller to
// CTL_NEW_POINT.
const ControllerFactoryC<DMPointNewControllerC, CTL_NEW_POINT> s_newPoint;

/** Says in which lines and areas the typed point is, as the survey does, behind what else is told of it. */
void TellJoined(const ODM::DbTechnicalPointRefC& point)
{
    constexpr int LETTERS = 40;
    StringC joined;
    TransactionManagerC::Read(
        [&] {
            // This runs deferred, so the point is looked up again; if it is not in the database,
            // the text stays empty and nothing is told.
            if (point.IsInDB())
                joined = WhatIsJoined(point, LETTERS);
        },
        false);
    if (!joined.IsEmpty())
        TellMore(
            StringC().Format(StringC(0, TYPED_JOINED_TOK), DBCommonFunctionsC::GetPointId(point), joined));
}

}  // namespace

DMPointNewModelC::DMPointNewModelC(const DataManagementModelC& data)
{
    SetDatabase(data.GetDatabase());
    SetPointId(data.GetNameForNew());
    SetDefaultCode(data.GetDefaultCode());
    const DMSettingsC& settings = *const_cast<DataManagementModelC&>(data).GetSettings();
    SetApplRef(settings.GetApplicationRef());
    // FM_Alone later keeps OnWritten from adding the point to open lines and areas.
    if (settings.GetFunctionalityMode() == FilterChoicesC::FM_Vertices)
        SetFunctionalityMode(FM_Alone);
}

// Without a preset position the argument keeps its value and the result is false, so a caller may
// fill in a fallback beforehand.
bool DMPointNewModelC::GetPosForNew(PositionC& position) const
{
    position = m_oPosForNew.value_or(position);
    return m_oPosForNew.has_value();
}

// Has to come before OnInitController, which hands the default code to the code page just once.
void DMPointNewModelC::LoadLastUsedCode()
{
    CodeConfigSetC record;
    record.LoadTempConfig();
    SetDefaultCode(record.GetLastStoredPointCode());
}

// Creates the model on first use, so that an id or position can be set before the dialog is
// initialised. Methods that run after OnInitController use GetModel() directly, because the model
// exists by then.
DMPointNewModelC& DMPointNewControllerC::ownModel()
{
    if (!GetModel())
        SetModel(new DMPointNewModelC);
    return *GetModel();
}

void DMPointNewControllerC::OnInitController()
{
    DMPointNewModelC& model = ownModel();
    // A model created by ownModel has no database yet. It must get one before the pages are built,
    // since they take it in their constructors.
    if (!model.GetDatabase())
        model.SetDatabase(m_oJob.Open(JobHelperC::JUT_MeasJob));
    SetTitleTok(0, NEW_POINT_TOK);
    auto* coordinates = new PointCoordsDlgC(
        std::make_unique<NewIdC>(CPI::ID_TEMPLATE_SURVEY_POINTS, model.GetDatabase(), model.GetPointId()));
    DMPointNewConfigSetC record;
    record.LoadConfig();
    // These are the settings that OnStored saved when a point was last entered.
    coordinates->GetCoordinates().SetHemisphere(record.GetLatHemisphere(), record.GetLonHemisphere());
    coordinates->GetCoordinates().SetViewType(record.GetCoordView(), record.GetHeightView());
    if (PositionC given; model.GetPosForNew(given))
        coordinates->GetCoordinates().SetPositionData(given, true);
    AddCoordinates(coordinates);
    if (CodingSettings().GetCodingMethod() == CCM_Typed) {
        AddCode(new BaseStdCodeControllerC(this, model.GetDatabase(), DLG_EditedPointCode));
    } else {
        auto* page = new EnterAttributsControllerC(this, model.GetDatabase(), DLG_EditedPointCode, nullptr,
                                                   false, true);
        page->SetDefaultCode(model.GetDefaultCode());
        AddCode(page);
    }
    // ShowPage searches the pages added so far, so this has to follow AddCoordinates.
    ShowPage(DMPointModelC::EP_Coordinates);
    TabbedControllerC::OnInitController();
}

void DMPointNewControllerC::UpdateCoords(const PositionC& position)
{
    ownModel().SetPosForNew(position);
    // Before initialisation only the model takes the position, and OnInitController passes it on;
    // afterwards the open page has to be updated as well.
    if (HasCoordinates())
        GetCoordinates().GetCoordinates().SetPositionData(position, true);
}

void DMPointNewControllerC::UpdatePointID(const StringC& pointId)
{
    ownModel().SetPointId(pointId);
    if (HasCoordinates())
        GetCoordinates().GetNewId()->SetId(pointId);
}

/** Whether the new point can have the id. Measurements can share one; a control point may replace another
 * one. */
bool DMPointNewControllerC::isIdAllowed()
{
    // An earlier attempt may have found a point under another id. Without this reset, Write would
    // overwrite that one.
    m_oReplaced = {};
    if (IsMeasured(m_oPosition.GetCoordinateClass()))
        return true;
    const bool asks =
        GetModel()->GetAllowOverwritting() && m_oPosition.GetCoordinateClass() == PositionC::CLASS_CONTROL;
    const StringC id = GetCoordinates().GetPointId();
    m_oReplaced = DBCommonFunctionsC::CheckIfTechPointExistsRef(id, Bit(m_oPosition.GetCoordinateClass()),
                                                                GetModel()->GetDatabase(), !asks);
    // After a yes m_oReplaced stays set, which tells Write to reuse the point found. After a no it
    // stays set too, but Validate fails and Write is not reached.
    return m_oReplaced.IsNull() || (asks && ConfirmOverwrite(id) == CO_Yes);
}

// Goes by the class in m_oPosition, so Validate must set that first. Only a control point is
// completed from the point already shown under its id; without such a point the entry is taken as
// typed.
PositionC DMPointNewControllerC::getEntered() const
{
    const PositionC entered = Storable(GetCoordinates().GetCoordinates().GetPositionData());
    if (m_oPosition.GetCoordinateClass() != PositionC::CLASS_CONTROL)
        return entered;
    const auto shown = DBCommonFunctionsC::GetMain(GetCoordinates().GetPointId(), GetModel()->GetDatabase());
    return shown.Ptr() ? CompletedPosition(entered, shown->GetPosition()) : entered;
}

bool DMPointNewControllerC::Validate()
{
    m_oPosition = PositionC();
    m_oPosition.SetCoordinateClass(PositionC::CLASS_CONTROL);
    m_oPosition.SetCoordinateSourcePos(SOURCE_TYPED);
    m_oPosition.SetCoordinateSourceHgt(SOURCE_TYPED);
    PositionC given;
    const bool isGiven = GetModel()->GetPosForNew(given);
    // Replaces the class and the sources set above too, so a given measured position passes
    // isIdAllowed without any search for the id.
    if (isGiven)
        m_oPosition = given;
    // Has to follow the assignment of the given position, which would overwrite the group.
    m_oPosition.SetInstrumentGroup(IsGnss() ? PositionC::GROUP_GNSS : PositionC::GROUP_TPS);
    auto subClass = PositionC::SUBCLASS_NONE;
    // Convert gets this function instead of a position. The sub class is noted on the way, because
    // it is needed again after the conversion.
    const auto entered = [&] {
        const PositionC position = getEntered();
        subClass = position.GetCoordinateSubClass();
        return position;
    };
    if (!isIdAllowed()) {
        GetCoordinates().FocusId();
        return false;
    }
    if (!Convert(m_oPosition, entered))
        return false;
    using BoxT = GUI::MessageDialogC;
    // Asked only about typed coordinates, never about a given position. Any answer but yes,
    // including closing the box, leads back to the entry.
    if (!isGiven && IsGnss() && MayBeDegrees(m_oPosition) &&
        ShowMessage(MsgDefC(BoxT::MT_QUESTION, 0, StringC(0, TYPED_IN_DEGREES_TOK),
                            BoxT::MR_YES | BoxT::MR_NO)) != BoxT::MR_YES) {
        GetCoordinates().GetCoordinates().SetFocus();
        return false;
    }
    const auto shown = DBCommonFunctionsC::GetMain(GetCoordinates().GetPointId(), GetModel()->GetDatabase());
    if (shown.Ptr() && RefusesHeight(m_oPosition, shown->GetPosition()))
        return false;
    // With only a height typed, the point gets its place from the measurements of the id.
    if (subClass == PositionC::SUBCLASS_HEIGHT_ONLY)
        m_oPosition.SetCoordinateSubClass(subClass);
    // Comes last so that the given sub class wins: if only a height was entered but the given
    // position has SUBCLASS_NONE, the result is SUBCLASS_NONE.
    if (isGiven) {
        m_oPosition.SetQuality(given.GetQuality());
        m_oPosition.SetCoordinateSubClass(given.GetCoordinateSubClass());
    }
    return true;
}

ODM::DbTechnicalPointRefC DMPointNewControllerC::Write()
{
    auto* job = GetModel()->GetDatabase();
    // A confirmed overwrite changes the existing point in place instead of creating a second one
    // with the id.
    const ODM::DbTechnicalPointRefC point =
        m_oReplaced.IsNull() ? ODM::DbTechnicalPointC::CreateTechnicalPoint(job) : m_oReplaced;
    point->SetPosition(m_oPosition);
    point->SetTimeStamp(GUI::EditTimeCtrlC::GetActualTime());
    point->SetCreatorApplication(GetModel()->GetApplRef());
    // Links the point to its id; OnWritten counts and averages the points of that id afterwards.
    point->SetAbstractPoint(NamedPoint(job, GetCoordinates().GetPointId()));
    return point;
}

void DMPointNewControllerC::OnWritten(const ODM::DbTechnicalPointRefC& point)
{
    auto* job = GetModel()->GetDatabase();
    // The count includes the point just written, so 1 means that the id was unused. If the id
    // already had one measurement, the count is 2 and the point joins no line.
    const bool isNew =
        m_oReplaced.IsNull() && PointsOfIdC(GetCoordinates().GetPointId(), job).GetAll().size() == 1;
    if (!m_oReplaced.IsNull())
        MoveFeatures({{point->GetUniqueId(), point}}, job);
    if (point->GetCoordinateClass() == PositionC::CLASS_MEASURED)
        AverageHelperC::UpdateAverageOf(GetCoordinates().GetPointId(), job);
    else
        RunThroughShown(GetCoordinates().GetPointId(), job);
    // The new point joins the user's open lines and areas, but not those of logged points. A height alone is
    // no new place.
    if (isNew && m_oPosition.GetCoordinateSubClass() != PositionC::SUBCLASS_HEIGHT_ONLY &&
        GetModel()->GetFunctionalityMode() != DMPointNewModelC::FM_Alone &&
        LinesAreasManagerC::Instance()->GetShown() == LinesAreasManagerC::OPENER_POINTS && job == MeasJob()) {
        constexpr auto ADDED = LinesAreasManagerC::AR_Added;
        // The base class has stored the code by now, so a line begun by that code can already be
        // open here. Lines come first, as their result is passed on to the areas.
        const bool isAdded = MeasResultsC::AddPointToOpenLines(point, job, true) == ADDED;
        const bool isCorner = MeasResultsC::AddPointToOpenAreas(point, job, isAdded) == ADDED;
        // Whoever types a mark may have forgotten that the last plot is open.
        const auto* const open = LinesAreasManagerC::Instance();
        const auto line = open->GetFirstOpen(LinesAreasManagerC::OPENER_POINTS);
        if (isCorner && open->IsOpenedByCode(line)) {
            TellOfFeatures(RUNS_TO_POINT_TOK, line);
        } else if (isCorner) {
            // What was told while the user typed is over.
            Tell(StringC());
            // The transaction is still open here and the dialog closes soon after, so the message
            // waits. The lambda holds its own reference to the point and does not use the
            // controller.
            OBS::Later([point] { TellJoined(point); });
        }
    }
}

// Also runs when F1 is pressed with nothing changed; then nothing was written before it.
void DMPointNewControllerC::OnStored()
{
    const StringC id = GetCoordinates().GetPointId();
    const auto* const job = GetModel()->GetDatabase();
    TellIfNowhere(GetModel()->GetTechnicalPointRef(), job);
    if (m_oReplaced.IsNull())
        TellIfHidden(id, job);
    // The setup was oriented with the measured place of the id, not with the one just typed.
    const auto shown = DBCommonFunctionsC::GetMain(id, job);
    if (shown.Ptr() && IsSetUpWith(shown, job))
        Tell(StringC().Format(StringC(0, SET_UP_AGAIN_TOK), id));
    GetCoordinates().GetNewId()->OnStored();
    EditCoordinateCtrlC::ViewCoordSysT view{};
    EditCoordinateCtrlC::HeightKindT height{};
    EditCoordinateCtrlC::LatitudeSignT latitude{};
    EditCoordinateCtrlC::LongitudeSignT longitude{};
    GetCoordinates().GetCoordinates().GetViewType(view, height);
    GetCoordinates().GetCoordinates().GetHemisphere(latitude, longitude);
    // Saves the four values that OnInitController reads, so the next new point starts with the
    // same view and hemispheres.
    DMPointNewConfigSetC record;
    record.SetCoordView(view);
    record.SetHeightView(height);
    record.SetLatHemisphere(latitude);
    record.SetLonHemisphere(longitude);
    record.SaveConfig();
}

}  // namespace FWK
