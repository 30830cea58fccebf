/*
 * Serves the sensor interface by passing each call on to the one instrument: measuring goes to its
 * total station, files go to the path map. The state kept here is the placing function, which
 * GetPosition applies to what the total station has seen.
 */
#include "CPI_Sensor.h"

#include "SIM_Instrument.h"
#include "SIM_TotalStation.h"

namespace CPI {

namespace {

SIM::InstrumentC& instrument() { return SIM::InstrumentC::Instance(); }

// Shared by all SensorC objects; while it is null, positions are passed on as they were measured.
SDI::PositionC (*s_fPlace)(const SDI::PositionC&) = nullptr;

}  // namespace

SensorC* SensorC::GetInstance() { return instrument().service<SensorC>(); }

bool SensorC::Activate()
{
    instrument().totalStation().activate();
    return true;
}

void SensorC::Deactivate() { instrument().totalStation().deactivate(); }

bool SensorC::IsActive() const { return instrument().totalStation().isActive(); }

BSS::TSK::SubjectC* SensorC::GetMeasSubject() { return &instrument().totalStation().subjects.measurement; }

// When the total station has no position for this number, the result is false and the caller's
// position stays as it was.
bool SensorC::GetPosition(unsigned short measurement, SDI::PositionC& position)
{
    const auto seen = instrument().totalStation().position(measurement);
    if (seen)
        position = s_fPlace ? s_fPlace(*seen) : *seen;
    return seen.has_value();
}

void SensorC::SetPlacing(SDI::PositionC (*place)(const SDI::PositionC&)) { s_fPlace = place; }

ApplCommunicatorC* SensorC::GetApplCommunicator() { return instrument().service<ApplCommunicatorC>(); }

std::string SensorC::GetPath(int device, FileTypeT) const { return BSS::HAL::PathMapC::getRootPath(device); }

long SensorC::RemoveFile(const std::string& path) { return BSS::HAL::PathMapC::removeFile(path); }

}  // namespace CPI
