#include "DataManagement/FWK_PointPages.h"

#include "DataManagement/FWK_PointWords.h"
#include "PointCoordsDlg.h"
#include "PointPartPages.h"

#include "DataManagement/FWK_DMRecords.h"

#include "Coding/FWK_CodeConfigSet.h"
#include "Coding/FWK_CodesStore.h"
#include "Coding/FWK_EnterAttributes.h"
#include "Coding/FWK_StdCode.h"
#include "Config/FWK_ConfigCoding.h"
#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Framework/FWK_MessageInfo.h"
#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_TransactionManager.h"
#include "PointServices/FWK_MeasResults.h"
#include "Survey/FWK_AveragePages.h"

#include "CPI_Properties.h"
#include "CVT_Converter.h"
#include "GUI_Desktop.h"
#include "Tokens/DataManagement.h"
#include "Tokens/common.h"

namespace FWK {

namespace {

using CrsT = SDI::CoordinateReferenceSystemC;
using SDI::PositionC;
using ModelT = DMPointModelC;

constexpr auto TYPED_IN = PositionC::CoordinateSourceEnumT(140);

const ControllerFactoryC<DMPointNewControllerC, CTL_NEW_POINT> s_newPoint;

/** A dialog behind a tab. */
class PageC : public GUI::ControllerC {
public:
    explicit PageC(GUI::DialogC* dialog) { AddDialog(0, dialog, true); }
    bool CanRun(GUI::WhereToRunFlagT where) override { return where & GUI::RUN_IN_TABS; }
};

unsigned long Bit(PositionC::CoordinateClassEnumT coordinateClass)
{
    return DBCommonFunctionsC::MapCC2CCF(coordinateClass);
}

bool IsMeasured(PositionC::CoordinateClassEnumT coordinateClass)
{
    return coordinateClass == PositionC::CLASS_MEASURED || coordinateClass == PositionC::CLASS_NAVIGATED ||
           coordinateClass == PositionC::CLASS_NONE;
}

/** True when some measurement lies outside the limits. */
bool UpdateAverage(const StringC& pointId, ODM::DbDatabaseC* job)
{
    AverageHelperC average;
    average.SetDatabase(job);
    average.SetPointId(pointId);
    average.UpdateAverage();
    return average.IsAnyPointOutisdeLimit();
}

/** The lines and areas that run through the point follow it. */
void MoveFeatures(const ODM::DbTechnicalPointRefC& point, const ODM::DbDatabaseC* job)
{
    ODM::DbFeatureIteratorC feature;
    const ODM::DbFeatureExtentC all(job);
    for (all.SetupIterator(feature); feature.Not_done(); feature.Advance()) {
        const auto shape = feature.GetElement()->GetGeometry();
        const auto vertices = shape ? shape->vertices() : std::vector<GMP::VertexC>();
        if (std::ranges::find(vertices, point->GetUniqueId(), &GMP::VertexC::GetID) != vertices.end()) {
            DBCommonFunctionsC::RebuildFeature(feature.GetElement(), job);
        }
    }
}

/** Points without coordinates were aimed at only, except by the programs that measure from them. */
bool HasDistances(const ODM::DbTechnicalPointC& point)
{
    constexpr int MEASURED_WITHOUT_COORDINATES[] = {91, 92, 95, 96};
    const int source = point.GetPosition().GetCoordinateSourcePos();
    return point.GetCoordinateClass() != PositionC::CLASS_NONE ||
           std::ranges::find(MEASURED_WITHOUT_COORDINATES, source) != std::end(MEASURED_WITHOUT_COORDINATES);
}

StringC IdOf(const ODM::DbTechnicalPointRefC& point)
{
    const auto named = point.Ptr() ? point->GetAbstractPoint() : ODM::DbAbstractPointRefC();
    return named.IsNull() ? StringC() : named->GetPointId();
}

ODM::DbCodeInstanceRefC CodeOf(const ODM::DbTechnicalPointRefC& point)
{
    ODM::DbCodeInstanceIteratorC code;
    const auto named = point->GetAbstractPoint();
    if (!named.IsNull()) {
        named->GetCodeInstanceSet()->SetupIterator(code);
    }
    return code.GetElement();
}

PositionC::CoordinateSubClassEnumT SubClassOf(const CrsT& system)
{
    return system.GetSystemKind() == CrsT::SYSTEM_HEIGHT_ONLY ? PositionC::SUBCLASS_HEIGHT_ONLY
           : system.GetHeightKind() == CrsT::HEIGHT_NONE      ? PositionC::SUBCLASS_POSITION_ONLY
                                                              : PositionC::SUBCLASS_FULL;
}

/** Which ordinates were typed; how well they are known nobody says. */
SDI::CoordinateQualityC QualityOf(const PositionC& position)
{
    using QualityC = SDI::CoordinateQualityC;
    constexpr unsigned KNOWN[] = {0, QualityC::QUALITY_HEIGHT,
                                  QualityC::QUALITY_NORTH | QualityC::QUALITY_EAST, QualityC::QUALITY_FULL};
    return {{}, 0, KNOWN[position.GetNumOfDimensions()]};
}

/** Jobs keep places in the grid or as WGS84 latitude and longitude. */
PositionC Storable(const PositionC& entered)
{
    const CrsT& system = entered.GetCRS();
    PositionC position = entered;
    const CVT::ActiveCoordSysC active;
    if (system.GetSystemKind() == CrsT::SYSTEM_ELLIPSOIDAL && system.GetDatumKind() == CrsT::DATUM_LOCAL) {
        try {
            active.Convert2LocalGridPosition(entered, position);
        } catch (const CVT::ErrorC& error) {
            // Without a projection it stays latitude and longitude.
            if (error.GetKind() != CVT::ErrorC::NO_PROJECTION) {
                throw;
            }
        }
    } else if (system.GetSystemKind() == CrsT::SYSTEM_CARTESIAN) {
        active.Convert2WGS84EllipsoidalPosition(entered, position);
    }
    return position;
}

/** In the system in which the point is stored. */
PositionC Like(const PositionC& stored, const PositionC& entered)
{
    const CrsT& wanted = stored.GetCRS();
    if (entered.GetCRS().GetSystemKind() == CrsT::SYSTEM_HEIGHT_ONLY) {
        return entered;
    }
    const CVT::ActiveCoordSysC active;
    PositionC position = entered;
    if (wanted.GetSystemKind() == CrsT::SYSTEM_GRID) {
        active.Convert2LocalGridPosition(entered, position);
    } else if (wanted.GetSystemKind()) {
        active.Convert2WGS84EllipsoidalPosition(entered, position);
    }
    if (wanted.GetHeightKind() == CrsT::HEIGHT_ELLIPSOIDAL) {
        active.Transform2EllipsHgt(position);
    } else if (wanted.GetHeightKind() == CrsT::HEIGHT_ORTHOMETRIC) {
        active.Transform2OrthoHgt(position);
    }
    return position;
}

void TellConversionError(const CVT::ErrorC& error)
{
    ShowMessage(MsgDefC(error.GetKind() == CVT::ErrorC::GEOID_AREA  ? MSG_OUTSIDE_GEOID
                        : error.GetKind() == CVT::ErrorC::CSCS_AREA ? MSG_OUTSIDE_CSCS
                                                                    : MSG_NOT_CONVERTED));
}

/** False when the conversion failed; the user was told why. */
template <class Conversion>
bool Convert(PositionC& position, const Conversion& conversion)
{
    try {
        const PositionC converted = conversion();
        position.SetCRS(converted.GetCRS());
        position.SetCoords(converted.GetCoords());
        position.SetQuality(QualityOf(converted));
        position.SetCoordinateSubClass(SubClassOf(converted.GetCRS()));
        return true;
    } catch (const CVT::ErrorC& error) {
        TellConversionError(error);
        return false;
    }
}

/** The point of that id, made when the job does not have it. */
ODM::DbAbstractPointRefC NamedPoint(ODM::DbDatabaseC* job, const StringC& id)
{
    auto named = DBCommonFunctionsC::GetAbstractPoint(id, job);
    if (named.IsNull()) {
        named = ODM::DbAbstractPointC::CreateAbstractPoint(job);
        named->SetPointId(id);
    }
    return named;
}

void CopyCodes(const ODM::DbAbstractPointRefC& from, const ODM::DbAbstractPointRefC& to,
               ODM::DbDatabaseC* job)
{
    ODM::DbCodeInstanceIteratorC code;
    for (from->GetCodeInstanceSet()->SetupIterator(code); code.Not_done(); code.Advance()) {
        auto* copy = ODM::DbCodeInstanceC::CreateCodeInstance(job, *code.GetElement());
        copy->SetOwner(to, ODM::DbCodeInstanceC::COT_AbstractPoint);
        ODM::DbCodeAttributeInstanceIteratorC value;
        const auto* values = code.GetElement()->GetCodeAttributeInstanceSet();
        for (values->SetupIterator(value); value.Not_done(); value.Advance()) {
            ODM::DbCodeAttributeInstanceC::CreateCodeAttributeInstance(job, *value.GetElement())
                ->SetCodeInstance(copy);
        }
    }
}

}  // namespace

DMPointNewModelC::DMPointNewModelC(const DataManagementModelC& data)
{
    SetDatabase(data.GetDatabase());
    SetPointId(data.GetNameForNew());
    SetDefaultCode(data.GetDefaultCode());
    const DMSettingsC& settings = *const_cast<DataManagementModelC&>(data).GetSettings();
    SetApplRef(settings.GetApplicationRef());
    if (settings.GetFunctionalityMode() == FilterChoicesC::FM_Vertices) {
        SetFunctionalityMode(FM_Alone);
    }
}

bool DMPointNewModelC::GetPosForNew(PositionC& position) const
{
    position = m_oPosForNew.value_or(position);
    return m_oPosForNew.has_value();
}

void DMPointNewModelC::LoadLastUsedCode()
{
    CodeConfigSetC record;
    record.LoadTempConfig();
    SetDefaultCode(record.GetLastStoredPointCode());
}

DMPointEditModelC::DMPointEditModelC(const DataManagementModelC& data)
{
    SetDatabase(data.GetDatabase());
    SetTechnicalPointRef(data.GetPointListIterator()->GetCurrentPointRef());
    SetDefaultCode(data.GetDefaultCode());
    SetIsMainFilterSet(data.GetPointListIterator()->IsMainFilterSet());
}

// Both

DMPointControllerC::DMPointControllerC()
{
    SetFunctionKey(KEY_F1, STORE_KEY_TOK);
}

void DMPointControllerC::AddTab(GUI::ControllerC* page, ModelT::EditPageT place)
{
    constexpr unsigned short TABS[] = {
        0, COORDINATES_TAB_TOK, OBSERVATIONS_TAB_TOK, CODE_TAB_TOK, ANNOTATIONS_TAB_TOK, AVERAGE_TAB_TOK};
    AddPage(page, 0, TABS[place]);
    m_vePages.push_back(place);
}

void DMPointControllerC::ShowPage(ModelT::EditPageT place)
{
    const auto page = std::ranges::find(m_vePages, place);
    SelectPage(page == m_vePages.end() ? 0 : int(page - m_vePages.begin()));
}

void DMPointControllerC::AddCoordinates(PointCoordsDlgC* coordinates)
{
    m_poCoordinates = coordinates;
    AddTab(new PageC(coordinates), ModelT::EP_Coordinates);
}

void DMPointControllerC::AddCode(bool typed, const ODM::DbCodeInstanceRefC& code)
{
    auto* job = GetModel()->GetDatabase();
    if (typed) {
        m_poCode = new BaseStdCodeControllerC(this, job, DLG_EditedPointCode);
    } else {
        auto* page = new EnterAttributsControllerC(this, job, DLG_EditedPointCode, &code, false, true);
        if (code.IsNull()) {
            page->SetDefaultCode(GetModel()->GetDefaultCode());
        }
        m_poCode = page;
    }
    AddTab(m_poCode, ModelT::EP_Code);
}

void DMPointControllerC::AddPart(PointPartPageC* part, ModelT::EditPageT place)
{
    m_vParts.push_back({part, place});
    AddTab(new PageC(part), place);
}

bool DMPointControllerC::IsChanged() const
{
    return m_poCoordinates->GetCoordinates().GetChangedByUser() || (m_poCode && m_poCode->ChangedByUser()) ||
           std::ranges::any_of(m_vParts, &PointPartPageC::IsChanged, &PartT::page);
}

bool DMPointControllerC::validatePages()
{
    GUI::BaseCtrlC* bad = nullptr;
    const auto isValid = [&bad](GUI::DialogC* page) {
        return page->ValidateInput(bad) == GUI::InputValidationC::RES_Valid;
    };
    if (!isValid(m_poCoordinates) || !Validate()) {
        ShowPage(ModelT::EP_Coordinates);
    } else if (const auto part = std::ranges::find_if_not(m_vParts, isValid, &PartT::page);
               part != m_vParts.end()) {
        ShowPage(part->place);
    } else {
        return true;
    }
    if (bad) {
        bad->SetFocus();
    }
    return false;
}

bool DMPointControllerC::checkCode()
{
    if (!m_poCode) {
        return true;
    }
    m_poCode->GetSurveyModel()->SetPointId(m_poCoordinates->GetPointId(), true);
    if ((m_poCode->ChangedByUser() && !m_poCode->CheckAndStoreNewAttributes()) ||
        !m_poCode->GetCodesStoreObject()->CheckForMismatch()) {
        ShowPage(ModelT::EP_Code);
        return false;
    }
    return true;
}

bool DMPointControllerC::store()
{
    TransactionManagerC transaction;
    try {
        transaction.Begin(true, false);
        const auto point = Write();
        for (const PartT& part : m_vParts) {
            part.page->Write(point);
        }
        if (m_poCode && !m_poCode->Store(point)) {
            transaction.Abort();
            return false;
        }
        OnWritten(point);
        transaction.Commit();
        GetModel()->SetTechnicalPointRef(point);
        if (m_poCoordinates->GetCoordinates().GetChangedByUser()) {
            DBCommonFunctionsC::CheckUnknownBacksightPoint(GetModel()->GetDatabase(), point, false);
        }
        return true;
    } catch (const ODM::DbErrorC& error) {
        transaction.Abort();
        transaction.HandleError(error, true);
        return false;
    } catch (const CVT::ErrorC& error) {
        transaction.Abort();
        TellConversionError(error);
        return false;
    }
}

void DMPointControllerC::OnF1Pressed()
{
    const GUI::HourGlasC hourGlass;
    if (!validatePages()) {
        return;
    }
    if (IsChanged()) {
        if (!checkCode() || !store()) {
            return;
        }
        GetModel()->SetPointId(m_poCoordinates->GetPointId());
        if (m_poCode) {
            GetModel()->SetDefaultCode(m_poCode->GetCurrentCode());
        }
        GetModel()->Modified();
    }
    OnStored();
    Close(EC_KEY_CONT, true);
}

// New

void DMPointNewControllerC::OnInitController()
{
    if (!GetModel()) {
        SetModel(new DMPointNewModelC);
    }
    DMPointNewModelC& model = *GetModel();
    if (!model.GetDatabase()) {
        model.SetDatabase(m_oJob.Open(JobHelperC::JUT_MeasJob));
    }
    SetTitleTok(0, NEW_POINT_TOK);
    auto* coordinates = new PointCoordsDlgC(
        std::make_unique<NewIdC>(CPI::ID_TEMPLATE_SURVEY_POINTS, model.GetDatabase(), model.GetPointId()));
    DMPointNewConfigSetC record;
    record.LoadConfig();
    coordinates->GetCoordinates().SetHemisphere(record.GetLatHemisphere(), record.GetLonHemisphere());
    coordinates->GetCoordinates().SetViewType(record.GetCoordView(), record.GetHeightView());
    if (PositionC given; model.GetPosForNew(given)) {
        coordinates->GetCoordinates().SetPositionData(given, true);
    }
    AddCoordinates(coordinates);
    ConfigCodingModelC coding;
    coding.LoadData();
    AddCode(coding.GetCodingMethod() == CCM_1, {});
    ShowPage(ModelT::EP_Coordinates);
    TabbedControllerC::OnInitController();
}

void DMPointNewControllerC::UpdateCoords(const PositionC& position)
{
    GetModel()->SetPosForNew(position);
    GetCoordinates().GetCoordinates().SetPositionData(position, true);
}

void DMPointNewControllerC::UpdatePointID(const StringC& pointId)
{
    GetCoordinates().GetNewId()->SetId(pointId);
}

/** Measurements of one point share its id. */
bool DMPointNewControllerC::isIdAllowed()
{
    m_oReplaced = {};
    if (IsMeasured(m_oPosition.GetCoordinateClass())) {
        return true;
    }
    const bool asks =
        GetModel()->GetAllowOverwritting() && m_oPosition.GetCoordinateClass() == PositionC::CLASS_CONTROL;
    const StringC id = GetCoordinates().GetPointId();
    m_oReplaced = DBCommonFunctionsC::CheckIfTechPointExistsRef(id, Bit(m_oPosition.GetCoordinateClass()),
                                                                GetModel()->GetDatabase(), !asks);
    return m_oReplaced.IsNull() || (asks && ConfirmOverwrite(id) == CO_Yes);
}

bool DMPointNewControllerC::Validate()
{
    m_oPosition = PositionC();
    m_oPosition.SetCoordinateClass(PositionC::CLASS_CONTROL);
    m_oPosition.SetCoordinateSourcePos(TYPED_IN);
    m_oPosition.SetCoordinateSourceHgt(TYPED_IN);
    PositionC given;
    const bool isGiven = GetModel()->GetPosForNew(given);
    if (isGiven) {
        m_oPosition = given;
    }
    m_oPosition.SetInstrumentGroup(GUI::SubSystemC::GetPlatform() == GUI::SP_GPS ? PositionC::GROUP_GNSS
                                                                                 : PositionC::GROUP_TPS);
    if (!isIdAllowed() || !Convert(m_oPosition, [this] {
            return Storable(GetCoordinates().GetCoordinates().GetPositionData());
        })) {
        return false;
    }
    if (isGiven) {
        m_oPosition.SetQuality(given.GetQuality());
        m_oPosition.SetCoordinateSubClass(given.GetCoordinateSubClass());
    }
    return true;
}

ODM::DbTechnicalPointRefC DMPointNewControllerC::Write()
{
    auto* job = GetModel()->GetDatabase();
    const ODM::DbTechnicalPointRefC point =
        m_oReplaced.IsNull() ? ODM::DbTechnicalPointC::CreateTechnicalPoint(job) : m_oReplaced;
    point->SetPosition(m_oPosition);
    point->SetTimeStamp(GUI::EditTimeCtrlC::GetActualTime());
    point->SetCreatorApplication(GetModel()->GetApplRef());
    point->SetAbstractPoint(NamedPoint(job, GetCoordinates().GetPointId()));
    return point;
}

void DMPointNewControllerC::OnWritten(const ODM::DbTechnicalPointRefC& point)
{
    auto* job = GetModel()->GetDatabase();
    if (!m_oReplaced.IsNull()) {
        MoveFeatures(point, job);
    }
    if (point->GetCoordinateClass() == PositionC::CLASS_MEASURED) {
        UpdateAverage(GetCoordinates().GetPointId(), job);
    }
    if (GetModel()->GetFunctionalityMode() != DMPointNewModelC::FM_Alone &&
        job == AppSystemInfoC::Instance()->GetMeasJobDatabase(false)) {
        const auto lines = MeasResultsC::AddPointToOpenLines(point, job, true);
        MeasResultsC::AddPointToOpenAreas(point, job, lines == LinesAreasManagerC::AR_Added);
    }
}

void DMPointNewControllerC::OnStored()
{
    GetCoordinates().GetNewId()->OnStored();
    EditCoordinateCtrlC::ViewCoordSysT view{};
    EditCoordinateCtrlC::HeightKindT height{};
    EditCoordinateCtrlC::LatitudeSignT latitude{};
    EditCoordinateCtrlC::LongitudeSignT longitude{};
    GetCoordinates().GetCoordinates().GetViewType(view, height);
    GetCoordinates().GetCoordinates().GetHemisphere(latitude, longitude);
    DMPointNewConfigSetC record;
    record.SetCoordView(view);
    record.SetHeightView(height);
    record.SetLatHemisphere(latitude);
    record.SetLonHemisphere(longitude);
    record.SaveConfig();
}

// Edit

DMPointEditControllerC::DMPointEditControllerC(DMPointEditModelC* model)
{
    SetModel(model);
    model->SetPointId(IdOf(model->GetTechnicalPointRef()));
}

void DMPointEditControllerC::OnInitController()
{
    const auto point = GetModel()->GetTechnicalPointRef();
    SetTitleStr(StringC(0, EDIT_POINT_TOK) + L" " + GetModel()->GetPointId());
    auto* coordinates = new PointCoordsDlgC(GetModel()->GetPointId());
    DMPointEditConfigSetC record;
    record.LoadConfig();
    coordinates->ShowPoint(point, GetModel()->GetDatabase(), record.GetDataView());
    const PositionC& position = point->GetPosition();
    // The view used last may not suit this point, as the grid without a coordinate system.
    if (!coordinates->GetCoordinates().SetViewType(record.GetCoordView(),
                                                   position.GetCRS().GetHeightKind())) {
        coordinates->GetCoordinates().SetPositionData(position, true);
    }
    AddCoordinates(coordinates);
    addObservations(point);
    if (GetModel()->GetFunctionalityMode() != DMPointEditModelC::FM_Measurement) {
        AddCode(false, CodeOf(point));
    }
    if (IsMeasured(point->GetCoordinateClass()) && !CPI::HasProperty(CPI::PROP_REDUCED_GNSS)) {
        AddPart(new AnnotationsPageC(point), ModelT::EP_Annotations);
    }
    if (point->GetCoordinateClass() == PositionC::CLASS_AVERAGED) {
        m_poAverage = new AverageControllerC(GetModel()->GetDatabase(), GetModel()->GetPointId());
        m_poAverage->SetModel(GetModel());
        AddTab(m_poAverage, ModelT::EP_Average);
    }
    ShowPage(GetModel()->GetEditPage() ? GetModel()->GetEditPage() : ModelT::EditPageT(record.GetEditPage()));
    TabbedControllerC::OnInitController();
}

void DMPointEditControllerC::addObservations(const ODM::DbTechnicalPointRefC& point)
{
    auto* job = GetModel()->GetDatabase();
    ODM::DbOptoMeasurementRefC measurement;
    SDI::OptoMeasDataC data;
    bool more = false;
    if (DBCommonFunctionsC::GetOptoMeasurmentForTechPnt(job, point, measurement, data, more)) {
        AddPart(new OptoObservationsPageC(measurement, HasDistances(*point)), ModelT::EP_Observations);
    } else if (point->HasGPSMeasData()) {
        AddPart(new GnssObservationsPageC(*point, job), ModelT::EP_Observations);
    }
}

/** The mean follows its measurements. */
void DMPointEditControllerC::OnTabChange(unsigned char, unsigned char)
{
    const auto point = GetModel()->GetTechnicalPointRef();
    if (m_poAverage && GetModel()->IsModified() && point.IsInDB() &&
        !GetCoordinates().GetCoordinates().GetChangedByUser()) {
        GetCoordinates().ShowPoint(point, GetModel()->GetDatabase(), GetCoordinates().GetView());
    }
}

void DMPointEditControllerC::OnF1Pressed()
{
    if (hasNewChoice() && !m_poAverage->ValidateInput()) {
        ShowPage(ModelT::EP_Average);
    } else {
        DMPointControllerC::OnF1Pressed();
    }
}

bool DMPointEditControllerC::hasNewChoice() const
{
    return m_poAverage && m_poAverage->IsChanged();
}

bool DMPointEditControllerC::IsChanged() const
{
    return isRenamed() || hasNewChoice() || DMPointControllerC::IsChanged();
}

bool DMPointEditControllerC::isRenamed() const
{
    return GetCoordinates().GetPointId() != GetModel()->GetPointId();
}

bool DMPointEditControllerC::hasPoint(const StringC& id, unsigned long classes) const
{
    return DBCommonFunctionsC::CheckIfTechPointExists(id, classes, GetModel()->GetDatabase(), false);
}

/** Two points of one of these classes cannot share an id. */
bool DMPointEditControllerC::refuseSameClass() const
{
    const StringC id = GetCoordinates().GetPointId();
    const auto ownClass = GetModel()->GetTechnicalPointRef()->GetCoordinateClass();
    for (const auto unique :
         {PositionC::CLASS_CONTROL, PositionC::CLASS_ADJUSTED, PositionC::CLASS_ESTIMATED}) {
        const bool moves = ownClass == unique || (GetModel()->GetIsMainFilterSet() &&
                                                  hasPoint(GetModel()->GetPointId(), Bit(unique)));
        if (moves && hasPoint(id, Bit(unique))) {
            const StringC name = ClassText(unique);
            ShowMessage(MsgDefC(MSG_POINT_CLASS_EXISTS, 0, name, id, name, name));
            return true;
        }
    }
    return false;
}

bool DMPointEditControllerC::mayBeRenamed() const
{
    constexpr auto NO = GUI::MessageDialogC::MR_NO;
    const StringC id = GetCoordinates().GetPointId();
    const StringC old = GetModel()->GetPointId();
    const auto ownClass = GetModel()->GetTechnicalPointRef()->GetCoordinateClass();
    const bool all = GetModel()->GetIsMainFilterSet();
    if (ownClass == PositionC::CLASS_REFERENCE || (all && hasPoint(old, Bit(PositionC::CLASS_REFERENCE)))) {
        ShowMessage(MsgDefC(MSG_POINT_NOT_RENAMED));
        return false;
    }
    if (refuseSameClass()) {
        return false;
    }
    if ((all || ownClass == PositionC::CLASS_NAVIGATED) && hasPoint(id, Bit(PositionC::CLASS_NAVIGATED)) &&
        ShowMessage(MsgDefC(MSG_RENAME_TO_EXISTING, 0, id)) == NO) {
        return false;
    }
    const unsigned long averaged = Bit(PositionC::CLASS_AVERAGED) | Bit(PositionC::CLASS_MEASURED);
    const bool joins = Bit(ownClass) & averaged || (all && hasPoint(old, averaged));
    return !joins || !hasPoint(id, averaged) || ShowMessage(MsgDefC(MSG_AVERAGE_WITH_POINT, 0, id)) != NO;
}

bool DMPointEditControllerC::Validate()
{
    const auto point = GetModel()->GetTechnicalPointRef();
    if (isRenamed() && !mayBeRenamed()) {
        return false;
    }
    m_oPosition = point->GetPosition();
    auto& coordinates = GetCoordinates().GetCoordinates();
    return !coordinates.GetChangedByUser() ||
           Convert(m_oPosition, [&] { return Like(point->GetPosition(), coordinates.GetPositionData()); });
}

/** An average goes with its measurements. */
std::vector<ODM::DbTechnicalPointRefC> DMPointEditControllerC::pointsToRename() const
{
    const auto point = GetModel()->GetTechnicalPointRef();
    const bool average = point->GetCoordinateClass() == PositionC::CLASS_AVERAGED;
    if (!GetModel()->GetIsMainFilterSet() && !average) {
        return {point};
    }
    ODM::DbTechnicalPointFilterListC ofId;
    ofId.AppendFilter(ODM::DbTechPointIdFilterC(GetModel()->GetPointId(), false));
    if (!GetModel()->GetIsMainFilterSet()) {
        ofId.AppendFilter(ODM::DbTechPointCoordinateClassFilterC(Bit(PositionC::CLASS_AVERAGED) |
                                                                 Bit(PositionC::CLASS_MEASURED)));
    }
    std::vector<ODM::DbTechnicalPointRefC> points;
    ODM::DbTechnicalPointIteratorC place;
    ODM::DbTechnicalPointExtentC(GetModel()->GetDatabase()).Select(&ofId, nullptr, place);
    for (; place.Not_done(); place.Advance()) {
        points.push_back(place.GetElement());
    }
    return points;
}

void DMPointEditControllerC::rename()
{
    auto* job = GetModel()->GetDatabase();
    const StringC id = GetCoordinates().GetPointId();
    const auto former = GetModel()->GetTechnicalPointRef()->GetAbstractPoint();
    const bool exists = !DBCommonFunctionsC::GetAbstractPoint(id, job).IsNull();
    if (!exists && !former.IsNull() && GetModel()->GetIsMainFilterSet()) {
        former->SetPointId(id);
        return;
    }
    const bool hasAverage = hasPoint(id, Bit(PositionC::CLASS_AVERAGED));
    const auto named = NamedPoint(job, id);
    for (auto& point : pointsToRename()) {
        // The average there takes the measurements in.
        if (hasAverage && point->GetCoordinateClass() == PositionC::CLASS_AVERAGED) {
            point.DeleteObject();
        } else {
            point->SetAbstractPoint(named);
        }
    }
    if (!exists && !former.IsNull()) {
        CopyCodes(former, named, job);
    }
}

ODM::DbTechnicalPointRefC DMPointEditControllerC::Write()
{
    auto point = GetModel()->GetTechnicalPointRef();
    m_oStored = point->GetPosition();
    if (GetCoordinates().GetCoordinates().GetChangedByUser()) {
        point->SetPosition(m_oPosition);
    }
    if (isRenamed()) {
        rename();
    }
    return point.IsInDB()
               ? point
               : DBCommonFunctionsC::GetMain(GetCoordinates().GetPointId(), GetModel()->GetDatabase());
}

/** The means of both ids follow the measurement. */
void DMPointEditControllerC::OnWritten(const ODM::DbTechnicalPointRefC& point)
{
    if (m_poAverage) {
        m_poAverage->UpdateData();
    }
    auto* job = GetModel()->GetDatabase();
    const bool isMoved = !(point->GetPosition() == m_oStored);
    if (isMoved) {
        MoveFeatures(point, job);
    }
    if (isRenamed()) {
        UpdateAverage(GetModel()->GetPointId(), job);
    }
    if (isRenamed() || isMoved) {
        m_bOutsideLimits = UpdateAverage(GetCoordinates().GetPointId(), job);
    }
}

void DMPointEditControllerC::OnStored()
{
    if (m_bOutsideLimits) {
        ShowMessage(MsgDefC(MSG_OUTSIDE_LIMITS, 0, GetCoordinates().GetPointId()));
    }
    EditCoordinateCtrlC::ViewCoordSysT view{};
    EditCoordinateCtrlC::HeightKindT height{};
    GetCoordinates().GetCoordinates().GetViewType(view, height);
    DMPointEditConfigSetC record;
    record.SetEditPage(GetShownPage());
    record.SetDataView(GetCoordinates().GetView());
    record.SetCoordView(view);
    record.SaveConfig();
}

}  // namespace FWK
