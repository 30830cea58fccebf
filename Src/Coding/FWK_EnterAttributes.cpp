/*
 * Builds the page on which the attribute values of one code are entered, and ends it on F1.
 * SetupController takes over the present code, if there is one, creates the page and chooses title
 * and keys by the dialog type; SetDefaultCode can afterwards select a code by its id instead. On
 * F1 a free code is stored from here, whereas for other codes that are not on an owner's page the
 * entries are only taken over.
 */
#include "Coding/FWK_EnterAttributes.h"

#include "CodeValuesDialog.h"

#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Framework/FWK_UserChanges.h"
#include "Jobs/FWK_DBCommonFunctions.h"

#include "CPI_Properties.h"
#include "Tokens/Coding.h"

namespace FWK {

namespace {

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

EnterAttributsControllerC::EnterAttributsControllerC(GUI::ControllerC* parent, ODM::DbDatabaseC* database,
                                                     DlgT type, const ODM::DbCodeInstanceRefC* present,
                                                     bool showPointId, bool inTabbedDialog)
    : CodeEntryControllerC(parent, database, inTabbedDialog)
{
    SetupController(type, present, showPointId);
}

void EnterAttributsControllerC::SetupController(DlgT type, const ODM::DbCodeInstanceRefC* present,
                                                bool showPointId)
{
    // Comes first because isFreeCode() goes by it when caption and keys are chosen below.
    m_eType = type;
    prepare();
    if (present)
        GetEnteredCode().Select(*present);
    GetEnteredCode().SetStored();
    setPage(new CodeValuesDialogC(&GetCodeModel(), type, GetSurveyModel(), false, showPointId));

    SetTitleTok(0, TitleOf(type));
    if (isFreeCode() || type == DLG_ChosenFreeCodeValues || type == DLG_LastChosenFreeCodeValues)
        SetCaptionTok(CODING_CAPTION_TOK);
    // For a page OnF1Pressed does nothing either, so such a page gets no F1 from here.
    if (!IsPage(type))
        SetFunctionKey(KEY_F1, isFreeCode() ? STORE_KEY_TOK : CONT_TOK);
    if (!CPI::HasProperty(CPI::PROP_REDUCED_GNSS)) {
        SetFunctionKey(KEY_F4, LAST_USED_KEY_TOK);
        SetFunctionKey(KEY_F5, DEFAULTS_KEY_TOK);
    }
}

bool EnterAttributsControllerC::isFreeCode() const
{
    // The two types for chosen free codes are left out: they have the caption for coding, but F1
    // continues with the entries instead of storing the code.
    return m_eType == DLG_FreeCodeValues || m_eType == DLG_LastFreeCodeValues ||
           m_eType == DLG_StandardFreeCode || m_eType == DLG_LoggedFreeCode;
}

void EnterAttributsControllerC::SetDefaultCode(const StringC& codeId)
{
    GetEnteredCode().Select(
        DBCommonFunctionsC::GetCode(codeId, KindOf(m_eType), false, GetEnteredCode().GetDatabase(), false));
}

void EnterAttributsControllerC::OnF1Pressed()
{
    if (m_eType == DLG_LoggedFreeCode && !GetCodeModel().GetFreeCode().IsInDB())
        return TellDeleted(GetEnteredCode().GetText());
    // Only a parent that lists codes has a time for the free code; otherwise 0 is passed. When
    // storing or taking the entries fails, the page stays open. Entries of other codes that the
    // user has not changed are not taken, and the page just closes.
    const auto* const codes = GetParent() ? dynamic_cast<CodesModelC*>(GetParent()->GetModel()) : nullptr;
    // Values that are missing are asked for when the code is stored.
    if (!IsPage(m_eType) && (isFreeCode() ? storeFreeCode(codes ? codes->GetFreeCodeTime() : 0)
                                          : !ChangedByUser() || codePage().TakeEntries()))
        Close(m_eType == DLG_LoggedFreeCode ? long(EC_KEY_CONT) : EC_ATTRIBUTES_ENTERED);
}

}  // namespace FWK
