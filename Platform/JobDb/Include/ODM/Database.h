#pragma once

#include <string>
#include <vector>

#include "ODM/Object.h"
#include "SDI_Position.h"
#include "UTL_RefCounter.h"

namespace ODM {

/** Start and end of the library. */
class OOVarloC {
public:
    static void init();
    /** Ends the transactions and closes the databases that are still open. */
    static void cleanUp();
};

/** The record of a job or codelist. */
class DbJobC : public DbObjectC {
    ODM_OBJECT(Job)

    enum KindT { JK_Job = 0, JK_Codelist = 1 };
    enum SubKindT { JSK_Ordinary = 0, JSK_Dtm = 7 };
    enum AveragingModeEnumT { AM_Limits = 0, AM_AbsoluteDifferences = 1, AM_None = 2 };

    ODM_FIELD(StringC, Name, {})
    ODM_FIELD(StringC, Creator, {})
    ODM_FIELD(StringC, FieldParty, {})
    ODM_FIELD(StringC, Client, {})
    ODM_FIELD(StringC, Comment, {})
    ODM_FIELD(StringC, Street, {})
    ODM_FIELD(StringC, CodelistName, {})
    ODM_FIELD(unsigned long, CodelistManagerTemplateId, 0)
    /** The empty files that mark the database as a job or codelist follow the
     * kind when the database closes. */
    ODM_FIELD(KindT, Kind, JK_Job)
    ODM_FIELD(SubKindT, SubKind, JSK_Ordinary)
    ODM_FIELD(double, CreationTime, 0)
    ODM_FIELD(unsigned long, CodeDescriptorSorting, 0)
    /** Hours. */
    ODM_FIELD(float, TimeZone, 0)
    ODM_FIELD(long, LeapSeconds, 0)
    ODM_FIELD(AveragingModeEnumT, AveragingMode, AM_Limits)
    ODM_FIELD(float, AvgLimitPos, 0)
    ODM_FIELD(float, AvgLimitHgt, 0)
    ODM_FIELD(float, AbsDiffLimitEasting, 0)
    ODM_FIELD(float, AbsDiffLimitNorthing, 0)
    ODM_FIELD(float, AbsDiffLimitHeight, 0)
    ODM_FIELD(float, AbsDiffLimitCartesian_X, 0)
    ODM_FIELD(float, AbsDiffLimitCartesian_Y, 0)
    ODM_FIELD(float, AbsDiffLimitCartesian_Z, 0)
    ODM_BITS(unsigned char, DatumForAveraging)
    ODM_BITS(unsigned long, StatusFlag)
    ODM_FIELD(SDI::RectangleC, InitialRectangleLocal, {})
    ODM_FIELD(SDI::RectangleC, InitialRectangleLocal2, {})
    ODM_FIELD(SDI::RectangleC, InitialRectangleWGS84, {})

    /** Copies codes with their attributes. A code id that the target has for the same use stays as it is, but
     * is filled in when it came with a point as a bare name. Groups are copied unless their name is there. */
    static void ImportCodeDescriptors(const DbDatabaseC* source, DbDatabaseC* target, unsigned long& imported,
                                      unsigned long& notImported);
    /** The target's code with the code id and intended use of the source, which is copied when there is none,
     * and fills in a bare name. Needs a transaction. */
    static DbCodeDescriptorC* ImportCodeDescriptor(const DbCodeDescriptorC& source, DbDatabaseC* target);
};

/** What a list shows of a database without opening it. */
class DbDatabaseInfoC {
public:
    void Clear() { *this = DbDatabaseInfoC(); }

    /** Made by a newer edition: such a database is listed, but not opened. */
    bool GetVersionFailureFlag() const { return m_bNewer; }
    /** Damaged, or no job database. */
    bool GetSemanticFailureFlag() const { return m_bDamaged; }

    /** The file name without its extension. */
    UTL_FIELD(std::string, DatabaseName, {})
    UTL_FIELD(StringC, JobName, {})
    UTL_FIELD(DbJobC::KindT, Kind, DbJobC::JK_Job)
    UTL_FIELD(DbJobC::SubKindT, SubKind, DbJobC::JSK_Ordinary)
    /** 0: not known. */
    UTL_FIELD(double, CreationTime, 0)
    UTL_FIELD(StringC, Creator, {})
    UTL_FIELD(StringC, FieldParty, {})
    UTL_FIELD(StringC, Comment, {})

private:
    friend class DbConnectionC;

    bool m_bNewer = false;
    bool m_bDamaged = false;
};

/** A directory with databases. */
class DbConnectionC {
public:
    /** True for "Talvex_Varlo4", the only storage type there is. */
    bool SelectStorageType(const std::string& name);
    /** Instrument path; a missing directory is made. */
    void Connect(const std::string& directory);
    void Disconnect();
    bool IsConnected() const { return m_bConnected; }
    /** The directory as Connect was given it. */
    const std::string& GetAddress() const { return m_sAddress; }

