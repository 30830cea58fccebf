/*
 * Checks how codes and their attribute values reach the points, lines and free codes of a job,
 * both directly through CodesStoreC and through the pages on which a user enters them. The fixture
 * fills a job with one point and three codes, and the tests then change descriptors, store, and
 * compare the database with a short text made by stored(). Where a store or a mismatch check opens
 * a dialog, the test hands the key presses to driver.AtModal or a reply to answer beforehand,
 * because the call does not return until the dialog is closed. Most of the later tests go through
 * a SurveyModelC, whose entered code tells values that somebody typed from values that the page
 * merely shows.
 */
#include "Coding/FWK_CodesStore.h"

#include "../../Jobs/Test/JobTest.h"

#include "Coding/FWK_CodePickers.h"
#include "Coding/FWK_CodeToStore.h"
#include "Coding/FWK_CodesController.h"
#include "Coding/FWK_CodesControllerConfig.h"
#include "Coding/FWK_EnterAttributes.h"
#include "Framework/FWK_ControllerIds.h"
#include "Framework/FWK_FactoryContainer.h"
#include "Jobs/FWK_CodeConfigSet.h"
#include "PointEntry/FWK_CodeValues.h"
#include "Settings/FWK_ConfigCoding.h"

#include "GUI_StandardDialog.h"

using namespace FWK;

namespace {

using AttributeC = ODM::DbCodeAttributeDescriptorC;
using CodeC = ODM::DbCodeDescriptorC;
using ODM::DbVariantC;
using SDI::PositionC;

/** A job with a point P1 and codes that have a height and a kind. */
class CodesStoreTest : public JobTest {
protected:
    CodesStoreTest()
    {
        // Runs anew for each test, as googletest makes a fresh fixture object every time. Changes
        // to descriptors made by one test therefore need no undoing, but within a test they last
        // until its end.
        write([this] {
            point = addPoint(L"P1", PositionC::CLASS_MEASURED);
            for (const auto& [id, kind] :
                 {std::pair(L"OAK", CodeC::IUK_PointCode), std::pair(L"ELM", CodeC::IUK_PointCode),
                  std::pair(L"NOTE", CodeC::IUK_FreeCode)}) {
                codes[id] = addCode(id, kind);
                // The order matters: Height becomes index 0 and Kind index 1, and the tests reach
                // them through AttributesOf(...)[0] and [1], and pass values in this order.
                addAttribute(codes[id], L"Height", DbVariantC::VT_Long);
                addAttribute(codes[id], L"Kind", DbVariantC::VT_WString)->SetDefault(L"old");
            }
            codes[L"OAK"]->SetDescription(L"A tree");
        });
    }

    AttributeC* addAttribute(const ODM::DbCodeDescriptorRefC& code, const StringC& name,
                             DbVariantC::ValueTypeT type)
    {
        auto* attribute = AttributeC::CreateCodeAttributeDescriptor(&job);
        attribute->SetCodeDescriptor(code);
        attribute->SetAttrDescrName(name);
        attribute->SetValueType(type);
        // Just text attributes are marked as having a default. So a plain store of OAK leaves the
        // height empty and fills in the kind, which stored() shows as "OAK//old 2".
        if (type == DbVariantC::VT_WString)
            attribute->ModifyCodeAttrDescrStatus(AttributeC::CAS_Default, 0);
        return attribute;
    }

    void makeMandatory(const StringC& code)
    {
        // Index 0 is the height, which has no default, so a store that brings no height has to ask
        // for it. No helper takes the status back: it holds for the rest of the test.
        write(
            [&] { AttributesOf(*codes[code])[0]->ModifyCodeAttrDescrStatus(AttributeC::CAS_Mandatory, 0); });
    }

    /** Codes with their values, as the job has them, and how many values it has altogether. */
    StringC stored()
    {
        // The text is each code with a slash before each value, codes separated by a blank, then
        // the number of attribute instances. A point with OAK, height 12 and kind old gives
        // "OAK/12/old 2"; a job without stored codes gives " 0", with the blank in front.
        StringC text;
        const ODM::DbCodeInstanceExtentC instances(&job);
        ODM::DbCodeInstanceIteratorC code;
        for (instances.SetupIterator(code); code.Not_done(); code.Advance()) {
            text += (text.IsEmpty() ? L"" : L" ") + code.GetElement()->GetDescriptor()->GetCodeId();
            for (const DbVariantC& value : StoredValues(*code.GetElement()))
                text += L"/" + AttributeText(value);
        }
        // The count tells an empty value from one that does not exist. "OAK// 2" has two instances
        // without content, "OAK// 0" has none at all, and "OAK/5/ 1" lacks the instance for the
        // kind.
        return text + StringC().Format(L" %lu", ODM::DbCodeAttributeInstanceExtentC(&job).Cardinality());
    }

    bool storeOnPoint(const StringC& code)
    {
        // A new store for each call, without a survey model, so that nothing prepared by an
        // earlier call can slip into this one. The result is false when the user leaves the dialog
        // for missing values.
        CodesStoreC store(&job, nullptr, false);
        store.AttachToPoint(point);
        return store.Store(codes[code].Ptr(), nullptr, false, false, true);
    }

    ODM::DbTechnicalPointRefC point;
    std::map<StringC, ODM::DbCodeDescriptorRefC> codes;
};

}  // namespace

TEST_F(CodesStoreTest, APointHasOneCodeWithAllItsValues)
{
    EXPECT_TRUE(storeOnPoint(L"OAK"));
    EXPECT_EQ(stored(), L"OAK//old 2");
    // The second code replaces the first along with its values. If OAK's values stayed behind, the
    // count would be 4 instead of 2.
    EXPECT_TRUE(storeOnPoint(L"ELM"));
    EXPECT_EQ(stored(), L"ELM//old 2");
    CodeConfigSetC last;
    last.LoadTempConfig();
    EXPECT_EQ(last.GetLastStoredPointCode(), L"ELM");

    // A point code needs a point to belong to. Without AttachToPoint the store has to report
    // failure and leave the job as it was.
    CodesStoreC withoutPoint(&job, nullptr, false);
    EXPECT_FALSE(withoutPoint.Store(codes[L"OAK"].Ptr(), nullptr, false, false, true));
    EXPECT_EQ(stored(), L"ELM//old 2");
}

