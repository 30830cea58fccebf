#include "TotalStationSurvey.h"

#include "TotalStation.h"

#include "DataManagement/FWK_AveragePages.h"
#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_LineIds.h"
#include "Framework/FWK_MessageIds.h"
#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_PointSources.h"
#include "Jobs/FWK_SetupInForce.h"
#include "Jobs/FWK_TransactionManager.h"
#include "Survey/GPM_Measurement.h"

#include "CCF_Items.h"
#include "CPI_Archive.h"
#include "CPI_Properties.h"
#include "GUI_Desktop.h"
#include "GUI_Edit.h"
#include "MAT.h"
#include "RSC_Beep.h"
#include "Tokens/Sensors.h"
#include "UTL_Clock.h"
#include "UTL_Log.h"

using SDI::PositionC;

namespace {

constexpr unsigned long DOMAIN_SURVEY = 3;
/** Metres at the reflector: a telescope that has turned less than this is still in the same sight. */
constexpr double SAME_SIGHT = 0.05;

/** Milliseconds. A distance takes as long as MEASURING. Presses that follow each other sooner than HELD come
 * from a key that is held. */
constexpr long long MEASURING = 1000;
constexpr long long HELD = 300;

/** Shows a text on the page until the next key, as it would no longer be true then. */
void TellOnPage(unsigned short textTok)
{
    if (auto* const page = GUI::DesktopC::Instance()->GetCurrentWindow())
        page->ShowMsgStr(StringC(0, textTok));
}

/** A coordinate for a message: in the unit of the user, and with decimals only while it is short. */
StringC WholeLength(double metres)
{
    constexpr double LARGEST = 1e7;
    constexpr int CHARACTERS = 6;
    return GUI::EditDistanceCtrlC::Value2String(metres, LARGEST, CHARACTERS);
}

/** The quality of a point measured from this station, which is never better than that of the station itself.
 * A station with typed coordinates has no error. */
SDI::CoordinateQualityC QualityFrom(const PositionC& station)
{
    PositionC measured = station;
    measured.SetQuality(SIM::TotalStationC::quality());
    const auto both = [&](int kind) {
        float error = 0;
        return std::hypot(measured.GetCQ(kind), station.CalculateCQ(kind, error) ? error : 0);
    };
    return {both(PositionC::CQ_POSITION), both(PositionC::CQ_HEIGHT)};
}

/** Beeps when the settings ask for it. They are those for points occupied with the GNSS antenna on the total
 * station. */
void Beep(unsigned when)
{
    CCF::TandemOccupationConfigC settings;
    settings.get();
    if (settings.beepFlags & when)
        RSC::Beep(RSC::BEEP_DONE);
}

/** In the job: on how many places the instrument had stood when the user was asked for the station. Empty
 * since the start, and once he has left the survey. */
constexpr const char* STATION_ASKED = "StationAsked";
/** The same when it was known last on which station it stands. Empty from the start until YES was said or a
 * point stored; behind the first NO to a tilted instrument "NO " and the number. */
constexpr const char* STATION_KNOWN = "StationKnown";

StringC Places() { return StringC().Format(L"%d", TotalStation().places()); }

/** The setup from which the last point was measured that is still there; null without one. */
ODM::DbOptoInstrumentSetupRefC LastUsedSetup(const ODM::DbDatabaseC* job)
{
    ODM::DbOptoInstrumentSetupRefC setup;
    const auto isDeleted = [](const ODM::DbTechnicalPointRefC& point) {
        return point.IsInDB() && point->GetStatus() & ODM::DbTechnicalPointC::ST_Deleted;
    };
    FWK::TransactionManagerC::Read([&] {
        const ODM::SortCriterionC<ODM::DbOptoMeasurementC> latestFirst(ODM::SO_Descending, 0);
        ODM::DbOptoMeasurementIteratorC last;
        ODM::DbOptoMeasurementExtentC(job).Select(nullptr, &latestFirst, last);
        while (last.Not_done() && isDeleted(last.GetElement()->GetResultTechPoint()))
            last.Advance();
        if (last.Not_done())
            setup = last.GetElement()->GetOptoInstrumentSetup();
    });
    return setup;
}

StringC NameOf(const ODM::DbOptoInstrumentSetupRefC& setup)
{
    return FWK::DBCommonFunctionsC::GetPointId(setup->GetStationTechPoint());
}

/** Whether all setups since this one were made by surveys that were said to have moved on: its station is
 * still there, and theirs stand on no known point. */
bool CanGoBackTo(const ODM::DbOptoInstrumentSetupRefC& former, const ODM::DbDatabaseC* job)
{
    const auto station = former.IsNull() ? ODM::DbTechnicalPointRefC() : former->GetStationTechPoint();
    if (!station.IsInDB() || station->GetStatus() & ODM::DbTechnicalPointC::ST_Deleted)
        return false;
    const auto isNext = [](const ODM::DbOptoInstrumentSetupRefC& setup) {
        const auto next = setup->GetStationTechPoint();
        return FWK::IsMadeBySurvey(setup) && next.IsInDB() &&
               next->GetCoordinateClass() == PositionC::CLASS_REFERENCE;
    };
    bool areNext = true;
    const auto look = [&] {
        ODM::DbOptoInstrumentSetupIteratorC setup;
        const ODM::DbOptoInstrumentSetupExtentC setups(job);
        for (setups.SetupIterator(setup); setup.Not_done(); setup.Advance())
            if (setup.GetElement().GetUniqueId() > former.GetUniqueId() && !isNext(setup.GetElement()))
                areNext = false;
    };
    return FWK::TransactionManagerC::Read(look) && areNext;
}

/** Whether the instrument still stands on the former station, as no point is there from the next one. YES has
 * just meant that it was moved, and NO is what most people answer: neither key does anything here, so that
 * the user looks at the question. */
MoveT AskIfStillOn(const StringC& former, const StringC& next)
{
    GUI::MessageDialogC box;
    box.SetMessageTitle(GUI::MessageDialogC::MT_QUESTION, 0);
    box.SetMessageStr(StringC().Format(StringC(0, STATION_WITHOUT_POINTS_TOK), next, former));
    box.SetFunctionKey(KEY_F3, STILL_KEY_TOK);
    box.SetFunctionKey(KEY_F5, MOVED_KEY_TOK);
    const unsigned long answer = box.Execute();
    return answer == GUI::MessageDialogC::OWN_KEY + KEY_F3   ? IS_BACK
           : answer == GUI::MessageDialogC::OWN_KEY + KEY_F5 ? HAS_MOVED
                                                             : NOT_SAID;
}

/** Whether the instrument was carried on since the user was asked last, from a station that a survey has made
 * by itself and that has points: setups of programs have a method or a backsight. NO is the usual answer: who
 * opens another page at once presses its key. While no point is there from the next station, the user is
 * asked instead whether it still stands on the former one: he may have slipped. */
MoveT AskForMove()
{
    using BoxT = GUI::MessageDialogC;
    FWK::JobHelperC helper;
    auto* const job = helper.Open(FWK::JobHelperC::JUT_MeasJob);
    if (!job || job->GetSpecificParameter(STATION_ASKED) == Places())
        return STAYS;
    const StringC known = job->GetSpecificParameter(STATION_KNOWN);
    job->SetSpecificParameter(STATION_KNOWN, Places());
    const auto setup = FWK::SetupInForce(job);
    const auto last = LastUsedSetup(job);
    if (!FWK::IsMadeBySurvey(setup) || (!(last == setup) && !CanGoBackTo(last, job)))
        return STAYS;
    if (!(last == setup))
        return AskIfStillOn(NameOf(last), NameOf(setup));
    // Whoever is asked each time that he opens the survey answers NO without reading it.
    if (known == Places())
        return STAYS;
    const unsigned short text = known.IsEmpty() ? MOVED_FROM_STATION_TOK : TILTED_ON_STATION_TOK;
    const StringC question = StringC().Format(StringC(0, text), NameOf(setup));
    const unsigned long answer =
        ShowMessage(FWK::MsgDefC(BoxT::MT_QUESTION, 0, question, BoxT::MR_YES | BoxT::MR_NO | BoxT::MR_BACK));
    // After a wrong NO the next opening asks once more, but not each one from then on.
    const StringC toldNo = L"NO " + Places();
    if (answer == BoxT::MR_NO && !known.IsEmpty())
        job->SetSpecificParameter(STATION_KNOWN, known == toldNo ? Places() : toldNo);
    else if (answer != BoxT::MR_YES)
        job->SetSpecificParameter(STATION_KNOWN, known);
    return answer == BoxT::MR_YES ? HAS_MOVED : answer == BoxT::MR_NO ? STAYS : NOT_SAID;
}

}  // namespace

