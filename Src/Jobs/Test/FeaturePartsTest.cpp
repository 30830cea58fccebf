/*
 * Checks how the parts of a composed feature are walked through, marked and listed. The fixture
 * links five lines by parent and child relations, and an iterator or list control made for the
 * road then works on the relations of that road. Marks such as centerline and excluded are set on
 * the iterator's current part, so its position matters in each step.
 */
#include "JobTest.h"

#include "Jobs/FWK_GenericFeatureRelation.h"

namespace FWK {

namespace {

using RelationT = ODM::DbFeatureRelationC;

/** A road that consists of three lines; the kerb belongs to a path, too. */
class FeaturePartsTest : public JobTest {
protected:
    FeaturePartsTest()
    {
        write([this] {
            for (ODM::DbFeatureRefC* const line : {&road, &path, &axis, &kerb, &verge})
                *line = addLine(L"");
            // The order counts: the kerb is the road's first part, followed by axis and verge. Its
            // relation to the path must not appear among those of the road.
            for (const auto& [whole, part] :
                 {std::pair(road, kerb), {path, kerb}, {road, axis}, {road, verge}}) {
                auto* const relation = RelationT::CreateFeatureRelation(&job);
                relation->SetParentFeature(whole);
                relation->SetChildFeature(part);
            }
        });
    }

    ODM::DbFeatureRefC road, path, axis, kerb, verge;
};

TEST_F(FeaturePartsTest, OnePartIsTheCenterlineAndAnyCanBeExcluded)
{
    const UTL::RefPtrC<GenericFeatureRelationIteratorC> parts(
        new GenericFeatureRelationIteratorC(road, &job));
    EXPECT_EQ(parts->GetItemCount(), 3);
    EXPECT_EQ(parts->GetCurrentFeatureRelation()->GetChildFeature(), kerb);
    parts->SetAsCenterline();
    parts->FlipExcludedFlag();
    // Remembers the kerb's relation, so that the iterator can return to it after moving on.
    const StringC first = parts->GetUniqueStr();
    ASSERT_TRUE(parts->Advance());
    EXPECT_FALSE(parts->IsCenterline() || parts->IsExcluded());
    // There is one centerline at a time, so marking the axis takes the mark from the kerb. The
    // excluded mark is independent and stays there.
    parts->SetAsCenterline();
    EXPECT_EQ(parts->GetSingleChildFeatureByRoll(RelationT::RC_Centerline), axis);
    EXPECT_EQ(parts->GetSingleChildFeatureByRoll(RelationT::RC_Excluded), kerb);

    ASSERT_TRUE(parts->SearchUnique(first));
    EXPECT_FALSE(parts->IsCenterline());
    // The same call clears the mark that it set before.
    parts->FlipExcludedFlag();
    EXPECT_TRUE(parts->GetSingleChildFeatureByRoll(RelationT::RC_Excluded).IsNull());
}

TEST_F(FeaturePartsTest, OnlyTheCenterlineOfARoadHasStations)
{
    const UTL::RefPtrC<GenericFeatureRelationIteratorC> parts(
        new GenericFeatureRelationIteratorC(road, &job));
    EXPECT_FALSE(parts->HasChainageInformation());
    ODM::DbRoadStationingRefC stations;
    write([&] {
        stations = ODM::DbRoadStationingC::CreateRoadStationing(&job);
        // The iterator stands on the kerb. Its stationing counts once it names the kerb itself as
        // the centerline, not while it names the axis.
        stations->SetPolyline(kerb);
        stations->SetCenterline(axis);
    });
    EXPECT_FALSE(parts->HasChainageInformation()) << "another line is the centerline";
    write([&] { stations->SetCenterline(kerb); });
    EXPECT_TRUE(parts->HasChainageInformation());
}

TEST_F(FeaturePartsTest, ListMayGetItsJobFirst)
{
    GenericFeatureRelationCtrlC list;
    list.SetDatabase(&job);
    // With a job but no parent there is nothing to select, and the list has to bear being asked.
    EXPECT_FALSE(list.GetSelectedFeatureRelation());
    list.SetParentFeature(road);
    EXPECT_EQ(list.GetItemCount(), 3);
    EXPECT_EQ(list.GetSelectedFeatureRelation()->GetChildFeature(), kerb);
}

}  // namespace

}  // namespace FWK
