/*
 * Tests how a coordinate system received with the corrections of a network gets into the database
 * and into force. The fixture switches the automatic system on, send() passes a small system
 * through the simulated receiver, and OBS::Settle() lets it be dealt with before the checks run.
 * The tests then look at stored records, the system in force and the messages. Some send a further
 * system, often Other, to take the first out of force, because a system in force is not changed
 * when it comes again with other values.
 */
#include "CoordSystemsTest.h"

#include "CoordSystems/FWK_AutoCrdSys.h"
#include "Framework/FWK_MessageIds.h"
#include "Jobs/FWK_JobManagement.h"
#include "Jobs/FWK_JobModels.h"

#include "CCF_Items.h"
#include "CPI_Properties.h"
#include "CPI_Results.h"
#include "CVT_Converter.h"
#include "GUI_Desktop.h"
#include "ODM/Points.h"
#include "SIM_Corrections.h"
#include "SIM_Receiver.h"

#include <limits>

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

    // Starts from the configuration that get() reads, so a test changes only the fields it names.
    // The first item must exist, as front() of an empty container is undefined.
    static void configure(const std::function<void(CCF::RtmeInConfigItemC& input)>& change)
    {
        CCF::RtmeInConfigC config;
        config.get();
        change(config.items.front());
        EXPECT_EQ(config.activate(true), CPI::RC_OK);
    }

    void send(const char* name, double axis = 6378000) { send(name, name, axis); }
    // The axis serves as false easting too, so one number such as 6378001 marks both ellipsoid and
    // projection and tells later which sending a value came from. The kind goes out one higher
    // than its enum value.
    void send(const char* name, const char* partName, double axis, int kind = SystemC::TSK_1 + 1)
    {
        const CVT::EllipsoidC ellipsoid(partName, axis, 1 / 300.0);
        CVT::MercatorPrjParamC mercator;
        mercator.SetFalseE(axis);
        const CVT::ProjectionC projection(partName, mercator);
        instrument.receiver().corrections().send(
            {kind, &ellipsoid, nullptr, nullptr, &projection, nullptr, nullptr, nullptr, name, 1, 0});
        OBS::Settle();
    }

    static StringC inForce() { return info().GetCurrentTransformationSet()->GetName(); }

    static ODM::DbDatabaseInfoC createJob(const wchar_t* name)
    {
        JobModelC model;
        model.SetDevice(AppSystemInfoC::MEM_Card);
        model.GetDbInfo().SetJobName(name);
        EXPECT_TRUE(JobManagementControllerC::CreateNewJob(&model, {}, {}, {}));
        return model.GetDbInfo();
    }

    // A failed ASSERT leaves only this function; the test that called it goes on.
    static void use(const ODM::DbDatabaseInfoC& job)
    {
        ASSERT_TRUE(JobManagementControllerC::SetDatabase(&job, AppSystemInfoC::MEM_Card, JM_Measurement));
    }

    // Destroyed before the members of CoordSystemsTest, so it does not outlive what that class
    // holds.
    std::unique_ptr<AutoCrdSysControllerC> controller;
};

}  // namespace

TEST_F(AutoCrdSysTest, AReceivedSystemIsStoredAndInForceAtOnce)
{
    send("Network");
    EXPECT_EQ(inForce(), L"Network");
    const auto stored = find<SystemC>("Network");
    EXPECT_EQ(stored->GetKind(), SystemC::TSK_Classic3D);
    // Received records have a status other than 0, here 3 for the system and 5 for its projection;
    // 0 is what a record gets once the user has stored it.
    EXPECT_EQ(stored->GetStatus(), 3);
    EXPECT_EQ(stored->GetReferenceEllipsoid()->GetSemiMajorAxis(), 6378000);
    EXPECT_EQ(stored->GetProjection()->GetStatus(), 5);
    EXPECT_FALSE(GUI::DesktopC::Instance()->GetMessageText().IsEmpty());

    // The one in force stays as it is.
    send("Network", 6378222);
    EXPECT_NE(GUI::DesktopC::Instance()->GetMessageText().Find(L"Network stays"), -1);
    EXPECT_EQ(find<ODM::DbEllipsoidC>("Network")->GetSemiMajorAxis(), 6378000);

    // With Other in force, Network may take new values: 6378111 is stored, whereas 6378222 was
    // turned away above.
    send("Other");
    send("Network", 6378111);
    EXPECT_EQ(inForce(), L"Network");
    EXPECT_EQ(find<ODM::DbEllipsoidC>("Network")->GetSemiMajorAxis(), 6378111);
}

