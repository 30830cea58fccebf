#pragma once

#include <vector>

#include "ODM/Transaction.h"
#include "Store/Changes.h"

namespace ODM {

/** The active transactions over all open files, the outermost first. */
class TransactionsC {
public:
    static size_t Depth() { return s_apoStack.size(); }
    static DbTransactionC* Current() { return s_apoStack.empty() ? nullptr : s_apoStack.back(); }

    static void Begin(DbTransactionC& transaction);
    static void Checkpoint();
    static void End(DbTransactionC& transaction, EndT end);

private:
    static void EndInner(EndT end);
    static void EndOutermost(EndT end);

    static std::vector<DbTransactionC*> s_apoStack;
};

}  // namespace ODM
