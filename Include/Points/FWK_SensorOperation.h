#pragma once

#include "OBS_Observer.h"

#include <memory>
#include <optional>
#include <vector>

namespace FWK {

/**
 * Something the sensor does and answers later, for add-on applications. A derived class sends the order in
 * OnStart, attaches the observer to the subject on which the sensor answers, and sets the result before the
 * operation finishes.
 *
 * In a procedure the operation tells its end to the procedure; only the topmost one notifies.
 */
class SensorOperationI : public OBS::CommandC {
public:
    enum OpState { OS_Idle = 0, OS_Running = 1, OS_Empty = 2 };
    /** Any other result of a derived class is a failure too. */
    enum OpResult { OR_None = 0, OR_Success = 1, OR_Failure = 2, OR_Stopped = 4 };
    /** OM_Repeat starts the operation again after each failure. */
    enum OpMode { OM_Once = 0, OM_Repeat = 1 };

    /** The data is the id of the operation concerned. */
    static constexpr unsigned short NC_ON_START = 1;
    static constexpr unsigned short NC_ON_SUCCESS = 2;
    static constexpr unsigned short NC_ON_FAIL = 3;
    static constexpr unsigned short NC_ON_STOP = 4;

    explicit SensorOperationI(unsigned long operationId = 0) : m_ulOperationId(operationId) {}
    SensorOperationI(const SensorOperationI&) = delete;
    SensorOperationI& operator=(const SensorOperationI&) = delete;

    /** Does nothing while the operation runs. */
    virtual void Start() { begin(false); }
    /** As Start, for an operation that has failed before. */
    virtual void Retry() { begin(true); }
    virtual void Stop();

    virtual OpState GetState() const { return m_bStarted ? OS_Running : InternalGetState(); }
    bool IsStarted() const { return m_bStarted; }
    /** The result of the last run, with the id of the operation that gave it; both are 0 while there is
     * none. */
    virtual OpResult GetResult(unsigned long& operationId) const;
    /** The id of the operation that runs; 0 when none does. */
    virtual unsigned long GetRunningOperation() const { return m_bStarted ? m_ulOperationId : 0; }
    /** The data with which the sensor answered. */
    unsigned long GetReturnValue() const { return m_ulReturnValue; }

    OpMode GetOperationMode() const { return m_eMode; }
    void SetOperationMode(OpMode mode) { m_eMode = mode; }
    /** From now on only an answer of the sensor with this code finishes the operation. */
    void SetExecutionId(unsigned short code) { m_oExecutionId = code; }

    OBS::SubjectC* GetSubject() { return &m_oSubject; }
    /** Notifies the observers of the topmost operation. */
    virtual void NotifyProcedure(unsigned short code, unsigned long data);

    /** The sensor has answered. The base starts a failed operation again when it is to be repeated, else it
     * tells the end. */
    virtual void OnFinish();
    /** Called with each answer of the sensor. */
    virtual void ProcessSensorNotification(unsigned short code, unsigned long data);

protected:
    virtual void OnStart() {}
    virtual void OnRetry() { OnStart(); }
    virtual void OnStop() {}
    virtual OpState InternalGetState() const { return OS_Idle; }

    void SetResult(OpResult result) { m_eResult = result; }
    bool IsRetry() const { return m_bRetry; }
    unsigned long GetOperationId() const { return m_ulOperationId; }
    OBS::ObserverC* GetObserver() { return &m_oObserver; }

private:
    friend class SensorProcedureC;

    void begin(bool retry);
    /** Also for the procedures to which this operation belongs. */
    void setStarted(bool started);

    unsigned long m_ulOperationId;
    SensorOperationI* m_poParent = nullptr;
    bool m_bStarted = false;
    bool m_bRetry = false;
    OpMode m_eMode = OM_Once;
    OpResult m_eResult = OR_None;
    unsigned long m_ulReturnValue = 0;
    std::optional<unsigned short> m_oExecutionId;
    OBS::ObserverC m_oObserver{this, &SensorOperationI::ProcessSensorNotification};
    OBS::SubjectC m_oSubject;
};

/** Runs operations one after the other and ends with the result of the last one that ran. */
class SensorProcedureC : public SensorOperationI {
public:
    /** REQ_All: all operations have to succeed. REQ_First: they are tried until one succeeds. */
    enum OperationsRequirement { REQ_All = 0, REQ_First = 1 };

    explicit SensorProcedureC(OperationsRequirement requirement = REQ_All, unsigned long operationId = 0)
        : SensorOperationI(operationId), m_eRequirement(requirement)
    {
    }

    /** From then on the operation belongs to the procedure, which deletes it. */
    void Add(SensorOperationI* operation);
    void Clear() { m_vOperations.clear(); }

    OpResult GetResult(unsigned long& operationId) const override;
    unsigned long GetRunningOperation() const override;
    void OnFinish() override;

protected:
    void OnStart() override;
    void OnStop() override;
    OpState InternalGetState() const override;

    /** The first with that id; null when there is none. */
    SensorOperationI* GetOperation(unsigned long operationId) const;

private:
    /** The operation that runs or ran last; null without operations. */
    SensorOperationI* current() const;
    void startCurrent();

    OperationsRequirement m_eRequirement;
    std::vector<std::unique_ptr<SensorOperationI>> m_vOperations;
    size_t m_uCurrent = 0;
};

}  // namespace FWK
