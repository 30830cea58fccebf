#pragma once

#include <map>

#include "GUI_StandardDialog.h"

namespace GUI {

/** What a layout of an assembly dialog shows, from top to bottom. */
class DlgLayoutDefC {
public:
    /** Without keepFunctionKeys, activating the layout removes the function keys that the dialog had before.
     */
    explicit DlgLayoutDefC(short id, bool keepFunctionKeys = true) : m_nId(id), m_bKeepKeys(keepFunctionKeys)
    {
    }

    bool AddCtrl(const StringC& name);
    bool AddEmptyLine();
    bool AddEmptyLineHalf();

    struct EntryT {
        /** Empty for an empty line. */
        StringC name;
        short height = 0;
    };
    short id() const { return m_nId; }
    bool keepsFunctionKeys() const { return m_bKeepKeys; }
    const std::vector<EntryT>& entries() const { return m_vEntries; }

private:
    short m_nId;
    bool m_bKeepKeys;
    std::vector<EntryT> m_vEntries;
};

/** Shows one of several layouts of lines from a pool. The pool owns the lines; those not shown keep their
 * value. */
class AssemblyDialogC : public StandardDialogC {
public:
    ~AssemblyDialogC() override;

    /** False when the name is taken. */
    bool AddCtrlToPool(WidgetC* line, const StringC& name);
    /** Hands the line back undeleted, null if none. */
    WidgetC* RemoveCtrlFromPool(const StringC& name);
    WidgetC* GetCtrlFromPool(const StringC& name) const;

    /** A layout of the same id is replaced. */
    bool AddLayout(const DlgLayoutDefC& layout);
    /** False for an unknown id. Names that are not in the pool are left out. */
    bool ActivateLayout(short id);

private:
    struct PooledT {
        WidgetC* line;
        /** Owns the line while it is not shown; empty while the page has it. */
        std::unique_ptr<WidgetC> kept;
    };
    std::map<StringC, PooledT> m_mPool;
    std::map<short, DlgLayoutDefC> m_mLayouts;
};

}  // namespace GUI
