// What a dimension measures, and on which side of that.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <vector>

#include "host/modeler/topology.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionMemory.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn2DGeometry.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn3DGeometry.h"

// An element that a dimension measures, and where it hangs on that.
struct MeasuredElement {
  MeasuredElement(const DimensionParts& parts, int number);  // from 1
  HRESULT Measure(const DimensionParts& parts);              // as the view shows it now
  bool IsOutline() const;                                    // of a round face, and not its axis
  bool IsAtExtremity() const;
  // From the other one, as it shows on the plane once it was measured. None: it hangs elsewhere.
  std::optional<QORMathVector> FindWayToExtremity(const QORMathPlane& plane) const;
  // Once it was measured at an end of its line, or where a curve runs along a direction: all that EndCorners may call
  // the two, first what it does for a new one.
  struct Corners {
    EndCorners Choose(const EndCorners& before) const;  // the same as before, as long as they are called so
    std::optional<bool> AreExchanged(const EndCorners& before) const;  // none: they don't tell
    std::vector<std::uint32_t> own, other;
  };
  Corners FindCorners(const QORMathPlane& plane) const;
  // What the line ends at in its part, once it was measured: corners, or edges of the face that shows it. Also the ends
  // of all its pieces, where others have parted it.
  struct LineEnd {
    QORMathPoint place;
    QORCell_var cell;
  };
  std::vector<LineEnd> ListEnds() const;

  QORBaseUnknown_var element;
  QORIDrwConnector_var connector;  // null: it is drawn in the view itself
  QORAnnAssociativity record;
  QORAnn2DGeometry flat;  // this and the next one once it was measured
  QORAnn3DGeometry inSpace;
};

int CountDrawnLines(const DimensionParts& parts);  // of its elements, those that are drawn in the view itself

// Connectors with geometry of their own, such as isolated ones have, or on elements of the drawing, don't.
bool FollowsPart(const QORIDrwConnector_var& connector);

// Both elements, as these planes show them. Two components may lie in the same axes: those of parts that were drawn
// where they belong in the assembly.
bool AreOfOneComponent(const DimensionParts& parts, const SeenPlanes& planes);
// Of the assembly that has both of their components: 1 and 2 in turn. 0: there is none. Where it is no mirror image,
// its components may as well have moved past each other, or have turned.
enum class Hand { Any, MirrorImage };
std::uint32_t FindHandOfAssembly(const DimensionParts& parts, Hand hand = Hand::Any);

// Where the dimension hangs on its elements is stored with these, and read from there. Taken back unless it could be
// measured, so that the next computation starts from the same.
class KeptRecords {
 public:
  explicit KeptRecords(const DimensionParts& parts);
  explicit KeptRecords(const QORListValQORBaseUnknown_var& elements);
  KeptRecords(const KeptRecords&) = delete;
  ~KeptRecords();
  void LetGo() { records_.clear(); }

 private:
  std::vector<std::pair<QORIDrwConnector_var, QORAnnAssociativity>> records_;
};

// Left becomes right there, and right left.
void ExchangeSides(const QORIDrwConnector_var& connector, int QORAnnAssociativity::*side, int left, int right);
// From behind, the left side of a shaft shows on the right.
void MirrorOutline(const QORIDrwConnector_var& connector);
// A length or angle on an outline of a round face stays on the side of its axis that it was made on, however the view,
// the component or the face has turned since. A distance returns there only in another revision of its part: else its
// near and far sides tell. Has to be remembered: the way there. None: it lies elsewhere.
//
// Leave: where a way on its component would lead, had this one not moved. None: it hasn't moved alone. When that shows
// the same outline, the component has turned about this axis, and what lies in another one is measured from there as
// before.
MeasuredLine ReturnToOutline(const DimensionParts& parts, int element, const MeasuredLine& before,
                             const std::function<std::optional<QORMathVector>(const QORMathVector&)>& leave = {});
// A pin that leans again has its sides as lines.
void ReturnToOutlines(const DimensionParts& parts);
// Where an edge ended it may start when faces beside it have become one, or its part is the mirror image of what it
// was: a distance stays at the same end.
void ReturnToEnds(const DimensionParts& parts, const MeasuredSides& before);
