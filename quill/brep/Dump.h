#pragma once

#include <functional>
#include <iosfwd>

class VorPoint;
class VorString;
class VorSurface;
class VorUVCurve;
class VorXYZCurve;
class _VorCoedge;
class _VorFace;

// What the texts of B-reps and harnesses share.

namespace quill {

void dump(std::ostream& out, const VorPoint& point);
void dump(std::ostream& out, const VorUVCurve& curve);
void dump(std::ostream& out, const VorXYZCurve& curve);
void dump(std::ostream& out, const VorSurface& surface);

/// Of a piece that a B-rep lacks; a dump says it in the words of the count.
void warnOfMissing(const char* text);
bool isAtPole(const _VorCoedge& coedge, const _VorFace& face); ///< where its edge needs no curve

/// 0, with a warning under that heading, when the file can't be opened or written.
int dumpToFile(const char* heading, const VorString& name, const std::function<void(std::ostream&)>& write);

} // namespace quill
