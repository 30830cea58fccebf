#pragma once

namespace CDV::REL {

/** Messages in which a reference station sends its corrections. */
enum eRtmeMsg {
    RTME_RTCM_1_2,
    RTME_RTCM_9_2,
    RTME_RTCM_18_19,
    RTME_RTCM_20_21,
    RTME_RTCM_1_2_18_19,
    RTME_RTCM_1_2_20_21,
    RTME_RTCM3,
    RTME_OWN,
    RTME_CMR,
    RTME_CMR_PLUS,
    RTME_OWN_4G,
};

}  // namespace CDV::REL