// The model

TotalStationModelC::TotalStationModelC()
{
    CPI::SystemArchiveC record(0, FWK::SYS_REFLECTOR_HEIGHT);
    if (record.Load())
        record >> m_dReflectorHeight;
}

bool TotalStationModelC::HasMeasurement() const
{
    if (m_oMeasurement.GetMeasurementStatus() == 0)
        return false;
    const SDI::OptoMeasDataC now = TotalStation().angles();
    const auto across = [](double angle, double distance) {
        return std::abs(2 * distance * std::sin(angle / 2));
    };
    return std::hypot(across(now.GetHorizontalAngle() - m_oMeasurement.GetHorizontalAngle(),
                             m_oMeasurement.GetHorizontalDistance()),
                      across(now.GetVerticalAngle() - m_oMeasurement.GetVerticalAngle(),
                             m_oMeasurement.GetSlopeDistance())) <= SAME_SIGHT;
}

void TotalStationModelC::SetMeasurement(const SDI::OptoMeasDataC& measurement)
{
    m_oMeasurement = measurement;
    ComputePoint();
}

void TotalStationModelC::SetReflectorHeight(double height)
{
    m_dReflectorHeight = height;
    CPI::SystemArchiveC record(0, FWK::SYS_REFLECTOR_HEIGHT);
    record << height;
    UTL_CHECK(record.Store());
    // The point is computed anew even when the telescope has turned away, as it may come back.
    if (m_oMeasurement.GetMeasurementStatus() != 0)
        ComputePoint();
    else
        // Without a measurement, the pages still have to show the new height.
        GetPositionSubject()->Notify(NC_ON_VALUE_CHANGED);
}

