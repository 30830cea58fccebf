#pragma once

#include "Status/FWK_StatusPage.h"

#include "GUI_TabbedDialog.h"
#include "UTL_Command.h"

namespace FWK {

/** Asks for the batteries of the reference station whose corrections come in; 0 when it told. How much it
 * tells depends on the format of the corrections. */
class RefBatteryStatusCmdC : public UTL::CommandI {
public:
    /** ConfigRealTimeModeModelC::RealTimeDataT. */
    int format = 0;
    /** 0 none, 1 A, 2 B, 3 external. */
    int inUse = 0;
    /** Percent: A, B, external. */
    std::array<std::uint8_t, 3> charges{};
    bool isOk = true;
};

/** Asks for the memory of the reference station in the same way. */
class RefMemoryStatusCmdC : public UTL::CommandI {
public:
    int format = 0;
    bool isOnCard = false;
    /** Minutes until the internal memory and the card are full. */
    std::uint16_t timeLeftInternal = 0;
    std::uint16_t timeLeftCard = 0;
    bool isOk = false;
};

class GpsRefBatteryStatusCmdC : public RefBatteryStatusCmdC {
public:
    long Execute() override;
};

class GpsRefMemoryStatusCmdC : public RefMemoryStatusCmdC {
public:
    long Execute() override;
};

class BatteryStatusDlgGPSRefC : public StatusPageC {
public:
    BatteryStatusDlgGPSRefC();

    void RefreshControls() override;

private:
    /** A, B and external, or one line for all. */
    std::vector<GUI::ComboLineCtrlC*> m_vLines;
};

class MemoryStatusGPSRefDlgC : public StatusPageC {
public:
    MemoryStatusGPSRefDlgC();

    void RefreshControls() override;

private:
    GUI::ComboLineCtrlC* m_poDevice;
    GUI::ComboLineCtrlC* m_poTimeLeft;
};

class BatteryStatusTabbedGPSRefDlgC : public GUI::TabbedDialogC {
public:
    BatteryStatusTabbedGPSRefDlgC();
};

}  // namespace FWK
