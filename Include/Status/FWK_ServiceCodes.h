#pragma once

#include "Status/FWK_StatusPage.h"

namespace FWK {

/**
 * Functions for the service, each under a code of four digits that is typed while batteries and memory are
 * shown. The record SYS_SERVICE_CODES of the system may hold other codes, one after the other; an empty one
 * takes its function away.
 */
class ServiceCodesC {
public:
    /** False when the key was a digit, which belongs to the codes. */
    bool OnKey(wchar_t key);

private:
    std::wstring m_sTyped;
};

/** Commands to the system's developer page, and what it answers. */
class FwDbgDlgC : public GUI::StandardDialogC {
public:
    FwDbgDlgC();

    bool handleFunctionKey(FncKeys key) override;

private:
    GUI::EditStringCtrlC* m_poInput;
    GUI::TextBoxCtrlC* m_poOutput;
};

/** Which device is on which port. */
class DbgDevices : public StatusPageC {
public:
    DbgDevices();
};

/** Tells the system that a device was attached to a port or taken off it. */
class DeviceDetectionSimC : public GUI::StandardDialogC {
public:
    DeviceDetectionSimC();

    void OnF1Pressed() override;

private:
    GUI::EditIntegerCtrlC* m_poPort;
    GUI::EditIntegerCtrlC* m_poDevice;
    GUI::ComboBoxCtrlC* m_poStatus;
};

}  // namespace FWK
