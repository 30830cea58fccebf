#pragma once

#include "PointEntry/FWK_MeasCtrlBase.h"

namespace FWK {

/**
 * The value of one attribute of the entered code. The line becomes what the attribute needs: a choice, a text
 * or a number. Without a survey model it shows the attribute and the value that it is given.
 */
class AttributeCtrlC : public MeasCtrlBaseC {
public:
    /** The number of the line, from LINE_ATTRIBUTE_1 on, says which attribute it shows. A free line also
     * takes a text when the job does not have the typed code yet. */
    explicit AttributeCtrlC(unsigned short lineId, bool free = false);

    unsigned short GetAttributeIndex() const { return m_unIndex; }
    /** Null when the code has no such attribute. */
    void SetAttributeDescriptor(const ODM::DbCodeAttributeDescriptorRefC& attribute);
    const ODM::DbCodeAttributeDescriptorRefC& GetAttributeDescriptor() const { return m_oAttribute; }
    bool IsMandatory() const { return hasStatus(ODM::DbCodeAttributeDescriptorC::CAS_Mandatory); }
    bool IsFixed() const { return hasStatus(ODM::DbCodeAttributeDescriptorC::CAS_Fixed); }

    /** An empty variant stands for no value. SetValue leaves a fixed attribute at its default, and a value of
     * another type empties the line. */
    ODM::DbVariantC GetValue() const;
    void SetValue(const ODM::DbVariantC& value);

private:
    OBS::SubjectC* valueSubject(SurveyModelC& model) const override { return &model.GetEnteredCode(); }
    void showValue() override;
    void storeValue() override;
    void ModelMessage(unsigned short change, unsigned long data) override;
    void GuiCtrlMessage(unsigned short code, unsigned long data) override;

    bool hasStatus(unsigned short bit) const;
    void showEnteredValue();
    void buildInput();

    unsigned short m_unIndex;
    bool m_bFree;
    ODM::DbCodeAttributeDescriptorRefC m_oAttribute;
};

}  // namespace FWK
