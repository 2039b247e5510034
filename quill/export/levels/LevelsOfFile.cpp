#include <quill/export/levels/LevelsOfFile.h>

#include <quill/attributes/_VorAttrib.h>
#include <quill/attributes/materials/AttributeBucket.h>
#include <quill/export/precise/KeptMeshes.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/import/LateLoading.h>
#include <quill/import/content/ShownGeometry.h>
#include <quill/shapes/_VorShape.h>
#include <quill/tarn/graph/Rebuild.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/graph/attributes/Attributes.h>
#include <quill/tarn/graph/attributes/TexImage.h>
#include <quill/tarn/storage/segments/PackedSegment.h>

#include <algorithm>
#include <ranges>

namespace quill {

/// They stay packed in memory, since the export may replace their file.
struct CoarserLevels {
    Jt::SharedPtr<JtNode> node; ///< of all; those with the meshes of the finest one have nothing there
    std::vector<bool> areAsFinest;
    struct Digests {
        std::uint64_t meshes = 0;
        std::vector<std::uint64_t> looks; ///< of each shape
    } finest;                             ///< as the file has it
};

namespace {

using Shapes = KeptMeshes::Shapes;

Shapes shapesOf(const _VorPart::Levels& levels, std::size_t level) {
    Shapes shapes;
    if (level < levels.size())
        for (const VorEntityPtr<VorEntity>& shape : levels[level])
            shapes.emplace_back(static_cast<VorShape*>(shape.get()));
    return shapes;
}

std::uint64_t hashOf(const auto* numbers, std::size_t count) {
    return std::hash<std::string_view>()({reinterpret_cast<const char*>(numbers), count * sizeof(*numbers)});
}

/// Of images as they lie in the file: unpacked, they would be packed anew.
std::uint64_t hashOf(const Jt::TexImage& texture) {
    const auto* const packed = dynamic_cast<const Jt::PackedSegment*>(texture.images().packed().get());
    if (!packed) return 0; // the host's own
    try {
        const auto bytes = packed->bytes();
        return hashOf(bytes.data(), bytes.size());
    } catch (const Jt::StdException&) { // the file tells when it is written
        return packed->length();
    }
}

/// Also tells where a shape stands: each level may have a place and a texture of its own.
std::uint64_t digestOfLook(const VorAttrib& attrib) {
    const JtAttribute* const core = _VorAttrib::partOf(&attrib)->getJtAttribute();
    if (const auto* const place = Jt::as<const JtXform>(core)) return hashOf(place->matrix().data(), 16);
    const auto* const texture = Jt::as<const Jt::TexImage>(core);
    if (!texture) return digestOf(attrib);
    std::uint64_t digest = hashOf(texture->transform().data(), 16);
    mix(digest, std::int64_t(hashOf(*texture)));
    return digest;
}

std::vector<std::uint64_t> looksOfEach(const Shapes& shapes) {
    std::vector<std::uint64_t> looks;
    for (const VorEntityPtr<VorShape>& shape : shapes) {
        looks.push_back(1);
        for (const VorAttrib* attrib : looksOf(*shape))
            mix(looks.back(), std::int64_t(digestOfLook(*attrib)));
    }
    return looks;
}

CoarserLevels::Digests digestsOf(const Shapes& shapes) {
    return {digestOfMeshes(shapes), looksOfEach(shapes)};
}

std::shared_ptr<const CoarserLevels> findCoarserLevels(const _VorPart& part) {
    auto found = std::make_shared<CoarserLevels>();
    if (!(part.loadState().leftOut().kinds & LoadState::LEVELS)) return found;
    LevelsInFile inFile = findLevelsInFile(part);
    const bool isOfGeometry = hasVisibleGeometry(part); // which tells itself whether it is as it was
    if (!inFile.node || !inFile.withShapes || (!isOfGeometry && inFile.known != std::vector{0})) return found;
    const auto all = Jt::make<JtRangeLOD>();
    for (const Jt::SharedPtr<JtNode>& level : inFile.node->children()) {
        found->areAsFinest.push_back(areOneMesh(*inFile.node->firstChild(), *level));
        all->appendChild(found->areAsFinest.back() ? Jt::make<JtGroup>() : Jt::copyOfNodes(level));
    }
    if (!std::ranges::count(found->areAsFinest, false)) return found;
    if (!isOfGeometry) {
        const auto finest = Jt::make<JtRangeLOD>();
        finest->appendChild(Jt::copyOfNodes(inFile.node->firstChild()));
        const VorEntityPtr<_VorPart> read = readLevels(finest, inFile.textures(part));
        if (!read) return found;
        found->finest = digestsOf(shapesOf(read->polyShapes(), 0));
    }
    found->node = all;
    return found;
}

/// Null when there are none.
const CoarserLevels* coarserLevels(_VorPart& part) {
    std::shared_ptr<const CoarserLevels>& known = part.levelsInFile().coarser;
    if (!known) known = findCoarserLevels(part);
    return known->node ? known.get() : nullptr;
}

void giveLooks(VorShape& shape, const VorShape& from) {
    for (VorAttrib* attrib : looksOf(shape)) shape.deleteAttrib(attrib);
    for (VorAttrib* attrib : looksOf(from)) shape.addAttrib(attrib);
}

} // namespace

bool addLevelsOfFile(_VorPart& part) {
    const _VorPart::Levels& levels = part.polyShapes();
    const auto isEmpty = [](const _VorPart::Level& level) { return level.empty(); };
    if (levels.empty() || !std::ranges::all_of(levels | std::views::drop(1), isEmpty)) return false;
    const CoarserLevels* const known = coarserLevels(part);
    if (!known) return false;

    const Shapes finest = shapesOf(levels, 0);
    const CoarserLevels::Digests now = digestsOf(finest);
    if (now.meshes != known->finest.meshes) return false;
    TextureCache textures;
    const VorEntityPtr<_VorPart> read = readLevels(known->node, textures);
    if (!read) return false;
    std::vector<Shapes> added;
    for (std::size_t level = 1; level < known->areAsFinest.size(); ++level) {
        if (known->areAsFinest[level]) {
            added.push_back(finest);
            continue;
        }
        const Shapes& shapes = added.emplace_back(shapesOf(read->polyShapes(), level));
        // Shape by shape they look alike, as a rule. So they get the new looks too, and share the textures.
        if (looksOfEach(shapes) == known->finest.looks)
            for (std::size_t i = 0; i < shapes.size(); ++i) giveLooks(*shapes[i], *finest[i]);
        else if (now.looks != known->finest.looks)
            return false;
    }
    for (std::size_t i = 0; i < added.size(); ++i)
        for (const VorEntityPtr<VorShape>& shape : added[i]) part.addTempShape(shape, int(i) + 1);
    return true;
}

std::vector<std::vector<VorEntityPtr<VorShape>>> coarserMeshesOfFile(_VorPart& part, Shown ofWhat) {
    const CoarserLevels* const known = coarserLevels(part);
    TextureCache textures;
    const VorEntityPtr<_VorPart> read = known ? readLevels(known->node, textures) : nullptr;
    std::vector<Shapes> meshes;
    for (std::size_t level = 0; read && level < known->areAsFinest.size(); ++level) {
        meshes.push_back(shapesOf(read->polyShapes(), level));
        std::erase_if(meshes.back(), [&](const VorShape* shape) {
            return shownInFile(*_VorShape::cast(shape)->getJtShape(), part) != ofWhat;
        });
    }
    return meshes;
}

} // namespace quill
