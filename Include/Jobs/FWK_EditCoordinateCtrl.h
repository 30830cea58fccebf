#pragma once

#include "GUI_ComboLine.h"
#include "GUI_FunctionKey.h"
#include "OBS_Observer.h"
#include "SDI_Position.h"

#include <array>

namespace CVT {
class ErrorC;
}

namespace GUI {
class StandardDialogC;
}

namespace FWK {

/** Whether a WGS84 position lies near the surface of the earth. Coordinates that are 0, or have a wrong
 * digit, lead into the earth or far above it. */
bool IsOnEarth(const SDI::PositionC& position);

/** Converts a typed position into the coordinate system of the stored one that it is to replace. It stays as
 * typed when one of the two has no place, or when it would lose its height. Throws CVT::ErrorC. */
SDI::PositionC ConvertLike(const SDI::PositionC& entered, const SDI::CoordinateReferenceSystemC& stored);

/**
 * Three lines of a page in which the user reads or types a position. F2 shows it in the next type of
 * coordinates, SHIFT+F2 with the other kind of height. It is converted from what was set or typed last, so
 * changing to and fro loses nothing, and what cannot be converted stays as it is. When another coordinate
 * system comes into force the place stays, and the lines show its coordinates there.
 *
 * While the lines are in a page they belong to the page.
 */
class EditCoordinateCtrlC : public OBS::CommandC, public GUI::InputValidationC, public GUI::FunctionKeyI {
public:
    enum ViewCoordSysT {
        VCS_LocalGrid = 0,
        VCS_LocalGeodetic = 1,
        VCS_WGS84Geodetic = 2,
        VCS_WGS84Cartesian = 3
    };
    using HeightKindT = SDI::CoordinateReferenceSystemC::HeightKindT;
    using LatitudeSignT = GUI::EditLatitudeCtrlC::AbbreviationAngleLatT;
    using LongitudeSignT = GUI::EditLongitudeCtrlC::AbbreviationAngleLonT;

    EditCoordinateCtrlC();
    EditCoordinateCtrlC(const EditCoordinateCtrlC&) = delete;
    EditCoordinateCtrlC& operator=(const EditCoordinateCtrlC&) = delete;
    ~EditCoordinateCtrlC() override;

    /** Add the lines at the end of the page, of its scrolling or of its fixed part. Lines that are in a page
     * already stay there. */
    void AddToDialog(GUI::StandardDialogC* dialog);
    void AddToDialogFix(GUI::StandardDialogC* dialog);
    /** False when the lines are in no page. */
    bool RemoveFromDialog();

    /** With chooseView the position is shown in the local grid, or else as it is. */
    void SetPositionData(const SDI::PositionC& position, bool chooseView);
    /** The position that was set has changed in the job: shows the new one. Where the user has changed the
     * place or the height, his entry stays. */
    void FollowPosition(const SDI::PositionC& position);
    /** The position as it is shown. Without a height of the kind shown, it has the other one. It has no
     * coordinate system when it could not be converted, or when the entry is not valid. */
    SDI::PositionC GetPositionData() const;

    /** False when the position cannot be shown so, and for WGS84 latitude and longitude with orthometric
     * heights, which do not go together. */
    bool SetViewType(ViewCoordSysT view, HeightKindT heightKind);
    void GetViewType(ViewCoordSysT& view, HeightKindT& heightKind) const;

    void SetHemisphere(LatitudeSignT latitude, LongitudeSignT longitude);
    void GetHemisphere(LatitudeSignT& latitude, LongitudeSignT& longitude) const;

    void SetHeightMandatory(bool mandatory) { m_bHeightMandatory = mandatory; }

    /** Measured positions are never edited, whatever the state. */
    bool SetCtrlState(GUI::BaseCtrlC::CtrlStateT state);
    GUI::BaseCtrlC::CtrlStateT GetCtrlState() const { return m_eState; }
    /** From now on the user can type only what the position lacks: the height, or the place of a height. A
     * dimension other than 0 counts in place of that of the position. */
    bool SetCtrlStateDependDimension(const SDI::PositionC& position, unsigned char dimension);

    bool SetFocus();
    bool HasFocus() const;

    /** Notified after each entry: code 6, data 0. */
    OBS::SubjectC* GetSubject() { return &m_oSubject; }

    /** Tells the user which line is missing. A height alone is valid. */
    ResultT Validate() override;
    bool IsEmpty() const override;
    void SetEmpty();
    void SetEmptyAllowed(bool allowed) override;
    bool GetEmptyAllowed() const override;
    void SetChangedByUser(bool changed) override;
    bool GetChangedByUser() const override;

