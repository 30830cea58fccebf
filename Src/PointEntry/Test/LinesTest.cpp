/*
 * Drives the lines of a measurement page as a user would and compares what the screen, the survey
 * model and the stored settings then hold. Most pages are built with show, which has the factory
 * create a line for each id and binds it to the survey; the driver then types, and the screen is
 * read back. Values pass in both directions: what is typed goes into the model, and setters of the
 * model change lines that are already on the page. Steps within a test build on each other, so
 * their order matters.
 */
#include "LinesPage.h"

#include "PointEntry/FWK_AttributeCtrl.h"
#include "Settings/FWK_CodingSettings.h"

#include "BSS_Time.h"
#include "CCF_Configurator.h"
#include "CCF_IdTemplates.h"
#include "CCF_Items.h"
#include "CMN_Accessor.h"
#include "CPI_Results.h"
#include "CVT_Converter.h"
#include "ODM/Codes.h"
#include "UTL_Files.h"

#include <fstream>

using namespace FWK;

TEST_F(LinesTest, EveryLineStandsOnAPageWithAGnssSurvey)
{
    // Ranges of ids with both ends included, so {281, 281} is a single line. An id for which the
    // factory creates nothing fails the assertion in show, which leaves show but not this loop;
    // the remaining ids are still tried.
    constexpr std::pair<unsigned short, unsigned short> LINES[] = {
        {100, 154}, {156, 157}, {203, 206}, {240, 253}, {281, 281}, {290, 292}, {333, 333}};
    for (const auto& [first, last] : LINES)
        for (unsigned short id = first; id <= last; ++id)
            show({id});
}

TEST_F(LinesTest, LinesOfTheReceiverRefuseOtherSurveys)
{
    // No page takes over these lines, so the unique_ptr has to delete them.
    const auto create = [](unsigned short id, GUI::ModelC* model) {
        return std::unique_ptr<GUI::ComboLineCtrlC>(
            ComboLineFactoryContainerC::Instance()->CreateComboLineCtrl(id, model));
    };
    // These lines need a GPM::SurveyModelC. The plain model is a survey, too, but not of that
    // class, so the factory returns null instead of a line.
    for (const unsigned short id : {LINE_PRESSURE, LINE_GDOP, LINE_ANTENNA_HEIGHT_STATIC, LINE_TIME_AT_POINT})
        EXPECT_FALSE(create(id, plain.get())) << id;
    EXPECT_TRUE(create(LINE_QUALITY_BOTH, plain.get()));
    // A model with nothing but a point id is enough for the line of the id, but not for a line of
    // quality.
    const UTL::RefPtrC<PointIdModelC> idOnly(new PointIdModelC);
    EXPECT_TRUE(create(LINE_POINT_ID, idOnly.get()));
    EXPECT_FALSE(create(LINE_QUALITY_BOTH, idOnly.get()));
}

TEST_F(LinesTest, QualityFollowsThePosition)
{
    show({LINE_QUALITY_HEIGHT, LINE_QUALITY_PLAN, LINE_QUALITY_BOTH, LINE_GDOP, LINE_VDOP});
    SDI::PositionC position({2, 0, 1}, {0.8, 0.2, 455});
    // The variances 9e-4, 16e-4 and 144e-4 are the squares of 0.03, 0.04 and 0.12. Height quality
    // is thus 0.120, plan quality the root of 25e-4, which is 0.050, and both together the root of
    // 169e-4, which is 0.130.
    position.SetQuality({{9e-4, 0, 0, 16e-4, 0, 144e-4}, 1, SDI::CoordinateQualityC::QUALITY_FULL});
    survey->SetPosition(position);
    SDI::GPSDOPsC dops;
    dops.SetGDOP(2.34F);
    dops.SetVDOP(0.005F);
    SDI::GPSMeasDataC data;
    data.SetDOPs(dops);
    survey->SetMeasData(data);
    EXPECT_EQ(value(LINE_QUALITY_HEIGHT), L"0.120");
    EXPECT_EQ(value(LINE_QUALITY_PLAN), L"0.050");
    EXPECT_EQ(value(LINE_QUALITY_BOTH), L"0.130");
    EXPECT_EQ(value(LINE_GDOP), L"2.3");
    EXPECT_EQ(value(LINE_VDOP), L"") << "too small to be one";
    // A position without coordinates must empty the line; the quality of the position before may
    // not stay on the screen.
    survey->SetPosition({});
    EXPECT_EQ(value(LINE_QUALITY_BOTH), L"");
}

