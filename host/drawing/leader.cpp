// Leaders in the plane and in space.
#include <algorithm>
#include <set>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/leader_surface.h"
#include "host/drawing/records.h"
#include "host/drawing/toolboxes.h"
#include "host/drawing/visualization.h"
#include "host/features/fields.h"
#include "host/math/finite.h"
#include "interfaces/annotation.h"

namespace {

// Coordinates of a leader, one list for each axis. Points count from 0 here.
class PointLists {
 public:
  // The order of the names is the order of the numbers in Set and of the axis in Get. The names
  // are kept as bare pointers, so they must outlive this, as literals do.
  PointLists(const QORBaseUnknown* leader, std::initializer_list<const char*> axes) : fields_(leader), axes_(axes) {}

  // The first axis speaks for the others, as Set makes each list long enough for the same point.
  int Size() const { return static_cast<int>(fields_.GetReals(axes_.front()).size()); }
  double Get(int i, std::size_t axis) const {  // 0 outside
    const auto values = fields_.GetReals(axes_[axis]);
    return i >= 0 && i < static_cast<int>(values.size()) ? values[i] : 0;
  }
  // Places behind the end are filled with the point before.
  HRESULT Set(int i, std::initializer_list<double> point) const {
    // Checked before any list is written, so a refused point changes nothing. The point must have
    // a number for each axis, since the loop below takes one per name.
    if (i < 0 || !std::ranges::all_of(point, [](double number) { return AreFinite(number); })) return E_INVALIDARG;
    const double* value = point.begin();
    for (const char* axis : axes_) {
      auto values = fields_.GetReals(axis);
      // Setting place 4 of {1, 2} to 9 gives {1, 2, 2, 2, 9}. An empty list is filled with the new
      // number itself.
      if (i >= static_cast<int>(values.size())) values.resize(i + 1, values.empty() ? *value : values.back());
      values[i] = *value++;
      if (const HRESULT result = fields_.SetReals(axis, values); FAILED(result)) return result;
    }
    return S_OK;
  }

 private:
  QORFields fields_;
  std::vector<const char*> axes_;
};

QORSymbolType SymbolOf(const QORBaseUnknown* leader) {
  return static_cast<QORSymbolType>(QORFields(leader).GetInt("SymbolType"));
}

// Shared by both kinds of leader, which keep these under the same names. The result doesn't tell
// whether they were ever set.
HRESULT ReadAnchor(const QORBaseUnknown* leader, int& anchorPoint, int& second) {
  anchorPoint = QORFields(leader).GetInt("AnchorPoint");
  second = QORFields(leader).GetInt("LeadAngletype");
  return S_OK;
}

// The annotation draws its leaders: what is displayed then has to show the change.
HRESULT SetAndTell(const QORBaseUnknown* leader, const char* attribute, int value) {
  const HRESULT result = QORFields(leader).SetInt(attribute, value);
  if (FAILED(result)) return result;
  const QORISpecObject_var feature = leader->GetImpl();
  // Built before the event goes out, so that whoever redraws finds the annotation up to date. A
  // leader without a father only sends the event.
  if (const QORISpecObject_var annotation = feature->GetFather()) annotation->Build();
  QORDfsVisuEventsToolbox::DispatchModify(feature);
  return result;
}

}  // namespace

// A leader on a sheet, with its points in XList and YList and its ties in PointAssoc and
// OrientAssoc. SetPoint counts from 0, while GetPoint and ReplacePoint count from 1.
class QORLeaderExt : public QORSpecObjectExt, public QORImplements<QORIDrwLeader, QORIDftLeader> {
  QOR_CLASS(QORLeaderExt, QORBaseUnknown, QORCodeExtension, "DrwLeader")
 public:
  // Follows its parts: the attached end the position, the last segment but the one to the anchor the orientation.
  int Build() override {
    // Writes through Points and not SetPoint, so that a build sends no events of its own.
    if (const QORIDrwAssociativePosition_var position = GetAssociativePosition();
        position && SUCCEEDED(position->Reevaluate()))
      Points().Set(0, {position->GetPoint().x, position->GetPoint().y});
    // After the position: in a leader of two points, Align measures from the first, which has just
    // moved.
    if (const QORIDrwAssociativeOrientation_var orientation = GetAssociativeOrientation()) Align(orientation);
    return 0;
  }

