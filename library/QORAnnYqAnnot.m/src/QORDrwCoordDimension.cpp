/*
 * Measures the point at the end of the first leader when the annotation is drawn, and shows its
 * coordinates as one text per axis. Draw runs Measure, which goes on to MeasureInView or
 * MeasureInSpace; these store the values in parameters, and Write turns the parameters into texts
 * before the base class draws them. The result code steers this: S_OK rewrites the texts, S_FALSE
 * leaves them and counts as measured, and a failure leaves them and marks the feature. For a view
 * with breaks, the stored values are those of the unbroken view. Two small extensions at the end
 * supply the number format.
 */
#include <memory>
#include <optional>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/generated.h"
#include "host/drawing/leader_surface.h"
#include "host/drawing/toolboxes.h"
#include "host/drawing/view.h"
#include "host/knowledge/parameter.h"
#include "host/math/finite.h"
#include "host/math/math3d.h"
#include "host/modeler/topology.h"
#include "interfaces/connector.h"
#include "interfaces/view_context.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrUtilities.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORAnnFormatProperty.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnNumericalDescription.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwNumericalPropertiesAdpater.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn2DGeometry.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnConfiguration.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnMathServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnViewContAccessTool.h"
#include "library/QORAnnYqAnnot.m/LocalInterfaces/CoordinateText.h"
#include "library/QORAnnYqAnnot.m/LocalInterfaces/QORDrwSimpleText.h"

// Shows the coordinates of the point that its first leader points at, each in a piece of text: in the view, or in
// space.
class QORDrwCoordDimension : public QORDrwSimpleText, public QORImplements<QORIDrwCoordDimension> {
  QOR_CLASS(QORDrwCoordDimension, QORDrwSimpleText, QORDataExtension, "DrwCoordDimension")

 public:
  // The pieces are tied to the axes, as Write fills piece axis + 1, so callers can neither add nor
  // remove one here.
  void AddSubText(int, int, QORIDrwSubText_var) override {}
  void RemoveSubText(int, int) override {}
  void GetCoordinates3D(double& x, double& y, double& z) override;
  void GetCoordinates2D(double& x, double& y) override;
  HRESULT GetType3D(int& is3D) override;

 private:
  HRESULT Draw(const LegacyPen& pen, QORIYqText_var& element) override;
  // With what it said last, it is shown as what can't be updated until it can be measured again.
  void ShowWhetherMeasured(bool isMeasured);
  // E_FAIL: the leader points at nothing, or at what is gone.
  HRESULT Measure(const QORIDrwLeader_var& leader, const QORAnnConfiguration& configuration);
  // Of the point in the view, where the view is not broken.
  HRESULT MeasureInView(const QORMathPoint2D& point, const QORIDrwAssociativePosition_var& end,
                        const QORAnnConfiguration& configuration);
  // S_FALSE: the leader points at no vertex.
  HRESULT MeasureInSpace(const QORIDrwConnector_var& connector, const QORAnnConfiguration& configuration);
  void Write(const QORAnnConfiguration& configuration);

  bool Is3D() { return GetFlag("Type3D", false); }
  bool GetFlag(const char* name, bool otherwise);
  QORINzkParm_var GetParameter(int axis);
  double GetCoordinate(int axis);
  void SetCoordinates(double x, double y, double z);
  // Where the leader ended when the point of a part was measured that a broken view shows in another place. None: what
  // was measured lies where it is shown.
  std::optional<QORMathPoint2D> GetShiftedEnd();
  void SetShiftedEnd(const std::optional<QORMathPoint2D>& end);
};
QOR_TIE(QORDrwCoordDimension, QORIDrwCoordDimension, TEXT_INTERFACES)

namespace {

struct Axis {
  const char *attribute, *prefix;
};
// The index is the axis number that the methods take, 0 to 2, without a range check. The piece of
// text is one higher: Y is axis 1 in piece 2.
constexpr Axis Axes[] = {{"LitDimensionedX", "X = "}, {"LitDimensionedY", "Y = "}, {"LitDimensionedZ", "Z = "}};
constexpr const char* ShiftedEnd = "ShiftedEnd";

}  // namespace

