/*
 * Turns what a user picked into geometry that can be measured. Each constructor starts from
 * another source, such as an element, a list, a drawn item, flat geometry or a connector, and
 * gathers the view, the pick, the product and the cutting profile. For 3D elements
 * Compute2DDataFor3DSelection then lists the candidates, takes the chosen one with its record and
 * projects it; flat geometry needs no such step. The pick and the later ambiguity point are kept
 * apart, and both count when selections are compared.
 */
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnSelection.h"

#include "host/drawing/generated.h"
#include "host/features/path_object.h"
#include "host/modeler/topology.h"
#include "host/part/product.h"
#include "host/runtime/system.h"
#include "interfaces/connector.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrTopoUtilities.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrUtilities.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnAnnotableCache.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDrawItemToolbox.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnMathServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnOperator3D2D.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnParent.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWire.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORDrwSelectionServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnViewContAccessTool.h"

namespace {

// Fails on an empty handle and leaves the target as it was, so callers can tell a missing value by
// the result.
template <class Handle>
HRESULT HandOut(const Handle& from, Handle& to) {
  if (!from) return E_FAIL;
  to = from;
  return S_OK;
}

// Of a line that the view shows, or the last one on a path into an assembly.
QORIProduct_var FindProduct(const QORBaseUnknown_var& element) {
  if (const QORIDrawItem_var item = QORGetEndOfPath(element)) return item->GetProduct();
  const QORIPathObject_var path = element;
  int count = 0;
  if (path) path->GetCount(&count);
  QORBaseUnknown_var each;
  // Starts before the last element, which is the picked one, and walks back to the nearest
  // product. With 4 elements it tries 2, 1 and 0; a path of one element or none gives no product.
  for (int i = count - 2; i >= 0; --i)
    if (SUCCEEDED(path->GetElement(i, each)) && QORIProduct_var(each)) return each;
  return nullptr;
}

}  // namespace

QORAnnSelection::QORAnnSelection(const QORBaseUnknown_var& view, const QORBaseUnknown_var& element,
                                 const QORBaseUnknown_var& product, const QORMathPoint2D* pick, QORAnnInfo info,
                                 const QORAnnConfiguration& configuration)
    : QORAnnAnnotable(configuration), info_(info), product_(product) {
  view_ = view;
  // A product given by the caller wins. The search has to come before the transformation is asked
  // for below, which depends on it.
  if (!product_) product_ = FindProduct(element);
  if (pick)
    pick_ = *pick;
  else
    PickByDefault(QORAnn2DGeometry(element, configuration));
  // Where nothing was found, there is no element. Whoever makes use of the pick says so.
  if (AnnMissing(view) || !element || FAILED(MainConstruction(QORAnnMathServices::GetViewPlane(view), element))) return;
  // The transformation comes as a bare pointer, so it is owned here and its value handed on.
  // Without one, the element stays where it is.
  const std::unique_ptr<QORMathTransformation> place(QORCntrUtilities::GetTransfo(product_, nullptr));
  if (place) SetAssemblyTransfo(*place);
  SeeFromOtherView();
}

QORAnnSelection::QORAnnSelection(const QORBaseUnknown_var& view, const QORListValQORBaseUnknown_var& elements,
                                 int cellIndex, const QORMathPoint2D* pick, QORAnnInfo info,
                                 const QORAnnConfiguration& configuration)
    : QORAnnAnnotable(view, elements, configuration), cellIndex_(cellIndex), info_(info) {
  // The first element stands for the whole list when there is no pick. An empty list gives empty
  // geometry, which PickByDefault reports.
  if (pick)
    pick_ = *pick;
  else
    PickByDefault(elements.Size() ? QORAnn2DGeometry(elements[1], configuration) : QORAnn2DGeometry());
}

QORAnnSelection::QORAnnSelection(const QORFace_var& face, const QORIDrawItem_var& item, const QORMathPoint2D& pick,
                                 QORAnnCutMode mode, const QORAnnConfiguration& configuration)
    : QORAnnAnnotable(configuration), pick_(pick), item_(item) {
  const QORIDrwEltInView_var shown = item;
  if (AnnMissing(face) || AnnMissing(shown)) return;
  view_ = shown->GetParentView();
  if (AnnMissing(view_) || FAILED(MainConstruction(QORAnnMathServices::GetViewPlane(view_), face))) return;
  using Place = std::unique_ptr<QORMathTransformation>;
  if (const Place place{QORAnnDrawItemToolbox::GetAssemblyTransfo(item)}) SetAssemblyTransfo(*place);
  if (const Place unfolding{QORAnnDrawItemToolbox::GetUnfoldTransfo(item)}) SetAlignedTransfo(*unfolding);
  product_ = item->GetProduct();
  // Preset because the result of the search isn't checked: if it writes nothing, -1 remains.
  cellIndex_ = -1;
  QORDrwSelectionServices::ComputeCellIndex(face, item->GetBody(), cellIndex_);

  QORISpecObject_var profile;
  if (!QORAnnDrawItemToolbox::GetGeneratingElement(item, profile)) return;
  // The mode decides whether the profile is set as a real cut or as a false one. An item without a
  // generating element gets neither.
  if (mode == AnnCutByProfile)
    SetCuttingProfile(profile);
  else
    SetFalseCuttingProfile(profile);
}

