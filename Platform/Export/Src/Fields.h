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

namespace PRF {

/** What a block is written for: the objects that its fields read. */
struct ThingT {
    const ODM::DbDatabaseC& job;
    const CVT::ConverterC& converter;
    const StringC& system;
    MAT::DistanceUnitT unit;
    MAT::AngleUnitT angleUnit;

    /** Of a vertex null when its point is gone; the place is still there. */
    const ODM::DbTechnicalPointC* point = nullptr;
    /** What the point shares with the others of its id: that and its code. */
    const ODM::DbAbstractPointC* named = nullptr;
    SDI::PositionC position = {};
    /** Null unless it is a line or an area. */
    const GMP::SegmentCollectionC* shape = nullptr;
    const ODM::DbFeatureC* feature = nullptr;
    const ODM::DbOptoInstrumentSetupC* setup = nullptr;
    const ODM::DbOptoMeasurementC* measurement = nullptr;
    /** How much of its list lies before it. */
    double part = 0;
};

/** Nothing when it is missing. */
using ValueT = std::variant<std::monostate, StringC, double>;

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
    BLOCK_MEASUREMENT
};

struct BlockNameT {
    std::string_view name;
    BlockKindT kind;
    std::span<const FieldT> fields;

    /** Whether it is written within each thing of the other block. */
    bool BelongsTo(BlockKindT other) const
    {
        return kind == BLOCK_VERTEX ? other == BLOCK_LINE || other == BLOCK_AREA
                                    : kind == BLOCK_TARGET && other == BLOCK_SETUP;
    }
    bool IsInner() const { return kind == BLOCK_VERTEX || kind == BLOCK_TARGET; }
};

/** What the field "height" of a point is: above the sea, or without a geoid model as the grid has it. */
SDI::CoordinateReferenceSystemC::HeightKindT HeightKindOf(const ThingT& thing);

/** A line or area of one point holds it twice. */
std::vector<GMP::VertexC> VerticesOf(const GMP::SegmentCollectionC& shape);

/** Null when there is no such block. */
const BlockNameT* FindBlock(std::string_view name);

/** Null when the block has no such field. */
const FieldT* FindField(const BlockNameT& block, std::string_view name);

}  // namespace PRF
