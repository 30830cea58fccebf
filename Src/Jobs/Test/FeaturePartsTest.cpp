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

TEST_F(FeaturePartsTest, ListMayGetItsJobFirst)
{
    GenericFeatureRelationCtrlC list;
    list.SetDatabase(&job);
    EXPECT_FALSE(list.GetSelectedFeatureRelation());
    list.SetParentFeature(road);
    EXPECT_EQ(list.GetItemCount(), 3);
    EXPECT_EQ(list.GetSelectedFeatureRelation()->GetChildFeature(), kerb);
}

}  // namespace

}  // namespace FWK
