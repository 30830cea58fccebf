/*
 * Checks how received reference stations become points and records in the job. Most tests build a
 * station from an id and a place, pass it to receive() and look at the point name that comes back.
 * They move stations along the first axis only, so the difference in x is the distance in metres
 * between two places. What decides is the station's id, its distance from known points, and the
 * class and quality of points that already bear its name.
 */
#include "JobTest.h"

#include "Jobs/FWK_CompletedPosition.h"
#include "Jobs/FWK_DBCommonFunctions.h"

#include <limits>

namespace FWK {

namespace {

using PositionT = SDI::PositionC;
using StationT = ODM::DbGpsReferenceStationC;

/** Somewhere in Europe, in metres from the centre of the earth. */
constexpr double X = 3979000;
constexpr double Y = 992000;
constexpr double Z = 4862000;

class ReferenceStationTest : public JobTest {
protected:
    struct ResultT {
        StringC pointId;
        unsigned long record;
    };

    // Y and Z stay fixed, so place(X) and place(X + 10) lie exactly 10 metres apart.
    static PositionT place(double x) { return {{1, 0, 1}, {x, Y, Z}}; }

    static StationT station(unsigned short id, double x)
    {
        StationT received;
        received.SetReferenceId(id);
        received.SetCoordinateReferenceSystem({1, 0, 1});
        received.SetCoordinates({x, Y, Z});
        return received;
    }

    ResultT receive(const StationT& received, const StringC& name, bool keepId = false)
    {
        // Both members go in and come out: the name wanted turns into the name used. The record
        // carries the keepId flag in, as 1 or 0, and brings the id of the stored record back.
        ResultT result{name, keepId};
        const PositionT position(received.GetCoordinateReferenceSystem(), received.GetCoordinates());
        EXPECT_TRUE(DBCommonFunctionsC::ManageGpsReferenceStation(position, received, &job, result.pointId,
                                                                  result.record));
        return result;
    }

