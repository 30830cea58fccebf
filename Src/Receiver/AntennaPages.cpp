/*
 * Lets the user edit an antenna on two tabs and stores it as a change or as a new one. Both pages
 * write into one AntennaRecordModelC, a copy, so nothing reaches the collection before Store().
 * Store() first makes sure that the antenna is still there, then checks name and IGS identity,
 * then calls write(). A changed name is also carried into the configuration sets that use the
 * antenna.
 */
#include "AntennaPages.h"

#include "AntennaUse.h"

#include "Framework/FWK_UserChanges.h"
#include "Settings/FWK_SettingsPage.h"

#include "CCF_Configurator.h"
#include "CCF_Storing.h"
#include "CMN_Accessor.h"
#include "CPI_Results.h"
#include "GUI_TabbedDialog.h"
#include "Tokens/Receiver.h"
#include "UTL_Files.h"

namespace FWK {

using CDT::FIL::AntennaT;

namespace {

constexpr int NAME_LENGTH = 16;

CCF::ANT::AntennaProxyCollectionC& Antennas()
{
    return *CMN::CommonSystemAccessorC::getCommonConfigurator()->getAntennaCollection();
}

class AntennaMgtGeneralDialogC : public SettingsPageC<AntennaRecordModelC> {
public:
    explicit AntennaMgtGeneralDialogC(AntennaRecordModelC* model);

    GUI::ComboLineCtrlC* GetNameLine() const { return m_poName; }

private:
    GUI::ComboLineCtrlC* addLength(unsigned short label, double low, double high, float& length);

