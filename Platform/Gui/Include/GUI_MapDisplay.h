#pragma once

#include <map>

#include "GMP_Geometry.h"
#include "GUI_Draw.h"

namespace GUI {

/**
 * How a map lies under its page. It converts between four kinds of coordinates:
 * - COORD_Screen: pixels of the screen;
 * - COORD_Device: pixels of the map's frame, x to the right and y down;
 * - COORD_Own: those of a view of its own, such as a section, that a page may show in place of the view from
 *   above;
 * - COORD_Map: those of the map, in its spatial reference.
 */
class DisplayTransformationC {
public:
    enum CoordinateT { COORD_Screen = 0, COORD_Device = 1, COORD_Own = 2, COORD_Map = 3 };

    GMP::ResultT TransformCoords(const GMP::Point3DC& in, GMP::Point3DC& out, CoordinateT from,
                                 CoordinateT to) const;
    GMP::VertexC Transform(const GMP::VertexC& place, CoordinateT from, CoordinateT to) const;
    /** Turns a longitude x by full turns until it lies within half a turn of the other one, so that
     * neighbours on both sides of the 180th meridian stay neighbours. Other coordinates stay as they are. */
    double Beside(double x, double other) const;

    /** Converts places from the map into the frame as Transform does, but fast, for many of them: the factors
     * are worked out once. */
    class ToFrameC {
    public:
        explicit ToFrameC(const DisplayTransformationC& view);

        /** False for a place beside the slice of a section. A missing height counts as 0. */
        bool operator()(double x, double y, double z, double& right, double& down) const
        {
            x = m_oView.Beside(x, m_oCentre.GetX()) - m_oCentre.GetX();
            y -= m_oCentre.GetY();
            z -= m_oCentre.GetZ();
            right = m_aRight[0] * x + m_aRight[1] * y + m_aRight[2] * z + m_aRight[3];
            down = m_aDown[0] * x + m_aDown[1] * y + m_aDown[2] * z + m_aDown[3];
            return std::abs(m_aDepth[0] * x + m_aDepth[1] * y + m_aDepth[2] * z + m_aDepth[3]) <= m_dSlice;
        }

    private:
        const DisplayTransformationC& m_oView;
        GMP::VertexC m_oCentre;
        double m_aRight[4], m_aDown[4], m_aDepth[4];
        double m_dSlice;
    };

    GMP::EnvelopeC GetDeviceFrame() const;
    /** The part of the map that is seen. */
    GMP::EnvelopeC GetFilterExtent() const { return DevEnvelopeToMapEnvelope(GetDeviceFrame()); }
    GMP::EnvelopeC DevEnvelopeToMapEnvelope(const GMP::EnvelopeC& device) const;
    double GetPixPerUnit() const { return m_dScale; }
    /** Metres that so many pixels stand for. */
    double GetMetres(double pixels) const;

    const GMP::SpatialReferencePtrT& GetSpatialReference() const { return m_spReference; }
    /** Keeps the scale: a pixel stands for as many metres as before. */
    void SetSpatialReference(const GMP::SpatialReferencePtrT& reference);
    void SetRotateMap180Deg(bool rotate) { m_bRotated = rotate; }
    bool IsMapRotated180Deg() const { return m_bRotated; }

    // The own view: its x and y stand in the page, its z counts towards the user.
    void SetTrafo(const GMP::TransformationC& view) { m_oTrafo = view; }
    const GMP::TransformationC& GetTrafo() const { return m_oTrafo; }
    void UseTrafo(bool use) { m_bTrafo = use; }
    bool IsTrafoUsed() const { return m_bTrafo; }
    /** How far from the plane of the own view things are still shown; 0 without limit. */
    void SetSliceWidth(double width) { m_dSlice = width; }
    double GetSliceWidth() const { return m_dSlice; }
    bool IsWithinSlice(const GMP::VertexC& own) const;

    /** Where the map lies on the screen. */
    void SetFrame(const RectT& frame) { m_oFrame = frame; }
    const RectT& GetFrame() const { return m_oFrame; }

    // Show and Zoom take only scales at which the scale bar stands for a round length.
    /** Shows all of an extent in coordinates of the own view. */
    void Show(const GMP::EnvelopeC& own);
    /** Above 1 the map gets larger. */
    void Zoom(double factor);

    void Centre(const GMP::VertexC& own);

