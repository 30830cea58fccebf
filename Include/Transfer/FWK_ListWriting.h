#pragma once

#include "Jobs/FWK_TransactionManager.h"

#include "GUI_LongWork.h"
#include "StringC.h"

#include <optional>

namespace FWK {

/**
 * Writes a long list into a job, one thing after the other. Many of them reach the disk at a time; a power cut
 * or an error leaves whole ones.
 */
class ListWritingC {
public:
    enum ResultT {
        WR_Done,
        /** By the user, or with a question that nobody can answer any more. What was written stays. */
        WR_Cancelled,
        /** After an error of which the user was told. What was stored before stays. */
        WR_Failed
    };

    /**
     * Each step writes one thing and answers the part that is done, from 0 to 1; nothing at the end. Whenever some of
     * them are on the disk the other function is called, outside of any transaction.
     */
    ResultT Run(const std::function<std::optional<double>()>& step, const std::function<void()>& onStored);

    void Count(bool isWritten) { ++(isWritten ? m_oNow.written : m_oNow.left); }
    unsigned long GetWritten() const { return m_oStored.written; }
    unsigned long GetLeft() const { return m_oStored.left; }

    /**
     * Asked in a step, before it writes anything: what the steps before it have written is stored first, since an
     * answer may take its time. The user answers for one thing, or for all of its sort: then the answer stands
     * in forAll and counts from there on. ESC is a no for this thing alone.
     */
    bool Ask(unsigned long number, const StringC& text, std::optional<bool>& forAll);

private:
    struct CountsT {
        unsigned long written = 0;
        unsigned long left = 0;
    };

    void store();

    GUI::LongWorkC m_oWork;
    TransactionManagerC m_oTransaction;
    CountsT m_oNow;
    CountsT m_oStored;
};

}  // namespace FWK
