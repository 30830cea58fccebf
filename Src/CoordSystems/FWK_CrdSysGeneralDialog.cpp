/*
 * Shows a coordinate system in one of two ways: in a job as a list of systems, with the parts of
 * the chosen one as text, and otherwise as a form in which the parts are picked. OnDialogActivated
 * builds the page anew from the model, and the mode decides which way. Observers carry choices on:
 * a chosen system goes into the model and the page is rebuilt, while a chosen transformation or
 * projection locks or frees the line that depends on it. UpdateData gathers the form into the
 * model, and the page controller checks whether geoid and CSCS model fit the system.
 */
#include "CoordSystems/FWK_CrdSysGeneralDialog.h"

#include "BuiltInRecords.h"
#include "RecordKinds.h"
#include "RecordPages.h"

#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_DefaultSystem.h"
#include "Jobs/FWK_NamedRecords.h"
#include "Settings/FWK_NewComboLine.h"

#include "CVT_ModelFile.h"
#include "Tokens/CoordSystems.h"

namespace FWK {

namespace {

using CrsT = SDI::CoordinateReferenceSystemC;
using SystemC = ODM::DbTransformationSetC;

/** How the residuals at the control points are distributed, by their kind. */
constexpr unsigned short RESIDUALS[] = {RESIDUALS_NONE_TOK, RESIDUALS_DISTANCE_TOK, RESIDUALS_DISTANCE_2_TOK,
                                        RESIDUALS_DISTANCE_32_TOK, RESIDUALS_MULTIQUADRIC_TOK};

/** Shows "none" for a number that this instrument does not know: it came with a received system or job. */
unsigned short ResidualsTok(SystemC::ResidualDistributionKindT kind)
{
    // As size_t a negative number would become huge, so one comparison covers both ends. The table
    // has five entries: 4 gives the last one, 5 already gives "none".
    return size_t(kind) < std::size(RESIDUALS) ? RESIDUALS[kind] : RESIDUALS_NONE_TOK;
}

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
    // Selects by text; for a missing part this is the text for "none".
    line->GetRecordBox()->SetSelectedStr(NameOf(part), false);
    return line;
}

template <class Record>
Record* Chosen(const RecordComboLineC<Record>* line)
{
    // Can be null. Callers test the result or hand it on as a part that the system does not have.
    return line->GetRecordBox()->GetSelected();
}

/** Whether the transformation was computed from control points, for this one system. */
bool IsComputed(const SystemC& system)
{
    return system.GetKind() == SystemC::TSK_OneStep || system.GetKind() == SystemC::TSK_TwoStep;
}

GUI::ComboLineCtrlC* NewResidualsLine()
{
    auto* line = NewComboLine(GUI::IC_ComboBox, RESIDUALS_TOK);
    // ResidualsTok uses the kind as an index into the same table, and UpdateData reads the
    // selected id as a kind. The order of the table therefore has to follow the numbers of the
    // kinds.
    for (const unsigned short text : RESIDUALS)
        line->GetComboBoxInputCtrl()->AddItemTok(text, 0);
    // OnTransformationChosen takes this state as the sign that the distribution of the model has
    // yet to be selected.
    line->SetCtrlState(GUI::BaseCtrlC::CS_Disabled);
    return line;
}

/** Says which model file the system lacks; 0 for none. */
unsigned short MissingFileTok(const SystemC& system)
{
    const auto geoid = system.GetGeoidModel();
    const auto cscs = system.GetCSCSModel();
    int index = 0;
    std::string path;
    // Only the answer of FindModelFile counts here, not the index and path. When both files are
    // missing, the geoid alone is reported.
    return geoid.Ptr() && !FindModelFile(*geoid, index, path) ? NO_GEOID_FILE_TOK
           : cscs.Ptr() && !FindModelFile(*cscs, index, path) ? NO_CSCS_FILE_TOK
                                                              : 0;
}

/** Checks not only the entries, but also that geoid and CSCS model fit the system. */
class CrdSysPageControllerC : public DefinitionPageControllerC<SystemC> {
public:
    CrdSysPageControllerC(GUI::ControllerC* parent, CrdSysModelC* model, CrdSysGeneralDialogC* page,
                          const ODM::DbTransformationSetRefC& stored)
        : DefinitionPageControllerC(parent, model, page, stored), m_poPage(page)
    {
    }

private:
    bool isSound(const SystemC& system) override
    {
        const auto geoid = system.GetGeoidModel();
        const auto cscs = system.GetCSCSModel();
        // Stops at the first check that fails, so the later ones show no message. The files are
        // checked first because standsOnItsEllipsoid opens the geoid file without asking whether
        // it was found.
        return HasModelFiles(system) && (!geoid.Ptr() || isSuitable(*geoid, system)) &&
               (!cscs.Ptr() || isSuitable(*cscs, system));
    }

