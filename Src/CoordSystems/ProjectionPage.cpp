/*
 * Builds the page on which a user names a projection, picks its kind and enters its numbers.
 * Constant tables tie numbers to kinds of lines and to the getters and setters of the parameter
 * classes, and PROJECTIONS pairs a kind with a factory and its table. The dialog builds its lines
 * from the table of the chosen kind, fills them from the record or a fresh parameter set, and on
 * UpdateData reads them back into a copy that goes to the model. IsWithinLimits runs over the same
 * tables, so a projection that nobody typed in is held to the limits of the page.
 */
#include "ParameterLines.h"
#include "RecordKinds.h"
#include "RecordPages.h"

#include "CoordSystems/FWK_RecordLimits.h"
#include "Settings/FWK_NewComboLine.h"

#include "OBS_Observer.h"
#include "Tokens/CoordSystems.h"
#include "Unit.h"

#include <numbers>

namespace FWK {

namespace {

using std::numbers::pi;

// Bounds distances in both directions. SECOND_SCALE borrows it too, so that number may lie far
// outside the range of an ordinary scale factor.
constexpr double LENGTH = 20'000'000;

double PackedAngle(double radians) { return Unit::Rad2DMS(radians); }

// The address of such a constant is the identity of its line: GetLine compares pointers, and a
// line keeps a reference to its kind. A copy with equal values would not be found, and a temporary
// would leave the line with a dangling reference.
constexpr NumberKindT FALSE_EASTING{FALSE_EASTING_TOK, GUI::IC_Distance, -LENGTH, LENGTH, 3};
constexpr NumberKindT FALSE_NORTHING{FALSE_NORTHING_TOK, GUI::IC_Distance, -LENGTH, LENGTH, 3};
constexpr NumberKindT ORIGIN_LATITUDE{ORIGIN_LATITUDE_TOK, GUI::IC_Latitude, -pi / 2, pi / 2};
constexpr NumberKindT CENTRAL_MERIDIAN{CENTRAL_MERIDIAN_TOK, GUI::IC_Longitude, -pi, pi};
constexpr NumberKindT SCALE_FACTOR{.label = SCALE_FACTOR_TOK,
                                   .input = GUI::IC_Floating,
                                   .low = -1.1,
                                   .high = 1.1,
                                   .decimals = 12,
                                   .initial = 1};
constexpr NumberKindT SECOND_SCALE{.label = XX_SCALE_TOK,
                                   .input = GUI::IC_Floating,
                                   .low = -LENGTH,
                                   .high = LENGTH,
                                   .decimals = 12,
                                   .initial = 1};
// The initial width is in radians as the record keeps it, pi / 30 being 6 degrees. The limits up
// to 90 belong to the packed degrees that PackedAngle shows.
constexpr NumberKindT ZONE_WIDTH{ZONE_WIDTH_TOK, GUI::IC_FlexFloating, 0.0001, 90, 3,
                                 PackedAngle,    Unit::DMS2Rad,        pi / 30};
constexpr NumberKindT ZONE{.label = ZONE_TOK, .input = GUI::IC_Integer, .low = 1, .high = 60, .initial = 1};
// With `low` left at 0, the first text stands for number 0 and the second for 1. The setter casts
// that number to its own type, so the order of the choices must match the values there.
constexpr NumberKindT HEMISPHERE{
    .label = HEMISPHERE_TOK, .input = GUI::IC_ComboBox, .choices = {NORTHERN_TOK, SOUTHERN_TOK}};
constexpr NumberKindT PARALLEL{PARALLEL_TOK, GUI::IC_Latitude, -pi / 2, pi / 2};
constexpr NumberKindT PARALLEL_1{PARALLEL_1_TOK, GUI::IC_Latitude, -pi / 2, pi / 2};
constexpr NumberKindT PARALLEL_2{PARALLEL_2_TOK, GUI::IC_Latitude, -pi / 2, pi / 2};
constexpr NumberKindT SKEW_ANGLE{SKEW_ANGLE_TOK, GUI::IC_FlexFloating, -360, 360, 3,
                                 PackedAngle,    Unit::DMS2Rad};
constexpr NumberKindT ANGLE_AT{
    .label = ANGLE_AT_TOK, .input = GUI::IC_ComboBox, .choices = {EQUATOR_TOK, CENTRE_TOK}};
constexpr NumberKindT RECTIFY{.label = RECTIFY_TOK, .input = GUI::IC_ComboBox, .choices = {NO_TOK, YES_TOK}};
constexpr NumberKindT SHIFT_DY{XX_SHIFT_DY_TOK, GUI::IC_Distance, -LENGTH, LENGTH, 3};
constexpr NumberKindT SHIFT_DX{XX_SHIFT_DX_TOK, GUI::IC_Distance, -LENGTH, LENGTH, 3};

using PrjT = CVT::PrjParamC;

// Fixes the parameter type to the common base, so that tables of different projections have one
// element type. The functions behind it cast down without a check: a table may only meet parameter
// sets of the class it was made for. A setter must take its value by const reference, or the
// deduction in Parameter fails.
template <auto get, auto set>
constexpr ParameterT<PrjT> Of(const NumberKindT& kind)
{
    return Parameter<PrjT, get, set>(kind);
}

// Without a kind it becomes half an empty line, and reading and showing skip it. Its null setter
// also lets it pass AreWithinLimits, which would otherwise dereference the missing kind.
constexpr ParameterT<PrjT> GAP{};

// One array for each projection class, because the getters and setters have to be bound to that
// class.
template <class P>
constexpr ParameterT<PrjT> ORIGIN[] = {
    Of<&P::GetFalseE, &P::SetFalseE>(FALSE_EASTING),
    Of<&P::GetFalseN, &P::SetFalseN>(FALSE_NORTHING),
    GAP,
    Of<&P::GetPhi0, &P::SetPhi0>(ORIGIN_LATITUDE),
    Of<&P::GetLambda0, &P::SetLambda0>(CENTRAL_MERIDIAN),
};

/** The origin, then what only this projection has. */
template <class P, size_t N>
constexpr auto WithOrigin(const ParameterT<PrjT> (&further)[N])
{
    // The gap counts as an entry: the origin has 5, so the 2 further ones of POLAR give an array
    // of 7.
    std::array<ParameterT<PrjT>, std::size(ORIGIN<P>) + N> all{};
    // The inner copy runs first and returns the place behind the origin, where the outer one goes
    // on.
    std::copy(std::begin(further), std::end(further),
              std::copy(std::begin(ORIGIN<P>), std::end(ORIGIN<P>), all.begin()));
    return all;
}

using TmT = CVT::TransverseMercatorPrjParamC;
constexpr auto TRANSVERSE_MERCATOR = WithOrigin<TmT>({
    GAP,
    Of<&TmT::GetScale0, &TmT::SetScale0>(SCALE_FACTOR),
    GAP,
    Of<&TmT::GetZoneWidth, &TmT::SetZoneWidth>(ZONE_WIDTH),
});

using UtmT = CVT::UtmPrjParamC;
// The meridian has no setter, as it follows from the zone. Its line cannot be entered, Read passes
// over it, and AreWithinLimits does not test it.
constexpr ParameterT<PrjT> UTM[] = {
    Of<&UtmT::GetZoneNumber, &UtmT::SetZoneNumber>(ZONE),
    {&CENTRAL_MERIDIAN, MeridianOfZone, nullptr},
    GAP,
    Of<&UtmT::GetHemisphere, &UtmT::SetHemisphere>(HEMISPHERE),
};

using ObliqueT = CVT::ObliqueMercatorPrjParamC;
constexpr auto OBLIQUE_MERCATOR = WithOrigin<ObliqueT>({
    GAP,
    Of<&ObliqueT::GetScale, &ObliqueT::SetScale>(SCALE_FACTOR),
    GAP,
    Of<&ObliqueT::GetAngle, &ObliqueT::SetAngle>(SKEW_ANGLE),
    Of<&ObliqueT::GetAngleChoice, &ObliqueT::SetAngleChoice>(ANGLE_AT),
});

using MercatorT = CVT::MercatorPrjParamC;
// Written out instead of using WithOrigin, because this kind offers no latitude of origin.
constexpr ParameterT<PrjT> MERCATOR[] = {
    Of<&MercatorT::GetFalseE, &MercatorT::SetFalseE>(FALSE_EASTING),
    Of<&MercatorT::GetFalseN, &MercatorT::SetFalseN>(FALSE_NORTHING),
    GAP,
    Of<&MercatorT::GetLambda0, &MercatorT::SetLambda0>(CENTRAL_MERIDIAN),
};

using LambertT = CVT::LambertPrjParamC;
// A parallel of 0 counts as not given: HasCone then looks at the latitude of origin instead.
constexpr auto LAMBERT_1 = WithOrigin<LambertT>({
    GAP,
    Of<&LambertT::GetScale, &LambertT::SetScale>(SCALE_FACTOR),
    GAP,
    Of<&LambertT::GetPhi, &LambertT::SetPhi>(PARALLEL),
});

using Lambert2T = CVT::Lambert2PrjParamC;
constexpr auto LAMBERT_2 = WithOrigin<Lambert2T>({
    GAP,
    Of<&Lambert2T::GetPhi1, &Lambert2T::SetPhi1>(PARALLEL_1),
    Of<&Lambert2T::GetPhi2, &Lambert2T::SetPhi2>(PARALLEL_2),
});

using PolarT = CVT::PolarStereographicPrjParamC;
constexpr auto POLAR = WithOrigin<PolarT>({GAP, Of<&PolarT::GetScale, &PolarT::SetScale>(SCALE_FACTOR)});

using DoubleT = CVT::DoubleStereographicPrjParamC;
constexpr auto DOUBLE = WithOrigin<DoubleT>({GAP, Of<&DoubleT::GetScale, &DoubleT::SetScale>(SCALE_FACTOR)});

using RsoT = CVT::RectifiedSkewedOrthoPrjParamC;
constexpr auto SKEWED_ORTHOMORPHIC = WithOrigin<RsoT>({
    GAP,
    Of<&RsoT::GetScale, &RsoT::SetScale>(SCALE_FACTOR),
    GAP,
    Of<&RsoT::GetAngle, &RsoT::SetAngle>(SKEW_ANGLE),
    Of<&RsoT::GetAngleChoice, &RsoT::SetAngleChoice>(ANGLE_AT),
    Of<&RsoT::GetRectify, &RsoT::SetRectify>(RECTIFY),
});

using XxT = CVT::TransverseMercatorXXPrjParamC;
// The two scales need separate kinds, since GetLine tells lines apart by kind and their limits
// differ.
constexpr auto TRANSVERSE_MERCATOR_XX = WithOrigin<XxT>({
    GAP,
    Of<&XxT::GetScale0, &XxT::SetScale0>(SCALE_FACTOR),
    GAP,
    Of<&XxT::GetZoneWidth, &XxT::SetZoneWidth>(ZONE_WIDTH),
    GAP,
    Of<&XxT::GetShiftdY, &XxT::SetShiftdY>(SHIFT_DY),
    Of<&XxT::GetShiftdX, &XxT::SetShiftdX>(SHIFT_DX),
    Of<&XxT::GetScale, &XxT::SetScale>(SECOND_SCALE),
});

// The three members must agree. `create` has to make the class for which `parameters` was built
// and whose kind is `kind`, as the setters cast to it unchecked.
struct ProjectionT {
    CVT::ProjectionKindT kind;
    std::unique_ptr<PrjT> (*create)();
    // Only a view, so the tables behind it need static storage.
    std::span<const ParameterT<PrjT>> parameters;
};

template <class P>
std::unique_ptr<PrjT> Create()
{
    return std::make_unique<P>();
}

/** In the order in which the user chooses among them. */
constexpr ProjectionT PROJECTIONS[] = {
    {CVT::PRJ_TRANSVERSE_MERCATOR, Create<TmT>, TRANSVERSE_MERCATOR},
    {CVT::PRJ_UTM, Create<UtmT>, UTM},
    {CVT::PRJ_OBLIQUE_MERCATOR, Create<ObliqueT>, OBLIQUE_MERCATOR},
    {CVT::PRJ_MERCATOR, Create<MercatorT>, MERCATOR},
    {CVT::PRJ_LAMBERT_1, Create<LambertT>, LAMBERT_1},
    {CVT::PRJ_LAMBERT_2, Create<Lambert2T>, LAMBERT_2},
    {CVT::PRJ_CASSINI_SOLDNER, Create<CVT::CassiniSoldnerPrjParamC>, ORIGIN<CVT::CassiniSoldnerPrjParamC>},
    {CVT::PRJ_POLAR_STEREOGRAPHIC, Create<PolarT>, POLAR},
    {CVT::PRJ_DOUBLE_STEREOGRAPHIC, Create<DoubleT>, DOUBLE},
    {CVT::PRJ_SKEWED_ORTHOMORPHIC, Create<RsoT>, SKEWED_ORTHOMORPHIC},
    {CVT::PRJ_TRANSVERSE_MERCATOR_XX, Create<XxT>, TRANSVERSE_MERCATOR_XX},
};

/** The first projection for kinds that cannot be entered. */
const ProjectionT& ProjectionOf(int kind)
{
    const auto* found = std::ranges::find(PROJECTIONS, kind, &ProjectionT::kind);
    // A record whose kind is not in the table thus still gets a full page. The kinds then differ
    // in beginning, which starts with a new parameter set.
    return found == std::end(PROJECTIONS) ? PROJECTIONS[0] : *found;
}

/** Name and kind stay at the top; below them stand the parameters of the kind. */
class ProjectionGeneralDialogC : public GUI::StandardDialogC, public OBS::CommandC {
public:
    ProjectionGeneralDialogC(ProjectionModelC& model, bool isNew)
        : m_oModel(model), m_poName(NewNameLine(model.GetRecord().GetName())),
          m_poKind(NewComboLine(GUI::IC_ComboBox, TYPE_TOK)),
          m_oKindObserver(this, &ProjectionGeneralDialogC::OnKind),
          m_oZoneObserver(this, &ProjectionGeneralDialogC::OnZone)
    {
        // The id of an item is the kind itself, so OnKind can hand the selected id straight to
        // ProjectionOf.
        for (const auto& projection : PROJECTIONS) {
            m_poKind->GetComboBoxInputCtrl()->AddItemTok(ProjectionKindTok(projection.kind), 0,
                                                         projection.kind);
        }
        // The kind can be chosen only while the projection is new; later its line takes no focus.
        if (!isNew)
            m_poKind->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
        SetHelpTok(PROJECTION_HELP_TOK);
        AddCtrlFix(m_poName);
        AddCtrlFix(m_poKind);
        InsertEmptyLineHalfFix();
        m_oKindObserver.Attach(m_poKind->GetSubject());
        show(ProjectionOf(model.GetRecord().GetProjectionKind()));
    }