void TotalStationModelC::ComputePoint()
{
    const StationT station = Station();
    // The distance leads from the telescope to the reflector. Both stand above the ground, so their heights
    // count.
    const double sight = m_oMeasurement.GetSlopeDistance() * std::cos(m_oMeasurement.GetVerticalAngle());
    m_oMeasurement.SetReflectorHeight(static_cast<float>(m_dReflectorHeight));
    m_oMeasurement.SetHeightDiff(station.setup.GetInstrumentHeight() + sight - m_dReflectorHeight);
    PositionC point;
    if (MAT::Traverse(station.ground, m_oMeasurement, point, station.setup.GetDeltaAzimuthCorrection(),
                      station.setup.GetInstrumentHeight()) != MAT::IMPOSSIBLE)
        point.SetQuality(QualityFrom(station.ground));
    point.SetCoordinateClass(PositionC::CLASS_MEASURED);
    point.SetCoordinateSubClass(PositionC::SUBCLASS_TPS);
    SetPosition(point);
}

bool TotalStationResultsC::StoreMeasData(ODM::DbTechnicalPointC* point, bool)
{
    FWK::JobHelperC job;
    auto* const measurement =
        ODM::DbOptoMeasurementC::CreateOptoMeasurement(job.Open(FWK::JobHelperC::JUT_MeasJob));
    measurement->SetOptoMeasData(static_cast<const TotalStationModelC&>(*GetModel()).GetMeasurement());
    measurement->SetApplication(GetApplication());
    measurement->SetOptoInstrumentSetup(ODM::DbApplicationRefC(GetApplication())->GetInstrumentSetup());
    measurement->SetResultTechPoint(point);
    return true;
}

