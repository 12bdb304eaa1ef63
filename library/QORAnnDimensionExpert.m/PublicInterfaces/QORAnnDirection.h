// The direction along which a dimension measures: a fixed one, or that of a line, turned by an angle.
#pragma once

#include <memory>
#include <optional>

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnSelection.h"

// Angles in degrees, counter-clockwise. Associative: the direction follows its line.
class QORAnnDirection {
 public:
  QORAnnDirection(double degrees, unsigned char associative,
                  const QORAnnConfiguration& configuration);  // never follows
  // A line that was picked; copied. Only of a line of a generated view does the flag count. Null: a fixed direction.
  QORAnnDirection(const QORAnnSelection* selection, double degrees, unsigned char associative);
  // A line of the drawing, or a connector on one.
  QORAnnDirection(QORBaseUnknown* element, double degrees, unsigned char associative,
                  const QORAnnConfiguration& configuration);
  QORAnnDirection(const QORAnnDirection&) = delete;
  QORAnnDirection& operator=(const QORAnnDirection&) = delete;
  virtual ~QORAnnDirection() = default;

  // Found when it is first asked for, and kept from then on. E_FAIL: the element is no line.
  virtual HRESULT GetDirection(QORMathVector2D& direction);

  // Against the line that it follows; else against the x axis.
  virtual double GetRefAngle();
  virtual void SetRefAngle(const double& degrees);

  virtual HRESULT SetAssociativityMode(unsigned char associative);  // of a picked line of a generated view only
  virtual unsigned char IsDirectionAssociative() { return isAssociative_; }

  QORBaseUnknown_var GetGivenElement() const { return element_; }  // null: it was picked, or there is none

  // What a constraint measures along. For a line of a part that is a new connector, in the container or else that of
  // the view. E_FAIL: the direction follows nothing.
  virtual HRESULT GetConstraintElt(QORIView_var& view, QORBaseUnknown_var& element, QORIContainer* container);

 private:
  std::optional<QORMathVector2D> FindDirection() const;

  std::unique_ptr<QORAnnSelection> selection_;
  QORBaseUnknown_var element_;
  double degrees_ = 0;
  unsigned char isAssociative_ = 0;
  std::optional<QORMathVector2D> direction_;
  QORAnnConfiguration configuration_;
};
