/*
 * Damages a good file in many ways and opens each result. The fixture saves one model with
 * everything in it, and the tests flip bits, cut, splice or change line ends in copies of it. Some
 * copies get their checksums repaired, so that the damage reaches the readers behind them. tryIt()
 * sorts the outcomes into error codes and usable models, which the tests judge at the end.
 */
#include "Repair.h"
#include "UseAll.h"

#include <gtest/gtest.h>

#include <chrono>
#include <random>
#include <set>
#include <sys/resource.h>

using namespace samples;

namespace {

using File = std::vector<std::uint8_t>;

/// Opens a file and uses what it gives. It must be refused as a bad file or give a model that can be used and
/// saved.
class BadFile : public testing::Test {
  protected:
    // Must stay above repair, which is built from it: members are initialized in the order of
    // their declaration.
    const File good = saved(*everything());
    const Repair repair{good};
    std::set<int> codes;
    int sound = 0;

    void SetUp() override {
        ASSERT_FALSE(good.empty());
#ifndef QUILL_PLAIN_MEMORY // the checks need all the address space
        // A damaged count could ask for a huge block. With 4 GiB of address space such a request
        // fails at once and shows as an error code. The limit stays for the rest of the process.
        const rlimit limit{std::size_t(4) << 30, std::size_t(4)
                                                     << 30}; // a few thousand bytes never stand for that
        setrlimit(RLIMIT_AS, &limit);
#endif
    }
    void tryIt(const File& file) {
        const auto partition = opened(file);
        if (!partition) {
            ASSERT_TRUE(JtErrorState::error());
            codes.insert(JtErrorState::error()->code());
            return;
        }
        // Some data is read only when it is used, so an error can still appear after a successful
        // opening.
        useAll(*partition);
        if (JtErrorState::error()) { // some of the heavy data
            codes.insert(JtErrorState::error()->code());
            return;
        }
        ++sound;
        EXPECT_FALSE(saved(*partition).empty()) << JtErrorState::error()->code();
    }
};

TEST_F(BadFile, EveryDamagedByteIsFound) {
    for (std::size_t at = 0; at < good.size(); ++at) {
        File file = good;
        // The flipped bit moves with the place: byte 10 gets 1 << 2. The checksums stay as they
        // were and have to reveal it.
        file[at] ^= std::uint8_t(1 << at % 8);
        const auto partition = opened(file);
        JtErrorState::clearError();
        if (partition) useAll(*partition);
        EXPECT_TRUE(!partition || JtErrorState::error()) << "at " << at;
    }
}

TEST_F(BadFile, WhatTheChecksumsWouldFindIsRefusedWithoutThem) {
    for (std::size_t at = 0; at < good.size(); ++at) {
        File file = good;
        // Odd places have all bits flipped and even ones a single bit, so byte 6 gets 1 << 3.
        file[at] ^= std::uint8_t(at % 2 ? 0xFF : 1 << at / 2 % 8);
        repair(file);
        tryIt(file);
    }
    // Some changes, such as another value in a number, leave a good model. If no file was sound,
    // the checksums must have stopped them all.
    EXPECT_GT(sound, 0) << "the checksums were not repaired";
    for (int code : codes)
        EXPECT_TRUE(code == JtBAD_FILE || code == JtCORRUPT_FILE || code == JtLINE_ENDS || code == JtTOO_NEW)
            << code;
}

TEST_F(BadFile, CutAndSplicedFilesAreRefused) {
    for (std::size_t length = 0; length < good.size(); ++length)
        EXPECT_FALSE(opened(File(good.begin(), good.begin() + long(length))));
    const File other = saved(*Jt::make<JtPartition>());
    // The fixed seed gives the same files on each run. As length is below good.size() - from, the
    // piece stays within the file.
    std::mt19937 random(7);
    for (int i = 0; i < 2000; ++i) {
        const std::size_t from = random() % good.size(), length = random() % (good.size() - from),
                          to = random() % good.size();
        File file = good;
        if (i % 3 == 0)
            file.erase(file.begin() + long(from), file.begin() + long(from + length));
        else if (i % 3 == 1)
            file.insert(file.begin() + long(to), good.begin() + long(from),
                        good.begin() + long(from + length));
        else
            file.insert(file.begin() + long(to), other.begin(), other.end());
        tryIt(file);
    }
    // Damage has to be noticed by checks in the reader, not by running out of memory or by an
    // exception from deeper down.
    EXPECT_EQ(codes.count(JtALLOCATION) + codes.count(JtEXCEPTION), 0u);
}

TEST_F(BadFile, OtherFilesAreToldApart) {
    const auto code = [](std::string text) {
        const File file(text.begin(), text.end());
        return opened(file) ? 0 : JtErrorState::error()->code();
    };
    EXPECT_EQ(code(""), JtBAD_FILE);
    EXPECT_EQ(code("solid cube"), JtBAD_FILE);
    EXPECT_EQ(code("Version 9.5 JT" + std::string(62, ' ') + "\n\r\n "), JtNOT_SUPPORTED);
    std::string text(good.begin(), good.end()), unix, dos;
    for (std::size_t i = 0; i < text.size(); ++i) {
        // Drops a \r that stands before \n. At the last character, i + 1 reads the zero that ends
        // a std::string.
        if (text[i] != '\r' || text[i + 1] != '\n') unix += text[i];
        // An existing \r\n becomes \r\r\n here, as when a binary file is written in text mode.
        dos += text[i] == '\n' ? "\r\n" : std::string(1, text[i]);
    }
    EXPECT_EQ(code(unix), JtLINE_ENDS);
    EXPECT_EQ(code(dos), JtLINE_ENDS);
}

} // namespace
