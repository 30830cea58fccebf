/*
 * Compares measured numbers within tolerances and converts angles and dates. Angles change between
 * radians and a decimal notation in which 12.3015 means 12 degrees, 30 minutes and 15 seconds.
 * Dates are day numbers whose fraction is the time of day.
 */
#include <algorithm>
#include <cmath>

#include "CTT.h"
#include "Unit.h"

namespace CTT {

bool Equal(double a, double b) { return std::fabs(a - b) <= 1e-9; }

bool Equal(float a, float b)
{
    // The tolerance grows with the larger number, but stays at 1e-6 for numbers below 1.
    return std::fabs(a - b) <= 1e-6F * std::max({1.0F, std::fabs(a), std::fabs(b)});
}

bool EqualIngoreDigits(double a, double b, int decimals)
{
    // With 3 decimals the limit is 0.0005, so 1.2344 and 1.2348 count as equal. The difference
    // decides, not the rounded numbers.
    return std::fabs(a - b) < 0.5 * std::pow(10.0, -decimals);
}

bool IsGreaterEqual(double a, double b) { return a > b || Equal(a, b); }

bool IsGreaterEqual(float a, float b) { return a > b || Equal(a, b); }

bool IsMultiple(double step, double value, int)
{
    if (step == 0)
        return value == 0;
    // Measures the distance to the nearest multiple. 0.3 / 0.1 comes out just below 3, and a
    // remainder taken by cutting off would be almost a whole step.
    return std::fabs(value - std::round(value / step) * step) <= 1e-9;
}

double RoundToDouble(double value) { return std::round(value); }

}  // namespace CTT

namespace Unit {

namespace {

constexpr double DEGREES = 180 / 3.14159265358979323846;
/** Seconds. A smaller difference comes from binary fractions: 5' must not become 4'60". */
constexpr double REST = 1e-7;

}  // namespace

double Rad2DMS(double radians, int decimals)
{
    const double sign = radians < 0 ? -1 : 1;
    double seconds = std::fabs(radians) * DEGREES * 3600;
    if (decimals >= 0) {
        const double unit = std::pow(10.0, decimals);
        // Rounding comes before the split so that it can carry: 12°59'59.9999" with one decimal
        // becomes 46800 seconds and thus 13, not 12.5960. Negative decimals leave the seconds
        // unrounded.
        seconds = std::round(seconds * unit) / unit;
    }
    const double degrees = std::floor((seconds + REST) / 3600);
    const double minutes = std::floor((seconds - degrees * 3600 + REST) / 60);
    seconds -= degrees * 3600 + minutes * 60;
    return sign * (degrees + minutes / 100 + seconds / 10000);
}

double DMS2Rad(double value)
{
    const double sign = value < 0 ? -1 : 1;
    // 12.3015 becomes 123015, which splits into 12, 30 and 15. REST keeps a value just below a
    // whole minute or degree from falling into the one before.
    const double digits = std::fabs(value) * 10000;
    const double degrees = std::floor((digits + REST) / 10000);
    const double minutes = std::floor((digits - degrees * 10000 + REST) / 100);
    const double seconds = digits - degrees * 10000 - minutes * 100;
    return sign * (degrees + minutes / 60 + seconds / 3600) / DEGREES;
}

double BuildDateTime(double date, double time) { return std::floor(date) + (time - std::floor(time)); }

double GetMjd(int year, int month, int day, int hour, int minute, double second)
{
    // January and February count as months 10 and 11 of the year before, so the leap day ends the
    // year. For 17 November 1858 the shift is 0, y is 6658, m is 8 and julian is 2400001, which
    // gives day 0.
    const int shift = (14 - month) / 12;
    const int y = year + 4800 - shift;
    const int m = month + 12 * shift - 3;
    const long julian = day + (153L * m + 2) / 5 + 365L * y + y / 4 - y / 100 + y / 400 - 32045;
    return static_cast<double>(julian - 2400001) + (hour * 3600 + minute * 60 + second) / 86400;
}

bool ValidateDateTime(double mjd) { return std::isfinite(mjd) && mjd > 0; }

}  // namespace Unit
