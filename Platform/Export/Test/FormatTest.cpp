#include "PRF_Controller.h"

#include "BSS_Files.h"
#include "ODM/Codes.h"
#include "ODM/Database.h"
#include "ODM/Features.h"
#include "ODM/Points.h"
#include "ODM/TotalStation.h"
#include "ODM/Transaction.h"
#include "OS.h"
#include "SIM_Test.h"
#include "UTL_Files.h"

#include <filesystem>
#include <fstream>
#include <numbers>
#include <sstream>

namespace PRF {

namespace {

using CrsT = SDI::CoordinateReferenceSystemC;

const ODM::DbTechnicalPointSortCriterionC LAST(ODM::SO_Descending);
const std::string FORMAT = "\\Card\\Convert\\TEST.frt";
const std::string OUTPUT = "\\Card\\Data\\TEST.txt";

/** A job on the card, in which two runs of applications stored points. */
class ExportTest : public SIM::TestC {
protected:
    ExportTest()
    {
        BSS::HAL::PathMapC::makeDir("\\Card\\Data");
        connection.Connect("\\Card\\Jobs");
        ODM::DbDatabaseInfoC info;
        info.SetDatabaseName("SITE");
        info.SetJobName(L"Site");
        connection.CreateDatabase(info);
        job.UseConnection(&connection);
        job.Open("SITE", ODM::DbDatabaseC::AS_Write);

        ODM::DbTransactionC writing;
        writing.Begin(true, false);
        run = ODM::DbApplicationC::CreateApplication(&job, L"Plumb line", 0, 1);
        const ODM::DbApplicationRefC other = ODM::DbApplicationC::CreateApplication(&job, L"Other", 0, 2);
        addPoint(L"Süd 1", run, {CrsT::SYSTEM_GRID, CrsT::DATUM_LOCAL, CrsT::HEIGHT_ORTHOMETRIC});
        addPoint(L"P2", other, {CrsT::SYSTEM_GRID, CrsT::DATUM_LOCAL, CrsT::HEIGHT_ORTHOMETRIC});
        addPoint(L"P3", run, {CrsT::SYSTEM_GRID, CrsT::DATUM_LOCAL, CrsT::HEIGHT_NONE});
        writing.Commit();
    }

    void addPoint(const StringC& id, const ODM::DbApplicationRefC& creator, const CrsT& system)
    {
        auto* const point = ODM::DbAbstractPointC::CreateAbstractPoint(&job);
        point->SetPointId(id);
        auto* const measured = ODM::DbTechnicalPointC::CreateTechnicalPoint(&job);
        measured->SetAbstractPoint(point);
        measured->SetPosition({system, {200.5, 100.25, 7}});
        measured->SetCoordinateClass(SDI::PositionC::CLASS_MEASURED);
        measured->SetCreatorApplication(creator);
    }

    ODM::DbTechnicalPointRefC pointOf(const StringC& id) const
    {
        ODM::DbTechnicalPointIteratorC points;
        ODM::DbTechnicalPointExtentC(&job).SetupIterator(points);
        while (points.GetElement()->GetAbstractPoint()->GetPointId() != id)
            points.Advance();
        return points.GetElement();
    }

    static void write(const std::string& path, const std::string& text)
    {
        BSS::HAL::PathMapC::makeDir(BSS::HAL::PathMapC::parseFilePath(path).directory);
        std::ofstream(UTL::HostPath(path), std::ios::binary) << text;
    }

    static std::string read(const std::string& path)
    {
        std::stringstream text;
        text << std::ifstream(UTL::HostPath(path), std::ios::binary).rdbuf();
        return text.str();
    }

    ResultT print(const std::string& format)
    {
        write(FORMAT, format);
        return ControllerC().Printf(&job, run, FORMAT, OUTPUT);
    }

