#pragma once

#include "StringC.h"

namespace GUI {

/** What a dialog asks of an input. */
class InputValidationC {
public:
    enum ResultT { RES_Valid = 0, RES_NothingSelected = 1, RES_Invalid = 2 };

    virtual ~InputValidationC() = default;

    virtual ResultT Validate() = 0;
    virtual bool IsEmpty() const = 0;
    /** What the user is told of a refused entry, in the line with this label. */
    virtual StringC refusal(const StringC& label) const;

    /** An empty input is invalid unless it may be empty. */
    virtual void SetEmptyAllowed(bool allowed) { m_bEmptyAllowed = allowed; }
    virtual bool GetEmptyAllowed() const { return m_bEmptyAllowed; }

    /** Only the user's actions set it; the caller clears it. */
    virtual void SetChangedByUser(bool changed) { m_bChangedByUser = changed; }
    virtual bool GetChangedByUser() const { return m_bChangedByUser; }

private:
    bool m_bEmptyAllowed = false;
    bool m_bChangedByUser = false;
};

}  // namespace GUI
