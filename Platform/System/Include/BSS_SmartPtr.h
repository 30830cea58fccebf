#pragma once

#include <cstddef>

#include "UTL_RefCounter.h"

namespace BSS::UTI {

/** An object that counts its references, with the method names that the classes of the system use. */
class RefCounterC : public UTL::RefCounterC {
public:
    void addRef() const { IncrementRefCount(); }
    void release() const { DecrementRefCount(); }
};

/** Points to such an object and keeps it alive. */
template <class T>
class SmartPtrC : public UTL::RefPtrC<T> {
public:
    using UTL::RefPtrC<T>::RefPtrC;

    T* ptr() const { return this->get(); }
    bool isNull() const { return !this->get(); }
};

/** Appends as much of the text as fits; the capacity is the size of the buffer with its end mark. */
void BSS_UTI_appendString(char* buffer, const char* text, std::size_t capacity);

}  // namespace BSS::UTI
