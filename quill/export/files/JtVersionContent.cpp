/*
 * Settles the JT version for the next file and warns of marked content that this version can't
 * hold. One table ties each version to a span of feature bits, and the rest works from it: it
 * gives the lowest version for the marks in versionContent, the row that the host has chosen, and
 * the mask for the warnings. An automatic version follows the marks and posts no warnings; a
 * chosen one is first cut to what the library supports. The marks are shared state, so they are
 * read before they are reset, and the result goes to JtLib instead of the caller.
 */
#include <quill/export/files/JtVersionContent.h>

#include <quill/core/Message.h>
#include <quill/core/VorEnvironment.h>
#include <quill/core/VorPreReleaseEntityFactory.h>
#include <quill/core/environment/_VorJtVersionContent.h>
#include <quill/tarn/base/JtLib.h>
#include <quill/tarn/storage/JtPartition.h>

#include <algorithm>
#include <bit>
#include <iterator>

namespace quill {
namespace {

using X = VorCADExporter;

/// The features that came with each version, as a span of bits.
constexpr struct Version {
    // Rows run from the oldest version to the newest. minimumVersion searches them from the back,
    // and both it and versionOf fall back on the first one, so a new row belongs at the end.
    X::Options option;
    JtVersion number;
    // Both ends are included. The spans follow each other without gap or overlap, so a bit belongs
    // to one version, and whatever lies above lastBit came later.
    int firstBit, lastBit;
    // For 9.0, with bits 10 to 12, this is 8192 - 1024 = 7168, which has just these three bits
    // set.
    std::uint64_t features() const { return (2ull << lastBit) - (1ull << firstBit); }
} versions[] = {
    {X::VorJT_VERSION_90, {9, 0}, 10, 12},        {X::VorJT_VERSION_91, {9, 1}, 13, 14},
    {X::VorJT_VERSION_92, {9, 2}, 15, 16},        {X::VorJT_VERSION_93, {9, 3}, 17, 18},
    {X::VorJT_VERSION_94, {9, 4}, 19, 20},        {X::VorJT_VERSION_95, {9, 5}, 21, 22},
    {X::VorJT_VERSION_100, {10, 0}, 23, 26},      {X::VorJT_VERSION_101, {10, 1}, 27, 27},
    {X::VorJT_VERSION_102, {10, 2}, 28, 29},      {X::VorJT_VERSION_103, {10, 3}, 30, 30},
    {X::VorJT_VERSION_104, {10, 4}, 31, 32},      {X::VorJT_VERSION_105, {10, 5}, 33, 33},
    {X::VorJT_VERSION_106, {10, 6}, 34, 36},      {X::VorJT_VERSION_107, {10, 7}, 37, 37},
    {X::VorJT_VERSION_RESERVED, {10, 8}, 38, 38},
};

/// What a feature is called when a file can't hold it, in the order of the reports.
constexpr struct {
    // Works as a mask: one bit in common is enough for a report. The version in the advice is
    // plain text and isn't taken from the table above, so the two must be kept in step by hand.
    std::uint64_t feature;
    const char *name, *advice;
} reports[] = {
    {masterNotation, "Has masternotation! ", " Should write to Jt 8.0 and above files\n"},
    {xtBrep, "Has XT_BREP! ", " Should write to Jt 8.0 and above files \n"},
    {wireRepresentation, "Has WREP! ", " Should write to Jt 8.0 and above files \n"},
    {attributes81, "Has version 8.1 JtAttribute! ", " Should write to Jt 8.1 and above files \n"},
    {attributeProperties, "Has Attribute properties! ", " Should write to Jt 8.1 and above files \n"},
    {faceGroups, "Has version 9.0 face groups! ", " Should write to Jt 9.0 above files \n"},
    {taggedWires, "Has VorWire and pmiPersistedEnabled is set to 1! ",
     " Should write to Jt 9.0 and above files \n"},
    {textureTypes91, "Has version 9.1 texture types! ", " Should write to Jt 9.1 and above files \n"},
    {lwpa, "Has version 9.2 LWPA! ", " Should write to Jt 9.2 and above files \n"},
    {pmiGlyphs, "Has version 9.3 PMI Glyphs!", " Should write to Jt 9.3 and above files \n"},
    {attributes94, "Has version 9.4 JtAttributes! ", " Should write to Jt 9.4 and above files \n"},
    {attributes95, "Has version 9.5 JtAttributes! ", " Should write to Jt 9.5 and above files \n"},
    {pmi100, "Has version 10.0 PMI data! ", " Should write to Jt 10.0 and above files \n"},
    {xtSharing, "Has version 10.0 XT Geometry sharing! ", " Should write to Jt 10.0 and above files \n"},
    {extendedCae, "Has extended CAE data! ", " Should write to Jt 10.0 and above files.\n"},
    {attributes100, "Has version 10.0 JtAttributes! ", " Should write to Jt 10.0 and above files \n"},
    {utcDates, "Has UTC Date Properties! ", " Should write to Jt 10.1 and above files \n"},
    {pmi102, "Has version 10.2 PMI data! ", " Should write to Jt 10.2 and above files \n"},
    {pmiContainer, "Has PMI Container! ", " Should write to Jt 10.2 and above files \n"},
    {facetXt, "Has version MBF data! ", " Should write to Jt 10.3 and above files \n"},
    {faceGroupAttributes, "Has Per Face Group Attribute data! ",
     " Should write to Jt 10.4 and above files \n"},
    {ulp, "Has version 10.4 ULP data! ", " Should write to Jt 10.4 and above files \n"},
    {stt, "Has STT data! ", " Should write to Jt 10.5 and above files \n"},
    {lineStyles106, "Has v10.6 linestyle data! ", " Should write to Jt 10.6 and above files \n"},
    {hybridXt, "Has v10.6 hybrid MBF XT data! ", " Should write to Jt 10.6 and above files \n"},
    {advancedPrimitives, "Has v10.6 AEC primtives data! ", " Should write to Jt 10.6 and above files \n"},
    {pmi107, "Has version 10.7 PMI data! ", " Should write to Jt 10.7 and above files \n"},
    {standardMaterials, "Has version 10.8 SVM data! ", " Should write to Jt 10.8 and above files \n"},
};

// The argument limits the report to the bits that the caller cares about; of those, only what is
// marked in versionContent is posted.
void reportFeatures(std::uint64_t features) {
    for (const auto& [feature, name, advice] : reports)
        if (versionContent.features() & features & feature) post(VorInfo::VorWARN, name, advice);
}

// Starts from the marked features and only ever raises the version, so the order of the two
// further demands doesn't matter.
JtVersion automaticVersion(const JtPartition* partition) {
    JtVersion version = minimumVersion(versionContent.features());
    if (VorEnvironment::testOption(VorEnvironment::VorEXPORT_ISO_AUTO_JT_VERSION, 1))
        version = std::max(version, JtVersion{9, 5});
    // The partition is asked last, after the null check and the option, and its numbers count only
    // if the call returns true.
    if (JtVersion needed; partition &&
                          VorEnvironment::testOption(VorEnvironment::VorEXPORT_AUTO_BEHAVIOR, 1) &&
                          partition->getMinimumJTVersion(needed.major, needed.minor))
        version = std::max(version, needed);
    return version;
}

const Version& versionOf(X::Options option) {
    // Without the pre-release switch the reserved version becomes 10.7, with a warning, before the
    // table is searched.
    if (option == X::VorJT_VERSION_RESERVED &&
        !_VorPreReleaseEntityFactory::enabled(_VorPreReleaseEntityFactory::VorJT_VERSION_108)) {
        _VorPreReleaseEntityFactory::preReleaseWarningMessage("VorJT_VERSION_108", VorCADExporter::className);
        option = X::VorJT_VERSION_107;
    }
    const auto* found = std::find_if(std::begin(versions), std::end(versions),
                                     [option](const Version& v) { return v.option == option; });
    return found == std::end(versions) ? versions[0] : *found; // older ones are no longer written
}

void setVersion(JtVersion version) { JtLib::setVersion(unsigned(version.major), unsigned(version.minor)); }

} // namespace

// The newest version with at least one of the features decides, since it holds the older ones too.
// Bits 12 and 28 give 10.2, though 9.0 would do for the first. Bits outside of all spans have no
// influence, and no bits at all give 9.0.
JtVersion minimumVersion(std::uint64_t features) {
    const auto newest = std::find_if(std::rbegin(versions), std::rend(versions),
                                     [features](const Version& v) { return v.features() & features; });
    return newest == std::rend(versions) ? versions[0].number : newest->number;
}

void setJtPartitionVersion(const ExportOptions& options, JtPartition* partition, bool resetContent) {
    if (options.is(X::VorJT_VERSION_AUTO)) {
        setVersion(automaticVersion(partition));
    } else {
        // An option without a row gives the first one here, 9.0.
        const Version& wanted = versionOf(options.chosen(X::VorEXPORT_COMPRESSION));
        unsigned major, minor;
        JtLib::getSupportedJTVersion(major, minor);
        const JtVersion supported{int(major), int(minor)};
        // Versions compare by major number first, so 9.5 is below 10.0. With 10.6 wanted and 10.5
        // supported, 10.5 is set.
        setVersion(std::min(wanted.number, supported));
        if (wanted.number <= supported) {
            // Masks all that came after the wanted version: for 9.5, whose last bit is 22, the
            // bits from 23 on, which begin with 10.0.
            reportFeatures(~0ull << (wanted.lastBit + 1));
        } else {
            post(VorInfo::VorWARN, "VorCADExporter::exportJt()\n", "\n\tJT V", wanted.number.major,
                 wanted.number.minor, " is not supported, reverting to V", supported.major, supported.minor,
                 lineEnd);
            reportFeatures(wanted.features());
        }
    }
    // Has to stay last, as both the automatic choice and the reports read the marks. Without a
    // reset they remain and count for the next call as well.
    if (resetContent) versionContent.reset();
}

} // namespace quill