TEST_F(LinesTest, TheHeightIsAboveTheSeaWhereTheGeoidIsKnown)
{
    // The same undulation at all four corners gives 45 wherever the model is interpolated, so the
    // expected height does not depend on the place within the area.
    constexpr float UNDULATIONS[] = {45, 45, 45, 45};
    const std::string file = "\\Card\\FLAT.gem";
    // The temporary stream is closed at the end of the statement, so the file is complete before
    // the geoid model is given its name. The values follow the text header as raw bytes; their
    // length is passed along because a float of 45 contains zero bytes, at which a plain C string
    // would end.
    std::ofstream(UTL::HostPath(file), std::ios::binary)
        << "MODEL 1\ntype geoid\nellipsoid WGS84\ncoordinates 1\narea 0.7 0.1 0.9 0.3\nsize 2 2\n\n"
        << std::string(reinterpret_cast<const char*>(UNDULATIONS), sizeof UNDULATIONS);
    const CVT::GeoidModelC geoid("Flat", file, 2, 0);
    CVT::UtmPrjParamC zone;
    zone.SetZoneNumber(32);
    const CVT::ProjectionC projection("UTM", zone);
    const CVT::TransformationSetC without(2, nullptr, nullptr, nullptr, &projection, nullptr, nullptr,
                                          nullptr, "UTM", 1, 0);
    // Differs from the other set by the geoid alone, so a change of the shown height can come from
    // nothing else.
    CVT::TransformationSetC with = without;
    with.SetGeoidModel(&geoid);
    show({LINE_HEIGHT});
    // The user has entered it since the measurement.
    SDI::GPSAntHeightC antenna;
    antenna.SetHeight(2, false);
    survey->SetStaticAntHeight(antenna);
    // The antenna height of 2 is taken off in each case: 455 - 2 is 453 without a geoid, and 455 -
    // 45 - 2 is 408 with it. Latitude 1.0 lies beyond the area, which ends at 0.9; there the line
    // stays empty rather than show an ellipsoidal height as one above the sea.
    for (const auto& [system, latitude, height] :
         {std::tuple(&without, 0.8, L"453.000"), {&with, 0.8, L"408.000"}, {&with, 1.0, L""}}) {
        CVT::ActiveCoordSysC::SetActiveCoordinateSystem(*system);
        survey->SetPosition({{2, 0, 1}, {latitude, 0.2, 455}});
        EXPECT_EQ(value(LINE_HEIGHT), height) << latitude;
    }
    // The active system is set by static calls and not owned by the fixture, so it is withdrawn
    // before another test begins.
    CVT::ActiveCoordSysC::Uninitialize();
}

TEST_F(LinesTest, TypedValuesReachTheSurvey)
{
    show({LINE_PRESSURE, LINE_HUMIDITY, LINE_TEMPERATURE_DRY, LINE_TEMPERATURE_WET,
          LINE_ANTENNA_HEIGHT_MOVING});
    EXPECT_TRUE(survey->GetAtmosDataIncluded());
    // Each text goes to the line that has the focus, and the down key moves on to the next one.
    // The texts must therefore stand in the order of the ids given to show.
    for (const wchar_t* text : {L"980", L"45", L"-12.5", L"-13", L"1.8"}) {
        type(text);
        driver.Key(GUI::KEYCODE_DOWN);
    }
    EXPECT_EQ(survey->GetAtmosPressure(), 980);
    EXPECT_EQ(survey->GetRelHumidity(), 45);
    // -12.5 and -13 have exact binary values and can be compared directly. 1.8 has none, so the
    // antenna height below is compared as a float.
    EXPECT_EQ(survey->GetTempDry(), -12.5);
    EXPECT_EQ(survey->GetTempWet(), -13);
    float height = 0;
    bool slope = false;
    survey->GetMovingAntHeight().GetHeight(height, slope);
    EXPECT_FLOAT_EQ(height, 1.8F);
    // Read anew from the configuration, since the typed height has to arrive there as well as in
    // the survey.
    CCF::AntennaConfigC antenna;
    ASSERT_EQ(antenna.get(), RC_OK);
    EXPECT_FLOAT_EQ(antenna.movingAntennaHeight, 1.8F) << "kept for the next survey";
}

