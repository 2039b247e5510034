/*
 * Writes threads and threaded features as key and text pairs, checks them on the way, and reads
 * them back. A thread goes out in two parts: the rows before the taper angle and their checks,
 * then the rest and its checks, unless out.keep has become false. A threaded feature first tests
 * its own needs, then writes its rows, its threads under indexed prefixes, its faces and its start
 * reference. Reading takes the faces first and then sends each key of the entity to a listed
 * thread, to the start reference or to the feature's own rows.
 */
#include <quill/core/Indexed.h>
#include <quill/core/text/Numbers.h>
#include <quill/core/text/TextTools.h>
#include <quill/features/exchange/Keys.h>
#include <quill/pmi/store/Keys.h>

#include <algorithm>
#include <cmath>
#include <limits>
#include <string_view>
#include <utility>

// Threads, which lie in the entity of the feature that has them, and threaded features.

namespace quill::features {
namespace {

constexpr double tolerance = 1e-10;
constexpr char startKey[] = "start";

/// The checks of one thread. A measure that isn't set is NaN, which contradicts nothing.
class ThreadChecks {
  public:
    ThreadChecks(KeyWriter& out, const Values& values) : _out(out), _values(values) {}

    // Missing values go through require and contradictions through refuses. Comparisons with NaN
    // are false, so a contradiction is found only if all measures in it are set.
    void checkEssentials(double holeTaperAngle) {
        const bool isDesignated = has(VorThreadDesignateDiameter);
        require(!isDesignated || has(VorThreadType), "No type set when designateDiameter is set.");
        require(has(VorThreadPitch), "No pitch set.");
        // The three flags add up as integers: an internal diameter and a height make 2 and pass, a
        // height alone makes 1 and fails.
        require(isDesignated ||
                    has(VorThreadInternalDiameter) + has(VorThreadExternalDiameter) + has(VorThreadHeight) >=
                        2,
                "Need either designateDiameter or 2 out of innerDiameter/externalDiameter/height ");
        const double nominal = measure(VorThreadNominalDiameter);
        refuses(_inner > nominal, "innerDiameter is not less than the nominalDiameter");
        refuses(_inner > _outer, "innerDiameter is not less than the externalDiameter");
        refuses(nominal > _outer, "nominalDiameter is not less than the externalDiameter");
        // An outer diameter of 10, an inner one of 8 and a height of 1 leave 1, which is refused;
        // a height of 2 leaves 0.
        refuses(std::abs(_outer - _inner - _height) > tolerance,
                "externalDiameter - innerDiameter is not consistent with height");
        require(has(VorThreadExtent), "No extent set");
        // An extent that isn't set differs from VorFINITE, so it is reported by the line above and
        // not here again.
        require(_values.find<int>(VorThreadExtent) != VorThread::VorFINITE || has(VorThreadLength),
                "No lengthset with VorFinite extent");
        // A hole angle of 0 or less switches this check off; threaded features pass -1 for that.
        refuses(holeTaperAngle > 0 && std::abs(holeTaperAngle - measure(VorThreadTaperAngle)) > tolerance,
                "taperAngle is not consistent with VorHoleComponent taperAngle");
    }

    void checkDetails(bool internal) {
        refuses(!internal && has(VorThreadTapDrillDiameter),
                "Specification of 'tapDrillDiameter' is not consistent with external feature", false);
        refuses(internal && has(VorThreadShaftDiameter),
                "Specification of 'shaftDiameter' is not consistent with internal feature", false);
        const double low = measure(VorThreadMinorDiameter), high = measure(VorThreadMajorDiameter);
        // The order decides which message appears, as only the first contradiction of a group is
        // reported. With an outer diameter of 10, a height of 2, a minor diameter of 7 and no
        // inner diameter, the second entry applies, since 8 is more than 7.
        refuseFirst({
            {_inner > low, "minorDiameter is not consistent with internalDiameter"},
            {_outer - _height > low + tolerance,
             "minorDiameter is not consistent with (externalDiameter - height)"},
            {low > _outer, "minorDiameter is not consistent with externalDiameter"},
        });
        refuseFirst({
            {low >= high, "the majorDiameter and minorDiameter values are not consistent"},
            {std::abs(high - low) > std::abs(_height + tolerance),
             "the majorDiameter and minorDiameters are not consistent with height"},
            {high > _outer, "majorDiameter is not consistent with externalDiameter"},
            {high - tolerance > _inner + _height,
             "majorDiameter is not consistent with (internalDiameter + height)"},
            {_inner > high, "majorDiameter is not consistent with internalDiameter"},
        });
    }

  private:
    bool has(const Field& field) const { return _values.find(field); }
    double measure(const Field& field) const {
        return _values.find<double>(field).value_or(std::numeric_limits<double>::quiet_NaN());
    }
    void require(bool holds, const char* check) { _out.require(holds, VorThread::className, check); }
    // Returns whether the check applied, which lets refuseFirst stop at the first hit.
    bool refuses(bool applies, const char* check, bool warns = true) {
        if (applies) _out.refuse(VorThread::className, "inconsistent", check, warns);
        return applies;
    }
    // All conditions are worked out before the call, so an entry can't rely on an earlier one
    // having failed.
    void refuseFirst(std::initializer_list<std::pair<bool, const char*>> checks) {
        for (const auto& [applies, check] : checks)
            if (refuses(applies, check)) return;
    }

