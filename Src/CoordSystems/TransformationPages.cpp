/*
 * Describes the parameters of the kinds of transformation in constant tables and builds the pages
 * of a transformation record from them. The general page chooses the kind; the tabbed dialog
 * watches that choice and has the other two pages rebuilt from the row of the new kind. To update
 * the data, it starts from a copy of the record's parameters or from new ones, lets both pages
 * write their lines into it and puts the result into the model. The limit test and the default
 * parameters at the end draw on the same tables.
 */
#include "ParameterLines.h"
#include "RecordKinds.h"
#include "RecordPages.h"

#include "CoordSystems/FWK_RecordLimits.h"
#include "CoordSystems/FWK_RecordManagement.h"
#include "CoordSystems/FWK_RecordPickers.h"
#include "Settings/FWK_NewComboLine.h"

#include "GUI_TabbedDialog.h"
#include "OBS_Observer.h"
#include "Tokens/CoordSystems.h"

#include <numbers>

namespace FWK {

namespace {

using TrfT = CVT::TrfParamC;

constexpr double LENGTH = 999'999'999;
constexpr double SECONDS = 99'999'999.99999;
constexpr double SECONDS_IN_RADIAN = 648000 / std::numbers::pi;

double ToSeconds(double radians) { return radians * SECONDS_IN_RADIAN; }
double ToRadians(double seconds) { return seconds / SECONDS_IN_RADIAN; }

/** A scale factor is entered as what it differs from 1. */
double ToCorrection(double scale) { return scale == 0 ? 0 : scale - 1; }
// ToCorrection gives 0 for a scale of 0 instead of -1, and ToScale turns that into 1. Other values
// return as they were: 1.000005 becomes 0.000005 and then 1.000005 again.
double ToScale(double correction) { return correction + 1; }

constexpr NumberKindT Length(unsigned short label) { return {label, GUI::IC_Distance, -LENGTH, LENGTH, 4}; }
/** Small coefficients move far points by metres: all their decimals are shown. */
constexpr NumberKindT Plain(unsigned short label, int decimals = 4)
{
    return {label, GUI::IC_FlexFloating, -LENGTH, LENGTH, decimals};
}
// Angles are stored in radians and entered in seconds. The two functions have the same type, so
// the compiler would accept them swapped: the one towards the page comes first, the one towards
// the record second.
constexpr NumberKindT Rotation(unsigned short label, int decimals)
{
    return {label, GUI::IC_Value, -SECONDS, SECONDS, decimals, ToSeconds, ToRadians};
}
constexpr NumberKindT Scale(int decimals)
{
    return {SCALE_TOK, GUI::IC_Fraction, -999.9999999999, 999.9999999999, decimals, ToCorrection, ToScale};
}
// The line works with a number, not with a text, and OnModel compares that number with a constant
// of the model. The order of the two labels therefore matters.
constexpr NumberKindT Choice(unsigned short label, unsigned short first, unsigned short second)
{
    return {.label = label, .input = GUI::IC_ComboBox, .low = 1, .choices = {first, second}};
}

constexpr NumberKindT SHIFT_DX = Length(SHIFT_DX_TOK);
constexpr NumberKindT SHIFT_DY = Length(SHIFT_DY_TOK);
// Published shifts often lead from the local datum to WGS84; the labels say that these lead to the local one.
constexpr NumberKindT TO_LOCAL_DX = Length(TO_LOCAL_DX_TOK);
constexpr NumberKindT TO_LOCAL_DY = Length(TO_LOCAL_DY_TOK);
constexpr NumberKindT TO_LOCAL_DZ = Length(TO_LOCAL_DZ_TOK);
constexpr NumberKindT ROTATION_X = Rotation(ROTATION_X_TOK, 8);
constexpr NumberKindT ROTATION_Y = Rotation(ROTATION_Y_TOK, 8);
constexpr NumberKindT ROTATION_Z = Rotation(ROTATION_Z_TOK, 8);
constexpr NumberKindT SCALE_3D = Scale(6);
constexpr NumberKindT ROTATION = Rotation(ROTATION_TOK, 5);
constexpr NumberKindT SCALE_2D = Scale(4);
constexpr NumberKindT A0 = Length(A0_TOK);
constexpr NumberKindT A1 = Plain(A1_TOK);
constexpr NumberKindT A2 = Plain(A2_TOK);
constexpr NumberKindT B0 = Length(B0_TOK);
constexpr NumberKindT B1 = Plain(B1_TOK);
constexpr NumberKindT B2 = Plain(B2_TOK);
constexpr NumberKindT PARAMETER_A = Plain(PARAMETER_A_TOK);
constexpr NumberKindT PARAMETER_B = Plain(PARAMETER_B_TOK);
constexpr NumberKindT PARAMETER_C = Length(PARAMETER_C_TOK);
constexpr NumberKindT A11 = Plain(A11_TOK);
constexpr NumberKindT A12 = Plain(A12_TOK);
constexpr NumberKindT A21 = Plain(A21_TOK);
constexpr NumberKindT A22 = Plain(A22_TOK);
constexpr NumberKindT A31 = Plain(A31_TOK);
constexpr NumberKindT A32 = Plain(A32_TOK);

// HEIGHTS, MODEL and the three rotation origins also serve as keys: the third page finds its lines
// by passing these constants to GetLine. Changing one in a table therefore affects Build, OnModel
// or originLines too.
constexpr NumberKindT HEIGHTS = Choice(HEIGHT_KIND_TOK, ELLIPSOIDAL_TOK, ORTHOMETRIC_TOK);
constexpr NumberKindT MODEL = Choice(MODEL_TOK, COORDINATE_ORIGIN_TOK, ROTATION_ORIGIN_TOK);
constexpr NumberKindT ORIGIN_X = Length(ROTATION_ORIGIN_X_TOK);
constexpr NumberKindT ORIGIN_Y = Length(ROTATION_ORIGIN_Y_TOK);
constexpr NumberKindT ORIGIN_Z = Length(ROTATION_ORIGIN_Z_TOK);
constexpr NumberKindT X0 = Length(ORIGIN_X0_TOK);
constexpr NumberKindT Y0 = Length(ORIGIN_Y0_TOK);
constexpr NumberKindT PHI0{ORIGIN_PHI_TOK, GUI::IC_Latitude, -std::numbers::pi, std::numbers::pi};
constexpr NumberKindT LAMBDA0{ORIGIN_LAMBDA_TOK, GUI::IC_Longitude, -2 * std::numbers::pi,
                              2 * std::numbers::pi};
constexpr NumberKindT SIGMA_XY = Plain(SIGMA_XY_TOK, 3);
constexpr NumberKindT SIGMA_H = Plain(SIGMA_H_TOK, 3);
constexpr NumberKindT REACH{CHARACTERISTIC_DISTANCE_TOK, GUI::IC_Distance, -LENGTH, LENGTH, 3};

// The accessors belong to a derived class while the entry is typed for TrfT, so an entry may be
// applied to a set of its own class alone. The pages keep to this by taking table and set from the
// same kind.
template <auto get, auto set>
constexpr ParameterT<TrfT> Of(const NumberKindT& kind)
{
    return Parameter<TrfT, get, set>(kind);
}

// An entry without kind and accessors, which separates groups of lines in the tables. Code that
// walks a table has to recognise it before it uses an accessor.
constexpr ParameterT<TrfT> GAP{};

using Helmert3dT = CVT::Helmert3dTrfParamC;
constexpr ParameterT<TrfT> HELMERT_3D[] = {
    Of<&Helmert3dT::GetShiftdX, &Helmert3dT::SetShiftdX>(TO_LOCAL_DX),
    Of<&Helmert3dT::GetShiftdY, &Helmert3dT::SetShiftdY>(TO_LOCAL_DY),
    Of<&Helmert3dT::GetShiftdZ, &Helmert3dT::SetShiftdZ>(TO_LOCAL_DZ),
    GAP,
    Of<&Helmert3dT::GetRotationX, &Helmert3dT::SetRotationX>(ROTATION_X),
    Of<&Helmert3dT::GetRotationY, &Helmert3dT::SetRotationY>(ROTATION_Y),
    Of<&Helmert3dT::GetRotationZ, &Helmert3dT::SetRotationZ>(ROTATION_Z),
    GAP,
    Of<&Helmert3dT::GetScale, &Helmert3dT::SetScale>(SCALE_3D),
};
constexpr ParameterT<TrfT> HELMERT_3D_MORE[] = {
    Of<&Helmert3dT::GetHeightKind, &Helmert3dT::SetHeightKind>(HEIGHTS),
    GAP,
    Of<&Helmert3dT::GetModelKind, &Helmert3dT::SetModelKind>(MODEL),
    Of<&Helmert3dT::GetRotationOriginalX, &Helmert3dT::SetRotationOriginalX>(ORIGIN_X),
    Of<&Helmert3dT::GetRotationOriginalY, &Helmert3dT::SetRotationOriginalY>(ORIGIN_Y),
    Of<&Helmert3dT::GetRotationOriginalZ, &Helmert3dT::SetRotationOriginalZ>(ORIGIN_Z),
};

using Helmert2dT = CVT::Helmert2dTrfParamC;
constexpr ParameterT<TrfT> HELMERT_2D[] = {
    Of<&Helmert2dT::GetShiftdX, &Helmert2dT::SetShiftdX>(SHIFT_DX),
    Of<&Helmert2dT::GetShiftdY, &Helmert2dT::SetShiftdY>(SHIFT_DY),
    GAP,
    Of<&Helmert2dT::GetRotation, &Helmert2dT::SetRotation>(ROTATION),
    GAP,
    Of<&Helmert2dT::GetScale, &Helmert2dT::SetScale>(SCALE_2D),
};
constexpr ParameterT<TrfT> HELMERT_2D_MORE[] = {
    Of<&Helmert2dT::GetModelKind, &Helmert2dT::SetModelKind>(MODEL),
    Of<&Helmert2dT::GetRotationOriginalX, &Helmert2dT::SetRotationOriginalX>(ORIGIN_X),
    Of<&Helmert2dT::GetRotationOriginalY, &Helmert2dT::SetRotationOriginalY>(ORIGIN_Y),
};

using Affine2dT = CVT::Affine2dTrfParamC;
constexpr ParameterT<TrfT> AFFINE_2D[] = {
    Of<&Affine2dT::GetA0, &Affine2dT::SetA0>(A0), Of<&Affine2dT::GetA1, &Affine2dT::SetA1>(A1),
    Of<&Affine2dT::GetA2, &Affine2dT::SetA2>(A2), GAP,
    Of<&Affine2dT::GetB0, &Affine2dT::SetB0>(B0), Of<&Affine2dT::GetB1, &Affine2dT::SetB1>(B1),
    Of<&Affine2dT::GetB2, &Affine2dT::SetB2>(B2),
};
constexpr ParameterT<TrfT> AFFINE_2D_MORE[] = {
    Of<&Affine2dT::GetX0, &Affine2dT::SetX0>(X0),
    Of<&Affine2dT::GetY0, &Affine2dT::SetY0>(Y0),
};

using HeightT = CVT::Approx1dTrfParamC;
constexpr ParameterT<TrfT> HEIGHT_1D[] = {
    Of<&HeightT::GetParA, &HeightT::SetParA>(PARAMETER_A),
    Of<&HeightT::GetParB, &HeightT::SetParB>(PARAMETER_B),
    Of<&HeightT::GetParC, &HeightT::SetParC>(PARAMETER_C),
};
constexpr ParameterT<TrfT> HEIGHT_1D_MORE[] = {
    Of<&HeightT::GetHeightKind, &HeightT::SetHeightKind>(HEIGHTS),
    GAP,
    Of<&HeightT::GetX0, &HeightT::SetX0>(X0),
    Of<&HeightT::GetY0, &HeightT::SetY0>(Y0),
};

using HybridT = ODM::DbHybrid3dTrfParamC;
// A hybrid transformation has no numbers for the second page; its two parts are lines that
// TransformationParameterDialogC adds itself.
constexpr ParameterT<TrfT> HYBRID_MORE[] = {Of<&HybridT::GetHeightKind, &HybridT::SetHeightKind>(HEIGHTS)};

using Affine3dT = CVT::AffineCol3dTrfParamC;
constexpr ParameterT<TrfT> AFFINE_3D[] = {
    Of<&Affine3dT::GetX0, &Affine3dT::SetX0>(TO_LOCAL_DX),
    Of<&Affine3dT::GetY0, &Affine3dT::SetY0>(TO_LOCAL_DY),
    Of<&Affine3dT::GetZ0, &Affine3dT::SetZ0>(TO_LOCAL_DZ),
    GAP,
    Of<&Affine3dT::GetA11, &Affine3dT::SetA11>(A11),
    Of<&Affine3dT::GetA12, &Affine3dT::SetA12>(A12),
    Of<&Affine3dT::GetA21, &Affine3dT::SetA21>(A21),
    Of<&Affine3dT::GetA22, &Affine3dT::SetA22>(A22),
    Of<&Affine3dT::GetA31, &Affine3dT::SetA31>(A31),
    Of<&Affine3dT::GetA32, &Affine3dT::SetA32>(A32),
};
constexpr ParameterT<TrfT> AFFINE_3D_MORE[] = {
    Of<&Affine3dT::GetHeightKind, &Affine3dT::SetHeightKind>(HEIGHTS),
    Of<&Affine3dT::GetPhi0, &Affine3dT::SetPhi0>(PHI0),
    Of<&Affine3dT::GetLambda0, &Affine3dT::SetLambda0>(LAMBDA0),
    Of<&Affine3dT::GetSigXY, &Affine3dT::SetSigXY>(SIGMA_XY),
    Of<&Affine3dT::GetSigH, &Affine3dT::SetSigH>(SIGMA_H),
    Of<&Affine3dT::GetCharDist, &Affine3dT::SetCharDist>(REACH),
};

// One row ties a kind to the function that makes its default parameters and to the lines of the
// second and third page. IsWithinLimits tests `parameters` but not `more`. The spans refer to the
// constant tables above, so a pointer to a row stays valid for the whole run.
struct TransformationT {
    CVT::TransformationKindT kind;
    std::unique_ptr<TrfT> (*create)();
    std::span<const ParameterT<TrfT>> parameters;
    std::span<const ParameterT<TrfT>> more;
};

template <class P>
std::unique_ptr<TrfT> Create()
{
    return std::make_unique<P>();
}

/** In the order in which the user chooses among them. */
constexpr TransformationT TRANSFORMATIONS[] = {
    {CVT::TRF_HELMERT_3D, Create<Helmert3dT>, HELMERT_3D, HELMERT_3D_MORE},
    {CVT::TRF_HYBRID_3D, Create<HybridT>, {}, HYBRID_MORE},
    {CVT::TRF_AFFINE_3D, Create<Affine3dT>, AFFINE_3D, AFFINE_3D_MORE},
    {CVT::TRF_HELMERT_2D, Create<Helmert2dT>, HELMERT_2D, HELMERT_2D_MORE},
    {CVT::TRF_AFFINE_2D, Create<Affine2dT>, AFFINE_2D, AFFINE_2D_MORE},
    {CVT::TRF_HEIGHT_APPROXIMATION, Create<HeightT>, HEIGHT_1D, HEIGHT_1D_MORE},
};

/** The first transformation for a record that has no parameters yet. */
const TransformationT& TransformationOf(int kind)
{
    // A kind that has no row yields the first one, TRF_HELMERT_3D, so callers need no test for a
    // missing row.
    const auto* found = std::ranges::find(TRANSFORMATIONS, kind, &TransformationT::kind);
    return found == std::end(TRANSFORMATIONS) ? TRANSFORMATIONS[0] : *found;
}

class TransformationGeneralDialogC : public GUI::StandardDialogC {
public:
    /** `listed` holds the kind that the list behind this page shows, and a new transformation is of that
     * kind; null when the list shows all kinds. */
    TransformationGeneralDialogC(const ODM::DbTransformationC& record, bool isNew,
                                 const ODM::DbTrfKindFilterC* listed)
        : m_poName(NewNameLine(record.GetName())), m_poKind(NewComboLine(GUI::IC_ComboBox, TYPE_TOK))
    {
        const int shown = TransformationOf(record.GetTransformationKind()).kind;
        auto* kinds = m_poKind->GetComboBoxInputCtrl();
        for (const auto& transformation : TRANSFORMATIONS) {
            // Only control points give an affine transformation in space.
            const bool isOffered = transformation.kind != CVT::TRF_AFFINE_3D &&
                                   (!listed || listed->GetKind() == transformation.kind);
            // The record's own kind is added even if it is not offered. A record of kind
            // TRF_AFFINE_3D thus shows its type, while a Helmert one has no such item in its list.
            // The selection below relies on the item being there.
            if (isOffered || shown == transformation.kind)
                kinds->AddItemTok(TransformationKindTok(transformation.kind), 0, transformation.kind);
        }
        kinds->SetSelectedId(static_cast<short>(shown));
        if (!isNew)
            m_poKind->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
        SetHelpTok(TRANSFORMATION_GENERAL_HELP_TOK);
        AddCtrl(m_poName);
        InsertEmptyLine();
        AddCtrl(m_poKind);
    }

