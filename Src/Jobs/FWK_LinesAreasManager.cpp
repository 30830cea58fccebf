#include "Jobs/FWK_LinesAreasManager.h"

#include "Jobs/FWK_LineworkMarks.h"

#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_JobHelper.h"
#include "Jobs/FWK_TransactionManager.h"

namespace FWK {

namespace {

std::unique_ptr<LinesAreasManagerC> s_upInstance;

constexpr double UNKNOWN = 0;

/** Also when the memory has just gone. */
double CreationTimeOf(const ODM::DbFeatureRefC& feature)
{
    double time = UNKNOWN;
    TransactionManagerC::Read([&] { time = feature.IsInDB() ? feature->GetCreationTime() : UNKNOWN; }, false);
    return time;
}

void MarkLastPointInGeometryWithLineworkFlag(const ODM::DbFeatureRefC& feature)
{
    JobHelperC job;
    if (!feature.IsInDB() || !job.Open(JobHelperC::JUT_MeasJob))
        return;
    TransactionManagerC::Write([&] {
        const auto end = LinesAreasManagerC::GetLastPoint(feature, job.GetDatabase());
        if (!end.IsNull()) {
            const bool isArea = feature->GetGeometry()->GetGeometryType() == GMP::GeometryBaseC::GT_AREA;
            MarkPoint(end, isArea ? LWF_CloseArea : LWF_EndLine);
        }
    });
}

}  // namespace

LinesAreasManagerC* LinesAreasManagerC::Instance()
{
    if (!s_upInstance)
        s_upInstance.reset(new LinesAreasManagerC);
    return s_upInstance.get();
}

void LinesAreasManagerC::Cleanup() { s_upInstance.reset(); }

ODM::DbTechnicalPointRefC LinesAreasManagerC::GetLastPoint(const ODM::DbFeatureRefC& feature,
                                                           const ODM::DbDatabaseC* job)
{
    const auto geometry = feature->GetGeometry();
    const auto* shape = dynamic_cast<const GMP::SegmentCollectionC*>(geometry.get());
    if (!shape || shape->IsEmpty())
        return {};
    const auto* last = shape->GetSegment(shape->GetSegmentCount() - 1);
    GMP::Point3DC end;
    // The last segment of an area leads back to its beginning.
    shape->GetGeometryType() == GMP::GeometryBaseC::GT_AREA ? last->GetFromPoint(end) : last->GetToPoint(end);
    return DBCommonFunctionsC::GetTechPointRefFromPoint3DC(&end, job);
}

LinesAreasManagerC::LinesAreasManagerC() : m_oJobObserver(this, &LinesAreasManagerC::OnMeasJobChanged)
{
    m_oJobObserver.Attach(AppSystemInfoC::Instance()->GetSubject());
}

ODM::DbFeatureRefC LinesAreasManagerC::GetOnlyOpen(DMFeatureTypeT type) const
{
    const auto& open = type == DMF_Areas ? m_oAreas.features : m_oLines.features;
    return open.size() == 1 ? open.front() : ODM::DbFeatureRefC();
}

bool LinesAreasManagerC::OpenT::has(const ODM::DbFeatureRefC& feature) const
{
    return !feature.IsNull() && std::ranges::find(features, feature) != features.end();
}

bool LinesAreasManagerC::OpenT::first(ODM::DbFeatureRefC& feature)
{
    place = 0;
    if (features.empty())
        return false;
    feature = features.front();
    return true;
}

bool LinesAreasManagerC::OpenT::next(ODM::DbFeatureRefC& feature)
{
    if (place + 1 >= features.size())
        return false;
    feature = features[++place];
    return true;
}

void LinesAreasManagerC::OpenT::tell(bool opened)
{
    constexpr unsigned long EVENTS[][2] = {{NC_ON_LINE_CLOSE, NC_ON_LINE_OPEN},
                                           {NC_ON_AREA_CLOSE, NC_ON_AREA_OPEN}};
    created.clear();
    for (const auto& feature : features)
        created.push_back(CreationTimeOf(feature));
    subject.NotifySync(static_cast<unsigned short>(features.size()), EVENTS[type][opened]);
}

void LinesAreasManagerC::open(OpenT& kind, const ODM::DbFeatureRefC& feature)
{
    if (!feature.IsInDB() || kind.has(feature))
        return;
    if (!m_oJob)
        m_oJob = measurementJob();
    // The user sees what is logged as long as he has nothing open, but goes on with his own.
    if (m_eOpener == OPENER_AUTO_POINTS && !LoggingC::IsLocked())
        changeOver();
    m_bByUser = true;
    kind.features.push_back(feature);
    kind.tell(true);
}

void LinesAreasManagerC::close(OpenT& kind, const ODM::DbFeatureRefC& feature)
{
    (kind.type == DMF_Areas ? m_oOthers.areas : m_oOthers.lines).remove(feature);
    if (!kind.has(feature))
        return;
    m_bByUser = true;
    MarkLastPointInGeometryWithLineworkFlag(feature);
    kind.remove(ODM::DbFeatureRefC(feature));
    kind.place = 0;
    kind.tell(false);
}

void LinesAreasManagerC::closeAll(OpenT& kind)
{
    m_bByUser = true;
    std::ranges::for_each(kind.features, MarkLastPointInGeometryWithLineworkFlag);
    kind.features.clear();
    kind.tell(false);
}

std::optional<LinesAreasManagerC::JobT> LinesAreasManagerC::measurementJob()
{
    const auto* job = AppSystemInfoC::Instance()->GetMeasJobDatabase(true);
    const auto* record = job ? job->GetJobObject() : nullptr;
    return record ? std::optional(JobT{record->GetName(), job->GetDBName(), record->GetCreationTime()})
                  : std::nullopt;
}

bool LinesAreasManagerC::FeaturesT::renew(const ODM::DbDatabaseC* job)
{
    const ODM::DbFeatureExtentC all(job);
    FeaturesT found;
    for (size_t i = 0; i < features.size(); ++i) {
        const auto feature = all.CreateRefForUniqueId(features[i].GetUniqueId());
        if (feature.IsInDB() && (created[i] == UNKNOWN || feature->GetCreationTime() == created[i])) {
            found.features.push_back(feature);
            found.created.push_back(created[i]);
        }
    }
    const bool areAll = found.features.size() == features.size();
    *this = std::move(found);
    return areAll;
}

void LinesAreasManagerC::FeaturesT::remove(const ODM::DbFeatureRefC& feature)
{
    const auto place = std::ranges::find(features, feature);
    if (place == features.end())
        return;
    created.erase(created.begin() + (place - features.begin()));
    features.erase(place);
}

void LinesAreasManagerC::OnMeasJobChanged(unsigned short code, unsigned long)
{
    if (code != AppSystemInfoC::NC_ON_MEAS_JOB_CHANGED)
        return;
    const auto job = measurementJob();
    if (!job)
        return;
    const bool isSame = m_oJob && m_oJob->isSame(*job);
    m_oJob = job;
    const auto* file = AppSystemInfoC::Instance()->GetMeasJobDatabase(true);
    // What was open stays as it is in the old job.
    if (!isSame)
        m_oOthers = {};
    m_oOthers.lines.renew(file);
    m_oOthers.areas.renew(file);
    for (OpenT* kind : {&m_oLines, &m_oAreas}) {
        kind->place = 0;
        if (!isSame)
            kind->features.clear();
        if (!isSame || !kind->renew(file))
            kind->tell(false);
    }
}

// What each kind of points has open

void LinesAreasManagerC::ReturnTo(OpenerT opener, ShareT share)
{
    if (opener == m_eOpener)
        return;
    if (share == SHARE_ALL)
        m_oOthers = {m_oLines, m_oAreas};
    else if (share == SHARE_NONE || !m_bByUser || !m_oOthers.isEmpty())
        changeOver();
    m_eOpener = opener;
}

void LinesAreasManagerC::ShowUser()
{
    m_bByUser = false;
    const bool isNothing = m_oLines.features.empty() && m_oAreas.features.empty();
    if (!m_oOthers.isEmpty() && (isNothing || m_eOpener == OPENER_AUTO_POINTS))
        changeOver();
}

void LinesAreasManagerC::changeOver()
{
    const OwnT others = std::exchange(m_oOthers, {m_oLines, m_oAreas});
    m_eOpener = m_eOpener == OPENER_POINTS ? OPENER_AUTO_POINTS : OPENER_POINTS;
    show(others);
}

void LinesAreasManagerC::show(const OwnT& own)
{
    for (const auto& [kind, features] :
         {std::pair(&m_oLines, &own.lines.features), {&m_oAreas, &own.areas.features}}) {
        if (kind->features != *features) {
            kind->features = *features;
            kind->place = 0;
            kind->tell(!features->empty());
        }
    }
}

LinesAreasManagerC::StateC::StateC()
    : m_oOpen{Instance()->m_oLines, Instance()->m_oAreas}, m_oOthers(Instance()->m_oOthers),
      m_eOpener(Instance()->m_eOpener), m_bByUser(Instance()->m_bByUser)
{
}

void LinesAreasManagerC::StateC::Restore() const
{
    Instance()->show(m_oOpen);
    Instance()->m_oOthers = m_oOthers;
    Instance()->m_eOpener = m_eOpener;
    Instance()->m_bByUser = m_bByUser;
}

}  // namespace FWK
