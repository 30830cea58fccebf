#pragma once

#include <limits>
#include <optional>

#include "GUI_BaseCtrl.h"
#include "GUI_Config.h"

namespace GUI {

namespace Units {
struct AngleFormatT;
struct LinearT;
}  // namespace Units

/**
 * A text or number that the user types. It keeps the value that was set, in full precision and length, until
 * the user types; ranges, lengths and allowed characters bind only the user. A typed text that cannot be read
 * as a value stays as it is, and Validate refuses it. Blanks around a typed text are taken away, and blanks
 * alone count as empty: so names and ids need no check of their own. Only a masked text and one with
 * AC_UserDefined keep their blanks.
 */
class EditCtrlC : public InputCtrlC {
public:
    enum AllowedCharsT {
        AC_Text = 0,
        AC_NumInt = 1,
        AC_NumReal = 2,
        AC_Id = 3,
        AC_FileName = 4,
        AC_AlphaNumeric = 5,
        AC_HostName = 6,
        AC_UserDefined = 7
    };

    using InputCtrlC::InputCtrlC;

    /** The value as shown, without the unit; a masked text as typed. */
    StringC GetString() const;
    void SetEmpty();
    /** Whether the user has typed the value, and no setter has replaced it since. */
    bool isTyped() const { return m_bTyped; }

    bool SetCharsCountMax(unsigned short count);
    bool SetAllowedCharsDef(int allowed);
    /** Allows these characters and no others. */
    bool SetAllowedCharsStr(const StringC& characters);
    /** Shows a dot for each character. */
    bool SetPwdMode(bool masked);
    bool SetTildeIndicatorPos(unsigned short) { return true; }
    bool SetNumericInputMode(bool = true) { return true; }
    /** Place of the cursor when the entry is opened with ENTER; 255 is behind the last character. */
    bool SetCursorPosOnEntering(unsigned short position);
    /** Has no effect: all modes look the same. */
    bool SetDisplayMode(int) { return true; }

    ResultT Validate() override;
    bool IsEmpty() const override;

    void writeValue(ScreenT::LineT& line) override;
    bool handleKey(wchar_t key) override;
    bool isEditing() const override { return m_oEntry.has_value(); }
    void endEdit(bool accept) override;
    void OnFocusLost() override;

protected:
    /** The value as text, empty when there is none. */
    virtual StringC shownText() const = 0;
    virtual StringC shownUnit() const { return {}; }
    virtual bool hasValue() const = 0;
    virtual void clearValue() = 0;
    /** Takes a text that is not empty; false when it is no value. */
    virtual bool readValue(const StringC& text) = 0;
    virtual bool isInRange() const { return true; }
    virtual bool isAllowed(wchar_t character) const;
    /** Whether this character, typed right behind ENTER, replaces the old text instead of being added to it.
     */
    virtual bool beginsAnew(wchar_t) const { return false; }
    /** Whether the cursor was moved in the open entry. A user who does that wants to change the old text, not
     * to replace it. */
    bool isMoved() const { return m_oEntry && m_oEntry->moved; }

    /** Every setter calls it: the value no longer comes from the user. */
    void valueWasSet();
    /** Called when the user gave the value in another way than by typing, such as with the calculator.
     * Observers hear of an entry that begins and ends. */
    void valueWasTaken();

private:
    struct EntryT {
        std::wstring text;
        size_t cursor = 0;
        /** The entry began empty and replaces the old text. */
        bool anew = false;
        /** A character was typed or deleted. */
        bool begun = false;
        bool moved = false;
    };

    void open(const std::wstring& text, size_t cursor);
    void type(wchar_t character);
    StringC mostText() const;
    /** ENTER stays on its line: who goes on typing believes that he is on the next one. */
    void tellTypedOver(const StringC& before) const;
    void wasTyped();
    void take(StringC text);

    std::optional<EntryT> m_oEntry;
    /** What the user typed when it could not be read as a value; else empty. */
    StringC m_sRefused;
    bool m_bTyped = false;
    unsigned short m_unCharsMax = 255;
    unsigned short m_unCursorOnEntering = 255;
    int m_iAllowed = AC_Text;
    StringC m_sAllowed;
    bool m_bMasked = false;
};

class EditStringCtrlC : public EditCtrlC {
public:
    using EditCtrlC::EditCtrlC;

