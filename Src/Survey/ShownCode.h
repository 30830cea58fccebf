#pragma once

#include "Coding/FWK_CodeCtrls.h"

namespace FWK {

/**
 * The code that the lines of a survey show, with its values. Lines that are made later know nothing of it,
 * and a point gets only what the lines show: so it is shown again.
 */
class ShownCodeC {
public:
    explicit ShownCodeC(SurveyModelC& survey);

    void ShowAgain() const;

private:
    void tell(unsigned short event, const void* data) const;

    SurveyModelC& m_oSurvey;
    /** Null also for a typed code that the job does not have yet. */
    ODM::DbCodeDescriptorRefC m_oCode;
    CodeInputC::ValuesT m_vValues;
};

}  // namespace FWK
