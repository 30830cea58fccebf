/*
 * Stores points at a fixed offset beside the way that the auto points describe. The offset point
 * of a measured point waits for the next one, as only that tells where the way turns; Finalize()
 * supplies the one for the last point. Depending on the turn, the place is computed at a right
 * angle to the way or where the parallels of two legs meet. Both paths end in store(), which
 * writes the point, its result, its code and its part in open lines within one transaction. The
 * settings come from a model that reads and stores itself in the archives.
 */
#include "Survey/FWK_AutoLogOffset.h"

#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_MessageIds.h"
#include "Framework/FWK_MessageInfo.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_Records.h"
#include "Jobs/FWK_CodeConfigSet.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_FreePointId.h"
#include "Jobs/FWK_JobHelper.h"
#include "Jobs/FWK_TransactionManager.h"
#include "Points/FWK_MeasResults.h"
#include "Points/FWK_PointsOfId.h"

#include "CPI_Archive.h"
#include "MAT.h"
#include "ODM/Setups.h"
#include "Tokens/Survey.h"

#include <numbers>

namespace FWK {

namespace {

using ODM::DbTechnicalPointC;
using SDI::PositionC;
using std::numbers::pi;

// The records are written and read with this version, so the order of the fields in the
// constructor and in StoreSettings() must agree.
constexpr unsigned long VERSION = 1;
/** At a sharp turn the parallels to the way meet far away: beyond this many offsets the offset point lies
 * beside the way instead. */
constexpr double FARTHEST_CORNER = 4;
constexpr unsigned long RESULT_OF_AUTO_POINT = 2;

/** In what the two kinds of offset points differ. */
struct KindT {
    // Record in the system archive: identifier, its place and both offsets.
    unsigned long settings;
    // Record in the temporary archive: only whether the offset is on, which therefore is off again
    // after a start.
    unsigned long state;
    const wchar_t* identifier;
    const wchar_t* role;
    PositionC::CoordinateSourceEnumT gnssSource;
    PositionC::CoordinateSourceEnumT tpsSource;
    // With these two pointers the same code serves the last code of either kind.
    const StringC& (CodeConfigSetC::*lastCode)() const;
    void (CodeConfigSetC::*setLastCode)(const StringC&);
};
// Indexed by OffsetTypeT, so the entries must stand in the order of that enumeration.
constexpr KindT KINDS[] = {{SYS_POINT_OFFSET, TMP_POINT_OFFSET, L"OS1", L"AutoLogOffset1",
                            PositionC::SOURCE_GNSS_OFFSET_1, PositionC::SOURCE_TPS_OFFSET_1,
                            &CodeConfigSetC::GetLastStoredAutoLogOffset1PointCode,
                            &CodeConfigSetC::SetLastStoredAutoLogOffset1PointCode},
                           {SYS_POINT_OFFSET_OTHER, TMP_POINT_OFFSET_OTHER, L"OS2", L"AutoLogOffset2",
                            PositionC::SOURCE_GNSS_OFFSET_2, PositionC::SOURCE_TPS_OFFSET_2,
                            &CodeConfigSetC::GetLastStoredAutoLogOffset2PointCode,
                            &CodeConfigSetC::SetLastStoredAutoLogOffset2PointCode}};

/** False when the points have no azimuth, as at the same place. */
bool Azimuth(const ODM::DbTechnicalPointRefC& from, const ODM::DbTechnicalPointRefC& to, double& azimuth)
{
    // MAT::Inverse fills these as well, but only the azimuth is wanted. Points without a common
    // height will do, hence PLACE_ONLY counts as success.
    double zenith = 0, slope = 0, horizontal = 0, height = 0;
    const int result =
        MAT::Inverse(azimuth, zenith, slope, horizontal, height, from->GetPosition(), to->GetPosition());
    return result == MAT::WITH_HEIGHT || result == MAT::PLACE_ONLY;
}

// Answers false, so that a caller can tell the user and fail in one statement.
bool TellNotComputed()
{
    ShowMessage(MsgDefC(MSG_NOT_CONVERTED));
    return false;
}

/** Lines and areas may be opened and closed while this object exists. At its end the same ones are open as at
 * its begin. */
class OpenKeptC {
public:
    OpenKeptC() = default;
    // A copy would restore the state a second time.
    OpenKeptC(const OpenKeptC&) = delete;
    OpenKeptC& operator=(const OpenKeptC&) = delete;
    ~OpenKeptC() { m_oBefore.Restore(); }

private:
    // Restore() runs in the body of the destructor, before the members end, so this one is still
    // in force then.
    const LinesAreasManagerC::LoggingC m_oLogging;
    const LinesAreasManagerC::StateC m_oBefore;
};

/** Adds the offset point to the open lines and areas, whoever has opened them: each says by itself whether it
 * takes offset points. */
bool AddToOpen(const ODM::DbTechnicalPointRefC& point)
{
    const OpenKeptC kept;
    const auto add = [&](LinesAreasManagerC::OpenerT opener) {
        LinesAreasManagerC::Instance()->WorkFor(opener);
        return MeasResultsC::AddPointToOpenLines(point, nullptr, true) != LinesAreasManagerC::AR_Failure &&
               MeasResultsC::AddPointToOpenAreas(point, nullptr, true) != LinesAreasManagerC::AR_Failure;
    };
    // A failure with the first opener skips the second. The false goes back through write() to
    // store(), which then aborts the whole point.
    return add(LinesAreasManagerC::OPENER_POINTS) && add(LinesAreasManagerC::OPENER_AUTO_POINTS);
}

}  // namespace

// The settings

AutoLogOffsetModelC::AutoLogOffsetModelC(OffsetTypeT type) : m_eType(type)
{
    // The identifier of the kind holds until a usable record replaces it. The record is read into
    // local variables, so that nothing of an unusable one reaches the members.
    const KindT& kind = KINDS[type];
    m_PointIdIdentifier = kind.identifier;
    CPI::SystemArchiveC settings(0, kind.settings);
    StringC identifier;
    unsigned long addOn = AO_Suffix;
    double horizontal = 0, height = 0;
    // An empty identifier would leave the offset point with the id of its measured point, so such
    // a record is not used.
    if (ReadRecord(settings, VERSION, identifier, addOn, horizontal, height) && !identifier.IsEmpty()) {
        m_PointIdIdentifier = identifier.Left(IDENTIFIER_LENGTH);
        // Any value but AO_Prefix becomes the suffix, so the member can't hold an unknown kind.
        m_PointIdAddOnKind = addOn == AO_Prefix ? AO_Prefix : AO_Suffix;
        m_HorizontalOffset = horizontal;
        m_HeightOffset = height;
    }
    CPI::TemporaryArchiveC state(0, kind.state);
    ReadRecord(state, VERSION, m_OffsetEnabled);
    CodeConfigSetC codes;
    codes.LoadTempConfig();
    m_PointCodeName = (codes.*kind.lastCode)();
}

bool AutoLogOffsetModelC::StoreSettings() const
{
    const KindT& kind = KINDS[m_eType];
    CPI::SystemArchiveC settings(0, kind.settings);
    CPI::TemporaryArchiveC state(0, kind.state);
    CodeConfigSetC codes;
    // Loaded before it is saved: the set also holds the last codes of other points, which must
    // stay as they are.
    codes.LoadTempConfig();
    (codes.*kind.setLastCode)(m_PointCodeName);
    codes.SaveTempConfig();
    const bool stored =
        WriteRecord(settings, VERSION, m_PointIdIdentifier, static_cast<unsigned long>(m_PointIdAddOnKind),
                    m_HorizontalOffset, m_HeightOffset);
    // The state is written first in this expression, so that it is stored even if the settings
    // were not.
    return WriteRecord(state, VERSION, m_OffsetEnabled) && stored;
}

// "P12" becomes "P12OS1", or "OS1P12" with a prefix. An id that is too long loses characters at
// its beginning, so that the identifier fits in and the end, where ids usually count, remains.
StringC AutoLogOffsetModelC::MakePointId(const StringC& pointId) const
{
    const StringC end = pointId.Right(DBCommonFunctionsC::POINT_ID_LENGTH - m_PointIdIdentifier.GetLength());
    return m_PointIdAddOnKind == AO_Prefix ? m_PointIdIdentifier + end : end + m_PointIdIdentifier;
}

// The way

bool AutoLogOffsetC::AddMeasPoint(const ODM::DbTechnicalPointRefC& point)
{
    // Three points make two legs, which is what a corner needs.
    constexpr size_t KEPT = 3;
    // A point may have been deleted meanwhile.
    std::erase_if(m_aPoints, [](const auto& earlier) { return !earlier.IsInDB(); });
    double azimuth = 0;
    // Sets the azimuth from the last kept point to the new one. A point that is left out is not
    // kept, so the next one is compared with the same earlier point, and small steps add up until
    // they make a way.
    if (!m_aPoints.empty() &&
        (!Azimuth(m_aPoints.back(), point, azimuth) ||
         !MAT::IsWay(m_aPoints.back()->GetPosition(), point->GetPosition(), PositionC::CQ_POSITION))) {
        // Whoever stands still has no direction, and neither has a way that is shorter than the quality of
        // its ends.
        if (m_spModel->GetOffsetEnabled() && !std::exchange(m_bToldOfLeftOut, true))
            Tell(OFFSETS_LEFT_OUT_TOK);
        return true;
    }
    // Points are kept even while the offset is off. When it is switched on along the way, the
    // direction is known at once.
    m_aPoints.push_back(point);
    if (m_aPoints.size() > KEPT)
        m_aPoints.pop_front();
    if (!m_spModel->GetOffsetEnabled() || m_aPoints.size() < 2)
        return true;
    // With points A, B and C, the offset point of A is stored when B comes, that of B when C
    // comes, and that of C in Finalize().
    const auto& before = m_aPoints[m_aPoints.size() - 2];
    double toPoint = 0;
    // The first point of the way has only the leg that leaves it, so its offset point lies at a
    // right angle to that.
    return m_aPoints.size() == KEPT && Azimuth(m_aPoints.front(), before, toPoint)
               ? storeCorner(before, toPoint, azimuth)
               : storeBeside(before, azimuth);
}

// Having nothing to store counts as success: the offset is off, or a single point gives no
// direction.
bool AutoLogOffsetC::Finalize()
{
    std::erase_if(m_aPoints, [](const auto& earlier) { return !earlier.IsInDB(); });
    double azimuth = 0;
    return !m_spModel->GetOffsetEnabled() || m_aPoints.size() < 2 ||
           !Azimuth(m_aPoints[m_aPoints.size() - 2], m_aPoints.back(), azimuth) ||
           storeBeside(m_aPoints.back(), azimuth);
}

// The sign of the offset chooses the side: positive is right of the way, negative left. On a way
// to the north, -2 gives a point 2 to the west, as the length goes into MAT::Traverse without its
// sign.
bool AutoLogOffsetC::storeBeside(const ODM::DbTechnicalPointRefC& point, double azimuth) const
{
    const double offset = m_spModel->GetHorizontalOffset();
    double across = azimuth + (offset < 0 ? -pi / 2 : pi / 2);
    MAT::AdjustAngle(across);
    PositionC position = point->GetPosition();
    if (MAT::Traverse(position, point->GetPosition(), std::fabs(offset), across, true,
                      m_spModel->GetHeightOffset()) == MAT::IMPOSSIBLE)
        return TellNotComputed();
    return store(position, point);
}

// Keeps the offset from both legs, so that a line through the offset points runs parallel to the
// way. At a right-angled turn an offset of 2 puts the corner 2 / cos(45°) = 2.83 from the point.
// With a limit of 4 this holds for turns up to about 151 degrees.
bool AutoLogOffsetC::storeCorner(const ODM::DbTechnicalPointRefC& point, double toPoint,
                                 double fromPoint) const
{
    const double offset = m_spModel->GetHorizontalOffset();
    const PositionC& here = point->GetPosition();
    PositionC corner;
    // The corner lies at the offset divided by the cosine of half the turn.
    const bool isNear = std::cos((fromPoint - toPoint) / 2) * FARTHEST_CORNER > 1 ||
                        std::cos((fromPoint - toPoint) / 2) * FARTHEST_CORNER < -1;
    // The cosine may be negative for a small turn, as azimuths jump at north: from 350 to 10
    // degrees the difference is -340, and half of it has the cosine -0.98. Hence both signs count
    // as near. Without a corner the leg that leads to the point decides.
    if (!isNear || MAT::IntersectLineLine(corner, here, toPoint, offset, here, fromPoint, offset) != 0)
        return storeBeside(point, toPoint);
    // Starts from the measured position, as write() asks it for the instrument group. The corner
    // only supplies the place; the height is that of the point plus the height offset.
    PositionC position = here;
    position.SetCRS(corner.GetCRS());
    position.SetCoords({corner.GetOrd1(), corner.GetOrd2(), here.GetOrd3() + m_spModel->GetHeightOffset()});
    return store(position, point);
}

// The point

bool AutoLogOffsetC::store(const PositionC& position, const ODM::DbTechnicalPointRefC& beside) const
{
    JobHelperC job;
    if (!job.Open(JobHelperC::JUT_MeasJob))
        return false;
    // Declared after the job, so that it ends before the job does.
    ODM::DbTransactionC transaction;
    try {
        transaction.Begin(true, false);
        if (write(position, *beside, job.GetDatabase())) {
            transaction.Commit();
            return true;
        }
        transaction.Abort();
    } catch (const ODM::DbErrorC& error) {
        // Aborts before the message, so that no transaction stays open while the user reads.
        transaction.Abort();
        ShowMessageBox(MsgInfoC::eMsgTypeWarning, MSG_OFFSET_POINT_NOT_STORED, DBErrorMsgInfoC(error));
    }
    return false;
}

bool AutoLogOffsetC::write(const PositionC& position, const DbTechnicalPointC& beside,
                           ODM::DbDatabaseC* job) const
{
    const KindT& kind = KINDS[m_spModel->GetOffsetType()];
    const StringC wanted = m_spModel->MakePointId(beside.GetAbstractPoint()->GetPointId());
    // The offset point of an earlier way may still have this id, though its line is deleted.
    const auto named = NamedPoint(job, FreePointId(wanted, [job](const StringC& id) {
                                      // Points of all classes count, as an id that any of them has
                                      // is not free.
                                      return DBCommonFunctionsC::CheckIfTechPointExists(
                                          id, DBCommonFunctionsC::ALL_CLASSES, job, false);
                                  }));
    // The position still tells by which kind of instrument the point was measured; the source adds
    // which of the two offsets it is.
    const bool isGnss = position.GetInstrumentGroup() == PositionC::GROUP_GNSS;
    const auto source = isGnss ? kind.gnssSource : kind.tpsSource;
    PositionC place = position;
    place.SetCoordinateSourcePos(source);
    place.SetCoordinateSourceHgt(source);
    auto* const point = DbTechnicalPointC::CreateTechnicalPoint(job);
    point->SetAbstractPoint(named);
    point->SetPosition(place);
    point->SetCreatorApplication(beside.GetCreatorApplication());
    point->SetTimeStamp(beside.GetTimeStamp());
    // The offset point is computed and not measured, so it takes no part in averages.
    point->ModifyAveragingStatus(DbTechnicalPointC::AS_Never, 0);
    // Of the status of the measured point, only this flag is handed on.
    point->ModifyStatus(beside.GetStatus() & ODM::ST_FollowsBacksight, 0);
    writeResult(point, beside, job);
    // Lines and areas come last, when the point has its position and code. If either step fails,
    // store() takes back everything written before.
    return writeCode(point, job) && AddToOpen(point);
}

void AutoLogOffsetC::writeResult(DbTechnicalPointC* point, const DbTechnicalPointC& beside,
                                 ODM::DbDatabaseC* job) const
{
    using ODM::DbVariantC;
    auto* const result = ODM::DbPointResultC::CreatePointResult(job);
    result->SetRoleName(KINDS[m_spModel->GetOffsetType()].role);
    result->SetTimeStamp(beside.GetTimeStamp());
    result->SetTechnicalPoint(point);
    result->SetApplication(beside.GetCreatorApplication());
    result->ModifyStatus(RESULT_OF_AUTO_POINT, 0);
    ODM::DbGenericResultC offsets(L"AutoPntOffsetResults");
    offsets.SetVariant(L"_HorizOffset", {DbVariantC::VT_Double, m_spModel->GetHorizontalOffset()});
    offsets.SetVariant(L"_HtOffset", {DbVariantC::VT_Double, m_spModel->GetHeightOffset()});
    // Leads from the offset point back to the measured point it was computed from.
    offsets.SetVariant(L"_AutoPntRef", {DbVariantC::VT_TechPointRef, ODM::DbTechnicalPointRefC(&beside)});
    result->SetGenericPointResData(offsets);
}

bool AutoLogOffsetC::writeCode(DbTechnicalPointC* point, ODM::DbDatabaseC* job) const
{
    // A code that the job doesn't have is no failure: the point is then stored without one.
    const ODM::DbCodeDescriptorRefC code = DBCommonFunctionsC::GetCode(
        m_spModel->GetPointCodeName(), ODM::DbCodeDescriptorC::IUK_PointCode, false, job, false);
    // The model may still hold another code than the one found in this job. Its values are then
    // taken once and kept in the model, so the next points pass this by. If none are taken, the
    // offset point is not stored.
    if (code.Ptr() && m_spModel->GetCode().code != code) {
        EnteredCodeC entered;
        entered.Select(code);
        const auto taken = TakeCode(entered, true);
        if (!taken)
            return false;
        m_spModel->SetCode(*taken);
    }
    if (code.Ptr())
        StoreCode(m_spModel->GetCode(), point, point->GetTimeStamp());
    return true;
}

}  // namespace FWK
