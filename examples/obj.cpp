// An OBJ file with materials to JT and back: each object becomes a part, each of its materials a shape.
//
//     example_obj [model.obj]      writes jt/model.jt, then back.obj and back.mtl from that
//
// Without an argument it makes a small file of its own.

#include <quill/quill.h>

#include <array>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <map>
#include <sstream>
#include <vector>

namespace {

namespace fs = std::filesystem;
using Factory = VorEntityFactory;
using Materials = std::map<std::string, VorEntityPtr<VorMaterial>>;

/// Calls with the first word of each line, and the rest of it.
template <class F> void forEachLine(const fs::path& file, F&& call) {
    // A file that cannot be opened yields no lines, so the call is never made and the caller ends
    // up with nothing read. Blank lines are skipped, since they have no first word.
    std::ifstream in(file);
    for (std::string line, word; std::getline(in, line);)
        if (std::istringstream rest(line); rest >> word) call(word, rest);
}

void readMaterials(const fs::path& file, Materials& materials) {
    // The material that the lines now describe. It stays null until the first newmtl, and a Kd
    // before that is ignored. The map holds the material itself.
    VorMaterial* current = nullptr;
    forEachLine(file, [&](const std::string& word, std::istream& rest) {
        if (std::string name; word == "newmtl" && rest >> name) {
            current = materials[name] = Factory::createMaterial();
            current->setName(name.c_str());
        } else if (float color[] = {0, 0, 0, 1};
                   word == "Kd" && current && rest >> color[0] >> color[1] >> color[2]) {
            constexpr auto asItIs = VorAttrib::VorFIELD_INHERITANCE_NOCHANGE;
            current->setDiffuseColor(color, asItIs, asItIs);
        }
    });
}

VorEntityPtr<VorAssembly> readObj(const fs::path& file) {
    VorEntityPtr<VorAssembly> root = Factory::createAssembly(file.stem().c_str(), 1);
    Materials materials;
    std::vector<std::array<float, 3>> points;
    VorPart* part = nullptr; // what hangs below the root is held by it
    VorPolygonSet* shape = nullptr;
    VorMaterial* material = nullptr;
    // A new part must not go on filling the shape of the last one, so the shape is reset and the
    // next face starts another.
    const auto beginPart = [&](const std::string& name) {
        root->addChild(part = Factory::createPart(name.c_str(), 1));
        shape = nullptr;
    };
    const auto addFace = [&](std::istream& rest) {
        std::vector<float> corners;
        for (std::string corner; rest >> corner;) {
            // Reading stops at the first slash, so "7/1/3" gives 7. With five points, 1 becomes
            // index 0 and -1 becomes 4. A 0, or a word that is no number, becomes -1, which wraps
            // to a huge index and is dropped by the test below.
            const long number = std::atol(corner.c_str()); // negative ones count from the end
            const auto index = std::size_t(number < 0 ? long(points.size()) + number : number - 1);
            if (index < points.size())
                corners.insert(corners.end(), points[index].begin(), points[index].end());
        }
        // Nine numbers are three corners, the least that makes a polygon. The test comes before
        // anything is created, so a bad face leaves no empty part or shape behind.
        if (corners.size() < 9) return;
        // Faces may come before the first "o" line, and they need a part too.
        if (!part) beginPart("object");
        // Shapes are made only when a face needs one, so a usemtl without faces adds nothing.
        if (!shape) {
            part->addPolyShape(shape = Factory::createPolygonSet(), 0);
            if (material) shape->setMaterial(material);
        }
        shape->addPrim(corners.data(), int(corners.size() / 3));
    };
    forEachLine(file, [&](const std::string& word, std::istream& rest) {
        std::string name;
        // Points are never reset at a new object, because the numbers in an OBJ file count through
        // the whole file.
        if (std::array<float, 3> p; word == "v" && rest >> p[0] >> p[1] >> p[2]) points.push_back(p);
        if (word == "f") addFace(rest);
        if (word == "o" && rest >> name) beginPart(name);
        // Directories in the name are dropped, so the material file is looked for beside the OBJ
        // file.
        if (word == "mtllib" && rest >> name)
            readMaterials(file.parent_path() / fs::path(name).filename(), materials);
        // The next face starts a new shape, as a shape has one material. An unknown name adds a
        // null entry to the map, and its shapes go without a material.
        if (word == "usemtl" && rest >> name) material = materials[name], shape = nullptr;
    });
    return root;
}

// Writes parts to back.obj and their materials to back.mtl, and counts the triangles on the way.
// Both files are opened with the object and closed with it.
class ObjWriter {
  public:
    ObjWriter() { _obj << "mtllib back.mtl\n"; }
    int triangles() const { return _triangles; }

