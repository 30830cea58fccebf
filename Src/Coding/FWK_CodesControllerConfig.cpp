/*
 * Supplies the page on which the code of a point is entered and keeps a pointer to it for the
 * calls that follow. The coding method decides between a page for typed codes and one for choosing
 * codes with attributes. Checking, attaching and storing are passed on to that page; while there
 * is none, the checks and Store report success and nothing is written.
 */
#include "Coding/FWK_CodesControllerConfig.h"

#include "Coding/FWK_EnterAttributes.h"
#include "Coding/FWK_StdCode.h"
#include "Jobs/FWK_CodeConfigSet.h"
#include "Jobs/FWK_CodeOf.h"
#include "Settings/FWK_CodingSettings.h"

namespace FWK {

GUI::ControllerC* CodesControllerConfigC::GetCodeController(const ODM::DbTechnicalPointRefC& point,
                                                            bool useLastCode, GUI::ControllerC* parent,
                                                            bool showPointId)
{
    if (CodingSettings().GetCodingMethod() == CCM_Typed) {
        m_poPage = new BaseStdCodeControllerC(parent, nullptr, DLG_EditedPointCode, showPointId, true);
        return m_poPage;
    }
    const ODM::DbCodeInstanceRefC present = CodeOf(point);
    auto* page =
        new EnterAttributsControllerC(parent, nullptr, DLG_EditedPointCode, &present, showPointId, true);
    // The last stored code is only a suggestion for a point without a code; a present one is never
    // replaced by it.
    if (present.IsNull() && useLastCode) {
        CodeConfigSetC last;
        last.LoadTempConfig();
        page->SetDefaultCode(last.GetLastStoredPointCode());
    }
    m_poPage = page;
    return page;
}

bool CodesControllerConfigC::AcceptController(GUI::ControllerC* controller, DlgT type,
                                              const ODM::DbTechnicalPointRefC& point)
{
    // A page of another class gives null: the result is false and m_poPage stays as it was.
    auto* const page = dynamic_cast<EnterAttributsControllerC*>(controller);
    if (page) {
        const ODM::DbCodeInstanceRefC present = CodeOf(point);
        page->SetupController(type, &present, false);
        m_poPage = page;
    }
    return page;
}

bool CodesControllerConfigC::ChangedByUser() const { return m_poPage && m_poPage->ChangedByUser(); }

bool CodesControllerConfigC::CheckAndStore() const
{
    return !m_poPage || m_poPage->CheckAndStoreNewAttributes();
}

bool CodesControllerConfigC::CheckMissmatch(const StringC& pointId) const
{
    if (!m_poPage)
        return true;
    // The id has to be in the model before the check, so that the check runs for this point.
    m_poPage->GetSurveyModel()->SetPointId(pointId, true);
    return m_poPage->GetCodesStoreObject()->CheckForMismatch();
}

void CodesControllerConfigC::AttachPoint(const ODM::DbTechnicalPointRefC& point) const
{
    if (m_poPage)
        m_poPage->GetCodesStoreObject()->AttachToPoint(point);
}

bool CodesControllerConfigC::Store(const ODM::DbTechnicalPointRefC& point) const
{
    return !m_poPage || m_poPage->Store(point);
}

}  // namespace FWK
