/*
 * Fills the blocks of a format with the contents of a job and writes them to an output. One Printf
 * reads the format, opens the output and lets write() go through the blocks in the format's order,
 * while JobReaderC supplies the things for each. The other first collects what a single run has
 * stored, then does the same on a filtered copy of the controller. Both report through counters
 * and flags that stay in the controller after the call.
 */
#include "PRF_Controller.h"

#include "FormatFile.h"
#include "JobReader.h"
#include "ODM/Transaction.h"
#include "Output.h"
#include "UTL_Log.h"

#include <algorithm>
#include <utility>

namespace PRF {

namespace {

/** False when the job cannot be read. */
template <class Reading>
bool ReadJob(const Reading& reading)
{
    // The transaction spans the whole reading. Only database errors become false, which both
    // Printf methods turn into PRF_NO_JOB; other exceptions pass through.
    try {
        ODM::DbTransactionC transaction;
        transaction.Begin(false, true);
        reading();
        return true;
    } catch (const ODM::DbErrorC& error) {
        UTL::LogManagementC::Log(__FILE__, __LINE__, UTL::LOG_TRACE, "%s", error.GetErrorString());
        return false;
    }
}

template <class T, class Iterator, class Extent>
ODM::ReferencesFilterC<T> StoredBy(const ODM::DbApplicationRefC& run, const Extent& all)
{
    // Goes through the whole extent and reads the database, so it has to be called inside ReadJob.
    std::vector<unsigned long> stored;
    Iterator thing;
    for (all.SetupIterator(thing); thing.Not_done(); thing.Advance())
        if (thing.GetElement()->GetCreatorApplication() == run)
            stored.push_back(thing.GetElement()->GetUniqueId());
    return ODM::ReferencesFilterC<T>(stored);
}

/** Finds out whether a column has heights above the sea beside ellipsoidal ones. */
class HeightKindsC {
public:
    /** True when the height of this point is of another kind than the heights before. */
    bool Differ(const ThingT& point)
    {
        // All points of one reference system have the same kind of height.
        const CrsT crs = point.position.GetCRS();
        if (std::ranges::find(m_voKnown, crs) != m_voKnown.end())
            return false;
        const CrsT::HeightKindT kind = HeightKindOf(point);
        // The system is not remembered here: this point may merely lie outside the geoid model,
        // and the next one of the same system can still have a height.
        if (kind == CrsT::HEIGHT_NONE)
            return false;
        m_voKnown.push_back(crs);
        // The first system with a height only sets the kind, hence the size check. If it is
        // orthometric and a second system then gives ellipsoidal heights, the exchange returns the
        // old kind, and the result is true.
        return std::exchange(m_eKind, kind) != kind && m_voKnown.size() > 1;
    }

    bool IsLastEllipsoidal() const { return m_eKind == CrsT::HEIGHT_ELLIPSOIDAL; }

private:
    using CrsT = SDI::CoordinateReferenceSystemC;

