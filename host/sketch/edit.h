// How driving constraints move the elements of a sketch. For the sources of this folder alone.
#pragma once

#include <utility>
#include <vector>

#include "host/features/feature.h"
#include "host/math/math2d.h"

// The attribute "Data" of an element after a motion.
std::vector<double> QORTransformElementData(const QORBaseUnknown& element, std::vector<double> data,
                                            const QORMathTransformation2D& t);

// Moves the elements of the sketch until all its driving constraints have their values. S_FALSE: they can't all, and
// nothing has moved.
HRESULT QORDriveConstraints(const QORBaseUnknown_var& sketch);

// Neither an axis, nor fixed, nor anything but an element of a sketch.
bool QORIsFreeElement(const QORBaseUnknown_var& element);

// Several motions that belong together. Elements that share a point stay joined there: those that hang on a moved
// element turn and stretch between their ends.
class QORSketchEdit {
 public:
  // False, and nothing has moved, when something fixed would have to follow.
  bool Move(const QORBaseUnknown_var& element, const QORMathTransformation2D& t);

  // How many elements were written so far: going back to that number gives them their old places.
  std::size_t GetCount() const { return log_.size(); }
  void GoBack(std::size_t count);
  void Tell() const;  // the subscribers of each element that has moved, once

 private:
  using Plan = std::vector<std::pair<QORFeature*, QORMathTransformation2D>>;
  static bool Place(QORFeature& element, const QORMathTransformation2D& t, Plan& plan);
  static bool Add(QORFeature& element, const QORMathTransformation2D& t, Plan& plan, bool& moves);
  static const QORMathTransformation2D* Find(const Plan& plan, const QORFeature* element);
  static bool Follow(QORFeature& point, const QORMathTransformation2D& t, Plan& plan);

  struct Written {
    QORVar<QORFeature> element;
    std::vector<double> before;
  };
  std::vector<Written> log_;
};
