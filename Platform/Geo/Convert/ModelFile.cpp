#include "CVT_ModelFile.h"

#include <cmath>
#include <fstream>
#include <sstream>

#include "UTL_Files.h"

namespace CVT {

namespace {

constexpr long MOST_NODES = 16'000'000;

}  // namespace

ModelFileC::ModelFileC(const std::string& path, ErrorC::KindT unreadable)
{
    const std::string host = UTL::HostPath(path);
    std::ifstream stream(host, std::ios::binary);
    bool geoid = false;
    bool good = !host.empty() && stream.good();
    if (good)
        readHeader(stream, geoid, good);
    m_iDepth = geoid ? 1 : 2;
    if (good && agrees()) {
        m_vNodes.resize(static_cast<size_t>(rows) * static_cast<size_t>(columns) *
                        static_cast<size_t>(m_iDepth));
        stream.read(reinterpret_cast<char*>(m_vNodes.data()),
                    static_cast<std::streamsize>(m_vNodes.size() * sizeof(float)));
        good =
            stream.good() && stream.peek() == std::ifstream::traits_type::eof() &&
            std::all_of(m_vNodes.begin(), m_vNodes.end(), [](float value) { return std::isfinite(value); });
    } else {
        good = false;
    }
    if (!good || geoid != (unreadable == ErrorC::GEOID_FILE))
        throw ErrorC(unreadable, unreadable == ErrorC::GEOID_FILE ? "The geoid model file cannot be read."
                                                                  : "The grid model file cannot be read.");
}

void ModelFileC::readHeader(std::istream& stream, bool& geoid, bool& good)
{
    std::string line;
    good = std::getline(stream, line) && line == "MODEL 1";
    while (good && std::getline(stream, line) && !line.empty()) {
        std::istringstream words(line);
        std::string key;
        words >> key;
        const std::string rest = line.substr(std::min(key.size() + 1, line.size()));
        if (key == "type")
            geoid = rest == "geoid";
        else if (key == "name")
            name = StringC(rest);
        else if (key == "original")
            original = rest;
        else if (key == "ellipsoid")
            ellipsoid = StringC(rest);
        else if (key == "coordinates")
            words >> coordinates;
        else if (key == "method")
            words >> method;
        else if (key == "created")
            words >> created;
        else if (key == "area")
            words >> lower >> left >> upper >> right;
        else if (key == "size")
            words >> rows >> columns;
        good = !words.fail();
    }
}

bool ModelFileC::agrees() const
{
    return rows >= 2 && columns >= 2 && rows <= MOST_NODES / columns && std::isfinite(lower) &&
           std::isfinite(left) && std::isfinite(upper) && std::isfinite(right) && lower < upper &&
           left < right;
}

bool ModelFileC::interpolate(double first, double second, double (&values)[2]) const
{
    const double row = (first - lower) / (upper - lower) * (rows - 1);
    const double column = (second - left) / (right - left) * (columns - 1);
    if (!(row >= 0 && row <= rows - 1 && column >= 0 && column <= columns - 1))
        return false;
    const int r = std::min(static_cast<int>(row), rows - 2);
    const int c = std::min(static_cast<int>(column), columns - 2);
    const double up = row - r;
    const double along = column - c;
    for (int part = 0; part < m_iDepth; ++part) {
        const auto node = [&](int i, int k) {
            return static_cast<double>(
                m_vNodes[(static_cast<size_t>(i) * static_cast<size_t>(columns) + static_cast<size_t>(k)) *
                             static_cast<size_t>(m_iDepth) +
                         static_cast<size_t>(part)]);
        };
        values[part] = (1 - up) * ((1 - along) * node(r, c) + along * node(r, c + 1)) +
                       up * ((1 - along) * node(r + 1, c) + along * node(r + 1, c + 1));
    }
    return true;
}

ModelAreaC::ModelAreaC(const ModelFileC& file)
    : m_dLeft(file.left), m_dRight(file.right), m_dUpper(file.upper), m_dLower(file.lower),
      m_dSpaceNS((file.upper - file.lower) / (file.rows - 1)),
      m_dSpaceEW((file.right - file.left) / (file.columns - 1))
{
}

GeoidFileBodyC GeoidC::GetGeoidFileBody(const std::string& path)
{
    return GeoidFileBodyC(ModelFileC(path, ErrorC::GEOID_FILE));
}

void CscsC::CSCS_GetCscsFileBodyData(const std::string& path, CscsFileBodyC& body)
{
    const ModelFileC file(path, ErrorC::CSCS_FILE);
    body.m_sName = file.name;
    body.m_sOriginal = file.original;
    body.m_iMethod = file.method;
    body.m_dCreated = file.created;
    body.m_oArea.emplace(file);
}

}  // namespace CVT
