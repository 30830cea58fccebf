/*
 * Tests the exchange between the firmware and the instrument from the firmware's side. A request
 * goes to the exchange controller, is handled while the observers settle, and comes back as the
 * answer with a result code and perhaps filled blocks. The fixture attaches the exchange manager
 * for one test at a time and offers helpers that build the usual requests. The tests then compare
 * the answer with what the instrument holds: its active system, its job, its lists or its screen.
 * Requests build on each other within a test, so their order matters: a part exists before the
 * system that names it.
 */
#include "../../Framework/Test/InstrumentTest.h"

#include "DataManagement/FWK_DataManagement.h"
#include "Framework/FWK_CommandIds.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_DatabaseListIterator.h"
#include "Jobs/FWK_JobHelper.h"
#include "Jobs/FWK_JobManagement.h"
#include "Jobs/FWK_NamedRecords.h"
#include "Transfer/FWK_FirmwareExchangeManager.h"

#include "BSS_Files.h"
#include "CMN_Accessor.h"
#include "CVT_Converter.h"
#include "RSC_LangManager.h"
#include "UTL_Files.h"

#include <filesystem>
#include <fstream>

namespace FWK {

namespace {

using namespace CSC::AXC;

// GoogleTest makes a new fixture for each test, so the manager is attached anew each time and no
// test meets the manager state of another.
class FirmwareTest : public InstrumentTest {
protected:
    FirmwareTest() { FirmwareExchangeManagerC::Instance()->attachToSubject(); }
    ~FirmwareTest() override
    {
        // Detaches first, while the instance still exists; after CleanUp, asking for Instance
        // would be the wrong way round.
        FirmwareExchangeManagerC::Instance()->detachFromSubject();
        FirmwareExchangeManagerC::CleanUp();
    }

    // Sends a request and hands back the answered copy. The callback writes into a local, so the
    // answer has to arrive by the end of OBS::Settle. Without an answer the caller gets a default
    // Request. Requests that wait for the user can't go this way, see the touch screen test.
    template <class Request>
    static Request ask(const Request& request)
    {
        Request answer;
        CMN::CommonSystemAccessorC::getZuzExchangeController()->Send<Request>(
            request, [&](const Request& answered) { answer = answered; });
        OBS::Settle();
        return answer;
    }

    using ActionT = ExchangeDatabaseActionC;
    // Sends one database action for something on the card. New and updated items are named by
    // their block, so the callers pass an empty name for these; the name counts for query, delete
    // and activation. The kind tells which of the blocks is meant, so one set of blocks can serve
    // for several calls.
    static ActionT act(std::uint8_t action, std::uint8_t kind, const std::string& name,
                       const DatabaseBlocksT& blocks = {})
    {
        ActionT request;
        request.action = action;
        request.kind = kind;
        request.device = BSS::HAL::MEM_CARD;
        request.byName = true;
        request.name = name;
        request.blocks = blocks;
        return ask(request);
    }

    /** Of the system, part or job in use. */
    static DatabaseBlocksT inUse(std::uint8_t kind)
    {
        // The name and byName keep their defaults, which is what sets this query apart from one
        // sent by act.
        ActionT request;
        request.action = ActionT::ACTION_QUERY;
        request.kind = kind;
        request = ask(request);
        // The kind is a byte and would be printed as a character without the cast.
        EXPECT_EQ(request.result, RC_OK) << int(kind);
        return request.answer;
    }

    /** The names on the list, with their versions. */
    static std::string listed(int device, int kind)
    {
        // Builds one string to compare at once: each entry is its name, a blank, the version and
        // another blank, as in "Deutsch 7.5 ". An empty list gives an empty string.
        ExchangeSystemInformationC list;
        list.device = static_cast<std::uint8_t>(device);
        list.kind = static_cast<std::uint8_t>(kind);
        std::string names;
        // The loop keeps the whole temporary answer alive, since entries is a member of it.
        for (const InformationEntryT& entry : ask(list).entries)
            names += entry.name + " " + std::to_string(entry.major) + "." + std::to_string(entry.minor) + " ";
        return names;
    }

