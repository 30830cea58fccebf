#pragma once

#include "Jobs/FWK_EditCoordinateCtrl.h"

#include "GUI_StandardDialog.h"
#include "OBS_Observer.h"
#include "ODM/Points.h"
#include "ODM/TotalStation.h"

namespace FWK {

/** A page with what else is stored of a measured point. */
class PointPartPageC : public GUI::StandardDialogC {
public:
    virtual bool IsChanged() const = 0;
    /** Writes what the user changed into the point; needs a transaction. */
    virtual void Write(const ODM::DbTechnicalPointRefC& point) = 0;
};

class AnnotationsPageC : public PointPartPageC {
public:
    explicit AnnotationsPageC(const ODM::DbTechnicalPointRefC& point);
    bool IsChanged() const override;
    void Write(const ODM::DbTechnicalPointRefC& point) override;

private:
    std::vector<GUI::ComboLineCtrlC*> m_vpoLines;
};

/** The measurement of a total station, in which the user can correct the height of the reflector. */
class OptoObservationsPageC : public PointPartPageC, public OBS::CommandC {
public:
    OptoObservationsPageC(const ODM::DbOptoMeasurementRefC& measurement, bool showDistances);
    bool IsChanged() const override { return m_poReflectorHeight && m_poReflectorHeight->GetChangedByUser(); }
    void Write(const ODM::DbTechnicalPointRefC& point) override;
    /** The stored position of the point with the reflector as high as entered. Throws CVT::ErrorC. */
    SDI::PositionC GetCorrected(const SDI::PositionC& stored) const;
    /** Says what Write has corrected; empty when the height looks the same. */
    const StringC& GetCorrection() const { return m_sCorrection; }

private:
    double raised() const;
    void OnReflectorHeight(unsigned short code, unsigned long data);

    ODM::DbOptoMeasurementRefC m_oMeasurement;
    /** Null when the instrument knows no reflectors. */
    GUI::ComboLineCtrlC* m_poReflectorHeight = nullptr;
    /** Null when it was not measured. */
    GUI::ComboLineCtrlC* m_poHeightDifference = nullptr;
    OBS::ObserverC m_oReflectorObserver;
    StringC m_sCorrection;
};

/** How the point lies to the reference station of its GNSS measurement. */
class GnssObservationsPageC : public PointPartPageC {
public:
    GnssObservationsPageC(const ODM::DbTechnicalPointC& point, const ODM::DbDatabaseC* job);
    bool IsChanged() const override { return false; }
    void Write(const ODM::DbTechnicalPointRefC&) override {}
    /** Whoever types here believes that STORE corrects the antenna height or the id. */
    bool OnKeyPress(wchar_t key, bool pressed) override;

private:
    EditCoordDifferenceCtrlC m_oDifferences;
};

}  // namespace FWK