// ---- Values

bool QORDrwCoordDimension::GetFlag(const char* name, bool otherwise) {
  const QORISpecAttribute_var flag = GetAttribute(name);
  return flag ? flag->GetByte() != 0 : otherwise;
}

QORINzkParm_var QORDrwCoordDimension::GetParameter(int axis) {
  const QORISpecAttribute_var attribute = GetAttribute(Axes[axis].attribute);
  return attribute ? attribute->GetSpecObject() : QORISpecObject_var();
}

// A missing parameter reads as 0.0, so callers can't tell it from a measured zero.
double QORDrwCoordDimension::GetCoordinate(int axis) {
  const QORIParmAsStored_var parameter = GetParameter(axis);
  return parameter ? parameter->GetStoredValue() : 0.0;
}

void QORDrwCoordDimension::SetCoordinates(double x, double y, double z) {
  // One value that isn't finite rejects all three, so the parameters keep the former point instead
  // of a mix of two.
  if (!AreFinite(x, y, z)) return;
  const double values[] = {x, y, z};
  for (int axis = 0; axis < 3; ++axis)
    if (const QORISpecAttribute_var attribute = GetAttribute(Axes[axis].attribute))
      QOROwnParameter(GetImpl(), attribute->GetKey()).SetStoredValue(values[axis]);
}

std::optional<QORMathPoint2D> QORDrwCoordDimension::GetShiftedEnd() {
  const QORISpecAttribute_var end = GetAttribute(ShiftedEnd);
  // Any other size counts as no shifted end, including the list that SetShiftedEnd has emptied.
  if (!end || end->GetListSize() != 2) return std::nullopt;
  return QORMathPoint2D(end->GetDouble(1), end->GetDouble(2));
}

void QORDrwCoordDimension::SetShiftedEnd(const std::optional<QORMathPoint2D>& end) {
  // MeasureInView calls this at nearly each measurement, so an unchanged end is left alone instead
  // of being written again.
  if (end == GetShiftedEnd()) return;
  const QORISpecAttribute_var stored = AddAttribute(ShiftedEnd, tk_list, tk_double, sp_OUT);
  if (AnnMissing(stored)) return;
  // The two calls below add to the list. Without emptying it first, a second end would make four
  // values, which GetShiftedEnd would take for none.
  stored->Unset();
  if (!end) return;
  stored->SetDouble(end->x);
  stored->SetDouble(end->y);
}

void QORDrwCoordDimension::GetCoordinates2D(double& x, double& y) {
  x = GetCoordinate(0);
  y = GetCoordinate(1);
}

void QORDrwCoordDimension::GetCoordinates3D(double& x, double& y, double& z) {
  GetCoordinates2D(x, y);
  z = Is3D() ? GetCoordinate(2) : 0.0;
}

HRESULT QORDrwCoordDimension::GetType3D(int& is3D) {
  is3D = Is3D();
  return S_OK;
}

// ---- Measuring

