// How an existing dimension could be measured instead, and how its line could lie.
#include <algorithm>
#include <cmath>

#include "host/drawing/constraints.h"
#include "host/drawing/toolboxes.h"
#include "host/modeler/topology.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrTopoUtilities.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrUtilities.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORAnnPartialDimManager.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDimKind.h"

namespace {

// Serves both for extents in the view and for the meeting of lines in space.
constexpr double tolerance = GetDrwTolerance(DrwLength);

void Add(QORRawCollint& modes, std::initializer_list<int> more) {
  for (const int mode : more) modes.Append(mode);
}

// Along the axes of the view on which it has an extent.
void AddAxes(QORRawCollint& modes, const QORMathDirection2D& direction) {
  // Two points at the same height have a y of 0, so only the X mode is added; a slanted direction
  // gets both. Something without extent along an axis would measure zero there.
  if (std::abs(direction.x) > tolerance) modes.Append(DrwDimXMeasure);
  if (std::abs(direction.y) > tolerance) modes.Append(DrwDimYMeasure);
}

// One element in two forms: as it appears in the view and as it lies in space. Both stay empty for
// a place without an element.
struct Element {
  QORBaseUnknown_var element;
  QORAnn2DGeometry flat;
  QORAnn3DGeometry inSpace;

  template <class Wrapper>
  const Wrapper* As() const {
    // Null if the flat geometry is of another kind, so callers use it as a test of the kind as
    // well.
    return flat.Get<Wrapper>();
  }
  const QORAnnLine* AsLineInSpace() const {
    const auto line = inSpace.Get<QORAnnLine>();
    // A line that has shrunk to a point has no direction and counts as no line.
    return line && !line->IsPoint() ? line : nullptr;
  }
};

// Collects all it needs about one dimension when it is constructed; the two listing methods then
// only read it. Which one applies depends on whether the type is a curved length.
class Offer {
 public:
  Offer(const QORIDrwDimDimension_var& dimension, const QORIDrwDimDimensionMdl_var& model, int measuring,
        const QORBaseUnknown_var elements[3])
      : type_(static_cast<QORDrwDimType>(dimension->GetDimensionType())),
        isTrueSize_(measuring == DrwDimTrueDimMeasure),
        isViewOf3DAnnotations_(QORDfsPrivateSpecToolbox::IsItAViewForKVB(dimension->GetView()) == S_OK) {
    model->GetLimitingElements(limits_);
    const QORAnnConfiguration configuration = GetConfigurationOf(dimension);
    for (int i = 0; i < 3; ++i) {
      elements_[i].element = elements[i];
      if (elements[i])
        QORDrwDimServices::Get2DElem(elements[i], configuration, elements_[i].flat, elements_[i].inSpace);
    }
    // Has to come last, because CanBecomeTrueSize reads the limits and elements filled above. What
    // is measured in true size already is not checked again.
    canBeTrueSize_ = isTrueSize_ || CanBecomeTrueSize(dimension->GetView());
  }

  void ListForCurvedLength(QORRawCollint& measuring, QORRawCollint& representations) const {
    // Views of 3D annotations offer the true size alone, even if the checks for it failed. Other
    // views offer the projected measure, and the true size where it can be had.
    if (!isViewOf3DAnnotations_) measuring.Append(DrwDimProjectedMeasure);
    if (isViewOf3DAnnotations_ || canBeTrueSize_) measuring.Append(DrwDimTrueDimMeasure);

    const QORAnn2DGeometry& curve = elements_[0].flat;
    const bool isBent = curve.GetGeometryType() != d2Line && curve.GetObject();
    // A full circle without limits is closed and gets no straight representations. A limit makes
    // an arc of it, and then they are offered.
    const bool isOpen = limits_.Size() > 0 || !isBent || !curve.IsClosed();
    const bool isInTrueView = isTrueSize_ && !isViewOf3DAnnotations_;
    const bool knowsBoth = QORDrwDimServices::CheckVariableActivation("QOR_TDE_LA");
    // Without the variable, a length in true size has this fixed list, whatever the shape of the
    // curve.
    if (isInTrueView && !knowsBoth) {
      Add(representations, {DrwDimXRep, DrwDimYRep, DrwDimTrueDimRep});
      return;
    }
    if (curve.GetGeometryType() != d2Point) representations.Append(DrwDimRep7);
    representations.Append(DrwDimRep6);
    if (isOpen) Add(representations, {DrwDimProjectedRep, DrwDimXRep, DrwDimYRep});
    QORMathPlane plane;
    const auto inSpace = elements_[0].inSpace.Get<QORAnnCurve>();
    // A curve known in space has to lie in a plane for this; if no curve in space is known, the
    // mode is offered as well.
    if (isInTrueView && (!inSpace || SUCCEEDED(inSpace->GetSupportPlane(plane))))
      representations.Append(DrwDimTrueDimRep);
  }

