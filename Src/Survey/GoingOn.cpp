#include "GoingOn.h"

#include "QualityText.h"

#include "Coding/FWK_CodeToStore.h"
#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_StatusController.h"
#include "Jobs/FWK_CodeOf.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_JobHelper.h"
#include "Jobs/FWK_LinesAreasManager.h"
#include "Jobs/FWK_LineworkMarks.h"
#include "Jobs/FWK_PointSources.h"
#include "Jobs/FWK_SetupInForce.h"
#include "Jobs/FWK_TransactionManager.h"
#include "Jobs/OpenedByHand.h"
#include "PointEntry/FWK_CodeValues.h"
#include "Points/FWK_LineworkHelper.h"
#include "Points/FWK_MeasResults.h"
#include "Points/FWK_PointsOfId.h"
#include "Points/FeatureDeleting.h"
#include "Points/NewFeatures.h"
#include "Settings/FWK_CodingSettings.h"
#include "Survey/FWK_AutoLogging.h"
#include "Survey/FWK_TestDataEngine.h"

#include "CPI_Archive.h"
#include "CPI_Properties.h"
#include "CPI_Results.h"
#include "GUI_Desktop.h"
#include "GUI_Dialog.h"
#include "MAT.h"
#include "ODM/UsedIds.h"
#include "Tokens/Survey.h"
#include "UTL_Log.h"

#include <ranges>

