#include "Jobs/FWK_LinesAreasManager.h"

#include "Jobs/FWK_LineworkMarks.h"

#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_JobHelper.h"
#include "Jobs/FWK_TransactionManager.h"
#include "Jobs/OpenedByHand.h"

namespace FWK {

namespace {

std::unique_ptr<LinesAreasManagerC> s_upInstance;

constexpr double UNKNOWN = 0;

/** UNKNOWN when the card with the job has just been pulled. */
double CreationTimeOf(const ODM::DbFeatureRefC& feature)
{
    double time = UNKNOWN;
    TransactionManagerC::Read([&] { time = feature.IsInDB() ? feature->GetCreationTime() : UNKNOWN; }, false);
    return time;
}

void MarkLastPointInGeometryWithLineworkFlag(const ODM::DbFeatureRefC& feature, bool isByHand = false)
{
    JobHelperC job;
    if (!feature.IsInDB() || !job.Open(JobHelperC::JUT_MeasJob))
        return;
    TransactionManagerC::Write([&] {
        const auto type = feature->GetGeometryType() == GMP::GeometryBaseC::GT_AREA ? DMF_Areas : DMF_Lines;
        MarkPoint(LinesAreasManagerC::GetLastPoint(feature, job.GetDatabase()),
                  type == DMF_Areas ? LWF_CloseArea : LWF_EndLine);
        // Closing a line by hand ends its curve or spline. Where another code closes the line, the curve or
        // spline goes on when the line is opened again. So does any curve that has two points and waits for
        // the third one.
        const auto geometry = feature->GetGeometry();
        const auto count = LinesAreasManagerC::GetNumberOfPointsInFeature(
            type, dynamic_cast<const GMP::SegmentCollectionC*>(geometry.get()));
        const auto [bend, first] = BendingOf(*feature);
        if (isByHand && (bend != LWF_ThreePointCurve || first + 2UL > count))
            NoteBending(*feature, {});
    });
}

LinesAreasManagerC::OpenerT OthersOf(LinesAreasManagerC::OpenerT opener)
{
    constexpr auto USER = LinesAreasManagerC::OPENER_POINTS;
    return opener == USER ? LinesAreasManagerC::OPENER_AUTO_POINTS : USER;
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

LinesAreasManagerC::OpenerT LinesAreasManagerC::GetShown() const
{
    const OwnT& users = m_oOpen.own[OPENER_POINTS];
    const bool hasNone = users[DMF_Lines].features.empty() && users[DMF_Areas].features.empty();
    return m_oOpen.storing.value_or(hasNone ? OPENER_AUTO_POINTS : OPENER_POINTS);
}

ODM::DbFeatureRefC LinesAreasManagerC::GetOnlyOpen(DMFeatureTypeT type, OpenerT opener) const
{
    const auto& open = m_oOpen.own[opener][type].features;
    return open.size() == 1 ? open.front() : ODM::DbFeatureRefC();
}

ODM::DbFeatureRefC LinesAreasManagerC::GetFirstOpen(OpenerT opener) const
{
    for (const FeaturesT& open : m_oOpen.own[opener])
        if (!open.features.empty())
            return open.features.front();
    return {};
}

bool LinesAreasManagerC::first(DMFeatureTypeT type, ODM::DbFeatureRefC& feature)
{
    m_aKinds[type].place = 0;
    if (shown(type).features.empty())
        return false;
    feature = shown(type).features.front();
    return true;
}

bool LinesAreasManagerC::next(DMFeatureTypeT type, ODM::DbFeatureRefC& feature)
{
    size_t& place = m_aKinds[type].place;
    if (place + 1 >= shown(type).features.size())
        return false;
    feature = shown(type).features[++place];
    return true;
}

template <class Work>
void LinesAreasManagerC::OpenT::forEachOwn(const Work& work)
{
    std::ranges::for_each(own, work);
    for (BeneathT& each : beneath)
        std::ranges::for_each(each.own, work);
}

template <class Work>
void LinesAreasManagerC::change(const Work& work)
{
    constexpr unsigned long EVENTS[][2] = {{NC_ON_LINE_CLOSE, NC_ON_LINE_OPEN},
                                           {NC_ON_AREA_CLOSE, NC_ON_AREA_OPEN}};
    const OpenerT opener = GetShown();
    const OwnT before = m_oOpen.own[opener];
    work();
    for (const auto type : {DMF_Lines, DMF_Areas}) {
        const auto& now = shown(type).features;
        // The same line may have been that of the auto points before, and be the user's now: that is told,
        // too.
        if (now == before[type].features && (now.empty() || GetShown() == opener))
            continue;
        const bool opened =
            std::ranges::any_of(now, [&](const auto& each) { return !before[type].has(each); });
        m_aKinds[type].place = 0;
        m_aKinds[type].subject.NotifySync(static_cast<unsigned short>(now.size()), EVENTS[type][opened]);
    }
    noteNew();
}

void LinesAreasManagerC::open(DMFeatureTypeT type, const ODM::DbFeatureRefC& feature)
{
    if (!feature.IsInDB())
        return;
    if (!m_oJob)
        m_oJob = measurementJob();
    change([&] {
        m_oOpen.own[m_oOpen.storing.value_or(OPENER_POINTS)][type].add(feature);
        m_oOpen.byCode.remove(feature);
        if (!m_oOpen.storing) {
            m_oOpen.opened.add(feature);
            m_oOpen.isForLogged |= GetFirstOpen(OPENER_AUTO_POINTS).IsNull();
        }
    });
}

void LinesAreasManagerC::close(DMFeatureTypeT type, const ODM::DbFeatureRefC& feature)
{
    if (isOpen(type, feature))
        MarkLastPointInGeometryWithLineworkFlag(feature, !m_oOpen.storing);
    change([this, type, closed = ODM::DbFeatureRefC(feature)] {
        m_oOpen.forEachOwn([&](OwnT& own) { own[type].remove(closed); });
    });
}

void LinesAreasManagerC::closeAll(DMFeatureTypeT type)
{
    const auto ended = shown(type).features;
    const auto others = OthersOf(GetShown());
    for (const auto& feature : ended)
        // While a point is stored, a line does not end if the other kind of points goes on with it.
        if (!m_oOpen.storing || !m_oOpen.own[others][type].has(feature))
            MarkLastPointInGeometryWithLineworkFlag(feature, !m_oOpen.storing);
    change([&] {
        m_oOpen.own[GetShown()][type] = {};
        if (!m_oOpen.storing)
            for (const auto& feature : ended)
                m_oOpen.forEachOwn([&](OwnT& own) { own[type].remove(feature); });
    });
}

void LinesAreasManagerC::CloseOwn()
{
    if (!m_oOpen.storing) {
        const bool seesLogged = GetShown() == OPENER_AUTO_POINTS;
        m_oOpen.isForLogged |= seesLogged || GetFirstOpen(OPENER_POINTS) == GetFirstOpen(OPENER_AUTO_POINTS);
        if (seesLogged)
            return;
    }
    // WorkFor makes sure that only the user's own are closed. Without it he would see the areas of the auto
    // points as soon as his last line is closed, and these would be closed, too.
    const auto storing = m_oOpen.storing;
    WorkFor(GetShown());
    CloseAllLines();
    CloseAllAreas();
    change([&] { m_oOpen.storing = storing; });
}

// Storing a point

void LinesAreasManagerC::WorkFor(OpenerT opener)
{
    change([&] { m_oOpen.storing = opener; });
}

void LinesAreasManagerC::replace(OpenerT opener, const OwnT& by)
{
    OwnT& own = m_oOpen.own[opener];
    for (const auto type : {DMF_Lines, DMF_Areas})
        for (const auto& feature : own[type].features)
            if (!by[type].has(feature) && !m_oOpen.own[OthersOf(opener)][type].has(feature))
                MarkLastPointInGeometryWithLineworkFlag(feature);
    change([&] { own = by; });
}

void LinesAreasManagerC::Join(OpenerT others)
{
    // A line opened by hand is no longer new once an auto point has joined it.
    if (others == OPENER_POINTS && GetFirstOpen(others) != GetFirstOpen(OPENER_AUTO_POINTS))
        m_oOpen.opened = {};
    replace(OthersOf(others), m_oOpen.own[others]);
}

void LinesAreasManagerC::noteNew()
{
    std::vector<unsigned long> open;
    if (!GetNew().empty())
        for (const FeaturesT& own : m_oOpen.own[OPENER_POINTS])
            for (const auto& feature : own.features)
                // What is opened by hand for a program ends with it, also when the battery is pulled.
                if (!ProgramC::IsAny() || std::ranges::count(m_aNoted, feature.GetUniqueId()))
                    open.push_back(feature.GetUniqueId());
    auto* const job = AppSystemInfoC::Instance()->GetMeasJobDatabase(true);
    if (std::exchange(m_aNoted, open) != open && job)
        NoteOpenedByHand(open, job);
}

LinesAreasManagerC::OwnT LinesAreasManagerC::newOnes() const
{
    OwnT found;
    for (const auto type : {DMF_Lines, DMF_Areas})
        for (const auto& feature : m_oOpen.own[OPENER_POINTS][type].features)
            if (m_oOpen.opened.has(feature))
                found[type].add(feature);
    return found;
}

std::vector<ODM::DbFeatureRefC> LinesAreasManagerC::GetNew() const
{
    auto [found, areas] = newOnes();
    found.features.insert(found.features.end(), areas.features.begin(), areas.features.end());
    return found.features;
}

void LinesAreasManagerC::OpenAgain(DMFeatureTypeT type, const ODM::DbFeatureRefC& feature)
{
    m_oOpen.opened.add(feature);
    m_oOpen.byCode.remove(feature);
    noteNew();
    m_aKinds[type].subject.NotifySync(static_cast<unsigned short>(count(type)),
                                      type == DMF_Areas ? NC_ON_AREA_OPEN : NC_ON_LINE_OPEN);
}

void LinesAreasManagerC::KeepNew() { replace(OPENER_POINTS, newOnes()); }

void LinesAreasManagerC::TakeNew(bool alone)
{
    const OwnT& users = m_oOpen.own[OPENER_POINTS];
    // What the user opens beside another line or area of his is for his own points.
    const bool isOnly = users[DMF_Lines].features.size() + users[DMF_Areas].features.size() == 1;
    if (GetNew().empty() || !isOnly || !m_oOpen.isForLogged)
        return;
    Join(OPENER_POINTS);
    if (alone)
        change([&] { m_oOpen.own[OPENER_POINTS] = {}; });
}

void LinesAreasManagerC::ShowUser()
{
    if (m_oOpen.storing == OPENER_POINTS)
        m_oOpen.opened = {};
    m_oOpen.isForLogged = false;
    change([&] { m_oOpen.storing.reset(); });
}

void LinesAreasManagerC::StateC::Restore() const
{
    Instance()->change([&] { Instance()->m_oOpen = m_oOpen; });
}

// A program above the survey

LinesAreasManagerC::ProgramC::ProgramC(bool isLogging)
{
    auto& manager = *Instance();
    OpenT& open = manager.m_oOpen;
    open.beneath.push_back({this, open.own, open.opened, isLogging});
    manager.change([&] {
        open.own[OPENER_POINTS] = manager.newOnes();
        if (!isLogging)
            open.own[OPENER_AUTO_POINTS] = {};
    });
}

/** Programs mostly end in the reverse order of their beginning. If not, the one that began next after this
 * one restores, when it ends, what was open before both. */
LinesAreasManagerC::ProgramC::~ProgramC()
{
    if (!s_upInstance)
        return;
    auto& beneath = s_upInstance->m_oOpen.beneath;
    const auto place = std::ranges::find(beneath, this, &BeneathT::program);
    if (place == beneath.end())
        return;
    // What the user has opened by hand during the program was for its points: it does not wait for the next
    // point of the survey.
    FeaturesT& opened = s_upInstance->m_oOpen.opened;
    for (const auto& feature : std::vector(opened.features))
        if (!place->opened.has(feature))
            opened.remove(feature);
    s_upInstance->change([&] {
        const auto above = std::next(place);
        AllT& own = above == beneath.end() ? s_upInstance->m_oOpen.own : above->own;
        own[OPENER_POINTS] = place->own[OPENER_POINTS];
        if (!place->isLogging)
            own[OPENER_AUTO_POINTS] = place->own[OPENER_AUTO_POINTS];
        beneath.erase(place);
    });
}

// Another job

std::optional<LinesAreasManagerC::JobT> LinesAreasManagerC::measurementJob()
{
    const auto* job = AppSystemInfoC::Instance()->GetMeasJobDatabase(true);
    const auto* record = job ? job->GetJobObject() : nullptr;
    return record ? std::optional(JobT{record->GetName(), job->GetDBName(), record->GetCreationTime()})
                  : std::nullopt;
}

bool LinesAreasManagerC::FeaturesT::has(const ODM::DbFeatureRefC& feature) const
{
    return !feature.IsNull() && std::ranges::find(features, feature) != features.end();
}

void LinesAreasManagerC::FeaturesT::add(const ODM::DbFeatureRefC& feature)
{
    if (has(feature))
        return;
    features.push_back(feature);
    created.push_back(CreationTimeOf(feature));
}

void LinesAreasManagerC::FeaturesT::remove(const ODM::DbFeatureRefC& feature)
{
    const auto place = std::ranges::find(features, feature);
    if (place == features.end())
        return;
    created.erase(created.begin() + (place - features.begin()));
    features.erase(place);
}

void LinesAreasManagerC::FeaturesT::renew(const ODM::DbDatabaseC* job)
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
    *this = std::move(found);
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
    change([&] {
        // Nothing is written into the former job: its lines and areas are not marked as ended.
        if (!isSame) {
            m_aNoted.clear();
            m_oOpen.forEachOwn([](OwnT& own) { own = {}; });
            m_oOpen.isForLogged = false;
        }
        m_oOpen.forEachOwn([&](OwnT& own) {
            for (FeaturesT& open : own)
                open.renew(file);
        });
        m_oOpen.opened.renew(file);
        m_oOpen.byCode.renew(file);
    });
}

}  // namespace FWK
