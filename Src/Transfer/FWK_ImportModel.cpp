/*
 * Holds the settings of an import into a job: it fills them with defaults, loads them from a
 * configuration record, writes them back, and derives from them a sample line and the path of the
 * data file. Loading starts from the defaults, so a missing or unfit record still leaves a usable
 * model. The text and RSF kinds have their own names and height type in m_aoTypes, while the other
 * settings exist once. Loading and storing must agree on the order of the values.
 */
#include "Transfer/FWK_ImportModel.h"

#include "RememberedMemory.h"

#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_Records.h"

#include "BSS_Files.h"
#include "CPI_Archive.h"
#include "CPI_Properties.h"

namespace FWK {

namespace {

// Raise this when the order or meaning of the stored values changes: LoadConfig refuses a record
// of another version and stays with the defaults.
constexpr unsigned char VERSION = 4;
// Field positions count from 1 to FIELDS. Position 0 means that the file does not have the field.
constexpr unsigned char FIELDS = 10, HEADER_LINES = 10;

}  // namespace

ImportToJobModelC::ImportToJobModelC() { LoadConfig(); }

void ImportToJobModelC::SetDefault()
{
    const bool hasCard = CCF::SensorTypePropertiesC().hasExternalCFCard() ||
                         BSS::HAL::MemDeviceControllerC().isAvailable(BSS::HAL::MEM_CARD);
    SetFromDevice(hasCard ? DEV_PCCard : DEV_IntMemory);
    SetDataFileType(IDT_ASCII);
    for (OfTypeT& type : m_aoTypes)
        type = {};
    SetEastingImport(0);
    SetImportAsciiDefault();
    SetImportRsfDefault();
}

// The defaults fit a line such as "P1,100.0,200.0,30.0": id, easting, northing and height at 1 to
// 4, and no code. Four lines per point match these four fields when each field has a line of its
// own.
void ImportToJobModelC::SetImportAsciiDefault()
{
    SetHeaderLineNr(0);
    SetDelimiter(DEL_COMMA);
    SetPtIdPos(1);
    SetEastingPos(2);
    SetNorthingPos(3);
    SetHeightPos(4);
    SetCodePos(0);
    SetLineNrPerPt(4);
    SetMultiSpace(true);
}

void ImportToJobModelC::SetImportRsfDefault()
{
    SetSwitchWi(false);
    SetIsUsFeet(true);
}

bool ImportToJobModelC::LoadConfig()
{
    SetDefault();
    CPI::ConfigSetArchiveC record(0, SET_IMPORT);
    unsigned char version = VERSION;
    if (!record.Load() || (record.GetVersionNumber(version) && version != VERSION))
        return false;
    unsigned char fromDevice = 0;
    unsigned char type = 0;
    bool isIntFeet = false;
    auto& [ascii, rsf] = m_aoTypes;
    record >> fromDevice >> type >> ascii.dbFileName >> rsf.dbFileName >> ascii.jobName >> rsf.jobName >>
        ascii.fileName >> rsf.fileName;
    record.Read(ascii.heightType, 1).Read(rsf.heightType, 1).Read(m_EastingImport, 1);
    record.Read(m_HeaderLineNr, HEADER_LINES).Read(m_Delimiter, DEL_LINE_FEED);
    for (unsigned char* const place :
         {&m_PtIdPos, &m_EastingPos, &m_NorthingPos, &m_HeightPos, &m_CodePos, &m_LineNrPerPt})
        record.Read(*place, FIELDS);
    record >> m_MultiSpace >> m_SwitchWi >> isIntFeet;
    // The values above are read straight into the members, so a record that fails midway leaves a
    // mixture. The defaults replace it.
    if (!record.good() || type > IDT_RSF) {
        SetDefault();
        return false;
    }
    SetFromDevice(fromDevice == DEV_IntMemory ? DEV_IntMemory : DEV_PCCard);
    SetDataFileType(ImportDataT(type));
    // The record keeps the flag for international feet, the opposite of the member. StoreConfig
    // turns it round in the same way.
    SetIsUsFeet(!isIntFeet);
    return true;
}

bool ImportToJobModelC::StoreConfig() const
{
    using namespace BSS::HAL;
    const auto memory = [](const ImportToJobModelC& model) {
        return model.GetFromDevice() == DEV_PCCard ? MEM_CARD : MEM_INTERNAL;
    };
    // The constructor loads the record, so this model still has the device that was stored before
    // the call overwrites it.
    const UTL::RefPtrC<ImportToJobModelC> stored(new ImportToJobModelC);
    const DeviceT device =
        MemoryToRemember(memory(*this), memory(*stored)) == MEM_CARD ? DEV_PCCard : DEV_IntMemory;
    CPI::ConfigSetArchiveC record(0, SET_IMPORT);
    const auto& [ascii, rsf] = m_aoTypes;
    return WriteRecord(record, VERSION, static_cast<unsigned char>(device),
                       static_cast<unsigned char>(GetDataFileType()), ascii.dbFileName, rsf.dbFileName,
                       ascii.jobName, rsf.jobName, ascii.fileName, rsf.fileName, ascii.heightType,
                       rsf.heightType, GetEastingImport(), GetHeaderLineNr(), GetDelimiter(), GetPtIdPos(),
                       GetEastingPos(), GetNorthingPos(), GetHeightPos(), GetCodePos(), GetLineNrPerPt(),
                       GetMultiSpace(), GetSwitchWi(), !GetIsUsFeet());
}

// Walks through the positions and puts the letter of a field where its number says. The defaults
// give "P,E,N,H,,,,,,": four letters and nine separators. With a code it has 14 characters, which
// is LONGEST. Fields at position 0 do not appear.
StringC ImportToJobModelC::GenerateExampleStr() const
{
    constexpr int LONGEST = 14;
    const std::pair<unsigned char, wchar_t> items[] = {{GetPtIdPos(), L'P'},
                                                       {GetEastingPos(), L'E'},
                                                       {GetNorthingPos(), L'N'},
                                                       {GetHeightPos(), L'H'},
                                                       {GetCodePos(), L'C'}};
    const wchar_t separator = GetDelimiter() == DEL_COMMA       ? L','
                              : GetDelimiter() == DEL_SEMICOLON ? L';'
                                                                : L'/';
    StringC example;
    for (int field = 1; field <= FIELDS; ++field) {
        for (const auto& [position, letter] : items)
            if (position == field)
                example += letter;
        if (field < FIELDS)
            example += separator;
    }
    return example.Left(LONGEST);
}

std::string ImportToJobModelC::GetDataFilePath() const
{
    const StringC& name = GetDataFileName();
    // Without a name the path stays empty too, so that the folder alone is not taken for a data
    // file.
    return name.IsEmpty()
               ? ""
               : DataFilesComboBoxCtrlC::GetPath(GetFromDevice(), GetDataFileType()) + name.ToNarrow();
}

}  // namespace FWK
