#include "Status/FWK_GpsSatHealth.h"

#include "TrackedSystems.h"

#include "GUI_Application.h"
#include "Tokens/Status.h"

namespace FWK {

namespace {

constexpr int SATELLITES_A_LINE = 7;
constexpr short NAMES_LEFT = 90;
constexpr short GROUP_GAP = 4;

/** SatStatT::flags tells the health twice, in two pairs of bits. This page reads the first pair. */
constexpr std::uint8_t KNOWN = 2;
constexpr std::uint8_t HEALTHY = 4;

unsigned short NameOf(std::uint8_t system)
{
    return system == SAT_GPS       ? GPS_TOK
           : system == SAT_GLONASS ? GLONASS_TOK
           : system == SAT_GALILEO ? GALILEO_TOK
                                   : COMPASS_TOK;
}

}  // namespace

SatHealthDialogC::SatHealthDialogC(std::uint8_t system) : m_uSystem(system)
{
    SetAutoDelete(true);
    SetCaptionTok(STATUS_CAPTION_TOK);
    SetTitleStr(StringC(0, SATELLITE_HEALTH_TITLE_TOK) + L" : " + StringC(0, NameOf(system)));
    SetHelpTok(SATELLITE_HEALTH_HELP_TOK);
    SetFunctionKey(KEY_F1, CONT_TOK);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
    SetColonPosLong(NAMES_LEFT);
}

bool SatHealthDialogC::SetModel(GUI::ModelC* model)
{
    const auto* const satellites = dynamic_cast<const GPSSatModelC*>(model);
    if (!satellites)
        return false;
    ModelHandlerC::SetModel(model);
    RemoveAllCtrls();
    AddGroup(*satellites, SATELLITES_HEALTHY_TOK, KNOWN | HEALTHY, KNOWN | HEALTHY);
    InsertEmptyLine(GROUP_GAP);
    AddGroup(*satellites, SATELLITES_UNHEALTHY_TOK, KNOWN, KNOWN | HEALTHY);
    InsertEmptyLine(GROUP_GAP);
    AddGroup(*satellites, SATELLITES_HEALTH_UNKNOWN_TOK, 0, KNOWN);
    return true;
}

void SatHealthDialogC::AddGroup(const GPSSatModelC& model, unsigned short label, std::uint8_t flags,
                                std::uint8_t mask)
{
    std::vector<StringC> names;
    const unsigned short place = POS_UTI_GetIndexSystemArray(m_uSystem);
    constexpr int SATELLITES[] = {32, 24, 40, 1};
    for (int i = 0; place < std::size(SATELLITES) && i < SATELLITES[place]; ++i)
        if ((model.GetStatus().satellites[place][i].flags & mask) == flags)
            names.push_back(SatelliteName(m_uSystem, i + 1));

    StringC text = StringC(0, label) + StringC().Format("  %d", static_cast<int>(names.size()));
    std::size_t next = 0;
    do {
        StringC line;
        for (int i = 0; i < SATELLITES_A_LINE && next < names.size(); ++i)
            line += (i ? L"  " : L"") + names[next++];
        auto* const control = new GUI::ComboLineCtrlC(GUI::IC_String);
        control->GetTextCtrl()->SetTextStr(text);
        control->GetStringInputCtrl()->SetString(line);
        control->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
        AddCtrl(control);
        text = {};
    } while (next < names.size());
}

void SatHealthDialogC::OnSHF6Pressed()
{
    GUI::AppMgntC::CloseTop(EC_KEY_QUIT);
    Close(EC_KEY_QUIT);
}

}  // namespace FWK
