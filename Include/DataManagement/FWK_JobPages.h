#pragma once

#include "Jobs/FWK_AppSystemInfo.h"

#include "GUI_AssemblyDialog.h"
#include "GUI_TabbedDialog.h"

namespace FWK {

class CodelistComboLineC;
class CrdSysGeneralDialogC;
class EditJobControllerC;
class JobModelC;

/** A page of a job. It shows the model when it opens; only UpdateData writes into the model. */
class JobPageC : public GUI::AssemblyDialogC {
public:
    void SetModel(JobModelC* model) { m_poModel = model; }

protected:
    JobModelC& model() const { return *m_poModel; }

private:
    JobModelC* m_poModel = nullptr;
};

/** Name, descriptions, creator, device, and the size of a job that exists; reduced instruments leave out
 * descriptions and device. */
class JobGeneralDialogC : public JobPageC {
public:
    explicit JobGeneralDialogC(bool isNew);

    void OnDialogActivated() override;
    void UpdateData() override;
    /** Tells the user when the name is missing or taken. */
    GUI::InputValidationC::ResultT ValidateInput(GUI::BaseCtrlC*& bad) override;

private:
    bool m_bNew;
    GUI::ComboLineCtrlC* m_poName;
    GUI::ComboLineCtrlC* m_poDescription1;
    GUI::ComboLineCtrlC* m_poDescription2;
    GUI::ComboLineCtrlC* m_poCreator;
    GUI::ComboLineCtrlC* m_poDevice;
    /** Null for a new job. */
    GUI::ComboLineCtrlC* m_poSize = nullptr;
};

/** The codelist whose codes the job gets. When the job has codes already, the page shows where they came
 * from, and its keys import, export and edit them. */
class JobCodelistDialogC : public JobPageC {
public:
    /** Null for a new job. */
    explicit JobCodelistDialogC(EditJobControllerC* controller) : m_poController(controller) {}

    void RefreshControls() override;
    void UpdateData() override;
    void OnF2Pressed() override;
    void OnF4Pressed() override;
    void OnSHF2Pressed() override;

private:
    EditJobControllerC* m_poController;
    /** Null when the job has codes. */
    CodelistComboLineC* m_poChoice = nullptr;
};

/** How repeated measurements of a point are judged and averaged. */
class JobAverageDialogC : public JobPageC, public OBS::CommandC {
public:
    JobAverageDialogC();

    void OnDialogActivated() override;
    void UpdateData() override;

private:
    void addLayouts();
    void OnModeChanged(unsigned short code, unsigned long data);

    GUI::ComboLineCtrlC* m_poMode;
    GUI::ComboLineCtrlC* m_poWeighting;
    GUI::ComboLineCtrlC* m_poDatum;
    /** In the order of the limits of a job. */
    std::vector<GUI::ComboLineCtrlC*> m_vpoLimits;
    OBS::ObserverC m_oModeObserver;
};

/** The pages of a job that is created or edited. It opens an existing job on the page that was shown last. */
class JobTabbedDialogC : public GUI::TabbedDialogC {
public:
    /** Without a controller that edits a job, the pages are for a new one. */
    explicit JobTabbedDialogC(EditJobControllerC* controller);

    void SetModel(JobModelC* model);
    /** Shows the first page that refuses its input, which has told the user why. */
    bool ValidatePages();
    // Take the chosen coordinate system from its page into the model, and show that of the model on the page
    void TakeSystem();
    void ShowSystem();
    bool IsChoosingSystem() const;

    void OnDialogActivated() override;
    void OnDialogClosed(long code) override;
    void UpdateData() override;

private:
    void addPage(JobPageC* page, unsigned short token);

    static inline int s_iLastPage = 0;

    bool m_bNew;
    JobModelC* m_poModel = nullptr;
    std::vector<JobPageC*> m_vpoPages;
    CrdSysGeneralDialogC* m_poSystem = nullptr;
};

}  // namespace FWK
