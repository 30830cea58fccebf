#include "Framework/FWK_ComboLineFactory.h"
#include "Framework/FWK_LineIds.h"
#include "PointEntry/FWK_MeasCtrlBase.h"
#include "Settings/FWK_CodingSettings.h"

#include "CCF_Configurator.h"
#include "CCF_IdTemplates.h"
#include "CMN_Accessor.h"
#include "GUI_ComboLine.h"
#include "GUI_Input.h"
#include "Tokens/common.h"

namespace FWK {

namespace {

constexpr unsigned short ID_LENGTH = 16;
/** Places of the cursor in an input. */
constexpr unsigned short LAST_CHARACTER = ID_LENGTH - 1, BEHIND_TEXT = 255;

/** Whether the user types whole ids. Not so when the id template puts the cursor at a place within the id,
 * where only a part is typed. */
bool AreIdsTypedWhole()
{
    CDT::IDG::IdGeneratorC used;
    std::int32_t handle = CCF_IDG_INVALID_HANDLE;
    CMN::CommonSystemAccessorC::getCommonConfigurator()->getIdGeneratorCollection()->GetCurrent(
        CPI::ID_TEMPLATE_SURVEY_POINTS, used, &handle);
    return used.GetCursorPosition() == 1;
}

/** The id of the next point, line or area. It works with every model that has an id. */
class PointIdCtrlC : public OBS::CommandC, public GUI::ComboLineCtrlC, public GUI::ModelHandlerC {
public:
    explicit PointIdCtrlC(unsigned short lineId);

    bool SetModel(GUI::ModelC* model) override;
    bool handleKey(wchar_t key) override;
    void OnFocusGot() override;

private:
    const PointIdModelC& id() const { return static_cast<const PointIdModelC&>(*GetModel()); }
    void show();
    void OnIdChanged(unsigned short, unsigned long);
    void OnInputChanged(unsigned short code, unsigned long);

    OBS::ObserverC m_oIdObserver;
    OBS::ObserverC m_oInputObserver;
    /** The key before was the ENTER that opened the id. */
    bool m_bOpened = false;
    /** The id typed last, as long as the focus stays on this line. */
    StringC m_sTyped;
};

const TypedComboLineFactoryC<PointIdCtrlC, LINE_POINT_ID, POINT_ID_TOK> s_pointId;
const TypedComboLineFactoryC<PointIdCtrlC, LINE_POINT_ID_AUTO, AUTO_POINT_ID_LINE_TOK> s_autoPointId;

PointIdCtrlC::PointIdCtrlC(unsigned short lineId)
    : ComboLineCtrlC(GUI::IC_String), m_oIdObserver(this, &PointIdCtrlC::OnIdChanged),
      m_oInputObserver(this, &PointIdCtrlC::OnInputChanged)
{
    SetType(lineId);
    GetStringInputCtrl()->SetAllowedCharsDef(GUI::EditCtrlC::AC_Id);
    GetStringInputCtrl()->SetCharsCountMax(ID_LENGTH);
    GetStringInputCtrl()->SetNumericInputMode();
    m_oInputObserver.Attach(GetSubject());
}

bool PointIdCtrlC::SetModel(GUI::ModelC* model)
{
    auto* const id = dynamic_cast<PointIdModelC*>(model);
    if (!id)
        return false;
    ModelHandlerC::SetModel(id);
    m_oIdObserver.Attach(id->GetPointIdSubject());
    show();
    return true;
}

void PointIdCtrlC::show()
{
    const bool individual = id().GetPointIdMode() == CPI::ID_TEMPLATE_INDIVIDUAL;
    GetTextCtrl()->SetTextTok(individual ? id().GetIndivPtIdPrompt() : id().GetRunningPtIdPrompt());
    const bool timeAndDate = id().IsPointIdTimeAndDateView();
    GetStringInputCtrl()->SetString(timeAndDate ? StringC(0, TIME_AND_DATE_ID_TOK) : id().GetPointId());
    SetCtrlState(timeAndDate || id().IsPointIdReadOnly() ? CS_FocusUnable : CS_ReadWrite);
    const unsigned short place = id().GetPtIdCursorPos();
    const bool full = GetStringInputCtrl()->GetString().GetLength() == ID_LENGTH;
    GetStringInputCtrl()->SetCursorPosOnEntering(place ? place - 1 : full ? LAST_CHARACTER : BEHIND_TEXT);
}

bool PointIdCtrlC::handleKey(wchar_t key)
{
    // An id typed right after ENTER replaces the proposed one: put before it, the text would stay in the ids
    // of all points that follow. A user who moves the cursor first changes the proposed id instead. Behind an
    // individual id the text is added (12 becomes 12a), unless quick coding is on, where ENTER has to come
    // before every entry.
    const bool isOpened = std::exchange(m_bOpened, key == GUI::KEYCODE_ENTER && !isEditing());
    const bool isChanged = GUI::IsCharacterKey(key) || key == GUI::KEYCODE_BACKSPACE;
    const bool needsEnter =
        dynamic_cast<const SurveyModelC*>(GetModel()) && CodingSettings().IsQuickCodingOn();
    if (isOpened && isChanged && GetModel() &&
        (id().GetPtIdCursorPos() == 1 || (needsEnter && AreIdsTypedWhole())))
        endEdit(false);
    return ComboLineCtrlC::handleKey(key);
}

void PointIdCtrlC::OnFocusGot()
{
    m_sTyped = {};
    ComboLineCtrlC::OnFocusGot();
}

void PointIdCtrlC::OnIdChanged(unsigned short, unsigned long)
{
    if (!isEditing())
        show();
}

void PointIdCtrlC::OnInputChanged(unsigned short code, unsigned long)
{
    if (code != NTF_EDIT_END || !GetModel())
        return;
    if (GetChangedByUser()) {
        SetChangedByUser(false);
        auto& model = static_cast<PointIdModelC&>(*GetModel());
        const StringC typed = GetStringInputCtrl()->GetString();
        const StringC before = std::exchange(m_sTyped, typed);
        const StringC first = model.GetReplacedId().IsEmpty() ? before : model.GetReplacedId();
        const bool isReplaced = !before.IsEmpty() && before == model.GetPointId() && before != typed;
        if (isReplaced)
            TellReplaced(GetTextCtrl()->GetTextStr() + L" " + typed, before);
        model.SetPointId(typed, true);
        // Whoever has come back to the id that he typed first has corrected it himself.
        if (isReplaced && typed != first)
            model.SetReplacedId(first);
    } else {
        show();
    }
}

}  // namespace

}  // namespace FWK
