#pragma once

#include "Points/FWK_FeatureListIterator.h"

namespace FWK {

// The functions behind the commands for lines and areas. Programs can also call them, without the tester of
// the command.

/** Opens the page for a new line or area. */
void CreateNewLine();
void CreateNewArea();
/** Creates a line or area without the page, if the id template gives a free id; otherwise the page opens. The
 * new line or area is then the only open one. */
void CreateNewLineQuick();
void CreateNewAreaQuick();
void CloseAllLinesAreas();
void ReOpenLastUsedLine();
void ReOpenLastUsedArea();

/** Lives while the page for a new line or area is open: meanwhile no other line, or no other area, can be
 * created. */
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
