#pragma once

#include "Fields.h"
#include "PRF_Controller.h"

#include <vector>

namespace PRF {

/** A format file, ready to write with. */
class FormatFileC {
public:
    struct BlockT {
        /** Text as it stands, or a field when there is one. */
        struct PieceT {
            StringC text;
            const FieldT* field = nullptr;
            int width = 0;
            int decimals = 0;
        };

        std::string name;
        std::vector<PieceT> pieces;

        StringC Write(const ThingT& thing) const;
    };

    ResultT Read(const std::string& path);
    const std::vector<BlockT>& GetBlocks() const { return m_aBlocks; }

private:
    bool readLine(const std::string& line);
    bool readField(std::string_view text);

    std::vector<BlockT> m_aBlocks;
};

}  // namespace PRF
