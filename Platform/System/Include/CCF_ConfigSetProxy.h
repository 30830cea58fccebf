#pragma once

#include "BSS_SmartPtr.h"

#include <cstdint>
#include <map>
#include <string>
#include <utility>

namespace SIM {
class ConfigSetsC;
}

namespace CCF {

class InfoConfigC;

/** Working copy of one configuration set: items and archive records written through it stay with it until
 * they are stored or the set is activated. A null proxy stands for the active set. */
class CommonConfigSetProxyC : public BSS::UTI::RefCounterC {
public:
    /** Works on the active set. Edits not stored are dropped. */
    long load();
    /** Works on the set of this name; RC_NA when there is none, the proxy is then unchanged. */
    long load(const InfoConfigC& info);

    /** Stores the edits and makes the set the active one. The argument is always 2, the user's sets. */
    long activate(int kind);
    /** Ends the editing; edits not stored stay until the configurator stores or discards them. */
    long close(int kind);

    /** Lets the page of the real-time mode be left although its port could not be put into force. */
    bool keepUnaccessiblePort = false;

private:
    friend class SIM::ConfigSetsC;

    struct EditT {
        std::string value;
        std::uint16_t event;
    };
    using EditsT = std::map<std::pair<int, std::string>, EditT>;

    std::int64_t m_lSet = 0;
    EditsT m_aEdits;
};

using ConfigSetProxyPtrT = BSS::UTI::SmartPtrC<CommonConfigSetProxyC>;

}  // namespace CCF
