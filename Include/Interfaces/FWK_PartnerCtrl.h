#pragma once

#include "CCF_Stations.h"
#include "GUI_StandardDialog.h"
#include "OBS_Observer.h"

#include <functional>
#include <vector>

namespace FWK {

/** What stands beside the name of a partner. */
template <class Record>
struct PartnerDetailT {
    unsigned short label;
    std::function<StringC(Record& record)> text;
};

/**
 * The one whom a device connects to, chosen by name: the station that a phone dials, or the host of a network
 * port. Below the name stand the details. The list opens on a page of its own, where the user also makes,
 * changes and deletes records.
 */
template <class Record>
class PartnerCtrlC : public OBS::CommandC {
public:
    using RecordPtrT = BSS::UTI::SmartPtrC<Record>;

    /** Adds its lines to the page, which owns them: the details that stand in the list, and further ones. */
    explicit PartnerCtrlC(GUI::StandardDialogC* dialog, std::vector<PartnerDetailT<Record>> further = {});
    PartnerCtrlC(const PartnerCtrlC&) = delete;
    PartnerCtrlC& operator=(const PartnerCtrlC&) = delete;

    /** A name that nobody has any more selects none. */
    void SetSelected(const StringC& name);
    /** Null for none. */
    RecordPtrT GetSelected() const;
    /** Empty for none. */
    StringC GetSelectedName() const;

    /** The device whose page this is. In the list, the user cannot delete a partner that another device has.
     */
    void SetOwner(const StringC& device) { m_sOwner = device; }

    void SetCtrlState(GUI::BaseCtrlC::CtrlStateT state) { m_poName->SetCtrlState(state); }
    void SetInvisible(bool invisible);

private:
    void OnNameChanged(unsigned short code, unsigned long);

    GUI::ComboLineCtrlC* m_poName;
    std::vector<PartnerDetailT<Record>> m_aDetails;
    /** One for each detail. */
    std::vector<GUI::ComboLineCtrlC*> m_aLines;
    StringC m_sOwner;
    OBS::ObserverC m_oObserver;
};

using StnToDialCtrlC = PartnerCtrlC<CCF::ITF::StationProxyC>;
using HostToConnectCtrlC = PartnerCtrlC<CCF::ITF::HostProxyC>;

extern template class PartnerCtrlC<CCF::ITF::StationProxyC>;
extern template class PartnerCtrlC<CCF::ITF::HostProxyC>;

}  // namespace FWK
