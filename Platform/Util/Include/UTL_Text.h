#pragma once

#include <string>
#include <utility>
#include <vector>

#include "StringC.h"

namespace UTL {

/**
 * The texts of the user interface by (application, token). The English files are loaded on first use;
 * a further language lies over them. Usable from any thread and while libraries load.
 */
class TextsC {
public:
    /** Adds a text file, such as an add-on library's. Bad or doubled rows are left out and logged. */
    static bool Load(const std::string& file);
    static void Unload(const std::string& file);

    /** Lays the files of a folder over the English texts; what is empty there stays English. An empty name
     * takes them away. */
    static bool SetLanguage(const std::string& folder);

    /** Where a text has "{full|small}", small instruments show the second wording, all others the first. */
    static void SetSmallInstrument(bool small);

    /** Null when there is no such text. The pointer stays good to the end of the process. */
    static const wchar_t* Find(unsigned long application, unsigned short token);

    /** Every (application, token) asked for and not found since the start. */
    static std::vector<std::pair<unsigned long, unsigned short>> Missing();
};

/** Lasting pointers to texts, for code that keeps them; an empty text when there is none. */
class TokenAccessorBridgeC {
public:
    static const wchar_t* getToken(unsigned long application, unsigned short token);
};

}  // namespace UTL
