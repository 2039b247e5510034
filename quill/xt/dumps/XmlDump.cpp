/*
 * Writes a body as a flat XML document whose elements refer to each other by id. The free printXML
 * opens the file and runs an XmlDump, which writes the header, numbers the moniker guids, walks
 * the body and closes the root element. A write gathers what may fail, begins its element, adds
 * attributes and closes it before below goes on to the next entities. Ids come from entity tags,
 * or for monikers from a table filled on first mention, and a record of visits keeps shared
 * entities from being written twice.
 */
#include <quill/attributes/VorMaterial.h>
#include <quill/core/VorEntityFactory.h>
#include <quill/core/VorGuidManager.h>
#include <quill/core/VorVersion.h>
#include <quill/core/VorXTMonikerGuid.h>
#include <quill/core/entities/_VorGuidManagerImpl.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/xt/attributes/_VorXTMaterial.h>
#include <quill/xt/dumps/Dump.h>
#include <quill/xt/session/XTCall.h>

#include <algorithm>
#include <ctime>
#include <iomanip>
#include <sstream>
#include <unordered_map>

using namespace quill;

namespace {

// Namespaces are names, not places: a build may set those that its tools expect.
#ifndef QUILL_XT_DUMP_HOST
#define QUILL_XT_DUMP_HOST "http://quill.example"
#endif
#ifndef QUILL_PLM_SCHEMA_HOST
#define QUILL_PLM_SCHEMA_HOST "http://plm.example"
#endif

/// One flat element for each entity, which names the others by their ids. An entity is asked before its
/// element begins, so that the document stays well-formed whatever fails.
class XmlDump final : public Dump {
  public:
    // The flag stays on the stream when the file is opened later, so a bool attribute such as
    // isSolid reads true or false and not 1 or 0.
    explicit XmlDump(XTUnits units) : Dump(units, "printXML") { _out << std::boolalpha; }

    int run(const VorXTBody& body) {
        prologue(body);
        // The guids must be numbered before the walk, because the entity monikers look their
        // numbers up. Without a manager the table stays empty and no guidRef is written.
        if (const VorGuidManager* manager = VorEntityFactory::getGuidManager()) {
            manager->impl()->printXML(_out, &_error, 0);
            // Counts only the guids of this type, from 1: if the first two in the list are of
            // another type, the third gets number 1.
            for (const VorGuid* guid : manager->impl()->guids)
                if (guid->isOfType(VorEntity::VorXTMONIKERGUID)) _guids.emplace(guid, int(_guids.size()) + 1);
        }
        walk(&body);
        _out << "</XTBodyDump>";
        return close();
    }

  private:
    void prologue(const VorXTBody& body) {
        // The clock is read once, so date and time belong to the same moment. The result of
        // localtime lives in a shared buffer, hence the copy.
        const std::time_t seconds = std::time(nullptr);
        const std::tm now = *std::localtime(&seconds);
        _out << "<?xml version=\"1.0\" encoding=\"utf-8\"?>\n<XTBodyDump";
        attribute("xmlns", QUILL_XT_DUMP_HOST "/schemas/QuillXTBodyDump");
        attribute("schemaVersion", "6.0");
        attribute("xmlns:plm", QUILL_PLM_SCHEMA_HOST "/Schemas/PLMXMLSchema");
        attribute("author", "Quill");
        _out << "\ndate=\"" << std::put_time(&now, "%Y-%m-%d") << '"';
        attribute("time", std::put_time(&now, "%H:%M:%S"));
        attribute("version", "1.5");
        attribute("localUnits", unitsName());
        _out << ">\n<Header id=\"id1\"";
        reference("traverseRootRefs", &body);
        _out << ">\n<plm:Application id=\"id2\" name=\"Quill\"";
        attribute("version", VorVersion::version(), ".", VorVersion::build());
        _out << "/>\n</Header>\n";
    }

