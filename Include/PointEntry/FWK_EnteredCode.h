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

    /** Another code is entered, or none. Its values are others, too. */
    static constexpr unsigned short NC_CODE_CHANGED = 1;
    /** Only values have changed. The data is the number of the changed attribute, from 1 on; 0 when several
     * may have changed. */
    static constexpr unsigned short NC_VALUES_CHANGED = 2;
    /** As NC_CODE_CHANGED, for a code that was typed. */
    static constexpr unsigned short NC_CODE_TYPED = 20;
    /** Number of attributes that a typed code gets when the job does not have it yet. */
    static constexpr size_t TYPED_CODE_ATTRIBUTES = 8;

    EnteredCodeC();

    /** The codes are those of this job; without one, of the measurement job. */
    void SetDatabase(ODM::DbDatabaseC* job);
    /** Null when the measurement job has gone with its card. */
    ODM::DbDatabaseC* GetDatabase() const;

    /** Null when nothing is entered, and for a typed code that the job does not have. */
    const ODM::DbCodeDescriptorRefC& GetCode() const { return m_oNow.code; }
    /** The id of the code, or the text that the user typed. */
    const StringC& GetText() const { return m_oNow.text; }
    /** One value for each attribute of the code, in their order. */
    const ValuesT& GetValues() const { return m_oNow.values; }
    /** Indices of the values that were entered since the code was chosen or stored. */
    const std::set<size_t>& GetEntered() const { return m_oEntered; }
    /** The same without those that LAST or DFLT has brought. */
    const std::set<size_t>& GetTyped() const { return m_oTyped; }

    /** Enters a code of the job; null enters none. A code that is already stored for the owner keeps the
     * stored values, any other begins with its usual ones. */
    void Select(const ODM::DbCodeDescriptorRefC& code);
    /** The same with given values. entered: the indices of those that the user has entered on another
     * page. */
    void Select(const ODM::DbCodeDescriptorRefC& code, const ValuesT& values,
                const std::set<size_t>& entered = {});
    /** Enters the code of a point, line or area with its values. From another job it is only taken when this
     * job has the same code with the same attributes; otherwise, and for null, no code is entered. */
    void Select(const ODM::DbCodeInstanceRefC& stored);
    void Type(const StringC& text);
    void SetValue(const ODM::DbVariantC& value, size_t index);
    void SetInitialValues(bool lastUsed);
    /** Proposes these values, such as those of the line that the next point joins. Values that the user has
     * entered stay. */
    void KeepValues(const ValuesT& stored);
    /** The next point does not join that line after all: the values from before KeepValues come back. */
    void LeaveValues();

    /** The kind that new typed codes get: of points, lines or areas, or free. With linework, the name of a
     * code of another kind selects that code all the same, unless only is set. */
    void SetKind(KindT kind, bool only = false);
    /** The kind of the entered code or, without one, the kind that the next typed code gets. */
    KindT GetKind() const { return GetCode().Ptr() ? GetCode()->GetIntendedUse() : m_eKind; }

    /** As GetCode, but a typed code that the job does not have is added to the job first. */
    const ODM::DbCodeDescriptorRefC& Create();

    struct StateT {
        ODM::DbCodeDescriptorRefC code;
        StringC text;
        ValuesT values;
        bool operator==(const StateT&) const = default;
    };
    const StateT& GetState() const { return m_oNow; }
    /** Brings back what GetState and GetEntered answered before a store that was given up put another code
     * here. */
    void Restore(const StateT& state, const std::set<size_t>& entered);

    /** The owner has the entered code now: IsChanged answers false until something is entered. */
    void SetStored()
    {
        m_oStored = m_oNow;
        noteEntered({});
    }
    bool IsChanged() const { return m_oNow != m_oStored; }
    /** Another code was entered since the last point, or another value of the attribute that tells lines of
     * one code apart (the string attribute). With linework the next point then belongs to another line. */
    UTL_FIELD(bool, NewString, false)

private:
    void noteEntered(const std::set<size_t>& entered)
    {
        m_oEntered = m_oTyped = entered;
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
    std::set<size_t> m_oTyped;
    /** The values from before KeepValues, for LeaveValues; empty when none were proposed. */
    ValuesT m_oProposed;
    /** The string attribute as it was entered last. */
    ODM::DbVariantC m_oString;
    /** Kind of new typed codes; IUK_None when the user has chosen none. */
    KindT m_eKind = ODM::DbCodeDescriptorC::IUK_None;
    bool m_bOnlyKind = false;
    OBS::ObserverC m_oSystemObserver;
};

/** The entered code that all controls without a survey model share. */
EnteredCodeC* GetStaticCodeChangedSubject();

}  // namespace FWK