    StringC GetName() const { return m_poName->GetStringInputCtrl()->GetString(); }
    const TransformationT& GetKind() const
    {
        // The items were added with the kind as their id, so the selected id is the kind itself.
        return TransformationOf(m_poKind->GetComboBoxInputCtrl()->GetSelectedId());
    }
    OBS::SubjectC* GetKindSubject() { return m_poKind->GetSubject(); }

private:
    GUI::ComboLineCtrlC* m_poName;
    GUI::ComboLineCtrlC* m_poKind;
};

/** A choice of one of the two transformations of which a hybrid one consists. */
class PartLineC : public TransformationComboLineC {
public:
    PartLineC(unsigned short label, CVT::TransformationKindT kind)
        : RecordComboLineC(nullptr, new ODM::DbTrfKindFilterC(kind))
    {
        GetTextCtrl()->SetTextTok(label);
    }

    void Show(const ODM::DbTransformationRefC& part)
    {
        auto* box = GetRecordBox();
        // Ptr is tested first because an unset part has no name to read. A part whose name is not
        // in the list is shown as <None> too.
        if (!part.Ptr() || !box->SetSelectedStr(part->GetName(), false))
            box->SetSelectedStr(StringC(0, NONE_TOK), false);
    }
    ODM::DbTransformationRefC Read() const { return GetRecordBox()->GetSelected(); }
};

/** What makes up the transformation. F5 brings back the values that change nothing. */
class TransformationParameterDialogC : public GUI::StandardDialogC {
public:
    TransformationParameterDialogC() { SetFunctionKey(KEY_F5, FKDef(VALUES_KEY_TOK, this)); }

