#include "Jobs/FWK_LineworkMarks.h"
#include "PointEntry/FWK_MeasCtrlBase.h"

#include "Framework/FWK_ComboLineFactory.h"
#include "Framework/FWK_LineIds.h"
#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_LinesAreasManager.h"
#include "Jobs/FWK_ListReading.h"
#include "Jobs/FWK_TransactionManager.h"
#include "Settings/FWK_CodingSettings.h"

#include "CPI_Properties.h"
#include "GUI_Dialog.h"
#include "Tokens/PointEntry.h"
#include "Tokens/common.h"

namespace FWK {

namespace {

/** Texts of the choices, by LineworkFlagT. */
constexpr unsigned short NAMES[] = {
    NOT_AVAILABLE_TOK,       STRINGABLE_TO_LINES_TOK, LW_CURVE_TOK,
    LW_REOPEN_LINE_TOK,      LW_REOPEN_LAST_LINE_TOK, LW_END_LINE_TOK,
    LW_CONTINUE_TOK,         LW_BEGIN_SPLINE_TOK,     LW_END_SPLINE_TOK,
    LW_CONTINUE_SPLINE_TOK,  STRINGABLE_TO_AREAS_TOK, LW_REOPEN_AREA_TOK,
    LW_REOPEN_LAST_AREA_TOK, LW_CLOSE_AREA_TOK,
};

/** What the next point does to lines and areas, such as beginning or ending one. The choices depend on what
 * is open. */
class LineworkCtrlC : public MeasCtrlBaseC {
public:
    LineworkCtrlC();

    bool SetModel(GUI::ModelC* model) override;
    /** A hidden line appears with the first code that needs it, and stays. Above other lines it keeps its
     * room: none of them moves when it appears. */
    bool SetInvisible(bool invisible) override
    {
        const bool isHidden = invisible && !isNeeded();
        allow(isHidden ? CS_FocusUnable : CS_ReadWrite);
        return MeasCtrlBaseC::SetInvisible(isHidden);
    }
    bool isVisible() const override { return !IsInvisible() || parent()->Find(GetId() + 1, false); }
    void writeTo(GUI::ScreenT& screen) override
    {
        if (!IsInvisible())
            MeasCtrlBaseC::writeTo(screen);
    }

private:
    /** The lines and areas that the next point can go on with or end. */
    struct OpenT {
        short lines = -1;
        short areas = -1;
        /** The last point belongs to a spline that goes on. */
        bool spline = false;
        /** The next point does not go on with them by itself, because they belong to auto points or because
         * the entered code ends them. A curve or an end that the user chooses then counts for the lines of
         * the auto points, or for the new line that the code begins. */
        bool ended = false;
        /** Nothing is open: a line or area counted here is the one to which the code leads back, and the next
         * point opens it. */
        bool none = false;
        /** The entered code begins a line or area with the next point. */
        LineworkFlagT begins = LWF_None;

        bool operator==(const OpenT&) const = default;
    };

    OBS::SubjectC* valueSubject(SurveyModelC& model) const override { return model.GetLineworkSubject(); }
    void ModelMessage(unsigned short code, unsigned long) override;
    void showValue() override;
    void storeValue() override
    {
        GetSurveyModel()->SetLineworkValue(chosen(), true);
        tellOfCode();
        // Chosen at the middle one, it would bend the wrong piece.
        if (chosen() == LWF_ThreePointCurve)
            dialog()->ShowMsgTok(CURVE_BEGINS_TOK);
        tellOfEnd();
    }
    unsigned short chosen() const
    {
        return static_cast<unsigned short>(GetComboBoxInputCtrl()->GetSelectedId());
    }

