#pragma once

#include "CVT_Converter.h"
#include "ODM/Database.h"
#include "ODM/Points.h"

#include <string_view>
#include <variant>

namespace PRF {

/** What a block is written for. */
struct ThingT {
    const ODM::DbDatabaseC& job;
    const CVT::ConverterC& converter;
    const StringC& system;
    /** Null in blocks that are written once. */
    const ODM::DbTechnicalPointC* point = nullptr;
};

/** Nothing when it is missing. */
using ValueT = std::variant<std::monostate, StringC, double>;

struct FieldT {
    std::string_view name;
    ValueT (*read)(const ThingT&);
    int decimals = 0;
};

bool IsBlock(std::string_view block);
bool IsBlockOfPoints(std::string_view block);

/** Null when the block has no such field. */
const FieldT* FindField(std::string_view block, std::string_view name);

}  // namespace PRF
