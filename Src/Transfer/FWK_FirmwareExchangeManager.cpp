/*
 * Answers what the firmware asks of this application: loading languages and coordinate systems,
 * formatting memory, running and closing applications, showing messages, surveying and touch
 * calibration. Requests arrive in onNewRequest as a class id; the matching request object is
 * fetched from the exchange controller, an Answer overload writes the result into it, and
 * signalAnswer reports that class id back. Texts and the system language take a shorter way: they
 * are methods of the interface object handed over in attachToSubject, and return directly.
 * Calibration is the one request answered later, when its page ends.
 */
#include "Transfer/FWK_FirmwareExchangeManager.h"

#include "FirmwareRequests.h"

#include "Configure/FWK_ConfigCalibration.h"
#include "Configure/FWK_ConfigLanguage.h"
#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_SystemState.h"
#include "Jobs/FWK_JobHelper.h"
#include "Jobs/FWK_JobManagement.h"
#include "Jobs/FWK_TransactionManager.h"
#include "Jobs/FWK_Transfer.h"
#include "Tools/FWK_FormatMemory.h"

#include "BSS_Files.h"
#include "CCF_Configurator.h"
#include "CMN_Accessor.h"
#include "GUI_Application.h"
#include "GUI_Desktop.h"
#include "GUI_MessageDialog.h"
#include "GUI_SubSystem.h"
#include "Tokens/Transfer.h"
#include "UTL_Log.h"
#include "UTL_Text.h"

#include <algorithm>

