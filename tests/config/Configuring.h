/*
 * Gives the configuration tests a fixture that writes text to a file for load(), saves a format
 * back into text and picks single values out of the tree.
 */
#pragma once

#include "Library.h"
#include <Folder.h>

#include <quill/config/VorConfig.h>
#include <quill/config/VorConfigData.h>
#include <quill/config/VorConfigItem.h>
#include <quill/core/VorEntityPtr.h>

#include <sstream>

/// A new configuration, with a folder for its files.
struct ConfigTest : LibraryTest {
    Folder folder;
    VorEntityPtr<VorConfig> config = VorEntityFactory::createConfig();

    // Each call overwrites the same file, so load it before asking for the next.
    VorString file(const std::string& text) const {
        std::ofstream(folder / "given", std::ios::binary) << text;
        return (folder / "given").c_str();
    }
    // Without this line load() answers 0.
    static std::string start(const char* version = "1.0.1") {
        return "version \"OrmTranslator\" " + std::string(version) + " \"OrmTranslator\"\n";
    }

    // Null if the format has no item with this token.
    VorConfigData* data(const char* token, int format = 1) const {
        VorConfigItem* item = nullptr;
        VorConfigData* data = nullptr;
        if (config->formatGroup(format)->findItem(item, token)) item->getData(data);
        return data;
    }
    /// The value as a file has it
    std::string value(const char* token) const {
        // Stays empty when there is no such item.
        std::ostringstream text;
        if (VorConfigData* found = data(token)) found->write(text);
        return text.str();
    }
    // A failed save fails the test but does not stop it.
    std::string saved(int format = 1) const {
        EXPECT_EQ(config->save((folder / "saved").c_str(), format), 1);
        return contents(folder / "saved");
    }
};
