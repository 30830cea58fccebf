/*
 * Exports the points, lines and areas of a job through a format file to a card, the internal
 * memory or the serial port. The page copies its lines into a model that it shares with the
 * controller. On F1 the controller opens the job, builds the selection of points, may ask whether
 * measured places replace control points, writes, and puts the remarks of the free functions into
 * one report. Those functions compare the job with the text of the format file, so the job must
 * stay open until the last of them has run.
 */
#include "Transfer/FWK_ExportToJob.h"

#include "AddOnMenu.h"
#include "CoordSystems/FWK_CrdSysManagement.h"
#include "DataManagement/FWK_FilterDialog.h"
#include "DrawnFeatures.h"
#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Framework/FWK_MemorySpace.h"
#include "Framework/FWK_Messages.h"
#include "Interfaces/FWK_ConnectGsm.h"
#include "Interfaces/FWK_DeviceManagement.h"
#include "Jobs/FWK_CodeOf.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_JobComboBox.h"
#include "Jobs/FWK_PointSources.h"
#include "Jobs/FWK_SetupInForce.h"
#include "Jobs/FWK_SourceJob.h"
#include "Jobs/FWK_SystemOfJob.h"
#include "Jobs/FWK_TransactionManager.h"
#include "PointEntry/FWK_CodeValues.h"
#include "Points/FWK_AverageHelper.h"
#include "Points/FWK_FeatureListIterator.h"
#include "Points/FWK_PointListIterator.h"
#include "Points/FWK_PointsOfId.h"
#include "Points/NewFeatures.h"
#include "Programs/FWK_JobOutput.h"
#include "Settings/FWK_DeviceOnPort.h"
#include "Settings/FWK_NewComboLine.h"
#include "TellOf.h"
#include "Tools/FWK_FileViewer.h"
#include "UnfitStations.h"

#include <algorithm>
#include <limits>
#include <map>
#include <set>

#include "BSS_Files.h"
#include "CCF_Configurator.h"
#include "CCF_Gateways.h"
#include "CCF_Items.h"
#include "CMN_Accessor.h"
#include "CPI_Properties.h"
#include "CPI_Results.h"
#include "GUI_LongWork.h"
#include "GUI_MessageDialog.h"
#include "MAT.h"
#include "Tokens/Transfer.h"
#include "UTL_Files.h"
#include "UTL_Log.h"
#include "UTL_TextFile.h"

