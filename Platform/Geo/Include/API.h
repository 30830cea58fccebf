#pragma once

namespace API {

/** Root of the exported classes that travel without their type. */
class BaseC {
public:
    virtual ~BaseC() = default;
};

class ImplObjectC {
public:
    virtual ~ImplObjectC() = default;
    virtual BaseC* GetApiBase() { return nullptr; }
};

}  // namespace API
