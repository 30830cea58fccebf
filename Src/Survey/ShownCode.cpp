/*
 * Collects code and values from the lines of a survey through its code subject, and sends the same
 * back when ShowAgain is called.
 */
#include "ShownCode.h"

#include "PointEntry/FWK_CodeChangedSubject.h"
#include "PointEntry/FWK_CodeValues.h"

namespace FWK {

ShownCodeC::ShownCodeC(SurveyModelC& survey) : m_oSurvey(survey)
{
    ODM::DbCodeDescriptorC* code = nullptr;
    tell(CE_AskCode, &code);
    m_oCode = code;
    // Sized before the lines are asked, as they get no more than a pointer to it.
    m_vValues.resize(code ? AttributesOf(*code).size() : StdCodeEditStringCtrlC::TYPED_CODE_ATTRIBUTES);
    tell(CE_CollectValues, &m_vValues);
}

void ShownCodeC::ShowAgain() const
{
    if (!m_oCode.IsNull())
        tell(CE_SelectCode, m_oCode.Ptr());
    else if (!m_oSurvey.GetStandardCodeValue().IsEmpty())
        m_oSurvey.GetPointCodeSubject()->NotifySync(SurveyModelC::NC_ON_STANDARD_CODE_VALUE_CHANGED);
    else
        return;
    // Sent behind the code, to which the values belong.
    tell(CE_ShowValues, &m_vValues);
}

void ShownCodeC::tell(unsigned short event, const void* data) const
{
    m_oSurvey.GetCodeChangedSubject()->NotifySync(event, reinterpret_cast<unsigned long>(data));
}

}  // namespace FWK
