/*
 * Shows the source table of an NTRIP caster as a list of streams and, on request, the details of
 * one stream on three tabs. ReadSourceTable fills the model, and the list controller then shows
 * it, so the table has to be read before that controller is built. The mountpoint in the model is
 * the link between both views: the list marks the stream with that name, and paging through the
 * details changes it.
 */
#include "Mountpoints.h"

#include "Settings/FWK_Form.h"
#include "Settings/FWK_FormPage.h"

#include "CCF_Configurator.h"
#include "CMN_Accessor.h"
#include "CPI_Results.h"
#include "GUI_Desktop.h"
#include "GUI_TabbedDialog.h"
#include "Tokens/Gui.h"
#include "Tokens/Receiver.h"

namespace FWK {

using SourceT = CDV::REL::NtripSourceT;

namespace {

// What the caster sends is shown in its own words, and codes in those of the standard.

struct FieldT {
    // A row of a details tab: the token of its label and the function that makes its text from a
    // stream.
    unsigned short label;
    StringC (*text)(const SourceT&);
};

// The member is a template argument, so each instance is an ordinary function that fits into the
// tables of FieldT and into the columns of the list.
template <auto field>
StringC Plain(const SourceT& source)
{
    return source.*field;
}

template <auto field>
StringC YesUnless(const SourceT& source)
{
    // Only '0' and 'N' give "No"; any other character counts as yes.
    return source.*field == '0' || source.*field == 'N' ? L"No" : L"Yes";
}

StringC Authentication(const SourceT& source)
{
    // Whatever is neither 'B' nor 'N' is shown as "Digest". Carrier and Solution likewise have a
    // last text that takes all remaining codes.
    return source.authentication == 'B' ? L"Basic" : source.authentication == 'N' ? L"None" : L"Digest";
}

StringC Carrier(const SourceT& source)
{
    return source.carrier == '1' ? L"L1" : source.carrier == '2' ? L"L1 & L2" : L"No Phase";
}

StringC Solution(const SourceT& source) { return source.solution == '0' ? L"Single Base" : L"Network"; }

StringC Bitrate(const SourceT& source)
{
    return StringC(source.bitrate) + L" " + StringC(0, BITS_PER_SECOND_UNIT_TOK);
}

// Works on the text and not on a number, so the digits stay as the caster sent them. "-33.5" as a
// latitude loses its sign and becomes "33.5° South"; "33.5" becomes "33.5° North".
StringC Angle(const StringC& degrees, const wchar_t* positive, const wchar_t* negative)
{
    return degrees[0] == L'-' ? degrees.Mid(1) + negative : degrees + positive;
}

StringC Latitude(const SourceT& source) { return Angle(source.latitude, L"° North", L"° South"); }

StringC Longitude(const SourceT& source) { return Angle(source.longitude, L"° East", L"° West"); }

constexpr FieldT GENERAL[] = {{NTRIP_IDENTIFIER_TOK, Plain<&SourceT::identifier>},
                              {NTRIP_FORMAT_TOK, Plain<&SourceT::format>},
                              {NTRIP_MESSAGES_TOK, Plain<&SourceT::formatDetails>},
                              {NTRIP_LOGIN_TOK, Authentication},
                              {NTRIP_NMEA_TOK, YesUnless<&SourceT::nmea>},
                              {NTRIP_FEE_TOK, YesUnless<&SourceT::fee>},
                              {NTRIP_CARRIER_TOK, Carrier},
                              {NTRIP_SYSTEM_TOK, Plain<&SourceT::system>}};
constexpr FieldT LOCATION[] = {{NTRIP_NETWORK_TOK, Plain<&SourceT::network>},
                               {NTRIP_COUNTRY_TOK, Plain<&SourceT::country>},
                               {LATITUDE_TOK, Latitude},
                               {LONGITUDE_TOK, Longitude},
                               {NTRIP_SOLUTION_TOK, Solution}};
constexpr FieldT FURTHER[] = {{NTRIP_GENERATOR_TOK, Plain<&SourceT::generator>},
                              {NTRIP_COMPRESSION_TOK, Plain<&SourceT::compression>},
                              {NTRIP_BITRATE_TOK, Bitrate},
                              {NTRIP_INFORMATION_TOK, Plain<&SourceT::misc>}};

class MountpntDlgC : public FormPageC {
public:
    // Takes the pointer to the stream by reference. The rows follow it anew at each refresh, so
    // the controller can turn to another stream without building new pages. It must not be null
    // when the rows are refreshed. The rows also keep references to the fields, which therefore
    // have to be tables that outlive the page.
    MountpntDlgC(std::span<const FieldT> fields, const SourceT*& source)
    {
        SetCaptionTok(CONFIG_CAPTION_TOK);
        for (const FieldT& field : fields)
            AddShown(field.label, [&field, &source] { return field.text(*source); });
        // The title names the stream, so it is set again at each refresh. There is nothing to
        // write back.
        AddField([this, &source] { SetTitleStr(Named(NTRIP_MOUNTPOINT_TOK, source->mountpoint)); }, [] {});
    }
};

/** The details of one stream; F2 and F3 go to the one before and the next. */
class MountpntControllerC : public GUI::ControllerC {
public:
    MountpntControllerC(GUI::ControllerC* parent, ConfigMountpntModelC* model, std::size_t selected)
        : ControllerC(parent)
    {
        SetModel(model);
        for (const auto& [tab, fields] : {std::pair(GENERAL_TAB_TOK, std::span<const FieldT>(GENERAL)),
                                          std::pair(LOCATION_TAB_TOK, std::span<const FieldT>(LOCATION)),
                                          std::pair(MORE_TAB_TOK, std::span<const FieldT>(FURTHER))})
            m_poTabs->AddPage(new MountpntDlgC(fields, m_poSource), tab);
        m_poTabs->SetHelpTok(MOUNTPOINT_HELP_TOK);
        AddDialog(0, m_poTabs, true);
        SetFunctionKey(KEY_F1, CONT_TOK);
        SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
        // Comes last because it needs the model and the finished tabs.
        select(selected);
    }

