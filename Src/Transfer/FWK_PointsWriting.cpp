/*
 * Writes points into a job in committed batches, then warns if the station or backsight of the
 * setup in force has got another place. Run notes the places of these points first, as they can no
 * longer be compared once they are overwritten. CountWritten marks which of them were written and
 * queues points for the backsight check that follows each batch. The comparison comes last, also
 * after a failure or a cancel, since earlier batches are already stored by then.
 */
#include "Transfer/FWK_PointsWriting.h"

#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_SetupInForce.h"
#include "Jobs/FWK_SystemOfJob.h"

#include "GUI_MessageDialog.h"
#include "MAT.h"
#include "ODM/Setups.h"
#include "Tokens/Transfer.h"

namespace FWK {

using SDI::PositionC;

PointsWritingC::ResultT PointsWritingC::Run(ODM::DbDatabaseC* job)
{
    m_oNow = m_oStored = {};
    m_bHasSetups = DBCommonFunctionsC::HasOptoInstrumentSetup(job);
    rememberSetup(job);
    const ResultT result = write(job);
    tellToSetUpAgain(job);
    return result;
}

PointsWritingC::ResultT PointsWritingC::write(ODM::DbDatabaseC* job)
{
    constexpr int AT_ONCE = 10000;
    try {
        for (bool goesOn = true; goesOn;) {
            m_oTransaction.Begin(true, false);
            // If each call writes one point, 25000 points make batches of 10000, 10000 and 5000.
            // The end shows only when WriteNext returns nothing, so after exactly 20000 points a
            // third, empty batch is committed.
            for (int points = 0; goesOn && points < AT_ONCE; ++points) {
                const std::optional<double> part = WriteNext();
                goesOn = part && m_oWork.GoOn(*part);
            }
            store();
            // The check waits for the commit, so it works on stored points. The exchange empties
            // the queue, so the next batch does not check them again.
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
    // Complete runs while the transaction is open, so that what it writes belongs to the same
    // commit. The counts are copied only once the commit has gone through.
    Complete();
    m_oTransaction.Commit();
    m_oStored = m_oNow;
}

void PointsWritingC::CountWritten(const ODM::DbTechnicalPointRefC& point)
{
    ++m_oNow.written;
    if (!m_bHasSetups)
        return;
    m_voPoints.push_back(point);
    const StringC id = DBCommonFunctionsC::GetPointId(point);
    // Points are matched by id, as a newly written point is another record than the one the setup
    // refers to. A mark once set stays.
    for (SetUpWithT& known : m_vSetUpWith)
        known.isWritten |= known.id == id;
}

void PointsWritingC::rememberSetup(const ODM::DbDatabaseC* job)
{
    m_vSetUpWith.clear();
    TransactionManagerC::Read([&] {
        const auto setup = SetupInForce(job);
        if (setup.IsNull())
            return;
        const auto remember = [&](const ODM::DbTechnicalPointRefC& point, PositionC::CQKindT counts) {
            const StringC id = DBCommonFunctionsC::GetPointId(point);
            if (const auto shown = DBCommonFunctionsC::GetMain(id, job); !shown.IsNull())
                m_vSetUpWith.push_back({id, counts, shown->GetPosition()});
        };
        // The station counts with position and height, the backsight with its position alone, so a
        // new backsight height raises no alert.
        remember(setup->GetStationTechPoint(), PositionC::CQ_BOTH);
        const auto backsight = setup->GetBackSideTechPoint();
        // A backsight without coordinates does not count: when they come, the setup is oriented anew if the
        // user agrees.
        if (backsight.IsInDB() && !ODM::IsUnknownBacksight(backsight))
            remember(backsight, PositionC::CQ_POSITION);
    });
}

void PointsWritingC::tellToSetUpAgain(ODM::DbDatabaseC* job)
{
    constexpr double MILLIMETRE = 0.001;
    const SystemOfJobC system(job);
    StringC moved;
    for (const SetUpWithT& former : m_vSetUpWith) {
        const auto shown =
            former.isWritten ? DBCommonFunctionsC::GetMain(former.id, job) : ODM::DbTechnicalPointRefC();
        if (shown.IsNull())
            continue;
        // The tolerance of a millimetre keeps tiny differences, such as those from rounding, from
        // raising an alert.
        const int result =
            MAT::SamePosition(former.place, shown->GetPosition(), former.counts, 0, MILLIMETRE, MILLIMETRE);
        if (result == MAT::PLACE_DIFFERS || result == MAT::HEIGHT_DIFFERS)
            moved += (moved.IsEmpty() ? L"" : L", ") + former.id;
    }
    if (moved.IsEmpty())
        return;
    m_oWork.Pause();
    ShowMessage(MsgDefC(GUI::MessageDialogC::MT_ALERT, 0, 0, SETUP_HAS_MOVED_TOK, GUI::MessageDialogC::MR_OK,
                        job->GetJobObject()->GetName(), moved));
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
    // The loop in write commits at the end of its batch, so it needs an open transaction again,
    // even after a cancel.
    m_oTransaction.Begin(true, false);
    return agrees;
}

}  // namespace FWK
