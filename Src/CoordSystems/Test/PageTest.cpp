/*
 * Drives the coordinate system pages through simulated keys, then compares what the lines show
 * with what the database or the job's model holds. The templates pair a record name with a
 * function that fills a parameter set and one that checks it again, so that a single loop covers
 * differing parameter classes. Answers to message boxes are registered before the key that brings
 * up the box.
 */
#include "CoordSystemsTest.h"

#include "../BuiltInRecords.h"

#include "CoordSystems/FWK_CrdSysGeneralDialog.h"

#include <numbers>

using namespace FWK;

namespace {

class PageTest : public CoordSystemsTest {
protected:
    /** The list of a kind of parts, from the page of a new system. */
    void openList(const char* label)
    {
        openManagement();
        driver.F(2);
        openLine(label);
    }
};

/** A set whose numbers all differ. */
template <class Parameters>
std::unique_ptr<Parameters> Filled()
{
    // The doubles become 0.31, 0.32 and so on, so two fields that a page mixes up differ by far
    // more than the tolerance of ExpectSame. Fields of other types get 1. Repeated calls give
    // equal sets, which lets ExpectSame build its expectation afresh.
    auto parameters = std::make_unique<Parameters>();
    double next = 0.3;
    const auto fill = [&next]<class Field>(Field& field) {
        if constexpr (std::is_same_v<Field, double>)
            field = next += 0.01;
        else
            field = Field(1);
    };
    const auto visitor = [&fill](auto&... fields) { (fill(fields), ...); };
    parameters->visit(visitor);
    return parameters;
}

template <class Parameters>
std::vector<double> NumbersOf(Parameters& parameters)
{
    std::vector<double> numbers;
    const auto visitor = [&numbers](const auto&... fields) { (numbers.push_back(double(fields)), ...); };
    parameters.visit(visitor);
    return numbers;
}

// The cast from void* neither checks nor adjusts the address, so `stored` must point to a set of
// the type Parameters. Case sees to this by taking both functions from one type.
template <class Parameters>
void ExpectSame(void* stored, const char* kind)
{
    const auto expected = Filled<Parameters>();
    const auto numbers = NumbersOf(*static_cast<Parameters*>(stored));
    const auto wanted = NumbersOf(*expected);
    for (size_t i = 0; i < wanted.size(); ++i)
        EXPECT_NEAR(numbers[i], wanted[i], 1e-12) << kind << ", number " << i;
}

template <class Base>
struct CaseT {
    std::unique_ptr<Base> (*filled)();
    void (*expectSame)(void* stored, const char* kind);
    const char* name;
};

template <class Base, class Parameters>
constexpr CaseT<Base> Case(const char* name)
{
    // The lambda is there for its return type: Filled returns a pointer to the derived set, and
    // its address would not convert to a function that returns the base.
    return {[]() -> std::unique_ptr<Base> { return Filled<Parameters>(); }, ExpectSame<Parameters>, name};
}

}  // namespace

TEST_F(PageTest, StoringAProjectionWithoutAChangeKeepsEveryNumber)
{
    using PrjT = CVT::PrjParamC;
    const CaseT<PrjT> cases[] = {
        Case<PrjT, CVT::TransverseMercatorPrjParamC>("TM"),
        Case<PrjT, CVT::UtmPrjParamC>("UTM"),
        Case<PrjT, CVT::LambertPrjParamC>("Lambert 1"),
        Case<PrjT, CVT::ObliqueMercatorPrjParamC>("Oblique"),
        Case<PrjT, CVT::CassiniSoldnerPrjParamC>("Cassini"),
        Case<PrjT, CVT::MercatorPrjParamC>("Mercator"),
        Case<PrjT, CVT::Lambert2PrjParamC>("Lambert 2"),
        Case<PrjT, CVT::PolarStereographicPrjParamC>("Polar"),
        Case<PrjT, CVT::RectifiedSkewedOrthoPrjParamC>("Rso"),
        Case<PrjT, CVT::DoubleStereographicPrjParamC>("Double"),
        Case<PrjT, CVT::TransverseMercatorXXPrjParamC>("XX"),
    };
    for (const auto& each : cases)
        add(ODM::DbProjectionC(each.name, 0, 0, *each.filled()));
    openList("Projection");
    for (const auto& each : cases) {
        // Typing the name moves the list to that row, F3 opens its page and F1 stores it without
        // an edit.
        driver.Type(each.name);
        driver.F(3);
        EXPECT_EQ(value("Name"), each.name);
        driver.F(1);
        const auto stored = find<ODM::DbProjectionC>(each.name);
        // A record that the page did not write would pass the comparison of numbers too, so the
        // time is checked as well; the records were built with zeros above.
        EXPECT_NE(stored->GetModificationTime(), 0) << each.name;
        each.expectSame(stored->GetProjectionParameters(), each.name);
    }
}

