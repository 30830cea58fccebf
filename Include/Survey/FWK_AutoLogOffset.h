#pragma once

#include "Coding/FWK_CodeToStore.h"

#include "GUI_Model.h"
#include "OBS_Observer.h"
#include "ODM/Codes.h"
#include "ODM/Points.h"

#include <deque>

namespace FWK {

/**
 * The settings of offset points: with each auto point the instrument can store a second one at a distance
 * beside the way, such as the edge of a road beside its centre line. There are two kinds of offset points,
 * each with settings of its own; the instrument keeps them.
 */
class AutoLogOffsetModelC : public GUI::ModelC {
public:
    enum OffsetTypeT { OT_First = 0, OT_Second = 1 };
    enum AddOnKindT { AO_Prefix = 0, AO_Suffix = 1 };
    static constexpr unsigned short IDENTIFIER_LENGTH = 4;

    explicit AutoLogOffsetModelC(OffsetTypeT type);
    /** False when the settings could not be stored; then they hold until the instrument is switched off. */
    bool StoreSettings() const;

    OffsetTypeT GetOffsetType() const { return m_eType; }
    UTL_FIELD(bool, OffsetEnabled, false)
    /** Metres to the right of the way; negative to the left. */
    UTL_FIELD(double, HorizontalOffset, 1)
    UTL_FIELD(double, HeightOffset, 0)
    /** The letters that the id of an offset point has before or behind the id of its auto point. */
    UTL_FIELD(StringC, PointIdIdentifier, {})
    UTL_FIELD(AddOnKindT, PointIdAddOnKind, AO_Suffix)
    StringC MakePointId(const StringC& pointId) const;

    /** The id of the code that the offset points get; empty for none. */
    UTL_FIELD(StringC, PointCodeName, {})
    /** That code with the values of its attributes: those entered on its page, or else the usual ones. Null
     * until the page is accepted or the first offset point is stored. */
    UTL_FIELD(CodeToStoreT, Code, {})

private:
    OffsetTypeT m_eType;
};

/** Follows the auto points and stores an offset point for each. Its functions answer false when an offset
 * point could not be stored: the user was told. */
class AutoLogOffsetC {
public:
    explicit AutoLogOffsetC(AutoLogOffsetModelC::OffsetTypeT type) : m_spModel(new AutoLogOffsetModelC(type))
    {
    }

    AutoLogOffsetModelC* GetModel() const { return m_spModel.get(); }

    /** Takes the next auto point, and stores the offset point of the one before: only now the direction of
     * the way there is known. */
    bool AddMeasPoint(const ODM::DbTechnicalPointRefC& point);
    /** The way ends: stores the offset point of its last point. */
    bool Finalize();
    void Reset()
    {
        m_aPoints.clear();
        m_bToldOfLeftOut = false;
    }

private:
    /** Stores the offset point of a point from which, or to which, the way has this azimuth. */
    bool storeBeside(const ODM::DbTechnicalPointRefC& point, double azimuth) const;
    /** Stores the offset point of a bend: it lies where the parallels to the ways to and from the point
     * meet. */
    bool storeCorner(const ODM::DbTechnicalPointRefC& point, double toPoint, double fromPoint) const;
    bool store(const SDI::PositionC& position, const ODM::DbTechnicalPointRefC& beside) const;
    bool write(const SDI::PositionC& position, const ODM::DbTechnicalPointC& beside,
               ODM::DbDatabaseC* job) const;
    void writeResult(ODM::DbTechnicalPointC* point, const ODM::DbTechnicalPointC& beside,
                     ODM::DbDatabaseC* job) const;
    bool writeCode(ODM::DbTechnicalPointC* point, ODM::DbDatabaseC* job) const;

    UTL::RefPtrC<AutoLogOffsetModelC> m_spModel;
    /** The last three points of the way. */
    std::deque<ODM::DbTechnicalPointRefC> m_aPoints;
    /** In each logging the user is told only once that offset points are left out. */
    bool m_bToldOfLeftOut = false;
};

}  // namespace FWK
