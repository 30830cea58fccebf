#include "Status/FWK_StatusASCIIInput.h"

#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Framework/FWK_StatusController.h"
#include "Settings/FWK_SeismicNote.h"

#include "CCF_Configurator.h"
#include "Tokens/Status.h"
#include "UTL_Log.h"

namespace FWK {

namespace {

constexpr unsigned short LABELS[] = {P_ANNOTATION_1_TOK, P_ANNOTATION_2_TOK, P_ANNOTATION_3_TOK,
                                     P_ANNOTATION_4_TOK};

const ControllerCommandFactoryC<StatusASCIIInputControllerC, CMD_STATUS_ASCII_INPUT, 1, ASCII_INPUT_LIST_TOK,
                                ASCII_INPUT_MENU_TOK>
    s_command;
const ControllerFactoryC<StatusASCIIInputControllerC, CTL_STATUS_ASCII_INPUT> s_controller;

}  // namespace

void StatusASCIIInputModelC::SetData(const CDV::ASC::AsciiInputDataT& data)
{
    if (!data.valid || data.flags[0] == 1 || data.flags[1] == 1)
        return;
    for (std::size_t i = 0; i < std::size(data.present); ++i) {
        if (!data.present[i])
            continue;
        m_oData.present[i] = 1;
        std::ranges::copy(data.texts[i], m_oData.texts[i]);
        m_oData.time = data.time;
    }
}

StatusASCIIInputDlgC::StatusASCIIInputDlgC(StatusASCIIInputModelC* model) : ValuesPageC(ASCII_DATA_TITLE_TOK)
{
    SetHelpTok(ASCII_STATUS_HELP_TOK);
    SetModel(model);
    for (int i = 0; i < static_cast<int>(std::size(LABELS)); ++i)
        AddText(LABELS[i], [this, i] { return TextOf(i); });
}

StringC StatusASCIIInputDlgC::TextOf(int annotation) const
{
    const auto& model = static_cast<const StatusASCIIInputModelC&>(*GetModel());
    const auto& description = model.GetDescription().m_aAnnotations[annotation];
    const CDV::ASC::AsciiInputDataT& data = model.GetData();
    if (IsSeismicNote(annotation))
        return StringC(0, SEISMIC_RECORD_TOK);
    if (!description.accept)
        return StringC(0, ANNOTATION_NOT_USED_TOK);
    if (model.IsDescriptionVisible())
        return description.szMsgDesc;
    // A text that fills its field has no end mark.
    const char* const text = data.texts[annotation];
    return data.present[annotation]
               ? StringC(std::string(text, strnlen(text, sizeof(data.texts[annotation]))))
               : StringC();
}

void StatusASCIIInputDlgC::RefreshControls()
{
    const auto& model = static_cast<const StatusASCIIInputModelC&>(*GetModel());
    SetTitleTok(model.IsDescriptionVisible() ? ASCII_DESCRIPTION_TITLE_TOK : ASCII_DATA_TITLE_TOK);
    ValuesPageC::RefreshControls();
}

StatusASCIIInputControllerC::StatusASCIIInputControllerC()
    : StatusPageControllerC(new StatusASCIIInputDlgC(new StatusASCIIInputModelC))
{
    SetModel(static_cast<StatusASCIIInputDlgC*>(GetDialog(0))->GetModel());
    SetFunctionKey(KEY_F3, ASCII_DESCRIPTION_KEY_TOK);
}

void StatusASCIIInputControllerC::OnInitController()
{
    OnConfigChanged(0, 0);
    OnDataReceived(0, 0);
    if (auto* const status = StatusController())
        m_oObservers.Attach(status->getAsciiInputSubject(), this,
                            &StatusASCIIInputControllerC::OnDataReceived);
    if (auto* const configurator = CMN::CommonSystemAccessorC::getCommonConfigurator())
        m_oObservers.Attach(configurator->getNewConfigSubject(), this,
                            &StatusASCIIInputControllerC::OnConfigChanged);
}

void StatusASCIIInputControllerC::OnDataReceived(unsigned short, unsigned long)
{
    CDV::ASC::AsciiInputDataT data;
    const CSC::CommonStatusControllerC* const status = StatusController();
    if (status && status->getAsciiInputData(data) == CPI::RC_OK)
        Model().SetData(data);
    GetDialog(0)->RefreshControls();
}

void StatusASCIIInputControllerC::OnConfigChanged(unsigned short, unsigned long)
{
    UTL_CHECK(Model().UpdateDescription());
    GetDialog(0)->RefreshControls();
}

void StatusASCIIInputControllerC::OnF3Pressed()
{
    const bool description = !Model().IsDescriptionVisible();
    Model().SetViewMode(description);
    SetFunctionKey(KEY_F3, description ? DATA_KEY_TOK : ASCII_DESCRIPTION_KEY_TOK);
    GetDialog(0)->RefreshControls();
}

}  // namespace FWK
