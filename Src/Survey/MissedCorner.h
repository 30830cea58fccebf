#pragma once

#include "Jobs/FWK_LinesAreasManager.h"

#include <utility>
#include <vector>

namespace FWK {

/** East and north in metres. */
using CornersT = std::vector<std::pair<double, double>>;

/** Finds the side of a line or area on which its last corner plainly belongs: who has missed a corner, and
 * measures it later, gets a line that runs back there from its end. Answers the place of the corner with
 * which the side begins, or -1. Mostly -1: also when the last corner only lies beside another side, as on a
 * narrow wall, or closes the outline. uncertain: how many metres the last corner may lie off. */
int SideMissing(const CornersT& corners, bool isArea, double uncertain);

/** The ids of the two points between which the stored one plainly belongs, though it is the last corner of
 * the open line or area; mostly empty. Needs a transaction. */
std::pair<StringC, StringC> MissedSide(const ODM::DbTechnicalPointRefC& stored);

}  // namespace FWK
