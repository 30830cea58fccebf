/*
 * Checks what was entered on the page for a coordinate system or one of its parts and writes it to
 * the database of coordinate systems. F1 runs a chain: the page must be complete, UpdateData fills
 * the model, the user's changes are merged into the record as stored now, and then name, soundness
 * and the transaction decide whether the page closes. The copy taken from the model at
 * construction is the baseline that tells the user's changes from those made elsewhere meanwhile.
 * After a write the system in force is set anew, even when it was renamed.
 */
#include "RecordPages.h"

#include "RecordKinds.h"

#include "Framework/FWK_Messages.h"
#include "Framework/FWK_UserChanges.h"
#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_NamedRecords.h"
#include "Jobs/FWK_TransactionManager.h"
#include "Settings/FWK_Form.h"
#include "Settings/FWK_NewComboLine.h"

#include "GUI_Desktop.h"
#include "Tokens/common.h"

#include <type_traits>

namespace FWK {

namespace {

using SystemC = ODM::DbTransformationSetC;

/** Null when the system in force is stored no longer. */
ODM::DbTransformationSetRefC StoredSystemInForce()
{
    auto* info = AppSystemInfoC::Instance();
    const SystemC& inForce = *info->GetCurrentTransformationSet();
    const auto stored = FindRecordByName<SystemC>(info->GetCoordSysDatabase(), inForce.GetName());
    // The name alone proves nothing: a stored record may bear it with other values, so both have
    // to match, or the search goes on under other numbers.
    return stored.IsInDB() && HasSameValues(*stored, inForce)
               ? stored
               : FindUnderOtherNumber(info->GetCoordSysDatabase(), inForce);
}

/** Parameters belong together: when the user has changed one of them, all are taken from the page. */
template <class Record>
void TakeChanges(const Record& shown, const Record& entered, Record& now)
{
    // Kept because the assignment below overwrites it. If the user changed a parameter while the
    // record was renamed from A to B elsewhere, it ends as B with the new parameters.
    const StringC name = now.GetName();
    if (!HasSameValues(shown, entered)) {
        now = entered;
        now.SetName(name);
    }
    UserChangesC(shown, entered, now).Take(&Record::GetName, &Record::SetName);
}

// Merges a system member by member, so a projection the user has chosen goes together with an
// ellipsoid changed elsewhere while the page was open. As a non-template it is preferred to the
// template above.
void TakeChanges(const SystemC& shown, const SystemC& entered, SystemC& now)
{
    const UserChangesC changes(shown, entered, now);
    changes.Take(&SystemC::GetName, &SystemC::SetName);
    changes.Take(&SystemC::GetKind, &SystemC::SetKind);
    changes.Take(&SystemC::GetTargetDatum, &SystemC::SetTargetDatum);
    changes.Take(&SystemC::GetResidualDistributionKind, &SystemC::SetResidualDistributionKind);
    changes.Take(&SystemC::GetReferenceEllipsoid, &SystemC::SetReferenceEllipsoid);
    changes.Take(&SystemC::GetProjection, &SystemC::SetProjection);
    changes.Take(&SystemC::GetDatumTransformation, &SystemC::SetDatumTransformation);
    changes.Take(&SystemC::GetProjectedTransformation, &SystemC::SetProjectedTransformation);
    changes.Take(&SystemC::GetGeoidModel, &SystemC::SetGeoidModel);
    changes.Take(&SystemC::GetCSCSModel, &SystemC::SetCSCSModel);
}

}  // namespace

GUI::ComboLineCtrlC* NewNameLine(const StringC& name)
{
    constexpr unsigned short NAME_LENGTH = 16;
    auto* line = NewComboLine(GUI::IC_String, NAME_TOK);
    line->GetStringInputCtrl()->SetCharsCountMax(NAME_LENGTH);
    line->GetStringInputCtrl()->SetString(name);
    return line;
}

template <class Record>
DefinitionPageControllerC<Record>::DefinitionPageControllerC(GUI::ControllerC* parent,
                                                             RecordModelC<Record>* model, GUI::DialogC* page,
                                                             const ODM::RefC<Record>& stored)
    : ControllerC(parent), m_poPage(page), m_oStored(stored), m_oShown(model->GetRecord())
{
    SetModel(model);
    SetTitleTok(0, stored.IsInDB() ? TEXTS<Record>.editTitle : TEXTS<Record>.newTitle);
    AddDialog(0, page, true);
    SetFunctionKey(KEY_F1, FKDef(STORE_KEY_TOK, this));
    SetFunctionKey(KEY_SHIFT_F6, FKDef(QUIT_TOK, this));
}

template <class Record>
void DefinitionPageControllerC<Record>::OnF1Pressed()
{
    if (!IsComplete(*m_poPage))
        return;
    const GUI::HourGlasC hourGlass;
    m_poPage->UpdateData();
    auto& model = static_cast<RecordModelC<Record>&>(*GetModel());
    Record record = model.GetRecord();
    // Null means a new record, whereas a reference no longer in the database means one that was
    // deleted while the page was open; that one is not created again.
    if (!m_oStored.IsNull()) {
        if (!m_oStored.IsInDB())
            return TellDeleted(m_oShown.GetName());
        record = *m_oStored;
        TakeChanges(m_oShown, model.GetRecord(), record);
    }
    if (!isNameFree(record.GetName())) {
        FocusName(*m_poPage);
    } else if (isSound(record) && store(record)) {
        model.SetRecord(record);
        Close(EC_KEY_CONT);
    }
}

template <class Record>
bool DefinitionPageControllerC<Record>::isNameFree(const StringC& name) const
{
    // Has to come first, as the search below would find the record itself and refuse it its own
    // name.
    if (m_oStored.IsInDB() && m_oStored->GetName() == name)
        return true;
    const bool reserved =
        std::is_same_v<Record, SystemC> ? IsInstrumentSystem(name) : name == StringC(0, NONE_TOK);
    if (reserved) {
        ShowMessage(MsgDefC(MSG_NAME_NOT_ALLOWED, 0, name));
        return false;
    }
    if (FindRecordByName<Record>(AppSystemInfoC::Instance()->GetCoordSysDatabase(), name).IsInDB()) {
        ShowBox(MsgInfoC::eMsgTypeError, MSG_NR_ALREADY_EXISTS, TEXTS<Record>.exists, name);
        return false;
    }
    return true;
}

template <class Record>
bool DefinitionPageControllerC<Record>::store(Record record) const
{
    // A received record that the user has stored no longer counts as received.
    if (record.GetStatus() & RECEIVED<Record>)
        record.ModifyStatus(0, record.GetStatus());
    auto* info = AppSystemInfoC::Instance();
    auto* database = info->GetCoordSysDatabase();
    // System, name and place are taken before the write, because the system is found by its values
    // and the write may change them. When East is renamed to West, name stays East while
    // system->GetName() gives West afterwards.
    const auto system = StoredSystemInForce();
    const StringC name = info->GetCurrentTransformationSet()->GetName();
    const auto place = PlaceInJobInUse();
    const bool stored = TransactionManagerC::Write([&] {
        auto target = m_oStored;
        if (target.IsInDB())
            *target = record;
        else
            target = CreateRecord(database, record);
        SetChangedNow(*target);
    });
    if (!stored)
        return false;
    // The system in force has another name now. The job still has the former one, which may belong to the
    // system of another job by now: so the system itself is put into force again.
    if (system.IsInDB() && system->GetName() != name)
        info->SetCurrentTransformationSet(system.Ptr(), true);
    else
        info->ResetCurrentTransformationSet();
    TellMoved(place);
    return true;
}

// The member functions are defined here and not in the header, so a record type without such a
// line does not link.
template class DefinitionPageControllerC<ODM::DbTransformationSetC>;
template class DefinitionPageControllerC<ODM::DbEllipsoidC>;
template class DefinitionPageControllerC<ODM::DbProjectionC>;
template class DefinitionPageControllerC<ODM::DbTransformationC>;

}  // namespace FWK