TEST_F(CodesStoreTest, AFixedValueCountsAsItIsNowWhateverWasUsedLast)
{
    ConfigCodingModelC settings;
    // With this setting the value stored last would be a candidate for the next store. The second
    // round is the real test: "young" was used last by then, but the fixed value has become
    // "dead", and that must be stored.
    settings.SetAttributesSetting(CAT_LastUsed);
    EXPECT_TRUE(settings.SaveData());
    for (const wchar_t* value : {L"young", L"dead"}) {
        write([&] {
            AttributeC& kind = *AttributesOf(*codes[L"OAK"])[1];
            kind.SetDefault(value);
            kind.ModifyCodeAttrDescrStatus(AttributeC::CAS_Fixed, AttributeC::CAS_Default);
        });
        EXPECT_TRUE(storeOnPoint(L"OAK"));
        EXPECT_EQ(stored(), StringC(L"OAK//") + value + L" 2");
    }
}

TEST_F(CodesStoreTest, TheCodeOfAnotherJobIsTakenOverWhenBothMeanTheSame)
{
    EXPECT_TRUE(storeOnPoint(L"OAK"));
    createJob("Plan");
    ODM::DbDatabaseC plan;
    plan.UseConnection(&connection);
    plan.Open("Plan", ODM::DbDatabaseC::AS_Write);
    // The other job receives its copy while the description is still "A tree". The loop below
    // changes the description in the first job alone, so the two differ in the second round.
    write([&] { ODM::DbJobC::ImportCodeDescriptor(*codes[L"OAK"], &plan); });
    const UTL::RefPtrC<SurveyModelC> survey(new SurveyModelC);
    survey->GetEnteredCode().SetDatabase(&plan);
    survey->SetPointId(L"P1");
    // The same name is not enough. With "A tree" on both sides OAK is taken over; with "A wine"
    // here and "A tree" in the plan the entered code must stay empty.
    for (const auto& [description, taken] : {std::pair(L"A tree", L"OAK"), {L"A wine", L""}}) {
        write([&] { codes[L"OAK"]->SetDescription(description); });
        survey->RefreshCode(&job);
        EXPECT_EQ(survey->GetEnteredCode().GetText(), taken);
    }
}

TEST_F(CodesStoreTest, MissingMandatoryValuesAreAskedFor)
{
    EXPECT_TRUE(storeOnPoint(L"ELM"));
    makeMandatory(L"OAK");
    // The handler has to be registered before the store, which runs the dialog to its end. F1 does
    // not get past the missing height, so the page is still there for the key that leaves it, and
    // ELM stays on the point.
    driver.AtModal([this] {
        driver.F(1);
        driver.F(6, true);
    });
    EXPECT_FALSE(storeOnPoint(L"OAK"));
    EXPECT_EQ(stored(), L"ELM//old 2");

    // An exception out of the dialog must pass through the store and still reset its mark of being
    // active. The successful store below shows that work can go on afterwards.
    driver.AtModal([] { throw std::runtime_error("worn card"); });
    EXPECT_THROW(storeOnPoint(L"OAK"), std::runtime_error);
    EXPECT_FALSE(CodesStoreC::IsStoreCodeActive()) << "no point could be stored any more";

    driver.AtModal([this] {
        // At once: it comes at every tree, and the girth is known by then.
        type(L"12");
        driver.F(1);
    });
    EXPECT_TRUE(storeOnPoint(L"OAK"));
    EXPECT_EQ(stored(), L"OAK/12/old 2");
}

TEST_F(CodesStoreTest, AttributesWithAListOfValuesOfferTheseAndTheOneUsedLast)
{
    makeMandatory(L"OAK");
    AttributeC& height = *AttributesOf(*codes[L"OAK"])[0];
    write([&] {
        // The list holds 5 and 10, and the keys below pick the second of them. Had the first been
        // chosen, the text would read "OAK/5/old 2".
        height.AddChoiceListItem({DbVariantC::VT_Long, 5L});
        height.AddChoiceListItem({DbVariantC::VT_Long, 10L});
        height.ModifyCodeAttrDescrStatus(AttributeC::CAS_ChoiceList, 0);
    });
    // Enter opens the list, two steps down reach 10, the second Enter takes it and F1 confirms the
    // page. It serves as a dialog handler and, further down, is also called directly on an open
    // page.
    const auto chooseTen = [this] {
        driver.Enter();
        driver.Key(GUI::KEYCODE_DOWN);
        driver.Key(GUI::KEYCODE_DOWN);
        driver.Enter();
        driver.F(1);
    };
    driver.AtModal(chooseTen);
    EXPECT_TRUE(storeOnPoint(L"OAK"));
    EXPECT_EQ(stored(), L"OAK/10/old 2");
    // Puts another code on the point, so that the height 10 in the next store of OAK cannot be a
    // remainder of the present code.
    EXPECT_TRUE(storeOnPoint(L"ELM"));
    driver.AtModal([this] {
        driver.Key(GUI::KEYCODE_DOWN);
        type(L"young");
        // F4 brings back the values used last, which are 10 and "old". The height is still empty
        // and gets 10, while "young" was typed just before and must not be overwritten by "old".
        driver.F(4);
        driver.F(1);
    });
    EXPECT_TRUE(storeOnPoint(L"OAK"));
    EXPECT_EQ(stored(), L"OAK/10/young 2") << "what was entered stays";

    open(new CodesControllerC(&job));
    driver.F(3);
    // Here the same keys act on the attributes of the code itself instead of a value for a point.
    // What is chosen from the list becomes the default of the height.
    chooseTen();
    EXPECT_EQ(AttributeText(height.GetDefault()), L"10");
}

