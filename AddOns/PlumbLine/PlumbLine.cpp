/**
 * A small add-on application: it begins with a begin panel, keeps its settings in the configuration sets,
 * shows the display mask that the user chose, stores a point in the job and writes a log file.
 * AddOns/README.md tells how one of your own is made.
 */

#include "Framework/FWK_ApplicationCommand.h"
#include "Jobs/FWK_JobHelper.h"
#include "Jobs/FWK_TransactionManager.h"
#include "PointEntry/FWK_SurveyModel.h"
#include "Points/FWK_AverageHelper.h"
#include "Points/FWK_PointsOfId.h"
#include "Programs/FWK_BeginPanel.h"
#include "Programs/FWK_ConfigMask.h"

#include "CPI_Archive.h"
#include "LOD_Apps.h"
#include "ODM/Points.h"
#include "ODM/TotalStation.h"
#include "Tokens/common.h"

namespace {

constexpr unsigned long APPLICATION = 12500;

enum TextT : unsigned short { NAME = 1, ADVICE, SETTINGS_TAB, LENGTH, LOG_TAB };

LOD::APP::DescriptionT Describe()
{
    LOD::APP::DescriptionT description;
    description.id = APPLICATION;
    description.displayName = "Plumb line";
    description.version = LOD::APP::VersionC(1, 0);
    return description;
}

/** Makes the application and its texts known to the instrument for as long as the library is loaded. */
const LOD::APP::RegistrationC s_registration(Describe());

// Settings: a model, a page and the controller that reads and writes the record

class SettingsC : public FWK::AppConfigModelC {
public:
    static constexpr double USUAL_LENGTH = 1.5;

    /** Metres. */
    UTL_FIELD(double, Length, USUAL_LENGTH)
};

class SettingsPageC : public GUI::StandardDialogC {
public:
    explicit SettingsPageC(SettingsC& settings)
        : m_oSettings(settings), m_poLength(new GUI::ComboLineCtrlC(GUI::IC_Distance, 1)),
          m_poMask(new FWK::DisplayMaskCtrlC(&settings))
    {
        m_poLength->GetTextCtrl()->SetTextTok(LENGTH, APPLICATION);
        AddCtrl(m_poLength);
        m_poMask->SetId(2);
        AddCtrl(m_poMask);
    }

    void RefreshControls() override
    {
        m_poLength->GetDistanceInputCtrl()->SetValueStd(m_oSettings.GetLength());
        m_poMask->SetSelectedDisplayMask(m_oSettings.GetDisplayMask());
        StandardDialogC::RefreshControls();
    }

    void UpdateData() override
    {
        m_oSettings.SetLength(m_poLength->GetDistanceInputCtrl()->GetValueStd());
        m_oSettings.SetDisplayMask(m_poMask->GetSelectedDisplayMask());
        m_oSettings.Modified();
    }

private:
    SettingsC& m_oSettings;
    GUI::ComboLineCtrlC* m_poLength;
    FWK::DisplayMaskCtrlC* m_poMask;
};

class SettingsControllerC : public FWK::AppConfigControllerC {
public:
    SettingsControllerC() : AppConfigControllerC(APPLICATION)
    {
        auto* const settings = new SettingsC;
        settings->SetAppName(NAME);
        SetModel(settings);
        GetTabbedDialog()->AddPage(new SettingsPageC(*settings), SETTINGS_TAB, APPLICATION);
        auto* const log = new FWK::AppConfigLogPageC(settings);
        log->SetDefaultLogFile(L"PLUMB.txt");
        GetTabbedDialog()->AddPage(log, LOG_TAB, APPLICATION);
    }

    SettingsC& GetSettings() const { return static_cast<SettingsC&>(*GetModel()); }

protected:
    void ReadModel(unsigned long, CPI::ConfigSetArchiveC* record) override
    {
        double length = SettingsC::USUAL_LENGTH;
        StringC mask;
        if (record)
            *record >> length >> mask;
        GetSettings().SetLength(length);
        GetSettings().SetDisplayMask(mask);
    }

