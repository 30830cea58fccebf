/*
 * Writes small geoid and grid model files into the system memory and onto the card and checks how
 * they become records, how they are shown, and when a system may use them. Making a choice line
 * for models reads the files of the system memory, so a file has to be written before its line is
 * made; F2 in the opened choice brings in those of the card. The checks compare the records with
 * the files, since one can be there without the other.
 */
#include "CoordSystemsTest.h"

#include "CoordSystems/FWK_RecordPickers.h"

#include "CVT_ModelFile.h"

using namespace FWK;

namespace {

// Ends with a line break, so that further lines such as the date can be added to it.
constexpr char HEADER[] =
    "type geoid\nname Other\nellipsoid WGS84\ncoordinates 1\nmethod 0\narea 0.8 0.1 0.9 0.2\n";

class ModelFileTest : public CoordSystemsTest {
protected:
    /** Made at this date. */
    static void addGeoid(int index, const char* file, int created)
    {
        // The parentheses make a std::string first; two plain character arrays could not be added.
        addModelFile(GetGeoidModelDirectory(index) + file,
                     HEADER + ("created " + std::to_string(created)) + "\n");
    }

    static int placeOf(const char* file)
    {
        // The index of the device on which the file was found, or -1 when it is on none.
        int index = -1;
        return GeoidModelFileExists(file, index) ? index : -1;
    }
};

}  // namespace

TEST_F(ModelFileTest, FilesOfADeviceBecomeRecordsAndANewerOneTakesThePlaceOfTheOld)
{
    addGeoid(MODEL_FILES_SYSTEM, "Old.gem", 60000);
    addGeoid(MODEL_FILES_SYSTEM, "New.gem", 60002);
    addGeoid(MODEL_FILES_SYSTEM, "Same.gem", 60001);
    openChoice(new GeoidComboLineC);
    const auto before = names();
    // The card meets three cases: Old is newer there (60001 against 60000), New is older (60001
    // against 60002), and Same has an equal date. Just the first may replace the file in the
    // instrument.
    addGeoid(MODEL_FILES_CARD, "Old.gem", 60001);
    addGeoid(MODEL_FILES_CARD, "New.gem", 60001);
    addGeoid(MODEL_FILES_CARD, "Same.gem", 60001);
    addGeoid(MODEL_FILES_CARD, "Third.gem", 60001);
    addModelFile(GetGeoidModelDirectory(MODEL_FILES_CARD) + "Broken.gem", "type geoid\n");
    unsigned long message = 0;
    answer(1, &message);
    driver.F(2);
    EXPECT_EQ(message, 9997UL);
    // Third is the one new row: Old, New and Same already have theirs, and Broken, whose header is
    // incomplete, gives the message and no record.
    EXPECT_EQ(names().size(), before.size() + 1);
    // What was in the instrument is there also when the card is out.
    for (const auto& [file, created] :
         {std::pair("Old.gem", 60001), {"New.gem", 60002}, {"Same.gem", 60001}}) {
        ASSERT_EQ(placeOf(file), MODEL_FILES_SYSTEM) << file;
        const std::string path = GetGeoidModelDirectory(MODEL_FILES_SYSTEM) + file;
        EXPECT_EQ(CVT::GeoidC::GetGeoidFileBody(path).GetFileCreated(), created) << file;
    }
    // A model without a counterpart in the instrument is used from the card and not copied.
    EXPECT_EQ(placeOf("Third.gem"), MODEL_FILES_CARD);
}

TEST_F(ModelFileTest, TheHeaderTellsToWhichCoordinatesAndHeightsAModelBelongs)
{
    using CrsT = SDI::CoordinateReferenceSystemC;
    struct CaseT {
        const char* ellipsoid;
        int coordinates;
        CrsT::CoordSystemKindT system;
        CrsT::GeodeticDatumKindT datum;
    };
    // 9 does not settle the matter by itself: with WGS84 it gives a grid on the WGS84 datum, with
    // Bessel ellipsoidal coordinates on the local one. With 0 the datum is local even though the
    // header names WGS84.
    const CaseT cases[] = {
        {"WGS84", 1, CrsT::SYSTEM_ELLIPSOIDAL, CrsT::DATUM_WGS84},
        {"WGS84", 9, CrsT::SYSTEM_GRID, CrsT::DATUM_WGS84},
        {"Bessel", 9, CrsT::SYSTEM_ELLIPSOIDAL, CrsT::DATUM_LOCAL},
        {"WGS84", 0, CrsT::SYSTEM_GRID, CrsT::DATUM_LOCAL},
    };
    int number = 0;
    for (const auto& each : cases) {
        addModelFile(GetGeoidModelDirectory(MODEL_FILES_SYSTEM) + std::to_string(++number) + ".gem",
                     "type geoid\nname A\nellipsoid " + std::string(each.ellipsoid) + "\ncoordinates " +
                         std::to_string(each.coordinates) + "\nmethod 0\ncreated 1\narea 0.8 0.1 0.9 0.2\n");
    }
    addModelFile(GetCscsModelDirectory(MODEL_FILES_SYSTEM) + "a.csc",
                 "type cscs\nname Country\noriginal x.gsb\ncoordinates 0\nmethod 6\ncreated 1\narea 0.8 0.1 "
                 "0.9 0.2\n");
    // The lines are never shown; they are made because this turns the files into records.
    const std::unique_ptr<GUI::ComboLineCtrlC> geoids(new GeoidComboLineC), grids(new CscsComboLineC);
    number = 0;
    for (const auto& each : cases) {
        // A geoid is found by the name of its file, here 1 to 4, though each header says A. The
        // grid model below goes by the name in its header, Country, and not by its file a.csc.
        const auto model = find<ODM::DbGeoidModelC>(std::to_string(++number));
        ASSERT_TRUE(model.IsInDB()) << number;
        EXPECT_EQ(model->GetSystemKind(), each.system) << number;
        EXPECT_EQ(model->GetDatumKind(), each.datum) << number;
    }
    EXPECT_EQ(find<ODM::DbCSCSModelC>("Country")->GetModelKind(), ODM::DbCSCSModelC::CMK_Datum);
    EXPECT_EQ(find<ODM::DbCSCSModelC>("Country")->GetOriginalFileName(), "x.gsb");
}

