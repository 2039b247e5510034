// Random bodies of every kind that CAD systems make, meshed on all roads. Run it before a change to meshing
// lands:
//
//     bench_Bodies [seeds=0-10] [kind=NAME] [road=NAME] [chord=PART] [size=MILLIMETRES]
//
// It prints what is wrong with a mesh, and the arguments that repeat it; then a line for each kind, by which
// two libraries can be compared. Each seed has a size and a chord of its own; one that is given is a part of
// the body's thickness.
#include "../tests/roads/bodies/Roads.h"

#include <chrono>
#include <cstdlib>
#include <map>
#include <set>
#include <sstream>

namespace {

/// What the library has said of faces and bodies, each line once
std::string reasons(const std::string& said) {
    std::istringstream lines(said);
    std::set<std::string> known;
    std::string text;
    for (std::string line; std::getline(lines, line);)
        if (line.find("left out") != line.npos || line.starts_with("Face") || line.starts_with("Problem"))
            if (known.insert(line).second) text += "    " + line + "\n";
    return text;
}

/// What a road makes of one body; the time it took is added up.
std::string tried(const drawn::Body& body, unsigned seed, const drawn::Road& road, double chord,
                  long& triangles, double& seconds) {
    const auto start = std::chrono::steady_clock::now();
    try {
        const meshes::Solid mesh = road.mesh(body, seed, chord);
        seconds += std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
        triangles += mesh.triangles;
        return drawn::faultsOf(body, mesh, chord, road, seed);
    } catch (const std::exception& error) {
        return error.what();
    }
}

} // namespace

int main(int count, char** texts) {
    std::map<std::string, std::string> given{
        {"seeds", "0-10"}, {"kind", ""}, {"road", ""}, {"chord", "0"}, {"size", "0"}};
    for (int i = 1; i < count; ++i) {
        const std::string text = texts[i];
        const std::size_t equals = std::min(text.find('='), text.size() - 1);
        const auto argument = given.find(text.substr(0, equals));
        if (argument == given.end()) return std::printf("unknown argument: %s\n", texts[i]), 2;
        argument->second = text.substr(equals + 1);
    }
    const std::string& seeds = given["seeds"];
    const unsigned from = unsigned(std::stoul(seeds));
    const unsigned to =
        seeds.find('-') == seeds.npos ? from + 1 : unsigned(std::stoul(seeds.substr(seeds.find('-') + 1)));
    const double part = std::stod(given["chord"]), size = std::stod(given["size"]);

    VorEntityFactory::init(VorEntityFactory::VorMARBEL_ON);
    std::ostringstream said;
    for (const VorInfo::Streams level : {VorInfo::VorWARN, VorInfo::VorERROR}) {
        VorInfo::setStream(level, &said);
        VorInfo::removeFilter(level);
    }
    int wrongInAll = 0;
    for (const drawn::Kind& kind : drawn::kinds) {
        if (!given["kind"].empty() && given["kind"] != kind.name) continue;
        int meshes = 0, wrong = 0;
        long triangles = 0;
        double seconds = 0;
        for (unsigned seed = from; seed < to; ++seed) {
            const drawn::Body body = drawn::randomBody(kind, seed, size);
            for (const drawn::Road& road : drawn::roads) {
                if (!given["road"].empty() && given["road"] != road.name) continue;
                said.str("");
                ++meshes;
                const std::string faults =
                    tried(body, seed, road, drawn::chordFor(body, seed, part), triangles, seconds);
                if (faults.empty()) continue;
                ++wrong;
                std::printf("%s\n    seeds=%u kind='%s' road='%s' chord=%s size=%s  # %s\n%s", faults.c_str(),
                            seed, kind.name, road.name, given["chord"].c_str(), given["size"].c_str(),
                            drawn::Dialect(seed).text().c_str(), reasons(said.str()).c_str());
            }
        }
        std::printf("%-10s %6d meshes %5d wrong %12ld triangles %9.2f s\n", kind.name, meshes, wrong,
                    triangles, seconds);
        std::fflush(stdout);
        wrongInAll += wrong;
    }
    VorEntityFactory::fini();
    return wrongInAll > 0;
}
