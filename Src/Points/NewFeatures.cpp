/*
 * Makes new lines and areas, works out the code by which one is known, and words the messages
 * about them. A code stored with the feature itself comes first; without one, the codes of its
 * points decide. NameBefore and NamesBefore work in two steps: called ahead of a change they
 * record the names, and the function they return, called after it, compares and gives a message or
 * an empty string. Ids and new features belong to MeasJob(), while the functions that compare
 * names take the job as an argument.
 */
#include "Points/NewFeatures.h"

#include "CodesOfPoints.h"

#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_LineworkMarks.h"
#include "PointEntry/FWK_CodeValues.h"
#include "Points/FWK_FeatureDialogs.h"
#include "Points/FWK_IdGenerator.h"
#include "Points/FWK_LineworkHelper.h"
#include "Points/FWK_PointsOfId.h"
#include "Settings/FWK_CodingSettings.h"

#include "GUI_Desktop.h"
#include "GUI_Dialog.h"
#include "OBS_Later.h"
#include "PRF_Controller.h"
#include "Tokens/Points.h"

namespace FWK {

StringC NextFeatureId(DMFeatureTypeT type, const StringC& code, const StringC& text)
{
    // The generator works on a model of its own, which is dropped on return; only the id is kept.
    PointIdModelC model;
    IdGeneratorC ids(type == DMF_Areas ? CPI::ID_TEMPLATE_AREAS : CPI::ID_TEMPLATE_LINES, &model, MeasJob());
    ids.SetCodeBase(code, text);
    ids.GenerateFirstPointId();
    ids.GenerateNextPointIdBeforeStore(nullptr);
    return model.GetPointId();
}

StringC ChooseFeatureId(DMFeatureTypeT type, const StringC& code, const StringC& text)
{
    // The generated id is taken without asking when it is still new in the job. Otherwise the user
    // enters one, and an empty string means that he left the dialog without confirming, so callers
    // must check for it before they create anything.
    const StringC id = NextFeatureId(type, code, text);
    const LineworkHelperC::LineworkAutoLogLockC lock;
    if (IsNewFeatureId(id, type, MeasJob()))
        return id;
    DMFeatureNameModalDialogC dialog(type, MeasJob());
    return dialog.Execute(GUI::DesktopC::Instance()->GetCurrentWindow(), false) == EC_KEY_CONT
               ? dialog.GetFeatureName()
               : StringC();
}

ODM::DbFeatureRefC CreateFeature(DMFeatureTypeT type, const StringC& id, double time,
                                 const SDI::DisplayAttributesC& style)
{
    auto* feature = ODM::DbFeatureC::CreateFeature(MeasJob());
    feature->SetFeatureId(id);
    feature->SetCreationTime(time);
    feature->SetModificationTime(time);
    feature->SetFeatureType(ODM::DbFeatureC::FT_Ordinary);
    feature->SetStoredPointKind(ODM::DbFeatureC::SPK_All);
    feature->ModifyStatus(ODM::DbFeatureC::ST_ByHand, 0);
    NoteBending(*feature, {});
    feature->SetDisplayAttributes(style);
    // Only the geometry depends on the type here; everything set above is the same for lines and
    // areas. The shape starts without segments.
    if (type == DMF_Areas)
        feature->SetGeometry(GMP::RefCountPtrC<GMP::GeometryC>(new GMP::Area2DC));
    else
        feature->SetGeometry(GMP::RefCountPtrC<GMP::GeometryC>(new GMP::Polyline2DC));
    return feature;
}

ODM::DbTechnicalPointRefC CodedPointOf(const ODM::DbFeatureC& feature)
{
    // The first vertex with a code wins, in the order of the corners; null when no point has one.
    for (const auto& vertex : VerticesOf(feature)) {
        const auto point = ODM::DbTechnicalPointExtentC(MeasJob()).CreateRefForUniqueId(vertex.GetID());
        if (point.Ptr() && CodeOf(point).Ptr())
            return point;
    }
    return {};
}

ODM::DbCodeInstanceRefC DrawnAs(const ODM::DbFeatureRefC& feature)
{
    const auto code = CodeOf(feature);
    return code.Ptr() ? code : CodeOfPoints(feature);
}

std::function<PRF::DrawnByPointsT(const ODM::DbFeatureC&)> CodesByPoints(const ODM::DbDatabaseC* job)
{
    using PointsT = std::set<unsigned long>;
    // The returned function keeps the junctions of the whole job from its first call on. That
    // saves reading all features again for each one asked about, but later changes to corners go
    // unnoticed: use one such function for a single pass and get a new one after a change.
    return [job, junctions = std::optional<PointsT>(), shared = PointsT()](const auto& feature) mutable {
        if (!junctions) {
            auto features = ODM::DbFeaturePointsC(job).GetAll();
            // This must come before the sorting below, which gives up the order of the corners.
            junctions = Junctions(features);
            // In order, the first corner of an area that ends there again counts once.
            for (auto& each : features)
                std::ranges::sort(each.points);
            shared = Junctions(features);
        }
        PRF::DrawnByPointsT drawn;
        const auto code = StringOf(&feature, *junctions, job);
        if (code.IsNull())
            return drawn;
        const auto descriptor = code->GetDescriptor();
        drawn.code = descriptor->GetCodeId();
        // Trees along a fence drawn by hand keep their girth.
        if (!descriptor->GetStringableFlag())
            return drawn;
        for (const auto& vertex : VerticesOf(feature)) {
            // A corner may have the number of the plot beside this one.
            const auto at = shared.contains(vertex.GetID()) ? ODM::DbCodeInstanceRefC() : CodeAt(vertex, job);
            // Corners with a different code, without one, or shared with other features add
            // nothing, so atPoints may be shorter than the list of corners, or empty.
            if (at.Ptr() && at->GetDescriptor() == descriptor)
                drawn.atPoints.push_back(at);
        }
        return drawn;
    };
}

std::function<StringC()> NameBefore(const ODM::DbFeatureRefC& feature, const ODM::DbDatabaseC* job)
{
    // A feature with a code of its own keeps its name whatever happens to its points, so the empty
    // name recorded here silences the message later.
    const StringC name = CodeOf(feature).Ptr() ? StringC() : CodesByPoints(job)(*feature).code;
    return [=] {
        // A new CodesByPoints reads the job as it is now. If the points of a line known as KERB
        // now say FENCE, the message names FENCE; if they give no code any more, it says that KERB
        // is lost.
        const StringC now = CodesByPoints(job)(*feature).code, id = feature->GetFeatureId();
        if (name.IsEmpty() || now == name)
            return StringC();
        return now.IsEmpty() ? StringC().Format(StringC(0, LOST_CODE_TOK), id, name)
                             : StringC().Format(StringC(0, KNOWN_AS_NOW_TOK), id, now);
    };
}

std::function<StringC()> NamesBefore(const ODM::DbTechnicalPointRefC& point, const ODM::DbDatabaseC* job)
{
    // A corner may be another measurement of the point.
    std::set<unsigned long> ofId;
    const PointsOfIdC measurements(DBCommonFunctionsC::GetPointId(point), job);
    for (const auto& each : measurements.GetAll())
        ofId.insert(each.GetUniqueId());
    std::vector<std::pair<ODM::DbFeatureRefC, StringC>> names;
    // One function serves all features of the loop, so the junctions are worked out once.
    const auto byPoints = CodesByPoints(job);
    for (const auto& [id, corners] : ODM::DbFeaturePointsC(job).GetAll()) {
        if (std::ranges::none_of(corners, [&](unsigned long corner) { return ofId.contains(corner); }))
            continue;
        const auto feature = ODM::DbFeatureExtentC(job).CreateRefForUniqueId(id);
        if (CodeOf(feature).IsNull())
            names.emplace_back(feature, byPoints(*feature).code);
    }
    // The list is copied into the returned function, which reports only the first feature with
    // another name. Unlike NameBefore, it says nothing of one that has lost its code.
    return [job, names] {
        const auto byPointsNow = CodesByPoints(job);
        for (const auto& [feature, name] : names) {
            const StringC now = byPointsNow(*feature).code;
            if (!name.IsEmpty() && !now.IsEmpty() && now != name)
                return StringC().Format(StringC(0, KNOWN_AS_NOW_TOK), feature->GetFeatureId(), now);
        }
        return StringC();
    };
}

StringC CodeToGoOn(const ODM::DbCodeInstanceC& code)
{
    const auto descriptor = code.GetDescriptor();
    // A point code that draws nothing, such as TREE, goes on without its string, as there is no
    // line to tell apart by it.
    const bool draws = descriptor->GetIntendedUse() != ODM::DbCodeDescriptorC::IUK_PointCode ||
                       descriptor->GetStringableFlag();
    const auto values = StoredValues(code);
    const size_t string = draws ? CodingSettings().GetStringAttrib() : 0;
    // The setting counts attributes from 1, with 0 for none, hence the check and the -1. KERB with
    // the string 2 gives "KERB 2"; with an empty value just "KERB".
    const StringC text =
        string > 0 && string <= values.size() ? AttributeText(values[string - 1]) : StringC();
    return descriptor->GetCodeId() + (text.IsEmpty() ? StringC() : L" " + text);
}

void CloseAll()
{
    LinesAreasManagerC::Instance()->CloseAllLines();
    LinesAreasManagerC::Instance()->CloseAllAreas();
}

StringC TextAbout(const ODM::DbFeatureRefC& feature, unsigned short textTok, const StringC& value)
{
    // The feature must not be null, as its id is read below; TellOfFeatures checks this first. The
    // code is added in brackets, such as " (KERB)", and left out when there is none.
    const auto own = CodeOf(feature);
    const auto code = own.Ptr() ? own : CodeOfPoints(feature);
    return StringC().Format(StringC(0, textTok), feature->GetFeatureId(),
                            code.Ptr() ? L" (" + code->GetDescriptor()->GetCodeId() + L")" : StringC(),
                            value);
}

void TellOfFeatures(unsigned short messageTok, const ODM::DbFeatureRefC& feature)
{
    const StringC text = feature.IsNull() ? StringC(0, messageTok) : TextAbout(feature, messageTok);
    // Three messages have a shorter wording for when space is scarce. For the others brief equals
    // text, so they are never shortened.
    TellOfFeatures(text, messageTok == OTHER_CODE_CLOSES_TOK     ? StringC(0, LINES_CLOSED_BY_CODE_TOK)
                         : messageTok == LINE_OPENED_BY_CODE_TOK ? StringC(0, LINE_OPENED_TOK)
                         : messageTok == AREA_OPENED_BY_CODE_TOK ? StringC(0, AREA_OPENED_TOK)
                                                                 : text);
}

void TellOfFeatures(const StringC& text, const StringC& brief)
{
    // More is cut in the middle, where the stored point stands: then the advice gives way.
    constexpr int MOST_LETTERS = 80;
    Tell(text);
    // What is shown next, such as the stored point, may replace the message, so it is put in front
    // of that text afterwards. The strings are captured by value because this function has
    // returned by then.
    OBS::Later([text, brief] {
        const GUI::DesktopC& desktop = *GUI::DesktopC::Instance();
        GUI::DialogC* const page = desktop.GetCurrentWindow();
        const StringC told = page ? page->pageMessage() : StringC();
        const StringC& since = told.IsEmpty() ? desktop.GetMessageText() : told;
        // Nothing is added when the message is still there. A text of 50 letters before one of 29
        // stays whole; before one of 30 the sum reaches 80 and brief is used.
        if (page && since.Find(text) < 0)
            page->ShowMsgStr((text.GetLength() + since.GetLength() < MOST_LETTERS ? text : brief) + L" " +
                             since);
    });
}

void OpenAlone(const ODM::DbFeatureRefC& feature, DMFeatureTypeT type, unsigned short messageTok)
{
    // Closing comes first, so that the feature opened next is not closed along with the others.
    LinesAreasManagerC::Instance()->CloseOwn();
    if (type == DMF_Areas)
        LinesAreasManagerC::Instance()->OpenArea(feature);
    else
        LinesAreasManagerC::Instance()->OpenLine(feature);
    TellOfFeatures(messageTok, feature);
}

bool Draws(const ODM::DbCodeDescriptorC& code, DMFeatureTypeT type)
{
    using CodeT = ODM::DbCodeDescriptorC;
    const bool areas = type == DMF_Areas;
    // Codes for lines or areas draw by their intended use alone; a point code draws the type that
    // its stringable flag names. An area code therefore answers false for lines.
    return code.GetIntendedUse() == (areas ? CodeT::IUK_AreaCode : CodeT::IUK_LineCode) ||
           (code.GetIntendedUse() == CodeT::IUK_PointCode &&
            code.GetStringableFlag() == (areas ? CodeT::SF_Areas : CodeT::SF_Lines));
}

SDI::DisplayAttributesC StyleOf(const ODM::DbCodeDescriptorC* code, DMFeatureTypeT type)
{
    // Without a code, or with one that draws the other type, the default attributes apply: a line
    // does not take the style of an area code.
    return code && Draws(*code, type) ? code->GetDisplayAttributes() : SDI::DisplayAttributesC();
}

}  // namespace FWK
