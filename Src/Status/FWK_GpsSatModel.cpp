#include "Status/FWK_GpsSatModel.h"

#include "NetworkNames.h"

#include "Framework/FWK_StatusController.h"

#include "CCF_Items.h"
#include "Tokens/Status.h"

#include <numbers>

namespace FWK {

GPSSatModelC::GPSSatModelC() : m_unReferenceTok(REFERENCE_VIEW_TOK)
{
    CCF::RtmeInConfigC input;
    if (input.get() != CPI::RC_OK)
        return;
    const auto item = std::ranges::find_if(input.items, [](const auto& each) { return each.useDevice != 0; });
    m_bReference = item != input.items.end();
    if (m_bReference)
        m_unReferenceTok = NetworkTok(item->referenceNetwork, REFERENCE_VIEW_TOK);
}

bool GPSSatModelC::Load()
{
    const CSC::CommonStatusControllerC* const status = StatusController();
    CSC::SatelliteStatusT satellites;
    if (!status || status->getSatelliteStatus(satellites) != CPI::RC_OK)
        return false;
    m_oStatus = satellites;
    POS::PositionC position;
    // Without a position no satellite is in use.
    m_oLast = {};
    status->getPosition(status->getPositionHandleLast(0), position, m_oLast);
    return true;
}

long GPSSatModelC::GetMinSatElev(double& angle) const
{
    CCF::SatSettingsConfigC settings;
    settings.get();
    angle = settings.getMinTrackElevAngle() * std::numbers::pi / 180;
    return CPI::RC_OK;
}

long GPSSatModelC::GetSatInfo(std::uint8_t system, std::uint8_t& visible, std::uint8_t& used) const
{
    const unsigned short place = POS_UTI_GetIndexSystemArray(system);
    if (place >= CSC::SatelliteStatusT::SYSTEMS)
        return CPI::RCE::RC_NOTOK;
    double cutOff = 0;
    GetMinSatElev(cutOff);
    visible = used = 0;
    for (const CSC::SatStatT& satellite : m_oStatus.satellites[place]) {
        if (!(satellite.elevation > 0))
            continue;
        visible += satellite.elevation > cutOff;
        used += (satellite.flags & CSC::SatStatT::USED) != 0;
    }
    return CPI::RC_OK;
}

bool GPSSatModelC::IsUsed(std::uint8_t system, std::uint8_t signal, int satellite) const
{
    std::uint64_t used = m_oLast.GetBitFieldUsedSats(signal, system);
    // The second signal of GPS has two forms.
    if (system == 0 && signal == 2)
        used |= m_oLast.GetBitFieldUsedSats(3, system);
    return used >> satellite & 1;
}

}  // namespace FWK
