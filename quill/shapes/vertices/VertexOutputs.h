#pragma once

#include <quill/journal/Call.h>
#include <quill/shapes/ShapeJournal.h>
#include <quill/shapes/vertices/PrimData.h>

// What a getter makes of vertex data. Each of these clears the caller's arrays when it is built, which has to
// be before the Call that writes them down at its end, and gives him those that were read.

namespace quill {

template <class T> struct MadeArray {
    T*& values;
    int& count; // of records
    int width;  // numbers a record

    MadeArray(T*& values, int& count, int width) : values(values), count(count), width(width) {
        values = nullptr;
        count = 0;
    }
    void take(HandedOut<T>& made, int records) {
        values = made.release();
        count = values ? records : 0;
    }
};
JournalValue describe(const MadeArray<float>& array);

/// The three arrays that all getters have.
class MadeArrays {
  public:
    MadeArrays(float*& verts, int& vertCount, float*& norms, int& normCount, float*& colors, int& colorCount)
        : _verts(verts, vertCount, 3), _norms(norms, normCount, 3), _colors(colors, colorCount, 3) {}
    void note(Call& call);
    void take(RecordArrays& read);

  private:
    MadeArray<float> _verts, _norms, _colors;
};

/// The texture coordinates of every channel.
class MadeChannels {
  public:
    MadeChannels(float* coords[8], int counts[8], std::uint64_t bindings);
    /// Journals have another name for the counts on entry now and then.
    void note(Call& call, const char* coords, const char* counts, const char* countsOnEntry = nullptr);
    bool haveRoom() const { return _coords && _counts; }
    void take(RecordArrays& read);

  private:
    float** _coords;
    int* _counts;
    ChannelData _data;
};

/// Those of channel 0 alone, in pairs.
class MadePairs {
  public:
    MadePairs(float*& textures, int& textureCount) : _pairs(textures, textureCount, 2) {}
    void note(Call& call);
    /// False, with an error and nothing given, when the channel's dimension isn't 2. The classes differ in
    /// the heading and in how the line with the dimension ends.
    bool take(RecordArrays& read, const char* heading, const char* ending);

  private:
    MadeArray<float> _pairs;
};

} // namespace quill
