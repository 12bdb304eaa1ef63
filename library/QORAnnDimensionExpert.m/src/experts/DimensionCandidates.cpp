/*
 * Lists the kinds of dimension that one, two or three picked elements allow in a measuring mode,
 * and names the preferred one. QORAnnReport first gathers what a selection knows about its
 * element, and ListDimensionCandidates hands the reports to the Search method for their number.
 * That method branches on the types of the 2D geometry and appends kinds to the shared
 * DimensionCandidates. Their order matters, because the preferred kind is a position in the list,
 * counted from 1. Some cases succeed with an empty list, so S_OK does not mean that a kind was
 * found.
 */
#include "library/QORAnnDimensionExpert.m/LocalInterfaces/DimensionCandidates.h"

#include <algorithm>
#include <cmath>

#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"

namespace {

// Serves for distances and for the sines that Cross yields for two unit directions.
constexpr double tolerance = GetAnnTolerance(AnnLength);

// A view on the line inside a report, which must outlive it. The cast in the constructor is
// unchecked, so the geometry has to be known as d2Line beforehand.
struct Line {
  explicit Line(const QORAnnReport& report)
      : line(*static_cast<const QORAnnLine2D*>(report.geometry.GetObject())), direction(line.GetDirection()) {
    line.GetCharacteristics(endsAtInfinity);
  }
  // The sine drops its sign, so a line that runs against the axis counts as well.
  bool RunsAlong(const QORMathVector2D& axis) const { return std::abs(Cross(direction, axis)) < tolerance; }
  // Where it has no end, it can only be measured square to itself.
  bool IsFitForDirection(const QORMathVector2D& across) const {
    // For a measure along x, across is (0, 1): an unbounded upright line is accepted and an
    // unbounded level one is not.
    return endsAtInfinity != AnnLineUnbounded || RunsAlong(across);
  }

  // Has to stay ahead of direction, which is initialised from it.
  const QORAnnLine2D& line;
  QORMathDirection2D direction;
  QORAnnLineCharacteristics endsAtInfinity;
};

// Writes into the caller's candidates. These should start out empty, since the results of some
// cases depend on whether the list has entries and a preference that is already set is kept by
// Add.
class Search {
 public:
  Search(QORDrwDimMeasuringMode mode, bool isViewOf3DAnnotations, DimensionCandidates& found)
      : mode_(mode), isViewOf3DAnnotations_(isViewOf3DAnnotations), found_(found) {}

  HRESULT ListForOne(const QORAnnReport& element) {
    switch (element.geometry.GetGeometryType()) {
      case d2Line:
        // An axis succeeds without a kind. The type has to match exactly, as an axis is reported
        // as d2Line too.
        if (AnnIsExactly<QORAnnAxis2D>(element.geometry.GetObject())) return S_OK;
        return element.IsIn3D() ? ListForLineOfPart(element) : ListForDrawnLine(Line(element));
      case d2Circle:
        return ListForCircle(element);
      case d2Ellipse:
        // Added ahead of ListForBend, so the straight length becomes the preferred kind here.
        if (IsPrescribed()) Add({DrwDimLength});
        return ListForBend(element);
      case d2Curve:
        if (IsPrescribed() || (IsProjected() && !element.geometry.IsClosed())) Add({DrwDimLength});
        return ListForBend(element);
      default:
        return E_FAIL;
    }
  }

  HRESULT ListForTwo(const QORAnnReport& first, const QORAnnReport& second) {
    const QORAnn2DType type = first.geometry.GetGeometryType(), other = second.geometry.GetGeometryType();
    if (type == d2Undef || other == d2Undef) return E_FAIL;
    if (type == d2Point || other == d2Point) {
      Add({DrwDimDistance});
      // Between two points the minimum would be the distance itself.
      if (type != other) AddMinimum();
      return S_OK;
    }
    if (type == d2Line && other == d2Line) return ListForLines(Line(first), Line(second));
    if (type == d2Line) return ListForLineAndBend(Line(first), second);
    if (other == d2Line) return ListForLineAndBend(Line(second), first);
    if (type == d2Circle && other == d2Circle) return ListForCircles(first, second);
    if (type == d2Ellipse && other == d2Ellipse) {
      if (first.geometry.GetCentre()->DistanceTo(*second.geometry.GetCentre()) >= tolerance) Add({DrwDimDistance});
      AddMinimum();
      return S_OK;
    }
    if (type == d2Curve && first.element == second.element) return S_OK;  // it has a length
    Add({DrwDimDistance});
    AddMinimum();
    return S_OK;
  }

