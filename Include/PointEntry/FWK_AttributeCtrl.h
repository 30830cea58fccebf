#pragma once

#include "PointEntry/FWK_MeasCtrlBase.h"

namespace FWK {

/**
 * The value of one attribute of the code. The line becomes what the attribute needs: a choice, a text or a
 * number. It follows the code and answers the code store over the code-changed subject (CodeEventT).
 */
class AttributeCtrlC : public MeasCtrlBaseC {
public:
    /** What a line begins with when the code has changed. */
    enum InitialValueT {
        IV_Default = 0,
        IV_LastUsed = 1,
        /** As the coding settings say. */
        IV_AsConfigured = 2,
        IV_Nothing = 3
    };

    /** The number of the line, from 127 on, says which attribute it shows. A free line takes an attribute
     * that the code does not have. */
    explicit AttributeCtrlC(unsigned short lineId, InitialValueT initial = IV_AsConfigured,
                            bool free = false);

    unsigned short GetAttributeIndex() const { return m_unIndex; }
    /** Null while the code has no such attribute. */
    void SetAttributeDescriptor(const ODM::DbCodeAttributeDescriptorRefC& attribute);
    bool IsMandatory() const { return hasStatus(ODM::DbCodeAttributeDescriptorC::CAS_Mandatory); }
    bool IsFixed() const { return hasStatus(ODM::DbCodeAttributeDescriptorC::CAS_Fixed); }

    /** Empty without a value. A fixed attribute stays as it is; a value of another type empties the line. */
    ODM::DbVariantC GetValue() const;
    void SetValue(const ODM::DbVariantC& value);

private:
    OBS::SubjectC* valueSubject(SurveyModelC& model) const override
    {
        return model.GetCodeAttributeSubject();
    }
    void ModelMessage(unsigned short code, unsigned long index) override;
    void GuiCtrlMessage(unsigned short code, unsigned long data) override;
    void UtilCtrlMessage(unsigned short event, unsigned long data) override;

    bool hasStatus(unsigned short bit) const;
    void showAttributeOf(const ODM::DbCodeDescriptorC* code);
    void buildInput();
    void showInitialValue(InitialValueT initial);

    unsigned short m_unIndex;
    InitialValueT m_eInitial;
    bool m_bFree;
    ODM::DbCodeAttributeDescriptorRefC m_oAttribute;
    bool m_bChanged = false;
};

}  // namespace FWK
