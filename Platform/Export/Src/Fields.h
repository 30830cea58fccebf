#pragma once

#include "CVT_Converter.h"
#include "GMP_Geometry.h"
#include "MAT.h"
#include "ODM/Database.h"
#include "ODM/Features.h"
#include "ODM/Points.h"
#include "ODM/TotalStation.h"

#include <span>
#include <string_view>
#include <variant>
#include <vector>

namespace PRF {

/** Nothing when it is missing. */
using ValueT = std::variant<std::monostate, StringC, double>;

struct AttributeT {
    StringC name;
    ValueT value;
};

struct CornerT {
    GMP::VertexC vertex;
    /** What leads to it; nothing where a line begins. */
    GMP::GeometryBaseC::TypeT segment = {};
};

/** What a block is written for: the objects that its fields read. */
struct ThingT {
    const ODM::DbDatabaseC& job;
    const CVT::ConverterC& converter;
    const StringC& system;
    MAT::DistanceUnitT unit;
    MAT::AngleUnitT angleUnit;
    int lengthDecimals;

    /** Of a corner null when its point is gone; the place is still there. */
    const ODM::DbTechnicalPointC* point = nullptr;
    SDI::PositionC position = {};
    /** The other measurements of its id are not written. */
    bool standsForId = false;
    /** The line or area, also of its corners. */
    const GMP::SegmentCollectionC* shape = nullptr;
    const ODM::DbFeatureC* feature = nullptr;
    const CornerT* corner = nullptr;
    const ODM::DbOptoInstrumentSetupC* setup = nullptr;
    const ODM::DbOptoMeasurementC* measurement = nullptr;
    const ODM::DbFreeCodeC* freeCode = nullptr;
    const AttributeT* attribute = nullptr;
    /** How much of its list lies before it. */
    double part = 0;
};

/** In place of decimals: as many as the number has, or as lengths have here. */
constexpr int AS_TYPED = -1, AS_LENGTHS = -2;

struct NumberT {
    int decimals = 0;
    /** In metres: 1 for a length, 2 for an area. */
    int metres = 0;
};

/** What of a place a field tells. */
enum PlaceT { NO_PLACE = 0, PLACE = 1, LATITUDE = 2, HEIGHT = 4 };

struct FieldT {
    std::string_view name;
    ValueT (*read)(const ThingT&);
    NumberT number = {};
    /** Of PlaceT. */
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
    /** Bits 1 << kind of the blocks within whose things it is written; 0 when it stands alone. */
    unsigned owners = 0;

    bool BelongsTo(BlockKindT other) const { return owners & 1U << other; }
    bool IsInner() const { return owners; }
};

/** What the field "height" of a point is: above the sea, or without a geoid model as the grid has it. */
SDI::CoordinateReferenceSystemC::HeightKindT HeightKindOf(const ThingT& thing);

/** A line or area of one point holds it twice. */
std::vector<CornerT> CornersOf(const GMP::SegmentCollectionC& shape);

/** Those of its code that have a value, and the notes of a point: of a measurement its own, and all of its id
 * with the point that stands for it. */
std::vector<AttributeT> AttributesOf(const ThingT& thing);

/** Of all codes that are used in the job. */
std::vector<StringC> NamesOfAttributes(const ODM::DbDatabaseC& job);

/** Null when there is no such block. */
const BlockNameT* FindBlock(std::string_view name);

/** Null when neither the block nor the one that it belongs to has such a field. */
const FieldT* FindField(const BlockNameT& block, const BlockNameT& owner, std::string_view name);

}  // namespace PRF