// The geometry is flat already, so there is no element and no main construction, only the plane
// and the pick.
QORAnnSelection::QORAnnSelection(const QORMathPlane& plane, const QORAnn2DGeometry& geometry,
                                 const QORMathPoint2D* pick, QORAnnInfo info, const QORAnnConfiguration& configuration)
    : QORAnnAnnotable(configuration), info_(info) {
  SetViewPlane(plane);
  flat_ = geometry;
  if (pick)
    pick_ = *pick;
  else
    PickByDefault(geometry);
}

QORAnnSelection::QORAnnSelection(const QORIDrwConnector_var& connector, const QORMathPoint2D& pick, QORAnnInfo info)
    : QORAnnAnnotable(QORAnnConfiguration::AnnGvqConfig), pick_(pick), info_(info), connector_(connector) {
  if (AnnMissing(connector)) return;
  QORListValQORBaseUnknown_var cells;  // the face itself, also where a section shows what it cuts of that
  QORCntrTopoUtilities::GetCellsFromConnector(connector, cells);
  // Fills the record, the elements and the 3D type that all the steps below read, so nothing can
  // be done before it succeeds.
  if (!TakeFrom(connector, cells)) return;
  if (info_ == AnnPickElement && associativity_.Contour == ctAxis) info_ = AnnPickAxis;  // a section has walls there
  if (elements_.Size()) cellIndex_ = associativity_.CellIndex;
  QORISpecObject_var profile;
  int flag = 0;
  // Compared with S_OK itself, since another success code such as S_FALSE must not pass for a
  // section. Here the flag, not a mode, tells a real cut from a false one.
  if (type3D_ == d3Face && QORCntrUtilities::GetSectionData(connector, profile, flag) == S_OK && profile) {
    if (flag != 0)
      SetCuttingProfile(profile);
    else
      SetFalseCuttingProfile(profile);
  }
  // Runs after the profile is set, because the analysis is handed this object and should find the
  // cut in it.
  Compute2DDataFor3DSelection();
  // Has to follow the analysis, which replaces the whole record by the chosen one; set earlier,
  // the mark would be lost.
  if (type_ == Type3D && profile && flag != 0) associativity_.Interpretation = 1;  // the cut is measured
}

// Takes over only what both classes share through their base, with the record in it. Product, item
// and connector stay empty, and nothing is analysed yet.
QORAnnSelection::QORAnnSelection(const QORAnnParent& parent, const QORMathPoint2D& pick)
    : QORAnnAnnotable(parent), pick_(pick) {}

// Without an object the pick keeps its value and the case is only reported, so construction goes
// on.
void QORAnnSelection::PickByDefault(const QORAnn2DGeometry& geometry) {
  if (geometry.GetObject())
    pick_ = geometry.GetDefaultSelectionPt();
  else
    AnnReport("iPoint must not be NULL");
}

// A parent follows its stored record, but a selection has none to follow yet: it lists the
// candidates and takes the chosen one. Flat geometry succeeds at once if it has an object, and a
// lost element fails.
HRESULT QORAnnSelection::Compute2DDataFor3DSelection() {
  if (type_ != Type3D) return flat_.GetObject() ? S_OK : E_FAIL;
  if (IsGone()) return E_FAIL;
  if (QORGetEnv("PERFO_GPN") && SUCCEEDED(_AnnotableCache.FindSelection(*this))) return S_OK;

  QORAnnListing listing;
  QORAnnOperator3D2D(GetAnalysisPlane(), this).ListGeometry(listing);
  const QORAnnListing::Entry* const picked = listing.GetChosen();
  if (!picked || !picked->geometry.GetObject()) return E_FAIL;
  wireframe_ = picked->geometry;
  associativity_ = picked->record;
  // The record was just replaced by the listed one, so what only the selection knows is written
  // into it again: the cell index, and that a drawn item was picked.
  associativity_.CellIndex = cellIndex_;
  if (item_) associativity_.DrawItem = 1;
  const HRESULT result = ProjectWireframe();
  if (SUCCEEDED(result)) _AnnotableCache.StoreSelection(*this);
  return result;
}

