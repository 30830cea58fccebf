/*
 * Lets the user edit a mask: its name, whether it is visible, how many lines stay fixed and what
 * stands at each place. The page fills its lists with the registered lines that suit the platform
 * and the kind of mask, and shows the mask held by the model. Input stays in the controls until
 * CONT, when the controller checks the name, has the page write into the model's mask, marks the
 * model as modified and closes. For the auto points the page has neither a name nor a visibility
 * line.
 */
#include "Programs/FWK_EditMask.h"

#include "Framework/FWK_ComboLineFactory.h"
#include "Framework/FWK_LineIds.h"
#include "Framework/FWK_Messages.h"
#include "Settings/FWK_Form.h"

#include "BSS_Hardware.h"
#include "CMN_Accessor.h"
#include "CPI_Properties.h"
#include "Tokens/Programs.h"
#include "UTL_Log.h"

namespace FWK {

namespace {

// Masks 0 to 3 have a name that the user can edit; names are compared among these.
constexpr int USER_MASKS = 4;
constexpr int MOST_FIXED_LINES = 5;
constexpr short COLON_POSITION = 110;
constexpr long FIRST_LINE = 1;

/** Applications show these words in place of a mask. */
constexpr const wchar_t* RESERVED_NAMES[] = {L"-----", L"Auto", L"RemHt"};

constexpr std::array<unsigned short, ConfigMaskC::LINES> LABELS = {
    MASK_LINE_1_TOK,  MASK_LINE_2_TOK,  MASK_LINE_3_TOK,  MASK_LINE_4_TOK,
    MASK_LINE_5_TOK,  MASK_LINE_6_TOK,  MASK_LINE_7_TOK,  MASK_LINE_8_TOK,
    MASK_LINE_9_TOK,  MASK_LINE_10_TOK, MASK_LINE_11_TOK, MASK_LINE_12_TOK,
    MASK_LINE_13_TOK, MASK_LINE_14_TOK, MASK_LINE_15_TOK, MASK_LINE_16_TOK};

struct RangeT {
    unsigned short first;
    unsigned short last;

