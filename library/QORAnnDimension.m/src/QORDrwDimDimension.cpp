/*
 * Answers for a dimension in a drawing: what it measures, on which side its value stands, where it
 * lies and how it is drawn. The calls work on the stored slots of the dimension or pass on to
 * other interfaces of the same object, reached through GetImpl. Two availability tests decide
 * whether the placement of the value may be read or set, and the getters and setters go through
 * them. A move runs from BeginMove to EndMove, with its state held by the model in between.
 * MoveToView hangs the dimension under another view and stores new points for it.
 */
#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimDimension.h"

#include "host/drawing/constraints.h"
#include "host/drawing/view.h"
#include "host/drawing/visualization.h"
#include "host/features/document.h"
#include "host/features/feature_types.h"
#include "host/features/postponed.h"
#include "host/runtime/error.h"
#include "interfaces/dimension_line.h"
#include "interfaces/dimension_system.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnComponentServices.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DrawnDimension.h"
#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimDimensionMdl.h"
#include "library/QORAnnDimension.m/LocalInterfaces/ShownValue.h"
#include "library/QORAnnDimension.m/LocalInterfaces/StoredPoints.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimensionKinds.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwForshortenServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORGenDimDescription.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"
#include "library/QORAnnDimensionRep.m/PublicInterfaces/QORDftVolatileFeatureDimRep.h"

QOR_BOA(QORDrwDimDimension, QORIDrwDimDimension)

// --------------------------------------------------------------------------------------------------------- What it is

QORIView_var QORDrwDimDimension::GetView() { return GetViewOf(this); }

// DrwDimNoType is the answer when no type can be read.
int QORDrwDimDimension::GetDimensionType() {
  int type = DrwDimNoType;
  GetDimensionSlots(this).Read(DimensionInstanceBlock.DimType, type);
  return type;
}

int QORDrwDimDimension::GetViewMode() { return GetDimensionSlots(this).Get(DimensionStyleBlock.ViewMode) != 0; }
void QORDrwDimDimension::SetViewMode(unsigned char mode) {
  GetDimensionSlots(this).Set(DimensionStyleBlock.ViewMode, mode);
}

// Kinds without AnnKindStaysHalf report 0 whatever the slot holds. SetSymmetryMode stores without
// this test, so a mode set on such a kind is kept but not reported.
unsigned char QORDrwDimDimension::GetSymmetryMode() {
  if (!AnnDimKindHas(GetDimensionType(), AnnKindStaysHalf)) return 0;
  return GetDimensionSlots(this).Get(DimensionStyleBlock.SymmetryMode);
}
void QORDrwDimDimension::SetSymmetryMode(unsigned char mode) {
  ChangeShownValue(GetImpl(), [&] { GetDimensionSlots(this).Set(DimensionStyleBlock.SymmetryMode, mode); });
}

void QORDrwDimDimension::SetAngleSector(int sector) {
  const QORIDrwDimDimensionMdl_var model = GetImpl();
  if (!AnnMissing(model)) model->SetAngleSector(sector);
}
void QORDrwDimDimension::GetAngleSector(int& sector) {
  const QORIDrwDimDimensionMdl_var model = GetImpl();
  if (!AnnMissing(model)) model->GetAngleSector(sector);
}

QORIDrwDimDimensionLine_var QORDrwDimDimension::GetDimensionLine() {
  return GetDimensionSlots(this).Get(DimensionInstanceBlock.DimensionLines);
}
// The same slot as in GetDimensionLine: one stored object serves both as dimension line and as
// extension line, here seen through its other interface.
QORIDrwDimExtensionLine_var QORDrwDimDimension::GetExtensionLine() {
  return GetDimensionSlots(this).Get(DimensionInstanceBlock.DimensionLines);
}
QORIDrwDimValue_var QORDrwDimDimension::GetValue() {
  return GetDimensionSlots(this).Get(DimensionInstanceBlock.DimensionValue);
}

void QORDrwDimDimension::ShowDualValue() {
  const QORIDrwDimValue_var value = GetValue();
  if (!AnnMissing(value)) value->SetDualValueDisplay(1);
}
void QORDrwDimDimension::HideDualValue() {
  const QORIDrwDimValue_var value = GetValue();
  if (!AnnMissing(value)) value->SetDualValueDisplay(0);
}

