// The export as a host gets it: public interface, default options, files on the disk, building the model
// included. The yardstick for meshes is meshoptimizer's ordering and codecs, then libdeflate, on one thread.

#include "SideBySide.h"

#include <quill/quill.h>
#include <quill/tarn/base/threads/Parallel.h>

#include <benchmark/benchmark.h>
#include <libdeflate.h>
#include <meshoptimizer.h>

#include <array>
#include <cmath>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <random>
#include <unistd.h>

namespace {

namespace fs = std::filesystem;
using F = VorEntityFactory;

// Times an export through the host interface against a reference workload, for three kinds of
// model: one scanned mesh, a structure of small parts, and one part with a great many properties.
// scanOf makes the mesh, partOf wraps it into a new part, and Host writes the model below a
// directory of its own. Each benchmark hands two callables to SideBySide and derives its counters
// from first(), the export, and second(), the reference. A Host has to exist before the first part
// is made, since its constructor starts the library and its destructor ends it.
struct Scan {
    std::vector<float> points, normals;
    std::vector<unsigned> indices;
};

/// As a scanner leaves it: vertices in the order of the surface but off any grid, diagonals that go either
/// way, and triangles in no order.
Scan scanOf(int triangles) {
    // A grid of side by side vertices has 2 * (side - 1)^2 triangles, so the result is the number
    // asked for or a little less: 70'000 gives sqrt(35'000) = 187.08, side 188 and 69'938
    // triangles; 20 gives side 4 and 18 triangles.
    const unsigned side = unsigned(std::sqrt(triangles / 2.0)) + 1;
    // The fixed seed repeats the mesh from run to run, so that sizes stay comparable.
    std::mt19937 random(7);
    std::uniform_real_distribution<float> noise(-0.3f, 0.3f);
    Scan scan;
    for (unsigned row = 0; row < side; ++row)
        for (unsigned column = 0; column < side; ++column) {
            // The noise moves a vertex by at most 0.3 of a cell, so neighbours keep their order. u
            // stays below 5 radians, short of a full turn, and the patch doesn't close on itself.
            const float u = (float(column) + noise(random)) * 5 / float(side);
            // v begins near 0.3 and stays below 2.8, which keeps the patch off both poles, where
            // sin(v) is 0 and a whole row would fall onto one point.
            const float v = (float(row) + noise(random)) * 2.5f / float(side) + 0.3f;
            const float radius = 100 + 8 * std::sin(5 * u) * std::cos(7 * v) + 0.02f * noise(random);
            for (float along : {std::cos(u) * std::sin(v), std::sin(u) * std::sin(v), std::cos(v)}) {
                // The unit direction from the centre serves as the normal and, scaled by the
                // radius, as the point. Both arrays grow by three floats a vertex, so one index
                // serves both.
                scan.normals.push_back(along);
                scan.points.push_back(radius * along);
            }
        }
    std::vector<std::array<unsigned, 3>> all;
    for (unsigned row = 0; row + 1 < side; ++row)
        for (unsigned column = 0; column + 1 < side; ++column) {
            const unsigned a = row * side + column, b = a + 1, c = a + side, d = c + 1;
            const bool rising = random() % 2;
            // A rising cell is cut from a to d, into a c d and a d b; the other kind from b to c,
            // into a c b and c d b. All four run the same way round, so the choice doesn't flip a
            // face.
            all.push_back({a, c, rising ? d : b});
            all.push_back({rising ? a : c, d, b});
        }
    // Whole triangles are shuffled, so their corners keep their order and only the nearness of
    // neighbours is lost.
    std::ranges::shuffle(all, random);
    for (const auto& triangle : all)
        scan.indices.insert(scan.indices.end(), triangle.begin(), triangle.end());
    return scan;
}

// Returns just the compressed size of the first length bytes. The vector may be longer, since the
// encoders get buffers of the worst-case size and fill only a part.
std::size_t deflated(const std::vector<unsigned char>& bytes, std::size_t length) {
    libdeflate_compressor* compressor = libdeflate_alloc_compressor(6);
    // With room for the bound the compression can't run out of space, which it would report as 0.
    std::vector<unsigned char> out(libdeflate_deflate_compress_bound(compressor, length));
    length = libdeflate_deflate_compress(compressor, bytes.data(), length, out.data(), out.size());
    libdeflate_free_compressor(compressor);
    return length;
}

struct Sizes {
    std::size_t connectivity, vertices;
};

// Encodes indices and vertices apart and deflates each. The order of the passes matters: the cache
// pass sorts the triangles, then the fetch pass numbers the vertices by their first use in that
// order, which leaves small steps for both codecs.
Sizes yardstick(const Scan& scan) {
    const std::size_t count = scan.points.size() / 3, corners = scan.indices.size();
    std::vector<std::array<float, 6>> records(count);
    for (std::size_t i = 0; i < count; ++i) {
        std::copy_n(&scan.points[3 * i], 3, records[i].begin());
        std::copy_n(&scan.normals[3 * i], 3, records[i].begin() + 3);
    }
    std::vector<unsigned> indices(corners);
    meshopt_optimizeVertexCache(indices.data(), scan.indices.data(), corners, count);
    // Works in place: the records move within their own array and the indices are rewritten to
    // match. count still holds afterwards, because each vertex of the grid belongs to some
    // triangle.
    meshopt_optimizeVertexFetch(records.data(), indices.data(), corners, records.data(), count,
                                sizeof records[0]);
    std::vector<unsigned char> a(meshopt_encodeIndexBufferBound(corners, count));
    std::vector<unsigned char> b(meshopt_encodeVertexBufferBound(count, sizeof records[0]));
    return {deflated(a, meshopt_encodeIndexBuffer(a.data(), a.size(), indices.data(), corners)),
            deflated(
                b, meshopt_encodeVertexBuffer(b.data(), b.size(), records.data(), count, sizeof records[0]))};
}

// Builds a new part at each call, from the bottom up: the set needs the pool, and the part needs
// the set. Called inside a timed callable, it gives each round a model that has not been exported
// before.
VorEntityPtr<VorPart> partOf(Scan& scan, const std::string& name, int properties) {
    VorEntityPtr<VorPart> part = F::createPart(name.c_str(), 0);
    const VorEntityPtr<VorVertexPool> pool =
        F::createVertexPool(VorVertexPool::VorVERTEX, VorVertexPool::VorNONE, nullptr);
    const int count = int(scan.points.size() / 3);
    int first = 0, last = 0;
    pool->addVertices(scan.points.data(), count, scan.normals.data(), count, nullptr, 0, nullptr, nullptr,
                      first, last);
    // Where each strip starts, and the end of the last one: 6 indices give 0, 3, 6 for 2 strips of
    // one triangle each, hence the size less 1 below.
    std::vector<unsigned> starts;
    for (unsigned at = 0; at <= scan.indices.size(); at += 3) starts.push_back(at);
    VorTriStripSet* set = F::createTriStripSet(pool);
    set->addPrims(unsigned(starts.size() - 1), starts.data(), scan.indices.data(),
                  unsigned(scan.indices.size()), 0);
    part->addPolyShape(set, 0);
    for (int i = 0; i < properties; ++i)
        part->addProp(F::createProperty(("Key " + std::to_string(i)).c_str(),
                                        (name + " " + std::to_string(i)).c_str()));
    return part;
}

/// The library and a directory, for one benchmark.
class Host {
  public:
    Host() { F::init(); }
    // Locals die in reverse order, so the parts and assemblies declared after a Host are released
    // before this runs.
    ~Host() {
        F::fini();
        fs::remove_all(directory);
    }

