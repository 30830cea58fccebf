#include "AntennaPages.h"

#include "Configure/FWK_ConfigSets.h"
#include "Framework/FWK_Messages.h"
#include "Settings/FWK_RealTimeModel.h"
#include "Settings/FWK_SettingsPage.h"

#include "CCF_Configurator.h"
#include "CCF_Items.h"
#include "CMN_Accessor.h"
#include "CPI_Results.h"
#include "GUI_TabbedDialog.h"
#include "Tokens/Receiver.h"
#include "UTL_Files.h"
#include "UTL_Log.h"

namespace FWK {

using CDT::FIL::AntennaT;

namespace {

constexpr int NAME_LENGTH = 16;

CCF::ANT::AntennaProxyCollectionC& antennas()
{
    return *CMN::CommonSystemAccessorC::getCommonConfigurator()->getAntennaCollection();
}

class AntennaMgtGeneralDialogC : public SettingsPageC<AntennaRecordModelC> {
public:
    explicit AntennaMgtGeneralDialogC(AntennaRecordModelC* model);

    void FocusName() { m_poName->SetFocus(); }

private:
    void addLength(unsigned short label, double low, double high, float& length);

    GUI::ComboLineCtrlC* m_poName;
    std::vector<GUI::ComboLineCtrlC*> m_vLengths;
};

AntennaMgtGeneralDialogC::AntennaMgtGeneralDialogC(AntennaRecordModelC* model) : SettingsPageC(model)
{
    constexpr double PHASE_OFFSET_MAX = 0.5;
    SetCaptionTok(MANAGEMENT_CAPTION_TOK);
    AntennaT& antenna = model->m_oSettings;
    const bool isDefault = !model->m_bNew && antenna.creator == AntennaT::CREATED_BY_SYSTEM;
    m_poName = AddText(
        NAME_TOK, NAME_LENGTH, [](AntennaRecordModelC& shown) { return ShownAntennaName(shown.m_oSettings); },
        [isDefault](AntennaRecordModelC& shown, const StringC& name) {
            if (!isDefault)
                UTL::AsciiToUnicode(name.ToNarrow().c_str(), shown.m_oSettings.name);
        });
    InsertEmptyLineHalf();
    addLength(HORIZONTAL_OFFSET_TOK, 0, 1, antenna.secondOffset);
    addLength(VERTICAL_OFFSET_TOK, -100, 100, antenna.verticalOffset);
    addLength(PHASE_OFFSET_1_TOK, -PHASE_OFFSET_MAX, PHASE_OFFSET_MAX, antenna.firstPhaseOffset);
    if (!(antenna.flags & AntennaT::NO_SECOND_PHASE_OFFSET))
        addLength(PHASE_OFFSET_2_TOK, -PHASE_OFFSET_MAX, PHASE_OFFSET_MAX, antenna.secondPhaseOffset);
    if (model->m_bNew) {
        InsertEmptyLineHalf();
        AddYesNo(COPY_CORRECTIONS_TOK, &AntennaRecordModelC::m_bKeepCorrections,
                 [](AntennaRecordModelC& shown, bool keep) { shown.m_bKeepCorrections = keep; });
    }
    if (isDefault) {
        m_poName->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
        for (GUI::ComboLineCtrlC* const line : m_vLengths)
            line->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
    }
}

void AntennaMgtGeneralDialogC::addLength(unsigned short label, double low, double high, float& length)
{
    GUI::ComboLineCtrlC* const line = AddNumber(GUI::IC_Value, label, low, high, length);
    line->GetValueInputCtrl()->SetGenericUnit(L"m");
    line->GetValueInputCtrl()->SetDecimalPlaces(4);
    m_vLengths.push_back(line);
}

class AntennaMgtIgsDialogC : public SettingsPageC<AntennaRecordModelC> {
public:
    explicit AntennaMgtIgsDialogC(AntennaRecordModelC* model) : SettingsPageC(model)
    {
        SetCaptionTok(MANAGEMENT_CAPTION_TOK);
        AntennaT& antenna = model->m_oSettings;
        addText(IGS_NAME_TOK, antenna.igsText);
        addText(IGS_SERIAL_NUMBER_TOK, antenna.igsSecondText);
        InsertEmptyLineHalf();
        AddNumber(GUI::IC_Integer, IGS_SETUP_TOK, 0, 255, antenna.igsNumber);
    }

private:
    template <std::size_t N>
    void addText(unsigned short label, char (&text)[N])
    {
        AddText(
            label, N - 1, [&text](AntennaRecordModelC&) { return StringC(text); },
            [&text](AntennaRecordModelC&, const StringC& entered) { UTL::UnicodeToAscii(entered, text); });
    }
};

/** The first after that of the antenna which no other antenna of the same IGS name has. */
void takeNextIgsNumber(AntennaT& antenna)
{
    const std::uint8_t before = antenna.igsNumber++;
    while (antenna.igsNumber != before &&
           antennas().isAvailable(antenna.igsText, antenna.igsSecondText, antenna.igsNumber))
        ++antenna.igsNumber;
}

bool rename(StringC& stored, const StringC& from, const StringC& to)
{
    if (stored != from)
        return false;
    stored = to;
    return true;
}

/** Sets that use the antenna know it by its name. */
void renameInSets(const StringC& from, const StringC& to)
{
    CCF::CommonConfiguratorC& configurator = *CMN::CommonSystemAccessorC::getCommonConfigurator();
    for (const CCF::InfoConfigC& info : ConfigSetModelC::GetConfigSets()) {
        CCF::ConfigSetProxyPtrT set;
        if (!UTL_CHECK(configurator.createConfigSetProxy(set) == RC_OK && set->load(info) == RC_OK))
            continue;
        const auto renameIn = [&](auto&& item, auto&& name) {
            if (item.get(set) == RC_OK && rename(name(item), from, to))
                UTL_CHECK(item.activate(set) == RC_OK);
        };
        const auto antenna = [](auto& item) -> StringC& { return item.antennaName; };
        renameIn(CCF::AntennaConfigC(), antenna);
        renameIn(CCF::TandemAntennaConfigC(), antenna);
        renameIn(CCF::RtmeInConfigC(),
                 [](auto& item) -> StringC& { return item.items.front().referenceAntennaName; });
        UTL_CHECK(configurator.storeConfigSet(set) == RC_OK);
    }
}

}  // namespace

AntennaMgtNewEditControllerC::AntennaMgtNewEditControllerC(GUI::ControllerC* parent,
                                                           const AntennaPtrT& antenna, bool asNew)
    : ControllerC(parent), m_spAntenna(asNew ? antennas().clone(antenna) : antenna),
      m_poTabs(new GUI::TabbedDialogC)
{
    auto* const record = new AntennaRecordModelC;
    record->m_oSettings = antenna->getAntennaInformation();
    record->m_bNew = asNew;
    if (asNew) {
        record->m_oSettings.name[0] = 0;
        record->m_oSettings.creator = AntennaT::CREATED_BY_USER;
        takeNextIgsNumber(record->m_oSettings);
    }
    SetModel(record);
    m_poTabs->SetTitleTok(asNew ? NEW_ANTENNA_TITLE_TOK : EDIT_ANTENNA_TITLE_TOK);
    m_poTabs->AddPage(new AntennaMgtGeneralDialogC(record), GENERAL_TAB_TOK);
    m_poTabs->AddPage(new AntennaMgtIgsDialogC(record), IGS_TAB_TOK);
    AddDialog(0, m_poTabs, true);
    SetFunctionKey(KEY_F1, STORE_KEY_TOK);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
}

bool AntennaMgtNewEditControllerC::checkName()
{
    const StringC name = GetAntennaName();
    if (name.IsEmpty())
        ShowMessage(MsgDefC(MSG_NR_NO_PARAMETER_ENTERED, 0, StringC(0, NAME_TOK)));
    else if (name != m_spAntenna->recordName() && antennas().findByName(name))
        ShowMessage(MsgDefC(MSG_NR_ALREADY_EXISTS, 0, name));
    else
        return true;
    m_poTabs->SelectPage(TAB_GENERAL);
    static_cast<AntennaMgtGeneralDialogC*>(m_poTabs->GetDialogAtTabIndex(TAB_GENERAL))->FocusName();
    return false;
}

bool AntennaMgtNewEditControllerC::checkIgs()
{
    const AntennaT& entered = model().m_oSettings;
    const AntennaT& stored = m_spAntenna->getAntennaInformation();
    const bool same = StringC(entered.igsText) == stored.igsText &&
                      StringC(entered.igsSecondText) == stored.igsSecondText &&
                      entered.igsNumber == stored.igsNumber;
    if ((same && !model().m_bNew) ||
        !antennas().isAvailable(entered.igsText, entered.igsSecondText, entered.igsNumber))
        return true;
    ShowMessage(MsgDefC(MSG_ANTENNA_IGS_IN_USE));
    m_poTabs->SelectPage(TAB_IGS);
    return false;
}

bool AntennaMgtNewEditControllerC::store()
{
    constexpr std::uint8_t CORRECTION_FLAGS = 0x0E;
    AntennaT antenna = model().m_oSettings;
    if (!model().m_bKeepCorrections) {
        antenna.correctionData.clear();
        antenna.secondFlags &= static_cast<std::uint8_t>(~CORRECTION_FLAGS);
    }
    const StringC before = m_spAntenna->recordName();
    *m_spAntenna->getData() = antenna;
    if (model().m_bNew)
        return antennas().insert(m_spAntenna) == RC_OK;
    if (antennas().change(m_spAntenna) != RC_OK)
        return false;
    if (before != antenna.name)
        renameInSets(before, antenna.name);
    return true;
}

void AntennaMgtNewEditControllerC::OnF1Pressed()
{
    GUI::BaseCtrlC* bad = nullptr;
    if (m_poTabs->ValidateInput(bad) != GUI::InputValidationC::RES_Valid) {
        bad->SetFocus();
        return;
    }
    m_poTabs->UpdateData();
    if (!checkName() || !checkIgs())
        return;
    if (store())
        Close(EC_KEY_CONT);
    else
        m_poTabs->ShowMsgTok(SETTINGS_NOT_STORED_TOK);
}

}  // namespace FWK
