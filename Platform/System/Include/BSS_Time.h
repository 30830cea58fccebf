#pragma once

#include <compare>
#include <cstdint>

namespace SDI {
class GPSTimeC;
}

namespace BSS::TIM {

enum TimeBaseT { TIMEBASE_GPS = 0, TIMEBASE_UTC = 1, TIMEBASE_LOCAL = 2 };

/** A point in time as the clock of its time base shows it. The classes below show the same point in their own
   way and can be made from each other. */
class TimeC {
public:
    bool isSet() const { return m_bSet; }
    TimeBaseT getTimeBase() const { return m_eBase; }

    /** Milliseconds since the beginning of 6 January 1980 in this time base. */
    std::int64_t getMs() const { return m_llMs; }

    /** False when no time is set. */
    bool toTimeBase(TimeBaseT base);

    TimeC& operator+=(std::int64_t ms);
    TimeC& operator-=(std::int64_t ms) { return *this += -ms; }

    /** Times are compared as their clocks show them: bring them to the same time base before. */
    friend auto operator<=>(const TimeC& a, const TimeC& b) { return a.m_llMs <=> b.m_llMs; }
    friend bool operator==(const TimeC& a, const TimeC& b) { return a.m_llMs == b.m_llMs; }

protected:
    TimeC() = default;
    TimeC(std::int64_t ms, TimeBaseT base) : m_llMs(ms), m_eBase(base), m_bSet(true) {}

    static TimeC now(TimeBaseT base);

    std::int64_t m_llMs = 0;
    TimeBaseT m_eBase = TIMEBASE_GPS;
    bool m_bSet = false;
};

class GpsC : public TimeC {
public:
    GpsC() = default;
    explicit GpsC(std::int64_t ms, TimeBaseT base = TIMEBASE_GPS) : TimeC(ms, base) {}
    GpsC(const TimeC& time) : TimeC(time) {}
    GpsC(const SDI::GPSTimeC& time);
    operator SDI::GPSTimeC() const;

    /** UTC from milliseconds since 1970. */
    static GpsC fromUnixTime(std::int64_t ms);

    /** Seconds by which GPS time is ahead of UTC. */
    static int getGpsUTCLeapSeconds() { return 18; }
};

class GpsTimeC : public TimeC {
public:
    GpsTimeC() = default;
    GpsTimeC(unsigned long week, unsigned long ms);
    GpsTimeC(const TimeC& time) : TimeC(time) {}
    GpsTimeC(const SDI::GPSTimeC& time) : TimeC(GpsC(time)) {}

    void setFromCurrentTime() { *this = now(TIMEBASE_GPS); }

    unsigned short getWeek() const;
    unsigned long getMsOfWeek() const;
};

/** Modified Julian date, in days. */
class ModJulC : public TimeC {
public:
    /** 0 days. */
    ModJulC();
    explicit ModJulC(double days, TimeBaseT base = TIMEBASE_UTC);
    ModJulC(const TimeC& time) : TimeC(time) {}

    void setFromCurrentTime() { *this = now(TIMEBASE_UTC); }
    void setFromLocalTime() { *this = now(TIMEBASE_LOCAL); }

    double getDays() const;
};

/** Calendar date and time of day. */
class YmdhmsC : public TimeC {
public:
    YmdhmsC() = default;
    YmdhmsC(int year, int month, int day, int hour, int minute, int second, TimeBaseT base = TIMEBASE_UTC);
    YmdhmsC(const TimeC& time) : TimeC(time) {}

    /** Local time. */
    void getCurrentTime() { *this = now(TIMEBASE_LOCAL); }

    /** Sets the instrument's clock to this time. */
    void makeToCurrentTime() const;

    int getYear() const;
    int getMonth() const;
    int getDay() const;
    int getHour() const;
    int getMinute() const;
    int getSecond() const;
};

class SysTimeC {
public:
    /** Milliseconds since the start. */
    static unsigned long getSysTime();
};

/** Picks one sample a period from times in milliseconds. */
class RateC {
public:
    void setRate(unsigned long ms) { m_ulPeriod = ms; }

    /** The next sample is taken whatever its time. */
    void reset() { m_bFirst = true; }

    bool isNextSample(std::int64_t time);

private:
    unsigned long m_ulPeriod = 0;
    std::int64_t m_llLast = 0;
    bool m_bFirst = true;
};

class TimeZoneC {
public:
    /** Id 0 to 37, from -13 to +13 hours. */
    using TimeZoneT = unsigned char;

    /** Minutes that local time is ahead of UTC. */
    static int getTimeShift(TimeZoneT zone);

    /** The time zone of the settings. */
    static TimeZoneT getCurrent();
};

}  // namespace BSS::TIM
