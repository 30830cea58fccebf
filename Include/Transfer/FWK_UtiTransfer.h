#pragma once

#include "CDT_Transfer.h"
#include "Framework/FWK_ExecuteTester.h"
#include "GUI_Application.h"
#include "GUI_ComboLine.h"
#include "GUI_Controller.h"
#include "GUI_LongWork.h"
#include "GUI_Model.h"
#include "GUI_StandardDialog.h"
#include "OBS_Observer.h"

namespace FWK {

/** Which objects are copied, and between which memory devices. */
class UtiTransferModelC : public GUI::ModelC {
public:
    enum FWK_TransferObjectTypeT {
        TO_Codelists = 1,
        TO_ConfigSets = 2,
        TO_CoordSystems = 3,
        TO_GeoidFldFile = 4,
        TO_CscsFldFile = 5,
        TO_FormatFile = 6,
        TO_JobFile = 7,
        TO_SystemRam = 8,
        TO_GsmStnFile = 9,
        TO_HostFile = 10,
        TO_Antenna = 11,
        TO_PZ90Trafo = 17,
        TO_IntRadioConfig = 18
    };

    explicit UtiTransferModelC(FWK_TransferObjectTypeT type) : m_eType(type) {}

    FWK_TransferObjectTypeT GetObjType() const { return m_eType; }

    UTL_FIELD(int, FromDevice, BSS::HAL::MEM_CARD)
    UTL_FIELD(int, ToDevice, BSS::HAL::MEM_SYSTEM)
    /** The name of the chosen object. */
    UTL_FIELD(StringC, ObjName, {})

    // The last choice, as the configuration set keeps it.
    void LoadConfig();
    void SaveConfig() const;

private:
    FWK_TransferObjectTypeT m_eType;
};

/** The page on which the user chooses source, target and object. */
class UtiTransferDialogC : public OBS::CommandC, public GUI::StandardDialogC {
public:
    explicit UtiTransferDialogC(UtiTransferModelC* model);

    void RefreshControls() override;
    void UpdateData() override;

private:
    GUI::ComboBoxCtrlC* AddChoice(unsigned short label,
                                  void (UtiTransferDialogC::*changed)(unsigned short, unsigned long));
    void OnFromDeviceChanged(unsigned short code, unsigned long);
    void OnChoiceChanged(unsigned short code, unsigned long);
    /** The application that has closed may have made or deleted what can be copied. */
    void OnOtherApplicationClosed(unsigned short, unsigned long) { RefreshControls(); }
    /** A device is not its own target. */
    void FillTargets();
    void FillObjects();

    UTL::RefPtrC<UtiTransferModelC> m_spModel;
    OBS::ObserverListC m_oObservers;
    GUI::ComboBoxCtrlC* m_poFrom;
    GUI::ComboBoxCtrlC* m_poTo;
    GUI::ComboBoxCtrlC* m_poObject;
};

/** Copies one object of a kind, or all of them, to another memory device. What exists there is only replaced
 * when the user says so. */
class UtiTransferControllerC : public GUI::ControllerC {
public:
    explicit UtiTransferControllerC(UtiTransferModelC::FWK_TransferObjectTypeT type);

    void OnF1Pressed() override;
    /** Copies all objects of the source. */
    void OnF3Pressed() override;

private:
    using ElementsT = std::vector<CDT::TransferFileElementC>;

    UtiTransferModelC& Model() const { return static_cast<UtiTransferModelC&>(*GetModel()); }
    /** The objects of the source, once both devices are there. Empty when the user gives up or there are
     * none, of which they are told. */
    ElementsT Find();
    bool HasSpace(const ElementsT& elements) const;
    /** False unless the object is on the target now. */
    bool Transfer(const CDT::TransferFileElementC& element, GUI::LongWorkC& work);
    /** Tells how many objects were copied, and closes the page unless there were none. */
    void Finish(size_t done, size_t wanted);

    /** A damaged object was copied, without the part that it has lost. */
    bool m_bInPart = false;
};

template <UtiTransferModelC::FWK_TransferObjectTypeT type>
class UtiTransferCntrlC : public UtiTransferControllerC {
public:
    UtiTransferCntrlC() : UtiTransferControllerC(type) {}
};

using UtiTransferCodelistCntrlC = UtiTransferCntrlC<UtiTransferModelC::TO_Codelists>;
using UtiTransferConfigSetsCntrlC = UtiTransferCntrlC<UtiTransferModelC::TO_ConfigSets>;
using UtiTransferCoordSystemsCntrlC = UtiTransferCntrlC<UtiTransferModelC::TO_CoordSystems>;
using UtiTransferGeoidFldFileCntrlC = UtiTransferCntrlC<UtiTransferModelC::TO_GeoidFldFile>;
using UtiTransferCSCSFldFileCntrlC = UtiTransferCntrlC<UtiTransferModelC::TO_CscsFldFile>;
using UtiTransferFormatFileCntrlC = UtiTransferCntrlC<UtiTransferModelC::TO_FormatFile>;
using UtiTransferJobFileCntrlC = UtiTransferCntrlC<UtiTransferModelC::TO_JobFile>;
using UtiTransferSystemRamCntrlC = UtiTransferCntrlC<UtiTransferModelC::TO_SystemRam>;
using UtiTransferGsmStnFileCntrlC = UtiTransferCntrlC<UtiTransferModelC::TO_GsmStnFile>;
using UtiTransferHostFileCntrlC = UtiTransferCntrlC<UtiTransferModelC::TO_HostFile>;
using UtiTransferPZ90TrafoCntrlC = UtiTransferCntrlC<UtiTransferModelC::TO_PZ90Trafo>;
using UtilTransferIntRadioConfigCntrlC = UtiTransferCntrlC<UtiTransferModelC::TO_IntRadioConfig>;

class UtiTransferAntennaAppC : public GUI::SingleControllerAppC {
public:
    UtiTransferAntennaAppC() { SetController(new UtiTransferCntrlC<UtiTransferModelC::TO_Antenna>); }
};

/** Jobs lie on the memory devices only. */
using UtiTransferJobFileExecTesterC = MemoryCardExecTesterC;

}  // namespace FWK
