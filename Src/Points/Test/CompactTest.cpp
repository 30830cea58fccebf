/*
 * Creates 500 ellipsoids in the coordinate system database, deletes all but the first, and checks
 * that compacting makes the database smaller while the number of ellipsoids left stays the same.
 */
#include "../../Framework/Test/InstrumentTest.h"

#include "Jobs/FWK_TransactionManager.h"
#include "Points/FWK_CompactHelper.h"

namespace FWK {

namespace {

TEST_F(InstrumentTest, CompactedCoordinateSystemsAreAllThere)
{
    auto* systems = AppSystemInfoC::Instance()->GetCoordSysDatabase();
    std::vector<ODM::DbEllipsoidRefC> ellipsoids;
    EXPECT_TRUE(TransactionManagerC::Write([&] {
        for (int i = 0; i < 500; ++i)
            ellipsoids.emplace_back(ODM::DbEllipsoidC::CreateEllipsoid(
                systems, ODM::DbEllipsoidC(StringC().Format(L"E%d", i), 6400000, 1 / 300.0, 0, 0)));
    }));
    EXPECT_TRUE(TransactionManagerC::Write([&] {
        for (int i = 1; i < 500; ++i) {
            ellipsoids[size_t(i)].DeleteObject();
        }
    }));
    // Taken after the deletion and before compacting, so a difference found later comes from
    // compacting alone.
    const auto size = systems->GetSize();
    const auto count = ODM::DbEllipsoidExtentC(systems).Cardinality();
    // The references into the database are let go before it is compacted.
    ellipsoids.clear();

    EXPECT_TRUE(CompactHelperC::CompactGlobalTrafoSet());
    systems = AppSystemInfoC::Instance()->GetCoordSysDatabase();
    EXPECT_EQ(ODM::DbEllipsoidExtentC(systems).Cardinality(), count);
    EXPECT_LT(systems->GetSize(), size);
}

}  // namespace

}  // namespace FWK