    // The value is written as it stands. Text that may hold markup characters has to be escaped by
    // the caller, as the application name is.
    template <class... T> void attribute(std::string_view name, const T&... value) {
        _out << ' ' << name << "=\"";
        (_out << ... << value) << '"';
    }
    template <class Values> void numbers(std::string_view name, const Values& values) {
        _out << ' ' << name << "=\"";
        join(values, " ");
        _out << '"';
    }
    // A null entity leaves the attribute out, so callers pass their pointers unchecked.
    void reference(const char* name, const VorXTEntity* entity) {
        if (entity) attribute(name, "#id", tagOf(entity));
    }
    // Gives one attribute with blanks between the ids, such as "#id12 #mon1", and none for an
    // empty list. The entities in the list must not be null.
    template <class List> void references(const char* name, const List& list) {
        std::vector<std::string> ids;
        for (const VorXTEntity* entity : list)
            ids.push_back(entity->isOfType(VorEntity::VorXTENTITYMONIKER)
                              ? "#mon" + std::to_string(numberOf(entity))
                              : "#id" + std::to_string(tagOf(entity)));
        if (!ids.empty()) numbers(name, ids);
    }
    // The number is given on first mention, be it a reference or the moniker's own element. Later
    // calls find the entry and get the same number, since emplace does not replace it; this is
    // what makes monikerRefs and id agree.
    int numberOf(const VorXTEntity* moniker) {
        return _monikers.emplace(moniker, int(_monikers.size()) + 1).first->second;
    }

    // Leaves the tag open for attributes. The caller ends it with finish, or writes the bracket
    // itself if the element has content.
    void begin(const char* element, const VorXTEntity& entity) {
        _out << '<' << element;
        if (entity.isOfType(VorEntity::VorXTENTITYMONIKER))
            attribute("id", "mon", numberOf(&entity));
        else
            attribute("id", "id", tagOf(&entity));
        if (entity.nameId() != -1) attribute("name", entity.nameId());
    }
    // The element is closed before the walk goes on, so the entities below become siblings and not
    // children.
    void finish(const VorXTEntity& entity) {
        _out << "/>\n";
        below(entity);
    }

    // A getter that fails here leaves a value that says so.
    template <class T> void sense(const T& entity) {
        // The error goes to a local and not to the dump, which therefore continues. If the getter
        // leaves the value at 0, the attribute reads false.
        int value = 0, ignored = 0;
        entity.getSense(value, ignored);
        attribute("sense", value == 1);
    }
    template <class T> void entityId(const T& entity) {
        if (int id = -1, ignored = 0; entity.getEntityId(id, ignored) && id != -1) attribute("entityId", id);
    }
    template <class T> void precision(const T& entity) {
        // Asked twice: in metres to compare with the constant, and without a unit for the number
        // that is written. An entity with just the default precision gets no attribute.
        double metres = -1, value = -1;
        int ignored = 0;
        entity.getPrecision(VorMETERS, metres, ignored);
        entity.getPrecision(value, ignored);
        if (metres != MB_PRECISION) attribute("precision", value);
    }

    // An entity can be reached on several paths, for instance an edge from its shell and from its
    // fins; the first visit writes it and later ones are turned away.
    bool wants(const VorXTEntity& entity) override { return _visits.first(entity); }

    void write(const _VorXTBody& body) override {
        begin("Body", body);
        attribute("texCoordGeneration", body.flags.texCoords);
        attribute("writeNominalGeometry", body.flags.nominalGeometry);
        // Dividing by the scale brings the tolerance into the units of the dump: at a scale of
        // 0.001, 0.00001 becomes 0.01.
        attribute("cleaningTolerance", body.tolerance / scale(VorXTBody::className));
        references("regionRefs", body.regions);
        if (body.monikers.empty()) return finish(body);
        _out << ">\n";
        for (int number = 0; const VorXTBodyMoniker* moniker : body.monikers) {
            _out << "<Moniker";
            attribute("id", "bodyMon", ++number);
            attribute("entityId", impl(*moniker).id);
            if (!impl(*moniker).application.isEmpty())
                attribute("application", escapeXml(utf8(impl(*moniker).application)));
            _out << "/>\n";
        }
        _out << "</Body>\n";
        below(body);
    }

    void write(const _VorXTRegion& region) override {
        // The getter runs before begin, and its error is not kept: a region whose solidity it does
        // not set is written as not solid.
        bool solid = false;
        int ignored = 0;
        region.getSolid(solid, ignored);
        begin("Region", region);
        attribute("isSolid", solid);
        references("shellRefs", region.shells);
        finish(region);
    }

    void write(const _VorXTShell& shell) override {
        begin("Shell", shell);
        references("facadeRefs", shell.facades);
        references("edgeRefs", shell.edges);
        reference("vertexRef", shell.vertex);
        finish(shell);
    }

    void write(const _VorXTFacade& facade) override {
        begin("Facade", facade);
        sense(facade);
        reference("faceRef", facade.face);
        finish(facade);
    }

