/*
 * Dumps bodies as text and as XML into one file, reads it back and compares it with what is
 * expected. Tags differ between runs, so text() and xml() put # in their place before they return;
 * a test that needs the real ones reads written() before the next dump overwrites the file. The
 * later tests follow references from entity to entity in the XML and make dumps fail, which must
 * give the right error and leave nothing behind in the body.
 */
#include "XT.h"

#include <Xml.h>

#include <regex>
#include <set>

namespace {

class Dump : public XTTest {
  protected:
    /// With # for every tag, which changes from run to run.
    std::string withoutTags(const char* before) const {
        // Takes four digits or more, so the short numbers in guid1 and mon1 stay. The $1 puts back
        // what stood before the tag: id1234 becomes id#.
        return std::regex_replace(written(), std::regex(std::string("(") + before + ")[0-9]{4,}"), "$1#");
    }
    std::string text(VorXTBody* body) {
        EXPECT_TRUE(body->print(VorMILLIMETERS, file.c_str(), error)) << error;
        return withoutTags("[a-zA-Z] \\{ ");
    }
    std::string xml(VorXTBody* body) {
        EXPECT_TRUE(body->printXML(VorMILLIMETERS, file.c_str(), error)) << error;
        // Parsed as it was written, with the real tags still in it.
        EXPECT_TRUE(isXml(written()));
        return withoutTags("id");
    }
    // Cuts 15 blanks from each line that has them, the depth at which a face's surface starts in
    // the text. Expected pieces can then be written from the margin; lines with less indent stay
    // as they are.
    static std::string unindented(const std::string& lines) {
        return std::regex_replace(lines, std::regex("\n {15}"), "\n");
    }
};

TEST_F(Dump, TheTextOfADisc) {
    // The dump is in millimetres, so the height 0.5 has to come out as 500 and the radius 0.25 as
    // 250, while directions keep their length of 1.
    const Ptr<VorXTFace> disc = face(plane({0, 0, 0.5}), 1, {{{ring({0, 0, 0.5}, 0.25), 1}}});
    disc->setEntityId(7, error);
    disc->setXTMaterial(color(1, 0.5, 0), error);
    disc->addEntityMoniker(F::createXTEntityMoniker(3, guid()));
    const Ptr<VorXTBody> body = F::createXTBody(error);
    body->addChild(F::createXTRegion(error), error);
    child<VorXTRegion>(body.get(), 0)->addChild(shellOf({disc}, 1), error);
    body->addBodyMoniker(F::createXTBodyMoniker(42, "host"));
    VorEnvironment::setOption(VorEnvironment::VorEXPORT_ISO_UNIT_LABELS, 1);
    const std::string all = text(body);
    EXPECT_THAT(all, testing::StartsWith("# Vor ascii body v1.0\n# file: " + file +
                                         "\n\nVorXTBody { #\n localUnits "));
    // The comparison starts after the line with the units, whose text is left open. The literal is
    // broken up where a line of the dump ends in a blank, as after "VorGuid {"; the compiler joins
    // the pieces again, so these blanks are part of what is compared.
    EXPECT_EQ(all.substr(all.find("   Generate")), R"(   Generate texture coordinates = 0
   Write nominal geometry = 0
   Number of regions = 1
   VorXTRegion { #
      Solidity = 0
      Number of shells = 1
      VorXTShell { #
         Number of facades = 1
         Number of edges = 0
         VorXTFacade { #
            Sense = 1
            VorXTFace { #
               Entity ID = 7
               Color  = [1, 0.5, 0, 1]
               Number of loops = 1
               Sense = 1
               VorXTPlane { #
                  Location   = ( 0, 0, 500 )
                  Reference  = ( 1, 0, 0 )
                  Axis       = ( 0, 0, 1 )
               } # end VorXTPlane
               VorXTLoop { #
                  Number of fins = 1
                  VorXTFin { #
                     Sense = 1
                     Interval = [ 0, 0 ]
                     VorXTEdge { #
                        Precision = 5e-09
                        Sense = 1
                        VorXTCircle { #
                           Location = ( 0, 0, 500 )
                           Reference = ( 1, 0, 0 )
                           Axis = ( 0, 0, 1 )
                           Radius = 250
                        } # end VorXTCircle
                     } # end VorXTEdge
                  } # end VorXTFin
               } # end VorXTLoop
               VorXTEntityMoniker { )"
                                                   R"(
                  EntityId = 3
                  VorGuid { )"
                                                   R"(
                     GUID = {01234567-89ab-cdef-0123-456789abcdef}
                  } end VorGuid
               } end VorXTEntityMoniker
            } # end VorXTFace
         } # end VorXTFacade
      } # end VorXTShell
   } # end VorXTRegion
   VorXTBodyMoniker { )"
                                                   R"(
      Body Id = 42
      Application Name = host
   } end VorXTBodyMoniker
} # end VorXTBody
)");
}

