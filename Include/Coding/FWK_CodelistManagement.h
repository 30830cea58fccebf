#pragma once

#include "Framework/FWK_ExecuteTester.h"
#include "Jobs/FWK_AppSystemInfo.h"

#include "CCF_ConfigSets.h"
#include "GUI_Application.h"
#include "GUI_Controller.h"
#include "OBS_Observer.h"

namespace FWK {

class DatabaseDynListC;

/** A codelist that is chosen, created or edited. */
class CodelistModelC : public GUI::ModelC {
public:
    /** Its job name is the name of the codelist; without a database name it stands for none. */
    ODM::DbDatabaseInfoC* GetDbInfo() { return &m_oDbInfo; }
    void SetDbInfo(const ODM::DbDatabaseInfoC* info) { m_oDbInfo = info ? *info : ODM::DbDatabaseInfoC(); }

    /** The name that the user reads; without a codelist, the word for none. */
    StringC GetDisplayName() const;

    UTL_FIELD(AppSystemInfoC::eDevicesT, Device, AppSystemInfoC::MEM_System)

private:
    ODM::DbDatabaseInfoC m_oDbInfo;
};

/** The name of the current codelist as a configuration set keeps it: the given set or, without one, the
 * active set. */
class CodelistManagementConfigSetC {
public:
    void Clear() { m_sName = m_sFormer = {}; }
    /** Empty when there is no record. */
    void Load(const CCF::ConfigSetProxyPtrT& set = {});
    void Store(const CCF::ConfigSetProxyPtrT& set = {}) const;

    StringC m_sName;
    /** The former name while the codelist is being renamed: its file may still have it. */
    StringC m_sFormer;
};

/**
 * The codelists of a memory device, from which the user chooses the current one. The page closes with 1 when
 * a codelist was chosen, which its model then holds. Opened from a combo box, it leaves the codes of the
 * measurement job as they are.
 */
class CodelistManagementControllerC : public GUI::ControllerC, public OBS::CommandC {
public:
    // The current codelist

    /** Null when there is none. */
    static ODM::DbDatabaseInfoC* GetCurrentCodelistInfo();
    /** The name that the user reads; without a codelist, the word for none. */
    static StringC GetCurrentCodelistName();
    /** Null for none. */
    static void SetCurrentCodelist(const ODM::DbDatabaseInfoC* info);
    /** Makes the codelist of the model the current one and, unless noImport, copies its codes into the
     * measurement job; with ask the user decides on that. A codelist that cannot be used changes nothing. */
    static void ActivateCodelist(CodelistModelC* model, bool ask, bool noImport);

    /** Whether the codelist can be used; null and the entry for none can. An info without a database name is
     * completed from the codelist of its name. */
    static bool CheckCompatibility(ODM::DbDatabaseInfoC* info, AppSystemInfoC::eDevicesT device,
                                   bool showMessages);

    /** Notified when the page closes: code 0, data the close code. */
    static OBS::SubjectC* GetCodelistManagementSubject();

    explicit CodelistManagementControllerC(GUI::ApplicationC* application = nullptr, bool inComboBox = false);

    /** The user has to take a codelist: the entry for none is refused. */
    void RequireCodelist() { m_bRequired = true; }

    void OnF1Pressed() override;
    void OnF2Pressed() override;
    void OnF3Pressed() override;
    void OnF4Pressed() override;

    void OnControllerActivated() override;
    void OnControllerClosed(long code) override;
    void OnActiveControllerClosed(long id, long code) override;

private:
    CodelistModelC& model() const { return static_cast<CodelistModelC&>(*GetModel()); }
    /** Opens the page for name and codes of a codelist. An info without a database name means a new
     * codelist. */
    void openPage(const ODM::DbDatabaseInfoC& info);
    /** Offers NEW and EDIT only while the device has more free bytes than this. */
    void updateKeys(unsigned long spaceNeeded);
    void OnOtherListClosed(unsigned short code, unsigned long data);

    DatabaseDynListC* m_poCodelists;
    OBS::ObserverC m_oOtherList;
    bool m_bRequired = false;
};

/** The codelists application. */
class CodelistManagementAppC : public GUI::ApplicationC {
public:
    CodelistManagementAppC();
};

/** Codelists cannot be managed while an application shows its begin panel. */
class CodeListManageExecuteTesterC : public DefaultExecuteTesterC {
public:
    bool CanExecute() const override;
};

}  // namespace FWK
