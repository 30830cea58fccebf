#pragma once

#include "CCF_ConfigSetProxy.h"
#include "CDV_Scan.h"
#include "GUI_Controller.h"
#include "GUI_List.h"
#include "OBS_Observer.h"

namespace FWK {

/** The streams that an NTRIP caster offers. */
class ConfigMountpntModelC : public GUI::ModelC {
public:
    /** Asks the caster of the set; false when it does not answer. */
    bool ReadSourceTable(const CCF::ConfigSetProxyPtrT& set);

    /** Of the selected stream, or the one to begin with. */
    StringC m_sMountpoint;
    std::vector<CDV::REL::NtripSourceT> m_vSources;
};

/** The user takes one of them, or looks at what it offers. */
class NtripSrcTableControllerC : public OBS::CommandC, public GUI::ControllerC {
public:
    NtripSrcTableControllerC(GUI::ControllerC* parent, ConfigMountpntModelC* model);

    void OnF1Pressed() override;
    void OnF3Pressed() override;
    void OnActiveControllerClosed(long id, long code) override;

private:
    void OnTable(unsigned short code, unsigned long);
    ConfigMountpntModelC& model() const { return static_cast<ConfigMountpntModelC&>(*GetModel()); }

    GUI::ListMultiColCtrlC* m_poTable;
    OBS::ObserverC m_oObserver{this, &NtripSrcTableControllerC::OnTable};
};

}  // namespace FWK