// --------------------------------------------------------------------------------------------------- What it measures

QORIDimCst_var QORDrwDimDimension::GetDimCst() {
  QORBaseUnknown_var measured;
  GetConstraint(measured.Receive());
  return measured;
}

void QORDrwDimDimension::SetDimCst(QORBaseUnknown_var& element) {
  const QORIDimWDimension_var receiver = GetImpl();
  QORICst_var constraint = element;
  if (!AnnMissing(receiver)) receiver->SetCst(constraint);
}

// What computes the dimension of a thread. Null: it measures something else.
static QORBaseUnknown_var GetThread(const QORIDrwDimDimensionMdl_var& model) {
  // A missing model counts as version 0. The test on the version thus has to come first, as it
  // keeps the calls after it from a null model.
  const int version = model ? model->GetStyleVersion() : 0;
  QORIDftGenDimInfo_var info;
  QORIDrwDimRepresentation_var thread;
  if (version >= SinceThreadsFollow && model->GetCreationType() == FeatStrong &&
      SUCCEEDED(model->GetGenDimInfo(reinterpret_cast<void**>(info.Receive()))))
    QORDftVolatileFeatureDimRep::CreateRepresentation(info, thread, version);
  return thread;
}

// Looks in three places and takes the first that answers: the constraint slot, the computed
// thread, then the link in GenDimCstOrParameter. The pointer passed in must hold null, or the call
// is refused, since a reference held there would be lost. On success the caller owns one reference
// and has to release it; a receiving handle, as in GetDimCst, does that by itself.
HRESULT QORDrwDimDimension::GetConstraint(QORBaseUnknown** object) {
  if (AnnMissing(object) || AnnFails(*object == nullptr)) return E_UNEXPECTED;
  const DimSlots slots = GetDimensionSlots(this);
  if (!slots) return E_FAIL;
  QORBaseUnknown_var measured = slots.Get(DimensionInstanceBlock.Constraint);
  if (!measured) measured = GetThread(GetImpl());
  if (!measured) {
    const QORISpecAttrAccess_var attributes = GetImpl();
    if (AnnMissing(attributes)) return E_UNEXPECTED;
    // What a part offers is reached by a link. Reading one never loads a document: until the part is there, the
    // dimension measures nothing.
    if (const QORISpecAttrKey_var key = attributes->GetAttrKey("GenDimCstOrParameter")) {
      QORILinkableObject_var linked;
      measured = attributes->GetSpecObject(key);
      // When the key yields no feature, the linkable object at its first place is taken as what is
      // measured.
      if (!measured && SUCCEEDED(attributes->GetLinkable(key, 0, linked))) measured = linked;
    }
  }
  if (!measured) return E_FAIL;
  *object = measured->GetImpl();
  (*object)->AddRef();
  return S_OK;
}

HRESULT QORDrwDimDimension::GetAnalysisTypes(QORRawCollint& types) {
  return QORAnnServices::GetAnalysisType(GetImpl(), types, QORAnnServices::ReadStatus);
}

// ------------------------------------------------------------------------------------------------------------ Clipping

HRESULT QORDrwDimDimension::SetClipping(const double point[2], int mode) {
  // This and the three calls below pass on to the clipping interface of the same object, and
  // answer E_UNEXPECTED when it has none.
  const QORIDrwDimClipping_var clipping = GetImpl();
  return AnnMissing(clipping) ? E_UNEXPECTED : clipping->SetClipping(point, mode);
}
HRESULT QORDrwDimDimension::GetClipping(double point[2], int* mode) {
  const QORIDrwDimClipping_var clipping = GetImpl();
  return AnnMissing(clipping) ? E_UNEXPECTED : clipping->GetClipping(point, mode);
}
HRESULT QORDrwDimDimension::RemoveClipping() {
  const QORIDrwDimClipping_var clipping = GetImpl();
  return AnnMissing(clipping) ? E_UNEXPECTED : clipping->RemoveClipping();
}
HRESULT QORDrwDimDimension::GetClippingMode(int* mode) {
  const QORIDrwDimClipping_var clipping = GetImpl();
  return AnnMissing(clipping) ? E_UNEXPECTED : clipping->GetClippingMode(mode);
}

