#pragma once

#include "Settings/FWK_ConfigModel.h"

#include "GUI_TabbedDialog.h"
#include "Tokens/common.h"

namespace FWK {

/**
 * What a page of settings is beside a controller. The settings are read when the page first runs, and written
 * when the user changed something and whoever runs the page allows it.
 */
class ConfigControllerI {
public:
    void EnableConfigStore(bool enable) { m_bStoreEnabled = enable; }

    /** True when there was something to store and it was stored. Force overrules a disabled store. */
    bool SaveChanges(bool force);

    /** What CONT does before the page closes: checks, takes over and stores what the user entered. False when
     * they have to change something first; they then know what. */
    virtual bool Accept() = 0;

protected:
    ConfigControllerI() = default;
    ConfigControllerI(const ConfigControllerI&) = default;
    ConfigControllerI& operator=(const ConfigControllerI&) = default;
    ~ConfigControllerI() = default;

    /** Puts values that this instrument leaves no choice for into the model; after loading and before
     * storing.
     */
    virtual void SetFixedDefaults() {}
    virtual bool LoadConfigData() { return true; }
    virtual bool StoreConfigData() { return true; }

    void LoadOnce();
    /** The usual way to accept a page. */
    bool AcceptPage(GUI::DialogC& page);

private:
    bool IsToBeStored(bool force) const;

    bool m_bStoreEnabled = true;
    bool m_bLoaded = false;
};

/** A controller as a page of settings: CONT stores and closes it, QUIT leaves all as it was. */
template <class Controller>
class ConfigPageC : public Controller, public ConfigControllerI {
public:
    ConfigPageC()
    {
        this->SetFunctionKey(KEY_F1, CONT_TOK);
        this->SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
    }

    void Run() override
    {
        LoadOnce();
        Controller::Run();
    }

    bool Accept() override { return AcceptPage(*this->GetActiveDialog()); }

    void OnF1Pressed() override
    {
        if (Accept())
            this->Close(EC_KEY_CONT);
    }
};

using ConfigControllerC = ConfigPageC<GUI::ControllerC>;
using ConfigTabbedControllerC = ConfigPageC<GUI::TabbedControllerC>;

/** A page whose settings one model loads and stores. */
template <class Model, class Controller = GUI::ControllerC>
class ConfigModelPageC : public ConfigPageC<Controller> {
public:
    explicit ConfigModelPageC(Model* model = new Model) { this->SetModel(model); }

protected:
    Model& model() const { return static_cast<Model&>(*this->GetModel()); }

    bool LoadConfigData() override { return model().LoadConfigData(); }
    bool StoreConfigData() override { return model().StoreConfigData(); }
};

}  // namespace FWK
