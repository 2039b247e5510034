// Saving and opening files, side by side with the plain work on the same numbers: deflating flat arrays
// (level 6, blocks of 1 MB, as many threads) and writing them, and reading and inflating them into new
// memory. Each pair runs in turn, and the best time of each counts, so that other work on the machine
// disturbs both alike. Letting the opened model go again is no part of opening it, and has a time of its own.
#include <quill/tarn/base/Platform.h>
#include <quill/tarn/base/memory/LargePages.h>
#include <quill/tarn/base/threads/Parallel.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/graph/attributes/Attributes.h>
#include <quill/tarn/storage/JtPartition.h>

#include <libdeflate.h>

#include <bit>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <malloc.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace {

using Jt::make;
using Jt::SharedPtr;
using Bytes = Jt::Array<unsigned char>;

// Builds large meshes and assemblies, and compares how long the library takes to save and open
// them with what a Yardstick takes for the same numbers. `main` goes through two kinds of memory
// and two thread counts, and compareAll makes the models for each round. For each model, `compare`
// does the timing and leaves model.jt in this folder, and `peak` then starts this program again on
// that file to measure memory. So `compare` has to run before `peak`. The new process gets the
// path as an argument, because its own id would give another folder.
const std::string folder =
    std::filesystem::temp_directory_path() / ("quill-bench-" + std::to_string(getpid()));

// Ends the whole program at the first failure, so that no time of a failed step is printed. The
// number is the code of the library's error state, or 0 if none is set.
void expect(bool good, const char* what) {
    if (good) return;
    std::printf("failed: %s (%d)\n", what, JtErrorState::error() ? JtErrorState::error()->code() : 0);
    std::exit(1);
}

/// Memory that the system has to provide costs several times as much as the work on it. Left to itself, the
/// allocator keeps what one side gave back and not what the other did; so both get the one kind or the other.
bool freshMemory = true;

// Fresh: blocks from 32 MB on are mapped on their own and go back to the system when freed, and
// the heap is trimmed once 64 MB at its top are free. Used: no block is mapped and the heap is
// never trimmed, so freed memory stays for the next run. The flag tells `milliseconds` which of
// the two holds.
void useFreshMemory(bool fresh) {
    freshMemory = fresh;
    mallopt(M_MMAP_MAX, fresh ? 65536 : 0);
    mallopt(M_MMAP_THRESHOLD, 32 << 20);
    mallopt(M_TRIM_THRESHOLD, fresh ? 64 << 20 : -1);
}

