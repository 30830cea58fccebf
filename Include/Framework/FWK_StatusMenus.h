#pragma once

#include "Framework/FWK_SubMenu.h"

namespace FWK {

class StatusSubMenuC : public SubMenuC {
public:
    StatusSubMenuC();

private:
    void AddTpsItems();
};

/** What concerns the GNSS measurement. */
class StatusSurveySubMenuC : public SubMenuC {
public:
    StatusSurveySubMenuC();
};

/** Status of the GNSS antenna that a total station carries. */
class StatusTandemSubMenuC : public SubMenuC {
public:
    StatusTandemSubMenuC();
};

class AppStatusSubMenuC : public SubMenuAppC {
public:
    AppStatusSubMenuC();
};

}  // namespace FWK
