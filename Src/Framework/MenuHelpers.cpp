#include "Framework/MenuHelpers.h"

#include "BSS_Hardware.h"
#include "CCF_ConfigSets.h"
#include "CMN_Accessor.h"
#include "CPI_Properties.h"
#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_Messages.h"
#include "GUI_SubSystem.h"
#include "Tokens/Framework.h"

namespace FWK {

using CPI::HasProperty;

unsigned short TpsCaptionTok()
{
    if (HasProperty(CPI::PROP_PLAIN_EDITION))
        return PLAIN_TPS_CAPTION_TOK;
    if (HasProperty(CPI::PROP_SERIES_203))
        return HasProperty(CPI::PROP_SERIES_205) ? TPS_203_205_CAPTION_TOK : TPS_203_CAPTION_TOK;
    if (HasProperty(CPI::PROP_TWO_SENSOR_MODES))
        return TWO_MODES_TPS_CAPTION_TOK;
    if (HasProperty(CPI::PROP_JOBS_AND_EXPORT_ONLY) || HasProperty(CPI::PROP_NO_HOTKEY_PAGES))
        return REDUCED_TPS_CAPTION_TOK;
    return HasProperty(CPI::PROP_NO_KEY_LIGHT) ? NO_KEY_LIGHT_TPS_CAPTION_TOK : TPS_CAPTION_TOK;
}

unsigned short GnssCaptionTok()
{
    if (!HasProperty(CPI::PROP_REDUCED_GNSS))
        return GNSS_CAPTION_TOK;
    if (HasProperty(CPI::PROP_SECOND_BRAND))
        return SECOND_BRAND_CAPTION_TOK;
    return HasProperty(CPI::PROP_L2C_LINE_REDUCED) ? REDUCED_GNSS_1010_CAPTION_TOK : REDUCED_GNSS_CAPTION_TOK;
}

void SetMenuCaption(GUI::DialogC& menu)
{
    switch (GUI::SubSystemC::GetPlatform()) {
    case GUI::SP_TPS:
        menu.SetCaptionTok(TpsCaptionTok());
        break;
    case GUI::SP_GPS:
        menu.SetCaptionTok(GNSS_CAPTION_TOK);
        break;
    default:
        menu.SetCaptionTok(INSTRUMENT_CAPTION_TOK);
    }
}

void SetConfigSetTitle(GUI::DialogC& menu, unsigned short title)
{
    CCF::InfoConfigC info;
    info.get();
    menu.SetTitleStr(StringC(0, title) + ": " + StringC(info.m_szConfigName));
}

}  // namespace FWK
