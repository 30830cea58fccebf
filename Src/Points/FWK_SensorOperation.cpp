/*
 * Runs sensor operations, alone or as a procedure that starts its operations one after the other.
 * An operation begins, ends through a sensor notification or a stop, and reports its end to its
 * parent, which starts the next one or ends itself. Notices climb to the outermost operation,
 * whose subject tells the observers. The started flag is shared upwards: a change in one operation
 * changes its parents too.
 */
#include "Points/FWK_SensorOperation.h"

#include <algorithm>

namespace FWK {

// Operation

void SensorOperationI::begin(bool retry)
{
    // The mode is taken over even when the operation is running already; nothing else changes
    // then.
    m_bRetry = retry;
    if (m_bStarted)
        return;
    m_eResult = OR_None;
    // A retry keeps the return value of the run before.
    if (!retry)
        m_ulReturnValue = 0;
    // Set before OnStart, because the operation may end in there and clear the flag; setting it
    // afterwards would leave an ended operation marked as running.
    setStarted(true);
    retry ? OnRetry() : OnStart();
    // An operation that has ended within OnStart has told its end already: no start is told after that.
    if (!m_poParent && m_bStarted)
        NotifyProcedure(NC_ON_START, GetRunningOperation());
}

void SensorOperationI::Stop()
{
    if (!m_bStarted)
        return;
    // Read before the flag is cleared: a procedure that is not started gives 0 here.
    const unsigned long running = GetRunningOperation();
    setStarted(false);
    m_eResult = OR_Stopped;
    OnStop();
    if (!m_poParent)
        NotifyProcedure(NC_ON_STOP, running);
}

// The end of an operation clears its procedure as well, and the start of the next one sets it
// again. Siblings are not touched.
void SensorOperationI::setStarted(bool started)
{
    for (auto* operation = this; operation; operation = operation->m_poParent)
        operation->m_bStarted = started;
}

SensorOperationI::OpResult SensorOperationI::GetResult(unsigned long& operationId) const
{
    operationId = m_eResult == OR_None ? 0 : m_ulOperationId;
    return m_eResult;
}

void SensorOperationI::ProcessSensorNotification(unsigned short code, unsigned long data)
{
    // Without an expected code, value_or compares the code with itself, so any code ends the
    // operation. With 7 expected, code 8 is ignored.
    if (m_bStarted && m_oExecutionId.value_or(code) == code) {
        m_ulReturnValue = data;
        OnFinish();
    }
}

void SensorOperationI::OnFinish()
{
    // Has to come before a repeat, since begin returns early while the flag is set.
    setStarted(false);
    unsigned long id = 0;
    const OpResult result = GetResult(id);
    if (result == OR_Failure && m_eMode == OM_Repeat) {
        Start();
    } else if (m_poParent) {
        m_poParent->m_ulReturnValue = m_ulReturnValue;
        m_poParent->OnFinish();
    } else {
        NotifyProcedure(result == OR_Success ? NC_ON_SUCCESS : NC_ON_FAIL, id);
    }
}

void SensorOperationI::NotifyProcedure(unsigned short code, unsigned long data)
{
    if (m_poParent)
        m_poParent->NotifyProcedure(code, data);
    else
        m_oSubject.Notify(code, data);
}

// Procedure

void SensorProcedureC::Add(SensorOperationI* operation)
{
    // The procedure takes ownership and deletes the operation with itself. The pointer must not be
    // null.
    operation->m_poParent = this;
    m_vOperations.emplace_back(operation);
}

SensorOperationI* SensorProcedureC::GetOperation(unsigned long operationId) const
{
    const auto found = std::ranges::find_if(m_vOperations, [operationId](const auto& operation) {
        return operation->m_ulOperationId == operationId;
    });
    return found == m_vOperations.end() ? nullptr : found->get();
}

SensorOperationI* SensorProcedureC::current() const
{
    return m_uCurrent < m_vOperations.size() ? m_vOperations[m_uCurrent].get() : nullptr;
}

SensorOperationI::OpResult SensorProcedureC::GetResult(unsigned long& operationId) const
{
    operationId = 0;
    return current() ? current()->GetResult(operationId) : OR_None;
}

unsigned long SensorProcedureC::GetRunningOperation() const
{
    return IsStarted() && current() ? current()->GetRunningOperation() : 0;
}

SensorOperationI::OpState SensorProcedureC::InternalGetState() const
{
    return current() ? current()->GetState() : OS_Empty;
}

void SensorProcedureC::startCurrent() { IsRetry() ? current()->Retry() : current()->Start(); }

void SensorProcedureC::OnStart()
{
    m_uCurrent = 0;
    if (current())
        startCurrent();
    else
        SensorOperationI::OnFinish();
}

void SensorProcedureC::OnStop()
{
    if (current())
        current()->Stop();
}

void SensorProcedureC::OnFinish()
{
    unsigned long finished = 0;
    const OpResult result = GetResult(finished);
    // With REQ_All a success leads on to the next operation and a failure ends the procedure.
    // Otherwise it is the other way round: the first success ends it.
    const bool goesOn = result == (m_eRequirement == REQ_All ? OR_Success : OR_Failure);
    if (!goesOn || m_uCurrent + 1 >= m_vOperations.size()) {
        SensorOperationI::OnFinish();
        return;
    }
    // The index is kept because startCurrent can end the operation at once, come back into this
    // method and move m_uCurrent further.
    const size_t next = ++m_uCurrent;
    // Neighbours with the same id look like one operation to observers, so no success is told
    // between them.
    if (result == OR_Success && current()->m_ulOperationId != finished)
        NotifyProcedure(NC_ON_SUCCESS, finished);
    startCurrent();
    // When this operation has ended at once, its end was told already: no start is told after that.
    if (m_uCurrent == next && IsStarted() && GetRunningOperation() != finished)
        NotifyProcedure(NC_ON_START, GetRunningOperation());
}

}  // namespace FWK
