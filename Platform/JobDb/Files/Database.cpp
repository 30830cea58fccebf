/*
 * Connects a DbDatabaseC to the store of its file and tells observers when the object goes away.
 * Open finds the host path through the connection, opens the store, checks the job record and only
 * then counts itself as a user; Close undoes this and lets unused stores close. Observers are held
 * twice, in the database object and in the open store, and both lists have to change together. A
 * global list of all DbDatabaseC objects lets a dying observer remove itself everywhere. At the
 * end, an enumerator lists the files that belong to a job.
 */
#include "ODM/Database.h"

#include <algorithm>
#include <filesystem>

#include "Files/HostFile.h"
#include "Files/Markers.h"
#include "ODM/CoordinateSystem.h"
#include "ODM/Transaction.h"
#include "Store/Schema.h"
#include "Store/Store.h"
#include "Store/Transactions.h"

namespace ODM {

namespace {

/** Every DbDatabaseC there is. The list is never destroyed: global observers still use it at the end. */
std::vector<DbDatabaseC*>& databases()
{
    static auto& s_apoDatabases = *new std::vector<DbDatabaseC*>;
    return s_apoDatabases;
}

/** Removes the element once. */
template <class T>
bool removeFrom(std::vector<T>& list, const T& element)
{
    const auto found = std::find(list.begin(), list.end(), element);
    const bool isThere = found != list.end();
    if (isThere)
        list.erase(found);
    return isThere;
}

}  // namespace

void OOVarloC::init() {}

void OOVarloC::cleanUp()
{
    // Transactions end before the stores are closed. The loop relies on End to change what Current
    // returns.
    while (DbTransactionC* transaction = DbTransactionC::Current())
        TransactionsC::End(*transaction, END_LEAVE);
    StoreC::CloseUnused(true);
}

DatabaseObserverI::~DatabaseObserverI()
{
    for (DbDatabaseC* database : databases())
        database->DeregisterObserver(this);
}

DbDatabaseC::DbDatabaseC() { databases().push_back(this); }

DbDatabaseC::~DbDatabaseC()
{
    const DbDatabaseEventC gone(DbDatabaseEventC::EVK_DatabaseGone, DCI_None, nullptr, nullptr);
    // Each observer is taken off the list before it is told, and the list is looked at afresh each
    // time, so an observer may deregister itself or others during the event. The file is still
    // open at this point.
    while (!m_apoObservers.empty()) {
        DatabaseObserverI* observer = m_apoObservers.back();
        DeregisterObserver(observer);
        observer->OnDatabaseEvent(gone);
    }
    Close();
    removeFrom(databases(), this);
}

void DbDatabaseC::Open(const DbDatabaseInfoC& info, int access) { Open(info.GetDatabaseName(), access); }

// The previous file is closed first, so after a failure the object is closed and does not return
// to the old file.
void DbDatabaseC::Open(const std::string& name, int access)
{
    Close();
    if (!m_poConnection)
        throw DbErrorC(DbErrorC::EK_NoDatabase, "no connection");
    // "SITE" and "SITE" with DATABASE_EXTENSION both mean the job "SITE". A name with another
    // extension is kept whole and needs no job record.
    const bool isJob = name.find('.') == std::string::npos || HasExtension(name, DATABASE_EXTENSION);
    const std::string plain = isJob ? std::filesystem::path(name).stem().string() : name;
    const std::string host = m_poConnection->fileOf(plain);
    if (!Exists(host)) {
        // Only a file that is not a job is created on demand, and only for writing; a missing job
        // is an error.
        if (isJob || access != AS_Write)
            throw DbErrorC(DbErrorC::EK_NoDatabase, "no such database: " + name);
        CreateSchema(host, nullptr);
    }
    StoreC& store = StoreC::Open(host);
    try {
        if (isJob && !store.file().find(ClassOf<DbJobC>(), JOB_ID))
            throw DbErrorC(DbErrorC::EK_Damaged, "no job record: " + name);
    } catch (const DbErrorC&) {
        // The store has no user from this call yet, so CloseUnused can close it again before the
        // error goes on.
        StoreC::CloseUnused();
        throw;
    }
    store.addUser();
    store.observers.insert(store.observers.end(), m_apoObservers.begin(), m_apoObservers.end());
    m_poFile = &store.file();
    m_sName = plain;
    m_iAccess = access;
}

void DbDatabaseC::Close()
{
    StoreC* store = m_poFile ? m_poFile->store() : nullptr;
    // This must come before m_poFile is cleared, since the job's kind is read through it.
    if (m_iAccess == AS_Write)
        updateMarkers();
    m_iAccess = AS_Closed;
    m_poFile = nullptr;
    if (!store)
        return;
    for (DatabaseObserverI* observer : m_apoObservers)
        removeFrom(store->observers, observer);
    store->removeUser();
    StoreC::CloseUnused();
}

// A file without a job record gives a null job, and its markers are left alone.
void DbDatabaseC::updateMarkers() const
{
    try {
        if (const DbJobC* job = GetJobObject())
            WriteMarkers(m_poFile->store()->path(), job->GetKind());
    } catch (const DbErrorC&) {
        // A job that cannot be read any more keeps the markers it has.
    }
}

DbJobC* DbDatabaseC::GetJobObject() const
{
    return m_poFile ? static_cast<DbJobC*>(m_poFile->find(ClassOf<DbJobC>(), JOB_ID)) : nullptr;
}

unsigned long DbDatabaseC::GetSize() const
{
    return m_poFile && m_poFile->store() ? SizeOf(m_poFile->store()->path()) : 0;
}

// Estimates the size from the number of records. Without a set, the records of all the kinds
// listed here count. Otherwise a set with a stored ellipsoid and projection and one transformation
// of 4 point pairs gives 1 + 2 + (1 + 4) = 8 records.
unsigned long DbDatabaseC::GetSizeOfTransformationSet(const DbTransformationSetRefC& set) const
{
    if (!set.Ptr())
        return BYTES_OF_RECORD *
               (DbTransformationSetExtentC(this).Cardinality() + DbEllipsoidExtentC(this).Cardinality() +
                DbProjectionExtentC(this).Cardinality() + DbTransformationExtentC(this).Cardinality() +
                DbGeoidModelExtentC(this).Cardinality() + DbCSCSModelExtentC(this).Cardinality() +
                DbControlPointPairExtentC(this).Cardinality());
    unsigned long records = 1;
    for (const DbRefAnyC& part : {DbRefAnyC(set->GetReferenceEllipsoid()), DbRefAnyC(set->GetProjection()),
                                  DbRefAnyC(set->GetGeoidModel()), DbRefAnyC(set->GetCSCSModel())})
        records += part.IsInDB();
    for (const DbTransformationRefC& part :
         {set->GetDatumTransformation(), set->GetProjectedTransformation(), set->GetLocalTransformation()})
        if (part.Ptr())
            records += 1 + part->GetControlPointPairSet()->Count();
    return BYTES_OF_RECORD * records;
}

// Refuses null and an observer that is already there. With no file open, the observer waits in the
// own list until Open copies it to the store.
bool DbDatabaseC::RegisterObserver(DatabaseObserverI* observer)
{
    if (!observer || std::count(m_apoObservers.begin(), m_apoObservers.end(), observer))
        return false;
    m_apoObservers.push_back(observer);
    if (m_poFile && m_poFile->store())
        m_poFile->store()->observers.push_back(observer);
    return true;
}

bool DbDatabaseC::DeregisterObserver(DatabaseObserverI* observer)
{
    const bool isKnown = removeFrom(m_apoObservers, observer);
    if (isKnown && m_poFile && m_poFile->store())
        removeFrom(m_poFile->store()->observers, observer);
    return isKnown;
}

StringC DbDatabaseC::GetSpecificParameter(const std::string& name) const
{
    return m_poFile ? m_poFile->parameters[name] : StringC();
}

// The value belongs to the open file object, not to this database object. Without an open file it
// is dropped.
void DbDatabaseC::SetSpecificParameter(const std::string& name, const StringC& text)
{
    if (m_poFile)
        m_poFile->parameters[name] = text;
}

// Starts a new listing with the database file first and its markers after it. Only the lowest bit
// of the mask matters: 3 lists the files, 2 finds nothing and returns false. Markers are listed
// even when the database file is missing.
bool DbJobFileEnumeratorC::QueryFirstFile(DbFileInfoC& info, const std::string& name, unsigned long mask)
{
    constexpr unsigned long JOB_FILES = 1;
    m_asFiles.clear();
    m_uNext = 0;
    if (m_poConnection && mask & JOB_FILES) {
        const std::string host = m_poConnection->fileOf(name);
        if (Exists(host))
            m_asFiles.push_back(host);
        for (const std::string& marker : MarkersOf(host))
            m_asFiles.push_back(marker);
    }
    return QueryNextFile(info);
}

bool DbJobFileEnumeratorC::QueryNextFile(DbFileInfoC& info)
{
    if (m_uNext >= m_asFiles.size())
        return false;
    // Only the file name is given out, without its directory.
    info.SetFileName(std::filesystem::path(m_asFiles[m_uNext++]).filename());
    info.SetGroup(1);
    return true;
}

}  // namespace ODM
