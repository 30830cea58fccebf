#include "CoordSystems/FWK_AutoCrdSys.h"

#include "RecordKinds.h"

#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_NamedRecords.h"
#include "Jobs/FWK_TransactionManager.h"

#include "CCF_Items.h"
#include "CMN_Accessor.h"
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

constexpr unsigned long MESSAGE_SECONDS = 4;
constexpr unsigned long RETRY_TICKS = 20;

/** Behind the name of a received record while the user has one of that name. */
constexpr wchar_t SUFFIX[] = L" RTK";

/** Answers 1 when coordinate systems come with the corrections. */
class AutoCoordSystemEnabledCheckCmdC : public UTL::CommandI {
public:
    long Execute() override { return AutoCrdSysControllerC::IsEnabled(); }
};

CommandFactoryC<AutoCoordSystemEnabledCheckCmdC, CMD_ASK_AUTO_COORDINATE_SYSTEM> s_command;

/** Stores a received record, or answers the one that is there with the same values. */
template <class Record>
ODM::RefC<Record> Keep(ODM::DbDatabaseC* database, Record record)
{
    record.ModifyStatus(RECEIVED<Record>, 0);
    auto stored = FindRecordByName<Record>(database, record.GetName());
    if (stored.IsInDB() && !(stored->GetStatus() & RECEIVED<Record>)) {
        if (HasSameValues(*stored, record))
            return stored;
        record.SetName(record.GetName() + SUFFIX);
        stored = FindRecordByName<Record>(database, record.GetName());
    }
    if (!stored.IsInDB())
        return CreateRecord(database, record);
    *stored = record;
    return stored;
}

/** Null for a projection that only its own country knows. */
ODM::DbProjectionRefC KeepProjection(ODM::DbDatabaseC* database, const CVT::ProjectionC* projection,
                                     double now)
{
    const auto kind = projection ? projection->GetProjectionKind() : CVT::PRJ_UNDEFINED;
    if (kind == CVT::PRJ_UNDEFINED || kind == CVT::PRJ_CUSTOMIZED || kind > CVT::PRJ_DOUBLE_STEREOGRAPHIC)
        return {};
    return Keep(database, ODM::DbProjectionC(projection->GetName(), now, ODM::CS_PREDEFINED,
                                             *projection->GetProjectionParameters()));
}

/** Null for other than Helmert transformations in space. */
ODM::DbTransformationRefC KeepTransformation(ODM::DbDatabaseC* database,
                                             const CVT::TransformationC* transformation, double now)
{
    constexpr unsigned char PREDEFINED = 2;
    if (!transformation || transformation->GetTransformationKind() != CVT::TRF_HELMERT_3D)
        return {};
    return Keep(database, ODM::DbTransformationC(transformation->GetName(), now, PREDEFINED,
                                                 *transformation->GetTransformationParameters()));
}

ODM::DbTransformationSetRefC KeepSystem(ODM::DbDatabaseC* database, const CVT::TransformationSetC& received)
{
    constexpr int KINDS = 10;
    const double now = GUI::EditTimeCtrlC::GetActualTime();
    const int kind = received.GetKind() >= 1 && received.GetKind() <= KINDS ? received.GetKind() - 1 : 0;
    SystemC system(SystemC::KindT(kind), received.GetName(), ODM::CS_PREDEFINED,
                   CrsT::GeodeticDatumKindT(received.GetTargetDatum()), now,
                   SystemC::ResidualDistributionKindT(received.GetResidualDistribution()));
    if (const auto* ellipsoid = received.GetReferenceEllipsoid()) {
        system.SetReferenceEllipsoid(
            Keep(database, ODM::DbEllipsoidC(ellipsoid->GetName(), ellipsoid->GetSemiMajorAxis(),
                                             ellipsoid->GetFlattening(), now, ODM::CS_PREDEFINED)));
    }
    system.SetProjection(KeepProjection(database, received.GetProjection(), now));
    if (!received.GetProjection()) {
        // Networks without a projection leave it to the user, who may have added one.
        auto former = FindRecordByName<SystemC>(database, received.GetName() + SUFFIX);
        if (!former.IsInDB())
            former = FindRecordByName<SystemC>(database, received.GetName());
        system.SetProjection(former.IsInDB() ? former->GetProjection() : ODM::DbProjectionRefC());
    }
    system.SetDatumTransformation(KeepTransformation(database, received.GetDatumTransformation(), now));
    if (const auto* geoid = received.GetGeoidModel()) {
        system.SetGeoidModel(
            Keep(database, ODM::DbGeoidModelC(geoid->GetName(), geoid->GetFileName(),
                                              CrsT::CoordSystemKindT(geoid->GetSystemKind()),
                                              CrsT::GeodeticDatumKindT(geoid->GetDatumKind()), now)));
    }
    if (const auto* cscs = received.GetCSCSModel()) {
        system.SetCSCSModel(Keep(
            database, ODM::DbCSCSModelC(cscs->GetName(), cscs->GetFileName(), cscs->GetOriginalFileName(),
                                        ODM::DbCSCSModelC::CSCSModelKindT(cscs->GetModelKind()), now)));
    }
    return Keep(database, system);
}

}  // namespace

AutoCrdSysControllerC::AutoCrdSysControllerC()
    : m_oObserver(this, &AutoCrdSysControllerC::OnReceivedTrfSetEvent),
      m_oTimerObserver(this, &AutoCrdSysControllerC::OnTimer)
{
    m_oTimerObserver.Attach(m_oTimer.GetSubject());
    auto* system = CMN::CommonSystemAccessorC::getCommonSystemController();
    if (system && CPI::HasProperty(CPI::PROP_AUTO_COORDINATE_SYSTEMS))
        m_oObserver.AttachHandle(system->getCommonStatusController()->getRtcm3TrafoMsgSubject());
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
    auto* status = CMN::CommonSystemAccessorC::getCommonSystemController()->getCommonStatusController();
    CVT::TransformationSetC received;
    if (status->getRtmeInTransformationSet(received) != CPI::RC_OK) {
        if (m_bTell)
            ShowMessage(MsgDefC(MSG_RECEIVED_SYSTEM_UNREADABLE));
        return;
    }
    auto* info = AppSystemInfoC::Instance();
    auto* database = info->GetCoordSysDatabase();
    const StringC current = info->GetCurrentTransformationSet()->GetName();
    const bool inForce = current == received.GetName() || current == received.GetName() + SUFFIX;
    if (!inForce) {
        ODM::DbTransformationSetRefC system;
        if (!database || IsInstrumentSystem(received.GetName()) ||
            !TransactionManagerC::Write([&] { system = KeepSystem(database, received); }))
            return;
        info->SetCurrentTransformationSet(system.Ptr(), true);
    }
    if (m_bTell)
        GUI::DesktopC::Instance()->MessageShow(CRD_SYS_RECEIVED_MSG_TOK, 0, MESSAGE_SECONDS);
}

}  // namespace FWK
