#pragma once

#include <fstream>
#include <string_view>

#include "CVT_ModelFile.h"

namespace CVT {

/**
 * A grid of numbers in a file: text header, empty line, then floats row by row from the south-west corner.
 * Tools/modelfile.cpp writes such files.
 */
class ModelFileC {
public:
    /** The kind, GEOID_FILE or CSCS_FILE, tells the sort of the model, and is thrown when it cannot be read.
     */
    ModelFileC(const std::string& path, ErrorC::KindT kind);

    /** The numbers between the nodes, for radians or metres; false outside the area. */
    bool interpolate(double first, double second, double (&values)[2]) const;

    static ModelFileBodyC readBody(const std::string& path, ErrorC::KindT kind);

private:
    static ModelFileBodyC open(std::ifstream& stream, const std::string& path, ErrorC::KindT kind);
    static bool parse(std::string_view header, ModelFileBodyC& body);
    static bool set(std::string_view key, std::string_view value, ModelFileBodyC& body);

    ModelFileBodyC m_oBody;
    int m_iDepth;
    /** Radians or metres to the unit of the area, and a full turn in it; 0 in a grid. */
    double m_dUnit = 1;
    double m_dTurn = 0;
    std::vector<float> m_vNodes;
};

}  // namespace CVT
