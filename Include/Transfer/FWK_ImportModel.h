#pragma once

#include "GUI_Model.h"
#include "Jobs/FWK_AppSystemInfo.h"
#include "Transfer/FWK_DataFiles.h"

namespace FWK {

/** How points are read from a data file, and into which job. It is kept in the configuration set. */
class ImportToJobModelC : public GUI::ModelC {
public:
    /** What separates the fields of a text file. A new one comes last. It also belongs into LoadConfig, as
     * the highest value that is read, into GenerateExampleStr, into DELIMITERS in FWK_ImportReaders.cpp, and
     * into the choice of DefineAsciiImportDlgC. */
    enum DelimiterT : unsigned char { DEL_COMMA, DEL_SPACE, DEL_TAB, DEL_SEMICOLON, DEL_LINE_FEED };

    /** Begins with the settings of the last import. */
    ImportToJobModelC();

    void SetDefault();
    void SetImportAsciiDefault();
    void SetImportRsfDefault();
    /** False when there is no record of this version: then the model has the defaults. */
    bool LoadConfig();
    bool StoreConfig() const;

    /** How a line of the file looks: "P,E,N,H,,,,,,". */
    StringC GenerateExampleStr() const;

    /** Path of the chosen file; empty when none is chosen. */
    std::string GetDataFilePath() const;

    UTL_FIELD(DeviceT, FromDevice, DEV_PCCard)
    UTL_FIELD(ImportDataT, DataFileType, IDT_ASCII)
    /** Whether what is measured takes the place of the imported points; asked for each file. */
    UTL_FIELD(bool, Estimated, false)
    UTL_FIELD(AppSystemInfoC::eDevicesT, ToJobDevice, AppSystemInfoC::GetDefaultDevice())

    // One value for each type of file
    const StringC& GetDbFileName() const { return OfType().dbFileName; }
    void SetDbFileName(const StringC& name) { OfType().dbFileName = name; }
    const StringC& GetToJobName() const { return OfType().jobName; }
    void SetToJobName(const StringC& name) { OfType().jobName = name; }
    const StringC& GetDataFileName() const { return OfType().fileName; }
    void SetDataFileName(const StringC& name) { OfType().fileName = name; }
    /** 0 orthometric, 1 ellipsoidal. */
    unsigned char GetHeightType() const { return OfType().heightType; }
    void SetHeightType(unsigned char type) { OfType().heightType = type; }

    /** 1: eastings change their sign. */
    UTL_FIELD(unsigned char, EastingImport, 0)

    // Text with separators. A position is the number of the field, 0 when the file does not have it.
    UTL_FIELD(unsigned char, HeaderLineNr, 0)
    UTL_FIELD(unsigned char, Delimiter, DEL_COMMA)
    UTL_FIELD(unsigned char, PtIdPos, 1)
    UTL_FIELD(unsigned char, EastingPos, 2)
    UTL_FIELD(unsigned char, NorthingPos, 3)
    UTL_FIELD(unsigned char, HeightPos, 4)
    UTL_FIELD(unsigned char, CodePos, 0)
    /** The number of lines of a point, when each field has a line of its own. */
    UTL_FIELD(unsigned char, LineNrPerPt, 4)
    /** Several spaces separate like one. */
    UTL_FIELD(bool, MultiSpace, true)

    // Files of words
    /** The words of easting and northing have changed places. */
    UTL_FIELD(bool, SwitchWi, false)
    UTL_FIELD(bool, IsUsFeet, true)

private:
    struct OfTypeT {
        StringC dbFileName;
        StringC jobName;
        StringC fileName;
        unsigned char heightType = 0;
    };
    OfTypeT& OfType() { return m_aoTypes[GetDataFileType()]; }
    const OfTypeT& OfType() const { return m_aoTypes[GetDataFileType()]; }

    OfTypeT m_aoTypes[2];
};

}  // namespace FWK
