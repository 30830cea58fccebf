#pragma once

#include "DataManagement/FWK_DataManagementModel.h"

#include "Jobs/FWK_EditCoordinateCtrl.h"
#include "Jobs/FWK_JobChanges.h"
#include "Jobs/FWK_JobHelper.h"
#include "Points/FWK_DelLastPoint.h"

#include "GUI_StandardDialog.h"
#include "GUI_TabbedDialog.h"

namespace FWK {

class AverageControllerC;
class CodeEntryControllerC;
struct CodeToStoreT;
class OptoObservationsPageC;
class PointCoordsDlgC;
class PointPartPageC;

/** A point that is being created or edited. */
class DMPointModelC : public GUI::ModelC {
public:
    enum EditPageT {
        EP_None = 0,
        EP_Coordinates = 1,
        EP_Observations = 2,
        EP_Code = 3,
        EP_Annotations = 4,
        EP_Average = 5
    };

    ODM::DbDatabaseC* GetDatabase() const { return m_poDatabase; }
    void SetDatabase(ODM::DbDatabaseC* database) { m_poDatabase = database; }

    /** The point in the job; null before a new one is stored. */
    UTL_FIELD(ODM::DbTechnicalPointRefC, TechnicalPointRef, {})
    /** Of a stored point it is taken from there. */
    UTL_FIELD(StringC, PointId, {})
    /** The code with which the page begins, and with which it was left. */
    UTL_FIELD(StringC, DefaultCode, {})

private:
    ODM::DbDatabaseC* m_poDatabase = nullptr;
};

class DMPointNewModelC : public DMPointModelC {
public:
    enum FunctionalityModeT {
        FM_None = 0,
        /** The lines and areas that are open do not take the point. */
        FM_Alone = 1
    };

    DMPointNewModelC() = default;
    explicit DMPointNewModelC(const DataManagementModelC& data);

    /** To which the point belongs. */
    UTL_FIELD(ODM::DbApplicationRefC, ApplRef, {})
    UTL_FIELD(FunctionalityModeT, FunctionalityMode, FM_None)
    /** The controller asks ConfirmOverwrite when a control point has the id. Else the id is refused. */
    UTL_FIELD(bool, AllowOverwritting, false)

    /** The page begins with it; the new point has its class, quality and sources. */
    void SetPosForNew(const SDI::PositionC& position) { m_oPosForNew = position; }
    /** False when there is none. */
    bool GetPosForNew(SDI::PositionC& position) const;
    /** Proposes the point code that was stored last. */
    void LoadLastUsedCode();

private:
    std::optional<SDI::PositionC> m_oPosForNew;
};

class DMPointEditModelC : public DMPointModelC {
public:
    enum FunctionalityModeT {
        FM_None = 0,
        /** One of the measurements of a mean; the code belongs to all of them and is not shown. */
        FM_Measurement = 1
    };

    DMPointEditModelC() = default;
    /** The point on which the list stands. */
    explicit DMPointEditModelC(const DataManagementModelC& data);

    /** The list showed one row a point id: all points of the id get the new one. */
    UTL_FIELD(bool, IsMainFilterSet, false)
    /** With which it begins; without one, the page that was left last. */
    UTL_FIELD(EditPageT, EditPage, EP_None)
    UTL_FIELD(FunctionalityModeT, FunctionalityMode, FM_None)
};

/** The pages of a point. F1 stores all of it or nothing, and closes. */
class DMPointControllerC : public GUI::TabbedControllerC {
public:
    DMPointModelC* GetModel() const { return static_cast<DMPointModelC*>(ControllerC::GetModel()); }
    bool CanRun(GUI::WhereToRunFlagT where) override { return where & GUI::RUN_IN_TABS; }
    void OnF1Pressed() override;
    /** On any page. */
    virtual bool IsChanged() const;

protected:
    DMPointControllerC();

    void AddCoordinates(PointCoordsDlgC* coordinates);
    /** At first with the code that the point has, if any. */
    void AddCode(CodeEntryControllerC* page);
    void AddPart(PointPartPageC* part, DMPointModelC::EditPageT place);
    void AddTab(GUI::ControllerC* page, DMPointModelC::EditPageT place);
    bool HasCoordinates() const { return m_poCoordinates; }
    PointCoordsDlgC& GetCoordinates() const { return *m_poCoordinates; }
    /** A point without such a page shows its coordinates. */
    void ShowPage(DMPointModelC::EditPageT place);
    DMPointModelC::EditPageT GetShownPage() const { return m_vePages[size_t(GetActivePage())]; }

