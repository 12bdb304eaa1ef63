/*
 * Describes one element of a part or drawing as a view shows it. MainConstruction clears the old
 * description, FindElement follows the given object to its cells, Classify settles their kind and
 * TakePieces the type of a split curve. Setters then add placements, profiles and the true size
 * plane, and ProjectWireframe brings the planes into the element's coordinates and fills the 2D
 * geometry. Since MainConstruction clears the link name, the ditto place and the true size plane,
 * these must be set after it. IsSeenAlike compares two descriptions, both for equality and for
 * taking over a finished analysis.
 */
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnAnnotable.h"

#include <algorithm>
#include <cmath>

#include "host/drawing/axis_lines.h"
#include "host/drawing/elements_2d.h"
#include "host/drawing/generated.h"
#include "host/features/path_object.h"
#include "host/part/brep_access.h"
#include "host/part/product.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrTopoUtilities.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrUtilities.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnAnnotableCache.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnMathServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnOrienter.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnEdgeEval.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnPXMServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnSurfEval.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnViewContAccessTool.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORDftFurtiveGeometry.h"

namespace {

template <class Value>
HRESULT ReadOptional(const std::optional<Value>& from, Value& to) {
  if (!from) return E_FAIL;
  to = *from;
  return S_OK;
}

// Whether both are there and the same, or neither is.
template <class Value, class Comparison>
bool AreSame(const std::optional<Value>& first, const std::optional<Value>& second, Comparison areIdentical) {
  return first && second ? static_cast<bool>(areIdentical(*first, *second)) : !first && !second;
}

// Reals match within the tolerance, the rest must be equal. With tolerance 0 equal reals still
// pass, as the test is <= and not <. DrawItem is not compared.
bool AreSameRecords(const QORAnnAssociativity& a, const QORAnnAssociativity& b, double tolerance) {
  const auto isNear = [tolerance](double x, double y) { return std::abs(x - y) <= tolerance; };
  return a.Contour == b.Contour && a.Side == b.Side && a.SubElement == b.SubElement &&
         a.Interpretation == b.Interpretation && a.CellIndex == b.CellIndex && a.CurvePoint == b.CurvePoint &&
         a.DataVersion == b.DataVersion && isNear(a.RealA, b.RealA) && isNear(a.Parameter, b.Parameter) &&
         isNear(a.RealB, b.RealB) && a.IsLength == b.IsLength;
}

QORAnn3DType Classify3D(const QORGeometry_var& geometry) {
  // Special kinds come before general ones: a line or conic is a curve as well, so testing
  // QORCurve_var earlier would hide them.
  if (QORPoint_var(geometry)) return d3Point;
  if (QORLine_var(geometry)) return d3Line;
  if (QORCircle_var(geometry)) return d3Circle;  // a circle is an ellipse too
  if (QOREllipse_var(geometry)) return d3Ellipse;
  if (QORConic_var(geometry)) return d3Conic;
  if (QORCurve_var(geometry)) return d3Curve;
  if (QORSurface_var(geometry)) return d3Surface;
  return d3Undef;
}

}  // namespace

QORAnnAnnotableCache QORAnnAnnotable::_AnnotableCache;

QORAnnAnnotable::QORAnnAnnotable(const QORBaseUnknown_var& view, const QORBaseUnknown_var& element,
                                 const QORAnnConfiguration& configuration)
    : view_(view), configuration_(configuration) {
  // The result is dropped: if no element is found, type_ and type3D_ stay undefined, and that is
  // how a caller can tell.
  MainConstruction(QORAnnMathServices::GetViewPlane(view), element);
}

QORAnnAnnotable::QORAnnAnnotable(const QORBaseUnknown_var& view, const QORListValQORBaseUnknown_var& elements,
                                 const QORAnnConfiguration& configuration)
    : view_(view), configuration_(configuration) {
  // An empty list leaves the members at their initial values, without even a view plane.
  if (elements.Size() == 0) return;
  MainConstruction(QORAnnMathServices::GetViewPlane(view), elements[1]);
  TakePieces(elements);
}

// ------------------------------------------------------------------------------------------------------ What it is

