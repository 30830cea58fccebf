#include "MissedId.h"

#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_TransactionManager.h"
#include "NearestPoint.h"
#include "Points/FWK_AverageHelper.h"
#include "Points/FWK_PointsOfId.h"
#include "QualityText.h"

#include "CCF_Configurator.h"
#include "CCF_IdTemplates.h"
#include "CMN_Accessor.h"
#include "MAT.h"
#include "Tokens/Survey.h"

#include <cmath>
#include <utility>

namespace FWK {

namespace {

/** The id of the point stored last. */
StringC s_stored;
/** What was told to lie beside that point, and beside the one that is being stored; mostly empty. */
StringC s_told, s_beside;
/** That point was known, or should have been, and the next one gets a new id. */
bool s_isNextNew = false;
/** The next one was to get the id of a known point. */
bool s_isNextKnown = false;

std::size_t Count(const StringC& id) { return PointsOfIdC(id, MeasJob()).GetAll().size(); }

/** Whether the point was measured at this very place: whoever inspects an object again stands there, not
 * where the list says. */
bool WasMeasuredHere(const StringC& known, const SDI::PositionC& here)
{
    constexpr double SAME = 0.3;
    SDI::OptoMeasDataC way;
    const auto measured = PointsOfIdC(known, MeasJob()).GetMeasured();
    return measured.Ptr() && MAT::Inverse(way, measured->GetPosition(), here) != MAT::IMPOSSIBLE &&
           way.GetHorizontalDistance() <= SAME;
}

/** Whether the point may lie where the user has measured. A place from a map is some metres off, one that was
 * measured itself says how much. */
bool MayLieHere(const GPM::NearestPointT& point, const SDI::PositionC& here)
{
    constexpr double FARTHEST = 5;
    constexpr auto PLACE = SDI::PositionC::CQ_POSITION;
    const auto known = DBCommonFunctionsC::GetMain(point.id, MeasJob());
    const bool isControl = IsOfList(point.id, MeasJob());
    if (!s_isNextNew && !isControl)
        return false;
    if (isControl && WasMeasuredHere(point.id, here))
        return true;
    if (known.Ptr() && known->GetCoordinateClass() == SDI::PositionC::CLASS_ESTIMATED)
        return point.distance <= FARTHEST;
    const bool isSure = !s_isNextNew || (known.Ptr() && std::isfinite(known->GetPosition().GetCQ(PLACE)) &&
                                         MAT::IsWay(here, known->GetPosition(), PLACE));
    // Whoever measures something else beside a missed point has read this.
    return point.distance <= (isSure || point.id == s_told ? AverageHelperC::BESIDE : FARTHEST);
}

/** The id of the point that was measured last in the job, when it is a known one; else empty. */
StringC LastKnown()
{
    const ODM::DbTechPointCoordinateClassFilterC measured(
        DBCommonFunctionsC::MapCC2CCF(SDI::PositionC::CLASS_MEASURED));
    const ODM::DbTechnicalPointSortCriterionC latest(ODM::SO_Descending, ODM::DbTechnicalPointC::SC_UniqueId);
    StringC id;
    const auto look = [&] {
        const auto last = ODM::DbTechnicalPointExtentC(MeasJob()).SelectElement(&measured, &latest);
        id = last.IsNull() ? StringC() : DBCommonFunctionsC::GetPointId(last);
        if (!IsOfList(id, MeasJob()))
            id = {};
    };
    TransactionManagerC::Read(look, false);
    return id;
}

/** The control point to which the ids count on behind this one; empty where there is none. */
StringC KnownBehind(const StringC& id)
{
    CDT::IDG::IdGeneratorC ids;
    std::int32_t handle = CCF_IDG_INVALID_HANDLE;
    CMN::CommonSystemAccessorC::getCommonConfigurator()->getIdGeneratorCollection()->GetCurrent(
        CPI::ID_TEMPLATE_SURVEY_POINTS, ids, &handle);
    const StringC next = id.IsEmpty() ? id : ids.CountOn(id);
    return IsOfList(next, MeasJob()) ? next : StringC();
}

bool IsNew(const ODM::DbTechnicalPointRefC& stored)
{
    return Count(DBCommonFunctionsC::GetPointId(stored)) == 1;
}

/** Whether the point just stored may be this control point. */
bool MayBe(const StringC& known, const ODM::DbTechnicalPointRefC& stored)
{
    // New points lie beside listed ones on the way, too.
    constexpr double ON_MAP = 5;
    SDI::OptoMeasDataC way;
    const auto point = DBCommonFunctionsC::GetMain(known, MeasJob());
    return point.Ptr() && IsOfList(known, MeasJob()) &&
           MAT::Inverse(way, point->GetPosition(), stored->GetPosition()) != MAT::IMPOSSIBLE &&
           way.GetHorizontalDistance() <= ON_MAP;
}

}  // namespace

StringC WhatLiesBeside(const SurveyModelC& survey)
{
    StringC text;
    s_beside = {};
    const auto search = [&] {
        const SDI::PositionC here = survey.GetPosition();
        const auto own = DBCommonFunctionsC::GetMain(survey.GetPointId(), MeasJob());
        SDI::OptoMeasDataC way;
        const bool isKnown = own.Ptr() && MAT::Inverse(way, own->GetPosition(), here) != MAT::IMPOSSIBLE;
        // Of two stones beside each other, the user may have the other one under his pole.
        constexpr double BESIDE = 0.1, MUCH_NEARER = 0.5;
        if (own.Ptr() && !(isKnown && way.GetHorizontalDistance() > BESIDE))
            return;
        const GPM::NearestPointT point = GPM::FindAnyPointBeside(MeasJob(), here);
        if (point.id.IsEmpty() || point.id == s_stored || point.id == survey.GetPointId())
            return;
        if (!(isKnown ? point.distance < MUCH_NEARER * way.GetHorizontalDistance() : MayLieHere(point, here)))
            return;
        s_beside = point.id;
        text.Format(StringC(0, LIES_BESIDE_TOK), point.id, GPM::DistanceText(point.distance));
    };
    TransactionManagerC::Read(search, false);
    return text;
}

void NoteBegun()
{
    const StringC id = LastKnown();
    if (id.IsEmpty())
        return;
    s_stored = id;
    s_isNextNew = true;
}

StringC WhatComesNext()
{
    const StringC last = LastKnown(), next = KnownBehind(last);
    return next.IsEmpty() ? next : StringC().Format(StringC(0, KNOWN_COMES_NEXT_TOK), last, next);
}

StringC WhatItMayBe(const StringC& missed, const ODM::DbTechnicalPointRefC& stored)
{
    const auto mayBe = [&](const StringC& id) {
        return MayBe(id, stored) && (Count(id) == 1 || WasMeasuredHere(id, stored->GetPosition()));
    };
    // The id of another known point may have been typed by mistake.
    return mayBe(s_told) ? s_told : IsNew(stored) && mayBe(missed) ? missed : StringC();
}

StringC WhatComesBehind(const StringC& missed, const ODM::DbTechnicalPointRefC& stored)
{
    const StringC id = missed.IsEmpty() ? s_told : missed;
    const StringC next = IsNew(stored) && MayBe(id, stored) ? KnownBehind(id) : StringC();
    return next.IsEmpty() || Count(next) > 1 ? StringC()
                                             : StringC().Format(StringC(0, FOR_EITHER_TYPE_ID_TOK), id, next);
}

void NoteStored(const StringC& id, const StringC& next)
{
    // A new point that is measured twice, for a mean, is no known one.
    const bool isOther = std::exchange(s_stored, id) != id;
    s_told = std::exchange(s_beside, {});
    TransactionManagerC::Read(
        [&] {
            const bool isKnown = Count(id) > 1 ? isOther || s_isNextNew : !s_told.IsEmpty() || s_isNextKnown;
            // For an id in use the place decides, and the user is told.
            s_isNextKnown = Count(next) > 0;
            s_isNextNew = isKnown && !s_isNextKnown;
        },
        false);
}

}  // namespace FWK
