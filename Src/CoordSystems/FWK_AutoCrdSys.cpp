#include "CoordSystems/FWK_AutoCrdSys.h"

#include "RecordKinds.h"

#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_StatusController.h"
#include "Jobs/FWK_AppSystemInfo.h"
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

/** Behind the name of a received record while another one has it. */
constexpr wchar_t SUFFIX[] = L" RTK";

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

/** The name itself, then "Name RTK", "Name RTK 2" and so on. */
StringC Alternative(const StringC& name, int number)
{
    return number == 0   ? name
           : number == 1 ? name + SUFFIX
                         : name + SUFFIX + StringC().Format(L" %d", number);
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
        constexpr int KINDS = 10;
        const int kind =
            m_oReceived.GetKind() >= 1 && m_oReceived.GetKind() <= KINDS ? m_oReceived.GetKind() - 1 : 0;
        SystemC system(SystemC::KindT(kind), m_sName, ODM::CS_PREDEFINED,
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
    /** Takes the record that is there with the same values, or the place of the one that came before; else
     * the first free name. */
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

    /** Only what nobody has changed since it came, and no other system stands on. */
    template <class Record>
    bool isReplaced(const Record& stored) const
    {
        return (stored.GetStatus() & RECEIVED<Record>)&&std::ranges::none_of(
            AllRecordsByName<SystemC>(m_poDatabase),
            [&](const auto& system) { return system != m_oFormer && ConsistsOf(*system, &stored); });
    }

    /** None for a projection that only its own country knows. */
    ODM::DbProjectionRefC keepProjection() const
    {
        const auto* projection = m_oReceived.GetProjection();
        // Networks without a projection leave it to the user, who may have added one.
        if (!projection)
            return m_oFormerProjection;
        const auto kind = projection->GetProjectionKind();
        if (kind == CVT::PRJ_UNDEFINED || kind == CVT::PRJ_CUSTOMIZED || kind > CVT::PRJ_DOUBLE_STEREOGRAPHIC)
            return {};
        return keep(ODM::DbProjectionC(NameOf(*projection), m_dNow, ODM::CS_PREDEFINED,
                                       *projection->GetProjectionParameters()));
    }

    /** None for other than Helmert transformations in space. */
    ODM::DbTransformationRefC keepTransformation() const
    {
        constexpr unsigned char PREDEFINED = 2;
        const auto* transformation = m_oReceived.GetDatumTransformation();
        if (!transformation || transformation->GetTransformationKind() != CVT::TRF_HELMERT_3D)
            return {};
        return keep(ODM::DbTransformationC(NameOf(*transformation), m_dNow, PREDEFINED,
                                           *transformation->GetTransformationParameters()));
    }

    ODM::DbDatabaseC* m_poDatabase;
    const CVT::TransformationSetC& m_oReceived;
    StringC m_sName;
    double m_dNow = GUI::EditTimeCtrlC::GetActualTime();
    /** What came under this name before and is still as it came. */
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

void AutoCrdSysControllerC::takeOver() const
{
    CVT::TransformationSetC received;
    if (StatusController()->getRtmeInTransformationSet(received) != CPI::RC_OK) {
        if (m_bTell)
            ShowMessage(MsgDefC(MSG_RECEIVED_SYSTEM_UNREADABLE));
        return;
    }
    auto* info = AppSystemInfoC::Instance();
    auto* database = info->GetCoordSysDatabase();
    const StringC name = NameOf(received), current = info->GetCurrentTransformationSet()->GetName();
    const bool inForce = current == name || current.Find(name + SUFFIX) == 0;
    if (!inForce) {
        ODM::DbTransformationSetRefC system;
        if (!database || name.IsEmpty() || IsInstrumentSystem(name) ||
            !TransactionManagerC::Write([&] { system = ReceivedSystemC(database, received).Keep(); }))
            return;
        info->SetCurrentTransformationSet(system.Ptr(), true);
    }
    if (m_bTell)
        Tell(CRD_SYS_RECEIVED_MSG_TOK);
}

}  // namespace FWK
