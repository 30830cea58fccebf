/*
 * Lets the user choose how a survey is initialised and, for a known point, which stored point to
 * use. The menu's choice becomes the mode; the static and kinematic modes close the panel at once,
 * while the known point mode first opens the point list as a child controller. When that list
 * closes with CONT, its current point is read and converted to WGS84, and only then does the panel
 * close with CONT.
 */
#include "Survey/GPM_SurveyInit.h"

#include "DataManagement/FWK_DataManagement.h"
#include "Framework/FWK_MessageIds.h"
#include "Framework/FWK_MessageInfo.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_StatusController.h"
#include "Jobs/FWK_TransactionManager.h"

#include "CVT_Converter.h"
#include "Tokens/Survey.h"
#include "UTL_Log.h"

namespace GPM {

namespace {

constexpr long DLG_MENU = 1;
constexpr long CTL_POINTS = 1;

}  // namespace

SurveyInitMenuC::SurveyInitMenuC()
{
    SetTitleTok(INITIALISATION_TITLE_TOK);
    SetHelpTok(INITIALISE_HELP_TOK);
    AddItemTok(KINEMATIC_TOK, 0, IM_Kinematic);
    AddItemTok(STATIC_TOK, 0, IM_Static);
    AddItemTok(KNOWN_POINT_TOK, 0, IM_KnownPoint);
}

InitMenuPanelControllerC::InitMenuPanelControllerC()
{
    auto* const menu = new SurveyInitMenuC;
    AddDialog(DLG_MENU, menu, true);
    m_oObserver.Attach(menu->GetSubject());
    SetFunctionKey(KEY_F1, CONT_TOK, this);
}

bool InitMenuPanelControllerC::DisableInitMode(SurveyInitMenuC::InitModeT mode)
{
    // The menu items carry the InitModeT values as ids, so a mode serves directly as the item to
    // disable.
    return static_cast<SurveyInitMenuC*>(GetDialog(DLG_MENU))->DisableMenuItem(static_cast<short>(mode));
}

// Asks only when the last position is a fixed solution; any answer but NO lets the initialisation
// begin.
bool InitMenuPanelControllerC::mayBegin()
{
    const auto* const receiver = FWK::StatusController();
    SDI::PositionC position;
    receiver->getPosition(receiver->getPositionHandleLast(1), &position, nullptr);
    return position.GetCoordinateSubClass() != SDI::PositionC::SUBCLASS_GNSS_FIXED ||
           ShowMessageBox(FWK::MsgInfoC::eMsgTypeQuestion, FWK::MSG_SOLUTION_IS_FIXED,
                          FWK::MsgInfoC(StringC(0, SOLUTION_IS_FIXED_TOK))) != GUI::MessageDialogC::MR_NO;
}

// The handler ignores both arguments and reads the selection from the menu, so zeros do.
void InitMenuPanelControllerC::OnF1Pressed() { OnSelectionDone(0, 0); }

void InitMenuPanelControllerC::OnSelectionDone(unsigned short, unsigned long)
{
    if (!mayBegin()) {
        Close(EC_KEY_BACK);
        return;
    }
    m_eMode = SurveyInitMenuC::InitModeT(static_cast<SurveyInitMenuC*>(GetDialog(DLG_MENU))->GetSelected());
    if (m_eMode == SurveyInitMenuC::IM_KnownPoint)
        AddController(CTL_POINTS, new FWK::DataManagementControllerC, true);
    else
        Close(EC_KEY_CONT);
}

void InitMenuPanelControllerC::OnActiveControllerClosed(long id, long code)
{
    // The point must be taken before DestroyController, as takePoint reads the list's model.
    // Without a usable point the panel stays open on its menu.
    const bool isChosen = code == EC_KEY_CONT && takePoint();
    DestroyController(id);
    if (isChosen)
        Close(EC_KEY_CONT);
}

bool InitMenuPanelControllerC::takePoint()
{
    SDI::PositionC position;
    bool isChosen = false;
    FWK::TransactionManagerC::Read([&] {
        const auto* const points = static_cast<FWK::DataManagementControllerC*>(GetController(CTL_POINTS));
        if (const auto* const point = points->GetModel()->GetPointListIterator()->GetCurrentPoint()) {
            position = point->GetPosition();
            // Id and name are set before the conversion, which may still fail: they count only
            // once the panel has closed with EC_KEY_CONT.
            m_ulUniqueId = point->GetUniqueId();
            m_sPointId = point->GetAbstractPoint()->GetPointId();
            isChosen = true;
        }
    });
    // The list has said that it is empty, or why it cannot be read.
    if (!isChosen)
        return false;
    try {
        // A point with a height alone has one dimension and ends at the message below, as a failed
        // conversion does.
        if (position.GetNumOfDimensions() >= 2) {
            CVT::ActiveCoordSysC().Convert2WGS84EllipsoidalPosition(position, m_oPosition);
            return true;
        }
    } catch (const CVT::ErrorC&) {
        // The message below tells the user that the position cannot be used.
    }
    FWK::ShowMessage(FWK::MsgDefC(FWK::MSG_POSITION_NOT_TAKEN));
    return false;
}

}  // namespace GPM
