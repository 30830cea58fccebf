#include "DataManagement/FWK_AveragePages.h"

#include "FeatureParts.h"

#include "DataManagement/FWK_PointPages.h"
#include "Framework/FWK_ListView.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_SystemState.h"
#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_LineworkMarks.h"
#include "Jobs/FWK_SetupInForce.h"
#include "Jobs/FWK_TransactionManager.h"
#include "PointEntry/FWK_PointIdModel.h"
#include "Points/FWK_LineworkHelper.h"
#include "Points/FWK_MeasResults.h"
#include "Points/FWK_PointsOfId.h"
#include "Points/FeatureDeleting.h"
#include "Settings/FWK_NewComboLine.h"

#include "GUI_Desktop.h"
#include "GUI_Input.h"
#include "GUI_Reading.h"
#include "GUI_StandardDialog.h"
#include "GUI_TableDialog.h"
#include "MAT.h"
#include "OBS_Later.h"
#include "ODM/UsedIds.h"
#include "Tokens/DataManagement.h"
#include "UTL_Clock.h"

#include <ranges>
#include <set>
#include <span>

namespace FWK {

using SDI::PositionC;
using EntryC = AverageHelperC::EntryC;

/** One row a measurement, oldest first. */
class AveragePointListCtrlC : public GUI::ListMultiColCtrlC, public OBS::CommandC {
public:
    explicit AveragePointListCtrlC(const AverageHelperC& average) : m_roAverage(average)
    {
        m_oUnits.Attach(GetConfigSubject());
        DisableSearch();
        AddColTok(USE_STATE_TOK, 0, colUse);
        AddColTok(P_TIME_TOK, 0, colTime);
        AddColTok(DATE_TOK, 0, colDate);
        AddColTok(P_QUALITY_TOK, 0, col3DCQ);
        AddColTok(POSITION_TO_MEAN_TOK, 0, coldPos);
        AddColTok(HEIGHT_TO_MEAN_TOK, 0, coldHt);
        AddColStr({}, colOutSideLimit);
        for (const int column : {colTime, col3DCQ, colDate}) {
            AddView(*this, {{ListColsT::CW_5, ListColsT::AL_LEFT, colUse},
                            {ListColsT::CW_AUTO, ListColsT::AL_RIGHT, column},
                            {ListColsT::CW_8, ListColsT::AL_RIGHT, coldPos},
                            {ListColsT::CW_8, ListColsT::AL_RIGHT, coldHt},
                            {ListColsT::CW_2, ListColsT::AL_LEFT, colOutSideLimit}});
        }
    }

    /**
     * Shows the measurements as they are now. The selected row stays selected, or the one that took its
     * place. At first the latest measurement is selected: a user who has just stored it with a wrong id
     * corrects that here.
     */
    void Refresh()
    {
        const auto& entries = m_roAverage.GetListOfPoints();
        size_t selected = GetSelectedId() == NOTHING_SELECTED ? entries.size() : GetSelectedId();
        const auto marked = selected < m_voShown.size() ? m_voShown[selected] : ODM::DbTechnicalPointRefC();
        DestroyAll();
        m_voShown.clear();
        for (size_t i = 0; i < entries.size(); ++i) {
            GUI::RowC& row = *CreateRow();
            fill(row, *entries[i]);
            AddItem(row, static_cast<unsigned short>(i));
            m_voShown.push_back(entries[i]->GetTechnicalPoint());
            if (m_voShown[i] == marked)
                selected = i;
        }
        if (!entries.empty())
            SetSelectedId(static_cast<unsigned short>(std::min(selected, entries.size() - 1)));
    }

    /** Null when there is none. */
    EntryC* GetSelectedEntry() const
    {
        const auto& entries = m_roAverage.GetListOfPoints();
        return GetSelectedId() < entries.size() ? entries[GetSelectedId()].get() : nullptr;
    }

private:
    enum ColumnT { colUse, colTime, colDate, col3DCQ, coldPos, coldHt, colOutSideLimit };

    /** Builds the rows anew, whose texts are in the former units. When a page above has deleted a
     * measurement, that waits until the page closes. */
    void OnConfigChanged(unsigned short, unsigned long)
    {
        if (std::ranges::all_of(m_voShown, &ODM::DbTechnicalPointRefC::IsInDB))
            Refresh();
    }

    static StringC UseText(const EntryC& entry)
    {
        constexpr unsigned short TEXTS[] = {NOT_AVAILABLE_TOK, USE_AUTOMATIC_TOK, YES_CHOICE_TOK,
                                            NO_CHOICE_TOK};
        return StringC(0, entry.GetAveragingInternalState() ? NOT_AVAILABLE_TOK
                                                            : TEXTS[AverageHelperC::GetUseState(entry)]);
    }

