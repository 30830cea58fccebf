/*
 * Gives the tests of coordinate systems their common ground: it stocks the database and the model
 * directories, opens pages and reads back what the screen shows. Records are written in a
 * transaction into the database of the one shared system info and are found again by name. A test
 * stocks its records first, then opens a page, presses keys through the driver and compares the
 * screen with what is stored.
 */
#pragma once

#include "../../Framework/Test/InstrumentTest.h"

#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_CommandIds.h"
#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_ModelFiles.h"
#include "Jobs/FWK_NamedRecords.h"
#include "Jobs/FWK_TransactionManager.h"

#include "GUI_StandardDialog.h"
#include "UTL_Files.h"

#include <fstream>

namespace FWK {

/** Works the pages of coordinate systems as a user does. */
class CoordSystemsTest : public InstrumentTest {
protected:
    using SystemC = ODM::DbTransformationSetC;

    using InstrumentTest::InstrumentTest;
    ~CoordSystemsTest() override { AppSystemInfoC::Cleanup(); }

    static AppSystemInfoC& info() { return *AppSystemInfoC::Instance(); }
    static ODM::DbDatabaseC* database() { return info().GetCoordSysDatabase(); }

    template <class Record>
    static ODM::RefC<Record> find(const StringC& name)
    {
        return FindRecordByName<Record>(database(), name);
    }

    template <class Record>
    static ODM::RefC<Record> add(const Record& record)
    {
        ODM::RefC<Record> stored;
        // EXPECT rather than ASSERT, since an ASSERT of gtest cannot stand in a function that
        // returns a value.
        EXPECT_TRUE(TransactionManagerC::Write([&] { stored = CreateRecord(database(), record); }));
        return stored;
    }

    static ODM::DbEllipsoidRefC addEllipsoid(const StringC& name)
    {
        // Differs from WGS84 (6378137 and 1/298.257), so a test can tell the two apart.
        return add(ODM::DbEllipsoidC(name, 6378000, 1 / 300.0, 0, 0));
    }

    /** On an ellipsoid of its own name. */
    static ODM::DbTransformationSetRefC addSystem(const StringC& name,
                                                  SystemC::KindT kind = SystemC::TSK_Classic3D)
    {
        SystemC system(kind, name, 0, {}, 0, SystemC::RDK_None);
        // The ellipsoid is stored before the system that refers to it, so the database gains two
        // records of this name.
        system.SetReferenceEllipsoid(addEllipsoid(name));
        return add(system);
    }

    /** A model file of 2 by 2 nodes. */
    static void addModelFile(const std::string& path, const std::string& header)
    {
        const float nodes[8] = {};
        std::ofstream stream(UTL::HostPath(path), std::ios::binary);
        // The given header has to end with a line break, as the size follows at once; the empty
        // line parts the text from the binary nodes.
        stream << "MODEL 1\n" << header << "size 2 2\n\n";
        // A geoid has one float for each node, 2 * 2 * 4 = 16 bytes; other models have two, 32
        // bytes.
        stream.write(reinterpret_cast<const char*>(nodes),
                     header.find("type geoid") != std::string::npos ? sizeof(nodes) / 2 : sizeof(nodes));
    }

    void openManagement()
    {
        CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_COORDINATE_SYSTEMS);
        OBS::Settle();
    }

    /** Shows a page with this line only, and opens its choice. */
    void openChoice(GUI::ComboLineCtrlC* line)
    {
        auto* page = new GUI::StandardDialogC;
        page->AddCtrl(line);
        auto* application = new GUI::SingleDialogAppC;
        application->SetDialog(page);
        GUI::AppMgntC::SetActiveApp(application);
        OBS::Settle();
        driver.Enter();
    }

    std::string title() const { return driver.Screen().title.ToNarrow(); }

    std::vector<std::string> names() const
    {
        // Without a list on the screen the result is empty, which a comparison of names then
        // reports.
        const GUI::ScreenT::ListT list = driver.Screen().list.value_or(GUI::ScreenT::ListT());
        std::vector<std::string> names;
        for (const auto& row : list.rows)
            names.push_back(row.cells[0].text.ToNarrow());
        return names;
    }
};

}  // namespace FWK
