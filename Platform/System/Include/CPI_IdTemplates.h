#pragma once

#include "StringC.h"

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <string>

namespace CDT::IDG {
class IdGeneratorC;
}

namespace SDI {
class GPSTimeC;
}

namespace CPI {

enum eIdTemplateCategory : std::int32_t {
    ID_TEMPLATE_SURVEY_POINTS = 0,
    ID_TEMPLATE_AUTO_POINTS = 1,
    ID_TEMPLATE_AUXILIARY_POINTS = 2,
    ID_TEMPLATE_LINES = 3,
    ID_TEMPLATE_AREAS = 4,
};
inline constexpr int ID_TEMPLATE_CATEGORIES = 5;

enum eIdTemplateMode : std::int32_t { ID_TEMPLATE_RUNNING = 0, ID_TEMPLATE_INDIVIDUAL = 1 };

enum eIdTemplateIncType : std::int32_t {
    /** The number at the end counts. */
    ID_TEMPLATE_NUMERIC = 1,
    /** Letters and digits count alike. */
    ID_TEMPLATE_ALPHANUMERIC = 2,
};

/** Makes the ids of one category, from the template that the active configuration set uses for it.
 *
 * Ids have at most 16 characters. They go into wide arrays, which are always ended with a zero. After a
 * restart the id after the last one used is the current one. */
class IdTemplateGeneratorC {
public:
    explicit IdTemplateGeneratorC(eIdTemplateCategory category) : m_eCategory(category) {}

    /** Empty when the template has none left. */
    void GetCurrentRunningId(std::span<wchar_t> id, const SDI::GPSTimeC* = nullptr);
    void GetCurrentIndividuialId(std::span<wchar_t> id);
    /** Without a time: now. */
    void GetTimeDateId(std::span<wchar_t> id, const SDI::GPSTimeC* time = nullptr) const;

    /** The next id becomes the current one, until Cancel. False when the template has none left; the id is
     * then empty. */
    bool GetNextId(std::span<wchar_t> id, const SDI::GPSTimeC* = nullptr);
    /** Drops what GetNextId prepared. */
    void Cancel();

    /** The next id follows this one; a blank stands for none yet. False when the id is too long. */
    bool SetNewId(const StringC& id, eIdTemplateMode mode = ID_TEMPLATE_RUNNING);
    /** The last id found in the job. Empty when the job has none: the template begins anew. */
    bool SetNewIdFromDatabase(const StringC& id);

    void GetIdGeneratorAttributes(std::span<wchar_t> id, eIdTemplateIncType& type, std::int32_t& increment,
                                  std::uint8_t& cursor, eIdTemplateMode& mode);
    /** A pattern with wildcards that every id of the template matches, its first id and the one after it. */
    void GetSearchInformations(std::span<wchar_t> pattern, std::span<wchar_t> first,
                               std::span<wchar_t> second, eIdTemplateIncType& type);
    /** The template's id, its first id and the one after it. False in the last: lines and areas are searched
     * from the second text on; here both are the same. */
    void GetInitialAttributes(std::span<wchar_t> id, std::span<wchar_t> first, std::span<wchar_t> second,
                              bool& fromFirst);

private:
    /** Begins anew when the set uses another template. */
    void follow(const CDT::IDG::IdGeneratorC& used);

    eIdTemplateCategory m_eCategory;
    std::string m_sTemplate;
    /** Nothing before the first id, empty when none is left. */
    std::optional<StringC> m_oCurrent;
    std::optional<StringC> m_oBeforeNext;
    StringC m_sIndividual;
};

class IdTemplateCategoriesC {
public:
    /** Null for a category that does not exist. */
    IdTemplateGeneratorC* GetIdTemplateGenerator(eIdTemplateCategory category);

private:
    std::array<IdTemplateGeneratorC, ID_TEMPLATE_CATEGORIES> m_aGenerators{
        IdTemplateGeneratorC(ID_TEMPLATE_SURVEY_POINTS), IdTemplateGeneratorC(ID_TEMPLATE_AUTO_POINTS),
        IdTemplateGeneratorC(ID_TEMPLATE_AUXILIARY_POINTS), IdTemplateGeneratorC(ID_TEMPLATE_LINES),
        IdTemplateGeneratorC(ID_TEMPLATE_AREAS)};
};

}  // namespace CPI
