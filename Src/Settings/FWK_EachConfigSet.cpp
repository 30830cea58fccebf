/*
 * Runs a function over the configuration sets, both the stored ones and those open in an editor,
 * and builds searches and the question before a deletion on that. MayDelete calls FindConfigSet,
 * which calls ForEachConfigSet. Stored sets are loaded, visited and stored again one at a time.
 */
#include "Settings/FWK_EachConfigSet.h"

#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_Messages.h"

#include "CCF_Configurator.h"
#include "CCF_Storing.h"
#include "CMN_Accessor.h"
#include "CPI_Results.h"
#include "GUI_Application.h"
#include "Tokens/Settings.h"
#include "UTL_Log.h"

namespace FWK {

namespace {

constexpr int USER_SETS = 2;
constexpr int WITH_USER_DEFAULTS = 3;

CCF::ConfigSetListC ListOf(int kind)
{
    CCF::ConfigSetListC sets;
    if (const auto* configurator = CMN::CommonSystemAccessorC::getCommonConfigurator())
        configurator->getConfigSetList(sets, kind);
    return sets;
}

}  // namespace

CCF::ConfigSetListC StoredConfigSets() { return ListOf(USER_SETS); }

// Any failing step, from a missing configurator to a failed load, gives a null proxy, which
// callers have to test.
CCF::ConfigSetProxyPtrT LoadConfigSet(const CCF::InfoConfigC& info)
{
    auto* const configurator = CMN::CommonSystemAccessorC::getCommonConfigurator();
    CCF::ConfigSetProxyPtrT set;
    const bool loaded =
        configurator && configurator->createConfigSetProxy(set) == RC_OK && set->load(info) == RC_OK;
    return loaded ? set : CCF::ConfigSetProxyPtrT();
}

void ForEachConfigSet(const std::function<void(const CCF::ConfigSetProxyPtrT& set)>& visit)
{
    const CCF::TogetherC together;
    for (const CCF::InfoConfigC& info : ListOf(WITH_USER_DEFAULTS)) {
        const CCF::ConfigSetProxyPtrT stored = LoadConfigSet(info);
        // A set that cannot be loaded is skipped, and the others are still visited.
        if (UTL_CHECK(!stored.isNull())) {
            visit(stored);
            UTL_CHECK(CMN::CommonSystemAccessorC::getCommonConfigurator()->storeConfigSet(stored) == RC_OK);
        }
    }
    for (const unsigned long command : {CMD_CONFIG_SETS, CMD_CONFIG_WIZARD}) {
        const auto* const editor =
            dynamic_cast<const ConfigSetEditorI*>(GUI::AppMgntC::GetApplication(command));
        // Sets under edit are visited but not stored here; an application that is not running as a
        // ConfigSetEditorI is passed over.
        if (const auto edited = editor ? editor->GetEditedSet() : CCF::ConfigSetProxyPtrT())
            visit(edited);
    }
}

// The test must not change the set, since ForEachConfigSet stores it afterwards. The visit does
// not stop at a match: the last matching set gives the name, and no match gives an empty one.
StringC FindConfigSet(const ConfigSetTestT& passes)
{
    StringC name;
    ForEachConfigSet([&](const CCF::ConfigSetProxyPtrT& set) {
        CCF::InfoConfigC info;
        if (passes(set) && info.get(set) == RC_OK)
            name = info.m_szConfigName;
    });
    return name;
}

// An empty user name means that no set uses the item, and the plain question is enough. Otherwise
// the question names the set and the item.
bool MayDelete(const StringC& name, const ConfigSetTestT& uses)
{
    using BoxT = GUI::MessageDialogC;
    const StringC user = FindConfigSet(uses);
    const MsgDefC question =
        user.IsEmpty()
            ? MsgDefC(MSG_DELETE, 0, name)
            : MsgDefC(BoxT::MT_QUESTION, 0, StringC().Format(StringC(0, DELETE_USED_TOK), user, name),
                      BoxT::MR_YES | BoxT::MR_NO);
    return ShowMessage(question) == BoxT::MR_YES;
}

}  // namespace FWK
