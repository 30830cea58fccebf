/*
 * Lists the id templates that a category may use, and creates, changes, deletes or resets them.
 * The list opens the edit controller as its child; that one writes to the instrument's collection,
 * and when it closes with CONT, the list is read again with the edited template marked. The
 * invalid handle stands for a template that is not stored yet. The category's choice goes into the
 * model when CONT is pressed in the list, so the page that opened the library still has to store
 * it.
 */
#include "IdTemplateLibrary.h"

#include "Configure/FWK_ConfigManagementApp.h"
#include "Settings/FWK_Form.h"
#include "Settings/FWK_SettingsPage.h"

#include "CCF_Configurator.h"
#include "CCF_Storing.h"
#include "CMN_Accessor.h"
#include "CPI_Results.h"
#include "Tokens/Configure.h"
#include "UTL_Log.h"

namespace FWK {

using CDT::IDG::IdGeneratorC;

namespace {

constexpr long CTL_EDIT = 0;
constexpr short ID_LENGTH = 16;
constexpr long LARGEST_INCREMENT = 1000;

constexpr ChoiceT TYPES[] = {{ID_NUMERIC_TOK, CPI::ID_TEMPLATE_NUMERIC},
                             {ID_ALPHANUMERIC_TOK, CPI::ID_TEMPLATE_ALPHANUMERIC}};

/** Entries of the instrument's own, which are shown by a text. */
constexpr std::pair<std::int32_t, unsigned short> BUILT_IN[] = {
    {CCF::IDG::HANDLE_NONE, NO_ID_TEMPLATE_TOK},
    {CCF::IDG::HANDLE_TIME_AND_DATE, TIME_AND_DATE_ID_TOK},
    {CCF::IDG::HANDLE_CODE_STRING, CODE_STRING_ID_TOK}};

bool IsBuiltIn(std::int32_t handle)
{
    return std::ranges::any_of(BUILT_IN, [handle](const auto& own) { return own.first == handle; });
}

bool IsOffered(std::int32_t handle, CPI::eIdTemplateCategory category)
{
    // Auto points cannot do without a template, and the code string suits lines and areas only.
    // Other handles, time and date among them, are offered to every category.
    switch (handle) {
    case CCF::IDG::HANDLE_NONE:
        return category != CPI::ID_TEMPLATE_AUTO_POINTS;
    case CCF::IDG::HANDLE_CODE_STRING:
        return category == CPI::ID_TEMPLATE_LINES || category == CPI::ID_TEMPLATE_AREAS;
    default:
        return true;
    }
}

std::vector<IdTemplateT> AllTemplates()
{
    std::vector<IdTemplateT> all;
    IdTemplateT next;
    // First and Next return a handle and fill in the entry that belongs to it, so each pass adds a
    // matching pair. The invalid handle ends the walk.
    for (next.handle = IdTemplates().First(next.entry); next.handle != CCF_IDG_INVALID_HANDLE;
         next.handle = IdTemplates().Next(next.handle, next.entry))
        all.push_back(next);
    return all;
}

// One template

class EditedTemplateC : public GUI::ModelC, public IdTemplateT {
public:
    explicit EditedTemplateC(const IdTemplateT& edited) : IdTemplateT(edited) {}
};

// The lines work on the entry inside the model, which is where the controller finds the user's
// input when it checks and stores.
class EditIdTemplateDialogC : public SettingsPageC<EditedTemplateC> {
public:
    explicit EditIdTemplateDialogC(EditedTemplateC* model)
        : SettingsPageC(model), m_poId(AddText(ID_TEMPLATE_TOK, ID_LENGTH, model->entry, &IdGeneratorC::GetId,
                                               &IdGeneratorC::SetNewId))
    {
        SetTitleTok(model->handle == CCF_IDG_INVALID_HANDLE ? NEW_ID_TEMPLATE_TITLE_TOK
                                                            : EDIT_ID_TEMPLATE_TITLE_TOK);
        SetHelpTok(EDIT_ID_TEMPLATE_HELP_TOK);
        AddChoice(ID_COUNTS_TOK, TYPES, model->entry, &IdGeneratorC::GetIncrementType,
                  &IdGeneratorC::SetIncrementType);
        AddNumber(GUI::IC_Integer, ID_INCREMENT_TOK, -LARGEST_INCREMENT, LARGEST_INCREMENT, model->entry,
                  &IdGeneratorC::GetIncrement, &IdGeneratorC::SetIncrement);
        auto* const cursor = AddChoice(ID_CURSOR_TOK, {}, model->entry, &IdGeneratorC::GetCursorPosition,
                                       &IdGeneratorC::SetCursorPosition);
        // Position 0 stands for the end of the id; 1 to 16 are places in it, as many as the id can
        // have characters.
        cursor->GetComboBoxInputCtrl()->AddItemTok(ID_CURSOR_END_TOK, 0, 0);
        for (short place = 1; place <= ID_LENGTH; ++place)
            cursor->GetComboBoxInputCtrl()->AddItemStr(std::to_wstring(place), place);
    }

