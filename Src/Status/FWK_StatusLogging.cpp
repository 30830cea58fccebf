#include "Status/FWK_StatusLogging.h"

#include "NetworkNames.h"
#include "RealTimeModel.h"

#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_StatusController.h"

#include "CSC_Survey.h"
#include "Tokens/Gui.h"
#include "Tokens/Status.h"

namespace FWK {

namespace {

constexpr unsigned long PERIOD = 200;

const ControllerCommandFactoryC<StatusLoggingControllerC, CMD_STATUS_LOGGING, 1, MENU_STATUS_LOGGING_TOK,
                                MENU_STATUS_LOGGING_TOK>
    s_command;

}  // namespace

StatusLoggingGeneralDlgC::StatusLoggingGeneralDlgC() : StatusPageC(T_STATUS_LOGGING_TOK, PERIOD)
{
    m_poLogging = AddLine(LOGGING_ON_TOK);
    m_poOccupation = AddLine(LOGGING_OCCUPATION_TOK);
    m_poInOccupation = AddLine(LOGGING_OCCUPATION_COUNT_TOK, GUI::IC_Integer);
    InsertEmptyLineHalf();
    m_poInAll = AddLine(LOGGING_COUNT_TOK, GUI::IC_Integer);
}

void StatusLoggingGeneralDlgC::RefreshControls()
{
    auto* const system = CMN::CommonSystemAccessorC::getCommonSystemController();
    const CSC::SVY::SurveyControllerC* const survey = system ? system->getSurveyController() : nullptr;
    if (!survey)
        return;
    const bool isLogging = survey->isLoggingRawData();
    ShowText(m_poLogging, isLogging ? YES_TOK : NO_TOK);
    unsigned long count = 0;
    bool isRunning = true;
    survey->getNumIntervalObs(count, isRunning);
    ShowText(m_poOccupation, isRunning ? LOGGING_OCCUPATION_RUNS_TOK : LOGGING_NO_OCCUPATION_TOK);
    m_poInOccupation->GetIntegerInputCtrl()->SetLong(static_cast<long>(count));
    m_poOccupation->SetInvisible(!isLogging);
    m_poInOccupation->SetInvisible(!isLogging);
    unsigned long standing = 0;
    unsigned long moving = 0;
    survey->getAllObservationCounters(standing, moving);
    m_poInAll->GetIntegerInputCtrl()->SetLong(static_cast<long>(standing + moving));
}

StatusLoggingReferenceDlgC::StatusLoggingReferenceDlgC() : ValuesPageC(T_STATUS_LOGGING_TOK, PERIOD)
{
    AddNumber(REFERENCE_RATE_TOK, StringC(0, SECONDS_UNIT_TOK), 1, []() -> NumberT {
        const CSC::CommonStatusControllerC* const status = StatusController();
        std::uint32_t rate = 0;
        return status && status->getRtmeInReferenceLoggingRate(rate) == CPI::RC_OK ? NumberT(rate / 1000.0)
                                                                                   : std::nullopt;
    });
}

StatusLoggingTabbedDlgC::StatusLoggingTabbedDlgC()
{
    SetCaptionTok(STATUS_CAPTION_TOK);
    SetTitleTok(T_STATUS_LOGGING_TOK);
    SetHelpTok(LOGGING_STATUS_HELP_TOK);
    AddPage(new StatusLoggingGeneralDlgC, GENERAL_TAB_TOK);
}

void StatusLoggingTabbedDlgC::AddReferencePage()
{
    const auto model = LoadRealTimeModel();
    if (model->GetRealTimeMode() == RTM_Rover)
        AddPage(new StatusLoggingReferenceDlgC,
                NetworkTok(model->GetInput().referenceNetwork, REFERENCE_VIEW_TOK));
}

StatusLoggingControllerC::StatusLoggingControllerC()
    : StatusPageControllerC(new StatusLoggingTabbedDlgC),
      m_oStatic(this, &StatusLoggingControllerC::OnStateChange)
{
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
    static_cast<StatusLoggingTabbedDlgC&>(*GetDialog(0)).AddReferencePage();
    if (auto* const status = StatusController())
        m_oStatic.AttachHandle(status->getStaticFlagSubject());
}

}  // namespace FWK