namespace {

// The corner of a part that a connector leads to, in space; none for other elements.
std::optional<QORMathPoint> FindCorner(const QORIDrwConnector_var& connector) {
  QORVar<QORCell> cell;
  if (connector) connector->GetPointedCell(cell.Receive());
  // Only a vertex passes: for an edge or a face this is null, and the search ends without a
  // corner.
  const QORVertex_var vertex = cell;
  const QORPoint_var geometry = vertex ? vertex->GetPoint() : QORPoint_var();
  if (!geometry) return std::nullopt;
  const QORIConnector_var context = connector;
  // GiveContext hands over a transformation that is deleted here. When it gives none, the point is
  // used as the geometry has it.
  const std::unique_ptr<QORMathTransformation> place(context ? context->GiveContext() : nullptr);
  return place ? *place * geometry->GetPoint() : geometry->GetPoint();
}

// What the view doesn't show may still be there, inside of a break.
bool IsGone(const QORIDrwAssociativePosition_var& end) {
  const QORBaseUnknown_var reference = end ? end->GetReferenceElement() : QORBaseUnknown_var();
  QORBaseUnknown_var shown, second;
  return reference && FAILED(end->GetAssociatedElement(shown, second)) &&
         QORDrwDimServices::IsParentAvailable(reference) == DimParentGone;
}

// Where the end of a leader would lie in the view without its breaks. None: a break hides what it is tied to, and that
// isn't seen as a point any more.
std::optional<QORMathPoint2D> FindUnbroken(const QORIView_var& view, const QORMathPoint2D& point,
                                           const QORIDrwAssociativePosition_var& end) {
  QORMathPoint2D unbroken;
  QORBaseUnknown_var shown, second;
  // Without a tie, or with the element still shown, the end of the leader itself is converted. If
  // that fails, the point comes back unchanged.
  if (!end || SUCCEEDED(end->GetAssociatedElement(shown, second)))
    return SUCCEEDED(QORAnnViewContAccessTool::ComputeCoordsInUnbreakView(view, point, unbroken)) ? unbroken : point;
  // The leader stays behind, but the part may change.
  QORAnn2DGeometry hidden;
  // The place comes from the hidden geometry and not from the leader. Geometry of a type other
  // than a point gives none, which MeasureInView turns into E_FAIL.
  const HRESULT found = QORCntrUtilities::GetReference(end->GetReferenceElement(), hidden);
  return SUCCEEDED(found) && hidden.GetGeometryType() == d2Point ? std::optional(hidden.GetReferencePt(nullptr))
                                                                 : std::nullopt;
}

}  // namespace

HRESULT QORDrwCoordDimension::Draw(const LegacyPen& pen, QORIYqText_var& element) {
  pen.Set("UTNFOR", 1);
  pen.Set("UTNFAC", 1);
  pen.Set("UTNPRE", 0.001);
  pen.Set("UTNTYP", 1);
  // Without a first leader this stays S_OK: the mark and the texts are left alone, and what is
  // stored gets drawn.
  HRESULT measured = S_OK;
  if (const QORIDrwLeader_var leader = GetLeader(1)) {
    const QORAnnConfiguration configuration(pen.version);
    measured = Measure(leader, configuration);
    // S_FALSE counts as success, so it clears the mark although Write is skipped below.
    ShowWhetherMeasured(SUCCEEDED(measured));
    if (measured == S_OK) Write(configuration);
  }
  // Must follow Write, or the former values would be drawn. It also runs after a failed
  // measurement, so that the last texts stay visible; the failure is still what the caller gets.
  const HRESULT drawn = QORDrwSimpleText::Draw(pen, element);
  return FAILED(measured) ? measured : drawn;
}

void QORDrwCoordDimension::ShowWhetherMeasured(bool isMeasured) {
  const QORISpecObject_var feature = GetImpl();
  const bool wasMeasured = QORAnnServices::GetUpdateMark(feature) == 0;
  // Only a change of state is passed on, so drawing again in the same state dispatches no further
  // modification.
  if (isMeasured == wasMeasured) return;
  if (isMeasured)
    QORAnnServices::RemoveUpdateMark(feature);
  else
    QORAnnServices::SetUpdateMark(feature, 1);
  QORAnnModelToolbox::DispatchModify(feature);
}

HRESULT QORDrwCoordDimension::Measure(const QORIDrwLeader_var& leader, const QORAnnConfiguration& configuration) {
  // The leader is updated before its point and its tie are read; otherwise its former end could be
  // measured.
  if (const QORISpecObject_var feature = leader) feature->Update(nullptr);
  if (leader->GetNbPoint() < 1) return E_FAIL;
  const QORIDrwAssociativePosition_var end = leader->GetAssociativePosition();
  // Tested before the choice between view and space, so that a lost end fails in both.
  if (IsGone(end) || QORFindLostEnd(leader)) return E_FAIL;
  if (!Is3D()) return MeasureInView(leader->GetPoint(1), end, configuration);
  const QORIDrwConnector_var connector = end ? end->GetReferenceElement() : QORBaseUnknown_var();
  // Without a connector there is no corner to look for in space; S_FALSE keeps the texts and sets
  // no mark.
  return connector ? MeasureInSpace(connector, configuration) : S_FALSE;
}

