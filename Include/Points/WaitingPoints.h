#pragma once

#include "Jobs/FWK_JobHelper.h"
#include "PointEntry/GPM_SurveyModel.h"

#include "ODM/Database.h"

namespace GPM {

/**
 * The point that a program has measured and not stored yet. It outlasts the survey and the power-off, with
 * all that would be stored now, and comes back when the same program surveys in the same job.
 */
class WaitingPointC : public OBS::CommandC {
public:
    /** The program is a command. */
    WaitingPointC(SurveyModelC& survey, ODM::DbDatabaseC* job, unsigned long program);

    /** The ids promised to the points that wait in a job, whatever the program: they are not free. */
    static std::vector<StringC> GetIds(const ODM::DbDatabaseC* job);

    /** An earlier survey has left one. */
    bool IsLeft() const { return m_oLeft.has_value(); }
    /** It was measured under an id that another point got since. */
    bool HasLostId() const { return m_bIdLost; }
    const StringC& GetLeftId() const { return m_oLeft->id; }
    /** Puts it into the survey model, where it waits on. When it has lost its id it takes the one shown. */
    void Show();

    /** The one in the survey model waits; what is entered later belongs to it. */
    void Keep();
    /** It is stored, or not wanted. */
    void Forget();

private:
    struct ValueT {
        ODM::DbVariantC::ValueTypeT type = ODM::DbVariantC::VT_None;
        StringC text;

        template <class Visitor>
        void visit(Visitor& visitor)
        {
            visitor(type, text);
        }
    };
    struct CodeT {
        /** Its unique string; empty for a typed code that the job does not have yet. */
        StringC code;
        StringC text;
        FWK::EnteredCodeC::KindT kind = ODM::DbCodeDescriptorC::IUK_None;
        std::vector<ValueT> values;
        /** For linework. */
        bool isNewString = false;

        template <class Visitor>
        void visit(Visitor& visitor)
        {
            visitor(code, text, kind, values, isNewString);
        }
    };
    struct RecordT {
        std::string job;
        unsigned long program = 0;
        StringC id;
        /** The job had no point of this id when the user chose it. */
        bool isNew = false;
        CPI::eIdTemplateMode idMode = CPI::ID_TEMPLATE_RUNNING;
        SDI::PositionC position;
        SDI::GPSMeasDataC data;
        SDI::GPSAntHeightC antenna;
        unsigned long epochs = 0;
        double occupied = 0;
        double pressure = 0, humidity = 0, dry = 0, wet = 0;
        std::vector<StringC> notes;
        std::vector<unsigned long> noteControls;
        CodeT code;
        StringC quickCode;
        unsigned short linework = 0;

        template <class Visitor>
        void visit(Visitor& visitor)
        {
            visitor(job, program, id, isNew, idMode, position, data, antenna, epochs, occupied, pressure,
                    humidity, dry, wet, notes, noteControls, code, quickCode, linework);
        }
    };
    /** Of all jobs and programs. */
    struct RecordsT {
        std::vector<RecordT> points;

        template <class Visitor>
        void visit(Visitor& visitor)
        {
            visitor(points);
        }
    };

    static RecordsT load();
    static void store(const RecordsT& records);
    /** Those of other jobs and programs. */
    RecordsT others() const;
    void compareWith(const ODM::DbDatabaseC* job);
    RecordT entered() const;
    CodeT enteredCode() const;
    void show(const CodeT& code) const;
    void write();
    void OnEntry(unsigned short, unsigned long);

    SurveyModelC& m_oSurvey;
    FWK::JobHelperC m_oJob;
    std::string m_sJob;
    unsigned long m_ulProgram;
    std::optional<RecordT> m_oLeft;
    bool m_bIdLost = false;
    /** Of the one that waits. */
    StringC m_sId;
    bool m_bIsNew = false;
    bool m_bWaits = false;
    bool m_bEntryPending = false;
    OBS::ObserverListC m_oObservers;
};

}  // namespace GPM
