#pragma once

#include "Configure/FWK_ConfigManagementApp.h"
#include "Framework/FWK_CommandIds.h"

#include "CCF_Antennas.h"
#include "CCF_ConfigSetProxy.h"
#include "GUI_Controller.h"
#include "GUI_ListDyn.h"
#include "GUI_Model.h"
#include "GUI_PlaceIterator.h"

namespace FWK {

using AntennaPtrT = CCF::ANT::AntennaProxyPtrT;

/** The name as the user reads it: default antennas name their mount in the language of the user. */
StringC ShownAntennaName(const CDT::FIL::AntennaT& antenna);

/** The height in metres with which a newly chosen antenna begins, until the user measures it: the length of a
 * pole, or 0. */
float UsualAntennaHeight(const StringC& antennaName);

/** For which antenna the user chooses, and which configuration set names it. */
class AntennaMgtModelC : public GUI::ModelC {
public:
    /** The instrument's own antenna, or that of the reference station, which may be unknown. */
    enum AntennaKindT { KIND_OWN = 0, KIND_REFERENCE = 1 };
    /** A total station keeps the settings of its GNSS antenna apart. */
    enum AntennaUsageT { USAGE_GNSS = 0, USAGE_TANDEM = 1 };

    AntennaKindT getAntennaKind() const { return m_eKind; }
    void setAntennaKind(AntennaKindT kind) { m_eKind = kind; }
    AntennaUsageT getAntUsage() const { return m_eUsage; }
    void setAntUsage(AntennaUsageT usage) { m_eUsage = usage; }
    const CCF::ConfigSetProxyPtrT& getConfigSetProxy() const { return m_spConfigSetProxy; }
    void setConfigSetProxy(const CCF::ConfigSetProxyPtrT& set) { m_spConfigSetProxy = set; }
    /** True for a choice on a page, false for the list from the menu. On small GNSS instruments only the list
     * also has antennas that do not measure there. */
    bool isComboBoxMode() const { return m_bComboBoxMode; }
    void setComboBoxMode(bool choice) { m_bComboBoxMode = choice; }

    /** Empty when the set names none. */
    StringC GetConfiguredName() const;
    /** Makes this the instrument's antenna; another antenna begins with its usual height. False when the user
     * keeps the old one, or when the new one cannot be put into use. */
    bool SetCurrentAntennaActive(const AntennaPtrT& antenna) const;

    bool IsOffered(const CDT::FIL::AntennaT& antenna) const;
    /** Whether antennas of this type are offered for this purpose. */
    bool IsAntennaToUse(const CDT::FIL::AntennaT& antenna) const;
    /** Whether antennas of this type measure on this kind of instrument. */
    bool IsHalo(const CDT::FIL::AntennaT& antenna) const;

private:
    AntennaKindT m_eKind = KIND_OWN;
    AntennaUsageT m_eUsage = USAGE_GNSS;
    CCF::ConfigSetProxyPtrT m_spConfigSetProxy;
    bool m_bComboBoxMode = false;
};

/** Asks when the multipath filter of the set does not work with the antenna; false when the user wants to
 * keep the filter. */
bool AcceptsAntenna(const AntennaPtrT& antenna, const CCF::ConfigSetProxyPtrT& set);

/** The antennas that the model offers, by name. An unknown antenna stands before them, without a record. */
class AntennaListIteratorC : public GUI::PlaceIteratorC {
public:
    explicit AntennaListIteratorC(AntennaMgtModelC* model) : m_spModel(model) { Read(); }

    AntennaMgtModelC& GetAntennaModel() const { return *m_spModel; }

    /** Reads the antennas as they are now; the place stays on the same name, if there still is one. */
    void Read();
    /** Null for the unknown antenna, and when there is none at all. */
    AntennaPtrT GetCurrent() const;

    bool Search(const StringC& text, bool nearest = false) override;
    /** By the stored name; the unknown antenna has none. */
    bool SearchUnique(const StringC& name, bool nearest = false) override;
    /** Finds the antenna even when it has got another name. */
    bool GoToAntenna(const AntennaPtrT& antenna);
    const StringC& GetElementStr() override;
    const StringC& GetUniqueStr() override;

protected:
    std::size_t GetCount() const override { return m_vAntennas.size(); }

private:
    bool goTo(const std::function<bool(const AntennaPtrT&)>& isWanted);

    UTL::RefPtrC<AntennaMgtModelC> m_spModel;
    std::vector<AntennaPtrT> m_vAntennas;
    StringC m_sText;
};

/** The list in which the user chooses, creates, changes and deletes antennas. Unless a choice of a page
 * opened it, the chosen antenna becomes that of the instrument. */
class AntennaMgtControllerC : public GUI::ControllerC, public OBS::CommandC {
public:
    explicit AntennaMgtControllerC(
        AntennaListIteratorC* antennas = new AntennaListIteratorC(new AntennaMgtModelC));

    void OnF1Pressed() override;
    void OnF2Pressed() override;
    void OnF3Pressed() override;
    void OnF4Pressed() override;
    void OnSHF5Pressed() override;

    void OnActiveControllerClosed(long id, long code) override;
    void OnControllerClosed(long code) override;

private:
    void showKeys();
    void OnOtherListClosed(unsigned short code, unsigned long data);
    void edit(bool asNew);
    /** False when the antenna has to stay. */
    bool remove(const AntennaPtrT& antenna);

    UTL::RefPtrC<AntennaListIteratorC> m_spAntennas;
    /** The antenna that was chosen when the list was opened. */
    AntennaPtrT m_spBefore;
    OBS::ObserverC m_oOtherList;
};

/** The list as an application, on the model that its maker sets. */
class AntennaMgtApplC : public GUI::SingleControllerAppC, public GUI::ModelHandlerC {
public:
    AntennaMgtApplC() { SetType(CMD_ANTENNAS); }

    void OnInitApplication() override;
};

/** The antenna cannot change under a running program. */
class AntennaMgtExecTesterC : public CnfSetMgmtExecTesterC {};

}  // namespace FWK
