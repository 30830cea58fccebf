/*
 * Shows and edits the id and the coordinates of a point. The constructor decides where the id
 * comes from: a new point has a NewIdC, while a stored one has a plain text line and m_upNewId
 * stays null. ShowPoint turns a stored point into groups of labels and texts, of which showInfo
 * displays one, and F5 steps through them. Whether such groups exist also tells ValidateInput if
 * the point is a stored one.
 */
#include "PointCoordsDlg.h"

#include "Points/FWK_PointWords.h"

#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_LineworkFlag.h"
#include "Points/FWK_PointsOfId.h"
#include "Settings/FWK_NewComboLine.h"

#include "ODM/TotalStation.h"
#include "Tokens/DataManagement.h"

namespace FWK {

namespace {

constexpr double LARGEST = 100;
constexpr int CHARACTERS = 16;

// The length is captured by value, so the text can still be made when the record it came from is
// gone.
std::function<StringC()> LengthText(double length)
{
    return [length] { return GUI::EditDistanceCtrlC::Value2String(length, LARGEST, CHARACTERS); };
}

/** The record stored last for which the test holds, or null. */
template <class Record, class Test>
ODM::RefC<Record> LastOver(const ODM::DbDatabaseC* job, const Test& test)
{
    // Descending order brings the latest record first, so the search can end at the first match.
    const ODM::SortCriterionC<Record> latestFirst(ODM::SO_Descending);
    ODM::IteratorC<Record> place;
    const ODM::ExtentC<Record> all(job);
    for (all.SetupIterator(place, &latestFirst); place.Not_done(); place.Advance())
        if (test(*place.GetElement()))
            return place.GetElement();
    return {};
}

}  // namespace

PointCoordsDlgC::PointCoordsDlgC(const StringC& pointId)
{
    auto* id = NewComboLine(GUI::IC_String, POINT_ID_TOK);
    id->GetStringInputCtrl()->SetCharsCountMax(DBCommonFunctionsC::POINT_ID_LENGTH);
    id->GetStringInputCtrl()->SetString(pointId);
    SetHelpTok(EDIT_POINT_HELP_TOK);
    addLines(id);
}

PointCoordsDlgC::PointCoordsDlgC(std::unique_ptr<NewIdC> id) : m_upNewId(std::move(id))
{
    addLines(m_upNewId->CreateLine(*this));
    SetHelpTok(NEW_POINT_HELP_TOK);
}

// The order of the calls makes the layout: id, details, coordinates. The empty half line is kept
// as the mark before which showInfo inserts the details.
void PointCoordsDlgC::addLines(GUI::ComboLineCtrlC* id)
{
    m_poId = id;
    AddCtrlFix(m_poId);
    m_poBehindInfo = InsertEmptyLineHalf();
    m_oCoordinates.AddToDialog(this);
}

StringC PointCoordsDlgC::GetPointId() const
{
    return m_upNewId ? m_upNewId->GetId() : m_poId->GetStringInputCtrl()->GetString();
}

/** What stood over a reference point: the height of the instrument, or the antenna and its height. Empty for
 * other points. */
std::vector<PointCoordsDlgC::InfoT> PointCoordsDlgC::instrumentOver(const ODM::DbTechnicalPointRefC& point,
                                                                    const ODM::DbDatabaseC* job)
{
    if (point->GetCoordinateClass() != SDI::PositionC::CLASS_REFERENCE)
        return {};
    // Instrument setups are searched first; if one is found, reference stations are not looked at.
    if (const auto setup = LastOver<ODM::DbOptoInstrumentSetupC>(
            job, [&](const auto& one) { return one.GetStationTechPoint() == point; });
        !setup.IsNull())
        return {{INSTRUMENT_HEIGHT_TOK, LengthText(setup->GetOptoSetupData().GetInstrumentHeight())}};
    if (const auto station = LastOver<ODM::DbGpsReferenceStationC>(
            job, [&](const auto& one) { return one.GetStationPoint() == point; });
        !station.IsNull()) {
        return {{ANTENNA_TOK, [name = station->GetAntennaName()] { return name; }},
                {ANTENNA_HEIGHT_TOK, LengthText(station->GetAntennaHeight())}};
    }
    return {};
}

void PointCoordsDlgC::ShowPoint(const ODM::DbTechnicalPointRefC& point, const ODM::DbDatabaseC* job, int view)
{
    const SDI::PositionC& position = point->GetPosition();
    float quality = 0;
    const bool hasQuality = position.CalculateCQ(SDI::PositionC::CQ_BOTH, quality);
    SDI::GPSMeasDataC measured;
    point->GetGPSMeasData(measured);
    // The texts are functions that outlive this call, so they capture copies of the values and not
    // the position.
    const std::vector<InfoT> classes = {
        {P_CLASS_TOK, [own = point->GetCoordinateClass()] { return ClassText(own); }},
        {SUB_CLASS_TOK,
         [own = position.GetCoordinateSubClass(), measured] {
             return SubClassText(own, measured.GetGPSUsed(), measured.GetGLONASSUsed());
         }},
        {P_QUALITY_TOK, hasQuality ? LengthText(quality) : [] { return StringC(0, NOT_AVAILABLE_TOK); }}};
    const double time = point->GetTimeStamp();
    m_vInfo = {
        {{DATE_TOK, [time] { return GUI::EditDateCtrlC::Date2String(time); }},
         {P_TIME_TOK, [time] { return GUI::EditTimeCtrlC::Time2String(time); }}},
        {{INSTRUMENT_TOK, [own = position.GetInstrumentGroup()] { return InstrumentText(own); }},
         {COORDINATE_SOURCE_TOK, [own = position.GetCoordinateSourcePos()] { return SourceText(own); }}}};
    const StringC linework = LineworkFlagAccessorC(point->PeekGenericResult()).GetLineworkFlagString();
    // Has to come before the classes are inserted, while the last group is still the one with
    // instrument and source.
    if (!linework.IsEmpty())
        m_vInfo.back().push_back({STRINGABLE_TOK, [linework] { return linework; }});
    if (const auto instrument = instrumentOver(point, job); !instrument.empty())
        m_vInfo.insert(m_vInfo.begin(), instrument);
    // For a GNSS point, the group with class and quality comes first.
    const bool isGnss = position.GetInstrumentGroup() == SDI::PositionC::GROUP_GNSS;
    m_vInfo.insert(isGnss ? m_vInfo.begin() : m_vInfo.end(), classes);
    // There are three groups, or four with an instrument or antenna, so the view wanted may not
    // exist for this point. With three groups, view 3 becomes 2.
    m_iView = std::clamp(view, 0, int(m_vInfo.size()) - 1);
    showInfo();
    SetFunctionKey(KEY_F5, MORE_KEY_TOK);
    m_oCoordinates.FollowPosition(position);
}

void PointCoordsDlgC::showInfo()
{
    for (auto* line : m_vpoInfoLines) {
        RemoveCtrl(line);
        delete line;
    }
    m_vpoInfoLines.clear();
    for (const InfoT& info : m_vInfo[size_t(m_iView)]) {
        auto* line = NewFollowingText(info.label, info.text);
        // Each line goes directly before the same mark, so the lines keep the order of their
        // group.
        InsertBeforeCtrl(m_poBehindInfo, line);
        m_vpoInfoLines.push_back(line);
    }
}

void PointCoordsDlgC::OnF5Pressed()
{
    // The first group follows the last: three groups give the views 0, 1, 2 and 0 again.
    m_iView = (m_iView + 1) % int(m_vInfo.size());
    showInfo();
}

void PointCoordsDlgC::OnSHF5Pressed()
{
    if (m_upNewId)
        m_upNewId->ChangeMode(*this);
}

GUI::InputValidationC::ResultT PointCoordsDlgC::ValidateInput(GUI::BaseCtrlC*& bad)
{
    // Comes before the id is read, because an id made of date and time changes here and the new
    // one is to be tested.
    if (m_upNewId)
        m_upNewId->OnStoring();
    if (PointIdOf(GetPointId()).IsEmpty()) {
        ShowMessage(MsgDefC(MSG_NR_NO_PARAMETER_ENTERED, 0, StringC(0, POINT_ID_TOK)));
        bad = m_poId;
        return GUI::InputValidationC::RES_NothingSelected;
    }
    // Unchanged coordinates of a stored point are not checked: this view may not be able to show them.
    const bool isKept = !m_vInfo.empty() && !m_oCoordinates.GetChangedByUser();
    // The groups are empty until ShowPoint has run, so the coordinates of a new point are checked
    // even if the user has not changed them.
    return isKept ? GUI::InputValidationC::RES_Valid : m_oCoordinates.Validate();
}

}  // namespace FWK
