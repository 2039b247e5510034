#pragma once

#include <quill/core/VorRefCounted.h>
#include <quill/core/VorString.h>

class VorCADExporter;
class VorCADImporter;
class VorConfigGroup;

/// The settings of a translator in a text file that users write and read.
///
/// A new configuration has every setting with its default. Load a file, or take the settings of an exporter
/// or importer; change what you like; apply it, or save it. Values that a file doesn't name stay as they are.
///
/// There are two formats, each a group that holds the others. The second also has the importer's settings.
/// The groups that both have are the same objects.
class QUILL_API VorConfig : public VorRefCounted {
    VOR_CLASS(VorConfig, VorCONFIG)

    using ApplyCB = int (*)(VorConfigGroup* format, VorCADExporter* exporter, VorCADImporter* importer);

    // Each answers 1 for success and 0 for failure.

    virtual int load(VorCADExporter* theExporter) = 0;
    virtual int load(VorCADImporter* theImporter) = 0;
    /// 0 for a file that can't be read, has no version line, is no text or ends inside one. What it says
    /// wrongly is reported, and the rest is loaded.
    virtual int load(const VorString& theFile) = 0;
    /// A save that fails leaves an old file as it was.
    virtual int save(const VorString& theFile, int format) = 0;
    /// Sets everything in the chosen format, whether a file named it or not. But OutputDirectory and
    /// CommonPartsPath stay when no file names them, and nameSanitizeMacro joins earlier ones.
    virtual int apply(VorCADExporter* theExporter) = 0;
    virtual int apply(VorCADImporter* theImporter) = 0; ///< choose format 1 before

    /// Called before and after each apply; null takes a callback away. Their answers have no meaning.
    virtual int setPreApplyCallback(ApplyCB theCallback) = 0;
    virtual int setPostApplyCallback(ApplyCB theCallback) = 0;

    virtual int numFormats() = 0;
    virtual VorConfigGroup* formatGroup(int index) = 0; ///< null when there is none
    virtual int setFormat(int format) = 0;              ///< the one that apply uses; at first 0
    virtual int getFormat(int& format) = 0;
};
