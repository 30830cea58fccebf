/*
 * Tests the memory devices and the exchange of named values. The device tests run on a simulated
 * instrument whose memory lies in a temporary folder, and they change its state, such as pulling
 * the card, to see the answers follow. The exchange test needs no instrument.
 */
#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_DataExchange.h"

#include "SIM_Instrument.h"
#include "SIM_Memory.h"
#include "UTL_Files.h"
#include "UTL_Test.h"

namespace FWK {

namespace {

class MemoryDevicesTest : public UTL::TestC {
protected:
    UTL::TemporaryFolderC folder;
    // Members are initialised in the order of their declaration, so the folder must stay above
    // this line, which uses its path.
    SIM::MemoryC& memory = SIM::InstrumentC::start(SIM::EDITION_GNSS, folder.path()).memory();
};

TEST_F(MemoryDevicesTest, CardIsTheDefaultWhileItIsThere)
{
    EXPECT_EQ(AppSystemInfoC::GetAvailableDevices(), 15);
    EXPECT_EQ(AppSystemInfoC::GetDefaultDevice(), AppSystemInfoC::MEM_Card);
    memory.setSpace(BSS::HAL::MEM_CARD, 1234567);
    EXPECT_EQ(AppSystemInfoC::GetFreeSpaceOnDevice(AppSystemInfoC::MEM_Card), 1234567u);

    memory.pullCard();
    // The devices are bits of a sum, so without the card its value is missing from 15.
    EXPECT_EQ(AppSystemInfoC::GetAvailableDevices(), 15 - AppSystemInfoC::MEM_Card);
    EXPECT_EQ(AppSystemInfoC::GetDefaultDevice(), AppSystemInfoC::MEM_Internal);
    EXPECT_EQ(AppSystemInfoC::GetFreeSpaceOnDevice(AppSystemInfoC::MEM_Card), 0u);
}

TEST_F(MemoryDevicesTest, EveryDeviceHasDatabaseFolders)
{
    for (const auto device :
         {AppSystemInfoC::MEM_Internal, AppSystemInfoC::MEM_Card, AppSystemInfoC::MEM_System}) {
        const std::string jobs = AppSystemInfoC::GetDatabasePath(device, ODM::DbJobC::JK_Job);
        const std::string codelists = AppSystemInfoC::GetDatabasePath(device, ODM::DbJobC::JK_Codelist);
        EXPECT_TRUE(UTL::FileExists(jobs + ".")) << jobs;
        EXPECT_TRUE(UTL::FileExists(codelists + ".")) << codelists;
        EXPECT_NE(jobs, codelists);
    }
    EXPECT_EQ(AppSystemInfoC::GetDatabasePath(AppSystemInfoC::eDevicesT(3), ODM::DbJobC::JK_Job), "");
    EXPECT_EQ(AppSystemInfoC::GetTffsDefaultDatabasePath(), "\\System\\JDF\\Default");
}

TEST(DataExchangeTest, ValuesComeBackUnderTheirNames)
{
    DataExchangeC exchange;
    // The largest 32-bit unsigned value would show a detour through a signed or narrower type. As
    // -1.25 is exact in binary, it can be compared without a tolerance.
    exchange.SetValue("count", 4294967295u);
    exchange.SetValue("height", -1.25);
    exchange.SetString("id", L"Größe");

    unsigned count = 0;
    double height = 0;
    StringC id;
    EXPECT_TRUE(exchange.GetValue("count", count));
    EXPECT_TRUE(exchange.GetValue("height", height));
    EXPECT_TRUE(exchange.GetString("id", id));
    EXPECT_EQ(count, 4294967295u);
    EXPECT_EQ(height, -1.25);
    EXPECT_EQ(id, L"Größe");

    // A text cannot be read as a number. Neither failed call may touch the variable, so it still
    // has the value read before.
    EXPECT_FALSE(exchange.GetValue("id", height));
    EXPECT_FALSE(exchange.GetValue("unknown", height));
    EXPECT_EQ(height, -1.25);
}

}  // namespace

}  // namespace FWK