    void OnF2Pressed() override;
    void OnSHF2Pressed() override;

protected:
    enum LineT { LINE_FIRST, LINE_SECOND, LINE_LATITUDE, LINE_LONGITUDE, LINE_HEIGHT, LINE_COUNT };

    virtual unsigned short LabelOf(LineT line) const;
    /** What the lines show in this view; false when that is not possible. */
    virtual bool Convert(ViewCoordSysT view, SDI::PositionC& shown);
    virtual bool HasHeightKey() const;

    bool ConvertPosition(const SDI::PositionC& from, SDI::PositionC& to, ViewCoordSysT view);
    bool ConvertHeight(SDI::PositionC& position, HeightKindT heightKind);
    /** Brings the lines, their labels and the function keys up to date. */
    void RefreshLines();
    void ShowPosition();
    void ShowConversionError() const;

    const SDI::PositionC& GetSource() const { return m_oSource; }
    const SDI::PositionC& GetShown() const { return m_oShown; }
    ViewCoordSysT GetView() const { return m_eView; }

private:
    using LinePairT = std::array<LineT, 2>;

    GUI::ComboLineCtrlC& line(LineT line) const { return *m_apoLines[line]; }
    /** The two lines above the height, as they belong to view and settings. */
    LinePairT chooseLines() const;
    void addTo(GUI::StandardDialogC* dialog, bool (GUI::StandardDialogC::*add)(GUI::WidgetC*));
    void placeLines();
    void refreshKeys();
    void refreshStates();
    void setStates(GUI::BaseCtrlC::CtrlStateT place, GUI::BaseCtrlC::CtrlStateT height);

    bool isHeightShown() const;
    bool holdsPosition() const { return !m_bEmpty || !IsEmpty(); }
    ViewCoordSysT viewOf(const SDI::PositionC& position) const;
    ViewCoordSysT nextView(ViewCoordSysT view) const;
    void useView(ViewCoordSysT view, const SDI::PositionC& shown);
    void keepError(const CVT::ErrorC& error);

    /** The line that is missing, or null. */
    GUI::ComboLineCtrlC* missingLine() const;
    /** Whether a line shows what is no value: the user is told. */
    bool tellBadEntry();
    void readLines();
    void takeLines();
    /** Shows the position anew in the present view, or else in the one that SetPositionData would choose. */
    void showAgain();
    void showInUsualView();
    void OnEditChanged(unsigned short code, unsigned long data);
    void OnCoordOrderChanged(unsigned short code, unsigned long data);
    void OnSystemChanged(unsigned short code, unsigned long data);

    std::array<GUI::ComboLineCtrlC*, LINE_COUNT> m_apoLines{};
    LinePairT m_aeShown{};
    GUI::StandardDialogC* m_poDialog = nullptr;

    /** The position as it was set. When it was typed, only its coordinate system counts. */
    SDI::PositionC m_oSet;
    /** What was set or typed last, in the system in which it was set. */
    SDI::PositionC m_oSource;
    SDI::PositionC m_oShown;
    ViewCoordSysT m_eView = VCS_LocalGrid;
    HeightKindT m_eHeightKind = SDI::CoordinateReferenceSystemC::HEIGHT_ORTHOMETRIC;
    /** Nothing was set. */
    bool m_bEmpty = true;
    bool m_bHeightMandatory = false;
    /** The height has no value of the kind shown; it stays as it is unless another one is typed. */
    bool m_bHeightHidden = false;
    GUI::BaseCtrlC::CtrlStateT m_eState = GUI::BaseCtrlC::CS_ReadWrite;
    unsigned char m_uFixedDimension = 0;
    /** Kind of the last conversion error; 0 none. */
    int m_iError = 0;

    OBS::MultipleObserverC m_oEditObserver;
    OBS::ObserverC m_oOrderObserver;
    OBS::ObserverC m_oSystemObserver;
    OBS::SubjectC m_oSubject;
};

/** Shows by how much a first position differs from a second one. Nothing can be typed. */
class EditCoordDifferenceCtrlC : public EditCoordinateCtrlC {
public:
    EditCoordDifferenceCtrlC();

    /** With chooseView in the local grid, or else in the system of the first one. */
    void SetPositionsData(const SDI::PositionC& first, const SDI::PositionC& second, bool chooseView);
    const SDI::PositionC& GetDifferencePositionData() const { return GetShown(); }

protected:
    unsigned short LabelOf(LineT line) const override;
    bool Convert(ViewCoordSysT view, SDI::PositionC& shown) override;
    bool HasHeightKey() const override { return false; }

private:
    // These belong to positions that can be typed.
    using EditCoordinateCtrlC::SetCtrlState;
    using EditCoordinateCtrlC::SetPositionData;

    SDI::PositionC m_oSecond;
};

}  // namespace FWK