    /// The bytes of the root's file.
    std::uintmax_t write(VorHierarchy* root,
                         VorCADExporter::Options option = VorCADExporter::VorNULL_OPTION) {
        const VorEntityPtr<VorCADExporter> exporter = F::createCADExporter();
        exporter->setExportOption(option);
        exporter->setExportPath(directory.c_str());
        // Without the exception a failed export would pass for a very fast one.
        if (!exporter->exportJt(root)) throw std::runtime_error("not exported");
        // This finds the file only if the root is called "model", as the callers name theirs.
        return fs::file_size(directory / "model.jt");
    }

    // The process number keeps simultaneous runs out of each other's files.
    const fs::path directory = fs::temp_directory_path() / ("quill-bench-" + std::to_string(getpid()));
};

void scannedMesh(benchmark::State& state) {
    Host host;
    Scan scan = scanOf(int(state.range(0)));
    const SideBySide times(
        state, [&] { return host.write(partOf(scan, "model", 0)); }, [&] { return yardstick(scan); });
    const Sizes sizes = yardstick(scan);
    const auto bytes = double(sizes.connectivity + sizes.vertices);
    // "time" and "size" are relative to the yardstick: a size of 1.1 means that model.jt is a
    // tenth larger than both deflated streams together. The last counter repeats the export with
    // simplification off.
    state.counters = {
        {"export", times.first()},
        {"time", times.first() / times.second()}, // aim: 1
        {"size", double(host.write(partOf(scan, "model", 0))) / bytes},
        {"finestLevelSize",
         double(host.write(partOf(scan, "model", 0), VorCADExporter::VorPART_SIMPLIFY_OFF)) / bytes}};
}

/// The same bytes in as many files, each on the disk before it has its name; on as many threads.
void writePlainly(const std::vector<std::string>& contents, const fs::path& directory) {
    fs::create_directories(directory);
    Jt::parallel(contents.size(), contents.size(), [&](std::size_t i) {
        const fs::path name = directory / std::to_string(i);
        const std::string draft = name.string() + ".tmp";
        const int file = ::open(draft.c_str(), O_WRONLY | O_CREAT, 0666);
        const auto written = ::write(file, contents[i].data(), contents[i].size());
        // A failed open is caught here too: file is then -1, and so is the result of the write.
        if (written != ssize_t(contents[i].size()) || ::fsync(file) != 0 || ::close(file) != 0)
            throw std::runtime_error("not written");
        // The rename replaces an older file in one step, so the name leads to the old content or
        // to the whole new one.
        fs::rename(draft, name);
    });
}

void aFileEachPart(benchmark::State& state) {
    Host host;
    Scan scan = scanOf(20);
    const VorEntityPtr<VorAssembly> top = F::createAssembly("model", 0);
    for (int i = 0; i < state.range(0); ++i) top->addChild(partOf(scan, "Part " + std::to_string(i), 20));
    // This untimed export shows which files the model makes; their contents become the work of the
    // plain writer.
    host.write(top);
    std::vector<std::string> contents;
    for (const auto& entry : fs::recursive_directory_iterator(host.directory))
        if (entry.is_regular_file()) {
            std::ifstream file(entry.path());
            contents.emplace_back(std::istreambuf_iterator<char>(file), std::istreambuf_iterator<char>());
        }
    // The folder is made after the tree has been read, so the copies don't count as exported
    // files. It lies in the host's directory and goes with it.
    writePlainly(contents, host.directory / "plain");
    const SideBySide times( // all replace what is there
        state, [&] { return host.write(top); },
        [&] { return writePlainly(contents, host.directory / "plain"), 0; });
    state.counters = {{"export", times.first()},
                      {"ofPlainFiles", times.first() / times.second()}}; // aim: 1.5
}

void manyProperties(benchmark::State& state) {
    Host host;
    Scan scan = scanOf(20);
    // Ten times the properties should take about ten times as long; a step that grew with the
    // square of their number would push the ratio towards 100.
    const SideBySide times(
        state, [&] { return host.write(partOf(scan, "model", 20'000)); },
        [&] { return host.write(partOf(scan, "model", 2'000)); });
    state.counters = {{"export", times.first()}, {"ofATenth", times.first() / times.second()}}; // aim: 12
}

BENCHMARK(scannedMesh)->Arg(70'000)->Arg(1'000'000)->Iterations(5)->Unit(benchmark::kMillisecond);
BENCHMARK(aFileEachPart)->Arg(10'000)->Iterations(3)->Unit(benchmark::kMillisecond);
BENCHMARK(manyProperties)->Iterations(11)->Unit(benchmark::kMillisecond);

} // namespace

BENCHMARK_MAIN();