    bool SetString(const StringC& text);

protected:
    StringC shownText() const override { return m_sText; }
    bool hasValue() const override { return !m_sText.IsEmpty(); }
    void clearValue() override { m_sText = {}; }
    bool readValue(const StringC& text) override;

private:
    StringC m_sText;
};

/** Base of all numbers. NaN is no value; an empty input reads as 0. */
class EditNumberCtrlC : public EditCtrlC {
public:
    using EditCtrlC::EditCtrlC;

    virtual bool SetDecimalPlaces(int places);

    // For the calculator, which works with the number as it is shown, angles in radians.
    virtual bool canCalculate() const { return true; }
    virtual bool isAngle() const { return false; }
    virtual double toCalculator() const { return number(); }
    /** Takes the result of the calculator, which counts as typed by the user. */
    virtual void fromCalculator(double value) { takeNumber(value); }

    /** Names the limits when the entry is a number outside them. */
    StringC refusal(const StringC& label) const override;

protected:
    void takeNumber(double number);
    bool setNumber(double number);
    double number() const { return m_oNumber.value_or(0); }
    bool setRange(double low, double high);
    std::pair<double, double> range() const { return {m_dLow, m_dHigh}; }
    /** The decimals given to SetDecimalPlaces, else these. */
    int decimalPlaces(int otherwise) const { return m_iDecimalPlaces < 0 ? otherwise : m_iDecimalPlaces; }

    /** By default the plain number, with the decimals it has, at most 3. */
    virtual StringC textOf(double number) const;
    virtual std::optional<double> numberOf(const StringC& text) const;
    /** Characters that can be typed. */
    virtual const wchar_t* characters() const { return L"0123456789.-+"; }

    StringC shownText() const override { return m_oNumber ? textOf(*m_oNumber) : StringC(); }
    bool hasValue() const override { return m_oNumber.has_value(); }
    void clearValue() override { m_oNumber.reset(); }
    bool readValue(const StringC& text) override;
    bool isInRange() const override { return isWithin(number()); }
    bool isAllowed(wchar_t character) const override;
    /** A digit added to 1.300 would not be seen, as the line shows three decimals: so it begins a new number.
     */
    bool beginsAnew(wchar_t) const override { return true; }

private:
    bool isWithin(double number) const;

    std::optional<double> m_oNumber;
    double m_dLow = std::numeric_limits<double>::lowest();
    double m_dHigh = std::numeric_limits<double>::max();
    int m_iDecimalPlaces = -1;
};

class EditIntegerCtrlC : public EditNumberCtrlC {
public:
    using EditNumberCtrlC::EditNumberCtrlC;

    bool SetLong(long value) { return setNumber(double(value)); }
    long GetLong() const { return long(number()); }
    bool SetUshort(unsigned short value) { return setNumber(value); }
    unsigned short GetUshort() const { return static_cast<unsigned short>(GetLong()); }
    bool SetRange(long low, long high) { return setRange(double(low), double(high)); }
    void fromCalculator(double value) override;

protected:
    StringC textOf(double number) const override;
    const wchar_t* characters() const override { return L"0123456789-+"; }
};

class EditFloatingCtrlC : public EditNumberCtrlC {
public:
    using EditNumberCtrlC::EditNumberCtrlC;

    bool SetDouble(double value) { return setNumber(value); }
    double GetDouble() const { return number(); }
    bool SetRange(double low, double high) { return setRange(low, high); }
};

/** Shows every decimal that the number has; SetDecimalPlaces gives the least. */
class FlexEditFloatingCtrlC : public EditFloatingCtrlC {
public:
    using EditFloatingCtrlC::EditFloatingCtrlC;

protected:
    StringC textOf(double number) const override;
};

/** Base of the values with a unit: set and read in m, m/s, rad, m², hPa, °C or days, shown as ConfigC says.
 */
class EditUnitCtrlC : public EditNumberCtrlC {
public:
    using EditNumberCtrlC::EditNumberCtrlC;