namespace FWK {

using CPI::HasProperty;
using GUI::MessageDialogC;
using ModelT = ExportToJobModelC;

namespace {

constexpr long DLG_EXPORT = 4;
// OnActiveControllerClosed tells the pages apart by these ids, so they must differ from each
// other.
constexpr long CTL_SYSTEM = 1, CTL_FILTER = 2, CTL_PORT = 3, CTL_DATA = 5;

// Commands with ids in this range become further lines of the export menu. While there are none,
// StartExport leaves out the menu.
constexpr AddOnRangeT ADD_ONS = {14050, 14099};

const FunctionCommandFactoryC<StartExport, CMD_EXPORT, EXPORT_LIST_TOK, EXPORT_MENU_TOK, 0,
                              ExpJobExecuteTesterC>
    s_export;
const ControllerCommandFactoryC<ExportToJobControllerC, CMD_EXPORT_JOB, 1, EXPORT_POINTS_LIST_TOK,
                                EXPORT_POINTS_MENU_TOK, 0, ExpJobExecuteTesterC>
    s_exportPoints;

// With the dot and an extension of three characters this makes 16, the most that the line for the
// file name takes.
constexpr int LONGEST_STEM = 12;

/** True when the first point of the job was measured with the receiver, and its coordinate system has no
 * projection: then such points have only latitudes and longitudes. */
bool LacksProjection(const ODM::DbDatabaseC* job)
{
    using CrsT = SDI::CoordinateReferenceSystemC;
    // Stays false when the read fails before the assignment; callers then go on as if there were a
    // projection.
    bool lacks = false;
    const auto read = [&] {
        const auto point = ODM::DbTechnicalPointExtentC(job).SelectElement(nullptr);
        const auto system = ODM::DbTransformationSetExtentC(job).SelectElement(nullptr);
        // A job without points has no first point, so a default system stands in for it and
        // nothing is dereferenced.
        const CrsT ofPoint = point.Ptr() ? point->GetPosition().GetCRS() : CrsT();
        lacks = ofPoint.GetSystemKind() == CrsT::SYSTEM_ELLIPSOIDAL &&
                ofPoint.GetDatumKind() == CrsT::DATUM_WGS84 &&
                (!system.Ptr() || system->GetProjection().IsNull());
    };
    // Of a damaged job the user hears when it is exported.
    TransactionManagerC::Read(read, false);
    return lacks;
}

/** Ids by a distance in metres, the farthest first. */
using DistancesT = std::multimap<double, StringC, std::greater<>>;

/** The ids in their order, the first one with its distance: it is the one that the user may want to look at.
 */
std::vector<StringC> FarthestFirst(const DistancesT& ids)
{
    constexpr double LONGEST = 1e9;
    constexpr int CHARACTERS = 7;
    std::vector<StringC> told;
    for (const auto& [distance, id] : ids)
        told.push_back(id);
    // A distance of 0 can mean that it is not known, so no figure is shown for it. With 12.5 for A
    // and 3 for B the list is A with its 12.5, then B without a figure.
    if (!ids.empty() && ids.begin()->first > 0)
        told.front() +=
            L" (" + GUI::EditDistanceCtrlC::Value2String(ids.begin()->first, LONGEST, CHARACTERS) + L")";
    return told;
}

/** With the difference in height; 0 when it is not known. */
double Distance(const SDI::PositionC& from, const SDI::PositionC& to)
{
    SDI::OptoMeasDataC way;
    const bool isKnown = MAT::Inverse(way, from, to) != MAT::IMPOSSIBLE;
    // Both parts together: 3 m across and 4 m in height give 5 m.
    return isKnown ? std::hypot(way.GetHorizontalDistance(), way.GetHeightDiff()) : 0;
}

/** How far from its control point an id was measured; nothing where that is one place, or nobody knows. */
std::optional<double> MeasuredAway(const ODM::DbTechnicalPointRefC& point, const ODM::DbDatabaseC* job)
{
    const StringC name = DBCommonFunctionsC::GetPointId(point);
    // An id that is used once has no second place to compare with. Asking this first spares the
    // search for the points of the id.
    if (ODM::DbUsedIdsC(job, ODM::DbUsedIdsC::UI_Points).Count(name) < 2)
        return std::nullopt;
    const PointsOfIdC ofId(name, job);
    const auto measured = ofId.GetMeasured();
    // Dereferences the measured point, so the test for a missing one below must stay in front of
    // the first call.
    const auto isWithin = [&](double metres) {
        return AverageHelperC::IsOnePlace(measured->GetPosition(), point->GetPosition(), job, metres);
    };
    // Without a projection no distance is near enough: nobody knows whether the places differ.
    if (!measured.Ptr() || !isWithin(std::numeric_limits<double>::infinity()))
        return std::nullopt;
    const double distance = Distance(point->GetPosition(), measured->GetPosition());
    // The limits of the mean are wide for a bolt that was sighted to the millimetre.
    constexpr double SIGHTED = 0.002;
    // The last of the measurements decides whether the point counts as sighted with the total
    // station.
    const auto all = ofId.GetAll(SDI::PositionC::CLASS_MEASURED);
    const bool isSighted =
        !all.empty() && all.back()->GetPosition().GetCoordinateSourcePos() == SOURCE_TPS_SURVEY;
    // Take a point measured 5 mm from its control point. If it was sighted, 0.005 exceeds the
    // 0.002 and the distance is returned. If it was not, nothing is returned as long as the limits
    // of the mean hold and IsWay sees no difference.
    if (isWithin(0) && !(isSighted && distance > SIGHTED) &&
        !MAT::IsWay(measured->GetPosition(), point->GetPosition(), SDI::PositionC::CQ_BOTH))
        return std::nullopt;
    // Can be 0 when Distance finds no way between the two. That is still an answer, unlike the
    // empty one: the places count as different, though nobody can say by how much.
    return distance;
}

/** A control point that hides what was measured at another place. */
struct HidingT {
    StringC id;
    // The unique id. The name would not do, since the measured points have the same one.
    unsigned long point;
    // As MeasuredAway gives it, in metres; 0 when the places differ by an unknown distance.
    double distance;
    // Set by CanReplaceControl. ChooseMeasured offers no exchange for the others, but the report
    // after the export still names them.
    bool isReplaceable;
};

/** A place of metres is no better than the old one, and one from a station without a setup is in another
 * system. */
bool CanReplaceControl(const PointsOfIdC& ofId, const ODM::DbDatabaseC* job)
{
    // Needs an id with a measured point, which is dereferenced here. MeasuredElsewhere makes sure
    // of that by asking MeasuredAway first, which answers nothing without one. A single
    // measurement from a station that IsMadeBySurvey picks out is enough to refuse the exchange.
    return !WasNotFixed(*ofId.GetMeasured(), job) &&
           std::ranges::none_of(ofId.GetAll(SDI::PositionC::CLASS_MEASURED),
                                [](const auto& point) { return IsMadeBySurvey(SetupOf(point)); });
}

/** The exported control points whose ids were also measured, at another place. `heights` gets the number of
 * those without a height that were measured with one. */
std::vector<HidingT> MeasuredElsewhere(const ODM::DbDatabaseC* job, PointListIteratorC::SelectionT exported,
                                       int& heights)
{
    using SDI::PositionC;
    std::vector<HidingT> hiding;
    heights = 0;
    // A selection without main points has no control points to look at; the number of heights is
    // already 0 then.
    if (!exported.mainPoints)
        return hiding;
    // Named, so that it lives until the positions below have been compared.
    const SystemOfJobC system(job);
    const auto hasHeight = [](const ODM::DbTechnicalPointRefC& point) {
        return point.Ptr() &&
               point->GetPosition().GetCRS().GetHeightKind() != SDI::CoordinateReferenceSystemC::HEIGHT_NONE;
    };
    // Narrows the parameter, which came by value. The caller goes on using its own selection for
    // the other remarks.
    exported.filters.AppendFilter(
        ODM::DbTechPointCoordinateClassFilterC(DBCommonFunctionsC::MapCC2CCF(PositionC::CLASS_CONTROL)));
    TransactionManagerC::Read([&] {
        ODM::DbTechnicalPointIteratorC place;
        const ODM::DbTechnicalPointExtentC points(job);
        for (points.Select(&exported.filters, nullptr, place); place.Not_done(); place.Advance()) {
            const auto point = place.GetElement();
            const StringC name = DBCommonFunctionsC::GetPointId(point);
            // Tests whether there is an answer, not whether it is above 0, so a place at an
            // unknown distance is listed as well.
            if (const auto distance = MeasuredAway(point, job))
                hiding.push_back(
                    {name, point->GetUniqueId(), *distance, CanReplaceControl(PointsOfIdC(name, job), job)});
            // Counted apart from the distance: a control point without a height adds 1 when its id
            // was measured with one, even if both are at one place. Without a measured point
            // hasHeight gives false and adds 0.
            if (!hasHeight(point) && ODM::DbUsedIdsC(job, ODM::DbUsedIdsC::UI_Points).Count(name) > 1)
                heights += hasHeight(PointsOfIdC(name, job).GetMeasured());
        }
    });
    return hiding;
}

/** The farthest comes first, with its distance: it is the one that the user may want to have in the file. */
StringC TellOfHiding(const std::vector<HidingT>& hiding, unsigned short text)
{
    // Sorts by distance and keeps ids that are equally far away, which a plain map would merge
    // into one.
    DistancesT ids;
    for (const HidingT& each : hiding)
        ids.emplace(each.distance, each.id);
    return TellOf(FarthestFirst(ids), text);
}

/** Calls a function with the measurements of each exported point: only they know how a mean was measured. */
template <class FunctionT>
void ForEachExported(const ODM::DbDatabaseC* job, const ODM::DbTechnicalPointFilterListC& exported,
                     const FunctionT& function)
{
    TransactionManagerC::Read([&] {
        ODM::DbTechnicalPointIteratorC point;
        const ODM::DbTechnicalPointExtentC points(job);
        for (points.Select(&exported, nullptr, point); point.Not_done(); point.Advance()) {
            // A point stands for itself, but a mean is replaced by the measurements of its id.
            // That list can be empty, so a function must test it before it takes the first
            // element.
            std::vector measured{point.GetElement()};
            if (measured[0]->GetCoordinateClass() == SDI::PositionC::CLASS_AVERAGED)
                measured = PointsOfIdC(DBCommonFunctionsC::GetPointId(measured[0]), job)
                               .GetAll(SDI::PositionC::CLASS_MEASURED);
            // Called inside the read transaction, so the function may follow a point to its setup
            // or its id without starting a read of its own.
            function(measured);
        }
    });
}

/** The exported points when these control points give way to what was measured. */
ODM::DbTechnicalPointFilterListC Without(const std::vector<HidingT>& hiding,
                                         ODM::DbTechnicalPointFilterListC exported)
{
    // Goes by unique ids, so that the measured points of the same name stay. If control point A
    // has the unique id 17, the filter drops 17, and A can still come into the file with its
    // measured place.
    std::vector<unsigned long> points;
    for (const HidingT& each : hiding)
        points.push_back(each.point);
    exported.AppendFilter(ODM::DbTechPointWithoutFilterC(points));
    return exported;
}

/** Whoever has visited the points of an old list wants one list of them all: where he has measured a point,
 * its new place, and the old one of the others. Answers nothing when there was nothing to ask. */
std::optional<unsigned long> ChooseMeasured(const ODM::DbDatabaseC* job,
                                            PointListIteratorC::SelectionT& exported)
{
    // Who has only checked a control point does not replace it.
    constexpr double ELSEWHERE = 0.1;
    // Needed for the call only; the number of heights plays no part in the question.
    int heights = 0;
    auto hiding = MeasuredElsewhere(job, exported, heights);
    // A control point measured 0.05 m away was merely checked and stays as it is, while one at 0.1
    // m is asked about. Unknown distances are 0 and so drop out here.
    std::erase_if(hiding,
                  [](const HidingT& each) { return !each.isReplaceable || each.distance < ELSEWHERE; });
    if (hiding.empty())
        return std::nullopt;
    // Where the filter leaves out the measured place, the file would lose the point.
    std::set<StringC> measured;
    // A trial run over the selection as it would be after a yes. It collects the ids that would
    // then still come as measured or averaged points. An id that does not turn up would vanish
    // from the file, so its control point is taken off the list and remains exported.
    ForEachExported(job, Without(hiding, exported.filters), [&](const auto& places) {
        if (!places.empty() && places.front()->GetCoordinateClass() == SDI::PositionC::CLASS_MEASURED)
            measured.insert(DBCommonFunctionsC::GetPointId(places.front()));
    });
    std::erase_if(hiding, [&](const HidingT& each) { return !measured.contains(each.id); });
    if (hiding.empty())
        return std::nullopt;
    StringC question = TellOfHiding(hiding, EXPORT_AS_MEASURED_TOK);
    // TellOf ends with a blank for the sentence that may follow; a question stands alone.
    question.Trim();
    const unsigned long answer =
        ShowMessage(MsgDefC(MessageDialogC::MT_QUESTION, 0, question,
                            MessageDialogC::MR_YES | MessageDialogC::MR_NO | MessageDialogC::MR_BACK));
    // Changes the selection of the caller, so that the writer and the later remarks work with the
    // same points. After a no it stays as it was.
    if (answer == MessageDialogC::MR_YES)
        exported.filters = Without(hiding, exported.filters);
    // Yes, no or back. The caller tells them from the empty answer, which means that no question
    // was shown.
    return answer;
}

/** A sentence and a blank about the control points that nobody has measured: whoever has gone through a list
 * may have missed some, or measured them under new ids. The total station has stood on others or aimed at
 * them. */
StringC TellNotMeasured(const ODM::DbDatabaseC* job, const ODM::DbTechnicalPointFilterListC& exported,
                        bool isAsked)
{
    std::vector<StringC> ids;
    const ODM::DbUsedIdsC used(job, ODM::DbUsedIdsC::UI_Points);
    ForEachExported(job, exported, [&](const auto& places) {
        // A mean without measurements gives an empty list. It counts as having no class and is
        // left out by the next test, so the first element may be taken below.
        const auto kind = places.empty() ? SDI::PositionC::CLASS_NONE : places.front()->GetCoordinateClass();
        // Estimated points are considered in any case, control points only when the caller says
        // so: OnF1Pressed does that after the user has agreed to take measured places, when the
        // control points that remain were not replaced.
        if (kind != SDI::PositionC::CLASS_ESTIMATED && !(isAsked && kind == SDI::PositionC::CLASS_CONTROL))
            return;
        const StringC id = DBCommonFunctionsC::GetPointId(places.front());
        // Measurements that were deleted count as used.
        const bool isAlone = used.Count(id) < 2 || PointsOfIdC(id, job).GetAll().size() < 2;
        // Control points that served a setup are left out, as they were visited or sighted without
        // becoming measured points.
        if (isAlone && !IsOfSetup(places.front(), job))
            ids.push_back(id);
    });
    return TellOf(ids, NOT_MEASURED_EXPORTED_TOK);
}

/** Whether codes of the job have values. Those that the user has left empty are stored, too. */
bool HasValuesOfCodes(const ODM::DbDatabaseC* job)
{
    using ValueT = ODM::DbVariantC;
    ODM::DbCodeAttributeInstanceIteratorC place;
    const ODM::DbCodeAttributeInstanceExtentC all(job);
    for (all.Select(nullptr, nullptr, place); place.Not_done(); place.Advance()) {
        const ValueT value = place.GetElement()->GetAttributeValue();
        // The first value found ends the search. A number counts even when it is 0; only a missing
        // value or an empty text is passed over.
        if (value.GetValueType() != ValueT::VT_None &&
            (value.GetValueType() != ValueT::VT_WString || !value.GetWStringVal().IsEmpty()))
            return true;
    }
    return false;
}

// Looks at four annotations of each point and stops at the first one with text. It starts no
// transaction, so the caller has to read within one, as LeftOutBy does.
bool HasNotes(const ODM::DbDatabaseC* job)
{
    using NotesT = ODM::DbTechnicalPointGenResultAccessorC;
    constexpr int NOTES = 4;
    ODM::DbTechnicalPointIteratorC place;
    const ODM::DbTechnicalPointExtentC all(job);
    for (all.SetupIterator(place); place.Not_done(); place.Advance()) {
        const NotesT notes(place.GetElement()->PeekGenericResult());
        StringC text;
        // The call wants a place for the kind, but any kind of note counts.
        NotesT::AnnotationKindT kind{};
        for (int i = 0; i < NOTES; ++i)
            if (notes.GetPointAnnotation(i, text, kind) == NotesT::RARC_OK && !text.IsEmpty())
                return true;
    }
    return false;
}

/** A sentence and a blank when the job has notes or values of codes that the format file does not write. So,
 * too, when it has areas or lines. */
StringC LeftOutBy(const std::string& folder, const StringC& format, const ODM::DbDatabaseC* job)
{
    const auto file = UTL::OpenTextFile(UTL::HostPath(folder + format.ToNarrow()));
    std::string blocks;
    bool hasValues = false, hasSizes = false;
    // When the file cannot be opened, the loop is skipped and nothing counts as written.
    for (std::string line; file && std::getline(*file, line);) {
        hasValues |= line.find("attribute") != std::string::npos;
        hasSizes |= line.find("{area") != std::string::npos;
        // The headings are strung together, for instance "[point][line]", so one search later
        // tells whether a block is there.
        if (line.starts_with('['))
            blocks += line;
    }
    // The table has the corners of an area, but mostly its size is wanted.
    const StringC report = L"JOB.frt", table = L"TABLE.frt";
    // False when the report is the chosen file itself, so that the user is not sent to the file
    // that he has just used.
    const bool hasReport = format != report && UTL::FileExists(folder + report.ToNarrow());
    StringC told;
    bool isOfAreas = false, isOfLines = false;
    const auto lacks = [&](DMFeatureTypeT type, const char* block) {
        // True when the file has no such block and the job has at least one drawn feature of the
        // type. A job without areas therefore causes no remark about areas.
        const auto filter = FeatureListIteratorC::CreateFilterList(type);
        return blocks.find(block) == std::string::npos &&
               std::ranges::any_of(ODM::DbFeaturePointsC(job).GetAll(&filter), IsDrawn);
    };
    TransactionManagerC::Read([&] {
        isOfAreas = lacks(DMF_Areas, "[area]");
        isOfLines = lacks(DMF_Lines, "[line]");
        // One sentence covers both kinds when both are missing; otherwise the sentence names the
        // one that is. The blank at the end lets the next sentence follow.
        if (isOfAreas || isOfLines)
            told = StringC().Format(StringC(0, !isOfAreas  ? LINES_NOT_WRITTEN_TOK
                                               : isOfLines ? NEITHER_WRITTEN_TOK
                                                           : AREAS_NOT_WRITTEN_TOK),
                                    format) +
                   L" ";
        // The table has an area block but no size in it, so this case would pass the test above.
        // It is told only when nothing else about lines or areas was.
        if (format == table && hasReport && !hasSizes && told.IsEmpty() &&
            std::ranges::any_of(ODM::DbFeaturePointsC(job).GetAll(), IsDrawn))
            told = StringC().Format(StringC(0, SIZES_NOT_WRITTEN_TOK), format) + L" ";
        // Put in front of what is there, and the notes in front of this. The order in the message
        // is notes, values, then lines and areas.
        if (!hasValues && HasValuesOfCodes(job))
            told = StringC().Format(StringC(0, VALUES_NOT_WRITTEN_TOK), format) + L" " + told;
        if (!hasValues && HasNotes(job))
            told = StringC().Format(StringC(0, NOTES_NOT_WRITTEN_TOK), format) + L" " + told;
    });
    // One piece of advice at most is given. Areas come first, since the report writes their sizes;
    // the other cases are looked at only when this one does not apply.
    if (isOfAreas && hasReport)
        return told + StringC(0, JOB_WRITES_AREAS_TOK) + L" ";
    // Without a projection the table has the lines, but no coordinates, and the report their length.
    if (isOfLines && hasReport && LacksProjection(job))
        return told + StringC(0, JOB_WRITES_LINES_TOK) + L" ";
    // The user may have deleted the table, or taken its lines out.
    if (told.IsEmpty() || format == table || !UTL::FileExists(folder + table.ToNarrow()))
        return told;
    // The table helps at once when the job has a projection. Without one the user has to choose a
    // projection before it gives coordinates.
    const auto way = LacksProjection(job) ? TABLE_NEEDS_PROJECTION_TOK : TABLE_WRITES_THEM_TOK;
    return told + StringC(0, way) + L" ";
}

/** A sentence and a blank when the format file writes the values that lines and areas have by their corners,
 * and some have none since their corners differ. */
StringC LeftEmptyIn(const std::string& format, const ODM::DbDatabaseC* job)
{
    const auto file = UTL::OpenTextFile(UTL::HostPath(format));
    bool hasFeatures = false, hasValues = false;
    for (std::string line; file && std::getline(*file, line);) {
        // Attributes count only after a heading for lines or areas; one in a block of points
        // before it says nothing about features.
        hasFeatures |= line.starts_with("[line]") || line.starts_with("[area]");
        hasValues |= hasFeatures && line.find("attribute") != std::string::npos;
    }
    if (!hasValues)
        return {};
    std::vector<StringC> empty;
    TransactionManagerC::Read([&] {
        // The same rule that Write gives to the writer, so the remark speaks of the values that
        // the file really got.
        const auto byPoints = CodesByPoints(job);
        ODM::DbFeatureIteratorC place;
        const ODM::DbFeatureExtentC features(job);
        for (features.SetupIterator(place); place.Not_done(); place.Advance()) {
            const auto feature = place.GetElement();
            // A feature with a code of its own does not depend on its corners.
            if (CodeOf(feature).Ptr())
                continue;
            const auto corners = byPoints(*feature).atPoints;
            // A single corner has nothing to differ from, and the code below takes the first one.
            if (corners.size() < 2)
                continue;
            const bool isArea = feature->GetGeometryType() == GMP::GeometryBaseC::GT_AREA;
            // What the other corners are compared with, value by value. The corners must have
            // equally many values, as one index serves both lists.
            auto expected = StoredValues(*corners.front());
            std::set<size_t> differing;
            for (const auto& corner : corners) {
                const auto values = StoredValues(*corner);
                for (size_t i = 0; i < values.size(); ++i) {
                    // Empty texts never count as different. For an area with the values "", "oak"
                    // and "elm", oak becomes the expected value at the second corner and elm
                    // differs at the third. For a line the empty value of the first corner stays,
                    // so the same three values give no difference.
                    const StringC value = AttributeText(values[i]), known = AttributeText(expected[i]);
                    if (!value.IsEmpty() && !known.IsEmpty() && value != known)
                        differing.insert(i);
                    else if (isArea && known.IsEmpty())
                        expected[i] = values[i];
                }
            }
            // The set holds positions in the list of values; the descriptor of the first corner
            // turns them into names that the user knows. One feature can appear several times,
            // once for each differing value.
            const auto attributes = AttributesOf(*corners.front()->GetDescriptor());
            for (const size_t i : differing)
                empty.push_back(feature->GetFeatureId() + L" (" + attributes[i]->GetAttrDescrName() + L")");
        }
    });
    return TellOf(empty, CORNERS_DIFFER_TOK);
}

/** A sentence and a blank when areas cross themselves, or are there twice, and the format file writes areas.
 */
StringC WrongSizeIn(const std::string& format, const ODM::DbDatabaseC* job)
{
    const auto file = UTL::OpenTextFile(UTL::HostPath(format));
    bool hasAreas = false;
    for (std::string line; file && std::getline(*file, line);)
        hasAreas |= line.starts_with("[area]");
    // Without an area block the file has no sizes that could be wrong, so the job need not be
    // read.
    if (!hasAreas)
        return {};
    constexpr size_t LEAST_CORNERS = 3;
    std::vector<StringC> crossing, again;
    TransactionManagerC::Read([&] {
        // Sets of unique ids, so neither the first corner nor the direction matters: A, B, C, D
        // and C, D, A, B are the same outline.
        std::set<std::set<unsigned long>> outlines;
        const auto areas = FeatureListIteratorC::CreateFilterList(DMF_Areas);
        ODM::DbFeatureIteratorC place;
        const ODM::DbFeatureExtentC features(job);
        for (features.Select(&areas, nullptr, place); place.Not_done(); place.Advance()) {
            const auto area = place.GetElement();
            if (!RemarkOn(*area).IsEmpty())
                crossing.push_back(area->GetFeatureId());
        }
        // Whoever checks all corners of a lawn with its code on the page draws a second lawn.
        for (const auto& [id, corners] : ODM::DbFeaturePointsC(job).GetAll()) {
            const auto feature = features.CreateRefForUniqueId(id);
            // Turning the corners into a set also drops repeated ones, so an area must have three
            // different corners to be compared.
            const std::set outline(corners.begin(), corners.end());
            // The insertion has to stay last: lines and areas with too few corners must not enter
            // the set. It fails for an outline that is already there, so the first area goes
            // unnamed and the second one is told.
            if (feature->GetGeometryType() == GMP::GeometryBaseC::GT_AREA &&
                outline.size() >= LEAST_CORNERS && !outlines.insert(outline).second)
                again.push_back(feature->GetFeatureId());
        }
    });
    return TellOf(crossing, AREA_CROSSES_TOK) + TellOf(again, SAME_CORNERS_TOK);
}

/** A sentence and a blank when the format file writes corners or sizes, and lines or areas keep control
 * points that were measured at another place. */
StringC CornersNotAsMeasuredIn(const std::string& format, const ODM::DbDatabaseC* job)
{
    const auto file = UTL::OpenTextFile(UTL::HostPath(format));
    bool hasCorners = false;
    for (std::string line; file && std::getline(*file, line);)
        hasCorners |= line.starts_with("[vertex]") || line.find("{length") != std::string::npos ||
                      line.find("{area") != std::string::npos;
    if (!hasCorners)
        return {};
    const SystemOfJobC system(job);
    std::vector<StringC> planned;
    TransactionManagerC::Read([&] {
        const ODM::DbTechnicalPointExtentC points(job);
        // A corner can be missing from the job, so it is looked up before it is used. Only the
        // presence of a distance matters here, not its size.
        const auto isPlanned = [&](unsigned long id) {
            const auto corner = points.CreateRefForUniqueId(id);
            return corner.IsInDB() && corner->GetCoordinateClass() == SDI::PositionC::CLASS_CONTROL &&
                   MeasuredAway(corner, job);
        };
        // One such corner is enough, and a feature is named once however many it has.
        for (const auto& feature : ODM::DbFeaturePointsC(job).GetAll())
            if (IsDrawn(feature) && std::ranges::any_of(feature.points, isPlanned))
                planned.push_back(
                    ODM::DbFeatureExtentC(job).CreateRefForUniqueId(feature.feature)->GetFeatureId());
    });
    return TellOf(planned, CORNERS_NOT_AS_MEASURED_TOK);
}

/** A sentence when the job has lines or areas, and the format file writes the lengths of the ones and the
 * sizes of the others: they are there even where the points have no coordinates. */
StringC SizesIn(const std::string& format, const ODM::DbDatabaseC* job)
{
    const auto file = UTL::OpenTextFile(UTL::HostPath(format));
    std::string block;
    bool hasLengths = false, hasSizes = false;
    for (std::string line; file && std::getline(*file, line);) {
        // Keeps the heading that the following lines belong to. A length counts only under lines
        // and a size only under areas, since the other block would not give the missing figure.
        if (line.starts_with('['))
            block = line;
        hasLengths |= block.starts_with("[line]") && line.find("{length") != std::string::npos;
        hasSizes |= block.starts_with("[area]") && line.find("{area") != std::string::npos;
    }
    bool hasLines = false, hasAreas = false;
    const auto isAnyDrawn = [job](DMFeatureTypeT type) {
        const auto filter = FeatureListIteratorC::CreateFilterList(type);
        return std::ranges::any_of(ODM::DbFeaturePointsC(job).GetAll(&filter), IsDrawn);
    };
    TransactionManagerC::Read([&] {
        hasLines = isAnyDrawn(DMF_Lines);
        hasAreas = isAnyDrawn(DMF_Areas);
    });
    // A kind that the job does not have needs no figures. With lines alone, the lengths are
    // enough; with lines and areas, lengths without sizes give no sentence.
    const bool hasAll = (hasLengths || !hasLines) && (hasSizes || !hasAreas);
    return hasAll && (hasLines || hasAreas) ? StringC(0, SIZES_WRITTEN_TOK) : StringC();
}

}  // namespace

// Lists the stations whose setups were made by a survey, apart from the exported setup with the
// lowest unique id, against which the others are held. With setups 4, 7 and 9, of which 7 and 9
// were made that way, the stations of 7 and 9 are told. A single setup gives an empty list,
// whatever its kind.
std::vector<StringC> StationsThatDoNotFit(const ODM::DbDatabaseC* job,
                                          const ODM::DbTechnicalPointFilterListC& points)
{
    std::vector<StringC> stations;
    if (!DBCommonFunctionsC::HasOptoInstrumentSetup(job))
        return stations;
    // Sorted by unique id, which makes the first entry the one to leave out. A setup with many
    // points is entered once.
    std::map<unsigned long, ODM::DbOptoInstrumentSetupRefC> setups;
    ForEachExported(job, points, [&](const auto& measured) {
        for (const auto& point : measured)
            if (const auto setup = SetupOf(point); !setup.IsNull())
                setups.emplace(setup->GetUniqueId(), setup);
    });
    TransactionManagerC::Read([&] {
        for (const auto& [id, setup] : setups)
            if (id != setups.begin()->first && IsMadeBySurvey(setup))
                stations.push_back(DBCommonFunctionsC::GetPointId(setup->GetStationTechPoint()));
    });
    return stations;
}

namespace {

/** A sentence and a blank when the format file writes grid coordinates that are wrong. */
StringC WrongPlacesIn(const std::string& format, const ODM::DbDatabaseC* job,
                      const ODM::DbTechnicalPointFilterListC& exported)
{
    const auto file = UTL::OpenTextFile(UTL::HostPath(format));
    bool hasGrid = false;
    // Only a file with eastings can show that the grid is wrong; for all others the remark would
    // be of no use.
    for (std::string line; file && std::getline(*file, line);)
        hasGrid |= line.find("{east") != std::string::npos;
    if (!hasGrid)
        return {};
    const SystemOfJobC system(job);
    const StringC told = WrongProjectionOf(job);
    // Adds the blank only behind a sentence, so that an empty remark stays empty. TellOf brings
    // its own blank.
    return (told.IsEmpty() ? told : told + L" ") +
           TellOf(StationsThatDoNotFit(job, exported), EXPORTED_STATIONS_TOK);
}

/** A sentence and a blank about the exported points that were measured without a fix. Also whoever has set up
 * no corrections reads it: the file goes to someone who cannot know. */
StringC TellNotFixed(const ODM::DbDatabaseC* job, const ODM::DbTechnicalPointFilterListC& exported)
{
    const auto isNotFixed = [](const ODM::DbTechnicalPointRefC& point) {
        return IsNotFixed(point->GetPosition());
    };
    std::vector<StringC> ids;
    ForEachExported(job, exported, [&](const auto& measured) {
        // One fixed measurement is enough to keep a mean off the list. The test for an empty list
        // is needed, because all_of is true when there is nothing to look at.
        if (!measured.empty() && std::ranges::all_of(measured, isNotFixed))
            ids.push_back(DBCommonFunctionsC::GetPointId(measured.front()));
    });
    return TellOf(ids, NOT_FIXED_EXPORTED_TOK);
}

/** How far apart the measurements of a mean lie, when that is more than their quality explains; otherwise 0.
 */
double DifferenceWithin(const AverageHelperC& average)
{
    std::vector<SDI::PositionC> places;
    for (const auto& entry : average.GetListOfPoints()) {
        const auto use = AverageHelperC::GetUseState(*entry);
        // Measurements that the user has set to be used take part. The automatic ones do so only
        // when the calculation has not left them out.
        const bool takesPart = use == AverageHelperC::US_Yes ||
                               (use == AverageHelperC::US_Automatic && !entry->GetAveragingResultState());
        const SDI::PositionC place = entry->GetTechnicalPoint()->GetPosition();
        // Without a finite quality there is no telling whether a difference is larger than
        // expected.
        if (takesPart && !entry->GetAveragingInternalState() &&
            std::isfinite(place.GetCQ(SDI::PositionC::CQ_BOTH)))
            places.push_back(place);
    }
    double farthest = 0;
    // Compares each pair once: three places give the second with the first, then the third with
    // both. Pairs whose difference their quality explains are skipped, so the result stays 0 when
    // no other pair is found.
    for (auto place = places.begin(); place != places.end(); ++place)
        for (auto other = places.begin(); other != place; ++other)
            if (MAT::IsWay(*other, *place, SDI::PositionC::CQ_BOTH))
                farthest = std::max(farthest, Distance(*other, *place));
    return farthest;
}

/** A sentence and a blank about the exported means that do not follow the last measurement, since the limits
 * leave it out, and one about those between measurements that differ: there may be no such place. */
StringC DoubtfulMeans(ODM::DbDatabaseC* job, const ODM::DbTechnicalPointFilterListC& exported)
{
    std::vector<StringC> withoutLast;
    DistancesT differing;
    // Only the mean with limits leaves out measurements by itself.
    if (job->GetJobObject()->GetAveragingMode() != ODM::DbJobC::AM_Limits)
        return {};
    const SystemOfJobC system(job);
    ForEachExported(job, exported, [&](const auto& measured) {
        if (measured.size() < 2)
            return;
        // The job keeps the mean, but not which measurements took part, so it is calculated again.
        // Only then do the entries have the states that are read below.
        AverageHelperC average;
        average.SetDatabase(job);
        average.SetPointId(DBCommonFunctionsC::GetPointId(measured.front()));
        if (!average.Recalculate())
            return;
        const auto& last = *average.GetListOfPoints().back();
        // Tells only of a last measurement that the limits have left out. One that the user has
        // excluded himself is no surprise to him.
        if (last.GetAveragingResultState() &&
            AverageHelperC::GetUseState(last) == AverageHelperC::US_Automatic)
            withoutLast.push_back(average.GetPointId());
        else if (const double difference = DifferenceWithin(average); difference > 0)
            differing.emplace(difference, average.GetPointId());
    });
    return TellOf(withoutLast, LEFT_OUT_OF_MEAN_TOK) +
           TellOf(FarthestFirst(differing), MEAN_OF_DIFFERING_TOK);
}

// Decides whether the page gets a line for the coordinate system. ShowSystem tests the pointer to
// that line, as it is not made otherwise.
bool HasSystems() { return !HasProperty(CPI::PROP_NO_HELP) && !HasProperty(CPI::PROP_NO_POINT_COPY); }

/** The port for the export; NO_PORT while none is set up. */
unsigned int ExportPort()
{
    // Read anew at each call, so a port chosen on the port page counts at once. A failed read, an
    // empty list and a first entry without a device all give NO_PORT.
    CCF::ExportJobConfigC target;
    const bool isSet = target.get() == RC_OK && !target.items.empty() && target.items.front().useDevice;
    return isSet ? target.items.front().port : CCF::ITF::NO_PORT;
}

/** Connects a network port for the export, and hangs up when the points are sent. */
class ExportConnectionC {
public:
    /** ESC ends the wait. */
    ExportConnectionC()
    {
        // Only network ports are connected here: a phone dials reference stations, and the port that brings
        // the corrections belongs to the survey.
        const auto* const configurator = CMN::CommonSystemAccessorC::getCommonConfigurator();
        // Returning here leaves m_bMade false, so the destructor hangs up nothing and the export
        // uses the port as it is.
        if ((configurator->IsPortUsed(ExportPort()) & CCF::CommonConfiguratorC::PORT_RTME_IN) ||
            !dynamic_cast<const CCF::ITF::NetPortDeviceProxyC*>(DeviceOn(ExportPort()).ptr()))
            return;
        m_oConnection.SetAutoConnectMode(ConnectGsmC::GCM_Manual);
        m_oConnection.SetPort(ExportPort());
        // A connection that was busy before belongs to someone else. It is neither made nor ended
        // here.
        m_bMade = !m_oConnection.IsBusy() && m_oConnection.Connect() == RC_OK;
        constexpr long LOOK_EVERY = 200;
        m_oWait.SetDelay(LOOK_EVERY);
        const StringC text =
            StringC().Format(StringC(0, PORT_CONNECTS_TOK), DevicesModelC::GetPortShortName(ExportPort()));
        // Ends in three ways: connected, given up by the connection itself, or stopped with ESC.
        // The caller learns of ESC through IsStopped; in the other two cases it goes on to write.
        while (m_oConnection.IsBusy() && !m_oConnection.IsConnected() && !IsStopped()) {
            GUI::DesktopC::Instance()->MessageShow(text, 1);
            m_oWait.Execute();
        }
    }
    // A copy would hang up the same connection a second time.
    ExportConnectionC(const ExportConnectionC&) = delete;
    ExportConnectionC& operator=(const ExportConnectionC&) = delete;
    ~ExportConnectionC()
    {
        if (m_bMade && m_oConnection.IsBusy())
            m_oConnection.Disconnect();
    }

