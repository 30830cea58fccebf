/*
 * Holds graphic elements in two lists, the layer's own and the temporary marks, and draws both.
 * Elements may contain others; ForEachElement goes down to the simple ones, which carry geometry
 * and symbol. Drawing takes two passes, shapes in Draw and texts in DrawTexts, over the same
 * elements.
 */
#include "Map/FWK_GraphicsLayer.h"

namespace FWK {

GMP::ResultT GraphicsElementsC::AddElement(const GraphicsElementPtrT& element)
{
    // Null is refused here, so the loops can use elements unchecked.
    if (!element)
        return GMP::E_FAIL;
    m_vElements.push_back(element);
    return GMP::S_OK;
}

GraphicsElementPtrT GraphicsElementsC::GetElement(unsigned long index) const
{
    // An index past the end gives null.
    return index < m_vElements.size() ? m_vElements[index] : nullptr;
}

GMP::ResultT GraphicsElementsC::RemoveElement(unsigned long index)
{
    // An index past the end changes nothing and still reports success.
    if (index < m_vElements.size())
        m_vElements.erase(m_vElements.begin() + long(index));
    return GMP::S_OK;
}

GMP::ResultT GraphicsElementsC::RemoveAllElements()
{
    m_vElements.clear();
    return GMP::S_OK;
}

void GraphicsElementsC::ForEachElement(const GraphicsElementC::VisitorT& visit) const
{
    for (const GraphicsElementPtrT& element : m_vElements)
        element->ForEachElement(visit);
}

void GraphicsLayerC::showMarks()
{
    if (GetMapView())
        GetMapView()->Draw();
}

GMP::ResultT GraphicsLayerC::AddElementXOR(const GraphicsElementPtrT& element)
{
    const GMP::ResultT result = m_oMarks.AddElement(element);
    showMarks();
    return result;
}

GMP::ResultT GraphicsLayerC::RemoveElementXOR(unsigned long index)
{
    showMarks();
    return m_oMarks.RemoveElement(index);
}

GMP::ResultT GraphicsLayerC::RemoveAllElementsXOR()
{
    showMarks();
    return m_oMarks.RemoveAllElements();
}

void GraphicsLayerC::ForEachPlace(const PlaceVisitorT& visit)
{
    GraphicsElementsC::ForEachElement([&](const GraphicsSimpleElementC& element) {
        // Projecting a clone leaves the element in its own reference system. Marks are not
        // visited, and shapes that are empty or cannot be projected are skipped.
        const auto projected = element.GetGeometry()->Clone();
        if (!projected->IsEmpty() && GMP::SUCCEEDED(projected->Project(GetSpatialReference())))
            for (const GMP::VertexC& vertex : projected->vertices())
                visit(vertex);
    });
}

void GraphicsLayerC::draw(GUI::ScreenDisplayC& display, bool texts) const
{
    const auto drawElement = [&](const GraphicsSimpleElementC& element) {
        // The cast gives null for other symbols, so each element is drawn in just one of the two
        // passes.
        const bool isText = dynamic_cast<const GUI::TextSymbolC*>(element.GetSymbol().get());
        if (isText == texts && !element.GetGeometry()->IsEmpty())
            display.DrawGeometry(*element.GetGeometry(), *element.GetSymbol());
    };
    GraphicsElementsC::ForEachElement(drawElement);
    // Marks come after the layer's own elements and so lie on top of them within a pass.
    m_oMarks.ForEachElement(drawElement);
}

void GraphicsLayerC::Draw(GUI::ScreenDisplayC& display) { draw(display, false); }

void GraphicsLayerC::DrawTexts(GUI::ScreenDisplayC& display) { draw(display, true); }

}  // namespace FWK
