/*
 * Holds the data of a running survey and tells observers when it changes. Position and measurement
 * data belong to the single model, while codes, results, linework, annotations and modifiers lie
 * in SharedT, which several models can own together. Setters that notify store the value first, so
 * that observers read the new state. The entered code is filled either from user input by
 * SetCodeValue or from the database by RefreshCode.
 */
#include "PointEntry/FWK_SurveyModel.h"

#include "Jobs/FWK_CodeOf.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_LinesAreasManager.h"
#include "Jobs/FWK_TransactionManager.h"
#include "PointEntry/FWK_FreeCodeCtrlHandler.h"

namespace FWK {

// Deleting the free code handler needs the complete type FreeCodeCtrlHandlerC, which is included
// here.
SurveyModelC::SharedT::~SharedT() = default;

SurveyModelC::SurveyModelC() : m_spShared(std::make_shared<SharedT>()) {}

// Both models then work on one SharedT: a code or result set through either is seen by both.
// Position and measurement data are not taken over from other, which must not be null.
SurveyModelC::SurveyModelC(const SurveyModelC* other) : PointIdModelC(*other), m_spShared(other->m_spShared)
{
}

SurveyModelC::~SurveyModelC() = default;

// Position and stored point

void SurveyModelC::SetPosition(const SDI::PositionC& position)
{
    m_oPosition = position;
    m_oPositionSubject.Notify(NC_ON_VALUE_CHANGED);
}

void SurveyModelC::SetMeasData(const SDI::GPSMeasDataC& data)
{
    m_oMeasData = data;
    m_oMeasDataSubject.Notify(NC_ON_VALUE_CHANGED);
}

void SurveyModelC::SetPointRef(const ODM::DbTechnicalPointRefC& point)
{
    m_spShared->point = point;
    m_spShared->pointSubject.Notify(NC_ON_VALUE_CHANGED);
}

void SurveyModelC::SetPointResult(const ODM::DbPointResultC& result)
{
    m_spShared->pointResult = result;
    m_spShared->pointResultSubject.Notify(NC_ON_VALUE_CHANGED);
}

void SurveyModelC::ClearPointResult()
{
    // Observers hear of a clearing only if there was a result, so repeated calls cause no further
    // messages.
    if (m_spShared->pointResult) {
        m_spShared->pointResult.reset();
        m_spShared->pointResultSubject.Notify(NC_ON_VALUE_CHANGED);
    }
}

void SurveyModelC::SetMeasResult(const ODM::DbGenericResultC& result)
{
    m_spShared->measResult = result;
    m_spShared->measResultSubject.Notify(NC_ON_VALUE_CHANGED);
}

void SurveyModelC::ClearMeasResult()
{
    if (m_spShared->measResult) {
        m_spShared->measResult.reset();
        m_spShared->measResultSubject.Notify(NC_ON_VALUE_CHANGED);
    }
}

// Code

void SurveyModelC::SetCodeValue(const StringC& code, IntendedUseKindT kind)
{
    EnteredCodeC& entered = GetEnteredCode();
    entered.Select(DBCommonFunctionsC::GetCode(code, kind, true, entered.GetDatabase(), true));
    // A code that was not found leaves nothing to tell its kind, so the requested one is set by
    // hand. GetCodeValue then returns an empty string.
    if (entered.GetCode().IsNull())
        entered.SetKind(kind);
}

void SurveyModelC::GetCodeValue(StringC& code, IntendedUseKindT& kind) const
{
    const auto* const entered = GetEnteredCode().GetCode().Ptr();
    // The string is the unique id in decimal, not a name: id 12 gives "12". Without a code it is
    // empty, but kind is still filled in.
    code = entered ? StringC().Format(L"%d", entered->GetUniqueId()) : StringC();
    kind = GetCodeType();
}

void SurveyModelC::SetCodeAttributeValue(const ODM::DbVariantC& value, unsigned short index)
{
    m_spShared->attributeValue = value;
    GetEnteredCode().SetValue(value, index);
    // The index travels with the message so that observers can tell which attribute changed;
    // attributeValue holds just the latest value, whatever its index.
    m_spShared->attributeSubject.Notify(NC_ON_VALUE_CHANGED, index);
}

void SurveyModelC::RefreshCode(ODM::DbDatabaseC* database)
{
    const auto* const job = database ? database : GetEnteredCode().GetDatabase();
    // Taken before Select below replaces the entered code, because the kind decides where to look
    // and may have to be put back afterwards.
    const IntendedUseKindT kind = GetCodeType();
    ODM::DbCodeInstanceRefC stored;
    TransactionManagerC::Read([&] {
        const bool isArea = kind == ODM::DbCodeDescriptorC::IUK_AreaCode;
        if (!isArea && kind != ODM::DbCodeDescriptorC::IUK_LineCode)
            stored = CodeOf(DBCommonFunctionsC::GetAbstractPoint(GetPointId(), job));
        else if (GetLineAreaId().IsEmpty())
            stored = CodeOf(LinesAreasManagerC::Instance()->GetOnlyOpen(isArea ? DMF_Areas : DMF_Lines));
        else
            stored = CodeOf(DBCommonFunctionsC::CheckIfFeatureExistsRef(GetLineAreaId(), job, false));
    });
    GetEnteredCode().Select(stored);
    // A line or area without a code gets, when the user types one, a code of its own kind.
    if (GetCodeType() != kind && GetEnteredCode().GetCode().IsNull())
        GetEnteredCode().SetKind(kind);
}

void SurveyModelC::SetFreeCodeValue(const StringC& code)
{
    m_spShared->freeCode = code;
    m_spShared->freeCodeSubject.Notify(NC_ON_VALUE_CHANGED);
}

void SurveyModelC::CreateFreeCodeCtrlHandler()
{
    // The handler is made once, and later calls keep it. It holds a pointer to the subject in the
    // shared state, so it must not outlive that state.
    if (!m_spShared->freeCodeHandler)
        m_spShared->freeCodeHandler = std::make_unique<FreeCodeCtrlHandlerC>(&m_spShared->freeCodeSubject);
}

const ODM::DbCodeInstanceRefC& SurveyModelC::GetLastFreeCode()
{
    // Makes sure that the handler exists, so callers need not create it first. The returned
    // reference points into the handler.
    CreateFreeCodeCtrlHandler();
    return m_spShared->freeCodeHandler->GetLast();
}

// Lines, areas and notes

void SurveyModelC::SetLineworkValue(unsigned short value, bool notify)
{
    m_spShared->linework = value;
    if (notify)
        m_spShared->lineworkSubject.Notify(NC_ON_VALUE_CHANGED);
}

void SurveyModelC::LineworkModelUpdate()
{
    // The reset comes before the message: a value that an observer sets in answer to it would
    // otherwise be overwritten with 0.
    m_spShared->linework = 0;
    m_spShared->lineworkSubject.NotifySync(NC_DO_MODEL_UPDATE);
}

void SurveyModelC::SetAnnotation(size_t index, const StringC& text)
{
    m_spShared->annotations[index].text = text;
    // The message number carries the index: index 2 sends NC_ON_ANNOTATION_CHANGED + 2.
    // SetAnnotationControl sends the same number, so observers cannot tell text from control by
    // it. The index is not checked here and must lie within annotations.
    m_spShared->annotationSubject.NotifySync(static_cast<unsigned short>(NC_ON_ANNOTATION_CHANGED + index));
}

void SurveyModelC::SetAnnotationControl(size_t index, unsigned long control)
{
    m_spShared->annotations[index].control = control;
    m_spShared->annotationSubject.NotifySync(static_cast<unsigned short>(NC_ON_ANNOTATION_CHANGED + index));
}

// How the survey works

void SurveyModelC::SetSurveyModifier(unsigned long modifier)
{
    // Builds the new modifier from nothing, so bits that are neither in this mask nor in a pair
    // below are dropped.
    unsigned long allowed = modifier & (SM_1 | SM_AutoStop | SM_AutoStore | SM_HangUp);
    constexpr std::pair<unsigned long, unsigned long> EXCLUSIVE[] = {{SM_EndSurvey, SM_EndSurveyAndOff},
                                                                     {SM_AutoOccupy, SM_OccupyAtTime},
                                                                     {SM_Instantaneous, SM_NextEpoch}};
    // At most one bit of a pair survives, and the first wins: SM_EndSurvey together with
    // SM_EndSurveyAndOff leaves SM_EndSurvey.
    for (const auto& [first, second] : EXCLUSIVE)
        allowed |= modifier & first ? first : modifier & second;
    m_spShared->modifier = allowed;
}

void SurveyModelC::ModifyAccessRestriction(unsigned long set, unsigned long clear)
{
    // Clearing comes last, so a bit in both arguments ends up cleared: restriction 1 with set 6
    // and clear 3 gives 7, then 4.
    m_spShared->restriction = (m_spShared->restriction | set) & ~clear;
    m_spShared->restrictionSubject.Notify(0);
}

void SurveyModelC::SetAutoStoredPointsCount(unsigned long count)
{
    if (count != m_spShared->autoStored) {
        m_spShared->autoStored = count;
        m_spShared->autoStoredSubject.Notify(0);
    }
}

}  // namespace FWK