    bool IsStopped() const { return m_oWait.IsESCPressed(); }

private:
    ConnectGsmC m_oConnection;
    // Lives as long as the object, because IsStopped asks it for ESC after the wait is over.
    GUI::ModalDelayC m_oWait;
    bool m_bMade = false;
};

}  // namespace

// Page

ExportToJobDlgC::ExportToJobDlgC(ModelT* model) : m_poModel(model)
{
    SetCaptionTok(EXPORT_CAPTION_TOK);
    SetTitleTok(EXPORT_POINTS_TITLE_TOK);
    SetHelpTok(HasProperty(CPI::PROP_JOBS_AND_EXPORT_ONLY) ? REDUCED_EXPORT_HELP_TOK : EXPORT_HELP_TOK);

    const BSS::HAL::MemDeviceControllerC devices;
    m_poTargetLine = AddLine(new GUI::ComboLineCtrlC(GUI::IC_ComboBox), EXPORT_TO_TOK);
    m_poTarget = m_poTargetLine->GetComboBoxInputCtrl();
    // Only what is there can be chosen. If the remembered target is missing, RefreshControls
    // selects the first entry.
    if (devices.isAvailable(BSS::HAL::MEM_CARD))
        m_poTarget->AddItemTok(NameTokOfDevice(BSS::HAL::MEM_CARD), 0, ModelT::E2D_PcCard);
    if (devices.isAvailable(BSS::HAL::MEM_INTERNAL))
        m_poTarget->AddItemTok(NameTokOfDevice(BSS::HAL::MEM_INTERNAL), 0, ModelT::E2D_InternalMemory);
    if (!HasProperty(CPI::PROP_REDUCED_GNSS))
        m_poTarget->AddItemTok(L_LIST_RS232_TOK, 0, ModelT::E2D_RS232);
    m_oObservers.Attach(m_poTargetLine->GetSubject(), this, &ExportToJobDlgC::OnTargetChanged);

    m_poDirectory = AddLine(new GUI::ComboLineCtrlC(GUI::IC_ComboBox), DIRECTORY_TOK);
    GUI::ComboBoxCtrlC* const folders = m_poDirectory->GetComboBoxInputCtrl();
    folders->AddItemTok(DATA_FOLDER_TOK, 0, ModelT::E2PCD_Data);
    folders->AddItemTok(RSF_EXPORT_FOLDER_TOK, 0, ModelT::E2PCD_Rsf);
    folders->AddItemTok(ROOT_FOLDER_TOK, 0, ModelT::E2PCD_Root);
    m_poDevice = AddLine(new GUI::ComboLineCtrlC(GUI::IC_String), P_DEVICE_TOK);
    m_poDevice->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
    InsertEmptyLineHalf();

    m_poJob = AddLine(new JobComboLineC, EXPORTED_JOB_TOK);
    // The line for jobs holds a JobComboBoxC; the casts in the other methods of the page count on
    // this, too.
    static_cast<JobComboBoxC*>(m_poJob->GetComboBoxDynInputCtrl())->ChooseSource();
    m_oObservers.Attach(m_poJob->GetSubject(), this, &ExportToJobDlgC::OnJobChanged);
    if (HasSystems()) {
        auto* system = AddLine(new GUI::ComboLineCtrlC(GUI::IC_String), COORDINATE_SYSTEM_TOK);
        system->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
        m_poSystem = system->GetStringInputCtrl();
        m_oObservers.Attach(AppSystemInfoC::Instance()->GetSubject(), this, &ExportToJobDlgC::OnSystemInfo);
    }
    InsertEmptyLineHalf();

    m_poFormatFile = new FormatFilesComboLineCtrlC;
    AddLine(m_poFormatFile, FORMAT_FILE_TOK);
    FileModelC& format = m_poFormatFile->GetFileComboBox()->GetFileModel();
    // Set once here. From then on the name goes the other way: UpdateData reads it from the box
    // into the model.
    format.SetCurrentFileName(model->GetFormatFileName());

    constexpr int LONGEST_NAME = 16;
    m_poFileName = AddLine(new GUI::ComboLineCtrlC(GUI::IC_String), FILE_NAME_TOK);
    m_poFileName->GetStringInputCtrl()->SetCharsCountMax(LONGEST_NAME);
    m_poFileName->GetStringInputCtrl()->SetAllowedCharsDef(GUI::EditCtrlC::AC_FileName);
}

GUI::ComboLineCtrlC* ExportToJobDlgC::AddLine(GUI::ComboLineCtrlC* line, unsigned short label)
{
    line->GetTextCtrl()->SetTextTok(label);
    AddCtrl(line);
    return line;
}

void ExportToJobDlgC::RefreshControls()
{
    // The card may have been taken out since the target was remembered.
    if (!m_poTarget->SetSelectedId(static_cast<short>(m_poModel->GetTargetDevice())))
        m_poTarget->SetSelectedIndex(0);
    m_poDirectory->GetComboBoxInputCtrl()->SetSelectedId(static_cast<short>(m_poModel->GetDirectory()));
    ShowTarget();
    // Gives the model what is really selected. If the first entry stood in for a missing card, the
    // model now has that entry, too.
    UpdateData();
    ShowSystem();
    // A name that the user has typed survives the return from another page.
    if (m_poFileName->IsEmpty())
        ProposeFileName();
    StandardDialogC::RefreshControls();
}

void ExportToJobDlgC::ShowTarget()
{
    const bool isSerial = m_poTarget->GetSelectedId() == ModelT::E2D_RS232;
    // The folder can be chosen on the card only. A file needs a name, and the serial port shows
    // its device instead, so the lines take turns.
    m_poDirectory->SetInvisible(m_poTarget->GetSelectedId() != ModelT::E2D_PcCard);
    m_poFileName->SetInvisible(isSerial);
    m_poDevice->SetInvisible(!isSerial);
    const CCF::ITF::DeviceProxyPtrT device = DeviceOn(ExportPort());
    const StringC text = device ? DevicesModelC::GetPortShortName(ExportPort()) + L": " + device->getName()
                                : StringC(0, NO_FIELD_TOK);
    m_poDevice->GetStringInputCtrl()->SetString(text);
}

void ExportToJobDlgC::ShowSystem()
{
    auto* box = static_cast<JobComboBoxC*>(m_poJob->GetComboBoxDynInputCtrl());
    JobHelperC job;
    // Without a selected job nothing is opened, and the tests for the database below deal with
    // that.
    if (const ODM::DbDatabaseInfoC* info = box->GetSelectedDbInfo())
        job.Open(*info, box->GetSelectedDevice(), ODM::DbJobC::JK_Job);
    if (m_poSystem)
        m_poSystem->SetString(SystemNameOf(job));
    // The import can read what POINTS.frt writes.
    m_poFormatFile->GetFileComboBox()->GetFileModel().SetDefaultFileName(
        job.GetDatabase() && LacksProjection(job.GetDatabase()) ? L"WGS84.frt" : L"POINTS.frt");
}

// Makes a file name from the job and the extension, but replaces the name on the page only when
// this proposal differs from the last one or the line is empty. A name typed by the user therefore
// stays until he chooses another job or extension.
void ExportToJobDlgC::ProposeFileName()
{
    auto* job = static_cast<JobComboBoxC*>(m_poJob->GetComboBoxDynInputCtrl());
    const ODM::DbDatabaseInfoC* info = job->GetSelectedDbInfo();
    StringC stem = info ? info->GetJobName() : StringC();
    // The list of jobs and the office allow signs that no file can have.
    for (const wchar_t sign : std::wstring_view(L"\\/:*?\"<>|"))
        stem.Replace(sign, L'_');
    // A job "Riverside-North" has 15 characters, so its first 11 and the sign make "Riverside-N~",
    // and with the extension a name of 16. A stem of exactly 12 stays whole.
    if (stem.GetLength() > LONGEST_STEM)
        stem = stem.Left(LONGEST_STEM - 1) + L"~";
    // Keeps the new proposal and hands back the old one for the comparison.
    const StringC before = std::exchange(m_sProposed, stem + L"." + m_poModel->GetLogFileExt());
    if (m_sProposed != before || m_poFileName->IsEmpty())
        m_poFileName->GetStringInputCtrl()->SetString(m_sProposed);
}

void ExportToJobDlgC::UpdateData()
{
    m_poModel->SetTargetDevice(ModelT::Export2DeviceT(m_poTarget->GetSelectedId()));
    m_poModel->SetDirectory(
        ModelT::Export2PcCardDirectoryT(m_poDirectory->GetComboBoxInputCtrl()->GetSelectedId()));
    m_poModel->SetFormatFileName(m_poFormatFile->GetFileComboBox()->GetFileModel().GetCurrentFileName());
    m_poModel->SetLogFileName(m_poFileName->GetStringInputCtrl()->GetString());
    auto* job = static_cast<JobComboBoxC*>(m_poJob->GetComboBoxDynInputCtrl());
    // With no job selected the model keeps the last one.
    if (const ODM::DbDatabaseInfoC* info = job->GetSelectedDbInfo()) {
        m_poModel->SetDbFileName(info->GetDatabaseName());
        m_poModel->SetJobDevice(job->GetSelectedDevice());
    }
}

bool ExportToJobDlgC::IsComplete()
{
    // The tests below ask the model, so it first has to have what the page shows.
    UpdateData();
    if (m_poModel->GetFormatFileName().IsEmpty()) {
        ShowMessage(MsgDefC(MSG_NO_FORMAT_FILE));
        FocusFormatFile();
        return false;
    }
    // The serial port needs a device but no file name, so the answer is given before the name is
    // tested.
    if (m_poModel->IsSerial()) {
        if (!DeviceOn(ExportPort()))
            ShowMsgTok(NO_EXPORT_PORT_TOK);
        return bool(DeviceOn(ExportPort()));
    }
    if (!UTL::IsFileName(m_poModel->GetLogFileName())) {
        ShowMessage(MsgDefC(MSG_NR_NO_PARAMETER_ENTERED, 0, StringC(0, FILE_NAME_TOK)));
        FocusFileName();
        return false;
    }
    return true;
}

void ExportToJobDlgC::OnJobChanged(unsigned short code, unsigned long)
{
    if (code != GUI::BaseCtrlC::NTF_SELECTION_CHANGED)
        return;
    // Comes before UpdateData, so that the model gets the new name together with the new job.
    ProposeFileName();
    UpdateData();
    ShowSystem();
}

void ExportToJobDlgC::OnTargetChanged(unsigned short code, unsigned long)
{
    if (code == GUI::BaseCtrlC::NTF_SELECTION_CHANGED)
        ShowTarget();
}

void ExportToJobDlgC::OnSystemInfo(unsigned short code, unsigned long)
{
    if (code == AppSystemInfoC::NC_ON_COORDSYSTEM_CHANGED)
        ShowSystem();
}

// Controller

ExportToJobControllerC::ExportToJobControllerC()
{
    // The page below is given the address of this model, so the model has to be set first.
    SetModel(new ModelT);
    SetFunctionKey(KEY_F1, CONT_TOK);
    if (!HasProperty(CPI::PROP_JOBS_AND_EXPORT_ONLY)) {
        SetFunctionKey(KEY_F2, DEFINE_IMPORT_TOK);
        SetFunctionKey(KEY_F4, EXPORT_FILTER_TOK);
        if (HasProperty(CPI::PROP_COORDINATE_SYSTEM_LINE))
            SetFunctionKey(KEY_F6, COORDINATE_SYSTEM_KEY_TOK);
    }
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
    m_poDialog = new ExportToJobDlgC(&Model());
    AddDialog(DLG_EXPORT, m_poDialog, true);
    for (OBS::SubjectC* const line : m_poDialog->GetFileSubjects())
        m_oObservers.Attach(line, this, &ExportToJobControllerC::OnFileChanged);
}

void ExportToJobControllerC::OnControllerActivated()
{
    ControllerC::OnControllerActivated();
    ShowTargetKeys();
}

void ExportToJobControllerC::ShowTargetKeys()
{
    // The target and the file name may have just changed on the page; the keys depend on both.
    m_poDialog->UpdateData();
    const bool isSerial = Model().IsSerial();
    if (isSerial)
        SetFunctionKey(KEY_F5, EXPORT_PORT_KEY_TOK);
    else
        HideFunctionKey(KEY_F5);
    // Looking at the file makes sense only when it exists, so the key appears after the first
    // export or when an older file has the same name.
    const bool hasFile = !Model().GetLogFileName().IsEmpty() && UTL::FileExists(Model().GetOutputPath());
    if (!isSerial && hasFile && !HasProperty(CPI::PROP_REDUCED_GNSS))
        SetFunctionKey(KEY_F3, VIEW_FILE_TOK);
    else
        HideFunctionKey(KEY_F3);
}

ODM::DbDatabaseInfoC ExportToJobControllerC::ChosenJob() const
{
    ODM::DbDatabaseInfoC info;
    info.SetDatabaseName(Model().GetDbFileName().ToNarrow());
    return info;
}

ODM::DbDatabaseC* ExportToJobControllerC::OpenJob(JobHelperC& job) const
{
    // On failure the user has been told when this returns null, so callers just leave. The job
    // stays open as long as the helper of the caller does, or until it is closed.
    ODM::DbDatabaseC* const database = job.Open(ChosenJob(), Model().GetJobDevice(), ODM::DbJobC::JK_Job);
    if (!database)
        m_poDialog->ShowMsgTok(JOB_NOT_OPENED_TOK);
    return database;
}

// Runs the whole export. What could stop it comes first: an incomplete page, a job that does not
// open, a file that is not to be replaced, or the question about measured places. Then the file is
// written, the remarks are gathered while the job is open, and the job is closed before the report
// appears.
void ExportToJobControllerC::OnF1Pressed()
{
    if (!m_poDialog->IsComplete())
        return;
    const int device = Model().IsSerial()                                ? BSS::HAL::MEM_NONE
                       : Model().GetTargetDevice() == ModelT::E2D_PcCard ? BSS::HAL::MEM_CARD
                                                                         : BSS::HAL::MEM_INTERNAL;
    const StringC target =
        Model().IsSerial() ? StringC(0, THE_SERIAL_PORT_TOK) : NameOfDeviceInSentence(device);
    // A good file is not replaced before the user knows that the job is damaged.
    SourceJobC job;
    if (!job.Open(ChosenJob(), Model().GetJobDevice(), ODM::DbJobC::JK_Job))
        return;
    const std::string output = Model().GetOutputPath();
    // An empty path means that there is no file to replace. Any answer but yes leads back to the
    // name and leaves the file as it is.
    if (!output.empty() && UTL::FileExists(output) &&
        ShowMessage(MsgDefC(MSG_REPLACE, 0, StringC(0, THE_FILE_TOK), Model().GetLogFileName(), target,
                            StringC(0, THE_FILE_TOK))) != MessageDialogC::MR_YES) {
        m_poDialog->FocusFileName();
        return;
    }

    // Declared here and not in Write, because the report needs its counts afterwards.
    PRF::ControllerC writer;
    // The model remembers the centre, line and area in a form that outlasts a change of id; this
    // turns them into what they are called in the job now.
    const DMPointFilterSettingC filter = Model().GetPointFilter(job.GetDatabase());
    PointListIteratorC::SelectionT exported;
    const auto select = [&] {
        exported = PointListIteratorC::CreateFilterList(job.GetDatabase(), &filter, nullptr);
    };
    {
        // A radius reaches points in another system than its centre.
        const SystemOfJobC system(job.GetDatabase());
        if (!TransactionManagerC::Read(select))
            return;
    }
    // Has to be asked before writing, since a yes changes the selection that the writer and all
    // remarks use.
    const auto isAsked = ChooseMeasured(job.GetDatabase(), exported);
    if (isAsked == MessageDialogC::MR_BACK)
        return;
    const std::optional<PRF::ResultT> result = Write(writer, job.GetDatabase(), exported, output);
    int heights = 0;
    StringC measured;
    // An empty result is unequal to PRF_OK, so this and the following blocks are skipped then,
    // too. Control points that gave way after a yes are no longer in the selection and are not
    // told again.
    if (result == PRF::PRF_OK)
        measured =
            TellOfHiding(MeasuredElsewhere(job.GetDatabase(), exported, heights), CONTROL_EXPORTED_TOK);
    if (heights && writer.GetNumberWithoutHeight())
        measured += StringC().Format(StringC(0, MEASURED_HEIGHTS_LEFT_OUT_TOK), heights) + L" ";
    // Whoever has already been asked knows the way. Without a question he is told how to get the
    // measured places.
    if (!isAsked && !measured.IsEmpty() && !HasProperty(CPI::PROP_JOBS_AND_EXPORT_ONLY))
        measured += StringC(0, WAY_TO_MEASURED_TOK) + L" ";
    const std::string formats = m_poDialog->GetFormatFiles().GetPath();
    const std::string format = formats + Model().GetFormatFileName().ToNarrow();
    StringC lacks, sizes;
    if (result == PRF::PRF_OK)
        lacks = WrongSizeIn(format, job.GetDatabase()) + LeftEmptyIn(format, job.GetDatabase());
    // Only points without coordinates raise the question whether lengths and sizes are there at
    // least.
    if (result == PRF::PRF_OK && writer.GetNumberWithoutPlace())
        sizes = SizesIn(format, job.GetDatabase());
    if (result == PRF::PRF_OK && writer.GetNumberOfExpPoints()) {
        // Wrong places can be why an outline crosses itself.
        lacks = WrongPlacesIn(format, job.GetDatabase(), exported.filters) + lacks;
        // Whoever has chosen the points of a line gets that line.
        if (filter.GetPointFilter() < FilterChoicesC::PF_Line)
            lacks += LeftOutBy(formats, Model().GetFormatFileName(), job.GetDatabase());
        // These two speak of single points, so they come behind the remarks about the file as a
        // whole.
        lacks += DoubtfulMeans(job.GetDatabase(), exported.filters) +
                 TellNotFixed(job.GetDatabase(), exported.filters);
        // The way to what was measured tells it, too.
        if (isAsked || measured.IsEmpty())
            lacks = CornersNotAsMeasuredIn(format, job.GetDatabase()) + lacks;
    }
    // Outside the block above, so it is looked at even when no point was written.
    if (result == PRF::PRF_OK)
        measured += TellNotMeasured(job.GetDatabase(), exported.filters, isAsked == MessageDialogC::MR_YES);
    // The remarks are complete, and nothing below reads the job.
    job.Close();
    if (result == PRF::PRF_STOPPED)
        m_poDialog->ShowMsgTok(EXPORT_STOPPED_TOK);
    // Without a result nothing was written, and after a stop the user has been told. Neither
    // stores the settings nor shows a report.
    if (!result || result == PRF::PRF_STOPPED)
        return;
    if (result != PRF::PRF_OK) {
        TellOutputFailed(*result, target, device);
        m_poDialog->FocusFormatFile();
        return;
    }
    // Only an export that worked is remembered for the next time.
    UTL_CHECK(Model().StoreConfig());
    m_poDialog->NameIsUsed();
    ShowTargetKeys();
    TellBlanks(writer, sizes);
    const StringC count = StringC().Format("%lu", writer.GetNumberOfExpPoints());
    MsgDefC report(MSG_POINTS_EXPORTED, 0, count);
    // The report is built from its end: each step puts its text in front of what is there. The
    // user reads the measured places first, then the kind of height, then the other remarks and
    // last the number of points.
    report.SetMsgText(FootOfFiles() + lacks + report.GetMsgText());
    // The file says only "height", and the office takes that for the height above the sea.
    if (writer.HasEllipsoidalHeights())
        report.SetMsgText(StringC(0, IMPORT_HEIGHTS_AS_TOK) + L": " + StringC(0, ELLIPSOIDAL_TOK) + L". " +
                          report.GetMsgText());
    report.SetMsgText(measured + report.GetMsgText());
    // No closes the page; after any other answer it stays open for another export.
    if (ShowMessage(ReportFiltered(filter, job.IsInPart() ? ReportInPart(report) : report)) ==
        MessageDialogC::MR_NO)
        Close(EC_KEY_CONT);
}

std::optional<PRF::ResultT> ExportToJobControllerC::Write(PRF::ControllerC& writer, ODM::DbDatabaseC* job,
                                                          const PointListIteratorC::SelectionT& points,
                                                          const std::string& output) const
{
    // Tells the caller by an empty result that the writer was never started.
    if (!SetOutputCoordSystem(writer, job))
        return std::nullopt;
    // Declared outside the test, so that the connection lasts until Printf has returned and is
    // hung up when this method ends. For a file it stays empty.
    std::optional<ExportConnectionC> connection;
    // Ending the wait with ESC counts the same as stopping the writer, so the caller has one case
    // to handle.
    if (Model().IsSerial() && connection.emplace().IsStopped())
        return PRF::PRF_STOPPED;
    const SystemOfJobC system(job);
    GUI::LongWorkC work;
    // The writer gets the addresses of these two filters, so they must be variables that live
    // until Printf is done.
    const auto lines = FeatureListIteratorC::CreateFilterList(DMF_Lines);
    const auto areas = FeatureListIteratorC::CreateFilterList(DMF_Areas);
    writer.SetPointsFilter(&points.filters);
    writer.SetLinesFilter(&lines);
    writer.SetAreasFilter(&areas);
    writer.SetCodeByPoints(CodesByPoints(job));
    writer.SetExportSetupMeasOnlyInSetup(Model().GetSetupMsrmnts() == ModelT::SM_SetupOnly);
    // Holds a reference to the progress display, which must outlive the writing for the same
    // reason. A false answer from it is how the user stops the writer.
    writer.SetGoOn([&work](double part) { return work.GoOn(part); });
    const std::string format =
        m_poDialog->GetFormatFiles().GetPath() + Model().GetFormatFileName().ToNarrow();
    return writer.Printf(job, format, output, &points.order);
}

void ExportToJobControllerC::OnF2Pressed()
{
    m_poDialog->UpdateData();
    AddController(CTL_DATA, new DefineExportDataControllerC(&Model()), true);
}

void ExportToJobControllerC::OnF3Pressed()
{
    m_poDialog->UpdateData();
    // Asked again, as the file may have gone since the key was shown.
    if (UTL::FileExists(Model().GetOutputPath()))
        ViewFile(Model().GetOutputFolder(), Model().GetLogFileName());
    else
        m_poDialog->ShowMsgTok(NOT_EXPORTED_YET_TOK);
}

void ExportToJobControllerC::OnF4Pressed()
{
    m_poDialog->UpdateData();
    // The job is kept in a member, because the filter page goes on reading it after this method
    // has returned. OnActiveControllerClosed closes it.
    if (!OpenJob(m_oJob))
        return;
    // The page works on this copy; the model gets it only when the user confirms.
    m_oFilter = Model().GetPointFilter(m_oJob.GetDatabase());
    AddController(CTL_FILTER,
                  new DMFilterControllerC(m_oJob.GetDatabase(), DMSettingsC::PV_Points, &m_oFilter), true);
}

void ExportToJobControllerC::OnF5Pressed()
{
    m_poDialog->UpdateData();
    // The port page comes from a factory that may have none to give; then nothing happens.
    if (auto* port = ControllerFactoryContainerC::Instance()->CreateController(CTL_CONFIG_EXPORT_JOB))
        AddController(CTL_PORT, port, true);
}

void ExportToJobControllerC::OnF6Pressed()
{
    m_poDialog->UpdateData();
    JobHelperC job;
    if (OpenJob(job))
        m_oSystem.Open(*this, CTL_SYSTEM, job);
}

void ExportToJobControllerC::OnActiveControllerClosed(long id, long code)
{
    if (id == CTL_DATA && code == EC_KEY_CONT) {
        // The extension may have changed, so the name has to follow, and the key for viewing
        // depends on whether a file of the new name exists.
        m_poDialog->ProposeFileName();
        ShowTargetKeys();
    }
    // Done however the page was left, so that the line with the device shows the port as it is
    // now.
    if (id == CTL_PORT)
        m_poDialog->RefreshControls();
    if (id == CTL_FILTER) {
        if (code == EC_KEY_CONT) {
            // Needs the open job to note what identifies the centre, line and area, so it must run
            // before the job is closed.
            Model().SetPointFilter(m_oFilter, m_oJob.GetDatabase());
            UTL_CHECK(Model().StoreConfig());
        }
        // Also after quitting, since F4 has opened the job in any case.
        m_oJob.Close();
    }
    if (id == CTL_SYSTEM && code == EC_KEY_CONT) {
        // The job that F6 had opened was closed when that method ended, so it is opened again to
        // receive the system.
        JobHelperC job;
        if (OpenJob(job))
            m_oSystem.Take(job);
    }
    if (id == CTL_SYSTEM)
        JobHelperC::ReturnSystemName();
    // Last, because the steps above still take the results of the closed page. It applies to each
    // id.
    DestroyController(id);
}

// Extension and blocks

DefineExportDataControllerC::DefineExportDataControllerC(ModelT* model)
{
    SetModel(model);
    SetFunctionKey(KEY_F1, CONT_TOK);
    SetFunctionKey(KEY_F5, DEFAULTS_KEY_TOK);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);

