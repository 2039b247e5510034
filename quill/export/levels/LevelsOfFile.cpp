#include <quill/export/levels/LevelsOfFile.h>

#include <quill/attributes/_VorAttrib.h>
#include <quill/attributes/materials/AttributeBucket.h>
#include <quill/cae/model/_VorCaeManager.h>
#include <quill/core/Digest.h>
#include <quill/export/_VorCADExporter.h>
#include <quill/import/ImportRun.h>
#include <quill/import/LateLoading.h>
#include <quill/import/content/ShownGeometry.h>
#include <quill/shapes/sets/_VorLineStripSet.h>
#include <quill/shapes/sets/_VorPrim.h>
#include <quill/tarn/graph/JtAggPrimSet.h>
#include <quill/tarn/graph/Rebuild.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/graph/attributes/Attributes.h>
#include <quill/tarn/graph/attributes/TexImage.h>
#include <quill/tarn/mesh/JtTopoMesh.h>
#include <quill/tarn/storage/segments/PackedSegment.h>
#include <quill/xt/session/XTSession.h>

#include <algorithm>
#include <map>

namespace quill {

/// What a shape looks like, as numbers that tell it from others. Only the order of its places counts.
struct Look {
    struct Paint {
        std::uint64_t colour = 0, picture = 0;
        auto operator<=>(const Paint&) const = default;
    };
    std::uint64_t place = 0, lines = 0;
    Paint paint;
    bool operator==(const Look&) const = default;
};
using Looks = std::vector<Look>;

/// They stay packed in memory, since the export may replace their file.
struct PackedLevels {
    Jt::SharedPtr<JtNode> node; ///< null when nothing is lacking
    bool isFinestKnown = false; ///< to the model, as far as the import has read any of it
    /// On the shapes that were read: a node at a corner of the geometry lies on its meshes, too.
    bool areResultsKnown = false;
    // Of the finest one, as the file has it
    bool isOnlyFinestRead = false;
    std::map<Shown, Looks> looks; ///< of each shape
    std::uint64_t solids = 0;     ///< a digest
};

namespace {

std::uint64_t hashOf(const auto* numbers, std::size_t count) {
    return std::hash<std::string_view>()({reinterpret_cast<const char*>(numbers), count * sizeof(*numbers)});
}

/// Of images as they lie in the file: unpacked, they would be packed anew.
std::uint64_t hashOfPicture(const VorAttrib& attrib, const Jt::TexImage& texture) {
    if (!texture.images().have()) return 0; // it lies outside of the file
    const auto* const packed = dynamic_cast<const Jt::PackedSegment*>(texture.images().packed().get());
    if (!packed) return digestOf(attrib); // the host's own
    try {
        const auto bytes = packed->bytes();
        return hashOf(bytes.data(), bytes.size());
    } catch (const Jt::StdException&) { // the file tells when it is written
        return packed->length();
    }
}

using PictureHashes = std::map<Jt::TexImage*, std::uint64_t>; // many shapes may share a texture

Looks looksOfEach(const Shapes& shapes, PictureHashes& pictures) {
    Looks looks;
    for (const VorEntityPtr<VorShape>& shape : shapes) {
        Look& look = looks.emplace_back();
        if (const auto* const lines = dynamic_cast<const _VorLineStripSet*>(shape.get()))
            if (const JtLineStyle* const style = lines->getJtLineStyle()) {
                mix(look.lines, style->lineType());
                mix(look.lines, std::bit_cast<std::int32_t>(style->lineWidth()));
            }
        for (const VorAttrib* attrib : looksOf(*shape)) {
            JtAttribute* const core = _VorAttrib::partOf(attrib)->getJtAttribute();
            if (const auto* const place = Jt::as<const JtXform>(core)) {
                mix(look.place, std::int64_t(hashOf(place->matrix().data(), 16)));
            } else if (auto* const texture = Jt::as<Jt::TexImage>(core)) {
                const auto [picture, isNew] = pictures.try_emplace(texture);
                if (isNew) picture->second = hashOfPicture(*attrib, *texture);
                std::uint64_t digest = picture->second;
                mixFields(digest, *texture);
                look.paint.picture += digest;
            } else {
                look.paint.colour += digestOf(*attrib);
            }
        }
    }
    return looks;
}

std::uint64_t digestOfFinestSolids(_VorPart& part) {
    std::uint64_t digest = 0;
    if (!part.primShapes().empty())
        for (const VorEntityPtr<VorEntity>& entity : part.primShapes().front()) {
            const _VorPrim& set = *_VorPrim::cast(entity);
            const auto& solids = set._getJtPrimSet()->primitives();
            mix(digest, std::int64_t(hashOf(solids.data(), solids.size())));
            if (VorMaterial* material = nullptr; set.getMaterial(material))
                mix(digest, std::int64_t(digestOf(*material)));
        }
    return digest;
}

/// Paints a coarser level as the finest one is now: shape by shape if they looked the same in the file, else
/// each like those that it looked like. One whose colour and picture the finest level never had stays as it
/// is. False, and nothing is done, when nobody can tell how: the level lacks a picture of that or has a look
/// more often, shapes of one look have got several, or one was moved.
bool repaint(const Shapes& level, Looks looks, const Shapes& finest, Looks before, Looks now) {
    const bool isMoved = !std::ranges::equal(now, before, {}, &Look::place, &Look::place),
               hasOtherLines = !std::ranges::equal(now, before, {}, &Look::lines, &Look::lines);
    for (Looks* const all : {&looks, &before, &now})
        for (Look& look : *all) {
            if (hasOtherLines) look.paint.colour += look.lines;
            look.lines = 0; // else each level keeps its own
        }
    Shapes models = finest;
    if (looks != before) {
        if (isMoved) return false;
        std::map<Look::Paint, std::map<Look::Paint, VorEntityPtr<VorShape>>> painted; // before, and now
        std::map<Look::Paint, int> numLeft;
        std::set<std::uint64_t> lacking;
        for (std::size_t i = 0; i < finest.size(); ++i) {
            painted[before[i].paint][now[i].paint] = finest[i];
            ++numLeft[before[i].paint];
            if (before[i].paint.picture) lacking.insert(before[i].paint.picture);
        }
        for (const Look& look : looks) lacking.erase(look.paint.picture);
        if (!lacking.empty()) return false;
        models.clear();
        for (std::size_t i = 0; i < level.size(); ++i) {
            const Look::Paint& paint = looks[i].paint;
            const auto& found = painted[paint];
            const bool isBillboard =
                found.empty() && paint.picture && std::ranges::none_of(before, [&](const Look& look) {
                    return look.paint.colour == paint.colour || look.paint.picture == paint.picture;
                });
            if (!isBillboard && (found.size() != 1 || --numLeft[paint] < 0)) return false;
            models.push_back(isBillboard ? level[i] : found.begin()->second);
        }
    }
    const auto isTaken = [&](const VorAttrib* attrib) {
        return isMoved || !attrib->isOfType(VorEntity::VorTRANSFORM);
    };
    for (std::size_t i = 0; i < level.size(); ++i) { // they share the textures, too
        if (models[i] == level[i]) continue;
        for (VorAttrib* attrib : looksOf(*level[i]))
            if (isTaken(attrib)) level[i]->deleteAttrib(attrib);
        for (VorAttrib* attrib : looksOf(*models[i]))
            if (isTaken(attrib)) level[i]->addAttrib(attrib);
        if (auto* const lines = dynamic_cast<_VorLineStripSet*>(level[i].get()); lines && hasOtherLines)
            lines->setJtLineStyle(static_cast<const _VorLineStripSet&>(*models[i]).getJtLineStyle());
    }
    return true;
}

/// All levels of detail that the file of a part has, where the import left some of them out. Null when they
/// can't be had any more. `known` are those that the import read, with their shapes or without.
struct LevelsInFile {
    Jt::SharedPtr<OpenFile> file; // null for a buffer
    Jt::SharedPtr<JtNode> node;
    std::vector<int> known;
    bool withShapes = false, isOnlyFinestRead = false;
};

LevelsInFile findLevels(const _VorPart& part) {
    LevelsInFile found;
    const LoadState& state = part.loadState();
    const auto* const source = dynamic_cast<const ImportedFile*>(state.leftOut().file.get());
    if (!source) return found;
    found.isOnlyFinestRead =
        state.leftOut().hasFinest && source->options.shapes != VorCADImporter::VorALL_LODS;
    found.node = part.levelsInFile().ofBuffer;
    if (!found.node && state.levels >= 0) found.file = openSourceOf(state.leftOut());
    if (found.file) found.node = Jt::SharedPtr<JtNode>(found.file->content().at(state.levels));
    if (!found.node) return found;
    found.withShapes = source->options.brep != VorCADImporter::VorBREP_ONLY;
    for (int level = 0; level < found.node->numChildren(); ++level)
        if (chooseLevel(source->options, level, found.node->numChildren()).read) found.known.push_back(level);
    return found;
}

/// On a part of their own; null when they can't be had.
VorEntityPtr<_VorPart> readLevels(const Jt::SharedPtr<JtNode>& levels) {
    const VorEntityPtr<_VorPart> found = new _VorPart;
    ImportOptions options = ImportOptions::everything();
    options.keepsResults = true;
    TextureCache textures;
    try {
        ImportRun(options, textures).loadLevels(levels, *found);
    } catch (const Jt::StdException&) {
        return nullptr;
    }
    return found;
}

/// Which shapes and solids of the file an export takes from there, since the model hasn't got them, nor can
/// it make them. Those of the host's own only go with the finest ones.
class Lacking {
  public:
    Lacking(const _VorPart& part, const LevelsInFile& inFile)
        : _part(part), _inFile(inFile), _finest(*inFile.node->firstChild()),
          _hasResults(holdsCaeResults(_finest)), _isFinestKnown(std::ranges::count(inFile.known, 0)) {}

