#pragma once

#include "Status/FWK_StatusPage.h"

#include "CCF_Items.h"
#include "CDV_RealTime.h"
#include "CPI_Results.h"
#include "GUI_Model.h"
#include "OBS_Observer.h"

namespace FWK {

/** The annotations that an external device sends as text: the last text of each, and what each is for. */
class StatusASCIIInputModelC : public GUI::ModelC {
public:
    /** True while the page shows the descriptions in place of the texts. */
    bool IsDescriptionVisible() const { return m_bDescription; }
    void SetViewMode(bool description) { m_bDescription = description; }

    /** False when the configuration could not be read. */
    bool UpdateDescription() { return m_oConfig.get() == CPI::RC_OK; }
    const CCF::AsciiInputConfigC& GetDescription() const { return m_oConfig; }

    /** Takes over the annotations that the record brings; the others keep their texts. */
    void SetData(const CDV::ASC::AsciiInputDataT& data);
    const CDV::ASC::AsciiInputDataT& GetData() const { return m_oData; }

private:
    bool m_bDescription = false;
    CCF::AsciiInputConfigC m_oConfig;
    CDV::ASC::AsciiInputDataT m_oData;
};

class StatusASCIIInputDlgC : public ValuesPageC, public GUI::ModelHandlerC {
public:
    explicit StatusASCIIInputDlgC(StatusASCIIInputModelC* model);

    void RefreshControls() override;

private:
    StringC TextOf(int annotation) const;
};

/** F3 changes between the texts and their descriptions. */
class StatusASCIIInputControllerC : public OBS::CommandC, public StatusPageControllerC {
public:
    StatusASCIIInputControllerC();

    void OnInitController() override;
    void OnF3Pressed() override;

protected:
    virtual void OnDataReceived(unsigned short, unsigned long);
    virtual void OnConfigChanged(unsigned short, unsigned long);

private:
    StatusASCIIInputModelC& Model() const { return static_cast<StatusASCIIInputModelC&>(*GetModel()); }

    OBS::ObserverListC m_oObservers;
};

}  // namespace FWK
