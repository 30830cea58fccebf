#pragma once

/** Comparison and rounding of measured numbers. */
namespace CTT {

/** Apart by at most 1e-9. */
bool Equal(double a, double b);
/** Apart by at most 1e-6 of the larger one, at least of 1. */
bool Equal(float a, float b);

/** Apart by less than half a unit of the given decimal. */
bool EqualIngoreDigits(double a, double b, int decimals);

bool IsGreaterEqual(double a, double b);
bool IsGreaterEqual(float a, float b);

/** Value is a whole multiple of step within 1e-9; 0 and negative ones count. */
bool IsMultiple(double step, double value, int digits = 0);

/** The nearest whole number, halves away from 0. */
double RoundToDouble(double value);

}  // namespace CTT