// ------------------------------------------------------------------------------------------ Which way the value stands

// Where the value stands behind the line it has one side only, unless the line itself has but one end.
bool QORDrwDimDimension::HasSidesInTwoParts() { return GetSymmetryMode() == 1 || IsMeasuredToOneSide(GetImpl()); }

// Says whether the value may be placed automatically. It may not on a foreshortened line, in a
// cumulated dimension or on a leader. On a line in two parts it may only if HasSidesInTwoParts:
// with symmetry mode 1 the answer is 1, with mode 0 and a line that has both its ends it is 0. The
// answer is set to 1 before the first E_FAIL, because SetAutoMode passes it on even when the call
// failed.
HRESULT QORDrwDimDimension::IsAutoModeAvailable(unsigned char* available) {
  if (!available) return E_INVALIDARG;
  *available = 1;
  const QORIDrwDimDimensionLineLinear_var line = GetDimensionLine();
  const QORIDftDimCumulate_var cumulate = GetImpl();
  if (!line) return E_FAIL;
  // Asked before the cumulate interface is needed, so a foreshortened line gets its answer even
  // without one.
  if (QORDrwForshortenServices::GetForshortenedDimLine(GetImpl())) {
    *available = 0;
    return S_OK;
  }
  if (!cumulate) return E_FAIL;
  const int representation = line->GetRepresentation();
  const bool isLeader = representation == DimLineLeaderOnePart || representation == DimLineLeaderTwoParts;
  if (cumulate->IsCumulate() == S_OK || isLeader)
    *available = 0;
  else if (representation == DimLineTwoParts)
    *available = HasSidesInTwoParts();
  return S_OK;
}

// Says whether the side of the value may be chosen, and through its result which side holds when
// it may not. S_FALSE goes with a line in two parts, where GetValueSide then reports outside; S_OK
// with 0 makes it report inside.
HRESULT QORDrwDimDimension::IsValueSideAvailable(unsigned char* available) {
  if (!available) return E_INVALIDARG;
  *available = 1;
  const QORIDftDimCumulate_var cumulate = GetImpl();
  if (!cumulate) return E_FAIL;
  // Settled before the line is fetched: a cumulated dimension needs no line for this answer.
  if (cumulate->IsCumulate() == S_OK) {
    *available = 0;
    return S_OK;
  }
  const QORIDrwDimDimensionLineLinear_var line = GetDimensionLine();
  if (!line) return E_FAIL;
  if (QORDrwForshortenServices::GetForshortenedDimLine(GetImpl())) {
    *available = 0;
    return S_OK;
  }
  const int representation = line->GetRepresentation();
  // A leader whose line has one end passes here, though IsAutoModeAvailable refuses every leader.
  if (representation == DimLineRegular || HasSidesInTwoParts()) return S_OK;
  *available = 0;
  return representation == DimLineTwoParts ? S_FALSE : S_OK;
}

// Where automatic placing is not available, the caller gets DimPlacedByHand with S_FALSE and the
// stored mode is not looked at.
HRESULT QORDrwDimDimension::GetAutoMode(int* mode) {
  if (AnnMissing(mode)) return E_UNEXPECTED;
  *mode = DimPlacedByHand;
  unsigned char available;
  if (FAILED(IsAutoModeAvailable(&available))) return E_FAIL;
  if (!available) return S_FALSE;
  return GetDimensionSlots(this).Read(DimensionStyleBlock.AutoMode, *mode) ? S_OK : E_FAIL;
}

// S_FALSE means that the side follows from the kind of line and is not the stored one. Where the
// side can be chosen, a stored value other than DimValueOutside reads as inside.
HRESULT QORDrwDimDimension::GetValueSide(int* side) {
  if (AnnMissing(side)) return E_UNEXPECTED;
  unsigned char available;
  const HRESULT result = IsValueSideAvailable(&available);
  if (FAILED(result)) return E_FAIL;
  if (!available) {
    *side = result == S_FALSE ? DimValueOutside : DimValueInside;
    return S_FALSE;
  }
  const DimSlots slots = GetDimensionSlots(this);
  if (!slots) return E_FAIL;
  *side = slots.Get(DimensionStyleBlock.ValueSide) == DimValueOutside ? DimValueOutside : DimValueInside;
  return S_OK;
}