    void write(const _VorXTFace& face) override {
        begin("Face", face);
        entityId(face);
        attribute("sense", face.sense == 1);
        reference("surfaceRef", face.surface);
        references("loopRefs", face.loops);
        references("monikerRefs", face.monikers);
        // Either kind of material needs child elements, so only a face with neither can be closed
        // at once.
        const VorAttrib* color = face.attribs.get(0, VorEntity::VorXTMATERIAL);
        if (!color && !face.attribs.num(VorEntity::VorMATERIAL)) return finish(face);
        _out << ">\n";
        // Goes on until get answers null, so all materials of this type are written, each with its
        // four colours in the order of colorsOf.
        for (int index = 0; const VorAttrib* material = face.attribs.get(index, VorEntity::VorMATERIAL);
             ++index) {
            const char* const names[] = {"ambient", "diffuse", "specular", "emissive"};
            _out << "<plm:Material";
            for (int i = 0; const JtVec4f& rgba : colorsOf(static_cast<const VorMaterial&>(*material)))
                numbers(names[i++], rgba);
            _out << "/>\n";
        }
        // The XT colour has one value only, so it goes out as a further material with nothing but
        // a diffuse colour; the name "xt" tells it from the others.
        if (color) {
            _out << "<plm:Material name=\"xt\"";
            numbers("diffuse", JtVec4f(static_cast<const _VorXTMaterial*>(color)->color()));
            _out << "/>\n";
        }
        _out << "</Face>\n";
        below(face);
    }

    void write(const _VorXTLoop& loop) override {
        begin("Loop", loop);
        references("finRefs", loop.fins);
        reference("vertexRef", loop.vertex);
        finish(loop);
    }

    void write(const _VorXTFin& fin) override {
        double from = -1, to = -1;
        int ignored = 0;
        fin.getInterval(from, to, ignored);
        begin("Fin", fin);
        sense(fin);
        attribute("interval", from, ' ', to);
        reference("edgeRef", fin.edge);
        if (fin.curve) attribute("curveSense", fin.sense == 1);
        reference("curveRef", fin.curve);
        finish(fin);
    }

    void write(const _VorXTEdge& edge) override {
        // Here a failure counts for the dump, and the return before begin keeps a half-written
        // element out of the document. An answer of false without an error only leaves the
        // interval out.
        double from = 0, to = 0;
        const bool bounded = edge.getInterval(from, to, _error);
        if (failed()) return;
        begin("Edge", edge);
        entityId(edge);
        attribute("sense", edge.sense == 1);
        precision(edge);
        if (bounded) attribute("interval", from, ' ', to);
        reference("startSpokeRef", edge.start);
        reference("endSpokeRef", edge.end);
        reference("curveRef", edge.curve);
        finish(edge);
    }

    void write(const _VorXTSpoke& spoke) override {
        // This first call is for the error alone: sense asks again and would ignore it, by which
        // time the element has begun.
        if (int value = 0; !spoke.getSense(value, _error)) return;
        begin("Spoke", spoke);
        sense(spoke);
        reference("vertexRef", spoke.vertex);
        finish(spoke);
    }

    void write(const _VorXTVertex& vertex) override {
        if (double value = 0; !vertex.getPrecision(value, _error)) return;
        begin("Vertex", vertex);
        precision(vertex);
        reference("pointRef", vertex.point);
        finish(vertex);
    }

    void write(const _VorXTEntityMoniker& moniker) override {
        begin("EntityMoniker", moniker);
        attribute("entityId", moniker.id);
        // A moniker without a guid, or with one that is not in the table, gets no guidRef.
        if (const auto guid = _guids.find(moniker.guid()); guid != _guids.end())
            attribute("guidRef", "#guid", guid->second);
        finish(moniker);
    }