  HRESULT SetSymbol(QORSymbolType symbol) override { return SetAndTell(this, "SymbolType", symbol); }
  QORSymbolType GetSymbol() override { return SymbolOf(this); }
  HRESULT SetAnchorPoint(int anchor) override { return SetAndTell(this, "AnchorPoint", anchor); }
  HRESULT SetPoint(int index0, double x, double y) override {
    // Leaves the tie as it is, so the next build takes a tied first point back to its element.
    // ReplacePoint moves the tie too.
    const HRESULT result = Points().Set(index0, {x, y});
    if (SUCCEEDED(result)) QORDfsVisuEventsToolbox::DispatchModify(GetImpl());
    return result;
  }
  HRESULT GetAnchor(int& anchorPoint, int& second) override { return ReadAnchor(this, anchorPoint, second); }
  int GetNbPoint() override { return Points().Size(); }
  QORMathPoint2D GetPoint(int i) override {
    // 0 counts as the first point; a number behind the last gives (0, 0).
    i = std::max(i, 1) - 1;
    return {Points().Get(i, 0), Points().Get(i, 1)};
  }
  HRESULT ReplacePoint(int i, const QORMathPoint2D& point) override {
    if (i < 1 || i > GetNbPoint()) return E_INVALIDARG;
    const HRESULT result = SetPoint(i - 1, point.x, point.y);
    // Only the first point is tied. Its tie has to learn the new place and keeps its placement
    // flag.
    const QORIDrwAssociativePosition_var tie = i == 1 ? GetAssociativePosition() : nullptr;
    return SUCCEEDED(result) && tie ? tie->SetPoint(point, tie->GetPlacementFlag()) : result;
  }
  HRESULT AddPoint(const QORMathPoint2D& point, int) override { return SetPoint(GetNbPoint(), point.x, point.y); }
  HRESULT GetPoints(QORListPtrQORMathPoint2D& points) override {
    // The points are new objects that the caller has to delete.
    for (int i = 1; i <= GetNbPoint(); ++i) points.Append(new QORMathPoint2D(GetPoint(i)));
    return S_OK;
  }
  // 1 when neither tie holds, 0 as soon as one does.
  int GetLeaderState() override { return !GetAssociativePosition() && !GetAssociativeOrientation(); }
  QORIDrwAssociativePosition_var GetAssociativePosition() override {
    return GetTie<QORIDrwAssociativePosition_var>("PointAssoc");
  }
  QORIDrwAssociativeOrientation_var GetAssociativeOrientation() override {
    return GetTie<QORIDrwAssociativeOrientation_var>("OrientAssoc");
  }
  HRESULT SetPointedElement(const QORBaseUnknown_var& element, int, int) override {
    const QORIDrwAssociativityFactory_var factory = GetImpl();
    QORIDrwAssociativePosition_var part;
    const auto out = part.ReceiveAny();
    // The search for the nearest place starts at the present first point, so that has to be set
    // before.
    const HRESULT result = factory->CreateAssociativePosition(GetPoint(1), element, 1, AssDefaultBehavior,
                                                              AssNearestPoint, out.iid, out.object);
    // The end jumps to the place that was found on the element. After a failure it stays.
    return SUCCEEDED(result) ? SetPoint(0, part->GetPoint().x, part->GetPoint().y) : result;
  }

  HRESULT GetSymbol(QORSymbolType* symbol) override { return symbol ? (*symbol = GetSymbol(), S_OK) : E_INVALIDARG; }
  HRESULT GetAnchorSymbol(QORSymbolType* symbol) override {
    if (!symbol) return E_INVALIDARG;
    *symbol = static_cast<QORSymbolType>(QORFields(this).GetInt("AnchorSymbol"));
    return S_OK;
  }
  HRESULT SetAnchorSymbol(QORSymbolType symbol) override { return SetAndTell(this, "AnchorSymbol", symbol); }

 private:
  PointLists Points() const { return {this, {"XList", "YList"}}; }

