#pragma once

#include "Jobs/FWK_AppSystemInfo.h"
#include "Points/FWK_FeatureListIterator.h"

namespace FWK {

/** The next id of the templates, empty when there is none. Some templates make it of a code and a text. */
StringC NextFeatureId(DMFeatureTypeT type, const StringC& code = {}, const StringC& text = {});

/** The same; when it is taken or there is none, the user gives another one. Empty when they do not. */
StringC ChooseFeatureId(DMFeatureTypeT type, const StringC& code = {}, const StringC& text = {});

/** Without points, in the measurement job; needs a transaction. */
ODM::DbFeatureRefC CreateFeature(DMFeatureTypeT type, const StringC& id, double time,
                                 const SDI::DisplayAttributesC& style);

/** The first point with a code, as lines and areas without one are coded by their points. */
ODM::DbTechnicalPointRefC CodedPointOf(const ODM::DbFeatureC& feature);

/** What happened to lines and areas, or to this one, with its name and code. While a point is stored it
 * stands before what its page tells of the point, which would cover it. */
void TellOfFeatures(unsigned short messageTok, const ODM::DbFeatureRefC& feature = {});
/** It is the only line or area open then; the message line tells so. */
void OpenAlone(const ODM::DbFeatureRefC& feature, DMFeatureTypeT type, unsigned short messageTok);

void CloseAll();

/** Of the code that the user has entered; that of a plain line when it is not one for lines or areas. */
SDI::DisplayAttributesC StyleOf(const ODM::DbCodeDescriptorC* code, DMFeatureTypeT type);

}  // namespace FWK
