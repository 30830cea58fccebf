/*
 * Provides the page for editing a station to dial, and the station's part in the code shared by
 * all kinds of partners. Most fields are a line with two functions, one that reads the record and
 * one that writes it. The coordinates take a longer way: ValidateInput converts the input to WGS84
 * Cartesian in m_oPosition, and takeCoordinates copies it from there to the record. Validation
 * therefore has to come before the values are taken.
 */
#include "PartnerKinds.h"

#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_EditCoordinateCtrl.h"

#include "CCF_Configurator.h"
#include "CCF_Phones.h"
#include "CMN_Accessor.h"
#include "CVT_Converter.h"
#include "Tokens/Interfaces.h"
#include "UTL_Files.h"

namespace FWK {

namespace {

using CrsT = SDI::CoordinateReferenceSystemC;
using StationT = CCF::ITF::StationProxyC;
using StationModelC = PartnerModelC<StationT>;

// The values are those stored in protocolType. The page offers them, and Protocol() looks up the
// text for a stored value in the same table.
constexpr ChoiceT PROTOCOLS[] = {{PROTOCOL_ANALOGUE_TOK, 0}, {PROTOCOL_V110_TOK, 1}, {PROTOCOL_V120_TOK, 2}};

// Gives a reference, so the setters below write straight into the model's record.
CCF::ITF::StationDataC& data(StationModelC& model) { return *model.m_spRecord->getData(); }

class EditStnToDialDialogC : public PartnerPageC<StationT> {
public:
    explicit EditStnToDialDialogC(StationModelC* model);

    GUI::InputValidationC::ResultT ValidateInput(GUI::BaseCtrlC*& bad) override;

private:
    // Asks the line on the page and not the record, so it follows a choice that is not stored yet.
    bool hasCoordinates() const { return m_poAvailable->GetComboBoxInputCtrl()->GetSelectedId() == 1; }
    void showCoordinates();
    void takeCoordinates();
    void placeCoordinates();

