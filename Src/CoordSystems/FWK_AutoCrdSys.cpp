#include "CoordSystems/FWK_AutoCrdSys.h"

#include "RecordKinds.h"

#include "CoordSystems/FWK_RecordLimits.h"
#include "Framework/FWK_Announcements.h"
#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_StatusController.h"
#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_ModelFiles.h"
#include "Jobs/FWK_NamedRecords.h"
#include "Jobs/FWK_TransactionManager.h"

#include "CCF_Items.h"
#include "CPI_Properties.h"
#include "CSC_Status.h"
#include "CVT_Converter.h"
#include "GUI_Desktop.h"
#include "Tokens/CoordSystems.h"

namespace FWK {

namespace {

using CrsT = SDI::CoordinateReferenceSystemC;
using StatusT = CSC::CommonStatusControllerC;
using SystemC = ODM::DbTransformationSetC;

constexpr unsigned long RETRY_TICKS = 20;

/** Stands behind the name of a received record when another record has that name. */
constexpr wchar_t SUFFIX[] = L" RTK";
constexpr int NAME_LENGTH = 16;

/** Answers 1 when coordinate systems come with the corrections. */
class AutoCoordSystemEnabledCheckCmdC : public UTL::CommandI {
public:
    long Execute() override { return AutoCrdSysControllerC::IsEnabled(); }
};

CommandFactoryC<AutoCoordSystemEnabledCheckCmdC, CMD_ASK_AUTO_COORDINATE_SYSTEM> s_command;

StringC NameOf(const auto& received)
{
    StringC name = received.GetName();
    name.Trim();
    return name;
}

/** The name itself, then "Name RTK", "Name RTK 2" and so on, each cut to the length that pages allow. */
StringC Alternative(const StringC& name, int number)
{
    const StringC suffix = number == 0   ? StringC()
                           : number == 1 ? StringC(SUFFIX)
                                         : StringC().Format(L"%s %d", StringC(SUFFIX), number);
    return name.Left(NAME_LENGTH - suffix.GetLength()) + suffix;
}

/** Whether `stored` is one of the names under which a received system of this name is stored. */
bool IsNameOf(const StringC& name, const StringC& stored)
{
    constexpr int MOST = 100;
    for (int number = 0; number < MOST; ++number)
        if (Alternative(name, number) == stored)
            return true;
    return false;
}

/** Whether the received system is of a kind that is stored. Numbers of received kinds are one higher. The
 * instrument's own systems are never received. */
bool HasKindOfItsOwn(const CVT::TransformationSetC& received)
{
    const int kind = received.GetKind() - 1;
    return kind == SystemC::TSK_Classic3D || kind == SystemC::TSK_OneStep || kind == SystemC::TSK_TwoStep;
}

/** The projection of the received system; null for a national one, which has no parameters. */
const CVT::ProjectionC* ProjectionOf(const CVT::TransformationSetC& received)
{
    const auto* projection = received.GetProjection();
    const auto kind = projection ? projection->GetProjectionKind() : CVT::PRJ_UNDEFINED;
    const bool isKnown =
        kind != CVT::PRJ_UNDEFINED && kind != CVT::PRJ_CUSTOMIZED && kind <= CVT::PRJ_DOUBLE_STEREOGRAPHIC;
    return isKnown ? projection : nullptr;
}

/** The transformation of the received system; null when it is no Helmert transformation in space. */
const CVT::TransformationC* TransformationOf(const CVT::TransformationSetC& received)
{
    const auto* transformation = received.GetDatumTransformation();
    const bool isKnown = transformation && transformation->GetTransformationKind() == CVT::TRF_HELMERT_3D;
    return isKnown ? transformation : nullptr;
}

bool HasPossibleParts(const CVT::TransformationSetC& received)
{
    const auto* ellipsoid = received.GetReferenceEllipsoid();
    const auto* projection = ProjectionOf(received);
    const auto* transformation = TransformationOf(received);
    return (!ellipsoid || IsPossibleEllipsoid(ellipsoid->GetSemiMajorAxis(), ellipsoid->GetFlattening())) &&
           (!projection || IsWithinLimits(*projection->GetProjectionParameters())) &&
           (!transformation || IsWithinLimits(*transformation->GetTransformationParameters()));
}

bool LacksModelFile(CVT::TransformationSetC received) { return !FindModelFiles(received, {}); }

/** Whether the stored system has the numbers of the received one. */
bool HasValuesOf(const SystemC& stored, const CVT::TransformationSetC& received)
{
    const auto ellipsoid = stored.GetReferenceEllipsoid();
    const auto projection = stored.GetProjection();
    const auto transformation = stored.GetDatumTransformation();
    const auto* sentEllipsoid = received.GetReferenceEllipsoid();
    const auto* sentProjection = ProjectionOf(received);
    const auto* sentTransformation = TransformationOf(received);
    const auto areSame = [](const auto* a, const auto* b) { return a && b ? *a == *b : !a && !b; };
    return (!sentEllipsoid ||
            (ellipsoid.Ptr() && ellipsoid->GetSemiMajorAxis() == sentEllipsoid->GetSemiMajorAxis() &&
             ellipsoid->GetFlattening() == sentEllipsoid->GetFlattening())) &&
           // Networks without a projection leave it to the user.
           (!received.GetProjection() ||
            areSame(projection.Ptr() ? projection->GetProjectionParameters() : nullptr,
                    sentProjection ? sentProjection->GetProjectionParameters() : nullptr)) &&
           areSame(transformation.Ptr() ? transformation->GetTransformationParameters() : nullptr,
                   sentTransformation ? sentTransformation->GetTransformationParameters() : nullptr);
}

/** Stores the parts of a received system, and then the system itself. */
class ReceivedSystemC {
public:
    ReceivedSystemC(ODM::DbDatabaseC* database, const CVT::TransformationSetC& received)
        : m_poDatabase(database), m_oReceived(received), m_sName(NameOf(received))
    {
        for (int number = 0;; ++number) {
            const auto namesake = FindRecordByName<SystemC>(database, Alternative(m_sName, number));
            if (!namesake.IsInDB())
                return;
            if (!m_oFormer.IsInDB() && (namesake->GetStatus() & RECEIVED<SystemC>))
                m_oFormer = namesake;
            m_oFormerProjection = namesake->GetProjection();
        }
    }

