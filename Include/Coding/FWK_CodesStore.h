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
    /** The values with which a code begins that does not come from the inputs. */
    enum StoreTypeT { ST_Default = 0, ST_LastUsed = 1 };

    /** With askInputs the code comes from the inputs that show the survey model; without a model, from the
     * inputs that have none either. */
    explicit CodesStoreC(ODM::DbDatabaseC* database = nullptr, SurveyModelC* model = nullptr,
                         bool askInputs = true);

    static bool IsStoreCodeActive() { return IsCodeQuestionOpen(); }

    // For the next code

    void AttachToPoint(const ODM::DbTechnicalPointRefC& point) { m_oPoint = point; }
    void AttachToFeature(const ODM::DbFeatureRefC& feature, bool) { m_oFeature = feature; }
    /** Replaces the code of this free code. Without this call, a new free code is made. */
    void AttachToFreeCode(const ODM::DbFreeCodeRefC& freeCode) { m_oFreeCode = freeCode; }
    /** Time of the next code alone; 0 is now. */
    void SetDateTimeForStore(double time) { m_dTime = time; }
    double GetDateTimeForStore() const { return m_dTime; }

    // How it works

    void SetSubject(EnteredCodeC* inputs) { m_poEntered = inputs; }
    void SetStoreType(StoreTypeT type) { m_eStoreType = type; }
    /** With false, the user is only asked for mandatory values that are missing. */
    void EnableAlwaysPrompt(bool always) { m_bAlwaysPrompt = always; }

    // Storing. False when the user cancelled, and after an error of which they were told: nothing has changed
    // then.

    /** To call before the point of the survey model is stored: when its id has another code already, or other
     * values, the user chooses. noCode tells that there is no code to store. */
    bool CheckForMismatch(bool* noCode = nullptr);
    /** To call before the transaction that stores a point: asks the user what Store would ask in the middle
     * of it. */
    bool DefineOpenAttributesForStore(bool = false);
    /**
     * Stores the code or, for null, that of the inputs, with the attributes that the user has added in the
     * model, unless newAttributesDefined says that the code has them. With defineOnly, only these attributes
     * are stored. When the inputs have no code either, a point keeps its own; a line or area loses it, if
     * newAttributesDefined is set and neither of the functions above was called. With resetToDefaults the
     * inputs show the defaults afterwards, if the coding settings want them.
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
    /** value stays as it is when the code has no such attribute. */
    void GetAttributeValue(ODM::DbVariantC& value, unsigned short index) const;
    void NotifyDefault(bool = false) const;
    void NotifyLastUsed() const;
    void NotifyLoadData() const;

    // The values

    ValuesT& GetValues() { return m_vValues; }
    /** Takes the values of a stored code. */
    void InitVector(const ODM::DbCodeInstanceRefC& instance);
    /** Takes over the code with the values that the inputs have now. From then on this copy is stored,
     * whatever the inputs show. */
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

    /** The code with what the user has answered about it; it is not stored yet. */
    std::optional<CodeToStoreT> m_oTaken;
    /** The code about which the user was asked; null for none. */
    ODM::DbCodeDescriptorRefC m_oAsked;
    ValuesT m_vValues;
    ODM::DbFreeCodeRefC m_oStoredFreeCode;
    long m_lExitCode = EC_KEY_CONT;
};

}  // namespace FWK
