/*
 * Keeps three face differences as named double values in the generic result of a measurement, with
 * all reads and writes passing through one private getter and one private setter.
 */
#pragma once

#include "ODM/GenericResult.h"

namespace FWK {

/**
 * How the two faces of a total-station measurement differ, as the measurement keeps it: radians and metres. A
 * value that is missing reads as 0.
 */
class TwoFaceMeasResultsAccessorC : public ODM::DbGenericResultAccessorC {
public:
    using DbGenericResultAccessorC::DbGenericResultAccessorC;

    // Values are found again by these exact texts: after a change to one, differences already
    // stored under the old key would read as 0.
    static constexpr char c_szKEY_DELTA_HZ[] = "_DeltaHzI-II";
    static constexpr char c_szKEY_DELTA_V[] = "_DeltaVI-II";
    static constexpr char c_szKEY_DELTA_SLOPE_DIST[] = "_DeltaSDistI-II";

    double GetDeltaHz() const { return get(c_szKEY_DELTA_HZ); }
    void SetDeltaHz(double angle) { set(c_szKEY_DELTA_HZ, angle, PQK_Angle); }
    double GetDeltaV() const { return get(c_szKEY_DELTA_V); }
    void SetDeltaV(double angle) { set(c_szKEY_DELTA_V, angle, PQK_Angle); }
    double GetDeltaSlopeDist() const { return get(c_szKEY_DELTA_SLOPE_DIST); }
    void SetDeltaSlopeDist(double distance) { set(c_szKEY_DELTA_SLOPE_DIST, distance, PQK_Distance); }

    StringC GetAccessorName() const override { return L"TwoFaceMeasResults"; }
    // Writes real zeros, so that afterwards all three keys exist, though the getters answer as
    // they would without them.
    void InitDefaults() override
    {
        SetDeltaHz(0);
        SetDeltaV(0);
        SetDeltaSlopeDist(0);
    }

private:
    enum PhysicalQuantityT { PQK_Distance = 1, PQK_Angle = 9 };

    // A result of 0 can mean equal faces or no entry; callers cannot tell which.
    double get(const char* key) const
    {
        ODM::DbVariantC value;
        return GetVariant(key, value) ? value.GetDoubleVal() : 0;
    }
    void set(const char* key, double value, PhysicalQuantityT kind)
    {
        // When this check fails the value is dropped, and the setters return nothing that would
        // tell the caller.
        if (AssertPointer("TwoFaceMeasResultsAccessorC: no measurement\n"))
            FW_setVariantIntern(key, {ODM::DbVariantC::VT_Double, value, kind});
    }
};

}  // namespace FWK
