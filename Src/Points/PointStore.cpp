#include "PointStore.h"

#include "CodesOfPoints.h"
#include "FeatureCorners.h"

#include "Coding/FWK_QuickCodeHandler.h"
#include "CoordSystems/FWK_CrdSysManagement.h"
#include "Framework/FWK_Announcements.h"
#include "Framework/FWK_ChildrenCommand.h"
#include "Framework/FWK_MemorySpace.h"
#include "Framework/FWK_MessageInfo.h"
#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_CodeOf.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_LineworkMarks.h"
#include "Jobs/FWK_MemoryDevices.h"
#include "Jobs/FWK_PointSources.h"
#include "Jobs/FWK_SetupInForce.h"
#include "Jobs/FWK_TransactionManager.h"
#include "PointEntry/FWK_CodeValues.h"
#include "Points/FWK_AverageHelper.h"
#include "Points/FWK_PointsOfId.h"
#include "Points/FWK_UnknownBsPoint.h"
#include "Points/FeaturesOnPoints.h"
#include "Points/NewFeatures.h"
#include "Points/WayBetween.h"
#include "Settings/FWK_CodingSettings.h"

#include "GUI_Desktop.h"
#include "GUI_Edit.h"
#include "MAT.h"
#include "ODM/Setups.h"
#include "Tokens/Points.h"