TEST_F(CodesStoreTest, MandatoryValuesOutsideTheRangeAreNotTaken)
{
    makeMandatory(L"OAK");
    write([this] {
        AttributeC& height = *AttributesOf(*codes[L"OAK"])[0];
        height.SetRangeFrom({DbVariantC::VT_Long, 1L});
        height.SetRangeTo({DbVariantC::VT_Long, 40L});
        height.ModifyCodeAttrDescrStatus(AttributeC::CAS_Range, 0);
    });
    driver.AtModal([this] {
        // One step beyond the upper limit: F1 shows the message and leaves the page open, so that
        // the entry can be corrected in the same dialog. 40 itself belongs to the range and is
        // stored.
        driver.Type(L"41");
        driver.F(1);
        EXPECT_EQ(driver.Screen().pageMessage, L"Height must be from 1 to 40.");
        driver.Type(L"40");
        driver.F(1);
    });
    EXPECT_TRUE(storeOnPoint(L"OAK"));
    EXPECT_EQ(stored(), L"OAK/40/old 2");
}

TEST_F(CodesStoreTest, UserChoosesBetweenTheNewCodeAndThatOfThePoint)
{
    EXPECT_TRUE(storeOnPoint(L"ELM"));
    const UTL::RefPtrC<SurveyModelC> survey(new SurveyModelC);
    survey->SetPointId(L"P1", false);
    survey->SetCodeDescriptorRef(codes[L"OAK"]);
    // The point has ELM, the survey brings OAK, so every check for P1 finds two different codes
    // and has to put the question to the user.
    CodesStoreC store(&job, survey.get());
    store.AttachToPoint(point);
    answer(1);
    EXPECT_TRUE(store.CheckForMismatch());
    driver.AtModal([this] {
        driver.Type(L"P9");
        // To the code of P9.
        for (int i = 0; i < 3; ++i) {
            driver.Wait(500);
            driver.Key(GUI::KEYCODE_DOWN);
        }
        EXPECT_TRUE(std::ranges::any_of(driver.Screen().lines,
                                        [](const auto& line) { return line.focus && line.value == L"OAK"; }));
        // Pressed twice on purpose: the second F1 must be refused with the same message as the
        // first, so that mere repetition does not answer a question whose typed text was not
        // taken.
        for (int press = 0; press < 2; ++press) {
            driver.F(1);
            EXPECT_EQ(driver.Screen().pageMessage,
                      L"What was typed did not count. Press an arrow, then answer.");
        }
        // Leaves the question without an answer. The check then returns false, which tells the
        // caller not to go on with the store.
        driver.F(6, true);
    });
    EXPECT_FALSE(store.CheckForMismatch());
    driver.AtModal([this] {
        driver.Type(L"P9");
        driver.Wait(1000);
        driver.Key(GUI::KEYCODE_DOWN);
        driver.F(1);
    });
    EXPECT_TRUE(store.CheckForMismatch()) << "who chooses has seen the question";
    // No handler is set for this check: the new point number has no stored code that could
    // contradict OAK. noCode stays false because the survey does have a code.
    survey->SetPointId(L"P2", false);
    bool noCode = false;
    EXPECT_TRUE(store.CheckForMismatch(&noCode));
    EXPECT_FALSE(noCode);
}

TEST_F(CodesStoreTest, WhoMayReplaceTheCodeOfAPointIsToldThatItsValuesGo)
{
    const UTL::RefPtrC<SurveyModelC> survey(new SurveyModelC);
    survey->SetPointId(L"P1", false);
    survey->SetCodeDescriptorRef(codes[L"OAK"]);
    CodesStoreC store(&job, survey.get());
    store.AttachToPoint(point);
    for (const auto& [kind, told] : {std::pair(DbVariantC(), L"The point has another code: choose one."),
                                     std::pair(DbVariantC(DbVariantC::VT_WString, StringC(L"young")),
                                               L"Choose one: the new code deletes the present values.")}) {
        // Puts the code ELM back on the point for each round, first with two empty values and then
        // with the kind "young". The warning about deleted values is due just in the second round,
        // as there is nothing to lose in the first.
        write([&] { StoreCode({codes[L"ELM"], {{}, kind}, CodeToStoreT::CF_Replace}, point, 1); });
        driver.AtModal([&] {
            EXPECT_EQ(driver.Screen().pageMessage, told);
            driver.F(1);
        });
        EXPECT_TRUE(store.CheckForMismatch());
    }
}

TEST_F(CodesStoreTest, APointVisitedAgainGetsWhatWasEnteredAndKeepsItsOtherValues)
{
    const DbVariantC none;
    const auto kind = [](const wchar_t* text) { return DbVariantC(DbVariantC::VT_WString, StringC(text)); };
    const auto height = [](long metres) { return DbVariantC(DbVariantC::VT_Long, metres); };
    write([&] {
        StoreCode({codes[L"OAK"], {height(5), kind(L"young")}, CodeToStoreT::CF_Replace}, point, 1);
    });
    const UTL::RefPtrC<SurveyModelC> survey(new SurveyModelC);
    survey->SetPointId(L"P1", false);
    EnteredCodeC& entered = survey->GetEnteredCode();
    entered.SetDatabase(&job);
    CodesStoreC store(&job, survey.get());
    store.AttachToPoint(point);
    // height is typed by the user, shown is the kind that stands on the page without having been
    // entered, changes is how often F5 is pressed, and chosen is the title expected after that.
    struct CaseT {
        long height;
        DbVariantC shown;
        const wchar_t* chosen;
        int changes;
        // Each case starts from what the one before has stored, so the order of the rows matters.
        // The fourth row types 8 when 8 is stored already: nothing is new, and the dialog opens
        // with "Present values" selected.
        const wchar_t* stored;
    };
    // PAGE leads to the kind that the page shows, which nobody has entered.
    for (const CaseT& one : {CaseT{7, none, L"New values", 0, L"OAK/7/young 2"},
                             {8, kind(L"old"), L"New values", 0, L"OAK/8/young 2"},
                             {9, kind(L"old"), L"Present values", 1, L"OAK/8/young 2"},
                             {8, kind(L"old"), L"Present values", 0, L"OAK/8/young 2"},
                             {9, kind(L"old"), L"New values", 3, L"OAK/9/young 2"},
                             {10, kind(L"old"), L"Values of the page", 2, L"OAK/10/old 2"}}) {
        // Select puts down values that are merely shown; SetValue then marks the height as
        // entered. That is why "New values" writes 8 but leaves "young" on the point although the
        // page shows "old".
        entered.Select(codes[L"OAK"], {none, one.shown});
        entered.SetValue(height(one.height), 0);
        driver.AtModal([&] {
            // F5 goes round three choices: new values, present values, values of the page. Three
            // presses return to the first, as the fifth row shows, and two reach the page's
            // values, which write 10 and also "old".
            for (int i = 0; i < one.changes; ++i)
                driver.F(5);
            EXPECT_EQ(driver.Screen().title, one.chosen);
            driver.F(1);
        });
        EXPECT_TRUE(store.CheckForMismatch() && store.Store(nullptr, nullptr, false, false, false));
        EXPECT_EQ(stored(), one.stored);
    }

    // DFLT empties the height: the tree keeps it. The kind is required by now, and the page has it.
    write([&] {
        AttributesOf(*codes[L"OAK"])[1]->ModifyCodeAttrDescrStatus(AttributeC::CAS_Mandatory, 0);
        // The last case has left "old" on the point. It is emptied first, since otherwise the
        // expected "old" could be the former value and would not prove that the page supplied it.
        ValuesOf(*CodeOf(point))[1]->SetAttributeValue(none);
    });
    // The last argument holds the indexes of the values that count as entered. Here it is the
    // height with an empty value, which must not wipe out the stored 10.
    entered.Select(codes[L"OAK"], {none, kind(L"old")}, {0});
    answer(1);
    EXPECT_TRUE(store.CheckForMismatch() && store.Store(nullptr, nullptr, false, false, false));
    EXPECT_EQ(stored(), L"OAK/10/old 2");
}

