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
    /** `program` is the number of the command that surveys. */
    WaitingPointC(SurveyModelC& survey, ODM::DbDatabaseC* job, unsigned long program);

    /** The ids promised to the points that wait in a job, whatever the program: they are not free. */
    static std::vector<StringC> GetIds(const ODM::DbDatabaseC* job);
    /** A point of the job was renamed: waiting points that are to join it get its new id. */
    static void FollowPoint(const ODM::DbDatabaseC* job, const StringC& from, const StringC& to);

    /** An earlier survey has left a point that waits. */
    bool IsLeft() const { return m_oLeft.has_value(); }
    /** The waiting point was measured under a new id, which another point has got since. */
    bool HasLostId() const { return m_bIdLost; }
    const StringC& GetLeftId() const { return m_oLeft->point.id.id; }
    /** Puts the waiting point into the survey model, where it goes on waiting. When it has lost its id, it
     * takes the one shown there. */
    void Show();

    /** The point in the survey model waits from now on. What is entered later belongs to it. */
    void Keep();
    /** The point is stored, or the user does not want it. */
    void Forget();

private:
    /**
     * A value of the survey model that waits with the point: how it is taken from the model and shown there
     * again, and the subject that tells when the user changes it. Measured values have no subject.
     */
    template <auto Get, auto Set, auto Subject = nullptr>
    struct PartT {
        void take(const SurveyModelC& survey) { value = (survey.*Get)(); }
        void show(SurveyModelC& survey) const { (survey.*Set)(value); }
        static OBS::SubjectC* subject(SurveyModelC& survey)
        {
            if constexpr (std::is_null_pointer_v<decltype(Subject)>)
                return nullptr;
            else
                return (survey.*Subject)();
        }

        template <class Visitor>
        void visit(Visitor& visitor)
        {
            visitor(value);
        }

        std::decay_t<decltype((std::declval<const SurveyModelC&>().*Get)())> value{};
    };
    struct IdT {
        void take(const SurveyModelC& survey);
        void show(SurveyModelC& survey) const;
        static OBS::SubjectC* subject(SurveyModelC& survey) { return survey.GetPointIdSubject(); }

        StringC id;
        /** The job had no point of this id when it was chosen. */
        bool isNew = false;
        CPI::eIdTemplateMode mode = CPI::ID_TEMPLATE_RUNNING;

        template <class Visitor>
        void visit(Visitor& visitor)
        {
            visitor(id, isNew, mode);
        }
    };
    struct WeatherT {
        void take(const SurveyModelC& survey);
        void show(SurveyModelC& survey) const;
        static OBS::SubjectC* subject(SurveyModelC& survey) { return survey.GetWeatherSubject(); }

        double pressure = 0, humidity = 0, dry = 0, wet = 0;

        template <class Visitor>
        void visit(Visitor& visitor)
        {
            visitor(pressure, humidity, dry, wet);
        }
    };
    struct NotesT {
        void take(const SurveyModelC& survey);
        void show(SurveyModelC& survey) const;
        static OBS::SubjectC* subject(SurveyModelC& survey) { return survey.GetAnnotationSubject(); }

        std::vector<StringC> texts;
        std::vector<unsigned long> controls;

        template <class Visitor>
        void visit(Visitor& visitor)
        {
            visitor(texts, controls);
        }
    };
    struct ValueT {
        /** Added to the type of a value that the user has entered, be it the usual one. */
        static constexpr int ENTERED = 0x100;
        int type = ODM::DbVariantC::VT_None;
        StringC text;

        template <class Visitor>
        void visit(Visitor& visitor)
        {
            visitor(type, text);
        }
    };
    struct CodeT {
        void take(const SurveyModelC& survey);
        void show(SurveyModelC& survey) const;
        static OBS::SubjectC* subject(SurveyModelC& survey) { return survey.GetPointCodeSubject(); }

        /** The unique string of the code; empty for a typed code that the job does not have yet. */
        StringC code;
        StringC text;
        FWK::EnteredCodeC::KindT kind = ODM::DbCodeDescriptorC::IUK_None;
        std::vector<ValueT> values;
        /** For linework: code or string were changed since the last point. */
        bool isNewString = false;
        /** Chosen by quick coding. */
        StringC quickCode;

        template <class Visitor>
        void visit(Visitor& visitor)
        {
            visitor(code, text, kind, values, isNewString, quickCode);
        }
    };
    struct LineworkT {
        void take(const SurveyModelC& survey) { value = survey.GetLineworkValue(); }
        void show(SurveyModelC& survey) const
        {
            survey.SetLineworkValue(value, false);
            // The page must show the value at once: when the code is shown next, the model takes what the
            // page says under Linework.
            survey.GetLineworkSubject()->NotifySync(SurveyModelC::NC_ON_VALUE_CHANGED);
        }
        static OBS::SubjectC* subject(SurveyModelC& survey) { return survey.GetLineworkSubject(); }

        unsigned short value = 0;

        template <class Visitor>
        void visit(Visitor& visitor)
        {
            visitor(value);
        }
    };
    /** All that belongs to the point. A further value has its place here and in visit. */
    struct PointT {
        IdT id;
        PartT<&SurveyModelC::GetPosition, &SurveyModelC::SetPosition> position;
        PartT<&SurveyModelC::GetMeasData, &SurveyModelC::SetMeasData> data;
        PartT<&SurveyModelC::GetStaticAntHeight, &SurveyModelC::SetStaticAntHeight,
              &SurveyModelC::GetStaticAntHeightSubject>
            antenna;
        PartT<&SurveyModelC::GetStaticEpochs, &SurveyModelC::SetStaticEpochs> epochs;
        PartT<&SurveyModelC::GetOccupyTimeStamp, &SurveyModelC::SetOccupyTimeStamp> occupied;
        WeatherT weather;
        NotesT notes;
        CodeT code;
        LineworkT linework;

        template <class Visitor>
        void visit(Visitor& visitor)
        {
            visitor(id, position, data, antenna, epochs, occupied, weather, notes, code, linework);
        }
    };
    struct RecordT {
        std::string job;
        unsigned long program = 0;
        PointT point;

        template <class Visitor>
        void visit(Visitor& visitor)
        {
            visitor(job, program, point);
        }
    };
    /** The waiting points of all jobs and programs. */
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
    /** The waiting points of other jobs and programs. */
    RecordsT others() const;
    void compareWith(const ODM::DbDatabaseC* job);
    void write();
    void OnEntry(unsigned short, unsigned long);

    SurveyModelC& m_oSurvey;
    FWK::JobHelperC m_oJob;
    std::string m_sJob;
    unsigned long m_ulProgram;
    std::optional<RecordT> m_oLeft;
    bool m_bIdLost = false;
    /** The id of the waiting point when m_bIsNew was last found out. */
    StringC m_sId;
    bool m_bIsNew = false;
    bool m_bWaits = false;
    bool m_bEntryPending = false;
    OBS::ObserverListC m_oObservers;
};

}  // namespace GPM
