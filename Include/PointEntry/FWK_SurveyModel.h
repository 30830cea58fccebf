#pragma once

#include "PointEntry/FWK_EnteredCode.h"
#include "PointEntry/FWK_PointIdModel.h"

#include "GUI_FunctionKey.h"
#include "ODM/Codes.h"
#include "ODM/Points.h"
#include "SDI_Measurement.h"
#include "SDI_Position.h"

#include <array>

namespace FWK {

class FreeCodeCtrlHandlerC;

/**
 * The point that is being measured and the state of the pages around it. The lines of a page (MeasCtrlBaseC)
 * show and change parts of it; PointStoreC in Src/Points stores the point with its code and notes. Each part
 * has a subject that tells of its changes, with NC_ON_VALUE_CHANGED where nothing else is said.
 *
 * A model made from another one shares its values, so that the pages of several sensors have one point id,
 * one code and one set of notes. Position, measurement data and antenna usage belong to each model alone.
 */
class SurveyModelC : public PointIdModelC {
public:
    using IntendedUseKindT = ODM::DbCodeDescriptorC::IntendedUseKindT;

    SurveyModelC();
    explicit SurveyModelC(const SurveyModelC* other);
    ~SurveyModelC() override;

    // Position and measurement

    const SDI::PositionC& GetPosition() const { return m_oPosition; }
    void SetPosition(const SDI::PositionC& position);
    OBS::SubjectC* GetPositionSubject() { return &m_oPositionSubject; }

    const SDI::GPSMeasDataC& GetMeasData() const { return m_oMeasData; }
    void SetMeasData(const SDI::GPSMeasDataC& data);
    OBS::SubjectC* GetMeasDataSubject() { return &m_oMeasDataSubject; }

    /** The next point is being measured, or waits to be stored. */
    virtual bool HasMeasurement() const { return false; }

    /** How a GNSS antenna serves the survey. */
    enum HaloUsageT { HU_Receiver = 1, HU_OnTotalStation = 2 };
    UTL_FIELD(HaloUsageT, HaloUsage, HU_Receiver)

    // The stored point

    const ODM::DbTechnicalPointRefC& GetPointRef() const { return m_spShared->point; }
    void SetPointRef(const ODM::DbTechnicalPointRefC& point);
    OBS::SubjectC* GetPointRefSubject() const { return &m_spShared->pointSubject; }

    /** Null until set, as is the measurement result below. */
    ODM::DbPointResultC* GetPointResult() const { return Ptr(m_spShared->pointResult); }
    void SetPointResult(const ODM::DbPointResultC& result);
    void ClearPointResult();
    OBS::SubjectC* GetPointResultSubject() const { return &m_spShared->pointResultSubject; }

    ODM::DbGenericResultC* GetMeasResult() const { return Ptr(m_spShared->measResult); }
    void SetMeasResult(const ODM::DbGenericResultC& result);
    void ClearMeasResult();
    OBS::SubjectC* GetMeasResultSubject() const { return &m_spShared->measResultSubject; }

    /** When the occupation of the point began, in days; 0 when it is not known. */
    double GetOccupyTimeStamp() const { return m_spShared->occupyTime; }
    void SetOccupyTimeStamp(double time) { m_spShared->occupyTime = time; }

    // Code

    /** The code that all lines of the pages show, and that is stored with the point. */
    EnteredCodeC& GetEnteredCode() const { return m_spShared->code; }
    /** Enters the code that the shown point, line or area has in the job. */
    void RefreshCode(ODM::DbDatabaseC* database);

    // Parts of the entered code

    /** The code's unique string and kind. */
    void SetCodeValue(const StringC& code, IntendedUseKindT kind);
    void GetCodeValue(StringC& code, IntendedUseKindT& kind) const;
    const StringC& GetStandardCodeValue() const { return GetEnteredCode().GetText(); }
    void SetStandardCodeValue(const StringC& code) { GetEnteredCode().Type(code); }
    static constexpr unsigned short NC_ON_STANDARD_CODE_VALUE_CHANGED = EnteredCodeC::NC_CODE_TYPED;
    const ODM::DbCodeDescriptorRefC& GetCodeDescriptorRef() const { return GetEnteredCode().GetCode(); }
    void SetCodeDescriptorRef(const ODM::DbCodeDescriptorRefC& code) { GetEnteredCode().Select(code); }
    IntendedUseKindT GetCodeType() const { return GetEnteredCode().GetKind(); }
    void SetCodeType(IntendedUseKindT kind, bool = true) { GetEnteredCode().SetKind(kind); }
    bool GetCodeChangedSinceLastMeas() const { return GetEnteredCode().GetNewString(); }
    void SetCodeChangedSinceLastMeas(bool changed) { GetEnteredCode().SetNewString(changed); }
    EnteredCodeC* GetCodeChangedSubject() const { return &m_spShared->code; }
    OBS::SubjectC* GetPointCodeSubject() const { return &m_spShared->code; }
    OBS::SubjectC* GetCodeTypeSubject() const { return &m_spShared->code; }

