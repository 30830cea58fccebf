/*
 * Shows a menu of demonstrations and opens the one that is chosen. The sample application becomes
 * the active application, while the measurement engine and the common lines get a page of their
 * own through ShowDemo(). The engine page works with the real sensor and has to give it back as it
 * found it. The page of common lines is built from a table and needs neither sensor nor job.
 */
#include "Tools/DemoMenu.h"

#include "Framework/FWK_ComboLineFactory.h"
#include "Framework/FWK_LineIds.h"
#include "SampleApp.h"

#include "CPI_Sensor.h"
#include "GUI_StandardDialog.h"
#include "OBS_Observer.h"
#include "Tokens/common.h"

namespace {

enum ItemT : short {
    ITEM_SAMPLE_APP = 1,
    ITEM_MEAS_ENGINE,
    ITEM_COMMON_LINES,
    ITEM_GPS_LINES,
    ITEM_OPTO_LINES,
    ITEM_GPS_STATUS,
    ITEM_RS232
};

/** Opens the page of a demonstration, which is deleted when it is closed. */
void ShowDemo(GUI::StandardDialogC* page)
{
    page->SetCaptionStr("Demo");
    page->SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
    // The page goes by itself when it closes, so callers create it with new and keep no pointer to
    // it.
    page->SetAutoDelete(true);
    page->Show();
}

/** Starts the measurement engine and stops it again; what it measures is ignored. */
class MeasEngineDemoDialogC : public OBS::CommandC, public GUI::StandardDialogC {
public:
    MeasEngineDemoDialogC() : m_oObserver(this, &MeasEngineDemoDialogC::OnMeasurement)
    {
        SetTitleStr("Demo of the Opto Meas Engine");
        Add(1, GUI::IC_AngleHz, "Hz-Angle");
        Add(2, GUI::IC_AngleV, "V-Angle");
        Add(3, GUI::IC_Distance, "SD");
        SetFunctionKey(KEY_F2, {StringC("DIST"), this});
        m_oObserver.AttachHandle(CPI::Sensor()->GetMeasSubject());
        // Comes last and also gives F1 its first label.
        Run(true);
    }

    // Stops the engine if this page started it. One that ran before is left running.
    ~MeasEngineDemoDialogC() override { Run(false); }

    void OnF1Pressed() override { Run(!m_bRunning); }

private:
    void OnMeasurement(unsigned short, unsigned long) {}

    void Add(long id, GUI::InputControlT kind, const char* label)
    {
        auto* const line = new GUI::ComboLineCtrlC(kind, id);
        line->GetTextCtrl()->SetTextStr(label);
        // The lines show values and take no input, so the focus passes them by.
        line->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
        AddCtrlFix(line);
    }

    /** An engine that runs already serves a survey, which needs it longer than this page. */
    void Run(bool run)
    {
        // Call it with true only while m_bRunning is false, as here and on F1. Otherwise the
        // second branch would stop the engine. If the engine was active before the page opened,
        // neither branch is taken and m_bRunning stays false.
        if (run && !CPI::Sensor()->IsActive()) {
            m_bRunning = CPI::Sensor()->Activate();
        } else if (m_bRunning) {
            CPI::Sensor()->Deactivate();
            m_bRunning = false;
        }
        // The label says what the next press does. If the engine did not start, it stays at
        // Angle+.
        SetFunctionKey(KEY_F1, {StringC(m_bRunning ? "Angle-" : "Angle+"), this});
    }

