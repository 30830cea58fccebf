#pragma once

#include "Framework/FWK_ExecuteTester.h"
#include "Programs/FWK_AppConfig.h"

#include "GUI_Application.h"
#include "GUI_StandardDialog.h"

#include <vector>

namespace FWK {

/** What the calculator keeps in the configuration set. */
class CalculatorConfigureModelC : public AppConfigModelC {
public:
    enum ModeT { MODE_RPN = 1, MODE_STANDARD = 2 };
    enum AngleT { ANGLE_DEGREE = 1, ANGLE_RADIAN = 2, ANGLE_GON = 3 };
    static constexpr int STORE_VALUES = 10;

    CalculatorConfigureModelC();

    UTL_FIELD(short, ModeOfCalculation, MODE_RPN)
    UTL_FIELD(short, AngleUnit, ANGLE_DEGREE)
    UTL_FIELD(short, DisplayDec, 5)

    /** Values 1 to 10 of the record. The calculator does not use them, but keeps them as they are. */
    double GetStoreParam(int number) const { return has(number) ? m_adStored[number - 1] : 0; }
    void SetStoreParam(int number, double value)
    {
        if (has(number))
            m_adStored[number - 1] = value;
    }

    /** One unit of the angles in radians. */
    double GetRadians() const;

private:
    static bool has(int number) { return 1 <= number && number <= STORE_VALUES; }

    double m_adStored[STORE_VALUES] = {};
};

/** Reads and writes the settings of the calculator. */
class ConfigReadWriteControllerC : public AppConfigControllerC {
public:
    ConfigReadWriteControllerC(GUI::ApplicationC* application, CalculatorConfigureModelC* model);

private:
    void ReadModel(unsigned long key, CPI::ConfigSetArchiveC* record) override;
    void UpdateModel(unsigned long key, CPI::ConfigSetArchiveC* record) override;
};

/**
 * Computes. In RPN mode the values stand on a stack; in the other one there is an input, the value before it,
 * an operator that waits for its second value, and a line for every result. Memory and statistics serve both.
 * A key without a result changes nothing.
 */
class CalculatorModelC : public GUI::ModelC {
public:
    static constexpr int PAGES = 7;
    static constexpr int KEYS = 6;
    static constexpr double LARGEST = 9999999999.0;

    enum ResultT { RES_Done, RES_NoResult, RES_OutOfRange };

    CalculatorConfigureModelC* GetConfigModel() const { return m_spConfig.get(); }
    bool IsRpn() const { return m_spConfig->GetModeOfCalculation() == CalculatorConfigureModelC::MODE_RPN; }

    /** Takes a value that was typed or that comes from elsewhere. */
    ResultT Enter(double value);
    /** Begins with a value from a page: it is the input, and in RPN mode the only value on the stack. */
    ResultT Begin(double value);
    /** Presses a function key of the page: 0 is F1, 5 is F6. */
    ResultT Press(int key);

    /** Shows the next or the previous labels of the function keys. After the last ones come the first
     * again. */
    void TurnPage(int step);
    /** The label of a function key; 65535 for none. */
    unsigned short GetKeyTok(int key) const;
    unsigned short GetHelpTok() const;

    /** A value of the stack: 1 is X, 2 Y, 3 Z, 4 T. While a value is being typed the others stand one
     * higher. */
    double GetLevel(int level, bool typing = false) const;
    double GetInput() const { return IsRpn() ? GetLevel(1) : m_dInput; }
    /** A line about an earlier result; 1 is the last one. */
    StringC GetFormula(int number) const;
    double GetSumX() const;
    double GetSumY() const { return m_dSumY; }

private:
    struct KeyT;
    struct SampleT {
        double x;
        /** -1 for a value that was taken out without having been there. */
        int count;
    };
    int sampleCount() const;
    double meanOfSamples() const;

    static const KeyT& keyOf(int page, int key);

    ResultT compute(const KeyT& key);
    ResultT put(double result, int drops, const StringC& formula);
    double value() const { return GetInput(); }
    double valueBefore() const { return IsRpn() ? GetLevel(2) : m_dPrevious; }
    void drop(int count);

    ResultT sample(int sign);
    ResultT addSample() { return sample(1); }
    ResultT removeSample() { return sample(-1); }
    ResultT mean();
    ResultT deviation();
    ResultT clearSamples();
    ResultT toPolar();
    ResultT toRectangular();
    ResultT putPair(double second, double first, const StringC& formula);
    ResultT pi();
    ResultT clearInput();
    ResultT store();
    ResultT recall();
    ResultT exchange();
    ResultT previous();
    ResultT clearAll();

