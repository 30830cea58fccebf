#pragma once

namespace RSC {

struct TxtC {
    /** No text. */
    static constexpr unsigned short NIL_TOKEN = 65535;
};

}  // namespace RSC