TEST_F(AutoCrdSysTest, ASystemComesWithItsTransformationAndModels)
{
    using CrsT = SDI::CoordinateReferenceSystemC;
    const std::string header =
        "name M\nellipsoid WGS84\ncoordinates 1\nmethod 1\ncreated 1\narea 45 5 46 6\n";
    addModelFile(GetGeoidModelDirectory(MODEL_FILES_SYSTEM) + "M.gem", "type geoid\n" + header);
    addModelFile(GetCscsModelDirectory(MODEL_FILES_SYSTEM) + "M.csc", "type cscs\n" + header);
    const CVT::EllipsoidC ellipsoid("Network", 6378000, 1 / 300.0);
    const CVT::GeoidModelC geoid("Heights", "M.gem", CrsT::SYSTEM_ELLIPSOIDAL, CrsT::DATUM_WGS84);
    const CVT::CSCSModelC grid("Grid", "M.csc", "M.gsb", CVT::CSCSModelC::CSCS_GEOGRAPHIC);
    for (const double shift : {100, 200}) {
        CVT::Helmert3dTrfParamC helmert;
        helmert.SetShiftdX(shift);
        const CVT::TransformationC datum("Network", helmert);
        instrument.receiver().corrections().send({SystemC::TSK_1 + 1, &ellipsoid, &geoid, &grid, nullptr,
                                                  &datum, nullptr, nullptr, "Network", 1, 0});
        OBS::Settle();
        const auto stored = find<SystemC>("Network");
        EXPECT_EQ(*stored->GetDatumTransformation()->GetTransformationParameters(), helmert);
        EXPECT_EQ(stored->GetGeoidModel()->GetFileName(), "M.gem");
        EXPECT_EQ(stored->GetCSCSModel()->GetFileName(), "M.csc");
        EXPECT_EQ(inForce(), L"Network");
        // Takes Network out of force, so that the second pass, with a shift of 200, may change it.
        // Other brings no transformation, so the count of 1 below shows that Network's was updated
        // and not added again.
        send("Other");
    }
    EXPECT_EQ(AllRecordsByName<ODM::DbTransformationC>(database()).size(), 1u);
}

// Both jobs are opened with an axis of 6378000. The record is changed to 6377000 while Second is
// open, so First then differs from the database under the same name.
TEST_F(AutoCrdSysTest, AJobWithOtherValuesUnderTheSameNameIsNotChangedUnasked)
{
    const auto axis = [] { return CVT::ActiveCoordSysC().GetReferenceEllipsoid()->GetSemiMajorAxis(); };
    send("Network");
    const auto first = createJob(L"First");
    const auto second = createJob(L"Second");
    use(first);
    use(second);
    TransactionManagerC::Write([] { find<ODM::DbEllipsoidC>("Network")->SetSemiMajorAxis(6377000); });
    info().ResetCurrentTransformationSet();
    EXPECT_EQ(axis(), 6377000);
    unsigned long message = 0;
    // Has to be set up before use(), since the question comes up while the job is being opened.
    answer(4, &message);
    use(first);
    EXPECT_EQ(message, MSG_AUTO_SYSTEM_OFF_FOR_JOB);
    EXPECT_EQ(axis(), 6378000);
}

