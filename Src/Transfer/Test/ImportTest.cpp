/*
 * Checks the import of point lists, from the bytes of a file up to the points, codes and messages
 * that result. The fixture writes a small file and either reads it back as points, imports it into
 * a job, or leaves it to the import page. A shared model carries the file name, the format and the
 * target job from one step to the next. Questions are answered by key numbers that have to be set
 * before the import starts. Later tests add measured points, setups or lines to the job, to see
 * what an import does to them.
 */
#include "../../../Platform/JobDb/Test/PowerCut.h"
#include "../../Framework/Test/InstrumentTest.h"

#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_CodeOf.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_JobManagement.h"
#include "Jobs/FWK_NamedRecords.h"
#include "Jobs/FWK_TransactionManager.h"
#include "PointEntry/FWK_CodeValues.h"
#include "Points/FWK_PointsOfId.h"
#include "Points/FeaturesOnPoints.h"
#include "Transfer/FWK_DefineImport.h"
#include "Transfer/FWK_ImportApplication.h"
#include "Transfer/FWK_ImportToJob.h"

#include <filesystem>
#include <fstream>
#include <numbers>

#include "GUI_Config.h"
#include "GUI_MessageDialog.h"
#include "ODM/Setups.h"
#include "ODM/TotalStation.h"
#include "ODM/UsedIds.h"
#include "UTL_Files.h"

namespace FWK::ImportToJobFun {

using namespace std::string_literals;

namespace {

using ModelT = ImportToJobModelC;
using ResultT = ImportDataFromFileToJobC::ResultT;
using DescriptorT = ODM::DbCodeDescriptorC;

// Gives each test a default job on the card and a model that points to it. The keys used as
// answers are 1 to cancel, 3 for yes to all, 4 for yes, 5 for no to all and 6 for no.
class ImportTest : public InstrumentTest {
protected:
    ImportTest()
    {
        ODM::DbDatabaseInfoC info;
        // Fills info with the job it made, whose database name the model needs to find it.
        JobManagementControllerC::CreateDefaultJob(&info, AppSystemInfoC::MEM_Card);
        model->SetDbFileName(info.GetDatabaseName());
        model->SetToJobDevice(AppSystemInfoC::MEM_Card);
    }

    // Puts the text where the model looks for a file of this type and sets type and name in the
    // model. A later call replaces the file.
    void write(const std::string& text, ImportDataT type = IDT_ASCII)
    {
        model->SetDataFileType(type);
        model->SetDataFileName(type == IDT_RSF ? "P.RSF" : "P.TXT");
        // Binary mode, so that line ends, zero bytes and encodings reach the file as the test
        // wrote them. The stream is a temporary and is closed at the end of this statement, so a
        // reader finds the whole text.
        std::ofstream(UTL::HostPath(DataFilesComboBoxCtrlC::GetPath(DEV_PCCard, type)) + "/" +
                          model->GetDataFileName().ToNarrow(),
                      std::ios::binary)
            << text;
    }

    // Parses the text without touching a job. Points that could not be used are returned as well;
    // the callers ask IsUsable.
    std::vector<ImportedPointT> read(const std::string& text, ImportDataT type = IDT_ASCII)
    {
        write(text, type);
        const auto reader = DataFileReaderBaseC::Create(*model);
        EXPECT_TRUE(reader->openDataFile(model->GetDataFilePath()));
        std::vector<ImportedPointT> points;
        // The reader tells the end of the file by an empty result.
        while (const auto point = reader->getNextPoint())
            points.push_back(*point);
        return points;
    }

    /** What was imported and skipped. */
    std::pair<unsigned long, unsigned long> import(const std::string& text, ResultT expected)
    {
        // Expected questions must have their answers set before this call, because the import asks
        // while it runs. The file is written anew each time, under the same name.
        write(text);
        std::pair<unsigned long, unsigned long> counts;
        EXPECT_EQ(ImportDataFileToJob(*model, counts.first, counts.second), expected);
        return counts;
    }

    // A missing point gives 0, so tests that check for one use eastings other than 0. The second
    // ordinate is the easting; the northing comes first in a position, though second in the files
    // here.
    static double eastingOf(const char* id)
    {
        const auto* job = JobManagementControllerC::GetDatabase(JM_Measurement, false);
        const auto point = DBCommonFunctionsC::CheckIfTechPointExistsRef(id, 2, job, false);
        return point.IsNull() ? 0 : point->GetPosition().GetOrd2();
    }