HRESULT QORAnnAnnotable::MainConstruction(const QORMathPlane& plane, const QORBaseUnknown_var& element) {
  // A fresh start for what is derived from the element. assembly_, alignment_, body_,
  // associativity_ and the cutting profiles are not reset here, so a caller that reuses the object
  // for another element has to deal with them.
  viewPlane_ = plane;
  type_ = TypeUndef;
  type3D_ = d3Undef;
  edgeType_ = etUndef;
  surfaceType_ = stUndef;
  isCutAlongAxis_ = compute3DType_ = 0;
  ditto_.reset();
  trueSizePlane_.reset();
  elements_ = {};
  link_ = nullptr;
  linkName_.reset();
  canonical_ = nullptr;
  if (!view_) AnnReport("No context in QORAnnAnnotable factory");

  const HRESULT result = FindElement(element);
  if (FAILED(result)) return result;
  Classify();
  // After Classify, because it starts from the edgeType_ of the first piece.
  TakePieces(elements_);
  return result;
}

void QORAnnAnnotable::TakePieces(const QORListValQORBaseUnknown_var& pieces) {
  if (pieces.Size() < 2) return;
  elements_ = pieces;
  // A short piece of a free-form curve looks straight, or like an arc.
  constexpr unsigned char keepCurve = 1;
  // If the first piece has the same type with its curve kept, that type is genuine and stays.
  if (edgeType_ == etUndef || QORAnnEdgeEval(element_, keepCurve).GetEdgeType() == edgeType_) return;
  // Say a free-form curve is split in three, and the first two pieces look straight while the
  // third looks like an arc: edgeType_ starts as etLine, the third differs, and the whole becomes
  // etCurve.
  const auto isOther = [&](const QOREdge_var& edge) { return edge && QORAnnEdgeEval(edge).GetEdgeType() != edgeType_; };
  if (std::ranges::any_of(pieces, isOther)) edgeType_ = etCurve;
}

// What a path leads to, the cells that a designation stands for, or else the element itself.
HRESULT QORAnnAnnotable::FindElement(const QORBaseUnknown_var& given) {
  const QORBaseUnknown_var from = QORGetEndOfPath(given);
  if (!from) return E_FAIL;
  // Stays if a linked object yields no cells, so that the object then stands for itself.
  element_ = from;
  const QORILinkedGeometryAccess_var linked = from;
  if (linked && !QORIProduct_var(from)) {
    link_ = from;
    // GetOtherCells is asked only if GetCells fails or gives nothing. Just the first cell of the
    // list is taken.
    for (const auto list : {&QORILinkedGeometryAccess::GetCells, &QORILinkedGeometryAccess::GetOtherCells}) {
      QORListValQORBaseUnknown_var* cells = nullptr;
      const HRESULT result = (linked->*list)(&cells);
      const std::unique_ptr<QORListValQORBaseUnknown_var> owned(cells);
      if (FAILED(result) || !cells || cells->Size() == 0) continue;
      element_ = (*cells)[1];
      break;
    }
  } else if (const QORIBRepAccess_var access = from) {
    body_ = access->GetBody();
    const QORListValQORBaseUnknown_var cells = access->ListCells();
    element_ = cells.Size() ? cells[1] : QORBaseUnknown_var();
    if (!element_) return E_FAIL;  // the part has lost it
    // Filled from two pieces on; with one cell element_ alone tells everything, and ListElements
    // and GetGeomListSize allow for that.
    if (cells.Size() > 1) elements_ = cells;
  }
  return AnnMissing(element_) ? E_UNEXPECTED : S_OK;
}

