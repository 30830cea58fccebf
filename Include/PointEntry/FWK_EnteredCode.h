#pragma once

#include "OBS_Observer.h"
#include "ODM/Codes.h"

#include <set>

namespace FWK {

/**
 * The code that the pages show for a point, line or area, with the values of its attributes. The lines of the
 * pages show it and write into it, and who stores a code reads it here. Every change is notified at once.
 */
class EnteredCodeC : public OBS::CommandC, public OBS::SubjectC {
public:
    using KindT = ODM::DbCodeDescriptorC::IntendedUseKindT;
    using ValuesT = std::vector<ODM::DbVariantC>;

    /** The values have changed, too. */
    static constexpr unsigned short NC_CODE_CHANGED = 1;
    /** With the number of the only attribute that has; 0 when several may have. */
    static constexpr unsigned short NC_VALUES_CHANGED = 2;
    /** As NC_CODE_CHANGED, for a code that was typed. */
    static constexpr unsigned short NC_CODE_TYPED = 20;
    /** A typed code that is new gets as many. */
    static constexpr size_t TYPED_CODE_ATTRIBUTES = 8;

    EnteredCodeC();

    /** The codes are those of this job; without one, of the measurement job. */
    void SetDatabase(ODM::DbDatabaseC* job);
    /** Null when the measurement job has gone with its card. */
    ODM::DbDatabaseC* GetDatabase() const;

    /** Null when nothing is entered, and for a typed code that the job does not have. */
    const ODM::DbCodeDescriptorRefC& GetCode() const { return m_oNow.code; }
    /** Its id, or what was typed. */
    const StringC& GetText() const { return m_oNow.text; }
    /** One for each attribute, in their order. */
    const ValuesT& GetValues() const { return m_oNow.values; }
    /** Which of them were changed since the code was chosen or stored. */
    const std::set<size_t>& GetEntered() const { return m_oEntered; }

    /** With its usual values, or those that the owner has, or some that were entered elsewhere. */
    void Select(const ODM::DbCodeDescriptorRefC& code);
    void Select(const ODM::DbCodeDescriptorRefC& code, const ValuesT& values,
                const std::set<size_t>& entered = {});
    /** With the values that somebody has, perhaps in another job: then only when both describe it alike. Null
     * selects none. */
    void Select(const ODM::DbCodeInstanceRefC& stored);
    void Type(const StringC& text);
    void SetValue(const ODM::DbVariantC& value, size_t index);
    void SetInitialValues(bool lastUsed);
    /** Those of the line or area that goes on: only what was entered for it takes their place. */
    void KeepValues(const ValuesT& stored);
    /** It is another one, and new: what was proposed before comes back. */
    void LeaveValues();

    /** Whether a typed code is one of points, lines, areas or a free one. In a survey with linework the name
     * of a code of another kind selects that one; with only it does not. */
    void SetKind(KindT kind, bool only = false);
    /** That of the code or, without one, of the next typed code. */
    KindT GetKind() const { return GetCode().Ptr() ? GetCode()->GetIntendedUse() : m_eKind; }

    /** As GetCode, but what was typed becomes a code of the job. */
    const ODM::DbCodeDescriptorRefC& Create();

    struct StateT {
        ODM::DbCodeDescriptorRefC code;
        StringC text;
        ValuesT values;
        bool operator==(const StateT&) const = default;
    };
    const StateT& GetState() const { return m_oNow; }
    /** What was entered before somebody else put a code here, and which of its values. */
    void Restore(const StateT& state, const std::set<size_t>& entered);

    /** What is entered now belongs to the owner already. */
    void SetStored()
    {
        m_oStored = m_oNow;
        noteEntered({});
    }
    bool IsChanged() const { return m_oNow != m_oStored; }
    /** For linework: another code, or another value of the attribute that tells strings apart. */
    UTL_FIELD(bool, NewString, false)

private:
    void noteEntered(const std::set<size_t>& entered)
    {
        m_oEntered = entered;
        m_oProposed.clear();
    }
    void keepKind(const ODM::DbCodeDescriptorRefC& code);
    void take(StateT state, bool typed = false, size_t attribute = 0);
    void enterString();
    ODM::DbCodeDescriptorRefC find(const StringC& text, bool anyKind) const;
    void OnSystemEvent(unsigned short event, unsigned long data);

    ODM::DbDatabaseC* m_poJob = nullptr;
    StateT m_oNow;
    StateT m_oStored;
    std::set<size_t> m_oEntered;
    /** What stood there before the values of a line; empty without any. */
    ValuesT m_oProposed;
    /** Which string the points belong to. */
    ODM::DbVariantC m_oString;
    /** Of a new code; none when nobody chose it. */
    KindT m_eKind = ODM::DbCodeDescriptorC::IUK_None;
    bool m_bOnlyKind = false;
    OBS::ObserverC m_oSystemObserver;
};

/** For controls without a survey model. */
EnteredCodeC* GetStaticCodeChangedSubject();

}  // namespace FWK
