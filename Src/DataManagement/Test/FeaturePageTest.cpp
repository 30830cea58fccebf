/*
 * Drives the pages for lines and areas as a user would, with function keys and typed ids, and
 * compares lists, messages and the stored geometry. Three things recur: F2 and F1 make a new line,
 * F3 edits the marked one, and F6 turns to the next page. Replies to questions must be arranged
 * before the key that raises them. Open lines live in a manager shared by the whole process, so it
 * is cleaned up after each case.
 */
#include "DataTest.h"

#include "Coding/FWK_CodeToStore.h"
#include "DataManagement/FWK_JobEditing.h"
#include "Framework/FWK_MessageIds.h"
#include "Jobs/FWK_CodeConfigSet.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_LinesAreasManager.h"
#include "Jobs/FWK_LineworkMarks.h"
#include "PointEntry/FWK_LineStyleCtrl.h"
#include "Points/FWK_DataManagementLists.h"
#include "Settings/FWK_CodingSettings.h"

#include "Tokens/DataManagement.h"

namespace FWK {

namespace {

/** Data management of the measurement job, with three points; it shows the lines. */
class FeaturePageTest : public DataTest {
protected:
    // The points lie on one axis at ten times their character code: A at 650, B at 660 and C at
    // 670. Lengths in the cases below follow from that.
    FeaturePageTest()
    {
        GUI::AppMgntC::SetActiveApp(new DataManagementAppC);
        OBS::Settle();
        CVT::TransformationSetC none;
        none.SetKind(1);
        CVT::ActiveCoordSysC::SetActiveCoordinateSystem(none);
        write([this] {
            for (const wchar_t* id : {L"A", L"B", L"C"})
                addPoint(id, PointT::CLASS_CONTROL, grid(10 * id[0], 0));
        });
        driver.F(6);
    }
    // Without this, lines left open here would still be open for the next case.
    ~FeaturePageTest() override { LinesAreasManagerC::Cleanup(); }

    /** On the points page of a line: in the list of points. */
    void add(const StringC& id)
    {
        driver.F(2);
        driver.Type(id);
        driver.F(1);
    }

    /** There, too: the marked one. */
    void remove()
    {
        // The reply is arranged first, because the key does not return before the question is
        // answered.
        answer(4);
        driver.F(4);
    }

    // Gives the ids in the order of the stored geometry, not of a list on the screen. Each vertex
    // carries the unique id of its point; the point must still exist, as it is used without
    // asking.
    std::string pointsOf(const StringC& id) const
    {
        ODM::DbFeatureC probe;
        probe.SetFeatureId(id);
        const ODM::DbFeatureSortCriterionC byId(0, ODM::DbFeatureC::SC_FeatureId);
        ODM::DbFeatureIteratorC place;
        ODM::DbFeatureExtentC(&job).Find(place, probe, &byId);
        const auto geometry = place.GetElement()->GetGeometry();
        std::string ids;
        for (const auto& vertex : static_cast<const GMP::SegmentCollectionC&>(*geometry).vertices()) {
            const auto point = ODM::DbTechnicalPointExtentC(&job).CreateRefForUniqueId(vertex.GetID());
            ids += point->GetAbstractPoint()->GetPointId().ToNarrow();
        }
        return ids;
    }

