/*
 * Copies the points of one job that pass its filter into another job. The page chooses both jobs;
 * F1 in the controller opens them, asks about differing coordinate systems and starts a CopyRunC.
 * PointsWritingC drives this run point by point through WriteNext, while CopyPointHelperC stores
 * the copies and calls back with its questions, whose answers may hold for a whole group.
 * Afterwards the jobs are closed and one report tells the counts and what did not come along. The
 * other keys show the filter, the data and the coordinate system of the source.
 */
#include "Transfer/FWK_CpyPntsBtwnJobs.h"

#include "DrawnFeatures.h"
#include "TellOf.h"
#include "UnfitStations.h"

#include "DataManagement/FWK_DataManagement.h"
#include "DataManagement/FWK_FilterDialog.h"
#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_FilterAccessors.h"
#include "Jobs/FWK_JobManagement.h"
#include "Jobs/FWK_PointSources.h"
#include "Jobs/FWK_SetupInForce.h"
#include "Jobs/FWK_SystemOfJob.h"
#include "Jobs/FWK_TransactionManager.h"
#include "Points/FWK_CopyPointHelper.h"
#include "Points/FWK_PointListIterator.h"
#include "Points/FWK_PointWords.h"
#include "Transfer/FWK_PointsWriting.h"

#include "CPI_Properties.h"
#include "GUI_Desktop.h"
#include "Tokens/Transfer.h"

#include <map>
#include <set>

namespace FWK {

using GUI::MessageDialogC;
using SDI::PositionC;

namespace {

constexpr long CTL_SYSTEM = 1, CTL_FILTER = 2, CTL_DATA = 3, DLG_COPY = 4;

const ControllerCommandFactoryC<CpyPntsBtwnJobsControllerC, CMD_COPY_POINTS, 1, COPY_POINTS_LIST_TOK,
                                MENU_COPY_POINTS_TOK, 0, JobManagementExecTesterC>
    s_command;

/** In another system the same numbers mean another place: then the user decides. */
bool MayKeepNumbers(const ODM::DbDatabaseC* from, const ODM::DbDatabaseC* to)
{
    const CVT::TransformationSetC theirs = SystemOf(from), own = SystemOf(to);
    // Two systems of the same name with other values need a text of their own, since the names
    // alone would look alike to the user.
    const unsigned short question =
        theirs.GetName() == own.GetName() ? OTHER_VALUES_OF_SYSTEM_MSG_TOK : OTHER_SYSTEM_MSG_TOK;
    // The box appears only if points of the source would lie elsewhere in the system of the
    // target. Any answer but yes ends the copying before something is written.
    return !HasOtherPlacesIn(own, from) ||
           ShowMessage(MsgDefC(MessageDialogC::MT_QUESTION, 0,
                               StringC().Format(StringC(0, question), theirs.GetName(), own.GetName()),
                               MessageDialogC::MR_YES | MessageDialogC::MR_NO)) == MessageDialogC::MR_YES;
}

/** Opens a source whose data or settings are shown: of a damaged job only the points can be copied. */
bool OpenWholeSource(CpyPntsBtwnJobsDlgC& page, JobHelperC& source)
{
    const bool isOpen = page.OpenSource(source);
    if (!isOpen)
        page.ShowMsgTok(JOB_NOT_OPENED_TOK);
    return isOpen;
}

/** The stations of total stations, also those that were copied without their setup. */
std::vector<ODM::DbTechnicalPointRefC> StationsIn(const ODM::DbDatabaseC* job)
{
    // The database selects by class; the instrument group is tested on each point below.
    const ODM::DbTechPointCoordinateClassFilterC ofReference(
        DBCommonFunctionsC::MapCC2CCF(PositionC::CLASS_REFERENCE));
    std::vector<ODM::DbTechnicalPointRefC> stations;
    ODM::DbTechnicalPointIteratorC place;
    ODM::DbTechnicalPointExtentC(job).Select(&ofReference, nullptr, place);
    for (; place.Not_done(); place.Advance())
        if (place.GetElement()->GetPosition().GetInstrumentGroup() == PositionC::GROUP_TPS)
            stations.push_back(place.GetElement());
    return stations;
}

/** Copies the points once. The user answers for one point, or for all of its class. */
class CopyRunC : public CopyPointHelperC, public PointsWritingC {
public:
    using CopyPointHelperC::CopyPointHelperC;

