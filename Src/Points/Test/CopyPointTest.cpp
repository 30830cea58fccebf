/*
 * Checks what arrives when a point is copied from one job database to another: position, class,
 * mean, notes and code, and what lines and setups refer to once a point has come back. A test
 * usually builds points in the job, copies them through the helper to the office, and reads the
 * outcome from the point copied or from the office's main point of that id. The last point copied,
 * the running count and the helper's overwriting state are shared by the calls of a test, so their
 * order is part of the case.
 */
#include "../../Jobs/Test/JobTest.h"

#include "Framework/FWK_MessageIds.h"
#include "Jobs/FWK_CodeOf.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_LinesAreasManager.h"
#include "Jobs/FWK_SetupInForce.h"
#include "PointEntry/FWK_CodeValues.h"
#include "Points/FWK_CopyPointHelper.h"

namespace FWK {

namespace {

using PositionT = SDI::PositionC;

class CopyPointTest : public JobTest {
protected:
    // The office database is created first and then opened for writing over the connection that
    // the fixture already has, so both jobs can be changed side by side.
    CopyPointTest()
    {
        createJob("Office");
        office.UseConnection(&connection);
        office.Open("Office", ODM::DbDatabaseC::AS_Write);
    }

    // Adds a point to the job, by default at north 10. Each point is stamped one later than the
    // one before, starting at 45001, so the order of the calls is also the order in time. Tests
    // that ask for the latest measurement depend on this.
    ODM::DbTechnicalPointRefC add(const StringC& id, PositionT::CoordinateClassEnumT coordinateClass,
                                  double north = 10)
    {
        ODM::DbTechnicalPointRefC point;
        write([&] {
            point = addPoint(id, coordinateClass, grid(north, 0));
            point->SetTimeStamp(++time);
        });
        return point;
    }

    // Leaves its result in copied and adds to count. Two points copied and two refused make a
    // count of 2, so the number runs on over the calls and is not set back by a refusal.
    bool copy(const ODM::DbTechnicalPointRefC& point, bool asControlPoint = false)
    {
        return helper.CopyPointToDestinationDb(point, copied, count, asControlPoint);
    }

    /** From the office, in the place of what the job has. */
    bool copyBack(const ODM::DbTechnicalPointRefC point)
    {
        // The point comes by value because callers hand in copied, which this very call fills as
        // its output. Through a reference the source would change while it is being copied. The
        // helper is new each time and set to overwrite, so no earlier answer plays a part.
        CopyPointHelperC back(&office, &job);
        back.SetOverwrittingState(CopyPointHelperC::OB_Overwrite);
        return back.CopyPointToDestinationDb(point, copied, count, false);
    }

    // Gives the first ordinate of the point that the office shows for this id, which may be a
    // mean, a control point or one of several measurements. An id that the office lacks must not
    // be asked for, as the result is used without a check.
    double northOf(const StringC& id) const
    {
        return DBCommonFunctionsC::GetMain(id, &office)->GetPosition().GetOrd1();
    }