    bool Contains(unsigned short line) const { return first <= line && line <= last; }
};

// These are the numbers searched for lines to offer. A line registered outside them, such as one
// numbered 200, would not appear in the lists.
constexpr RangeT ANY_SENSOR = {100, 157}, GNSS = {240, 253}, TOTAL_STATION = {300, 336};

// What a mask of this kind does not show
constexpr RangeT NOT_FOR_TOTAL_STATION[] = {{LINE_QUALITY_HEIGHT, LINE_QUALITY_BOTH}};
// These lines belong to the mask of the auto points and are kept out of the lists for the others.
constexpr RangeT NOT_FOR_USER_MASK[] = {{LINE_AUTO_POINTS, LINE_AUTO_POINTS},
                                        {LINE_POINT_CODE_AUTO, LINE_POINT_CODE_AUTO},
                                        {LINE_POINT_ID_AUTO, LINE_POINT_ID_AUTO}};
constexpr RangeT NOT_FOR_AUTO_POINTS[] = {{130, LINE_POINT_CODE},
                                          {LINE_POINT_ID, LINE_POINT_ID},
                                          {LINE_LINEWORK, LINE_LINEWORK},
                                          {LINE_ANTENNA_HEIGHT_STATIC, LINE_ANTENNA_HEIGHT_STATIC},
                                          {LINE_PRESSURE, LINE_PRESSURE},
                                          {LINE_REAL_TIME_POSITIONS, LINE_REAL_TIME_POSITIONS},
                                          {LINE_PERCENT_COMPLETE, LINE_TIME_AT_POINT},
                                          {302, 304},
                                          {313, 313},
                                          {317, 320},
                                          {324, 328},
                                          {330, 330},
                                          {332, 332}};

template <std::size_t N>
bool IsIn(const RangeT (&ranges)[N], unsigned short line)
{
    return std::ranges::any_of(ranges, [line](const RangeT& range) { return range.Contains(line); });
}

/** False for the types of receivers that have no real-time positions. */
bool HasRealTimePositions()
{
    std::uint16_t type = 0;
    // If the type cannot be read, the receiver counts as one with real-time positions: the line is
    // rather offered in vain than withheld.
    const bool known = UTL_CHECK(
        CMN::CommonSystemAccessorC::getCommonHWController()->getNvRamController()->getSensorType(type) == 0);
    return !known || (type != 1 && type != 2 && type != 8);
}

// What the instrument cannot show is ruled out first, for either kind of mask; after that the mode
// decides which list of exclusions applies.
bool IsOffered(unsigned short line, GUI::SensorPlatformT platform, EditMaskDialogC::ModeT mode)
{
    const bool tps = platform == GUI::SP_TPS;
    if (tps && (IsIn(NOT_FOR_TOTAL_STATION, line) ||
                (line == LINE_TANDEM_TIME_AT_POINT && !CPI::HasProperty(CPI::PROP_TWO_SENSOR_MODES))))
        return false;
    if (!tps && line == LINE_REAL_TIME_POSITIONS && !HasRealTimePositions())
        return false;
    return mode == EditMaskDialogC::MODE_USER_MASK ? !IsIn(NOT_FOR_USER_MASK, line)
                                                   : !IsIn(NOT_FOR_AUTO_POINTS, line);
}

// A mask can hold a line that its list does not offer. The place then shows an empty line, and
// this is what WriteTo puts into the mask on CONT.
void Select(GUI::ComboLineCtrlC& line, int id)
{
    GUI::ComboBoxCtrlC& box = *line.GetComboBoxInputCtrl();
    if (!box.SetSelectedId(static_cast<short>(id)))
        box.SetSelectedId(LINE_EMPTY);
}

unsigned short Selected(const GUI::ComboLineCtrlC& line)
{
    return static_cast<unsigned short>(line.GetComboBoxInputCtrl()->GetSelectedId());
}

/** 0 for a number without a mask, which then can be neither loaded nor stored. */
unsigned long RecordOf(int maskNumber, GUI::SensorPlatformT platform)
{
    // A platform other than SP_TPS is taken as SP_GPS, since DetermineConfigKey would answer 0 for
    // it.
    return DisplayMaskDialogC::DetermineConfigKey(maskNumber,
                                                  platform == GUI::SP_TPS ? GUI::SP_TPS : GUI::SP_GPS);
}

}  // namespace

// The mask is not loaded here: whoever makes the model has to load it through GetMaskConfig before
// its contents count. The owner is 0, the one under which mask names are looked up.
ConfigMaskModelC::ConfigMaskModelC(int maskNumber, GUI::SensorPlatformT platform)
    : m_iMaskNumber(maskNumber), m_oMask(0, RecordOf(maskNumber, platform), platform, false)
{
}

// The page

EditMaskDialogC::EditMaskDialogC(GUI::SensorPlatformT platform, ModeT mode)
    : m_ePlatform(platform), m_eMode(mode)
{
    SetFunctionKey(KEY_F4, CLEAR_KEY_TOK, this);
    SetFunctionKey(KEY_F5, DEFAULTS_KEY_TOK, this);
    SetColonPosLong(COLON_POSITION);
    // The name and visibility lines exist in this mode only. Code that uses them has to ask for
    // the mode first, as show and WriteTo do.
    if (mode == MODE_USER_MASK) {
        SetCaptionTok(CONFIG_CAPTION_TOK);
        SetHelpTok(DISPLAY_MASK_HELP_TOK);
        m_poName = AddLine(GUI::IC_String, NAME_TOK);
        m_poName->GetStringInputCtrl()->SetCharsCountMax(ConfigMaskC::NAME_LENGTH);
        // The field accepts an empty name so that CONT can answer it with a message of its own.
        m_poName->SetEmptyAllowed(true);
        m_poVisible = AddChoice(MASK_VISIBLE_TOK, YES_NO_CHOICES);
    } else {
        SetCaptionTok(SURVEY_CAPTION_TOK);
        SetTitleTok(AUTO_MASK_TITLE_TOK);
        SetHelpTok(AUTO_MASK_HELP_TOK);
        InsertEmptyLineHalf();
    }
    m_poFixedLines = AddChoice(MASK_FIXED_LINES_TOK, {});
    // The id of each entry is the count itself, from 0 to 5, so the selected id can go into the
    // mask unchanged.
    for (short count = 0; count <= MOST_FIXED_LINES; ++count)
        m_poFixedLines->GetComboBoxInputCtrl()->AddItemStr(StringC().Format("%d", count), count);
    if (mode != MODE_USER_MASK)
        InsertEmptyLineHalf();
    for (int place = 0; place < ConfigMaskC::LINES; ++place)
        m_apoLines[place] = AddChoice(LABELS[place], {});
    // Needs the lines made just above, as it adds each entry to their lists.
    addChoices();
    // The first place can be seen but not changed here, except on reduced GNSS. The key that
    // clears the lines leaves it alone too.
    if (!CPI::HasProperty(CPI::PROP_REDUCED_GNSS))
        m_apoLines[0]->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
}

void EditMaskDialogC::addChoices()
{
    const auto* registry = ComboLineFactoryContainerC::Instance();
    // Adds one entry to the lists of the places. The automatic point ID goes into the list of the
    // first place only. The line number becomes the id of the entry, which show and WriteTo rely
    // on.
    const auto add = [this](unsigned short line, unsigned short name, unsigned long application) {
        for (GUI::ComboLineCtrlC* const choice : m_apoLines)
            if (line != LINE_POINT_ID_AUTO || choice == m_apoLines[0])
                choice->GetComboBoxInputCtrl()->AddItemTok(name, application, static_cast<short>(line));
    };
    add(LINE_EMPTY, EMPTY_LINE_TOK, 0);
    add(LINE_HALF_EMPTY, HALF_EMPTY_LINE_TOK, 0);
    // Goes through the lines for either sensor and then through those of this platform. Numbers
    // that nobody has registered have no factory and are passed over.
    for (const RangeT& range : {ANY_SENSOR, m_ePlatform == GUI::SP_TPS ? TOTAL_STATION : GNSS}) {
        for (unsigned short line = range.first; line <= range.last; ++line) {
            const auto* factory = registry->GetFactory(line);
            if (factory && IsOffered(line, m_ePlatform, m_eMode))
                add(line, factory->GetNameTok(), factory->GetApplId());
        }
    }
    for (GUI::ComboLineCtrlC* const choice : m_apoLines)
        choice->GetComboBoxInputCtrl()->SetSortMode(GUI::ComboBoxCtrlC::SM_ByText);
}

void EditMaskDialogC::OnDialogActivated()
{
    SetInitialFocusCtrl(FIRST_LINE);
    FormPageC::OnDialogActivated();
}

// Puts the mask of the model into the controls again, so input not yet written with WriteTo is
// replaced. Without a model the page stays as it is.
void EditMaskDialogC::RefreshControls()
{
    if (!m_poModel)
        return;
    if (m_eMode == MODE_USER_MASK) {
        const int number = m_poModel->GetMaskNumber();
        // Masks count from 0 in the code and from 1 for the user: mask 2 is titled with a 3.
        SetTitleStr(StringC().Format("%s %d", StringC(0, EDIT_MASK_TITLE_TOK), number + 1));
        // The first mask is always offered; the last one only to applications.
        const bool fixed = number == 0 || number == USER_MASKS - 1;
        m_poVisible->SetCtrlState(StateIf(!fixed));
    }
    show(m_poModel->GetMaskConfig());
    FormPageC::RefreshControls();
}

// Changes the controls only, not the model; so it can also show factory settings that the user may
// still turn down.
void EditMaskDialogC::show(const ConfigMaskC& mask)
{
    if (m_eMode == MODE_USER_MASK) {
        // For a mask without its own name this is the factory text. If it is left unchanged,
        // SetMaskName recognises it and stores an empty name again.
        m_poName->GetStringInputCtrl()->SetString(mask.GetMaskName());
        Select(*m_poVisible, mask.GetVisibleFlag());
    }
    Select(*m_poFixedLines, mask.GetFixLinesNo());
    for (int place = 0; place < ConfigMaskC::LINES; ++place)
        Select(*m_apoLines[place], mask.GetComboLineId(place));
}

// The reverse of show: what show puts into a control must come back from here in the same form.
// The name is not checked, so the caller has to do that before.
void EditMaskDialogC::WriteTo(ConfigMaskC& mask) const
{
    if (m_eMode == MODE_USER_MASK) {
        mask.SetMaskName(GetMaskName());
        mask.SetVisibleFlag(Selected(*m_poVisible));
    }
    mask.SetFixLinesNo(Selected(*m_poFixedLines));
    for (int place = 0; place < ConfigMaskC::LINES; ++place)
        mask.SetComboLineId(place, Selected(*m_apoLines[place]));
}

void EditMaskDialogC::OnF4Pressed()
{
    // Starts at place 1, so the first line stays. Name, visibility and the count of fixed lines
    // are not touched either.
    for (int place = 1; place < ConfigMaskC::LINES; ++place)
        Select(*m_apoLines[place], LINE_EMPTY);
}

void EditMaskDialogC::OnF5Pressed()
{
    if (!m_poModel)
        return;
    // A separate mask takes the factory settings, so the one in the model stays as it was until
    // CONT. The name and visibility of a user mask go back as well, but only on the page.
    ConfigMaskC defaults(0, RecordOf(m_poModel->GetMaskNumber(), m_ePlatform), m_ePlatform, false);
    if (defaults.LoadFactoryDefaults())
        show(defaults);
}

// The controller

EditMaskControllerC::EditMaskControllerC(GUI::ControllerC* parent, GUI::SensorPlatformT platform)
    : ControllerC(parent), m_poDialog(new EditMaskDialogC(platform, EditMaskDialogC::MODE_USER_MASK))
{
    AddDialog(1, m_poDialog, true);
    SetFunctionKey(KEY_F1, CONT_TOK, this);
}

void EditMaskControllerC::OnControllerActivated()
{
    // The page gets the model before the base class goes on, because its RefreshControls shows
    // nothing without one.
    m_poDialog->SetMaskModel(model());
    ControllerC::OnControllerActivated();
}

// The name is checked completely before anything is written: after a message the model is
// unchanged, the page stays open and the name gets the focus. Without a model the key does
// nothing.
void EditMaskControllerC::OnF1Pressed()
{
    if (!model())
        return;
    const StringC name = m_poDialog->GetMaskName();
    if (name.IsEmpty()) {
        ShowMessage(MsgDefC(MSG_NR_NO_PARAMETER_ENTERED, 0, StringC(0, MASK_NAME_MISSING_TOK)));
        FocusName(*m_poDialog);
        return;
    }
    // Applications show the reserved words where there is no mask, so a mask of that name could
    // not be told apart from them.
    if (std::ranges::find(RESERVED_NAMES, name) != std::end(RESERVED_NAMES) || IsMaskNameUsed(name)) {
        const StringC mask = StringC().Format("%s (%s)", StringC(0, MASK_NAME_USED_TOK), name);
        ShowMessage(MsgDefC(MSG_NR_ALREADY_EXISTS, 0, mask));
        FocusName(*m_poDialog);
        return;
    }
    // Modified comes after the writing, so that whoever reacts to it finds the new contents. The
    // mask is not saved by this method itself.
    m_poDialog->WriteTo(model()->GetMaskConfig());
    model()->Modified();
    Close(EC_KEY_CONT);
}

bool EditMaskControllerC::IsMaskNameUsed(const StringC& name) const
{
    // The mask being edited is passed over, otherwise its own stored name would block CONT. The
    // others are compared by the names they are loaded with, which are the factory names where no
    // record can be used.
    for (int number = 0; number < USER_MASKS; ++number)
        if (number != model()->GetMaskNumber() &&
            DisplayMaskDialogC::GetMaskName(number, 0).Compare(name, false) == 0)
            return true;
    return false;
}

}  // namespace FWK
