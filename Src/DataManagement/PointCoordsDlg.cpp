#include "PointCoordsDlg.h"

#include "PointWords.h"

#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_DBCommonFunctions.h"

#include "Tokens/DataManagement.h"
#include "Tokens/common.h"

namespace FWK {

namespace {

constexpr double LARGEST_QUALITY = 100;
constexpr int QUALITY_CHARACTERS = 16;

}  // namespace

PointCoordsDlgC::PointCoordsDlgC(const StringC& pointId) : m_poId(new GUI::ComboLineCtrlC(GUI::IC_String))
{
    m_poId->GetTextCtrl()->SetTextTok(POINT_ID_TOK);
    m_poId->GetStringInputCtrl()->SetCharsCountMax(DBCommonFunctionsC::POINT_ID_LENGTH);
    m_poId->GetStringInputCtrl()->SetString(pointId);
    AddCtrlFix(m_poId);
    m_poBehindInfo = InsertEmptyLineHalf();
    m_oCoordinates.AddToDialog(this);
}

StringC PointCoordsDlgC::GetPointId() const
{
    return m_poId->GetStringInputCtrl()->GetString();
}

void PointCoordsDlgC::ShowPoint(const ODM::DbTechnicalPointC& point)
{
    const SDI::PositionC& position = point.GetPosition();
    float quality = 0;
    const StringC qualityText =
        position.CalculateCQ(SDI::PositionC::CQ_BOTH, quality)
            ? GUI::EditDistanceCtrlC::Value2String(quality, LARGEST_QUALITY, QUALITY_CHARACTERS)
            : StringC(0, NOT_AVAILABLE_TOK);
    m_vInfo = {{{P_CLASS_TOK, ClassText(point.GetCoordinateClass())},
                {SUB_CLASS_TOK, SubClassText(position.GetCoordinateSubClass())},
                {P_QUALITY_TOK, qualityText}},
               {{INSTRUMENT_TOK, InstrumentText(position.GetInstrumentGroup())},
                {DATE_TOK, GUI::EditDateCtrlC::Date2String(point.GetTimeStamp())},
                {P_TIME_TOK, GUI::EditTimeCtrlC::Time2String(point.GetTimeStamp())}}};
    showInfo();
    SetFunctionKey(KEY_F5, MORE_KEY_TOK);
    m_oCoordinates.SetPositionData(position, true);
}

void PointCoordsDlgC::showInfo()
{
    for (auto* line : m_vpoInfoLines) {
        RemoveCtrl(line);
        delete line;
    }
    m_vpoInfoLines.clear();
    for (const InfoT& info : m_vInfo[m_uShown]) {
        auto* line = new GUI::ComboLineCtrlC(GUI::IC_String);
        line->GetTextCtrl()->SetTextTok(info.label);
        line->GetStringInputCtrl()->SetString(info.text);
        line->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
        InsertBeforeCtrl(m_poBehindInfo, line);
        m_vpoInfoLines.push_back(line);
    }
}

void PointCoordsDlgC::OnF5Pressed()
{
    m_uShown = (m_uShown + 1) % m_vInfo.size();
    showInfo();
}

GUI::InputValidationC::ResultT PointCoordsDlgC::ValidateInput(GUI::BaseCtrlC*& bad)
{
    if (GetPointId().IsEmpty()) {
        ShowMessage(MsgDefC(MSG_NR_NO_PARAMETER_ENTERED, 0, StringC(0, POINT_ID_TOK)));
        bad = m_poId;
        return GUI::InputValidationC::RES_NothingSelected;
    }
    return m_oCoordinates.Validate();
}

}  // namespace FWK
