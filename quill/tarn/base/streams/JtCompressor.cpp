/*
 * Packs and unpacks zlib streams piece by piece, with one z_stream that serves both directions in
 * turn. A begin call resets it and picks the direction, the do calls push input through run(), and
 * the end call frees zlib's state and raises unless zlib had reported the end of the stream. The
 * calls must come in that order: a do call without its own begin raises JtSTATE.
 */
#include <quill/tarn/base/streams/JtCompressor.h>

#include <quill/tarn/base/Errors.h>

#include <algorithm>
#include <limits>

#include <zlib.h>

struct JtCompressor::Stream {
    enum Work { tNothing, tPacking, tUnpacking };

    z_stream z{};
    Work work = tNothing;
    // Once set, run() leaves zlib alone until the next begin(), and bytes behind the packed stream
    // stay in `in`.
    bool ended = false;

    void finish() {
        if (work == tPacking) deflateEnd(&z);
        if (work == tUnpacking) inflateEnd(&z);
        work = tNothing;
    }
    void begin(Work next) {
        // A stream that was begun but not ended would otherwise lose its zlib memory when z is
        // cleared.
        finish();
        z = {};
        ended = false;
        const int result = next == tPacking ? deflateInit(&z, Z_DEFAULT_COMPRESSION) : inflateInit(&z);
        if (result != Z_OK) Jt::throwStdException(JtALLOCATION);
        // Set only after the init worked, so finish() never ends a stream that was not set up.
        work = next;
    }
    // Until the input is used up or the room is full, in steps as large as zlib's counters can hold.
    template <class Step>
    std::size_t run(Work wanted, std::span<const std::uint8_t>& in, std::span<std::uint8_t> out,
                    Step&& step) {
        if (work != wanted) Jt::throwStdException(JtSTATE);
        std::size_t done = 0;
        // Both counts start at 1 so that a first round runs even on empty input: zlib may still
        // hold output from earlier calls.
        for (std::size_t used = 1, made = 1; !ended && (used > 0 || made > 0) && done < out.size();) {
            const std::size_t before = in.size();
            made = runOnce(in, out.subspan(done), step);
            used = before - in.size();
            done += made;
        }
        return done;
    }

  private:
    template <class Step>
    std::size_t runOnce(std::span<const std::uint8_t>& in, std::span<std::uint8_t> out, Step&& step) {
        constexpr std::size_t most = std::numeric_limits<uInt>::max();
        const std::size_t given = std::min(in.size(), most), room = std::min(out.size(), most);
        z.next_in = const_cast<Bytef*>(in.data());
        z.avail_in = uInt(given);
        z.next_out = out.data();
        z.avail_out = uInt(room);
        // The step learns whether input remains beyond this piece, since Z_FINISH may only go with
        // the last one.
        const int result = step(given < in.size());
        // Z_BUF_ERROR only says that no progress was possible. Both counts are then 0 and run()
        // stops.
        if (result != Z_OK && result != Z_STREAM_END && result != Z_BUF_ERROR)
            Jt::throwStdException(result == Z_MEM_ERROR ? JtALLOCATION : JtCORRUPT_FILE);
        ended = result == Z_STREAM_END;
        in = in.subspan(given - z.avail_in);
        return room - z.avail_out;
    }
};

JtCompressor::JtCompressor() : _stream(std::make_unique<Stream>()) {}
// zlib's own memory hangs on z and is not freed with the Stream object.
JtCompressor::~JtCompressor() { _stream->finish(); }

void JtCompressor::setAlgorithm(int algorithm) {
    if (algorithm != tZLIB) Jt::throwStdException(JtNOT_SUPPORTED);
}

void JtCompressor::beginCompress() { _stream->begin(Stream::tPacking); }
void JtCompressor::beginUncompress() { _stream->begin(Stream::tUnpacking); }

std::size_t JtCompressor::doCompress(std::span<const std::uint8_t>& in, bool last,
                                     std::span<std::uint8_t> out) {
    return _stream->run(Stream::tPacking, in, out, [&](bool more) {
        return deflate(&_stream->z, last && !more ? Z_FINISH : Z_NO_FLUSH);
    });
}

std::size_t JtCompressor::doUncompress(std::span<const std::uint8_t>& in, std::span<std::uint8_t> out) {
    return _stream->run(Stream::tUnpacking, in, out, [&](bool) { return inflate(&_stream->z, Z_NO_FLUSH); });
}

void JtCompressor::endCompress() {
    const bool whole = _stream->ended;
    _stream->finish();
    // Packing is whole only when `last` was given and all the output was fetched.
    if (!whole) Jt::throwStdException(JtSTATE);
}

void JtCompressor::endUncompress() {
    const bool whole = _stream->ended;
    _stream->finish();
    if (!whole) Jt::throwStdException(JtCORRUPT_FILE);
}
