/*
 * Runs the iterators over codes and code groups, and the record of codes used last, against a
 * small codelist. The fixture writes five codes and two groups in one transaction. listed() walks
 * an iterator under a given configuration and joins names and count into one string, so that a
 * test compares selection and order in one go. Tests that change the codelist do so through
 * write() or through the iterator's own Delete().
 */
#include "Coding/FWK_CodeGroupsIterator.h"
#include "Coding/FWK_CodesIterator.h"
#include "CodingTest.h"

using namespace FWK;

namespace {

using CodeC = ODM::DbCodeDescriptorC;
using ConfigC = CodesIteratorConfigSetC;

class CodesTest : public CodingTest {
protected:
    CodesTest()
    {
        // Roads is inactive and one OAK has no group. With active groups alone KERB drops out
        // while the OAK without a group stays, which makes 4 of 5.
        write([this] {
            const auto trees = addGroup(L"Trees");
            const auto roads = addGroup(L"Roads", false);
            oak = addCode(L"OAK", CodeC::IUK_PointCode, trees);
            oak->SetLastUsageTime(2);
            addCode(L"ELM", CodeC::IUK_PointCode, trees)->SetLastUsageTime(5);
            addCode(L"KERB", CodeC::IUK_LineCode, roads);
            addCode(L"OAK", CodeC::IUK_LineCode);
            addCode(L"NOTE", CodeC::IUK_FreeCode, trees);
        });
    }

    StringC listed(const ConfigC& config)
    {
        CodesIteratorC codes(&codelist, &config);
        StringC text;
        // The body reads the current element before it advances, so an empty list has to be caught
        // up front.
        for (bool more = !codes.IsEmpty(); more; more = codes.Advance())
            text += codes.GetElementStr() + L" ";
        return text + StringC().Format(L"%d", codes.GetItemCount());
    }

    // Kept so that a test can use this code later and watch it move in the order.
    ODM::DbCodeDescriptorRefC oak;
};

}  // namespace

TEST_F(CodesTest, ConfigurationSelectsAndSorts)
{
    // The settings add up from here on: the later lists still have inactive groups hidden.
    ConfigC config;
    EXPECT_EQ(listed(config), L"OAK ELM KERB OAK NOTE 5");
    config.SetSortCriterion(CodeC::SC_CodeId);
    EXPECT_EQ(listed(config), L"ELM KERB NOTE OAK OAK 5");
    config.SetActiveGroupsOnly(true);
    EXPECT_EQ(listed(config), L"ELM NOTE OAK OAK 4");
    config.SetIntendedUseFilter(ConfigC::IUF_LineCodes);
    EXPECT_EQ(listed(config), L"OAK 1");
    config.SetIntendedUseFilter(ConfigC::IUF_PointCodes);
    config.SetSortCriterion(CodeC::SC_LastUsageTime);
    EXPECT_EQ(listed(config), L"ELM OAK 2");
    // ELM leads with time 5 against 2 for OAK. Creating an instance counts as use and puts OAK in
    // front.
    write([this] { oak->CreateCodeInstance(); });
    EXPECT_EQ(listed(config), L"OAK ELM 2") << "used last, though the clock went back";
}

TEST_F(CodesTest, QuickCodesSortOnlyListsThatShowThem)
{
    ConfigC config;
    config.SetSortCriterion(CodeC::SC_ShortCut);
    EXPECT_EQ(config.GetSortCriterion(), CodeC::SC_ShortCut);
    config.SetDialogType(ConfigC::CD_LineCodes);
    EXPECT_EQ(config.GetSortCriterion(), CodeC::SC_CodeId);
    config.SetDialogType(ConfigC::CD_AllCodes);
    EXPECT_EQ(config.GetSortCriterion(), CodeC::SC_CodeId);
    // The wish to sort by quick code outlives the lists that cannot show it: it is back here
    // without being set again.
    config.SetFullColumnSet(true);
    EXPECT_EQ(config.GetSortCriterion(), CodeC::SC_ShortCut);
    config.SetSortCriterion(static_cast<CodeC::SortCriterionEnumT>(7));
    EXPECT_EQ(config.GetSortCriterion(), CodeC::SC_UniqueId);
}

