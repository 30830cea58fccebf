/*
 * Reads geoid and grid model files and interpolates between their nodes. A file is a short text
 * header, a blank line and then the nodes as floats, one per node for a geoid and two for a grid
 * model. Opening checks the header against the file's length, the constructor then loads the
 * nodes, and interpolate works on them in memory. Any fault in a file ends in the same refusal,
 * with the kind of error that the caller asked for.
 */
#include "ModelFile.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <numbers>

#include "UTL_Files.h"

namespace CVT {

namespace {

constexpr long MOST_NODES = 64'000'000;
constexpr size_t LONGEST_HEADER = 4096;
constexpr std::string_view MARK = "MODEL 1\n";

/** Reads as many numbers as there are variables; false when one is missing or infinite. */
template <class... Numbers>
bool parseNumbers(std::string_view text, Numbers&... numbers)
{
    const auto parse = [&text](auto& number) {
        // With nothing but spaces left the search finds no position, and the minimum then removes
        // the whole rest.
        text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
        const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
        text.remove_prefix(static_cast<size_t>(end - text.data()));
        return error == std::errc() && std::isfinite(static_cast<double>(number));
    };
    // Stops at the first number that fails. Text after the last number counts as a fault too, even
    // a single space.
    return (parse(numbers) && ...) && text.empty();
}

/** A place on the outermost nodes belongs to the model, though conversions leave it a hair beside them. */
constexpr double ROUNDING = 1e-6;

/** Brings a place that rounding has left beside the outermost nodes onto them. False outside the model. */
bool bringOntoNodes(double& place, int count)
{
    const double last = count - 1;
    // Judged before the clamp, which would hide how far off the place was. With 5 nodes, 4.0000005
    // becomes 4 and is inside, while 4.1 is outside; NaN fails both comparisons.
    const bool isInside = place >= -ROUNDING && place <= last + ROUNDING;
    place = std::clamp(place, 0.0, last);
    return isInside;
}

[[noreturn]] void refuse(const std::string& path, ErrorC::KindT kind)
{
    const std::string sort = kind == ErrorC::GEOID_FILE ? "geoid" : "grid";
    // Only the file name goes into the message. Without a separator the search result plus one
    // wraps to 0, which keeps the whole path.
    const std::string name = path.substr(path.find_last_of("\\/") + 1);
    throw ErrorC(kind, ("The " + sort + " model file " + name + " cannot be read.").c_str());
}

}  // namespace

bool ModelFileC::set(std::string_view key, std::string_view value, ModelFileBodyC& body)
{
    const std::string text(value);
    if (key == "type")
        body.m_bGeoid = value == "geoid";
    else if (key == "name")
        body.m_sName = StringC(text);
    else if (key == "original")
        body.m_sOriginal = text;
    else if (key == "ellipsoid")
        body.m_oEllipsoid = EllipsoidC(StringC(text), 0, 0);
    else if (key == "coordinates")
        return parseNumbers(value, body.m_iCoordinates);
    else if (key == "method")
        return parseNumbers(value, body.m_iMethod);
    else if (key == "created")
        return parseNumbers(value, body.m_dCreated);
    else if (key == "area")
        return parseNumbers(value, body.m_dLower, body.m_dLeft, body.m_dUpper, body.m_dRight);
    else if (key == "size")
        return parseNumbers(value, body.m_iRows, body.m_iColumns);
    // An unknown key is passed over and does not make the file unreadable.
    return true;
}

bool ModelFileC::parse(std::string_view header, ModelFileBodyC& body)
{
    while (!header.empty()) {
        const std::string_view line = header.substr(0, header.find('\n'));
        const size_t key = std::min(line.find(' '), line.size());
        if (!set(line.substr(0, key), line.substr(std::min(key + 1, line.size())), body))
            return false;
        // Counts on a line break after every line, the last one included; open cuts the header so
        // that it has one.
        header.remove_prefix(line.size() + 1);
    }
    // Two rows and columns are the least that make a cell to interpolate in. The limit is checked
    // by division so that the product cannot overflow: 8000 columns allow 8000 rows.
    return body.m_iRows >= 2 && body.m_iColumns >= 2 && body.m_iRows <= MOST_NODES / body.m_iColumns &&
           body.m_dLower < body.m_dUpper && body.m_dLeft < body.m_dRight;
}

/** Reads the header and leaves the stream at the first node. Throws when the length of the
 * file does not fit the header. */
ModelFileBodyC ModelFileC::open(std::ifstream& stream, const std::string& path, ErrorC::KindT kind)
{
    const std::string host = UTL::HostPath(path);
    if (host.empty())
        refuse(path, kind);
    // Opened at its end, so that the first position told is the file's length; a file that did not
    // open tells -1 and is refused below.
    stream.open(host, std::ios::binary | std::ios::ate);
    const std::streamoff size = stream.tellg();
    std::string head(LONGEST_HEADER, '\0');
    stream.seekg(0);
    stream.read(head.data(), static_cast<std::streamsize>(head.size()));
    head.resize(static_cast<size_t>(std::max<std::streamsize>(stream.gcount(), 0)));
    // A file shorter than the header buffer leaves the stream in a failed state, in which the
    // later seek and read would do nothing.
    stream.clear();
    const size_t end = head.find("\n\n");
    ModelFileBodyC body;
    if (size <= 0 || end == std::string::npos || !head.starts_with(MARK) ||
        !parse(std::string_view(head).substr(MARK.size(), end + 1 - MARK.size()), body) ||
        body.m_bGeoid != (kind == ErrorC::GEOID_FILE))
        refuse(path, kind);
    const std::streamoff begin = static_cast<std::streamoff>(end) + 2;
    const std::streamoff depth = body.m_bGeoid ? 1 : 2;
    // A grid model of 10 rows and 20 columns must have 2 * 10 * 20 * 4 = 1600 bytes after the
    // blank line, with floats of 4 bytes.
    if (size - begin != depth * body.m_iRows * body.m_iColumns * static_cast<std::streamoff>(sizeof(float)))
        refuse(path, kind);
    stream.seekg(begin);
    return body;
}

ModelFileBodyC ModelFileC::readBody(const std::string& path, ErrorC::KindT kind)
{
    std::ifstream stream;
    return open(stream, path, kind);
}

ModelFileC::ModelFileC(const std::string& path, ErrorC::KindT kind)
{
    std::ifstream stream;
    m_oBody = open(stream, path, kind);
    m_iDepth = m_oBody.m_bGeoid ? 1 : 2;
    m_vNodes.resize(static_cast<size_t>(m_iDepth) * static_cast<size_t>(m_oBody.m_iRows) *
                    static_cast<size_t>(m_oBody.m_iColumns));
    stream.read(reinterpret_cast<char*>(m_vNodes.data()),
                static_cast<std::streamsize>(m_vNodes.size() * sizeof(float)));
    // One infinite or NaN node would spoil each interpolation that touches it, so the whole file
    // is refused.
    if (!stream || !std::ranges::all_of(m_vNodes, [](float value) { return std::isfinite(value); }))
        refuse(path, kind);

    // Keeps only the lowest bit that is set: 12 becomes 4.
    const int method = m_oBody.m_iMethod & -m_oBody.m_iMethod;
    const bool grid =
        m_oBody.m_bGeoid ? !(m_oBody.m_iCoordinates & 1) : method == 1 << (CSCSModelC::CSCS_GRID - 1);
    // Such a model has its area in degrees, while places come in radians. The full turn below is
    // built from this factor and becomes 360.
    if (!m_oBody.m_bGeoid && method == 1)
        m_dUnit = 180 / std::numbers::pi;
    if (!grid)
        m_dTurn = 2 * std::numbers::pi * m_dUnit;
}

bool ModelFileC::interpolate(double first, double second, double (&values)[2]) const
{
    const ModelFileBodyC& area = m_oBody;
    first *= m_dUnit;
    second *= m_dUnit;
    double row = (first - area.m_dLower) / (area.m_dUpper - area.m_dLower) * (area.m_iRows - 1);
    const double perUnit = (area.m_iColumns - 1) / (area.m_dRight - area.m_dLeft);
    // With the left edge at 170 and one column per degree, longitude -175 gives column -345; one
    // turn of 360 makes it 15, which is 185 degrees. The rounding allowance keeps a place a hair
    // left of the edge from being sent a whole turn to the right.
    double column = (second - area.m_dLeft) * perUnit;
    // The area may reach across the 180th meridian, where longitudes begin again.
    if (const double turn = m_dTurn * perUnit; turn > 0)
        column -= turn * std::floor((column + ROUNDING) / turn);
    if (!bringOntoNodes(row, area.m_iRows) || !bringOntoNodes(column, area.m_iColumns))
        return false;
    // A place on the last node uses the cell before it with a weight of 1, so the nodes above and
    // to the right exist.
    const int r = std::min(static_cast<int>(row), area.m_iRows - 2);
    const int c = std::min(static_cast<int>(column), area.m_iColumns - 2);
    const double up = row - r;
    const double along = column - c;
    const size_t step = static_cast<size_t>(m_iDepth);
    // Rows follow one another, and the values of one node stand together.
    const size_t below =
        (static_cast<size_t>(r) * static_cast<size_t>(area.m_iColumns) + static_cast<size_t>(c)) * step;
    const size_t above = below + static_cast<size_t>(area.m_iColumns) * step;
    // Fills one value for a geoid and two for a grid model; with a geoid the caller's second value
    // stays as it was.
    for (size_t part = 0; part < step; ++part)
        values[part] =
            (1 - up) * ((1 - along) * m_vNodes[below + part] + along * m_vNodes[below + step + part]) +
            up * ((1 - along) * m_vNodes[above + part] + along * m_vNodes[above + step + part]);
    return true;
}

GeoidFileBodyC GeoidC::GetGeoidFileBody(const std::string& path)
{
    // Reads and checks the header and the file's length, but does not load the nodes.
    return ModelFileC::readBody(path, ErrorC::GEOID_FILE);
}

void CscsC::CSCS_GetCscsFileBodyData(const std::string& path, CscsFileBodyC& body)
{
    body = ModelFileC::readBody(path, ErrorC::CSCS_FILE);
}

}  // namespace CVT
