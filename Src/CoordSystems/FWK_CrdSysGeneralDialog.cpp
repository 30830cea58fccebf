#include "CoordSystems/FWK_CrdSysGeneralDialog.h"

#include "BuiltInRecords.h"
#include "RecordKinds.h"
#include "RecordPages.h"

#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_AppSystemInfo.h"

#include "CVT_ModelFile.h"

namespace FWK {

namespace {

using CrsT = SDI::CoordinateReferenceSystemC;
using SystemC = ODM::DbTransformationSetC;

/** How the residuals at the control points are distributed, by their kind. */
constexpr unsigned short RESIDUALS[] = {RESIDUALS_NONE_TOK, RESIDUALS_DISTANCE_TOK, RESIDUALS_DISTANCE_2_TOK,
                                        RESIDUALS_DISTANCE_32_TOK, RESIDUALS_MULTIQUADRIC_TOK};

template <class Record>
StringC NameOf(const ODM::RefC<Record>& part)
{
    return part.Ptr() ? part->GetName() : StringC(0, NONE_TOK);
}

/** A page line that chooses one part. */
template <class Record>
RecordComboLineC<Record>* Picker(ODM::DbDatabaseC* database, const ODM::RefC<Record>& part,
                                 ODM::FilterC<Record>* filter = nullptr)
{
    auto* line = new RecordComboLineC<Record>(database, filter);
    line->GetRecordBox()->SetSelectedStr(NameOf(part), false);
    return line;
}

template <class Record>
Record* Chosen(const RecordComboLineC<Record>* line)
{
    return line->GetRecordBox()->GetSelected();
}

bool IsGeoidSuitable(const SystemC& system, const ODM::DbGeoidModelC& geoid, bool& otherEllipsoid)
{
    constexpr unsigned long MSG_BOX_ELLIPSOID = 1351, MSG_BOX_HEIGHTS = 1659;
    const bool defined = system.GetKind() == SystemC::TSK_1;
    if (geoid.GetDatumKind() == CrsT::DATUM_WGS84) {
        // A geoid in a grid may also belong to the local heights.
        const bool suitable =
            HasEllipsoidalHeights(system) || (defined && geoid.GetSystemKind() == CrsT::SYSTEM_GRID);
        if (!suitable) {
            Tell(MsgInfoC::eMsgTypeWarning, MSG_BOX_HEIGHTS, GEOID_HEIGHTS_MSG_TOK);
        }
        return suitable;
    }
    if (geoid.GetSystemKind() != CrsT::SYSTEM_ELLIPSOIDAL) {
        return true;
    }
    if (!defined) {
        ShowMessage(MsgDefC(MSG_GEOID_NOT_SUITABLE));
        return false;
    }
    int index = 0;
    std::string path;
    FindModelFile(geoid, index, path);
    try {
        const auto file = CVT::GeoidC::GetGeoidFileBody(path);
        otherEllipsoid =
            !file.GetEllips() || file.GetEllips()->GetName() != NameOf(system.GetReferenceEllipsoid());
    } catch (const CVT::ErrorC& error) {
        ShowMessageBox(MsgInfoC::eMsgTypeWarning, MSG_BOX_CONVERTER, CvtErrorMsgInfoC(error));
        return false;
    }
    if (otherEllipsoid) {
        Tell(MsgInfoC::eMsgTypeWarning, MSG_BOX_ELLIPSOID, GEOID_ELLIPSOID_MSG_TOK);
    }
    return !otherEllipsoid;
}

/** Beside the entries it checks that the models fit the system. */
class CrdSysPageControllerC : public DefinitionPageControllerC<SystemC> {
public:
    CrdSysPageControllerC(GUI::ControllerC* parent, CrdSysModelC* model, CrdSysGeneralDialogC* page,
                          const StringC& storedName)
        : DefinitionPageControllerC(parent, model, page, storedName), m_poPage(page)
    {
    }

private:
    bool isSound(const SystemC& system) override
    {
        constexpr unsigned long MSG_BOX_CSCS_AND_TRANSFORMATION = 1658;
        if (!HasModelFiles(system)) {
            return false;
        }
        const auto geoid = system.GetGeoidModel();
        bool otherEllipsoid = false;
        if (geoid.Ptr() && !IsGeoidSuitable(system, *geoid, otherEllipsoid)) {
            if (otherEllipsoid) {
                m_poPage->SetFocusOnEllipsoid();
            }
            return false;
        }
        const auto cscs = system.GetCSCSModel();
        if (cscs.Ptr() && cscs->GetModelKind() == ODM::DbCSCSModelC::CMK_2 &&
            system.GetDatumTransformation().Ptr()) {
            Tell(MsgInfoC::eMsgTypeWarning, MSG_BOX_CSCS_AND_TRANSFORMATION, CSCS_AND_TRF_MSG_TOK);
            return false;
        }
        return true;
    }

