#include "CoordSystemsTest.h"

#include "CoordSystems/FWK_AutoCrdSys.h"

#include "CCF_Items.h"
#include "CPI_Properties.h"
#include "CPI_Results.h"
#include "CVT_Converter.h"
#include "GUI_Desktop.h"
#include "SIM_Corrections.h"
#include "SIM_Receiver.h"

using namespace FWK;

namespace {

/** A device on it needs no connection. */
constexpr std::uint8_t SERIAL_PORT = 1;

/** A rover with corrections of a network that also sends its coordinate system. */
class AutoCrdSysTest : public CoordSystemsTest {
protected:
    AutoCrdSysTest()
    {
        instrument.setProperty(CPI::PROP_AUTO_COORDINATE_SYSTEMS, true);
        controller = std::make_unique<AutoCrdSysControllerC>();
        configure([](auto& input) {
            input.useDevice = true;
            input.port = SERIAL_PORT;
            input.automaticCoordinateSystem = true;
        });
        UTL::ClockC::Advance(3000);
    }

    static void configure(const std::function<void(CCF::RtmeInConfigItemC& input)>& change)
    {
        CCF::RtmeInConfigC config;
        config.get();
        change(config.items.front());
        EXPECT_EQ(config.activate(true), CPI::RC_OK);
    }

    void send(const char* name, double axis = 6378000) { send(name, name, axis); }
    void send(const char* name, const char* partName, double axis)
    {
        const CVT::EllipsoidC ellipsoid(partName, axis, 1 / 300.0);
        CVT::MercatorPrjParamC mercator;
        mercator.SetFalseE(axis);
        const CVT::ProjectionC projection(partName, mercator);
        instrument.receiver().corrections().send(
            {2, &ellipsoid, nullptr, nullptr, &projection, nullptr, nullptr, nullptr, name, 1, 0});
        OBS::Settle();
    }

    static StringC inForce() { return info().GetCurrentTransformationSet()->GetName(); }

    std::unique_ptr<AutoCrdSysControllerC> controller;
};

}  // namespace

TEST_F(AutoCrdSysTest, AReceivedSystemIsStoredAndInForceAtOnce)
{
    send("Network");
    EXPECT_EQ(inForce(), L"Network");
    const auto stored = find<SystemC>("Network");
    EXPECT_EQ(stored->GetKind(), SystemC::TSK_1);
    EXPECT_EQ(stored->GetStatus(), 3);
    EXPECT_EQ(stored->GetReferenceEllipsoid()->GetSemiMajorAxis(), 6378000);
    EXPECT_EQ(stored->GetProjection()->GetStatus(), 5);
    EXPECT_FALSE(GUI::DesktopC::Instance()->GetMessageText().IsEmpty());

    send("Other");
    send("Network", 6378111);
    EXPECT_EQ(inForce(), L"Network");
    EXPECT_EQ(find<ODM::DbEllipsoidC>("Network")->GetSemiMajorAxis(), 6378111);
}

TEST_F(AutoCrdSysTest, WhatTheUserHasMadeStaysAsItIs)
{
    addSystem("Network");
    TransactionManagerC::Write([] { find<ODM::DbEllipsoidC>("Network")->SetSemiMajorAxis(6377000); });
    send("Network");
    EXPECT_EQ(inForce(), L"Network RTK");
    EXPECT_EQ(find<SystemC>("Network")->GetReferenceEllipsoid()->GetSemiMajorAxis(), 6377000);
    EXPECT_EQ(info().GetCurrentTransformationSet()->GetReferenceEllipsoid()->GetSemiMajorAxis(), 6378000);
    send("WGS84");
    EXPECT_EQ(inForce(), L"Network RTK");
}

TEST_F(AutoCrdSysTest, APartThatAnotherSystemStandsOnStaysAsItIs)
{
    const auto eastings = [](const char* system) {
        const auto projection = find<SystemC>(system)->GetProjection();
        return dynamic_cast<CVT::MercatorPrjParamC&>(*projection->GetProjectionParameters()).GetFalseE();
    };
    send("West", "TM", 6378001);
    send("East", "TM", 6378002);
    EXPECT_EQ(eastings("West"), 6378001);
    EXPECT_EQ(eastings("East"), 6378002);
    // Each takes its new values when it comes again.
    send("West", "TM", 6378003);
    EXPECT_EQ(eastings("West"), 6378003);
    EXPECT_EQ(eastings("East"), 6378002);
    EXPECT_EQ(AllRecordsByName<ODM::DbProjectionC>(database()).size(), 2U);
}

TEST_F(AutoCrdSysTest, WhatTheUserHasStoredOnAPageIsHisOwn)
{
    send("Network");
    send("Other");
    openManagement();
    driver.Type("Network");
    driver.F(3);
    enter("Ellipsoid");
    driver.F(3);
    enter("Semi-major axis", "6377000");
    driver.Enter();
    driver.F(1);
    EXPECT_EQ(find<ODM::DbEllipsoidC>("Network")->GetStatus(), 0);
    send("Network", 6378111);
    EXPECT_EQ(inForce(), L"Network");
    EXPECT_EQ(find<ODM::DbEllipsoidC>("Network")->GetSemiMajorAxis(), 6377000);
    EXPECT_EQ(find<SystemC>("Network")->GetReferenceEllipsoid()->GetName(), L"Network RTK");
}

TEST_F(AutoCrdSysTest, APartWithoutANameGetsThatOfItsSystemAndASystemNeedsOne)
{
    send("Network ", "", 6378000);
    EXPECT_EQ(inForce(), L"Network");
    EXPECT_TRUE(find<ODM::DbEllipsoidC>("Network").IsInDB());
    send(" ");
    EXPECT_EQ(inForce(), L"Network");
}

TEST_F(AutoCrdSysTest, NothingIsTakenOverUnlessTheUserWantsIt)
{
    const auto question =
        CommandFactoryContainerC::Instance()->CreateCommandObject(CMD_ASK_AUTO_COORDINATE_SYSTEM);
    ASSERT_TRUE(question);
    EXPECT_EQ(question->Execute(), 1);
    configure([](auto& input) { input.automaticCoordinateSystem = false; });
    EXPECT_EQ(question->Execute(), 0);
    send("Network");
    EXPECT_EQ(inForce(), L"WGS84");
}

TEST_F(AutoCrdSysTest, ASystemThatComesDuringATransactionWaits)
{
    TransactionManagerC::Write([&] {
        send("Network");
        EXPECT_FALSE(find<SystemC>("Network").IsInDB());
    });
    driver.Wait(300);
    EXPECT_EQ(inForce(), L"Network");
}

TEST_F(AutoCrdSysTest, TheSystemInForceCannotBeDeletedWhileItIsReceived)
{
    send("Network");
    openManagement();
    EXPECT_EQ(selected(), "Network");
    unsigned long message = 0;
    answer(1, &message);
    driver.F(4);
    EXPECT_EQ(message, 1058UL);
}
