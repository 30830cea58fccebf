/*
 * Works the list of coordinate systems and the lists of their parts by keys, and checks both the
 * screen and the stored records. F1 takes or stores, F2 makes a new record, F3 edits and F4
 * deletes; true as a second argument presses the key with shift. The answer to a message box is
 * given before the key that raises the box, so the order of these two calls matters. WGS84 is in
 * the lists without being added, which is why it turns up in the expected names.
 */
#include "CoordSystemsTest.h"

#include "CoordSystems/FWK_CrdSysManagement.h"
#include "CoordSystems/FWK_RecordPickers.h"
#include "Jobs/FWK_JobManagement.h"

#include "CPI_Properties.h"
#include "ODM/Points.h"
#include "SIM_Memory.h"

#include <numbers>

using namespace FWK;

using ManagementTest = CoordSystemsTest;

TEST_F(ManagementTest, ANewSystemIsMadeOfItsPartsAndPutIntoForce)
{
    addEllipsoid("Mine");
    openManagement();
    driver.F(2);
    enter("Name", "Town");
    openLine("Ellipsoid");
    ASSERT_EQ(title(), "Ellipsoids");
    driver.Type("Mine");
    // F1 depends on the page: here it takes the ellipsoid back to the new system, the next one
    // stores that system, and the last one, in the list, puts it into force.
    driver.F(1);
    EXPECT_EQ(value("Ellipsoid"), "Mine");
    driver.F(1);

    EXPECT_EQ(names(), (std::vector<std::string>{"Town", "WGS84"}));
    EXPECT_EQ(selected(), "Town");
    EXPECT_EQ(find<SystemC>("Town")->GetReferenceEllipsoid()->GetName(), L"Mine");
    EXPECT_EQ(find<SystemC>("Town")->GetKind(), SystemC::TSK_Classic3D);
    driver.F(1);
    EXPECT_EQ(info().GetCurrentTransformationSet()->GetName(), L"Town");
}

TEST_F(ManagementTest, ANewRecordBeginsWithWhatFitsAndReplacesNone)
{
    // Systems that were received can have parts without a name.
    addEllipsoid("");
    addSystem("Town");
    openManagement();
    driver.Type("Town");
    answer(4);
    driver.F(4);
    driver.F(2);
    // Town was typed to find its row and is deleted by now, so the new page must not offer that
    // text as a name.
    EXPECT_EQ(value("Name"), "") << "the one typed is gone";
    openLine("Ellipsoid");
    driver.F(2);
    enter("Name", "Mine");
    enter("Semi-major axis", "6377000");
    enter("1/flattening", "298.3");
    driver.F(1);
    EXPECT_EQ(find<ODM::DbEllipsoidC>("Mine")->GetSemiMajorAxis(), 6377000);
    // The page takes the reciprocal and the record holds the flattening itself, 1 / 298.3 =
    // 0.0033523, so the comparison leaves room for rounding.
    EXPECT_NEAR(find<ODM::DbEllipsoidC>("Mine")->GetFlattening(), 1 / 298.3, 1e-12);
    // The ellipsoid without a name keeps its 6378000, which shows that storing Mine with 6377000
    // did not write over it.
    EXPECT_EQ(find<ODM::DbEllipsoidC>("")->GetSemiMajorAxis(), 6378000);

    // The filter lets just one kind through, so a new transformation made from this line has to
    // begin with that kind.
    openChoice(new TransformationComboLineC(nullptr, new ODM::DbTrfKindFilterC(CVT::TRF_HELMERT_2D)));
    driver.F(2);
    EXPECT_EQ(value("Type"), "Helmert 2D");
}