    void OnF1Pressed() override { Close(EC_KEY_CONT); }
    // The place is unsigned, and 0 - 1 would wrap around to a huge index. The key is therefore
    // active only when there is a stream before this one, and F3 only when there is one after it.
    void OnF2Pressed() override { select(m_uSelected - 1); }
    void OnF3Pressed() override { select(m_uSelected + 1); }

private:
    // The place must be a valid index into the sources of the model. The stream becomes the chosen
    // mountpoint at once, and the tabs are refreshed only after the pointer has moved.
    void select(std::size_t place)
    {
        auto& model = static_cast<ConfigMountpntModelC&>(*GetModel());
        m_uSelected = place;
        // Points into the vector of the model, so the source table must not be read again while
        // the details are open.
        m_poSource = &model.m_vSources[place];
        model.m_sMountpoint = m_poSource->mountpoint;
        m_poTabs->RefreshControls();
        SetFunctionKey(KEY_F2, FKDef(PREVIOUS_KEY_TOK, this, place > 0));
        // With three streams the last place is 2, and 2 + 1 < 3 is false.
        SetFunctionKey(KEY_F3, FKDef(NEXT_KEY_TOK, this, place + 1 < model.m_vSources.size()));
    }

    GUI::TabbedDialogC* m_poTabs = new GUI::TabbedDialogC;
    std::size_t m_uSelected = 0;
    const SourceT* m_poSource = nullptr;
};

}  // namespace

bool ConfigMountpntModelC::ReadSourceTable(const CCF::ConfigSetProxyPtrT& set)
{
    const GUI::HourGlasC hourGlass;
    // Emptied first, so that a failed request does not leave the streams of an earlier one in the
    // list.
    m_vSources.clear();
    auto* const configurator = CMN::CommonSystemAccessorC::getCommonConfigurator();
    return configurator->requestNtripSourceTable(m_vSources, set) == RC_OK;
}

NtripSrcTableControllerC::NtripSrcTableControllerC(GUI::ControllerC* parent, ConfigMountpntModelC* model)
    : ControllerC(parent),
      m_poSources(new RecordListPageC<SourceT>(
          *this, CONFIG_CAPTION_TOK, SOURCE_TABLE_TITLE_TOK,
          {{NTRIP_MOUNTPOINT_TOK, GUI::ListConfigColsC::CW_13, Plain<&SourceT::mountpoint>},
           {NTRIP_IDENTIFIER_TOK, GUI::ListConfigColsC::CW_AUTO, Plain<&SourceT::identifier>}}))
{
    SetModel(model);
    m_poSources->SetHelpTok(MOUNTPOINTS_HELP_TOK);
    AddDialog(0, m_poSources, true);
    // An empty table is still shown, but without the keys that need a stream.
    if (!model->m_vSources.empty()) {
        SetFunctionKey(KEY_F1, CONT_TOK);
        SetFunctionKey(KEY_F3, DETAILS_KEY_TOK);
    }
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
    fill();
}

void NtripSrcTableControllerC::fill()
{
    // Marks the stream whose mountpoint the model holds, which is the user's earlier choice or the
    // one whose details were shown last.
    m_poSources->Show(model().m_vSources,
                      [this](const SourceT& source) { return model().m_sMountpoint == source.mountpoint; });
}

void NtripSrcTableControllerC::OnF1Pressed()
{
    // With nothing marked the key has no effect and the list stays open.
    if (const SourceT* const marked = m_poSources->GetMarked()) {
        model().m_sMountpoint = marked->mountpoint;
        Close(EC_KEY_CONT);
    }
}

void NtripSrcTableControllerC::OnF3Pressed()
{
    // The selected id of the table is used as the index into the sources, so ids and places in the
    // vector have to agree.
    AddController(0, new MountpntControllerC(this, &model(), m_poSources->GetTable()->GetSelectedId()), true);
}

/** The stream whose details were shown last stays marked. */
void NtripSrcTableControllerC::OnActiveControllerClosed(long id, long code)
{
    // The details have put another mountpoint into the model, and filling the list again moves the
    // mark there.
    if (code == EC_KEY_CONT)
        fill();
    DestroyController(id);
}

}  // namespace FWK