// A new system reaches the job in two ways: it arrives while the job is open, or while another job
// is open and First follows when it is opened again.
TEST_F(AutoCrdSysTest, ALevelledPointFollowsIntoTheReceivedSystem)
{
    using PositionC = SDI::PositionC;
    send("Network");
    const auto first = createJob(L"First");
    const auto second = createJob(L"Second");
    use(first);
    ODM::DbTechnicalPointRefC point;
    TransactionManagerC::Write([&] {
        auto* const job = info().GetMeasJobDatabase(true);
        auto* const id = ODM::DbAbstractPointC::CreateAbstractPoint(job);
        id->SetPointId(L"A");
        const std::pair<PositionC::CoordinateClassEnumT, PositionC> measuredAndLevelled[] = {
            {PositionC::CLASS_MEASURED, {{2, 0, 1}, {0.5, 0, 300}}},
            {PositionC::CLASS_CONTROL, {{4, 1, 2}, {0, 0, 250}}},
        };
        // After the loop, point is the second one, the control point. Its angles are 0, so its
        // easting is just the false easting, which send() takes from the axis: 6377000 for Other,
        // 6376000 for Third.
        for (const auto& [coordinateClass, position] : measuredAndLevelled) {
            point = ODM::DbTechnicalPointC::CreateTechnicalPoint(job);
            point->SetAbstractPoint(id);
            point->SetPosition(position);
            point->SetCoordinateClass(coordinateClass);
        }
    });
    use(second);
    use(first);
    send("Other", 6377000);
    EXPECT_EQ(point->GetPosition().GetOrd2(), 6377000) << "the job was opened in the system in force";

    answer(6);
    use(second);
    send("Third", 6376000);
    answer(6);
    use(first);
    EXPECT_EQ(inForce(), L"Third");
    EXPECT_EQ(point->GetPosition().GetOrd2(), 6376000) << "the job was opened in another one";
}

// While the question about deleting East is open, Network arrives and comes into force. The answer
// must still remove East and not the system that is current by then.
TEST_F(AutoCrdSysTest, AnAnswerCountsForTheSystemThatTheQuestionNamed)
{
    addSystem("East");
    openManagement();
    driver.Type("East");
    driver.AtModal([&] {
        send("Network");
        driver.F(4);
    });
    driver.F(4);
    EXPECT_FALSE(find<SystemC>("East").IsInDB());
    EXPECT_TRUE(find<SystemC>("Network").IsInDB());
    EXPECT_EQ(inForce(), L"Network");
}

// Each case has one impossible number among possible ones, so a failure points to that number.
// Among them are 12 as a longitude in radians, which exceeds pi, 9996 for 0.9996, kilometres for
// metres, and 298 for 1/298.
TEST_F(AutoCrdSysTest, ImpossibleNumbersMakeNoCoordinateSystem)
{
    send("Network");
    CVT::UtmPrjParamC utm, noZone;
    utm.SetZoneNumber(99);
    noZone.SetZoneNumber(0);
    CVT::TransverseMercatorPrjParamC degrees, scale;
    degrees.SetLambda0(12);
    scale.SetScale0(9996);
    CVT::Helmert3dTrfParamC shift;
    // Ordered comparisons with NaN are false, so a range check written as x < low || x > high
    // would let it through.
    shift.SetShiftdX(std::numeric_limits<double>::quiet_NaN());
    const CVT::MercatorPrjParamC possible;
    struct CaseT {
        const char* name;
        double axis;
        double flattening;
        const CVT::PrjParamC& projection;
        const CVT::TrfParamC& transformation;
    };
    const CVT::Helmert3dTrfParamC none;
    for (const CaseT& test : {CaseT{"zone", 6378137, 1 / 298.0, utm, none},
                              {"no zone", 6378137, 1 / 298.0, noZone, none},
                              {"radians", 6378137, 1 / 298.0, degrees, none},
                              {"scale", 6378137, 1 / 298.0, scale, none},
                              {"kilometres", 6378.137, 1 / 298.0, possible, none},
                              {"inverse", 6378137, 298, possible, none},
                              {"shift", 6378137, 1 / 298.0, possible, shift}}) {
        const CVT::EllipsoidC ellipsoid(test.name, test.axis, test.flattening);
        const CVT::ProjectionC projection(test.name, test.projection);
        const CVT::TransformationC transformation(test.name, test.transformation);
        const MessagesT messages = told(1, [&] {
            instrument.receiver().corrections().send({SystemC::TSK_1 + 1, &ellipsoid, nullptr, nullptr,
                                                      &projection, &transformation, nullptr, nullptr,
                                                      test.name, 1, 0});
            OBS::Settle();
        });
        EXPECT_EQ(messages, MessagesT{MSG_RECEIVED_SYSTEM_UNREADABLE}) << test.name;
        EXPECT_FALSE(find<SystemC>(test.name).IsInDB()) << test.name;
        EXPECT_EQ(inForce(), L"Network") << test.name;
    }
}

