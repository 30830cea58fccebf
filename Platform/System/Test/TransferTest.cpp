/*
 * Exercises the copying of files, configuration sets, antennas, stations, hosts and whole settings
 * between the instrument's own memory and the card. A test usually lists a device, takes an
 * element from the list and hands it to the transfer object with a target and an overwrite flag.
 * One simulated instrument plays both sender and receiver: its state is changed between the copy
 * to the card and the copy back, so what returns can be told from what was there. Results are then
 * read from the configurator's collections, from configuration items fetched anew, or from the
 * files themselves.
 */
#include "CDT_Transfer.h"

#include "CCF_Antennas.h"
#include "CCF_Configurator.h"
#include "CCF_Devices.h"
#include "CCF_IdTemplates.h"
#include "CCF_Items.h"
#include "CCF_Phones.h"
#include "CCF_Stations.h"
#include "CMN_Accessor.h"
#include "CMN_Pin.h"
#include "CPI_Results.h"
#include "SIM_Memory.h"
#include "SIM_Test.h"
#include "UTL_Files.h"

#include <cstring>
#include <fstream>

namespace {

using namespace BSS::HAL;

// The answer expected when the target already holds the item and the overwrite flag is false.
constexpr long EXISTS = CPI::RCE::RC_TRANSFER_EXISTS;

class TransferTest : public SIM::TestC {
protected:
    static CDT::TransferC& transfer()
    {
        return *CMN::CommonSystemAccessorC::getCommonSystemController()->getDatController()->getTransfer();
    }

    static CCF::CommonConfiguratorC& configurator()
    {
        return *CMN::CommonSystemAccessorC::getCommonConfigurator();
    }

    // The id serves as a marker: set to one value before sending and another after, it shows which
    // configuration is in force.
    static void setId(const wchar_t* id)
    {
        CCF::InstIdConfigC item;
        item.id = id;
        item.activate(true);
    }

    static StringC id()
    {
        // A fresh item is filled by get(), so the answer is the active configuration and not a
        // value left over in a test's own object.
        CCF::InstIdConfigC item;
        item.get();
        return item.id;
    }

    template <class List>
    static List listOn(int device)
    {
        List list;
        // EXPECT is used because ASSERT cannot leave a function that returns a value. The list is
        // returned even after a failure, so callers that take front() depend on it not being
        // empty.
        EXPECT_EQ(list.CreateList(device), RC_OK);
        return list;
    }

    static void write(const std::string& path, const std::string& text)
    {
        // The temporary stream is destroyed at the end of the statement, which closes the file
        // before the transfer reads it.
        std::ofstream(UTL::HostPath(path)) << text;
    }

