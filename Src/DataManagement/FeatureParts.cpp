/*
 * Edits a line or area on two pages: one for id, kind of points and look, with size and times of a
 * stored one, the other for the corners it runs through. The size lines are functions that read
 * the shape and flags left by ShowSize, so that call has to come before their figures mean
 * anything. The page of corners works relative to the marked corner and remembers on which side of
 * it one was just removed, so that the next one added fills the gap. Areas are also tested for
 * outlines that cross themselves.
 */
#include "FeatureParts.h"

#include "DataManagement/FWK_AveragePages.h"
#include "DataManagement/FWK_DataManagement.h"
#include "DataManagement/FWK_PointPages.h"
#include "Points/FWK_DMRecords.h"

#include "Framework/FWK_ListPage.h"
#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_LinesAreasManager.h"
#include "Jobs/FWK_TransactionManager.h"
#include "Settings/FWK_NewComboLine.h"

#include "CPI_Properties.h"
#include "Tokens/DataManagement.h"

#include <numeric>

namespace FWK {

namespace {

using ODM::DbFeatureC;

// These ids tell OnActiveControllerClosed which of the two child controllers has ended.
constexpr long CTL_CHOOSE = 1;
constexpr long CTL_POINT = 2;

struct KindT {
    unsigned short text;
    DbFeatureC::StoredPointKindT kind;
};
// The order here is the order in the combo box, and addLines selects the first row before it
// applies the stored kind.
constexpr KindT KINDS[] = {
    {TAKES_ALL_POINTS_TOK, DbFeatureC::SPK_All},
    {TAKES_MEASURED_POINTS_TOK, DbFeatureC::SPK_Measured},
    {TAKES_AUTO_POINTS_TOK, DbFeatureC::SPK_AutoPoints},
    {TAKES_OFFSET_1_POINTS_TOK, DbFeatureC::SPK_Offset1},
    {TAKES_OFFSET_2_POINTS_TOK, DbFeatureC::SPK_Offset2},
};

using PlaceT = GMP::PathT::value_type::value_type;

/** Twice the size of the triangle; negative when its corners follow each other clockwise. */
double Turn(const PlaceT& a, const PlaceT& b, const PlaceT& c)
{
    // For (0,0), (1,0), (0,1) this gives 1 * 1 - 0 * 0 = 1. It is 0 when the three places lie on
    // one straight line.
    return (b.first - a.first) * (c.second - a.second) - (c.first - a.first) * (b.second - a.second);
}

/** The points of a line or area as a table. */
class VertexListC : public PointTableC {
public:
    VertexListC(FeatureVerticesC* vertices, ODM::DbDatabaseC* job) : PointTableC(vertices), m_poJob(job) {}

private:
    const ODM::DbDatabaseC* job() override { return m_poJob; }
    ODM::DbTechnicalPointRefC pointOf(GUI::ListIteratorC* vertices) override
    {
        // The cast is unchecked and relies on the constructor, which accepts nothing but a
        // FeatureVerticesC.
        return static_cast<FeatureVerticesC*>(vertices)->GetCurrentPointRef();
    }

