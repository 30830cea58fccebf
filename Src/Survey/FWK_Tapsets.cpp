/*
 * Keeps the settings of the code block page and runs the page, whose keys each give a point its
 * code. The settings are loaded whenever the keys are built, and the blocks are read from the job
 * whenever the page is activated. Pressing a key hands its code to the survey and, if so set,
 * starts a measurement; editing a key writes the element back to its block. While a measurement
 * runs, codes stay as they are and the focus returns to the line it had before.
 */
#include "Survey/FWK_Tapsets.h"

#include "TapsetKeys.h"

#include "Coding/FWK_TapsetsCodeBlockPages.h"
#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_FactoryContainer.h"
#include "Framework/FWK_Records.h"
#include "Framework/FWK_SystemState.h"
#include "Jobs/FWK_AppSystemInfo.h"
#include "Settings/FWK_CodingSettings.h"
#include "Settings/FWK_NewComboLine.h"

#include "CPI_Archive.h"
#include "Tokens/Survey.h"

namespace FWK {

namespace {

constexpr unsigned long VERSION = 1;
constexpr long LINE_BLOCK = 1;

}  // namespace

// Settings

void TapsetsConfigModelC::SetDefaults()
{
    m_TapsetsAvailable = false;
    m_MeasurePointAvailable = false;
    m_ShowInfoControlType = 0;
    m_FocusMethod = FM_Stay;
    m_FocusDirection = FD_Forward;
    m_NumberOfElements = TapsetBlockC::ELEMENTS;
}

bool TapsetsConfigModelC::LoadConfigData()
{
    // Defaults come first, so a missing or unreadable record still leaves usable settings. The
    // result is true in either case.
    SetDefaults();
    SetConfigLoaded(true);
    CPI::ConfigSetArchiveC record(0, SET_CODE_BLOCK);
    // The record is read into locals, and the members change only if all of it could be read.
    bool available = false;
    bool measures = false;
    long info = 0;
    long method = 0;
    long direction = 0;
    unsigned short count = 0;
    // The order has to match that in StoreConfigData: the info type stands between the two flags.
    if (ReadRecord(record, VERSION, available, info, measures, method, direction, count)) {
        m_TapsetsAvailable = available;
        m_MeasurePointAvailable = measures;
        m_ShowInfoControlType = static_cast<unsigned short>(info);
        // A number outside the known methods falls back to staying on the key, and below, any
        // direction but backward counts as forward.
        m_FocusMethod = method >= FM_Stay && method <= FM_Around ? FocusMethodT(method) : FM_Stay;
        m_FocusDirection = direction == FD_Backward ? FD_Backward : FD_Forward;
        // At least one key and no more than a block has elements: a stored 0 becomes 1.
        // RefreshControls relies on this when it uses the number of a key as index into the
        // elements.
        m_NumberOfElements = std::clamp<unsigned short>(count, 1, TapsetBlockC::ELEMENTS);
    }
    return true;
}

bool TapsetsConfigModelC::StoreConfigData() const
{
    CPI::ConfigSetArchiveC record(0, SET_CODE_BLOCK);
    // The casts write the types that LoadConfigData reads back; changing one side alone would make
    // the record unreadable.
    return WriteRecord(record, VERSION, m_TapsetsAvailable, long(m_ShowInfoControlType),
                       m_MeasurePointAvailable, long(m_FocusMethod), long(m_FocusDirection),
                       m_NumberOfElements);
}

unsigned short TapsetsConfigModelC::GetStringAttrib() { return CodingSettings().GetStringAttrib(); }

void TapsetsConfigModelC::SetStringAttrib(unsigned short number)
{
    // Works on a copy of the coding settings and saves it only if the number differs, so choosing
    // the same attribute again writes nothing.
    ConfigCodingModelC settings = CodingSettings();
    if (settings.GetStringAttrib() != number) {
        settings.SetStringAttrib(number);
        settings.SaveData();
    }
}

bool TapsetsConfigModelC::IsStringAttribSelectable() { return CodingSettings().GetLinework() != CL_Off; }

// The page of a survey

TapsetsDlgC::TapsetsDlgC(TapsetsConfigModelC* settings, SurveyModelC* survey)
    : m_spSettings(settings), m_spSurvey(survey), m_poBlockBox(new TapsetsCodeBlockComboBoxC(&m_oBlocks)),
      m_oKeyObserver(this, &TapsetsDlgC::OnKeyMessage),
      m_oBlockObserver(this, &TapsetsDlgC::OnCodeBlockChosen),
      m_oStoredObserver(this, &TapsetsDlgC::OnPointStored),
      m_oCodingObserver(this, &TapsetsDlgC::OnCodingConfigChanged),
      m_oSystemObserver(this, &TapsetsDlgC::OnSystemEvent)
{
    SetCaptionTok(CODE_BLOCK_CAPTION_TOK);
    SetHelpTok(SURVEY_CODE_BLOCK_HELP_TOK);
    m_oBlocks.Read(MeasJob());
    auto* line = NewComboLine(GUI::IC_None, CODE_BLOCK_LINE_TOK, LINE_BLOCK);
    line->SetInputCtrl(m_poBlockBox, GUI::IC_ComboBoxDyn);
    AddCtrl(line);
    buildKeys();
    // The observers are attached after buildKeys, because their handlers use the keys.
    m_oBlockObserver.Attach(m_poBlockBox->GetSubject());
    m_oStoredObserver.Attach(survey->GetPointRefSubject());
    m_oCodingObserver.Attach(ConfigCodingModelC::GetConfigChangedSubject());
    m_oSystemObserver.Attach(AppSystemInfoC::Instance()->GetSubject());
}

void TapsetsDlgC::buildKeys()
{
    // Loaded anew for each build, so a refresh picks up settings that were changed in the
    // meantime.
    m_spSettings->LoadConfigData();
    m_poKeys = new TapsetsCodeBlockCtrlC(*m_spSettings, m_spSurvey.get(), this);
    // One observer serves all keys; OnKeyMessage tells them apart by the id that comes with the
    // message.
    for (auto* key : m_poKeys->GetKeys())
        m_oKeyObserver.Attach(key->GetSubject());
    AddCtrl(m_poKeys);
    m_poInfo =
        FactoryContainerC::CreateComboLineCtrl(m_spSettings->GetShowInfoControlType(), m_spSurvey.get(), 0);
    // There may be no info line for the type set, so m_poInfo can be null from here on.
    if (m_poInfo)
        AddCtrl(m_poInfo);
}

void TapsetsDlgC::RefreshTapsetDialog()
{
    // Detached before the keys are destroyed, as it is attached to their subjects. buildKeys then
    // sets both pointers anew, so neither is left pointing to a destroyed control.
    m_oKeyObserver.DetachAll();
    m_poKeys->Destroy();
    if (m_poInfo)
        m_poInfo->Destroy();
    buildKeys();
    RefreshControls();
}

void TapsetsDlgC::OnDialogActivated()
{
    // Read at each activation, since the job or its blocks may have changed while the page was
    // away. The box is set to the active block before the string attribute is brought up to date.
    if (m_oBlocks.Read(MeasJob())) {
        m_poBlockBox->SetSelectedStr(m_oBlocks.GetBlocks()[m_oBlocks.GetActiveCodeBlockId()].GetName(),
                                     false);
        takeStringAttribute();
    }
    StandardDialogC::OnDialogActivated();
}

void TapsetsDlgC::OnSystemEvent(unsigned short code, unsigned long)
{
    // A changed code list is treated like a new activation, which reads the blocks again.
    if (code == AppSystemInfoC::NC_ON_CODELIST_CHANGED)
        OnDialogActivated();
}

size_t TapsetsDlgC::block() const
{
    // A name that is not among the blocks gives a negative index; the active block is used then.
    const int index = m_oBlocks.FindCodeBlockByName(m_poBlockBox->GetSelectedStr(false));
    return index < 0 ? m_oBlocks.GetActiveCodeBlockId() : static_cast<size_t>(index);
}

/** A key whose code is not in the job is shown empty, but keeps it: the code comes back as soon as the job
 * has it again, or linework is on again. */
void TapsetsDlgC::RefreshControls()
{
    // Without blocks the keys are left alone, as there would be no element to index.
    for (size_t i = 0; i < m_poKeys->GetKeys().size() && !m_oBlocks.GetBlocks().empty(); ++i) {
        const TapsetElementC& element = m_oBlocks.GetBlocks()[block()].GetElements()[i];
        m_poKeys->GetKeys()[i]->ShowElement(FindCodeOf(element).IsNull() ? TapsetElementC() : element);
    }
    m_poKeys->FindCurrent();
    StandardDialogC::RefreshControls();
}

void TapsetsDlgC::takeStringAttribute()
{
    const unsigned short number = TapsetsConfigModelC::GetStringAttrib();
    // Nothing is done if the blocks were already made for this attribute, which spares rebuilding
    // the page at each activation.
    if (m_oBlocks.GetBlocks().empty() || number == m_oBlocks.GetStringAttribIndex())
        return;
    // The change is made on a copy and handed over together with the new number, so the blocks and
    // their attribute index stay in step. Elements without a code are passed over.
    auto blocks = m_oBlocks.GetBlocks();
    for (TapsetBlockC& block : blocks)
        for (TapsetElementC& element : block.GetElements())
            if (!element.GetCodeName().IsEmpty())
                element.SetStringAttribute(InitialStringAttribute(FindCodeOf(element)));
    m_oBlocks.SetStringAttribIndex(number, blocks);
    RefreshTapsetDialog();
}

void TapsetsDlgC::OnCodeBlockChosen(unsigned short code, unsigned long)
{
    if (code == GUI::BaseCtrlC::NTF_SELECTION_CHANGED) {
        // Made active first, so that the keys refreshed next show the elements of the block just
        // chosen.
        m_oBlocks.SetActiveCodeBlockId(block());
        RefreshControls();
    }
}

void TapsetsDlgC::OnKeyMessage(unsigned short code, unsigned long id)
{
    // The subtraction is unsigned: an id below FIRST_KEY wraps round to a huge number and is
    // turned away by the same test as one that is too high. FIRST_KEY + 2 gives the third key.
    const size_t index = id - TapsetsCodeBlockCtrlC::FIRST_KEY;
    if (index >= m_poKeys->GetKeys().size())
        return;
    EditButtonCodesCtrlC& key = *m_poKeys->GetKeys()[index];
    if (code == GUI::BaseCtrlC::NTF_BUTTON_PRESSED) {
        // Asked once, before anything is done, so that applying the code and starting the
        // measurement go by the same answer.
        const bool isRunning = SystemStateC::Instance()->IsMeasurementRunning();
        if (!isRunning)
            key.ApplyCodeToSurvey();
        StartMeasurePoint(m_spSettings->GetMeasurePointAvailable(), isRunning, id);
    } else if (code == GUI::BaseCtrlC::NTF_EDIT_END || code == EditButtonCodesCtrlC::NTF_ELEMENT_CHANGED) {
        // When an arrow ended the entry, the focus is on the next key already, and the point has the code of
        // that key.
        if (std::ranges::none_of(m_poKeys->GetKeys(),
                                 [&key](const auto* each) { return each != &key && each->HasFocus(); }))
            key.ApplyCodeToSurvey();
        if (key.HasFocus())
            key.UpdateFunctionKeys();
        // The edited element goes into the block even if the focus has moved on and the survey did
        // not take its code.
        m_oBlocks.SetTapsetToCodeBlock(block(), index, key.GetElement());
    }
}

/** A key gives its code when the user moves to it, not when its page is shown again. */
void TapsetsDlgC::OnFocusGot()
{
    const auto& keys = m_poKeys->GetKeys();
    const auto key = std::ranges::find_if(keys, [](const auto* each) { return each->HasFocus(); });
    const bool isOther = key != keys.end() && !(*key)->HasCodeOfSurvey();
    // If the focus is on a key whose code differs from that of the survey, the page starts on the
    // block line instead. The user then has to move to the key, and that move gives the code.
    m_lMeasuredLine = focused() && !isOther ? focused()->GetId() : LINE_BLOCK;
    SetInitialFocusCtrl(m_lMeasuredLine);
}

void TapsetsDlgC::OnChildFocusGot(long id)
{
    // Frozen during a measurement, so StartMeasurePoint knows which line to go back to.
    if (!SystemStateC::Instance()->IsMeasurementRunning())
        m_lMeasuredLine = id;
}

/** A point that is being measured keeps its code. */
void TapsetsDlgC::StartMeasurePoint(bool measures, bool isRunning, unsigned long)
{
    if (isRunning) {
        // Looked up by id, as the page may have been rebuilt since and the line may be gone.
        if (GUI::WidgetC* const line = Find(m_lMeasuredLine))
            setFocusTo(line);
        ShowMsgTok(KEY_DURING_MEASUREMENT_TOK);
    } else if (measures) {
        // Measures by way of the F1 command, just as if the user had pressed that key.
        FactoryContainerC::ExecuteCommand(CMD_PRESS_F1);
    }
}

void TapsetsDlgC::OnPointStored(unsigned short, unsigned long)
{
    // Points are also stored while another page is shown; the focus moves on only if this page is
    // visible.
    if (!IsInvisible())
        m_poKeys->MoveFocus();
}

}  // namespace FWK
