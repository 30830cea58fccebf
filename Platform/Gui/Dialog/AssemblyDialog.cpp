/*
 * Builds a page from a pool of named controls and from layouts that say which of them appear in
 * which order. The pool has an entry for a control all the time, but owns it through "kept" only
 * while it is not in the dialog. ActivateLayout() passes the ownership back and forth.
 */
#include "GUI_AssemblyDialog.h"

namespace GUI {

bool DlgLayoutDefC::AddCtrl(const StringC& name)
{
    // ActivateLayout() takes an entry without a name for an empty line, so a control needs a name.
    if (name.IsEmpty())
        return false;
    m_vEntries.push_back({name});
    return true;
}

bool DlgLayoutDefC::AddEmptyLine()
{
    m_vEntries.push_back({{}, DialogC::GetDefaultCtrlHeight()});
    return true;
}

bool DlgLayoutDefC::AddEmptyLineHalf()
{
    m_vEntries.push_back({{}, static_cast<short>(DialogC::GetDefaultCtrlHeight() / 2)});
    return true;
}

AssemblyDialogC::~AssemblyDialogC() = default;

bool AssemblyDialogC::AddCtrlToPool(WidgetC* line, const StringC& name)
{
    // On false the pool has not taken the control, which still belongs to the caller.
    if (!line || GetCtrlFromPool(name))
        return false;
    m_mPool[name] = {line, std::unique_ptr<WidgetC>(line)};
    return true;
}

WidgetC* AssemblyDialogC::GetCtrlFromPool(const StringC& name) const
{
    const auto pooled = m_mPool.find(name);
    return pooled == m_mPool.end() ? nullptr : pooled->second.line;
}

WidgetC* AssemblyDialogC::RemoveCtrlFromPool(const StringC& name)
{
    const auto pooled = m_mPool.find(name);
    if (pooled == m_mPool.end())
        return nullptr;
    WidgetC* const line = pooled->second.line;
    // A null from release() means that the dialog holds the control, so it has to be taken out
    // there.
    if (!pooled->second.kept.release())
        RemoveCtrl(line);
    m_mPool.erase(pooled);
    return line;
}

bool AssemblyDialogC::AddLayout(const DlgLayoutDefC& layout)
{
    m_mLayouts.insert_or_assign(layout.id(), layout);
    return true;
}

bool AssemblyDialogC::ActivateLayout(short id)
{
    const auto layout = m_mLayouts.find(id);
    if (layout == m_mLayouts.end())
        return false;
    WidgetC* const focus = focused();
    // Pooled controls return to the pool first, so that RemoveAllCtrls() does not touch them.
    for (auto& [name, pooled] : m_mPool)
        if (!pooled.kept && RemoveCtrl(pooled.line))
            pooled.kept.reset(pooled.line);
    RemoveAllCtrls();
    if (!layout->second.keepsFunctionKeys())
        ResetFunctionKeys();
    for (const DlgLayoutDefC::EntryT& entry : layout->second.entries()) {
        if (entry.name.IsEmpty()) {
            InsertEmptyLine(entry.height);
            continue;
        }
        const auto pooled = m_mPool.find(entry.name);
        // A name listed twice gets its control once, as "kept" is null after the first time.
        // Unknown names are skipped.
        if (pooled != m_mPool.end() && pooled->second.kept)
            AddCtrl(pooled->second.kept.release());
    }
    if (focus && IsCtrlAdded(focus))
        setFocusTo(focus);
    return true;
}

}  // namespace GUI
