#pragma once

#include "CoordSystems/FWK_ModelFiles.h"
#include "Framework/FWK_MessageInfo.h"
#include "Jobs/FWK_Transfer.h"

#include "ODM/CoordinateSystem.h"
#include "Tokens/CoordSystems.h"
#include "Tokens/common.h"

#include <span>

/** What tells the kinds of records apart in their lists, choices and messages. */
namespace FWK {

// Messages whose texts belong to the kind of record
inline constexpr unsigned long MSG_BOX_NAME_EXISTS = 65;
inline constexpr unsigned long MSG_BOX_BAD_ENTRY = 66;
inline constexpr unsigned long MSG_BOX_DELETE = 67;
inline constexpr unsigned long MSG_BOX_IN_USE = 1059;
inline constexpr unsigned long MSG_BOX_DEFAULTS = 1660;
inline constexpr unsigned long MSG_BOX_STATE_PLANE = 1700;
inline constexpr unsigned long MSG_BOX_NO_FILES = 1703;
inline constexpr unsigned long MSG_BOX_CONVERTER = 9997;

/** Shows a text of this room; the values fill its places. Answers the button. */
template <class... Values>
unsigned long Tell(MsgInfoC::eMsgType type, unsigned long number, unsigned short text,
                   const Values&... values)
{
    return ShowMessageBox(type, number, MsgInfoC(StringC().Format(StringC(0, text), values...)));
}

template <class... Values>
bool Ask(unsigned long number, unsigned short text, const Values&... values)
{
    return Tell(MsgInfoC::eMsgTypeQuestion, number, text, values...) == GUI::MessageDialogC::MR_YES;
}

/** A column that a list shows beside the names. */
template <class Record>
struct ColumnT {
    unsigned short heading;
    StringC (*text)(const Record& record);
};

/** RECEIVED is the status bit of records that came with the corrections of a reference station. */
template <class Record>
struct RecordKindC;

template <>
struct RecordKindC<ODM::DbTransformationSetC> {
    static constexpr unsigned char RECEIVED = 2;
    static constexpr unsigned short TITLE = CRD_SYSTEMS_TITLE_TOK;
    static constexpr unsigned short LABEL = COORDINATE_SYSTEM_TOK;
    static constexpr unsigned short KIND = THE_CRD_SYS_TOK;
    static constexpr unsigned short NEW = NEW_CRD_SYS_TITLE_TOK;
    static constexpr unsigned short EDIT = EDIT_CRD_SYS_TITLE_TOK;
    static constexpr unsigned short DELETE = DELETE_CRD_SYS_MSG_TOK;
    static constexpr unsigned short EXISTS = CRD_SYS_EXISTS_MSG_TOK;
    static constexpr unsigned short DEFAULTS = CRD_SYS_DEFAULTS_MSG_TOK;
    static std::span<const ColumnT<ODM::DbTransformationSetC>> columns();
};

template <>
struct RecordKindC<ODM::DbEllipsoidC> {
    static constexpr unsigned char RECEIVED = 2;
    static constexpr unsigned short TITLE = ELLIPSOIDS_TITLE_TOK;
    static constexpr unsigned short LABEL = ELLIPSOID_TOK;
    static constexpr unsigned short KIND = THE_ELLIPSOID_TOK;
    static constexpr unsigned short NEW = NEW_ELLIPSOID_TITLE_TOK;
    static constexpr unsigned short EDIT = EDIT_ELLIPSOID_TITLE_TOK;
    static constexpr unsigned short DELETE = DELETE_ELLIPSOID_MSG_TOK;
    static constexpr unsigned short EXISTS = ELLIPSOID_EXISTS_MSG_TOK;
    static constexpr unsigned short DEFAULTS = ELLIPSOID_DEFAULTS_MSG_TOK;
    static std::span<const ColumnT<ODM::DbEllipsoidC>> columns();
};

template <>
struct RecordKindC<ODM::DbProjectionC> {
    static constexpr unsigned char RECEIVED = 4;
    static constexpr unsigned short TITLE = PROJECTIONS_TITLE_TOK;
    static constexpr unsigned short LABEL = PROJECTION_TOK;
    static constexpr unsigned short KIND = THE_PROJECTION_TOK;
    static constexpr unsigned short NEW = NEW_PROJECTION_TITLE_TOK;
    static constexpr unsigned short EDIT = EDIT_PROJECTION_TITLE_TOK;
    static constexpr unsigned short DELETE = DELETE_PROJECTION_MSG_TOK;
    static constexpr unsigned short EXISTS = PROJECTION_EXISTS_MSG_TOK;
    static constexpr unsigned short DEFAULTS = PROJECTION_DEFAULTS_MSG_TOK;
    static std::span<const ColumnT<ODM::DbProjectionC>> columns();
};

template <>
struct RecordKindC<ODM::DbTransformationC> {
    static constexpr unsigned char RECEIVED = 4;
    static constexpr unsigned short TITLE = TRANSFORMATIONS_TITLE_TOK;
    static constexpr unsigned short LABEL = TRANSFORMATION_TOK;
    static constexpr unsigned short KIND = THE_TRANSFORMATION_TOK;
    static constexpr unsigned short NEW = NEW_TRANSFORMATION_TITLE_TOK;
    static constexpr unsigned short EDIT = EDIT_TRANSFORMATION_TITLE_TOK;
    static constexpr unsigned short DELETE = DELETE_TRANSFORMATION_MSG_TOK;
    static constexpr unsigned short EXISTS = TRANSFORMATION_EXISTS_MSG_TOK;
    static constexpr unsigned short DEFAULTS = TRANSFORMATION_DEFAULTS_MSG_TOK;
    static std::span<const ColumnT<ODM::DbTransformationC>> columns();
};

template <>
struct RecordKindC<ODM::DbGeoidModelC> {
    static constexpr unsigned char RECEIVED = 2;
    static constexpr unsigned short TITLE = GEOID_MODELS_TITLE_TOK;
    static constexpr unsigned short LABEL = GEOID_MODEL_TOK;
    static constexpr unsigned short KIND = THE_GEOID_MODEL_TOK;
    static constexpr unsigned short DELETE = DELETE_GEOID_MSG_TOK;
    static std::span<const ColumnT<ODM::DbGeoidModelC>> columns();
};

template <>
struct RecordKindC<ODM::DbCSCSModelC> {
    static constexpr unsigned char RECEIVED = 2;
    static constexpr unsigned short TITLE = CSCS_MODELS_TITLE_TOK;
    static constexpr unsigned short LABEL = CSCS_MODEL_TOK;
    static constexpr unsigned short KIND = CSCS_MODEL_TOK;
    static constexpr unsigned short DELETE = DELETE_CSCS_MSG_TOK;
    static std::span<const ColumnT<ODM::DbCSCSModelC>> columns();
};

// Names. The instrument's own coordinate systems are stored under the same ones in every language.

template <class Record>
StringC ShownName(const Record& record)
{
    return record.GetName();
}
StringC ShownName(const ODM::DbTransformationSetC& system);

/** The instrument's own WGS84 and "none", which cannot be changed. */
bool IsInstrumentSystem(const ODM::DbTransformationSetC& system);
/** Where they are shown by these names, or stored. */
bool IsInstrumentSystem(const StringC& name);

// Texts and properties

unsigned short ProjectionKindTok(ODM::ProjectionKindT kind);
unsigned short TransformationKindTok(ODM::TransformationKindT kind);

bool HasControlPoints(const ODM::DbTransformationC* transformation);

/** Whether the local heights of the system are ellipsoidal, as most geoid models need them. */
bool HasEllipsoidalHeights(const ODM::DbTransformationSetC& system);

inline bool FindModelFile(const ODM::DbGeoidModelC& model, int& index, std::string& path)
{
    return FindGeoidModelFile(model.GetFileName(), index, path);
}
inline bool FindModelFile(const ODM::DbCSCSModelC& model, int& index, std::string& path)
{
    return FindCscsModelFile(model.GetFileName(), index, path);
}

/** Token of the memory device with this index of model files. */
unsigned short ModelMemoryTok(int index);

/** Tells the user of the first model of the system whose file is missing. */
bool HasModelFiles(const ODM::DbTransformationSetC& system);

}  // namespace FWK