    // The datum of the geoid decides first. With WGS84 the system needs ellipsoidal heights,
    // unless the geoid is in a grid and the system is not computed. With another datum, a geoid
    // that is not ellipsoidal fits every system; an ellipsoidal one is refused for computed
    // systems and otherwise has to stand on the ellipsoid of the system.
    bool isSuitable(const ODM::DbGeoidModelC& geoid, const SystemC& system)
    {
        if (geoid.GetDatumKind() == CrsT::DATUM_WGS84) {
            // A geoid in a grid may also belong to the local heights.
            const bool suitable = HasEllipsoidalHeights(system) ||
                                  (!IsComputed(system) && geoid.GetSystemKind() == CrsT::SYSTEM_GRID);
            if (!suitable)
                ShowBox(MsgInfoC::eMsgTypeWarning, MSG_GEOID_NEEDS_ELLIPSOIDAL_HEIGHTS,
                        GEOID_HEIGHTS_MSG_TOK);
            return suitable;
        }
        if (geoid.GetSystemKind() != CrsT::SYSTEM_ELLIPSOIDAL)
            return true;
        if (IsComputed(system)) {
            ShowMessage(MsgDefC(MSG_GEOID_NOT_SUITABLE));
            return false;
        }
        return standsOnItsEllipsoid(geoid, system);
    }

    bool standsOnItsEllipsoid(const ODM::DbGeoidModelC& geoid, const SystemC& system)
    {
        int index = 0;
        std::string path;
        FindModelFile(geoid, index, path);
        try {
            const auto file = CVT::GeoidC::GetGeoidFileBody(path);
            // The ellipsoids are compared by name only, not by their values. A file without an
            // ellipsoid counts as not matching.
            if (file.GetEllips() && file.GetEllips()->GetName() == NameOf(system.GetReferenceEllipsoid()))
                return true;
            ShowBox(MsgInfoC::eMsgTypeWarning, MSG_GEOID_OF_OTHER_ELLIPSOID, GEOID_ELLIPSOID_MSG_TOK);
            m_poPage->SetFocusOnEllipsoid();
        } catch (const CVT::ErrorC& error) {
            // A geoid file that cannot be read makes the system unsound, too; the user sees the
            // error of the converter instead of the warning above.
            ShowMessageBox(MsgInfoC::eMsgTypeWarning, MSG_OTHER, CvtErrorMsgInfoC(error));
        }
        return false;
    }

    /** One kind of CSCS models takes the place of the datum transformation: a system cannot have both. */
    static bool isSuitable(const ODM::DbCSCSModelC& cscs, const SystemC& system)
    {
        const bool suitable =
            cscs.GetModelKind() != ODM::DbCSCSModelC::CMK_Datum || !system.GetDatumTransformation().Ptr();
        if (!suitable)
            ShowBox(MsgInfoC::eMsgTypeWarning, MSG_CSCS_OR_TRANSFORMATION, CSCS_AND_TRF_MSG_TOK);
        return suitable;
    }

    // The page that the base class also gets, kept with its own type for SetFocusOnEllipsoid.
    CrdSysGeneralDialogC* m_poPage;
};

}  // namespace

GUI::ControllerC* NewPage(GUI::ControllerC* parent, const SystemC& record,
                          const ODM::DbTransformationSetRefC& stored)
{
    auto* model = new CrdSysModelC;
    model->SetRecord(record);
    auto* page = new CrdSysGeneralDialogC(AppSystemInfoC::Instance()->GetCoordSysDatabase(),
                                          stored.IsInDB() ? CrdSysGeneralDialogC::MODE_EDIT
                                                          : CrdSysGeneralDialogC::MODE_NEW);
    // Without a model OnDialogActivated builds nothing.
    page->SetModel(model);
    page->SetHelpTok(CRD_SYSTEM_HELP_TOK);
    return new CrdSysPageControllerC(parent, model, page, stored);
}

