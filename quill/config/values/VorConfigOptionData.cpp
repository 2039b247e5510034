/*
 * Translates between the words of a configuration file and the option values of importer and
 * exporter. The option classes only pass a constant table to VorConfigOptionData, whose read,
 * write and isOption search it from the top. The table also brings the texts of the messages and
 * says what an unknown word does, so a further word needs just another row. Words are compared
 * together with their double quotes and in exact case. VorConfigLoadLODControlData stands apart,
 * as it takes a level number as well as a word and keeps two fields.
 */
#include <quill/config/VorConfigLoadLODControlData.h>
#include <quill/config/VorConfigOptionData.h>
#include <quill/config/values/ValueCalls.h>
#include <quill/core/text/Numbers.h>
#include <quill/export/VorCADExporter.h>
#include <quill/import/VorCADImporter.h>

#include <ostream>

using namespace quill;
using X = VorCADExporter;
using I = VorCADImporter;

// The words that stand for options in a file.

struct quill::OptionWords {
    struct Word {
        const char* text;
        int value;
        bool withdrawn = false; // still read, as the value that took its place
    };

    // A message about an unknown word consists of heading, separator, the word as it was read, and
    // reason. Tables with an empty separator end their heading with a line end instead.
    const char* heading;
    const char* reason;
    // A table may have 31 rows at most. The unused rest is zero, and the first null text is what
    // stops find.
    Word words[32]; // The first one is written for values without a word; of several words so is the first.

    const char* separator = ": ";
    const char* missingSign = "::read missing '=' sign\n";
    bool unknownIsFirst = false;               // else an unknown word changes nothing
    VorInfo::Streams level = VorInfo::VorWARN; // of the message about an unknown word

    // Gives the first row that passes the test, so the order of rows decides when a word or a
    // value occurs twice. Null means that no row fits.
    template <class Test> const Word* find(Test&& test) const {
        for (const Word* word = words; word->text; ++word)
            if (test(*word)) return word;
        return nullptr;
    }
};