// The survey

TotalStationSurveyC::TotalStationSurveyC()
{
    SetModel(new TotalStationModelC);
    m_oResults.SetModel(GetModel());
    m_oResults.SetSensorType(GUI::SP_TPS);
    m_oResults.SetApplicationSource(FWK::SOURCE_TPS_SURVEY);
}

FWK::IdGeneratorC& TotalStationSurveyC::ids()
{
    if (!m_upIds)
        m_upIds = std::make_unique<FWK::IdGeneratorC>(CPI::ID_TEMPLATE_SURVEY_POINTS, &model());
    return *m_upIds;
}

void TotalStationSurveyC::OnInitController()
{
    PointSurveyC::OnInitController();
    GetSurveyDialog()->SetHelpTok(CPI::HasProperty(CPI::PROP_JOBS_AND_EXPORT_ONLY)
                                      ? REDUCED_TOTAL_STATION_SURVEY_HELP_TOK
                                      : TOTAL_STATION_SURVEY_HELP_TOK);
    if (GetMapDialog()) {
        GetMapDialog()->GetSurveyPointLayer()->ShowStationIcon(true);
        // The page of the map hides F2. The empty definition takes that back: here F2 measures, as on the
        // other pages.
        GetMapDialog()->SetFunctionKey(KEY_F2, FKDef());
    }
    m_oQuickCodeObserver.Attach(GetSurveyDialog()->GetQuickCodeSubject());
    m_oOthersClosed.Attach(GUI::AppMgntC::GetAppCloseSubject());
    showKeys();
}

void TotalStationSurveyC::OnControllerActivated()
{
    // Asked before the survey begins: whoever goes back finds all as it was, also the code for the next
    // point.
    const StringC asked = std::exchange(m_sAsked, {});
    const MoveT move = asked.IsEmpty() ? AskForMove() : STAYS;
    if (move == NOT_SAID) {
        Close(EC_KEY_BACK);
        return;
    }
    openJob();
    if (m_oJob.IsOpen())
        m_oJob.GetDatabase()->SetSpecificParameter(STATION_ASKED, asked.IsEmpty() ? Places() : asked);
    m_upNotes = std::make_unique<GPM::AnnotationInputC>(&model());
    m_spCodeBlock->LoadConfigData();
    GetSurveyDialog()->UpdateTapsetsPage(m_spCodeBlock.get(), m_oJob.IsOpen());
    m_oResults.SetPointAveragingAllowed(true);
    m_oResults.SetApplication(createApplication(move));
    // When the user changes the sensor, the survey with the receiver hands over the id that it shows.
    followId();
    showKeys();
    m_oSensor.Activate();
    ControllerC::OnControllerActivated();
}

ODM::DbApplicationRefC TotalStationSurveyC::createApplication(MoveT move)
{
    if (move == IS_BACK && !GoBackToSetup(m_oJob.GetDatabase(), LastUsedSetup(m_oJob.GetDatabase())))
        move = HAS_MOVED;
    const auto application = GPM::MeasurementGpsC::CreateApplication(L"ApplSurvey", DOMAIN_SURVEY,
                                                                     FWK::SurveyC::APP_TotalStation, {});
    bool isNew = false;
    const auto setUp = [&] {
        const auto setup = FWK::SetupInForce(m_oJob.GetDatabase());
        isNew = setup.IsNull() || (move == HAS_MOVED && LastUsedSetup(m_oJob.GetDatabase()) == setup);
        application->SetInstrumentSetup(isNew ? CreateSetup(m_oJob.GetDatabase()) : setup);
    };
    if (!application.IsNull() && FWK::TransactionManagerC::Write(setUp) && (isNew || move != STAYS)) {
        const PositionC station = Station().ground;
        // As a message of the page it covers the one that says whether quick coding is on.
        GetSurveyDialog()->ShowMsgStr(
            move != STAYS
                ? StringC().Format(StringC(0, move == IS_BACK ? FORMER_STATION_TOK : NEXT_STATION_TOK),
                                   NameOf(application->GetInstrumentSetup()))
                : StringC().Format(StringC(0, NO_SETUP_TOK), WholeLength(station.GetOrd2()),
                                   WholeLength(station.GetOrd1()), WholeLength(station.GetOrd3())));
    }
    // The next points lie in another system: no line leads there. Those begun at the new station go on.
    if (move == HAS_MOVED && isNew)
        FWK::LinesAreasManagerC::Instance()->KeepNew();
    return application;
}

