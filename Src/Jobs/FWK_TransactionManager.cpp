/*
 * Runs database work in a transaction of its own or inside the one that is already active. Write
 * and Read differ in the mode they pass to run, which begins, works and commits, or aborts and
 * reports a database error. A joined scope sets a checkpoint instead of committing and throws its
 * error on, so the outermost scope decides how the transaction ends.
 */
#include "Jobs/FWK_TransactionManager.h"

#include "Framework/FWK_MessageIds.h"
#include "Framework/FWK_MessageInfo.h"
#include "Jobs/DatabaseErrors.h"

namespace FWK {

bool TransactionManagerC::Write(const std::function<void()>& work, bool show)
{
    return run(work, true, show);
}

bool TransactionManagerC::Read(const std::function<void()>& work, bool show)
{
    return run(work, false, show);
}

bool TransactionManagerC::run(const std::function<void()>& work, bool write, bool show)
{
    TransactionManagerC transaction;
    try {
        transaction.Begin(write, !write);
        work();
        transaction.Commit();
        return true;
    } catch (const ODM::DbErrorC& error) {
        transaction.Abort();
        transaction.HandleError(error, show);
        return false;
    } catch (...) {
        // Without Abort, the steps of joined scopes would stay: they are marked as done already.
        transaction.Abort();
        throw;
    }
}

void TransactionManagerC::Begin(bool write, bool read)
{
    const auto* current = Current();
    m_bJoined = current && current->Is_active();
    if (!m_bJoined)
        m_oOwn.Begin(write, read);
}

void TransactionManagerC::Commit()
{
    if (m_oOwn.Is_active())
        m_oOwn.Commit();
    else
        Checkpoint();
    m_bJoined = false;
}

void TransactionManagerC::Abort()
{
    // A joined scope has nothing of its own to undo. It stays marked as joined, which HandleError
    // needs to see afterwards.
    if (m_oOwn.Is_active()) {
        m_oOwn.Abort();
        m_bJoined = false;
    }
}

void TransactionManagerC::Checkpoint()
{
    if (auto* current = Current())
        current->Checkpoint();
}

void TransactionManagerC::HandleError(const ODM::DbErrorC& error, bool show)
{
    if (!m_bJoined) {
        HandleErrorTransaction(error, 0, show);
        return;
    }
    // Whatever show says, an inner scope reports no more than lack of memory. The outer scope gets
    // the same error, aborts and reports it.
    HandleErrorTransaction(error, 0, false);
    throw ODM::DbErrorC(error);
}

void TransactionManagerC::HandleErrorTransaction(const ODM::DbErrorC& error, unsigned long, bool show)
{
    if (error.GetKind() == ODM::DbErrorC::EK_OutOfMemory)
        ShowMessageBox(MsgInfoC::eMsgTypeWarning, MSG_OUT_OF_MEMORY, MsgInfoC(L"out of memory"));
    else if (show)
        ShowMessageBox(MsgInfoC::eMsgTypeInfo, MSG_OTHER, DBErrorMsgInfoC(error));
}

}  // namespace FWK
