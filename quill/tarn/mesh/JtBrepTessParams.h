#pragma once

/// How finely precise geometry is tessellated. Positive lengths are relative to the model's diagonal,
/// negative ones absolute; 0 sets no limit.
class JtBrepTessParams {
  public:
    /// What happens when the polygons of a face cross: 0 halves the angular tolerance down to 5 degrees.
    enum TessLogicType : int { tRefine = 0 };

    explicit JtBrepTessParams(float angular = 0, float chordal = 0, float length = 0, float angleThresh = 0,
                              float aspectThresh = 0, float minEdgeLength = 0, bool trimSuppression = false,
                              int tessLogicType = tRefine)
        : _angular(angular), _chordal(chordal), _length(length), _angleThresh(angleThresh),
          _aspectThresh(aspectThresh), _minEdgeLength(minEdgeLength), _trimSuppression(trimSuppression),
          _tessLogicType(tessLogicType) {}

    float angularTol() const { return _angular; } ///< in radians
    float chordalTol() const { return _chordal; }
    float lengthTol() const { return _length; }
    float angleThresh() const { return _angleThresh; }
    float aspectThresh() const { return _aspectThresh; }
    float minEdgeLength() const { return _minEdgeLength; }
    bool trimSuppression() const { return _trimSuppression; }
    int tessLogicType() const { return _tessLogicType; }

    void setAngularTol(float v) { _angular = v; }
    void setChordalTol(float v) { _chordal = v; }
    void setLengthTol(float v) { _length = v; }
    void setAngleThresh(float v) { _angleThresh = v; }
    void setAspectThresh(float v) { _aspectThresh = v; }
    void setMinEdgeLength(float v) { _minEdgeLength = v; }
    void setTrimSuppression(bool v) { _trimSuppression = v; }

  private:
    float _angular, _chordal, _length, _angleThresh, _aspectThresh, _minEdgeLength;
    bool _trimSuppression;
    int _tessLogicType;
};
