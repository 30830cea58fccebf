/*
 * Keeps the display settings of the map in one shared object, saves them to the configuration set
 * and builds the dialogs in which the user edits them. The getters and setters bound to the page
 * controls work on the shared MapConfigC itself, not on a copy in the dialog's model. Storing goes
 * through MVConfigModelC, which writes the whole record and falls back to the stored one if that
 * fails. Load and Store pass through the same sequence of values, so they have to be changed
 * together. A change of the configuration set reaches the object through its observer and makes it
 * load again.
 */
#include "Map/FWK_MapViewConfig.h"

#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_Sensor.h"
#include "Framework/FWK_SystemState.h"
#include "Settings/FWK_SettingsPage.h"

#include "CCF_Configurator.h"
#include "CPI_Archive.h"
#include "CPI_Properties.h"
#include "GUI_Icon.h"
#include "RSC_BitmapManager.h"
#include "Tokens/Map.h"

namespace FWK {

namespace {

// Store gives this number to the record. Load takes every version from 1 on and reads the same
// sequence for each, so an inserted value would shift all that follow it.
constexpr unsigned long VERSION = 4;
// Points and features have four text items each, numbered 0 to 3. The count is part of the record
// layout: Load and Store both loop over it twice.
constexpr int TEXT_ITEMS = 4;

std::unique_ptr<MapConfigC> s_upInstance;

}  // namespace

// The first call creates the object, loads it and only then attaches it to the configuration
// subject. The object stays owned by s_upInstance, so callers must not delete the pointer.
MapConfigC* MapConfigC::Instance()
{
    if (!s_upInstance) {
        s_upInstance = std::make_unique<MapConfigC>();
        s_upInstance->Load();
        s_upInstance->m_oObserver.Attach(GetConfigSubject());
    }
    return s_upInstance.get();
}

// Pointers and references taken from Instance() before this call dangle afterwards. The next
// Instance() builds a new object and reads the record again.
void MapConfigC::Cleanup() { s_upInstance.reset(); }

// Reloads when the map record itself was changed or when another configuration set became active.
// Values that were changed in memory but not stored are lost in both cases.
void MapConfigC::OnConfigSetChanged(unsigned short record, unsigned long item)
{
    if (record == SET_MAP_VIEW || item == CCF::NEW_CONFIG_SET)
        Load();
}

// Begins with the defaults, so a missing record or one with version 0 leaves a complete set of
// values. The result is true in these cases too and does not tell whether a record was found.
bool MapConfigC::Load()
{
    SetDefault();
    CPI::ConfigSetArchiveC record(0, SET_MAP_VIEW);
    unsigned long version = 0;
    if (record.Load() && record.GetVersionNumber(version) && version >= 1) {
        // Point texts come first, then feature texts, as in Store. The casts give both members the
        // common base type that the list needs.
        for (MapTextsC* texts : {static_cast<MapTextsC*>(&m_oValues.pointTexts),
                                 static_cast<MapTextsC*>(&m_oValues.featureTexts)}) {
            for (int item = 0; item < TEXT_ITEMS; ++item) {
                bool visible = texts->GetTextItemVisibility(item);
                record >> visible;
                texts->SetTextItemVisibility(item, visible);
            }
        }
        for (bool& layer : m_oValues.layers)
            record >> layer;
        // The record still has a place for the status icons. The value is read and dropped,
        // because otherwise touchIcons would receive it and each later value would be off by one.
        bool statusIcons = false;
        record >> m_oValues.path >> statusIcons >> m_oValues.touchIcons;
        record.Read(m_oValues.datumView, DV_WGS84).Read(m_oValues.pointInfo, SPI_All) >> m_oValues.rotated;
        record.Read(m_oValues.positionInfo, CPI_Quality).Read(m_oValues.centreTo, CT_Station);
    }
    // This comes after reading so that it overrides the record: with the reduced property, the
    // point id is the only text that can stay on. Since the values themselves are changed, a later
    // Store writes them in this form.
    if (CPI::HasProperty(CPI::PROP_REDUCED_GNSS)) {
        for (int item = 0; item < TEXT_ITEMS; ++item) {
            m_oValues.featureTexts.SetTextItemVisibility(item, false);
            if (item != MVSurveyPointConfigC::ShowId)
                m_oValues.pointTexts.SetTextItemVisibility(item, false);
        }
    }
    return true;
}

// Writes the values in the order in which Load reads them: four point texts, four feature texts,
// the layers, then the single settings. Returns false if either the version or the record cannot
// be written.
bool MapConfigC::Store() const
{
    CPI::ConfigSetArchiveC record(0, SET_MAP_VIEW);
    if (!record.SetVersionNumber(VERSION))
        return false;
    for (int item = 0; item < TEXT_ITEMS; ++item)
        record << m_oValues.pointTexts.GetTextItemVisibility(item);
    for (int item = 0; item < TEXT_ITEMS; ++item)
        record << m_oValues.featureTexts.GetTextItemVisibility(item);
    for (const bool layer : m_oValues.layers)
        record << layer;
    // Fills the place of the status icons, which Load skips over. Leaving it out would move
    // touchIcons and everything after it.
    constexpr bool STATUS_ICONS = false;
    record << m_oValues.path << STATUS_ICONS << m_oValues.touchIcons << m_oValues.datumView
           << m_oValues.pointInfo << m_oValues.rotated << m_oValues.positionInfo << m_oValues.centreTo;
    return record.Store();
}

// A layer number outside LAYER_Points to LAYER_Areas counts as visible. The range tests come
// first, so such a number never reaches the array.
bool MapConfigC::GetLayerVisibility(int layer) const
{
    return layer < LAYER_Points || layer > LAYER_Areas || m_oValues.layers[size_t(layer)];
}

// An unknown layer number changes nothing and gives false; otherwise the result is that of Set.
bool MapConfigC::SetLayerVisibility(int layer, bool visible)
{
    return layer >= LAYER_Points && layer <= LAYER_Areas && Set(m_oValues.layers[size_t(layer)], visible);
}

// Status icons are reported as hidden, and an item not named here as visible.
bool MapConfigC::GetConfigItemVisibility(int item) const
{
    return item == CI_Path         ? m_oValues.path
           : item == CI_TouchIcons ? m_oValues.touchIcons
                                   : item != CI_StatusIcons;
}

// Only the path and the touch icons can be changed. For another item, CI_StatusIcons included,
// nothing is stored and the result is false.
bool MapConfigC::SetConfigItemVisibility(int item, bool visible)
{
    return item == CI_Path ? Set(m_oValues.path, visible)
                           : item == CI_TouchIcons && Set(m_oValues.touchIcons, visible);
}

// If storing fails, the shared object is loaded again, so the map does not go on with settings
// that are not in the record.
bool MVConfigModelC::StoreConfigData()
{
    const bool stored = MapConfigC::Instance()->Store();
    if (!stored)
        MapConfigC::Instance()->Load();
    return stored;
}

namespace {

// The same two answers exist in both orders, and AddText picks between them by item. The ids 1 and
// 0 become the bool that the setters receive.
constexpr ChoiceT YES_NO[] = {{YES_CHOICE_TOK, 1}, {NO_CHOICE_TOK, 0}};
constexpr ChoiceT NO_YES[] = {{NO_CHOICE_TOK, 0}, {YES_CHOICE_TOK, 1}};
constexpr ChoiceT POINT_INFO[] = {{POINT_INFO_LIMITED_TOK, MapConfigC::SPI_Limited},
                                  {POINT_INFO_ALL_TOK, MapConfigC::SPI_All}};
constexpr ChoiceT DATUM_VIEWS[] = {{LOCAL_GRID_TOK, MapConfigC::DV_LocalGrid},
                                   {WGS84_TOK, MapConfigC::DV_WGS84}};
constexpr ChoiceT ON_OFF[] = {{CHOICE_ON_TOK, 1}, {CHOICE_OFF_TOK, 0}};
// The plain numbers 4 to 7 have to follow on from CPI_Attribute1, because the position line on the
// map computes the attribute's index as the mode minus CPI_Attribute1.
constexpr ChoiceT POSITION_INFO[] = {{NONE_TOK, MapConfigC::CPI_None},
                                     {POINT_ID_TOK, MapConfigC::CPI_PointId},
                                     {POINT_CODE_LINE_TOK, MapConfigC::CPI_Code},
                                     {ATTRIBUTE_1_LINE_TOK, MapConfigC::CPI_Attribute1},
                                     {ATTRIBUTE_2_LINE_TOK, 4},
                                     {ATTRIBUTE_3_LINE_TOK, 5},
                                     {ATTRIBUTE_4_LINE_TOK, 6},
                                     {ATTRIBUTE_5_LINE_TOK, 7},
                                     {QUALITY_LINE_TOK, MapConfigC::CPI_Quality}};
constexpr ChoiceT CENTRES[] = {{V_CENTER_TO_ROVER_TOK, MapConfigC::CT_Rover},
                               {V_CENTER_TO_STATION_TOK, MapConfigC::CT_Station}};

// Asks for the instance at each use, so the lambdas of the pages hold no pointer that Cleanup
// could leave dangling.
MapConfigC& Config() { return *MapConfigC::Instance(); }

/** A page on which the user chooses the texts of a layer only while the layer itself is shown. */
class MapPageC : public OBS::CommandC, public SettingsPageC<MVConfigModelC> {
public:
    using SettingsPageC::SettingsPageC;