    // Runs again when the kind changes. The part lines of the former kind go first, and the values
    // are shown last, when the lines for them exist. Both part pointers are set or null together,
    // and after a build they are set exactly when the kind is hybrid, so testing m_poLocation
    // stands for both and for the kind.
    void Build(const TransformationT& transformation, const TrfT& shown)
    {
        m_poTransformation = &transformation;
        if (m_poLocation) {
            std::exchange(m_poLocation, nullptr)->Destroy();
            std::exchange(m_poHeight, nullptr)->Destroy();
        }
        m_oLines.Build(*this, transformation.parameters);
        if (transformation.kind == CVT::TRF_HYBRID_3D) {
            AddCtrl(m_poLocation = new PartLineC(LOCATION_TRF_TOK, CVT::TRF_HELMERT_2D));
            AddCtrl(m_poHeight = new PartLineC(HEIGHT_TRF_TOK, CVT::TRF_HEIGHT_APPROXIMATION));
        }
        show(shown);
    }

    void Read(TrfT& parameters) const
    {
        m_oLines.Read(parameters);
        if (m_poLocation) {
            // The cast holds because the tabbed dialog passes a set of the chosen kind, the same
            // kind for which Build added the part lines.
            auto& hybrid = static_cast<HybridT&>(parameters);
            hybrid.SetLocationTransformation(m_poLocation->Read());
            hybrid.SetHeightTransformation(m_poHeight->Read());
        }
    }