    static std::string read(const std::string& path)
    {
        // A file that cannot be opened reads as an empty string, so a missing file shows up as a
        // failed comparison in the caller.
        std::ifstream stream(UTL::HostPath(path));
        return {std::istreambuf_iterator<char>(stream), {}};
    }
};

TEST_F(TransferTest, FileIsReplacedOnlyWhenAskedAndOnlyWhole)
{
    std::string card;
    std::string internal;
    CDT::FIL::PathMapC::getPath(MEM_CARD, CDT::FIL::PATH_FORMAT, card);
    CDT::FIL::PathMapC::getPath(MEM_INTERNAL, CDT::FIL::PATH_FORMAT, internal);
    // The sizes matter: 2000 bytes are more than the 1000 allowed below and fit into the 100,000
    // allowed after that, while "old" can be told from both.
    write(card + "Report.frt", std::string(2000, 'n'));
    write(internal + "Report.frt", "old");

    const auto source = listOn<CDT::FormatTransferListC>(MEM_CARD).front();
    EXPECT_EQ(source.objectName, L"Report");
    EXPECT_EQ(source.size, 2000U);
    auto target = source;
    target.device = MEM_INTERNAL;
    // Without the overwrite flag the existing file wins, and this is asked before space is limited
    // so that the two refusals cannot be confused.
    EXPECT_EQ(transfer().transferFormatElement(source, target, false), EXISTS);
    instrument().memory().setSpace(MEM_INTERNAL, 1000);
    EXPECT_EQ(transfer().transferFormatElement(source, target, true), CPI::RCE::RC_TRANSFER_NO_SPACE);
    // A refused replacement must leave the former file complete: neither removed nor cut short to
    // make room for the new one.
    EXPECT_EQ(read(internal + "Report.frt"), "old");
    instrument().memory().setSpace(MEM_INTERNAL, 100'000);
    EXPECT_EQ(transfer().transferFormatElement(source, target, true), RC_OK);
    EXPECT_EQ(read(internal + "Report.frt").size(), 2000U);
}

TEST_F(TransferTest, EachKindOfFileGoesToItsOwnFolder)
{
    // The unnamed List argument only carries the type, which picks the list class to fill. An
    // ASSERT in here leaves just this lambda, so the remaining kinds are still tried.
    const auto copies = [this]<class List>(List, int folder, const char* file, const auto& copy) {
        std::string card;
        std::string internal;
        CDT::FIL::PathMapC::getPath(MEM_CARD, folder, card);
        CDT::FIL::PathMapC::getPath(MEM_INTERNAL, folder, internal);
        // The file's text is its own name, so the final read proves both the folder and that the
        // right content arrived.
        write(card + file, file);
        const List source = listOn<List>(MEM_CARD);
        // Exactly one entry means the list looks in the folder for this kind and accepts the
        // file's extension.
        ASSERT_EQ(source.size(), 1U) << file;
        auto target = source.front();
        target.device = MEM_INTERNAL;
        EXPECT_EQ(copy(source.front(), target), RC_OK) << file;
        EXPECT_EQ(read(internal + file), file);
    };
    // Wraps a pointer to a member function so that methods with the same parameters share one
    // call, with overwriting off.
    const auto by = [](auto copy) {
        return [copy](const auto& source, const auto& target) {
            return (transfer().*copy)(source, target, false);
        };
    };
    using namespace CDT;
    // Jobs need their own lambda because their method takes a target device where the others take
    // a target element.
    copies(JobTransferListC(), FIL::PATH_JOB, "Site.xcf", [](const auto& source, const auto& target) {
        return transfer().transferJobElement(source, target.device, false);
    });
    copies(CodelistTransferListC(), FIL::PATH_CODELIST, "Kerbs.xcf", by(&TransferC::transferCodelistElement));
    copies(GeoidTransferListC(), FIL::PATH_GEOID, "Geoid.gem", by(&TransferC::transferGeoidElement));
    copies(CscsTransferListC(), FIL::PATH_CSCS, "Grid.csc", by(&TransferC::transferCscsElement));
    copies(Corvel2ConfigTransferListC(), FIL::PATH_RADIO, "Site.rcf",
           by(&TransferC::transferCorvel2ConfigElement));
}

TEST_F(TransferTest, ConfigurationSetTravelsOverTheCard)
{
    setId(L"SENT");
    const auto set = listOn<CDT::ConfigurationTransferListC>(MEM_SYSTEM).front();
    ASSERT_EQ(transfer().transferConfigurationElement(set, MEM_CARD, false), RC_OK);
    EXPECT_EQ(transfer().transferConfigurationElement(set, MEM_CARD, false), EXISTS);

    // Changing the id after sending makes the set on the instrument differ from the one on the
    // card, though both keep the same name.
    setId(L"HERE");
    const auto sent = listOn<CDT::ConfigurationTransferListC>(MEM_CARD).front();
    EXPECT_EQ(sent.objectName, set.objectName);
    EXPECT_EQ(transfer().transferConfigurationElement(sent, MEM_SYSTEM, false), EXISTS);
    // A refusal must not have applied anything on the way.
    EXPECT_EQ(id(), L"HERE");
    int event = 0;
    // The listener has to be connected before the transfer that raises the event, and the
    // connection kept until the event has been delivered.
    const auto ear = configurator().getNewConfigSubject()->connect(
        [&](unsigned short code, unsigned long) { event = code; });
    ASSERT_EQ(transfer().transferConfigurationElement(sent, MEM_SYSTEM, true), RC_OK);
    // Pending work is let through before the id and the event are checked.
    settle();
    EXPECT_EQ(id(), L"SENT");
    EXPECT_EQ(event, CCF::NEW_CONFIG_SET);
}

TEST_F(TransferTest, OwnDefaultOfAnotherInstrumentIsNoneHere)
{
    CCF::ConfigSetListC sets;
    configurator().getConfigSetList(sets, 2);
    // The set is made a user default only for the time of sending, so the card gets a set of that
    // kind while the instrument holds an ordinary one again before the import.
    ASSERT_EQ(configurator().convertConfig2UserDefault(sets.front(), false), RC_OK);
    const auto set = listOn<CDT::ConfigurationTransferListC>(MEM_SYSTEM).front();
    ASSERT_EQ(transfer().transferConfigurationElement(set, MEM_CARD, false), RC_OK);
    ASSERT_EQ(configurator().convertUserDefault2NormalConfig(sets.front()), RC_OK);

    const auto sent = listOn<CDT::ConfigurationTransferListC>(MEM_CARD).front();
    ASSERT_EQ(transfer().transferConfigurationElement(sent, MEM_SYSTEM, true), RC_OK);
    // The list is fetched again because the earlier one was filled before the import. The imported
    // set has to be ordinary although it was sent as a user default.
    configurator().getConfigSetList(sets, 2);
    EXPECT_EQ(sets.front().setKind, CCF::InfoConfigC::ORDINARY_SET) << "nothing here could bring it back";
}

TEST_F(TransferTest, SetBringsItsAntennaAndTemplates)
{
    auto& antennas = *configurator().getAntennaCollection();
    auto& templates = *configurator().getIdGeneratorCollection();
    const CCF::ANT::AntennaProxyPtrT antenna = new CCF::ANT::AntennaProxyC;
    std::wcscpy(antenna->getData()->name, L"Mast");
    antenna->getData()->verticalOffset = 0.2F;
    ASSERT_EQ(antennas.insert(antenna), RC_OK);
    const std::int32_t handle =
        templates.CreateNew(L"KM100", CPI::ID_TEMPLATE_NUMERIC, 1, CPI::ID_TEMPLATE_RUNNING, 1);
    CDT::IDG::IdGeneratorC kilometres;
    ASSERT_TRUE(templates.GetAt(handle, kilometres));
    // The configuration refers to its template by unique id, not by the handle from CreateNew, so
    // the id is fetched from the stored template first.
    CCF::IdGeneratorConfigC ids;
    CCF::UniqueIdT id;
    kilometres.GetUniqueGeneratorId(id);
    ids.SetUniqueIdSurveyPoint(id);
    ids.activate(true);
    CCF::AntennaConfigC item;
    item.antennaName = L"Mast";
    item.activate(true);
    // Listing comes after both items are activated, so that the set being sent already refers to
    // the antenna and the template.
    const auto set = listOn<CDT::ConfigurationTransferListC>(MEM_SYSTEM).front();
    ASSERT_EQ(transfer().transferConfigurationElement(set, MEM_CARD, false), RC_OK);

    // Another instrument has neither.
    const size_t before = listOn<CDT::AntennaTransferListC>(MEM_SYSTEM).size();
    antennas.remove(antennas.findByName(L"Mast"));
    templates.Delete(handle);
    const auto sent = listOn<CDT::ConfigurationTransferListC>(MEM_CARD).front();
    // The second round meets the antenna that the first one restored and must reuse it instead of
    // adding another.
    for (int i = 0; i < 2; ++i)
        ASSERT_EQ(transfer().transferConfigurationElement(sent, MEM_SYSTEM, true), RC_OK);
    ASSERT_TRUE(antennas.findByName(L"Mast"));
    EXPECT_EQ(antennas.findByName(L"Mast")->getAntennaInformation().verticalOffset, 0.2F);
    EXPECT_EQ(listOn<CDT::AntennaTransferListC>(MEM_SYSTEM).size(), before);
    std::int32_t now = CCF_IDG_INVALID_HANDLE;
    templates.GetCurrent(CPI::ID_TEMPLATE_SURVEY_POINTS, kilometres, &now);
    EXPECT_EQ(kilometres.GetId(), L"KM100");
}

TEST_F(TransferTest, SetIsNeverGivenWhatOnlyHasTheSameName)
{
    auto& antennas = *configurator().getAntennaCollection();
    auto& templates = *configurator().getIdGeneratorCollection();
    auto& stations = *configurator().getStationCollection();
    auto& devices = *configurator().getDeviceCollection();
    // Edits the stored antenna through its proxy; change() then hands the edit to the collection.
    // The two lambdas below do the same for the point template and the station's number, so each
    // can be given one value before sending and another after.
    const auto setOffset = [&](float offset) {
        const auto antenna = antennas.findByName(L"Mast");
        antenna->getData()->verticalOffset = offset;
        ASSERT_EQ(antennas.change(antenna), RC_OK);
    };
    const auto setFirstId = [&](const wchar_t* id) {
        CDT::IDG::IdGeneratorC points;
        ASSERT_TRUE(templates.GetAt(CCF::TEMPLATE_POINT, points));
        points.SetNewId(id);
        ASSERT_TRUE(templates.SetAt(CCF::TEMPLATE_POINT, points));
    };
    const auto setNumber = [&](const char* number) {
        const auto station = stations.findByName(L"Office");
        std::strcpy(station->getData()->header.szTelephoneNumber, number);
        ASSERT_EQ(stations.change(station), RC_OK);
    };
    const CCF::ANT::AntennaProxyPtrT antenna = new CCF::ANT::AntennaProxyC;
    std::wcscpy(antenna->getData()->name, L"Mast");
    ASSERT_EQ(antennas.insert(antenna), RC_OK);
    const auto station = stations.generateNew();
    std::wcscpy(station->getData()->header.wszName, L"Office");
    ASSERT_EQ(stations.insert(station), RC_OK);
    // Asks the active configuration anew at each call, so after an import it yields the device
    // which the imported set puts on port 4.
    const auto phoneInUse = [] {
        CCF::PortDeviceConfigC ports;
        ports.get();
        return CCF::ITF::DeviceProxyPtrT(ports.getDeviceOnPort(4));
    };
    const auto device = phoneInUse();
    // The cast gives null if the port holds something other than a phone. The raw pointer stays
    // valid because device keeps the object alive.
    auto* const phone = dynamic_cast<CCF::ITF::PhoneProxyC*>(device.ptr());
    ASSERT_TRUE(phone);
    phone->setStationName(L"Office");
    phone->activateChanges();
    CCF::AntennaConfigC item;
    item.antennaName = L"Mast";
    item.activate(true);
    // These three values go out with the set: offset 0.1, first id ABC001 and number 111.
    setOffset(0.1F);
    setFirstId(L"ABC001");
    setNumber("111");
    const auto set = listOn<CDT::ConfigurationTransferListC>(MEM_SYSTEM).front();
    ASSERT_EQ(transfer().transferConfigurationElement(set, MEM_CARD, false), RC_OK);

    // The other instrument calls its own by the same names.
    setOffset(0.3F);
    setFirstId(L"Point0001");
    setNumber("999");
    const size_t before = listOn<CDT::AntennaTransferListC>(MEM_SYSTEM).size();
    const auto sent = listOn<CDT::ConfigurationTransferListC>(MEM_CARD).front();
    // The first import finds a different "Mast" and adds "Mast(1)". The second must recognise that
    // one as equal and not go on to a further copy, which is why the count grows by one and not by
    // two.
    for (int i = 0; i < 2; ++i)
        ASSERT_EQ(transfer().transferConfigurationElement(sent, MEM_SYSTEM, true), RC_OK);
    // The item still holds the name set before sending, so it is read again to see which antenna
    // the imported set refers to.
    item.get();
    EXPECT_EQ(item.antennaName, L"Mast(1)");
    EXPECT_EQ(antennas.findByName(item.antennaName)->getAntennaInformation().verticalOffset, 0.1F);
    EXPECT_EQ(antennas.findByName(L"Mast")->getAntennaInformation().verticalOffset, 0.3F);
    EXPECT_EQ(listOn<CDT::AntennaTransferListC>(MEM_SYSTEM).size(), before + 1);
    CDT::IDG::IdGeneratorC points;
    std::int32_t handle = CCF_IDG_INVALID_HANDLE;
    // The template in use must be the one that was sent, while the instrument's own point template
    // keeps its Point0001.
    templates.GetCurrent(CPI::ID_TEMPLATE_SURVEY_POINTS, points, &handle);
    EXPECT_EQ(points.GetId(), L"ABC001");
    EXPECT_TRUE(templates.GetAt(CCF::TEMPLATE_POINT, points));
    EXPECT_EQ(points.GetId(), L"Point0001");
    const CCF::ITF::DeviceProxyPtrT now = phoneInUse();
    // The station may have been stored under another name, so it is looked up by whatever name the
    // phone now carries, and its number decides.
    const StringC dialled = dynamic_cast<CCF::ITF::PhoneProxyC&>(*now).getStationName();
    EXPECT_STREQ(stations.findByName(dialled)->getStationInformation().szTelephoneNumber, "111");
    // The device on the port must also be one that the collection can find under its own name.
    EXPECT_EQ(devices.findByName(now->getName())->getName(), now->getName());
}

TEST_F(TransferTest, AntennasOfADamagedFileAreNotOffered)
{
    CCF::ANT::AntennaProxyCollectionC& antennas = *configurator().getAntennaCollection();
    const CCF::ANT::AntennaProxyPtrT antenna = new CCF::ANT::AntennaProxyC;
    std::wcscpy(antenna->getData()->name, L"Mast");
    ASSERT_EQ(antennas.insert(antenna), RC_OK);
    const auto copyToCard = [&](float offset) {
        antenna->getData()->verticalOffset = offset;
        ASSERT_EQ(antennas.change(antenna), RC_OK);
        CDT::AntennaTransferListC list = listOn<CDT::AntennaTransferListC>(MEM_SYSTEM);
        const auto mast = std::ranges::find(list, L"Mast", &CDT::TransferAntennaElementC::objectName);
        // Overwriting is on because the second call sends the same antenna name to the card again.
        ASSERT_EQ(transfer().transferAntennaElement(*mast, MEM_CARD, true), RC_OK);
    };
    copyToCard(1.5F);
    EXPECT_EQ(listOn<CDT::AntennaTransferListC>(MEM_CARD).size(), 1u);
    // Both change() and the transfer accept this offset; it is reading the card's list that has to
    // fail. The first copy with 1.5 shows that the same steps give a readable list when the value
    // is sensible.
    copyToCard(1e9F);
    // CreateList is called directly, since listOn would count the expected failure as an error.
    CDT::AntennaTransferListC list;
    EXPECT_EQ(list.CreateList(MEM_CARD), CPI::RCE::RC_NOTOK);
}

TEST_F(TransferTest, WhatIsNoSetIsRefused)
{
    write("\\Card\\Config\\Broken.xfg", "no database");
    CDT::ConfigurationTransferListC list;
    EXPECT_EQ(list.CreateList(MEM_CARD), CPI::RCE::RC_NOTOK);
    // No list offers this file, so the element is filled in by hand. The transfer must refuse it
    // by itself, with its own code and even with overwriting on.
    CDT::TransferConfigurationElementC element;
    element.fileName = "Broken.xfg";
    element.device = MEM_CARD;
    EXPECT_EQ(transfer().transferConfigurationElement(element, MEM_SYSTEM, true),
              CPI::RCE::RC_CONFIG_REFUSED);
}

TEST_F(TransferTest, AntennaJoinsTheOthersOfTheTarget)
{
    const auto antennas = listOn<CDT::AntennaTransferListC>(MEM_SYSTEM);
    ASSERT_EQ(transfer().transferAntennaElement(antennas[1], MEM_CARD, false), RC_OK);
    // Overwriting is off, yet a second antenna is accepted: what counts as existing is the single
    // antenna and not the card's collection, as the repeated call then shows.
    ASSERT_EQ(transfer().transferAntennaElement(antennas[2], MEM_CARD, false), RC_OK);
    EXPECT_EQ(transfer().transferAntennaElement(antennas[2], MEM_CARD, false), EXISTS);
    const auto sent = listOn<CDT::AntennaTransferListC>(MEM_CARD);
    ASSERT_EQ(sent.size(), 2U);

    auto& collection = *configurator().getAntennaCollection();
    collection.remove(collection.findByName(antennas[1].objectName));
    // The first entry on the card is taken to be the first one sent, so it must restore the
    // antenna just removed.
    EXPECT_EQ(transfer().transferAntennaElement(sent[0], MEM_SYSTEM, false), RC_OK);
    EXPECT_EQ(collection.findByName(antennas[1].objectName)->getAntennaInformation().typeCode,
              antennas[1].typeCode);
}

TEST_F(TransferTest, StationsTravelTogether)
{
    CDT::StationTransferListC list;
    // With no stations stored there is nothing to offer, and making the list fails instead of
    // giving an empty one.
    EXPECT_EQ(list.CreateList(MEM_SYSTEM), CPI::RCE::RC_NOTOK);
    auto& stations = *configurator().getStationCollection();
    for (const wchar_t* name : {L"North", L"South"}) {
        const auto station = stations.generateNew();
        std::wcscpy(station->getData()->header.wszName, name);
        ASSERT_EQ(stations.insert(station), RC_OK);
    }
    // One element stands for the whole station list, so front() covers both North and South.
    const auto source = listOn<CDT::StationTransferListC>(MEM_SYSTEM).front();
    auto target = source;
    target.device = MEM_CARD;
    ASSERT_EQ(transfer().transferStationElement(source, target, true), RC_OK);
    stations.remove(stations.findByName(L"South"));
    // Source and target change places for the way back, and the removed South has to return with
    // the rest.
    ASSERT_EQ(transfer().transferStationElement(target, source, true), RC_OK);
    EXPECT_TRUE(stations.findByName(L"North"));
    EXPECT_TRUE(stations.findByName(L"South"));
}

TEST_F(TransferTest, PhoneDialsNoStationThatHasGone)
{
    auto& stations = *configurator().getStationCollection();
    auto& devices = *configurator().getDeviceCollection();
    // Casting to a reference throws if the named device is not a phone, so a wrong name here
    // cannot pass as an empty station.
    const auto stationOf = [&](const wchar_t* name) {
        return dynamic_cast<CCF::ITF::PhoneProxyC&>(*devices.findByName(name)).getStationName();
    };
    // Stores a station and makes the given phone dial it, in that order, so the phone refers to a
    // station that exists.
    const auto add = [&](const wchar_t* name, const wchar_t* phone) {
        const auto station = stations.generateNew();
        std::wcscpy(station->getData()->header.wszName, name);
        ASSERT_EQ(stations.insert(station), RC_OK);
        const auto device = devices.findByName(phone);
        dynamic_cast<CCF::ITF::PhoneProxyC&>(*device).setStationName(name);
        ASSERT_EQ(device->activateChanges(), RC_OK);
    };
    add(L"North", L"Modem");
    const auto source = listOn<CDT::StationTransferListC>(MEM_SYSTEM).front();
    auto target = source;
    target.device = MEM_CARD;
    ASSERT_EQ(transfer().transferStationElement(source, target, true), RC_OK);
    // South is added after the list went to the card, so the import replaces the stations with a
    // list that lacks it. The GSM phone must then lose its station, while the modem keeps North.
    add(L"South", L"GSM phone");
    ASSERT_EQ(transfer().transferStationElement(target, source, true), RC_OK);
    EXPECT_EQ(stationOf(L"Modem"), L"North");
    EXPECT_EQ(stationOf(L"GSM phone"), L"");
}

TEST_F(TransferTest, NetworkPortsFollowTheHostsThatComeBack)
{
    auto& hosts = *configurator().getHostCollection();
    const auto host = hosts.generateNew();
    std::wcscpy(host->getData()->header.wszHostName, L"Net");
    host->getData()->header.ipPort = 2101;
    ASSERT_EQ(hosts.insert(host), RC_OK);
    CCF::NetConfigC network;
    // The port is filled from the host's information, so it depends on a host that a later import
    // can change or remove.
    network.ports[1].setHost(host->getHostInformation());
    ASSERT_EQ(network.activate(true), RC_OK);
    const auto source = listOn<CDT::HostTransferListC>(MEM_SYSTEM).front();
    auto target = source;
    target.device = MEM_CARD;
    ASSERT_EQ(transfer().transferHostElement(source, target, true), RC_OK);
    // The stored host moves to 2102 after sending, so 2101 in the port afterwards agrees with the
    // list that came back.
    host->getData()->header.ipPort = 2102;
    ASSERT_EQ(hosts.change(host), RC_OK);
    ASSERT_EQ(transfer().transferHostElement(target, source, true), RC_OK);
    network.get();
    EXPECT_EQ(network.ports[1].port, 2101);
    EXPECT_EQ(network.ports[0].port, 0);

    const auto later = hosts.generateNew();
    std::wcscpy(later->getData()->header.wszHostName, L"Later");
    later->getData()->header.ipPort = 2103;
    ASSERT_EQ(hosts.insert(later), RC_OK);
    // Port 0 now uses a host missing from the card, while port 1 uses one that is there. The next
    // import must clear the first and leave the second at 2101.
    network.ports[0].setHost(later->getHostInformation());
    ASSERT_EQ(network.activate(true), RC_OK);
    ASSERT_EQ(transfer().transferHostElement(target, source, true), RC_OK);
    network.get();
    EXPECT_EQ(network.ports[0].port, 0) << "its host is not in the list that came back";
    EXPECT_EQ(network.ports[0].hostName, L"");
    EXPECT_EQ(network.ports[1].port, 2101);
}

TEST_F(TransferTest, AllSettingsComeBackButThePinStays)
{
    CMN::PinControllerC& pin = *CMN::CommonSystemAccessorC::getCommonSystemController()->getPinController();
    setId(L"SENT");
    // The settings are one item per device, so the element is built straight from the device and
    // needs no list.
    const CDT::TransferSystemRamElementC source(MEM_SYSTEM);
    ASSERT_EQ(transfer().transferSystemRamElement(source, MEM_CARD, false), RC_OK);
    setId(L"HERE");
    // The code is set after the settings were sent, so the card's copy was made before it existed
    // and must not undo it.
    ASSERT_EQ(pin.activateCode(4711), RC_OK);

    const CDT::TransferSystemRamElementC sent(MEM_CARD);
    ASSERT_TRUE(sent.bIsAvailable);
    // Unlike a configuration set, the settings are taken back over the existing ones without the
    // overwrite flag.
    ASSERT_EQ(transfer().transferSystemRamElement(sent, MEM_SYSTEM, false), RC_OK);
    EXPECT_EQ(id(), L"SENT");
    CMN::PIN_DATA_T data;
    pin.getStatus(data);
    EXPECT_EQ(data.status, CMN::PIN_DATA_T::UNLOCKED);

    // No settings were sent to the internal memory, so an element built for it reports none.
    EXPECT_FALSE(CDT::TransferSystemRamElementC(MEM_INTERNAL).bIsAvailable);
}

}  // namespace