bool TotalStationSurveyC::followMove()
{
    const MoveT move = AskForMove();
    if (move == NOT_SAID)
        return false;
    if (m_oJob.IsOpen())
        m_oJob.GetDatabase()->SetSpecificParameter(STATION_ASKED, Places());
    if (move != STAYS)
        m_oResults.SetApplication(createApplication(move));
    return true;
}

bool TotalStationSurveyC::followSetup()
{
    const auto isFollowed = [this] {
        ODM::DbApplicationRefC application = m_oResults.GetApplication();
        const auto setup = FWK::SetupInForce(m_oJob.GetDatabase());
        return !application.IsNull() && !setup.IsNull() && application->GetInstrumentSetup() == setup;
    };
    // Another setup may be in force by now, or the memory had refused to store the station.
    if (!isFollowed())
        m_oResults.SetApplication(createApplication(STAYS));
    model().ComputePoint();
    return isFollowed();
}

void TotalStationSurveyC::OnOtherClosed(unsigned short, unsigned long)
{
    // A reflector height that was refused stays in its line. The point is computed when the user has put it
    // right.
    if (!GetSurveyDialog()->HasRefusedEntry())
        model().ComputePoint();
}

void TotalStationSurveyC::OnControllerClosed(long code)
{
    // The user has gone back from the question that comes first.
    if (!m_upNotes) {
        MapControllerC::OnControllerClosed(code);
        return;
    }
    // The instrument does not have to stay where it is. Beneath a program the survey goes on, and so it does
    // when it is back from the receiver.
    const bool receiverMeasures = code == FWK::SurveyC::EC_SWITCH_TO_GNSS;
    if (receiverMeasures && m_oJob.IsOpen())
        m_sAsked = m_oJob.GetDatabase()->GetSpecificParameter(STATION_ASKED);
    // The receiver's survey goes on with the id on the page, and back from there it counts as typed: nobody
    // would ask for the point that waits here.
    if (receiverMeasures && !wayToProposed().IsEmpty())
        ids().GenerateNextPointIdBeforeStore(nullptr);
    if (m_oJob.IsOpen() && dynamic_cast<const FWK::SurveyC*>(program()))
        m_oJob.GetDatabase()->SetSpecificParameter(STATION_ASKED, {});
    m_oSensor.Deactivate();
    m_upNotes.reset();
    PointSurveyC::OnControllerClosed(code);
}

bool TotalStationSurveyC::ConfirmClose(bool ask)
{
    if (!ask)
        return true;
    if (!MapControllerC::ConfirmClose(ask) ||
        FWK::ShowMessage(FWK::MsgDefC(FWK::MSG_LEAVE_SURVEY)) != GUI::MessageDialogC::MR_YES)
        return false;
    // A distance that was not stored must not go into the next job, where the station may be another one.
    model().SetMeasurement({});
    leave();
    return true;
}