    // Initialised before the body of the constructor runs, which already uses it.
    UTL::RefPtrC<ModelT> model = new ModelT;
};

}  // namespace

TEST_F(ImportTest, TextFiles)
{
    // One file, the separator to read it with, and what should come of it.
    struct CaseT {
        const char* what;
        unsigned char delimiter;
        std::string text;
        // The ids of the usable points in the order of the file. Lines that were read but hold no
        // usable point are missing here.
        std::vector<std::string> usable;
        // Of the first point in the file only.
        double height;
    };
    // Some of the reasons behind the rows: 300,12 is 300.12 between semicolons, but 1,234,567 and
    // 1,234.5 have commas for thousands and spoil their line. NEUSTÄDTER-STR-1 has 16 characters
    // and 17 bytes in UTF-8, so it stays whole, while the longer row of Ü is cut to 16. A quote
    // that is never closed is taken as a letter. The suffix s keeps zero bytes in the text, and
    // \000 takes three octal digits, so the digit behind it is a character of its own.
    const CaseT cases[] = {
        {"fields in order", ModelT::DEL_COMMA, "P1,100.5,200.25,3.5\r\nP2,1,2,4\r\n", {"P1", "P2"}, 3.5},
        {"joined spaces", ModelT::DEL_SPACE, "  P1   100   200   3.5\n", {"P1"}, 3.5},
        {"a line for each field", ModelT::DEL_LINE_FEED, "P1\n1\n2\n3.5\nP2\n4\n5\n6\n", {"P1", "P2"}, 3.5},
        {"empty lines end nothing",
         ModelT::DEL_COMMA,
         "P1,1,2,3.5\n\n\n\n\n\n\n\nP2,1,2,3\n",
         {"P1", "P2"},
         3.5},
        {"a long line ends nothing",
         ModelT::DEL_COMMA,
         "P1,1,2,3.5," + std::string(2000, 'x') + "\nP2,1,2,3\n",
         {"P1", "P2"},
         3.5},
        {"an endless line holds no point",
         ModelT::DEL_COMMA,
         "P1,1,2,3.5\nP2,1,2,3," + std::string(100000, 'x') + "\nP3,1,2,3\n",
         {"P1", "P3"},
         3.5},
        {"a dash is no coordinate", ModelT::DEL_COMMA, "P1,1,2,3.5\nP2,-,2,-\nP3,1e3,2,3\n", {"P1"}, 3.5},
        {"the mark of UTF-8",
         ModelT::DEL_COMMA,
         "\xEF\xBB\xBF"
         "P1,1,2,3.5\n",
         {"P1"},
         3.5},
        {"UTF-16 of a spreadsheet",
         ModelT::DEL_TAB,
         "\xFF\xFE"s
         "P\0001\0\t\0001\0\t\0002\0\t\0003\0.\0005\0\r\0\n\0\xDC\0\t\0001\0\t\0002\0"s,
         {"P1", "Ü"},
         3.5},
        {"no text", ModelT::DEL_COMMA, "P\t1,1,2,3.5\nP\0002,1,2,3\nP3\x1B,1,2,3\n"s, {"P 1"}, 3.5},
        {"characters that nobody sees are no letters of an id",
         ModelT::DEL_COMMA,
         "\xC2\xA0P1\x7F,1,2,3.5\n\xC2\xA0,1,2\n",
         {"P1"},
         3.5},
        {"sixteen characters, not bytes",
         ModelT::DEL_COMMA,
         "NEUSTÄDTER-STR-1,1,2,3.5\nÜÜÜÜÜÜÜÜÜÜÜÜÜÜÜÜÜ,1,2,3\n",
         {"NEUSTÄDTER-STR-1", "ÜÜÜÜÜÜÜÜÜÜÜÜÜÜÜÜ"},
         3.5},
        {"no number has so many digits",
         ModelT::DEL_COMMA,
         "P1,1,2,3.5\nP2," + std::string(400, '9') + ",2,3\nP3,1," + std::string(12, '9') + ",3\n",
         {"P1"},
         3.5},
        {"lines of serial devices", ModelT::DEL_COMMA, "P1,1,2,3.5\rP2,1,2,3\r", {"P1", "P2"}, 3.5},
        {"a place that cannot be read leaves no height",
         ModelT::DEL_SEMICOLON,
         "P1;1;2;3.5\nP2;1O5;2.5;3\n",
         {"P1"},
         3.5},
        {"decimal commas, but none for thousands",
         ModelT::DEL_SEMICOLON,
         "P1;428333,686;5539119,803;300,12\nP2;1,234,567;2;3\nP3;1,234.5;2;3\nP4;1;2,;3\n",
         {"P1"},
         300.12},
        {"commas for thousands beside decimal points",
         ModelT::DEL_TAB,
         "P1\t1.5\t2\t3.5\nP2\t1.5\t2\t1,234\nP3\t1,234\t2.5\t3\n",
         {"P1"},
         3.5},
        {"decimal commas between tabs", ModelT::DEL_TAB, "P1\t-1,5\t2\t-0,5\n", {"P1"}, -0.5},
        {"decimal commas between spaces", ModelT::DEL_SPACE, "P1  1,5  2,5  3,5\nP2, 1, 2, 3\n", {"P1"}, 3.5},
        {"commas that separate are no decimal commas",
         ModelT::DEL_COMMA,
         "P1,1,2,3.5\nP2,\"1,5\",\"2,5\",3\n",
         {"P1"},
         3.5},
        {"separators and quotes within quotes",
         ModelT::DEL_COMMA,
         "\"A,1\",\"1\",2,3.5\n\"12\"\" pipe\",1,2,3\n\",1,2,3\n",
         {"A,1", "12\" pipe", "\""},
         3.5},
        {"heights alone", ModelT::DEL_COMMA, "P1,,,3.5\nP2,,,20001\n", {"P1"}, 3.5},
    };
    for (const CaseT& test : cases) {
        // Names the row in a failure, as the checks are the same for all rows.
        SCOPED_TRACE(test.what);
        model->SetDelimiter(test.delimiter);
        std::vector<std::string> usable;
        for (const ImportedPointT& point : read(test.text))
            if (point.IsUsable())
                usable.push_back(point.pointId.ToNarrow());
        // Compares order and number too, so a point too many fails as well as one too few.
        EXPECT_EQ(usable, test.usable);
        EXPECT_EQ(read(test.text).front().height, test.height);
    }
}

// A header line is passed over, but a line there that reads as a point is counted as skipped, so
// the user learns of it. A true heading such as Id,E,N,H is not counted.
TEST_F(ImportTest, TellsOfAPointInTheHeader)
{
    model->SetHeaderLineNr(1);
    EXPECT_EQ(import("P1,1,2,3\nP2,4,5,6\n", ImportDataFromFileToJobC::RES_Done), std::pair(1ul, 1ul));
    EXPECT_EQ(import("Id,E,N,H\nP3,1,2,3\n", ImportDataFromFileToJobC::RES_Done), std::pair(1ul, 0ul));
}

// In these files a word starts with its kind: 11 is the id, 81 the easting, 82 the northing and 83
// the height. The digit before the sign is the unit. With unit 0 the value counts thousandths of a
// metre, so 00012345 is 12.345.
TEST_F(ImportTest, WordsOfASerialFile)
{
    const auto points = read("110001+0000A101 81..00+00012345 82..00-00067890 83..00+00001000 \n"
                             // Words of an unknown unit have no value.
                             "110002+0000A102 81..05+00012345 82..00+00067890 \n",
                             IDT_RSF);
    ASSERT_EQ(points.size(), 2u);
    // The zeros that fill up the word are no part of the id.
    EXPECT_EQ(points[0].pointId, "A101");
    EXPECT_EQ(points[0].easting, 12.345);
    EXPECT_EQ(points[0].northing, -67.89);
    EXPECT_EQ(points[0].height, 1.0);
    // Unit 5 is not known. Taking its number for metres would place the point wrongly, so it has
    // no coordinates and can't be used.
    EXPECT_FALSE(points[1].IsUsable());
    // 100,000 counts of each unit
    for (const auto& [unit, metres] :
         {std::pair("0", 100.0), {"1", 30.48006}, {"6", 10.0}, {"7", 3.048006}, {"8", 1.0}}) {
        // The same 100,000 counts are 100 m at a thousandth of a metre, 10 m at a tenth of that
        // and 1 m at a hundredth. Units 1 and 7 are feet: 100 and 10 US survey feet make 30.48006
        // m and 3.048006 m.
        const auto counts = read("110003+0000A103 83..0"s + unit + "+00100000 \n", IDT_RSF);
        ASSERT_EQ(counts.size(), 1u);
        // A height that was not read counts as 0 here and fails the comparison with any of the
        // units.
        EXPECT_NEAR(counts[0].height.value_or(0), metres, 1e-5) << unit;
    }

    // A letter takes one place, whatever it takes in the file.
    for (const char* const id : {"PÖST1", "P\xD6ST1"}) {
        // The id fills eight places as three zeros and five letters. Ö is two bytes in UTF-8 and
        // one in the other spelling, and neither may shift the end of the word. The id also comes
        // last here, after the coordinates.
        const auto named = read("81..00+00012345 82..00+00067890 11....+000"s + id + " \n", IDT_RSF);
        ASSERT_EQ(named.size(), 1u);
        EXPECT_EQ(named[0].pointId, "PÖST1");
    }
}

// Imports a point twice, the second time with some fields empty. An empty field must not erase
// what the point has, and the parts from both files have to form one full position.
TEST_F(ImportTest, WhatTheFileDoesNotSayStaysAsThePointHasIt)
{
    constexpr auto DONE = ImportDataFromFileToJobC::RES_Done;
    struct CaseT {
        const char* before;
        const char* after;
        SDI::CoordinatePointC place;
    };
    // The place is given as northing, easting, height. A,100,200,3 followed by A,,,5 keeps 200 and
    // 100 and takes the height 5.
    const CaseT cases[] = {{"A,100,200,3", "A,,,5", {200, 100, 5}},
                           {"B,100,200,3", "B,7,8,", {8, 7, 3}},
                           {"C,,,3", "C,7,8,", {8, 7, 3}},
                           {"D,100,200,", "D,,,5", {200, 100, 5}},
                           {"E,100,200,3", "E,7,8,9", {8, 7, 9}}};
    for (const CaseT& test : cases) {
        SCOPED_TRACE(test.after);
        import(test.before, DONE);
        // Yes to replacing the point, which the job has from the first import.
        answer(4);
        import(test.after, DONE);
        const auto* job = JobManagementControllerC::GetDatabase(JM_Measurement, false);
        // The first letter of the line is the id.
        const auto position = DBCommonFunctionsC::GetMain(StringC(test.before).Left(1), job)->GetPosition();
        EXPECT_TRUE(position.GetCoords() == test.place);
        // Even where one import brought the height and the other the place, the result counts as a
        // full position.
        EXPECT_EQ(position.GetCoordinateSubClass(), SDI::PositionC::SUBCLASS_FULL);
    }
}

// An imported height belongs to the point and not to one measurement. It has to stay in force when
// the point is measured again.
TEST_F(ImportTest, AHeightGoesOnFollowingTheMeasurementsOfItsPoint)
{
    auto* job = JobManagementControllerC::GetDatabase(JM_Measurement, false);
    // Stores a new measurement of point A at the given northing, with a height of 3 that should
    // not show once 312 was imported.
    const auto measure = [&](double north) {
        TransactionManagerC::Write([&] {
            using CrsT = SDI::CoordinateReferenceSystemC;
            SDI::PositionC place({CrsT::SYSTEM_GRID, CrsT::DATUM_LOCAL, CrsT::HEIGHT_ORTHOMETRIC},
                                 {north, 7, 3});
            place.SetCoordinateClass(SDI::PositionC::CLASS_MEASURED);
            auto* point = ODM::DbTechnicalPointC::CreateTechnicalPoint(job);
            point->SetAbstractPoint(NamedPoint(job, L"A"));
            point->SetPosition(place);
            RunThroughShown(L"A", job);
        });
    };
    // Without averaging, one measurement is shown as it is and not as a mean of 99 and 10.
    TransactionManagerC::Write([&] { job->GetJobObject()->SetAveragingMode(ODM::DbJobC::AM_None); });
    measure(99);
    answer(4);
    import("A,,,312", ImportDataFromFileToJobC::RES_Done);
    // The first round sees the measurement made before the import, the second the one made at
    // northing 10 after it. Both must have the height 312.
    for (const double north : {99., 10.}) {
        const auto shown = DBCommonFunctionsC::GetMain(L"A", job)->GetPosition();
        EXPECT_TRUE(shown.GetCoords() == SDI::CoordinatePointC(north, 7, 312));
        measure(10);
    }
}

TEST_F(ImportTest, PointsAndCodesOfTheJob)
{
    // Codes are in the fifth field; lines that end before it are accepted all the same.
    model->SetCodePos(5);
    std::string many;
    for (int i = 0; i < 120; ++i)
        many += "P" + std::to_string(i) + ",100,200,3,TREE\n";
    // P1,5 has an easting only, so it is the one line skipped.
    EXPECT_EQ(import(many + "P1,5\n", ImportDataFromFileToJobC::RES_Done), std::pair(120ul, 1ul));
    const auto* job = JobManagementControllerC::GetDatabase(JM_Measurement, false);
    // The import made the code along with the points, and its origin says so, which sets it apart
    // from codes of a codelist.
    EXPECT_EQ(OriginOf(DBCommonFunctionsC::GetCode("TREE", DescriptorT::IUK_PointCode, false, job, false)),
              CO_WithPoint)
        << "the codelist fills it in";

    // No for one point, then yes for all others.
    answer(6);
    // The answers are used up in order: P0 is refused and keeps 100, and the yes given for P1
    // covers P2 too.
    answer(3);
    EXPECT_EQ(import("P0,7,8\nP1,7,8\nP2,7,8\n", ImportDataFromFileToJobC::RES_Done), std::pair(2ul, 1ul));
    EXPECT_EQ(eastingOf("P0"), 100);
    EXPECT_EQ(eastingOf("P1"), 7);
    EXPECT_EQ(eastingOf("P2"), 7);

    answer(1);
    // Cancelling ends the import at P0, which counts as skipped. NEW comes later in the file and
    // is not reached.
    EXPECT_EQ(import("P0,9,9\nNEW,9,9\n", ImportDataFromFileToJobC::RES_Cancelled), std::pair(0ul, 1ul));
    EXPECT_EQ(eastingOf("NEW"), 0);
}

// Gives a code three attributes with the same default text but a different status, then imports a
// point with that code.
TEST_F(ImportTest, CodesComeWithTheValuesThatTheyMustHave)
{
    using AttributeT = ODM::DbCodeAttributeDescriptorC;
    JobHelperC helper;
    auto* const job = helper.Open(JobHelperC::JUT_MeasJob);
    EXPECT_TRUE(TransactionManagerC::Write([job] {
        auto* const kerb = DescriptorT::CreateCodeDescriptor(job);
        kerb->SetCodeId(L"KERB");
        kerb->SetIntendedUse(DescriptorT::IUK_PointCode);
        // The status is the only thing in which the three differ, apart from their names.
        for (const auto& [name, status] : {std::pair(L"Stone", AttributeT::CAS_Fixed),
                                           {L"Note", AttributeT::CAS_Mandatory},
                                           {L"Width", AttributeT::CAS_Default}}) {
            auto* const attribute = AttributeT::CreateCodeAttributeDescriptor(job);
            attribute->SetCodeDescriptor(kerb);
            attribute->SetAttrDescrName(name);
            attribute->SetValueType(ODM::DbVariantC::VT_WString);
            attribute->SetDefault(AttributeValue(L"usual", ODM::DbVariantC::VT_WString));
            attribute->ModifyCodeAttrDescrStatus(status, 0);
        }
    }));
    model->SetCodePos(5);
    EXPECT_EQ(import("P1,1,2,3,KERB\n", ImportDataFromFileToJobC::RES_Done), std::pair(1ul, 0ul));
    std::vector<StringC> values;
    for (const auto& value : StoredValues(*CodeOf(DBCommonFunctionsC::GetMain(L"P1", job))))
        values.push_back(AttributeText(value));
    // Only the fixed value is filled in. The mandatory one and the one with a default stay empty,
    // as nobody entered or confirmed them.
    EXPECT_EQ(values, (std::vector<StringC>{L"usual", L"", L""}));
}

// Ids and codes are cut to 16 letters, which can make two names the same. The first one keeps the
// name; a later one must not be taken for it, or one point would silently replace another.
TEST_F(ImportTest, NamesThatDifferBehindTheirLastLetterAreNotOne)
{
    model->SetCodePos(5);
    // All three stones become Boundary-Stone-0. North-Corner-01 has 15 letters, and with " B" it
    // is cut to the same id and a blank. Both lamps become Streetlamp-doubl.
    write("Boundary-Stone-001,1,2,3,Streetlamp-double-arm\n"
          "Boundary-Stone-002,10,2,3,\n"
          "Boundary-Stone-003,10,2,3,\n"
          "North-Corner-01,5,2,3,Streetlamp-double-pole\n"
          "North-Corner-01 B,10,2,3,\n");
    unsigned long imported = 0;
    unsigned long skipped = 0;
    StringC reason;
    EXPECT_EQ(ImportDataFileToJob(*model, imported, skipped, &reason), ImportDataFromFileToJobC::RES_Done);
    // Imported are the first stone and the first corner. The corner comes in without its code,
    // since that one would have merged with the other lamp.
    EXPECT_EQ(std::pair(imported, skipped), std::pair(2ul, 3ul));
    // The two are the id of the stone and the code of its lamp; names left out are told separately
    // behind it.
    EXPECT_EQ(reason.Find(L"Ids or codes shortened to 16 letters: 2. Left out"), 0) << reason.ToNarrow();
    EXPECT_NE(reason.Find(L"Boundary-Stone-002, Streetlamp-double-pole"), -1);
    EXPECT_EQ(eastingOf("Boundary-Stone-0"), 1);
    EXPECT_EQ(eastingOf("North-Corner-01"), 5);
    const auto* job = JobManagementControllerC::GetDatabase(JM_Measurement, false);
    // The one code in use is that of the first stone.
    EXPECT_EQ(ODM::DbCodeInstanceExtentC(job).Cardinality(), 1u);
}

// Names longer than 16 letters can exist in the job already. The file then has to find them whole
// instead of being cut and refused.
TEST_F(ImportTest, LongNamesThatTheJobHasComeBackWhole)
{
    // The two codes share their first 16 letters, "Oak tree of the ", so cutting them would make
    // them one.
    constexpr wchar_t OAK[] = L"Oak tree of the office", PINE[] = L"Oak tree of the forester",
                      STONE[] = L"Boundary-Stone-001";
    model->SetCodePos(5);
    import("P1,1,2,3,\n", ImportDataFromFileToJobC::RES_Done);
    auto* job = JobManagementControllerC::GetDatabase(JM_Measurement, false);
    TransactionManagerC::Write([&] {
        for (const wchar_t* const code : {OAK, PINE}) {
            auto* const made = DescriptorT::CreateCodeDescriptor(job);
            made->SetCodeId(code);
            made->SetIntendedUse(DescriptorT::IUK_PointCode);
        }
        // Renames the imported P1, so that the job has a point with an id of 18 letters.
        DBCommonFunctionsC::GetAbstractPoint(L"P1", job)->SetPointId(STONE);
    });
    answer(4);
    const std::string file =
        "Boundary-Stone-001,10,2,3,Oak tree of the office\nP2,1,2,3,Oak tree of the forester\n";
    // The first line replaces the renamed point, and the second adds P2.
    EXPECT_EQ(import(file, ImportDataFromFileToJobC::RES_Done), std::pair(2ul, 0ul));
    job = JobManagementControllerC::GetDatabase(JM_Measurement, false);
    // Two points and two codes mean that nothing was doubled under a shortened name.
    EXPECT_EQ(ODM::DbTechnicalPointExtentC(job).Cardinality(), 2u);
    EXPECT_EQ(ODM::DbCodeDescriptorExtentC(job).Cardinality(), 2u);
    EXPECT_EQ(ODM::DbCodeInstanceExtentC(job).Cardinality(), 2u);
}

// Small numbers with many decimals look like degrees. The import asks before it takes them for
// metres.
TEST_F(ImportTest, DegreesAreNoMetresUnlessTheUserSaysSo)
{
    // No for all, after a point that is in metres.
    answer(5);
    // P1 has three decimals and comes in unasked. P2 raises the question, and no for all covers P3
    // as well, where one number with five decimals is enough.
    EXPECT_EQ(import("P1,50.927,11.586\nP2,50.927123456,11.586234567\nP3,-50.92712,170.5\n",
                     ImportDataFromFileToJobC::RES_Done),
              std::pair(1ul, 2ul));
    EXPECT_EQ(eastingOf("P2"), 0);
    // One yes is enough, since 5650.92712 in P4 is too great to be degrees.
    answer(4);
    import("P2,50.927123456,11.586234567\nP4,5650.92712,11.5\n", ImportDataFromFileToJobC::RES_Done);
    EXPECT_EQ(eastingOf("P2"), 50.927123456);

    // The numbers count, not what they are in metres; millimetres are finer in kilometres.
    GUI::ConfigC::Instance()->SetUnitDistance(GUI::ConfigC::UD_Kilometre);
    // In kilometres, six decimals are millimetres, which is usual for coordinates; nine would be
    // far finer than anyone measures.
    EXPECT_TRUE(read("P,50.927123456,11.586234567\n").front().mayBeDegrees);
    EXPECT_FALSE(read("P,50.927123,11.586234\n").front().mayBeDegrees);
    // The configuration is shared by the whole program, so the unit is put back before going on.
    GUI::ConfigC::Instance()->SetUnitDistance(GUI::ConfigC::UD_Metre);
    model->SetDelimiter(ModelT::DEL_SEMICOLON);
    EXPECT_TRUE(read("P;50,927123456;11,586234567\n").front().mayBeDegrees);
    // Five decimals again, but numbers of this size can't be degrees.
    EXPECT_FALSE(read("P;428333,68612;5539119,80312\n").front().mayBeDegrees);
}

// An error while reading must not look like the end of the file, or a list cut short would pass as
// complete.
TEST_F(ImportTest, AFileThatBreaksOffIsNoSuccess)
{
    write("P1,1,2,3\n");
    // The path is built by writing the file once; a folder then takes its place under the same
    // name.
    const std::string path = UTL::HostPath(model->GetDataFilePath());
    std::filesystem::remove(path);
    // A folder can be opened and not read, as a file on a worn card.
    std::filesystem::create_directory(path);
    unsigned long imported = 0;
    unsigned long skipped = 0;
    EXPECT_EQ(ImportDataFileToJob(*model, imported, skipped), ImportDataFromFileToJobC::RES_Failed);
}

// When something else closes the question, that is no answer. The import has to end there instead
// of asking again for each of the remaining points.
TEST_F(ImportTest, NobodyIsAskedOnceTheQuestionWasClosedByOthers)
{
    std::string points, moved;
    for (int i = 0; i < 5; ++i) {
        points += "P" + std::to_string(i) + ",1,2,3\n";
        moved += "P" + std::to_string(i) + ",7,8,9\n";
    }
    import(points, ImportDataFromFileToJobC::RES_Done);
    // All five points are moved, so asking for each would count 5 instead of 1.
    int questions = 0;
    driver.AtModal([&] {
        ++questions;
        GUI::ForceModalDialogClose();
    });
    import(moved + "NEW,1,2,3\n", ImportDataFromFileToJobC::RES_Cancelled);
    EXPECT_EQ(questions, 1);
    EXPECT_EQ(eastingOf("NEW"), 0);
}

// Cuts the written data at many places and opens what is left. A job may lack the last points, but
// must not hold a point without its code.
TEST_F(ImportTest, LossOfPowerLeavesWholePoints)
{
    // The question comes when P0 to P29 are read, so 30 new points have to be stored by then. The
    // other 40 follow after the answer.
    constexpr int BEFORE_QUESTION = 30, POINTS = 70;
    model->SetCodePos(5);
    import("OLD,1,2,3,TREE\n", ImportDataFromFileToJobC::RES_Done);
    auto* job = JobManagementControllerC::GetDatabase(JM_Measurement, false);
    const std::string name = job->GetDBName();
    std::string text;
    for (int i = 0; i < POINTS; ++i)
        text +=
            (i == BEFORE_QUESTION ? "OLD,7,8,9,TREE\n" : "") + ("P" + std::to_string(i)) + ",1,2,3,BUSH\n";

    // A connection of its own, by which the cut copies are opened later without the job
    // management.
    ODM::DbConnectionC jobs;
    jobs.Connect("\\card\\JDF");
    const std::string path = UTL::HostPath("\\card\\JDF\\" + name + ".xcf");
    // Made after OLD was imported, so each cut leaves a job that has at least this point.
    ODM::PowerCutC power(path);
    driver.AtModal([&] {
        // While the question is open, everything before it counts as confirmed: a later cut must
        // not lose it.
        power.Confirm();
        driver.F(4);
    });
    import(text, ImportDataFromFileToJobC::RES_Done);
    power.Confirm();
    // The job is closed before its file is opened again under the same name below.
    JobManagementControllerC::CloseDatabase(JM_Measurement);

    int cuts = 0;
    power.Cut(60, [&](int confirmed) {
        ++cuts;
        ODM::DbDatabaseC cut;
        cut.UseConnection(&jobs);
        cut.Open(name, ODM::DbDatabaseC::AS_Write);
        // OLD was there before, so it is not counted among the new points.
        const auto points = static_cast<int>(ODM::DbTechnicalPointExtentC(&cut).Cardinality()) - 1;
        constexpr int STORED[] = {0, BEFORE_QUESTION, POINTS};
        // After a confirmation there may be its points or, if the next step was already written,
        // those of the next one: with 1 confirmed, 30 or 70. After the second only 70 will do, and
        // the test for 2 keeps the index within the table.
        EXPECT_TRUE(points == STORED[confirmed] || (confirmed < 2 && points == STORED[confirmed + 1]))
            << points << " after " << confirmed;
        // Each new point and OLD has one code, so a smaller number would mean a point stored
        // without it.
        EXPECT_EQ(ODM::DbCodeInstanceExtentC(&cut).Cardinality(), points + 1);
    });
    // Makes sure that the checks above ran at all.
    EXPECT_GT(cuts, 30);
}

// Imports into a job other than the one the fixture made, and expects that job to be the one for
// measurements afterwards.
TEST_F(ImportTest, TheJobOfTheImportIsInUseUnderItsName)
{
    ODM::DbDatabaseInfoC site;
    JobManagementControllerC::CreateDefaultJob(&site, AppSystemInfoC::MEM_Internal);
    model->SetDbFileName(site.GetDatabaseName());
    model->SetToJobDevice(AppSystemInfoC::MEM_Internal);
    import("P1,100,200,3\n", ImportDataFromFileToJobC::RES_Done);
    EXPECT_EQ(JobManagementControllerC::GetDevice(JM_Measurement), AppSystemInfoC::MEM_Internal);
    const auto& info = *JobManagementControllerC::GetDBInfo(JM_Measurement);
    EXPECT_EQ(info.GetDatabaseName(), site.GetDatabaseName());
    EXPECT_FALSE(info.GetJobName().IsEmpty()) << "lists look for it";
}

// Builds a setup whose backsight has no coordinates yet. Importing these fixes the orientation, so
// the point measured from the station has to turn about it, in the projection of the job that
// holds them.
TEST_F(ImportTest, AnImportedBacksightTurnsPointsInTheSystemOfTheirJob)
{
    ODM::DbDatabaseInfoC info;
    JobManagementControllerC::CreateDefaultJob(&info, AppSystemInfoC::MEM_Internal);
    model->SetDbFileName(info.GetDatabaseName());
    model->SetToJobDevice(AppSystemInfoC::MEM_Internal);
    JobHelperC site;
    ODM::DbDatabaseC* const job = site.Open(info, AppSystemInfoC::MEM_Internal, ODM::DbJobC::JK_Job);
    using CrsT = SDI::CoordinateReferenceSystemC;
    using PositionT = SDI::PositionC;
    using SetupT = SDI::OptoSetupDataC;
    // Kept outside the transaction, to look at the same point again after each import.
    ODM::DbTechnicalPointRefC measured;
    TransactionManagerC::Write([&] {
        CVT::UtmPrjParamC zone;
        // The middle meridian of zone 33 is 15 degrees or pi / 12. The station lies on it at the
        // equator, so its grid place is easting 500,000 and northing 0.
        zone.SetZoneNumber(33);
        FirstRecordByName<ODM::DbTransformationSetC>(job)->SetProjection(
            ODM::DbProjectionC::CreateProjection(job, ODM::DbProjectionC(L"UTM 33", 0, 0, zone)));
        const auto add = [&](const wchar_t* id, const PositionT& position) {
            auto* const point = ODM::DbTechnicalPointC::CreateTechnicalPoint(job);
            point->SetAbstractPoint(NamedPoint(job, id));
            point->SetPosition(position);
            point->SetCoordinateClass(PositionT::CLASS_MEASURED);
            return ODM::DbTechnicalPointRefC(point);
        };
        // The station was measured with the receiver, on the meridian of the zone.
        SetupT data;
        data.SetSetupMethod(SetupT::SETUP_UNKNOWN_BACKSIGHT);
        auto* const setup = ODM::DbOptoInstrumentSetupC::CreateOptoInstrumentSetup(job);
        setup->SetOptoSetupData(data);
        setup->SetStationTechPoint(
            add(L"S", {{CrsT::SYSTEM_ELLIPSOIDAL, CrsT::DATUM_WGS84, CrsT::HEIGHT_ELLIPSOIDAL},
                       {0, std::numbers::pi / 12, 100}}));
        // Stores a sight from the station to a point. No direction is set, so both points are seen
        // in the same one. A distance of 0 stands for none and leaves the status empty, as for the
        // backsight.
        const auto measure = [&](const ODM::DbTechnicalPointRefC& point, double distance) {
            const ODM::DbApplicationRefC run = ODM::DbApplicationC::CreateApplication(job, L"", 0, 1);
            run->SetInstrumentSetup(setup);
            SDI::OptoMeasDataC sight;
            sight.SetHorizontalDistance(distance);
            sight.SetMeasurementStatus(distance > 0 ? SDI::OptoMeasDataC::HAS_HORIZONTAL_DISTANCE |
                                                          SDI::OptoMeasDataC::HAS_HEIGHT_DIFF
                                                    : 0);
            auto* const measurement = ODM::DbOptoMeasurementC::CreateOptoMeasurement(job);
            measurement->SetOptoMeasData(sight);
            measurement->SetApplication(run);
            measurement->SetOptoInstrumentSetup(setup);
            measurement->SetResultTechPoint(point);
            point->SetCreatorApplication(run);
        };
        // The position is empty; only the import will tell where B is.
        const auto backsight = add(L"B", {});
        measure(backsight, 0);
        // Marks B as the backsight whose place is still to come, in line with the method of the
        // setup.
        backsight->ModifyStatus(ODM::DbTechnicalPointC::ST_UnknownBacksight, 0);
        setup->SetBackSideTechPoint(backsight);
        // A preliminary place, 10 m north of the station, which holds until the orientation is
        // known.
        measured =
            add(L"M", {{CrsT::SYSTEM_GRID, CrsT::DATUM_LOCAL, CrsT::HEIGHT_ELLIPSOIDAL}, {10, 500'000, 100}});
        measure(measured, 10);
    });
    constexpr int YES = 4;
    // The answer for the question that follows is set while the first is open, and then the first
    // is confirmed.
    driver.AtModal([&] {
        answer(YES);
        driver.F(YES);
    });
    import("B,500100,0,100\n", ImportDataFromFileToJobC::RES_Done);
    // B lies east of the station. M is in the same direction at 10 m, so it turns from north to
    // east: northing 0, easting 500,010.
    EXPECT_NEAR(measured->GetPosition().GetOrd1(), 0, 0.01);
    EXPECT_NEAR(measured->GetPosition().GetOrd2(), 500'010, 0.01);

    // Moved, it turns them again: there is nothing else to do.
    driver.AtModal([&] {
        answer(YES);
        driver.F(YES);
    });
    import("B,500000,-100,100\n", ImportDataFromFileToJobC::RES_Done);
    // B is now south of the station, and M follows to northing -10.
    EXPECT_NEAR(measured->GetPosition().GetOrd1(), -10, 0.01);
}

// An import that moves the station or the backsight makes the orientation wrong, and the user has
// to be told. Other points and changes that don't matter to it must not cause the message.
TEST_F(ImportTest, WhoMovesTheStationOrItsBacksightIsToldToSetUpAgain)
{
    import("S,100,100,5\nB,200,100,5\nX,300,100,5\n", ImportDataFromFileToJobC::RES_Done);
    auto* job = JobManagementControllerC::GetDatabase(JM_Measurement, false);
    TransactionManagerC::Write([&] {
        auto* const setup = ODM::DbOptoInstrumentSetupC::CreateOptoInstrumentSetup(job);
        setup->SetStationTechPoint(DBCommonFunctionsC::GetMain(L"S", job));
        setup->SetBackSideTechPoint(DBCommonFunctionsC::GetMain(L"B", job));
    });
    constexpr int YES_ALL = 3, OK = 1;
    // Each row starts from what the rows before left in the job. isOther says that the list
    // differs from the job, so a question comes first; moved is the end of the message, empty if
    // none is due.
    struct {
        const char* list;
        bool isOther;
        const wchar_t* moved;
    } const cases[] = {
        {"S,100,100,5\nB,200,100,5\nX,300,100,5\n", false, L""},
        {"S,100,100,5\nB,200,100,6\nX,301,100,5\n", true, L""},
        {"S,100,100,5\nB,200,101,6\n", true, L": B. Set up the total station again."},
        {"S,100,100,5\nB,200,101,6\n", false, L""},
        {"S,100,100,4\nB,201,101,6\n", true, L": S, B. Set up the total station again."},
    };
    // In the second row B changes its height only, and X is not part of the setup, so nothing is
    // told. A new northing of B is told, and the same list again is not. In the last row the
    // height of the station alone is enough to name S.
    for (const auto& [list, isOther, moved] : cases) {
        StringC told;
        if (isOther)
            answer(YES_ALL);
        // Set only where a message is due, after the answer to the question about replacing.
        if (*moved)
            driver.AtModal([&] {
                told = driver.Screen().box->text;
                driver.F(OK);
            });
        import(list, ImportDataFromFileToJobC::RES_Done);
        EXPECT_TRUE(told.Str().ends_with(moved)) << list << told.ToNarrow();
    }
}

// A yes for all, given for a point that stays in its place, must not cover a point that would
// move.
TEST_F(ImportTest, WhoAgreesForPointsInTheirPlaceIsAskedForThoseThatWouldMove)
{
    auto* job = JobManagementControllerC::GetDatabase(JM_Measurement, false);
    TransactionManagerC::Write([&] {
        for (const wchar_t* id : {L"A", L"B"}) {
            using CrsT = SDI::CoordinateReferenceSystemC;
            // Northing 2, easting 1: the same place as A,1,2,3 in the file, whereas B moves there
            // by 112 m in easting.
            SDI::PositionC place({CrsT::SYSTEM_GRID, CrsT::DATUM_LOCAL, CrsT::HEIGHT_ORTHOMETRIC}, {2, 1, 3});
            place.SetCoordinateClass(SDI::PositionC::CLASS_MEASURED);
            auto* point = ODM::DbTechnicalPointC::CreateTechnicalPoint(job);
            point->SetAbstractPoint(NamedPoint(job, id));
            point->SetPosition(place);
        }
    });
    constexpr int YES_ALL = 3, NO = 6;
    std::vector<StringC> questions;
    // The handlers are nested because the second question appears as soon as the first is
    // answered. The inner one has to be set before the key is pressed.
    driver.AtModal([&] {
        questions.push_back(driver.Screen().box->text);
        driver.AtModal([&] {
            questions.push_back(driver.Screen().box->text);
            driver.F(NO);
        });
        driver.F(YES_ALL);
    });
    EXPECT_EQ(import("A,1,2,3\nB,113,2,3\n", ImportDataFromFileToJobC::RES_Done), std::pair(1ul, 1ul));
    ASSERT_EQ(questions.size(), 2u);
    EXPECT_EQ(questions[0].Find(L"another place"), -1);
    EXPECT_NE(questions[1].Find(L"another place"), -1);
}

// A point that the file has exactly as the job does needs no question. Here B differs by a
// millimetre in height, D gains a height and C moves by 50 m.
TEST_F(ImportTest, AsksOnlyForControlPointsThatTheFileHasOtherwise)
{
    constexpr auto DONE = ImportDataFromFileToJobC::RES_Done;
    constexpr int YES_ALL = 3, NO = 6;
    import("A,428100.123,5539100.457,300.001\nB,7,8,9\nC,7,8,9\nD,7,8,\n", DONE);
    std::vector<StringC> questions;
    driver.AtModal([&] {
        questions.push_back(driver.Screen().box->text);
        driver.AtModal([&] {
            questions.push_back(driver.Screen().box->text);
            driver.F(NO);
        });
        driver.F(YES_ALL);
    });
    // A, B and D come in, and C is refused. It comes last, after the yes for all given at B.
    EXPECT_EQ(import("A,428100.123,5539100.457,300.001\nB,7,8,9.001\nD,7,8,9\nC,57,8,9\n", DONE),
              std::pair(3ul, 1ul));
    ASSERT_EQ(questions.size(), 2u);
    EXPECT_EQ(questions[0], L"The job has a control point B already. Replace it?");
    EXPECT_EQ(questions[1].Find(L"The job has a control point C already, at another place."), 0);
    EXPECT_EQ(eastingOf("C"), 7) << "who agrees for points in their place is asked for others";
}

// Sets the format on the pages as a user would and imports with it, first for a text file and then
// for one with words.
TEST_F(ImportTest, FilesAreReadAsThePagesDescribeThem)
{
    // Goes down to a line of the page, opens its choice with Enter, goes down to an entry and
    // takes it with Enter. Zero steps take what is selected already.
    const auto chooseBelow = [this](int linesBelow, int entriesBelow) {
        for (const int steps : {linesBelow, entriesBelow}) {
            for (int i = 0; i < steps; ++i)
                driver.Key(GUI::KEYCODE_DOWN);
            driver.Enter();
        }
    };
    write("id;north;east;height\nP1;200;100;3\n");
    open(new ImportToJobControllerC);
    driver.F(2);
    chooseBelow(0, 3);
    chooseBelow(2, 1);
    chooseBelow(1, 1);
    // The line shows the order chosen for the fields: id, northing, easting, height, as in the
    // heading of the file.
    EXPECT_EQ(driver.Screen().lines.back().value, L"P;N;E;H;;;;;;");
    driver.F(1);
    driver.F(2, true);
    chooseBelow(0, 1);
    chooseBelow(1, 1);
    driver.F(1);
    chooseBelow(4, 1);
    answer(4);  // exact places
    driver.AtModal([this] {
        // Settings that change how numbers are read are told before the user goes on.
        EXPECT_NE(driver.Screen().box->text.Find(L"Heights: Ellipsoidal. Easting: Other sign."), -1);
        driver.F(6);
    });
    driver.F(1);
    const auto* const job = JobManagementControllerC::GetDatabase(JM_Measurement, false);
    const SDI::PositionC position = DBCommonFunctionsC::GetMain(L"P1", job)->GetPosition();
    // Northing 200 as it stands, easting 100 with the other sign and height 3.
    EXPECT_EQ(position.GetCoords(), SDI::PositionC({}, {200, -100, 3}).GetCoords());
    EXPECT_EQ(position.GetCRS().GetHeightKind(), SDI::CoordinateReferenceSystemC::HEIGHT_ELLIPSOIDAL);

    model->SetDataFileType(IDT_RSF);
    // The page works on the model of the fixture, so the read below follows what is chosen here.
    open(new DefineDataImportControllerC(model.get()));
    chooseBelow(0, 1);
    chooseBelow(1, 1);
    driver.F(1);
    const auto words = read("110001+0000A101 81..01+00010000 82..00+00002000 \n", IDT_RSF);
    // The axes are exchanged, so the 2.000 m of word 82 become the easting. The northing is 10
    // feet: 3.048 exactly, where US survey feet would give 3.048006.
    EXPECT_EQ(words[0].easting, 2);
    EXPECT_EQ(words[0].northing, 3.048) << "international feet";
}

// Runs through the import page and checks what it tells. The steps share one job, so points of
// earlier steps are still there in later ones.
TEST_F(ImportTest, FromThePage)
{
    write("P1,100,200,3\n");
    open(new ImportToJobControllerC);
    StringC message;
    // Answers the question about exactness, keeps the text of the message that follows and goes on
    // with F4. Both are set before F1, which starts the import.
    const auto importAndGoOn = [&] {
        answer(4);  // exact places
        driver.AtModal([&] {
            message = driver.Screen().box->text;
            driver.F(4);
        });
        driver.F(1);
    };
    importAndGoOn();
    const StringC noMap = L"Not on the map until the job has a coordinate system with a projection. ";
    EXPECT_EQ(message, noMap + L"Heights: Orthometric. P1 read as E 100.000 m, N 200.000 m, height 3.000 m. "
                               L"Imported: 1, skipped: 0. "
                               L"Import more?");
    write("P2,100,200\n");
    GUI::ConfigC::Instance()->SetUnitDistance(GUI::ConfigC::UD_IntFoot);
    importAndGoOn();
    GUI::ConfigC::Instance()->SetUnitDistance(GUI::ConfigC::UD_Metre);
    // A unit other than metres is named, and the point is shown in that unit, so that a wrong
    // choice can be seen.
    EXPECT_EQ(message, noMap + L"Unit: int. foot. P2 read as E 100.000 ft, N 200.000 ft, without a height. "
                               L"Imported: 1, skipped: 0. Import more?");
    write("P3,100,200,3\nP1,900,200,3\n");
    answer(4);  // exact places
    // The question comes for P1, which would move to 900. Cancelling stops there, but P3 before it
    // is stored already.
    driver.AtModal([&] { driver.F(1); });
    driver.F(1);
    EXPECT_EQ(driver.Screen().pageMessage, L"Heights: Orthometric. Stopped. Imported: 1.") << "P3 stays";
    // The separator is still a comma, so the line is one field and holds no point.
    write("P2;100;200;3\n");
    answer(4);  // exact places
    driver.AtModal([&] {
        message = driver.Screen().box->text;
        driver.F(6);
    });
    driver.F(1);
    EXPECT_EQ(message.Find(L"No line fits"), 0) << "also for who imports no more";
    EXPECT_EQ(eastingOf("P1"), 100);
    // A new model takes up the name of the last file from what was stored.
    EXPECT_EQ(UTL::RefPtrC<ModelT>(new ModelT)->GetDataFileName(), "P.TXT");

    // What follows the height in a line, the field set for the code, and what is told of text that
    // was not read.
    struct FieldsT {
        unsigned char codePos;
        const char* behind;
        const wchar_t* told;
    };
    // Only words are told of: an extra number like 0.012 is passed over. With no field for codes
    // TREE is reported with a hint to CONF; with field 5 set it is read, and Linden behind it is
    // reported.
    for (const auto& [codePos, behind, told] :
         {FieldsT{0, ",", L""},
          {0, ",0.012", L""},
          {0, ",\nR2,1,2,3,TREE", L"Field 5 (TREE) was not read: see CONF. "},
          {5, ",TREE,0.012", L""},
          {5, ",TREE,Linden", L"Field 6 (Linden) was not read. "}}) {
        write(std::string("R1,1,2,3") + behind + "\n");
        model->SetCodePos(codePos);
        // The page makes its own model from the stored settings, so they have to be stored before
        // it opens.
        ASSERT_TRUE(model->StoreConfig());
        open(new ImportToJobControllerC);
        importAndGoOn();
        EXPECT_NE(message.Find(StringC(L"height 3.000 m. ") + told + L"Imported"), -1) << message.ToNarrow();
    }

    model->SetCodePos(0);
    ASSERT_TRUE(model->StoreConfig());
    // A word where the height should be hints at a wrong order of the fields. An empty field, a
    // dash and n/a are usual ways to say that there is none, and are passed over.
    for (const auto& [fourth, told] : {std::pair("STONE", L"Field 4 (STONE) is no height: see CONF. "),
                                       {"", L""},
                                       {"-", L""},
                                       {"n/a", L""}}) {
        write(std::string("R3,1,2,\nR4,1,2,") + fourth + "\n");
        open(new ImportToJobControllerC);
        importAndGoOn();
        EXPECT_NE(message.Find(StringC(L"without a height. ") + told + L"Imported"), -1)
            << message.ToNarrow();
    }

    write("P4,200,100\n");
    // Easting and northing change places, so P4,200,100 is read as E 100, N 200, and the message
    // names the unusual field.
    model->SetEastingPos(3);
    model->SetNorthingPos(2);
    ASSERT_TRUE(model->StoreConfig());
    open(new ImportToJobControllerC);
    importAndGoOn();
    EXPECT_EQ(message, noMap + L"Field of easting: 3. P4 read as E 100.000 m, N 200.000 m, without a height. "
                               L"Imported: 1, skipped: 0. Import more?");

    ODM::DbDatabaseInfoC other;
    JobManagementControllerC::CreateDefaultJob(&other, AppSystemInfoC::MEM_Internal);
    // Goes to the line of the job and chooses one, so that the next import goes to the job in the
    // internal memory.
    for (int line = 0; line < 3; ++line)
        driver.Key(GUI::KEYCODE_DOWN);
    driver.Enter();
    driver.F(6);
    driver.F(1);
    // The change of job is told with the first import only; the second goes into the job that is
    // in use by then.
    for (const bool isNew : {true, false}) {
        importAndGoOn();
        const StringC told = L"Measurements now go into " + other.GetJobName() + L". ";
        EXPECT_EQ(message.Find(told) != -1, isNew) << message.ToNarrow();
    }
}

// Follows points imported as not exact, class ESTIMATED. A measurement outranks them, a new list
// may move them a little, and a list from far away has to be asked about.
TEST_F(ImportTest, WhatIsMeasuredTakesThePlaceOfPointsThatAreNotExact)
{
    auto* const job = JobManagementControllerC::GetDatabase(JM_Measurement, false);
    // Takes the main position of the id, whether it is estimated or measured.
    const auto eastingOf = [job](const wchar_t* id) {
        return DBCommonFunctionsC::GetMain(id, job)->GetPosition().GetOrd2();
    };
    write("P1,100,200,3\nP2,110,200,3\n");
    open(new ImportToJobControllerC);
    driver.AtModal([this] { driver.Key(GUI::KEYCODE_ESC); });
    driver.F(1);
    EXPECT_TRUE(DBCommonFunctionsC::GetMain(L"P1", job).IsNull()) << "ESC leads back";
    // No to exact places, then an answer for the message at the end.
    answer(6);
    answer(4);
    driver.F(1);
    EXPECT_EQ(DBCommonFunctionsC::GetMain(L"P1", job)->GetCoordinateClass(), SDI::PositionC::CLASS_ESTIMATED);
    TransactionManagerC::Write([&] {
        SDI::PositionC place = DBCommonFunctionsC::GetMain(L"P1", job)->GetPosition();
        place.SetCoords({200, 103, 3});
        place.SetCoordinateClass(SDI::PositionC::CLASS_MEASURED);
        auto* const measured = ODM::DbTechnicalPointC::CreateTechnicalPoint(job);
        measured->SetAbstractPoint(NamedPoint(job, L"P1"));
        measured->SetPosition(place);
    });
    // The estimated P1 at 100 is still stored, but the measured one at 103 is the one in force.
    EXPECT_EQ(eastingOf(L"P1"), 103);

    // The office has moved one of them meanwhile.
    write("P1,100,200,3\nP2,115,200,3\n");
    answer(6);
    answer(4);
    driver.F(1);
    EXPECT_EQ(eastingOf(L"P1"), 103) << "what was measured stays";
    EXPECT_EQ(eastingOf(L"P2"), 115);
    // The estimated position was replaced; a second one beside it would leave two places for one
    // point.
    EXPECT_EQ(PointsOfIdC(L"P2", job).GetAll().size(), 1U);

    // A list of other objects has the same ids.
    TransactionManagerC::Write(
        [&] { PointsOfIdC(L"P1", job).Get(SDI::PositionC::CLASS_ESTIMATED).DeleteObject(); });
    write("P1,900,200,3\nP2,910,200,3\n");
    model->SetEstimated(true);
    std::vector<StringC> questions;
    // P1 would be 797 m from its measurement and P2 795 m from its old place. A move by 5 m, as
    // before, came in without a question. No to both leaves them as they are.
    driver.AtModal([&] {
        questions.push_back(driver.Screen().box->text);
        driver.AtModal([&] {
            questions.push_back(driver.Screen().box->text);
            driver.F(6);
        });
        driver.F(6);
    });
    unsigned long imported = 0, skipped = 0;
    ImportDataFileToJob(*model, imported, skipped);
    EXPECT_EQ(skipped, 2U);
    ASSERT_EQ(questions.size(), 2U);
    EXPECT_EQ(questions[0], L"P1 was measured at another place. Is it the point in the file?");
    EXPECT_EQ(questions[1].Find(L"The job has P2 already (EST), at another place."), 0);
    EXPECT_EQ(eastingOf(L"P2"), 115);
}

// A line between imported points has to follow when one of them is measured. That works once the
// list is imported as not exact, since until then the imported place is the one in force.
TEST_F(ImportTest, LinesRunWhereItIsMeasuredOnceAListIsNoLongerExact)
{
    auto* const job = JobManagementControllerC::GetDatabase(JM_Measurement, false);
    constexpr auto DONE = ImportDataFromFileToJobC::RES_Done;
    const std::string list = "P1,100,200,3\nP2,110,200,3\n";
    import(list, DONE);
    ODM::DbTechnicalPointRefC measured;
    TransactionManagerC::Write([&] {
        // Gives the main position of a point as a corner for the map. The polyline below takes the
        // spatial reference of these corners.
        const auto cornerAt = [&](const wchar_t* id) {
            GMP::Point3DC corner;
            DBCommonFunctionsC::MapTechPoint2GeoPoint(DBCommonFunctionsC::GetMain(id, job), corner);
            return corner;
        };
        const GMP::RefCountPtrC<GMP::LineC> side(new GMP::LineC);
        side->SetFromPoint(cornerAt(L"P1"));
        side->SetToPoint(cornerAt(L"P2"));
        const GMP::RefCountPtrC<GMP::Polyline2DC> shape(new GMP::Polyline2DC);
        shape->AddSegment(side);
        shape->SetSpatialReference(cornerAt(L"P1").GetSpatialReference());
        ODM::DbFeatureC::CreateFeature(job)->SetGeometry(shape.get());
        SDI::PositionC place = DBCommonFunctionsC::GetMain(L"P1", job)->GetPosition();
        place.SetCoords({200, 103, 3});
        place.SetCoordinateClass(SDI::PositionC::CLASS_MEASURED);
        // Measured at easting 103, while the list has P1 at 100.
        measured = ODM::DbTechnicalPointC::CreateTechnicalPoint(job);
        measured->SetAbstractPoint(NamedPoint(job, L"P1"));
        measured->SetPosition(place);
    });
    // The same list again, now as estimated, so that the measurement can take the place of P1.
    model->SetEstimated(true);
    import(list, DONE);
    EXPECT_EQ(ODM::DbFeaturePointsC(job).GetAll().at(0).points.at(0), measured.GetUniqueId());
    import("P2,112,200,3\n", DONE);
    const auto shape = ODM::DbFeatureExtentC(job).SelectElement(nullptr)->GetGeometry();
    // From the measured P1 at 103 to the moved P2 at 112 the line is 9 m long; with the old
    // corners it would still be 10.
    EXPECT_DOUBLE_EQ(dynamic_cast<const GMP::SegmentCollectionC&>(*shape).GetLength(), 9);
}

// The message should name one skipped line that is worth a look. Headings, remarks and rows
// without content are counted but not given as the example.
TEST_F(ImportTest, NamesASkippedPointAndWhyNoneFits)
{
    struct CaseT {
        const char* what;
        unsigned char delimiter;
        const char* text;
        // A part of the message, looked for anywhere in it.
        const wchar_t* told;
    };
    const CaseT cases[] = {
        {"a heading alone", ModelT::DEL_SEMICOLON, "Id;E;N;H\nA;1;2;3\n", L"Imported: 1, skipped: 1. "},
        {"remarks and rows without anything", ModelT::DEL_SEMICOLON, "Id;E;N;H\nA;1;2;3\n# signs\n;;;\n",
         L"Imported: 1, skipped: 3. "},
        {"a decimal comma, below an empty line and a longer remark", ModelT::DEL_COMMA,
         "Id,E,N,H\nA,1,2,3\n\n# signs, new\nS\xD6,\"1,5\",2,3\n",
         L"Imported: 1, skipped: 3, such as line 5 (SÖ). "},
        {"other mistakes", ModelT::DEL_COMMA, "Id,E,N,H\nA,1,2,3\nS1,1O5,2,3\nS2,,,\n",
         L"Imported: 1, skipped: 3, such as line 3 (S1). "},
        {"no id", ModelT::DEL_COMMA, "A,1,2,3\n,1,2,3\n", L"Imported: 1, skipped: 1, such as line 2. "},
        {"no heading", ModelT::DEL_COMMA, "S1,\"1,5\",2,3\nA,1,2,3\n",
         L"Imported: 1, skipped: 1, such as line 1 (S1). "},
        {"a line for each field", ModelT::DEL_LINE_FEED, "A\n1\n2\n3\nS1\n1O5\n2\n3\n",
         L"Imported: 1, skipped: 1, such as line 5 (S1). "},
        {"decimal commas everywhere", ModelT::DEL_COMMA, "Id,E,N,H\nS1,\"1,5\",\"2,5\",\"3,5\"\n",
         L"Numbers in the file need a decimal point, not a comma. Imported: 0, skipped: 2. "},
        {"decimal commas between semicolons", ModelT::DEL_SEMICOLON,
         "S2;428333,686;5539119,803;300,12;0,012\n",
         L"S2 read as E 428333.686 m, N 5539119.803 m, height 300.120 m. Imported: 1, skipped: 0. "},
        {"commas that separate", ModelT::DEL_SPACE, "S1, 1, 2, 3\nS2,1,2,3\n",
         L"No line fits what CONF says."},
    };
    for (const CaseT& test : cases) {
        SCOPED_TRACE(test.what);
        write(test.text);
        model->SetDelimiter(test.delimiter);
        // Stores the file name set by write along with the separator, before the page opens.
        ASSERT_TRUE(model->StoreConfig());
        open(new ImportToJobControllerC);
        StringC message;
        answer(4);  // exact places
        driver.AtModal([&] {
            message = driver.Screen().box->text;
            driver.F(4);
        });
        driver.F(1);
        EXPECT_NE(message.Find(test.told), -1) << message.ToNarrow();
    }
}

// A file that is not UTF-8 is read with the Windows code page for Western Europe. Letters that
// have the same byte in the Central European one are certain; for others the message has to warn.
TEST_F(ImportTest, LettersOfWindowsComeInAndThoseThatMayBeOthersAreToldOf)
{
    // The bytes 8A, 8E and FC mean Š, Ž and ü in both code pages. C8 is È in one and Č in the
    // other, so it is told of. The third file is UTF-8, where each letter is certain.
    for (const auto& [text, ids, told] :
         {std::tuple("\x8A-1,100,2,3\n\x8E-1,200,2,3\nM\xFCller,1,2,3\n", std::array{"Š-1", "Ž-1"}, L""),
          {"A-1,100,2,3\n\xC8-1,200,2,3\n",
           {"A-1", "È-1"},
           L"È-1: letters may be wrong, as the file is not UTF-8. "},
          {"È-2,100,2,3\nČ-2,200,2,3\n", {"È-2", "Č-2"}, L""}}) {
        write(text);
        open(new ImportToJobControllerC);
        StringC message;
        answer(4);  // exact places
        driver.AtModal([&] {
            message = driver.Screen().box->text;
            driver.F(4);
        });
        driver.F(1);
        // The text has to follow directly, so a warning that is not expected fails the test too.
        EXPECT_NE(message.Find(StringC(L"Heights: Orthometric. ") + told + ids[0] + L" read as"), -1)
            << message.ToNarrow();
        EXPECT_EQ(eastingOf(ids[0]), 100);
        EXPECT_EQ(eastingOf(ids[1]), 200);
    }
}

// Compares the imported place with a point measured in the work area, for each row in a system of
// its own. The hint should come only if the place fits after exchanging the two numbers and not as
// it was read.
TEST_F(ImportTest, SaysWhenOnlyExchangedCoordinatesLieNearTheWork)
{
    struct CaseT {
        const char* what;
        /** Of the first measured point, in the middle of the zone: its easting is 500 km. */
        double latitude;
        // Easting and northing as the file gives them, in this order.
        const char* place;
        bool isExchanged;
    };
    // At 50 degrees the work is near northing 5,538,600, so 5539100.45 as an easting fits only
    // when exchanged. At 2 degrees it is near 221,000, where size alone tells nothing. Being
    // nearer when exchanged is not enough: 250000,550000 is about 410 km away as read and 58 km
    // when exchanged, and gets no hint.
    const CaseT cases[] = {
        {"exchanged", 50, "5539100.45,498330.12", true},
        {"right", 50, "498330.12,5539100.45", false},
        {"zone number before the easting", 50, "33498330.12,5539100.45", false},
        {"local grid", 50, "1000,2000", false},
        {"exchanged, south of the equator", -34, "6237000,498330", true},
        {"right, south of the equator", -34, "498330,6237000", false},
        {"exchanged, both numbers of one size", 2, "222000,498330", true},
        {"right, far from the office", 2, "250000,550000", false},
    };
    auto* const systems = AppSystemInfoC::Instance()->GetCoordSysDatabase();
    // One point serves all rows; it is moved to the latitude of the row each time.
    ODM::DbTechnicalPointRefC measured;
    TransactionManagerC::Write([&] {
        auto* const job = JobManagementControllerC::GetDatabase(JM_Measurement, false);
        measured = ODM::DbTechnicalPointC::CreateTechnicalPoint(job);
        measured->SetAbstractPoint(NamedPoint(job, L"M"));
    });
    for (const CaseT& test : cases) {
        SCOPED_TRACE(test.what);
        using SystemC = ODM::DbTransformationSetC;
        ODM::RefC<SystemC> utm;
        TransactionManagerC::Write([&] {
            // Radians, with pi / 12 for the 15 degrees of the middle meridian of zone 33.
            SDI::PositionC place({2, 0, 1},
                                 {test.latitude * std::numbers::pi / 180, std::numbers::pi / 12, 300});
            place.SetCoordinateClass(SDI::PositionC::CLASS_MEASURED);
            measured->SetPosition(place);
            CVT::UtmPrjParamC zone;
            zone.SetZoneNumber(33);
            zone.SetHemisphere(test.latitude < 0 ? CVT::UtmPrjParamC::HEMISPHERE_SOUTH
                                                 : CVT::UtmPrjParamC::HEMISPHERE_NORTH);
            // The text of the row names the system and its projection, so no two rows share a
            // name.
            const StringC name(test.what);
            utm = SystemC::CreateTransformationSet(systems,
                                                   SystemC(SystemC::TSK_Classic3D, name, 0, {}, 0, {}));
            utm->SetReferenceEllipsoid(FirstRecordByName<ODM::DbEllipsoidC>(systems));
            utm->SetProjection(
                ODM::DbProjectionC::CreateProjection(systems, ODM::DbProjectionC(name, 0, 0, zone)));
        });
        // Comes before the page is opened, so that the import works in the system of this row.
        AppSystemInfoC::Instance()->SetCurrentTransformationSet(utm.Ptr(), true);
        // The index in the table makes a new id for each row, so no question about replacing gets
        // in between.
        write("P" + std::to_string(&test - cases) + "," + test.place + "\n");
        open(new ImportToJobControllerC);
        StringC message;
        answer(4);  // exact places
        driver.AtModal([&] {
            message = driver.Screen().box->text;
            driver.F(4);
        });
        driver.F(1);
        const StringC told =
            L"without a height. Easting and northing may be exchanged: see CONF. Imported: 1";
        // Checks both ways: the hint must come where it is due and stay away elsewhere.
        EXPECT_EQ(message.Find(told) != -1, test.isExchanged) << message.ToNarrow();
        EXPECT_NE(message.Find(L"Imported: 1"), -1);
    }
}

}  // namespace FWK::ImportToJobFun
