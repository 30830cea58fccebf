/*
 * Checks the packed words behind the status icons while position, corrections, connection and
 * memory change. A test creates CommonIconStatusC, changes the instrument or the configuration,
 * lets time pass and reads the words from the screen. Small helpers take the bit fields apart.
 * Where the application would pass on a change of the configuration, the tests notify
 * GetConfigSubject themselves.
 */
#include "StatusTest.h"

#include "Framework/FWK_SystemState.h"
#include "Interfaces/FWK_BluetoothCtrl.h"
#include "Jobs/FWK_JobManagement.h"
#include "Jobs/FWK_LinesAreasManager.h"
#include "Status/FWK_IconStatus.h"

#include "CCF_Configurator.h"
#include "CCF_Phones.h"
#include "CMN_Accessor.h"
#include "SIM_Devices.h"
#include "SIM_Memory.h"

#include <numbers>

namespace FWK {

namespace {

class IconTest : public StatusTest {
protected:
    ~IconTest() override
    {
        CommonIconStatusC::Cleanup();
        BluetoothConnectionStateC::Cleanup();
        LinesAreasManagerC::Cleanup();
    }

    unsigned long word(Icons icon) const { return driver.Screen().icons.at(icon); }
    // The shift binds tighter than the mask, so this reads bits 12 to 14: 0xA001 gives 2.
    unsigned long progress() const { return word(ICON_REAL_TIME) >> 12 & 7; }
    /** How many satellites of the system or signal in sight, then all. */
    std::pair<unsigned long, unsigned long> used() const
    {
        // Bits 0 to 5 hold the total, bits 6 to 9 the part of it. With 5 of 12 the low ten bits
        // are 5 * 64 + 12 = 332, which is taken apart into 5 and 12 again.
        const unsigned long satellites = word(ICON_SATELLITES_USED);
        return {satellites >> 6 & 15, satellites & 63};
    }
};

}  // namespace

TEST_F(IconTest, PositionAndSatellitesFollowTheReceiver)
{
    trackGalileo();
    CommonIconStatusC::Instance();
    driver.Wait(0);
    // The low four bits are 0 before the first position, 1 with a position and 3 once it is
    // corrected.
    EXPECT_EQ(word(ICON_POSITION) & 0xF, 0u);
    driver.Wait(2000);
    EXPECT_EQ(word(ICON_POSITION), 0x8001u);
    EXPECT_EQ(word(ICON_REAL_TIME), 0x8000u);
    switchOnCorrections();
    driver.Wait(20'000);
    EXPECT_EQ(word(ICON_POSITION), 0x8003u);

    const auto count = [this](SIM::SystemT system) {
        return static_cast<unsigned long>(
            std::ranges::count_if(instrument.receiver().sky(), [system](const auto& satellite) {
                return satellite.used && satellite.system == system;
            }));
    };
    // Counted from the sky of the receiver, so the test does not depend on which satellites happen
    // to be up.
    const unsigned long all =
        count(SIM::SYSTEM_GPS) + count(SIM::SYSTEM_GLONASS) + count(SIM::SYSTEM_GALILEO);
    EXPECT_EQ(used(), std::pair(count(SIM::SYSTEM_GPS), all));
    // Each call moves on by one system and the third one returns to GPS; the total has to stay the
    // same throughout.
    SwitchDispSatUsed();
    EXPECT_EQ(used(), std::pair(count(SIM::SYSTEM_GLONASS), all));
    SwitchDispSatUsed();
    EXPECT_EQ(used(), std::pair(count(SIM::SYSTEM_GALILEO), all));
    SwitchDispSatUsed();
    EXPECT_EQ(used(), std::pair(count(SIM::SYSTEM_GPS), all));

    // A full turn of azimuth up to an elevation of a quarter circle, the zenith, leaves no
    // satellite in view.
    instrument.receiver().blockSky(0, 2 * std::numbers::pi, std::numbers::pi / 2);
    driver.Wait(2000);
    EXPECT_EQ(word(ICON_POSITION), 0x8000u);
    EXPECT_EQ(used().second, 0u);
}

TEST_F(IconTest, SignalsOfGpsAlone)
{
    CCF::SatSettingsConfigC settings;
    settings.get();
    settings.trackedSystems = 0;
    settings.l5Tracking = true;
    settings.activate(true);
    CommonIconStatusC::Instance();
    std::vector<unsigned long> modes;
    for (int i = 0; i < 4; ++i) {
        // Bits 10 to 13 tell which satellites or signals are counted. There are three modes, so
        // the fourth reading has to repeat the first: 7, 2, 3, 7.
        modes.push_back(word(ICON_SATELLITES_USED) >> 10 & 15);
        SwitchDispSatUsed();
    }
    EXPECT_EQ(modes, (std::vector<unsigned long>{7, 2, 3, 7}));
}

TEST_F(IconTest, ReceiverCanBeLeftOut)
{
    CommonIconStatusC& icons = *CommonIconStatusC::Instance();
    icons.DisableGPSIconsUpdate(true);
    driver.Wait(2000);
    for (const Icons icon : {ICON_POSITION, ICON_SATELLITES_VISIBLE, ICON_SATELLITES_USED, ICON_REAL_TIME})
        EXPECT_EQ(word(icon), 0x8000u);
    // The satellites have to be back at once, without any wait; the position is checked only two
    // seconds later.
    icons.DisableGPSIconsUpdate(false);
    EXPECT_GT(used().second, 0u);
    driver.Wait(2000);
    EXPECT_EQ(word(ICON_POSITION), 0x8001u);
}

TEST_F(IconTest, CorrectionsShowTheirDeviceAndChangeWithEachMessage)
{
    CommonIconStatusC::Instance();
    switchOnCorrections();
    // The application task passes on what the system announces.
    GetConfigSubject()->NotifySync(0, 2115);
    driver.Wait(1000);
    // Adding 0ul turns the constant into an unsigned long, so that both sides of the comparison
    // have the same type.
    EXPECT_EQ(word(ICON_REAL_TIME) & 7, CommonIconStatusC::LINK_CABLE + 0ul);
    std::set<unsigned long> directions;
    for (int i = 0; i < 3; ++i) {
        driver.Wait(1000);
        // Bits 8 to 10 change between two values. The set makes it irrelevant which of them comes
        // first, but both have to occur within the three readings.
        directions.insert(word(ICON_REAL_TIME) & 0x700);
    }
    EXPECT_EQ(directions, (std::set<unsigned long>{0x100, 0x200}));
}

TEST_F(IconTest, PhoneAndGatewayShowHowFarTheirConnectionIs)
{
    CCF::RtmeInConfigC input;
    input.get();
    input.items[0].useDevice = 1;
    input.activate(true);
    // Kept because the devices below have to go on the very port over which the corrections come
    // in; on another one the icon would not show them.
    const unsigned int port = input.items[0].port;
    CommonIconStatusC::Instance();
    EXPECT_EQ(word(ICON_REAL_TIME) & 7, CommonIconStatusC::LINK_PHONE + 0ul);
    for (const wchar_t* name : {L"GSM phone", L"Linkhub"}) {
        CCF::PortDeviceConfigC devices;
        devices.get();
        devices.setDeviceActiveOnPort(
            CMN::CommonSystemAccessorC::getCommonConfigurator()->getDeviceCollection()->findByName(name),
            port);
        devices.activate(true);
        const auto device = devices.getDeviceOnPort(port);
        // The cast gives null for a device that is no phone, and the station is then left out.
        if (auto* const phone = dynamic_cast<CCF::ITF::PhoneProxyC*>(device.ptr()))
            phone->setStationName(L"Base");
        auto* const connection = dynamic_cast<CCF::ITF::CnnctDevProxyC*>(device.ptr());
        ASSERT_TRUE(connection);
        EXPECT_EQ(connection->connect(), CPI::RC_OK);
        // The readings fall 0.6, 1.1 and 6.1 seconds after connect() and give the steps 1, 2 and
        // 4. The notification before the last one must not set the progress back.
        driver.Wait(600);
        EXPECT_EQ(progress(), 1u);
        driver.Wait(500);
        EXPECT_EQ(progress(), 2u);
        driver.Wait(5000);
        GetConfigSubject()->NotifySync(0, CCF::PortDeviceConfigC::EVENT);
        EXPECT_EQ(progress(), 4u) << "also when another port gets a device";
        connection->disconnect();
        driver.Wait(1000);
        EXPECT_EQ(progress(), 0u);
    }
    CCF::PortDeviceConfigC devices;
    devices.get();
    devices.setDeviceActiveOnPort(
        CMN::CommonSystemAccessorC::getCommonConfigurator()->getDeviceCollection()->findByName(
            L"Satelline 3AS"),
        port);
    devices.activate(true);
    GetConfigSubject()->NotifySync(0, CCF::PortDeviceConfigC::EVENT);
    EXPECT_EQ(word(ICON_REAL_TIME) & 7, CommonIconStatusC::LINK_RADIO + 0ul);
}

TEST_F(IconTest, MemoryOfTheJob)
{
    CommonIconStatusC::Instance();
    ODM::DbDatabaseInfoC info;
    JobManagementControllerC::CreateDefaultJob(&info, AppSystemInfoC::MEM_Card);
    JobManagementControllerC::SetDatabase(&info, AppSystemInfoC::MEM_Card, JM_Measurement);
    driver.Wait(0);
    // The remainder keeps the last two decimal digits, so the hundreds do not count here; the last
    // check takes the whole word.
    EXPECT_EQ(word(ICON_MEMORY) % 100, 11u);
    instrument.memory().setSpace(BSS::HAL::MEM_CARD, 1000);
    driver.Wait(0);
    EXPECT_EQ(word(ICON_MEMORY) % 100, 17u);
    // The job lies on the card, so it is let go before the card is pulled.
    JobManagementControllerC::ResetDatabase(JM_Measurement);
    instrument.memory().pullCard();
    driver.Wait(0);
    EXPECT_EQ(word(ICON_MEMORY), 1u);
}

}  // namespace FWK