    OBS::ObserverC m_oObserver;
    // True only from a successful start by this page until its own stop.
    bool m_bRunning = false;
};

struct DemoLineT {
    unsigned short line;
    const char* value;
};
// The order is the order on the page. A line without a text gets a distance if it can show one,
// see SetValue().
constexpr DemoLineT DEMO_LINES[] = {{FWK::LINE_POINT_ID, "point001"},
                                    {FWK::LINE_ANNOTATION_1, "Out of bed at 9"},
                                    {FWK::LINE_ATTRIBUTE_1, "Yellow"},
                                    {FWK::LINE_FREE_CODE, "tree"},
                                    {FWK::LINE_FREE_CODE_DESCRIPTION, "Green trees only"},
                                    {FWK::LINE_POINT_CODE, "house"},
                                    {FWK::LINE_POINT_CODE_DESCRIPTION, "Red houses only"},
                                    {FWK::LINE_INFO_1, "do something"},
                                    {FWK::LINE_QUALITY_BOTH, nullptr},
                                    {FWK::LINE_ON_OFF, nullptr}};
// So many lines from the top of the table are added as fixed ones. Whoever moves an entry across
// this border changes how it is added.
constexpr std::size_t FIXED_LINES = 4;

/** The lines of measurement pages with invented values, without the survey that usually fills them. */
class CommonMeasCtrlDialogC : public GUI::StandardDialogC {
public:
    CommonMeasCtrlDialogC()
    {
        SetTitleStr("Demo of the Common Meas Ctrls");
        const auto& factories = *FWK::ComboLineFactoryContainerC::Instance();
        for (std::size_t i = 0; i < std::size(DEMO_LINES); ++i) {
            const FWK::ComboLineFactoryI* const factory = factories.GetFactory(DEMO_LINES[i].line);
            GUI::ComboLineCtrlC* const line = factory->Create();
            // Ids begin with 1, the index with 0.
            line->SetId(long(i) + 1);
            line->GetTextCtrl()->SetTextTok(factory->GetNameTok(), factory->GetApplId());
            SetValue(*line, DEMO_LINES[i].value);
            line->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
            i < FIXED_LINES ? AddCtrlFix(line) : AddCtrl(line);
        }
    }

private:
    static void SetValue(GUI::ComboLineCtrlC& line, const char* text)
    {
        // Shown by the lines that have no text but a distance. A line with neither, such as an
        // on/off choice, is left as its factory made it.
        constexpr double QUALITY = 0.345;
        if (text && !line.GetStringInputCtrl()) {
            // A choice of codes is empty without a job.
            line.SetInputInputControlType(GUI::IC_String);
        }
        if (text)
            line.GetStringInputCtrl()->SetString(text);
        else if (auto* const distance = line.GetDistanceInputCtrl())
            distance->SetValueStd(QUALITY);
    }
};

}  // namespace

StartMenuDialog::StartMenuDialog()
{
    SetCaptionStr("DEMO");
    SetTitleStr("Application Framework");
    AddItemStr("Sample Application", ITEM_SAMPLE_APP);
    AddItemStr("Meas Engine", ITEM_MEAS_ENGINE);
    AddItemStr("Common Meas Controls", ITEM_COMMON_LINES);
    AddItemStr("GPS Meas Controls", ITEM_GPS_LINES);
    AddItemStr("Opto Meas Controls", ITEM_OPTO_LINES);
    AddItemStr("GPS Status Panels", ITEM_GPS_STATUS);
    AddItemStr("RS232 Configuration", ITEM_RS232);
    // OnSelectionDone() has no case for these. Whoever adds one has to take the item out of this
    // list as well.
    for (const short item : {ITEM_GPS_LINES, ITEM_OPTO_LINES, ITEM_GPS_STATUS, ITEM_RS232})
        DisableMenuItem(item);
    SetFunctionKey(KEY_F1, CONT_TOK);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
}

void StartMenuDialog::OnSelectionDone()
{
    switch (GetSelected()) {
    case ITEM_SAMPLE_APP:
        // Becomes the active application in its own right, so it does not go through ShowDemo().
        GUI::AppMgntC::SetActiveApp(new SampleApp1C);
        break;
    case ITEM_MEAS_ENGINE:
        ShowDemo(new MeasEngineDemoDialogC);
        break;
    case ITEM_COMMON_LINES:
        ShowDemo(new CommonMeasCtrlDialogC);
        break;
    default:
        break;
    }
}
