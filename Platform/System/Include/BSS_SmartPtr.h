#pragma once

#include <cstddef>

#include "UTL_RefCounter.h"

namespace BSS::UTI {

/** A counted object under the names of the system. */
class RefCounterC : public UTL::RefCounterC {
public:
    void addRef() const { IncrementRefCount(); }
    void release() const { DecrementRefCount(); }
};

/** Holds one. */
template <class T>
class SmartPtrC : public UTL::RefPtrC<T> {
public:
    using UTL::RefPtrC<T>::RefPtrC;

    T* ptr() const { return this->get(); }
    bool isNull() const { return !this->get(); }
};

/** Appends the text as far as the buffer of this size holds it with its end mark. */
void BSS_UTI_appendString(char* buffer, const char* text, std::size_t capacity);

}  // namespace BSS::UTI