    // Follow reads the selected ids from the controls, so it runs after the base class has
    // refreshed them. It ignores its two arguments, hence the zeros.
    void RefreshControls() override
    {
        SettingsPageC::RefreshControls();
        Follow(0, 0);
    }

protected:
    // Opens a new group, to which the following AddText calls add their controls. The control's
    // subject is attached to Follow, so a change of the layer choice updates its texts at once.
    GUI::ComboLineCtrlC* AddLayer(unsigned short label, int layer)
    {
        m_vGroups.push_back({AddChoice(
                                 label, YES_NO, [layer](auto&) { return Config().GetLayerVisibility(layer); },
                                 [layer](auto&, bool on) { Config().SetLayerVisibility(layer, on); }),
                             {}});
        m_oObservers.Attach(m_vGroups.back().layer->GetSubject(), this, &MapPageC::Follow);
        return m_vGroups.back().layer;
    }

    /** Adds the choice of a text for the layer that was added last. */
    void AddText(unsigned short label, int item, MapTextsC& (*texts)())
    {
        // Needs an earlier AddLayer, since back() of an empty list is undefined. The lambdas copy
        // the function pointer and call it at each access, which finds the current configuration
        // object.
        m_vGroups.back().texts.push_back(AddChoice(
            label, item == 0 || item == MVLinesAreasConfigC::ShowAreaId ? ChoicesT(YES_NO) : ChoicesT(NO_YES),
            [=](auto&) { return texts().GetTextItemVisibility(item); },
            [=](auto&, bool on) { texts().SetTextItemVisibility(item, on); }));
    }

private:
    struct GroupT {
        GUI::ComboLineCtrlC* layer;
        std::vector<GUI::ComboLineCtrlC*> texts;
    };