TEST_F(PageTest, StoringATransformationWithoutAChangeKeepsEveryNumber)
{
    using TrfT = CVT::TrfParamC;
    const CaseT<TrfT> cases[] = {
        Case<TrfT, CVT::Helmert3dTrfParamC>("3D"),          Case<TrfT, CVT::Helmert2dTrfParamC>("2D"),
        Case<TrfT, CVT::Affine2dTrfParamC>("Affine 2D"),    Case<TrfT, CVT::Approx1dTrfParamC>("Height"),
        Case<TrfT, CVT::AffineCol3dTrfParamC>("Affine 3D"),
    };
    for (const auto& each : cases)
        add(ODM::DbTransformationC(each.name, 0, 0, *each.filled()));
    ODM::DbHybrid3dTrfParamC parts;
    // The part is looked up in the database, so the loop above has to add "2D" first. The height
    // part stays unset, and storing the page must keep it null.
    parts.SetLocationTransformation(find<ODM::DbTransformationC>("2D"));
    add(ODM::DbTransformationC(L"Parts", 0, 0, parts));

    openChoice(new TransformationComboLineC);
    for (const auto& each : cases) {
        driver.Type(each.name);
        driver.F(3);
        driver.F(1);
        const auto stored = find<ODM::DbTransformationC>(each.name);
        EXPECT_NE(stored->GetModificationTime(), 0) << each.name;
        each.expectSame(stored->GetTransformationParameters(), each.name);
    }
    driver.Type("Parts");
    driver.F(3);
    driver.F(1);
    const auto& stored = dynamic_cast<ODM::DbHybrid3dTrfParamC&>(
        *find<ODM::DbTransformationC>("Parts")->GetTransformationParameters());
    EXPECT_EQ(stored.GetLocationTransformation()->GetName(), L"2D");
    EXPECT_FALSE(stored.GetHeightTransformation().Ptr());
}

TEST_F(PageTest, TheMeridianOfAUtmZoneFollowsItsNumber)
{
    openList("Projection");
    driver.F(2);
    enter("Name", "Zone 32");
    openLine("Type");
    // One step down from the first type leads to UTM with zone 1: 6 * 1 - 183 = -177 degrees. Zone
    // 32 below gives 6 * 32 - 183 = 9.
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Enter();
    EXPECT_EQ(value("Central meridian"), "-177°00'00.00000\"");
    enter("Zone", "61");
    // UTM has the zones 1 to 60, so 61 is refused with message 66 and nothing is stored; the page
    // keeps its other entries.
    unsigned long message = 0;
    answer(1, &message);
    driver.F(1);
    EXPECT_EQ(message, 66UL);
    EXPECT_FALSE(find<ODM::DbProjectionC>("Zone 32").IsInDB());
    enter("Zone", "32");
    EXPECT_EQ(value("Central meridian"), "9°00'00.00000\"");
    driver.F(1);
    const auto stored = find<ODM::DbProjectionC>("Zone 32");
    EXPECT_EQ(dynamic_cast<CVT::UtmPrjParamC&>(*stored->GetProjectionParameters()).GetZoneNumber(), 32);
}

