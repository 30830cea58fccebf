#pragma once

#include "Settings/FWK_ConfigModel.h"

#include "GUI_TabbedDialog.h"
#include "Tokens/common.h"

/**
 * A page of settings is made of three classes. The model (ConfigModelC) holds the settings of one
 * configuration set, loads and stores them. The page (SettingsPageC) binds each of its lines to a value of
 * the model. The controller (ConfigModelPageC) brings both together: it loads the model when the page first
 * runs; CONT checks the entries, writes them into the model and stores it. SettingsPageFactoryC offers the
 * controller to the menus. FWK_ConfigInstrID is the shortest example.
 */
namespace FWK {

/**
 * When a page of settings loads and stores. The settings are read when the page first runs. They are written
 * when the user has changed something and whoever runs the page has not disabled it (EnableConfigStore).
 */
class ConfigControllerI {
public:
    void EnableConfigStore(bool enable) { m_bStoreEnabled = enable; }

    /** True when there was something to store and it was stored. Force overrules a disabled store. */
    bool SaveChanges(bool force);

    /** What CONT does before the page closes: checks, takes over and stores what the user entered. False when
     * the user has to change something first; the page has told them what. */
    virtual bool Accept() = 0;

protected:
    ConfigControllerI() = default;
    ConfigControllerI(const ConfigControllerI&) = default;
    ConfigControllerI& operator=(const ConfigControllerI&) = default;
    ~ConfigControllerI() = default;

    /** Sets the values that cannot be chosen on this instrument. Called after loading and before storing. */
    virtual void SetFixedDefaults() {}
    virtual bool LoadConfigData() { return true; }
    virtual bool StoreConfigData() { return true; }

    void LoadOnce();
    /** The usual way to accept a page. */
    bool AcceptPage(GUI::DialogC& page);
    /** Going back drops what the user has changed on the page, and says so. */
    static void TellDropped(GUI::DialogC& page);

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

    bool ConfirmClose(bool ask) override
    {
        TellDropped(*this->GetActiveDialog());
        return Controller::ConfirmClose(ask);
    }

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
