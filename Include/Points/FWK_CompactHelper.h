#pragma once

namespace FWK {

/** For service programs: takes unused room out of the files of the coordinate systems. Nobody may work with
 * coordinate systems meanwhile. */
class CompactHelperC {
public:
    /** False when one of the files stayed as it was. */
    static bool CompactGlobalTrafoSet();
};

}  // namespace FWK
