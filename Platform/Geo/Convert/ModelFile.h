#pragma once

#include <fstream>
#include <string_view>

#include "CVT_ModelFile.h"

namespace CVT {

/**
 * A grid of numbers in a file: text header, empty line, then 32-bit floats, little endian, row by row from
 * the south-west corner. Geoid models have one number a node, the undulation; grid models (type cscs, method
 * in place of coordinates) have two, which are added to latitude and longitude or to north and east.
 *
 *     MODEL 1
 *     type geoid
 *     name EGM96
 *     original egm96_15.gtx
 *     ellipsoid WGS84
 *     coordinates 1
 *     created 60310.5
 *     area 0.785 0.087 0.960 0.297         lower, left, upper, right outermost nodes
 *     size 41 49                           rows, columns
 *
 * Tools/modelfile.cpp makes such files.
 */
class ModelFileC {
public:
    /** Reads the file. The kind is GEOID_FILE or CSCS_FILE: it says which sort of model is wanted, and is the
     * kind of the error when the file cannot be read. */
    ModelFileC(const std::string& path, ErrorC::KindT kind);

    /** The numbers at a place, which is given in radians or metres, interpolated between the
     * nodes. False outside the area. */
    bool interpolate(double first, double second, double (&values)[2]) const;

    static ModelFileBodyC readBody(const std::string& path, ErrorC::KindT kind);

private:
    static ModelFileBodyC open(std::ifstream& stream, const std::string& path, ErrorC::KindT kind);
    static bool parse(std::string_view header, ModelFileBodyC& body);
    static bool set(std::string_view key, std::string_view value, ModelFileBodyC& body);

    ModelFileBodyC m_oBody;
    /** How many numbers a node has. */
    int m_iDepth;
    /** Factor from radians or metres to the unit of the area; and a full turn in that unit, 0 in a grid. */
    double m_dUnit = 1;
    double m_dTurn = 0;
    std::vector<float> m_vNodes;
};

}  // namespace CVT