  HRESULT ListMeasuringModes(QORRawCollint& modes) const {
    // Each case may overrule this start value, and the mode itself is added in one place after the
    // switch. A case that leaves it alone offers the true size only if it is in use now.
    bool hasTrueSize = isTrueSize_;
    switch (type_) {
      case DrwDimDistance: {
        // With two points it is known which axes have an extent. For other pairs, both axes are
        // offered without a check.
        const auto first = elements_[0].As<QORAnnPoint2D>(), second = elements_[1].As<QORAnnPoint2D>();
        if (first && second)
          AddAxes(modes, second->AsPoint() - first->AsPoint());
        else
          Add(modes, {DrwDimXMeasure, DrwDimYMeasure});
        Add(modes, {DrwDimProjectedMeasure, DrwDimDirectionMeasure});
        hasTrueSize = canBeTrueSize_;
        break;
      }
      case DrwDimDistanceOffset:
        Add(modes, {DrwDimXMeasure, DrwDimYMeasure, DrwDimProjectedMeasure});
        // Not offered even if the dimension is measured in true size now.
        hasTrueSize = false;
        break;
      case DrwDimLength: {
        const QORAnn2DGeometry& flat = elements_[0].flat;
        const auto line = elements_[0].As<QORAnnLine2D>();
        // Relies on the order of the geometry types: those from d2Circle on count as bends.
        const bool isBend = flat.GetGeometryType() >= d2Circle;
        if (!line)
          Add(modes, {DrwDimXMeasure, DrwDimYMeasure});
        else if (!line->IsPoint())
          AddAxes(modes, line->GetDirection());
        // A closed bend has no two ends to project between.
        if (!isBend || !flat.IsClosed()) modes.Append(DrwDimProjectedMeasure);
        modes.Append(DrwDimDirectionMeasure);
        // A length with limits keeps the true size if it has it, but cannot change to it.
        hasTrueSize = canBeTrueSize_ && (limits_.Size() == 0 || isTrueSize_);
        break;
      }
      case DrwDimAngle:
        modes.Append(DrwDimProjectedMeasure);
        // An angle can change to its true size only if its two lines meet in space; lines that
        // merely cross in the view do not qualify.
        hasTrueSize = isTrueSize_ || (canBeTrueSize_ && DoLinesMeet());
        break;
      case DrwDimRadius:
      case DrwDimDiameter:
        // Left out for one case alone: a diameter in true size whose element does not appear as a
        // circle in the view. It is then left with the true size.
        if (type_ == DrwDimRadius || !isTrueSize_ || elements_[0].As<QORAnnCircle2D>())
          Add(modes, {DrwDimXMeasure, DrwDimYMeasure, DrwDimProjectedMeasure});
        hasTrueSize = isTrueSize_ || (canBeTrueSize_ && elements_[0].inSpace.GetGeometryType() == d3Circle);
        break;
      case DrwDimRadiusTangent:
      case DrwDimDiameterTangent:
        Add(modes, {DrwDimXMeasure, DrwDimYMeasure, DrwDimProjectedMeasure, DrwDimDirectionMeasure});
        hasTrueSize = false;
        break;
      case DrwDimRadiusCylinder:
      case DrwDimDiameterCylinder:
        modes.Append(DrwDimProjectedMeasure);
        hasTrueSize = canBeTrueSize_;
        break;
      default:
        // Types outside the known range fail before anything is added. Those within it that have
        // no case of their own get the projected measure.
        if (type_ == DrwDimNoType || type_ < DrwDimDistance || type_ > DrwDimDistanceMin) return E_FAIL;
        modes.Append(DrwDimProjectedMeasure);
        break;
    }
    if (hasTrueSize && !isViewOf3DAnnotations_) modes.Append(DrwDimTrueDimMeasure);
    return S_OK;
  }

