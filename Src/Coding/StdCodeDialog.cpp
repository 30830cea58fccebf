/*
 * Builds a page on which a code is typed and its attributes are filled in. The page type fixes the
 * kind of code and the label of the input. When an edit ends with a different text, the observer
 * has showCode() replace the attribute lines, and UpdateData() finally passes the typed code to
 * the model.
 */
#include "StdCodeDialog.h"

#include "Framework/FWK_LineIds.h"
#include "PointEntry/FWK_CodeValues.h"

#include "Tokens/Coding.h"

namespace FWK {

namespace {

using ODM::DbCodeDescriptorC;

struct KindT {
    DbCodeDescriptorC::IntendedUseKindT kind;
    unsigned short label;
};

// Free codes are tested first, then lines, then areas; a page type that fits none of them is for
// point codes.
KindT KindOf(DlgT type)
{
    return type == DLG_StandardFreeCode ? KindT{DbCodeDescriptorC::IUK_FreeCode, FREE_CODE_CHOICE_TOK}
           : IsPageOfLines(type)        ? KindT{DbCodeDescriptorC::IUK_LineCode, LINE_CODE_CHOICE_TOK}
           : IsPageOfAreas(type)        ? KindT{DbCodeDescriptorC::IUK_AreaCode, AREA_CODE_CHOICE_TOK}
                                        : KindT{DbCodeDescriptorC::IUK_PointCode, POINT_CODE_CHOICE_TOK};
}

}  // namespace

BaseStdCodeDialogC::BaseStdCodeDialogC(CodeModelC* model, DlgT type, SurveyModelC* survey, bool showPointId)
    : CodeValuesDialogC(model, type, survey, showPointId),
      m_poCode(new StdCodeEditStringCtrlC(model->GetDatabase())),
      m_oCodeObserver(this, &BaseStdCodeDialogC::OnCodeTyped)
{
    survey->SetCodeType(KindOf(type).kind, false);
    m_poCode->SetSurveyModel(survey);
    // A free code page needs a code; the other pages accept an empty input.
    m_poCode->SetEmptyAllowed(type != DLG_StandardFreeCode);
    addCodeLines(m_poCode, GUI::IC_String, KindOf(type).label, true);
    m_oCodeObserver.Attach(m_poCode->GetSubject());
}

bool BaseStdCodeDialogC::IsCodeOfCodelist() const
{
    const DbCodeDescriptorC* const code = m_poCode->GetSelectedCode();
    // A selected code may also be one that was typed in, which the status bit tells apart from the
    // codes of the list.
    return code && !(code->GetStatus() & DbCodeDescriptorC::ST_TypedIn);
}

void BaseStdCodeDialogC::showCode()
{
    const bool isOfCodelist = IsCodeOfCodelist();
    const DbCodeDescriptorC* const code = m_poCode->GetSelectedCode();
    const AttributesT attributes = code ? AttributesOf(*code) : AttributesT();
    // A code of the codelist gets one line per attribute, so with 2 attributes there are 2 lines,
    // and with none there are none. A typed or empty code gets the fixed number, and lines beyond
    // its known attributes stay without a descriptor.
    const size_t count = isOfCodelist ? attributes.size() : StdCodeEditStringCtrlC::TYPED_CODE_ATTRIBUTES;
    std::vector<AttributeCtrlC*> lines;
    for (size_t i = 0; i < count; ++i) {
        auto* line = new AttributeCtrlC(static_cast<unsigned short>(LINE_ATTRIBUTE_1 + i),
                                        AttributeCtrlC::IV_AsConfigured, !isOfCodelist);
        line->SetModel(m_spSurvey.get());
        if (i < attributes.size())
            line->SetAttributeDescriptor(attributes[i]);
        lines.push_back(line);
    }
    m_sShownCode = m_poCode->GetString();
    showAttributes(lines, isOfCodelist);
    m_poCode->ShowHeldValues();
}

void BaseStdCodeDialogC::OnCodeTyped(unsigned short code, unsigned long)
{
    // An edit that ends with the same text must not rebuild the lines.
    if (code == GUI::BaseCtrlC::NTF_EDIT_END && m_poCode->GetString() != m_sShownCode)
        showCode();
}

void BaseStdCodeDialogC::UpdateData()
{
    // The code goes to the model before the base class updates the rest.
    model().SetCodeId(m_poCode->GetString());
    BaseEditCodeDialogC::UpdateData();
}

}  // namespace FWK
