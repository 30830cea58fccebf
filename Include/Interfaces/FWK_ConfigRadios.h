#pragma once

#include "CCF_Radios.h"
#include "GUI_StandardDialog.h"
#include "OBS_Observer.h"

#include <optional>

namespace FWK {

/**
 * The channel of a radio. It is switched as soon as the user has typed it; F5 looks which reference stations
 * can be heard there. While the receiver is in use nothing can be changed; of a radio that does not answer
 * only the type is shown, and CONT asks it again.
 */
class ConfigRadioChannelDlgC : public OBS::CommandC, public GUI::StandardDialogC {
public:
    explicit ConfigRadioChannelDlgC(CCF::ITF::RadioProxyC* radio);

    void RefreshControls() override;
    void OnF1Pressed() override;
    void OnF5Pressed() override;

protected:
    /** Writes what the lines say; 0 when the radio took it. */
    virtual long SetChannel();
    /** For radios with further lines: shows there what the radio says. */
    virtual void ShowRadio() {}

    GUI::ComboLineCtrlC* AddLine(GUI::InputControlT kind, unsigned short label);
    /** False when the radio refused; the user knows why. */
    bool ActivateChannel();
    short GetUserSelectedChannel() const;
    GUI::ComboLineCtrlC* GetChannelLine() const { return m_poChannel; }

private:
    void OnChannelChanged(unsigned short code, unsigned long);
    void OnScanRefStationClosed(unsigned short, unsigned long) { RefreshControls(); }
    void tell(unsigned short token);

    BSS::UTI::SmartPtrC<CCF::ITF::RadioProxyC> m_spRadio;
    GUI::ComboLineCtrlC* m_poType;
    GUI::ComboLineCtrlC* m_poChannel;
    /** The channel that the radio has. Without a value the radio has not told it, and no channel is written
     * to it. */
    std::optional<short> m_oChannel;
    OBS::ObserverC m_oChannelObserver;
    OBS::ObserverC m_oScanObserver;
};

using PacCrestConfigRadioDlgC = ConfigRadioChannelDlgC;
using LoonConfigRadioDlgC = ConfigRadioChannelDlgC;
using EiderConfigRadioDlgC = ConfigRadioChannelDlgC;

/** A radio that also tells its frequency, and can use the protocols of another maker's radios. */
class Sat3ASRxoTxoConfigRadioDlgC : public ConfigRadioChannelDlgC {
public:
    explicit Sat3ASRxoTxoConfigRadioDlgC(CCF::ITF::Sat3ASRadioProxyC* radio);

    void OnSHF5Pressed() override;

protected:
    long SetChannel() override;
    void ShowRadio() override;

private:
    using ProtocolT = CCF::ITF::Sat3ASRadioProxyC::ProtocolT;

    /** Only a radio that answers says which protocols it has. */
    void addProtocol();
    ProtocolT getProtocol() const;
    void OnPacCrestCheckboxChange(unsigned short, unsigned long);

    CCF::ITF::Sat3ASRadioProxyC& m_oRadio;
    GUI::ComboLineCtrlC* m_poFrequency;
    /** Both null for a radio with its own protocol only. */
    GUI::ComboLineCtrlC* m_poUseWithPacCrest = nullptr;
    GUI::ComboLineCtrlC* m_poProtocol = nullptr;
    OBS::ObserverC m_oProtocolObserver;
};

/** The radio can look for the channel itself, and can be a base that repeats. */
class ArWestConfigRadioDlgC : public ConfigRadioChannelDlgC {
public:
    explicit ArWestConfigRadioDlgC(CCF::ITF::ArWestRadioProxyC* radio);

protected:
    long SetChannel() override;
    void ShowRadio() override;

private:
    void OnSelectionModeChanged(unsigned short, unsigned long);
    void OnOperationModeChanged(unsigned short, unsigned long);
    bool isAutomatic() const;

    CCF::ITF::ArWestRadioProxyC& m_oRadio;
    GUI::ComboLineCtrlC* m_poSelectionMode;
    /** Both null where the instrument leaves no choice. */
    GUI::ComboLineCtrlC* m_poOperationMode = nullptr;
    GUI::ComboLineCtrlC* m_poTxRepeater = nullptr;
    OBS::ObserverListC m_oObservers;
};

/** Link number and role of a spread-spectrum radio; SHIFT+F3 writes all its parameters to the card. */
class WIT2410ConfigRadioDlgC : public GUI::StandardDialogC {
public:
    explicit WIT2410ConfigRadioDlgC(CCF::ITF::WIT2410ProxyC* radio);

    void RefreshControls() override;
    void OnF1Pressed() override;
    void OnF5Pressed() override;
    void OnSHF3Pressed() override;

private:
    bool ApplySettings();
    void tell(unsigned short token);
    bool writeLog(std::FILE* file, const CDV::COM::WIT2410RadioConfigC& config) const;

    BSS::UTI::SmartPtrC<CCF::ITF::WIT2410ProxyC> m_spRadio;
    GUI::ComboLineCtrlC* m_poLinkNo;
    GUI::ComboLineCtrlC* m_poTransceiverMode;
    /** Whether the radio has told its settings. Before that nothing is written to it. */
    bool m_bRead = false;
};

}  // namespace FWK