// There are no lines yet, so the observers are attached later, whenever the lines are built.
CrdSysGeneralDialogC::CrdSysGeneralDialogC(ODM::DbDatabaseC* database, unsigned long mode)
    : m_poDatabase(database), m_ulMode(mode), m_oSystemObserver(this, &CrdSysGeneralDialogC::OnSystemChosen),
      m_oTransformationObserver(this, &CrdSysGeneralDialogC::OnTransformationChosen),
      m_oEllipsoidObserver(this, &CrdSysGeneralDialogC::OnEllipsoidChosen),
      m_oProjectionObserver(this, &CrdSysGeneralDialogC::OnProjectionChosen)
{
}

void CrdSysGeneralDialogC::SetFocusOnEllipsoid()
{
    // One-step systems show their ellipsoid as text, and in a job all parts are text: then there
    // is no line to go to.
    if (m_poEllipsoid)
        m_poEllipsoid->SetFocus();
}

void CrdSysGeneralDialogC::OnDialogActivated()
{
    if (!GetModel())
        return;
    RemoveAllCtrls();
    // Not every system gets these lines, so a pointer from the last build could lead to a line
    // that was removed. For the datum and ellipsoid lines, null also tells the other methods that
    // the page has none.
    m_poDatum = nullptr;
    m_poEllipsoid = nullptr;
    m_poCscs = nullptr;
    if (m_ulMode == MODE_JOB)
        showSystem();
    else
        showDefinition();
}

// In a job

void CrdSysGeneralDialogC::addText(unsigned short label, const StringC& text)
{
    AddCtrl(NewShownText(label, text));
}

void CrdSysGeneralDialogC::showSystem()
{
    const SystemC& system = GetCrdSysModel()->GetTransformationSet();
    // Kept for OnSystemChosen: once the system is gone from the list, its name there can no longer
    // tell whether it was the current one.
    m_bInForce = system.GetName() == AppSystemInfoC::Instance()->GetCurrentTransformationSet()->GetName();
    m_poSystem = new CrdSysComboLineC(m_poDatabase);
    m_poSystem->SetCtrlState(m_bSelectable ? GUI::BaseCtrlC::CS_ReadWrite : GUI::BaseCtrlC::CS_FocusUnable);
    AddCtrl(m_poSystem);
    m_oSystemObserver.Attach(m_poSystem->GetSubject());
    // The list is all there is to show when it lacks the system, or when the system is one of the
    // instrument's own.
    if (!m_poSystem->GetRecordBox()->SetSelectedStr(ShownName(system), false) || IsInstrumentSystem(system))
        return;
    const auto* listed = Chosen(m_poSystem);
    // A job can hold other values than the record of the same name in the database. The flag stops
    // OnSystemChosen from replacing them merely because the list reports that name.
    m_bHasOwnValues = listed && !HasSameValues(*listed, system);
    if (const unsigned short missing = MissingFileTok(system)) {
        // The message also names the default system: WGS84 if that is the default, "none"
        // otherwise.
        const StringC standard(0, GetDefaultTrfSetName() == SYSTEM_WGS84 ? WGS84_TOK : NONE_TOK);
        addText(SYSTEM_IN_USE_TOK, StringC().Format(StringC(0, missing), standard));
    }
    const auto kind = system.GetKind();
    InsertEmptyLineHalf();
    addText(RESIDUALS_TOK, StringC(0, ResidualsTok(system.GetResidualDistributionKind())));
    InsertEmptyLineHalf();
    // For a computed system this line tells the method instead of the name of a transformation.
    addText(TRANSFORMATION_TOK, kind == SystemC::TSK_OneStep   ? StringC(0, ONE_STEP_TOK)
                                : kind == SystemC::TSK_TwoStep ? StringC(0, TWO_STEP_TOK)
                                                               : NameOf(system.GetDatumTransformation()));
    if (kind == SystemC::TSK_TwoStep)
        addText(DATUM_TRF_TOK, NameOf(system.GetDatumTransformation()));
    addText(ELLIPSOID_TOK, NameOf(system.GetReferenceEllipsoid()));
    addText(PROJECTION_TOK, NameOf(system.GetProjection()));
    addText(GEOID_MODEL_TOK, NameOf(system.GetGeoidModel()));
    if (!IsComputed(system))
        addText(CSCS_MODEL_TOK, NameOf(system.GetCSCSModel()));
}

