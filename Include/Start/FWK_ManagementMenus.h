#pragma once

#include "Framework/FWK_SubMenu.h"

namespace FWK {

/** Jobs, data, codelists and what else is kept on the instrument. */
class ManagementSubMenuC : public SubMenuC {
public:
    ManagementSubMenuC();
};

/** Export and import of data. */
class ExportImportSubMenuC : public SubMenuC {
public:
    ExportImportSubMenuC();
};

class AppManagementSubMenuC : public SubMenuAppC {
public:
    AppManagementSubMenuC();
};
using ManagementCommandC = StartAppCommandC<AppManagementSubMenuC>;

class AppTransferSubMenuC : public SubMenuAppC {
public:
    AppTransferSubMenuC();
};
using TransferCommandC = StartAppCommandC<AppTransferSubMenuC>;

}  // namespace FWK
