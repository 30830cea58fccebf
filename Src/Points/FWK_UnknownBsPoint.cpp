/*
 * Orients setups that aimed at a point before its coordinates were known, as soon as the point has
 * them. The check searches the job for such backsights by point id, asks the user, and then
 * orients all the setups found in one transaction, followed by the instrument if it still stands
 * on one of them. A stored point is checked either at once or through the manager, which holds the
 * job, the point and its average until its observer is notified. While a lock is active the
 * pending check stays there, and releasing the last lock notifies again. If the user asks to see
 * the setups, the controller of the check becomes an application with a list and a map.
 */
#include "Points/FWK_UnknownBsPoint.h"

#include "Framework/FWK_ChildrenCommand.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Framework/FWK_ListView.h"
#include "Framework/FWK_MessageInfo.h"
#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_ListReading.h"
#include "Jobs/FWK_SetupInForce.h"
#include "Points/FWK_SetupUpdateHelper.h"
#include "Settings/FWK_Form.h"

#include "CVT_Converter.h"
#include "GUI_Application.h"
#include "GUI_Desktop.h"
#include "GUI_Edit.h"
#include "GUI_ListDyn.h"
#include "GUI_TableDialog.h"
#include "MAT.h"
#include "Tokens/Points.h"

#include <numbers>

