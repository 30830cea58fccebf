/*
 * Holds one shared copy of the quality control settings, a mode and a maximum, and exchanges them
 * with a record of a configuration set. Instance loads the copy at first use and then attaches it
 * as an observer. From then on OnConfigSetChanged keeps it up to date.
 */
#include "Settings/FWK_ConfigGpsQualityControl.h"

#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_Records.h"
#include "Framework/FWK_SystemState.h"

#include "CCF_Configurator.h"
#include "CPI_Archive.h"

namespace FWK {

namespace {

constexpr unsigned long VERSION = 1;

std::unique_ptr<ConfigGpsQualityControlC> s_upInstance;

}  // namespace

ConfigGpsQualityControlC* ConfigGpsQualityControlC::Instance()
{
    if (!s_upInstance) {
        s_upInstance = std::make_unique<ConfigGpsQualityControlC>();
        s_upInstance->Load();
        s_upInstance->m_oObserver.Attach(GetConfigSubject());
    }
    return s_upInstance.get();
}

// Ends the observation together with the copy. A later Instance call would build and load a new
// one.
void ConfigGpsQualityControlC::Cleanup() { s_upInstance.reset(); }

bool ConfigGpsQualityControlC::Load(const CCF::ConfigSetProxyPtrT& proxy)
{
    CPI::ConfigSetArchiveC record(0, SET_QUALITY_CONTROL);
    record.SetConfigSetProxy(proxy);
    unsigned long version = 0;
    // Defaults go in first, so they remain when the record is missing or has another version.
    m_CQControl = CQ_Off;
    m_CQMaximum = DEFAULT_MAXIMUM;
    if (record.Load() && record.GetVersionNumber(version) && version == VERSION)
        record.Read(m_CQControl, CQ_PositionAndHeight) >> m_CQMaximum;
    // The page offers no such maximum: the record is damaged.
    if (m_CQMaximum <= 0 || m_CQMaximum >= 100)
        m_CQMaximum = DEFAULT_MAXIMUM;
    return true;
}

bool ConfigGpsQualityControlC::Store(const CCF::ConfigSetProxyPtrT& proxy) const
{
    CPI::ConfigSetArchiveC record(0, SET_QUALITY_CONTROL);
    record.SetConfigSetProxy(proxy);
    return WriteRecord(record, VERSION, m_CQControl, m_CQMaximum);
}

void ConfigGpsQualityControlC::OnConfigSetChanged(unsigned short record, unsigned long item)
{
    // Changes to other records are ignored unless the whole set is new.
    if (record == SET_QUALITY_CONTROL || item == CCF::NEW_CONFIG_SET)
        Load();
}

}  // namespace FWK