TEST_F(LinesTest, SwitchesNeedNoSurvey)
{
    for (const auto& [id, label, other] :
         {std::tuple(LINE_ON_OFF, L"On", L"Off"), {LINE_YES_NO, L"Yes", L"No"}}) {
        // Created without a model, and put on the page by the other show, which leaves the pointer
        // usable for selecting an entry later.
        GUI::ComboLineCtrlC* const line = ComboLineFactoryContainerC::Instance()->CreateComboLineCtrl(id);
        show(*line);
        EXPECT_EQ(driver.Screen().lines[0].label, label);
        EXPECT_EQ(driver.Screen().lines[0].value, L"") << "whoever shows it selects";
        // Starts from id 1. Enter opens the list, the down key goes to the next entry and the
        // second Enter takes it, which ends at id 0, Off or No.
        line->GetComboBoxInputCtrl()->SetSelectedId(1);
        driver.Enter();
        driver.Key(GUI::KEYCODE_DOWN);
        driver.Enter();
        EXPECT_EQ(driver.Screen().lines[0].value, other);
        EXPECT_EQ(line->GetComboBoxInputCtrl()->GetSelectedId(), 0);
    }
}

TEST_F(LinesTest, AttributesTakeWhatTheirCodeAllows)
{
    using AttributeT = ODM::DbCodeAttributeDescriptorC;
    using ValueT = ODM::DbVariantC;
    AttributeT width;
    width.SetAttrDescrName(L"Width");
    width.SetValueType(ValueT::VT_Double);
    width.SetRangeFrom({ValueT::VT_Double, 0.5});
    width.SetRangeTo({ValueT::VT_Double, 2.5});
    // The first argument names the status bits to set, the second those to clear. The limits above
    // count once CAS_Range is set.
    width.ModifyCodeAttrDescrStatus(AttributeT::CAS_Range, 0);
    auto* line = new AttributeCtrlC(LINE_ATTRIBUTE_1);
    line->SetAttributeDescriptor(&width);
    show(*line);
    type(L"1.0025");
    EXPECT_EQ(driver.Screen().lines[0].value, L"1.0025") << "all its decimals";
    // 3 is above the upper limit of 2.5. The message names the attribute and both limits, and the
    // line keeps the value accepted before, 1.0025.
    type(L"3");
    EXPECT_EQ(driver.Screen().message, L"Width must be from 0.5 to 2.5.");
    EXPECT_EQ(line->GetValue(), ValueT(ValueT::VT_Double, 1.0025));

    // The same descriptor now offers choices in place of a range. It gets a new line on a new
    // page, because the line before belongs to the page before.
    width.ModifyCodeAttrDescrStatus(AttributeT::CAS_ChoiceList, AttributeT::CAS_Range);
    for (const double choice : {0.5, 2.0})
        width.AddChoiceListItem({ValueT::VT_Double, choice});
    line = new AttributeCtrlC(LINE_ATTRIBUTE_1);
    line->SetAttributeDescriptor(&width);
    show(*line);
    // Nothing is chosen at first, which is an empty variant and not the first choice. In the list
    // this state has the entry of dashes.
    EXPECT_EQ(line->GetValue(), ValueT());
    driver.Enter();
    EXPECT_EQ(driver.Screen().lines[0].choices, (std::vector<StringC>{L"-----", L"0.5", L"2"}));
    // From the dashes at the top, the up key goes round to the last choice, 2.
    driver.Key(GUI::KEYCODE_UP);
    driver.Enter();
    EXPECT_EQ(line->GetValue(), ValueT(ValueT::VT_Double, 2.0));

    AttributeT tag;
    tag.SetValueType(ValueT::VT_Long);
    line = new AttributeCtrlC(LINE_ATTRIBUTE_1);
    line->SetAttributeDescriptor(&tag);
    show(*line);
    // The number with 16 digits is taken. The one with 17 is not, although it would fit into 64
    // bits as well, and the value before it stays.
    type(L"8765432109876543");
    type(L"98765432109876543");
    EXPECT_EQ(line->GetValue(), ValueT(ValueT::VT_Long, 8765432109876543L));
}

