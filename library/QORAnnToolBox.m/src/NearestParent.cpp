// Choice among the parents of an annotation.
#include <cmath>

#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnParent.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnTopoServices.h"

namespace {

// The parents are const, so the 2D data is computed on a copy and the caller's parent stays as it
// was.
QORAnn2DGeometry GetShown(const QORAnnParent& parent) {
  QORAnnParent copy = parent;
  QORAnn2DGeometry shown;
  copy.Compute2DDataFor3DParent();
  copy.Get2DGeometry(shown, 0);
  return shown;
}

// The distance of the wrapped elements' nearest places.
double MeasureGap(const QORAnn2DGeometry& first, const QORAnn2DGeometry& second) {
  QORMathPoint2D onFirst, onSecond;
  double distance = -1;
  first.GetMinDistance(second, onFirst, onSecond, distance);
  return distance;
}

double MeasureMiddles(const QORAnn2DGeometry& first, const QORAnn2DGeometry& second) {
  return first.GetReferencePt(nullptr).DistanceTo(second.GetReferencePt(nullptr));
}

int FindNearest(const QORListPtrQORAnnParent& parents, const QORAnn2DGeometry& geometry,
                double (*measure)(const QORAnn2DGeometry&, const QORAnn2DGeometry&)) {
  if (AnnFails(parents.Size() > 0)) return 0;
  // Null when the geometry is no line. Every parent then counts as lying along it, and distance
  // alone decides.
  const std::unique_ptr<QORAnnLine2D> line(geometry.AsLine());
  int index = 0;
  double nearest = 0;
  bool isFirst = true, isSomeAlong = false;
  for (int i = 1; i <= parents.Size(); ++i) {
    if (AnnMissing(parents[i])) continue;
    const QORAnn2DGeometry shown = GetShown(*parents[i]);
    // A parent that shows nothing is passed over but keeps its number, so the answer is still a
    // position in the list given.
    if (!shown.GetObject()) continue;
    // Only two real lines can disagree in direction. A circle, a point or a line without length
    // stays in the choice even after a parent along the line was met.
    bool isAlong = true;
    if (const std::unique_ptr<QORAnnLine2D> own(shown.AsLine()); own && line && !own->IsPoint() && !line->IsPoint()) {
      double t, tOwn;
      constexpr int sameLine = 2;
      isAlong = own->AsLine().Intersect(line->AsLine(), t, tOwn) == sameLine;
      isSomeAlong = isSomeAlong || isAlong;
    }
    const double distance = measure(geometry, shown);
    // What is as near as the first one doesn't take its place.
    const bool isNearer = distance < nearest && (!isFirst || nearest - distance >= GetAnnTolerance(AnnLength));
    // The first parent shown is taken whatever its distance, so the initial 0 in nearest is never
    // a rival. Lying along the line doesn't win by itself: such a parent must still be nearer. But
    // once one was met, chosen or not, lines in other directions can't take over.
    if (index == 0 || (isNearer && (isAlong || !isSomeAlong))) {
      // The tolerance protects only the parent taken first. With distances 5, then 5 less half a
      // tolerance, the first stays; once a third at 3 has replaced it, any smaller distance is
      // enough.
      isFirst = index == 0;
      index = i;
      nearest = distance;
    }
  }
  return AnnFails(index > 0) ? 0 : index;
}

}  // namespace

int QORAnnTopoServices::FindNearestElement(const QORListPtrQORAnnParent& parents, const QORAnn2DGeometry& geometry) {
  return FindNearest(parents, geometry, MeasureGap);
}

void QORAnnTopoServices::FindNearestElement(const QORListPtrQORAnnParent& parents, const QORAnnPoint2D& point,
                                            int& index) {
  index = FindNearestElement(parents, point);
}

int QORAnnTopoServices::FindNearestByReferencePoint(const QORListPtrQORAnnParent& parents,
                                                    const QORAnn2DGeometry& geometry) {
  // The configuration of the first parent decides for the whole list. With an empty list or a null
  // first parent the gap is measured.
  const bool isOld = parents.Size() && parents[1] && !parents[1]->GetAnnConfig().IsEffective(SinceNearestGaps);
  return FindNearest(parents, geometry, isOld ? MeasureMiddles : MeasureGap);
}

HRESULT QORAnnTopoServices::FindNearestAnnotable(const QORListPtrQORAnnParent& parents,
                                                 const QORAnnAssociativity& record, int& index) {
  if (AnnFails(parents.Size() > 0) || AnnMissing(parents[1])) return E_UNEXPECTED;
  // The first parent is the answer wherever nothing below finds a better one.
  index = 1;
  QORAnn3DType type;
  QORAnnSurfType surface;
  parents[1]->Get3DType(type);
  parents[1]->GetSurfType(surface);
  if (type != d3Surface && type != d3Face) {
    index = -1;
    return S_OK;
  }
  // Relies on the order of the enumeration: every kind from stCylinder to stRevolution counts as
  // round.
  const bool isRound = surface >= stCylinder && surface <= stRevolution;
  constexpr int byAngle = 2;
  if (record.Interpretation == byAngle && isRound) {
    // The record and the removed cutting profile change what the parent shows, so they are applied
    // to a copy. Only a sphere keeps its profile.
    QORAnnParent copy = *parents[1];
    copy.SetAssociativity(record);
    if (surface != stSphere) copy.SetCuttingProfile(nullptr);
    const QORAnn2DGeometry shown = GetShown(copy);
    if (surface != stSphere) {
      index = FindNearestByReferencePoint(parents, shown);
    } else if (const std::unique_ptr<QORAnnCircle2D> circle(shown.AsCircle()); circle) {
      // On a sphere the angle of the record picks a place on the circle shown, and the piece
      // nearest to it is meant. With centre (10, 0), radius 5 and RealB π/2 the place is (10, 5).
      // When no circle is shown the index stays 1.
      const QORMathVector2D way(std::cos(record.RealB), std::sin(record.RealB));
      const QORMathPoint2D place = circle->GetCenter().AsPoint() + circle->GetRadius() * way;
      index = FindNearestByReferencePoint(parents, QORAnnPoint2D(place, copy.GetAnnConfig()));
    }
    return S_OK;
  }
  // Without an angle the first piece is meant, except that a round face in several pieces still
  // has to be tested for a section through the second one.
  if (record.Interpretation == byAngle || parents.Size() < 2 || !isRound) return S_OK;
  if (AnnMissing(parents[2])) return E_UNEXPECTED;
  QORISpecObject_var profile;
  parents[2]->GetCuttingProfile(profile);
  if (profile) index = -1;
  return S_OK;
}
