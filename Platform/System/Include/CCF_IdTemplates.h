#pragma once

#include "CCF_Items.h"
#include "CPI_IdTemplates.h"

#include <cstdint>
#include <span>

namespace CCF::IDG {
class IdGeneratorCollectionC;
}

namespace CDT::IDG {

/** A point-id template: the id from which ids are counted, and how. */
class IdGeneratorC {
public:
    void GetIdGeneratorAttributes(std::span<wchar_t> id, CPI::eIdTemplateIncType& type,
                                  std::int32_t& increment, std::uint8_t& cursor,
                                  CPI::eIdTemplateMode& mode) const;
    void GetUniqueGeneratorId(CCF::UniqueIdT& id) const { id = m_oUniqueId; }

    /** At most 16 characters; the rest is cut. */
    void SetNewId(const StringC& id) { m_sId = id.Left(16); }
    void SetIncrementType(CPI::eIdTemplateIncType type) { m_eType = type; }
    void SetIncrement(std::int32_t increment) { m_lIncrement = increment; }
    std::uint8_t GetCursorPosition() const { return m_ucCursor; }
    void SetCursorPosition(std::uint8_t position) { m_ucCursor = position; }

    /** The id after this one, empty when there is none. Each character stays a digit, a capital or a small
     * letter. A number that is full grows to the left as long as the id has room. */
    StringC CountOn(const StringC& id) const;

    const StringC& GetId() const { return m_sId; }
    CPI::eIdTemplateIncType GetIncrementType() const { return m_eType; }
    std::int32_t GetIncrement() const { return m_lIncrement; }

    STORED_FIELDS(m_oUniqueId, m_sId, m_eType, m_lIncrement, m_ucCursor, m_eMode)

private:
    friend class CCF::IDG::IdGeneratorCollectionC;

    CCF::UniqueIdT m_oUniqueId;
    StringC m_sId;
    CPI::eIdTemplateIncType m_eType = CPI::ID_TEMPLATE_NUMERIC;
    std::int32_t m_lIncrement = 1;
    std::uint8_t m_ucCursor = 1;
    CPI::eIdTemplateMode m_eMode = CPI::ID_TEMPLATE_RUNNING;
};

}  // namespace CDT::IDG

/** Handle of no template. */
inline constexpr std::int32_t CCF_IDG_INVALID_HANDLE = -1;

namespace CCF::IDG {

/** Entries that every instrument has; the others are the user's templates. */
enum BuiltInHandleT : std::int32_t { HANDLE_NONE = 1, HANDLE_TIME_AND_DATE = 2, HANDLE_CODE_STRING = 49 };

/** The instrument's point-id templates, outside the configuration sets. A set only says which of them it
 * uses. */
class IdGeneratorCollectionC {
public:
    /** Adds the default templates when the instrument has no templates. */
    IdGeneratorCollectionC();

    /** Handle of the first entry, which is copied out. */
    std::int32_t First(CDT::IDG::IdGeneratorC& entry) const;
    /** Handle of the entry after this one; -1 after the last. */
    std::int32_t Next(std::int32_t handle, CDT::IDG::IdGeneratorC& entry) const;
    bool GetAt(std::int32_t handle, CDT::IDG::IdGeneratorC& entry) const;
    /** The entry keeps its unique id. */
    bool SetAt(std::int32_t handle, const CDT::IDG::IdGeneratorC& entry);

    /** Handle of the new template, -1 when it could not be kept. */
    std::int32_t CreateNew(const StringC& id, CPI::eIdTemplateIncType type, std::int32_t increment,
                           CPI::eIdTemplateMode mode, std::uint8_t cursor);
    /** Built-in entries stay. */
    bool Delete(std::int32_t handle);

    std::int32_t GetHandle(const UniqueIdT& id) const;
    /** Puts the default templates in the place of all others. */
    bool createDefault();

    /** Gives the template of this handle. When there is none, as for -1, it is the one that the active set
     * uses for the category, and its handle. */
    void GetCurrent(CPI::eIdTemplateCategory category, CDT::IDG::IdGeneratorC& entry,
                    std::int32_t* handle) const;
};

}  // namespace CCF::IDG
