#include "BSS_SmartPtr.h"

#include <cstring>

namespace BSS::UTI {

void BSS_UTI_appendString(char* buffer, const char* text, std::size_t capacity)
{
    const std::size_t used = strnlen(buffer, capacity);
    if (used + 1 < capacity) {
        const std::size_t length = strnlen(text, capacity - used - 1);
        std::memcpy(buffer + used, text, length);
        buffer[used + length] = 0;
    }
}

}  // namespace BSS::UTI
