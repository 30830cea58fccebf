#include "Mountpoints.h"

#include "CCF_Configurator.h"
#include "CMN_Accessor.h"
#include "CPI_Results.h"
#include "GUI_ComboLine.h"
#include "GUI_Desktop.h"
#include "GUI_StandardDialog.h"
#include "GUI_TabbedDialog.h"
#include "GUI_TableDialog.h"
#include "Tokens/Receiver.h"

#include <span>

namespace FWK {

using SourceT = CDV::REL::NtripSourceT;

namespace {

// What the caster sends is shown in its own words, and codes in those of the standard.

struct FieldT {
    unsigned short label;
    StringC (*text)(const SourceT&);
};

template <auto field>
StringC plain(const SourceT& source)
{
    return source.*field;
}

template <auto field>
StringC yesUnless(const SourceT& source)
{
    return source.*field == '0' || source.*field == 'N' ? L"No" : L"Yes";
}

StringC authentication(const SourceT& source)
{
    return source.authentication == 'B' ? L"Basic" : source.authentication == 'N' ? L"None" : L"Digest";
}

StringC carrier(const SourceT& source)
{
    return source.carrier == '1' ? L"L1" : source.carrier == '2' ? L"L1 & L2" : L"No Phase";
}

StringC solution(const SourceT& source) { return source.solution == '0' ? L"Single Base" : L"Network"; }

StringC bitrate(const SourceT& source) { return StringC(source.bitrate) + L" Bits/sec"; }

StringC angle(const StringC& degrees, const wchar_t* positive, const wchar_t* negative)
{
    return degrees[0] == L'-' ? degrees.Mid(1) + negative : degrees + positive;
}

StringC latitude(const SourceT& source) { return angle(source.latitude, L"° North", L"° South"); }

StringC longitude(const SourceT& source) { return angle(source.longitude, L"° East", L"° West"); }

constexpr FieldT GENERAL[] = {{NTRIP_IDENTIFIER_TOK, plain<&SourceT::identifier>},
                              {NTRIP_FORMAT_TOK, plain<&SourceT::format>},
                              {NTRIP_MESSAGES_TOK, plain<&SourceT::formatDetails>},
                              {NTRIP_LOGIN_TOK, authentication},
                              {NTRIP_NMEA_TOK, yesUnless<&SourceT::nmea>},
                              {NTRIP_FEE_TOK, yesUnless<&SourceT::fee>},
                              {NTRIP_CARRIER_TOK, carrier},
                              {NTRIP_SYSTEM_TOK, plain<&SourceT::system>}};
constexpr FieldT LOCATION[] = {{NTRIP_NETWORK_TOK, plain<&SourceT::network>},
                               {NTRIP_COUNTRY_TOK, plain<&SourceT::country>},
                               {LATITUDE_TOK, latitude},
                               {LONGITUDE_TOK, longitude},
                               {NTRIP_SOLUTION_TOK, solution}};
constexpr FieldT FURTHER[] = {{NTRIP_GENERATOR_TOK, plain<&SourceT::generator>},
                              {NTRIP_COMPRESSION_TOK, plain<&SourceT::compression>},
                              {NTRIP_BITRATE_TOK, bitrate},
                              {NTRIP_INFORMATION_TOK, plain<&SourceT::misc>}};

class MountpntDlgC : public GUI::StandardDialogC {
public:
    explicit MountpntDlgC(std::span<const FieldT> fields) : m_vFields(fields)
    {
        SetCaptionTok(CONFIG_CAPTION_TOK);
        for (const FieldT& field : fields) {
            auto* const line = new GUI::ComboLineCtrlC(GUI::IC_String);
            line->GetTextCtrl()->SetTextTok(field.label);
            line->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
            AddCtrl(line);
            m_vLines.push_back(line);
        }
    }

    void ShowSource(const SourceT& source)
    {
        SetTitleStr(StringC(0, NTRIP_MOUNTPOINT_TOK) + L" " + source.mountpoint);
        for (std::size_t i = 0; i < m_vLines.size(); ++i)
            m_vLines[i]->GetStringInputCtrl()->SetString(m_vFields[i].text(source));
    }

private:
    std::span<const FieldT> m_vFields;
    std::vector<GUI::ComboLineCtrlC*> m_vLines;
};

/** One stream after the other. */
class MountpntControllerC : public GUI::ControllerC {
public:
    MountpntControllerC(GUI::ControllerC* parent, ConfigMountpntModelC* model, std::size_t selected)
        : ControllerC(parent), m_uSelected(selected)
    {
        SetModel(model);
        auto* const tabs = new GUI::TabbedDialogC;
        for (const auto& [tab, fields] : {std::pair(GENERAL_TAB_TOK, std::span<const FieldT>(GENERAL)),
                                          std::pair(LOCATION_TAB_TOK, std::span<const FieldT>(LOCATION)),
                                          std::pair(MORE_TAB_TOK, std::span<const FieldT>(FURTHER))}) {
            m_vPages.push_back(new MountpntDlgC(fields));
            tabs->AddPage(m_vPages.back(), tab);
        }
        AddDialog(0, tabs, true);
        SetFunctionKey(KEY_F1, CONT_TOK);
        SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
        showSelected();
    }

