#include <quill/attributes/properties/Dates.h>

#include <chrono>
#include <ctime>

namespace quill {
namespace {

using namespace std::chrono;

// A day beyond the end of its month runs on into the next one.
sys_seconds toSeconds(const DateTime& d) {
    const sys_days firstOfMonth = year(d.year) / month(unsigned(d.month) + 1) / 1;
    return firstOfMonth + days(d.day - 1) + hours(d.hour) + minutes(d.minute) + seconds(d.second);
}

DateTime toDate(sys_seconds time) {
    const sys_days day = floor<days>(time);
    const year_month_day date(day);
    const hh_mm_ss clock(time - day);
    return {short(int(date.year())),      short(unsigned(date.month()) - 1), short(unsigned(date.day())),
            short(clock.hours().count()), short(clock.minutes().count()),    short(clock.seconds().count())};
}

// False when the C library can't place the date. Its answer -1 is a time too, so a field that it always fills
// tells.
bool toInstant(const DateTime& d, int year, std::time_t& instant) {
    std::tm fields{};
    fields.tm_year = year - 1900;
    fields.tm_mon = d.month;
    fields.tm_mday = d.day;
    fields.tm_hour = d.hour;
    fields.tm_min = d.minute;
    fields.tm_sec = d.second;
    fields.tm_isdst = -1;
    fields.tm_wday = -1;
    instant = std::mktime(&fields);
    return fields.tm_wday >= 0;
}

} // namespace

DateTime DateTime::plus(long long seconds) const {
    return toDate(toSeconds(*this) + std::chrono::seconds(seconds));
}

int localUtcOffset(const DateTime& local) {
    std::time_t instant;
    if (!toInstant(local, local.year < 1970 ? 2000 : local.year, instant) && !toInstant(local, 2000, instant))
        instant = std::time(nullptr);
    std::tm clock{};
    localtime_r(&instant, &clock);
    const DateTime wall{short(clock.tm_year + 1900), short(clock.tm_mon), short(clock.tm_mday),
                        short(clock.tm_hour),        short(clock.tm_min), short(clock.tm_sec)};
    return int((toSeconds(wall).time_since_epoch().count() - instant) / 60);
}

} // namespace quill
