#pragma once

namespace FWK {

/** For services, while nobody works with coordinate systems: their databases give back unused room. */
class CompactHelperC {
public:
    /** False when one of them stayed as it was. */
    static bool CompactGlobalTrafoSet();
};

}  // namespace FWK