    GUI::ComboLineCtrlC* m_poAvailable;
    EditCoordinateCtrlC m_oCoordinates;
    /** The coordinates as they are stored, in WGS84. */
    SDI::PositionC m_oPosition;
};

EditStnToDialDialogC::EditStnToDialDialogC(StationModelC* model) : DevicePageC(model)
{
    // The limits for name and number come from the arrays in the header, less one for the
    // terminating null. The temporary header serves only to get at their size.
    AddText(
        NAME_TOK, std::size(CDT::FIL::StationHeaderT().wszName) - 1,
        [](StationModelC& station) { return StringC(data(station).header.wszName); },
        [](StationModelC& station, const StringC& name) {
            std::wcscpy(data(station).header.wszName, name.Left(16).c_str());
        })
        ->SetEmptyAllowed(false);
    GUI::ComboLineCtrlC* const number = AddText(
        PHONE_NUMBER_TOK, std::size(CDT::FIL::StationHeaderT().szTelephoneNumber) - 1,
        [](StationModelC& station) { return StringC(data(station).header.szTelephoneNumber); },
        [](StationModelC& station, const StringC& text) {
            UTL::UnicodeToAscii(text, data(station).header.szTelephoneNumber);
        });
    number->SetEmptyAllowed(false);
    AddChoice(
        PROTOCOL_TOK, PROTOCOLS, [](StationModelC& station) { return data(station).protocolType; },
        [](StationModelC& station, unsigned char protocol) { data(station).protocolType = protocol; });
    m_poAvailable = AddYesNo(
        COORDINATES_KNOWN_TOK, [](StationModelC& station) { return data(station).coordinatesAvailable; },
        [](StationModelC& station, unsigned char known) { data(station).coordinatesAvailable = known; });
    m_oCoordinates.SetViewType(EditCoordinateCtrlC::VCS_WGS84Cartesian, CrsT::HEIGHT_ELLIPSOIDAL);
    // The coordinates are no single line, so they get their own pair of functions for showing and
    // taking.
    AddField([this] { showCoordinates(); }, [this] { takeCoordinates(); });
    // The coordinate fields come and go as soon as the user changes the answer.
    When(GUI::BaseCtrlC::NTF_SELECTION_CHANGED, m_poAvailable, [this] { placeCoordinates(); });
}

void EditStnToDialDialogC::showCoordinates()
{
    const CCF::ITF::StationDataC& station = data(model());
    m_oPosition = PositionOf(station);
    // Without known coordinates the input fields are not filled from the record.
    if (station.coordinatesAvailable)
        m_oCoordinates.SetPositionData(m_oPosition, false);
    // Goes by the yes/no line, which must already show the station's answer at this point.
    placeCoordinates();
}

void EditStnToDialDialogC::placeCoordinates()
{
    hasCoordinates() ? m_oCoordinates.AddToDialog(this) : void(m_oCoordinates.RemoveFromDialog());
}

// Checks the ordinary lines first, then the coordinates if they are said to be known. The
// conversion is done here because it can fail, and at this point the user can still be told and
// kept on the page.
GUI::InputValidationC::ResultT EditStnToDialDialogC::ValidateInput(GUI::BaseCtrlC*& bad)
{
    if (const auto result = DevicePageC::ValidateInput(bad); result != GUI::InputValidationC::RES_Valid)
        return result;
    if (!hasCoordinates())
        return GUI::InputValidationC::RES_Valid;
    if (const auto result = m_oCoordinates.Validate(); result != GUI::InputValidationC::RES_Valid)
        return result;
    try {
        // The user may have entered the position in another form than the stored one, so it is
        // converted before it is kept.
        CVT::ActiveCoordSysC().Convert2WGS84CartesianPosition(m_oCoordinates.GetPositionData(), m_oPosition);
        return GUI::InputValidationC::RES_Valid;
    } catch (const CVT::ErrorC& error) {
        TellWhyNotConverted(error.GetKind());
        return GUI::InputValidationC::RES_Invalid;
    }
}

void EditStnToDialDialogC::takeCoordinates()
{
    // If the answer is no, the ordinates in the record stay as they are; coordinatesAvailable
    // alone says that they do not count.
    if (hasCoordinates()) {
        data(model()).coordinateB = m_oPosition.GetOrd1();
        data(model()).coordinateA = m_oPosition.GetOrd2();
        data(model()).coordinateC = m_oPosition.GetOrd3();
    }
}

}  // namespace

CCF::ITF::StationProxyCollectionC* PartnerKindT<StationT>::Collection()
{
    return CMN::CommonSystemAccessorC::getCommonConfigurator()->getStationCollection();
}

std::vector<PartnerDetailT<StationT>> PartnerKindT<StationT>::Details()
{
    return {{PHONE_NUMBER_TOK,
             [](StationT& station) { return StringC(station.getStationInformation().szTelephoneNumber); }}};
}

// Returns the name of the first phone other than the owner that has this station set, or an empty
// string if there is none.
StringC PartnerKindT<StationT>::UserOf(const StringC& name, const StringC& owner)
{
    CCF::ITF::DeviceProxyIteratorC devices(
        CMN::CommonSystemAccessorC::getCommonConfigurator()->getDeviceCollection());
    for (auto device = devices.first(); device; device = devices.next()) {
        // The collection holds devices of other kinds too; for those the cast gives null and they
        // are passed over.
        const auto* const phone = dynamic_cast<const CCF::ITF::PhoneProxyC*>(device.ptr());
        if (phone && phone->getStationName() == name && phone->getName() != owner)
            return device->getName();
    }
    return {};
}

PartnerDetailT<StationT> PartnerKindT<StationT>::Protocol()
{
    return {PROTOCOL_TOK, [](StationT& station) {
                // A stored value that is not in the table gives an empty text instead of reading
                // past its end.
                const auto* const protocol =
                    std::ranges::find(PROTOCOLS, station.getData()->protocolType, &ChoiceT::value);
                return protocol == std::end(PROTOCOLS) ? StringC() : StringC(0, protocol->text);
            }};
}

PartnerPageC<StationT>* PartnerKindT<StationT>::CreatePage(StationModelC* model)
{
    return new EditStnToDialDialogC(model);
}

}  // namespace FWK
