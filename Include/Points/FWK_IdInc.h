#pragma once

#include "StringC.h"

namespace FWK {

/**
 * Counts an id up for applications that number things of their own: PT0099, PT0100. An id without a number at
 * its end gets one.
 */
class IDIncC {
public:
    static constexpr int ID_LENGTH = 16;

    virtual ~IDIncC() = default;

    /** False when the id is too long; the one before stays. */
    bool SetID(const StringC& id);
    const StringC& GetID() const { return m_sId; }

    unsigned GetInc() const { return m_uInc; }
    void SetInc(unsigned increment) { m_uInc = increment; }

    /** False when there is no next id; the id stays. */
    bool Inc();
    /** How often the id can still be counted up. */
    unsigned GetIncCountMax() const;

protected:
    virtual unsigned GetIDNumeric() const;
    virtual bool SetIDNumeric(unsigned value);

private:
    /** The number may get more digits: no digit stands before it. */
    bool canGrow() const;

    StringC m_sId;
    unsigned m_uInc = 0;
    /** Where the number begins. */
    int m_iNumber = 0;
};

}  // namespace FWK