    /** Some copies fit the points of the target only if the total station stood at the same place. */
    bool HasMixedStations() const { return m_bMixedStations; }

private:
    std::optional<double> WriteNext() override
    {
        // Prepared with the first point. The filter is evaluated first, because pointsToCopy needs
        // the system of the source; then the system of the target is in force for the rest of the
        // run. The stations are read before the first copy, as one that is copied along must not
        // pass for one the target already had.
        if (!m_oPlace) {
            const auto points = pointsToCopy();
            m_oSystem.emplace(GetDestinaionDb());
            m_voStations = StationsIn(GetDestinaionDb());
            // Copied in the order of their ids: the order of storing tells which point and which id is the
            // last one.
            const ODM::DbTechnicalPointSortCriterionC byId(ODM::SO_Ascending,
                                                           ODM::DbTechnicalPointC::SC_PointId);
            ODM::DbTechnicalPointExtentC(GetSourceDb()).Select(&points.filters, &byId, m_oPlace.emplace());
        }
        // An empty result tells the caller that no point is left; otherwise it gets the part that
        // is done.
        if (!m_oPlace->Not_done())
            return std::nullopt;
        Copy(m_oPlace->GetElement());
        m_oPlace->Advance();
        return m_oPlace->GetPart();
    }

    void Complete() override { LetFeaturesFollow(); }

    void Copy(const ODM::DbTechnicalPointRefC& point)
    {
        const StringC id = point->GetAbstractPoint()->GetPointId();
        const auto own = point->GetCoordinateClass();
        // A point belongs to a mean if it is the mean or a measurement whose id has one in the
        // source. Example: P1 has a mean and two measurements. The first of the three that comes
        // up enters P1 into m_sMeans and is handed to CopyPoint; the other two find P1 there and
        // return without being counted or asked about again.
        const bool isOfMean = own == PositionC::CLASS_AVERAGED ||
                              (own == PositionC::CLASS_MEASURED && !MeanInSource(id).IsNull());
        // With one measurement of a mean all the others are copied, too.
        if (isOfMean && !m_sMeans.insert(id).second)
            return;
        ODM::DbTechnicalPointRefC copy;
        unsigned short handled = 0;
        CopyPoint(point, copy, handled, false);
        // No copy means that the point was left out. The search for mixed stations is the costlier
        // step, so it ends with the first hit and is skipped for a target without stations.
        if (copy.IsNull())
            CountLeft();
        else if (!m_bMixedStations && !m_voStations.empty())
            m_bMixedStations = isMixed(point);
    }

    /** Whether a survey has made the station of the point by itself, and the target has another one with the
     * same coordinates. */
    bool isMixed(const ODM::DbTechnicalPointRefC& point) const
    {
        // Points without a setup made by a survey get an empty station, which leaves at the test
        // of IsInDB like a station that is not stored.
        const auto setup = SetupOf(point);
        const auto station =
            IsMadeBySurvey(setup) ? setup->GetStationTechPoint() : ODM::DbTechnicalPointRefC();
        if (!station.IsInDB())
            return false;
        // The time stamp identifies a station across both jobs; a match means the target has this
        // very station, so nothing is mixed.
        const auto isSame = [&](const auto& other) {
            return other->GetTimeStamp() == station->GetTimeStamp();
        };
        const auto isThere = [&](const auto& other) {
            return other->GetPosition().GetCoords() == station->GetPosition().GetCoords();
        };
        // Example: the station of the point was stored at 11:00 at (100, 200). A target with a
        // station of 10:00 at (100, 200) gives true. If its station lies at (101, 200), or if it
        // also has the one of 11:00, the result is false.
        return std::ranges::none_of(m_voStations, isSame) && std::ranges::any_of(m_voStations, isThere);
    }

