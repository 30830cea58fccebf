/*
 * Leads a page from opening to closing and passes its keys and taps to the widgets. Opening a page
 * and finishing a free one are put off through OBS::LaterAt, while modal and owned pages are ended
 * by the stage or their owner. Keys go to the widget in focus first, and those it leaves move the
 * focus, confirm or leave the page. Event handlers may delete the page or a widget, so several
 * methods hold a weak life() and test it before they go on. GeneralDialogC also owns its controls
 * and joins pictures with their labels.
 */
#include "GUI_Dialog.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "../Stage/Stage.h"
#include "GUI_Input.h"
#include "GUI_Timer.h"

namespace GUI {

namespace {

/** Timer of a page: it calls OnTimer. */
class PageTimerC : public TimerC {
public:
    explicit PageTimerC(DialogC& dialog) : m_oDialog(dialog) {}
    void OnTimer() override { m_oDialog.OnTimer(); }

private:
    // A reference is enough, because the page owns the timer through m_upTimer.
    DialogC& m_oDialog;
};

}  // namespace

DialogC::DialogC() = default;

DialogC::~DialogC()
{
    for (AppBaseC* host : m_vHosts)
        host->leaveDialog();
    StageC::instance().forget(*this);
}

void DialogC::ShowMsgTok(unsigned short token) { ShowMsgStr(StringC(m_ulTxtApplication, token)); }

void DialogC::Show()
{
    if (m_bOpen)
        return;
    m_bOpen = true;
    StageC::instance().free.push_back(this);
    // The page may be closed or deleted before this runs, so both are tested again.
    OBS::LaterAt(0, [this, life = life()] {
        if (!life.expired() && m_bOpen)
            activate();
    });
}

void DialogC::Hide(long code) { Close(code); }

bool DialogC::Close(long code, bool ask)
{
    // A page within tabs does not close alone: the request goes to the frame, and this page keeps
    // neither the code nor its own question.
    if (m_poTabs)
        return m_poTabs->Close(code, ask);
    if (!m_bOpen)
        return true;
    if (ask && !ConfirmClose(true))
        return false;
    m_lExitCode = code;
    // The modal level comes before the owner, so a modal page is ended by the stage even if it has
    // an owner.
    if (m_uModalLevel) {
        m_bOpen = false;
        StageC::instance().endModal(*this);
    } else if (m_poOwner) {
        m_poOwner->closeEntry({GetId(), nullptr, this}, code);
    } else {
        // Set at once and not in finishFree(), so that a second Close() in the meantime returns
        // early and does not queue another end.
        m_bOpen = false;
        OBS::LaterAt(0, [this, life = life(), code] {
            if (!life.expired())
                finishFree(code);
        });
    }
    return true;
}

// Takes the page off the stage, collects in "leaving" what goes with it, and reports the exit code
// only then. Whoever is told may delete the page, so its life is tested before it deletes itself.
void DialogC::finishFree(long code)
{
    const std::weak_ptr<void> alive = life();
    const AppBaseC::OpenC entry{0, nullptr, this};
    StageC::instance().hideWithin(entry);
    std::erase(StageC::instance().free, this);
    AppBaseC::LeavingT leaving;
    AppBaseC::leave(entry, nullptr, leaving);
    AppBaseC::tellClosed(leaving, code);
    if (!alive.expired() && m_bAutoDelete)
        delete this;
}

void DialogC::initialise()
{
    // The flag is set before the call, so OnInitDialog() does not run twice even if it leads back
    // here.
    if (!std::exchange(m_bInitialised, true))
        OnInitDialog();
}

void DialogC::activate()
{
    const std::weak_ptr<void> alive = life();
    initialise();
    if (!alive.expired())
        OnDialogActivated();
    if (!alive.expired())
        activatePages();
    if (alive.expired())
        return;
    // A copy is walked, because activating a host can change m_vHosts.
    for (AppBaseC* host : std::vector(m_vHosts))
        if (!host->m_bAlive) {
            host->activateOpen();
            host->m_bFresh = false;
        }
}

void DialogC::SetTimer(unsigned long first, unsigned long period)
{
    if (!m_upTimer)
        m_upTimer = std::make_unique<PageTimerC>(*this);
    m_upTimer->SetTimer(first, period);
}

void DialogC::KillTimer()
{
    if (m_upTimer)
        m_upTimer->KillTimer();
}

InputValidationC::ResultT DialogC::ValidateInput(BaseCtrlC*&) { return InputValidationC::RES_Valid; }

bool DialogC::IsInvisible() const
{
    // The page is hidden behind another tab or together with its frame. The frame is asked in the
    // same way, so nested tabs are followed upwards.
    if (m_poTabs)
        return m_poTabs->GetActivePageDialog() != this || m_poTabs->IsInvisible();
    const auto* const controller = dynamic_cast<const ControllerC*>(m_poOwner);
    if (!controller || !controller->tabs())
        return false;
    const TabbedDialogC& frame = *controller->tabs()->GetTabbedDialog();
    // The page belongs to a controller that fills a tab, so the active tab must be that of this
    // controller. A negative index is sorted out first, as the cast would turn it into a huge one.
    return frame.GetActivePage() < 0 ||
           frame.pages()[static_cast<size_t>(frame.GetActivePage())].controller != controller ||
           frame.IsInvisible();
}

size_t DialogC::level() const
{
    // The page's own modal level wins. Otherwise it has the level of its frame or owner, and 0
    // without either.
    if (m_uModalLevel)
        return m_uModalLevel;
    if (m_poTabs)
        return m_poTabs->level();
    return m_poOwner ? m_poOwner->level() : 0;
}

AppBaseC* DialogC::coveringHost() const
{
    // Searched from the back, so the host added last wins when several have something open.
    for (auto host = m_vHosts.rbegin(); host != m_vHosts.rend(); ++host)
        if (!(*host)->open().empty())
            return *host;
    return nullptr;
}

void DialogC::writeTo(ScreenT& screen)
{
    forEachChild([&screen](WidgetC& child) {
        if (child.isVisible())
            child.writeTo(screen);
    });
}

std::vector<WidgetC*> DialogC::focusable()
{
    std::vector<WidgetC*> widgets;
    const std::function<void(WidgetC&)> visit = [&](WidgetC& child) {
        if (!child.isVisible())
            return;
        // A widget that takes the focus stands for its whole content, so its children are not
        // listed. Other widgets are searched for children that can take it.
        if (child.canTakeFocus())
            widgets.push_back(&child);
        else
            child.forEachChild(visit);
    };
    forEachChild(visit);
    return widgets;
}

// Null takes the focus away. True means that the wanted state is reached, even if nothing had to
// change.
bool DialogC::setFocusTo(WidgetC* widget)
{
    if (widget == m_poFocus)
        return true;
    if (widget && !(widget->isVisible() && widget->canTakeFocus()))
        return false;
    // An open edit is ended while its widget still has the focus, before the events of the change.
    if (WidgetC* edit = editing())
        edit->endEdit(true);
    WidgetC* const old = std::exchange(m_poFocus, widget);
    if (old)
        m_nFocusTop = old->GetSize().y;
    // A page that is not shown only notes the widget and sends no events.
    if (!m_bShown)
        return true;
    if (old) {
        old->OnFocusLost();
        OnChildFocusLost(old->GetId());
    }
    // The handlers of the loss may have moved the focus elsewhere, and then this widget must not
    // be told that it got it.
    if (widget && m_poFocus == widget) {
        widget->OnFocusGot();
        OnChildFocusGot(widget->GetId());
    }
    return true;
}

void DialogC::beginFocus()
{
    WidgetC* wanted = m_poFocus;
    if (m_lInitialFocus != -1) {
        if (WidgetC* initial = Find(m_lInitialFocus); initial && initial->canTakeFocus())
            wanted = initial;
        // The initial focus counts once. Later calls start from the widget that had the focus
        // last.
        m_lInitialFocus = -1;
    }
    const std::vector<WidgetC*> widgets = focusable();
    if (std::find(widgets.begin(), widgets.end(), wanted) == widgets.end())
        wanted = widgets.empty() ? nullptr : widgets.front();
    // Without this, setFocusTo() would find the widget in focus already and return before
    // OnFocusGot().
    m_poFocus = nullptr;
    setFocusTo(wanted);
}

// Finds a successor when the widget in focus is gone, hidden or disabled: the first at its height
// or below, else the last. If it stood at 40 and others stand at 20, 60 and 80, the one at 60
// follows. Answers whether the focus has moved.
bool DialogC::keepFocus()
{
    std::vector<WidgetC*> widgets = focusable();
    if (std::find(widgets.begin(), widgets.end(), m_poFocus) != widgets.end())
        return false;
    if (m_poFocus)
        m_nFocusTop = m_poFocus->GetSize().y;
    // Widgets that were added since have no place yet.
    arrange(GetSize());
    const auto next = std::find_if(widgets.begin(), widgets.end(),
                                   [this](WidgetC* widget) { return widget->GetSize().y >= m_nFocusTop; });
    WidgetC* const widget = next != widgets.end() ? *next : widgets.empty() ? nullptr : widgets.back();
    return widget != m_poFocus && setFocusTo(widget);
}

void DialogC::forgetFocus(WidgetC& widget)
{
    if (m_poFocus != &widget)
        return;
    m_nFocusTop = widget.GetSize().y;
    // Unlike setFocusTo(nullptr), this ends no edit and sends no events. The height is kept for
    // keepFocus().
    m_poFocus = nullptr;
}

WidgetC* DialogC::editing() { return m_poFocus && m_poFocus->isEditing() ? m_poFocus : nullptr; }

// Exactly one of dx and dy is 1 or -1, the other is 0. Each widget is rated by how far it lies
// ahead and how far aside, and the lowest rating wins.
bool DialogC::moveFocus(int dx, int dy)
{
    if (WidgetC* edit = editing())
        edit->endEdit(true);
    const std::vector<WidgetC*> widgets = focusable();
    if (widgets.empty())
        return false;
    if (!m_poFocus)
        return setFocusTo(widgets.front());
    const auto middle = [](const WidgetC& widget) {
        const RectT rect = widget.GetSize();
        return std::pair(rect.x + rect.width / 2, rect.y + rect.height / 2);
    };
    /** Pixels between two widgets from left to right; 0 when one stands above the other, however wide they
     * are. */
    const auto gap = [](const RectT& a, const RectT& b) {
        return std::max({0, b.x - (a.x + a.width), a.x - (b.x + b.width)});
    };
    const auto [x, y] = middle(*m_poFocus);
    WidgetC* nearest = nullptr;
    int least = 0;
    for (WidgetC* widget : widgets) {
        const auto [wx, wy] = middle(*widget);
        // For UP, dy is -1, so a middle that lies 50 higher is 50 ahead, and one that lies lower
        // comes out negative and is ruled out below.
        const int ahead = (wx - x) * dx + (wy - y) * dy;
        const int aside = dy ? gap(m_poFocus->GetSize(), widget->GetSize()) : std::abs(wy - y);
        // What lies straight ahead comes before what lies nearer but aside.
        const int distance = ahead + 4 * aside;
        // LEFT and RIGHT stay in the row: the middle of a line above or below may lie to the side, too.
        const bool isInRow =
            2 * std::abs(wy - y) < std::max(m_poFocus->GetSize().height, widget->GetSize().height);
        // On the way down, a widget 60 ahead without a gap rates 60, and one 30 ahead but 10 aside
        // rates 30 + 4 * 10 = 70, so the farther one wins. On a tie the earlier one stays.
        if (widget != m_poFocus && ahead > 0 && (dy || isInRow) && (!nearest || distance < least)) {
            nearest = widget;
            least = distance;
        }
    }
    return nearest && setFocusTo(nearest);
}

bool DialogC::handleKey(wchar_t key)
{
    const std::weak_ptr<void> alive = life();
    if (m_poFocus && m_poFocus->handleKey(key))
        return true;
    // The widget may have deleted this page and still answered false. No member can be used then,
    // so the key counts as handled.
    if (alive.expired())
        return true;
    switch (key) {
    case KEYCODE_UP:
        return moveFocus(0, -1);
    case KEYCODE_DOWN:
        return moveFocus(0, 1);
    case KEYCODE_LEFT:
        return moveFocus(-1, 0);
    case KEYCODE_RIGHT:
        return moveFocus(1, 0);
    case KEYCODE_ENTER:
        onEnter();
        return true;
    case KEYCODE_ESC:
        escape();
        return true;
    default:
        return false;
    }
}

void DialogC::escape()
{
    if (m_poTabs) {
        if (ConfirmClose(true))
            m_poTabs->escape();
        return;
    }
    auto* const controller = dynamic_cast<ControllerC*>(m_poOwner);
    const bool last = controller && controller->open().size() == 1;
    // The last page of a controller needs more than its own consent: the frame decides through its
    // escape(), or confirmAll() is asked where there are no tabs.
    if (!last)
        Close(EC_KEY_BACK, true);
    else if (!ConfirmClose(true))
        return;
    else if (controller->tabs())
        controller->tabs()->GetTabbedDialog()->escape();
    else if (controller->confirmAll())
        Close(EC_KEY_BACK);
}

void DialogC::handleTap(PointT point)
{
    // The edit gets the tap before the widgets are searched, as covers() decides here and not the
    // rectangle of the widget.
    if (WidgetC* const edit = editing(); edit && edit->covers(point)) {
        edit->handleTap(point);
        return;
    }
    WidgetC* hit = nullptr;
    const std::function<void(WidgetC&)> visit = [&](WidgetC& child) {
        if (!child.isVisible() || !child.GetSize().Contains(point))
            return;
        // Later hits replace earlier ones, so among overlapping children the last one counts, and
        // a child counts before its parent.
        hit = &child;
        if (!child.canTakeFocus())
            child.forEachChild(visit);
    };
    forEachChild(visit);
    if (!hit)
        return;
    // Moving the focus runs handlers that may delete the hit widget, so its own life is watched
    // and not that of the page.
    const std::weak_ptr<void> alive = hit->life();
    if (hit->canTakeFocus())
        setFocusTo(hit);
    if (!alive.expired())
        hit->handleTap(point);
}

namespace {

bool isLabelOf(const RectT& picture, const RectT& text)
{
    constexpr int GAP = 6;
    const int middle = picture.x + picture.width / 2;
    const int distance = text.y - (picture.y + picture.height);
    // For a picture at x 100 and y 50, 40 wide and high, this is a text whose top lies from 84 to
    // 96 and which reaches across x 120.
    return std::abs(distance) <= GAP && text.x <= middle && middle < text.x + text.width;
}

RectT around(const RectT& a, const RectT& b)
{
    const int x = std::min(a.x, b.x), y = std::min(a.y, b.y);
    const int right = std::max(a.x + a.width, b.x + b.width),
              bottom = std::max(a.y + a.height, b.y + b.height);
    return {static_cast<short>(x), static_cast<short>(y), static_cast<short>(right - x),
            static_cast<short>(bottom - y)};
}

}  // namespace

GeneralDialogC::~GeneralDialogC() = default;

void GeneralDialogC::writeTo(ScreenT& screen)
{
    DialogC::writeTo(screen);
    // Joins each picture without a text with its label after everything is written. The text moves
    // into the item and leaves the list, so it is not shown twice and no second picture can claim
    // it.
    for (ScreenT::ItemT& item : screen.items) {
        const auto label =
            std::find_if(screen.texts.begin(), screen.texts.end(), [&item](const ScreenT::TextT& text) {
                return item.text.IsEmpty() && isLabelOf(item.rect, text.rect);
            });
        if (label == screen.texts.end())
            continue;
        item.text = label->text;
        item.rect = around(item.rect, label->rect);
        screen.texts.erase(label);
    }
}

// A label cannot take the focus, so a tap on it is moved to the middle of its picture.
void GeneralDialogC::handleTap(PointT point)
{
    for (const auto& label : m_vControls)
        for (const auto& picture : m_vControls)
            if (label->GetSize().Contains(point) && !label->canTakeFocus() && picture->canTakeFocus() &&
                isLabelOf(picture->GetSize(), label->GetSize()))
                point = {static_cast<short>(picture->GetSize().x + picture->GetSize().width / 2),
                         static_cast<short>(picture->GetSize().y + picture->GetSize().height / 2)};
    DialogC::handleTap(point);
}

bool GeneralDialogC::AddControl(WidgetC* control)
{
    if (!control)
        return false;
    control->setParent(this);
    // The dialog owns the control from here on.
    m_vControls.emplace_back(control);
    return true;
}

// release() hands the control back to the caller undeleted. The answer only tells whether it was
// found.
bool GeneralDialogC::RemoveControl(WidgetC* control) { return control && takeChild(*control).release(); }

std::unique_ptr<WidgetC> GeneralDialogC::takeChild(WidgetC& child)
{
    const auto found = std::find_if(m_vControls.begin(), m_vControls.end(),
                                    [&child](const auto& control) { return control.get() == &child; });
    if (found == m_vControls.end())
        return nullptr;
    // The local pointer keeps the control alive while setFocusTo() calls its OnFocusLost(), though
    // the list no longer has it.
    std::unique_ptr<WidgetC> control = std::move(*found);
    m_vControls.erase(found);
    if (focused() == control.get())
        setFocusTo(nullptr);
    control->setParent(nullptr);
    return control;
}

short GeneralDialogC::GetSelected() const { return focused() ? static_cast<short>(focused()->GetId()) : -1; }

void GeneralDialogC::forEachChild(const std::function<void(WidgetC&)>& visit)
{
    // The pointers are copied, so a visitor can change m_vControls without breaking the loop. It
    // must not delete a control that is still to be visited.
    std::vector<WidgetC*> controls;
    for (const auto& control : m_vControls)
        controls.push_back(control.get());
    for (WidgetC* control : controls)
        visit(*control);
}

}  // namespace GUI