    void OnF1Pressed() override { Close(EC_KEY_CONT); }
    void OnF2Pressed() override
    {
        --m_uSelected;
        showSelected();
    }
    void OnF3Pressed() override
    {
        ++m_uSelected;
        showSelected();
    }

private:
    void showSelected()
    {
        auto& model = static_cast<ConfigMountpntModelC&>(*GetModel());
        const SourceT& source = model.m_vSources[m_uSelected];
        model.m_sMountpoint = source.mountpoint;
        for (MountpntDlgC* const page : m_vPages)
            page->ShowSource(source);
        SetFunctionKey(KEY_F2, FKDef(PREVIOUS_KEY_TOK, this, m_uSelected > 0));
        SetFunctionKey(KEY_F3, FKDef(NEXT_KEY_TOK, this, m_uSelected + 1 < model.m_vSources.size()));
    }

    std::size_t m_uSelected;
    std::vector<MountpntDlgC*> m_vPages;
};

}  // namespace

bool ConfigMountpntModelC::ReadSourceTable(const CCF::ConfigSetProxyPtrT& set)
{
    const GUI::HourGlasC hourGlass;
    m_vSources.clear();
    auto* const configurator = CMN::CommonSystemAccessorC::getCommonConfigurator();
    return configurator->requestNtripSourceTable(m_vSources, set) == RC_OK;
}

NtripSrcTableControllerC::NtripSrcTableControllerC(GUI::ControllerC* parent, ConfigMountpntModelC* model)
    : ControllerC(parent), m_poTable(new GUI::ListMultiColCtrlC)
{
    enum ColumnT { COLUMN_MOUNTPOINT, COLUMN_IDENTIFIER };
    SetModel(model);
    m_poTable->AddColTok(NTRIP_MOUNTPOINT_TOK, 0, COLUMN_MOUNTPOINT);
    m_poTable->AddColTok(NTRIP_IDENTIFIER_TOK, 0, COLUMN_IDENTIFIER);
    GUI::ListConfigColsC view;
    view.AddCol(GUI::ListConfigColsC::CW_13, GUI::ListConfigColsC::AL_LEFT, COLUMN_MOUNTPOINT);
    view.AddCol(GUI::ListConfigColsC::CW_AUTO, GUI::ListConfigColsC::AL_LEFT, COLUMN_IDENTIFIER);
    m_poTable->AddColConfig(view, true);
    m_poTable->SetConfig(0);
    for (unsigned short i = 0; i < model->m_vSources.size(); ++i) {
        m_poTable->AddRow(i);
        m_poTable->SetCellStr(COLUMN_MOUNTPOINT, i, model->m_vSources[i].mountpoint);
        m_poTable->SetCellStr(COLUMN_IDENTIFIER, i, model->m_vSources[i].identifier);
        if (model->m_sMountpoint == model->m_vSources[i].mountpoint)
            m_poTable->SetSelectedId(i);
    }
    auto* const page = new GUI::TableDialogC;
    page->SetCaptionTok(CONFIG_CAPTION_TOK);
    page->SetTitleTok(SOURCE_TABLE_TITLE_TOK);
    page->AddTable(m_poTable);
    AddDialog(0, page, true);
    m_oObserver.Attach(m_poTable->GetSubject());
    if (!model->m_vSources.empty()) {
        SetFunctionKey(KEY_F1, CONT_TOK);
        SetFunctionKey(KEY_F3, DETAILS_KEY_TOK);
    }
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
}

void NtripSrcTableControllerC::OnTable(unsigned short code, unsigned long)
{
    if (code == GUI::BaseCtrlC::NTF_ROW_ACCEPTED)
        OnF1Pressed();
}

void NtripSrcTableControllerC::OnF1Pressed()
{
    model().m_sMountpoint = model().m_vSources[m_poTable->GetSelectedId()].mountpoint;
    Close(EC_KEY_CONT);
}

void NtripSrcTableControllerC::OnF3Pressed()
{
    AddController(0, new MountpntControllerC(this, &model(), m_poTable->GetSelectedId()), true);
}

/** The stream looked at last stays selected. */
void NtripSrcTableControllerC::OnActiveControllerClosed(long id, long code)
{
    if (code == EC_KEY_CONT) {
        const auto found = std::ranges::find_if(model().m_vSources, [this](const SourceT& source) {
            return model().m_sMountpoint == source.mountpoint;
        });
        m_poTable->SetSelectedId(static_cast<unsigned short>(found - model().m_vSources.begin()));
    }
    DestroyController(id);
}

}  // namespace FWK
