/*
 * Shows how an application, two controllers, their dialogs and their models work together, with
 * points as the example. F2 in the application opens the coordinates, and F3 there opens the
 * measurement, whose model invents its values. STORE sends a notice through a subject; the
 * coordinate controller observes it, copies the measured point into its own model, closes the
 * measurement and refreshes its dialog. The dialogs read their models through getters, so a
 * changed model is seen only after RefreshControls.
 */
#include "SampleApp.h"

#include "GUI_Controller.h"
#include "GUI_StandardDialog.h"
#include "OBS_Observer.h"
#include "Tokens/common.h"
#include "UTL_Clock.h"

#include <numbers>
#include <random>

namespace {

// The numbers go by owner: 1, 2 and 11 belong to the application, 12 and 21 to the coordinate
// controller, 22 to the measurement.
constexpr long DLG_STARTUP = 1, DLG_INFO = 2, CTL_COORDINATES = 11;
constexpr long DLG_COORDINATES = 12, CTL_MEASUREMENT = 21;
constexpr long DLG_MEASUREMENT = 22;

constexpr short GAP = 15;

// Models

class CoordinateModelC : public GUI::ModelC {
public:
    UTL_FIELD(StringC, PointId, {})
    UTL_FIELD(double, Easting, 0)
    UTL_FIELD(double, Northing, 0)
    UTL_FIELD(double, Height, 0)
};

// Derived from the coordinates, so that one measurement holds the point as well as the values it
// was computed from.
class OptoMeasModelC : public CoordinateModelC {
public:
    /** Angles in gon. */
    UTL_FIELD(double, Hz, 0)
    UTL_FIELD(double, V, 0)
    UTL_FIELD(double, SlopeDistance, 0)

    void Measure();
};

void OptoMeasModelC::Measure()
{
    using std::numbers::pi;
    constexpr double FARTHEST = 100;
    // The seed changes only when the quotient does: times of 5000 and 5999 both give 5, and so the
    // same measurement.
    std::mt19937 generator(static_cast<unsigned>(UTL::ClockC::Now() / 1000));
    // Holds the generator by reference, so each draw continues the sequence. A copy would start
    // all three draws from the same state.
    const auto draw = [&generator](double low, double high) {
        return std::uniform_real_distribution(low, high)(generator);
    };
    const double direction = draw(0, 2 * pi);
    // The zenith angle stays within pi/16 of the horizontal, which makes V lie between 87.5 and
    // 112.5 gon.
    const double zenith = draw(pi / 2 - pi / 16, pi / 2 + pi / 16);
    SetSlopeDistance(draw(0, FARTHEST));
    // pi is 200 gon. The fields hold gon, while the sines and cosines below need the angles in
    // radians.
    SetHz(direction * 200 / pi);
    SetV(zenith * 200 / pi);
    // Reads the distance back, so it has to be set before. With 100 for the distance and a quarter
    // turn for both angles, across and easting are 100, and northing and height are 0 up to
    // rounding.
    const double across = GetSlopeDistance() * std::sin(zenith);
    SetEasting(across * std::sin(direction));
    SetNorthing(across * std::cos(direction));
    SetHeight(GetSlopeDistance() * std::cos(zenith));
}

// Dialogs

/** Shows numbers of its model, one a line, below the point id. */
template <class Model>
class ModelDialogC : public GUI::StandardDialogC {
public:
    explicit ModelDialogC(Model* model) : m_spModel(model)
    {
        InsertEmptyLine(GAP);
        auto* const id = AddLine(GUI::IC_String, "Point ID:");
        m_poPointId = id->GetStringInputCtrl();
        m_poPointId->SetCharsCountMax(10);
    }

