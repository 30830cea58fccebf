/*
 * Lets a page choose one partner record by name and shows its details below the name. The code is
 * generic over the record type; PartnerKindT supplies the collection, texts, details and edit
 * page. When the name line asks for its list, PartnerCtrlC runs ManagementControllerC, which opens
 * EditControllerC for new or changed records. Results travel back as names: from the editor to the
 * list, and from there through the m_fTaken callback to the control, which looks the record up
 * again.
 */
#include "Interfaces/FWK_PartnerCtrl.h"

#include "PartnerKinds.h"

#include "Framework/FWK_ListPage.h"
#include "Framework/FWK_ListView.h"
#include "Framework/FWK_Messages.h"
#include "Settings/FWK_Form.h"
#include "Settings/FWK_NewComboLine.h"

#include "CPI_Properties.h"
#include "CPI_Results.h"
#include "GUI_Controller.h"
#include "Tokens/Interfaces.h"

namespace FWK {

using GUI::BaseCtrlC;

namespace {

template <class Record>
using RecordPtrT = BSS::UTI::SmartPtrC<Record>;

/** By name. */
template <class Record>
std::vector<RecordPtrT<Record>> AllPartners()
{
    std::vector<RecordPtrT<Record>> records;
    // Without a collection the list is simply empty, so callers need no test of their own.
    if (const auto* collection = PartnerKindT<Record>::Collection()) {
        CCF::RecordIteratorC all(collection);
        for (auto record = all.first(); record; record = all.next())
            records.push_back(record);
    }
    // Stable, so names that compare as equal keep the order of the collection.
    std::ranges::stable_sort(records, [](const auto& one, const auto& other) {
        return one->recordName().Compare(other->recordName(), false) < 0;
    });
    return records;
}

template <class Record>
RecordPtrT<Record> FindPartner(const StringC& name)
{
    const auto* const collection = PartnerKindT<Record>::Collection();
    return collection ? collection->findByName(name) : RecordPtrT<Record>();
}

/** A new record or one that is changed. */
template <class Record>
class EditControllerC : public GUI::ControllerC {
public:
    EditControllerC(const RecordPtrT<Record>& record, bool isNew)
    {
        using KindT = PartnerKindT<Record>;
        // The model carries isNew along with the record, because OnF1Pressed needs it to choose
        // between insert and change.
        auto* const model = new PartnerModelC<Record>(record, isNew);
        SetModel(model);
        auto* const page = KindT::CreatePage(model);
        page->SetTitleTok(isNew ? KindT::NEW_TITLE : KindT::EDIT_TITLE);
        page->SetHelpTok(KindT::EDIT_HELP);
        AddDialog(0, page, true);
        SetFunctionKey(KEY_F1, STORE_KEY_TOK);
        SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
    }

    StringC GetName() const { return model().m_spRecord->recordName(); }

    void OnF1Pressed() override
    {
        if (!TakeOver(*GetActiveDialog()))
            return;
        const StringC name = GetName();
        auto* const collection = PartnerKindT<Record>::Collection();
        const auto& record = model().m_spRecord;
        // A missing collection ends as RC_NA, so the page stays open as after any other failure.
        // RC_NOTOK is treated as a name that already exists, which is why the focus then returns
        // to the name.
        const long result = !collection      ? CPI::RC_NA
                            : model().m_bNew ? collection->insert(record)
                                             : collection->change(record);
        if (result == RC_OK) {
            Close(EC_KEY_CONT);
        } else if (result == CPI::RCE::RC_NOTOK) {
            ShowMessage(MsgDefC(MSG_NR_ALREADY_EXISTS, 0, name));
            FocusName(*GetActiveDialog());
        } else {
            GetActiveDialog()->ShowMsgTok(NOT_STORED_TOK);
        }
    }

private:
    PartnerModelC<Record>& model() const { return static_cast<PartnerModelC<Record>&>(*GetModel()); }
};

/** All records of the kind; F1 takes one. The page that opened the list is also told when its partner is
 * changed or deleted here. */
template <class Record>
class ManagementControllerC : public GUI::ControllerC {
public:
    using KindT = PartnerKindT<Record>;
    using TakenT = std::function<void(const StringC& name)>;