TEST_F(ManagementTest, NamesThatAreTakenOrReservedAndMissingEntriesAreRefused)
{
    struct CaseT {
        const char* name;
        unsigned long message;
    };
    addSystem("Town");
    openManagement();
    driver.Type("Town");
    driver.F(2);
    // WGS84 is a stored record just as Town is, yet it gets the number of <None> and not that of
    // Town: a reserved name is told apart from one that is merely taken.
    for (const CaseT& each : {CaseT{"Town", 65}, {"WGS84", 1066}, {"<None>", 1066}}) {
        enter("Name", each.name);
        unsigned long message = 0;
        answer(1, &message);
        driver.F(1);
        EXPECT_EQ(message, each.message) << each.name;
        // A refusal leaves the page open, and the next round types its name into the same page.
        EXPECT_EQ(title(), "New coordinate system");
        driver.Key(GUI::KEYCODE_UP);
    }
    // Town and WGS84: none of the refused entries was stored.
    EXPECT_EQ(AllRecordsByName<SystemC>(database()).size(), 2U);
}

TEST_F(ManagementTest, TheSystemInForceStaysInForceWhenItGetsAnotherName)
{
    info().SetCurrentTransformationSet(addSystem("Town").Ptr(), true);
    openManagement();
    EXPECT_EQ(selected(), "Town");
    driver.F(3);
    enter("Name", "City");
    driver.F(1);
    EXPECT_EQ(selected(), "City");
    // The record is renamed in place. A copy under the new name would leave Town behind, and the
    // job would go on with the old one.
    EXPECT_FALSE(find<SystemC>("Town").IsInDB());
    EXPECT_EQ(info().GetCurrentTransformationSet()->GetName(), L"City");
}

TEST_F(ManagementTest, WhoMovesThePointsOfTheJobInUseIsTold)
{
    const auto town = addSystem("Town");
    CVT::UtmPrjParamC utm;
    utm.SetZoneNumber(33);
    const auto zone = add(ODM::DbProjectionC(L"Zone", 0, 0, utm));
    TransactionManagerC::Write([&] { town->SetProjection(zone); });
    info().SetCurrentTransformationSet(town.Ptr(), true);
    openManagement();
    driver.F(3);
    openLine("Projection");
    // Edits the projection selected in the list, changes one line, stores it and returns the
    // message then on the screen, which is empty when there is nothing to tell.
    const auto correct = [&](const char* line, const char* text) {
        driver.F(3);
        enter(line, text);
        driver.F(1);
        return driver.Screen().message.ToNarrow();
    };
    // This has to run before the point is made below, as it checks that a change of zone without
    // points stays silent.
    EXPECT_EQ(correct("Zone", "32"), "") << "no points";

    TransactionManagerC::Write([&] {
        auto* const job = info().GetMeasJobDatabase(false);
        const auto point = ODM::DbTechnicalPointC::CreateTechnicalPoint(job);
        point->SetAbstractPoint(ODM::DbAbstractPointC::CreateAbstractPoint(job));
        // Latitude and longitude are in radians, about 45.8 and 11.5 degrees, with a height of
        // 300.
        point->SetPosition({{2, 0, 1}, {0.8, 0.2, 300}});
        point->SetCoordinateClass(SDI::PositionC::CLASS_MEASURED);
    });
    EXPECT_EQ(correct("Name", "Strip"), "") << "the same numbers";
    // The zone has been 32 since the first correction, so 33 is a real change again and moves the
    // point.
    EXPECT_EQ(correct("Zone", "33"), "The points of Default have other coordinates now.");
}

