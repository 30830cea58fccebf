/*
 * Exports a small job to a text file or a port through the pages a user sees, and checks the
 * report, the questions on the way and the bytes written. The fixture imports P1 and Q1 and writes
 * a format that lists only ids; a test then changes the job in a transaction, rewrites format
 * files or stores a model's settings before it opens the page. Handlers for boxes have to be
 * queued before the key that raises them, in the order in which the boxes appear. A file left by
 * an earlier export adds a question about replacing it, so later rounds need one more answer.
 * Settings held in GUI::ConfigC outlive a page and are put back by the tests that change them.
 */
#include "../../Framework/Test/InstrumentTest.h"

#include "Coding/FWK_CodeToStore.h"
#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_JobManagement.h"
#include "Jobs/FWK_LinesAreasManager.h"
#include "Jobs/FWK_NamedRecords.h"
#include "Points/FWK_AverageHelper.h"
#include "Points/FWK_PointsOfId.h"
#include "Transfer/FWK_ExportToJob.h"
#include "Transfer/FWK_ImportToJob.h"

#include <array>
#include <cstring>
#include <fstream>
#include <sstream>
#include <utility>

#include "BSS_Files.h"
#include "CCF_Configurator.h"
#include "CCF_Gateways.h"
#include "CCF_Items.h"
#include "CCF_Phones.h"
#include "CMN_Accessor.h"
#include "CPI_Results.h"
#include "GUI_Config.h"
#include "SIM_Devices.h"
#include "SIM_Memory.h"
#include "UTL_Files.h"

namespace FWK {

namespace {

using ModelT = ExportToJobModelC;

class ExportTest : public InstrumentTest {
protected:
    ExportTest()
    {
        ODM::DbDatabaseInfoC info;
        JobManagementControllerC::CreateDefaultJob(&info, AppSystemInfoC::MEM_Card);
        UTL::RefPtrC<ImportToJobModelC> import(new ImportToJobModelC);
        import->SetDbFileName(info.GetDatabaseName());
        import->SetToJobDevice(AppSystemInfoC::MEM_Card);
        import->SetDataFileName("IN.TXT");
        // The columns are id, east, north and height, so P1 lies at east 100 and has height 3. The
        // stream is a temporary and is closed before the import reads the file.
        std::ofstream(UTL::HostPath(DataFilesComboBoxCtrlC::GetPath(DEV_PCCard, IDT_ASCII)) + "/IN.TXT")
            << "P1,100,200,3\nQ1,110,210,4\n";
        unsigned long imported = 0;
        unsigned long skipped = 0;
        ImportToJobFun::ImportDataFileToJob(*import, imported, skipped);
        EXPECT_EQ(imported, 2u);

        const std::string formats = FormatFilesComboBoxCtrlC().GetFileModel().GetPath();
        BSS::HAL::PathMapC::makeDir(formats);
        // One line with the bare id for each point makes the order and choice of points readable
        // from the file, such as "P1\nQ1\n".
        std::ofstream(UTL::HostPath(formats + "IDS.frt")) << "[point]\n{id}\n";
    }

