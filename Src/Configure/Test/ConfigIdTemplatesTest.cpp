/*
 * Follows id templates from the library through the settings page to the ids that new points get.
 * A choice passes two steps: F1 in the list puts it on the page, and F1 on the page stores it. The
 * tests check both the shown value and the first id of the category, which changes only with the
 * second step.
 */
#include "../../Settings/Test/ConfigTest.h"

#include "Configure/FWK_ConfigIdTemplates.h"
#include "Framework/FWK_CommandIds.h"

namespace FWK {

namespace {

/** First id that points of the survey get. */
StringC firstId(CPI::eIdTemplateCategory category)
{
    // Room for 16 characters and the closing zero.
    wchar_t id[17] = L"";
    CPI::IdTemplateGeneratorC(category).GetCurrentRunningId(id);
    return id;
}

TEST_F(ConfigTest, PointsAreCountedFromTheChosenTemplate)
{
    start(CMD_CONFIG_ID_TEMPLATES);
    driver.Enter();
    driver.F(2);
    type(L"Tree");
    driver.F(1);
    EXPECT_EQ(driver.Screen().pageMessage, L"The template must end with a digit.");
    // This id ends with a digit but belongs to another template, so a message refuses it.
    type(L"Auto0001");
    unsigned long message = 0;
    answer(1, &message);
    driver.F(1);
    EXPECT_EQ(message, 65UL);
    type(L"Tree01");
    driver.F(1);
    // The first F1 stored the template and marked it in the list; this one takes it over to the
    // page.
    driver.F(1);
    EXPECT_EQ(value(L"Survey points"), L"Tree01");
    EXPECT_EQ(firstId(CPI::ID_TEMPLATE_SURVEY_POINTS), L"Point0001");
    driver.F(1);
    EXPECT_EQ(firstId(CPI::ID_TEMPLATE_SURVEY_POINTS), L"Tree01");
}

TEST_F(ConfigTest, AutoPointsNeedATemplateOfTheirOwn)
{
    start(CMD_CONFIG_ID_TEMPLATES);
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Enter();
    // Moves from the auto points' own template to the one that survey points use. The list allows
    // this, but the page refuses to store it.
    driver.Key(GUI::KEYCODE_UP);
    driver.F(1);
    EXPECT_EQ(value(L"Auto points"), L"Point0001");
    unsigned long message = 0;
    answer(6, &message);
    driver.F(1);
    EXPECT_EQ(message, 450UL);
    EXPECT_EQ(firstId(CPI::ID_TEMPLATE_AUTO_POINTS), L"Auto0001");
}

TEST_F(ConfigTest, TemplateInUseStays)
{
    start(CMD_CONFIG_ID_TEMPLATES);
    driver.Enter();
    driver.F(4);
    EXPECT_EQ(driver.Screen().pageMessage, L"Point0001 is used by the configuration set Default.");
    // Shift F6 quits the list without a choice.
    driver.F(6, true);
    EXPECT_EQ(value(L"Survey points"), L"Point0001");
}

TEST_F(ConfigTest, TemplatesThatNobodyUsesAreDeletedOneByOneOrTogether)
{
    start(CMD_CONFIG_ID_TEMPLATES);
    driver.Enter();
    const auto count = [this] { return driver.Screen().list->rows.size(); };
    const std::size_t before = count();
    // The first round deletes the new template by F4, the second resets all by Shift F5. The
    // answer is prepared first because the question comes while the key is handled.
    for (const bool together : {false, true}) {
        driver.F(2);
        type(L"Tree01");
        driver.F(1);
        EXPECT_EQ(count(), before + 1);
        answer(4);
        driver.F(together ? 5 : 4, together);
        EXPECT_EQ(count(), before);
    }
}

TEST_F(ConfigTest, ChoiceWhoseTemplateIsGoneIsMadeAnew)
{
    IdTemplateModelC used;
    used.LoadConfigData();
    // Deletes directly in the collection, since the library would refuse a template in use.
    ASSERT_TRUE(configurator().getIdGeneratorCollection()->Delete(used.GetHandle(CPI::ID_TEMPLATE_LINES)));
    start(CMD_CONFIG_ID_TEMPLATES);
    for (int line = 0; line < CPI::ID_TEMPLATE_LINES; ++line)
        driver.Key(GUI::KEYCODE_DOWN);
    EXPECT_EQ(value(L"Lines"), L"");
    // The page stays open as long as a category has no valid choice.
    driver.F(1);
    EXPECT_EQ(driver.Screen().title, L"Point id templates");
    driver.Enter();
    driver.F(1);
    EXPECT_EQ(value(L"Lines"), L"No template");
    driver.F(1);
    EXPECT_EQ(GUI::AppMgntC::GetActiveApp(), nullptr);
}

}  // namespace

}  // namespace FWK