    void UpdateData() override
    {
        // Changes a copy and stores it once at the end. The model must keep the old record until
        // entered has run, because that starts from the record's parameters.
        ODM::DbProjectionC projection = m_oModel.GetRecord();
        projection.SetName(m_poName->GetStringInputCtrl()->GetString());
        projection.SetProjectionParameters(*entered());
        m_oModel.SetRecord(projection);
    }

private:
    void show(const ProjectionT& projection)
    {
        // Set before anything else: beginning decides by it, and OnKind compares with it, so a
        // notice that SetSelectedId may send finds nothing new and does not build the page again.
        m_poShown = &projection;
        m_poKind->GetComboBoxInputCtrl()->SetSelectedId(projection.kind);
        m_oLines.Build(*this, projection.parameters);
        m_oLines.Show(*beginning());
        // Called by hand to bring the meridian in line with the zone on display. A zone of 0 would
        // give -183 degrees from the record, but its line shows zone 1, for which -177 is right.
        OnZone(GUI::BaseCtrlC::NTF_EDIT_END, 0);
        auto* zone = m_oLines.GetLine(ZONE);
        // Build has replaced the lines, so the observer has to move to the new zone line. Kinds
        // without a zone pass null.
        m_oZoneObserver.Attach(zone ? zone->GetSubject() : nullptr);
    }

