/*
 * Edits the instrument's id on a page with one text field. The model copies the id out of the
 * configuration item and back into it; F5 puts the default id in place and stores it at once,
 * without waiting for the page to be confirmed.
 */
#include "Configure/FWK_ConfigInstrID.h"

#include "Settings/FWK_PageFactory.h"
#include "Settings/FWK_SettingsPage.h"

#include "CCF_Items.h"
#include "CPI_Results.h"
#include "Tokens/common.h"

namespace FWK {

namespace {

constexpr int ID_LENGTH = 4;
// Letters of both cases, digits and the underscore; a space cannot be typed.
constexpr const wchar_t* ID_CHARACTERS = L"0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz_";

const SettingsPageFactoryC<ConfigInstrIDControllerC, CTL_CONFIG_INSTR_ID, CMD_CONFIG_INSTRUMENT_ID,
                           MENU_INSTRUMENT_ID_TOK>
    s_page;

class ConfigInstrIDDlgC : public SettingsPageC<ConfigInstrIDModelC> {
public:
    explicit ConfigInstrIDDlgC(ConfigInstrIDModelC* model) : SettingsPageC(model)
    {
        SetTitleTok(MENU_INSTRUMENT_ID_TOK);
        auto* const id = AddText(MENU_INSTRUMENT_ID_TOK, ID_LENGTH, &ConfigInstrIDModelC::GetInstrumentID,
                                 &ConfigInstrIDModelC::SetInstrumentID);
        id->SetEmptyAllowed(false);
        id->GetStringInputCtrl()->SetAllowedCharsStr(ID_CHARACTERS);
    }
};

}  // namespace

bool ConfigInstrIDModelC::LoadConfigData()
{
    CCF::InstIdConfigC item;
    item.get(GetConfigSetProxy());
    m_sId = item.id;
    return true;
}

bool ConfigInstrIDModelC::StoreConfigData()
{
    CCF::InstIdConfigC item;
    // Reads the item before changing it, so that its other contents are written back unchanged.
    item.get(GetConfigSetProxy());
    item.id = m_sId;
    return item.activate(GetConfigSetProxy()) == RC_OK;
}

ConfigInstrIDControllerC::ConfigInstrIDControllerC()
{
    AddDialog(0, new ConfigInstrIDDlgC(&model()), true);
    SetFunctionKey(KEY_F5, DEFAULTS_KEY_TOK);
}

void ConfigInstrIDControllerC::OnF5Pressed()
{
    // Kept so that a failed store can put the old id back; the model then agrees with what is
    // stored.
    const StringC before = model().GetInstrumentID();
    // A newly made item carries the default id.
    model().SetInstrumentID(CCF::InstIdConfigC().id);
    if (!model().StoreConfigData()) {
        model().SetInstrumentID(before);
        GetActiveDialog()->ShowMsgTok(SET_CONFIG_FAILED_TOK);
    }
    // Needed in both cases, as the field has to show the model's id again.
    GetActiveDialog()->RefreshControls();
}

}  // namespace FWK
