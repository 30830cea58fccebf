/*
 * Checks the list of corners of a shape and the selection of objects. The fixture stores the
 * points A to D in one transaction, all at the default position, so they differ by identity and
 * not by place. The list tests insert these points into an empty multipoint shape and read the ids
 * back in order, while the selection test uses the points directly.
 */
#include "JobTest.h"

#include "Jobs/FWK_GeometryPointIterator.h"
#include "Jobs/FWK_Selection.h"

namespace FWK {

namespace {

using PositionT = SDI::PositionC;

class ShapeTest : public JobTest {
protected:
    ShapeTest()
    {
        CVT::TransformationSetC none;
        none.SetKind(1);
        CVT::ActiveCoordSysC::SetActiveCoordinateSystem(none);
        write([this] {
            for (const wchar_t* id : {L"A", L"B", L"C", L"D"})
                corners.push_back(addPoint(id, PositionT::CLASS_MEASURED));
        });
    }

    // Moves the list's current position. The first element is read before Advance is asked, so the
    // list should not be empty.
    static StringC idsOf(GeometryPointIteratorC& list)
    {
        StringC ids;
        list.Reset();
        do {
            ids += list.GetElementStr();
        } while (list.Advance());
        return ids;
    }

    std::vector<ODM::DbTechnicalPointRefC> corners;
    GMP::MultipointC shape;
};

TEST_F(ShapeTest, CornersAreInsertedFoundAndRemoved)
{
    const UTL::RefPtrC<GeometryPointIteratorC> list(new GeometryPointIteratorC(&shape, &job));
    EXPECT_TRUE(list->IsEmpty());
    for (const auto& corner : corners)
        ASSERT_TRUE(list->InsertPoint(corner));
    EXPECT_EQ(idsOf(*list), L"DCBA") << "each before the current one";
    EXPECT_TRUE(shape.GetSpatialReference());

    EXPECT_TRUE(list->Search(L"C"));
    // The unique string is the index in the list: D is 0, C is 1, B is 2 and A is 3. That is why
    // "4" is not found below.
    EXPECT_EQ(list->GetUniqueStr(), L"1");
    EXPECT_EQ(list->GetCurrentPointRef(), corners[2]);
    EXPECT_FALSE(list->SearchUnique(L"4"));
    EXPECT_TRUE(list->SearchUnique(L"3"));
    // Removes A, the current and last element, so the current position falls back to B.
    EXPECT_TRUE(list->Delete());
    EXPECT_EQ(list->GetElementStr(), L"B") << "the new last one";
    EXPECT_FALSE(list->CheckIfPointAlreadyInList(corners[0]));
    EXPECT_TRUE(list->CheckIfPointAlreadyInList(corners[1]));
}

TEST_F(ShapeTest, CornersOfDeletedPointsGo)
{
    const UTL::RefPtrC<GeometryPointIteratorC> list(new GeometryPointIteratorC(&shape, &job));
    for (const auto& corner : corners)
        list->InsertPoint(corner);
    write([this] {
        // B is merely marked as deleted while C is really removed; both must leave the list.
        corners[1]->ModifyStatus(ODM::DbTechnicalPointC::ST_Deleted, 0);
        corners[2].DeleteObject();
    });
    list->RemoveDeletedPoints();
    EXPECT_EQ(idsOf(*list), L"DA");
}

TEST_F(ShapeTest, SelectionKnowsWhatWasTakenOut)
{
    const SelectionPTR selection(new SelectionC);
    // B is offered twice. The second time also succeeds but adds nothing, so the count is two.
    for (const int index : {0, 1, 1})
        EXPECT_EQ(selection->AddSelObject(corners[index]), GMP::S_OK);
    EXPECT_EQ(selection->AddSelObject({}), GMP::E_FAIL);
    EXPECT_EQ(selection->GetSelObjectCount(), 2u);

    // A copy with its own lists: what is taken out of it leaves the original at two.
    SelectionC copy = *selection;
    EXPECT_EQ(copy.RemoveSelObject(corners[0]), GMP::S_OK);
    EXPECT_EQ(copy.GetSelObject(0), ODM::DbRefAnyC(corners[1]));
    EXPECT_EQ(copy.GetDeSelObject(0), ODM::DbRefAnyC(corners[0]));
    EXPECT_EQ(selection->GetSelObjectCount(), 2u);

    copy.AddSelObject(corners[0]);
    EXPECT_EQ(copy.GetDeSelObjectCount(), 0u) << "it is not to be drawn without highlight any more";
    ODM::DbTechnicalPointRefC again;
    // A second record under the same abstract point B. Removing it takes out the entry for the
    // first record, so the point matters and not the record.
    write([&] { again = addPoint(L"B", PositionT::CLASS_MEASURED); });
    EXPECT_EQ(copy.RemoveSelObject(again), GMP::S_OK);
    EXPECT_EQ(copy.GetSelObject(0), ODM::DbRefAnyC(corners[0])) << "point B is taken out";
    copy.RemoveAllSelObjects();
    // Both A and B have been taken out by now, and each is remembered.
    EXPECT_EQ(copy.GetDeSelObjectCount(), 2u);
}

}  // namespace

}  // namespace FWK
