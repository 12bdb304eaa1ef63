// Dimensions that drive what they measure: a value that is typed moves the drawn elements.
//
//   if (QORAnnDrivingDimServices::CanDrive(dimension)) {
//     QORICst_var(dimension)->SetMode(QORCstVal_Mode_Constrained);
//     QORAnnDrivingDimServices::SetDrivingValue(dimension, 45);
//   }
#pragma once

#include <functional>

#include "host/drawing/constraints.h"
#include "interfaces/dimension.h"

class QORAnnDrivingDimServices {
 public:
  static int CanDrive(QORIDrwDimDimension* dimension);  // 1: it may, or does so already
  // What setting the mode goes by. A member that its system measures along one direction is then measured by itself.
  static int CanBeginToDrive(QORIDrwDimDimension* dimension);

  // What the number that the dimension shows is multiplied by to get the value of its constraint: a diameter is twice a
  // radius, and half of a symmetric dimension shows the size of both sides where its constraint holds one.
  static double GetAdjustingFactor(QORIDrwDimDimension* dimension, const QORICst_var& constraint);
  // The number that the dimension shows, in millimetres or radians. A value that the elements can't have changes
  // nothing.
  static double GetDrivingValue(QORIDrwDimDimension* dimension);
  static void SetDrivingValue(QORIDrwDimDimension* dimension, double value);
  // The same as its constraint has it: adjusted, and angles in degrees.
  static double GetConstraintValue(QORIDrwDimDimension* dimension, const QORICst_var& constraint, double value);

  // The elements that a driving constraint joins in place of those of a measured one: points for the ends of lines, and
  // the origin for an axis that a distance runs along. S_FALSE: one was replaced.
  static HRESULT GetElementsForDrivingCst(const QORIDimCst_var& constraint, QORBaseUnknown_var& first,
                                          QORBaseUnknown_var& second, QORBaseUnknown_var& third);

  // Gives the dimension other elements by the change, which finds it measured and answers whether it was done. A
  // driving one drives again afterwards if it can. Its former elements may be gone by then: the change reads them
  // itself.
  static HRESULT ChangeElements(const QORIDrwDimDimension_var& dimension, const std::function<HRESULT()>& change);
  // Where it was measured on them. A change that puts the former elements back calls it first.
  static void ForgetElements(const QORIDrwDimDimension_var& dimension);
};