    ManagementControllerC(const StringC& partner, const StringC& owner, TakenT taken)
        : m_poList(new GUI::ListMultiColCtrlC), m_sPartner(partner), m_sOwner(owner),
          m_fTaken(std::move(taken))
    {
        m_poList->AddColTok(NAME_TOK, 0, 0);
        int column = 0;
        // Each detail gets a column and a view of its own that pairs it with the name in column 0.
        // Two details give columns 1 and 2 and two views, of which the first is shown at the
        // start.
        for (const auto& detail : KindT::Details()) {
            m_poList->AddColTok(detail.label, 0, ++column);
            AddView(*m_poList, {{ListColsT::CW_AUTO, ListColsT::AL_LEFT, 0},
                                {ListColsT::CW_17, ListColsT::AL_RIGHT, column}});
        }
        m_poList->SetConfig(0);
        m_poList->SetNoneOption(true);
        auto* const page = new ListPageC(*this, m_poList);
        page->SetCaptionTok(CONFIG_CAPTION_TOK);
        page->OnMarked = [this] { showKeys(); };
        page->SetTitleTok(KindT::LIST_TITLE);
        page->SetHelpTok(KindT::LIST_HELP);
        AddDialog(0, page, true);
        SetFunctionKey(KEY_F1, CONT_TOK);
        SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
        fill(partner);
    }

    void OnF1Pressed() override
    {
        // With nothing selected, the empty name tells the page that it has no partner.
        m_fTaken(selected() ? selected()->recordName() : StringC());
        Close(EC_KEY_CONT);
    }

    // Uses the collection untested: showKeys offers this key only if there is one.
    void OnF2Pressed() override { edit(KindT::Collection()->generateNew(), true); }
    void OnF3Pressed() override
    {
        if (selected())
            edit(selected(), false);
    }

    void OnF4Pressed() override
    {
        const RecordPtrT<Record> record = selected();
        if (!record)
            return;
        if (const StringC user = KindT::UserOf(record->recordName(), m_sOwner); !user.IsEmpty()) {
            GetActiveDialog()->ShowMsgStr(StringC().Format(StringC(0, PARTNER_IN_USE_TOK), user));
            return;
        }
        if (ShowMessage(MsgDefC(MSG_DELETE, 0, record->recordName())) != GUI::MessageDialogC::MR_YES)
            return;
        if (KindT::Collection()->remove(record) == RC_OK) {
            // Comes before fill, since tellPage empties m_sPartner if that partner was the one
            // deleted. Otherwise fill selects the page's partner again.
            tellPage(record->recordName(), {});
            fill(m_sPartner);
        } else {
            GetActiveDialog()->ShowMsgTok(NOT_DELETED_TOK);
        }
    }

    void OnActiveControllerClosed(long id, long code) override
    {
        if (code == EC_KEY_CONT) {
            // Read while the editor still exists, because DestroyController below ends it. The
            // cast holds because edit adds no other type of controller.
            const StringC name = static_cast<EditControllerC<Record>*>(GetController(id))->GetName();
            tellPage(m_sEdited, name);
            fill(name);
        }
        DestroyController(id);
    }

private:
    RecordPtrT<Record> selected() const
    {
        // Row ids are indexes into m_aRecords. With 3 records, ids 0 to 2 give a record and a
        // higher one gives null, which is what the code expects of NOTHING_SELECTED.
        const unsigned short row = m_poList->GetSelectedId();
        return row < m_aRecords.size() ? m_aRecords[row] : RecordPtrT<Record>();
    }

    void edit(const RecordPtrT<Record>& record, bool isNew)
    {
        // Taken before the edit, so that tellPage can recognise the page's partner after a rename.
        m_sEdited = record->recordName();
        AddController(1, new EditControllerC<Record>(record, isNew), true);
    }

    void tellPage(const StringC& before, const StringC& now)
    {
        // If the page has A and A is renamed to B, both m_sPartner and the page move on to B; an
        // edit of C does not concern them. The page is told even if the name stayed, so it can
        // show changed details. An empty name does not match.
        if (!before.IsEmpty() && before == m_sPartner) {
            m_sPartner = now;
            m_fTaken(now);
        }
    }

    void fill(const StringC& selected)
    {
        m_aRecords = AllPartners<Record>();
        m_poList->DestroyAll();
        // Stays in force if no record has the wanted name.
        m_poList->SetSelectedId(GUI::ListMultiColCtrlC::NOTHING_SELECTED);
        for (std::size_t place = 0; place < m_aRecords.size(); ++place) {
            const auto row = static_cast<unsigned short>(place);
            m_poList->AddRow(row);
            m_poList->SetCellStr(0, row, m_aRecords[place]->recordName());
            int column = 0;
            for (const auto& detail : KindT::Details()) {
                const StringC text = detail.text(*m_aRecords[place]);
                m_poList->SetCellStr(++column, row, text.IsEmpty() ? StringC(0, NOT_AVAILABLE_TOK) : text);
            }
            if (m_aRecords[place]->recordName() == selected)
                m_poList->SetSelectedId(row);
        }
        showKeys();
    }

