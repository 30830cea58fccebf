/*
 * Keeps one stack of nested transactions for all open files and passes each beginning, checkpoint
 * and end on to the changes of every store. The outermost transaction takes the read lock when it
 * begins and finishes the changes when it ends; an inner one only leaves its level. On a commit
 * the rows are written before the stack changes, so an error there leaves the transaction active
 * and it can still be aborted. Observers hear of the changes last, when the stack is empty again.
 */
#include "Store/Transactions.h"

#include <algorithm>

#include "Store/Store.h"
#include "UTL_Log.h"

namespace ODM {

std::vector<DbTransactionC*> TransactionsC::s_apoStack;

void TransactionsC::Begin(DbTransactionC& transaction)
{
    // Inner transactions find the files locked already.
    if (s_apoStack.empty())
        for (const auto& store : StoreC::Opened())
            store->beginReading();
    s_apoStack.push_back(&transaction);
    transaction.m_bActive = true;
}

void TransactionsC::Checkpoint()
{
    for (const auto& store : StoreC::Opened())
        store->changes().checkpoint(Depth());
}

// The transaction must be on the stack. If the first of three ends, the third and then the second
// end with END_LEAVE, and only then does the first end as asked.
void TransactionsC::End(DbTransactionC& transaction, EndT end)
{
    // Transactions that were begun later and left open end with the one around them.
    while (Current() != &transaction)
        End(*Current(), END_LEAVE);
    if (Depth() > 1)
        EndInner(end);
    else
        EndOutermost(end);
}

void TransactionsC::EndInner(EndT end)
{
    if (end == END_COMMIT)
        for (const auto& store : StoreC::Opened())
            store->changes().flush();
    // Called before the pop, so Depth() is still the level of the transaction that ends, 2 for the
    // first inner one.
    for (const auto& store : StoreC::Opened())
        store->changes().leave(Depth(), end);
    s_apoStack.back()->m_bActive = false;
    s_apoStack.pop_back();
}

void TransactionsC::EndOutermost(EndT end)
{
    // All rows are written first, so that an error comes before the first file is committed.
    if (end == END_COMMIT)
        for (const auto& store : StoreC::Opened())
            store->changes().flush();
    for (const auto& store : StoreC::Opened()) {
        store->endReading();
        store->changes().finish(end);
    }
    s_apoStack.back()->m_bActive = false;
    s_apoStack.pop_back();

    // Kept by FileEntryC because CloseUnused may remove stores; file->store() is asked before each
    // event, and events of a closed file are dropped.
    std::vector<std::pair<FileEntryC*, std::vector<EventC>>> events;
    for (const auto& store : StoreC::Opened()) {
        events.emplace_back(&store->file(), store->changes().takeEvents());
        store->file().sweep();
    }
    // Has an effect only because the stack is empty by now.
    StoreC::CloseUnused();
    for (const auto& [file, changed] : events)
        for (const EventC& event : changed)
            if (file->store())
                file->store()->tell(event);
}

DbTransactionC::~DbTransactionC()
{
    if (!m_bActive)
        return;
    // An exception that left the destructor would end the process, so the error is logged and the
    // changes are taken back instead.
    try {
        TransactionsC::End(*this, END_LEAVE);
    } catch (const DbErrorC& error) {
        UTL::LogManagementC::Log(__FILE__, __LINE__, UTL::LOG_FAILED_CHECK, "checkpointed work is lost: %s",
                                 error.GetErrorString());
        TransactionsC::End(*this, END_ABORT);
    }
}

void DbTransactionC::Begin(bool write, bool read)
{
    if (m_bActive)
        return;
    // Only Begin(false, true) makes a reader. Its Abort ends with END_LEAVE and takes nothing
    // back.
    m_bReader = !write && read;
    TransactionsC::Begin(*this);
}

void DbTransactionC::Commit()
{
    if (m_bActive)
        TransactionsC::End(*this, END_COMMIT);
}

void DbTransactionC::Abort()
{
    if (m_bActive)
        TransactionsC::End(*this, m_bReader ? END_LEAVE : END_ABORT);
}

void DbTransactionC::Checkpoint()
{
    if (m_bActive)
        TransactionsC::Checkpoint();
}

DbTransactionC* DbTransactionC::Current() { return TransactionsC::Current(); }

}  // namespace ODM
