#pragma once

#include "CVT_Converter.h"
#include "GMP_Geometry.h"
#include "MAT.h"
#include "ODM/Database.h"
#include "ODM/Features.h"
#include "ODM/Points.h"
#include "ODM/TotalStation.h"
#include "PRF_Controller.h"

#include <span>
#include <string_view>
#include <variant>
#include <vector>

namespace PRF {

/** The value of a field: a text, a number, or nothing when it is missing. */
using ValueT = std::variant<std::monostate, StringC, double>;

struct AttributeT {
    StringC name;
    ValueT value;
};

struct CornerT {
    GMP::VertexC vertex;
    /** Type of the segment that leads to the corner; 0 where a line begins. */
    GMP::GeometryBaseC::TypeT segment = {};
};

/** What the lines of a block are written for, such as one point: the objects that its fields read. */
struct ThingT {
    const ODM::DbDatabaseC& job;
    const CVT::ConverterC& converter;
    const StringC& system;
    MAT::DistanceUnitT unit;
    MAT::AngleUnitT angleUnit;
    int lengthDecimals;
    const CodeByPointsT& codeByPoints;
    const RemarkT& remarkOn;
    const SetupRemarkT& setupRemarkOn;

    /** Null for a corner whose point is gone; its position is still known. */
    const ODM::DbTechnicalPointC* point = nullptr;
    SDI::PositionC position = {};
    /** The point is the only measurement of its point id that is written. */
    bool standsForId = false;
    /** The line or area; set for its corners, too. */
    const GMP::SegmentCollectionC* shape = nullptr;
    const ODM::DbFeatureC* feature = nullptr;
    const CornerT* corner = nullptr;
    const ODM::DbOptoInstrumentSetupC* setup = nullptr;
    const ODM::DbOptoMeasurementC* measurement = nullptr;
    const ODM::DbFreeCodeC* freeCode = nullptr;
    const AttributeT* attribute = nullptr;
    /** How much of the list of points lies before this one, from 0 to 1. */
    double part = 0;
};

/** Stand for a number of decimals: as many as the value has, or as many as the controller has for lengths. */
constexpr int AS_TYPED = -1, AS_LENGTHS = -2;

struct NumberT {
    int decimals = 0;
    /** 1 for a length in metres, 2 for an area in square metres, 0 for all else. */
    int metres = 0;
};

/** Which part of a place a field tells, as bits. */
enum PlaceT { NO_PLACE = 0, PLACE = 1, LATITUDE = 2, HEIGHT = 4 };

struct FieldT {
    std::string_view name;
    ValueT (*read)(const ThingT&);
    NumberT number = {};
    /** Bits of PlaceT. */
    unsigned place = NO_PLACE;
};

enum BlockKindT {
    BLOCK_ONCE,
    BLOCK_POINT,
    BLOCK_LINE,
    BLOCK_AREA,
    BLOCK_VERTEX,
    BLOCK_SETUP,
    BLOCK_TARGET,
    BLOCK_MEASUREMENT,
    BLOCK_FREE_CODE,
    BLOCK_ATTRIBUTE
};

struct BlockNameT {
    std::string_view name;
    BlockKindT kind;
    std::span<const FieldT> fields;
    /** Bits 1 << kind of the blocks to which this one can belong, to be written for each of their objects; 0
     * for a block that stands alone. */
    unsigned owners = 0;

    bool BelongsTo(BlockKindT other) const { return owners & 1U << other; }
    bool IsInner() const { return owners; }
};

/** The kind of height in the field "height" of a point: orthometric with a geoid
 * model, otherwise as in the grid. */
SDI::CoordinateReferenceSystemC::HeightKindT HeightKindOf(const ThingT& thing);

/** The corners of a line or area. One that has only one point holds it twice; here it has one corner. */
std::vector<CornerT> CornersOf(const GMP::SegmentCollectionC& shape);

/** The attributes of the code that have a value, and the notes of the point. When only one measurement of
 * each point id is written, it has the notes of all of them. */
std::vector<AttributeT> AttributesOf(const ThingT& thing);

/** The names of the attributes of all codes that are used in the job, each once. */
std::vector<StringC> NamesOfAttributes(const ODM::DbDatabaseC& job);

/** Null when there is no such block. */
const BlockNameT* FindBlock(std::string_view name);

/** The field of the block, of the block to which it belongs, or one that all blocks have; else null. */
const FieldT* FindField(const BlockNameT& block, const BlockNameT& owner, std::string_view name);

}  // namespace PRF
