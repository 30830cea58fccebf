/*
 * Imports geoid and CSCS model files into the coordinate system database and keeps the system
 * memory in step with them. For each file found, Read fills a FileT, Import creates the record or
 * overwrites one whose values differ, and ReplaceOlderCopy then puts the new file in place of an
 * older one in the system memory. PLACE holds what differs between the two model kinds when
 * searching. The controller runs this for the card or the internal memory, resets the current
 * transformation set and redraws the list.
 */
#include "ModelManagement.h"

#include "RecordKinds.h"

#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_DefaultSystem.h"
#include "Jobs/FWK_NamedRecords.h"
#include "Jobs/FWK_TransactionManager.h"

#include "BSS_Files.h"
#include "CPI_Results.h"
#include "CVT_ModelFile.h"
#include "GUI_Desktop.h"
#include "Tokens/CoordSystems.h"
#include "UTL_Files.h"
#include "UTL_Log.h"

#include <bit>

namespace FWK {

namespace {

using BSS::HAL::PathMapC;
using CrsT = SDI::CoordinateReferenceSystemC;

/** Where the files of one sort of models lie. */
struct PlaceT {
    // Returns the directory for a memory index. An empty result ends the import before any search,
    // and file names are appended to it without a separator.
    std::string (*directory)(int index);
    const char* pattern;
    unsigned short noFiles;
};

// The general case holds the geoid values, so a further model kind would get them too unless it
// has its own specialization.
template <class Model>
constexpr PlaceT PLACE{GetGeoidModelDirectory, "*.gem", NO_GEOID_FILES_MSG_TOK};
template <>
constexpr PlaceT PLACE<ODM::DbCSCSModelC>{GetCscsModelDirectory, "*.csc", NO_CSCS_FILES_MSG_TOK};

/** What a file says as a record, and when the file was made. */
template <class Model>
struct FileT {
    Model model;
    double created;
};

// The result is a parameter so that its type can select the overload. It is assigned in the last
// step; an exception before that leaves it unchanged.
void Read(const std::string& path, const std::string& file, FileT<ODM::DbGeoidModelC>& read)
{
    constexpr int GEODETIC = 1, LOCAL_HEIGHTS = 8;
    const auto body = CVT::GeoidC::GetGeoidFileBody(path);
    const int type = body.GetCoordType();
    const bool geodetic = type & GEODETIC;
    const bool wgs84 = geodetic && body.GetEllips() && body.GetEllips()->GetName() == SYSTEM_WGS84;
    // Local coordinates always count as a grid. Geodetic ones do so only on WGS84 with local
    // heights: type 9 on WGS84 is a grid, type 1 on WGS84 is ellipsoidal.
    const bool grid = !geodetic || (wgs84 && (type & LOCAL_HEIGHTS));
    std::string drive, directory, name, extension;
    UTL::SplitPath(file, drive, directory, name, extension);
    read = {{name, file, grid ? CrsT::SYSTEM_GRID : CrsT::SYSTEM_ELLIPSOIDAL,
             wgs84 ? CrsT::DATUM_WGS84 : CrsT::DATUM_LOCAL, 0},
            body.GetFileCreated()};
}

void Read(const std::string& path, const std::string& file, FileT<ODM::DbCSCSModelC>& read)
{
    CVT::CscsFileBodyC body;
    CVT::CscsC::CSCS_GetCscsFileBodyData(path, body);
    // The kind is the position of the lowest set bit, counted from 1: method 6 has one trailing
    // zero, which gives 2. The mask keeps out methods without any of the four low bits; 0 would
    // otherwise give 33 and 16 would give 5.
    const int kind = body.GetMethod() & 15 ? std::countr_zero(unsigned(body.GetMethod())) + 1 : 0;
    read = {{body.GetName(), file, body.GetOrigFileName(), ODM::DbCSCSModelC::CSCSModelKindT(kind), 0},
            body.GetFileCreated()};
}

bool SaySame(const ODM::DbGeoidModelC& a, const ODM::DbGeoidModelC& b) { return HasSameValues(a, b); }
// The original file name is compared separately, so a change in it alone also updates the record.
bool SaySame(const ODM::DbCSCSModelC& a, const ODM::DbCSCSModelC& b)
{
    return HasSameValues(a, b) && a.GetOriginalFileName() == b.GetOriginalFileName();
}

/** Replaces an older file of the same model in the system memory. Files there are found first: it would hide
 * the new one. */
template <class Model>
void ReplaceOlderCopy(const std::string& name, int index, const FileT<Model>& file)
{
    const std::string folder = PLACE<Model>.directory(MODEL_FILES_SYSTEM);
    const std::string path = folder + name;
    // Without a file of that name in the system memory, nothing can hide the new one.
    if (!UTL::FileExists(path))
        return;
    try {
        FileT<Model> copy;
        Read(path, name, copy);
        // A copy of the same age or newer stays. With times 100 and 100 nothing is copied.
        if (copy.created >= file.created)
            return;
    } catch (const CVT::ErrorC&) {
        // A damaged file is replaced, too.
    }
    const std::string& newName = file.model.GetFileName();
    PathMapC::setFileWriteable(path);
    // The new file is copied under its own name, which may differ from that of the former file.
    const bool isCopied =
        PathMapC::copyFile(PLACE<Model>.directory(index) + newName, folder + newName, true) == CPI::RC_OK;
    // If the copy failed, the old file must go so that it no longer hides the new one. If it
    // succeeded under another name, the old file is left over and goes too. With the same name,
    // path now is the new file and has to stay.
    if (!isCopied || newName != name)
        UTL_CHECK(PathMapC::removeFile(path) == CPI::RC_OK);
}

template <class Model>
void Import(int index, const FileT<Model>& file)
{
    auto* database = AppSystemInfoC::Instance()->GetCoordSysDatabase();
    std::string formerFile;
    const bool stored = TransactionManagerC::Write([&] {
        auto model = FindRecordByName<Model>(database, file.model.GetName());
        if (!model.IsInDB()) {
            model = CreateRecord(database, file.model);
        } else {
            // Set before the early return, so that the file in the system memory is checked even
            // when the record needs no change.
            formerFile = model->GetFileName();
            if (SaySame(*model, file.model))
                return;
            // The assignment below takes over the whole record made from the file, so the stored
            // status is saved here and put back afterwards.
            const auto status = model->GetStatus();
            *model = file.model;
            model->ModifyStatus(status, 0);
        }
        // Reached only for new or really changed records; an unchanged one keeps its time of
        // change.
        SetChangedNow(*model);
    });
    // Waits for the transaction, so files are not replaced for a record that was not stored. For
    // the system memory itself there is no second copy to compare with.
    if (stored && !formerFile.empty() && index != MODEL_FILES_SYSTEM)
        ReplaceOlderCopy(formerFile, index, file);
}

}  // namespace

template <class Model>
void ImportModels(int index, bool tell)
{
    const std::string directory = PLACE<Model>.directory(index);
    BSS::HAL::FileSearchC search;
    BSS::HAL::FILEINFO found;
    // Treats a missing directory like a search without a result, so both lead to the same message.
    long result = directory.empty()
                      ? CPI::RC_NA
                      : PathMapC::findFirstFile(directory + PLACE<Model>.pattern, search, found);
    if (result != CPI::RC_OK && tell) {
        ShowBox(MsgInfoC::eMsgTypeError, MSG_NO_MODEL_FILES, PLACE<Model>.noFiles,
                StringC(0, ModelMemoryTok(index)));
    }
    for (; result == CPI::RC_OK; result = PathMapC::findNextFile(search, found)) {
        // Errors are caught for each file, and the search goes on with the next one.
        try {
            FileT<Model> file;
            Read(directory + found.name, found.name, file);
            Import(index, file);
        } catch (const CVT::ErrorC& error) {
            if (tell)
                ShowMessageBox(MsgInfoC::eMsgTypeInfo, MSG_OTHER, CvtErrorMsgInfoC(error));
        }
    }
}

template void ImportModels<ODM::DbGeoidModelC>(int, bool);
template void ImportModels<ODM::DbCSCSModelC>(int, bool);

template <class Model>
ModelManagementControllerC<Model>::ModelManagementControllerC(GUI::ApplicationC* application,
                                                              RecordListIteratorC<Model>* models, bool none)
    : RecordManagementControllerC<Model>(application, models, none)
{
    this->SetFunctionKey(KEY_F2, FKDef(CARD_KEY_TOK, this));
    this->SetFunctionKey(KEY_F3, FKDef(BOX_DETAILS_TOK, this));
    // F6 appears only if the device has internal memory.
    if (AppSystemInfoC::GetAvailableDevices() & AppSystemInfoC::MEM_Internal)
        this->SetFunctionKey(KEY_F6, FKDef(K_INTRN_TOK, this));
}

template <class Model>
void ModelManagementControllerC<Model>::import(int index)
{
    const GUI::HourGlasC hourGlass;
    ImportModels<Model>(index, true);
    // The import may have changed models, so the current transformation set is reset before the
    // list is shown again.
    AppSystemInfoC::Instance()->ResetCurrentTransformationSet();
    this->showAgain(this->selectedName());
}

template class ModelManagementControllerC<ODM::DbGeoidModelC>;
template class ModelManagementControllerC<ODM::DbCSCSModelC>;

}  // namespace FWK