// Shared by the two setters below. The mode is checked first, then the outcome of the availability
// test, then the availability itself. On a cumulated dimension a side of 3 gives E_INVALIDARG,
// while a side of 1 gives S_FALSE and leaves the slot as it was.
HRESULT QORDrwDimDimension::SetMode(const DimByte& slot, int mode, HRESULT known, bool isAvailable) {
  if (mode != 1 && mode != 2) return E_INVALIDARG;
  if (FAILED(known)) return E_FAIL;
  if (!isAvailable) return S_FALSE;
  return GetDimensionSlots(this).Set(slot, static_cast<unsigned char>(mode));
}
HRESULT QORDrwDimDimension::SetAutoMode(int mode) {
  unsigned char available;
  // Kept as a statement of its own. Inside the argument list of SetMode, available might be read
  // before this call had written it, as C++ leaves the order of arguments open.
  const HRESULT known = IsAutoModeAvailable(&available);
  return SetMode(DimensionStyleBlock.AutoMode, mode, known, available);
}
HRESULT QORDrwDimDimension::SetValueSide(int side) {
  unsigned char available;
  const HRESULT known = IsValueSideAvailable(&available);
  return SetMode(DimensionStyleBlock.ValueSide, side, known, available);
}

// --------------------------------------------------------------------------------------------------------------- Place

void QORDrwDimDimension::SetPosition(const double position[2]) {
  const QORIDrwAnnotation_var annotation = GetImpl();
  if (!AnnMissing(position) && !AnnMissing(annotation)) annotation->SetPosition(position[0], position[1]);
}

void QORDrwDimDimension::Move(const double vector[2]) {
  constexpr int Rebuild = 1;
  const QORIDrwDimDimensionMdl_var model = GetImpl();
  if (!AnnMissing(model)) model->RelocateDimensionLine(vector, Rebuild);
  // The next update puts it in line again.
  if (const QORISpecObject_var system = QORDrwDimServices::DimensionInASystem(GetImpl())) system->SetUpToDate(0);
}

// The model refuses this for kinds on a circle and keeps its former state, so for them no move is
// begun here.
void QORDrwDimDimension::BeginMove() {
  const QORIDrwDimDimensionMdl_var model = GetImpl();
  if (!AnnMissing(model)) model->SetBuildInactiveFlag(MoveBegun);
}

// Does nothing more unless the state has become MoveNeedsUpdate in the meantime; a state still at
// MoveBegun is only cleared.
void QORDrwDimDimension::EndMove() {
  const QORIDrwDimDimensionMdl_var model = GetImpl();
  const QORISpecObject_var feature = GetImpl();
  int state = NoMove;
  if (AnnMissing(model) || AnnMissing(feature) || FAILED(model->GetBuildInactiveFlag(&state))) return;
  if (state == NoMove) return;
  // Cleared before the update, so that whatever runs during it finds no move going on, and so that
  // an error there cannot leave the move open.
  model->SetBuildInactiveFlag(NoMove);
  if (state != MoveNeedsUpdate) return;
  // An update that fails is reported but does not end the call: the lining up below is still asked
  // for.
  try {
    feature->Update(nullptr);
  } catch (const QORError::ThrowSmartPtr&) {
    AnnUnexpectedError("QORDrwDimDimension::EndMove");
  }
  QORPostponed::Do(GetImpl(), [](const QORBaseUnknown_var& moved) { LineUpIfFirst(moved); });
}

