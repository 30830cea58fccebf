#include "DataManagement/FWK_PointPages.h"

#include "DialogPage.h"
#include "PointCoordsDlg.h"
#include "PointPartPages.h"
#include "PointStoring.h"

#include "Coding/FWK_CodeEntry.h"
#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_CodeOf.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_LinesAreasManager.h"
#include "Jobs/FWK_TransactionManager.h"
#include "PointEntry/FWK_CodeValues.h"
#include "Points/FeatureDeleting.h"
#include "Points/NewFeatures.h"
#include "Settings/FWK_CodingSettings.h"

#include "CVT_Converter.h"
#include "GUI_Desktop.h"
#include "ODM/UsedIds.h"
#include "PRF_Controller.h"
#include "Tokens/DataManagement.h"

namespace FWK {

using ModelT = DMPointModelC;

namespace {

/** Whether a survey would draw another line or area with the code than with the former one. */
bool DrawsOtherwise(const ODM::DbCodeInstanceC& former, const CodeToStoreT& code)
{
    if (former.GetDescriptor() != code.code)
        return true;
    const ConfigCodingModelC coding = CodingSettings();
    const size_t string = coding.GetLinework() == CL_On ? coding.GetStringAttrib() : 0;
    const auto values = StoredValues(former);
    return string > 0 && string <= std::min(values.size(), code.values.size()) &&
           AttributeText(values[string - 1]) != AttributeText(code.values[string - 1]);
}

/** What the point has was entered for it, also when that was under another id. Only a default, which nobody
 * has typed, replaces no value of the point that already has the new id. */
void EnterOwnValues(EnteredCodeC& code, const StringC& newId)
{
    if (code.GetCode().IsNull())
        return;
    EnteredCodeC::ValuesT present;
    TransactionManagerC::Read([&] {
        const auto there = CodeOf(DBCommonFunctionsC::GetAbstractPoint(newId, code.GetDatabase()));
        if (there.IsInDB())
            present = StoredValues(*there);
    });
    const EnteredCodeC::ValuesT values = code.GetValues();
    const EnteredCodeC::ValuesT defaults = InitialValues(*code.GetCode(), false);
    present.resize(values.size());
    std::set<size_t> entered = code.GetEntered();
    for (size_t i = 0; i < values.size(); ++i) {
        const bool isDefault = i < defaults.size() && values[i] == defaults[i];
        if (values[i] != ODM::DbVariantC() && (!isDefault || present[i] == ODM::DbVariantC()))
            entered.insert(i);
    }
    code.Select(code.GetCode(), values, entered);
}

/** Whether the user may expect that his code takes the point into a line or area, or out of it: the point is
 * in one, and the code draws none, or in none, though points with this code are joined by them. */
bool MayExpectLine(const ODM::DbTechnicalPointRefC& point, const ODM::DbCodeDescriptorC& code,
                   const ODM::DbDatabaseC* job)
{
    const auto features = ODM::DbFeaturePointsC(job).GetAll();
    if (std::ranges::any_of(features, [&](const auto& feature) {
            return std::ranges::count(feature.points, point.GetUniqueId()) > 0;
        }))
        return !code.GetStringableFlag();
    if (code.GetStringableFlag() && CodingSettings().GetLinework() == CL_On)
        return true;
    // The user may have opened the line by hand.
    return std::ranges::any_of(features, [&, byPoints = CodesByPoints(job)](const auto& each) {
        const auto feature = ODM::DbFeatureExtentC(job).CreateRefForUniqueId(each.feature);
        const auto own = CodeOf(feature);
        return (own.Ptr() ? own->GetDescriptor()->GetCodeId() : byPoints(*feature).code) == code.GetCodeId();
    });
}

}  // namespace

DMPointControllerC::DMPointControllerC() { SetFunctionKey(KEY_F1, STORE_KEY_TOK); }

void DMPointControllerC::AddTab(GUI::ControllerC* page, ModelT::EditPageT place)
{
    constexpr unsigned short TABS[] = {
        0, COORDINATES_TAB_TOK, OBSERVATIONS_TAB_TOK, CODE_TAB_TOK, ANNOTATIONS_TAB_TOK, AVERAGE_TAB_TOK};
    AddPage(page, 0, TABS[place]);
    m_vePages.push_back(place);
}

void DMPointControllerC::ShowPage(ModelT::EditPageT place)
{
    const auto page = std::ranges::find(m_vePages, place);
    SelectPage(page == m_vePages.end() ? 0 : int(page - m_vePages.begin()));
}

void DMPointControllerC::AddCoordinates(PointCoordsDlgC* coordinates)
{
    m_poCoordinates = coordinates;
    AddTab(new DialogPageC(coordinates), ModelT::EP_Coordinates);
}

void DMPointControllerC::AddCode(CodeEntryControllerC* page)
{
    m_poCode = page;
    AddTab(page, ModelT::EP_Code);
}

void DMPointControllerC::AddPart(PointPartPageC* part, ModelT::EditPageT place)
{
    m_vParts.push_back({part, place});
    AddTab(new DialogPageC(part), place);
}

bool DMPointControllerC::IsChanged() const
{
    return m_poCoordinates->GetCoordinates().GetChangedByUser() || (m_poCode && m_poCode->ChangedByUser()) ||
           std::ranges::any_of(m_vParts, &PointPartPageC::IsChanged, &PartT::page);
}

bool DMPointControllerC::validatePages()
{
    GUI::BaseCtrlC* bad = nullptr;
    const auto isValid = [&bad](GUI::DialogC* page) {
        return page->ValidateInput(bad) == GUI::InputValidationC::RES_Valid;
    };
    if (!isValid(m_poCoordinates) || !Validate())
        ShowPage(ModelT::EP_Coordinates);
    else if (const auto part = std::ranges::find_if_not(m_vParts, isValid, &PartT::page);
             part != m_vParts.end())
        ShowPage(part->place);
    else
        return true;
    if (bad)
        bad->SetFocus();
    return false;
}

/** The line or area that the code of this point has begun, and that has no other point yet; mostly null. What
 * begins at a corner of another line was not begun by the code of that corner. */
static ODM::DbFeatureRefC BegunByCodeAt(const ODM::DbTechnicalPointRefC& point, const ODM::DbDatabaseC* job)
{
    ODM::DbFeatureRefC found;
    for (const auto& [id, corners] : ODM::DbFeaturePointsC(job).GetAll()) {
        const auto count = std::ranges::count(corners, point.GetUniqueId());
        if (count == 0)
            continue;
        if (!found.IsNull() || count != std::ssize(corners))
            return {};
        found = ODM::DbFeatureExtentC(job).CreateRefForUniqueId(id);
    }
    const bool isBegun =
        !found.IsNull() && LinesAreasManagerC::Instance()->IsOpenedByCode(found) && CodeOf(found).IsNull();
    return isBegun ? found : ODM::DbFeatureRefC();
}

bool DMPointControllerC::store(const CodeToStoreT& code)
{
    const bool isNew = !GetModel()->GetTechnicalPointRef().IsInDB();
    ODM::DbTechnicalPointRefC point;
    bool keepsLines = false;
    StringC loss, told;
    bool isNamedAnew = false;
    try {
        const bool isStored = TransactionManagerC::Write([&] {
            point = Write();
            for (const PartT& part : m_vParts)
                part.page->Write(point);
            if (code.fate != CodeToStoreT::CF_Keep) {
                const ODM::DbDatabaseC* const job = GetModel()->GetDatabase();
                const ODM::DbCodeInstanceRefC former = CodeOf(point);
                ODM::DbFeatureRefC loser;
                if (former.IsNull() && code.code.Ptr() && !isNew)
                    keepsLines = MayExpectLine(point, *code.code, job);
                if (former.Ptr() && DrawsOtherwise(*former, code)) {
                    bool isCorner = false;
                    for (const auto& [id, corners] : ODM::DbFeaturePointsC(job).GetAll()) {
                        if (std::ranges::count(corners, point.GetUniqueId()) == 0)
                            continue;
                        isCorner = true;
                        const auto feature = ODM::DbFeatureExtentC(job).CreateRefForUniqueId(id);
                        const StringC value = former->GetDescriptor() == code.code
                                                  ? StringC()
                                                  : ValueLostWith(point, feature, job);
                        if (!value.IsEmpty()) {
                            loser = feature;
                            loss = StringC().Format(StringC(0, FEATURE_LOSES_VALUE_TOK),
                                                    feature->GetFeatureId(), value);
                        }
                    }
                    // Nor does a line take in the point whose code should have drawn it.
                    keepsLines = isCorner ? former->GetDescriptor()->GetStringableFlag()
                                          : code.code.Ptr() && code.code->GetStringableFlag() &&
                                                CodingSettings().GetLinework() == CL_On;
                }
                const bool isOther = former.IsNull() || former->GetDescriptor() != code.code;
                const auto nameNow = isOther && !isNew ? NamesBefore(point, job) : nullptr;
                const bool hadCode = former.Ptr();
                const bool drew = !hadCode || former->GetDescriptor()->GetStringableFlag();
                const bool isCorrected =
                    !isNew && code.code.Ptr() && ((isOther && drew) || WasCorrected(former));
                const bool isNothingDrawn = isCorrected && isOther && hadCode && drew && !IsIdNew() &&
                                            !code.code->GetStringableFlag();
                StoreCode(code, point, GUI::EditTimeCtrlC::GetActualTime());
                if (isCorrected)
                    NoteCorrected(CodeOf(point));
                if (nameNow)
                    told = nameNow();
                if (const auto begun = isNothingDrawn ? BegunByCodeAt(point, job) : ODM::DbFeatureRefC();
                    begun.Ptr())
                    told = StringC().Format(StringC(0, HAS_ONLY_THIS_POINT_TOK), begun->GetFeatureId());
                else
                    isNamedAnew = !told.IsEmpty();
                // A line without another code, such as one just begun, has the new one with its values.
                if (loser.Ptr() && std::ranges::count(CodesByPoints(job)(*loser).atPoints, CodeOf(point)) > 0)
                    loss = StringC();
            }
            OnWritten(point);
        });
        if (!isStored)
            return false;
    } catch (const CVT::ErrorC& error) {
        TellConversionError(error);
        return false;
    }
    GetModel()->SetTechnicalPointRef(point);
    // What is told of a new id takes the message line, and leaves no room for advice.
    const bool isRenamed = !isNew && IsIdNew();
    if (told.IsEmpty() && keepsLines)
        told = loss.IsEmpty() && !isRenamed ? StringC(0, LINES_KEEP_POINTS_TOK) : loss;
    // Whoever had forgotten to choose the code of the wall believes that the area lets its corner go.
    else if (isNamedAnew && keepsLines && !isRenamed)
        told += L" " + StringC(0, LINES_KEEP_POINTS_TOK);
    if (isRenamed && !told.IsEmpty())
        OBS::Later([told] { TellMore(told); });
    else if (!told.IsEmpty())
        Tell(told);
    if (m_poCoordinates->GetCoordinates().GetChangedByUser())
        DBCommonFunctionsC::CheckUnknownBacksightPoint(GetModel()->GetDatabase(), point, false);
    return true;
}

void DMPointControllerC::OnF1Pressed()
{
    const GUI::HourGlasC hourGlass;
    if (!validatePages())
        return;
    if (IsChanged()) {
        const bool hasCode = m_poCode && (m_poCode->ChangedByUser() || !LeavesCode());
        auto code = hasCode ? m_poCode->TakeCode() : CodeToStoreT();
        if (code && m_poCode && IsIdNew() && GetModel()->GetTechnicalPointRef().IsInDB())
            EnterOwnValues(m_poCode->GetEnteredCode(), m_poCoordinates->GetPointId());
        // A new point begins with the code of the point before, on a page that need not be opened.
        const bool isBefore =
            code && code->code.Ptr() && code->code->GetCodeId() == GetModel()->GetDefaultCode() &&
            !GetModel()->GetTechnicalPointRef().IsInDB() && GetShownPage() != ModelT::EP_Code;
        if (isBefore)
            m_poCode->GetEnteredCode().SetNewString(false);
        if (!code || (m_poCode && IsIdNew() &&
                      !ChooseCode(*code, m_poCode->GetEnteredCode(), m_poCoordinates->GetPointId()))) {
            ShowPage(ModelT::EP_Code);
            return;
        }
        const bool isUnseen = isBefore && code->fate == CodeToStoreT::CF_Replace;
        if (!store(*code))
            return;
        if (isUnseen)
            Tell(StringC().Format(StringC(0, HAS_CODE_TOK), m_poCoordinates->GetPointId(),
                                  code->code->GetCodeId()));
        GetModel()->SetPointId(m_poCoordinates->GetPointId());
        if (m_poCode)
            GetModel()->SetDefaultCode(m_poCode->GetCurrentCode());
        GetModel()->Modified();
    }
    OnStored();
    Close(EC_KEY_CONT, true);
}

}  // namespace FWK
