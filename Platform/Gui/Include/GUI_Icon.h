#pragma once

#include "GUI_BaseCtrl.h"
#include "UTL_Command.h"

namespace GUI {

/** A picture that runs a command when it is chosen with ENTER or a tap. */
class IconC : public BaseCtrlC {
public:
    /** RSC::BitmapManagerC::BitmapIndex. */
    IconC(short x, short y, int bitmap);

    /** The icon owns the command; null clears it. */
    void SetCommand(std::unique_ptr<UTL::CommandI> command);
    UTL::CommandI* GetCommand() const { return m_upCommand.get(); }
    /** False for an unknown picture; the old one stays. */
    bool ChangeBitmap(int bitmap);
    bool IsSelected() const { return HasFocus(); }

    void writeTo(ScreenT& screen) override;
    bool handleKey(wchar_t key) override;
    void handleTap(PointT point) override;

private:
    void run();

    int m_iBitmap = 490;
    std::unique_ptr<UTL::CommandI> m_upCommand;
};

}  // namespace GUI
