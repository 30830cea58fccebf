#include <benchmark/benchmark.h>
#include <proj.h>

#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <map>
#include <numbers>
#include <random>

#include "CVT_Converter.h"
#include "UTL_Files.h"

/**
 * The converter against the bare PROJ below it, on the same positions and in the same run. The bare side does
 * all of its work in one prepared pipeline.
 */
namespace {

constexpr double RADIANS = std::numbers::pi / 180;
constexpr int POSITIONS = 1000;

#define BESSEL "+a=6377397.155 +rf=299.1528128"
#define GRID "+proj=tmerc +lat_0=0 +lon_0=9 +k_0=1 +x_0=3500000 +y_0=0 " BESSEL
#define SHIFT                                                                                                \
    "+step +proj=cart +ellps=WGS84 +step +proj=helmert +convention=coordinate_frame +exact +x=-598.1 "       \
    "+y=-73.7 +z=-418.2 +rx=-0.202 +ry=-0.045 +rz=2.455 +s=-6.7 +step +inv +proj=cart " BESSEL

constexpr const char* PLAIN = GRID;
constexpr const char* SHIFTED = "+proj=pipeline " SHIFT " +step " GRID;
constexpr const char* WITH_GEOID =
    "+proj=pipeline +step +inv +proj=vgridshift +grids=egm96_15.gtx +multiplier=1 "
    "+step +proj=push +v_3 " SHIFT " +step +proj=pop +v_3 +step " GRID;

struct ComparisonC {
    const char* name;
    const char* pipeline;
    bool datum;
    bool geoid;
    bool back;
};

constexpr ComparisonC COMPARISONS[] = {
    {"local latitude and longitude to grid", PLAIN, false, false, false},
    {"WGS84 to grid with datum shift", SHIFTED, true, false, false},
    {"WGS84 to grid with datum shift and geoid", WITH_GEOID, true, true, false},
    {"grid to WGS84 with datum shift and geoid", WITH_GEOID, true, true, true},
};
constexpr double MUST = 2;

CVT::ConverterC makeConverter(const ComparisonC& work)
{
    const CVT::EllipsoidC bessel("Bessel", 6377397.155, 1 / 299.1528128);
    CVT::TransverseMercatorPrjParamC grid;
    grid.SetLambda0(9 * RADIANS);
    grid.SetFalseE(3500000);
    const CVT::ProjectionC projection("Grid", grid);
    constexpr double SECOND = RADIANS / 3600;
    CVT::Helmert3dTrfParamC helmert;
    helmert.SetShiftdX(-598.1);
    helmert.SetShiftdY(-73.7);
    helmert.SetShiftdZ(-418.2);
    helmert.SetRotationX(-0.202 * SECOND);
    helmert.SetRotationY(-0.045 * SECOND);
    helmert.SetRotationZ(2.455 * SECOND);
    helmert.SetScale(1 - 6.7e-6);
    const CVT::TransformationC datum("Datum", helmert);
    const CVT::GeoidModelC geoid("EGM96", "\\Models\\EGM96.gem", 2, 0);
    return CVT::ConverterC({2, &bessel, work.geoid ? &geoid : nullptr, nullptr, &projection,
                            work.datum ? &datum : nullptr, nullptr, nullptr, "Bench", 1, 0});
}

void convert(const CVT::ConverterC& converter, const ComparisonC& work, SDI::PositionC& position)
{
    if (work.back) {
        converter.Convert2WGS84EllipsoidalPosition(position, position);
        return;
    }
    converter.Convert2LocalGridPosition(position, position);
    if (work.geoid)
        converter.Transform2OrthoHgt(position);
}

/** The places that both sides convert, and the conversion by PROJ. Its results are compared with those of the
 * library: both must do the same work. */
class PlacesC {
public:
    explicit PlacesC(const ComparisonC& work)
        : m_poPipeline(proj_create(PJ_DEFAULT_CTX, work.pipeline)), m_eWay(work.back ? PJ_INV : PJ_FWD)
    {
        if (!m_poPipeline) {
            std::fprintf(stderr, "PROJ does not know: %s\n", work.pipeline);
            std::exit(1);
        }
        std::mt19937 random(1);
        std::uniform_real_distribution<double> latitude(47.5 * RADIANS, 54 * RADIANS);
        std::uniform_real_distribution<double> longitude(7 * RADIANS, 11 * RADIANS);
        for (PJ_COORD& place : places) {
            place = proj_coord(longitude(random), latitude(random), 300, 0);
            if (work.back)
                place = proj_trans(m_poPipeline, PJ_FWD, place);
        }
    }
    ~PlacesC() { proj_destroy(m_poPipeline); }
    PlacesC(const PlacesC&) = delete;
    PlacesC& operator=(const PlacesC&) = delete;

