/*
 * Deletes points, lines, areas and free codes from a job. Each deletion reads what it needs in a
 * read transaction, puts its question to the user between transactions, and changes the job in one
 * write transaction; the result tells whether the object was deleted, declined or refused. For a
 * point, the reading step fills a PointT, which supplies the question and afterwards tells the
 * writing step what to take along. Points only get a deleted status, while setups, measurements,
 * lines, areas and free codes are removed as objects. Marked points are collected during the
 * write, so that lines and areas are moved once, after the means are up to date.
 */
#include "Jobs/FWK_DBCommonFunctions.h"

#include "Framework/FWK_ChildrenCommand.h"
#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_CodeOf.h"
#include "Jobs/FWK_LinesAreasManager.h"
#include "Jobs/FWK_SetupInForce.h"
#include "Jobs/FWK_TransactionManager.h"
#include "PointEntry/FWK_CodeValues.h"
#include "Points/FWK_AverageHelper.h"
#include "Points/FWK_IdGenerator.h"
#include "Points/FWK_PointsOfId.h"
#include "Points/FeatureDeleting.h"
#include "Points/FeaturesOnPoints.h"
#include "Points/NewFeatures.h"
#include "Settings/FWK_Form.h"

#include "CPI_Properties.h"
#include "GUI_Edit.h"
#include "MAT.h"
#include "ODM/Setups.h"
#include "ODM/UsedIds.h"
#include "PRF_Controller.h"
#include "Tokens/Points.h"

#include <set>
#include <vector>

namespace FWK {

namespace {

using ODM::DbTechnicalPointC;
using SDI::PositionC;
using MessageT = GUI::MessageDialogC;

constexpr unsigned long DELETED = DbTechnicalPointC::ST_Deleted;

/** A total-station setup over a point, with what was measured from it. */
struct StationT {
    // Null when no setup stands on the point; both lists are then empty, too.
    ODM::DbOptoInstrumentSetupRefC setup;
    std::vector<ODM::DbApplicationRefC> applications;
    std::vector<ODM::DbOptoMeasurementRefC> measurements;
};

/** What deleting a point takes with it, or why it stays. */
struct PointT {
    StringC id;
    PositionC::CoordinateClassEnumT coordinateClass;
    StationT station;
    // Number of the message that explains why the point stays; 0 means that it may be deleted.
    unsigned long refusal = 0;
    /** What the question calls the point: other points of its id may stay. */
    unsigned short kindTok = POINT_KIND_TOK;
    /** Says which lines and areas lose a corner with the point, or that its id goes to another place; mostly
     * empty. */
    StringC loss = {};
};

/** Marks points as deleted. In the end the lines and areas through them run through the points that their ids
 * still have. */
class DeletingC {
public:
    explicit DeletingC(ODM::DbDatabaseC* job) : m_poJob(job) {}

    // Changes only the status and keeps the reference, so Finish can still read the id and the
    // abstract point of what was marked.
    void Mark(const ODM::DbTechnicalPointRefC& point)
    {
        point->ModifyStatus(DELETED, 0);
        m_voMarked.push_back(point);
    }

    // Callers mark first and update afterwards, so the mean is worked out without the marked
    // points. It has to come before Finish, which uses the same successors.
    void UpdateMean(const StringC& id) { AverageHelperC::UpdateAverageOf(id, m_poJob, &m_oSuccessors); }

