#pragma once

#include "Jobs/FWK_JobHelper.h"
#include "Jobs/FWK_LinesAreasManager.h"
#include "Points/FWK_IdGenerator.h"
#include "Points/FWK_MeasResults.h"
#include "Survey/FWK_SurveyGui.h"

namespace FWK {

/**
 * A survey, whatever measures its points: the screen with its map, the ids of the points, and what the user
 * hears of a point that was stored. A derived class measures.
 */
class PointSurveyC : public MapControllerC {
public:
    /** Ids of the sub-controller and of the screen. */
    enum PageT : long { CTL_PointAveraging = 1, DLG_Survey = 4096 };

    SurveyTabbedDlgC* GetSurveyDialog() const
    {
        return static_cast<SurveyTabbedDlgC*>(GetDialog(DLG_Survey));
    }
    /** Whether this survey gives the points their ids; else it takes the ids that stand in the model. */
    void SetManagePntId(bool manages) { m_bManagesIds = manages; }
    bool GetManagePntId() const { return m_bManagesIds; }
    /** Opens the page with the mean of the point stored last. */
    void ShowPointAveragingPanel();
    /** The title of the survey, followed by the name of the job. */
    StringC GetTitleStr() const override;

    void OnInitController() override;
    void OnControllerClosed(long code) override;
    void OnActiveControllerClosed(long id, long code) override;
    /** Lines and areas that are tapped on the map are opened or closed. */
    void OnEventArrived(unsigned short code, unsigned long data) override;
    /** Changes between the running id and an individual one. An id that the user has just typed becomes that
     * of the next point alone. */
    void OnSHF5Pressed() override;

protected:
    /** Metres. A greater height was mostly typed without its decimal point: 20 for 2.0. */
    static constexpr double LONGEST_POLE = 5;

    PointSurveyC();

    virtual IdGeneratorC& ids() = 0;
    virtual MeasResultsC& results() = 0;
    virtual void showKeys() = 0;
    /** What the user would miss in the point just stored, for the message line; mostly empty. */
    virtual StringC WhatPointLacks() const { return {}; }
    /** A setting of the point just stored that the page does not show, as a sentence; empty where it does. */
    virtual StringC WhatPageHides() const { return {}; }

    /** Opens the measurement job: its name stands in the title, its points on the map. */
    void openJob();
    void showOnMap(const SDI::PositionC& place);
    /**
     * True while the user may still change what the measured point gets: a line of the survey's pages is
     * being edited or holds a refused entry, another page lies above the survey, or the user is in the
     * settings, the data management or the like, where the height or the open lines can change. Status pages
     * and other programs do not count.
     */
    bool isBeingEntered() const;
    /** The program to which this survey belongs, though another one may lie above it. Null while there is
     * none. */
    const GUI::ApplicationC* program() const;
    /** Before a point is stored: it needs a job, an id, and no entry that was refused. False when something
     * is missing; the user was told. */
    bool prepareStore();
    /** After a point was stored: tells the user what became of it, and goes on to the next id. */
    void finishStore();
    /** Behind finishStore: asks in the message line whether the point is this known one, and gives it that id
     * for a YES. False where this cannot be asked, or the id is empty. */
    bool asksWhetherIs(const StringC& known);

    // Ids
    /** The ids go on from the one in the model, which somebody else may have put there. */
    void followId();
    /** The id is for the next point alone: the points after it go on with the ids where they were. */
    void useIdOnce(const StringC& id);
    void forgetIdForOnce();
    /** The user leaves the survey: an id for the next point alone is forgotten, and the message line is
     * emptied. */
    void leave();

    JobHelperC m_oJob;

private:
    SurveyModelC& survey() const { return static_cast<SurveyModelC&>(*GetModel()); }
    void OnIdsChanged(unsigned short, unsigned long) { showKeys(); }
    void OnCodeEntered(unsigned short, unsigned long);
    void OnLineworkChosen(unsigned short code, unsigned long);
    void takeFor(const StringC& known, const ODM::DbTechnicalPointRefC& stored, bool isCodeNew);

    StringC m_sJobName;
    /** Exists while another program than the application Survey measures: the lines and areas that are open
     * in the survey beneath take none of its points, except those that the user has just opened by hand. */
    std::optional<LinesAreasManagerC::ProgramC> m_oProgram;
    bool m_bManagesIds = false;
    bool m_bCodePending = false;
    OBS::ObserverC m_oIdObserver{this, &PointSurveyC::OnIdsChanged};
    /** Hears of all that decides which line the next point joins: its code, quick codes, and which lines and
     * areas are open. */
    OBS::MultipleObserverC m_oCodeObserver{this, &PointSurveyC::OnCodeEntered};
    OBS::ObserverC m_oLineworkObserver{this, &PointSurveyC::OnLineworkChosen};
};

}  // namespace FWK