// Stores where the point lies in the unbroken view. If a leader ends at x = 80 and the unbroken
// place is x = 200, then 200 becomes the coordinate and 80 goes into ShiftedEnd.
HRESULT QORDrwCoordDimension::MeasureInView(const QORMathPoint2D& point, const QORIDrwAssociativePosition_var& end,
                                            const QORAnnConfiguration& configuration) {
  const QORBaseUnknown_var reference = end ? end->GetReferenceElement() : QORBaseUnknown_var();
  const QORIDrwConnector_var connector = reference;
  // Decides whether breaks matter. A connector counts only if its type is linked, another
  // reference only if it is a QORIDrawItem. If neither holds and no shifted end is stored, the
  // point is taken as it lies.
  const bool isOfPart = connector ? QORCntrUtilities::GetCntrType(connector) == DrwCntrTypeLinked
                                  : QORIDrawItem_var(reference) != nullptr;
  // The stored end is used only once the leader has no associative position; with one, the
  // unbroken place is worked out anew.
  const std::optional<QORMathPoint2D> shifted = end ? std::nullopt : GetShiftedEnd();
  std::optional<QORMathPoint2D> measured = point;
  if (configuration.IsEffective(SinceUnbrokenPlaces) && (isOfPart || shifted)) {
    // Cut off from the part, it keeps what it says for as long as the leader ends there.
    if (shifted && shifted->DistanceTo(point) < GetDrwTolerance(DrwLength)) return S_OK;
    // A copy in another view may still end on what the view of the original shows.
    const QORIView_var view = QORViewOf(connector ? reference : QORBaseUnknown_var(GetImpl()));
    if (AnnMissing(view)) return E_UNEXPECTED;
    measured = FindUnbroken(view, point, end);
    if (!measured) return E_FAIL;
  }
  // A shift below the tolerance counts as none and clears ShiftedEnd, so no former end is left to
  // be matched later.
  const bool isShifted = measured->DistanceTo(point) >= GetDrwTolerance(DrwLength);
  SetShiftedEnd(isShifted ? std::optional(point) : std::nullopt);
  SetCoordinates(measured->x, measured->y, 0.0);
  return S_OK;
}

HRESULT QORDrwCoordDimension::MeasureInSpace(const QORIDrwConnector_var& connector,
                                             const QORAnnConfiguration& configuration) {
  const std::optional<QORMathPoint> corner = FindCorner(connector);
  if (!corner) return S_FALSE;
  QORMathPoint point = *corner;

  const QORIView_var view = QORViewOf(GetImpl());
  if (AnnMissing(view)) return E_UNEXPECTED;
  // Configurations before SinceAxisSystems only subtract the origin of the view plane and turn
  // nothing. Changing this branch would change the values that such annotations show.
  if (!configuration.IsEffective(SinceAxisSystems)) {
    const QORMathVector fromOrigin = point - QORAnnMathServices::GetViewPlane(view).GetOrigin();
    SetCoordinates(fromOrigin.x, fromOrigin.y, fromOrigin.z);
    return S_OK;
  }
  const QORIAnnViewSpec_var viewSpec = view;
  QORMathTransformation ofAxis, toView;
  // When no axis system is given, the corner keeps the coordinates that FindCorner returned.
  if (viewSpec && SUCCEEDED(viewSpec->GetAxisSystem(ofAxis, toView))) {
    const QORMathTransformation toAxis = ofAxis.Inverse();
    const QORMathTransformation toPart =
        configuration.IsEffective(SinceViewTransforms) ? toView.Inverse() : QORMathTransformation();
    // The right-hand factor acts first, and the order changes the result. With a turn by 90
    // degrees and a shift by 10 along x, (1, 0) becomes (10, 1) if turned first but (0, 11) if
    // shifted first. Before SinceViewTransforms toPart is the identity, and both orders agree.
    point = (configuration.IsEffective(SinceViewFirst) ? toAxis * toPart : toPart * toAxis) * point;
  }
  SetCoordinates(point.x, point.y, point.z);
  return S_OK;
}

