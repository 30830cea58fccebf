#pragma once

#include "Settings/FWK_ConfigController.h"
#include "Settings/FWK_ConfigGpsQualityControl.h"

#include "CCF_Items.h"

namespace FWK {

/** How good a point must be to be stored without a question, and which positions the receiver computes at
 * all. */
class QualityControlModelC : public ConfigModelC {
public:
    bool LoadConfigData();
    bool StoreConfigData();
    /** A reference station stores no points whose quality could be checked. */
    bool ChecksQuality() const { return m_bChecksQuality; }

    ConfigGpsQualityControlC m_oQuality;
    CCF::PositionConfigC m_oSettings;

private:
    bool m_bChecksQuality = true;
};

class QualityControlControllerC : public ConfigModelPageC<QualityControlModelC> {
public:
    QualityControlControllerC();

protected:
    void SetFixedDefaults() override;
};

}  // namespace FWK