// Each system is sent five times with a wait after each, and told() must return one message, not
// five.
TEST_F(AutoCrdSysTest, WhoRepeatsASystemThatCannotBeUsedIsToldOfOnce)
{
    const CVT::EllipsoidC ellipsoid("Bessel", 6378000, 1 / 300.0), kilometres("km", 6378, 1 / 300.0);
    const CVT::GeoidModelC missing("Missing", "missing.gem", 2, 1);
    const struct {
        const char* name;
        const CVT::EllipsoidC& ellipsoid;
        const CVT::GeoidModelC* geoid;
        unsigned long message;
    } CASES[] = {{"Unreadable", kilometres, nullptr, MSG_RECEIVED_SYSTEM_UNREADABLE},
                 {"Without file", ellipsoid, &missing, 1701}};
    for (const auto& test : CASES) {
        const auto repeat = [&] {
            for (int i = 0; i < 5; ++i) {
                instrument.receiver().corrections().send({SystemC::TSK_1 + 1, &test.ellipsoid, test.geoid,
                                                          nullptr, nullptr, nullptr, nullptr, nullptr,
                                                          test.name, 1, 0});
                driver.Wait(1000);
            }
        };
        EXPECT_EQ(told(1, repeat), MessagesT{test.message}) << test.name;
    }
}

TEST_F(AutoCrdSysTest, TheInstrumentsOwnKindsAreNotReceivedAndNamesAreNoLongerThanOnPages)
{
    for (const int kind : {SystemC::TSK_None, SystemC::TSK_WGS84}) {
        send("Network", "Network", 6378000, kind + 1);
        EXPECT_EQ(inForce(), L"WGS84") << kind;
    }
    // Both names are cut to the same 16 characters, yet the second counts as a system of its own:
    // it comes into force with 6378002 although the first was in force.
    send("A network of the north", 6378001);
    EXPECT_EQ(inForce(), L"A network of the");
    send("A network of the south", 6378002);
    EXPECT_EQ(info().GetCurrentTransformationSet()->GetReferenceEllipsoid()->GetSemiMajorAxis(), 6378002);
}

// A system of the user keeps its 6377000, and the received one is stored next to it with RTK added
// to the name. One that comes as WGS84 is not put into force at all.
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

// West and East both bring a part named TM. East gets a second record instead of changing the one
// West uses, and West's later 6378003 goes into its own, so two records remain.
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

// Other takes Network out of force first. F1 on the ellipsoid page clears the status of the
// ellipsoid, so the next Network leaves it at 6377000 and stands on a new one, Network RTK. The
// system itself was not stored by the user and keeps its name.
TEST_F(AutoCrdSysTest, WhatTheUserHasStoredOnAPageIsHisOwn)
{
    send("Network");
    send("Other");
    openManagement();
    driver.Type("Network");
    driver.F(3);
    openLine("Ellipsoid");
    driver.F(3);
    enter("Semi-major axis", "6377000");
    driver.F(1);
    EXPECT_EQ(find<ODM::DbEllipsoidC>("Network")->GetStatus(), 0);
    send("Network", 6378111);
    EXPECT_EQ(inForce(), L"Network");
    EXPECT_EQ(find<ODM::DbEllipsoidC>("Network")->GetSemiMajorAxis(), 6377000);
    EXPECT_EQ(find<SystemC>("Network")->GetReferenceEllipsoid()->GetName(), L"Network RTK");
}

// The space at the end is dropped, and a name of nothing but a space makes no system, so Network
// stays in force.
TEST_F(AutoCrdSysTest, APartWithoutANameGetsThatOfItsSystemAndASystemNeedsOne)
{
    send("Network ", "", 6378000);
    EXPECT_EQ(inForce(), L"Network");
    EXPECT_TRUE(find<ODM::DbEllipsoidC>("Network").IsInDB());
    send(" ");
    EXPECT_EQ(inForce(), L"Network");
}

// The command reads the configuration when it is executed, so the same object gives 1 before
// configure() and 0 after it.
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

// Inside Write nothing is stored yet, even though send() settles; the system is taken up
// afterwards, while driver.Wait() lets time pass.
TEST_F(AutoCrdSysTest, ASystemThatComesDuringATransactionWaits)
{
    TransactionManagerC::Write([&] {
        send("Network");
        EXPECT_FALSE(find<SystemC>("Network").IsInDB());
    });
    driver.Wait(300);
    EXPECT_EQ(inForce(), L"Network");
}

// The list opens with the system in force selected, so F4 applies to Network without any typing.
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
