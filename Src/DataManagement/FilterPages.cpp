/*
 * Builds the dialog pages on which the user chooses the sort order and the filter for points,
 * lines and areas, and moves these choices into the settings of the filter model. The base page
 * holds two permanent lines and, below them, lines that depend on the chosen filter; each of these
 * is registered together with a function that reads it. When the selected filter changes, the
 * dependent lines are thrown away and built anew from the model, and UpdateData runs the read
 * functions. A derived constructor has to call AddOrderAndFilter, because the order and filter
 * controls do not exist before that.
 */
#include "FilterPages.h"

#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_TransactionManager.h"

#include "CPI_Properties.h"
#include "GUI_Desktop.h"
#include "Tokens/DataManagement.h"

namespace FWK {

namespace {

using GUI::ComboLineCtrlC;
using SettingT = DMPointFilterSettingC;
using ChoicesT = FilterChoicesC;

// Ids under which the pages open the controller for codes and the dialog for staked out points.
constexpr long CTL_CODES = 0;
constexpr long DLG_STAKE_OUT = 1;

struct EntryT {
    int value;
    unsigned short token;
};

// The value of a choice becomes the id of its item, so GetSelectedId later returns the enum value
// or flag itself. Values pass through short and therefore have to fit into 16 bits.
void Fill(ComboLineCtrlC& line, unsigned short label, const auto& choices, int value)
{
    line.GetTextCtrl()->SetTextTok(label);
    for (const auto& choice : choices)
        line.GetComboBoxInputCtrl()->AddItemTok(choice.token, 0, short(choice.value));
    line.GetComboBoxInputCtrl()->SetSelectedId(short(value));
}

/** Limits the list to points that were staked out, or to the others. F4 marks all points as not staked
 * out. */
class StakeOutDlgC : public GUI::StandardDialogC {
public:
    explicit StakeOutDlgC(DMFilterModelC& model)
        : m_oModel(model), m_poChoice(new ComboLineCtrlC(GUI::IC_ComboBox))
    {
        constexpr EntryT CHOICES[] = {{ChoicesT::SOF_All, ALL_POINTS_TOK},
                                      {ChoicesT::SOF_NotStakedOut, NOT_STAKED_OUT_TOK},
                                      {ChoicesT::SOF_StakedOut, STAKED_OUT_TOK}};
        SetTitleTok(STAKE_OUT_FILTER_TOK);
        SetHelpTok(STAKED_OUT_HELP_TOK);
        Fill(*m_poChoice, SHOW_TOK, CHOICES, m_oModel.GetPointFilterSettings().GetStakeOutFilter());
        AddCtrl(m_poChoice);
        SetFunctionKey(KEY_F1, CONT_TOK);
        SetFunctionKey(KEY_F4, RESET_KEY_TOK);
    }

    void OnF1Pressed() override
    {
        const short choice = m_poChoice->GetComboBoxInputCtrl()->GetSelectedId();
        // Goes straight into the model, without waiting for UpdateData of the page that opened
        // this dialog.
        m_oModel.GetPointFilterSettings().SetStakeOutFilter(ChoicesT::StakeOutFilterT(choice));
        Close(EC_KEY_CONT);
    }

