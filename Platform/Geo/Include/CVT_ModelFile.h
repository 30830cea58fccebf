#pragma once

#include "CVT_Converter.h"

namespace CVT {

/**
 * A grid of numbers in a file: text header, empty line, then floats row by row from the south-west corner.
 * Geoid models (*.gem) hold undulations, grid models (*.csc) pairs of corrections.
 */
class ModelFileC {
public:
    /** Throws ErrorC of that kind when the file is missing or its parts do not agree. */
    ModelFileC(const std::string& path, ErrorC::KindT unreadable);

    /** Corrections between the nodes; false outside the area. */
    bool interpolate(double first, double second, double (&values)[2]) const;

    StringC name;
    std::string original;
    StringC ellipsoid;
    int coordinates = 0;
    int method = 0;
    double created = 0;
    double lower = 0;
    double left = 0;
    double upper = 0;
    double right = 0;
    int rows = 0;
    int columns = 0;

private:
    void readHeader(std::istream& stream, bool& geoid, bool& good);
    bool agrees() const;

    int m_iDepth = 1;
    std::vector<float> m_vNodes;
};

/** Area and spacing of a model. */
class ModelAreaC {
public:
    explicit ModelAreaC(const ModelFileC& file);

    double GetLeft() const { return m_dLeft; }
    double GetRight() const { return m_dRight; }
    double GetUpper() const { return m_dUpper; }
    double GetLower() const { return m_dLower; }
    double GetGridSpaceNS() const { return m_dSpaceNS; }
    double GetGridSpaceEW() const { return m_dSpaceEW; }

private:
    double m_dLeft, m_dRight, m_dUpper, m_dLower, m_dSpaceNS, m_dSpaceEW;
};

class GeoidFileAreaC : public ModelAreaC {
public:
    explicit GeoidFileAreaC(const ModelFileC& file)
        : ModelAreaC(file), m_sEllipsoid(file.ellipsoid), m_sName(file.name)
    {
    }
    const StringC& GetEllips() const { return m_sEllipsoid; }
    const StringC& GetName() const { return m_sName; }

private:
    StringC m_sEllipsoid;
    StringC m_sName;
};

class GeoidFileBodyC : public ModelAreaC {
public:
    explicit GeoidFileBodyC(const ModelFileC& file)
        : ModelAreaC(file), m_oArea(file), m_iCoordinates(file.coordinates), m_dCreated(file.created)
    {
    }
    const GeoidFileAreaC& GetGeoidFileArea() const { return m_oArea; }
    /** Null without. */
    const StringC* GetEllips() const
    {
        return m_oArea.GetEllips().IsEmpty() ? nullptr : &m_oArea.GetEllips();
    }
    int GetCoordType() const { return m_iCoordinates; }
    double GetFileCreated() const { return m_dCreated; }

private:
    GeoidFileAreaC m_oArea;
    int m_iCoordinates;
    double m_dCreated;
};

class GeoidC {
public:
    /** Throws ErrorC. */
    static GeoidFileBodyC GetGeoidFileBody(const std::string& path);
};

using CscsFileAreaC = ModelAreaC;

class CscsFileBodyC {
public:
    const StringC& GetName() const { return m_sName; }
    const std::string& GetOrigFileName() const { return m_sOriginal; }
    int GetMethod() const { return m_iMethod; }
    double GetFileCreated() const { return m_dCreated; }
    const CscsFileAreaC& GetCscsFileArea() const { return *m_oArea; }

private:
    friend class CscsC;

    StringC m_sName;
    std::string m_sOriginal;
    int m_iMethod = 0;
    double m_dCreated = 0;
    std::optional<CscsFileAreaC> m_oArea;
};

class CscsC {
public:
    /** Throws ErrorC. */
    static void CSCS_GetCscsFileBodyData(const std::string& path, CscsFileBodyC& body);
};

}  // namespace CVT
