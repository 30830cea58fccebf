#pragma once

#include "Settings/FWK_RecordListPage.h"

#include "CCF_ConfigSetProxy.h"
#include "CDV_Scan.h"
#include "GUI_Controller.h"

namespace FWK {

/** The streams that an NTRIP caster offers. */
class ConfigMountpntModelC : public GUI::ModelC {
public:
    /** Asks the caster of the set; false when it does not answer. */
    bool ReadSourceTable(const CCF::ConfigSetProxyPtrT& set);

    /** Mountpoint of the selected stream; at first that of the settings. */
    StringC m_sMountpoint;
    std::vector<CDV::REL::NtripSourceT> m_vSources;
};

/** The list of the streams. The user takes one, or looks at its details. */
class NtripSrcTableControllerC : public GUI::ControllerC {
public:
    NtripSrcTableControllerC(GUI::ControllerC* parent, ConfigMountpntModelC* model);

    void OnF1Pressed() override;
    void OnF3Pressed() override;
    void OnActiveControllerClosed(long id, long code) override;

private:
    ConfigMountpntModelC& model() const { return static_cast<ConfigMountpntModelC&>(*GetModel()); }
    void fill();

    RecordListPageC<CDV::REL::NtripSourceT>* m_poSources;
};

}  // namespace FWK