    bool MayReplace(const ODM::DbTechnicalPointRefC& existing) override
    {
        const auto own = existing->GetCoordinateClass();
        const StringC text = StringC().Format(StringC(0, OVERWRITE_POINT_MSG_TOK),
                                              existing->GetAbstractPoint()->GetPointId(), ClassText(own));
        // The answer for all counts per class: a yes for all measured points does not replace a
        // point of another class. The first access creates an empty entry, which means that the
        // user is still to be asked.
        return Ask(MSG_OVERWRITE_POINT, text, m_mForAll[own]);
    }

    bool MayMove(const ODM::DbTechnicalPointRefC& existing) override
    {
        // A user who keeps all points of a class keeps them also when the copy lies at another place.
        if (m_mForAll[existing->GetCoordinateClass()] == false)
            return false;
        // An empty entry is not equal to false, so a class without an answer for all comes here as
        // well as one with a yes. The answer is shared with those copies in MayJoin that move a
        // point.
        const StringC text =
            StringC().Format(StringC(0, COPY_MOVES_MSG_TOK), existing->GetAbstractPoint()->GetPointId());
        return Ask(MSG_OVERWRITE_POINT, text, m_oJoinForAll[true]);
    }

    bool MayJoin(const ODM::DbTechnicalPointRefC& point, const ODM::DbTechnicalPointRefC& existing) override
    {
        // Without means a point lies where it was measured last.
        const bool moves = point->GetCoordinateClass() < PositionC::CLASS_AVERAGED ||
                           (existing->GetCoordinateClass() > PositionC::CLASS_AVERAGED &&
                            GetDestinaionDb()->GetJobObject()->GetAveragingMode() == ODM::DbJobC::AM_None);
        const StringC text = StringC().Format(StringC(0, moves ? COPY_MOVES_MSG_TOK : COPY_ELSEWHERE_MSG_TOK),
                                              existing->GetAbstractPoint()->GetPointId());
        // The two cases keep separate answers: a yes for all copies that leave points in place
        // must not let others move them.
        return Ask(MSG_AVERAGE_WITH_POINT, text, m_oJoinForAll[moves]);
    }

    bool MayTakeCode(const ODM::DbCodeInstanceC& code, const ODM::DbTechnicalPointRefC& existing) override
    {
        const StringC id = code.GetDescriptor()->GetCodeId();
        const auto own = DBCommonFunctionsC::GetCodeDescriptor(existing);
        // A point without a code counts as having another one. With the same id it is the values
        // of the code that differ, and the text says so.
        const bool hasOther = own.IsNull() || own->GetCodeId() != id;
        const StringC text =
            StringC().Format(StringC(0, hasOther ? POINT_HAS_OTHER_CODE_TOK : POINT_HAS_OTHER_VALUES_TOK), id,
                             existing->GetAbstractPoint()->GetPointId());
        return Ask(MSG_POINT_HAS_OTHER_CODE, text, m_oCodeForAll);
    }

    // Gives the copying helper the state that PointsWritingC keeps, so both sides follow the same
    // cancel.
    bool IsCancelled() const override { return PointsWritingC::IsCancelled(); }

    void OnCopied(ODM::DbTechnicalPointC& copy) override
    {
        // A copy that comes with its measurement keeps the source of its coordinates: by it the point follows
        // its setup.
        if (copy.GetCreatorApplication().IsNull()) {
            // The position is a copy of its own: without SetPosition the changed source would be
            // lost.
            PositionC position = copy.GetPosition();
            position.SetCoordinateSourcePos(SOURCE_COPIED);
            copy.SetPosition(position);
        }
        // Counted here and not in Copy, because one call of CopyPoint can store several points, as
        // for a mean.
        CountWritten(&copy);
    }

