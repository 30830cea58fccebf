#include "Points/FWK_LineworkHelper.h"

#include "CodesOfPoints.h"
#include "Points/NewFeatures.h"

#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_CodeConfigSet.h"
#include "Jobs/FWK_CodeOf.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_LineworkMarks.h"
#include "Jobs/FWK_PointSources.h"
#include "Jobs/FWK_TransactionManager.h"
#include "PointEntry/FWK_CodeValues.h"
#include "Points/FWK_FeatureDialogs.h"
#include "Points/FWK_MeasResults.h"
#include "Points/FWK_PointsOfId.h"
#include "Points/WayBetween.h"
#include "Settings/FWK_CodingSettings.h"
#include "Settings/FWK_ConfigCoding.h"

#include "GUI_Desktop.h"
#include "GUI_Edit.h"
#include "GUI_ListDyn.h"
#include "ODM/UsedIds.h"
#include "Tokens/Points.h"
#include "Tokens/common.h"

#include <cmath>
#include <ranges>

namespace FWK {

namespace {

using CodeT = ODM::DbCodeDescriptorC;

/** Bits: what happens to the lines and areas. */
enum StepsT { NOTHING = 0, BEGIN = 1, REOPEN = 2, GO_ON = 4, END = 8 };

struct ActionT {
    int steps;
    DMFeatureTypeT type;
    /** What the page shows under Linework for the next point; LWF_None leaves what it shows. */
    LineworkFlagT next;
};

/** By LineworkFlagT. */
constexpr ActionT ACTIONS[] = {
    {GO_ON, DMF_Lines, LWF_None},
    {BEGIN, DMF_Lines, LWF_Continue},
    {NOTHING, DMF_Lines, LWF_Continue},
    {REOPEN | GO_ON, DMF_Lines, LWF_Continue},
    {REOPEN | GO_ON, DMF_Lines, LWF_Continue},
    {END, DMF_Lines, LWF_None},
    {GO_ON, DMF_Lines, LWF_None},
    {NOTHING, DMF_Lines, LWF_ContinueSpline},
    {NOTHING, DMF_Lines, LWF_Continue},
    {NOTHING, DMF_Lines, LWF_None},
    {BEGIN, DMF_Areas, LWF_Continue},
    {REOPEN | GO_ON, DMF_Areas, LWF_Continue},
    {REOPEN | GO_ON, DMF_Areas, LWF_Continue},
    {END, DMF_Areas, LWF_None},
};

ActionT ActionOf(unsigned short linework)
{
    return linework < std::size(ACTIONS) ? ACTIONS[linework] : ACTIONS[LWF_None];
}

/** Closes the open lines or areas one by one: CloseAllLines would leave a line open for the auto points that
 * draw it, too. */
void CloseAllOf(DMFeatureTypeT type)
{
    auto* open = LinesAreasManagerC::Instance();
    ODM::DbFeatureRefC feature;
    if (type == DMF_Areas)
        while (open->GetOpenAreaFirst(feature))
            open->CloseArea(feature);
    else
        while (open->GetOpenLineFirst(feature))
            open->CloseLine(feature);
}

/** Closes what is open and begins a line or area. Begins none when the user gives no id. */
void CreateLineArea(DMFeatureTypeT type, const CodeT* code)
{
    CloseAll();
    const StringC id = ChooseFeatureId(type, code ? code->GetCodeId() : StringC());
    if (!id.IsEmpty()) {
        OpenAlone(CreateFeature(type, id, GUI::EditTimeCtrlC::GetActualTime(), StyleOf(code, type)), type,
                  type == DMF_Areas ? AREA_OPENED_TOK : LINE_OPENED_TOK);
    }
}

bool AddPointToLinesAreas(const ODM::DbTechnicalPointRefC& point)
{
    const auto lines = MeasResultsC::AddPointToOpenLines(point, nullptr, true);
    return lines != LinesAreasManagerC::AR_Failure &&
           MeasResultsC::AddPointToOpenAreas(point, nullptr, lines != LinesAreasManagerC::AR_NotAdded) !=
               LinesAreasManagerC::AR_Failure;
}

/** Tells when the line got this point, by the unique id of the point's first measurement: unique ids count
 * up. The vertex itself may stand for a mean or for typed coordinates, which came later. With byUser an auto
 * point counts as 0. */
unsigned long StoredAs(unsigned long vertex, const ODM::DbDatabaseC* job, bool byUser)
{
    const auto point = ODM::DbTechnicalPointExtentC(job).CreateRefForUniqueId(vertex);
    if (!point.IsInDB())
        return vertex;
    const auto measured =
        PointsOfIdC(DBCommonFunctionsC::GetPointId(point), job).Get(SDI::PositionC::CLASS_MEASURED);
    if (measured.IsNull())
        return vertex;
    const bool isLogged = IsAutoPoint(measured->GetPosition().GetCoordinateSourcePos());
    return byUser && isLogged ? 0 : measured->GetUniqueId();
}

/** Tells when the line was made or got its newest point, by unique id. Points up to the limit are not looked
 * at: the caller knows a line that was used later. That passes over a corner on a point that was typed or
 * imported before it was measured. */
unsigned long LastUseOf(const ODM::FeaturePointsC& line, const ODM::DbDatabaseC* job, unsigned long limit,
                        bool byUser)
{
    unsigned long last = line.feature;
    // Mostly the last point of the line is the newest: the others then need no look.
    for (const unsigned long point : std::views::reverse(line.points))
        if (point > std::max(last, limit))
            last = std::max(last, StoredAs(point, job, byUser));
    return last;
}

using TestT = std::function<bool(const ODM::DbFeatureRefC&)>;

/** Whether the user may want to open the line or area again. Not one with which the next point goes on by
 * itself, nor one without points, whose only one was a slip. */
TestT IsToReopen(const SurveyModelC& model)
{
    return [&model](const ODM::DbFeatureRefC& feature) {
        const auto* const open = LinesAreasManagerC::Instance();
        const bool goesOn = !model.EndsOpen() && (open->IsLineOpen(feature) || open->IsAreaOpen(feature));
        return !goesOn && !VerticesOf(*feature).empty();
    };
}

/** Whether the line or area is drawn with the code on the page, and with its string where the user has
 * entered one. Needs a transaction. */
TestT IsDrawnWith(const EnteredCodeC& entered)
{
    const auto& code = entered.GetCode();
    // The girth of a tree tells no lines apart.
    const bool draws =
        code.Ptr() && (code->GetIntendedUse() != CodeT::IUK_PointCode || code->GetStringableFlag());
    const size_t string = draws ? CodingSettings().GetStringAttrib() : 0;
    const auto stringOf = [string](const EnteredCodeC::ValuesT& values) {
        return string > 0 && string <= values.size() ? values[string - 1] : ODM::DbVariantC();
    };
    const ODM::DbVariantC wanted = stringOf(entered.GetValues());
    const bool isAny = wanted.GetValueType() == ODM::DbVariantC::VT_None;
    return [=, text = entered.GetText(),
            junctions = Junctions(ODM::DbFeaturePointsC(MeasJob()).GetAll())](const auto& feature) {
        const auto own = CodeOf(feature);
        const auto drawn = own.Ptr() ? own : StringOf(feature, junctions);
        return drawn.Ptr() && drawn->GetDescriptor()->GetCodeId() == text &&
               (isAny || stringOf(StoredValues(*drawn)) == wanted);
    };
}

/** The line or area used last among those drawn with the code on the page. Where there is none, whoever has
 * not changed the code goes on with the last other one: it brings its code along. Null for none. */
ODM::DbFeatureRefC LastDrawnWith(const SurveyModelC& model, DMFeatureTypeT type)
{
    const TestT isOther = IsToReopen(model);
    const auto filter = FeatureListIteratorC::CreateFilterList(type);
    ODM::DbFeatureRefC last;
    if (!model.GetEnteredCode().GetText().IsEmpty())
        TransactionManagerC::Read([&] {
            const TestT isDrawn = IsDrawnWith(model.GetEnteredCode());
            last = LastUsedOf(filter, [&](const auto& each) { return isOther(each) && isDrawn(each); });
        });
    if (last.IsNull() && !model.GetCodeChangedSinceLastMeas())
        TransactionManagerC::Read([&] { last = LastUsedOf(filter, isOther); });
    return last;
}

/** How far it is; infinite where that is not known. The place is converted into the system of the line or
 * area. */
double MetresTo(const ODM::DbFeatureC& feature, GMP::Point3DC& place)
{
    constexpr double RADIUS = 6378137, TOLERANCE = 0.05;
    const auto shape = feature.GetGeometry();
    if (!shape || place.IsEmpty() || GMP::FAILED(place.Project(shape->GetSpatialReference())))
        return WayTo(GMP::PathT(), 0, 0);
    const bool isGeographic = place.GetSpatialReference()->GetType() == GMP::SpatialReferenceC::SR_GEOGRAPHIC;
    const double north = isGeographic ? RADIUS : 1;
    const double east = isGeographic ? RADIUS * std::cos(place.GetY()) : 1;
    GMP::PathT path = shape->GetPath(TOLERANCE / north);
    for (auto& chain : path)
        for (auto& [x, y] : chain) {
            x *= east;
            y *= north;
        }
    return WayTo(path, place.GetX() * east, place.GetY() * north);
}

/** Ids and times do not tell a user which of two fences he stands beside. Names the nearest line or area,
 * such as "Line0001 (FENCE) is 1.0 m away.", where the marked one lies clearly farther from the measured
 * point; else empty. While one with the code on the page is marked, others do not count. */
StringC TextOfNearer(const ODM::DbFeatureRefC& marked, const SurveyModelC& model, DMFeatureTypeT type)
{
    constexpr double MUCH_FARTHER = 2, CLEARLY_FARTHER = 3, LONGEST = 1e7;
    constexpr int CHARACTERS = 5;
    const SDI::PositionC here = model.GetPosition();
    GMP::Point3DC place;
    if (marked.IsNull() || !DBCommonFunctionsC::MapPosition2GeoPoint(here, place))
        return {};
    StringC text;
    const auto find = [&] {
        float uncertain = 0;
        here.CalculateCQ(SDI::PositionC::CQ_POSITION, uncertain);
        const double toMarked = MetresTo(*marked, place);
        double way = std::min(toMarked / MUCH_FARTHER, toMarked - CLEARLY_FARTHER * uncertain);
        const TestT isOther = IsToReopen(model), isDrawn = IsDrawnWith(model.GetEnteredCode());
        const bool isOfCode = isDrawn(marked);
        ODM::DbFeatureRefC nearest;
        const auto filter = FeatureListIteratorC::CreateFilterList(type);
        const ODM::DbFeatureExtentC features(MeasJob());
        ODM::DbFeatureIteratorC each;
        for (features.Select(&filter, nullptr, each); each.Not_done(); each.Advance())
            if (const double its = MetresTo(*each.GetElement(), place);
                its < way && isOther(each.GetElement()) && (!isOfCode || isDrawn(each.GetElement()))) {
                way = its;
                nearest = each.GetElement();
            }
        if (!nearest.IsNull())
            text = TextAbout(nearest, FEATURE_IS_AWAY_TOK,
                             GUI::EditDistanceCtrlC::Value2String(way, LONGEST, CHARACTERS));
    };
    return TransactionManagerC::Read(find, false) ? text : StringC();
}

}  // namespace

bool LineworkHelperC::HandleBeforeStore()
{
    if (!GetModel())
        return false;
    m_oToOpen.Clear();
    GetModel()->LineworkModelUpdate();
    m_unLinework = GetModel()->GetLineworkValue();
    const ActionT action = ActionOf(m_unLinework);
    if (action.steps & REOPEN) {
        const bool ask = m_unLinework == LWF_ReopenChosenLine || m_unLinework == LWF_ReopenChosenArea;
        if (!findToOpen(action.type, ask))
            return false;
        SetCodeOfFeatureActive();
    }
    return true;
}

void LineworkHelperC::Reopen(const ODM::DbFeatureRefC& feature)
{
    // One that is still open goes on by itself, as bent or ended under Linework.
    const auto* const open = LinesAreasManagerC::Instance();
    const bool isArea = feature->GetGeometryType() == GMP::GeometryBaseC::GT_AREA;
    if (!open->IsLineOpen(feature) && !open->IsAreaOpen(feature))
        GetModel()->SetLineworkValue(isArea ? LWF_ReopenLastArea : LWF_ReopenLastLine, true);
    m_oToOpen = feature;
    SetCodeOfFeatureActive();
    // Unlike a choice under Linework, the question comes when all values are entered. Only an empty string is
    // that of the line.
    EnteredCodeC& entered = GetModel()->GetEnteredCode();
    for (const size_t i : m_oEntered)
        if (i < m_oChosen.values.size() && !AttributeText(m_oChosen.values[i]).IsEmpty())
            entered.SetValue(m_oChosen.values[i], i);
    entered.SetNewString(false);
}

bool LineworkHelperC::findToOpen(DMFeatureTypeT type, bool ask)
{
    m_oToOpen = GetLastUsedFeature(type);
    if (m_oToOpen.IsNull()) {
        ShowMessage(
            MsgDefC(MSG_NO_LINE_TO_OPEN, 0, StringC(0, type == DMF_Areas ? AREA_KIND_TOK : LINE_KIND_TOK)));
        return false;
    }
    if (ask) {
        DataManagementFeatureModalDlgC dialog(type);
        if (const auto own = LastDrawnWith(*GetModel(), type); !own.IsNull())
            static_cast<GUI::ListDynCtrlC*>(dialog.GetTable())->SetSelectedStr(own->GetFeatureId(), false);
        dialog.ShowMsgStr(TextOfNearer(dialog.GetSelectedFeatureRef(), *GetModel(), type));
        m_oToOpen = dialog.Execute(GUI::DesktopC::Instance()->GetCurrentWindow(), false) == EC_KEY_CONT
                        ? dialog.GetSelectedFeatureRef()
                        : ODM::DbFeatureRefC();
    }
    return !m_oToOpen.IsNull();
}

void LineworkHelperC::SetCodeOfFeatureActive()
{
    EnteredCodeC& entered = GetModel()->GetEnteredCode();
    m_oChosen = entered.GetState();
    m_oEntered = entered.GetEntered();
    m_bNewString = entered.GetNewString();
    auto code = CodeConfigSetC::GetLinework() == CL_On ? CodeOf(m_oToOpen) : ODM::DbCodeInstanceRefC();
    if (!code.Ptr())
        code = CodeOfPoints(m_oToOpen);
    const auto& chosen = entered.GetCode();
    const bool isSame = code.Ptr() && chosen.Ptr() && code->GetDescriptor() == chosen;
    // Values that the user has entered for the point stay. Those of a line, and the string, are those of the
    // reopened line.
    if (isSame && chosen->GetIntendedUse() == CodeT::IUK_PointCode && CodingSettings().GetStringAttrib() == 0)
        entered.KeepValues(StoredValues(*code));
    // When the reopened line has no code, the point has the one that the user chose.
    else if (code.Ptr())
        entered.Select(code);
    entered.SetNewString(false);
}

void LineworkHelperC::Abort()
{
    if (!m_oToOpen.IsNull()) {
        EnteredCodeC& entered = GetModel()->GetEnteredCode();
        entered.Restore(m_oChosen, m_oEntered);
        entered.SetNewString(m_bNewString);
        GetModel()->SetLineworkValue(m_unLinework, true);
        m_oToOpen.Clear();
    }
}

bool LineworkHelperC::AddTechnicalPointToLinesAreas(const ODM::DbTechnicalPointRefC& point,
                                                    SurveyModelC* model, bool apply)
{
    if (point.IsNull() || !model || !TransactionManagerC::Current())
        return false;
    const auto chosen = static_cast<LineworkFlagT>(model->GetLineworkValue());
    auto linework = apply ? chosen : LWF_None;
    const ActionT action = ActionOf(linework);
    if (action.steps & BEGIN) {
        CreateLineArea(action.type, model->GetEnteredCode().GetCode().Ptr());
    } else if (action.steps & REOPEN && !m_oToOpen.IsNull()) {
        OpenAlone(m_oToOpen, action.type, action.type == DMF_Areas ? AREA_REOPENED_TOK : LINE_REOPENED_TOK);
    }
    // A spline goes on until the user ends it, even when he has drawn another line in between.
    const auto* const open = LinesAreasManagerC::Instance();
    const bool isSpline = action.steps & GO_ON && IsSplineOpen(open->GetFirstOpen(open->GetShown()));
    if (isSpline)
        linework = chosen == LWF_EndSpline ? chosen : LWF_ContinueSpline;
    if (action.next)
        model->SetLineworkValue(isSpline ? LWF_ContinueSpline : action.next, true);
    MarkPoint(point, linework);
    if (!AddPointToLinesAreas(point))
        return false;
    if (action.steps & END)
        CloseAllOf(action.type);
    return true;
}

ODM::DbFeatureRefC GetLastUsedFeature(DMFeatureTypeT type)
{
    ODM::DbFeatureRefC last;
    if (MeasJob())
        TransactionManagerC::Read([&] {
            const auto filter = FeatureListIteratorC::CreateFilterList(type);
            const auto logged =
                LinesAreasManagerC::Instance()->GetFirstOpen(LinesAreasManagerC::OPENER_AUTO_POINTS);
            // A line without points was begun by mistake, or its only point was deleted: it counts only where
            // no other is left.
            const auto isDrawn = [](const auto& feature) { return !VerticesOf(*feature).empty(); };
            last = LastUsedOf(filter, isDrawn, logged);
            const auto isAny = [](const ODM::DbFeatureRefC&) { return true; };
            if (last.IsNull())
                last = LastUsedOf(filter, isAny, logged);
        });
    return last;
}

ODM::DbFeatureRefC LastUsedOf(const ODM::DbFeatureFilterListC& filter,
                              const std::function<bool(const ODM::DbFeatureRefC&)>& test,
                              const ODM::DbFeatureRefC& logged)
{
    ODM::DbFeatureRefC last;
    unsigned long latest = 0;
    const ODM::DbFeatureExtentC features(MeasJob());
    const auto all = ODM::DbFeaturePointsC(MeasJob()).GetAll(&filter);
    // Backwards: of two lines that end at the same point, the newer one counts.
    for (const auto& line : std::views::reverse(all)) {
        const unsigned long use = LastUseOf(line, MeasJob(), latest, line.feature == logged.GetUniqueId());
        const auto feature =
            use > latest ? features.CreateRefForUniqueId(line.feature) : ODM::DbFeatureRefC();
        if (!feature.IsNull() && test(feature)) {
            latest = use;
            last = feature;
        }
    }
    return last;
}

}  // namespace FWK
