#pragma once

#include "Coding/FWK_CodeModels.h"
#include "PointEntry/FWK_SurveyModel.h"

#include "ODM/Features.h"

namespace FWK {

class ConfigCodingModelC;

/**
 * Writes a code with the values of its attributes: onto a point, line or area, or as a free code. What the
 * user entered lies in the inputs of the page; the store asks them over the code-changed subject. It may ask
 * the user for mandatory values. An owner has one code; storing another one replaces it, all of it or
 * nothing.
 */
class CodesStoreC : public GUI::ModelHandlerC {
public:
    using ValuesT = std::vector<ODM::DbVariantC>;
    /** What attributes without a value take. */
    enum StoreTypeT { ST_Default = 0, ST_LastUsed = 1 };

    /** With askInputs the inputs are those of the survey model, without a model those that have none either.
     */
    explicit CodesStoreC(ODM::DbDatabaseC* database = nullptr, SurveyModelC* model = nullptr,
                         bool askInputs = true);

    /** A store works, perhaps with a question on the screen: a second one must wait. */
    static bool IsStoreCodeActive() { return s_bActive; }

    /** The code that the model's point, line or area has in the job; null when it has none. */
    static ODM::DbCodeInstanceRefC FindCode(const SurveyModelC& model,
                                            ODM::DbCodeDescriptorC::IntendedUseKindT kind,
                                            const ODM::DbDatabaseC* job);

    // For the next code

    void AttachToPoint(const ODM::DbTechnicalPointRefC& point) { m_oPoint = point; }
    void AttachToFeature(const ODM::DbFeatureRefC& feature, bool isLine)
    {
        m_oFeature = feature, m_bIsLine = isLine;
    }
    /** Its code is replaced; without it a new free code is made. */
    void AttachToFreeCode(const ODM::DbFreeCodeRefC& freeCode) { m_oFreeCode = freeCode; }
    /** Time of the next code alone; 0 is now. */
    void SetDateTimeForStore(double time) { m_dTime = time; }
    double GetDateTimeForStore() const { return m_dTime; }

    // How it works

    void SetSubject(OBS::SubjectC* subject) { m_poSubject = subject; }
    void SetStoreType(StoreTypeT type) { m_eStoreType = type; }
    /** Without it the user is only asked for mandatory values that are missing. */
    void EnableAlwaysPrompt(bool always) { m_bAlwaysPrompt = always; }

    // Storing. False when the user cancelled, and after an error of which he was told: nothing has changed
    // then.

    /**
     * Before a point of the survey model is stored: when it has another code or other values, the user
     * chooses. noCode tells that there is none to store.
     */
    bool CheckForMismatch(bool* noCode = nullptr);
    /** Before the transaction of a point: asks for what would be asked in Store. */
    bool DefineOpenAttributesForStore(bool skipMandatory);
    /**
     * Without a code, that of the inputs; when they have none either, nothing is stored. The code gets the
     * attributes of the model, unless they are defined already; with defineOnly that is all. Afterwards the
     * inputs may show the defaults again.
     */
    bool Store(ODM::DbCodeDescriptorC* code, CodeModelC* model, bool defineOnly, bool newAttributesDefined,
               bool resetToDefaults);
    /** A code chosen by its quick code, with its usual values. */
    bool StoreQuickCode(const ODM::DbCodeDescriptorRefC& code, double time);

    // True also when there was no code.
    bool DeleteCodeInstanceOnTechPoint();
    bool DeleteCodeInstanceOnFeature();
    bool DeleteCodeInstanceOnFreeCode();

    /** The free code that was stored last. */
    const ODM::DbFreeCodeRefC& GetFreeCodeRef() const { return m_oStoredFreeCode; }
    /** How the user left the last question: 1 when there was none. */
    long GetDialogExitCode() const { return m_lExitCode; }

    // The inputs

    /** Both 0 when nothing is entered. */
    void GetCodeDescriptor(ODM::DbCodeDescriptorC::IntendedUseKindT& kind,
                           ODM::DbCodeDescriptorC*& code) const;
    /** Stays as it is without such an attribute. */
    void GetAttributeValue(ODM::DbVariantC& value, unsigned short index) const;
    void NotifyDefault(bool asUser) const;
    void NotifyLastUsed() const;
    void NotifyLoadData() const;
    /** The lines for free codes show the one that was stored by quick coding. */
    void RefreshFreeCodeCtrls();

    // The values

    ValuesT& GetValues() { return m_vValues; }
    /** Those of a stored code. */
    void InitVector(const ODM::DbCodeInstanceRefC& instance);
    /** Takes them from the inputs now, for a code that is stored later. */
    void FillVector(const ODM::DbCodeDescriptorC* code, CodeModelC* model);
    void Copy(ValuesT* values) const;

private:
    SurveyModelC* survey() const { return static_cast<SurveyModelC*>(GetModel()); }
    void tellInputs(unsigned short event, const void* data) const;
    ODM::DbCodeDescriptorC* askInputs(unsigned short question) const;

    /** Empty for each attribute of the code, then what was entered. */
    void collectValues(const ODM::DbCodeDescriptorC& code, bool fromInputs);
    void takeNewValues(CodeModelC* model, bool defined);
    /** Fills in what was not entered; false when the user does not give a mandatory value. */
    bool completeValues(ODM::DbCodeDescriptorC& code);
    bool isPromptDue(const ConfigCodingModelC& settings) const;

    bool hasOwner(const ODM::DbCodeDescriptorC& code) const;
    bool forgetCode(bool replace);
    /** All of it in the transaction of the caller. */
    ODM::DbCodeInstanceC* write(ODM::DbCodeDescriptorC& code, double time);
    void rememberCode(const ODM::DbCodeDescriptorC* code) const;
    void showStored(const ODM::DbCodeDescriptorC& code, bool resetToDefaults) const;

    static inline bool s_bActive = false;
    class ActiveC;

    ODM::DbDatabaseC* m_poDatabase;
    OBS::SubjectC* m_poSubject = nullptr;
    StoreTypeT m_eStoreType;
    bool m_bAlwaysPrompt = true;

    ODM::DbTechnicalPointRefC m_oPoint;
    ODM::DbFeatureRefC m_oFeature;
    bool m_bIsLine = false;
    ODM::DbFreeCodeRefC m_oFreeCode;
    double m_dTime = 0;

    ValuesT m_vValues;
    /** 1: stands as it was entered. */
    std::vector<unsigned long> m_vLocks;
    /** FillVector took the values. */
    bool m_bPrepared = false;
    /** The user keeps the code that the point has. */
    bool m_bOldCodeKept = false;
    /** The user has just been asked for the mandatory values. */
    bool m_bAsked = false;

    ODM::DbFreeCodeRefC m_oStoredFreeCode;
    ODM::DbCodeInstanceRefC m_oQuickFreeCode;
    long m_lExitCode = EC_KEY_CONT;
};

}  // namespace FWK