TEST_F(ManagementTest, WhoChoosesAProjectionForAnotherPlaceIsTold)
{
    ODM::DbTechnicalPointRefC measured;
    TransactionManagerC::Write([&] {
        auto* const job = info().GetMeasJobDatabase(false);
        // A control point from a file stands before the first measured one.
        for (const SDI::PositionC& place : {SDI::PositionC({3, 1, 0}, {100, 100, 0}), {{2, 0, 1}, {}}}) {
            // After the loop this refers to the second point, the one that each case below moves
            // and turns into a measured one.
            measured = ODM::DbTechnicalPointC::CreateTechnicalPoint(job);
            measured->SetAbstractPoint(ODM::DbAbstractPointC::CreateAbstractPoint(job));
            measured->SetPosition(place);
            measured->SetCoordinateClass(SDI::PositionC::CLASS_CONTROL);
        }
    });
    const auto degrees = [](double value) { return value * std::numbers::pi / 180; };
    // LIES_FAR adds the distance to the usual message, while ELSEWHERE replaces the message by a
    // warning.
    enum FitT { FITS, LIES_FAR, ELSEWHERE };
    // The middle meridian of UTM zone n lies at 6n - 183 degrees: 9 for zone 32, 15 for zone 33,
    // -177 for zone 1. So 46/11 in zone 33 is 4 degrees off and fits, 5/32 in zone 32 is 23
    // degrees off, and 48/3 in zone 1 is exactly 180 degrees off. Five degrees fit at latitude 64,
    // where they span about 2.2 degrees of arc, but lie far at latitude 50 (3.2) and at latitude 5
    // (5.0).
    for (const auto& [latitude, longitude, number, fit] :
         {std::tuple(46, 11, 32, FITS),
          {46, 11, 1, ELSEWHERE},
          // Work over the border of a zone is common, and some countries have one zone for all.
          {46, 11, 33, FITS},
          {5, 13, 32, FITS},
          {64, 20, 33, FITS},
          {50, 4, 32, LIES_FAR},
          {5, 14, 32, LIES_FAR},
          // Lengths are right on the other side of the earth.
          {48, 3, 1, ELSEWHERE},
          {5, 32, 32, ELSEWHERE}}) {
        // Zone and longitude together, such as 32at11, differ in each case, so the systems,
        // ellipsoids and projections of earlier rounds are not found by mistake.
        const StringC name = StringC().Format(L"%dat%d", number, longitude);
        const auto system = addSystem(name);
        CVT::UtmPrjParamC utm;
        utm.SetZoneNumber(static_cast<unsigned short>(number));
        const auto zone = add(ODM::DbProjectionC(name, 0, 0, utm));
        TransactionManagerC::Write([&] {
            SDI::PositionC place({2, 0, 1}, {degrees(latitude), degrees(longitude), 300});
            place.SetCoordinateClass(SDI::PositionC::CLASS_MEASURED);
            measured->SetPosition(place);
            system->SetProjection(zone);
            system->SetReferenceEllipsoid(find<ODM::DbEllipsoidC>(L"WGS84"));
        });
        EXPECT_TRUE(PutIntoForce(system.Ptr()));
        // The distance told is the difference in longitude and not the arc on the ground: 50/4 and
        // 5/14 both give 5.0 in zone 32.
        EXPECT_EQ(GUI::DesktopC::Instance()->GetMessageText(),
                  fit == ELSEWHERE
                      ? name + L" is for another place: wrong coordinates. See its projection."
                      : L"Default now uses " + name + (fit == FITS ? L". " : L". Its middle is 5.0° away. ") +
                            L"Typed coordinates keep their numbers.");
    }
}

TEST_F(ManagementTest, TheSystemOfTheJobIsMarkedAndEditedAfterTheCardWasOut)
{
    info().SetCurrentTransformationSet(addSystem("Town").Ptr(), true);
    EndUseOfJobs();
    // The system of the job that stood in for the one on the card.
    info().SetCurrentTransformationSet(addSystem("Other").Ptr(), false);
    openManagement();
    // The mark follows the system that the job itself keeps. Other was made current with false,
    // which does not hand it to the job.
    EXPECT_EQ(selected(), "Town");
    driver.F(3);
    chooseRow("Ellipsoid", "WGS84");
    driver.F(1);
    EXPECT_TRUE(info().GetMeasJobDatabase(false));
    // Town had an ellipsoid of its own name before, so WGS84 here shows that the edited system is
    // the current one, in place of Other.
    EXPECT_EQ(info().GetCurrentTransformationSet()->GetReferenceEllipsoid()->GetName(), L"WGS84");
}