    bool SetValueStd(double value) { return setNumber(value); }
    double GetValueStd() const { return number(); }
    bool SetRangeStd(double low, double high) { return setRange(low, high); }
};

/** A value in a unit of its own. */
class EditValueCtrlC : public EditUnitCtrlC {
public:
    explicit EditValueCtrlC(short x = 0, short y = 0, short width = 0);

    bool SetGenericUnit(const StringC& unit);
    void GetRange(double& low, double& high) const { std::tie(low, high) = range(); }

protected:
    StringC shownUnit() const override { return m_sUnit; }
    /** A line for whole numbers refuses others: it could not show them. */
    std::optional<double> numberOf(const StringC& text) const override;

private:
    StringC m_sUnit;
};

/** Base of the values that differ from the shown number by a factor and an offset only. */
class EditScaledCtrlC : public EditUnitCtrlC {
public:
    using EditUnitCtrlC::EditUnitCtrlC;

    double toCalculator() const override;
    void fromCalculator(double value) override;

protected:
    virtual Units::LinearT scale() const = 0;
    virtual int usualDecimals() const { return 1; }

    StringC textOf(double number) const override;
    StringC shownUnit() const override;
    std::optional<double> numberOf(const StringC& text) const override;
};

class EditDistanceCtrlC : public EditScaledCtrlC {
public:
    using EditScaledCtrlC::EditScaledCtrlC;

    /** The distance as text, with its unit. Decimals are left out where the text would be longer than so many
     * characters; a value beyond the largest shows as "> 100 m". */
    static StringC Value2String(double metres, double largest, int characters);

protected:
    Units::LinearT scale() const override;
    int usualDecimals() const override { return ConfigC::Instance()->GetDecimalPlacesDistance(); }
    StringC textOf(double number) const override;
    StringC shownUnit() const override;
    std::optional<double> numberOf(const StringC& text) const override;
    const wchar_t* characters() const override { return L"0123456789.-+ /'\""; }
};

class EditVelocityCtrlC : public EditScaledCtrlC {
public:
    using EditScaledCtrlC::EditScaledCtrlC;

protected:
    Units::LinearT scale() const override;
};

class EditAreaCtrlC : public EditScaledCtrlC {
public:
    using EditScaledCtrlC::EditScaledCtrlC;

    /** The area as text, with its unit. */
    static StringC Value2String(double squareMetres, bool = false);

protected:
    Units::LinearT scale() const override;
    int usualDecimals() const override { return 3; }
};

class EditPressureCtrlC : public EditScaledCtrlC {
public:
    using EditScaledCtrlC::EditScaledCtrlC;

protected:
    Units::LinearT scale() const override;
};

class EditTemperatureCtrlC : public EditScaledCtrlC {
public:
    using EditScaledCtrlC::EditScaledCtrlC;

protected:
    Units::LinearT scale() const override;
};

/** 0.57 shows as 57 %. */
class EditFractionCtrlC : public EditScaledCtrlC {
public:
    using EditScaledCtrlC::EditScaledCtrlC;

    enum FractionModeT { FM_Percent = 0, FM_PartsPerMillion = 1 };
    bool SetFractionMode(int mode);

protected:
    Units::LinearT scale() const override;
    int usualDecimals() const override { return 0; }

private:
    int m_iMode = FM_Percent;
};

class EditAngleCtrlC : public EditUnitCtrlC {
public:
    using EditUnitCtrlC::EditUnitCtrlC;

    /** Unit and resolution of this line, in place of those of ConfigC. */
    bool SetUnit(ConfigC::UnitAngleT unit);
    bool SetResolution(ConfigC::ResolutionAngleT resolution);
    bool isAngle() const override { return true; }

protected:
    StringC textOf(double number) const override;
    StringC shownUnit() const override;
    std::optional<double> numberOf(const StringC& text) const override;
    const wchar_t* characters() const override { return L"0123456789.-+ °'\""; }