void QORAnnAnnotable::Classify() {
  const QORGeometry_var geometry = element_;
  if (!geometry) {
    if (QORI2DWFGeometry_var(element_) || QORI2DPointOnCurve_var(element_) || QORIsAxisOrCentreLine(element_) ||
        element_->IsAKindOf(QORDftFurtiveGeometry::ClassName()))
      Compute2DData();
    return;
  }
  type_ = Type3D;
  if (const QORCell_var cell = element_) {
    constexpr QORAnn3DType kinds[] = {d3Vertex, d3Edge, d3Face};
    // The dimension of the cell is the index, 0 for a vertex up to 2 for a face, so a cell of a
    // higher dimension must not come here.
    type3D_ = kinds[cell->GetDimension()];
    const bool keepCurve = !configuration_.IsEffective(SinceCanonicalEdges);
    if (type3D_ == d3Edge) edgeType_ = QORAnnEdgeEval(element_, keepCurve).GetEdgeType();
  } else {
    type3D_ = Classify3D(geometry);
  }
  if (type3D_ != d3Face && type3D_ != d3Surface) return;

  // The stored form is asked first. Only if that has no known type is the surface recognised, and
  // only then is canonical_ filled; otherwise it stays null and GetCanonicalGeometry falls back on
  // the element.
  surfaceType_ = QORAnnSurfEval(element_, QORAnnSurfEval::AsStored, configuration_).GetSurfType();
  if (surfaceType_ != stUndef) return;
  const QORAnnSurfEval surface(element_, QORAnnSurfEval::Recognised, configuration_);
  surfaceType_ = surface.GetSurfType();
  if (surfaceType_ == stUndef) return;
  // The copy in the part's container would have to be removed some time, this one goes with its last handle.
  canonical_ = QORAnnPXMServices::TakeOut(surface.GetCanonicalGeometry(GetGeoFactory(1)));
}

void QORAnnAnnotable::Compute2DData() {
  if (!element_) return;
  type_ = Type2D;
  flat_ = QORAnn2DGeometry(element_, configuration_);
}

// An element that is a drawing item is switched to its drawn geometry: type_ becomes Type2D, while
// type3D_, edgeType_ and surfaceType_ keep what Classify found.
void QORAnnAnnotable::TakeItem(const QORBaseUnknown_var& element) {
  if (!QORIDrawItem_var(element)) return;
  element_ = element;
  Compute2DData();
}

QORListValQORBaseUnknown_var QORAnnAnnotable::ListElements() const {
  if (elements_.Size() || !element_) return elements_;
  return {element_};
}

int QORAnnAnnotable::GetGeomListSize() const { return elements_.Size() ? elements_.Size() : element_ ? 1 : 0; }

void QORAnnAnnotable::GetGeometry(QORBaseUnknown_var& element, int index) const {
  // Positions count from 1, and -1 means the first. With three pieces, 3 gives the third, while 0
  // and 4 give null.
  const int position = index == -1 ? 1 : index;
  if (position < 1 || position > GetGeomListSize())
    element = nullptr;
  else
    element = elements_.Size() ? elements_[position] : element_;
}

QORBaseUnknown_var QORAnnAnnotable::GetCanonicalGeometry(int index, int only) const {
  // The recognised surface wins whatever the index. With only set to 1 the result is null if no
  // canonical form was made.
  if (canonical_ || only == 1) return canonical_;
  QORBaseUnknown_var element;
  GetGeometry(element, index);
  return element;
}

QORGeoFactory_var QORAnnAnnotable::GetGeoFactory(int flag) const {
  const QORGeometry_var geometry = element_;
  // Only flag 0 passes the geometry on as generation. The factory is sought through this view,
  // then through the view that owns the element, and last from the geometry itself. It can still
  // be null, so callers have to test it.
  const QORBaseUnknown_var generation = flag == 0 ? QORBaseUnknown_var(geometry) : QORBaseUnknown_var();
  QORGeoFactory_var factory;
  if (view_ && SUCCEEDED(QORAnnViewContAccessTool::GetPXMOrYqContFromFeature(view_, generation, factory)))
    return factory;
  AnnReport("Factory not found in QORAnnAnnotable::GetGeoFactory()");
  const QORIView_var ownView = QORViewOf(element_);
  if (ownView) QORAnnViewContAccessTool::GetPXMOrYqContFromFeature(ownView, generation, factory);
  if (!factory && geometry) factory = geometry->GetFactory();
  return factory;
}

void QORAnnAnnotable::GetLinkTo3D(QORILinkableObject_var& link, QORUnicodeString*& name) const {
  link = link_;
  // A new string that the caller must delete, or null without a name.
  name = linkName_ ? new QORUnicodeString(*linkName_) : nullptr;
}

unsigned char QORAnnAnnotable::IsDimTypeAvailable(QORDrwDimType type) const {
  // A named link, as SetLinkTo3D leaves it, allows only the three listed kinds; without a name
  // there is no limit here.
  return !linkName_ || type == DrwDimDistance || type == DrwDimAngle || type == DrwDimDistanceMin;
}

// --------------------------------------------------------------------------------------------------- How it is seen

HRESULT QORAnnAnnotable::GetViewPlane(QORMathPlane& plane) const {
  plane = viewPlane_;
  return S_OK;
}

