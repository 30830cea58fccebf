/*
 * Recomputes what was measured from a total station setup after its station or orientation has
 * changed. SetUpdateParameter has to bring the new values before UpdateSetup is called, which
 * works inside a write transaction. Measured points are computed anew from their measurements,
 * offset points are moved along with them, and means, features and later setups follow. A
 * resection first works its scale and orientation into the stored measurements and then takes the
 * same way as a backsight.
 */
#include "Points/FWK_SetupUpdateHelper.h"

#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_TransactionManager.h"
#include "Points/FWK_AverageHelper.h"
#include "Points/FWK_SetupFeatureUpdate.h"
#include "Points/FWK_SetupsOnPoints.h"

#include "CTT.h"
#include "CVT_Converter.h"
#include "MAT.h"
#include "ODM/Setups.h"

#include <complex>
#include <set>

namespace FWK {

namespace {

using SDI::OptoCorrectionDataC;
using SDI::PositionC;
using CrsT = SDI::CoordinateReferenceSystemC;

/** Type of the application that is the survey on a total station. */
constexpr unsigned long TPS_SURVEY = 10002;

/** Programs that make a setup store angles that are azimuths already. Only this one does not. */
constexpr unsigned long SETUP_UNORIENTED = 10071;

bool IsOfSetupProgram(const ODM::DbOptoMeasurementC& measurement)
{
    return ODM::IsSetup(measurement.GetApplication());
}

// True when the stored angle is an azimuth already, so that no orientation correction may be added
// to it.
bool IsOriented(const ODM::DbOptoMeasurementC& measurement)
{
    return IsOfSetupProgram(measurement) && measurement.GetApplication()->GetApplType() != SETUP_UNORIENTED;
}

/**
 * How points have moved: a turn, a change of scale and a shift, computed from their places before and after.
 * Offset points, which were only computed from them, are moved in the same way.
 */
class MoveC {
public:
    void Add(const PositionC& before, const PositionC& after)
    {
        PositionC from;
        PositionC to;
        // A pair is kept only when both places could be converted. So both lists have the same
        // length, and the same index means the same point.
        if (ToGrid(before, from) && ToGrid(after, to)) {
            m_vFrom.push_back(Place(from));
            m_vTo.push_back(Place(to));
            m_dRise += to.GetOrd3() - from.GetOrd3();
        }
    }

    /** The places tell how far the points have turned. One place alone does not. */
    bool HasTurn() const
    {
        // Compares with the first place, which is enough to find out whether two places differ.
        // For an empty list the lambda is not called, so front() is not reached.
        return std::ranges::any_of(
            m_vFrom, [this](const PlaceT& place) { return std::abs(place - m_vFrom.front()) > SAME_PLACE; });
    }

    /** False when the point cannot be moved; it stays then. */
    bool Apply(PositionC& position) const
    {
        PositionC grid;
        if (m_vFrom.empty() || !ToGrid(position, grid))
            return false;
        const PlaceT from = Mean(m_vFrom);
        const PlaceT to = Mean(m_vTo);
        // Least squares with complex numbers: the size of along / length is the scale, its angle
        // the turn. If (0,0) and (10,0) move to (5,5) and (5,15), the means are (5,0) and (5,10),
        // along is 50i and length 50. The turn is i, a quarter circle at scale 1, and (10,0) goes
        // to (5,10) + i * 5 = (5,15).
        PlaceT along = 0;
        double length = 0;
        for (size_t i = 0; i < m_vFrom.size(); ++i) {
            along += std::conj(m_vFrom[i] - from) * (m_vTo[i] - to);
            length += std::norm(m_vFrom[i] - from);
        }
        // With a single place length is 0 and the division would have no meaning; the factor 1
        // leaves a plain shift.
        const PlaceT turn = HasTurn() ? along / length : PlaceT(1);
        const PlaceT place = to + turn * (Place(grid) - from);
        // The result is a grid position even when the point came in another system, so the system
        // is replaced together with the coordinates.
        position.SetCRS(grid.GetCRS());
        position.SetCoords({place.real(), place.imag(), grid.GetOrd3() + m_dRise / double(m_vFrom.size())});
        return true;
    }

private:
    using PlaceT = std::complex<double>;

    static constexpr double SAME_PLACE = 0.01;