  HRESULT ListForThree(const std::vector<QORAnnReport>& elements) {
    // Builds a predicate for one geometry type, for use with the algorithms below and directly on
    // a report.
    const auto isA = [](QORAnn2DType type) {
      return [type](const QORAnnReport& element) { return element.geometry.GetGeometryType() == type; };
    };
    if (std::all_of(elements.begin(), elements.end(), isA(d2Line))) {
      // An edge that runs along the bevel is no corner that it could cut off.
      const Line bevel(elements[0]);
      if (bevel.RunsAlong(Line(elements[1]).direction) || bevel.RunsAlong(Line(elements[2]).direction)) return E_FAIL;
      Add({DrwDimChamfer});
    } else if (std::count_if(elements.begin(), elements.end(), isA(d2Point)) == 2) {
      // The two points may come at any position among the picks; the remaining element decides
      // which kind of length is taken between them.
      const QORAnnReport& measured = *std::find_if_not(elements.begin(), elements.end(), isA(d2Point));
      Add({isA(d2Line)(measured)     ? DrwDimLength
           : isA(d2Circle)(measured) ? DrwDimLengthCircular
                                     : DrwDimLengthCurvilinear});
    }
    // Other mixtures, such as three points, add nothing and still succeed if the first element has
    // geometry.
    return elements[0].geometry.GetObject() ? S_OK : E_FAIL;
  }

 private:
  bool IsProjected() const { return mode_ == DrwDimProjectedMeasure; }
  // What remains are the modes that fix the direction of measuring, such as along x or y.
  bool IsPrescribed() const { return !IsProjected() && mode_ != DrwDimTrueDimMeasure; }
  bool IsAlongAxis() const { return mode_ == DrwDimXMeasure || mode_ == DrwDimYMeasure; }
  // Meaningful only while IsAlongAxis holds, because modes other than y get the x axis.
  QORMathVector2D GetAxis() const { return mode_ == DrwDimYMeasure ? QORMathVector2D(0, 1) : QORMathVector2D(1, 0); }
  QORMathVector2D GetAxisAcross() const {
    return mode_ == DrwDimYMeasure ? QORMathVector2D(1, 0) : QORMathVector2D(0, 1);
  }

  // The first kind that is added is the preferred one, unless a case says otherwise.
  void Add(std::initializer_list<QORDrwDimType> kinds) {
    found_.kinds.insert(found_.kinds.end(), kinds);
    if (found_.preferred < 1) found_.preferred = 1;
  }
  void AddMinimum() {
    if (IsProjected()) Add({DrwDimDistanceMin});
  }

  HRESULT ListForDrawnLine(const Line& line) {
    if (line.endsAtInfinity != AnnLineBounded) return E_FAIL;
    Add({DrwDimLength});
    // The line may stand for a round edge seen from the side. Its drawn length is the diameter
    // when the view is measured as it is, or along an axis that the line follows.
    if (IsProjected() || (IsAlongAxis() && line.RunsAlong(GetAxis()))) Add({DrwDimDiameterEdge, DrwDimRadiusEdge});
    return S_OK;
  }

