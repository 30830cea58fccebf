#pragma once

#include "CSC_Satellites.h"
#include "GUI_Model.h"

namespace FWK {

/** The satellites as the receiver saw them last. Systems are numbered 0 GPS, 1 GLONASS, 2 Galileo, 4 Compass.
 */
class GPSSatModelC : public GUI::ModelC {
public:
    GPSSatModelC();

    /** Reads the satellites from the receiver. False when it does not answer: then the model stays as it
     * was. */
    bool Load();

    /** The elevation in radians below which satellites are not tracked. The result is always 0. */
    virtual long GetMinSatElev(double& angle) const;

    /** Counts the satellites above this elevation, and those in use. RC_NOTOK for an unknown system. */
    virtual long GetSatInfo(std::uint8_t system, std::uint8_t& visible, std::uint8_t& used) const;

    const CSC::SatelliteStatusT& GetStatus() const { return m_oStatus; }

    /** True when the last position was computed with this signal of the satellite. */
    bool IsUsed(std::uint8_t system, std::uint8_t signal, int satellite) const;

    /** True when the receiver takes in corrections: then the satellites of the reference station can be
     * shown. */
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
