/*
 * Tests how codes and code blocks are copied between a job on the card and a codelist in system
 * memory, in both directions. The fixture makes the codelist with the codes KERB and TREE and
 * three block attachments and keeps it open for writing, so that tests can prepare either side
 * within write(). They then call the static copy functions of the job management and look at the
 * two databases, or at the message that was shown.
 */
#include "../../Jobs/Test/JobTest.h"

#include "Coding/FWK_TapsetsCodeBlock.h"
#include "Framework/FWK_MessageIds.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_DatabasePlace.h"
#include "Jobs/FWK_JobManagement.h"
#include "PointEntry/FWK_CodeValues.h"

#include "SIM_Memory.h"
#include "UTL_Files.h"

#include <fstream>

namespace FWK {

namespace {

using CodeT = ODM::DbCodeDescriptorC;
using JobsT = JobManagementControllerC;

constexpr auto CARD = AppSystemInfoC::MEM_Card;
constexpr auto SYSTEM = AppSystemInfoC::MEM_System;

/** A codelist with two codes and two code blocks beside the job. */
class CodeCopyTest : public JobTest {
protected:
    CodeCopyTest() : codelists(JobsT::CreateConnection(SYSTEM, ODM::DbJobC::JK_Codelist))
    {
        field.SetDatabaseName("Field");
        list.SetDatabaseName("City");
        list.SetJobName(L"City");
        list.SetKind(ODM::DbJobC::JK_Codelist);
        codelists->CreateDatabase(list);
        codelist.UseConnection(codelists.get());
        codelist.Open(list, ODM::DbDatabaseC::AS_Write);
        write([this] {
            for (const wchar_t* id : {L"KERB", L"TREE"}) {
                auto* code = CodeT::CreateCodeDescriptor(&codelist);
                code->SetCodeId(id);
                code->SetIntendedUse(CodeT::IUK_PointCode);
            }
            for (const wchar_t* name : {L"Tapset_General", L"TapsetBlock00", L"TapsetBlock01"})
                addBlock(codelist, name);
        });
    }
    ~CodeCopyTest() override { AppSystemInfoC::Cleanup(); }

    // Notes the name of its database in the block, so that a copy shows where it came from.
    static void addBlock(ODM::DbDatabaseC& database, const StringC& name)
    {
        auto* block = ODM::DbJobAttachmentC::CreateJobAttachment(&database);
        block->SetIdentifier(name);
        block->GetGenericResult()->SetVariant(
            L"_from", ODM::DbVariantC(ODM::DbVariantC::VT_WString, database.GetDBName()));
    }

    unsigned long countCodes() const { return ODM::DbCodeDescriptorExtentC(&job).Cardinality(); }

