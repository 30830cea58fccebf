#pragma once

#include <functional>
#include <stdexcept>
#include <string>
#include <vector>

/** Keys written one after the other: "F1 2 SF6 type:North field" taken apart into what each one does. */
class KeyScriptC {
public:
    /** Throws std::invalid_argument, naming the word, for one that is no key. */
    explicit KeyScriptC(const std::string& keys);

    /** Presses the next key; false when none is left. */
    bool pressNext();

private:
    std::vector<std::function<void()>> m_vActions;
    size_t m_uNext = 0;
};
