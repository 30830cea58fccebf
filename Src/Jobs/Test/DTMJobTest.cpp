/*
 * Chooses terrain models and their layers through the management tables and checks which terrain
 * and layer are in use afterwards. The fixture stores a terrain with two layers on the card,
 * openTables() shows the tables with that terrain selected, and inUse() reads the result from
 * AppSystemInfoC. The choice has to outlast a cleanup of that singleton, a pulled card and a
 * replaced database. Tests therefore call Cleanup() in the middle, and the next access through
 * system() starts from what was stored.
 */
#include "JobTest.h"

#include "Jobs/FWK_DTMJobManagement.h"
#include "Jobs/FWK_DatabasePlace.h"
#include "Jobs/FWK_JobManagement.h"

#include "SIM_Memory.h"

namespace FWK {

namespace {

class DTMJobTest : public JobTest {
protected:
    DTMJobTest()
    {
        createTerrain({L"Design", L"Ground"});
        system().GetMeasJobDatabase(false);
    }

    // Writes one feature per layer name and a boundary line. Tests call it again to replace the
    // terrain, after removing the old database.
    void createTerrain(const std::vector<StringC>& layers)
    {
        const auto info = createJob("Terrain", ODM::DbJobC::JSK_Dtm);
        ODM::DbDatabaseC terrain;
        terrain.UseConnection(&connection);
        terrain.Open(info, ODM::DbDatabaseC::AS_Write);
        write([&] {
            GMP::TerrainModelC surface;
            for (const StringC& name : layers) {
                // The surface is not emptied between layers, so it grows by a triangle each time:
                // Design gets one and Ground two. The table shows these counts, which tells the
                // layers apart.
                surface.AddTriangle({0, 0, 0}, {1, 0, 0}, {0, 1, 0});
                auto* layer = ODM::DbFeatureC::CreateFeature(&terrain);
                layer->SetFeatureId(name);
                layer->SetGeometry(&surface);
            }
            const GMP::RefCountPtrC<GMP::Polyline2DC> shape(new GMP::Polyline2DC);
            auto* line = ODM::DbFeatureC::CreateFeature(&terrain);
            line->SetFeatureId(L"Boundary");
            // An ordinary feature is no layer, so the boundary must not show up in the table of
            // layers.
            line->SetFeatureType(ODM::DbFeatureC::FT_Ordinary);
            line->SetGeometry(shape.get());
        });
    }

    ~DTMJobTest() override { AppSystemInfoC::Cleanup(); }

    static AppSystemInfoC& system() { return *AppSystemInfoC::Instance(); }

    /** Opens the tables with the terrain selected; the first row stands for none. */
    void openTables()
    {
        auto* application = new GUI::SingleControllerAppC;
        application->SetController(new DTMJobManagementControllerC(nullptr, false));
        GUI::AppMgntC::SetActiveApp(application);
        OBS::Settle();
        // Moves from the row for no terrain to the terrain itself.
        driver.Key(GUI::KEYCODE_DOWN);
    }

    // Joins the cells of a row, each followed by a bar, as in "Ground|2|". A list must be on the
    // screen, as it is read without a check.
    std::vector<std::string> table() const
    {
        const GUI::ScreenT screen = driver.Screen();
        std::vector<std::string> texts;
        for (const auto& row : screen.list->rows) {
            std::string text;
            for (const auto& cell : row.cells)
                text += cell.text.ToNarrow() + "|";
            texts.push_back(text);
        }
        return texts;
    }

