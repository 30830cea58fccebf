#pragma once

#include <functional>
#include <string>
#include <vector>

/** 1 to 6 are the keys below the screen, 7 to 12 the hot keys. */
void pressFunctionKey(int number, bool shift);
/** Only total stations have it. */
void pressSideKey();

/** Keys written one after the other: "F1 2 SF6 'type:North field'". */
class KeyScriptC {
public:
    /** Throws std::invalid_argument, naming the word, for one that is no key. */
    explicit KeyScriptC(const std::string& keys);

    /** Does the next step; false when none is left. */
    bool pressNext();

private:
    /** Answers whether the key is done; a long wait takes several steps. */
    using StepT = std::function<bool()>;

    std::vector<StepT> m_vSteps;
    size_t m_uNext = 0;
};