HRESULT QORAnnAnnotable::GetViewPlaneAfterTransfo(QORMathPlane& plane) const {
  plane = IntoElement(viewPlane_);
  return S_OK;
}

QORMathPlane QORAnnAnnotable::IntoElement(QORMathPlane plane) const {
  // The element is placed by assembly_ first and alignment_ second, so the inverses go the other
  // way round. If assembly_ shifts by 100 along x and there is no alignment, a view plane at x =
  // 130 comes out at x = 30.
  if (alignment_) plane = alignment_->Inverse() * plane;
  if (assembly_) plane = assembly_->Inverse() * plane;
  return plane;
}

void QORAnnAnnotable::GetOrientation(QORAnnViewing& viewing) const {
  viewing = vwUnset;
  if (type3D_ != d3Face) return;
  // In this order, other than everywhere else: drawings rely on the answer.
  QORMathPlane plane = viewPlane_;
  if (assembly_) plane = assembly_->Inverse() * plane;
  if (alignment_) plane = alignment_->Inverse() * plane;
  GetOrientation(plane, viewing);
}

void QORAnnAnnotable::GetOrientation(const QORMathPlane& plane, QORAnnViewing& viewing) const {
  viewing = vwUnset;
  if (surfaceType_ == stUndef) return;
  const QORBaseUnknown_var geometry = GetCanonicalGeometry(-1, 0);
  // For an element in a ditto the plane takes one more inverse step. A null geometry or orienter
  // leaves vwUnset.
  const std::unique_ptr<QORAnnOrienter> orienter(
      geometry ? QORAnnOrienter::Create(geometry, ditto_ ? ditto_->Inverse() * plane : plane) : nullptr);
  if (orienter) viewing = orienter->GetOrientation();
}

HRESULT QORAnnAnnotable::GetAssemblyTransfo(QORMathTransformation& transformation) const {
  return ReadOptional(assembly_, transformation);
}
HRESULT QORAnnAnnotable::GetAlignedTransfo(QORMathTransformation& transformation) const {
  return ReadOptional(alignment_, transformation);
}
HRESULT QORAnnAnnotable::GetDittoTransfo(QORMathTransformation& transformation) const {
  return ReadOptional(ditto_, transformation);
}

HRESULT QORAnnAnnotable::SetAssemblyTransfo(const QORMathTransformation& transformation) {
  assembly_ = transformation;
  if (cuttingProfile_) SetCuttingProfile(cuttingProfile_);  // it may cut the element elsewhere now
  return S_OK;
}
HRESULT QORAnnAnnotable::SetAlignedTransfo(const QORMathTransformation& transformation) {
  alignment_ = transformation;
  return S_OK;
}
HRESULT QORAnnAnnotable::SetDittoTransfo(const QORMathTransformation& transformation) {
  ditto_ = transformation;
  return S_OK;
}
HRESULT QORAnnAnnotable::SetTrueDimPlane(const QORMathPlane& plane) {
  trueSizePlane_ = plane;
  return S_OK;
}

void QORAnnAnnotable::GetCuttingProfile(QORISpecObject_var& profile, int& flag) const {
  profile = cuttingProfile_;
  flag = isCutAlongAxis_;
}

void QORAnnAnnotable::SetCuttingProfile(const QORISpecObject_var& profile) {
  // The profile is kept in any case, but isCutAlongAxis_ can only be worked out when element_ is a
  // cell, so the element has to be there first.
  cuttingProfile_ = profile;
  const QORCell_var cell = element_;
  if (!cell || !profile) return;
  if (const QORI2DCurve_var line = profile)
    isCutAlongAxis_ =
        QORAnnMathServices::IsAxisInSectionPlane(cell, line, configuration_, assembly_ ? &*assembly_ : nullptr);
  else if (QORIDftGenBreakOut_var(profile))
    isCutAlongAxis_ = 1;
}

HRESULT QORAnnAnnotable::GetFalseCuttingProfile(QORISpecObject_var& profile) const {
  profile = falseCuttingProfile_;
  // S_FALSE passes SUCCEEDED as well, so compare with S_OK or test the profile.
  return profile ? S_OK : S_FALSE;
}
HRESULT QORAnnAnnotable::SetFalseCuttingProfile(const QORISpecObject_var& profile) {
  falseCuttingProfile_ = profile;
  return S_OK;
}