namespace {

// BREP_ELSE_TESS stands first and is therefore what write puts out for a value that has no row.
constexpr OptionWords brepLoadOption{"VorConfigBrepLoadOptionData",
                                     "is not a correct VorCADImporter::BrepLoadOption option.\n",
                                     {{"BREP_ELSE_TESS", I::VorBREP_ELSE_TESS},
                                      {"NO_GEOM", I::VorNO_GEOM},
                                      {"BREP_ONLY", I::VorBREP_ONLY},
                                      {"TESS_ONLY", I::VorTESS_ONLY},
                                      {"BREP_AND_TESS", I::VorBREP_AND_TESS},
                                      {"BREP_AND_TESS_BY_TYPE", I::VorBREP_AND_TESS_BY_TYPE}}};

constexpr OptionWords brepPrecision{"VorConfigBrepPrecisionData",
                                    "is not a correct brep precision.\n",
                                    {{"DOUBLE", X::VorDOUBLE}, {"SINGLE", X::VorSINGLE}}};

constexpr OptionWords chordalOption{
    "VorConfigChordalOptionData",
    "is not a correct chordal option.\n",
    {{"ABSOLUTE", X::VorABSOLUTE}, {"RELATIVE", X::VorRELATIVE}, {"PER_LOD", X::VorPER_LOD}}};

// Lower case is understood too, but as the capital words come first, only those are written.
constexpr OptionWords detectPmi{.heading = "VorConfig::load( const VorString& )\n",
                                .reason = " is not a correct detectPMI value.\n",
                                .words = {{"PART_AND_ASM", I::VorPART_AND_ASM},
                                          {"ASM_ONLY", I::VorASM_ONLY},
                                          {"PART_ONLY", I::VorPART_ONLY},
                                          {"NONE", I::VorNONE},
                                          {"part_and_asm", I::VorPART_AND_ASM},
                                          {"asm_only", I::VorASM_ONLY},
                                          {"part_only", I::VorPART_ONLY},
                                          {"none", I::VorNONE}},
                                .separator = "",
                                .missingSign = "Missing '=' sign for detectPMI option.\n"};

constexpr OptionWords generateSTT{"VorConfigGenerateSTTData",
                                  "is not a correct generateSTT option.\n",
                                  {{"REGENERATE", X::VorGENERATE_STT_REGENERATE},
                                   {"ON", X::VorGENERATE_STT_ON},
                                   {"OFF", X::VorGENERATE_STT_OFF},
                                   {"PASSTHROUGH", X::VorGENERATE_STT_PASSTHROUGH}}};

// The words differ from the names of the options here: TRUE stands for VorINCLUDE_ULP_ON and FALSE
// for VorINCLUDE_ULP_OFF.
constexpr OptionWords includeULP{"VorConfigIncludeULPData",
                                 "is not a correct includeULP option.\n",
                                 {{"PASSTHROUGH", X::VorINCLUDE_ULP_PASSTHROUGH},
                                  {"TRUE", X::VorINCLUDE_ULP_ON},
                                  {"FALSE", X::VorINCLUDE_ULP_OFF}}};

// What is to stay at home goes out when this is misread, and warnings are hidden at first.
constexpr OptionWords metadataFilter{
    .heading = "VorConfigMetadataFilterData",
    .reason = " is not a correct MetadataFilter option.\n",
    .words = {{"EXCLUDE", 1}, {"INCLUDE", 0}, {"exclude", 1}, {"include", 0}},
    .level = VorInfo::VorERROR};

// The values are plain numbers here, and the words are accepted in capitals only, unlike those of
// detectPmi.
constexpr OptionWords pmiOption{
    .heading = "VorConfig::load( const VorString& )\n",
    .reason = " is not a correct pmiOption value.\n",
    .words = {{"PART_AND_ASM", 0}, {"ASM_ONLY", 1}, {"PART_ONLY", 2}, {"NONE", 3}},
    .separator = "",
    .missingSign = "Missing '=' sign for pmiOption option.\n"};

// An unknown word selects DETECT, the first row, instead of keeping the value that was set before.
constexpr OptionWords sttLoadOption{
    .heading = "VorConfigSTTLoadOptionData",
    .reason = "is not a correct VorCADImporter::STTLoadOption option.\n",
    .words = {{"DETECT", I::VorSTT_LOAD_DETECT}, {"PASSTHROUGH", I::VorSTT_LOAD_PASSTHROUGH}},
    .unknownIsFirst = true};

// MIMIC is the word in the file for VorQX_SHATTER; the other words match their options.
constexpr OptionWords structureOption{"VorConfigStructureOptionData",
                                      "is not a correct structure option.\n",
                                      {{"PER_PART", X::VorPER_PART},
                                       {"MONOLITHIC", X::VorMONOLITHIC},
                                       {"FULL_SHATTER", X::VorFULL_SHATTER},
                                       {"MIMIC", X::VorQX_SHATTER},
                                       {"CUSTOM", X::VorCUSTOM}}};

constexpr OptionWords writeWhichFiles{"VorConfigWriteWhichFilesData",
                                      "is not a correct writeWhichFiles.\n",
                                      {{"ALL", X::VorASSEMBLY_AND_PARTS},
                                       {"ASSEMBLY_ONLY", X::VorASSEMBLY_ONLY},
                                       {"PARTS_ONLY", X::VorPARTS_ONLY}}};

constexpr OptionWords xtSharingOption{"VorConfigXtSharingOptionData",
                                      "is not a correct XT sharing option.\n",
                                      {{"OFF", X::VorGEOM_SHARING_OFF},
                                       {"ALL", X::VorGEOM_SHARING_ALL},
                                       {"CUSTOM", X::VorGEOM_SHARING_CUSTOM},
                                       {"PASSTHROUGH", X::VorGEOM_SHARING_PASSTHROUGH}}};

// The rows fall into three groups. The first pairs each current version with its word. The
// withdrawn ones let a file still say "64" or "82" and get VorJT_VERSION_90. The last five work
// the other way round and write "90" for an old version set by a program. They have to stay behind
// the first group, or reading "90" would find an old version.
constexpr OptionWords fileFormat{
    "VorConfigFileFormatData",
    " is not a correct file format option.\n",
    {{"AUTO", X::VorJT_VERSION_AUTO},   {"90", X::VorJT_VERSION_90},       {"91", X::VorJT_VERSION_91},
     {"92", X::VorJT_VERSION_92},       {"93", X::VorJT_VERSION_93},       {"94", X::VorJT_VERSION_94},
     {"95", X::VorJT_VERSION_95},       {"100", X::VorJT_VERSION_100},     {"101", X::VorJT_VERSION_101},
     {"102", X::VorJT_VERSION_102},     {"103", X::VorJT_VERSION_103},     {"104", X::VorJT_VERSION_104},
     {"105", X::VorJT_VERSION_105},     {"106", X::VorJT_VERSION_106},     {"107", X::VorJT_VERSION_107},
     {"64", X::VorJT_VERSION_90, true}, {"70", X::VorJT_VERSION_90, true}, {"80", X::VorJT_VERSION_90, true},
     {"81", X::VorJT_VERSION_90, true}, {"82", X::VorJT_VERSION_90, true}, {"90", X::VorJT_VERSION_64},
     {"90", X::VorJT_VERSION_70},       {"90", X::VorJT_VERSION_80},       {"90", X::VorJT_VERSION_81},
     {"90", X::VorJT_VERSION_82}}};

// Null for one level that is chosen by its number.
const char* levelWord(int option) {
    // The option itself is the index, so VorALL_LODS, VorHIGH_LOD and VorLOW_LOD have to be 0, 1
    // and 2 in the order of these words.
    constexpr const char* words[] = {"ALL", "HIGH", "LOW"};
    return option >= I::VorALL_LODS && option <= I::VorLOW_LOD ? words[option] : nullptr;
}

} // namespace