TEST_F(LinesTest, AValueOutOfRangeIsNotTakenAndStaysToBePutRight)
{
    show({LINE_PRESSURE, LINE_TEMPERATURE_DRY});
    type(L"5000");
    EXPECT_EQ(driver.Screen().message, L"This value is not possible.");
    driver.Key(GUI::KEYCODE_DOWN);
    type(L"15");
    // The survey keeps the pressure it had before, 1013, while the line goes on showing the
    // refused 5000 even after more has been typed.
    EXPECT_EQ(survey->GetAtmosPressure(), 1013);
    EXPECT_EQ(value(LINE_PRESSURE), L"5000");
}

TEST_F(LinesTest, TheHeightOfAnAntennaOnATotalStationIsKeptWithIt)
{
    survey->SetHaloUsage(SurveyModelC::HU_OnTotalStation);
    show({LINE_ANTENNA_HEIGHT_STATIC});
    type(L"0.25");
    CCF::AntennaConfigC receiver;
    CCF::TandemAntennaConfigC tandem;
    ASSERT_TRUE(receiver.get() == RC_OK && tandem.get() == RC_OK);
    // With this usage the static height goes into the tandem configuration. That of the receiver
    // must stay at 0, or a later survey without the total station would begin with a wrong height.
    EXPECT_FLOAT_EQ(tandem.defaultAntennaHeight, 0.25F);
    EXPECT_FLOAT_EQ(receiver.defaultAntennaHeight, 0);
}

TEST_F(LinesTest, AutoPointsHaveTheHeightOfThePoleUntilTheyGetAnotherOne)
{
    show({LINE_ANTENNA_HEIGHT_STATIC, LINE_ANTENNA_HEIGHT_MOVING});
    // Types into the line that has the focus, but returns the moving height from the stored
    // configuration. That shows whether the height of auto points has followed the static one.
    const auto typed = [this](const wchar_t* height) {
        type(height);
        driver.Enter();
        CCF::AntennaConfigC antenna;
        EXPECT_EQ(antenna.get(), RC_OK);
        return antenna.movingAntennaHeight;
    };
    CCF::RawDataAutoLogConfigC autoPoints;
    // The second case relies on the first: its message names 1.700 as the height replaced. The
    // moving height follows in both cases; available merely decides whether the message mentions
    // auto points.
    for (const auto& [available, height, message] :
         {std::tuple(0, L"1.7", L"Antenna height 1.700 m in place of 0.000 m."),
          {1, L"1.8", L"Antenna height 1.800 m in place of 1.700 m. Auto points have this height, too."}}) {
        autoPoints.available = available;
        EXPECT_EQ(autoPoints.activate(true), RC_OK);
        EXPECT_FLOAT_EQ(typed(height), std::wcstof(height, nullptr));
        EXPECT_EQ(driver.Screen().message, message) << "their line is on another tab, if there is one";
    }
    CCF::AntennaConfigC tripod;
    ASSERT_EQ(tripod.get(), RC_OK);
    tripod.antennaName = L"Halo 2 Tripod";
    ASSERT_EQ(tripod.activate(true), RC_OK);
    EXPECT_FLOAT_EQ(typed(L"1.9"), 1.9F);
    EXPECT_EQ(driver.Screen().message,
              L"Antenna Halo 2 Tripod adds 0.360 m. Auto points have this height, too.");
    // From here the moving height has a value of its own, 2.5. Typing 2 into the static line
    // afterwards no longer changes it.
    driver.Key(GUI::KEYCODE_DOWN);
    EXPECT_FLOAT_EQ(typed(L"2.5"), 2.5F);
    driver.Key(GUI::KEYCODE_UP);
    EXPECT_FLOAT_EQ(typed(L"2"), 2.5F);
}

