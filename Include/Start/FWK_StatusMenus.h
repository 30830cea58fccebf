#pragma once

#include "Framework/FWK_SubMenu.h"

#include "Framework/FWK_SensorManager.h"

namespace FWK {

class StatusSubMenuC : public SubMenuC {
public:
    StatusSubMenuC();

private:
    void AddTpsItems();
};

/** The menu of the status pages about the GNSS measurement. */
class StatusSurveySubMenuC : public SubMenuC {
public:
    StatusSurveySubMenuC();
};

/** Status of the GNSS antenna that a total station carries. Its icons show as long as the menu is open. */
class StatusTandemSubMenuC : public SubMenuC {
public:
    StatusTandemSubMenuC();

    void OnDialogActivated() override;
    void OnDialogClosed(long code) override;

private:
    SensorManagerC m_oSensor{GUI::SP_GPS};
};

class AppStatusSubMenuC : public SubMenuAppC {
public:
    AppStatusSubMenuC();
};

}  // namespace FWK
