#pragma once

#include "BSS_Task.h"
#include "CPI_Results.h"
#include "SDI_Measurement.h"
#include "SDI_Position.h"

#include <any>
#include <cstdint>
#include <deque>
#include <functional>
#include <string>
#include <vector>

/** Requests of the instrument's firmware to the applications. An application fills the answer into the
 * request and calls signalAnswer; until then the result is RC_NA. Memory devices are numbers 0 to 3. */
namespace CSC::AXC {

enum CLASSID : unsigned short {
    CLASS_SYSTEM_INFORMATION = 0,
    CLASS_LOAD = 1,
    CLASS_UNLOAD = 2,
    CLASS_JOB_FILE_LIST = 3,
    CLASS_POINT_OCCUPATION = 4,
    CLASS_DATABASE_ACTION = 5,
    CLASS_ACTIVATE = 6,
    CLASS_FORMAT_MEMORY_DEVICE = 7,
    CLASS_DATABASE_INFO_REFRESH = 8,
    CLASS_TOUCH_CALIB = 9,
    CLASS_APPLICATION_INFO = 11,
    CLASS_SURVEY_STATE = 12,
    CLASS_NEW_PZ90_SET = 15,
    CLASS_SHOW_MESSAGE = 16
};

template <CLASSID ID>
struct ExchangeC {
    static constexpr CLASSID CLASS = ID;
    long result = CPI::RC_NA;
};

/** An entry of the list that ExchangeSystemInformationC asks for. */
struct InformationEntryT {
    /** Name of the job, coordinate system, codelist, language or application. */
    std::string name;
    /** The database that holds the job, coordinate system or codelist; for an application the name of the
     * language. */
    std::string database;
    /** Of a job, as modified Julian date. */
    double creationTime = 0;
    unsigned short major = 0;
    unsigned short minor = 0;
};

struct ExchangeSystemInformationC : ExchangeC<CLASS_SYSTEM_INFORMATION> {
    enum { JOBS = 0, COORDINATE_SYSTEMS = 2, CODELISTS = 4, SYSTEM_LANGUAGES = 6, APPLICATION_LANGUAGES = 8 };

    std::vector<InformationEntryT> entries;
    std::uint8_t device = 0;
    std::uint8_t kind = JOBS;
    /** 0 all jobs, 1 those of sub-kind 7, 2 those of sub-kinds 1 to 6. */
    std::uint8_t jobFilter = 0;
};

/** What to load or unload. */
enum LoadKindT : std::uint8_t { LOAD_LANGUAGE = 0, LOAD_COORDINATE_SYSTEMS = 1 };

struct ExchangeLoadInformationC : ExchangeC<CLASS_LOAD> {
    std::uint8_t kind = LOAD_LANGUAGE;
    std::string name;
};

struct ExchangeUnloadInformationC : ExchangeC<CLASS_UNLOAD> {
    std::uint8_t kind = LOAD_LANGUAGE;
    std::string name;
};

struct ExchangeJobFileListC : ExchangeC<CLASS_JOB_FILE_LIST> {
    struct FileT {
        std::uint8_t type = 0;
        std::string name;
    };

