// Makes a copy in an exported drawing look like its original. A text shows the graphics of the original. A dimension is
// built from its own data; where that gives another look, the settings are sought that give the right one, and if there
// are none, it too shows the graphics of the original.
//
// Only the copy is changed, never the original or what both point at.
#include <algorithm>
#include <cmath>
#include <span>

#include "host/drawing/constraints.h"
#include "host/drawing/graphic_dimension.h"
#include "host/drawing/records.h"
#include "host/drawing/toolboxes.h"
#include "host/drawing/visualization.h"
#include "host/features/associations.h"
#include "host/features/feature_types.h"
#include "interfaces/connector.h"
#include "interfaces/dimension_line.h"
#include "interfaces/legacy.h"
#include "interfaces/text.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnComponentServices.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionCopies.h"
#include "library/QORAnnDimension.m/LocalInterfaces/MeasuredAngle.h"
#include "library/QORAnnDimension.m/LocalInterfaces/ShownValue.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwForshortenServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"

// Runs on the copy, so GetImpl() is what gets changed, and the original comes from the
// associations. ExportData answers S_OK once the copy has been dealt with, which may mean deleted,
// S_FALSE if the context wants it left alone, and E_UNEXPECTED if something it needs is missing.
class QOREZphPDFExportDataForDim : public QORImplements<QORIZphPDFExportData> {
  QOR_CLASS(QOREZphPDFExportDataForDim, QORIZphPDFExportData, QORInterfaceExtension, "DrwDimension", "DrwSimpleText",
            "DrwGDT")
 public:
  HRESULT ExportData(const QORBaseUnknown_Associations& associations, QORIZphPDFExportContext_var context) override;
};
QOR_BOA(QOREZphPDFExportDataForDim, QORIZphPDFExportData)

namespace {

constexpr double tolerance = GetDrwTolerance(DrwLength);

HRESULT CopyGraphics(const QORIDrwAnnotationComponent_var& source, const QORIDrwAnnotationComponent_var& copy) {
  constexpr unsigned char keepPrevious = 0, unlinkOnFailure = 1, asItIs = 0;
  return QORDrwAnnComponentServices::DuplicateYqObject(source, copy, keepPrevious, unlinkOnFailure, asItIs, asItIs);
}

// Has the context, if there is one, prepare what a dimension depends on. False: the copy is to be left alone.
bool Prepare(const QORIDrwDimDimension_var& copy, const QORIZphPDFExportContext_var& context) {
  if (!context) return true;
  QORListValQORBaseUnknown_var objects = QORICst_var(copy)->GetElementList(), limits;
  QORIDrwDimDimensionMdl_var(copy)->GetLimitingElements(limits);
  objects.Append(limits);
  constexpr int leaveAlone = 2;
  for (const QORBaseUnknown_var& object : objects) {
    // Starts anew for each object, so one without the export interface, which the context isn't
    // asked about, can't stop the export.
    int status = 1;
    if (QORIZphPDFExportData_var(object)) context->PrepareObject(object, status);
    if (status == leaveAlone) return false;
  }
  return true;
}

// ------------------------------------------------------------------------------------------------------------ The look

bool IsNear(const QORMathPoint2D& first, const QORMathPoint2D& second) { return first.DistanceTo(second) <= tolerance; }

// Both ends and the centre of a dimension line, or of its extension lines. They may run the other way.
bool AreAlike(std::span<const QORMathPoint2D> first, std::span<const QORMathPoint2D> second) {
  // Read backwards, a line from (0, 0) to (50, 0) matches one from (50, 0) to (0, 0); otherwise
  // the points are compared one by one in their order.
  return (IsNear(first[0], second[1]) && IsNear(first[1], second[0])) || std::ranges::equal(first, second, IsNear);
}

// A snapshot of the points, the value and the mark for an impossible update. It doesn't follow
// later builds, so a new one is taken after each.
struct Geometry {
  explicit Geometry(const QORIDrwDimDimension_var& dimension)
      : lines(dimension),
        value(dimension->GetValue()->GetValue()),
        isMarked(QORIDrwDimDimensionMdl_var(dimension)->IsImpossibleUpdateColor(nullptr)) {}
  void PutInto(const QORIDrwDimDimension_var& dimension) const {
    lines.PutInto(dimension);
    dimension->GetValue()->SetValue(value);
  }
  // For the copy of the other one.
  bool IsLike(const Geometry& source) const {
    // The first three points belong to the dimension line and the last three to the extension
    // lines; either group may be reversed by itself. A mark on the copy counts against it only if
    // the original has none.
    const std::span own(lines.points), others(source.lines.points);
    return AreAlike(own.first(3), others.first(3)) && AreAlike(own.last(3), others.last(3)) &&
           std::abs(value - source.value) <= tolerance && (!isMarked || source.isMarked);
  }
  // Stricter than IsLike about order, as no reversed line passes, but it leaves out value and
  // mark. FindSector and FindEnds use it, which turn marked copies away beforehand.
  bool HasSamePoints(const Geometry& other) const {
    return std::ranges::equal(lines.points, other.lines.points, IsNear);
  }

