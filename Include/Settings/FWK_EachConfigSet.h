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

/** For records that configuration sets name. Visits the stored sets, the values to which the user default set
 * goes back, and what open pages make of a set. What the visitor changes there is stored with them, all in
 * one step; when a record has to change in the same step, CCF::TogetherC holds both together. */
void ForEachConfigSet(const std::function<void(const CCF::ConfigSetProxyPtrT& set)>& visit);

using ConfigSetTestT = std::function<bool(const CCF::ConfigSetProxyPtrT& set)>;

/** The name of a set that passes; empty when none does. */
StringC FindConfigSet(const ConfigSetTestT& passes);
/** Asks whether to delete a record. When a set uses it, the question says which. */
bool MayDelete(const StringC& name, const ConfigSetTestT& uses);

}  // namespace FWK