TEST_F(CodesStoreTest, WhoOnlyAddsValuesToThoseOfAPointIsNotAsked)
{
    const DbVariantC none, young(DbVariantC::VT_WString, StringC(L"young")), five(DbVariantC::VT_Long, 5L);
    const DbVariantC usual(DbVariantC::VT_WString, StringC(L"old"));
    const UTL::RefPtrC<SurveyModelC> survey(new SurveyModelC);
    survey->SetPointId(L"P1", false);
    EnteredCodeC& entered = survey->GetEnteredCode();
    entered.SetDatabase(&job);
    CodesStoreC store(&job, survey.get());
    store.AttachToPoint(point);
    struct CaseT {
        // present goes to the point before the check and page is what the survey shows. A present
        // list shorter than two means that the remaining values do not exist, which differs from
        // being empty.
        EnteredCodeC::ValuesT present, page;
        std::set<size_t> entered;
        bool isAsked;
        const wchar_t* stored;
        // Used by the last row alone and has to stay there: makeMandatory is not undone, so any
        // row after it would run with a required height as well.
        bool isRequired = false;
    };
    // Without present values the point came with a list of the office. It gets the usual kind that the page
    // shows; a tree where somebody has emptied the kind does not, nor does one that was measured before its
    // code had a kind. The last ones: a value that nobody has entered for this point, one that was emptied,
    // and a required one that the page still has from the tree before.
    for (const CaseT& one : {CaseT{{none, none}, {five, young}, {0, 1}, false, L"OAK/5/young 2"},
                             {{five, none}, {none, young}, {1}, false, L"OAK/5/young 2"},
                             {{}, {none, usual}, {}, false, L"OAK//old 2"},
                             {{}, {five, usual}, {0}, false, L"OAK/5/old 2"},
                             {{}, {five, usual}, {}, true, L"OAK//old 2"},
                             {{}, {five, young}, {}, true, L"OAK// 0"},
                             {{}, {none, none}, {1}, false, L"OAK// 2"},
                             {{none, none}, {none, usual}, {}, true, L"OAK// 2"},
                             {{five}, {none, usual}, {}, true, L"OAK/5/ 1"},
                             {{five, young}, {none, usual}, {}, true, L"OAK/5/young 2"},
                             {{five, young}, {none, none}, {}, false, L"OAK/5/young 2"},
                             {{none, none}, {five, young}, {0}, true, L"OAK/5/ 2"},
                             {{five, young}, {none, young}, {0}, true, L"OAK/5/young 2"},
                             {{none, none}, {five, young}, {1}, true, L"OAK/5/young 2", true}}) {
        if (one.isRequired)
            makeMandatory(L"OAK");
        write([&] {
            StoreCode({codes[L"OAK"], one.present, CodeToStoreT::CF_Replace}, point, 1);
            auto values = ValuesOf(*CodeOf(point));
            // StoreCode may create more values than were given, so the surplus is deleted. With
            // present = {five} the kind goes and one instance is left; with an empty list both go.
            for (size_t i = one.present.size(); i < values.size(); ++i)
                values[i].DeleteObject();
            // An edit time of 0 makes the code look as if nobody had edited it on site, as with a
            // list prepared in the office. This is what lets the usual kind "old" be added without
            // a question.
            if (one.present.empty())
                CodeOf(point)->SetLastEditTime(0);
        });
        entered.Select(codes[L"OAK"], one.page, one.entered);
        bool isAsked = false;
        if (one.isAsked) {
            driver.AtModal([&] {
                isAsked = true;
                // Find gives 0 when the text begins with the words. The message about missing
                // values is expected exactly when the point ends up without any: for "OAK// 0" and
                // "OAK// 2", but not for "OAK//old 2", although that point had no values before
                // either.
                EXPECT_EQ(driver.Screen().pageMessage.Find(L"The point has no values") == 0,
                          StringC(one.stored).Find(L"OAK// ") == 0);
                driver.F(1);
            });
        }
        EXPECT_TRUE(store.CheckForMismatch() && store.Store(nullptr, nullptr, false, false, false));
        // Catches both errors: a question that was expected but did not come leaves isAsked false,
        // and the rows without a handler expect none.
        EXPECT_EQ(isAsked, one.isAsked);
        EXPECT_EQ(stored(), one.stored);
    }
}

