#include "../../Framework/Test/InstrumentTest.h"

#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_MessageIds.h"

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

}  // namespace FWK