TEST_F(LinesTest, ProgressIsShownWhileAPointIsOccupied)
{
    const struct {
        unsigned long modifier;
        GPM::SurveyStateT state;
        std::string shown;
    } cases[] = {
        {0, GPM::SS_Ready, ""},
        {0, GPM::SS_Occupying, "completed time"},
        {SurveyModelC::SM_Instantaneous, GPM::SS_Occupying, "completed"},
        {SurveyModelC::SM_OccupyAtTime, GPM::SS_Ready, "time"},
    };
    CCF::OccupationConfigC settings;
    // The stop criterion is activated before the pages are built, since the lines for progress are
    // expected to follow it.
    settings.postProcessingStopCriterion = CCF::TIME_INDICATOR;
    ASSERT_EQ(settings.activate(true), RC_OK);
    for (const auto& [modifier, state, expected] : cases) {
        survey->SetSurveyModifier(modifier);
        survey->SetSurveyState(state);
        // A new page for each case, built after modifier and state are set, so the lines have to
        // be right from the start and not just after a change.
        show({LINE_QUALITY_BOTH, LINE_PERCENT_COMPLETE, LINE_STATIC_OBSERVATIONS, LINE_TIME_AT_POINT});
        // Joins the names of the visible lines with a space, to be compared with the table: both
        // lines give "completed time", the time alone gives "time" without a leading space.
        std::string shown = isShown(LINE_PERCENT_COMPLETE) ? "completed" : "";
        shown += isShown(LINE_TIME_AT_POINT) ? shown.empty() ? "time" : " time" : "";
        EXPECT_EQ(shown, expected) << modifier << ", " << state;
        EXPECT_FALSE(isShown(LINE_STATIC_OBSERVATIONS)) << "nothing is recorded";
    }
}