    std::unique_ptr<ODM::DbConnectionC> codelists;
    ODM::DbDatabaseC codelist;
    ODM::DbDatabaseInfoC field;
    ODM::DbDatabaseInfoC list;
};

TEST_F(CodeCopyTest, JobTakesTheCodesThatItLacks)
{
    // TREE is in both databases, KERB only in the codelist. The import adds KERB and leaves the
    // job with 2 codes.
    write([this] { addCode(L"TREE", CodeT::IUK_PointCode)->SetDescription(L"mine"); });
    unsigned long message = 0;
    answer(1, &message);
    JobsT::ImportCodes(&list, SYSTEM, &field, CARD, true, true);
    EXPECT_EQ(message, MSG_CODES_COPIED);
    EXPECT_EQ(countCodes(), 2u);
    EXPECT_EQ(job.GetJobObject()->GetCodelistName(), L"City");

    // Both codes are there by now, so a second import adds none.
    JobsT::ImportCodes(&list, SYSTEM, &field, CARD, true, false);
    EXPECT_EQ(countCodes(), 2u);
    JobsT::ImportCodes(&field, CARD, &list, SYSTEM, false, false);
    EXPECT_EQ(codelist.GetJobObject()->GetCodelistName(), L"") << "a codelist has none";
}

TEST_F(CodeCopyTest, ACodeOfImportedPointsIsFilledInUnlessTheJobHasMoreOfIt)
{
    using AttributeT = ODM::DbCodeAttributeDescriptorC;
    const auto addAttribute = [](ODM::DbDatabaseC& database, const CodeT& code, const StringC& name) {
        auto* const attribute = AttributeT::CreateCodeAttributeDescriptor(&database);
        attribute->SetCodeDescriptor(&code);
        attribute->SetAttrDescrName(name);
    };
    // The change in own is made to a code that came with a point, and isFilledIn tells whether the
    // import may still complete that code from the codelist.
    struct CaseT {
        const wchar_t* code;
        std::function<void(CodeT&)> own;
        bool isFilledIn;
    };
    // Hiding a code in lists does not make it the user's own. An edit time, a description, a
    // drawing flag, an attribute or the missing mark of an imported point does, and then the job's
    // version stays.
    const CaseT cases[] = {
        {L"IMPORTED", [](CodeT&) {}, true},
        {L"OFF IN LISTS", [](CodeT& code) { code.ModifyStatus(CodeT::ST_OffInFilter, 0); }, true},
        {L"OF THE USER", [](CodeT& code) { code.ModifyStatus(0, CodeT::ST_CameWithPoint); }, false},
        {L"EDITED", [](CodeT& code) { code.SetLastModificationTime(1); }, false},
        {L"DESCRIBED", [](CodeT& code) { code.SetDescription(L"mine"); }, false},
        {L"DRAWS", [](CodeT& code) { code.SetStringableFlag(CodeT::SF_Areas); }, false},
        {L"HAS VALUES", [&](CodeT& code) { addAttribute(job, code, L"Girth"); }, false},
    };
    write([&] {
        for (const CaseT& one : cases) {
            CodeT& known = *addCode(one.code, CodeT::IUK_PointCode);
            // The mark is set before own runs, since one of the cases takes it away again.
            known.ModifyStatus(CodeT::ST_CameWithPoint, 0);
            one.own(known);
            addPoint(one.code, SDI::PositionC::CLASS_CONTROL);
            // Ties the code to a point, through which the code is looked up after the import.
            known.CreateCodeInstance()->SetOwner(points[one.code], ODM::DbCodeInstanceC::COT_AbstractPoint);

            auto* const listed = CodeT::CreateCodeDescriptor(&codelist);
            listed->SetCodeId(one.code);
            listed->SetIntendedUse(CodeT::IUK_PointCode);
            // The listed code differs in description, drawing flag and attribute, so each of the
            // three shows whether it was taken over.
            listed->SetDescription(L"of the city");
            listed->SetStringableFlag(CodeT::SF_Lines);
            addAttribute(codelist, *listed, L"Year");
        }
    });
    answer(6);  // linework stays off
    // The second import meets codes that are already filled in and must not change the result.
    for (int time = 0; time < 2; ++time)
        JobsT::ImportCodes(&list, SYSTEM, &field, CARD, true, false);
    // 7 cases and the 2 codes of the fixture make 9, so no case led to a second code with the same
    // name.
    EXPECT_EQ(countCodes(), std::size(cases) + 2) << "with KERB and TREE";
    for (const CaseT& one : cases) {
        SCOPED_TRACE(StringC(one.code).ToNarrow());
        const auto code = CodeOf(points[one.code])->GetDescriptor();
        const AttributesT attributes = AttributesOf(*code);
        EXPECT_EQ(code->GetCodeId(), one.code) << "the point keeps its code";
        // Comparing with isFilledIn checks both directions: a code that is not filled in must also
        // lack the values of the codelist.
        EXPECT_EQ(code->GetDescription() == L"of the city", one.isFilledIn);
        EXPECT_EQ(code->GetStringableFlag() == CodeT::SF_Lines, one.isFilledIn);
        // The job's own attribute in HAS VALUES is a single one too, so the name has to be
        // compared as well as the number.
        EXPECT_EQ(attributes.size() == 1 && attributes[0]->GetAttrDescrName() == L"Year", one.isFilledIn);
        // Holds for the codes that were not filled in, too: it is enough that the codelist has the
        // code.
        EXPECT_EQ(OriginOf(code), CO_Codelist);
    }
    // Filling in keeps the user's choice to hide the code.
    EXPECT_TRUE(CodeOf(points[L"OFF IN LISTS"])->GetDescriptor()->GetStatus() & CodeT::ST_OffInFilter);
}

TEST_F(CodeCopyTest, WhatAJobHidesOrEnteredLastStaysBehind)
{
    constexpr unsigned short LAST = ODM::DbCodeAttributeDescriptorC::CAS_LastUsed;
    write([this] {
        auto* const oak = addCode(L"OAK", CodeT::IUK_PointCode).Ptr();
        // Both marks belong to this job: one hides the code in its lists, the other tells that it
        // came with a point. Neither may reach the codelist.
        oak->ModifyStatus(CodeT::ST_OffInFilter | CodeT::ST_CameWithPoint, 0);
        auto* const girth = ODM::DbCodeAttributeDescriptorC::CreateCodeAttributeDescriptor(&job);
        girth->SetCodeDescriptor(oak);
        girth->SetLastUsedValue({ODM::DbVariantC::VT_WString, L"Mrs Smith"});
        girth->ModifyCodeAttrDescrStatus(LAST, 0);
    });
    JobsT::ImportCodes(&field, CARD, &list, SYSTEM, false, false);
    const auto oak = DBCommonFunctionsC::GetCode(L"OAK", CodeT::IUK_PointCode, false, &codelist, false);
    ASSERT_TRUE(oak.Ptr());
    EXPECT_EQ(oak->GetStatus(), 0u);
    const auto girth = AttributesOf(*oak).front();
    // The mark and the value are checked separately, as a value without its mark would still be in
    // the file.
    EXPECT_FALSE(girth->GetCodeAttrDescrStatus() & LAST);
    EXPECT_EQ(girth->GetLastUsedValue().GetValueType(), ODM::DbVariantC::VT_None) << "others read the file";
}

TEST_F(CodeCopyTest, FullDeviceTakesNoCodes)
{
    // Leaves too little space on the card, where the job is. The import must tell so and copy
    // nothing, not even a part of the codes.
    instrument.memory().setSpace(BSS::HAL::MEM_CARD, 100);
    unsigned long message = 0;
    answer(1, &message);
    JobsT::ImportCodes(&list, SYSTEM, &field, CARD, true, true);
    EXPECT_EQ(message, MSG_NO_SPACE_ONE);
    EXPECT_EQ(countCodes(), 0u);
}

TEST_F(CodeCopyTest, ADamagedTargetIsTold)
{
    // Closed first, because the file is overwritten behind the back of the database.
    codelist.Close();
    std::ofstream(UTL::HostPath(PathOfDatabase(codelists->GetAddress(), "City"))) << "damaged";
    unsigned long message = 0;
    answer(1, &message);
    JobsT::ImportCodes(&field, CARD, &list, SYSTEM, false, true);
    EXPECT_EQ(message, MSG_JOB_VERSION);
}

TEST_F(CodeCopyTest, CodeBlocksAreReplaced)
{
    write([this] {
        // The job has the blocks 00, 01 and 02 and one attachment that is no block. The codelist
        // has the general one, 00 and 01.
        for (const wchar_t* name : {L"TapsetBlock00", L"TapsetBlock01", L"TapsetBlock02", L"AVG_METHOD"})
            addBlock(job, name);
    });
    JobsT::CopyTapsetBlocks(&list, SYSTEM, &field, CARD);
    // Block 02 must go and AVG_METHOD must stay, which gives 3 + 1 = 4. Merging the two sides
    // would give 5.
    EXPECT_EQ(ODM::DbJobAttachmentExtentC(&job).Cardinality(), 4u) << "three blocks and what is none";
    const auto block = TapsetBlockCollectionC::SearchJobAttachmentRef(&job, L"TapsetBlock01");
    ASSERT_FALSE(block.IsNull());
    // Block 01 was in both, so its note tells that the one of the codelist took its place.
    EXPECT_EQ(block->GetGenericResult()->GetVariant(L"_from")->GetWStringVal(), L"City");
}

TEST_F(CodeCopyTest, AJobKeepsTheKeysThatItHas)
{
    TapsetBlockCollectionC blocks;
    TapsetElementC tree;
    tree.SetCodeName(L"TREE");
    tree.SetIntendedUseKind(CodeT::IUK_PointCode);
    EXPECT_TRUE(blocks.Read(&job));
    // One key with a code is enough for the job to keep its blocks in the copy that follows.
    EXPECT_TRUE(blocks.SetTapsetToCodeBlock(0, 3, tree));
    JobsT::CopyTapsetBlocks(&list, SYSTEM, &field, CARD);
    // Read again, because the collection still holds what it had before the copy.
    EXPECT_TRUE(blocks.Read(&job));
    EXPECT_EQ(blocks.GetBlocks()[0].GetElements()[3], tree);

    JobsT::CopyTapsetBlocks(&field, CARD, &list, SYSTEM);
    // Empties the key in the job alone. The codelist has had it since the copy above and must not
    // lose it to blocks without keys.
    EXPECT_TRUE(blocks.SetTapsetToCodeBlock(0, 3, {}));
    JobsT::CopyTapsetBlocks(&field, CARD, &list, SYSTEM);
    // The job has no keys of its own now, so importing the codes also brings back the blocks, with
    // TREE on key 3.
    JobsT::ImportCodes(&list, SYSTEM, &field, CARD, true, false);
    EXPECT_TRUE(blocks.Read(&job));
    EXPECT_EQ(blocks.GetBlocks()[0].GetElements()[3], tree) << "so does a codelist, and it brings them along";
}

}  // namespace

}  // namespace FWK
