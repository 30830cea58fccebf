/*
 * Runs the dialogs that create and edit a line or an area. The base controller builds the pages
 * with Begin and then AddCode, in that order, and F1 checks the ID, takes the code and stores
 * everything in one transaction. The derived controllers supply Write, which runs inside that
 * transaction, and OnStored, which runs after it has succeeded. The null state of m_oStored
 * separates the two cases at the start: a new feature has no points page, a stored one has.
 */
#include "DataManagement/FWK_FeaturePages.h"

#include "DialogPage.h"
#include "FeatureParts.h"

#include "Coding/FWK_EnterAttributes.h"
#include "Coding/FWK_StdCode.h"
#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_UserChanges.h"
#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_CodeConfigSet.h"
#include "Jobs/FWK_CodeOf.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_LinesAreasManager.h"
#include "Jobs/FWK_LineworkMarks.h"
#include "Jobs/FWK_SystemOfJob.h"
#include "Jobs/FWK_TransactionManager.h"
#include "Points/FWK_AverageHelper.h"
#include "Points/FWK_DMRecords.h"
#include "Points/FWK_FeatureDialogs.h"
#include "Points/FWK_PointsOfId.h"
#include "Points/FeaturesOnPoints.h"
#include "Points/NewFeatures.h"
#include "Settings/FWK_CodingSettings.h"

#include "GUI_Desktop.h"
#include "Tokens/DataManagement.h"