    // Creates the folder as well, so that a test can write or copy into it at once.
    static std::filesystem::path folderOf(int device, int id)
    {
        std::string path;
        CDT::FIL::PathMapC::getPath(device, id, path);
        std::filesystem::create_directories(UTL::HostPath(path));
        return UTL::HostPath(path);
    }

    // Stores a point of the given id and tells the result. The angles are radians, about 50 and 14
    // degrees, and 300 is the height, so the place itself is a plausible one and a refusal has
    // another cause.
    static long occupy(const std::string& pointId)
    {
        ExchangePointOccupationC occupation;
        occupation.pointId = pointId;
        occupation.position = SDI::PositionC({2, 0, 1}, {0.87, 0.24, 300});
        return ask(occupation).result;
    }

    /** The first column of the list on the screen. */
    std::vector<StringC> shown() const
    {
        // Needs a page with a list on the screen. The names keep the order of the rows, which most
        // callers compare too.
        std::vector<StringC> names;
        const auto list = driver.Screen().list;
        for (const auto& row : list->rows)
            names.push_back(row.cells[0].text);
        return names;
    }
};

}  // namespace

// Builds a system from its parts, makes it the active one and then changes a part below it. The
// parts come first, because the system refers to them by name.
TEST_F(FirmwareTest, PartsOfCoordinateSystems)
{
    DatabaseBlocksT blocks;
    blocks.ellipsoid = {"Sphere", 6370000, 300};
    EXPECT_EQ(act(ActionT::ACTION_NEW, ActionT::ELLIPSOID, "", blocks).result, RC_OK);
    // The same block again: the name is taken, so a second NEW must not replace the first.
    EXPECT_NE(act(ActionT::ACTION_NEW, ActionT::ELLIPSOID, "", blocks).result, RC_OK) << "exists";
    blocks.transformation.name = "Shift";
    blocks.transformation.scale = 2.5;
    blocks.transformation.rotation[0] = 1;
    EXPECT_EQ(act(ActionT::ACTION_NEW, ActionT::TRANSFORMATION, "", blocks).result, RC_OK);

    blocks.coordinateSystem.name = "Site";
    blocks.coordinateSystem.ellipsoid = "Sphere";
    blocks.coordinateSystem.transformation = "Shift";
    EXPECT_EQ(act(ActionT::ACTION_NEW, ActionT::COORDINATE_SYSTEM, "", blocks).result, RC_OK);
    EXPECT_EQ(act(ActionT::ACTION_SET_ACTIVE, ActionT::COORDINATE_SYSTEM, "Site").result, RC_OK);
    EXPECT_EQ(AppSystemInfoC::Instance()->GetCurrentTransformationSet()->GetName(), L"Site");
    // Site is active and refers to Sphere, so deleting Sphere would leave it without its
    // ellipsoid.
    EXPECT_NE(act(ActionT::ACTION_DELETE, ActionT::ELLIPSOID, "Sphere").result, RC_OK) << "in use";

    const ActionT shift = act(ActionT::ACTION_QUERY, ActionT::TRANSFORMATION, "Shift");
    EXPECT_NEAR(shift.answer.transformation.scale, 2.5, 1e-9);
    EXPECT_NEAR(shift.answer.transformation.rotation[0], 1, 1e-9);
    // A changed part counts at once, and in the job.
    blocks.ellipsoid.semiMajorAxis = 6371000;
    EXPECT_EQ(act(ActionT::ACTION_UPDATE, ActionT::ELLIPSOID, "", blocks).result, RC_OK);
    EXPECT_EQ(CVT::ActiveCoordSysC().GetReferenceEllipsoid()->GetSemiMajorAxis(), 6371000);
    // The job has a transformation set of its own. The update has to reach that one too, or the
    // job would go on with 6370000.
    const auto ofJob =
        FirstRecordByName<ODM::DbTransformationSetC>(AppSystemInfoC::Instance()->GetMeasJobDatabase(false));
    EXPECT_EQ(ofJob->GetReferenceEllipsoid()->GetSemiMajorAxis(), 6371000);
    // A system answers with the names of its parts; their values need a query of their own.
    const ActionT site = act(ActionT::ACTION_QUERY, ActionT::COORDINATE_SYSTEM, "Site");
    EXPECT_EQ(site.answer.coordinateSystem.ellipsoid, "Sphere");
    EXPECT_NE(act(ActionT::ACTION_QUERY, ActionT::PROJECTION, "None").result, RC_OK);
}

// Sends a full system, asks for it without naming it and compares field by field. The second half
// shows that a projection can change its type while nothing uses it.
TEST_F(FirmwareTest, TheSystemInUseIsToldAsItWasSent)
{
    DatabaseBlocksT sent;
    sent.ellipsoid = {"Sphere", 6370000, 300};
    // The numbers of a block differ from each other, so that two fields mixed up on the way would
    // show.
    sent.projection = {"Belt", 1, 500000, -1000, 0.1, 0.157, 0.9996, 0.105};
    sent.transformation = {"Turned", 0, 1, 0, {10, 20, 30}, {1, 2, 3}, {4e6, 5e5, 5e6}};
    sent.coordinateSystem.name = "Site";
    sent.coordinateSystem.transformation = "Turned";
    sent.coordinateSystem.ellipsoid = "Sphere";
    sent.coordinateSystem.projection = "Belt";
    // The system goes last, as it names the three parts before it.
    for (const std::uint8_t kind :
         {ActionT::ELLIPSOID, ActionT::PROJECTION, ActionT::TRANSFORMATION, ActionT::COORDINATE_SYSTEM})
        EXPECT_EQ(act(ActionT::ACTION_NEW, kind, "", sent).result, RC_OK) << int(kind);
    EXPECT_EQ(act(ActionT::ACTION_SET_ACTIVE, ActionT::COORDINATE_SYSTEM, "Site").result, RC_OK);

    EXPECT_EQ(inUse(ActionT::COORDINATE_SYSTEM).coordinateSystem.projection, "Belt");
    const EllipsoidBlockT ellipsoid = inUse(ActionT::ELLIPSOID).ellipsoid;
    EXPECT_EQ(ellipsoid.semiMajorAxis, 6370000);
    EXPECT_NEAR(ellipsoid.inverseFlattening, 300, 1e-9);
    const ProjectionBlockT belt = inUse(ActionT::PROJECTION).projection;
    EXPECT_EQ(belt.type, 1);
    using BeltT = ProjectionBlockT;
    // Goes through the six fields by pointers to members. They have to come back exactly, without
    // a tolerance.
    for (const auto value : {&BeltT::falseEasting, &BeltT::falseNorthing, &BeltT::latitudeOfOrigin,
                             &BeltT::centralMeridian, &BeltT::scale, &BeltT::zoneWidth})
        EXPECT_EQ(belt.*value, sent.projection.*value);
    const TransformationBlockT turned = inUse(ActionT::TRANSFORMATION).transformation;
    EXPECT_EQ(turned.model, 1);
    EXPECT_EQ(turned.scale, 0);
    // Shift and origin come back exactly, while the rotation may differ by 1e-9. Each axis has its
    // own number, so swapped axes are found.
    for (int axis = 0; axis < 3; ++axis) {
        EXPECT_EQ(turned.shift[axis], sent.transformation.shift[axis]);
        EXPECT_NEAR(turned.rotation[axis], sent.transformation.rotation[axis], 1e-9);
        EXPECT_EQ(turned.rotationOrigin[axis], sent.transformation.rotationOrigin[axis]);
    }

    // What is not in use can be changed into something else, and deleted.
    sent.projection.name = "Other";
    // Only the name was changed, so Other starts as a copy of Belt with type 1 and becomes type 2
    // by the update.
    act(ActionT::ACTION_NEW, ActionT::PROJECTION, "", sent);
    sent.projection.type = 2;
    sent.projection.zoneNumber = 32;
    sent.projection.hemisphere = 1;
    EXPECT_EQ(act(ActionT::ACTION_UPDATE, ActionT::PROJECTION, "", sent).result, RC_OK);
    const ProjectionBlockT zone = act(ActionT::ACTION_QUERY, ActionT::PROJECTION, "Other").answer.projection;
    EXPECT_EQ(zone.type, 2);
    EXPECT_EQ(zone.zoneNumber, 32);
    EXPECT_EQ(zone.hemisphere, 1);
    EXPECT_EQ(act(ActionT::ACTION_DELETE, ActionT::PROJECTION, "Other").result, RC_OK);
    // Belt still belongs to the active Site, unlike Other, which could go.
    EXPECT_NE(act(ActionT::ACTION_DELETE, ActionT::PROJECTION, "Belt").result, RC_OK);
}

// Puts a copy of the system database where the firmware delivers one, deletes the originals and
// has the copy loaded. Site can then come only from the delivered file.
TEST_F(FirmwareTest, SystemsThatTheFirmwareBringsJoinThoseOfTheInstrument)
{
    DatabaseBlocksT blocks;
    blocks.ellipsoid = {"Sphere", 6370000, 300};
    blocks.coordinateSystem.name = "Site";
    blocks.coordinateSystem.ellipsoid = "Sphere";
    act(ActionT::ACTION_NEW, ActionT::ELLIPSOID, "", blocks);
    act(ActionT::ACTION_NEW, ActionT::COORDINATE_SYSTEM, "", blocks);
    // Comes before the copy, because TRFSET.DAT must hold Site and Sphere when it is copied.
    AppSystemInfoC::Instance()->ResetCrdSysDatabase();
    using BSS::HAL::MEM_SYSTEM;
    // The target is a folder that exists already, so the file is copied into it under its own
    // name.
    std::filesystem::copy(folderOf(MEM_SYSTEM, CDT::FIL::PATH_JOB) / "TRFSET.DAT",
                          folderOf(MEM_SYSTEM, CDT::FIL::PATH_COORDINATE_SYSTEM_DATABASE));
    // The system goes before its ellipsoid, which is free only once no system refers to it.
    EXPECT_EQ(act(ActionT::ACTION_DELETE, ActionT::COORDINATE_SYSTEM, "Site").result, RC_OK);
    EXPECT_EQ(act(ActionT::ACTION_DELETE, ActionT::ELLIPSOID, "Sphere").result, RC_OK);

    ExchangeLoadInformationC load;
    load.kind = LOAD_COORDINATE_SYSTEMS;
    EXPECT_EQ(ask(load).result, RC_OK);
    EXPECT_EQ(listed(MEM_SYSTEM, ExchangeSystemInformationC::COORDINATE_SYSTEMS), "Site 0.0 WGS84 0.0 ");
    const ActionT site = act(ActionT::ACTION_QUERY, ActionT::COORDINATE_SYSTEM, "Site");
    EXPECT_EQ(site.answer.coordinateSystem.ellipsoid, "Sphere");
}

// Follows a language from the card into the instrument, into use and out again. Unloading is
// refused as long as the language is the current one.
TEST_F(FirmwareTest, Languages)
{
    using BSS::HAL::MEM_CARD;
    using BSS::HAL::MEM_SYSTEM;
    // A language is a folder with this ending, not a single file; its texts and its description
    // lie in it.
    const auto folder = folderOf(MEM_CARD, CDT::FIL::PATH_LANGUAGE) / "de.lng";
    std::filesystem::create_directories(folder);
    // The fields are separated by tabs. The first two, 0 and 6222, are the numbers by which
    // StringC(0, 6222) finds WEITER below.
    std::ofstream(folder / "common.txt") << "0\t6222\tCONT_TOK\tWEITER\n";
    std::ofstream(folder / "language.json") << R"({"name": "Deutsch", "major": 7, "minor": 5})";
    const auto loaded = [] { return listed(MEM_SYSTEM, ExchangeSystemInformationC::SYSTEM_LANGUAGES); };
    EXPECT_EQ(listed(MEM_CARD, ExchangeSystemInformationC::SYSTEM_LANGUAGES), "Deutsch 7.5 ");
    ExchangeLoadInformationC load;
    load.name = "Deutsch";
    EXPECT_EQ(ask(load).result, RC_OK);
    EXPECT_NE(loaded().find("Deutsch"), std::string::npos);

    // Called without the controller, so the result is there at once and nothing has to settle.
    const FirmwareExchangeInterfaceC direct;
    ExchangeSetSystemLanguageC language;
    language.code = "fr";
    // No French was loaded, so the code is refused before de is tried.
    EXPECT_NE(direct.setSysLanguageCmd(language), RC_OK);
    language.code = "de";
    EXPECT_EQ(direct.setSysLanguageCmd(language), RC_OK);
    EXPECT_EQ(StringC(0, 6222), L"WEITER");
    ExchangeUnloadInformationC unload;
    unload.name = "Deutsch";
    EXPECT_NE(ask(unload).result, RC_OK) << "in use";

    // Switching to another language frees Deutsch; the same unload request now succeeds.
    RSC::LangManagerC::getInstance()->setCurrentLang("en");
    EXPECT_EQ(ask(unload).result, RC_OK);
    EXPECT_EQ(loaded().find("Deutsch"), std::string::npos);
    // The request writes into language, which held "de" until here.
    EXPECT_EQ(direct.requestSysLanguage(language), RC_OK);
    EXPECT_EQ(language.code, "en");
}

TEST_F(FirmwareTest, ProgramsAreListedByNameAlsoWithoutAShortOne)
{
    using BSS::HAL::MEM_CARD;
    const auto folder = folderOf(MEM_CARD, CDT::FIL::PATH_APPLICATION);
    // The part of the version behind the point is read as a number, so 2.05 is listed as 2.5.
    std::ofstream(folder / "Tunnel.app") << "id 12000\nname Tunnel\nversion 2.05\n";
    EXPECT_EQ(listed(MEM_CARD, ExchangeSystemInformationC::APPLICATION_LANGUAGES), "Tunnel 2.5 ");
    // Opening the stream empties the file first, so this replaces the description. With a short
    // name present, the list shows Tnl and not Tunnel.
    std::ofstream(folder / "Tunnel.app") << "id 12000\nname Tunnel\nshort Tnl\nversion 2.05\n";
    EXPECT_EQ(listed(MEM_CARD, ExchangeSystemInformationC::APPLICATION_LANGUAGES), "Tnl 2.5 ");
}

TEST_F(FirmwareTest, ImpossibleNumbersAndTheInstrumentsOwnSystemsAreRefused)
{
    DatabaseBlocksT blocks;
    // An axis in kilometres: 6378.137 where metres are expected, as in 6370000 elsewhere.
    blocks.ellipsoid = {"Kilometres", 6378.137, 298};
    EXPECT_NE(act(ActionT::ACTION_NEW, ActionT::ELLIPSOID, "", blocks).result, RC_OK);
    blocks.projection.name = "Zone 61";
    blocks.projection.type = 2;
    blocks.projection.zoneNumber = 61;
    EXPECT_NE(act(ActionT::ACTION_NEW, ActionT::PROJECTION, "", blocks).result, RC_OK);
    // UTM has the zones 1 to 60, so 60 is the last one accepted and 61 the first refused.
    blocks.projection.zoneNumber = 60;
    EXPECT_EQ(act(ActionT::ACTION_NEW, ActionT::PROJECTION, "", blocks).result, RC_OK);

    blocks.coordinateSystem.name = "Site";
    act(ActionT::ACTION_NEW, ActionT::COORDINATE_SYSTEM, "", blocks);
    // With Site active, the refusals below can't come from WGS84 being the system in use.
    act(ActionT::ACTION_SET_ACTIVE, ActionT::COORDINATE_SYSTEM, "Site");
    blocks.coordinateSystem.name = "WGS84";
    blocks.ellipsoid = {"WGS84", 6371000, 298};
    EXPECT_NE(act(ActionT::ACTION_UPDATE, ActionT::ELLIPSOID, "", blocks).result, RC_OK);
    EXPECT_NE(act(ActionT::ACTION_UPDATE, ActionT::COORDINATE_SYSTEM, "", blocks).result, RC_OK);
    EXPECT_NE(act(ActionT::ACTION_DELETE, ActionT::COORDINATE_SYSTEM, "WGS84").result, RC_OK);
}

TEST_F(FirmwareTest, Jobs)
{
    DatabaseBlocksT blocks;
    // Three letters and 27 blanks fill 30 places, so Party starts at index 30. The blanks in
    // between must survive, as substr(30) checks.
    blocks.job = {"Road", "north", std::string("Ann") + std::string(27, ' ') + "Party"};
    EXPECT_EQ(act(ActionT::ACTION_NEW, ActionT::JOB, "", blocks).result, RC_OK);
    // A trailing blank makes no new name, so "Road " counts as Road, and blanks alone are no name.
    // The quotes in the message make such blanks visible.
    for (const char* name : {"Road", "Road ", "  "}) {
        blocks.job.name = name;
        EXPECT_EQ(act(ActionT::ACTION_NEW, ActionT::JOB, "", blocks).result, CPI::RCE::RC_NOTOK)
            << '"' << name << '"';
    }
    EXPECT_EQ(act(ActionT::ACTION_SET_ACTIVE, ActionT::JOB, "Road").result, RC_OK);
    const ActionT road = act(ActionT::ACTION_QUERY, ActionT::JOB, "Road");
    EXPECT_EQ(road.answer.job.comment, "north");
    EXPECT_EQ(road.answer.job.creator.substr(30), "Party");
    blocks.job = {"Road", "south", "Bob"};
    EXPECT_EQ(act(ActionT::ACTION_UPDATE, ActionT::JOB, "", blocks).result, RC_OK);
    EXPECT_EQ(inUse(ActionT::JOB).job.comment, "south");
    EXPECT_EQ(inUse(ActionT::JOB).job.creator, "Bob");
    // A missing job has its own code, RC_NA, apart from the RC_NOTOK for a name that can't be
    // used.
    EXPECT_EQ(act(ActionT::ACTION_DELETE, ActionT::JOB, "Rail").result, CPI::RC_NA);

    ExchangeSystemInformationC list;
    list.device = BSS::HAL::MEM_CARD;
    list = ask(list);
    EXPECT_TRUE(std::ranges::count(list.entries, "Road", &InformationEntryT::name));
    ExchangeJobFileListC files;
    files.device = BSS::HAL::MEM_CARD;
    files.name = "Road";
    EXPECT_FALSE(ask(files).files.empty());
}

TEST_F(FirmwareTest, MemoryIsFormattedUnlessSomebodyWorksOnIt)
{
    DatabaseBlocksT blocks;
    blocks.job.name = "Road";
    act(ActionT::ACTION_NEW, ActionT::JOB, "", blocks);
    act(ActionT::ACTION_SET_ACTIVE, ActionT::JOB, "Road");
    ExchangeFormatMemoryDeviceC format;
    format.device = BSS::HAL::MEM_CARD;
    {
        // Holds the job open until the end of this block. The format is refused meanwhile and goes
        // through once the helper is gone.
        JobHelperC working;
        ASSERT_TRUE(working.Open(JobHelperC::JUT_MeasJob));
        EXPECT_NE(ask(format).result, RC_OK);
    }
    EXPECT_EQ(inUse(ActionT::JOB).job.name, "Road");
    EXPECT_EQ(ask(format).result, RC_OK);
    // After formatting, the instrument stands on a Default job, so there is a job in use again at
    // once.
    EXPECT_EQ(inUse(ActionT::JOB).job.name, "Default");
    EXPECT_EQ(act(ActionT::ACTION_QUERY, ActionT::JOB, "Road").result, CPI::RC_NA);
}

TEST_F(FirmwareTest, JobsOnTheScreenFollowAndRefusalsStayAway)
{
    DatabaseBlocksT blocks;
    blocks.job.name = "Road";
    // The page is open before the job is made, so its list has to follow without being opened
    // again.
    open(new JobManagementControllerC(nullptr, false, JM_Measurement));
    EXPECT_EQ(act(ActionT::ACTION_NEW, ActionT::JOB, "", blocks).result, RC_OK);
    EXPECT_EQ(shown(), (std::vector<StringC>{L"Default", L"Road"}));
    {
        JobHelperC looking;
        DatabaseListIteratorC jobs(AppSystemInfoC::MEM_Card, ODM::DbJobC::JK_Job, ODM::DbJobC::JSK_Ordinary);
        ASSERT_TRUE(jobs.Search(L"Road"));
        // Keeps Road open within the block, so the delete is refused here and succeeds right after
        // it.
        ASSERT_TRUE(looking.Open(*jobs.GetDbDatabaseInfo(), AppSystemInfoC::MEM_Card, ODM::DbJobC::JK_Job));
        EXPECT_EQ(act(ActionT::ACTION_DELETE, ActionT::JOB, "Road").result, CPI::RCE::RC_NOTOK);
    }
    EXPECT_EQ(act(ActionT::ACTION_DELETE, ActionT::JOB, "Road").result, RC_OK);
    EXPECT_EQ(shown(), (std::vector<StringC>{L"Default"}));
}

TEST_F(FirmwareTest, RefusedRequestChangesNothingAndAsksNobody)
{
    const auto inForce = [] { return AppSystemInfoC::Instance()->GetCurrentTransformationSet()->GetName(); };
    DatabaseBlocksT blocks;
    blocks.coordinateSystem.name = "Site";
    act(ActionT::ACTION_NEW, ActionT::COORDINATE_SYSTEM, "", blocks);
    EXPECT_EQ(act(ActionT::ACTION_SET_ACTIVE, ActionT::COORDINATE_SYSTEM, "Site").result, RC_OK);
    // The model names a file that this test never writes. Hills therefore can't be made active,
    // and Site has to stay in force rather than be half replaced.
    blocks.geoidModel = {"Hills", "NOFILE"};
    act(ActionT::ACTION_NEW, ActionT::GEOID_MODEL, "", blocks);
    blocks.coordinateSystem.name = "Hills";
    blocks.coordinateSystem.geoidModel = "Hills";
    act(ActionT::ACTION_NEW, ActionT::COORDINATE_SYSTEM, "", blocks);
    EXPECT_NE(act(ActionT::ACTION_SET_ACTIVE, ActionT::COORDINATE_SYSTEM, "Hills").result, RC_OK);
    EXPECT_EQ(inForce(), L"Site");

    EXPECT_EQ(occupy("F1"), RC_OK);
    UTL::SetStorageState([](const std::string&, std::uint64_t) { return UTL::STORAGE_FULL; });
    EXPECT_NE(occupy("F2"), RC_OK);
    // Takes the simulated full storage away again. The check before is an EXPECT, so this line is
    // reached even when it fails.
    UTL::SetStorageState(nullptr);
}

TEST_F(FirmwareTest, QuestionDeletesWhatItNamesWhateverComesMeanwhile)
{
    // The first F4 pressed is the one at the end, which opens the question. While it is open, the
    // handler lets something happen and then confirms with F4. The handler has to be set before
    // the key, as the key brings up the question.
    const auto deleteWhile = [this](const auto& happening) {
        driver.AtModal([&] {
            happening();
            driver.F(4);
        });
        driver.F(4);
    };
    DatabaseBlocksT blocks;
    const auto add = [&](const char* name) {
        blocks.job.name = name;
        EXPECT_EQ(act(ActionT::ACTION_NEW, ActionT::JOB, "", blocks).result, RC_OK);
    };
    add("Mill");
    add("Zoo");
    open(new JobManagementControllerC(nullptr, false, JM_Measurement));
    driver.Type("Mill");
    // Alpha sorts in before Mill and takes its row. Whoever remembers the row instead of the job
    // would delete Alpha.
    deleteWhile([&] { add("Alpha"); });
    EXPECT_EQ(shown(), (std::vector<StringC>{L"Alpha", L"Zoo"}));

    for (const char* id : {"P1", "P2", "P3"})
        EXPECT_EQ(occupy(id), RC_OK);
    GUI::AppMgntC::SetActiveApp(new DataManagementAppC);
    OBS::Settle();
    driver.Type("P2");
    deleteWhile([] { occupy("P4"); });
    std::vector<StringC> left = shown();
    // Only the set of points matters here, not their order.
    std::ranges::sort(left);
    EXPECT_EQ(left, (std::vector<StringC>{L"P1", L"P3", L"P4"}));
}

// Refuses an occupation for one reason after the other, then stores a valid one and checks the
// height that was worked out for it.
TEST_F(FirmwareTest, OccupiedPointIsStoredWithTheHeightOfTheMeasurement)
{
    DatabaseBlocksT blocks;
    blocks.job.name = "Road";
    act(ActionT::ACTION_NEW, ActionT::JOB, "", blocks);
    act(ActionT::ACTION_SET_ACTIVE, ActionT::JOB, "Road");
    ExchangeSurveyStateC survey;
    survey.operation = ExchangeSurveyStateC::SWITCH_ON;
    EXPECT_EQ(ask(survey).result, RC_OK);
    survey.operation = ExchangeSurveyStateC::QUERY;
    EXPECT_TRUE(ask(survey).active);

    ExchangePointOccupationC occupation;
    occupation.pointId = "F1";
    EXPECT_EQ(ask(occupation).result, RC_IVPARAM) << "no position";
    occupation.antennaHeight = 1.5F;
    // A height of minus one earth radius puts the place near the centre of the earth.
    occupation.position = SDI::PositionC({2, 0, 1}, {0, 0, -6378137});
    occupation.pointId = "F0";
    EXPECT_EQ(ask(occupation).result, RC_IVPARAM) << "within the earth";
    occupation.position = SDI::PositionC({2, 0, 1}, {0.87, 0.24, 300});
    // The measurement carries an antenna height of 1.2, the request one of 1.5. The latter counts:
    // 300 + 1.2 - 1.5 = 299.7, the height expected below.
    SDI::GPSAntHeightC height;
    height.SetHeight(1.2F, false);
    occupation.data.SetAntHeight(height);
    occupation.pointId = " \t";
    EXPECT_EQ(ask(occupation).result, RC_IVPARAM) << "no id";
    // The blank is dropped on the way, as the point is found as F1.
    occupation.pointId = "F1 ";
    EXPECT_EQ(ask(occupation).result, RC_OK);
    const auto point =
        DBCommonFunctionsC::GetMain(L"F1", JobManagementControllerC::GetDatabase(JM_Measurement, false));
    ASSERT_FALSE(point.IsNull());
    EXPECT_NEAR(point->GetPosition().GetOrd3(), 299.7, 1e-6);
}

TEST_F(FirmwareTest, ApplicationsAreClosedDownToTheMainMenu)
{
    for (const unsigned long type : {1, 2, 3})
        run(type);
    ExchangeApplicationInfoC request;
    request.operation = ExchangeApplicationInfoC::CLOSE_APPLICATIONS;
    // Refused as a parameter, and the applications stay open for the next request.
    request.number = 4;
    EXPECT_EQ(ask(request).result, RC_IVPARAM);
    request.number = 0;
    EXPECT_EQ(ask(request).result, RC_OK);
    // What remains is the main menu, whatever was started above.
    EXPECT_EQ(GUI::AppMgntC::GetNumberOfRunningApplications(), 1u);
}

TEST_F(FirmwareTest, CommandsAreRunAndMessagesShown)
{
    ExchangeApplicationInfoC request;
    request.operation = ExchangeApplicationInfoC::RUN_COMMAND;
    request.number = 999'999;
    EXPECT_NE(ask(request).result, RC_OK) << "unknown";
    request.number = CMD_CALCULATOR;
    EXPECT_EQ(ask(request).result, RC_OK);
    EXPECT_TRUE(GUI::AppMgntC::IsAppRunning(CMD_CALCULATOR));

    ExchangeShowMessageC message;
    message.message = 1;
    EXPECT_EQ(ask(message).result, RC_OK);
    EXPECT_EQ(driver.Screen().message, L"The receiver is ready.");
}

TEST_F(FirmwareTest, TouchScreenIsCalibratedByTheUser)
{
    using PointsT = std::vector<GUI::PointT>;
    const PointsT all = {{30, 80}, {290, 80}, {285, 190}, {30, 180}, {160, 130}};
    const PointsT misses = {{30, 80}, {30, 80}, {30, 80}, {30, 80}};
    // Five touches that fit succeed, the same spot four times is no calibration, and no touch at
    // all stands for a user who leaves with Esc.
    for (const auto& [touches, result] : {std::pair(all, RC_OK), std::pair(misses, CPI::RCE::RC_NOTOK),
                                          std::pair(PointsT(), CPI::RCE::RC_ABORT)}) {
        long answer = -1;
        // Sent without ask, since the answer comes only after the taps. The callback stores it in
        // answer, which keeps its -1 until then.
        CMN::CommonSystemAccessorC::getZuzExchangeController()->Send<ExchangeTouchCalibC>(
            {}, [&answer](const ExchangeTouchCalibC& answered) { answer = answered.result; });
        OBS::Settle();
        for (const GUI::PointT& point : touches)
            driver.Tap(point.x, point.y);
        if (touches.empty())
            driver.Esc();
        EXPECT_EQ(answer, result);
    }
}

}  // namespace FWK
