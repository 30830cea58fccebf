#include "Transfer/FWK_ImportModel.h"

#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_Records.h"

#include "BSS_Files.h"
#include "CPI_Archive.h"

namespace FWK {

namespace {

constexpr unsigned char VERSION = 4;

}  // namespace

ImportToJobModelC::ImportToJobModelC() { LoadConfig(); }

void ImportToJobModelC::SetDefault()
{
    const BSS::HAL::MemDeviceControllerC devices;
    SetFromDevice(!devices.isAvailable(BSS::HAL::MEM_CARD) && devices.isAvailable(BSS::HAL::MEM_INTERNAL)
                      ? DEV_IntMemory
                      : DEV_PCCard);
    SetDataFileType(IDT_ASCII);
    for (OfTypeT& type : m_aoTypes)
        type = {};
    SetEastingImport(0);
    SetImportAsciiDefault();
    SetImportRsfDefault();
}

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
    unsigned char fromDevice = 0;
    unsigned char type = 0;
    bool isIntFeet = false;
    auto& [ascii, rsf] = m_aoTypes;
    const bool isRead =
        ReadRecord(record, VERSION, fromDevice, type, ascii.dbFileName, rsf.dbFileName, ascii.jobName,
                   rsf.jobName, ascii.fileName, rsf.fileName, ascii.heightType, rsf.heightType,
                   m_EastingImport, m_HeaderLineNr, m_Delimiter, m_PtIdPos, m_EastingPos, m_NorthingPos,
                   m_HeightPos, m_CodePos, m_LineNrPerPt, m_MultiSpace, m_SwitchWi, isIntFeet);
    if (!isRead || type > IDT_RSF) {
        SetDefault();
        return false;
    }
    SetFromDevice(fromDevice == DEV_IntMemory ? DEV_IntMemory : DEV_PCCard);
    SetDataFileType(ImportDataT(type));
    SetIsUsFeet(!isIntFeet);
    return true;
}

bool ImportToJobModelC::StoreConfig() const
{
    CPI::ConfigSetArchiveC record(0, SET_IMPORT);
    const auto& [ascii, rsf] = m_aoTypes;
    return WriteRecord(record, VERSION, static_cast<unsigned char>(GetFromDevice()),
                       static_cast<unsigned char>(GetDataFileType()), ascii.dbFileName, rsf.dbFileName,
                       ascii.jobName, rsf.jobName, ascii.fileName, rsf.fileName, ascii.heightType,
                       rsf.heightType, GetEastingImport(), GetHeaderLineNr(), GetDelimiter(), GetPtIdPos(),
                       GetEastingPos(), GetNorthingPos(), GetHeightPos(), GetCodePos(), GetLineNrPerPt(),
                       GetMultiSpace(), GetSwitchWi(), !GetIsUsFeet());
}

StringC ImportToJobModelC::GenerateExampleStr() const
{
    constexpr int FIELDS = 10;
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
    return name.IsEmpty()
               ? ""
               : DataFilesComboBoxCtrlC::GetPath(GetFromDevice(), GetDataFileType()) + name.ToNarrow();
}

}  // namespace FWK