    void write(const VorXTGeometry& geometry, const XTClass& cls, XTValues* values) override {
        if (cls.type == VorEntity::VorXTMESH) return mesh(static_cast<const VorXTMesh&>(geometry));
        // Keeps the fitted values alive until the function ends, as values is only a plain pointer
        // to them. If the fit fails, values is null and the element is still closed properly, with
        // just its id and name.
        std::unique_ptr<XTValues> fitted;
        if (cls.type == VorEntity::VorXTICURVE) values = (fitted = approximate(tagOf(&geometry))).get();
        if (values && values->hasLengths()) values->toUnits(scale(cls.name));
        begin(cls.element, geometry);
        if (!values) return finish(geometry);
        // The order comes from the class's attribute names, not from the fields. A curve or
        // surface is written as a tag: surfaceRef gives "#id7", but parameterCurve, without the
        // Ref ending, gives "id7".
        for (const XTField* field : named(*values, cls.attributes))
            if (field->kind == XTField::curve || field->kind == XTField::surface)
                attribute(field->xml, std::string_view(field->xml).ends_with("Ref") ? "#id" : "id",
                          *std::get<int*>(field->value));
            else
                numbers(field->xml, *field);
        if (!*cls.lists) return finish(geometry);
        const bool tight = cls.type == VorEntity::VorXTPOLYLINE; // its lines break inside the list
        _out << (tight ? ">" : ">\n");
        for (const XTField* field : named(*values, cls.lists)) {
            _out << '<' << field->xml << (tight ? ">\n" : ">");
            join(*field, " ");
            _out << "</" << field->xml << (tight ? ">" : ">\n");
        }
        _out << "</" << cls.element << ">\n";
    }

    // Splits the names at blanks and finds the field for each. A name must match the xml name of
    // some field, because the result of the search is used unchecked. The pointers hold as long as
    // the values do.
    static std::vector<const XTField*> named(const XTValues& values, const char* names) {
        std::vector<const XTField*> fields;
        std::istringstream words(names);
        for (std::string name; words >> name;)
            fields.push_back(&*std::ranges::find(values.fields, name, &XTField::xml));
        return fields;
    }

    std::unique_ptr<XTValues> approximate(int curve) {
        MBL_bcurve* record = nullptr;
        // This sets record to the one inside the new values, so the kernel call below fills
        // exactly what the fields show.
        std::unique_ptr<XTValues> values = valuesOf(record);
        MBL_as_bcurve form = {.haveInterval = true, .interval = {0, 1}};
        // The answer is not looked at; the interval from 0 to 1 is what remains if the call does
        // not set another.
        MBL_CURVE_ask_interval(curve, form.interval);
        _error = MBL_CURVE_ask_as_bcurve(curve, form, *record);
        return _error ? nullptr : std::move(values);
    }

    void mesh(const VorXTMesh& surface) {
        int normals = MBL_MESH_normals;
        MBL_MESH_ask_normal_type(tagOf(&surface), {}, normals);
        const double metres = scale(VorXTMesh::className);
        // Facets are fetched in chunks, with 1000 as the maximum, so that a large mesh need not be
        // in memory at once. The last id of a chunk tells the next query where to go on; an empty
        // chunk or an error ends the loop, and the element is closed in both cases.
        MBL_facet_query query = {.normals = normals != MBL_MESH_no_normals, .maximum = 1000};
        begin("Mesh", surface);
        _out << ">\n";
        for (MBL_facets chunk;
             !(_error = MBL_MESH_ask_facets(tagOf(&surface), query, chunk)) && !chunk.facets.empty();
             chunk = {}) {
            for (MBL_facet& facet : chunk.facets) {
                for (double& coordinate : facet.positions) coordinate /= metres;
                _out << "<Facet";
                numbers("positions", facet.positions);
                if (query.normals) numbers("normals", facet.normals);
                _out << "/>\n";
            }
            query.first = chunk.facets.back().id;
        }
        _out << "</Mesh>\n";
    }

    XTVisits _visits;
    std::unordered_map<const VorXTEntity*, int> _monikers;
    std::unordered_map<const VorGuid*, int> _guids;
};

int printXML(const VorXTBody& body, XTUnits units, const VorString& outputFile, int& error) {
    XTCall call(body, "printXML", given(units), given("outputFile", outputFile), answered("error", error));
    XmlDump dump(units);
    // Unlike the text dump, this one looks at what open answers: without a file nothing is walked,
    // and a message is posted.
    if (dump.open(outputFile, "VorXTBodyInfo.xml")) return call.outcome(error, dump.run(body));
    post(VorInfo::VorERROR, "Unable to open printXML file.", lineEnd);
    return call.status(0);
}

} // namespace

int VorXTBody::printXML(VorUnits units, const VorString& outputFile, int& error) const {
    return ::printXML(*this, units, outputFile, error);
}
int VorXTBody::printXML(const VorString& outputFile, int& error) const {
    return ::printXML(*this, sessionUnits, outputFile, error);
}
