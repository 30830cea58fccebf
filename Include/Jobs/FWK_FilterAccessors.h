#pragma once

#include "Jobs/FWK_FilterSettings.h"

#include "ODM/Database.h"
#include "ODM/GenericResult.h"

#include <functional>

namespace FWK {

/**
 * The filter settings that a job keeps. Built from the job they are read, and without stored ones every value
 * is the usual one. To write them, build the accessor on what CreateFilterSettings answers, in a transaction.
 */
class FilterAccessorC : public ODM::DbGenericResultAccessorC {
public:
    /** The record in which the job keeps the settings; made when it is missing. */
    static ODM::DbGenericResultC* CreateFilterSettings(ODM::DbDatabaseC* job);

    /** Changes the settings in a transaction of its own. In a job that can only be read, the changed ones
     * hold until the instrument is switched off. */
    static void Change(ODM::DbDatabaseC* job, const std::function<void(ODM::DbGenericResultC*)>& change);

    /** Null when the job has none, or the accessor was built on values. */
    const ODM::DbJobAttachmentRefC& GetUsedJobAttachment() const { return m_oAttachment; }

protected:
    explicit FilterAccessorC(ODM::DbGenericResultC* values) : DbGenericResultAccessorC(values) {}
    explicit FilterAccessorC(const ODM::DbDatabaseC* job);

    /** One of the values by its name. */
    template <class Value>
    Value read(const char* name, Value missing) const;
    template <class Value>
    void write(const char* name, const Value& value);

private:
    ODM::DbJobAttachmentRefC m_oAttachment;
};

/** A stored value with GetName and SetName. */
#define FILTER_VALUE(type, Name, name, missing)                                                              \
    type Get##Name() const { return read<type>(name, missing); }                                             \
    void Set##Name(const type& value) { write(name, value); }

class DMPointFilterAccessorC : public FilterAccessorC {
public:
    explicit DMPointFilterAccessorC(ODM::DbGenericResultC* values = nullptr) : FilterAccessorC(values) {}
    explicit DMPointFilterAccessorC(const ODM::DbDatabaseC* job) : FilterAccessorC(job) {}

    void SetFilterSettings(const DMPointFilterSettingC* setting);

    FILTER_VALUE(FilterChoicesC::PointFilterT, PointFilter, "_PointFilter", usualFilter())
    FILTER_VALUE(FilterChoicesC::PointSortOrderT, SortOrder, "_SortOrder", FilterChoicesC::PSO_TimeFalling)
    FILTER_VALUE(StringC, PointIdRangeStart, "_PtIdRangeStart", {})
    FILTER_VALUE(StringC, PointIdRangeEnd, "_PtIdRangeEnd", {})
    FILTER_VALUE(StringC, PointIdWildcard, "_PtIdWildcard", {})
    FILTER_VALUE(double, StartDate, "_StartDate", 0)
    FILTER_VALUE(double, EndDate, "_EndDate", 0)
    FILTER_VALUE(unsigned long, CoordinateClass, "_CoordClass", DMPointFilterSettingC::ALL_CLASSES)
    FILTER_VALUE(bool, MainFilter, "_MainFilter", true)
    FILTER_VALUE(FilterChoicesC::InstrumentClassT, InstrClass, "_InstrClass", FilterChoicesC::IC_Others)
    FILTER_VALUE(FilterChoicesC::CoordinateT, CoordinateType, "_CoordType", FilterChoicesC::CT_Local)
    FILTER_VALUE(ODM::DbTechnicalPointRefC, PointIdRadius, "_PtIdRadius", {})
    FILTER_VALUE(double, Radius, "_Radius", 0)
    FILTER_VALUE(FilterChoicesC::StakeOutFilterT, StakeOutFilter, "_StakeOutFilter", FilterChoicesC::SOF_All)
    FILTER_VALUE(StringC, IndivLine, "_IndivLine", {})
    FILTER_VALUE(StringC, IndivArea, "_IndivArea", {})

private:
    static FilterChoicesC::PointFilterT usualFilter();
};

class DMLineFilterAccessorC : public FilterAccessorC {
public:
    explicit DMLineFilterAccessorC(ODM::DbGenericResultC* values = nullptr) : FilterAccessorC(values) {}
    explicit DMLineFilterAccessorC(const ODM::DbDatabaseC* job) : FilterAccessorC(job) {}

    void SetFilterSettings(const DMLineFilterSettingC* setting);

    FILTER_VALUE(FilterChoicesC::FeatureFilterT, Filter, "_LineFilter", FilterChoicesC::FF_None)
    FILTER_VALUE(FilterChoicesC::FeatureSortOrderT, SortOrder, "_LineSortOrder",
                 FilterChoicesC::FSO_ChangeFalling)
};

class DMAreaFilterAccessorC : public FilterAccessorC {
public:
    explicit DMAreaFilterAccessorC(ODM::DbGenericResultC* values = nullptr) : FilterAccessorC(values) {}
    explicit DMAreaFilterAccessorC(const ODM::DbDatabaseC* job) : FilterAccessorC(job) {}

    void SetFilterSettings(const DMAreaFilterSettingC* setting);

    FILTER_VALUE(FilterChoicesC::FeatureFilterT, Filter, "_AreaFilter", FilterChoicesC::FF_None)
    FILTER_VALUE(FilterChoicesC::FeatureSortOrderT, SortOrder, "_AreaSortOrder",
                 FilterChoicesC::FSO_ChangeFalling)
};

#undef FILTER_VALUE

}  // namespace FWK
