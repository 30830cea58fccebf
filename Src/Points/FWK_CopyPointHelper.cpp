#include "Points/FWK_CopyPointHelper.h"

#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_CodeOf.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_TransactionManager.h"
#include "PointEntry/FWK_CodeValues.h"
#include "Points/FWK_AverageHelper.h"
#include "Points/FWK_FeatureVertices.h"
#include "Points/FWK_PointWords.h"
#include "Points/FWK_PointsOfId.h"

#include <algorithm>

namespace FWK {

namespace {

using ODM::DbTechnicalPointC;
using PointRefT = ODM::DbTechnicalPointRefC;
using SDI::PositionC;

StringC GroupOf(const ODM::DbCodeDescriptorC& code)
{
    const auto group = code.GetCodeGroup();
    return group.Ptr() ? group->GetName() : StringC();
}

/** Typed codes have nothing but their name: their group is called as the language has it. */
bool IsDescribedAlike(const ODM::DbCodeDescriptorC& a, const ODM::DbCodeDescriptorC& b)
{
    return a.GetDescription() == b.GetDescription() && a.GetWcharShortCut() == b.GetWcharShortCut() &&
           (a.GetStatus() & b.GetStatus() & ODM::DbCodeDescriptorC::ST_TypedIn || GroupOf(a) == GroupOf(b));
}

/** The name that was proposed for it, in the language of that day, ends with its number. */
bool HasProposedName(const ODM::DbCodeAttributeDescriptorC& attribute, size_t index)
{
    return attribute.GetAttrDescrName().Str().ends_with(L" " + std::to_wstring(index + 1));
}

/** It came with an earlier copy: once more, it would make a mean with itself. */
bool HasMeasurement(const PointsOfIdC& present, const DbTechnicalPointC& measurement)
{
    return std::ranges::any_of(present.GetAll(measurement.GetCoordinateClass()), [&](const auto& other) {
        return other->GetTimeStamp() == measurement.GetTimeStamp() &&
               other->GetPosition().GetCoords() == measurement.GetPosition().GetCoords();
    });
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
    const bool done = TransactionManagerC::Write([&] {
        copied = CopyPoint(point, copy, counter, asControlPoint);
        LetFeaturesFollow();
    });
    if (!done) {
        copy.Clear();
        counter = before;
        m_oCodes.clear();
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

bool CopyPointHelperC::CopyPoint(const PointRefT& point, PointRefT& copy, unsigned short& counter,
                                 bool asControlPoint)
{
    const StringC id = point->GetAbstractPoint()->GetPointId();
    const auto ownClass = point->GetCoordinateClass();
    const auto newClass = asControlPoint ? PositionC::CLASS_CONTROL : ownClass;
    if (ownClass == PositionC::CLASS_MEASURED) {
        if (const auto average = PointsOfIdC(id, m_poSource).Get(PositionC::CLASS_AVERAGED);
            !average.IsNull()) {
            ++counter;
            return CopyPoint(average, copy, counter, asControlPoint);
        }
    }
    const PointsOfIdC present(id, m_poDestination);
    const PointRefT existing = present.Get(newClass);
    switch (newClass) {
    case PositionC::CLASS_REFERENCE:
        ++counter;
        if (!existing.IsNull())
            return true;
        break;
    case PositionC::CLASS_CONTROL:
    case PositionC::CLASS_ADJUSTED:
    case PositionC::CLASS_ESTIMATED:
        if (!existing.IsNull() && !MayReplace(existing))
            return false;
        ++counter;
        copy = copyMeasurement(point, present.GetName(), asControlPoint, existing);
        return true;
    case PositionC::CLASS_AVERAGED: {
        ODM::DbAbstractPointRefC name = present.GetName();
        ++counter;
        for (const auto& measurement : PointsOfIdC(id, m_poSource).GetAll(PositionC::CLASS_MEASURED)) {
            ++counter;
            if (HasMeasurement(present, *measurement))
                continue;
            copy = copyMeasurement(measurement, name, false, {});
            name = copy->GetAbstractPoint();
        }
        AverageHelperC::UpdateAverageOf(id, m_poDestination);
        return true;
    }
    case PositionC::CLASS_MEASURED:
    case PositionC::CLASS_NAVIGATED:
    case PositionC::CLASS_NONE:
        ++counter;
        if (HasMeasurement(present, *point))
            return true;
        break;
    default:
        return false;
    }
    copy = copyMeasurement(point, present.GetName(), asControlPoint, {});
    // One measurement has no mean.
    if (newClass == PositionC::CLASS_MEASURED && !existing.IsNull())
        AverageHelperC::UpdateAverageOf(id, m_poDestination);
    return true;
}

PointRefT CopyPointHelperC::copyMeasurement(const PointRefT& point, ODM::DbAbstractPointRefC name,
                                            bool asControlPoint, const PointRefT& replaced)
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
    const bool isNew = name.IsNull();
    if (isNew)
        name = ODM::DbAbstractPointC::CreateAbstractPoint(m_poDestination, *from);
    copy->SetAbstractPoint(name);
    if (!replaced.IsNull()) {
        replaced->ModifyStatus(DbTechnicalPointC::ST_Deleted, 0);
        m_oReplaced[replaced->GetUniqueId()] = copy;
        DeleteCode(CodeOf(name));
    }
    OnCopied(*copy);
    // Another measurement of a point leaves it the code that it has.
    if (const auto code = CodeOf(from); !code.IsNull() && (isNew || CodeOf(name).IsNull()))
        m_ulWithoutCode += !copyCode(*code, name);
    return copy;
}

void CopyPointHelperC::LetFeaturesFollow()
{
    if (const auto replaced = std::exchange(m_oReplaced, {}); !replaced.empty())
        MoveFeatures(replaced, m_poDestination);
}

const CopyPointHelperC::CodeT& CopyPointHelperC::codeFor(const ODM::DbCodeDescriptorRefC& source)
{
    const auto [known, isNew] = m_oCodes.try_emplace(source->GetUniqueId());
    CodeT& code = known->second;
    if (!isNew)
        return code;
    ODM::DbCodeDescriptorC* const there = ODM::DbJobC::ImportCodeDescriptor(*source, m_poDestination);
    const AttributesT wanted = AttributesOf(*source);
    AttributesT free = AttributesOf(*there);
    if (!IsDescribedAlike(*source, *there) || wanted.size() != free.size())
        return code;
    for (size_t i = 0; i < wanted.size(); ++i) {
        auto same = std::ranges::find_if(free, [&](const auto& other) {
            return !other.IsNull() && other->GetAttrDescrName() == wanted[i]->GetAttrDescrName();
        });
        if (same == free.end() && !free[i].IsNull() && HasProposedName(*wanted[i], i) &&
            HasProposedName(*free[i], i))
            same = free.begin() + static_cast<long>(i);
        if (same == free.end())
            return code;
        code.attributes[wanted[i]->GetUniqueId()] = std::exchange(*same, {});
    }
    code.descriptor = there;
    return code;
}

bool CopyPointHelperC::copyCode(const ODM::DbCodeInstanceC& source, const ODM::DbAbstractPointRefC& name)
{
    if (source.GetDescriptor().IsNull())
        return true;
    const CodeT& code = codeFor(source.GetDescriptor());
    if (!code.descriptor.IsInDB())
        return false;
    std::vector<ODM::DbCodeAttributeInstanceC> values;
    for (const auto& value : ValuesOf(source)) {
        const auto attribute = value->GetCodeAttributeDescriptor();
        const auto same = code.attributes.find(attribute.IsNull() ? 0 : attribute->GetUniqueId());
        if (same == code.attributes.end())
            continue;
        auto& checked = values.emplace_back();
        checked.SetCodeAttributeDescriptor(same->second);
        checked.SetAttributeValue(value->GetAttributeValue());
        if (checked.CheckComplianceWithDescriptor() != ODM::DbCodeAttributeInstanceC::CC_Okay)
            return false;
    }
    auto* const instance = code.descriptor->CreateCodeInstance();
    instance->SetOwner(name, ODM::DbCodeInstanceC::COT_AbstractPoint);
    for (const auto& value : values)
        ODM::DbCodeAttributeInstanceC::CreateCodeAttributeInstance(m_poDestination, value)
            ->SetCodeInstance(instance);
    return true;
}

}  // namespace FWK
