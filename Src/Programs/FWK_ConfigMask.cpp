/*
 * Keeps the definition of a measurement page, that is its name, its visibility, the number of
 * fixed lines and the line shown at each place, and turns it into a page or into an entry of a
 * choice line. A definition comes from the archive record found by owner and record number, or
 * else from the factory tables here, picked by platform and product properties. The page loads its
 * mask, builds its lines from the registered factories and lets the mask go. The choice line
 * shares the name of the chosen mask with its model and tells through a subject whether there is a
 * mask to edit.
 */
#include "Programs/FWK_ConfigMask.h"

#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_ComboLineFactory.h"
#include "Framework/FWK_LineIds.h"
#include "Programs/FWK_AppConfig.h"

#include "CPI_Archive.h"
#include "CPI_Properties.h"
#include "Tokens/Programs.h"

namespace FWK {

using CPI::HasProperty;

namespace {

// Each factory table has this many entries, and the records of a platform follow each other in the
// same order, so a mask number serves as index and as record offset.
constexpr long MASKS = 5;
/** So many masks can be chosen for an application: the last one is that of the auto points. */
constexpr int CHOSEN_MASKS = 4;
// Written with each stored mask. A GNSS record of another version is dropped for the factory
// definition when it is loaded.
constexpr unsigned long RECORD_VERSION = 2;
constexpr unsigned short NO_TEXT = 65535;

// A factory definition that lists fewer lines than there are places leaves the remaining places at
// zero.
struct FactoryMaskT {
    unsigned short nameTok;
    bool visible;
    unsigned short fixedLines;
    std::array<unsigned short, ConfigMaskC::LINES> lines;
};
using FactoryMasksT = FactoryMaskT[MASKS];

// Lines from 300 on come with the total-station applications.
constexpr FactoryMasksT TOTAL_STATION = {
    {MASK_SURVEY_TPS_TOK, true, 2, {150, 321, 0, 311, 329, 310, 309, 0, 305, 312, 308}},
    {MASK_OFFSET_TPS_TOK, true, 1, {150, 321, 1, 314, 316, 315, 1, 305, 312, 308}},
    {MASK_CODE_TPS_TOK, true, 1, {150, 321, 1, 147, 127, 128, 0, 100, 101, 156}},
    {MASK_FULL_TPS_TOK, false, 1, {150, 321, 1, 311, 329, 310, 1, 147, 127, 1, 100, 101}},
    {MASK_AUTO_TOK, false, 1, {151, 321, 1, 126, 148, 149, 1, 323, 311, 329}}};

// The entries without lines keep the table at full length, so that it can be indexed by mask
// number like the others.
constexpr FactoryMasksT PLAIN_TOTAL_STATION = {{MASK_SURVEY_TPS_TOK, true, 1, {150, 0, 0, 311, 329}},
                                               {NO_TEXT, false, 1, {}},
                                               {NO_TEXT, false, 1, {}},
                                               {NO_TEXT, false, 1, {}},
                                               {NO_TEXT, false, 1, {}}};

// The order matters: the number of a mask is its position here, and the mask of the auto points
// stands last, at number 4.
constexpr FactoryMasksT GNSS = {{MASK_SURVEY_GNSS_TOK, true, 1, {150, 0, 0, 240, 0, 0, 245, 154}},
                                {MASK_CODE_GNSS_TOK, true, 1, {150, 0, 147, 127, 128, 129, 156, 154}},
                                {MASK_NOTES_GNSS_TOK, true, 1, {150, 0, 100, 101, 102, 103, 0, 154}},
                                {MASK_POINT_GNSS_TOK, false, 1, {150}},
                                {MASK_AUTO_TOK, false, 1, {151, 1, 148, 149, 1, 241, 1, 126, 1, 154}}};

// The auto points stay at number 4 although only the first of the masks before them has lines.
constexpr FactoryMasksT REDUCED_GNSS = {
    {MASK_SURVEY_GNSS_TOK, true, 0, {150, 0, 240, 0, 147, 156, 245, 154, 0, 147, 127, 128, 129, 130}},
    {NO_TEXT, false, 1, {}},
    {NO_TEXT, false, 1, {}},
    {NO_TEXT, false, 1, {}},
    {MASK_AUTO_TOK, false, 1, {151, 0, 241, 0, 148, 0, 126, 154}}};

// A platform other than SP_TPS gets a GNSS table here, so a caller that must refuse unknown
// platforms has to check first, as LoadFactoryDefaults does.
const FactoryMasksT& FactoryMasks(GUI::SensorPlatformT platform)
{
    if (platform == GUI::SP_TPS)
        return HasProperty(CPI::PROP_PLAIN_EDITION) ? PLAIN_TOTAL_STATION : TOTAL_STATION;
    return HasProperty(CPI::PROP_REDUCED_GNSS) ? REDUCED_GNSS : GNSS;
}

// The record of a mask is this number plus the mask number; maskNumber() does the reverse.
unsigned long FirstRecord(GUI::SensorPlatformT platform)
{
    return platform == GUI::SP_TPS ? SET_DISPLAY_MASK_TOTAL_STATION : SET_DISPLAY_MASK_GNSS;
}

bool IsMaskNumber(long number) { return 0 <= number && number < MASKS; }

bool IsGap(unsigned short line) { return line == LINE_EMPTY || line == LINE_HALF_EMPTY; }

// Expects one of the two gap numbers: whatever is not LINE_EMPTY is added as a half line. Callers
// ask IsGap first.
GUI::WindowC* AddGap(GUI::StandardDialogC& dialog, unsigned short line, bool fixed)
{
    if (line == LINE_EMPTY)
        return fixed ? dialog.InsertEmptyLineFix() : dialog.InsertEmptyLine();
    return fixed ? dialog.InsertEmptyLineHalfFix() : dialog.InsertEmptyLineHalf();
}

}  // namespace

// Without load nothing is read: the caller then loads a definition itself or asks for that of the
// factory, as the defaults key of the editing page does.
ConfigMaskC::ConfigMaskC(unsigned long owner, unsigned long record, GUI::SensorPlatformT platform, bool load)
    : m_ulOwner(owner), m_ulRecord(record), m_ePlatform(platform)
{
    if (load)
        LoadConfigMaskDef();
}

// An empty own name means that the mask still bears the factory name, which is then taken from its
// token.
StringC ConfigMaskC::GetMaskName() const
{
    return m_oMask.name.IsEmpty() ? StringC(0, m_oMask.factoryNameTok) : m_oMask.name;
}

// The factory name is stored as an empty one, so that the text keeps coming from the token. The
// comparison uses the full name; only then is it cut to NAME_LENGTH.
void ConfigMaskC::SetMaskName(const StringC& name)
{
    const bool isOfFactory = name == StringC(0, m_oMask.factoryNameTok);
    m_oMask.name = isOfFactory ? StringC() : name.Left(NAME_LENGTH);
}

void ConfigMaskC::NamePage(GUI::DialogC& page) const
{
    page.SetCaptionTok(m_oMask.factoryNameTok);
    page.SetCaptionStr(m_oMask.name);
}

// Owner 0 may only use the records of the masks, numbers 0 to 4. Another owner may keep a mask
// under a record number of its own.
bool ConfigMaskC::isMaskRecord() const { return m_ulOwner != 0 || IsMaskNumber(maskNumber()); }

// The subtraction is signed, so that a record before the first one gives a negative number, which
// IsMaskNumber rejects, and not a huge one.
long ConfigMaskC::maskNumber() const
{
    return static_cast<long>(m_ulRecord) - static_cast<long>(FirstRecord(m_ePlatform));
}

// Reads into a local mask, so that a record that breaks off halfway leaves no mixture behind. When
// the record cannot be used, the factory definition is tried; if there is none either, the result
// is false and the present mask stays.
bool ConfigMaskC::LoadConfigMaskDef(const CCF::ConfigSetProxyPtrT& set)
{
    CPI::ConfigSetArchiveC record(m_ulOwner, m_ulRecord);
    record.SetConfigSetProxy(set);
    if (!isMaskRecord() || !record.Load())
        return LoadFactoryDefaults();
    // Older masks can only be read on total stations.
    unsigned long version = RECORD_VERSION;
    record.GetVersionNumber(version);
    MaskT mask;
    record >> mask.visible >> mask.name >> mask.fixedLines;
    for (auto& line : mask.lines) {
        record >> line;
        // A line that nobody has registered becomes an empty line instead of being removed: the
        // lines behind it keep their places, and the count of fixed lines still fits.
        if (!IsGap(line) && !ComboLineFactoryContainerC::Instance()->GetFactory(line))
            line = LINE_EMPTY;
    }
    if (!record.good() || (m_ePlatform == GUI::SP_GPS && version != RECORD_VERSION))
        return LoadFactoryDefaults();
    // The token is not in the record but follows from the mask number. It must be known before
    // SetMaskName, which compares the name with its text.
    if (IsMaskNumber(maskNumber()))
        mask.factoryNameTok = FactoryMasks(m_ePlatform)[maskNumber()].nameTok;
    m_oMask = mask;
    // Run once more over the name that was read: a stored factory name becomes empty again, and
    // one that is too long is cut.
    SetMaskName(mask.name);
    return true;
}

bool ConfigMaskC::SaveConfigMaskDef(const CCF::ConfigSetProxyPtrT& set) const
{
    if (!isMaskRecord())
        return false;
    CPI::ConfigSetArchiveC record(m_ulOwner, m_ulRecord);
    record.SetConfigSetProxy(set);
    if (!record.SetVersionNumber(RECORD_VERSION))
        return false;
    // LoadConfigMaskDef reads the fields in this same order; a change here needs the same change
    // there and a thought for records already stored.
    record << m_oMask.visible << m_oMask.name << m_oMask.fixedLines;
    for (const auto line : m_oMask.lines)
        record << line;
    return record.Store();
}

// Replaces the whole mask, its own name included. With a number outside 0 to 4 or an unknown
// platform it returns false and changes nothing.
bool ConfigMaskC::LoadFactoryDefaults()
{
    const long number = maskNumber();
    if (!IsMaskNumber(number) || (m_ePlatform != GUI::SP_TPS && m_ePlatform != GUI::SP_GPS))
        return false;
    const FactoryMaskT& mask = FactoryMasks(m_ePlatform)[number];
    m_oMask = {mask.visible, {}, mask.fixedLines, mask.lines, mask.nameTok};
    return true;
}

void ConfigMaskC::BuildDisplay(GUI::StandardDialogC* dialog, GUI::ModelC* surveyModel)
{
    // The search runs from the end, so that gaps behind the last real line are not drawn. If that
    // line stands at place 4, count is 5; a mask of gaps alone gives 0.
    const auto last = std::find_if_not(m_oMask.lines.rbegin(), m_oMask.lines.rend(), IsGap);
    const long count = m_oMask.lines.rend() - last;
    // Null for another kind of page: it gets the same lines, but no point ID line is noted for it.
    auto* const maskDialog = dynamic_cast<DisplayMaskDialogC*>(dialog);
    for (long place = 0; place < count; ++place) {
        const auto id = m_oMask.lines[place];
        // Gaps count as fixed lines too: with two fixed lines, places 0 and 1 stay fixed whatever
        // they hold.
        const bool fixed = place < m_oMask.fixedLines;
        if (IsGap(id)) {
            AddGap(*dialog, id, fixed);
            continue;
        }
        GUI::ComboLineCtrlC* const line = CreateMeasControl(id, surveyModel);
        if (!line)
            continue;
        // The id follows the place and not the number of lines added: the line at place 3 has id
        // 4, even if gaps or lines that could not be made come before it.
        line->SetId(place + 1);
        // Whoever draws nothing does not need this line: while the page is as delivered, it appears with the
        // first code that draws. Users of the second brand have always seen it.
        if (id == LINE_LINEWORK && !HasProperty(CPI::PROP_SECOND_BRAND) &&
            !CPI::ConfigSetArchiveC(m_ulOwner, m_ulRecord).Load())
            line->SetInvisible();
        fixed ? dialog->AddCtrlFix(line) : dialog->AddCtrl(line);
        // Only the first point ID line is noted; a second one in the same mask does not replace
        // it.
        if (maskDialog && !maskDialog->GetPointIdCtrl() && line->GetType() == LINE_POINT_ID)
            maskDialog->SetPointIdCtrl(line);
    }
}

GUI::ComboLineCtrlC* ConfigMaskC::CreateMeasControl(unsigned short line, GUI::ModelC* surveyModel)
{
    return ComboLineFactoryContainerC::Instance()->CreateComboLineCtrl(line, surveyModel);
}

// The page

DisplayMaskDialogC::DisplayMaskDialogC(int maskNumber, unsigned long owner, GUI::ModelC* surveyModel,
                                       GUI::SensorPlatformT platform)
{
    ConfigMaskC mask(owner, DetermineConfigKey(maskNumber, platform), platform, true);
    mask.BuildDisplay(this, surveyModel);
    mask.NamePage(*this);
}

bool DisplayMaskDialogC::IsMaskVisible(int maskNumber, unsigned long owner, GUI::SensorPlatformT platform)
{
    return ConfigMaskC(owner, DetermineConfigKey(maskNumber, platform), platform, true).GetVisibleFlag();
}

StringC DisplayMaskDialogC::GetMaskName(int maskNumber, unsigned long owner, GUI::SensorPlatformT platform)
{
    return ConfigMaskC(owner, DetermineConfigKey(maskNumber, platform), platform, true).GetMaskName();
}

// Searches the masks of owner 0, that of the auto points included. The first match counts; an
// empty or unknown name gives -1.
int DisplayMaskDialogC::GetMaskNumber(const StringC& name, GUI::SensorPlatformT platform)
{
    for (int number = 0; number < MASKS && !name.IsEmpty(); ++number)
        if (GetMaskName(number, 0, platform) == name)
            return number;
    return -1;
}

// Gives 0 when there is no such mask. The platform is checked here because FirstRecord would take
// an unknown one for GNSS. Number 3 on SP_GPS gives SET_DISPLAY_MASK_GNSS + 3.
unsigned long DisplayMaskDialogC::DetermineConfigKey(int maskNumber, GUI::SensorPlatformT platform)
{
    const bool exists = IsMaskNumber(maskNumber) && (platform == GUI::SP_TPS || platform == GUI::SP_GPS);
    return exists ? FirstRecord(platform) + maskNumber : 0;
}

// The line

DisplayMaskCtrlC::DisplayMaskCtrlC(AppConfigModelC* model)
    : ComboLineCtrlC(GUI::IC_ComboBox), m_oLineObserver(this, &DisplayMaskCtrlC::OnSelectionChanged),
      m_oModelObserver(this, &DisplayMaskCtrlC::OnMaskChanged)
{
    // The model comes first, since setting the selection below already writes to it.
    SetModel(model);
    GetTextCtrl()->SetTextTok(DISPLAY_MASK_TOK);
    GUI::ComboBoxCtrlC& box = *GetComboBoxInputCtrl();
    box.AddItemTok(NONE_TOK, 0, 0);
    for (int number = 0; number < CHOSEN_MASKS; ++number) {
        const StringC name = DisplayMaskDialogC::GetMaskName(number, 0);
        // The id is the mask number plus one, as 0 stands for no mask: mask 2 has id 3. A mask
        // left out for its empty name does not shift the others.
        if (!name.IsEmpty())
            box.AddItemStr(name, static_cast<short>(number + 1));
    }
    // Also corrects the model: a name that is no longer in the list is replaced there by an empty
    // one. The observers are attached afterwards, so this first selection does not reach
    // OnSelectionChanged.
    DisplayMaskCtrlC::SetSelectedDisplayMask(model->GetComboBoxDisplayMask());
    m_oLineObserver.Attach(GetSubject());
    m_oModelObserver.Attach(model->GetDisplayMaskCtrlSubject());
}

AppConfigModelC* DisplayMaskCtrlC::model() const { return static_cast<AppConfigModelC*>(GetModel()); }

StringC DisplayMaskCtrlC::GetSelectedDisplayMask() const
{
    const GUI::ComboBoxCtrlC& box = *GetComboBoxInputCtrl();
    return box.GetSelectedId() > 0 ? box.GetSelectedStr() : StringC();
}

// An empty or unknown name selects the entry for no mask. The model gets what is really selected,
// not what was asked for.
void DisplayMaskCtrlC::SetSelectedDisplayMask(const StringC& name)
{
    GUI::ComboBoxCtrlC& box = *GetComboBoxInputCtrl();
    if (name.IsEmpty() || !box.SetSelectedStr(name))
        box.SetSelectedId(0);
    model()->SetComboBoxDisplayMask(GetSelectedDisplayMask());
}

void DisplayMaskCtrlC::tell(bool maskChosen)
{
    const auto code = maskChosen ? AppConfigModelC::NC_ON_EDIT_DSP_MASK_AVAIL
                                 : AppConfigModelC::NC_ON_EDIT_DSP_MASK_NOT_AVAIL;
    model()->GetDisplayMaskCtrlSubject()->Notify(code, static_cast<unsigned long>(GetId()));
}

void DisplayMaskCtrlC::OnFocusGot()
{
    ComboLineCtrlC::OnFocusGot();
    if (!GetSelectedDisplayMask().IsEmpty())
        tell(true);
}

// Without the focus there is nothing to edit from this line, so this is told whether or not a mask
// is chosen.
void DisplayMaskCtrlC::OnFocusLost()
{
    ComboLineCtrlC::OnFocusLost();
    tell(false);
}

void DisplayMaskCtrlC::OnSelectionChanged(unsigned short code, unsigned long)
{
    if (code != NTF_SELECTION_CHANGED)
        return;
    const StringC chosen = GetSelectedDisplayMask();
    // Told only on a change between a mask and none; going from one mask to another tells nothing.
    // The model still holds the former choice here, so it must be updated after this comparison.
    if (chosen.IsEmpty() != model()->GetComboBoxDisplayMask().IsEmpty())
        tell(!chosen.IsEmpty());
    model()->SetComboBoxDisplayMask(chosen);
}

void DisplayMaskCtrlC::OnMaskChanged(unsigned short code, unsigned long)
{
    GUI::ComboBoxCtrlC& box = *GetComboBoxInputCtrl();
    // The new name is read from the model, which must have it before the notification is sent. The
    // codes that tell() sends through the same subject are ignored.
    if (code == AppConfigModelC::NC_ON_MASK_NAME_CHANGED && box.GetSelectedId() > 0)
        box.AddItemStr(model()->GetComboBoxDisplayMask(), box.GetSelectedId());
}

}  // namespace FWK
