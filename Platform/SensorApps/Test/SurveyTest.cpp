#include "../../../Src/Framework/Test/InstrumentTest.h"

#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_MessageIds.h"
#include "Jobs/FWK_JobHelper.h"
#include "Jobs/FWK_TransactionManager.h"

#include "ODM/Points.h"
#include "OS.h"
#include "SIM_Receiver.h"

namespace {

using namespace FWK;

/** The survey with the library of the sensors, as the instrument has it. */
class SurveyTest : public InstrumentTest {
protected:
    explicit SurveyTest(SIM::EditionT edition = SIM::EDITION_GNSS)
        : InstrumentTest(edition), sensors(OS::executableDirectory() + "SensorAppsQ7_VC8.dll")
    {
        EXPECT_TRUE(sensors) << sensors.GetError();
        driver.Wait(3000);
    }
    ~SurveyTest() override { GUI::DesktopTaskC().stop(BSS::TSK::STOP_NORMAL); }

    void begin()
    {
        ASSERT_TRUE(CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_SURVEY));
        OBS::Settle();
        driver.F(1);
        driver.Wait(2000);
    }

    static std::vector<StringC> points()
    {
        std::vector<StringC> ids;
        JobHelperC job;
        if (job.Open(JobHelperC::JUT_MeasJob)) {
            TransactionManagerC::Read([&] {
                ODM::DbTechnicalPointIteratorC each;
                ODM::DbTechnicalPointExtentC(job.GetDatabase()).Select(nullptr, nullptr, each);
                for (; each.Not_done(); each.Advance()) {
                    ids.push_back(each.GetElement()->GetAbstractPoint()->GetPointId());
                }
            });
        }
        return ids;
    }

    OS::LibraryC sensors;
};

TEST_F(SurveyTest, PointIsOccupiedStoppedAndStored)
{
    begin();
    driver.F(1);
    driver.Wait(5000);
    driver.F(1);
    driver.Wait(200);
    EXPECT_TRUE(points().empty());
    driver.F(1);
    EXPECT_EQ(points().size(), 1U);
}

}  // namespace
