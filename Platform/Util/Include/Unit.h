#pragma once

/** Angles in degrees, minutes and seconds, and days of the modified Julian calendar. */
namespace Unit {

/** D.MMSSss with so many decimals of the seconds, -1 unrounded. Minutes and seconds never reach 60. */
double Rad2DMS(double radians, int decimals = -1);
double DMS2Rad(double value);

/** The day of the first value with the time of day of the second. */
double BuildDateTime(double date, double time);
double GetMjd(int year, int month, int day, int hour = 0, int minute = 0, double second = 0);
bool ValidateDateTime(double mjd);

}  // namespace Unit
