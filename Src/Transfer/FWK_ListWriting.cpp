/*
 * Runs a long piece of writing step by step and commits it in batches, so that a database error
 * undoes only the steps since the last commit. Run opens the transaction and calls the step until
 * it returns nothing or the work is cancelled. Ask relies on that open transaction: it commits it
 * before its box appears and begins a new one afterwards.
 */
#include "Transfer/FWK_ListWriting.h"

#include "GUI_MessageDialog.h"
#include "Tokens/Transfer.h"

namespace FWK {

ListWritingC::ResultT ListWritingC::Run(const std::function<std::optional<double>()>& step,
                                        const std::function<void()>& onStored)
{
    constexpr int AT_ONCE = 10000;
    m_oNow = m_oStored = {};
    try {
        m_oTransaction.Begin(true, false);
        // Counting from 1 puts the first commit after step 10000; from 0 it would come after the
        // very first step.
        for (int steps = 1; const std::optional<double> part = step(); ++steps) {
            if (!m_oWork.GoOn(*part))
                break;
            if (steps % AT_ONCE == 0) {
                store();
                onStored();
                m_oTransaction.Begin(true, false);
            }
        }
        // A cancel ends up here too, so the steps written before it are kept.
        store();
        onStored();
    } catch (const ODM::DbErrorC& error) {
        m_oTransaction.Abort();
        m_oTransaction.HandleError(error, true);
        return WR_Failed;
    }
    return m_oWork.IsCancelled() ? WR_Cancelled : WR_Done;
}

void ListWritingC::store()
{
    m_oTransaction.Commit();
    m_oStored = m_oNow;
}

bool ListWritingC::Ask(unsigned long number, const StringC& text, std::optional<bool>& forAll)
{
    using GUI::MessageDialogC;
    if (forAll)
        return *forAll;
    store();
    MessageDialogC box;
    box.SetMessageTitle(MessageDialogC::MT_QUESTION, number);
    box.SetMessageStr(text);
    box.SetFunctionKey(KEY_F1, CANCEL_TOK);
    box.SetFunctionKey(KEY_F3, YES_ALL_TOK);
    box.SetFunctionKey(KEY_F4, BOX_YES_TOK);
    box.SetFunctionKey(KEY_F5, NO_ALL_TOK);
    box.SetFunctionKey(KEY_F6, BOX_NO_TOK);
    const unsigned long key = box.Execute() - MessageDialogC::OWN_KEY;
    if (key == KEY_F1)
        m_oWork.Cancel();
    const bool agrees = key == KEY_F3 || key == KEY_F4;
    // Only the two keys for all fill forAll; later calls with it then return without a box.
    if (key == KEY_F3 || key == KEY_F5)
        forAll = agrees;
    m_oTransaction.Begin(true, false);
    return agrees;
}

}  // namespace FWK