TEST_F(LinesTest, TheUserSaysWhenATimedOccupationBegins)
{
    survey->SetSurveyModifier(SurveyModelC::SM_OccupyAtTime);
    survey->SetSurveyState(GPM::SS_Ready);
    BSS::TIM::GpsTimeC now;
    now.setFromCurrentTime();
    now.toTimeBase(BSS::TIM::TIMEBASE_LOCAL);
    survey->SetStartTime(BSS::TIM::GpsC(now));
    show({LINE_TIME_AT_POINT});
    EXPECT_EQ(line(LINE_TIME_AT_POINT).label, L"Start time");
    // Also across midnight, a time of day is still to come, but for the last hour.
    constexpr long long HOUR = 3'600'000;
    // The clock text has no date. Half an hour ago is taken as the past, 20 hours ahead stays
    // ahead and does not become 4 hours ago. The 90 seconds come last because the countdown below
    // starts from them.
    for (const long long away : {-HOUR / 2, 20 * HOUR, 90'000LL}) {
        BSS::TIM::GpsTimeC wanted = now;
        wanted += away;
        const BSS::TIM::YmdhmsC clock(wanted);
        type(StringC().Format(L"%02d:%02d:%02d", clock.getHour(), clock.getMinute(), clock.getSecond()));
        // Both sides are cut to whole seconds, as the typed text carries no milliseconds.
        EXPECT_EQ(survey->GetStartTime().GetTotal() / 1000, wanted.getMs() / 1000) << away;
    }

    survey->SetSurveyState(GPM::SS_Occupying);
    survey->OnTimeChanged();
    EXPECT_EQ(line(LINE_TIME_AT_POINT).label, L"Time to start");
    // Of the 90 seconds some have passed by now, so the seconds are left out of the comparison.
    // The minute holds as long as the test has taken less than 30 seconds since reading the clock.
    EXPECT_EQ(value(LINE_TIME_AT_POINT).Left(6), L"00:01:");
    SDI::GPSMeasDataC data;
    // Once an occupation time of 5000 ms is reported, the line shows it as five seconds, although
    // the wanted start is still ahead.
    data.SetOccupationTime({0, 5000});
    survey->SetMeasData(data);
    survey->OnTimeChanged();
    EXPECT_EQ(line(LINE_TIME_AT_POINT).label, L"Time at point");
    EXPECT_EQ(value(LINE_TIME_AT_POINT), L"00:00:05");
}

TEST_F(LinesTest, PointIdIsTypedUnlessTheModelForbidsIt)
{
    survey->SetPointId(L"P7");
    show({LINE_POINT_ID});
    // Typing has begun but is not confirmed. The new id of the model must wait behind it and
    // appears when Esc drops the typed text.
    driver.Type(L"A");
    survey->SetPointId(L"P8");
    EXPECT_EQ(value(LINE_POINT_ID), L"A") << "what is being typed stays";
    driver.Esc();
    EXPECT_EQ(value(LINE_POINT_ID), L"P8");
    type(L"A12");
    EXPECT_EQ(survey->GetPointId(), L"A12");
    // Takes back the typed A12, so the id that the model had set before, P8, returns.
    survey->Restore();
    EXPECT_EQ(value(LINE_POINT_ID), L"P8");

    survey->SetPointIdMode(CPI::ID_TEMPLATE_INDIVIDUAL);
    EXPECT_EQ(line(LINE_POINT_ID).label, StringC(0, survey->GetIndivPtIdPrompt()));
    survey->SetPointIdTimeAndDateView(true);
    survey->SetPointId(L"P9");
    EXPECT_EQ(value(LINE_POINT_ID), L"Time and date");
    EXPECT_EQ(line(LINE_POINT_ID).state, GUI::BaseCtrlC::CS_FocusUnable);
}

TEST_F(LinesTest, IdThatReplacesATypedOneIsTold)
{
    show({LINE_POINT_ID, LINE_ANTENNA_HEIGHT_STATIC});
    // Waits before typing and not after it, so the message read is what the screen has right after
    // this entry.
    const auto told = [this](const wchar_t* typed) {
        driver.Wait(5000);
        type(typed);
        return driver.Screen().message;
    };
    EXPECT_EQ(told(L"101"), L"");
    EXPECT_EQ(told(L"1.8"), L"Point id 1.8 in place of 101.") << "it was meant for the line below";
    EXPECT_EQ(told(L"1.8"), L"");
    survey->SetPointId(L"1.9");
    EXPECT_EQ(told(L"102"), L"") << "the id before has got its point";
    // Leaving the line and coming back makes the next entry a deliberate one, so 103 replaces 102
    // without a message.
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Key(GUI::KEYCODE_UP);
    EXPECT_EQ(told(L"103"), L"") << "who has gone back to the id means it";
}

TEST_F(LinesTest, AValueThatReplacesATypedOneIsTold)
{
    ConfigCodingModelC coding;
    coding.SetCodingMethod(CCM_Typed);
    ASSERT_TRUE(coding.SaveData());
    show({LINE_ATTRIBUTE_1, LINE_ATTRIBUTE_1 + 1});
    const auto told = [this](const wchar_t* typed) {
        driver.Wait(5000);
        type(typed);
        return driver.Screen().message;
    };
    EXPECT_EQ(told(L"good"), L"");
    EXPECT_EQ(told(L"wood"), L"Attribute 1 wood in place of good.") << "it was meant for the line below";
    EXPECT_EQ(told(L"wood"), L"");
    // Storing the code ends its use for the current point. The next value then begins a new one
    // and replaces nothing.
    survey->GetEnteredCode().SetStored();
    EXPECT_EQ(told(L"good"), L"") << "the value before has got its point";
}

TEST_F(LinesTest, IdTypedBehindEnterIsANewOne)
{
    constexpr wchar_t LEFT = GUI::KEYCODE_LEFT;
    // Positions count from 1 for the place before the first character; 0 stands for the end.
    constexpr unsigned char END = 0, FIRST = 1, SECOND = 2;
    struct CaseT {
        unsigned char cursor;
        std::wstring typed;
        StringC id;
    };
    auto& templates = *CMN::CommonSystemAccessorC::getCommonConfigurator()->getIdGeneratorCollection();
    CDT::IDG::IdGeneratorC used;
    std::int32_t handle = CCF_IDG_INVALID_HANDLE;
    templates.GetCurrent(CPI::ID_TEMPLATE_SURVEY_POINTS, used, &handle);
    show({LINE_POINT_ID});
    // Each case starts from P7, and the first Enter opens the id. With FIRST a typed character
    // replaces the whole id, whereas the left key or a backspace edits it: A is put before P7, and
    // 8 takes the place of 7. With SECOND a 1 goes behind the P, with END behind the 7.
    for (const CaseT& each : {CaseT{FIRST, L"\rBM1\r", L"BM1"},
                              {FIRST, {L'\r', LEFT, L'A', L'\r'}, L"AP7"},
                              {FIRST, L"\r\b8\r", L"P8"},
                              {FIRST, L"\r\r", L"P7"},
                              {SECOND, L"\r1\r", L"P17"},
                              {END, L"\r1\r", L"P71"}}) {
        used.SetCursorPosition(each.cursor);
        EXPECT_TRUE(templates.SetAt(handle, used));
        survey->SetPointId(L"P7");
        survey->SetPtIdCursorPos(each.cursor);
        OBS::Settle();
        driver.Type(each.typed);
        EXPECT_EQ(survey->GetPointId(), each.id);
    }
    // The template still has END from the last case, yet the id is replaced as with FIRST: the
    // position in the survey decides. Below, the two are the other way round, and the text is
    // appended.
    survey->SetPtIdCursorPos(FIRST);
    driver.Type(L"\rK1\r");
    EXPECT_EQ(survey->GetPointId(), L"K1") << "an auto point or a line has a template of its own";
    survey->SetPointId(L"P71");
    survey->SetPtIdCursorPos(END);
    used.SetCursorPosition(FIRST);
    EXPECT_TRUE(templates.SetAt(handle, used));
    driver.Type(L"\ra\r");
    EXPECT_EQ(survey->GetPointId(), L"P71a") << "an individual one opens at its end";
}

TEST_F(LinesTest, NotesTakeTheTextOfThePointBeforeOrOfADevice)
{
    // Lines and annotations run in parallel from index 0, so this line belongs to annotation 1 of
    // the survey and to entry 1 of the device messages.
    constexpr unsigned short SECOND = LINE_ANNOTATION_1 + 1;
    CCF::AsciiInputConfigC devices;
    std::strcpy(devices.m_aAnnotations[1].szMsgDesc, "Depth");
    ASSERT_EQ(devices.activate(true), RC_OK);
    show({SECOND, LINE_ANNOTATION_1 + 3});
    // Without a text of a point before, there is nothing for F4 to fetch.
    EXPECT_FALSE(driver.Screen().keys[KEY_F4].enabled);
    survey->SetLastAnnotation(1, L"gate");
    type(L"fence");
    EXPECT_EQ(survey->GetAnnotation(1), L"fence");
    EXPECT_EQ(survey->GetAnnotation(0), L"");
    driver.F(4);
    EXPECT_EQ(value(SECOND), L"gate");

    survey->SetAnnotationControl(1, SurveyModelC::AC_Awaited);
    EXPECT_EQ(value(SECOND), L"Depth");
    driver.Type(L"x");
    EXPECT_EQ(value(SECOND), L"Depth") << "a device writes here";
    driver.F(4);
    EXPECT_EQ(value(SECOND), L"gate") << "the user wants another text";
    survey->SetAnnotationControl(3, SurveyModelC::AC_SeismicRecord);
    EXPECT_EQ(value(LINE_ANNOTATION_1 + 3), L"Seismic record");

    survey->ModifyAccessRestriction(SurveyModelC::AR_AnnotationsDisabled, 0);
    EXPECT_EQ(line(SECOND).state, GUI::BaseCtrlC::CS_Disabled);
    // Ending the wait for the device does not open the line again, because the restriction still
    // holds.
    survey->SetAnnotationControl(1, 0);
    EXPECT_EQ(line(SECOND).state, GUI::BaseCtrlC::CS_Disabled);
}

TEST_F(LinesTest, AutoPointsAreCountedWhileTheyAreLogged)
{
    survey->SetAutoStoredPointsCount(5);
    show({LINE_QUALITY_BOTH, LINE_AUTO_POINTS});
    EXPECT_FALSE(isShown(LINE_AUTO_POINTS));
    // Here the second argument clears a restriction. The line appears with the count that was set
    // while it was hidden.
    survey->ModifyAccessRestriction(0, SurveyModelC::AR_AutoPointsHidden);
    EXPECT_EQ(value(LINE_AUTO_POINTS), L"5");
}