    // Must be the last call. The main point of an id is looked up here, not in Mark, because later
    // marks and updated means can still change which point that is. The features are moved after
    // the loop, when the successors of all marked points are known.
    void Finish()
    {
        for (const auto& point : m_voMarked) {
            EndCodeWithoutPoints(point->GetAbstractPoint(), m_poJob);
            Succeed(m_oSuccessors, point->GetUniqueId(),
                    DBCommonFunctionsC::GetMain(DBCommonFunctionsC::GetPointId(point), m_poJob));
        }
        MoveFeatures(m_oSuccessors, m_poJob);
    }

private:
    ODM::DbDatabaseC* m_poJob;
    std::vector<ODM::DbTechnicalPointRefC> m_voMarked;
    SuccessorsT m_oSuccessors;
};

bool IsYes(const MsgDefC& question) { return ShowMessage(question) == MessageT::MR_YES; }

bool WantsToDelete(unsigned short kindTok, const StringC& name, const StringC& loss = {})
{
    MsgDefC question(MSG_DELETE, 0, Named(kindTok, name));
    if (!loss.IsEmpty())
        question.SetMsgText(question.GetMsgText() + L" " + loss);
    return IsYes(question);
}

/** The point on which the total station stands; null without one. It stands there also while it measures with
 * its GNSS antenna, as it comes back to its station. */
ODM::DbTechnicalPointRefC CurrentStation()
{
    ODM::DbOptoInstrumentSetupRefC setup;
    // A running total station command decides alone, even if its setup is null. The setup in force
    // is asked for only without such a command.
    if (const auto totalStation = ChildrenCommandC::OfTotalStation())
        setup = totalStation->GetOptoInstrumentSetupRef();
    else if (CPI::HasProperty(CPI::PROP_TWO_SENSOR_MODES))
        setup = SetupInForce(MeasJob());
    return setup.IsNull() ? ODM::DbTechnicalPointRefC() : setup->GetStationTechPoint();
}

bool IsCurrentStation(const ODM::DbTechnicalPointRefC& point)
{
    const auto station = CurrentStation();
    // One return serves two cases: without a station the answer is false, and for the station
    // itself it is true.
    if (station.IsNull() || station == point)
        return !station.IsNull();
    // Whoever deletes a mean deletes its measurements, too.
    return point->GetCoordinateClass() == PositionC::CLASS_AVERAGED &&
           station->GetCoordinateClass() == PositionC::CLASS_MEASURED &&
           station->GetAbstractPoint() == point->GetAbstractPoint();
}

StationT FindStation(const ODM::DbDatabaseC* job, const ODM::DbTechnicalPointRefC& point)
{
    StationT station;
    ODM::DbOptoInstrumentSetupIteratorC setup;
    const ODM::DbOptoInstrumentSetupExtentC setups(job);
    // Stops at the first setup that stands on the point; further setups on it are not collected.
    for (setups.SetupIterator(setup); setup.Not_done() && station.setup.IsNull(); setup.Advance())
        if (setup.GetElement()->GetStationTechPoint() == point)
            station.setup = setup.GetElement();
    if (station.setup.IsNull())
        return station;
    ODM::DbApplicationIteratorC application;
    const ODM::DbApplicationExtentC applications(job);
    for (applications.SetupIterator(application); application.Not_done(); application.Advance()) {
        if (!(application.GetElement()->GetInstrumentSetup() == station.setup))
            continue;
        station.applications.push_back(application.GetElement());
        ODM::DbOptoMeasurementIteratorC measurement;
        const auto* measurements = application.GetElement()->GetOptoMeasurementSet();
        // The setup is compared again for each measurement, because DeleteStation deletes
        // everything in this list. A measurement of the application that belongs to another setup
        // is left out.
        for (measurements->SetupIterator(measurement); measurement.Not_done(); measurement.Advance())
            if (measurement.GetElement()->GetOptoInstrumentSetup() == station.setup)
                station.measurements.push_back(measurement.GetElement());
    }
    return station;
}

unsigned short KindOf(const PointT& point, const ODM::DbDatabaseC* job)
{
    if (point.coordinateClass == PositionC::CLASS_AVERAGED)
        return ALL_MEASUREMENTS_OF_TOK;
    const bool isMeasured = point.coordinateClass == PositionC::CLASS_MEASURED ||
                            point.coordinateClass == PositionC::CLASS_NAVIGATED;
    // The special wording is needed only if something else of the id remains. A control point that
    // is alone under its id gives a count of 1 and is simply called a point; with a measurement
    // beside it the count is 2 and the question speaks of its control coordinates.
    if ((!isMeasured && point.coordinateClass != PositionC::CLASS_CONTROL) ||
        PointsOfIdC(point.id, job).GetAll().size() < 2)
        return POINT_KIND_TOK;
    return isMeasured ? ONE_MEASUREMENT_OF_TOK : CONTROL_COORDINATES_OF_TOK;
}

/** A corner stays when another point of the id takes its place. */
StringC LossWith(const ODM::DbTechnicalPointRefC& point, const StringC& pointId, const ODM::DbDatabaseC* job)
{
    const bool isMean = point->GetCoordinateClass() == PositionC::CLASS_AVERAGED;
    // Unique ids of the points that no longer hold a corner after the deletion, beginning with the
    // point itself.
    std::set<unsigned long> gone{point.GetUniqueId()};
    const PointsOfIdC ofId(pointId, job);
    for (const auto& other : ofId.GetAll()) {
        const auto kind = other->GetCoordinateClass();
        const bool goesAlong =
            kind == PositionC::CLASS_AVERAGED ||
            (isMean && (kind == PositionC::CLASS_MEASURED || kind == PositionC::CLASS_NONE));
        // One remaining point is enough to keep the corners. Example: of a mean with two
        // measurements one measurement is deleted; the other does not go along, so nothing is
        // lost. If the mean itself is deleted, both measurements go along and the search for
        // corners continues. An unknown backsight does not hold a corner.
        if (!goesAlong && !(other == point) && !ODM::IsUnknownBacksight(other))
            return {};
        gone.insert(other.GetUniqueId());
    }
    auto features = ODM::DbFeaturePointsC(job).GetAll();
    std::erase_if(features, [&](const ODM::FeaturePointsC& feature) {
        return std::ranges::none_of(feature.points, [&](unsigned long one) { return gone.contains(one); });
    });
    if (features.empty())
        return {};
    // The corners are not empty here: none_of is true for an empty range, so a feature without
    // points has been erased above.
    const auto& [feature, corners] = features.front();
    const auto first = ODM::DbFeatureExtentC(job).CreateRefForUniqueId(feature);
    // A lost value is looked up only for a single line or area. With three of them, the text gives
    // just the number 3, without ids or values.
    const StringC value = features.size() == 1 ? ValueLostWith(point, first, job) : StringC();
    const StringC loss =
        features.size() == 1
            ? StringC().Format(StringC(0, LOSES_CORNER_TOK), first->GetFeatureId()) +
                  (value.IsEmpty() ? value : L" " + StringC().Format(StringC(0, LOSES_VALUE_TOK), value))
            : StringC().Format(StringC(0, LOSE_CORNERS_TOK), static_cast<int>(features.size()));
    // Whoever has measured the corner again already would lose the right measurement, too.
    if (isMean)
        return loss + L" " + StringC(0, TO_CORRECT_MEAN_TOK);
    // Measured after this, it would come to the end of an open line, or to none. The last corner belongs
    // there.
    const bool isLast =
        features.size() == 1 && gone.contains(corners.back()) &&
        LinesAreasManagerC::Instance()->GetFirstOpen(LinesAreasManagerC::OPENER_POINTS) == first;
    // The advice on correcting a corner is left out for control coordinates and for the last
    // corner of the first open line or area.
    return isLast || point->GetCoordinateClass() == PositionC::CLASS_CONTROL
               ? loss
               : loss + L" " + StringC(0, TO_CORRECT_CORNER_TOK);
}

PointT Examine(const ODM::DbDatabaseC* job, const ODM::DbTechnicalPointRefC& point)
{
    PointT found{DBCommonFunctionsC::GetPointId(point), point->GetCoordinateClass(), {}};
    // The backsight is tested first, as its wording does not depend on the class or on other
    // points of the id.
    found.kindTok = ODM::IsUnknownBacksight(point) ? DIRECTION_OF_SETUP_TOK : KindOf(found, job);
    // Comes before the test of the class, so a reference point under the instrument is refused as
    // the current station and its setup is not collected.
    if (IsCurrentStation(point)) {
        found.refusal = MSG_STATION_STAYS;
    } else if (found.coordinateClass == PositionC::CLASS_REFERENCE) {
        // Only reference points of the total-station group get a station to delete with them. For
        // other classes the station stays empty, which leads to the plain question in IsConfirmed.
        if (point->GetPosition().GetInstrumentGroup() != PositionC::GROUP_TPS)
            found.refusal = MSG_NOT_DELETED_REFERENCE;
        else
            found.station = FindStation(job, point);
    }
    return found;
}

bool IsConfirmed(const PointT& point)
{
    // The number of measurements decides, not the setup: a station from which nothing was measured
    // gets the plain question, though its setup is deleted as well.
    const auto count = static_cast<int>(point.station.measurements.size());
    if (count == 0)
        return WantsToDelete(point.kindTok, point.id, point.loss);
    // Stations stand in the list like a point that nobody has measured: whoever tidies up would delete a day.
    MsgDefC question(MSG_DELETE_STATION, 0, StringC(0, REFERENCE_CLASS_TOK));
    question.SetMsgText(question.GetMsgText() + L" " +
                        StringC().Format(StringC(0, MEASURED_FROM_STATION_TOK), count));
    return IsYes(question);
}

/** Deletes the setup and the points measured from it. Only the point under the instrument stays, with all its
 * measurements. */
void DeleteStation(StationT& station, DeletingC& deleting)
{
    const auto current = CurrentStation();
    // Null if there is no current station in the database; then no result is spared below.
    const auto standing = current.IsInDB() ? current->GetAbstractPoint() : ODM::DbAbstractPointRefC();
    for (auto& measurement : station.measurements) {
        // Fetched before the measurement is deleted, as it is reached through the measurement.
        const auto result = measurement->GetResultTechPoint();
        measurement.DeleteObject();
        // Compares abstract points, so every technical point that shares the one under the
        // instrument is spared. The test decides only about the resulting point; the measurement
        // object is deleted in both cases.
        if (!result.IsNull() && (standing.IsNull() || !(result->GetAbstractPoint() == standing))) {
            deleting.Mark(result);
            // Runs after each mark. If two results have the same id, the mean is updated twice,
            // and the second time both are already marked.
            deleting.UpdateMean(DBCommonFunctionsC::GetPointId(result));
        }
    }
    // The applications stay in the job, so they have to let go of the setup before it is deleted.
    for (const auto& application : station.applications)
        application->SetInstrumentSetup({});
    station.setup.DeleteObject();
}

/** Deletes the measurements of a mean that is deleted. */
void MarkMeasured(const ODM::DbDatabaseC* job, const StringC& pointId, DeletingC& deleting)
{
    // LossWith counts the same two classes as going along with a mean. Change both together, or
    // the question tells of another loss than the deletion causes.
    ODM::DbTechnicalPointFilterListC measured;
    measured.AppendFilter(ODM::DbTechPointIdFilterC(pointId, false));
    measured.AppendFilter(
        ODM::DbTechPointCoordinateClassFilterC(DBCommonFunctionsC::MapCC2CCF(PositionC::CLASS_MEASURED) |
                                               DBCommonFunctionsC::MapCC2CCF(PositionC::CLASS_NONE)));
    ODM::DbTechnicalPointIteratorC iterator;
    ODM::DbTechnicalPointExtentC(job).Select(&measured, nullptr, iterator);
    for (; iterator.Not_done(); iterator.Advance())
        deleting.Mark(iterator.GetElement());
}

void DeletePoint(ODM::DbDatabaseC* job, const ODM::DbTechnicalPointRefC& point, PointT& found)
{
    DeletingC deleting(job);
    if (!found.station.setup.IsNull())
        DeleteStation(found.station, deleting);
    if (found.coordinateClass == PositionC::CLASS_AVERAGED)
        MarkMeasured(job, found.id, deleting);
    // Done while the point is not yet marked, and for single measurements only; for other classes
    // the corners are left to Finish.
    if (found.coordinateClass == PositionC::CLASS_MEASURED)
        DeleteCornersOf(point, job);
    deleting.Mark(point);
    // By now the point and, for a mean, its measurements are marked, so the update does not count
    // them.
    deleting.UpdateMean(found.id);
    deleting.Finish();
}

}  // namespace

// Returns the name of the first attribute that has a text in the code of this point and in no
// other code looked at; empty if nothing is lost. Example: the point has texts for attributes 0
// and 1 and another corner has one for 0, so the name of attribute 1 is returned. A feature with a
// code of its own loses nothing.
StringC ValueLostWith(const ODM::DbTechnicalPointRefC& point, const ODM::DbFeatureRefC& feature,
                      const ODM::DbDatabaseC* job)
{
    const auto own = CodeOf(point);
    if (own.IsNull() || CodeOf(feature).Ptr())
        return {};
    auto corners = CodesByPoints(job)(*feature).atPoints;
    // A line has only what its first point says. Without it the next one is the first.
    if (feature->GetGeometryType() != GMP::GeometryBaseC::GT_AREA) {
        if (corners.empty() || !(corners.front() == own))
            return {};
        // Keeps the first code and the one that follows it: of five codes two remain, and a single
        // one stays as it is. A value is then lost if the second code does not have it.
        corners.resize(std::min<size_t>(corners.size(), 2));
    }
    const auto attributes = AttributesOf(*own->GetDescriptor());
    const auto hasValue = [](const ODM::DbCodeInstanceRefC& code, size_t attribute) {
        return !AttributeText(StoredValues(*code)[attribute]).IsEmpty();
    };
    // If the code of the point is not among those of the corners, the loop does not start and
    // nothing counts as lost.
    for (size_t i = 0; i < attributes.size() && std::ranges::count(corners, own) > 0; ++i)
        if (hasValue(own, i) && std::ranges::none_of(corners, [&](const ODM::DbCodeInstanceRefC& corner) {
                return !(corner == own) && hasValue(corner, i);
            }))
            return attributes[i]->GetAttrDescrName();
    return {};
}

// Tells that the id will be shown at another place once the point is gone, and how far away; empty
// if it stays where it is or nothing of the id is left.
StringC WayWithout(const ODM::DbTechnicalPointRefC& point, const StringC& pointId,
                   const ODM::DbDatabaseC* job)
{
    constexpr double LONGEST = 1e7;
    constexpr int CHARACTERS = 8;
    constexpr auto MEAN = PositionC::CLASS_AVERAGED;
    const auto shown = DBCommonFunctionsC::GetMain(pointId, job);
    const bool isInMean = shown.Ptr() && shown->GetCoordinateClass() == MEAN;
    // Only a point that influences the shown place matters: the main point itself, or one whose id
    // is shown by a mean. This also handles a missing main point, so shown can be used below. A
    // mean takes its measurements along and is left out.
    if (point->GetCoordinateClass() == MEAN || !(isInMean || shown == point))
        return {};
    const bool averages = job->GetJobObject()->GetAveragingMode() != ODM::DbJobC::AM_None;
    ODM::DbTechnicalPointRefC next;
    int others = 0;
    const PointsOfIdC ofId(pointId, job);
    for (const auto& other : ofId.GetAll()) {
        const auto kind = other->GetCoordinateClass();
        // A mean does not count as a remaining point if it is the place shown now, or if the job
        // does not average.
        if (other == point || ODM::IsUnknownBacksight(other) || (kind == MEAN && (isInMean || !averages)))
            continue;
        // Of a mean of two measurements, one is left after the deletion, and the way to it is
        // told. Of a mean of three, two are left and the text stays empty.
        ++others;
        // The lowest class value wins, and among equal classes the one that comes later in the
        // list.
        if (next.IsNull() || kind <= next->GetCoordinateClass())
            next = other;
    }
    // What is left of a larger mean mostly stays where it was.
    if (isInMean && others > 1)
        return {};
    SDI::OptoMeasDataC way;
    if (next.IsNull())
        return {};
    // Inverse has to run first, as it fills the way whose distance is tested next. Without a
    // usable distance, or with one up to BESIDE, only a change from a fixed to an unfixed position
    // is worth a word.
    if (MAT::Inverse(way, shown->GetPosition(), next->GetPosition()) == MAT::IMPOSSIBLE ||
        way.GetHorizontalDistance() <= AverageHelperC::BESIDE ||
        !MAT::IsWay(shown->GetPosition(), next->GetPosition(), PositionC::CQ_POSITION))
        return WasNotFixed(*next, job) && !WasNotFixed(*shown, job)
                   ? StringC().Format(StringC(0, GOES_TO_UNFIXED_TOK), pointId)
                   : StringC();
    // The lower unique id counts as the earlier point: if point 20 is deleted, the id goes back to
    // point 15 but on to point 31.
    const bool isEarlier = next.GetUniqueId() < point.GetUniqueId();
    return StringC().Format(
        StringC(0, isEarlier ? GOES_BACK_TOK : GOES_ON_TOK), pointId,
        GUI::EditDistanceCtrlC::Value2String(way.GetHorizontalDistance(), LONGEST, CHARACTERS));
}

bool DeleteFeature(ODM::DbFeatureRefC feature, const ODM::DbDatabaseC* job)
{
    // Taken before the transaction, because closing the line or area changes the manager, which is
    // put back if the writing fails.
    const LinesAreasManagerC::StateC open;
    const bool deleted = TransactionManagerC::Write([&] {
        LinesAreasManagerC::Instance()->CloseLine(feature);
        LinesAreasManagerC::Instance()->CloseArea(feature);
        // The code and the id are reached through the feature, and results refer to it, so all of
        // them are dealt with before the feature itself is deleted.
        DeleteCode(CodeOf(feature));
        FollowFeatureId(job, feature->GetFeatureId(), {});
        ODM::DbFeatureResultIteratorC result;
        const ODM::DbFeatureResultExtentC results(job);
        for (results.SetupIterator(result); result.Not_done(); result.Advance())
            if (result.GetElement()->GetFeature() == feature)
                result.GetElement().DeleteObject();
        feature.DeleteObject();
    });
    if (!deleted)
        open.Restore();
    return deleted;
}

// Without ask, neither the question nor its text about losses is prepared, but a refusal still
// shows its message.
DBCommonFunctionsC::ObjectDeleteT
DBCommonFunctionsC::DeleteTechPoint(ODM::DbDatabaseC* job, const ODM::DbTechnicalPointRefC& selected,
                                    bool ask)
{
    // A reference of its own: a list may select another point while the user is being asked about this one.
    const ODM::DbTechnicalPointRefC point = selected;
    PointT found;
    const auto examine = [&] {
        found = Examine(job, point);
        // Worked out only if the question will be shown; a refused point does not need it.
        if (ask && !found.refusal)
            found.loss = LossWith(point, found.id, job) + WayWithout(point, found.id, job);
        // Whoever deletes the old places of a list, one after the other, comes to points not yet visited.
        if (ask && found.loss.IsEmpty() && found.kindTok == POINT_KIND_TOK &&
            found.coordinateClass == PositionC::CLASS_CONTROL && !IsOfSetup(point, job))
            found.loss = StringC(0, NOT_MEASURED_TOK);
    };
    // The order matters: examine uses the job and the point, so both are tested before it runs.
    if (!job || !point.IsInDB() || !TransactionManagerC::Read(examine))
        return OD_Refused;
    if (found.refusal) {
        ShowMessage(found.refusal == MSG_STATION_STAYS
                        ? MsgDefC(found.refusal)
                        : MsgDefC(found.refusal, 0, StringC(0, REFERENCE_CLASS_TOK)));
        return OD_Refused;
    }
    if (ask && !IsConfirmed(found))
        return OD_Declined;
    if (!TransactionManagerC::Write([&] { DeletePoint(job, point, found); }))
        return OD_Refused;
    // Reached only after a successful write, so the id generator does not follow a deletion that
    // failed.
    IdGeneratorC::FollowDeleted();
    return OD_Deleted;
}

DBCommonFunctionsC::ObjectDeleteT DBCommonFunctionsC::DeleteLineArea(const ODM::DbDatabaseC* job,
                                                                     const ODM::DbFeatureRefC& selected)
{
    const ODM::DbFeatureRefC feature = selected;
    unsigned short kindTok = 0;
    StringC name;
    const auto examine = [&] {
        const auto type = feature->GetGeometryType();
        // 0 stands for any other geometry, which is refused below without a question.
        kindTok = type == GMP::GeometryBaseC::GT_POLYLINE_2D ? LINE_KIND_TOK
                  : type == GMP::GeometryBaseC::GT_AREA      ? AREA_KIND_TOK
                                                             : 0;
        name = feature->GetFeatureId();
    };
    // The kind is tested last, since examine sets it.
    if (!job || !feature.IsInDB() || !TransactionManagerC::Read(examine) || !kindTok)
        return OD_Refused;
    if (!WantsToDelete(kindTok, name))
        return OD_Declined;
    return DeleteFeature(feature, job) ? OD_Deleted : OD_Refused;
}

DBCommonFunctionsC::ObjectDeleteT DBCommonFunctionsC::DeleteFreeCode(const ODM::DbDatabaseC* job,
                                                                     const ODM::DbFreeCodeRefC& selected)
{
    const ODM::DbFreeCodeRefC freeCode = selected;
    StringC name;
    const auto examine = [&] {
        const auto code = CodeOf(freeCode);
        // A free code without a code or descriptor can still be deleted; the question then has an
        // empty name.
        const auto descriptor = code.IsNull() ? ODM::DbCodeDescriptorRefC() : code->GetDescriptor();
        name = descriptor.IsNull() ? StringC() : descriptor->GetCodeId();
    };
    if (!job || !freeCode.IsInDB() || !TransactionManagerC::Read(examine))
        return OD_Refused;
    if (!WantsToDelete(FREE_CODE_KIND_TOK, name))
        return OD_Declined;
    const bool deleted = TransactionManagerC::Write([&] {
        // The code goes first, as it is found through the free code.
        DeleteCode(CodeOf(freeCode));
        ODM::DbFreeCodeRefC(freeCode).DeleteObject();
    });
    return deleted ? OD_Deleted : OD_Refused;
}

}  // namespace FWK
