#pragma once

#include "DataManagement/FWK_DataPickers.h"
#include "DataManagement/FWK_FilterDialog.h"

#include "Coding/FWK_CodeFilter.h"

#include "GUI_StandardDialog.h"

#include <functional>
#include <span>

namespace FWK {

/**
 * A page of the dialog for sorting and filtering: order and filter, and below them what the filter needs. F4
 * opens the codes that pass, while codes are filtered.
 */
class FilterPageC : public GUI::StandardDialogC, public GUI::AppBaseC, public OBS::CommandC {
public:
    /** Takes what the page shows into the model. */
    void UpdateData() override;
    void OnF4Pressed() override;
    void OnActiveControllerClosed(long id, long code) override;

protected:
    struct ChoiceT {
        int value;
        unsigned short token;
    };

    FilterPageC(DMFilterModelC& model, CodeFilterControllerC::KindT codes);

    DMFilterModelC& GetModel() const { return m_oModel; }

    /** The two lines that are always there. */
    void AddOrderAndFilter(std::span<const ChoiceT> orders, int order, std::span<const ChoiceT> filters,
                           int filter);
    GUI::ComboLineCtrlC& GetOrderLine() const { return *m_poOrder; }
    int GetOrder() const { return m_poOrder->GetComboBoxInputCtrl()->GetSelectedId(); }
    int GetFilter() const { return m_poFilter->GetComboBoxInputCtrl()->GetSelectedId(); }

    virtual bool FiltersCodes() const = 0;
    /** Adds the lines that the filter needs. */
    virtual void AddFilterLines() {}
    /** Adds a line; it is read before the page closes. */
    void AddLine(GUI::ComboLineCtrlC* line, unsigned short label, std::function<void()> read);
    GUI::ComboLineCtrlC* GetFirstFilterLine() const { return m_vpoLines.front(); }
    void AddChoice(unsigned short label, std::span<const ChoiceT> choices, int value,
                   std::function<void(int)> read);

private:
    void OnFilterChanged(unsigned short code, unsigned long data);
    void rebuild();

    DMFilterModelC& m_oModel;
    CodeFilterControllerC::KindT m_eCodes;
    GUI::ComboLineCtrlC* m_poOrder = nullptr;
    GUI::ComboLineCtrlC* m_poFilter = nullptr;
    OBS::ObserverC m_oFilterObserver;
    std::vector<GUI::ComboLineCtrlC*> m_vpoLines;
    std::vector<std::function<void()>> m_vRead;
};

class PointFilterPageC : public FilterPageC {
public:
    PointFilterPageC(DMFilterModelC& model, bool forTransfer);
    void UpdateData() override;
    /** Tells the user what is wrong. */
    GUI::InputValidationC::ResultT ValidateInput(GUI::BaseCtrlC*& bad) override;
    /** Opens the choice between all points, those that were staked out, and those that were not. */
    void OnF5Pressed() override;
    void OnActiveDialogClosed(long id, long code) override;

private:
    bool FiltersCodes() const override { return GetFilter() == FilterChoicesC::PF_Code; }
    void AddFilterLines() override;
    void addText(unsigned short label, const StringC& (DMPointFilterSettingC::*get)() const,
                 void (DMPointFilterSettingC::*set)(const StringC&));
    void addTime(unsigned short dateLabel, unsigned short timeLabel,
                 double (DMPointFilterSettingC::*get)() const,
                 void (DMPointFilterSettingC::*set)(const double&));
    void addClasses();
    void addRadius();
    void addFeature(bool area);
    void showOrder();
    unsigned short missingKind() const;
    DMPointFilterSettingC& setting() const { return GetModel().GetPointFilterSettings(); }

    /** Bits of the classes that have a line. */
    unsigned long m_ulOfferedClasses = 0;
};

/** For lines or for areas. */
class FeatureFilterPageC : public FilterPageC {
public:
    FeatureFilterPageC(DMFilterModelC& model, bool areas);
    void UpdateData() override;

private:
    bool FiltersCodes() const override { return GetFilter() == FilterChoicesC::FF_Code; }
    DMFeatureFilterSettingC& setting() const { return GetModel().GetFeatureFilterSettings(m_bAreas); }

    bool m_bAreas;
};

}  // namespace FWK
