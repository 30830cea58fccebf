#pragma once

#include "OBS_Observer.h"

namespace FWK {

/**
 * What the inputs for codes, the attribute lines and the code store say to one another over the code-changed
 * subject of their survey model, always at once (NotifySync). Who is asked writes the answer through the
 * pointer; without an answer it stays as it is. Values are a std::vector<ODM::DbVariantC>, one for each
 * attribute of the code in its order.
 */
enum CodeEventT : unsigned short {
    /** ODM::DbCodeDescriptorC*, null for none: the code has changed to this one. */
    CE_CodeChanged = 0,
    /** Values*: who holds one writes it. */
    CE_CollectValues = 1,
    /** Values*: the lines show them, the inputs keep them. */
    CE_ShowValues = 2,
    /** ODM::DbCodeDescriptorC**: which code is entered? Typed codes are created for the first question only.
     */
    CE_AskCodeToStore = 3,
    CE_AskCode = 4,
    /** 1: counts as a change by the user. */
    CE_ShowDefaults = 5,
    CE_ShowLastUsed = 6,
    CE_CodeStored = 7,
    /** ODM::DbCodeDescriptorC*, null for none: the inputs select it. */
    CE_SelectCode = 8,
    /** bool*: set when the user has changed code or values. */
    CE_AskChangedByUser = 9,
    /** std::vector<unsigned long>*: who holds a value sets its word; then it is not filled in by others. */
    CE_AskLocks = 10,
    /** The typed code is new: the lines offer attributes to name. */
    CE_FreeAttributes = 11,
    /** ODM::DbDatabaseC*: the inputs take the code that the point, line or area has there; null: in the job.
     */
    CE_RefreshFromJob = 12,
    /** ODM::DbCodeDescriptorC*: the lines for style and colour show those of this code. */
    CE_ShowStyle = 13,
    /** The typed text now means a code of the kind that the survey model has. */
    CE_KindChosen = 14,
    CE_DropValues = 15
};

/** For controls without a survey model. */
OBS::SubjectC* GetStaticCodeChangedSubject();

}  // namespace FWK
