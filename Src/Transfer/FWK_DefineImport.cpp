/*
 * Shows the pages on which the user says how an import reads its file: fields of a text, words of
 * an RSF file, or the meaning of heights and eastings. Each page copies the model into its
 * controls in RefreshControls and back in UpdateData. The controller for the file definition gives
 * its page a draft of the model and copies the draft back on F1, while the page for heights works
 * on the model itself. The text page also runs this round trip on each change of the delimiter or
 * a position, as one choice limits the others.
 */
#include "Transfer/FWK_DefineImport.h"

#include "Framework/FWK_Messages.h"
#include "Settings/FWK_NewComboLine.h"

#include "Tokens/Transfer.h"

#include <algorithm>

namespace FWK {

namespace {

using ModelT = ImportToJobModelC;

constexpr long DLG_DEFINITION = 0;
constexpr short FIELDS = 10;

constexpr char DELIMITER[] = "Delimiter";
constexpr char LINES[] = "Lines";
constexpr char MULTI_SPACE[] = "MultiSpace";
constexpr char EXAMPLE[] = "Example";

struct PositionT {
    unsigned short label;
    const char* name;
    unsigned char (ModelT::*get)() const;
    void (ModelT::*set)(const unsigned char&);
};
// The order has meaning: FillPositions goes through it from the top, so an earlier field keeps its
// number when two want the same one. The point id must stay first, since index 0 is the one that
// gets no empty choice.
constexpr PositionT POSITIONS[] = {
    {POINT_ID_FIELD_TOK, "Point", &ModelT::GetPtIdPos, &ModelT::SetPtIdPos},
    {EASTING_FIELD_TOK, "Easting", &ModelT::GetEastingPos, &ModelT::SetEastingPos},
    {NORTHING_FIELD_TOK, "Northing", &ModelT::GetNorthingPos, &ModelT::SetNorthingPos},
    {HEIGHT_FIELD_TOK, "Height", &ModelT::GetHeightPos, &ModelT::SetHeightPos},
    {CODE_FIELD_TOK, "Code", &ModelT::GetCodePos, &ModelT::SetCodePos}};

GUI::ComboLineCtrlC* NewChoice(unsigned short label, std::initializer_list<unsigned short> entries)
{
    auto* line = NewComboLine(GUI::IC_ComboBox, label);
    // No ids are given here, yet the pages compare the selected id with 0 or 1, for instance 1 for
    // yes. So the order of the entries must not change.
    for (const unsigned short entry : entries)
        line->GetComboBoxInputCtrl()->AddItemTok(entry, 0);
    return line;
}

/** The last field that belongs to a point. */
unsigned char LastPosition(const ModelT& model)
{
    // A field that is not in the file has position 0 and so does not count. Positions 1, 2, 3, 0
    // and 5 give 5.
    unsigned char last = 0;
    for (const PositionT& position : POSITIONS)
        last = std::max(last, (model.*position.get)());
    return last;
}

}  // namespace

// Text with separators

DefineAsciiImportDlgC::DefineAsciiImportDlgC(ImportToJobModelC* model)
    : m_poModel(model), m_oObserver(this, &DefineAsciiImportDlgC::OnComboBoxChanged)
{
    SetCaptionTok(IMPORT_CAPTION_TOK);
    SetTitleTok(DEFINE_TEXT_IMPORT_TOK);
    SetHelpTok(IMPORT_FIELDS_HELP_TOK);

    auto* delimiter =
        NewChoice(DELIMITER_TOK, {COMMA_TOK, SPACE_TOK, TABULATOR_TOK, SEMICOLON_TOK, LINE_FEED_TOK});
    m_poDelimiter = delimiter->GetComboBoxInputCtrl();
    m_oObserver.Attach(delimiter->GetSubject());
    AddCtrlToPool(delimiter, DELIMITER);
    for (size_t i = 0; i < std::size(POSITIONS); ++i) {
        auto* position = NewChoice(POSITIONS[i].label, {});
        m_apoPositions[i] = position->GetComboBoxInputCtrl();
        m_oObserver.Attach(position->GetSubject());
        AddCtrlToPool(position, POSITIONS[i].name);
    }
    auto* lines = NewChoice(LINES_PER_POINT_TOK, {});
    m_poLines = lines->GetComboBoxInputCtrl();
    for (short number = 1; number <= FIELDS; ++number)
        m_poLines->AddItemStr(StringC().Format("%d", number), number);
    AddCtrlToPool(lines, LINES);
    auto* multiSpace = NewChoice(MULTIPLE_SPACES_TOK, {NO_CHOICE_TOK, YES_CHOICE_TOK});
    m_poMultiSpace = multiSpace->GetComboBoxInputCtrl();
    AddCtrlToPool(multiSpace, MULTI_SPACE);
    auto* example = NewShownText(EXAMPLE_TOK);
    m_poExample = example->GetStringInputCtrl();
    AddCtrlToPool(example, EXAMPLE);

    // Tabulator and semicolon get no layout of their own; RefreshControls falls back to the one of
    // the comma for them.
    for (const short delimiterId : {ModelT::DEL_COMMA, ModelT::DEL_SPACE, ModelT::DEL_LINE_FEED}) {
        GUI::DlgLayoutDefC layout(delimiterId);
        layout.AddCtrl(DELIMITER);
        for (const PositionT& position : POSITIONS)
            layout.AddCtrl(position.name);
        if (delimiterId == ModelT::DEL_SPACE)
            layout.AddCtrl(MULTI_SPACE);
        if (delimiterId == ModelT::DEL_LINE_FEED)
            layout.AddCtrl(LINES);
        layout.AddCtrl(EXAMPLE);
        AddLayout(layout);
    }
}

void DefineAsciiImportDlgC::FillPositions()
{
    // Numbers chosen by the boxes above; the later boxes do not offer them. With the point in
    // field 1 and both easting and northing in field 2, northing finds no 2 in its list, falls
    // back to its first entry, which is no field, and the model gets 0 for it.
    std::vector<short> taken;
    for (size_t i = 0; i < std::size(POSITIONS); ++i) {
        GUI::ComboBoxCtrlC& box = *m_apoPositions[i];
        box.SetEmpty();
        const bool isPointId = i == 0;
        if (!isPointId)
            box.AddItemTok(NO_FIELD_TOK, 0, 0);
        for (short field = 1; field <= FIELDS; ++field)
            if (std::find(taken.begin(), taken.end(), field) == taken.end())
                box.AddItemStr(StringC().Format("%d", field), field);
        const auto& row = POSITIONS[i];
        // The first entry is no field, except for the point id, which gets field 1. The model is
        // corrected at once, so that the example made from it later agrees with the boxes.
        if (!box.SetSelectedId((m_poModel->*row.get)()))
            box.SetSelectedIndex(0);
        (m_poModel->*row.set)(static_cast<unsigned char>(box.GetSelectedId()));
        // A 0 may be stored here, too. It takes nothing away, as the fields offered begin with 1.
        taken.push_back(box.GetSelectedId());
    }
}

void DefineAsciiImportDlgC::RefreshControls()
{
    m_poDelimiter->SetSelectedId(m_poModel->GetDelimiter());
    // Has to come before the example is made, because it can change positions in the model.
    FillPositions();
    m_poLines->SetSelectedId(m_poModel->GetLineNrPerPt());
    m_poMultiSpace->SetSelectedId(m_poModel->GetMultiSpace());
    m_poExample->SetString(m_poModel->GenerateExampleStr());
    if (!ActivateLayout(m_poModel->GetDelimiter()))
        ActivateLayout(ModelT::DEL_COMMA);
    AssemblyDialogC::RefreshControls();
}

void DefineAsciiImportDlgC::UpdateData()
{
    m_poModel->SetDelimiter(static_cast<unsigned char>(m_poDelimiter->GetSelectedId()));
    for (size_t i = 0; i < std::size(POSITIONS); ++i) {
        const auto& row = POSITIONS[i];
        (m_poModel->*row.set)(static_cast<unsigned char>(m_apoPositions[i]->GetSelectedId()));
    }
    m_poModel->SetLineNrPerPt(static_cast<unsigned char>(m_poLines->GetSelectedId()));
    m_poModel->SetMultiSpace(m_poMultiSpace->GetSelectedId() == 1);
}

void DefineAsciiImportDlgC::OnComboBoxChanged(unsigned short code, unsigned long)
{
    if (code != GUI::BaseCtrlC::NTF_SELECTION_CHANGED)
        return;
    // The model takes the new choice first, since the refresh fills the boxes from it and would
    // otherwise undo what the user chose.
    UpdateData();
    RefreshControls();
}

// Words

DefineRsfImportDlgC::DefineRsfImportDlgC(ImportToJobModelC* model) : m_poModel(model)
{
    SetCaptionTok(IMPORT_CAPTION_TOK);
    SetTitleTok(DEFINE_RSF_IMPORT_TOK);
    SetHelpTok(IMPORT_RSF_HELP_TOK);
    auto* switchWi = NewChoice(SWITCH_WORDS_TOK, {NO_CHOICE_TOK, YES_CHOICE_TOK});
    auto* feet = NewChoice(FEET_TOK, {US_FEET_TOK, INT_FEET_TOK});
    m_poSwitchWi = switchWi->GetComboBoxInputCtrl();
    m_poFeet = feet->GetComboBoxInputCtrl();
    AddCtrl(switchWi);
    AddCtrl(feet);
}

void DefineRsfImportDlgC::RefreshControls()
{
    m_poSwitchWi->SetSelectedId(m_poModel->GetSwitchWi());
    // The US foot is the first entry with id 0, so the flag is turned round: true gives 0, false
    // gives 1.
    m_poFeet->SetSelectedId(!m_poModel->GetIsUsFeet());
    StandardDialogC::RefreshControls();
}

void DefineRsfImportDlgC::UpdateData()
{
    m_poModel->SetSwitchWi(m_poSwitchWi->GetSelectedId() == 1);
    m_poModel->SetIsUsFeet(m_poFeet->GetSelectedId() == 0);
}

// Both

DefineDataImportControllerC::DefineDataImportControllerC(ImportToJobModelC* model)
{
    SetModel(model);
    SetFunctionKey(KEY_F1, CONT_TOK);
    SetFunctionKey(KEY_F5, DEFAULTS_KEY_TOK);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
}

void DefineDataImportControllerC::OnControllerActivated()
{
    // The page changes this copy. Whoever quits leaves the model as it was, since F1 alone copies
    // the draft back.
    m_spDraft = new ModelT(static_cast<ModelT&>(*GetModel()));
    GUI::DialogC* const page = m_spDraft->GetDataFileType() == IDT_RSF
                                   ? static_cast<GUI::DialogC*>(new DefineRsfImportDlgC(m_spDraft.get()))
                                   : new DefineAsciiImportDlgC(m_spDraft.get());
    AddDialog(DLG_DEFINITION, page, true);
    ControllerC::OnControllerActivated();
}

void DefineDataImportControllerC::OnF1Pressed()
{
    GetActiveDialog()->UpdateData();
    const unsigned char last = LastPosition(*m_spDraft);
    // With one value per line, a point needs as many lines as its last field. If the code is in
    // field 5 but a point has 4 lines, the number is raised to 5 and the page stays open, so that
    // the user sees the change before he goes on.
    if (m_spDraft->GetDataFileType() == IDT_ASCII && m_spDraft->GetDelimiter() == ModelT::DEL_LINE_FEED &&
        last > m_spDraft->GetLineNrPerPt()) {
        ShowMessage(MsgDefC(MSG_LINES_PER_POINT));
        m_spDraft->SetLineNrPerPt(last);
        GetActiveDialog()->RefreshControls();
        return;
    }
    static_cast<ModelT&>(*GetModel()) = *m_spDraft;
    Close(EC_KEY_CONT);
}

void DefineDataImportControllerC::OnF5Pressed()
{
    // The defaults go into the draft, so they, too, can be given up by quitting.
    if (m_spDraft->GetDataFileType() == IDT_RSF)
        m_spDraft->SetImportRsfDefault();
    else
        m_spDraft->SetImportAsciiDefault();
    GetActiveDialog()->RefreshControls();
}

// Heights

DefineHeightTypeDlgC::DefineHeightTypeDlgC(ImportToJobModelC* model) : m_poModel(model)
{
    SetCaptionTok(IMPORT_CAPTION_TOK);
    SetTitleTok(DEFINE_HEIGHTS_TOK);
    SetHelpTok(IMPORT_HEIGHTS_HELP_TOK);
    auto* heights = NewChoice(IMPORT_HEIGHTS_AS_TOK, {ORTHOMETRIC_TOK, ELLIPSOIDAL_TOK});
    auto* easting = NewChoice(EASTING_TOK, {EASTING_AS_IN_FILE_TOK, EASTING_NEGATED_TOK});
    m_poHeights = heights->GetComboBoxInputCtrl();
    m_poEasting = easting->GetComboBoxInputCtrl();
    AddCtrl(heights);
    AddCtrl(easting);
    SetFunctionKey(KEY_F1, CONT_TOK);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
    for (const FncKeys key : {KEY_F2, KEY_F3, KEY_SHIFT_F2})
        HideFunctionKey(key);
}

void DefineHeightTypeDlgC::RefreshControls()
{
    m_poHeights->SetSelectedId(m_poModel->GetHeightType());
    m_poEasting->SetSelectedId(m_poModel->GetEastingImport());
    StandardDialogC::RefreshControls();
}

void DefineHeightTypeDlgC::UpdateData()
{
    m_poModel->SetHeightType(static_cast<unsigned char>(m_poHeights->GetSelectedId()));
    m_poModel->SetEastingImport(static_cast<unsigned char>(m_poEasting->GetSelectedId()));
}

void DefineHeightTypeDlgC::OnF1Pressed()
{
    // The page has no draft: until this call the model keeps its old values.
    UpdateData();
    Close(EC_KEY_CONT);
}

}  // namespace FWK
