#pragma once

#include <quill/core/VorEntityFactory.h>
#include <quill/core/VorInfo.h>
#include <quill/core/VorRefCounted.h>

#include <gtest/gtest.h>

#include <ostream>
#include <sstream>
#include <string>
#include <vector>

/// The library, started for one test.
class LibraryTest : public testing::Test {
  protected:
    LibraryTest() { VorEntityFactory::init(); }
    ~LibraryTest() override { VorEntityFactory::fini(); }
};

/// Catches what the library reports on one level while it lives.
class Messages {
  public:
    explicit Messages(VorInfo::Streams level = VorInfo::VorWARN)
        : _level(level), _wasFiltered(VorInfo::isFiltered(level)) {
        VorInfo::getStream(level, _before);
        VorInfo::setStream(level, &_text);
        VorInfo::removeFilter(level);
    }
    ~Messages() {
        VorInfo::setStream(_level, _before);
        if (_wasFiltered) VorInfo::setFilter(_level);
    }
    Messages(const Messages&) = delete;

    std::string text() const { return _text.str(); }

  private:
    VorInfo::Streams _level;
    bool _wasFiltered;
    std::ostream* _before = nullptr;
    std::ostringstream _text;
};

/// An entity that counts how many of its kind are alive, under the class that the test needs.
template <VorEntity::TypeID type> class Thing : public VorRefCounted {
  public:
    explicit Thing(int& alive) : _alive(alive) { ++_alive; }
    ~Thing() override { --_alive; }
    TypeID typeID() const override { return type; }

  private:
    int& _alive;
};

/// Takes over an array that the library handed out.
template <class T> std::vector<T> taken(T*& array, int count) {
    std::vector<T> values(array, array + (array ? count : 0));
    if (array) VorEntityFactory::deleteMemory(array);
    array = nullptr;
    return values;
}

/// Failed comparisons show texts as texts.
inline void PrintTo(const VorString& text, std::ostream* out) { *out << '"' << text << '"'; }
