#include "UTL_Replaceable.h"

#include <dlfcn.h>

namespace UTL {

namespace {

std::vector<ReplaceableI*>& all()
{
    // Never destroyed: values of global objects go at the end of the process.
    static std::vector<ReplaceableI*>& s_all = *new std::vector<ReplaceableI*>;
    return s_all;
}

}  // namespace

ReplaceableI::ReplaceableI() { all().push_back(this); }

ReplaceableI::~ReplaceableI() { std::erase(all(), this); }

void ReplaceableI::Forget(const std::function<bool(const void*)>& isGoing)
{
    for (ReplaceableI* const each : all())
        each->forget(isGoing);
}

const void* ReplaceableI::LibraryOf(const void* address)
{
    Dl_info info{};
    return dladdr(address, &info) ? info.dli_fbase : nullptr;
}

}  // namespace UTL