namespace FWK {

namespace {

using ODM::DbFeatureC;

constexpr int TAB_GENERAL = 0;

const ControllerFactoryC<DMFeatureEditControllerC, CTL_EDIT_LINE_AREA> s_editFeature;

StringC LastUsedCode(DMFeatureTypeT type)
{
    CodeConfigSetC record;
    record.LoadTempConfig();
    return type == DMF_Areas ? record.GetLastStoredAreaCode() : record.GetLastStoredLineCode();
}

// Marks the first point as the beginning and, if isEnded is set, the last point as the end. The ID
// of a vertex serves as the unique ID of its point.
void MarkEnds(const GMP::SegmentCollectionC& shape, DMFeatureTypeT type, bool isEnded,
              const ODM::DbDatabaseC* job)
{
    const auto vertices = shape.vertices();
    const auto mark = [job](const GMP::VertexC& vertex, LineworkFlagT flag) {
        MarkPoint(ODM::DbTechnicalPointExtentC(job).CreateRefForUniqueId(vertex.GetID()), flag);
    };
    // A shape without vertices has neither a first nor a last point to mark.
    if (!vertices.empty()) {
        mark(vertices.front(), type == DMF_Areas ? LWF_BeginArea : LWF_BeginLine);
        if (isEnded)
            mark(vertices.back(), type == DMF_Areas ? LWF_CloseArea : LWF_EndLine);
    }
}

}  // namespace

// The list of the new feature's own type gets the ID, the other list is told to update with an
// empty one.
void TellListsOfNew(DMFeatureTypeT type, const StringC& id)
{
    auto* lists = DataManagementNotifyC::Instance();
    if (type == DMF_Areas) {
        lists->UpdateList(lists->NC_UPDATE_LINE_LIST, {});
        lists->UpdateList(lists->NC_UPDATE_AREA_LIST_ITR, id);
    } else {
        lists->UpdateList(lists->NC_UPDATE_LINE_LIST_ITR, id);
        lists->UpdateList(lists->NC_UPDATE_AREA_LIST, {});
    }
}

// Both

void DMFeatureControllerC::Begin(DMFeatureTypeT type, const ODM::DbFeatureRefC& stored, ODM::DbDatabaseC* job,
                                 const StringC& wantedId)
{
    // Type and job are set first, because the pages below are built from them.
    m_eType = type;
    m_oJob.Use(job);
    m_oStored = stored;
    SetFunctionKey(KEY_F1, STORE_KEY_TOK);
    // A new feature gets the general page only, and m_poPoints stays unset. IsChanged and
    // OnF1Pressed test that pointer, and the code page added later has index 1 here but 2 for a
    // stored feature.
    if (stored.IsNull()) {
        const auto ids = type == DMF_Areas ? CPI::ID_TEMPLATE_AREAS : CPI::ID_TEMPLATE_LINES;
        m_poGeneral = new FeatureGeneralPageC(type, std::make_unique<NewIdC>(ids, GetJob(), wantedId));
        AddPage(new DialogPageC(m_poGeneral), 0, GENERAL_TAB_TOK);
        return;
    }
    m_poGeneral = new FeatureGeneralPageC(type, stored);
    AddPage(new DialogPageC(m_poGeneral), 0, GENERAL_TAB_TOK);
    m_poPoints = new FeaturePointsPageC(type, stored, GetJob());
    AddPage(m_poPoints, 0, POINTS_TAB_TOK);
}

// Needs the general page and m_oStored from Begin. The default code matters only on the page where
// codes are chosen, not when they are typed.
void DMFeatureControllerC::AddCode(bool typed, const StringC& defaultCode)
{
    const DlgT page = m_eType == DMF_Areas ? DLG_AreaCode : DLG_LineCode;
    if (typed) {
        m_poCode = new BaseStdCodeControllerC(this, GetJob(), page);
    } else {
        const auto code = CodeOf(m_oStored);
        auto* chosen = new EnterAttributsControllerC(this, GetJob(), page, &code, false, true);
        // The default is for features without a code; an existing code must not be replaced by it.
        if (code.IsNull())
            chosen->SetDefaultCode(defaultCode);
        m_poCode = chosen;
    }
    AddPage(m_poCode, 0, CODE_TAB_TOK);
    SelectPage(TAB_GENERAL);
    // The style shown there is that of the code, if there is one.
    m_poGeneral->forEachChild([this](GUI::WidgetC& line) {
        if (auto* const drawing = dynamic_cast<DrawingCtrlC*>(&line))
            drawing->SetModel(m_poCode->GetSurveyModel());
    });
    // Only a stored feature goes on from here: the drawing controls of its general page and of its
    // code page are then tied to the same m_oDrawing.
    if (m_oStored.IsNull())
        return;
    const auto keep = [this](GUI::WidgetC& line) {
        if (auto* const drawing = dynamic_cast<DrawingCtrlC*>(&line))
            drawing->ShareOnly(m_oDrawing);
    };
    m_poGeneral->forEachChild(keep);
    m_poCode->GetActiveDialog()->forEachChild(keep);
}

bool DMFeatureControllerC::IsChanged() const
{
    // The points page may be missing, but the code page is used unchecked, so AddCode must have
    // run before.
    return m_poGeneral->IsChanged() || (m_poPoints && m_poPoints->GetVertices().IsChanged()) ||
           m_poCode->ChangedByUser();
}

// Feature, code and display attributes are written in one transaction. m_oStored takes the new
// reference only after success, so a failed attempt leaves the controller as it was and F1 can be
// pressed again.
bool DMFeatureControllerC::store(const CodeToStoreT& code)
{
    ODM::DbFeatureRefC feature;
    const bool isStored = TransactionManagerC::Write([&] {
        feature = Write();
        // CF_Keep leaves the code on the feature untouched, while the display attributes below are
        // still copied if a code object came along.
        if (code.fate != CodeToStoreT::CF_Keep)
            StoreCode(code, feature, GUI::EditTimeCtrlC::GetActualTime());
        if (code.code.Ptr())
            feature->SetDisplayAttributes(code.code->GetDisplayAttributes());
    });
    if (isStored)
        m_oStored = feature;
    return isStored;
}

void DMFeatureControllerC::OnF1Pressed()
{
    const GUI::HourGlasC hourGlass;
    // A points page means that the feature was stored when the dialog opened. If it is no longer
    // in the database, it was deleted in the meantime, and there is nothing left to write to.
    if (m_poPoints && !m_oStored.IsInDB())
        return TellDeleted(m_poGeneral->GetId());
    // Comes before GetId, so that the ID checked below is the one in force after this call. An
    // edited feature has no new ID object.
    if (auto* newId = m_poGeneral->GetNewId())
        newId->OnStoring();
    const StringC id = m_poGeneral->GetId();
    // The check for a new ID would reject the ID the feature itself already bears, so an unchanged
    // one is let through.
    const bool isOwnId = m_oStored.Ptr() && m_oStored->GetFeatureId() == id;
    if (!isOwnId && !IsNewFeatureId(id, m_eType, GetJob())) {
        SelectPage(TAB_GENERAL);
        m_poGeneral->FocusId();
        return;
    }
    // Without changes nothing is written and OnStored is not called, yet the dialog closes with
    // the same code as after storing.
    if (IsChanged()) {
        const auto code = m_poCode->TakeCode();
        if (!code) {
            // No code was taken, so the dialog stays open on the code page, which comes after the
            // points page if there is one.
            SelectPage(m_poPoints ? 2 : 1);
            return;
        }
        if (!store(*code))
            return;
        OnStored();
    }
    Close(EC_KEY_CONT, true);
}

// New

DMFeatureNewControllerC::DMFeatureNewControllerC(DMFeatureTypeT type, const DataManagementModelC* data)
    : m_oLock(type)
{
    // Without a data model neither a job nor a wanted name is passed on; the title below then
    // relies on what GetJob returns.
    Begin(type, {}, data ? data->GetDatabase() : nullptr, data ? data->GetNameForNew() : StringC());
    if (data) {
        SetTitleTok(0, type == DMF_Areas ? NEW_AREA_TOK : NEW_LINE_TOK);
    } else if (GetJob()) {
        // The title names the job, because the data of another job may be open beneath.
        const StringC title(0, type == DMF_Areas ? NEW_AREA_IN_JOB_TOK : NEW_LINE_IN_JOB_TOK);
        SetTitleStr(StringC().Format(title, GetJob()->GetJobObject()->GetName()));
    }
    if (data)
        m_oCreator = const_cast<DataManagementModelC*>(data)->GetSettings()->GetApplicationRef();
    AddCode(CodingSettings().GetCodingMethod() == CCM_Typed, LastUsedCode(type));
}

namespace {

/** The lines and areas that the user has opened by hand. What auto points draw, too, is not closed by a new
 * one. */
std::vector<ODM::DbFeatureRefC> OpenedByHand()
{
    auto& open = *LinesAreasManagerC::Instance();
    std::vector<ODM::DbFeatureRefC> found;
    // Passes on a feature only if it was not opened by a code and is not the first one open for
    // the auto points.
    const auto add = [&](const ODM::DbFeatureRefC& feature) {
        if (open.GetShown() == LinesAreasManagerC::OPENER_POINTS && !open.IsOpenedByCode(feature) &&
            feature != open.GetFirstOpen(LinesAreasManagerC::OPENER_AUTO_POINTS))
            found.push_back(feature);
    };
    ODM::DbFeatureRefC feature;
    for (bool isAny = open.GetOpenLineFirst(feature); isAny; isAny = open.GetOpenLineNext(feature))
        add(feature);
    for (bool isAny = open.GetOpenAreaFirst(feature); isAny; isAny = open.GetOpenAreaNext(feature))
        add(feature);
    return found;
}

/** No point joins both, such as a line for each edge of a road, beside the auto points. */
bool TakeOtherPoints(const DbFeatureC& one, const DbFeatureC& other)
{
    // Kinds up to SPK_All take every point, so such a feature always shares points with another.
    const auto takesAll = [](const DbFeatureC& feature) {
        return feature.GetStoredPointKind() <= DbFeatureC::SPK_All;
    };
    // Auto points would not join an area behind a line for their offset points.
    const bool isHidden =
        one.GetGeometryType() != other.GetGeometryType() &&
        std::max(one.GetStoredPointKind(), other.GetStoredPointKind()) >= DbFeatureC::SPK_Offset1;
    // Two lines of different kinds above SPK_All give true, and two of the same kind give false. A
    // line beside an area gives false as soon as either kind reaches SPK_Offset1.
    return !isHidden && !takesAll(one) && !takesAll(other) &&
           one.GetStoredPointKind() != other.GetStoredPointKind();
}

}  // namespace

ODM::DbFeatureRefC DMFeatureNewControllerC::Write()
{
    auto* feature = DbFeatureC::CreateFeature(GetJob());
    GetGeneral().WriteTo(*feature);
    // Read once, so that creation and modification time of a new feature are equal.
    const double now = GUI::EditTimeCtrlC::GetActualTime();
    feature->SetCreationTime(now);
    feature->SetModificationTime(now);
    feature->SetFeatureType(DbFeatureC::FT_Ordinary);
    feature->SetCreatorApplication(m_oCreator);
    // There is no points page to take vertices from, so a fresh object for this type and job
    // supplies them.
    FeatureVerticesC(GetFeatureType(), GetJob()).StoreIn(*feature);
    return feature;
}

void DMFeatureNewControllerC::OnStored()
{
    // The ID is fetched before the ID object is told of the storing, so the lists below hear of
    // the ID that was written.
    const StringC id = GetGeneral().GetId();
    GetGeneral().GetNewId()->OnStored();
    // Only a feature in the measuring job is opened for the survey. In any other job just the
    // lists are told.
    if (GetJob() == AppSystemInfoC::Instance()->GetMeasJobDatabase(true)) {
        const unsigned short opened = GetFeatureType() == DMF_Areas ? AREA_OPENED_TOK : LINE_OPENED_TOK;
        StringC closed;
        // The new feature stands first. Features opened by hand that can go on beside it follow,
        // and the IDs of the others are collected for the message, such as "A, B".
        std::vector<ODM::DbFeatureRefC> open{GetFeatureRef()};
        for (const auto& feature : OpenedByHand()) {
            if (TakeOtherPoints(*feature, *GetFeatureRef()))
                open.push_back(feature);
            else
                closed += (closed.IsEmpty() ? L"" : L", ") + feature->GetFeatureId();
        }
        // Auto points join the lines only when the first one is not for the offset points beside them.
        std::ranges::stable_partition(open, [](const ODM::DbFeatureRefC& feature) {
            return feature->GetStoredPointKind() < DbFeatureC::SPK_Offset1;
        });
        // Closing comes before the loop, so that the features are opened again in the order just
        // made.
        LinesAreasManagerC::Instance()->CloseOwn();
        for (const auto& feature : open) {
            if (feature->GetGeometryType() == GMP::GeometryBaseC::GT_AREA)
                LinesAreasManagerC::Instance()->OpenArea(feature);
            else
                LinesAreasManagerC::Instance()->OpenLine(feature);
        }
        TellOfFeatures(opened, GetFeatureRef());
        if (!closed.IsEmpty())
            Tell(StringC(0, opened) + L" " + StringC().Format(StringC(0, NEW_CLOSES_TOK), closed));
    }
    TellListsOfNew(GetFeatureType(), id);
}

// Edit

bool DMFeatureEditControllerC::SetModel(GUI::ModelC* model)
{
    const auto* data = dynamic_cast<DataManagementModelC*>(model);
    if (!data)
        return false;
    const auto current = [](const FeatureListIteratorC* list) {
        return list ? list->GetCurrentFeatureRef() : ODM::DbFeatureRefC();
    };
    // If both lists have a current feature, the area wins. Without any in the database the model
    // is refused.
    const auto area = current(data->GetAreaListIterator());
    const auto feature = area.IsInDB() ? area : current(data->GetLineListIterator());
    if (!feature.IsInDB())
        return false;
    // The pages are built from the feature before the base class gets the model.
    edit(feature, data->GetDatabase());
    return DMFeatureControllerC::SetModel(model);
}

void DMFeatureEditControllerC::edit(const ODM::DbFeatureRefC& feature, ODM::DbDatabaseC* job)
{
    Begin(feature->GetGeometryType() == GMP::GeometryBaseC::GT_AREA ? DMF_Areas : DMF_Lines, feature, job);
    const StringC title(0, GetFeatureType() == DMF_Areas ? EDIT_AREA_TOK : EDIT_LINE_TOK);
    SetTitleStr(title + L" " + feature->GetFeatureId());
    // Editing uses the page for choosing a code whatever the coding method is, and offers no
    // default code.
    AddCode(false, {});
    GetGeneral().ShowLook(feature->GetDisplayAttributes());
    GetGeneral().ShowSize(GetPoints()->GetVertices().MakeShape(), GetJob());
    // Whoever orders a railing needs it as built.
    const auto shape = GetPoints()->GetVertices().MakeShape();
    const SystemOfJobC system(GetJob());
    const auto hasCorner = [&](const auto& is) {
        // Points that are no longer in the database are passed over, and the search stops at the
        // first corner that fits.
        return std::ranges::any_of(shape->vertices(), [&](const GMP::VertexC& vertex) {
            const auto corner = ODM::DbTechnicalPointExtentC(GetJob()).CreateRefForUniqueId(vertex.GetID());
            return corner.IsInDB() && is(*corner, GetJob());
        });
    };
    // At most one message is shown, and planned corners come before corners that were not fixed.
    const auto look = [&] {
        if (hasCorner(AverageHelperC::IsPlannedElsewhere))
            GetGeneral().ShowMsgTok(PLANNED_CORNERS_TOK);
        else if (hasCorner(WasNotFixed))
            GetGeneral().ShowMsgTok(CORNERS_NOT_FIXED_TOK);
    };
    TransactionManagerC::Read(look, false);
    // Set up after the pages exist, because follow writes to them as soon as a change is reported.
    m_oChanges.emplace(GetJob(), [this] { follow(); });
    DMFeatureEditConfigSetC record(GetFeatureType());
    record.LoadConfig();
    SelectPage(record.GetLastPage());
}

void DMFeatureEditControllerC::follow()
{
    // For a deleted feature the pages keep what they show; F1 then tells the user.
    if (!GetFeatureRef().IsInDB())
        return;
    GetGeneral().Follow(*GetFeatureRef());
    GetPoints()->Follow();
    // The size is computed from the vertices, so the points page has to follow first.
    GetGeneral().ShowSize(GetPoints()->GetVertices().MakeShape(), GetJob());
}

void DMFeatureEditControllerC::OnTabChange(unsigned char newPage, unsigned char)
{
    // The vertices may have been edited on the points page, so the size is worked out anew on each
    // return to the general page.
    if (newPage == TAB_GENERAL)
        GetGeneral().ShowSize(GetPoints()->GetVertices().MakeShape(), GetJob());
}

void DMFeatureEditControllerC::OnControllerClosed(long code)
{
    // Page and point view are remembered only when the dialog ends with EC_KEY_CONT. Any other end
    // drops the edits, which is told only if there were some.
    if (code == EC_KEY_CONT) {
        DMFeatureEditConfigSetC record(GetFeatureType());
        record.SetLastPage(GetActivePage());
        record.SetPointView(GetPoints()->GetView());
        record.SaveConfig();
    } else if (IsChanged()) {
        Tell(EDITS_DROPPED_TOK);
    }
}

ODM::DbFeatureRefC DMFeatureEditControllerC::Write()
{
    const auto feature = GetFeatureRef();
    // Taken before WriteTo replaces it, because FollowFeatureId needs both the old and the new ID.
    const StringC former = feature->GetFeatureId();
    GetGeneral().WriteTo(*feature);
    FollowFeatureId(GetJob(), former, feature->GetFeatureId());
    if (const auto& vertices = GetPoints()->GetVertices(); vertices.IsChanged()) {
        // The survey goes on with a line that nobody has ended, also after the next start.
        const auto last = MarkOf(LinesAreasManagerC::GetLastPoint(feature, GetJob()));
        // Has to be found out before StoreIn changes which point is last. A last point without a
        // mark counts as ended; one marked LWF_BeginLine does not, so the new last point gets no
        // end mark.
        const bool isEnded = last == LWF_None || last == LWF_EndLine || last == LWF_CloseArea;
        // NameBefore has to see the feature before its vertices are stored, and the function it
        // returns is called afterwards to give the text for m_sRenamed.
        const auto nameNow = NameBefore(feature, GetJob());
        vertices.StoreIn(*feature);
        m_sRenamed = nameNow();
        // Set only in this branch, so a change of ID or code alone does not touch the modification
        // time here.
        feature->SetModificationTime(GUI::EditTimeCtrlC::GetActualTime());
        MarkEnds(*vertices.MakeShape(), GetFeatureType(), isEnded, GetJob());
    }
    return feature;
}

// Runs after the transaction, so CodeOf already sees the code stored with it. m_sRenamed is filled
// by Write only if the vertices were changed.
void DMFeatureEditControllerC::OnStored()
{
    // The user may have given it a code of its own.
    if (!m_sRenamed.IsEmpty() && CodeOf(GetFeatureRef()).IsNull())
        Tell(m_sRenamed);
}

}  // namespace FWK
