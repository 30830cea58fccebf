#include "Coding/FWK_EditCode.h"

#include "CodeKinds.h"
#include "CodeValuesDialog.h"
#include "OfferLinework.h"

#include "PointEntry/FWK_CodeValues.h"

#include "Coding/FWK_CodeDialogs.h"
#include "Coding/FWK_CodesIterator.h"
#include "Coding/FWK_TapsetsCodeBlock.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_UserChanges.h"
#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_CodeOf.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_LinesAreasManager.h"
#include "Jobs/FWK_TransactionManager.h"
#include "Settings/FWK_CodingSettings.h"
#include "Settings/FWK_Form.h"

#include "GUI_ComboBox.h"
#include "GUI_Desktop.h"
#include "Tokens/Coding.h"

namespace FWK {

namespace {

using ODM::DbCodeAttributeDescriptorC;
using ODM::DbCodeDescriptorC;

constexpr long DLG_PAGE = 99;
constexpr size_t ATTRIBUTE_LIMIT = 20;

bool Exists(const CodeModelC& model)
{
    return model.IsRenamed() && !DBCommonFunctionsC::GetCode(model.GetCodeId(), model.GetCodeType(), false,
                                                             model.GetDatabase(), false)
                                     .IsNull();
}

/** Index of the first attribute that the user left without a name of its own. */
std::optional<size_t> FindBadName(const std::vector<CodeAttributeT>& attributes)
{
    for (size_t i = 0; i < attributes.size(); ++i) {
        const auto end = attributes.begin() + static_cast<long>(i);
        if ((end->name.IsEmpty() && end->state != CodeAttributeT::AS_Stored) ||
            std::any_of(attributes.begin(), end, [&](const auto& other) { return other.name == end->name; }))
            return i;
    }
    return {};
}

/** Index of the first attribute whose default value lies outside the limits of the attribute. */
std::optional<size_t> FindBadDefault(const std::vector<CodeAttributeT>& attributes)
{
    for (size_t i = 0; i < attributes.size(); ++i) {
        const auto& descriptor = attributes[i].descriptor;
        if (descriptor.IsNull() || attributes[i].value.IsEmpty())
            continue;
        ODM::DbCodeAttributeInstanceC value;
        value.SetCodeAttributeDescriptor(descriptor);
        value.SetAttributeValue(AttributeValue(attributes[i].value, descriptor->GetValueType()));
        if (value.CheckComplianceWithDescriptor() == ODM::DbCodeAttributeInstanceC::CC_Range)
            return i;
    }
    return {};
}

void WriteAttribute(const CodeAttributeT& attribute, const DbCodeDescriptorC& code,
                    ODM::DbDatabaseC* database)
{
    if (attribute.state == CodeAttributeT::AS_Stored)
        return;
    DbCodeAttributeDescriptorC* descriptor = attribute.descriptor.Ptr();
    if (!descriptor) {
        descriptor = DbCodeAttributeDescriptorC::CreateCodeAttributeDescriptor(database);
        descriptor->SetCodeDescriptor(&code);
        descriptor->SetValueType(ODM::DbVariantC::VT_WString);
    }
    constexpr unsigned short HAS_DEFAULT = DbCodeAttributeDescriptorC::CAS_Default;
    const bool hasDefault = !attribute.value.IsEmpty();
    descriptor->SetAttrDescrName(attribute.name);
    descriptor->SetDefault(hasDefault ? AttributeValue(attribute.value, descriptor->GetValueType())
                                      : ODM::DbVariantC());
    descriptor->ModifyCodeAttrDescrStatus(hasDefault ? HAS_DEFAULT : 0, hasDefault ? 0 : HAS_DEFAULT);
}

/** An open line ends when the code that has opened it draws no longer, or draws something else. */
void EndLineOf(const DbCodeDescriptorC& code)
{
    auto* const open = LinesAreasManagerC::Instance();
    for (const auto opener : {LinesAreasManagerC::OPENER_POINTS, LinesAreasManagerC::OPENER_AUTO_POINTS}) {
        const auto line = open->GetFirstOpen(opener);
        if (!open->IsOpenedByCode(line))
            continue;
        const auto last = CodeOf(LinesAreasManagerC::GetLastPoint(line, MeasJob()));
        if (last.Ptr() && last->GetDescriptor() == &code) {
            open->CloseLine(line);
            open->CloseArea(line);
        }
    }
}

void WriteCode(const DbCodeDescriptorC& shown, CodeModelC& model)
{
    DbCodeDescriptorC& code = model.GetCode().IsNull()
                                  ? *DbCodeDescriptorC::CreateCodeDescriptor(model.GetDatabase())
                                  : *model.GetCode();
    SDI::DisplayAttributesC display = shown.GetDisplayAttributes();
    display.SetLineStyle(model.GetLineStyle());
    display.SetColour(GUI::GetColor(model.GetColourIndex()));
    const bool ofPoints = model.GetCodeType() == DbCodeDescriptorC::IUK_PointCode;
    DbCodeDescriptorC entered;
    entered.SetCodeId(model.GetCodeId());
    entered.SetDescription(model.GetDescription());
    entered.SetCodeGroup(model.GetCodeGroup());
    entered.SetIntendedUse(model.GetCodeType());
    entered.SetStringableFlag(ofPoints ? model.GetStringableFlag() : 0);
    entered.SetDisplayAttributes(display);

    DbCodeDescriptorC now = code;
    const UserChangesC changes(shown, entered, now);
    changes.Take(&DbCodeDescriptorC::GetCodeId, &DbCodeDescriptorC::SetCodeId);
    changes.Take(&DbCodeDescriptorC::GetDescription, &DbCodeDescriptorC::SetDescription);
    changes.Take(&DbCodeDescriptorC::GetCodeGroup, &DbCodeDescriptorC::SetCodeGroup);
    changes.Take(&DbCodeDescriptorC::GetIntendedUse, &DbCodeDescriptorC::SetIntendedUse);
    changes.Take(&DbCodeDescriptorC::GetStringableFlag, &DbCodeDescriptorC::SetStringableFlag);
    changes.Take(&DbCodeDescriptorC::GetDisplayAttributes, &DbCodeDescriptorC::SetDisplayAttributes);
    now.SetLastModificationTime(GUI::EditTimeCtrlC::GetActualTime());
    if (!model.GetCode().IsNull())
        TapsetBlockCollectionC::FollowCode(model.GetDatabase(), code, now.GetCodeId(), now.GetIntendedUse());
    if (code.GetStringableFlag() && code.GetStringableFlag() != now.GetStringableFlag())
        EndLineOf(code);
    code = now;
    for (const CodeAttributeT& attribute : model.GetAttributes())
        WriteAttribute(attribute, code, model.GetDatabase());
    model.SetUniqueString(CodesIteratorC::CreateUniqueString(&code));
}

}  // namespace

void OfferLinework(const StringC& codeId, bool asks)
{
    using BoxT = GUI::MessageDialogC;
    if (asks) {
        const StringC question = StringC().Format(StringC(0, SWITCH_LINEWORK_ON_TOK), codeId);
        const bool isWanted =
            ShowMessage(MsgDefC(BoxT::MT_QUESTION, 0, question, BoxT::MR_YES | BoxT::MR_NO)) == BoxT::MR_YES;
        ConfigCodingModelC settings = CodingSettings();
        settings.SetLinework(isWanted ? CL_On : CL_Off);
        if (settings.SaveData() && isWanted) {
            // It may still be told of the code made before that it draws nothing.
            Tell(StringC());
            return;
        }
    }
    Tell(StringC().Format(StringC(0, DRAWS_WITH_LINEWORK_TOK), codeId));
}

BaseEditCodeControllerC::BaseEditCodeControllerC(GUI::ControllerC* parent, ODM::DbDatabaseC* database,
                                                 bool inTabbedDialog)
    : ControllerC(parent)
{
    auto* model = new CodeModelC;
    SetModel(model);
    model->SetDatabase(m_oJob.Use(database));
    SetFunctionKey(KEY_F2, NEW_ATTRIBUTE_KEY_TOK);
    if (!inTabbedDialog)
        SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
}

void BaseEditCodeControllerC::OnF2Pressed()
{
    if (!page().AddNewAttributeLine(0, ATTRIBUTE_LIMIT))
        ShowMessage(MsgDefC(MSG_ATTRIBUTE_LIMIT, 0, ATTRIBUTE_LIMIT));
}

void BaseEditCodeControllerC::OnControllerClosed(long code)
{
    if (code == EC_KEY_QUIT)
        GetCodeModel().Modified(false);
}

NewCodeControllerC::NewCodeControllerC(GUI::ControllerC* parent, ODM::DbDatabaseC* database, DlgT type)
    : BaseEditCodeControllerC(parent, database, false), m_poDialog(new EditCodeDialogC(&GetCodeModel(), type))
{
    AddDialog(DLG_PAGE, m_poDialog, true);
    SetFunctionKey(KEY_F1, STORE_KEY_TOK);
}

BaseEditCodeDialogC& NewCodeControllerC::page() const { return *m_poDialog; }

void NewCodeControllerC::OnInitController()
{
    if (const DbCodeDescriptorC* const code = GetCodeModel().GetCode().Ptr())
        m_oShown = *code;
    else
        m_oShown.SetStringableFlag(GetCodeModel().GetStringableFlag());
}

void NewCodeControllerC::OnF1Pressed()
{
    const GUI::HourGlasC hourGlass;
    CodeModelC& model = GetCodeModel();
    if (!model.GetCode().IsNull() && !model.GetCode().IsInDB())
        return TellDeleted(model.GetStoredCodeId());
    if (!IsComplete(*m_poDialog))
        return;
    m_poDialog->UpdateData();
    const StringC code = Named(CODE_TOK, model.GetCodeId());
    const auto unnamed = FindBadName(model.GetAttributes());
    if (model.GetCodeId() == StringC(0, NONE_TOK)) {
        ShowMessage(MsgDefC(MSG_NAME_NOT_ALLOWED, 0, code));
        m_poDialog->SetCodeLineFocus();
    } else if (Exists(model)) {
        ShowMessage(MsgDefC(MSG_NR_ALREADY_EXISTS, 0, code));
        m_poDialog->SetCodeLineFocus();
    } else if (unnamed) {
        TellBadName(model.GetAttributes()[*unnamed]);
        m_poDialog->SetFocusAttributeLine(*unnamed);
    } else if (const auto bad = FindBadDefault(model.GetAttributes())) {
        const DbCodeAttributeDescriptorC& attribute = *model.GetAttributes()[*bad].descriptor;
        Tell(StringC().Format(StringC(0, LIMITS_MSG_TOK), attribute.GetAttrDescrName(),
                              AttributeText(attribute.GetRangeFrom()),
                              AttributeText(attribute.GetRangeTo())));
        m_poDialog->SetFocusAttributeLine(*bad);
        m_poDialog->OnF3Pressed();
    } else if (TransactionManagerC::Write(
                   [&] { WriteCode(model.GetCode().IsNull() ? DbCodeDescriptorC() : m_oShown, model); })) {
        model.Modified();
        const bool isOfJob = model.GetDatabase()->GetJobObject()->GetKind() == ODM::DbJobC::JK_Job;
        if (model.GetStringableFlag() && model.GetCodeType() == DbCodeDescriptorC::IUK_PointCode &&
            CodingSettings().GetLinework() != CL_On)
            OfferLinework(model.GetCodeId(),
                          model.GetStringableFlag() != m_oShown.GetStringableFlag() && isOfJob);
        else if (isOfJob && model.GetCode().IsNull() && IsOfLinesOrAreas(model.GetCodeType()))
            // Whoever enters the depth at each bend of a pipe would keep only the last one.
            Tell(StringC().Format(StringC(0, CODE_OF_WHOLE_LINE_TOK),
                                  StringC(0, model.GetCodeType() == DbCodeDescriptorC::IUK_AreaCode
                                                 ? AREA_KIND_TOK
                                                 : LINE_KIND_TOK),
                                  model.GetCodeId()));
        else if (!isOfJob && !model.GetCode().IsNull())
            Tell(StringC().Format(StringC(0, JOBS_KEEP_CODE_TOK), m_oShown.GetCodeId()));
        Close(model.GetCode().IsNull() ? EC_KEY_CONT : EC_CHANGED);
    }
}

}  // namespace FWK
