#pragma once

#include "Jobs/FWK_PointSources.h"
#include "Transfer/FWK_ImportModel.h"

#include <istream>
#include <memory>
#include <optional>

namespace FWK::ImportToJobFun {

/** What one record of a data file says of a point. */
struct ImportedPointT {
    bool HasPlace() const { return easting && northing; }
    /** True with an id, and with a place or only a height: half a place is a mistake in the file. */
    bool IsWhole() const { return !pointId.IsEmpty() && (HasPlace() || (height && !easting && !northing)); }
    /** Numbers with a comma are never imported from fields that commas separate. */
    bool IsUsable() const { return IsWhole() && !hasDecimalComma; }
    /** True when nothing but decimal commas keeps the point out. */
    bool NeedsDecimalPoint() const { return IsWhole() && hasDecimalComma; }

    /** Id and code as a job can keep them, which may be only the first letters of what stands in the file:
     * that is in wholeId and wholeCode. */
    StringC pointId;
    StringC code;
    StringC wholeId;
    StringC wholeCode;
    std::optional<double> easting;
    std::optional<double> northing;
    std::optional<double> height;
    /** The place looks like latitude and longitude. */
    bool mayBeDegrees = false;
    /** Although commas separate the fields: the number stands in quotes. */
    bool hasDecimalComma = false;
};

/** Reads a data file record by record. */
class DataFileReaderBaseC {
public:
    /** The reader for the type of the model's file. */
    static std::unique_ptr<DataFileReaderBaseC> Create(const ImportToJobModelC& model);
    virtual ~DataFileReaderBaseC() = default;

    /** False when the file cannot be read. */
    virtual bool openDataFile(const std::string& path);
    /** Empty at the end of the file. What a record does not hold, or holds wrongly, is missing in the point.
     */
    std::optional<ImportedPointT> getNextPoint();
    /** The line of the file in which the last point begins, counted from 1. */
    unsigned long GetLine() const { return m_ulLine; }
    /** True when getNextPoint has stopped in the middle of a very long line, so that the user can cancel: it
     * gave no point, and the next call reads on in the line. */
    bool IsWithinRecord() const { return m_bWithinLine; }
    /** How much of the file has been read, from 0 to 1. */
    double GetPartRead() const { return m_dRead / m_dSize; }
    /** True when the device failed before the whole file was read. */
    bool IsBroken() const { return m_upFile->bad(); }
    /** Points in header lines: their number may have been set for an earlier file. */
    unsigned long GetPointsInHeader() const { return m_ulPointsInHeader; }
    /** The position of a point that was read. */
    SDI::PositionC PositionOf(const ImportedPointT& point) const;

protected:
    explicit DataFileReaderBaseC(const ImportToJobModelC& model) : m_oModel(model) {}

    const ImportToJobModelC& Model() const { return m_oModel; }
    /** False at the end of the file. Of a long line only the beginning is kept. */
    bool readLine(std::string& line);
    /** The next line that is not empty. */
    virtual bool readRecord(std::string& record);
    virtual ImportedPointT parse(const std::string& record) const = 0;
    /** The coordinate source of points from such a file. */
    virtual int Source() const = 0;

    unsigned long m_ulPointsInHeader = 0;

private:
    const ImportToJobModelC& m_oModel;
    std::unique_ptr<std::istream> m_upFile;
    bool m_bWithinLine = false;
    unsigned long m_ulLinesRead = 0;
    unsigned long m_ulLine = 0;
    double m_dSize = 1;
    double m_dRead = 0;
};

/** Fields between separators, in the order that the user has defined. */
class AsciiFileReaderC : public DataFileReaderBaseC {
public:
    explicit AsciiFileReaderC(const ImportToJobModelC& model) : DataFileReaderBaseC(model) {}

    /** Leaves out the header lines. */
    bool openDataFile(const std::string& path) override;

private:
    bool readRecord(std::string& record) override;
    ImportedPointT parse(const std::string& record) const override;
    int Source() const override { return SOURCE_ASCII_IMPORT; }
};

/** Words of 8 or 16 digits, each with its kind and its unit. */
class RsfFileReaderC : public DataFileReaderBaseC {
public:
    explicit RsfFileReaderC(const ImportToJobModelC& model) : DataFileReaderBaseC(model) {}

private:
    ImportedPointT parse(const std::string& record) const override;
    int Source() const override { return SOURCE_OTHER_IMPORT; }
};

}  // namespace FWK::ImportToJobFun
