#pragma once

#include "Jobs/FWK_AppSystemInfo.h"
#include "Points/FWK_FeatureListIterator.h"

#include <functional>

namespace PRF {
struct DrawnByPointsT;
}

namespace FWK {

/** The next id that the id template makes for a line or area; empty when it cannot make one. Some templates
 * make the id of a code and a text, its string. */
StringC NextFeatureId(DMFeatureTypeT type, const StringC& code = {}, const StringC& text = {});

/** As NextFeatureId, but when the id is taken or there is none the user is asked for another one. Empty when
 * the user gives none. */
StringC ChooseFeatureId(DMFeatureTypeT type, const StringC& code = {}, const StringC& text = {});

/** Makes a line or area without points in the measurement job. Needs a transaction. */
ODM::DbFeatureRefC CreateFeature(DMFeatureTypeT type, const StringC& id, double time,
                                 const SDI::DisplayAttributesC& style);

/** The first point of the line or area that has a code; null when none has. */
ODM::DbTechnicalPointRefC CodedPointOf(const ODM::DbFeatureC& feature);

/** The code of the line or area, or that with which its points have drawn it. */
ODM::DbCodeInstanceRefC DrawnAs(const ODM::DbFeatureRefC& feature);
/** Answers the code with which the points of a line or area have drawn it, in any job. For many of them:
 * where they meet is found out once. */
std::function<PRF::DrawnByPointsT(const ODM::DbFeatureC&)> CodesByPoints(const ODM::DbDatabaseC* job);
/** For before the point gets another code. Answers afterwards which line or area through the point is drawn
 * as another code now, such as "Area0001 is now Gate."; empty when all are drawn as before. */
std::function<StringC()> NamesBefore(const ODM::DbTechnicalPointRefC& point, const ODM::DbDatabaseC* job);
/** The same for before the line or area gets other corners. Without any that names it, it has lost its code.
 */
std::function<StringC()> NameBefore(const ODM::DbFeatureRefC& feature, const ODM::DbDatabaseC* job);
/** What the user chooses to go on with a line or area that is drawn as this code: the code, with its string
 * where strings tell lines apart, such as KERB 2. */
StringC CodeToGoOn(const ODM::DbCodeInstanceC& code);

/** The text, which begins with the id of the line or area and its code, such as Line0001 (KERB). */
StringC TextAbout(const ODM::DbFeatureRefC& feature, unsigned short textTok, const StringC& value = {});
/** Tells the user what happened to lines and areas, or to the one given, with its id and code. While a point
 * is stored, the text is put before what the page says of the point, which would cover it. */
void TellOfFeatures(unsigned short messageTok, const ODM::DbFeatureRefC& feature = {});
/** The same in other words; brief takes the place of the text where both would be cut. */
void TellOfFeatures(const StringC& text, const StringC& brief);
/** Opens the line or area, and closes others as LinesAreasManagerC::CloseOwn does. The message line tells
 * what was opened. */
void OpenAlone(const ODM::DbFeatureRefC& feature, DMFeatureTypeT type, unsigned short messageTok);

/** Closes the lines and areas that the point being stored would join. */
void CloseAll();

/** Whether the code draws lines or areas of this type. */
bool Draws(const ODM::DbCodeDescriptorC& code, DMFeatureTypeT type);
/** How a new line or area is drawn: in the style of the code, or plainly when the code is null or draws none
 * of this type. */
SDI::DisplayAttributesC StyleOf(const ODM::DbCodeDescriptorC* code, DMFeatureTypeT type);

}  // namespace FWK
