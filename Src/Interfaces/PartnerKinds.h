#pragma once

#include "Interfaces/DeviceLines.h"
#include "Interfaces/FWK_PartnerCtrl.h"

#include "CCF_Stations.h"
#include "GUI_Model.h"
#include "SDI_Position.h"
#include "Tokens/Interfaces.h"

#include <vector>

namespace FWK {

/** One kind of partner, as its lists and pages need it. */
template <class Record>
struct PartnerKindT;

inline SDI::PositionC PositionOf(const CCF::ITF::StationDataC& station)
{
    using CrsT = SDI::CoordinateReferenceSystemC;
    return {CrsT(CrsT::SYSTEM_CARTESIAN, CrsT::DATUM_WGS84, CrsT::HEIGHT_ELLIPSOIDAL),
            {station.coordinateB, station.coordinateA, station.coordinateC}};
}

/** The record that a page edits: a copy until it is stored. */
template <class Record>
class PartnerModelC : public GUI::ModelC {
public:
    PartnerModelC(const BSS::UTI::SmartPtrC<Record>& record, bool isNew) : m_spRecord(record), m_bNew(isNew)
    {
    }

    BSS::UTI::SmartPtrC<Record> m_spRecord;
    bool m_bNew;
};

template <class Record>
using PartnerPageC = DevicePageC<PartnerModelC<Record>>;

template <>
struct PartnerKindT<CCF::ITF::StationProxyC> {
    using RecordT = CCF::ITF::StationProxyC;
    static constexpr unsigned short LABEL = DIAL_STATION_TOK;
    static constexpr unsigned short LIST_TITLE = STATIONS_TITLE_TOK;
    static constexpr unsigned short LIST_HELP = STATIONS_HELP_TOK;
    static constexpr unsigned short NEW_TITLE = NEW_STATION_TITLE_TOK;
    static constexpr unsigned short EDIT_TITLE = EDIT_STATION_TITLE_TOK;
    static constexpr unsigned short EDIT_HELP = STATION_HELP_TOK;

    static CCF::ITF::StationProxyCollectionC* Collection();
    static std::vector<PartnerDetailT<RecordT>> Details();
    /** Another phone that dials it; empty when there is none. */
    static StringC UserOf(const StringC& name, const StringC& owner);
    /** The way in which a phone calls it. */
    static PartnerDetailT<RecordT> Protocol();
    static PartnerPageC<RecordT>* CreatePage(PartnerModelC<RecordT>* model);
};

template <>
struct PartnerKindT<CCF::ITF::HostProxyC> {
    using RecordT = CCF::ITF::HostProxyC;
    static constexpr unsigned short LABEL = HOST_TOK;
    static constexpr unsigned short LIST_TITLE = HOSTS_TITLE_TOK;
    static constexpr unsigned short LIST_HELP = HOSTS_HELP_TOK;
    static constexpr unsigned short NEW_TITLE = NEW_HOST_TITLE_TOK;
    static constexpr unsigned short EDIT_TITLE = EDIT_HOST_TITLE_TOK;
    static constexpr unsigned short EDIT_HELP = HOST_HELP_TOK;

    static CCF::ITF::HostProxyCollectionC* Collection();
    static std::vector<PartnerDetailT<RecordT>> Details();
    /** The network port that connects to it; empty when there is none. */
    static StringC UserOf(const StringC& name, const StringC& owner);
    static PartnerPageC<RecordT>* CreatePage(PartnerModelC<RecordT>* model);
};

}  // namespace FWK
