#pragma once

#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_CommandIds.h"
#include "Status/FWK_ServiceCodes.h"
#include "Status/FWK_StatusPage.h"

#include "BSS_Hardware.h"
#include "GUI_TabbedDialog.h"
#include "GUI_Timer.h"
#include "OBS_Observer.h"

namespace FWK {

/** The batteries of an instrument, each by its place. The one in use stands out. */
class BatteryPageC : public OBS::CommandC, public StatusPageC {
public:
    void RefreshControls() override;

protected:
    BatteryPageC();

    /** Adds the line of a battery at the end of the page. */
    void AddBattery(int position, unsigned short label);
    static void ShowCharge(GUI::ComboLineCtrlC* line, bool isPresent, int charge, bool isInUse);

    struct ReportT {
        int active = 0;
        BSS::HAL::EFI_BATTERY_CONDITION batteries[BSS::HAL::EFIControllerC::BATTERIES];
    };
    /** Nothing while the instrument does not answer. */
    static std::optional<ReportT> ReadBatteries();

    /** Whether a battery at `position` is shown in the line that was made for the position `line`. */
    virtual bool IsSameLine(int line, int position) const { return line == position; }

private:
    void OnBatteryChanged(unsigned short, unsigned long) { RefreshControls(); }

    struct LineT {
        int position;
        GUI::ComboLineCtrlC* line;
    };
    std::vector<LineT> m_vLines;
    OBS::ObserverC m_oObserver;
};

class BatteryStatusDlgOptoC : public BatteryPageC {
public:
    BatteryStatusDlgOptoC();

protected:
    /** A total station has one battery inside and one outside: each line stands for two positions. */
    bool IsSameLine(int line, int position) const override;
};

/** Shows the places that had a battery when the page was opened. */
class BatteryStatusDlgGPSC : public BatteryPageC {
public:
    BatteryStatusDlgGPSC();

    void RefreshControls() override;

private:
    GUI::ComboLineCtrlC* m_poBackup = nullptr;
};

/** Shows the batteries of the remote instrument below its own. */
class BatteryStatusDlgKestrixC : public BatteryStatusDlgGPSC {
public:
    BatteryStatusDlgKestrixC();

    void RefreshControls() override;

private:
    std::array<GUI::ComboLineCtrlC*, 2> m_aRemote{};
};

/** Asks the remote instrument for its batteries; 0 when it answers. A library of the sensor offers it. */
class RemoteInstrumentBatteryStatusCmdC : public UTL::CommandI {
public:
    struct BatteryT {
        bool present = false;
        /** Percent. */
        unsigned short charge = 0;
    };

    /** The number of the battery in use; 0 for none. */
    int inUse = 0;
    std::array<BatteryT, 2> batteries;
};

/** The memory devices: which one the job is on, and how much room each has. */
class MemoryStatusDlgC : public ValuesPageC {
public:
    MemoryStatusDlgC();
};

class BatteryStatusTabbedDlgC : public GUI::TabbedDialogC {
public:
    BatteryStatusTabbedDlgC(bool isRover, bool batteryFirst);

    bool OnKeyPress(wchar_t key, bool pressed) override { return !pressed || m_oServiceCodes.OnKey(key); }

private:
    ServiceCodesC m_oServiceCodes;
};

/** Batteries and memory; while corrections come in, also those of the reference station. */
class BatteryStatusControllerC : public GUI::ControllerC {
public:
    explicit BatteryStatusControllerC(bool batteryFirst = true);

    void OnActiveDialogClosed(long id, long code) override;

    /** Leads back from the reference station. */
    void OnF1Pressed() override;
    void OnF5Pressed() override;

private:
    bool m_bRover;
};

/** The same pages, beginning with the memory. */
class MemoryStatusControllerC : public BatteryStatusControllerC {
public:
    MemoryStatusControllerC() : BatteryStatusControllerC(false) {}
};

/** Batteries and memory are pages of one screen, which can be open only once. */
class MemBatExecuteTester : public UTL::ExecuteTesterI {
public:
    bool CanExecute() const override;
};

/** Opens this screen at the memory. */
using MemoryStatusCmdC = ControllerCommandC<MemoryStatusControllerC, CMD_STATUS_MEMORY, MemBatExecuteTester>;

}  // namespace FWK
