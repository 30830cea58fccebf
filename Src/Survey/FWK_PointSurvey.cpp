#include "Survey/FWK_PointSurvey.h"

#include "Coding/FWK_CodeCtrls.h"
#include "DataManagement/FWK_AveragePages.h"
#include "DataManagement/FWK_PointPages.h"
#include "Framework/FWK_CommandListing.h"
#include "Framework/FWK_MessageIds.h"
#include "Framework/FWK_Messages.h"
#include "GoingOn.h"
#include "Jobs/FWK_CodeOf.h"
#include "Jobs/FWK_CompletedPosition.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_LineworkMarks.h"
#include "Jobs/FWK_TransactionManager.h"
#include "MissedCorner.h"
#include "MissedId.h"
#include "PointEntry/FWK_AttributeCtrl.h"
#include "PointEntry/FWK_CodeValues.h"
#include "Points/FWK_AverageHelper.h"
#include "Points/FWK_LineworkHelper.h"
#include "Points/FWK_PointsOfId.h"
#include "Points/NewFeatures.h"
#include "QualityText.h"
#include "Settings/FWK_CodingSettings.h"
#include "Survey/FWK_AutoLogging.h"
#include "Survey/FWK_Survey.h"

#include "GUI_Desktop.h"
#include "MAT.h"
#include "ODM/UsedIds.h"
#include "Tokens/Survey.h"
#include "UTL_Clock.h"

#include <limits>

