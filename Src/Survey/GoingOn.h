#pragma once

#include "PointEntry/FWK_SurveyModel.h"
#include "Survey/FWK_AutoLogOffset.h"

#include <functional>
#include <map>

namespace FWK {

class AutoLogEngineC;

/** Whether the total station has moved since the last point without a setup: its next points lie in another
 * system. */
bool HasMoved(const ODM::DbDatabaseC* job);
/** A survey that is opened again goes on with the code of the last point. After a start, and when the job
 * comes back into use, the user is asked first: whoever checks a known point then must not make it a corner
 * of the line that was open before. With LATER he goes on without a code, and that of the line asks
 * when it comes back. What was open for his next point comes first, if he had opened any of it by hand.
 * From the next station of a total station only the code goes on, and begins another line. He is asked also
 * when he has just taken back that the total station was moved: wasMoved is what HasMoved had answered
 * before. The survey has ended when it is expired, perhaps during the question. Answers what the message line
 * has to tell; mostly empty. */
StringC GoOn(EnteredCodeC& entered, ODM::DbDatabaseC* job, const std::weak_ptr<void>& survey, bool wasMoved);
/** Called when the survey is left: a code that was chosen since the last point comes back with it. So does
 * any code when the total station was carried on meanwhile. */
void NoteChosen(const EnteredCodeC& entered, ODM::DbDatabaseC* job);

/** Called for each point that is stored: whether no code was chosen since the user has said LATER. He may
 * believe that his points go on with the line all the same. */
bool IsCodeAwaited(const EnteredCodeC& entered);

// The auto points have a line or area of their own. After a start, and when the job comes back into use, it
// is closed, but goes on in the same way.

/** The page of the auto points is shown without a code: it takes that of their line or area, unless that was
 * ended. */
void ShowLogged(EnteredCodeC& entered, const ODM::DbDatabaseC* job);
/** Called when the user stops the auto points: whoever begins again at the same place goes on with their line
 * or area, however far its last corner is. */
void NoteStopped();
/** Begins to log with start, which the key STOP ends with stop, and asks whether a closed line or area goes
 * on, while its code is on the page. So it does with an open one that the code has begun, when the user has
 * gone far from its last corner: he may have come to the next field. Until the user answers, the points draw
 * a new one: who walks off without a look loses none. Only where the code lacks required values, which the
 * line may have, the question comes first. He is also asked about a line or area that the last auto points
 * joined without its code, as he had opened it by hand: it gets the points of the time before his answer,
 * too, and his next measured point, unless that has a code (measured) with linework on. The page has ended
 * when it is expired, perhaps during the question. */
void GoOnLogging(const AutoLogEngineC& engine, const EnteredCodeC& measured, const ODM::DbDatabaseC* job,
                 const std::function<bool()>& start, const std::function<void()>& stop,
                 const std::weak_ptr<void>& page);

/** The last offset point of each kind. */
using MissedOffsetsT = std::map<AutoLogOffsetModelC::OffsetTypeT, ODM::DbTechnicalPointRefC>;
/** After a start the offsets are off. Whoever drives on may miss their points only on the map. Answers which
 * ones the last auto points had. Nobody who has set up an offset since, on or off, misses any. */
MissedOffsetsT MissedOffsets(const ODM::DbDatabaseC* job);
/** Called once logging has begun: asks whether offset points go on, too, with their code and their lines.
 * With YES also the auto points that were logged before the answer get theirs. The key STOP ends the logging
 * with stop meanwhile. The page has ended when it is expired, perhaps during the question. */
void GoOnWithOffsets(const AutoLogEngineC& engine, const MissedOffsetsT& missed, const ODM::DbDatabaseC* job,
                     const std::function<void()>& stop, const std::weak_ptr<void>& page);

}  // namespace FWK
