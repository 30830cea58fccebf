/*
 * Lets the user enter a code with its values and stores it as a free code or on a point, line or
 * area. prepare sets up the survey model, the entered code's database and the store, and setPage
 * adds the page that the later steps work with, so both must have run before anything is stored.
 * Storing first fetches the entries from the page to find out whether the user has changed
 * anything. The point id is passed both ways between this controller and its parent.
 */
#include "Coding/FWK_CodeEntry.h"

#include "CodeValuesDialog.h"

#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_TransactionManager.h"
#include "PointEntry/FWK_CodeValues.h"

#include "Tokens/Coding.h"

namespace FWK {

namespace {

constexpr long DLG_PAGE = 100;
constexpr size_t ATTRIBUTE_LIMIT = 20;

SurveyModelC* SurveyOf(const GUI::ControllerC* controller)
{
    // Null without a parent, or when the parent's model is not a survey model. The point id is
    // then not shared.
    return controller ? dynamic_cast<SurveyModelC*>(controller->GetModel()) : nullptr;
}

}  // namespace

CodeEntryControllerC::CodeEntryControllerC(GUI::ControllerC* parent, ODM::DbDatabaseC* database,
                                           bool inTabbedDialog)
    : BaseEditCodeControllerC(parent, database, inTabbedDialog), m_bInTabs(inTabbedDialog),
      m_oParentObserver(this, &CodeEntryControllerC::OnParentPointId),
      m_oPointIdObserver(this, &CodeEntryControllerC::OnPointIdTyped)
{
}

CodeEntryControllerC::~CodeEntryControllerC() = default;

void CodeEntryControllerC::prepare()
{
    m_spSurvey = UTL::RefPtrC<SurveyModelC>(new SurveyModelC);
    GetEnteredCode().SetDatabase(GetCodeModel().GetDatabase());
    m_upOwnStore = std::make_unique<CodesStoreC>(GetCodeModel().GetDatabase(), m_spSurvey.get());
    // The methods use m_poStore alone, which points either to the store made here or to one given
    // later by SetCodesStore.
    m_poStore = m_upOwnStore.get();
    if (auto* survey = SurveyOf(GetParent())) {
        m_spSurvey->SetPointId(survey->GetPointId(), true);
        m_oParentObserver.Attach(survey->GetPointIdSubject());
    }
}

void CodeEntryControllerC::setPage(CodeValuesDialogC* page)
{
    m_poDialog = page;
    // Not each page shows a point id, so the line may be null.
    if (page->GetPointIdLine())
        m_oPointIdObserver.Attach(page->GetPointIdLine()->GetSubject());
    AddDialog(DLG_PAGE, page, true);
}

BaseEditCodeDialogC& CodeEntryControllerC::page() const { return *m_poDialog; }

void CodeEntryControllerC::SetCaptionTok(unsigned short token)
{
    if (m_poDialog)
        m_poDialog->SetCaptionTok(token);
}

void CodeEntryControllerC::SetCodesStore(CodesStoreC* store)
{
    // The store made in prepare is destroyed here, which leaves m_poStore dangling until the next
    // line. The given store is not owned and must outlive its use here. It is then bound to the
    // entered code of this controller.
    m_upOwnStore.reset();
    m_poStore = store;
    m_poStore->SetSubject(&GetEnteredCode());
}

// The code

bool CodeEntryControllerC::ChangedByUser()
{
    // Without this call the checks below would judge the state before the last typing. A bad value
    // counts as a change, so that TakeCode does not pass it over as unchanged.
    m_poDialog->UpdateData();
    return HasNewAttribute(GetCodeModel().GetAttributes()) || GetEnteredCode().IsChanged() ||
           m_poDialog->FindBadValue();
}

bool CodeEntryControllerC::hasCode()
{
    if (GetCurrentCodeRef().IsNull())
        m_poDialog->ShowMsgTok(CHOOSE_CODE_FIRST_TOK);
    return !GetCurrentCodeRef().IsNull();
}

void CodeEntryControllerC::showInitialValues(bool lastUsed)
{
    if (hasCode())
        GetEnteredCode().SetInitialValues(lastUsed);
}

void CodeEntryControllerC::OnF2Pressed()
{
    if (!hasCode())
        return;
    const ODM::DbCodeDescriptorRefC code = GetCurrentCodeRef();
    // AddNewAttributeLine refuses a line once the limit is reached. The limit is 20, or the
    // smaller or larger number set for typed codes, and the message names the one that applied.
    const size_t limit = OriginOf(code) == CO_Typed ? EnteredCodeC::TYPED_CODE_ATTRIBUTES : ATTRIBUTE_LIMIT;
    if (!m_poDialog->AddNewAttributeLine(m_poDialog->GetAttributeLineCount(), limit))
        ShowMessage(MsgDefC(MSG_ATTRIBUTE_LIMIT, 0, limit));
}

// Storing

std::optional<CodeToStoreT> CodeEntryControllerC::TakeCode()
{
    // An unchanged page gives its present code and values without checking them again.
    if (!ChangedByUser())
        return CodeToStoreT{GetCurrentCodeRef(), GetEnteredCode().GetValues()};
    // The empty result means that the entries were not accepted, and the caller must not store
    // anything.
    if (!m_poDialog->TakeEntries())
        return {};
    // Both are read before FWK::TakeCode works on the entered code, since what matters is whether
    // there was a code until now.
    const bool isNew = GetCurrentCodeRef().IsNull();
    const auto drawing = m_poDialog->GetDisplayAttributes();
    auto code = FWK::TakeCode(GetEnteredCode(), true);
    // The user has changed the page and no code is left, so the owner is to lose the one it had.
    if (code && code->code.IsNull())
        code->fate = CodeToStoreT::CF_Remove;
    // The style and colour of the page are written only if there was no code before; a code that
    // was already chosen keeps its own.
    if (code && code->code.Ptr() && isNew && drawing)
        TransactionManagerC::Write([&] { code->code->SetDisplayAttributes(*drawing); });
    return code;
}

bool CodeEntryControllerC::storeFreeCode(double time)
{
    const auto code = TakeCode();
    // A time of 0 stands for the present moment.
    const double now = time != 0 ? time : GUI::EditTimeCtrlC::GetActualTime();
    CodeModelC& model = GetCodeModel();
    // If TakeCode has failed, no transaction is started and the result is false.
    return code && TransactionManagerC::Write([&] {
               model.SetFreeCode(
                   StoreFreeCode(*code, model.GetFreeCode(), GetEnteredCode().GetDatabase(), now));
           });
}

bool CodeEntryControllerC::storeForOwner()
{
    // The owner's model is marked only for a real change, and before the store runs.
    if (m_spOwnerModel && ChangedByUser())
        m_spOwnerModel->Modified();
    m_poStore->EnableAlwaysPrompt(false);
    return m_poStore->Store(nullptr, nullptr, false, false, false);
}

/** Whether the user has removed the code. A page that was empty from the beginning removes none. */
bool CodeEntryControllerC::isTakenAway() { return ChangedByUser() && GetEnteredCode().GetText().IsEmpty(); }

bool CodeEntryControllerC::Store(const ODM::DbTechnicalPointRefC& point)
{
    m_poStore->AttachToPoint(point);
    // The code is deleted only after storing has succeeded. isTakenAway reads the page once more,
    // so the page must still exist then.
    return storeForOwner() && (!isTakenAway() || m_poStore->DeleteCodeInstanceOnTechPoint());
}

bool CodeEntryControllerC::Store(bool isLine, const ODM::DbFeatureRefC& feature)
{
    m_poStore->AttachToFeature(feature, isLine);
    return storeForOwner() && (!isTakenAway() || m_poStore->DeleteCodeInstanceOnFeature());
}

// The point id of a page stands on the pages beside it, too

void CodeEntryControllerC::OnParentPointId(unsigned short, unsigned long)
{
    // The parent's subject is observed only if prepare has found a survey model there, so SurveyOf
    // is not null here.
    m_spSurvey->SetPointId(SurveyOf(GetParent())->GetPointId(), true);
    if (m_poDialog->GetPointIdLine())
        m_poDialog->GetPointIdLine()->GetStringInputCtrl()->SetString(m_spSurvey->GetPointId());
}

void CodeEntryControllerC::OnPointIdTyped(unsigned short code, unsigned long)
{
    // The id goes to the parent only when editing ends, not with each key. From there it comes
    // back through OnParentPointId.
    auto* const survey = SurveyOf(GetParent());
    if (survey && code == GUI::BaseCtrlC::NTF_EDIT_END)
        survey->SetPointId(m_poDialog->GetPointIdLine()->GetStringInputCtrl()->GetString(), true);
}

}  // namespace FWK
