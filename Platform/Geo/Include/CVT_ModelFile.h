#pragma once

#include "CVT_Converter.h"

namespace CVT {

/**
 * What the header of a model file says: geoid models (*.gem) hold undulations, grid models (*.csc) pairs of
 * corrections. Area and spacing are in the file's own unit: metres in a grid, degrees for method 1, else
 * radians.
 */
class ModelFileBodyC {
public:
    const StringC& GetName() const { return m_sName; }
    /** The file from which the model was made. */
    const std::string& GetOrigFileName() const { return m_sOriginal; }
    /** Null when the file names no ellipsoid. */
    const EllipsoidC* GetEllips() const { return m_oEllipsoid ? &*m_oEllipsoid : nullptr; }
    /** Geoid models: bit 1 latitude and longitude, bit 8 the undulations belong to local heights. */
    int GetCoordType() const { return m_iCoordinates; }
    /** Grid models: the lowest of the bits 1, 2, 4 and 8 names the model kind 1, 2, 3 or 4. */
    int GetMethod() const { return m_iMethod; }
    /** Days, as all dates. */
    double GetFileCreated() const { return m_dCreated; }

    double GetLower() const { return m_dLower; }
    double GetLeft() const { return m_dLeft; }
    double GetUpper() const { return m_dUpper; }
    double GetRight() const { return m_dRight; }
    double GetGridSpaceNS() const { return (m_dUpper - m_dLower) / (m_iRows - 1); }
    double GetGridSpaceEW() const { return (m_dRight - m_dLeft) / (m_iColumns - 1); }

    const ModelFileBodyC& GetGeoidFileArea() const { return *this; }
    const ModelFileBodyC& GetCscsFileArea() const { return *this; }

private:
    friend class ModelFileC;

    bool m_bGeoid = false;
    StringC m_sName;
    std::string m_sOriginal;
    std::optional<EllipsoidC> m_oEllipsoid;
    int m_iCoordinates = 0;
    int m_iMethod = 0;
    double m_dCreated = 0;
    double m_dLower = 0;
    double m_dLeft = 0;
    double m_dUpper = 0;
    double m_dRight = 0;
    int m_iRows = 2;
    int m_iColumns = 2;
};

using GeoidFileBodyC = ModelFileBodyC;
using GeoidFileAreaC = ModelFileBodyC;
using CscsFileBodyC = ModelFileBodyC;
using CscsFileAreaC = ModelFileBodyC;

class GeoidC {
public:
    /** Throws ErrorC for a file that is missing, damaged or of another sort. */
    static GeoidFileBodyC GetGeoidFileBody(const std::string& path);
};

class CscsC {
public:
    /** The header of a grid model; throws as GetGeoidFileBody does. */
    static void CSCS_GetCscsFileBodyData(const std::string& path, CscsFileBodyC& body);
};

}  // namespace CVT
