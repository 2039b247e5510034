/*
 * Samples a surface on a regular grid over its parameter box and refines that grid until its tests
 * ask for no more steps or the limit is reached. Each round fills the points and normals anew,
 * measures the grid lines in both directions and raises the step counts by the factors found.
 * Samples run through v first, so sample (i, j) stands at i * (nv + 1) + j, and the strides passed
 * to growth() rely on that order.
 */
#include <quill/JtBrep/tessellation/JtParaSurfTessellator.h>

template <class T> void JtParaBrepSurfUniTessellator<T>::reset() {
    JtParaSurfTessellator<T>::reset();
    uValues.clear();
    vValues.clear();
    uvSamples.clear();
    points.clear();
    normals.clear();
}

template <class T> void JtParaBrepSurfUniTessellator<T>::tessellate() {
    if (!this->surface) Jt::throwStdException(JtSTATE);
    _tests.chordal = this->chordalTol;
    _tests.point = this->surface->tolerance();
    int nu = 1, nv = 1;
    do sampleGrid(nu, nv);
    while (checkGrid(nu, nv));
}

template <class T> void JtParaBrepSurfUniTessellator<T>::sampleGrid(int nu, int nv) {
    const Jt::UVBox<T>& box = this->paramBox;
    const auto spread = [](JtVec<T>& values, int n, T low, T high) {
        values.clear();
        for (int i = 0; i < n; ++i) values.push_back(low + (high - low) / T(n) * T(i));
        // The end is added as it is, so rounding can't miss the border: 0 to 1 in 4 steps gives 0,
        // 0.25, 0.5, 0.75, then 1.
        values.push_back(high);
    };
    spread(uValues, nu, box.min[0], box.max[0]);
    spread(vValues, nv, box.min[1], box.max[1]);
    uvSamples.clear();
    for (T u : uValues)
        for (T v : vValues) uvSamples.push_back({u, v});
    points.resize(uvSamples.size());
    normals.resize(uvSamples.size());
    for (std::size_t k = 0; k < uvSamples.size(); ++k)
        this->surface->evaluateNormal(uvSamples[k], points[k], normals[k]);
}

/// Stricter than the test of adaptive grids: the foot of the sample must lie between the ends.
template <class T>
bool JtParaBrepSurfUniTessellator<T>::segmentChordTest(const JtVec3<T>& p0, const JtVec3<T>& q,
                                                       const JtVec3<T>& p1) const {
    // On a closed line both ends may coincide; d would then be about zero and the division
    // useless, so the foot isn't tested.
    if (!_tests.coincide(p0, p1)) {
        const JtVec3<T> d = p1 - p0;
        const T t = dot(q - p0, d) / dot(d, d);
        if (!(t >= 0 && t <= 1)) return false;
    }
    return _tests.chord(p0, q, p1);
}

/// By how much a direction of n steps has to be finer, over all its lines; 0 when it will do.
template <class T>
T JtParaBrepSurfUniTessellator<T>::growth(int n, int stride, int lines, int lineStride) const {
    T longest = 0;
    bool good = true;
    for (int line = 0; line < lines; ++line)
        for (int i = 0; i < n; ++i) {
            const int k = line * lineStride + i * stride;
            const JtVec3<T>&p0 = points[k], &p1 = points[k + stride];
            if (this->lengthTol > 1)
                longest = std::max(longest, std::ceil(length(p1 - p0) / this->lengthTol));
            // One failed chord settles the chord result, but the loop goes on because a later
            // segment may still raise `longest`.
            if (!good || !(_tests.chordal > 0)) continue;
            // A single step has no inner sample to test, so the surface is evaluated halfway in
            // parameter space. With more steps, each inner sample is tested against the chord
            // between its neighbours.
            if (n == 1) {
                JtVec3<T> middle;
                this->surface->evaluate((uvSamples[k] + uvSamples[k + stride]) * T(0.5), middle);
                good = segmentChordTest(p0, middle, p1);
            } else if (i + 1 < n) {
                good = segmentChordTest(p0, p1, points[k + 2 * stride]);
            }
        }
    return std::max(longest, good ? T(0) : T(1.2));
}

template <class T> bool JtParaBrepSurfUniTessellator<T>::checkGrid(int& nu, int& nv) const {
    constexpr int limit = 1000; // in case a tolerance can't be met
    // Both factors must be measured before either count changes, since the strides describe the
    // grid as it was sampled.
    const T fu = growth(nu, nv + 1, nv + 1, 1), fv = growth(nv, 1, nu + 1, nv + 1);
    const int before = nu + nv;
    // Rounding up makes even a small factor add a step: 2 steps times 1.2 give 3. At the limit the
    // count stays put, which ends the loop.
    if (fu > 1) nu = int(std::min(std::ceil(T(nu) * fu), T(limit)));
    if (fv > 1) nv = int(std::min(std::ceil(T(nv) * fv), T(limit)));
    return nu + nv > before;
}

template class JtParaBrepSurfUniTessellator<float>;
template class JtParaBrepSurfUniTessellator<double>;
