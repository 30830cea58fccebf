#pragma once

#include "Settings/FWK_ConfigController.h"
#include "Settings/FWK_RealTimeModel.h"

namespace FWK {

/**
 * A page that the real-time mode page opens for a part of the rover's input. CONT stores that part at once,
 * and also hands it to the model of the real-time mode page: otherwise that page would store the old values
 * over it.
 */
template <class Model>
class RoverInputPageC : public ConfigModelPageC<Model> {
public:
    RoverInputPageC(GUI::ControllerC* parent, ConfigRealTimeModeModelC* mode) : m_spMode(mode)
    {
        this->SetParent(parent);
        this->model().SetConfigSetProxy(mode->GetConfigSetProxy());
    }

protected:
    bool StoreConfigData() override
    {
        if (!ConfigModelPageC<Model>::StoreConfigData())
            return false;
        HandOver(*m_spMode);
        m_spMode->Modified();
        return true;
    }

    ConfigRealTimeModeModelC& mode() const { return *m_spMode; }

    virtual void HandOver(ConfigRealTimeModeModelC& mode) const = 0;

private:
    UTL::RefPtrC<ConfigRealTimeModeModelC> m_spMode;
};

/** Whether positions are predicted between corrections, and how GLONASS is fixed. */
class ConfigRTKPredictionControllerC : public RoverInputPageC<RoverInputModelC> {
public:
    ConfigRTKPredictionControllerC(GUI::ControllerC* parent, ConfigRealTimeModeModelC* mode);

protected:
    void HandOver(ConfigRealTimeModeModelC& mode) const override;
};

class ConfigHeightFilterControllerC : public RoverInputPageC<RoverInputModelC> {
public:
    ConfigHeightFilterControllerC(GUI::ControllerC* parent, ConfigRealTimeModeModelC* mode);

protected:
    void HandOver(ConfigRealTimeModeModelC& mode) const override;
};

}  // namespace FWK