    ODM::DbConnectionC connection;
    ODM::DbDatabaseC job;
    ODM::DbApplicationRefC run;
};

TEST_F(ExportTest, WritesThePointsOfOneRunAsTheFormatSays)
{
    write(OUTPUT, "old");
    EXPECT_EQ(print("# ours\r\n"
                    "[head]\r\nJob {job} {{{system:3}}\r\n"
                    "[point]\r\n{id:-6}|{east:8.1}|{north}|{height:6.2}|{class}|{lat:4}|{code}\r\n"
                    "[foot]\r\nend"),
              PRF_OK);
    EXPECT_EQ(read(OUTPUT), "Job Site {   }\r\n"
                            "Süd 1 |   100.2|200.500|  7.00|MEAS|    |\r\n"
                            "P3    |   100.2|200.500|      |MEAS|    |\r\n"
                            "end");
}

TEST_F(ExportTest, TextGoesBehindAnotherOneWhenAsked)
{
    write(FORMAT, "[head]\r\nend");
    ControllerC controller;
    controller.SetAppending(true);
    for (const char* expected : {"end", "end\r\nend"}) {
        EXPECT_EQ(controller.Printf(&job, run, FORMAT, OUTPUT), PRF_OK);
        EXPECT_EQ(read(OUTPUT), expected);
    }
    // An export that is stopped leaves the file as it was.
    controller.SetGoOn([](double) { return false; });
    write(FORMAT, "[point]\r\n{id}");
    EXPECT_EQ(controller.Printf(&job, run, FORMAT, OUTPUT), PRF_STOPPED);
    EXPECT_EQ(read(OUTPUT), "end\r\nend");
}

TEST_F(ExportTest, LinesWithTheirVerticesAndStationsWithTheirTargets)
{
    ODM::DbTransactionC writing;
    writing.Begin(true, false);
    const auto start = pointOf(L"P2");
    GMP::Polyline2DC fence;
    fence.SetSpatialReference(
        new GMP::UnknownCoordinateSystemC(SDI::CoordinateReferenceSystemC::SYSTEM_GRID));
    GMP::RefCountPtrC<GMP::LineC> side(new GMP::LineC);
    side->SetSpatialReference(fence.GetSpatialReference());
    side->Create(GMP::Point3DC(GMP::VertexC(100.25, 200.5, 7, start->GetUniqueId())),
                 GMP::Point3DC(103.25, 204.5));
    fence.AddSegment(side);
    auto* const line = ODM::DbFeatureC::CreateFeature(&job);
    line->SetFeatureId(L"Fence");
    line->SetCreationTime(60000.25);
    line->SetGeometry(&fence);

    auto* const setup = ODM::DbOptoInstrumentSetupC::CreateOptoInstrumentSetup(&job);
    setup->SetStationTechPoint(start);
    SDI::OptoSetupDataC oriented;
    oriented.SetDeltaAzimuthCorrection(std::numbers::pi / 4);
    setup->SetOptoSetupData(oriented);
    SDI::OptoMeasDataC data;
    data.SetHorizontalAngle(std::numbers::pi / 2);
    data.SetVerticalAngle(0.4 * std::numbers::pi);
    data.SetSlopeDistance(12.5);
    data.SetMeasurementStatus(SDI::OptoMeasDataC::HAS_SLOPE_DISTANCE);
    // A line of one point, which begins and ends there.
    GMP::Polyline2DC place;
    place.SetSpatialReference(fence.GetSpatialReference());
    GMP::RefCountPtrC<GMP::LineC> stay(new GMP::LineC);
    stay->SetSpatialReference(fence.GetSpatialReference());
    const GMP::Point3DC corner(GMP::VertexC(100.25, 200.5, 7, start->GetUniqueId()));
    stay->Create(corner, corner);
    place.AddSegment(stay);
    auto* const peg = ODM::DbFeatureC::CreateFeature(&job);
    peg->SetFeatureId(L"Peg");
    peg->SetGeometry(&place);
    GMP::Area2DC lawn;
    lawn.SetSpatialReference(fence.GetSpatialReference());
    GMP::RefCountPtrC<GMP::CircularArcC> round(new GMP::CircularArcC);
    round->SetSpatialReference(fence.GetSpatialReference());
    EXPECT_TRUE(round->Create(GMP::Point3DC(1, 0), GMP::Point3DC(2, 1), GMP::Point3DC(3, 0)));
    lawn.AddSegment(round);
    ODM::DbFeatureC::CreateFeature(&job)->SetGeometry(&lawn);
    const ODM::DbApplicationRefC survey = run;
    for (const auto& application :
         {ODM::DbApplicationRefC(ODM::DbApplicationC::CreateApplication(&job, L"Setup", 0, 10071)), survey}) {
        auto* const measurement = ODM::DbOptoMeasurementC::CreateOptoMeasurement(&job);
        measurement->SetApplication(application);
        measurement->SetOptoInstrumentSetup(setup);
        measurement->SetResultTechPoint(application == survey ? pointOf(L"P3") : start);
        measurement->SetOptoMeasData(data);
    }
    writing.Commit();

    write(FORMAT, "[line]\n{id} {length} {points:.0}\n[vertex]\n {id:3} {east} {segment} {line}\n"
                  "[area]\n{length}\n[vertex]\n{east:.0} {segment}\n"
                  "[setup]\nat {station} {orientation:.0}\n"
                  "[target]\n {id} {hz} {v:.0} {slope:.1} {horizontal}\n"
                  "[measurement]\n{id} {hz:.0} {angleunit}\n");
    ControllerC controller;
    controller.SetAngleUnit(MAT::ANGLE_GON);
    controller.SetExportSetupMeasOnlyInSetup(true);
    EXPECT_EQ(controller.Printf(&job, FORMAT, OUTPUT), PRF_OK);
    EXPECT_EQ(read(OUTPUT), "Fence 5.000 2\n  P2 100.250  Fence\n     103.250 line Fence\n"
                            "Peg 0.000 1\n  P2 100.250  Peg\n"
                            "5.142\n1 line\n2 arc\n3 arc\n"
                            "at P2 50\n P2 100.00000 80 12.5 \n"
                            "P3 100 gon\n");
    EXPECT_EQ(controller.Printf(&job, run, FORMAT, OUTPUT), PRF_OK);
    EXPECT_EQ(read(OUTPUT), "P3 100 gon\n") << "the rest is of others";

    writing.Begin(true, false);
    pointOf(L"P3")->ModifyStatus(ODM::DbTechnicalPointC::ST_Deleted, 0);
    writing.Commit();
    EXPECT_EQ(controller.Printf(&job, run, FORMAT, OUTPUT), PRF_OK);
    EXPECT_EQ(read(OUTPUT), "") << "a wrong measurement goes with its point";

    write(FORMAT, "[line]\n{id} {date} {time}\n");
    EXPECT_EQ(controller.Printf(&job, FORMAT, OUTPUT), PRF_OK);
    EXPECT_TRUE(read(OUTPUT).starts_with("Fence 2023-02-25 06:00:00\n")) << read(OUTPUT);

    writing.Begin(true, false);
    run->SetInstrumentSetup(ODM::DbOptoInstrumentSetupExtentC(&job).SelectElement(nullptr));
    auto* const mean = ODM::DbTechnicalPointC::CreateTechnicalPoint(&job);
    mean->SetAbstractPoint(pointOf(L"Süd 1")->GetAbstractPoint());
    mean->SetPosition(pointOf(L"Süd 1")->GetPosition());
    mean->SetCoordinateClass(SDI::PositionC::CLASS_AVERAGED);
    writing.Commit();
    write(FORMAT, "[point]\n{id} {class} {station}\n");
    EXPECT_EQ(controller.Printf(&job, FORMAT, OUTPUT), PRF_OK);
    EXPECT_EQ(read(OUTPUT), "Süd 1 MEAS P2\nP2 MEAS \nSüd 1 AVGE P2\n");
}

TEST_F(ExportTest, DeliveredFormatsWork)
{
    const auto printWith = [this](const std::string& name) {
        std::stringstream text;
        text << std::ifstream(OS::executableDirectory() + "formats/" + name).rdbuf();
        return print(text.str());
    };
    EXPECT_EQ(printWith("LIST.frt"), PRF_OK);
    EXPECT_EQ(printWith("JOB.frt"), PRF_OK);
    {
        ODM::DbTransactionC writing;
        writing.Begin(true, false);
        SDI::PositionC poor = pointOf(L"Süd 1")->GetPosition();
        poor.SetQuality({0.3, 0.4});
        pointOf(L"Süd 1")->SetPosition(poor);
        writing.Commit();
    }
    EXPECT_EQ(printWith("TABLE.frt"), PRF_OK);
    EXPECT_TRUE(
        read(OUTPUT).starts_with("\uFEFFType,Line,Point,Easting,Northing,Height,Segment,Code,Date,Time,"
                                 "Note 1,Note 2,Note 3,Note 4,Quality 3D,Class,Station\npoint,,Süd 1,100.250,"))
        << read(OUTPUT);
    EXPECT_NE(read(OUTPUT).find(",,,,,0.500,MEAS,\npoint,,P3,"), std::string::npos) << read(OUTPUT);
    EXPECT_EQ(printWith("POINTS.frt"), PRF_OK);
    EXPECT_EQ(read(OUTPUT), "Süd 1,100.250,200.500,7.000,\nP3,100.250,200.500,,\n");
}

TEST_F(ExportTest, WhatTheUserTypedReachesTheOffice)
{
    using VariantT = ODM::DbVariantC;
    {
        ODM::DbTransactionC writing;
        writing.Begin(true, false);
        job.GetJobObject()->SetComment(L"Sewer\nnorth");
        job.GetJobObject()->SetCreator(L"Otto");
        auto* const manhole = ODM::DbCodeDescriptorC::CreateCodeDescriptor(&job);
        manhole->SetCodeId(L"MH");
        const auto add = [&](const wchar_t* name) {
            auto* const attribute = ODM::DbCodeAttributeDescriptorC::CreateCodeAttributeDescriptor(&job);
            attribute->SetCodeDescriptor(manhole);
            attribute->SetAttrDescrName(name);
            return attribute;
        };
        add(L"Unused");
        const auto* const material = add(L"Mat");
        const auto* const depth = add(L"Depth");
        const auto give = [&](const ODM::DbRefAnyC& owner, ODM::DbCodeInstanceC::CodeOwnerTypeT type,
                              const VariantT& first, const VariantT& second) {
            auto* const code = manhole->CreateCodeInstance();
            code->SetOwner(owner, type);
            for (const auto& [attribute, value] : {std::pair(material, first), {depth, second}}) {
                auto* const stored = attribute->CreateAttributeInstance();
                stored->SetCodeInstance(code);
                stored->SetAttributeValue(value);
            }
        };
        give(pointOf(L"P2")->GetAbstractPoint(), ODM::DbCodeInstanceC::COT_AbstractPoint,
             {VariantT::VT_WString, L"12\" steel, old"}, {VariantT::VT_Double, 1.5});
        auto* const line = ODM::DbFeatureC::CreateFeature(&job);
        line->SetFeatureId(L"Pipe");
        const GMP::Polyline2DC pipe;
        line->SetGeometry(&pipe);
        give(line, ODM::DbCodeInstanceC::COT_Feature, {}, {VariantT::VT_Long, 2});
        for (const double time : {9., 1.5}) {
            auto* const remark = ODM::DbFreeCodeC::CreateFreeCode(&job);
            remark->SetTimeStamp(time);
            give(remark, ODM::DbCodeInstanceC::COT_FreeCode, {VariantT::VT_Long, long(time)}, {});
        }
        double time = 0;
        for (const wchar_t* id : {L"Süd 1", L"P2", L"P3"})
            pointOf(id)->SetTimeStamp(++time);
        ODM::DbTechnicalPointGenResultAccessorC notes;
        notes.AttachTechPointGenResult(pointOf(L"P3"));
        notes.SetPointAnnotation(1, L"Lid loose", notes.AK_Text);
        writing.Commit();
    }
    for (const auto& [format, expected] : std::initializer_list<std::pair<const char*, const char*>>{
             {"[head]\n{job}: {description}, {creator}\n", "Site: Sewer north, Otto\n"},
             {"[point]\n{id};{attribute Note 2};{attribute Depth:6.2};{code}\n",
              "Süd 1;;      ;\nP2;;  1.50;MH\nP3;Lid loose;      ;\n"},
             {"[head]\n{attribute *},Depth,Id\n[point]\n{attribute *},{id}\n",
              "Mat,Depth 2,Depth,Id\n,,Süd 1\n\"12\"\" steel, old\",1.5,P2\n,,P3\n"},
             {"[head]\n\uFEFFMat,{attribute *}\n", "\uFEFFMat,Mat 2,Depth\n"},
             {"[point]\n{id}\n[attribute]\n {id} {code} {name}: {value}\n",
              "Süd 1\nP2\n P2 MH Mat: 12\" steel, old\n P2 MH Depth: 1.5\nP3\n P3  Note 2: Lid loose\n"},
             {"[line]\n{id}\n[attribute]\n{name}: {value}\n", "Pipe\nDepth: 2\n"},
             {"[point]\n{id}\n[freecode]\n{code} {attribute Mat}\n", "Süd 1\nMH 1\nP2\nP3\nMH 9\n"},
             {"[freecode]\n{time}\n[attribute]\n{value}\n", "12:00:00\n1\n00:00:00\n9\n"}}) {
        write(FORMAT, format);
        EXPECT_EQ(ControllerC().Printf(&job, FORMAT, OUTPUT), PRF_OK) << format;
        EXPECT_EQ(read(OUTPUT), expected) << format;
    }
    write(FORMAT, "[point]\n{id}\n[freecode]\n{attribute Mat}\n");
    EXPECT_EQ(ControllerC().Printf(&job, FORMAT, OUTPUT, &LAST), PRF_OK);
    EXPECT_EQ(read(OUTPUT), "9\nP3\nP2\n1\nSüd 1\n");
}

TEST_F(ExportTest, PointThatHidesOthersOfItsIdHasTheirNotesAndTheTimeOfTheLastVisit)
{
    const CrsT GRID(CrsT::SYSTEM_GRID, CrsT::DATUM_LOCAL, CrsT::HEIGHT_ORTHOMETRIC);
    int hour = 0;
    const auto measureAgain = [&](SDI::PositionC::CoordinateClassEnumT kind, const wchar_t* note,
                                  double east = 0) {
        ODM::DbTransactionC writing;
        writing.Begin(true, false);
        auto* const point = ODM::DbTechnicalPointC::CreateTechnicalPoint(&job);
        point->SetAbstractPoint(pointOf(L"P3")->GetAbstractPoint());
        point->SetPosition({GRID, {200, 100 + east, 7}});
        point->SetCoordinateClass(kind);
        point->SetTimeStamp(++hour / 24.);
        ODM::DbTechnicalPointGenResultAccessorC notes;
        notes.AttachTechPointGenResult(point);
        notes.SetPointAnnotation(0, note, notes.AK_Text);
        writing.Commit();
    };
    ODM::DbTechnicalPointFilterListC onePointOfEachId;
    onePointOfEachId.AppendFilter(ODM::DbTechPointMainPointFilterC());
    ControllerC controller;
    const auto print = [&](const ODM::DbTechnicalPointFilterListC* shown) {
        controller.SetPointsFilter(shown);
        EXPECT_EQ(controller.Printf(&job, FORMAT, OUTPUT), PRF_OK);
        return read(OUTPUT);
    };
    write(FORMAT, "[point]\n{id} {class} {attribute Note 1}\n");
    measureAgain(SDI::PositionC::CLASS_MEASURED, L"Lid loose");
    measureAgain(SDI::PositionC::CLASS_MEASURED, L"Lid mended");
    EXPECT_EQ(print(&onePointOfEachId), "Süd 1 MEAS \nP2 MEAS \nP3 MEAS Lid mended; earlier: Lid loose\n");
    measureAgain(SDI::PositionC::CLASS_AVERAGED, L"");
    write(FORMAT, "[point]\n{id} {class} {time}\n");
    EXPECT_TRUE(print(&onePointOfEachId).ends_with("P3 AVGE 02:00:00\n")) << "the last visit";
    measureAgain(SDI::PositionC::CLASS_MEASURED, L"", 9);
    EXPECT_TRUE(print(&onePointOfEachId).ends_with("P3 AVGE 02:00:00\n")) << "the last one is left out";
    measureAgain(SDI::PositionC::CLASS_CONTROL, L"");
    EXPECT_TRUE(print(&onePointOfEachId).ends_with("P3 CTRL 05:00:00\n")) << "as old as its coordinates";
    write(FORMAT, "[point]\n{id} {class} {attribute Note 1}\n");
    EXPECT_EQ(print(&onePointOfEachId), "Süd 1 MEAS \nP2 MEAS \nP3 CTRL Lid mended; earlier: Lid loose\n");
    EXPECT_EQ(print(nullptr), "Süd 1 MEAS \nP2 MEAS \nP3 MEAS \nP3 MEAS Lid loose\nP3 MEAS Lid mended\n"
                              "P3 AVGE \nP3 MEAS \nP3 CTRL \n");
    measureAgain(SDI::PositionC::CLASS_MEASURED, L"Lid loose");
    EXPECT_TRUE(print(&onePointOfEachId).ends_with(" Lid loose; earlier: Lid mended; earlier: Lid loose\n"));
}

TEST_F(ExportTest, AnAttributeWithoutANameHasItsColumn)
{
    ODM::DbTransactionC writing;
    writing.Begin(true, false);
    auto* const pipe = ODM::DbCodeDescriptorC::CreateCodeDescriptor(&job);
    auto* const material = ODM::DbCodeAttributeDescriptorC::CreateCodeAttributeDescriptor(&job);
    material->SetCodeDescriptor(pipe);
    auto* const code = pipe->CreateCodeInstance();
    code->SetOwner(pointOf(L"P3")->GetAbstractPoint(), ODM::DbCodeInstanceC::COT_AbstractPoint);
    auto* const value = material->CreateAttributeInstance();
    value->SetCodeInstance(code);
    value->SetAttributeValue({ODM::DbVariantC::VT_WString, L"steel"});
    writing.Commit();
    EXPECT_EQ(print("[head]\nId,,{attribute *}\n[point]\n{id},,{attribute *}\n"), PRF_OK);
    EXPECT_EQ(read(OUTPUT), "Id,,\nSüd 1,,\nP3,,steel\n");
}

TEST_F(ExportTest, ASeparatorWithinAnIdMakesNoFurtherField)
{
    ODM::DbTransactionC writing;
    writing.Begin(true, false);
    for (const wchar_t* id : {L"A;1", L"\"Inn\"", L"12\"", L"N\nE"})
        addPoint(id, run, {CrsT::SYSTEM_GRID, CrsT::DATUM_LOCAL, CrsT::HEIGHT_NONE});
    writing.Commit();
    EXPECT_EQ(print("[point]\n{class},{id}\n"), PRF_OK);
    EXPECT_TRUE(
        read(OUTPUT).ends_with("MEAS,\"A;1\"\nMEAS,\"\"\"Inn\"\"\"\nMEAS,\"12\"\"\"\nMEAS,\"N\nE\"\n"))
        << read(OUTPUT);
    EXPECT_EQ(print("[point]\n{id} {class}\n"), PRF_OK);
    EXPECT_TRUE(read(OUTPUT).ends_with("A;1 MEAS\n\"Inn\" MEAS\n12\" MEAS\nN\nE MEAS\n")) << read(OUTPUT);
}

TEST_F(ExportTest, LengthsAreInTheUnitOfTheUser)
{
    {
        ODM::DbTransactionC writing;
        writing.Begin(true, false);
        SDI::PositionC position = pointOf(L"Süd 1")->GetPosition();
        position.SetQuality({0.3, 0.4});
        pointOf(L"Süd 1")->SetPosition(position);
        writing.Commit();
    }
    write(FORMAT, "[point]\n{east} {cq} {unit} {lat}\n");
    for (const auto& [unit, line] : {std::pair(MAT::DIST_INT_FOOT, "328.904 1.640 ft \n"),
                                     {MAT::DIST_US_FOOT, "328.904 1.640 US ft \n"},
                                     {MAT::DIST_KILOMETRE, "0.100250 0.000500 km \n"}}) {
        ControllerC controller;
        controller.SetLengthUnit(unit);
        EXPECT_EQ(controller.Printf(&job, run, FORMAT, OUTPUT), PRF_OK);
        EXPECT_TRUE(read(OUTPUT).starts_with(line)) << read(OUTPUT);
    }
}

TEST_F(ExportTest, HeightsAreAboveTheSeaWhereTheGeoidIsKnown)
{
    {
        ODM::DbTransactionC writing;
        writing.Begin(true, false);
        for (const auto& [id, longitude] : {std::pair(L"GNSS", 15), std::pair(L"FAR", -15)}) {
            addPoint(id, run, {CrsT::SYSTEM_ELLIPSOIDAL, CrsT::DATUM_WGS84, CrsT::HEIGHT_ELLIPSOIDAL});
            auto* const measured = ODM::DbTechnicalPointExtentC(&job).SelectElement(nullptr, &LAST).Ptr();
            SDI::PositionC position = measured->GetPosition();
            position.SetCoords({50 * std::numbers::pi / 180, longitude * std::numbers::pi / 180, 300});
            measured->SetPosition(position);
        }
        addPoint(L"BENCH", run, {CrsT::SYSTEM_HEIGHT_ONLY, CrsT::DATUM_LOCAL, CrsT::HEIGHT_ORTHOMETRIC});
        writing.Commit();
    }
    const std::string model = "\\Card\\EGM96.gem";
    std::filesystem::copy_file(OS::executableDirectory() + "models/EGM96.gem", UTL::HostPath(model));
    const CVT::GeoidModelC geoid("EGM96", model, 2, 0);
    CVT::UtmPrjParamC utm;
    utm.SetZoneNumber(33);
    const CVT::ProjectionC projection("UTM", utm);
    ControllerC controller;
    controller.SetCoordSys(
        {2, nullptr, &geoid, nullptr, &projection, nullptr, nullptr, nullptr, "UTM", 1, 0});
    write(FORMAT, "[point]\n{id} {height:.0} {ellheight:.0}\n");
    EXPECT_EQ(controller.Printf(&job, FORMAT, OUTPUT), PRF_OK);
    EXPECT_TRUE(read(OUTPUT).ends_with("GNSS 255 300\nFAR  300\nBENCH 7 \n")) << read(OUTPUT);
    write(FORMAT, "[point]\n{id} {height}\n");
    EXPECT_EQ(controller.Printf(&job, FORMAT, OUTPUT), PRF_OK);
    EXPECT_EQ(controller.GetNumberWithoutHeight(), 2u) << "one has none itself";
    write(FORMAT, "[point]\n{id} {lat}\n");
    EXPECT_EQ(controller.Printf(&job, FORMAT, OUTPUT), PRF_OK);
    EXPECT_EQ(controller.GetNumberWithoutPlace(), 0u) << "a height alone has no place to lose";

    // The file of the geoid model is gone, as when the card was pulled out.
    std::filesystem::remove(UTL::HostPath(model));
    controller.SetCoordSys(
        {2, nullptr, &geoid, nullptr, &projection, nullptr, nullptr, nullptr, "UTM", 1, 0});
    write(FORMAT, "[point]\n{id} {north:.0} {height:.0}\n");
    EXPECT_EQ(controller.Printf(&job, FORMAT, OUTPUT), PRF_OK);
    EXPECT_NE(read(OUTPUT).find("GNSS 5538631 \n"), std::string::npos) << read(OUTPUT);
}

TEST_F(ExportTest, HeightsOfBothKindsInOneColumnAreToldOf)
{
    const auto hasBoth = [&](const char* format) {
        write(FORMAT, std::string("[point]\n{id} ") + format + "\n");
        ControllerC controller;
        EXPECT_EQ(controller.Printf(&job, FORMAT, OUTPUT), PRF_OK);
        return controller.HasHeightsOfBothKinds();
    };
    const auto add = [&](const wchar_t* id, CrsT::HeightKindT height) {
        ODM::DbTransactionC writing;
        writing.Begin(true, false);
        addPoint(id, run, {CrsT::SYSTEM_GRID, CrsT::DATUM_LOCAL, height});
        writing.Commit();
    };
    add(L"Typed", CrsT::HEIGHT_ORTHOMETRIC);
    add(L"Typed too", CrsT::HEIGHT_ORTHOMETRIC);
    EXPECT_FALSE(hasBoth("{height}"));
    add(L"Measured", CrsT::HEIGHT_ELLIPSOIDAL);
    EXPECT_TRUE(hasBoth("{height}"));
    EXPECT_FALSE(hasBoth("{east} {ellheight}"));
}

TEST_F(ExportTest, PointsWithoutTheCoordinatesWantedAreCounted)
{
    {
        ODM::DbTransactionC writing;
        writing.Begin(true, false);
        addPoint(L"Benchmark", run, {CrsT::SYSTEM_HEIGHT_ONLY, CrsT::DATUM_LOCAL, CrsT::HEIGHT_ORTHOMETRIC});
        writing.Commit();
    }
    // The benchmark has only a height: it counts where heights are blank, not where places are.
    for (const auto& [field, places, heights] : {std::tuple("{east}", 0UL, 0UL),
                                                 {"{lat}", 2UL, 0UL},
                                                 {"{ellheight}", 0UL, 3UL},
                                                 {"{code}", 0UL, 0UL}}) {
        write(FORMAT, "[point]\n" + std::string(field) + "\n");
        ControllerC controller;
        EXPECT_EQ(controller.Printf(&job, run, FORMAT, OUTPUT), PRF_OK);
        EXPECT_EQ(controller.GetNumberWithoutPlace(), places) << field;
        EXPECT_EQ(controller.GetNumberWithoutHeight(), heights) << field;
    }
}

TEST_F(ExportTest, FailureLeavesTheOldFile)
{
    write(OUTPUT, "old");
    write(FORMAT, "[point]\n{id}\n");
    ControllerC stopped;
    int points = 0;
    stopped.SetGoOn([&](double) { return ++points < 2; });
    EXPECT_EQ(stopped.Printf(&job, FORMAT, OUTPUT), PRF_STOPPED);
    EXPECT_EQ(stopped.GetNumberOfExpPoints(), 2u);
    for (const auto& [format, result] : std::initializer_list<std::pair<std::string, ResultT>>{
             {"", PRF_NO_BLOCK},
             {"[point]\n{id}\n" + std::string(9, '\0'), PRF_UNKNOWN_FIELD},
             {"# only a comment\n", PRF_NO_BLOCK},
             {"[tree]\n", PRF_UNKNOWN_FIELD},
             {"[point", PRF_UNKNOWN_FIELD},
             {"[point]\n[vertex]\n", PRF_UNKNOWN_FIELD},
             {"[point]\n{attribute }\n", PRF_UNKNOWN_FIELD},
             {"[setup]\n{attribute Mat}\n", PRF_UNKNOWN_FIELD},
             {"[head]\n{id}\n", PRF_UNKNOWN_FIELD},
             {"[point]\n{id", PRF_UNKNOWN_FIELD},
             {"[point]\n{id:999999999}\n", PRF_UNKNOWN_FIELD},
             {"text without a block\n", PRF_UNKNOWN_FIELD}})
        EXPECT_EQ(print(format), result) << format;
    ControllerC controller;
    EXPECT_EQ(controller.Printf(&job, run, "\\Card\\Convert\\NONE.frt", OUTPUT), PRF_NO_FORMAT_FILE);
    write(FORMAT, "[head]\nnew\n");
    EXPECT_EQ(controller.Printf(&job, run, FORMAT, "\\Card\\..\\TEST.txt"), PRF_NOT_WRITTEN);
    job.Close();
    write(FORMAT, "[point]\n{id}\n");
    EXPECT_EQ(controller.Printf(&job, run, FORMAT, OUTPUT), PRF_NO_JOB);
    EXPECT_EQ(read(OUTPUT), "old");
}

}  // namespace

}  // namespace PRF
