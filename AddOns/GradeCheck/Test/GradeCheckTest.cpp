/*
 * Puts the add-on program with the id 12501 on a simulated memory card, loads it, surveys with it
 * in two rounds of key presses, and compares what the job then holds with the positions of its
 * points. The fixture copies the card and loads the program before the test body runs. The rounds
 * depend on their order: the first types the design height, and the second expects to find it
 * again. Unloading comes last, after both rounds have closed their application.
 */
#include "Framework/FWK_CommandFactory.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_TransactionManager.h"
#include "Start/FWK_AddOnApplications.h"

#include "../../../Src/Framework/Test/InstrumentTest.h"
#include "BSS_Files.h"
#include "CPI_Results.h"
#include "CVT_Converter.h"
#include "Jobs/FWK_JobHelper.h"
#include "LOD_Apps.h"
#include "ODM/Points.h"
#include "SIM_Receiver.h"
#include "UTL_Files.h"

namespace FWK {

namespace {

constexpr unsigned long GRADE_CHECK = 12501;

class GradeCheckTest : public InstrumentTest {
protected:
    GradeCheckTest()
    {
        run(1);
        std::string card;
        CDT::FIL::PathMapC::getPath(BSS::HAL::MEM_CARD, CDT::FIL::PATH_APPLICATION, card);
        // The files must lie on the card before the loader looks there for programs.
        std::filesystem::copy(CARD, UTL::HostPath(card));
        m_oAddOns.Collect();
        std::vector<LOD::APP::ApplicationPtrT> programs;
        loader().getLoadableApps(card, programs);
        // With no program on the card, at(0) throws, so that the test fails before it surveys.
        EXPECT_EQ(loader().loadApp(programs.at(0)), RC_OK);
    }

    static LOD::APP::AppLoadManagerC& loader()
    {
        return *LOD::CommonLoaderC::getCommonLoaderInstance()->getAppLoadManager();
    }

    void begin()
    {
        EXPECT_TRUE(CommandFactoryContainerC::Instance()->ExecuteCommand(GRADE_CHECK));
        driver.Wait(2000);
    }

    /** As a geoid model does. */
    static void lowerHeights()
    {
        CVT::Approx1dTrfParamC lower;
        lower.SetHeightKind(SDI::CoordinateReferenceSystemC::HEIGHT_ORTHOMETRIC);
        // Minus 47 lowers a height of 300 m to 253 m.
        lower.SetParC(-UNDULATION);
        const CVT::TransformationC heights("Heights", lower);
        CVT::UtmPrjParamC zone;
        zone.SetZoneNumber(33);
        const CVT::ProjectionC projection("UTM", zone);
        CVT::ActiveCoordSysC::SetActiveCoordinateSystem(
            {2, nullptr, nullptr, nullptr, &projection, nullptr, &heights, nullptr, "UTM", 1, 0});
    }
    static constexpr double UNDULATION = 47;

    void measure()
    {
        driver.F(1);
        driver.Wait(5000);
        driver.F(1);
        driver.Wait(200);
        driver.F(1);
    }

    /** They give a place without a height. */
    void leaveFourSatellites()
    {
        SIM::ReceiverC& receiver = instrument.receiver();
        std::vector<double> elevations;
        for (const auto& satellite : receiver.sky())
            if (satellite.tracked)
                elevations.push_back(satellite.elevation);
        // Highest first, so the horizon is raised to midway between the fourth and the fifth: of
        // 80, 60, 50, 40 and 30 degrees those below 35 vanish. From 0 to 7 is more than a full
        // circle of 6.28. Fewer than five tracked satellites make at(4) throw.
        std::ranges::sort(elevations, std::greater());
        receiver.blockSky(0, 7, (elevations.at(3) + elevations.at(4)) / 2);
        driver.Wait(2000);
    }

    /** Begins on the last tab. Without corrections the quality must not be checked. */
    void storeAutoPoints()
    {
        while (driver.Screen().tabs.at(driver.Screen().tab).text != L"Auto points")
            driver.F(6);
        driver.F(2, true);
        constexpr int CHECK_QUALITY = 5;
        for (int line = 0; line < CHECK_QUALITY; ++line)
            driver.Key(GUI::KEYCODE_DOWN);
        driver.Enter();
        driver.Key(GUI::KEYCODE_DOWN);
        driver.Enter();
        driver.F(1);
        driver.F(1);
        driver.Wait(5000);
        driver.F(1);
    }

    LoadedAppMgntC m_oAddOns;
};

/** A program from the card, built against the headers alone: it has the survey, and what is its own. */
TEST_F(GradeCheckTest, SurveysAndStoresTheHeightAboveTheDesign)
{
    constexpr double DESIGN = 2;
    for (int round = 0; round < 2; ++round) {
        begin();
        lowerHeights();
        const GUI::ScreenT survey = driver.Screen();
        ASSERT_EQ(survey.tabs.back().text, L"Grade");
        EXPECT_EQ(survey.title, L"Grade check: Default");
        while (driver.Screen().tab + 1 < std::ssize(survey.tabs))
            driver.F(6);
        // The second round types nothing, so its 2.000 can only come from what the first one
        // stored.
        if (round == 0) {
            type(L"2.000");
        }
        EXPECT_EQ(driver.Screen().lines[0].value, L"2.000") << "kept in the configuration set";
        measure();
        if (round == 0) {
            leaveFourSatellites();
            measure();
            instrument.receiver().openSky();
        } else {
            storeAutoPoints();
        }
        GUI::AppMgntC::GetActiveApp()->Close(EC_KEY_QUIT);
        OBS::Settle();
    }
    JobHelperC job;
    ASSERT_TRUE(job.Open(JobHelperC::JUT_MeasJob));
    int points = 0;
    int withoutHeight = 0;
    TransactionManagerC::Read([&] {
        ODM::DbTechnicalPointIteratorC point;
        for (ODM::DbTechnicalPointExtentC(job.GetDatabase()).SetupIterator(point); point.Not_done();
             point.Advance(), ++points) {
            const auto stored = point.GetElement();
            const ODM::DbVariantC* const above = stored->GetGenericResult()->GetVariant(L"AboveDesign");
            const bool hasHeight = stored->GetPosition().GetNumOfDimensions() == 3;
            // Holds in both directions: a point without a height must have no value, either.
            ASSERT_EQ(above != nullptr, hasHeight);
            withoutHeight += !hasHeight;
            if (!hasHeight)
                continue;
            // The position is stored as measured, above the ellipsoid. With 349 m stored, 349 - 47
            // - 2 gives 300 m above the design.
            EXPECT_NEAR(above->GetDoubleVal(), stored->GetPosition().GetOrd3() - UNDULATION - DESIGN, 1e-6);
            EXPECT_EQ(stored->GetCreatorApplication()->GetApplType(), GRADE_CHECK);
        }
    });
    EXPECT_GT(points, 3) << "auto points too";
    // That is the point of the first round that was measured with four satellites.
    EXPECT_EQ(withoutHeight, 1);
    job.Close();

    LOD::APP::ApplicationPtrT program;
    loader().getApp(GRADE_CHECK, program);
    // Possible here because both applications were closed and settled in the loop.
    EXPECT_EQ(loader().unloadApp(program), RC_OK);
}

}  // namespace

}  // namespace FWK
