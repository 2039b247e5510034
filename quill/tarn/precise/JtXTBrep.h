#pragma once

#include <quill/tarn/base/JtBase.h>
#include <quill/tarn/base/Vectors.h>

class JtNode;
class JtTriStripSet;
class KivPartNode;
namespace Jt {
class XtBlock;

/// How finely kernel bodies are tessellated.
struct XtBrepTessParams {
    struct Limit {
        bool on = false;
        double value = 0;
    };
    bool absolute = false; ///< else the chord is a part of the model's size
    // Of each pair the first is the one that counts. Angles are radians.
    Limit chord{true, 0.001}, surfaceChord{true, 0.001}, planeChord{true, 0.001};
    Limit angle{true, 0.7853981633974483}, surfaceAngle{true, 0.7853981633974483};
    Limit longestEdge; ///< negative: a part of the model's size
    Limit longestChord;
    bool textureCoordinates = false;
};
} // namespace Jt

/// The kernel bodies of a part. It only names them: bodies that the library made end with the last container
/// or object that holds them, all others are their maker's. What comes from a file is decoded when a kernel
/// runs and somebody asks, for each container anew; until then, and when it doesn't decode, the bytes are
/// kept and go into the next file as they came. Lengths are metres.
class JtXTBrep : public JtBase {
  public:
    JT_TYPE(JtXTBrep, JtBase)
    JtXTBrep();
    JtXTBrep(const Jt::SharedPtr<Jt::XtBlock>& block, unsigned slot); ///< as it was read
    JtXTBrep(const JtXTBrep&);
    JtXTBrep& operator=(const JtXTBrep&) = delete;
    ~JtXTBrep() override;
    static int timesHeld(int tag); ///< by all containers that live
    static bool isHeld(int tag) { return timesHeld(tag) > 0; }
    static void keep(const JtVec<int>& tags); ///< until the kernel stops: a host knows them now
    static void endWithHolders(const JtVec<int>& tags);
    /// An object outside of containers holds these from now on, or no longer (-1).
    static void countObject(const JtVec<int>& tags, int more);
    /// Ends what has lost its last holder. Containers may end on any thread, so they leave this to those who
    /// may call the kernel.
    static void releaseUnheld();
    static Jt::SharedPtr<JtXTBrep> partXTBrep(const KivPartNode* node); ///< null when the node has none

    /// Bodies, or single faces or edges. False for a dead tag, and while bytes are held that don't decode: a
    /// new body would push them out of the file.
    bool appendXtPart(const JtVec<int>& tags, bool = true);
    bool getPart(JtVec<int>& tags) const; ///< false while bytes are held that don't decode
    bool removePart(int tag);             ///< the body lives on
    void removeAllParts();                ///< drops such bytes too
    void exchangePart(int tag, int copy); ///< for one that is equal
    int numBodies() const;
    std::size_t numStoredBytes() const;
    /// Whether its bodies are still those of the file. A later run of the kernel has others of the same.
    bool isAsRead() const { return bool(_block); }
    bool hasContent() const { return numStoredBytes() || numBodies(); }
    int numFacetBody() const;                      ///< bodies with a face on a mesh
    bool getBBox(JtBox3f&) const;                  ///< false and untouched without bodies
    bool indexedFaceList(JtVec<int>& faces) const; ///< body by body; a face's place is its face group

    using XtBrepTessParams = Jt::XtBrepTessParams;
    struct XtBrepTessFault {
        int entity, state;
    };
    using XtBrepTessError = JtVec<XtBrepTessFault>;
    static void initializeAbsTessParam(XtBrepTessParams& params); ///< absolute, with longestChord at 1 metre
    /// One set with normals, in which face group i holds face i. A face that failed has an empty group and
    /// stands in `errors`. May raise.
    bool getSingleShape(const XtBrepTessParams&, Jt::SharedPtr<JtTriStripSet>&,
                        XtBrepTessError& errors) const;

    /// What the file says of its faces beside it. It passes on with bytes that nobody has decoded.
    std::vector<Jt::SharedPtr<JtNode>> looks;

    /// One object for all parts that shared their data in the file, else null. Hold it while it is a key.
    const Jt::RefCounted* geometrySharingKey() const;
    /// Containers that are linked to the same one are saved in one block; null cuts the link.
    void setMultiXTBrep(JtXTBrep* shared) { _multi = shared; }
    JtXTBrep* multiXTBrep() const { return _multi.get(); }

    /// For the writer of files: the block that still stands for it, or null when its bodies have to be saved.
    Jt::SharedPtr<Jt::XtBlock> undecodedBlock(unsigned& slot) const;

    static bool _bWriteNominalGeom; ///< makes no difference: both curves of an edge are saved

    // A host's own functions for reading and writing bodies. They are kept and never called.
    static bool (*pfXtMemoryRelCB)(void*);
    static bool (*pfXtReadCB)(int&, int*&);
    static bool (*pfXtReleaseCB)(int, const int*);
    static bool (*pfXtVersionCB)(int&, int&, int&);
    static bool (*pfXtWriteCB)(int, const int*, bool);

  private:
    bool decode() const;
    void hold(JtVec<int> tags) const;

    mutable JtVec<int> _tags;
    mutable unsigned _run = 0; // the run of the kernel that the tags belong to
    mutable bool _unreadable = false;
    Jt::SharedPtr<Jt::XtBlock> _block; // until the list is edited
    unsigned _slot = 0;
    Jt::SharedPtr<JtXTBrep> _multi;
};

// Plain file access in the form that a host's kernel takes. `error` is 0 when all went well.
void startFileFrustrum(int* error);
void stopFileFrustrum(int* error);
void openReadFrustrumFile(const int* guise, const int* format, const char* name, const int* nameLength,
                          const int* skipHeader, int* handle, int* error);
void openWriteFrustrumFile(const int* guise, const int* format, const char* name, const int* nameLength,
                           const char* header, const int* headerLength, int* handle, int* error);
void closeFrustrumFile(const int* guise, const int* handle, const int* action, int* error);
void readFromFrustrumFile(const int* guise, const int* handle, const int* most, char* buffer, int* read,
                          int* error);
void writeToFrustrumFile(const int* guise, const int* handle, const int* count, const char* buffer,
                         int* error);
