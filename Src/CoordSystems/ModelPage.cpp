/*
 * Shows the contents of a geoid or CSCS model file on a read-only page. NewPage looks up the file
 * of the record; PageOf reads it and picks grid or geodetic lines by the kinds stored in the
 * record; a controller then takes the page and leads back to the list. If the file is missing or
 * unreadable, the user gets a message and NewPage returns null, so callers must be ready for that.
 * Lines appear in the order in which the page methods are called.
 */
#include "RecordKinds.h"
#include "RecordPages.h"

#include "Framework/FWK_MessageIds.h"
#include "Framework/FWK_MessageInfo.h"
#include "Settings/FWK_NewComboLine.h"

#include "CVT_ModelFile.h"
#include "GUI_StandardDialog.h"
#include "Tokens/CoordSystems.h"

#include <numbers>

namespace FWK {

namespace {

using std::numbers::pi;
using CrsT = SDI::CoordinateReferenceSystemC;

/** Into the range from minus half a turn to half a turn. */
double Wrapped(double angle, double half)
{
    // Corrects by one full turn at most, so the angle must not be further off than that. With half
    // = pi, 3.5 becomes 3.5 - 6.283 = -2.783. A value of exactly half stays as it is.
    return angle < -half ? angle + 2 * half : angle > half ? angle - 2 * half : angle;
}

/** What the file of a model says about it. Nothing here can be changed. */
class ModelPageC : public GUI::StandardDialogC {
public:
    ModelPageC(const StringC& name, const std::string& file, double created)
    {
        SetHelpTok(MODEL_HELP_TOK);
        text(NAME_TOK, name);
        text(FILE_TOK, file);
        // Date and time lines get the same value; each control shows its own part of it.
        line(FILE_DATE_TOK, GUI::IC_Date).GetDateInputCtrl()->SetValueStd(created);
        line(FILE_TIME_TOK, GUI::IC_Time).GetTimeInputCtrl()->SetValueStd(created);
    }

    void text(unsigned short label, const StringC& value)
    {
        line(label, GUI::IC_String).GetStringInputCtrl()->SetString(value);
    }

    // For files whose corners are eastings and northings, shown as distances.
    void grid(const CVT::ModelFileBodyC& area)
    {
        heading(UPPER_RIGHT_TOK);
        number(EASTING_TOK, GUI::IC_Distance, area.GetRight());
        number(NORTHING_TOK, GUI::IC_Distance, area.GetUpper());
        heading(LOWER_LEFT_TOK);
        number(EASTING_TOK, GUI::IC_Distance, area.GetLeft());
        number(NORTHING_TOK, GUI::IC_Distance, area.GetLower());
        InsertEmptyLineHalf();
        number(SPACING_NS_TOK, GUI::IC_Distance, area.GetGridSpaceNS());
        number(SPACING_EW_TOK, GUI::IC_Distance, area.GetGridSpaceEW());
    }

    /** `unit` is the angle unit of the file, in radians. */
    void geodetic(const CVT::ModelFileBodyC& area, double unit = 1)
    {
        heading(UPPER_RIGHT_TOK);
        // The unit is applied before wrapping, because the limits are in radians. A longitude of
        // 350 degrees becomes 6.109 and then -0.175, which is 10 degrees west.
        number(LATITUDE_TOK, GUI::IC_Latitude, Wrapped(area.GetUpper() * unit, pi / 2));
        number(LONGITUDE_TOK, GUI::IC_Longitude, Wrapped(area.GetRight() * unit, pi));
        heading(LOWER_LEFT_TOK);
        number(LATITUDE_TOK, GUI::IC_Latitude, Wrapped(area.GetLower() * unit, pi / 2));
        number(LONGITUDE_TOK, GUI::IC_Longitude, Wrapped(area.GetLeft() * unit, pi));
        InsertEmptyLineHalf();
        // Spacings are differences, not positions, so they are converted but not wrapped.
        number(SPACING_NS_TOK, GUI::IC_Latitude, area.GetGridSpaceNS() * unit);
        number(SPACING_EW_TOK, GUI::IC_Latitude, area.GetGridSpaceEW() * unit);
    }

private:
    // Every value line is made here, which is what keeps the page read-only. The returned line has
    // already been added to the dialog; callers only fill in its value.
    GUI::ComboLineCtrlC& line(unsigned short label, GUI::InputControlT input)
    {
        auto* line = NewComboLine(input, label);
        line->SetCtrlState(GUI::BaseCtrlC::CS_ReadOnly);
        AddCtrl(line);
        return *line;
    }

    void number(unsigned short label, GUI::InputControlT input, double value)
    {
        // The cast to a reference throws if the control is not an EditUnitCtrlC, so only input
        // kinds with a unit may be passed.
        dynamic_cast<GUI::EditUnitCtrlC&>(*line(label, input).GetInputCtrl()).SetValueStd(value);
    }

