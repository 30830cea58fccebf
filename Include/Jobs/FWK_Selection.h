#pragma once

#include "GMP_Reference.h"
#include "ODM/Object.h"

#include <vector>

namespace FWK {

/**
 * The points that the user has picked on the map or in a list. Points that leave the selection are remembered
 * until RemoveAllDeSelObject: whoever marks selected points can draw these once more without the mark.
 */
class SelectionC : public UTL::RefCounterC {
public:
    // An object that is gone, or that the job does not have, is refused.
    GMP::ResultT AddSelObject(const ODM::DbRefAnyC& object);
    /** Takes the object out of the selection. For a measurement that is not selected, another one of the same
     * point goes. */
    GMP::ResultT RemoveSelObject(const ODM::DbRefAnyC& object);
    GMP::ResultT RemoveSelObject(unsigned long index);
    GMP::ResultT RemoveAllSelObjects();

    /** In the order in which they were added; null beyond the end. */
    ODM::DbRefAnyC GetSelObject(unsigned long index) const { return at(m_voSelected, index); }
    unsigned long GetSelObjectCount() const { return m_voSelected.size(); }

    // What has left the selection
    ODM::DbRefAnyC GetDeSelObject(unsigned long index) const { return at(m_voDeselected, index); }
    unsigned long GetDeSelObjectCount() const { return m_voDeselected.size(); }
    void RemoveDeSelObject(unsigned long index);
    void RemoveAllDeSelObject() { m_voDeselected.clear(); }

private:
    using ObjectsT = std::vector<ODM::DbRefAnyC>;

    static ODM::DbRefAnyC at(const ObjectsT& objects, unsigned long index)
    {
        return index < objects.size() ? objects[index] : ODM::DbRefAnyC();
    }

    ObjectsT m_voSelected;
    ObjectsT m_voDeselected;
};

/** The same for lines and for areas. */
class SelectionLineC : public SelectionC {};
class SelectionAreaC : public SelectionC {};

using SelectionPTR = UTL::RefPtrC<SelectionC>;
using SelectionLinePTR = UTL::RefPtrC<SelectionLineC>;
using SelectionAreaPTR = UTL::RefPtrC<SelectionAreaC>;

}  // namespace FWK