namespace FWK {

namespace {

enum MeasuredT {
    ANY_MEASURED,
    /** Without marks that were only checked, while a line stayed open. */
    FOR_LINES,
    /** Without corners that the user has taken out of their line in Data either. */
    LEFT_IN_LINES,
    /** Under a new id. */
    NEW_ONE
};

/** Answers whether a point has gone on with a line or area, and is in none now. */
std::function<bool(const ODM::DbTechnicalPointRefC&)> TakenOut(const ODM::DbDatabaseC* job)
{
    std::set<unsigned long> corners;
    for (const auto& feature : ODM::DbFeaturePointsC(job).GetAll())
        corners.insert(feature.points.begin(), feature.points.end());
    return [corners = std::move(corners), job](const ODM::DbTechnicalPointRefC& point) {
        constexpr LineworkFlagT GO_ON[] = {LWF_Continue, LWF_ThreePointCurve, LWF_BeginSpline,
                                           LWF_ContinueSpline, LWF_EndSpline};
        const PointsOfIdC measurements(DBCommonFunctionsC::GetPointId(point), job);
        return std::ranges::find(GO_ON, MarkOf(point)) != std::end(GO_ON) &&
               std::ranges::none_of(measurements.GetAll(), [&](const ODM::DbTechnicalPointRefC& each) {
                   return corners.contains(each.GetUniqueId());
               });
    };
}

/** The point that the user has measured last. Null when there is none. */
ODM::DbTechnicalPointRefC LastMeasured(const ODM::DbDatabaseC* job, MeasuredT which = ANY_MEASURED)
{
    constexpr PointSourceT BY_USER[] = {SOURCE_GNSS_SURVEY, SOURCE_GNSS_INSTANTANEOUS, SOURCE_TPS_SURVEY};
    ODM::DbTechnicalPointFilterListC measured;
    measured.AppendFilter(ODM::DbTechPointCoordinateClassFilterC(
        DBCommonFunctionsC::MapCC2CCF(SDI::PositionC::CLASS_MEASURED) |
        DBCommonFunctionsC::MapCC2CCF(SDI::PositionC::CLASS_NAVIGATED)));
    if (which == NEW_ONE)
        measured.AppendFilter(ODM::DbTechPointFirstFilterC());
    const ODM::DbTechnicalPointSortCriterionC latest(ODM::SO_Descending, ODM::DbTechnicalPointC::SC_UniqueId);
    ODM::DbTechnicalPointIteratorC place;
    const auto isTakenOut = which == LEFT_IN_LINES ? TakenOut(job) : [](const auto&) { return false; };
    ODM::DbTechnicalPointExtentC(job).Select(&measured, &latest, place);
    for (; place.Not_done(); place.Advance()) {
        const auto source = place.GetElement()->GetPosition().GetCoordinateSourcePos();
        if (std::ranges::find(BY_USER, source) != std::end(BY_USER) &&
            !((which == FOR_LINES || which == LEFT_IN_LINES) && IsBesideLines(place.GetElement())) &&
            !isTakenOut(place.GetElement()))
            return place.GetElement();
    }
    return {};
}

/** The line or area to which the user's last point belongs, unless it was ended; null for none. With orEnded
 * also when it was. Corners that were added since, such as typed ones, do not matter. */
ODM::DbFeatureRefC GoesOnFrom(const ODM::DbTechnicalPointRefC& last, const ODM::DbDatabaseC* job,
                              bool orEnded = false)
{
    const ODM::DbFeatureTypeFilterC ordinary(ODM::DbFeatureC::FT_Ordinary);
    const PointsOfIdC measurements(DBCommonFunctionsC::GetPointId(last), job);
    const auto isLast = [&](unsigned long corner) {
        return std::ranges::find(measurements.GetAll(), corner, &ODM::DbTechnicalPointRefC::GetUniqueId) !=
               measurements.GetAll().end();
    };
    // Under Data, older points may have been added behind a new corner, such as those of the hedge beside it.
    // Behind one measured again they were there before.
    const bool isNew = measurements.GetAll().size() == 1 && MarkOf(last) != LWF_None;
    ODM::DbFeatureRefC withAdded;
    bool wasEnded = false;
    // Of several lines that end at the same point, the newest one goes on.
    const auto all = ODM::DbFeaturePointsC(job).GetAll(&ordinary);
    for (const auto& [feature, corners] : std::views::reverse(all)) {
        const auto end = std::ranges::find_if(corners.rbegin(), corners.rend(), isLast);
        // The first corner of an area is its last one, too.
        const auto isOlder = [&](unsigned long corner) {
            return corner < last.GetUniqueId() && corner != corners.front();
        };
        const bool hasOlder = end != corners.rend() && std::any_of(corners.rbegin(), end, isOlder);
        if (end == corners.rend() || (hasOlder && (!isNew || !withAdded.IsNull())))
            continue;
        const auto found = ODM::DbFeatureExtentC(job).CreateRefForUniqueId(feature);
        const auto isEnd = [](const ODM::DbTechnicalPointRefC& corner) {
            const auto mark = MarkOf(corner);
            return mark == LWF_EndLine || mark == LWF_CloseArea;
        };
        const auto corner = LinesAreasManagerC::GetLastPoint(found, job);
        // A height or coordinates typed for the last corner since have no mark. Where others have gone on
        // behind it, as auto points do, its own mark does not count.
        const bool isLastCorner =
            corner.Ptr() && DBCommonFunctionsC::GetPointId(corner) == DBCommonFunctionsC::GetPointId(last);
        // An added corner may have ended the area beside, where it was measured last.
        const auto endsBeside = [&](const ODM::FeaturePointsC& beside) {
            return !beside.points.empty() && std::ranges::max(beside.points) == corner.GetUniqueId();
        };
        const bool isEnded = isEnd(corner) && !(hasOlder && std::ranges::any_of(all, endsBeside));
        const bool goesOn = orEnded || (!isEnded && !((hasOlder || isLastCorner) && isEnd(last)));
        if (hasOlder)
            withAdded = goesOn ? found : ODM::DbFeatureRefC();
        else if (goesOn)
            return found;
        else
            wasEnded = true;
    }
    return wasEnded ? ODM::DbFeatureRefC() : withAdded;
}

/** The newest line or area that runs through a measurement of the point; 0 for none. */
unsigned long NewestThrough(const ODM::DbTechnicalPointRefC& point, const ODM::DbDatabaseC* job)
{
    const ODM::DbFeatureTypeFilterC ordinary(ODM::DbFeatureC::FT_Ordinary);
    const PointsOfIdC measurements(DBCommonFunctionsC::GetPointId(point), job);
    const auto isHere = [&](unsigned long corner) {
        return std::ranges::count(measurements.GetAll(), corner, &ODM::DbTechnicalPointRefC::GetUniqueId) > 0;
    };
    const auto all = ODM::DbFeaturePointsC(job).GetAll(&ordinary);
    for (const auto& [feature, corners] : std::views::reverse(all))
        if (std::ranges::any_of(corners, isHere))
            return feature;
    return 0;
}

/** Opens a line or area for the next points, as if nobody had stopped since its last one. */
void OpenAgain(const ODM::DbFeatureRefC& feature, LinesAreasManagerC::OpenerT opener)
{
    auto& open = *LinesAreasManagerC::Instance();
    open.WorkFor(opener);
    feature->GetGeometryType() == GMP::GeometryBaseC::GT_AREA ? open.OpenArea(feature)
                                                              : open.OpenLine(feature);
    open.NoteOpenedByCode(feature);
    open.ShowUser();
}

/** Enters the code as it stood on the page when its last point was stored. From another station it begins
 * another line, as if it were chosen anew. */
void SelectAgain(EnteredCodeC& entered, const ODM::DbCodeInstanceRefC& code, bool hasLine,
                 bool hasMoved = false)
{
    using CodeT = ODM::DbCodeDescriptorC;
    // The code of a line would keep the next point from being stored while linework is off.
    if (!code.Ptr() || CanPointsHave(*code->GetDescriptor()))
        entered.Select(code);
    const ConfigCodingModelC coding = CodingSettings();
    const auto& own = entered.GetCode();
    const size_t string = coding.GetStringAttrib();
    // The girth of the last tree is not that of the next one, where the coding settings say so. The values of
    // a code that belongs to a whole line stay, and so does what tells lines of one code apart.
    if (own.Ptr() && coding.GetAttributesSetting() == CAT_Default &&
        (!hasLine || own->GetIntendedUse() == CodeT::IUK_PointCode)) {
        const EnteredCodeC::ValuesT values = entered.GetValues();
        entered.SetInitialValues(false);
        if (coding.GetLinework() == CL_On && own->GetStringableFlag() && string > 0 &&
            string <= values.size())
            entered.SetValue(values[string - 1], string - 1);
    }
    // The number of the former line would lead back to it.
    const bool draws =
        own.Ptr() && (own->GetStringableFlag() || own->GetIntendedUse() != CodeT::IUK_PointCode);
    if (hasMoved && draws && coding.GetLinework() == CL_On && string > 0 &&
        string <= entered.GetValues().size())
        entered.SetValue({}, string - 1);
    entered.SetStored();
    entered.SetNewString(hasMoved);
}

/** What is known of the work in a job while it stays in use. */
struct WorkT {
    /** The job in which a survey has begun. It closes when the job is no longer in use. */
    JobHelperC job;
    /** Unique id of the point behind which the user did not want to go on; 0 for none. */
    unsigned long endedBehind = 0;
    /** What he had entered when he left the survey. */
    std::optional<EnteredCodeC::StateT> left;
    /** He had chosen it, another code or none, since the last point. */
    bool isChosen = false;
    /** The lines and areas opened by hand with which he has agreed to go on, by unique id. */
    std::vector<unsigned long> goesOnWith;
    /** He has said LATER, and chosen no code since. */
    bool isAwaited = false;

