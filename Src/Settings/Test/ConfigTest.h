#pragma once

#include "../../Framework/Test/InstrumentTest.h"

#include "Framework/FWK_CommandFactory.h"

#include "CCF_Configurator.h"
#include "CMN_Accessor.h"
#include "CPI_Results.h"

namespace FWK {

/** Opens pages of settings as the menus do. */
class ConfigTest : public InstrumentTest {
protected:
    using InstrumentTest::InstrumentTest;

    void start(unsigned long commandId)
    {
        EXPECT_TRUE(CommandFactoryContainerC::Instance()->ExecuteCommand(commandId));
        OBS::Settle();
    }

    /** Null when the page has no line with this label. */
    const GUI::ScreenT::LineT* line(const StringC& label)
    {
        m_oScreen = driver.Screen();
        const auto found = std::ranges::find(m_oScreen.lines, label, &GUI::ScreenT::LineT::label);
        return found == m_oScreen.lines.end() ? nullptr : &*found;
    }

    StringC value(const StringC& label)
    {
        const auto* const found = line(label);
        return found ? found->value : L"no line " + label;
    }

    /** Takes the entry from the list of the line with this label. */
    void choose(const StringC& label, const StringC& entry)
    {
        ASSERT_TRUE(line(label)) << label.ToNarrow();
        driver.Tap(line(label)->id);
        const auto marked = [this, &label] {
            const auto* const open = line(label);
            return open->choice < 0 ? StringC() : open->choices[static_cast<std::size_t>(open->choice)];
        };
        for (int tries = 0; tries < 50 && marked() != entry; ++tries)
            driver.Key(GUI::KEYCODE_DOWN);
        driver.Enter();
        EXPECT_EQ(value(label), entry);
    }

    void enter(const StringC& text)
    {
        driver.Type(text);
        driver.Enter();
    }

    static CCF::CommonConfiguratorC& configurator()
    {
        return *CMN::CommonSystemAccessorC::getCommonConfigurator();
    }

private:
    GUI::ScreenT m_oScreen;
};

}  // namespace FWK