    /** The points of the source that pass its filter. A filter by place works in the coordinate system of the
     * source, so this one is put into force. */
    PointListIteratorC::SelectionT pointsToCopy() const
    {
        // Must live until the list is built. No filter is passed, so the one that belongs to the
        // source counts.
        const SystemOfJobC system(GetSourceDb());
        return PointListIteratorC::CreateFilterList(GetSourceDb(), nullptr, nullptr);
    }

    /** The coordinate system of the target, in which points are compared and means formed. */
    std::optional<SystemOfJobC> m_oSystem;
    // Empty until the first call of WriteNext, which takes this as the sign to prepare the run.
    std::optional<ODM::DbTechnicalPointIteratorC> m_oPlace;
    /** Those that the target had before the first copy. */
    std::vector<ODM::DbTechnicalPointRefC> m_voStations;
    bool m_bMixedStations = false;
    // The ids whose mean has had its turn.
    std::set<StringC> m_sMeans;
    // The answers to MayReplace by coordinate class; MayMove reads them, too.
    std::map<int, std::optional<bool>> m_mForAll;
    /** The answers for all copies that leave points where they are, and for all that move them. */
    std::optional<bool> m_oJoinForAll[2];
    std::optional<bool> m_oCodeForAll;
};

}  // namespace

// Page

CpyPntsBtwnJobsDlgC::CpyPntsBtwnJobsDlgC()
{
    SetCaptionTok(COPY_CAPTION_TOK);
    SetTitleTok(COPY_POINTS_TITLE_TOK);
    SetHelpTok(COPY_POINTS_HELP_TOK);
    // Adds the line at the end of the page, so the order of the calls is the order on the screen.
    // It returns the line with its own type for the members.
    const auto addLine = [this](auto* line, unsigned short label) {
        line->GetTextCtrl()->SetTextTok(label);
        AddCtrl(line);
        return line;
    };
    m_poFrom = addLine(new JobComboLineC, FROM_JOB_TOK);
    box(*m_poFrom).ChooseSource();
    m_oObservers.Attach(m_poFrom->GetSubject(), this, &CpyPntsBtwnJobsDlgC::OnJobChanged);
    auto* const system = addLine(new GUI::ComboLineCtrlC(GUI::IC_String), COORDINATE_SYSTEM_TOK);
    // The line shows the system of the source and takes no input.
    system->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
    m_poSystem = system->GetStringInputCtrl();
    // The system can also change while the same job stays selected, so the selection alone is not
    // enough to keep the line up to date.
    m_oObservers.Attach(AppSystemInfoC::Instance()->GetSubject(), this, &CpyPntsBtwnJobsDlgC::OnSystemInfo);
    InsertEmptyLineHalf();
    m_poTo = addLine(new JobComboLineC, TO_JOB_TOK);
}

JobComboBoxC& CpyPntsBtwnJobsDlgC::box(JobComboLineC& line)
{
    // The cast is not checked: it holds as long as JobComboLineC is built with a JobComboBoxC.
    return static_cast<JobComboBoxC&>(*line.GetComboBoxDynInputCtrl());
}

bool CpyPntsBtwnJobsDlgC::IsComplete()
{
    // Null if no job is selected, so both must be tested before their names are compared.
    const ODM::DbDatabaseInfoC* const from = box(*m_poFrom).GetSelectedDbInfo();
    const ODM::DbDatabaseInfoC* const to = box(*m_poTo).GetSelectedDbInfo();
    if (!from || !to) {
        ShowMsgTok(JOB_NOT_OPENED_TOK);
        return false;
    }
    // The same name on two devices means two jobs: "Site" on the card may be copied to "Site" in
    // the internal memory.
    const bool isSame = from->GetDatabaseName() == to->GetDatabaseName() &&
                        box(*m_poFrom).GetSelectedDevice() == box(*m_poTo).GetSelectedDevice();
    if (isSame) {
        ShowMessage(MsgDefC(MSG_SAME_JOB_TWICE));
        m_poTo->SetFocus();
    }
    return !isSame;
}

void CpyPntsBtwnJobsDlgC::RefreshControls()
{
    ShowSystem();
    StandardDialogC::RefreshControls();
}

void CpyPntsBtwnJobsDlgC::ShowSystem()
{
    JobHelperC source;
    // The result is not tested, so SystemNameOf must also cope with a source that did not open.
    OpenSource(source);
    m_poSystem->SetString(SystemNameOf(source));
}

void CpyPntsBtwnJobsDlgC::OnJobChanged(unsigned short code, unsigned long)
{
    if (code == GUI::BaseCtrlC::NTF_SELECTION_CHANGED)
        ShowSystem();
}

void CpyPntsBtwnJobsDlgC::OnSystemInfo(unsigned short code, unsigned long)
{
    if (code == AppSystemInfoC::NC_ON_COORDSYSTEM_CHANGED)
        ShowSystem();
}

// Controller

CpyPntsBtwnJobsControllerC::CpyPntsBtwnJobsControllerC() : m_poDialog(new CpyPntsBtwnJobsDlgC)
{
    SetFunctionKey(KEY_F1, CONT_TOK);
    // Which keys appear depends on the properties of the instrument, while the handlers below
    // exist in any case.
    if (!CPI::HasProperty(CPI::PROP_REDUCED_GNSS))
        SetFunctionKey(KEY_F4, EXPORT_FILTER_TOK);
    SetFunctionKey(KEY_F5, DATA_KEY_TOK);
    if (CPI::HasProperty(CPI::PROP_COORDINATE_SYSTEM_LINE))
        SetFunctionKey(KEY_F6, COORDINATE_SYSTEM_KEY_TOK);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
    AddDialog(DLG_COPY, m_poDialog, true);
}

void CpyPntsBtwnJobsControllerC::OnF1Pressed()
{
    // The page has already told the user what is missing.
    if (!m_poDialog->IsComplete())
        return;
    SourceJobC from;
    JobHelperC to;
    if (!m_poDialog->OpenSource(from))
        return;
    if (!m_poDialog->OpenTarget(to)) {
        m_poDialog->ShowMsgTok(JOB_NOT_OPENED_TOK);
        return;
    }
    if (!MayKeepNumbers(from.GetDatabase(), to.GetDatabase()))
        return;
    // Held by value, because the report uses the filter after the source is closed.
    DMPointFilterSettingC filter;
    filter = DMPointFilterAccessorC(from.GetDatabase());
    unsigned long copied = 0, left = 0, withoutCode = 0;
    bool averages = false;
    bool hasLines = false;
    bool hasMixedStations = false;
    StringC differing;
    {
        // The run lives in this block alone. What the report needs is taken out of it, and its
        // hold on the system of the target ends before the jobs are closed.
        CopyRunC run(from.GetDatabase(), to.GetDatabase());
        const CopyRunC::ResultT result = run.Run(to.GetDatabase());
        if (result != CopyRunC::WR_Done) {
            // What was copied before an error stays, too.
            m_poDialog->ShowMsgStr(StringC().Format(StringC(0, COPY_STOPPED_TOK), run.GetWritten()));
            return;
        }
        copied = run.GetWritten();
        left = run.GetLeft();
        withoutCode = run.GetWithoutCode();
        averages = run.HasBroughtAveraging();
        hasMixedStations = run.HasMixedStations();
        differing =
            TellOf(run.GetCodesKept(), CODE_UNCHANGED_TOK) + TellOf(run.GetOutsideMean(), OUTSIDE_MEAN_TOK);
        // The run still has the system of the target in force. The filter may select by place, so
        // the system of the source is put in force again to find the same points.
        const SystemOfJobC system(from.GetDatabase());
        TransactionManagerC::Read([&] {
            const auto copiedPoints =
                PointListIteratorC::CreateFilterList(from.GetDatabase(), &filter, nullptr);
            differing +=
                TellOf(StationsThatDoNotFit(from.GetDatabase(), copiedPoints.filters), EXPORTED_STATIONS_TOK);
            // One drawn line or area anywhere in the source is enough, whether its points passed
            // the filter or not.
            hasLines = std::ranges::any_of(ODM::DbFeaturePointsC(from.GetDatabase()).GetAll(), IsDrawn);
        });
    }
    // Both are closed before the first box, so no job is held open while the user reads, nor when
    // ActivateTarget is called.
    from.Close();
    to.Close();
    if (withoutCode)
        ShowMessage(MsgDefC(MessageDialogC::MT_ALERT, 0, 0, COPIED_WITHOUT_CODE_TOK, MessageDialogC::MR_OK,
                            withoutCode));
    // The texts are put in front one after another, so the last one added is read first. With
    // lines and mixed stations the report begins with the lines, then come the stations, what
    // differs, and at the end the counts.
    MsgDefC report(MSG_POINTS_COPIED, 0, copied, left);
    report.SetMsgText(differing + report.GetMsgText());
    if (hasMixedStations)
        report.SetMsgText(StringC(0, FIT_FROM_SAME_PLACE_TOK) + L" " + report.GetMsgText());
    if (hasLines)
        report.SetMsgText(StringC(0, LINES_STAY_BEHIND_TOK) + L" " + report.GetMsgText());
    // The source is closed by now, so IsInPart must keep its answer beyond Close.
    const auto answer = ShowMessage(ReportFiltered(filter, from.IsInPart() ? ReportInPart(report) : report));
    if (averages)
        Tell(TARGET_AVERAGES_TOK);
    // A no ends the page, provided that the target can be made the active job. With another
    // answer, or if this fails, the page stays for the next copy.
    if (answer == MessageDialogC::MR_NO && m_poDialog->ActivateTarget())
        Close(EC_KEY_CONT);
}

void CpyPntsBtwnJobsControllerC::OnF4Pressed()
{
    // The source is a member here, because the new controller works on its database long after
    // this method has returned. OnActiveControllerClosed closes it.
    if (OpenWholeSource(*m_poDialog, m_oSource))
        AddController(CTL_FILTER, new DMFilterControllerC(m_oSource.GetDatabase(), DMSettingsC::PV_Points),
                      true);
}

void CpyPntsBtwnJobsControllerC::OnF5Pressed()
{
    if (OpenWholeSource(*m_poDialog, m_oSource))
        AddController(CTL_DATA, new DataManagementControllerC(m_oSource.GetDatabase()), true);
}

void CpyPntsBtwnJobsControllerC::OnF6Pressed()
{
    // Open for this call only; when the system controller closes, the source is opened anew to
    // take over the choice.
    JobHelperC source;
    if (OpenWholeSource(*m_poDialog, source))
        m_oSystem.Open(*this, CTL_SYSTEM, source);
}

void CpyPntsBtwnJobsControllerC::OnActiveControllerClosed(long id, long code)
{
    JobHelperC source;
    // The choice is taken over after CONT alone, and only if the source can be opened again.
    if (id == CTL_SYSTEM && code == EC_KEY_CONT && m_poDialog->OpenSource(source)) {
        m_oSystem.Take(source);
        source.Close();
    }
    // Needed after a cancel, too, so it stands outside the test for CONT.
    if (id == CTL_SYSTEM)
        JobHelperC::ReturnSystemName();
    // The controller goes first, since the filter and the data use the database of m_oSource.
    // After the system controller Close is called as well, though F6 does not open this member.
    DestroyController(id);
    m_oSource.Close();
}

}  // namespace FWK