    /** The terrain in use and its layer. */
    static std::string inUse()
    {
        // Without an open terrain the result is empty, even if a layer has been chosen already.
        return system().GetDTMJobDatabase(false) ? system().GetDTMJobDbInfo().GetJobName().ToNarrow() + "/" +
                                                       system().GetDTMLayerName().ToNarrow()
                                                 : "";
    }
};

TEST_F(DTMJobTest, ChosenLayerIsThereAgainAfterARestart)
{
    openTables();
    driver.F(3);
    EXPECT_EQ(table(), (std::vector<std::string>{"Design|1|", "Ground|2|"}));
    driver.Key(GUI::KEYCODE_DOWN);
    // Confirms the layer and returns to the terrains. A second F1 is needed to take the terrain
    // itself.
    driver.F(1);
    EXPECT_EQ(inUse(), "") << "the layer is chosen, the terrain not yet";
    driver.F(1);
    EXPECT_EQ(inUse(), "Terrain/Ground");
    // Stands for the restart: the choice must come back from storage, not from memory.
    AppSystemInfoC::Cleanup();
    EXPECT_EQ(inUse(), "Terrain/Ground");

    AppSystemInfoC::Cleanup();
    instrument.memory().pullCard();
    system().GetMeasJobDatabase(false);
    EXPECT_EQ(inUse(), "");
    AppSystemInfoC::Cleanup();
    instrument.memory().insertCard();
    EXPECT_EQ(inUse(), "Terrain/Ground") << "the card was away, the choice stays";

    openTables();
    driver.F(3);
    // The table opens on Ground, the layer in use, so one step up reaches Design.
    driver.Key(GUI::KEYCODE_UP);
    driver.F(1);
    driver.F(1);
    EXPECT_EQ(inUse(), "Terrain/Design") << "the layers of the terrain in use";
}

TEST_F(DTMJobTest, NewVersionOfTheTerrainIsInUseAtOnce)
{
    openTables();
    // No layer was picked, so the first one is taken.
    driver.F(1);
    ASSERT_EQ(inUse(), "Terrain/Design");
    const auto info = system().GetDTMJobDbInfo();
    {
        // Jobs stay closed until the end of this block, so that the database can be removed and
        // made anew under the same name.
        const JobsClosedC closed;
        connection.RemoveDatabase(info);
        createTerrain({L"Bridge"});
    }
    // The layer Design is gone with the old version, so the one layer of the new version takes its
    // place.
    EXPECT_EQ(inUse(), "Terrain/Bridge");
    {
        const JobsClosedC closed;
        connection.RemoveDatabase(info);
        // Prepared before the block ends, because this time the jobs open again without their
        // terrain.
        answer(1);
    }
    EXPECT_EQ(inUse(), "");
}

TEST_F(DTMJobTest, NoTerrainIsAChoiceToo)
{
    openTables();
    driver.F(1);
    EXPECT_EQ(inUse(), "Terrain/Design");
    openTables();
    // From the terrain back up to the row that stands for none.
    driver.Key(GUI::KEYCODE_UP);
    driver.F(1);
    EXPECT_EQ(inUse(), "");
    AppSystemInfoC::Cleanup();
    EXPECT_EQ(inUse(), "");
}

TEST_F(DTMJobTest, ACopiedTerrainReplacesNoJobOfItsName)
{
    ODM::DbConnectionC internal;
    internal.Connect(AppSystemInfoC::GetDatabasePath(AppSystemInfoC::MEM_Internal, ODM::DbJobC::JK_Job));
    ODM::DbDatabaseInfoC site;
    // Job name and database name differ on purpose: the job Terrain is stored as Site, so a
    // database named Terrain is still free.
    site.SetDatabaseName("Site");
    site.SetJobName(L"Terrain");
    internal.CreateDatabase(site);
    EXPECT_FALSE(FindDatabasePlace(internal.GetAddress(), connection.GetAddress(), "Terrain").isTaken);
}

TEST_F(DTMJobTest, DeletedTerrainIsInUseNoMore)
{
    openTables();
    driver.F(1);
    openTables();
    // The first answer declines the deletion and the second one, below, confirms it.
    answer(6);
    driver.F(4);
    EXPECT_EQ(inUse(), "Terrain/Design");
    answer(4);
    driver.F(4);
    EXPECT_EQ(inUse(), "");
    // What remains is the row that stands for no terrain.
    EXPECT_EQ(table().size(), 1u);
}

}  // namespace

}  // namespace FWK
