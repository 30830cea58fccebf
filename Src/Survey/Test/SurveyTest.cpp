#include "../../Framework/Test/InstrumentTest.h"

#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_MessageIds.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_JobManagement.h"
#include "Survey/GPM_ReferenceStation.h"

#include "CCF_Items.h"
#include "CPI_Results.h"
#include "SIM_Corrections.h"
#include "SIM_Receiver.h"

#include <filesystem>
#include <fstream>

namespace FWK {

TEST_F(InstrumentTest, SurveyBeginsOnlyWhereAJobCanTakeItsPoints)
{
    // No folder can be made there, as on a write-protected card.
    const std::filesystem::path jobs = folder.path() + "/Card/JDF";
    std::filesystem::remove_all(jobs);
    std::ofstream(jobs) << "no folder";
    unsigned long number = 0;
    answer(1, &number);
    CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_SURVEY);
    OBS::Settle();
    EXPECT_EQ(number, MSG_DEVICE_NOT_USABLE);
    EXPECT_FALSE(GUI::AppMgntC::IsAppActive(CMD_SURVEY));
}

TEST_F(InstrumentTest, AReferenceStationGetsAnIdThatCanBeTyped)
{
    ODM::DbDatabaseInfoC info;
    JobManagementControllerC::CreateDefaultJob(&info, AppSystemInfoC::MEM_Card);
    ASSERT_TRUE(JobManagementControllerC::SetDatabase(&info, AppSystemInfoC::MEM_Card, JM_Measurement));
    CCF::RtmeInConfigC input;
    input.get();
    input.items.front().useDevice = true;
    input.items.front().port = 1;
    ASSERT_EQ(input.activate(true), CPI::RC_OK);
    auto& stations = instrument.receiver().corrections().stations;
    const GPM::ReferenceStationC listener;
    for (const auto& [name, id] :
         {std::pair("Base 1 ", "Base 1"), {" B\tE\x01", "B E"}, {"  ", "GPS-Ref 07"}}) {
        stations.front().name = name;
        stations.front().id = 7;
        stations.front().place.latitude += 0.001;
        driver.Wait(3000);
        const auto* job = JobManagementControllerC::GetDatabase(JM_Measurement, false);
        EXPECT_TRUE(
            DBCommonFunctionsC::CheckIfTechPointExists(id, DBCommonFunctionsC::ALL_CLASSES, job, false))
            << id;
    }
}

}  // namespace FWK