  HRESULT ListForLineOfPart(const QORAnnReport& element) {
    if (IsPrescribed()) {
      if (!isViewOf3DAnnotations_) Add({DrwDimLength});
      return S_OK;
    }
    // Depends on the order of the 3D types, with the curves lying between d3Line and d3Conic.
    const bool isCurve = element.type3D >= d3Line && element.type3D <= d3Conic;
    if (isCurve || element.type3D == d3Edge) {
      constexpr unsigned char approximate = 1;
      // AsCircle hands over an object that has to be freed; only its existence matters here.
      if (!std::unique_ptr<QORAnnCircle>(element.geometry3D.AsCircle(approximate))) {
        Add({DrwDimLength, DrwDimLengthCurvilinear});
        return S_OK;
      }
      Add({DrwDimDiameterEdge, DrwDimRadiusEdge});
      // An exact circle is left without a curvilinear length. A free curve tells this by its 3D
      // type, an edge by its edge type.
      if (isCurve ? element.type3D != d3Circle : element.edge != etCircle) Add({DrwDimLengthCurvilinear});
      Add({DrwDimLength});
      return S_OK;
    }
    if (element.type3D != d3Surface && element.type3D != d3Face) return E_FAIL;
    // A section across the axis does not show the sides of a cylinder or cone, so their diameters
    // or angle are left out.
    const bool isCutAcross = element.profile && !element.isCutAlongAxis;
    const bool isPlane = element.surface == stPlane, isTorus = element.surface == stTorus;
    if (element.surface == stCylinder && !isCutAcross) Add({DrwDimDiameterCylinder, DrwDimRadiusCylinder});
    if (element.surface == stCone && !isCutAcross) Add({DrwDimAngle});
    // A plane has a length where a section cuts it, a torus where none does.
    if ((!isPlane || element.profile) && (!isTorus || !element.profile)) Add({DrwDimLength});
    if (isPlane && element.profile) Add({DrwDimDiameterEdge, DrwDimRadiusEdge});  // of the end of a shaft
    return S_OK;
  }

  HRESULT ListForCircle(const QORAnnReport& element) {
    const bool isClosed = element.geometry.IsClosed();
    if (IsPrescribed()) {
      Add({DrwDimDiameterTangent, DrwDimRadiusTangent, DrwDimLength});
    } else {
      Add({DrwDimDiameter, DrwDimRadius});
      AddFillet(element);
    }
    // Works because both branches above begin with a diameter and a radius: a closed circle
    // prefers the first, an open arc the second. Kinds appended later do not shift these
    // positions.
    found_.preferred = isClosed ? 1 : 2;
    Add({DrwDimLengthCircular});
    if (element.IsIn3D() && element.surface == stTorus && mode_ != DrwDimTrueDimMeasure && !element.profile &&
        QORDrwDimServices::CheckVariableActivation("TORUSDIMR17"))
      Add({DrwDimDiameterTorus, DrwDimRadiusTorus});
    return S_OK;
  }

  HRESULT ListForBend(const QORAnnReport& element) {
    AddFillet(element);
    if (!IsPrescribed()) Add({DrwDimRadius});  // a bend has it at one place, and points there
    Add({DrwDimLengthCurvilinear});
    return S_OK;
  }

  // An open bend between two edges of a part.
  void AddFillet(const QORAnnReport& element) {
    const bool isEdge = element.type3D == d3Edge || (element.type3D == d3Face && element.profile);
    if (IsProjected() && isEdge && !element.geometry.IsClosed()) Add({DrwDimFillet});
  }

