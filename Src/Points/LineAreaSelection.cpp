#include "LineAreaSelection.h"

#include "CodesOfPoints.h"
#include "FeatureCorners.h"
#include "Points/NewFeatures.h"

#include "Framework/FWK_LineIds.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_FindAttachment.h"
#include "Jobs/FWK_LineworkMarks.h"
#include "Jobs/FWK_PointSources.h"
#include "Jobs/FWK_TransactionManager.h"
#include "PointEntry/FWK_CodeValues.h"
#include "Points/FWK_IdGenerator.h"
#include "Points/FWK_LineworkHelper.h"
#include "Points/FWK_PointsOfId.h"
#include "Settings/FWK_CodingSettings.h"

#include "GUI_ComboLine.h"
#include "GUI_Desktop.h"
#include "GUI_Dialog.h"
#include "MAT.h"
#include "ODM/UsedIds.h"
#include "Tokens/Points.h"
#include "Tokens/common.h"

namespace FWK {

namespace {

using CodeT = ODM::DbCodeDescriptorC;

/** In days. A new line or area is dated this much before its first point. */
constexpr double MOMENT = 1.0 / 8640000;

/** The job keeps under this name, by code, the line or area that another code has closed last, its last point
 * and the number of its corners. */
constexpr wchar_t CLOSED[] = L"CLOSED_BY_CODE";

struct ClosedT {
    /** By unique id; 0 for none. */
    unsigned long feature = 0, end = 0;
    /** 0 in jobs that did not keep it yet. */
    long corners = 0;