    auto* page = new GUI::StandardDialogC;
    page->SetCaptionTok(EXPORT_CAPTION_TOK);
    page->SetTitleTok(DEFINE_EXPORT_TOK);
    page->SetHelpTok(EXPORT_OPTIONS_HELP_TOK);
    auto* extension = NewComboLine(GUI::IC_String, FILE_EXTENSION_TOK);
    m_poExtension = extension->GetStringInputCtrl();
    // Three characters, which LONGEST_STEM counts on for the length of a whole name.
    m_poExtension->SetCharsCountMax(3);
    m_poExtension->SetAllowedCharsDef(GUI::EditCtrlC::AC_FileName);
    m_poExtension->SetString(model->GetLogFileExt());
    page->AddCtrl(extension);
    auto* setup = NewComboLine(GUI::IC_ComboBox, SETUP_MEASUREMENTS_TOK);
    m_poSetup = setup->GetComboBoxInputCtrl();
    m_poSetup->AddItemTok(SETUP_ALL_BLOCKS_TOK, 0, ModelT::SM_AllBlocks);
    m_poSetup->AddItemTok(SETUP_ONLY_TOK, 0, ModelT::SM_SetupOnly);
    m_poSetup->SetSelectedId(static_cast<short>(model->GetSetupMsrmnts()));
    page->AddCtrl(setup);
    AddDialog(0, page, true);
}

