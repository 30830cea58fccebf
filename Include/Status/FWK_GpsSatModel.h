#pragma once

#include "CSC_Satellites.h"
#include "GUI_Model.h"

namespace FWK {

/** The satellites as the receiver saw them last. Systems are numbered 0 GPS, 1 GLONASS, 2 Galileo, 4 Compass.
 */
class GPSSatModelC : public GUI::ModelC {
public:
    GPSSatModelC();

    /** Asks the receiver. False leaves all as it was. */
    bool Load();

    /** Satellites below this elevation are not tracked; radians. Answers 0. */
    virtual long GetMinSatElev(double& angle) const;

    /** Counts the satellites above that elevation and those in use. RC_NOTOK for an unknown system. */
    virtual long GetSatInfo(std::uint8_t system, std::uint8_t& visible, std::uint8_t& used) const;

    const CSC::SatelliteStatusT& GetStatus() const { return m_oStatus; }

    /** The last position was made from this signal of the satellite too. */
    bool IsUsed(std::uint8_t system, std::uint8_t signal, int satellite) const;

    /** The receiver takes in corrections, so that the satellites of the reference station can be shown. */
    bool HasReference() const { return m_bReference; }
    /** What the network of the reference station is called. */
    unsigned short GetReferenceTok() const { return m_unReferenceTok; }

private:
    CSC::SatelliteStatusT m_oStatus;
    POS::GPSMeasDataC m_oLast;
    bool m_bReference = false;
    unsigned short m_unReferenceTok;
};

}  // namespace FWK
