#pragma once

#include "Status/FWK_GpsSatModel.h"

#include "GUI_TableDialog.h"

namespace FWK {

struct SatelliteTableT;

/** The satellites of one system with the strength of their signals. A strength in brackets stands for a
 * signal that the last position was made without. */
class SatStatusTableDialogC : public GUI::TableDialogC, public GUI::ModelHandlerC {
public:
    explicit SatStatusTableDialogC(std::uint8_t system, GPSSatModelC* model = nullptr);

    void RefreshControls() override;

    /** Shows what the receiver hears, or else what its reference station reports. */
    void ShowRoverData(bool rover);

    /** Shows the health of these satellites. */
    void OnF4Pressed() override;

private:
    void BuildTable();
    void ShowSatellite(unsigned short row, std::uint8_t number, const CSC::SatStatT& satellite);
    StringC StrengthOf(int column, std::uint8_t number, const CSC::SatStatT& satellite) const;
    void ClearRow(unsigned short row);
    void SetCell(int column, unsigned short row, const StringC& text);

    const SatelliteTableT& m_oSystem;
    bool m_bRover = true;
};

template <std::uint8_t system>
class SatStatusTableOfC : public SatStatusTableDialogC {
public:
    explicit SatStatusTableOfC(GPSSatModelC* model = nullptr) : SatStatusTableDialogC(system, model) {}
};

using GpsSatStatusTableDialogC = SatStatusTableOfC<0>;
using GloSatStatusTableDialogC = SatStatusTableOfC<1>;
using GalSatStatusTableDialogC = SatStatusTableOfC<2>;
using ComSatStatusTableDialogC = SatStatusTableOfC<4>;

}  // namespace FWK
