#pragma once

#include "Framework/FWK_SubMenu.h"

namespace FWK {

/** Memory, transfer, calculator and further tools. */
class UtilitiesSubMenuC : public SubMenuC {
public:
    UtilitiesSubMenuC();
};

/** Transfer of jobs, codelists and settings between memory devices. */
class UtiTransferObjSubMenuC : public SubMenuC {
public:
    UtiTransferObjSubMenuC();

    /** First waits for a memory device. */
    void OnSelectionDone() override;

private:
    void AddSettingsOfReceiver();
};

/** Loading of application programs, languages and firmware from the card. */
class UtiUploadSysFileSubMenuC : public SubMenuC {
public:
    UtiUploadSysFileSubMenuC();

    /** First waits for the card. */
    void OnSelectionDone() override;
};

class AppUtilitiesSubMenuC : public SubMenuAppC {
public:
    AppUtilitiesSubMenuC();
};
using UtilitiesCommandC = StartAppCommandC<AppUtilitiesSubMenuC>;

class AppUtiTransferObjSubMenuC : public SubMenuAppC {
public:
    AppUtiTransferObjSubMenuC();
};

class AppUtiUploadSysFileSubMenuC : public SubMenuAppC {
public:
    AppUtiUploadSysFileSubMenuC();
};

}  // namespace FWK
