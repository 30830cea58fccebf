#include "Interfaces/FWK_ConfigLinkhubConnection.h"

#include "Interfaces/DeviceLines.h"

#include "Framework/FWK_MessageInfo.h"
#include "Framework/FWK_Messages.h"
#include "Settings/FWK_Form.h"
#include "Settings/FWK_NewComboLine.h"

#include "CPI_Results.h"
#include "GUI_Desktop.h"
#include "Tokens/Interfaces.h"

namespace FWK {

using CCF::ITF::LinkhubDevDataC;
using GUI::BaseCtrlC;

namespace {

constexpr ChoiceT SELECTIONS[] = {{REFERENCE_NONE_TOK, LinkhubDevDataC::LS_NONE},
                                  {REFERENCE_FREQUENCY_TOK, LinkhubDevDataC::LS_FREQUENCY},
                                  {REFERENCE_PHONE_TOK, LinkhubDevDataC::LS_PHONE_NUMBER},
                                  {REFERENCE_STATION_NUMBER_TOK, LinkhubDevDataC::LS_STATION},
                                  {REFERENCE_SERVER_TOK, LinkhubDevDataC::LS_SERVER}};
constexpr unsigned short TEXT_LENGTH = 20;
constexpr double FREQUENCY_MAX = 9999.9999;
constexpr long STATION_MAX = 1023;

}  // namespace

LinkhubConnConfigDlgC::LinkhubConnConfigDlgC(CCF::ITF::LinkhubProxyC* gateway, bool continueWithout)
    : m_spGateway(gateway), m_bContinueWithout(continueWithout),
      m_poProfile(addLine(GUI::IC_ComboBox, P_PROFILE_TOK)),
      m_poProfileNo(addLine(GUI::IC_Integer, P_PROFILE_NO_TOK)),
      m_poSelection(addLine(GUI::IC_ComboBox, REFERENCE_WAY_TOK))
{
    SetCaptionTok(CONFIG_CAPTION_TOK);
    SetTitleTok(GATEWAY_CONNECTION_TITLE_TOK);
    SetHelpTok(GATEWAY_HELP_TOK);
    m_poProfileNo->SetCtrlState(BaseCtrlC::CS_FocusUnable);
    FillChoice(*m_poSelection->GetComboBoxInputCtrl(), SELECTIONS);
    m_oObservers.Attach(m_poProfile->GetSubject(), this, &LinkhubConnConfigDlgC::OnProfileChanged);
    m_oObservers.Attach(m_poSelection->GetSubject(), this, &LinkhubConnConfigDlgC::OnRefSelectChanged);

    auto* const frequency = m_aWays[LinkhubDevDataC::LS_FREQUENCY] =
        addLine(GUI::IC_Value, STATUS_FREQUENCY_TOK);
    frequency->GetValueInputCtrl()->SetGenericUnit(L"MHz");
    frequency->GetValueInputCtrl()->SetDecimalPlaces(4);
    frequency->GetValueInputCtrl()->SetRangeStd(0, FREQUENCY_MAX);
    m_aWays[LinkhubDevDataC::LS_STATION] = addLine(GUI::IC_Integer, P_STN_ID_TOK);
    m_aWays[LinkhubDevDataC::LS_STATION]->GetIntegerInputCtrl()->SetRange(0, STATION_MAX);
    m_aWays[LinkhubDevDataC::LS_PHONE_NUMBER] = addLine(GUI::IC_String, PHONE_NUMBER_TOK);
    m_aWays[LinkhubDevDataC::LS_SERVER] = addLine(GUI::IC_String, P_SERVER_ADR_TOK);
    for (const SelectionT way : {LinkhubDevDataC::LS_PHONE_NUMBER, LinkhubDevDataC::LS_SERVER})
        m_aWays[way]->GetStringInputCtrl()->SetCharsCountMax(TEXT_LENGTH);
    SetFunctionKey(KEY_F1, CONT_TOK);
}

GUI::ComboLineCtrlC* LinkhubConnConfigDlgC::addLine(GUI::InputControlT kind, unsigned short label)
{
    auto* const line = NewComboLine(kind, label);
    AddCtrl(line);
    return line;
}

auto LinkhubConnConfigDlgC::getSelection() const -> SelectionT
{
    return SelectionT(m_poSelection->GetComboBoxInputCtrl()->GetSelectedId());
}

void LinkhubConnConfigDlgC::RefreshControls()
{
    const GUI::HourGlasC hourGlass;
    std::vector<CCF::ITF::LinkhubProxyC::ProfileEntryT> profiles;
    GUI::ComboBoxCtrlC* const box = m_poProfile->GetComboBoxInputCtrl();
    box->SetEmpty();
    m_bAnswers = m_spGateway->getProfileList(profiles) == RC_OK;
    for (const auto& profile : profiles)
        box->AddItemStr(profile.szName, profile.number);
    if (!m_bAnswers) {
        box->AddItemTok(NONE_TOK, 0, 0);
        ShowMsgTok(NO_ANSWER_TOK);
        LogMessage("No response from device");
        SetFunctionKey(KEY_F1, FKDef(CONT_TOK, this, m_bContinueWithout));
    }
    box->SetSelectedId(m_bAnswers ? m_spGateway->getCurrentProfileNumber() : 0);
    m_poSelection->GetComboBoxInputCtrl()->SetSelectedId(m_spGateway->getSelection());
    m_aWays[LinkhubDevDataC::LS_FREQUENCY]->GetValueInputCtrl()->SetValueStd(m_spGateway->getFrequency());
    m_aWays[LinkhubDevDataC::LS_STATION]->GetIntegerInputCtrl()->SetLong(m_spGateway->getStationNumber());
    m_aWays[LinkhubDevDataC::LS_PHONE_NUMBER]->GetStringInputCtrl()->SetString(m_spGateway->getPhoneNumber());
    m_aWays[LinkhubDevDataC::LS_SERVER]->GetStringInputCtrl()->SetString(m_spGateway->getServerAdress());
    OnProfileChanged(0, 0);
    OnRefSelectChanged(0, 0);
    StandardDialogC::RefreshControls();
}

void LinkhubConnConfigDlgC::OnProfileChanged(unsigned short, unsigned long)
{
    GUI::EditIntegerCtrlC& number = *m_poProfileNo->GetIntegerInputCtrl();
    if (m_bAnswers)
        number.SetLong(m_poProfile->GetComboBoxInputCtrl()->GetSelectedId());
    else
        number.SetEmpty();
}

void LinkhubConnConfigDlgC::OnRefSelectChanged(unsigned short, unsigned long)
{
    for (std::size_t way = 0; way < m_aWays.size(); ++way)
        if (m_aWays[way])
            m_aWays[way]->SetInvisible(way != std::size_t(getSelection()));
}

void LinkhubConnConfigDlgC::OnF1Pressed()
{
    GUI::ComboLineCtrlC* const way = m_aWays[getSelection()];
    if (m_bAnswers && way && way->IsEmpty()) {
        AskFor(*way);
        return;
    }
    if (m_bAnswers && !TakeOver(*this))
        return;
    if (!m_bAnswers || store())
        Close(EC_KEY_CONT);
    else
        ShowMsgTok(NOT_STORED_TOK);
}

bool LinkhubConnConfigDlgC::store()
{
    switch (getSelection()) {
    case LinkhubDevDataC::LS_FREQUENCY:
        m_spGateway->setFrequency(m_aWays[getSelection()]->GetValueInputCtrl()->GetValueStd());
        break;
    case LinkhubDevDataC::LS_STATION:
        m_spGateway->setStationNumber(m_aWays[getSelection()]->GetIntegerInputCtrl()->GetUshort());
        break;
    case LinkhubDevDataC::LS_PHONE_NUMBER:
        m_spGateway->setPhoneNumber(m_aWays[getSelection()]->GetStringInputCtrl()->GetString());
        break;
    case LinkhubDevDataC::LS_SERVER:
        m_spGateway->setServerAdress(m_aWays[getSelection()]->GetStringInputCtrl()->GetString());
        break;
    case LinkhubDevDataC::LS_NONE:
        break;
    }
    m_spGateway->setSelection(getSelection());
    const auto profile = static_cast<std::uint8_t>(m_poProfile->GetComboBoxInputCtrl()->GetSelectedId());
    return m_spGateway->setProfile(profile) == RC_OK && m_spGateway->activateChanges() == RC_OK;
}

}  // namespace FWK