TEST_F(PageTest, ATransformationIsEnteredInSecondsAndPartsPerMillion)
{
    openList("Transformation");
    driver.F(2);
    openLine("Name");
    driver.Type("Mine");
    driver.F(6);
    enter("Frame rotation X", "1");
    openLine("Scale");
    driver.Type("5");
    driver.F(1);
    const auto stored = find<ODM::DbTransformationC>("Mine");
    const auto& helmert = dynamic_cast<CVT::Helmert3dTrfParamC&>(*stored->GetTransformationParameters());
    // One second is pi / 648000 radians, since 180 degrees have 648,000 seconds. The entered 5
    // means 5 millionths added to 1, hence 1.000005.
    EXPECT_NEAR(helmert.GetRotationX(), std::numbers::pi / 648000, 1e-18);
    EXPECT_NEAR(helmert.GetScale(), 1.000005, 1e-15);
}

TEST_F(PageTest, ANationalProjectionDictatesTheEllipsoid)
{
    addEllipsoid("Mine");
    ASSERT_TRUE(AddNationalProjections(database()));
    // With the ellipsoid gone, choosing Romania has to create it anew: the checks below find
    // Krassowski with its flattening again.
    TransactionManagerC::Write([] { find<ODM::DbEllipsoidC>("Krassowski")->DeleteObject(); });
    openManagement();
    driver.F(2);
    chooseRow("Ellipsoid", "Mine");
    chooseRow("Projection", "Romania");
    EXPECT_EQ(value("Ellipsoid"), "Krassowski");
    EXPECT_NEAR(find<ODM::DbEllipsoidC>("Krassowski")->GetFlattening(), 1 / 298.3, 1e-15);
    openLine("Projection");
    // Two pages up reach the row <None>. The ellipsoid chosen earlier must then come back, so the
    // page has to remember it while a projection dictates another.
    driver.Key(GUI::KEYCODE_PAGE_UP);
    driver.Key(GUI::KEYCODE_PAGE_UP);
    driver.F(1);
    EXPECT_EQ(value("Projection"), "<None>");
    EXPECT_EQ(value("Ellipsoid"), "Mine");

    chooseRow("Projection", "Romania");
    enter("Name", "Town");
    driver.F(1);
    // The box appears during the F1 that follows, so its handler is set first. F1 in the box
    // accepts, and Town becomes the current system.
    driver.AtModal([this] {
        EXPECT_EQ(driver.Screen().box->text.Find(L"Town has no transformation from WGS84"), 0);
        driver.F(1);
    });
    driver.F(1);
    EXPECT_EQ(info().GetCurrentTransformationSet()->GetName(), L"Town");
}

TEST_F(PageTest, InAJobTheFirstLineChoosesAndTheOthersShow)
{
    addSystem("Town");
    auto* model = new CrdSysModelC;
    model->SetTransformationSet(*info().GetCurrentTransformationSet());
    auto* page = new CrdSysGeneralDialogC(database(), CrdSysGeneralDialogC::MODE_JOB);
    page->SetModel(model);
    auto* application = new GUI::SingleDialogAppC;
    application->SetDialog(page);
    GUI::AppMgntC::SetActiveApp(application);
    OBS::Settle();
    EXPECT_EQ(driver.Screen().lines.size(), 1U);

    chooseRow("Coord. system", "Town");
    EXPECT_EQ(value("Ellipsoid"), "Town");
    EXPECT_EQ(model->GetTransformationSet().GetName(), L"Town");
    EXPECT_EQ(model->GetTransformationSet().GetKind(), SystemC::TSK_Classic3D);

    chooseRow("Coord. system", "WGS84");
    EXPECT_EQ(model->GetTransformationSet().GetKind(), SystemC::TSK_WGS84);

    // The job has other values than the instrument: they stay until the user takes the others.
    SystemC own = *find<SystemC>("Town");
    // The copy keeps the name Town but gets another ellipsoid, so the name alone does not tell it
    // from the stored system. Esc must leave Own in the model, while F1 on the same name must take
    // the database's values.
    own.SetReferenceEllipsoid(add(ODM::DbEllipsoidC(L"Own", 6377000, 1 / 300.0, 0, 0)));
    model->SetTransformationSet(own);
    page->OnDialogActivated();
    openLine("Coord. system");
    driver.Esc();
    EXPECT_EQ(model->GetTransformationSet().GetReferenceEllipsoid()->GetName(), L"Own");
    openLine("Coord. system");
    driver.F(1);
    EXPECT_EQ(model->GetTransformationSet().GetReferenceEllipsoid()->GetName(), L"Town");

    // The system in force, deleted in the list, leaves its place to another one.
    info().SetCurrentTransformationSet(find<SystemC>("Town").Ptr(), true);
    model->SetTransformationSet(*info().GetCurrentTransformationSet());
    page->OnDialogActivated();
    openLine("Coord. system");
    driver.Type("Town");
    answer(4);
    driver.F(4);
    driver.F(6, true);
    EXPECT_EQ(value("Coord. system"), "WGS84");
    EXPECT_EQ(model->GetTransformationSet().GetKind(), SystemC::TSK_WGS84);
}

