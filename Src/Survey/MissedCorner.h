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

/** How many metres the open line or area runs on to the stored point, when that is much more than between any
 * two corners before it; else 0. Whoever begins the next ditch with the same code believes that it is a line
 * of its own. Needs a transaction. */
double JumpTo(const ODM::DbTechnicalPointRefC& stored);

}  // namespace FWK
