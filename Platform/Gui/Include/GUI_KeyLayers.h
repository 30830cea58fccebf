#pragma once

#include "StringC.h"

namespace GUI {

/** The characters that the function keys write while they serve as letters, by example. Seven layers, from 0
 * on; empty for others. */
inline StringC GetButtonLayer(int layer)
{
    constexpr const wchar_t* LAYERS[] = {L"ABC", L"abc", L"ÀÉÖ", L"àéö", L"ΑΒΓ", L"АБВ", L"+-*/"};
    return layer >= 0 && layer < std::ssize(LAYERS) ? LAYERS[layer] : L"";
}

}  // namespace GUI
