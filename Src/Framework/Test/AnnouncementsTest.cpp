/*
 * Checks when announced messages reach the screen, in what order, and which of them are dropped. A
 * test first calls read(), which lines up one handler for each box to come, and then announces;
 * the handlers gather the box texts and the test compares the whole row. A box without a waiting
 * handler fails the test through the fixture.
 */
#include "Framework/FWK_Announcements.h"

#include "InstrumentTest.h"

namespace FWK {

namespace {

class AnnouncementsTest : public InstrumentTest {
protected:
    static MsgDefC message(const wchar_t* text)
    {
        return {GUI::MessageDialogC::MT_ALERT, 1, StringC(text), GUI::MessageDialogC::MR_OK};
    }

    /** Reads the boxes that come, and answers each after what happens behind it. */
    void read(const std::vector<std::function<void()>>& behind)
    {
        for (const auto& happens : behind)
            driver.AtModal([this, happens] {
                texts += driver.Screen().box->text.ToNarrow() + " ";
                // Without an action the box is answered with F1. With one, no key is pressed: a
                // box that still stands goes to the next handler, which is why A is read twice in
                // the test of many news.
                happens ? happens() : driver.F(1);
            });
    }

    std::string texts;
};

TEST_F(AnnouncementsTest, OfAStateTheNewestStandsAndNewsComeInTheirOrder)
{
    read({[] {
              Announce(message(L"A"), ABOUT_NEWS);
              Announce(message(L"few"), ABOUT_SATELLITES);
              Announce(message(L"B"), ABOUT_NEWS);
              Announce(message(L"enough"), ABOUT_SATELLITES);
              Announce(message(L"empty"), ABOUT_BATTERY);
          },
          {},
          {},
          {},
          {}});
    Announce(message(L"low"), ABOUT_BATTERY);
    EXPECT_EQ(texts, "low empty A enough B ");
    EXPECT_FALSE(GUI::IsModalDialogActive());
}

TEST_F(AnnouncementsTest, OfManyNewsOfOneKindTheLatestFewCome)
{
    read({[] {
              Announce({GUI::MessageDialogC::MT_ALERT, 2, StringC(L"full"), GUI::MessageDialogC::MR_OK},
                       ABOUT_NEWS);
              // Five messages with 1 in the second field come while A is open; B and C fall away,
              // D, E and F stay. "full" has a 2 there and keeps its place.
              for (const wchar_t* text : {L"B", L"C", L"D", L"E", L"F"})
                  Announce(message(text), ABOUT_NEWS);
          },
          {},
          {},
          {},
          {},
          {}});
    Announce(message(L"A"), ABOUT_NEWS);
    EXPECT_EQ(texts, "A A full D E F ");
    EXPECT_FALSE(GUI::IsModalDialogActive());
}

TEST_F(AnnouncementsTest, MessageGoesWithItsCause)
{
    bool isAnswered = false;
    read({[] { Withdraw(ABOUT_CARD); }, {}});
    Announce(message(L"Format?"), ABOUT_CARD, [&](unsigned long) { isAnswered = true; });
    EXPECT_FALSE(isAnswered);
    Announce(message(L"Next"), ABOUT_CARD, [&](unsigned long) { isAnswered = true; });
    EXPECT_TRUE(isAnswered);
    EXPECT_EQ(texts, "Format? Next ");
}

TEST_F(AnnouncementsTest, HeldOnesComeAfterwards)
{
    read({{}});
    {
        const AnnouncementsHeldC held;
        Announce(message(L"A"), ABOUT_NEWS);
        OBS::Settle();
        EXPECT_EQ(texts, "");
    }
    OBS::Settle();
    EXPECT_EQ(texts, "A ");
}

TEST_F(AnnouncementsTest, MessageWaitsForTheHandsThatType)
{
    driver.Type(L"Tow");
    Announce(message(L"low"), ABOUT_BATTERY);
    driver.Wait(1000);
    driver.Type(L"er");
    read({{}});
    // The last key is 2 s old after this wait and 4 s old after the next, so the box comes
    // somewhere between.
    driver.Wait(2000);
    EXPECT_EQ(texts, "");
    driver.Wait(2000);
    EXPECT_EQ(texts, "low ") << "they rest";
    driver.Type(L"7");
    read({{}});
    Announce(message(L"empty"), ABOUT_BATTERY);
    driver.Enter();
    driver.Wait(1000);
    EXPECT_EQ(texts, "low empty ") << "the entry is done";
}

}  // namespace

}  // namespace FWK
