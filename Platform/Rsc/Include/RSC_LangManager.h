#pragma once

#include <string>
#include <vector>

#include "BSS_SmartPtr.h"
#include "LOD_Apps.h"

namespace RSC {

/** A language of the user interface: a folder "de.lng" of text files. What it lacks stays English. */
class LanguageC : public BSS::UTI::RefCounterC {
public:
    enum StateT { STATE_LOADABLE = 0, STATE_LOADED = 1, STATE_IN_USE = 2 };

    /** The name that the user reads. The file "language.json" of the folder gives it; without one it is the
     * code. */
    const std::string& getName() const { return m_sName; }
    /** Name of the folder without its ending. */
    const std::string& getCode() const { return m_sCode; }
    const LOD::APP::VersionC& getVersion() const { return m_oVersion; }
    StateT getState() const;
    /** Whether this is English, which is always there. */
    bool isDefault() const { return m_sFolder.empty(); }
    /** Whether the font of the instrument has all characters of the language. */
    bool isEmbeddedFontUsed() const { return m_bEmbeddedFont; }
    unsigned long getLogObjectType() const { return m_ulLogObjectType; }
    /** Bytes that the language needs on the instrument. */
    unsigned long getLoadSize() const { return m_ulLoadSize; }

private:
    friend class LangManagerC;

    std::string m_sName;
    std::string m_sCode;
    /** Instrument path with "\" at its end; empty for the default language. */
    std::string m_sFolder;
    LOD::APP::VersionC m_oVersion;
    bool m_bEmbeddedFont = true;
    unsigned long m_ulLogObjectType = 0;
    unsigned long m_ulLoadSize = 0;
};

using LanguagePtrT = BSS::UTI::SmartPtrC<LanguageC>;

/** The languages on the instrument and the one in use. Calls that answer a number: 0 is done. */
class LangManagerC {
public:
    /** Made on first use, also after cleanup. */
    static LangManagerC* getInstance();
    static void cleanup();

    /** The default language first, then the others by name. */
    long getLoadedLangs(std::vector<LanguagePtrT>& languages) const;
    /** What lies in an instrument's folder and could be loaded. */
    long getLoadableLangs(const std::string& directory, std::vector<LanguagePtrT>& languages) const;
    /** The loaded languages that have texts of this application. */
    long getSupportedLangs(unsigned long application, std::vector<LanguagePtrT>& languages) const;

    LanguagePtrT getCurrentLang() const { return m_oCurrent; }
    LanguagePtrT getDefaultLang() const { return m_aLoaded.front(); }

    /** Chooses the language, by its code or its name. When it is refused, the one in use stays. */
    long setCurrentLang(const std::string& language);
    long setCurrentLang(const LanguagePtrT& language);

    /** Copies the language to the instrument. By name, it is looked for on the card, then in the internal
     * memory. */
    long loadLang(const LanguagePtrT& language);
    long loadLang(const std::string& name);

    /** Deletes the language from the instrument. Refused for the default language and the one in use. */
    long unloadLang(const LanguagePtrT& language);
    long unloadLang(const std::string& name);
    long removeAllLangFiles(const LanguagePtrT& language) { return unloadLang(language); }

    /** Reads again which languages are on the instrument. */
    long ResestLoadedLangs();

    /** Texts once read stay in memory, so these two change nothing. */
    void freeMemoryForExtraLanguage(unsigned long) {}
    static inline unsigned long s_applIdToKeep = 0;

private:
    LangManagerC();

    LanguagePtrT findLoaded(const std::string& language) const;

    std::vector<LanguagePtrT> m_aLoaded;
    LanguagePtrT m_oCurrent;
};

}  // namespace RSC
