/*
 * Gives menus a caption that fits the platform, and a title that ends in the name of the
 * configuration set.
 */
#include "Framework/MenuHelpers.h"

#include "CCF_ConfigSets.h"
#include "GUI_SubSystem.h"
#include "Tokens/Framework.h"

namespace FWK {

void SetMenuCaption(GUI::DialogC& menu)
{
    switch (GUI::SubSystemC::GetPlatform()) {
    case GUI::SP_TPS:
        menu.SetCaptionTok(TPS_CAPTION_TOK);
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
    // Fills info, so it has to come before m_szConfigName is read.
    info.get();
    menu.SetTitleStr(StringC(0, title) + ": " + StringC(info.m_szConfigName));
}

}  // namespace FWK