    // Stands before the helper and the reference below. Members are destroyed in reverse order, so
    // both are gone before the database they refer to.
    ODM::DbDatabaseC office;
    CopyPointHelperC helper{&job, &office};
    ODM::DbTechnicalPointRefC copied;
    unsigned short count = 0;
    double time = 45000;
};

// A control point and a measured one go over at north 1 and are then moved to 2 in the job. The
// one answer must hold for both: each copy fails, the office keeps 1 and copied is null. Setting
// the state to overwrite lifts the refusal, and A arrives at 2.
TEST_F(CopyPointTest, OneAnswerHoldsForAllPointsThatAreThere)
{
    const std::pair<const wchar_t*, PositionT::CoordinateClassEnumT> points[] = {
        {L"A", PositionT::CLASS_CONTROL}, {L"B", PositionT::CLASS_MEASURED}};
    for (const auto& [id, ownClass] : points)
        EXPECT_TRUE(copy(add(id, ownClass, 1)));
    unsigned long question = 0;
    answer(6, &question);
    for (const auto& [id, ownClass] : points) {
        const auto point = DBCommonFunctionsC::GetMain(id, &job);
        // The class is given again after the new position, so the point ends in its own class
        // whatever class the position brings. Other tests that move a point do the same.
        write([&] { point->SetPosition(grid(2, 0)), point->SetCoordinateClass(ownClass); });
        EXPECT_FALSE(copy(point));
        EXPECT_EQ(northOf(id), 1);
        EXPECT_TRUE(copied.IsNull());
    }
    EXPECT_EQ(question, MSG_OVERWRITE_POINT);
    EXPECT_EQ(count, 2);
    helper.SetOverwrittingState(CopyPointHelperC::OB_Overwrite);
    EXPECT_TRUE(copy(DBCommonFunctionsC::GetMain(L"A", &job)));
    EXPECT_EQ(northOf(L"A"), 2);
}

// The mean stored in the job is 77 on purpose, far from the real one. If the office shows (10 +
// 10.02) / 2 = 10.01, it has worked out its own from the measurements; 77 would mean that the
// stored value was taken over.
TEST_F(CopyPointTest, MeasurementsOfAnAverageComeTogether)
{
    const auto measured = add(L"A", PositionT::CLASS_MEASURED, 10);
    add(L"A", PositionT::CLASS_MEASURED, 10.02);
    add(L"A", PositionT::CLASS_AVERAGED, 77);
    // A limit of 1 leaves room for the 0.02 between the two measurements, so both can enter the
    // mean.
    write([this] {
        office.GetJobObject()->SetAvgLimitPos(1);
        office.GetJobObject()->SetAvgLimitHgt(1);
    });
    EXPECT_TRUE(copy(measured));
    EXPECT_EQ(count, 4);
    EXPECT_NEAR(northOf(L"A"), 10.01, 1e-6) << "the job forms its own mean";

    // As a control point the place shown in the job is taken, the 77 of the mean, although the
    // point handed in was measured at 10.
    EXPECT_TRUE(copy(measured, true));
    EXPECT_EQ(copied->GetCoordinateClass(), PositionT::CLASS_CONTROL);
    EXPECT_EQ(northOf(L"A"), 77);
}

// With averaging off in the job, the stored mean of 10 must not decide the place. The office shows
// 12, that of the later measurement.
TEST_F(CopyPointTest, WithoutMeansThePointComesAsItWasMeasuredLast)
{
    write([this] { job.GetJobObject()->SetAveragingMode(ODM::DbJobC::AM_None); });
    add(L"A", PositionT::CLASS_MEASURED, 10);
    const auto last = add(L"A", PositionT::CLASS_MEASURED, 12);
    add(L"A", PositionT::CLASS_AVERAGED, 10);
    EXPECT_TRUE(copy(last));
    EXPECT_EQ(northOf(L"A"), 12);
}

// The job averages 10 and 10.4 to 10.2 and keeps 50 out by its status. The office has averaging
// switched off, and the copy has to bring the mean without bringing 50 into it: all three together
// would give about 23.5.
TEST_F(CopyPointTest, AMeanKeepsItsPlaceInAJobThatMadeNone)
{
    const auto measured = add(L"A", PositionT::CLASS_MEASURED, 10);
    add(L"A", PositionT::CLASS_MEASURED, 10.4);
    const auto wrong = add(L"A", PositionT::CLASS_MEASURED, 50);
    add(L"A", PositionT::CLASS_AVERAGED, 10.2);
    write([&] {
        wrong->ModifyAveragingStatus(ODM::DbTechnicalPointC::AS_Never, 0);
        job.GetJobObject()->SetAvgLimitPos(1);
    });
    // Switches averaging off in the office, copies, and tells whether the copy has switched it on
    // again. The first call expects yes. The second expects no, since by then the helper has
    // brought averaging once and the setting found is taken as somebody's choice.
    const auto copyWithoutMeans = [&] {
        write([this] { office.GetJobObject()->SetAveragingMode(ODM::DbJobC::AM_None); });
        EXPECT_TRUE(copy(measured));
        return office.GetJobObject()->GetAveragingMode() != ODM::DbJobC::AM_None;
    };
    EXPECT_TRUE(copyWithoutMeans());
    EXPECT_TRUE(helper.HasBroughtAveraging());
    EXPECT_NEAR(northOf(L"A"), 10.2, 1e-6);
    EXPECT_FALSE(copyWithoutMeans()) << "somebody has switched them off";
}

// The second measurement of A, at 50, lies far outside the limit of 1 and is later than the first.
// In an office without averaging the latest measurement is what shows, so 50 would displace 10 if
// it came along. The second run checks that copying again does not let it in either.
TEST_F(CopyPointTest, AWrongMeasurementStaysBehindWhereNoMeanKeepsItOut)
{
    write([this] { job.GetJobObject()->SetAvgLimitPos(1); });
    const auto measure = [this](const wchar_t* id, double again) {
        const auto first = add(id, PositionT::CLASS_MEASURED, 10);
        add(id, PositionT::CLASS_MEASURED, again);
        add(id, PositionT::CLASS_AVERAGED, 10);
        return first;
    };
    // A point with a mean goes over before averaging is switched off. A therefore meets an office
    // that has already received a mean and was switched off afterwards, not one that is still
    // empty.
    EXPECT_TRUE(copy(measure(L"Held", 10)));
    write([this] { office.GetJobObject()->SetAveragingMode(ODM::DbJobC::AM_None); });
    const auto point = measure(L"A", 50);
    for (int run = 0; run < 2; ++run) {
        EXPECT_TRUE(copy(point));
        EXPECT_EQ(northOf(L"A"), 10);
    }
}

// A point that has a place in the office and then comes with a height alone must keep the place
// and take the height. North stays 10 and the third ordinate becomes 312, for a control point as
// for a measured one. The zeros given with the height must not arrive as coordinates.
TEST_F(CopyPointTest, AHeightAloneLeavesAPointItsPlace)
{
    helper.SetOverwrittingState(CopyPointHelperC::OB_Overwrite);
    // Copies the point with its full position first, then replaces that in the job by a height of
    // 312 and copies again. Only the second result is returned, as the first copy is expected to
    // succeed in any case.
    const auto level = [this](const ODM::DbTechnicalPointRefC& point) {
        EXPECT_TRUE(copy(point));
        write([&] {
            PositionT levelled({4, 1, 2}, {0, 0, 312});
            levelled.SetCoordinateClass(PositionT::CLASS_CONTROL);
            point->SetPosition(levelled);
        });
        return copy(point);
    };
    for (const auto& [id, there] :
         {std::pair(L"A", PositionT::CLASS_CONTROL), std::pair(L"B", PositionT::CLASS_MEASURED)}) {
        SCOPED_TRACE(there);
        EXPECT_TRUE(level(add(id, there, 10)));
        EXPECT_EQ(northOf(id), 10);
        EXPECT_EQ(copied->GetPosition().GetOrd3(), 312);
    }
    // This point has its place in ellipsoidal coordinates. The height cannot be joined to it, so
    // the second copy is refused and the first ordinate in the office stays 0.8.
    const auto point = add(L"C", PositionT::CLASS_MEASURED);
    write([&] {
        using CrsT = SDI::CoordinateReferenceSystemC;
        PositionT place({CrsT::SYSTEM_ELLIPSOIDAL, CrsT::DATUM_WGS84, CrsT::HEIGHT_ELLIPSOIDAL},
                        {0.8, 0.2, 300});
        place.SetCoordinateClass(PositionT::CLASS_MEASURED);
        point->SetPosition(place);
    });
    EXPECT_FALSE(level(point)) << "without a projection it has no easting and northing";
    EXPECT_EQ(northOf(L"C"), 0.8);
}

// The reverse order: the height is in the office first and the place follows with a measurement.
// The office must show both together, north 20 from the measurement and height 312 from the
// control point.
TEST_F(CopyPointTest, AHeightThatIsThereTakesThePlaceOfTheCopy)
{
    const auto height = add(L"A", PositionT::CLASS_CONTROL);
    write([&] {
        PositionT levelled({4, 1, 2}, {0, 0, 312});
        levelled.SetCoordinateClass(PositionT::CLASS_CONTROL);
        height->SetPosition(levelled);
    });
    EXPECT_TRUE(copy(height));
    EXPECT_TRUE(copy(add(L"A", PositionT::CLASS_MEASURED, 20)));
    EXPECT_EQ(northOf(L"A"), 20);
    EXPECT_EQ(DBCommonFunctionsC::GetMain(L"A", &office)->GetPosition().GetOrd3(), 312);

    // Copied on with its place it is a control point like others.
    EXPECT_TRUE(copyBack(DBCommonFunctionsC::GetMain(L"A", &office)));
    EXPECT_EQ(copied->GetPosition().GetCoordinateSubClass(), PositionT::SUBCLASS_FULL);
}

// A has one measurement, B has two and their mean, so the office holds 1 + 2 + 1 = 4 points after
// the first run. The second run must leave it at 4, with A still a plain measurement. Were the
// same measurement added again, A would turn into a mean of two equal values.
TEST_F(CopyPointTest, MeasurementsCopiedAgainMakeNoMeanWithThemselves)
{
    const auto once = add(L"A", PositionT::CLASS_MEASURED, 10);
    const auto twice = add(L"B", PositionT::CLASS_MEASURED, 10);
    add(L"B", PositionT::CLASS_MEASURED, 10.02);
    add(L"B", PositionT::CLASS_AVERAGED, 10.01);
    for (int run = 0; run < 2; ++run) {
        EXPECT_TRUE(copy(once));
        // In the second run there is nothing new to bring. The copy still counts as a success, but
        // gives no point back.
        EXPECT_EQ(copied.IsNull(), run == 1);
        EXPECT_TRUE(copy(twice));
        EXPECT_EQ(DBCommonFunctionsC::GetMain(L"A", &office)->GetCoordinateClass(),
                  PositionT::CLASS_MEASURED);
        EXPECT_EQ(ODM::DbTechnicalPointExtentC(&office).Cardinality(), 4);
    }
}

// The same measurement, moved from 10 to 12 in the job, is a conflict and not a further
// measurement. It is refused first, with the question asked, and then replaces its copy when
// overwriting is set. The office ends with one point, so nothing was added beside the old one.
TEST_F(CopyPointTest, ACorrectedMeasurementReplacesItsCopy)
{
    const auto first = add(L"A", PositionT::CLASS_MEASURED, 10);
    EXPECT_TRUE(copy(first));
    write([&] { first->SetPosition(grid(12, 0)), first->SetCoordinateClass(PositionT::CLASS_MEASURED); });
    unsigned long question = 0;
    answer(6, &question);
    EXPECT_FALSE(copy(first));
    EXPECT_EQ(question, MSG_OVERWRITE_POINT);
    EXPECT_EQ(northOf(L"A"), 10);
    helper.SetOverwrittingState(CopyPointHelperC::OB_Overwrite);
    EXPECT_TRUE(copy(first));
    EXPECT_EQ(northOf(L"A"), 12);
    EXPECT_EQ(ODM::DbTechnicalPointExtentC(&office).Cardinality(), 1);
}

// The copy in the office still has 10 when the original is corrected to 12. Copying back is set to
// overwrite and reports success, yet the original must keep its 12.
TEST_F(CopyPointTest, WhereItWasMadeAMeasurementGivesWayToNoCopy)
{
    const auto first = add(L"A", PositionT::CLASS_MEASURED, 10);
    write([&] { first->SetCreatorApplication(ODM::DbApplicationC::CreateApplication(&job, L"", 0, 1)); });
    EXPECT_TRUE(copy(first));
    // The correction comes after the copy, so the two differ by the time the copy goes back.
    write([&] { first->SetPosition(grid(12, 0)), first->SetCoordinateClass(PositionT::CLASS_MEASURED); });
    EXPECT_TRUE(copyBack(copied));
    EXPECT_EQ(first->GetPosition().GetOrd1(), 12);
}

// The refusal concerns the corrected measurement alone; another one of the same id still has to
// come. The kept copy stays at 10 and is barred from the mean, so 14 is what shows. If the
// corrected 12 had come too, the mean would be 13, and with the kept 10 counted it would be 12.
TEST_F(CopyPointTest, WhoKeepsAMeasurementGetsTheNewOneAllTheSame)
{
    const auto first = add(L"A", PositionT::CLASS_MEASURED, 10);
    EXPECT_TRUE(copy(first));
    const auto kept = copied;
    write([&] {
        kept->ModifyAveragingStatus(ODM::DbTechnicalPointC::AS_Never, 0);
        first->SetPosition(grid(12, 0)), first->SetCoordinateClass(PositionT::CLASS_MEASURED);
    });
    add(L"A", PositionT::CLASS_MEASURED, 14);
    add(L"A", PositionT::CLASS_AVERAGED, 13);
    answer(6);
    EXPECT_TRUE(copy(first));
    EXPECT_EQ(kept->GetPosition().GetOrd1(), 10);
    EXPECT_EQ(northOf(L"A"), 14);
}

// Three measurements carry the notes gate, loose, gate. A measurement brings its own note. The
// control point of the same id brings those of all three, each text once: the repeated gate
// appears a single time, after loose.
TEST_F(CopyPointTest, NotesOfAGnssPointComeAlongAlsoWithItsControlPoint)
{
    using NotesT = ODM::DbTechnicalPointGenResultAccessorC;
    const auto measure = [this](const wchar_t* note) {
        const auto point = add(L"A", PositionT::CLASS_MEASURED);
        write([&] {
            point->SetGPSMeasData({});
            NotesT notes;
            notes.AttachTechPointGenResult(point);
            notes.SetPointAnnotation(1, note, NotesT::AK_Text);
        });
        return point;
    };
    const auto point = measure(L"gate");
    measure(L"loose");
    measure(L"gate");
    helper.SetOverwrittingState(CopyPointHelperC::OB_Overwrite);
    // The list is built before the first pass, so the control point is already in the job when the
    // measurement is copied. The measurement must bring its own note all the same.
    for (const auto& [shown, expected] :
         {std::pair(point, L"gate"), {add(L"A", PositionT::CLASS_CONTROL), L"loose; gate"}}) {
        EXPECT_TRUE(copy(shown));
        NotesT notes;
        notes.AttachTechPointGenResult(copied);
        StringC note;
        NotesT::AnnotationKindT kind{};
        EXPECT_EQ(notes.GetPointAnnotation(1, note, kind), NotesT::RARC_OK);
        EXPECT_EQ(note, expected);
    }
}

// A code comes along if the other job has none of that id, or has one with the same description
// and at least the attributes that the job's code has. Their order does not matter and a further
// one does no harm. Otherwise the point comes without its code, and the helper reports that.
TEST_F(CopyPointTest, CodeComesWithItsValues)
{
    using AttributeT = ODM::DbCodeAttributeDescriptorC;
    using NamesT = std::vector<const wchar_t*>;
    const auto addTree = [](ODM::DbDatabaseC& database, const wchar_t* description, const NamesT& names) {
        auto* const code = ODM::DbCodeDescriptorC::CreateCodeDescriptor(&database);
        code->SetCodeId(L"TREE");
        code->SetDescription(description);
        code->SetIntendedUse(ODM::DbCodeDescriptorC::IUK_PointCode);
        for (const wchar_t* name : names) {
            auto* const attribute = AttributeT::CreateCodeAttributeDescriptor(&database);
            attribute->SetCodeDescriptor(code);
            attribute->SetAttrDescrName(name);
            attribute->SetValueType(ODM::DbVariantC::VT_Long);
        }
        return ODM::DbCodeDescriptorRefC(code);
    };
    // Values are numbered from 12 in the order of the attributes, so Height gets 12 and Girth 13.
    // If values were matched by order and not by name, the case with Girth first would show them
    // swapped.
    const auto giveCode = [](const ODM::DbTechnicalPointRefC& point, const ODM::DbCodeDescriptorRefC& code) {
        auto* const instance = code->CreateCodeInstance();
        instance->SetOwner(point->GetAbstractPoint(), ODM::DbCodeInstanceC::COT_AbstractPoint);
        long number = 12;
        for (const auto& attribute : AttributesOf(*code)) {
            auto* const value = attribute->CreateAttributeInstance();
            value->SetCodeInstance(instance);
            value->SetAttributeValue({ODM::DbVariantC::VT_Long, number++});
        }
    };
    // Reads the values back by attribute name. A point without a code gives an empty map, which is
    // what the cases expect where the code stays behind.
    const auto valuesIn = [](const ODM::DbTechnicalPointRefC& point) {
        std::map<StringC, long> values;
        if (const auto code = CodeOf(point); !code.IsNull())
            for (const auto& value : ValuesOf(*code))
                values[value->GetCodeAttributeDescriptor()->GetAttrDescrName()] =
                    value->GetAttributeValue().GetLongVal();
        return values;
    };
    struct CaseT {
        const char* what;
        const wchar_t* description;
        /** Of the attributes in the other job, if it has the code. */
        std::optional<NamesT> names;
        bool comes;
    };
    const CaseT cases[] = {
        {"new", L"", std::nullopt, true},
        {"in another order", L"", NamesT{L"Girth", L"Height"}, true},
        {"with another attribute", L"", NamesT{L"Height", L"Age"}, false},
        {"with one more", L"", NamesT{L"Age", L"Height", L"Girth"}, true},
        {"described otherwise", L"Fir", NamesT{L"Height", L"Girth"}, false},
    };
    const auto point = add(L"A", PositionT::CLASS_CONTROL);
    write([&] { giveCode(point, addTree(job, L"", {L"Height", L"Girth"})); });
    for (const CaseT& one : cases) {
        SCOPED_TRACE(one.what);
        // Each case gets a database of its own, so the code of one case cannot meet that of
        // another.
        createJob(one.what);
        ODM::DbDatabaseC target;
        target.UseConnection(&connection);
        target.Open(one.what, ODM::DbDatabaseC::AS_Write);
        if (one.names)
            write([&] { addTree(target, one.description, *one.names); });
        CopyPointHelperC copying(&job, &target);
        EXPECT_TRUE(copying.CopyPointToDestinationDb(point, copied, count, false));
        using ValuesT = std::map<StringC, long>;
        EXPECT_EQ(valuesIn(copied), one.comes ? (ValuesT{{L"Height", 12}, {L"Girth", 13}}) : ValuesT());
        EXPECT_EQ(copying.GetWithoutCode(), !one.comes);
        // The reference belongs to the fixture and outlives target, so it has to be cleared before
        // that database goes at the end of the pass.
        copied.Clear();
    }
}

// A point with a code meets a copy that already has one. Its id is reported when the code in the
// office stays although the point's own says something else, such as 15 against 12 or OAK against
// TREE. If either side has no code at all, nothing is reported.
TEST_F(CopyPointTest, NamesThePointsWhoseCodeSaysLessThanThatOfTheirCopy)
{
    struct CodeT {
        const wchar_t* id;
        const wchar_t* girth;
    };
    struct CaseT {
        const wchar_t* what;
        std::optional<CodeT> code;
        std::optional<CodeT> there;
        bool isNamed;
    };
    const CaseT cases[] = {
        {L"the same", CodeT{L"TREE", L"12"}, CodeT{L"TREE", L"12"}, false},
        {L"another value", CodeT{L"TREE", L"15"}, CodeT{L"TREE", L"12"}, true},
        {L"one more value", CodeT{L"TREE", L"15"}, CodeT{L"TREE", L""}, true},
        {L"no value", CodeT{L"TREE", L""}, CodeT{L"TREE", L"12"}, false},
        {L"another code", CodeT{L"OAK", L""}, CodeT{L"TREE", L""}, true},
        {L"none", std::nullopt, CodeT{L"TREE", L"12"}, false},
        {L"none there", CodeT{L"TREE", L"12"}, std::nullopt, false},
    };
    // One descriptor for each database and code id. The cases share both databases, so without
    // this map they would create TREE again and again.
    std::map<std::pair<ODM::DbDatabaseC*, StringC>, ODM::DbCodeDescriptorRefC> codes;
    const auto give = [&](const ODM::DbTechnicalPointRefC& point, ODM::DbDatabaseC& database,
                          const CodeT& code) {
        // The index creates a null entry on first use, and the reference to it stays valid, so
        // filling it below also fills the map for the next call.
        auto& described = codes[{&database, code.id}];
        if (described.IsNull()) {
            described = ODM::DbCodeDescriptorC::CreateCodeDescriptor(&database);
            described->SetCodeId(code.id);
            described->SetIntendedUse(ODM::DbCodeDescriptorC::IUK_PointCode);
            auto* const girth = ODM::DbCodeAttributeDescriptorC::CreateCodeAttributeDescriptor(&database);
            girth->SetCodeDescriptor(described);
            girth->SetAttrDescrName(L"Girth");
            girth->SetValueType(ODM::DbVariantC::VT_WString);
        }
        auto* const instance = described->CreateCodeInstance();
        instance->SetOwner(point->GetAbstractPoint(), ODM::DbCodeInstanceC::COT_AbstractPoint);
        auto* const value = AttributesOf(*described).front()->CreateAttributeInstance();
        value->SetCodeInstance(instance);
        value->SetAttributeValue({ODM::DbVariantC::VT_WString, code.girth});
    };
    for (const auto copiedClass : {PositionT::CLASS_MEASURED, PositionT::CLASS_CONTROL}) {
        for (const CaseT& one : cases) {
            // Control points get an id of their own, as both passes of the outer loop use the same
            // two databases.
            const StringC id = StringC(one.what) + (copiedClass == PositionT::CLASS_CONTROL ? L"!" : L"");
            SCOPED_TRACE(id.ToNarrow());
            const auto first = add(id, PositionT::CLASS_MEASURED);
            EXPECT_TRUE(copy(first));
            // The first point has done its work once its copy is in the office. It is marked as
            // deleted in the job, so the point added next under the same id is the one compared
            // with that copy.
            write([&] {
                first->ModifyStatus(ODM::DbTechnicalPointC::ST_Deleted, 0);
                if (one.there)
                    give(copied, office, *one.there);
            });
            const auto point = add(id, copiedClass);
            if (one.code)
                write([&] { give(point, job, *one.code); });
            // The second pass uses a new helper and copies what is already there. The report must
            // come again, although the point itself brings nothing new.
            for (const char* const time : {"once", "again"}) {
                CopyPointHelperC copying(&job, &office);
                EXPECT_TRUE(copying.CopyPointToDestinationDb(point, copied, count, false));
                // The flag serves as the length of the list: one id if the point is to be named,
                // none otherwise.
                EXPECT_EQ(copying.GetCodesKept(), std::vector<StringC>(one.isNamed, id)) << time;
                EXPECT_TRUE(copying.GetOutsideMean().empty());
            }
        }
    }
}

// Both jobs have TREE as a typed code, but with group and attribute names in different languages,
// Attribute 2 here and Attribut 2 there. The names cannot match, so the value has to find its
// attribute by position: it is stored at index 1 and expected at index 1.
TEST_F(CopyPointTest, TypedCodesAreTheSameInEveryLanguage)
{
    const auto typeTree = [](ODM::DbDatabaseC& database, const StringC& group, const StringC& attribute) {
        auto* const code = ODM::DbCodeDescriptorC::CreateCodeDescriptor(&database);
        auto* const typed = ODM::DbCodeGroupC::CreateCodeGroup(&database);
        typed->SetName(group);
        code->SetCodeId(L"TREE");
        code->SetIntendedUse(ODM::DbCodeDescriptorC::IUK_PointCode);
        code->SetCodeGroup(typed);
        code->ModifyStatus(ODM::DbCodeDescriptorC::ST_TypedIn, 0);
        for (const wchar_t* number : {L" 1", L" 2"}) {
            auto* const text = ODM::DbCodeAttributeDescriptorC::CreateCodeAttributeDescriptor(&database);
            text->SetCodeDescriptor(code);
            text->SetAttrDescrName(attribute + number);
            text->SetValueType(ODM::DbVariantC::VT_WString);
        }
        return ODM::DbCodeDescriptorRefC(code);
    };
    const auto point = add(L"A", PositionT::CLASS_CONTROL);
    write([&] {
        const auto code = typeTree(job, L"Default", L"Attribute");
        auto* const instance = code->CreateCodeInstance();
        instance->SetOwner(point->GetAbstractPoint(), ODM::DbCodeInstanceC::COT_AbstractPoint);
        instance->SetLastEditTime(5);
        auto* const value = AttributesOf(*code)[1]->CreateAttributeInstance();
        value->SetCodeInstance(instance);
        value->SetAttributeValue({ODM::DbVariantC::VT_WString, L"old"});
        typeTree(office, L"Standard", L"Attribut");
    });
    EXPECT_TRUE(copy(point));
    ASSERT_FALSE(CodeOf(copied).IsNull());
    EXPECT_EQ(StoredValues(*CodeOf(copied))[1].GetWStringVal(), L"old");
    EXPECT_EQ(CodeOf(copied)->GetLastEditTime(), 5) << "else it looks like the code of a list";
}

// The office's TREE starts as a copy of the job's and then gets another description. While the
// job's code counts as the user's own, the difference keeps it from coming. Once it is marked as
// having come with a point, the id is enough, and the copy uses the office's descriptor with its
// description Fir.
TEST_F(CopyPointTest, ACodeFromAFileFitsTheOneThatTheOtherJobHasFromItsCodelist)
{
    using CodeC = ODM::DbCodeDescriptorC;
    const auto point = add(L"A", PositionT::CLASS_CONTROL);
    ODM::DbCodeDescriptorRefC tree;
    write([&] {
        tree = addCode(L"TREE", CodeC::IUK_PointCode);
        tree->CreateCodeInstance()->SetOwner(point->GetAbstractPoint(),
                                             ODM::DbCodeInstanceC::COT_AbstractPoint);
        auto* const described = CodeC::CreateCodeDescriptor(&office, *tree);
        described->SetDescription(L"Fir");
    });
    EXPECT_TRUE(copy(point));
    EXPECT_TRUE(CodeOf(copied).IsNull()) << "a code of the user may mean another tree";
    write([&] { tree->ModifyStatus(CodeC::ST_CameWithPoint, 0); });
    CopyPointHelperC again(&job, &office);
    again.SetOverwrittingState(CopyPointHelperC::OB_Overwrite);
    EXPECT_TRUE(again.CopyPointToDestinationDb(point, copied, count, false));
    ASSERT_FALSE(CodeOf(copied).IsNull());
    EXPECT_EQ(CodeOf(copied)->GetDescriptor()->GetDescription(), L"Fir");
}

// Here the office has the code that came with a point, without attributes. The copy adds Girth to
// it and stores 55. The count of one descriptor shows that the existing one was extended and no
// second TREE was put beside it.
TEST_F(CopyPointTest, ACodeThatTheOtherJobHasFromAFileIsFilledInAndTakesTheValues)
{
    using CodeC = ODM::DbCodeDescriptorC;
    const auto point = add(L"A", PositionT::CLASS_CONTROL);
    write([&] {
        const auto tree = addCode(L"TREE", CodeC::IUK_PointCode);
        auto* const girth = ODM::DbCodeAttributeDescriptorC::CreateCodeAttributeDescriptor(&job);
        girth->SetCodeDescriptor(tree);
        girth->SetAttrDescrName(L"Girth");
        girth->SetValueType(ODM::DbVariantC::VT_WString);
        auto* const instance = tree->CreateCodeInstance();
        instance->SetOwner(point->GetAbstractPoint(), ODM::DbCodeInstanceC::COT_AbstractPoint);
        auto* const value = girth->CreateAttributeInstance();
        value->SetCodeInstance(instance);
        value->SetAttributeValue({ODM::DbVariantC::VT_WString, L"55"});
        auto* const bare = CodeC::CreateCodeDescriptor(&office);
        bare->SetCodeId(L"TREE");
        bare->SetIntendedUse(CodeC::IUK_PointCode);
        bare->ModifyStatus(CodeC::ST_CameWithPoint, 0);
    });
    EXPECT_TRUE(copy(point));
    ASSERT_FALSE(CodeOf(copied).IsNull());
    EXPECT_EQ(StoredValues(*CodeOf(copied))[0].GetWStringVal(), L"55");
    EXPECT_EQ(ODM::DbCodeDescriptorExtentC(&office).Cardinality(), 1u);
}

// The copy runs inside a transaction of the caller that is then aborted, which takes back the code
// made in the office. The same helper copies again, so it must not rely on what it created in the
// first try.
TEST_F(CopyPointTest, CodesComeAgainAfterTheCallerGaveUp)
{
    const auto point = add(L"A", PositionT::CLASS_CONTROL);
    write([&] {
        addCode(L"TREE", ODM::DbCodeDescriptorC::IUK_PointCode)
            ->CreateCodeInstance()
            ->SetOwner(point->GetAbstractPoint(), ODM::DbCodeInstanceC::COT_AbstractPoint);
    });
    for (int tries = 0; tries < 2; ++tries) {
        TransactionManagerC whole;
        whole.Begin(true, false);
        EXPECT_TRUE(copy(point));
        EXPECT_FALSE(CodeOf(copied).IsNull());
        whole.Abort();
    }
}

// The line runs from A at 10 to B at 20. A goes to the office, is moved to 50 and comes back in
// the place of the old A. A length of 50 - 20 = 30 shows that the line follows the new point; with
// the old one it would still be 10.
TEST_F(CopyPointTest, LinesRunThroughThePointThatReplacesAnother)
{
    const auto a = add(L"A", PositionT::CLASS_CONTROL, 10);
    const auto b = add(L"B", PositionT::CLASS_CONTROL, 20);
    ODM::DbFeatureRefC line;
    write([&] { line = addLine(L"L"); });
    for (const auto& point : {a, b})
        EXPECT_EQ(LinesAreasManagerC::InsertPointInLine(point, line, &job, 0, true),
                  LinesAreasManagerC::AR_Added);
    EXPECT_TRUE(copy(a));
    write([&] { copied->SetPosition(grid(50, 0)), copied->SetCoordinateClass(PositionT::CLASS_CONTROL); });
    EXPECT_TRUE(copyBack(copied));
    const auto geometry = line->GetGeometry();
    EXPECT_NEAR(dynamic_cast<const GMP::SegmentCollectionC&>(*geometry).GetLength(), 30, 1e-6);
}

// When the station comes back from the office as a new point, the setup must be handed over to it.
// The same setup stays in force, and its station is the point just copied.
TEST_F(CopyPointTest, SetupsStandOnThePointThatReplacesAnother)
{
    const auto station = add(L"S", PositionT::CLASS_CONTROL, 10);
    ODM::DbOptoInstrumentSetupRefC setup;
    write([&] {
        setup = ODM::DbOptoInstrumentSetupC::CreateOptoInstrumentSetup(&job);
        setup->SetStationTechPoint(station);
    });
    EXPECT_TRUE(copy(station));
    write([&] { copied->SetPosition(grid(50, 0)), copied->SetCoordinateClass(PositionT::CLASS_CONTROL); });
    EXPECT_TRUE(copyBack(copied));
    EXPECT_EQ(SetupInForce(&job), setup);
    EXPECT_EQ(setup->GetStationTechPoint(), copied);
}

// Follows the code through the ways a point can meet its copy: unchanged, with another code,
// replaced, joined by one more measurement, and outside the mean. One helper serves the whole
// test, so the lists at the end gather what happened in all the steps.
TEST_F(CopyPointTest, APointThatReplacesAnotherBringsItsCode)
{
    const auto codeOf = [](const ODM::DbTechnicalPointRefC& point) {
        const auto code = DBCommonFunctionsC::GetCodeDescriptor(point);
        return code.IsNull() ? StringC() : code->GetCodeId();
    };
    const auto give = [](const ODM::DbTechnicalPointRefC& point, ODM::DbDatabaseC& database,
                         const wchar_t* id) {
        auto* const code = ODM::DbCodeDescriptorC::CreateCodeDescriptor(&database);
        code->SetCodeId(id);
        code->SetIntendedUse(ODM::DbCodeDescriptorC::IUK_PointCode);
        code->CreateCodeInstance()->SetOwner(point->GetAbstractPoint(),
                                             ODM::DbCodeInstanceC::COT_AbstractPoint);
    };
    unsigned long question = 0;
    for (const auto& corrected :
         {add(L"C", PositionT::CLASS_CONTROL), add(L"M", PositionT::CLASS_MEASURED)}) {
        write([&] { give(corrected, job, L"OAK"); });
        EXPECT_TRUE(copy(corrected));
        EXPECT_TRUE(copy(corrected)) << "nobody is asked where nothing differs";
        EXPECT_TRUE(copied.IsNull());
        write([&] {
            DeleteCode(CodeOf(corrected));
            give(corrected, job, L"BEECH");
        });
        helper.SetOverwrittingState(CopyPointHelperC::OB_Ask);
        answer(4, &question);
        EXPECT_TRUE(copy(corrected));
        EXPECT_EQ(codeOf(copied), L"BEECH");
        // An answer can hold for the points that follow, so the state is set back to asking before
        // the next point takes its turn.
        helper.SetOverwrittingState(CopyPointHelperC::OB_Ask);
    }

    const auto control = add(L"A", PositionT::CLASS_CONTROL);
    const auto measured = add(L"B", PositionT::CLASS_MEASURED);
    // Each copy gets TREE in the office while its original gets POLE in the job, so the code found
    // later tells which side has won.
    for (const auto& point : {control, measured}) {
        EXPECT_TRUE(copy(point));
        write([&] {
            give(copied, office, L"TREE");
            give(point, job, L"POLE");
        });
    }
    helper.SetOverwrittingState(CopyPointHelperC::OB_Overwrite);
    EXPECT_TRUE(copy(control));
    EXPECT_EQ(codeOf(copied), L"POLE");
    write([&] {
        DeleteCode(CodeOf(control));
        control->SetPosition(grid(11, 0)), control->SetCoordinateClass(PositionT::CLASS_CONTROL);
    });
    EXPECT_TRUE(copy(control));
    EXPECT_EQ(codeOf(copied), L"POLE") << "a copy without a code takes none away";
    // The new measurement at 0.01 lies far from the 10 already there and is added without
    // replacing anything. TREE therefore stays, and B appears in both lists below.
    EXPECT_TRUE(copy(add(L"B", PositionT::CLASS_MEASURED, 0.01)));
    EXPECT_EQ(codeOf(copied), L"TREE") << "one more measurement";

    // Another team's tree with the id of a corner without a code.
    for (const wchar_t* id : {L"T1", L"T2"}) {
        // Wrapped in a string so that the text is compared and not the two addresses.
        const bool averages = StringC(id) == L"T1";
        const auto corner = add(id, PositionT::CLASS_MEASURED, 60);
        EXPECT_TRUE(copy(corner));
        write([&] {
            office.GetJobObject()->SetAveragingMode(averages ? ODM::DbJobC::AM_Limits : ODM::DbJobC::AM_None);
            corner->ModifyStatus(ODM::DbTechnicalPointC::ST_Deleted, 0);
            // The code belongs to the abstract point, which the next point of this id shares.
            // Given through the corner, it still reaches the one added below.
            give(corner, job, L"TREE");
        });
        EXPECT_TRUE(copy(add(id, PositionT::CLASS_MEASURED, 10)));
        EXPECT_EQ(northOf(id), averages ? 60 : 10);
        EXPECT_EQ(codeOf(copied), averages ? L"" : L"TREE") << "it goes with what is shown";
    }
    EXPECT_EQ(helper.GetCodesKept(), (std::vector<StringC>{L"B", L"T1"}));
    EXPECT_EQ(helper.GetOutsideMean(), (std::vector<StringC>{L"B", L"T1"})) << "T2 has no mean";
}

}  // namespace

}  // namespace FWK
