/*
 * Lets the user choose which position goes to the correction service: the current one, that of a
 * job point, a fixed one or none. The page shows the position in the coordinates of the user; on
 * accepting, it is converted to WGS84 and put into the model. The model stores it with the
 * real-time input, and keeps the kind of choice and the point id in a record of its own. When the
 * page was opened from a real-time mode, that mode receives a copy.
 */
#include "Receiver/FWK_ConfigNmeaGgaSend.h"

#include "DataManagement/FWK_DataPickers.h"
#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_Records.h"
#include "Framework/FWK_StatusController.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_EditCoordinateCtrl.h"
#include "Settings/FWK_SettingsPage.h"

#include "CPI_Archive.h"
#include "CPI_Results.h"
#include "CVT_Converter.h"
#include "RSC_Beep.h"
#include "Tokens/Receiver.h"

namespace FWK {

using InputT = CCF::RtmeInConfigItemC;
using ModelT = ConfigNmeaGgaSendModelC;
using CrsT = SDI::CoordinateReferenceSystemC;

namespace {

constexpr unsigned long VERSION = 1;

constexpr ChoiceT POSITIONS[] = {{SEND_OWN_POSITION_TOK, ModelT::GGA_OWN},
                                 {SEND_JOB_POINT_TOK, ModelT::GGA_JOB_POINT},
                                 {SEND_FIXED_POSITION_TOK, ModelT::GGA_FIXED},
                                 {NONE_CHOICE_TOK, ModelT::GGA_NONE}};

const StandInControllerFactoryC<ConfigNmeaGgaSendControllerC, CTL_CONFIG_POSITION_SENDING> s_controller;

// For these networks the own position is the preset choice; for others it is none.
bool NeedsPosition(std::uint8_t network)
{
    return network == CCF::SERVICE_VRS || network == CCF::SERVICE_FKP || network == CCF::SERVICE_WEAVEI ||
           network == CCF::SERVICE_WEAVE;
}

/** The position of the ground below the antenna now, for the antenna height of the settings. False when the
 * receiver has none. */
bool CurrentPosition(SDI::PositionC& position)
{
    auto* const status = StatusController();
    SDI::GPSMeasDataC data;
    if (!status || status->getPosition(status->getPositionHandleLast(1), &position, &data) != RC_OK)
        return false;
    CCF::AntennaConfigC settings;
    SDI::GPSAntHeightC measured;
    // If the settings or the measured antenna height are missing, the position is handed over
    // uncorrected and still counts as found.
    if (settings.get() == RC_OK && data.GetAntHeight(measured)) {
        SDI::GPSAntHeightC wanted;
        wanted.SetHeight(settings.defaultAntennaHeight, settings.defaultAntennaHeightFlag);
        // Both heights get the same horizontal offset, so that their vertical heights can be
        // compared.
        wanted.SetHorizontalOffset(measured.GetHorizontalOffset());
        // With 2.0 in the settings and 1.5 in the measurement, lower is 0.5, and a height of 100.0
        // becomes 99.5.
        const double lower = wanted.GetVertAntHeight() - measured.GetVertAntHeight();
        position.SetCoords({position.GetOrd1(), position.GetOrd2(), position.GetOrd3() - lower});
    }
    return true;
}

}  // namespace

class ConfigNmeaGgaSendDlgC : public SettingsPageC<ModelT> {
public:
    explicit ConfigNmeaGgaSendDlgC(ModelT* model);

    void RefreshControls() override;

    /** Takes the position shown into the model; false when there is none to send, which the user is told. */
    bool TakeOverPosition();

    void OnF3Pressed() override { show(model().GetGgaPosition()); }
    void OnF4Pressed() override;

private:
    ModelT::GgaPosTypeT chosen() const
    {
        return ModelT::GgaPosTypeT(m_poType->GetComboBoxInputCtrl()->GetSelectedId());
    }
    void showType();
    void showPoint();
    void show(const SDI::PositionC& position);

