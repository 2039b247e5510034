/*
 * Parts are written with several levels of detail, and the tests look at what becomes of the
 * coarser ones. Some let the exporter make them by simplifying; most let a host read the finest
 * level alone, edit it and save, then read the file again with an importer that takes all levels.
 * The coarser levels must stay while they still fit the finest, follow a change where it is clear
 * how, and otherwise give way to the finest. The helpers write and read use the fixture's exporter
 * and importer, so a test swaps these on its way, and the order of the swaps decides what it
 * checks.
 */
#include "Models.h"
#include "Road.h"
#include "content/Brep.h"

#include <Surfaces.h>
#include <quill/shapes/_VorShape.h>

#include <random>

namespace {

/// A part that is written with lower levels of detail.
class LevelsOfDetail : public RoadTest {
  protected:
    // Tests in which no level may be made by simplifying put a fresh exporter in place of this
    // one.
    LevelsOfDetail() {
        exporter->setExportOption(X::VorPART_SIMPLIFY_ON);
        exporter->setExportOption(X::VorRETRISTRIP_ON);
    }
    void setFractions(std::initializer_list<double> fractions) {
        // The position in the list is the level, with the finest first: {1, 0.4, 0.05} asks for
        // three levels with the whole, two fifths and a twentieth of the triangles.
        const VorEntityPtr<VorEntityList> levels = VorEntityFactory::createEntityList(0);
        for (const double fraction : fractions) {
            VorTessParams* level = VorEntityFactory::createTessParams(0, 0, 0, 0, 0, 0, 0, 0, "");
            level->setParameter(VorTessParams::VorSIMPLIFIER_FRACTION, fraction);
            levels->append(level);
        }
        ASSERT_EQ(exporter->setLODParams(levels), 1);
    }
    /// As a translator hands it over: triangle by triangle, in two materials.
    static VorEntityPtr<VorPart> ball() {
        VorEntityPtr<VorPart> part = VorEntityFactory::createPart("ball", 1);
        for (const int half : {0, 1}) {
            const VorEntityPtr<VorTriStripSet> set = VorEntityFactory::createTriStripSet(
                VorShape::VorVERTEX, VorShape::VorNONE, VorShape::VorNONE);
            // The first set takes the range from 0 to 20 and the second that from 20 to 40, so
            // together they cover the 40 of the sphere without a triangle in both.
            sphere(40, 2, 20 * half, 20 * half + 20)->forEachTriangle([&](const JtVec3f* p, const JtVec3f*) {
                float points[9];
                // Three points are laid out flat: k = 5 is p[1][2], the z of the second point. The
                // same array goes in as the normals, too.
                for (int k = 0; k < 9; ++k) points[k] = p[k / 3][k % 3];
                set->addPrim(points, 3, points, 3);
            });
            set->setMaterial(models::material(half ? 1 : 0.5f, VorAttrib::VorSHARED));
            part->addPolyShape(set, 0);
        }
        return part;
    }
    // Gives one sum for each level, the finest first, over the shapes of that level. The root must
    // be a part, as the cast isn't checked.
    static std::vector<int> triangles(VorHierarchy* root) {
        std::vector<int> counts;
        auto& part = static_cast<VorPart&>(*root);
        for (int level = 0; level < part.numPolyLODs(); ++level) {
            counts.push_back(0);
            for (int i = 0; i < part.numPolyShapes(level); ++i) {
                VorShape* shape = nullptr;
                part.getPolyShape(shape, level, i);
                counts.back() += _VorShape::cast(shape)->getJtShape()->numTriangles();
            }
        }
        return counts;
    }
};

TEST_F(LevelsOfDetail, comeWithTheirMaterialsAndLeaveTheModelAlone) {
    const auto part = ball();
    // The new levels belong in the file alone: the host's part must be described the same after
    // the export, and a second export of it must give the same bytes.
    const std::string before = describe::node(*part);
    setFractions({1, 0.4, 0.05});
    ASSERT_TRUE(write(part));
    EXPECT_EQ(codes, Codes());
    EXPECT_EQ(describe::node(*part), before);
    ASSERT_TRUE(write(part, "again"));
    EXPECT_TRUE(files("again") == files());

    const auto back = read("out/ball.jt");
    ASSERT_TRUE(back);
    const std::vector<int> levels = triangles(back);
    const int all = triangles(part)[0];
    ASSERT_EQ(levels.size(), 3u);
    EXPECT_EQ(levels[0], all);
    // A tenth of the wanted number is allowed either way: of 1000 triangles the second level may
    // keep 360 to 440 and the third 45 to 55.
    EXPECT_NEAR(levels[1], 0.4 * all, 0.04 * all);
    EXPECT_NEAR(levels[2], 0.05 * all, 0.005 * all);
    for (int level = 0; level < 3; ++level)
        for (int half = 0; half < 2; ++half) {
            // The simplifier must keep the two materials apart and in their order, so shape 0 has
            // the red of 0.5 and shape 1 that of 1 in each level.
            VorShape* shape = nullptr;
            ASSERT_EQ(static_cast<VorPart&>(*back).getPolyShape(shape, level, half), 1);
            VorMaterial* material = nullptr;
            ASSERT_EQ(shape->getMaterial(material), 1);
            float* color = nullptr;
            ASSERT_EQ(material->getDiffuseColor(color), 1);
            EXPECT_EQ(describe::numbers(color, 1), half ? "1" : "0.5");
        }
}

TEST_F(LevelsOfDetail, areAsManyAsAreWorthIt) {
    const auto part = ball();
    // One level is asked for, and the two options that follow let the exporter add others. How
    // many is left open, but there must be at least three, each with fewer triangles than the one
    // before.
    setFractions({1});
    exporter->setExportOption(X::VorSMART_LODS_ON);
    exporter->setExportOption(X::VorAUTO_LOW_LODS_ON);
    ASSERT_TRUE(write(part));
    EXPECT_EQ(codes, Codes());
    const auto back = read("out/ball.jt");
    ASSERT_TRUE(back);
    const std::vector<int> levels = triangles(back);
    ASSERT_GT(levels.size(), 2u);
    for (std::size_t i = 1; i < levels.size(); ++i) EXPECT_LT(levels[i], levels[i - 1]);
    EXPECT_LT(levels.back(), 100);
}

// An import by default reads the finest one alone.
TEST_F(LevelsOfDetail, stayInTheFileWhileTheFinestIsTheSame) {
    // As a constant expression it can be used in the lambdas without a capture, which they need to
    // become function pointers.
    constexpr float blue = 0.125f;
    const struct {
        const char* name;
        void (*edit)(VorPart& part, VorShape& first);
        // Levels are kept when the edit leaves the shapes of the finest level as they were and
        // adds none anywhere. A painted shape must show its colour in the coarser levels as well.
        bool keepsLevels = true, isPainted = false;
    } edits[] = {
        {"nothing", [](VorPart&, VorShape&) {}},
        {"name", [](VorPart& part, VorShape&) { part.addProp(VorEntityFactory::createProperty("a", 1)); }},
        {"colour",
         [](VorPart&, VorShape& first) { first.setMaterial(models::material(blue, VorAttrib::VorSHARED)); },
         true, true},
        {"place",
         [](VorPart&, VorShape& first) {
             // Here the points themselves move, so the coarser levels would show the shape in its
             // old place.
             const VorEntityPtr<VorTransform> move = VorEntityFactory::createTransform();
             move->translate(0., 0., 1.);
             first.applyTransform(move);
         },
         false},
        {"another shape", [](VorPart& part, VorShape&) { part.addPolyShape(models::square(3), 0); }, false},
        {"level of the host's", [](VorPart& part, VorShape&) { part.addPolyShape(models::square(3), 1); },
         false},
    };
    setFractions({1, 0.4, 0.05});
    ASSERT_TRUE(write(ball(), "original"));
    const std::vector<int> before = triangles(read("original/ball.jt"));
    // This exporter has no fractions set, so the counts of the original can come back only if the
    // save carries its levels over.
    exporter = VorEntityFactory::createCADExporter();
    const VorEntityPtr<VorCADImporter> all = importer;
    for (const auto& [name, edit, keepsLevels, isPainted] : edits)
        for (const bool isBuffer : {false, true}) {
            SCOPED_TRACE(std::string(name) + (isBuffer ? " in a buffer" : ""));
            fs::remove_all(directory / "out");
            fs::copy(directory / "original", directory / "out");
            importer = VorEntityFactory::createCADImporter();
            VorEntityPtr<VorHierarchy> root;
            // The bytes live until the end of this if statement. A part from a buffer must
            // therefore be saved, with its coarser levels, after the buffer is gone.
            if (std::string bytes = files()["ball.jt"]; isBuffer)
                root = importer->import(reinterpret_cast<unsigned char*>(bytes.data()), int(bytes.size()));
            else
                root = read("out/ball.jt");
            ASSERT_TRUE(root);
            auto& part = static_cast<VorPart&>(*root);
            VorShape* first = nullptr;
            ASSERT_EQ(part.getPolyShape(first, 0, 0), 1);
            edit(part, *first);
            // What the first save has kept must outlast the next two, which start from the same
            // root and replace the file again.
            for (int save = 0; save < 3; ++save) ASSERT_TRUE(write(root));
            importer = all;
            const auto back = read("out/ball.jt");
            const std::vector<int> now = triangles(back);
            // The counts for all three levels are compared at once, so a lost level shows as well
            // as a changed one.
            EXPECT_EQ(now == before, keepsLevels) << testing::PrintToString(now);
            for (int level = 0; isPainted && level < 3; ++level) {
                VorShape* shape = nullptr;
                VorMaterial* material = nullptr;
                float* color = nullptr;
                static_cast<VorPart&>(*back).getPolyShape(shape, level, 0);
                ASSERT_TRUE(shape->getMaterial(material) && material->getDiffuseColor(color));
                EXPECT_EQ(describe::numbers(color, 1), "0.125") << level;
            }
        }
}

TEST_F(LevelsOfDetail, showNoPlaceWhereTheFinestWasBefore) {
    exporter = VorEntityFactory::createCADExporter();
    const VorEntityPtr<VorCADImporter> all = importer, byDefault = VorEntityFactory::createCADImporter();
    const VorEntityPtr<VorTransform> move = VorEntityFactory::createTransform();
    move->translate(0., 9., 0.);
    // A strip of n points has n - 2 triangles, so the finest level has from 6 to 21. The coarser
    // one is a square with 2, which can't be mistaken for it.
    for (int numPoints = 8; numPoints < 24; ++numPoints) {
        SCOPED_TRACE(numPoints);
        const VorEntityPtr<VorPart> band = VorEntityFactory::createPart("band", 1);
        const VorEntityPtr<VorTriStripSet> strip =
            VorEntityFactory::createTriStripSet(VorShape::VorNONE, VorShape::VorNONE, VorShape::VorNONE);
        std::vector<float> points;
        // The points go in a zigzag: (0, 0), (0, 1), (1, 0), (1, 1), (2, 0) and so on.
        for (int i = 0; i < numPoints; ++i) points.insert(points.end(), {float(i / 2), float(i % 2), 0});
        ASSERT_EQ(strip->addPrim(points.data(), numPoints), 1);
        band->addPolyShape(strip, 0);
        band->addPolyShape(models::square(), 1);
        ASSERT_TRUE(write(band, "original"));
        importer = all;
        // Makes sure that the square is in the file before the edit, or its absence afterwards
        // would prove nothing.
        EXPECT_EQ(triangles(read("original/band.jt")).back(), 2);

        importer = byDefault;
        const auto finest = read("original/band.jt");
        VorShape* shape = nullptr;
        ASSERT_EQ(static_cast<VorPart&>(*finest).getPolyShape(shape, 0, 0), 1);
        shape->applyTransform(move);
        ASSERT_TRUE(write(finest));
        importer = all;
        // The finest has moved by 9 in y and the square has not. Whatever levels the file has now
        // must have the triangles of the band, 6 for 8 points.
        for (const int count : triangles(read("out/band.jt"))) EXPECT_EQ(count, numPoints - 2);
    }
}

/// Many pixels make it weigh something in a file.
VorEntityPtr<VorTexImage> picture(int number, int side = 2) {
    const VorEntityPtr<VorTexImage> texture = models::texture();
    const VorEntityPtr<VorTexImageDescription> image = VorEntityFactory::createTexImageDescription();
    EXPECT_EQ(texture->getImageData(image), 1);
    std::vector<unsigned char> pixels(std::size_t(side) * std::size_t(side) * 3);
    // The generator starts from its default seed, so two pictures of the same side differ in their
    // first byte at most. Noise can hardly be compressed: a side of 100 makes 100 * 100 * 3 =
    // 30,000 bytes that show in the size of the file.
    std::mt19937 noise;
    for (unsigned char& pixel : pixels) pixel = static_cast<unsigned char>(noise());
    // The first byte tells the pictures apart, and signsOn prints it after the "#". The number
    // must fit into a byte.
    pixels[0] = static_cast<unsigned char>(number);
    image->setImageDimensions(2, side, side, 1);
    image->setImageDataPtr(0, pixels.data());
    texture->setImageData(image);
    return texture;
}

TEST_F(LevelsOfDetail, stayInTheFileWithTheirOwnPlacesAndTextures) {
    const VorEntityPtr<VorPart> sign = VorEntityFactory::createPart("sign", 1);
    for (const int level : {0, 1, 2}) {
        // The levels differ in size (9, 6 and 3), in place (moved by 0, 1 and 2) and in picture,
        // so that a mix-up between them changes the description.
        const auto square = models::square(float(9 - 3 * level));
        const VorEntityPtr<VorTransform> place = VorEntityFactory::createTransform();
        place->translate(1. * level, 0., 0.);
        square->addAttrib(place);
        square->setTexImage(picture(level));
        sign->addPolyShape(square, level);
    }
    exporter->setExportOption(X::VorRETRISTRIP_OFF);
    ASSERT_TRUE(write(sign));
    const std::string before = describe::node(*read("out/sign.jt"));
    // The importer of the fixture is kept for the last check, while the host reads with one that
    // takes the finest level alone.
    const VorEntityPtr<VorCADImporter> all = std::exchange(importer, VorEntityFactory::createCADImporter());
    const auto finest = read("out/sign.jt");
    for (int save = 0; save < 2; ++save) ASSERT_TRUE(write(finest));
    importer = all;
    EXPECT_EQ(describe::node(*read("out/sign.jt")), before);
}

TEST_F(LevelsOfDetail, takeNoRoomForAPictureThatTheyShareWithTheFinest) {
    const VorEntityPtr<VorPart> sign = VorEntityFactory::createPart("sign", 1);
    const auto shared = picture(1, 100);
    for (const int level : {0, 1, 2}) {
        const auto square = models::square(float(9 - 3 * level));
        square->setTexImage(shared);
        sign->addPolyShape(square, level);
    }
    exporter->setExportOption(X::VorRETRISTRIP_OFF);
    ASSERT_TRUE(write(sign));
    const std::size_t before = files()["sign.jt"].size();
    // The picture must weigh its full 30,000 bytes, or the margin of 1000 below couldn't tell one
    // copy from two.
    ASSERT_GT(before, 30'000U);
    importer = VorEntityFactory::createCADImporter();
    const auto finest = read("out/sign.jt");
    // The edit touches neither shapes nor pictures, so the file should grow by hardly more than
    // the property.
    finest->addProp(VorEntityFactory::createProperty("Checked", 1));
    // In the second round the host has asked for the pixels of the finest level. That look alone
    // must not make the save store the picture a second time.
    for (const bool isSeen : {false, true}) {
        VorShape* shape = nullptr;
        VorTexImage* seen = nullptr;
        const VorEntityPtr<VorTexImageDescription> image = VorEntityFactory::createTexImageDescription();
        if (isSeen) {
            ASSERT_TRUE(static_cast<VorPart&>(*finest).getPolyShape(shape, 0, 0));
            ASSERT_TRUE(shape->getTexImage(seen) && seen->getImageData(image));
        }
        ASSERT_TRUE(write(finest));
        EXPECT_NEAR(double(files()["sign.jt"].size()), double(before), 1000);
    }
}

// The picture stays outside of the file.
TEST_F(LevelsOfDetail, showTheNewTextureOfTheFinest) {
    using T = VorTexImage;
    const auto woodOf = [](const char* file) {
        const VorEntityPtr<T> wood = VorEntityFactory::createTexImage(T::VorTEXTYPE_IMAGE_2D_POST);
        wood->setImageFileName(file, T::VorTEXIMAGENAME_VERBATIM);
        return wood;
    };
    // File name and first wrap mode are the two things that the edits change, so this text tells
    // whether a level has followed.
    const auto described = [](const T& wood) {
        VorString file;
        T::VorTexWrapMode wrap[3];
        wood.getImageFileName(file), wood.getWrapMode(wrap[0], wrap[1], wrap[2]);
        return describe::text(file) + std::to_string(wrap[0]);
    };
    using Edit = void (*)(T&);
    // The plus turns each lambda into a function pointer, which gives the list a single type.
    for (const Edit edit : {+[](T& wood) { wood.setImageFileName("oak.png", T::VorTEXIMAGENAME_VERBATIM); },
                            +[](T& wood) {
                                wood.setWrapMode(T::VorTEXWRAP_CLAMP, T::VorTEXWRAP_CLAMP,
                                                 T::VorTEXWRAP_CLAMP);
                            }}) {
        const VorEntityPtr<VorPart> sign = VorEntityFactory::createPart("sign", 1);
        for (const int level : {0, 1, 2}) {
            const auto square = models::square(float(9 - 3 * level));
            const auto wood = woodOf("ash.png");
            // The three textures show the same file under different names. The name must not keep
            // a coarser level from getting the new texture.
            wood->setName(std::to_string(level).c_str());
            square->setTexImage(wood);
            sign->addPolyShape(square, level);
        }
        exporter->setExportOption(X::VorRETRISTRIP_OFF);
        ASSERT_TRUE(write(sign));
        const VorEntityPtr<VorCADImporter> all =
            std::exchange(importer, VorEntityFactory::createCADImporter());
        const auto finest = read("out/sign.jt");
        VorShape* shape = nullptr;
        T* wood = nullptr;
        static_cast<VorPart&>(*finest).getPolyShape(shape, 0, 0);
        ASSERT_TRUE(shape->getTexImage(wood) && wood);
        edit(*wood);
        // Taken from the edited texture in memory, before the save, so that the file is held
        // against what the host sees.
        const std::string wanted = described(*wood);
        ASSERT_TRUE(write(finest));
        importer = all;
        const auto back = read("out/sign.jt");
        for (const int level : {0, 1, 2}) {
            ASSERT_TRUE(static_cast<VorPart&>(*back).getPolyShape(shape, level, 0));
            ASSERT_TRUE(shape->getTexImage(wood) && wood);
            EXPECT_EQ(described(*wood), wanted) << level;
        }
    }
}

/// A square with a material, and perhaps with a picture and a name for that material
struct Sign {
    // The size becomes the largest coordinate, by which signsOn tells which square it has found. A
    // picture of 0 stands for none.
    float size, red;
    int picture = 0;
    const char* material = "";
};

/// The size, the red and the picture of each in all levels
std::string signsOn(VorPart& part) {
    // Levels are parted by " |". A finest level with red squares of 9 and 8 above a square of 4
    // with picture 1 reads " 9:0.5 8:0.25 | 4:1#1".
    std::ostringstream out;
    for (int level = 0; level < part.numPolyLODs(); ++level) {
        out << (level ? " |" : "");
        for (int i = 0; i < part.numPolyShapes(level); ++i) {
            VorShape* shape = nullptr;
            VorMaterial* material = nullptr;
            float *points = nullptr, *normals = nullptr, *other = nullptr, *red = nullptr;
            int numPoints = 0, none = 0;
            part.getPolyShape(shape, level, i);
            shape->getInternal(points, numPoints, normals, none, other, none, other, none, 0);
            if (shape->getMaterial(material)) material->getDiffuseColor(red);
            // The numbers come three to a point, so the search runs over 3 * numPoints of them.
            out << " " << *std::max_element(points, points + 3 * numPoints) << ":"
                << describe::numbers(red, 1);
            VorTexImage* texture = nullptr;
            const VorEntityPtr<VorTexImageDescription> image = VorEntityFactory::createTexImageDescription();
            void* pixels = nullptr;
            // The order of the conditions matters: each call needs what the one before has filled
            // in, and a shape without a picture ends the chain early.
            if (shape->getTexImage(texture) && texture && texture->getImageData(image) &&
                image->getImageDataPtr(0, pixels))
                out << "#" << int(*static_cast<const unsigned char*>(pixels));
            // The points and the normals are handed over by getInternal and given back here.
            for (float* given : {points, normals}) VorEntityFactory::deleteMemory(static_cast<void*>(given));
        }
    }
    return out.str();
}

// An import by default reads the finest one alone.
TEST_F(LevelsOfDetail, ofTheHostFollowTheFinestOneWhereItIsClearHow) {
    using Levels = std::vector<std::vector<Sign>>;
    // The outer list is the levels, the inner one the squares of a level as size, red, picture and
    // name. In "machine" the reds differ within a level, so a painted shape can be found again by
    // its old colour: 0.5 is the 9 in the finest level and the 5 in the next, and both turn 0.75.
    // In "balls" the squares look alike, so with one of them painted nobody can tell which coarser
    // one should follow.
    const Levels machine = {{{9, 0.5f}, {8, 0.25f}, {7, 0.125f}}, {{6, 0.25f}, {5, 0.5f}}, {{4, 1, 1}}},
                 balls = {{{9, 0.5f}, {8, 0.5f}, {7, 0.5f}}, {{6, 0.5f}}, {{5, 0.5f}}},
                 posters = {{{9, 0.5f, 1}, {8, 0.5f}}, {{7, 0.25f, 1}}, {{6, 0.5f}}},
                 smaller = {{{9, 0.5f, 1}}, {{8, 0.5f, 2}}, {{7, 0.5f, 3}}},
                 labelled = {{{9, 0.5f}, {8, 0.5f, 1}}, {{7, 0.5f}, {6, 0.5f}}},
                 twoLabels = {{{9, 0.5f}, {8, 0.5f, 1}, {7, 0.5f, 1}}, {{6, 0.5f}, {5, 0.5f, 1}, {4, 0.5f}}},
                 fewer = {{{9, 0.5f}, {8, 0.5f}, {7, 0.5f, 1}}, {{6, 0.5f}, {5, 0.5f}}},
                 baked = {{{9, 0.5f}}, {{8, 0.5f, 1}}},
                 named = {{{9, 0.5f, 1, "a"}}, {{8, 0.5f, 1, "b"}}, {{7, 0.5f, 1, "c"}}};
    // Sizes in the expected text show what happened. Where the coarser levels keep their own, such
    // as 6 or 4, the change was passed on or didn't concern them. Where 9 comes back in each
    // level, the finest has taken their place, since it was unclear what matches: after a move,
    // with equal looks, with a label that may have lost its picture, or with materials of
    // different names.
    const struct {
        const char* name;
        // A reference to one of the lists above, which must live as long as the cases.
        const Levels& levels;
        // Positions in the finest level of the shapes that get the new colour; empty if the case
        // changes something else.
        std::vector<int> painted;
        const char* expected;
        bool isMoved = false;
        int picture = 0; // for the first one
    } cases[] = {
        {"one colour of several", machine, {0}, " 9:0.75 8:0.25 7:0.125 | 6:0.25 5:0.75 | 4:1#1"},
        {"one that the coarser levels lack", machine, {2}, " 9:0.5 8:0.25 7:0.75 | 6:0.25 5:0.5 | 4:1#1"},
        {"a shape that was moved",
         machine,
         {},
         " 9:0.5 8:0.25 7:0.125 | 9:0.5 8:0.25 7:0.125 | 9:0.5 8:0.25 7:0.125",
         true},
        {"one of three balls", balls, {2}, " 9:0.5 8:0.5 7:0.75 | 9:0.5 8:0.5 7:0.75 | 9:0.5 8:0.5 7:0.75"},
        {"all of them", balls, {0, 1, 2}, " 9:0.75 8:0.75 7:0.75 | 6:0.75 | 5:0.75"},
        {"a picture that the finest level has, too",
         posters,
         {0},
         " 9:0.75#1 8:0.5 | 9:0.75#1 8:0.5 | 9:0.75#1 8:0.5"},
        {"another picture, where each level has its own",
         smaller,
         {},
         " 9:0.5#4 | 9:0.5#4 | 9:0.5#4",
         false,
         4},
        {"beside a label that the coarser level lacks",
         labelled,
         {0},
         " 9:0.75 8:0.5#1 | 9:0.75 8:0.5#1 | 9:0.75 8:0.5#1"},
        {"beside two labels, of which the coarser level lacks one",
         twoLabels,
         {0},
         " 9:0.75 8:0.5#1 7:0.5#1 | 9:0.75 8:0.5#1 7:0.5#1 | 9:0.75 8:0.5#1 7:0.5#1"},
        {"beside a label, where the coarser level lacks its picture and a shape",
         fewer,
         {0, 1},
         " 9:0.75 8:0.75 7:0.5#1 | 9:0.75 8:0.75 7:0.5#1 | 9:0.75 8:0.75 7:0.5#1"},
        {"a colour that the coarser level has with a picture", baked, {0}, " 9:0.75 | 9:0.75 | 9:0.75"},
        {"a material of another name in each level", named, {0}, " 9:0.75#1 | 9:0.75#1 | 9:0.75#1"},
    };
    // Without the simplifying options of the fixture, levels given by the host are written as they
    // are.
    exporter = VorEntityFactory::createCADExporter();
    const VorEntityPtr<VorCADImporter> all = importer, byDefault = VorEntityFactory::createCADImporter();
    for (const auto& [name, levels, painted, expected, isMoved, newPicture] : cases) {
        SCOPED_TRACE(name);
        const VorEntityPtr<VorPart> part = VorEntityFactory::createPart("part", 1);
        for (int level = 0; level < std::ssize(levels); ++level)
            for (const auto& [size, red, number, materialName] : levels[std::size_t(level)]) {
                const auto square = models::square(size);
                const auto material = models::material(red, VorAttrib::VorSHARED);
                material->setName(materialName);
                if (number) square->setTexImage(picture(number));
                square->setMaterial(material);
                part->addPolyShape(square, level);
            }
        ASSERT_TRUE(write(part));
        importer = byDefault;
        const auto finest = read("out/part.jt");
        VorShape* shape = nullptr;
        for (const int i : painted) {
            ASSERT_EQ(static_cast<VorPart&>(*finest).getPolyShape(shape, 0, i), 1);
            // No square starts with a red of 0.75, so wherever it turns up in the result it comes
            // from this edit.
            shape->setMaterial(models::material(0.75f, VorAttrib::VorSHARED));
        }
        if (newPicture) {
            ASSERT_EQ(static_cast<VorPart&>(*finest).getPolyShape(shape, 0, 0), 1);
            shape->setTexImage(picture(newPicture));
        }
        if (isMoved) {
            const VorEntityPtr<VorTransform> place = VorEntityFactory::createTransform();
            place->translate(0., 9., 0.);
            ASSERT_EQ(static_cast<VorPart&>(*finest).getPolyShape(shape, 0, 0), 1);
            // The place is an attribute beside the points, which stay as they are. That is why the
            // moved square is still expected with a size of 9.
            shape->addAttrib(place);
        }
        // The second save starts from the same root but finds the file that the first has written,
        // and it must come to the same levels.
        for (int save = 0; save < 2; ++save) ASSERT_TRUE(write(finest));
        importer = all;
        EXPECT_EQ(signsOn(static_cast<VorPart&>(*read("out/part.jt"))), expected);
    }
}

void addBox(VorPart& part, int level, float x) {
    // The box is a unit cube with its corner at (x, 0, 0): three numbers for the corner, nine for
    // the three edges.
    float origin[] = {x, 0, 0}, edges[] = {1, 0, 0, 0, 1, 0, 0, 0, 1};
    const VorEntityPtr<VorBoxSet> box = VorEntityFactory::createBoxSet();
    box->addSet(origin, 3, edges, 9, nullptr, 0);
    part.addPrimShape(box, level);
}

/// The x of each box, and its red if it has one, in all levels
std::string boxesIn(VorPart& part) {
    std::ostringstream out;
    for (int level = 0; level < part.numPolyLODs(); ++level) {
        out << (level ? " |" : "");
        // A part may have fewer levels of solids than of meshes, so the level is checked before
        // its solids are counted. Such a level prints nothing: a box in the first of three gives "
        // 1 | |".
        for (int i = 0; level < part.numPrimLODs() && i < part.numPrimShapes(level); ++i) {
            VorPrim* boxes = nullptr;
            VorMaterial* material = nullptr;
            float *origin = nullptr, *edges = nullptr, *colour = nullptr, *red = nullptr;
            int numOrigin = 0, numEdges = 0, numColour = 0;
            part.getPrimShape(boxes, level, i);
            boxes->getInternal(origin, numOrigin, edges, numEdges, colour, numColour, 0);
            out << " " << describe::numbers(origin, 1);
            if (boxes->getMaterial(material) && material->getDiffuseColor(red))
                out << ":" << describe::numbers(red, 1);
            VorEntityFactory::deleteMemory(static_cast<void*>(edges));
        }
    }
    return out.str();
}

TEST_F(LevelsOfDetail, showTheSolidsOfTheFinest) {
    // The edits work on the finest level, the one that the default importer has read: they leave
    // it, paint its first box or add a box at 5.
    const auto leave = [](VorPart&) {};
    const auto paint = [](VorPart& part) {
        VorPrim* boxes = nullptr;
        part.getPrimShape(boxes, 0, 0);
        boxes->setMaterial(models::material(0.75f, VorAttrib::VorSHARED));
    };
    const auto add = [](VorPart& part) { addBox(part, 0, 5); };
    const struct {
        const char* name;
        // With one mesh level from the host, the expected text still has three levels: the export
        // makes the others from that mesh, and the boxes must stand beside each. With three, the
        // host has decided for itself which level gets a box.
        int numLevels; // with a mesh
        std::vector<std::vector<float>> boxes;
        void (*edit)(VorPart& part);
        const char* expected;
    } cases[] = {
        {"beside one mesh", 1, {{1, 2}}, leave, " 1 2 | 1 2 | 1 2"},
        {"one that the host has in its finest level alone", 3, {{1}}, leave, " 1 | |"},
        {"others in each level", 3, {{1}, {2}, {3}}, leave, " 1 | 2 | 3"},
        {"one deleted",
         3,
         {{1, 2}, {3}, {4}},
         [](VorPart& part) { part.deletePrimShape(0, 0); },
         " 2 | 2 | 2"},
        {"one painted", 3, {{1}, {1}, {1}}, paint, " 1:0.75 | 1:0.75 | 1:0.75"},
        {"one added beside one mesh", 1, {{1}}, add, " 1 5 | 1 5 | 1 5"},
    };
    exporter = VorEntityFactory::createCADExporter();
    const VorEntityPtr<VorCADImporter> all = importer, byDefault = VorEntityFactory::createCADImporter();
    for (const auto& [name, numLevels, boxes, edit, expected] : cases) {
        SCOPED_TRACE(name);
        const VorEntityPtr<VorPart> part = VorEntityFactory::createPart("part", 1);
        for (int level = 0; level < numLevels; ++level)
            part->addPolyShape(models::square(float(9 - level)), level);
        for (int level = 0; level < std::ssize(boxes); ++level)
            for (const float x : boxes[std::size_t(level)]) addBox(*part, level, x);
        // The part is written anew for both options, so the second round starts from the host's
        // own levels and not from the edited file.
        for (const auto late : {VorCADImporter::VorLATE_LOAD_OFF, VorCADImporter::VorLATE_LOAD_ON}) {
            ASSERT_TRUE(write(part));
            importer = byDefault;
            importer->setLateLoadOption(late);
            const auto finest = read("out/part.jt");
            edit(static_cast<VorPart&>(*finest));
            for (int save = 0; save < 2; ++save) ASSERT_TRUE(write(finest));
            EXPECT_EQ(codes, Codes()) << messages;
            importer = all;
            // Deleting one of two boxes leaves " 2 | 2 | 2": the coarser levels had other boxes, 3
            // and 4, and can't follow, so they show the solids of the finest.
            EXPECT_EQ(boxesIn(static_cast<VorPart&>(*read("out/part.jt"))), expected) << late;
        }
    }
}

// An import by default reads one level, so it can't see that the others hold the part, too.
TEST_F(LevelsOfDetail, showThePartBesideWhatEachOfThemGets) {
    exporter = VorEntityFactory::createCADExporter();
    for (const bool isMark : {true, false}) { // else a host makes coarser levels of its own
        const VorEntityPtr<VorPart> housing = models::part("housing");
        addBox(*housing, 0, 1);
        ASSERT_TRUE(write(housing));
        const VorEntityPtr<VorCADImporter> all =
            std::exchange(importer, VorEntityFactory::createCADImporter());
        const auto root = read("out/housing.jt");
        // A mark goes on the levels 0, 1 and 2. Without it the host fills 1 and 2 alone, where it
        // sees nothing yet, and so makes coarser levels of its own.
        for (int level = isMark ? 0 : 1; level < 3; ++level)
            static_cast<VorPart&>(*root).addPolyShape(models::square(9), level);
        importer = all;
        for (int save = 0; save < 2; ++save) {
            ASSERT_TRUE(write(root));
            const auto back = read("out/housing.jt");
            auto& part = static_cast<VorPart&>(*back);
            for (int level = 0; level < 3; ++level) {
                // With a mark each level has two shapes, the part's own mesh and the square, and
                // the box as well. Otherwise there is one in each: the mesh with the box in level
                // 0, and the square without a box in 1 and 2.
                EXPECT_EQ(part.numPolyShapes(level), isMark ? 2 : 1) << level;
                EXPECT_EQ(part.numPrimShapes(level) > 0, isMark || level == 0) << level;
            }
        }
    }
}

TEST_F(LevelsOfDetail, holdOnlyWhatAHostLeavesThereThatHasReadThemAll) {
    exporter = VorEntityFactory::createCADExporter();
    const VorEntityPtr<VorPart> housing = models::part("housing"); // a mesh beside a body
    housing->setBrep(content::DrilledBlock().brep());
    ASSERT_TRUE(write(housing));
    const VorEntityPtr<VorCADImporter> meshes =
        std::exchange(importer, VorEntityFactory::createCADImporter());
    // This host sees the coarser levels, too, so what it deletes there is meant to be gone, unlike
    // what an importer of the finest level has merely left unread.
    importer->setShapeLoadOption(VorCADImporter::VorALL_LODS, 0);
    const auto root = read("out/housing.jt");
    auto& part = static_cast<VorPart&>(*root);
    // Level 1 loses its mesh and gets a square in its place. Level 0 keeps its mesh and gets a
    // square beside it.
    ASSERT_TRUE(part.deletePolyShape(1, 0));
    for (const int level : {0, 1}) part.addPolyShape(models::square(9), level);
    ASSERT_TRUE(write(root));
    importer = meshes;
    const auto back = read("out/housing.jt");
    EXPECT_EQ(static_cast<VorPart&>(*back).numPolyShapes(0), 2);
    // One shape, the square: the deleted mesh must not come back from the old file.
    EXPECT_EQ(static_cast<VorPart&>(*back).numPolyShapes(1), 1);
}

TEST_F(LevelsOfDetail, showTheLineStyleThatTheFinestGets) {
    using Lines = VorLineStripSet;
    // Takes the first shape of a level. The cast isn't checked, so the part must hold line strips
    // there.
    const auto linesIn = [](VorHierarchy& part, int level) {
        VorShape* shape = nullptr;
        static_cast<VorPart&>(part).getPolyShape(shape, level, 0);
        return static_cast<Lines*>(shape);
    };
    exporter = VorEntityFactory::createCADExporter();
    const VorEntityPtr<VorCADImporter> all = importer, byDefault = VorEntityFactory::createCADImporter();
    for (const bool isRestyled : {false, true}) {
        const VorEntityPtr<VorPart> part = VorEntityFactory::createPart("part", 1);
        for (const int level : {0, 1, 2}) {
            const VorEntityPtr<Lines> lines = VorEntityFactory::createLineStripSet();
            // One line from the origin to (5, level, 0), so the levels differ in shape as well.
            float points[] = {0, 0, 0, 5, float(level), 0};
            lines->addPrim(points, 2);
            // For the new style the levels start with the same width of 2, so it is clear that all
            // follow the finest. For the new colour they start with 4, 3 and 2.
            lines->setDrawStyle(Lines::VorSOLID, isRestyled ? 2.f : float(4 - level));
            part->addPolyShape(lines, level);
        }
        ASSERT_TRUE(write(part));
        importer = byDefault;
        const auto finest = read("out/part.jt");
        if (isRestyled)
            linesIn(*finest, 0)->setDrawStyle(Lines::VorDASHED, 5);
        else
            linesIn(*finest, 0)->setMaterial(models::material(0.75f, VorAttrib::VorSHARED));
        for (int save = 0; save < 2; ++save) ASSERT_TRUE(write(finest));
        importer = all;
        const auto back = read("out/part.jt");
        for (const int level : {0, 1, 2}) {
            Lines::lineType type{};
            float width = 0;
            linesIn(*back, level)->getDrawStyle(type, width);
            // A new style must arrive in each level as dashed with a width of 5. A new colour must
            // leave the widths at 4, 3 and 2 and the lines solid.
            EXPECT_EQ(width, isRestyled ? 5.f : float(4 - level)) << level;
            EXPECT_EQ(type, isRestyled ? Lines::VorDASHED : Lines::VorSOLID) << level;
        }
    }
}

// As levels are that the export has made, once the host has painted each of them
TEST_F(LevelsOfDetail, keepTheirColoursWhereTheyShareAMesh) {
    exporter = VorEntityFactory::createCADExporter();
    // The part comes with one mesh, and the plain exporter adds levels to it. The loop below
    // relies on there being three.
    ASSERT_TRUE(write(models::part("part", 9)));
    const auto painted = read("out/part.jt");
    for (const int level : {0, 1, 2}) {
        VorShape* shape = nullptr;
        ASSERT_TRUE(static_cast<VorPart&>(*painted).getPolyShape(shape, level, 0));
        // The reds are 0.25, 0.5 and 0.75 for the levels 0, 1 and 2.
        shape->setMaterial(models::material(0.25f * float(level + 1), VorAttrib::VorSHARED));
    }
    ASSERT_TRUE(write(painted));
    const VorEntityPtr<VorCADImporter> all = std::exchange(importer, VorEntityFactory::createCADImporter());
    // This read brings in the finest level alone, so the colours of the other two must come from
    // the file.
    ASSERT_TRUE(write(read("out/part.jt")));
    importer = all;
    // The size is 9 in each level, as they have the same mesh, so the colour is all that tells
    // them apart.
    EXPECT_EQ(signsOn(static_cast<VorPart&>(*read("out/part.jt"))), " 9:0.25 | 9:0.5 | 9:0.75");
}

TEST_F(LevelsOfDetail, ofPreciseGeometryThatTheFileLacksStayAsTheyAre) {
    const VorEntityPtr<VorPart> block = VorEntityFactory::createPart("block", 1);
    block->setBrep(content::DrilledBlock().brep().get());
    // The file gets the triangles without the precise geometry, so a later save can't mesh the
    // part again and has to carry the levels over.
    exporter->setExportOption(X::VorTESS_ONLY);
    ASSERT_TRUE(write(block));
    const std::vector<int> before = triangles(read("out/block.jt"));
    exporter = VorEntityFactory::createCADExporter();
    const VorEntityPtr<VorCADImporter> all = std::exchange(importer, VorEntityFactory::createCADImporter());
    ASSERT_TRUE(write(read("out/block.jt")));
    importer = all;
    EXPECT_EQ(triangles(read("out/block.jt")), before);
}

// The finest one is meshed again. The others may have been simplified, so that no tolerance tells how fine
// they are.
TEST_F(LevelsOfDetail, ofPreciseGeometryStayAsSimple) {
    // Goes down from the body to the face with index 6 of the first shell in the first region. The
    // body must have at least seven faces there.
    const auto faceOf = [](VorHierarchy& part) {
        VorBrep* brep = nullptr;
        VorRegion* region = nullptr;
        VorShell* shell = nullptr;
        VorFace* face = nullptr;
        static_cast<VorPart&>(part).getBrep(brep);
        EXPECT_TRUE(brep->getChild(region, 0) && region->getChild(shell, 0) && shell->getChild(face, 6));
        return face;
    };
    setFractions({1, 0.4, 0.1});
    VorTessParams* handedOut = nullptr;
    exporter->getLODParams(0, handedOut);
    const VorEntityPtr<VorTessParams> params = handedOut;
    params->setParameter(VorTessParams::VorTESSELLATION_CHORDAL, 1e-5);
    for (const int level : {0, 1, 2}) {
        // Gives 1 for level 0, 0.4 / (3 - 2) = 0.4 for level 1 and 0.4 / (6 - 2) = 0.1 for level
        // 2, the same as in setFractions above. What is new is the fine tolerance, which the three
        // levels now share.
        params->setParameter(VorTessParams::VorSIMPLIFIER_FRACTION, level ? 0.4 / (3 * level - 2) : 1.);
        exporter->setLODParams(level, params);
    }
    const auto block = VorEntityPtr<VorPart>(VorEntityFactory::createPart("block", 1));
    block->setBrep(content::DrilledBlock().brep().get());
    ASSERT_TRUE(write(block, "original"));
    importer->setBrepLoadOption(I::VorBREP_AND_TESS);
    const std::vector<int> before = triangles(read("original/block.jt"));
    // The second level must really be simpler, or equal counts later on wouldn't show that it was
    // kept.
    ASSERT_LT(before[1], before[0]);
    // From here on nothing tells the exporter how the levels were simplified.
    exporter = VorEntityFactory::createCADExporter();
    const VorEntityPtr<VorCADImporter> all = importer;
    for (const bool isBuffer : {false, true})
        for (const bool isEdited : {false, true}) {
            importer = VorEntityFactory::createCADImporter();
            VorEntityPtr<VorHierarchy> root;
            // As the bytes end with this if statement, the saves below must do without the buffer.
            if (std::string bytes = files("original")["block.jt"]; isBuffer)
                root = importer->import(reinterpret_cast<unsigned char*>(bytes.data()), int(bytes.size()));
            else
                root = read("original/block.jt");
            ASSERT_TRUE(root);
            // Paint on one face changes no triangle, so the levels must stay as they are and yet
            // show the colour.
            faceOf(*root)->setMaterial(content::paint(0.125f));
            // This changes the face itself and no longer just its looks, so the old levels don't
            // fit.
            if (isEdited) faceOf(*root)->setReverseNormals(0);
            for (int save = 0; save < 2; ++save) ASSERT_TRUE(write(root));
            importer = all;
            const auto back = read("out/block.jt");
            const std::vector<int> now = triangles(back);
            // The counts must be the same after paint alone and must differ after the edit of the
            // face.
            EXPECT_EQ(now == before, !isEdited) << testing::PrintToString(now) << isBuffer;
            for (int level = 0; level < 3; ++level) {
                // A level may have several shapes, and it isn't fixed which one has the painted
                // face, so the attributes of all are searched together for the red of 0.125.
                std::string looks;
                auto& part = static_cast<VorPart&>(*back);
                for (int i = 0; i < part.numPolyShapes(level); ++i) {
                    VorShape* shape = nullptr;
                    part.getPolyShape(shape, level, i);
                    looks += describe::attributes(*shape, "");
                }
                EXPECT_NE(looks.find("0.125"), std::string::npos) << level;
            }
        }
}

TEST_F(LevelsOfDetail, losesNoFinestLevelWithoutAWord) {
    setFractions({1, 0.4, 0.05});
    // The simplifying exporter is kept to write the file with its levels again in the second
    // round, after a plain one has saved over it.
    const VorEntityPtr<VorCADExporter> first = exporter;
    // With the finest level read, the save has nothing to report. With the lowest one read, the
    // finest is missing from what the host holds, and the save must say so with a fault.
    for (const auto& [shapes, expected] : {std::pair(I::VorHIGH_LOD, Codes()),
                                           std::pair(I::VorLOW_LOD, Codes{VorFault::VorLATE_LOAD_FAULT})}) {
        exporter = first;
        ASSERT_TRUE(write(ball()));
        exporter = VorEntityFactory::createCADExporter();
        importer->setShapeLoadOption(shapes, 0);
        ASSERT_TRUE(write(read("out/ball.jt")));
        EXPECT_EQ(codes, expected);
    }
}

} // namespace
