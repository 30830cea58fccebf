#pragma once

#include "Framework/FWK_SubMenu.h"

namespace FWK {

class ConfigurationSubMenuC : public SubMenuC {
public:
    ConfigurationSubMenuC();
};

class ConfigSurveySubMenuC : public SubMenuC {
public:
    ConfigSurveySubMenuC();
};

class ConfigInstrumentSubMenuC : public SubMenuC {
public:
    ConfigInstrumentSubMenuC();

private:
    void AddTpsItems();
    void AddGnssItems();
    void AddNmeaOutput();
};

class ConfigGeneralSubMenuC : public SubMenuC {
public:
    ConfigGeneralSubMenuC();
};

/** Settings of the GNSS antenna that a total station carries. */
class ConfigTandemSubMenuC : public SubMenuC {
public:
    ConfigTandemSubMenuC();

protected:
    /** Commands of the entries that differ between the menus. */
    ConfigTandemSubMenuC(unsigned long occupation, unsigned long logging);
};

/** Settings of a total station that also works as a GNSS rover. */
class ConfigRoamerSubMenuC : public ConfigTandemSubMenuC {
public:
    ConfigRoamerSubMenuC();
};

class AppConfigureSubMenuC : public SubMenuAppC {
public:
    AppConfigureSubMenuC();
};
using ConfigurationCommandC = StartAppCommandC<AppConfigureSubMenuC>;

class AppConfigTandemSubMenuC : public SubMenuAppC {
public:
    AppConfigTandemSubMenuC();
};

}  // namespace FWK