    void write(VorPart& part) {
        _obj << "o " << part.name() << "\n";
        VorShape* shape = nullptr;
        for (int i = 0; i < part.numPolyShapes(0) && part.getPolyShape(shape, 0, i); ++i) {
            if (VorMaterial* material = nullptr; shape->getMaterial(material)) write(*material);
            for (int strip = 0; strip < shape->numOfSets(); ++strip) write(*shape, strip);
        }
    }

  private:
    void write(VorMaterial& material) {
        float* color = nullptr;
        // The library allocates the array and the caller has to give it back, which happens after
        // the last use below.
        material.getDiffuseColor(color);
        _mtl << "newmtl " << material.name() << "\nKd " << color[0] << " " << color[1] << " " << color[2]
             << "\n";
        _obj << "usemtl " << material.name() << "\n";
        Factory::deleteMemory(color);
    }

    // Polygons come back as strips, in which every second triangle runs the other way round.
    void write(VorShape& shape, int strip) {
        float *points = nullptr, *normals = nullptr, *colors = nullptr, *coords = nullptr;
        int count = 0, unused = 0;
        shape.getInternal(points, count, normals, unused, colors, unused, coords, unused, strip);
        for (int i = 0; i < count; ++i) {
            _obj << "v " << points[3 * i] << " " << points[3 * i + 1] << " " << points[3 * i + 2] << "\n";
            // A triangle needs three points, so the first two of a strip only write their
            // vertices.
            if (i < 2) continue;
            // Negative numbers count back from the vertex just written. Points 1 to 4 give the
            // triangles 1 2 3 and 3 2 4; swapping the first two in every second one keeps them all
            // facing the same way.
            _obj << (i % 2 ? "f -2 -3 -1\n" : "f -3 -2 -1\n");
            ++_triangles;
        }
        // Whatever the shape does not have stays null and needs no release.
        for (float* array : {points, normals, colors, coords})
            if (array) Factory::deleteMemory(array);
    }

    std::ofstream _obj{"back.obj"}, _mtl{"back.mtl"};
    int _triangles = 0;
};

// The wall has four corners and comes back as two triangles, the roof as one. These are the three
// that main() expects.
fs::path sample() {
    std::ofstream("house.mtl") << "newmtl wall\nKd 0.9 0.9 0.8\nnewmtl roof\nKd 0.7 0.1 0.1\n";
    std::ofstream("house.obj") << "mtllib house.mtl\no front\nv 0 0 0\nv 4 0 0\nv 4 3 0\nv 0 3 0\nv 2 5 0\n"
                                  "usemtl wall\nf 1 2 3 4\nusemtl roof\nf 4 3 5\n";
    return "house.obj";
}

int thereAndBack(const fs::path& file) {
    const VorEntityPtr<VorCADExporter> exporter = Factory::createCADExporter();
    exporter->setExportPath("jt");
    exporter->setExportOption(VorCADExporter::VorMONOLITHIC);
    // The model lives only for this call, so what is written later comes from the JT file alone.
    if (!exporter->exportJt(readObj(file))) return 0;

    // readObj() names the root after the stem of the file, and the exporter names its file after
    // the root. The same stem therefore leads to the file.
    VorString name = file.stem().c_str();
    kivAPI_cleanseFilename(name); // as the exporter named the file
    std::ostringstream path;
    path << "jt/" << name << ".jt";
    const VorEntityPtr<VorCADImporter> importer = Factory::createCADImporter();
    const VorEntityPtr<VorHierarchy> back = importer->import(path.str().c_str());
    if (!back) return 0;
    ObjWriter writer;
    // The casts are not checked. They rely on readObj() building an assembly whose children are
    // all parts.
    auto& root = static_cast<VorAssembly&>(*back);
    for (int i = 0; i < root.numChildren(); ++i) writer.write(static_cast<VorPart&>(*root.child(i)));
    return writer.triangles();
}

} // namespace

int main(int argc, char** argv) {
    Factory::init();
    const int triangles = thereAndBack(argc > 1 ? argv[1] : sample());
    Factory::fini();
    std::cout << triangles << " triangles came back\n";
    // For a given file the right number is not known, so anything above zero will do; the sample
    // has to give exactly three.
    return (argc > 1 ? triangles > 0 : triangles == 3) ? 0 : 1;
}