    /** What the page begins with: the parameters of the record when it is of the kind shown, as some of them
     * have no line; else new ones. */
    std::unique_ptr<PrjT> beginning() const
    {
        // The clone keeps edits away from the record until UpdateData. Choosing another kind and
        // then the first one again brings back the numbers of the record, not those typed before.
        const auto& record = m_oModel.GetRecord();
        return record.GetProjectionKind() == m_poShown->kind ? record.GetProjectionParameters()->Clone()
                                                             : m_poShown->create();
    }

    // Starts afresh at each call, so numbers without a line or a setter keep their values from
    // beginning. The lines must have been built for m_poShown, since their setters expect its
    // class.
    std::unique_ptr<PrjT> entered() const
    {
        auto parameters = beginning();
        m_oLines.Read(*parameters);
        return parameters;
    }

    void OnKind(unsigned short code, unsigned long)
    {
        // Both sides point into PROJECTIONS, so comparing addresses is enough. Choosing the kind
        // already shown must not rebuild the lines, which would drop what was typed.
        const auto& chosen = ProjectionOf(m_poKind->GetComboBoxInputCtrl()->GetSelectedId());
        if (code == GUI::BaseCtrlC::NTF_SELECTION_CHANGED && &chosen != m_poShown)
            show(chosen);
    }

