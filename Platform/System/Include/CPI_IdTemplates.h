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
 * restart the current id is the one after the last that was used. */
class IdTemplateGeneratorC {
public:
    explicit IdTemplateGeneratorC(eIdTemplateCategory category) : m_eCategory(category) {}

    /** Empty when the template has no id left. */
    void GetCurrentRunningId(std::span<wchar_t> id, const SDI::GPSTimeC* = nullptr);
    void GetCurrentIndividuialId(std::span<wchar_t> id);
    /** Without a time: now. */
    void GetTimeDateId(std::span<wchar_t> id, const SDI::GPSTimeC* time = nullptr) const;

    /** The next id becomes the current one, until Cancel. False and an empty id when the template has none
     * left. */
    bool GetNextId(std::span<wchar_t> id, const SDI::GPSTimeC* = nullptr);
    /** The current id is again the one that it was before GetNextId. */
    void Cancel();

    /** Notes the id that was used last: the next one follows it, also after a restart. With a blank id the
     * template begins anew. An individual id is only kept for GetCurrentIndividuialId. False when the id is
     * too long or cannot be stored. */
    bool SetNewId(const StringC& id, eIdTemplateMode mode = ID_TEMPLATE_RUNNING);
    /** Notes the last id that the job holds: the next one follows it. An empty id stands for a job without
     * any: the template begins anew. */
    bool SetNewIdFromDatabase(const StringC& id);

    void GetIdGeneratorAttributes(std::span<wchar_t> id, eIdTemplateIncType& type, std::int32_t& increment,
                                  std::uint8_t& cursor, eIdTemplateMode& mode);
    /** For finding the template's ids in a job: a pattern with wildcards that each of them matches, the first
     * id of the template and the id after it. */
    void GetSearchInformations(std::span<wchar_t> pattern, std::span<wchar_t> first,
                               std::span<wchar_t> second, eIdTemplateIncType& type);
    /** The template's id, the first id that it gives and the id after it. Here the first two are the same,
     * and fromFirst is always true. */
    void GetInitialAttributes(std::span<wchar_t> id, std::span<wchar_t> first, std::span<wchar_t> second,
                              bool& fromFirst);

private:
    /** When the configuration set has changed to another template, goes on after the last id that was used
     * with that one. */
    void follow(const CDT::IDG::IdGeneratorC& used);

    eIdTemplateCategory m_eCategory;
    std::string m_sTemplate;
    /** No value before the first id; an empty id when the template has none left. */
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
