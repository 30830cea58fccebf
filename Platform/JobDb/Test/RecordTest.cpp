/*
 * Stores the various records of a job, commits them, and checks that they read back with their
 * values and references intact and that filters, searches and deletions treat them correctly. The
 * tests mostly follow one path: write within a WriteC scope, call reopen so that the answers come
 * from a freshly opened database, then query through extents, iterators and filters. Some also
 * work on free objects, which belong to no database until they are assigned to a stored one. The
 * active coordinate system is shared by the whole process, so the fixture resets it after each
 * test.
 */
#include "JobTest.h"
#include "ODM/Average.h"

namespace ODM {

class RecordTest : public JobTest {
protected:
    // Runs after tests that never set a coordinate system too, so that none inherits the system of
    // the test before it.
    ~RecordTest() override { CVT::ActiveCoordSysC::Uninitialize(); }

    // To be called once the WriteC scope has ended. References taken before stay usable: several
    // tests go on with them after the job has been opened again.
    void reopen()
    {
        job.Close();
        job.Open("SITE", DbDatabaseC::AS_Write);
    }

    // Builds a polyline of one segment from (100, 200) to (toEast, 250). For any toEast above 100
    // that value is the greatest X of its envelope, by which tests recognise the line.
    static GMP::RefCountPtrC<GMP::GeometryC> line(double toEast)
    {
        GMP::RefCountPtrC<GMP::SegmentC> segment = new GMP::LineC;
        segment->SetFromPoint({100, 200, 1});
        segment->SetToPoint({toEast, 250, 2});
        GMP::RefCountPtrC<GMP::Polyline2DC> polyline = new GMP::Polyline2DC;
        polyline->AddSegment(segment);
        polyline->SetSpatialReference(new GMP::UnknownCoordinateSystemC(3));
        return polyline;
    }