bool QORAnnAnnotable::TakeAnalysis(const QORAnnAssociativity& asked, const QORAnnAnnotable& found) {
  constexpr double exact = 0;
  // What enters the analysis must agree, the record even without any tolerance. It is compared
  // with asked, as found.associativity_ already belongs to the result. If anything differs,
  // nothing is changed.
  if (!AreSameRecords(associativity_, asked, exact) || !configuration_.IsIdentical(found.configuration_) ||
      !std::ranges::equal(elements_, found.elements_) || !IsSeenAlike(found))
    return false;
  wireframe_ = found.wireframe_;
  flat_ = found.flat_;
  trueSize_ = found.trueSize_;
  associativity_ = found.associativity_;
  return true;
}

HRESULT QORAnnAnnotable::ProjectWireframe() {
  // Callers judge by the 2D geometry, so nothing old may stay.
  flat_ = trueSize_ = QORAnn2DGeometry();
  if (!wireframe_.GetObject()) return E_FAIL;
  const HRESULT result = wireframe_.ProjectOnPlane(IntoElement(viewPlane_), flat_);
  // Does not influence the result: only the projection into the view decides success.
  if (trueSizePlane_) wireframe_.ProjectOnPlane(GetAnalysisPlane(), trueSize_);
  return result;
}

void QORAnnAnnotable::SeeFromOtherView() {
  const QORIView_var ownView = QORViewOf(element_);
  if (!ownView || ownView == view_) return;
  wireframe_ = QORAnn3DGeometry(element_, configuration_);
  // Only the assembly place is undone here, not the alignment, so assembly_ has to be set before
  // the call.
  QORMathPlane plane = viewPlane_;
  if (assembly_) plane = assembly_->Inverse() * plane;
  flat_ = QORAnn2DGeometry();
  wireframe_.ProjectOnPlane(plane, flat_);
  type_ = Type2D3D;
}

// ------------------------------------------------------------------------------------------------ What goes with it

HRESULT QORAnnAnnotable::GetAssociativity(QORAnnAssociativity& record) const {
  record = associativity_;
  return S_OK;
}
HRESULT QORAnnAnnotable::SetAssociativity(const QORAnnAssociativity& record) {
  associativity_ = record;
  return S_OK;
}

HRESULT QORAnnAnnotable::GetBody(QORBody_var& body) {
  body = body_;
  return body ? S_OK : E_FAIL;
}
HRESULT QORAnnAnnotable::SetBody(const QORBody_var& body) {
  body_ = body;
  return S_OK;
}

HRESULT QORAnnAnnotable::GetCompute3DType(int& value) const {
  // A plane in a ditto reports 1 while the stored value is 0; the member itself stays as it is.
  value = ditto_ && surfaceType_ == stPlane && compute3DType_ == 0 ? 1 : compute3DType_;
  return S_OK;
}
HRESULT QORAnnAnnotable::SetCompute3DType(int value) {
  compute3DType_ = value;
  if (surfaceType_ == stPlane && value != 1) AnnReport("Bad input value in QORAnnAnnotable::SetCompute3DType");
  return S_OK;
}

void QORAnnAnnotable::TakeElement(const QORAnnAnnotable& other) {
  // Takes over what the other element is, but not where it stands or how it is drawn: placements,
  // body_, link_, wireframe_ and flat_ stay.
  element_ = other.element_;
  elements_ = other.elements_;
  canonical_ = other.canonical_;
  constexpr unsigned char flat = 1;
  other.GetType(type_, flat);
  type3D_ = other.type3D_;
  edgeType_ = other.edgeType_;
  surfaceType_ = other.surfaceType_;
  cuttingProfile_ = other.cuttingProfile_;
  isCutAlongAxis_ = other.isCutAlongAxis_;
  falseCuttingProfile_ = other.falseCuttingProfile_;
}

void QORAnnAnnotable::ForgetPlaces() {
  assembly_.reset();
  alignment_.reset();
  ditto_.reset();
}

void QORAnnAnnotable::SetLinkTo3D(const QORILinkableObject_var& link, const QORUnicodeString& name) {
  link_ = link;
  linkName_ = name;
}

