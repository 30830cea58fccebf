/*
 * Decides which antennas the user is offered, lists them under translated names and writes the
 * chosen one to the configuration set. The iterator fills itself from the antenna collection
 * through the filter of the model, and the controller applies its keys to the entry that is
 * marked. When an antenna in use is deleted, a neighbour takes its place in the settings first.
 * Several lists can be open at once, so one that closes notifies a shared subject, and the lists
 * attached to it read their antennas again.
 */
#include "Receiver/FWK_AntennaManagement.h"

#include "AntennaPages.h"
#include "AntennaUse.h"

#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_ListPage.h"
#include "Framework/FWK_ListView.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_StatusController.h"
#include "Settings/FWK_Form.h"
#include "Settings/FWK_RealTimeModel.h"
#include "Settings/FWK_TandemItem.h"

#include "CCF_Configurator.h"
#include "CCF_Items.h"
#include "CCF_Storing.h"
#include "CMN_Accessor.h"
#include "CPI_Properties.h"
#include "CPI_Results.h"
#include "Tokens/Receiver.h"
#include "UTL_Names.h"

namespace FWK {

using CDT::FIL::AntennaT;
using CPI::HasProperty;

namespace {

const ControllerCommandFactoryC<AntennaMgtControllerC, CMD_ANTENNAS, 1, MENU_ANTENNAS_TOK, MENU_ANTENNAS_TOK,
                                0, AntennaMgtExecTesterC>
    s_command;

// Serves twice: as a word to translate in default names, and as the mark by which
// UsualAntennaHeight knows an antenna on a pole.
constexpr const wchar_t* POLE = L"Pole";

/** Notified when a list of antennas closes: others may be open beneath. */
OBS::SubjectC s_closed;

/** Words in the names of default antennas, and how the user reads them. */
constexpr std::pair<const wchar_t*, unsigned short> WORDS[] = {{POLE, MOUNT_POLE_TOK},
                                                               {L"Tripod", MOUNT_TRIPOD_TOK},
                                                               {L"Pillar", MOUNT_PILLAR_TOK},
                                                               {L"None", NONE_CHOICE_TOK}};

/** Whether a total station has its GNSS antenna now. */
bool HasTandem()
{
    // Instruments with two sensor modes answer another command than the rest. Only the result 1
    // means yes; without a command object the answer is no.
    const unsigned long question =
        HasProperty(CPI::PROP_TWO_SENSOR_MODES) ? CMD_ASK_GNSS_ANTENNA : CMD_ASK_TANDEM;
    const auto command = CommandFactoryContainerC::Instance()->CreateCommandObject(question);
    return command && command->Execute() == 1;
}

/** On what the offer of an antenna depends. */
struct PlaceT {
    bool reference;
    bool tandem;
    bool own() const { return tandem && !reference; }
};

/** Antennas by the code of their type. */
struct TypesT {
    // Both ends belong to the range. IsAntennaToUse takes the first range that fits, so ranges
    // must not overlap.
    std::uint8_t first, last;
    bool (*offered)(const PlaceT&);
};

// An entry with this rule hides its types in every list. Removing the entry would do the opposite,
// because types without one are offered.
bool Never(const PlaceT&) { return false; }

bool OfReference(const PlaceT& place) { return place.reference; }

bool OfTandem(const PlaceT& place) { return place.own(); }

bool IsBrand() { return !HasProperty(CPI::PROP_SECOND_BRAND); }

/** Antennas of small instruments, which reference stations have too. */
bool OfSmall(const PlaceT& place)
{
    return IsBrand() && (HasProperty(CPI::PROP_REDUCED_GNSS) || place.reference);
}

bool OfSmallSeries(const PlaceT& place) { return OfSmall(place) && !HasProperty(CPI::PROP_L2C_LINE_REDUCED); }

bool OfNewSmall(const PlaceT& place) { return OfSmall(place) && HasProperty(CPI::PROP_ANTENNAS_2046); }

bool OfRover(const PlaceT& place) { return place.reference || HasProperty(CPI::PROP_ANTENNAS_2048); }

bool OfSecondBrand(const PlaceT&) { return !IsBrand(); }

bool OfSeries1050(const PlaceT& place)
{
    // This asks for tandem and not for own(), so a total station with its GNSS antenna is offered
    // these types for the reference station too.
    return IsBrand() && !HasProperty(CPI::PROP_L2C_LINE_REDUCED) &&
           (HasProperty(CPI::PROP_ANTENNAS_1050) || place.tandem);
}

bool OfIntegrated(const PlaceT& place)
{
    return place.reference || CCF::SensorTypePropertiesC().hasIntegratedME();
}

bool OfTandem203(const PlaceT& place) { return place.own() && HasProperty(CPI::PROP_SERIES_203); }

bool OfOtherTandem(const PlaceT& place) { return place.own() && !HasProperty(CPI::PROP_SERIES_203); }

bool OfNewTandem203(const PlaceT& place)
{
    return IsBrand() && HasProperty(CPI::PROP_ANTENNAS_2046) && OfTandem203(place);
}

bool OfNewOtherTandem(const PlaceT& place)
{
    return IsBrand() && HasProperty(CPI::PROP_ANTENNAS_2046) && OfOtherTandem(place);
}

/** Types that are not listed are offered everywhere. */
constexpr TypesT TYPES[] = {{24, 26, OfRover},          {27, 27, OfTandem},     {31, 33, OfRover},
                            {34, 34, OfTandem},         {35, 37, OfSmall},      {42, 44, OfSmallSeries},
                            {45, 47, OfSecondBrand},    {48, 50, OfSeries1050}, {51, 56, Never},
                            {61, 63, OfRover},          {64, 64, OfTandem},     {67, 69, OfNewSmall},
                            {70, 70, OfNewOtherTandem}, {73, 75, OfReference},  {76, 76, Never},
                            {77, 77, OfReference},      {78, 83, OfIntegrated}, {84, 86, OfTandem},
                            {88, 88, OfNewTandem203},   {89, 90, Never},        {95, 100, OfNewSmall},
                            {101, 101, OfOtherTandem},  {102, 102, Never},      {106, 106, OfTandem203},
                            {119, 121, OfReference},    {122, 122, Never}};

}  // namespace

// Only antennas created by the system are translated, and the first of WORDS found in the name is
// the one replaced; the text before and after it stays. The result is for display and sorting.
// Settings and searches use the record name, which does not depend on the language.
StringC ShownAntennaName(const AntennaT& antenna)
{
    const StringC name = antenna.name;
    if (antenna.creator == AntennaT::CREATED_BY_SYSTEM) {
        for (const auto& [word, token] : WORDS)
            if (const int place = name.Find(word); place >= 0)
                return name.Left(place) + StringC(0, token) + name.Mid(place + StringC(word).GetLength());
    }
    return name;
}

// Pass the stored name and not the shown one, in which the word may be translated. A name that
// contains "Pole" gives 2.0, any other 0.0.
float UsualAntennaHeight(const StringC& antennaName) { return antennaName.Find(POLE) >= 0 ? 2.0F : 0.0F; }

// Settles the conflict between an antenna and the multipath filter. There is none when the
// satellite settings cannot be read, the filter is off or the antenna supports it. Otherwise the
// user is asked, and a yes switches the filter off in the set at once, so call this only when the
// antenna is really about to be used.
bool AcceptsAntenna(const AntennaPtrT& antenna, const CCF::ConfigSetProxyPtrT& set)
{
    CCF::SatSettingsConfigC satellites;
    const auto* const antennas = CMN::CommonSystemAccessorC::getCommonConfigurator()->getAntennaCollection();
    if (satellites.get(set) != RC_OK || satellites.mmtFlag == 0 ||
        antennas->bIsMMTSupportedAntenna(antenna ? &*antenna : nullptr))
        return true;
    if (ShowMessage(MsgDefC(MSG_ANTENNA_WITHOUT_MULTIPATH_FILTER)) != GUI::MessageDialogC::MR_YES)
        return false;
    satellites.mmtFlag = 0;
    return satellites.activate(set) == RC_OK;
}

// The choice

StringC AntennaMgtModelC::GetConfiguredName() const
{
    // The antenna of the reference station is kept with the real-time input of the rover, not in
    // the antenna settings.
    if (getAntennaKind() == KIND_REFERENCE) {
        RoverInputModelC input;
        input.SetConfigSetProxy(getConfigSetProxy());
        input.LoadConfigData();
        return input.GetInput().referenceAntennaName;
    }
    CCF::AntennaConfigC settings;
    GetItem<CCF::TandemAntennaConfigC>(settings, getAntUsage() == USAGE_TANDEM, getConfigSetProxy());
    return settings.antennaName;
}

bool AntennaMgtModelC::SetCurrentAntennaActive(const AntennaPtrT& antenna) const
{
    const bool tandem = getAntUsage() == USAGE_TANDEM;
    const StringC name = antenna ? antenna->recordName() : StringC();
    CCF::AntennaConfigC settings;
    GetItem<CCF::TandemAntennaConfigC>(settings, tandem, getConfigSetProxy());
    // The heights are reset only when the name changes: confirming the antenna already in use
    // keeps heights the user has entered. A null antenna clears the name and leaves the heights
    // alone.
    if (antenna && settings.antennaName != name)
        settings.defaultAntennaHeight = settings.movingAntennaHeight = UsualAntennaHeight(name);
    settings.antennaName = name;
    // The question comes before the activation, so that a user who says no keeps the antenna
    // settings as they were.
    if (!AcceptsAntenna(antenna, getConfigSetProxy()))
        return false;
    const bool done = ActivateItem<CCF::TandemAntennaConfigC>(settings, tandem, getConfigSetProxy()) == RC_OK;
    if (!done)
        ShowMessage(MsgDefC(MSG_ANTENNA_NOT_ACTIVATED));
    return done;
}

bool AntennaMgtModelC::IsOffered(const AntennaT& antenna) const
{
    // Where this is true, the rules of TYPES alone decide. Elsewhere an antenna must pass IsHalo
    // as well. With PROP_REDUCED_GNSS the mode can make the difference: the full list shows types
    // that the field on a page leaves out.
    const bool all = CCF::SensorTypePropertiesC().hasIntegratedME() ||
                     (getAntennaKind() == KIND_REFERENCE && IsBrand()) ||
                     (HasProperty(CPI::PROP_REDUCED_GNSS) && !isComboBoxMode());
    return IsAntennaToUse(antenna) && (all || IsHalo(antenna));
}

bool AntennaMgtModelC::IsAntennaToUse(const AntennaT& antenna) const
{
    const auto* const types = std::ranges::find_if(TYPES, [&antenna](const TypesT& entry) {
        return antenna.typeCode >= entry.first && antenna.typeCode <= entry.last;
    });
    // Code 25 falls into the entry 24 to 26, so OfRover decides. Code 0 is in no entry, the search
    // ends at the end of TYPES, and the antenna is offered without asking HasTandem.
    return types == std::end(TYPES) ||
           types->offered({.reference = getAntennaKind() == KIND_REFERENCE, .tandem = HasTandem()});
}

bool AntennaMgtModelC::IsHalo(const AntennaT& antenna) const
{
    const auto in = [type = antenna.typeCode](int first, int last) { return type >= first && type <= last; };
    // Code 0 passes on every instrument, so this stands before the returns for single properties.
    if (in(0, 0))
        return true;
    if (!IsBrand())
        return in(45, 47);
    const bool added = HasProperty(CPI::PROP_ANTENNAS_2046) && in(67, 69);
    if (HasProperty(CPI::PROP_L2C_LINE_REDUCED))
        return added || in(35, 37);
    if (HasProperty(CPI::PROP_REDUCED_GNSS))
        return added || in(35, 37) || in(42, 44) || (in(48, 50) && HasProperty(CPI::PROP_ANTENNAS_1050));
    const bool series203 = HasProperty(CPI::PROP_SERIES_203);
    const bool twoModes = HasProperty(CPI::PROP_TWO_SENSOR_MODES);
    // Codes 27, 34 and 64 belong to instruments outside series 203, and 84 to 86 to those within
    // it. An instrument with two sensor modes gets both groups.
    if (in(27, 27) || in(34, 34) || in(64, 64))
        return !series203 || twoModes;
    if (in(84, 86))
        return series203 || twoModes;
    // The comparison pairs each code with its series. For 70 the right side is false, so it passes
    // only outside series 203; for 88 it is true, so it passes only within.
    if (in(70, 70) || in(88, 88))
        return HasProperty(CPI::PROP_ANTENNAS_2046) && HasTandem() && series203 == in(88, 88);
    if (in(101, 101) || in(106, 106))
        return HasTandem() && series203 == in(106, 106);
    return added || in(24, 26) || in(31, 33) || in(61, 63);
}

// The antennas

void AntennaListIteratorC::Read()
{
    // The name is copied before the list is cleared, because after the new reading the same place
    // may hold another antenna.
    const StringC before = IsEmpty() ? StringC() : GetUniqueStr();
    m_vAntennas.clear();
    CCF::ANT::AntennaProxyIteratorC antennas(
        CMN::CommonSystemAccessorC::getCommonConfigurator()->getAntennaCollection());
    for (AntennaPtrT antenna = antennas.first(); antenna; antenna = antennas.next())
        if (m_spModel->IsOffered(antenna->getAntennaInformation()))
            m_vAntennas.push_back(antenna);
    // Sorted by what the user reads, which can differ from the order of the record names. Search
    // relies on this order. Antennas with equal names stay in the order of the collection.
    std::ranges::stable_sort(m_vAntennas, UTL::IsNameBefore, [](const AntennaPtrT& antenna) {
        return ShownAntennaName(antenna->getAntennaInformation());
    });
    // The null entry stands for the unknown antenna. It goes in after the sorting, since the
    // sorting dereferences every entry.
    if (m_spModel->getAntennaKind() == AntennaMgtModelC::KIND_REFERENCE)
        m_vAntennas.insert(m_vAntennas.begin(), AntennaPtrT());
    // The list may have become shorter, so the place is brought back inside before the former
    // antenna is looked for.
    KeepInside();
    SearchUnique(before);
}

// Null has two meanings here: the list is empty, or the unknown antenna is marked. Callers have to
// check before they use the result.
AntennaPtrT AntennaListIteratorC::GetCurrent() const
{
    return m_vAntennas.empty() ? AntennaPtrT() : m_vAntennas[GetPlace()];
}

bool AntennaListIteratorC::goTo(const std::function<bool(const AntennaPtrT&)>& isWanted)
{
    // When nothing fits, GoTo receives the size of the list, which is one past the last place.
    return GoTo(std::size_t(std::ranges::find_if(m_vAntennas, isWanted) - m_vAntennas.begin()));
}

// An empty name fits the null entry, so in the list for a reference station a set without an
// antenna name leads to the unknown antenna.
bool AntennaListIteratorC::SearchUnique(const StringC& name, bool)
{
    return goTo([&name](const AntennaPtrT& one) { return name == (one ? one->recordName() : StringC()); });
}

// Unlike SearchUnique this does not compare names, so it suits an antenna that may have been
// renamed meanwhile. A null argument fits the unknown antenna.
bool AntennaListIteratorC::GoToAntenna(const AntennaPtrT& antenna)
{
    return goTo([&antenna](const AntennaPtrT& one) {
        return one ? one->isSameAntenna(antenna.ptr()) : antenna.isNull();
    });
}

/** The unknown antenna stands first, so the order of names does not hold for it. */
bool AntennaListIteratorC::Search(const StringC& text, bool nearest)
{
    const bool isUnknown = StringC(0, UNKNOWN_ANTENNA_TOK).Left(text.GetLength()) == text;
    // The first antenna whose shown name does not come before the text is the nearest. With the
    // names A, C and E, the text B leads to C. The null entry is passed over, and text that begins
    // the name of the unknown antenna is left to the search of the base class.
    const auto isReached = [&text](const AntennaPtrT& antenna) {
        return antenna && !UTL::IsNameBefore(ShownAntennaName(antenna->getAntennaInformation()), text);
    };
    return (nearest && !isUnknown && goTo(isReached)) || ListIteratorC::Search(text, nearest);
}

const StringC& AntennaListIteratorC::GetElementStr()
{
    const AntennaPtrT antenna = GetCurrent();
    return m_sText =
               antenna ? ShownAntennaName(antenna->getAntennaInformation()) : StringC(0, UNKNOWN_ANTENNA_TOK);
}

// The result refers to m_sText, which GetElementStr fills too. The next call of either method
// overwrites it, so copy the text if it is needed longer.
const StringC& AntennaListIteratorC::GetUniqueStr()
{
    const AntennaPtrT antenna = GetCurrent();
    return m_sText = antenna ? antenna->recordName() : StringC();
}

// The list

namespace {

class AntennaTableC : public GUI::ListDynCtrlC {
public:
    explicit AntennaTableC(AntennaListIteratorC* antennas) : ListDynCtrlC(antennas)
    {
        AddColTok(NAME_TOK, 0, COLUMN_NAME);
        AddColTok(JOB_CREATOR_TOK, 0, COLUMN_CREATOR);
        AddView(*this, {{ListColsT::CW_AUTO, ListColsT::AL_LEFT, COLUMN_NAME},
                        {ListColsT::CW_10, ListColsT::AL_LEFT, COLUMN_CREATOR}});
        SetConfig(0);
    }

