#pragma once

#include "CCF_Items.h"
#include "Tokens/Status.h"

namespace FWK {

/** What the user calls the network that makes the corrections; `otherwise` is the text for a single
 * station. */
constexpr unsigned short NetworkTok(std::uint8_t network, unsigned short otherwise)
{
    switch (network) {
    case CCF::SERVICE_VRS:
        return SERVICE_VRS_TOK;
    case CCF::SERVICE_FKP:
        return SERVICE_FKP_TOK;
    case CCF::SERVICE_NEAREST:
        return SERVICE_NEAREST_TOK;
    case CCF::SERVICE_WEAVEI:
        return SERVICE_I_WEAVE_TOK;
    case CCF::SERVICE_WEAVE:
        return SERVICE_WEAVE_TOK;
    default:
        return otherwise;
    }
}

}  // namespace FWK
