#pragma once

#include "ODM/CoordinateSystem.h"
#include "ODM/Database.h"

#include <functional>
#include <vector>

namespace FWK {

/**
 * Copies coordinate systems and their parts from one database to another. The database of coordinate systems
 * holds many, matched by name; a job holds one, and whatever comes takes its place.
 *
 * A record to copy is named by a probe; null copies all. What exists is replaced with `overwrite`, or when
 * the user says so with `ask`; NO keeps it. Each record is copied whole or not at all, and the user is
 * told of errors. Databases that were closed are open for as long as the transfer lives.
 *
 * A system that comes from a job or another memory, or replaces nothing, brings its own parts: those of the
 * same name that other systems have stay as they are. Otherwise its parts replace theirs.
 */
class TransferC {
public:
    /** With mark, copied records get the bit of the instrument's own ones. */
    TransferC(ODM::DbDatabaseC* source, ODM::DbDatabaseC* target, bool mark);
    TransferC(const TransferC&) = delete;
    TransferC& operator=(const TransferC&) = delete;
    ~TransferC();

    // False after an error, and when the source has no such record.
    bool TransferEllipsoid(bool overwrite, bool ask, const ODM::DbEllipsoidC* record);
    bool TransferProjection(bool overwrite, bool ask, const ODM::DbProjectionC* record);
    bool TransferTransformation(bool overwrite, bool ask, const ODM::DbTransformationC* record);
    bool TransferGeoidModel(bool overwrite, bool ask, const ODM::DbGeoidModelC* record);
    bool TransferCSCSModel(bool overwrite, bool ask, const ODM::DbCSCSModelC* record);
    /** A coordinate system with all its parts. */
    bool TransferTransformationSet(bool overwrite, bool ask, const ODM::DbTransformationSetC* record);

    /**
     * The same between memory devices, with messages that name the kind of object and the device. The name
     * becomes that of the system copied last. RC_ABORT when the user keeps what exists, RC_FATAL when it may
     * be neither replaced nor asked for; of several results the worst.
     */
    long TransferTransformationSet(const StringC& kindName, StringC& name, const StringC& deviceName,
                                   short mode, bool overwrite, bool ask, bool,
                                   const ODM::DbTransformationSetC* record);

private:
    /** What to do with a record that exists already. With `beside` it stays as it is for the other systems
     * that use it, and the copy stands beside it. */
    struct ChoiceT {
        bool overwrite;
        bool ask;
        bool beside = false;
    };
    enum class OutcomeT { Copied, Kept, KeptByUser, Refused };
    using QuestionT = std::function<bool(const StringC& name)>;

    bool open();
    /** The target is a job. */
    bool isJob() const;
    /** Copies go from a job into the coordinate systems of the instrument. */
    bool isFromJob() const;

    /** The records that the probe names; all for null. */
    template <class Record>
    std::vector<ODM::RefC<Record>> chosen(const Record* probe) const;
    template <class Record>
    bool transfer(const ChoiceT& choice, const Record* probe);
    template <class Record>
    ODM::RefC<Record> existing(const Record& source) const;

    /** Answers the record in the target; null for null. */
    template <class Record>
    ODM::RefC<Record> copy(const ODM::RefC<Record>& source, const ChoiceT& choice);
    /** As copy, but no other system changes: a record with the same name and other values stays, and the copy
     * gets a number behind its name. Only a record that the replaced system alone has used is overwritten. */
    template <class Record>
    ODM::RefC<Record> copyBeside(const Record& source, const ChoiceT& choice);
    bool isLeftBehind(const ODM::DbRefAnyC& part) const;
    /** Frees the name of this system for its copy. Answers the new name of the system that had the name;
     * empty when there was none. */
    StringC giveNameTo(const ODM::DbTransformationSetC& system);
    void copyDetails(const ODM::DbTransformationC& source, ODM::DbTransformationC& target,
                     const ChoiceT& choice);
    OutcomeT copySet(const ODM::DbTransformationSetC& source, ChoiceT choice, const QuestionT& question);

    ODM::DbDatabaseC* m_poSource;
    ODM::DbDatabaseC* m_poTarget;
    bool m_bSourceOpened = false;
    bool m_bTargetOpened = false;
    bool m_bMark;
    /** The system that is being replaced, as it was. */
    ODM::DbTransformationSetC m_oFormer;
};

/**
 * Finds a system with the same values and the same name, but another number behind it. Two systems of one
 * name exchange their numbers when a job brings the other one, and while the user chooses a system for that
 * job. Null when there is none.
 */
ODM::DbTransformationSetRefC FindUnderOtherNumber(const ODM::DbDatabaseC* systems,
                                                  const ODM::DbTransformationSetC& system);

/** Deletes the control points of a transformation. */
void DeletePairs(const ODM::DbTransformationC& transformation);

/** Deletes a transformation with its control points and the transformations of which it consists. One that is
 * still used stays. */
void DeleteTransformation(ODM::DbTransformationRefC transformation);

}  // namespace FWK