void DefineExportDataControllerC::OnF1Pressed()
{
    auto& model = static_cast<ModelT&>(*GetModel());
    model.SetLogFileExt(m_poExtension->GetString());
    model.SetSetupMsrmnts(ModelT::SetupMeasurementT(m_poSetup->GetSelectedId()));
    // Stored at once, so the choice lasts even if no export follows.
    UTL_CHECK(model.StoreConfig());
    Close(EC_KEY_CONT);
}

// Changes the line on the page; the model gets the extension with F1.
void DefineExportDataControllerC::OnF5Pressed() { m_poExtension->SetString(L"txt"); }

// Menu

ExportToJobSubMenuDlgC::ExportToJobSubMenuDlgC() : SubMenuC(MENU_STATE_EXPORT)
{
    SetCaptionTok(EXPORT_CAPTION_TOK);
    SetTitleTok(IMPORT_MENU_TITLE_TOK);
    SetHelpTok(EXPORT_IMPORT_MENU_HELP_TOK);
    AddCommand(CMD_EXPORT_JOB);
    // Add-ons come behind the export of points, in the order in which CommandsOf lists them.
    for (const unsigned long command : CommandsOf(ADD_ONS))
        AddCommandWhenPossible(command);
}

// Without add-ons the menu would have a single line, so the export page opens directly.
void StartExport()
{
    if (CommandsOf(ADD_ONS).empty())
        CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_EXPORT_JOB);
    else
        GUI::AppMgntC::SetActiveApp(new ExportToJobSubMenuC);
}

}  // namespace FWK
