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
    /** The id for a new point. The pages of a stored point take it from the job. */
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

    /** The application that creates the point; null for none. */
    UTL_FIELD(ODM::DbApplicationRefC, ApplRef, {})
    UTL_FIELD(FunctionalityModeT, FunctionalityMode, FM_None)
    /** When a control point has the id already, ConfirmOverwrite says whether it is replaced. Without this,
     * such an id is refused. */
    UTL_FIELD(bool, AllowOverwritting, false)

    /** The page begins with this position, and the new point gets its class, quality and sources. */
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

    /** The list showed one row for each point id: a new id is then given to all points of the former id. */
    UTL_FIELD(bool, IsMainFilterSet, false)
    /** The page that is shown first; EP_None is the one that was left last. */
    UTL_FIELD(EditPageT, EditPage, EP_None)
    UTL_FIELD(FunctionalityModeT, FunctionalityMode, FM_None)
};

/** The pages of a point. F1 stores all of it or nothing, and closes. */
class DMPointControllerC : public GUI::TabbedControllerC {
public:
    DMPointModelC* GetModel() const { return static_cast<DMPointModelC*>(ControllerC::GetModel()); }
    bool CanRun(GUI::WhereToRunFlagT where) override { return where & GUI::RUN_IN_TABS; }
    void OnF1Pressed() override;
    /** Whether the user has changed anything on any page. */
    virtual bool IsChanged() const;

protected:
    DMPointControllerC();

    void AddCoordinates(PointCoordsDlgC* coordinates);
    /** The page already shows the code that the point has, if any. */
    void AddCode(CodeEntryControllerC* page);
    void AddPart(PointPartPageC* part, DMPointModelC::EditPageT place);
    void AddTab(GUI::ControllerC* page, DMPointModelC::EditPageT place);
    bool HasCoordinates() const { return m_poCoordinates; }
    PointCoordsDlgC& GetCoordinates() const { return *m_poCoordinates; }
    /** Null when the code is not shown. */
    CodeEntryControllerC* GetCode() const { return m_poCode; }
    /** A point without such a page shows its coordinates. */
    void ShowPage(DMPointModelC::EditPageT place);
    DMPointModelC::EditPageT GetShownPage() const { return m_vePages[size_t(GetActivePage())]; }

    /** The point is stored under an id that is new to it, and that may have a code already. */
    virtual bool IsIdNew() const = 0;
    /** The point gets a new id, and the code on the page stays with the other points of the former one. */
    virtual bool LeavesCode() const { return false; }
    /** False when the point cannot be stored so; the user was told. */
    virtual bool Validate() = 0;
    /** In the transaction of the store. */
    virtual ODM::DbTechnicalPointRefC Write() = 0;
    /** Still in the transaction, when everything is written. */
    virtual void OnWritten(const ODM::DbTechnicalPointRefC&) {}
    /** Called before the pages close, even when nothing had to be stored. */
    virtual void OnStored() {}

private:
    struct PartT {
        PointPartPageC* page;
        DMPointModelC::EditPageT place;
    };

    /** False when an entry is wrong; its page is shown then. */
    bool validatePages();
    bool store(const CodeToStoreT& code);

    PointCoordsDlgC* m_poCoordinates = nullptr;
    CodeEntryControllerC* m_poCode = nullptr;
    std::vector<PartT> m_vParts;
    /** In the order of the tabs. */
    std::vector<DMPointModelC::EditPageT> m_vePages;
};

/** The pages on which the user types a new point. Their model is marked as modified when the point was
 * stored. Programs can derive from this class. */
class DMPointNewControllerC : public DMPointControllerC {
public:
    enum ConfrimOverwriteT { CO_No = 0, CO_Yes = 2 };

    DMPointNewControllerC() = default;
    DMPointNewModelC* GetModel() const { return static_cast<DMPointNewModelC*>(ControllerC::GetModel()); }

    /** Without a model, a point of the measurement job. */
    void OnInitController() override;

    /** Whether the control point with this id may be replaced. */
    virtual ConfrimOverwriteT ConfirmOverwrite(const StringC&) { return CO_No; }
    /** The pages show the position at once or, if they are not open yet, begin with it. */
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
    /** The position that the user has entered, as jobs keep it. Throws CVT::ErrorC when it cannot be
     * converted. */
    SDI::PositionC getEntered() const;

    JobHelperC m_oJob;
    SDI::PositionC m_oPosition;
    /** The control point that is replaced; null for none. */
    ODM::DbTechnicalPointRefC m_oReplaced;
};

/** The pages on which the user changes a stored point and corrects its measurement. Their model is marked as
 * modified when the job has changed. */
class DMPointEditControllerC : public DMPointControllerC {
public:
    explicit DMPointEditControllerC(DMPointEditModelC* model);
    DMPointEditModelC* GetModel() const { return static_cast<DMPointEditModelC*>(ControllerC::GetModel()); }
    /** Does without the pages what they do when the user types this id and presses STORE. Only whether the id
     * of another point may be used is not asked again. A code of that point is proposed to stay, unless the
     * user has chosen the other one for this measurement. False when the point keeps its id. */
    bool Rename(const StringC& id, bool isCodeNew);

    void OnInitController() override;
    void OnTabChange(unsigned char newPage, unsigned char oldPage) override;
    void OnF1Pressed() override;
    /** Going back drops what the user has changed, and says so. */
    void OnControllerClosed(long code) override;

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
    /** Asks, where it matters, whether the other points of the former id get the new one, too. */
    bool askForOthers();
    /** Whether all points of the former id get the new one. */
    bool takesAll() const { return GetModel()->GetIsMainFilterSet() && !m_bAlone; }
    /** Whether the former id keeps its estimated place: what was measured there goes to another id alone. */
    bool leavesEstimated() const;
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
    /** The user has said that this is the point that has the new id. */
    bool m_bIdIsMeant = false;
    /** The id that the point had before it was renamed; empty when it keeps its id. */
    StringC m_sFormerId;
    /** Says that the former id keeps what the point had replaced there; mostly empty. */
    StringC m_sLeftCode;
    /** The point or its former id may have a code or values that were entered for the other one. */
    bool m_bHasOtherCode = false;
    /** The position that is to be stored, with what the user has typed. */
    SDI::PositionC m_oPosition;
    /** The position before the store. */
    SDI::PositionC m_oStored;
};

}  // namespace FWK
