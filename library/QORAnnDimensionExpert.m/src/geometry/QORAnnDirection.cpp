/*
 * Gives the direction that a dimension is measured along, either fixed as an angle from the x axis
 * or taken from a picked line and turned from it by degrees_. A fixed one sits in direction_ from
 * the start. A picked one waits in selection_ or element_ until GetDirection first needs it, and
 * the result is then kept in direction_, so an angle for a picked line has to be set before that
 * call. isAssociative_ tells whether the direction stays tied to its element, which
 * GetConstraintElt then hands out.
 */
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDirection.h"

#include "host/drawing/axis_lines.h"
#include "host/drawing/elements_2d.h"
#include "host/drawing/generated.h"
#include "host/features/path_object.h"
#include "host/math/finite.h"
#include "interfaces/connector.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn3D2DSelection.h"

namespace {

// An angle of 0 skips the matrix, so the vector comes back without rounding.
QORMathVector2D Turn(const QORMathVector2D& vector, double degrees) {
  return degrees == 0 ? vector : QORMath2x2Matrix::Rotation(degrees * QORDegreeToRadian) * vector;
}

}  // namespace

QORAnnDirection::QORAnnDirection(double degrees, unsigned char, const QORAnnConfiguration& configuration)
    : direction_(Turn({1, 0}, degrees)), configuration_(configuration) {}

QORAnnDirection::QORAnnDirection(const QORAnnSelection* selection, double degrees, unsigned char associative)
    : degrees_(degrees), isAssociative_(1) {
  if (!selection) {
    direction_ = Turn({1, 0}, degrees);
    return;
  }
  configuration_ = selection->GetAnnConfig();
  selection_.reset(selection->Copy());
  // Has to come after the copy, because the mode is taken only for a selection of a drawn item.
  // Other selections stay associative, as set above.
  SetAssociativityMode(associative);
}

QORAnnDirection::QORAnnDirection(QORBaseUnknown* element, double degrees, unsigned char associative,
                                 const QORAnnConfiguration& configuration)
    : degrees_(degrees), isAssociative_(1), configuration_(configuration) {
  const QORBaseUnknown_var picked = QORGetEndOfPath(element);
  if (!picked) {
    direction_ = Turn({1, 0}, degrees);
  } else if (QORIDrawItem_var(picked)) {
    isAssociative_ = associative;
    const QORIView_var view = QORViewOf(picked);
    // With no selection and no element there is nothing to find a direction from, and GetDirection
    // fails.
    if (AnnMissing(view)) return;
    auto shownLine =
        std::make_unique<QORAnn3D2DSelection>(view, picked, nullptr, nullptr, AnnPickElement, configuration);
    constexpr unsigned char noOption = 0;
    shownLine->FormatReliantData(DrwDimDirectionMeasure, !associative, d3Undef, noOption, nullptr, AnnAllPieces);
    selection_ = std::move(shownLine);
  } else {
    element_ = picked;
  }
}

HRESULT QORAnnDirection::GetDirection(QORMathVector2D& direction) {
  // A failed search is not stored, so the next call tries again.
  if (!direction_) direction_ = FindDirection();
  if (!direction_ || !AreFinite(direction_->x, direction_->y)) return E_FAIL;
  direction = *direction_;
  return S_OK;
}

std::optional<QORMathVector2D> QORAnnDirection::FindDirection() const {
  QORAnn2DGeometry geometry;
  if (selection_) {
    selection_->Get2DGeometry(geometry, 0);
  } else {
    double origin[2], direction[2];
    // A 2D line is read directly. Anything else has to be a connector whose parent can be
    // resolved, and has to turn out to be a line further down.
    if (const IDMLine2D_var line = element_; line && SUCCEEDED(line->GetLineData(origin, direction)))
      return Turn(QORMathVector2D(direction), degrees_);
    const int state = QORDrwDimServices::IsParentAvailable(element_);
    const bool isThere = state == DimParentDrawn || state == DimParentInPart || state == DimParentConverted;
    QORAnn3DGeometry unused;
    if (!QORIDrwConnector_var(element_) || !isThere ||
        FAILED(QORDrwDimServices::Get2DElem(element_, configuration_, geometry, unused)))
      return {};
  }
  const auto line = geometry.Get<QORAnnLine2D>();
  if (!line) return {};
  return Turn(line->GetDirection(), degrees_);
}

double QORAnnDirection::GetRefAngle() {
  if ((selection_ || element_) && isAssociative_) return degrees_;
  // Measured from the x axis, and 0 as long as no direction has been found; this method does not
  // start the search.
  return direction_ ? QORMathVector2D(1, 0).AngleTo(*direction_) : 0;
}

void QORAnnDirection::SetRefAngle(const double& degrees) {
  if (selection_ || element_)
    degrees_ = degrees;
  else
    direction_ = Turn({1, 0}, degrees);
}

HRESULT QORAnnDirection::SetAssociativityMode(unsigned char associative) {
  QORIDrawItem_var item;
  if (selection_ && SUCCEEDED(selection_->GetDrawItem(item))) isAssociative_ = associative;
  return S_OK;
}

HRESULT QORAnnDirection::GetConstraintElt(QORIView_var& view, QORBaseUnknown_var& element, QORIContainer* container) {
  element = nullptr;
  QORMathVector2D unused;
  if (FAILED(GetDirection(unused)) || !isAssociative_) return E_FAIL;
  if (element_ || !selection_) {
    element = element_;
    return element ? S_OK : E_FAIL;
  }
  QORBaseUnknown_var picked;
  selection_->GetGeometry(picked);
  // Geometry of the drawing itself is handed out as it is, provided it is a line. For the rest a
  // connector is made, in the given container or, without one, in that of the view.
  if (QORI2DWFGeometry_var(picked) || QORIsAxisOrCentreLine(picked)) {
    element = IDMLine2D_var(picked);
    return element ? S_OK : E_FAIL;
  }
  const QORISpecObject_var viewFeature = view;
  QORIContainer_var target = container;
  if (!target && viewFeature) target = viewFeature->GetFeatContainer();
  if (!view || !target) return E_FAIL;
  QORAnnAssociativity record;
  selection_->GetAssociativity(record);
  element = QORDrwDimServices::CreateConnectorFromSelection(target, *selection_, record, view);
  return element ? S_OK : E_FAIL;
}