    // m_poTransformation is null until Build has run, which the tabbed dialog brings about in its
    // constructor. The new set lives until show returns.
    void OnF5Pressed() override { show(*m_poTransformation->create()); }

private:
    void show(const TrfT& parameters)
    {
        m_oLines.Show(parameters);
        if (m_poLocation) {
            const auto& hybrid = static_cast<const HybridT&>(parameters);
            m_poLocation->Show(hybrid.GetLocationTransformation());
            m_poHeight->Show(hybrid.GetHeightTransformation());
        }
    }

    const TransformationT* m_poTransformation = nullptr;
    ParameterLinesC<TrfT> m_oLines;
    PartLineC* m_poLocation = nullptr;
    PartLineC* m_poHeight = nullptr;
};

/** Heights and origins. The rotation origin is there while the transformation turns about it. */
class TransformationMoreDialogC : public GUI::StandardDialogC, public OBS::CommandC {
public:
    explicit TransformationMoreDialogC(bool isNew)
        : m_bIsNew(isNew), m_oModelObserver(this, &TransformationMoreDialogC::OnModel)
    {
    }

    void Build(const TransformationT& transformation, const TrfT& shown)
    {
        m_oLines.Build(*this, transformation.more);
        m_oLines.Show(shown);
        // The kind of heights can be chosen for a new transformation alone. Kinds without such a
        // line yield null here.
        if (auto* heights = m_oLines.GetLine(HEIGHTS); heights && !m_bIsNew)
            heights->SetCtrlState(CS_Disabled);
        auto* model = m_oLines.GetLine(MODEL);
        // The rebuilt lines bring a new subject, or none for kinds without a model, such as
        // TRF_AFFINE_2D. Show has run before the observer is attached, so OnModel is called by
        // hand to set up the origin lines and F5.
        m_oModelObserver.Attach(model ? model->GetSubject() : nullptr);
        OnModel(GUI::BaseCtrlC::NTF_SELECTION_CHANGED, 0);
    }