    bool operator()(const JtNode& node, int level) const {
        const bool wasVisited = std::ranges::count(_inFile.known, level);
        if (!node.isA(JtVertexShape::classTypeID()))
            return _isFinestKnown && !wasVisited && node.isA(JtAggPrimSet::classTypeID());
        const Shown shown = shownInFile(node, _part);
        const _VorPart::LevelsInFile& file = _part.levelsInFile();
        if (shown == Shown::own ? !_isFinestKnown || (wasVisited && _inFile.withShapes)
                                : file.numRead(shown, level) > 0)
            return false;
        if (level > 0 && (shown != Shown::own || _inFile.withShapes)) {
            const auto [known, isNew] = _differs.try_emplace({shown, level});
            if (isNew) known->second = !lookAlike(_finest, *_inFile.node->child(level), _part, shown);
            return known->second;
        }
        return shown == Shown::own || _hasResults || file.hasRead(shown) ||
               (shown == Shown::bodies && !isXTInitialised());
    }

  private:
    const _VorPart& _part;
    const LevelsInFile& _inFile;
    const JtNode& _finest;
    const bool _hasResults, _isFinestKnown;
    mutable std::map<std::pair<Shown, int>, bool> _differs; // from the finest level
};

Shapes shapesOf(_VorPart& read, int level, const _VorPart& part, Shown shown) {
    Shapes shapes;
    if (level < std::ssize(read.polyShapes()))
        for (const VorEntityPtr<VorEntity>& entity : read.polyShapes()[std::size_t(level)])
            if (auto* const shape = static_cast<VorShape*>(entity.get());
                shownInFile(*_VorShape::cast(shape)->getJtShape(), part) == shown)
                shapes.emplace_back(shape);
    return shapes;
}

std::shared_ptr<const PackedLevels> pack(_VorPart& part) {
    auto packed = std::make_shared<PackedLevels>();
    const LevelsInFile inFile = findLevels(part);
    packed->isOnlyFinestRead = inFile.isOnlyFinestRead;
    if (!inFile.node || inFile.node->numChildren() == 0) return packed;
    const Lacking isLacking(part, inFile);
    const auto all = Jt::make<JtRangeLOD>();
    bool isAny = false;
    for (int i = 0; i < inFile.node->numChildren(); ++i) {
        const Jt::SharedPtr<JtNode> level(inFile.node->child(i));
        const bool isGroup = level->isA(JtGroup::classTypeID());
        const Jt::SharedPtr<JtNode> copy = isGroup ? Jt::copyOfNodes(level) : Jt::make<JtGroup>();
        if (!isGroup) copy->appendChild(Jt::copyOfNodes(level));
        for (int c = copy->numChildren(); c-- > 0;)
            if (!isLacking(isGroup ? *level->child(c) : *level, i)) copy->removeChild(c);
        isAny |= copy->numChildren() > 0;
        all->appendChild(copy);
    }
    packed->isFinestKnown = std::ranges::count(inFile.known, 0);
    packed->areResultsKnown = packed->isFinestKnown && !isAny;
    if (!isAny) return packed;
    packed->node = all;
    const auto finest = Jt::make<JtRangeLOD>();
    finest->appendChild(Jt::copyOfNodes(Jt::SharedPtr<JtNode>(inFile.node->firstChild())));
    const VorEntityPtr<_VorPart> read = readLevels(finest);
    if (!read) return packed;
    CaeNumbers known, others;
    for (const Shown shown : {Shown::own, Shown::faces, Shown::bodies, Shown::wires}) {
        const Shapes shapes = shapesOf(*read, 0, part, shown);
        const bool isKnown = part.levelsInFile().numRead(shown, 0);
        if (PictureHashes pictures; isKnown) packed->looks[shown] = looksOfEach(shapes, pictures);
        if (holdsCaeResults(*inFile.node->firstChild())) // or the meshes can stay packed
            (isKnown ? known : others).merge(caeNumbersOn(shapes));
    }
    packed->areResultsKnown = std::ranges::includes(known, others);
    packed->solids = digestOfFinestSolids(*read);
    return packed;
}

} // namespace

LevelsOfFile::LevelsOfFile(_VorPart& part) : _part(part) {
    constexpr unsigned kinds = LoadState::LEVELS | LoadState::SHAPES | LoadState::SOLIDS | LoadState::RESULTS;
    std::shared_ptr<const PackedLevels>& packed = part.levelsInFile().packed;
    if (!packed && (part.loadState().leftOut().kinds & kinds)) packed = pack(part);
    if (packed && packed->node) _read = readLevels(packed->node);
}

int LevelsOfFile::count() const { return _read ? _part.levelsInFile().packed->node->numChildren() : 0; }

bool LevelsOfFile::followFinest(Shown shown) const {
    const auto [known, isNew] = _follow.try_emplace(shown, true);
    const std::size_t numRead = _part.levelsInFile().numRead(shown, 0);
    if (!isNew || !numRead) return known->second;
    Shapes finest;
    if (!_part.polyShapes().empty())
        for (const VorEntityPtr<VorEntity>& entity : _part.polyShapes().front())
            if (const _VorShape* const shape = _VorShape::cast(static_cast<VorShape*>(entity.get()));
                shape && shape->shown(_part) == shown && shape->levelInFile(_part) == 0 && !shape->isEdited())
                finest.emplace_back(static_cast<VorShape*>(entity.get()));
    if (finest.size() != numRead) return known->second = false;
    const auto before = _part.levelsInFile().packed->looks.find(shown);
    PictureHashes pictures;
    const Looks now = looksOfEach(finest, pictures);
    const bool isChanged = before != _part.levelsInFile().packed->looks.end() && now != before->second;
    std::map<std::uint64_t, const Jt::TexImage*> images;
    for (const auto& [texture, hash] : pictures)
        if (texture->images().packed()) images[hash] = texture;
    for (int level = 1; level < count() && (isChanged || !images.empty()); ++level) {
        const Shapes shapes = shapesOf(*_read, level, _part, shown);
        if (shapes.empty()) continue;
        PictureHashes ofLevel;
        const Looks looks = looksOfEach(shapes, ofLevel);
        // They were read apart, and would go into the file apart.
        for (const auto& [texture, hash] : ofLevel)
            if (const auto same = images.find(hash); same != images.end() && texture->images().packed())
                texture->shareImages(*same->second);
        if (isChanged) known->second &= repaint(shapes, looks, finest, before->second, now);
    }
    return known->second;
}

Shapes LevelsOfFile::shapes(Shown shown, int level) const {
    if (!_read) return {};
    followFinest(shown);
    return shapesOf(*_read, level, _part, shown);
}

bool LevelsOfFile::isJoined() const {
    const auto& packed = _part.levelsInFile().packed;
    return packed && packed->isOnlyFinestRead && !_part.polyShapes().empty() &&
           std::ranges::any_of(_part.polyShapes().front(), [&](VorEntity* shape) {
               return _VorShape::cast(static_cast<VorShape*>(shape))->levelInFile(_part) < 0;
           });
}

bool LevelsOfFile::suitFinest() const {
    return _read && _part.levelsInFile().packed->isFinestKnown && followFinest(Shown::own);
}

bool LevelsOfFile::suitFinestSolids() const {
    const auto& packed = _part.levelsInFile().packed;
    return packed && packed->isFinestKnown && packed->solids == digestOfFinestSolids(_part);
}

const _VorPart::Levels& LevelsOfFile::solids() const {
    static const _VorPart::Levels none;
    return _read ? _read->primShapes() : none;
}

bool LevelsOfFile::areResultsKnown() const {
    const auto& packed = _part.levelsInFile().packed;
    return packed && packed->areResultsKnown;
}

const _VorPart::PendingProperties& LevelsOfFile::results() const {
    static const _VorPart::PendingProperties none;
    return _read ? _read->pendingProperties() : none;
}

namespace {

/// Whether the host's own shapes in coarser levels are as the import left them. They are made of the finest
/// one when that has changed, or when the host wants them simplified.
bool usesOwnOf(const LevelsOfFile& file, const _VorPart& part, const _VorCADExporter& exporter) {
    return file.suitFinest() && !(part.levelsInFile().numRead(Shown::own, 0) && exporter.simplifies());
}

/// The number of the last level of the part with something of the host's own; -1 for none
int lastOfOwn(_VorPart& part) {
    int last = int(part.polyShapes().size()) - 1;
    while (last >= 0 && std::ranges::none_of(part.polyShapes()[std::size_t(last)],
                                             [&](VorEntity* shape) { return !part.isReplaced(*shape); }))
        --last;
    return last;
}

/// How many of the file's levels the next one gets
int numLevelsOf(const LevelsOfFile& file, const _VorCADExporter& exporter) {
    return exporter.lods().areAsked ? std::min(exporter.lods().count, file.count()) : file.count();
}

} // namespace

int numLevelsOfOwn(_VorPart& part, const _VorCADExporter& exporter, const LevelsOfFile& file) {
    int count = int(part.polyShapes().size());
    while (count > 0 &&
           std::ranges::none_of(part.polyShapes()[std::size_t(count) - 1], [&](VorEntity* shape) {
               return _VorShape::cast(static_cast<VorShape*>(shape))->shown(part) == Shown::own;
           }))
        --count;
    if (usesOwnOf(file, part, exporter))
        for (int level = numLevelsOf(file, exporter); level > count; --level)
            if (!file.shapes(Shown::own, level - 1).empty()) return level;
    return count;
}

bool addOwnLevels(_VorPart& part, const _VorCADExporter& exporter, const LevelsOfFile& file) {
    const bool usesFile = usesOwnOf(file, part, exporter);
    const int last = lastOfOwn(part);
    const bool isJoined = last > 0 && file.isJoined();
    const int count = std::max(
        {int(part.tempShapes().size()), usesFile ? numLevelsOf(file, exporter) : 0, isJoined ? last + 1 : 0});
    const auto isInFile = [&](VorEntity* entity) {
        const _VorShape& shape = *_VorShape::cast(static_cast<VorShape*>(entity));
        return shape.shown(part) == Shown::own && shape.levelInFile(part) >= 0;
    };
    _VorPart::Levels own;
    own.resize(std::size_t(count));
    for (int level = 0; level < count; ++level) {
        const Shapes ofFile =
            usesFile ? file.shapes(Shown::own, std::min(level, file.count() - 1)) : Shapes();
        for (const VorEntityPtr<VorShape>& shape : ofFile) {
            mark(*_VorShape::cast(shape)->getJtShape(),
                 part.hasPreciseGeometry() ? std::optional(Shown::own) : std::nullopt);
            own[std::size_t(level)].push_back(shape.get());
        }
        const auto add = [&](int from, auto isWanted) {
            for (VorEntity* shape : part.polyShapes()[std::size_t(from)])
                if (!part.isReplaced(*shape) && isWanted(shape)) own[std::size_t(level)].push_back(shape);
        };
        if (isJoined && level > 0 && ofFile.empty() &&
            std::ranges::none_of(part.polyShapes()[std::size_t(std::min(level, last))], isInFile))
            add(0, isInFile);
        if (last >= 0 && level > last)
            add(last, [&](VorEntity* shape) { return ofFile.empty() || !isInFile(shape); });
    }
    part.putFirst(std::move(own));
    return usesFile;
}

std::vector<VorAttrib*> looksOf(const VorShape& shape) {
    std::vector<VorAttrib*> looks;
    for (int i = 0; i < shape.numAttribs(VorEntity::VorNONE); ++i)
        shape.getAttrib(i, looks.emplace_back(), VorEntity::VorNONE);
    return looks;
}

CaeNumbers caeNumbersOn(const Shapes& shapes) {
    CaeNumbers found;
    for (const VorShape* shape : shapes) {
        const Jt::SharedPtr<JtTopoMesh> mesh = _VorShape::cast(shape)->topoMesh();
        if (!mesh) continue;
        for (const Jt::SharedPtr<Jt::AuxVertexField>& field : mesh->vtxRecPool()->auxFields())
            if (const std::int32_t* const numbers = field->ints(0))
                for (unsigned record = 0; record < field->numRecords(); ++record)
                    if (numbers[record] != noCaeNumber) found.emplace(field->guid(), numbers[record]);
    }
    return found;
}

} // namespace quill
