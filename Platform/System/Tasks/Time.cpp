#include "BSS_Time.h"

#include "CCF_Items.h"
#include "SDI_Measurement.h"
#include "UTL_Clock.h"

#include <array>
#include <chrono>
#include <cmath>

namespace BSS::TIM {

namespace {

using namespace std::chrono;

constexpr std::int64_t MS_PER_MINUTE = 60'000;
constexpr std::int64_t MS_PER_DAY = 86'400'000;
constexpr std::int64_t MS_PER_WEEK = 7 * MS_PER_DAY;

constexpr sys_days GPS_EPOCH = 1980y / January / 6;
constexpr std::int64_t GPS_EPOCH_MJD = (GPS_EPOCH - sys_days(1858y / November / 17)).count();
constexpr std::int64_t GPS_EPOCH_UNIX_MS = GPS_EPOCH.time_since_epoch().count() * MS_PER_DAY;

/** Minutes ahead of UTC by zone id. */
constexpr std::array<short, 38> ZONES = {-780, -720, -660, -600, -540, -480, -420, -360, -300, -270,
                                         -240, -210, -180, -150, -120, -60,  0,    60,   120,  150,
                                         180,  210,  240,  270,  300,  330,  360,  390,  420,  480,
                                         510,  540,  570,  600,  630,  660,  720,  780};

/** Milliseconds that the clock of this base is ahead of UTC. */
std::int64_t aheadOfUtc(TimeBaseT base)
{
    switch (base) {
    case TIMEBASE_GPS:
        return GpsC::getGpsUTCLeapSeconds() * 1000;
    case TIMEBASE_LOCAL:
        return TimeZoneC::getTimeShift(TimeZoneC::getCurrent()) * MS_PER_MINUTE;
    default:
        return 0;
    }
}

sys_days dayOf(std::int64_t ms) { return GPS_EPOCH + floor<days>(milliseconds(ms)); }

hh_mm_ss<milliseconds> timeOfDay(std::int64_t ms)
{
    const milliseconds time(ms);
    return hh_mm_ss(time - floor<days>(time));
}

}  // namespace

TimeC TimeC::now(TimeBaseT base)
{
    TimeC time = GpsC::fromUnixTime(UTL::ClockC::Now());
    time.toTimeBase(base);
    return time;
}

bool TimeC::toTimeBase(TimeBaseT base)
{
    if (!m_bSet)
        return false;
    m_llMs += aheadOfUtc(base) - aheadOfUtc(m_eBase);
    m_eBase = base;
    return true;
}

TimeC& TimeC::operator+=(std::int64_t ms)
{
    m_llMs += ms;
    return *this;
}

GpsC GpsC::fromUnixTime(std::int64_t ms) { return GpsC(ms - GPS_EPOCH_UNIX_MS, TIMEBASE_UTC); }

GpsC::GpsC(const SDI::GPSTimeC& time)
{
    if (time.IsSet())
        *this = GpsC(time.GetTotal());
}

GpsC::operator SDI::GPSTimeC() const { return isSet() ? SDI::GPSTimeC::FromTotal(m_llMs) : SDI::GPSTimeC(); }

GpsTimeC::GpsTimeC(unsigned long week, unsigned long ms) : TimeC(week * MS_PER_WEEK + ms, TIMEBASE_GPS) {}

unsigned short GpsTimeC::getWeek() const { return m_llMs / MS_PER_WEEK; }

unsigned long GpsTimeC::getMsOfWeek() const { return m_llMs % MS_PER_WEEK; }

ModJulC::ModJulC() { m_llMs = -GPS_EPOCH_MJD * MS_PER_DAY; }

ModJulC::ModJulC(double days, TimeBaseT base) : TimeC(std::llround((days - GPS_EPOCH_MJD) * MS_PER_DAY), base)
{
}

double ModJulC::getDays() const { return GPS_EPOCH_MJD + double(m_llMs) / MS_PER_DAY; }

YmdhmsC::YmdhmsC(int year, int month, int day, int hour, int minute, int second, TimeBaseT base)
{
    const sys_days date = std::chrono::year(year) / month / day;
    const auto time = date - GPS_EPOCH + hours(hour) + minutes(minute) + seconds(second);
    *this = GpsC(milliseconds(time).count(), base);
}

void YmdhmsC::makeToCurrentTime() const
{
    TimeC utc = *this;
    if (utc.toTimeBase(TIMEBASE_UTC))
        UTL::ClockC::Set(utc.getMs() + GPS_EPOCH_UNIX_MS);
}

int YmdhmsC::getYear() const { return int(year_month_day(dayOf(m_llMs)).year()); }

int YmdhmsC::getMonth() const { return unsigned(year_month_day(dayOf(m_llMs)).month()); }

int YmdhmsC::getDay() const { return unsigned(year_month_day(dayOf(m_llMs)).day()); }

int YmdhmsC::getHour() const { return timeOfDay(m_llMs).hours().count(); }

int YmdhmsC::getMinute() const { return timeOfDay(m_llMs).minutes().count(); }

int YmdhmsC::getSecond() const { return timeOfDay(m_llMs).seconds().count(); }

unsigned long SysTimeC::getSysTime() { return UTL::ClockC::Ticks(); }

bool RateC::isNextSample(std::int64_t time)
{
    // When the clock has been set back, a new period begins.
    if (!m_bFirst && time >= m_llLast && time - m_llLast < std::int64_t(m_ulPeriod))
        return false;
    m_bFirst = false;
    m_llLast = time;
    return true;
}

TimeZoneC::TimeZoneT TimeZoneC::getCurrent()
{
    CCF::TimeConfigC configuration;
    configuration.get();
    return configuration.timeZone;
}

int TimeZoneC::getTimeShift(TimeZoneT zone) { return zone < ZONES.size() ? ZONES[zone] : 0; }

}  // namespace BSS::TIM