    // Id 0 is the No choice of the layer: its texts are then disabled, while their settings keep
    // their values and are editable again once the layer is shown. A group without texts is simply
    // passed over.
    void Follow(unsigned short, unsigned long)
    {
        for (const GroupT& group : m_vGroups) {
            const bool shown = group.layer->GetComboBoxInputCtrl()->GetSelectedId() != 0;
            for (GUI::ComboLineCtrlC* text : group.texts)
                text->SetCtrlState(shown ? GUI::BaseCtrlC::CS_ReadWrite : GUI::BaseCtrlC::CS_Disabled);
        }
    }

    std::vector<GroupT> m_vGroups;
    OBS::ObserverListC m_oObservers;
};

class MVConfigSurveyPointDialogC : public MapPageC {
public:
    explicit MVConfigSurveyPointDialogC(MVConfigModelC* model) : MapPageC(model)
    {
        // Captures nothing, so it converts to the plain function pointer that AddText expects.
        constexpr auto texts = []() -> MapTextsC& { return Config().GetSurveyPointConfig(); };
        SetHelpTok(MAP_POINTS_HELP_TOK);
        AddLayer(SHOW_POINTS_TOK, MapConfigC::LAYER_Points);
        InsertEmptyLineHalf();
        AddText(SHOW_POINT_ID_TOK, MVSurveyPointConfigC::ShowId, texts);
        // With the reduced property, only the id is offered, which matches Load, where the other
        // three texts are switched off.
        if (!CPI::HasProperty(CPI::PROP_REDUCED_GNSS)) {
            AddText(SHOW_POINT_CODE_TOK, MVSurveyPointConfigC::ShowCode, texts);
            AddText(SHOW_POINT_HEIGHT_TOK, MVSurveyPointConfigC::ShowHeight, texts);
            AddText(SHOW_POINT_QUALITY_TOK, MVSurveyPointConfigC::ShowCQ, texts);
        }
    }
};

class MVConfigLinesAreasDialogC : public MapPageC {
public:
    explicit MVConfigLinesAreasDialogC(MVConfigModelC* model) : MapPageC(model)
    {
        constexpr auto texts = []() -> MapTextsC& { return Config().GetLinesAreasConfig(); };
        const bool withTexts = !CPI::HasProperty(CPI::PROP_REDUCED_GNSS);
        SetHelpTok(MAP_LINES_HELP_TOK);
        // The order of calls matters: the line texts must be added before the areas layer, or they
        // would be enabled and disabled with the areas.
        AddLayer(SHOW_LINES_TOK, MapConfigC::LAYER_Lines);
        if (withTexts) {
            AddText(SHOW_LINE_ID_TOK, MVLinesAreasConfigC::ShowLineId, texts);
            AddText(SHOW_LINE_CODE_TOK, MVLinesAreasConfigC::ShowLineCode, texts);
        }
        InsertEmptyLineHalf();
        AddLayer(SHOW_AREAS_TOK, MapConfigC::LAYER_Areas);
        if (withTexts) {
            AddText(SHOW_AREA_ID_TOK, MVLinesAreasConfigC::ShowAreaId, texts);
            AddText(SHOW_AREA_CODE_TOK, MVLinesAreasConfigC::ShowAreaCode, texts);
        }
    }
};

class MVConfigDisplayDialogC : public OBS::CommandC, public SettingsPageC<MVConfigModelC> {
public:
    explicit MVConfigDisplayDialogC(MVConfigModelC* model);