TEST_F(ManagementTest, AnEditedRecordKeepsWhatOthersChangeMeanwhile)
{
    const auto write = [](auto work) { EXPECT_TRUE(TransactionManagerC::Write(work)); };
    addSystem("Town");
    const auto other = addEllipsoid("Other");
    openManagement();
    driver.Type("Town");
    driver.F(3);
    enter("Name", "City");
    // Changes the stored record while the page is open. The page must store just the name that was
    // edited; writing back all it showed at the start would undo this.
    write([&] { find<SystemC>("Town")->SetReferenceEllipsoid(other); });
    driver.F(1);
    EXPECT_EQ(selected(), "City");
    EXPECT_EQ(find<SystemC>("City")->GetReferenceEllipsoid()->GetName(), L"Other");

    driver.F(3);
    openLine("Ellipsoid");
    driver.F(3);
    enter("Semi-major axis", "6377000");
    // The same the other way round: now the name changes behind the page and the axis on it, and
    // both have to last.
    write([&] { other->SetName(L"Third"); });
    driver.F(1);
    EXPECT_EQ(selected(), "Third");
    EXPECT_EQ(find<ODM::DbEllipsoidC>("Third")->GetSemiMajorAxis(), 6377000);

    driver.F(3);
    write([&] {
        find<SystemC>("City").DeleteObject();
        find<ODM::DbEllipsoidC>("Third").DeleteObject();
    });
    // The record of the open page is gone, so storing must neither succeed nor make it anew; the
    // page stays.
    driver.F(1);
    EXPECT_EQ(title(), "Edit ellipsoid") << "a deleted one does not come back";
    EXPECT_FALSE(find<ODM::DbEllipsoidC>("Third").IsInDB());
}

TEST_F(ManagementTest, ProgramsCountCopyAndSortTheRecords)
{
    addEllipsoid("Mine");
    addEllipsoid("Other");
    EllipsListIteratorC list(database());
    ASSERT_TRUE(list.SetupIterator());
    // The two added here and WGS84.
    EXPECT_EQ(list.GetItemCount(), 3);
    ASSERT_TRUE(list.Search(L"Other"));
    const std::unique_ptr<GUI::ListIteratorC> copy(list.Clone());
    // The copy starts at the place of the original, Other, and moves on by itself; the original
    // must not move with it.
    EXPECT_TRUE(copy->Advance());
    EXPECT_EQ(copy->GetElementStr(), L"WGS84");
    EXPECT_EQ(list.GetElementStr(), L"Other");

    using EllipsoidT = ODM::DbEllipsoidC;
    list.SetSorting(new ODM::SortCriterionC<EllipsoidT>(ODM::SO_Descending, EllipsoidT::SC_Name));
    // The new order counts once the iterator is set up again, which also puts it at the first
    // entry, now the last by name.
    ASSERT_TRUE(list.SetupIterator());
    EXPECT_EQ(list.GetElementStr(), L"WGS84");
}

TEST_F(ManagementTest, TheInstrumentsOwnSystemCanNeitherBeChangedNorDeleted)
{
    openManagement();
    unsigned long message = 0;
    answer(1, &message);
    // WGS84 is the one row of the list, so it is the selected one for both keys.
    driver.F(3);
    EXPECT_EQ(message, 1068UL);
    answer(1, &message);
    driver.F(4);
    EXPECT_EQ(message, 1058UL);
    EXPECT_EQ(names(), std::vector<std::string>{"WGS84"});
}

TEST_F(ManagementTest, DeletingTheSystemInForceGivesItsPlaceToTheNeighbour)
{
    addSystem("Aaa");
    info().SetCurrentTransformationSet(addSystem("Zzz").Ptr(), true);
    openManagement();
    // Goes to one end of the list, presses F4 and returns the text of the question. The work for
    // the box is handed over before F4, since it runs while the box is open; its F6 declines, so
    // the record stays.
    const auto questionAt = [this](wchar_t way) {
        std::string question;
        driver.Key(way);
        driver.AtModal([&] {
            question = driver.Screen().box->text.ToNarrow();
            driver.F(6);
        });
        driver.F(4);
        return question;
    };
    EXPECT_EQ(questionAt(GUI::KEYCODE_PAGE_UP), "Delete the coordinate system Aaa?");
    // The list is sorted as Aaa, WGS84, Zzz, so this is the system in force, and its question must
    // tell what deleting means for the job.
    EXPECT_NE(questionAt(GUI::KEYCODE_PAGE_DOWN).find("give the job another one"), std::string::npos);
    EXPECT_EQ(selected(), "Zzz");
    answer(4);
    driver.F(4);
    // WGS84 is the row next to the deleted last one. It becomes both the selected row and the
    // system in force.
    EXPECT_EQ(selected(), "WGS84");
    EXPECT_EQ(info().GetCurrentTransformationSet()->GetName(), L"WGS84");
    EXPECT_NE(driver.Screen().message.Find(L"WGS84"), -1) << "the user is told";
}

