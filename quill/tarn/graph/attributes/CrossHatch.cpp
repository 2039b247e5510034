/*
 * Turns hatch patterns into text and back. Writer and Reader mirror each other, and the nested
 * lambdas of the two directions visit the fields in the same order, so a change on one side needs
 * its match on the other. Reading raises at the first thing that doesn't fit, so a caller gets the
 * complete list or none. The overload for a node fetches the text from a property and passes it to
 * the text reader.
 */
#include <quill/tarn/graph/attributes/CrossHatch.h>

#include <quill/tarn/base/text/Digits.h>
#include <quill/tarn/graph/JtNode.h>

#include <charconv>
#include <string>

// The text is a list of numbers, each closed by a blank: how many patterns; for each its name (length and
// text), mark, groups; for each of these angle, scale, lines; for each of these offset, segments; for each of
// these the two lengths.

namespace Jt {
namespace {

class Writer {
  public:
    std::string text;

    template <class T> void number(T value) {
        text.append(Digits(value));
        text += ' ';
    }
    template <class T, class F> void list(const std::vector<T>& items, F each) {
        // The count goes first because nothing marks the end of a list.
        number(items.size());
        for (const T& item : items) each(item);
    }
};

class Reader {
  public:
    // Keeps pointers into the text, which must outlive the reader and stay unchanged.
    explicit Reader(const std::string& text) : _at(text.data()), _end(_at + text.size()) {}

    template <class T> T number() {
        T value{};
        const auto [next, error] = std::from_chars(_at, _end, value);
        // The end is tested before the blank is looked at. from_chars skips no leading blanks, so
        // "12 " gives 12 and moves on by three characters, while a second blank makes the next
        // number fail.
        if (error != std::errc() || next == _end || *next != ' ') throwStdException(JtARGUMENT);
        _at = next + 1;
        return value;
    }
    std::string_view bytes(std::size_t count) {
        // The length comes from the text itself, so it is checked before the position moves.
        if (count > left()) throwStdException(JtARGUMENT);
        _at += count;
        return {_at - count, count};
    }
    template <class T, class F> void list(std::vector<T>& items, F each) {
        const auto count = number<std::size_t>();
        // With 10 characters left, a count of 6 is refused before any item is made.
        if (count > left() / 2) throwStdException(JtARGUMENT); // an item takes a digit and a blank at least
        for (std::size_t i = 0; i < count; ++i) each(items.emplace_back());
    }
    bool atEnd() const { return _at == _end; }

  private:
    std::size_t left() const { return std::size_t(_end - _at); }

    const char *_at, *_end;
};

} // namespace

JtString CrossHatchUtil::writeCrossHatchPatterns(const SharedPtrVec<CrossHatchPattern>& patterns) {
    Writer out;
    out.list(patterns, [&](const SharedPtr<CrossHatchPattern>& pattern) {
        if (!pattern) throwStdException(JtNULL);
        const std::string name = pattern->name.utf8();
        // The length counts UTF-8 bytes, not characters, and no blank follows the name, which may
        // hold blanks itself. Name "A B" with the mark set becomes "3 A B1 ".
        out.number(name.size());
        out.text += name;
        out.number(int(pattern->usedByMaterial));
        out.list(pattern->groups, [&](const CrossHatchPattern::Group& group) {
            out.number(group.angle);
            out.number(group.scale);
            out.list(group.lines, [&](const CrossHatchPattern::Line& line) {
                out.number(line.offset);
                out.list(line.segments, [&](const CrossHatchPattern::Segment& segment) {
                    out.number(segment.solid);
                    out.number(segment.phantom);
                });
            });
        });
    });
    return JtString(std::string_view(out.text));
}

SharedPtrVec<CrossHatchPattern> CrossHatchUtil::readCrossHatchPatterns(const JtString& text) {
    // A named copy, because the reader points into it until the end.
    const std::string utf8 = text.utf8();
    Reader in(utf8);
    SharedPtrVec<CrossHatchPattern> patterns;
    in.list(patterns, [&](SharedPtr<CrossHatchPattern>& pattern) {
        pattern = make<CrossHatchPattern>();
        const auto length = in.number<std::size_t>();
        pattern->name = JtString(in.bytes(length));
        pattern->usedByMaterial = in.number<int>() != 0;
        in.list(pattern->groups, [&](CrossHatchPattern::Group& group) {
            group.angle = in.number<float>();
            group.scale = in.number<float>();
            in.list(group.lines, [&](CrossHatchPattern::Line& line) {
                line.offset = in.number<float>();
                in.list(line.segments, [&](CrossHatchPattern::Segment& segment) {
                    segment.solid = in.number<float>();
                    segment.phantom = in.number<float>();
                });
            });
        });
    });
    // Text left over after the announced patterns is an error as well.
    if (!in.atEnd()) throwStdException(JtARGUMENT);
    return patterns;
}

SharedPtrVec<CrossHatchPattern> CrossHatchUtil::readCrossHatchPatterns(const JtNode* node) {
    // A null node or a property of another kind gives an empty list, but a text that is there and
    // malformed still raises.
    const auto table = node ? as<JtStringPropAtom>(node->propValue(JtString(tableKey))) : nullptr;
    return table ? readCrossHatchPatterns(table->value()) : SharedPtrVec<CrossHatchPattern>();
}

} // namespace Jt
