/*
 * A dialog with four boxes whose choices are kept in a temporary archive record: RefreshControls
 * reads them and UpdateData writes them. The record holds bare numbers in the order of LABELS, so
 * both methods must run through the boxes alike.
 */
#include "PerformanceTest.h"

#include "Framework/FWK_ArchiveRecords.h"

#include "CPI_Archive.h"
#include "Tokens/common.h"
#include "UTL_Log.h"

namespace FWK {

namespace {

constexpr const wchar_t* LABELS[] = {L"Perfor. Test", L"Rectangle flt.", L"Point symbols", L"With spatial"};
// The index in LABELS of the one line that offers numbers of points and not yes or no.
constexpr int RECTANGLE = 1;
constexpr int COUNTS[] = {10, 50, 100, 200, 500, 1000, 10000};

// What the record holds for a line with two choices
constexpr int NO = -1;
// Yes is 0 in the record but the second entry in the box, so both directions have to convert.
constexpr int YES = 0;

}  // namespace

PerformanceTestDlgC::PerformanceTestDlgC()
{
    SetCaptionTok(CONFIG_CAPTION_TOK);
    SetTitleStr(L"Performance Test");
    SetFunctionKey(KEY_F1, CONT_TOK);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
    for (int i = 0; i < int(std::size(LABELS)); ++i) {
        auto* const line = new GUI::ComboLineCtrlC(GUI::IC_ComboBox, i + 1);
        line->GetTextCtrl()->SetTextStr(LABELS[i]);
        GUI::ComboBoxCtrlC* const box = m_apoBoxes[size_t(i)] = line->GetComboBoxInputCtrl();
        box->AddItemTok(NO_TOK, 0);
        // No is entry 0 and COUNTS[n] is entry n + 1, so 500 is stored as 5.
        for (int count = 0; i == RECTANGLE && count < int(std::size(COUNTS)); ++count)
            box->AddItemStr(StringC().Format("%d from 10000", COUNTS[count]));
        if (i != RECTANGLE)
            box->AddItemTok(YES_TOK, 0);
        box->SetSelectedIndex(0);
        AddCtrl(line);
    }
}

void PerformanceTestDlgC::RefreshControls()
{
    CPI::TemporaryArchiveC record(0, TMP_MAP_TEST);
    // Without a stored record the boxes keep what they show, at first the entry No.
    if (record.Load()) {
        for (int i = 0; i < int(m_apoBoxes.size()); ++i) {
            int value = 0;
            record >> value;
            // The comparison gives 1 for Yes and 0 for No, which are the indices of these entries.
            m_apoBoxes[size_t(i)]->SetSelectedIndex(i == RECTANGLE ? value : value == YES);
        }
    }
    StandardDialogC::RefreshControls();
}

void PerformanceTestDlgC::UpdateData()
{
    CPI::TemporaryArchiveC record(0, TMP_MAP_TEST);
    record.SetVersionNumber(1);
    for (int i = 0; i < int(m_apoBoxes.size()); ++i) {
        const int chosen = m_apoBoxes[size_t(i)]->GetSelectedId();
        record << (i == RECTANGLE ? chosen : chosen ? YES : NO);
    }
    UTL_CHECK(record.Store());
}

void PerformanceTestDlgC::OnF1Pressed()
{
    UpdateData();
    Close(EC_KEY_CONT);
}

}  // namespace FWK
