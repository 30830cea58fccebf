#pragma once

#include "Jobs/FWK_TransactionManager.h"

#include "ODM/Object.h"

#include <algorithm>
#include <map>
#include <vector>

namespace FWK {

/** Codes or code groups that the user switches on and off. Off is a bit of their status, which the job gets
 * with Store. */
template <class Record>
class SwitchesC {
public:
    using RecordsT = std::vector<ODM::RefC<Record>>;

    explicit SwitchesC(unsigned long offBit) : m_ulOffBit(offBit) {}

    bool IsOn(const Record& record) const
    {
        const auto change = m_mChanges.find(record.GetUniqueId());
        return change == m_mChanges.end() ? !(record.GetStatus() & m_ulOffBit) : change->second;
    }
    bool IsAnyOn(const RecordsT& records) const
    {
        return std::ranges::any_of(records, [this](const auto& record) { return IsOn(*record); });
    }

    void Toggle(const Record& record) { m_mChanges[record.GetUniqueId()] = !IsOn(record); }
    void SetAll(const RecordsT& records, bool on)
    {
        for (const auto& record : records)
            m_mChanges[record->GetUniqueId()] = on;
    }

    /** Forgets what has not been stored. */
    void Clear() { m_mChanges.clear(); }
    /** False after an error of the database, of which the user was told. */
    bool Store(const RecordsT& records) const
    {
        return TransactionManagerC::Write([&] {
            for (const auto& record : records)
                record->ModifyStatus(IsOn(*record) ? 0 : m_ulOffBit, IsOn(*record) ? m_ulOffBit : 0);
        });
    }

private:
    unsigned long m_ulOffBit;
    /** By unique id. */
    std::map<unsigned long, bool> m_mChanges;
};

}  // namespace FWK