    GUI::ComboLineCtrlC* GetIdLine() const { return m_poId; }

private:
    GUI::ComboLineCtrlC* m_poId;
};

/** Changes a template, or creates one that begins as this one. */
class EditIdTemplateDlgControllerC : public FormControllerC {
public:
    EditIdTemplateDlgControllerC(GUI::ControllerC* parent, const IdTemplateT& edited)
        : FormControllerC(parent)
    {
        // The model gets a copy, so leaving without storing changes neither the list nor the
        // collection.
        SetModel(new EditedTemplateC(edited));
        AddDialog(0, new EditIdTemplateDialogC(&GetTemplate()), true);
    }

    EditedTemplateC& GetTemplate() const { return static_cast<EditedTemplateC&>(*GetModel()); }

protected:
    bool Store() override
    {
        if (!check())
            return false;
        // These names refer to the members of the model, not to copies. The handle of a new
        // template thus lands in the model, where the list looks for it after closing. If creating
        // fails, the handle is still invalid and the next try creates again.
        auto& [handle, entry] = static_cast<IdTemplateT&>(GetTemplate());
        const bool isNew = handle == CCF_IDG_INVALID_HANDLE;
        if (isNew) {
            handle = IdTemplates().CreateNew(entry.GetId(), entry.GetIncrementType(), entry.GetIncrement(),
                                             CPI::ID_TEMPLATE_RUNNING, entry.GetCursorPosition());
        }
        // A new template is stored if it got a valid handle, a known one if the collection
        // accepted the entry at its old handle.
        const bool stored = isNew ? handle != CCF_IDG_INVALID_HANDLE : IdTemplates().SetAt(handle, entry);
        if (!stored)
            GetDialog(0)->ShowMsgTok(SETTINGS_NOT_STORED_TOK);
        return stored;
    }

private:
    /** False when no ids can be made like this; the user is told why. */
    bool check()
    {
        const auto& [handle, entry] = static_cast<const IdTemplateT&>(GetTemplate());
        const StringC& id = entry.GetId();
        // The template itself is left out, or storing it with an unchanged id would count as a
        // duplicate. Built-in entries take part with the text that they are shown by.
        const auto hasId = [&](const IdTemplateT& other) {
            return other.handle != GetTemplate().handle && id == IdTemplateText(other.handle);
        };
        GUI::ComboLineCtrlC* const line = static_cast<EditIdTemplateDialogC*>(GetDialog(0))->GetIdLine();
        // This has to come before the last character is read below, which needs an id that is not
        // empty.
        if (!AcceptsName(line, std::ranges::any_of(AllTemplates(), hasId)))
            return false;
        const wchar_t last = id[id.GetLength() - 1];
        // Numeric counting needs a digit at the end: Tree01 is accepted, Tree is not. Alphanumeric
        // templates may end with any character.
        const bool canCount =
            entry.GetIncrementType() != CPI::ID_TEMPLATE_NUMERIC || (last >= L'0' && last <= L'9');
        if (!canCount) {
            GetDialog(0)->ShowMsgTok(ID_NEEDS_DIGIT_TOK);
            line->SetFocus();
        }
        return canCount;
    }
};

}  // namespace

CCF::IDG::IdGeneratorCollectionC& IdTemplates()
{
    return *CMN::CommonSystemAccessorC::getCommonConfigurator()->getIdGeneratorCollection();
}

StringC IdTemplateText(std::int32_t handle)
{
    for (const auto& [own, text] : BUILT_IN)
        if (own == handle)
            return StringC(0, text);
    IdGeneratorC entry;
    return IdTemplates().GetAt(handle, entry) ? entry.GetId() : StringC();
}

// All templates

IdTemplateLibDlgControllerC::IdTemplateLibDlgControllerC(IdTemplateModelC* model,
                                                         IdTemplateModelC::CategoryT category)
    : m_eCategory(category)
{
    using ViewT = GUI::ListConfigColsC;
    // Built-in entries have no increment of their own to show.
    const auto increment = [](const IdTemplateT& shown) {
        return IsBuiltIn(shown.handle) ? StringC(0, NOT_AVAILABLE_TOK)
                                       : std::to_wstring(shown.entry.GetIncrement());
    };
    m_poPage = new RecordListPageC<IdTemplateT>(
        *this, CONFIG_CAPTION_TOK, MENU_ID_TEMPLATES_TOK,
        {{ID_TEMPLATE_TOK, ViewT::CW_17,
          [](const IdTemplateT& shown) { return IdTemplateText(shown.handle); }},
         {ID_INCREMENT_TOK, ViewT::CW_AUTO, increment, ViewT::AL_RIGHT}});
    m_poPage->SetHelpTok(ID_TEMPLATE_LIST_HELP_TOK);
    SetModel(model);
    AddDialog(0, m_poPage, true);
    SetFunctionKey(KEY_F1, CONT_TOK);
    SetFunctionKey(KEY_F2, NEW_KEY_TOK);
    SetFunctionKey(KEY_F3, EDIT_KEY_TOK);
    SetFunctionKey(KEY_F4, DELETE_KEY_TOK);
    SetFunctionKey(KEY_SHIFT_F2, FV_BEGINNING_TOK);
    SetFunctionKey(KEY_SHIFT_F3, FV_END_TOK);
    SetFunctionKey(KEY_SHIFT_F5, DEFAULTS_KEY_TOK);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
    // Comes last because it needs the page and the category. It marks the template that the model
    // uses now.
    fill(model->GetHandle(category));
}

void IdTemplateLibDlgControllerC::fill(std::int32_t handle)
{
    // Reads the whole collection again, so that a template just created, changed or deleted is
    // shown as it is now.
    std::vector<IdTemplateT> templates = AllTemplates();
    std::erase_if(templates, [this](const IdTemplateT& one) { return !IsOffered(one.handle, m_eCategory); });
    m_poPage->Show(templates, [handle](const IdTemplateT& one) { return one.handle == handle; });
}

void IdTemplateLibDlgControllerC::edit(const IdTemplateT& edited)
{
    // Returns at once; what the user did arrives in OnActiveControllerClosed.
    AddController(CTL_EDIT, new EditIdTemplateDlgControllerC(this, edited), true);
}

void IdTemplateLibDlgControllerC::OnF1Pressed()
{
    // With nothing marked the key does nothing and the list stays open.
    if (const IdTemplateT* const marked = m_poPage->GetMarked()) {
        model().SetHandle(m_eCategory, marked->handle);
        Close(EC_KEY_CONT);
    }
}

void IdTemplateLibDlgControllerC::OnF2Pressed()
{
    const IdTemplateT* const marked = m_poPage->GetMarked();
    // The new template begins as the marked one, or with a default entry when that is built in or
    // nothing is marked. The invalid handle makes the edit controller create a template instead of
    // overwriting the marked one.
    edit({CCF_IDG_INVALID_HANDLE, marked && !IsBuiltIn(marked->handle) ? marked->entry : IdGeneratorC()});
}

void IdTemplateLibDlgControllerC::OnF3Pressed()
{
    const IdTemplateT* const marked = m_poPage->GetMarked();
    if (marked && IsBuiltIn(marked->handle))
        ShowMessage(MsgDefC(MSG_NOT_EDITED, 0, StringC(0, ID_TEMPLATE_SUBJECT_TOK)));
    else if (marked)
        edit(*marked);
}

/** The name of a configuration set that uses the template; empty when none does. The set that the page edits
 * counts as it is shown now. */
StringC IdTemplateLibDlgControllerC::findUser(std::int32_t handle) const
{
    CCF::InfoConfigC shown;
    if (model().IsUsed(handle) && shown.get(model().GetConfigSetProxy()) == RC_OK)
        return shown.m_szConfigName;
    return FindConfigSet([handle](const CCF::ConfigSetProxyPtrT& set) {
        // Each set is loaded into a model of its own, so the choices on the page are not touched
        // by the search.
        IdTemplateModelC stored;
        stored.SetConfigSetProxy(set);
        stored.LoadConfigData();
        return stored.IsUsed(handle);
    });
}

void IdTemplateLibDlgControllerC::OnF4Pressed()
{
    const IdTemplateT* const marked = m_poPage->GetMarked();
    if (!marked)
        return;
    const std::int32_t handle = marked->handle;
    const StringC name = IdTemplateText(handle);
    const StringC what = Named(ID_TEMPLATE_SUBJECT_TOK, name);
    // The order matters: built-in entries are refused first, then templates in use, with the name
    // of the set, and only what is left leads to the question. After deleting, the mark goes to
    // the model's choice, since the marked template is gone.
    if (IsBuiltIn(handle))
        ShowMessage(MsgDefC(MSG_NOT_DELETED, 0, what));
    else if (const StringC user = findUser(handle); !user.IsEmpty())
        m_poPage->ShowMsgStr(StringC().Format(StringC(0, ID_TEMPLATE_IN_USE_TOK), name, user));
    else if (DeleteWhenWanted(what, [handle] { return IdTemplates().Delete(handle); }))
        fill(model().GetHandle(m_eCategory));
}

void IdTemplateLibDlgControllerC::OnSHF3Pressed()
{
    // Rows count from 0: the last of five is 4.
    m_poPage->GetTable()->SetSelectedId(m_poPage->GetTable()->GetItemCount() - 1);
}

void IdTemplateLibDlgControllerC::OnSHF5Pressed()
{
    if (ShowMessage(MsgDefC(MSG_DELETE, 0, StringC(0, OWN_ID_TEMPLATES_TOK))) != GUI::MessageDialogC::MR_YES)
        return;
    // Begun before the templates and the sets change, and stored after both.
    CCF::TogetherC together;
    const bool isDone = IdTemplates().createDefault();
    // The reset can leave sets with handles that no longer exist. Only sets in which something was
    // replaced are written back.
    ForEachConfigSet([](const CCF::ConfigSetProxyPtrT& set) {
        IdTemplateModelC used;
        used.SetConfigSetProxy(set);
        used.LoadConfigData();
        if (used.ReplaceMissing())
            UTL_CHECK(used.StoreConfigData());
    });
    // The choices on the page may differ from the stored set, so they are mended separately, and
    // before the list asks for the handle to mark.
    model().ReplaceMissing();
    // When the defaults could not be made, Store is not even called.
    if (!isDone || !together.Store())
        m_poPage->ShowMsgTok(SETTINGS_NOT_STORED_TOK);
    fill(model().GetHandle(m_eCategory));
}

void IdTemplateLibDlgControllerC::OnActiveControllerClosed(long id, long code)
{
    // The handle has to be read before the edit controller is destroyed, as it lives in that
    // controller's model. After any other code the list stays as it was.
    if (code == EC_KEY_CONT)
        fill(static_cast<EditIdTemplateDlgControllerC*>(GetController(id))->GetTemplate().handle);
    DestroyController(id);
}

}  // namespace FWK