TEST_F(PageTest, BuiltInRecordsReplaceThoseOfTheirNameOnly)
{
    add(ODM::DbProjectionC(L"Mine", 0, 0, CVT::MercatorPrjParamC()));
    add(ODM::DbProjectionC(L"Swiss", 0, 4, CVT::MercatorPrjParamC()));
    // The second round must add nothing: Mine stays the one extra projection and Swiss counts
    // among the built-in ones, which gives 1 + 16 + 123 = 140.
    for (int times = 0; times < 2; ++times) {
        EXPECT_TRUE(AddNationalProjections(database()));
        EXPECT_TRUE(AddStatePlaneProjections(database()));
        EXPECT_TRUE(AddBuiltInEllipsoids(database()));
    }
    EXPECT_EQ(ODM::DbProjectionExtentC(database()).Cardinality(), 1U + 16 + 123);
    EXPECT_EQ(ODM::DbEllipsoidExtentC(database()).Cardinality(), 1U + 24);
    EXPECT_EQ(find<ODM::DbProjectionC>("Swiss")->GetProjectionKind(), CVT::PRJ_CUSTOMIZED);
    // Replacing Swiss keeps the status 4 with which it was added and sets the predefined flag
    // beside it.
    EXPECT_EQ(find<ODM::DbProjectionC>("Swiss")->GetStatus(), 4 | ODM::CS_PREDEFINED);
    EXPECT_EQ(find<ODM::DbProjectionC>("Mine")->GetProjectionKind(), CVT::PRJ_MERCATOR);

    const auto texas = find<ODM::DbProjectionC>("Texas South NAD83");
    const auto& lambert = dynamic_cast<CVT::Lambert2PrjParamC&>(*texas->GetProjectionParameters());
    EXPECT_EQ(lambert.GetFalseN(), 5000000);
    EXPECT_NEAR(lambert.GetLambda0(), -98.5 * std::numbers::pi / 180, 1e-15);
}

TEST_F(PageTest, ResidualsAreDistributedOnlyWhereControlPointsLeaveSome)
{
    const auto plain = add(ODM::DbTransformationC(L"Plain", 0, 0, CVT::Helmert3dTrfParamC()));
    const auto computed = add(ODM::DbTransformationC(L"Computed", 0, 0, CVT::Helmert3dTrfParamC()));
    addSystem("Town");
    TransactionManagerC::Write([&] {
        // The control point pair belongs to Computed and not to Plain, which is what makes the two
        // behave differently on the page.
        ODM::DbControlPointPairC::CreateControlPointPair(database())->SetTransformation(computed);
        find<SystemC>("Town")->SetDatumTransformation(computed);
        find<SystemC>("Town")->SetResidualDistributionKind(SystemC::RDK_Multiquadric);
    });
    openManagement();
    driver.Type("Town");
    driver.F(3);
    EXPECT_EQ(value("Residuals"), "Multiquadratic");
    openLine("Residuals");
    driver.Key(GUI::KEYCODE_UP);
    driver.Enter();
    openLine("Transformation");
    // Esc keeps the transformation, so the distribution just chosen must stay as well. Choosing
    // Plain then resets it, and F1 stores RDK_None.
    driver.Esc();
    EXPECT_EQ(value("Residuals"), "1/distance^1.5");
    chooseRow("Transformation", "Plain");
    EXPECT_EQ(value("Residuals"), "Not distributed");
    driver.F(1);
    EXPECT_EQ(find<SystemC>("Town")->GetResidualDistributionKind(), SystemC::RDK_None);
    EXPECT_EQ(find<SystemC>("Town")->GetDatumTransformation(), plain);
}