TEST_F(CodesStoreTest, TheCodeOfAPointIsTheOneEnteredLastAlsoWhenAnotherWasCheckedBefore)
{
    const UTL::RefPtrC<SurveyModelC> survey(new SurveyModelC);
    EnteredCodeC& entered = survey->GetEnteredCode();
    entered.SetDatabase(&job);
    CodesStoreC store(&job, survey.get());
    store.AttachToPoint(point);
    bool noCode = false;
    // Nothing is selected yet. The check still succeeds, and the missing code is reported through
    // noCode alone.
    EXPECT_TRUE(store.CheckForMismatch(&noCode));
    EXPECT_TRUE(noCode);

    entered.Select(codes[L"OAK"]);
    entered.SetValue({DbVariantC::VT_Long, 7L}, 0);
    EXPECT_TRUE(store.DefineOpenAttributesForStore());
    // After an error the program begins again.
    store.NotifyLoadData();
    EXPECT_TRUE(store.DefineOpenAttributesForStore());
    EXPECT_TRUE(store.Store(nullptr, nullptr, false, false, true));
    EXPECT_EQ(stored(), L"OAK/7/old 2");
    EXPECT_EQ(AttributeText(entered.GetValues()[0]), L"") << "the defaults are proposed again";
    // After a store the entered values go back to the defaults, so the height is empty. This call
    // is what brings the values used last, here 7, back to the entry.
    store.NotifyLastUsed();
    EXPECT_EQ(AttributeText(entered.GetValues()[0]), L"7");

    EXPECT_TRUE(store.DefineOpenAttributesForStore());
    ODM::DbCodeDescriptorRefC sameName;
    // Has the same name as the prepared point code but is another descriptor of another kind. It
    // is kept out of the codes map, where it would take the place of the first OAK. If the store
    // compared names, it would write the prepared point code and no free code would exist.
    write([&] { sameName = addCode(L"OAK", CodeC::IUK_FreeCode); });
    entered.Select(sameName);
    EXPECT_TRUE(store.Store(nullptr, nullptr, false, false, true));
    EXPECT_TRUE(store.GetFreeCodeRef().IsInDB());
}

TEST_F(CodesStoreTest, AMandatoryValueEmptiedAfterAFailedMeasurementIsAskedForAgain)
{
    makeMandatory(L"OAK");
    const UTL::RefPtrC<SurveyModelC> survey(new SurveyModelC);
    EnteredCodeC& entered = survey->GetEnteredCode();
    entered.SetDatabase(&job);
    entered.Select(codes[L"OAK"]);
    entered.SetValue({DbVariantC::VT_Long, 7L}, 0);
    CodesStoreC store(&job, survey.get());
    store.AttachToPoint(point);
    // No dialog is expected here, as the required height is known. Emptying it afterwards makes
    // this preparation out of date, so the store must look at the values again and not rely on the
    // earlier check.
    EXPECT_TRUE(store.DefineOpenAttributesForStore());
    entered.SetValue({}, 0);
    driver.AtModal([this] { driver.F(6, true); });
    EXPECT_FALSE(store.Store(nullptr, nullptr, false, false, true));
    EXPECT_EQ(stored(), L" 0");
    driver.AtModal([this] {
        type(L"8");
        driver.F(1);
    });
    EXPECT_TRUE(store.Store(nullptr, nullptr, false, false, true));
    EXPECT_EQ(stored(), L"OAK/8/old 2");
}

TEST_F(CodesStoreTest, ValuesPreparedWithTheirNewAttributeServeEveryPoint)
{
    const UTL::RefPtrC<CodeModelC> added(new CodeModelC);
    // The model carries an attribute that the code does not have yet. Storing adds it behind
    // Height and Kind, which explains the third value in "OAK//old/12 3".
    added->GetAttributes().push_back({L"Girth", L"12", CodeAttributeT::AS_New, {}});
    ODM::DbCodeDescriptorC* const oak = codes[L"OAK"].Ptr();
    CodesStoreC store(&job, nullptr, false);
    // With true as the third argument the values are prepared and nothing is written, so this
    // works before any point is attached.
    EXPECT_TRUE(store.Store(oak, added.get(), true, false, false));
    EXPECT_EQ(stored(), L" 0");
    store.AttachToPoint(point);
    EXPECT_TRUE(store.Store(oak, added.get(), false, true, true));
    EXPECT_EQ(stored(), L"OAK//old/12 3");

    // The values are collected once and the loop then stores without a model. Deleting and storing
    // twice must give the same text both times: a fourth value would mean that Girth had been
    // added again.
    store.FillVector(oak, added.get());
    for (int i = 0; i < 2; ++i) {
        EXPECT_TRUE(store.DeleteCodeInstanceOnTechPoint());
        EXPECT_EQ(stored(), L" 0");
        EXPECT_TRUE(store.Store(oak, nullptr, false, false, true));
        EXPECT_EQ(stored(), L"OAK//old/12 3");
    }
}

TEST_F(CodesStoreTest, APointMeasuredAgainWithoutACodeKeepsTheOneThatItHas)
{
    EXPECT_TRUE(storeOnPoint(L"ELM"));
    const UTL::RefPtrC<SurveyModelC> survey(new SurveyModelC);
    survey->GetEnteredCode().SetDatabase(&job);
    survey->SetPointId(L"P1", false);
    CodesStoreC store(&job, survey.get());
    // The checks run before the point is attached, with no code entered. Both have to succeed
    // without a question, although P1 has a code in the job.
    EXPECT_TRUE(store.CheckForMismatch());
    EXPECT_TRUE(store.DefineOpenAttributesForStore());
    store.AttachToPoint(point);
    EXPECT_TRUE(store.Store(nullptr, nullptr, false, true, true));
    EXPECT_EQ(stored(), L"ELM//old 2");
}

