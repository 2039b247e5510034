#include <quill/JtBrep/tessellation/JtParaXYZCurveTessellator.h>

template <class T> void JtPara3DCurveTessellator<T>::reset() {
    if (!curve) Jt::throwStdException(JtSTATE);
    points.clear();
    params.clear();
}

template <class T> void JtParaXYZCurveTessellator<T>::reset() {
    JtPara3DCurveTessellator<T>::reset();
    _breakParams.clear();
    _breakPoints.clear();
    _segments.clear();
}

template <class T> JtVec3<T> JtParaXYZCurveTessellator<T>::at(T t) const {
    JtVec3<T> p;
    this->curve->evaluate(t, p);
    return p;
}

template <class T> void JtParaXYZCurveTessellator<T>::tessellate() {
    auto& [angular, chordal, longest, cosAngular, point] = _tests;
    angular = this->angularTol;
    chordal = this->chordalTol;
    longest = this->lengthTol;
    cosAngular = std::cos(angular);
    point = this->curve->tolerance();

    JtVec<T> own;
    this->curve->getGrevilleParams(own);
    if (own.size() < 2) Jt::throwStdException(JtSTATE);
    _breakParams.assign(own.begin(), own.end());
    _required.swap(this->requiredParams);
    this->requiredParams.clear();
    _leastStep = T(quill::leastStep(own.size())) * width();
    anchorRequired();
    thinBreaks();
    pushSegments();
    if (!_tests.seeChords(_breakPoints)) _leastStep = T(quill::leastTurn) * width();

    this->points.assign(1, _breakPoints.front());
    this->params.assign(1, _breakParams.front());
    while (!_segments.empty()) {
        const CurveSegment segment = _segments.back();
        _segments.pop_back();
        refineSegment(segment);
    }
    if (angular > 0) smoothAngles();
}

/// The required parameters get the ends of the curve around them, and lose those that lie too close to the
/// one before or outside.
template <class T> void JtParaXYZCurveTessellator<T>::anchorRequired() {
    const T start = _breakParams.front(), end = _breakParams.back();
    T last = start;
    std::erase_if(_required, [&](T t) {
        if (!(t - last > _leastStep && end - t > _leastStep)) return true;
        last = t;
        return false;
    });
    _required.insert(_required.begin(), start);
    _required.push_back(end);
}

/// Of the curve's own parameters, those too close to each other or to a required one go.
template <class T> void JtParaXYZCurveTessellator<T>::thinBreaks() {
    std::vector<T> breaks(_required.begin(), _required.end());
    T last = _breakParams.front();
    for (std::size_t i = 1, next = 1; i + 1 < _breakParams.size(); ++i) {
        const T t = _breakParams[i];
        while (next + 1 < _required.size() && _required[next] < t) ++next;
        last = std::max(last, _required[next - 1]);
        if (!(t - last >= _leastStep && _required[next] - t >= _leastStep)) continue;
        breaks.push_back(t);
        last = t;
    }
    std::sort(breaks.begin(), breaks.end());
    _breakParams.swap(breaks);
}

/// One segment between every two required parameters, the first on top of the stack.
template <class T> void JtParaXYZCurveTessellator<T>::pushSegments() {
    _breakPoints.resize(_breakParams.size());
    for (std::size_t i = 0; i < _breakParams.size(); ++i) _breakPoints[i] = at(_breakParams[i]);
    int end = int(_breakParams.size()) - 1;
    for (std::size_t r = _required.size() - 1; r-- > 0;) {
        const int start = r == 0
                              ? 0
                              : int(std::lower_bound(_breakParams.begin(), _breakParams.end(), _required[r]) -
                                    _breakParams.begin());
        _segments.push_back(
            {_breakParams[start], _breakPoints[start], start, _breakParams[end], _breakPoints[end], end});
        end = start;
    }
}