    void OnLinesAreasChanged(unsigned short, unsigned long)
    {
        if (!LinesAreasManagerC::LoggingC::IsLocked())
            buildChoices();
    }
    void OnCodeEntered(unsigned short, unsigned long)
    {
        if (IsInvisible())
            SetInvisible(true);
    }
    /** The entered code when it draws lines or areas; null for any other one. */
    const ODM::DbCodeDescriptorC* drawingCode() const;
    /** LWF_BeginLine or LWF_BeginArea, as the code on the page draws; LWF_None when it draws nothing. */
    LineworkFlagT drawnByCode() const;
    /** The entered code draws, and no string attribute tells its lines apart: none is set, or the code does
     * not have it. Or it draws nothing, but the job has lines or areas, perhaps begun here with such a code.
     */
    bool isNeeded() const
    {
        const ConfigCodingModelC coding = CodingSettings();
        const size_t string = coding.GetStringAttrib();
        if (drawingCode())
            return string == 0 || string > GetSurveyModel()->GetEnteredCode().GetValues().size();
        return coding.GetLinework() == CL_On && string == 0 && GetSurveyModel() &&
               !GetSurveyModel()->GetEnteredCode().GetText().IsEmpty() && hasFeatures();
    }
    static bool hasFeatures();
    OpenT findOpen() const;
    void buildChoices();
    void tellOfEnd();
    bool endsNow(const ODM::DbFeatureRefC& feature);
    void tellOfCode();

