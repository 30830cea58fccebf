// Sets the total station up, as environment variables say: STATION and BACKSIGHT are the ids of the points,
// INSTRUMENT is the height of the instrument. The backsight was measured last in the survey. With UNKNOWN=1
// its coordinates come later. Prints "Set up." when it is done.
#include <cmath>
#include <cstdio>
#include <cstdlib>

#include "CPI_Results.h"
#include "Framework/FWK_ChildrenCommand.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_JobHelper.h"
#include "Jobs/FWK_SetupInForce.h"
#include "Jobs/FWK_TransactionManager.h"
#include "LOD_Apps.h"
#include "MAT.h"
#include "ODM/Points.h"
#include "ODM/TotalStation.h"

// The same number is in the registered description, in the application that store creates and in
// the name Start12700.
constexpr unsigned long ID = 12700;

static LOD::APP::DescriptionT describe()
{
    LOD::APP::DescriptionT description;
    description.id = ID;
    description.displayName = "Setup";
    description.version = LOD::APP::VersionC(1, 0);
    return description;
}
static const LOD::APP::RegistrationC s_registration(describe());

// Writes the setup into the job and returns the same data for the station's memory. All four
// variables must be set, because getenv gives null for a missing one and atoi and atof cannot take
// null.
static SDI::OptoSetupDataC store(ODM::DbDatabaseC* job)
{
    const bool isUnknown = std::atoi(getenv("UNKNOWN"));
    const auto station = FWK::DBCommonFunctionsC::GetMain(StringC(getenv("STATION")), job);
    const auto backsight = FWK::DBCommonFunctionsC::GetMain(StringC(getenv("BACKSIGHT")), job);
    const ODM::SortCriterionC<ODM::DbOptoMeasurementC> latestFirst(ODM::SO_Descending, 0);
    // No point is compared here: whatever this order puts first serves as the reading to the
    // backsight.
    const auto sight = ODM::DbOptoMeasurementExtentC(job).SelectElement(nullptr, &latestFirst);
    SDI::OptoSetupDataC data;
    data.SetSetupMethod(isUnknown ? SDI::OptoSetupDataC::SETUP_UNKNOWN_BACKSIGHT : 1);
    data.SetInstrumentHeight(std::atof(getenv("INSTRUMENT")));
    double turn = 0;
    if (!isUnknown) {
        SDI::OptoMeasDataC azimuth;
        MAT::Inverse(azimuth, FWK::PlaceInGrid(station->GetPosition()),
                     FWK::PlaceInGrid(backsight->GetPosition()));
        // The turn leads from a circle reading to an azimuth: azimuth 1.2 and reading 0.5 give
        // 0.7. The difference can be negative, as with 0.5 and 1.2, hence the adjustment. With an
        // unknown backsight it stays 0.
        turn = azimuth.GetHorizontalAngle() - sight->GetOptoMeasData().GetHorizontalAngle();
        MAT::AdjustAngle(turn);
    }
    data.SetDeltaAzimuthCorrection(turn);
    auto* const setup = ODM::DbOptoInstrumentSetupC::CreateOptoInstrumentSetup(job);
    setup->SetOptoSetupData(data);
    setup->SetStationTechPoint(station);
    setup->SetBackSideTechPoint(backsight);
    if (isUnknown) {
        // Only an unknown backsight gets an application, which ties the setup, the point and the
        // sight together.
        const ODM::DbApplicationRefC run = ODM::DbApplicationC::CreateApplication(job, L"Setup", 0, ID);
        run->SetInstrumentSetup(setup);
        backsight->ModifyStatus(ODM::DbTechnicalPointC::ST_UnknownBacksight, 0);
        backsight->SetCreatorApplication(run);
        sight->SetApplication(run);
        sight->SetOptoInstrumentSetup(setup);
    }
    return data;
}

extern "C" long Start12700(unsigned long, unsigned long, unsigned long*)
{
    FWK::JobHelperC helper;
    ODM::DbDatabaseC* const job = helper.Open(FWK::JobHelperC::JUT_MeasJob);
    SDI::OptoSetupDataC data;
    const auto station = FWK::ChildrenCommandC::OfTotalStation();
    // Write is evaluated first, so the setup is stored even when station is null; then only the
    // station's copy and the message are left out.
    if (FWK::TransactionManagerC::Write([&] { data = store(job); }) && station) {
        station->SetSystemRamSetupData(data);
        std::puts("Set up.");
        // Output to a pipe is buffered, so a waiting reader would not see the line yet.
        std::fflush(stdout);
    }
    return RC_OK;
}
