// The line of a curved length that follows the measured curve: moved as a whole, or parallel to it.
#include <algorithm>
#include <cmath>
#include <memory>

#include "host/drawing/constraints.h"
#include "host/drawing/records.h"
#include "host/legacy/dimension.h"
#include "host/runtime/error.h"
#include "host/runtime/value.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimBuildServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimensionKinds.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORAnnPartialDimManager.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn2DGeometry.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnCurvesServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnPXMServices.h"

namespace {

// The legacy element draws the curve, but outlives neither an undo nor the next build. A copy stays with the dimension.
constexpr const char* CurveProperty = "DimensionLineCurve";  // three parameters, then x and y of each point

// The points start at this index in the stored numbers, so the shortest curve that can be read has
// seven of them: three parameters and two points.
constexpr int parameterCount = 3;

// S_FALSE: there is none. E_FAIL: it can't be read.
HRESULT ReadStoredCurve(const QORIProperty_var& properties, std::vector<double>& numbers) {
  _SEQUENCE_octet bytes;
  if (!ReadProperty(properties, CurveProperty, bytes)) return S_FALSE;
  QORROmxBinaryStream stream(bytes.GetBuffer(), bytes.length());
  // The first value that isn't finite ends the reading just as the end of the stream does. What
  // was read before it is kept and judged by its count.
  for (double number; stream.Read(number) && std::isfinite(number);) numbers.push_back(number);
  // The size is made an int before the subtraction, so an empty stream gives -3 and is refused,
  // where unsigned arithmetic would wrap to a huge count. Nine numbers leave 6, which is three
  // points, and pass; eight leave 5, which is no whole number of points, and fail.
  const int count = static_cast<int>(numbers.size()) - parameterCount;
  return count < 4 || count % 2 != 0 ? E_FAIL : S_OK;
}

HRESULT TakeStoredCurve(const QORIProperty_var& properties, QORAnnDescription& description) {
  std::vector<double> numbers;
  if (const HRESULT result = ReadStoredCurve(properties, numbers); result != S_OK) return result;
  const int count = static_cast<int>(numbers.size()) - parameterCount;
  description.SetInfoYqCurve(&numbers[parameterCount], count, numbers.data());
  return S_OK;
}

void StoreCurve(const QORIProperty_var& properties, const double* points, int count,
                const double parameters[parameterCount]) {
  QORWOmxBinaryStream stream;
  for (int i = 0; i < parameterCount; ++i) stream.Write(parameters[i]);
  for (int i = 0; i < count; ++i) stream.Write(points[i]);
  const _SEQUENCE_octet bytes(stream.GetLength(), stream.GetBuffer());
  _SEQUENCE_octet stored;
  // An equal copy isn't written again, so a build that changes nothing leaves the property
  // untouched.
  if (ReadProperty(properties, CurveProperty, stored) && stored == bytes) return;
  WriteProperty(properties, CurveProperty, bytes);
}

HRESULT TakeCurve(const QORPCurve_var& curve, const QORIProperty_var& properties, QORAnnDescription& description) {
  double* made = nullptr;
  double parameters[parameterCount] = {};
  int count = 0;
  const HRESULT result = LegacyCurveValues(curve, made, count, parameters);
  // The array is owned from here on, before the result is looked at, so it is freed on the failing
  // path too.
  const std::unique_ptr<double[]> values(made);
  if (FAILED(result)) return result;
  description.SetInfoYqCurve(values.get(), count, parameters);
  // A curve without points reaches the description but doesn't replace the copy from an earlier
  // build.
  if (count > 0) StoreCurve(properties, values.get(), count, parameters);
  return S_OK;
}

struct CurvedLine {
  QORPCurve_var curve;  // null: the curve has no parallel there
  // The sign tells the side of the measured curve, the amount the distance from it.
  double offset;
};

CurvedLine MakeParallel(const QORGeoFactory_var& factory, const QORPCurve_var& element, double offset) {
  CurvedLine line{nullptr, offset};
  // The result isn't looked at: a curve that is still null tells the callers that there is no
  // parallel at this offset.
  QORAnnCurvesServices::PCurveOffset(factory, element, offset, line.curve);
  return line;
}

// Where the wanted parallel doesn't exist, a drag stays where it was, and an update takes a small one.
CurvedLine MakeOtherParallel(const QORGeoFactory_var& factory, const QORPCurve_var& element, double wanted,
                             QORDrwDimBuildOrigin origin, QORAnnDescription& description) {
  constexpr double small = 5.0;
  if (origin == DrwOriginOwnGeometry) {
    QORMathPoint2D old[6];
    description.GetOldPoints(&old[0].x);
    const QORMathVector2D before = old[0] - old[3], now = description.Pt1LDC() - description.Pt1LDR();
    // The sign of the wanted offset belongs to the new side, so it is reversed if the old line lay
    // on the other one. Wanted -12, with before (0, 8) and now (0, -12), gives a product of -96,
    // hence side 1 and an offset of 8.
    const double side = (wanted >= 0 ? 1 : -1) * (before * now >= 0 ? 1 : -1);
    return MakeParallel(factory, element, before.Norm() * side);
  }
  if (origin != DrwOriginUpdate) return {nullptr, wanted};
  // The caller has just failed with the wanted offset. If that was 5, building it again is
  // pointless and the other side is next; a wanted 40 tries 5 first and then -5.
  const bool triedSmall = std::abs(wanted - small) < GetDrwTolerance(DrwLength);
  const CurvedLine line = triedSmall ? CurvedLine{nullptr, small} : MakeParallel(factory, element, small);
  return line.curve ? line : MakeParallel(factory, element, -small);
}

// The ends of the line are those of the curve, in the order of the measured ones.
void TakeEnds(const CurvedLine& line, QORAnnDescription& description, const QORIDrwDimDimension_var& dimension) {
  QORMathPoint2D first, second;
  if (FAILED(QORAnnCurvesServices::GetEndPoints(line.curve, first, second, 0))) return;
  // The parallel may run against the measured order, so the end nearer to the first measured point
  // becomes the first.
  if (first.DistanceTo(description.Pt1LDR()) > first.DistanceTo(description.Pt2LDR())) std::swap(first, second);
  description.Pt1LDC() = first;
  description.Pt2LDC() = second;
  // The line no longer lies where it was asked to, so its points, shift and position go back into
  // the dimension and agree with the description.
  const QORIDrwDimDimensionLine_var stored = dimension->GetDimensionLine();
  stored->SetDimLinePoints(&first.x, &second.x, &description.PtLDCC().x);
  stored->SetPositioningShift(line.offset);
  dimension->SetPosition(&first.x);
}

HRESULT Compute(const QORIDrwDimDimension_var& dimension, const QORBaseUnknown_var& element, int measuring,
                int representation, const QORAnnConfiguration& configuration, QORDrwDimBuildOrigin origin,
                QORAnnDescription& description) {
  const QORAnnTemporaryContainer factory;
  const QORMathPoint2D limits[] = {description.Pt1LDR(), description.Pt2LDR()};
  const QORIView_var view = dimension->GetView();
  const bool isPartial = QORAnnPartialDimManager(dimension).IsPartialDimValid(view);
  QORPCurve_var measured;
  if (FAILED(QORAnnCurvesServices::GetPCurveFromItem(factory, element, measured, isPartial ? limits : nullptr,
                                                     measuring == DrwDimTrueDimMeasure, description.GetValue(),
                                                     configuration)) ||
      AnnMissing(measured))
    return E_FAIL;
  const QORMathPoint2D from = description.Pt1LDR(), to = description.Pt1LDC();
  const QORAnn2DGeometry geometry(measured, configuration);
  // The distance between the first ends gives the amount. The offset counts the sides the other
  // way round than SideSign: 12 away, where that gives 1, makes -12.
  const double offset = -from.DistanceTo(to) * geometry.SideSign(to, QORMathVector(0, 0, 1));
  CurvedLine line{nullptr, offset};
  if (representation == DrwDimRep6) {
    QORAnnCurvesServices::PCurveTranslate(factory, measured, from, to, nullptr, line.curve);
  } else {
    line = MakeParallel(factory, measured, offset);
    if (!line.curve) {
      line = MakeOtherParallel(factory, measured, offset, origin, description);
      if (line.curve) TakeEnds(line, description, dimension);
    }
  }
  return line.curve ? TakeCurve(line.curve, dimension, description) : S_FALSE;  // a straight line stands in
}

// An arc needs no stored curve: the points of the dimension and its centre say all.
bool RunsAlongArc(QORAnnDescription& description, int representation) {
  const QORMathPoint2D& centre = description.PtLDCC();
  const QORMathVector2D start = description.Pt1LDC() - centre, end = description.Pt2LDC() - centre;
  // An arc moved as a whole keeps its radius, so the value belongs to the radius of the line; for
  // a parallel it belongs to the measured arc. With the centre at (0, 0), a measured start (10, 0)
  // and a line from (15, 0) to (0, 15), a parallel expects a value of 15.708 and a moved arc
  // 23.562.
  const double radius = representation == DrwDimRep6 ? start.Norm() : centre.DistanceTo(description.Pt1LDR());
  if (std::min(start.Norm(), radius) < GetDrwTolerance(DrwLength)) return false;
  return std::abs(radius * start.GetOrientedAngleTo(end) - description.GetValue()) < GetDrwTolerance(DrwLength) &&
         std::abs(start.Norm() - end.Norm()) < GetDrwTolerance(DrwLength);
}

}  // namespace

