#pragma once

#include "Status/FWK_StatusPage.h"

#include "GUI_TabbedDialog.h"

namespace FWK {

/** Frame for the pages below and those that other applications add. */
using SystemInfoTabbedDialogBaseC = GUI::TabbedDialogC;

class InstrumentInfoDialogC : public StatusPageC {
public:
    InstrumentInfoDialogC();
};

class VersionDialogC : public StatusPageC {
public:
    VersionDialogC();
};

/** Versions of the application programs. */
class ApplVersionDialogC : public StatusPageC {
public:
    ApplVersionDialogC();
};

/** Type, versions and programs of this instrument. */
class SystemInfoControllerC : public StatusPageControllerC {
public:
    SystemInfoControllerC();
};

}  // namespace FWK