    /** The meridian follows the zone. */
    void OnZone(unsigned short code, unsigned long)
    {
        // The test for a zone line also guards the next line: only the UTM table has one, it has a
        // meridian too, and MeridianOfZone needs a UTM set. Typing zone 32 gives 32 * 6 - 183 = 9
        // degrees east.
        if (code == GUI::BaseCtrlC::NTF_EDIT_END && m_oLines.GetLine(ZONE))
            m_oLines.GetLine(CENTRAL_MERIDIAN)->SetNumber(MeridianOfZone(*entered()));
    }

    ProjectionModelC& m_oModel;
    GUI::ComboLineCtrlC* m_poName;
    GUI::ComboLineCtrlC* m_poKind;
    // Points into PROJECTIONS; null only until the constructor calls show.
    const ProjectionT* m_poShown = nullptr;
    ParameterLinesC<PrjT> m_oLines;
    OBS::ObserverC m_oKindObserver;
    OBS::ObserverC m_oZoneObserver;
};

/** Whether a Lambert projection has a cone: it has none when its parallel is the equator, or when two
 * parallels lie equally far north and south of it. */
bool HasCone(const PrjT& parameters)
{
    // One second of arc in radians, as 180 * 3600 = 648,000. Rounding could keep two opposite
    // parallels from adding up to exactly 0.
    constexpr double SECOND = pi / 648'000;
    // Both casts give null for other projections, which therefore count as having a cone.
    // Parallels of 30 and -30 degrees add up to 0 and fail; 30 and 45 pass.
    const auto* one = dynamic_cast<const LambertT*>(&parameters);
    const auto* two = dynamic_cast<const Lambert2T*>(&parameters);
    // Without a parallel of its own the projection touches at the origin.
    return one ? std::abs(one->GetPhi() == 0 ? one->GetPhi0() : one->GetPhi()) > SECOND
               : !two || std::abs(two->GetPhi1() + two->GetPhi2()) > SECOND;
}

class ProjectionPageControllerC : public DefinitionPageControllerC<ODM::DbProjectionC> {
    using DefinitionPageControllerC::DefinitionPageControllerC;