    CrdSysGeneralDialogC* m_poPage;
};

}  // namespace

GUI::ControllerC* NewPage(GUI::ControllerC* parent, const SystemC& record, const StringC& storedName)
{
    auto* model = new CrdSysModelC;
    model->SetRecord(record);
    auto* page = new CrdSysGeneralDialogC(AppSystemInfoC::Instance()->GetCoordSysDatabase(),
                                          storedName.IsEmpty() ? CrdSysGeneralDialogC::MODE_NEW
                                                               : CrdSysGeneralDialogC::MODE_EDIT);
    page->SetModel(model);
    return new CrdSysPageControllerC(parent, model, page, storedName);
}

CrdSysGeneralDialogC::CrdSysGeneralDialogC(ODM::DbDatabaseC* database, unsigned long mode)
    : m_poDatabase(database), m_ulMode(mode), m_oSystemObserver(this, &CrdSysGeneralDialogC::OnSystemChosen),
      m_oTransformationObserver(this, &CrdSysGeneralDialogC::OnTransformationChosen),
      m_oEllipsoidObserver(this, &CrdSysGeneralDialogC::OnEllipsoidChosen),
      m_oProjectionObserver(this, &CrdSysGeneralDialogC::OnProjectionChosen)
{
}

void CrdSysGeneralDialogC::SetFocusOnEllipsoid()
{
    if (m_poEllipsoid) {
        m_poEllipsoid->SetFocus();
    }
}

void CrdSysGeneralDialogC::OnDialogActivated()
{
    if (!GetModel()) {
        return;
    }
    RemoveAllCtrls();
    if (m_ulMode == MODE_JOB) {
        showSystem();
    } else {
        showDefinition();
    }
}

// In a job

void CrdSysGeneralDialogC::addText(unsigned short label, const StringC& text)
{
    auto* line = new GUI::ComboLineCtrlC(GUI::IC_String);
    line->GetTextCtrl()->SetTextTok(label);
    line->GetStringInputCtrl()->SetString(text);
    line->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
    AddCtrl(line);
}

void CrdSysGeneralDialogC::showSystem()
{
    const SystemC& system = GetCrdSysModel()->GetTransformationSet();
    m_poSystem = new CrdSysComboLineC(m_poDatabase);
    m_poSystem->SetCtrlState(m_bEditable ? GUI::BaseCtrlC::CS_ReadWrite : GUI::BaseCtrlC::CS_FocusUnable);
    AddCtrl(m_poSystem);
    m_oSystemObserver.Attach(m_poSystem->GetSubject());
    if (!m_poSystem->GetRecordBox()->SetSelectedStr(ShownName(system), false) || IsInstrumentSystem(system)) {
        return;
    }
    const auto kind = system.GetKind();
    InsertEmptyLineHalf();
    addText(RESIDUALS_TOK, StringC(0, RESIDUALS[system.GetResidualDistributionKind()]));
    InsertEmptyLineHalf();
    addText(TRANSFORMATION_TOK, kind == SystemC::TSK_2   ? StringC(0, ONE_STEP_TOK)
                                : kind == SystemC::TSK_3 ? StringC(0, TWO_STEP_TOK)
                                                         : NameOf(system.GetDatumTransformation()));
    if (kind == SystemC::TSK_3) {
        addText(DATUM_TRF_TOK, NameOf(system.GetDatumTransformation()));
    }
    addText(ELLIPSOID_TOK, NameOf(system.GetReferenceEllipsoid()));
    addText(PROJECTION_TOK, NameOf(system.GetProjection()));
    addText(GEOID_MODEL_TOK, NameOf(system.GetGeoidModel()));
    if (kind != SystemC::TSK_2 && kind != SystemC::TSK_3) {
        addText(CSCS_MODEL_TOK, NameOf(system.GetCSCSModel()));
    }
}

void CrdSysGeneralDialogC::OnSystemChosen(unsigned short code, unsigned long)
{
    const auto* system = Chosen(m_poSystem);
    if (code == GUI::BaseCtrlC::NTF_SELECTION_CHANGED && system) {
        GetCrdSysModel()->SetTransformationSet(*system);
        OnDialogActivated();
    }
}

// To make or change one

void CrdSysGeneralDialogC::showDefinition()
{
    const SystemC& system = GetCrdSysModel()->GetTransformationSet();
    const auto kind = system.GetKind();
    const bool computed = kind == SystemC::TSK_2 || kind == SystemC::TSK_3;
    const auto kindFilter = [](CVT::TransformationKindT of) { return new ODM::DbTrfKindFilterC(of); };

    AddCtrl(m_poName = NewNameLine(system.GetName()));
    InsertEmptyLineHalf();

    m_poResiduals = new GUI::ComboLineCtrlC(GUI::IC_ComboBox);
    m_poResiduals->GetTextCtrl()->SetTextTok(RESIDUALS_TOK);
    for (const unsigned short text : RESIDUALS) {
        m_poResiduals->GetComboBoxInputCtrl()->AddItemTok(text, 0);
    }
    AddCtrl(m_poResiduals);
    InsertEmptyLineHalf();

    m_poTransformation =
        computed ? Picker(m_poDatabase, system.GetProjectedTransformation(), kindFilter(CVT::TRF_HYBRID_3D))
                 : Picker(m_poDatabase, system.GetDatumTransformation(), kindFilter(CVT::TRF_HELMERT_3D));
    AddCtrl(m_poTransformation);
    m_poDatum = nullptr;
    if (kind == SystemC::TSK_3) {
        m_poDatum = Picker(m_poDatabase, system.GetDatumTransformation(), kindFilter(CVT::TRF_HELMERT_3D));
        m_poDatum->GetTextCtrl()->SetTextTok(DATUM_TRF_TOK);
        AddCtrl(m_poDatum);
    }
    m_poEllipsoid = nullptr;
    if (kind == SystemC::TSK_2) {
        addText(ELLIPSOID_TOK, NameOf(system.GetReferenceEllipsoid()));
    } else {
        AddCtrl(m_poEllipsoid = Picker(m_poDatabase, system.GetReferenceEllipsoid()));
    }
    AddCtrl(m_poProjection = Picker(m_poDatabase, system.GetProjection()));
    InsertEmptyLineHalf();
    AddCtrl(m_poGeoid = Picker(m_poDatabase, system.GetGeoidModel()));
    m_poCscs = nullptr;
    if (!computed) {
        InsertEmptyLineHalf();
        AddCtrl(m_poCscs = Picker(m_poDatabase, system.GetCSCSModel()));
    }

    m_oTransformationObserver.Attach(m_poTransformation->GetSubject());
    m_oEllipsoidObserver.Attach(m_poEllipsoid ? m_poEllipsoid->GetSubject() : nullptr);
    m_oProjectionObserver.Attach(m_poProjection->GetSubject());
    OnTransformationChosen(GUI::BaseCtrlC::NTF_SELECTION_CHANGED, 0);
    OnEllipsoidChosen(GUI::BaseCtrlC::NTF_SELECTION_CHANGED, 0);
    OnProjectionChosen(GUI::BaseCtrlC::NTF_SELECTION_CHANGED, 0);
}

void CrdSysGeneralDialogC::UpdateData()
{
    if (!GetModel() || !m_poName) {
        return;
    }
    SystemC system = GetCrdSysModel()->GetTransformationSet();
    const auto kind = system.GetKind();
    const bool computed = kind == SystemC::TSK_2 || kind == SystemC::TSK_3;
    system.SetName(m_poName->GetStringInputCtrl()->GetString());
    system.SetKind(computed ? kind : SystemC::TSK_1);
    system.SetTargetDatum(CrsT::DATUM_LOCAL);
    system.SetResidualDistributionKind(
        SystemC::ResidualDistributionKindT(m_poResiduals->GetComboBoxInputCtrl()->GetSelectedId()));
    if (computed) {
        system.SetProjectedTransformation(Chosen(m_poTransformation));
    } else {
        system.SetDatumTransformation(Chosen(m_poTransformation));
        system.SetCSCSModel(Chosen(m_poCscs));
    }
    if (m_poDatum) {
        system.SetDatumTransformation(Chosen(m_poDatum));
    }
    if (m_poEllipsoid) {
        system.SetReferenceEllipsoid(Chosen(m_poEllipsoid));
    }
    system.SetProjection(Chosen(m_poProjection));
    system.SetGeoidModel(Chosen(m_poGeoid));
    GetCrdSysModel()->SetTransformationSet(system);
}

/** Only a transformation that was computed from control points leaves residuals. */
void CrdSysGeneralDialogC::OnTransformationChosen(unsigned short code, unsigned long)
{
    if (code != GUI::BaseCtrlC::NTF_SELECTION_CHANGED) {
        return;
    }
    const bool hasResiduals = HasControlPoints(Chosen(m_poTransformation));
    const auto kind = GetCrdSysModel()->GetTransformationSet().GetResidualDistributionKind();
    m_poResiduals->GetComboBoxInputCtrl()->SetSelectedId(hasResiduals ? short(kind) : 0);
    m_poResiduals->SetCtrlState(hasResiduals ? GUI::BaseCtrlC::CS_ReadWrite : GUI::BaseCtrlC::CS_Disabled);
}

void CrdSysGeneralDialogC::OnEllipsoidChosen(unsigned short code, unsigned long)
{
    if (code == GUI::BaseCtrlC::NTF_SELECTION_CHANGED && m_poEllipsoid) {
        m_sEllipsoid = m_poEllipsoid->GetRecordBox()->GetSelectedStr(false);
    }
}

/** National projections stand on an ellipsoid of their own. */
void CrdSysGeneralDialogC::OnProjectionChosen(unsigned short code, unsigned long)
{
    if (code != GUI::BaseCtrlC::NTF_SELECTION_CHANGED || !m_poEllipsoid) {
        return;
    }
    const wchar_t* dictated = EllipsoidOfProjection(Chosen(m_poProjection));
    if (dictated) {
        AddEllipsoidOfProjection(m_poDatabase, dictated);
    }
    m_poEllipsoid->GetRecordBox()->SetSelectedStr(dictated ? StringC(dictated) : m_sEllipsoid, false);
    m_poEllipsoid->SetCtrlState(dictated ? GUI::BaseCtrlC::CS_Disabled : GUI::BaseCtrlC::CS_ReadWrite);
}

}  // namespace FWK