// NTF_ENTRY_TAKEN only clears the flag; the model changes with NTF_SELECTION_CHANGED. Taking the
// same name again thus brings in the values of the database only if the flag was cleared before
// the selection is reported.
void CrdSysGeneralDialogC::OnSystemChosen(unsigned short code, unsigned long)
{
    // The job keeps its own values as long as the user takes nothing from the list.
    if (code == GUI::BaseCtrlC::NTF_ENTRY_TAKEN)
        m_bHasOwnValues = false;
    if (code != GUI::BaseCtrlC::NTF_SELECTION_CHANGED)
        return;
    if (const auto* system = Chosen(m_poSystem)) {
        // If the job has its own values for "A" and the list reports "A", the model stays as it
        // is. If it reports "B", or the user has taken "A" from the list, the record replaces the
        // values of the job.
        if (!m_bHasOwnValues || system->GetName() != GetCrdSysModel()->GetTransformationSet().GetName())
            GetCrdSysModel()->SetTransformationSet(*system);
    } else if (m_bInForce) {
        // The user has deleted the system in the list, and another one has taken its place.
        GetCrdSysModel()->SetTransformationSet(*AppSystemInfoC::Instance()->GetCurrentTransformationSet());
    } else {
        // Nothing is chosen and there is no current system to fall back on: the model gets a
        // classic system without name, parts or residuals.
        GetCrdSysModel()->SetTransformationSet(
            SystemC(SystemC::TSK_Classic3D, {}, 0, {}, 0, SystemC::RDK_None));
    }
    // Shows the parts of the new system. As this also replaces m_poSystem, it has to be the last
    // step.
    OnDialogActivated();
}

// When a system is made or changed

void CrdSysGeneralDialogC::showDefinition()
{
    const SystemC& system = GetCrdSysModel()->GetTransformationSet();
    const auto ofKind = [](CVT::TransformationKindT kind) { return new ODM::DbTrfKindFilterC(kind); };
    // Serves the first transformation line of a classic system and the second one of a two-step
    // system.
    const auto datum = [&] {
        return Picker(m_poDatabase, system.GetDatumTransformation(), ofKind(CVT::TRF_HELMERT_3D));
    };

    AddCtrl(m_poName = NewNameLine(system.GetName()));
    InsertEmptyLineHalf();
    AddCtrl(m_poResiduals = NewResidualsLine());
    InsertEmptyLineHalf();
    // This line stands for different parts: the projected transformation of a computed system, the
    // datum transformation of any other. UpdateData has to make the same distinction when it
    // stores the choice.
    m_poTransformation = IsComputed(system) ? Picker(m_poDatabase, system.GetProjectedTransformation(),
                                                     ofKind(CVT::TRF_HYBRID_3D))
                                            : datum();
    AddCtrl(m_poTransformation);
    if (system.GetKind() == SystemC::TSK_TwoStep) {
        AddCtrl(m_poDatum = datum());
        // Two lines for transformations follow each other here, so the second needs its own label.
        m_poDatum->GetTextCtrl()->SetTextTok(DATUM_TRF_TOK);
    }
    // The ellipsoid of a one-step system can be seen but not chosen. m_poEllipsoid stays null, so
    // that UpdateData leaves the ellipsoid alone and the choice of a projection has no effect on
    // it.
    if (system.GetKind() == SystemC::TSK_OneStep)
        addText(ELLIPSOID_TOK, NameOf(system.GetReferenceEllipsoid()));
    else
        AddCtrl(m_poEllipsoid = Picker(m_poDatabase, system.GetReferenceEllipsoid()));
    AddCtrl(m_poProjection = Picker(m_poDatabase, system.GetProjection()));
    InsertEmptyLineHalf();
    AddCtrl(m_poGeoid = Picker(m_poDatabase, system.GetGeoidModel()));
    // Computed systems get no line for a CSCS model, and UpdateData does not touch theirs.
    if (!IsComputed(system)) {
        InsertEmptyLineHalf();
        AddCtrl(m_poCscs = Picker(m_poDatabase, system.GetCSCSModel()));
    }
    // Has to come last, because it reads and sets the lines made above.
    listen();
}

void CrdSysGeneralDialogC::listen()
{
    m_oTransformationObserver.Attach(m_poTransformation->GetSubject());
    m_oProjectionObserver.Attach(m_poProjection->GetSubject());
    // The handlers are called directly to bring the new lines into the state that a choice by the
    // user would give them.
    OnTransformationChosen(GUI::BaseCtrlC::NTF_SELECTION_CHANGED, 0);
    if (m_poEllipsoid) {
        m_oEllipsoidObserver.Attach(m_poEllipsoid->GetSubject());
        // Has to run before OnProjectionChosen, which selects m_sEllipsoid when the projection
        // dictates nothing. In the other order, an old text would replace the ellipsoid that was
        // just selected from the model.
        OnEllipsoidChosen(GUI::BaseCtrlC::NTF_SELECTION_CHANGED, 0);
        OnProjectionChosen(GUI::BaseCtrlC::NTF_SELECTION_CHANGED, 0);
    }
}

