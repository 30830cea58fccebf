#include "IdTemplateLibrary.h"

#include "Framework/FWK_Messages.h"

#include "CCF_Configurator.h"
#include "CMN_Accessor.h"
#include "GUI_ComboLine.h"
#include "GUI_StandardDialog.h"
#include "GUI_TableDialog.h"
#include "Tokens/Configure.h"

namespace FWK {

using CDT::IDG::IdGeneratorC;

namespace {

constexpr long CTL_EDIT = 0;
constexpr int ID_LENGTH = 16;
constexpr long LARGEST_INCREMENT = 1000;
constexpr int COLUMN_TEMPLATE = 0;
constexpr int COLUMN_INCREMENT = 1;

/** Entries of the instrument's own, which are shown by a text. */
struct BuiltInT {
    std::int32_t handle;
    unsigned short text;
};
constexpr BuiltInT BUILT_IN[] = {{CCF::IDG::HANDLE_NONE, NO_ID_TEMPLATE_TOK},
                                 {CCF::IDG::HANDLE_TIME_AND_DATE, TIME_AND_DATE_ID_TOK},
                                 {CCF::IDG::HANDLE_CODE_STRING, CODE_STRING_ID_TOK}};

const BuiltInT* findBuiltIn(std::int32_t handle)
{
    const auto* const found = std::ranges::find(BUILT_IN, handle, &BuiltInT::handle);
    return found == std::end(BUILT_IN) ? nullptr : found;
}

bool isOffered(std::int32_t handle, CPI::eIdTemplateCategory category)
{
    switch (handle) {
    case CCF::IDG::HANDLE_NONE:
        return category != CPI::ID_TEMPLATE_AUTO_POINTS;
    case CCF::IDG::HANDLE_CODE_STRING:
        return category == CPI::ID_TEMPLATE_LINES || category == CPI::ID_TEMPLATE_AREAS;
    default:
        return true;
    }
}

/** Calls the function with the handle and the template of every entry. */
template <class Function>
void forEachTemplate(Function function)
{
    IdGeneratorC entry;
    for (std::int32_t handle = IdTemplates().First(entry); handle != CCF_IDG_INVALID_HANDLE;
         handle = IdTemplates().Next(handle, entry))
        function(handle, entry);
}

// One template

/** Changes a template, or creates one that begins as this one. */
class EditIdTemplateDlgControllerC : public GUI::ControllerC {
public:
    /** A new template has no handle. */
    EditIdTemplateDlgControllerC(GUI::ControllerC* parent, std::int32_t handle, const IdGeneratorC& entry);

    std::int32_t GetHandle() const { return m_lHandle; }
    void OnF1Pressed() override;

private:
    GUI::ComboLineCtrlC* addLine(GUI::InputControlT kind, unsigned short label);
    void addChoices();
    void show(const IdGeneratorC& entry);
    IdGeneratorC entered() const;
    /** False with a word to the user when no ids can be made so. */
    bool check(const IdGeneratorC& entry);
    bool store(const IdGeneratorC& entry);

