#pragma once

#include "Framework/FWK_SubMenu.h"

namespace FWK {

/** A menu for developers; the battery status page opens it on a sequence of keys. */
class TestMenuC : public GUI::MenuDialogC {
public:
    TestMenuC();
    void OnSelectionDone() override;
};

class AppTestMenuC : public SubMenuAppC {
public:
    AppTestMenuC();
};

}  // namespace FWK