    UTL::RefPtrC<CalculatorConfigureModelC> m_spConfig{new CalculatorConfigureModelC};
    int m_iPage = 0;
    double m_dMemory = 0;
    std::vector<SampleT> m_vSamples;
    double m_dSumY = 0;

    /** The last value is X, unless X has been cleared. */
    std::vector<double> m_vStack;
    bool m_bCleared = false;

    double m_dInput = 0;
    double m_dPrevious = 0;
    /** The operator that waits for its second value; null when none does. */
    const KeyT* m_poPending = nullptr;
    double m_dPendingValue = 0;
    std::vector<StringC> m_vsFormulas;
};

class CalculatorControllerC;

/** What both pages of the calculator share: the last line takes what is typed. */
class CalculatorDlgC : public GUI::StandardDialogC, public OBS::CommandC {
public:
    void RefreshControls() override;
    /** The arrow keys turn the pages of the function keys. */
    bool OnKeyPress(wchar_t key, bool pressed) override;

protected:
    CalculatorDlgC(CalculatorControllerC* controller, CalculatorModelC* model, unsigned short title);

    void addInput(unsigned short label);
    GUI::ComboLineCtrlC* addValue(unsigned short label);
    /** Shows a value with as many decimals as there is room for. */
    void show(GUI::ComboLineCtrlC* line, double value) const;
    const CalculatorModelC& model() const { return *m_poModel; }

private:
    virtual void showValues(bool typing) = 0;
    void OnInputLineChanged(unsigned short code, unsigned long data);

    CalculatorControllerC* m_poController;
    CalculatorModelC* m_poModel;
    GUI::TextCtrlC* m_poAngle;
    GUI::ComboLineCtrlC* m_poInput = nullptr;
    OBS::ObserverC m_oObserver;
};

class CalculatorRPNDlgC : public CalculatorDlgC {
public:
    CalculatorRPNDlgC(CalculatorControllerC* controller, CalculatorModelC* model);

private:
    void showValues(bool typing) override;

    GUI::ComboLineCtrlC* m_apoSums[2];
    /** The lines of T, Z and Y. */
    GUI::ComboLineCtrlC* m_apoStack[3];
};

class CalculatorStandardDlgC : public CalculatorDlgC {
public:
    CalculatorStandardDlgC(CalculatorControllerC* controller, CalculatorModelC* model);

private:
    void showValues(bool typing) override;

    GUI::ComboLineCtrlC* m_poSum;
    /** The lines of the last results, the oldest first. */
    GUI::TextCtrlC* m_apoFormulas[4];
};

/** When the calculator was opened on a line with a number, it begins with this number and can hand a result
 * back to the line. */
class CalculatorControllerC : public GUI::ControllerC {
public:
    CalculatorControllerC(CalculatorModelC* model, ConfigReadWriteControllerC* settings);
    ~CalculatorControllerC() override;

    /** Shows what the keys do now. */
    void UpdateFunctionKey();
    /** Tells the user of a key without a result. */
    void Show(CalculatorModelC::ResultT result);

    void OnF1Pressed() override { press(0); }
    void OnF2Pressed() override { press(1); }
    void OnF3Pressed() override { press(2); }
    void OnF4Pressed() override { press(3); }
    void OnF5Pressed() override { press(4); }
    void OnF6Pressed() override { press(5); }
    void OnSHF1Pressed() override;
    void OnSHF2Pressed() override;
    void OnSHF4Pressed() override;

    void OnControllerActivated() override;
    void OnActiveDialogClosed(long id, long code) override;
    void OnActiveControllerClosed(long id, long code) override;

private:
    CalculatorModelC& model() const { return *static_cast<CalculatorModelC*>(GetModel()); }
    void press(int key);

    ConfigReadWriteControllerC* m_poSettings;
};

/** The page with the settings. */
class CalculatorConfigControllerC : public GUI::ControllerC {
public:
    CalculatorConfigControllerC(CalculatorConfigureModelC* model, ConfigReadWriteControllerC* settings);
    void OnF1Pressed() override;

private:
    ConfigReadWriteControllerC* m_poSettings;
    GUI::ComboLineCtrlC* m_poMode;
    GUI::ComboLineCtrlC* m_poAngle;
    GUI::ComboLineCtrlC* m_poDecimals;
};

class CalculatorApplicationC : public GUI::ApplicationC {
public:
    CalculatorApplicationC();
    void OnActiveControllerClosed(long id, long code) override;

private:
    UTL::RefPtrC<CalculatorModelC> m_spModel{new CalculatorModelC};
};

/** The calculator cannot be opened while a begin panel is open. */
class CalculatorExecTesterC : public DefaultExecuteTesterC {
public:
    bool CanExecute() const override;
};

}  // namespace FWK