    GUI::ComboLineCtrlC* m_poName;
};

AntennaMgtGeneralDialogC::AntennaMgtGeneralDialogC(AntennaRecordModelC* model) : SettingsPageC(model)
{
    SetCaptionTok(MANAGEMENT_CAPTION_TOK);
    SetHelpTok(EDIT_ANTENNA_HELP_TOK);
    AntennaT& antenna = model->m_oSettings;
    // An antenna of the system keeps its name and lengths, so its name is only shown and its
    // lengths take no focus. A copy of it is new and can be edited freely.
    const bool isDefault = !model->m_bNew && antenna.creator == AntennaT::CREATED_BY_SYSTEM;
    m_poName = isDefault ? AddShown(NAME_TOK, [&antenna] { return ShownAntennaName(antenna); })
                         : AddText(NAME_TOK, antenna.name);
    m_poName->GetStringInputCtrl()->SetCharsCountMax(NAME_LENGTH);
    InsertEmptyLineHalf();
    // The lines are collected so that they can be locked together below. Only the horizontal
    // offset cannot be negative.
    std::vector lengths = {
        addLength(HORIZONTAL_OFFSET_TOK, 0, AntennaT::HORIZONTAL_OFFSET_MAX, antenna.secondOffset),
        addLength(VERTICAL_OFFSET_TOK, -AntennaT::VERTICAL_OFFSET_MAX, AntennaT::VERTICAL_OFFSET_MAX,
                  antenna.verticalOffset),
        addLength(PHASE_OFFSET_1_TOK, -AntennaT::PHASE_OFFSET_MAX, AntennaT::PHASE_OFFSET_MAX,
                  antenna.firstPhaseOffset)};
    if (!(antenna.flags & AntennaT::NO_SECOND_PHASE_OFFSET)) {
        lengths.push_back(addLength(PHASE_OFFSET_2_TOK, -AntennaT::PHASE_OFFSET_MAX,
                                    AntennaT::PHASE_OFFSET_MAX, antenna.secondPhaseOffset));
    }
    if (model->m_bNew) {
        InsertEmptyLineHalf();
        AddYesNo(COPY_CORRECTIONS_TOK, model->m_bKeepCorrections);
    }
    if (isDefault)
        for (GUI::ComboLineCtrlC* const line : lengths)
            line->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
}

GUI::ComboLineCtrlC* AntennaMgtGeneralDialogC::addLength(unsigned short label, double low, double high,
                                                         float& length)
{
    GUI::ComboLineCtrlC* const line = AddNumber(GUI::IC_Value, label, low, high, length);
    // Lengths are shown in metres with four decimals, so the smallest step is a tenth of a
    // millimetre.
    line->GetValueInputCtrl()->SetGenericUnit(L"m");
    line->GetValueInputCtrl()->SetDecimalPlaces(4);
    return line;
}

class AntennaMgtIgsDialogC : public SettingsPageC<AntennaRecordModelC> {
public:
    explicit AntennaMgtIgsDialogC(AntennaRecordModelC* model) : SettingsPageC(model)
    {
        SetCaptionTok(MANAGEMENT_CAPTION_TOK);
        SetHelpTok(IGS_HELP_TOK);
        AddText(IGS_NAME_TOK, model->m_oSettings.igsText);
        AddText(IGS_SERIAL_NUMBER_TOK, model->m_oSettings.igsSecondText);
        InsertEmptyLineHalf();
        AddNumber(GUI::IC_Integer, IGS_SETUP_TOK, 0, 255, model->m_oSettings.igsNumber);
    }
};

/** The antenna as it is stored now; null when it was deleted. */
AntennaPtrT Stored(const AntennaPtrT& antenna)
{
    // Searches by identity, not by name, so an antenna that was renamed meanwhile is still found.
    CCF::ANT::AntennaProxyIteratorC antennas(&Antennas());
    AntennaPtrT stored = antennas.first();
    while (stored && !stored->isSameAntenna(antenna.ptr()))
        stored = antennas.next();
    return stored;
}

/** Gives a new antenna the next IGS number that no other antenna with its IGS name has. */
void TakeNextIgsNumber(AntennaT& antenna)
{
    // Remembers the start so that the search ends after one full round. With 3 copied and 4 taken
    // the result is 5; when all numbers are taken it is 3 again.
    const std::uint8_t before = antenna.igsNumber++;
    // isAvailable() means here that an antenna with this identity exists, so the loop goes on
    // while it is true.
    while (antenna.igsNumber != before &&
           Antennas().isAvailable(antenna.igsText, antenna.igsSecondText, antenna.igsNumber))
        ++antenna.igsNumber;
}

}  // namespace

AntennaMgtNewEditControllerC::AntennaMgtNewEditControllerC(GUI::ControllerC* parent,
                                                           const AntennaPtrT& antenna, bool asNew)
    : FormControllerC(parent, STORE_KEY_TOK), m_spAntenna(asNew ? Antennas().clone(antenna) : antenna),
      m_poTabs(new GUI::TabbedDialogC)
{
    auto* const record = new AntennaRecordModelC;
    record->m_oSettings = antenna->getAntennaInformation();
    record->m_bNew = asNew;
    if (asNew) {
        // A copy starts without a name and belongs to the user, even when it was made from an
        // antenna of the system.
        record->m_oSettings.name[0] = 0;
        record->m_oSettings.creator = AntennaT::CREATED_BY_USER;
        TakeNextIgsNumber(record->m_oSettings);
    }
    SetModel(record);
    m_poTabs->SetTitleTok(asNew ? NEW_ANTENNA_TITLE_TOK : EDIT_ANTENNA_TITLE_TOK);
    // The pages must be added in the order of TabT, because checkName() casts the page at
    // TAB_GENERAL to this type.
    m_poTabs->AddPage(new AntennaMgtGeneralDialogC(record), GENERAL_TAB_TOK);
    m_poTabs->AddPage(new AntennaMgtIgsDialogC(record), IGS_TAB_TOK);
    AddDialog(0, m_poTabs, true);
}

bool AntennaMgtNewEditControllerC::checkName()
{
    const StringC name = GetAntennaName();
    // An edited antenna would find itself under its unchanged name, so that name does not count as
    // taken.
    const bool isKept = !model().m_bNew && name == m_spAntenna->recordName();
    auto* const page = static_cast<AntennaMgtGeneralDialogC*>(m_poTabs->GetDialogAtTabIndex(TAB_GENERAL));
    if (AcceptsName(page->GetNameLine(), !isKept && Antennas().findByName(name)))
        return true;
    m_poTabs->SelectPage(TAB_GENERAL);
    return false;
}

bool AntennaMgtNewEditControllerC::checkIgs()
{
    const AntennaT& entered = model().m_oSettings;
    const AntennaT& stored = m_spAntenna->getAntennaInformation();
    const bool same = StringC(entered.igsText) == stored.igsText &&
                      StringC(entered.igsSecondText) == stored.igsSecondText &&
                      entered.igsNumber == stored.igsNumber;
    // An unchanged identity is the antenna's own and passes. A new antenna gets no such exception,
    // since its source still has that identity.
    if ((same && !model().m_bNew) ||
        !Antennas().isAvailable(entered.igsText, entered.igsSecondText, entered.igsNumber))
        return true;
    ShowMessage(MsgDefC(MSG_ANTENNA_IGS_IN_USE));
    m_poTabs->SelectPage(TAB_IGS);
    return false;
}

bool AntennaMgtNewEditControllerC::Store()
{
    // This comes first because write() uses the result of Stored() without asking for null.
    if (!model().m_bNew && !Stored(m_spAntenna)) {
        TellDeleted(m_spAntenna->recordName());
        return false;
    }
    if (!checkName() || !checkIgs())
        return false;
    const bool stored = write();
    if (!stored)
        m_poTabs->ShowMsgTok(SETTINGS_NOT_STORED_TOK);
    return stored;
}

bool AntennaMgtNewEditControllerC::write()
{
    constexpr std::uint8_t CORRECTION_FLAGS = 0x0E;
    // Corrections are removed from a copy, so the model still has them if storing fails and the
    // user then decides to keep them.
    AntennaT antenna = model().m_oSettings;
    if (!model().m_bKeepCorrections) {
        antenna.correctionData.clear();
        // Clears bits 1 to 3 and leaves the others: 0x0F becomes 0x01.
        antenna.secondFlags &= static_cast<std::uint8_t>(~CORRECTION_FLAGS);
    }
    *m_spAntenna->getData() = antenna;
    if (model().m_bNew)
        return Antennas().insert(m_spAntenna) == RC_OK;
    // The old name has to be read before change() replaces the stored antenna; afterwards the
    // settings to rename could not be found.
    const StringC before = Stored(m_spAntenna)->recordName();
    // Begun before the first change, so that the antenna and the renamed settings are both covered
    // by the Store() at the end.
    CCF::TogetherC together;
    if (Antennas().change(m_spAntenna) != RC_OK)
        return false;
    // The stored antenna also has what another page has changed meanwhile, such as its name.
    model().m_oSettings = m_spAntenna->getAntennaInformation();
    if (before != GetAntennaName())
        RenameInSettings(before, GetAntennaName());
    return together.Store();
}

}  // namespace FWK