    std::uint8_t device = 0;
    /** 0 all files of the job, 1 those outside groups 2, 4 and 8, 2 those of group 8, 3 the files of a
     * codelist. */
    std::uint8_t kind = 0;
    std::string name;
    std::vector<FileT> files;
};

struct ExchangePointOccupationC : ExchangeC<CLASS_POINT_OCCUPATION> {
    std::string pointId;
    /** The antenna height with which the firmware computed the position. */
    float antennaHeight = 0;
    SDI::PositionC position;
    SDI::GPSMeasDataC data;
};

struct JobBlockT {
    std::string name;
    std::string comment;
    /** The creator in the first 30 characters, then the field party. */
    std::string creator;
};

struct CoordinateSystemBlockT {
    std::string name;
    std::uint8_t residualDistribution = 0;
    std::uint8_t kind = 0;
    std::string transformation;
    std::string ellipsoid;
    std::string projection;
    std::string geoidModel;
    std::string cscsModel;
    /** Only in answers, and only for a transverse Mercator projection. */
    double falseEasting = 0;
    double falseNorthing = 0;
    double latitudeOfOrigin = 0;
    double centralMeridian = 0;
    double scale = 0;
};

struct TransformationBlockT {
    std::string name;
    std::uint8_t type = 0;
    /** 1: the model with a rotation origin. */
    std::uint8_t model = 0;
    /** Parts per million. */
    double scale = 0;
    double shift[3] = {};
    /** Seconds of arc. */
    double rotation[3] = {};
    double rotationOrigin[3] = {};
};

struct ProjectionBlockT {
    std::string name;
    /** 1 transverse Mercator, 2 UTM. */
    std::uint8_t type = 0;
    double falseEasting = 0;
    double falseNorthing = 0;
    double latitudeOfOrigin = 0;
    double centralMeridian = 0;
    double scale = 0;
    double zoneWidth = 0;
    std::uint8_t zoneNumber = 0;
    std::uint8_t hemisphere = 0;
};

struct EllipsoidBlockT {
    std::string name;
    double semiMajorAxis = 0;
    double inverseFlattening = 0;
};

/** A geoid model or a CSCS model. */
struct ModelBlockT {
    std::string name;
    std::string fileName;
};

struct DatabaseBlocksT {
    JobBlockT job;
    CoordinateSystemBlockT coordinateSystem;
    TransformationBlockT transformation;
    ProjectionBlockT projection;
    EllipsoidBlockT ellipsoid;
    ModelBlockT geoidModel;
    ModelBlockT cscsModel;
};

struct ExchangeDatabaseActionC : ExchangeC<CLASS_DATABASE_ACTION> {
    enum { JOB = 100, COORDINATE_SYSTEM, TRANSFORMATION, PROJECTION, ELLIPSOID, GEOID_MODEL, CSCS_MODEL };
    enum { ACTION_NEW = 0, ACTION_UPDATE, ACTION_DELETE, ACTION_SET_ACTIVE, ACTION_QUERY };

    std::uint8_t kind = JOB;
    std::uint8_t action = ACTION_NEW;
    std::uint8_t device = 0;
    /** A query asks for the object with the name, else for the one in use. */
    bool byName = false;
    std::string name;
    DatabaseBlocksT blocks;

    std::uint8_t answeredDevice = 0;
    DatabaseBlocksT answer;
};

struct ExchangeActivateInformationC : ExchangeC<CLASS_ACTIVATE> {
    /** 0: a language. */
    std::uint8_t kind = 0;
    std::string code;
};

struct ExchangeFormatMemoryDeviceC : ExchangeC<CLASS_FORMAT_MEMORY_DEVICE> {
    std::uint8_t device = 0;
};

struct ExchangeDatabaseInfoRefreshC : ExchangeC<CLASS_DATABASE_INFO_REFRESH> {
    std::uint32_t device = 0;
    /** 1 codelists, else jobs. */
    std::uint32_t kind = 0;
};

struct ExchangeTouchCalibC : ExchangeC<CLASS_TOUCH_CALIB> {
    std::uint8_t keyboardDevice = 0;
};

struct ExchangeApplicationInfoC : ExchangeC<CLASS_APPLICATION_INFO> {
    enum { STOP_FIRMWARE = 0, RUN_COMMAND = 1, CLOSE_APPLICATIONS = 2 };

    std::uint32_t operation = STOP_FIRMWARE;
    /** Command to run, or application to close; 0 closes all. */
    std::uint32_t number = 0;
    /** Answer to STOP_FIRMWARE. */
    std::uint8_t stopped = 0;
};

struct ExchangeSurveyStateC : ExchangeC<CLASS_SURVEY_STATE> {
    enum { QUERY = 0, SWITCH_ON = 1, SWITCH_OFF = 2 };

