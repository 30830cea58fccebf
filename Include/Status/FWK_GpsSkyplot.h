#pragma once

#include "Status/FWK_GpsSatModel.h"

#include "GUI_StandardDialog.h"

namespace FWK {

/**
 * The sky as it stands over the antenna: north is up, the zenith in the middle, the horizon all round. In a
 * place that is wider than high it is an ellipse.
 */
class SkyplotDrawC : public GUI::DrawCtrlC, public GUI::ModelHandlerC {
public:
    explicit SkyplotDrawC(GPSSatModelC* model);

    void Draw() override;

    void ShowSystem(std::uint8_t system, bool show) { m_aShown[system] = show; }
    bool IsSystemShown(std::uint8_t system) const { return m_aShown[system]; }

    /** The place on the screen of a direction in radians. */
    GUI::PointT CalcSkyPos(double azimuth, double elevation) const;

private:
    struct SatelliteT {
        GUI::PointT at;
        StringC name;
        int bitmap;
    };

    void DrawRing(double elevation, GUI::ColorT colour);
    void DrawSky(double cutOff);
    void DrawSkyText(double cutOff);
    std::vector<SatelliteT> FindSatellites(const GPSSatModelC& model) const;
    /** How many pixels of the place are taken already or lie outside the drawing. */
    int Covered(const GUI::RectT& place) const;
    void DrawText(const GUI::RectT& place, const StringC& text, int font);
    void DrawName(GUI::PointT at, const StringC& name);

    std::array<bool, 3> m_aShown{true, true, true};
    /** Where something stands already: the next name looks for a free place. */
    std::vector<GUI::RectT> m_vTaken;
};

/** The page of the sky. F2 to F4 take the satellites of a system off it and bring them back. */
class SkyplotC : public GUI::StandardDialogC, public GUI::ModelHandlerC {
public:
    explicit SkyplotC(GPSSatModelC* model);

    void arrange(const GUI::RectT& room) override;
    void RefreshControls() override;

    void OnF2Pressed() override { ToggleSystem(0); }
    void OnF3Pressed() override { ToggleSystem(1); }
    void OnF4Pressed() override { ToggleSystem(2); }

private:
    void ToggleSystem(std::uint8_t system);
    void ShowKey(std::uint8_t system);

    SkyplotDrawC* m_poSky;
};

}  // namespace FWK
