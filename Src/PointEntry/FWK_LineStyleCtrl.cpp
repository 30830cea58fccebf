/*
 * Lets the user pick a line style and a line colour, or shows those of the entered code. A choice
 * is not stored in the survey model: it goes out through a shared subject with the line's id as
 * message code, and the attached lines of that id select the entry. An entered code takes
 * precedence: its attributes are copied, shown and returned, and the line cannot get the focus
 * until the code is gone.
 */
#include "PointEntry/FWK_LineStyleCtrl.h"

#include "Framework/FWK_ComboLineFactory.h"
#include "Framework/FWK_LineIds.h"

#include "Tokens/common.h"

namespace FWK {

namespace {

constexpr const wchar_t* LINE_STYLES[] = {
    L"__________________", L"____  ____  ____  ", L"_  _  _  _  _  _  ",
    L"___ _ ___ _ ___ _ ", L"___ _ _ ___ _ _ __",
};

/** Entries of the palette. */
constexpr short COLOURS[] = {9,   27,  33,  39, 45,  11,  50,  49,  48, 47, 10,  82, 118, 154, 190, 14, 220,
                             214, 208, 202, 12, 197, 198, 199, 200, 13, 59, 102, 8,  145, 7,   188, 15, 0};
constexpr wchar_t COLOUR_SAMPLE[] = L"==================";

const ComboLineFactoryC<LineTypeCtrlC, LINE_LINE_STYLE, LINE_STYLE_TOK> s_style;
const ComboLineFactoryC<LineColourCtrlC, LINE_LINE_COLOUR, LINE_STYLE_TOK> s_colour;

OBS::SubjectC& ChoicesForNew()
{
    static OBS::SubjectC s_subject;
    return s_subject;
}

GUI::ComboBoxCtrlC* CreateStyleBox()
{
    auto* const box = new GUI::ComboBoxCtrlC;
    FillLineStyles(*box);
    return box;
}

}  // namespace

void FillLineStyles(GUI::ComboBoxCtrlC& box)
{
    for (const wchar_t* style : LINE_STYLES)
        box.AddItemStr(style);
}

GUI::ComboBoxCtrlC* CreateColourBox()
{
    GUI::ComboBoxCtrlC* const box = GUI::ColourPaletteComboBox();
    box->SetEmpty();
    for (const short colour : COLOURS)
        box->AddItemStr(COLOUR_SAMPLE, colour);
    return box;
}

DrawingCtrlC::DrawingCtrlC(unsigned short lineId, unsigned short label, GUI::ComboBoxCtrlC* box)
    : MeasCtrlBaseC(GUI::IC_None, lineId), m_oChoiceObserver(this, &DrawingCtrlC::OnChosenElsewhere)
{
    // Replaces the name that the base constructor took from the factory: both factories carry
    // LINE_STYLE_TOK, so the colour line needs its own label.
    GetTextCtrl()->SetTextTok(label);
    SetInputCtrl(box, GUI::IC_ComboBox);
    // Index 0 is a place in the list, not an entry: the colour box starts with 9, whatever other
    // lines show at that time.
    box->SetSelectedIndex(0);
    ShareOnly(ChoicesForNew());
}

void DrawingCtrlC::ShareOnly(OBS::SubjectC& choices)
{
    m_poChoices = &choices;
    m_oChoiceObserver.Attach(m_poChoices);
}

SDI::DisplayAttributesC DrawingCtrlC::GetDisplayAttributes() const
{
    // Without a code only the attribute of this line is filled in; the others keep their defaults.
    SDI::DisplayAttributesC attributes = m_oOfCode.value_or(SDI::DisplayAttributesC());
    if (!m_oOfCode)
        write(attributes, GetComboBoxInputCtrl()->GetSelectedId());
    return attributes;
}

void DrawingCtrlC::Choose(const SDI::DisplayAttributesC& attributes)
{
    // The box is not set here: this line receives its own message too and selects the entry in
    // OnChosenElsewhere(), unless a code governs it.
    m_poChoices->NotifySync(GetType(), static_cast<unsigned long>(entryOf(attributes)));
}

void DrawingCtrlC::GuiCtrlMessage(unsigned short, unsigned long)
{
    if (takeChangeByUser())
        m_poChoices->NotifySync(GetType(),
                                static_cast<unsigned long>(GetComboBoxInputCtrl()->GetSelectedId()));
}

void DrawingCtrlC::OnChosenElsewhere(unsigned short lineId, unsigned long entry)
{
    // Style and colour share the subject, so the id keeps a colour entry out of the style box. The
    // cast back restores negative entries: -1 travels as the largest unsigned long and arrives as
    // -1.
    if (!m_oOfCode && lineId == GetType())
        GetComboBoxInputCtrl()->SetSelectedId(static_cast<short>(entry));
}

void DrawingCtrlC::showValue()
{
    m_oOfCode.reset();
    if (const auto* const code = GetSurveyModel()->GetEnteredCode().GetCode().Ptr()) {
        m_oOfCode = code->GetDisplayAttributes();
        GetComboBoxInputCtrl()->SetSelectedId(entryOf(*m_oOfCode));
    }
    // An access restriction still outranks this state, because allow() ends in updateState().
    allow(m_oOfCode ? CS_FocusUnable : CS_ReadWrite);
}

LineTypeCtrlC::LineTypeCtrlC() : DrawingCtrlC(LINE_LINE_STYLE, LINE_STYLE_TOK, CreateStyleBox()) {}

short LineTypeCtrlC::entryOf(const SDI::DisplayAttributesC& attributes) const
{
    return static_cast<short>(attributes.GetLineStyle());
}

void LineTypeCtrlC::write(SDI::DisplayAttributesC& attributes, short entry) const
{
    attributes.SetLineStyle(entry);
}

LineColourCtrlC::LineColourCtrlC() : DrawingCtrlC(LINE_LINE_COLOUR, COLOUR_TOK, CreateColourBox()) {}

short LineColourCtrlC::entryOf(const SDI::DisplayAttributesC& attributes) const
{
    return GUI::GetColorVal(attributes.GetColour());
}

void LineColourCtrlC::write(SDI::DisplayAttributesC& attributes, short entry) const
{
    attributes.SetColour(GUI::GetColor(entry));
}

}  // namespace FWK
