#pragma once

#include "PointEntry/FWK_SurveyModel.h"

namespace FWK {

/**
 * Whoever measures the trees of a register again takes the id of each with NEAR, or types it. Where he
 * forgets that, the tree gets a new id, and the register has it twice. Tells what lies beside a point with a
 * new id, such as "T104 is 1.807 m away.": a control point within a metre or measured right here, an estimated
 * one within five, and others right behind a known point, or one of which this was told. Else empty: new
 * points lie beside old ones all the time. For the id of a known point it tells of another one that lies much
 * nearer.
 */
StringC WhatLiesBeside(const SurveyModelC& survey);

/** For each survey that begins in the measurement job: behind a control point the ids go on where they were
 * before it, though the user may go on to the next control point. */
void NoteBegun();
/** Behind NoteBegun: whoever goes through a list of known points believes that the page goes on with the next
 * one after a break, too. Tells how he does; mostly empty. */
StringC WhatComesNext();
/** The id of the control point, not measured yet or measured right here, that the point just stored may be.
 * The user was told that it lies beside, or the page had proposed it (missed, or empty). Mostly empty. */
StringC WhatItMayBe(const StringC& missed, const ODM::DbTechnicalPointRefC& stored);
/** For a point just stored with a new id beside a known one, whose id the page had proposed or was told: how
 * the user gets the id of the known one behind that. missed: what the page had proposed, or empty. Mostly
 * empty. */
StringC WhatComesBehind(const StringC& missed, const ODM::DbTechnicalPointRefC& stored);
/** For each point that a survey has stored, with the id proposed for the next one. */
void NoteStored(const StringC& id, const StringC& next);

}  // namespace FWK
