#include "Status/FWK_SystemInfo.h"

#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_CommandIds.h"

#include "BSS_Hardware.h"
#include "CCF_Configurator.h"
#include "CCF_Items.h"
#include "CMN_Accessor.h"
#include "CPI_Properties.h"
#include "LOD_Apps.h"
#include "RSC_LangManager.h"
#include "Tokens/Status.h"

namespace FWK {

namespace {

const ControllerCommandFactoryC<SystemInfoControllerC, CMD_STATUS_SYSTEM_INFO, 1, MENU_STATUS_SYSTEM_TOK,
                                MENU_STATUS_SYSTEM_TOK>
    s_command;

StringC VersionText(unsigned long major, unsigned long minor)
{
    return StringC().Format("V %lu.%02lu", major, minor);
}

StringC VersionText(const SDI::VersionInfoC& version)
{
    return VersionText(version.getVersionNumber(), version.getRelease());
}

CCF::CommonVersionC ReadVersions()
{
    CCF::CommonVersionC versions;
    if (const auto* const configurator = CMN::CommonSystemAccessorC::getCommonConfigurator())
        configurator->getVersion(versions);
    return versions;
}

}  // namespace

InstrumentInfoDialogC::InstrumentInfoDialogC() : StatusPageC(MENU_STATUS_SYSTEM_TOK)
{
    GUI::ComboLineCtrlC* const type = AddLine(INSTRUMENT_TYPE_TOK);
    GUI::ComboLineCtrlC* const serialNumber = AddLine(SERIAL_NUMBER_LINE_TOK);
    if (auto* const hardware = CMN::CommonSystemAccessorC::getCommonHWController()) {
        const BSS::HAL::CommonNvRamControllerC& memory = *hardware->getNvRamController();
        char name[40] = "";
        std::uint32_t number = 0;
        if (memory.getSensorType(name, sizeof(name)) == CPI::RC_OK)
            ShowText(type, StringC(name));
        if (memory.getSerialNo(number) == CPI::RC_OK)
            ShowText(serialNumber, StringC().Format("%u", number));
    }
    CCF::InstIdConfigC id;
    id.get();
    ShowText(AddLine(INSTRUMENT_ID_STATUS_TOK), id.id);
    ShowText(AddLine(INSTRUMENT_LANGUAGE_TOK), RSC::LangManagerC::getInstance()->getCurrentLang()->getName());
}

VersionDialogC::VersionDialogC() : StatusPageC(MENU_STATUS_SYSTEM_TOK)
{
    const CCF::CommonVersionC versions = ReadVersions();
    ShowText(AddLine(SYSTEM_VERSION_TOK), VersionText(versions.system));
    InsertEmptyLineHalf();
    ShowText(AddLine(GNSS_VERSION_TOK), VersionText(versions.receiver));
    CDV::RxVersionInfoC engine;
    if (const auto* const configurator = CMN::CommonSystemAccessorC::getCommonConfigurator())
        configurator->getRxVersionInfo(engine);
    ShowText(AddLine(ENGINE_VERSION_TOK), VersionText(engine.version));
}

ApplVersionDialogC::ApplVersionDialogC() : StatusPageC(MENU_STATUS_SYSTEM_TOK)
{
    ShowText(AddLine(SURVEY_TOK), VersionText(ReadVersions().system));
    if (!CPI::HasProperty(CPI::PROP_REDUCED_GNSS))
        InsertEmptyLineHalf();
    std::vector<LOD::APP::ApplicationPtrT> applications;
    if (auto* const loader = CMN::CommonSystemAccessorC::getCommonLoader())
        loader->getAppLoadManager()->getLoadedApps(applications);
    for (const LOD::APP::ApplicationPtrT& application : applications) {
        if (application->getType() == LOD::APP::DescriptionT::TYPE_LIBRARY)
            continue;
        constexpr unsigned short OWN_NAME = 1;
        const LOD::APP::VersionC& version = application->getVersion();
        GUI::ComboLineCtrlC* const line = AddLine(SURVEY_TOK);
        line->GetTextCtrl()->SetTextTok(OWN_NAME, application->getAppId());
        ShowText(line, VersionText(version.getMajorCode(), version.getMinorCode()));
    }
}

SystemInfoControllerC::SystemInfoControllerC() : StatusPageControllerC(new SystemInfoTabbedDialogBaseC)
{
    auto& pages = static_cast<SystemInfoTabbedDialogBaseC&>(*GetDialog(0));
    pages.SetCaptionTok(STATUS_CAPTION_TOK);
    pages.SetTitleTok(MENU_STATUS_SYSTEM_TOK);
    pages.SetHelpTok(SYSTEM_HELP_TOK);
    pages.AddPage(new InstrumentInfoDialogC, INSTRUMENT_TAB_TOK);
    pages.AddPage(new VersionDialogC, SOFTWARE_TAB_TOK);
    pages.AddPage(new ApplVersionDialogC, PROGRAMS_TAB_TOK);
}

}  // namespace FWK
