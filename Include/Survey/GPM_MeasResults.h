#pragma once

#include "PointEntry/GPM_SurveyModel.h"
#include "Points/FWK_MeasResults.h"

namespace GPM {

/** Stores points of the GNSS receiver, with what it knows of them. The model is that of a GNSS survey. */
class MeasResultsC : public FWK::MeasResultsC {
public:
    MeasResultsC() { SetSensorType(GUI::SP_GPS); }

protected:
    SurveyModelC& survey() const { return static_cast<SurveyModelC&>(*GetModel()); }

    /** The weather goes into the raw data of the receiver. */
    bool StoreMeasData(ODM::DbTechnicalPointC* point, bool repeated) override;
    /** Writes the quality of the position and the receiver, as seismic surveys need them. */
    bool WriteSeismicRecord(StringC& record) override;
};

}  // namespace GPM
