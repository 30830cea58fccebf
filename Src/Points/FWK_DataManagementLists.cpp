/*
 * Fills the tables that list points, lines and areas. InitTable names the columns and then adds
 * the views, each showing the id with one or two columns beside it; which views there are depends
 * on the codes in the job, and their order for points on the sensor. GetRow fills the cells of all
 * columns for the current element inside ReadForList, whichever view is shown. Codes, qualities,
 * lengths and areas that cannot be found become the text for not available.
 */
#include "Points/FWK_DataManagementLists.h"

#include "CodesOfPoints.h"

#include "Framework/FWK_Sensor.h"
#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_LinesAreasManager.h"
#include "Jobs/FWK_LineworkFlag.h"
#include "Jobs/FWK_ListReading.h"
#include "Points/FWK_PointWords.h"

#include "GUI_Edit.h"
#include "Tokens/Points.h"

namespace FWK {

namespace {

using ColumnsT = GUI::ListConfigColsC;

constexpr double LARGEST_QUALITY = 100;
constexpr int QUALITY_CHARACTERS = 9;
constexpr double LARGEST_LENGTH = 1e8;
constexpr int LENGTH_CHARACTERS = 16;

// One column beside the id: its number, as given to AddColTok, and its width in the view.
struct ColumnT {
    int column;
    int width;
};

/** Adds a view to the list: the id, with these columns beside it. */
void AddBesideId(GUI::ListMultiColCtrlC& list, std::initializer_list<ColumnT> columns)
{
    // The id takes the automatic width and stands left. The others have fixed widths and stand
    // right, in the order in which they are passed.
    ColumnsT view;
    view.AddCol(ColumnsT::CW_AUTO, ColumnsT::AL_LEFT, 0);
    for (const ColumnT& column : columns)
        view.AddCol(column.width, ColumnsT::AL_RIGHT, column.column);
    list.AddColConfig(view, true);
}

template <class Object>
StringC IdOfCode(const ODM::RefC<Object>& object)
{
    const auto code = DBCommonFunctionsC::GetCodeDescriptor(object);
    return code.IsNull() ? StringC(0, NOT_AVAILABLE_TOK) : code->GetCodeId();
}

/** As messages name a line or area: by the code of its points where it has none itself. */
StringC NameOfCode(const ODM::DbFeatureRefC& feature, const ODM::DbDatabaseC* job)
{
    // A set, so that corners with the same code count once: corners with A, A and no code give one
    // entry, and the line is named A without asking CodeOfPoints.
    std::set<StringC> codes;
    // The points stand in only in the measurement job, and only for a feature without a code of
    // its own. Otherwise the set stays empty and IdOfCode answers.
    if (job == MeasJob() && DBCommonFunctionsC::GetCodeDescriptor(feature).IsNull())
        for (const auto& corner : VerticesOf(*feature))
            if (const auto code = CodeAt(corner); code.Ptr())
                codes.insert(code->GetDescriptor()->GetCodeId());
    if (codes.empty())
        return IdOfCode(feature);
    // One of several codes may be that of another line, which meets this one there. To find that out takes
    // all lines of the job.
    return codes.size() == 1 ? *codes.begin() : CodeOfPoints(feature)->GetDescriptor()->GetCodeId();
}

StringC QualityOf(const SDI::PositionC& position)
{
    // CalculateCQ tells by its result whether there is a quality, so the 0 set here is not shown
    // when it fails.
    float quality = 0;
    return position.CalculateCQ(SDI::PositionC::CQ_BOTH, quality)
               ? GUI::EditDistanceCtrlC::Value2String(quality, LARGEST_QUALITY, QUALITY_CHARACTERS)
               : StringC(0, NOT_AVAILABLE_TOK);
}

StringC LineworkOf(const ODM::DbTechnicalPointC& point)
{
    const StringC text = LineworkFlagAccessorC(point.PeekGenericResult()).GetLineworkFlagString();
    return text.IsEmpty() ? StringC(0, NOT_AVAILABLE_TOK) : text;
}

}  // namespace

StringC FeatureLengthText(const GMP::SegmentCollectionC* shape)
{
    // A null or empty shape becomes NaN, so that one test covers it together with a length that is
    // itself NaN.
    const double length = shape && !shape->IsEmpty() ? shape->GetLength() : GMP::GetQuietNAN4Double();
    return std::isnan(length)
               ? StringC(0, NOT_AVAILABLE_TOK)
               : GUI::EditDistanceCtrlC::Value2String(length, LARGEST_LENGTH, LENGTH_CHARACTERS);
}

StringC FeatureAreaText(const GMP::SegmentCollectionC* shape)
{
    // Goes the same way as FeatureLengthText: a missing shape must not look like an area of 0.
    const double area = shape && !shape->IsEmpty() ? shape->GetArea() : GMP::GetQuietNAN4Double();
    return std::isnan(area) ? StringC(0, NOT_AVAILABLE_TOK) : GUI::EditAreaCtrlC::Value2String(area);
}

// Uses the given iterator or, when that is null, makes one from the database and the point filter
// of the settings. The database matters only in the second case.
PointListCtrlC::PointListCtrlC(ODM::DbDatabaseC* database, PointListIteratorC* points,
                               const DMSettingsC& settings)
    : PointTableC(points ? points : new PointListIteratorC(database, &settings.GetPointFilterSettings()))
{
    // The iterator is asked, not the settings, because one that was passed in may carry a filter
    // of its own. A list of given references gets no search.
    const auto* setting = GetPoints()->GetFilterSettingsOfCallingAppl();
    if (setting && setting->GetFunctionalityMode() == FilterChoicesC::FM_References)
        DisableSearch();
    if (!settings.GetPointToSelect().IsEmpty())
        SetSelectedStr(settings.GetPointToSelect(), false);
}

void PointTableC::InitTable()
{
    AddColTok(POINT_ID_TOK, 0, colName);
    AddColTok(P_POINT_CODE_TOK, 0, colCode);
    AddColTok(P_QUALITY_TOK, 0, colQuality);
    AddColTok(P_CLASS_TOK, 0, colClass);
    AddColTok(P_TIME_TOK, 0, colTime);
    AddColTok(DATE_TOK, 0, colDate);
    AddColTok(STRINGABLE_TOK, 0, colLinework);
    // A function, because the place of this view depends on the sensor: before time and date with
    // GNSS, behind them otherwise.
    const auto addQuality = [this] {
        AddBesideId(*this, {{colQuality, ColumnsT::CW_9}, {colClass, ColumnsT::CW_10}});
    };
    // Without point codes this view is missing and the later ones move up: with GNSS the first
    // view is then quality and class.
    if (DBCommonFunctionsC::CheckCodeExists(job(), ODM::DbCodeInstanceC::COT_AbstractPoint))
        AddBesideId(*this, {{colCode, ColumnsT::CW_16}});
    if (IsGnss())
        addQuality();
    AddBesideId(*this, {{colTime, ColumnsT::CW_9}, {colDate, ColumnsT::CW_11}});
    if (!IsGnss())
        addQuality();
    AddBesideId(*this, {{colLinework, ColumnsT::CW_10}});
}

bool PointTableC::GetRow(GUI::ListIteratorC* iterator, GUI::RowC* row)
{
    return ReadForList([&] {
        // Without a point the row stays unfilled and false goes back through ReadForList.
        const auto point = pointOf(iterator);
        if (!point.Ptr())
            return false;
        row->SetItemStr(colName, iterator->GetElementStr());
        // The status is a set of bits, so the one for staked out points is masked; other bits do
        // not matter here.
        row->SetItemAddOn(colName, point->GetStatus() & ODM::DbTechnicalPointC::ST_StakedOut
                                       ? GUI::TextCtrlC::AO_StakedOut
                                       : GUI::TextCtrlC::AO_None);
        row->SetItemStr(colCode, IdOfCode(point));
        row->SetItemStr(colQuality, QualityOf(point->GetPosition()));
        row->SetItemStr(colClass, ClassText(point->GetCoordinateClass()));
        row->SetItemStr(colTime, GUI::EditTimeCtrlC::Time2String(point->GetTimeStamp()));
        row->SetItemStr(colDate, GUI::EditDateCtrlC::Date2String(point->GetTimeStamp()));
        row->SetItemStr(colLinework, LineworkOf(*point));
        return true;
    });
}

void FeatureListCtrlC::InitTable()
{
    const bool areas = GetFeatures()->GetFeatureType() == DMF_Areas;
    AddColTok(areas ? P_AREA_ID_TOK : P_LINE_ID_TOK, 0, colName);
    AddColTok(P_POINT_CODE_TOK, 0, colCode);
    AddColTok(P_START_TIME_TOK, 0, colStartTime);
    AddColTok(P_END_TIME_TOK, 0, colEndTime);
    AddColTok(P_LENGTH_TOK, 0, colLength);
    AddColTok(P_PERIMETER_TOK, 0, colPerimeter);
    AddColTok(P_AREA_SIZE_TOK, 0, colArea);
    AddColTok(P_OPEN_TOK, 0, colOpen);
    // Puts the open column behind the given one, so that every view of this list tells whether the
    // feature is open.
    const auto addView = [this](ColumnT column, int width) {
        AddBesideId(*this, {{column, width}, {colOpen, ColumnsT::CW_5}});
    };
    using CodeT = ODM::DbCodeInstanceC;
    // Point codes count only in the measurement job, because NameOfCode falls back on them only
    // there. In another job without feature codes the column would hold nothing but the text for
    // not available.
    const auto* const job = GetFeatures()->GetDatabase();
    if (DBCommonFunctionsC::CheckCodeExists(job, CodeT::COT_Feature) ||
        (job == MeasJob() && DBCommonFunctionsC::CheckCodeExists(job, CodeT::COT_AbstractPoint)))
        addView(colCode, ColumnsT::CW_13);
    addView(colStartTime, ColumnsT::CW_10);
    addView(colEndTime, ColumnsT::CW_10);
    // With codes this makes five views for areas and four for lines. The dialog that chooses a
    // feature restores a stored view through SetConfig, so a change of this order changes what the
    // stored number means.
    if (areas) {
        addView(colPerimeter, ColumnsT::CW_12);
        addView(colArea, ColumnsT::CW_12);
    } else {
        addView(colLength, ColumnsT::CW_12);
    }
}

bool FeatureListCtrlC::GetRow(GUI::ListIteratorC* iterator, GUI::RowC* row)
{
    return ReadForList([&] {
        const auto feature = static_cast<FeatureListIteratorC*>(iterator)->GetCurrentFeatureRef();
        if (!feature.Ptr())
            return false;
        row->SetItemStr(colName, feature->GetFeatureId());
        row->SetItemStr(colCode, NameOfCode(feature, GetFeatures()->GetDatabase()));
        row->SetItemStr(colStartTime, GUI::EditTimeCtrlC::Time2String(feature->GetCreationTime()));
        row->SetItemStr(colEndTime, GUI::EditTimeCtrlC::Time2String(feature->GetModificationTime()));
        const auto geometry = feature->GetGeometry();
        // The cast gives null for a missing geometry or one of another kind, which the text
        // functions accept. The shape points into what geometry holds, so that variable has to
        // outlive its last use.
        const auto* shape = dynamic_cast<const GMP::SegmentCollectionC*>(geometry.get());
        // Length and perimeter get the same text; InitTable shows only the one that fits the type.
        row->SetItemStr(colLength, FeatureLengthText(shape));
        row->SetItemStr(colPerimeter, FeatureLengthText(shape));
        // Both questions are asked, as the row may be a line or an area.
        const auto* open = LinesAreasManagerC::Instance();
        row->SetItemStr(colOpen,
                        StringC(0, open->IsLineOpen(feature) || open->IsAreaOpen(feature) ? YES_CHOICE_TOK
                                                                                          : NO_CHOICE_TOK));
        row->SetItemStr(colArea, FeatureAreaText(shape));
        return true;
    });
}

}  // namespace FWK
