#pragma once

#include "CoordSystems/FWK_CrdSysManagement.h"
#include "Framework/FWK_MessageIds.h"
#include "Framework/FWK_MessageInfo.h"
#include "Jobs/FWK_ModelFiles.h"
#include "Jobs/FWK_Transfer.h"

#include "ODM/CoordinateSystem.h"
#include "Tokens/CoordSystems.h"

#include <optional>
#include <span>

/** What tells the kinds of records apart in their lists, choices and messages. */
namespace FWK {

/** Shows a text of this room in a box; the values fill its places. Answers the button. */
template <class... Values>
unsigned long ShowBox(MsgInfoC::eMsgType type, unsigned long number, unsigned short text,
                      const Values&... values)
{
    return ShowMessageBox(type, number, MsgInfoC(StringC().Format(StringC(0, text), values...)));
}

template <class... Values>
bool Ask(unsigned long number, unsigned short text, const Values&... values)
{
    return ShowBox(MsgInfoC::eMsgTypeQuestion, number, text, values...) == GUI::MessageDialogC::MR_YES;
}

/** A column that a list shows beside the names. */
template <class Record>
struct ColumnT {
    unsigned short heading;
    StringC (*text)(const Record& record);
};

template <class Record>
std::span<const ColumnT<Record>> ColumnsOf();

/** Tokens of a kind of record. */
struct RecordTextsT {
    unsigned short title;
    /** The kind of record as the label of a line, and within a sentence. */
    unsigned short label;
    unsigned short kind;
    unsigned short askDelete;
    // Only for records that the user can make
    unsigned short newTitle = 0;
    unsigned short editTitle = 0;
    unsigned short exists = 0;
    unsigned short askDefaults = 0;
};

template <class Record>
inline constexpr RecordTextsT TEXTS{};
template <>
inline constexpr RecordTextsT TEXTS<ODM::DbTransformationSetC>{
    CRD_SYSTEMS_TITLE_TOK, COORDINATE_SYSTEM_TOK,  THE_CRD_SYS_TOK,        DELETE_CRD_SYS_MSG_TOK,
    NEW_CRD_SYS_TITLE_TOK, EDIT_CRD_SYS_TITLE_TOK, CRD_SYS_EXISTS_MSG_TOK, CRD_SYS_DEFAULTS_MSG_TOK};
template <>
inline constexpr RecordTextsT TEXTS<ODM::DbEllipsoidC>{ELLIPSOIDS_TITLE_TOK,     ELLIPSOID_TOK,
                                                       THE_ELLIPSOID_TOK,        DELETE_ELLIPSOID_MSG_TOK,
                                                       NEW_ELLIPSOID_TITLE_TOK,  EDIT_ELLIPSOID_TITLE_TOK,
                                                       ELLIPSOID_EXISTS_MSG_TOK, ELLIPSOID_DEFAULTS_MSG_TOK};
template <>
inline constexpr RecordTextsT TEXTS<ODM::DbProjectionC>{
    PROJECTIONS_TITLE_TOK,     PROJECTION_TOK,
    THE_PROJECTION_TOK,        DELETE_PROJECTION_MSG_TOK,
    NEW_PROJECTION_TITLE_TOK,  EDIT_PROJECTION_TITLE_TOK,
    PROJECTION_EXISTS_MSG_TOK, PROJECTION_DEFAULTS_MSG_TOK};
template <>
inline constexpr RecordTextsT TEXTS<ODM::DbTransformationC>{
    TRANSFORMATIONS_TITLE_TOK,     TRANSFORMATION_TOK,
    THE_TRANSFORMATION_TOK,        DELETE_TRANSFORMATION_MSG_TOK,
    NEW_TRANSFORMATION_TITLE_TOK,  EDIT_TRANSFORMATION_TITLE_TOK,
    TRANSFORMATION_EXISTS_MSG_TOK, TRANSFORMATION_DEFAULTS_MSG_TOK};
template <>
inline constexpr RecordTextsT TEXTS<ODM::DbGeoidModelC>{GEOID_MODELS_TITLE_TOK, GEOID_MODEL_TOK,
                                                        THE_GEOID_MODEL_TOK, DELETE_GEOID_MSG_TOK};
template <>
inline constexpr RecordTextsT TEXTS<ODM::DbCSCSModelC>{CSCS_MODELS_TITLE_TOK, CSCS_MODEL_TOK, CSCS_MODEL_TOK,
                                                       DELETE_CSCS_MSG_TOK};

/** Status bit of records that came with the corrections of a reference station. */
template <class Record>
inline constexpr unsigned char RECEIVED = 2;
template <>
inline constexpr unsigned char RECEIVED<ODM::DbProjectionC> = 4;
template <>
inline constexpr unsigned char RECEIVED<ODM::DbTransformationC> = 4;

// Names. The instrument's own coordinate systems are stored under the same ones in every language.

template <class Record>
StringC ShownName(const Record& record)
{
    return record.GetName();
}

/** The instrument's own WGS84 and "none", which cannot be changed. */
bool IsInstrumentSystem(const ODM::DbTransformationSetC& system);
/** Whether the instrument's own systems are stored or shown under this name. */
bool IsInstrumentSystem(const StringC& name);

// Texts and properties

unsigned short ProjectionKindTok(ODM::ProjectionKindT kind);
unsigned short TransformationKindTok(ODM::TransformationKindT kind);

/** The central meridian of a zone of UTM, in radians. */
double MeridianOfZone(const CVT::PrjParamC& utm);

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
/** Tells the user of a system in which the instrument has no coordinates, such as a grid whose constants it
 * does not know. */
void TellNotComputed(const ODM::DbTransformationSetC& system);
/** Tells the user of a grid to which no transformation leads from WGS84, though it needs one. */
void TellNoTransformation(const ODM::DbTransformationSetC& system);

/** A point that the receiver has measured in the job, no reference station; null without one. Needs a
 * transaction. */
ODM::DbTechnicalPointRefC MeasuredPointOf(const ODM::DbDatabaseC* job);
/** Where a measured point of the job in use lies in the system of that job; nothing without such a point. */
std::optional<SDI::PositionC> PlaceInJobInUse();
/** After a change of records: tells the user when it has moved the points of the job in use. `before` is the
 * answer of PlaceInJobInUse before the change. */
void TellMoved(const std::optional<SDI::PositionC>& before);

}  // namespace FWK