  StoredPoints lines;
  double value;
  bool isMarked;
};

QORMathPoint2D GetTextCorner(const QORIDrwAnnotationComponent_var& dimension) {
  QORMathPoint2D corner, others[3];
  dimension->GetTextBox(corner, others[0], others[1], others[2]);
  return corner;
}

// Of all pieces that the dimension is drawn with.
std::vector<QORMathPoint2D> GetDrawnPoints(const QORIDftGraphicDimension_var& dimension) {
  std::vector<QORMathPoint2D> points;
  // Both kinds of pieces are counted and read by calls of the same shape, so one lambda takes the
  // two methods as member pointers. Pieces count from 1, and each read that succeeds adds exactly
  // three points.
  const auto collect = [&](auto count, auto get) {
    int pieces = 0;
    if (FAILED(((*dimension).*count)(pieces))) return;
    for (int i = 1; i <= pieces; ++i) {
      int type = 0, subType = 0;
      QORMathPoint2D piece[3];
      if (SUCCEEDED(((*dimension).*get)(i, type, &piece[0].x, &piece[1].x, &piece[2].x, subType)))
        points.insert(points.end(), piece, piece + 3);
    }
  };
  if (AnnMissing(dimension)) return points;
  collect(&QORIDftGraphicDimension::GetNbComponents, &QORIDftGraphicDimension::GetComponent);
  collect(&QORIDftGraphicDimension::GetNbExtensionComponents, &QORIDftGraphicDimension::GetExtensionComponent);
  return points;
}

// ------------------------------------------------------------------------------------------------------------ The copy

class ExportedDimension {
 public:
  ExportedDimension(const QORIDrwDimDimension_var& source, const QORIDrwDimDimension_var& copy)
      : source_(source), copy_(copy), feature_(copy), original_(source) {}

  // False: it looks different, whatever its settings.
  bool MakeLikeSource() {
    // The order matters. What still points at the original goes first, since a build would follow
    // it. Each search then runs only if the one before has failed, and none runs once the
    // constraint is dropped. The text comes last, because the builds may move it.
    const bool isLoose = LetGoOfSource();
    const bool isFound = !isLoose && (FollowsElements() || FindSector() || FindEnds());
    if (!isFound) ForceLook();
    return PlaceText() && IsDrawnAlike();
  }

 private:
  bool LetGoOfSource();
  bool FollowsElements();
  bool FindSector();
  bool FindEnds();
  void ForceLook();
  bool PlaceText();
  bool IsDrawnAlike() const;

  bool HasSourcePoints() {
    feature_->Build();
    return Geometry(copy_).HasSamePoints(original_);
  }
  // Belongs to the same feature container as the copy. Null counts as foreign.
  bool IsOwn(const QORBaseUnknown_var& object) const {
    const QORISpecObject_var feature = object;
    return feature && feature->GetFeatContainer() == feature_->GetFeatContainer();
  }