void TotalStationSurveyC::showKeys()
{
    const bool isIndividual = model().GetPointIdMode() == CPI::ID_TEMPLATE_INDIVIDUAL;
    SetFunctionKey(KEY_F1, MEASURE_ALL_KEY_TOK, this);
    SetFunctionKey(KEY_F2, DISTANCE_KEY_TOK, this);
    SetFunctionKey(KEY_F3, RECORD_KEY_TOK, this);
    // On the page of the code block F3 chooses a code for the marked key, so SHIFT+F3 records there.
    if (auto* const codeBlock = GetSurveyDialog()->GetTapsetsPage())
        codeBlock->SetFunctionKey(KEY_SHIFT_F3, FKDef(RECORD_KEY_TOK, this));
    if (CPI::HasProperty(CPI::PROP_TWO_SENSOR_MODES))
        SetFunctionKey(KEY_F5, SWITCH_TO_GNSS_TOK, this);
    const unsigned short averaging = FWK::AveragingKeyTok(m_oResults);
    SetFunctionKey(KEY_SHIFT_F2, averaging ? FKDef(averaging, this) : FKDef());
    SetFunctionKey(KEY_SHIFT_F5, isIndividual ? RUNNING_ID_KEY_TOK : INDIVIDUAL_ID_KEY_TOK, this);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK, this);
}

bool TotalStationSurveyC::isRepeated()
{
    const long long now = UTL::ClockC::Ticks();
    const bool isHeld = now - std::exchange(m_llPressed, now) < HELD;
    if (!isHeld && now - m_llMeasured >= MEASURING)
        return false;
    // A user who has entered another id or code means another point.
    ODM::DbCodeDescriptorRefC& quick = *model().GetQuickCodeDescriptorRef();
    const bool isOtherFreeCode = quick.Ptr() &&
                                 quick->GetIntendedUse() == ODM::DbCodeDescriptorC::IUK_FreeCode &&
                                 quick->GetCodeId() != model().GetFreeCodeValue();
    if (model().GetPointId() != m_sNextId || model().GetEnteredCode().IsChanged() || isOtherFreeCode)
        return false;
    // The quick code that was pressed again must not go to the next point.
    quick.Clear();
    return true;
}

void TotalStationSurveyC::OnF1Pressed()
{
    GUI::DialogC& page = *GUI::DesktopC::Instance()->GetCurrentWindow();
    if (isRepeated()) {
        // This press has cleared the message about the point: it is shown again.
        page.ShowMsgStr(m_sTold);
        return;
    }
    const bool isMeasured = measure(true);
    const StringC station = GetSurveyDialog()->pageMessage();
    const bool isStored = isMeasured && store();
    // Where a line begins there, too, the message line has no room for all that the next station means.
    if (const auto setup = isStored ? LastUsedSetup(m_oJob.GetDatabase()) : ODM::DbOptoInstrumentSetupRefC();
        setup.Ptr() && station == StringC().Format(StringC(0, NEXT_STATION_TOK), NameOf(setup)) &&
        page.pageMessage().Find(station) < 0)
        FWK::TellMore(StringC().Format(StringC(0, NOTHING_FITS_TOK), NameOf(setup)));
    m_sTold = page.pageMessage();
    if (!isStored)
        return;
    m_llMeasured = UTL::ClockC::Ticks();
    m_sNextId = model().GetPointId();
}

void TotalStationSurveyC::OnMapSHF4Pressed()
{
    GMP::Point3DC station;
    if (const auto reflector = GetMapDialog()->GetTrackLayer()->GetPanPoint())
        Center(*reflector);
    else if (FWK::DBCommonFunctionsC::MapPosition2GeoPoint(Station().ground, station))
        Center(station);
}

StringC TotalStationSurveyC::WhatPointLacks() const
{
    const double height = model().GetReflectorHeight();
    if (height <= LONGEST_POLE)
        return {};
    return StringC().Format(StringC(0, HIGH_REFLECTOR_TOK),
                            GUI::EditDistanceCtrlC::Value2String(height, 100, 8));
}

/** Whoever puts the reflector on another pole corrects the height that he sees. On pages with many lines it
 * may be out of sight. */
