/**
 * A program that surveys: it has all that the survey with the receiver has, and tells of each point how far
 * it lies above a design height. It adds a setting, a page, and a value that is stored with the point.
 */

#include "Framework/FWK_ApplicationCommand.h"
#include "Survey/GPM_SurveyController.h"

#include "CPI_Archive.h"
#include "CPI_Results.h"
#include "CVT_Converter.h"
#include "LOD_Apps.h"
#include "ODM/Points.h"

#include <optional>

namespace {

constexpr unsigned long APPLICATION = 12501;

enum TextT : unsigned short { NAME = 1, PAGE, DESIGN, ABOVE };

LOD::APP::DescriptionT Describe()
{
    LOD::APP::DescriptionT description;
    description.id = APPLICATION;
    description.displayName = "Grade check";
    description.version = LOD::APP::VersionC(1, 0);
    return description;
}

const LOD::APP::RegistrationC s_registration(Describe());

/** The design height, kept in the configuration set that the user works with. */
class DesignC {
public:
    DesignC()
    {
        CPI::ConfigSetArchiveC record(APPLICATION, 1);
        if (record.Load())
            record >> m_dHeight;
    }

    double GetHeight() const { return m_dHeight; }
    bool SetHeight(double height)
    {
        m_dHeight = height;
        CPI::ConfigSetArchiveC record(APPLICATION, 1);
        record << height;
        return record.Store();
    }

    /** Metres from the design height up to the position. Heights are those of the job: with a geoid model,
     * above the sea. Nothing when the position has no height: four satellites give none. */
    std::optional<double> Above(SDI::PositionC position) const
    {
        constexpr int WITH_HEIGHT = 3;
        bool isInGrid = false;
        try {
            const CVT::ActiveCoordSysC system;
            system.Convert2LocalGridPosition(position, position);
            isInGrid = true;
            system.Transform2OrthoHgt(position);
        } catch (const CVT::ErrorC&) {
            // Without a projection the height stays that above the ellipsoid. Beyond the geoid model there is
            // no height.
            if (isInGrid)
                return std::nullopt;
        }
        if (position.GetNumOfDimensions() < WITH_HEIGHT)
            return std::nullopt;
        return position.GetOrd3() - m_dHeight;
    }

private:
    double m_dHeight = 0;
};

/** Shared by the page and the results: either may be the last that needs it. */
using DesignPtrT = std::shared_ptr<DesignC>;

class PageC : public OBS::CommandC, public GUI::StandardDialogC {
public:
    PageC(GPM::SurveyModelC& survey, DesignPtrT design)
        : m_oSurvey(survey), m_spDesign(std::move(design)), m_poDesign(addHeight(1, DESIGN)),
          m_poAbove(addHeight(2, ABOVE))
    {
        SetCaptionTok(PAGE, APPLICATION);
        m_poAbove->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
        m_poAbove->GetDistanceInputCtrl()->SetEmptyAllowed(true);
        m_oObservers.Attach(m_poDesign->GetSubject(), this, &PageC::OnEntered);
        m_oObservers.Attach(survey.GetPositionSubject(), this, &PageC::OnPosition);
        m_oObservers.Attach(survey.GetStaticAntHeightSubject(), this, &PageC::OnPosition);
    }

    void RefreshControls() override
    {
        m_poDesign->GetDistanceInputCtrl()->SetValueStd(m_spDesign->GetHeight());
        showAbove();
        StandardDialogC::RefreshControls();
    }

private:
    GUI::ComboLineCtrlC* addHeight(long id, unsigned short label)
    {
        auto* const line = new GUI::ComboLineCtrlC(GUI::IC_Distance, id);
        line->GetTextCtrl()->SetTextTok(label, APPLICATION);
        AddCtrl(line);
        return line;
    }

    void OnEntered(unsigned short code, unsigned long)
    {
        if (code == GUI::BaseCtrlC::NTF_EDIT_END &&
            m_poDesign->Validate() == GUI::InputValidationC::RES_Valid)
            m_spDesign->SetHeight(m_poDesign->GetDistanceInputCtrl()->GetValueStd());
        OnPosition(0, 0);
    }

    /** Shows only the result anew: the user may be typing the design height. */
    void OnPosition(unsigned short, unsigned long) { showAbove(); }

    void showAbove()
    {
        auto& shown = *m_poAbove->GetDistanceInputCtrl();
        if (const auto above = m_spDesign->Above(m_oSurvey.GetPosition()))
            shown.SetValueStd(*above - antennaEnteredSince());
        else
            shown.SetEmpty();
    }

    /** How much higher the antenna was entered since the measurement. A height typed after STOP corrects the
     * position when it is stored. */
    double antennaEnteredSince() const
    {
        SDI::GPSAntHeightC measured;
        m_oSurvey.GetMeasData().GetAntHeight(measured);
        return m_oSurvey.GetStaticAntHeight().GetVertAntHeight() - measured.GetVertAntHeight();
    }

    GPM::SurveyModelC& m_oSurvey;
    DesignPtrT m_spDesign;
    GUI::ComboLineCtrlC* m_poDesign;
    GUI::ComboLineCtrlC* m_poAbove;
    OBS::ObserverListC m_oObservers;
};

/** Stores the points, each with its height above the design. The value is stored with its point or not at
 * all. */
class ResultsC : public GPM::MeasResultsC {
public:
    explicit ResultsC(DesignPtrT design) : m_spDesign(std::move(design)) {}

private:
    bool StoreMeasData(ODM::DbTechnicalPointC* point, bool repeated) override
    {
        if (const auto above = m_spDesign->Above(point->GetPosition()))
            point->GetGenericResult()->SetVariant(L"AboveDesign", {ODM::DbVariantC::VT_Double, *above});
        return GPM::MeasResultsC::StoreMeasData(point, repeated);
    }

    DesignPtrT m_spDesign;
};

class GradeCheckC : public GPM::SurveyControllerGpsC {
public:
    GradeCheckC() { SetMeasResults(new ResultsC(m_spDesign)); }

    void OnInitController() override
    {
        SurveyControllerGpsC::OnInitController();
        GetSurveyDialog()->AddPage(new PageC(*GetModel(), m_spDesign), PAGE, APPLICATION);
    }

    void OnControllerActivated() override
    {
        SurveyControllerGpsC::OnControllerActivated();
        SetTitleTok(APPLICATION, NAME);
    }

    /** The points belong to this program, not to the survey. */
    ODM::DbApplicationRefC CreateApplicationRecord() override
    {
        constexpr unsigned long DOMAIN_SURVEY = 3;
        return CreateApplication(StringC(APPLICATION, NAME), DOMAIN_SURVEY, APPLICATION, {1, 0});
    }

    std::unique_ptr<GPM::MeasResultsC> CreateAutoPointResults() const override
    {
        return std::make_unique<ResultsC>(m_spDesign);
    }

private:
    DesignPtrT m_spDesign = std::make_shared<DesignC>();
};

}  // namespace

extern "C" long Start12501(unsigned long, unsigned long, unsigned long*)
{
    auto* const application = new GUI::SingleControllerAppC;
    application->SetController(new GradeCheckC);
    return FWK::StartApplication(application, nullptr, APPLICATION, APPLICATION) ? RC_OK : CPI::RCE::RC_NOTOK;
}