// For fresh memory, what earlier work has freed goes back to the system before the clock starts,
// so that the timed work has to ask for it again. The time is that on the wall, so threads that
// work side by side count once.
template <class F> double milliseconds(F&& work) {
    if (freshMemory) {
        Jt::LargePages::shrink();
        malloc_trim(0);
    }
    std::this_thread::sleep_for(std::chrono::milliseconds(2)); // so that all begin with sleeping threads
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

// --- the yardstick

constexpr std::size_t blockBytes = 1 << 20;

// Collects the numbers of a model as plain bytes. `save` has to run before `open`, because it
// writes the file and fills the lengths by which `open` finds the blocks.
struct Yardstick {
    Bytes plain;
    std::vector<std::size_t> lengths;
    std::string path = folder + "/yardstick";

    template <class T> void add(const T* values, std::size_t count) {
        plain.append(reinterpret_cast<const unsigned char*>(values), count * sizeof(T));
    }
    // Only the last block can be shorter: of 2,621,440 bytes, blocks 0 and 1 take 1,048,576 each
    // and block 2 the remaining 524,288. The block has to exist, or the unsigned difference would
    // wrap around.
    std::size_t plainBytes(std::size_t block) const {
        return std::min(blockBytes, plain.size() - block * blockBytes);
    }

    void save() {
        // Rounded up, so that a last block that is not full counts too: 2,621,440 bytes give 3
        // blocks, and none give 0.
        std::vector<Bytes> packed((plain.size() + blockBytes - 1) / blockBytes);
        lengths.resize(packed.size());
        // Each task has a compressor of its own and writes to its own places in `packed` and
        // `lengths`, so the tasks need no lock.
        Jt::parallel(packed.size(), 64, [&](std::size_t i) {
            libdeflate_compressor* tool = libdeflate_alloc_compressor(6);
            // The bound for a full block also holds for a shorter one, so the output always fits.
            packed[i].resize(libdeflate_deflate_compress_bound(tool, blockBytes));
            lengths[i] = libdeflate_deflate_compress(tool, plain.data() + i * blockBytes, plainBytes(i),
                                                     packed[i].data(), packed[i].size());
            libdeflate_free_compressor(tool);
        });
        // The blocks go out in order with nothing between them; `open` counts on that when it adds
        // up the lengths. Waiting for the disk with fsync is part of the time.
        const int file = ::open(path.c_str(), O_WRONLY | O_CREAT | O_TRUNC, 0666);
        for (std::size_t i = 0; i < packed.size(); ++i)
            expect(::write(file, packed[i].data(), lengths[i]) == ssize_t(lengths[i]), "write");
        ::fsync(file);
        ::close(file);
    }
    Bytes open() const {
        Bytes out(plain.size());
        // Each start is the sum of the lengths before it: 300 and 200 give 0, 300 and 500. The
        // last one is the end of the file and no block begins there.
        std::vector<std::size_t> starts{0};
        for (std::size_t length : lengths) starts.push_back(starts.back() + length);
        const int file = ::open(path.c_str(), O_RDONLY);
        // pread takes its own offset, so all tasks can share one descriptor without moving a
        // common position.
        Jt::parallel(lengths.size(), 64, [&](std::size_t i) {
            libdeflate_decompressor* tool = libdeflate_alloc_decompressor();
            Bytes packed(lengths[i]);
            expect(::pread(file, packed.data(), packed.size(), off_t(starts[i])) == ssize_t(packed.size()),
                   "read");
            // All blocks before this one inflate to exactly blockBytes, so its place in the output
            // is known without waiting for them.
            libdeflate_deflate_decompress(tool, packed.data(), packed.size(), out.data() + i * blockBytes,
                                          plainBytes(i), nullptr);
            libdeflate_free_decompressor(tool);
        });
        ::close(file);
        return out;
    }
};

// --- the models

/// A wavy ring of 1,000 by 500 squares. Its strips share their vertices, or each strip or triangle has its
/// own, as hosts mostly give them.
enum Vertices { SHARED, OWN_OF_STRIPS, OWN_OF_TRIANGLES };

// Gives 1,000 x 500 x 2 triangles for each kind of vertices; only the number of vertices and the
// way they are indexed differ. `ends` starts with 0 and then holds where each primitive stops in
// `indices`, so it has one entry more than there are primitives.
SharedPtr<JtTopoMesh> millionTriangles(Vertices vertices) {
    constexpr unsigned rows = 1000, columns = 500;
    const auto mesh = make<JtTriStripTopoMesh>(0xA);
    std::vector<float> points, normals;
    // u runs along the ring and v around its tube, whose radius waves between 17 and 23. Corner
    // (0, 0) is at (120, 0, 0) with the normal (1, 0, 0). The normals are those of a ring without
    // waves.
    const auto corner = [&](unsigned r, unsigned c) {
        const double u = 2 * M_PI * r / rows, v = 2 * M_PI * c / columns;
        const double radius = 20 + 3 * std::sin(5 * u) * std::cos(3 * v), out = 100 + radius * std::cos(v);
        points.insert(points.end(),
                      {float(out * std::cos(u)), float(out * std::sin(u)), float(radius * std::sin(v))});
        normals.insert(normals.end(), {float(std::cos(v) * std::cos(u)), float(std::cos(v) * std::sin(u)),
                                       float(std::sin(v))});
    };
    std::vector<unsigned> ends{0}, indices;
    if (vertices == SHARED) {
        // Both ends are included, so the seam has its vertices twice: 1,001 x 501 = 501,501. They
        // are stored row by row, which puts corner (r, c) at r * 501 + c, as the indices below
        // expect.
        for (unsigned r = 0; r <= rows; ++r)
            for (unsigned c = 0; c <= columns; ++c) corner(r, c);
        for (unsigned r = 0; r < rows; ++r) {
            // The strip goes to and fro between two rows: the first begins with 0, 501, 1, 502 and
            // has 1,002 indices.
            for (unsigned c = 0; c <= columns; ++c)
                for (unsigned side : {0u, 1u}) indices.push_back((r + side) * (columns + 1) + c);
            ends.push_back(unsigned(indices.size()));
        }
    } else {
        for (unsigned r = 0; r < rows; ++r) {
            // Here the number of vertices so far can serve as the end of a primitive, because the
            // indices made below simply count up from 0.
            if (vertices == OWN_OF_STRIPS) {
                for (unsigned c = 0; c <= columns; ++c) corner(r, c), corner(r + 1, c);
                ends.push_back(unsigned(points.size() / 3));
            } else {
                // A square becomes two strips of three vertices each, given as pairs of row and
                // column steps. Both triangles turn the same way. This makes 3,000,000 vertices.
                for (unsigned c = 0; c < columns; ++c)
                    for (const auto& t :
                         {std::array{0u, 0u, 1u, 0u, 0u, 1u}, std::array{1u, 0u, 1u, 1u, 0u, 1u}}) {
                        for (int i = 0; i < 6; i += 2)
                            corner(r + t[std::size_t(i)], c + t[std::size_t(i) + 1]);
                        ends.push_back(unsigned(points.size() / 3));
                    }
            }
        }
        for (unsigned i = 0; i < points.size() / 3; ++i) indices.push_back(i);
    }
    unsigned first = 0;
    expect(
        mesh->vtxRecPool()->addVtxRecords(unsigned(points.size() / 3), first, points.data(), normals.data()),
        "records");
    expect(mesh->addPrimitives(0, unsigned(ends.size() - 1), ends.data(), indices.data()), "primitives");
    return mesh;
}

SharedPtr<JtPartition> partOf(const SharedPtr<JtTopoMesh>& mesh) {
    const auto partition = make<JtPartition>();
    const auto part = make<KivPartNode>();
    const auto shape = make<JtTriStripSet>();
    expect(shape->setTopoMesh(mesh) && part->appendChild(shape) && partition->appendChild(part), "part");
    return partition;
}

// A linear congruential generator that starts from 1 in every process, so a run can be repeated.
// Its lowest bits repeat after a few steps, and callers take remainders such as % 8, so the low 16
// bits are dropped. The state runs on from one assembly to the next.
std::uint64_t random64() {
    static std::uint64_t state = 1;
    state = state * 6364136223846793005u + 1442695040888963407u;
    return state >> 16;
}

/// Instances of a thousandth part as many parts with 12 triangles each; names, ids and matrices also as flat
/// arrays.
SharedPtr<JtPartition> assemblyOf(int instances, Yardstick& flat) {
    const auto partition = make<JtPartition>();
    const auto assembly = make<KivMetaDataNode>();
    partition->appendChild(assembly);
    // Puts the same text and id into the node and into the flat arrays. Part 7 is named
    // "Part_7.part;1;7:".
    const auto name = [&](JtPropBase& node, const std::string& text, int id) {
        const JtString full(text + ";1;" + std::to_string(id) + ":");
        node.addProp(Jt::jtPropName, make<JtStringPropAtom>(full));
        flat.add(full.data(), full.size());
        flat.add(&id, 1);
    };
    std::vector<SharedPtr<KivPartNode>> parts;
    // One part for each hundred instances, and at least one, so that the remainders by
    // parts.size() below never divide by zero: 100,000 instances share 1,000 parts.
    for (int p = 0; p < std::max(1, instances / 100); ++p) {
        const auto part = make<KivPartNode>();
        const auto shape = make<JtTriStripSet>(0xA);
        name(*part, "Part_" + std::to_string(p) + ".part", p);
        // Each side of a box is a strip of four points, so six sides give 12 triangles. side / 2
        // is the axis that the side faces, and side & 1 tells which of its two ends.
        for (int side = 0; side < 6; ++side) {
            float points[12], normals[12] = {};
            for (int i = 0; i < 4; ++i)
                for (int k = 0; k < 3; ++k) {
                    // The two bits of i choose the corner along the other two axes. For part 0,
                    // side 3 and i = 1, the axis is 1 and the point is (0, 11, 12), with the
                    // normal (0, 1, 0).
                    const int axis = side / 2, bit = k == (axis + 1) % 3   ? i & 1
                                                     : k == (axis + 2) % 3 ? i >> 1
                                                                           : side & 1;
                    points[3 * i + k] = float(bit) * float(10 + p % 97 + k);
                    normals[3 * i + axis] = side & 1 ? 1.0f : -1.0f;
                }
            shape->topoMesh()->addPrimitive(unsigned(side), 4, points, normals);
        }
        part->appendChild(shape);
        parts.push_back(part);
    }
    for (int i = 0; i < instances; ++i) {
        const auto instance = make<JtInstance>();
        // Ids of instances start at a million, above those of the parts. With 1,000 parts,
        // instance 1,234 is named "Part_234.part;1;1001234:".
        name(*instance, "Part_" + std::to_string(i % int(parts.size())) + ".part", 1000000 + i);
        const double angle = double(random64() % 8) * M_PI / 4;
        // A turn about z by a multiple of 45 degrees, with the place in the last row. The place is
        // in tenths, up to 9,999.9 in x and y and 99.9 in z.
        double rows[] = {std::cos(angle),
                         std::sin(angle),
                         0,
                         0,
                         -std::sin(angle),
                         std::cos(angle),
                         0,
                         0,
                         0,
                         0,
                         1,
                         0,
                         double(random64() % 100000) / 10,
                         double(random64() % 100000) / 10,
                         double(random64() % 1000) / 10,
                         1};
        const auto xform = make<JtXform>();
        xform->setMatrix(rows);
        flat.add(rows, 16);
        instance->appendAttribute(xform);
        // The part itself is the child, not a copy, so one part node hangs below many instances.
        instance->appendChild(parts[std::size_t(i) % parts.size()]);
        assembly->appendChild(instance);
    }
    return partition;
}

// --- the comparison

template <class T>
unsigned readNumbers(const Jt::Array<T>& numbers) { // as bits: adding floats would take longer
    // The sum may wrap around; it only makes sure that each number is really read. bit_cast needs
    // numbers as wide as unsigned.
    unsigned sum = 0;
    for (const T& number : numbers) sum += std::bit_cast<unsigned>(number);
    return sum;
}

/// Every vertex and index, and everything below the node.
unsigned readAll(const JtNode& node) {
    unsigned sum = 0;
    // A part below several instances is read again for each of them.
    for (const auto& child : node.children()) sum += readAll(*child);
    if (const auto* shape = Jt::as<JtVertexShape>(&node)) {
        const auto mesh = shape->topoMesh();
        expect(bool(mesh), "mesh");
        const Jt::VertexArrays& records = mesh->vtxRecPool()->arrays();
        sum +=
            readNumbers(records.coords) + readNumbers(records.normals) + readNumbers(mesh->prims().indices);
    }
    return sum;
}

SharedPtr<JtPartition> open(const std::string& path) {
    SharedPtr<JtPartition> partition;
    expect(JtPartition::openPartition(make<JtFSStorageLocation>(JtString(path.c_str())), nullptr, partition),
           "open");
    return partition;
}

// Writing to a volatile cannot be left out, so the compiler has to keep the reading whose sum ends
// up here.
volatile unsigned sink;

struct Times {
    double save, open;
};

// The limits are only printed next to the results; nothing here fails when one is passed. With
// readsVertices, the time to open includes reading all vertices and indices.
struct Goal {
    const char *saveLimit, *openLimit;
    bool readsVertices;
};
constexpr Goal ofTriangles{" (at most 1.5)", " (at most 2)", true},
    ofInstances{" (at most 3)", " (at most 3)", false}, onlyToCompare{"", "", false};

Times compare(const char* title, JtPartition& model, Yardstick& yardstick, const Goal& goal) {
    const std::string path = folder + "/model.jt";
    const auto place = make<JtFSStorageLocation>(JtString(path.c_str()));
    double best[5] = {1e9, 1e9, 1e9, 1e9, 1e9};
    // Seven rounds of five steps. The members of a braced list are evaluated from left to right,
    // so each side saves before it opens, and the release comes last.
    for (int run = 0; run < 7; ++run) {
        // Both are declared outside the timed steps: freeing the inflated bytes counts for no
        // step, and the opened model lives until the fifth step releases it.
        Bytes inflated;
        SharedPtr<JtPartition> opened;
        const double times[] = {milliseconds([&] { yardstick.save(); }),
                                milliseconds([&] { expect(model.saveAs(place), "save"); }),
                                milliseconds([&] { inflated = yardstick.open(); }), milliseconds([&] {
                                    opened = open(path);
                                    if (goal.readsVertices) sink = readAll(*opened);
                                }),
                                milliseconds([&] { opened.reset(); })};
        for (int i = 0; i < 5; ++i) best[i] = std::min(best[i], times[i]);
    }
    const double bytes = double(std::filesystem::file_size(path)),
                 flat = double(std::filesystem::file_size(yardstick.path));
    // Each ratio is the library's best time over that of the yardstick: 30 ms against 20 ms prints
    // 1.50. The sizes of the two files are compared in the same way.
    std::printf("%-46s save %6.1f ms = %4.2f of the yardstick%s, open %6.1f ms = %4.2f%s, "
                "release %5.1f ms, size %5.2f MB = %4.2f\n",
                title, best[1], best[1] / best[0], goal.saveLimit, best[3], best[3] / best[2], goal.openLimit,
                best[4], bytes / 1e6, bytes / flat);
    return {best[1], best[3]};
}

/// Resident memory in MB, now or at its highest.
double resident(const char* field) {
    // A line reads like "VmRSS: 123456 kB"; atof skips the blanks and stops at the unit, so this
    // gives 123.456. Without such a line the result is 0.
    std::ifstream status("/proc/self/status");
    for (std::string line; std::getline(status, line);)
        if (line.starts_with(field)) return std::atof(line.c_str() + std::strlen(field)) / 1000;
    return 0;
}

/// In a process of its own: what opening and reading everything takes at its peak, and what stays.
void peak(const char* title) {
    // Text still in the buffer would otherwise appear after the line that the new process prints.
    std::fflush(stdout);
    if (const pid_t child = ::fork(); child > 0) {
        ::waitpid(child, nullptr, 0);
        return;
    }
    // /proc/self/exe is the running program. After execl it starts with new memory, so its highest
    // mark holds nothing of the models made here, and the settings of useFreshMemory do not reach
    // it.
    const std::string path = folder + "/model.jt", self = "/proc/self/exe";
    ::execl(self.c_str(), self.c_str(), path.c_str(), title, nullptr);
    // Reached only if execl fails, since it does not return otherwise. _Exit leaves without
    // running the exit handlers copied from the parent.
    std::_Exit(1);
}

void compareAll() {
    const std::pair<const char*, Vertices> parts[] = {
        {"a million triangles in strips, shared vertices", SHARED},
        {"the same, own vertices for each strip", OWN_OF_STRIPS},
        {"the same, own vertices for each triangle", OWN_OF_TRIANGLES}};
    for (const auto& [title, vertices] : parts) {
        const auto mesh = millionTriangles(vertices);
        Yardstick yardstick;
        const Jt::VertexArrays& records = mesh->vtxRecPool()->arrays();
        yardstick.add(records.coords.data(), records.coords.size());
        yardstick.add(records.normals.data(), records.normals.size());
        // The yardstick gets the indices of separate triangles, not the strips that the mesh
        // holds.
        Jt::Array<unsigned> triangles;
        mesh->appendTriangles(0, mesh->numPrims(), triangles);
        yardstick.add(triangles.data(), triangles.size());
        // The part made by partOf lives until `compare` returns and is gone when `peak` runs.
        compare(title, *partOf(mesh), yardstick, ofTriangles);
        peak(title);
    }

    Times times[2];
    for (int i = 0; i < 2; ++i) {
        Yardstick yardstick;
        const int instances = i ? 1000000 : 100000;
        const std::string title = std::to_string(instances) + " instances";
        // assemblyOf fills the yardstick while the arguments are made. `compare` takes it by
        // reference, so it finds it full.
        times[i] = compare(title.c_str(), *assemblyOf(instances, yardstick), yardstick,
                           i ? onlyToCompare : ofInstances);
        peak(title.c_str());
    }
    // The second model has ten times the instances, hence the division by 10: 600 ms against 50 ms
    // gives 1.2 for each.
    std::printf(
        "a node of a million takes %.2f of the time to save and %.2f of the time to open that one of a "
        "hundred thousand takes (at most 2)\n",
        times[1].save / times[0].save / 10, times[1].open / times[0].open / 10);
}

} // namespace

