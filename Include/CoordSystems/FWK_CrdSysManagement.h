#pragma once

#include "CoordSystems/FWK_RecordManagement.h"

#include "ODM/Points.h"

namespace FWK {

class JobHelperC;

/** The name as the user reads it. The instrument's own systems are stored under the same names in every
 * language. */
StringC ShownName(const ODM::DbTransformationSetC& system);

/** Makes the system that of the measurement job, and tells the user. False when the job keeps its own; the
 * user was told why. */
bool PutIntoForce(const ODM::DbTransformationSetC* system);

/** The same for any job, in use or not. */
bool GiveSystem(JobHelperC& job, const ODM::DbTransformationSetC& system);

/** Where the job's first measured point lies or, without one, the receiver. It has latitude and longitude,
 * unless neither is known. */
SDI::PositionC PlaceOfWork(const ODM::DbDatabaseC* job);

/** That the central meridian of the system is far away, as after a choice of the neighbouring zone; mostly
 * empty. It counts from PlaceOfWork. The name is that of the job when it uses the system already. */
StringC FarFromMiddle(const StringC& name, const ODM::DbDatabaseC* job,
                      const ODM::DbTransformationSetC& system);

/** That the projection in force, which must be that of the job, was made for another part of the earth than
 * the job's measured points; mostly empty. */
StringC WrongProjectionOf(const ODM::DbDatabaseC* job);
/** For each point that was stored in the measurement job: tells the user when it is the first measured one,
 * and the projection was made for another part of the earth. */
void CheckProjection(const ODM::DbTechnicalPointRefC& stored, const SDI::PositionC& position);

/** A coordinate system to choose: the name says which one is selected when the list opens. */
class CrdSysListModelC : public GUI::ModelC {
public:
    /** A copy of the chosen system. */
    UTL_FIELD(ODM::DbTransformationSetC, TransformationSet, {})
    /** As the list shows it. */
    UTL_FIELD(StringC, Name, {})
};

/**
 * The list of coordinate systems. The one that the user takes is in force from then on; in combo-box mode it
 * is only left in the model, and the controller closes with 1.
 */
class CrdSysManagementControllerC : public DefinitionManagementControllerC<ODM::DbTransformationSetC> {
public:
    /** Without a model the list makes one; without a database it shows the systems of the instrument. */
    explicit CrdSysManagementControllerC(GUI::ApplicationC* application = nullptr,
                                         CrdSysListModelC* model = nullptr, bool inComboBox = false,
                                         ODM::DbDatabaseC* database = nullptr);
    /** For a choice on a page: the list moves the iterator of that choice. */
    CrdSysManagementControllerC(GUI::ApplicationC* application, IteratorT* systems, bool none);

    /**
     * Puts the selected system into the model, and into force unless inComboBox. False when a model file is
     * missing or the job cannot take it; the user was told. True also when the user prefers to keep the
     * system that comes with the corrections.
     */
    bool ActivateSelectedCrdSys(bool inComboBox);

    void OnF1Pressed() override;

protected:
    unsigned short deletionTok() const override;
    void deleteSelected() override;

private:
    bool take(bool inComboBox);
    CrdSysListModelC& model() const { return static_cast<CrdSysListModelC&>(*GetModel()); }
    void OnSystemInfo(unsigned short code, unsigned long data);

    OBS::ObserverC m_oSystemObserver;
};

/** Coordinate systems from the menu. */
class CrdSysManagementAppC : public GUI::SingleControllerAppC {
public:
    CrdSysManagementAppC();
};

}  // namespace FWK