    ODM::DbTransformationSetRefC Keep() const
    {
        SystemC system(SystemC::KindT(m_oReceived.GetKind() - 1), m_sName, ODM::CS_PREDEFINED,
                       CrsT::GeodeticDatumKindT(m_oReceived.GetTargetDatum()), m_dNow,
                       SystemC::ResidualDistributionKindT(m_oReceived.GetResidualDistribution()));
        if (const auto* ellipsoid = m_oReceived.GetReferenceEllipsoid()) {
            system.SetReferenceEllipsoid(
                keep(ODM::DbEllipsoidC(NameOf(*ellipsoid), ellipsoid->GetSemiMajorAxis(),
                                       ellipsoid->GetFlattening(), m_dNow, ODM::CS_PREDEFINED)));
        }
        system.SetProjection(keepProjection());
        system.SetDatumTransformation(keepTransformation());
        if (const auto* geoid = m_oReceived.GetGeoidModel()) {
            system.SetGeoidModel(keep(ODM::DbGeoidModelC(
                NameOf(*geoid), geoid->GetFileName(), CrsT::CoordSystemKindT(geoid->GetSystemKind()),
                CrsT::GeodeticDatumKindT(geoid->GetDatumKind()), m_dNow)));
        }
        if (const auto* cscs = m_oReceived.GetCSCSModel()) {
            system.SetCSCSModel(
                keep(ODM::DbCSCSModelC(NameOf(*cscs), cscs->GetFileName(), cscs->GetOriginalFileName(),
                                       ODM::DbCSCSModelC::CSCSModelKindT(cscs->GetModelKind()), m_dNow)));
        }
        return keep(system);
    }

private:
    /** Answers the stored record for a received one. Goes through the possible names, until a record there
     * has the same values, may be given the new ones (isReplaced), or the name is free for a new record. */
    template <class Record>
    ODM::RefC<Record> keep(Record record) const
    {
        const StringC name = record.GetName().IsEmpty() ? m_sName : record.GetName();
        record.ModifyStatus(RECEIVED<Record>, 0);
        for (int number = 0;; ++number) {
            record.SetName(Alternative(name, number));
            const auto stored = FindRecordByName<Record>(m_poDatabase, record.GetName());
            if (!stored.IsInDB())
                return CreateRecord(m_poDatabase, record);
            if (HasSameValues(*stored, record))
                return stored;
            if (isReplaced(*stored)) {
                *stored = record;
                return stored;
            }
        }
    }

    /** Whether a received record may take the place of the stored one: only when that was received, too,
     * nobody has changed it since, and no other system uses it. */
    template <class Record>
    bool isReplaced(const Record& stored) const
    {
        return (stored.GetStatus() & RECEIVED<Record>)&&std::ranges::none_of(
            AllRecordsByName<SystemC>(m_poDatabase),
            [&](const auto& system) { return system != m_oFormer && ConsistsOf(*system, &stored); });
    }

    ODM::DbProjectionRefC keepProjection() const
    {
        // Networks without a projection leave it to the user, who may have added one.
        if (!m_oReceived.GetProjection())
            return m_oFormerProjection;
        const auto* projection = ProjectionOf(m_oReceived);
        if (!projection)
            return {};
        return keep(ODM::DbProjectionC(NameOf(*projection), m_dNow, ODM::CS_PREDEFINED,
                                       *projection->GetProjectionParameters()));
    }

