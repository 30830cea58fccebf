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
    write([this] { addCode(L"TREE", CodeT::IUK_PointCode)->SetDescription(L"mine"); });
    unsigned long message = 0;
    answer(1, &message);
    JobsT::ImportCodes(&list, SYSTEM, &field, CARD, true, true);
    EXPECT_EQ(message, MSG_CODES_COPIED);
    EXPECT_EQ(countCodes(), 2u);
    EXPECT_EQ(job.GetJobObject()->GetCodelistName(), L"City");

    JobsT::ImportCodes(&list, SYSTEM, &field, CARD, true, false);
    EXPECT_EQ(countCodes(), 2u);
    JobsT::ImportCodes(&field, CARD, &list, SYSTEM, false, false);
    EXPECT_EQ(codelist.GetJobObject()->GetCodelistName(), L"") << "a codelist has none";
}

TEST_F(CodeCopyTest, WhatAJobHidesOrEnteredLastStaysBehind)
{
    constexpr unsigned short LAST = ODM::DbCodeAttributeDescriptorC::CAS_LastUsed;
    write([this] {
        auto* const oak = addCode(L"OAK", CodeT::IUK_PointCode).Ptr();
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
    EXPECT_FALSE(girth->GetCodeAttrDescrStatus() & LAST);
    EXPECT_EQ(girth->GetLastUsedValue().GetValueType(), ODM::DbVariantC::VT_None) << "others read the file";
}

TEST_F(CodeCopyTest, FullDeviceTakesNoCodes)
{
    instrument.memory().setSpace(BSS::HAL::MEM_CARD, 100);
    unsigned long message = 0;
    answer(1, &message);
    JobsT::ImportCodes(&list, SYSTEM, &field, CARD, true, true);
    EXPECT_EQ(message, MSG_NO_SPACE_ONE);
    EXPECT_EQ(countCodes(), 0u);
}

TEST_F(CodeCopyTest, ADamagedTargetIsTold)
{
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
        for (const wchar_t* name : {L"TapsetBlock00", L"TapsetBlock01", L"TapsetBlock02", L"AVG_METHOD"})
            addBlock(job, name);
    });
    JobsT::CopyTapsetBlocks(&list, SYSTEM, &field, CARD);
    EXPECT_EQ(ODM::DbJobAttachmentExtentC(&job).Cardinality(), 4u) << "three blocks and what is none";
    const auto block = TapsetBlockCollectionC::SearchJobAttachmentRef(&job, L"TapsetBlock01");
    ASSERT_FALSE(block.IsNull());
    EXPECT_EQ(block->GetGenericResult()->GetVariant(L"_from")->GetWStringVal(), L"City");
}

TEST_F(CodeCopyTest, AJobKeepsTheKeysThatItHas)
{
    TapsetBlockCollectionC blocks;
    TapsetElementC tree;
    tree.SetCodeName(L"TREE");
    tree.SetIntendedUseKind(CodeT::IUK_PointCode);
    EXPECT_TRUE(blocks.Read(&job));
    EXPECT_TRUE(blocks.SetTapsetToCodeBlock(0, 3, tree));
    JobsT::CopyTapsetBlocks(&list, SYSTEM, &field, CARD);
    EXPECT_TRUE(blocks.Read(&job));
    EXPECT_EQ(blocks.GetBlocks()[0].GetElements()[3], tree);

    JobsT::CopyTapsetBlocks(&field, CARD, &list, SYSTEM);
    EXPECT_TRUE(blocks.SetTapsetToCodeBlock(0, 3, {}));
    JobsT::CopyTapsetBlocks(&field, CARD, &list, SYSTEM);
    JobsT::ImportCodes(&list, SYSTEM, &field, CARD, true, false);
    EXPECT_TRUE(blocks.Read(&job));
    EXPECT_EQ(blocks.GetBlocks()[0].GetElements()[3], tree) << "so does a codelist, and it brings them along";
}

}  // namespace

}  // namespace FWK