    static StringC DistanceText(bool known, double distance)
    {
        constexpr double LARGEST = 10;
        constexpr int CHARACTERS = 10;
        return known ? GUI::EditDistanceCtrlC::Value2String(distance, LARGEST, CHARACTERS)
                     : StringC(0, NOT_AVAILABLE_TOK);
    }

    void fill(GUI::RowC& row, const EntryC& entry) const
    {
        const auto point = entry.GetTechnicalPoint();
        const auto mean = m_roAverage.GetAveragePoint();
        const bool isUsable =
            !entry.GetAveragingInternalState() && !mean.IsNull() && m_roAverage.ValidateUseFlags(false);
        const PositionC measured = entry.GetHomoPosistion();
        const PositionC average = isUsable ? mean->GetPosition() : PositionC();
        // The number of dimensions has the same bits as CQ_HEIGHT and CQ_POSITION: those that both positions
        // have can be compared.
        const int compared = average.GetNumOfDimensions() & measured.GetNumOfDimensions();
        const bool isOneHeight = measured.GetCRS().GetHeightKind() == average.GetCRS().GetHeightKind();
        float quality = 0;
        const bool hasQuality = point->GetPosition().CalculateCQ(PositionC::CQ_BOTH, quality);
        const bool isOutside =
            entry.GetAveragingResultState() & (EntryC::ARS_OutsidePosition | EntryC::ARS_OutsideHeight);
        row.SetItemStr(colUse, UseText(entry));
        row.SetItemStr(colTime, GUI::EditTimeCtrlC::Time2String(point->GetTimeStamp()));
        row.SetItemStr(colDate, GUI::EditDateCtrlC::Date2String(point->GetTimeStamp()));
        row.SetItemStr(col3DCQ, DistanceText(hasQuality, quality));
        row.SetItemStr(coldPos, DistanceText(compared & PositionC::CQ_POSITION, entry.GetDiffPos()));
        row.SetItemStr(coldHt,
                       DistanceText(isOneHeight && compared & PositionC::CQ_HEIGHT, entry.GetDiffHgt()));
        row.SetItemStr(colOutSideLimit, isUsable && isOutside ? L"!" : L"");
    }

    const AverageHelperC& m_roAverage;
    std::vector<ODM::DbTechnicalPointRefC> m_voShown;
    OBS::ObserverC m_oUnits{this, &AveragePointListCtrlC::OnConfigChanged};
};

namespace {

enum DialogIdT { AverageMainDlg = 4096, AverageAbsDiffDlg = 4097 };
enum ControllerIdT { DMPointEditController = 0 };

/** How two measurements differ, ordinate by ordinate. */
class AverageAbsDiffDlgC : public GUI::StandardDialogC {
public:
    explicit AverageAbsDiffDlgC(const AverageHelperC& average)
    {
        SetTitleTok(MEASUREMENT_DIFFERENCES_TOK);
        SetHelpTok(DIFFERENCES_HELP_TOK);
        SetFunctionKey(KEY_F1, CONT_TOK);
        using CrsT = SDI::CoordinateReferenceSystemC;
        PositionC grid;
        PositionC cartesian;
        unsigned char gridOutside = 0;
        unsigned char cartesianOutside = 0;
        average.CalculateAbsDiff(grid, gridOutside, cartesian, cartesianOutside);
        const bool hasPlace = grid.GetCRS().GetSystemKind() == CrsT::SYSTEM_GRID;
        const bool hasHeight = grid.GetCRS().GetHeightKind() != CrsT::HEIGHT_NONE;
        const bool isCartesian = cartesian.GetCRS().GetSystemKind() == CrsT::SYSTEM_CARTESIAN;
        add(EASTING_TOK, hasPlace, grid.GetOrd2(), gridOutside & AverageHelperC::OUT_Ord2);
        add(NORTHING_TOK, hasPlace, grid.GetOrd1(), gridOutside & AverageHelperC::OUT_Ord1);
        add(HEIGHT_TOK, hasHeight, grid.GetOrd3(), gridOutside & AverageHelperC::OUT_Ord3);
        if (!isCartesian)
            return;
        InsertEmptyLineHalf();
        add(CARTESIAN_X_TOK, true, cartesian.GetOrd1(), cartesianOutside & AverageHelperC::OUT_Ord1);
        add(CARTESIAN_Y_TOK, true, cartesian.GetOrd2(), cartesianOutside & AverageHelperC::OUT_Ord2);
        add(CARTESIAN_Z_TOK, true, cartesian.GetOrd3(), cartesianOutside & AverageHelperC::OUT_Ord3);
    }