    ODM::DbTransformationRefC keepTransformation() const
    {
        constexpr unsigned char PREDEFINED = 2;
        const auto* transformation = TransformationOf(m_oReceived);
        if (!transformation)
            return {};
        return keep(ODM::DbTransformationC(NameOf(*transformation), m_dNow, PREDEFINED,
                                           *transformation->GetTransformationParameters()));
    }

    ODM::DbDatabaseC* m_poDatabase;
    const CVT::TransformationSetC& m_oReceived;
    StringC m_sName;
    double m_dNow = GUI::EditTimeCtrlC::GetActualTime();
    /** The system that was received under this name before, if nobody has changed it since. */
    ODM::DbTransformationSetRefC m_oFormer;
    ODM::DbProjectionRefC m_oFormerProjection;
};

}  // namespace

AutoCrdSysControllerC::AutoCrdSysControllerC()
    : m_oObserver(this, &AutoCrdSysControllerC::OnReceivedTrfSetEvent),
      m_oTimerObserver(this, &AutoCrdSysControllerC::OnTimer)
{
    m_oTimerObserver.Attach(m_oTimer.GetSubject());
    auto* status = StatusController();
    if (status && CPI::HasProperty(CPI::PROP_AUTO_COORDINATE_SYSTEMS))
        m_oObserver.AttachHandle(status->getRtcm3TrafoMsgSubject());
}

bool AutoCrdSysControllerC::IsEnabled()
{
    using InputT = CCF::RtmeInConfigItemC;
    CCF::RtmeInConfigC config;
    if (!CPI::HasProperty(CPI::PROP_AUTO_COORDINATE_SYSTEMS) || config.get() != CPI::RC_OK ||
        config.items.empty())
        return false;
    const InputT& input = config.items.front();
    return (input.formatKind == InputT::FORMAT_RTCM3 || input.formatKind == InputT::FORMAT_OWN_4G) &&
           input.useDevice && input.automaticCoordinateSystem;
}

void AutoCrdSysControllerC::OnReceivedTrfSetEvent(unsigned short code, unsigned long)
{
    if (code == StatusT::NC_NEW_TRANSFORMATION_SET_RECEIVED ||
        code == StatusT::NC_CURRENT_TRANSFORMATION_SET_CHANGED) {
        m_bTell = code == StatusT::NC_NEW_TRANSFORMATION_SET_RECEIVED;
        OnTimer(0, 0);
    }
}

void AutoCrdSysControllerC::OnTimer(unsigned short, unsigned long)
{
    if (TransactionManagerC::Current())
        m_oTimer.SetTimer(RETRY_TICKS, 0);
    else if (IsEnabled())
        takeOver();
}

void AutoCrdSysControllerC::takeOver()
{
    CVT::TransformationSetC received;
    const bool isReadable =
        StatusController()->getRtmeInTransformationSet(received) == CPI::RC_OK && HasPossibleParts(received);
    const StringC name = NameOf(received);
    const bool isRepeated = std::exchange(m_oLastName, name) == name;
    if (!isReadable) {
        if (m_bTell && !isRepeated)
            Announce(MsgDefC(MSG_RECEIVED_SYSTEM_UNREADABLE), ABOUT_NEWS);
        return;
    }
    // The user was told of the missing model file when the system came first.
    if (isRepeated && LacksModelFile(received))
        return;
    auto* info = AppSystemInfoC::Instance();
    auto* database = info->GetCoordSysDatabase();
    const StringC current = info->GetCurrentTransformationSet()->GetName();
    const auto inForce = FindRecordByName<SystemC>(database, current);
    const bool isSame = inForce.IsInDB() && HasValuesOf(*inForce, received);
    // Stored names are cut: two systems with long names may have the same one. Then the values decide.
    if (!IsNameOf(name, current) || (name.GetLength() > NAME_LENGTH && !isSame)) {
        ODM::DbTransformationSetRefC system;
        if (!database || name.IsEmpty() || IsInstrumentSystem(name) || !HasKindOfItsOwn(received) ||
            !TransactionManagerC::Write([&] { system = ReceivedSystemC(database, received).Keep(); }))
            return;
        info->SetCurrentTransformationSet(system.Ptr(), true);
        if (info->GetCurrentTransformationSet()->GetName() != system->GetName())
            return;
    } else if (!isSame) {
        if (m_bTell)
            Tell(StringC().Format(StringC(0, CRD_SYS_KEPT_MSG_TOK), current));
        return;
    }
    if (m_bTell)
        Tell(CRD_SYS_RECEIVED_MSG_TOK);
}

}  // namespace FWK
