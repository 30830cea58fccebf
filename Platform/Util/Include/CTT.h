#pragma once

/** Comparison and rounding of measured numbers. */
namespace CTT {

/** Whether the numbers are apart by at most 1e-9. */
bool Equal(double a, double b);
/** Whether the numbers are apart by at most 1e-6 of the larger one, or of 1 if both are smaller. */
bool Equal(float a, float b);

/** Whether the numbers are apart by less than half a unit of the given decimal. */
bool EqualIngoreDigits(double a, double b, int decimals);

bool IsGreaterEqual(double a, double b);
bool IsGreaterEqual(float a, float b);

/** Whether value is a whole multiple of step, within 1e-9; 0 and negative multiples count. */
bool IsMultiple(double step, double value, int digits = 0);

/** The nearest whole number, halves away from 0. */
double RoundToDouble(double value);

}  // namespace CTT