    /** The value that was written last; the data of the notification is the index of the attribute. */
    const ODM::DbVariantC& GetCodeAttributeValue() const { return m_spShared->attributeValue; }
    void SetCodeAttributeValue(const ODM::DbVariantC& value, unsigned short index);
    OBS::SubjectC* GetCodeAttributeSubject() const { return &m_spShared->attributeSubject; }

    /** The code that quick coding has chosen for the next point, or as a free code beside it; null when there
     * is none. */
    ODM::DbCodeDescriptorRefC* GetQuickCodeDescriptorRef() const { return &m_spShared->quickCode; }
    void SetQuickCodeDescriptorRef(const ODM::DbCodeDescriptorRefC& code) { m_spShared->quickCode = code; }

    const StringC& GetFreeCodeValue() const { return m_spShared->freeCode; }
    void SetFreeCodeValue(const StringC& code);
    OBS::SubjectC* GetFreeCodeCtrlSubject() const { return &m_spShared->freeCodeSubject; }
    /** From now on the free-code lines are told of each new free code of the measurement job. */
    void CreateFreeCodeCtrlHandler();
    /** The free code stored last in the measurement job; null when it has none. */
    const ODM::DbCodeInstanceRefC& GetLastFreeCode();

    // Lines and areas

    /** Id of the line or area to which the entered code leads the next point. Empty when there is none, and
     * while points go on with what is open. */
    const StringC& GetLineAreaId() const { return m_spShared->lineAreaId; }
    void SetLineAreaId(const StringC& id) { m_spShared->lineAreaId = id; }
    /** The code was changed in such a way that the next point ends the open lines and areas. */
    bool EndsOpen() const { return m_spShared->endsOpen; }
    void SetEndsOpen(bool ends) { m_spShared->endsOpen = ends; }
    unsigned short GetLineworkValue() const { return m_spShared->linework; }
    void SetLineworkValue(unsigned short value, bool notify);
    /** Asks the linework line for its value, with NC_DO_MODEL_UPDATE. */
    void LineworkModelUpdate();
    OBS::SubjectC* GetLineworkSubject() const { return &m_spShared->lineworkSubject; }

    // Notes of the point

    static constexpr size_t ANNOTATIONS = 4;
    /** A change is notified at once, with 100 + index. */
    static constexpr unsigned short NC_ON_ANNOTATION_CHANGED = 100;
    const StringC& GetAnnotation(size_t index) const { return m_spShared->annotations[index].text; }
    void SetAnnotation(size_t index, const StringC& text);
    enum AnnotationControlT : unsigned long {
        /** A line shows the note. */
        AC_OnPage = 1,
        /** Its text will come from a device, over the ASCII input. */
        AC_Awaited = 2,
        /** The record for seismic surveys takes the place of the text. */
        AC_SeismicRecord = 4,
        /** The text has come from a device. */
        AC_Received = 8
    };
    unsigned long GetAnnotationControl(size_t index) const { return m_spShared->annotations[index].control; }
    void SetAnnotationControl(size_t index, unsigned long control);
    /** The note of the last point. Its changes are not notified. */
    const StringC& GetLastAnnotation(size_t index) const { return m_spShared->annotations[index].last; }
    void SetLastAnnotation(size_t index, const StringC& text) { m_spShared->annotations[index].last = text; }
    OBS::SubjectC* GetAnnotationSubject() const { return &m_spShared->annotationSubject; }

    // How the survey works