TEST_F(ManagementTest, PartsThatWereComputedForASystemGoWithItUnlessTheyAreUsedElsewhere)
{
    const auto transformation = [](const wchar_t* name, const ODM::DbTransformationParamC& parameters) {
        return add(ODM::DbTransformationC(name, 0, 0, parameters));
    };
    const auto location = transformation(L"Location", CVT::Helmert2dTrfParamC());
    const auto shared = transformation(L"Shared", CVT::Approx1dTrfParamC());
    ODM::DbHybrid3dTrfParamC parts;
    parts.SetLocationTransformation(location);
    parts.SetHeightTransformation(shared);
    const auto hybrid = transformation(L"Hybrid", parts);
    ODM::DbHybrid3dTrfParamC other;
    // Gives the height part a second user besides Hybrid, so it has to outlive the deletion.
    other.SetHeightTransformation(shared);
    transformation(L"Other", other);
    TransactionManagerC::Write([&] {
        // The pair hangs on the location part, two steps below the system, and has to go with it.
        ODM::DbControlPointPairC::CreateControlPointPair(database())->SetTransformation(location);
        // addSystem and add open write transactions of their own inside this one, so the set-up
        // relies on nested writes.
        auto system = addSystem("One step", SystemC::TSK_OneStep);
        system->SetProjectedTransformation(hybrid);
        system->SetProjection(add(ODM::DbProjectionC(L"Computed", 0, 0, CVT::MercatorPrjParamC())));
    });

    openManagement();
    // The beginning of a name is enough to select its row.
    driver.Type("One");
    answer(4);
    driver.F(4);
    EXPECT_EQ(names(), std::vector<std::string>{"WGS84"});
    EXPECT_FALSE(hybrid.IsInDB());
    EXPECT_FALSE(location.IsInDB());
    EXPECT_TRUE(shared.IsInDB());
    EXPECT_FALSE(find<ODM::DbProjectionC>("Computed").IsInDB());
    EXPECT_TRUE(ODM::DbControlPointPairExtentC(database()).IsEmpty());
    // The ellipsoid stays although no system uses it any more: it is not among the parts computed
    // for the system.
    EXPECT_TRUE(find<ODM::DbEllipsoidC>("One step").IsInDB());
}

TEST_F(ManagementTest, ARecordInUseStaysWithAllThatBelongsToIt)
{
    const auto helmert = add(ODM::DbTransformationC(L"Used", 0, 0, CVT::Helmert3dTrfParamC()));
    TransactionManagerC::Write([&] {
        ODM::DbControlPointPairC::CreateControlPointPair(database())->SetTransformation(helmert);
        addSystem("Town")->SetDatumTransformation(helmert);
    });
    const UTL::RefPtrC<TransformationListIteratorC> list(new TransformationListIteratorC(database()));
    unsigned long message = 0;
    answer(1, &message);
    EXPECT_FALSE(list->Delete());
    EXPECT_EQ(message, 1059UL);
    // The refusal must come before anything is taken away; a record kept without its pair would
    // have lost what it was computed from.
    EXPECT_EQ(helmert->GetControlPointPairSet()->Count(), 1UL);
}