    GUI::ComboLineCtrlC* m_poType;
    DataManagementPointCtrlC* m_poPoint;
    EditCoordinateCtrlC m_oPosition;
};

ConfigNmeaGgaSendDlgC::ConfigNmeaGgaSendDlgC(ModelT* model)
    : SettingsPageC(model),
      m_poType(AddChoice(SEND_POSITION_TOK, POSITIONS, &ModelT::GetGgaPosType, &ModelT::SetGgaPosType)),
      m_poPoint(new DataManagementPointCtrlC)
{
    SetTitleTok(SEND_POSITION_TITLE_TOK);
    SetHelpTok(SEND_POSITION_HELP_TOK);
    InsertEmptyLineHalf();
    AddCtrl(m_poPoint);
    m_poPoint->SetEmptyAllowed(true);
    m_oPosition.SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
    m_oPosition.SetEmptyAllowed(true);
    WhenChanged(m_poType, [this] { showType(); });
    WhenChanged(m_poPoint, [this] { showPoint(); });
}

void ConfigNmeaGgaSendDlgC::RefreshControls()
{
    SettingsPageC::RefreshControls();
    // The point has to be selected before showType, which may read its position from that line.
    if (!model().GetPointId().IsEmpty())
        m_poPoint->SelectedPoint(model().GetPointId(), false);
    showType();
    // What is sent is the position taken over when the point was chosen. The point may have another one by
    // now.
    if (chosen() == ModelT::GGA_JOB_POINT)
        show(model().GetGgaPosition());
}

void ConfigNmeaGgaSendDlgC::showType()
{
    // A fixed position is shown from the model, that of a point from its line. The keys F3 and F4
    // work only for a fixed position and are cleared otherwise.
    const bool fixed = chosen() == ModelT::GGA_FIXED;
    m_poPoint->SetInvisible(chosen() != ModelT::GGA_JOB_POINT);
    if (fixed || chosen() == ModelT::GGA_JOB_POINT)
        m_oPosition.AddToDialog(this);
    else
        m_oPosition.RemoveFromDialog();
    SetFunctionKey(KEY_F3, fixed ? FKDef(LAST_USED_KEY_TOK, this) : FKDef());
    SetFunctionKey(KEY_F4, fixed ? FKDef(CURRENT_POSITION_KEY_TOK, this) : FKDef());
    if (fixed)
        show(model().GetGgaPosition());
    else
        showPoint();
}

void ConfigNmeaGgaSendDlgC::showPoint()
{
    // For a choice without a point the position stays without dimensions, and show empties the
    // field.
    SDI::PositionC position;
    if (chosen() == ModelT::GGA_JOB_POINT)
        DBCommonFunctionsC::GetPosition(position, m_poPoint->GetSelectedPoint());
    show(position);
}

void ConfigNmeaGgaSendDlgC::show(const SDI::PositionC& position)
{
    // No dimensions means no position. GetGgaPosition returns such a one when none is stored.
    if (position.GetNumOfDimensions() > 0)
        m_oPosition.SetPositionData(position, true);
    else
        m_oPosition.SetEmpty();
}

void ConfigNmeaGgaSendDlgC::OnF4Pressed()
{
    SDI::PositionC position;
    if (CurrentPosition(position)) {
        // Only shown for now. The model receives it in TakeOverPosition, so until then F3 can
        // bring back the former one.
        show(position);
        RSC::Beep(RSC::BEEP_DONE);
    } else {
        ShowMessage(MsgDefC(MSG_NO_POSITION));
    }
}

bool ConfigNmeaGgaSendDlgC::TakeOverPosition()
{
    // Nothing is taken over for these choices, so an earlier fixed position stays in the model and
    // can be used again.
    if (chosen() != ModelT::GGA_JOB_POINT && chosen() != ModelT::GGA_FIXED)
        return true;
    if (m_oPosition.IsEmpty()) {
        ShowMessage(MsgDefC(chosen() == ModelT::GGA_FIXED ? MSG_ENTER_POSITION : MSG_POINT_WITHOUT_POSITION));
        return false;
    }
    try {
        const SDI::PositionC& shown = m_oPosition.GetPositionData();
        SDI::PositionC position;
        // The field may hold coordinates of another system, while the model keeps WGS84. A failed
        // conversion throws, and the model is left as it was.
        CVT::ActiveCoordSysC().Convert2WGS84EllipsoidalPosition(shown, position);
        // Without a geoid model there is no ellipsoidal height. The height above the sea is sent then: it is
        // far nearer than none.
        if (position.GetCRS().GetHeightKind() == CrsT::HEIGHT_NONE &&
            shown.GetCRS().GetHeightKind() != CrsT::HEIGHT_NONE)
            position.SetCoords({position.GetOrd1(), position.GetOrd2(), shown.GetOrd3()});
        model().SetGgaPosition(position);
    } catch (const CVT::ErrorC& error) {
        TellWhyNotConverted(error.GetKind());
        return false;
    }
    // The line of the point is empty when the point belongs to another job. Its position is still sent, and
    // its id stays.
    if (chosen() == ModelT::GGA_JOB_POINT && !m_poPoint->IsEmpty())
        model().SetPointId(m_poPoint->GetSelectedPointStr(false));
    return true;
}

ConfigNmeaGgaSendControllerC::ConfigNmeaGgaSendControllerC(ConfigRealTimeModeModelC* mode,
                                                           std::optional<std::uint8_t> network)
    : m_spMode(mode)
{
    // The network and the set have to be known before the settings are loaded: the network decides
    // the preset choice, and the set says from where to read. The network handed over may differ
    // from the stored one.
    model().SetChosenNetwork(network);
    if (mode)
        model().SetConfigSetProxy(mode->GetConfigSetProxy());
    AddDialog(0, new ConfigNmeaGgaSendDlgC(&model()), true);
}

bool ConfigNmeaGgaSendControllerC::Accept()
{
    // The model must have the position before the base class stores it.
    return static_cast<ConfigNmeaGgaSendDlgC*>(GetDialog(0))->TakeOverPosition() &&
           ConfigModelPageC::Accept();
}

bool ConfigNmeaGgaSendControllerC::StoreConfigData()
{
    if (!ConfigModelPageC::StoreConfigData())
        return false;
    // The calling mode holds its own copy of the input. Without this it would keep the former
    // position and could write it back later.
    if (m_spMode) {
        m_spMode->CopySentPosition(model());
        m_spMode->Modified();
    }
    return true;
}

// The settings

bool ConfigNmeaGgaSendModelC::LoadConfigData()
{
    const bool done = RoverInputModelC::LoadConfigData();
    CPI::ConfigSetArchiveC record(0, SET_POSITION_SENDING);
    record.SetConfigSetProxy(GetConfigSetProxy());
    // The network chosen on the calling page goes before the stored one.
    const std::uint8_t network = GetChosenNetwork().value_or(GetInput().referenceNetwork);
    // Preset before the record is read, so that it holds when the record supplies no type.
    unsigned long type = NeedsPosition(network) ? GGA_OWN : GGA_NONE;
    StringC pointId;
    ReadRecord(record, VERSION, type, pointId);
    // A number beyond the known choices becomes none. This relies on GGA_NONE being the highest
    // value, so a new choice has to be put before it.
    SetGgaPosType(type <= GGA_NONE ? GgaPosTypeT(type) : GGA_NONE);
    SetPointId(pointId);
    return done;
}

bool ConfigNmeaGgaSendModelC::StoreConfigData()
{
    CPI::ConfigSetArchiveC record(0, SET_POSITION_SENDING);
    record.SetConfigSetProxy(GetConfigSetProxy());
    // The record is written only once the input has been stored.
    return RoverInputModelC::StoreConfigData() &&
           WriteRecord(record, VERSION, static_cast<unsigned long>(m_eType), GetPointId());
}

void ConfigNmeaGgaSendModelC::SetGgaPosType(GgaPosTypeT type)
{
    m_eType = type;
    // A job point and a fixed position look the same in the input: both are sent as a fixed
    // position. Only the separate record can tell them apart after loading.
    GetInput().positionSending = type == GGA_OWN    ? InputT::SEND_OWN_POSITION
                                 : type == GGA_NONE ? InputT::SEND_NO_POSITION
                                                    : InputT::SEND_FIXED_POSITION;
}

SDI::PositionC ConfigNmeaGgaSendModelC::GetGgaPosition() const
{
    const InputT& input = GetInput();
    const auto& [latitude, longitude, height] = input.fixedPosition;
    // Latitude and longitude both zero stand for no position. A point on the equator with another
    // longitude is still valid.
    if (latitude == 0 && longitude == 0)
        return {};
    SDI::PositionC position(CrsT(CrsT::SYSTEM_ELLIPSOIDAL, CrsT::DATUM_WGS84, CrsT::HEIGHT_ELLIPSOIDAL),
                            {latitude, longitude, height});
    // The undulation goes with the position, so that a height above the sea can be had from the
    // ellipsoidal one.
    SDI::UndulationMementoC undulation;
    undulation.SetUndulation(input.undulation);
    undulation.SetDatumKind(CrsT::DATUM_LOCAL);
    undulation.SetValid(input.undulationFlag);
    position.SetUndulationMemento(undulation);
    return position;
}

// Expects latitude, longitude and height in WGS84, in the order in which GetGgaPosition reads them
// back. TakeOverPosition converts before it calls this.
void ConfigNmeaGgaSendModelC::SetGgaPosition(const SDI::PositionC& position)
{
    InputT& input = GetInput();
    input.fixedPosition[0] = position.GetOrd1();
    input.fixedPosition[1] = position.GetOrd2();
    input.fixedPosition[2] = position.GetOrd3();
    input.undulation = position.GetUndulationMemento().GetUndulation();
    input.undulationFlag = position.GetUndulationMemento().GetValid();
}

}  // namespace FWK