TEST_F(Dump, SplinesAndSurfacesOnCurves) {
    // Four points of three numbers, two rows of two for the patch. The last one, (1, 1, 2), lifts
    // a corner and is dumped as 1000, 1000, 2000. The polyline below takes only the first two
    // points.
    const double poles[] = {0, 0, 0, 0, 1, 0, 1, 0, 0, 1, 1, 2}, knots[] = {0, 1};
    const int twice[] = {2, 2};
    const Vec beside{2, 0, 0};
    VorXTBSurf* patch = F::createXTBSurf(1, 1, 2, 2, 3, false, poles, 2, 2, twice, twice, knots, knots, false,
                                         false, false, false, error);
    VorXTSpun* spun = F::createXTSpun(F::createXTLine(origin.data(), alongZ.data(), error), beside.data(),
                                      alongZ.data(), error);
    const Ptr<VorXTEdge> edge = F::createXTEdge(error);
    edge->setCurve(F::createXTPolyline(2, poles, 0, 0.5, error), error);
    const Ptr<VorXTBody> body = solid({{face(patch, 1, {{{edge, 1}}}), face(spun, 1, {})}});
    // Both dumps go to the same file. The text is read back before the XML overwrites it, since
    // declarators are worked off from left to right.
    const std::string lines = unindented(text(body)), elements = xml(body);
    EXPECT_THAT(lines, HasSubstr(R"(
   Control points             = { 0, 0, 0,
                                  0, 1000, 0,

                                  1000, 0, 0,
                                  1000, 1000, 2000 }
   U number of unique knots   = 2
   V number of unique knots   = 2
   U knot multiplicity        = { 2, 2 }
)"));
    EXPECT_THAT(lines, HasSubstr("} # end VorXTLine\n   Location = (2, 0, 0)\n   Axis     = (0, 0, 1)\n"));
    EXPECT_THAT(lines, HasSubstr("Segments = ( 0, 0, 0, 0, 1000, 0 )"));
    EXPECT_THAT(elements, HasSubstr("isVClosed=\"false\">\n<plm:UKnots>0 1</plm:UKnots>\n"));
    EXPECT_THAT(
        elements,
        HasSubstr("<Spun id=\"id#\" curveRef=\"#id#\" axis=\"0 0 1\" origin=\"2000 0 0\"/>\n<plm:Line "));
    EXPECT_THAT(
        elements,
        HasSubstr(
            "closed=\"false\" startT=\"0.5\"><plm:Points>\n0 0 0 0 1000 0</plm:Points></plm:Polyline>\n"));
}

TEST_F(Dump, TheXmlHasEachEntityOnceAndEveryReferenceLeadsToOne) {
    const Ptr<VorXTBody> body = prism();
    // It must not use up a number: the GUID that the moniker refers to is still expected as guid1.
    VorEntityFactory::getGuidManager()->createGuid(VorEntity::VorGUID, "a plain one, which has no number");
    // Brackets, quotes and an ampersand, which break the XML unless the dump escapes them; xml()
    // would notice.
    body->addBodyMoniker(F::createXTBodyMoniker(1, "<\"R&D\">"));
    facesOf(body)[2]->addEntityMoniker(F::createXTEntityMoniker(3, guid()));
    facesOf(body)[2]->setMaterial(VorEntityFactory::createMaterial(), error);
    facesOf(body)[2]->setNameId(11);
    // whole keeps the real tags. In first they have all become #, so a reference could not be
    // matched to its entity there.
    const std::string first = xml(body), whole = written();
    // A multiset keeps doubles, so a count of 1 rules out both an entity written twice and a
    // reference that leads nowhere.
    std::multiset<std::string> ids;
    const std::regex id(" id=\"(\\w+)\""), reference("#(\\w+)");
    for (std::sregex_iterator at(whole.begin(), whole.end(), id), end; at != end; ++at) ids.insert((*at)[1]);
    for (std::sregex_iterator at(whole.begin(), whole.end(), reference), end; at != end; ++at)
        EXPECT_EQ(ids.count((*at)[1]), 1u) << at->str();
    EXPECT_THAT(first, HasSubstr("<Face id=\"id#\" name=\"11\" sense=\"true\" surfaceRef=\"#id#\" "
                                 "loopRefs=\"#id#\" monikerRefs=\"#mon1\">\n<plm:Material ambient="));
    EXPECT_THAT(first, HasSubstr("<EntityMoniker id=\"mon1\" entityId=\"3\" guidRef=\"#guid1\"/>"));
    EXPECT_THAT(
        first,
        HasSubstr("<Vertex id=\"id#\" pointRef=\"#id#\"/>\n<Point id=\"id#\" position=\"1000 0 0\"/>"));

    // On Linux this device can be opened, but writing to it fails as on a full disk, so the dump
    // starts and then breaks off.
    if (std::filesystem::exists("/dev/full")) { // a dump that breaks off leaves no marks behind
        EXPECT_FALSE(body->printXML("/dev/full", error));
        EXPECT_EQ(error, 1001);
    }
    const std::string second = xml(body);
    // An entity still marked as written by the failed dump would be left out here, and the two
    // would differ. What stands before the header is not compared.
    EXPECT_EQ(second.substr(second.find("<Header")), first.substr(first.find("<Header")));
}

TEST_F(Dump, ADumpThatBreaksOffSaysSo) {
    const Ptr<VorXTBody> body = cylinder();
    EXPECT_FALSE(body->print("/nowhere/at/all", error));
    EXPECT_EQ(error, 1001);
    // Only one of the two fins lets go of the edge, so the body no longer fits together and both
    // dumps must stop with the same error.
    child<VorXTFin>(child<VorXTLoop>(facesOf(body)[1], 0), 0)
        ->deleteEdge(error); // the wall's fin still names it
    EXPECT_FALSE(body->print(file.c_str(), error));
    EXPECT_EQ(error, 11102);
    EXPECT_FALSE(body->printXML(file.c_str(), error));
    EXPECT_EQ(error, 11102);
    // Even a dump that breaks off has to close its open elements, so that the file can still be
    // parsed.
    EXPECT_TRUE(isXml(written()));
}

} // namespace