    // Sets the visibility of the rotation line for the values just refreshed; without this it
    // would wait for the first change of the datum view.
    void RefreshControls() override
    {
        SettingsPageC::RefreshControls();
        OnDatumView(0, 0);
    }

private:
    // Get and Set are member function pointers given at compile time, so the lambdas need no
    // capture. The type of the value follows from what the getter returns.
    template <auto Get, auto Set>
    GUI::ComboLineCtrlC* AddSetting(unsigned short label, ChoicesT choices)
    {
        using ValueT = decltype((Config().*Get)());
        return AddChoice(
            label, choices, [](auto&) { return (Config().*Get)(); },
            [](auto&, ValueT value) { (Config().*Set)(value); });
    }
    GUI::ComboLineCtrlC* AddItem(unsigned short label, ChoicesT choices, int item)
    {
        return AddChoice(
            label, choices, [item](auto&) { return Config().GetConfigItemVisibility(item); },
            [item](auto&, bool on) { Config().SetConfigItemVisibility(item, on); });
    }
    /** Only a map in the local grid can be turned. */
    void OnDatumView(unsigned short, unsigned long)
    {
        // Hides the line only. The rotation setting keeps its value while another datum view is
        // selected.
        m_poRotate->SetInvisible(m_poDatumView->GetComboBoxInputCtrl()->GetSelectedId() !=
                                 MapConfigC::DV_LocalGrid);
    }

