#pragma once

#include <quill/core/VorApi.h>
#include <quill/core/VorEnum.h>

#include <iosfwd>

/// Where the library reports: one output stream a level, and a filter that hides levels. Errors and plain
/// messages are shown from the start, warnings and debugging output are not.
class QUILL_API VorInfo {
  public:
    static constexpr const char* className = "VorInfo";
    VOR_ENUM(Streams, VorNONE, VorERROR = 1, VorWARN = 16, VorMESSAGE = 256, VorDEBUG = 4096)

    static int isFiltered(Streams level) { return (_toFilter & unsigned(level)) != 0; }
    /// The stream to write one message to, with the level's prefix already written.
    static std::ostream& post(Streams level);
    /// Hides the given levels too; VorNONE shows everything.
    static int setFilter(Streams levels);
    static int removeFilter(Streams levels);
    /// The host keeps the stream and keeps it alive while it is set. Every first start of the library goes
    /// back to the standard streams.
    static int setStream(Streams level, std::ostream* stream);
    static int getStream(Streams level, std::ostream*& stream);

    static std::ostream* _VorError;
    static std::ostream* _VorWarn;
    static std::ostream* _VorMessage;
    static std::ostream* _VorDebug;
    static std::ostream* _VorNone;

  private:
    static unsigned _toFilter;
};
