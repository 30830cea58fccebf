#pragma once

#include "ODM/Transaction.h"

#include <functional>

namespace FWK {

/**
 * A transaction of the job databases for as long as the scope lives. Begun while another one is active it
 * joins that one: then Commit only marks the work as done so far, Abort does nothing, and errors go on to the
 * owner of the outer transaction.
 */
class TransactionManagerC {
public:
    TransactionManagerC() = default;
    TransactionManagerC(const TransactionManagerC&) = delete;
    TransactionManagerC& operator=(const TransactionManagerC&) = delete;
    virtual ~TransactionManagerC() = default;

    /**
     * Does the work in a transaction, all of it or nothing. False after an error of the database; with show
     * the user has been told.
     */
    static bool Write(const std::function<void()>& work, bool show = true);
    static bool Read(const std::function<void()>& work, bool show = true);

    /** (true, false) writes, (false, true) reads. */
    void Begin(bool write, bool read);
    void BeginRead() { Begin(false, true); }
    /** False in a joined scope. */
    bool Is_active() const { return m_oOwn.Is_active(); }
    void Commit();
    void Abort();
    void Checkpoint();

    /** Null when there is none. */
    static ODM::DbTransactionC* Current() { return ODM::DbTransactionC::Current(); }

    /** Tells the user of the error; a joined scope throws it on instead. Writers call Abort before. */
    void HandleError(const ODM::DbErrorC& error, bool show);
    static void HandleErrorTransaction(const ODM::DbErrorC& error, unsigned long, bool show);

private:
    static bool run(const std::function<void()>& work, bool write, bool show);

    ODM::DbTransactionC m_oOwn;
    bool m_bJoined = false;
};

}  // namespace FWK