namespace FWK {

namespace {

using ODM::DbTechnicalPointC;
using SDI::PositionC;

/** Quick coding waits as long as a point is being stored; the code it has chosen goes with that point. */
class QuickCodingPauseC {
public:
    explicit QuickCodingPauseC(const SurveyModelC& model) : m_oModel(model)
    {
        QuickCodeHandlerC::GetQuickCodeStoreSubject()->NotifySync(QuickCodeHandlerC::NC_STORE_BEGINS);
    }
    QuickCodingPauseC(const QuickCodingPauseC&) = delete;
    QuickCodingPauseC& operator=(const QuickCodingPauseC&) = delete;
    ~QuickCodingPauseC()
    {
        m_oModel.GetQuickCodeDescriptorRef()->Clear();
        QuickCodeHandlerC::GetQuickCodeStoreSubject()->NotifySync(QuickCodeHandlerC::NC_STORE_ENDS);
    }

private:
    const SurveyModelC& m_oModel;
};

/** The point was measured from a setup whose unknown backsight has the same id. It cannot orient that setup:
 * its coordinates follow from the orientation. Typed coordinates can. */
bool IsOwnBacksight(const ODM::DbTechnicalPointRefC& point, const ODM::DbDatabaseC* job)
{
    bool isOwn = false;
    TransactionManagerC::Read([&] {
        const auto setup = SetupOf(point);
        if (setup.IsNull())
            return;
        const PointsOfIdC points(DBCommonFunctionsC::GetPointId(point), job);
        isOwn = std::ranges::any_of(points.GetAll(), [&](const auto& other) {
            return ODM::IsUnknownBacksight(other) && SetupOf(other) == setup;
        });
    });
    return isOwn;
}

/** Some measurement of the id follows the orientation of a setup that waits for its backsight, perhaps for
 * this very point. The mean would then change with the setup that it orients. */
bool TurnsWithSetup(const StringC& pointId, const ODM::DbDatabaseC* job)
{
    bool turns = false;
    TransactionManagerC::Read([&] {
        const PointsOfIdC points(pointId, job);
        turns = std::ranges::any_of(points.GetAll(), [](const auto& point) {
            return point->GetStatus() & ODM::ST_FollowsBacksight && !ODM::IsUnknownBacksight(point);
        });
    });
    return turns;
}

/** Such as Line0001 (KERB L): of the two sides of a path, the user may mean the other one. */
StringC NameWithString(const ODM::DbFeatureRefC& feature)
{
    const auto code = DrawnAs(feature);
    if (code.IsNull())
        return feature->GetFeatureId();
    const size_t string = CodingSettings().GetStringAttrib();
    const auto values = StoredValues(*code);
    const StringC own = string > 0 && string <= values.size() ? AttributeText(values[string - 1]) : StringC();
    return feature->GetFeatureId() + L" (" + code->GetDescriptor()->GetCodeId() +
           (own.IsEmpty() ? own : L" " + own) + L")";
}

/** Typed or imported, perhaps measured since. */
bool IsListed(const StringC& id, const ODM::DbDatabaseC* job)
{
    const PointsOfIdC points(id, job);
    return std::ranges::any_of(points.GetAll(), [](const ODM::DbTechnicalPointRefC& point) {
        const auto kind = point->GetCoordinateClass();
        return kind != PositionC::CLASS_MEASURED && kind != PositionC::CLASS_NAVIGATED &&
               kind != PositionC::CLASS_AVERAGED;
    });
}

/** 0 where it is not known. */
double MetresBetween(const PositionC& from, const PositionC& to)
{
    SDI::OptoMeasDataC way;
    return MAT::Inverse(way, from, to) == MAT::IMPOSSIBLE ? 0 : way.GetHorizontalDistance();
}

}  // namespace

PointStoreC::PointStoreC(MeasResultsC& results)
    : m_oResults(results), m_oModel(*results.GetModel()), m_oLinework(&m_oModel),
      m_bIsAutoPoint(IsAutoPoint(results.GetApplicationSource())), m_oSelection(m_oModel, m_bIsAutoPoint)
{
    m_oJob.Open(JobHelperC::JUT_MeasJob);
}

bool PointStoreC::Store()
{
    if (!m_oJob.IsOpen() || !hasRoom())
        return false;
    if (IsCodeQuestionOpen()) {
        m_oResults.m_bStoreBusy = true;
        return false;
    }
    std::optional<QuickCodingPauseC> pause;
    std::optional<LinesAreasManagerC::LoggingC> logging;
    if (m_bIsAutoPoint)
        logging.emplace();
    else
        pause.emplace(m_oModel);
    if (!prepare() || !write()) {
        m_oLinework.Abort();
        return false;
    }
    finish();
    return true;
}

bool PointStoreC::hasRoom() const
{
    const int device = NumberOf(m_oJob.GetDatabaseDevice());
    const auto* devices = MemoryDevices();
    std::uint32_t free = 0;
    if (!devices || devices->getAvailableSpaceSecondLimit(device, free) != 0 || free > 0)
        return true;
    const MsgDefC message(MSG_NOT_STORED_MEMORY_FULL, 0, NameOfDeviceInSentence(device));
    // For an auto point nobody has pressed a key: its message waits until the user has finished typing.
    if (m_bIsAutoPoint)
        Announce(message, ABOUT_NEWS);
    else
        ShowMessage(message);
    return false;
}

bool PointStoreC::prepare()
{
    // A line that is opened again brings its code to the page, for the next points. When the user has entered
    // another code for this point, such as TREE, that is taken before.
    m_bHasOwnCode = m_oSelection.IsOwnCodeEntered();
    return takeFreeCode() && (!m_bHasOwnCode || takeCode()) && m_oLinework.HandleBeforeStore() &&
           askToGoOn() && (m_bHasOwnCode || takeCode()) && askOfMark();
}

/** A free code chosen by quick coding is stored beside the point. The point has its own code all the same,
 * and stays on its line. */
bool PointStoreC::takeFreeCode()
{
    const ODM::DbCodeDescriptorRefC code = *m_oModel.GetQuickCodeDescriptorRef();
    if (!code.Ptr() || code->GetIntendedUse() != ODM::DbCodeDescriptorC::IUK_FreeCode)
        return true;
    m_oModel.SetFreeCodeValue(code->GetCodeId());
    EnteredCodeC entered;
    entered.Select(code);
    m_oFreeCode = TakeCode(entered, false, &m_oResults.m_bTakenBack);
    if (m_oFreeCode)
        m_oFreeCode->isQuick = true;
    return m_oFreeCode.has_value();
}

/** The id with the way to the point that has it, which may be another object: before the user gives that the
 * code of this one. Empty when the point lies there. */
StringC PointStoreC::idElsewhere() const
{
    const StringC& id = m_oModel.GetPointId();
    const auto* const job = m_oJob.GetDatabase();
    StringC way;
    TransactionManagerC::Read([&] {
        const auto shown = DBCommonFunctionsC::GetMain(id, job);
        // From a station that does not fit, the way to the very same object is long, too.
        if (shown.Ptr() && StationThatDoesNotFit(SetupInForce(job), shown).IsEmpty())
            way = WayBetween(PlaceNear(m_oModel.GetPosition(), shown, job), m_oModel.GetPosition());
    });
    return way.IsEmpty() ? way : StringC().Format(StringC(0, ID_WITH_WAY_TOK), id, way);
}

bool PointStoreC::takeCode()
{
    EnteredCodeC& entered = m_oModel.GetEnteredCode();
    if (const auto wanted = entered.GetCode(); wanted.Ptr() && !CanPointsHave(*wanted)) {
        if (!m_bIsAutoPoint) {
            TellNeedsLinework(*wanted);
            return false;
        }
        // An auto point is stored without the code. Nobody may be there to choose another code, and without
        // the point the place would be lost.
        entered.Select(ODM::DbCodeDescriptorRefC());
        Tell(StringC().Format(StringC(0, AUTO_POINTS_WITHOUT_CODE_TOK), wanted->GetCodeId()));
    }
    auto code = TakeCode(entered, m_bIsAutoPoint, &m_oResults.m_bTakenBack);
    if (!code)
        return false;
    code->isQuick = code->code.Ptr() && code->code == *m_oModel.GetQuickCodeDescriptorRef();
    m_oPageCode = *code;
    const auto isAskedNext = [this] {
        bool isBeside = false;
        return isFarMark() ||
               (!m_bIsAsked && TransactionManagerC::Read([&] { isBeside = isThingBeside(); }) && isBeside);
    };
    if (!m_bIsAutoPoint && !ChooseCode(*code, entered, m_oModel.GetPointId(), idElsewhere(),
                                       m_oSelection.IsDrawing() && !isAskedNext(), &m_sTypedInVain))
        return false;
    m_oCode = *code;
    return true;
}

/** The point was measured clearly beside the one that lists show for its id. */
bool PointStoreC::isElsewhere() const
{
    constexpr auto PLACE = PositionC::CQ_POSITION;
    const auto shown = DBCommonFunctionsC::GetMain(m_oModel.GetPointId(), m_oJob.GetDatabase());
    if (shown.IsNull())
        return false;
    const PositionC there = shown->GetPosition(), here = m_oModel.GetPosition();
    return MAT::SamePosition(there, here, PLACE, 0, AverageHelperC::BESIDE, 0) == MAT::PLACE_DIFFERS &&
           MAT::IsWay(there, here, PLACE);
}

/** Whether the line makes a corner of a known mark, which keeps a code of its own, or is put right. Not when
 * the line only runs from mark to mark. Where the user has just chosen the code on the page, only the line's
 * own corners count. */
bool PointStoreC::isMarkFor(const ODM::DbFeatureRefC& line) const
{
    // Where the job forms no means, a measurement elsewhere replaces the point: the user has said so. Else he
    // has mistaken the id, as the page of the mean tells him next. The corner goes along to the right id.
    const bool hasMeans = m_oJob.GetDatabase()->GetJobObject()->GetAveragingMode() != ODM::DbJobC::AM_None;
    const bool isOther = isElsewhere();
    if (isOther && hasMeans && wasMeasured())
        return false;
    // The last corner gets no second one, and the outline of an area runs through each point once.
    const StringC& id = m_oModel.GetPointId();
    const FeatureCornersC corners(*line, m_oJob.GetDatabase());
    const bool isCorner = corners.PlaceOf(id) >= 0;
    if (corners.GetCount() == 0 || corners.IdAt(corners.GetCount() - 1) == id ||
        (isCorner && line->GetGeometryType() == GMP::GeometryBaseC::GT_AREA))
        return false;
    if (isCorner)
        return true;
    // Whoever has chosen the code before he logged points does not choose it for this one.
    const auto* const open = LinesAreasManagerC::Instance();
    const bool isLogged = line == open->GetFirstOpen(LinesAreasManagerC::OPENER_AUTO_POINTS);
    if (!isLogged && (m_oModel.GetCodeChangedSinceLastMeas() ||
                      open->GetFirstOpen(LinesAreasManagerC::OPENER_POINTS).IsNull()))
        return false;
    if (isOther && !hasMeans)
        return true;
    const StringC& entered = m_oModel.GetEnteredCode().GetText();
    const auto own = CodeOf(DBCommonFunctionsC::GetAbstractPoint(id, m_oJob.GetDatabase()));
    const bool getsCode = m_oCode.fate == CodeToStoreT::CF_Replace && m_oSelection.IsCodeOfPoint();
    if (!own.Ptr() || getsCode || own->GetDescriptor()->GetCodeId() == entered)
        return false;
    const bool isByCode = open->IsOpenedByCode(line);
    return std::ranges::any_of(corners.GetCorners(), [&](const FeatureShapeC::CornerT& corner) {
        const auto code = CodeAt(corner.vertex);
        return code.IsNull() ? isByCode || entered.IsEmpty()
                             : (isByCode && code->GetDescriptor()->GetStringableFlag()) ||
                                   code->GetDescriptor()->GetCodeId() == entered;
    });
}

/** Whoever checks a listed mark in the morning goes on with the cable of the day before behind it. Not when
 * the line comes from a listed point: who walks from one to the next would be asked at each. */
bool PointStoreC::isFarMark() const
{
    constexpr size_t FEWEST = 2;
    const auto* const job = m_oJob.GetDatabase();
    const auto line = LinesAreasManagerC::Instance()->GetFirstOpen(LinesAreasManagerC::OPENER_POINTS);
    if (line.IsNull() || line->GetGeometryType() == GMP::GeometryBaseC::GT_AREA ||
        m_oModel.GetCodeChangedSinceLastMeas() || !m_oSelection.Continues() ||
        !IsListed(m_oModel.GetPointId(), job) || wasMeasured(true) || isElsewhere())
        return false;
    const FeatureCornersC corners(*line, job);
    std::vector<PositionC> places;
    for (int i = 0; i < corners.GetCount(); ++i)
        if (const auto corner = corners.PointAt(i); corner.Ptr())
            places.push_back(corner->GetPosition());
    if (places.size() < FEWEST || IsListed(corners.IdAt(corners.GetCount() - 1), job))
        return false;
    double longest = 0;
    for (size_t i = 1; i < places.size(); ++i)
        longest = std::max(longest, MetresBetween(places[i - 1], places[i]));
    return IsJump(MetresBetween(places.back(), m_oModel.GetPosition()), longest);
}

/** Whoever measures a lane visits the listed lamps beside it, too, and a listed boundary stone may be a
 * corner of the lawn. Not when the line comes from a listed point, as with isFarMark. */
bool PointStoreC::isThingBeside() const
{
    const auto* const job = m_oJob.GetDatabase();
    const StringC& id = m_oModel.GetPointId();
    const auto line = LinesAreasManagerC::Instance()->GetFirstOpen(LinesAreasManagerC::OPENER_POINTS);
    if (line.IsNull() || m_oModel.GetCodeChangedSinceLastMeas() || !m_oSelection.Continues() ||
        !IsListed(id, job) || wasMeasured(true) || isElsewhere())
        return false;
    const auto own = CodeOf(DBCommonFunctionsC::GetAbstractPoint(id, job));
    const FeatureCornersC corners(*line, job);
    return own.Ptr() && !own->GetDescriptor()->GetStringableFlag() &&
           own->GetDescriptor()->GetCodeId() != m_oModel.GetEnteredCode().GetText() &&
           corners.GetCount() > 0 && !IsListed(corners.IdAt(corners.GetCount() - 1), job);
}

/** Such as "Line0004 (CABLE), which ends 40 m away": the line drawn last may not be that beside the user. */
StringC PointStoreC::nameWithWay(const ODM::DbFeatureRefC& feature,
                                 const ODM::DbTechnicalPointRefC& end) const
{
    constexpr double NEAR = 10;
    const StringC name = NameWithString(feature);
    // An area goes on between its last corner and the first.
    if (end.IsNull() || feature->GetGeometryType() == GMP::GeometryBaseC::GT_AREA ||
        MetresBetween(end->GetPosition(), m_oModel.GetPosition()) <= NEAR)
        return name;
    const StringC way = WayBetween(end->GetPosition(), m_oModel.GetPosition());
    return way.IsEmpty() ? name : StringC().Format(StringC(0, LINE_ENDS_AWAY_TOK), name, way);
}

/** Whoever measures a gully on the way, and chooses the kerb again, mostly goes on with it; others begin the
 * kerb across the road. False when he goes back: the point waits. */
bool PointStoreC::askToGoOn()
{
    using BoxT = GUI::MessageDialogC;
    using DoubtT = LineAreaSelectionC::DoubtT;
    unsigned long answer = 0;
    bool isBuffered = false;
    if (m_bIsAutoPoint || IsMessageBoxSuppressed(answer, isBuffered) ||
        LinesAreasManagerC::PointAddingLockC::IsLocked() || !m_oLinework.GetFeatureToOpen().IsNull())
        return true;
    DoubtT doubt;
    StringC question;
    TransactionManagerC::Read([&] {
        doubt = m_oSelection.FindDoubt();
        const auto* const job = m_oJob.GetDatabase();
        // At a known point he is asked next what becomes of it.
        const bool isKnown = wasMeasured(true);
        if (doubt.kind == DoubtT::NONE ||
            (isKnown && (doubt.kind != DoubtT::CUT || m_oSelection.BeginsAtCorner())))
            return;
        // The total station may have been carried on since: the line would run to a place that does not fit.
        const auto end = LinesAreasManagerC::GetLastPoint(doubt.feature, job);
        if (!StationThatDoesNotFit(SetupInForce(job), end).IsEmpty())
            return;
        const StringC name = NameWithString(doubt.feature);
        const StringC& code = m_oModel.GetEnteredCode().GetText();
        const bool begins = doubt.kind == DoubtT::FAR || m_oSelection.IsDrawing();
        question = doubt.kind == DoubtT::OPENED
                       ? StringC().Format(StringC(0, IS_CORNER_OF_TOK),
                                          code + (code.IsEmpty() ? L"" : L" ") + m_oModel.GetPointId(), name)
                       : StringC().Format(StringC(0, begins ? GO_ON_OR_BEGIN_TOK : GO_ON_TOK),
                                          nameWithWay(doubt.feature, end));
    });
    if (question.IsEmpty())
        return true;
    answer = ShowMessage(MsgDefC(BoxT::MT_QUESTION, 0, question, BoxT::MR_YES | BoxT::MR_NO | BoxT::MR_BACK));
    if (answer == BoxT::MR_YES && doubt.kind == DoubtT::CUT)
        m_oLinework.Reopen(doubt.feature);
    m_bIsAsked = true;
    m_bBeginsArea = answer == BoxT::MR_NO && doubt.kind == DoubtT::FAR;
    if (answer == BoxT::MR_NO && doubt.kind == DoubtT::OPENED)
        for (const auto& feature : LinesAreasManagerC::Instance()->GetNew())
            LinesAreasManagerC::Instance()->LeaveNew(feature);
    return answer == BoxT::MR_YES || answer == BoxT::MR_NO;
}

/** The line or area that another code has closed, which may go on at a known point that is none of its
 * corners yet. Null when there is none. */
ODM::DbFeatureRefC PointStoreC::findCut()
{
    const auto doubt = m_oSelection.FindDoubt();
    const auto* const job = m_oJob.GetDatabase();
    const bool mayGoOn =
        doubt.kind == LineAreaSelectionC::DoubtT::CUT && !isElsewhere() &&
        FeatureCornersC(*doubt.feature, job).PlaceOf(m_oModel.GetPointId()) < 0 &&
        StationThatDoesNotFit(SetupInForce(job), LinesAreasManagerC::GetLastPoint(doubt.feature, job))
            .IsEmpty();
    return mayGoOn ? doubt.feature : ODM::DbFeatureRefC();
}

/** Whoever has measured a tap on the way goes on with his plot at a corner that it shares with another one.
 * YES and NO are the answers that he gets without such a plot, too. */
unsigned long PointStoreC::askToBeginOrGoOn(const StringC& question, const ODM::DbFeatureRefC& cut)
{
    using BoxT = GUI::MessageDialogC;
    BoxT box;
    box.SetMessageTitle(BoxT::MT_QUESTION, 0);
    box.SetMessageStr(question);
    box.SetFunctionKey(KEY_F4, BOX_YES_TOK);
    box.SetFunctionKey(KEY_F5, GO_ON_KEY_TOK);
    box.SetFunctionKey(KEY_F6, BOX_NO_TOK);
    const unsigned long answer = box.Execute();
    if (answer != BoxT::OWN_KEY + KEY_F5)
        return answer == BoxT::OWN_KEY + KEY_F4   ? BoxT::MR_YES
               : answer == BoxT::OWN_KEY + KEY_F6 ? BoxT::MR_NO
                                                  : BoxT::MR_BACK;
    m_oLinework.Reopen(cut);
    // The corner has the values that the user has seen, but the string of the line where he has entered none.
    const auto& ofLine = m_oModel.GetEnteredCode().GetValues();
    if (const size_t string = CodingSettings().GetStringAttrib();
        m_oCode.fate == CodeToStoreT::CF_Replace && string > 0 &&
        string <= std::min(m_oCode.values.size(), ofLine.size()) &&
        AttributeText(m_oCode.values[string - 1]).IsEmpty())
        m_oCode.values[string - 1] = ofLine[string - 1];
    return BoxT::MR_YES;
}

/** A manhole that is measured again beside an open drain may only be checked, or the drain may end there:
 * only the user knows. False when he goes back: the point waits. */
bool PointStoreC::askOfMark()
{
    using BoxT = GUI::MessageDialogC;
    const auto* const open = LinesAreasManagerC::Instance();
    unsigned long answer = 0;
    bool isBuffered = false;
    // Where nobody can be asked, the line runs to the point.
    if (m_bIsAutoPoint || IsMessageBoxSuppressed(answer, isBuffered) ||
        LinesAreasManagerC::PointAddingLockC::IsLocked())
        return true;
    StringC question;
    ODM::DbFeatureRefC cut;
    bool begins = false;
    TransactionManagerC::Read([&] {
        const bool getsCode = m_oCode.fate == CodeToStoreT::CF_Replace && m_oSelection.IsCodeOfPoint();
        const bool isFar = isFarMark() || (!getsCode && !m_bIsAsked && isThingBeside());
        if (!m_oSelection.Continues() || !(isFar || wasMeasured(true)))
            return;
        const StringC& id = m_oModel.GetPointId();
        const auto line = m_oSelection.FindToGoOn();
        begins = line.IsNull() && m_oSelection.BeginsAtCorner();
        if (begins) {
            question = StringC().Format(
                StringC(0, m_oSelection.GetType() == DMF_Areas ? AREA_BEGINS_AT_TOK : LINE_BEGINS_AT_TOK),
                id);
            cut = findCut();
            if (cut.Ptr())
                question += L" " + StringC().Format(StringC(0, GO_ON_ADDS_TOK), NameWithString(cut));
        }
        if (line.IsNull() || !(isFar || isMarkFor(line)))
            return;
        const bool isBack = FeatureCornersC(*line, m_oJob.GetDatabase()).PlaceOf(id) >= 0;
        question = open->GetOpenLinesCount() + open->GetOpenAreasCount() <= 1 ||
                           m_oModel.GetCodeChangedSinceLastMeas()
                       ? TextAbout(line, isBack ? RUNS_BACK_TO_MARK_TOK : RUNS_TO_MARK_TOK, id)
                       : StringC().Format(StringC(0, ALL_RUN_TO_MARK_TOK), id);
    });
    if (question.IsEmpty())
        return true;
    answer =
        cut.IsNull()
            ? ShowMessage(MsgDefC(BoxT::MT_QUESTION, 0, question, BoxT::MR_YES | BoxT::MR_NO | BoxT::MR_BACK))
            : askToBeginOrGoOn(question, cut);
    m_bIsBesideLines = answer == BoxT::MR_NO;
    m_bBeginsNothing = m_bIsBesideLines && begins;
    return answer == BoxT::MR_YES || m_bIsBesideLines;
}

bool PointStoreC::write()
{
    const LinesAreasManagerC::StateC open;
    const auto point = m_oResults.m_oPoint;
    const auto result = m_oResults.m_oResult;
    const unsigned short linework = m_oModel.GetLineworkValue();
    const StringC line = m_oModel.GetLineAreaId();
    const bool endsOpen = m_oModel.EndsOpen();
    ODM::DbTransactionC transaction;
    const auto undo = [&] {
        transaction.Abort();
        m_oModel.SetLineAreaId(line);
        m_oModel.SetEndsOpen(endsOpen);
        open.Restore();
        m_oResults.m_oPoint = point;
        m_oResults.m_oResult = result;
        // The choice under Linework comes back: the next try must do to lines and areas what this one should
        // have done.
        if (m_oModel.GetLineworkValue() != linework)
            m_oModel.SetLineworkValue(linework, true);
    };
    try {
        transaction.Begin(true, false);
        if (writeAll()) {
            transaction.Commit();
            return true;
        }
        undo();
    } catch (const ODM::DbErrorC& error) {
        undo();
        ShowMessageBox(MsgInfoC::eMsgTypeWarning, MSG_POINT_NOT_STORED, DBErrorMsgInfoC(error));
    } catch (...) {
        // An exception from a program ends that program: its point is not stored.
        undo();
        throw;
    }
    return false;
}

bool PointStoreC::writeAll()
{
    writePoint();
    writeResult();
    writeNotes();
    if (m_bBeginsArea)
        m_oModel.SetLineworkValue(LWF_BeginArea, true);
    if ((!m_bBeginsNothing &&
         !m_oSelection.Select(m_oLinework.GetFeatureToOpen(), m_oResults.GetTimeStamp())) ||
        !m_oResults.StoreMeasData(m_oResults.m_oPoint.Ptr(), false))
        return false;
    writeCode();
    if (!m_bBeginsNothing)
        m_oSelection.Open();
    const bool byLinework = m_oSelection.IsForLinework();
    if (m_bIsBesideLines)
        NoteBesideLines(m_oResults.m_oPoint);
    else if (!LinesAreasManagerC::PointAddingLockC::IsLocked() &&
             !m_oLinework.AddTechnicalPointToLinesAreas(m_oResults.m_oPoint, &m_oModel, byLinework))
        return false;
    if (const auto told = m_bCornerTells ? CodeOfPoints(m_oSelection.GetDrawn()) : ODM::DbCodeInstanceRefC();
        told.Ptr() && told->GetDescriptor() == m_oPageCode.code)
        DeleteCode(CodeOf(m_oSelection.GetDrawn()));
    LinesAreasManagerC::Instance()->ShowUser();
    if (!byLinework && m_oSelection.GetNextLinework() != LWF_None)
        m_oModel.SetLineworkValue(m_oSelection.GetNextLinework(), true);
    m_oResults.OnStoreFinished();
    m_oResults.average(m_bIsFurther);
    if (!m_bIsFurther)
        RunThroughShown(m_oModel.GetPointId(), m_oJob.GetDatabase());
    if (const StringC renamed = m_fRenamed ? m_fRenamed() : StringC(); !renamed.IsEmpty())
        TellOfFeatures(renamed, renamed);
    return true;
}

/** The line keeps its own values, except those that the user has entered for it: the others on the page may
 * come from another line. */
void PointStoreC::keepValuesOf(const ODM::DbFeatureRefC& line)
{
    const auto present = CodeOf(line);
    if (!present.Ptr() || present->GetDescriptor() != m_oCode.code || AwaitsValues(line, m_oCode.code))
        return;
    m_oModel.GetEnteredCode().KeepValues(StoredValues(*present));
    m_oCode.values = m_oModel.GetEnteredCode().GetValues();
}

/** The corners of a wall tell what it is. When it begins at a tree, which keeps its code, the wall has its
 * code itself, with the first value that is entered for each attribute, until a corner has all that. */
void PointStoreC::writeCodeOfLine(double time)
{
    const auto& line = m_oSelection.GetDrawn();
    if (!line.IsInDB() || m_bIsBesideLines)
        return;
    const auto own = CodeOf(line);
    const bool isCorner = m_oCode.code == m_oPageCode.code;
    const bool begins = own.IsNull() && !isCorner && VerticesOf(*line).empty();
    if (!begins && !(own.Ptr() && own->GetDescriptor() == m_oPageCode.code))
        return;
    const auto before = own.Ptr() ? StoredValues(*own) : EnteredCodeC::ValuesT();
    CodeToStoreT code{m_oPageCode.code, m_oPageCode.values, CodeToStoreT::CF_Replace};
    bool isInVain = false;
    for (size_t i = 0; i < std::min(before.size(), code.values.size()); ++i)
        if (!AttributeText(before[i]).IsEmpty()) {
            isInVain |= !AttributeText(code.values[i]).IsEmpty() && code.values[i] != before[i];
            code.values[i] = before[i];
        }
    if (!isInVain)
        m_sTypedInVain = {};
    m_bCornerTells = isCorner && code.values == m_oCode.values;
    if (begins || (!m_bCornerTells && code.values != before))
        StoreCode(code, line, time);
}

void PointStoreC::writeCode()
{
    const double occupied = m_oModel.GetOccupyTimeStamp(), now = m_oResults.GetTimeStamp();
    if (m_oFreeCode)
        StoreFreeCode(*m_oFreeCode, {}, m_oJob.GetDatabase(), TimeOfQuickCode(occupied, now));
    const double time = m_oResults.GetTimeStampCode() != 0 ? m_oResults.GetTimeStampCode()
                                                           : GUI::EditTimeCtrlC::GetActualTime();
    if (const auto& line = m_oSelection.GetOwner(); line.IsInDB()) {
        keepValuesOf(line);
        const auto present = CodeOf(line);
        const bool isSame = present.Ptr() && present->GetDescriptor() == m_oCode.code;
        const auto before = isSame ? StoredValues(*present) : EnteredCodeC::ValuesT();
        StoreCode(m_oCode, line, time);
        // Whoever enters the depth at each bend of a pipe may expect that each bend keeps its own.
        bool isReplaced = false;
        for (size_t i = 0; i < std::min(before.size(), m_oCode.values.size()); ++i)
            isReplaced |= before[i] != m_oCode.values[i] && !AttributeText(before[i]).IsEmpty();
        if (isReplaced && !VerticesOf(*line).empty())
            TellOfFeatures(ONE_VALUE_TOK, line);
    }
    const auto former = CodeOf(m_oResults.m_oPoint);
    const bool hadCode = former.Ptr();
    const bool isOfPoint =
        m_bHasOwnCode || (!m_oSelection.GetOwner().IsInDB() && m_oSelection.IsCodeOfPoint());
    const bool replaces =
        isOfPoint && hadCode && m_oCode.fate == CodeToStoreT::CF_Replace &&
        !(former->GetDescriptor() == m_oCode.code && StoredValues(*former) == m_oCode.values);
    if (replaces)
        m_fRenamed = NamesBefore(m_oResults.m_oPoint, m_oJob.GetDatabase());
    if (isOfPoint)
        StoreCode(m_oCode, m_oResults.m_oPoint, time);
    if (replaces)
        NoteReplacedCode(m_oResults.m_oPoint);
    if (isOfPoint)
        writeCodeOfLine(time);
    NoteWhoseCode(m_oResults.m_oPoint, m_oJob.GetDatabase(), hadCode, isOfPoint && m_oCode.code.Ptr());
}

bool PointStoreC::wasMeasured(bool orNavigated) const
{
    constexpr auto MEASURED = PositionC::CLASS_MEASURED;
    const auto classes = DBCommonFunctionsC::MapCC2CCF(MEASURED) |
                         (orNavigated ? DBCommonFunctionsC::MapCC2CCF(PositionC::CLASS_NAVIGATED) : 0);
    return (orNavigated || m_oModel.GetPosition().GetCoordinateClass() == MEASURED) &&
           DBCommonFunctionsC::CheckIfTechPointExists(m_oModel.GetPointId(), classes, m_oJob.GetDatabase(),
                                                      false);
}

void PointStoreC::writePoint()
{
    auto* job = m_oJob.GetDatabase();
    m_bIsFurther = wasMeasured();
    const auto named = NamedPoint(job, m_oModel.GetPointId());
    auto* point = DbTechnicalPointC::CreateTechnicalPoint(job);
    m_oResults.m_oPoint = point;
    point->SetAbstractPoint(named);
    PositionC position = m_oModel.GetPosition();
    position.SetCoordinateSourcePos(m_oResults.GetApplicationSource());
    position.SetCoordinateSourceHgt(m_oResults.GetApplicationSource());
    if (m_oResults.GetSensorType() == GUI::SP_TPS)
        position.SetInstrumentGroup(PositionC::GROUP_TPS);
    else if (m_oResults.GetSensorType() == GUI::SP_GPS)
        position.SetInstrumentGroup(PositionC::GROUP_GNSS);
    point->SetPosition(position);
    point->SetCreatorApplication(m_oResults.GetApplication());
    point->SetTimeStamp(m_oResults.GetTimeStamp());
    point->ModifyAveragingStatus(m_oResults.GetAveragingStatus(), 0);
    writeSetupStatus();
}

void PointStoreC::writeSetupStatus()
{
    if (m_oResults.GetSensorType() != GUI::SP_TPS ||
        !DBCommonFunctionsC::HasOptoInstrumentSetup(m_oJob.GetDatabase()))
        return;
    const auto station = ChildrenCommandC::OfTotalStation();
    const auto setup = station ? station->GetOptoInstrumentSetupRef() : ODM::DbOptoInstrumentSetupRefC();
    if (setup.Ptr() &&
        setup->GetOptoSetupData().GetSetupMethod() == SDI::OptoSetupDataC::SETUP_UNKNOWN_BACKSIGHT)
        m_oResults.m_oPoint->ModifyStatus(m_oResults.GetTechPntStatus() | ODM::ST_FollowsBacksight, 0);
}

void PointStoreC::writeResult()
{
    m_oResults.m_oResult.Clear();
    if (const auto* measured = m_oModel.GetPointResult()) {
        auto* result = ODM::DbPointResultC::CreatePointResult(m_oJob.GetDatabase(), *measured);
        result->SetTechnicalPoint(m_oResults.m_oPoint);
        result->SetApplication(m_oResults.GetApplication());
        m_oResults.m_oResult = result;
    }
}

void PointStoreC::writeNotes()
{
    constexpr size_t LAST = SurveyModelC::ANNOTATIONS - 1;
    for (size_t i = 0; i <= LAST; ++i) {
        const unsigned long control = m_oModel.GetAnnotationControl(i);
        StringC text = m_oModel.GetAnnotation(i);
        if (!(control & SurveyModelC::AC_OnPage))
            continue;
        if (i == LAST && (control & SurveyModelC::AC_SeismicRecord)) {
            StringC record;
            if (!m_oResults.WriteSeismicRecord(record))
                continue;
            text = control & SurveyModelC::AC_Received ? text : record;
        }
        if (!text.IsEmpty()) {
            ODM::DbTechnicalPointGenResultAccessorC notes;
            notes.AttachTechPointGenResult(m_oResults.m_oPoint);
            notes.SetPointAnnotation(static_cast<int>(i), text,
                                     control & SurveyModelC::AC_Received        ? notes.AK_Kind1
                                     : control & SurveyModelC::AC_SeismicRecord ? notes.AK_Kind2
                                                                                : notes.AK_Text);
        }
    }
}

void PointStoreC::finish()
{
    m_oModel.SetPointRef(m_oResults.m_oPoint);
    if (m_oResults.m_bBacksightCheck && !IsOwnBacksight(m_oResults.m_oPoint, m_oJob.GetDatabase())) {
        const bool averaged = m_oResults.GetPointAveragingState() != ODM::DbJobC::AM_None &&
                              !TurnsWithSetup(m_oModel.GetPointId(), m_oJob.GetDatabase());
        UnknownBsPointCheckManagerC::Instance()->CheckPoint(
            m_oJob.GetDatabase(), m_oResults.m_oPoint,
            averaged ? m_oResults.m_spAverage->GetAveragePoint() : ODM::DbTechnicalPointRefC());
    }
    CheckProjection(m_oResults.m_oPoint, m_oModel.GetPosition());
    m_oModel.ClearMeasResult();
    for (size_t i = 0; i < SurveyModelC::ANNOTATIONS; ++i) {
        m_oModel.SetLastAnnotation(i, m_oModel.GetAnnotation(i));
        if ((m_oModel.GetAnnotationControl(i) & SurveyModelC::AC_OnPage) &&
            !m_oModel.GetAnnotation(i).IsEmpty())
            m_oModel.SetAnnotation(i, {});
    }
    showNextCode();
    if (!m_sTypedInVain.IsEmpty()) {
        const StringC text = StringC().Format(StringC(0, VALUES_NOT_STORED_TOK), m_sTypedInVain);
        // Behind what is told of the stored point: a long line is cut in the middle.
        OBS::Later([text] { TellMore(text); });
    }
}

/** Where the coding settings want default values, they come back to the page after each point. The values of
 * a code that belongs to a whole line stay. */
void PointStoreC::showNextCode()
{
    const ConfigCodingModelC coding = CodingSettings();
    // The values of a line that has not begun wait with its code.
    const bool isOfLine =
        m_oSelection.IsCodeOfFeature() || (m_bBeginsNothing && !m_oSelection.IsCodeOfPoint());
    if (coding.GetAttributesSetting() == CAT_Default && !m_bIsAutoPoint && !isOfLine) {
        EnteredCodeC& entered = m_oModel.GetEnteredCode();
        const EnteredCodeC::ValuesT values = entered.GetValues();
        entered.SetInitialValues(false);
        // The next point belongs to the same string.
        const unsigned short string = coding.GetStringAttrib();
        if (coding.GetLinework() == CL_On && entered.GetCode().Ptr() &&
            entered.GetCode()->GetStringableFlag() && string > 0 && string <= values.size())
            m_oModel.SetCodeAttributeValue(values[string - 1u], static_cast<unsigned short>(string - 1));
    }
    m_oModel.GetEnteredCode().SetStored();
    m_oModel.SetCodeChangedSinceLastMeas(m_bBeginsNothing);
}

}  // namespace FWK
