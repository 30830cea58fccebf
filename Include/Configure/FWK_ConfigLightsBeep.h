#pragma once

#include "Settings/FWK_ConfigController.h"

#include "CCF_Items.h"

namespace FWK {

/** Display, beeps and keys of the instrument, or of the keyboard from which it is worked. */
class ConfLightsBeepModelC : public ConfigModelC {
public:
    /** What the instrument's own keyboard lacks keeps its value and has no effect. */
    CCF::RemoteKeyboardDisplayConfigC m_oSettings;

    bool IsTouchScreenAvailable() const { return m_bTouchScreen; }

    /** False when the settings cannot be read; they then stay as they were. */
    virtual bool LoadConfigData();
    virtual bool StoreConfigData();

private:
    bool m_bTouchScreen = false;
};

/** The page shows its changes on the instrument at once; QUIT takes them back. */
class ConfLightsBeepControllerC : public ConfigModelPageC<ConfLightsBeepModelC> {
public:
    ConfLightsBeepControllerC();

    bool Accept() override;
    void OnControllerActivated() override;
    void OnControllerClosed(long code) override;

protected:
    void SetFixedDefaults() override;

private:
    CCF::RemoteKeyboardDisplayConfigC m_oBefore;
};

// The toggles do nothing when the settings cannot be read, or where there is no touch screen. The tokens say
// what the toggle would change to.
void ToggleScreenIllum();
void ToggleTouchScreen();
unsigned short GetScreenIllumMenuTok();
unsigned short GetTouchScreenMenuTok();

}  // namespace FWK