    void BeginIn(ODM::DbDatabaseC* used)
    {
        if (job.GetDatabase() == used)
            return;
        UTL_CHECK(job.AttachDatabase(used));
        endedBehind = 0;
        left.reset();
        goesOnWith.clear();
        isAwaited = false;
    }
};

WorkT& Work()
{
    // Never destroyed: at the end of the process the job has gone before.
    static WorkT& s_work = *new WorkT;
    return s_work;
}

std::vector<unsigned long> OpenedByHand()
{
    std::vector<unsigned long> opened;
    for (const auto& feature : LinesAreasManagerC::Instance()->GetNew())
        opened.push_back(feature.GetUniqueId());
    return opened;
}

bool WantsToGoOn(const StringC& what, unsigned short question = GO_ON_WITH_TOK)
{
    using BoxT = GUI::MessageDialogC;
    return ShowMessage(MsgDefC(BoxT::MT_QUESTION, 0, StringC().Format(StringC(0, question), what),
                               BoxT::MR_YES | BoxT::MR_NO)) == BoxT::MR_YES;
}

enum AnswerT { YES, LATER, NO };

/** Whoever measures a bench before he goes on with the hedge of the day before says neither YES nor NO. */
AnswerT AskToGoOn(const StringC& what)
{
    using BoxT = GUI::MessageDialogC;
    BoxT box;
    box.SetMessageTitle(BoxT::MT_QUESTION, 0);
    box.SetMessageStr(StringC().Format(StringC(0, GO_ON_OR_END_TOK), what));
    box.SetFunctionKey(KEY_F4, BOX_YES_TOK);
    box.SetFunctionKey(KEY_F5, LATER_KEY_TOK);
    box.SetFunctionKey(KEY_F6, BOX_NO_TOK);
    const unsigned long answer = box.Execute();
    // Also with ESC nothing is ended.
    return answer == BoxT::OWN_KEY + KEY_F4 ? YES : answer == BoxT::OWN_KEY + KEY_F6 ? NO : LATER;
}

/** As WantsToGoOn, behind START. Whoever has not read the question presses STOP at the end of his way: it
 * stops the auto points, and the question stays. */
bool WantsToGoOn(const StringC& what, const std::function<void()>& stop)
{
    if (!AutoLogModelC::IsAnyRunning())
        return WantsToGoOn(what);
    GUI::MessageDialogC box;
    box.SetMessageTitle(GUI::MessageDialogC::MT_QUESTION, 0);
    box.SetMessageStr(StringC().Format(StringC(0, GO_ON_WITH_TOK), what));
    box.SetFunctionKey(KEY_F1, STOP_KEY_TOK);
    box.SetFunctionKey(KEY_F4, BOX_YES_TOK);
    box.SetFunctionKey(KEY_F6, BOX_NO_TOK);
    const unsigned long answer = box.Execute();
    if (answer != GUI::MessageDialogC::OWN_KEY + KEY_F1)
        return answer == GUI::MessageDialogC::OWN_KEY + KEY_F4;
    stop();
    return WantsToGoOn(what);
}

/** Such as Line0001 (KERB). */
StringC NameOf(const ODM::DbFeatureRefC& line, const ODM::DbCodeInstanceRefC& code)
{
    const StringC name = code.Ptr() ? code->GetDescriptor()->GetCodeId() : StringC();
    return line.IsNull() ? name : line->GetFeatureId() + (name.IsEmpty() ? L"" : L" (" + name + L")");
}

/** A line or area that the user had opened for his next point. */
struct NewT {
    ODM::DbFeatureRefC feature;
    /** For the next point. Where nothing has been drawn yet, that of the user's last point, unless it would
     * begin an area beside the line, or a line beside the area. */
    ODM::DbCodeInstanceRefC code;
    StringC name;
    /** The question about the user's last point would name the same line, or only the same code. */
    bool isSame;
};

/** From another station no line leads to the next point, but an empty one can begin there. */
std::vector<NewT> NewBefore(const ODM::DbDatabaseC* job, const ODM::DbFeatureRefC& ofLast,
                            const ODM::DbCodeInstanceRefC& codeOfLast, bool hasMoved)
{
    std::vector<NewT> found;
    TransactionManagerC::Read([&] {
        const auto last = LastMeasured(job);
        for (const auto& feature : GetOpenedByHand(job, last.IsNull() ? 0 : last.GetUniqueId())) {
            if (hasMoved && !LinesAreasManagerC::GetLastPoint(feature, job).IsNull())
                continue;
            const auto own = feature == ofLast ? codeOfLast : DrawnAs(feature);
            const bool hasSameCode = own.Ptr() && NameOf({}, own) == NameOf({}, codeOfLast);
            const auto others =
                feature->GetGeometryType() == GMP::GeometryBaseC::GT_AREA ? DMF_Lines : DMF_Areas;
            const bool beginsOther = codeOfLast.Ptr() && CodingSettings().GetLinework() == CL_On &&
                                     Draws(*codeOfLast->GetDescriptor(), others);
            found.push_back({feature, own.Ptr() || beginsOther ? own : codeOfLast, NameOf(feature, own),
                             feature == ofLast || (ofLast.IsNull() && hasSameCode)});
        }
    });
    return found;
}

/** Whoever walks along a trench may expect a line of it where its code draws none. Whoever logs points for a
 * surface reads that once at most. last: the last auto point of the job. */
void TellIfNoneOpen(const EnteredCodeC& entered, const ODM::DbTechnicalPointRefC& last,
                    const ODM::DbDatabaseC* job)
{
    static bool s_isTold = false;
    const auto& open = *LinesAreasManagerC::Instance();
    const auto code = entered.GetCode();
    const auto kind = entered.GetKind();
    const bool isOfPoint =
        kind == ODM::DbCodeDescriptorC::IUK_PointCode || kind == ODM::DbCodeDescriptorC::IUK_None;
    const bool draws =
        CodingSettings().GetLinework() == CL_On && (!isOfPoint || (code.Ptr() && code->GetStringableFlag()));
    // What was told since, such as that they begin only when the occupation ends, counts more.
    if (s_isTold || entered.GetText().IsEmpty() || draws ||
        !open.GetFirstOpen(LinesAreasManagerC::OPENER_AUTO_POINTS).IsNull() ||
        !open.GetFirstOpen(LinesAreasManagerC::OPENER_POINTS).IsNull() || !open.GetNew().empty() ||
        !GUI::DesktopC::Instance()->GetMessageText().IsEmpty())
        return;
    const auto before = last.IsNull() ? ODM::DbCodeInstanceRefC() : CodeOf(last);
    if (before.Ptr() && before->GetDescriptor() == code && GoesOnFrom(last, job, true).IsNull())
        return;
    s_isTold = true;
    Tell(NONE_OPEN_TOK);
}

/** The line or area that the auto points drew last, unless it was ended; null for none. */
ODM::DbFeatureRefC ClosedLogged(const ODM::DbDatabaseC* job)
{
    const auto last = LastAutoPoint(job);
    return last.IsNull() ? ODM::DbFeatureRefC() : GoesOnFrom(last, job);
}

bool LacksRequired(const EnteredCodeC& entered)
{
    const AttributesT attributes = AttributesOf(*entered.GetCode());
    const EnteredCodeC::ValuesT& values = entered.GetValues();
    for (size_t i = 0; i < std::min(attributes.size(), values.size()); ++i)
        if (attributes[i]->GetCodeAttrDescrStatus() & ODM::DbCodeAttributeDescriptorC::CAS_Mandatory &&
            values[i].GetValueType() == ODM::DbVariantC::VT_None)
            return true;
    return false;
}

/** The corners of a line that the auto points have just begun, which is deleted. */
std::vector<unsigned long> TakeCorners(const ODM::DbFeatureRefC& begun, const ODM::DbDatabaseC* job)
{
    std::vector<unsigned long> corners;
    for (auto& [feature, points] : ODM::DbFeaturePointsC(job).GetAll())
        if (feature == begun.GetUniqueId())
            corners = points;
    // A line of a single point begins and ends there.
    corners.erase(std::ranges::unique(corners).begin(), corners.end());
    DeleteFeature(begun, job);
    return corners;
}

/** The auto points that were stored after this one. */
std::vector<unsigned long> LoggedSince(const ODM::DbTechnicalPointRefC& last, const ODM::DbDatabaseC* job)
{
    std::vector<unsigned long> logged;
    const ODM::DbTechnicalPointSortCriterionC latest(ODM::SO_Descending, ODM::DbTechnicalPointC::SC_UniqueId);
    ODM::DbTechnicalPointIteratorC place;
    ODM::DbTechnicalPointExtentC(job).Select(nullptr, &latest, place);
    for (; place.Not_done() && place.GetElement().GetUniqueId() > last.GetUniqueId(); place.Advance())
        if (IsAutoPoint(place.GetElement()->GetPosition().GetCoordinateSourcePos()))
            logged.push_back(place.GetElement().GetUniqueId());
    std::ranges::reverse(logged);
    return logged;
}

/** The line, which is open for the auto points, goes on with these corners. */
void Join(const ODM::DbFeatureRefC& line, const std::vector<unsigned long>& corners,
          const ODM::DbDatabaseC* job)
{
    const auto type = line->GetGeometryType() == GMP::GeometryBaseC::GT_AREA ? DMF_Areas : DMF_Lines;
    double time = line->GetModificationTime();
    auto& open = *LinesAreasManagerC::Instance();
    open.WorkFor(LinesAreasManagerC::OPENER_AUTO_POINTS);
    bool isBent = true;
    GMP::RefCountPtrC<GMP::GeometryC> geometry;
    for (const unsigned long corner : corners) {
        const auto point = ODM::DbTechnicalPointExtentC(job).CreateRefForUniqueId(corner);
        time = point->GetTimeStamp();
        isBent = isBent && BendingOf(*line).bend != LWF_Continue;
        MarkPoint(point, isBent && IsSplineOpen(line) ? LWF_ContinueSpline : LWF_Continue);
        if (isBent) {
            type == DMF_Areas ? MeasResultsC::AddPointToOpenAreas(point, job, false)
                              : MeasResultsC::AddPointToOpenLines(point, job, false);
            continue;
        }
        // There may be thousands: the shape is stored once.
        if (!geometry.get())
            geometry = line->GetGeometry();
        auto* const shape = dynamic_cast<GMP::SegmentCollectionC*>(geometry.get());
        LinesAreasManagerC::AddPointToSegmentCollection(point, job, shape, type, false, false);
    }
    open.ShowUser();
    if (geometry.get())
        line->SetGeometry(geometry);
    line->SetModificationTime(time);
}

/** Where the receiver is; nothing while it does not know. */
std::optional<SDI::PositionC> Here()
{
    const auto* const receiver = StatusController();
    SDI::PositionC here;
    const bool isKnown =
        receiver && receiver->getPosition(receiver->getPositionHandleLast(0), &here, nullptr) == CPI::RC_OK;
    return isKnown ? std::optional(here) : std::nullopt;
}

/** Where the user has stopped the auto points. */
std::optional<SDI::PositionC>& StoppedAt()
{
    static std::optional<SDI::PositionC> s_place;
    return s_place;
}

/** Whether the next auto point lies farther from the last corner than anybody goes on from who has stopped at
 * a gate or for lunch. False while the receiver has no position. */
bool BeginsElsewhere(const ODM::DbTechnicalPointRefC& corner, const AutoLogEngineC& engine)
{
    constexpr double ELSEWHERE = 50;
    const auto here = Here();
    const auto isFarFrom = [&](const SDI::PositionC& place, double distance) {
        SDI::OptoMeasDataC way;
        return MAT::Inverse(way, place, *here) != MAT::IMPOSSIBLE && way.GetHorizontalDistance() > distance;
    };
    // Whoever logs a point each 100 m may have driven on that far before he stopped. By time, or where
    // positions were too poor, the last corner may lie anywhere behind him.
    return corner.Ptr() && here && !TestDataEngineC::IsEnabled() &&
           isFarFrom(corner->GetPosition(), ELSEWHERE + engine.GetSettings().GetAutoLogDistDiff()) &&
           (!StoppedAt() || isFarFrom(*StoppedAt(), ELSEWHERE));
}

/** Opens the lines and areas that the offset points have drawn last, if the user wants them to go on. The
 * survey has asked already, unless he had measured a point since he opened them. */
void OpenLinesOf(const MissedOffsetsT& offsets, const ODM::DbDatabaseC* job,
                 const std::function<void()>& stop, const std::weak_ptr<void>& page)
{
    auto& open = *LinesAreasManagerC::Instance();
    if (!open.GetNew().empty())
        return;
    for (const auto& [type, last] : offsets) {
        ODM::DbFeatureRefC line;
        StringC what;
        TransactionManagerC::Read([&] {
            line = GoesOnFrom(last, job);
            what = line.IsNull() ? StringC() : NameOf(line, DrawnAs(line));
        });
        if (line.IsNull() || open.IsLineOpen(line) || open.IsAreaOpen(line))
            continue;
        const bool goesOn = WantsToGoOn(what, stop);
        if (page.expired())
            return;
        if (goesOn)
            line->GetGeometryType() == GMP::GeometryBaseC::GT_AREA ? open.OpenArea(line)
                                                                   : open.OpenLine(line);
    }
}

/** In metres. */
struct OffsetT {
    double right;
    double up;
};

/** Where the offset point lies from its auto point: the settings may be those of another job since. */
OffsetT OffsetOf(const ODM::DbTechnicalPointRefC& point, const AutoLogOffsetModelC& settings,
                 const ODM::DbDatabaseC* job)
{
    OffsetT offset{settings.GetHorizontalOffset(), settings.GetHeightOffset()};
    TransactionManagerC::Read([&] {
        const ODM::DbPointResultSortCriterionC latest(ODM::SO_Descending);
        ODM::DbPointResultIteratorC place;
        ODM::DbPointResultExtentC(job).Select(nullptr, &latest, place);
        // The result is stored behind its point.
        while (place.Not_done() && place.GetElement().GetUniqueId() > point.GetUniqueId() &&
               place.GetElement()->GetTechnicalPoint() != point)
            place.Advance();
        const auto* const values = place.Not_done() && place.GetElement()->GetTechnicalPoint() == point
                                       ? place.GetElement()->GetGenericPointResData()
                                       : nullptr;
        const auto* const right = values ? values->GetVariant(L"_HorizOffset") : nullptr;
        const auto* const up = values ? values->GetVariant(L"_HtOffset") : nullptr;
        if (right && up)
            offset = {right->GetDoubleVal(), up->GetDoubleVal()};
    });
    return offset;
}

/** The auto points logged since the start get their offset points. The last one gets them with the next. */
void StoreOffsetsSince(const MissedOffsetsT& missed, const AutoLogEngineC& engine,
                       const ODM::DbDatabaseC* job)
{
    const LineworkHelperC::LineworkAutoLogLockC lock;
    std::vector<AutoLogOffsetC> offsets;
    for (const auto& [type, last] : missed)
        offsets.emplace_back(type).GetModel()->SetCode(engine.GetOffset(type)->GetCode());
    const size_t count = engine.GetAutoLogModel()->GetPointDescModel()->GetAutoStoredPointsCount();
    // There may be thousands: in a single transaction they are stored more quickly.
    TransactionManagerC::Write([&] {
        const auto logged = LoggedSince(missed.begin()->second, job);
        for (size_t i = logged.size() - std::min(logged.size(), count); i < logged.size(); ++i)
            for (AutoLogOffsetC& offset : offsets)
                if (!offset.AddMeasPoint(ODM::DbTechnicalPointExtentC(job).CreateRefForUniqueId(logged[i])))
                    return;
        if (!engine.IsRunning())
            std::ranges::for_each(offsets, &AutoLogOffsetC::Finalize);
    });
}

}  // namespace

bool HasMoved(const ODM::DbDatabaseC* job)
{
    bool hasMoved = false;
    TransactionManagerC::Read([&] {
        // Without a total station the last point is not looked for: there may be thousands of imported ones.
        const auto last = SetupInForce(job).IsNull() ? ODM::DbTechnicalPointRefC() : LastMeasured(job);
        hasMoved = !last.IsNull() && !StationThatDoesNotFit(SetupInForce(job), last).IsEmpty();
    });
    return hasMoved;
}

StringC GoOn(EnteredCodeC& entered, ODM::DbDatabaseC* job, const std::weak_ptr<void>& survey, bool wasMoved)
{
    WorkT& work = Work();
    auto& open = *LinesAreasManagerC::Instance();
    auto line = open.GetFirstOpen(LinesAreasManagerC::OPENER_POINTS);
    const bool hasMoved = HasMoved(job);
    const bool isBack = wasMoved && !hasMoved;
    const bool isAsked = (isBack || work.job.GetDatabase() != job) && line.IsNull();
    work.BeginIn(job);
    unsigned long last = 0;
    ODM::DbCodeInstanceRefC code;
    StringC what;
    bool hasLine = false;
    ODM::DbFeatureRefC mistaken;
    TransactionManagerC::Read([&] {
        auto point = LastMeasured(job, FOR_LINES);
        if (point.IsNull() || (hasMoved && !isAsked))
            return;
        last = point.GetUniqueId();
        // A move has ended it, also one that was none.
        const bool orEnded = isBack || hasMoved;
        if (isAsked)
            line = GoesOnFrom(point, job, orEnded);
        // Whoever has corrected an earlier corner goes on behind the last one.
        if (isAsked && line.IsNull()) {
            const auto corner = LastMeasured(job, NEW_ONE);
            const auto its = corner.IsNull() ? ODM::DbFeatureRefC() : GoesOnFrom(corner, job, orEnded);
            if (!its.IsNull() && its.GetUniqueId() == NewestThrough(point, job)) {
                line = its;
                point = corner;
            }
        }
        if (isAsked && line.IsNull()) {
            const auto corner = LastMeasured(job, LEFT_IN_LINES);
            line = corner.IsNull() || corner == point ? ODM::DbFeatureRefC() : GoesOnFrom(corner, job);
            point = line.IsNull() ? point : corner;
        }
        code = SharesCode(point) ? CodeOf(point) : ODM::DbCodeInstanceRefC();
        if (!code.Ptr() && !line.IsNull())
            code = CodeOf(line);
        if (code.Ptr() && !line.IsNull()) {
            const auto drawn = DrawnAs(line);
            const bool isOther = drawn.Ptr() && drawn->GetDescriptor() != code->GetDescriptor();
            const bool byPoints = isOther && drawn->GetDescriptor()->GetStringableFlag();
            const bool wasBefore =
                PointsOfIdC(DBCommonFunctionsC::GetPointId(point), job).GetAll().front() != point;
            const bool draws = code->GetDescriptor()->GetStringableFlag();
            const bool isCorrected = WasCorrected(code) && !draws;
            const auto isHere = [&](const GMP::VertexC& corner) {
                return corner.GetID() == point.GetUniqueId();
            };
            const auto shape = line->GetGeometry();
            // A corner that became a tree may have been taken out since, of a line without a code. A tree
            // that was there before has kept its code: the wall that runs to either goes on as a wall.
            if (drawn.IsNull() && isCorrected)
                code = {};
            // Who made a wall of the last corner, and took it out, goes on with the wall.
            else if (isOther && draws && !wasBefore && WasCorrected(code) && shape.get() &&
                     std::ranges::none_of(shape->vertices(), isHere))
                mistaken = std::exchange(line, {});
            else if (isOther && (isCorrected ? byPoints || CodeOf(line).Ptr() : byPoints && wasBefore))
                code = drawn;
            // What began only because the code was wrong is over.
            else if (!isOther && isCorrected && open.IsOpenedByCode(line) && shape.get() &&
                     std::ranges::all_of(shape->vertices(), isHere))
                mistaken = std::exchange(line, {});
        }
        hasLine = !line.IsNull();
        // From another station only its code goes on.
        if (hasMoved)
            line = {};
        what = NameOf(line, code);
    });
    if (open.IsLineOpen(mistaken))
        open.CloseLine(mistaken);
    if (open.IsAreaOpen(mistaken))
        open.CloseArea(mistaken);
    // A point that waits to be stored has its code already.
    const bool hasCode = !entered.GetText().IsEmpty();
    const auto left = std::exchange(work.left, {});
    // From another station the code begins another line, as if it were chosen anew.
    const bool beginsNew = left && (work.isChosen || (hasMoved && !left->text.IsEmpty()));
    // While the line with which he went on waits for its next point, the code is that of the line.
    const auto opened = OpenedByHand();
    const bool isWaiting = !opened.empty() && opened == work.goesOnWith;
    if (left && !isBack && !hasCode && (beginsNew || isWaiting)) {
        entered.Restore(*left, {});
        entered.SetNewString(beginsNew);
        entered.Notify(EnteredCodeC::NC_CODE_CHANGED);
        return {};
    }
    StringC begun;
    bool isDeclined = false;
    for (const NewT& each : isAsked ? NewBefore(job, line, code, hasMoved) : std::vector<NewT>()) {
        const bool isWanted = WantsToGoOn(each.name, GO_ON_OR_END_TOK);
        if (survey.expired())
            return {};
        if (!isWanted) {
            isDeclined |= each.isSame;
            continue;
        }
        each.feature->GetGeometryType() == GMP::GeometryBaseC::GT_AREA ? open.OpenArea(each.feature)
                                                                       : open.OpenLine(each.feature);
        TransactionManagerC::Read([&] {
            // Of several, the page had the code of the user's last point.
            if (!hasCode && (begun.IsEmpty() || each.feature == line))
                SelectAgain(entered, each.code, true);
            begun += (begun.IsEmpty() ? L"" : L", ") + NameOf(each.feature, each.code);
        });
    }
    if (!begun.IsEmpty()) {
        work.goesOnWith = OpenedByHand();
        return StringC().Format(StringC(0, GOING_ON_WITH_TOK), begun);
    }
    if (what.IsEmpty() || (last == work.endedBehind && !isBack) || !open.GetNew().empty() ||
        (hasCode && line.IsNull()))
        return {};
    // A point that waits may have a code that was chosen since, or none.
    const bool isChosen = entered.GetNewString();
    // Only with linework does a point with another code, or with none, leave the line.
    const bool canWait = !line.IsNull() && !hasCode && code.Ptr() && CodingSettings().GetLinework() == CL_On;
    const auto ask = [&] {
        if (canWait)
            return AskToGoOn(what);
        return WantsToGoOn(what, line.IsNull() ? GO_ON_WITH_TOK : GO_ON_OR_END_TOK) ? YES : NO;
    };
    const AnswerT answer = isChosen || isDeclined ? NO : isAsked ? ask() : YES;
    if (answer == NO) {
        work.endedBehind = last;
        // Whoever means to begin the next line with the same code does not see on the first page that none is
        // chosen. That a measured point waits counts more, but not where the total station stands.
        const GUI::DialogC* const page = GUI::DesktopC::Instance()->GetCurrentPage();
        const bool isTold = !isChosen && !hasCode && code.Ptr() && page &&
                            (isBack || hasMoved || page->pageMessage().IsEmpty());
        return isTold && !survey.expired() ? StringC(0, NO_CODE_CHOSEN_TOK) : StringC();
    }
    if (survey.expired())
        return {};
    TransactionManagerC::Read([&] {
        if (isAsked && !line.IsNull())
            OpenAgain(line, LinesAreasManagerC::OPENER_POINTS);
        if (!hasCode)
            SelectAgain(entered, code, hasLine, hasMoved);
    });
    work.isAwaited = answer == LATER;
    if (answer == LATER) {
        entered.Select(ODM::DbCodeDescriptorRefC());
        return StringC(0, NO_CODE_CHOSEN_TOK);
    }
    // That a measured point waits counts more.
    return hasCode && !isAsked ? StringC() : StringC().Format(StringC(0, GOING_ON_WITH_TOK), what);
}

void NoteChosen(const EnteredCodeC& entered, ODM::DbDatabaseC* job)
{
    // Whoever has chosen a code before the survey began was not asked.
    if (job)
        Work().BeginIn(job);
    Work().left = entered.GetState();
    Work().isChosen = entered.GetNewString();
}

bool IsCodeAwaited(const EnteredCodeC& entered)
{
    return Work().isAwaited = Work().isAwaited && entered.GetText().IsEmpty();
}

void ShowLogged(EnteredCodeC& entered, const ODM::DbDatabaseC* job)
{
    const auto& manager = *LinesAreasManagerC::Instance();
    const auto open = manager.GetFirstOpen(LinesAreasManagerC::OPENER_AUTO_POINTS);
    // A line that the user has opened by hand takes auto points without a code, too.
    const bool isByHand = open.IsNull() ? !manager.GetNew().empty() : !manager.IsOpenedByCode(open);
    // Whoever has chosen none wants none.
    if (!entered.GetText().IsEmpty() || entered.GetNewString() || isByHand)
        return;
    TransactionManagerC::Read([&] {
        const auto line = open.IsNull() ? ClosedLogged(job) : open;
        const auto code = line.IsNull() ? ODM::DbCodeInstanceRefC() : CodeOf(line);
        if (!code.Ptr())
            return;
        // Should the user want a new line, it does not get the values of this one.
        if (open.IsNull())
            entered.Select(code->GetDescriptor(), UsualValues(*code->GetDescriptor()));
        else
            SelectAgain(entered, code, true);
    });
}

void NoteStopped() { StoppedAt() = Here(); }

void GoOnLogging(const AutoLogEngineC& engine, const EnteredCodeC& measured, const ODM::DbDatabaseC* job,
                 const std::function<bool()>& start, const std::function<void()>& stop,
                 const std::weak_ptr<void>& page)
{
    using ManagerT = LinesAreasManagerC;
    auto& open = *ManagerT::Instance();
    EnteredCodeC& entered = engine.GetAutoLogModel()->GetPointDescModel()->GetEnteredCode();
    const bool isLinework = CodingSettings().GetLinework() == CL_On;
    const size_t string = isLinework ? CodingSettings().GetStringAttrib() : 0;
    const EnteredCodeC::ValuesT values = entered.GetValues();
    const std::set<size_t> typed = entered.GetEntered();
    const bool hasString = string > 0 && string <= values.size() &&
                           values[string - 1].GetValueType() != ODM::DbVariantC::VT_None;
    ODM::DbFeatureRefC line;
    StringC what;
    bool isAskedFirst = false;
    // No code leads to it: the user had opened it under Data, or linework is off.
    bool isByHand = false;
    ODM::DbTechnicalPointRefC last;
    // What the auto points drew before STOP. The user's measured points may go on with it, too.
    const auto present = open.GetFirstOpen(ManagerT::OPENER_AUTO_POINTS);
    const bool isUsers = !present.IsNull() && present == open.GetFirstOpen(ManagerT::OPENER_POINTS);
    ODM::DbTechnicalPointRefC corner;
    LineworkFlagT mark = LWF_None;
    const auto find = [&] {
        last = LastAutoPoint(job);
        line = !present.IsNull() || last.IsNull() ? present : GoesOnFrom(last, job);
        corner = present.IsNull() ? ODM::DbTechnicalPointRefC() : ManagerT::GetLastPoint(present, job);
        mark = MarkOf(corner);
        if (!present.IsNull() && !BeginsElsewhere(corner, engine))
            return;
        const auto code = line.IsNull() ? ODM::DbCodeInstanceRefC() : DrawnAs(line);
        const auto users = isUsers ? ODM::DbFeatureRefC() : open.GetFirstOpen(ManagerT::OPENER_POINTS);
        const auto usersCode = users.IsNull() ? ODM::DbCodeInstanceRefC() : DrawnAs(users);
        const auto isEntered = [&](const ODM::DbCodeInstanceRefC& each) {
            return each.Ptr() && each->GetDescriptor() == entered.GetCode();
        };
        // The auto points join the user's line by themselves.
        const bool joinsUsers = !users.IsNull() && (!isLinework || !usersCode.Ptr());
        isByHand = !line.IsNull() && present.IsNull() && !joinsUsers &&
                   (!isLinework || (!code.Ptr() && entered.GetText().IsEmpty() && !entered.GetNewString()));
        if (isByHand) {
            what = NameOf(line, code);
        } else if (isLinework && isEntered(code) && !isEntered(usersCode)) {
            what = NameOf(line, code);
            // A page would ask for these values before any point is stored, and the line may have them.
            isAskedFirst = LacksRequired(entered);
        }
    };
    // With a string, such as the 2 of KERB 2, the code finds its line by itself.
    // Whoever has opened the line by hand, or chosen a code since, has said how they go on.
    const bool mayEnd = isLinework && open.IsOpenedByCode(present) && !entered.GetNewString();
    if ((present.IsNull() || mayEnd) && open.GetNew().empty() && !hasString)
        TransactionManagerC::Read(find);
    // Whoever leaves the survey without STOP has stopped elsewhere.
    StoppedAt().reset();
    const auto goOn = [&] {
        const ManagerT::StateC before;
        StringC begunAs;
        const bool goesOn = TransactionManagerC::Write([&] {
            const auto begun = open.GetFirstOpen(ManagerT::OPENER_AUTO_POINTS);
            // It took his measured points, too, but with linework not the trees that he measures beside it.
            const bool isForMeasured = !isLinework || measured.GetText().IsEmpty();
            if ((isUsers || (isByHand && isForMeasured)) &&
                open.GetFirstOpen(ManagerT::OPENER_POINTS).IsNull())
                OpenAgain(line, ManagerT::OPENER_POINTS);
            OpenAgain(line, ManagerT::OPENER_AUTO_POINTS);
            // It has not ended there.
            if (MarkOf(corner) != mark)
                MarkPoint(corner, mark == LWF_None ? LWF_Continue : mark);
            if (isByHand)
                return Join(line, LoggedSince(last, job), job);
            const EnteredCodeC::ValuesT drawnWith = StoredValues(*DrawnAs(line));
            if (!begun.IsNull()) {
                begunAs = begun->GetFeatureId();
                Join(line, TakeCorners(begun, job), job);
            }
            const auto own = CodeOf(line);
            if (own.Ptr())
                entered.KeepValues(drawnWith);
            // Where each point has its own values, they share only the string.
            else if (string > 0 && string <= drawnWith.size())
                entered.SetValue(drawnWith[string - 1], string - 1);
            for (const size_t value : typed)
                entered.SetValue(values[value], value);
            // Perhaps no further point comes, with which they would be stored.
            if (own.Ptr() && !begun.IsNull() && !typed.empty()) {
                const ManagerT::LoggingC logging;
                StoreCode({entered.GetCode(), entered.GetValues(), CodeToStoreT::CF_Replace}, line,
                          line->GetModificationTime());
            }
        });
        if (!goesOn) {
            before.Restore();
            return;
        }
        if (!isByHand)
            entered.SetNewString(false);
        // The message of the new line is not true any more. Before the start the first point tells; and the
        // battery or the card may have stopped it.
        if (AutoLogModelC::IsAnyRunning())
            Tell(StringC().Format(StringC(0, GOING_ON_WITH_TOK), line->GetFeatureId()));
        else if (GUI::DialogC* const current = GUI::DesktopC::Instance()->GetCurrentPage();
                 current && !begunAs.IsEmpty()) {
            // STOP has named the new line, perhaps behind the gaps in it.
            const StringC told = current->pageMessage();
            if (const int at = told.Find(begunAs); at >= 0)
                current->ShowMsgStr(told.Left(at) + line->GetFeatureId() +
                                    told.Mid(at + begunAs.GetLength()));
        }
    };
    // The page takes the code of their line or area, and has none once that is ended or deleted under Data.
    static bool s_hadCode = false;
    const bool hasCode = !entered.GetText().IsEmpty();
    if (std::exchange(s_hadCode, hasCode) && !hasCode && !entered.GetNewString() && present.IsNull() &&
        open.GetNew().empty() && GUI::DesktopC::Instance()->GetMessageText().IsEmpty())
        Tell(NO_CODE_CHOSEN_TOK);
    // Whoever has begun a path by hand, and walks on with auto points, may expect that they join it. What the
    // start tells counts more, such as that they begin only when the occupation ends.
    const auto tellBeside = [&] {
        const auto users = open.GetFirstOpen(ManagerT::OPENER_POINTS);
        const bool isBeside = !users.IsNull() && users != open.GetFirstOpen(ManagerT::OPENER_AUTO_POINTS) &&
                              users->GetStoredPointKind() == ODM::DbFeatureC::SPK_All &&
                              !ManagerT::GetLastPoint(users, job).IsNull();
        if (const auto code = isBeside ? DrawnAs(users) : ODM::DbCodeInstanceRefC(); code.Ptr())
            Tell(StringC().Format(StringC(0, BESIDE_USERS_LINE_TOK), users->GetFeatureId(),
                                  L" (" + CodeToGoOn(*code) + L")"));
    };
    if (isLinework && !hasCode && open.GetNew().empty())
        TransactionManagerC::Read(tellBeside);
    if (!isAskedFirst && !start())
        return;
    // Whoever had offset points is asked about them next.
    if (what.IsEmpty() && MissedOffsets(job).empty())
        TransactionManagerC::Read([&] { TellIfNoneOpen(entered, last, job); });
    if (!what.IsEmpty() && !present.IsNull()) {
        // As with another code, a curve or spline goes on when the line does.
        open.WorkFor(ManagerT::OPENER_AUTO_POINTS);
        present->GetGeometryType() == GMP::GeometryBaseC::GT_AREA ? open.CloseArea(present)
                                                                  : open.CloseLine(present);
        open.ShowUser();
    }
    if (!what.IsEmpty() && (isAskedFirst ? WantsToGoOn(what) : WantsToGoOn(what, stop)) && !page.expired())
        goOn();
    if (isAskedFirst && !page.expired())
        start();
}

MissedOffsetsT MissedOffsets(const ODM::DbDatabaseC* job)
{
    using SDI::PositionC;
    if (CPI::HasProperty(CPI::PROP_REDUCED_GNSS) || !job ||
        CPI::TemporaryArchiveC(0, TMP_POINT_OFFSET).Load() ||
        CPI::TemporaryArchiveC(0, TMP_POINT_OFFSET_OTHER).Load())
        return {};
    // As LastAutoPoint: a large job begins as quickly.
    constexpr int LOOKED_AT = 1000;
    MissedOffsetsT missed;
    TransactionManagerC::Read([&] {
        const ODM::DbTechnicalPointSortCriterionC latest(ODM::SO_Descending,
                                                         ODM::DbTechnicalPointC::SC_UniqueId);
        ODM::DbTechnicalPointIteratorC place;
        ODM::DbTechnicalPointExtentC(job).Select(nullptr, &latest, place);
        ODM::DbTechnicalPointRefC next;
        for (int i = 0; i < LOOKED_AT && place.Not_done(); ++i, place.Advance()) {
            const auto point = place.GetElement();
            const PositionC position = point->GetPosition();
            const auto source = position.GetCoordinateSourcePos();
            if (IsOffsetPoint(source)) {
                const bool isFirst =
                    source == PositionC::SOURCE_GNSS_OFFSET_1 || source == PositionC::SOURCE_TPS_OFFSET_1;
                missed.emplace(isFirst ? AutoLogOffsetModelC::OT_First : AutoLogOffsetModelC::OT_Second,
                               point);
            } else if (IsAutoPoint(source)) {
                // Each auto point is followed by the offset points of the one before it, unless the user
                // stood still.
                if (!missed.empty() ||
                    (!next.IsNull() && MAT::IsWay(position, next->GetPosition(), PositionC::CQ_POSITION)))
                    break;
                next = point;
            }
        }
    });
    return missed;
}

void GoOnWithOffsets(const AutoLogEngineC& engine, const MissedOffsetsT& missed, const ODM::DbDatabaseC* job,
                     const std::function<void()>& stop, const std::weak_ptr<void>& page)
{
    StringC what;
    std::map<AutoLogOffsetModelC::OffsetTypeT, OffsetT> offsets;
    for (const auto& [type, point] : missed) {
        offsets[type] = OffsetOf(point, *engine.GetOffset(type), job);
        const double right = offsets[type].right;
        what += (what.IsEmpty() ? StringC(0, OFFSET_POINTS_TOK) + L" " : StringC(L", ")) +
                StringC().Format(StringC(0, right < 0 ? TO_THE_LEFT_TOK : TO_THE_RIGHT_TOK),
                                 GPM::DistanceText(std::fabs(right)));
    }
    // Whoever goes to the map as soon as he has pressed START may say NO with the key PAGE.
    if (!WantsToGoOn(what, stop))
        return Tell(NO_OFFSET_POINTS_TOK);
    OpenLinesOf(missed, job, stop, page);
    if (page.expired())
        return;
    for (const auto& [type, last] : missed) {
        AutoLogOffsetModelC& model = *engine.GetOffset(type);
        model.SetOffsetEnabled(true);
        model.SetHorizontalOffset(offsets[type].right);
        model.SetHeightOffset(offsets[type].up);
        TransactionManagerC::Read([&] {
            if (const auto code = CodeOf(last); code.Ptr()) {
                model.SetPointCodeName(code->GetDescriptor()->GetCodeId());
                model.SetCode({code->GetDescriptor(), StoredValues(*code), CodeToStoreT::CF_Replace});
            }
        });
        UTL_CHECK(model.StoreSettings());
    }
    engine.GetAutoLogModel()->GetSubject()->Notify(AutoLogModelC::NC_ON_OFFSET_CONF_ENABLED);
    StoreOffsetsSince(missed, engine, job);
}

}  // namespace FWK
