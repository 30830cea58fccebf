#pragma once

#include "Coding/FWK_CodeModels.h"
#include "PointEntry/FWK_EnteredCode.h"

#include "ODM/Features.h"
#include "ODM/Points.h"

namespace FWK {

/**
 * A code on its way from a page to the job. There it belongs to a point id, to a line or area, or to a free
 * code, and each of these owners has one code at most.
 *
 * EnteredCodeC holds the code that the pages show. Before the transaction, TakeCode asks the user for missing
 * mandatory values, and ChooseCode which code a point gets that has another one already. In the transaction,
 * StoreCode writes the result. Add-on applications do the same with CodesStoreC.
 *
 * A page that edits an existing owner stores what it shows: an empty code is removed from the owner. A new
 * measurement without a code leaves the point the code that it has.
 */
struct CodeToStoreT {
    /** What happens to the code that the owner has. */
    enum FateT { CF_Keep, CF_Replace, CF_Remove };

    ODM::DbCodeDescriptorRefC code;
    /** One value for each attribute of the code, in their order. */
    EnteredCodeC::ValuesT values;
    FateT fate = CF_Keep;
    /** Picked by quick coding. */
    bool isQuick = false;
};

// Before the transaction of a store. Nothing has changed when the user quits a question.

/** A question about a code is on the screen: until it is answered, nobody else may store a code. */
bool IsCodeQuestionOpen();
/** Whether the user has added an attribute; one that the page only offers does not count. */
bool HasNewAttribute(const std::vector<CodeAttributeT>& attributes);
/** Adds the attributes that the user has added on the page to the entered code, for good and with their
 * values. False after an error. */
bool AddAttributes(EnteredCodeC& entered, const std::vector<CodeAttributeT>& attributes);
/**
 * The entered code with all mandatory values; nothing after an error, or when the user quits the page that
 * asks for them. With onlyMissing, the page opens only for values that are missing, not to confirm others.
 * The page may also be closed by force: refused says that the user has left it.
 */
std::optional<CodeToStoreT> TakeCode(EnteredCodeC& entered, bool onlyMissing, bool* refused = nullptr);
/** Whether a point can be measured with this code. One of lines or areas needs linework, which gives the code
 * to the line or area that it draws. */
bool CanPointsHave(const ODM::DbCodeDescriptorC& code);
/** Tells on the page, until the next key, that points can only have this code with linework. */
void TellNeedsLinework(const ODM::DbCodeDescriptorC& code);
/** For a point that is stored under this id: when the id has another code already, or other values, the user
 * chooses which stay. False when the user quits. Where shownId is given he sees that, and how the point gets
 * another id: this one may belong to another object. draws: a line or area with the code runs through the
 * point whatever he chooses. typedInVain names the values that were typed for the point, when it keeps another
 * code. */
bool ChooseCode(CodeToStoreT& code, const EnteredCodeC& entered, const StringC& pointId,
                const StringC& shownId = {}, bool draws = false, StringC* typedInVain = nullptr);

// In the transaction of a store

void StoreCode(const CodeToStoreT& code, const ODM::DbTechnicalPointRefC& point, double time);
void StoreCode(const CodeToStoreT& code, const ODM::DbFeatureRefC& feature, double time);
/** Replaces the code of the free code, which keeps its time; null makes a new free code in the job. */
ODM::DbFreeCodeRefC StoreFreeCode(const CodeToStoreT& code, const ODM::DbFreeCodeRefC& edited,
                                  ODM::DbDatabaseC* job, double time);
/** The time for a free code that quick coding has picked beside a point: just before the point is occupied,
 * or after it is stored, as the coding settings say. */
double TimeOfQuickCode(double occupied, double stored);

}  // namespace FWK