TEST_F(ManagementTest, AChoiceKeepsItsEntryUnlessAnotherOneIsTaken)
{
    addEllipsoid("First");
    addEllipsoid("Second");
    addSystem("Town");
    TransactionManagerC::Write(
        [] { find<SystemC>("Town")->SetReferenceEllipsoid(find<ODM::DbEllipsoidC>("Second")); });
    openManagement();
    driver.Type("Town");
    driver.F(3);
    // Selects another row, leaves the list in the given way and checks that the entry is still
    // Second. Each call opens the list anew, so it also shows that the way before it changed
    // nothing.
    const auto leaveBy = [this](const std::function<void()>& way) {
        openLine("Ellipsoid");
        EXPECT_EQ(selected(), "Second");
        driver.Type("First");
        way();
        EXPECT_EQ(value("Ellipsoid"), "Second");
    };
    leaveBy([this] { driver.Esc(); });
    leaveBy([this] { driver.F(6, true); });
    // Leaves from a page opened above the list, so the list is left without a key of its own.
    leaveBy([this] {
        driver.F(3);
        driver.F(6, true);
    });
    openLine("Ellipsoid");
    type("First");
    EXPECT_EQ(value("Ellipsoid"), "First");
}

TEST_F(ManagementTest, LeavingTheListNeverChoosesANeighbour)
{
    addSystem("Town");
    for (const char* name : {"First", "Mine", "Next"})
        addEllipsoid(name);
    openManagement();
    driver.Type("Town");
    driver.F(3);
    // Mine lies between First and Next, so a wrong row would show as one of these neighbours.
    chooseRow("Ellipsoid", "Mine");

    openLine("Ellipsoid");
    driver.F(3);
    enter("Name", "Renamed");
    driver.F(1);
    // Renamed now sorts behind Next and another row is selected, so the entry must follow the
    // record, neither its old name nor its old place.
    driver.Type("First");
    driver.F(6, true);
    EXPECT_EQ(value("Ellipsoid"), "Renamed");

    openLine("Ellipsoid");
    answer(4);
    driver.F(4);
    driver.Esc();
    // With its record deleted the entry becomes empty instead of passing to the row that moved up.
    EXPECT_EQ(value("Ellipsoid"), "");
}

TEST_F(ManagementTest, OtherPagesGetTheChoiceWithoutItsComingIntoForce)
{
    addSystem("Town");
    const UTL::RefPtrC<CrdSysListModelC> model(new CrdSysListModelC);
    // The name in the model decides which row is selected at the start.
    model->SetName(L"Town");
    auto* application = new GUI::SingleControllerAppC;
    application->SetController(new CrdSysManagementControllerC(application, model.get(), true));
    GUI::AppMgntC::SetActiveApp(application);
    OBS::Settle();
    EXPECT_EQ(selected(), "Town");
    // With true given to the controller F1 hands the choice to the model, while in the list opened
    // by openManagement it changes the system in force.
    driver.F(1);
    EXPECT_EQ(model->GetTransformationSet().GetName(), L"Town");
    EXPECT_EQ(info().GetCurrentTransformationSet()->GetName(), L"WGS84");
}

TEST_F(ManagementTest, DefaultsComeBackOnlyWhenTheUserAgrees)
{
    add(ODM::DbTransformationC(L"Mine", 0, 0, CVT::Helmert3dTrfParamC()));
    openManagement();
    driver.F(2);
    openLine("Transformation");
    EXPECT_EQ(driver.Screen().keys[KEY_SHIFT_F5].text, L"");
    driver.Type("Mine");
    // The key for the defaults appears after shift F4 and is blank before.
    driver.F(4, true);
    EXPECT_EQ(driver.Screen().keys[KEY_SHIFT_F5].text, L"DFLT");

    // Turns the stored kind to 2D first, so that a reset can be seen: answer 6 leaves it at 2D,
    // answer 4 brings back 3D.
    TransactionManagerC::Write(
        [] { find<ODM::DbTransformationC>("Mine")->SetTransformationParameters(CVT::Helmert2dTrfParamC()); });
    const auto kind = [] { return find<ODM::DbTransformationC>("Mine")->GetTransformationKind(); };
    answer(6);
    driver.F(5, true);
    EXPECT_EQ(kind(), CVT::TRF_HELMERT_2D);
    answer(4);
    driver.F(5, true);
    EXPECT_EQ(kind(), CVT::TRF_HELMERT_3D);
}