void CrdSysGeneralDialogC::UpdateData()
{
    // Only showDefinition makes the name line, so in a job there is nothing to gather.
    if (!GetModel() || !m_poName)
        return;
    // The copy keeps the parts for which the page has no line, such as the ellipsoid of a one-step
    // system.
    SystemC system = GetCrdSysModel()->GetTransformationSet();
    system.SetName(m_poName->GetStringInputCtrl()->GetString());
    system.SetKind(IsComputed(system) ? system.GetKind() : SystemC::TSK_Classic3D);
    system.SetTargetDatum(CrsT::DATUM_LOCAL);
    // The line is read even when it is disabled: OnTransformationChosen has then set it to
    // RDK_None, so no distribution is stored without control points.
    system.SetResidualDistributionKind(
        SystemC::ResidualDistributionKindT(m_poResiduals->GetComboBoxInputCtrl()->GetSelectedId()));
    if (IsComputed(system)) {
        system.SetProjectedTransformation(Chosen(m_poTransformation));
    } else {
        system.SetDatumTransformation(Chosen(m_poTransformation));
        system.SetCSCSModel(Chosen(m_poCscs));
    }
    // Only two-step systems have this line; their m_poTransformation was stored above as the
    // projected transformation.
    if (m_poDatum)
        system.SetDatumTransformation(Chosen(m_poDatum));
    if (m_poEllipsoid)
        system.SetReferenceEllipsoid(Chosen(m_poEllipsoid));
    system.SetProjection(Chosen(m_poProjection));
    system.SetGeoidModel(Chosen(m_poGeoid));
    GetCrdSysModel()->SetTransformationSet(system);
}

/** Only a transformation that was computed from control points leaves residuals. */
void CrdSysGeneralDialogC::OnTransformationChosen(unsigned short code, unsigned long)
{
    if (code != GUI::BaseCtrlC::NTF_SELECTION_CHANGED)
        return;
    auto* distribution = m_poResiduals->GetComboBoxInputCtrl();
    if (!HasControlPoints(Chosen(m_poTransformation))) {
        distribution->SetSelectedId(SystemC::RDK_None);
        m_poResiduals->SetCtrlState(GUI::BaseCtrlC::CS_Disabled);
    } else if (m_poResiduals->GetCtrlState() == GUI::BaseCtrlC::CS_Disabled) {
        // Only a line that was disabled gets the distribution of the model. When the user goes
        // from one transformation with control points to another, the line stays enabled and keeps
        // what was selected in it.
        distribution->SetSelectedId(
            short(GetCrdSysModel()->GetTransformationSet().GetResidualDistributionKind()));
        m_poResiduals->SetCtrlState(GUI::BaseCtrlC::CS_ReadWrite);
    }
}

void CrdSysGeneralDialogC::OnEllipsoidChosen(unsigned short code, unsigned long)
{
    // Remembers the selection, so that OnProjectionChosen can return to it.
    if (code == GUI::BaseCtrlC::NTF_SELECTION_CHANGED && m_poEllipsoid)
        m_sEllipsoid = m_poEllipsoid->GetRecordBox()->GetSelectedStr(false);
}

/** National projections stand on an ellipsoid of their own. */
void CrdSysGeneralDialogC::OnProjectionChosen(unsigned short code, unsigned long)
{
    if (code != GUI::BaseCtrlC::NTF_SELECTION_CHANGED || !m_poEllipsoid)
        return;
    const wchar_t* dictated = EllipsoidOfProjection(Chosen(m_poProjection));
    // The ellipsoid has to be in the database before the line can select it by name.
    if (dictated)
        AddEllipsoidOfProjection(m_poDatabase, dictated);
    // With "A" in m_sEllipsoid, a projection that dictates "B" selects "B" and locks the line. A
    // projection that dictates none, or no projection, selects m_sEllipsoid and frees the line.
    m_poEllipsoid->GetRecordBox()->SetSelectedStr(dictated ? StringC(dictated) : m_sEllipsoid, false);
    m_poEllipsoid->SetCtrlState(dictated ? GUI::BaseCtrlC::CS_Disabled : GUI::BaseCtrlC::CS_ReadWrite);
}

}  // namespace FWK