    /** The point comes to an id that may have a code. */
    virtual bool IsIdNew() const = 0;
    /** The code that the page shows stays with the other points of the former id. */
    virtual bool LeavesCode() const { return false; }
    /** False when the point cannot be stored so; the user was told. */
    virtual bool Validate() = 0;
    /** In the transaction of the store. */
    virtual ODM::DbTechnicalPointRefC Write() = 0;
    /** Still in the transaction, when everything is written. */
    virtual void OnWritten(const ODM::DbTechnicalPointRefC&) {}
    /** Before it closes; what the pages show is remembered. */
    virtual void OnStored() {}

private:
    struct PartT {
        PointPartPageC* page;
        DMPointModelC::EditPageT place;
    };

    /** Shows the page on which something is wrong. */
    bool validatePages();
    bool store(const CodeToStoreT& code);

    PointCoordsDlgC* m_poCoordinates = nullptr;
    /** Null when the code is not shown. */
    CodeEntryControllerC* m_poCode = nullptr;
    std::vector<PartT> m_vParts;
    /** In the order of the tabs. */
    std::vector<DMPointModelC::EditPageT> m_vePages;
};

/** The user types a new point. Its model is modified when there is one more. Programs can derive from it. */
class DMPointNewControllerC : public DMPointControllerC {
public:
    enum ConfrimOverwriteT { CO_No = 0, CO_Yes = 2 };

    DMPointNewControllerC() = default;
    DMPointNewModelC* GetModel() const { return static_cast<DMPointNewModelC*>(ControllerC::GetModel()); }

    /** Without a model, a point of the measurement job. */
    void OnInitController() override;

    /** Whether the control point with this id may be replaced. */
    virtual ConfrimOverwriteT ConfirmOverwrite(const StringC&) { return CO_No; }
    /** The pages show it at once, or begin with it. */
    void UpdateCoords(const SDI::PositionC& position);
    void UpdatePointID(const StringC& pointId);

protected:
    bool IsChanged() const override { return true; }
    bool IsIdNew() const override { return true; }
    bool Validate() override;
    ODM::DbTechnicalPointRefC Write() override;
    void OnWritten(const ODM::DbTechnicalPointRefC& point) override;
    void OnStored() override;

private:
    DMPointNewModelC& ownModel();
    bool isIdAllowed();
    /** Throws when it cannot be converted. */
    SDI::PositionC getEntered() const;

    JobHelperC m_oJob;
    SDI::PositionC m_oPosition;
    /** The control point that is replaced; null for none. */
    ODM::DbTechnicalPointRefC m_oReplaced;
};

/** Changes a stored point, and puts its measurement right. Its model is modified when the job has changed. */
class DMPointEditControllerC : public DMPointControllerC {
public:
    explicit DMPointEditControllerC(DMPointEditModelC* model);
    DMPointEditModelC* GetModel() const { return static_cast<DMPointEditModelC*>(ControllerC::GetModel()); }

    void OnInitController() override;
    void OnTabChange(unsigned char newPage, unsigned char oldPage) override;
    void OnF1Pressed() override;

protected:
    bool IsChanged() const override;
    bool IsIdNew() const override;
    bool LeavesCode() const override;
    bool Validate() override;
    ODM::DbTechnicalPointRefC Write() override;
    void OnWritten(const ODM::DbTechnicalPointRefC& point) override;
    void OnStored() override;

private:
    void addObservations(const ODM::DbTechnicalPointRefC& point);
    /** Shows the point as it is stored now, except for what the user has changed. */
    void follow();
    void showCorrected();
    bool hasNewChoice() const;
    /** Lets the user keep the others of the id where they are. */
    bool askForOthers();
    /** All points of the id go with a new one. */
    bool takesAll() const { return GetModel()->GetIsMainFilterSet() && !m_bAlone; }
    bool mayBeRenamed() const;
    bool refuseSameClass() const;
    bool hasPoint(const StringC& id, unsigned long classes) const;
    std::vector<ODM::DbTechnicalPointRefC> pointsToRename() const;
    void rename();

    LockDeleteLastPointFncExecuteC m_oLock;
    std::optional<JobChangesC> m_oChanges;
    /** Null unless the point is an average. */
    AverageControllerC* m_poAverage = nullptr;
    /** Null unless the point was measured with the total station. */
    OptoObservationsPageC* m_poObservations = nullptr;
    /** After the store some measurement lies outside the limits. */
    bool m_bOutsideLimits = false;
    /** The measurement shown gets the new id, others of the old one keep theirs. */
    bool m_bAlone = false;
    /** Other points had the new id already. */
    bool m_bJoined = false;
    /** Empty unless the point was stored under another one. */
    StringC m_sFormerId;
    /** As the user typed it. */
    SDI::PositionC m_oPosition;
    /** As it was before. */
    SDI::PositionC m_oStored;
};

}  // namespace FWK
