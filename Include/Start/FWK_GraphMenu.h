#pragma once

#include <functional>
#include <map>

#include "CPI_Properties.h"
#include "Framework/FWK_SubMenu.h"

namespace FWK {

/** Base of the sub-menus of tiles, which some instruments show in place of the text menus. */
class GraphSubMenuC : public GUI::GraphMenuDialogC {
public:
    void OnSelectionDone() override;
    void OnSHF6Pressed() override;

protected:
    explicit GraphSubMenuC(MenuStateKeyT state);

    /** Grey while no library offers the command. */
    void AddCommand(short item, int bitmap, unsigned short text, unsigned long command);
    void AddEntry(short item, int bitmap, unsigned short text, std::function<void()> action);
    /** The key that leads back to the main menu. */
    void AddQuitKey();

private:
    std::map<short, std::function<void()>> m_mActions;
};

class GraphMenuManagementC : public GraphSubMenuC {
public:
    GraphMenuManagementC();
};

/** Export, import and copying of points. */
class GraphMenuConvertC : public GraphSubMenuC {
public:
    GraphMenuConvertC();
};

class GraphMenuConfigurationC : public GraphSubMenuC {
public:
    GraphMenuConfigurationC();
};

class GraphMenuConfigSurveyC : public GraphSubMenuC {
public:
    GraphMenuConfigSurveyC();
};

class GraphMenuConfigInstrumentC : public GraphSubMenuC {
public:
    GraphMenuConfigInstrumentC();
};

class GraphMenuConfigGeneralC : public GraphSubMenuC {
public:
    GraphMenuConfigGeneralC();
};

class GraphMenuUtilitiesC : public GraphSubMenuC {
public:
    GraphMenuUtilitiesC();
};

class GraphMenuStatusC : public GraphSubMenuC {
public:
    GraphMenuStatusC();
};

/** The sensor can log raw data. */
bool OffersRawDataLogging();

/** The form of a menu that this instrument shows. */
template <class Graphical, class Text>
GUI::DialogC* NewMenu()
{
    if (CPI::HasProperty(CPI::PROP_GRAPHICAL_MENUS))
        return new Graphical;
    return new Text;
}

}  // namespace FWK
