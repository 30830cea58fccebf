#pragma once

#include "Coding/FWK_CodesIterator.h"
#include "PointEntry/FWK_SurveyModel.h"

#include "GUI_ComboBoxDyn.h"
#include "GUI_Controller.h"
#include "GUI_Edit.h"

namespace FWK {

/**
 * What the inputs for a code have in common. They tell the page of the code, answer when the code store asks
 * for it, and keep attribute values that came with it until a line shows them (CodeEventT).
 */
class CodeInputC : public OBS::CommandC {
public:
    using ValuesT = std::vector<ODM::DbVariantC>;

    void SetSurveyModel(SurveyModelC* model);
    /** Null when none is chosen. */
    virtual ODM::DbCodeDescriptorC* GetSelectedCode() = 0;
    /** Without telling anyone; false when the input does not take it, and none is selected then. */
    virtual bool SelectCode(const ODM::DbCodeDescriptorRefC& code) = 0;
    /** Hands the values that came with the code to the lines, and forgets them. */
    void ShowHeldValues();

protected:
    explicit CodeInputC(ODM::DbDatabaseC* database);

    /** A typed code may have to be created. */
    virtual ODM::DbCodeDescriptorC* codeToStore() { return GetSelectedCode(); }
    virtual bool wasChangedByUser() const = 0;
    virtual void kindWasChosen() {}
    void announce();

    ODM::DbDatabaseC* m_poDatabase;
    UTL::RefPtrC<SurveyModelC> m_spSurvey;
    ValuesT m_vValues;

private:
    void tellPage(unsigned short event, const void* data) const;
    void completeValues(ValuesT& values) const;
    void takeFromJob(ODM::DbDatabaseC* database);
    void OnCodeEvent(unsigned short event, unsigned long data);

    OBS::ObserverC m_oCodeObserver;
};

/** A choice of a code; the table of codes opens for it. */
class CodesComboBoxC : public GUI::ComboBoxDynCtrlC, public GUI::ControllerC, public CodeInputC {
public:
    CodesComboBoxC(ODM::DbDatabaseC* database, const CodesIteratorConfigSetC& config);

    CodesIteratorC& GetCodes() { return static_cast<CodesIteratorC&>(*GetIterator()); }
    ODM::DbCodeDescriptorC* GetSelectedCode() override;
    bool SelectCode(const ODM::DbCodeDescriptorRefC& code) override;

    GUI::ListIteratorC* CreateIterator() override { return new CodesIteratorC(m_poDatabase, &m_oConfig); }
    GUI::TableDialogC* OpenTable(unsigned short key) override;
    void OnActiveControllerClosed(long id, long code) override;

private:
    bool wasChangedByUser() const override { return GetChangedByUser(); }
    GUI::ControllerC* createTable() const;
    void selectNone();
    void OnSelectionChanged(unsigned short code, unsigned long data);

    CodesIteratorConfigSetC m_oConfig;
    /** The user took a code from the table, which the page does not know yet. */
    bool m_bTaken = false;
    OBS::ObserverC m_oSelectionObserver;
};

/**
 * A field in which the user types a code. The kind of code is that of the survey model. A code that the job
 * does not have is created when it is to be stored, with attributes for the user to fill in.
 */
class StdCodeEditStringCtrlC : public GUI::EditStringCtrlC, public CodeInputC {
public:
    static constexpr unsigned short TYPED_CODE_ATTRIBUTES = 8;

    /** Without a database the codes are those of the measurement job. */
    explicit StdCodeEditStringCtrlC(ODM::DbDatabaseC* database = nullptr);

    /** As if the user typed it. */
    void TypeCode(const StringC& text);
    ODM::DbCodeDescriptorC* GetSelectedCode() override { return m_oCode.Ptr(); }
    bool SelectCode(const ODM::DbCodeDescriptorRefC& code) override;

private:
    ODM::DbCodeDescriptorC* codeToStore() override;
    bool wasChangedByUser() const override { return GetChangedByUser(); }
    void kindWasChosen() override;
    ODM::DbCodeDescriptorC::IntendedUseKindT kind() const;
    ODM::DbCodeDescriptorRefC findTypedCode(bool anyKind) const;
    void takeCode(const ODM::DbCodeDescriptorRefC& code);
    void takeText();
    void OnInputChanged(unsigned short code, unsigned long data);

    ODM::DbCodeDescriptorRefC m_oCode;
    /** Of which the page knows. */
    StringC m_sTyped;
    OBS::ObserverC m_oInputObserver;
};

}  // namespace FWK
