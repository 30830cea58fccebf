/*
 * Checks touches on five crosses that are shown one after the other. The page counts hits and
 * misses, gives the controller the result and then closes it; the controller's close handler reads
 * that result, shows a message and ends the calibration. The result therefore has to be set before
 * Close is called.
 */
#include "Configure/FWK_ConfigCalibration.h"

#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"

#include "CPI_Results.h"
#include "GUI_Desktop.h"
#include "GUI_Dialog.h"
#include "GUI_Draw.h"
#include "Tokens/Configure.h"

namespace FWK {

namespace {

const ControllerFactoryC<ConfDisplayCalibrationControllerC, CTL_TOUCH_CALIBRATION> s_controller;

// Screen coordinates, touched in this order: four corners of a rectangle, then its centre.
constexpr GUI::PointT CROSSES[] = {{30, 80}, {290, 80}, {290, 180}, {30, 180}, {160, 130}};
constexpr short ARM = 12;
/** How far off a touch may be before the screen is calibrated. */
constexpr int REACH = 30;
// Counted over all crosses together, not for each one: the third miss ends the calibration as
// failed.
constexpr int MOST_MISSES = 3;
constexpr unsigned long MESSAGE_SECONDS = 5;

/** Shows one cross after the other. */
class CalibrationPageC : public GUI::GeneralDialogC {
public:
    explicit CalibrationPageC(ConfDisplayCalibrationControllerC& controller) : m_oController(controller)
    {
        SetCaptionTok(CONFIG_CAPTION_TOK);
        SetTitleTok(CALIBRATION_TITLE_TOK);
        SetHelpTok(CALIBRATION_HELP_TOK);
        m_poCross->SetFrame(false);
        AddControl(m_poCross);
    }

    void OnDialogActivated() override
    {
        GeneralDialogC::OnDialogActivated();
        showCross();
    }

    void OnMouseClick(bool, bool pressed, GUI::PointT point) override
    {
        if (!pressed)
            return;
        const GUI::PointT cross = CROSSES[m_iCross];
        // The limit itself still counts as a hit: for the cross at 30, 80 a touch at 48, 104 is 18
        // and 24 off, a distance of exactly 30. A miss leaves the same cross in place.
        if (std::hypot(point.x - cross.x, point.y - cross.y) <= REACH)
            ++m_iCross;
        else
            ++m_iMisses;
        // After the fifth hit m_iCross is 5, one past the last cross, so showCross must not run
        // then.
        if (m_iCross < std::ssize(CROSSES) && m_iMisses < MOST_MISSES) {
            showCross();
            return;
        }
        m_oController.SetCalibrationResult(m_iMisses < MOST_MISSES
                                               ? ConfDisplayCalibrationControllerC::CR_Done
                                               : ConfDisplayCalibrationControllerC::CR_Failed);
        m_oController.Close(EC_KEY_CONT);
    }

private:
    void showCross()
    {
        const auto x = CROSSES[m_iCross].x;
        // The drawing control starts at PAGE_TOP, so its own y is the screen's y less that offset;
        // x needs no shift. Touches are compared in screen coordinates.
        const auto y = static_cast<short>(CROSSES[m_iCross].y - GUI::PAGE_TOP);
        const auto arm = [](short place, int by) { return static_cast<short>(place + by); };
        m_poCross->Clear();
        m_poCross->Line(arm(x, -ARM), y, arm(x, ARM), y, {});
        m_poCross->Line(x, arm(y, -ARM), x, arm(y, ARM), {});
        ShowMsgTok(TOUCH_CROSS_TOK);
    }

    ConfDisplayCalibrationControllerC& m_oController;
    GUI::DrawCtrlC* m_poCross =
        new GUI::DrawCtrlC(0, GUI::PAGE_TOP, GUI::SCREEN_WIDTH, GUI::MESSAGE_TOP - GUI::PAGE_TOP);
    int m_iCross = 0;
    int m_iMisses = 0;
};

}  // namespace

ConfDisplayCalibrationControllerC::ConfDisplayCalibrationControllerC()
{
    AddDialog(0, new CalibrationPageC(*this), true);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
}

void ConfDisplayCalibrationControllerC::OnControllerClosed(long code)
{
    // Any other way of closing, such as quitting, has no result from the page yet, so it is set
    // here, before EndCalibration, and no message appears.
    if (code != EC_KEY_CONT)
        SetCalibrationResult(CR_Aborted);
    else
        GUI::DesktopC::Instance()->MessageShow(GetCalibrationResult() == CR_Done ? CALIBRATION_DONE_TOK
                                                                                 : CALIBRATION_FAILED_TOK,
                                               0, MESSAGE_SECONDS);
    EndCalibration();
}

}  // namespace FWK
