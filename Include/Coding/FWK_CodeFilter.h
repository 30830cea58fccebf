#pragma once

#include "Coding/FWK_Switches.h"
#include "Jobs/FWK_CodeConfigSet.h"
#include "Jobs/FWK_JobHelper.h"

#include "GUI_Controller.h"

namespace FWK {

class CodeFilterCtrlC;

class CodeFilterModelC : public GUI::ModelC {
public:
    SwitchesC<ODM::DbCodeDescriptorC>& GetSwitches() { return m_oSwitches; }

private:
    SwitchesC<ODM::DbCodeDescriptorC> m_oSwitches{ODM::DbCodeDescriptorC::ST_OffInFilter};
};

/** Lets the user choose the codes that pass the filters of points, lines and areas. Its model is marked as
 * modified when the choice was stored in the job. */
class CodeFilterControllerC : public GUI::ControllerC {
public:
    enum KindT { CFK_FreeCodes = 0, CFK_PointCodes = 1, CFK_LineCodes = 2, CFK_AreaCodes = 3 };

    /** Without a database the page shows the codes of the measurement job, and for a number that is no KindT
     * all codes. */
    explicit CodeFilterControllerC(ODM::DbDatabaseC* database = nullptr, int kind = CFK_PointCodes);

    void OnControllerActivated() override;
    void OnActiveControllerClosed(long id, long code) override;
    void OnF1Pressed() override;
    void OnF4Pressed() override;
    void OnF5Pressed() override;
    void OnF6Pressed() override;
    void OnSHF5Pressed() override;

private:
    CodeFilterModelC& model() const { return static_cast<CodeFilterModelC&>(*GetModel()); }
    void offerAll(bool on);

    JobHelperC m_oJob;
    CodesIteratorConfigSetC m_oConfig;
    CodeFilterCtrlC* m_poCodes;
    /** Whether F6 switches all codes on when it is pressed next, or off. */
    bool m_bOffersOn = false;
};

}  // namespace FWK
