#include "Coding/FWK_EnterAttributes.h"

#include "EnterAttributesDialog.h"

#include "Coding/FWK_CodeChangedSubject.h"
#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Framework/FWK_Messages.h"

#include "CPI_Properties.h"
#include "Tokens/Coding.h"
#include "Tokens/common.h"

namespace FWK {

namespace {

constexpr long DLG_PAGE = 100;
constexpr size_t ATTRIBUTE_LIMIT = 20;
/** Of codes that the user typed in standard coding. */
constexpr size_t TYPED_CODE_LIMIT = 8;

const ControllerFactoryC<EnterAttributsControllerC, CTL_POINT_ATTRIBUTES> s_enterAttributes;

/** Pages whose owner stores the code. */
bool IsPage(DlgT type)
{
    return type == DLG_PointCode || type == DLG_LineCode || type == DLG_AreaCode ||
           type == DLG_EditedPointCode;
}

unsigned short TitleOf(DlgT type)
{
    return type == DLG_LoggedFreeCode     ? EDIT_FREE_CODE_TITLE_TOK
           : type == DLG_StandardFreeCode ? FREE_CODE_TITLE_TOK
                                          : ENTER_ATTRIBUTES_TITLE_TOK;
}

}  // namespace

EnterAttributsControllerC::EnterAttributsControllerC()
    : BaseEditCodeControllerC(nullptr, nullptr, true), m_bInTabs(true),
      m_oParentObserver(this, &EnterAttributsControllerC::OnParentPointId),
      m_oPointIdObserver(this, &EnterAttributsControllerC::OnPointIdTyped)
{
}

EnterAttributsControllerC::EnterAttributsControllerC(GUI::ControllerC* parent, ODM::DbDatabaseC* database,
                                                     DlgT type, const ODM::DbCodeInstanceRefC* present,
                                                     bool showPointId, bool inTabbedDialog)
    : BaseEditCodeControllerC(parent, database, inTabbedDialog), m_bInTabs(inTabbedDialog),
      m_oParentObserver(this, &EnterAttributsControllerC::OnParentPointId),
      m_oPointIdObserver(this, &EnterAttributsControllerC::OnPointIdTyped)
{
    SetupController(type, present, showPointId);
    if (auto* survey = parent ? dynamic_cast<SurveyModelC*>(parent->GetModel()) : nullptr) {
        m_spSurvey->SetPointId(survey->GetPointId(), true);
        m_oParentObserver.Attach(survey->GetPointIdSubject());
    }
}

EnterAttributsControllerC::~EnterAttributsControllerC() = default;

void EnterAttributsControllerC::SetupController(DlgT type, const ODM::DbCodeInstanceRefC* present,
                                                bool showPointId)
{
    m_eType = type;
    m_spSurvey = UTL::RefPtrC<SurveyModelC>(new SurveyModelC);
    m_upOwnStore = std::make_unique<CodesStoreC>(GetCodeModel().GetDatabase(), m_spSurvey.get());
    m_poStore = m_upOwnStore.get();
    CodesStoreC::ValuesT presentValues;
    if (present && present->Ptr() && (*present)->GetDescriptor().Ptr()) {
        const ODM::DbCodeDescriptorRefC code = (*present)->GetDescriptor();
        GetCodeModel().SetCodeId(code->GetCodeId());
        GetCodeModel().SetUniqueString(CodesIteratorC::CreateUniqueString(code));
        m_poStore->InitVector(*present);
        presentValues = m_poStore->GetValues();
    }
    m_poDialog =
        new EnterAttributesDialogC(&GetCodeModel(), type, m_spSurvey.get(), presentValues, showPointId);
    if (m_poDialog->GetPointIdLine()) {
        m_oPointIdObserver.Attach(m_poDialog->GetPointIdLine()->GetSubject());
    }
    AddDialog(DLG_PAGE, m_poDialog, true);

    SetTitleTok(0, TitleOf(type));
    if (isFreeCode() || type == DLG_ChosenFreeCodeValues || type == DLG_LastChosenFreeCodeValues) {
        SetCaptionTok(CODING_CAPTION_TOK);
    }
    if (!IsPage(type)) {
        SetFunctionKey(KEY_F1, isFreeCode() ? STORE_KEY_TOK : CONT_TOK);
    }
    if (!CPI::HasProperty(CPI::PROP_REDUCED_GNSS)) {
        SetFunctionKey(KEY_F4, LAST_USED_KEY_TOK);
        SetFunctionKey(KEY_F5, DEFAULTS_KEY_TOK);
    }
}

BaseEditCodeDialogC& EnterAttributsControllerC::page() const
{
    return *m_poDialog;
}

void EnterAttributsControllerC::SetCaptionTok(unsigned short token)
{
    if (m_poDialog) {
        m_poDialog->SetCaptionTok(token);
    }
}

void EnterAttributsControllerC::SetCodesStore(CodesStoreC* store)
{
    m_upOwnStore.reset();
    m_poStore = store;
    m_poStore->SetSubject(m_spSurvey->GetCodeChangedSubject());
}

// The code

StringC EnterAttributsControllerC::GetCurrentCode()
{
    m_poDialog->UpdateData();
    return GetCodeModel().GetCodeId();
}

ODM::DbCodeDescriptorRefC EnterAttributsControllerC::GetCurrentCodeRef() const
{
    return m_poDialog->GetCodeBox().GetSelectedCode();
}

bool EnterAttributsControllerC::ChangedByUser()
{
    m_poDialog->UpdateData();
    bool changed = !GetCodeModel().GetAttributes().empty();
    m_spSurvey->GetCodeChangedSubject()->NotifySync(CE_AskChangedByUser,
                                                    reinterpret_cast<unsigned long>(&changed));
    return changed;
}

// Storing

bool EnterAttributsControllerC::isFreeCode() const
{
    return m_eType == DLG_FreeCodeValues || m_eType == DLG_LastFreeCodeValues ||
           m_eType == DLG_StandardFreeCode || m_eType == DLG_LoggedFreeCode;
}

bool EnterAttributsControllerC::CheckAndStoreNewAttributes()
{
    m_poDialog->UpdateData();
    if (!m_poDialog->CheckAttributeNames()) {
        return false;
    }
    if (const auto* codes = GetParent() ? dynamic_cast<CodesModelC*>(GetParent()->GetModel()) : nullptr) {
        m_poStore->SetDateTimeForStore(codes->GetFreeCodeTime());
    }
    if (m_eType == DLG_LoggedFreeCode) {
        m_poStore->AttachToFreeCode(GetCodeModel().GetFreeCode());
    }
    m_poStore->EnableAlwaysPrompt(false);
    return m_poStore->Store(nullptr, &GetCodeModel(), !isFreeCode(), false, true);
}

bool EnterAttributsControllerC::storeForOwner()
{
    if (m_spOwnerModel && m_poDialog->GetCodeBox().GetChangedByUser()) {
        m_spOwnerModel->Modified();
    }
    m_poStore->EnableAlwaysPrompt(false);
    return m_poStore->Store(nullptr, &GetCodeModel(), false, true, false);
}

bool EnterAttributsControllerC::Store(const ODM::DbTechnicalPointRefC& point)
{
    m_poStore->AttachToPoint(point);
    return storeForOwner();
}

bool EnterAttributsControllerC::Store(bool isLine, const ODM::DbFeatureRefC& feature)
{
    m_poStore->AttachToFeature(feature, isLine);
    return storeForOwner();
}

void EnterAttributsControllerC::OnF1Pressed()
{
    if (!IsPage(m_eType) && CheckAndStoreNewAttributes()) {
        Close(m_eType == DLG_LoggedFreeCode ? long(EC_KEY_CONT) : EC_ATTRIBUTES_ENTERED);
    }
}

void EnterAttributsControllerC::OnF2Pressed()
{
    const ODM::DbCodeDescriptorC* const code = m_poDialog->GetCodeBox().GetSelectedCode();
    if (!code) {
        return;
    }
    const size_t limit =
        code->GetStatus() & ODM::DbCodeDescriptorC::ST_TypedIn ? TYPED_CODE_LIMIT : ATTRIBUTE_LIMIT;
    if (!m_poDialog->AddNewAttributeLine(m_poDialog->GetAttributeLineCount(), limit)) {
        ShowMessage(MsgDefC(MSG_ATTRIBUTE_LIMIT, 0, limit));
    }
}

// The point id of a page stands on the pages beside it, too

void EnterAttributsControllerC::OnParentPointId(unsigned short, unsigned long)
{
    m_spSurvey->SetPointId(static_cast<SurveyModelC*>(GetParent()->GetModel())->GetPointId(), true);
    if (m_poDialog->GetPointIdLine()) {
        m_poDialog->GetPointIdLine()->GetStringInputCtrl()->SetString(m_spSurvey->GetPointId());
    }
}

void EnterAttributsControllerC::OnPointIdTyped(unsigned short code, unsigned long)
{
    auto* const survey = GetParent() ? dynamic_cast<SurveyModelC*>(GetParent()->GetModel()) : nullptr;
    if (survey && code == GUI::BaseCtrlC::NTF_EDIT_END) {
        survey->SetPointId(m_poDialog->GetPointIdLine()->GetStringInputCtrl()->GetString(), true);
    }
}

}  // namespace FWK
