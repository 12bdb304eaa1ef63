// Partial lengths: what limits them, and whether that makes sense.
#pragma once

#include <memory>
#include <optional>

#include "interfaces/dimension.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDescription.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnSelection.h"

// One or two points of the drawing or the part limit a length (DrwDimLength, DrwDimLengthCurvilinear,
// DrwDimLengthCircular). Such a dimension is degenerated when they are lost, coincide, or lie in different sections of
// a broken view: then it is built as a whole one.
class QORAnnPartialDimManager {
 public:
  QORAnnPartialDimManager(const QORBaseUnknown_var& first, const QORBaseUnknown_var& second,  // points of the drawing
                          const QORAnnConfiguration& configuration);
  explicit QORAnnPartialDimManager(const QORIDrwDimDimension_var& dimension);
  // The first selection is measured, the one or two behind it limit it. What a view shows of a part follows the part,
  // or stays where it is drawn.
  QORAnnPartialDimManager(QORDrwDimType type, const QORListPtrQORAnnSelection& selections,
                          const QORAnnConfiguration& configuration, unsigned char followsPart);
  virtual ~QORAnnPartialDimManager() = default;
  static bool CanBePartial(int type);

  // A new copy; the pointer must be null before. E_FAIL: there are none that could limit the length.
  HRESULT GetLimitingPoints(QORIView* view, QORAnnLimitingPoints** points);
  // What a new dimension keeps: points of the drawing, and connectors on those of the part. Of an existing dimension:
  // E_FAIL. Without a container, that of the view.
  HRESULT GetLimitingElements(QORIView* view, QORListValQORBaseUnknown_var& elements, QORIContainer* container);

  bool IsPartialDimValid(QORIView* view);
  bool IsPartialDimDegenerated(QORIView* view);
  bool HasPointLimitingElement() const;  // of an existing dimension: one of them is a point of the drawing

  // 1 when a limit lies beside the measured element, 0 when all lie on it, in space.
  static int IsAnyLimitingPointOffCurve(const QORBaseUnknown_var& measured, const QORBaseUnknown_var& first,
                                        const QORBaseUnknown_var& second);

 private:
  struct Limit {
    std::unique_ptr<QORAnnSelection> selection;  // of a new dimension
    QORBaseUnknown_var element;                  // of an existing one
    std::optional<QORMathPoint2D> place;
    std::optional<QORMathPoint> placeInModel;
  };
  void Find(Limit& limit);
  bool AreApart(QORIView* view) const;

  bool followsPart_ = false;
  QORAnnConfiguration configuration_;
  Limit limits_[2];
  int count_ = 0;
  bool isDegenerated_ = false, isTrueSize_ = false;
};
