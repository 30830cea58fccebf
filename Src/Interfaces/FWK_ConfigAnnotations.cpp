#include "Interfaces/PortPage.h"

#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Settings/FWK_SeismicNote.h"

#include "CCF_Items.h"
#include "Tokens/Interfaces.h"
#include "UTL_Files.h"

namespace FWK {

using GUI::BaseCtrlC;

namespace {

constexpr unsigned short TEXT_LENGTH = 16;

constexpr ChoiceT NOTES[] = {
    {P_ANNOTATION_1_TOK, 0}, {P_ANNOTATION_2_TOK, 1}, {P_ANNOTATION_3_TOK, 2}, {P_ANNOTATION_4_TOK, 3}};
constexpr ChoiceT PREFIXES[] = {{PREFIX_ID_TOK, 1}, {NONE_TOK, 0}};
constexpr ChoiceT REPLIES[] = {{NO_CHOICE_TOK, 0}, {REPLY_1_TOK, 1},  {REPLY_2_TOK, 2},   {REPLY_3_TOK, 3},
                               {REPLY_4_TOK, 4},   {REPLY_5_TOK, 5},  {REPLY_6_TOK, 6},   {REPLY_7_TOK, 7},
                               {REPLY_8_TOK, 8},   {REPLY_9_TOK, 9},  {REPLY_10_TOK, 10}, {REPLY_12_TOK, 12},
                               {REPLY_13_TOK, 13}, {REPLY_11_TOK, 11}};

/** Which message of the ASCII input each note takes. */
class ConfigAnnotationsModelC : public ItemModelC<CCF::AsciiInputConfigC> {
public:
    CCF::AsciiAnnotationT& GetNote() { return m_oItem.m_aAnnotations[m_iNote]; }

    /** The note that the page shows. */
    int m_iNote = 0;
};

class ConfigAnnotationsDlgC : public DevicePageC<ConfigAnnotationsModelC> {
public:
    explicit ConfigAnnotationsDlgC(ConfigAnnotationsModelC* model);

protected:
    void ShowStates() override;

private:
    void changeNote();
    bool accepts() const { return m_poAccept->GetComboBoxInputCtrl()->GetSelectedId() == 1; }

    GUI::ComboLineCtrlC* m_poNote;
    GUI::ComboLineCtrlC* m_poAccept;
    GUI::ComboLineCtrlC* m_poDescription;
    std::vector<GUI::ComboLineCtrlC*> m_aDetails;
};

ConfigAnnotationsDlgC::ConfigAnnotationsDlgC(ConfigAnnotationsModelC* model) : DevicePageC(model)
{
    using ModelT = ConfigAnnotationsModelC;
    SetTitleTok(NOTES_FROM_DEVICE_TITLE_TOK);
    SetHelpTok(NOTES_FROM_DEVICE_HELP_TOK);
    m_poNote = AddLine(GUI::IC_ComboBox, P_ANNOTATION_TOK);
    FillChoice(*m_poNote->GetComboBoxInputCtrl(), NOTES);
    AddField([this] { m_poNote->GetComboBoxInputCtrl()->SetSelectedId(short(this->model().m_iNote)); },
             [] {});
    When(BaseCtrlC::NTF_SELECTION_CHANGED, m_poNote, [this] { changeNote(); });
    InsertEmptyLineHalf();
    m_poAccept = AddYesNo(
        P_ACCEPT_ASCII_TOK, [](ModelT& notes) { return notes.GetNote().accept; },
        [](ModelT& notes, bool accept) { notes.GetNote().accept = accept; });
    m_poDescription = AddText(
        P_MESSAGE_DESC_TOK, TEXT_LENGTH, [](ModelT& notes) { return StringC(notes.GetNote().szMsgDesc); },
        [](ModelT& notes, const StringC& text) { UTL::UnicodeToAscii(text, notes.GetNote().szMsgDesc); });
    m_poDescription->SetEmptyAllowed(false);
    m_aDetails.push_back(AddText(
        P_MESSAGE_ID_TOK, TEXT_LENGTH, [](ModelT& notes) { return StringC(notes.GetNote().szMsgID); },
        [](ModelT& notes, const StringC& text) { UTL::UnicodeToAscii(text, notes.GetNote().szMsgID); }));
    m_aDetails.push_back(AddChoice(
        P_USE_PREFIX_TOK, PREFIXES, [](ModelT& notes) { return notes.GetNote().usePrefix; },
        [](ModelT& notes, bool use) { notes.GetNote().usePrefix = use; }));
    m_aDetails.push_back(AddChoice(
        P_SEND_REPLY_TOK, REPLIES, [](ModelT& notes) { return notes.GetNote().eReply; },
        [](ModelT& notes, std::uint8_t reply) { notes.GetNote().eReply = reply; }));
}

void ConfigAnnotationsDlgC::ShowStates()
{
    DevicePageC::ShowStates();
    const bool seismic = IsSeismicNote(std::size_t(model().m_iNote), model().GetConfigSetProxy());
    const auto details = StateIf(accepts() && !seismic);
    m_poAccept->SetCtrlState(seismic ? BaseCtrlC::CS_FocusUnable : BaseCtrlC::CS_ReadWrite);
    m_poDescription->SetCtrlState(seismic ? BaseCtrlC::CS_FocusUnable : details);
    for (GUI::ComboLineCtrlC* line : m_aDetails)
        line->SetCtrlState(details);
}

/** Keeps what was entered for the note shown so far, then shows the chosen one. */
void ConfigAnnotationsDlgC::changeNote()
{
    if (!IsValid(*this)) {
        m_poNote->GetComboBoxInputCtrl()->SetSelectedId(short(model().m_iNote));
        return;
    }
    const int next = m_poNote->GetComboBoxInputCtrl()->GetSelectedId();
    UpdateData();
    model().m_iNote = next;
    RefreshControls();
}

class ConfigAnnotationsControllerC : public ConfigModelPageC<ConfigAnnotationsModelC> {
public:
    ConfigAnnotationsControllerC() { AddDialog(0, new ConfigAnnotationsDlgC(&model()), true); }
};

const ControllerFactoryC<ConfigAnnotationsControllerC, CTL_ID_CONFIG_ANNOTATIONS> s_controller;

}  // namespace

}  // namespace FWK
