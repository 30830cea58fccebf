#pragma once

#include "Settings/FWK_ConfigCoding.h"

namespace FWK {

/** Coding and linework as the active configuration set has them. */
inline ConfigCodingModelC CodingSettings()
{
    ConfigCodingModelC settings;
    settings.LoadData();
    return settings;
}

}  // namespace FWK