    static PlaceT Place(const PositionC& position) { return {position.GetOrd1(), position.GetOrd2()}; }

    // Sums the distances from the first place instead of the full coordinates, which keeps digits
    // when these are large: 500000.1 and 500000.3 give 0 and 0.2, so the mean is 500000.2. The
    // list must not be empty.
    static PlaceT Mean(const std::vector<PlaceT>& places)
    {
        PlaceT sum = 0;
        for (const PlaceT& place : places)
            sum += place - places.front();
        return places.front() + sum / double(places.size());
    }

    static bool ToGrid(const PositionC& position, PositionC& grid)
    {
        grid = position;
        if (position.GetCRS().GetSystemKind() == CrsT::SYSTEM_GRID)
            return true;
        // A failed conversion becomes false, so that one point without a grid position is passed
        // over and does not break off the whole update.
        try {
            CVT::ActiveCoordSysC().Convert2LocalGridPosition(position, grid);
            return true;
        } catch (const CVT::ErrorC&) {
            return false;
        }
    }

    std::vector<PlaceT> m_vFrom;
    std::vector<PlaceT> m_vTo;
    // Sum of the height changes; Apply divides it by the number of pairs.
    double m_dRise = 0;
};

/** These points have moved: updates their means, and lets lines, areas and setups follow. */
void TellMoved(const std::vector<ODM::DbTechnicalPointRefC>& points, ODM::DbDatabaseC* job)
{
    SuccessorsT successors;
    std::set<StringC> ids;
    for (const auto& point : points) {
        // A moved point is entered as its own successor, because it stays the same object and only
        // its position is new.
        Succeed(successors, point.GetUniqueId(), point);
        ids.insert(DBCommonFunctionsC::GetPointId(point));
    }
    // The ids are a set, so three moved points with one id lead to one update of their mean.
    for (const StringC& id : ids)
        AverageHelperC::UpdateAverageOf(id, job, &successors);
    // Comes last, because the updates of the means above are handed the same successors and can
    // still add to them.
    MoveFeatures(successors, job);
}

double ScaleOf(const OptoCorrectionDataC& corrections)
{
    // Parts of 10, -30 and 0 ppm add up to -20 and give 0.99998. The atmospheric part is left out,
    // as it belongs to the moment of the measurement and not to the geometry of the setup.
    constexpr double PPM = 0.000001;
    return 1 + (double(corrections.GetHeightReductionPPM()) + corrections.GetProjectionPPM() +
                corrections.GetIndividualPPM()) *
                   PPM;
}

bool IsSameAir(const OptoCorrectionDataC& a, const OptoCorrectionDataC& b)
{
    return CTT::Equal(a.GetAtmoshericPPM(), b.GetAtmoshericPPM()) &&
           CTT::Equal(a.GetRefractionCoefficient(), b.GetRefractionCoefficient());
}

/** Takes the scale from the second corrections. Those for the air stay as they were when the distance was
 * measured. */
OptoCorrectionDataC WithGeometry(OptoCorrectionDataC corrections, const OptoCorrectionDataC& geometry)
{
    corrections.SetHeightReductionPPM(geometry.GetHeightReductionPPM());
    corrections.SetIndividualPPM(geometry.GetIndividualPPM());
    corrections.SetOffsetCentralMeridian(geometry.GetOffsetCentralMeridian());
    corrections.SetProjectionPPM(geometry.GetProjectionPPM());
    corrections.SetReferenceRadius(geometry.GetReferenceRadius());
    corrections.SetScaleFactorCentralMeridian(geometry.GetScaleFactorCentralMeridian());
    return corrections;
}

}  // namespace

// What belongs to the setup

void SetupUpdateHelperC::SetUpdateParameter(const PositionC& station, double orientationCorrection)
{
    m_oStation = station;
    m_dCorrection = orientationCorrection;
}

bool SetupUpdateHelperC::CanUpdate() const
{
    // The station needs at least two coordinates; a single one cannot place the points.
    return m_poJob && m_oSetup.IsInDB() && m_oStation.GetNumOfDimensions() > 1;
}

// Goes through all measurements of the job, so the time grows with the job and not with the setup.
// The list is complete before callers change a measurement, so no iterator is open then.
std::vector<ODM::DbOptoMeasurementRefC> SetupUpdateHelperC::GetMeasurmentsUsingSetup() const
{
    std::vector<ODM::DbOptoMeasurementRefC> measurements;
    ODM::DbOptoMeasurementIteratorC measurement;
    const ODM::DbOptoMeasurementExtentC all(m_poJob);
    for (all.SetupIterator(measurement); measurement.Not_done(); measurement.Advance())
        if (measurement.GetElement()->GetOptoInstrumentSetup() == m_oSetup)
            measurements.push_back(measurement.GetElement());
    return measurements;
}

// Finds offset points through the results of the survey runs on this setup, since the
// recomputation from measurements does not cover them.
std::vector<ODM::DbTechnicalPointRefC> SetupUpdateHelperC::GetAutoLogOffsetPoints() const
{
    std::vector<ODM::DbTechnicalPointRefC> points;
    ODM::DbApplicationIteratorC application;
    const ODM::DbApplicationExtentC all(m_poJob);
    for (all.SetupIterator(application); application.Not_done(); application.Advance()) {
        const auto& run = *application.GetElement();
        if (run.GetApplType() != TPS_SURVEY || !(run.GetInstrumentSetup() == m_oSetup))
            continue;
        ODM::DbPointResultIteratorC result;
        for (run.GetPointResultSet()->SetupIterator(result); result.Not_done(); result.Advance()) {
            const auto point = result.GetElement()->GetTechnicalPoint();
            // A result without a point gets 0 and has to fail both comparisons below, so neither
            // offset source may have the value 0.
            const int source = point.IsNull() ? 0 : int(point->GetPosition().GetCoordinateSourcePos());
            if (source == SDI::PositionC::SOURCE_TPS_OFFSET_1 ||
                source == SDI::PositionC::SOURCE_TPS_OFFSET_2)
                points.push_back(point);
        }
    }
    return points;
}

// Backsight

long UnknownBacksightUpdaterC::UpdateSetup()
{
    const auto update = [this] {
        // Has to be built before Recompute, while the points still have their former positions;
        // Follow then runs when the new ones are set.
        const SetupsOnPointsC later(m_poJob, m_oSetup);
        Recompute();
        later.Follow();
    };
    return CanUpdate() && TransactionManagerC::Write(update) ? RES_Updated : RES_Failed;
}

void UnknownBacksightUpdaterC::Recompute()
{
    std::vector<ODM::DbTechnicalPointRefC> moved;
    MoveC move;
    for (const auto& measurement : GetMeasurmentsUsingSetup()) {
        const auto point = measurement->GetResultTechPoint();
        // The known backsight keeps its coordinates: it is given and does not depend on this
        // setup.
        if (point.IsNull() || point == m_oKnown)
            continue;
        const PositionC before = point->GetPosition();
        // Starts as a copy, so that the former place remains in before for the comparison in move.
        PositionC position = before;
        // Azimuths are used as they are, other angles get the orientation correction. When no
        // position can be computed, the point keeps its old one and is not told as moved.
        if (MAT::Traverse(m_oStation, measurement->GetOptoMeasData(), position,
                          IsOriented(*measurement) ? 0 : m_dCorrection,
                          m_oSetup->GetOptoSetupData().GetInstrumentHeight()) == MAT::IMPOSSIBLE)
            continue;
        // Offset points belong to the survey: they move as its points do, not as those that were measured for
        // the setup.
        if (!IsOfSetupProgram(*measurement))
            move.Add(before, position);
        point->SetPosition(position);
        moved.push_back(point);
    }
    // One surveyed place shows a shift but no turn. The station then serves as a further pair,
    // from its stored place to the new one; with no surveyed point at all, it alone gives the
    // shift.
    if (const auto station = m_oSetup->GetStationTechPoint(); !move.HasTurn() && station.IsInDB())
        move.Add(station->GetPosition(), m_oStation);
    // Runs after the loop over the measurements, because the move is known only when all pairs
    // have been added.
    for (const auto& point : GetAutoLogOffsetPoints()) {
        PositionC position = point->GetPosition();
        if (move.Apply(position)) {
            point->SetPosition(position);
            moved.push_back(point);
        }
    }
    TellMoved(moved, m_poJob);
    // Comes after TellMoved, so that the means are up to date when the features are rebuilt.
    SetupFeatureUpdateHelperC::UpdateFeaturesGeometry(m_oSetup, m_poJob);
}

// Resection

long ResectionUpdaterC::UpdateSetup(const OptoCorrectionDataC&, const OptoCorrectionDataC& current)
{
    if (!CanUpdate() || ScaleOf(current) < 0)
        return RES_Failed;
    long result = RES_Failed;
    // Kept because the transaction sets the member to 0, and a failed transaction has to bring it
    // back.
    const double correction = m_dCorrection;
    const bool isStored = TransactionManagerC::Write([&] {
        // The records are read once for the whole run, and recordOf searches this list instead of
        // the database. Clearing it first drops what an earlier run left.
        m_voRecords.clear();
        ODM::DbOptoCorrectionIteratorC record;
        const ODM::DbOptoCorrectionExtentC records(m_poJob);
        for (records.SetupIterator(record); record.Not_done(); record.Advance())
            m_voRecords.push_back(record.GetElement());
        // The new corrections must be stored in the job already. If they are not, nothing is
        // changed and the result stays RES_Failed.
        const bool isOnRecord = std::ranges::any_of(
            m_voRecords, [&](const auto& known) { return known->GetOptoCorrectionData().IsEqual(current); });
        if (!isOnRecord)
            return;
        if (!CTT::Equal(ScaleOf(current), 1.0) || !CTT::Equal(m_dCorrection, 0.0))
            for (const auto& measurement : GetMeasurmentsUsingSetup())
                correct(*measurement, current);
        // The measured angles contain the orientation correction now.
        m_dCorrection = 0;
        result = UnknownBacksightUpdaterC::UpdateSetup();
    });
    if (isStored)
        return result;
    // The stored angles do not contain the correction after a failure, so another attempt has to
    // add it again.
    m_dCorrection = correction;
    return RES_Failed;
}

void ResectionUpdaterC::correct(ODM::DbOptoMeasurementC& measurement, const OptoCorrectionDataC& current)
{
    constexpr int SOURCE_COMPUTED = 2;
    const auto former = measurement.GetOptoCorrection();
    // A measurement without a former record keeps its distance and just gets the current
    // corrections.
    double factor = 1;
    OptoCorrectionDataC corrections = current;
    if (!former.IsNull()) {
        const OptoCorrectionDataC old = former->GetOptoCorrectionData();
        // The stored distance contains the old scale, so it is multiplied by the ratio of new to
        // old. From 0 to 50 ppm the factor is 1.00005, and 200 becomes 200.01.
        factor = ScaleOf(current) / ScaleOf(old);
        // When the air was different, the measurement keeps its own values for it and takes over
        // the scale alone, which may need a record that does not exist yet.
        if (!IsSameAir(old, current))
            corrections = WithGeometry(old, current);
    }
    measurement.SetOptoCorrection(recordOf(corrections));

    SDI::OptoMeasDataC data = measurement.GetOptoMeasData();
    // A distance that does not change keeps its source, so it is not shown as computed without
    // need.
    if (!CTT::Equal(factor, 1.0)) {
        data.SetHorizontalDistance(data.GetHorizontalDistance() * factor);
        data.SetHorizontalDistanceSource(SOURCE_COMPUTED);
    }
    // Angles from setup programs are left alone here. For the others the sum can go beyond a full
    // circle, so it is adjusted before it is stored.
    if (!IsOfSetupProgram(measurement)) {
        double angle = data.GetHorizontalAngle() + m_dCorrection;
        MAT::AdjustAngle(angle);
        data.SetHorizontalAngle(angle);
    }
    // The changes were made to a local copy and reach the measurement with this call.
    measurement.SetOptoMeasData(data);
}

ODM::DbOptoCorrectionRefC ResectionUpdaterC::recordOf(const OptoCorrectionDataC& corrections)
{
    const auto known = std::ranges::find_if(m_voRecords, [&](const auto& record) {
        return record->GetOptoCorrectionData().IsEqual(corrections);
    });
    // Equal corrections share one record. If 50 measurements need the same new corrections, the
    // first creates the record and the other 49 find it in the list.
    if (known != m_voRecords.end())
        return *known;
    auto* record = ODM::DbOptoCorrectionC::CreateOptoCorrection(m_poJob);
    record->SetOptoCorrectionData(corrections);
    // Without this the next measurement with the same corrections would create another record.
    m_voRecords.push_back(record);
    return record;
}

}  // namespace FWK