 private:
  // Edges of a part have a true size that another view may not show.
  bool CanBecomeTrueSize(const QORIView_var& view) const {
    // Each element present has to be a connector without section data whose first cell is an edge;
    // one that is not rules out the true size for the whole dimension. Empty places are skipped.
    for (const Element& element : elements_) {
      if (!element.element) continue;
      const QORIDrwConnector_var connector = element.element;
      if (!connector || QORCntrUtilities::GetSectionData(connector)) return false;
      QORListValQORBaseUnknown_var cells;
      QORCntrTopoUtilities::GetTopology(connector, cells);
      if (cells.Size() == 0 || !QOREdge_var(cells[1])) return false;
    }
    if (view->GetViewType() != ViewIsometric && !QORDrwDimServices::CheckVariableActivation("QOR_TDE_LA")) return false;
    // Limits have to lie on the curve of the first element, or the length between them could not
    // be measured along it. With a single limit, a null pointer stands for the second.
    return limits_.Size() == 0 ||
           !QORAnnPartialDimManager::IsAnyLimitingPointOffCurve(elements_[0].element, limits_[1],
                                                                limits_.Size() > 1 ? limits_[2] : QORBaseUnknown_var());
  }
  bool DoLinesMeet() const {
    const QORAnnLine *first = elements_[0].AsLineInSpace(), *second = elements_[1].AsLineInSpace();
    double onFirst, onSecond;
    // The test for null comes first, so Intersect is reached only with two real lines. The
    // positions it reports are not used.
    return first && second &&
           first->AsLine().Intersect(second->AsLine(), GetDrwTolerance(DrwInfinity), tolerance, onFirst, onSecond);
  }

  const QORDrwDimType type_;
  const bool isTrueSize_, isViewOf3DAnnotations_;
  bool canBeTrueSize_ = false;
  // Counted from one, so the first limit is limits_[1].
  QORListValQORBaseUnknown_var limits_;
  Element elements_[3];
};

}  // namespace

HRESULT QORDrwDimServices::GetListOfPossibleMeasureModesAndRepModes(QORIDrwDimDimension* asked,
                                                                    QORRawCollint& measuring,
                                                                    QORRawCollint& representations) {
  // Emptied before any check, so no return leaves old modes behind. S_OK can also come with empty
  // lists, when the creation type is none of those handled below.
  measuring = representations = {};
  const QORIDrwDimDimension_var dimension = asked;
  const QORIDrwDimDimensionMdl_var model = dimension;
  if (AnnMissing(dimension) || AnnMissing(model)) return E_UNEXPECTED;
  const int strength = model->GetCreationType();
  // This type gets the same three modes whatever its elements are, and no representations, as the
  // next test returns.
  if (strength == FeatStrong) Add(measuring, {DrwDimXMeasure, DrwDimYMeasure, DrwDimProjectedMeasure});
  if (strength != SketchStrong && strength != IntWeak) return S_OK;

  constexpr int stillMeasurable = 2;
  int lost = 0;
  // S_FALSE is a success code, so SUCCEEDED does not tell it from S_OK. Here it means that nothing
  // is offered: the dimension can no longer be updated, and what it lost leaves nothing to
  // measure.
  if (model->IsImpossibleUpdateColor(&lost) && lost != stillMeasurable) return S_FALSE;
  QORListValQORBaseUnknown_var members;
  if (const QORIDrwDimSystem_var system = DimensionInASystem(dimension)) system->GetDimensions(members);
  if (members.Size() > 1) return S_FALSE;  // they all measure alike
  if (AnnMissing(dimension->GetView())) return E_UNEXPECTED;
  const QORIDimCst_var constraint = dimension->GetDimCst();
  QORBaseUnknown_var elements[3];
  if (constraint) constraint->GetElements(nullptr, &elements[0], &elements[1], &elements[2]);
  // Reached both without a constraint and with one that names no first element, since the array
  // starts out null.
  if (!elements[0]) return S_FALSE;

  const int current = DimensionModes(model).measuring;
  const Offer offer(dimension, model, current, elements);
  if (IsCurvedLength(dimension->GetDimensionType())) {
    offer.ListForCurvedLength(measuring, representations);
    return S_OK;
  }
  // Other dimensions have no choice of line: the list holds just the present measuring mode.
  representations.Append(current);
  return offer.ListMeasuringModes(measuring);
}