// Rebuilds the description from a connector. The view comes first because its plane is needed, and
// SeeFromOtherView last because it uses the assembly place. A return of false can leave view_ and
// associativity_ already changed.
bool QORAnnAnnotable::TakeFrom(const QORIDrwConnector_var& connector, const QORListValQORBaseUnknown_var& cells) {
  const QORIDrwEltInView_var inView = connector;
  const QORIConnector_var link = connector;
  if (AnnMissing(inView) || AnnMissing(link)) return false;
  view_ = inView->GetParentView();
  if (AnnMissing(view_)) return false;
  connector->GetStoredAssociativity(associativity_);

  QORListValQORBaseUnknown_var elements = cells;
  // Given cells win. Otherwise a connector to converted geometry gives what it points to, and any
  // other the feature it is linked to; if that finds nothing, the call fails.
  if (elements.Size())
    QORCntrTopoUtilities::GetBodyFromConnector(connector, body_);
  else if (QORCntrUtilities::GetCntrType(connector) == DrwCntrTypeConvertedGeom)
    elements = link->ListPointedElements(nullptr, nullptr);
  else if (QORISpecObject_var linked; SUCCEEDED(QORCntrUtilities::GetFeatFromTechnoCntr(connector, linked)))
    elements.Append(linked);
  if (elements.Size() == 0) return false;
  const QORBaseUnknown_var first = elements[1];
  if (FAILED(MainConstruction(QORAnnMathServices::GetViewPlane(view_), first))) return false;
  TakePieces(elements);
  // TakePieces still evaluates the cell in element_, which this call may replace by a drawing
  // item, so it has to wait.
  TakeItem(first);
  using Place = std::unique_ptr<QORMathTransformation>;
  if (const Place place{link->GiveContext()}) SetAssemblyTransfo(*place);
  QORMathTransformation* found = nullptr;
  const QORISpecObject_var profile = QORCntrUtilities::GetCuttingLine(connector);
  if (profile) QORAnnViewContAccessTool::GetUnfoldTransform(profile, &found);
  if (const Place unfolding{found}) SetAlignedTransfo(*unfolding);
  SeeFromOtherView();
  return true;
}

bool QORAnnAnnotable::IsSeenAlike(const QORAnnAnnotable& other) const {
  const auto arePlanes = [](const QORMathPlane& a, const QORMathPlane& b) {
    return QORAnnMathServices::AreIdentical(a, b);
  };
  const auto areTransformations = [](const QORMathTransformation& a, const QORMathTransformation& b) {
    return QORAnnMathServices::AreIdentical(a, b);
  };
  // Views count as different only if both are known and not the same. elements_, associativity_
  // and configuration_ are left to the callers.
  const bool isSameElement = element_ == other.element_ && body_ == other.body_ && link_ == other.link_ &&
                             linkName_ == other.linkName_ && cuttingProfile_ == other.cuttingProfile_ &&
                             falseCuttingProfile_ == other.falseCuttingProfile_ &&
                             (!view_ || !other.view_ || view_ == other.view_);
  const bool isSameKind = type_ == other.type_ && type3D_ == other.type3D_ && edgeType_ == other.edgeType_ &&
                          surfaceType_ == other.surfaceType_ && isCutAlongAxis_ == other.isCutAlongAxis_ &&
                          compute3DType_ == other.compute3DType_;
  // An optional place has to be there on both sides or on neither: a missing assembly_ does not
  // equal an identity transformation.
  return isSameElement && isSameKind && arePlanes(viewPlane_, other.viewPlane_) &&
         AreSame(trueSizePlane_, other.trueSizePlane_, arePlanes) &&
         AreSame(assembly_, other.assembly_, areTransformations) &&
         AreSame(alignment_, other.alignment_, areTransformations) && AreSame(ditto_, other.ditto_, areTransformations);
}

HRESULT QORAnnAnnotable::IsSameAnnotable(const QORAnnAnnotable& other) const {
  // Looser than TakeAnalysis: reals may differ by the length tolerance, and the configuration is
  // not compared.
  if (!IsSeenAlike(other) || elements_.Size() != other.elements_.Size() ||
      !AreSameRecords(associativity_, other.associativity_, GetAnnTolerance(AnnLength)))
    return E_FAIL;
  // The pieces of a larger split are told by the first.
  return elements_.Size() != 2 || elements_[2] == other.elements_[2] ? S_OK : E_FAIL;
}