StringC TotalStationSurveyC::WhatPageHides() const
{
    // That the point is the first one from the next station, which the same key has begun.
    if (const StringC station = GetSurveyDialog()->pageMessage(); !station.IsEmpty())
        return station;
    const auto isHeight = [](const GUI::WidgetC* widget) {
        const auto* const line = dynamic_cast<const GUI::ComboLineCtrlC*>(widget);
        return line && line->GetType() == FWK::LINE_REFLECTOR_HEIGHT && line->GetSize().width > 0;
    };
    GUI::DialogC* const page = GUI::DesktopC::Instance()->GetCurrentPage();
    return !page || std::ranges::any_of(page->focusable(), isHeight)
               ? StringC()
               : StringC().Format(StringC(0, WITH_REFLECTOR_TOK),
                                  GUI::EditDistanceCtrlC::Value2String(model().GetReflectorHeight(), 100, 8));
}

void TotalStationSurveyC::OnF2Pressed()
{
    if (const StringC way = measure(false) ? wayToProposed() : StringC(); !way.IsEmpty())
        GUI::DesktopC::Instance()->GetCurrentPage()->ShowMsgStr(
            StringC().Format(StringC(0, PROPOSED_IS_AWAY_TOK), model().GetPointId(), way));
}

bool TotalStationSurveyC::measure(bool isStoredNext)
{
    if (!GetSurveyDialog()->AcceptsEntries())
        return false;
    // A distance measured before must not be stored as that of the new sight.
    model().SetMeasurement({});
    if (!TotalStationCommandC().CheckCompensator(true) || !followMove())
        return false;
    auto measurement = TotalStation().measure();
    if (!measurement) {
        TellOnPage(NO_REFLECTOR_TOK);
        return false;
    }
    measurement->SetReflectorName(StringC(0, ROUND_PRISM_TOK));
    model().SetMeasurement(*measurement);
    // Whoever types quick codes does not look at each point.
    const bool goesOn = !isStoredNext || model().GetQuickCodeDescriptorRef()->Ptr() || askForProposedId();
    // An id of date and time is made when the point is stored, and so is a free one for a point that lies
    // elsewhere: whoever just looks may measure the point that has the proposed id next.
    if (GetManagePntId() && !model().IsPointIdTimeAndDateView() && wayToProposed().IsEmpty())
        ids().GenerateNextPointIdBeforeStore(nullptr);
    showOnMap(model().GetPosition());
    Beep(CCF::OccupationConfigC::BEEP_ON_STOP);
    return goesOn;
}

StringC TotalStationSurveyC::wayToProposed()
{
    const bool isMeasured = model().GetMeasurement().GetMeasurementStatus() != 0;
    return isMeasured && GetManagePntId() ? ids().GetWayToProposed() : StringC();
}

bool TotalStationSurveyC::askForProposedId()
{
    using BoxT = GUI::MessageDialogC;
    const StringC way = wayToProposed();
    if (way.IsEmpty())
        return true;
    const StringC id = model().GetPointId();
    const unsigned long answer = ShowMessage(
        FWK::MsgDefC(BoxT::MT_QUESTION, 0, StringC().Format(StringC(0, MEASURE_AGAIN_TOK), id, way),
                     BoxT::MR_YES | BoxT::MR_NO | BoxT::MR_BACK));
    // As if he had typed it.
    if (answer == BoxT::MR_YES)
        model().SetPointId(id, true);
    return answer == BoxT::MR_YES || answer == BoxT::MR_NO;
}

void TotalStationSurveyC::OnF3Pressed()
{
    if (model().HasMeasurement())
        store();
    else
        TellOnPage(MEASURE_FIRST_TOK);
}

bool TotalStationSurveyC::store()
{
    if (!prepareStore() || !followSetup())
        return false;
    m_oResults.SetTimeStamp(GUI::EditTimeCtrlC::GetActualTime());
    if (!m_oResults.Store()) {
        FWK::TellMore(StringC().Format(StringC(0, POINT_NOT_STORED_TOK), model().GetPointId()));
        return false;
    }
    Beep(CCF::OccupationConfigC::BEEP_ON_STORE);
    if (auto* const job = m_oJob.GetDatabase(); job->GetSpecificParameter(STATION_KNOWN).IsEmpty())
        job->SetSpecificParameter(STATION_KNOWN, Places());
    // The next point is measured anew.
    model().SetMeasurement({});
    showKeys();
    finishStore();
    return true;
}