    std::int32_t m_lHandle;
    GUI::StandardDialogC* m_poPage = new GUI::StandardDialogC;
    GUI::ComboLineCtrlC* m_poId;
    GUI::ComboLineCtrlC* m_poType;
    GUI::ComboLineCtrlC* m_poIncrement;
    GUI::ComboLineCtrlC* m_poCursor;
};

EditIdTemplateDlgControllerC::EditIdTemplateDlgControllerC(GUI::ControllerC* parent, std::int32_t handle,
                                                           const IdGeneratorC& entry)
    : ControllerC(parent), m_lHandle(handle), m_poId(addLine(GUI::IC_String, ID_TEMPLATE_TOK)),
      m_poType(addLine(GUI::IC_ComboBox, ID_COUNTS_TOK)),
      m_poIncrement(addLine(GUI::IC_Integer, ID_INCREMENT_TOK)),
      m_poCursor(addLine(GUI::IC_ComboBox, ID_CURSOR_TOK))
{
    m_poId->GetStringInputCtrl()->SetCharsCountMax(ID_LENGTH);
    m_poId->SetEmptyAllowed(true);
    m_poIncrement->GetIntegerInputCtrl()->SetRange(-LARGEST_INCREMENT, LARGEST_INCREMENT);
    addChoices();
    show(entry);
    m_poPage->SetCaptionTok(CONFIG_CAPTION_TOK);
    m_poPage->SetTitleTok(handle == CCF_IDG_INVALID_HANDLE ? NEW_ID_TEMPLATE_TITLE_TOK
                                                           : EDIT_ID_TEMPLATE_TITLE_TOK);
    AddDialog(0, m_poPage, true);
    SetFunctionKey(KEY_F1, CONT_TOK);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
}

GUI::ComboLineCtrlC* EditIdTemplateDlgControllerC::addLine(GUI::InputControlT kind, unsigned short label)
{
    auto* const line = new GUI::ComboLineCtrlC(kind);
    line->GetTextCtrl()->SetTextTok(label);
    m_poPage->AddCtrl(line);
    return line;
}

void EditIdTemplateDlgControllerC::addChoices()
{
    GUI::ComboBoxCtrlC& type = *m_poType->GetComboBoxInputCtrl();
    type.AddItemTok(ID_NUMERIC_TOK, 0, CPI::ID_TEMPLATE_NUMERIC);
    type.AddItemTok(ID_ALPHANUMERIC_TOK, 0, CPI::ID_TEMPLATE_ALPHANUMERIC);
    GUI::ComboBoxCtrlC& cursor = *m_poCursor->GetComboBoxInputCtrl();
    cursor.AddItemTok(ID_CURSOR_END_TOK, 0, 0);
    for (short place = 1; place <= ID_LENGTH; ++place)
        cursor.AddItemStr(StringC().Format(L"%d", place), place);
}

void EditIdTemplateDlgControllerC::show(const IdGeneratorC& entry)
{
    wchar_t id[ID_LENGTH + 1];
    CPI::eIdTemplateIncType type;
    std::int32_t increment;
    std::uint8_t cursor;
    CPI::eIdTemplateMode mode;
    entry.GetIdGeneratorAttributes(id, type, increment, cursor, mode);
    m_poId->GetStringInputCtrl()->SetString(id);
    m_poType->GetComboBoxInputCtrl()->SetSelectedId(short(type));
    m_poIncrement->GetIntegerInputCtrl()->SetLong(increment);
    m_poCursor->GetComboBoxInputCtrl()->SetSelectedId(cursor);
}

IdGeneratorC EditIdTemplateDlgControllerC::entered() const
{
    IdGeneratorC entry;
    entry.SetNewId(m_poId->GetStringInputCtrl()->GetString());
    entry.SetIncrementType(CPI::eIdTemplateIncType(m_poType->GetComboBoxInputCtrl()->GetSelectedId()));
    entry.SetIncrement(std::int32_t(m_poIncrement->GetIntegerInputCtrl()->GetLong()));
    entry.SetCursorPosition(std::uint8_t(m_poCursor->GetComboBoxInputCtrl()->GetSelectedId()));
    return entry;
}

bool EditIdTemplateDlgControllerC::check(const IdGeneratorC& entry)
{
    const StringC& id = entry.GetId();
    const wchar_t last = id[id.GetLength() - 1];
    bool taken =
        std::ranges::any_of(BUILT_IN, [&id](const BuiltInT& own) { return id == StringC(0, own.text); });
    forEachTemplate([&](std::int32_t handle, const IdGeneratorC& other) {
        taken = taken || (handle != m_lHandle && !id.IsEmpty() && id == other.GetId());
    });
    if (id.IsEmpty() || id[0] == L' ' || last == L' ')
        ShowMessage(MsgDefC(MSG_NR_NO_PARAMETER_ENTERED, 0, StringC(0, ID_TEMPLATE_TOK)));
    else if (taken)
        ShowMessage(MsgDefC(MSG_NR_ALREADY_EXISTS, 0, id));
    else if (entry.GetIncrementType() == CPI::ID_TEMPLATE_NUMERIC && (last < L'0' || last > L'9'))
        m_poPage->ShowMsgTok(ID_NEEDS_DIGIT_TOK);
    else
        return true;
    m_poId->SetFocus();
    return false;
}

bool EditIdTemplateDlgControllerC::store(const IdGeneratorC& entry)
{
    if (m_lHandle != CCF_IDG_INVALID_HANDLE)
        return IdTemplates().SetAt(m_lHandle, entry);
    wchar_t id[ID_LENGTH + 1];
    CPI::eIdTemplateIncType type;
    std::int32_t increment;
    std::uint8_t cursor;
    CPI::eIdTemplateMode mode;
    entry.GetIdGeneratorAttributes(id, type, increment, cursor, mode);
    m_lHandle = IdTemplates().CreateNew(id, type, increment, CPI::ID_TEMPLATE_RUNNING, cursor);
    return m_lHandle != CCF_IDG_INVALID_HANDLE;
}

void EditIdTemplateDlgControllerC::OnF1Pressed()
{
    GUI::BaseCtrlC* bad = nullptr;
    if (m_poPage->ValidateInput(bad) != GUI::InputValidationC::RES_Valid) {
        bad->SetFocus();
        return;
    }
    const IdGeneratorC entry = entered();
    if (!check(entry))
        return;
    if (store(entry))
        Close(EC_KEY_CONT);
    else
        m_poPage->ShowMsgTok(SETTINGS_NOT_STORED_TOK);
}

}  // namespace

CCF::IDG::IdGeneratorCollectionC& IdTemplates()
{
    return *CMN::CommonSystemAccessorC::getCommonConfigurator()->getIdGeneratorCollection();
}

StringC IdTemplateText(std::int32_t handle)
{
    if (const BuiltInT* const own = findBuiltIn(handle))
        return StringC(0, own->text);
    IdGeneratorC entry;
    return IdTemplates().GetAt(handle, entry) ? entry.GetId() : StringC();
}

// All templates

IdTemplateLibDlgControllerC::IdTemplateLibDlgControllerC(GUI::ControllerC* parent, IdTemplateModelC* model,
                                                         IdTemplateModelC::CategoryT category)
    : ControllerC(parent), m_eCategory(category), m_poList(new GUI::ListMultiColCtrlC),
      m_oObserver(this, &IdTemplateLibDlgControllerC::OnListEvent)
{
    SetModel(model);
    GUI::ListConfigColsC view;
    view.AddCol(GUI::ListConfigColsC::CW_17, GUI::ListConfigColsC::AL_LEFT, COLUMN_TEMPLATE);
    view.AddCol(GUI::ListConfigColsC::CW_AUTO, GUI::ListConfigColsC::AL_RIGHT, COLUMN_INCREMENT);
    m_poList->AddColTok(ID_TEMPLATE_TOK, 0, COLUMN_TEMPLATE);
    m_poList->AddColTok(ID_INCREMENT_TOK, 0, COLUMN_INCREMENT);
    m_poList->AddColConfig(view, true);
    m_oObserver.Attach(m_poList->GetSubject());

    auto* const page = new GUI::TableDialogC;
    page->SetCaptionTok(CONFIG_CAPTION_TOK);
    page->SetTitleTok(MENU_ID_TEMPLATES_TOK);
    page->AddTable(m_poList);
    AddDialog(0, page, true);
    SetFunctionKey(KEY_F1, CONT_TOK);
    SetFunctionKey(KEY_F2, NEW_KEY_TOK);
    SetFunctionKey(KEY_F3, EDIT_KEY_TOK);
    SetFunctionKey(KEY_F4, DELETE_KEY_TOK);
    SetFunctionKey(KEY_SHIFT_F2, FV_BEGINNING_TOK);
    SetFunctionKey(KEY_SHIFT_F3, FV_END_TOK);
    SetFunctionKey(KEY_SHIFT_F5, DEFAULTS_KEY_TOK);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
    fill(model->GetHandle(category));
}

void IdTemplateLibDlgControllerC::fill(std::int32_t handle)
{
    m_poList->DestroyAll();
    m_vHandles.clear();
    forEachTemplate([this, handle](std::int32_t other, const IdGeneratorC& entry) {
        if (!isOffered(other, m_eCategory))
            return;
        const auto row = static_cast<unsigned short>(m_vHandles.size());
        m_vHandles.push_back(other);
        m_poList->AddRow(row);
        m_poList->SetCellStr(COLUMN_TEMPLATE, row, IdTemplateText(other));
        m_poList->SetCellStr(COLUMN_INCREMENT, row,
                             findBuiltIn(other) ? StringC(0, NOT_AVAILABLE_TOK)
                                                : StringC().Format(L"%d", entry.GetIncrement()));
        if (other == handle)
            m_poList->SetSelectedId(row);
    });
}

std::int32_t IdTemplateLibDlgControllerC::marked() const
{
    const unsigned short row = m_poList->GetSelectedId();
    return row < m_vHandles.size() ? m_vHandles[row] : CCF_IDG_INVALID_HANDLE;
}

void IdTemplateLibDlgControllerC::OnListEvent(unsigned short code, unsigned long)
{
    if (code == GUI::BaseCtrlC::NTF_ROW_ACCEPTED)
        OnF1Pressed();
}

void IdTemplateLibDlgControllerC::OnF1Pressed()
{
    if (marked() != CCF_IDG_INVALID_HANDLE) {
        static_cast<IdTemplateModelC*>(GetModel())->SetHandle(m_eCategory, marked());
        Close(EC_KEY_CONT);
    }
}

void IdTemplateLibDlgControllerC::OnF2Pressed()
{
    IdGeneratorC entry;
    if (!findBuiltIn(marked()))
        IdTemplates().GetAt(marked(), entry);
    AddController(CTL_EDIT, new EditIdTemplateDlgControllerC(this, CCF_IDG_INVALID_HANDLE, entry), true);
}

void IdTemplateLibDlgControllerC::OnF3Pressed()
{
    IdGeneratorC entry;
    if (findBuiltIn(marked()))
        ShowMessage(MsgDefC(MSG_NOT_EDITED, 0, StringC(0, ID_TEMPLATE_SUBJECT_TOK)));
    else if (IdTemplates().GetAt(marked(), entry))
        AddController(CTL_EDIT, new EditIdTemplateDlgControllerC(this, marked(), entry), true);
}

void IdTemplateLibDlgControllerC::OnF4Pressed()
{
    const StringC what = StringC(0, ID_TEMPLATE_SUBJECT_TOK) + L" " + IdTemplateText(marked());
    if (findBuiltIn(marked())) {
        ShowMessage(MsgDefC(MSG_NOT_DELETED, 0, what));
        return;
    }
    if (ShowMessage(MsgDefC(MSG_DELETE, 0, what)) != GUI::MessageDialogC::MR_YES)
        return;
    if (!IdTemplates().Delete(marked()))
        ShowMessage(MsgDefC(MSG_NOT_DELETED, 0, what));
    fill(static_cast<IdTemplateModelC*>(GetModel())->GetHandle(m_eCategory));
}

void IdTemplateLibDlgControllerC::OnSHF3Pressed()
{
    m_poList->SetSelectedId(static_cast<unsigned short>(m_vHandles.size() - 1));
}

void IdTemplateLibDlgControllerC::OnSHF5Pressed()
{
    if (ShowMessage(MsgDefC(MSG_DELETE, 0, StringC(0, OWN_ID_TEMPLATES_TOK))) != GUI::MessageDialogC::MR_YES)
        return;
    if (!IdTemplates().createDefault())
        GetActiveDialog()->ShowMsgTok(SETTINGS_NOT_STORED_TOK);
    fill(static_cast<IdTemplateModelC*>(GetModel())->GetHandle(m_eCategory));
}

void IdTemplateLibDlgControllerC::OnActiveControllerClosed(long id, long code)
{
    if (code == EC_KEY_CONT)
        fill(static_cast<EditIdTemplateDlgControllerC*>(GetController(id))->GetHandle());
    DestroyController(id);
}

}  // namespace FWK