    void showKeys()
    {
        // When only choosing is allowed or no collection exists, F2 to F4 are not set here, and
        // the list still serves to take a partner with F1.
        if (!CPI::HasProperty(CPI::PROP_STATIONS_CHOOSE_ONLY) && KindT::Collection()) {
            SetFunctionKey(KEY_F2, NEW_KEY_TOK);
            SetFunctionKey(KEY_F3, selected() ? FKDef(EDIT_KEY_TOK, this) : FKDef());
            SetFunctionKey(KEY_F4, selected() ? FKDef(DELETE_KEY_TOK, this) : FKDef());
        }
    }

    GUI::ListMultiColCtrlC* m_poList;
    std::vector<RecordPtrT<Record>> m_aRecords;
    /** The partner that the page has. */
    StringC m_sPartner;
    StringC m_sOwner;
    StringC m_sEdited;
    TakenT m_fTaken;
};

}  // namespace

template <class Record>
PartnerCtrlC<Record>::PartnerCtrlC(GUI::StandardDialogC* dialog, std::vector<PartnerDetailT<Record>> further)
    : m_poName(NewComboLine(GUI::IC_ComboBox, PartnerKindT<Record>::LABEL)),
      m_aDetails(PartnerKindT<Record>::Details()), m_oObserver(this, &PartnerCtrlC::OnNameChanged)
{
    // The box's own list stays shut; OnNameChanged opens the management list instead when
    // NTF_LIST_WANTED arrives.
    m_poName->GetComboBoxInputCtrl()->DisableAutoOpenList();
    m_oObserver.Attach(m_poName->GetSubject());
    dialog->AddCtrl(m_poName);
    std::ranges::move(further, std::back_inserter(m_aDetails));
    for (const auto& detail : m_aDetails) {
        auto* const line = NewShownText(detail.label);
        line->SetEmptyAllowed(true);
        dialog->AddCtrl(line);
        // Line and detail share an index, on which SetSelected relies; the further details follow
        // those of the kind.
        m_aLines.push_back(line);
    }
    SetSelected({});
}

template <class Record>
void PartnerCtrlC<Record>::SetSelected(const StringC& name)
{
    GUI::ComboBoxCtrlC* const box = m_poName->GetComboBoxInputCtrl();
    box->SetEmpty();
    // Id 0 stands for no partner and is selected first, so a name that is no longer stored falls
    // back to it.
    box->AddItemTok(NONE_TOK, 0, 0);
    box->SetSelectedId(0);
    for (const auto& record : AllPartners<Record>()) {
        const short id = box->AddItemStr(record->recordName());
        if (record->recordName() == name)
            box->SetSelectedId(id);
    }
    const RecordPtrT record = GetSelected();
    for (std::size_t place = 0; place < m_aLines.size(); ++place)
        m_aLines[place]->GetStringInputCtrl()->SetString(record ? m_aDetails[place].text(*record)
                                                                : StringC());
}

template <class Record>
auto PartnerCtrlC<Record>::GetSelected() const -> RecordPtrT
{
    return FindPartner<Record>(GetSelectedName());
}

template <class Record>
StringC PartnerCtrlC<Record>::GetSelectedName() const
{
    const GUI::ComboBoxCtrlC* const box = m_poName->GetComboBoxInputCtrl();
    // Leaves out the entry for none, whose text must not pass as a name, and the case of no
    // selection.
    return box->GetSelectedId() > 0 ? box->GetSelectedStr() : StringC();
}

template <class Record>
void PartnerCtrlC<Record>::SetInvisible(bool invisible)
{
    m_poName->SetInvisible(invisible);
    for (GUI::ComboLineCtrlC* line : m_aLines)
        line->SetInvisible(invisible);
}

template <class Record>
void PartnerCtrlC<Record>::OnNameChanged(unsigned short code, unsigned long)
{
    if (code == BaseCtrlC::NTF_SELECTION_CHANGED) {
        SetSelected(GetSelectedName());
    } else if (code == BaseCtrlC::NTF_LIST_WANTED) {
        // The list may outlive this control, so the callback checks the life token before it
        // touches a member. It can be called several times, after an edit or deletion as well as
        // on F1.
        const auto take = [this, life = GetLife()](const StringC& name) {
            if (!life.expired()) {
                SetSelected(name);
                m_poName->SetChangedByUser(true);
            }
        };
        (new ManagementControllerC<Record>(GetSelectedName(), m_sOwner, take))->Run();
    }
}

// The member bodies are in this file, so a further record type needs its own line here to link.
template class PartnerCtrlC<CCF::ITF::StationProxyC>;
template class PartnerCtrlC<CCF::ITF::HostProxyC>;

}  // namespace FWK
