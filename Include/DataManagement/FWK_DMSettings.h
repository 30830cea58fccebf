#pragma once

namespace FWK {

/** How the lists of points, lines and areas are filtered and sorted. The numbers stand in stored jobs. */
class DMSettingsC {
public:
    /** One at a time. All but PF_All, line, area and class leave points out that are not the main one. */
    enum PointFilterT {
        PF_All = 0,
        PF_None = 1,
        PF_IdRange = 2,
        PF_IdWildcard = 3,
        PF_Time = 4,
        PF_CoordinateClass = 5,
        PF_Instrument = 6,
        PF_CoordinateType = 7,
        PF_Code = 8,
        PF_Radius = 9,
        PF_Line = 10,
        PF_Area = 11
    };

    /** 0: no preference; the other setting decides, else falling time. */
    enum PointSortOrderT {
        PSO_Any = 0,
        PSO_IdRising = 1,
        PSO_IdFalling = 2,
        PSO_TimeRising = 3,
        PSO_TimeFalling = 4,
        PSO_StorageRising = 5,
        PSO_StorageFalling = 6,
        PSO_Place = 7,
        PSO_AlongFeature = 16
    };

    enum FeatureFilterT { FF_None = 0, FF_Code = 1 };

    /** 0: no preference; the other setting decides, else falling time of change. */
    enum FeatureSortOrderT {
        FSO_Any = 0,
        FSO_IdRising = 1,
        FSO_IdFalling = 2,
        FSO_CreationRising = 3,
        FSO_CreationFalling = 4,
        FSO_ChangeRising = 5,
        FSO_ChangeFalling = 6,
        FSO_StorageRising = 7,
        FSO_StorageFalling = 8,
        FSO_Place = 9
    };

    /** 0, and what is not in the list: every instrument. */
    enum InstrumentClassT {
        IC_All = 0,
        IC_1 = 1,
        IC_2 = 2,
        IC_3 = 3,
        IC_4 = 4,
        IC_5 = 5,
        IC_6 = 6,
        IC_7 = 7
    };

    enum CoordinateT { CT_WGS84 = 0, CT_Local = 1 };

    enum StakeOutFilterT { SOF_All = 0, SOF_NotStakedOut = 1, SOF_StakedOut = 2 };

    /** What the caller wants the list for. */
    enum FunctionalityModeT {
        FM_None = 0,
        FM_Chooser = 1,
        /** Counts what lies in the rectangle. */
        FM_CountInRectangle = 4,
        FM_InRectangle = 5,
        /** Exactly the objects whose unique ids the setting holds. */
        FM_References = 6
    };
};

}  // namespace FWK
