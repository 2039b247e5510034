/*
 * Writes a wrep as nested, readable text, to a named file or to standard output. print() walks
 * from harnesses to bundles and then wires with their segments, and printAll gives each level its
 * braces, number and tag.
 */
#include <quill/brep/Dump.h>
#include <quill/brep/wires/Harness.h>

#include <iostream>

using namespace quill;

namespace {

/// Each with its class and place around it, and its tag first.
template <class T, class F> void printAll(std::ostream& out, const Children<T>& list, F&& content) {
    // Numbers are positions in the parent's list, so they start at 0 again under each parent. The
    // callback writes what is particular to the type between tag and closing brace.
    for (int i = 0; i < list.size(); ++i) {
        const auto& entity = impl(*list.at(i));
        out << T::className << i
            << " {\ntag = " << (entity.ownTag >= 0 ? std::to_string(entity.ownTag) : "<none>") << "\n";
        content(entity);
        out << "} " << T::className << i << "\n";
    }
}

void printBundle(std::ostream& out, const _VorBundle& bundle) {
    if (bundle.curve)
        dump(out, *bundle.curve);
    else
        out << "no associated curve\n";
    // The pairs hold borrowed pointers, and null stands for a missing end.
    for (const auto& [which, point] :
         {std::pair("start", bundle.start.get()), std::pair("end", bundle.end.get())}) {
        out << "associated " << which << (point ? " point:\n" : " point: <none>\n");
        if (point) dump(out, *point);
    }
}

void printSegment(std::ostream& out, const _VorSegment& segment) {
    out << "associated bundle = ";
    if (!segment.bundle)
        out << "<none>";
    else if (segment.bundle->tag() >= 0)
        out << "VorBundle with tag = " << segment.bundle->tag() << "\n";
    else
        out << "VorBundle with no tag\n";
}

} // namespace

int VorWrep::print(const VorString& outFile) const {
    Call call(this, className, "print");
    if (call) call.in("outFile", outFile);
    const auto write = [this](std::ostream& out) {
        out << "VorWrep {\n";
        // Unlike its children, a wrep without a tag gets no tag line at all.
        if (tag() >= 0) out << "tag = " << tag() << "\n";
        printAll(out, impl(*this).harnesses, [&](const _VorHarness& harness) {
            printAll(out, harness.bundles, [&](const _VorBundle& bundle) { printBundle(out, bundle); });
            printAll(out, harness.wires, [&](const _VorWrepWire& wire) {
                printAll(out, wire.segments, [&](const _VorSegment& segment) { printSegment(out, segment); });
            });
        });
        out << "} VorWrep\n";
    };
    // An empty name selects standard output, which always answers 1; otherwise the answer is that
    // of dumpToFile.
    if (!outFile.isEmpty()) return call.status(dumpToFile("VorWrep::print()\n", outFile, write));
    write(std::cout);
    return call.status(1);
}