TEST_F(CodesTest, UniqueStringTellsCodesOfOneNameApart)
{
    const ConfigC config;
    CodesIteratorC codes(&codelist, &config);
    ASSERT_TRUE(codes.Search(L"OAK"));
    const StringC point = codes.GetUniqueStr();
    // In the order OAK ELM KERB OAK NOTE this lands on the second OAK, the line code.
    codes.Reset(true);
    codes.StepBack();
    const StringC line = codes.GetUniqueStr();
    EXPECT_EQ(codes.GetElementStr(), L"OAK");
    // A search by name stays on an element that already matches, so it does not jump back to the
    // first OAK.
    EXPECT_TRUE(codes.Search(L"OAK"));
    EXPECT_EQ(codes.GetUniqueStr(), line);

    ASSERT_TRUE(codes.SearchUnique(point));
    EXPECT_EQ(codes.GetCurrentCode()->GetIntendedUse(), CodeC::IUK_PointCode);
    EXPECT_EQ(CodesIteratorC::CreateCodeIdFromUniqueString(line, &codelist), L"OAK");
    EXPECT_EQ(CodesIteratorC::CreateCodeIdFromUniqueString(line, nullptr), line);
    // A name is no unique string, hence OAK fails here as well. A failed search leaves the
    // position alone, which the last check relies on.
    for (const wchar_t* unknown : {L"", L"OAK", L"999999"}) {
        EXPECT_FALSE(codes.SearchUnique(unknown)) << StringC(unknown).ToNarrow();
        EXPECT_EQ(CodesIteratorC::CreateCodeIdFromUniqueString(unknown, &codelist), L"");
    }
    EXPECT_EQ(codes.GetUniqueStr(), point);
}

TEST_F(CodesTest, GroupGoesWithItsCodesAndTheirAttributes)
{
    // Gives one code an attribute, so that the deletion has something below a code to take along.
    write([this] {
        auto* attribute = ODM::DbCodeAttributeDescriptorC::CreateCodeAttributeDescriptor(&codelist);
        attribute->SetCodeDescriptor(ODM::DbCodeDescriptorExtentC(&codelist).SelectElement(nullptr));
    });
    CodeGroupsIteratorC groups(&codelist);
    EXPECT_EQ(groups.GetElementStr(), L"Roads");
    ASSERT_TRUE(groups.Search(L"Trees"));
    EXPECT_TRUE(groups.Delete());
    EXPECT_EQ(groups.GetElementStr(), L"Roads");
    // One group is left, so it is first and last at once.
    EXPECT_TRUE(groups.IsAtBegin() && groups.IsAtEnd());
    // Trees took OAK, ELM and NOTE along. KERB belongs to Roads and the other OAK to no group.
    EXPECT_EQ(listed({}), L"KERB OAK 2");
    EXPECT_EQ(ODM::DbCodeAttributeDescriptorExtentC(&codelist).Cardinality(), 0u);
    EXPECT_TRUE(groups.Delete());
    EXPECT_TRUE(groups.IsEmpty());
    EXPECT_FALSE(groups.Delete());
}

TEST_F(CodesTest, LastCodesAreKeptInTwoRecords)
{
    CodeConfigSetC codes;
    codes.SetLastUsedCodeGroup(L"Trees");
    codes.SetLastStoredAreaCode(L"LAWN");
    codes.SetLastStoredLinestyle(4);
    // The two calls write different records. The line style is missing from the temporary one, so
    // it still reads 1 after LoadTempConfig and becomes 4 with LoadConfig.
    codes.SaveConfig();
    codes.SaveTempConfig();

    CodeConfigSetC others;
    others.LoadTempConfig();
    EXPECT_EQ(others.GetLastUsedCodeGroup(), L"Trees");
    EXPECT_EQ(others.GetLastStoredAreaCode(), L"LAWN");
    EXPECT_EQ(others.GetLastStoredLinestyle(), 1);
    others.LoadConfig();
    EXPECT_EQ(others.GetLastStoredLinestyle(), 4);
    others.InitTempEntries();
    EXPECT_EQ(others.GetLastStoredAreaCode(), L"");
    EXPECT_EQ(others.GetLastStoredLinestyle(), 4);
}
