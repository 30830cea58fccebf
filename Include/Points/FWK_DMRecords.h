#pragma once

#include "Points/FWK_FeatureListIterator.h"

#include "Jobs/FWK_EditCoordinateCtrl.h"

#include "GUI_Edit.h"

namespace FWK {

/**
 * What the pages of data management remember. The layouts of lists belong to the configuration set; the page
 * and the coordinates shown last are forgotten when the instrument is switched off.
 */
class DMConfigSetC {
public:
    void LoadConfig();
    void SaveConfig() const;

    UTL_FIELD(int, PointView, 0)
    UTL_FIELD(int, LineView, 0)
    UTL_FIELD(int, AreaView, 0)
    /** A bit of DMSettingsC::PageViewT. */
    UTL_FIELD(int, LastPage, 1)
};

/** What the page for a new point remembers. */
class DMPointNewConfigSetC {
public:
    void LoadConfig();
    void SaveConfig() const;

    UTL_FIELD(EditCoordinateCtrlC::ViewCoordSysT, CoordView, EditCoordinateCtrlC::VCS_LocalGrid)
    UTL_FIELD(EditCoordinateCtrlC::HeightKindT, HeightView,
              SDI::CoordinateReferenceSystemC::HEIGHT_ORTHOMETRIC)
    UTL_FIELD(EditCoordinateCtrlC::LatitudeSignT, LatHemisphere, GUI::EditLatitudeCtrlC::AAL_LatSign)
    UTL_FIELD(EditCoordinateCtrlC::LongitudeSignT, LonHemisphere, GUI::EditLongitudeCtrlC::AAL_LonSign)
};

/** What the pages of a point remember. */
class DMPointEditConfigSetC {
public:
    void LoadConfig();
    void SaveConfig() const;

    /** One of DMPointModelC::EditPageT. */
    UTL_FIELD(int, EditPage, 1)
    UTL_FIELD(EditCoordinateCtrlC::ViewCoordSysT, CoordView, EditCoordinateCtrlC::VCS_LocalGrid)
    /** Which lines tell what kind of point it is. */
    UTL_FIELD(int, DataView, 0)
};

/** What the pages of a line, or of an area, remember. */
class DMFeatureEditConfigSetC {
public:
    explicit DMFeatureEditConfigSetC(DMFeatureTypeT type) : m_eType(type) {}

    void LoadConfig();
    void SaveConfig() const;

    /** Index of the tab that was shown last. */
    UTL_FIELD(int, LastPage, 0)
    /** Layout of the list of its points. */
    UTL_FIELD(int, PointView, 0)

private:
    DMFeatureTypeT m_eType;
};

}  // namespace FWK