  // One that has lost its element counts as none. It is kept for the case that the element comes back.
  template <class Tie>
  Tie GetTie(const char* attribute) const {
    const Tie tie = QORFields(this).GetObject(attribute);
    return tie && !tie->MustBeDeleted() ? tie : Tie();
  }

  void Align(const QORIDrwAssociativeOrientation_var& orientation) {
    const int last = GetNbPoint();
    // Without a segment there is nothing to turn.
    if (last < 2) return;
    QORListPtrQORMathPoint2D points;
    QORListPtrQORMathDirection2D directions;
    if (orientation->GetPointsAndDirections(points, directions) == 0 && directions.Size()) {
      const QORMathPoint2D from = GetPoint(last - 1);
      const QORFields part(orientation);
      const QORMathDirection2D& direction = *directions[1];
      // Without a length of its own, the segment keeps its extent along the direction. From (0, 0)
      // to (3, 4) along (1, 0) that is 3, and the end goes to (3, 0). The extent may be negative,
      // which keeps the end on its side.
      const double length = part.IsValued("Length") ? part.GetReal("Length") : (GetPoint(last) - from) * direction;
      const QORMathPoint2D end = from + length * direction;
      Points().Set(last - 1, {end.x, end.y});
    }
    // The lists don't free what they point to, so this runs whether or not a direction was found.
    for (QORMathPoint2D* point : points) delete point;
    for (QORMathDirection2D* direction : directions) delete direction;
  }
};
QOR_TIE(QORLeaderExt, QORIDrwLeader, QORIDftLeader, QORISpecObject, LifeCycleObject)

QORIDrwAssociativePosition_var QORFindLostEnd(const QORIDrwLeader_var& leader) {
  // Read from the field itself, since GetAssociativePosition hides a tie that has lost its
  // element.
  const QORIDrwAssociativePosition_var tie = QORFields(leader).GetObject("PointAssoc");
  // The tie must still lie at the first point. Once that has been moved elsewhere, a lost tie
  // stays behind and no longer counts as the end.
  const bool isLost = tie && QORFields(tie).IsValued("Reference") && !tie->GetReferenceElement() &&
                      tie->MustBeDeleted() &&
                      tie->GetPoint().DistanceTo(leader->GetPoint(1)) < GetDrwTolerance(DrwLength);
  return isLost ? tie : QORIDrwAssociativePosition_var();
}

QORMathVector2D QORGetSurface(const QORBaseUnknown* leader) {
  const std::vector<double> along = QORFields(leader).GetReals("Surface");
  // Zero when no surface is set, which matches QORSetSurface: it removes the field for a zero
  // vector.
  return along.size() == 2 ? QORMathVector2D(along[0], along[1]) : QORMathVector2D();
}

void QORSetSurface(const QORBaseUnknown* leader, const QORMathVector2D& along) {
  if (along.SquareNorm() > 0)
    QORFields(leader).SetReals("Surface", {along.x, along.y});
  else
    QORFields(leader).Unset("Surface");
}

// A leader in space. It shares the fields for symbol and anchor with the one in the plane, but has
// a ZList, and neither ties nor a build of its own.
class QORLeader3DExt : public QORImplements<QORIAnn3DLeader> {
  QOR_CLASS(QORLeader3DExt, QORBaseUnknown, QORCodeExtension, "Ann3DLeader")
 public:
  HRESULT SetSymbol(QORSymbolType symbol) override { return SetAndTell(this, "SymbolType", symbol); }
  QORSymbolType GetSymbol() override { return SymbolOf(this); }
  HRESULT SetAnchorPoint(int anchor) override { return SetAndTell(this, "AnchorPoint", anchor); }
  // Sends no event, unlike the symbol and the anchor point.
  HRESULT SetPoint(int index0, double x, double y, double z) override { return Points().Set(index0, {x, y, z}); }
  HRESULT GetAnchor(int& anchorPoint, int& second) override { return ReadAnchor(this, anchorPoint, second); }
  int GetNbPoint() override { return Points().Size(); }
  QORMathPoint GetPoint(int i) override {
    i = std::max(i, 1) - 1;
    return {Points().Get(i, 0), Points().Get(i, 1), Points().Get(i, 2)};
  }

