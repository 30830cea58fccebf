#include "Jobs/FWK_CodeOf.h"

#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_ListReading.h"

#include "ODM/UsedIds.h"
#include "Tokens/Jobs.h"

namespace FWK {

namespace {

using CodeT = ODM::DbCodeInstanceC;
using PointRefT = ODM::DbTechnicalPointRefC;

/** Bit in the status of a point that came without a code, while its id had one. */
constexpr unsigned long CAME_WITHOUT_CODE = 0x10000;
/** The status of a code has the unique id of the point that brought it above its other bits; none when it
 * belongs to all points of the id. */
constexpr int BRINGER_SHIFT = 8;
/** Bit in the status of a code that belongs to all points of the id, but has replaced another one, or other
 * values. The point that brought it is then the one that replaced them. */
constexpr unsigned long REPLACES = 2;
/** Bit in the status of a code that the user has given a corner under Data, which had drawn its line. */
constexpr unsigned long CORRECTED = 4;

unsigned long BringerOf(const ODM::DbCodeInstanceRefC& code)
{
    return code.Ptr() && !(code->GetCodeInstStatus() & REPLACES) ? code->GetCodeInstStatus() >> BRINGER_SHIFT
                                                                 : 0;
}

/** The point was stored before the one that brought the code: unique ids count up. */
bool WasBefore(const PointRefT& point, unsigned long bringer) { return point.GetUniqueId() < bringer; }

std::vector<PointRefT> PointsOf(const ODM::DbAbstractPointRefC& name, const ODM::DbDatabaseC* job)
{
    std::vector<PointRefT> points;
    const ODM::DbTechPointIdFilterC ofId(name->GetPointId(), false);
    ODM::DbTechnicalPointIteratorC place;
    const ODM::DbTechnicalPointExtentC all(job);
    for (all.Select(&ofId, nullptr, place); place.Not_done(); place.Advance())
        points.push_back(place.GetElement());
    return points;
}

ODM::DbCodeInstanceRefC FirstCode(const ODM::DbRefAnyC& owner, CodeT::CodeOwnerTypeT type)
{
    const auto read = [&]() -> ODM::DbCodeInstanceRefC { return ODM::DbFirstCodeC::Of(*owner.Ptr(), type); };
    if (!owner.IsInDB())
        return {};
    // Lists ask for codes while they are drawn. A message shown at once would make them draw again, and ask
    // again.
    return ODM::DbTransactionC::Current() ? read() : ReadForList(read);
}

}  // namespace

ODM::DbCodeInstanceRefC CodeOf(const ODM::DbAbstractPointRefC& point)
{
    return FirstCode(point, CodeT::COT_AbstractPoint);
}

ODM::DbCodeInstanceRefC CodeOf(const ODM::DbTechnicalPointRefC& point)
{
    return point.IsInDB() ? CodeOf(point->GetAbstractPoint()) : ODM::DbCodeInstanceRefC();
}

ODM::DbCodeInstanceRefC CodeOf(const ODM::DbFeatureRefC& feature)
{
    return FirstCode(feature, CodeT::COT_Feature);
}

ODM::DbCodeInstanceRefC CodeOf(const ODM::DbFreeCodeRefC& freeCode)
{
    return FirstCode(freeCode, CodeT::COT_FreeCode);
}

std::vector<ODM::DbCodeAttributeInstanceRefC> ValuesOf(const ODM::DbCodeInstanceC& code)
{
    std::vector<ODM::DbCodeAttributeInstanceRefC> values;
    ODM::DbCodeAttributeInstanceIteratorC place;
    for (code.GetCodeAttributeInstanceSet()->SetupIterator(place); place.Not_done(); place.Advance())
        values.push_back(place.GetElement());
    return values;
}

void DeleteCode(ODM::DbCodeInstanceRefC code)
{
    if (code.Ptr()) {
        for (auto& value : ValuesOf(*code))
            value.DeleteObject();
        code.DeleteObject();
    }
}

void NoteWhoseCode(const PointRefT& point, const ODM::DbDatabaseC* job, bool hadCode, bool hasBrought)
{
    if (hadCode && !hasBrought)
        point->ModifyStatus(CAME_WITHOUT_CODE, 0);
    else if (!hadCode && hasBrought && PointsOf(point->GetAbstractPoint(), job).size() > 1)
        CodeOf(point)->ModifyCodeInstStatus(point.GetUniqueId() << BRINGER_SHIFT, 0);
}

bool SharesCode(const PointRefT& point)
{
    return !(point->GetStatus() & CAME_WITHOUT_CODE) && !WasBefore(point, BringerOf(CodeOf(point)));
}

void NoteReplacedCode(const PointRefT& point)
{
    CodeOf(point)->ModifyCodeInstStatus(point.GetUniqueId() << BRINGER_SHIFT | REPLACES, 0);
}

void NoteCorrected(ODM::DbCodeInstanceRefC code) { code->ModifyCodeInstStatus(CORRECTED, 0); }

bool WasCorrected(const ODM::DbCodeInstanceRefC& code) { return code->GetCodeInstStatus() & CORRECTED; }

bool HasLostCode(const PointRefT& point)
{
    const auto code = CodeOf(point);
    const unsigned long status = code.Ptr() ? code->GetCodeInstStatus() : 0;
    return status & REPLACES && WasBefore(point, status >> BRINGER_SHIFT);
}

void ForgetWhoseCode(const PointRefT& point)
{
    if (point->GetStatus() & CAME_WITHOUT_CODE)
        point->ModifyStatus(0, CAME_WITHOUT_CODE);
}

StringC EndCodeWithoutPoints(const ODM::DbAbstractPointRefC& name, const ODM::DbDatabaseC* job)
{
    const auto code = CodeOf(name);
    const unsigned long bringer = BringerOf(code);
    // Means do not count: a mean may be stored later than its measurements.
    const auto isMeasured = [](const PointRefT& point) {
        return point->GetCoordinateClass() != SDI::PositionC::CLASS_AVERAGED;
    };
    const auto shares = [&](const PointRefT& point) {
        return !bringer || (!WasBefore(point, bringer) && isMeasured(point));
    };
    if (!code.Ptr())
        return {};
    const auto points = PointsOf(name, job);
    if (std::ranges::none_of(points, shares)) {
        DeleteCode(code);
        return {};
    }
    // The point that had brought the code is gone: now those that came later, without a code, share it.
    if (std::ranges::none_of(points, [&](const auto& each) { return isMeasured(each) && SharesCode(each); }))
        std::ranges::for_each(points, ForgetWhoseCode);
    // What it had replaced does not come back.
    StringC told;
    const unsigned long status = code->GetCodeInstStatus();
    if (status & REPLACES &&
        std::ranges::find(points, status >> BRINGER_SHIFT, &PointRefT::GetUniqueId) == points.end()) {
        code->ModifyCodeInstStatus(0, status >> BRINGER_SHIFT << BRINGER_SHIFT | REPLACES);
        told = StringC().Format(StringC(0, KEEPS_LAST_CODE_TOK), name->GetPointId());
        Tell(told);
    }
    return told;
}

}  // namespace FWK
