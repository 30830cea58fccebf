/*
 * Gives each edition the property numbers it starts with.
 */
#pragma once

#include "CPI_Properties.h"
#include "SIM_Instrument.h"

#include <set>

namespace SIM {

using PropertiesT = std::set<int>;

PropertiesT propertiesOf(EditionT edition);

}  // namespace SIM
