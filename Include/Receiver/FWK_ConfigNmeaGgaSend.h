#pragma once

#include "Settings/FWK_ConfigController.h"
#include "Settings/FWK_RealTimeModel.h"

#include "SDI_Position.h"

#include <optional>

namespace FWK {

/** Which position the rover sends to a network of reference stations. */
class ConfigNmeaGgaSendModelC : public RoverInputModelC {
public:
    enum GgaPosTypeT { GGA_OWN = 0, GGA_JOB_POINT = 1, GGA_FIXED = 2, GGA_NONE = 3 };

    /** A set without a choice of its own gets the one that the network needs. */
    bool LoadConfigData() override;
    bool StoreConfigData() override;

    GgaPosTypeT GetGgaPosType() const { return m_eType; }
    void SetGgaPosType(GgaPosTypeT type);

    /** The network that the user is about to choose; without it that of the set counts. */
    UTL_FIELD(std::optional<std::uint8_t>, ChosenNetwork, {})
    /** The id of a point in the measurement job. */
    UTL_FIELD(StringC, PointId, {})

    /** WGS84 latitude, longitude and ellipsoidal height; empty when none is stored. */
    SDI::PositionC GetGgaPosition() const;
    void SetGgaPosition(const SDI::PositionC& position);

private:
    GgaPosTypeT m_eType = GGA_NONE;
};

class ConfigNmeaGgaSendControllerC : public ConfigModelPageC<ConfigNmeaGgaSendModelC> {
public:
    /** The model of the real-time mode page gets what is stored here; null when the page stands alone. */
    explicit ConfigNmeaGgaSendControllerC(ConfigRealTimeModeModelC* mode = nullptr,
                                          std::optional<std::uint8_t> network = {});

    bool Accept() override;

protected:
    bool StoreConfigData() override;

private:
    UTL::RefPtrC<ConfigRealTimeModeModelC> m_spMode;
};

}  // namespace FWK
