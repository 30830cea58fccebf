#pragma once

#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Settings/FWK_RealTimeModel.h"

namespace FWK {

/** The real-time mode of the active set as its page knows it: a library for reference stations may bring a
 * page and a model of its own. */
inline UTL::RefPtrC<ConfigRealTimeModeModelC> LoadRealTimeModel()
{
    const std::unique_ptr<GUI::ControllerC> page(
        ControllerFactoryContainerC::Instance()->CreateController(CTL_CONFIG_REAL_TIME));
    UTL::RefPtrC<ConfigRealTimeModeModelC> model =
        page ? dynamic_cast<ConfigRealTimeModeModelC*>(page->GetModel()) : nullptr;
    if (!model)
        model = new ConfigRealTimeModeModelC;
    model->LoadConfigData();
    return model;
}

/** Kinds of formats that tell different things of the reference station. */
constexpr bool IsOwnFormat(int format) { return format == RTD_Talvex || format == RTD_Talvex_4G; }
constexpr bool IsCmrFormat(int format) { return format >= RTD_Cmr && format <= RTD_CmrCmrPlus; }

}  // namespace FWK