    void Read(TrfT& parameters) const { m_oLines.Read(parameters); }

    void OnF5Pressed() override
    {
        // Sets back the origin alone; heights and model keep what the user chose.
        for (auto* line : originLines())
            line->SetNumber(0);
    }

private:
    static constexpr auto CS_Disabled = GUI::BaseCtrlC::CS_Disabled;

    // Gives three lines for TRF_HELMERT_3D, two for TRF_HELMERT_2D and none for the other kinds,
    // so the callers need not know the kind.
    std::vector<NumberLineC*> originLines() const
    {
        std::vector<NumberLineC*> lines;
        for (const auto* kind : {&ORIGIN_X, &ORIGIN_Y, &ORIGIN_Z})
            if (auto* line = m_oLines.GetLine(*kind))
                lines.push_back(line);
        return lines;
    }

    void OnModel(unsigned short code, unsigned long)
    {
        if (code != GUI::BaseCtrlC::NTF_SELECTION_CHANGED)
            return;
        const auto* model = m_oLines.GetLine(MODEL);
        // Without a model line the result is false, which also takes F5 away for kinds that have
        // no rotation origin.
        const bool aboutOrigin = model && int(model->GetNumber()) == CVT::MODEL_MOLODENSKY_BADEKAS;
        for (auto* line : originLines())
            line->SetInvisible(!aboutOrigin);
        SetFunctionKey(KEY_F5, aboutOrigin ? FKDef(VALUES_KEY_TOK, this) : FKDef());
    }