  HRESULT ListForLines(const Line& first, const Line& second) {
    const double cross = std::abs(Cross(first.direction, second.direction));
    if (IsAlongAxis()) {
      if (first.IsFitForDirection(GetAxisAcross()) && second.IsFitForDirection(GetAxisAcross())) Add({DrwDimDistance});
      // The angle is preferred although it comes last. With a distance before it the list has two
      // kinds and the preference is 2; without one it is 1.
      if (cross > tolerance) {
        Add({DrwDimAngle});
        found_.preferred = static_cast<int>(found_.kinds.size());
      } else if (first.RunsAlong(GetAxisAcross())) {
        Add({DrwDimDiameterCylinder, DrwDimRadiusCylinder});
      }
    } else if (mode_ == DrwDimDirectionMeasure) {
      if (first.endsAtInfinity != AnnLineUnbounded && second.endsAtInfinity != AnnLineUnbounded) Add({DrwDimDistance});
    } else if (cross >= tolerance) {
      Add({DrwDimAngle});
      if (!isViewOf3DAnnotations_ && second.endsAtInfinity != AnnLineUnbounded) Add({DrwDimDistance});
    } else if (std::abs(Cross(first.direction, second.line.GetStartPoint().AsPoint() -
                                                   first.line.GetStartPoint().AsPoint())) < tolerance) {
      Add({DrwDimAngle, DrwDimDistance});  // on one straight
    } else {
      Add({DrwDimDistance, DrwDimDiameterCylinder, DrwDimRadiusCylinder});
      // Nearly parallel lines may be meant to form an angle. A sine of half the tolerance gets
      // here and adds the angle as the fourth kind, while the distance stays preferred.
      if (cross > tolerance / 10) Add({DrwDimAngle});
    }
    AddMinimum();
    // Two level unbounded lines measured along x end here with nothing: neither fits, they form no
    // angle, and the minimum needs the projected mode.
    return found_.kinds.empty() ? E_FAIL : S_OK;
  }

  HRESULT ListForLineAndBend(const Line& line, const QORAnnReport& bend) {
    const bool isFit = IsAlongAxis()                     ? line.IsFitForDirection(GetAxisAcross())
                       : mode_ == DrwDimDirectionMeasure ? line.endsAtInfinity != AnnLineUnbounded
                                                         : true;
    if (isFit) Add({DrwDimDistance});
    const auto centre = bend.geometry.GetCentre();
    // A line through the centre cuts the bend's middle, so no minimum is offered. Geometry without
    // a centre skips the test.
    if (!centre || line.line.AsLine().DistanceTo(*centre) >= tolerance) AddMinimum();
    return found_.kinds.empty() ? E_FAIL : S_OK;
  }

  HRESULT ListForCircles(const QORAnnReport& first, const QORAnnReport& second) {
    const auto getRadius = [](const QORAnnReport& circle) {
      return static_cast<const QORAnnCircle2D*>(circle.geometry.GetObject())->GetRadius();
    };
    const bool areConcentric = first.geometry.GetCentre()->DistanceTo(*second.geometry.GetCentre()) < tolerance;
    // Radii 10 and 15 about one centre give the offset alone. With equal radii the plain distance
    // remains, without a minimum.
    if (areConcentric && std::abs(getRadius(first) - getRadius(second)) >= tolerance) {
      Add({DrwDimDistanceOffset});
      return S_OK;
    }
    Add({DrwDimDistance});
    if (!areConcentric) AddMinimum();
    return S_OK;
  }

  const QORDrwDimMeasuringMode mode_;
  const bool isViewOf3DAnnotations_;
  DimensionCandidates& found_;
};

}  // namespace

// Reads the selection as it is at this moment, so it has to be formatted before. A later change to
// its pick or format needs a new report.
QORAnnReport::QORAnnReport(const QORAnnSelection& selection, bool isTrueSize) {
  constexpr unsigned char flat = 1;
  selection.GetGeometry(element);
  selection.GetType(type, flat);
  selection.GetInfo(info);
  selection.Get3DType(type3D);
  selection.GetSurfType(surface);
  selection.GetEdgeType(edge);
  selection.GetCuttingProfile(profile, isCutAlongAxis);
  selection.Get2DGeometry(geometry, isTrueSize);
  selection.Get3DWFGeometry(geometry3D);
}

// Expects one to three reports and fails for other numbers.
HRESULT ListDimensionCandidates(const std::vector<QORAnnReport>& elements, QORDrwDimMeasuringMode mode,
                                bool isViewOf3DAnnotations, DimensionCandidates& candidates) {
  Search search(mode, isViewOf3DAnnotations, candidates);
  if (elements.size() == 1) return search.ListForOne(elements[0]);
  if (elements.size() == 2) return search.ListForTwo(elements[0], elements[1]);
  return elements.size() == 3 ? search.ListForThree(elements) : E_FAIL;
}
