#pragma once

#include "Points/FWK_FeatureListIterator.h"

namespace FWK {

// Commands. They need no tester when they are called directly.

/** Opens the page for a new line or area. */
void CreateNewLine();
void CreateNewArea();
/** Without the page, as long as the templates give an id. It is the only one open then. */
void CreateNewLineQuick();
void CreateNewAreaQuick();
void CloseAllLinesAreas();
void ReOpenLastUsedLine();
void ReOpenLastUsedArea();

/** While the page for a new line or area is open, no other one of that kind can be begun. */
class LockLinesAreasFunctionsExecuteC {
public:
    explicit LockLinesAreasFunctionsExecuteC(DMFeatureTypeT type) : m_eType(type) { ++s_auCounts[type]; }
    LockLinesAreasFunctionsExecuteC(const LockLinesAreasFunctionsExecuteC&) = delete;
    LockLinesAreasFunctionsExecuteC& operator=(const LockLinesAreasFunctionsExecuteC&) = delete;
    ~LockLinesAreasFunctionsExecuteC() { --s_auCounts[m_eType]; }

    static bool IsLocked(DMFeatureTypeT type) { return s_auCounts[type] > 0; }

private:
    static inline unsigned s_auCounts[2] = {};

    DMFeatureTypeT m_eType;
};

}  // namespace FWK
