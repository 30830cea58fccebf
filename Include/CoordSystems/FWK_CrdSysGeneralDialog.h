#pragma once

#include "CoordSystems/FWK_RecordPickers.h"

#include "GUI_StandardDialog.h"

namespace FWK {

/** The coordinate system that a page shows and changes. */
class CrdSysModelC : public RecordModelC<ODM::DbTransformationSetC> {
public:
    const ODM::DbTransformationSetC& GetTransformationSet() const { return GetRecord(); }
    void SetTransformationSet(const ODM::DbTransformationSetC& system) { SetRecord(system); }
};

/**
 * The parts of a coordinate system, each as a line. In a job the first line chooses the system and the others
 * show what it consists of; the chosen one is in the model at once.
 */
class CrdSysGeneralDialogC : public GUI::StandardDialogC, public GUI::ModelHandlerC, public OBS::CommandC {
public:
    enum ModeT { MODE_NEW = 0, MODE_EDIT = 1, MODE_JOB = 2 };

    /** The database holds the systems, or the parts, to choose from. */
    CrdSysGeneralDialogC(ODM::DbDatabaseC* database, unsigned long mode);

    /** Null before SetModel. */
    CrdSysModelC* GetCrdSysModel() const { return static_cast<CrdSysModelC*>(GetModel()); }
    /** In a job: whether another system may be chosen. Counts from the next activation on. */
    void SetCrdSysSelectable(bool selectable) { m_bSelectable = selectable; }
    /** In a job: the user is in the list of systems. The page shows the choice when the list closes. */
    bool IsChoosing() const { return m_poSystem && m_poSystem->GetRecordBox()->IsOpen(); }
    void SetFocusOnEllipsoid();

    void OnDialogActivated() override;
    /** Writes the lines into the model. */
    void UpdateData() override;

private:
    void showSystem();
    void showDefinition();
    /** Observes the choices on which other lines depend. */
    void listen();
    void addText(unsigned short label, const StringC& text);

    void OnSystemChosen(unsigned short code, unsigned long data);
    void OnTransformationChosen(unsigned short code, unsigned long data);
    void OnEllipsoidChosen(unsigned short code, unsigned long data);
    void OnProjectionChosen(unsigned short code, unsigned long data);

    ODM::DbDatabaseC* m_poDatabase;
    unsigned long m_ulMode;
    bool m_bSelectable = true;

    /** In a job: the first line, and whether the page began with the system in force. */
    CrdSysComboLineC* m_poSystem = nullptr;
    bool m_bInForce = false;
    /** The job's system has other values than the instrument's system of the same name. */
    bool m_bHasOwnValues = false;

    // When a system is made or changed; datum, ellipsoid and CSCS model are null for systems that have no
    // such line
    GUI::ComboLineCtrlC* m_poName = nullptr;
    GUI::ComboLineCtrlC* m_poResiduals = nullptr;
    TransformationComboLineC* m_poTransformation = nullptr;
    TransformationComboLineC* m_poDatum = nullptr;
    EllipsoidComboLineC* m_poEllipsoid = nullptr;
    ProjectionComboLineC* m_poProjection = nullptr;
    GeoidComboLineC* m_poGeoid = nullptr;
    CscsComboLineC* m_poCscs = nullptr;

    /** The ellipsoid that the user chose. It comes back when the projection dictates none any more. */
    StringC m_sEllipsoid;
    OBS::ObserverC m_oSystemObserver;
    OBS::ObserverC m_oTransformationObserver;
    OBS::ObserverC m_oEllipsoidObserver;
    OBS::ObserverC m_oProjectionObserver;
};

}  // namespace FWK