namespace FWK {

namespace {

using MessageT = GUI::MessageDialogC;
using ODM::DbTechnicalPointC;
using SDI::PositionC;

/** The point as setups aimed at it while its coordinates were not known. */
std::vector<ODM::DbTechnicalPointRefC> FindBacksights(const ODM::DbDatabaseC* job, const StringC& pointId)
{
    ODM::DbTechnicalPointFilterListC unknown;
    unknown.AppendFilter(ODM::DbTechPointIdFilterC(pointId, false));
    unknown.AppendFilter(
        ODM::DbTechPointStatusFilterC(DbTechnicalPointC::ST_UnknownBacksight, DbTechnicalPointC::ST_Deleted));
    std::vector<ODM::DbTechnicalPointRefC> backsights;
    ODM::DbTechnicalPointIteratorC point;
    ODM::DbTechnicalPointExtentC(job).Select(&unknown, nullptr, point);
    // Points without a setup are left out here because Orient and the list dereference the result
    // of SetupOf without testing it.
    for (; point.Not_done(); point.Advance())
        if (!SetupOf(point.GetElement()).IsNull())
            backsights.push_back(point.GetElement());
    return backsights;
}

/** The horizontal angle under which the setup saw the backsight last. */
std::optional<double> MeasuredAngle(const ODM::DbDatabaseC* job, const ODM::DbTechnicalPointRefC& backsight)
{
    const ODM::DbOptoMeasTechPointFilterC ofBacksight(backsight);
    // Descending unique ids put the measurement stored last in front, and that is the one
    // SelectElement is to give.
    const ODM::DbOptoMeasurementSortCriterionC latestFirst(ODM::SO_Descending,
                                                           ODM::DbOptoMeasurementC::SC_UniqueId);
    const auto measurement = ODM::DbOptoMeasurementExtentC(job).SelectElement(&ofBacksight, &latestFirst);
    // The empty result makes Orient refuse this setup instead of calculating with an angle of 0.
    if (measurement.IsNull())
        return {};
    const SDI::OptoMeasDataC data = measurement->GetOptoMeasData();
    const bool isSecondFace = data.GetFaceKind() == SDI::OptoMeasDataC::FACE_2;
    // A reading in the second face is half a turn away from that in the first. The sum is not
    // reduced to a full circle here: 1.5 pi becomes 2.5 pi, and Orient adjusts the difference
    // later.
    return data.GetHorizontalAngle() + (isSecondFace ? std::numbers::pi : 0);
}

/** Answers the message that tells why it failed, or 0. */
unsigned long ToGrid(PositionC& position)
{
    // If the conversion throws, the assignment does not take place and the position keeps its
    // former value.
    try {
        position = PlaceInGrid(position);
        return 0;
    } catch (const CVT::ErrorC& error) {
        // Kinds that have no message of their own end in MSG_NOT_CONVERTED. Exceptions of other
        // types pass through to the caller.
        return error.GetKind() == CVT::ErrorC::GEOID_AREA      ? MSG_UPDATE_OUTSIDE_GEOID
               : error.GetKind() == CVT::ErrorC::CSCS_AREA     ? MSG_UPDATE_OUTSIDE_CSCS
               : error.GetKind() == CVT::ErrorC::NO_PROJECTION ? MSG_UPDATE_NO_PROJECTION
                                                               : MSG_NOT_CONVERTED;
    }
}

/** When the instrument still stands on this setup, it gets the new orientation, too. But the program that
 * makes setups keeps its own orientation while it runs. */
void OrientInstrument(const ODM::DbOptoInstrumentSetupRefC& setup, double correction)
{
    const auto totalStation = ChildrenCommandC::OfTotalStation();
    const auto* active = GUI::AppMgntC::GetActiveApp();
    if (totalStation && totalStation->GetOptoInstrumentSetupRef() == setup &&
        !(active && active->GetType() == CMD_SETUP)) {
        // The data are read, changed and set as a whole, so that the other values of the
        // instrument's setup are kept.
        SDI::OptoSetupDataC data = totalStation->GetSystemRamSetupData();
        data.SetDeltaAzimuthCorrection(correction);
        totalStation->SetSystemRamSetupData(data);
    }
}

// What became of one setup. With a refusal, the correction has no meaning and Orient has written
// nothing to the setup.
struct OrientationT {
    ODM::DbOptoInstrumentSetupRefC setup;
    /** The message that tells why there is none, or 0. */
    unsigned long refusal = 0;
    // In radians. Added to a horizontal angle read on this setup, it gives the direction in the
    // grid.
    double correction = 0;
};

/** Orients the setup that aimed at the backsight. Needs a transaction. */
OrientationT Orient(ODM::DbDatabaseC* job, const ODM::DbTechnicalPointRefC& backsight,
                    const ODM::DbTechnicalPointRefC& known)
{
    PositionC target = known->GetPosition();
    const auto setup = SetupOf(backsight);
    const auto stationPoint = setup->GetStationTechPoint();
    const auto measured = MeasuredAngle(job, backsight);
    PositionC station = stationPoint.IsNull() ? PositionC() : stationPoint->GetPosition();
    SDI::OptoMeasDataC direction;
    // The pointers let the conversion change the local copies, not the stored points. The target
    // comes first, so its message is the one reported if both fail. The station must be in the
    // grid as well, since the updater receives it below.
    for (PositionC* const position : {&target, &station})
        if (const unsigned long refusal = ToGrid(*position))
            return {setup, refusal};
    // Both failures are found before the first write, so a refused setup stays as it was.
    if (!measured || MAT::Inverse(direction, station, target) == MAT::IMPOSSIBLE)
        return {setup, MSG_UPDATE_NOT_CONVERTED};
    // Direction in the grid minus direction read: 1.0 and 0.25 give 0.75. The difference may also
    // leave the usual range, as 0.5 - 6.0 = -5.5 does, hence the adjustment before the value is
    // passed on or stored.
    double correction = direction.GetHorizontalAngle() - *measured;
    MAT::AdjustAngle(correction);
    UnknownBacksightUpdaterC updater(job, setup);
    updater.SetUpdateParameter(station, correction);
    updater.SetKnownPoint(known);
    SDI::OptoSetupDataC data = setup->GetOptoSetupData();
    data.SetDeltaAzimuthCorrection(correction);
    setup->SetOptoSetupData(data);
    updater.UpdateSetup();
    return {setup, 0, correction};
}

/** All of them or none: nobody would ask for the others again. The user is told which cannot be oriented. */
void OrientSetups(ODM::DbDatabaseC* job, const std::vector<ODM::DbTechnicalPointRefC>& backsights,
                  const ODM::DbTechnicalPointRefC& known)
{
    std::vector<OrientationT> orientations;
    // A refusal is an ordinary result and does not end the transaction: the setups that can be
    // oriented are stored even if others are refused.
    const bool isStored = TransactionManagerC::Write([&] {
        for (const auto& backsight : backsights)
            orientations.push_back(Orient(job, backsight, known));
    });
    if (!isStored)
        return;
    // Messages wait until the transaction is over, and the instrument takes a correction only once
    // the job holds it.
    for (const OrientationT& orientation : orientations)
        if (orientation.refusal)
            ShowMessage(MsgDefC(orientation.refusal));
        else
            OrientInstrument(orientation.setup, orientation.correction);
}

/** Each setup by its station and by when it aimed at the point. */
class SetupListCtrlC : public GUI::ListDynCtrlC {
public:
    explicit SetupListCtrlC(PointListIteratorC* backsights) : ListDynCtrlC(backsights) { DisableSearch(); }

    void InitTable() override
    {
        AddColTok(SETUP_STATION_TOK, 0, colStation);
        AddColTok(DATE_TOK, 0, colDate);
        AddColTok(P_TIME_TOK, 0, colTime);
        AddView(*this, {{ListColsT::CW_AUTO, ListColsT::AL_LEFT, colStation},
                        {ListColsT::CW_9, ListColsT::AL_RIGHT, colTime},
                        {ListColsT::CW_11, ListColsT::AL_RIGHT, colDate}});
    }