    bool operator==(const ClosedT&) const = default;
};

/** No code contains these. */
StringC KeyOfEnd(const StringC& code) { return code + L"\n"; }
StringC KeyOfCorners(const StringC& code) { return code + L"\n\n"; }

ClosedT ClosedOf(const StringC& code)
{
    const auto attachment = FindAttachment(MeasJob(), CLOSED);
    const auto* const noted = attachment.IsNull() ? nullptr : attachment->PeekGenericResult();
    const auto* const feature = noted ? noted->GetVariant(code) : nullptr;
    const auto* const end = noted ? noted->GetVariant(KeyOfEnd(code)) : nullptr;
    const auto* const corners = noted ? noted->GetVariant(KeyOfCorners(code)) : nullptr;
    return feature && end
               ? ClosedT{feature->GetULongVal(), end->GetULongVal(), corners ? corners->GetLongVal() : 0}
               : ClosedT{};
}

void NoteClosed(const StringC& code, const ClosedT& closed)
{
    if (ClosedOf(code) == closed)
        return;
    auto attachment = FindAttachment(MeasJob(), CLOSED);
    if (attachment.IsNull()) {
        attachment = ODM::DbJobAttachmentC::CreateJobAttachment(MeasJob());
        attachment->SetIdentifier(CLOSED);
    }
    auto& noted = *attachment->GetGenericResult();
    noted.SetVariant(code, {ODM::DbVariantC::VT_ULong, closed.feature});
    noted.SetVariant(KeyOfEnd(code), {ODM::DbVariantC::VT_ULong, closed.end});
    noted.SetVariant(KeyOfCorners(code), {ODM::DbVariantC::VT_Long, closed.corners});
}

ODM::DbTechnicalPointRefC EndOf(const ODM::DbFeatureRefC& feature)
{
    return feature.IsNull() ? ODM::DbTechnicalPointRefC()
                            : LinesAreasManagerC::GetLastPoint(feature, MeasJob());
}

/** By unique id; 0 for none. It stays the same when the last corner is measured again, as whoever ends a wall
 * there does. */
unsigned long PointAtEndOf(const ODM::DbFeatureRefC& feature)
{
    const auto end = EndOf(feature);
    return end.Ptr() ? end->GetAbstractPoint().GetUniqueId() : 0;
}

long CornersOf(const ODM::DbFeatureRefC& feature)
{
    return feature.IsNull() ? 0 : FeatureCornersC(*feature, MeasJob()).GetCount();
}

StringC TextOf(const ODM::DbVariantC& value)
{
    switch (value.GetValueType()) {
    case ODM::DbVariantC::VT_Long:
        return StringC().Format(L"%ld", value.GetLongVal());
    case ODM::DbVariantC::VT_Double:
        return StringC().Format(L"%.3lf", value.GetDoubleVal());
    default:
        return value.GetWStringVal();
    }
}

/** Whether the page has the line Linework. */
bool HasLinework(GUI::DialogC& page)
{
    return std::ranges::any_of(page.focusable(), [](GUI::WidgetC* widget) {
        const auto* const line = dynamic_cast<GUI::ComboLineCtrlC*>(widget);
        return line && line->GetType() == LINE_LINEWORK;
    });
}

/** The first values that the code has in this area, at its corners or for the whole of it. Empty before the
 * third corner: until then it cannot be complete. */
std::set<StringC> FirstValuesIn(const ODM::DbFeatureRefC& area, const ODM::DbCodeDescriptorRefC& code)
{
    constexpr size_t LEAST = 3;
    std::set<StringC> found;
    const auto take = [&](const ODM::DbCodeInstanceRefC& stored) {
        if (stored.Ptr() && stored->GetDescriptor() == code && !StoredValues(*stored).empty())
            found.insert(AttributeText(StoredValues(*stored).front()));
    };
    const auto corners = VerticesOf(*area);
    if (corners.size() < LEAST)
        return found;
    take(CodeOf(area));
    for (const auto& corner : corners)
        take(CodeAt(corner));
    found.erase(StringC());
    return found;
}

/** Lets only these lines or areas pass, given by their unique ids. */
ODM::DbFeatureFilterListC Among(const std::vector<unsigned long>& features, DMFeatureTypeT type)
{
    auto filter = FeatureListIteratorC::CreateFilterList(type);
    filter.AppendFilter(ODM::ReferencesFilterC<ODM::DbFeatureC>(features));
    return filter;
}

}  // namespace

bool AwaitsValues(const ODM::DbFeatureRefC& feature, const ODM::DbCodeDescriptorRefC& code)
{
    const auto own = CodeOf(feature);
    return own.Ptr() && own->GetDescriptor() == code && VerticesOf(*feature).empty() &&
           StoredValues(*own) == InitialValues(*code, false);
}

void LineAreaSelectionC::readCode()
{
    // A known point that is measured again may keep its own code. Which line it joins depends on the code on
    // the page all the same.
    readCode(m_oModel.GetEnteredCode());
}

void LineAreaSelectionC::readCode(const EnteredCodeC& entered)
{
    const ConfigCodingModelC coding = CodingSettings();
    m_unAttribute = coding.GetStringAttrib();
    m_poCode = entered.GetCode().Ptr();
    if (m_unAttribute > 0 && m_unAttribute <= entered.GetValues().size())
        m_oValue = entered.GetValues()[m_unAttribute - 1u];
    const auto kind = m_poCode ? m_poCode->GetIntendedUse() : m_oModel.GetCodeType();
    m_bOfPoint = kind == CodeT::IUK_PointCode || kind == CodeT::IUK_None;
    const unsigned short strings = m_bOfPoint && m_poCode ? m_poCode->GetStringableFlag() : 0;
    m_eType = kind == CodeT::IUK_AreaCode || strings == CodeT::SF_Areas ? DMF_Areas : DMF_Lines;
    m_bDraws = coding.GetLinework() == CL_On &&
               (strings || kind == CodeT::IUK_LineCode || kind == CodeT::IUK_AreaCode);
}

void LineAreaSelectionC::Show()
{
    readCode();
    const bool changed = m_oModel.GetCodeChangedSinceLastMeas();
    // While the code stays, the open line goes on. With nothing open, the code leads back to its last line.
    if (!changed && !LinesAreasManagerC::Instance()->GetFirstOpen(m_eOpener).IsNull()) {
        // The page may still name the line of a program that surveyed above this survey.
        if (!m_oModel.GetLineAreaId().IsEmpty()) {
            m_oModel.SetLineAreaId({});
            m_oModel.LineworkModelUpdate();
        }
        return;
    }
    StringC id;
    EnteredCodeC::ValuesT values;
    TransactionManagerC::Read([&] {
        const auto* const open = LinesAreasManagerC::Instance();
        const auto line = open->GetNew().empty() && isLogged(true)
                              ? open->GetFirstOpen(LinesAreasManagerC::OPENER_AUTO_POINTS)
                              : find();
        m_oModel.SetEndsOpen(changed && line.IsNull() && endsOpen());
        if (line.IsNull())
            return;
        id = line->GetFeatureId();
        const auto last = m_bOfPoint ? lastOfString(line) : CodeOf(line);
        // Where the coding settings want default values, each point begins with these instead.
        if (isOfString(last) && (!m_bOfPoint || CodingSettings().GetAttributesSetting() == CAT_LastUsed))
            values = StoredValues(*last);
    });
    m_oModel.SetLineAreaId(id);
    m_oModel.LineworkModelUpdate();
    if (!changed || beginsAny())
        return;
    EnteredCodeC& entered = m_oModel.GetEnteredCode();
    values.empty() ? entered.LeaveValues() : entered.KeepValues(values);
    if (id.IsEmpty())
        TransactionManagerC::Read([this] { tellOfLinework(); });
}

void LineAreaSelectionC::TellOfArea()
{
    static bool s_isTold = false;
    const EnteredCodeC& entered = m_oModel.GetEnteredCode();
    GUI::DialogC* const page = GUI::DesktopC::Instance()->GetCurrentPage();
    const auto area = LinesAreasManagerC::Instance()->GetOnlyOpen(DMF_Areas, m_eOpener);
    if (s_isTold || area.IsNull() || !entered.GetEntered().contains(0) || entered.GetNewString() ||
        !Continues() || !page || !page->pageMessage().IsEmpty() || !HasLinework(*page))
        return;
    readCode();
    const StringC value =
        entered.GetValues().empty() ? StringC() : AttributeText(entered.GetValues().front());
    TransactionManagerC::Read([&] {
        if (value.IsEmpty() || !m_bDraws || m_eType != DMF_Areas || !isOfString(DrawnAs(area)))
            return;
        // Where the corners have values of their own, the next one gets its own, too.
        const auto before = FirstValuesIn(area, entered.GetCode());
        s_isTold = before.size() == 1 && !before.contains(value);
        if (s_isTold)
            page->ShowMsgStr(StringC().Format(StringC(0, AREA_GOES_ON_TOK), area->GetFeatureId()));
    });
}

bool LineAreaSelectionC::IsOwnCodeEntered()
{
    readCode();
    const EnteredCodeC& entered = m_oModel.GetEnteredCode();
    const bool isNew = entered.GetNewString() || !entered.GetEntered().empty();
    return m_bOfPoint && !m_bDraws && isNew && !entered.GetText().IsEmpty();
}

ODM::DbFeatureRefC LineAreaSelectionC::FindToGoOn()
{
    const auto* const open = LinesAreasManagerC::Instance();
    const auto first = open->GetFirstOpen(LinesAreasManagerC::OPENER_POINTS);
    if (!m_oModel.GetCodeChangedSinceLastMeas() && !first.IsNull())
        return first;
    readCode();
    if (isLogged(true) && !joinsNew())
        return open->GetFirstOpen(LinesAreasManagerC::OPENER_AUTO_POINTS);
    const auto line = find();
    const bool joinsOther = joinsNew() && !open->IsLineOpen(line) && !open->IsAreaOpen(line);
    return joinsOther || isBegunByHand(m_eType) || isLogged(true) ? ODM::DbFeatureRefC() : line;
}

bool LineAreaSelectionC::BeginsAtCorner()
{
    readCode();
    const bool goesOn =
        !m_oModel.GetCodeChangedSinceLastMeas() &&
        !LinesAreasManagerC::Instance()->GetFirstOpen(LinesAreasManagerC::OPENER_POINTS).IsNull();
    if (!m_bDraws || goesOn || joinsNew() || isBegunByHand(m_eType) || isLogged(true) || !find().IsNull())
        return false;
    // Nothing has begun at the corner checked before: the user may go on checking, at a lamp, too.
    if (m_oModel.GetCodeChangedSinceLastMeas() && !m_oModel.GetEnteredCode().IsChanged() &&
        m_oModel.GetQuickCodeDescriptorRef()->IsNull())
        return true;
    const PointsOfIdC ofId(m_oModel.GetPointId(), MeasJob());
    return std::ranges::any_of(ODM::DbFeaturePointsC(MeasJob()).GetAll(), [&](const auto& feature) {
        return std::ranges::any_of(ofId.GetAll(),
                                   [&](const auto& point) {
                                       return std::ranges::count(feature.points, point.GetUniqueId()) > 0;
                                   }) &&
               isOfString(DrawnAs(ODM::DbFeatureExtentC(MeasJob()).CreateRefForUniqueId(feature.feature)));
    });
}

LineAreaSelectionC::DoubtT LineAreaSelectionC::FindDoubt()
{
    readCode();
    const auto* const open = LinesAreasManagerC::Instance();
    if (CodingSettings().GetLinework() != CL_On || beginsAny() ||
        !m_oModel.GetQuickCodeDescriptorRef()->IsNull())
        return {};
    const bool changed = m_oModel.GetCodeChangedSinceLastMeas();
    for (const auto& feature : open->GetNew())
        if (changed && !m_bDraws && EndOf(feature).Ptr() && !isOfCode(DrawnAs(feature)) &&
            feature->GetStoredPointKind() <= ODM::DbFeatureC::SPK_Measured)
            return {DoubtT::OPENED, feature};
    const bool isNoneOpen = open->GetOpenLinesCount() + open->GetOpenAreasCount() == 0;
    if (isNoneOpen || (changed && endsOpen())) {
        const auto cut = changed && find().IsNull() ? findCut() : ODM::DbFeatureRefC();
        const bool isOpen = open->IsLineOpen(cut) || open->IsAreaOpen(cut);
        // Behind a tree, the next house is another one.
        const bool isOver =
            cut.IsInDB() && !isOpen && cut->GetGeometryType() == GMP::GeometryBaseC::GT_AREA && isFar(*cut);
        // One that is still open can be bent or ended with this point.
        const bool isAsked = !isOver && (Continues() || isOpen);
        return cut.IsNull() || !isAsked ? DoubtT() : DoubtT{DoubtT::CUT, cut};
    }
    const auto area = open->GetOnlyOpen(DMF_Areas, m_eOpener);
    // With a string, the surveyor says himself to which area the point belongs.
    const bool isStrung = m_bDraws && m_oValue.GetValueType() != ODM::DbVariantC::VT_None;
    const bool isBeside = !changed && !isStrung && Continues() && area.IsInDB() &&
                          area == open->GetFirstOpen(m_eOpener) && isFar(*area);
    return isBeside ? DoubtT{DoubtT::FAR, area} : DoubtT();
}

bool LineAreaSelectionC::isFar(const ODM::DbFeatureC& area) const
{
    constexpr size_t LEAST = 3;
    std::vector<SDI::PositionC> corners;
    for (const auto& vertex : VerticesOf(area))
        if (const auto point = ODM::DbTechnicalPointExtentC(MeasJob()).CreateRefForUniqueId(vertex.GetID());
            point.IsInDB())
            corners.push_back(point->GetPosition());
    if (corners.size() < LEAST)
        return false;
    const auto way = [](const SDI::PositionC& from, const SDI::PositionC& to) {
        SDI::OptoMeasDataC found;
        return MAT::Inverse(found, from, to) == MAT::IMPOSSIBLE ? 0 : found.GetHorizontalDistance();
    };
    double width = 0;
    for (const auto& corner : corners)
        width = std::max(width, way(corners.front(), corner));
    return std::ranges::all_of(
        corners, [&](const auto& corner) { return way(corner, m_oModel.GetPosition()) > width; });
}

bool LineAreaSelectionC::Select(const ODM::DbFeatureRefC& toOpen, double time)
{
    m_oToOpen = toOpen;
    m_dTime = time;
    readCode();
    const bool changed = m_oModel.GetCodeChangedSinceLastMeas();
    // Linework bends and ends the lines that the user sees, which may be those of the auto points.
    auto* const open = LinesAreasManagerC::Instance();
    open->WorkFor(beginsAny() || !toOpen.IsNull() ? m_eOpener : open->GetShown());
    if (CodingSettings().GetLinework() != CL_On)
        return true;
    if (m_bDraws)
        return selectForDrawing(changed);
    if (m_bOfPoint)
        return selectForOther(changed);
    if (changed)
        CloseAll();
    return true;
}

bool LineAreaSelectionC::Continues() const
{
    const unsigned short linework = m_oModel.GetLineworkValue();
    return linework == LWF_None || linework == LWF_Continue || linework == LWF_ContinueSpline;
}

bool LineAreaSelectionC::beginsAny() const
{
    const unsigned short linework = m_oModel.GetLineworkValue();
    return linework == LWF_BeginLine || linework == LWF_BeginArea;
}

bool LineAreaSelectionC::begins() const
{
    return m_oModel.GetLineworkValue() == (m_eType == DMF_Areas ? LWF_BeginArea : LWF_BeginLine);
}

bool LineAreaSelectionC::IsForLinework() const
{
    constexpr LineworkFlagT LEFT[] = {LWF_Continue, LWF_ThreePointCurve, LWF_BeginSpline, LWF_EndLine,
                                      LWF_CloseArea};
    const unsigned short linework = m_oModel.GetLineworkValue();
    if (m_bDecided)
        return !m_oSelected.IsNull() && std::ranges::find(LEFT, linework) != std::end(LEFT);
    const auto* open = LinesAreasManagerC::Instance();
    return linework != LWF_None &&
           (!Continues() || open->GetOpenLinesCount() + open->GetOpenAreasCount() > 0);
}

bool LineAreaSelectionC::isAwaited(DMFeatureTypeT type, OpenerT opener) const
{
    const auto present = LinesAreasManagerC::Instance()->GetOnlyOpen(type, opener);
    return present.IsInDB() && present->GetStoredPointKind() < ODM::DbFeatureC::SPK_Offset1 &&
           CodeOf(present).IsNull() && LinesAreasManagerC::GetLastPoint(present, MeasJob()).IsNull();
}

bool LineAreaSelectionC::isBegunByHand(DMFeatureTypeT type) const
{
    const auto* const open = LinesAreasManagerC::Instance();
    return isAwaited(type, m_eOpener) && !open->IsOpenedByCode(open->GetOnlyOpen(type, m_eOpener));
}

bool LineAreaSelectionC::endsOpen() const
{
    const bool isAwaited =
        m_bDraws ? isBegunByHand(m_eType) : isBegunByHand(DMF_Lines) || isBegunByHand(DMF_Areas);
    return CodingSettings().GetLinework() == CL_On && !isAwaited && !joinsNew() && !isLogged(true);
}

void LineAreaSelectionC::tellOfLinework() const
{
    static bool s_isTold = false;
    GUI::DialogC* const page = GUI::DesktopC::Instance()->GetCurrentPage();
    const auto* const open = LinesAreasManagerC::Instance();
    if (s_isTold || CodingSettings().GetLinework() == CL_On || !m_poCode || !m_poCode->GetStringableFlag() ||
        open->GetOpenLinesCount() + open->GetOpenAreasCount() > 0 || !page ||
        !page->pageMessage().IsEmpty() || !MeasJob())
        return;
    const auto attachment = FindAttachment(MeasJob(), CLOSED);
    const auto* const noted = attachment.IsNull() ? nullptr : attachment->PeekGenericResult();
    if (!noted || !noted->GetVariant(m_poCode->GetCodeId()))
        return;
    s_isTold = true;
    page->ShowMsgStr(StringC().Format(StringC(0, CODE_DRAWS_NOTHING_TOK), m_poCode->GetCodeId()));
}

ODM::DbFeatureRefC LineAreaSelectionC::findCut() const
{
    // He may have only looked at another code.
    const auto present = LinesAreasManagerC::Instance()->GetFirstOpen(m_eOpener);
    if (EndOf(present).Ptr() && isOfCode(DrawnAs(present)))
        return present;
    const auto [closed, end, corners] =
        MeasJob() ? ClosedOf(m_poCode ? m_poCode->GetCodeId() : StringC()) : ClosedT();
    const auto line = ODM::DbFeatureExtentC(MeasJob()).CreateRefForUniqueId(closed);
    // The user may have gone on with the line and ended it, or deleted its only point. A line that has only
    // lost its last corner has fewer of them than before.
    const bool isLeft = end != 0 && line.IsInDB() && EndOf(line).Ptr() &&
                        (PointAtEndOf(line) == end || CornersOf(line) < corners);
    if (isLeft && isOfCode(DrawnAs(line)))
        return line;
    // A measured point of the same code joins what the auto points draw. After a start it is no longer open,
    // though nobody has ended it.
    const auto last = m_bDraws ? GetLastUsedFeature(m_eType) : ODM::DbFeatureRefC();
    const auto corner = EndOf(last);
    const bool isByStart = corner.Ptr() && MarkOf(corner) != LWF_EndLine && MarkOf(corner) != LWF_CloseArea &&
                           IsAutoPoint(corner->GetPosition().GetCoordinateSourcePos());
    return isByStart && isOfCode(DrawnAs(last)) ? last : ODM::DbFeatureRefC();
}

bool LineAreaSelectionC::joinsNew() const
{
    return m_eOpener == LinesAreasManagerC::OPENER_POINTS &&
           std::ranges::any_of(LinesAreasManagerC::Instance()->GetNew(),
                               [this](const ODM::DbFeatureRefC& feature) {
                                   return !m_bDraws || isOfString(DrawnAs(feature));
                               });
}

bool LineAreaSelectionC::goOnWithNew(bool changed)
{
    const bool isNew = joinsNew();
    if (isNew && changed) {
        if (m_bDraws && m_poCode)
            leaveOtherCodes();
        auto* const open = LinesAreasManagerC::Instance();
        const auto before = open->GetFirstOpen(m_eOpener);
        open->KeepNew();
        if (!open->IsLineOpen(before) && !open->IsAreaOpen(before))
            m_oBefore = before;
    }
    return isNew;
}

void LineAreaSelectionC::leaveOtherCodes()
{
    auto* const open = LinesAreasManagerC::Instance();
    for (const auto& feature : open->GetNew()) {
        const auto type = feature->GetGeometryType() == GMP::GeometryBaseC::GT_AREA ? DMF_Areas : DMF_Lines;
        const auto drawn = DrawnAs(feature);
        if (drawn.IsNull() || isOfString(drawn) || !Draws(*drawn->GetDescriptor(), type))
            continue;
        open->LeaveNew(feature);
        // Auto points may go on with it.
        if (feature != open->GetFirstOpen(LinesAreasManagerC::OPENER_AUTO_POINTS))
            m_oLeft.push_back(feature);
    }
}

bool LineAreaSelectionC::isNewAwaited() const
{
    return isAwaited(DMF_Lines, LinesAreasManagerC::OPENER_POINTS) ||
           isAwaited(DMF_Areas, LinesAreasManagerC::OPENER_POINTS);
}

bool LineAreaSelectionC::joinUser(bool changed)
{
    auto* const open = LinesAreasManagerC::Instance();
    const auto present = open->GetFirstOpen(LinesAreasManagerC::OPENER_POINTS);
    if (present.IsNull())
        return false;
    const bool isNew = isNewAwaited();
    // The bank beside the way may have the same code, but takes only offset points.
    const bool takesAny = present->GetStoredPointKind() < ODM::DbFeatureC::SPK_Offset1;
    if (!isNew && takesAny && isOfString(DrawnAs(present))) {
        open->Join(LinesAreasManagerC::OPENER_POINTS);
        return true;
    }
    if (m_bDraws ? isAwaited(m_eType, LinesAreasManagerC::OPENER_POINTS) : isNew || !changed)
        open->TakeNew(m_bDraws);
    return false;
}

bool LineAreaSelectionC::isLogged(bool changed) const
{
    const auto* const open = LinesAreasManagerC::Instance();
    const auto present = open->GetFirstOpen(LinesAreasManagerC::OPENER_AUTO_POINTS);
    const bool mayLeave = changed || open->GetFirstOpen(LinesAreasManagerC::OPENER_POINTS).IsNull();
    return m_bDraws && !present.IsNull() && mayLeave && !isNewAwaited() && isOfString(DrawnAs(present));
}

bool LineAreaSelectionC::joinLogged(bool changed)
{
    const bool isSame = isLogged(changed);
    if (isSame)
        LinesAreasManagerC::Instance()->Join(LinesAreasManagerC::OPENER_AUTO_POINTS);
    return isSame;
}

bool LineAreaSelectionC::returnToOwn(bool changed)
{
    const bool isUser = m_eOpener == LinesAreasManagerC::OPENER_POINTS;
    const bool isSame = isUser ? joinLogged(changed) : joinUser(changed);
    LinesAreasManagerC::Instance()->WorkFor(m_eOpener);
    return isSame;
}

/** For a code that draws nothing: it closes the open lines only when it has just been chosen. */
bool LineAreaSelectionC::selectForOther(bool changed)
{
    if (Continues() || beginsAny() || !m_oToOpen.IsNull())
        changed &= !returnToOwn(changed);
    changed &= !goOnWithNew(changed);
    m_bDecided = changed && !beginsAny() && !isBegunByHand(DMF_Lines) && !isBegunByHand(DMF_Areas);
    return true;
}

bool LineAreaSelectionC::selectForDrawing(bool changed)
{
    // True when the point joins a line that has this code already.
    const bool isSame = !begins() && m_oToOpen.IsNull() && (goOnWithNew(changed) || returnToOwn(changed));
    changed &= !isSame;
    const auto* open = LinesAreasManagerC::Instance();
    const int count = m_eType == DMF_Areas ? open->GetOpenAreasCount() : open->GetOpenLinesCount();
    const bool goesOn =
        !begins() && (!changed || isBegunByHand(m_eType)) && (count > 0 || !m_oToOpen.IsNull());
    if (!m_bOfPoint || !goesOn)
        m_eNext = LWF_Continue;
    if (goesOn) {
        const auto present = m_oToOpen.IsNull() ? open->GetOnlyOpen(m_eType) : m_oToOpen;
        m_oDrawn = present;
        // The user may have corrected the code of the line in the job. Only what he enters anew on the page
        // replaces it.
        const EnteredCodeC& entered = m_oModel.GetEnteredCode();
        if (!m_bOfPoint && !present.IsNull() &&
            (!entered.GetEntered().empty() || CodeOf(present).IsNull() ||
             AwaitsValues(present, entered.GetCode())))
            m_oOwner = present;
        return true;
    }
    m_bDecided = true;
    if (!begins())
        m_oSelected = find();
    if (m_oSelected.IsNull())
        return create();
    m_oDrawn = m_oSelected;
    if (!m_bOfPoint)
        m_oOwner = m_oSelected;
    return true;
}

bool LineAreaSelectionC::create()
{
    const StringC id =
        ChooseFeatureId(m_eType, m_poCode ? m_poCode->GetCodeId() : StringC(), TextOf(m_oValue));
    if (id.IsEmpty())
        return false;
    m_oSelected = CreateFeature(m_eType, id, m_dTime - MOMENT, StyleOf(m_poCode, m_eType));
    m_oDrawn = m_oSelected;
    m_bCreated = true;
    if (!m_bOfPoint)
        m_oOwner = m_oSelected;
    return true;
}

void LineAreaSelectionC::tellOfEnd() const
{
    static bool s_isTold = false;
    const auto* const open = LinesAreasManagerC::Instance();
    if (s_isTold || m_eOpener != LinesAreasManagerC::OPENER_POINTS || m_oSelected.IsNull() ||
        open->IsLineOpen(m_oSelected) || open->IsAreaOpen(m_oSelected) || VerticesOf(*m_oSelected).size() < 2)
        return;
    s_isTold = true;
    TellOfFeatures(m_eType == DMF_Areas ? AREA_REOPENED_TOK : LINE_REOPENED_TOK, m_oSelected);
}

void LineAreaSelectionC::noteClosed() const
{
    const auto* const open = LinesAreasManagerC::Instance();
    const bool isUser = m_eOpener == LinesAreasManagerC::OPENER_POINTS;
    const StringC code = m_poCode ? m_poCode->GetCodeId() : StringC();
    const bool closesAll = m_bDecided || beginsAny() || !m_oToOpen.IsNull();
    // What he has opened by hand for this point waits for its own code.
    std::vector<ODM::DbFeatureRefC> closed = m_oLeft;
    const auto before = closesAll && isUser ? open->GetFirstOpen(m_eOpener) : m_oBefore;
    if (closesAll && isUser)
        std::ranges::copy(open->GetNew(), std::back_inserter(closed));
    const bool isNew = std::ranges::find(closed, before) != closed.end();
    if (before.IsInDB() && !isNew)
        closed.push_back(before);
    for (const auto& feature : closed) {
        const auto drawn = DrawnAs(feature);
        NoteClosed(drawn.Ptr() ? drawn->GetDescriptor()->GetCodeId() : StringC(),
                   {feature.GetUniqueId(), PointAtEndOf(feature), CornersOf(feature)});
    }
    if (closesAll)
        NoteClosed(code, {});
}

void LineAreaSelectionC::Open()
{
    m_oModel.SetLineAreaId({});
    m_oModel.SetEndsOpen(false);
    noteClosed();
    if (m_oLeft.size() == 1)
        TellOfFeatures(OTHER_CODE_CLOSED_ONE_TOK, m_oLeft.front());
    else if (!m_oLeft.empty())
        TellOfFeatures(LINES_CLOSED_BY_CODE_TOK);
    if (!m_bDecided)
        return;
    auto* const open = LinesAreasManagerC::Instance();
    if (m_bCreated) {
        // Whoever walks on to the next wall believes that it is another line. Behind a quick code it is.
        // Lines with numbers get the next number: two with the same one could not be told apart.
        const bool mayRunOn = !begins() && m_eOpener == LinesAreasManagerC::OPENER_POINTS &&
                              m_oValue.GetValueType() == ODM::DbVariantC::VT_None &&
                              m_oModel.GetQuickCodeDescriptorRef()->IsNull();
        const bool isArea = m_eType == DMF_Areas;
        OpenAlone(m_oSelected, m_eType,
                  mayRunOn ? (isArea ? AREA_OPENED_BY_CODE_TOK : LINE_OPENED_BY_CODE_TOK)
                           : (isArea ? AREA_OPENED_TOK : LINE_OPENED_TOK));
    } else {
        // A line that the user and the auto points draw together stays open for the others.
        const bool isCommon = open->GetFirstOpen(LinesAreasManagerC::OPENER_POINTS) ==
                              open->GetFirstOpen(LinesAreasManagerC::OPENER_AUTO_POINTS);
        if (m_oSelected.IsNull() && !isCommon && open->GetOpenLinesCount() + open->GetOpenAreasCount() > 0) {
            if (!leadsBackToOpen())
                TellOfFeatures(OTHER_CODE_CLOSES_TOK);
        }
        tellOfEnd();
        CloseAll();
        m_eType == DMF_Areas ? open->OpenArea(m_oSelected) : open->OpenLine(m_oSelected);
    }
    if (!begins() && !m_oSelected.IsNull())
        open->NoteOpenedByCode(m_oSelected);
}

// Searches. They find nothing when no string attribute is set, or it has no value.

ODM::DbFeatureRefC LineAreaSelectionC::find() const
{
    return !m_bDraws ? ODM::DbFeatureRefC() : m_bOfPoint ? findStrung() : findCoded();
}

bool LineAreaSelectionC::leadsBackToOpen() const
{
    const auto* const open = LinesAreasManagerC::Instance();
    const auto present = open->GetFirstOpen(m_eOpener);
    if (open->GetOpenLinesCount() + open->GetOpenAreasCount() != 1 || !present.IsInDB())
        return false;
    EnteredCodeC entered;
    entered.Select(DrawnAs(present));
    LineAreaSelectionC next(m_oModel, m_eOpener == LinesAreasManagerC::OPENER_AUTO_POINTS);
    next.readCode(entered);
    return next.find() == present;
}

bool LineAreaSelectionC::isOfString(const ODM::DbCodeInstanceRefC& code) const
{
    const auto descriptor = code.Ptr() ? code->GetDescriptor() : ODM::DbCodeDescriptorRefC();
    if (!descriptor.Ptr() || !m_poCode)
        return !descriptor.Ptr() && !m_poCode;
    if (descriptor->GetCodeId() != m_poCode->GetCodeId())
        return false;
    const auto values = StoredValues(*code);
    const bool hasString = m_unAttribute > 0 && m_unAttribute <= values.size();
    return (hasString ? values[m_unAttribute - 1u] : ODM::DbVariantC()) == m_oValue;
}

bool LineAreaSelectionC::isOfCode(const ODM::DbCodeInstanceRefC& code) const
{
    const auto descriptor = code.Ptr() ? code->GetDescriptor() : ODM::DbCodeDescriptorRefC();
    const bool isAny = m_oValue.GetValueType() == ODM::DbVariantC::VT_None;
    return isOfString(code) ||
           (isAny && m_poCode && descriptor.Ptr() && descriptor->GetCodeId() == m_poCode->GetCodeId());
}

ODM::DbFeatureRefC LineAreaSelectionC::findCoded() const
{
    if (!m_poCode || m_oValue.GetValueType() == ODM::DbVariantC::VT_None)
        return {};
    return LastUsedOf(Among(ODM::DbCodeOwnersC(MeasJob()).With(m_poCode->GetCodeId(), m_oValue), m_eType),
                      [this](const ODM::DbFeatureRefC& feature) {
                          const auto code = CodeOf(feature);
                          return isOfString(code) && code->GetDescriptor() == m_poCode;
                      });
}

ODM::DbFeatureRefC LineAreaSelectionC::findStrung() const
{
    if (!m_poCode || m_oValue.GetValueType() == ODM::DbVariantC::VT_None)
        return {};
    const auto category = m_eType == DMF_Areas ? CPI::ID_TEMPLATE_AREAS : CPI::ID_TEMPLATE_LINES;
    if (IdGeneratorC::AreFromCodes(category)) {
        PointIdModelC model;
        IdGeneratorC ids(category, &model, MeasJob());
        ids.SetCodeBase(m_poCode->GetCodeId(), TextOf(m_oValue));
        StringC code;
        StringC text;
        ids.GetCodeBase(code, text);
        const auto feature = DBCommonFunctionsC::CheckIfFeatureExistsRef(code + text, MeasJob(), false);
        if (feature.IsNull())
            return {};
        // Code 10 with string 11 makes the same id as code 101 with string 1.
        const auto coded = CodedPointOf(*feature);
        if (coded.IsNull() || isOfString(CodeOf(coded)))
            return feature;
    }
    const auto coded = ODM::DbCodeOwnersC(MeasJob()).With(m_poCode->GetCodeId(), m_oValue);
    if (coded.empty())
        return {};
    // A line that runs through none of these points belongs to another string.
    const std::set<unsigned long> strung(coded.begin(), coded.end());
    const auto all = ODM::DbFeaturePointsC(MeasJob()).GetAll();
    std::vector<unsigned long> through;
    for (const auto& [feature, points] : all)
        if (strung.contains(feature) ||
            std::ranges::any_of(points, [&](unsigned long point) { return strung.contains(point); }))
            through.push_back(feature);
    const std::set<unsigned long> junctions = Junctions(all);
    // This looks for a wall. A kerb that has its own code and only ends at the wall is none. A line that got
    // its own code later under Data is still the wall: some of its corners belong to no other line.
    const auto isOwn = [&](const GMP::VertexC& corner) {
        return strung.contains(corner.GetID()) && !junctions.contains(corner.GetID());
    };
    return LastUsedOf(Among(through, m_eType), [&](const ODM::DbFeatureRefC& feature) {
        const auto own = CodeOf(feature);
        // It has begun at a point that keeps another code.
        if (own.Ptr() && own->GetDescriptor() == m_poCode && isOfString(own))
            return true;
        return isOfString(StringOf(feature, junctions)) &&
               (own.IsNull() || std::ranges::any_of(VerticesOf(*feature), isOwn));
    });
}

ODM::DbCodeInstanceRefC LineAreaSelectionC::lastOfString(const ODM::DbFeatureRefC& feature) const
{
    const auto vertices = VerticesOf(*feature);
    for (auto vertex = vertices.rbegin(); vertex != vertices.rend(); ++vertex) {
        const auto code = CodeAt(*vertex);
        if (isOfString(code))
            return code;
    }
    return {};
}

}  // namespace FWK