namespace FWK {

namespace {

/** On small receivers the values of a code stand further down on the page, out of sight. Whoever does not
 * know that opens the list of codes for each tree, or stores it without them. Said once: others leave them
 * empty on purpose. Answers whether it was said now. */
bool TellOfValues()
{
    static bool s_isTold = false;
    const auto isSeen = [](const GUI::WidgetC* line) { return line && line->GetSize().width > 0; };
    GUI::DialogC* const page = GUI::DesktopC::Instance()->GetCurrentPage();
    // While the survey opens, no line has its place yet.
    if (s_isTold || !page || !std::ranges::any_of(page->focusable(), isSeen) ||
        !page->pageMessage().IsEmpty())
        return false;
    StringC empty;
    for (const GUI::WidgetC* const line : page->focusable()) {
        const auto* const value = dynamic_cast<const AttributeCtrlC*>(line);
        if (!value || value->GetAttributeDescriptor().IsNull())
            continue;
        if (isSeen(value))
            return false;
        if (empty.IsEmpty() && !value->IsMandatory() &&
            value->GetValue().GetValueType() == ODM::DbVariantC::VT_None)
            empty = value->GetAttributeDescriptor()->GetAttrDescrName();
    }
    if (empty.IsEmpty())
        return false;
    s_isTold = true;
    page->ShowMsgStr(StringC().Format(StringC(0, VALUE_FURTHER_DOWN_TOK), empty));
    return true;
}

/** Whoever enters the values of the code only when the point is stored believes that they go with it, and all
 * of them would be one point late. Said once: others enter them first, for each point. */
void TellWhose(const SurveyModelC& survey, size_t attribute)
{
    static bool s_isTold = false;
    const GUI::DesktopC& desktop = *GUI::DesktopC::Instance();
    GUI::DialogC* const page = desktop.GetCurrentPage();
    const EnteredCodeC& entered = survey.GetEnteredCode();
    const auto& code = entered.GetCode();
    // A point that was stored meanwhile has taken the value along. Those of a line are for all of its points.
    const bool isForNext = !survey.GetPointRef().IsNull() && !survey.HasMeasurement() &&
                           entered.GetEntered().contains(attribute) && !code.IsNull() &&
                           code->GetIntendedUse() == ODM::DbCodeDescriptorC::IUK_PointCode;
    if (s_isTold || !isForNext || !page || !page->pageMessage().IsEmpty() ||
        !desktop.GetMessageText().IsEmpty())
        return;
    const StringC value = AttributeText(entered.GetValues()[attribute]);
    if (value.IsEmpty())
        return;
    s_isTold = true;
    page->ShowMsgStr(StringC().Format(StringC(0, FOR_NEXT_POINT_TOK),
                                      AttributesOf(*code)[attribute]->GetAttrDescrName(), value));
}

/** What the page says of the line that is opened again. */
StringC s_reopens;

/** An auto point that opens a line meanwhile takes the choice "Reopen last line" away. */
void TakeBackWhatReopens()
{
    const auto* const open = LinesAreasManagerC::Instance();
    GUI::DialogC* const page = GUI::DesktopC::Instance()->GetCurrentPage();
    if (open->GetOpenLinesCount() + open->GetOpenAreasCount() > 0 && page && !s_reopens.IsEmpty() &&
        page->pageMessage() == s_reopens)
        page->ShowMsgStr({});
}

/** "Reopen last line" takes the line used last, whatever the code on the page is: names it while another one
 * can still be chosen. */
void TellWhatReopens(const SurveyModelC& survey)
{
    const bool isArea = survey.GetLineworkValue() == LWF_ReopenLastArea;
    GUI::DialogC* const page = GUI::DesktopC::Instance()->GetCurrentPage();
    if ((!isArea && survey.GetLineworkValue() != LWF_ReopenLastLine) || !page ||
        !page->pageMessage().IsEmpty())
        return;
    if (const auto last = GetLastUsedFeature(isArea ? DMF_Areas : DMF_Lines); !last.IsNull())
        page->ShowMsgStr(s_reopens = TextAbout(last, NEXT_JOINS_TOK));
}

/** The line or area that the next point joins, though it is drawn with another code than the one on the page;
 * mostly null. A code that draws nothing leaves open what the user has just opened by hand. While linework is
 * off, each code leaves open what is open. */
ODM::DbFeatureRefC OtherThatTakesNext(const SurveyModelC& survey)
{
    using CodeT = ODM::DbCodeDescriptorC;
    const auto* const open = LinesAreasManagerC::Instance();
    const auto& code = survey.GetEnteredCode().GetCode();
    const auto kind = code.Ptr() ? code->GetIntendedUse() : survey.GetCodeType();
    const bool isLinework = CodingSettings().GetLinework() == CL_On;
    const bool draws = kind == CodeT::IUK_LineCode || kind == CodeT::IUK_AreaCode ||
                       (code.Ptr() && code->GetStringableFlag());
    const unsigned short linework = survey.GetLineworkValue();
    if ((isLinework && draws) || linework == LWF_BeginLine || linework == LWF_BeginArea)
        return {};
    const auto taking =
        isLinework ? open->GetNew() : std::vector{open->GetFirstOpen(LinesAreasManagerC::OPENER_POINTS)};
    const auto joins = [&](const ODM::DbFeatureRefC& feature) {
        // Others take only auto points, or the offset points beside them.
        const bool takes = feature.IsInDB() && feature->GetStoredPointKind() <= ODM::DbFeatureC::SPK_Measured;
        const auto drawn = takes ? DrawnAs(feature) : ODM::DbCodeInstanceRefC();
        return drawn.Ptr() && drawn->GetDescriptor()->GetCodeId() != survey.GetEnteredCode().GetText();
    };
    const auto found = std::ranges::find_if(taking, joins);
    return found == taking.end() ? ODM::DbFeatureRefC() : *found;
}

/** Whoever has opened a line only to look into it, and chooses the code of a lamp, does not expect that the
 * lamp becomes a corner. Whoever opens it behind the code does. */
void TellWhatTakesNext(const SurveyModelC& survey)
{
    static StringC s_code, s_told;
    GUI::DialogC* const page = GUI::DesktopC::Instance()->GetCurrentPage();
    const StringC& code = survey.GetEnteredCode().GetText();
    const bool isChosen = std::exchange(s_code, code) != code && survey.GetCodeChangedSinceLastMeas();
    const StringC before = std::exchange(s_told, {});
    const bool isShown = page && !before.IsEmpty() && page->pageMessage() == before;
    if (!isShown && !(isChosen && page && page->pageMessage().IsEmpty()))
        return;
    TransactionManagerC::Read([&] {
        if (const auto feature = OtherThatTakesNext(survey); !feature.IsNull())
            s_told = TextAbout(feature, NEXT_JOINS_TOK);
    });
    page->ShowMsgStr(s_told);
}

/** Whether the line or area has come back to the point that it had reached already. */
bool IsBackAt(const std::vector<ODM::DbTechnicalPointRefC>& measurements, const ODM::DbFeatureRefC& open,
              const ODM::DbDatabaseC* job)
{
    const auto isHere = [&](unsigned long corner) {
        return std::ranges::find(measurements, corner, &ODM::DbTechnicalPointRefC::GetUniqueId) !=
               measurements.end();
    };
    for (const auto& [feature, corners] : ODM::DbFeaturePointsC(job).GetAll())
        // A line with one point begins and ends there.
        if (feature == open.GetUniqueId() && !corners.empty() && isHere(corners.back()) &&
            std::ranges::count_if(corners, isHere) > 1 && !std::ranges::all_of(corners, isHere))
            return true;
    return false;
}

/** The id of the open line when it has come back to the point that it had reached already; mostly empty. */
StringC LineBackAt(const std::vector<ODM::DbTechnicalPointRefC>& measurements, const ODM::DbDatabaseC* job)
{
    ODM::DbFeatureRefC line;
    return LinesAreasManagerC::Instance()->GetOpenLineFirst(line) && IsBackAt(measurements, line, job)
               ? line->GetFeatureId()
               : StringC();
}

/** Tells that the open area has a second corner at the point, since that was measured again elsewhere. Mostly
 * empty: also when a curve ends at the first corner, which was then measured at the same place. */
StringC WhatHasCornerTwice(const StringC& id, const std::vector<ODM::DbTechnicalPointRefC>& measurements,
                           const ODM::DbDatabaseC* job)
{
    const auto isElsewhere = [&](const ODM::DbTechnicalPointRefC& other) {
        constexpr auto PLACE = SDI::PositionC::CQ_POSITION;
        const auto here = measurements.front()->GetPosition(), there = other->GetPosition();
        return MAT::SamePosition(here, there, PLACE, 0, AverageHelperC::BESIDE, 0) == MAT::PLACE_DIFFERS &&
               MAT::IsWay(here, there, PLACE);
    };
    ODM::DbFeatureRefC area;
    return LinesAreasManagerC::Instance()->GetOpenAreaFirst(area) &&
                   std::ranges::any_of(measurements, isElsewhere) && IsBackAt(measurements, area, job)
               ? StringC().Format(StringC(0, HAS_TWICE_TOK), area->GetFeatureId(), id)
               : StringC();
}

/** With a sign: whoever compares a plate with its plan packs it up or grinds it down. */
StringC HeightText(double difference)
{
    return (difference < 0 ? L"-" : L"+") + GPM::DistanceText(std::abs(difference));
}

/** What lies beside the point that is being stored, when it may be the same; mostly empty. */
StringC s_beside;
/** Whether the user has chosen a code for the point that is stored now. */
bool s_isCodeNew = false;

/** From here on the corner lies where it was measured now: the id or the antenna height may have been
 * mistaken. Which id is meant, the message says if it can. former: the measurement before, if any. */
StringC WhatItHides(const ODM::DbTechnicalPointRefC& stored, const ODM::DbTechnicalPointRefC& former)
{
    constexpr double CLEARLY = 0.05;
    SDI::OptoMeasDataC way;
    const int compared = former.Ptr() && s_beside.IsEmpty()
                             ? MAT::Inverse(way, former->GetPosition(), stored->GetPosition())
                             : MAT::IMPOSSIBLE;
    const bool isMoved = compared != MAT::IMPOSSIBLE && way.GetHorizontalDistance() >= CLEARLY;
    // Heights of positions that are not fixed always differ, and so do those of two places.
    const bool isLifted = compared == MAT::WITH_HEIGHT && std::abs(way.GetHeightDiff()) >= CLEARLY &&
                          way.GetHorizontalDistance() <= AverageHelperC::BESIDE &&
                          MAT::IsWay(former->GetPosition(), stored->GetPosition(), SDI::PositionC::CQ_BOTH);
    const StringC distance = GPM::DistanceText(way.GetHorizontalDistance());
    const StringC height = HeightText(way.GetHeightDiff());
    if (isMoved && isLifted)
        return StringC().Format(StringC(0, HIDES_POINT_AT_PLACE_AND_HEIGHT_TOK), distance, height);
    if (isLifted)
        return StringC().Format(StringC(0, HIDES_POINT_AT_HEIGHT_TOK), height);
    return isMoved ? StringC().Format(StringC(0, HIDES_POINT_AT_DISTANCE_TOK), distance)
                   : StringC(0, HIDES_EARLIER_POINT_TOK);
}

/** Of the points with the same id, lists, lines and exports use only one. Tells whether the stored point
 * hides an earlier one or is hidden by it; empty when it is alone, or when the lists show a mean. isPoor:
 * something was told of its quality or antenna height already. isNamed: whether the text names the open line
 * or area. */
StringC WhatIsHidden(const ODM::DbTechnicalPointRefC& stored, bool isPoor, bool& isNamed)
{
    const auto* const job = MeasJob();
    const StringC id = DBCommonFunctionsC::GetPointId(stored);
    std::size_t count = 0;
    ODM::DbTechnicalPointRefC former, estimated;
    StringC line, area;
    TransactionManagerC::Read([&] {
        const PointsOfIdC measurements(id, job);
        count = measurements.GetAll().size();
        if (count > 1) {
            for (const auto& each : measurements.GetAll(SDI::PositionC::CLASS_MEASURED))
                former = each == stored ? former : each;
            estimated = measurements.Get(SDI::PositionC::CLASS_ESTIMATED);
            line = LineBackAt(measurements.GetAll(), job);
            area = WhatHasCornerTwice(id, measurements.GetAll(), job);
        }
    });
    if (count < 2)
        return {};
    isNamed = !line.IsEmpty() || !area.IsEmpty();
    // Whoever has only corrected its corner does not expect that.
    if (!line.IsEmpty())
        return StringC().Format(StringC(0, LINE_RUNS_BACK_TOK), line);
    const auto shown = DBCommonFunctionsC::GetMain(id, job);
    if (shown.Ptr() && shown->GetCoordinateClass() == SDI::PositionC::CLASS_AVERAGED)
        return {};
    if (!area.IsEmpty())
        return area;
    if (shown.Ptr() && HidesPlace(shown->GetPosition(), stored->GetPosition()))
        return StringC(0, HIDDEN_BY_HEIGHT_TOK);
    // That it takes the place of an estimated one is what the user wants. Farther away, the id may be a slip.
    if (shown == stored && count == 2 && estimated.Ptr()) {
        if (!s_beside.IsEmpty() ||
            !MAT::IsWay(estimated->GetPosition(), stored->GetPosition(), SDI::PositionC::CQ_POSITION))
            return {};
        former = estimated;
    }
    if (shown == stored)
        return WhatItHides(stored, former);
    SDI::OptoMeasDataC way;
    // Whoever checks the instrument on a known point sees from this that the antenna height is wrong, or that
    // he stands beside the point.
    const int compared =
        shown.Ptr() ? MAT::Inverse(way, shown->GetPosition(), stored->GetPosition()) : MAT::IMPOSSIBLE;
    const StringC distance = GPM::DistanceText(way.GetHorizontalDistance());
    const bool isControl = shown.Ptr() && shown->GetCoordinateClass() == SDI::PositionC::CLASS_CONTROL;
    if (compared == MAT::WITH_HEIGHT)
        return StringC().Format(StringC(0, isControl ? CONTROL_AT_DISTANCE_TOK : HIDDEN_AT_DISTANCE_TOK),
                                distance, HeightText(way.GetHeightDiff()));
    const auto hasHeight = [](const ODM::DbTechnicalPointRefC& point) {
        return point->GetPosition().GetCRS().GetHeightKind() != SDI::CoordinateReferenceSystemC::HEIGHT_NONE;
    };
    // What is told of a mean needs the room, and says how the heights fit.
    const bool hasMean = former.Ptr() && job->GetJobObject()->GetAveragingMode() != ODM::DbJobC::AM_None;
    // Whoever sees that the place fits would believe that the antenna height is right, too.
    if (compared == MAT::PLACE_ONLY && isControl && !isPoor && !hasMean && hasHeight(shown) &&
        hasHeight(stored))
        return StringC().Format(StringC(0, CONTROL_WITHOUT_HEIGHT_TOK), distance);
    if (compared == MAT::PLACE_ONLY)
        return StringC().Format(StringC(0, isControl ? CONTROL_AT_PLACE_TOK : HIDDEN_AT_PLACE_TOK), distance);
    return StringC(0, isControl ? CONTROL_COUNTS_TOK : HIDDEN_BY_EARLIER_POINT_TOK);
}

/** The name of the only line or area, or how many there are; empty for none. */
StringC NameOrCount(const std::vector<ODM::FeaturePointsC>& features, const ODM::DbDatabaseC* job)
{
    if (features.size() == 1)
        return ODM::DbFeatureExtentC(job).CreateRefForUniqueId(features.front().feature)->GetFeatureId();
    return features.empty()
               ? StringC()
               : StringC().Format(StringC(0, LINES_OR_AREAS_TOK), static_cast<int>(features.size()));
}

/** Whoever measures a corner under the id of a point elsewhere believes that the line runs there. Says that
 * the line has not taken the point; mostly empty, also when the user has said so himself. Needs a
 * transaction. */
StringC WhatLeavesOut(const ODM::DbTechnicalPointRefC& stored)
{
    if (!stored.IsInDB() || !IsBesideLines(stored))
        return {};
    const auto* const job = MeasJob();
    const PointsOfIdC ofId(DBCommonFunctionsC::GetPointId(stored), job);
    const auto isHere = [&](unsigned long corner) {
        return std::ranges::count(ofId.GetAll(), corner, &ODM::DbTechnicalPointRefC::GetUniqueId) > 0;
    };
    // The point may have closed its area, too.
    auto features = ODM::DbFeaturePointsC(job).GetAll();
    std::erase_if(features, [&](const ODM::FeaturePointsC& each) {
        return std::ranges::any_of(each.points, isHere) ||
               !IsSameCorner(stored, *ODM::DbFeatureExtentC(job).CreateRefForUniqueId(each.feature));
    });
    const StringC names = NameOrCount(features, job);
    return names.IsEmpty() ? names : StringC().Format(StringC(0, NOT_IN_TOK), names);
}

/** What the screen said before the point was stored, such as how far the nearest point is. */
StringC s_saidBefore;

/** What was told while the point was stored, such as that a new area is open: it will stand before what the
 * page says of the point. Mostly empty. */
StringC News()
{
    const StringC& text = GUI::DesktopC::Instance()->GetMessageText();
    return text == s_saidBefore ? StringC() : text;
}

/** News leave out their advice, which follows the first sentence, when room is short. */
int LettersOfNews()
{
    const StringC news = News();
    const int advice = news.Find(L". ");
    return advice < 0 ? news.GetLength() : advice + 1;
}

/** Of a text that is too long the message line leaves out the middle: there stands that the point is hidden.
 */
bool HasRoomFor(const StringC& sentence)
{
    constexpr int SHOWN = 84;
    const GUI::DialogC* const page = GUI::DesktopC::Instance()->GetCurrentPage();
    const StringC told = page ? page->pageMessage() : StringC();
    return told.GetLength() + (told.Find(News()) < 0 ? LettersOfNews() : 0) + sentence.GetLength() < SHOWN;
}

/** Behind a point that was measured again the survey proposes an id in use, and the place decides whether the
 * next point gets it. A point that is stored at once cannot show this before. Where the places cannot be
 * compared, or another program manages the ids, the next point gets that id, and this is told at once. Else
 * answers the text for TellIfRoom: what the stored point has joined comes first. */
StringC TellNext(const PointIdModelC& next, const ODM::DbTechnicalPointRefC& stored, bool isManaged)
{
    const auto known = DBCommonFunctionsC::GetMain(next.GetPointId(), MeasJob());
    SDI::OptoMeasDataC way;
    if (isManaged && !next.IsPointIdTimeAndDateView() && known.Ptr() && stored.Ptr() &&
        MAT::Inverse(way, stored->GetPosition(), known->GetPosition()) != MAT::IMPOSSIBLE)
        return StringC().Format(StringC(0, NEXT_ID_BY_PLACE_TOK), next.GetPointId());
    TellIfExists(next);
    return {};
}

void TellIfRoom(const StringC& sentence)
{
    if (!sentence.IsEmpty() && HasRoomFor(sentence))
        TellMore(sentence);
}

/** More would be cut in the message line. */
constexpr int LETTERS_IN_LINE = 64;
/** Enough for a line, or an area with its size. */
constexpr int LETTERS_FOR_JOINED = 30;

/** Whether the lists show another measurement of the point, at the same place. The limits of the mean do not
 * decide: a user may have widened them, and a wrong antenna height must still show. */
bool FitsShown(const ODM::DbTechnicalPointRefC& stored)
{
    constexpr double CLOSE = 0.05;
    const auto shown = DBCommonFunctionsC::GetMain(DBCommonFunctionsC::GetPointId(stored), MeasJob());
    SDI::OptoMeasDataC way;
    return shown.Ptr() && shown != stored &&
           MAT::Inverse(way, shown->GetPosition(), stored->GetPosition()) != MAT::IMPOSSIBLE &&
           way.GetHorizontalDistance() <= CLOSE && std::abs(way.GetHeightDiff()) <= CLOSE;
}

/** Such as ", 84 m on" when the line or area has jumped to the point; mostly empty. */
StringC JumpText(const ODM::DbTechnicalPointRefC& stored)
{
    constexpr double LONGEST = 1e7;
    constexpr int METRES = 4;
    double jump = 0;
    TransactionManagerC::Read([&] { jump = JumpTo(stored); }, false);
    return jump > 0 ? StringC().Format(StringC(0, JUMPED_TOK),
                                       GUI::EditDistanceCtrlC::Value2String(jump, LONGEST, METRES))
                    : StringC();
}

/** Puts what the point has joined between what was told of it, unless the message line would be cut: all else
 * matters more, but for how far a poor position, or one that fits, lies from the point that hides it. */
void TellJoined(const StringC& told, StringC hidden, const ODM::DbTechnicalPointRefC& stored, bool isPoor)
{
    // The way to the point that hides it needs the whole line, where the letters then stand closer.
    constexpr int MOST_LETTERS = 86;
    GUI::DialogC* const page = GUI::DesktopC::Instance()->GetCurrentPage();
    const StringC all = page ? page->pageMessage() : StringC();
    if (all.Find(told + hidden) != 0 || !News().IsEmpty())
        return;
    const StringC next = all.Mid((told + hidden).GetLength());
    const int way = hidden.Find(L":");
    const StringC withoutWay =
        way < 0 ? L". " + StringC(0, HIDDEN_BY_EARLIER_POINT_TOK) : hidden.Left(way) + L".";
    const bool hasWay = hidden.GetLength() > withoutWay.GetLength();
    const int letters = (hasWay || !next.IsEmpty() ? MOST_LETTERS : LETTERS_IN_LINE) - next.GetLength();
    StringC joined;
    TransactionManagerC::Read(
        [&] {
            joined = WhatIsJoined(stored, letters - (told + hidden).GetLength());
            if (!joined.IsEmpty() || !hasWay || !(isPoor || FitsShown(stored)))
                return;
            joined = WhatIsJoined(stored, letters - (told + withoutWay).GetLength());
            if (!joined.IsEmpty())
                hidden = withoutWay;
        },
        false);
    const StringC jump = joined.IsEmpty() ? joined : JumpText(stored);
    if ((told + joined + jump + hidden).GetLength() <= letters)
        joined += jump;
    page->ShowMsgStr(told + joined + hidden + next);
}

/** Whoever goes on with a line or area from a station that does not fit hears it once, and so however much
 * the message line says already. False when there is nothing to tell. */
bool TellIfUnfit(const ODM::DbTechnicalPointRefC& stored)
{
    StringC unfit;
    TransactionManagerC::Read([&] { unfit = WhatDoesNotFit(stored); }, false);
    if (!unfit.IsEmpty())
        TellMore(unfit);
    return !unfit.IsEmpty();
}

/** Whether the mean leaves out the last measurement, without the user having said so. */
bool IsLeftOut(AverageHelperC* average)
{
    using EntryC = AverageHelperC::EntryC;
    constexpr auto OUTSIDE = EntryC::ARS_OutsidePosition | EntryC::ARS_OutsideHeight;
    if (!average || average->GetAverageMode() != ODM::DbJobC::AM_Limits || !average->Recalculate() ||
        average->GetNumOfPoints(false) < 2)
        return false;
    const EntryC& last = *average->GetListOfPoints().back();
    return AverageHelperC::GetUseState(last) == AverageHelperC::US_Automatic &&
           (last.GetAveragingResultState() & OUTSIDE);
}

/** Behind the page of the mean. Whoever measures a point again may believe that it lies there now, and that
 * the open line or area runs through it once, or not at all. */
void TellOfCorrected(const ODM::DbTechnicalPointRefC& stored, AverageHelperC* average)
{
    const StringC id = DBCommonFunctionsC::GetPointId(stored);
    StringC told, line;
    TransactionManagerC::Read([&] {
        const PointsOfIdC measurements(id, MeasJob());
        told = WhatHasCornerTwice(id, measurements.GetAll(), MeasJob());
        line = LineBackAt(measurements.GetAll(), MeasJob());
        const bool isThere = stored.IsInDB() && !(stored->GetStatus() & ODM::DbTechnicalPointC::ST_Deleted);
        // Whoever deletes a check may believe that the open area does not run there any more.
        const auto left = isThere ? stored : DBCommonFunctionsC::GetMain(id, MeasJob());
        StringC joined;
        if (left.Ptr() && told.IsEmpty() && line.IsEmpty()) {
            const StringC leftOut = isThere ? WhatLeavesOut(stored) : StringC();
            joined = leftOut.IsEmpty() ? WhatIsJoined(left, LETTERS_FOR_JOINED) : L", " + leftOut;
        }
        if (!joined.IsEmpty())
            told = StringC().Format(StringC(0, isThere ? STORED_JOINED_TOK : STAYS_JOINED_TOK), id, joined);
    });
    // The message line cuts a long text in the middle, and the page of the mean has said this already.
    const StringC counts = IsLeftOut(average) ? StringC().Format(StringC(0, LAST_LEFT_OUT_TOK), id)
                           : average          ? HowPointMoves(*average)
                                              : StringC();
    if (!counts.IsEmpty())
        told += (told.IsEmpty() ? L"" : L" ") + counts;
    if (!line.IsEmpty())
        told += (told.IsEmpty() ? L"" : L" ") + StringC().Format(StringC(0, HAS_TWICE_TOK), line, id);
    // Where the deleted measurement has ended the mean, the point may have kept its code and values.
    if (const StringC deleted = average ? StringC() : GUI::DesktopC::Instance()->GetMessageText();
        !deleted.IsEmpty())
        told = deleted + (told.IsEmpty() ? L"" : L" ") + told;
    // It covers what was told on the page of the mean, which is over, and stays until the next key.
    Tell(told);
    if (!told.IsEmpty())
        GUI::DesktopC::Instance()->GetCurrentPage()->ShowMsgStr(told);
}

/** Puts more behind the id of the stored point. False when the message line would have more letters. */
bool TellBehindId(const StringC& stored, const StringC& more, int letters = LETTERS_IN_LINE)
{
    const GUI::DesktopC& desktop = *GUI::DesktopC::Instance();
    GUI::DialogC* const page = desktop.GetCurrentPage();
    if (!page)
        return false;
    const StringC told = page->pageMessage().IsEmpty() ? desktop.GetMessageText() : page->pageMessage();
    const StringC point = L": " + stored;
    const int place = told.Find(point);
    const int end = place + point.GetLength();
    if (place < 0 || told.GetLength() + more.GetLength() > letters)
        return false;
    page->ShowMsgStr(told.Left(end) + more + told.Mid(end));
    return true;
}

/** Whoever measures a corner that he has missed believes that the line runs through it there. False when
 * there is nothing to tell. */
bool TellIfMissed(const StringC& id, const ODM::DbTechnicalPointRefC& stored)
{
    // These stand closer than others, but all can be read.
    constexpr int MOST_LETTERS = 80;
    const StringC opened = News();
    std::pair<StringC, StringC> side;
    StringC joined;
    TransactionManagerC::Read(
        [&] {
            side = MissedSide(stored);
            // That the line goes on at its end is put before this text, and names it.
            if (!side.first.IsEmpty() && opened.IsEmpty())
                joined = WhatIsJoined(stored, LETTERS_FOR_JOINED);
        },
        false);
    if (side.first.IsEmpty() || side.second.IsEmpty())
        return false;
    const StringC between = StringC().Format(StringC(0, NOT_BETWEEN_TOK), side.first, side.second);
    const StringC behind = StringC().Format(StringC(0, NOT_BEHIND_TOK), side.first);
    const int letters = MOST_LETTERS - opened.GetLength();
    // Better with a cut in the middle than not at all: the size is wrong, which shows only at home.
    return TellBehindId(id, joined + between, letters) || TellBehindId(id, joined + behind, letters) ||
           TellBehindId(id, behind, std::numeric_limits<int>::max());
}

/** A code stays for the next points. Where the page does not show it, trees become manholes. */
void TellCode(const StringC& id, const ODM::DbTechnicalPointRefC& stored)
{
    const auto showsCode = [](const GUI::WidgetC* widget) {
        const auto* const line = dynamic_cast<const GUI::ComboLineCtrlC*>(widget);
        return line && line->GetSize().width > 0 && dynamic_cast<const CodeInputC*>(line->GetInputCtrl());
    };
    GUI::DialogC* const page = GUI::DesktopC::Instance()->GetCurrentPage();
    // What becomes of the lines by the code is still put before this text.
    if (!page || !News().IsEmpty() || std::ranges::any_of(page->focusable(), showsCode))
        return;
    StringC code;
    TransactionManagerC::Read(
        [&] {
            if (const auto own = CodeOf(stored); own.Ptr() && SharesCode(stored))
                code = own->GetDescriptor()->GetCodeId();
        },
        false);
    if (!code.IsEmpty())
        TellBehindId(id, StringC().Format(StringC(0, WITH_CODE_TOK), code));
}

/** Whoever has said LATER to the line of the day before, and measures its next corners after the known mark,
 * believes that they go on with it. Who draws by hand needs no code. */
void TellIfCodeAwaited(const StringC& id, const EnteredCodeC& entered)
{
    if (!IsCodeAwaited(entered) ||
        !LinesAreasManagerC::Instance()->GetFirstOpen(LinesAreasManagerC::OPENER_POINTS).IsNull())
        return;
    bool isNew = false;
    TransactionManagerC::Read([&] { isNew = PointsOfIdC(id, MeasJob()).GetAll().size() == 1; }, false);
    if (isNew)
        TellBehindId(id, StringC(0, STORED_WITHOUT_CODE_TOK), LETTERS_IN_LINE - News().GetLength());
}

/** The value that the code lacks here, while two of the last three points with this code have it, or the only
 * other one; mostly empty. Remarks are noted now and then, and nobody misses them at the next point. */
StringC ValueThatOthersHave(const ODM::DbCodeInstanceRefC& code)
{
    // A job may have a hundred thousand codes, and the next point waits.
    constexpr int ENOUGH = 3, MOST_READ = 1000;
    const auto isEmpty = [](const ODM::DbVariantC& value) { return AttributeText(value).IsEmpty(); };
    const auto attributes = AttributesOf(*code->GetDescriptor());
    const auto values = StoredValues(*code);
    std::vector<size_t> missing;
    // Whoever empties a line that had its usual value means it.
    for (size_t i = 0; i < attributes.size(); ++i)
        if (isEmpty(values[i]) && isEmpty(attributes[i]->GetDefault()))
            missing.push_back(i);
    if (missing.empty())
        return {};
    const ODM::DbCodeInstanceSortCriterionC latest(ODM::SO_Descending, ODM::DbCodeInstanceC::SC_UniqueId);
    ODM::DbCodeInstanceIteratorC place;
    const ODM::DbCodeInstanceExtentC all(MeasJob());
    all.Select(nullptr, &latest, place);
    int found = 0;
    std::map<size_t, int> having;
    for (int read = 0; place.Not_done() && found < ENOUGH && read < MOST_READ; place.Advance(), ++read) {
        const auto other = place.GetElement();
        if (other == code || other->GetDescriptor() != code->GetDescriptor())
            continue;
        ++found;
        const auto had = StoredValues(*other);
        for (const size_t i : missing)
            having[i] += !isEmpty(had[i]);
    }
    const auto first =
        std::ranges::find_if(missing, [&](size_t i) { return found > 0 && having[i] >= std::min(found, 2); });
    return first == missing.end() ? StringC() : attributes[*first]->GetAttrDescrName();
}

/** The number of a tap that was not entered again for the next one is missing in all lists. The first value
 * of a code tells most, and who types on where the last one stood enters it in the wrong line: said also
 * where others leave it empty. */
void TellLackingValue(const StringC& id, const ODM::DbTechnicalPointRefC& stored, bool isHidden)
{
    StringC lacking;
    TransactionManagerC::Read(
        [&] {
            const auto code = CodeOf(stored);
            // Whoever draws a line enters its values once.
            if (code.IsNull() || code->GetDescriptor()->GetStringableFlag() || !SharesCode(stored))
                return;
            lacking = ValueThatOthersHave(code);
            const auto attributes = AttributesOf(*code->GetDescriptor());
            const auto values = StoredValues(*code);
            if (lacking.IsEmpty() && !attributes.empty() && !values.empty() &&
                values.front().GetValueType() == ODM::DbVariantC::VT_None)
                lacking = attributes.front()->GetAttrDescrName();
        },
        false);
    // What becomes of the lines by the code is still put before this text, without its advice when room is
    // short.
    constexpr int MOST_LETTERS = 80;
    const int letters =
        News().IsEmpty() ? (isHidden ? MOST_LETTERS : LETTERS_IN_LINE) : MOST_LETTERS - LettersOfNews();
    if (!lacking.IsEmpty())
        TellBehindId(id, StringC().Format(StringC(0, WITHOUT_VALUE_TOK), lacking), letters);
}

/** The line or area through the point, or how many there are; mostly empty. */
StringC FeaturesThrough(const ODM::DbTechnicalPointRefC& point, const ODM::DbDatabaseC* job)
{
    auto features = ODM::DbFeaturePointsC(job).GetAll();
    std::erase_if(features, [corner = point.GetUniqueId()](const ODM::FeaturePointsC& feature) {
        return std::ranges::find(feature.points, corner) == feature.points.end();
    });
    return NameOrCount(features, job);
}

/** Where a job forms no means, and in every job without corrections, the lists show only the last measurement
 * of an id. Whoever has measured clearly somewhere else may have given a second thing the id of the first
 * one, and is asked. So is whoever measures a point that was moved, and does not know that it stays at its
 * old place without corrections. */
bool MayStoreElsewhere(const SurveyModelC& survey)
{
    using SDI::PositionC;
    const auto* const job = MeasJob();
    const StringC& id = survey.GetPointId();
    const auto shown = DBCommonFunctionsC::GetMain(id, job);
    if (shown.IsNull())
        return true;
    const PositionC here = survey.GetPosition(), there = shown->GetPosition();
    const auto known = there.GetCoordinateClass();
    // A measured point hides a navigated one, never the other way round.
    const bool isHidden = here.GetCoordinateClass() == PositionC::CLASS_NAVIGATED &&
                          (known == PositionC::CLASS_MEASURED || known == PositionC::CLASS_AVERAGED);
    const bool hides =
        known == PositionC::CLASS_NAVIGATED || known == PositionC::CLASS_ESTIMATED ||
        (known == PositionC::CLASS_MEASURED && here.GetCoordinateClass() == PositionC::CLASS_MEASURED &&
         job->GetJobObject()->GetAveragingMode() == ODM::DbJobC::AM_None);
    if (!isHidden && !hides)
        return true;
    SDI::OptoMeasDataC way;
    if (MAT::Inverse(way, here, there) == MAT::IMPOSSIBLE ||
        way.GetHorizontalDistance() <= AverageHelperC::BESIDE ||
        !MAT::IsWay(here, there, PositionC::CQ_POSITION))
        return true;
    // Whoever numbers posts may not know that the corners of his fence have such ids, too.
    StringC features;
    if (hides)
        TransactionManagerC::Read([&] { features = FeaturesThrough(shown, job); });
    const StringC distance = GPM::DistanceText(way.GetHorizontalDistance());
    const unsigned short questionTok = isHidden ? STAYS_FAR_TOK : REPLACE_FAR_POINT_TOK;
    const StringC question =
        features.IsEmpty() ? StringC().Format(StringC(0, questionTok), id, distance)
                           : StringC().Format(StringC(0, REPLACE_FAR_CORNER_TOK), id, distance, features);
    const bool isStored = ShowMessage(MsgDefC(GUI::MessageDialogC::MT_QUESTION, 0, question,
                                              GUI::MessageDialogC::MR_YES | GUI::MessageDialogC::MR_NO)) ==
                          GUI::MessageDialogC::MR_YES;
    if (!isStored)
        GUI::DesktopC::Instance()->GetCurrentPage()->ShowMsgTok(ENTER_OTHER_ID_TOK);
    return isStored;
}

}  // namespace

PointSurveyC::PointSurveyC()
    : MapControllerC(-1, nullptr, nullptr, ML_Points | ML_Features | ML_Tracks | ML_Static)
{
}

void PointSurveyC::OnInitController()
{
    // The model may have an id already, such as that of the survey with the other sensor: this survey goes on
    // with it.
    const bool hasId = !survey().GetPointId().IsEmpty();
    m_bManagesIds = m_bManagesIds || !hasId;
    if (!hasId)
        ids().GenerateFirstPointId();
    AddDialog(DLG_Survey, new SurveyTabbedDlgC(&survey(), this), true);
}

void PointSurveyC::openJob()
{
    const StringC before = std::exchange(m_sJobName, {});
    if (const auto* const job = m_oJob.Open(JobHelperC::JUT_MeasJob)) {
        TransactionManagerC::Read([&] { m_sJobName = job->GetJobObject()->GetName(); });
        NoteBegun();
    }
    // Whoever has chosen no code in one job has chosen nothing in the next.
    if (!before.IsEmpty() && before != m_sJobName && survey().GetEnteredCode().GetText().IsEmpty())
        survey().GetEnteredCode().SetNewString(false);
    if (GetMapDialog())
        GetMapDialog()->SetDatabase(m_oJob.GetDatabase());
    if (m_bManagesIds)
        m_oIdObserver.Attach(ids().GetSubject());
    m_oCodeObserver.Attach(&survey().GetEnteredCode());
    m_oCodeObserver.Attach(GetSurveyDialog()->GetQuickCodeSubject());
    m_oCodeObserver.Attach(LinesAreasManagerC::Instance()->GetOpenLinesCountSubject());
    m_oCodeObserver.Attach(LinesAreasManagerC::Instance()->GetOpenAreasCountSubject());
    m_oLineworkObserver.Attach(survey().GetLineworkSubject());
    // In another job the same code leads to other lines.
    OnCodeEntered(0, 0);
    const bool wasMoved = m_oJob.IsOpen() && HasMoved(m_oJob.GetDatabase());
    // The application Survey goes on with the lines and areas that are open. Other programs begin only with
    // those that the user has just opened by hand.
    if (!dynamic_cast<const SurveyC*>(program()) || LinesAreasManagerC::ProgramC::IsAny())
        m_oProgram.emplace(AutoLogModelC::IsAnyRunning());
    // The survey with the other sensor may have entered a code already, or chosen none.
    else if (const EnteredCodeC& entered = survey().GetEnteredCode();
             m_oJob.IsOpen() &&
             (wasMoved || (before != m_sJobName && entered.GetText().IsEmpty() && !entered.GetNewString())))
        OBS::Later([this, wasMoved, life = GetLife()] {
            if (life.expired() || !m_oJob.IsOpen())
                return;
            StringC text = GoOn(survey().GetEnteredCode(), m_oJob.GetDatabase(), life, wasMoved);
            if (text.IsEmpty() && !life.expired() && m_bManagesIds &&
                GetSurveyDialog()->pageMessage().IsEmpty())
                text = WhatComesNext();
            if (text.IsEmpty())
                return;
            // That places and heights fit no earlier ones counts more than the code.
            if (const StringC station = GetSurveyDialog()->pageMessage();
                !station.IsEmpty() && HasMoved(m_oJob.GetDatabase()))
                text = survey().GetEnteredCode().GetText().IsEmpty()
                           ? StringC().Format(StringC(0, WITHOUT_CODE_TOK), station)
                           : station;
            // Whoever has just agreed knows what he goes on with.
            else if (TellOfValues())
                return;
            // Before the page is shown, only the message of the whole screen stays; afterwards that of the
            // page covers it.
            GetSurveyDialog()->ShowMsgStr(text);
            GetSurveyDialog()->GetActivePageDialog()->ShowMsgStr(text);
        });
}

StringC PointSurveyC::GetTitleStr() const
{
    const StringC own = MapControllerC::GetTitleStr();
    const StringC title = own.IsEmpty() ? StringC(0, SURVEY_TOK) : own;
    return m_sJobName.IsEmpty() ? title : title + L": " + m_sJobName;
}

void PointSurveyC::OnControllerClosed(long code)
{
    m_oIdObserver.Detach();
    m_oCodeObserver.DetachAll();
    m_oLineworkObserver.Detach();
    if (const EnteredCodeC& entered = survey().GetEnteredCode(); !m_oProgram)
        NoteChosen(entered, m_oJob.GetDatabase());
    m_oProgram.reset();
    m_oJob.Close();
    MapControllerC::OnControllerClosed(code);
}

void PointSurveyC::showOnMap(const SDI::PositionC& place)
{
    GMP::Point3DC point;
    if (GetMapDialog() && DBCommonFunctionsC::MapPosition2GeoPoint(place, point))
        GetMapDialog()->GetTrackLayer()->MoveRover(point);
}

/** Looks for the line of the next point when all changes of an entry have arrived, and only once for them:
 * the job may have thousands of lines. */
void PointSurveyC::OnCodeEntered(unsigned short change, unsigned long attribute)
{
    // When F1 has ended the entry, it measures the point of the value first.
    if (change == EnteredCodeC::NC_VALUES_CHANGED)
        UTL::CallQueueC::Post([this, attribute, life = GetLife()] {
            if (life.expired())
                return;
            results().TellOfArea();
            if (attribute > 0)
                TellWhose(survey(), attribute - 1);
        });
    if (std::exchange(m_bCodePending, true))
        return;
    OBS::Later([this, life = GetLife()] {
        if (life.expired())
            return;
        results().ShowLine();
        TakeBackWhatReopens();
        TellWhatTakesNext(survey());
        if (survey().GetCodeChangedSinceLastMeas()) {
            TellWhatReopens(survey());
            TellOfValues();
        }
        m_bCodePending = false;
    });
}

void PointSurveyC::OnLineworkChosen(unsigned short code, unsigned long)
{
    if (code == SurveyModelC::NC_ON_VALUE_CHANGED)
        TellWhatReopens(survey());
}

bool PointSurveyC::isBeingEntered() const
{
    constexpr unsigned long WITHOUT_ENTRIES = COMMANDS_STATUS | COMMANDS_PROGRAMS;
    const auto* const top = GUI::AppMgntC::GetActiveApp();
    GUI::DialogC* const page = GetSurveyDialog()->GetActivePageDialog();
    return open().empty() || open().back().dialog != GetSurveyDialog() ||
           (page && (page->editing() || page->coveringHost())) || GetSurveyDialog()->HasRefusedEntry() ||
           (top && CommandListingC::Instance()->GetCommandType(top->GetType()) & ~WITHOUT_ENTRIES);
}

const GUI::ApplicationC* PointSurveyC::program() const
{
    const GUI::AppBaseC* host = this;
    while (host && !dynamic_cast<const GUI::ApplicationC*>(host))
        host = host->aboveHost();
    return static_cast<const GUI::ApplicationC*>(host);
}

void PointSurveyC::OnEventArrived(unsigned short code, unsigned long data)
{
    if (code == NC_LINE_SELECTED || code == NC_AREA_SELECTED)
        OpenCloseAllSelectedLinesAreas();
    else
        MapControllerC::OnEventArrived(code, data);
}

// Ids

void PointSurveyC::followId()
{
    if (m_bManagesIds) {
        ids().UpdateDataFromModel();
        ids().UpdateModel();
    }
}

void PointSurveyC::useIdOnce(const StringC& id)
{
    followId();
    survey().SetPointId(id, true);
    if (m_bManagesIds)
        survey().SetPointIdMode(CPI::ID_TEMPLATE_INDIVIDUAL);
    followId();
}

void PointSurveyC::OnSHF5Pressed()
{
    const StringC shown = survey().GetPointId();
    StringC running;
    const bool isTyped = survey().GetPointIdMode() != CPI::ID_TEMPLATE_INDIVIDUAL && !shown.IsEmpty() &&
                         ids().GetCurrentPtID(running, nullptr) && running != shown;
    ids().TogglePointIdMode();
    if (isTyped)
        useIdOnce(shown);
}

void PointSurveyC::forgetIdForOnce()
{
    survey().Restore();
    if (m_bManagesIds && survey().GetPointIdMode() == CPI::ID_TEMPLATE_INDIVIDUAL)
        ids().TogglePointIdMode();
}

void PointSurveyC::leave()
{
    forgetIdForOnce();
    Tell(StringC());
}

// Points that are stored

bool PointSurveyC::prepareStore()
{
    if (!m_oJob.IsOpen()) {
        ShowMessage(MsgDefC(MSG_CARD_REMOVED));
        return false;
    }
    if (!GetSurveyDialog()->AcceptsEntries())
        return false;
    const StringC wanted = survey().GetPointId();
    if (m_bManagesIds && ids().GiveUpLostId()) {
        // Whoever did not press STORE himself would miss a short message, and the point would wait unseen.
        ShowMessage(MsgDefC(GUI::MessageDialogC::MT_ALERT, 0, 0, ID_LOST_TOK, GUI::MessageDialogC::MR_OK,
                            wanted, survey().GetPointId()));
        return false;
    }
    if ((m_bManagesIds && !ids().GenerateNextPointIdBeforeStore(nullptr)) || !HasPointId(survey()) ||
        !MayStoreElsewhere(survey()))
        return false;
    // Once it is stored, it is the nearest one itself.
    s_beside = WhatLiesBeside(survey());
    s_isCodeNew = survey().GetCodeChangedSinceLastMeas();
    s_saidBefore = GUI::DesktopC::Instance()->GetMessageText();
    return true;
}

void PointSurveyC::finishStore()
{
    const StringC id = survey().GetPointId(), replaced = survey().GetReplacedId();
    // The next point may get the same id.
    survey().SetReplacedId({});
    StringC lacks = WhatPointLacks(), leftOut;
    bool isNamed = false;
    StringC hidden = WhatIsHidden(results().GetTechPointRef(), !lacks.IsEmpty(), isNamed);
    TransactionManagerC::Read([&] { leftOut = WhatLeavesOut(results().GetTechPointRef()); }, false);
    if (!leftOut.IsEmpty()) {
        lacks = leftOut + (lacks.IsEmpty() ? L"" : L", ") + lacks;
        // What follows would be cut in the message line: the difference in height, or how far it is at all.
        constexpr int MOST_LETTERS = 70;
        for (const wchar_t* const detail : {L", ", L": "})
            if (const int end = hidden.Find(detail);
                end >= 0 && (id + lacks + hidden).GetLength() > MOST_LETTERS)
                hidden = hidden.Left(end) + L".";
    }
    const StringC more = (hidden.IsEmpty() ? L"" : L". ") + hidden;
    StringC told;
    if (results().ShowPointStoreMessage()) {
        // What the point lacks stands behind the message about it.
        GUI::DialogC& page = *GUI::DesktopC::Instance()->GetCurrentPage();
        told = page.pageMessage() + (lacks.IsEmpty() ? L"" : L", ") + lacks;
        page.ShowMsgStr(told + more);
    }
    if (m_bManagesIds)
        ids().GenerateNextPointIdAfterStore();
    NoteStored(id, survey().GetPointId());
    const bool isOutside = TellAveraging(results(), lacks, hidden);
    StringC next;
    if (isOutside)
        ShowPointAveragingPanel();
    else
        next = TellNext(survey(), results().GetTechPointRef(), m_bManagesIds);
    const bool isTold = !isOutside && (TellIfUnfit(results().GetTechPointRef()) ||
                                       (!told.IsEmpty() && TellIfMissed(id, results().GetTechPointRef())));
    if (!isTold && !told.IsEmpty() && !isNamed)
        TellJoined(told, more, results().GetTechPointRef(), !lacks.IsEmpty());
    // What the user was told when he typed another id is gone when he looks up from the reflector.
    if (!replaced.IsEmpty()) {
        TellBehindId(id, StringC().Format(StringC(0, NOT_REPLACED_ID_TOK), replaced));
    } else if (!told.IsEmpty()) {
        TellLackingValue(id, results().GetTechPointRef(), !hidden.IsEmpty());
        TellCode(id, results().GetTechPointRef());
        if (!m_oProgram)
            TellIfCodeAwaited(id, survey().GetEnteredCode());
        if (s_beside.IsEmpty())
            TellIfRoom(WhatPageHides());
    }
    TellIfRoom(next);
    // The way to the point that hides this one would be cut in the message line.
    if (!s_beside.IsEmpty() && (hidden.IsEmpty() || HasRoomFor(s_beside)))
        TellMore(s_beside);
}

bool PointSurveyC::asksWhetherIs(const StringC& known)
{
    GUI::DialogC* const page = GUI::DesktopC::Instance()->GetCurrentPage();
    if (known.IsEmpty() || !m_bManagesIds || !page || page->pageMessage().IsEmpty())
        return false;
    const StringC told = page->pageMessage(), question = StringC().Format(StringC(0, IS_IT_TOK), known);
    // Where room is short, the question alone names the known point.
    if (const int beside = s_beside.IsEmpty() ? 0 : told.Find(s_beside); beside > 0 && !HasRoomFor(question))
        page->ShowMsgStr(told.Left(beside - 1));
    // How far the point lies from the one whose id was typed by mistake says less.
    if (const int end = told.Find(L". "); end > 0 && !HasRoomFor(question))
        page->ShowMsgStr(told.Left(end + 1));
    const bool hasRoom = HasRoomFor(question);
    TellMore(question);
    const auto yes = [this, known, stored = results().GetTechPointRef(), isCodeNew = s_isCodeNew] {
        takeFor(known, stored, isCodeNew);
    };
    if (hasRoom && GetSurveyDialog()->Ask(page->pageMessage(), yes))
        return true;
    page->ShowMsgStr(told);
    return false;
}

void PointSurveyC::takeFor(const StringC& known, const ODM::DbTechnicalPointRefC& stored, bool isCodeNew)
{
    if (!m_oJob.IsOpen() || !IsStored(stored))
        return;
    const StringC former = DBCommonFunctionsC::GetPointId(stored);
    auto* const model = new DMPointEditModelC;
    model->SetDatabase(m_oJob.GetDatabase());
    model->SetTechnicalPointRef(stored);
    if (!DMPointEditControllerC(model).Rename(known, isCodeNew))
        return;
    // As behind a known point that was measured under its id.
    survey().SetPointId(known, true);
    ids().GenerateNextPointIdAfterStore();
    NoteStored(known, survey().GetPointId());
    // What the renaming has told would stand before what the page says of the next point.
    const StringC told = GUI::DesktopC::Instance()->GetMessageText();
    Tell(StringC());
    GetSurveyDialog()->GetActivePageDialog()->ShowMsgStr(
        StringC().Format(StringC(0, IS_KNOWN_NOW_TOK), former, known));
    TellIfRoom(told);
    TellIfRoom(TellNext(survey(), stored, m_bManagesIds));
}

void PointSurveyC::ShowPointAveragingPanel()
{
    if (auto* const page = CreateAveragePage(results()))
        AddController(CTL_PointAveraging, page, true);
    else
        showKeys();
}

void PointSurveyC::OnActiveControllerClosed(long id, long code)
{
    if (id != CTL_PointAveraging) {
        MapControllerC::OnActiveControllerClosed(id, code);
        return;
    }
    // While the page of the mean exists the last point cannot be deleted.
    DestroyController(id);
    followId();
    const bool hasMean = StillHasMean(results());
    if (!hasMean)
        showKeys();
    TellOfCorrected(results().GetTechPointRef(), hasMean ? results().GetAverageHelper() : nullptr);
    TellIfRoom(TellNext(survey(), results().GetTechPointRef(), m_bManagesIds));
}

}  // namespace FWK
