#include "DataManagement/FWK_PointPages.h"

#include "PointCoordsDlg.h"
#include "PointPartPages.h"
#include "PointStoring.h"
#include "Points/FWK_DMRecords.h"
#include "Points/FWK_PointWords.h"
#include "Points/FeaturesOnPoints.h"

#include "Coding/FWK_EnterAttributes.h"
#include "DataManagement/FWK_AveragePages.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_UserChanges.h"
#include "Jobs/FWK_CodeOf.h"
#include "Jobs/FWK_CompletedPosition.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_SetupInForce.h"
#include "Jobs/FWK_TransactionManager.h"
#include "PointEntry/FWK_CodeValues.h"
#include "Points/FWK_AverageHelper.h"
#include "Points/FWK_IdGenerator.h"
#include "Points/FWK_PointsOfId.h"
#include "Settings/FWK_Form.h"

#include "CPI_Properties.h"
#include "CVT_Converter.h"
#include "GUI_Desktop.h"
#include "MAT.h"
#include "OBS_Later.h"
#include "ODM/Setups.h"
#include "Tokens/DataManagement.h"

namespace FWK {

using SDI::PositionC;
using ModelT = DMPointModelC;

namespace {

/** Whether distances to the point were measured. To a point without coordinates they were not, except by the
 * programs with these sources. */
bool HasDistances(const ODM::DbTechnicalPointC& point)
{
    constexpr int MEASURED_WITHOUT_COORDINATES[] = {91, 92, 95, 96};
    const int source = point.GetPosition().GetCoordinateSourcePos();
    return point.GetCoordinateClass() != PositionC::CLASS_NONE ||
           std::ranges::find(MEASURED_WITHOUT_COORDINATES, source) != std::end(MEASURED_WITHOUT_COORDINATES);
}

bool Averages(const ODM::DbDatabaseC* job)
{
    return job->GetJobObject()->GetAveragingMode() != ODM::DbJobC::AM_None;
}

/** Whether a typed control point lies somewhere else than the measured one; false when that cannot be
 * told. */
bool IsElsewhere(const ODM::DbTechnicalPointRefC& measured, const PositionC& typed)
{
    if (measured->GetCoordinateClass() != PositionC::CLASS_MEASURED || ODM::IsUnknownBacksight(measured) ||
        typed.GetCoordinateSubClass() == PositionC::SUBCLASS_HEIGHT_ONLY)
        return false;
    try {
        const PositionC a = PlaceInGrid(measured->GetPosition()), b = PlaceInGrid(typed);
        return std::hypot(a.GetOrd1() - b.GetOrd1(), a.GetOrd2() - b.GetOrd2()) > AverageHelperC::BESIDE;
    } catch (const CVT::ErrorC&) {
        return false;
    }
}

/** Whether the code of the point has a value that is not the usual one: somebody has entered it. */
bool HasEnteredValue(const ODM::DbAbstractPointRefC& point)
{
    const auto code = CodeOf(point);
    if (!code.Ptr())
        return false;
    const auto values = StoredValues(*code), usual = InitialValues(*code->GetDescriptor(), false);
    for (size_t i = 0; i < values.size(); ++i)
        if (!AttributeText(values[i]).IsEmpty() && values[i] != usual[i])
            return true;
    return false;
}

void CopyCode(const ODM::DbAbstractPointRefC& from, const ODM::DbAbstractPointRefC& to, ODM::DbDatabaseC* job)
{
    const auto code = CodeOf(from);
    if (!code.Ptr())
        return;
    auto* const copy = ODM::DbCodeInstanceC::CreateCodeInstance(job, *code);
    copy->SetOwner(to, ODM::DbCodeInstanceC::COT_AbstractPoint);
    for (const auto& value : ValuesOf(*code))
        ODM::DbCodeAttributeInstanceC::CreateCodeAttributeInstance(job, *value)->SetCodeInstance(copy);
}

/** The point of this id by which setups that aimed at it can be oriented; null for none. Points whose own
 * position follows the backsight of a setup do not serve for that. */
ODM::DbTechnicalPointRefC KnownPlace(const StringC& id, const ODM::DbDatabaseC* job)
{
    const auto turns = [](const auto& point) { return (point->GetStatus() & ODM::ST_FollowsBacksight) != 0; };
    const auto points = PointsOfIdC(id, job).GetAll();
    const bool isMeanKnown = Averages(job) && std::ranges::none_of(points, [&](const auto& point) {
                                 return turns(point) && !ODM::IsUnknownBacksight(point);
                             });
    ODM::DbTechnicalPointRefC known;
    for (const auto& point : points) {
        const auto ofPoint = point->GetCoordinateClass();
        if (!turns(point) && (isMeanKnown || ofPoint != PositionC::CLASS_AVERAGED) &&
            (known.IsNull() || ofPoint <= known->GetCoordinateClass()))
            known = point;
    }
    return known;
}

}  // namespace

DMPointEditModelC::DMPointEditModelC(const DataManagementModelC& data)
{
    SetDatabase(data.GetDatabase());
    SetTechnicalPointRef(data.GetPointListIterator()->GetCurrentPointRef());
    SetDefaultCode(data.GetDefaultCode());
    SetIsMainFilterSet(data.GetPointListIterator()->IsMainFilterSet());
}

DMPointEditControllerC::DMPointEditControllerC(DMPointEditModelC* model)
{
    SetModel(model);
    model->SetPointId(DBCommonFunctionsC::GetPointId(model->GetTechnicalPointRef()));
}

void DMPointEditControllerC::OnInitController()
{
    const auto point = GetModel()->GetTechnicalPointRef();
    SetTitleStr(Named(EDIT_POINT_TOK, GetModel()->GetPointId()));
    auto* coordinates = new PointCoordsDlgC(GetModel()->GetPointId());
    DMPointEditConfigSetC record;
    record.LoadConfig();
    coordinates->ShowPoint(point, GetModel()->GetDatabase(), record.GetDataView());
    const PositionC& position = point->GetPosition();
    EditCoordinateCtrlC::ViewCoordSysT view{};
    EditCoordinateCtrlC::HeightKindT height{};
    coordinates->GetCoordinates().GetViewType(view, height);
    // A height that is still to be typed needs a kind, too.
    if (position.GetCRS().GetHeightKind())
        height = position.GetCRS().GetHeightKind();
    // The coordinates may not fit the view used last, such as the grid when there is no coordinate system.
    if (!coordinates->GetCoordinates().SetViewType(record.GetCoordView(), height))
        coordinates->GetCoordinates().SetPositionData(position, true);
    AddCoordinates(coordinates);
    addObservations(point);
    const auto code = CodeOf(point);
    if (GetModel()->GetFunctionalityMode() != DMPointEditModelC::FM_Measurement)
        AddCode(new EnterAttributsControllerC(this, GetModel()->GetDatabase(), DLG_EditedPointCode, &code,
                                              false, true));
    if (IsMeasured(point->GetCoordinateClass()))
        AddPart(new AnnotationsPageC(point), ModelT::EP_Annotations);
    if (point->GetCoordinateClass() == PositionC::CLASS_AVERAGED) {
        m_poAverage = new AverageControllerC(GetModel()->GetDatabase(), GetModel()->GetPointId());
        m_poAverage->SetModel(GetModel());
        AddTab(m_poAverage, ModelT::EP_Average);
    }
    m_oChanges.emplace(GetModel()->GetDatabase(), [this] { follow(); });
    // Whoever corrects one point after the other goes to his tab with the same keys each time: on the tab
    // used last, a code or a girth became the id.
    ShowPage(GetModel()->GetEditPage());
    TabbedControllerC::OnInitController();
    // His measurement seems to be lost where the page shows only the place of an old list.
    const StringC way = point->GetCoordinateClass() == PositionC::CLASS_CONTROL
                            ? WayToMeasured(GetModel()->GetPointId(), GetModel()->GetDatabase())
                            : StringC();
    if (!way.IsEmpty())
        coordinates->ShowMsgStr(
            StringC().Format(StringC(0, ALSO_MEASURED_TOK), GetModel()->GetPointId(), way));
}

bool DMPointEditControllerC::Rename(const StringC& id, bool isCodeNew)
{
    OnInitController();
    GetCode()->GetEnteredCode().SetNewString(isCodeNew);
    GetCoordinates().SetPointId(id);
    m_bIdIsMeant = true;
    OnF1Pressed();
    return GetModel()->IsModified();
}

void DMPointEditControllerC::addObservations(const ODM::DbTechnicalPointRefC& point)
{
    auto* job = GetModel()->GetDatabase();
    ODM::DbOptoMeasurementRefC measurement;
    SDI::OptoMeasDataC data;
    bool more = false;
    if (DBCommonFunctionsC::GetOptoMeasurmentForTechPnt(job, point, measurement, data, more))
        AddPart(m_poObservations = new OptoObservationsPageC(measurement, HasDistances(*point)),
                ModelT::EP_Observations);
    else if (point->HasGPSMeasData())
        AddPart(new GnssObservationsPageC(*point, job), ModelT::EP_Observations);
}

void DMPointEditControllerC::follow()
{
    const auto point = GetModel()->GetTechnicalPointRef();
    if (IsStored(point)) {
        const StringC id = DBCommonFunctionsC::GetPointId(point);
        if (!IsIdNew())
            GetCoordinates().SetPointId(id);
        GetModel()->SetPointId(id);
        GetCoordinates().ShowPoint(point, GetModel()->GetDatabase(), GetCoordinates().GetView());
        showCorrected();
    }
    if (m_poAverage)
        m_poAverage->Follow(GetModel()->GetPointId());
}

void DMPointEditControllerC::OnTabChange(unsigned char, unsigned char)
{
    if (hasNewChoice())
        GetCoordinates().GetCoordinates().SetPositionData(m_poAverage->GetAverageHelper()->GetMean(), true);
    showCorrected();
}

/** Shows the point with the corrected height of the reflector, on which its own height depends. */
void DMPointEditControllerC::showCorrected()
{
    const auto point = GetModel()->GetTechnicalPointRef();
    if (!m_poObservations || !m_poObservations->IsChanged() || !IsStored(point))
        return;
    try {
        GetCoordinates().GetCoordinates().FollowPosition(
            m_poObservations->GetCorrected(point->GetPosition()));
    } catch (const CVT::ErrorC&) {
        // The user is told of the error when the point is stored.
    }
}

void DMPointEditControllerC::OnF1Pressed()
{
    if (hasNewChoice() && !m_poAverage->ValidateInput())
        ShowPage(ModelT::EP_Average);
    else
        DMPointControllerC::OnF1Pressed();
}

void DMPointEditControllerC::OnControllerClosed(long code)
{
    if (code != EC_KEY_CONT && IsChanged())
        Tell(EDITS_DROPPED_TOK);
}

bool DMPointEditControllerC::hasNewChoice() const { return m_poAverage && m_poAverage->IsChanged(); }

bool DMPointEditControllerC::IsChanged() const
{
    return IsIdNew() || hasNewChoice() || DMPointControllerC::IsChanged();
}

bool DMPointEditControllerC::IsIdNew() const
{
    return GetCoordinates().GetPointId() != GetModel()->GetPointId();
}

bool DMPointEditControllerC::LeavesCode() const
{
    // Under a new id the point keeps what its page shows; another listed point has a code of its own.
    const auto isListed = [this] {
        return leavesEstimated() && hasPoint(GetCoordinates().GetPointId(), DBCommonFunctionsC::ALL_CLASSES);
    };
    return IsIdNew() && (!takesAll() || isListed()) && !SharesCode(GetModel()->GetTechnicalPointRef());
}

bool DMPointEditControllerC::hasPoint(const StringC& id, unsigned long classes) const
{
    return DBCommonFunctionsC::CheckIfTechPointExists(id, classes, GetModel()->GetDatabase(), false);
}

bool DMPointEditControllerC::leavesEstimated() const
{
    const auto shown = GetModel()->GetTechnicalPointRef()->GetCoordinateClass();
    return (shown == PositionC::CLASS_AVERAGED || shown == PositionC::CLASS_MEASURED) &&
           hasPoint(GetModel()->GetPointId(), Bit(PositionC::CLASS_ESTIMATED));
}

/** True when the new id has a point of the same class, and two points of that class cannot share an id; the
 * user was told. */
bool DMPointEditControllerC::refuseSameClass() const
{
    const StringC id = GetCoordinates().GetPointId();
    const auto ownClass = GetModel()->GetTechnicalPointRef()->GetCoordinateClass();
    for (const auto unique :
         {PositionC::CLASS_CONTROL, PositionC::CLASS_ADJUSTED, PositionC::CLASS_ESTIMATED}) {
        const bool moves = ownClass == unique ||
                           (takesAll() && !(unique == PositionC::CLASS_ESTIMATED && leavesEstimated()) &&
                            hasPoint(GetModel()->GetPointId(), Bit(unique)));
        if (moves && hasPoint(id, Bit(unique))) {
            const StringC name = ClassText(unique);
            ShowMessage(MsgDefC(MSG_POINT_CLASS_EXISTS, 0, name, id, name, name));
            return true;
        }
    }
    return false;
}

/** False when the user goes back to the page. */
bool DMPointEditControllerC::askForOthers()
{
    m_bAlone = false;
    const auto* job = GetModel()->GetDatabase();
    const auto shown = GetModel()->GetTechnicalPointRef();
    const bool isControl = shown->GetCoordinateClass() == PositionC::CLASS_CONTROL;
    // Asked only for a point that hides others in the lists: one of those may have got the id by mistake.
    if (!takesAll() || (!isControl && !IsMeasured(shown->GetCoordinateClass())))
        return true;
    const auto isOther = [&](const ODM::DbTechnicalPointRefC& point) {
        const auto ofPoint = point->GetCoordinateClass();
        if (point == shown || !IsMeasured(ofPoint))
            return false;
        if (isControl)
            return IsElsewhere(point, shown->GetPosition());
        // Navigated points form no mean, so they hide each other in every job. One where a measured point
        // lies was the first try at it.
        return !Averages(job) ||
               (ofPoint == PositionC::CLASS_NAVIGATED &&
                (shown->GetCoordinateClass() == ofPoint ||
                 MAT::IsWay(point->GetPosition(), shown->GetPosition(), PositionC::CQ_POSITION)));
    };
    const StringC& id = GetModel()->GetPointId();
    if (std::ranges::none_of(PointsOfIdC(id, job).GetAll(), isOther))
        return true;
    using BoxT = GUI::MessageDialogC;
    const auto text = isControl ? RENAME_MEASUREMENTS_TOO_TOK : RENAME_ALL_MEASUREMENTS_TOK;
    const auto answer = ShowMessage(MsgDefC(BoxT::MT_QUESTION, 0, StringC().Format(StringC(0, text), id),
                                            BoxT::MR_YES | BoxT::MR_NO | BoxT::MR_BACK));
    m_bAlone = answer == BoxT::MR_NO;
    return answer != BoxT::MR_BACK;
}

bool DMPointEditControllerC::mayBeRenamed() const
{
    const StringC id = GetCoordinates().GetPointId();
    const StringC old = GetModel()->GetPointId();
    const auto ownClass = GetModel()->GetTechnicalPointRef()->GetCoordinateClass();
    const bool all = takesAll();
    if (ownClass == PositionC::CLASS_REFERENCE || (all && hasPoint(old, Bit(PositionC::CLASS_REFERENCE)))) {
        ShowMessage(MsgDefC(MSG_POINT_NOT_RENAMED));
        return false;
    }
    if (refuseSameClass())
        return false;
    const PositionC own = GetModel()->GetTechnicalPointRef()->GetPosition();
    const auto shown = DBCommonFunctionsC::GetMain(id, GetModel()->GetDatabase());
    if (shown.Ptr() && (RefusesHeight(own, shown->GetPosition()) || RefusesHeight(shown->GetPosition(), own)))
        return false;
    const unsigned long averaged = Bit(PositionC::CLASS_AVERAGED) | Bit(PositionC::CLASS_MEASURED);
    const bool joins =
        Averages(GetModel()->GetDatabase()) && (Bit(ownClass) & averaged || (all && hasPoint(old, averaged)));
    // Lists show one point of an id: after a slip in the new id, the other point would seem to be gone.
    const unsigned long question = joins && hasPoint(id, averaged)                 ? MSG_AVERAGE_WITH_POINT
                                   : hasPoint(id, DBCommonFunctionsC::ALL_CLASSES) ? MSG_RENAME_TO_EXISTING
                                                                                   : 0;
    if (!question || m_bIdIsMeant)
        return true;
    MsgDefC message(question, 0, id);
    // Points at two places form no mean: one of them would be left out.
    if (shown.Ptr() && !AverageHelperC::IsOnePlace(own, shown->GetPosition(), GetModel()->GetDatabase(),
                                                   AverageHelperC::BESIDE))
        message.SetMsgText(MsgDefC(MSG_RENAME_TO_EXISTING, 0, id).GetMsgText());
    return ShowMessage(message) != GUI::MessageDialogC::MR_NO;
}

bool DMPointEditControllerC::Validate()
{
    const auto point = GetModel()->GetTechnicalPointRef();
    if (!IsStored(point)) {
        TellDeleted(GetModel()->GetPointId());
        return false;
    }
    if (IsIdNew() && !(askForOthers() && mayBeRenamed())) {
        GetCoordinates().FocusId();
        return false;
    }
    m_oPosition = point->GetPosition();
    auto& coordinates = GetCoordinates().GetCoordinates();
    if (!coordinates.GetChangedByUser())
        return true;
    const PositionC former = m_oPosition;
    if (!Convert(m_oPosition,
                 [&] { return Storable(ConvertLike(coordinates.GetPositionData(), former.GetCRS())); }))
        return false;
    const auto refuses = [&](const auto& other) {
        return !(other == point) && RefusesHeight(m_oPosition, other->GetPosition());
    };
    const StringC id = GetCoordinates().GetPointId();
    if (HidesPlace(m_oPosition, former) &&
        std::ranges::any_of(PointsOfIdC(id, GetModel()->GetDatabase()).GetAll(), refuses))
        return false;
    // When only the height was corrected, the place still comes from the measurements.
    SDI::OptoMeasDataC way;
    if (former.GetCoordinateSubClass() == PositionC::SUBCLASS_HEIGHT_ONLY &&
        MAT::Inverse(way, coordinates.GetPositionData(), former) == MAT::SAME_PLACE)
        m_oPosition.SetCoordinateSubClass(PositionC::SUBCLASS_HEIGHT_ONLY);
    return true;
}

/** The points that get the new id. A mean takes its measurements along. */
std::vector<ODM::DbTechnicalPointRefC> DMPointEditControllerC::pointsToRename() const
{
    const auto point = GetModel()->GetTechnicalPointRef();
    const bool average = point->GetCoordinateClass() == PositionC::CLASS_AVERAGED;
    if (!takesAll() && !average)
        return {point};
    ODM::DbTechnicalPointFilterListC ofId;
    ofId.AppendFilter(ODM::DbTechPointIdFilterC(GetModel()->GetPointId(), false));
    if (!takesAll()) {
        ofId.AppendFilter(ODM::DbTechPointCoordinateClassFilterC(Bit(PositionC::CLASS_AVERAGED) |
                                                                 Bit(PositionC::CLASS_MEASURED)));
    } else if (leavesEstimated()) {
        ofId.AppendFilter(ODM::DbTechPointCoordinateClassFilterC(DBCommonFunctionsC::ALL_CLASSES &
                                                                 ~Bit(PositionC::CLASS_ESTIMATED)));
    }
    std::vector<ODM::DbTechnicalPointRefC> points;
    ODM::DbTechnicalPointIteratorC place;
    ODM::DbTechnicalPointExtentC(GetModel()->GetDatabase()).Select(&ofId, nullptr, place);
    for (; place.Not_done(); place.Advance())
        points.push_back(place.GetElement());
    return points;
}

void DMPointEditControllerC::rename()
{
    auto* job = GetModel()->GetDatabase();
    const StringC id = GetCoordinates().GetPointId();
    const auto former = GetModel()->GetTechnicalPointRef()->GetAbstractPoint();
    const bool isNew = !hasPoint(id, DBCommonFunctionsC::ALL_CLASSES);
    if (DBCommonFunctionsC::GetAbstractPoint(id, job).IsNull() && !former.IsNull() && takesAll() &&
        !leavesEstimated()) {
        former->SetPointId(id);
        return;
    }
    const auto average =
        DBCommonFunctionsC::CheckIfTechPointExistsRef(id, Bit(PositionC::CLASS_AVERAGED), job, false);
    const auto shown = DBCommonFunctionsC::GetMain(id, job);
    const auto named = NamedPoint(job, id);
    // One measurement of a mean is edited without a page for the code, which goes along to a point that is
    // only in a list so far.
    const bool isListed =
        (GetModel()->GetFunctionalityMode() == DMPointEditModelC::FM_Measurement || leavesEstimated()) &&
        CodeOf(named).IsNull() &&
        !hasPoint(id, DBCommonFunctionsC::ALL_CLASSES & ~Bit(PositionC::CLASS_CONTROL) &
                          ~Bit(PositionC::CLASS_ESTIMATED));
    const auto points = pointsToRename();
    const bool hasCode = std::ranges::any_of(points, SharesCode);
    const bool hasLostCode = points.size() == 1 && HasLostCode(points.front());
    for (auto point : points) {
        ForgetWhoseCode(point);
        // The mean of the new id takes in the measurements, and the mean of the former id is deleted.
        if (!average.IsNull() && point->GetCoordinateClass() == PositionC::CLASS_AVERAGED) {
            MoveFeatures({{point->GetUniqueId(), average}}, job);
            point.DeleteObject();
        } else {
            if (shown.Ptr() && point->GetCoordinateClass() == PositionC::CLASS_CONTROL)
                point->SetPosition(CompletedPosition(point->GetPosition(), shown->GetPosition()));
            point->SetAbstractPoint(named);
        }
    }
    if (points.size() == 1)
        TakeCornersAlong(points.front(), GetModel()->GetPointId(), job);
    const bool takesCode = hasCode && !former.IsNull() && (isNew || isListed);
    if (takesCode)
        CopyCode(former, named, job);
    m_sLeftCode = EndCodeWithoutPoints(former, job);
    // Nobody can tell whose values they are: those typed under Data may have been meant for the other point.
    const bool leavesValues = hasCode && m_sLeftCode.IsEmpty() && HasEnteredValue(former);
    m_bHasOtherCode = (takesCode && hasLostCode) || leavesValues;
}

ODM::DbTechnicalPointRefC DMPointEditControllerC::Write()
{
    auto point = GetModel()->GetTechnicalPointRef();
    m_oStored = point->GetPosition();
    if (GetCoordinates().GetCoordinates().GetChangedByUser())
        point->SetPosition(m_oPosition);
    m_sFormerId = IsIdNew() ? GetModel()->GetPointId() : StringC();
    m_sLeftCode = {};
    m_bHasOtherCode = false;
    m_bJoined = IsIdNew() && hasPoint(GetCoordinates().GetPointId(), DBCommonFunctionsC::ALL_CLASSES);
    if (IsIdNew())
        rename();
    return point.IsInDB()
               ? point
               : DBCommonFunctionsC::GetMain(GetCoordinates().GetPointId(), GetModel()->GetDatabase());
}

/** Computes the mean of the id again and, after a new id, that of the former one. */
void DMPointEditControllerC::OnWritten(const ODM::DbTechnicalPointRefC& point)
{
    if (m_poAverage)
        m_poAverage->UpdateData();
    auto* job = GetModel()->GetDatabase();
    const bool isMoved = !(point->GetPosition() == m_oStored);
    if (isMoved)
        MoveFeatures({{point->GetUniqueId(), point}}, job);
    const StringC& id = GetCoordinates().GetPointId();
    if (IsIdNew())
        AverageHelperC::UpdateAverageOf(GetModel()->GetPointId(), job);
    if (IsIdNew() || isMoved)
        m_bOutsideLimits = AverageHelperC::UpdateAverageOf(id, job) && Averages(job);
}

void DMPointEditControllerC::OnStored()
{
    const StringC id = GetCoordinates().GetPointId();
    const bool isRenamed = !m_sFormerId.IsEmpty();
    // A new id may have been meant for the line of the height, or a value may stand in that of the id.
    if (isRenamed) {
        const StringC check = m_bHasOtherCode ? StringC(0, CHECK_BOTH_CODES_TOK) : StringC();
        const StringC renamed = StringC().Format(StringC(0, RENAMED_TOK), id, m_sFormerId);
        // The survey, where the user has said so, names both ids itself.
        Tell(m_bIdIsMeant ? check : check.IsEmpty() ? renamed : renamed + L" " + check);
    }
    if (m_poObservations && !m_poObservations->GetCorrection().IsEmpty())
        Tell(m_poObservations->GetCorrection());
    if (isRenamed) {
        // Measurements that are to join the point follow it to its new id, unless other points have stayed
        // under the former one.
        const bool isLeft = !hasPoint(m_sFormerId, DBCommonFunctionsC::ALL_CLASSES);
        IdGeneratorC::FollowPoint(GetModel()->GetDatabase(), isLeft ? m_sFormerId : id, id);
    }
    if (m_bJoined) {
        auto* job = GetModel()->GetDatabase();
        TellIfHidden(id, job);
        // A setup may have aimed at this id while it had no coordinates yet.
        DBCommonFunctionsC::CheckUnknownBacksightPoint(job, KnownPlace(id, job), false);
    }
    using PointC = ODM::DbTechnicalPointC;
    const auto point = GetModel()->GetTechnicalPointRef();
    const bool isOne = point.IsInDB() && point->GetCoordinateClass() == PositionC::CLASS_MEASURED;
    if (const auto choice = isRenamed && isOne ? point->GetAveragingStatus() : 0;
        choice & (PointC::AS_Never | PointC::AS_Always)) {
        Tell(StringC().Format(StringC(0, choice & PointC::AS_Never ? NEVER_IN_MEAN_TOK : ALWAYS_IN_MEAN_TOK),
                              id));
    }
    // A user who edits one measurement of a mean sees in the list beneath that it lies outside the limits.
    if (m_bOutsideLimits &&
        (isRenamed || GetModel()->GetFunctionalityMode() != DMPointEditModelC::FM_Measurement))
        ShowMessage(MsgDefC(MSG_OUTSIDE_LIMITS, 0, GetCoordinates().GetPointId()));
    // The setup in force still has the orientation that follows from the former coordinates.
    const bool isMoved =
        point.IsInDB() && m_oStored.GetNumOfDimensions() > 0 && !(point->GetPosition() == m_oStored);
    if (isMoved && IsSetUpWith(point, GetModel()->GetDatabase()))
        Tell(StringC().Format(StringC(0, SET_UP_AGAIN_TOK), id));
    // On the page beneath, as what is told of the new id has taken the message line.
    if (!m_sLeftCode.IsEmpty()) {
        OBS::Later([told = m_sLeftCode] {
            if (auto* const page = GUI::DesktopC::Instance()->GetCurrentPage())
                page->ShowMsgStr(told);
        });
    }
    EditCoordinateCtrlC::ViewCoordSysT view{};
    EditCoordinateCtrlC::HeightKindT height{};
    GetCoordinates().GetCoordinates().GetViewType(view, height);
    DMPointEditConfigSetC record;
    record.SetEditPage(GetShownPage());
    record.SetDataView(GetCoordinates().GetView());
    record.SetCoordView(view);
    record.SaveConfig();
}

}  // namespace FWK
