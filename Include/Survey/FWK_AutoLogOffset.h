#pragma once

#include "Coding/FWK_CodeToStore.h"

#include "GUI_Model.h"
#include "OBS_Observer.h"
#include "ODM/Codes.h"
#include "ODM/Points.h"

#include <deque>

namespace FWK {

/**
 * Points at a distance beside those that store themselves, as the edge of a road beside its centre line.
 * There are two kinds, each with its settings; the instrument keeps them.
 */
class AutoLogOffsetModelC : public GUI::ModelC {
public:
    enum OffsetTypeT { OT_First = 0, OT_Second = 1 };
    enum AddOnKindT { AO_Prefix = 0, AO_Suffix = 1 };
    static constexpr unsigned short IDENTIFIER_LENGTH = 4;

    explicit AutoLogOffsetModelC(OffsetTypeT type);
    /** False when they could not be stored; they hold until the instrument is switched off. */
    bool StoreSettings() const;

    OffsetTypeT GetOffsetType() const { return m_eType; }
    UTL_FIELD(bool, OffsetEnabled, false)
    /** Metres to the right of the way; negative to the left. */
    UTL_FIELD(double, HorizontalOffset, 1)
    UTL_FIELD(double, HeightOffset, 0)
    /** Makes the id of the point beside from that of the point. */
    UTL_FIELD(StringC, PointIdIdentifier, {})
    UTL_FIELD(AddOnKindT, PointIdAddOnKind, AO_Suffix)
    StringC MakePointId(const StringC& pointId) const;

    /** The id of its code; empty for none. */
    UTL_FIELD(StringC, PointCodeName, {})
    /** The same with its values. Null until the user has seen it: then it has the usual ones. */
    UTL_FIELD(CodeToStoreT, Code, {})

private:
    OffsetTypeT m_eType;
};

/** Follows a line of points and stores the points beside it. False when one could not be stored: the user was
 * told. */
class AutoLogOffsetC {
public:
    explicit AutoLogOffsetC(AutoLogOffsetModelC::OffsetTypeT type) : m_spModel(new AutoLogOffsetModelC(type))
    {
    }

    AutoLogOffsetModelC* GetModel() const { return m_spModel.get(); }

    /** The next point of the line. The point beside the one before is stored: only now its direction is
     * known. */
    bool AddMeasPoint(const ODM::DbTechnicalPointRefC& point);
    /** The line ends: its last point gets the one beside it. */
    bool Finalize();
    void Reset()
    {
        m_aPoints.clear();
        m_bToldOfLeftOut = false;
    }

private:
    /** Beside a point from which, or to which, the way has this azimuth. */
    bool storeBeside(const ODM::DbTechnicalPointRefC& point, double azimuth) const;
    /** Where the lines beside the ways to and from the point meet. */
    bool storeCorner(const ODM::DbTechnicalPointRefC& point, double toPoint, double fromPoint) const;
    bool store(const SDI::PositionC& position, const ODM::DbTechnicalPointRefC& beside) const;
    bool write(const SDI::PositionC& position, const ODM::DbTechnicalPointC& beside,
               ODM::DbDatabaseC* job) const;
    void writeResult(ODM::DbTechnicalPointC* point, const ODM::DbTechnicalPointC& beside,
                     ODM::DbDatabaseC* job) const;
    bool writeCode(ODM::DbTechnicalPointC* point, ODM::DbDatabaseC* job) const;

    UTL::RefPtrC<AutoLogOffsetModelC> m_spModel;
    /** The last three. */
    std::deque<ODM::DbTechnicalPointRefC> m_aPoints;
    /** Once for each time that points are logged. */
    bool m_bToldOfLeftOut = false;
};

}  // namespace FWK
