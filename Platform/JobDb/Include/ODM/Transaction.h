#pragma once

#include <stdexcept>
#include <string>

#include "ODM/Fwd.h"

namespace ODM {

/** What the job database throws. The text is for the developer log and the error box. */
class DbErrorC : public std::runtime_error {
public:
    enum KindT : long {
        EK_OutOfMemory = 10001,
        EK_DeviceFull = 10002,
        /** A change outside a transaction, or no object behind a reference. */
        EK_NoObject = 20001,
        EK_PointIdExists = 20002,
        /** An iterator was stepped without an entry. */
        EK_NoEntry = 20010,
        EK_NoDatabase = 30001,
        EK_NewerVersion = 30002,
        /** No job database, or a damaged one. */
        EK_Damaged = 30003,
        EK_StillOpen = 30004,
        /** Any other error of the storage, with its text. */
        EK_Storage = 40001,
        /** A coordinate system still refers to the record. */
        EK_InUse = 40005
    };

    DbErrorC(KindT kind, const std::string& text) : std::runtime_error(text), m_eKind(kind) {}

    long GetKind() const { return m_eKind; }
    const char* GetErrorString() const { return what(); }

private:
    KindT m_eKind;
};

/**
 * One unit of work over all open databases. A transaction begun while another is current nests in it.
 * What stays:
 *
 *   end                             up to the last Checkpoint   after it
 *   Commit                          stays                       stays
 *   destroyed while active          stays                       gone
 *   Abort of a reader               stays                       gone
 *   Abort of a writer               gone                        gone
 *
 * What an inner transaction keeps counts as checkpointed in the outer one, and is durable only when the
 * outermost transaction has ended. A writer that catches a DbErrorC calls Abort.
 */
class DbTransactionC {
public:
    DbTransactionC() = default;
    DbTransactionC(const DbTransactionC&) = delete;
    DbTransactionC& operator=(const DbTransactionC&) = delete;
    ~DbTransactionC();

    /** (false, true) begins a reader, in which writers may nest; every other pair begins a writer. */
    void Begin(bool write, bool read);
    /** Throws when the work cannot be stored; the transaction is then still active. */
    void Commit();
    void Abort();
    /** Writes the changes so far and remembers this state; the table above says when it stays. */
    void Checkpoint();
    bool Is_active() const { return m_bActive; }

    /** The innermost active transaction, or null. */
    static DbTransactionC* Current();

private:
    friend class TransactionsC;

    bool m_bActive = false;
    bool m_bReader = false;
};

enum DomainClassIDEnumT { DCI_None = 0, DCI_TechnicalPoint = 2, DCI_Feature = 19 };

/** One change of a technical point or feature. The objects in it exist only while the observer is called. */
class DbDatabaseEventC {
public:
    enum EventKindT { EVK_Created = 1, EVK_Changed = 2, EVK_Deleted = 3, EVK_DatabaseGone = 4 };

    DbDatabaseEventC(EventKindT kind, DomainClassIDEnumT classId, const DbObjectC* now,
                     const DbObjectC* former)
        : m_eKind(kind), m_eClassId(classId), m_poNow(now), m_poFormer(former)
    {
    }

    EventKindT GetEventKind() const { return m_eKind; }
    DomainClassIDEnumT GetClassId() const { return m_eClassId; }
    /** The state now; null for a deleted object. */
    const DbObjectC* GetObjectA() const { return m_poNow; }
    /** The state before the transaction; null for a created object. */
    const DbObjectC* GetOriginalObject() const { return m_poFormer; }

private:
    EventKindT m_eKind;
    DomainClassIDEnumT m_eClassId;
    const DbObjectC* m_poNow;
    const DbObjectC* m_poFormer;
};

/**
 * Hears of changed points and features: of each once, after the outermost transaction has ended, so that the
 * observer may read, draw and begin transactions. An observer that is destroyed deregisters itself.
 */
class DatabaseObserverI {
public:
    DatabaseObserverI() = default;
    DatabaseObserverI(const DatabaseObserverI&) {}
    DatabaseObserverI& operator=(const DatabaseObserverI&) { return *this; }
    virtual ~DatabaseObserverI();

    virtual void OnDatabaseEvent(const DbDatabaseEventC& event) = 0;
};

}  // namespace ODM
