/*
 * Runs the calculator application: its settings, one page for RPN and one for standard
 * calculation, and the controller that links them to the model. The model does the calculating.
 * Pages pass typed values to it and the controller passes function keys, then the lines are filled
 * again from the model. The settings must be loaded before the pages exist, because mode, angle
 * unit and decimals come from them. A value can be taken over from the page that called the
 * calculator and handed back to it.
 */
#include "Tools/FWK_Calculator.h"

#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_Refusal.h"
#include "Framework/FWK_SystemState.h"
#include "Settings/FWK_Form.h"
#include "Settings/FWK_NewComboLine.h"

#include "CPI_Archive.h"
#include "GUI_CalculatorDataExchange.h"
#include "GUI_Help.h"
#include "GUI_Input.h"
#include "Tokens/Tools.h"
#include "UTL_Log.h"
#include "Unit.h"

#include <cmath>

namespace FWK {

namespace {

constexpr unsigned long APPLICATION = 22001;
constexpr double VERSION_DATE = 52383;
constexpr unsigned long SERIAL_NUMBER = 123456;

constexpr long CTL_CALCULATOR = 1;
constexpr long CTL_SETTINGS_PAGE = 2;
constexpr long CTL_SETTINGS = 3;

/** Digits for which a line has room; a minus takes one. */
constexpr int DIGITS = 15;
constexpr int DECIMALS_MAX = 10;

const ApplicationCommandFactoryC<CalculatorApplicationC, CMD_CALCULATOR, 0, CALCULATOR_LIST_TOK,
                                 CALCULATOR_MENU_TOK, 0, CalculatorExecTesterC>
    s_calculator;

unsigned short AngleTok(int unit)
{
    // Any other value counts as degrees.
    return unit == CalculatorConfigureModelC::ANGLE_GON      ? ANGLES_IN_GON_TOK
           : unit == CalculatorConfigureModelC::ANGLE_RADIAN ? ANGLES_IN_RADIANS_TOK
                                                             : ANGLES_IN_DEGREES_TOK;
}

}  // namespace

// Settings

CalculatorConfigureModelC::CalculatorConfigureModelC()
{
    SetAppName(CALCULATOR_LIST_TOK);
    SetAppVersionDate(VERSION_DATE);
    SetAppSerialNo(SERIAL_NUMBER);
    SetApplicationNumber(APPLICATION);
}

ConfigReadWriteControllerC::ConfigReadWriteControllerC(GUI::ApplicationC* application,
                                                       CalculatorConfigureModelC* model)
    : AppConfigControllerC(application)
{
    SetTxtApplicationId(APPLICATION);
    // The model has to be set before loading, since ReadModel() fills it.
    SetModel(model);
    LoadConfigData();
}

void ConfigReadWriteControllerC::ReadModel(unsigned long, CPI::ConfigSetArchiveC* record)
{
    auto& model = static_cast<CalculatorConfigureModelC&>(*GetModel());
    // These values hold when there is no record yet: RPN, degrees, five decimals and stores of
    // zero.
    long mode = CalculatorConfigureModelC::MODE_RPN;
    long angle = CalculatorConfigureModelC::ANGLE_DEGREE;
    long decimals = 5;
    double stored[CalculatorConfigureModelC::STORE_VALUES] = {};
    if (record) {
        *record >> mode >> angle >> decimals;
        for (double& value : stored)
            *record >> value;
    }
    model.SetModeOfCalculation(static_cast<short>(mode));
    model.SetAngleUnit(static_cast<short>(angle));
    // Limited while it is still a long, before the cast could cut it. A stored 12 becomes 10, and
    // -1 becomes 0.
    model.SetDisplayDec(static_cast<short>(std::clamp(decimals, 0L, long(DECIMALS_MAX))));
    // Stores are numbered from 1, the array from 0.
    for (int number = 1; number <= CalculatorConfigureModelC::STORE_VALUES; ++number)
        model.SetStoreParam(number, stored[number - 1]);
}

void ConfigReadWriteControllerC::UpdateModel(unsigned long, CPI::ConfigSetArchiveC* record)
{
    // Order and types must match what ReadModel() reads: mode, angle and decimals as long, then
    // the stores from the first to the last. A change on one side alone would shift all values
    // after it.
    const auto& model = static_cast<const CalculatorConfigureModelC&>(*GetModel());
    *record << long(model.GetModeOfCalculation()) << long(model.GetAngleUnit())
            << long(model.GetDisplayDec());
    for (int number = 1; number <= CalculatorConfigureModelC::STORE_VALUES; ++number)
        *record << model.GetStoreParam(number);
}

CalculatorConfigControllerC::CalculatorConfigControllerC(CalculatorConfigureModelC* model,
                                                         ConfigReadWriteControllerC* settings)
    : m_poSettings(settings)
{
    SetModel(model);
    auto* page = new GUI::StandardDialogC;
    page->SetCaptionTok(TOOLS_CAPTION_TOK);
    page->SetTitleTok(CALCULATOR_SETTINGS_TOK);
    page->SetHelpTok(CALCULATOR_SETTINGS_HELP_TOK);
    // The choices get the ids 1, 2, 3 in the order given. These ids go to the model and come from
    // it unchanged, so the order has to match its constants.
    const auto addLine = [page](unsigned short label, std::initializer_list<unsigned short> choices,
                                short chosen) {
        auto* line = NewComboLine(GUI::IC_ComboBox, label);
        short id = 0;
        for (const unsigned short choice : choices)
            line->GetComboBoxInputCtrl()->AddItemTok(choice, 0, ++id);
        line->GetComboBoxInputCtrl()->SetSelectedId(chosen);
        page->AddCtrl(line);
        return line;
    };
    m_poMode = addLine(CALCULATOR_MODE_TOK, {MODE_RPN_TOK, MODE_STANDARD_TOK}, model->GetModeOfCalculation());
    page->InsertEmptyLine();
    m_poAngle = addLine(CALCULATOR_ANGLES_TOK, {UNIT_DEGREES_TOK, UNIT_RADIANS_TOK, UNIT_GONS_TOK},
                        model->GetAngleUnit());
    page->InsertEmptyLine();
    // Here the id is the number of decimals itself and begins with 0, which addLine() cannot give.
    // The line is therefore made without choices and filled below.
    m_poDecimals = addLine(CALCULATOR_DECIMALS_TOK, {}, 0);
    for (short decimals = 0; decimals <= DECIMALS_MAX; ++decimals)
        m_poDecimals->GetComboBoxInputCtrl()->AddItemStr(StringC().Format(L"%d", decimals), decimals);
    m_poDecimals->GetComboBoxInputCtrl()->SetSelectedId(model->GetDisplayDec());
    AddDialog(0, page, true);
    SetFunctionKey(KEY_F1, CONT_TOK);
}

void CalculatorConfigControllerC::OnF1Pressed()
{
    auto& model = static_cast<CalculatorConfigureModelC&>(*GetModel());
    // The choices reach the model here and nowhere else, so closing the page in another way leaves
    // the settings as they were. They must be in the model before it is stored.
    model.SetAngleUnit(m_poAngle->GetComboBoxInputCtrl()->GetSelectedId());
    model.SetDisplayDec(m_poDecimals->GetComboBoxInputCtrl()->GetSelectedId());
    model.SetModeOfCalculation(m_poMode->GetComboBoxInputCtrl()->GetSelectedId());
    UTL_CHECK(m_poSettings->StoreConfigData());
    Close(EC_KEY_CONT);
}

// Pages

CalculatorDlgC::CalculatorDlgC(CalculatorControllerC* controller, CalculatorModelC* model,
                               unsigned short title)
    : m_poController(controller), m_poModel(model), m_poAngle(new GUI::TextCtrlC),
      m_oObserver(this, &CalculatorDlgC::OnInputLineChanged)
{
    SetCaptionTok(TOOLS_CAPTION_TOK);
    SetTitleTok(title);
    SetColonPosLong(36);
    // The lines for values are left to the derived pages, whose constructors add them from top to
    // bottom. Each has to call addInput(), since the functions here use m_poInput.
    AddCtrlFix(m_poAngle);
    InsertEmptyLineHalfFix();
}

GUI::ComboLineCtrlC* CalculatorDlgC::addValue(unsigned short label)
{
    auto* line = NewComboLine(GUI::IC_Value, label);
    line->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
    AddCtrlFix(line);
    return line;
}

void CalculatorDlgC::addInput(unsigned short label)
{
    m_poInput = addValue(label);
    // addValue() makes lines that are only shown, so this one is opened for input afterwards.
    m_poInput->SetCtrlState(GUI::BaseCtrlC::CS_ReadWrite);
    m_poInput->SetEmptyAllowed(true);
    m_poInput->GetValueInputCtrl()->SetRangeStd(-CalculatorModelC::LARGEST, CalculatorModelC::LARGEST);
    // The one line that is observed: its begin and end of editing arrive in OnInputLineChanged().
    m_oObserver.Attach(m_poInput->GetSubject());
}

void CalculatorDlgC::show(GUI::ComboLineCtrlC* line, double value) const
{
    // Digits before the decimal point: 1234.5 has a logarithm of about 3.09 and so 4 digits.
    // Values below 1 count as none, which also keeps zero away from the logarithm.
    const int whole = std::abs(value) < 1 ? 0 : static_cast<int>(std::log10(std::abs(value))) + 1;
    const int room = DIGITS - (value < 0 ? 1 : 0) - whole;
    // With five decimals set, 123456789012 has 12 digits and room for 3 decimals. -1234.5 has room
    // for 10 and gets the five. When no room is left there are no decimals.
    line->GetValueInputCtrl()->SetDecimalPlaces(
        std::min<int>(m_poModel->GetConfigModel()->GetDisplayDec(), std::max(0, room)));
    line->GetValueInputCtrl()->SetValueStd(value);
}

void CalculatorDlgC::RefreshControls()
{
    m_poAngle->SetTextTok(AngleTok(m_poModel->GetConfigModel()->GetAngleUnit()));
    show(m_poInput, m_poModel->GetInput());
    // The input line was filled above, and the derived page fills the rest.
    showValues(false);
}

bool CalculatorDlgC::OnKeyPress(wchar_t key, bool pressed)
{
    // On other pages ENTER opens the line in focus. Here it finishes the value, and the next digit begins a
    // new one.
    if (key == GUI::KEYCODE_ENTER && !editing()) {
        // Only the press acts, and only in RPN. The release and ENTER on the standard page end
        // here as well, so that the line is not opened.
        if (pressed && m_poModel->IsRpn()) {
            m_poController->Show(m_poModel->Enter(m_poModel->GetInput()));
            RefreshControls();
        }
        return false;
    }
    const int step = key == GUI::KEYCODE_LEFT || key == GUI::KEYCODE_UP      ? -1
                     : key == GUI::KEYCODE_RIGHT || key == GUI::KEYCODE_DOWN ? 1
                                                                             : 0;
    // While a value is typed, arrows and ENTER belong to the line. ENTER then ends the editing,
    // and the value arrives through OnInputLineChanged().
    if (!step || editing())
        return StandardDialogC::OnKeyPress(key, pressed);
    if (pressed) {
        // The function keys have several pages of functions. The labels are renewed after the
        // turn, as they come from the page that is now on.
        m_poModel->TurnPage(step);
        m_poController->UpdateFunctionKey();
    }
    return false;
}

void CalculatorDlgC::OnInputLineChanged(unsigned short code, unsigned long)
{
    GUI::EditValueCtrlC& input = *m_poInput->GetValueInputCtrl();
    if (code == GUI::BaseCtrlC::NTF_EDIT_BEGIN) {
        // Without decimals in the line none could be typed. The line is emptied, as 1.5 typed over a 1.54
        // that is shown as 1.5 would be no change.
        input.SetDecimalPlaces(std::max<int>(1, m_poModel->GetConfigModel()->GetDisplayDec()));
        input.SetEmpty();
        showValues(true);
    } else if (code == GUI::BaseCtrlC::NTF_EDIT_END) {
        // ESC leaves the value that was there.
        const bool isTyped = m_poInput->GetChangedByUser();
        // The typed text itself is checked, before the value of the line is used. A value that is
        // too large is reported and does not reach the model.
        if (isTyped &&
            std::abs(std::wcstod(input.GetString().Str().c_str(), nullptr)) > CalculatorModelC::LARGEST)
            m_poController->Show(CalculatorModelC::RES_OutOfRange);
        else if (isTyped && IsComplete(*this))
            m_poController->Show(m_poModel->Enter(input.GetValueStd()));
        // Taken back so that a later ESC does not pass for a typed value. Then the line shows the
        // number of the model again, whatever way the editing ended.
        m_poInput->SetChangedByUser(false);
        RefreshControls();
    }
}

CalculatorRPNDlgC::CalculatorRPNDlgC(CalculatorControllerC* controller, CalculatorModelC* model)
    : CalculatorDlgC(controller, model, CALCULATOR_RPN_TOK)
{
    m_apoSums[0] = addValue(SUM_Y_TOK);
    m_apoSums[1] = addValue(SUM_X_TOK);
    InsertEmptyLineHalfFix();
    // The stack stands with its top level first and ends in the input line, which is X.
    m_apoStack[0] = addValue(STACK_T_TOK);
    m_apoStack[1] = addValue(STACK_Z_TOK);
    m_apoStack[2] = addValue(STACK_Y_TOK);
    addInput(STACK_X_TOK);
}

void CalculatorRPNDlgC::showValues(bool typing)
{
    show(m_apoSums[0], model().GetSumY());
    show(m_apoSums[1], model().GetSumX());
    for (int line = 0; line < 3; ++line)
        show(m_apoStack[line], model().GetLevel(4 - line, typing));
}

CalculatorStandardDlgC::CalculatorStandardDlgC(CalculatorControllerC* controller, CalculatorModelC* model)
    : CalculatorDlgC(controller, model, CALCULATOR_STANDARD_TOK), m_poSum(addValue(SUM_X_TOK))
{
    InsertEmptyLineHalfFix();
    for (GUI::TextCtrlC*& line : m_apoFormulas) {
        line = new GUI::TextCtrlC;
        AddCtrlFix(line);
    }
    addInput(STACK_X_TOK);
}

void CalculatorStandardDlgC::showValues(bool)
{
    show(m_poSum, model().GetSumX());
    // The formula with the highest number stands at the top, and number 1 just above the input
    // line.
    for (int line = 0; line < 4; ++line)
        m_apoFormulas[line]->SetTextStr(model().GetFormula(4 - line));
}

// The calculator

CalculatorControllerC::CalculatorControllerC(CalculatorModelC* model, ConfigReadWriteControllerC* settings)
    : m_poSettings(settings)
{
    SetModel(model);
    // The pages have the modes as their ids, so the mode from the settings can be used to choose
    // the page.
    AddDialog(CalculatorConfigureModelC::MODE_RPN, new CalculatorRPNDlgC(this, model));
    AddDialog(CalculatorConfigureModelC::MODE_STANDARD, new CalculatorStandardDlgC(this, model));
    if (auto* exchange = GUI::CalculatorDataExchangeC::GetInstance()) {
        // Taken back in the destructor.
        exchange->SetCalcInUse(true);
        if (exchange->GetValidCalcValue()) {
            // An angle is divided by the radians of one unit. With degrees, π/2 divided by π/180
            // gives 90. Other values are taken as they are.
            const bool angle = exchange->GetUnitKind() == GUI::CalculatorDataExchangeC::UK_Angle;
            const double unit = angle ? model->GetConfigModel()->GetRadians() : 1;
            Show(model->Begin(exchange->GetCalculatorValue() / unit));
            Tell(VALUE_TAKEN_TOK);
        }
    }
    SetFunctionKey(KEY_SHIFT_F1, HELP_TOK);
    SetFunctionKey(KEY_SHIFT_F2, CONF_TOK);
    SetFunctionKey(KEY_SHIFT_F4, HAND_BACK_TOK);
    SetActiveDialog(model->GetConfigModel()->GetModeOfCalculation());
    UpdateFunctionKey();
}

CalculatorControllerC::~CalculatorControllerC()
{
    if (auto* exchange = GUI::CalculatorDataExchangeC::GetInstance())
        exchange->SetCalcInUse(false);
}

void CalculatorControllerC::UpdateFunctionKey()
{
    for (int key = 0; key < CalculatorModelC::KEYS; ++key) {
        const unsigned short label = model().GetKeyTok(key);
        // 65535 stands for a key without a function on the current page of keys. It is hidden, so
        // that no label of the page before remains.
        label == 65535 ? HideFunctionKey(FncKeys(key)) : SetFunctionKey(FncKeys(key), label);
    }
}

void CalculatorControllerC::Show(CalculatorModelC::ResultT result)
{
    // Other results need no message.
    if (result == CalculatorModelC::RES_NoResult)
        ShowMessage(MsgDefC(MSG_CALCULATOR_DOMAIN));
    else if (result == CalculatorModelC::RES_OutOfRange)
        ShowMessage(MsgDefC(MSG_VALUE_RANGE, 0, CalculatorModelC::LARGEST, -CalculatorModelC::LARGEST));
}

void CalculatorControllerC::press(int key)
{
    const auto result = model().Press(key);
    Show(result);
    // After a failure the lines keep what they show, and the user sees the message alone.
    if (result == CalculatorModelC::RES_Done)
        GetActiveDialog()->RefreshControls();
}

void CalculatorControllerC::OnSHF1Pressed()
{
    GUI::ShowHelp(GetActiveDialog()->GetTitleStr(), StringC(0, model().GetHelpTok()));
}

void CalculatorControllerC::OnSHF2Pressed()
{
    // Works on the same model as the calculator. When it closes, OnActiveControllerClosed() brings
    // the calculator up to date.
    AddController(CTL_SETTINGS_PAGE, new CalculatorConfigControllerC(model().GetConfigModel(), m_poSettings),
                  true);
}

void CalculatorControllerC::OnSHF4Pressed()
{
    auto* exchange = GUI::CalculatorDataExchangeC::GetInstance();
    // Read before the calculator closes.
    const double value = model().GetInput();
    Close(EC_KEY_CONT);
    if (exchange) {
        const bool angle = exchange->GetUnitKind() == GUI::CalculatorDataExchangeC::UK_Angle;
        // The reverse of the constructor: 90 degrees times π/180 gives π/2.
        exchange->SetCalculatorValue(angle ? value * model().GetConfigModel()->GetRadians() : value);
    }
}

void CalculatorControllerC::OnControllerActivated()
{
    SetActiveDialog(model().GetConfigModel()->GetModeOfCalculation(), false);
    ControllerC::OnControllerActivated();
}

void CalculatorControllerC::OnActiveDialogClosed(long, long code) { Close(code); }

void CalculatorControllerC::OnActiveControllerClosed(long id, long)
{
    DestroyController(id);
    // The mode may have changed in the settings, and with it the page and the labels of its keys.
    SetActiveDialog(model().GetConfigModel()->GetModeOfCalculation());
    UpdateFunctionKey();
}

CalculatorApplicationC::CalculatorApplicationC()
{
    // Created first, as its constructor loads the stored settings into the model. The calculator
    // below reads mode and angle unit from there while it is built.
    auto* settings = new ConfigReadWriteControllerC(this, m_spModel->GetConfigModel());
    AddController(CTL_SETTINGS, settings);
    AddController(CTL_CALCULATOR, new CalculatorControllerC(m_spModel.get(), settings), true);
}

void CalculatorApplicationC::OnActiveControllerClosed(long id, long code)
{
    // Closing the calculator ends the application, with the same code. The controller of the
    // settings has no page of its own and does not end it.
    if (id == CTL_CALCULATOR)
        Close(code);
}

bool CalculatorExecTesterC::CanExecute() const
{
    // While the begin panel is active the calculator is refused with a message. Otherwise the
    // usual conditions decide.
    if (!SystemStateC::Instance()->IsBeginPanelActive())
        return DefaultExecuteTesterC::CanExecute();
    return Refuse(*this, MsgDefC(MSG_NOT_NOW));
}

}  // namespace FWK
