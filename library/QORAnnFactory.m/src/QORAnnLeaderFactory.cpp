/*
 * Makes leaders in the plane and in space by the same path. Create makes the feature, stamps the
 * leader version into it, links it to the events of its tie and colours its lines black;
 * WithSymbol then sets anchor point and symbol, and the public methods add the points last.
 * Coordinates are checked before anything is made, so a bad number leaves no feature behind in the
 * container.
 */
#include "library/QORAnnFactory.m/PublicInterfaces/QORAnnLeaderFactory.h"

#include "host/drawing/annotation_parts.h"
#include "host/drawing/visualization.h"
#include "host/features/document.h"
#include "host/features/events.h"
#include "host/math/finite.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnotVersioningToolbox.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORAnnInstanciate.h"

namespace {

// The high byte of the attribute tells the version that the leader was built under.
void StampVersion(const QORISpecAttrAccess_var& access, const QORISpecAttrKey_var& key) {
  int version = 0;
  QORDrwAnnotVersioningToolbox::GetCurrentLeaderVersion(version);
  // Only the high byte is replaced, the lower 24 bits keep their own setting: version 3 turns
  // 0x01000002 into 0x03000002.
  if (access && key) access->SetInt(key, (access->GetInt(key) & 0xFFFFFF) | version << 24);
}

QORISpecObject_var Create(const char* type, const char* catalog, const QORIContainer_var& container) {
  const QORISpecObject_var leader = QORAnnInstanciate::InstanciateNew(type, container, catalog);
  if (!leader) return nullptr;
  const QORISpecAttrAccess_var access = leader;
  StampVersion(access, access->GetAttrKey("LeadAngletype"));
  // The leader follows the element that it is tied to.
  const QORISpecEvents_var tie = access->GetAttrKey("PointAssoc"), own = leader;
  if (tie && own) own->LinkEvents(tie);
  if (const QORIVisProperties_var look = leader) {
    QORVisPropertiesValues black;
    black.SetColor(0, 0, 0, 0);
    look->SetPropertiesAtt(black, VisColor, VisGeomLines);
  }
  return leader;
}

// Works for both kinds of leader, as it needs only the two setters that they share. A null leader
// is handed back as it is, so callers have to test the result before they set points.
template <class Leader>
Leader WithSymbol(const Leader& leader, int anchorPoint, int symbolType) {
  if (AnnMissing(leader)) return leader;
  leader->SetAnchorPoint(anchorPoint);
  leader->SetSymbol(static_cast<QORSymbolType>(symbolType));
  return leader;
}

}  // namespace

QORIDrwLeader_var QORAnnLeaderFactory::CreateLeader(const QORIContainer_var& container) {
  return Create("DrwLeader", "DraftCatalog.feat", container);
}

QORIDrwLeader_var QORAnnLeaderFactory::CreateLeader(const QORIContainer_var& container, int anchorPoint, double x,
                                                    double y, int symbolType) {
  if (!AreFinite(x, y)) return nullptr;
  const QORIDrwLeader_var leader = WithSymbol(CreateLeader(container), anchorPoint, symbolType);
  if (leader) leader->SetPoint(0, x, y);
  return leader;
}

QORIDrwLeader_var QORAnnLeaderFactory::CreateLeader(const QORIContainer_var& container, int anchorPoint,
                                                    const QORListPtrQORMathPoint2D& points, int symbolType) {
  // The whole list is checked first, since a bad point found later would leave a half-made leader.
  // Null entries pass.
  for (const QORMathPoint2D* point : points)
    if (point && !AreFinite(*point)) return nullptr;
  const QORIDrwLeader_var leader = WithSymbol(CreateLeader(container), anchorPoint, symbolType);
  // The list counts from 1 but the points of a leader from 0, so entry 1 becomes point 0.
  for (int i = 1; leader && i <= points.Size(); ++i)
    if (const QORMathPoint2D* point = points[i]) leader->SetPoint(i - 1, point->x, point->y);
  return leader;
}

QORIAnn3DLeader_var QORAnnLeaderFactory::Create3DLeader(const QORIContainer_var& container, int anchorPoint, double x,
                                                        double y, double z, int symbolType) {
  if (!AreFinite(x, y, z)) return nullptr;
  // Create returns a plain feature; this asks it for the 3D interface, from which WithSymbol takes
  // its type.
  const QORIAnn3DLeader_var made = Create("Ann3DLeader", "AnnCatalog.feat", container);
  const QORIAnn3DLeader_var leader = WithSymbol(made, anchorPoint, symbolType);
  if (leader) leader->SetPoint(0, x, y, z);
  return leader;
}