    // Catches what a single line cannot see, such as parallels that cancel each other.
    // IsWithinLimits makes the same test without a message.
    bool isSound(const ODM::DbProjectionC& projection) override
    {
        const bool isSound = HasCone(*projection.GetProjectionParameters());
        if (!isSound)
            ShowBox(MsgInfoC::eMsgTypeWarning, MSG_OTHER, PARALLELS_MSG_TOK);
        return isSound;
    }
};

}  // namespace

bool IsWithinLimits(const CVT::PrjParamC& projection)
{
    // National grids have no numbers that anybody enters.
    const auto* const found = std::ranges::find(PROJECTIONS, projection.GetKind(), &ProjectionT::kind);
    // A UTM zone of 0 was never set. A page shows it as zone 1; in a received system it is an error, because
    // the coordinates do not lie there.
    const auto* const utm = dynamic_cast<const UtmT*>(&projection);
    // The test for the end comes first, as `found` may be dereferenced only after it. The kind
    // also selects the table whose casts fit this projection.
    return found == std::end(PROJECTIONS) || (AreWithinLimits(found->parameters, projection) &&
                                              HasCone(projection) && !(utm && utm->GetZoneNumber() == 0));
}

GUI::ControllerC* NewPage(GUI::ControllerC* parent, const ODM::DbProjectionC& record,
                          const ODM::RefC<ODM::DbProjectionC>& stored)
{
    auto* model = new ProjectionModelC;
    // Must precede the dialog, whose constructor reads name, kind and parameters from the model.
    model->SetRecord(record);
    return new ProjectionPageControllerC(parent, model,
                                         new ProjectionGeneralDialogC(*model, !stored.IsInDB()), stored);
}

}  // namespace FWK
