/*
 * Fixture base for tests that need a codelist of their own. The constructor creates the database
 * and opens it; addGroup() and addCode() then fill it from within write(), which makes a failed
 * transaction a failed test.
 */
#pragma once

#include "../../Framework/Test/InstrumentTest.h"

#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_TransactionManager.h"

#include "ODM/Codes.h"

namespace FWK {

/** An instrument with a codelist "Trees" in its system memory, open for writing. */
class CodingTest : public InstrumentTest {
protected:
    CodingTest()
    {
        // The order matters: the database is created over this connection before codelist borrows
        // the connection and opens it.
        connection.Connect(
            AppSystemInfoC::GetDatabasePath(AppSystemInfoC::MEM_System, ODM::DbJobC::JK_Codelist));
        ODM::DbDatabaseInfoC info;
        info.SetDatabaseName("Trees");
        info.SetJobName(L"Trees");
        info.SetKind(ODM::DbJobC::JK_Codelist);
        connection.CreateDatabase(info);
        codelist.UseConnection(&connection);
        codelist.Open(info, ODM::DbDatabaseC::AS_Write);
    }

    ~CodingTest() override { AppSystemInfoC::Cleanup(); }

    /** Stores it; the test fails when that is not possible. */
    template <class Work>
    static void write(const Work& work)
    {
        EXPECT_TRUE(TransactionManagerC::Write(work));
    }

    // Both need a transaction.
    ODM::DbCodeGroupRefC addGroup(const StringC& name, bool active = true)
    {
        auto* group = ODM::DbCodeGroupC::CreateCodeGroup(&codelist);
        group->SetName(name);
        group->ModifyStatus(active ? 0 : 1, 0);
        return group;
    }
    // Without a group argument the code belongs to none.
    ODM::DbCodeDescriptorRefC addCode(const StringC& id, ODM::DbCodeDescriptorC::IntendedUseKindT kind,
                                      const ODM::DbCodeGroupRefC& group = {})
    {
        auto* code = ODM::DbCodeDescriptorC::CreateCodeDescriptor(&codelist);
        code->SetCodeId(id);
        code->SetIntendedUse(kind);
        code->SetCodeGroup(group);
        return code;
    }

    StringC key(int number, bool shift = false) const
    {
        // Keys count from 1, and the shifted ones follow the six plain ones: key(1) is index 0,
        // key(1, true) is index 6.
        return driver.Screen().keys[static_cast<size_t>(number - 1 + (shift ? 6 : 0))].text;
    }

    // Declared before codelist, which holds a pointer to it: members are destroyed in reverse
    // order, so the connection outlives its user.
    ODM::DbConnectionC connection;
    ODM::DbDatabaseC codelist;
};

}  // namespace FWK
