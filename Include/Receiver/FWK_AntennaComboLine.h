#pragma once

#include "Receiver/FWK_AntennaManagement.h"

#include "GUI_ComboLine.h"

namespace FWK {

/** A choice of an antenna, at first the configured one. The user chooses in the list of all antennas. */
class AntennaComboBoxCtrlC : public GUI::ComboBoxDynCtrlC {
public:
    explicit AntennaComboBoxCtrlC(AntennaMgtModelC* model);

    void InitIterator(GUI::ListIteratorC* iterator) override;
    GUI::TableDialogC* OpenTable(unsigned short key) override;
    bool Activate() override;

    AntennaPtrT GetAntenna();
    AntennaMgtModelC& GetAntennaModel()
    {
        return static_cast<AntennaListIteratorC*>(GetIterator())->GetAntennaModel();
    }
};

/** The same as a line of a page. */
class AntennaComboLineC : public GUI::ComboLineCtrlC {
public:
    using KindT = AntennaMgtModelC::AntennaKindT;
    using UsageT = AntennaMgtModelC::AntennaUsageT;

    explicit AntennaComboLineC(UsageT usage = AntennaMgtModelC::USAGE_GNSS,
                               KindT kind = AntennaMgtModelC::KIND_OWN);

    /** The configuration set whose antenna is chosen; without it the active set. */
    void SetConfigSetProxy(const CCF::ConfigSetProxyPtrT& set)
    {
        box().GetAntennaModel().setConfigSetProxy(set);
    }

    /** Null for an unknown antenna, and while none is chosen. */
    AntennaPtrT GetAntenna() const { return box().GetAntenna(); }
    /** The name as it is stored, which may differ from the one shown. */
    StringC GetAntennaName() const { return box().GetSelectedStr(true); }
    /** False when it is not offered; nothing is chosen then. */
    bool SetAntenna(const StringC& name) const { return box().SetSelectedStr(name, true); }

private:
    AntennaComboBoxCtrlC& box() const { return static_cast<AntennaComboBoxCtrlC&>(*GetInputCtrl()); }
};

}  // namespace FWK