// The tables have static storage, so they outlast every object that is built on them.
VorConfigBrepLoadOptionData::VorConfigBrepLoadOptionData() : VorConfigOptionData(brepLoadOption) {}
VorConfigBrepPrecisionData::VorConfigBrepPrecisionData() : VorConfigOptionData(brepPrecision) {}
VorConfigChordalOptionData::VorConfigChordalOptionData() : VorConfigOptionData(chordalOption) {}
VorConfigDetectPmiOptionData::VorConfigDetectPmiOptionData() : VorConfigOptionData(detectPmi) {}
VorConfigGenerateSTTData::VorConfigGenerateSTTData() : VorConfigOptionData(generateSTT) {}
VorConfigIncludeULPData::VorConfigIncludeULPData() : VorConfigOptionData(includeULP) {}
VorConfigMetadataFilterData::VorConfigMetadataFilterData() : VorConfigOptionData(metadataFilter) {}
VorConfigPmiOptionData::VorConfigPmiOptionData() : VorConfigOptionData(pmiOption) {}
VorConfigSTTLoadOptionData::VorConfigSTTLoadOptionData() : VorConfigOptionData(sttLoadOption) {}
VorConfigStructureOptionData::VorConfigStructureOptionData() : VorConfigOptionData(structureOption) {}
VorConfigWriteWhichFilesData::VorConfigWriteWhichFilesData() : VorConfigOptionData(writeWhichFiles) {}
VorConfigXtSharingOptionData::VorConfigXtSharingOptionData() : VorConfigOptionData(xtSharingOption) {}
VorConfigFileFormatData::VorConfigFileFormatData() : VorConfigOptionData(fileFormat) {}

