#pragma once

#include "Coding/FWK_CodeToStore.h"
#include "PointEntry/FWK_SurveyModel.h"

namespace FWK {

/**
 * Stores codes for add-on applications, over the functions of FWK_CodeToStore.h. The owner and the time are
 * attached first, then the code of the inputs is stored, all of it or nothing.
 */
class CodesStoreC : public GUI::ModelHandlerC {
public:
    using ValuesT = EnteredCodeC::ValuesT;
    /** What attributes without a value take. */
    enum StoreTypeT { ST_Default = 0, ST_LastUsed = 1 };

    /** With askInputs the inputs are those of the survey model, without a model those that have none either.
     */
    explicit CodesStoreC(ODM::DbDatabaseC* database = nullptr, SurveyModelC* model = nullptr,
                         bool askInputs = true);

    static bool IsStoreCodeActive() { return IsCodeQuestionOpen(); }

    // For the next code

    void AttachToPoint(const ODM::DbTechnicalPointRefC& point) { m_oPoint = point; }
    void AttachToFeature(const ODM::DbFeatureRefC& feature, bool) { m_oFeature = feature; }
    /** Its code is replaced; without it a new free code is made. */
    void AttachToFreeCode(const ODM::DbFreeCodeRefC& freeCode) { m_oFreeCode = freeCode; }
    /** Time of the next code alone; 0 is now. */
    void SetDateTimeForStore(double time) { m_dTime = time; }
    double GetDateTimeForStore() const { return m_dTime; }

    // How it works

    void SetSubject(EnteredCodeC* inputs) { m_poEntered = inputs; }
    void SetStoreType(StoreTypeT type) { m_eStoreType = type; }
    /** Without it the user is only asked for mandatory values that are missing. */
    void EnableAlwaysPrompt(bool always) { m_bAlwaysPrompt = always; }

    // Storing. False when the user cancelled, and after an error of which they were told: nothing has changed
    // then.

    /** Before a point of the survey model is stored: when it has another code or other values, the user
     * chooses. noCode tells that there is none to store. */
    bool CheckForMismatch(bool* noCode = nullptr);
    /** Before the transaction of a point: asks for what would be asked in Store. */
    bool DefineOpenAttributesForStore(bool = false);
    /**
     * Without a code, that of the inputs; when they have none either, a line or area loses its code if the
     * attributes are defined already, unless one of the questions above came before. Points keep theirs. The
     * code gets the attributes of the model, unless they are; with defineOnly that is all. Afterwards the
     * inputs may show the defaults again.
     */
    bool Store(ODM::DbCodeDescriptorC* code, CodeModelC* model, bool defineOnly, bool newAttributesDefined,
               bool resetToDefaults);
    /** A code chosen by its quick code, with its usual values. */
    bool StoreQuickCode(const ODM::DbCodeDescriptorRefC& code, double time);

    // True also when there was no code.
    bool DeleteCodeInstanceOnTechPoint() const;
    bool DeleteCodeInstanceOnFeature() const;
    bool DeleteCodeInstanceOnFreeCode() const;

    /** The free code that was stored last. */
    const ODM::DbFreeCodeRefC& GetFreeCodeRef() const { return m_oStoredFreeCode; }
    /** How the user left the last question: 1 when there was none. */
    long GetDialogExitCode() const { return m_lExitCode; }

    // The inputs

    /** Both 0 when nothing is entered. */
    void GetCodeDescriptor(EnteredCodeC::KindT& kind, ODM::DbCodeDescriptorC*& code) const;
    /** Stays as it is without such an attribute. */
    void GetAttributeValue(ODM::DbVariantC& value, unsigned short index) const;
    void NotifyDefault(bool = false) const;
    void NotifyLastUsed() const;
    void NotifyLoadData() const;

    // The values

    ValuesT& GetValues() { return m_vValues; }
    /** Those of a stored code. */
    void InitVector(const ODM::DbCodeInstanceRefC& instance);
    /** Takes them from the inputs now, for all codes that are stored later. */
    void FillVector(const ODM::DbCodeDescriptorC* code, CodeModelC* model);
    void Copy(ValuesT* values) const;

private:
    SurveyModelC* survey() const { return static_cast<SurveyModelC*>(GetModel()); }
    /** Notes how the user left the question. */
    bool note(bool accepted);
    /** The user is asked once, until another code is entered. */
    bool take(EnteredCodeC& entered);
    bool write(CodeToStoreT code);

    ODM::DbDatabaseC* m_poDatabase;
    EnteredCodeC* m_poEntered = nullptr;
    EnteredCodeC m_oOwnEntry;
    StoreTypeT m_eStoreType;
    bool m_bAlwaysPrompt = true;

    ODM::DbTechnicalPointRefC m_oPoint;
    ODM::DbFeatureRefC m_oFeature;
    ODM::DbFreeCodeRefC m_oFreeCode;
    double m_dTime = 0;

    /** The user was asked about it; it is not stored yet. */
    std::optional<CodeToStoreT> m_oTaken;
    /** The code about which the user was asked; null for none. */
    ODM::DbCodeDescriptorRefC m_oAsked;
    ValuesT m_vValues;
    ODM::DbFreeCodeRefC m_oStoredFreeCode;
    long m_lExitCode = EC_KEY_CONT;
};

}  // namespace FWK