template <class T> void JtParaXYZCurveTessellator<T>::refineSegment(const CurveSegment& s) {
    const auto accept = [&] {
        this->points.push_back(s.p1);
        this->params.push_back(s.t1);
    };
    const auto split = [&](T t, const JtVec3<T>& p, int i) {
        _segments.push_back({t, p, i, s.t1, s.p1, s.i1});
        _segments.push_back({s.t0, s.p0, s.i0, t, p, i});
    };
    const auto quartersHold = [&] { // one point in the middle doesn't show an S
        const T quarter = (s.t1 - s.t0) / 4;
        return !(_tests.chordal > 0) ||
               (_tests.chord(s.p0, at(s.t0 + quarter), s.p1) && _tests.chord(s.p0, at(s.t1 - quarter), s.p1));
    };
    const T leastTurn = T(quill::leastTurn) * width();
    bool good = true;
    if (s.i0 >= 0 && s.i1 >= 0) { // the breaks in between show whether the segment will do
        JtVec3<T> previous = s.p0;
        T path = 0;
        for (int k = s.i0 + 1; k < s.i1 && good; ++k) {
            const JtVec3<T>& q = _breakPoints[k];
            const bool isNear = std::min(_breakParams[k] - s.t0, s.t1 - _breakParams[k]) < leastTurn;
            good = _tests.chord(s.p0, q, s.p1) && (isNear || _tests.angle(s.p0, q, s.p1));
            path += length(q - previous);
            previous = q;
        }
        good = good && _tests.path(path + length(s.p1 - previous));

        // They also serve for splitting, unless they lie so close to an end that the rest
        // would be hardly shorter than the whole.
        const T zone = T(0.15) * (s.t1 - s.t0);
        int low = s.i0 + 1, high = s.i1 - 1;
        while (low < s.i1 && _breakParams[low] - s.t0 <= zone) ++low;
        while (high > s.i0 && s.t1 - _breakParams[high] <= zone) --high;
        if (low <= high) {
            const int middle = (low + high) / 2;
            return good && quartersHold() ? accept()
                                          : split(_breakParams[middle], _breakPoints[middle], middle);
        }
    }
    const T t = (s.t0 + s.t1) / 2;
    if (!(s.t1 - s.t0 > _leastStep) || !(s.t0 < t && t < s.t1)) return accept();
    const JtVec3<T> p = at(t);
    good = good && _tests.chord(s.p0, p, s.p1) &&
           (!(s.t1 - s.t0 > leastTurn) || _tests.angle(s.p0, p, s.p1)) &&
           _tests.path(length(p - s.p0) + length(s.p1 - p));
    good&& quartersHold() ? accept() : split(t, p, -1);
}

/// Replaces samples at which the chords turn too much by two beside them. Required ones stay where they are.
template <class T> void JtParaXYZCurveTessellator<T>::smoothAngles() {
    JtVec<JtVec3<T>>& points = this->points;
    JtVec<T>& params = this->params;
    const T narrow = T(quill::leastTurn) * width(); // a corner of the curve stays one
    for (std::size_t i = 0; i + 2 < points.size();) {
        if (!(params[i + 2] - params[i] > narrow) || _tests.angle(points[i], points[i + 1], points[i + 2]) ||
            std::binary_search(_required.begin(), _required.end(), params[i + 1])) {
            ++i;
            continue;
        }
        const T s0 = params[i], s1 = params[i + 1], s2 = params[i + 2];
        const T before = s0 + (s1 - s0) * 2 / 3, after = s1 + (s2 - s1) / 3;
        const JtVec3<T> beside[] = {at(before), at(after)};
        // They must not cut off a corner, and make none any flatter.
        if (!_tests.chord(beside[0], points[i + 1], beside[1]) ||
            !_tests.angle(at(s1 - (s1 - s0) / 200), points[i + 1], at(s1 + (s2 - s1) / 200))) {
            ++i;
            continue;
        }
        params[i + 1] = before;
        points[i + 1] = beside[0];
        params.insert(params.begin() + i + 2, after);
        points.insert(points.begin() + i + 2, beside[1]);
        if (i > 0) --i;
    }
}

template class JtPara3DCurveTessellator<float>;
template class JtPara3DCurveTessellator<double>;
template class JtParaXYZCurveTessellator<float>;
template class JtParaXYZCurveTessellator<double>;
