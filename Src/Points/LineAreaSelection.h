#pragma once

#include "Coding/FWK_CodeToStore.h"
#include "Jobs/FWK_LineworkFlag.h"
#include "PointEntry/FWK_SurveyModel.h"
#include "Points/FWK_FeatureListIterator.h"

namespace FWK {

/**
 * Finds the lines or areas to which a point belongs by its code: those with the same code and the same value
 * of the attribute that tells strings apart. When there are none, one is made.
 */
class LineAreaSelectionC {
public:
    LineAreaSelectionC(SurveyModelC& model, const CodeToStoreT& code) : m_oModel(model), m_oCode(code) {}

    /** A line or area that is to be opened again anyway, or null. False when the user gives no id for a new
     * one. */
    bool Select(const ODM::DbFeatureRefC& toOpen, double time);
    /** What was selected is open then, and nothing else. */
    void Open() const;

    /** The line or area that gets the code; null when it is one of points, or when several have it already.
     */
    const ODM::DbFeatureRefC& GetOwner() const { return m_oOwner; }
    bool IsCodeOfPoint() const { return m_bOfPoint; }
    /** The point keeps another code than the entered one: lines and areas go on without it. */
    bool IsApart() const { return m_bApart; }
    /** The code decides, not the linework value of the model. */
    bool IsDecided() const { return m_bDecided; }
    /** For the model; none leaves its value. */
    LineworkFlagT GetNextLinework() const { return m_eNext; }
    /** It goes on with the next point, and with it its values: defaults would take their place in the job. */
    bool IsCodeOfFeature() const { return m_eNext == LWF_Continue && !m_bOfPoint; }

private:
    bool selectForFeatureCode(bool changed);
    bool selectForPointCode(bool changed);
    bool create();

    std::vector<ODM::DbFeatureRefC> findCoded() const;
    /** For a code of points: by the id, when ids are made of it, else by the last point. */
    std::vector<ODM::DbFeatureRefC> findStrung() const;
    bool isOfString(const ODM::DbCodeInstanceRefC& code) const;

    SurveyModelC& m_oModel;
    const CodeToStoreT& m_oCode;
    ODM::DbFeatureRefC m_oToOpen;
    double m_dTime = 0;

    ODM::DbCodeDescriptorC* m_poCode = nullptr;
    /** Number of the attribute that tells strings apart; 0 for none. */
    unsigned short m_unAttribute = 0;
    ODM::DbVariantC m_oValue;
    DMFeatureTypeT m_eType = DMF_Lines;

    ODM::DbFeatureRefC m_oOwner;
    bool m_bOfPoint = false;
    bool m_bApart = false;
    bool m_bDecided = false;
    bool m_bCreated = false;
    LineworkFlagT m_eNext = LWF_None;
    std::vector<ODM::DbFeatureRefC> m_vSelected;
};

}  // namespace FWK
