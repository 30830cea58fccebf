#pragma once

#include "Settings/FWK_ConfigController.h"

#include "OBS_Observer.h"
#include "Tokens/Settings.h"
#include "UTL_Command.h"

namespace FWK {

// The numbered names are for programs that were written with them.

enum ConfigCodingQuickCodeT { CQC_Never = 0, CQC_On = 1, CQC_Off = 2 };
/** Whether a free code that is chosen by quick coding is stored before the point or after it. */
enum ConfigCodingRecCodeT { CRC_0 = 0, CRC_1 = 1, CRC_BeforePoint = CRC_0, CRC_AfterPoint = CRC_1 };
/** What an attribute begins with. */
enum ConfigCodingAttributeT { CAT_Default = 0, CAT_LastUsed = 1 };
/** Codes are chosen from the codelist, or typed. */
enum ConfigCodingMethodT { CCM_0 = 0, CCM_1 = 1, CCM_Codelist = CCM_0, CCM_Typed = CCM_1 };
/** When mandatory attributes are asked for. */
enum ConfigMandatoryAttributeT { CMA_Always = 0, CMA_WithoutValue = 1, CMA_CodeChanged = 2 };
enum ConfigLineworkT { CL_Off = 0, CL_On = 1 };

/** Coding and linework as a configuration set keeps them. */
class ConfigCodingModelC : public ConfigModelC {
public:
    /** Notified after every store. */
    static OBS::SubjectC* GetConfigChangedSubject();

    /** Without a record the values stay as they are. */
    bool LoadData();
    /** False when the values could not be stored. */
    bool SaveData();

    bool IsQuickCodingAllowed() const { return m_bQuickCodingAllowed; }
    void EnableQuickCoding(bool allowed) { m_bQuickCodingAllowed = allowed; }
    bool IsQuickCodingOn() const { return m_QuickCodeSetting == CQC_On && m_bQuickCodingAllowed; }

    UTL_FIELD(ConfigCodingQuickCodeT, QuickCodeSetting, CQC_Never)
    /** Keys that make a quick code: 1 to 3. */
    UTL_FIELD(unsigned long, Digits, 1)
    UTL_FIELD(ConfigCodingRecCodeT, RecCode, CRC_BeforePoint)
    UTL_FIELD(ConfigCodingAttributeT, AttributesSetting, CAT_Default)
    UTL_FIELD(ConfigCodingMethodT, CodingMethod, CCM_Codelist)
    UTL_FIELD(ConfigMandatoryAttributeT, MandatorySetting, CMA_WithoutValue)
    UTL_FIELD(ConfigLineworkT, Linework, CL_Off)
    /** Number of the string attribute, which tells lines of one code apart: points of one code join the same
     * line when this attribute is equal. 0: none. */
    UTL_FIELD(unsigned short, StringAttrib, 0)

    // The signs that a point keeps when it begins, bends or ends a line or area
    UTL_FIELD(StringC, BeginLineFlag, StringC(0, BEGIN_LINE_FLAG_TOK))
    UTL_FIELD(StringC, 3ptCurveFlag, StringC(0, THREE_POINT_CURVE_FLAG_TOK))
    UTL_FIELD(StringC, ReOpenLastLineFlag, StringC(0, REOPEN_LINE_FLAG_TOK))
    UTL_FIELD(StringC, EndLineFlag, StringC(0, END_LINE_FLAG_TOK))
    UTL_FIELD(StringC, ContLineAreaFlag, StringC(0, CONTINUE_FLAG_TOK))
    UTL_FIELD(StringC, SplineFlag, StringC(0, SPLINE_FLAG_TOK))
    UTL_FIELD(StringC, EndSplineFlag, StringC(0, END_SPLINE_FLAG_TOK))
    UTL_FIELD(StringC, ContSplineFlag, StringC(0, CONTINUE_SPLINE_FLAG_TOK))
    UTL_FIELD(StringC, BeginAreaFlag, StringC(0, BEGIN_AREA_FLAG_TOK))
    UTL_FIELD(StringC, ReOpenLastAreaFlag, StringC(0, REOPEN_AREA_FLAG_TOK))
    UTL_FIELD(StringC, CloseAreaFlag, StringC(0, CLOSE_AREA_FLAG_TOK))

private:
    // Both call `visit` with each value in the order of the record: so reading and writing cannot differ.
    template <class Visitor>
    void VisitCoding(Visitor visit);
    template <class Visitor>
    void VisitLinework(Visitor visit);
    /** Some instruments leave the user no choice. */
    void ApplyInstrument();

    bool m_bQuickCodingAllowed = true;
};

/** Page of the coding, and one that shows the flags of linework. */
class ConfigCodingControllerC : public ConfigControllerC {
public:
    ConfigCodingControllerC();

protected:
    void SetFixedDefaults() override;
    bool LoadConfigData() override { return model().LoadData(); }
    bool StoreConfigData() override { return model().SaveData(); }

private:
    ConfigCodingModelC& model() const { return static_cast<ConfigCodingModelC&>(*GetModel()); }
};

/** Quick coding on or off, as far as the active configuration set has it at all. */
void ToggleQuickCode();

/** The same for the icon in the status bar. */
class QuickCodeCommand : public UTL::CommandI {
public:
    QuickCodeCommand() : CommandI(0, TYPE_FUNCTION) {}
    long Execute() override
    {
        ToggleQuickCode();
        return 0;
    }
};

}  // namespace FWK
