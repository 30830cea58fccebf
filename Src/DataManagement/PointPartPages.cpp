/*
 * Builds the pages that show what a job holds about a measured point beyond its coordinates:
 * annotations, the observation of a total station, and the way to a GNSS reference station. The
 * constructors read the database and fill the lines; what the user changes stays in the controls
 * until Write puts it into the point. On the total station page an edited reflector height becomes
 * one difference in raised(), and from this follow the height difference on the screen, the
 * corrected position and the stored measurement.
 */
#include "PointPartPages.h"

#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "PointEntry/FWK_Annotation.h"
#include "Points/FWK_TwoFaceMeasResults.h"
#include "Settings/FWK_NewComboLine.h"

#include "CPI_Archive.h"
#include "CPI_Properties.h"
#include "CVT_Converter.h"
#include "GUI_Input.h"
#include "Tokens/DataManagement.h"

#include <numbers>

namespace FWK {

namespace {

using GUI::ComboLineCtrlC;
using MeasT = SDI::OptoMeasDataC;
using AnnotationsT = ODM::DbTechnicalPointGenResultAccessorC;
using CrsT = SDI::CoordinateReferenceSystemC;

// The place of a label in this list is also the index under which its annotation is read and
// written, so a new order would show stored texts under other labels.
constexpr unsigned short ANNOTATIONS[] = {ANNOTATION_1_TOK, ANNOTATION_2_TOK, ANNOTATION_3_TOK,
                                          ANNOTATION_4_TOK};
// Bounds the reflector height upwards and downwards, and is passed along when heights are turned
// into text to compare them.
constexpr double HEIGHT_LIMIT = 100;
constexpr int WITHOUT_REFLECTOR = 1;

// The page gets the line through AddCtrl; the returned pointer serves to fill it or set it up
// further. Unless the caller passes another state, the line cannot take the focus and so just
// displays.
ComboLineCtrlC* AddLine(GUI::StandardDialogC& page, GUI::InputControlT kind, unsigned short label,
                        GUI::BaseCtrlC::CtrlStateT state = GUI::BaseCtrlC::CS_FocusUnable)
{
    auto* line = NewComboLine(kind, label);
    line->SetEmptyAllowed(true);
    line->SetCtrlState(state);
    page.AddCtrl(line);
    return line;
}

void AddText(GUI::StandardDialogC& page, unsigned short label, const StringC& text)
{
    AddLine(page, GUI::IC_String, label)->GetStringInputCtrl()->SetString(text);
}

/** Stays empty when the value was not measured. */
ComboLineCtrlC* AddDistance(GUI::StandardDialogC& page, unsigned short label, bool known, double distance)
{
    auto* line = AddLine(page, GUI::IC_Distance, label);
    if (known)
        line->GetDistanceInputCtrl()->SetValueStd(distance);
    return line;
}

// A face kind other than these three reads as not available.
StringC FaceText(MeasT::FaceKindT face)
{
    return StringC(0, face == MeasT::FACE_1      ? FACE_1_TOK
                      : face == MeasT::FACE_2    ? FACE_2_TOK
                      : face == MeasT::FACE_BOTH ? BOTH_FACES_TOK
                                                 : NOT_AVAILABLE_TOK);
}

/** In the second face the telescope looks back. */
double Azimuth(const MeasT& data, const SDI::OptoSetupDataC& setup)
{
    // The sum is not brought back into one circle here: an angle of 4 with a correction of 0.5
    // gives 4.5, and in the second face about 7.64 radians.
    const double azimuth = data.GetHorizontalAngle() + setup.GetDeltaAzimuthCorrection();
    return data.GetFaceKind() == MeasT::FACE_2 ? azimuth + std::numbers::pi : azimuth;
}

/** Throws when the position cannot be converted. */
SDI::PositionC Lowered(const SDI::PositionC& position, double by)
{
    // The third ordinate is a height only outside a cartesian system, where it runs along an axis
    // of the earth. Such positions therefore take the way over latitude and longitude and back.
    // The kind is noted before the conversion because it decides about the way back, too.
    const bool cartesian = position.GetCRS().GetSystemKind() == CrsT::SYSTEM_CARTESIAN;
    const CVT::ActiveCoordSysC active;
    SDI::PositionC lowered = position;
    if (cartesian)
        active.Convert2WGS84EllipsoidalPosition(lowered, lowered);
    // A positive amount lowers: height 50 and 0.2 give 49.8. A negative one raises the position.
    lowered.SetCoords({lowered.GetOrd1(), lowered.GetOrd2(), lowered.GetOrd3() - by});
    if (cartesian)
        active.Convert2WGS84CartesianPosition(lowered, lowered);
    return lowered;
}

}  // namespace

AnnotationsPageC::AnnotationsPageC(const ODM::DbTechnicalPointRefC& point)
{
    SetHelpTok(NOTES_HELP_TOK);
    AnnotationsT stored;
    stored.AttachTechPointGenResult(point);
    for (const unsigned short label : ANNOTATIONS) {
        StringC text;
        AnnotationsT::AnnotationKindT kind{};
        // The number of lines made so far is the index of the annotation, from 0 for the first
        // label to 3 for the last. This holds because each pass ends by appending its line.
        stored.GetPointAnnotation(int(m_vpoLines.size()), text, kind);
        // Annotations of this one kind are shown but cannot be edited, so Write does not meet them
        // as changed by the user.
        auto* line = AddLine(*this, GUI::IC_String, label,
                             kind == AnnotationsT::AK_Kind2 ? GUI::BaseCtrlC::CS_FocusUnable
                                                            : GUI::BaseCtrlC::CS_ReadWrite);
        line->GetStringInputCtrl()->SetCharsCountMax(ANNOTATION_LENGTH);
        line->GetStringInputCtrl()->SetString(text);
        m_vpoLines.push_back(line);
    }
}

bool AnnotationsPageC::IsChanged() const
{
    return std::ranges::any_of(m_vpoLines, [](const auto* line) { return line->GetChangedByUser(); });
}

// Lines that the user left alone are skipped, so their annotations keep what the database holds by
// now, even if it differs from what the page shows.
void AnnotationsPageC::Write(const ODM::DbTechnicalPointRefC& point)
{
    AnnotationsT stored;
    stored.AttachTechPointGenResult(point);
    for (size_t i = 0; i < m_vpoLines.size(); ++i) {
        if (m_vpoLines[i]->GetChangedByUser()) {
            StringC former;
            AnnotationsT::AnnotationKindT kind{};
            // Text and kind are stored together, so the present kind is read first and handed back
            // unchanged. The former text is not used.
            stored.GetPointAnnotation(int(i), former, kind);
            stored.SetPointAnnotation(int(i), m_vpoLines[i]->GetStringInputCtrl()->GetString(), kind);
        }
    }
}

// Without showDistances the distance lines still appear, but empty, and no height difference is
// remembered for later updates. Angles and the reflector height are shown regardless.
OptoObservationsPageC::OptoObservationsPageC(const ODM::DbOptoMeasurementRefC& measurement,
                                             bool showDistances)
    : m_oMeasurement(measurement), m_oReflectorObserver(this, &OptoObservationsPageC::OnReflectorHeight)
{
    SetHelpTok(OBSERVATIONS_HELP_TOK);
    const MeasT data = measurement->GetOptoMeasData();
    const auto setup = measurement->GetOptoInstrumentSetup();
    // A measurement may have no setup. Default setup data then stands in for it, and the line of
    // the station stays empty.
    const SDI::OptoSetupDataC setupData = setup.IsNull() ? SDI::OptoSetupDataC() : setup->GetOptoSetupData();
    // The mask binds tighter than the logical and: the status is tested for the bit first, then
    // combined with showDistances.
    const auto has = [&](unsigned bit) { return showDistances && data.GetMeasurementStatus() & bit; };

    AddText(*this, STATION_TOK,
            setup.IsNull() ? StringC() : DBCommonFunctionsC::GetPointId(setup->GetStationTechPoint()));
    // Without this property m_poReflectorHeight stays null. IsChanged is then false, which keeps
    // raised() and Write from using the pointer.
    if (CPI::HasProperty(CPI::PROP_REFLECTORS)) {
        m_poReflectorHeight =
            AddLine(*this, GUI::IC_Distance, REFLECTOR_HEIGHT_TOK, GUI::BaseCtrlC::CS_ReadWrite);
        m_poReflectorHeight->GetDistanceInputCtrl()->SetRangeStd(-HEIGHT_LIMIT, HEIGHT_LIMIT);
        m_poReflectorHeight->GetDistanceInputCtrl()->SetValueStd(data.GetReflectorHeight());
        // Takes back what AddLine allowed: a correction needs a number to subtract the stored
        // height from.
        m_poReflectorHeight->SetEmptyAllowed(false);
        // From here on the end of an edit in this line reaches OnReflectorHeight.
        m_oReflectorObserver.Attach(m_poReflectorHeight->GetSubject());
        AddText(*this, REFLECTOR_TOK,
                data.GetReflectorKind() == WITHOUT_REFLECTOR ? StringC(0, WITHOUT_REFLECTOR_TOK)
                : data.GetReflectorName().IsEmpty()          ? StringC(0, NOT_AVAILABLE_TOK)
                                                             : data.GetReflectorName());
    }
    AddText(*this, FACE_TOK, FaceText(data.GetFaceKind()));
    AddLine(*this, GUI::IC_AngleHz, HORIZONTAL_ANGLE_TOK)
        ->GetAngleHzInputCtrl()
        ->SetValueStd(data.GetHorizontalAngle());
    AddLine(*this, GUI::IC_AngleHz, AZIMUTH_TOK)
        ->GetAngleHzInputCtrl()
        ->SetValueStd(Azimuth(data, setupData));
    AddLine(*this, GUI::IC_AngleV, V_ANGLE_TOK)->GetAngleVInputCtrl()->SetValueStd(data.GetVerticalAngle());
    if (CPI::HasProperty(CPI::PROP_SLOPE_DISTANCES)) {
        AddDistance(*this, SLOPE_DISTANCE_TOK, has(MeasT::HAS_SLOPE_DISTANCE), data.GetSlopeDistance());
        AddDistance(*this, HORIZONTAL_DISTANCE_TOK, has(MeasT::HAS_HORIZONTAL_DISTANCE),
                    data.GetHorizontalDistance());
        const bool hasDifference = has(MeasT::HAS_HEIGHT_DIFF);
        auto* const difference =
            AddDistance(*this, HEIGHT_DIFFERENCE_OBS_TOK, hasDifference, data.GetHeightDiff());
        // Remembered only when it was measured. Otherwise an edited reflector height would write a
        // number into a line that is empty on purpose.
        m_poHeightDifference = hasDifference ? difference : nullptr;
        // From the axis of the instrument to the reflector: a height difference of 2.0 with the
        // reflector at 1.5 and the instrument at 1.6 gives 1.9. An edited reflector height does
        // not alter this, as it takes from the difference what it adds to the reflector, so the
        // line needs no update.
        AddDistance(*this, VERTICAL_DISTANCE_TOK, has(MeasT::HAS_HEIGHT_DIFF),
                    data.GetHeightDiff() + data.GetReflectorHeight() - setupData.GetInstrumentHeight());
    }
    if (data.GetFaceKind() == MeasT::FACE_BOTH) {
        TwoFaceMeasResultsAccessorC faces;
        faces.AttachOptoMeasResult(measurement);
        AddLine(*this, GUI::IC_Angle, FACES_HORIZONTAL_TOK)
            ->GetAngleInputCtrl()
            ->SetValueStd(faces.GetDeltaHz());
        AddLine(*this, GUI::IC_Angle, FACES_VERTICAL_TOK)
            ->GetAngleInputCtrl()
            ->SetValueStd(faces.GetDeltaV());
        AddDistance(*this, FACES_SLOPE_DISTANCE_TOK, has(MeasT::HAS_SLOPE_DISTANCE),
                    faces.GetDeltaSlopeDist());
    }
}

/** By how much the reflector stood higher than is stored. */
double OptoObservationsPageC::raised() const
{
    // IsChanged comes first because it also guards against a missing reflector line. An unchanged
    // or invalid entry, or a measurement that is gone from the database, counts as no correction.
    // With 1.5 stored and 1.7 entered the result is 0.2.
    const bool isEntered = IsChanged() && m_poReflectorHeight->Validate() == GUI::InputValidationC::RES_Valid;
    return isEntered && m_oMeasurement.IsInDB() ? m_poReflectorHeight->GetDistanceInputCtrl()->GetValueStd() -
                                                      m_oMeasurement->GetOptoMeasData().GetReflectorHeight()
                                                : 0;
}

void OptoObservationsPageC::OnReflectorHeight(unsigned short code, unsigned long)
{
    // Starts from the stored difference and not from the one on the screen, so several edits in a
    // row do not add up. After an invalid entry raised() is 0 and the stored value comes back.
    if (code == GUI::BaseCtrlC::NTF_EDIT_END && m_poHeightDifference && m_oMeasurement.IsInDB())
        m_poHeightDifference->GetDistanceInputCtrl()->SetValueStd(
            m_oMeasurement->GetOptoMeasData().GetHeightDiff() - raised());
}

SDI::PositionC OptoObservationsPageC::GetCorrected(const SDI::PositionC& stored) const
{
    // An unchanged height returns the stored position without a conversion, so nothing can be
    // thrown then.
    return IsChanged() ? Lowered(stored, raised()) : stored;
}

void OptoObservationsPageC::Write(const ODM::DbTechnicalPointRefC& point)
{
    if (!IsChanged())
        return;
    MeasT data = m_oMeasurement->GetOptoMeasData();
    // Heights are compared as the text the user would read. The stored one is a float, so 1.7
    // entered as a double would hardly equal 1.7 from the database.
    const auto text = [](double height) {
        return GUI::EditDistanceCtrlC::Value2String(height, HEIGHT_LIMIT, 8);
    };
    const double entered = m_poReflectorHeight->GetDistanceInputCtrl()->GetValueStd();
    const StringC before = text(data.GetReflectorHeight());
    m_sCorrection = text(entered) == before
                        ? StringC()
                        : StringC().Format(StringC(0, REFLECTOR_CORRECTED_TOK),
                                           DBCommonFunctionsC::GetPointId(point), text(entered), before);
    CPI::SystemArchiveC record(0, SYS_REFLECTOR_HEIGHT);
    // The height kept in the system archive is looked at only after a visible correction. If it
    // still reads like the old one, a second sentence warns the user.
    if (!m_sCorrection.IsEmpty() && record.Load()) {
        double next = 0;
        record >> next;
        // Else the next point is wrong again.
        if (text(next) == before)
            m_sCorrection += L" " + StringC().Format(StringC(0, SURVEY_STILL_HAS_TOK), before);
    }
    // This must come before SetOptoMeasData: raised() subtracts the height in the database, and
    // once the new one is stored it would give about 0. If the conversion throws here, neither the
    // point nor the measurement has been changed.
    point->SetPosition(GetCorrected(point->GetPosition()));
    // With 2.0 stored and the reflector 0.2 higher, 1.8 is written.
    data.SetHeightDiff(data.GetHeightDiff() - raised());
    data.SetReflectorHeight(float(entered));
    m_oMeasurement->SetOptoMeasData(data);
}

GnssObservationsPageC::GnssObservationsPageC(const ODM::DbTechnicalPointC& point, const ODM::DbDatabaseC* job)
{
    SetHelpTok(OBSERVATIONS_HELP_TOK);
    SDI::GPSMeasDataC data;
    point.GetGPSMeasData(data);
    // An id of 0 means that the measurement names no reference station, so none is looked up.
    const auto station =
        data.GetReferenceStationId()
            ? ODM::DbGpsReferenceStationExtentC(job).CreateRefForUniqueId(data.GetReferenceStationId())
            : ODM::DbGpsReferenceStationRefC();
    const auto stationPoint = station.IsNull() ? ODM::DbTechnicalPointRefC() : station->GetStationPoint();
    AddText(*this, REFERENCE_STATION_TOK, DBCommonFunctionsC::GetPointId(stationPoint));
    SDI::GPSAntHeightC height;
    const bool known = data.GetAntHeight(height);
    AddDistance(*this, ANTENNA_HEIGHT_TOK, known, height.GetVertAntHeight());
    // Without a station point there is nothing to subtract from, and the page ends with the
    // antenna height.
    if (!stationPoint.IsNull()) {
        InsertEmptyLineHalf();
        m_oDifferences.AddToDialog(this);
        m_oDifferences.SetPositionsData(point.GetPosition(), stationPoint->GetPosition(), true);
    }
}

bool GnssObservationsPageC::OnKeyPress(wchar_t key, bool pressed)
{
    // Reacts to the press and not to the release, so one keystroke gives one message. The key
    // counts as handled either way.
    if (pressed && GUI::IsCharacterKey(key))
        Tell(ONLY_SHOWS_TOK);
    return true;
}

}  // namespace FWK
