/*
 * Lets the user choose the time zone and shows the local date and time that result from it. The
 * choice is bound to the settings of the model, and the clock follows the selection in the list,
 * even before it is stored. A timer runs while the page is visible and calls the same ShowStates
 * that computes the time.
 */
#include "Receiver/FWK_ConfigTimeInitPos.h"

#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_CommandIds.h"
#include "Settings/FWK_SettingsPage.h"

#include "BSS_Time.h"
#include "GUI_Timer.h"
#include "Tokens/common.h"

namespace FWK {

namespace {

// The zones have the ids 0 to 37, which are also the ids in the list.
constexpr BSS::TIM::TimeZoneC::TimeZoneT TIME_ZONES = 38;
// The timer counts in ticks: with a tick of 50 ms this would be 20.
constexpr unsigned long TICKS_PER_SECOND = 1000 / GUI::lMS_PER_TICK;

const ControllerCommandFactoryC<ConfigTimeInitPosControllerC, CMD_CONFIG_TIME_ZONE, 1, MENU_TIME_ZONE_TOK,
                                MENU_TIME_ZONE_TOK>
    s_command;

/** As "-4:30", "0:00", "+13:00". */
StringC zoneText(int minutes)
{
    // The sign is put in separately because the hours alone would lose it: -30 minutes divided by
    // 60 gives 0. For -270 the parts are "-", 4 and 30.
    const wchar_t* const sign = minutes < 0 ? L"-" : minutes > 0 ? L"+" : L"";
    return StringC().Format(L"%s%d:%02d", sign, std::abs(minutes) / 60, std::abs(minutes) % 60);
}

class ConfigTimeInitPosDlgC : public SettingsPageC<ConfigTimeInitPosModelC> {
public:
    explicit ConfigTimeInitPosDlgC(ConfigTimeInitPosModelC* model);

    void OnShow() override { SetTimer(TICKS_PER_SECOND, TICKS_PER_SECOND); }
    void OnHide() override { KillTimer(); }
    void OnTimer() override { ShowStates(); }

private:
    void ShowStates() override;

    GUI::ComboBoxCtrlC* m_poZone;
    GUI::EditUnitCtrlC* m_poTime;
    GUI::EditUnitCtrlC* m_poDate;
};

ConfigTimeInitPosDlgC::ConfigTimeInitPosDlgC(ConfigTimeInitPosModelC* model)
    : SettingsPageC(model),
      m_poZone(AddChoice(MENU_TIME_ZONE_TOK, {}, model->m_oSettings.timeZone)->GetComboBoxInputCtrl())
{
    SetTitleTok(MENU_TIME_ZONE_TOK);
    for (BSS::TIM::TimeZoneC::TimeZoneT id = 0; id < TIME_ZONES; ++id)
        m_poZone->AddItemStr(zoneText(BSS::TIM::TimeZoneC::getTimeShift(id)), id);
    InsertEmptyLineHalf();
    GUI::ComboLineCtrlC* const time = AddLine(GUI::IC_Time, LOCAL_TIME_TOK);
    GUI::ComboLineCtrlC* const date = AddLine(GUI::IC_Date, LOCAL_DATE_TOK);
    // Both lines only display, so the focus skips them.
    time->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
    date->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
    m_poTime = time->GetTimeInputCtrl();
    m_poDate = date->GetDateInputCtrl();
}

/** The time of the zone chosen now. */
void ConfigTimeInitPosDlgC::ShowStates()
{
    constexpr std::int64_t MS_PER_MINUTE = 60'000;
    const auto zone = static_cast<BSS::TIM::TimeZoneC::TimeZoneT>(m_poZone->GetSelectedId());
    BSS::TIM::ModJulC time;
    time.setFromCurrentTime();
    // The shift is in minutes and the time is advanced in milliseconds: +13:00 is 780 minutes, or
    // 46,800,000 ms.
    time += BSS::TIM::TimeZoneC::getTimeShift(zone) * MS_PER_MINUTE;
    m_poTime->SetValueStd(time.getDays());
    m_poDate->SetValueStd(time.getDays());
}

}  // namespace

ConfigTimeInitPosControllerC::ConfigTimeInitPosControllerC()
{
    AddDialog(0, new ConfigTimeInitPosDlgC(&model()), true);
}

}  // namespace FWK