  QORIDrwDimDimension_var source_, copy_;
  QORISpecObject_var feature_;
  // Taken before the copy is touched, and the measure for each attempt.
  const Geometry original_;
};

// A copy that came without what it measures still points at the original's. True: it measured that.
bool ExportedDimension::LetGoOfSource() {
  const QORISpecAttrAccess_var access = copy_;
  QORListValQORBaseUnknown_var limits;
  QORIDrwDimDimensionMdl_var(copy_)->GetLimitingElements(limits);
  const auto isOwn = [this](const QORBaseUnknown_var& object) { return IsOwn(object); };
  if (!std::ranges::all_of(limits, isOwn)) access->Unset(QORKeySetDraftCatalog::GetKeyDrwDimensionLimitingElts(access));
  const QORISpecAttrKey_var beginPoint = QORKeySetDraftCatalog::GetKeyDrwDimensionFSBeginingPointRef();
  if (const QORISpecObject_var reference = access->GetSpecObject(beginPoint); reference && !IsOwn(reference)) {
    QORDrwForshortenServices::HoldBeginingPoint(copy_);
    access->Unset(beginPoint);
  }

  const DimSlots slots = GetDimensionSlots(copy_);
  const QORICst_var constraint = slots.Get(DimensionInstanceBlock.Constraint);
  if (!constraint) return false;
  const QORListValQORBaseUnknown_var elements = constraint->GetElementList();
  // A constraint of its own isn't enough: with one element from elsewhere the copy would still
  // measure that, so the slot is emptied then too.
  if (IsOwn(constraint) && std::ranges::all_of(elements, isOwn)) return false;
  // Only the slot is emptied. The constraint may be the original's and is left as it is.
  slots.Unset(DimensionInstanceBlock.Constraint);
  return true;
}

bool ExportedDimension::FollowsElements() {
  feature_->Build();
  return Geometry(copy_).IsLike(original_);
}

bool ExportedDimension::FindSector() {
  if (copy_->GetDimensionType() != DrwDimAngle || Geometry(copy_).isMarked) return false;
  const auto getDrawn = [](const Geometry& geometry) { return DrawnAngle(geometry.value, geometry.lines); };
  int present = DrwDimNoSector;
  copy_->GetAngleSector(present);
  // Lets FindSectorLike try a sector for real: the copy is set to it and built, and the angle that
  // comes out is handed back.
  const auto draw = [&](int sector) {
    copy_->SetAngleSector(sector);
    feature_->Build();
    return std::optional(getDrawn(Geometry(copy_)));
  };
  // The trials may leave the copy in another sector than the one found, so the result is set once
  // more before the final build and comparison.
  copy_->SetAngleSector(FindSectorLike(getDrawn(original_), getDrawn(Geometry(copy_)), present, draw));
  return HasSourcePoints();
}

// The ends of the measured curves that a distance goes to.
bool ExportedDimension::FindEnds() {
  if (copy_->GetDimensionType() != DrwDimDistance || Geometry(copy_).isMarked) return false;
  const QORICst_var constraint = copy_->GetDimCst();
  struct End {
    QORIDrwConnector_var connector;
    QORAnnAssociativity record;
    bool IsChosen() const { return record.CurvePoint == apExtremity1 || record.CurvePoint == apExtremity2; }
  } ends[2];
  for (int i = 0; i < 2; ++i) {
    ends[i].connector = constraint->GetElement(i + 1);
    if (ends[i].connector) ends[i].connector->GetStoredAssociativity(ends[i].record);
  }
  if (!ends[0].IsChosen() && !ends[1].IsChosen()) return false;

  QORAnnAssociativity kept[2];
  QORAnnServices::GetCstAssocDataForDistanceDim(constraint, kept[0], kept[1]);
  // Tries four combinations: pair 2, for example, gives points {1, 0}, so the first end gets the
  // curve point of value 1 and the second that of value 0. An end that wasn't on an extremity
  // keeps its record, and some rounds then repeat each other.
  for (int pair = 0; pair < 4; ++pair) {
    const int points[] = {pair / 2, pair % 2};
    for (int i = 0; i < 2; ++i) {
      if (!ends[i].IsChosen()) continue;
      // The connector's record and the one handed to the constraint have to name the same point,
      // so both are set together.
      ends[i].record.CurvePoint = kept[i].CurvePoint = static_cast<QORAnnCurPoint>(points[i]);
      ends[i].connector->SetStoredAssociativity(ends[i].record);
    }
    QORAnnServices::AdjustCstForDistanceDim(kept[0], kept[1], constraint);
    // Set again in each round, so that what an earlier round did to the position doesn't carry
    // over.
    copy_->SetPosition(&original_.lines.points[1].x);
    if (HasSourcePoints()) return true;
  }
  // The last combination stays set; ForceLook takes over from there.
  return false;
}

// Cuts the copy off from everything and gives it the points and the value of the original.
void ExportedDimension::ForceLook() {
  const QORIIsolate_var isolation = copy_;
  if (AnnMissing(isolation)) return;
  QORMathPoint2D position;
  QORIDrwAnnotation_var(source_)->GetPosition(position.x, position.y);
  copy_->SetPosition(&position.x);
  // Points and value go in before the copy is isolated and updated, so that the update starts from
  // those of the original.
  original_.PutInto(copy_);
  isolation->Isolate(0);
  feature_->Update(nullptr);
  if (Geometry(copy_).IsLike(original_)) return;

  // A second try, with the position on an end of the dimension line and another creation type.
  // Points and value are written again, as the update above may have replaced them.
  const QORMathPoint2D& end = original_.lines.points[1];
  QORIDrwAnnotation_var(copy_)->SetPosition(end.x, end.y);
  original_.PutInto(copy_);
  QORIDrwDimDimensionMdl_var(copy_)->SetCreationType(DimStrengthNoGeom);
  feature_->Update(nullptr);
}

bool ExportedDimension::PlaceText() {
  const QORIDrwProperties_var properties = QORIDrwTextProperties_var(copy_);
  const QORMathPoint2D wanted = GetTextCorner(source_);
  const auto isThere = [&] { return GetTextCorner(copy_).DistanceTo(wanted) <= tolerance; };
  if (isThere()) return true;
  if (AnnMissing(properties)) return false;
  const auto isThereNow = [&] {
    properties->Refresh(QORDrwRefreshContext());
    return isThere();
  };

  int mode = 0;
  copy_->GetAutoMode(&mode);
  // Tries the value on both sides. A side that fits leaves this mode on; only if neither does is
  // the former mode put back and the value moved to the point where the original draws its own.
  copy_->SetAutoMode(DimPlacedByHand);
  for (const int side : {DimValueInside, DimValueOutside}) {
    copy_->SetValueSide(side);
    if (isThereNow()) return true;
  }
  copy_->SetAutoMode(mode);
  properties->Refresh(QORDrwRefreshContext());
  QORMathPoint2D place;
  source_->GetYqValuePosition(&place.x, DimValueAsDrawn);
  copy_->PositionFromPoint(place, DimMovesValue, DimSectorFromPoint);
  return isThere();
}

bool ExportedDimension::IsDrawnAlike() const {
  // Also false if the numbers of points differ. A line drawn the other way round doesn't pass
  // here, unlike in IsLike.
  return std::ranges::equal(GetDrawnPoints(source_), GetDrawnPoints(copy_), IsNear);
}

// Whether the original shows the value that it has.
bool IsDrawnAsItIs(const QORIDrwDimDimension_var& source, const QORIYqDimension_var& element) {
  int item = 1;
  // The number in the graphics may be older than the value. If they show 50 and the value is 60, a
  // rebuilt copy would show 60, so the answer is false and ExportData takes the graphics over.
  double drawn = 0;
  element->GetElementReal(item, drawn);
  return std::abs(drawn - GetShownValue(source)) <= 10 * tolerance;
}

// Asked of original and copy before a Geometry is made of either, which reads the value without a
// check.
bool HasAllParts(const QORIDrwDimDimension_var& dimension) {
  return !AnnMissing(dimension) && !AnnMissing(dimension->GetValue()) && !AnnMissing(dimension->GetDimensionLine()) &&
         !AnnMissing(dimension->GetExtensionLine());
}

}  // namespace

