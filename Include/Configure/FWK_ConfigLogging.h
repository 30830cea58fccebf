#pragma once

#include "Settings/FWK_ConfigController.h"

#include "CCF_Items.h"

namespace FWK {

/** Whether and how often the receiver logs raw data. */
class ConfLogModelC : public ConfigModelC {
public:
    /** Tandem: of the GNSS antenna on a total station. */
    explicit ConfLogModelC(bool tandem = false) : m_bTandem(tandem) {}

    bool IsTandem() const { return m_bTandem; }

    bool LoadConfigData();
    /** Stores the same rate for standing and moving. */
    bool StoreConfigData();

    CCF::RawDataLogConfigC m_oSettings;

private:
    bool m_bTandem;
};

class ConfLogControllerC : public ConfigModelPageC<ConfLogModelC> {
public:
    explicit ConfLogControllerC(bool tandem = false);

    /** Asks the user who has chosen neither corrections nor raw data: positions cannot be improved later
     * then. */
    bool Accept() override;
};

}  // namespace FWK