TEST_F(ManagementTest, TheUserChoosesBetweenAKeptEllipsoidAndTheBuiltInOneOfItsName)
{
    add(ODM::DbEllipsoidC(L"Clarke 1880", 6378249.2, 1 / 293.4660213, 0, 0));
    openManagement();
    driver.F(2);
    openLine("Ellipsoid");
    driver.Type("Clarke 1880");
    driver.F(4, true);
    // Keeping comes first, since taking the built-in one replaces the 6378249.2 that the other
    // case needs.
    for (const auto& [key, axis] : {std::pair(6, 6378249.2), std::pair(4, 6378249.145)}) {
        // Two boxes follow each other: the first asks about the defaults as such, the second which
        // ellipsoid of this name shall stay.
        answer(4);
        answer(key);
        driver.F(5, true);
        EXPECT_EQ(find<ODM::DbEllipsoidC>("Clarke 1880")->GetSemiMajorAxis(), axis);
    }
}

TEST_F(ManagementTest, AnOpenPageGoesOnWhenTheSystemsWereClosedMeanwhile)
{
    addEllipsoid("Mine");
    openManagement();
    driver.F(2);
    // As for formatting.
    info().ResetCrdSysDatabase();
    info().ResetCurrentTransformationSet();
    // The database was closed under the open page, so the list has to fetch it anew and still find
    // Mine.
    chooseRow("Ellipsoid", "Mine");
    EXPECT_EQ(value("Ellipsoid"), "Mine");
}

TEST_F(ManagementTest, ADamagedFileOfSystemsMakesRoomForANewOneWithWhatCanBeReadAndIsKept)
{
    constexpr std::size_t PAGE = 4096;
    addSystem("Town");
    // The database is closed before its file is read here and overwritten below.
    info().ResetCrdSysDatabase();
    const std::string path = UTL::HostPath("\\System\\JDF\\TRFSET.DAT");
    std::ifstream file(path, std::ios::binary);
    const std::string whole(std::istreambuf_iterator<char>(file), {});
    // Clears the page of the file that holds the given byte, opens the list on it and returns the
    // names that could be saved.
    const auto namesWithout = [&](std::size_t place) {
        std::string damaged = whole;
        // Dividing and multiplying rounds down to the start of a page: byte 5000 gives 4096, and
        // bytes 4096 to 8191 become zero.
        damaged.replace(place / PAGE * PAGE, PAGE, PAGE, '\0');
        std::ofstream(path, std::ios::binary) << damaged;
        unsigned long message = 0;
        answer(1, &message);
        openManagement();
        EXPECT_EQ(message, 9997UL);
        EXPECT_TRUE(UTL::FileExists("\\System\\JDF\\TRFSET.BAD"));
        const std::vector<std::string> found = names();
        // The page and then the database are closed, so the next round can write its own damaged
        // file.
        GUI::AppMgntC::GetActiveApp()->Close(EC_KEY_QUIT);
        OBS::Settle();
        info().ResetCrdSysDatabase();
        return found;
    };
    using NamesT = std::vector<std::string>;
    EXPECT_EQ(namesWithout(0), NamesT{"WGS84"});
    // The page with the name itself is lost, so Town cannot come back; damage to the last page,
    // below, leaves it readable.
    EXPECT_EQ(namesWithout(whole.find("Town")), NamesT{"WGS84"});
    EXPECT_EQ(namesWithout(whole.size() - 1), (NamesT{"Town", "WGS84"}));

    // No room for a new one: the old one waits in its place.
    std::ofstream(path, std::ios::binary) << whole.substr(0, whole.size() - PAGE) + std::string(PAGE, '\0');
    // Without space no new file can be made, and there is no database to be had. The damaged file
    // must stay where it is until there is room.
    instrument.memory().setSpace(BSS::HAL::MEM_SYSTEM, 0);
    EXPECT_FALSE(info().GetCoordSysDatabase());
    instrument.memory().setSpace(BSS::HAL::MEM_SYSTEM, whole.size() * 100);
    answer(1);
    openManagement();
    // Town is read from the file left in place, so the failed attempt before cost nothing.
    EXPECT_EQ(names(), (NamesT{"Town", "WGS84"}));
}