int main(int argc, char** argv) {
    // This is the process that `peak` starts, with the file and the title as arguments. It returns
    // before the folder is created or removed, so it leaves the parent's files alone.
    if (argc == 3) {
        const double before = resident("VmRSS:");
        const auto opened = open(argv[1]);
        sink = readAll(*opened);
        // `opened` is still alive here, so the first number is what the model keeps. Both leave
        // out what the process had before: with 10 MB before, 50 MB now and 90 MB at the highest,
        // 80 over 40 prints 2.00.
        const double stays = resident("VmRSS:") - before, highest = resident("VmHWM:") - before;
        std::printf("%-46s memory %6.1f MB at its peak = %4.2f of what stays (at most 2)\n", argv[2], highest,
                    highest / stays);
        return 0;
    }
    std::filesystem::create_directories(folder);
    Jt::Platform& platform = *Jt::Platform::instance();
    // Four rounds, one for each pair of memory and thread count. Both settings are made before
    // compareAll builds its models.
    for (const bool fresh : {true, false})
        for (const int threads : {1, platform.nProc()}) {
            useFreshMemory(fresh);
            platform.setMaxTaskThreads(threads);
            std::printf("\nwith %d thread%s, in %s\n", threads, threads > 1 ? "s" : "",
                        fresh ? "memory fresh from the system" : "memory that was used before");
            compareAll();
        }
    std::filesystem::remove_all(folder);
}
