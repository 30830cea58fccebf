#pragma once

#include "CCF_ConfigSets.h"

#include <functional>

namespace FWK {

/** The configuration sets of the user, in order of their creation. */
CCF::ConfigSetListC StoredConfigSets();
/** A working copy of the set; null when the set is gone. */
CCF::ConfigSetProxyPtrT LoadConfigSet(const CCF::InfoConfigC& info);

/** An application whose pages edit a set. */
class ConfigSetEditorI {
public:
    virtual ~ConfigSetEditorI() = default;
    /** The working copy with what the pages have changed so far; null while no set is edited. */
    virtual CCF::ConfigSetProxyPtrT GetEditedSet() const = 0;
};

/** For a record that configuration sets name, such as an antenna that is renamed or deleted. Calls `visit`
 * for each stored set, for the values to which the user default set goes back, and for the working copies of
 * open pages. What `visit` changes in stored sets is written in one step. When the record has to change in
 * the same step, hold a CCF::TogetherC around both. */
void ForEachConfigSet(const std::function<void(const CCF::ConfigSetProxyPtrT& set)>& visit);

using ConfigSetTestT = std::function<bool(const CCF::ConfigSetProxyPtrT& set)>;

/** The name of a set that passes the test; empty when none does. */
StringC FindConfigSet(const ConfigSetTestT& passes);
/** Asks whether to delete a record. When a set uses it, the question says which. */
bool MayDelete(const StringC& name, const ConfigSetTestT& uses);

}  // namespace FWK
