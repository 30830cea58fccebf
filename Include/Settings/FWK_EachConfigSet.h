#pragma once

#include "CCF_ConfigSets.h"

#include <functional>

namespace FWK {

/** Of the user, in order of their creation. */
CCF::ConfigSetListC StoredConfigSets();
/** A working copy; null when the set is gone. */
CCF::ConfigSetProxyPtrT LoadConfigSet(const CCF::InfoConfigC& info);

/** An application whose pages edit a set. */
class ConfigSetEditorI {
public:
    virtual ~ConfigSetEditorI() = default;
    /** What they have made of it; null while none is open. */
    virtual CCF::ConfigSetProxyPtrT GetEditedSet() const = 0;
};

/** For records that configuration sets name. Visits the stored sets, and what open pages make of one of them;
 * what the visitor changes there is stored with them. */
void ForEachConfigSet(const std::function<void(const CCF::ConfigSetProxyPtrT& set)>& visit);

}  // namespace FWK