    void heading(unsigned short text)
    {
        InsertEmptyLineHalf();
        AddCtrl(new GUI::TextCtrlC(0, 0, GUI::SCREEN_WIDTH, text));
    }
};

std::unique_ptr<ModelPageC> PageOf(const ODM::DbGeoidModelC& model, const std::string& path)
{
    // The record holds only names and kinds; corners, spacings and ellipsoid have to be read from
    // the file again.
    const auto file = CVT::GeoidC::GetGeoidFileBody(path);
    auto page = std::make_unique<ModelPageC>(model.GetName(), model.GetFileName(), file.GetFileCreated());
    const bool wgs84 = model.GetDatumKind() == CrsT::DATUM_WGS84;
    // A WGS84 model marked as grid still has geodetic corners: the import marks it so when its
    // heights are local. Only a grid with local datum has corners in metres.
    if (model.GetSystemKind() == CrsT::SYSTEM_GRID && !wgs84) {
        page->grid(file);
    } else {
        page->geodetic(file);
        // Files without an ellipsoid show "none".
        page->text(ELLIPSOID_TOK, file.GetEllips() ? file.GetEllips()->GetName() : StringC(0, NONE_TOK));
    }
    // On WGS84, the system kind tells which ellipsoid the heights refer to: ellipsoidal means
    // WGS84, grid means local. With a local datum they are always local.
    const bool wgs84Heights = wgs84 && model.GetSystemKind() == CrsT::SYSTEM_ELLIPSOIDAL;
    page->text(GEOID_HEIGHTS_TOK, StringC(0, wgs84Heights ? WGS84_ELLIPSOID_TOK : LOCAL_ELLIPSOID_TOK));
    return page;
}

std::unique_ptr<ModelPageC> PageOf(const ODM::DbCSCSModelC& model, const std::string& path)
{
    CVT::CscsFileBodyC file;
    CVT::CscsC::CSCS_GetCscsFileBodyData(path, file);
    auto page = std::make_unique<ModelPageC>(model.GetName(), model.GetFileName(), file.GetFileCreated());
    switch (model.GetModelKind()) {
    // Without a kind the corners cannot be interpreted, so the page ends after name, file, date
    // and time.
    case ODM::DbCSCSModelC::CMK_None:
        break;
    case ODM::DbCSCSModelC::CMK_Grid:
        page->grid(file);
        break;
    case ODM::DbCSCSModelC::CMK_Geographic:
        // Files of this kind hold degrees; the remaining geodetic kinds below hold radians and use
        // the default unit of 1.
        page->geodetic(file, pi / 180);
        break;
    default:
        page->geodetic(file);
    }
    return page;
}

/** Shows a record and leads back to the list. */
template <class Model>
class ModelPageControllerC : public GUI::ControllerC {
public:
    ModelPageControllerC(GUI::ControllerC* parent, const Model& record, std::unique_ptr<ModelPageC> page,
                         unsigned short title)
        : ControllerC(parent)
    {
        auto* model = new RecordModelC<Model>;
        model->SetRecord(record);
        SetModel(model);
        SetTitleTok(0, title);
        // The page is released here and handed to the controller, which works with it from now on.
        AddDialog(0, page.release(), true);
        SetFunctionKey(KEY_F1, FKDef(CONT_TOK, this));
        SetFunctionKey(KEY_SHIFT_F6, FKDef(QUIT_TOK, this));
    }

    // Nothing can be edited, so this key closes the page without storing anything.
    void OnF1Pressed() override { Close(EC_KEY_BACK); }
};

template <class Model>
GUI::ControllerC* NewModelPage(GUI::ControllerC* parent, const Model& record, unsigned short title,
                               unsigned short missing)
{
    int index = 0;
    std::string path;
    // Fills in the path on success. The index is required by the call but not needed afterwards.
    if (!FindModelFile(record, index, path)) {
        ShowBox(MsgInfoC::eMsgTypeError, MSG_MODEL_FILE_MISSING, missing, record.GetFileName());
        return nullptr;
    }
    // PageOf reads the file inside this block, so a damaged file ends in a message and no
    // controller is returned.
    try {
        return new ModelPageControllerC<Model>(parent, record, PageOf(record, path), title);
    } catch (const CVT::ErrorC& error) {
        ShowMessageBox(MsgInfoC::eMsgTypeInfo, MSG_OTHER, CvtErrorMsgInfoC(error));
        return nullptr;
    }
}

}  // namespace

// The last parameter belongs to the common form of NewPage and is ignored, as a model page changes
// no record.
GUI::ControllerC* NewPage(GUI::ControllerC* parent, const ODM::DbGeoidModelC& record,
                          const ODM::RefC<ODM::DbGeoidModelC>&)
{
    return NewModelPage(parent, record, GEOID_MODEL_TITLE_TOK, GEOID_FILE_NEEDED_MSG_TOK);
}

GUI::ControllerC* NewPage(GUI::ControllerC* parent, const ODM::DbCSCSModelC& record,
                          const ODM::RefC<ODM::DbCSCSModelC>&)
{
    return NewModelPage(parent, record, CSCS_MODEL_TITLE_TOK, CSCS_FILE_NEEDED_MSG_TOK);
}

}  // namespace FWK