TEST_F(ModelFileTest, DeletingAModelRemovesItsFileFromTheSystemMemoryOnly)
{
    addGeoid(MODEL_FILES_SYSTEM, "AtHome.gem", 1);
    addGeoid(MODEL_FILES_CARD, "OnCard.gem", 1);
    openChoice(new GeoidComboLineC);
    driver.F(2);
    for (const char* name : {"AtHome", "OnCard"}) {
        driver.Type(name);
        answer(4);
        driver.F(4);
        EXPECT_FALSE(find<ODM::DbGeoidModelC>(name).IsInDB());
    }
    // Both records are gone, but the card keeps its file: what lies on it is not the instrument's
    // to delete.
    EXPECT_EQ(placeOf("AtHome.gem"), -1);
    EXPECT_EQ(placeOf("OnCard.gem"), MODEL_FILES_CARD);
}

TEST_F(ModelFileTest, APageShowsWhereAModelLies)
{
    struct CaseT {
        const char* file;
        const char* header;
        const char* label;
        const char* corner;
    };
    // The area gives one corner and then the opposite one, north or latitude before east or
    // longitude. Town.gem thus shows its fourth number, 3500200, as Easting, and Metres.csc its
    // third, 5000100, as Northing. In World.gem 0.2 is in radians, 11.459 degrees; in Degrees.csc
    // 190 is in degrees and is shown as 190 - 360 = -170.
    const CaseT cases[] = {
        {"Town.gem", "coordinates 0\nmethod 0\narea 5000000 3500000 5000100 3500200\n", "Easting",
         "3500200.000"},
        {"World.gem", "coordinates 1\nmethod 0\narea 0.8 0.1 0.9 0.2\n", "Longitude", "11°27'32.96125\""},
        {"Degrees.csc", "coordinates 0\nmethod 1\narea 45 5 55 190\n", "Longitude", "-170°00'00.00000\""},
        {"Radians.csc", "coordinates 0\nmethod 2\narea 0.8 0.1 0.9 0.2\n", "Latitude", "51°33'58.32562\""},
        {"Metres.csc", "coordinates 0\nmethod 4\narea 5000000 3500000 5000100 3500200\n", "Northing",
         "5000100.000"},
    };
    for (const auto& [file, header, label, corner] : cases) {
        // The name is the part before the dot, so each file of the table needs one.
        const std::string name(file, std::strchr(file, '.'));
        const bool isGeoid = std::string(file).ends_with(".gem");
        addModelFile((isGeoid ? GetGeoidModelDirectory : GetCscsModelDirectory)(MODEL_FILES_SYSTEM) + file,
                     (isGeoid ? "type geoid\nname " : "type cscs\nname ") + name +
                         "\nellipsoid WGS84\ncreated 1\n" + header);
        // The cast gives both branches one common type; pointers to two different line classes
        // would not go together.
        openChoice(isGeoid ? static_cast<GUI::ComboLineCtrlC*>(new GeoidComboLineC) : new CscsComboLineC);
        driver.Type(name);
        driver.F(3);
        EXPECT_EQ(value("Name"), name);
        EXPECT_EQ(value(label), corner) << file;
        driver.F(1);
        EXPECT_EQ(selected(), name);
    }
}

TEST_F(ModelFileTest, AModelWithoutItsFileIsNeitherShownNorTakenWithASystem)
{
    // A record alone; no file is written for it.
    const auto model = add(ODM::DbGeoidModelC(L"Lost", "..\\lost.gem", {}, {}, 0));
    addSystem("Town");
    TransactionManagerC::Write([&] { find<SystemC>("Town")->SetGeoidModel(model); });
    unsigned long message = 0;
    openManagement();
    driver.Type("Town");
    answer(1, &message);
    driver.F(1);
    EXPECT_EQ(message, 1707UL);
    // The refusal leaves the system in force as it was.
    EXPECT_EQ(info().GetCurrentTransformationSet()->GetName(), L"WGS84");

    openChoice(new GeoidComboLineC);
    driver.Type("Lost");
    answer(1, &message);
    driver.F(3);
    EXPECT_EQ(message, 1721UL);
}

