/*
 * Keeps the coding settings in one versioned record of a configuration set. A single list of
 * fields, VisitFields(), serves loading and saving through two visitors, so both go through the
 * record in the same order. After loading, the properties of the instrument override what it does
 * not support.
 */
#include "Config/FWK_ConfigCoding.h"

#include "Framework/FWK_ArchiveRecords.h"

#include "CPI_Archive.h"
#include "CPI_Properties.h"

namespace FWK {

namespace {

// Has to change whenever the fields in VisitFields() or their order do: the record has no field
// names, and one with another version is left unread.
constexpr unsigned long VERSION = 4;

struct ReaderT {
    // Numbers, enumerations and flags travel as a short, so their values must fit into one.
    // Strings take the overload below, which is preferred to a template.
    template <class Number>
    void operator()(Number& field) const
    {
        short value = 0;
        record >> value;
        field = static_cast<Number>(value);
    }
    void operator()(StringC& field) const { record >> field; }

    CPI::ArchiveC& record;
};

struct WriterT {
    template <class Number>
    void operator()(const Number& field) const
    {
        record << static_cast<short>(field);
    }
    void operator()(const StringC& field) const { record << field; }

    CPI::ArchiveC& record;
};

}  // namespace

OBS::SubjectC* ConfigCodingModelC::GetConfigChangedSubject()
{
    // One subject for the models of all configuration sets, created on first use.
    static OBS::SubjectC s_subject;
    return &s_subject;
}

// The order of these calls is the layout of the record.
template <class Visitor>
void ConfigCodingModelC::VisitFields(Visitor visit)
{
    visit(m_QuickCodeSetting);
    visit(m_Digits);
    visit(m_RecCode);
    visit(m_AttributesSetting);
    visit(m_CodingMethod);
    visit(m_bQuickCodingAllowed);
    visit(m_MandatorySetting);
    visit(m_Linework);
    for (StringC* flag :
         {&m_BeginLineFlag, &m_3ptCurveFlag, &m_ReOpenLastLineFlag, &m_EndLineFlag, &m_ContLineAreaFlag,
          &m_SplineFlag, &m_EndSplineFlag, &m_ContSplineFlag, &m_BeginAreaFlag, &m_ReOpenLastAreaFlag,
          &m_CloseAreaFlag}) {
        visit(*flag);
    }
    visit(m_StringAttrib);
}

void ConfigCodingModelC::ApplyInstrument()
{
    if (!CPI::HasProperty(CPI::PROP_CODING_MENU)) {
        m_CodingMethod = CCM_0;
        m_AttributesSetting = CAT_LastUsed;
    } else if (CPI::HasProperty(CPI::PROP_REDUCED_GNSS)) {
        m_Linework = CL_On;
    }
}

bool ConfigCodingModelC::LoadData()
{
    CPI::ConfigSetArchiveC record(0, SET_CODING);
    record.SetConfigSetProxy(GetConfigSetProxy());
    unsigned long version = 0;
    if (record.Load() && record.GetVersionNumber(version) && version == VERSION) {
        VisitFields(ReaderT{record});
    }
    // Comes after the record, so that stored settings cannot undo what the instrument dictates.
    ApplyInstrument();
    // A missing record or one of another version is no failure: the fields keep the values they
    // had.
    return true;
}

bool ConfigCodingModelC::SaveData()
{
    CPI::ConfigSetArchiveC record(0, SET_CODING);
    record.SetConfigSetProxy(GetConfigSetProxy());
    record.SetVersionNumber(VERSION);
    VisitFields(WriterT{record});
    const bool stored = record.Store();
    GetConfigChangedSubject()->NotifySync(0, 0);
    return stored;
}

}  // namespace FWK