TEST_F(CodesStoreTest, ACodeTakenFromALineLeavesThePointBeforeItsOwn)
{
    ODM::DbFeatureRefC line;
    write([&] {
        codes[L"WALL"] = addCode(L"WALL", CodeC::IUK_LineCode);
        line = ODM::DbFeatureC::CreateFeature(&job);
        line->SetGeometry(GMP::RefCountPtrC<GMP::GeometryC>(new GMP::Polyline2DC));
    });
    const UTL::RefPtrC<SurveyModelC> survey(new SurveyModelC);
    survey->GetEnteredCode().SetDatabase(&job);
    CodesStoreC store(&job, survey.get());
    store.AttachToPoint(point);
    EXPECT_TRUE(store.Store(codes[L"OAK"].Ptr(), nullptr, false, false, true));
    // From here on the store works on the line and no longer on the point. WALL has no attributes,
    // so the number of values stays 2.
    store.AttachToFeature(line, true);
    EXPECT_TRUE(store.Store(codes[L"WALL"].Ptr(), nullptr, false, false, true));
    EXPECT_EQ(stored(), L"OAK//old WALL 2");
    // Nothing is given or entered, which for the attached line means that its code is removed. The
    // code of the point attached earlier must survive, as a store may touch just what is attached
    // now.
    EXPECT_TRUE(store.Store(nullptr, nullptr, false, true, true));
    EXPECT_EQ(stored(), L"OAK//old 2");
}

TEST_F(CodesStoreTest, AJobOffersNoWayToTheNamesThatItsAttributesHave)
{
    open(new CodesControllerC(&job));
    driver.Type(L"OAK");
    driver.F(3);
    // Two places in the last row, so that both its left and its right part are tapped; the 5 added
    // to the top edge puts the tap inside the row. In neither place may F3 offer anything.
    for (const short x : {50, 200}) {
        driver.Tap(x, driver.Screen().lines.back().rect.y + 5);
        EXPECT_TRUE(driver.Screen().lines.back().focus);
        EXPECT_EQ(driver.Screen().keys[KEY_F3].text, L"");
    }
    driver.F(2);
    EXPECT_EQ(driver.Screen().keys[KEY_F3].text, L"VALUES");
}

TEST_F(CodesStoreTest, FreeCodesStandWhereTheyBelongInTime)
{
    const ODM::DbCodeDescriptorRefC note = codes[L"NOTE"];
    CodesStoreC store(&job, nullptr, false);
    store.SetDateTimeForStore(40000.5);
    EXPECT_TRUE(store.Store(note.Ptr(), nullptr, false, false, true));
    const ODM::DbFreeCodeRefC first = store.GetFreeCodeRef();
    EXPECT_EQ(first->GetTimeStamp(), 40000.5);
    EXPECT_TRUE(store.Store(note.Ptr(), nullptr, false, false, true));
    // The time that was set serves one store. The second free code takes a later one, otherwise
    // both would stand at 40000.5 and their order would be lost.
    EXPECT_GT(store.GetFreeCodeRef()->GetTimeStamp(), 40001);

    // Attached to an existing entry, the store edits it instead of adding one: its time stays the
    // same, and the job still has two notes with two values each.
    store.AttachToFreeCode(first);
    EXPECT_TRUE(store.Store(note.Ptr(), nullptr, false, false, true));
    EXPECT_EQ(first->GetTimeStamp(), 40000.5);
    EXPECT_EQ(stored(), L"NOTE//old NOTE//old 4");

    EXPECT_TRUE(store.StoreQuickCode(note, 40002));
    // A quick code belongs just before the given time, so that it sorts ahead of what happens at
    // 40002. The two limits allow a distance of less than 0.001.
    EXPECT_LT(store.GetFreeCodeRef()->GetTimeStamp(), 40002);
    EXPECT_GT(store.GetFreeCodeRef()->GetTimeStamp(), 40001.999);
}

TEST_F(CodesStoreTest, CodeAndValuesAreEnteredOnThePageOfAPoint)
{
    EXPECT_TRUE(storeOnPoint(L"ELM"));
    // The job has a single code at this point, so the first one of the extent is that of P1. The
    // page gets it as the present code to edit.
    const ODM::DbCodeInstanceRefC present = [this] {
        ODM::DbCodeInstanceIteratorC code;
        ODM::DbCodeInstanceExtentC(&job).SetupIterator(code);
        return code.GetElement();
    }();
    auto* page = open(new EnterAttributsControllerC(nullptr, &job, DLG_EditedPointCode, &present));
    EXPECT_EQ(driver.Screen().lines[0].value, L"ELM");
    // Showing the present code must not count as a change; otherwise a page that was merely looked
    // at would ask to be stored.
    EXPECT_FALSE(page->ChangedByUser());

    chooseHere(L"OAK");
    EXPECT_EQ(driver.Screen().lines[0].value, L"OAK");
    EXPECT_EQ(driver.Screen().lines[1].value, L"A tree");
    driver.Key(GUI::KEYCODE_DOWN);
    type(L"7");
    EXPECT_TRUE(page->ChangedByUser());
    // Checks the entry and takes care of new attributes, but the point keeps ELM. It is Store
    // below that writes the code and its values to the point.
    EXPECT_TRUE(page->CheckAndStoreNewAttributes());
    EXPECT_EQ(stored(), L"ELM//old 2");
    EXPECT_TRUE(page->Store(point));
    EXPECT_EQ(stored(), L"OAK/7/old 2");
}

