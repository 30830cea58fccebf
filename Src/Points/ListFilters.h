#pragma once

#include "Coding/FWK_CodesIterator.h"
#include "Jobs/FWK_AbortTester.h"
#include "Jobs/FWK_ListReading.h"

namespace FWK {

/** Adds a filter to those of a list: only what has a code that is switched on in the code filter passes. In a
 * job without codes everything does. */
template <class CodeFilter, class FilterList>
void AppendCodeFilter(FilterList& filters, const ODM::DbDatabaseC* job, unsigned long kinds)
{
    CodesIteratorConfigSetC config;
    config.SetIntendedUseFilter(kinds);
    config.SetActiveGroupsOnly(true);
    const CodesIteratorC codes(const_cast<ODM::DbDatabaseC*>(job), &config);
    CodeFilter filter;
    const auto all = codes.GetAll();
    for (const auto& code : all)
        if (!(code->GetStatus() & ODM::DbCodeDescriptorC::ST_OffInFilter))
            filter.AppendCodeDescriptor(code);
    if (!all.empty())
        filters.AppendFilter(filter);
}

}  // namespace FWK
