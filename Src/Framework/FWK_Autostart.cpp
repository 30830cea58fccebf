/*
 * Keeps one command id in the SET_AUTOSTART record of the configuration set that the proxy
 * selects, and reads it back.
 */
#include "Framework/FWK_Autostart.h"

#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_Records.h"
#include "Framework/FWK_SystemState.h"

#include "UTL_Clock.h"

namespace FWK {

namespace {

// Reading and writing pass the same number, so change it for both together.
constexpr unsigned long VERSION = 2;

}  // namespace

unsigned long AutostartC::GetCommandId(const CCF::ConfigSetProxyPtrT& proxy)
{
    CPI::ConfigSetArchiveC archive(0, SET_AUTOSTART);
    archive.SetConfigSetProxy(proxy);
    // The outcome of ReadRecord is not looked at: CMD_NOTHING is the answer whenever the read
    // leaves the variable alone.
    unsigned long commandId = CMD_NOTHING;
    ReadRecord(archive, VERSION, commandId);
    return commandId;
}

bool AutostartC::SetCommandId(unsigned long commandId, const CCF::ConfigSetProxyPtrT& proxy)
{
    CPI::ConfigSetArchiveC archive(0, SET_AUTOSTART);
    archive.SetConfigSetProxy(proxy);
    return WriteRecord(archive, VERSION, commandId);
}

}  // namespace FWK
