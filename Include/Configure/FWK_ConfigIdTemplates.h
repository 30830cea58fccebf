#pragma once

#include "Settings/FWK_ConfigController.h"

#include "CCF_IdTemplates.h"

#include <algorithm>

namespace FWK {

/** Which id template a configuration set uses for each category of points, lines and areas. The templates
 * themselves belong to the instrument. */
class IdTemplateModelC : public ConfigModelC {
public:
    using CategoryT = CPI::eIdTemplateCategory;

    /** CCF_IDG_INVALID_HANDLE when the template of the set is gone. */
    std::int32_t GetHandle(CategoryT category) const { return m_aHandles[std::size_t(category)]; }
    void SetHandle(CategoryT category, std::int32_t handle) { m_aHandles[std::size_t(category)] = handle; }

    bool IsUsed(std::int32_t handle) const
    {
        return std::ranges::find(m_aHandles, handle) != m_aHandles.end();
    }

    /** Each category whose template is gone gets the one that a new set has. False when none was gone. */
    bool ReplaceMissing();

    bool LoadConfigData();
    bool StoreConfigData();

private:
    std::array<std::int32_t, CPI::ID_TEMPLATE_CATEGORIES> m_aHandles = {
        CCF_IDG_INVALID_HANDLE, CCF_IDG_INVALID_HANDLE, CCF_IDG_INVALID_HANDLE, CCF_IDG_INVALID_HANDLE,
        CCF_IDG_INVALID_HANDLE};
};

/** A line for each category; it opens the templates, from which the user chooses. */
class IdTemplateMgntControllerC : public ConfigModelPageC<IdTemplateModelC> {
public:
    IdTemplateMgntControllerC();

    void OnControllerActivated() override;
    bool Accept() override;
};

}  // namespace FWK