    void RefreshControls() override
    {
        m_poPointId->SetString(m_spModel->GetPointId());
        // Calls each getter through its member pointer, in the order in which the numbers were
        // added. Values go from model to screen only; what is typed into a number is not carried
        // back here.
        for (const auto& [input, get] : m_vNumbers)
            input->SetDouble((*m_spModel.*get)());
    }

protected:
    Model& GetModel() const { return *m_spModel; }
    StringC GetTypedPointId() const { return m_poPointId->GetString(); }

    // Ties a line to the getter that fills it, so a new line in a dialog needs no change in
    // RefreshControls. The pointer may also name a getter of a base class, which converts by
    // itself; the measurement uses this for its coordinates.
    void AddNumber(const char* label, double (Model::*get)() const)
    {
        auto* const input = AddLine(GUI::IC_Floating, label)->GetFloatInputCtrl();
        input->SetDecimalPlaces(3);
        m_vNumbers.emplace_back(input, get);
    }

private:
    GUI::ComboLineCtrlC* AddLine(GUI::InputControlT kind, const char* label)
    {
        // The count goes up before use, so the point id gets 1 and the numbers follow from 2 in
        // the order of the calls.
        auto* const line = new GUI::ComboLineCtrlC(kind, ++m_lLastLine);
        line->GetTextCtrl()->SetTextStr(label);
        line->SetEmptyAllowed(true);
        AddCtrl(line);
        return line;
    }

    UTL::RefPtrC<Model> m_spModel;
    GUI::EditStringCtrlC* m_poPointId;
    std::vector<std::pair<GUI::EditFloatingCtrlC*, double (Model::*)() const>> m_vNumbers;
    // Has its 0 before the body of the constructor runs, which already adds the first line.
    long m_lLastLine = 0;
};

class CoordinateDialogC : public ModelDialogC<CoordinateModelC> {
public:
    explicit CoordinateDialogC(CoordinateModelC* model) : ModelDialogC(model)
    {
        SetTitleStr("Coordinate Management");
        AddNumber("Easting:", &CoordinateModelC::GetEasting);
        AddNumber("Northing:", &CoordinateModelC::GetNorthing);
        AddNumber("Height:", &CoordinateModelC::GetHeight);
    }
};

class OptoMeasDialogC : public ModelDialogC<OptoMeasModelC> {
public:
    explicit OptoMeasDialogC(OptoMeasModelC* model) : ModelDialogC(model)
    {
        SetTitleStr("Measure");
        AddNumber("Hz:", &OptoMeasModelC::GetHz);
        AddNumber("V:", &OptoMeasModelC::GetV);
        AddNumber("Slope Distance:", &OptoMeasModelC::GetSlopeDistance);
        InsertEmptyLine(GAP);
        AddNumber("Easting:", &OptoMeasModelC::GetEasting);
        AddNumber("Northing:", &OptoMeasModelC::GetNorthing);
        AddNumber("Height:", &OptoMeasModelC::GetHeight);
        SetFunctionKey(KEY_F4, {StringC("MEAS"), this});
    }

    void OnF4Pressed() override
    {
        // The typed id has to reach the model first. RefreshControls writes the model's id into
        // the input, and would otherwise put the old one over what the user typed.
        GetModel().SetPointId(GetTypedPointId());
        GetModel().Measure();
        RefreshControls();
    }
};

class DemoDlg6 : public GUI::StandardDialogC {
public:
    DemoDlg6()
    {
        SetCaptionStr("Demo");
        SetTitleStr("Info Dialog");
        InsertEmptyLine(GAP);
        InsertHorizontalLineSeparator();
        auto* const date = new GUI::ComboLineCtrlC(GUI::IC_Date, 20);
        date->GetTextCtrl()->SetTextStr("Date");
        // Date and time are fixed values set once; no model stands behind this dialog.
        date->GetDateInputCtrl()->SetValueStd(23);
        AddCtrl(date);
        auto* const time = new GUI::ComboLineCtrlC(GUI::IC_Time, 21);
        time->GetTextCtrl()->SetTextStr("Time");
        time->GetTimeInputCtrl()->SetValueStd(100);
        AddCtrl(time);
        SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
    }
};

// Controllers

class OptoMeasControllerC : public GUI::ControllerC {
public:
    explicit OptoMeasControllerC(GUI::ControllerC* parent) : ControllerC(parent)
    {
        auto* const model = new OptoMeasModelC;
        SetModel(model);
        AddDialog(DLG_MEASUREMENT, new OptoMeasDialogC(model), true);
        SetFunctionKey(KEY_F6, {StringC("STORE"), this});
        SetFunctionKey(KEY_SHIFT_F6, {StringC("QUIT"), this});
    }

