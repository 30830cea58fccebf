/*
 * Builds two small settings pages for the rover's input, one for prediction and GLONASS fixing,
 * one for the height filter. Both share one dialog class, and the constructor of each controller
 * decides which lines it gets. The lines edit a RoverInputModelC; once that is stored, HandOver
 * copies the values to the model of the real-time mode page that opened the page.
 */
#include "RoverInputPages.h"

#include "ReceiverLock.h"

#include "Framework/FWK_Sensor.h"
#include "Settings/FWK_SettingsPage.h"

#include "CPI_Properties.h"
#include "Tokens/Receiver.h"

namespace FWK {

using InputT = CCF::RtmeInConfigItemC;

namespace {

constexpr ChoiceT GLONASS_FIXING[] = {{FIXING_AUTOMATIC_TOK, InputT::GLONASSFIXING_AUTO},
                                      {FIXING_FIXED_TOK, InputT::GLONASSFIXING_ON},
                                      {FIXING_FLOAT_TOK, InputT::GLONASSFIXING_OFF}};

class RoverInputDialogC : public SettingsPageC<RoverInputModelC> {
public:
    RoverInputDialogC(RoverInputModelC* model, unsigned short title) : SettingsPageC(model)
    {
        SetTitleTok(title);
        // Any title but that of the prediction page gets the help of the height filter, so a
        // further page needs a case of its own here.
        SetHelpTok(title == PREDICTION_TITLE_TOK ? PREDICTION_HELP_TOK : HEIGHT_FILTER_HELP_TOK);
    }

    void ShowStates() override
    {
        // Lines are only closed here; while the receiver is free their states stay as they are.
        if (IsReceiverInUse())
            for (GUI::ComboLineCtrlC* const line : m_vLines)
                line->SetCtrlState(GUI::BaseCtrlC::CS_Disabled);
    }

    void AddOption(unsigned short label, unsigned option)
    {
        // The lambdas keep option by value, because the page calls them after AddOption has
        // returned.
        m_vLines.push_back(AddYesNo(
            label, [option](RoverInputModelC& shown) { return shown.HasOption(option); },
            [option](RoverInputModelC& shown, bool on) { shown.SetOption(option, on); }));
    }

    void AddGlonassFixing()
    {
        m_vLines.push_back(AddChoice(GLONASS_FIXING_TOK, GLONASS_FIXING,
                                     &RoverInputModelC::GetGlonassFixedStrategy,
                                     &RoverInputModelC::SetGlonassFixedStrategy));
    }

private:
    std::vector<GUI::ComboLineCtrlC*> m_vLines;
};

}  // namespace

ConfigRTKPredictionControllerC::ConfigRTKPredictionControllerC(GUI::ControllerC* parent,
                                                               ConfigRealTimeModeModelC* mode)
    : RoverInputPageC(parent, mode)
{
    const CCF::SensorTypePropertiesC sensor;
    auto* const page = new RoverInputDialogC(&model(), PREDICTION_TITLE_TOK);
    // A total station gets no prediction line; HandOver then passes on the value that the model
    // already holds.
    if (!IsTotalStation())
        page->AddOption(USE_PREDICTION_TOK, InputT::OPTION_PREDICTION);
    // Both must hold: a sensor with GLONASS fixing but without a choice gets no line.
    if (sensor.hasGlonassFixing() && sensor.hasGlonassFixingChoice())
        page->AddGlonassFixing();
    AddDialog(0, page, true);
}

void ConfigRTKPredictionControllerC::HandOver(ConfigRealTimeModeModelC& mode) const
{
    mode.SetPredictionUsed(model().HasOption(InputT::OPTION_PREDICTION));
    mode.SetGlonassFixedStrategy(model().GetGlonassFixedStrategy());
}

ConfigHeightFilterControllerC::ConfigHeightFilterControllerC(GUI::ControllerC* parent,
                                                             ConfigRealTimeModeModelC* mode)
    : RoverInputPageC(parent, mode)
{
    auto* const page = new RoverInputDialogC(&model(), HEIGHT_FILTER_TITLE_TOK);
    page->AddOption(USE_HEIGHT_FILTER_TOK, InputT::OPTION_HEIGHT_FILTER);
    AddDialog(0, page, true);
}

void ConfigHeightFilterControllerC::HandOver(ConfigRealTimeModeModelC& mode) const
{
    mode.SetHeightFilterUsed(model().HasOption(InputT::OPTION_HEIGHT_FILTER));
}

}  // namespace FWK