    // Counts technical points, while countRecords() counts stations; two stations at one place can
    // share a point, so the numbers may differ.
    unsigned long count() const { return ODM::DbTechnicalPointExtentC(&job).Cardinality(); }
    unsigned long countRecords() const { return ODM::DbGpsReferenceStationExtentC(&job).Cardinality(); }
};

TEST_F(ReferenceStationTest, KnownStationIsKeptOnceAndFollowsItsName)
{
    const ResultT first = receive(station(12, X), L"Base");
    EXPECT_EQ(first.pointId, L"Base");
    // One centimetre away with the same id still counts as the same station: its record is kept
    // and its point renamed.
    const ResultT again = receive(station(12, X + 0.01), L"Roof");
    EXPECT_EQ(again.record, first.record);
    EXPECT_EQ(again.pointId, L"Roof");
    EXPECT_EQ(count(), 1u);

    // With the flag set, the offered name does not replace the present one.
    EXPECT_EQ(receive(station(12, X), L"0001", true).pointId, L"Roof") << "a generated name changes nothing";

    const auto point = DBCommonFunctionsC::CheckIfTechPointExistsRef(L"Roof", 8, &job, false);
    ASSERT_FALSE(point.IsNull());
    // receive() passes a position without setting an instrument group, yet the stored point has
    // it.
    EXPECT_EQ(point->GetPosition().GetInstrumentGroup(), PositionT::GROUP_GNSS);
}

TEST_F(ReferenceStationTest, AStationThatDoesNotKnowItsPlaceIsNotStored)
{
    StringC name = L"Base";
    unsigned long record = 0;
    for (const SDI::CoordinatePointC& unknown :
         {SDI::CoordinatePointC(0, 0, 0), {std::numeric_limits<double>::quiet_NaN(), Y, Z}}) {
        // The station itself carries good coordinates here; it is the position beside it that
        // causes the refusal. All zeros and a single NaN are both enough.
        EXPECT_FALSE(DBCommonFunctionsC::ManageGpsReferenceStation({{1, 0, 1}, unknown}, station(12, X), &job,
                                                                   name, record));
    }
    EXPECT_EQ(count(), 0u);
}

TEST_F(ReferenceStationTest, StationThatMovedIsAnotherOne)
{
    receive(station(12, X), L"Base");
    // Two centimetres are already too far, where one was accepted above. The name is taken, so a
    // number is appended and counts on: "Base(1)", then "Base(2)".
    EXPECT_EQ(receive(station(12, X + 0.02), L"Base").pointId, L"Base(1)");
    EXPECT_EQ(receive(station(12, X + 10), L"Base").pointId, L"Base(2)");
    EXPECT_EQ(countRecords(), 3u);
}

TEST_F(ReferenceStationTest, AnotherIdAtTheSamePlaceSharesThePoint)
{
    const ResultT first = receive(station(12, X), L"Base");
    const ResultT other = receive(station(13, X), L"Base");
    // The id differs, so there is a second record, but place and name agree and one point serves
    // both.
    EXPECT_NE(other.record, first.record);
    EXPECT_EQ(other.pointId, L"Base");
    EXPECT_EQ(count(), 1u);
}

TEST_F(ReferenceStationTest, PointCopiedFromAnotherJobIsTheStationAtItsPlace)
{
    write([&] { addPoint(L"Base", PositionT::CLASS_REFERENCE, place(X)); });
    EXPECT_EQ(receive(station(12, X + 10), L"Base").pointId, L"Base(1)") << "another place";
    // The point has no station record of its own, so its place and name alone make the match. No
    // third point appears.
    EXPECT_EQ(receive(station(12, X), L"Base").pointId, L"Base");
    EXPECT_EQ(count(), 2u);
}

TEST_F(ReferenceStationTest, LongNamesKeepTheirEnd)
{
    // The name has 22 characters and an id holds 16, so the first 6 are dropped.
    EXPECT_EQ(receive(station(1, X), L"Reference station 4711").pointId, L"nce station 4711");
    // The number takes 3 of the 16 characters, which leaves the last 13 of the name: " station
    // 4711" and "(1)".
    EXPECT_EQ(receive(station(2, X + 50), L"Reference station 4711").pointId, L" station 4711(1)");
}

TEST_F(ReferenceStationTest, MeasuredPointOfTheNameIsJoinedAtItsPlaceOnly)
{
    write([&] {
        // One metre from the station and without a quality, which is near enough to be joined.
        addPoint(L"Base", PositionT::CLASS_MEASURED, place(X + 1));
        addPoint(L"Nail", PositionT::CLASS_NAVIGATED, place(X + 500));
        addPoint(L"Pillar", PositionT::CLASS_CONTROL, place(X + 500));
        addPoint(L"Bolt", PositionT::CLASS_MEASURED, place(X + 500));
        // This control point has a height but no place, so it cannot stand in for the measured one
        // 6500 metres from the station.
        addPoint(L"Bolt", PositionT::CLASS_CONTROL, {{4, 1, 2}, {0, 0, 100}});
        PositionT accurate = place(X + 3);
        // A stated quality narrows the match: 3 metres are too far for Spike, while 0.05 metres
        // are accepted.
        accurate.SetQuality({0.01, 0.01});
        addPoint(L"Spike", PositionT::CLASS_MEASURED, accurate);
    });
    EXPECT_EQ(receive(station(12, X), L"Base").pointId, L"Base");
    EXPECT_EQ(receive(station(13, X + 5000), L"Nail").pointId, L"Nail(1)") << "it would hide the user's";
    // The same station again finds its own "Nail(1)" and does not go on to "Nail(2)".
    EXPECT_EQ(receive(station(13, X + 5000), L"Nail").pointId, L"Nail(1)");
    // The station is 8500 metres away and still gets the name, since distance does not count
    // against a control point.
    EXPECT_EQ(receive(station(14, X + 9000), L"Pillar").pointId, L"Pillar") << "lists show the control point";
    EXPECT_EQ(receive(station(15, X + 7000), L"Bolt").pointId, L"Bolt(1)")
        << "a levelled height has no place";
    EXPECT_EQ(receive(station(16, X), L"Spike").pointId, L"Spike(1)") << "measured to the centimetre";
    EXPECT_EQ(receive(station(17, X + 3.05), L"Spike").pointId, L"Spike");
}

TEST_F(ReferenceStationTest, ALevelledPointLiesWhereItWasMeasuredNotAtAStationOfItsName)
{
    write([&] {
        PositionT received = grid(5000, 0);
        received.SetInstrumentGroup(PositionT::GROUP_GNSS);
        addPoint(L"Nail", PositionT::CLASS_MEASURED, grid(10, 0));
        addPoint(L"Nail", PositionT::CLASS_REFERENCE, received);
        const auto levelled = addPoint(L"Nail", PositionT::CLASS_CONTROL, {{4, 1, 2}, {0, 0, 100}});
        LetHeightFollow(levelled, &job);
        // The place comes from the measured point at 10, not from the reference point at 5000,
        // although both bear the name Nail.
        EXPECT_EQ(levelled->GetPosition().GetOrd1(), 10);
    });
}

TEST_F(ReferenceStationTest, BetterPlaceStays)
{
    receive(station(12, X), L"Base");
    write([&] { addPoint(L"Roof", PositionT::CLASS_MEASURED, place(X)); });
    // Same id and one centimetre away, so it is recognised as the known station. Unlike in the
    // test of the known station, name and place must both stay.
    StationT worse = station(12, X + 0.01);
    worse.SetMeasuringPoint(StationT::ReferencePositionTypeT(1));
    EXPECT_EQ(receive(worse, L"Roof").pointId, L"Base") << "it would drag the measured point along";
    const auto point = DBCommonFunctionsC::CheckIfTechPointExistsRef(L"Base", 8, &job, false);
    // Exactly the first place, without the added centimetre.
    EXPECT_EQ(point->GetPosition().GetOrd1(), X);
}

}  // namespace

}  // namespace FWK
