#pragma once

#include "Jobs/FWK_AppSystemInfo.h"

#include "GUI_ListDyn.h"
#include "GUI_PlaceIterator.h"

#include <optional>
#include <vector>

namespace FWK {

/**
 * The jobs, terrain models or codelists of a memory device, by name. They are read once, and again with
 * Refresh. Lists of codelists and terrain models begin with an entry for none. The pointers that the list
 * hands out are valid until Refresh, that of GetDBTrfSet only until its next call.
 */
class DatabaseListIteratorC : public GUI::PlaceIteratorC {
public:
    DatabaseListIteratorC(AppSystemInfoC::eDevicesT device, ODM::DbJobC::KindT kind,
                          ODM::DbJobC::SubKindT subKind);

    /** Reads the device again, and stands on the same entry if that is still there. */
    virtual void Refresh();
    /** Counts from the next Refresh on. */
    virtual void SetDevice(AppSystemInfoC::eDevicesT device) { m_eDevice = device; }
    virtual AppSystemInfoC::eDevicesT GetDevice() const { return m_eDevice; }

    bool Search(const StringC& text, bool nearest = false) override;
    /** Finds a job by its database name, as copies share their job name; by the job name when the description
     * has no other. */
    bool Find(const ODM::DbDatabaseInfoC& info);
    const StringC& GetElementStr() override;
    bool IsDeletable() override { return true; }
    /** Deletes the current database; the user is told when it stays. */
    bool Delete() override;

    // The current entry; null, 0 or empty on the one for none.
    ODM::DbDatabaseInfoC* GetDbDatabaseInfo();
    double GetDate();
    unsigned long GetDBSize();
    // These open the database. Null after an error, of which the user was told, and when it cannot be used.
    ODM::DbJobC* GetDbJob();
    ODM::DbTransformationSetC* GetDBTrfSet();
    virtual unsigned short GetNrOfCodes();

    /** A connection to the directory that the list shows; null when the device is not there. */
    std::unique_ptr<ODM::DbConnectionC> GetDbConnection() const;

protected:
    std::size_t GetCount() const override { return m_voEntries.size(); }

private:
    struct EntryT {
        /** What the list shows; for the entry for none that is a word in the language of the screen. */
        StringC GetName() const;

        /** None in the entry for none. */
        std::optional<ODM::DbDatabaseInfoC> info;
        std::optional<ODM::DbJobC> job;
        std::optional<unsigned short> codes;
    };

    bool hasNone() const;
    void read();
    EntryT* current();
    /** Opens the current database for reading; false when that is not possible. */
    template <class Work>
    bool look(unsigned long messageNumber, const Work& work);

    AppSystemInfoC::eDevicesT m_eDevice;
    ODM::DbJobC::KindT m_eKind;
    ODM::DbJobC::SubKindT m_eSubKind;
    std::vector<EntryT> m_voEntries;
    StringC m_sShown;
    std::optional<ODM::DbTransformationSetC> m_oTrfSet;
};

/** The list as a table: name and date, of codelists also the creator. */
class DatabaseDynListC : public GUI::ListDynCtrlC {
public:
    DatabaseDynListC(AppSystemInfoC::eDevicesT device, ODM::DbJobC::KindT kind,
                     ODM::DbJobC::SubKindT subKind);

    DatabaseListIteratorC* GetDatabaseListIterator()
    {
        return static_cast<DatabaseListIteratorC*>(GetIterator());
    }
    /** Counts from the next Refresh on. */
    void SetDevice(AppSystemInfoC::eDevicesT device) { GetDatabaseListIterator()->SetDevice(device); }
    /** Reads the device again. */
    void Refresh(bool = true) override { GetDatabaseListIterator()->Refresh(); }
    bool SetSelectedStr(const StringC& name) { return GUI::ListDynCtrlC::SetSelectedStr(name, false); }
    bool SetSelected(const ODM::DbDatabaseInfoC& info)
    {
        return SetSelectedStr(info.GetJobName()) && GetDatabaseListIterator()->Find(info);
    }

    ODM::DbDatabaseInfoC* GetSelectedDatabaseInfo() { return GetDatabaseListIterator()->GetDbDatabaseInfo(); }
    ODM::DbJobC* GetSelectedDBJob() { return GetDatabaseListIterator()->GetDbJob(); }

    GUI::ListIteratorC* CreateIterator() override;
    bool GetRow(GUI::ListIteratorC* iterator, GUI::RowC* row) override;

private:
    AppSystemInfoC::eDevicesT m_eDevice;
    ODM::DbJobC::KindT m_eKind;
    ODM::DbJobC::SubKindT m_eSubKind;
};

}  // namespace FWK
