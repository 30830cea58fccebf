/*
 * Shows codes as a table whose rows come from a CodesIteratorC. InitTable chooses the columns by
 * the kind of list, the linework setting and the device, while GetRow fills the cells of every
 * column, shown or not. Marks are kept by unique string, since ids may repeat.
 */
#include "Coding/FWK_CodesCtrl.h"

#include "CodeKinds.h"

#include "Framework/FWK_ListView.h"
#include "Jobs/FWK_ListReading.h"
#include "PointEntry/FWK_CodeValues.h"

#include "CPI_Properties.h"
#include "GUI_Edit.h"

namespace FWK {

namespace {

using ODM::DbCodeDescriptorC;

// These numbers tie the headings of InitTable to the cells of GetRow, so both must use the same
// ones.
enum ColumnT {
    COL_Code = 0,
    COL_Description = 1,
    COL_QuickCode = 2,
    COL_Group = 3,
    COL_Kind = 4,
    COL_LastUse = 5,
    COL_Stringable = 6
};

constexpr wchar_t NOT_STRINGABLE[] = L"----";

StringC TextOrNone(const StringC& text) { return text.IsEmpty() ? StringC(NO_VALUE) : text; }

StringC KindOf(const DbCodeDescriptorC& code)
{
    const CodeKindT* const kind = FindCodeKind(code.GetIntendedUse());
    return kind ? StringC(0, kind->name) : StringC();
}

/** Without the seconds. */
StringC LastUseOf(const DbCodeDescriptorC& code)
{
    // Length of the colon and two digits at the end: a text ending in 10:15:30 is cut to 10:15.
    constexpr int SECONDS = 3;
    const double time = code.GetLastUsageTime();
    // Zero stands for a code that has not been used yet.
    if (time == 0)
        return NO_VALUE;
    const StringC text = GUI::EditDateCtrlC::Date2String(time) + L" " + GUI::EditTimeCtrlC::Time2String(time);
    return text.Left(text.GetLength() - SECONDS);
}

StringC StringableOf(const DbCodeDescriptorC& code)
{
    switch (code.GetStringableFlag()) {
    case DbCodeDescriptorC::SF_Lines:
        return StringC(0, STRINGABLE_TO_LINES_TOK);
    case DbCodeDescriptorC::SF_Areas:
        return StringC(0, STRINGABLE_TO_AREAS_TOK);
    default:
        return NOT_STRINGABLE;
    }
}

}  // namespace

CodesCtrlC::CodesCtrlC(ODM::DbDatabaseC* database, CodesIteratorConfigSetC* config)
    : GUI::ListDynCtrlC(new CodesIteratorC(database, config)), m_poConfig(config)
{
    SetNoneOption(config->GetNoneOption());
}

void CodesCtrlC::InitTable()
{
    AddColTok(CODE_TOK, 0, COL_Code);
    // Each view pairs the code with one further column, so the id stays visible while the user
    // switches views.
    const auto addView = [this](int column, unsigned short heading) {
        AddColTok(heading, 0, column);
        AddView(*this, {{ListColsT::CW_AUTO, ListColsT::AL_LEFT, COL_Code},
                        {ListColsT::CW_AUTO, ListColsT::AL_LEFT, column}});
    };
    // A list of last used codes shows the time of use in place of quick code and group.
    const bool lastUsed = m_poConfig->GetDialogType() == CodesIteratorConfigSetC::CD_LastUsed;
    addView(COL_Description, CODE_DESCRIPTION_TOK);
    if (lastUsed) {
        addView(COL_LastUse, LAST_USE_TOK);
    } else {
        if (!CPI::HasProperty(CPI::PROP_REDUCED_GNSS))
            addView(COL_QuickCode, QUICK_CODE_TOK);
        addView(COL_Group, CODE_GROUP_TOK);
    }
    if (CodeConfigSetC::GetLinework() == CL_On)
        addView(COL_Kind, CODE_TYPE_TOK);
    addView(COL_Stringable, STRINGABLE_TOK);
    // The two kinds of list have different views and therefore separate configuration numbers.
    SetConfig(lastUsed ? 1 : 0);
}

bool CodesCtrlC::GetRow(GUI::ListIteratorC* iterator, GUI::RowC* row)
{
    return ReadForList([&] {
        const DbCodeDescriptorC* const code = static_cast<CodesIteratorC*>(iterator)->GetCurrentCode();
        // False tells the list that there is no row at the iterator's place.
        if (!code)
            return false;
        const ODM::DbCodeGroupRefC group = code->GetCodeGroup();
        const bool hasAttributes = !code->GetCodeAttributeDescriptorSet()->IsEmpty();
        row->SetItemStr(COL_Code, code->GetCodeId());
        row->SetItemAddOn(COL_Code,
                          hasAttributes ? GUI::TextCtrlC::AO_HasAttributes : GUI::TextCtrlC::AO_None);
        row->SetItemStr(COL_Description, TextOrNone(code->GetDescription()));
        row->SetItemStr(COL_QuickCode, TextOrNone(code->GetWcharShortCut()));
        row->SetItemStr(COL_Group, group.Ptr() ? group->GetName() : StringC());
        row->SetItemStr(COL_Kind, KindOf(*code));
        row->SetItemStr(COL_LastUse, LastUseOf(*code));
        row->SetItemStr(COL_Stringable, StringableOf(*code));
        return true;
    });
}

void CodesCtrlC::Refresh(bool)
{
    // Must be read before the refresh, which may move the iterator. If the code no longer exists,
    // the search for it simply finds nothing.
    const StringC selected = GetSelectedStr(true);
    GetCodes().Refresh();
    if (!selected.IsEmpty())
        SetSelectedStr(selected, true);
}

DbCodeDescriptorC* CodesCtrlC::GetSelectedCode()
{
    // The "none" entry is not a record, so callers have to be ready for null.
    return GetCodes().IsNoneSelected() ? nullptr : GetCodes().GetCurrentCode();
}

}  // namespace FWK