    /** Length of the scale bar in pixels. */
    static constexpr double SCALE_BAR = 40;

private:
    bool isGeographic() const;
    double metresPerUnit() const;
    /** A degree of longitude is shorter than one of latitude. */
    double stretch() const;
    void takeScale(double barMetres, bool coarser);

    GMP::VertexC toOwn(const GMP::VertexC& map) const;
    GMP::VertexC fromOwn(const GMP::VertexC& own) const;

    RectT m_oFrame{0, PAGE_TOP, SCREEN_WIDTH, KEYS_TOP - PAGE_TOP};
    GMP::SpatialReferencePtrT m_spReference;
    double m_dX = 0;
    double m_dY = 0;
    double m_dScale = 1;
    bool m_bRotated = false;
    GMP::TransformationC m_oTrafo;
    bool m_bTrafo = false;
    double m_dSlice = 0;
};

class SymbolC;

/**
 * What a map shows. Each layer draws on a sheet of its own; on all of them together lines lie below pictures
 * and pictures below texts. Texts are drawn last: they look for a place where they cover nothing.
 */
class ScreenDisplayC {
public:
    DisplayTransformationC* GetDisplayTransformation() { return &m_oTransformation; }
    const DisplayTransformationC* GetDisplayTransformation() const { return &m_oTransformation; }

    /** Draws a shape of the job; the shape itself stays as it is. Fails when it cannot be projected. */
    GMP::ResultT DrawGeometry(const GMP::GeometryC& shape, const SymbolC& symbol);
    /** Draws a shape that is given in coordinates of the frame. */
    GMP::ResultT DrawStaticGeometry(const GMP::GeometryC& shape, const SymbolC& symbol);

    // What symbols are made of, in coordinates of the frame

    struct PenT {
        int colour = 0;
        short width = 1;
        unsigned long pattern = 0;
    };
    using ChainT = std::vector<std::pair<double, double>>;

    void Line(const ChainT& chain, const PenT& pen);
    /** Draws a picture with its middle at this place, but none that lies outside the frame. */
    void Picture(double x, double y, int bitmap);
    void Disc(double x, double y, short radius, int colour);
    void Frame(double x, double y, short halfSide, const PenT& pen);

    struct TextT {
        StringC text;
        int colour = 0;
        /** Entry of the palette, -1 for none. 15 draws no box, only a rim that keeps the letters clear of
         * what lies below. */
        int background = -1;
    };
    /** Writes a text near a place, where it covers nothing. Line feeds part its lines. False when there is no
     * room, or the place lies outside the frame; a text that must be seen may cover something. */
    bool Label(double x, double y, const TextT& text, bool mustBeSeen);
    /** Writes a text with its upper left corner at this place. */
    void Text(double x, double y, const TextT& text);
    /** Whether any label could stand near the place. */
    bool HasRoom(double x, double y) const;
    /** Keeps labels away from this place. */
    void Reserve(const RectT& place);

    static short GetTextWidth(const StringC& text);
    static constexpr short TEXT_HEIGHT = 8;

    // For the map view

    /** Empties all sheets and frees the places that were reserved. */
    void Clear();
    /** All that follows is drawn on this sheet. A sheet that lives is drawn anew alone, while the texts of
     * the others keep their places: so its pictures and texts lie above them. */
    void OpenSheet(int number, bool lives)
    {
        m_poSheet = &m_mSheets[number];
        m_poSheet->lives = lives;
    }
    void ClearSheet(int number) { m_mSheets[number] = {}; }
    std::vector<ScreenT::StrokeT> GetStrokes() const;

private:
    struct SheetT {
        std::vector<ScreenT::StrokeT> lines;
        /** Every place of a picture, by its number. */
        std::map<int, std::vector<PointT>> pictures;
        std::vector<ScreenT::StrokeT> texts;
        bool lives = false;
    };

    bool isInFrame(double x, double y, double margin) const;
    /** Share of the place that is taken, 0 to 1; above 1 when it does not lie within the frame. */
    double taken(const RectT& place) const;

    DisplayTransformationC m_oTransformation;
    std::map<int, SheetT> m_mSheets;
    SheetT* m_poSheet = &m_mSheets[0];

    /** Which parts of the frame are taken, in squares of a few pixels. */
    static constexpr int CELL = 2;
    static constexpr int COLUMNS = SCREEN_WIDTH / CELL;
    static constexpr int ROWS = SCREEN_HEIGHT / CELL;
    std::vector<bool> m_vTaken = std::vector<bool>(COLUMNS * ROWS);
};

}  // namespace GUI
