#include "PRF_Controller.h"

#include "BSS_Files.h"
#include "ODM/Codes.h"
#include "ODM/Database.h"
#include "ODM/Points.h"
#include "ODM/TotalStation.h"
#include "ODM/Transaction.h"
#include "OS.h"
#include "SIM_Test.h"
#include "UTL_Files.h"

#include <fstream>
#include <sstream>

namespace PRF {

namespace {

using CrsT = SDI::CoordinateReferenceSystemC;

const std::string FORMAT = "\\Card\\Convert\\TEST.frt";
const std::string OUTPUT = "\\Card\\Data\\TEST.txt";

/** A job on the card, in which two runs of applications stored points. */
class ExportTest : public SIM::TestC {
protected:
    ExportTest()
    {
        BSS::HAL::PathMapC::makeDir("\\Card\\Data");
        connection.Connect("\\Card\\Jobs");
        ODM::DbDatabaseInfoC info;
        info.SetDatabaseName("SITE");
        info.SetJobName(L"Site");
        connection.CreateDatabase(info);
        job.UseConnection(&connection);
        job.Open("SITE", ODM::DbDatabaseC::AS_Write);

        ODM::DbTransactionC writing;
        writing.Begin(true, false);
        run = ODM::DbApplicationC::CreateApplication(&job, L"Plumb line", 0, 1);
        const ODM::DbApplicationRefC other = ODM::DbApplicationC::CreateApplication(&job, L"Other", 0, 2);
        addPoint(L"Süd 1", run, {CrsT::SYSTEM_GRID, CrsT::DATUM_LOCAL, CrsT::HEIGHT_ORTHOMETRIC});
        addPoint(L"P2", other, {CrsT::SYSTEM_GRID, CrsT::DATUM_LOCAL, CrsT::HEIGHT_ORTHOMETRIC});
        addPoint(L"P3", run, {CrsT::SYSTEM_GRID, CrsT::DATUM_LOCAL, CrsT::HEIGHT_NONE});
        writing.Commit();
    }

    void addPoint(const StringC& id, const ODM::DbApplicationRefC& creator, const CrsT& system)
    {
        auto* const point = ODM::DbAbstractPointC::CreateAbstractPoint(&job);
        point->SetPointId(id);
        auto* const measured = ODM::DbTechnicalPointC::CreateTechnicalPoint(&job);
        measured->SetAbstractPoint(point);
        measured->SetPosition({system, {200.5, 100.25, 7}});
        measured->SetCoordinateClass(SDI::PositionC::CLASS_MEASURED);
        measured->SetCreatorApplication(creator);
    }

    static void write(const std::string& path, const std::string& text)
    {
        BSS::HAL::PathMapC::makeDir(BSS::HAL::PathMapC::parseFilePath(path).directory);
        std::ofstream(UTL::HostPath(path), std::ios::binary) << text;
    }

    static std::string read(const std::string& path)
    {
        std::stringstream text;
        text << std::ifstream(UTL::HostPath(path), std::ios::binary).rdbuf();
        return text.str();
    }

    ResultT print(const std::string& format)
    {
        write(FORMAT, format);
        return ControllerC().Printf(&job, run, FORMAT, OUTPUT);
    }

    ODM::DbConnectionC connection;
    ODM::DbDatabaseC job;
    ODM::DbApplicationRefC run;
};

TEST_F(ExportTest, WritesThePointsOfOneRunAsTheFormatSays)
{
    write(OUTPUT, "old");
    EXPECT_EQ(print("# ours\r\n"
                    "[head]\r\nJob {job} {{{system:3}}\r\n"
                    "[point]\r\n{id:-6}|{east:8.1}|{north}|{height:6.2}|{class}|{lat:4}|{code}\r\n"
                    "[foot]\r\nend"),
              PRF_OK);
    EXPECT_EQ(read(OUTPUT), "Job Site {   }\r\n"
                            "Süd 1 |   100.2|200.500|  7.00|MEAS|    |\r\n"
                            "P3    |   100.2|200.500|      |MEAS|    |\r\n"
                            "end");
}

TEST_F(ExportTest, DeliveredFormatsWork)
{
    const auto printWith = [this](const std::string& name) {
        std::stringstream text;
        text << std::ifstream(OS::executableDirectory() + "formats/" + name).rdbuf();
        return print(text.str());
    };
    EXPECT_EQ(printWith("LIST.frt"), PRF_OK);
    EXPECT_EQ(printWith("POINTS.frt"), PRF_OK);
    EXPECT_EQ(read(OUTPUT), "Süd 1,100.250,200.500,7.000\nP3,100.250,200.500,\n");
}

TEST_F(ExportTest, FailureLeavesTheOldFile)
{
    write(OUTPUT, "old");
    for (const auto& [format, result] : std::initializer_list<std::pair<const char*, ResultT>>{
             {"", PRF_NO_BLOCK},
             {"# only a comment\n", PRF_NO_BLOCK},
             {"[tree]\n", PRF_UNKNOWN_FIELD},
             {"[point", PRF_UNKNOWN_FIELD},
             {"[head]\n{id}\n", PRF_UNKNOWN_FIELD},
             {"[point]\n{id", PRF_UNKNOWN_FIELD},
             {"[point]\n{id:999999999}\n", PRF_UNKNOWN_FIELD},
             {"text without a block\n", PRF_UNKNOWN_FIELD}}) {
        EXPECT_EQ(print(format), result) << format;
    }
    ControllerC controller;
    EXPECT_EQ(controller.Printf(&job, run, "\\Card\\Convert\\NONE.frt", OUTPUT), PRF_NO_FORMAT_FILE);
    write(FORMAT, "[head]\nnew\n");
    EXPECT_EQ(controller.Printf(&job, run, FORMAT, "\\Card\\..\\TEST.txt"), PRF_NOT_WRITTEN);
    job.Close();
    write(FORMAT, "[point]\n{id}\n");
    EXPECT_EQ(controller.Printf(&job, run, FORMAT, OUTPUT), PRF_NO_JOB);
    EXPECT_EQ(read(OUTPUT), "old");
}

}  // namespace

}  // namespace PRF
