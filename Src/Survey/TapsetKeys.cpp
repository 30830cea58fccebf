/*
 * Lays out the keys of a code block, marks the one with the code of the next point, and moves the
 * focus after a stored point. FindCurrent runs when the code observer fires and notes an id, which
 * writeTo reads. MoveFocus keeps its last key and its turn from call to call.
 */
#include "TapsetKeys.h"

namespace FWK {

namespace {

constexpr short KEYS_IN_ROW = 3;
constexpr short KEY_WIDTH = 95;
constexpr short FIRST_X = 7;
/** With nine keys and their values there is still room for the line below them and for a message; only the
 * tall line of the 3D quality has to wait until the message has gone. */
constexpr short FIRST_Y = 3;
constexpr short GAP_X = 8;
constexpr short GAP_Y = 5;

constexpr wchar_t GIVES_ITS_CODE[] = L"✓ ";

}  // namespace

TapsetsCodeBlockCtrlC::TapsetsCodeBlockCtrlC(const TapsetsConfigModelC& settings, SurveyModelC* survey,
                                             GUI::DialogC* page)
    : GroupCtrlC(0, 0, 318, 114), m_eMethod(settings.GetFocusMethod()),
      m_eDirection(settings.GetFocusDirection())
{
    short x = FIRST_X;
    short y = FIRST_Y;
    for (short i = 0; i < settings.GetNumberOfElements(); ++i) {
        auto* key = new EditButtonCodesCtrlC(x, y, KEY_WIDTH, TapsetsConfigModelC::IsStringAttribEnabled(),
                                             survey, page);
        key->SetId(FIRST_KEY + i);
        m_vpoKeys.push_back(key);
        AddControl(key);
        // The second key stands at x = 7 + 95 + 8 = 110. Behind the third, i = 2, x goes back to 7
        // and y down by one key and the gap.
        const bool isRowFull = i % KEYS_IN_ROW == KEYS_IN_ROW - 1;
        x = static_cast<short>(isRowFull ? FIRST_X : x + KEY_WIDTH + GAP_X);
        y = static_cast<short>(isRowFull ? y + key->GetSize().height + GAP_Y : y);
    }
    FitHeight();
    m_oCodeObserver.Attach(&survey->GetEnteredCode());
}

void TapsetsCodeBlockCtrlC::FindCurrent()
{
    const auto current = std::ranges::find_if(m_vpoKeys, [](const auto* key) {
        return !key->GetElement().GetCodeName().IsEmpty() && key->HasCodeOfSurvey();
    });
    m_lCurrent = current == m_vpoKeys.end() ? 0 : (*current)->GetId();
}

void TapsetsCodeBlockCtrlC::writeTo(GUI::ScreenT& screen)
{
    GroupCtrlC::writeTo(screen);
    if (std::ranges::any_of(m_vpoKeys, [](const auto* key) { return key->HasFocus(); }))
        return;
    for (GUI::ScreenT::ItemT& item : screen.items)
        if (item.id == m_lCurrent)
            item.text = GIVES_ITS_CODE + item.text;
}

int TapsetsCodeBlockCtrlC::nextBackAndForth(int key, int step)
{
    // Three keys forward take the focus through 0, 1, 2, 2, 1, 0, 0, 1: at an end the turn flips
    // and the same key answers.
    const int next = key + step * m_iTurn;
    if (next >= 0 && next < static_cast<int>(m_vpoKeys.size()))
        return next;
    m_iTurn = -m_iTurn;
    return key;
}

void TapsetsCodeBlockCtrlC::MoveFocus()
{
    const auto focused = std::ranges::find_if(m_vpoKeys, [](const auto* key) { return key->HasFocus(); });
    if (focused == m_vpoKeys.end())
        return;
    const int count = static_cast<int>(m_vpoKeys.size());
    const int key = static_cast<int>(focused - m_vpoKeys.begin());
    const int step = m_eDirection == TapsetsConfigModelC::FD_Backward ? -1 : 1;
    // The focus was moved by other means, so the way back is forgotten.
    if (key != m_iLastKey)
        m_iTurn = 1;
    int next = key;
    // Adding count keeps the sum from being negative: backward from key 0 of 9 gives (0 - 1 + 9) %
    // 9 = 8.
    if (m_eMethod == TapsetsConfigModelC::FM_BackAndForth)
        next = nextBackAndForth(key, step);
    else if (m_eMethod == TapsetsConfigModelC::FM_Around)
        next = (key + step + count) % count;
    m_iLastKey = next;
    // A key that keeps the focus gets no SetFocus, so its code is applied here.
    if (next == key)
        m_vpoKeys[static_cast<size_t>(key)]->ApplyCodeToSurvey();
    else
        m_vpoKeys[static_cast<size_t>(next)]->SetFocus();
}

}  // namespace FWK
