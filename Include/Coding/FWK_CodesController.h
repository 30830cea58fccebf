#pragma once

#include "Coding/FWK_CodeModels.h"
#include "Jobs/FWK_CodeConfigSet.h"
#include "Jobs/FWK_JobHelper.h"

#include "GUI_Controller.h"
#include "OBS_Observer.h"

namespace FWK {

class CodesCtrlC;

/**
 * The codes of a job or codelist, from which the user takes one. It closes with 1 then, and who opened it
 * finds the code in its model (CodesModelC). Without a database it shows the measurement job and follows its
 * changes.
 */
class CodesBaseControllerC : public GUI::ControllerC, public OBS::CommandC {
public:
    /** Of the measurement job; null when there is none. */
    static ODM::DbDatabaseC* GetDatabase(bool = false);

    // The selected code, for the pages that edit it; false when there is none.
    bool FillCodeModel(CodeModelC* model);
    bool FillCodeModelForNewCode(CodeModelC* model);
    bool FillCodeModelWithDesc(CodeModelC* model);

    void OnControllerActivated() override;
    void OnActiveControllerClosed(long id, long code) override;
    void OnF1Pressed() override;
    void OnF2Pressed() override;
    void OnSHF4Pressed() override;
    void OnSHF5Pressed() override;

protected:
    /** The pages that a list opens. */
    enum ControllerT { CTL_NewCode = 0, CTL_EditCode = 1, CTL_CodeGroups = 2, CTL_Sort = 3 };

    /** The list is in the order that the job keeps, unless it shows the codes used last. The user adds codes
     * on the page newCode. */
    CodesBaseControllerC(ODM::DbDatabaseC* database, const CodesIteratorConfigSetC& config,
                         unsigned short title, DlgT newCode);

    CodesModelC& model() const { return static_cast<CodesModelC&>(*GetModel()); }
    CodesCtrlC& codes() const { return *m_poCodes; }
    void tellWhenEmpty();

    /** Shows the keys that the list can serve now. */
    virtual void UpdateButtons() = 0;

private:
    /** Selects the code that the model names, or the entry for none. */
    void selectCode();
    void OnSystemEvent(unsigned short code, unsigned long data);

    /** Keeps the measurement job in use. */
    JobHelperC m_oJob;
    CodesIteratorConfigSetC m_oConfig;
    DlgT m_eNewCode;
    CodesCtrlC* m_poCodes;
    OBS::ObserverC m_oSystemObserver;
};

/** All codes, to take, create, edit and delete them. Codes of a job cannot be deleted. */
class CodesControllerC : public CodesBaseControllerC {
public:
    explicit CodesControllerC(ODM::DbDatabaseC* database = nullptr);

    /** ENTER opens the marked code on its page: for lists from which nobody takes a code. */
    void OpenWithEnter();

    void OnF3Pressed() override;
    void OnF4Pressed() override;

private:
    void UpdateButtons() override;
};

}  // namespace FWK