    ODM::DbDatabaseC* m_poJob;
};

}  // namespace

// Sorts the sides by their western end and compares those whose west-east ranges overlap. A
// crossing counts when the smaller of the two loops it makes exceeds a hundredth of the larger.
// The search ends at the first CROSSES_ITSELF but goes on after CROSSES_AT_END, as a worse
// crossing may follow.
CrossingT CrossingOf(const GMP::SegmentCollectionC& area)
{
    // Who stands still while an outline is logged draws tiny loops, which do not matter.
    constexpr double SMALLEST_LOOP = 0.01;
    constexpr double PARTS = 1000;
    const auto envelope = area.GetEnvelope();
    // The argument grows with the longer side of the envelope: an area of 200 by 50 passes 0.2.
    const GMP::PathT path = area.GetPath(std::max(envelope.GetWidth(), envelope.GetHeight()) / PARTS);
    const auto places = path.empty() ? std::vector<PlaceT>() : path.front();
    // Running sum of the triangles between places[0] and each side, so the part between two
    // corners is a mere subtraction. The unit square from (0,0) by (1,0), (1,1), (0,1) and back
    // gives 0, 0, 1, 2, 2: twice its area at the end.
    std::vector<double> swept(places.size());
    for (size_t i = 1; i < places.size(); ++i)
        swept[i] = swept[i - 1] + Turn(places[0], places[i - 1], places[i]);
    // An outline that was logged has thousands of sides: each is compared only with those beside it.
    const auto west = [&](size_t side) { return std::min(places[side - 1].first, places[side].first); };
    const auto east = [&](size_t side) { return std::max(places[side - 1].first, places[side].first); };
    // Side k runs from places[k - 1] to places[k], so numbers start at 1. Without the test for
    // empty, the unsigned size minus 1 would wrap round to a huge count.
    std::vector<size_t> sides(places.empty() ? 0 : places.size() - 1);
    std::iota(sides.begin(), sides.end(), 1);
    std::ranges::sort(sides, {}, west);
    CrossingT found = CROSSES_NOWHERE;
    // Because of the sorting, the inner loop can stop at the first side that begins east of the
    // current one: those after it begin no further west.
    for (size_t side = 0; side < sides.size() && found != CROSSES_ITSELF; ++side)
        for (size_t next = side + 1; next < sides.size() && west(sides[next]) <= east(sides[side]); ++next) {
            // Sorting by west has lost the order along the outline. The lower number must be i,
            // since the loop is measured from the end of side i to the start of side j.
            const auto [i, j] = std::minmax({sides[side], sides[next]});
            const PlaceT &a = places[i - 1], &b = places[i], &c = places[j - 1], &d = places[j];
            // Two sides cross when the ends of each lie on opposite sides of the other, which
            // makes both products negative. Neighbours share a corner, so one factor is 0 and they
            // are passed over, as are sides that merely touch.
            const double ofA = Turn(c, d, a), ofB = Turn(c, d, b);
            if (ofA * ofB >= 0 || Turn(a, b, c) * Turn(a, b, d) >= 0)
                continue;
            // Share of the way from a to b at which the sides meet: 3 and -1 give 3 / 4. The signs
            // differ here, so the divisor cannot be 0.
            const double way = ofA / (ofA - ofB);
            const PlaceT cross(a.first + way * (b.first - a.first), a.second + way * (b.second - a.second));
            // Twice the signed size of the loop from the crossing through b to c and back. For
            // (0,0), (2,2), (2,0), (0,2), (0,0) sides 1 and 3 meet at (1,1): 0 + (-4) - 0 + 2 =
            // -2, and the rest of the outline is 0 - (-2) = 2.
            const double loop =
                Turn(places[0], cross, b) + swept[j - 1] - swept[i] + Turn(places[0], c, cross);
            // The braces matter: this form of minmax returns copies, while the one with two
            // arguments would return references to temporaries that are gone on the next line.
            const auto [small, large] = std::minmax({std::abs(loop), std::abs(swept.back() - loop)});
            // Side j is the last one when j + 1 equals the number of places. Since std::max picks
            // the result, the order of the values in CrossingT counts.
            if (small > SMALLEST_LOOP * large)
                found = std::max(found, j + 1 == places.size() ? CROSSES_AT_END : CROSSES_ITSELF);
        }
    return found;
}

FeatureGeneralPageC::FeatureGeneralPageC(DMFeatureTypeT type, const ODM::DbFeatureRefC& stored)
{
    const DbFeatureC& feature = *stored;
    auto* id = NewComboLine(GUI::IC_String, type == DMF_Areas ? AREA_ID_TOK : LINE_ID_TOK);
    id->GetStringInputCtrl()->SetCharsCountMax(DBCommonFunctionsC::POINT_ID_LENGTH);
    id->GetStringInputCtrl()->SetString(feature.GetFeatureId());
    addLines(id, feature);
    InsertEmptyLineHalf();
    addSize(type, stored);
    // The time is captured by value when the page is built, so Follow does not refresh these two
    // lines.
    const auto moment = [](double time) {
        return [time] {
            return GUI::EditDateCtrlC::Date2String(time) + L" " + GUI::EditTimeCtrlC::Time2String(time);
        };
    };
    addInfo(P_START_TIME_TOK, moment(feature.GetCreationTime()));
    addInfo(P_END_TIME_TOK, moment(feature.GetModificationTime()));
}

FeatureGeneralPageC::FeatureGeneralPageC(DMFeatureTypeT type, std::unique_ptr<NewIdC> id)
    : m_upNewId(std::move(id))
{
    if (type == DMF_Areas)
        m_upNewId->SetPrompts(AREA_ID_TOK, INDIVIDUAL_AREA_ID_TOK);
    else
        m_upNewId->SetPrompts(LINE_ID_TOK, INDIVIDUAL_LINE_ID_TOK);
    // The default feature only supplies the kind to start with. Until ShowLook is called m_oLook
    // is empty and differs from every look, so IsChanged is true and WriteTo stores the look.
    addLines(m_upNewId->CreateLine(*this), DbFeatureC());
}

StringC FeatureGeneralPageC::GetId() const
{
    return m_upNewId ? m_upNewId->GetId() : m_poId->GetStringInputCtrl()->GetString();
}

void FeatureGeneralPageC::OnSHF5Pressed()
{
    if (m_upNewId)
        m_upNewId->ChangeMode(*this);
}

void FeatureGeneralPageC::addLines(GUI::ComboLineCtrlC* id, const DbFeatureC& feature)
{
    SetHelpTok(LINE_AREA_HELP_TOK);
    m_poId = id;
    AddCtrl(m_poId);
    InsertEmptyLineHalf();

    m_poKind = NewComboLine(GUI::IC_ComboBox, TAKES_POINTS_TOK);
    auto* kinds = m_poKind->GetComboBoxInputCtrl();
    for (const KindT& kind : KINDS)
        kinds->AddItemTok(kind.text, 0, kind.kind);
    kinds->SetSelectedIndex(0);
    kinds->SetSelectedId(feature.GetStoredPointKind());
    AddCtrl(m_poKind);

    m_poStyle = new LineTypeCtrlC;
    AddCtrl(m_poStyle);
    // Without a colour screen m_poColour stays null, which is why its later uses test it first.
    if (CPI::HasProperty(CPI::PROP_COLOUR_SCREEN)) {
        m_poColour = new LineColourCtrlC;
        AddCtrl(m_poColour);
    }
}

SDI::DisplayAttributesC FeatureGeneralPageC::look() const
{
    SDI::DisplayAttributesC look = m_poStyle->GetDisplayAttributes();
    if (m_poColour)
        look.SetColour(m_poColour->GetDisplayAttributes().GetColour());
    return look;
}

void FeatureGeneralPageC::ShowLook(const SDI::DisplayAttributesC& stored)
{
    m_poStyle->Choose(stored);
    if (m_poColour)
        m_poColour->Choose(stored);
    // Read back from the controls instead of copied from stored: whatever they cannot show would
    // otherwise count as a change by the user.
    m_oLook = look();
}

void FeatureGeneralPageC::addInfo(unsigned short label, std::function<StringC()> text)
{
    AddCtrl(NewFollowingText(label, std::move(text)));
}

// The shape must not be null, as it is dereferenced at once. Call this again whenever the corners
// change, or the size lines keep telling of the old shape.
void FeatureGeneralPageC::ShowSize(const GMP::RefCountPtrC<GMP::SegmentCollectionC>& shape,
                                   const ODM::DbDatabaseC* job)
{
    m_spShape = shape;
    m_eCrossing =
        shape->GetGeometryType() == GMP::GeometryBaseC::GT_AREA ? CrossingOf(*shape) : CROSSES_NOWHERE;
    TransactionManagerC::Read([&] { m_bUnfit = HasUnfitStations(*shape, job); }, false);
}

void FeatureGeneralPageC::addSize(DMFeatureTypeT type, const ODM::DbFeatureRefC& stored)
{
    // The lambdas below take a copy of this one, so they hold no reference to a local of addSize.
    const auto remarked = [this](const StringC& figure) {
        return m_bUnfit ? StringC().Format(StringC(0, STATIONS_UNFIT_TOK), figure) : figure;
    };
    addInfo(NUMBER_OF_POINTS_TOK, [this, type] {
        return StringC().Format(L"%lu",
                                LinesAreasManagerC::GetNumberOfPointsInFeature(type, m_spShape.get()));
    });
    addInfo(type == DMF_Areas ? HORIZONTAL_PERIMETER_TOK : HORIZONTAL_LENGTH_TOK,
            [=, this] { return remarked(FeatureLengthText(m_spShape.get())); });
    if (type == DMF_Areas)
        addInfo(HORIZONTAL_AREA_TOK, [=, this] {
            const StringC size = FeatureAreaText(m_spShape.get());
            if (m_eCrossing == CROSSES_NOWHERE)
                return remarked(size);
            // While an area is open its last side can still change, so a crossing there is
            // reported as one so far. Either text about a crossing replaces the remark on unfit
            // stations.
            const bool goesOn =
                m_eCrossing == CROSSES_AT_END && LinesAreasManagerC::Instance()->IsAreaOpen(stored);
            return StringC().Format(StringC(0, goesOn ? CROSSES_SO_FAR_TOK : CROSSES_ITSELF_TOK), size);
        });
}

bool FeatureGeneralPageC::IsChanged() const
{
    return m_poId->GetChangedByUser() || m_poKind->GetChangedByUser() || look() != m_oLook;
}

void FeatureGeneralPageC::WriteTo(DbFeatureC& feature) const
{
    const auto kind = DbFeatureC::StoredPointKindT(m_poKind->GetComboBoxInputCtrl()->GetSelectedId());
    feature.SetFeatureId(GetId());
    feature.SetStoredPointKind(kind);
    if (const auto chosen = look(); chosen != m_oLook) {
        // What the page does not show stays as it is, such as the colour on an instrument without colours.
        auto all = feature.GetDisplayAttributes();
        all.SetLineStyle(chosen.GetLineStyle());
        if (m_poColour)
            all.SetColour(chosen.GetColour());
        feature.SetDisplayAttributes(all);
    }
    // This depends on the numeric order of StoredPointKindT: a kind added there falls into one
    // branch or the other by its value alone.
    if (kind >= DbFeatureC::SPK_AutoPoints)
        feature.ModifyStatus(0, DbFeatureC::ST_ByHand);
    else
        feature.ModifyStatus(DbFeatureC::ST_ByHand, 0);
}

// Each field is judged by itself: an id the user has typed stays, while an untouched kind still
// follows. The look is left alone.
void FeatureGeneralPageC::Follow(const DbFeatureC& feature)
{
    if (!m_poId->GetChangedByUser())
        m_poId->GetStringInputCtrl()->SetString(feature.GetFeatureId());
    if (!m_poKind->GetChangedByUser())
        m_poKind->GetComboBoxInputCtrl()->SetSelectedId(feature.GetStoredPointKind());
}

FeaturePointsPageC::FeaturePointsPageC(DMFeatureTypeT type, const ODM::DbFeatureRefC& feature,
                                       ODM::DbDatabaseC* job)
    : m_eType(type), m_oFeature(feature), m_poJob(job), m_spVertices(new FeatureVerticesC(type, job))
{
    // The corners are loaded before the list is built on them and before refreshKeys asks whether
    // there are any.
    Follow();
    m_spVertices->Reset();
    m_poList = new VertexListC(m_spVertices.get(), job);
    auto* const dialog = new ListPageC(*this, m_poList);
    dialog->OnAccepted = [this] { OnF3Pressed(); };
    // The gap is kept relative to the marked corner, so it loses its meaning once the user marks
    // another.
    dialog->OnMarked = [this] { m_eGap = NOWHERE; };
    dialog->SetHelpTok(VERTICES_HELP_TOK);
    AddDialog(0, dialog, true);
    m_poList->InitTable();
    DMFeatureEditConfigSetC record(type);
    record.LoadConfig();
    m_poList->SetConfig(record.GetPointView());
    refreshKeys();
}

void FeaturePointsPageC::Follow()
{
    // The id has to be read before the list follows the feature, as the comparison below needs the
    // old mark.
    const StringC id = m_spVertices->GetElementStr();
    m_spVertices->Follow(*m_oFeature);
    // When the marked point was deleted, the gap may lie on the other side of the one marked now.
    if (m_spVertices->GetElementStr() != id)
        m_eGap = NOWHERE;
}

// Runs after each action and when the tab is activated, so keys and message match the list. An
// empty list leaves ADD as the one key of the three.
void FeaturePointsPageC::refreshKeys()
{
    SetFunctionKey(KEY_F2, ADD_KEY_TOK);
    if (m_spVertices->IsEmpty()) {
        GetDialog(0)->ShowMsgTok(NOTHING_STORED_YET_TOK);
        HideFunctionKey(KEY_F3);
        HideFunctionKey(KEY_F4);
    } else {
        SetFunctionKey(KEY_F3, EDIT_KEY_TOK);
        SetFunctionKey(KEY_F4, REMOVE_KEY_TOK);
        if (m_eGap != NOWHERE)
            GetDialog(0)->ShowMsgStr(StringC().Format(StringC(0, ADD_FILLS_GAP_TOK), m_sRemoved));
    }
}

// Only opens the choice of a point; OnActiveControllerClosed fetches the result and passes it to
// add.
void FeaturePointsPageC::OnF2Pressed()
{
    DMSettingsC settings;
    settings.SetPageView(DMSettingsC::PageViewT(DMSettingsC::PV_Points | DMSettingsC::PV_Map));
    settings.SetFunctionalityMode(FilterChoicesC::FM_Vertices);
    DMPointFilterSettingC placed;
    placed.SetNoNonePoints(true);
    settings.SetPointFilterSettings(placed);
    AddController(CTL_CHOOSE, new DataManagementControllerC(m_poJob, nullptr, nullptr, nullptr, &settings),
                  true);
}

void FeaturePointsPageC::OnF3Pressed()
{
    const auto point = m_spVertices->GetCurrentPointRef();
    if (point.IsInDB()) {
        // Behind the page of the point, the message about the gap would cover what is told there.
        m_eGap = NOWHERE;
        auto* model = new DMPointEditModelC;
        model->SetDatabase(m_poJob);
        model->SetTechnicalPointRef(point);
        AddController(CTL_POINT, new DMPointEditControllerC(model), true);
    }
}

void FeaturePointsPageC::OnF4Pressed()
{
    using BoxT = GUI::MessageDialogC;
    const StringC marked = m_spVertices->GetElementStr();
    const StringC kind(0, m_eType == DMF_Areas ? AREA_KIND_TOK : LINE_KIND_TOK);
    // Without a question, whoever presses the key twice would lose the next corner as well.
    if (ShowMessage(MsgDefC(BoxT::MT_QUESTION, 0,
                            StringC().Format(StringC(0, REMOVE_CORNER_TOK), marked, kind),
                            BoxT::MR_YES | BoxT::MR_NO)) != BoxT::MR_YES)
        return refreshKeys();
    // Taken before Delete, because comparing it afterwards tells whether a later corner has moved
    // into this place.
    const StringC place = m_spVertices->GetUniqueStr();
    m_sRemoved = marked;
    m_spVertices->Delete();
    // When it was the last point, the one before is marked now: ADD fills its place as always. Else the mark
    // goes down from the next one: whoever removes corners one after the other would come to later ones.
    const bool wasLast = m_spVertices->GetUniqueStr() != place;
    // With corners A, B, C, removing B marks C and Advance goes on to A, so the gap is BEHIND A.
    // Removing A marks B, Advance fails and the gap is IN_FRONT of B. Removing C leaves no gap to
    // remember.
    m_eGap = wasLast ? NOWHERE : m_spVertices->Advance() ? BEHIND : IN_FRONT;
    refreshKeys();
}

// A remembered gap decides without a question. NOWHERE as a result means that the user went back,
// whereas in m_eGap it means that there is no gap.
FeaturePointsPageC::SideT FeaturePointsPageC::sideFor(const StringC& id) const
{
    using BoxT = GUI::MessageDialogC;
    if (m_eGap != NOWHERE)
        return m_eGap;
    const StringC marked = m_spVertices->GetElementStr();
    // The outline of an area has no beginning that matters.
    if (m_eType == DMF_Areas || m_spVertices->GetItemCount() < 2 || !m_spVertices->IsAtEnd() || marked == id)
        return BEHIND;
    // Reached only for a line of two or more points with the mark at the end of the list and
    // another id than the marked one.
    const auto answer =
        ShowMessage(MsgDefC(BoxT::MT_QUESTION, 0, StringC().Format(StringC(0, BEGIN_LINE_AT_TOK), id, marked),
                            BoxT::MR_YES | BoxT::MR_NO | BoxT::MR_BACK));
    return answer == BoxT::MR_YES ? IN_FRONT : answer == BoxT::MR_NO ? BEHIND : NOWHERE;
}

// A point without an id is dropped silently, and one already in the line needs a yes. The gap is
// forgotten only after a successful insertion, so after a failure the next ADD still aims at it.
void FeaturePointsPageC::add(const ODM::DbTechnicalPointRefC& point)
{
    const StringC id = DBCommonFunctionsC::GetPointId(point);
    if (id.IsEmpty())
        return;
    const StringC kind(0, m_eType == DMF_Areas ? AREA_KIND_TOK : LINE_KIND_TOK);
    if (m_spVertices->Contains(id) &&
        ShowMessage(MsgDefC(MSG_POINT_IN_LINE_ALREADY, 0, id, kind)) != GUI::MessageDialogC::MR_YES)
        return;
    const SideT side = sideFor(id);
    if (side == NOWHERE)
        return;
    // The list may stand on a single measurement: the corner lies where the job shows the point.
    if (m_spVertices->InsertPoint(DBCommonFunctionsC::GetMain(id, m_poJob), side == IN_FRONT))
        m_eGap = NOWHERE;
    else
        ShowMessage(MsgDefC(MSG_POINT_NOT_ADDED));
}

void FeaturePointsPageC::OnActiveControllerClosed(long id, long code)
{
    if (id == CTL_CHOOSE && code == EC_KEY_CONT) {
        // The iterator comes from the model of the chooser, so add must finish before
        // DestroyController below. A null iterator becomes an empty reference.
        const auto* points =
            static_cast<DataManagementControllerC*>(GetController(id))->GetModel()->GetPointListIterator();
        add(points ? points->GetCurrentPointRef() : ODM::DbTechnicalPointRefC());
    }
    DestroyController(id);
    refreshKeys();
}

}  // namespace FWK