    KeyWriter& _out;
    const Values& _values;
    // These initialisers call measure, which reads _values, so they must stay declared after it:
    // members are initialised in the order of declaration.
    const double _inner = measure(VorThreadInternalDiameter), _outer = measure(VorThreadExternalDiameter),
                 _height = measure(VorThreadHeight);
};

// "id type 0 path", where the path may have blanks or be absent.
bool readStart(VorThreadedFeature& feature, const JtString& text) {
    std::vector<JtString> pieces;
    splitString(text, " ", pieces);
    int id = 0, type = 0;
    if (pieces.size() < 3 || !parseInt(pieces[0], id) || !parseInt(pieces[1], type)) return false;
    // The path is cut from the text, not from the pieces, to keep its blanks. In "12 3 0 a b" the
    // lengths 2, 1 and 1 plus three blanks give 7, where "a b" begins. "12 3 0" has only 6
    // characters, so its path is empty.
    const int pathAt = pieces[0].size() + pieces[1].size() + pieces[2].size() + 3;
    return feature.setStart(id, type, pathAt < text.size() ? toVorString(text.part(pathAt)) : VorString());
}

} // namespace

void _writeThreadAttributes(KeyWriter& out, const VorThread& thread, const JtString& prefix,
                            double holeTaperAngle, bool internal) {
    const Values& values = thread.getImpl()->values;
    const Fields all = fieldsOf<VorThread>;
    // The order of the rows in Fields.inc matters here: whatever stands before the taper angle is
    // written ahead of the essential checks, and whatever follows it is left out if they end the
    // writing.
    const auto details = std::ranges::find(all, &VorThreadTaperAngle);
    ThreadChecks checks(out, values);
    out.write(values, {all.begin(), details}, prefix);
    checks.checkEssentials(holeTaperAngle);
    if (!out.keep) return;
    out.write(values, {details, all.end()}, prefix);
    checks.checkDetails(internal);
}

// An empty name is passed over without a report; a name that no row takes is reported, and reading
// goes on.
void _readThreadAttribute(KeyReader& in, VorThread& thread, const JtString& name, const JtString& text) {
    if (!name.empty() && !in.take(thread.getImpl()->values, fieldsOf<VorThread>, name, text, "on", &thread))
        in.reportUnrecognisedAttribute(VorThread::className, "Skipping", name);
}

// True means that the key is dealt with. Without a usable index that depends on isClosed alone,
// and no thread is touched; if the thread can't be reached, the caller reports the key.
bool readListedThreadAttribute(KeyReader& in, Threads& threads, const IndexedKey& key, const JtString& text) {
    if (key.index < 0) return key.isClosed;
    VorThread* thread = in.reach<VorThreadImpl>(threads, key.index);
    if (thread) _readThreadAttribute(in, *thread, key.name, text);
    return thread != nullptr;
}

void _writeThreadedFeatureAttributes(KeyWriter& out) {
    const auto& feature = stateOf<VorThreadedFeatureImpl>(out.feature);
    const std::optional<int> inside = feature.values.find<int>(VorThreadedFeatureInside);
    const std::pair<bool, const char*> needs[] = {{!feature.threads.empty(), "no VorThread information"},
                                                  {inside.has_value(), "inside not set"},
                                                  {out.hasFaces(feature.faces), "no face information"}};
    // The needs are tested in this order, and the first that clears out.keep ends the writing
    // before any key is put out.
    for (const auto& [holds, check] : needs) {
        out.require(holds, VorThreadedFeature::className, check);
        if (!out.keep) return;
    }

    out.write(feature.values, fieldsOf<VorThreadedFeature>);
    for (int i = 0; i < countOf(feature.threads); ++i)
        _writeThreadAttributes(out, *feature.threads[i], pmi::formatKey("Thread[%d].", i), -1,
                               inside.value_or(0));
    out.writeFaces(feature.faces, {});
    VorString path;
    if (int id, type; feature.start && static_cast<VorThreadedFeature&>(out.feature).getStart(id, type, path))
        out.put(startKey, pmi::formatReferenceText(id, type, core(path), 0));
}

void _readThreadedFeatureAttributes(KeyReader& in) {
    auto& feature = stateOf<VorThreadedFeatureImpl>(in.feature);
    in.readFaces(feature.faces, {}, nullptr);
    for (const PMIPropHash::Entry& entry : in.entity.propTableIterator()) {
        const JtString &key = entry.key->text(), &text = entry.value->text();
        // countOf(listed) is 7, the position just after the bracket, where the index starts.
        if (constexpr std::string_view listed = "Thread["; beginsWith(key, listed)) {
            if (!readListedThreadAttribute(in, feature.threads, {key, countOf(listed)}, text))
                in.reportUnrecognisedAttribute(VorThreadedFeature::className, "Ignoring", key);
        } else if (key != startKey) {
            // The result is dropped, so a key that fits no row isn't reported here, while an
            // unknown name within a thread is.
            in.take(feature.values, fieldsOf<VorThreadedFeature>, key, text, "on", nullptr);
        } else if (!readStart(static_cast<VorThreadedFeature&>(in.feature), text)) {
            in.fault(importMessage,
                     "Unrecognised value for attribute 'start' on VorThreadedFeature. Skipping attribute...",
                     &in.feature, "Value: " + text);
        }
    }
}

} // namespace quill::features