    // Reads one row from the point on which the iterator stands. Returns false when there is none.
    bool GetRow(GUI::ListIteratorC* iterator, GUI::RowC* row) override
    {
        return ReadForList([&] {
            const auto backsight = static_cast<PointListIteratorC*>(iterator)->GetCurrentPointRef();
            if (!backsight.Ptr())
                return false;
            // Relies on FindBacksights having listed only points that have a setup.
            row->SetItemStr(colStation,
                            DBCommonFunctionsC::GetPointId(SetupOf(backsight)->GetStationTechPoint()));
            row->SetItemStr(colTime, GUI::EditTimeCtrlC::Time2String(backsight->GetTimeStamp()));
            row->SetItemStr(colDate, GUI::EditDateCtrlC::Date2String(backsight->GetTimeStamp()));
            return true;
        });
    }

private:
    enum ColumnT { colStation = 0, colTime = 2, colDate = 3 };
};

class UnknownBsPointSetupControllerC : public GUI::ControllerC {
public:
    explicit UnknownBsPointSetupControllerC(UnknownBsPointModelC& model)
    {
        auto* page = new GUI::TableDialogC;
        // The list works on the iterator that the model keeps, not on one of its own.
        page->AddTable(new SetupListCtrlC(model.GetPointListIterator()));
        AddDialog(0, page, true);
    }
    bool CanRun(GUI::WhereToRunFlagT where) override { return where & GUI::RUN_IN_TABS; }
};

std::unique_ptr<UnknownBsPointCheckManagerC> s_upManager;
// Number of active locks. Above 0, the manager puts its check off.
unsigned s_uLocks = 0;

}  // namespace

// Model

UnknownBsPointModelC::UnknownBsPointModelC(ODM::DbDatabaseC* job, const ODM::DbTechnicalPointRefC& point)
    : m_oPoint(point), m_sPointId(DBCommonFunctionsC::GetPointId(point))
{
    m_oJob.AttachDatabase(job);
}

PointListIteratorC* UnknownBsPointModelC::GetPointListIterator()
{
    // Built on the first call and kept: backsights stored later do not get into this list.
    if (!m_spBacksights) {
        std::vector<unsigned long> ids;
        for (const auto& backsight : FindBacksights(GetDatabase(), m_sPointId))
            ids.push_back(backsight->GetUniqueId());
        // The iterator takes its points through a filter setting, so the backsights found are
        // handed over as unique ids.
        DMPointFilterSettingC setting;
        setting.SetFunctionalityMode(FilterChoicesC::FM_References);
        setting.SetReferencesToShow(ids);
        m_spBacksights = new PointListIteratorC(GetDatabase(), &setting);
    }
    return m_spBacksights.get();
}

// Check

UnknownBsPointControllerC::UnknownBsPointControllerC(ODM::DbDatabaseC* job,
                                                     const ODM::DbTechnicalPointRefC& point)
{
    SetModel(new UnknownBsPointModelC(job, point));
    SetFunctionKey(KEY_F1, CONT_TOK);
}

// Returns false only if the user wants to see the setups; the caller then has to open the pages.
// True means that nothing is left to do, whatever the reason.
bool UnknownBsPointControllerC::CheckUnknownBsPoint(bool simpleQuery)
{
    const auto& point = GetModel()->GetNewRefPnt();
    // A direction needs two coordinates, so a point with a height alone cannot orient anything.
    if (!point.IsInDB() || point->GetPosition().GetNumOfDimensions() < 2)
        return true;
    auto* job = GetModel()->GetDatabase();
    const StringC& id = GetModel()->GetPointID();
    std::vector<ODM::DbTechnicalPointRefC> backsights;
    // A failed read counts as no backsights: the user is not asked.
    if (!TransactionManagerC::Read([&] { backsights = FindBacksights(job, id); }) || backsights.empty())
        return true;
    const StringC question = StringC().Format(StringC(0, UPDATE_OR_SHOW_SETUPS_TOK), id);
    const unsigned long answer =
        simpleQuery ? ShowMessage(MsgDefC(MSG_UPDATE_SETUPS, 0, id))
                    : ShowMessageBox(MsgInfoC::eMsgTypeQuestionAll, MSG_ORIENT_SETUPS, MsgInfoC(question));
    if (answer == MessageT::MR_YES) {
        const GUI::HourGlasC hourglass;
        OrientSetups(job, backsights, point);
    }
    return answer != MessageT::MR_SHOW;
}

// Returns true if the id may be used. Here a failed read does lead to the question, since an id
// counts as free only after a search that succeeded.
bool UnknownBsPointControllerC::CheckUnknownBsPointExists(const StringC& pointId)
{
    JobHelperC helper;
    const auto* job = helper.Open(JobHelperC::JUT_MeasJob);
    bool isFree = true;
    if (!job || (TransactionManagerC::Read([&] { isFree = FindBacksights(job, pointId).empty(); }) && isFree))
        return true;
    const StringC question = StringC().Format(StringC(0, ID_OF_BACKSIGHT_TOK), pointId);
    return ShowMessageBox(MsgInfoC::eMsgTypeQuestion, MSG_POINT_EXISTS_GO_ON, MsgInfoC(question)) ==
           MessageT::MR_YES;
}

// Pages

void UnknownBsPointControllerC::OnInitController()
{
    SetTitleStr(Named(BACKSIGHT_SETUPS_TOK, GetModel()->GetPointID()));
    GetTabbedDialog()->SetHelpTok(BACKSIGHTS_HELP_TOK);
    AddPage(new UnknownBsPointSetupControllerC(*GetModel()), 0, SETUPS_TAB_TOK);
    // The map page is added only if the model has a job.
    if (GetModel()->GetDatabase()) {
        const auto* const pages = ControllerFactoryContainerC::Instance();
        AddPage(pages->CreateController(CTL_MAP_OF_BACKSIGHTS, 0, this), 0, T_DM_MAP_TOK);
    }
    TabbedControllerC::OnInitController();
}

void UnknownBsPointControllerC::OnF1Pressed() { Close(EC_KEY_CONT, true); }

// Points that are stored

UnknownBsPointCheckManagerC* UnknownBsPointCheckManagerC::Instance()
{
    if (!s_upManager) {
        s_upManager = std::make_unique<UnknownBsPointCheckManagerC>();
        s_upManager->m_oCheckObserver.Attach(&s_upManager->m_oCheck);
    }
    return s_upManager.get();
}

// Drops a pending check with the manager. The number of locks is kept outside it and survives, and
// the next Instance call makes a new manager.
void UnknownBsPointCheckManagerC::CleanUp() { s_upManager.reset(); }

void UnknownBsPointCheckManagerC::CheckPoint(ODM::DbDatabaseC* job, const ODM::DbTechnicalPointRefC& point,
                                             const ODM::DbTechnicalPointRefC& average)
{
    // The members are filled before the notification because the handler reads them. There is room
    // for one point: under a lock, a later one replaces the one that waits.
    if (job && !point.IsNull() && m_oJob.AttachDatabase(job)) {
        m_oPoint = point;
        m_oAverage = average;
        m_oCheck.Notify(0);
    }
}

void UnknownBsPointCheckManagerC::OnUnknownBsPointCheck(unsigned short, unsigned long)
{
    // An open job is the sign that a check is pending. Under a lock nothing is cleared, so
    // Deactivate can start the same check later.
    if (s_uLocks > 0 || !m_oJob.IsOpen())
        return;
    auto* job = m_oJob.GetDatabase();
    // The pending data are taken out before any message appears. A notification that arrives while
    // the user is still answering then finds no open job and returns.
    m_oJob.Close();
    const auto point = std::exchange(m_oPoint, {});
    const auto average = std::exchange(m_oAverage, {});
    // The mean is preferred to the single measurement, unless it is missing or deleted.
    const bool isAveraged = average.IsInDB() && !(average->GetStatus() & DbTechnicalPointC::ST_Deleted);
    auto pages = std::make_unique<UnknownBsPointControllerC>(job, isAveraged ? average : point);
    if (!pages->CheckUnknownBsPoint(false)) {
        auto* application = new GUI::SingleControllerAppC;
        application->SetCaptionTok(BACKSIGHT_CAPTION_TOK);
        // Ownership of the controller passes to the application here. In the other case the
        // unique_ptr deletes it.
        application->SetController(pages.release());
        GUI::AppMgntC::SetActiveApp(application);
    }
}

void UnknownBsPointCheckLockC::Activate()
{
    // A lock counts once however often it is activated: two Activate calls and one Deactivate take
    // the number from 0 to 1 and back to 0.
    if (!std::exchange(m_bActive, true))
        ++s_uLocks;
}

void UnknownBsPointCheckLockC::Deactivate()
{
    // The test of m_bActive comes first, so a lock that is not active never lowers the unsigned
    // counter below 0. If no check is pending, the notification has no effect.
    if (std::exchange(m_bActive, false) && --s_uLocks == 0)
        UnknownBsPointCheckManagerC::Instance()->m_oCheck.Notify(0);
}

void DBCommonFunctionsC::CheckUnknownBacksightPoint(ODM::DbDatabaseC* job,
                                                    const ODM::DbTechnicalPointRefC& point, bool atOnce)
{
    // Without any setup in the job, no backsight can be waiting for the point.
    if (!HasOptoInstrumentSetup(job))
        return;
    // The direct check does not look at the locks, and its result is dropped: no pages are opened
    // from here.
    if (atOnce)
        UnknownBsPointControllerC(job, point).CheckUnknownBsPoint(true);
    else
        UnknownBsPointCheckManagerC::Instance()->CheckPoint(job, point, {});
}

}  // namespace FWK