QORAnnPoint2D QORAnnSelection::GetPoint() const {
  // The ambiguity point is the later choice, so it wins over the pick.
  QORMathPoint2D point = ambiguityPoint_.value_or(pick_);
  const QORIDrwEltInView_var shown = item_ ? QORIDrwEltInView_var(item_) : QORIDrwEltInView_var(connector_);
  const QORIView_var view = type3D_ != d3Undef && shown ? shown->GetParentView() : QORIView_var();
  // In a view with breaks the parts are moved together, so the point is converted to where it
  // would lie without them. If that fails, the point stays as it is.
  QORMathPoint2D unbroken;
  if (view && SUCCEEDED(QORAnnViewContAccessTool::ComputeCoordsInUnbreakView(view, point, unbroken))) point = unbroken;
  return {point, GetAnnConfig()};
}

// Gives the original pick, neither replaced by an ambiguity point nor converted for a broken view
// as in GetPoint.
HRESULT QORAnnSelection::GetSelectionPoint(QORMathPoint2D* point) const {
  if (!point) return E_FAIL;
  *point = pick_;
  return S_OK;
}

HRESULT QORAnnSelection::SetAmbiguityPoint(const QORMathPoint2D& point) {
  ambiguityPoint_ = point;
  const bool isRound =
      surfaceType_ == stCylinder || surfaceType_ == stCone || surfaceType_ == stTorus || surfaceType_ == stRevolution;
  if (type_ != Type3D || !isRound) return E_FAIL;
  QORAnnViewing viewing;
  GetOrientation(viewing);
  double param, distance = 0;
  constexpr double near = 1;
  // Seen from the side, a round face has two outlines. A point more than 1 away from the current
  // geometry is taken to mean another one, so the pick moves there and the analysis runs again: at
  // 0.4 the geometry stays, at 2.5 it is chosen anew.
  if (viewing == vwAxisInPlane && SUCCEEDED(flat_.GetAnnParamAtPoint(point, param, distance)) && distance > near) {
    pick_ = point;
    Compute2DDataFor3DSelection();
  }
  return E_FAIL;
}

void QORAnnSelection::SetInfo(QORAnnInfo info, int second) {
  info_ = info;
  secondInfo_ = second;
}

HRESULT QORAnnSelection::SetCellIndex(int index) {
  cellIndex_ = index;
  return S_OK;
}

HRESULT QORAnnSelection::GetProduct(QORIProduct_var& product) const { return HandOut(product_, product); }
HRESULT QORAnnSelection::GetDrawItem(QORIDrawItem_var& item) const { return HandOut(item_, item); }
HRESULT QORAnnSelection::GetDrwConnector(QORIDrwConnector_var& connector) const {
  return HandOut(connector_, connector);
}

HRESULT QORAnnSelection::GetQORGeom(QORPCurve_var& curve, const QORGeoFactory_var& factory) const {
  return flat_.GetPCurve(factory, curve);
}

HRESULT QORAnnSelection::GetBody(QORBody_var& body) {
  // Fetched from the item at the first request and kept, before the base class hands it out.
  if (!body_ && item_) body_ = item_->GetBody();
  return QORAnnAnnotable::GetBody(body);
}

// The cheap comparisons of points, meaning and handles come first, and the base class compares the
// elements only when they all agree. Points may differ by the length tolerance, but cell indices
// must be equal.
HRESULT QORAnnSelection::IsSameSelection(const QORAnnSelection& other) const {
  const auto isNear = [](const QORMathPoint2D& a, const QORMathPoint2D& b) {
    return a.DistanceTo(b) <= GetAnnTolerance(AnnLength);
  };
  // As with parents, two absent points agree, and a point on one side only makes a difference.
  const bool isSameSecondPoint = ambiguityPoint_ && other.ambiguityPoint_
                                     ? isNear(*ambiguityPoint_, *other.ambiguityPoint_)
                                     : !ambiguityPoint_ && !other.ambiguityPoint_;
  // A plane has no axis to ask for, and only a torus has several circles.
  const bool isSameMeaning = (info_ == other.info_ || surfaceType_ == stPlane) &&
                             (secondInfo_ == other.secondInfo_ || surfaceType_ != stTorus);
  if (!isNear(pick_, other.pick_) || !isSameSecondPoint || !isSameMeaning || cellIndex_ != other.cellIndex_ ||
      !(product_ == other.product_) || !(item_ == other.item_))
    return E_FAIL;
  return IsSameAnnotable(other);
}