    void OnF1Pressed() override { Close(EC_KEY_CONT); }

private:
    void add(unsigned short label, bool known, double difference, bool outside)
    {
        auto* line = NewComboLine(GUI::IC_Distance, label);
        line->GetTextCtrl()->SetAttribute(known && outside ? GUI::TextCtrlC::AT_OutOfLimit
                                                           : GUI::TextCtrlC::AT_Plain);
        line->SetEmptyAllowed(true);
        line->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
        if (known)
            line->GetDistanceInputCtrl()->SetValueStd(difference);
        AddCtrl(line);
    }
};

/** The table of measurements. It asks nothing, so a user who types here has gone on to the next point: the
 * keys are handed back to the survey. */
class MeasurementsPageC : public GUI::TableDialogC {
public:
    explicit MeasurementsPageC(std::function<void(const StringC& keys)> goOn) : m_fGoOn(std::move(goOn)) {}

    bool OnKeyPress(wchar_t key, bool pressed) override
    {
        if (!pressed)
            return true;
        const long long now = UTL::ClockC::Ticks();
        if (now < std::exchange(m_llCodeEnds, 0) && key == GUI::KEYCODE_ENTER)
            return true;
        // Keys from before a pause were for this page: the user has looked at the measurements since.
        if (now - std::exchange(m_llPressed, now) >= GUI::BETWEEN_KEYS || key == GUI::KEYCODE_ESC)
            m_sKeys = {};
        // A second ENTER is dropped. The user does not see here that the first one opens a line of the
        // survey, and the second would close that line again.
        if (key != GUI::KEYCODE_ENTER || m_sKeys[m_sKeys.GetLength() - 1] != key)
            m_sKeys += key;
        if (!GUI::IsCharacterKey(key))
            return true;
        m_fGoOn(std::exchange(m_sKeys, {}));
        return false;
    }
    bool handleFunctionKey(FncKeys key) override
    {
        m_sKeys = {};
        return TableDialogC::handleFunctionKey(key);
    }

private:
    std::function<void(const StringC& keys)> m_fGoOn;
    /** The keys pressed since the last pause: also those that lead to the line for which a text is meant. */
    StringC m_sKeys;
    long long m_llPressed = 0;
    /** Until this time, ENTER still belongs to the quick code that has measured the point and so opened the
     * page. */
    long long m_llCodeEnds = GUI::InputC::IsTyping() ? UTL::ClockC::Ticks() + GUI::TIME_TO_LOOK_UP : 0;
};

double WayToMean(const EntryC& entry) { return std::max(entry.GetDiffPos(), std::abs(entry.GetDiffHgt())); }

StringC WayText(double way)
{
    constexpr double LARGEST = 10;
    constexpr int CHARACTERS = 10;
    return GUI::EditDistanceCtrlC::Value2String(way, LARGEST, CHARACTERS);
}

/** How far the earlier measurement lies away that the limits leave out; 0 without any. A check that is wrong
 * twice outvotes the right one, and the point moves there. */
double WayToLeftOut(const AverageHelperC& average)
{
    double way = 0;
    for (const auto& entry : average.GetListOfPoints())
        if (entry->GetAveragingResultState() && entry != average.GetListOfPoints().back())
            way = std::max(way, WayToMean(*entry));
    return way;
}

/** The station of the last measurement, and one of the others that does not fit: the total station was
 * carried on between them without a setup. Both empty when there is none. */
std::pair<StringC, StringC> UnfitStations(const AverageHelperC& average)
{
    std::pair<StringC, StringC> stations;
    TransactionManagerC::Read([&] {
        const auto& entries = average.GetListOfPoints();
        const auto setup = SetupOf(entries.back()->GetTechnicalPoint());
        for (const auto& entry : entries)
            if (const StringC other = StationThatDoesNotFit(setup, entry->GetTechnicalPoint());
                !other.IsEmpty())
                stations = {DBCommonFunctionsC::GetPointId(setup->GetStationTechPoint()), other};
    });
    return stations;
}

/** For whoever sees that the last measurement lies elsewhere. From stations that do not fit, none has to be
 * wrong. */
StringC AdviceFor(const AverageHelperC& average)
{
    if (const StringC moved = HowPointMoves(average); !moved.IsEmpty())
        return moved;
    const auto [here, there] = UnfitStations(average);
    return there.IsEmpty() ? StringC(0, DELETE_WRONG_ONE_TOK)
                           : StringC().Format(StringC(0, STATIONS_DO_NOT_FIT_TOK), here, there);
}

/** The lines and areas that have the stored point as their last one, areas first. Needs a transaction. */
std::vector<ODM::DbFeatureRefC> JoinedBy(const ODM::DbTechnicalPointRefC& stored)
{
    auto* const open = LinesAreasManagerC::Instance();
    std::vector<ODM::DbFeatureRefC> joined;
    const auto add = [&](const ODM::DbFeatureRefC& feature) {
        if (feature.IsInDB() && std::ranges::find(joined, feature) == joined.end() &&
            DBCommonFunctionsC::GetPointId(LinesAreasManagerC::GetLastPoint(feature, MeasJob())) ==
                DBCommonFunctionsC::GetPointId(stored))
            joined.push_back(feature);
    };
    const unsigned short mark = MarkOf(stored);
    if (mark == LWF_CloseArea)
        add(GetLastUsedFeature(DMF_Areas));
    ODM::DbFeatureRefC feature;
    for (bool isOpen = open->GetOpenAreaFirst(feature); isOpen; isOpen = open->GetOpenAreaNext(feature))
        add(feature);
    if (mark == LWF_EndLine)
        add(GetLastUsedFeature(DMF_Lines));
    for (bool isOpen = open->GetOpenLineFirst(feature); isOpen; isOpen = open->GetOpenLineNext(feature))
        add(feature);
    return joined;
}

/** Such as ", in Area0001, Line0001"; empty for none. */
StringC NamesOf(std::span<const ODM::DbFeatureRefC> joined)
{
    StringC names;
    for (const auto& feature : joined)
        names += (names.IsEmpty() ? L"" : L", ") + feature->GetFeatureId();
    return names.IsEmpty() ? names : StringC().Format(StringC(0, JOINED_TOK), names);
}

/** Such as ", in Area0001 and 2 more", or ", now also in Area0001". */
StringC FirstAndCount(const std::vector<ODM::DbFeatureRefC>& joined, bool isAlso = false)
{
    if (joined.empty())
        return {};
    const StringC& first = joined.front()->GetFeatureId();
    const int more = static_cast<int>(joined.size() - 1);
    return more == 0
               ? StringC().Format(StringC(0, isAlso ? ALSO_JOINED_TOK : JOINED_TOK), first)
               : StringC().Format(StringC(0, isAlso ? ALSO_JOINED_MORE_TOK : JOINED_MORE_TOK), first, more);
}

/** The stored point is a corner of another line or area, too. Whoever has only checked it there must read
 * that the open one runs through it now. A question before would come at each common corner of plots that lie
 * side by side. */
bool IsCornerOfOther(const ODM::DbTechnicalPointRefC& stored, const std::vector<ODM::DbFeatureRefC>& joined)
{
    const auto* const job = MeasJob();
    const StringC id = DBCommonFunctionsC::GetPointId(stored);
    // Most points are new, and the next one waits: for them the lines of the job are not read.
    if (joined.empty() || PointsOfIdC(id, job).GetAll().size() < 2)
        return false;
    const auto shown = DBCommonFunctionsC::GetMain(id, job);
    return std::ranges::any_of(ODM::DbFeaturePointsC(job).GetAll(), [&](const ODM::FeaturePointsC& each) {
        return std::ranges::find(each.points, shown.GetUniqueId()) != each.points.end() &&
               std::ranges::find(joined, each.feature, &ODM::DbFeatureRefC::GetUniqueId) == joined.end();
    });
}

/** Of a mean a measurement that lies there: those that do not fit are left out. */
ODM::DbTechnicalPointRefC MeasuredAs(const ODM::DbTechnicalPointRefC& corner, const ODM::DbDatabaseC* job)
{
    if (!corner.IsInDB() || corner->GetCoordinateClass() != PositionC::CLASS_AVERAGED)
        return corner;
    for (const auto& each :
         PointsOfIdC(DBCommonFunctionsC::GetPointId(corner), job).GetAll(PositionC::CLASS_MEASURED))
        if (AverageHelperC::IsOnePlace(corner->GetPosition(), each->GetPosition(), job))
            return each;
    return {};
}

/** The id of the station when a survey has made it by itself, and its point lies too far away from that of
 * the receiver to be seen from there. Whoever has brought both together, such as by a coordinate system of
 * the site, finds them near each other: empty. */
StringC StationWithoutGnss(const ODM::DbTechnicalPointRefC& sighted,
                           const ODM::DbTechnicalPointRefC& received)
{
    constexpr double LONGEST_SIGHT = 10'000;
    const auto setup = SetupOf(sighted);
    SDI::OptoMeasDataC way;
    const bool isApart =
        IsMadeBySurvey(setup) &&
        MAT::Inverse(way, sighted->GetPosition(), received->GetPosition()) != MAT::IMPOSSIBLE &&
        way.GetHorizontalDistance() > LONGEST_SIGHT;
    return isApart ? DBCommonFunctionsC::GetPointId(setup->GetStationTechPoint()) : StringC();
}

}  // namespace

StringC HowPointMoves(const AverageHelperC& average)
{
    AverageHelperC trial;
    trial.SetDatabase(average.GetDatabase());
    trial.SetPointId(average.GetPointId());
    // The lists may show a known point instead of the mean.
    const auto shown = DBCommonFunctionsC::GetMain(average.GetPointId(), average.GetDatabase());
    if (shown.IsNull() || shown->GetCoordinateClass() != PositionC::CLASS_AVERAGED || !trial.Recalculate() ||
        trial.GetNumInMean() != 1 || WayToLeftOut(trial) <= 0 ||
        trial.GetListOfPoints().back()->GetAveragingResultState())
        return {};
    AverageHelperC::SetUseState(*trial.GetListOfPoints().back(), AverageHelperC::US_No);
    trial.Recalculate();
    constexpr double LONGEST = 1e7;
    constexpr int CHARACTERS = 8;
    const double way = WayToMean(*trial.GetListOfPoints().back());
    return way > 0 ? StringC().Format(StringC(0, POINT_MOVES_TOK), average.GetPointId(),
                                      GUI::EditDistanceCtrlC::Value2String(way, LONGEST, CHARACTERS))
                   : StringC();
}

bool TellAveraging(const MeasResultsC& results, const StringC& lacks, const StringC& hidden)
{
    const auto mode = results.GetPointAveragingState();
    const AverageHelperC* const average = results.GetAverageHelper();
    const unsigned long all = average && mode != ODM::DbJobC::AM_None ? average->GetNumOfPoints(false) : 0;
    const bool isOutside = all > 0 && results.IsPointAveragingOutOfLimit();
    // What the page says, such as a quick code, would hide what is told of the mean.
    if (GUI::DialogC* const page = GUI::DesktopC::Instance()->GetCurrentPage(); page && all > 1)
        page->ShowMsgStr({});
    if (isOutside) {
        Tell(mode == ODM::DbJobC::AM_Limits ? OUT_OF_LIMIT_TOK : DIFFERENCES_TOO_LARGE_TOK);
    } else if (all > 1) {
        // Whoever checks a known point may not expect that the open line runs there. That it runs back names
        // it already.
        StringC joined;
        TransactionManagerC::Read([&] {
            const auto features = JoinedBy(results.GetTechPointRef());
            if (std::ranges::none_of(
                    features, [&](const auto& each) { return hidden.Find(each->GetFeatureId()) >= 0; }))
                joined = FirstAndCount(features, IsCornerOfOther(results.GetTechPointRef(), features));
        });
        const StringC point = average->GetPointId() + (lacks.IsEmpty() ? L"" : L", ") + lacks;
        const unsigned long inMean = average->GetNumInMean();
        const double leftOut = WayToLeftOut(*average);
        // The user has chosen that the point lies by the last station.
        const auto [here, there] = UnfitStations(*average);
        Tell(!there.IsEmpty() ? StringC().Format(StringC(0, MOVED_TO_STATION_TOK), point, here, there)
             // There is no room for a mean that another point hides.
             : !hidden.IsEmpty() && !joined.IsEmpty()
                 ? StringC().Format(StringC(0, TYPED_JOINED_TOK), point, joined)
             : inMean == all
                 // Whoever has meant to correct the point sees that the wrong one still counts.
                 ? StringC().Format(StringC(0, ALL_AVERAGED_TOK), point + joined, all,
                                    WayText(WayToMean(*average->GetListOfPoints().back())))
                 : leftOut > 0 ? StringC().Format(StringC(0, ANOTHER_AWAY_TOK), point + joined, inMean, all,
                                                  WayText(leftOut))
                               : StringC().Format(StringC(0, MEASUREMENTS_AVERAGED_TOK), point + joined,
                                                  inMean, all));
        if (!hidden.IsEmpty())
            TellMore(hidden);
    }
    // It stays until the next key, as what is told of other points does. The advice is for the page of the
    // mean alone: behind it, the survey has no key DELETE.
    if (all > 1)
        OBS::Later([advice = isOutside ? L" " + AdviceFor(*average) : StringC()] {
            const GUI::DesktopC& desktop = *GUI::DesktopC::Instance();
            // That a new line is open counts less than the advice.
            if (GUI::DialogC* const page = desktop.GetCurrentPage();
                page && (page->pageMessage().IsEmpty() || !advice.IsEmpty()))
                page->ShowMsgStr(desktop.GetMessageText() + advice);
        });
    return isOutside;
}

void TellIfExists(const PointIdModelC& next)
{
    const auto* const job = MeasJob();
    const StringC& nextId = next.GetPointId();
    // An id of date and time is made anew when its point is stored.
    if (!next.IsPointIdTimeAndDateView() &&
        DBCommonFunctionsC::CheckIfTechPointExists(nextId, DBCommonFunctionsC::ALL_CLASSES, job, false))
        TellMore(StringC().Format(StringC(0, NEXT_ID_EXISTS_TOK), nextId));
}

StringC WhatIsJoined(const ODM::DbTechnicalPointRefC& stored, int letters)
{
    constexpr unsigned long FEWEST_CORNERS = 3;
    const auto joined = JoinedBy(stored);
    if (joined.empty())
        return {};
    const auto geometry = joined.front()->GetGeometry();
    const auto* const area = dynamic_cast<const GMP::Area2DC*>(geometry.get());
    const bool hasSize =
        area && LinesAreasManagerC::GetNumberOfPointsInFeature(DMF_Areas, area) >= FEWEST_CORNERS;
    const CrossingT crossing = hasSize ? CrossingOf(*area) : CROSSES_AT_END;
    if (crossing != CROSSES_ITSELF && IsCornerOfOther(stored, joined)) {
        // Letters that stand closer can still be read.
        constexpr int CLOSER = 16;
        const StringC also = FirstAndCount(joined, true);
        if (also.GetLength() <= letters + CLOSER)
            return also;
    }
    std::vector<StringC> texts;
    // Where only the side back to the first corner crosses another one, the next corners mostly change that.
    if (crossing != CROSSES_AT_END) {
        const StringC& id = joined.front()->GetFeatureId();
        const StringC sized = crossing == CROSSES_ITSELF
                                  ? StringC().Format(StringC(0, JOINED_CROSSING_TOK), id)
                              : HasUnfitStations(*area, MeasJob())
                                  ? StringC().Format(StringC(0, JOINED_UNFIT_TOK), id)
                                  : StringC().Format(StringC(0, JOINED_AREA_TOK), id, FeatureAreaText(area));
        texts.push_back(NamesOf(std::span(joined).subspan(1)) + sized);
        if (crossing == CROSSES_ITSELF)
            texts.push_back(sized);
    }
    texts.insert(texts.end(), {NamesOf(joined), FirstAndCount(joined)});
    const auto fitting =
        std::ranges::find_if(texts, [&](const StringC& text) { return text.GetLength() <= letters; });
    return fitting == texts.end() ? StringC() : *fitting;
}

StringC WhatDoesNotFit(const ODM::DbTechnicalPointRefC& stored)
{
    const auto setup = SetupOf(stored);
    const auto all = JoinedBy(stored);
    const auto joined = all.empty() ? ODM::DbFeatureRefC() : all.front();
    const auto geometry = joined.IsNull() ? GMP::RefCountPtrC<GMP::GeometryC>() : joined->GetGeometry();
    if (!geometry)
        return {};
    const ODM::DbTechnicalPointExtentC points(MeasJob());
    for (const GMP::VertexC& corner : geometry->vertices() | std::views::reverse | std::views::drop(1)) {
        const auto point = MeasuredAs(points.CreateRefForUniqueId(corner.GetID()), MeasJob());
        // The last corner that was measured decides: further points join their like.
        if (!point.IsInDB() || (SetupOf(point).IsNull() && !point->HasGPSMeasData()))
            continue;
        const bool isMixed = setup.IsNull() != SetupOf(point).IsNull();
        const StringC station = !isMixed         ? StationThatDoesNotFit(setup, point)
                                : setup.IsNull() ? StationWithoutGnss(point, stored)
                                                 : StationWithoutGnss(stored, point);
        const unsigned short text = isMixed ? GNSS_DOES_NOT_FIT_TOK : FEATURE_DOES_NOT_FIT_TOK;
        return station.IsEmpty() ? StringC()
                                 : StringC().Format(StringC(0, text), joined->GetFeatureId(), station);
    }
    return {};
}

bool HasUnfitStations(const GMP::GeometryC& shape, const ODM::DbDatabaseC* job)
{
    // Mostly there is one station, and an outline that was logged has thousands of corners.
    if (ODM::DbOptoInstrumentSetupExtentC(job).Cardinality() < 2)
        return false;
    const ODM::DbTechnicalPointExtentC points(job);
    std::vector<ODM::DbTechnicalPointRefC> sighted;
    std::set<unsigned long> stations;
    ODM::DbOptoInstrumentSetupRefC last;
    for (const GMP::VertexC& corner : shape.vertices()) {
        const auto point = MeasuredAs(points.CreateRefForUniqueId(corner.GetID()), job);
        const auto setup = point.IsInDB() ? SetupOf(point) : ODM::DbOptoInstrumentSetupRefC();
        // One corner of each station tells.
        if (setup.IsNull() || !stations.insert(setup.GetUniqueId()).second)
            continue;
        sighted.push_back(point);
        // A later setup of a program does not join the stations before it.
        if (IsMadeBySurvey(setup) && (last.IsNull() || setup.GetUniqueId() > last.GetUniqueId()))
            last = setup;
    }
    return std::ranges::any_of(
        sighted, [&](const auto& point) { return !StationThatDoesNotFit(last, point).IsEmpty(); });
}

unsigned short AveragingKeyTok(const MeasResultsC& results)
{
    switch (results.GetPointAveragingState()) {
    case ODM::DbJobC::AM_Limits:
        return AVERAGE_KEY_TOK;
    case ODM::DbJobC::AM_AbsoluteDifferences:
        return COMPARE_KEY_TOK;
    default:
        return 0;
    }
}

bool StillHasMean(MeasResultsC& results)
{
    AverageHelperC* const average = results.GetAverageHelper();
    // The point may have been renamed since it was stored.
    const StringC id = DBCommonFunctionsC::GetPointId(results.GetTechPointRef());
    if (average && !id.IsEmpty() && id != average->GetPointId())
        average->SetPointId(id);
    const bool has = average && !average->GetAveragePoint().IsNull();
    if (!has)
        results.SetPointAveragingState(ODM::DbJobC::AM_None);
    return has;
}

GUI::ControllerC* CreateAveragePage(MeasResultsC& results)
{
    if (!StillHasMean(results))
        return nullptr;
    const AverageHelperC& average = *results.GetAverageHelper();
    auto* const edited = new DMPointEditModelC;
    edited->SetDatabase(average.GetDatabase());
    edited->SetTechnicalPointRef(average.GetAveragePoint());
    edited->SetEditPage(DMPointEditModelC::EP_Average);
    return new DMPointEditControllerC(edited);
}

AverageControllerC::AverageControllerC(ODM::DbDatabaseC* job, const StringC& pointId)
{
    m_oAverage.SetDatabase(job);
    m_oAverage.SetPointId(pointId);
    auto* page = new MeasurementsPageC([this](const StringC& keys) { goOn(keys); });
    page->SetTitleTok(AVERAGE_TAB_TOK);
    page->SetHelpTok(AVERAGE_HELP_TOK);
    m_poList = new AveragePointListCtrlC(m_oAverage);
    page->AddTable(m_poList);
    AddDialog(AverageMainDlg, page, true);
}

void AverageControllerC::OnInitController()
{
    if (!tabs())
        GetDialog(AverageMainDlg)->SetFunctionKey(KEY_F1, STORE_KEY_TOK, this);
    recalculate();
}

void AverageControllerC::recalculate()
{
    m_oAverage.Recalculate();
    m_poList->Refresh();
    auto& page = *GetDialog(AverageMainDlg);
    const auto showKey = [&](FncKeys key, unsigned short token, bool offered) {
        page.SetFunctionKey(key, offered ? FKDef(token, this) : FKDef());
    };
    const bool hasMean = m_oAverage.GetNumOfPoints(false) >= 2;
    showKey(KEY_F2, USE_KEY_TOK, hasMean);
    showKey(KEY_F3, EDIT_KEY_TOK, hasMean);
    showKey(KEY_F4, DELETE_KEY_TOK, hasMean);
    showKey(KEY_SHIFT_F5, DIFFERENCES_KEY_TOK, m_oAverage.ConditionsForAbsDiffAreFullfilled());
}

void AverageControllerC::Follow(const StringC& pointId)
{
    if (pointId != m_oAverage.GetPointId())
        m_oAverage.SetPointId(pointId);
    recalculate();
}

bool AverageControllerC::UpdateData()
{
    if (m_bChanged && !m_oAverage.StoreUseFlags())
        return false;
    m_bChanged = false;
    return true;
}

void AverageControllerC::goOn(const StringC& keys)
{
    auto* const point = dynamic_cast<DMPointControllerC*>(tabs());
    const auto* const edited = dynamic_cast<const DMPointEditModelC*>(GetModel());
    // Only the survey opens the pages of a point on this tab.
    if (point && edited && edited->GetEditPage() == DMPointEditModelC::EP_Average && !point->IsChanged()) {
        point->Close(EC_KEY_CONT);
        GUI::InputC::PressAgain(keys);
    } else {
        GetDialog(AverageMainDlg)->ShowMsgTok(NOTHING_TYPED_HERE_TOK);
    }
}

void AverageControllerC::OnF1Pressed()
{
    if (ValidateInput() && UpdateData())
        Close(EC_KEY_CONT);
}

void AverageControllerC::OnF2Pressed()
{
    auto* entry = m_poList->GetSelectedEntry();
    if (!entry)
        return;
    if (entry->GetAveragingInternalState()) {
        ShowMessage(MsgDefC(MSG_MEASUREMENT_NOT_USABLE));
        return;
    }
    constexpr AverageHelperC::UseStateT NEXT[] = {AverageHelperC::US_Automatic, AverageHelperC::US_Yes,
                                                  AverageHelperC::US_No, AverageHelperC::US_Automatic};
    AverageHelperC::SetUseState(*entry, NEXT[AverageHelperC::GetUseState(*entry)]);
    m_bChanged = true;
    recalculate();
}

void AverageControllerC::OnF3Pressed()
{
    if (const auto* entry = m_poList->GetSelectedEntry()) {
        Tell(StringC());
        auto* model = new DMPointEditModelC;
        model->SetDatabase(m_oAverage.GetDatabase());
        model->SetTechnicalPointRef(entry->GetTechnicalPoint());
        model->SetFunctionalityMode(DMPointEditModelC::FM_Measurement);
        AddController(DMPointEditController, new DMPointEditControllerC(model));
        SetActiveController(DMPointEditController);
    }
}

void AverageControllerC::OnF4Pressed()
{
    const auto* entry = m_poList->GetSelectedEntry();
    // Noted before the question: a new measurement may change the list while the question is open.
    const auto measurement = entry ? entry->GetTechnicalPoint() : ODM::DbTechnicalPointRefC();
    MsgDefC question(MSG_DELETE, 0, StringC());
    const auto tellWay = [&] {
        const PointsOfIdC ofId(DBCommonFunctionsC::GetPointId(measurement), m_oAverage.GetDatabase());
        const auto measured = ofId.GetAll(SDI::PositionC::CLASS_MEASURED);
        const bool isLast = std::ranges::none_of(measured, [&](const ODM::DbTechnicalPointRefC& other) {
            return other.GetUniqueId() > measurement.GetUniqueId();
        });
        // Whoever has just measured the point again means the older one, and the last one is marked.
        const StringC time = GUI::EditTimeCtrlC::Time2String(measurement->GetTimeStamp());
        question = MsgDefC(MSG_DELETE, 0,
                           isLast ? StringC(0, LAST_MEASUREMENT_TOK)
                                  : StringC().Format(StringC(0, MEASUREMENT_OF_TOK), time));
        const StringC way =
            WayWithout(measurement, DBCommonFunctionsC::GetPointId(measurement), m_oAverage.GetDatabase());
        if (!way.IsEmpty())
            question.SetMsgText(question.GetMsgText() + L" " + way);
    };
    if (entry)
        TransactionManagerC::Read(tellWay);
    if (entry && ShowMessage(question) == GUI::MessageDialogC::MR_YES) {
        // What was told of the mean is over. What is told of the deletion is for the survey, too.
        Tell(StringC());
        DBCommonFunctionsC::DeleteTechPoint(m_oAverage.GetDatabase(), measurement, false);
        onJobChanged();
        // What became of the point is over with this page: it stays there until the next key.
        if (m_oAverage.GetNumOfPoints(false) < 2)
            GetDialog(AverageMainDlg)->ShowMsgStr(GUI::DesktopC::Instance()->GetMessageText());
    }
}

void AverageControllerC::OnActiveControllerClosed(long id, long)
{
    if (!GetController(id)->GetModel()->IsModified())
        return;
    onJobChanged();
    if (m_oAverage.GetNumOfPoints(false) >= 2)
        return;
    // That the former id keeps the values of the measurement is for the page beneath, as this one closes.
    const StringC told = GetDialog(AverageMainDlg)->pageMessage();
    // What the user has entered on the other tabs goes to the measurement that is left.
    auto* const point = dynamic_cast<DMPointControllerC*>(tabs());
    if (point && point->IsChanged())
        point->OnF1Pressed();
    else
        tabs() ? tabs()->Close(EC_KEY_CONT) : Close(EC_KEY_CONT);
    if (!told.IsEmpty()) {
        OBS::Later([told] {
            if (auto* const page = GUI::DesktopC::Instance()->GetCurrentPage())
                page->ShowMsgStr(told);
        });
    }
}

void AverageControllerC::onJobChanged()
{
    if (GetModel())
        GetModel()->Modified();
    recalculate();
    if (m_oAverage.GetNumOfPoints(false) >= 2)
        return;
    m_bChanged = false;
    // The mean is gone, and the pages go on with the measurement that is left.
    const auto& left = m_oAverage.GetListOfPoints();
    if (auto* const point = dynamic_cast<DMPointControllerC*>(tabs()); point && !left.empty())
        point->GetModel()->SetTechnicalPointRef(left.front()->GetTechnicalPoint());
}

void AverageControllerC::OnSHF5Pressed()
{
    AddDialog(AverageAbsDiffDlg, new AverageAbsDiffDlgC(m_oAverage), true);
}

}  // namespace FWK