    std::vector<CrsT> m_voKnown;
    CrsT::HeightKindT m_eKind = CrsT::HEIGHT_NONE;
};

}  // namespace

void ControllerC::SetCoordSys(const CVT::TransformationSetC& set)
{
    // Set before the converter, which may throw, so that the name is there even then.
    m_sSystem = set.GetName();
    try {
        m_oConverter.SetTransformationSet(set);
    } catch (const CVT::ErrorC& error) {
        // The rest of the system is ready; fields that need the missing file stay blank.
        UTL::LogManagementC::Log(__FILE__, __LINE__, UTL::LOG_TRACE, "%s", error.what());
    }
}

ResultT ControllerC::Printf(const ODM::DbDatabaseC* job, const ODM::DbApplicationRefC& run,
                            const std::string& formatFile, const std::string& outputFile)
{
    ODM::DbTechnicalPointFilterListC points;
    ODM::DbFeatureFilterListC features;
    const bool isRead = ReadJob([&] {
        points.AppendFilter(StoredBy<ODM::DbTechnicalPointC, ODM::DbTechnicalPointIteratorC>(
            run, ODM::DbTechnicalPointExtentC(job)));
        features.AppendFilter(
            StoredBy<ODM::DbFeatureC, ODM::DbFeatureIteratorC>(run, ODM::DbFeatureExtentC(job)));
    });
    if (!isRead)
        return PRF_NO_JOB;
    // The filters and the run go into a copy, so the caller's own filters stay as they are. The
    // copy is declared after the filters it points to and is destroyed before them. Its counters
    // have to be fetched back below.
    ControllerC controller(*this);
    controller.SetPointsFilter(&points);
    controller.SetLinesFilter(&features);
    controller.SetAreasFilter(&features);
    controller.m_poRun = &run;
    const ResultT result = controller.Printf(job, formatFile, outputFile);
    m_ulPoints = controller.GetNumberOfExpPoints();
    m_ulWithoutPlace = controller.GetNumberWithoutPlace();
    m_ulWithoutHeight = controller.GetNumberWithoutHeight();
    m_bLacksLatitudes = controller.LacksLatitudes();
    m_bHeightsOfBothKinds = controller.HasHeightsOfBothKinds();
    m_bEllipsoidalHeights = controller.HasEllipsoidalHeights();
    return result;
}

ResultT ControllerC::Printf(const ODM::DbDatabaseC* job, const std::string& formatFile,
                            const std::string& outputFile, const ODM::DbTechnicalPointSortCriterionC* order)
{
    m_ulPoints = m_ulWithoutPlace = m_ulWithoutHeight = 0;
    m_bLacksLatitudes = m_bHeightsOfBothKinds = false;
    FormatFileC format;
    // Read before the output is opened, so an unusable format ends the call without touching the
    // output file.
    if (const ResultT result = format.Read(formatFile); result != PRF_OK)
        return result;
    const std::unique_ptr<OutputC> output = OutputC::Open(outputFile, m_bAppend);
    bool isStopped = false;
    const bool isRead = ReadJob([&] {
        format.SpreadAttributes(*job);
        isStopped = !write(*job, format, *output,
                           {{m_poPoints, order}, {m_poLines, m_poAreas}, m_poRun, m_bTargetsOnlyInSetup});
    });
    if (!isRead)
        return PRF_NO_JOB;
    return isStopped ? PRF_STOPPED : output->Finish();
}

bool ControllerC::write(const ODM::DbDatabaseC& job, const FormatFileC& format, OutputC& output,
                        const JobReaderC& reader)
{
    // Text is gathered up to 65536 characters before it goes to the output, instead of one write
    // per thing.
    constexpr std::size_t AT_ONCE = 1 << 16;
    const ThingT all{job,           m_oConverter,      m_sSystem,       m_eUnit,
                     m_eAngleUnit,  m_iLengthDecimals, m_fCodeByPoints, m_fRemark,
                     m_fSetupRemark};
    std::string text;
    const auto append = [&](const FormatFileC::BlockT& block, const ThingT& thing) {
        // Only the blank fields of the outer block are reported; those of inner blocks do not
        // enter the counts.
        const unsigned blank = block.Write(thing, text);
        for (const auto& inner : block.inner)
            reader.ForEach(inner.name->kind, thing, [&](const ThingT& part) {
                inner.Write(part, text);
                return true;
            });
        return blank;
    };
    bool goesOn = true;
    HeightKindsC heights;
    const auto& blocks = format.GetBlocks();
    for (size_t i = 0; i < blocks.size(); ++i) {
        const auto& block = blocks[i];
        const bool tellsHeights = block.HasField("height");
        // A free code block right behind a point block is also written in between: before each
        // point come the free codes the reader finds for it. The block still gets its own turn in
        // the loop, with the whole job instead of a point.
        const bool hasFreeCodesBetween = block.name->kind == BLOCK_POINT && i + 1 < blocks.size() &&
                                         blocks[i + 1].name->kind == BLOCK_FREE_CODE;
        reader.ForEach(block.name->kind, all, [&](const ThingT& thing) {
            if (hasFreeCodesBetween)
                reader.ForEach(BLOCK_FREE_CODE, thing, [&](const ThingT& code) {
                    append(blocks[i + 1], code);
                    return true;
                });
            const unsigned blank = append(block, thing);
            if (block.name->kind == BLOCK_POINT) {
                ++m_ulPoints;
                // The blank place of a benchmark, which has a height alone, does not count.
                const int dimensions = thing.position.GetNumOfDimensions();
                const bool lacksPlace = dimensions > 1 && blank & PLACE;
                m_ulWithoutPlace += lacksPlace;
                m_bLacksLatitudes |= lacksPlace && blank & LATITUDE;
                // A point counts once at most: if place and height are both blank, only the
                // missing place is counted. A benchmark with one dimension and a blank height
                // counts here.
                m_ulWithoutHeight += !lacksPlace && dimensions > 0 && blank & HEIGHT;
                m_bHeightsOfBothKinds |= tellsHeights && heights.Differ(thing);
            }
            if (text.size() >= AT_ONCE) {
                output.Write(text);
                text.clear();
            }
            // Kept outside the callback, because the loop over the blocks has to end too.
            goesOn = output.IsGood() && (!m_fGoOn || m_fGoOn(thing.part));
            return goesOn;
        });
        if (!goesOn)
            break;
    }
    m_bEllipsoidalHeights = heights.IsLastEllipsoidal() && !m_bHeightsOfBothKinds;
    output.Write(text);
    // False only when the callback has stopped the export. After a failed output the answer is
    // true, so that Printf takes its result from Finish().
    return goesOn || !output.IsGood();
}

}  // namespace PRF