    /** How points are occupied and stored. Of two bits that exclude one another, such as SM_EndSurvey and
     * SM_EndSurveyAndOff, SetSurveyModifier keeps the first. */
    enum SurveyModifierT : unsigned long {
        SM_1 = 0x001,
        SM_EndSurvey = 0x002,
        SM_EndSurveyAndOff = 0x004,
        SM_AutoOccupy = 0x008,
        SM_OccupyAtTime = 0x010,
        SM_AutoStop = 0x020,
        SM_AutoStore = 0x040,
        SM_Instantaneous = 0x080,
        SM_NextEpoch = 0x100,
        SM_200 = 0x200,
        /** The phone hangs up when the survey ends. SM_200 is for programs that were written with it. */
        SM_HangUp = SM_200
    };
    unsigned long GetSurveyModifier() const { return m_spShared->modifier; }
    void SetSurveyModifier(unsigned long modifier);

    /** Families of lines that the user cannot use now: they are disabled, passed over by the focus, or
     * hidden. */
    enum AccessRestrictionT : unsigned long {
        AR_AnnotationsDisabled = 1,
        AR_AnnotationsNoFocus = 2,
        AR_CodesDisabled = 4,
        AR_CodesNoFocus = 8,
        AR_AutoPointsHidden = 16,
        AR_FreeCodeDisabled = 32,
        AR_FreeCodeNoFocus = 64
    };
    unsigned long GetAccessRestriction() const { return m_spShared->restriction; }
    /** Notified with 0, even when nothing changed. */
    void ModifyAccessRestriction(unsigned long set, unsigned long clear);
    OBS::SubjectC* GetAccessRestrictionSubject() const { return &m_spShared->restrictionSubject; }

    /** Notified with 0, when it changed. */
    unsigned long GetAutoStoredPointsCount() const { return m_spShared->autoStored; }
    void SetAutoStoredPointsCount(unsigned long count);
    OBS::SubjectC* GetAutoStoredPointsCountSubject() const { return &m_spShared->autoStoredSubject; }

    // Keys with which the survey can be left, and the codes with which it then closes
    const FKDef& GetSurveyExitFunctionKeyOnF4() const { return m_spShared->exitF4.key; }
    long GetSurveyExitCodeF4() const { return m_spShared->exitF4.code; }
    void SetSurveyExitFunctionKeyOnF4(const FKDef& key, long code) { m_spShared->exitF4 = {key, code}; }
    const FKDef& GetSurveyExitFunctionKeyOnF5() const { return m_spShared->exitF5.key; }
    long GetSurveyExitCodeF5() const { return m_spShared->exitF5.code; }
    void SetSurveyExitFunctionKeyOnF5(const FKDef& key, long code) { m_spShared->exitF5 = {key, code}; }

private:
    struct AnnotationT {
        StringC text;
        unsigned long control = 0;
        StringC last;
    };
    struct ExitKeyT {
        FKDef key;
        long code = 0;
    };
    struct SharedT {
        ~SharedT();

        ODM::DbTechnicalPointRefC point;
        std::optional<ODM::DbPointResultC> pointResult;
        std::optional<ODM::DbGenericResultC> measResult;
        double occupyTime = 0;

        EnteredCodeC code;
        ODM::DbVariantC attributeValue;
        ODM::DbCodeDescriptorRefC quickCode;
        StringC freeCode;

        StringC lineAreaId;
        bool endsOpen = false;
        unsigned short linework = 0;
        std::array<AnnotationT, ANNOTATIONS> annotations;
        unsigned long modifier = 0;
        unsigned long restriction = AR_AutoPointsHidden;
        unsigned long autoStored = 0;
        ExitKeyT exitF4;
        ExitKeyT exitF5;

        OBS::SubjectC pointSubject;
        OBS::SubjectC pointResultSubject;
        OBS::SubjectC measResultSubject;
        OBS::SubjectC attributeSubject;
        OBS::SubjectC freeCodeSubject;
        OBS::SubjectC lineworkSubject;
        OBS::SubjectC annotationSubject;
        OBS::SubjectC restrictionSubject;
        OBS::SubjectC autoStoredSubject;
        std::unique_ptr<FreeCodeCtrlHandlerC> freeCodeHandler;
    };

    template <class T>
    static T* Ptr(std::optional<T>& value)
    {
        return value ? &*value : nullptr;
    }

    std::shared_ptr<SharedT> m_spShared;
    SDI::PositionC m_oPosition;
    OBS::SubjectC m_oPositionSubject;
    SDI::GPSMeasDataC m_oMeasData;
    OBS::SubjectC m_oMeasDataSubject;
};

/** A model of its own, for pages that show lines of the survey without a survey. */
using CommonSurveyModelC = SurveyModelC;

}  // namespace FWK