    // Gives the whole content of a file in the card's data folder. A file that cannot be opened
    // yields an empty string, so a missing file and an empty one look alike here.
    static std::string text(const std::string& name)
    {
        std::ostringstream text;
        text << std::ifstream(UTL::HostPath("\\card\\Data") + "/" + name).rdbuf();
        return text.str();
    }
};

}  // namespace

TEST_F(ExportTest, PointsThatPassTheFilter)
{
    UTL::RefPtrC<ModelT> model(new ModelT);
    const auto* job = JobManagementControllerC::GetDatabase(JM_Measurement, false);
    DMPointFilterSettingC filter = model->GetPointFilter(job);
    // P* lets P1 pass and holds Q1 back, which gives the count of 1 in the report.
    filter.SetPointFilter(FilterChoicesC::PF_IdWildcard);
    filter.SetPointIdWildcard("P*");
    model->SetPointFilter(filter, job);
    // The page is not handed this model. The filter reaches it through the stored configuration,
    // so storing has to come before opening.
    EXPECT_TRUE(model->StoreConfig());

    open(new ExportToJobControllerC);
    StringC report;
    // The text is taken inside the handler because the box is gone once F4 has answered it. F4
    // also leaves the page open, so the next F1 exports again.
    driver.AtModal([&] {
        report = driver.Screen().box->text;
        driver.F(4);
    });
    driver.F(1);
    EXPECT_EQ(report, L"A filter is on: points may be missing. Points exported: 1. Export more?");
    EXPECT_EQ(text("Default.txt"), "P1\n");

    // Nobody's file is replaced without a question.
    unsigned long message = 0;
    std::ofstream(UTL::HostPath("\\card\\Data") + "/Default.txt") << "mine";
    // F6 refuses the replacement, and the content "mine" has to survive.
    answer(6, &message);
    driver.F(1);
    EXPECT_EQ(message, MSG_REPLACE);
    EXPECT_EQ(text("Default.txt"), "mine");

    // With hardly any space on the card the replacement is accepted first and the lack of space is
    // reported after it. The old file must not have been emptied in between.
    instrument.memory().setSpace(BSS::HAL::MEM_CARD, 1);
    answer(4);
    answer(1, &message);
    driver.F(1);
    EXPECT_EQ(message, MSG_EXPORT_NO_SPACE);
    EXPECT_EQ(text("Default.txt"), "mine");
}

TEST_F(ExportTest, FilterIsChosenAndTheFileReadFromThePage)
{
    open(new ExportToJobControllerC);
    driver.F(4);
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Enter();
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Enter();
    driver.Key(GUI::KEYCODE_DOWN);
    // The label proves that the keys above have picked the wildcard filter; otherwise the pattern
    // typed next would land in another field.
    EXPECT_EQ(driver.Screen().lines.back().label, L"Id with * and ?");
    driver.Type("Q*");
    driver.F(1);
    // F4 keeps the page open after the report, so that F3 can show the file just written.
    answer(4);
    driver.F(1);
    EXPECT_EQ(text("Default.txt"), "Q1\n");
    driver.F(3);
    EXPECT_EQ(driver.Screen().title, L"File Default.txt");
}

TEST_F(ExportTest, CoordinatesAreAsFineAsOnTheScreenAndNeverCoarserThanMillimetres)
{
    std::ofstream(UTL::HostPath(FormatFilesComboBoxCtrlC().GetFileModel().GetPath()) + "/IDS.frt")
        << "[point]\n{id} {east} {height:.1}\n";
    // With 0 decimals on the screen east still gets three, 100.000, while with 4 it follows the
    // screen, 100.0000. The height stays at 3.0 in both rounds because the format fixes its digits
    // itself.
    for (const auto& [decimals, line] : {std::pair(0, "P1 100.000 3.0\n"), {4, "P1 100.0000 3.0\n"}}) {
        GUI::ConfigC::Instance()->SetDecimalPlacesDistance(static_cast<unsigned char>(decimals));
        auto* const page = open(new ExportToJobControllerC);
        // In the second round the file exists already, so the question about replacing it and the
        // report each take an F4.
        answer(4);
        answer(4);
        driver.F(1);
        // The file goes on with Q1, so just as many characters are compared as the expected line
        // of P1 has.
        EXPECT_EQ(text("Default.txt").substr(0, std::strlen(line)), line);
        page->Close(EC_KEY_QUIT);
    }
    // The configuration is shared, and other tests count on three decimals.
    GUI::ConfigC::Instance()->SetDecimalPlacesDistance(3);
}

TEST_F(ExportTest, TheReportTellsWhatTheFileDoesNotSay)
{
    // Declared outside the transaction because enter refers to the same code in later
    // transactions.
    ODM::DbCodeDescriptorRefC tree;
    TransactionManagerC::Write([&] {
        auto* const job = JobManagementControllerC::GetDatabase(JM_Measurement, false);
        ODM::DbFeatureC* const line = ODM::DbFeatureC::CreateFeature(job);
        line->SetFeatureType(ODM::DbFeatureC::FT_Ordinary);
        line->SetGeometry(GMP::RefCountPtrC<GMP::Polyline2DC>(new GMP::Polyline2DC).get());
        SDI::PositionC place({3, 1, 1}, {200, 100, 45});
        // P1 takes the place before its class becomes navigated and Q1 takes it after that, so of
        // the two only Q1 counts as not fixed.
        for (const wchar_t* id : {L"P1", L"Q1"}) {
            const auto point = DBCommonFunctionsC::GetMain(id, job);
            point->SetPosition(place);
            place.SetCoordinateClass(SDI::PositionC::CLASS_NAVIGATED);
            LinesAreasManagerC::AddPointToLine(point, line, job, false);
        }
        place.SetCoordinateClass(SDI::PositionC::CLASS_MEASURED);
        place.SetCoordinateSubClass(SDI::PositionC::SUBCLASS_GNSS_FLOAT);
        // Two float measurements under one name give one exported point, a mean that is not fixed
        // either. This is the "1 more" beside Q1, and with P1 and Q1 it makes the 3 points of the
        // report.
        for (int i = 0; i < 2; ++i) {
            const auto point = ODM::DbTechnicalPointC::CreateTechnicalPoint(job);
            point->SetAbstractPoint(NamedPoint(job, L"Twice"));
            point->SetPosition(place);
        }
        AverageHelperC::UpdateAverageOf(L"Twice", job);
        tree = ODM::DbCodeDescriptorC::CreateCodeDescriptor(job);
        tree->SetCodeId(L"TREE");
        tree->SetIntendedUse(ODM::DbCodeDescriptorC::IUK_PointCode);
        auto* const girth = ODM::DbCodeAttributeDescriptorC::CreateCodeAttributeDescriptor(job);
        girth->SetCodeDescriptor(tree);
        girth->SetAttrDescrName(L"Girth");
        girth->SetValueType(ODM::DbVariantC::VT_WString);
    });
    // Replaces the code of P1 by TREE with the given girth. An empty variant leaves the code there
    // without a value.
    const auto enter = [&](const ODM::DbVariantC& girth) {
        TransactionManagerC::Write([&] {
            auto* const job = JobManagementControllerC::GetDatabase(JM_Measurement, false);
            StoreCode({tree, {girth}, CodeToStoreT::CF_Replace}, DBCommonFunctionsC::GetMain(L"P1", job), 1);
        });
    };
    enter({ODM::DbVariantC::VT_WString, StringC(L"1.20")});
    GUI::ConfigC::Instance()->SetUnitDistance(GUI::ConfigC::UD_USFoot);
    const std::string formats = UTL::HostPath(FormatFilesComboBoxCtrlC().GetFileModel().GetPath());
    bool exists = false;
    // The first round lacks both code values and lines and has no TABLE.frt to recommend. The
    // second and third each lack one of them, and TABLE.frt is named. The fourth has both and
    // nothing is told, after which the girth is emptied; so the fifth stays silent although its
    // format has no place for attributes.
    for (const auto& [lines, told] :
         {std::pair("", L"IDS.frt writes no values of codes. IDS.frt writes no lines. "),
          {"{attribute *}\n", L"IDS.frt writes no lines. TABLE.frt does. "},
          {"[line]\n{id}\n", L"IDS.frt writes no values of codes. TABLE.frt does. "},
          {"{attribute *}\n[line]\n{id}\n", L""},
          {"[line]\n{id}\n", L""}}) {
        std::ofstream(formats + "/IDS.frt") << "[point]\n{id} {height}\n" << lines;
        auto* const page = open(new ExportToJobControllerC);
        StringC report;
        const auto read = [&] {
            report = driver.Screen().box->text;
            driver.F(4);
        };
        // exchange gives the old value and sets the flag: false in the first round, when there is
        // no file yet, and true from then on.
        if (std::exchange(exists, true))
            answer(4);
        // Queued after the answer above, since the report comes after the question about
        // replacing.
        driver.AtModal(read);
        driver.F(1);
        EXPECT_EQ(report, StringC(L"Heights: Ellipsoidal. Unit: US foot. ") + told +
                              L"Q1 and 1 more: not fixed. Points exported: 3. Export more?");
        page->Close(EC_KEY_QUIT);
        // Written at the end of the round, so the first round still runs without an alternative
        // format. Its bare [line] section is enough to be recommended both for lines and for code
        // values.
        std::ofstream(formats + "/TABLE.frt") << "[line]\n";
        // From now on the girth is left empty.
        if (!*told)
            enter({});
    }
    // The unit is shared state as well and would otherwise turn up in the reports of other tests.
    GUI::ConfigC::Instance()->SetUnitDistance(GUI::ConfigC::UD_Metre);
}

TEST_F(ExportTest, AreasThatCrossThemselvesAreToldOfWhereTheirSizeIsWritten)
{
    TransactionManagerC::Write([] {
        // The side from (20, 0) to (0, 8) and the closing side from (10, 8) back to (0, 0) cross
        // near (6.7, 5.3). The two halves count against each other, so the size comes out as (160
        // - 80) / 2 = 40. The lawn takes only the first three corners, a triangle of 20 * 8 / 2 =
        // 80. The closing side is not added to the outline in either case.
        constexpr std::pair<double, double> CORNERS[] = {{0, 0}, {20, 0}, {0, 8}, {10, 8}};
        for (const wchar_t* id : {L"House", L"Shed", L"Barn", L"Lawn"}) {
            const GMP::RefCountPtrC<GMP::Area2DC> outline(new GMP::Area2DC);
            // The lawn ends before its outline can cross itself.
            for (size_t i = 1; i < std::size(CORNERS) - (*id == L'L'); ++i) {
                const GMP::RefCountPtrC<GMP::LineC> side(new GMP::LineC);
                side->Create({CORNERS[i - 1].first, CORNERS[i - 1].second},
                             {CORNERS[i].first, CORNERS[i].second});
                outline->AddSegment(side.get());
            }
            auto* const area =
                ODM::DbFeatureC::CreateFeature(JobManagementControllerC::GetDatabase(JM_Measurement, false));
            area->SetFeatureId(id);
            area->SetFeatureType(ODM::DbFeatureC::FT_Ordinary);
            area->SetGeometry(outline.get());
        }
    });
    const std::string formats = UTL::HostPath(FormatFilesComboBoxCtrlC().GetFileModel().GetPath());
    // A bare [area] section makes JOB.frt the format that can be recommended for areas with their
    // size.
    std::ofstream(formats + "/JOB.frt") << "[area]\n";
    bool exists = false;
    const StringC crosses = L"House and 2 more: outline crosses itself, size may be wrong. ";
    // Ids alone still bring the warning about crossing outlines. A format without areas brings the
    // hint at JOB.frt instead. TABLE.frt with ids gets both the warning and a hint about sizes,
    // and once size and remark are written only the warning is left.
    for (const auto& [format, written, told] :
         {std::tuple("IDS.frt", "[area]\n{id}\n", crosses),
          {"IDS.frt", "", L"IDS.frt writes no areas. JOB.frt does, with their size. "},
          {"TABLE.frt", "[area]\n{id}\n",
           crosses + L"TABLE.frt writes no sizes of areas and no lengths. JOB.frt does. "},
          {"TABLE.frt", "[area]\n{id} {area:.0} {remark}\n", crosses}}) {
        std::ofstream(formats + "/" + format) << "[point]\n{id}\n" << written;
        UTL::RefPtrC<ModelT> model(new ModelT);
        model->SetFormatFileName(format);
        // The page takes the format from the stored settings, so the name must be stored before
        // the page opens.
        EXPECT_TRUE(model->StoreConfig());
        auto* const page = open(new ExportToJobControllerC);
        StringC report;
        if (std::exchange(exists, true))
            answer(4);
        driver.AtModal([&] {
            report = driver.Screen().box->text;
            driver.F(4);
        });
        driver.F(1);
        EXPECT_EQ(report, told + L"Points exported: 2. Export more?");
        page->Close(EC_KEY_QUIT);
    }
    const std::string remark = "(outline crosses itself, size may be wrong)\n";
    // The file of the last round lists the areas by id, not in the order in which they were
    // created. The lawn has the same columns but an empty remark, which leaves a blank before its
    // line break.
    EXPECT_EQ(text("Default.txt"),
              "P1\nQ1\nBarn 40 " + remark + "House 40 " + remark + "Lawn 80 \nShed 40 " + remark);
}

TEST_F(ExportTest, ALineSaysWhetherACornerWasNotFixed)
{
    using enum SDI::PositionC::CoordinateClassEnumT;
    using enum SDI::PositionC::CoordinateSubClassEnumT;
    using MeasuredT =
        std::vector<std::pair<SDI::PositionC::CoordinateClassEnumT, SDI::PositionC::CoordinateSubClassEnumT>>;
    const std::string none, notFixed = "(corners not fixed, figures may be wrong)",
                            planned = "(corners at control points, not as measured)";
    std::string expected;
    // Each case is a line from a point of its own to P1, so the remark depends on how that point
    // was measured. A float or navigated corner is not fixed; one fixed measurement in the mean
    // (H), or a control point over a navigated place (F), lifts that. A control point away from
    // its fixed measurement (I) gives the remark on control points.
    for (const auto& [id, corner, remark] :
         {std::tuple("A typed", MeasuredT{{CLASS_CONTROL, SUBCLASS_FULL}}, none),
          {"B total station", {{CLASS_MEASURED, SUBCLASS_TPS}}, none},
          {"C fixed", {{CLASS_MEASURED, SUBCLASS_GNSS_FIXED}}, none},
          {"D float", {{CLASS_MEASURED, SUBCLASS_GNSS_FLOAT}}, notFixed},
          {"E navigated", {{CLASS_NAVIGATED, SUBCLASS_NONE}}, notFixed},
          {"F control", {{CLASS_NAVIGATED, SUBCLASS_NONE}, {CLASS_CONTROL, SUBCLASS_FULL}}, none},
          {"G mean",
           {{CLASS_MEASURED, SUBCLASS_GNSS_FLOAT}, {CLASS_MEASURED, SUBCLASS_GNSS_FLOAT}},
           notFixed},
          {"H mean", {{CLASS_MEASURED, SUBCLASS_GNSS_FIXED}, {CLASS_MEASURED, SUBCLASS_GNSS_FLOAT}}, none},
          {"I planned", {{CLASS_MEASURED, SUBCLASS_GNSS_FIXED}, {CLASS_CONTROL, SUBCLASS_NONE}}, planned},
          {"J not comparable",
           {{CLASS_MEASURED, SUBCLASS_GNSS_FIXED}, {CLASS_CONTROL, SUBCLASS_NONE}},
           none}}) {
        TransactionManagerC::Write([&] {
            auto* const job = JobManagementControllerC::GetDatabase(JM_Measurement, false);
            for (const auto& [coordinateClass, kind] : corner) {
                SDI::PositionC place({3, 1, 1}, {kind == SUBCLASS_NONE ? 201. : 200., 100, 45});
                // The measurement of J is geodetic and its control point is a grid position, and
                // the two cannot be compared here. Hence no remark about a distance is expected.
                if (*id == 'J' && coordinateClass == CLASS_MEASURED)
                    place = {{2, 0, 1}, {0.87, 0.25, 300}};
                place.SetCoordinateClass(coordinateClass);
                place.SetCoordinateSubClass(kind);
                auto* const point = ODM::DbTechnicalPointC::CreateTechnicalPoint(job);
                point->SetAbstractPoint(NamedPoint(job, id));
                point->SetPosition(place);
            }
            // The mean is worked out once the measurements of the id are there, and before the
            // line takes the main point as its corner.
            AverageHelperC::UpdateAverageOf(id, job);
            auto* const line = ODM::DbFeatureC::CreateFeature(job);
            line->SetFeatureId(id);
            line->SetFeatureType(ODM::DbFeatureC::FT_Ordinary);
            line->SetGeometry(GMP::RefCountPtrC<GMP::Polyline2DC>(new GMP::Polyline2DC).get());
            for (const StringC& end : {StringC(id), StringC(L"P1")})
                LinesAreasManagerC::AddPointToLine(DBCommonFunctionsC::GetMain(end, job), line, job, false);
        });
        // The ids begin with A to J, so the order of this loop is also the order of the lines in
        // the file.
        expected += std::string(id) + ": " + remark + "\n";
    }
    std::ofstream(UTL::HostPath(FormatFilesComboBoxCtrlC().GetFileModel().GetPath()) + "/IDS.frt")
        << "[line]\n{id}: {remark}\n";
    open(new ExportToJobControllerC);
    answer(6);
    answer(4);
    driver.F(1);
    EXPECT_EQ(text("Default.txt"), expected);
}

TEST_F(ExportTest, AnAreaDrawnTwiceIsToldOf)
{
    TransactionManagerC::Write([] {
        auto* const job = JobManagementControllerC::GetDatabase(JM_Measurement, false);
        std::vector<ODM::DbTechnicalPointRefC> corners;
        // The offsets of ten metres keep the triangle away from the origin.
        for (const auto& [id, north, east] : {std::tuple(L"A", 0, 0), {L"B", 10, 0}, {L"C", 0, 10}}) {
            corners.push_back(ODM::DbTechnicalPointC::CreateTechnicalPoint(job));
            corners.back()->SetAbstractPoint(NamedPoint(job, id));
            corners.back()->SetPosition({{3, 1, 1}, {north + 10., east + 10., 5}});
        }
        for (const wchar_t* const id : {L"Lawn", L"Checked"}) {
            auto* const area = ODM::DbFeatureC::CreateFeature(job);
            area->SetFeatureId(id);
            area->SetFeatureType(ODM::DbFeatureC::FT_Ordinary);
            area->SetGeometry(GMP::RefCountPtrC<GMP::GeometryC>(new GMP::Area2DC).get());
            for (const auto& corner : corners)
                LinesAreasManagerC::AddPointToArea(corner, area, job, false);
            // The first area runs A, B, C and the second B, C, A. The comparison therefore has to
            // find equal corners whatever corner an outline starts with.
            std::ranges::rotate(corners, corners.begin() + 1);
        }
    });
    std::ofstream(UTL::HostPath(FormatFilesComboBoxCtrlC().GetFileModel().GetPath()) + "/IDS.frt")
        << "[area]\n{id}\n";
    auto* const page = open(new ExportToJobControllerC);
    StringC report;
    driver.AtModal([&] {
        report = driver.Screen().box->text;
        driver.F(4);
    });
    driver.F(1);
    // Position 0 means that the report begins with this sentence; what follows is not checked
    // here.
    EXPECT_EQ(report.Find(L"Checked: same corners as another area. "), 0) << report.ToNarrow();
    page->Close(EC_KEY_QUIT);
}

TEST_F(ExportTest, WrongGridCoordinatesAreToldOfWhereTheyAreWritten)
{
    const CVT::EllipsoidC ellipsoid;
    CVT::UtmPrjParamC leftAsItWas;
    // UTM zone 1 lies beside the 180th meridian. The point measured below has a longitude of 0.2
    // rad, about 11.5 degrees east, so its grid coordinates in this zone are useless.
    leftAsItWas.SetZoneNumber(1);
    const CVT::ProjectionC zone(L"Zone1", leftAsItWas);
    CVT::TransformationSetC system;
    system.SetReferenceEllipsoid(&ellipsoid);
    system.SetProjection(&zone);
    CVT::ActiveCoordSysC::SetActiveCoordinateSystem(system);
    TransactionManagerC::Write([] {
        auto* const job = JobManagementControllerC::GetDatabase(JM_Measurement, false);
        SDI::PositionC place({2, 0, 1}, {0.8, 0.2, 300});
        place.SetCoordinateClass(SDI::PositionC::CLASS_MEASURED);
        auto* const measured = ODM::DbTechnicalPointC::CreateTechnicalPoint(job);
        measured->SetAbstractPoint(NamedPoint(job, L"M"));
        measured->SetPosition(place);
    });
    bool exists = false;
    // The warning belongs to formats that write grid coordinates. A date is right whatever the
    // projection, so the second round has to stay silent.
    for (const auto& [written, isTold] : {std::pair("{east}", true), {"{date}", false}}) {
        std::ofstream(UTL::HostPath(FormatFilesComboBoxCtrlC().GetFileModel().GetPath()) + "/IDS.frt")
            << "[point]\n{id} " << written << "\n";
        auto* const page = open(new ExportToJobControllerC);
        StringC report;
        if (std::exchange(exists, true))
            answer(4);
        // The points of the file lie in no zone.
        if (isTold)
            answer(1);
        driver.AtModal([&] {
            report = driver.Screen().box->text;
            driver.F(4);
        });
        driver.F(1);
        // Find gives a negative number for text that is missing, so the comparison with zero turns
        // it into a yes or no that can be held against isTold.
        EXPECT_EQ(report.Find(L" is for another place: wrong coordinates.") >= 0, isTold)
            << report.ToNarrow();
        page->Close(EC_KEY_QUIT);
    }
}

TEST_F(ExportTest, StationsWithoutASetupAreToldOfWhereTheirPointsMeet)
{
    auto* const job = JobManagementControllerC::GetDatabase(JM_Measurement, false);
    ODM::DbOptoInstrumentSetupRefC setups[3];
    std::vector<ODM::DbTechnicalPointRefC> points;
    TransactionManagerC::Write([&] {
        // Makes a named point at one common place and returns a reference to it. The place does
        // not matter to these tests, only the station a point was measured from.
        const auto measure = [&](const StringC& id) {
            auto* const point = ODM::DbTechnicalPointC::CreateTechnicalPoint(job);
            point->SetAbstractPoint(NamedPoint(job, id));
            point->SetPosition({{3, 1, 1}, {100, 200, 5}});
            return ODM::DbTechnicalPointRefC(point);
        };
        // Each round builds one station: a setup on the point STN1, STN2 or STN3, a survey that
        // uses it, and one tree measured by that survey. So points[0] to points[2] belong to the
        // stations in that order, and none of the setups has a method yet.
        for (int i = 0; i < 3; ++i) {
            setups[i] = ODM::DbOptoInstrumentSetupC::CreateOptoInstrumentSetup(job);
            setups[i]->SetStationTechPoint(measure(StringC().Format(L"STN%d", i + 1)));
            const auto survey = ODM::DbApplicationC::CreateApplication(job, L"Survey", 0, 0);
            survey->SetInstrumentSetup(setups[i]);
            points.push_back(measure(StringC().Format(L"Tree%d", i + 1)));
            points.back()->SetCreatorApplication(survey);
        }
    });
    // Exports with the given fields and returns the warnings alone, cut off before the count of
    // points. The flag exists lives in the closure, which is why the lambda is mutable, and from
    // the second call on it answers the question about replacing. F6 ends the page, so each call
    // opens a new one.
    auto told = [&, exists = false](const char* written) mutable {
        std::ofstream(UTL::HostPath(FormatFilesComboBoxCtrlC().GetFileModel().GetPath()) + "/IDS.frt")
            << "[point]\n{id} " << written << "\n";
        if (std::exchange(exists, true))
            answer(4);
        StringC report;
        driver.AtModal([&] {
            report = driver.Screen().box->text;
            driver.F(6);
        });
        open(new ExportToJobControllerC);
        driver.F(1);
        return report.Left(report.Find(L"Points exported"));
    };
    const StringC misfit = L": without a setup, places and heights do not fit other stations. ";
    // The first station can stand for itself. The two others do not fit it, which gives STN2 and 1
    // more, that is STN3.
    EXPECT_EQ(told("{east}"), L"STN2 and 1 more" + misfit);
    // Codes do not depend on where a station stood, so there is nothing to tell.
    EXPECT_EQ(told("{code}"), L"");
    ODM::DbFeatureRefC line;
    TransactionManagerC::Write([&] {
        line = ODM::DbFeatureC::CreateFeature(job);
        line->SetFeatureType(ODM::DbFeatureC::FT_Ordinary);
        line->SetGeometry(GMP::RefCountPtrC<GMP::Polyline2DC>(new GMP::Polyline2DC).get());
        // One corner comes from STN1 and the other from STN2, which makes the line itself
        // doubtful.
        for (const auto& point : {points[0], points[1]})
            LinesAreasManagerC::AddPointToLine(point, line, job, false);
    });
    // The report is not needed here; the remarks in the written file are checked instead.
    told("\n[line]\n{remark}\n[setup]\n{station}{remark}");
    EXPECT_NE(text("Default.txt").find("\nSTN1\nSTN2(places and heights do not fit other stations)\n"),
              std::string::npos);
    EXPECT_NE(text("Default.txt").find("\n(from stations that do not fit each other)"), std::string::npos);
    TransactionManagerC::Write([&] {
        // The line goes first, so that the next reports speak of the stations alone.
        line.DeleteObject();
        SDI::OptoSetupDataC ofProgram;
        ofProgram.SetSetupMethod(SDI::OptoSetupDataC::SetupMethodT{1});
        // Once its setup has a method STN2 is no longer told of, and STN3 is left.
        setups[1]->SetOptoSetupData(ofProgram);
    });
    EXPECT_EQ(told("{east}"), L"STN3" + misfit);
    TransactionManagerC::Write([&] { points[2].DeleteObject(); });
    EXPECT_EQ(told("{east}"), L"") << "nothing is left of the last station";
}

TEST_F(ExportTest, WhatWasMeasuredBehindAControlPointIsExportedWhenTheUserWants)
{
    std::ofstream(UTL::HostPath(FormatFilesComboBoxCtrlC().GetFileModel().GetPath()) + "/IDS.frt")
        << "[point]\n{id} {east:.0}\n";
    auto* const job = JobManagementControllerC::GetDatabase(JM_Measurement, false);
    // Adds a measurement under the name of an existing point, so the control point and the
    // measured place stand side by side. The position comes by value, and setting its class here
    // does not touch the caller's.
    const auto measure = [&](const wchar_t* id, SDI::PositionC place) {
        TransactionManagerC::Write([&] {
            place.SetCoordinateClass(SDI::PositionC::CLASS_MEASURED);
            auto* const measured = ODM::DbTechnicalPointC::CreateTechnicalPoint(job);
            measured->SetAbstractPoint(DBCommonFunctionsC::GetMain(id, job)->GetAbstractPoint());
            measured->SetPosition(place);
        });
    };
    // Returns the report of one export and leaves the page with F6. Answers to earlier boxes have
    // to be queued by the caller beforehand.
    const auto exported = [this] {
        StringC report;
        driver.AtModal([&] {
            report = driver.Screen().box->text;
            driver.F(6);
        });
        open(new ExportToJobControllerC);
        driver.F(1);
        return report;
    };
    // Neither a control point that was only checked counts, nor one in a system that the job cannot compare.
    const SDI::PositionC place = DBCommonFunctionsC::GetMain(L"Q1", job)->GetPosition();
    measure(L"P1", DBCommonFunctionsC::GetMain(L"P1", job)->GetPosition());
    measure(L"Q1", SDI::PositionC({2, 0, 1}, {0.87, 0.25, 300}));
    EXPECT_EQ(exported(), L"Points exported: 2. Export more?");

    // A few centimetres count where the measurement is more exact.
    const auto measureAway = [&](double way, SDI::PositionC::CoordinateSubClassEnumT kind) {
        // Moves the measurement of Q1 that measure has made, along the second ordinate, which is
        // east. A way of 2 takes it from 110 to 112, the figure expected in the file later on.
        TransactionManagerC::Write([&] {
            SDI::PositionC moved = place;
            moved.SetCoords({place.GetOrd1(), place.GetOrd2() + way, place.GetOrd3()});
            moved.SetCoordinateClass(SDI::PositionC::CLASS_MEASURED);
            moved.SetCoordinateSubClass(kind);
            PointsOfIdC(L"Q1", job).Get(SDI::PositionC::CLASS_MEASURED)->SetPosition(moved);
        });
    };
    // Parts shared by the reports below: what was done, how to get the measured places instead,
    // and the count.
    const StringC asControl = L"exported as control point, not as measured. ",
                  way =
                      L"FILTER by Class, with Control No, gives what was measured; lines and areas keep the "
                      L"control points. ",
                  count = L"Points exported: 2. Export more?";
    // Two centimetres are told of, but no question comes up: the one F4 queued here is for
    // replacing the file.
    measureAway(0.02, SDI::PositionC::SUBCLASS_GNSS_FIXED);
    answer(4);
    EXPECT_EQ(exported(), L"Q1 (0.020 m): " + asControl + way + count) << "only checked";
    // Two metres from a float solution do not raise the question either, as the control point may
    // well be the better one.
    measureAway(2, SDI::PositionC::SUBCLASS_GNSS_FLOAT);
    answer(4);
    EXPECT_EQ(exported(), L"Q1 (2.000 m): " + asControl + way + count) << "metres are no better";
    measureAway(2, SDI::PositionC::SUBCLASS_GNSS_FIXED);
    ODM::DbApplicationRefC survey;
    // Even a fixed place two metres away is not offered as long as its survey has a setup without
    // a method.
    TransactionManagerC::Write([&] {
        survey = ODM::DbApplicationC::CreateApplication(job, L"Survey", 0, 0);
        survey->SetInstrumentSetup(ODM::DbOptoInstrumentSetupC::CreateOptoInstrumentSetup(job));
        PointsOfIdC(L"Q1", job).Get(SDI::PositionC::CLASS_MEASURED)->SetCreatorApplication(survey);
    });
    answer(4);
    EXPECT_EQ(exported(), L"Q1 (2.000 m): " + asControl + way + count) << "a station without a setup";
    TransactionManagerC::Write([&] {
        // Without the station the fixed measurement of Q1 counts again, so from now on the
        // question is asked.
        survey->SetInstrumentSetup({});
        // P1 loses its only measurement, so it can be told of as not measured when the others move
        // to their measured places.
        PointsOfIdC(L"P1", job)
            .Get(SDI::PositionC::CLASS_MEASURED)
            ->ModifyStatus(ODM::DbTechnicalPointC::ST_Deleted, 0);
    });
    // F4 takes the measured place, 112 for Q1, and the report warns that P1 stays at the old one.
    // F6 keeps the control point at 110, and the report says so without the hint at the filter.
    // The order of the points changes with the choice, too.
    for (const auto& [key, told, points] :
         {std::tuple(4, StringC(L"P1: not measured, at the old place. "), "Q1 112\nP1 100\n"),
          {6, L"Q1 (2.000 m): " + asControl, "P1 100\nQ1 110\n"}}) {
        // This answers the question about replacing. The handler below takes the question about
        // the places, and the one in exported takes the report.
        answer(4);
        StringC question;
        driver.AtModal([&, key = key] {
            question = driver.Screen().box->text;
            driver.F(key);
        });
        EXPECT_EQ(exported(), told + count);
        EXPECT_EQ(question, L"Q1 (2.000 m): measured at another place than the control point. Export the "
                            L"measured places?");
        EXPECT_EQ(text("Default.txt"), points);
    }

    TransactionManagerC::Write([&] {
        // P1 becomes the back sight of a setup, which counts as measured, so the warning about the
        // old place has to vanish.
        ODM::DbOptoInstrumentSetupC::CreateOptoInstrumentSetup(job)->SetBackSideTechPoint(
            DBCommonFunctionsC::GetMain(L"P1", job));
    });
    answer(4);
    // The second F4 chooses the measured places, which are still offered for Q1.
    answer(4);
    EXPECT_EQ(exported(), count) << "the total station has aimed at it";
    // P1 needs a measurement again, or the filter on measured classes further down would pass Q1
    // alone.
    measure(L"P1", DBCommonFunctionsC::GetMain(L"P1", job)->GetPosition());

    // ESC leads back to the page, and nothing is written.
    std::ofstream(UTL::HostPath("\\card\\Data") + "/Default.txt") << "mine";
    auto* const page = open(new ExportToJobControllerC);
    answer(4);
    // The first box is already answered with F4, so ESC meets the question about the places, after
    // the replacement was agreed to. Even then the old content has to stay.
    driver.AtModal([this] { driver.Key(GUI::KEYCODE_ESC); });
    driver.F(1);
    EXPECT_EQ(text("Default.txt"), "mine");
    page->Close(EC_KEY_QUIT);

    // Where the filter does not pass the measured place, there is no choice: the point would be missing.
    UTL::RefPtrC<ModelT> model(new ModelT);
    DMPointFilterSettingC filter = model->GetPointFilter(job);
    filter.SetPointFilter(FilterChoicesC::PF_CoordinateClass);
    // With control points alone passing, the question is left out and the report falls back to the
    // note about Q1.
    filter.SetCoordinateClass(DBCommonFunctionsC::MapCC2CCF(SDI::PositionC::CLASS_CONTROL));
    model->SetPointFilter(filter, job);
    EXPECT_TRUE(model->StoreConfig());
    answer(4);
    EXPECT_EQ(exported(), L"A filter is on: points may be missing. Q1 (2.000 m): " + asControl + way + count);
    // Taking the control bit out of the mask of classes turns the filter round: measured places
    // pass, so Q1 is written at 112 without a question.
    filter.SetCoordinateClass(DMPointFilterSettingC::ALL_CLASSES &
                              ~DBCommonFunctionsC::MapCC2CCF(SDI::PositionC::CLASS_CONTROL));
    model->SetPointFilter(filter, job);
    EXPECT_TRUE(model->StoreConfig());
    answer(4);
    EXPECT_EQ(exported(), L"A filter is on: points may be missing. Points exported: 2. Export more?");
    EXPECT_EQ(text("Default.txt"), "Q1 112\nP1 100\n");

    // Lines and areas run through the control points, whatever the filter passes.
    TransactionManagerC::Write([&] {
        for (const auto& [line, end] : {std::pair(L"Fence", L"Q1"), {L"Kerb", L"New"}}) {
            // New does not exist yet and is made here, at the place of Q1's control point. It has
            // no measurement that differs, so Kerb is not told of and Fence is.
            if (DBCommonFunctionsC::GetMain(end, job).IsNull()) {
                auto* const point = ODM::DbTechnicalPointC::CreateTechnicalPoint(job);
                point->SetAbstractPoint(NamedPoint(job, end));
                point->SetPosition(place);
            }
            auto* const feature = ODM::DbFeatureC::CreateFeature(job);
            feature->SetFeatureId(line);
            feature->SetFeatureType(ODM::DbFeatureC::FT_Ordinary);
            feature->SetGeometry(GMP::RefCountPtrC<GMP::Polyline2DC>(new GMP::Polyline2DC).get());
            for (const wchar_t* const id : {L"P1", end})
                LinesAreasManagerC::AddPointToLine(DBCommonFunctionsC::GetMain(id, job), feature, job, false);
        }
    });
    std::ofstream(UTL::HostPath(FormatFilesComboBoxCtrlC().GetFileModel().GetPath()) + "/IDS.frt")
        << "[point]\n{id}\n[line]\n[vertex]\n{id} {east:.0}\n";
    // F4 replaces the file. No question about the places follows, since the filter already passes
    // the measured ones.
    answer(4);
    EXPECT_EQ(exported(),
              L"A filter is on: points may be missing. Fence: corners at control points, not as measured. "
              L"Points exported: 2. Export more?");
}

TEST_F(ExportTest, HeightsMeasuredAtListedPointsWithoutOneAreCounted)
{
    std::ofstream(UTL::HostPath(FormatFilesComboBoxCtrlC().GetFileModel().GetPath()) + "/IDS.frt")
        << "[point]\n{id} {height}\n";
    auto* const job = JobManagementControllerC::GetDatabase(JM_Measurement, false);
    // A height kind of 0 gives a position without a height, and 1 one with a height of 45.
    const auto place = [](int heightKind, SDI::PositionC::CoordinateClassEnumT coordinateClass) {
        SDI::PositionC position({3, 1, heightKind}, {200, 100, heightKind ? 45. : 0});
        position.SetCoordinateClass(coordinateClass);
        return position;
    };
    TransactionManagerC::Write([&] {
        // Both control points lose their height while P1 also has a measurement with one. That
        // makes 2 points without a height in the file and 1 measured height that the file lacks.
        for (const wchar_t* const id : {L"P1", L"Q1"})
            DBCommonFunctionsC::GetMain(id, job)->SetPosition(place(0, SDI::PositionC::CLASS_CONTROL));
        auto* const measured = ODM::DbTechnicalPointC::CreateTechnicalPoint(job);
        measured->SetAbstractPoint(NamedPoint(job, L"P1"));
        measured->SetPosition(place(1, SDI::PositionC::CLASS_MEASURED));
    });
    open(new ExportToJobControllerC);
    std::vector<StringC> told;
    // Queues two handlers: the first box is passed with F1, the second ends the export with F6.
    // The key is captured by value because the loop variable is gone by the time the handlers run.
    for (const int key : {1, 6})
        driver.AtModal([&, key] {
            told.push_back(driver.Screen().box->text);
            driver.F(key);
        });
    driver.F(1);
    // Stops the test here if a box did not come, since the next lines index both texts.
    ASSERT_EQ(told.size(), 2U);
    EXPECT_EQ(told[0].Find(L"Points without a height in the file: 2. "), 0) << told[0].ToNarrow();
    EXPECT_EQ(told[1].Find(L"Measured heights not in the file: 1. FILTER "), 0) << told[1].ToNarrow();
}

TEST_F(ExportTest, MeanThatLeavesOutTheLastMeasurementIsNamed)
{
    TransactionManagerC::Write([] {
        auto* const job = JobManagementControllerC::GetDatabase(JM_Measurement, false);
        // With 100 and 102 the last measurement of Moved is the one left out, and this has to be
        // told. With 102 measured twice it is the first that drops out, and at Checked a
        // centimetre is no reason to leave out anything. The report counts these three points and
        // P1 and Q1.
        for (const auto& [id, easts] : {std::pair(L"Moved", std::vector{100., 102.}),
                                        {L"Moved for good", {100., 102., 102.}},
                                        {L"Checked", {100., 100.01}}}) {
            for (const double east : easts) {
                SDI::PositionC place({3, 1, 1}, {200, east, 45});
                place.SetCoordinateClass(SDI::PositionC::CLASS_MEASURED);
                auto* const point = ODM::DbTechnicalPointC::CreateTechnicalPoint(job);
                point->SetAbstractPoint(NamedPoint(job, id));
                point->SetPosition(place);
            }
            AverageHelperC::UpdateAverageOf(id, job);
        }
    });
    StringC report;
    driver.AtModal([&] {
        report = driver.Screen().box->text;
        driver.F(6);
    });
    open(new ExportToJobControllerC);
    driver.F(1);
    EXPECT_EQ(report, L"Left out of the mean: last measurement of Moved. Points exported: 5. Export more?");
}

TEST_F(ExportTest, MeansOfMeasurementsThatDifferAreNamed)
{
    struct CaseT {
        const wchar_t* id;
        /** The mean error of the height; that of the place is as large. */
        double error;
        std::vector<double> heights;
        // Takes the first measurement out of the mean, as a user can do by hand.
        bool isFirstSwitchedOff = false;
    };
    // Sighted spreads over 9 mm, which passes at an error of 2 mm. Corrected spreads over 18 mm
    // and Corrected more over 20 mm, and the report names the larger with its 0.020 m. The
    // switched-off case has 1 mm left between 45.02 and 45.021. By satellites may spread over 40
    // mm because its error is 15 mm.
    const CaseT cases[] = {{L"Sighted", 0.002, {45, 45.005, 44.996}},
                           {L"Corrected", 0.002, {45, 45.018}},
                           {L"Corrected more", 0.002, {45, 45.001, 45.02}},
                           {L"Former one switched off", 0.002, {45, 45.02, 45.021}, true},
                           {L"By satellites", 0.015, {45, 45.03, 44.99}}};
    TransactionManagerC::Write([&] {
        auto* const job = JobManagementControllerC::GetDatabase(JM_Measurement, false);
        for (const CaseT& test : cases) {
            for (const double height : test.heights) {
                SDI::PositionC place({3, 1, 1}, {200, 100, height});
                place.SetCoordinateClass(SDI::PositionC::CLASS_MEASURED);
                place.SetQuality({test.error, test.error});
                auto* const point = ODM::DbTechnicalPointC::CreateTechnicalPoint(job);
                point->SetAbstractPoint(NamedPoint(job, test.id));
                point->SetPosition(place);
                // The comparison is exact, as both numbers come from the same list, and in these
                // cases the first height does not occur twice. The status is set before the mean
                // is worked out below.
                if (test.isFirstSwitchedOff && height == test.heights.front())
                    point->ModifyAveragingStatus(ODM::DbTechnicalPointC::AS_Never, 0);
            }
            AverageHelperC::UpdateAverageOf(test.id, job);
        }
    });
    StringC report;
    driver.AtModal([&] {
        report = driver.Screen().box->text;
        driver.F(6);
    });
    open(new ExportToJobControllerC);
    driver.F(1);
    EXPECT_EQ(report, L"Corrected more (0.020 m) and 1 more: mean of measurements that differ. "
                      L"Points exported: 7. Export more?");
}

TEST_F(ExportTest, FirstFormatHasTheCoordinatesOfTheJob)
{
    for (const char* name : {"POINTS.frt", "WGS84.frt"})
        std::ofstream(UTL::HostPath(FormatFilesComboBoxCtrlC().GetFileModel().GetPath() + name))
            << "[point]\n";
    // Opens the page just to read which format it offers, then leaves without exporting.
    const auto proposed = [this] {
        auto* const page = open(new ExportToJobControllerC);
        const StringC file = value(L"Format file");
        page->Close(EC_KEY_QUIT);
        return file;
    };
    // The imported points are grid positions. IDS.frt is there as well but writes no coordinates,
    // so it is not offered.
    EXPECT_EQ(proposed(), L"POINTS.frt");
    TransactionManagerC::Write([] {
        ODM::DbTechnicalPointIteratorC point;
        ODM::DbTechnicalPointExtentC(JobManagementControllerC::GetDatabase(JM_Measurement, false))
            .SetupIterator(point);
        // Turns the points into geodetic positions, after which the proposal has to change.
        for (; point.Not_done(); point.Advance())
            point.GetElement()->SetPosition({{2, 0, 1}, {0.8, 0.2, 300}});
    });
    EXPECT_EQ(proposed(), L"WGS84.frt");

    // It writes no lines, and the table would lack their corners, too.
    TransactionManagerC::Write([] {
        auto* const job = JobManagementControllerC::GetDatabase(JM_Measurement, false);
        auto* const line = ODM::DbFeatureC::CreateFeature(job);
        line->SetFeatureType(ODM::DbFeatureC::FT_Ordinary);
        line->SetGeometry(GMP::RefCountPtrC<GMP::Polyline2DC>(new GMP::Polyline2DC).get());
        for (const wchar_t* id : {L"P1", L"Q1"})
            LinesAreasManagerC::AddPointToLine(DBCommonFunctionsC::GetMain(id, job), line, job, false);
    });
    // Both formats write lines. The hint has to name JOB.frt, as the one that gives the length,
    // too.
    for (const char* name : {"TABLE.frt", "JOB.frt"})
        std::ofstream(UTL::HostPath(FormatFilesComboBoxCtrlC().GetFileModel().GetPath() + name))
            << "[line]\n";
    open(new ExportToJobControllerC);
    StringC report;
    driver.AtModal([&] {
        report = driver.Screen().box->text;
        driver.F(6);
    });
    driver.F(1);
    EXPECT_GE(report.Find(L"WGS84.frt writes no lines. JOB.frt does, with their length. "), 0)
        << report.ToNarrow();

    // Nobody shall take a file without coordinates for useless when it has what he wants.
    const StringC has = L" Lengths and sizes are in the file.";
    // The points are geodetic and have no east here, so both rounds warn of missing coordinates.
    // The job has a line and no area: a length in the [line] section is a real gain and is told,
    // while fields of the [area] section would write nothing.
    for (const auto& [written, isTold] :
         {std::pair("[line]\n{id} {length}\n", true), {"[line]\n{id}\n[area]\n{length} {area}\n", false}}) {
        std::ofstream(UTL::HostPath(FormatFilesComboBoxCtrlC().GetFileModel().GetPath() + "JOB.frt"))
            << "[point]\n{id} {east}\n"
            << written;
        UTL::RefPtrC<ModelT> model(new ModelT);
        model->SetFormatFileName(L"JOB.frt");
        EXPECT_TRUE(model->StoreConfig());
        auto* const page = open(new ExportToJobControllerC);
        answer(4);
        // After the answer about replacing, the first box is the warning. F1 goes on from there,
        // and the F4 queued next is for the report at the end.
        driver.AtModal([&] {
            report = driver.Screen().box->text;
            driver.F(1);
        });
        answer(4);
        driver.F(1);
        EXPECT_EQ(report.Find(L"Points without coordinates in the file: 2. "), 0) << report.ToNarrow();
        EXPECT_EQ(report.Find(has) >= 0, isTold) << report.ToNarrow();
        page->Close(EC_KEY_QUIT);
    }
}

TEST_F(ExportTest, AJobNamedAfterAParcelIsExportedToo)
{
    TransactionManagerC::Write([] {
        // A slash would split the file name into a folder and a file, so the name of the job is
        // written with an underscore: "Flur 12/3" becomes "Flur 12_3.txt".
        JobManagementControllerC::GetDatabase(JM_Measurement, false)->GetJobObject()->SetName(L"Flur 12/3");
    });
    open(new ExportToJobControllerC);
    answer(4);
    driver.F(1);
    EXPECT_FALSE(text("Flur 12_3.txt").empty());
}

TEST_F(ExportTest, ATypedFileNameOutlivesALookAtTheJobs)
{
    open(new ExportToJobControllerC);
    // Moves the focus until it stands on the line with this label. It gives up after ten keys, so
    // a label that is not on the page fails the check below instead of looping for ever.
    const auto go = [this](const wchar_t* label, wchar_t way) {
        const auto marked = [this] {
            // The lines are copied first, because the iterator must not point into a temporary
            // screen.
            const auto lines = driver.Screen().lines;
            const auto line = std::ranges::find_if(lines, &GUI::ScreenT::LineT::focus);
            return line == lines.end() ? StringC() : line->label;
        };
        for (int tries = 0; tries < 10 && marked() != label; ++tries)
            driver.Key(way);
        EXPECT_EQ(marked(), label);
    };
    go(L"File name", GUI::KEYCODE_DOWN);
    type(L"FENCE.txt");
    go(L"Job", GUI::KEYCODE_UP);
    // Opens the list of jobs and leaves it without a choice; the typed name must not fall back to
    // that of the job.
    driver.Enter();
    driver.Esc();
    driver.F(2);
    driver.F(1);
    answer(4);
    driver.F(1);
    EXPECT_FALSE(text("FENCE.txt").empty());
}

TEST_F(ExportTest, MemoryThatOnlyStoodInIsNotRemembered)
{
    // A new model reads the stored configuration, so this shows what was remembered and not what
    // the other model holds.
    const auto stored = [] { return UTL::RefPtrC<ModelT>(new ModelT)->GetTargetDevice(); };
    UTL::RefPtrC<ModelT> model(new ModelT);
    instrument.memory().pullCard();
    model->SetTargetDevice(ModelT::E2D_InternalMemory);
    // With the card pulled, the internal memory is a makeshift, and the stored target stays the
    // card.
    EXPECT_TRUE(model->StoreConfig());
    EXPECT_EQ(stored(), ModelT::E2D_PcCard);
    instrument.memory().insertCard();
    // The model still holds the internal memory. Now that the card is in, the same choice is
    // deliberate and gets stored.
    EXPECT_TRUE(model->StoreConfig());
    EXPECT_EQ(stored(), ModelT::E2D_InternalMemory);
}

TEST_F(ExportTest, SerialPortTakesThePointsOnceItIsSetUp)
{
    UTL::RefPtrC<ModelT> model(new ModelT);
    model->SetTargetDevice(ModelT::E2D_RS232);
    EXPECT_TRUE(model->StoreConfig());
    open(new ExportToJobControllerC);
    // No box is expected here: the page itself tells that the port is missing and stays open for
    // the exports below.
    driver.F(1);
    EXPECT_EQ(driver.Screen().pageMessage, L"Set up the port first, with PORT.");

    CCF::ExportJobConfigC target;
    // Reads the present settings first, so that activating changes just the fields set here.
    target.get();
    target.items[0].useDevice = 1;
    target.items[0].port = 1;
    EXPECT_EQ(target.activate(true), CPI::RC_OK);
    unsigned long message = 0;
    // F4 keeps the page open, and the whole test goes on with this one page.
    answer(4, &message);
    driver.F(1);
    EXPECT_EQ(message, MSG_POINTS_EXPORTED);
    EXPECT_EQ(instrument.devices().received(L"RS232"), "P1\nQ1\n");

    // Nothing goes to what does not answer, or over a connection that is not there.
    instrument.devices().unplug(L"RS232");
    constexpr std::uint8_t PHONE = 4;
    // In turn the unplugged cable, a phone port with nothing on it and a network port without a
    // host. Each must end in a message of failure, not in a report of success.
    for (const std::uint8_t port : {std::uint8_t(1), PHONE, std::uint8_t(CCF::ITF::NET_PORT_1)}) {
        target.items[0].port = port;
        EXPECT_EQ(target.activate(true), CPI::RC_OK);
        answer(1, &message);
        driver.F(1);
        EXPECT_EQ(message, MSG_EXPORT_FAILED) << int(port);
    }

    // A phone dials reference stations, which take no points.
    const auto phone =
        CMN::CommonSystemAccessorC::getCommonConfigurator()->getDeviceCollection()->findByName(L"GSM phone");
    // With a station name the phone is set up to dial a reference station, so the port has a
    // device now and the export must still refuse it.
    dynamic_cast<CCF::ITF::PhoneProxyC&>(*phone).setStationName(L"North");
    phone->activateChanges();
    CCF::PortDeviceConfigC ports;
    ports.setDeviceActiveOnPort(phone, PHONE);
    ports.activate(true);
    target.items[0].port = PHONE;
    target.activate(true);
    answer(1, &message);
    driver.F(1);
    EXPECT_EQ(message, MSG_EXPORT_FAILED);
    target.items[0].port = CCF::ITF::NET_PORT_1;
    target.activate(true);

    // An office at the other end of the network is called for the points.
    CCF::NetConfigC network;
    network.ports[0].hostName = L"Office";
    network.activate(true);
    // The first network port is index 0 in the configuration and number 1 for the device.
    const auto office =
        CMN::CommonSystemAccessorC::getCommonConfigurator()->getDeviceCollection()->getNetPortDevice(1);
    answer(4, &message);
    driver.F(1);
    EXPECT_EQ(message, MSG_POINTS_EXPORTED);
    // A connection that the export made itself has to be ended by it, or the port would stay
    // taken.
    EXPECT_FALSE(office->isBusy());
    instrument.devices().network = false;
    answer(1, &message);
    driver.F(1);
    EXPECT_EQ(message, MSG_EXPORT_FAILED);
    // The network comes back before the next case, so that the failure there can be put down to
    // the corrections alone.
    instrument.devices().network = true;

    // A connection for corrections is the survey's: it is neither made nor ended here.
    CCF::RtmeInConfigC corrections;
    corrections.get();
    // Corrections now use the same network port as the export. While it is not connected, the
    // export has to fail instead of connecting it.
    corrections.items[0].useDevice = 1;
    corrections.items[0].port = CCF::ITF::NET_PORT_1;
    corrections.activate(true);
    answer(1, &message);
    driver.F(1);
    EXPECT_EQ(message, MSG_EXPORT_FAILED);
    dynamic_cast<CCF::ITF::NetPortDeviceProxyC&>(*office).connect();
    // Gives the connection time to come about before the export tries it.
    driver.Wait(5000);
    answer(4, &message);
    driver.F(1);
    EXPECT_EQ(message, MSG_POINTS_EXPORTED);
    // The points went over the open connection, and unlike the one to the office above it must
    // still be there afterwards.
    EXPECT_TRUE(office->isConnected());
    // The caster takes no points.
    CCF::NtripConfigC casters;
    // The port is still connected, so the refusal comes from the kind of the other end alone.
    casters[CCF::ITF::NET_PORT_1].casterType = CCF::NtripConfigItemC::CASTER_CLIENT;
    casters.activate(true);
    answer(1, &message);
    driver.F(1);
    EXPECT_EQ(message, MSG_EXPORT_FAILED);
}

TEST_F(ExportTest, LineWhosePointsAreExported)
{
    auto* job = JobManagementControllerC::GetDatabase(JM_Measurement, false);
    ODM::DbFeatureRefC line;
    TransactionManagerC::Write([&] {
        const GMP::RefCountPtrC<GMP::Polyline2DC> shape(new GMP::Polyline2DC);
        line = ODM::DbFeatureC::CreateFeature(job);
        line->SetFeatureId(L"L1");
        line->SetGeometry(shape.get());
        const auto corner = DBCommonFunctionsC::GetMain(L"P1", job);
        LinesAreasManagerC::AddPointToLine(corner, line, job, false);
        // A second measurement under the name of the corner carries the note, while the corner
        // that the line refers to has none. The export has to look through the point's other
        // measurements to find "gate". Annotation 0 is Note 1 in the format.
        auto* const measured = ODM::DbTechnicalPointC::CreateTechnicalPoint(job);
        measured->SetAbstractPoint(corner->GetAbstractPoint());
        ODM::DbTechnicalPointGenResultAccessorC notes;
        notes.AttachTechPointGenResult(measured);
        notes.SetPointAnnotation(0, L"gate", notes.AK_Text);
    });
    UTL::RefPtrC<ModelT> model(new ModelT);
    DMPointFilterSettingC filter = model->GetPointFilter(job);
    filter.SetPointFilter(FilterChoicesC::PF_Line);
    filter.SetIndivLine(L"L1");
    model->SetPointFilter(filter, job);
    EXPECT_TRUE(model->StoreConfig());
    std::ofstream(UTL::HostPath(FormatFilesComboBoxCtrlC().GetFileModel().GetPath()) + "/IDS.frt")
        << "[point]\n{id} {attribute Note 1}\n";
    // The line passes P1 alone, since Q1 is not one of its corners.
    open(new ExportToJobControllerC);
    answer(4);
    driver.F(1);
    EXPECT_EQ(text("Default.txt"), "P1 gate\n") << "written to another measurement of the corner";
    TransactionManagerC::Write([&] { line->SetFeatureId(L"Kerb"); });
    // A new model reads the filter from the stored settings. It gives the new name, so the line
    // itself is remembered and not the name it had.
    model = new ModelT;
    EXPECT_EQ(model->GetPointFilter(job).GetIndivLine(), L"Kerb");
    EXPECT_EQ(model->GetPointFilter(job).GetPointFilter(), FilterChoicesC::PF_Line);
    TransactionManagerC::Write([&] { line.DeleteObject(); });
    // With its line gone the filter falls back to none.
    EXPECT_EQ(model->GetPointFilter(job).GetPointFilter(), FilterChoicesC::PF_None);
}

TEST_F(ExportTest, ALineWithoutACodeHasTheOneThatListsShowAndTheValuesThatHoldForAllOfIt)
{
    using CodeT = ODM::DbCodeDescriptorC;
    TransactionManagerC::Write([] {
        auto* const job = JobManagementControllerC::GetDatabase(JM_Measurement, false);
        // Makes a point code with a text attribute Slope. By default it draws lines; with 0 for
        // draws it is a code for single points.
        const auto codeOf = [&](const wchar_t* name, unsigned short draws = CodeT::SF_Lines) {
            auto* const code = CodeT::CreateCodeDescriptor(job);
            code->SetCodeId(name);
            code->SetIntendedUse(CodeT::IUK_PointCode);
            code->SetStringableFlag(draws);
            auto* const slope = ODM::DbCodeAttributeDescriptorC::CreateCodeAttributeDescriptor(job);
            slope->SetCodeDescriptor(code);
            slope->SetAttrDescrName(L"Slope");
            slope->SetValueType(ODM::DbVariantC::VT_WString);
            return code;
        };
        double north = 100;
        // Each call goes ten metres further north, so no two points coincide. Without a code the
        // slope is ignored and the point stays uncoded.
        const auto measure = [&](const StringC& id, CodeT* code, const wchar_t* slope = L"steep") {
            auto* const point = ODM::DbTechnicalPointC::CreateTechnicalPoint(job);
            point->SetAbstractPoint(NamedPoint(job, id));
            point->SetPosition({{3, 1, 1}, {north += 10, 200, 5}});
            if (code)
                StoreCode({code, {{ODM::DbVariantC::VT_WString, StringC(slope)}}, CodeToStoreT::CF_Replace},
                          point, 1);
            return ODM::DbTechnicalPointRefC(point);
        };
        // Makes a line through the corners in the given order and gives it no code, so the export
        // has to work one out from the corners.
        const auto draw = [&](const wchar_t* id, std::initializer_list<ODM::DbTechnicalPointRefC> corners) {
            ODM::DbFeatureC* const line = ODM::DbFeatureC::CreateFeature(job);
            line->SetFeatureId(id);
            line->SetFeatureType(ODM::DbFeatureC::FT_Ordinary);
            line->SetGeometry(GMP::RefCountPtrC<GMP::Polyline2DC>(new GMP::Polyline2DC).get());
            for (const auto& corner : corners)
                LinesAreasManagerC::AddPointToLine(corner, line, job, false);
            return line;
        };
        auto* const crown = codeOf(L"CROWN");
        // Measured beforehand because L1, L2 and M6 share this corner.
        const auto end = measure(L"C2", crown);
        draw(L"L1", {measure(L"C1", crown), end});
        // The corners have different codes, CROWN and FOOT, and the last one decides. Its slope is
        // empty, and the one of the shared corner is not taken for it.
        draw(L"L2", {end, measure(L"F1", codeOf(L"FOOT"), L"")});
        // The codelist of a damaged job may have lost the code.
        const auto uncoded = measure(L"N2", nullptr);
        // The point has a code entry whose descriptor is empty. The export has to write L3 without
        // a code instead of failing on it.
        auto* const lost = crown->CreateCodeInstance();
        lost->SetOwner(uncoded->GetAbstractPoint(), ODM::DbCodeInstanceC::COT_AbstractPoint);
        lost->SetDescriptor({});
        draw(L"L3", {measure(L"N1", nullptr), uncoded});
        // The code belongs to the line itself here and goes before CROWN at the corners, whose
        // slope is then not taken for WALL.
        codeOf(L"WALL")->CreateCodeInstance()->SetOwner(
            draw(L"L4", {measure(L"C3", crown), measure(L"C4", crown)}), ODM::DbCodeInstanceC::COT_Feature);
        // Three new corners with the same code and one slope each, named after the line with a, b
        // and c.
        const auto drawWith = [&](const StringC& id, CodeT* code,
                                  const std::array<const wchar_t*, 3>& slopes) {
            draw(id.Str().c_str(), {measure(id + L"a", code, slopes[0]), measure(id + L"b", code, slopes[1]),
                                    measure(id + L"c", code, slopes[2])});
        };
        // Measured first because M0 begins and ends with it. The closed line still takes its 7.
        const auto first = measure(L"C6", crown, L"7");
        draw(L"M0", {first, measure(L"C7", crown, L""), measure(L"C8", crown, L""), first});
        // A value at the start alone holds for the line (M1), and so does one that is the same at
        // each corner (M2). With 7 and 8 in M3 no value can stand for the whole, so it stays empty
        // and is told of.
        drawWith(L"M1", crown, {L"7", L"", L""});
        drawWith(L"M2", crown, {L"2", L"2", L"2"});
        drawWith(L"M3", crown, {L"7", L"", L"8"});
        // What was noted on the way is about that place, and a girth about one tree.
        drawWith(L"M4", crown, {L"", L"slid", L""});
        // TREE does not draw lines, so its 7 describes one tree and M5 stays without a value.
        drawWith(L"M5", codeOf(L"TREE", 0), {L"7", L"", L""});
        // A corner shared with another line may have the value of that one.
        draw(L"M6", {end, measure(L"C5", crown, L"")});
        // In an area one value is enough wherever it stands, so Y2 takes the 7 of its middle
        // corner. Y1 has 7 and 8 and stays empty.
        for (const auto& [yard, last] : {std::pair(L"Y1", L"8"), {L"Y2", L""}}) {
            auto* const area = draw(yard, {});
            // The feature was drawn as a line without corners. It gets the geometry of an area
            // before its corners are added.
            area->SetGeometry(GMP::RefCountPtrC<GMP::GeometryC>(new GMP::Area2DC).get());
            for (const auto& [id, slope] : {std::pair(L"a", L""), {L"b", L"7"}, {L"c", last}})
                LinesAreasManagerC::AddPointToArea(measure(StringC(yard) + id, crown, slope), area, job,
                                                   false);
        }
    });
    std::ofstream(UTL::HostPath(FormatFilesComboBoxCtrlC().GetFileModel().GetPath()) + "/IDS.frt")
        << "[line]\n{id} {code}, {attribute Slope}\n[area]\n{id} {code}, {attribute Slope}\n";
    const std::string expected = "L1 CROWN, steep\nL2 FOOT, \nL3 , \nL4 WALL, \n"
                                 "M0 CROWN, 7\nM1 CROWN, 7\nM2 CROWN, 2\nM3 CROWN, \nM4 CROWN, \nM5 TREE, "
                                 "\nM6 CROWN, \nY1 CROWN, \nY2 CROWN, 7\n";
    auto* const page = open(new ExportToJobControllerC);
    StringC report;
    driver.AtModal([&] {
        report = driver.Screen().box->text;
        driver.F(4);
    });
    driver.F(1);
    EXPECT_EQ(text("Default.txt"), expected);
    // The "1 more" is Y1, the other one whose corners disagree.
    EXPECT_EQ(report.Find(L"M3 (Slope) and 1 more: left empty, as corners differ. "), 0) << report.ToNarrow();
    page->Close(EC_KEY_QUIT);

    // Yesterday's job is exported while another one is measured.
    ODM::DbDatabaseInfoC today;
    JobManagementControllerC::CreateDefaultJob(&today, AppSystemInfoC::MEM_Internal);
    // Another job becomes the current one, so codes and values have to be looked up in the
    // exported job to give the same file.
    EXPECT_TRUE(JobManagementControllerC::SetDatabase(&today, AppSystemInfoC::MEM_Internal, JM_Measurement));
    // Other content makes sure that the comparison below sees the second export and not the file
    // of the first.
    std::ofstream(UTL::HostPath("\\card\\Data") + "/Default.txt") << "before";
    open(new ExportToJobControllerC);
    openLine(L"Job");
    driver.F(6);
    driver.F(1);
    answer(4);
    answer(4);
    driver.F(1);
    EXPECT_EQ(text("Default.txt"), expected);
}

TEST_F(ExportTest, CentreOfARadius)
{
    const auto* job = JobManagementControllerC::GetDatabase(JM_Measurement, false);
    ODM::DbTechnicalPointIteratorC points;
    // The iterator is not advanced in this test, so GetElement gives the same first point
    // throughout.
    ODM::DbTechnicalPointExtentC(job).SetupIterator(points);
    UTL::RefPtrC<ModelT> model(new ModelT);
    DMPointFilterSettingC filter = model->GetPointFilter(job);
    filter.SetPointFilter(FilterChoicesC::PF_Radius);
    filter.SetPointIdRadius(points.GetElement());
    model->SetPointFilter(filter, job);
    EXPECT_EQ(model->GetPointFilter(job).GetPointIdRadius(), points.GetElement());

    // It outlives the export of a job that does not have it.
    ODM::DbDatabaseInfoC info;
    JobManagementControllerC::CreateDefaultJob(&info, AppSystemInfoC::MEM_Internal);
    JobHelperC other;
    ASSERT_TRUE(other.Open(info, AppSystemInfoC::MEM_Internal, ODM::DbJobC::JK_Job));
    // The other job does not have the centre, so for this job the filter is off, but the model
    // must not forget it. Storing it right after this and reading it into a new model proves that.
    EXPECT_EQ(model->GetPointFilter(other.GetDatabase()).GetPointFilter(), FilterChoicesC::PF_None);
    EXPECT_TRUE(model->StoreConfig());
    model = new ModelT;
    EXPECT_EQ(model->GetPointFilter(job).GetPointFilter(), FilterChoicesC::PF_Radius);
    EXPECT_EQ(model->GetPointFilter(job).GetPointIdRadius(), points.GetElement());
    // The centre is found again after renaming, so it is not kept by its id.
    TransactionManagerC::Write([&] { points.GetElement()->GetAbstractPoint()->SetPointId(L"Renamed"); });
    EXPECT_EQ(model->GetPointFilter(job).GetPointIdRadius(), points.GetElement());
}

TEST_F(ExportTest, ARadiusCountsInTheSystemOfTheExportedJob)
{
    auto* const systems = AppSystemInfoC::Instance()->GetCoordSysDatabase();
    ODM::RefC<ODM::DbTransformationSetC> utm;
    TransactionManagerC::Write([&] {
        using SystemC = ODM::DbTransformationSetC;
        CVT::UtmPrjParamC zone;
        // Zone 33 runs from 12 to 18 degrees east and so contains the longitude used below, 0.25
        // rad or about 14.3 degrees.
        zone.SetZoneNumber(33);
        utm =
            SystemC::CreateTransformationSet(systems, SystemC(SystemC::TSK_Classic3D, L"UTM", 0, {}, 0, {}));
        utm->SetReferenceEllipsoid(FirstRecordByName<ODM::DbEllipsoidC>(systems));
        utm->SetProjection(
            ODM::DbProjectionC::CreateProjection(systems, ODM::DbProjectionC(L"UTM", 0, 0, zone)));
    });
    auto* const job = JobManagementControllerC::GetDatabase(JM_Measurement, false);
    ODM::DbDatabaseInfoC other;
    JobManagementControllerC::CreateDefaultJob(&other, AppSystemInfoC::MEM_Internal);
    AppSystemInfoC::Instance()->SetCurrentTransformationSet(utm.Ptr(), true);
    UTL::RefPtrC<ModelT> model(new ModelT);
    TransactionManagerC::Write([&] {
        const SDI::PositionC measured({2, 0, 1}, {0.87, 0.25, 300});
        SDI::PositionC typed = measured;
        // Works out the grid position of the same place. P1 is then geodetic and Q1 grid, with no
        // distance between them if the right system is used.
        CVT::ActiveCoordSysC().Convert2LocalGridPosition(measured, typed);
        DBCommonFunctionsC::GetMain(L"P1", job)->SetPosition(measured);
        DBCommonFunctionsC::GetMain(L"Q1", job)->SetPosition(typed);
        DMPointFilterSettingC filter = model->GetPointFilter(job);
        filter.SetPointFilter(FilterChoicesC::PF_Radius);
        filter.SetPointIdRadius(DBCommonFunctionsC::GetMain(L"Q1", job));
        // One metre leaves no room for a wrong system: P1 passes only if it is brought into the
        // grid of Q1 correctly.
        filter.SetRadius(1);
        model->SetPointFilter(filter, job);
    });
    EXPECT_TRUE(model->StoreConfig());
    open(new ExportToJobControllerC);
    // The current job changes after the page has opened on the first one. From here on the current
    // system is no longer that of the exported job, and the export has to use the latter to find
    // both points.
    ASSERT_TRUE(JobManagementControllerC::SetDatabase(&other, AppSystemInfoC::MEM_Internal, JM_Measurement));
    answer(4);
    driver.F(1);
    EXPECT_EQ(text("Default.txt"), "P1\nQ1\n");
}

}  // namespace FWK