void QORDrwDimBuildServices::MoveStoredCurve(const QORIProperty_var& dimension,
                                             const QORMathTransformation2D& transformation) {
  std::vector<double> numbers;
  if (ReadStoredCurve(dimension, numbers) != S_OK) return;
  constexpr int length = 2;
  // The root of the determinant is the scale of lengths: a scale of 2 has determinant 4 and
  // doubles the length. Mirroring makes the determinant negative, hence the absolute value.
  numbers[length] *= std::sqrt(std::abs(transformation.GetMatrix().GetDeterminant()));
  for (std::size_t i = parameterCount; i < numbers.size(); i += 2)
    (transformation * QORMathPoint2D(&numbers[i])).GetCoord(&numbers[i]);
  StoreCurve(dimension, &numbers[parameterCount], static_cast<int>(numbers.size()) - parameterCount, numbers.data());
}

HRESULT QORDrwDimBuildServices::BuildCurvilinearDimLine(QORDrwDimDimensionMdl& model, QORDrwDimBuildOrigin origin,
                                                        QORAnnDescription& description) {
  const QORIDrwDimDimension_var dimension = model.GetImpl();
  const auto [measuring, representation] = DimensionModes(&model);
  // Set before the early return, so the other kinds of dimension get it as well.
  description.representationMode = representation;
  if (description.GetMode() != DrwDimLengthCurvilinear || !IsAlongCurve(representation)) return S_OK;

  const QORICst_var constraint = dimension->GetDimCst();
  const QORBaseUnknown_var element = constraint ? constraint->GetElement(1) : QORBaseUnknown_var();
  const bool isIsolated = model.GetCreationType() == DimStrengthNoGeom;
  if (origin == DrwOriginProperty || isIsolated || !element) {
    const bool isArc = RunsAlongArc(description, representation);
    if (isArc) description.SetMode(DrwDimLengthCircular);
    const HRESULT result = isArc ? S_OK : TakeStoredCurve(dimension, description);
    // Shown as lost even if the stored curve could still be taken. An isolated dimension isn't
    // expected to have an element.
    if (!element && !isIsolated) model.SetImpossibleUpdateColor(DimTellDisplay, DimLostCurve);
    return result;
  }
  // Stays E_FAIL if Compute throws, so an exception colours the dimension like another failure.
  // S_FALSE, where no curve could be built, doesn't.
  HRESULT result = E_FAIL;
  try {
    result = Compute(dimension, element, measuring, representation, GetConfigurationOf(dimension), origin, description);
  } catch (const QORError::ThrowSmartPtr&) {
    AnnUnexpectedError("QORDrwDimDimensionMdl::BuildCurvilinearDimLine");
  }
  if (FAILED(result)) model.SetImpossibleUpdateColor(DimTellDisplay, DimLostCurve);
  return result;
}