TEST_F(CodesStoreTest, WhoeverCorrectsTheCodeOfAPointKeepsItsValues)
{
    write([this] {
        // YEW has a height of at most 10 and no kind, so a stored 17 does not fit it. ELM has the
        // same attributes as OAK, but with another default for the kind.
        codes[L"YEW"] = addCode(L"YEW", CodeC::IUK_PointCode);
        AttributeC* const height = addAttribute(codes[L"YEW"], L"Height", DbVariantC::VT_Long);
        height->SetRangeFrom({DbVariantC::VT_Long, 1L});
        height->SetRangeTo({DbVariantC::VT_Long, 10L});
        height->ModifyCodeAttrDescrStatus(AttributeC::CAS_Range, 0);
        AttributesOf(*codes[L"ELM"])[1]->SetDefault(L"grey");
        StoreCode({codes[L"OAK"],
                   {{DbVariantC::VT_Long, 17L}, {DbVariantC::VT_WString, StringC(L"old")}},
                   CodeToStoreT::CF_Replace},
                  point, 1);
    });
    const ODM::DbCodeInstanceRefC present = CodeOf(point);
    open(new EnterAttributsControllerC(nullptr, &job, DLG_EditedPointCode, &present));
    // Replaces the code on the open page and returns the height shown then. Nothing is stored in
    // between, so every result comes from what the page remembers.
    const auto correctTo = [this](const wchar_t* code) {
        driver.Tap(driver.Screen().lines[0].id);
        type(code);
        return value(L"Height");
    };
    EXPECT_EQ(correctTo(L"ELM"), L"17");
    EXPECT_EQ(value(L"Kind"), L"grey") << "nobody has entered the default of the former code";
    // A value that the new code does not allow is hidden, not forgotten: going on to ELM brings 17
    // back. The same holds for the typed 18 below.
    EXPECT_EQ(correctTo(L"YEW"), L"") << "at most 10";
    EXPECT_EQ(correctTo(L"ELM"), L"17");
    enter(L"Height", L"18");
    EXPECT_EQ(correctTo(L"YEW"), L"");
    EXPECT_EQ(correctTo(L"ELM"), L"18");
    // Back at the code that the point really has, the stored 17 counts again and not the 18 typed
    // under ELM.
    EXPECT_EQ(correctTo(L"OAK"), L"17") << "as it is stored";
    correctTo(L"ELM");
    // Emptying is an entry too. After it neither the 18 nor the stored 17 may return when the code
    // changes again.
    driver.F(5);
    EXPECT_EQ(correctTo(L"YEW"), L"");
    EXPECT_EQ(correctTo(L"ELM"), L"") << "DFLT has emptied it";
}

TEST_F(CodesStoreTest, ProgramsStoreACodeWithThePageThatTheSettingsWant)
{
    // The other way to get a page: it is created by the factory and handed to the entry, which
    // must accept it before it can check and store with it.
    const auto fromFactory = [this](CodesControllerConfigC& entry) {
        auto* page = FactoryContainerC::CreateController(CTL_POINT_ATTRIBUTES, 0, nullptr);
        EXPECT_TRUE(entry.AcceptController(page, DLG_EditedPointCode, point));
        return page;
    };
    const struct {
        ConfigCodingMethodT method;
        bool isOwnPage;
        /** What the user does on the page; they take the new code when they are asked. */
        std::function<void()> enter;
        const wchar_t* expected;
    } CASES[] = {
        {CCM_Codelist, true, [] {}, L"ELM//old 2"},
        {CCM_Codelist, true, [this] { chooseHere(L"OAK"); }, L"OAK//old 2"},
        {CCM_Codelist, false, [this] { chooseHere(L"OAK"); }, L"OAK//old 2"},
        {CCM_Codelist, false,
         [this] {
             driver.Enter();
             // Goes to the top of the list, whose first entry stands for no code. The point then
             // loses ELM and both values, hence " 0".
             driver.Key(GUI::KEYCODE_PAGE_UP);
             driver.Enter();
         },
         L" 0"},
        // It does not show the code that the point has.
        {CCM_Typed, true, [] {}, L"ELM//old 2"},
    };
    for (const auto& [method, isOwnPage, enter, expected] : CASES) {
        ConfigCodingModelC settings;
        settings.SetCodingMethod(method);
        EXPECT_TRUE(settings.SaveData());
        // Every case begins with ELM on the point, so an unchanged "ELM//old 2" means that the
        // program kept the code when the user entered nothing.
        EXPECT_TRUE(storeOnPoint(L"ELM"));
        CodesControllerConfigC entry;
        open(isOwnPage ? entry.GetCodeController(point, false) : fromFactory(entry));
        enter();
        // Set for all cases, also for those in which no question comes. F1 confirms the choice
        // that the dialog proposes.
        driver.AtModal([this] { driver.F(1); });
        // The order is that of a program: check the page, compare with the code of the point,
        // attach the point, then store. The comparison is skipped when the page already refuses
        // its entry.
        EXPECT_TRUE(entry.CheckAndStore() && entry.CheckMissmatch(L"P1"));
        entry.AttachPoint(point);
        EXPECT_TRUE(entry.Store(point));
        EXPECT_EQ(stored(), expected);
    }
}

TEST_F(CodesStoreTest, ThePageOfAPointKeepsAnEntryOutsideTheRangeUntilItIsCorrected)
{
    write([this] {
        AttributeC& height = *AttributesOf(*codes[L"OAK"])[0];
        height.SetRangeFrom({DbVariantC::VT_Long, 1L});
        height.SetRangeTo({DbVariantC::VT_Long, 40L});
        height.ModifyCodeAttrDescrStatus(AttributeC::CAS_Range | AttributeC::CAS_Default, 0);
        // 99 lies outside the range from 1 to 40 on purpose. A proposed default is no entry, so
        // the page must let it pass, whereas the typed 41 is held back until it is corrected.
        height.SetDefault(DbVariantC(DbVariantC::VT_Long, 99L));
    });
    auto* page = open(new EnterAttributsControllerC(nullptr, &job, DLG_EditedPointCode));
    page->SetDefaultCode(L"OAK");
    EXPECT_TRUE(page->TakeCode()) << "nobody has typed what stood there before";
    driver.Key(GUI::KEYCODE_DOWN);
    type(L"41");
    EXPECT_TRUE(page->ChangedByUser());
    EXPECT_FALSE(page->TakeCode());
    type(L"40");
    const auto code = page->TakeCode();
    // Stops the test when there is no result, as the next line reads through it.
    ASSERT_TRUE(code);
    EXPECT_EQ(code->values[0].GetLongVal(), 40);
}

TEST_F(CodesStoreTest, ANewAttributeIsAddedOnceHoweverOftenTheStoreIsTried)
{
    auto* page = open(new EnterAttributsControllerC(nullptr, &job, DLG_EditedPointCode));
    page->SetDefaultCode(L"OAK");
    // F2 adds an attribute on the page. The height is made mandatory after that, so that each
    // attempt to take the code fails at the dialog, at a moment when the new attribute may already
    // have been written.
    driver.F(2);
    makeMandatory(L"OAK");
    for (int i = 0; i < 2; ++i) {
        driver.AtModal([this] { driver.F(6, true); });
        EXPECT_FALSE(page->TakeCode()) << "the height is missing";
    }
    // Height, Kind and the new one. Adding it again at the second attempt would give 4.
    EXPECT_EQ(AttributesOf(*codes[L"OAK"]).size(), 3u);
}