    OpenT m_oOpen;
    /** What was chosen for the open line before a code that closes it: whoever has only looked at that code
     * finds his choice again. */
    struct TakenT {
        short choice = LWF_None;
        ODM::DbFeatureRefC line;
    };
    TakenT m_oTaken;
    OBS::MultipleObserverC m_oObserver;
    OBS::ObserverC m_oCodeObserver;
};

const ComboLineFactoryC<LineworkCtrlC, LINE_LINEWORK, STRINGABLE_TOK> s_linework;

LineworkCtrlC::LineworkCtrlC()
    : MeasCtrlBaseC(GUI::IC_ComboBox, LINE_LINEWORK,
                    {SurveyModelC::AR_CodesDisabled, SurveyModelC::AR_CodesNoFocus}),
      m_oObserver(this, &LineworkCtrlC::OnLinesAreasChanged),
      m_oCodeObserver(this, &LineworkCtrlC::OnCodeEntered)
{
    LinesAreasManagerC& open = *LinesAreasManagerC::Instance();
    m_oObserver.Attach(open.GetOpenLinesCountSubject());
    m_oObserver.Attach(open.GetOpenAreasCountSubject());
    m_oObserver.Attach(open.GetPointsAddedSubject());
    buildChoices();
}

bool LineworkCtrlC::SetModel(GUI::ModelC* model)
{
    const bool isTaken = MeasCtrlBaseC::SetModel(model);
    if (isTaken)
        m_oCodeObserver.Attach(&GetSurveyModel()->GetEnteredCode());
    return isTaken;
}

const ODM::DbCodeDescriptorC* LineworkCtrlC::drawingCode() const
{
    using CodeT = ODM::DbCodeDescriptorC;
    const CodeT* const code = GetSurveyModel() ? GetSurveyModel()->GetEnteredCode().GetCode().Ptr() : nullptr;
    const bool draws = code && (code->GetStringableFlag() || code->GetIntendedUse() == CodeT::IUK_LineCode ||
                                code->GetIntendedUse() == CodeT::IUK_AreaCode);
    return draws && CodingSettings().GetLinework() == CL_On ? code : nullptr;
}

bool LineworkCtrlC::hasFeatures()
{
    bool hasAny = false;
    if (MeasJob())
        TransactionManagerC::Read(
            [&] { hasAny = !ODM::DbFeatureExtentC(MeasJob()).SelectElement(nullptr).IsNull(); });
    return hasAny;
}

LineworkFlagT LineworkCtrlC::drawnByCode() const
{
    using CodeT = ODM::DbCodeDescriptorC;
    const CodeT* const code = drawingCode();
    if (!code)
        return LWF_None;
    const bool isArea =
        code->GetIntendedUse() == CodeT::IUK_AreaCode || code->GetStringableFlag() == CodeT::SF_Areas;
    return isArea ? LWF_BeginArea : LWF_BeginLine;
}

/** The lines and areas that the user has just opened by hand, otherwise the one to which the code leads back,
 * otherwise all that are open. */
LineworkCtrlC::OpenT LineworkCtrlC::findOpen() const
{
    const LinesAreasManagerC& manager = *LinesAreasManagerC::Instance();
    OpenT open{manager.GetOpenLinesCount(), manager.GetOpenAreasCount(), false,
               manager.GetShown() == LinesAreasManagerC::OPENER_AUTO_POINTS};
    open.none = open.lines + open.areas == 0;
    const SurveyModelC* const survey = GetSurveyModel();
    // A code that draws nothing closes them: no curve, and no end, would be left for its point.
    if (survey && survey->EndsOpen() && !open.ended && drawnByCode() == LWF_None)
        open.lines = open.areas = 0;
    open.ended |= survey && survey->EndsOpen();
    open.spline = ReadForList([&] {
        ODM::DbFeatureRefC next;
        if (survey && manager.GetNew().empty())
            next = DBCommonFunctionsC::CheckIfFeatureExistsRef(survey->GetLineAreaId(), MeasJob(), false);
        if (next.IsNull())
            return IsSplineOpen(manager.GetFirstOpen(manager.GetShown()));
        const bool isArea = next->GetGeometryType() == GMP::GeometryBaseC::GT_AREA;
        open = {!isArea, isArea, false, false, open.none};
        return IsSplineOpen(next);
    });
    return open;
}

void LineworkCtrlC::buildChoices()
{
    OpenT open = findOpen();
    if (open.ended || open.lines + open.areas == 0)
        open.begins = drawnByCode();
    if (open == m_oOpen)
        return;
    m_oOpen = open;
    std::vector choices{LWF_BeginLine, LWF_BeginArea};
    if (open.none)
        choices.insert(choices.end(), {LWF_ReopenLastLine, LWF_ReopenLastArea});
    choices.insert(choices.end(), {LWF_ReopenChosenLine, LWF_ReopenChosenArea});
    if (open.lines + open.areas == 0) {
        choices.push_back(LWF_None);
    } else {
        std::vector further = open.spline ? std::vector{LWF_ContinueSpline, LWF_EndSpline}
                                          : std::vector{LWF_Continue, LWF_ThreePointCurve, LWF_BeginSpline};
        if (open.ended)
            further.front() = LWF_None;
        choices.insert(choices.end(), further.begin(), further.end());
        if (open.lines)
            choices.push_back(LWF_EndLine);
        if (open.areas)
            choices.push_back(LWF_CloseArea);
    }
    GUI::ComboBoxCtrlC& box = *GetComboBoxInputCtrl();
    const auto& manager = *LinesAreasManagerC::Instance();
    const auto line = manager.GetFirstOpen(manager.GetShown());
    const bool isClosed = open.ended && open.lines + open.areas == 0;
    const TakenT taken = isClosed ? m_oTaken : std::exchange(m_oTaken, {});
    short before = box.GetSelectedId();
    if (!isClosed && before == LWF_None && taken.line == line)
        before = taken.choice;
    box.SetEmpty();
    const unsigned short none = open.begins == LWF_None        ? NOT_AVAILABLE_TOK
                                : open.begins == LWF_BeginArea ? NEW_AREA_TOK
                                                               : NEW_LINE_TOK;
    for (const LineworkFlagT choice : choices)
        box.AddItemTok(choice == LWF_None ? none : NAMES[choice], 0, static_cast<short>(choice));
    if (before < 0 || !box.SetSelectedId(before)) {
        if (isClosed)
            m_oTaken = {before, line};
        box.SetSelectedId(open.ended || open.lines + open.areas == 0 ? LWF_None
                          : open.spline                              ? LWF_ContinueSpline
                                                                     : LWF_Continue);
    }
}

/** Whoever has stored all corners and then ends the line or area would take the first corner of the next one
 * along. */
void LineworkCtrlC::tellOfEnd()
{
    const LinesAreasManagerC& open = *LinesAreasManagerC::Instance();
    // One that auto points draw goes on for them when the user begins another one.
    const auto logged = open.GetFirstOpen(LinesAreasManagerC::OPENER_AUTO_POINTS);
    const bool isLogged = !logged.IsNull() && logged == open.GetFirstOpen(open.GetShown());
    const bool isArea = chosen() == LWF_CloseArea;
    if (m_oOpen.ended || (!isArea && chosen() != LWF_EndLine))
        return;
    if (endsNow(open.GetFirstOpen(open.GetShown())) || isLogged)
        return;
    const StringC begin(0, NAMES[isArea ? LWF_BeginArea : LWF_BeginLine]);
    dialog()->ShowMsgStr(StringC().Format(StringC(0, LAST_POINT_COMES_TOK), begin));
}

/** Without the pages of lines and areas nothing else ends them: the user is asked whether the last corner is
 * there already. While a point is being measured or waits, that one is the last corner. */
bool LineworkCtrlC::endsNow(const ODM::DbFeatureRefC& feature)
{
    const DMFeatureTypeT type = chosen() == LWF_CloseArea ? DMF_Areas : DMF_Lines;
    const unsigned long least = type == DMF_Areas ? 3 : 2;
    LinesAreasManagerC& open = *LinesAreasManagerC::Instance();
    const bool hasPages =
        CPI::HasProperty(CPI::PROP_LINES_PAGE) && !CPI::HasProperty(CPI::PROP_JOBS_AND_EXPORT_ONLY);
    if (hasPages || GetSurveyModel()->HasMeasurement() || !(open.GetOnlyOpen(type) == feature))
        return false;
    unsigned long corners = 0;
    TransactionManagerC::Read([&] {
        const auto shape = feature->GetGeometry();
        corners = LinesAreasManagerC::GetNumberOfPointsInFeature(
            type, dynamic_cast<const GMP::SegmentCollectionC*>(shape.get()));
    });
    if (corners < least)
        return false;
    using BoxT = GUI::MessageDialogC;
    const std::weak_ptr<void> shown = life();
    const StringC question = StringC().Format(StringC(0, END_NOW_TOK), feature->GetFeatureId());
    const bool isLast =
        ShowMessage(MsgDefC(BoxT::MT_QUESTION, 0, question, BoxT::MR_YES | BoxT::MR_NO)) == BoxT::MR_YES;
    if (!isLast || shown.expired())
        return shown.expired();
    type == DMF_Areas ? open.CloseArea(feature) : open.CloseLine(feature);
    GetSurveyModel()->SetLineworkValue(chosen(), true);
    return true;
}

/** The code decides whether its points form lines or areas. */
void LineworkCtrlC::tellOfCode()
{
    const LineworkFlagT drawn = drawnByCode();
    const bool isArea = drawn == LWF_BeginArea;
    if (drawn != LWF_None && chosen() == (isArea ? LWF_BeginLine : LWF_BeginArea))
        dialog()->ShowMsgStr(StringC().Format(
            StringC(0, isArea ? CODE_DRAWS_AREAS_TOK : CODE_DRAWS_LINES_TOK), drawingCode()->GetCodeId()));
}

void LineworkCtrlC::ModelMessage(unsigned short code, unsigned long)
{
    if (code == SurveyModelC::NC_DO_MODEL_UPDATE) {
        OnCodeEntered(0, 0);
        if (IsInvisible())
            return;
        buildChoices();
        GetSurveyModel()->SetLineworkValue(chosen(), false);
    } else {
        showValue();
    }
}

void LineworkCtrlC::showValue()
{
    GetComboBoxInputCtrl()->SetSelectedId(static_cast<short>(GetSurveyModel()->GetLineworkValue()));
}

}  // namespace

}  // namespace FWK