    static short countOpen() { return LinesAreasManagerC::Instance()->GetOpenLinesCount(); }
};

TEST_F(FeaturePageTest, NewLineIsOpenUntilItIsClosedOrDeleted)
{
    driver.F(2);
    driver.F(1);
    EXPECT_EQ(rows(), "[Line0001]");
    EXPECT_EQ(countOpen(), 1);
    // The same key closes an open line and opens a closed one.
    driver.F(4);
    EXPECT_EQ(countOpen(), 0);
    driver.F(4);
    EXPECT_EQ(countOpen(), 1);
    answer(4);
    // The shifted key deletes. The line was open again, so the count must drop along with it.
    driver.F(4, true);
    EXPECT_EQ(rows(), "");
    EXPECT_EQ(countOpen(), 0);
}

TEST_F(FeaturePageTest, WhoOpensALineReadsWhichCodeItsNextPointNeeds)
{
    driver.F(2);
    driver.F(1);
    // The code has one numeric attribute, and the line carries the value 2 for it. That is the 2
    // in the message below.
    write([this] {
        const auto kerb = addCode(L"KERB", ODM::DbCodeDescriptorC::IUK_LineCode);
        auto* const number = ODM::DbCodeAttributeDescriptorC::CreateCodeAttributeDescriptor(&job);
        number->SetCodeDescriptor(kerb);
        number->SetValueType(ODM::DbVariantC::VT_Long);
        StoreCode({kerb, {{ODM::DbVariantC::VT_Long, 2L}}, CodeToStoreT::CF_Replace},
                  LinesAreasManagerC::Instance()->GetOnlyOpen(DMF_Lines), 0);
    });
    // Closes the line, so that each pass below starts by opening it and ends by closing it.
    driver.F(4);
    ConfigCodingModelC coding;
    // Without linework nothing needs to be said. With it the code is named, and its value is added
    // once an attribute serves as the string.
    for (const auto& [linework, string, told] :
         {std::tuple(CL_Off, 0, L""),
          {CL_On, 0, L"Line0001 takes the next point: choose its code KERB first."},
          {CL_On, 1, L"Line0001 takes the next point: choose its code KERB 2 first."}}) {
        coding.SetLinework(linework);
        coding.SetStringAttrib(string);
        EXPECT_TRUE(coding.SaveData());
        driver.F(4);
        EXPECT_EQ(countOpen(), 1);
        EXPECT_EQ(GUI::DesktopC::Instance()->GetMessageText(), told);
        driver.F(4);
    }
    // A line that takes automatic points gets none of those the user measures, so he needs no
    // advice about a code.
    driver.F(3);
    choose(L"Takes", L"Auto points");
    driver.F(1);
    driver.F(4);
    EXPECT_EQ(countOpen(), 1);
    EXPECT_EQ(GUI::DesktopC::Instance()->GetMessageText(), L"") << "it takes none of the user's points";
}

TEST_F(FeaturePageTest, WhoOpensALineForEachEdgeReadsThatTheNewOneClosesTheOther)
{
    // Makes a line with the suggested settings and returns what the user reads about it.
    const auto addNew = [this] {
        driver.F(2);
        driver.F(1);
        return GUI::DesktopC::Instance()->GetMessageText();
    };
    EXPECT_EQ(addNew(), L"A new line is open.");
    EXPECT_EQ(addNew(), L"A new line is open. Closed: Line0001.");
    ODM::DbFeatureRefC line;
    LinesAreasManagerC::Instance()->GetOpenLineFirst(line);
    // Marks Line0002 as opened by a code. Line0003 then closes it without a word.
    LinesAreasManagerC::Instance()->NoteOpenedByCode(line);
    EXPECT_EQ(addNew(), L"A new line is open.") << "everybody expects it of a code";
    TransactionManagerC::Write([&] {
        LinesAreasManagerC::Instance()->GetOpenLineFirst(line);
        // Line0003 is the open one now and takes the first offset points from here on, which makes
        // it a different edge from the lines that follow.
        line->SetStoredPointKind(ODM::DbFeatureC::SPK_Offset1);
    });
    const auto addFor = [this](const wchar_t* points) {
        driver.F(2);
        choose(L"Takes", points);
        driver.F(1);
        return GUI::DesktopC::Instance()->GetMessageText();
    };
    // Line0004 takes other points than Line0003, so both stay open.
    EXPECT_EQ(addFor(L"Offset points 2"), L"A new line is open.");
    EXPECT_EQ(LinesAreasManagerC::Instance()->GetOpenLinesCount(), 2) << "one for each edge";
    EXPECT_EQ(addFor(L"Auto points"), L"A new line is open.");
    // Line0006 takes the same points as Line0003 and replaces it. Line0004 and Line0005 go on,
    // which makes three.
    EXPECT_EQ(addFor(L"Offset points 1"), L"A new line is open. Closed: Line0003.");
    EXPECT_EQ(LinesAreasManagerC::Instance()->GetOpenLinesCount(), 3);
    const auto first = LinesAreasManagerC::Instance()->GetFirstOpen(LinesAreasManagerC::OPENER_POINTS);
    EXPECT_EQ(first->GetFeatureId(), L"Line0005") << "else the middle of the road would get no points";
    driver.F(6);
    // A new area closes the lines whatever points they take, unlike a new line.
    EXPECT_EQ(addFor(L"Auto points"), L"A new area is open. Closed: Line0005, Line0006, Line0004.");
}

TEST_F(FeaturePageTest, WhoPutsALineTogetherFromStoredPointsIsToldThatItGoesOn)
{
    const auto told = [] { return GUI::DesktopC::Instance()->GetMessageText(); };
    driver.F(2);
    driver.F(1);
    EXPECT_EQ(told(), L"A new line is open.");
    // F3 opens the line and F6 turns to the page with its points.
    driver.F(3);
    driver.F(6);
    add(L"A");
    add(L"B");
    driver.F(1);
    EXPECT_EQ(told(), L"Line0001 is open and takes new points. CLOSE ends it.");
    // Closed first, then edited: F3 leads straight to the points page, as this was the page left
    // last. A closed line takes no further points, so storing it gives no advice.
    driver.F(4);
    driver.F(3);
    add(L"C");
    driver.F(1);
    EXPECT_EQ(pointsOf(L"Line0001"), "ABC");
    EXPECT_EQ(told(), L"") << "it is closed";
}

TEST_F(FeaturePageTest, ALineWithACornerOfNoPointIsNeitherEditedNorOpened)
{
    write([this] {
        // The side is made from bare coordinates, so its corners belong to no stored point.
        const GMP::RefCountPtrC<GMP::Polyline2DC> shape(new GMP::Polyline2DC);
        const GMP::RefCountPtrC<GMP::LineC> side(new GMP::LineC);
        side->Create({0, 0}, {0, 10});
        shape->AddSegment(side.get());
        addLine(L"FOREIGN")->SetGeometry(shape.get());
    });
    for (const auto& [key, message] :
         {std::pair(3, MSG_NOT_EDITED_POINTS_MISSING), {4, MSG_NOT_OPENED_POINTS_MISSING}}) {
        // Confirms the message box and notes which message it showed.
        unsigned long refused = 0;
        answer(1, &refused);
        driver.F(key);
        EXPECT_EQ(refused, message);
    }
    EXPECT_EQ(countOpen(), 0);
}

TEST_F(FeaturePageTest, AnAreaHasTheSameSizeEitherWayRound)
{
    // A triangle with sides of 3 and 4: the closing side is 5, the outline 12 and the area 6. The
    // negative value turns it the other way round, which must not give a negative size.
    for (const double east : {3, -3}) {
        GMP::Area2DC field;
        // Two sides are given, from the origin to the east and from there 4 to the north. The
        // third one is left to the functions under test.
        for (const auto& [from, to] : {std::pair(0.0, east), {east, east}}) {
            const GMP::RefCountPtrC<GMP::LineC> side(new GMP::LineC);
            side->Create({from, 0}, {to, from == to ? 4.0 : 0.0});
            field.AddSegment(side.get());
        }
        EXPECT_EQ(FeatureLengthText(&field), L"12.000 m") << east;
        EXPECT_EQ(FeatureAreaText(&field), L"6.000 m²") << east;
    }
}

TEST_F(FeaturePageTest, AnAreaWhoseOutlineCrossesItselfSaysSoBesideItsSize)
{
    using CornersT = std::vector<std::pair<double, double>>;
    // The closing side from (14, 30) to (0, 0) passes through the side at height 14. While the
    // area is open this may still change with the next corner, hence the words "so far".
    const CornersT twoLawns{{0, 0}, {14, 0}, {14, 14}, {0, 14}, {0, 30}, {0, 58}, {14, 58}, {14, 30}};
    // Here, too, just the closing side crosses: from (7, 10) to (0, 0) it meets the side at 3 at a
    // height of about 4.3.
    const CornersT halfOfAnE{{0, 0}, {0, 10}, {3, 10}, {3, 3}, {7, 3}, {7, 10}};
    // The first side and the third cross at (5, 5). No further corner can mend that, so "so far"
    // is missing although the area is open.
    const CornersT crossed{{0, 0}, {10, 10}, {10, 0}, {0, 10}, {-5, 5}};
    // The last corners jitter by about two centimetres around one place. The tiny loops they make
    // are not reported.
    const CornersT stoodStill{{0, 0}, {10, 0},      {10, 10},      {0, 10},
                              {0, 5}, {0.02, 4.99}, {-0.02, 4.98}, {0.01, 5}};
    int count = 0;
    driver.F(6);
    for (const auto& [corners, isOpen, told] : {std::tuple(twoLawns, false, L", crosses itself"),
                                                {twoLawns, true, L", crosses itself so far"},
                                                {halfOfAnE, true, L", crosses itself so far"},
                                                {crossed, true, L", crosses itself"},
                                                {stoodStill, false, L""}}) {
        // Areas and corners draw on one counter, so no id comes twice: Area1 has the corners 2 to
        // 9, and the next one is Area10.
        const StringC id = StringC().Format(L"Area%d", ++count);
        write([&, &corners = corners, &isOpen = isOpen] {
            const GMP::RefCountPtrC<GMP::Area2DC> shape(new GMP::Area2DC);
            const auto area = addLine(id);
            for (const auto& [east, north] : corners)
                LinesAreasManagerC::AddPointToSegmentCollection(
                    addPoint(id + StringC().Format(L"-%d", ++count), PointT::CLASS_CONTROL,
                             grid(east, north)),
                    &job, shape.get(), DMF_Areas, false);
            area->SetGeometry(shape.get());
            if (isOpen)
                LinesAreasManagerC::Instance()->OpenArea(area);
        });
        driver.Type(id);
        driver.F(3);
        const StringC size = value(L"Horizontal area");
        // Cuts off the number and the unit, two characters long, and leaves just the remark.
        EXPECT_EQ(size.Mid(size.Find(L"m²") + 2), told) << size.ToNarrow();
        driver.Key(GUI::KEYCODE_ESC);
    }
    // Turns the columns of the list until the size is in the second one.
    for (int view = 0; view < 3; ++view)
        driver.Key(GUI::KEYCODE_RIGHT);
    std::string doubted;
    const auto list = driver.Screen().list;
    for (const auto& row : list->rows)
        doubted += row.cells[1].text.Find(L"?") > 0 ? '?' : '.';
    // The newest area comes first: the one with the jitter has no mark, the four that cross
    // themselves have one.
    EXPECT_EQ(doubted, ".????") << "in the list, too";
}

TEST_F(FeaturePageTest, ALineWithACornerOfSomeMetresSaysThatItsFiguresMayBeWrong)
{
    // A navigated point is known to some metres only, in contrast to the control points of the
    // constructor.
    write([this] { addPoint(L"N", PointT::CLASS_NAVIGATED, grid(10, 20)); });
    driver.F(2);
    driver.F(1);
    for (const auto& [id, told] :
         {std::pair(L"A", L""), {L"N", L"Corners were not fixed: the figures may be wrong."}}) {
        driver.F(3);
        driver.F(6);
        add(id);
        // The pages form a ring of three, so two more steps lead from the points back to the first
        // page. The line opens there next time, which is why F6 leads to the points in the second
        // pass as well.
        driver.F(6);
        driver.F(6);
        driver.F(1);
        driver.F(3);
        EXPECT_EQ(driver.Screen().pageMessage, told) << id;
        driver.Esc();
    }
    for (int view = 0; view < 2; ++view)
        driver.Key(GUI::KEYCODE_RIGHT);
    EXPECT_EQ(driver.Screen().list->rows[0].cells[1].text.Right(2), L" ?") << "in the list";
}

TEST_F(FeaturePageTest, TheLengthBetweenStationsThatDoNotFitDoesNotLookGood)
{
    write([this] {
        addPoint(L"D", PointT::CLASS_CONTROL, grid(690, 0));
        // A, B and D each get a setup on a station of its own, while C has none. The stations have
        // the same coordinates but are different points.
        for (const wchar_t* const id : {L"A", L"B", L"D"}) {
            const auto setup = ODM::DbOptoInstrumentSetupC::CreateOptoInstrumentSetup(&job);
            setup->SetStationTechPoint(
                addPoint(StringC(L"STN") + id, PointT::CLASS_REFERENCE, grid(1000, 1000)));
            // The setup of D also carries a setup method, unlike the other two.
            if (StringC(id) == L"D") {
                SDI::OptoSetupDataC ofProgram;
                ofProgram.SetSetupMethod(SDI::OptoSetupDataC::SetupMethodT{1});
                setup->SetOptoSetupData(ofProgram);
            }
            const auto survey = ODM::DbApplicationC::CreateApplication(&job, L"Survey", 0, 0);
            survey->SetInstrumentSetup(setup);
            // Ties the point to its setup through the application that created it.
            DBCommonFunctionsC::GetMain(id, &job)->SetCreatorApplication(survey);
        }
    });
    driver.F(2);
    driver.F(1);
    driver.F(3);
    driver.F(6);
    add(L"A");
    // The points are at 650, 670, 660 and 690, so the length grows by 20, 10 and 30. With A and C
    // just one station is involved; from B on there are two, and the doubt stays when D follows.
    for (const auto& [id, length] : {std::pair(L"C", L"20.000 m"),
                                     {L"B", L"30.000 m, stations do not fit"},
                                     {L"D", L"60.000 m, stations do not fit"}}) {
        add(id);
        driver.F(6);
        driver.F(6);
        EXPECT_EQ(value(L"Horizontal length"), length);
        driver.F(6);
    }
    driver.F(1);
    for (int view = 0; view < 2; ++view)
        driver.Key(GUI::KEYCODE_RIGHT);
    EXPECT_EQ(driver.Screen().list->rows[0].cells[1].text, L"60.000 m ?") << "in the list";
}

TEST_F(FeaturePageTest, StoredLineKeepsItsStyleWhateverIsChosenForNewOnes)
{
    ODM::DbFeatureRefC line;
    // A thickness that the page has no line for. It must outlast the edit at the end.
    write([&] {
        SDI::DisplayAttributesC wide;
        wide.SetLineThickness(3);
        line = addLine(L"Wall");
        line->SetDisplayAttributes(wide);
    });
    driver.F(3);
    const StringC plain = value(L"Line style");
    // Stands for the choice that new lines get. Changing it must not reach the page of the stored
    // line, which is open now.
    LineTypeCtrlC ofNewLine;
    SDI::DisplayAttributesC dashed;
    dashed.SetLineStyle(1);
    ofNewLine.Choose(dashed);
    EXPECT_EQ(value(L"Line style"), plain);

    // Its own pages tell each other.
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Enter();
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Enter();
    const StringC chosen = value(L"Line style");
    EXPECT_NE(chosen, plain);
    driver.F(6);
    driver.F(6);
    EXPECT_EQ(value(L"Line style"), chosen);
    // Nor does the other way work: the style chosen for the stored line leaves the one for new
    // lines alone.
    EXPECT_EQ(ofNewLine.GetDisplayAttributes().GetLineStyle(), 1U);
    driver.F(1);
    EXPECT_EQ(line->GetDisplayAttributes().GetLineThickness(), 3) << "the page does not show it";
}

TEST_F(FeaturePageTest, ALineWithACodeShowsTheStyleOfTheCode)
{
    // The code brings a dashed style. New lines take the code that was stored last, so this line
    // has it from the start.
    write([this] {
        SDI::DisplayAttributesC dashed;
        dashed.SetLineStyle(1);
        addCode(L"KERB", ODM::DbCodeDescriptorC::IUK_LineCode)->SetDisplayAttributes(dashed);
    });
    CodeConfigSetC last;
    last.SetLastStoredLineCode(L"KERB");
    last.SaveTempConfig();
    // A new one, and the same when it is edited.
    for (const int key : {2, 3}) {
        // Storing after the first pass leaves the new line marked, and F3 then opens the same one.
        driver.F(key);
        EXPECT_EQ(value(L"Line style"), L"____  ____  ____  ");
        EXPECT_EQ(line(L"Line style").state, GUI::BaseCtrlC::CS_FocusUnable)
            << "what is chosen here would be lost";
        driver.F(1);
    }
}

TEST_F(FeaturePageTest, PointsOfALineAreChosenAndTakenOut)
{
    driver.F(2);
    driver.F(1);
    driver.F(3);
    driver.F(6);
    for (const wchar_t* id : {L"A", L"B", L"C"})
        add(id);
    EXPECT_EQ(rows(), "[C] B A") << "the last one first";
    driver.Key(GUI::KEYCODE_DOWN);
    // B is marked. Declining leaves it there, agreeing removes it and marks A, the next one down
    // the list.
    for (const auto& [key, left] : {std::pair(6, "C [B] A"), {4, "C [A]"}}) {
        // Runs while the question is open, so it must be arranged before the key that opens it.
        driver.AtModal([&, key = key] {
            EXPECT_EQ(driver.Screen().box->text, L"Remove B from the line?");
            driver.F(key);
        });
        driver.F(4);
        EXPECT_EQ(rows(), left) << "the same key twice removes one";
    }
    unsigned long question = 0;
    // C is in the line already, so adding it again has to be confirmed.
    answer(4, &question);
    add(L"C");
    EXPECT_EQ(question, MSG_POINT_IN_LINE_ALREADY);
    EXPECT_EQ(rows(), "C [C] A") << "in the place of the one that was taken out";
    driver.F(1);
    // The list shows the last point first, the geometry the first one: the second C stands between
    // A and the old C.
    EXPECT_EQ(pointsOf(L"Line0001"), "ACC");
}

TEST_F(FeaturePageTest, ThePointAddedAfterOneWasRemovedTakesItsPlace)
{
    write([this] {
        for (const wchar_t* id : {L"D", L"E", L"X"})
            addPoint(id, PointT::CLASS_CONTROL, grid(10 * id[0], 0));
    });
    struct CaseT {
        /** From the last point on. */
        int marked, removed;
        // Keys pressed between the removal and the next point.
        std::vector<int> then;
        // Whether the page says that ADD fills the gap.
        bool isTold;
        const char* left;
    };
    const int up = GUI::KEYCODE_UP, down = GUI::KEYCODE_DOWN;
    int count = 0;
    // The line starts as ABCDE with E marked. Two steps down mark C, and X replaces it: ABXDE.
    // Removing two takes C and then B, so X follows A. A gap at the end needs no hint, as points
    // are added there anyway. Without a removal X goes behind the marked point.
    for (const CaseT& each : {CaseT{2, 1, {}, true, "ABXDE"},
                              {2, 2, {}, true, "AXDE"},
                              {4, 1, {}, true, "XBCDE"},
                              {0, 1, {}, false, "ABCDX"},
                              {2, 0, {}, false, "ABCXDE"},
                              {3, 2, {}, true, "XCDE"},
                              {2, 1, {up, down}, false, "ABXDE"},
                              {2, 1, {up}, false, "ABDXE"}}) {
        driver.F(2);
        driver.F(1);
        driver.F(3);
        // The next one begins on the page that was left.
        if (count == 0)
            driver.F(6);
        for (const wchar_t* id : {L"A", L"B", L"C", L"D", L"E"})
            add(id);
        for (int i = 0; i < each.marked; ++i)
            driver.Key(down);
        for (int i = 0; i < each.removed; ++i)
            remove();
        // After C is removed B is marked. Going up and down again silences the hint but keeps the
        // gap, whereas staying on D puts X behind D.
        for (const int key : each.then)
            driver.Key(static_cast<wchar_t>(key));
        EXPECT_EQ(driver.Screen().pageMessage.Find(L" is removed. ADD puts a point in its place.") > 0,
                  each.isTold)
            << each.left;
        // Whoever only looks at the list of points finds everything as before, also when he has looked for
        // one that is not there, or removes no other one.
        driver.F(2);
        driver.Type(L"Q");
        driver.F(1);
        EXPECT_EQ(driver.Screen().pageMessage,
                  L"No id in this list begins with Q. Mark one with an arrow key.");
        driver.Esc();
        // Declines the removal of another point, which must not move the gap either.
        answer(6);
        driver.F(4);
        EXPECT_EQ(driver.Screen().pageMessage.Find(L" is removed. ADD puts a point in its place.") > 0,
                  each.isTold)
            << each.left;
        add(L"X");
        // Another point is stored meanwhile: the page repeats on the line what was changed here.
        write([&] { addPoint(StringC().Format(L"Y%d", ++count), PointT::CLASS_CONTROL, grid(0, 0)); });
        OBS::Settle();
        driver.F(1);
        // The counter was raised when the extra point was written, so the first pass reads
        // Line0001.
        EXPECT_EQ(pointsOf(StringC().Format(L"Line%04d", count)), each.left);
    }
}

TEST_F(FeaturePageTest, WhoTakesOutTheCornersThatNameALineReadsIt)
{
    using CodeT = ODM::DbCodeDescriptorC;
    write([this] {
        for (const auto& [code, id] : {std::pair(L"FENCE", L"F"), {L"DRAIN", L"D"}}) {
            const auto descriptor = addCode(code, CodeT::IUK_PointCode);
            // Lets a point code name lines, so a line takes its code from a corner that has one.
            descriptor->SetStringableFlag(CodeT::SF_Lines);
            StoreCode({descriptor, {}, CodeToStoreT::CF_Replace},
                      addPoint(id, PointT::CLASS_CONTROL, grid(10 * id[0], 0)), 0);
        }
    });
    driver.F(2);
    driver.F(1);
    driver.F(3);
    driver.F(6);
    add(L"A");
    add(L"F");
    driver.F(1);
    LinesAreasManagerC::Instance()->CloseOwn();
    // The marked last corner is replaced in each pass. F gives way to D and the code changes, D to
    // B and no corner has a code any more, B to C and there is nothing left to lose.
    for (const auto& [id, told] : {std::pair(L"D", L"Line0001 is now DRAIN."),
                                   {L"B", L"Line0001 has lost the code DRAIN: give it to a corner."},
                                   {L"C", L""}}) {
        // Clears the message of the pass before, so an empty one really means that nothing was
        // said.
        GUI::DesktopC::Instance()->MessageShow({}, 0);
        driver.F(3);
        remove();
        add(id);
        driver.F(1);
        EXPECT_EQ(driver.Screen().message, told);
    }
}

TEST_F(FeaturePageTest, APointAddedAtTheFirstCornerOfALineMayGoBeforeIt)
{
    const auto point = [this](const wchar_t* id) {
        GMP::Point3DC place;
        DBCommonFunctionsC::MapTechPoint2GeoPoint(DBCommonFunctionsC::GetMain(id, &job), place);
        return place;
    };
    write([this] { addPoint(L"X", PointT::CLASS_CONTROL, grid(0, 50)); });
    int count = 0;
    // Agreeing puts X in front with one straight side before the curve. Declining puts it after A,
    // which gives the sides AX and XB and leaves the curve for the rest. ESC adds nothing, and the
    // single curve stays.
    for (const auto& [key, left, segments] :
         {std::tuple(4, "XABC", 2), {6, "AXBC", 3}, {static_cast<int>(GUI::KEYCODE_ESC), "ABC", 1}}) {
        const StringC id = StringC().Format(L"Wall%d", ++count);
        ODM::DbFeatureRefC line;
        write([&] {
            const GMP::RefCountPtrC<GMP::Polyline2DC> shape(new GMP::Polyline2DC);
            // One curve from A over B to C: three points but a single segment.
            const GMP::RefCountPtrC<GMP::MultipointCurveC> spline(new GMP::MultipointCurveC);
            const GMP::Point3DC middle = point(L"B");
            spline->SetFromPoint(point(L"A"));
            spline->SetToPoint(point(L"C"));
            spline->AddPoints(1, &middle);
            shape->SetSpatialReference(middle.GetSpatialReference());
            shape->AddSegment(spline.get());
            line = addLine(id);
            line->SetGeometry(shape.get());
        });
        driver.Type(id);
        driver.F(3);
        // The next one begins on the page that was left.
        if (count == 1)
            driver.F(6);
        // From C two steps down to A, the first corner. The question comes up there.
        driver.Key(GUI::KEYCODE_DOWN);
        driver.Key(GUI::KEYCODE_DOWN);
        driver.AtModal([&, key = key] {
            EXPECT_EQ(driver.Screen().box->text, L"Begin the line at X? NO puts the point after A.");
            key == GUI::KEYCODE_ESC ? driver.Esc() : driver.F(key);
        });
        add(L"X");
        // Another point is stored meanwhile: the page repeats on the line what was changed here.
        write([&] { addPoint(StringC().Format(L"Y%d", count), PointT::CLASS_CONTROL, grid(0, 0)); });
        OBS::Settle();
        driver.F(1);
        EXPECT_EQ(pointsOf(id), left);
        const auto geometry = line->GetGeometry();
        const auto& shape = static_cast<const GMP::SegmentCollectionC&>(*geometry);
        EXPECT_EQ(shape.GetSegmentCount(), segments) << left;
        // Whatever happens at the beginning, the curve must remain a curve and not be broken into
        // straight sides.
        EXPECT_EQ(shape.GetSegment(segments - 1)->GetGeometryType(), GMP::GeometryBaseC::GT_MULTIPOINT_CURVE)
            << left;
    }
    // X began the line in the first pass and carries the mark for it.
    EXPECT_EQ(MarkOf(DBCommonFunctionsC::GetMain(L"X", &job)), LWF_BeginLine);

    // The outline of an area has no beginning that matters.
    driver.F(6);
    driver.F(2);
    driver.F(1);
    driver.F(3);
    driver.F(6);
    add(L"A");
    add(L"B");
    driver.Key(GUI::KEYCODE_DOWN);
    // No reply is arranged, as no question may come: X simply goes behind the marked A.
    add(L"X");
    EXPECT_EQ(rows(), "B [X] A");
}

TEST_F(FeaturePageTest, ThePlaceOfARemovedPointIsKnownWhenAnotherOneIsDeleted)
{
    write([this] {
        for (const wchar_t* id : {L"D", L"X"})
            addPoint(id, PointT::CLASS_CONTROL, grid(10 * id[0], 0));
    });
    struct CaseT {
        int marked;  // from the last point on
        const wchar_t* deleted;
        const char* left;
    };
    int count = 0;
    // The line is ABCD. First C is removed and D deleted: B is left before the gap, so X follows
    // it. Next B is removed and C deleted, which leaves A before and D behind. Last C is removed
    // and A deleted, and X still goes between B and D.
    for (const auto& [marked, deleted, left] : {CaseT{1, L"D", "ABX"}, {2, L"C", "AXD"}, {1, L"A", "BXD"}}) {
        driver.F(2);
        driver.F(1);
        driver.F(3);
        if (count == 0)
            driver.F(6);
        for (const wchar_t* id : {L"A", L"B", L"C", L"D"})
            add(id);
        for (int i = 0; i < marked; ++i)
            driver.Key(GUI::KEYCODE_DOWN);
        remove();
        // Deletes from the job and not from the line on the page, which has to find the gap again
        // among the points that are left.
        DBCommonFunctionsC::DeleteTechPoint(&job, DBCommonFunctionsC::GetMain(deleted, &job), false);
        OBS::Settle();
        add(L"X");
        driver.F(1);
        EXPECT_EQ(pointsOf(StringC().Format(L"Line%04d", ++count)), left);
        // Restores the point, as the next pass needs all four.
        write([&] { addPoint(deleted, PointT::CLASS_CONTROL, grid(10 * deleted[0], 0)); });
    }
}

TEST_F(FeaturePageTest, WhoGoesBackFromChangesIsToldThatTheyAreDropped)
{
    const StringC dropped(0, EDITS_DROPPED_TOK);
    // Leaves one page and returns what the user is told about it.
    const auto goBack = [this] {
        driver.Wait(5000);
        driver.Esc();
        EXPECT_EQ(driver.Screen().pageMessage, L"") << "it would cover that";
        return GUI::DesktopC::Instance()->GetMessageText();
    };
    driver.F(2);
    driver.F(1);
    driver.F(3);
    driver.F(6);
    add(L"A");
    add(L"B");
    driver.F(1);
    EXPECT_NE(GUI::DesktopC::Instance()->GetMessageText(), dropped) << "they are stored";
    // The first pass changes nothing and must go back without a message. The second changes both
    // the line and a point, and each step back reports its own loss.
    for (const bool isChanged : {false, true}) {
        driver.F(3);
        if (isChanged) {
            driver.Key(GUI::KEYCODE_DOWN);
            remove();
        }
        // A point can be edited from here, too.
        driver.F(3);
        if (isChanged)
            enter(L"Northing", L"1000");
        EXPECT_EQ(goBack(), isChanged ? dropped : StringC()) << "of the point";
        EXPECT_EQ(goBack(), isChanged ? dropped : StringC()) << "of the line";
        // The removal happened on the page alone, so the stored line still has both corners.
        EXPECT_EQ(pointsOf(L"Line0001"), "AB");
    }
}

TEST_F(FeaturePageTest, LineFollowsItsPointsWhenTheyAreCorrected)
{
    // The list stands on the measurement, but the control point counts.
    filterPoints([](auto& stored) { stored.SetPointFilter(FilterChoicesC::PF_All); });
    // A now has a measurement at 0 besides its control point at 650.
    write([this] { addPoint(L"A", PointT::CLASS_MEASURED, grid(0, 0)); });
    driver.F(2);
    driver.F(1);
    driver.F(3);
    driver.F(6);
    add(L"A");
    add(L"B");
    driver.F(1);
    driver.F(3);
    EXPECT_EQ(rows(), "[B] A") << "begins on the page that was left";
    driver.F(3);
    enter(L"Northing", L"1000");
    driver.F(1);
    driver.F(6);
    driver.F(6);
    const auto lines = driver.Screen().lines;
    // B was moved to 1000 and the control point A is at 650, which makes 350. Taking the
    // measurement of A would give 1000.
    EXPECT_EQ(std::ranges::count(lines, L"350.000 m", &GUI::ScreenT::LineT::value), 1);
}

TEST_F(FeaturePageTest, OpenLineKeepsWhatHappensToItsPointsMeanwhile)
{
    driver.F(2);
    driver.F(1);
    driver.F(3);
    driver.F(6);
    for (const wchar_t* id : {L"A", L"B"})
        add(id);
    driver.F(1);
    driver.F(3);
    // Opens the list of points to add from. B is moved and A deleted there before C is chosen, all
    // while the page of the line is still open.
    driver.F(2);
    driver.Type(L"B");
    driver.F(3);
    enter(L"Northing", L"1000");
    driver.F(1);
    driver.Type(L"A");
    answer(4);
    driver.F(4);
    driver.Type(L"C");
    driver.F(1);
    EXPECT_EQ(rows(), "[C] B");
    driver.F(1);
    EXPECT_EQ(pointsOf(L"Line0001"), "BC");
    driver.F(3);
    driver.F(6);
    driver.F(6);
    const auto lines = driver.Screen().lines;
    EXPECT_EQ(std::ranges::count(lines, L"330.000 m", &GUI::ScreenT::LineT::value), 1) << "from 1000 to 670";
}

TEST_F(FeaturePageTest, APointPutInBehindOneThatIsDeletedMeanwhileKeepsItsPlace)
{
    write([this] {
        addPoint(L"D", PointT::CLASS_CONTROL, grid(700, 0));
        // E exists twice under one id, so deleting one of them leaves the other.
        addPoint(L"E", PointT::CLASS_MEASURED, grid(710, 0));
        addPoint(L"E", PointT::CLASS_CONTROL, grid(710, 0));
    });
    struct CaseT {
        std::vector<const wchar_t*> ids;
        const wchar_t* deleted;
        const char* left;
    };
    int count = 0;
    // D goes behind the marked point, which is then deleted. E survives through its second point
    // and stays in the line; B and A vanish, and D moves up in their place.
    for (const CaseT& each : {CaseT{{L"A", L"E", L"C"}, L"E", "AEDC"},
                              {{L"A", L"B", L"C"}, L"B", "ADC"},
                              {{L"A", L"C"}, L"A", "DC"}}) {
        driver.F(2);
        driver.F(1);
        driver.F(3);
        // The next one begins on the page that was left.
        if (count == 0)
            driver.F(6);
        for (const wchar_t* id : each.ids)
            add(id);
        driver.F(1);
        driver.F(3);
        driver.Key(GUI::KEYCODE_DOWN);
        // At the first point of a line D could also go before it.
        if (each.ids.size() == 2)
            answer(6);
        add(L"D");
        driver.F(2);
        driver.Type(each.deleted);
        answer(4);
        driver.F(4);
        // Leaves the list of points; F1 then stores the line with D in it.
        driver.Esc();
        driver.F(1);
        EXPECT_EQ(pointsOf(StringC().Format(L"Line%04d", ++count)), each.left);
    }
}

TEST_F(FeaturePageTest, RenamedLineKeepsTheRest)
{
    driver.F(2);
    driver.F(1);
    driver.F(3);
    enter(L"Line id", L"Kerb");
    driver.F(1);
    // Storing under the new id renames the line and makes no second one, and it stays open.
    EXPECT_EQ(rows(), "[Kerb]");
    EXPECT_EQ(countOpen(), 1);

    driver.F(2);
    enter(L"Line id", L"Kerb");
    unsigned long refused = 0;
    // An id that another line has is refused, and the message is noted.
    answer(1, &refused);
    driver.F(1);
    EXPECT_EQ(refused, MSG_NR_ALREADY_EXISTS);
}

TEST_F(FeaturePageTest, TypedPointJoinsTheOpenLine)
{
    driver.F(2);
    driver.F(1);
    // Three steps lead from the lines round to the list of points, where F2 makes a new point.
    driver.F(6);
    driver.F(6);
    driver.F(6);
    const auto typePoint = [this](const wchar_t* id) {
        driver.F(2);
        enter(L"Easting", L"1");
        enter(L"Northing", L"2");
        enter(L"Point id", id);
        driver.F(1);
    };
    typePoint(L"D");
    // A line with a single point is kept as a side from this point to itself, so the id comes
    // twice. The next point replaces the second one, as DJ below shows.
    EXPECT_EQ(pointsOf(L"Line0001"), "DD");
    EXPECT_EQ(driver.Screen().pageMessage, L"Stored: D, in Line0001");
    // M is in the job before it is typed. Its typed coordinates are stored, but the line does not
    // run to it.
    write([this] { addPoint(L"M", PointT::CLASS_MEASURED, grid(5, 5)); });
    typePoint(L"M");
    EXPECT_EQ(pointsOf(L"Line0001"), "DD") << "a point that exists is not drawn anew";
    open(new EditJobControllerC);
    driver.F(5);
    typePoint(L"J");
    EXPECT_EQ(pointsOf(L"Line0001"), "DJ") << "also from the page of the job";

    auto* const open = LinesAreasManagerC::Instance();
    ODM::DbFeatureRefC line;
    open->GetOpenLineFirst(line);
    // For a line opened by a code the message tells that the line runs to the point.
    open->NoteOpenedByCode(line);
    typePoint(L"K");
    EXPECT_EQ(driver.Screen().message, L"Line0001 runs to this point.");
    open->CloseAllLines();
    // Opens the line again on behalf of the automatic points. A point typed by the user then does
    // not belong to it: E is stored, and neither the line nor the message mentions it.
    open->WorkFor(LinesAreasManagerC::OPENER_AUTO_POINTS);
    open->OpenLine(line);
    open->ShowUser();
    typePoint(L"E");
    EXPECT_EQ(pointsOf(L"Line0001"), "DJK") << "what is being logged goes on without it";
    EXPECT_EQ(driver.Screen().pageMessage, L"");
}

}  // namespace

}  // namespace FWK
