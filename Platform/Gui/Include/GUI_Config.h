#pragma once

#include "CCF_ConfigSetProxy.h"
#include "OBS_Observer.h"
#include "UTL_RefCounter.h"

namespace GUI {

/** The units and formats in which values are shown and typed. */
class UnitsFormatsC {
public:
    /** The units with inches show feet, inches and eighths of an inch; they have no decimals. */
    enum UnitDistanceT {
        UD_Metre,
        UD_IntFoot,
        UD_IntFootInch,
        UD_USFoot,
        UD_USFootInch,
        UD_Kilometre,
        UD_USMile
    };
    enum UnitAngleT { UA_Gon, UA_DMS, UA_Degree, UA_Mil };
    /** How finely angles in degrees, minutes and seconds are shown. */
    enum ResolutionAngleT { RA_1Second, RA_5Seconds, RA_10Seconds, RA_1Minute, RA_TenthSecond = 5 };
    enum FormatGradeT { FG_HorizontalVertical, FG_VerticalHorizontal, FG_Percent, FG_Angle };
    enum UnitVelocityT { UVE_KilometrePerHour, UVE_MilePerHour, UVE_Knot };
    enum UnitAreaT {
        UAR_SquareMetre,
        UAR_SquareIntFoot,
        UAR_SquareUSFoot,
        UAR_USAcre,
        UAR_Hectare,
        UAR_IntAcre
    };
    enum UnitVolumeT { UV_CubicMeter, UV_CubicIntFoot, UV_CubicUSFoot, UV_CubicUSYard };
    enum UnitTemperatureT { UT_Celsius, UT_Fahrenheit };
    enum UnitPressureT { UP_Millibar, UP_MillimetreMercury, UP_InchMercury, UP_Hectopascal, UP_Psi };
    enum FormatAngleHorizT { FAH_NorthAzimuth, FAH_SouthAzimuth, FAH_NorthAnticlockwise, FAH_Bearing };
    enum NorthDirectionBaseT { NDB_True, NDB_Magnetic };
    enum FormatAngleVertT { FAV_Zenith, FAV_Elevation, FAV_Percent };
    enum FormatTimeT { FT_24Hours, FT_12Hours };
    enum FormatDateT { FD_DayMonthYear, FD_MonthDayYear, FD_YearMonthDay };
    enum FormatGridT { FGR_Ordinate2First, FGR_Ordinate1First };
    enum FormatGeodT { FGE_LatitudeFirst, FGE_LongitudeFirst };

    UTL_FIELD(UnitDistanceT, UnitDistance, UD_Metre)
    UTL_FIELD(UnitAngleT, UnitAngle, UA_Gon)
    UTL_FIELD(ResolutionAngleT, ResolutionAngle, RA_1Second)
    UTL_FIELD(FormatGradeT, FormatGrade, FG_HorizontalVertical)
    UTL_FIELD(UnitVelocityT, UnitVelocity, UVE_KilometrePerHour)
    UTL_FIELD(UnitAreaT, UnitArea, UAR_SquareMetre)
    UTL_FIELD(UnitVolumeT, UnitVolume, UV_CubicMeter)
    UTL_FIELD(UnitTemperatureT, UnitTemperature, UT_Celsius)
    UTL_FIELD(UnitPressureT, UnitPressure, UP_Millibar)
    UTL_FIELD(FormatAngleHorizT, FormatAngleHoriz, FAH_NorthAzimuth)
    UTL_FIELD(NorthDirectionBaseT, NorthDirectionBase, NDB_True)
    UTL_FIELD(FormatAngleVertT, FormatAngleVert, FAV_Zenith)
    UTL_FIELD(FormatTimeT, FormatTime, FT_24Hours)
    UTL_FIELD(FormatDateT, FormatDate, FD_DayMonthYear)
    UTL_FIELD(FormatGridT, FormatGrid, FGR_Ordinate2First)
    UTL_FIELD(FormatGeodT, FormatGeod, FGE_LatitudeFirst)
    UTL_FIELD(unsigned char, DecimalPlacesDistance, 3)
    UTL_FIELD(unsigned char, DecimalPlacesAngle, 3)
    /** Radians. */
    UTL_FIELD(double, DeclinationMagnetic, 0)

private:
    friend class ConfigC;

    /** Hands every value to the function, in the order of the record. */
    template <class Function>
    void forEach(Function function)
    {
        const auto each = [&function](auto&... values) { (function(values), ...); };
        each(m_UnitDistance, m_UnitAngle, m_ResolutionAngle, m_FormatGrade, m_UnitVelocity, m_UnitArea,
             m_UnitVolume, m_UnitTemperature, m_UnitPressure, m_FormatAngleHoriz, m_NorthDirectionBase,
             m_FormatAngleVert, m_FormatTime, m_FormatDate, m_FormatGrid, m_FormatGeod,
             m_DecimalPlacesDistance, m_DecimalPlacesAngle, m_DeclinationMagnetic);
    }
};

/** The units and formats in force. Every control shows its value by those of Instance, so a change is seen on
 * the next screen. Further objects may be made to edit the units of a configuration set. */
class ConfigC : public UnitsFormatsC {
public:
    virtual ~ConfigC() = default;

    static ConfigC* Instance();

    /** Without a proxy, Load and Store take the configuration set given to SetConfigCConfigSetProxy, else the
     * active one. A set without units gives the first value of each unit, or degrees for angles where gon is
     * not offered, and 3 decimals. Nothing has changed when Load answers false. */
    bool Load(const CCF::ConfigSetProxyPtrT& proxy = {});
    bool Store(const CCF::ConfigSetProxyPtrT& proxy = {});

    /** The set that Load and Store take when they get no proxy. */
    void SetConfigCConfigSetProxy(const CCF::ConfigSetProxyPtrT& proxy) { m_spProxy = proxy; }

    /** Notifies when the order of grid or geodetic coordinates has changed. */
    OBS::SubjectC* GetCoordOrderSubject() { return &m_oCoordOrder; }

    void SetFormatGrid(FormatGridT format);
    void SetFormatGeod(FormatGeodT format);

private:
    void replace(const UnitsFormatsC& values);

    CCF::ConfigSetProxyPtrT m_spProxy;
    OBS::SubjectC m_oCoordOrder;
};

}  // namespace GUI
