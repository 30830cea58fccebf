#include "CoordSystems/FWK_CrdSysManagement.h"

#include "RecordKinds.h"

#include "Framework/FWK_Announcements.h"
#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_Refusal.h"
#include "Framework/FWK_StatusController.h"
#include "Framework/FWK_SystemState.h"
#include "Jobs/FWK_JobHelper.h"
#include "Jobs/FWK_NamedRecords.h"
#include "Jobs/FWK_SetupInForce.h"
#include "Jobs/FWK_TransactionManager.h"

#include "MAT.h"
#include "OBS_Later.h"
#include "Tokens/CoordSystems.h"

#include <cmath>
#include <numbers>

namespace FWK {

namespace {

using SystemC = ODM::DbTransformationSetC;

/** The system in force stays while an application program begins or works with it. */
class CrdSysManageExecuteTesterC : public DefaultExecuteTesterC {
public:
    bool CanExecute() const override
    {
        if (!GUI::LockCoordSysCmdExecuteC::IsLocked() && !SystemStateC::Instance()->IsBeginPanelActive())
            return DefaultExecuteTesterC::CanExecute();
        return Refuse(*this, MsgDefC(MSG_NOT_NOW));
    }
};

ApplicationCommandFactoryC<CrdSysManagementAppC, CMD_COORDINATE_SYSTEMS, 0, CRD_SYS_LIST_TOK,
                           CRD_SYS_MENU_TOK, 0, CrdSysManageExecuteTesterC>
    s_command;
ControllerFactoryC<CrdSysManagementControllerC, CTL_COORDINATE_SYSTEMS> s_controller;

AppSystemInfoC& SystemInfo() { return *AppSystemInfoC::Instance(); }

/** Whether the measurement job has this system. Its own record decides: another system is in force while a
 * model file is missing. The name is not enough: while the user chooses a system for another job, the one of
 * that job may have the same. */
bool IsInUse(const SystemC& system)
{
    const auto* const job = SystemInfo().GetMeasJobDatabase(false);
    const auto ofJob = job ? FirstRecordByName<SystemC>(job) : ODM::RefC<SystemC>();
    const SystemC& inUse = ofJob.IsInDB() ? *ofJob : *SystemInfo().GetCurrentTransformationSet();
    return system.GetName() == inUse.GetName() && HasSameValues(system, inUse);
}

/** Whether the projection in force was made for another part of the earth, such as UTM with a zone that
 * nobody has chosen. National grids and zones used beyond their border keep lengths right to some
 * thousandths. On the other side of the earth lengths can be right, too, but northings count on behind the
 * pole. */
bool IsMadeForElsewhere(const SDI::PositionC& measured)
{
    using CrsT = SDI::CoordinateReferenceSystemC;
    constexpr double WAY = 100, CLEARLY_WRONG = 1, BEHIND_POLE = 11'500'000;
    SDI::PositionC there;
    if (measured.GetCRS().GetSystemKind() != CrsT::SYSTEM_ELLIPSOIDAL ||
        MAT::Traverse(there, measured, WAY, 0, false, 0) == MAT::IMPOSSIBLE)
        return false;
    const SDI::PositionC from = PlaceOfSetup(measured), to = PlaceOfSetup(there);
    if (from.GetCRS().GetSystemKind() != CrsT::SYSTEM_GRID ||
        to.GetCRS().GetSystemKind() != CrsT::SYSTEM_GRID)
        return false;
    const double length = std::hypot(to.GetOrd1() - from.GetOrd1(), to.GetOrd2() - from.GetOrd2());
    return std::fabs(length - WAY) > CLEARLY_WRONG || std::fabs(from.GetOrd1()) > BEHIND_POLE;
}

StringC MadeForElsewhere()
{
    return StringC().Format(StringC(0, MADE_FOR_ELSEWHERE_TOK),
                            ShownName(*SystemInfo().GetCurrentTransformationSet()));
}

}  // namespace

/** Where the first measured point of the job lies. */
static SDI::PositionC MeasuredPlaceOf(const ODM::DbDatabaseC* job)
{
    SDI::PositionC measured;
    TransactionManagerC::Read([&] {
        if (const auto point = job ? MeasuredPointOf(job) : ODM::DbTechnicalPointRefC(); !point.IsNull())
            measured = point->GetPosition();
    });
    return measured;
}

StringC WrongProjectionOf(const ODM::DbDatabaseC* job)
{
    return IsMadeForElsewhere(MeasuredPlaceOf(job)) ? MadeForElsewhere() : StringC();
}

/** The central meridian of the system, in radians; nothing without a transverse Mercator projection. */
static std::optional<double> MeridianOf(const SystemC& system)
{
    const auto projection = system.GetProjection();
    const auto* const parameters = projection.Ptr() ? projection->GetProjectionParameters() : nullptr;
    if (const auto* const utm = dynamic_cast<const CVT::UtmPrjParamC*>(parameters))
        return MeridianOfZone(*utm);
    const auto* const own = dynamic_cast<const CVT::TransverseMercatorPrjParamC*>(parameters);
    return own ? std::optional(own->GetLambda0()) : std::nullopt;
}

static bool IsOnEllipsoid(const SDI::PositionC& place)
{
    return place.GetCRS().GetSystemKind() == SDI::CoordinateReferenceSystemC::SYSTEM_ELLIPSOIDAL;
}

SDI::PositionC PlaceOfWork(const ODM::DbDatabaseC* job)
{
    SDI::PositionC place = MeasuredPlaceOf(job);
    if (const auto* const receiver = StatusController(); !IsOnEllipsoid(place) && receiver)
        receiver->getPosition(receiver->getPositionHandleLast(1), &place, nullptr);
    return place;
}

StringC FarFromMiddle(const StringC& name, const ODM::DbDatabaseC* job, const SystemC& system)
{
    // Degrees. Work over the border of a zone ends before the first. Beyond the second, which holds on the
    // equator, lengths are wrong by more than anywhere within a zone of UTM: a thousandth.
    constexpr double ACROSS_BORDER = 4.5, HALF_ZONE = 3, DEGREE = std::numbers::pi / 180;
    const std::optional<double> meridian = MeridianOf(system);
    if (!meridian)
        return {};
    const SDI::PositionC place = PlaceOfWork(job);
    if (!IsOnEllipsoid(place))
        return {};
    const double off = std::fabs(std::remainder(place.GetOrd2() - *meridian, 2 * std::numbers::pi)) / DEGREE;
    if (off <= ACROSS_BORDER || off * std::cos(place.GetOrd1()) <= HALF_ZONE)
        return {};
    return name.IsEmpty() ? StringC().Format(StringC(0, FAR_FROM_MIDDLE_TOK), ShownName(system), off)
                          : StringC().Format(StringC(0, USES_FAR_SYSTEM_TOK), name, ShownName(system), off);
}

/** Measured points are computed anew in another system, but these lie elsewhere then. */
static bool HasTypedPlaces(const ODM::DbDatabaseC* job)
{
    bool isAny = false;
    TransactionManagerC::Read([&] {
        ODM::DbTechnicalPointFilterListC local;
        local.AppendFilter(ODM::DbTechPointCoordinateSystemFilterC(
            {0, SDI::CoordinateReferenceSystemC::DATUM_LOCAL, 0}, true, false, true));
        ODM::DbTechnicalPointIteratorC point;
        const ODM::DbTechnicalPointExtentC all(job);
        for (all.Select(&local, nullptr, point); point.Not_done() && !isAny; point.Advance())
            isAny = point.GetElement()->GetCoordinateClass() == SDI::PositionC::CLASS_CONTROL &&
                    point.GetElement()->GetPosition().GetNumOfDimensions() > 1;
    });
    return isAny;
}

static StringC NewsOfSystem(const StringC& name, const ODM::DbDatabaseC* job, const SystemC& system)
{
    const StringC far = FarFromMiddle(name, job, system);
    return far.IsEmpty() ? StringC().Format(StringC(0, SYSTEM_OF_JOB_TOK), name, ShownName(system)) : far;
}

/** Tells the user of a change: somebody who only looked at the list and left it with CONT has changed the
 * job, too. */
bool PutIntoForce(const SystemC* system)
{
    const StringC wanted = system ? ShownName(*system) : StringC();
    const StringC before = ShownName(*SystemInfo().GetCurrentTransformationSet());
    SystemInfo().SetCurrentTransformationSet(system, true);
    const StringC now = ShownName(*SystemInfo().GetCurrentTransformationSet());
    if (now != before) {
        const auto* const job = SystemInfo().GetMeasJobDatabase(false);
        const bool hasTyped = job && HasTypedPlaces(job);
        Tell(NewsOfSystem(SystemInfo().GetMeasJobDbInfo().GetJobName(), job,
                          *SystemInfo().GetCurrentTransformationSet()) +
             (hasTyped ? L" " + StringC(0, TYPED_PLACES_STAY_TOK) : StringC()));
        if (const StringC wrong = WrongProjectionOf(SystemInfo().GetMeasJobDatabase(false)); !wrong.IsEmpty())
            Tell(wrong);
    }
    return now == wanted;
}

void CheckProjection(const ODM::DbTechnicalPointRefC& stored, const SDI::PositionC& position)
{
    if (!IsMadeForElsewhere(position))
        return;
    const auto* const job = SystemInfo().GetMeasJobDatabase(false);
    bool isFirst = false;
    TransactionManagerC::Read([&] { isFirst = job && MeasuredPointOf(job) == stored; });
    if (!isFirst)
        return;
    const MsgDefC warning(GUI::MessageDialogC::MT_ALERT, 0, MadeForElsewhere(), GUI::MessageDialogC::MR_OK);
    // The point is still being stored.
    OBS::Later([warning] { Announce(warning, ABOUT_NEWS); });
}

bool GiveSystem(JobHelperC& job, const SystemC& system)
{
    if (job.GetUsageType() == JobHelperC::JUT_MeasJob)
        return PutIntoForce(&system);
    SystemC former;
    const bool isOther =
        !job.GetJobTrfSet(former) || former.GetName() != system.GetName() || !HasSameValues(former, system);
    if (!job.TransferGlobalTrfSetToJob(system.GetName(), true, false))
        return false;
    // While the list was open, the system of that job may have had the name of the measurement job's system.
    // That one gets its name back before anybody is told.
    JobHelperC::ReturnSystemName();
    SystemInfo().GetSubject()->Notify(AppSystemInfoC::NC_ON_COORDSYSTEM_CHANGED);
    if (isOther)
        Tell(NewsOfSystem(job.GetDatabase()->GetJobObject()->GetName(), job.GetDatabase(), system));
    return true;
}

CrdSysManagementControllerC::CrdSysManagementControllerC(GUI::ApplicationC* application,
                                                         CrdSysListModelC* chosen, bool inComboBox,
                                                         ODM::DbDatabaseC* database)
    : CrdSysManagementControllerC(
          application, new CrdSysListIteratorC(database ? database : SystemInfo().GetCoordSysDatabase()),
          false)
{
    SetInComboBoxMode(inComboBox);
    if (chosen) {
        SetModel(chosen);
    } else {
        model().SetName(ShownName(*SystemInfo().GetCurrentTransformationSet()));
        m_oSystemObserver.Attach(SystemInfo().GetSubject());
    }
    showAgain(model().GetName());
}

CrdSysManagementControllerC::CrdSysManagementControllerC(GUI::ApplicationC* application, IteratorT* systems,
                                                         bool none)
    : DefinitionManagementControllerC(application, systems, none),
      m_oSystemObserver(this, &CrdSysManagementControllerC::OnSystemInfo)
{
    SetInComboBoxMode();
    SetModel(new CrdSysListModelC);
}

void CrdSysManagementControllerC::OnF1Pressed()
{
    if (!SystemInfo().CheckIfTrfSetChangeIsAllowed())
        Close(EC_KEY_BACK);
    else if (take(GetInComboBoxMode()))
        Close(EC_KEY_CONT);
}

bool CrdSysManagementControllerC::ActivateSelectedCrdSys(bool inComboBox)
{
    return !SystemInfo().CheckIfTrfSetChangeIsAllowed() || take(inComboBox);
}

bool CrdSysManagementControllerC::take(bool inComboBox)
{
    const SystemC* system = selected();
    if (!system || !HasModelFiles(*system))
        return false;
    // When the page behind a combo line puts the system into force, the user was told in the list.
    if (inComboBox == GetInComboBoxMode()) {
        TellNotComputed(*system);
        TellNoTransformation(*system);
    }
    model().SetTransformationSet(*system);
    model().SetName(ShownName(*system));
    const GUI::HourGlasC hourGlass;
    return inComboBox || PutIntoForce(system);
}

unsigned short CrdSysManagementControllerC::deletionTok() const
{
    return IsInUse(*selected()) ? DELETE_SYSTEM_IN_USE_MSG_TOK
                                : DefinitionManagementControllerC::deletionTok();
}

/** When the system in use is deleted, the next one in the list takes its place, unless the job keeps the old
 * one. */
void CrdSysManagementControllerC::deleteSelected()
{
    const StringC name = selected()->GetName();
    const bool isInUse = IsInUse(*selected());
    DefinitionManagementControllerC::deleteSelected();
    const bool gone = !FindRecordByName<SystemC>(SystemInfo().GetCoordSysDatabase(), name).IsInDB();
    if (gone && isInUse && !PutIntoForce(selected()))
        SystemInfo().ResetCurrentTransformationSet();
}

void CrdSysManagementControllerC::OnSystemInfo(unsigned short code, unsigned long)
{
    if (code == AppSystemInfoC::NC_ON_COORDSYSTEM_CHANGED)
        showAgain(selectedName());
}

CrdSysManagementAppC::CrdSysManagementAppC()
{
    // Opens the measurement job now. Later it would bring its own system into force, in place of the one that
    // the user has chosen here.
    SystemInfo().GetMeasJobDatabase(false);
    SetCaptionTok(MANAGEMENT_CAPTION_TOK);
    SetController(new CrdSysManagementControllerC(this));
}

}  // namespace FWK
