/*
 * Gives a new point, line or area its id by joining an id generator to the model behind the input
 * line. Proposals and typed ids end up in the same model, so comparing its id with the current one
 * of the generator shows whether the user typed it. ChangeMode and OnStored both rest on this
 * comparison.
 */
#include "NewId.h"

#include "Framework/FWK_ComboLineFactory.h"
#include "Framework/FWK_LineIds.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Points/FWK_PointsOfId.h"

#include "CPI_Properties.h"
#include "Tokens/common.h"

namespace FWK {

// The generator gets a plain pointer to the model, so m_spId has to be declared before m_oIds.
NewIdC::NewIdC(CPI::eIdTemplateCategory category, ODM::DbDatabaseC* job, const StringC& wanted)
    : m_spId(new PointIdModelC), m_oIds(category, m_spId.get(), job)
{
    if (wanted.IsEmpty())
        m_oIds.GenerateFirstPointId();
    else
        SetId(wanted);
}

void NewIdC::SetPrompts(unsigned short running, unsigned short individual)
{
    m_spId->SetRunningPtIdPrompt(running);
    m_spId->SetIndivPtIdPrompt(individual);
}

void NewIdC::SetId(const StringC& id)
{
    // The mode changes before the id is set, so that UpdateModel cannot replace the id.
    if (!id.IsEmpty() && m_oIds.IsTimeAndDateActive()) {
        m_oIds.SetCurrentMode(CPI::ID_TEMPLATE_INDIVIDUAL);
        m_oIds.UpdateModel();
    }
    m_spId->SetPointId(PointIdOf(id.Left(DBCommonFunctionsC::POINT_ID_LENGTH)), true);
}

GUI::ComboLineCtrlC* NewIdC::CreateLine(GUI::StandardDialogC& page)
{
    showKey(page);
    m_poLine = ComboLineFactoryContainerC::Instance()->CreateComboLineCtrl(LINE_POINT_ID, m_spId.get());
    m_oFocusObserver.Attach(m_spId->GetFocusPointIdSubject());
    return m_poLine;
}

void NewIdC::showKey(GUI::StandardDialogC& page) const
{
    if (!CPI::HasProperty(CPI::PROP_REDUCED_GNSS)) {
        const bool once = m_oIds.GetCurrentMode() == CPI::ID_TEMPLATE_INDIVIDUAL;
        page.SetFunctionKey(KEY_SHIFT_F5, once ? RUNNING_ID_KEY_TOK : INDIVIDUAL_ID_KEY_TOK);
    }
}

void NewIdC::ChangeMode(GUI::StandardDialogC& page)
{
    const StringC shown = GetId();
    StringC running;
    // Decided before the toggle, which may change both the mode and the id shown.
    const bool isTyped = m_oIds.GetCurrentMode() != CPI::ID_TEMPLATE_INDIVIDUAL && !shown.IsEmpty() &&
                         m_oIds.GetCurrentPtID(running, nullptr) && running != shown;
    m_oIds.TogglePointIdMode();
    if (isTyped)
        SetId(shown);
    showKey(page);
}

void NewIdC::OnStored()
{
    StringC proposed;
    m_oIds.GetCurrentPtID(proposed, nullptr);
    // An individual id is reported as used even if it differs from the proposal.
    if (proposed == GetId() || m_oIds.GetCurrentMode() == CPI::ID_TEMPLATE_INDIVIDUAL)
        m_oIds.GenerateNextPointIdAfterStore();
}

}  // namespace FWK