    bool GetRow(GUI::ListIteratorC* iterator, GUI::RowC* row) override
    {
        const AntennaPtrT antenna = static_cast<AntennaListIteratorC*>(iterator)->GetCurrent();
        row->SetItemStr(COLUMN_NAME, iterator->GetElementStr());
        if (antenna) {
            // Whatever was not created by the user is shown as a default. The unknown antenna gets
            // no creator at all.
            const bool own = antenna->getAntennaInformation().creator == AntennaT::CREATED_BY_USER;
            row->SetItemStr(COLUMN_CREATOR, StringC(0, own ? CREATOR_USER_TOK : CREATOR_DEFAULT_TOK));
        }
        return !iterator->IsEmpty();
    }

private:
    enum ColumnT { COLUMN_NAME, COLUMN_CREATOR };
};

}  // namespace

// The antenna that is current on entry is remembered in m_spBefore before the mark is moved, so
// that leaving without CONT can return to it.
AntennaMgtControllerC::AntennaMgtControllerC(AntennaListIteratorC* antennas)
    : m_spAntennas(antennas), m_spBefore(antennas->GetCurrent()),
      m_oOtherList(this, &AntennaMgtControllerC::OnOtherListClosed)
{
    m_oOtherList.Attach(&s_closed);
    const AntennaMgtModelC& model = antennas->GetAntennaModel();
    // The iterator of a field already stands on the choice of that field, which may not be stored
    // yet. Only a list opened on its own starts at the configured antenna.
    if (!model.isComboBoxMode())
        antennas->SearchUnique(model.GetConfiguredName());
    auto* const page = new ListPageC(*this, new AntennaTableC(antennas));
    page->SetTitleTok(MENU_ANTENNAS_TOK);
    page->SetHelpTok(ANTENNAS_HELP_TOK);
    page->OnMarked = [this] { showKeys(); };
    AddDialog(0, page, true);
    SetFunctionKey(KEY_F1, CONT_TOK);
    SetFunctionKey(KEY_SHIFT_F5, DEFAULTS_KEY_TOK);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
    showKeys();
}

/** In the other list the user may have renamed or deleted the antenna that is marked here. */
void AntennaMgtControllerC::OnOtherListClosed(unsigned short, unsigned long)
{
    // Read finds the mark again by name, which does not work after a renaming. The antenna itself
    // is therefore kept and looked for afterwards.
    const AntennaPtrT marked = m_spAntennas->GetCurrent();
    m_spAntennas->Read();
    m_spAntennas->GoToAntenna(marked);
    showKeys();
}

/** An unknown antenna has nothing to copy or change. */
void AntennaMgtControllerC::showKeys()
{
    const bool known = !m_spAntennas->GetCurrent().isNull();
    // The key for a new antenna is left out only where both conditions fail: on an instrument of
    // the first brand with PROP_REDUCED_GNSS.
    if (!IsBrand() || !HasProperty(CPI::PROP_REDUCED_GNSS))
        SetFunctionKey(KEY_F2, FKDef(NEW_KEY_TOK, this, known));
    SetFunctionKey(KEY_F3, FKDef(EDIT_KEY_TOK, this, known));
    SetFunctionKey(KEY_F4, FKDef(DELETE_KEY_TOK, this, known));
}

void AntennaMgtControllerC::OnF1Pressed()
{
    const AntennaMgtModelC& model = m_spAntennas->GetAntennaModel();
    const StringC before = model.GetConfiguredName();
    // For a field the choice is not written here, so the configured name stays the same and the
    // message below does not appear. If the activation fails or the user refuses it, the list
    // stays open.
    if (!model.isComboBoxMode() && !model.SetCurrentAntennaActive(m_spAntennas->GetCurrent()))
        return;
    // Another antenna begins with its usual height: a user who only wanted to add it has to know.
    if (const StringC now = model.GetConfiguredName(); now != before)
        Tell(StringC().Format(StringC(0, ANTENNA_IN_USE_TOK), m_spAntennas->GetElementStr(),
                              GUI::EditDistanceCtrlC::Value2String(UsualAntennaHeight(now), 100, 8)));
    Close(EC_KEY_CONT);
}

void AntennaMgtControllerC::OnF2Pressed() { edit(true); }

void AntennaMgtControllerC::OnF3Pressed() { edit(false); }

// Copying and editing open the same page on the marked antenna. What the user did there is picked
// up in OnActiveControllerClosed.
void AntennaMgtControllerC::edit(bool asNew)
{
    if (const AntennaPtrT antenna = m_spAntennas->GetCurrent())
        AddController(0, new AntennaMgtNewEditControllerC(this, antenna, asNew), true);
}

namespace {

CCF::ANT::AntennaProxyCollectionC& AntennaCollection()
{
    return *CMN::CommonSystemAccessorC::getCommonConfigurator()->getAntennaCollection();
}

// Without a status controller or readable reference parameters the answer is no.
bool IsOfReferenceStation(const AntennaPtrT& antenna)
{
    AntennaT reference;
    const auto* const status = StatusController();
    return status && status->getReferenceParameters(reference, nullptr) == RC_OK &&
           antenna->recordName() == reference.name;
}

/** The antenna that stands next to this one where a page offers antennas. */
AntennaPtrT NeighbourOf(const AntennaPtrT& antenna)
{
    // A fresh model in the mode of a field is used, because the list on screen may show antennas
    // that a page would not offer. Of A, B and C, the neighbour of B is C, and that of C, the last
    // one, is B.
    auto* const model = new AntennaMgtModelC;
    model->setComboBoxMode(true);
    AntennaListIteratorC offered(model);
    if (offered.GoToAntenna(antenna) && !offered.Advance())
        offered.StepBack();
    return offered.GetCurrent();
}

}  // namespace

void AntennaMgtControllerC::OnF4Pressed()
{
    const AntennaPtrT antenna = m_spAntennas->GetCurrent();
    if (!antenna)
        return;
    // The refusals come before the deletion is offered, and the list is read again only when the
    // antenna is gone.
    const StringC name = ShownAntennaName(antenna->getAntennaInformation());
    // Every new configuration set begins with this antenna, so it cannot be deleted.
    if (antenna->recordName() == CCF::AntennaConfigC().antennaName)
        ShowMessage(MsgDefC(MSG_NOT_DELETED, 0, Named(ANTENNA_SUBJECT_TOK, name)));
    else if (IsOfReferenceStation(antenna))
        ShowMessage(MsgDefC(MSG_REFERENCE_ANTENNA_STAYS));
    else if (DeleteWhenWanted(Named(ANTENNA_SUBJECT_TOK, name), [&] { return remove(antenna); }))
        m_spAntennas->Read();
}

/** Another one takes the place of an antenna in use. */
bool AntennaMgtControllerC::remove(const AntennaPtrT& antenna)
{
    const AntennaPtrT other = NeighbourOf(antenna);
    const AntennaMgtModelC inUse;
    // The multipath question matters only if the antenna is configured now. It is asked before the
    // settings are replaced, so a no ends the deletion with the antenna still in place.
    if (inUse.GetConfiguredName() == antenna->recordName() && !AcceptsAntenna(other, {}))
        return false;
    CCF::TogetherC together;
    // The settings have to change while the antenna still exists. Success needs both the removal
    // and the storing.
    const AntennaUseT use = ReplaceInSettings(antenna->recordName(), other->recordName());
    if (AntennaCollection().remove(antenna) != RC_OK || !together.Store())
        return false;
    // The user is told of a replacement only after it has been stored.
    if (use.reference)
        GetDialog(0)->ShowMsgTok(REFERENCE_ANTENNA_UNKNOWN_TOK);
    if (use.own) {
        GetDialog(0)->ShowMsgStr(StringC().Format(StringC(0, ANTENNA_REPLACED_TOK),
                                                  ShownAntennaName(other->getAntennaInformation())));
    }
    return true;
}

void AntennaMgtControllerC::OnSHF5Pressed()
{
    const GUI::HourGlasC hourGlass;
    if (AntennaCollection().addDefaultAntennas(true) != RC_OK)
        GetDialog(0)->ShowMsgTok(SETTINGS_NOT_STORED_TOK);
    // Also done after a failure, so that the list shows what the collection holds then.
    m_spAntennas->Read();
}

void AntennaMgtControllerC::OnActiveControllerClosed(long id, long code)
{
    if (code == EC_KEY_CONT) {
        // The name is fetched while the page still exists; DestroyController ends it. Read has to
        // come before the search, or a new antenna would not be in the list yet.
        const StringC name = static_cast<AntennaMgtNewEditControllerC*>(GetController(id))->GetAntennaName();
        m_spAntennas->Read();
        m_spAntennas->SearchUnique(name);
    }
    DestroyController(id);
}

/** A user who leaves the list without CONT keeps the antenna chosen before. When that was deleted in the
 * list, it is the one that took its place in the settings. */
void AntennaMgtControllerC::OnControllerClosed(long code)
{
    if (code != EC_KEY_CONT && !m_spAntennas->GoToAntenna(m_spBefore))
        m_spAntennas->SearchUnique(m_spAntennas->GetAntennaModel().GetConfiguredName());
    // Notified however the list was closed, because antennas may have been changed or deleted even
    // without CONT.
    s_closed.Notify(0, 0);
}

void AntennaMgtApplC::OnInitApplication()
{
    // The cast gives null when there is no model or one of another type. The list then runs on a
    // default model.
    auto* const model = dynamic_cast<AntennaMgtModelC*>(GetModel());
    SetController(new AntennaMgtControllerC(new AntennaListIteratorC(model ? model : new AntennaMgtModelC)));
}

}  // namespace FWK
