#include "Framework/FWK_Autostart.h"

#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_SystemState.h"

#include "CPI_Archive.h"
#include "UTL_Clock.h"

namespace FWK {

namespace {

constexpr unsigned long VERSION = 2;

}  // namespace

unsigned long AutostartC::GetCommandId(const CCF::ConfigSetProxyPtrT& proxy)
{
    CPI::ConfigSetArchiveC archive(0, SET_AUTOSTART);
    archive.SetConfigSetProxy(proxy);
    unsigned long version = 0;
    unsigned long commandId = CMD_NOTHING;
    if (archive.Load() && archive.GetVersionNumber(version) && version == VERSION)
        archive >> commandId;
    return commandId;
}

bool AutostartC::SetCommandId(unsigned long commandId, const CCF::ConfigSetProxyPtrT& proxy)
{
    CPI::ConfigSetArchiveC archive(0, SET_AUTOSTART);
    archive.SetConfigSetProxy(proxy);
    if (!archive.SetVersionNumber(VERSION))
        return false;
    archive << commandId;
    return archive.Store();
}

}  // namespace FWK
