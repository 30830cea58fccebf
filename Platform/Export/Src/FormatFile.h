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
        /** Text as it stands, or a field when there is one. */
        struct PieceT {
            std::string text;
            const FieldT* field = nullptr;
            int width = 0;
            int decimals = 0;
            /** Parts the field from its neighbours; 0 in running text. */
            char separator = '\0';
            /** The name of the one that it asks for; "*" stands for all. */
            StringC attribute = {};
        };

        const BlockNameT* name;
        std::vector<PieceT> pieces;
        /** Written after it, within each of its things. */
        std::vector<BlockT> inner;

        /** With a column of each name in place of one for all. */
        void SpreadAttributes(const std::vector<StringC>& names);
        /** Returns what of its place stays blank, of PlaceT. */
        unsigned Write(const ThingT& thing, std::string& text) const;
        bool HasField(std::string_view name) const
        {
            return std::ranges::any_of(
                pieces, [name](const PieceT& piece) { return piece.field && piece.field->name == name; });
        }
    };

    ResultT Read(const std::string& path);
    /** Makes a column for each attribute that the job uses of those that stand for all. */
    void SpreadAttributes(const ODM::DbDatabaseC& job);
    const std::vector<BlockT>& GetBlocks() const { return m_aBlocks; }

private:
    bool readLine(const std::string& line);
    bool readBlock(std::string_view name);
    bool readField(std::string_view text, std::string_view after);
    /** The one that lines belong to now. */
    BlockT& last()
    {
        return m_aBlocks.back().inner.empty() ? m_aBlocks.back() : m_aBlocks.back().inner.back();
    }

    std::vector<BlockT> m_aBlocks;
    bool m_bAsksForAllAttributes = false;
};

}  // namespace PRF
