#include "Points/FWK_CopyPointHelper.h"

#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_CodeOf.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_TransactionManager.h"
#include "PointEntry/FWK_CodeValues.h"
#include "Points/FWK_AverageHelper.h"
#include "Points/FWK_PointWords.h"

namespace FWK {

namespace {

using ODM::DbTechnicalPointC;
using PointRefT = ODM::DbTechnicalPointRefC;
using SDI::PositionC;

PointRefT Find(const StringC& id, PositionC::CoordinateClassEnumT coordinateClass,
               const ODM::DbDatabaseC* job)
{
    return DBCommonFunctionsC::CheckIfTechPointExistsRef(id, DBCommonFunctionsC::MapCC2CCF(coordinateClass),
                                                         job, false);
}

std::vector<PointRefT> MeasurementsOf(const StringC& id, const ODM::DbDatabaseC* job)
{
    ODM::DbTechnicalPointFilterListC filters;
    filters.AppendFilter(ODM::DbTechPointIdFilterC(id, false));
    filters.AppendFilter(
        ODM::DbTechPointCoordinateClassFilterC(DBCommonFunctionsC::MapCC2CCF(PositionC::CLASS_MEASURED)));
    std::vector<PointRefT> measurements;
    ODM::DbTechnicalPointIteratorC place;
    ODM::DbTechnicalPointExtentC(job).Select(&filters, nullptr, place);
    for (; place.Not_done(); place.Advance())
        measurements.push_back(place.GetElement());
    return measurements;
}

StringC GroupOf(const ODM::DbCodeDescriptorC& code)
{
    const auto group = code.GetCodeGroup();
    return group.Ptr() ? group->GetName() : StringC();
}

bool IsSameCode(const ODM::DbCodeDescriptorC& a, const ODM::DbCodeDescriptorC& b)
{
    return a.GetDescription() == b.GetDescription() && a.GetWcharShortCut() == b.GetWcharShortCut() &&
           GroupOf(a) == GroupOf(b) && AttributesOf(a).size() == AttributesOf(b).size();
}

/** Null when the attribute has no value. */
ODM::DbCodeAttributeInstanceRefC ValueOf(const ODM::DbCodeInstanceC& code,
                                         const ODM::DbCodeAttributeDescriptorRefC& attribute)
{
    for (const auto& value : ValuesOf(code))
        if (value->GetCodeAttributeDescriptor() == attribute)
            return value;
    return {};
}

}  // namespace

bool CopyPointHelperC::CopyPointToDestinationDb(const PointRefT& point, PointRefT& copy,
                                                unsigned short& counter, bool asControlPoint)
{
    copy.Clear();
    if (!point.Ptr() || !m_poSource || !m_poDestination || point->GetAbstractPoint().IsNull())
        return false;
    const unsigned short before = counter;
    bool copied = false;
    const bool done =
        TransactionManagerC::Write([&] { copied = copyPoint(point, copy, counter, asControlPoint); });
    if (!done) {
        copy.Clear();
        counter = before;
    } else if (copy.Ptr()) {
        DBCommonFunctionsC::CheckUnknownBacksightPoint(m_poDestination, copy, true);
    }
    return done && copied;
}

bool CopyPointHelperC::MayReplace(const PointRefT& existing)
{
    if (m_OverwrittingState == OB_Overwrite)
        return true;
    if (m_OverwrittingState == OB_Ask) {
        const auto answer =
            ShowMessage(MsgDefC(MSG_OVERWRITE_POINT, 0, existing->GetAbstractPoint()->GetPointId(),
                                ClassText(existing->GetCoordinateClass())));
        m_OverwrittingState = answer == GUI::MessageDialogC::MR_YES ? OB_Overwrite : OB_Keep;
    }
    return m_OverwrittingState == OB_Overwrite;
}

bool CopyPointHelperC::copyPoint(const PointRefT& point, PointRefT& copy, unsigned short& counter,
                                 bool asControlPoint)
{
    const StringC id = point->GetAbstractPoint()->GetPointId();
    const auto ownClass = point->GetCoordinateClass();
    const auto newClass = asControlPoint ? PositionC::CLASS_CONTROL : ownClass;
    const auto average = Find(id, PositionC::CLASS_AVERAGED, m_poSource);
    if (ownClass == PositionC::CLASS_MEASURED && !average.IsNull()) {
        ++counter;
        return copyPoint(average, copy, counter, asControlPoint);
    }
    switch (newClass) {
    case PositionC::CLASS_REFERENCE:
        ++counter;
        if (!Find(id, newClass, m_poDestination).IsNull())
            return true;
        break;
    case PositionC::CLASS_CONTROL:
    case PositionC::CLASS_ADJUSTED:
    case PositionC::CLASS_ESTIMATED:
        if (const auto existing = Find(id, newClass, m_poDestination); !existing.IsNull()) {
            if (!MayReplace(existing))
                return false;
            existing->ModifyStatus(DbTechnicalPointC::ST_Deleted, 0);
        }
        ++counter;
        break;
    case PositionC::CLASS_AVERAGED:
        ++counter;
        for (const auto& measurement : MeasurementsOf(id, m_poSource)) {
            ++counter;
            copy = CopyTechPoint2DestDb(measurement, false);
        }
        AverageHelperC::UpdateAverageOf(id, m_poDestination);
        return true;
    case PositionC::CLASS_MEASURED:
    case PositionC::CLASS_NAVIGATED:
    case PositionC::CLASS_NONE:
        ++counter;
        break;
    default:
        return false;
    }
    copy = CopyTechPoint2DestDb(point, asControlPoint);
    if (newClass == PositionC::CLASS_MEASURED)
        AverageHelperC::UpdateAverageOf(id, m_poDestination);
    return true;
}

PointRefT CopyPointHelperC::CopyTechPoint2DestDb(const PointRefT& point, bool asControlPoint) const
{
    const auto from = point->GetAbstractPoint();
    DbTechnicalPointC* copy = nullptr;
    if (point->HasGPSMeasData()) {
        // What it was measured with stays behind.
        copy = DbTechnicalPointC::CreateTechnicalPoint(m_poDestination);
        copy->SetPosition(point->GetPosition());
        copy->SetTimeStamp(point->GetTimeStamp());
        copy->ModifyStatus(point->GetStatus(), 0);
        copy->ModifyAveragingStatus(point->GetAveragingStatus(), 0);
    } else {
        copy = DbTechnicalPointC::CreateTechnicalPoint(m_poDestination, *point);
    }
    copy->ModifyStatus(0, DbTechnicalPointC::ST_UnknownBacksight);
    if (asControlPoint)
        copy->SetCoordinateClass(PositionC::CLASS_CONTROL);
    auto to = DBCommonFunctionsC::GetAbstractPoint(from->GetPointId(), m_poDestination);
    if (to.IsNull())
        to = ODM::DbAbstractPointC::CreateAbstractPoint(m_poDestination, *from);
    copy->SetAbstractPoint(to);
    OnCopied(*copy);
    CopyCodeOfTechPoint(from, to);
    return copy;
}

void CopyPointHelperC::CopyCodeOfTechPoint(const ODM::DbAbstractPointRefC& from,
                                           const ODM::DbAbstractPointRefC& to) const
{
    const auto old = CodeOf(from);
    const auto oldCode = old.Ptr() ? old->GetDescriptor() : ODM::DbCodeDescriptorRefC();
    // A point keeps the code that it has.
    if (!oldCode.Ptr() || !to->GetCodeInstanceSet()->IsEmpty())
        return;
    auto* code = ODM::DbJobC::ImportCodeDescriptor(*oldCode, m_poDestination);
    if (!IsSameCode(*oldCode, *code))
        return;
    const auto oldAttributes = AttributesOf(*oldCode);
    const auto attributes = AttributesOf(*code);
    std::vector<ODM::DbCodeAttributeInstanceC> values;
    for (size_t i = 0; i < attributes.size(); ++i) {
        if (const auto value = ValueOf(*old, oldAttributes[i]); !value.IsNull()) {
            auto& checked = values.emplace_back();
            checked.SetCodeAttributeDescriptor(attributes[i]);
            checked.SetAttributeValue(value->GetAttributeValue());
            if (checked.CheckComplianceWithDescriptor() != ODM::DbCodeAttributeInstanceC::CC_Okay)
                return;
        }
    }
    auto* instance = code->CreateCodeInstance();
    instance->SetOwner(to, ODM::DbCodeInstanceC::COT_AbstractPoint);
    for (const auto& value : values) {
        ODM::DbCodeAttributeInstanceC::CreateCodeAttributeInstance(m_poDestination, value)
            ->SetCodeInstance(instance);
    }
}

}  // namespace FWK