    // Two systems made here differ in the false easting alone, which is enough for them to count
    // as different.
    static CVT::TransformationSetC system(double falseEast)
    {
        CVT::TransverseMercatorPrjParamC parameters;
        parameters.SetFalseE(falseEast);
        const CVT::ProjectionC projection("TM", parameters);
        return {1, nullptr, nullptr, nullptr, &projection, nullptr, nullptr, nullptr, "LOCAL", 1, 0};
    }
};

// Builds a net of references: the set points to its ellipsoid, projection, geoid model, CSCS model
// and the hybrid transformation BOTH, which in turn points to SHIFT and HEIGHT. The test follows
// it again after reopening.
TEST_F(RecordTest, CoordinateSystemKeepsItsParts)
{
    {
        WriteC write;
        CVT::UtmPrjParamC utm;
        utm.SetZoneNumber(33);
        DbHelmert3dTrfParamC helmert;
        helmert.SetShiftdX(12.5);
        helmert.SetHeightKind(SDI::CoordinateReferenceSystemC::HEIGHT_ORTHOMETRIC);
        DbTransformationC* shift =
            DbTransformationC::CreateTransformation(&job, {"SHIFT", 60000, CS_PREDEFINED, helmert});
        DbApprox1dTrfParamC plane;
        plane.SetParA(3);
        DbTransformationC* height =
            DbTransformationC::CreateTransformation(&job, {"HEIGHT", 60000, 0, plane});
        // The hybrid holds references to the other two transformations, not parameters of its own,
        // so both must have been created before it.
        DbHybrid3dTrfParamC both;
        both.SetLocationTransformation(shift);
        both.SetHeightTransformation(height);
        // The pair is attached from its own side. SHIFT later lists it in its control point pair
        // set.
        DbControlPointPairC* pair = DbControlPointPairC::CreateControlPointPair(&job);
        pair->SetTransformation(shift);
        DbTransformationControlPointC source;
        source.SetPointId("P1");
        pair->SetSourcePoint(source);

        DbTransformationSetC* set = DbTransformationSetC::CreateTransformationSet(
            &job,
            {DbTransformationSetC::TSK_Classic3D, "SYSTEM", 0, SDI::CoordinateReferenceSystemC::DATUM_LOCAL,
             60000, DbTransformationSetC::RDK_Multiquadric});
        set->SetReferenceEllipsoid(
            DbEllipsoidC::CreateEllipsoid(&job, {"BESSEL", 6377397.155, 1 / 299.15, 1, 1}));
        set->SetProjection(DbProjectionC::CreateProjection(&job, {"UTM", 60000, 0, utm}));
        set->SetDatumTransformation(DbTransformationC::CreateTransformation(&job, {"BOTH", 60000, 0, both}));
        set->SetGeoidModel(DbGeoidModelC::CreateGeoidModel(&job, {"GEOID", "geoid.gem", {}, {}, 1}));
        set->SetCSCSModel(
            DbCSCSModelC::CreateCSCSModel(&job, {"GRID", "a.csc", "b.csc", DbCSCSModelC::CMK_Datum, 1}));
    }
    reopen();
    const DbTransformationSetSortCriterionC byName(SO_Ascending, DbTransformationSetC::SC_Name);
    DbTransformationSetIteratorC sets;
    // A free object serves as the search key. Only the name is filled in, because the criterion
    // byName compares nothing else.
    DbTransformationSetC probe;
    probe.SetName("SYSTEM");
    ASSERT_TRUE(DbTransformationSetExtentC(&job).Find(sets, probe, &byName));
    const DbTransformationSetRefC set = sets.GetElement();
    EXPECT_EQ(set->GetResidualDistributionKind(), DbTransformationSetC::RDK_Multiquadric);
    EXPECT_EQ(set->GetReferenceEllipsoid()->GetSemiMajorAxis(), 6377397.155);
    EXPECT_EQ(set->GetGeoidModel()->GetFileName(), "geoid.gem");
    EXPECT_EQ(set->GetCSCSModel()->GetOriginalFileName(), "b.csc");
    ASSERT_EQ(set->GetProjection()->GetProjectionKind(), CVT::PRJ_UTM);
    // The parameters come back as their base type. The kind is asserted first, so that the cast
    // fits before its result is dereferenced.
    EXPECT_EQ(dynamic_cast<DbUtmPrjParamC*>(set->GetProjection()->GetProjectionParameters())->GetZoneNumber(),
              33);
    ASSERT_EQ(set->GetDatumTransformation()->GetTransformationKind(), CVT::TRF_HYBRID_3D);
    const auto* both =
        dynamic_cast<DbHybrid3dTrfParamC*>(set->GetDatumTransformation()->GetTransformationParameters());
    const DbTransformationRefC shift = both->GetLocationTransformation();
    const auto* helmert = dynamic_cast<DbHelmert3dTrfParamC*>(shift->GetTransformationParameters());
    EXPECT_EQ(helmert->GetShiftdX(), 12.5);
    EXPECT_EQ(helmert->GetHeightKind(), SDI::CoordinateReferenceSystemC::HEIGHT_ORTHOMETRIC);
    DbControlPointPairIteratorC pairs;
    shift->GetControlPointPairSet()->SetupIterator(pairs);
    EXPECT_EQ(pairs.GetElement()->GetSourcePoint().GetPointId(), "P1");

    // Of the three transformations SHIFT, HEIGHT and BOTH, only HEIGHT has this kind: BOTH does
    // not count although it refers to HEIGHT.
    const DbTrfKindFilterC heights(CVT::TRF_HEIGHT_APPROXIMATION);
    EXPECT_EQ(DbTransformationExtentC(&job).Cardinality(&heights), 1);
    // The first argument names status bits that must be set, the second those that must be clear.
    // The projection UTM was stored with status 0, so the first filter finds none and the second
    // finds it.
    const DbPrjStatusFilterC predefined(CS_PREDEFINED, 0), own(0, CS_PREDEFINED);
    EXPECT_EQ(DbProjectionExtentC(&job).Cardinality(&predefined), 0);
    EXPECT_EQ(DbProjectionExtentC(&job).Cardinality(&own), 1);

    // Whatever the system or another transformation refers to cannot be deleted.
    DbTransactionC transaction;
    transaction.Begin(true, false);
    for (DbRefAnyC part : {DbRefAnyC(set->GetReferenceEllipsoid()), DbRefAnyC(set->GetProjection()),
                           DbRefAnyC(set->GetGeoidModel()), DbRefAnyC(set->GetCSCSModel()),
                           DbRefAnyC(set->GetDatumTransformation()), DbRefAnyC(shift)})
        EXPECT_EQ(errorOf([&] { part.DeleteObject(); }), DbErrorC::EK_InUse);
    // Ends the transaction of the refused deletions. The same transaction object is begun again
    // below.
    transaction.Abort();
    EXPECT_TRUE(set->GetReferenceEllipsoid().IsInDB());
    transaction.Begin(true, false);
    // Taken before the set lets go of the ellipsoid: afterwards the set could no longer lead to
    // it.
    const DbEllipsoidRefC ellipsoid = set->GetReferenceEllipsoid();
    // With the last reference gone, the deletion that was refused above succeeds, and IsInDB tells
    // so even before a commit.
    set->SetReferenceEllipsoid({});
    DbRefAnyC(ellipsoid).DeleteObject();
    EXPECT_FALSE(ellipsoid.IsInDB());
}

// A stored feature hands out geometry whose changes do not reach the database. Only setting a
// geometry, or assigning a whole feature within a transaction, changes what is stored.
TEST_F(RecordTest, StoredGeometryChangesBySetGeometryOnly)
{
    DbFeatureRefC feature;
    {
        WriteC write;
        feature = DbFeatureC::CreateFeature(&job);
        feature->SetGeometry(line(110));
    }
    // Reads the greatest X of the envelope: 110 for the line as it was stored, 500 once its
    // vertices have been moved.
    const auto east = [](const GMP::RefCountPtrC<GMP::GeometryC>& geometry) {
        return geometry->GetEnvelope().GetMaxX();
    };
    // Moves the vertices in place, without telling the feature that the geometry came from.
    const auto change = [&](const GMP::RefCountPtrC<GMP::GeometryC>& geometry) {
        geometry->ForEachVertex([](GMP::VertexC& vertex) { vertex.SetX(500); });
    };
    // No transaction is open and no error is expected: the change is made to a geometry that the
    // feature does not keep, so asking again gives 110.
    change(feature->GetGeometry());
    EXPECT_EQ(east(feature->GetGeometry()), 110);
    EXPECT_EQ(feature->GetGeometryType(), GMP::GeometryBaseC::GT_POLYLINE_2D);

    // A free feature hands out its own geometry, and carries it into the stored feature.
    DbFeatureC free = *feature;
    change(free.GetGeometry());
    EXPECT_EQ(east(free.GetGeometry()), 500);
    // The free feature's geometry is not shared with the feature it was copied from.
    EXPECT_EQ(east(feature->GetGeometry()), 110);
    {
        WriteC write;
        *feature = free;
    }
    // Shows that the assignment went into the file and not just into the object in memory.
    reopen();
    EXPECT_EQ(east(feature->GetGeometry()), 500);
}

// Three lines and one area share the feature type, so that a search has to tell them apart by
// geometry kind, id and place.
TEST_F(RecordTest, FeaturesAreFoundByKindNameAndPlace)
{
    using GeometryC = GMP::GeometryBaseC;
    {
        WriteC write;
        for (const char* id : {"L2", "L1", "X"}) {
            DbFeatureC* feature = DbFeatureC::CreateFeature(&job);
            feature->SetFeatureId(id);
            feature->SetFeatureType(DbFeatureC::FT_Ordinary);
            // The comparison counts as 0 or 1: L1 and L2 end at 110, X ends at 210.
            feature->SetGeometry(line(110 + 100 * (id[0] == 'X')));
        }
        DbFeatureC* area = DbFeatureC::CreateFeature(&job);
        // "L0" sorts before "L1" by id alone. A search for lines that ignored the geometry kind
        // would stop at this area.
        area->SetFeatureId("L0");
        area->SetFeatureType(DbFeatureC::FT_Ordinary);
        // The area gets a geometry type but no geometry, and must still be sorted by its kind.
        area->SetGeometryType(GeometryC::GT_AREA);
    }
    const DbFeatureExtentC extent(&job);
    const DbFeatureSortCriterionC byKind(SO_Ascending, DbFeatureC::SC_TypeAndId);
    // Returns the id of the feature found, or "-" when there is none. The criterion byKind makes
    // the geometry type of the probe part of the key.
    const auto find = [&](const char* id, int type, int compareType) -> std::string {
        DbFeatureC probe;
        probe.SetFeatureId(id);
        probe.SetFeatureType(DbFeatureC::FT_Ordinary);
        probe.SetGeometryType(GeometryC::TypeT(type));
        DbFeatureIteratorC features;
        return extent.Find(features, probe, &byKind, compareType)
                   ? features.GetElement()->GetFeatureId().ToNarrow()
                   : "-";
    };
    EXPECT_EQ(find("", GeometryC::GT_POLYLINE_2D, CT_AtOrAfter), "L1");
    // Asking for a 3D polyline finds the 2D lines as well: for this search the two kinds are one.
    EXPECT_EQ(find("", GeometryC::GT_POLYLINE_3D, CT_AtOrAfter), "L1");
    // L1 exists, but as a line, so an exact search for an area of that id finds nothing.
    EXPECT_EQ(find("L1", GeometryC::GT_AREA, CT_Equal), "-");
    // No line has an id from "Z" on, and the search does not go over to a feature of another kind.
    EXPECT_EQ(find("Z", GeometryC::GT_POLYLINE_2D, CT_AtOrAfter), "-");
    // The star is a wildcard. Compared as a plain character it would sort before "L" and lead to
    // L1.
    EXPECT_EQ(find("*2", GeometryC::GT_POLYLINE_2D, CT_AtOrAfter), "L2");

    const DbFeatureGeometryTypeFilterC lines(48);
    EXPECT_EQ(extent.Cardinality(&lines), 3);
    DbFeatureRectangleFilterC rectangle;
    rectangle.SetRectangle({{0, 150, 0}, {210, 300, 0}, {3, 1, 0}});
    // The three lines share their starting point (100, 200) and differ in where they end, so the
    // choice of X alone cannot rest on the first vertex. The assertion also makes sure that there
    // is an element to dereference.
    ASSERT_EQ(extent.Cardinality(&rectangle), 1);
    EXPECT_EQ(extent.SelectElement(&rectangle)->GetFeatureId(), "X");
}

// The code instances link a descriptor to an owner, which may be a feature or a free code. The
// filters have to follow these links from the feature's side.
TEST_F(RecordTest, FeaturesAreFoundByCodeAndCreator)
{
    DbCodeDescriptorRefC fence;
    DbApplicationRefC survey;
    {
        WriteC write;
        fence = DbCodeDescriptorC::CreateCodeDescriptor(&job);
        const DbCodeDescriptorRefC wall = DbCodeDescriptorC::CreateCodeDescriptor(&job);
        survey = DbApplicationC::CreateApplication(&job, "SURVEY", 1, 5);
        for (const char* id : {"F1", "W1", "F2"}) {
            DbFeatureC* feature = DbFeatureC::CreateFeature(&job);
            feature->SetFeatureId(id);
            // F1 and F2 get the fence, W1 gets the wall.
            DbCodeInstanceC* code = (id[0] == 'F' ? fence : wall)->CreateCodeInstance();
            code->SetOwner(feature, DbCodeInstanceC::COT_Feature);
            // Only F2 has a creator, so the filter by application can be told from the one by
            // code.
            if (id[1] == '2')
                feature->SetCreatorApplication(survey);
        }
        // The fence also has an owner that is no feature. It must not turn up among the features
        // found by this code.
        fence->CreateCodeInstance()->SetOwner(DbFreeCodeC::CreateFreeCode(&job),
                                              DbCodeInstanceC::COT_FreeCode);
    }
    reopen();
    const auto found = [this](const DbFeatureFilterC& filter) {
        std::string ids;
        for (const DbFeatureRefC& feature : all(&filter))
            ids += feature->GetFeatureId().ToNarrow() + " ";
        return ids;
    };
    DbFeatureCodeDescriptorFilterC codes;
    // A filter without descriptors selects nothing, rather than everything.
    EXPECT_EQ(found(codes), "");
    // The same filter object is used again: descriptors appended later take effect in the next
    // selection.
    codes.AppendCodeDescriptor(fence);
    EXPECT_EQ(found(codes), "F1 F2 ");
    EXPECT_EQ(found(DbFeatureApplicationFilterC(survey)), "F2 ");

    // Takes features and free codes alike, since both offer a set of code instances. The
    // descriptors are collected as references and compared as such.
    const auto codesOf = [](const auto& owner) {
        std::vector<DbCodeDescriptorRefC> descriptors;
        DbCodeInstanceIteratorC instances;
        for (owner->GetCodeInstanceSet()->SetupIterator(instances); instances.Not_done(); instances.Advance())
            descriptors.push_back(instances.GetElement()->GetDescriptor());
        return descriptors;
    };
    // The first feature is F1. Its descriptor equals the reference that was taken before the job
    // was reopened.
    EXPECT_EQ(codesOf(all<DbFeatureC>()[0]), std::vector{fence});
    EXPECT_EQ(codesOf(all<DbFreeCodeC>()[0]), std::vector{fence});
}

// A line is old when it was stored under another coordinate system than the one active now. The
// test switches the system without touching the line, then stores its geometry anew.
TEST_F(RecordTest, LinesOfAnotherCoordinateSystemAreFound)
{
    // Must be set before the line is stored, because the line is later judged by the system that
    // was active then.
    CVT::ActiveCoordSysC::SetActiveCoordinateSystem(system(500000));
    {
        WriteC write;
        DbFeatureC::CreateFeature(&job)->SetGeometry(line(110));
    }
    // Created once and used under both systems: the filter goes by the system that is active when
    // it is applied, not when it was made.
    const DbFeatureOldSystemFilterC old;
    const DbFeatureExtentC extent(&job);
    EXPECT_EQ(extent.Cardinality(&old), 0);
    // Nothing is written here, yet the count goes from 0 to 1.
    CVT::ActiveCoordSysC::SetActiveCoordinateSystem(system(600000));
    EXPECT_EQ(extent.Cardinality(&old), 1);
    {
        WriteC write;
        const DbFeatureRefC feature = extent.SelectElement(&old);
        // Setting the feature's own geometry again is enough to assign it to the active system.
        feature->SetGeometry(feature->GetGeometry());
    }
    EXPECT_EQ(extent.Cardinality(&old), 0);
    // The assignment to the new system must be in the file, not only in memory.
    reopen();
    EXPECT_EQ(extent.Cardinality(&old), 0);
}

// Goes from the definition of a code, through an instance on a point and the check of values, to
// the import into a second database.
TEST_F(RecordTest, CodesWithAttributes)
{
    using AttributeC = DbCodeAttributeDescriptorC;
    {
        WriteC write;
        DbCodeDescriptorC* code = DbCodeDescriptorC::CreateCodeDescriptor(&job);
        code->SetCodeId("TREE");
        DbCodeGroupC* group = DbCodeGroupC::CreateCodeGroup(&job);
        group->SetName("Default");
        // The first argument sets status bits, the second clears them. The import below depends on
        // this group being deactivated.
        group->ModifyStatus(DbCodeGroupC::ST_Deactivated, 0);
        code->SetCodeGroup(group);
        AttributeC* height = AttributeC::CreateCodeAttributeDescriptor(&job);
        height->SetCodeDescriptor(code);
        height->SetValueType(DbVariantC::VT_Long);
        height->SetRangeFrom({DbVariantC::VT_Long, 1});
        height->SetRangeTo({DbVariantC::VT_Long, 50});
        // The range is checked only for attributes with this status, and being mandatory makes an
        // empty value an error.
        height->ModifyCodeAttrDescrStatus(AttributeC::CAS_Range | AttributeC::CAS_Mandatory, 0);
        AttributeC* kind = AttributeC::CreateCodeAttributeDescriptor(&job);
        kind->SetCodeDescriptor(code);
        kind->SetValueType(DbVariantC::VT_WString);
        kind->SetDefault("oak");
        kind->AddChoiceListItem({DbVariantC::VT_WString, "oak"});
        kind->AddChoiceListItem({DbVariantC::VT_WString, "elm"});
        kind->ModifyCodeAttrDescrStatus(AttributeC::CAS_ChoiceList, 0);

        DbCodeInstanceC* instance = code->CreateCodeInstance();
        // The code belongs to the abstract point, not to the measurement that addPoint returns.
        instance->SetOwner(addPoint("A")->GetAbstractPoint(), DbCodeInstanceC::COT_AbstractPoint);
        DbCodeAttributeInstanceC* value = kind->CreateAttributeInstance();
        value->SetCodeInstance(instance);
        value->SetAttributeValue({DbVariantC::VT_WString, "elm"});
    }
    reopen();
    const DbAbstractPointRefC point = pointOf("A");
    DbCodeInstanceIteratorC instances;
    point->GetCodeInstanceSet()->SetupIterator(instances);
    const DbCodeInstanceRefC instance = instances.GetElement();
    EXPECT_EQ(instance->GetDescriptor()->GetCodeId(), "TREE");
    EXPECT_EQ(instance->GetOwner(), point);
    DbCodeAttributeInstanceIteratorC values;
    instance->GetCodeAttributeInstanceSet()->SetupIterator(values);
    EXPECT_EQ(values.GetElement()->GetAttributeValue().GetWStringVal(), "elm");
    // An empty parent reference selects nothing; it does not mean "any parent".
    const DbCodeAttributeInstanceParentFilterC ofInstance(instance), ofNone({});
    EXPECT_EQ(all(&ofInstance).size(), 1);
    EXPECT_EQ(all(&ofNone).size(), 0);
    const DbCodeAttributeDescriptorParentFilterC ofCode(instance->GetDescriptor()), ofNoCode({});
    EXPECT_EQ(all(&ofCode).size(), 2);
    EXPECT_EQ(all(&ofNoCode).size(), 0);

    // The default order gives the height first and the kind second; complies relies on these
    // positions.
    const std::vector<DbCodeAttributeDescriptorRefC> attributes = all<AttributeC>();
    // Checks a free attribute instance, so that values which break the rules never enter the
    // database and no transaction is needed.
    const auto complies = [&](size_t attribute, const DbVariantC& value) {
        DbCodeAttributeInstanceC trial;
        trial.SetCodeAttributeDescriptor(attributes[attribute]);
        trial.SetAttributeValue(value);
        return trial.CheckComplianceWithDescriptor();
    };
    // The upper end of the range, 50, is still allowed; 51 is not.
    EXPECT_EQ(complies(0, {DbVariantC::VT_Long, 50}), DbCodeAttributeInstanceC::CC_Okay);
    EXPECT_EQ(complies(0, {DbVariantC::VT_Long, 51}), DbCodeAttributeInstanceC::CC_Range);
    // The number 5 lies within 1 to 50, but a double is not accepted where a long is expected.
    EXPECT_EQ(complies(0, {DbVariantC::VT_Double, 5}), DbCodeAttributeInstanceC::CC_Type);
    EXPECT_EQ(complies(0, {}), DbCodeAttributeInstanceC::CC_Missing);
    // An empty value is in order here, because this attribute is not mandatory, although it has a
    // choice list.
    EXPECT_EQ(complies(1, {}), DbCodeAttributeInstanceC::CC_Okay);
    EXPECT_EQ(complies(1, {DbVariantC::VT_WString, "oak"}), DbCodeAttributeInstanceC::CC_Okay);
    EXPECT_EQ(complies(1, {DbVariantC::VT_WString, "fir"}), DbCodeAttributeInstanceC::CC_ChoiceList);

    create("OTHER");
    DbDatabaseC other;
    other.UseConnection(&connection);
    other.Open("OTHER", DbDatabaseC::AS_Write);
    // A group of the same name, but active, so that the import has to decide whose status holds.
    DbCodeGroupRefC own;
    {
        // The scope names no database: the write goes to the second one while the first is open
        // too.
        WriteC write;
        own = DbCodeGroupC::CreateCodeGroup(&other);
        own->SetName("Default");
    }
    unsigned long imported = 0;
    unsigned long refused = 0;
    // The code is new to the other database and is imported. The group that was already there
    // takes over the status of the codelist's group.
    DbJobC::ImportCodeDescriptors(&job, &other, imported, refused);
    EXPECT_EQ(imported, 1);
    EXPECT_EQ(own->GetStatus(), DbCodeGroupC::ST_Deactivated) << "as in the codelist";
    {
        WriteC write;
        // Stands for a user who activates the group again after the import.
        own->ModifyStatus(0, DbCodeGroupC::ST_Deactivated);
    }
    // TREE is there already and is refused this time. The second run must not undo the status
    // changed in between.
    DbJobC::ImportCodeDescriptors(&job, &other, imported, refused);
    EXPECT_EQ(refused, 1);
    EXPECT_EQ(own->GetStatus(), 0) << "the user has switched it";
    const DbCodeDescriptorRefC copy = DbCodeDescriptorExtentC(&other).SelectElement(nullptr);
    // Both attribute descriptors came along with the code, and the second import has not doubled
    // them.
    EXPECT_EQ(copy->GetCodeAttributeDescriptorSet()->Count(), 2);
}

// The named values and the annotations of a point live in its generic result. They are written
// through one accessor and read back through others after reopening.
TEST_F(RecordTest, GenericResultBelongsToItsObject)
{
    DbTechnicalPointRefC point;
    {
        WriteC write;
        point = addPoint("A");
        DbGenericResultC* result = point->GetGenericResult("");
        result->SetVariant("byte", {DbVariantC::VT_UChar, 200});
        result->SetVariant("real", {DbVariantC::VT_Double, 2.5});
        result->SetVariant("flag", {DbVariantC::VT_Boolean, true});
        // A value may refer to a point, here to the very point that owns the result.
        result->SetVariant("point", {DbVariantC::VT_TechPointRef, point});
        DbTechnicalPointGenResultAccessorC annotations;
        annotations.AttachTechPointGenResult(point);
        // The text has letters beyond ASCII, which must come back unchanged. A return value of 0
        // means success.
        EXPECT_EQ(annotations.SetPointAnnotation(3, "Grüße", DbTechnicalPointGenResultAccessorC::AK_Kind2),
                  0);
    }
    reopen();
    const DbGenericResultAccessorC values(point->GetGenericResult());
    DbVariantC value;
    ASSERT_TRUE(values.GetVariant("byte", value));
    // Stored as an unsigned byte and read as a double: a variant converts its value to the type
    // asked for. 200 would come out negative if the byte were taken as signed.
    EXPECT_EQ(value.GetDoubleVal(), 200);
    ASSERT_TRUE(values.GetVariant("real", value));
    // 2.5 becomes 3: the conversion to a whole number rounds and does not cut off.
    EXPECT_EQ(value.GetLongVal(), 3);
    ASSERT_TRUE(values.GetVariant("point", value));
    EXPECT_EQ(value.GetTechPointRefVal(), point);
    EXPECT_FALSE(values.GetVariant("none", value));
    DbTechnicalPointGenResultAccessorC annotations(point->GetGenericResult());
    StringC text;
    // Starts with another kind than the one stored, so that AK_Kind2 below can only come from the
    // call.
    auto kind = DbTechnicalPointGenResultAccessorC::AK_Text;
    EXPECT_EQ(annotations.GetPointAnnotation(3, text, kind), 0);
    EXPECT_EQ(text, "Grüße");
    EXPECT_EQ(kind, DbTechnicalPointGenResultAccessorC::AK_Kind2);

    // An accessor still works after an abort has taken its values back.
    DbTransactionC transaction;
    transaction.Begin(true, false);
    annotations.SetPointAnnotation(3, "gone", 0);
    transaction.Abort();
    annotations.GetPointAnnotation(3, text, kind);
    EXPECT_EQ(text, "Grüße");
    DbGenericResultC copy = *point->GetGenericResult();
    // The copy is free and may be changed without a transaction.
    copy.SetVariant("real", {DbVariantC::VT_Double, 9});
    // The stored result refuses a change outside a transaction, with the kind EK_NoObject.
    EXPECT_EQ(errorOf([&] { point->GetGenericResult()->SetVariant("real", {}); }), DbErrorC::EK_NoObject);
    {
        WriteC write;
        *point->GetGenericResult() = copy;
    }
    reopen();
    EXPECT_EQ(point->GetGenericResult()->GetVariant("real")->GetDoubleVal(), 9);
}

// Five measurements of "A" and one of "B" show which are listed, which enter the mean, and how the
// user's choice overrides the limits.
TEST_F(RecordTest, AverageLeavesOutWhatIsTooFar)
{
    DbTechnicalPointRefC example;
    {
        WriteC write;
        // The arguments after the id are time, coordinate class, north and east. The time serves
        // as the number by which the measurements are recognised below.
        example = addPoint("A", 1, 35, 10.00, 20);
        addPoint("A", 2, 35, 10.02, 20);
        addPoint("A", 3, 35, 14, 20);
        addPoint("A", 4, 35, 99, 20)->ModifyAveragingStatus(DbTechnicalPointC::AS_Never, 0);
        // Of another coordinate class than the rest: it is returned as the average point itself
        // and is not an entry of the list.
        addPoint("A", 5, 30);
        addPoint("B", 6);
    }
    DbAverageManagerC manager;
    manager.SetAvgLimitHorDist(0.05);
    manager.SetAvgLimitVertDist(0.05);
    DbSimpleAveragePointListC list;
    EXPECT_EQ(manager.GetAveragePoint(&job, example)->GetTimeStamp(), 5);
    manager.BuildAvrgPointList(&job, example, list, true, nullptr, true);
    // Times 1 to 4 are listed. The one marked AS_Never is an entry too, although it does not enter
    // the mean.
    ASSERT_EQ(list.GetCount(), 4);
    // Keeps the order the manager needs: choose the target system, bring the entries into it, then
    // average. Returns the north value, or -1 when no mean can be calculated.
    const auto mean = [&] {
        manager.AutoDetermineTargetCRS(list);
        manager.HomogenizeAvrgPointList(list);
        SDI::PositionC position;
        return manager.CalculateAveragePosition(list, position) ? position.GetOrd1() : -1;
    };
    // (10.00 + 10.02) / 2 = 10.01. The measurement at 14 is beyond the limit of 0.05, and the one
    // at 99 is never used.
    EXPECT_NEAR(mean(), 10.01, 1e-9);
    // GetFirstEntry also makes the first entry current; the following lines go on from there.
    EXPECT_NEAR(list.GetFirstEntry()->GetDiffPos(), 0.01, 1e-9);
    EXPECT_EQ(list.GetCurrentEntry()->GetAveragingResultState(), 0);
    // Steps over the second entry, so that the next call arrives at the third, the measurement at
    // 14.
    list.GetNextEntry();
    EXPECT_EQ(list.GetNextEntry()->GetAveragingResultState(), DbAveragePointListEntryC::ARS_OutsidePosition);

    // The user wants the far measurement in the mean: the others are then too far from it, and left out.
    list.GetCurrentEntry()->SetTempAveragingStatus(DbTechnicalPointC::AS_Always);
    // Averaging again leaves the current entry where it was: the lines below still work on the
    // third one.
    EXPECT_NEAR(mean(), 14, 1e-9);
    {
        WriteC write;
        // Until now the choice was held in the list alone. One status differs from what is stored,
        // so one point is changed.
        EXPECT_EQ(manager.TransferTempStatusToTechPoints(list), 1);
    }
    EXPECT_EQ(list.GetCurrentEntry()->GetTechnicalPoint()->GetAveragingStatus(),
              DbTechnicalPointC::AS_Always);

    // When an entry is removed, the next one becomes current; after the last one, the entry before it.
    const auto current = [&] { return list.GetCurrentEntry()->GetTechnicalPoint()->GetTimeStamp(); };
    list.RemoveCurrentEntry();
    // The list held times 1, 2, 3 and 4; with 3 removed, 4 is current and also the last.
    EXPECT_EQ(current(), 4);
    EXPECT_TRUE(list.IsAtEnd());
    list.RemoveCurrentEntry();
    EXPECT_EQ(current(), 2);
    list.GetPreviousEntry();
    EXPECT_EQ(current(), 1);
    list.RemoveAll();
    // An empty list has no mean, which the lambda reports as -1.
    EXPECT_EQ(mean(), -1);
}

// Averages the same two places in all 16 pairings of four coordinate systems. The mean must take
// the system of the first entry, and the differences must come out in metres whatever the systems
// are.
TEST_F(RecordTest, MeanIsInTheSystemOfTheFirstMeasurement)
{
    using SystemC = SDI::CoordinateReferenceSystemC;
    const CVT::ConverterC converter(system(500000));
    // The angle in radians that 0.02 m to the north makes on an earth of radius 6.37e6 m, about
    // 3.1e-9.
    constexpr double NORTH = 0.02 / 6.37e6;
    const SDI::PositionC first(
        {SystemC::SYSTEM_ELLIPSOIDAL, SystemC::DATUM_WGS84, SystemC::HEIGHT_ELLIPSOIDAL}, {0.87, 0.01, 300});
    SDI::PositionC second = first;
    // The second place is 0.02 m further north and 0.04 m higher, so each lies 0.01 m and 0.02 m
    // from the mean.
    second.SetCoords({0.87 + NORTH, 0.01, 300.04});
    struct {
        const char* name;
        // A pointer to a member function lets the loops below choose the conversion from the
        // table.
        void (CVT::ConverterC::*convert)(SDI::PositionC, SDI::PositionC&) const;
    } const cases[] = {
        {"WGS84", &CVT::ConverterC::Convert2WGS84EllipsoidalPosition},
        {"cartesian", &CVT::ConverterC::Convert2WGS84CartesianPosition},
        {"local", &CVT::ConverterC::Convert2LocalEllipsoidalPosition},
        {"grid", &CVT::ConverterC::Convert2LocalGridPosition},
    };
    for (const auto& one : cases)
        for (const auto& other : cases) {
            SCOPED_TRACE(std::string(one.name) + " and " + other.name);
            WriteC write;
            SDI::PositionC positions[2];
            (converter.*one.convert)(first, positions[0]);
            (converter.*other.convert)(second, positions[1]);
            DbAverageManagerC manager;
            // Needed because the two positions may be in different systems and have to be brought
            // into one.
            manager.SetConverter(&converter);
            DbSimpleAveragePointListC list;
            for (const SDI::PositionC& position : positions) {
                DbTechnicalPointC* point = DbTechnicalPointC::CreateTechnicalPoint(&job);
                point->SetPosition(position);
                // Entries are added by hand, without a search by point id, so the points of
                // earlier rounds play no part.
                list.AddEntry(DbAveragePointListEntryC(point));
            }
            manager.AutoDetermineTargetCRS(list);
            manager.HomogenizeAvrgPointList(list);
            SDI::PositionC mean;
            ASSERT_TRUE(manager.CalculateAveragePosition(list, mean));
            EXPECT_EQ(mean.GetCRS(), positions[0].GetCRS());
            for (const auto& entry : list.entries()) {
                EXPECT_NEAR(entry->GetDiffPos(), 0.01, 1e-4);
                // One place lies above the mean and the other below it, so the height differences
                // have opposite signs. The horizontal difference is a distance without sign.
                EXPECT_NEAR(std::fabs(entry->GetDiffHgt()), 0.02, 1e-4);
            }
        }
}

// Links a setup, a measurement and a point result to one application, and leaves a second
// measurement without any.
TEST_F(RecordTest, MeasurementsBelongToTheirApplication)
{
    {
        WriteC write;
        DbApplicationC* application = DbApplicationC::CreateApplication(&job, "SETUP", 1, 10070);
        DbOptoInstrumentSetupC* setup = DbOptoInstrumentSetupC::CreateOptoInstrumentSetup(&job);
        setup->SetStationTechPoint(addPoint("STATION"));
        application->SetInstrumentSetup(setup);
        DbOptoMeasurementC* measurement = DbOptoMeasurementC::CreateOptoMeasurement(&job);
        SDI::OptoMeasDataC data;
        data.SetSlopeDistance(12.3);
        measurement->SetOptoMeasData(data);
        measurement->SetApplication(application);
        measurement->SetResultTechPoint(addPoint("TARGET"));
        DbPointResultC::CreatePointResult(&job)->SetApplication(application);
        // Belongs to no application and has no target. It must not appear in the counts and
        // selections below.
        DbOptoMeasurementC::CreateOptoMeasurement(&job);
    }
    reopen();
    const DbApplicationRefC application = all<DbApplicationC>()[0];
    EXPECT_EQ(application->GetApplType(), 10070);
    EXPECT_EQ(application->GetInstrumentSetup()->GetStationTechPoint()->GetAbstractPoint()->GetPointId(),
              "STATION");
    EXPECT_TRUE(application->HasPointResults());
    ASSERT_EQ(application->GetOptoMeasurementSet()->Count(), 1);
    const DbOptoMeasParentFilterC parent(application);
    // The second technical point is the target, since the station was stored first.
    const DbOptoMeasTechPointFilterC target(all<DbTechnicalPointC>()[1]);
    // The way by the application and the way by the target point lead to the same single
    // measurement.
    EXPECT_EQ(all(&parent), all(&target));
    EXPECT_EQ(all(&parent)[0]->GetOptoMeasData().GetSlopeDistance(), 12.3);
    // An empty application selects nothing, not even the measurement that has no application.
    const DbOptoMeasParentFilterC nobody{DbApplicationRefC()};
    EXPECT_TRUE(all(&nobody).empty());
}

}  // namespace ODM
