// The last steps of a new dimension: where it stands, how it looks, and its first build.
#include <algorithm>

#include "host/drawing/toolboxes.h"
#include "host/drawing/view.h"
#include "host/runtime/error.h"
#include "interfaces/dimension_line.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimBridgeXqYq.h"
#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimDimensionMdl.h"
#include "library/QORAnnDimension.m/LocalInterfaces/StoredPoints.h"
#include "library/QORAnnDimension.m/PublicInterfaces/CumulatedDimension.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimensionKinds.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDimensionDefinition.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwBrokenViewServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimFactory.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimFactoryServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDimKind.h"

namespace {

// Of the family that the dimension itself names the style of that name, else the default one.
void ApplyDimensionStyle(const QORIDrwDimDimension_var& dimension, const QORUnicodeString& name) {
  const QORIDftElementWithStyle_var element = dimension;
  char16_t** families = nullptr;
  int count = 0;
  if (!element || FAILED(element->GetStyleTypes(&families, &count))) return;
  const std::unique_ptr<char16_t*[]> owner(families);
  QORUnicodeString family;  // the first one
  for (int i = count; i-- > 0;) family = std::unique_ptr<char16_t[]>(families[i]).get();
  const auto apply = [&](const QORUnicodeString& style) {
    return QORDftStandardToolbox::ApplyStyle(dimension, family.ConvertToChar(), style);
  };
  if (FAILED(apply(name)) && !name.IsNull()) apply("");
}

// What the record says about the look counts more than the style.
void ApplyRecord(const QORDimensionDefinition& record, const QORIDrwDimDimension_var& dimension) {
  if (const QORIDftDimChamfer_var chamfer = dimension; chamfer && dimension->GetDimensionType() == DrwDimChamfer) {
    QORDrwDimChfRepType type = ChfRepTwo;
    QORDrwDimChfValFormat format = ChfLengthAngle;
    if (record.GetChamferParameters(type, format) == S_OK) {
      chamfer->SetChamferValFormat(format);
      chamfer->SetChamferRepType(type);
    }
  }
  unsigned char isHalf = 0;
  if (record.GetHalfDimMode(isHalf) == S_OK) dimension->SetSymmetryMode(isHalf);

  // Three references, from the dimension line down to the screen, with three orientations each.
  QORDrwDimDimValueOrientationMode mode;
  double degrees = 0;
  if (record.GetValueOrientation(mode, degrees) == S_OK && mode >= 0 && mode <= 8) {
    const QORIDrwDimValue_var value = dimension->GetValue();
    constexpr int AtAngle = 2;
    value->SetValueReference(static_cast<unsigned char>(2 - mode / 3));
    value->SetValueOrientation(static_cast<unsigned char>(mode % 3));
    if (mode % 3 == AtAngle) value->SetAngle(degrees);
  }
  int representation = DimLineRegular;
  if (record.GetDimLineRepresentation(representation) == S_OK)
    dimension->GetDimensionLine()->SetRepresentation(representation);
}

// As it is stored. Without a place, the one that such dimensions have by default.
QORMathPoint2D FindPosition(const QORIView_var& view, const QORIDrwDimDimension_var& dimension,
                            QORAnnDescription& description, const std::optional<QORMathPoint2D>& place) {
  QORMathPoint2D position = place.value_or(QORMathPoint2D());
  if (!place)
    QORDrwDimFactoryServices::GetDefaultPosition(description.Pt1LDC(), description.Pt2LDC(), description.PtLDCC(),
                                                 description.GetMode(), position, dimension);
  const bool outOfBrokenView = place.has_value();  // where each build takes it from
  QORDrwBrokenViewServices::AdjustDimPosForBrokenView(view, dimension, &position.x, outOfBrokenView);
  return position;
}

// The line passes through the dimension's position, not by a distance from what is measured.
bool IsPlacedByPosition(QORDrwDimType kind, QORDrwDimRepresentationMode representation) {
  return IsOnCircle(kind) || (kind == DrwDimDistanceOffset && representation == DrwDimProjectedRep);
}

// The line mostly runs through the position that its distance or direction came from.
bool RunsThrough(const QORIDrwDimDimension_var& dimension, const QORMathPoint2D& position) {
  const int kind = dimension->GetDimensionType();
  if (kind == DrwDimAngle || kind == DrwDimAngleArc || IsCurvedLength(kind)) return false;
  QORMathPoint2D start, end;
  dimension->GetDimensionLine()->GetDimLinePoints(&start.x, &end.x, nullptr);
  return QORMathLine2D(start, end - start).DistanceTo(position) < QOREpsilon;
}

// Round sizes and chamfers are mostly small, and placed where there is room for their value. Others have it in the
// middle of their line, unless it is moved.
void PutValueAt(const QORIDrwDimDimension_var& dimension, const QORMathPoint2D& place) {
  const QORIDrwDimDimensionLine_var line = dimension->GetDimensionLine();
  const int representation = line->GetRepresentation();
  if (representation != DimLineRegular && representation != DimLineTwoParts) return;
  if (!IsOnCircle(dimension->GetDimensionType()) && !IsChamferInOnePart(dimension)) return;
  QORMathPoint2D start, end;
  line->GetDimLinePoints(&start.x, &end.x, nullptr);
  const bool isBeyondStart = (place - start) * (end - start) < 0, isBeyondEnd = (place - end) * (start - end) < 0;
  if (!isBeyondStart && !isBeyondEnd) return;
  if (representation == DimLineTwoParts) {
    dimension->PositionFromPoint(place, DimMovesOverrun, DimSectorKept);
    return;
  }
  dimension->PositionFromPoint(place, DimMovesValue, DimSectorKept);
  // Near to the circle or the bevel it would lie across it. Beyond the centre of an arc, there is nothing.
  if (!isBeyondEnd && IsOnCircle(dimension->GetDimensionType())) return;
  const QORMathDirection2D outwards(isBeyondEnd ? end - start : start - end);
  QORMathPoint2D box[4];
  QORIDrwAnnotationComponent_var(dimension)->GetTextBox(box[0], box[1], box[2], box[3]);
  double room = (box[0] - end) * outwards;
  for (const QORMathPoint2D& corner : box) room = std::min(room, (corner - end) * outwards);
  const double needed = box[0].DistanceTo(box[2]);  // as much as it is high, for the arrow
  if (room < needed) dimension->PositionFromPoint(place + (needed - room) * outwards, DimMovesValue, DimSectorKept);
}

// Once a dimension is drawn, the build that lays its line through the position changes no more than a step of a drag:
// while this lives, that keeps the legacy element. Lines in several parts are drawn anew.
class AsMove {
 public:
  explicit AsMove(const QORIDrwDimDimension_var& dimension) {
    const bool isInOnePart = dimension->GetDimensionLine()->GetRepresentation() == DimLineRegular;
    const QORIDrwDimDimensionMdl_var model = dimension;
    if (isInOnePart && !IsCurvedLength(dimension->GetDimensionType()) &&
        SUCCEEDED(model->SetBuildInactiveFlag(MoveBegun)))
      model_ = model;
  }
  AsMove(const AsMove&) = delete;
  ~AsMove() {
    if (model_) model_->SetBuildInactiveFlag(NoMove);
  }