namespace FWK {

using namespace CSC::AXC;
using namespace CPI::RCE;

namespace {

constexpr unsigned long FIRMWARE_TEXTS = 12000;

std::unique_ptr<FirmwareExchangeManagerC> s_upInstance;

// Looked up anew on each call and never kept. It may be null, so every caller tests it first.
ZuzExchangeControllerC* Controller() { return CMN::CommonSystemAccessorC::getZuzExchangeController(); }

// Languages and coordinate systems

/** Takes over all coordinate systems that the firmware has put into its folder. */
long LoadSystems()
{
    std::string folder;
    ODM::DbDatabaseC* const systems = AppSystemInfoC::Instance()->GetCoordSysDatabase();
    if (!systems || CDT::FIL::PathMapC::getPath(BSS::HAL::MEM_SYSTEM,
                                                CDT::FIL::PATH_COORDINATE_SYSTEM_DATABASE, folder) != RC_OK)
        return RC_FATAL;
    // Declared before the database that uses it, so that it is destroyed after it.
    ODM::DbConnectionC connection;
    ODM::DbDatabaseC brought;
    const bool isOpen = TransactionManagerC::Read(
        [&] {
            connection.Connect(folder);
            brought.UseConnection(&connection);
            brought.Open(ODM::DbConnectionC::GetGlobalTrafoSetName(), ODM::DbDatabaseC::AS_Read);
        },
        false);
    // The transfer is tried only when the read succeeded, as otherwise the source is not open.
    return isOpen && TransferC(&brought, systems, false).TransferTransformationSet(false, false, nullptr)
               ? RC_OK
               : RC_NOTOK;
}

// Only these two kinds set a result; for another kind the field stays as it came.
void Answer(ExchangeLoadInformationC& request)
{
    if (request.kind == LOAD_LANGUAGE)
        request.result = RSC::LangManagerC::getInstance()->loadLang(request.name);
    else if (request.kind == LOAD_COORDINATE_SYSTEMS)
        request.result = LoadSystems();
}

void Answer(ExchangeUnloadInformationC& request)
{
    if (request.kind == LOAD_LANGUAGE)
        request.result = RSC::LangManagerC::getInstance()->unloadLang(request.name);
}

void Answer(ExchangeActivateInformationC& request)
{
    constexpr std::uint8_t LANGUAGE = 0;
    // The language is stored only for kind 0. Kind 3, for example, gives RC_OK with nothing
    // stored, while kind 0 gives RC_NOTOK when storing fails.
    request.result = request.kind != LANGUAGE || RememberLanguage(request.code) ? RC_OK : RC_NOTOK;
}

// Memory devices

void Answer(ExchangeFormatMemoryDeviceC& request)
{
    using namespace BSS::HAL;
    if (request.device == MEM_CARD || request.device == MEM_INTERNAL) {
        // A device whose job is being worked on is not formatted: the second condition is then not
        // evaluated, and the firmware gets RC_NOTOK.
        const bool isFree = !JobManagementControllerC::IsWorkedOn(DeviceOf(request.device));
        request.result = isFree && FormatMemoryDevice(request.device, true) ? RC_OK : RC_NOTOK;
        return;
    }
    if (request.device > MEM_APPLICATION) {
        request.result = RC_NA;
        return;
    }
    // The firmware formats its own memories; it only needs their files closed.
    AppSystemInfoC::Instance()->ResetCrdSysDatabase();
    AppSystemInfoC::Instance()->ResetDfltCrdSysDatabase();
    // Jobs are let go as well as the two coordinate system databases, since their files too may
    // lie in the memory about to be formatted.
    EndUseOfJobs();
    request.result = RC_OK;
}

void Answer(ExchangeDatabaseInfoRefreshC& request)
{
    constexpr std::uint32_t CODELISTS = 1;
    // Kind 1 refreshes the codelists, any other value the jobs.
    JobHelperC::ForceDatabaseInfoRefresh(
        DeviceOf(request.device), request.kind == CODELISTS ? ODM::DbJobC::JK_Codelist : ODM::DbJobC::JK_Job,
        true);
    request.result = RC_OK;
}

// Applications

bool RunCommand(unsigned long number)
{
    const auto command = CommandFactoryContainerC::Instance()->CreateCommandObject(number);
    if (!command || !command->CanExecute())
        return false;
    command->Execute();
    return true;
}

/** Closes all applications but the main menu. It stops at the first one that refuses. */
bool CloseAll()
{
    if (GUI::IsAppTaskInModalDialog())
        return false;
    // The count is read again after each close, and whichever application is then active comes
    // next. With three running, two are closed and the loop ends at one.
    while (GUI::AppMgntC::GetNumberOfRunningApplications() > 1)
        if (!GUI::AppMgntC::GetActiveApp()->Close(EC_KEY_QUIT))
            return false;
    return true;
}

long CloseApplications(unsigned long number)
{
    // The flag marks the shutdown for the rest of the system while applications close. There must
    // be no return between here and the line that clears it, or it would stay set.
    SystemStateC::Instance()->SetApplShutDownActive(true);
    GUI::ApplicationC* const application = GUI::AppMgntC::GetApplication(number);
    // Number 0 means all applications. Any other number must belong to a running one, otherwise
    // the result is RC_IVPARAM; an application that refuses to close gives RC_NOTOK.
    const long result = number == 0    ? (CloseAll() ? RC_OK : RC_NOTOK)
                        : !application ? RC_IVPARAM
                                       : (application->Close(EC_KEY_QUIT) ? RC_OK : RC_NOTOK);
    SystemStateC::Instance()->SetApplShutDownActive(false);
    return result;
}

void Answer(ExchangeApplicationInfoC& request)
{
    switch (request.operation) {
    case ExchangeApplicationInfoC::STOP_FIRMWARE: {
        GUI::StopFirmwareI* const handler = GUI::SubSystemC::GetStopFirmwareHandler();
        // The handler's own answer goes into stopped, while result only says whether there was a
        // handler to ask. Without one, stopped is 0 and the result RC_NA.
        request.stopped = handler ? handler->Stop(0) : 0;
        request.result = handler ? RC_OK : RC_NA;
        return;
    }
    case ExchangeApplicationInfoC::RUN_COMMAND:
        request.result = RunCommand(request.number) ? RC_OK : RC_NOTOK;
        return;
    case ExchangeApplicationInfoC::CLOSE_APPLICATIONS:
        request.result = CloseApplications(request.number);
        return;
    default:
        request.result = RC_NA;
    }
}

void Answer(ExchangeShowMessageC& request)
{
    constexpr unsigned short TEXTS[] = {FIRMWARE_MESSAGE_0_TOK, FIRMWARE_MESSAGE_1_TOK,
                                        FIRMWARE_MESSAGE_2_TOK, FIRMWARE_MESSAGE_3_TOK,
                                        FIRMWARE_MESSAGE_4_TOK, FIRMWARE_MESSAGE_5_TOK};
    // The message number is an index into the table: 0 to 5 show a text, while 6 and above show
    // nothing and are still answered with RC_OK.
    if (request.message < std::size(TEXTS))
        Tell(TEXTS[request.message]);
    request.result = RC_OK;
}

}  // namespace

// Direct questions

long FirmwareExchangeInterfaceC::requestTokenTextBase(ExchangeTokenTextC& request) const
{
    request.text = UTL::TokenAccessorBridgeC::getToken(FIRMWARE_TEXTS, request.token);
    request.result = RC_OK;
    return RC_OK;
}

long FirmwareExchangeInterfaceC::requestSysLanguage(ExchangeSetSystemLanguageC& request) const
{
    request.code = RSC::LangManagerC::getInstance()->getCurrentLang()->getCode();
    return RC_OK;
}

long FirmwareExchangeInterfaceC::setSysLanguageCmd(ExchangeSetSystemLanguageC& request) const
{
    RSC::LangManagerC& languages = *RSC::LangManagerC::getInstance();
    // Must be read before the switch, because afterwards the current language is already the new
    // one.
    const bool hadFont = languages.getCurrentLang()->isEmbeddedFontUsed();
    languages.ResestLoadedLangs();
    // On failure the desktop is not told and the code is not remembered, but the loaded languages
    // have been reset by then.
    if (languages.setCurrentLang(request.code) != RC_OK) {
        request.result = RC_NOTOK;
        return RC_NOTOK;
    }
    GUI::DesktopC::Instance()->LanguageChange();
    UTL_CHECK(RememberLanguage(request.code));
    // False only when the old and the new language both use the embedded font; if either does not,
    // the font counts as changed.
    request.otherFont = !hadFont || !languages.getCurrentLang()->isEmbeddedFontUsed();
    request.result = RC_OK;
    return RC_OK;
}

// Requests

FirmwareExchangeManagerC::FirmwareExchangeManagerC() = default;
FirmwareExchangeManagerC::~FirmwareExchangeManagerC() = default;

// Created at the first call. After CleanUp earlier pointers are invalid, and the next call makes a
// new manager that has to be attached again.
FirmwareExchangeManagerC* FirmwareExchangeManagerC::Instance()
{
    if (!s_upInstance)
        s_upInstance.reset(new FirmwareExchangeManagerC);
    return s_upInstance.get();
}

void FirmwareExchangeManagerC::CleanUp() { s_upInstance.reset(); }

void FirmwareExchangeManagerC::attachToSubject()
{
    if (ZuzExchangeControllerC* const controller = Controller()) {
        m_oRequests.AttachHandle(controller->getRequestSubject());
        controller->SetInterface(&m_oInterface);
    }
}

void FirmwareExchangeManagerC::detachFromSubject()
{
    // The controller holds a pointer to a member of this object, so it has to be withdrawn before
    // the manager is destroyed.
    if (ZuzExchangeControllerC* const controller = Controller())
        controller->SetInterface(nullptr);
    m_oRequests.Detach();
}

void FirmwareExchangeManagerC::onNewRequest(unsigned short classId, unsigned long)
{
    ZuzExchangeControllerC* const controller = Controller();
    if (!controller)
        return;
    // The type of the pointer selects the Answer overload. A null request is skipped, yet the
    // class is still signalled below, so the firmware is not left waiting.
    const auto answer = [](auto* request) {
        if (request)
            Answer(*request);
    };
    switch (classId) {
    case CLASS_SYSTEM_INFORMATION:
        answer(controller->getSystemInformation());
        break;
    case CLASS_LOAD:
        answer(controller->getLoad());
        break;
    case CLASS_UNLOAD:
        answer(controller->getUnload());
        break;
    case CLASS_JOB_FILE_LIST:
        answer(controller->getJobFileList());
        break;
    case CLASS_DATABASE_ACTION:
        answer(controller->getDatabaseAction());
        break;
    case CLASS_ACTIVATE:
        answer(controller->getActivateInformation());
        break;
    case CLASS_FORMAT_MEMORY_DEVICE:
        answer(controller->getFormatMemoryDevice());
        break;
    case CLASS_DATABASE_INFO_REFRESH:
        answer(controller->getDataBaseInfoRefresh());
        break;
    case CLASS_TOUCH_CALIB:
        startCalibration();
        // Returns without signalling, since the user has yet to calibrate. EndTouchScreenCalib
        // signals this class once the result is known.
        return;
    case CLASS_APPLICATION_INFO:
        answer(controller->getApplicationInfo());
        break;
    case CLASS_POINT_OCCUPATION:
        answer(controller->getPointOccupation());
        break;
    case CLASS_SURVEY_STATE:
        switchSurvey(*controller->getSurveyState());
        break;
    case CLASS_NEW_PZ90_SET: {
        bool isNew = false;
        AppSystemInfoC::Instance()->SetPZ90TransformationSet(isNew);
        break;
    }
    case CLASS_SHOW_MESSAGE:
        answer(controller->getShowMessageSrc());
        break;
    }
    controller->signalAnswer(classId);
}

void FirmwareExchangeManagerC::switchSurvey(ExchangeSurveyStateC& request)
{
    request.result = RC_OK;
    switch (request.operation) {
    case ExchangeSurveyStateC::QUERY:
        request.active = m_upSurvey != nullptr;
        return;
    case ExchangeSurveyStateC::SWITCH_ON:
        // Corrections come with a reference station, which belongs into the job.
        if (!JobHelperC().Open(JobHelperC::JUT_MeasJob) &&
            CMN::CommonSystemAccessorC::getCommonConfigurator()->isRtmeInConfigured())
            request.result = RC_FATAL;
        else if (!m_upSurvey)
            m_upSurvey = std::make_unique<FirmwareSurveyC>();
        return;
    case ExchangeSurveyStateC::SWITCH_OFF:
        m_upSurvey.reset();
        return;
    default:
        request.result = RC_IVPARAM;
    }
}

void FirmwareExchangeManagerC::startCalibration()
{
    // Set before the page is created, because EndTouchScreenCalib ignores calls without it and the
    // RC_NA below would never reach the firmware.
    m_bCalibrating = true;
    auto page = ControllerFactoryContainerC::Instance()->CreateController(CTL_TOUCH_CALIBRATION, 0, nullptr);
    if (!page) {
        EndTouchScreenCalib(RC_NA);
        return;
    }
    StartController(page, CTL_TOUCH_CALIBRATION);
}

void FirmwareExchangeManagerC::EndTouchScreenCalib(long result)
{
    ZuzExchangeControllerC* const controller = Controller();
    if (!m_bCalibrating || !controller)
        return;
    // Cleared before the answer goes out, so each request is answered once. A calibration that the
    // firmware did not ask for finds the flag unset and is not reported.
    m_bCalibrating = false;
    if (ExchangeTouchCalibC* const request = controller->getDataBaseTouchCalib()) {
        request->result = result;
        controller->signalAnswer(CLASS_TOUCH_CALIB);
    }
}

void ConfDisplayCalibrationControllerC::EndCalibration()
{
    // Whatever is neither done nor aborted counts as failed.
    const long result = GetCalibrationResult() == CR_Done      ? RC_OK
                        : GetCalibrationResult() == CR_Aborted ? CPI::RCE::RC_ABORT
                                                               : CPI::RCE::RC_NOTOK;
    FirmwareExchangeManagerC::Instance()->EndTouchScreenCalib(result);
}

}  // namespace FWK
