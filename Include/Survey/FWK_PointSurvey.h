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
    /** Sub-controller, and the screen. */
    enum PageT : long { CTL_PointAveraging = 1, DLG_Survey = 4096 };

    SurveyTabbedDlgC* GetSurveyDialog() const
    {
        return static_cast<SurveyTabbedDlgC*>(GetDialog(DLG_Survey));
    }
    /** The survey gives the points their ids; else the ids are those of the model. */
    void SetManagePntId(bool manages) { m_bManagesIds = manages; }
    bool GetManagePntId() const { return m_bManagesIds; }
    /** The mean of the point stored last. */
    void ShowPointAveragingPanel();
    /** With the name of the job. */
    StringC GetTitleStr() const override;

    void OnInitController() override;
    void OnControllerClosed(long code) override;
    void OnActiveControllerClosed(long id, long code) override;
    /** Lines and areas that are tapped on the map are opened or closed. */
    void OnEventArrived(unsigned short code, unsigned long data) override;
    /** An id that the user has typed is then that of the next point alone. */
    void OnSHF5Pressed() override;

protected:
    PointSurveyC();

    virtual IdGeneratorC& ids() = 0;
    virtual MeasResultsC& results() = 0;
    virtual void showKeys() = 0;
    /** What the user would miss in the point just stored, for the message line; mostly empty. */
    virtual StringC WhatPointLacks() const { return {}; }

    /** With its name in the title, and its points on the map. */
    void openJob();
    void showOnMap(const SDI::PositionC& place);
    /** The user has a line open on the pages of the survey, or a page that they have opened; or another
     * program, which may give the point its line or its height, unless they only look at something there. */
    bool isBeingEntered() const;
    /** Other programs may lie above it. Null while it belongs to none. */
    const GUI::ApplicationC* program() const;
    /** Before the results store the point: it needs a job, an id, and no entry that was refused. False when
     * something is missing; the user was told. */
    bool prepareStore();
    /** After it. */
    void finishStore();

    // Ids
    /** Goes on from the id that the model has got elsewhere. */
    void followId();
    /** For the next point alone: those after it go on where they were. */
    void useIdOnce(const StringC& id);
    void forgetIdForOnce();
    /** The user leaves: what was only for the next point, and what its page has told, goes with it. */
    void leave();

    JobHelperC m_oJob;

private:
    SurveyModelC& survey() const { return static_cast<SurveyModelC&>(*GetModel()); }
    void OnIdsChanged(unsigned short, unsigned long) { showKeys(); }
    void OnCodeEntered(unsigned short, unsigned long);

    StringC m_sJobName;
    /** What is open in the survey beneath is not for the points of this one. */
    std::optional<LinesAreasManagerC::ProgramC> m_oProgram;
    bool m_bManagesIds = false;
    bool m_bCodePending = false;
    OBS::ObserverC m_oIdObserver{this, &PointSurveyC::OnIdsChanged};
    /** Of all that decides which line the next point joins. */
    OBS::MultipleObserverC m_oCodeObserver{this, &PointSurveyC::OnCodeEntered};
};

}  // namespace FWK