int VorConfigOptionData::isOption() const {
    // Any row with the value will do, so VorJT_VERSION_64 counts as an option although it is
    // written as "90".
    return _words.find([this](const auto& word) { return word.value == getValue(); }) != nullptr;
}

int VorConfigOptionData::write(std::ostream& outStream) {
    WriteCall call(this, className, outStream);
    // A value without a row is written as the first word, which for the file format is "AUTO".
    const auto* word = _words.find([this](const auto& w) { return w.value == getValue(); });
    outStream << '"' << (word ? word : _words.words)->text << '"';
    return call.status(1);
}

int VorConfigOptionData::read(VorParser* parser) {
    ReadCall call(this, className, parser);
    std::string text;
    // Without a sign or a word after it the value stays as it was and the status is 0.
    if (!call.sign(_words.heading, _words.missingSign) || !call.file().readWord(text)) return call.status(0);
    // The word still has its quotes here, so they are added to each entry for the comparison. A
    // bare 90 in the file is therefore an unknown word.
    const auto* word = _words.find([&](const auto& w) { return text == '"' + std::string(w.text) + '"'; });
    if (!word) post(_words.level, _words.heading, _words.separator, text, _words.reason);
    // For "64" the value becomes VorJT_VERSION_90 like that of "90", and this message is all that
    // tells the two apart.
    if (word && word->withdrawn)
        post(VorInfo::VorWARN, "VorConfig::load( )\n", "Config file specifies JtFileVersion=", text, lineEnd,
             "This is no longer supported for authoring.\n", "Using format JtFileVersion=\"90\" instead\n");
    // An unknown word either selects the first row or leaves the value alone, as the table says.
    // The status is 1 in both cases, so a caller learns of it only through the message.
    if (word || _words.unknownIsFirst) setValue((word ? word : _words.words)->value);
    return call.status(1);
}

int VorConfigLoadLODControlData::write(std::ostream& outStream) {
    WriteCall call(this, className, outStream);
    // Three options have words. Any other is written as its level number, so level 2 becomes "2",
    // which read takes back as VorLOD_BY_INDEX.
    if (const char* word = levelWord(_value.option))
        outStream << '"' << word << '"';
    else
        outStream << '"' << _value.lod << '"';
    return call.status(1);
}

int VorConfigLoadLODControlData::read(VorParser* parser) {
    const char* const heading = "VorConfig::load( const VorString& )\n";
    ReadCall call(this, className, parser);
    std::string text;
    if (!call.sign(heading, "Missing '=' sign for loadLODControl option.\n") || !call.file().readWord(text))
        return call.status(0);
    // The words are tried before the numbers. levelWord is never null for these three, which the
    // string made from it relies on.
    for (int option : {I::VorALL_LODS, I::VorHIGH_LOD, I::VorLOW_LOD})
        if (text == '"' + std::string(levelWord(option)) + '"') {
            // The level number means nothing beside a word and is reset to 0, so that none is left
            // from an earlier read.
            _value = {I::ShapeLoadOption(option), 0};
            return call.status(1);
        }
    std::string list = text;
    // Numbers are accepted with or without quotes, unlike the words above.
    std::erase(list, '"');
    std::vector<int> levels;
    int fromLowest = 0; // a single negative one counts from the lowest level
    // parseInt is tried only when the list could not be parsed.
    if (!parseIntList(JtString(list), ",", levels) && parseInt(JtString(list), fromLowest, 10))
        levels.push_back(fromLowest);
    // With nothing usable the former value stays, though the status is still 1. From "2,3" the
    // level 2 is taken and the rest is only warned about.
    if (levels.empty())
        post(VorInfo::VorWARN, heading, text, " is not a correct loadLODControl value.\n");
    else
        _value = {I::VorLOD_BY_INDEX, levels.front()};
    if (levels.size() > 1)
        post(VorInfo::VorWARN, heading, text, " is not a correct loadLODControl value. \n",
             "Only a single LOD is supported, additional values will be ignored.\n");
    return call.status(1);
}
