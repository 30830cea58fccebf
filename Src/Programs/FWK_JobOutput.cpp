#include "Programs/FWK_JobOutput.h"

#include "DataManagement/FWK_AveragePages.h"
#include "DataManagement/FWK_FeaturePages.h"
#include "Framework/FWK_MessageInfo.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_NotWritten.h"
#include "Jobs/FWK_ModelFiles.h"
#include "Jobs/FWK_OdmCvtAssignment.h"
#include "Jobs/FWK_SetupInForce.h"
#include "Jobs/FWK_TransactionManager.h"
#include "Points/FWK_AverageHelper.h"
#include "Points/FWK_PointsOfId.h"
#include "Settings/FWK_LengthUnit.h"

#include "GUI_Config.h"
#include "Tokens/Programs.h"

#include <algorithm>
#include <optional>

namespace FWK {

namespace {

void TellMissing(bool isGeoid, const std::string& file)
{
    const unsigned short text = isGeoid ? OUTPUT_GEOID_MISSING_MSG_TOK : OUTPUT_CSCS_MISSING_MSG_TOK;
    const MsgInfoC info(StringC().Format(StringC(0, text), file));
    ShowMessageBox(MsgInfoC::eMsgTypeInfo, isGeoid ? MSG_GEOID_FILE_MISSING : MSG_CSCS_FILE_MISSING, info);
}

struct CornersT {
    bool fit = true;
    bool areFixed = true;
    /** False when the size is the planned one, not as built. */
    bool areAsMeasured = true;
};

CornersT CornersOf(const ODM::DbFeatureC& feature, const ODM::DbDatabaseC* job)
{
    CornersT corners;
    const auto geometry = feature.GetGeometry();
    if (!geometry)
        return corners;
    corners.fit = !HasUnfitStations(*geometry, job);
    for (const GMP::VertexC& corner : geometry->vertices()) {
        const auto point = ODM::DbTechnicalPointExtentC(job).CreateRefForUniqueId(corner.GetID());
        if (!point.IsInDB())
            continue;
        corners.areFixed = corners.areFixed && !WasNotFixed(*point, job);
        corners.areAsMeasured = corners.areAsMeasured && !AverageHelperC::IsPlannedElsewhere(*point, job);
    }
    return corners;
}

}  // namespace

MAT::DistanceUnitT UnitOfFiles() { return LengthUnit(); }

StringC FootOfFiles()
{
    const MAT::DistanceUnitT unit = UnitOfFiles();
    return unit == MAT::DIST_US_FOOT    ? StringC(0, UNIT_IS_US_FOOT_TOK) + L" "
           : unit == MAT::DIST_INT_FOOT ? StringC(0, UNIT_IS_INT_FOOT_TOK) + L" "
                                        : StringC();
}

/** Decimal, so that they can be computed with: minutes and seconds are a way to show degrees. */
static MAT::AngleUnitT AngleUnitOfFiles()
{
    constexpr MAT::AngleUnitT UNITS[] = {MAT::ANGLE_GON, MAT::ANGLE_DEGREE, MAT::ANGLE_DEGREE,
                                         MAT::ANGLE_MIL};
    return UNITS[GUI::ConfigC::Instance()->GetUnitAngle()];
}

StringC RemarkOn(const ODM::DbFeatureC& feature)
{
    const auto geometry = feature.GetGeometry();
    const auto* const shape = dynamic_cast<const GMP::SegmentCollectionC*>(geometry.get());
    const bool isArea = shape && shape->GetGeometryType() == GMP::GeometryBaseC::GT_AREA;
    return isArea && CrossingOf(*shape) != CROSSES_NOWHERE ? StringC(0, SIZE_REMARK_TOK) : StringC();
}

bool SetOutputCoordSystem(PRF::ControllerC& output, const ODM::DbDatabaseC* job)
{
    output.SetLengthUnit(UnitOfFiles());
    constexpr int USUAL_DECIMALS = 3;
    // Files have all decimals with which the user sees and types lengths, but never less than the usual ones.
    output.SetLengthDecimals(
        std::max<int>(GUI::ConfigC::Instance()->GetDecimalPlacesDistance(), USUAL_DECIMALS));
    output.SetAngleUnit(AngleUnitOfFiles());
    output.SetRemark([job](const ODM::DbFeatureC& feature) {
        const CornersT corners = CornersOf(feature, job);
        StringC remark = RemarkOn(feature);
        if (remark.IsEmpty() && !corners.fit)
            remark = StringC(0, STATIONS_REMARK_TOK);
        const auto add = [&remark](unsigned short text) {
            remark += (remark.IsEmpty() ? L"" : L" ") + StringC(0, text);
        };
        // Both can be wrong: places of some metres often make an outline cross itself.
        if (!corners.areFixed)
            add(NOT_FIXED_REMARK_TOK);
        if (!corners.areAsMeasured)
            add(CONTROL_REMARK_TOK);
        return remark;
    });
    output.SetSetupRemark([job](const ODM::DbOptoInstrumentSetupC& setup) {
        const ODM::DbOptoInstrumentSetupExtentC all(job);
        ODM::DbOptoInstrumentSetupIteratorC first;
        all.SetupIterator(first);
        const bool isFirst = first.GetElement().GetUniqueId() == setup.GetUniqueId();
        return !isFirst && IsMadeBySurvey(all.CreateRefForUniqueId(setup.GetUniqueId()))
                   ? StringC(0, SETUP_REMARK_TOK)
                   : StringC();
    });
    std::optional<CVT::TransformationSetC> system;
    TransactionManagerC::Read([&] {
        const auto record = ODM::DbTransformationSetExtentC(job).SelectElement(nullptr);
        if (record.Ptr())
            OdmCvtAssignmentC::OdmTrfSet2CvtTrsSet(*record, system.emplace());
    });
    if (system) {
        if (!FindModelFiles(*system, TellMissing))
            return false;
        output.SetCoordSys(*system);
    }
    return true;
}

void TellBlanks(const PRF::ControllerC& output, const StringC& butHas)
{
    const auto tell = [](unsigned short text, unsigned long points, const StringC& more = {}) {
        using GUI::MessageDialogC;
        const StringC told = StringC().Format(StringC(0, text), points);
        if (points)
            ShowMessage(MsgDefC(MessageDialogC::MT_ALERT, 0, more.IsEmpty() ? told : told + L" " + more,
                                MessageDialogC::MR_OK));
    };
    tell(output.LacksLatitudes() ? EXPORTED_WITHOUT_LATITUDE_TOK : EXPORTED_BLANK_TOK,
         output.GetNumberWithoutPlace(), butHas);
    tell(HEIGHTS_LEFT_OUT_TOK, output.GetNumberWithoutHeight());
    tell(HEIGHTS_OF_BOTH_KINDS_TOK, output.HasHeightsOfBothKinds());
}

void TellOutputFailed(PRF::ResultT result, const StringC& target, int device)
{
    switch (result) {
    case PRF::PRF_NO_JOB:
        ShowMessage(MsgDefC(GUI::MessageDialogC::MT_ALERT, MSG_EXPORT_FAILED, 0, OUTPUT_JOB_DAMAGED_TOK,
                            GUI::MessageDialogC::MR_OK));
        return;
    case PRF::PRF_NO_FORMAT_FILE:
    case PRF::PRF_UNKNOWN_FIELD:
    case PRF::PRF_NO_BLOCK:
        ShowMessage(MsgDefC(MSG_FORMAT_FILE_WRONG));
        return;
    case PRF::PRF_NO_SPACE:
        ShowMessage(MsgDefC(MSG_EXPORT_NO_SPACE, 0, target));
        return;
    default:
        ShowNotWritten(MsgDefC(MSG_EXPORT_FAILED, 0, target), device);
    }
}

}  // namespace FWK
