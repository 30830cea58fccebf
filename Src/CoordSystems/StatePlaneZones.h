/*
 * Holds the projection constants of the zones in two constant tables, one for Lambert conic zones
 * with two standard parallels and one for transverse Mercator zones with a scale on the central
 * meridian. The rows are plain aggregates and reach the reader unconverted. A state can be spread
 * over both tables: Florida North, New York Long Island and Alaska Zone 10 are Lambert, the other
 * zones listed for these states are Mercator. A search by state therefore has to go through both.
 */
#pragma once

/** The zones of the State Plane Coordinate System of 1983 in metres. Angles are written 3750 for 37 degrees
 * 50 minutes; longitudes count to the west. */
namespace FWK::StatePlane {

// The rows are filled by position and the last four members are all int, so a change of their
// order still compiles and puts a latitude where a parallel belongs. In each row latitude is below
// parallel1 and parallel1 below parallel2, such as 3750, 3827, 3945 for Colorado Central. No scale
// is needed, as it is 1 on both parallels and follows from them elsewhere.
struct LambertZoneT {
    const wchar_t* name;
    // The easting of points on the central meridian. Some zones have fractions of a metre, hence
    // the double: rounding Colorado's 914401.8289 to 914402 would move its points by about 17 cm.
    double falseEasting;
    // The northing where latitude and longitude cross, not at the equator. In Colorado Central, 37
    // degrees 50 minutes north on the central meridian has the northing 304800.6096.
    double falseNorthing;
    // To unpack, 3750 / 100 gives 37 degrees and 3750 % 100 gives 50 minutes, together 37.8333
    // degrees. Plain division by 100.0 would give 37.5, which is 20 minutes or about 37 km off.
    int latitude;
    // The central meridian, positive although it lies in the west: 11615 for California Zone 6
    // becomes -116.25 degrees where longitudes count to the east. Values below 100 degrees must
    // have no leading zero, since C++ reads 07030 as octal, which is 3608.
    int longitude;
    int parallel1;
    // Must differ from parallel1, because with equal values the usual formula for the cone
    // constant of two parallels divides zero by zero.
    int parallel2;
};

// clang-format off
inline constexpr LambertZoneT LAMBERT_ZONES[] = {
    {L"Alaska Zone 10 NAD83", 1000000, 0, 5100, 17600, 5150, 5350},
    {L"Arkansas North NAD83", 400000, 0, 3420, 9200, 3456, 3614},
    {L"Arkansas South NAD83", 400000, 400000, 3240, 9200, 3318, 3446},
    {L"California Zone 1 NAD83", 2000000, 500000, 3920, 12200, 4000, 4140},
    {L"California Zone 2 NAD83", 2000000, 500000, 3740, 12200, 3820, 3950},
    {L"California Zone 3 NAD83", 2000000, 500000, 3630, 12030, 3704, 3826},
    {L"California Zone 4 NAD83", 2000000, 500000, 3520, 11900, 3600, 3715},
    {L"California Zone 5 NAD83", 2000000, 500000, 3330, 11800, 3402, 3528},
    {L"California Zone 6 NAD83", 2000000, 500000, 3210, 11615, 3247, 3353},
    {L"Colorado Central NAD83", 914401.8289, 304800.6096, 3750, 10530, 3827, 3945},
    {L"Colorado North NAD83", 914401.8289, 304800.6096, 3920, 10530, 3943, 4047},
    {L"Colorado South NAD83", 914401.8289, 304800.6096, 3640, 10530, 3714, 3826},
    {L"Connecticut NAD83", 304800.6096, 152400.3048, 4050, 7245, 4112, 4152},
    {L"Florida North NAD83", 600000, 0, 2900, 8430, 2935, 3045},
    {L"Iowa North NAD83", 1500000, 1000000, 4130, 9330, 4204, 4316},
    {L"Iowa South NAD83", 500000, 0, 4000, 9330, 4037, 4147},
    {L"Kansas North NAD83", 400000, 0, 3820, 9800, 3843, 3947},
    {L"Kansas South NAD83", 400000, 400000, 3640, 9830, 3716, 3834},
    {L"Kentucky North NAD83", 500000, 0, 3730, 8415, 3758, 3858},
    {L"Kentucky South NAD83", 500000, 500000, 3620, 8545, 3644, 3756},
    {L"Louisiana North NAD83", 1000000, 0, 3030, 9230, 3110, 3240},
    {L"Louisiana Offshore NAD83", 1000000, 0, 2530, 9120, 2610, 2750},
    {L"Louisiana South NAD83", 1000000, 0, 2830, 9120, 2918, 3042},
    {L"Maryland NAD83", 400000, 0, 3740, 7700, 3818, 3927},
    {L"Massachussetts Island NAD83", 500000, 0, 4100, 7030, 4117, 4129},
    {L"Massachussetts Mainland NAD83", 200000, 750000, 4100, 7130, 4143, 4241},
    {L"Michigan Central NAD83", 6000000, 0, 4319, 8422, 4411, 4542},
    {L"Michigan North NAD83", 8000000, 0, 4447, 8700, 4529, 4705},
    {L"Michigan South NAD83", 4000000, 0, 4130, 8422, 4206, 4340},
    {L"Minnesota Central NAD83", 800000, 100000, 4500, 9415, 4537, 4703},
    {L"Minnesota North NAD83", 800000, 100000, 4630, 9306, 4702, 4838},
    {L"Minnesota South NAD83", 800000, 100000, 4300, 9400, 4347, 4513},
    {L"Montana NAD83", 600000, 0, 4415, 10930, 4500, 4900},
    {L"Nebraska NAD83", 500000, 0, 3950, 10000, 4000, 4300},
    {L"New York Long Island NAD83", 300000, 0, 4010, 7400, 4040, 4102},
    {L"North Carolina NAD83", 609601.22, 0, 3345, 7900, 3420, 3610},
    {L"North Dakota North NAD83", 600000, 0, 4700, 10030, 4726, 4844},
    {L"North Dakota South NAD83", 600000, 0, 4540, 10030, 4611, 4729},
    {L"Ohio North NAD83", 600000, 0, 3940, 8230, 4026, 4142},
    {L"Ohio South NAD83", 600000, 0, 3800, 8230, 3844, 4002},
    {L"Oklahoma North NAD83", 600000, 0, 3500, 9800, 3534, 3646},
    {L"Oklahoma South NAD83", 600000, 0, 3320, 9800, 3356, 3514},
    {L"Oregon North NAD83", 2500000, 0, 4340, 12030, 4420, 4600},
    {L"Oregon South NAD83", 1500000, 0, 4140, 12030, 4220, 4400},
    {L"Pennsylvania North NAD83", 600000, 0, 4010, 7745, 4053, 4157},
    {L"Pennsylvania South NAD83", 600000, 0, 3920, 7745, 3956, 4058},
    {L"Puerto Rico and Virgin Island", 200000, 200000, 1750, 6626, 1802, 1826},
    {L"South Carolina NAD83", 609600, 0, 3150, 8100, 3230, 3450},
    {L"South Dakota North NAD83", 600000, 0, 4350, 10000, 4425, 4541},
    {L"South Dakota South NAD83", 600000, 0, 4220, 10020, 4250, 4424},
    {L"Tennessee NAD83", 600000, 0, 3420, 8600, 3515, 3625},
    {L"Texas Central NAD83", 700000, 3000000, 2940, 10020, 3007, 3153},
    {L"Texas North Central NAD83", 600000, 2000000, 3140, 9830, 3208, 3358},
    {L"Texas North NAD83", 200000, 1000000, 3400, 10130, 3439, 3611},
    {L"Texas South Central NAD83", 600000, 4000000, 2750, 9900, 2823, 3017},
    {L"Texas South NAD83", 300000, 5000000, 2540, 9830, 2610, 2750},
    {L"Utah Central NAD83", 500000, 2000000, 3820, 11130, 3901, 4039},
    {L"Utah North NAD83", 500000, 1000000, 4020, 11130, 4043, 4147},
    {L"Utah South NAD83", 500000, 3000000, 3640, 11130, 3713, 3821},
    {L"Virginia North NAD83", 3500000, 2000000, 3740, 7830, 3802, 3912},
    {L"Virginia South NAD83", 3500000, 1000000, 3620, 7830, 3646, 3758},
    {L"Washington North NAD83", 500000, 0, 4700, 12050, 4730, 4844},
    {L"Washington South NAD83", 500000, 0, 4520, 12030, 4550, 4720},
    {L"West Virgina North NAD83", 600000, 0, 3830, 7930, 3900, 4015},
    {L"West Virginia South NAD83", 600000, 0, 3700, 8100, 3729, 3853},
    {L"Wisconsin Central NAD83", 600000, 0, 4350, 9000, 4415, 4530},
    {L"Wisconsin North NAD83", 600000, 0, 4510, 9000, 4534, 4646},
    {L"Wisconsin South NAD83", 600000, 0, 4200, 9000, 4244, 4404},
};
// clang-format on

struct MercatorZoneT {
    // Different names can stand for the same projection: New Jersey (New York East) and New York
    // East (New Jersey) differ in width only, 2 against 3. Georgia West precedes Georgia East, so
    // the table is not sorted for a binary search.
    const wchar_t* name;
    double falseEasting;
    double falseNorthing;
    // Northings count from here, starting at falseNorthing; 3445 for Nevada is 34.75 degrees. A
    // wrong value moves the whole zone north or south but leaves eastings and scale alone.
    int latitude;
    int longitude;
    // Applies on the central meridian: with 0.9999, 1000 m on the ellipsoid become 999.9 m on the
    // grid. Repeating fractions are rounded to eleven decimals, such as 0.99993333333 for 1 -
    // 1/15000, which makes about 0.003 mm over 1000 km.
    double scale;
    /** Degrees. */
    int width;
};

// clang-format off
inline constexpr MercatorZoneT MERCATOR_ZONES[] = {
    {L"Alabama East NAD83", 200000, 0, 3030, 8550, 0.99996, 2},
    {L"Alabama West NAD83", 600000, 0, 3000, 8730, 0.99993333333, 2},
    {L"Alaska Zone 2 NAD83", 500000, 0, 5400, 14200, 0.9999, 4},
    {L"Alaska Zone 3 NAD83", 500000, 0, 5400, 14600, 0.9999, 4},
    {L"Alaska Zone 4 NAD83", 500000, 0, 5400, 15000, 0.9999, 4},
    {L"Alaska Zone 5 NAD83", 500000, 0, 5400, 15400, 0.9999, 4},
    {L"Alaska Zone 6 NAD83", 500000, 0, 5400, 15800, 0.9999, 4},
    {L"Alaska Zone 7 NAD83", 500000, 0, 5400, 16200, 0.9999, 4},
    {L"Alaska Zone 8 NAD83", 500000, 0, 5400, 16600, 0.9999, 4},
    {L"Alaska Zone 9 NAD83", 500000, 0, 5400, 17000, 0.9999, 4},
    {L"Arizona Central NAD83", 213360, 0, 3100, 11155, 0.9999, 3},
    {L"Arizona East NAD83", 213360, 0, 3100, 11010, 0.9999, 3},
    {L"Arizona West NAD83", 213360, 0, 3100, 11345, 0.99993333333, 3},
    {L"Delaware NAD83", 200000, 0, 3800, 7525, 0.999995, 1},
    {L"Florida East NAD83", 200000, 0, 2420, 8100, 0.99994117647, 3},
    {L"Florida West NAD83", 200000, 0, 2420, 8200, 0.99994117647, 3},
    {L"Georgia West NAD83", 700000, 0, 3000, 8410, 0.9999, 3},
    {L"Georgia East NAD83", 200000, 0, 3000, 8210, 0.9999, 3},
    {L"Hawaii Zone 1 NAD83", 500000, 0, 1850, 15530, 0.99996666667, 2},
    {L"Hawaii Zone 2 NAD83", 500000, 0, 2020, 15640, 0.99996666667, 2},
    {L"Hawaii Zone 3 NAD83", 500000, 0, 2110, 15800, 0.99999, 2},
    {L"Hawaii Zone 4 NAD83", 500000, 0, 2150, 15930, 0.99999, 2},
    {L"Hawaii Zone 5 NAD83", 500000, 0, 2140, 16010, 1.0, 2},
    {L"Idaho Central NAD83", 500000, 0, 4140, 11400, 0.99994736842, 3},
    {L"Idaho East NAD83", 200000, 0, 4140, 11210, 0.99994736842, 3},
    {L"Idaho West NAD83", 800000, 0, 4140, 11545, 0.99993333333, 3},
    {L"Illinois East NAD83", 300000, 0, 3640, 8820, 0.999975, 3},
    {L"Illinois West NAD83", 700000, 0, 3640, 9010, 0.99994117647, 3},
    {L"Indiana East NAD83", 100000, 250000, 3730, 8540, 0.99996666667, 2},
    {L"Indiana West NAD83", 900000, 250000, 3730, 8705, 0.99996666667, 2},
    {L"Maine East NAD83", 300000, 0, 4340, 6830, 0.9999, 3},
    {L"Maine West NAD83", 900000, 0, 4250, 7010, 0.99996666667, 2},
    {L"Mississippi East NAD83", 300000, 0, 2930, 8850, 0.99995, 2},
    {L"Mississippi West NAD83", 700000, 0, 2930, 9020, 0.99995, 3},
    {L"Missouri Central NAD83", 500000, 0, 3550, 9230, 0.99993333333, 3},
    {L"Missouri East NAD83", 250000, 0, 3550, 9030, 0.99993333333, 3},
    {L"Missouri West NAD83", 850000, 0, 3610, 9430, 0.99994117647, 3},
    {L"Nevada Central NAD83", 500000, 6000000, 3445, 11640, 0.9999, 3},
    {L"Nevada East NAD83", 200000, 8000000, 3445, 11535, 0.9999, 3},
    {L"Nevada West NAD83", 800000, 4000000, 3445, 11835, 0.9999, 3},
    {L"New Hampshire NAD83", 300000, 0, 4230, 7140, 0.99996666667, 2},
    {L"New Jersey (New York East)", 150000, 0, 3850, 7430, 0.9999, 2},
    {L"New Mexico Central NAD83", 500000, 0, 3100, 10615, 0.9999, 3},
    {L"New Mexico East NAD83", 165000, 0, 3100, 10420, 0.99990909091, 3},
    {L"New Mexico West NAD83", 830000, 0, 3100, 10750, 0.99991666667, 3},
    {L"New York Central NAD83", 250000, 0, 4000, 7635, 0.9999375, 3},
    {L"New York East (New Jersey)", 150000, 0, 3850, 7430, 0.9999, 3},
    {L"New York West NAD83", 350000, 0, 4000, 7835, 0.9999375, 3},
    {L"Rhode Island NAD83", 100000, 0, 4105, 7130, 0.99999375, 1},
    {L"Vermont NAD83", 500000, 0, 4230, 7230, 0.99996428571, 2},
    {L"Wyoming East Central NAD83", 400000, 100000, 4030, 10720, 0.9999375, 3},
    {L"Wyoming East NAD83", 200000, 0, 4030, 10510, 0.9999375, 3},
    {L"Wyoming West Central NAD83", 600000, 0, 4030, 10845, 0.9999375, 3},
    {L"Wyoming West NAD83", 800000, 100000, 4030, 11005, 0.9999375, 3},
};
// clang-format on

}  // namespace FWK::StatePlane
