#pragma once

#include "Receiver/FWK_AntennaManagement.h"
#include "Settings/FWK_Form.h"

namespace FWK {

/** What the pages of an antenna show and change. */
class AntennaRecordModelC : public GUI::ModelC {
public:
    CDT::FIL::AntennaT m_oSettings;
    bool m_bNew = false;
    /** A new antenna begins as a copy. Whether it also gets the phase corrections, which may not fit. */
    bool m_bKeepCorrections = true;
};

/** Changes an antenna, or makes a new one that begins as its copy. */
class AntennaMgtNewEditControllerC : public FormControllerC {
public:
    AntennaMgtNewEditControllerC(GUI::ControllerC* parent, const AntennaPtrT& antenna, bool asNew);

    StringC GetAntennaName() const { return model().m_oSettings.name; }

protected:
    bool Store() override;

private:
    enum TabT { TAB_GENERAL, TAB_IGS };

    AntennaRecordModelC& model() const { return static_cast<AntennaRecordModelC&>(*GetModel()); }
    /** Each false when the user has to change something; the tab with it is shown then. */
    bool checkName();
    bool checkIgs();
    bool write();

    AntennaPtrT m_spAntenna;
    GUI::TabbedDialogC* m_poTabs;
};

}  // namespace FWK