// ---- Texts

void QORDrwCoordDimension::Write(const QORAnnConfiguration& configuration) {
  const QORIDrwDimFormat_var format = GetImpl();
  QORUnicodeString formatName;
  QORIAnnNumericalDescription_var description;
  const QORIContainer_var drawing = GetFeatContainer();
  // Only S_OK leads to a description. Otherwise it stays null, and the texts follow the display
  // settings of the parameter's own magnitude.
  if (format && format->GetFormatName(formatName) == S_OK)
    getAnnNumericalDecription(drawing, formatName, configuration, description);
  const bool withUnit = GetFlag("Suffix", true);

  for (int axis = 0; axis < (Is3D() ? 3 : 2); ++axis) {
    const QORINzkParm_var parameter = GetParameter(axis);
    const QORINzkMagnitude_var magnitude = parameter ? parameter->GetType() : QORIType_var();
    QORUnicodeString text = Axes[axis].prefix;
    if (description) {
      // Skips SetPiece, so the piece keeps its former text. Without a description, a missing
      // parameter leaves the bare prefix instead, such as "X = ".
      if (AnnMissing(parameter)) continue;
      constexpr double millimetres = 1000.0;
      // A value of 0.025 is passed on as 25. The format needs no test here, as there is a
      // description only if there is a format.
      text = text + description->GetValueText(parameter->GetValue()->AsReal() * millimetres, format->GetPrecision(),
                                              format->GetDisplayFactor());
    } else if (magnitude) {
      const int decimals = parameter->IsReadOnly() ? QORNzkNumbersDisplay::GetRODecimalsNbProperty(magnitude)
                                                   : QORNzkNumbersDisplay::GetRWDecimalsNbProperty(magnitude);
      // With a low exponent of 3, a magnitude with 4 decimals shows the parameter's own text, as 3
      // <= 4; one with 2 decimals goes through FormatParameterValue.
      text = text + (QORNzkNumbersDisplay::GetLowExposantProperty() <= decimals
                         ? parameter->GetText(withUnit)
                         : FormatParameterValue(parameter, decimals, withUnit));
    }
    SetPiece(axis + 1, text);
  }
}

// ---- Format

class QORDrwCoordDimensionFormat : public QORAnnFormatProperty {
  QOR_CLASS(QORDrwCoordDimensionFormat, QORIDrwDimFormat, QORInterfaceExtension, "DrwCoordDimension")

 public:
  QORDrwCoordDimensionFormat() : QORAnnFormatProperty("DrwCoordDimFormatProperty") {}
};
QOR_BOA(QORDrwCoordDimensionFormat, QORIDrwDimFormat)

// All its values have the same format, that of a length.
class QORDrwCoordDimensionNumProperties : public QORDrwNumericalPropertiesAdpater {
  QOR_CLASS(QORDrwCoordDimensionNumProperties, QORIDrwNumericalProperties, QORInterfaceExtension, "DrwCoordDimension")

 private:
  // The property type is ignored, and the format is the one that the annotation itself answers
  // with; without it the caller gets E_UNEXPECTED.
  HRESULT GetDimFormat(NumPropType, QORIDrwDimFormat_var& format) override {
    format = GetImpl();
    return AnnMissing(format) ? E_UNEXPECTED : S_OK;
  }
  // Description types other than 1 are refused, whichever property they are meant for.
  HRESULT CheckDescriptionType(NumPropType, int type) override {
    constexpr int length = 1;
    return type == length ? S_OK : E_INVALIDARG;
  }
};
QOR_BOA(QORDrwCoordDimensionNumProperties, QORIDrwNumericalProperties)
