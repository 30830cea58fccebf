/*
 * Samples a PROJ grid at evenly spaced nodes and writes them as raw floats behind a text header.
 * The nodes are all read before the output is opened, so a grid that fails leaves an existing file
 * alone. Afterwards the grid is sampled again in the middle of each cell and compared with the
 * mean of the four nodes around it. A large difference only brings a warning; every other failure
 * ends the program through fail().
 */
#include <proj.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <ctime>
#include <fstream>
#include <string>
#include <vector>

/**
 * Makes a model file of the instrument from a grid that PROJ reads (GTX, NTv2, GeoTIFF): a
 * geoid model (*.gem) from a grid of undulations, a grid model (*.csc) of kind 2 from a grid of
 * shifts between two datums.
 */
namespace {

constexpr const char* USAGE = "usage: modelfile geoid|cscs GRID SOUTH WEST NORTH EAST STEP NAME FILE\n"
                              "  angles in degrees, STEP between two nodes, at best that of GRID or a whole "
                              "part of it; FILE ends in .gem for a geoid, in .csc for shifts\n";

constexpr double RADIANS = 3.14159265358979323846 / 180;
constexpr double UNIX_EPOCH_MJD = 40587;

[[noreturn]] void fail(const std::string& reason)
{
    std::fprintf(stderr, "modelfile: %s\n", reason.c_str());
    std::exit(1);
}

// The whole text must be a number: "12x" stops early, and "nan" or "inf", which strtod accepts,
// are turned away too.
double parse(const char* text)
{
    char* end = nullptr;
    const double value = std::strtod(text, &end);
    if (end == text || *end != '\0' || !std::isfinite(value))
        fail(std::string("no number: ") + text);
    return value;
}

struct AreaC {
    double south, west, north, east, step;

    // Rounding is needed because 0.3 / 0.1 is slightly below 3 in binary and would lose a row if
    // cut off. A side that is no whole number of steps ends at the nearest node: 47 to 48 by 0.3
    // gives 4 rows, the last at 47.9.
    int rows() const { return static_cast<int>(std::lround((north - south) / step)) + 1; }
    int columns() const { return static_cast<int>(std::lround((east - west) / step)) + 1; }
};

/** The undulation or the two shifts of the grid at every node, row by row from the south-west corner. */
std::vector<float> readNodes(const std::string& grid, bool geoid, const AreaC& area)
{
    // With a multiplier of 1 and a height of 0 going in, the height coming out is the undulation
    // itself; PROJ would otherwise subtract it.
    const std::string operation =
        geoid ? "+proj=vgridshift +multiplier=1 +grids=" + grid : "+proj=hgridshift +grids=" + grid;
    PJ* const shift = proj_create(PJ_DEFAULT_CTX, operation.c_str());
    if (!shift)
        fail("PROJ cannot read " + grid);
    std::vector<float> nodes;
    for (int row = 0; row < area.rows(); ++row)
        for (int column = 0; column < area.columns(); ++column) {
            const PJ_COORD from = proj_coord((area.west + column * area.step) * RADIANS,
                                             (area.south + row * area.step) * RADIANS, 0, 0);
            const PJ_COORD to = proj_trans(shift, geoid ? PJ_FWD : PJ_INV, from);
            // PROJ answers points outside the grid with infinite coordinates, so this test also
            // catches an area that is too large.
            if (!std::isfinite(to.xyz.x) || !std::isfinite(to.xyz.z))
                fail("the grid does not cover the area");
            if (geoid) {
                nodes.push_back(static_cast<float>(to.xyz.z));
            } else {
                nodes.push_back(static_cast<float>(to.xyz.y - from.xyz.y));
                // PROJ answers longitudes within half a turn. A difference of about 360°
                // would leave a shift no decimals.
                nodes.push_back(static_cast<float>(std::remainder(to.xyz.x - from.xyz.x, 360 * RADIANS)));
            }
        }
    proj_destroy(shift);
    return nodes;
}

/** The largest difference between model and grid in the middle between nodes:
 * metres, or radians of shifts. */
double largestError(const std::string& grid, bool geoid, const AreaC& area, const std::vector<float>& nodes)
{
    const double half = area.step / 2;
    // Centres start half a step inside and number one less than the nodes in both directions.
    const std::vector<float> middles =
        readNodes(grid, geoid,
                  {area.south + half, area.west + half, area.south + (area.rows() - 1) * area.step - half,
                   area.west + (area.columns() - 1) * area.step - half, area.step});
    const size_t depth = geoid ? 1 : 2, line = depth * static_cast<size_t>(area.columns());
    double largest = 0;
    for (size_t i = 0; i < middles.size(); ++i) {
        // A row of centres is one node shorter than a row of nodes, so each finished row adds one
        // node to the index. With 4 columns of undulations, centre 4 is the second of the second
        // row and belongs to node 4 + 4 / 3 = 5.
        const float* const node = &nodes[i + i / (line - depth) * depth];
        const double mean = (double(node[0]) + node[depth] + node[line] + node[line + depth]) / 4;
        largest = std::max(largest, std::fabs(middles[i] - mean));
    }
    return largest;
}

}  // namespace

int main(int count, char** arguments)
{
    if (count != 10 || (arguments[1] != std::string("geoid") && arguments[1] != std::string("cscs"))) {
        std::fputs(USAGE, stderr);
        return 2;
    }
    const bool geoid = arguments[1] == std::string("geoid");
    const std::string grid = arguments[2];
    const AreaC area{parse(arguments[3]), parse(arguments[4]), parse(arguments[5]), parse(arguments[6]),
                     parse(arguments[7])};
    // The step is tested first because rows() and columns() divide by it.
    if (!(area.step > 0) || area.rows() < 2 || area.columns() < 2)
        fail("the area is empty");
    const std::vector<float> nodes = readNodes(grid, geoid, area);

    std::ofstream file(arguments[9], std::ios::binary);
    // With 17 digits the doubles in the header read back exactly.
    file.precision(17);
    file << "MODEL 1\ntype " << arguments[1] << "\nname " << arguments[8] << "\noriginal "
         << grid.substr(grid.find_last_of('/') + 1) << "\nellipsoid WGS84\n"
         << (geoid ? "coordinates 1" : "method 2") << "\ncreated "
         << UNIX_EPOCH_MJD + static_cast<double>(std::time(nullptr)) / 86400 << "\narea "
         << area.south * RADIANS << ' ' << area.west * RADIANS << ' '
         << (area.south + (area.rows() - 1) * area.step) * RADIANS << ' '
         << (area.west + (area.columns() - 1) * area.step) * RADIANS << "\nsize " << area.rows() << ' '
         << area.columns() << "\n\n";
    file.write(reinterpret_cast<const char*>(nodes.data()),
               static_cast<std::streamsize>(nodes.size() * sizeof(float)));
    // Closing flushes the buffer, so a full disk shows in the state tested next.
    file.close();
    if (!file)
        fail(std::string("cannot write ") + arguments[9]);
    constexpr double EARTH_RADIUS = 6378137, SEEN = 0.002;
    // Shifts in longitude are not shortened by the cosine of the latitude, so for them the figure
    // is an upper bound.
    const double error = largestError(grid, geoid, area, nodes) * (geoid ? 1 : EARTH_RADIUS);
    if (error > SEEN)
        std::fprintf(stderr, "modelfile: between its nodes the model misses the grid by up to %.3f m\n",
                     error);
}