    // The cast holds because the constructor sets an OptoMeasModelC as the model.
    OptoMeasModelC& GetMeasurement() const { return static_cast<OptoMeasModelC&>(*GetModel()); }

    /** Notifies 1 when the user stores the measurement. */
    OBS::SubjectC* GetSubject() { return &m_oSubject; }

    // The controller neither knows nor closes anything here; what storing means is decided by
    // whoever is attached to the subject.
    void OnF6Pressed() override { m_oSubject.Notify(1); }

private:
    OBS::SubjectC m_oSubject;
};

class CoordinateControllerC : public OBS::CommandC, public GUI::ControllerC {
public:
    explicit CoordinateControllerC(GUI::ApplicationC* application)
        : ControllerC(application), m_poMeasurement(new OptoMeasControllerC(this)),
          m_oObserver(this, &CoordinateControllerC::OnMeasurementStored)
    {
        auto* const model = new CoordinateModelC;
        SetModel(model);
        AddDialog(DLG_COORDINATES, new CoordinateDialogC(model), true);
        AddController(CTL_MEASUREMENT, m_poMeasurement);
        m_oObserver.Attach(m_poMeasurement->GetSubject());
        SetFunctionKey(KEY_F3, {StringC("MEAS"), this});
        SetFunctionKey(KEY_SHIFT_F6, {StringC("QUIT"), this});
    }

    void OnF3Pressed() override
    {
        // The measurement starts with the id of the current point, so that storing it gives the
        // same id back unless the user changed it.
        m_poMeasurement->GetMeasurement().SetPointId(GetCoordinates().GetPointId());
        SetActiveController(CTL_MEASUREMENT);
    }

private:
    CoordinateModelC& GetCoordinates() const { return static_cast<CoordinateModelC&>(*GetModel()); }

    void OnMeasurementStored(unsigned short, unsigned long)
    {
        // The assignment takes only the CoordinateModelC part: id, easting, northing and height.
        // Angles and distance stay in the measurement.
        GetCoordinates() = m_poMeasurement->GetMeasurement();
        m_poMeasurement->Close(EC_KEY_CONT);
        // The copy above changes only the model, so the lines have to be filled again.
        GetDialog(DLG_COORDINATES)->RefreshControls();
    }

    OptoMeasControllerC* m_poMeasurement;
    OBS::ObserverC m_oObserver;
};

}  // namespace

SampleApp1C::SampleApp1C()
{
    SetCaptionStr("Sample App1");
    auto* const startup = new GUI::StandardDialogC;
    startup->SetTitleStr("Startup Dialog");
    AddDialog(DLG_STARTUP, startup, true);
    AddDialog(DLG_INFO, new DemoDlg6);
    // The numbers used here are those that the key handlers below activate, so both have to change
    // together.
    AddController(CTL_COORDINATES, new CoordinateControllerC(this));
    SetFunctionKey(KEY_F1, {StringC("Info"), this});
    SetFunctionKey(KEY_F2, {StringC("CRD"), this});
    SetFunctionKey(KEY_SHIFT_F6, {StringC("QUIT"), this});
}

void SampleApp1C::OnF1Pressed() { SetActiveDialog(DLG_INFO); }

void SampleApp1C::OnF2Pressed() { SetActiveController(CTL_COORDINATES); }
