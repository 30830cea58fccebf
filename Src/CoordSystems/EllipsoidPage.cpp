/*
 * Lets the user enter an ellipsoid and tells which ellipsoids are plausible. NewPage puts the
 * record into a model that the page and its controller share; the page fills its lines from this
 * model when it is built, and UpdateData writes them back into it. The same limits bound the input
 * lines and IsPossibleEllipsoid, which systems received with the corrections have to pass as well.
 */
#include "RecordKinds.h"
#include "RecordPages.h"

#include "CoordSystems/FWK_RecordLimits.h"
#include "Settings/FWK_NewComboLine.h"

#include "GUI_StandardDialog.h"
#include "Tokens/CoordSystems.h"

namespace FWK {

namespace {

/** Metres of the semi-major axis, and the inverse flattening. */
constexpr double AXIS_MIN = 6'300'000, AXIS_MAX = 6'400'000, INVERSE_MIN = 270, INVERSE_MAX = 310;

class EllipsGeneralDialogC : public GUI::StandardDialogC {
public:
    explicit EllipsGeneralDialogC(EllipsModelC& model)
        : m_oModel(model), m_poName(NewNameLine(model.GetRecord().GetName())),
          m_poAxis(NewComboLine(GUI::IC_Distance, SEMI_MAJOR_AXIS_TOK)),
          m_poFlattening(NewComboLine(GUI::IC_Floating, INVERSE_FLATTENING_TOK))
    {
        m_poAxis->GetDistanceInputCtrl()->SetRangeStd(AXIS_MIN, AXIS_MAX);
        m_poFlattening->GetFloatInputCtrl()->SetDecimalPlaces(8);
        m_poFlattening->GetFloatInputCtrl()->SetRange(INVERSE_MIN, INVERSE_MAX);
        // A flattening of 0 has no inverse, so neither line is given a value then.
        if (const auto& ellipsoid = model.GetRecord(); ellipsoid.GetFlattening() > 0) {
            m_poAxis->GetDistanceInputCtrl()->SetValueStd(ellipsoid.GetSemiMajorAxis());
            m_poFlattening->GetFloatInputCtrl()->SetDouble(1 / ellipsoid.GetFlattening());
        }
        SetHelpTok(ELLIPSOID_HELP_TOK);
        AddCtrl(m_poName);
        InsertEmptyLineHalf();
        AddCtrl(m_poAxis);
        AddCtrl(m_poFlattening);
    }

    void UpdateData() override
    {
        // Starts from a copy of the model's record, so that what the page does not show is kept.
        ODM::DbEllipsoidC ellipsoid = m_oModel.GetRecord();
        ellipsoid.SetName(m_poName->GetStringInputCtrl()->GetString());
        ellipsoid.SetSemiMajorAxis(m_poAxis->GetDistanceInputCtrl()->GetValueStd());
        // The line holds the inverse: an entry of 300 is stored as 1 / 300, about 0.00333.
        ellipsoid.SetFlattening(1 / m_poFlattening->GetFloatInputCtrl()->GetDouble());
        ellipsoid.ModifyStatus(0, ODM::CS_PREDEFINED);
        m_oModel.SetRecord(ellipsoid);
    }

private:
    EllipsModelC& m_oModel;
    GUI::ComboLineCtrlC* m_poName;
    GUI::ComboLineCtrlC* m_poAxis;
    GUI::ComboLineCtrlC* m_poFlattening;
};

}  // namespace

bool IsPossibleEllipsoid(double semiMajorAxis, double flattening)
{
    // The largest inverse gives the smallest flattening, so the limits change places: 310 and 270
    // allow about 0.003226 to 0.003704. An inverse of 298.257 (0.003353) passes, a sphere with
    // flattening 0 does not.
    return AXIS_MIN <= semiMajorAxis && semiMajorAxis <= AXIS_MAX && 1 / INVERSE_MAX <= flattening &&
           flattening <= 1 / INVERSE_MIN;
}

GUI::ControllerC* NewPage(GUI::ControllerC* parent, const ODM::DbEllipsoidC& record,
                          const ODM::RefC<ODM::DbEllipsoidC>& stored)
{
    // The page keeps a reference to this model, so the model has to live as long as the page.
    auto* model = new EllipsModelC;
    model->SetRecord(record);
    return new DefinitionPageControllerC<ODM::DbEllipsoidC>(parent, model, new EllipsGeneralDialogC(*model),
                                                            stored);
}

}  // namespace FWK