    void OnF4Pressed() override
    {
        using PointT = ODM::DbTechnicalPointC;
        // Any answer but yes leaves the job as it is.
        if (ShowMessage(MsgDefC(MSG_RESET_STAKED_OUT)) != GUI::MessageDialogC::MR_YES)
            return;
        const GUI::HourGlasC hourGlass;
        TransactionManagerC::Write([this] {
            // Points are selected by their status, so the loop writes to no others.
            const ODM::DbTechPointStatusFilterC stakedOut(PointT::ST_StakedOut, 0);
            ODM::DbTechnicalPointIteratorC point;
            ODM::DbTechnicalPointExtentC(m_oModel.GetDatabase()).Select(&stakedOut, nullptr, point);
            for (; point.Not_done(); point.Advance())
                point.GetElement()->ModifyStatus(PointT::ST_StakedOutSecond, PointT::ST_StakedOut);
        });
    }

private:
    DMFilterModelC& m_oModel;
    ComboLineCtrlC* m_poChoice;
};

}  // namespace

// The observer is bound here but attached only in AddOrderAndFilter, when there is a filter line
// to observe.
FilterPageC::FilterPageC(DMFilterModelC& model, CodeFilterControllerC::KindT codes)
    : m_oModel(model), m_eCodes(codes), m_oFilterObserver(this, &FilterPageC::OnFilterChanged)
{
}

// Has to be called from the constructor of the derived page, not from that of this class: rebuild
// calls the virtual AddFilterLines and FiltersCodes, which reach the derived versions only once
// the base part is complete. Members that those versions use must be initialised before the call.
void FilterPageC::AddOrderAndFilter(std::span<const ChoiceT> orders, int order,
                                    std::span<const ChoiceT> filters, int filter)
{
    m_poOrder = new ComboLineCtrlC(GUI::IC_ComboBox);
    Fill(*m_poOrder, SORT_ORDER_TOK, orders, order);
    AddCtrlFix(m_poOrder);
    m_poFilter = new ComboLineCtrlC(GUI::IC_ComboBox);
    Fill(*m_poFilter, FILTER_BY_TOK, filters, filter);
    AddCtrlFix(m_poFilter);
    InsertEmptyLineHalfFix();
    // Attached after Fill has selected the stored filter, so the first lines come from the call of
    // rebuild below and not from a notification.
    m_oFilterObserver.Attach(m_poFilter->GetSubject());
    rebuild();
}

void FilterPageC::OnFilterChanged(unsigned short code, unsigned long)
{
    // Other notifications of the filter line must not get through, since a rebuild discards what
    // was entered in the lines below.
    if (code == GUI::BaseCtrlC::NTF_SELECTION_CHANGED)
        rebuild();
}

// Input in the old lines is dropped unread. The new lines start from what the model holds, so a
// value returns only if UpdateData has stored it before.
void FilterPageC::rebuild()
{
    // The read functions hold plain pointers to the controls that are deleted below, so they have
    // to go together with them.
    m_vRead.clear();
    for (auto* line : m_vpoLines) {
        // The control leaves the page before it is deleted, so that the page keeps no pointer to
        // it.
        RemoveCtrl(line);
        delete line;
    }
    m_vpoLines.clear();
    AddFilterLines();
    if (FiltersCodes())
        SetFunctionKey(KEY_F4, CODES_KEY_TOK);
    else
        HideFunctionKey(KEY_F4);
}

// Lines are shown and read in the order of the calls. The pointer stays in m_vpoLines until
// rebuild deletes the control, so callers must not delete it; their read functions may use it as
// long as the line exists.
void FilterPageC::AddLine(ComboLineCtrlC* line, unsigned short label, std::function<void()> read)
{
    line->GetTextCtrl()->SetTextTok(label);
    AddCtrl(line);
    m_vpoLines.push_back(line);
    m_vRead.push_back(std::move(read));
}

// The read function receives the id of the selected item, which is the value of one of the
// choices. With the choices 1 for yes and 0 for no, it is called with 1 or 0.
void FilterPageC::AddChoice(unsigned short label, std::span<const ChoiceT> choices, int value,
                            std::function<void(int)> read)
{
    auto* line = new ComboLineCtrlC(GUI::IC_ComboBox);
    Fill(*line, label, choices, value);
    AddLine(line, label,
            [line, read = std::move(read)] { read(line->GetComboBoxInputCtrl()->GetSelectedId()); });
}

// The derived versions store order and filter first and end with this one, which stores the input
// of the dependent lines.
void FilterPageC::UpdateData()
{
    for (const auto& read : m_vRead)
        read();
    StandardDialogC::UpdateData();
}

void FilterPageC::OnF4Pressed()
{
    AddController(CTL_CODES, new CodeFilterControllerC(m_oModel.GetDatabase(), m_eCodes), true);
}

// OnF4Pressed is the one place that adds a controller to these pages, so the id needs no test.
void FilterPageC::OnActiveControllerClosed(long id, long) { DestroyController(id); }

// Points

PointFilterPageC::PointFilterPageC(DMFilterModelC& model, bool forTransfer)
    : FilterPageC(model, CodeFilterControllerC::CFK_PointCodes)
{
    static constexpr ChoiceT ORDERS[] = {{ChoicesT::PSO_IdRising, ID_RISING_TOK},
                                         {ChoicesT::PSO_IdFalling, ID_FALLING_TOK},
                                         {ChoicesT::PSO_TimeRising, TIME_RISING_TOK},
                                         {ChoicesT::PSO_TimeFalling, TIME_FALLING_TOK}};
    // A transfer knows only these two orders; the falling ones are not offered.
    static constexpr ChoiceT ORDERS_OF_TRANSFER[] = {{ChoicesT::PSO_TimeRising, TIME_RISING_TOK},
                                                     {ChoicesT::PSO_IdRising, ID_RISING_TOK}};
    // The first two entries have to stay in front, because with PROP_REDUCED_GNSS the list is cut
    // to them.
    static constexpr ChoiceT FILTERS[] = {
        {ChoicesT::PF_All, NO_FILTER_TOK},         {ChoicesT::PF_None, HIGHEST_CLASS_TOK},
        {ChoicesT::PF_IdRange, ID_RANGE_TOK},      {ChoicesT::PF_IdWildcard, ID_WILDCARD_TOK},
        {ChoicesT::PF_Time, P_TIME_TOK},           {ChoicesT::PF_CoordinateClass, P_CLASS_TOK},
        {ChoicesT::PF_Instrument, INSTRUMENT_TOK}, {ChoicesT::PF_CoordinateType, COORDINATE_TYPE_TOK},
        {ChoicesT::PF_Code, P_POINT_CODE_TOK},     {ChoicesT::PF_Radius, RADIUS_FILTER_TOK},
        {ChoicesT::PF_Line, POINTS_OF_LINE_TOK},   {ChoicesT::PF_Area, POINTS_OF_AREA_TOK},
    };
    const std::span filters(FILTERS);
    const std::span orders = forTransfer ? std::span<const ChoiceT>(ORDERS_OF_TRANSFER) : ORDERS;
    // The stored order may be one that this page does not offer. PSO_IdFalling, for example, is
    // missing from the orders of a transfer, so it is replaced by PSO_TimeRising; without a
    // transfer the substitute is PSO_TimeFalling. The model is changed at once, not only when the
    // page is read.
    if (std::ranges::find(orders, setting().GetSortOrder(), &ChoiceT::value) == orders.end())
        setting().SetSortOrder(forTransfer ? ChoicesT::PSO_TimeRising : ChoicesT::PSO_TimeFalling);
    AddOrderAndFilter(orders, setting().GetSortOrder(),
                      CPI::HasProperty(CPI::PROP_REDUCED_GNSS) ? filters.first(2) : filters,
                      setting().GetPointFilter());
    SetFunctionKey(KEY_F5, STAKE_OUT_KEY_TOK);
    SetHelpTok(FILTER_POINTS_HELP_TOK);
}

// Getter and setter are passed as member pointers, so that both ends of the id range and the
// wildcard share this code. An empty input is accepted and stored as an empty string.
void PointFilterPageC::addText(unsigned short label, const StringC& (SettingT::*get)() const,
                               void (SettingT::*set)(const StringC&))
{
    auto* line = new ComboLineCtrlC(GUI::IC_String);
    line->GetStringInputCtrl()->SetString((setting().*get)());
    line->SetEmptyAllowed(true);
    AddLine(line, label, [this, line, set] { (setting().*set)(line->GetStringInputCtrl()->GetString()); });
}

// Start and end are each stored as one number, with the day in its whole part and the time of day
// in its fraction. Two controls show that number, and one read function joins them again.
void PointFilterPageC::addTime(unsigned short dateLabel, unsigned short timeLabel,
                               double (SettingT::*get)() const, void (SettingT::*set)(const double&))
{
    const double stored = (setting().*get)();
    // A stored value of 0 or less counts as not set, and the present time is shown instead.
    // Reading the page then stores that time, even if the user has not touched it.
    const double shown = stored > 0 ? stored : GUI::EditTimeCtrlC::GetActualTime();
    auto* date = new ComboLineCtrlC(GUI::IC_Date);
    auto* time = new ComboLineCtrlC(GUI::IC_Time);
    date->GetDateInputCtrl()->SetValueStd(shown);
    time->GetTimeInputCtrl()->SetValueStd(shown);
    // Nothing to read here: the function of the time line reads both controls.
    AddLine(date, dateLabel, [] {});
    AddLine(time, timeLabel, [this, date, time, set] {
        // Takes the day from one control and only the fraction from the other, whatever day the
        // latter carries. A date of 45000.75 and a time of 45010.5 give 45000 + 0.5, so 45000.5 is
        // stored.
        const double day = std::floor(date->GetDateInputCtrl()->GetValueStd());
        const double ofDay = time->GetTimeInputCtrl()->GetValueStd();
        (setting().*set)(day + ofDay - std::floor(ofDay));
    });
}

// Each coordinate class is one bit of a stored mask and gets its own line with yes or no. A last
// line chooses between the highest class and all points.
void PointFilterPageC::addClasses()
{
    static constexpr ChoiceT YES_OR_NO[] = {{1, YES_CHOICE_TOK}, {0, NO_CHOICE_TOK}};
    static constexpr ChoiceT SHOWN[] = {{1, HIGHEST_CLASS_TOK}, {0, ALL_POINTS_TOK}};
    // These values are bits of the mask, not positions in a list, so the order of the entries
    // matters only for the display.
    constexpr ChoiceT CLASSES[] = {{2, CONTROL_CLASS_TOK},     {4, ADJUSTED_CLASS_TOK},
                                   {8, REFERENCE_TOK},         {16, AVERAGED_CLASS_TOK},
                                   {32, MEASURED_CLASS_TOK},   {64, NAVIGATED_CLASS_TOK},
                                   {128, ESTIMATED_CLASS_TOK}, {1, NO_CLASS_TOK}};
    // Without a job there is no averaging mode to ask for, and averaged points are then not
    // offered.
    const auto* record = GetModel().GetDatabase() ? GetModel().GetDatabase()->GetJobObject() : nullptr;
    const bool averages = record && record->GetAveragingMode() != ODM::DbJobC::AM_None;
    // Collected anew, because this method runs again each time the user returns to this filter.
    m_ulOfferedClasses = 0;
    for (const auto& [bit, name] : CLASSES) {
        // The bit of a class that is left out stays in the stored mask as it was. ValidateInput
        // ignores it by means of m_ulOfferedClasses.
        if (name == AVERAGED_CLASS_TOK && !averages)
            continue;
        const auto mask = static_cast<unsigned long>(bit);
        m_ulOfferedClasses |= mask;
        AddChoice(name, YES_OR_NO, (setting().GetCoordinateClass() & mask) != 0, [this, mask](int yes) {
            // The mask is read again at this moment, since the functions of the other lines change
            // it too; each touches only its own bit. From 36 (4 and 32), a no for 32 leaves 4,
            // while a yes for 2 gives 38.
            const unsigned long others = setting().GetCoordinateClass() & ~mask;
            setting().SetCoordinateClass(yes ? others | mask : others);
        });
    }
    AddChoice(SHOW_TOK, SHOWN, setting().GetMainFilter(),
              [this](int main) { setting().SetMainFilter(main != 0); });
}

void PointFilterPageC::addRadius()
{
    // The centre is chosen from all points, also those outside of the radius that is in force.
    SettingT every;
    every.SetFunctionalityMode(ChoicesT::FM_Everything);
    DMSettingsC choosing;
    choosing.SetFunctionalityMode(ChoicesT::FM_Chooser);
    choosing.SetPointFilterSettings(every);
    auto* centre = new DataManagementPointCtrlC(GetModel().GetDatabase(), &choosing);
    // An empty centre has to pass the control itself, so that missingKind can report it with its
    // own message.
    centre->SetEmptyAllowed(true);
    centre->SelectedPointRef(setting().GetPointIdRadius());
    AddLine(centre, POINT_ID_TOK, [this, centre] { setting().SetPointIdRadius(centre->GetSelectedPoint()); });
    auto* radius = new ComboLineCtrlC(GUI::IC_Distance);
    radius->GetDistanceInputCtrl()->SetValueStd(setting().GetRadius());
    // The sign is dropped, so an input of -50 is stored as 50.
    AddLine(radius, RADIUS_TOK,
            [this, radius] { setting().SetRadius(std::abs(radius->GetDistanceInputCtrl()->GetValueStd())); });
}

// The pickers for lines and areas share a base class, so only their creation, the labels and the
// setting that is read and written differ.
void PointFilterPageC::addFeature(bool area)
{
    DMSettingsC choosing;
    choosing.SetFunctionalityMode(ChoicesT::FM_Chooser);
    DataManagementFeatureCtrlC* feature = nullptr;
    if (area)
        feature = new DataManagementAreaCtrlC(GetModel().GetDatabase(), &choosing);
    else
        feature = new DataManagementLineCtrlC(GetModel().GetDatabase(), &choosing);
    feature->SetEmptyAllowed(true);
    // In spite of its name, this call receives the stored id of a line or area.
    feature->SelectedPoint(area ? setting().GetIndivArea() : setting().GetIndivLine());
    AddLine(feature, area ? AREA_ID_TOK : LINE_ID_TOK, [this, feature, area] {
        const auto chosen = feature->GetSelectedPoint();
        // Without a choice the reference is null. It is stored as an empty id, by which
        // missingKind recognises that the choice is missing.
        const StringC id = chosen.Ptr() ? chosen->GetFeatureId() : StringC();
        area ? setting().SetIndivArea(id) : setting().SetIndivLine(id);
    });
}

/** The points of a line or area are listed in the order in which they lie on it, which the user cannot
 * change. */
void PointFilterPageC::showOrder()
{
    auto& orders = *GetOrderLine().GetComboBoxInputCtrl();
    // Takes for granted that in the enum no filter other than PF_Line and PF_Area has a value from
    // PF_Line upwards. UpdateData relies on the same order, so a new filter with a higher value
    // would be treated as one along a feature.
    const bool isAlong = GetFilter() >= ChoicesT::PF_Line;
    // The box already fits the filter, as after a change from line to area. Going on would add the
    // extra item a second time.
    if (isAlong == (GetOrder() == ChoicesT::PSO_AlongFeature))
        return;
    if (isAlong) {
        // The order chosen so far is kept in the model while the box shows the fixed one; the
        // other branch selects it again from there.
        setting().SetSortOrder(ChoicesT::PointSortOrderT(GetOrder()));
        orders.AddItemTok(ALONG_FEATURE_TOK, 0, ChoicesT::PSO_AlongFeature);
        orders.SetSelectedId(ChoicesT::PSO_AlongFeature);
    } else {
        orders.RemoveItem(ChoicesT::PSO_AlongFeature);
        orders.SetSelectedId(short(setting().GetSortOrder()));
    }
    GetOrderLine().SetCtrlState(isAlong ? GUI::BaseCtrlC::CS_Disabled : GUI::BaseCtrlC::CS_ReadWrite);
}

void PointFilterPageC::AddFilterLines()
{
    // Needed at each rebuild, whatever the new filter is, because the one before may have been a
    // line or an area whose fixed order has to go.
    showOrder();
    static constexpr ChoiceT INSTRUMENTS[] = {{ChoicesT::IC_All, ALL_POINTS_TOK},
                                              {ChoicesT::IC_TotalStation, TOTAL_STATION_TOK},
                                              {ChoicesT::IC_Gnss, GNSS_TOK},
                                              {ChoicesT::IC_Others, OTHERS_TOK}};
    static constexpr ChoiceT TYPES[] = {{ChoicesT::CT_WGS84, WGS84_TOK}, {ChoicesT::CT_Local, LOCAL_TOK}};
    // PF_All, PF_None and PF_Code end in the default branch and add no lines; codes are chosen by
    // F4 instead.
    switch (GetFilter()) {
    case ChoicesT::PF_IdRange:
        addText(FROM_POINT_TOK, &SettingT::GetPointIdRangeStart, &SettingT::SetPointIdRangeStart);
        addText(TO_POINT_TOK, &SettingT::GetPointIdRangeEnd, &SettingT::SetPointIdRangeEnd);
        break;
    case ChoicesT::PF_IdWildcard:
        addText(ID_WILDCARD_TOK, &SettingT::GetPointIdWildcard, &SettingT::SetPointIdWildcard);
        break;
    case ChoicesT::PF_Time:
        addTime(START_DATE_TOK, START_TIME_TOK, &SettingT::GetStartDate, &SettingT::SetStartDate);
        addTime(END_DATE_TOK, END_TIME_TOK, &SettingT::GetEndDate, &SettingT::SetEndDate);
        break;
    case ChoicesT::PF_CoordinateClass:
        addClasses();
        break;
    case ChoicesT::PF_Instrument:
        AddChoice(INSTRUMENT_TOK, INSTRUMENTS, setting().GetInstrClass(), [this](int instrument) {
            setting().SetInstrClass(ChoicesT::InstrumentClassT(instrument));
        });
        break;
    case ChoicesT::PF_CoordinateType:
        AddChoice(COORDINATE_TYPE_TOK, TYPES, setting().GetCoordinateType(),
                  [this](int type) { setting().SetCoordinateType(ChoicesT::CoordinateT(type)); });
        break;
    case ChoicesT::PF_Radius:
        addRadius();
        break;
    case ChoicesT::PF_Line:
    case ChoicesT::PF_Area:
        addFeature(GetFilter() == ChoicesT::PF_Area);
        break;
    default:
        break;
    }
}

void PointFilterPageC::UpdateData()
{
    // With a line or area the box holds PSO_AlongFeature, which must not overwrite the user's own
    // order in the model.
    if (GetFilter() < ChoicesT::PF_Line)
        setting().SetSortOrder(ChoicesT::PointSortOrderT(GetOrder()));
    setting().SetPointFilter(ChoicesT::PointFilterT(GetFilter()));
    FilterPageC::UpdateData();
}

/** What the user still has to choose; 0 when nothing is missing. */
unsigned short PointFilterPageC::missingKind() const
{
    // Looks at the model and not at the controls, so UpdateData has to run first. The token
    // returned is also the word that the message shows.
    switch (GetFilter()) {
    case ChoicesT::PF_Radius:
        return setting().GetPointIdRadius().IsNull() ? POINT_KIND_TOK : 0;
    case ChoicesT::PF_Line:
        return setting().GetIndivLine().IsEmpty() ? LINE_KIND_TOK : 0;
    case ChoicesT::PF_Area:
        return setting().GetIndivArea().IsEmpty() ? AREA_KIND_TOK : 0;
    default:
        return 0;
    }
}

GUI::InputValidationC::ResultT PointFilterPageC::ValidateInput(GUI::BaseCtrlC*& bad)
{
    const auto result = FilterPageC::ValidateInput(bad);
    if (result != GUI::InputValidationC::RES_Valid)
        return result;
    // The tests below read the model, so the input has to be stored before them. It stays there
    // also when one of them fails.
    UpdateData();
    const int filter = GetFilter();
    // Equal times pass; only an end before the start is refused.
    if (filter == ChoicesT::PF_Time && setting().GetEndDate() < setting().GetStartDate()) {
        ShowMessage(MsgDefC(MSG_TIME_ORDER));
    } else if (filter == ChoicesT::PF_CoordinateClass &&
               !(setting().GetCoordinateClass() & m_ulOfferedClasses)) {
        // Only classes with a line count. Without averaging the offered bits add up to 239, so a
        // mask of 16 alone gives 16 & 239 = 0 and leads here.
        ShowMessage(MsgDefC(MSG_CHOOSE_POINT_CLASS));
    } else if (const unsigned short kind = missingKind()) {
        const StringC name(0, kind);
        ShowMessage(MsgDefC(MSG_CHOOSE_ONE, 0, name, name, name));
        // There is such a line, because each filter that missingKind reports on adds at least one.
        bad = GetFirstFilterLine();
    } else {
        return GUI::InputValidationC::RES_Valid;
    }
    return GUI::InputValidationC::RES_Invalid;
}

void PointFilterPageC::OnF5Pressed() { AddDialog(DLG_STAKE_OUT, new StakeOutDlgC(GetModel()), true); }

void PointFilterPageC::OnActiveDialogClosed(long id, long) { DestroyDialog(id); }

// Lines and areas

FeatureFilterPageC::FeatureFilterPageC(DMFilterModelC& model, bool areas)
    : FilterPageC(model, areas ? CodeFilterControllerC::CFK_AreaCodes : CodeFilterControllerC::CFK_LineCodes),
      m_bAreas(areas)
{
    static constexpr ChoiceT ORDERS[] = {
        {ChoicesT::FSO_IdRising, ID_RISING_TOK},          {ChoicesT::FSO_IdFalling, ID_FALLING_TOK},
        {ChoicesT::FSO_CreationRising, START_RISING_TOK}, {ChoicesT::FSO_CreationFalling, START_FALLING_TOK},
        {ChoicesT::FSO_ChangeRising, END_RISING_TOK},     {ChoicesT::FSO_ChangeFalling, END_FALLING_TOK}};
    static constexpr ChoiceT FILTERS[] = {{ChoicesT::FF_None, NO_FILTER_TOK},
                                          {ChoicesT::FF_Code, P_POINT_CODE_TOK}};
    // A stored order of 0 counts as not chosen, and the page begins with FSO_ChangeFalling. Unlike
    // on the page for points, this default reaches the model only through UpdateData.
    AddOrderAndFilter(ORDERS,
                      setting().GetSortOrder() ? setting().GetSortOrder() : ChoicesT::FSO_ChangeFalling,
                      FILTERS, setting().GetFilter());
    SetHelpTok(FILTER_LINES_HELP_TOK);
}

// This page adds no lines of its own below the filter, so order and filter are all it has to store
// itself.
void FeatureFilterPageC::UpdateData()
{
    setting().SetSortOrder(ChoicesT::FeatureSortOrderT(GetOrder()));
    setting().SetFilter(ChoicesT::FeatureFilterT(GetFilter()));
    FilterPageC::UpdateData();
}

}  // namespace FWK