/** Else the instrument would miss the file at each start. */
TEST_F(ModelFileTest, ADeletedSystemLeavesTheJobAlsoWhenItsModelFileIsMissing)
{
    const auto town = addSystem("Town");
    info().SetCurrentTransformationSet(town.Ptr(), true);
    // Reads the system out of the job's own database, which can differ from the current one.
    const auto ofJob = [] { return FirstRecordByName<SystemC>(info().GetMeasJobDatabase(false)); };
    ASSERT_EQ(ofJob()->GetName(), L"Town");
    // Now WGS84 is current while the job still holds Town, so deleting Town must look into the job
    // and cannot go by the current system alone.
    info().SetCurrentTransformationSet(find<SystemC>("WGS84").Ptr(), false);
    openManagement();
    driver.Type("Town");
    answer(4);
    driver.F(4);
    EXPECT_EQ(ofJob()->GetName(), L"WGS84");
}

TEST_F(ModelFileTest, OnlyModelsThatFitGoIntoASystem)
{
    struct CaseT {
        const char* ellipsoid;
        int coordinates;
        SystemC::KindT kind;
        /** 0: it fits. */
        unsigned long message;
    };
    // The ellipsoid of the model must be WGS84 or that of the system, which addSystem names Town,
    // so Bessel is refused. With coordinates 0 even Bessel fits, and a system in two steps refuses
    // models that the classic kind takes.
    const CaseT cases[] = {
        {"WGS84", 1, SystemC::TSK_Classic3D, 0},     {"WGS84", 1, SystemC::TSK_TwoStep, 1659},
        {"Bessel", 1, SystemC::TSK_Classic3D, 1351}, {"Town", 1, SystemC::TSK_Classic3D, 0},
        {"Town", 1, SystemC::TSK_TwoStep, 1360},     {"Bessel", 0, SystemC::TSK_Classic3D, 0},
    };
    addSystem("Town");
    for (const auto& each : cases) {
        addModelFile(GetGeoidModelDirectory(MODEL_FILES_SYSTEM) + "M.gem",
                     "type geoid\nname M\nellipsoid " + std::string(each.ellipsoid) + "\ncoordinates " +
                         std::to_string(each.coordinates) + "\nmethod 0\ncreated 1\narea 0.8 0.1 0.9 0.2\n");
        // Made again in each round, after M.gem was written anew, so that the record takes over
        // the new header.
        const std::unique_ptr<GUI::ComboLineCtrlC> import(new GeoidComboLineC);
        TransactionManagerC::Write([&] {
            find<SystemC>("Town")->SetKind(each.kind);
            find<SystemC>("Town")->SetGeoidModel(find<ODM::DbGeoidModelC>("M"));
        });
        openManagement();
        driver.Type("Town");
        driver.F(3);
        unsigned long message = 0;
        // An answer is prepared just where a box is expected; in the cases that fit, message has
        // to remain 0.
        if (each.message)
            answer(1, &message);
        driver.F(1);
        EXPECT_EQ(message, each.message) << each.ellipsoid << each.coordinates << each.kind;
        EXPECT_EQ(title(), each.message ? "Edit coordinate system" : "Coordinate systems");
        // Leaves whichever page is open, the edit page after a refusal or the list otherwise,
        // before the next round changes the system.
        driver.F(6, true);
    }
}

/** The transformation would count for nothing. */
TEST_F(ModelFileTest, AGridModelBetweenTheDatumsGoesIntoNoSystemWithATransformation)
{
    addModelFile(GetCscsModelDirectory(MODEL_FILES_SYSTEM) + "Land.csc",
                 "type cscs\nname Land\ncoordinates 0\nmethod 2\ncreated 1\narea 0.8 0.1 0.9 0.2\n");
    const std::unique_ptr<GUI::ComboLineCtrlC> import(new CscsComboLineC);
    const auto shift = add(ODM::DbTransformationC(L"Shift", 0, 0, CVT::Helmert3dTrfParamC()));
    addSystem("Town");
    // Writes the two parts straight into the record, so the edit page meets a pair that is already
    // stored.
    TransactionManagerC::Write([&] {
        find<SystemC>("Town")->SetCSCSModel(find<ODM::DbCSCSModelC>("Land"));
        find<SystemC>("Town")->SetDatumTransformation(shift);
    });
    openManagement();
    driver.Type("Town");
    driver.F(3);
    unsigned long message = 0;
    answer(1, &message);
    // Nothing was changed on the page, yet storing it checks the parts together and refuses them.
    driver.F(1);
    EXPECT_EQ(message, 1658UL);
    EXPECT_EQ(title(), "Edit coordinate system");
}
