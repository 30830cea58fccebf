#pragma once

#include "StringC.h"

namespace GUI {

/** Samples of the characters that the function keys write while they serve as letters. There are seven
 * layers, from 0 on; the text is empty for other numbers. */
inline StringC GetButtonLayer(int layer)
{
    constexpr const wchar_t* LAYERS[] = {L"ABC", L"abc", L"ÀÉÖ", L"àéö", L"ΑΒΓ", L"АБВ", L"+-*/"};
    return layer >= 0 && layer < std::ssize(LAYERS) ? LAYERS[layer] : L"";
}

}  // namespace GUI
