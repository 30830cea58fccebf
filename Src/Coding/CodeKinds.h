#pragma once

#include "Coding/FWK_CodeModels.h"
#include "Jobs/FWK_CodeConfigSet.h"

#include "Tokens/Coding.h"

namespace FWK {

struct CodeKindT {
    ODM::DbCodeDescriptorC::IntendedUseKindT kind;
    unsigned short name;
    /** Label for the id of what has the code. */
    unsigned short idLabel;
    /** Page that makes codes of this kind only. */
    DlgT newCode;
    /** List that opens where a code is chosen together with its values. */
    CodesIteratorConfigSetC::eCodesDialogT list;
};

/** In the order in which the user chooses from them. */
inline constexpr CodeKindT CODE_KINDS[] = {
    {ODM::DbCodeDescriptorC::IUK_PointCode, POINT_CODE_CHOICE_TOK, POINT_ID_TOK, DLG_NewPointCode,
     CodesIteratorConfigSetC::CD_PointCodesWithAttributes},
    {ODM::DbCodeDescriptorC::IUK_LineCode, LINE_CODE_CHOICE_TOK, LINE_ID_TOK, DLG_NewLineCode,
     CodesIteratorConfigSetC::CD_LineCodesWithAttributes},
    {ODM::DbCodeDescriptorC::IUK_AreaCode, AREA_CODE_CHOICE_TOK, AREA_ID_TOK, DLG_NewAreaCode,
     CodesIteratorConfigSetC::CD_AreaCodesWithAttributes},
    {ODM::DbCodeDescriptorC::IUK_FreeCode, FREE_CODE_CHOICE_TOK, POINT_ID_TOK, DLG_NewFreeCode,
     CodesIteratorConfigSetC::CD_FreeCodes},
};

/** Null for a code without a kind. */
inline const CodeKindT* FindCodeKind(ODM::DbCodeDescriptorC::IntendedUseKindT kind)
{
    const auto* const found = std::ranges::find(CODE_KINDS, kind, &CodeKindT::kind);
    return found == std::end(CODE_KINDS) ? nullptr : found;
}

inline bool IsOfLinesOrAreas(ODM::DbCodeDescriptorC::IntendedUseKindT kind)
{
    return kind == ODM::DbCodeDescriptorC::IUK_LineCode || kind == ODM::DbCodeDescriptorC::IUK_AreaCode;
}

}  // namespace FWK
