#pragma once

#include "Jobs/FWK_LineworkFlag.h"
#include "PointEntry/FWK_SurveyModel.h"
#include "Points/FWK_FeatureListIterator.h"

namespace FWK {

class CodesStoreC;

/**
 * Finds the lines or areas to which a point belongs by its code: those with the same code and the same value
 * of the attribute that tells strings apart. When there are none, one is made.
 */
class LineAreaSelectionC {
public:
    /** The last one is to be opened again anyway; null for none. */
    LineAreaSelectionC(SurveyModelC& model, CodesStoreC& codes, const ODM::DbFeatureRefC& toOpen);

    /** Also gives the code its owner. False when the user gives no id for a new line or area. */
    bool Select(const ODM::DbTechnicalPointRefC& point, double time);
    /** What was selected is open then, and nothing else. */
    void Open() const;

    /** Several lines or areas have the code already. */
    bool IsCodeToStore() const { return m_bStoreCode; }
    bool IsCodeOfOldFeature() const { return m_bOldFeature; }
    /** The code decides, not the linework value of the model. */
    bool IsDecided() const { return m_bDecided; }
    /** For the model; none leaves its value. */
    LineworkFlagT GetNextLinework() const { return m_eNext; }
    /** It goes on with the next point, and with it its values: defaults would take their place in the job. */
    bool IsCodeOfFeature() const { return m_eNext == LWF_Continue && !m_bStrings; }
    /** After the store of a code: the next point belongs to the same string. */
    void KeepString() const;
    /** The attributes show their defaults again, as after the store of a code. */
    void KeepDefaults() const;

private:
    bool selectForFeatureCode(bool changed);
    bool selectForPointCode(bool changed);
    bool create();
    void attach(const ODM::DbFeatureRefC& feature, bool old);

    std::vector<ODM::DbFeatureRefC> findCoded() const;
    /** For a code of points: by the id, when ids are made of it, else by the last point. */
    std::vector<ODM::DbFeatureRefC> findStrung() const;
    bool hasValue(const ODM::DbCodeInstanceSetC* codes) const;

    SurveyModelC& m_oModel;
    CodesStoreC& m_oCodes;
    ODM::DbFeatureRefC m_oToOpen;
    double m_dTime = 0;

    ODM::DbCodeDescriptorC* m_poCode = nullptr;
    /** Number of the attribute that tells strings apart; 0 for none. */
    unsigned short m_unAttribute = 0;
    ODM::DbVariantC m_oValue;
    DMFeatureTypeT m_eType = DMF_Lines;

    bool m_bStoreCode = true;
    bool m_bOldFeature = false;
    bool m_bDecided = false;
    /** A code of points that strings lines or areas. */
    bool m_bStrings = false;
    bool m_bCreated = false;
    LineworkFlagT m_eNext = LWF_None;
    std::vector<ODM::DbFeatureRefC> m_vSelected;
};

}  // namespace FWK
