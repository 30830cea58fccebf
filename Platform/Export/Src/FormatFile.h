#pragma once

#include "Fields.h"
#include "PRF_Controller.h"

#include <algorithm>
#include <vector>

namespace PRF {

/** A format file, ready to write with. */
class FormatFileC {
public:
    struct BlockT {
        /** Part of a line: a text as it stands in the format file, or a field. */
        struct PieceT {
            std::string text;
            const FieldT* field = nullptr;
            int width = 0;
            int decimals = 0;
            /** The character between the field and its neighbours, such as a comma; 0 in running text. */
            char separator = '\0';
            /** Name of the attribute for which the field stands; "*" is all of them. */
            StringC attribute = {};
        };

        const BlockNameT* name;
        std::vector<PieceT> pieces;
        /** Blocks that belong to this one: they are written after it, for each of its objects. */
        std::vector<BlockT> inner;

        /** Replaces the column for all attributes by one for each name. */
        void SpreadAttributes(const std::vector<StringC>& names);
        /** Adds the lines for one object to the text. Answers which parts of its place
         * stay blank, as bits of PlaceT. */
        unsigned Write(const ThingT& thing, std::string& text) const;
        bool HasField(std::string_view name) const
        {
            return std::ranges::any_of(
                pieces, [name](const PieceT& piece) { return piece.field && piece.field->name == name; });
        }
    };

    ResultT Read(const std::string& path);
    /** Replaces each column for all attributes by one for every attribute that the job uses. */
    void SpreadAttributes(const ODM::DbDatabaseC& job);
    const std::vector<BlockT>& GetBlocks() const { return m_aBlocks; }

private:
    bool readLine(const std::string& line);
    bool readBlock(std::string_view name);
    bool readField(std::string_view text, std::string_view after);
    /** The block to which the next line belongs. */
    BlockT& last()
    {
        return m_aBlocks.back().inner.empty() ? m_aBlocks.back() : m_aBlocks.back().inner.back();
    }

    std::vector<BlockT> m_aBlocks;
    bool m_bAsksForAllAttributes = false;
};

}  // namespace PRF
