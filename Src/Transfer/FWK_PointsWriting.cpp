#include "Transfer/FWK_PointsWriting.h"

#include "Jobs/FWK_DBCommonFunctions.h"

#include "GUI_MessageDialog.h"
#include "Tokens/Transfer.h"

namespace FWK {

PointsWritingC::ResultT PointsWritingC::Run(ODM::DbDatabaseC* job)
{
    constexpr int AT_ONCE = 10000;
    m_oNow = m_oStored = {};
    m_bHasSetups = DBCommonFunctionsC::HasOptoInstrumentSetup(job);
    try {
        for (bool goesOn = true; goesOn;) {
            m_oTransaction.Begin(true, false);
            for (int points = 0; goesOn && points < AT_ONCE; ++points) {
                const std::optional<double> part = WriteNext();
                goesOn = part && m_oWork.GoOn(*part);
            }
            store();
            for (const auto& point : std::exchange(m_voPoints, {}))
                DBCommonFunctionsC::CheckUnknownBacksightPoint(job, point, true);
        }
    } catch (const ODM::DbErrorC& error) {
        m_oWork.Pause();
        m_oTransaction.Abort();
        m_oTransaction.HandleError(error, true);
        return WR_Failed;
    }
    return m_oWork.IsCancelled() ? WR_Cancelled : WR_Done;
}

void PointsWritingC::store()
{
    Complete();
    m_oTransaction.Commit();
    m_oStored = m_oNow;
}

void PointsWritingC::CountWritten(const ODM::DbTechnicalPointRefC& point)
{
    ++m_oNow.written;
    if (m_bHasSetups)
        m_voPoints.push_back(point);
}

bool PointsWritingC::Ask(unsigned long number, const StringC& text, std::optional<bool>& forAll)
{
    using GUI::MessageDialogC;
    if (forAll)
        return *forAll;
    store();
    m_oWork.Pause();
    MessageDialogC box;
    box.SetMessageTitle(MessageDialogC::MT_QUESTION, number);
    box.SetMessageStr(text);
    box.SetFunctionKey(KEY_F1, CANCEL_TOK);
    box.SetFunctionKey(KEY_F3, YES_ALL_TOK);
    box.SetFunctionKey(KEY_F4, BOX_YES_TOK);
    box.SetFunctionKey(KEY_F5, NO_ALL_TOK);
    box.SetFunctionKey(KEY_F6, BOX_NO_TOK);
    const unsigned long key = box.Execute() - MessageDialogC::OWN_KEY;
    if (key == KEY_F1)
        m_oWork.Cancel();
    const bool agrees = key == KEY_F3 || key == KEY_F4;
    if (key == KEY_F3 || key == KEY_F5)
        forAll = agrees;
    m_oTransaction.Begin(true, false);
    return agrees;
}

}  // namespace FWK
