#pragma once

#include <functional>
#include <string>
#include <vector>

/** Presses a function key: 1 to 6 are the keys below the screen, 7 to 12 the hot keys. */
void pressFunctionKey(int number, bool shift);
/** Presses the key at the side, which only total stations have. */
void pressSideKey();

/** Keys written one after the other: "F1 2 SF6 'type:North field'". */
class KeyScriptC {
public:
    /** Throws std::invalid_argument for a word that is no key, and names the word. */
    explicit KeyScriptC(const std::string& keys);

    /** Does the next step; false when none is left. */
    bool pressNext();

private:
    /** Does a part of a key, and answers whether the key is done: a long wait takes several steps. */
    using StepT = std::function<bool()>;

    std::vector<StepT> m_vSteps;
    size_t m_uNext = 0;
};