 private:
  QORIDrwDimDimensionMdl_var model_;
};

}  // namespace

HRESULT QORDrwDimFactory::BuildDimension(const QORIDrwDimDimension_var& dimension, QORDrwDimStrength strength,
                                         QORDrwDimRepresentationMode representation, QORAnnDescription& description,
                                         const std::optional<QORMathPoint2D>& place,
                                         const QORDimensionDefinition* record, const QORUnicodeString& styleName) {
  const QORIView_var view = GetContext();
  const QORIDrwDimDimensionMdl_var model = dimension;
  const QORISpecObject_var feature = dimension;
  if (AnnMissing(model) || AnnMissing(feature)) return E_UNEXPECTED;
  const QORDrwDimType kind = description.GetMode();
  model->SetCreationType(strength);

  const QORMathPoint2D position = FindPosition(view, dimension, description, place);
  dimension->SetPosition(&position.x);
  QORDrwBrokenViewServices::AdjustDimForBrokenView(view, dimension, description);

  const QORIDrwDimExtensionLine_var extensions = dimension->GetExtensionLine();
  const QORIDrwDimDimensionLine_var line = dimension->GetDimensionLine();
  const QORIDrwDimValue_var value = dimension->GetValue();
  if (AnnMissing(extensions) || AnnMissing(line) || AnnMissing(value)) return E_UNEXPECTED;
  StoredPoints(description).PutInto(line, extensions);
  if (IsPlacedByPosition(kind, representation)) line->SetPositioningMode(DimPosNone);
  model->SetExtLinesVisibility(static_cast<unsigned char>(description.extLine1),
                               static_cast<unsigned char>(description.extLine2));
  if (kind == DrwDimChamfer && FAILED(QORDrwDimServices::GetValueFromCst(dimension, description, DrwOriginFactory)))
    return E_FAIL;
  value->SetValue(description.GetValue());

  if (isCumulated_) AddCumulateData(dimension);
  if (!hasFirstSettings_ || dimension->GetDimensionType() != kind)  // its modes may have changed it
    QORDrwDimBridgeXqYq::InitAtCreation(dimension, kind, QORDrwDimBridgeXqYq::NewDimension);
  Aggregate(feature);
  ApplyDimensionStyle(dimension, styleName);
  if (record) ApplyRecord(*record, dimension);

  try {
    const bool isOffered = IsOffered(strength);
    if (isOffered && !record)
      model->Build(DrwOriginFactory);
    else
      feature->Update(nullptr);
    if (!isOffered) {
      dimension->SetPosition(&position.x);
      if (!RunsThrough(dimension, position)) {
        const AsMove move(dimension);
        model->Build(DrwOriginOwnGeometry);
      }
    }
    if (place) PutValueAt(dimension, *place);
  } catch (const QORError::ThrowSmartPtr&) {
    return E_FAIL;
  }
  if (model->IsImpossibleUpdateColor(nullptr)) return E_FAIL;
  return SetInContext(feature) == S_OK ? S_OK : E_FAIL;
}
