#pragma once

#include "GUI_MapView.h"

namespace FWK {

class GraphicsSimpleElementC;

/** Something that an application draws on a map: one shape, or a group of elements. */
class GraphicsElementC : public GMP::RefCountC {
public:
    enum ElementType { ET_Simple = 0, ET_Group = 1 };
    virtual ElementType GetElementType() const = 0;

    using VisitorT = std::function<void(const GraphicsSimpleElementC& element)>;
    /** Visits every single element that has a shape and a symbol, in the order of drawing. */
    virtual void ForEachElement(const VisitorT& visit) const = 0;
};
using GraphicsElementPtrT = GMP::RefCountPtrC<GraphicsElementC>;

class GraphicsSimpleElementC : public GraphicsElementC {
public:
    using ShapePtrT = GMP::RefCountPtrC<GMP::GeometryC>;

    GraphicsSimpleElementC() = default;
    GraphicsSimpleElementC(const ShapePtrT& shape, const GUI::SymbolPtrT& symbol)
        : m_Symbol(symbol), m_Geometry(shape)
    {
    }
    UTL_FIELD(GUI::SymbolPtrT, Symbol, {})
    UTL_FIELD(ShapePtrT, Geometry, {})

    ElementType GetElementType() const override { return ET_Simple; }
    void ForEachElement(const VisitorT& visit) const override
    {
        if (m_Symbol && m_Geometry)
            visit(*this);
    }
};

/** A list of elements, in the order in which they are drawn. */
class GraphicsElementsC {
public:
    /** Fails without an element. */
    GMP::ResultT AddElement(const GraphicsElementPtrT& element);
    unsigned long GetElementCount() const { return m_vElements.size(); }
    /** Null beyond the end. */
    GraphicsElementPtrT GetElement(unsigned long index) const;
    GMP::ResultT RemoveElement(unsigned long index);
    GMP::ResultT RemoveAllElements();

protected:
    void ForEachElement(const GraphicsElementC::VisitorT& visit) const;

private:
    std::vector<GraphicsElementPtrT> m_vElements;
};

class GraphicsGroupElementC : public GraphicsElementC, public GraphicsElementsC {
public:
    ElementType GetElementType() const override { return ET_Group; }
    void ForEachElement(const VisitorT& visit) const override { GraphicsElementsC::ForEachElement(visit); }
};

/** What applications draw on a map. Marks, the elements of the functions with XOR, do not count when the map
 * is fitted. */
class GraphicsLayerC : public GUI::LayerC, public GraphicsElementsC {
public:
    GraphicsLayerC() { SetSelectable(false); }

    // Marks: after each change the map is drawn anew by itself
    GMP::ResultT AddElementXOR(const GraphicsElementPtrT& element);
    GMP::ResultT RemoveElementXOR(unsigned long index);
    GMP::ResultT RemoveAllElementsXOR();
    unsigned long GetElementCountXOR() const { return m_oMarks.GetElementCount(); }
    GraphicsElementPtrT GetElementXOR(unsigned long index) const { return m_oMarks.GetElement(index); }

    void ForEachPlace(const PlaceVisitorT& visit) override;
    void Draw(GUI::ScreenDisplayC& display) override;
    void DrawTexts(GUI::ScreenDisplayC& display) override;

private:
    void draw(GUI::ScreenDisplayC& display, bool texts) const;
    void showMarks();

    GraphicsGroupElementC m_oMarks;
};

}  // namespace FWK