    // OnDatumView dereferences this pointer and m_poRotate, so the constructor has to fill both
    // before a notification or RefreshControls arrives.
    GUI::ComboLineCtrlC* m_poDatumView;
    GUI::ComboLineCtrlC* m_poRotate;
    OBS::ObserverC m_oObserver{this, &MVConfigDisplayDialogC::OnDatumView};
};

MVConfigDisplayDialogC::MVConfigDisplayDialogC(MVConfigModelC* model) : SettingsPageC(model)
{
    SetHelpTok(MAP_DISPLAY_HELP_TOK);
    AddSetting<&MapConfigC::GetShowPtInfo, &MapConfigC::SetShowPtInfo>(POINT_INFO_TOK, POINT_INFO);
    // Without coordinate systems, first(1) cuts the two views down to the first entry, the local
    // grid. DATUM_VIEWS must therefore keep that entry in front.
    const ChoicesT views = DATUM_VIEWS;
    m_poDatumView = AddSetting<&MapConfigC::GetDatumView, &MapConfigC::SetDatumView>(
        DATUM_VIEW_TOK, CPI::HasProperty(CPI::PROP_NO_COORDINATE_SYSTEMS) ? views.first(1) : views);
    m_oObserver.Attach(m_poDatumView->GetSubject());
    m_poRotate = AddSetting<&MapConfigC::IsMapRotated180Deg, &MapConfigC::SetRotateMap180Deg>(
        P_ROTATE_BY_180_DEG_TOK, YES_NO);
    AddItem(TOUCH_ICONS_TOK, ON_OFF, MapConfigC::CI_TouchIcons);
    AddSetting<&MapConfigC::GetCurrPosInfo, &MapConfigC::SetCurrPosInfo>(P_CURR_POS_INFO_TOK, POSITION_INFO);
    InsertEmptyLineHalf();
    // A line with a text but no choices, bound to no setting: it serves as the heading of the
    // items below it.
    auto* const heading = new GUI::ComboLineCtrlC;
    heading->GetTextCtrl()->SetTextTok(I_MV_SURVEY_MODE_TOK);
    AddCtrl(heading);
    AddItem(SHOW_PATH_TOK, YES_NO, MapConfigC::CI_Path);
    if (!IsGnss())
        AddSetting<&MapConfigC::GetCenterTo, &MapConfigC::SetCenterTo>(P_CENTER_TO_TOK, CENTRES);
}

class MVConfigSymbolsDialogC : public GUI::GeneralDialogC {
public:
    MVConfigSymbolsDialogC();
    void OnF1Pressed() override { Close(EC_KEY_CONT); }
};

// Builds a legend with one row per symbol, each an icon and its text. Row n, counted from 0,
// stands at TOP + 18 * n, so the ninth and last is at TOP + 144.
MVConfigSymbolsDialogC::MVConfigSymbolsDialogC()
{
    using BitmapT = RSC::BitmapManagerC;
    constexpr std::pair<unsigned short, int> ROWS[] = {{P_MV_CONTROL3D_SYMBOL_TOK, BitmapT::P_CTRL_3D},
                                                       {P_MV_CONTROL2D_SYMBOL_TOK, BitmapT::P_CTRL_2D},
                                                       {P_MV_ADJUSTED_SYMBOL_TOK, BitmapT::P_ADJ},
                                                       {P_MV_REFERENCE_SYMBOL_TOK, BitmapT::P_REF},
                                                       {P_MV_AVERAGE_SYMBOL_TOK, BitmapT::P_AVG},
                                                       {P_MV_MEASURED_SYMBOL_TOK, BitmapT::P_MEAS},
                                                       {P_MV_SPP_SYMBOL_TOK, BitmapT::P_SPP},
                                                       {P_MV_NAVIGATE_SYMBOL_TOK, BitmapT::P_NAV},
                                                       {P_MV_ESTIMATED_SYMBOL_TOK, BitmapT::P_ESTIMATED}};
    constexpr short TOP = GUI::TABS_TOP + 6;
    constexpr short PITCH = 18;
    SetCaptionTok(CONFIG_CAPTION_TOK);
    SetTitleTok(MAP_SYMBOLS_TOK);
    SetHelpTok(MAP_SYMBOLS_HELP_TOK);
    SetFunctionKey(KEY_F1, CONT_TOK);
    HideFunctionKey(KEY_F3);
    short y = TOP;
    for (const auto& [text, bitmap] : ROWS) {
        constexpr short ICON_X = 12;
        constexpr short TEXT_X = 30;
        auto* const icon = new GUI::IconC(ICON_X, short(y + 3), bitmap);
        // Keeps the focus off the icons, which are there only to be looked at.
        icon->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
        AddControl(icon);
        AddControl(new GUI::TextCtrlC(TEXT_X, y, GUI::SCREEN_WIDTH - TEXT_X, text));
        y = short(y + PITCH);
    }
}

constexpr long PAGES_DIALOG = 1;
constexpr long SYMBOLS_DIALOG = 11;

}  // namespace

// All three pages receive the same model. The tabs appear in the order of the AddPage calls.
MVConfigControllerC::MVConfigControllerC()
{
    auto* const pages = new GUI::TabbedDialogC;
    pages->SetCaptionTok(CONFIG_CAPTION_TOK);
    pages->SetTitleTok(MAP_SETTINGS_TOK);
    pages->AddPage(new MVConfigSurveyPointDialogC(&model()), POINTS_TAB_TOK);
    pages->AddPage(new MVConfigLinesAreasDialogC(&model()), LINES_AREAS_TAB_TOK);
    pages->AddPage(new MVConfigDisplayDialogC(&model()), MAP_DISPLAY_TAB_TOK);
    AddDialog(PAGES_DIALOG, pages, true);
    SetFunctionKey(KEY_F3, SYMBOLS_KEY_TOK);
}

// Opens the legend only from the settings pages, so pressing the key again while the legend is
// active does not add a second one.
void MVConfigControllerC::OnF3Pressed()
{
    if (GetActiveDialog() == GetDialog(PAGES_DIALOG))
        AddDialog(SYMBOLS_DIALOG, new MVConfigSymbolsDialogC, true);
}

}  // namespace FWK
