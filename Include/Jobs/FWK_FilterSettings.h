#pragma once

#include "GUI_SubSystem.h"
#include "ODM/Points.h"
#include "SDI_Position.h"

#include <vector>

namespace FWK {

class DMAreaFilterAccessorC;
class DMLineFilterAccessorC;
class DMPointFilterAccessorC;

/** How the lists of points, lines and areas are filtered and sorted. The numbers stand in stored jobs. */
class FilterChoicesC {
public:
    /** A setting has one of these filters at a time. All but PF_All, PF_CoordinateClass, PF_Line and PF_Area
     * show only the main point of each id. */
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

    /** 0: no preference. Then the other setting decides, of job or caller; without one, the newest points
     * come first. */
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

    /** 0: no preference. Then the other setting decides, of job or caller; without one, what was changed last
     * comes first. */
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

    /** 0, and what is not in the list: every instrument. The numbered names are for programs that were
     * written with them. */
    enum InstrumentClassT {
        IC_All = 0,
        IC_1 = 1,
        IC_2 = 2,
        IC_3 = 3,
        IC_4 = 4,
        IC_5 = 5,
        IC_6 = 6,
        IC_7 = 7,
        IC_TotalStation = IC_1,
        IC_Gnss = IC_2,
        IC_Others = IC_7
    };

    enum CoordinateT { CT_WGS84 = 0, CT_Local = 1 };

    enum StakeOutFilterT { SOF_All = 0, SOF_NotStakedOut = 1, SOF_StakedOut = 2 };

    /** What the caller wants the list for. */
    enum FunctionalityModeT {
        FM_None = 0,
        FM_Chooser = 1,
        FM_NoDeleting = 2,
        FM_NoDataLog = 3,
        /** Counts what lies in the rectangle. */
        FM_CountInRectangle = 4,
        FM_InRectangle = 5,
        /** Exactly the objects whose unique ids the setting holds. */
        FM_References = 6,
        /** Points for a line or area. */
        FM_Vertices = 7,
        /** Whatever the filter of the job hides. */
        FM_Everything = 8
    };
};

/** Which objects of a job a list shows, and in which order. */
class FilterSettingC {
public:
    virtual ~FilterSettingC() = default;
};

class DMPointFilterSettingC : public FilterSettingC {
public:
    /** Bits of the coordinate classes, as DBCommonFunctionsC gives them. */
    static constexpr unsigned long ALL_CLASSES = 255;

    /** Back to the first values, except rectangle, mode and references. */
    void Init();
    /** Takes over what the job keeps; rectangle and mode begin anew, the references stay. */
    DMPointFilterSettingC& operator=(const DMPointFilterAccessorC& stored);

    UTL_FIELD(FilterChoicesC::PointFilterT, PointFilter, FilterChoicesC::PF_None)
    UTL_FIELD(FilterChoicesC::PointSortOrderT, SortOrder, FilterChoicesC::PSO_Any)
    UTL_FIELD(StringC, PointIdRangeStart, {})
    UTL_FIELD(StringC, PointIdRangeEnd, {})
    UTL_FIELD(StringC, PointIdWildcard, {})
    /** Days. */
    UTL_FIELD(double, StartDate, 0)
    UTL_FIELD(double, EndDate, 0)
    UTL_FIELD(unsigned long, CoordinateClass, ALL_CLASSES)
    /** With the filter for classes: main points only. */
    UTL_FIELD(bool, MainFilter, true)
    UTL_FIELD(FilterChoicesC::InstrumentClassT, InstrClass, FilterChoicesC::IC_All)
    UTL_FIELD(FilterChoicesC::CoordinateT, CoordinateType,
              GUI::SubSystemC::GetPlatform() == GUI::SP_GPS ? FilterChoicesC::CT_WGS84
                                                            : FilterChoicesC::CT_Local)
    /** Centre of the radius. */
    UTL_FIELD(ODM::DbTechnicalPointRefC, PointIdRadius, {})
    UTL_FIELD(double, Radius, 0)
    UTL_FIELD(FilterChoicesC::StakeOutFilterT, StakeOutFilter, FilterChoicesC::SOF_All)
    UTL_FIELD(StringC, IndivLine, {})
    UTL_FIELD(StringC, IndivArea, {})
    /** Leaves out points without coordinates. */
    UTL_FIELD(bool, NoNonePoints, false)

    UTL_FIELD(SDI::RectangleC, FocusSelectRectangle, {})
    UTL_FIELD(FilterChoicesC::FunctionalityModeT, FunctionalityMode, FilterChoicesC::FM_None)

    /** Unique ids; empty: every object. */
    const std::vector<unsigned long>& GetReferencesToShow() const { return m_vReferences; }
    /** When an id occurs again, it and all behind it are left out: the way round an area ends there. */
    void SetReferencesToShow(std::vector<unsigned long> ids);

private:
    std::vector<unsigned long> m_vReferences;
};

class DMFeatureFilterSettingC : public FilterSettingC {
public:
    enum KindT : unsigned long { KIND_LINES = 125, KIND_AREAS = 128 };

    KindT GetKind() const { return m_eKind; }
    void Init();

    UTL_FIELD(FilterChoicesC::FeatureFilterT, Filter, FilterChoicesC::FF_None)
    UTL_FIELD(FilterChoicesC::FeatureSortOrderT, SortOrder, FilterChoicesC::FSO_Any)
    UTL_FIELD(SDI::RectangleC, FocusSelectRectangle, {})
    UTL_FIELD(FilterChoicesC::FunctionalityModeT, FunctionalityMode, FilterChoicesC::FM_None)
    /** Unique ids; empty: every object. */
    UTL_FIELD(std::vector<unsigned long>, ReferencesToShow, {})

protected:
    explicit DMFeatureFilterSettingC(KindT kind) : m_eKind(kind) {}

    template <class Accessor>
    void take(const Accessor& stored)
    {
        SetFilter(stored.GetFilter());
        SetSortOrder(stored.GetSortOrder());
        SetFocusSelectRectangle({});
        SetFunctionalityMode(FilterChoicesC::FM_None);
    }

private:
    KindT m_eKind;
};

class DMLineFilterSettingC : public DMFeatureFilterSettingC {
public:
    DMLineFilterSettingC() : DMFeatureFilterSettingC(KIND_LINES) {}
    DMLineFilterSettingC& operator=(const DMLineFilterAccessorC& stored);
};

class DMAreaFilterSettingC : public DMFeatureFilterSettingC {
public:
    DMAreaFilterSettingC() : DMFeatureFilterSettingC(KIND_AREAS) {}
    DMAreaFilterSettingC& operator=(const DMAreaFilterAccessorC& stored);
};

/** The settings with which new jobs begin, as the system archive keeps them. */
class DMFilterConfigSetC {
public:
    void Init();
    /** As Init when there is no record. */
    void LoadConfig();
    void SaveConfig() const;

    DMPointFilterSettingC& GetPointFilterSettings() { return m_oPoints; }
    DMLineFilterSettingC& GetLineFilterSettings() { return m_oLines; }
    DMAreaFilterSettingC& GetAreaFilterSettings() { return m_oAreas; }
    void SetPointFilterSettings(const DMPointFilterSettingC& setting) { m_oPoints = setting; }
    void SetLineFilterSettings(const DMLineFilterSettingC& setting) { m_oLines = setting; }
    void SetAreaFilterSettings(const DMAreaFilterSettingC& setting) { m_oAreas = setting; }

private:
    DMPointFilterSettingC m_oPoints;
    DMLineFilterSettingC m_oLines;
    DMAreaFilterSettingC m_oAreas;
};

}  // namespace FWK