TEST_F(CodesStoreTest, AnAttributeThatNobodyFilledInIsNotAdded)
{
    write([this] { codes[L"BARE"] = addCode(L"BARE", CodeC::IUK_PointCode); });
    size_t count = 0;
    // The empty text stands for a user who confirms without typing. The expected number of
    // attributes is 0 in that round and 1 after the 5, which is why count goes up in the
    // comparison itself.
    for (const wchar_t* value : {L"", L"5"}) {
        auto* page = open(new EnterAttributsControllerC(nullptr, &job, DLG_PointCodeValues));
        page->SetDefaultCode(L"BARE");
        if (*value) {
            driver.F(3);
            type(value);
        }
        driver.F(1);
        EXPECT_EQ(AttributesOf(*codes[L"BARE"]).size(), count++);
    }
}

TEST_F(CodesStoreTest, FreeCodesAreStoredFromTheirList)
{
    open(new FreeCodesControllerC(&job));
    driver.F(3);
    type(L"5");
    driver.F(1);
    EXPECT_EQ(stored(), L"NOTE/5/old 2");
    ConfigCodingModelC settings;
    settings.SetAttributesSetting(CAT_LastUsed);
    EXPECT_TRUE(settings.SaveData());
    open(new FreeCodesControllerC(&job));
    // F1 alone, without opening the values: the 5 has to come from the last store because of the
    // setting. The result is a second entry with its own two values, 4 altogether.
    driver.F(1);
    EXPECT_EQ(stored(), L"NOTE/5/old NOTE/5/old 4");

    // This page is for a free code that has been logged already. Confirming the values must not
    // write another entry, so text and count stay the same.
    open(new EnterAttributsControllerC(nullptr, &job, DLG_LoggedFreeCode));
    driver.Enter();
    driver.F(3);
    driver.F(1);
    EXPECT_EQ(stored(), L"NOTE/5/old NOTE/5/old 4") << "another one for the entry that is edited";
}

TEST_F(CodesStoreTest, LinesAndAreasGetTheirCodeFromAListOfTheirOwn)
{
    constexpr struct {
        DlgT page;
        CodeC::IntendedUseKindT kind;
        const wchar_t *id, *list;
    } CASES[] = {{DLG_LineCode, CodeC::IUK_LineCode, L"WALL", L"Line codes"},
                 {DLG_AreaCode, CodeC::IUK_AreaCode, L"LAWN", L"Area codes"}};
    // The name type stands for the page here and hides the helper of that name, so the text is
    // entered with driver.Type.
    for (const auto& [type, kind, id, list] : CASES) {
        write([&] {
            const auto code = addCode(id, kind);
            auto* const height = addAttribute(code, L"Height", DbVariantC::VT_Long);
            height->SetLastUsedValue({DbVariantC::VT_Long, 7L});
            height->ModifyCodeAttrDescrStatus(AttributeC::CAS_LastUsed, 0);
            auto* const owner = addAttribute(code, L"Owner", DbVariantC::VT_WString);
            owner->SetDefault(L"town");
            owner->ModifyCodeAttrDescrStatus(AttributeC::CAS_Fixed, AttributeC::CAS_Default);
            code->SetLastUsageTime(40000);
        });
        // Gives the code and its values in the form of stored(), but from the page and without
        // writing to the job. No result, or one without a code, gives no code name.
        const auto taken = [&](auto* page) {
            const auto code = page->TakeCode();
            StringC text = code && code->code.Ptr() ? code->code->GetCodeId() : StringC();
            for (const DbVariantC& value : code ? code->values : EnteredCodeC::ValuesT())
                text += L"/" + AttributeText(value);
            return text;
        };
        auto* const page = open(new EnterAttributsControllerC(nullptr, &job, type));
        driver.Enter();
        EXPECT_EQ(driver.Screen().title, list);
        ASSERT_TRUE(driver.Screen().list);
        // One code and <None>: the point codes and the free code must not be listed. In the second
        // round WALL exists as well and must not appear among the area codes.
        EXPECT_EQ(driver.Screen().list->rows.size(), 2u) << "with <None>";
        driver.Type(id);
        driver.F(1);
        // The height used last, 7, is not filled in by itself, while the fixed owner is there at
        // once. It takes F4 in the list to get "/7/town".
        EXPECT_EQ(taken(page), StringC(id) + L"//town");

        driver.Enter();
        driver.F(4);
        driver.F(1);
        EXPECT_EQ(taken(page), StringC(id) + L"/7/town");
    }
}

TEST_F(CodesStoreTest, ProgramsLetTheUserChooseACodeOfALineOrAreaWithItsValues)
{
    const auto chooseCode = [this](auto* list, const StringC& id, CodeC::IntendedUseKindT kind) {
        // Keeps hold of the model, which is read after F1 has confirmed the list.
        const UTL::RefPtrC<CodesModelC> chosen(static_cast<CodesModelC*>(list->GetModel()));
        write([&] {
            codes[id] = addCode(id, kind);
            // Owner is mandatory and stays empty. No dialog handler is set, so choosing the code
            // has to succeed without asking for it.
            addAttribute(codes[id], L"Height", DbVariantC::VT_Long);
            addAttribute(codes[id], L"Owner", DbVariantC::VT_Long)
                ->ModifyCodeAttrDescrStatus(AttributeC::CAS_Mandatory, 0);
        });
        open(list);
        driver.Type(id);
        driver.F(3);
        type(L"5");
        driver.F(1);
        EXPECT_TRUE(chosen->IsModified()) << "the owner may be known later";
        EXPECT_EQ(chosen->GetCodeId(), id);
        // Leaves just this lambda when it fails, so the area codes are still tried after a failure
        // with the line codes.
        ASSERT_EQ(chosen->GetAttributeValues().size(), 2u);
        EXPECT_EQ(AttributeText(chosen->GetAttributeValues()[0]), L"5");
    };
    chooseCode(new LineCodesControllerC(&job), L"WALL", CodeC::IUK_LineCode);
    chooseCode(new AreaCodesControllerC(&job), L"LAWN", CodeC::IUK_AreaCode);
}