    /** Finds the databases of the directory anew each time. Damaged ones, and those of a newer
     * edition, are listed with their flag. */
    bool GetFirstDatabaseInfo(DbDatabaseInfoC& info, bool = false);
    bool GetNextDatabaseInfo(DbDatabaseInfoC& info);
    void forceDatabaseInfoRefresh(bool = true) {}

    /** File name of the database of coordinate systems. */
    static const char* GetGlobalTrafoSetName();
    /** Turns the text into a database name that the directory does not have yet. */
    void ProduceUniqueDatabaseName(char (&name)[256]) const;

    /** Makes an empty job with the name, kind and sub-kind of the info. */
    void CreateDatabase(const DbDatabaseInfoC& info);
    /** Throws while the database is open. */
    void RemoveDatabase(const DbDatabaseInfoC& info);
    /** Bytes. */
    unsigned long GetSize(const std::string& name) const;
    unsigned long GetSizeOfLocalCodelist(const std::string& name) const;
    /** Copies code groups, codes and their attributes as ImportCodeDescriptors does. */
    void CopyCodelist(const std::string& targetName, const std::string& targetPath,
                      const std::string& sourceName, const std::string& sourcePath);
    /** Writes the compacted database of coordinate systems into the directory. */
    void CompactGlobalTrafoSet(const std::string& directory);

private:
    friend class DbDatabaseC;
    friend class DbJobFileEnumeratorC;

    std::string fileOf(const std::string& name) const;

    std::string m_sAddress;
    bool m_bConnected = false;
    /** Host paths of the databases in the directory, as GetFirstDatabaseInfo found them. */
    std::vector<std::string> m_asFiles;
    size_t m_uNext = 0;
};

/** A database that a program opens by its name. Several of these objects may have the same file open; the
 * file closes with the last of them. */
class DbDatabaseC {
public:
    enum AccessStatusT { AS_Closed = 0, AS_Read = 1, AS_Write = 2 };

    DbDatabaseC();
    DbDatabaseC(const DbDatabaseC&) = delete;
    DbDatabaseC& operator=(const DbDatabaseC&) = delete;
    /** Tells the observers registered here that this object goes, and closes the database. */
    ~DbDatabaseC();

    void UseConnection(DbConnectionC* connection) { m_poConnection = connection; }
    DbConnectionC* GetConnection() const { return m_poConnection; }

    /** Throws when the database is missing, damaged or made by a newer edition. Only a missing database of
     * coordinate systems is made, when it is opened for writing. */
    void Open(const std::string& name, int access);
    void Open(const DbDatabaseInfoC& info, int access);
    /** Inside a transaction the file stays open until the transaction ends. */
    void Close();
    int GetAccessStatus() const { return m_iAccess; }

    /** The name by which the database was opened, for a job without extension; null before the first Open. */
    const char* GetDBName() const { return m_sName.empty() ? nullptr : m_sName.c_str(); }
    /** Null while closed, and in the database of coordinate systems. */
    DbJobC* GetJobObject() const;
    /** Bytes. */
    unsigned long GetSize() const;
    /** Bytes that the coordinate system takes, roughly; with an empty reference those of all of them. */
    unsigned long GetSizeOfTransformationSet(const DbTransformationSetRefC& set) const;

    /** False when the observer is registered already. Observers hear of changes
     * while this database is open. */
    bool RegisterObserver(DatabaseObserverI* observer);
    bool DeregisterObserver(DatabaseObserverI* observer);

    /** Texts that last as long as the process and are never stored. */
    StringC GetSpecificParameter(const std::string& name) const;
    void SetSpecificParameter(const std::string& name, const StringC& text);

    void FlushOutWriteBuffersToFiles() {}

private:
    friend class DbObjectC;
    friend class DbExtentBaseC;

    void updateMarkers() const;

    DbConnectionC* m_poConnection = nullptr;
    std::string m_sName;
    int m_iAccess = AS_Closed;
    FileEntryC* m_poFile = nullptr;
    std::vector<DatabaseObserverI*> m_apoObservers;
};

/** A file that belongs to a job. */
class DbFileInfoC {
public:
    UTL_FIELD(std::string, FileName, {})
    UTL_FIELD(unsigned long, Group, 0)
};

/** The files of a job: the database and the empty files beside it that mark it as a job or codelist. */
class DbJobFileEnumeratorC {
public:
    void UseConnection(DbConnectionC* connection) { m_poConnection = connection; }
    /** Mask 1 gives the files of a job, mask 8 none. */
    bool QueryFirstFile(DbFileInfoC& info, const std::string& name, unsigned long mask);
    bool QueryNextFile(DbFileInfoC& info);

private:
    DbConnectionC* m_poConnection = nullptr;
    std::vector<std::string> m_asFiles;
    size_t m_uNext = 0;
};

}  // namespace ODM