    Units::AngleFormatT format() const;
    ConfigC::UnitAngleT unit() const;

private:
    std::optional<ConfigC::UnitAngleT> m_oUnit;
    std::optional<ConfigC::ResolutionAngleT> m_oResolution;
};

/** A direction from north, clockwise; shown in the horizontal format of ConfigC, within one full turn. */
class EditAngleHzCtrlC : public EditAngleCtrlC {
public:
    using EditAngleCtrlC::EditAngleCtrlC;

protected:
    StringC textOf(double number) const override;
    std::optional<double> numberOf(const StringC& text) const override;
    const wchar_t* characters() const override;
};

class EditBearingCtrlC : public EditAngleHzCtrlC {
public:
    using EditAngleHzCtrlC::EditAngleHzCtrlC;
};

/** A zenith angle, shown in the vertical format of ConfigC. */
class EditAngleVCtrlC : public EditAngleCtrlC {
public:
    using EditAngleCtrlC::EditAngleCtrlC;

protected:
    StringC textOf(double number) const override;
    StringC shownUnit() const override;
    std::optional<double> numberOf(const StringC& text) const override;
};

/** Base of latitude and longitude. A minus or a letter typed with the value says on which side it lies;
 * without them it lies in the hemisphere that was set or typed before. */
class EditGeodeticCtrlC : public EditUnitCtrlC {
public:
    using EditUnitCtrlC::EditUnitCtrlC;

    bool isAngle() const override { return true; }

protected:
    static constexpr int HEMISPHERE_SIGN = 2;

    /** Tokens of the letters for positive and negative values. */
    virtual std::array<unsigned short, 2> letters() const = 0;

    StringC textOf(double number) const override;
    std::optional<double> numberOf(const StringC& text) const override;
    bool readValue(const StringC& text) override;
    const wchar_t* characters() const override { return L"0123456789.-+ °'\"NSEWnsew"; }

    int m_iHemisphere = HEMISPHERE_SIGN;
};

class EditLatitudeCtrlC : public EditGeodeticCtrlC {
public:
    enum AbbreviationAngleLatT { AAL_North, AAL_South, AAL_LatSign };

    explicit EditLatitudeCtrlC(short x = 0, short y = 0, short width = 0);

    void SetHemisphere(AbbreviationAngleLatT hemisphere) { m_iHemisphere = hemisphere; }
    AbbreviationAngleLatT GetHemisphere() const { return AbbreviationAngleLatT(m_iHemisphere); }

protected:
    std::array<unsigned short, 2> letters() const override;
};

class EditLongitudeCtrlC : public EditGeodeticCtrlC {
public:
    enum AbbreviationAngleLonT { AAL_East, AAL_West, AAL_LonSign };

    explicit EditLongitudeCtrlC(short x = 0, short y = 0, short width = 0);

    void SetHemisphere(AbbreviationAngleLonT hemisphere) { m_iHemisphere = hemisphere; }
    AbbreviationAngleLonT GetHemisphere() const { return AbbreviationAngleLonT(m_iHemisphere); }

protected:
    std::array<unsigned short, 2> letters() const override;
};

/** Time of day of a modified Julian date; typing keeps the day. */
class EditTimeCtrlC : public EditUnitCtrlC {
public:
    using EditUnitCtrlC::EditUnitCtrlC;

    enum UnitT { UNIT_Elapsed = 0, UNIT_TimeOfDay = 1 };
    bool canCalculate() const override { return false; }
    /** With UNIT_Elapsed, a value that is a date shows as the time since the GPS epoch. */
    bool SetUnit(int unit);

    /** "07:05:09", with a tenth of a second when asked. */
    static StringC Time2String(double mjd, bool secondsFraction = false);
    /** Local time as modified Julian date, the scale of all stored times. */
    static double GetActualTime();

protected:
    StringC textOf(double number) const override;
    std::optional<double> numberOf(const StringC& text) const override;
    const wchar_t* characters() const override { return L"0123456789.: APMapm"; }

private:
    int m_iUnit = UNIT_TimeOfDay;
};

/** Day of a modified Julian date; typing keeps the time of day. */
class EditDateCtrlC : public EditUnitCtrlC {
public:
    using EditUnitCtrlC::EditUnitCtrlC;

    bool canCalculate() const override { return false; }
    static StringC Date2String(double mjd, bool = false);

protected:
    StringC textOf(double number) const override;
    std::optional<double> numberOf(const StringC& text) const override;
    const wchar_t* characters() const override { return L"0123456789./- "; }
};

struct UnitDateC {
    static void Std2DMY(double mjd, int& day, int& month, int& year);
};

}  // namespace GUI
