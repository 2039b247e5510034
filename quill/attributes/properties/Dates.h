#pragma once

// Dates with a time of day, in the Gregorian calendar.

namespace quill {

struct DateTime {
    short year, month, day, hour, minute, second; // months count from 0, days from 1

    /// The date so many seconds later; earlier for a negative number.
    DateTime plus(long long seconds) const;
};

/// How many minutes this machine's clock is ahead of UTC at a date of its own time, summer time included. For
/// years before 1970 the same day of the year 2000 counts.
int localUtcOffset(const DateTime& local);

} // namespace quill
