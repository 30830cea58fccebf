#pragma once

#include "CCF_ConfigItem.h"

#include <cstdint>
#include <vector>

namespace CCF {

/** Name, description and creator of a configuration set. get() reads those of the active set, as for any
 * item. Sets are told apart by their names. */
class InfoConfigC : public UserConfigC<InfoConfigC> {
public:
    enum { ORDINARY_SET = 0, USER_DEFAULT_SET = 2 };

    wchar_t m_szConfigName[17] = L"";
    wchar_t m_szConfigDescription[17] = L"";
    wchar_t m_szConfigCreator[17] = L"";
    std::uint8_t copyFlag = 0;
    /** Modified Julian date, 0 for none. */
    double m_dCreationTime = 0;
    std::uint8_t setKind = ORDINARY_SET;
    /** Number of the set in the settings; 0 when this description does not come from getConfigSetList. */
    std::int64_t place = 0;

    STORED_FIELDS(m_szConfigName, m_szConfigDescription, m_szConfigCreator, copyFlag, m_dCreationTime,
                  setKind)

protected:
    KindT kind() const override { return {"Info"}; }
};

/** In order of their creation. */
using ConfigSetListC = std::vector<InfoConfigC>;

}  // namespace CCF