HRESULT QOREZphPDFExportDataForDim::ExportData(const QORBaseUnknown_Associations& associations,
                                               QORIZphPDFExportContext_var context) {
  const QORIDrwAnnotationComponent_var copy = GetImpl(), source = associations.WasAssociatedTo(copy);
  if (AnnMissing(copy) || AnnMissing(source)) return E_UNEXPECTED;
  QORILinkableObject_var element;
  if (FAILED(QORDrwAnnComponentServices::GetYqObject(source, element))) {
    AnnFails(SUCCEEDED(QORDftModelToolbox::DeleteSpec(copy)));  // there is nothing to show
    return S_OK;
  }
  const QORIDrwDimDimension_var dimension = copy, original = source;
  if (!dimension) {
    CopyGraphics(source, copy);
    QORDfsVisuEventsToolbox::DispatchModify(copy);
    return S_OK;
  }
  CarryStyles(original, dimension);
  if (dimension->GetDimCst()) {
    if (!Prepare(dimension, context)) return S_FALSE;
    if (!HasAllParts(original) || !HasAllParts(dimension) || AnnMissing(QORIYqDimension_var(element)))
      return E_UNEXPECTED;
    if (IsDrawnAsItIs(original, element)) {
      CopyGraphics(source, copy);
      // True leaves the copy as a built dimension. Otherwise the attempts have changed it, so the
      // flow goes on to the end, where the graphics are copied once more.
      if (ExportedDimension(original, dimension).MakeLikeSource()) return S_OK;
      if (QORDrwDimServices::CheckVariableActivation("DFT_ENABLE_PDF_LOGABEND"))
        AnnReport("Unexpected error in QOREZphPDFExportDataForDim::ExportData");
    }
  }
  // Graphics of styles that the other standard lacks can't be taken over.
  if (FAILED(CopyGraphics(source, copy))) copy->Build();
  return S_OK;
}