    PJ_COORD convert(const PJ_COORD& place) const { return proj_trans(m_poPipeline, m_eWay, place); }

    std::array<PJ_COORD, POSITIONS> places;

private:
    PJ* m_poPipeline;
    PJ_DIRECTION m_eWay;
};

SDI::PositionC positionOf(const PJ_COORD& place, const ComparisonC& work)
{
    const SDI::CoordinateReferenceSystemC crs = work.back    ? SDI::CoordinateReferenceSystemC(3, 1, 2)
                                                : work.datum ? SDI::CoordinateReferenceSystemC(2, 0, 1)
                                                             : SDI::CoordinateReferenceSystemC(2, 1, 1);
    return {crs, {place.xyz.y, place.xyz.x, place.xyz.z}};
}

void runLibrary(benchmark::State& state, const ComparisonC& work)
{
    const PlacesC places(work);
    const CVT::ConverterC converter = makeConverter(work);
    std::vector<SDI::PositionC> positions;
    for (const PJ_COORD& place : places.places) {
        SDI::PositionC position = positions.emplace_back(positionOf(place, work));
        convert(converter, work, position);
        const PJ_COORD bare = places.convert(place);
        // PROJ makes the datum shift with the orthometric height here, which moves a place by a millimetre.
        constexpr double SAME = 0.002;
        const double unit = work.back ? 6378137 : 1;
        if (std::hypot(position.GetOrd1() - bare.xyz.y, position.GetOrd2() - bare.xyz.x) * unit > SAME ||
            std::fabs(position.GetOrd3() - bare.xyz.z) > SAME) {
            std::fprintf(stderr, "%s: both sides must convert alike\n", work.name);
            std::exit(1);
        }
    }
    for (auto _ : state)
        for (SDI::PositionC position : positions) {
            convert(converter, work, position);
            benchmark::DoNotOptimize(position);
        }
}

void runBare(benchmark::State& state, const ComparisonC& work)
{
    const PlacesC places(work);
    for (auto _ : state)
        for (const PJ_COORD& place : places.places)
            benchmark::DoNotOptimize(places.convert(place));
}

/** Of several runs the quickest counts: the others were disturbed. */
class ReporterC : public benchmark::BenchmarkReporter {
public:
    bool ReportContext(const Context&) override { return true; }

    void ReportRuns(const std::vector<Run>& runs) override
    {
        for (const Run& run : runs) {
            if (run.run_type == Run::RT_Iteration) {
                double& best = m_adTimes.try_emplace(run.run_name.function_name, HUGE_VAL).first->second;
                best = std::min(best, run.GetAdjustedCPUTime() / POSITIONS);
            }
        }
    }

    void Finalize() override
    {
        std::printf("%-46s %11s %11s %6s   %s\n", "one position", "library ns", "PROJ ns", "ratio",
                    "at most");
        for (const ComparisonC& work : COMPARISONS) {
            const auto library = m_adTimes.find(std::string(work.name) + "/library");
            const auto bare = m_adTimes.find(std::string(work.name) + "/PROJ");
            if (library != m_adTimes.end() && bare != m_adTimes.end())
                std::printf("%-46s %11.0f %11.0f %6.2f   %.0f times\n", work.name, library->second,
                            bare->second, library->second / bare->second, MUST);
        }
    }

private:
    std::map<std::string, double> m_adTimes;
};

}  // namespace

/** All options are those of Google Benchmark. */
int main(int count, char** arguments)
{
    benchmark::Initialize(&count, arguments);
    const std::string folder =
        std::filesystem::read_symlink("/proc/self/exe").parent_path().string() + "/models";
    UTL::SetRoots([&folder](const std::string& root) { return root == "models" ? folder : std::string(); });
    constexpr int REPETITIONS = 10;
    for (const ComparisonC& work : COMPARISONS) {
        benchmark::RegisterBenchmark((std::string(work.name) + "/library").c_str(), runLibrary, work)
            ->Repetitions(REPETITIONS);
        benchmark::RegisterBenchmark((std::string(work.name) + "/PROJ").c_str(), runBare, work)
            ->Repetitions(REPETITIONS);
    }
    ReporterC reporter;
    benchmark::RunSpecifiedBenchmarks(&reporter);
}
