#pragma once

#include "Jobs/FWK_FilterSettings.h"

#include "ODM/Database.h"

namespace FWK {

/** What a caller wants of data management: its pages, what they offer, and the filters on top of those of the
 * job. */
class DMSettingsC : public FilterChoicesC {
public:
    /** Bits of the pages. */
    enum PageViewT { PV_None = 0, PV_Points = 1, PV_Lines = 2, PV_Areas = 4, PV_Map = 8, PV_All = 15 };

    UTL_FIELD(PageViewT, PageView, PV_All)
    UTL_FIELD(FunctionalityModeT, FunctionalityMode, FM_None)
    UTL_FIELD(DMPointFilterSettingC, PointFilterSettings, {})
    UTL_FIELD(DMLineFilterSettingC, LineFilterSettings, {})
    UTL_FIELD(DMAreaFilterSettingC, AreaFilterSettings, {})
    /** The application to which new points belong. */
    UTL_FIELD(ODM::DbApplicationRefC, ApplicationRef, {})
    /** Id of the point on which the list begins. */
    UTL_FIELD(StringC, PointToSelect, {})
};

}  // namespace FWK