    bool m_bIsNew;
    ParameterLinesC<TrfT> m_oLines;
    OBS::ObserverC m_oModelObserver;
};

/** The second and third page follow the kind that is chosen on the first. */
class TransformationTabbedDialogC : public GUI::TabbedDialogC, public OBS::CommandC {
public:
    TransformationTabbedDialogC(TransformationModelC& model, bool isNew, const ODM::DbTrfKindFilterC* listed)
        : m_oModel(model), m_poGeneral(new TransformationGeneralDialogC(model.GetRecord(), isNew, listed)),
          m_poMore(new TransformationMoreDialogC(isNew)),
          m_oKindObserver(this, &TransformationTabbedDialogC::OnKind)
    {
        SetHelpTok(TRANSFORMATION_HELP_TOK);
        AddPage(m_poGeneral, GENERAL_TAB_TOK);
        AddPage(m_poParameters, PARAMETERS_TAB_TOK);
        AddPage(m_poMore, MORE_TAB_TOK);
        // The general page made its selection before the observer is attached, so the first build
        // is started by hand. Without it the other pages would have no lines, and F5 no
        // transformation to take values from.
        m_oKindObserver.Attach(m_poGeneral->GetKindSubject());
        OnKind(GUI::BaseCtrlC::NTF_SELECTION_CHANGED, 0);
    }

