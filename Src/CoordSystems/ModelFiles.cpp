/*
 * Brings geoid and CSCS model files from a memory device into the coordinate system database.
 * ImportModels goes through the matching files, Read turns each into a record with its creation
 * time, and Import creates or updates the record of the same name in one transaction. After that,
 * an older file in the system memory that would hide the new one is removed. Functions that differ
 * by model kind are overloaded on an unused pointer parameter. The controller at the end starts
 * the import from function keys and then shows the list again.
 */
#include "ModelFiles.h"

#include "RecordKinds.h"

#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_NamedRecords.h"
#include "Jobs/FWK_TransactionManager.h"

#include "BSS_Files.h"
#include "CPI_Results.h"
#include "CVT_ModelFile.h"
#include "GUI_Desktop.h"
#include "UTL_Files.h"
#include "UTL_Log.h"

namespace FWK {

namespace {

using BSS::HAL::PathMapC;
using CrsT = SDI::CoordinateReferenceSystemC;

/** A model file as record, with the time when the file was made. */
template <class Model>
struct FileT {
    Model model;
    // Only compared with the time of another file, to find out which of the two is older.
    double created = 0;
};

// GEODETIC and LOCAL_HEIGHTS are single bits of the coordinate type: a type of 9 has both.
constexpr int LOCAL_GRID = 0, GEODETIC = 1, LOCAL_HEIGHTS = 8;

// The unnamed pointer is never read; its type selects the overload.
FileT<ODM::DbGeoidModelC> Read(const std::string& path, const std::string& file, const ODM::DbGeoidModelC*)
{
    const auto body = CVT::GeoidC::GetGeoidFileBody(path);
    const int type = body.GetCoordType();
    const bool geodetic = type & GEODETIC;
    // A file may come without an ellipsoid, so the pointer is tested before its name is compared.
    const bool wgs84 = geodetic && body.GetEllips() && body.GetEllips()->GetName() == StringC(0, WGS84_TOK);
    // Type 0 gives a grid with local datum. With the WGS84 ellipsoid, type 1 gives an ellipsoidal
    // system and type 9 a grid. With another ellipsoid, type 9 stays ellipsoidal with local datum.
    const bool grid = !geodetic || (wgs84 && (type & LOCAL_HEIGHTS));
    std::string drive, directory, name, extension;
    UTL::SplitPath(file, drive, directory, name, extension);
    // A geoid model is named after its file without the extension, so renaming the file makes it
    // another model. The record keeps the full file name as well.
    return {{name, file, grid ? CrsT::SYSTEM_GRID : CrsT::SYSTEM_ELLIPSOIDAL,
             wgs84 ? CrsT::DATUM_WGS84 : CrsT::DATUM_LOCAL, 0},
            body.GetFileCreated()};
}

FileT<ODM::DbCSCSModelC> Read(const std::string& path, const std::string& file, const ODM::DbCSCSModelC*)
{
    CVT::CscsFileBodyC body;
    CVT::CscsC::CSCS_GetCscsFileBodyData(path, body);
    // The lowest bit of the method tells the kind.
    int kind = 0;
    // Running from the highest bit down lets the lowest set bit win. Method 6 has bits 3 and 2
    // set: kind becomes 3, then 2, and stays 2. If none of the four bits is set, kind stays 0.
    for (int bit = 4; bit > 0; --bit) {
        kind = body.GetMethod() & 1 << (bit - 1) ? bit : kind;
    }
    return {{body.GetName(), file, body.GetOrigFileName(), ODM::DbCSCSModelC::CSCSModelKindT(kind), 0},
            body.GetFileCreated()};
}

// The name is left alone because it is the key by which Import found the record.
void Update(ODM::DbGeoidModelC& stored, const ODM::DbGeoidModelC& file)
{
    stored.SetFileName(file.GetFileName());
    stored.SetSystemKind(file.GetSystemKind());
    stored.SetDatumKind(file.GetDatumKind());
}

void Update(ODM::DbCSCSModelC& stored, const ODM::DbCSCSModelC& file)
{
    stored.SetFileName(file.GetFileName());
    stored.SetOriginalFileName(file.GetOriginalFileName());
    stored.SetModelKind(file.GetModelKind());
}

std::string DirectoryOf(int index, const ODM::DbGeoidModelC*)
{
    return GetGeoidModelDirectory(index);
}
std::string DirectoryOf(int index, const ODM::DbCSCSModelC*)
{
    return GetCscsModelDirectory(index);
}

/** Files of the system memory are found first: an older one there must not hide a new one. */
template <class Model>
void RemoveOlderCopy(const std::string& file, double created)
{
    // A typed null pointer that only selects the overloads and is never dereferenced.
    constexpr const Model* KIND = nullptr;
    // Directory and file name are joined as they are, so the directory has to end with a
    // separator.
    const std::string path = DirectoryOf(MODEL_FILES_SYSTEM, KIND) + file;
    if (!UTL::FileExists(path)) {
        return;
    }
    try {
        // Only a strictly newer copy stays; one with the same time is removed.
        if (Read(path, file, KIND).created > created) {
            return;
        }
    } catch (const CVT::ErrorC&) {
        // A damaged one goes too.
    }
    // Lifted first, so that write protection does not stop the removal.
    PathMapC::setFileWriteable(path);
    UTL_CHECK(PathMapC::removeFile(path) == CPI::RC_OK);
}

template <class Model>
void Import(int index, const FileT<Model>& file)
{
    auto* database = AppSystemInfoC::Instance()->GetCoordSysDatabase();
    // Lives outside the transaction because the file is dealt with afterwards. It stays empty when
    // the record is new, and then there is no former file to remove.
    std::string formerFile;
    const bool stored = TransactionManagerC::Write([&] {
        auto model = FindRecordByName<Model>(database, file.model.GetName());
        if (model.IsInDB()) {
            formerFile = model->GetFileName();
            Update(*model, file.model);
        } else {
            model = CreateRecord(database, file.model);
        }
        SetChangedNow(*model);
    });
    // Files are touched only once the record is stored. The system memory itself is left out:
    // there the former file can be the very one just read, and its equal time would get it
    // deleted.
    if (stored && !formerFile.empty() && index != MODEL_FILES_SYSTEM) {
        RemoveOlderCopy<Model>(formerFile, file.created);
    }
}

void TellNoFiles(int index, const ODM::DbGeoidModelC*)
{
    Tell(MsgInfoC::eMsgTypeError, MSG_BOX_NO_FILES, NO_GEOID_FILES_MSG_TOK,
         StringC(0, ModelMemoryTok(index)));
}
void TellNoFiles(int index, const ODM::DbCSCSModelC*)
{
    Tell(MsgInfoC::eMsgTypeError, MSG_BOX_NO_FILES, NO_CSCS_FILES_MSG_TOK, StringC(0, ModelMemoryTok(index)));
}

constexpr const char* PatternOf(const ODM::DbGeoidModelC*)
{
    return "*.gem";
}
constexpr const char* PatternOf(const ODM::DbCSCSModelC*)
{
    return "*.csc";
}

}  // namespace

template <class Model>
void ImportModels(int index, bool tell)
{
    constexpr const Model* KIND = nullptr;
    const std::string directory = DirectoryOf(index, KIND);
    BSS::HAL::FileSearchC search;
    BSS::HAL::FILEINFO found;
    // An empty directory name means there is no such place to search; RC_NA then skips the loop
    // just as a search without a match does.
    long result =
        directory.empty() ? CPI::RC_NA : PathMapC::findFirstFile(directory + PatternOf(KIND), search, found);
    if (result != CPI::RC_OK && tell) {
        TellNoFiles(index, KIND);
    }
    for (; result == CPI::RC_OK; result = PathMapC::findNextFile(search, found)) {
        // The try block is inside the loop, so one unreadable file does not keep the others from
        // being imported. Without tell it is skipped silently.
        try {
            Import(index, Read(directory + found.name, found.name, KIND));
        } catch (const CVT::ErrorC& error) {
            if (tell) {
                ShowMessageBox(MsgInfoC::eMsgTypeInfo, MSG_BOX_CONVERTER, CvtErrorMsgInfoC(error));
            }
        }
    }
}

// The template is defined here and declared in a header, so other files link against these two
// instantiations.
template void ImportModels<ODM::DbGeoidModelC>(int, bool);
template void ImportModels<ODM::DbCSCSModelC>(int, bool);

template <class Model>
ModelManagementControllerC<Model>::ModelManagementControllerC(GUI::ApplicationC* application,
                                                              RecordListIteratorC<Model>* models, bool none)
    : RecordManagementControllerC<Model>(application, models, none)
{
    this->SetFunctionKey(KEY_F2, FKDef(CARD_KEY_TOK, this));
    this->SetFunctionKey(KEY_F3, FKDef(BOX_DETAILS_TOK, this));
    // The key for the internal memory is offered only on devices that have one.
    if (AppSystemInfoC::GetAvailableDevices() & AppSystemInfoC::MEM_Internal) {
        this->SetFunctionKey(KEY_F6, FKDef(K_INTRN_TOK, this));
    }
}

template <class Model>
void ModelManagementControllerC<Model>::import(int index)
{
    // Shows the hourglass until the function returns, so it also covers drawing the list again.
    const GUI::HourGlasC hourGlass;
    ImportModels<Model>(index, true);
    // The selection is handed over by name, since the import may have added records to the list.
    this->showAgain(this->selectedName());
}

template class ModelManagementControllerC<ODM::DbGeoidModelC>;
template class ModelManagementControllerC<ODM::DbCSCSModelC>;

}  // namespace FWK
