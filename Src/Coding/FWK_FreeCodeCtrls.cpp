/*
 * Provides the display lines for the free code that was stored last: its id, its description, and
 * up to twenty attributes with name and value. The common base class fetches that code from the
 * survey model each time a value is to be shown and hands it to show(), where each subclass picks
 * its part. The factories at the end of each group tie the controls to their line ids.
 */
#include "PointEntry/FWK_MeasCtrlBase.h"

#include "Framework/FWK_ComboLineFactory.h"
#include "Framework/FWK_LineIds.h"
#include "PointEntry/FWK_CodeValues.h"
#include "PointEntry/FWK_FreeCodeCtrlHandler.h"

#include "Tokens/Coding.h"

namespace FWK {

namespace {

/** Shows a part of the free code that was stored last. */
class LastFreeCodeCtrlC : public MeasCtrlBaseC {
protected:
    explicit LastFreeCodeCtrlC(unsigned short lineId) : MeasCtrlBaseC(GUI::IC_String, lineId)
    {
        SetEmptyAllowed(true);
        allow(CS_FocusUnable);
    }

    /** Null when the job has none. */
    virtual void show(const ODM::DbCodeInstanceC* code) = 0;

private:
    OBS::SubjectC* valueSubject(SurveyModelC& model) const override { return model.GetFreeCodeCtrlSubject(); }
    void showValue() override { show(GetSurveyModel()->GetLastFreeCode().Ptr()); }
};

class FreeCodeCtrlC : public LastFreeCodeCtrlC {
public:
    explicit FreeCodeCtrlC(unsigned short lineId) : LastFreeCodeCtrlC(lineId) {}

private:
    void show(const ODM::DbCodeInstanceC* code) override
    {
        // A missing code and a code without descriptor both end in a null reference, which is
        // shown as NO_VALUE.
        const ODM::DbCodeDescriptorRefC kind = code ? code->GetDescriptor() : ODM::DbCodeDescriptorRefC();
        const auto part = GetType() == LINE_FREE_CODE ? &ODM::DbCodeDescriptorC::GetCodeId
                                                      : &ODM::DbCodeDescriptorC::GetDescription;
        GetStringInputCtrl()->SetString(kind.IsNull() ? StringC(NO_VALUE) : ((*kind).*part)());
    }
};

const TypedComboLineFactoryC<FreeCodeCtrlC, LINE_FREE_CODE, FREE_CODE_LINE_TOK> s_code;
const TypedComboLineFactoryC<FreeCodeCtrlC, LINE_FREE_CODE_DESCRIPTION, FREE_CODE_DESCRIPTION_LINE_TOK>
    s_description;

/** Names of the lines, by attribute. */
constexpr unsigned short NAMES[] = {
    INFO_1_LINE_TOK,  INFO_2_LINE_TOK,  INFO_3_LINE_TOK,  INFO_4_LINE_TOK,  INFO_5_LINE_TOK,
    INFO_6_LINE_TOK,  INFO_7_LINE_TOK,  INFO_8_LINE_TOK,  INFO_9_LINE_TOK,  INFO_10_LINE_TOK,
    INFO_11_LINE_TOK, INFO_12_LINE_TOK, INFO_13_LINE_TOK, INFO_14_LINE_TOK, INFO_15_LINE_TOK,
    INFO_16_LINE_TOK, INFO_17_LINE_TOK, INFO_18_LINE_TOK, INFO_19_LINE_TOK, INFO_20_LINE_TOK,
};

/** One attribute of the free code; the number of the line says which. */
class InfoCtrlC : public LastFreeCodeCtrlC {
public:
    explicit InfoCtrlC(unsigned short lineId) : LastFreeCodeCtrlC(lineId) {}

private:
    void show(const ODM::DbCodeInstanceC* code) override
    {
        // The line ids must follow one another in the order of NAMES: LINE_INFO_1 + 4 gives index
        // 4, and so INFO_5_LINE_TOK and the fifth attribute.
        const size_t index = GetType() - LINE_INFO_1;
        // Name and value are reset first, so that nothing of the code shown before remains when
        // there is no code now or the attribute has no value.
        GetTextCtrl()->SetTextTok(NAMES[index]);
        GetStringInputCtrl()->SetString(NO_VALUE);
        if (code && !code->GetDescriptor().IsNull())
            showAttribute(*code, AttributesOf(*code->GetDescriptor()), index);
    }

    void showAttribute(const ODM::DbCodeInstanceC& code, const AttributesT& attributes, size_t index)
    {
        // The code has fewer attributes than there are lines. With three attributes, the line with
        // index 3 shows NO_VALUE as its name too.
        if (index >= attributes.size()) {
            GetTextCtrl()->SetTextStr(NO_VALUE);
            return;
        }
        GetTextCtrl()->SetTextStr(attributes[index]->GetAttrDescrName());
        // Values are matched by their descriptor and not by position, so a value that is missing
        // does not shift the others. An empty one leaves the NO_VALUE set by show().
        for (const auto& attribute : ValuesOf(code)) {
            const StringC value = AttributeText(attribute->GetAttributeValue());
            if (attribute->GetCodeAttributeDescriptor() == attributes[index] && !value.IsEmpty())
                GetStringInputCtrl()->SetString(value);
        }
    }
};

const ComboLineFactoriesC<InfoCtrlC, LINE_INFO_1, NAMES> s_info;

}  // namespace

}  // namespace FWK