    void UpdateData() override
    {
        const auto parameters = beginning();
        m_poParameters->Read(*parameters);
        m_poMore->Read(*parameters);
        // Working on a copy of the record keeps what the pages do not show, and the model changes
        // in one step at the end.
        ODM::DbTransformationC transformation = m_oModel.GetRecord();
        transformation.SetName(m_poGeneral->GetName());
        transformation.SetTransformationParameters(*parameters);
        m_oModel.SetRecord(transformation);
    }

private:
    void OnKind(unsigned short code, unsigned long)
    {
        if (code != GUI::BaseCtrlC::NTF_SELECTION_CHANGED)
            return;
        // The set comes from the record and not from the lines, so edits are lost when the kind
        // changes: going from one kind to another and back shows the record's values again.
        const auto shown = beginning();
        m_poParameters->Build(m_poGeneral->GetKind(), *shown);
        m_poMore->Build(m_poGeneral->GetKind(), *shown);
    }

    /** What the page begins with: the parameters of the record when it is of the chosen kind, as some of them
     * have no line; else new ones. */
    std::unique_ptr<TrfT> beginning() const
    {
        const auto& kind = m_poGeneral->GetKind();
        const auto& record = m_oModel.GetRecord();
        // A record whose kind has no row differs from the chosen row, so its parameters, which may
        // be missing, are not touched. Clone gives the caller a set of its own, so reading lines
        // into it leaves the record as it is.
        return record.GetTransformationKind() == kind.kind ? record.GetTransformationParameters()->Clone()
                                                           : kind.create();
    }

    // Held by reference, so the model has to outlive the dialog.
    TransformationModelC& m_oModel;
    TransformationGeneralDialogC* m_poGeneral;
    TransformationParameterDialogC* m_poParameters = new TransformationParameterDialogC;
    TransformationMoreDialogC* m_poMore;
    OBS::ObserverC m_oKindObserver;
};

}  // namespace

bool IsWithinLimits(const TrfT& transformation)
{
    // Searches itself instead of calling TransformationOf, whose fallback would apply the
    // accessors of a Helmert set to another class. A kind without a row passes as within limits.
    const auto* const found =
        std::ranges::find(TRANSFORMATIONS, transformation.GetKind(), &TransformationT::kind);
    return found == std::end(TRANSFORMATIONS) || AreWithinLimits(found->parameters, transformation);
}

std::unique_ptr<TrfT> NewParameters(int kind) { return TransformationOf(kind).create(); }

GUI::ControllerC* NewPage(GUI::ControllerC* parent, const ODM::DbTransformationC& record,
                          const ODM::RefC<ODM::DbTransformationC>& stored)
{
    auto* model = new TransformationModelC;
    model->SetRecord(record);
    // The parent may be something other than this list, and the list may have no filter; in both
    // cases `listed` is null and the choice is not narrowed to one kind.
    const auto* list = dynamic_cast<RecordManagementControllerC<ODM::DbTransformationC>*>(parent);
    const auto* listed = dynamic_cast<const ODM::DbTrfKindFilterC*>(list ? list->GetFilter() : nullptr);
    // Dialog and controller share one model, through which the result of UpdateData reaches the
    // controller. A record that is not in the database counts as new, which opens the choice of
    // type and heights.
    return new DefinitionPageControllerC<ODM::DbTransformationC>(
        parent, model, new TransformationTabbedDialogC(*model, !stored.IsInDB(), listed), stored);
}

}  // namespace FWK
