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
    /** One rate serves standing and moving. */
    bool StoreConfigData();

    CCF::RawDataLogConfigC m_oSettings;

private:
    bool m_bTandem;
};

class ConfLogControllerC : public ConfigModelPageC<ConfLogModelC> {
public:
    explicit ConfLogControllerC(bool tandem = false);

    /** Without corrections and without raw data a position cannot be improved later: asks. */
    bool Accept() override;
};

}  // namespace FWK
