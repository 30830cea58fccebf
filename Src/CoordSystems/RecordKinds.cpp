/*
 * Supplies the texts and properties by which lists and messages describe coordinate systems and
 * their parts, and checks systems for problems the user should hear of. Small functions turn a
 * record into the text of one cell, constant tables pair them with headings, and the ColumnsOf
 * specialisations hand out the table for a type of record. The checks look for missing model
 * files, for a grid that yields no coordinates and for a missing transformation. PlaceInJobInUse
 * and TellMoved belong together: the answer of the first, taken before a change, is given to the
 * second after it.
 */
#include "RecordKinds.h"

#include "Framework/FWK_MemorySpace.h"
#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_DefaultSystem.h"
#include "Jobs/FWK_OdmCvtAssignment.h"
#include "Jobs/FWK_SetupInForce.h"
#include "Jobs/FWK_SystemOfJob.h"
#include "Jobs/FWK_TransactionManager.h"

#include "CVT_Converter.h"
#include "GUI_Edit.h"
#include "Tokens/CoordSystems.h"

#include <numbers>

namespace FWK {

namespace {

using CrsT = SDI::CoordinateReferenceSystemC;
using SystemC = ODM::DbTransformationSetC;

StringC YesOrNo(bool yes) { return StringC(0, yes ? YES_TOK : NO_TOK); }

template <class Record>
StringC ReceivedText(const Record& record)
{
    // The bit depends on the type: a status of 4 means yes for a projection, but no for an
    // ellipsoid, whose bit is 2.
    return YesOrNo(record.GetStatus() & RECEIVED<Record>);
}

StringC HeightsText(bool ellipsoidal) { return StringC(0, ellipsoidal ? ELLIPSOIDAL_TOK : ORTHOMETRIC_TOK); }

StringC ControlPointsText(const ODM::DbTransformationC* transformation)
{
    // HasControlPoints also answers no for null, so the pointer is followed only when there is a
    // transformation with pairs.
    return HasControlPoints(transformation)
               ? StringC().Format(L"%lu", transformation->GetControlPointPairSet()->Count())
               : StringC(0, NO_POINTS_TOK);
}

/** The height kind that a transformation gives; none when it leaves heights as they are. */
CrsT::HeightKindT HeightKindOf(const ODM::DbTransformationC* transformation)
{
    // Null passes through the casts as null and ends at HEIGHT_NONE, so callers need not test
    // first. A kind of transformation not tried here also counts as leaving heights alone.
    const auto* parameters = transformation ? transformation->GetTransformationParameters() : nullptr;
    if (const auto* helmert = dynamic_cast<const ODM::DbHelmert3dTrfParamC*>(parameters))
        return helmert->GetHeightKind();
    if (const auto* height = dynamic_cast<const ODM::DbApprox1dTrfParamC*>(parameters))
        return height->GetHeightKind();
    if (const auto* hybrid = dynamic_cast<const ODM::DbHybrid3dTrfParamC*>(parameters))
        return hybrid->GetHeightKind();
    return CrsT::HEIGHT_NONE;
}

/** Only systems that the user can define have these properties. */
template <StringC (*text)(const SystemC&)>
StringC OfDefined(const SystemC& system)
{
    // The text function is a template argument, so the wrapped function still has the plain
    // pointer type that a column takes.
    return IsInstrumentSystem(system) ? StringC(0, NOT_AVAILABLE_TOK) : text(system);
}

StringC SystemKindText(const SystemC& system)
{
    // The instrument's own systems do not get here from the list, as OfDefined answers for them.
    // Another kind gives an empty text.
    switch (system.GetKind()) {
    case SystemC::TSK_Classic3D:
        return StringC(0, HELMERT_3D_TOK);
    case SystemC::TSK_OneStep:
        return StringC(0, ONE_STEP_TOK);
    case SystemC::TSK_TwoStep:
        return StringC(0, TWO_STEP_TOK);
    default:
        return {};
    }
}

StringC SystemHeightsText(const SystemC& system) { return HeightsText(HasEllipsoidalHeights(system)); }

StringC SystemPointsText(const SystemC& system)
{
    // A classic 3D system keeps its points with the datum transformation, the others with the
    // projected one. The local holds the reference for as long as its raw pointer is in use.
    const auto transformation = system.GetKind() == SystemC::TSK_Classic3D
                                    ? system.GetDatumTransformation()
                                    : system.GetProjectedTransformation();
    return ControlPointsText(transformation.Ptr());
}

StringC SystemDateText(const SystemC& system)
{
    return GUI::EditDateCtrlC::Date2String(system.GetModificationTime());
}

StringC ProjectionKindText(const ODM::DbProjectionC& projection)
{
    return StringC(0, ProjectionKindTok(projection.GetProjectionKind()));
}

StringC TransformationHeightsText(const ODM::DbTransformationC& transformation)
{
    const auto heights = HeightKindOf(&transformation);
    return heights == CrsT::HEIGHT_NONE ? StringC(0, NOT_AVAILABLE_TOK)
                                        : HeightsText(heights == CrsT::HEIGHT_ELLIPSOIDAL);
}

StringC TransformationPointsText(const ODM::DbTransformationC& transformation)
{
    return ControlPointsText(&transformation);
}

StringC TransformationKindText(const ODM::DbTransformationC& transformation)
{
    return StringC(0, TransformationKindTok(transformation.GetTransformationKind()));
}

template <class Model>
StringC ModelFileText(const Model& model)
{
    int index = 0;
    std::string path;
    if (!FindModelFile(model, index, path))
        return StringC(0, NOT_AVAILABLE_TOK);
    // Cuts at the last dot only: "a.b.c" becomes "a.b". Without a dot rfind gives npos, and substr
    // keeps the whole name.
    const std::string& file = model.GetFileName();
    return file.substr(0, file.rfind('.'));
}

template <class Model>
StringC ModelMemoryText(const Model& model)
{
    int index = 0;
    std::string path;
    // The condition is evaluated first, so `index` is already filled in when ModelMemoryTok reads
    // it.
    return StringC(0, FindModelFile(model, index, path) ? ModelMemoryTok(index) : NOT_AVAILABLE_TOK);
}

// Each entry is wrapped in OfDefined, and a new column needs the same unless it also suits WGS84
// and "none".
constexpr ColumnT<SystemC> SYSTEM_COLUMNS[] = {
    {TYPE_TOK, OfDefined<SystemKindText>},
    {HEIGHTS_TOK, OfDefined<SystemHeightsText>},
    {CONTROL_POINTS_TOK, OfDefined<SystemPointsText>},
    {RECEIVED_TOK, OfDefined<ReceivedText<SystemC>>},
    {CHANGED_TOK, OfDefined<SystemDateText>},
};
constexpr ColumnT<ODM::DbEllipsoidC> ELLIPSOID_COLUMNS[] = {{RECEIVED_TOK, ReceivedText<ODM::DbEllipsoidC>}};
constexpr ColumnT<ODM::DbProjectionC> PROJECTION_COLUMNS[] = {
    {TYPE_TOK, ProjectionKindText},
    {RECEIVED_TOK, ReceivedText<ODM::DbProjectionC>},
};
constexpr ColumnT<ODM::DbTransformationC> TRANSFORMATION_COLUMNS[] = {
    {HEIGHTS_TOK, TransformationHeightsText},
    {CONTROL_POINTS_TOK, TransformationPointsText},
    {TYPE_TOK, TransformationKindText},
    {RECEIVED_TOK, ReceivedText<ODM::DbTransformationC>},
};
constexpr ColumnT<ODM::DbGeoidModelC> GEOID_COLUMNS[] = {{MEMORY_TOK, ModelMemoryText}};
constexpr ColumnT<ODM::DbCSCSModelC> CSCS_COLUMNS[] = {
    {FILE_TOK, ModelFileText},
    {MEMORY_TOK, ModelMemoryText},
};

}  // namespace

// The span refers to a constant with static storage, so it stays valid for the caller. The header
// only declares the general template: a type of record without a specialisation does not link.
template <>
std::span<const ColumnT<SystemC>> ColumnsOf()
{
    return SYSTEM_COLUMNS;
}

template <>
std::span<const ColumnT<ODM::DbEllipsoidC>> ColumnsOf()
{
    return ELLIPSOID_COLUMNS;
}

template <>
std::span<const ColumnT<ODM::DbProjectionC>> ColumnsOf()
{
    return PROJECTION_COLUMNS;
}

template <>
std::span<const ColumnT<ODM::DbTransformationC>> ColumnsOf()
{
    return TRANSFORMATION_COLUMNS;
}

template <>
std::span<const ColumnT<ODM::DbGeoidModelC>> ColumnsOf()
{
    return GEOID_COLUMNS;
}

template <>
std::span<const ColumnT<ODM::DbCSCSModelC>> ColumnsOf()
{
    return CSCS_COLUMNS;
}

StringC ShownName(const SystemC& system)
{
    // Goes by the kind, not by the stored name, so only the two systems of the instrument get a
    // translated text.
    return system.GetKind() == SystemC::TSK_None    ? StringC(0, NONE_TOK)
           : system.GetKind() == SystemC::TSK_WGS84 ? StringC(0, WGS84_TOK)
                                                    : system.GetName();
}

bool IsInstrumentSystem(const SystemC& system)
{
    return system.GetKind() == SystemC::TSK_None || system.GetKind() == SystemC::TSK_WGS84;
}

bool IsInstrumentSystem(const StringC& name)
{
    return name == SYSTEM_NONE || name == SYSTEM_WGS84 || name == StringC(0, NONE_TOK) ||
           name == StringC(0, WGS84_TOK);
}

unsigned short ProjectionKindTok(ODM::ProjectionKindT kind)
{
    // Indexed by the value of the kind, so the order must be that of the enumeration, not the
    // order in which the page offers the kinds. The 13 entries cover values 0 to 12; a further
    // kind needs its token here.
    constexpr unsigned short TOKENS[] = {
        NOT_AVAILABLE_TOK,
        TRANSVERSE_MERCATOR_TOK,
        UTM_TOK,
        LAMBERT_1_TOK,
        CUSTOMISED_TOK,
        OBLIQUE_MERCATOR_TOK,
        CASSINI_SOLDNER_TOK,
        MERCATOR_TOK,
        LAMBERT_2_TOK,
        POLAR_STEREOGRAPHIC_TOK,
        SKEWED_ORTHOMORPHIC_TOK,
        DOUBLE_STEREOGRAPHIC_TOK,
        TRANSVERSE_MERCATOR_XX_TOK,
    };
    return TOKENS[kind];
}

unsigned short TransformationKindTok(ODM::TransformationKindT kind)
{
    // Indexed in the same way, for values 0 to 6.
    constexpr unsigned short TOKENS[] = {NOT_AVAILABLE_TOK, HELMERT_3D_TOK, HELMERT_2D_TOK, AFFINE_2D_TOK,
                                         HEIGHT_1D_TOK,     HYBRID_3D_TOK,  AFFINE_3D_TOK};
    return TOKENS[kind];
}

// Takes the base class so that it fits the getter of a table, but casts without a check: the
// caller must pass a UTM set. Zone 1 gives 6 - 183 = -177 degrees, the middle of the zone, and
// zone 60 gives 177.
double MeridianOfZone(const CVT::PrjParamC& utm)
{
    // Zone 1 lies between 180 and 174 degrees west.
    return (static_cast<const CVT::UtmPrjParamC&>(utm).GetZoneNumber() * 6 - 183) * std::numbers::pi / 180;
}

bool HasControlPoints(const ODM::DbTransformationC* transformation)
{
    const auto* pairs = transformation ? transformation->GetControlPointPairSet() : nullptr;
    return pairs && !pairs->IsEmpty();
}

bool HasEllipsoidalHeights(const SystemC& system)
{
    const auto projected = system.GetProjectedTransformation();
    // The projected transformation decides when it sets a height kind; the datum is asked only
    // when it does not.
    const auto heights = HeightKindOf(projected.Ptr());
    if (heights != CrsT::HEIGHT_NONE)
        return heights == CrsT::HEIGHT_ELLIPSOIDAL;
    const auto datum = system.GetDatumTransformation();
    // A classic 3D system without a datum transformation counts as ellipsoidal, as nothing changes
    // its heights. Systems of other kinds that reach this point do not.
    return system.GetKind() == SystemC::TSK_Classic3D &&
           (!datum.Ptr() || HeightKindOf(datum.Ptr()) == CrsT::HEIGHT_ELLIPSOIDAL);
}

unsigned short ModelMemoryTok(int index)
{
    // An index that is neither card nor system counts as internal memory.
    return NameTokOfDevice(index == MODEL_FILES_CARD     ? BSS::HAL::MEM_CARD
                           : index == MODEL_FILES_SYSTEM ? BSS::HAL::MEM_SYSTEM
                                                         : BSS::HAL::MEM_INTERNAL);
}

bool HasModelFiles(const SystemC& system)
{
    const auto geoid = system.GetGeoidModel();
    const auto cscs = system.GetCSCSModel();
    int index = 0;
    std::string path;
    // A system without a model passes, since only a model it refers to can lack its file. The
    // geoid comes first, and with its file missing the CSCS model is not looked at, so the user
    // gets one message at a time.
    if (geoid.Ptr() && !FindModelFile(*geoid, index, path)) {
        ShowBox(MsgInfoC::eMsgTypeInfo, MSG_GEOID_FILE_MISSING, GEOID_FILE_NEEDED_MSG_TOK,
                geoid->GetFileName());
        return false;
    }
    if (cscs.Ptr() && !FindModelFile(*cscs, index, path)) {
        ShowBox(MsgInfoC::eMsgTypeInfo, MSG_CSCS_FILE_MISSING, CSCS_FILE_NEEDED_MSG_TOK, cscs->GetFileName());
        return false;
    }
    return true;
}

/** Whether the system gives eastings and northings anywhere on the earth. */
static bool IsComputed(const CVT::ConverterC& system)
{
    // Ten degrees in radians, the spacing of the places tried.
    constexpr double STEP = std::numbers::pi / 18;
    // Runs through 17 latitudes from -80 to 80 degrees and 36 longitudes from -180 to 170. Place 0
    // is (-80, -180) and place 611 is (80, 170). The first success ends the search, so only a
    // system that fails everywhere costs all 612 conversions.
    for (int place = 0; place < 17 * 36; ++place) {
        // Made anew for each place, because the conversion writes its result into the same object.
        SDI::PositionC position({CrsT::SYSTEM_ELLIPSOIDAL, CrsT::DATUM_WGS84, CrsT::HEIGHT_ELLIPSOIDAL},
                                {(place / 36 - 8) * STEP, (place % 36 - 18) * STEP, 0});
        try {
            system.Convert2LocalGridPosition(position, position);
            return true;
        } catch (const CVT::ErrorC&) {
            // The grid of the system may lie elsewhere.
        }
    }
    return false;
}

void TellNotComputed(const SystemC& system)
{
    // Without geoid and CSCS model: their files are there, but cover only a part of the earth.
    SystemC parts(system);
    // Clears the models in the copy only; the system passed in stays as it is.
    parts.SetGeoidModel({});
    parts.SetCSCSModel({});
    CVT::TransformationSetC set;
    OdmCvtAssignmentC::OdmTrfSet2CvtTrsSet(parts, set);
    // Without a projection no grid is expected, so there is no message, and the long search is not
    // even started.
    if (system.GetProjection().Ptr() && !IsComputed(CVT::ConverterC(set)))
        ShowMessage(MsgDefC(GUI::MessageDialogC::MT_ALERT, 0,
                            StringC().Format(StringC(0, NOT_COMPUTED_MSG_TOK), ShownName(system)),
                            GUI::MessageDialogC::MR_OK));
}

void TellNoTransformation(const SystemC& system)
{
    // An ellipsoid of another shape also lies elsewhere. One that is WGS84 made larger, for a grid on high
    // ground, does not.
    constexpr double SAME = 1e-8;
    const auto ellipsoid = system.GetReferenceEllipsoid();
    // Flattening tells the shape. Bessel's ellipsoid differs from WGS84 by about 1e-5 and counts
    // as another; GRS80 differs by about 2e-11 and counts as the same. A datum transformation or a
    // CSCS model is enough to silence the message.
    if (system.GetKind() == SystemC::TSK_Classic3D && system.GetProjection().Ptr() && ellipsoid.Ptr() &&
        std::abs(ellipsoid->GetFlattening() - CVT::EllipsoidC().GetFlattening()) > SAME &&
        !system.GetDatumTransformation().Ptr() && !system.GetCSCSModel().Ptr())
        ShowMessage(MsgDefC(GUI::MessageDialogC::MT_ALERT, 0,
                            StringC().Format(StringC(0, NO_TRANSFORMATION_MSG_TOK), ShownName(system)),
                            GUI::MessageDialogC::MR_OK));
}

ODM::DbTechnicalPointRefC MeasuredPointOf(const ODM::DbDatabaseC* job)
{
    // The class becomes a bit here, so that it can be taken out of the mask of all classes below.
    const unsigned long ofStation = DBCommonFunctionsC::MapCC2CCF(SDI::PositionC::CLASS_REFERENCE);
    ODM::DbTechnicalPointFilterListC measured;
    measured.AppendFilter(
        ODM::DbTechPointCoordinateClassFilterC(DBCommonFunctionsC::ALL_CLASSES & ~ofStation));
    measured.AppendFilter(
        ODM::DbTechPointCoordinateSystemFilterC({0, CrsT::DATUM_WGS84, 0}, true, false, true));
    return ODM::DbTechnicalPointExtentC(job).SelectElement(&measured, nullptr);
}

std::optional<SDI::PositionC> PlaceInJobInUse()
{
    const auto* const job = AppSystemInfoC::Instance()->GetMeasJobDatabase(true);
    if (!job)
        return {};
    // The page may lie above the data of another job.
    const SystemOfJobC system(job);
    std::optional<SDI::PositionC> place;
    // Runs inside the transaction that MeasuredPointOf needs and hands its result out through the
    // captured `place`, which stays empty when no point is found.
    const auto find = [&] {
        if (const auto point = MeasuredPointOf(job); !point.IsNull())
            place = PlaceOfSetup(point->GetPosition());
    };
    TransactionManagerC::Read(find, false);
    return place;
}

void TellMoved(const std::optional<SDI::PositionC>& before)
{
    // Without a place from before there is nothing to compare, and the job is not searched again.
    // An optional that has become empty differs from one with a value, so a place that can no
    // longer be found also counts as moved.
    if (before && PlaceInJobInUse() != before)
        Tell(StringC().Format(StringC(0, POINTS_MOVED_TOK),
                              AppSystemInfoC::Instance()->GetMeasJobDbInfo().GetJobName()));
}

}  // namespace FWK