// Only what a part offers, and only into a view that shows it in its true size.
void QORDrwDimDimension::MoveToView(QORIView_var view) {
  if (!view || !GetView()) return;
  QORBaseUnknown_var measured;
  GetConstraint(measured.Receive());
  QORGenDimDescription description(measured, view);
  // Describes what is measured as the new view would show it. Up to the checks below nothing has
  // been changed, so leaving there keeps the dimension whole in its old view.
  if (description.GetStatus() != DrwDimTrue) return;

  const QORISpecObject_var holder = view->GetAnnotationHolder(), feature = GetImpl();
  const QORIDrwDimDimensionLine_var line = GetDimensionLine();
  const QORIDrwDimExtensionLine_var extension = GetExtensionLine();
  if (AnnMissing(holder) || AnnMissing(line) || AnnMissing(extension)) return;
  const QORIDrwDimSystem_var system = QORDrwDimServices::DimensionInASystem(GetImpl());
  // The system has to let go of the dimension before it changes its father; if it refuses, the
  // dimension stays where it is.
  if (system && FAILED(system->RemoveDimension(this))) return;
  // Sent while the feature still hangs under its old father. The counterpart, DispatchCreate, goes
  // out last, when the feature is updated and connected to its new holder.
  QORDfsVisuEventsToolbox::DispatchDelete(feature);
  if (AnnFails(SUCCEEDED(feature->ChangeFather("DimensionList", holder, "DimensionList")))) return;
  // The stored points belong to the old view. They are replaced before the update, which would
  // otherwise start from them.
  StoredPoints(description).PutInto(line, extension);
  QORDrwAnnComponentServices::UnsetLinkToYqObject(GetImpl());
  feature->Update(nullptr);
  QORDfsVisuEventsToolbox::Connect(holder, feature);
  QORDfsVisuEventsToolbox::DispatchCreate(feature, holder);
}

// ----------------------------------------------------------------------------------------------------------- As drawn

namespace {

// A cumulated system may have the standard say that its values are placed by the text.
int GetPlaceInSystem(QORBaseUnknown* dimension, int place) {
  const QORIDrwDimSystem_var system = QORDrwDimServices::DimensionInASystem(dimension);
  const QORIDrwDimSystemPro_var properties = system;
  QORDrwDimSystemType type;
  QORDrwSystValueAlignment alignment;
  // The order matters: properties comes from system, so testing it for null also covers the calls
  // on system that follow. An alignment that was set to other than standard wins over the SREFDI
  // of the standard.
  if (place != DimValueByDefault || !properties || FAILED(system->GetSystemType(&type)) || type != DimSystemCumulated ||
      FAILED(properties->GetValueAlignment(alignment)) || alignment == SystAlignStandard)
    return place;
  // Stands when the standard has no SREFDI. With 2 the place stays DimValueByDefault, with 1 it
  // becomes DimValueAsDrawn; any other value is reported and acts like 2.
  int reference = 2;
  ReadStandardParameter(dimension, "SREFDI", reference);
  AnnFails(reference == 1 || reference == 2, "SREFDI is neither 1 nor 2");
  return reference == 1 ? DimValueAsDrawn : place;
}

}  // namespace

// Leaves position as it was when there is no drawn element to ask, so a caller should fill it
// beforehand. The two geometry calls below treat their arguments the same way.
void QORDrwDimDimension::GetYqValuePosition(double position[2], int place) {
  const DrawnDimension drawn(GetImpl());
  if (!position || !drawn) return;
  QORMathPoint2D point;
  drawn->GetTextPosition(drawn.GetVersion(), point, GetPlaceInSystem(GetImpl(), place));
  point.GetCoord(position);
}

void QORDrwDimDimension::GetYqGeometry(QORMathPoint2D& p1, int& flag1, int& line1, QORMathPoint2D& p2, int& flag2,
                                       int& line2, int& curveFlag, QORMathPoint2D& p3) {
  if (const DrawnDimension drawn(GetImpl()); !AnnMissing(drawn))
    drawn->GetExtensionLineGeometry(p1, flag1, line1, p2, flag2, line2, curveFlag, p3);
}
void QORDrwDimDimension::GetYqGeometryExtended(int& unused, int& curveFlag, QORMathPoint2D& a1, QORMathPoint2D& b1,
                                               int& type1, int& state1, QORMathPoint2D& a2, QORMathPoint2D& b2,
                                               int& type2, int& state2) {
  if (const DrawnDimension drawn(GetImpl()); !AnnMissing(drawn))
    drawn->GetExtensionLines(unused, curveFlag, a1, b1, type1, state1, a2, b2, type2, state2);
}