 private:
  PointLists Points() const { return {this, {"XList", "YList", "ZList"}}; }
};
QOR_TIE(QORLeader3DExt, QORIAnn3DLeader)

std::vector<QORMathPoint2D> QORSeeLeader(const QORIAnn3DLeader_var& leader, const QORMathPlane& plane) {
  std::vector<QORMathPoint2D> points;
  // From the last point back to the first: A, B, C are seen as C, B, A.
  for (int i = leader->GetNbPoint(); i >= 1; --i) {
    QORMathPoint2D& seen = points.emplace_back();
    plane.Project(leader->GetPoint(i), seen.x, seen.y);
  }
  return points;
}

// The branches of a leader: leaders that start on it.
class QORLeaderBranches : public QORImplements<QORIDrwEltWithLeader> {
  // Works on the LeaderList of the leader itself. Without that attribute there are no branches,
  // and adding or removing does nothing.
  QOR_CLASS(QORLeaderBranches, QORBaseUnknown, QORCodeExtension, "DrwLeader")
 public:
  int GetNbLeader() override { return Branches() ? Branches()->GetListSize() : 0; }
  QORIDrwLeader_var GetLeader(int index) override {
    return index >= 1 && index <= GetNbLeader() ? Branches()->GetSpecObject(index) : QORISpecObject_var();
  }
  void AddLeader(QORIDrwLeader_var leader) override {
    // Neither the leader itself nor one that it branches from may become its branch, as that would
    // close a ring. If B is a branch of A, adding A to B is ignored.
    if (leader && Branches() && !StartsOn(leader)) Branches()->SetSpecObject(leader);
  }
  void RemoveLeader(int index) override {
    // 0 stands for all branches; other numbers outside the list are ignored.
    if (index == 0 && Branches()) Branches()->Unset();
    if (index >= 1 && index <= GetNbLeader()) Branches()->RemoveAt(index);
  }
  void RemoveLeader(QORIDrwLeader_var leader) override {
    // Backwards, so that a removal doesn't shift those still to be looked at. In {L, L, M} a
    // forward walk would miss the second L.
    for (int i = GetNbLeader(); i >= 1; --i)
      if (GetLeader(i) == leader) RemoveLeader(i);
  }

  // There is no text to start on.
  void GetLeaderAnchorPoints(QORListPtrQORMathPoint2D&, QORRawCollint&) override {}
  QORMathPoint2D GetLeaderAnchorPoint(int) override { return {}; }
  HRESULT GetAnchorDeltas(QORRawColldouble&) override { return E_NOTIMPL; }
  HRESULT GetAnchorDeltasAndVectors(QORRawColldouble&, QORListPtrQORMathDirection2D&) override { return E_NOTIMPL; }
  void SetLeadersVisualization(int) override {}
  int GetLeadersVisualization() override { return 1; }
  HRESULT IsBlankingLeaderOnBBoxActive(unsigned char& active) override {
    active = 0;
    return S_OK;
  }
  HRESULT SetBlankingLeaderOnBBoxMode(unsigned char) override { return S_NOTAPPLIED; }

 private:
  // Whether this is that leader, or a branch of it at any level.
  bool StartsOn(const QORBaseUnknown_var& leader) {
    std::set<QORBaseUnknown*> visited;
    // Climbs from this leader through its fathers. The set ends the walk if the fathers form a
    // ring.
    for (QORISpecObject_var each = GetImpl(); each && visited.insert(each->GetImpl()).second; each = each->GetFather())
      if (leader == each) return true;
    return false;
  }
  // Null when the leader has no such list, so callers test it or go by GetNbLeader first.
  QORISpecAttribute_var Branches() { return QORISpecObject_var(GetImpl())->GetAttribute("LeaderList"); }
};
QOR_TIE(QORLeaderBranches, QORIDrwEltWithLeader)

void QORMoveBends(const QORIDrwLeader_var& leader, const QORMathVector2D& way) {
  // Starts at 2, so the attached end and its tie stay. Moving (0, 0), (10, 10), (20, 10) by (5, 0)
  // gives (0, 0), (15, 10), (25, 10).
  for (int i = 2; i <= leader->GetNbPoint(); ++i) leader->ReplacePoint(i, leader->GetPoint(i) + way);
}