    void UpdateModel(unsigned long, CPI::ConfigSetArchiveC* record) override
    {
        *record << GetSettings().GetLength() << GetSettings().GetDisplayMask();
    }
};

// The first screen: on which job to work

class BeginControllerC : public FWK::BeginPanelControllerC {
public:
    BeginControllerC()
    {
        SetTitleTok(APPLICATION, NAME);
        AddDialog(0, new FWK::BeginPanelDialogBaseC(this), true);
    }

    void OnF1Pressed() override
    {
        BeginPanelControllerC::OnF1Pressed();
        if (Activate())
            Close(EC_KEY_CONT);
    }
};

// The work itself

class PlumbLineControllerC : public GUI::ControllerC {
public:
    explicit PlumbLineControllerC(SettingsC& settings) : m_oSettings(settings) {}

    void OnInitController() override
    {
        const int mask = FWK::DisplayMaskDialogC::GetMaskNumber(m_oSettings.GetDisplayMask());
        auto* const page = new FWK::DisplayMaskDialogC(mask, 0, m_spPoint.get());
        page->SetTitleTok(NAME, APPLICATION);
        page->ShowMsgStr(StringC(APPLICATION, ADVICE));
        page->SetFunctionKey(KEY_F1, CONT_TOK, this);
        AddDialog(0, page, true);
    }

    void OnF1Pressed() override
    {
        FWK::JobHelperC job;
        ODM::DbApplicationRefC run;
        if (job.Open(FWK::JobHelperC::JUT_MeasJob) &&
            FWK::TransactionManagerC::Write([&] { run = Store(job.GetDatabase()); })) {
            // The point stays stored when the log file cannot be written, of which GenerateLogfile tells the
            // user.
            m_oSettings.GenerateLogfile(job.GetDatabase(), run);
            Close(EC_KEY_CONT);
        }
    }

private:
    /** Stores the lower end of the plumb line, which hangs from the origin. */
    ODM::DbApplicationRefC Store(ODM::DbDatabaseC* job) const
    {
        using CrsT = SDI::CoordinateReferenceSystemC;
        const ODM::DbApplicationRefC run =
            ODM::DbApplicationC::CreateApplication(job, StringC(APPLICATION, NAME), 0, APPLICATION);
        const StringC entered = FWK::PointIdOf(m_spPoint->GetPointId());
        const StringC id = entered.IsEmpty() ? StringC().Format("Plumb %d", run->GetUniqueId()) : entered;
        auto* const end = ODM::DbTechnicalPointC::CreateTechnicalPoint(job);
        end->SetAbstractPoint(FWK::NamedPoint(job, id));
        end->SetPosition({{CrsT::SYSTEM_GRID, CrsT::DATUM_LOCAL, CrsT::HEIGHT_ORTHOMETRIC},
                          {0, 0, -m_oSettings.GetLength()}});
        end->SetCoordinateClass(SDI::PositionC::CLASS_MEASURED);
        end->SetTimeStamp(GUI::EditTimeCtrlC::GetActualTime());
        end->SetCreatorApplication(run);
        FWK::AverageHelperC::UpdateAverageOf(id, job);
        return run;
    }

    SettingsC& m_oSettings;
    /** The point whose values the lines of the mask show. */
    UTL::RefPtrC<FWK::CommonSurveyModelC> m_spPoint{new FWK::CommonSurveyModelC};
};

class PlumbLineAppC : public GUI::ApplicationC {
public:
    PlumbLineAppC()
    {
        auto* const settings = new SettingsControllerC;
        m_spSettings = UTL::RefPtrC<SettingsC>(&settings->GetSettings());
        settings->LoadConfigData();
        auto* const begin = new BeginControllerC;
        begin->AddConfigPanelController(settings);
        AddController(BEGIN, begin, true);
        AddController(WORK, new PlumbLineControllerC(*m_spSettings));
    }

    void OnActiveControllerClosed(long id, long code) override
    {
        if (id == BEGIN && code == EC_KEY_CONT)
            SetActiveController(WORK);
    }

private:
    enum IdT : long { BEGIN, WORK };

    UTL::RefPtrC<SettingsC> m_spSettings;
};

}  // namespace

extern "C" long Start12500(unsigned long, unsigned long, unsigned long*)
{
    return FWK::StartApplication(new PlumbLineAppC, nullptr, APPLICATION, APPLICATION) ? RC_OK
                                                                                       : CPI::RCE::RC_NOTOK;
}
