#pragma once

#include "Coding/FWK_CodeModels.h"
#include "PointEntry/FWK_EnteredCode.h"

#include "ODM/Features.h"
#include "ODM/Points.h"

namespace FWK {

/**
 * A code on its way from a page to the job. A code belongs to the id of a point, to a line or area, or to a
 * free code; each has one. A page of its owner stores what it shows, also that there is none. Who comes to an
 * owner that is there already, as another measurement of a point does, leaves it its code when they have
 * none.
 */
struct CodeToStoreT {
    /** What happens to the code that the owner has. */
    enum FateT { CF_Keep, CF_Replace, CF_Remove };

    ODM::DbCodeDescriptorRefC code;
    /** One for each attribute, in their order. */
    EnteredCodeC::ValuesT values;
    FateT fate = CF_Keep;
    /** Picked by quick coding. */
    bool isQuick = false;
};

// Before the transaction of a store. Nothing has changed when the user quits a question.

/** One is on the screen: nobody else may store a code. */
bool IsCodeQuestionOpen();
/** Whether the user added one. */
bool HasNewAttribute(const std::vector<CodeAttributeT>& attributes);
/** The code gets those that the user added, with their values; they are attributes as all others then. False
 * after an error. */
bool AddAttributes(EnteredCodeC& entered, const std::vector<CodeAttributeT>& attributes);
/** What is entered, with all mandatory values; nothing when the user quits. With onlyMissing they are not
 * asked to confirm the values that are there. Their page may close by force, too: refused tells that the user
 * has left it. */
std::optional<CodeToStoreT> TakeCode(EnteredCodeC& entered, bool onlyMissing, bool* refused = nullptr);
/** Codes of lines and areas go to those that linework draws. False without it. */
bool CanPointsHave(const ODM::DbCodeDescriptorC& code);
/** Why points cannot have it; that stands on the page until the next key. */
void TellNeedsLinework(const ODM::DbCodeDescriptorC& code);
/** For a point that comes to this id: has it another code or other values, the user chooses. False when they
 * quits. */
bool ChooseCode(CodeToStoreT& code, const EnteredCodeC& entered, const StringC& pointId);

// In the transaction of a store

void StoreCode(const CodeToStoreT& code, const ODM::DbTechnicalPointRefC& point, double time);
void StoreCode(const CodeToStoreT& code, const ODM::DbFeatureRefC& feature, double time);
/** Replaces that of the free code; null makes a new one in the job of the code. */
ODM::DbFreeCodeRefC StoreFreeCode(const CodeToStoreT& code, const ODM::DbFreeCodeRefC& edited,
                                  ODM::DbDatabaseC* job, double time);
/** Of a free code that was picked for a point: just before the point is occupied, or after it is stored, as
 * the coding settings say. */
double TimeOfQuickCode(double occupied, double stored);

}  // namespace FWK