    std::uint8_t operation = QUERY;
    std::uint8_t active = 0;
};

struct ExchangeNewPZ90SetC : ExchangeC<CLASS_NEW_PZ90_SET> {};

struct ExchangeShowMessageC : ExchangeC<CLASS_SHOW_MESSAGE> {
    std::uint8_t message = 0;
};

struct ExchangeTokenTextC {
    const wchar_t* text = nullptr;
    std::uint16_t token = 0;
    long result = CPI::RC_NA;
};

struct ExchangeSetSystemLanguageC {
    std::string code;
    /** Answered: the previous or the new language does not use the embedded font. */
    std::uint8_t otherFont = 0;
    long result = CPI::RC_NA;
};

/** Questions that the firmware asks by a direct call, and that are answered at once. */
class ZuzExchangeI {
public:
    virtual ~ZuzExchangeI() = default;
    virtual long requestTokenTextBase(ExchangeTokenTextC& request) const = 0;
    virtual long setSysLanguageCmd(ExchangeSetSystemLanguageC& request) const = 0;
    virtual long requestSysLanguage(ExchangeSetSystemLanguageC& request) const = 0;
};

/** Hands over one request at a time; the next one waits for the answer. */
class ZuzExchangeControllerC {
public:
    /** Event: CLASSID of the request that waits for its answer. */
    BSS::TSK::SubjectC* getRequestSubject() { return &m_oRequest; }

    // The request under way; null when it is of another class.
    ExchangeSystemInformationC* getSystemInformation() { return get<ExchangeSystemInformationC>(); }
    ExchangeLoadInformationC* getLoad() { return get<ExchangeLoadInformationC>(); }
    ExchangeUnloadInformationC* getUnload() { return get<ExchangeUnloadInformationC>(); }
    ExchangeJobFileListC* getJobFileList() { return get<ExchangeJobFileListC>(); }
    ExchangePointOccupationC* getPointOccupation() { return get<ExchangePointOccupationC>(); }
    ExchangeDatabaseActionC* getDatabaseAction() { return get<ExchangeDatabaseActionC>(); }
    ExchangeActivateInformationC* getActivateInformation() { return get<ExchangeActivateInformationC>(); }
    ExchangeFormatMemoryDeviceC* getFormatMemoryDevice() { return get<ExchangeFormatMemoryDeviceC>(); }
    ExchangeDatabaseInfoRefreshC* getDataBaseInfoRefresh() { return get<ExchangeDatabaseInfoRefreshC>(); }
    ExchangeTouchCalibC* getDataBaseTouchCalib() { return get<ExchangeTouchCalibC>(); }
    ExchangeApplicationInfoC* getApplicationInfo() { return get<ExchangeApplicationInfoC>(); }
    ExchangeSurveyStateC* getSurveyState() { return get<ExchangeSurveyStateC>(); }
    ExchangeShowMessageC* getShowMessageSrc() { return get<ExchangeShowMessageC>(); }

    /** Tells that the request of this class has been answered. Its pointer must not be used after that. */
    void signalAnswer(unsigned short classId);

    /** Sets who answers the direct questions; null when nobody does any more. */
    void SetInterface(ZuzExchangeI* interface) { m_poInterface = interface; }

    /** The firmware's side: the function gets the request back with its answer. */
    template <class Request>
    void Send(Request request, std::function<void(const Request&)> answered = {})
    {
        m_aWaiting.push_back({Request::CLASS, std::move(request), [answered](const std::any& answer) {
                                  if (answered)
                                      answered(std::any_cast<const Request&>(answer));
                              }});
        if (m_aWaiting.size() == 1)
            m_oRequest.notify(Request::CLASS);
    }

private:
    struct WaitingT {
        unsigned short classId;
        std::any request;
        std::function<void(const std::any&)> answered;
    };

    template <class Request>
    Request* get()
    {
        return m_aWaiting.empty() ? nullptr : std::any_cast<Request>(&m_aWaiting.front().request);
    }

    BSS::TSK::SubjectC m_oRequest;
    /** The first one is under way. */
    std::deque<WaitingT> m_aWaiting;
    ZuzExchangeI* m_poInterface = nullptr;
};

}  // namespace CSC::AXC
