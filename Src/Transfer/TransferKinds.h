#pragma once

#include "Transfer/FWK_UtiTransfer.h"

namespace FWK {

/** Result of copying a damaged object: what can still be read of it was copied, and the user knows how much
 * is missing. */
inline constexpr long COPIED_REST = 1;

/** One kind of objects that memory devices exchange. */
struct TransferKindT {
    using ElementT = CDT::TransferFileElementC;

    UtiTransferModelC::FWK_TransferObjectTypeT type;
    unsigned short title;
    /** The label of the line where the user chooses an object. */
    unsigned short label;
    /** The words for one object and for many of them, within a sentence. */
    unsigned short one;
    unsigned short many;
    /** The folder of the objects on a memory device. */
    const wchar_t* folder;
    /** Record of the last choice; 0 keeps none. */
    unsigned long record;
    bool hasMany;
    std::vector<ElementT> (*list)(int device);
    /** Results as of CDT::TransferC; RC_ABORT when the user knows already why it was not copied. */
    long (*copy)(const ElementT& source, int target, bool overwrite);
};

const TransferKindT& KindOf(UtiTransferModelC::FWK_TransferObjectTypeT type);

/** Id and time of the point measured last in the job that the copy would replace, when the copy lacks that
 * point: work went on there, as while the card was missing. Else empty. */
StringC PointLostBy(const CDT::TransferFileElementC& copy, int target);

}  // namespace FWK
