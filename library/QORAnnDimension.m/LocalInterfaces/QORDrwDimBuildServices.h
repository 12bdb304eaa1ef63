// The steps in which a dimension is computed anew: from what is stored and measured to a description, and back into
// what is stored. The model runs them in its build.
#pragma once

#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimDimensionMdl.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDescription.h"

struct DimensionParts;

class QORDrwDimBuildServices {
 public:
  // The dimension's type and style, with no points yet.
  static QORAnnDescription InitDescription(const DimensionParts& parts);

  // Fills the description, and stores its points and value with the lines and the value. 0 = good; else what can't be
  // computed has marked the dimension.
  static int ComputeDescription(const DimensionParts& parts, QORDrwDimBuildOrigin origin,
                                const QORBaseUnknown_var& measured, QORAnnDescription& description);

  // Gives a curved length whose line follows the measured curve that curve. Where there is none any longer, the one
  // that the dimension had last.
  static HRESULT BuildCurvilinearDimLine(QORDrwDimDimensionMdl& model, QORDrwDimBuildOrigin origin,
                                         QORAnnDescription& description);
  // The curve that the dimension had last moves with it.
  static void MoveStoredCurve(const QORIProperty_var& dimension, const QORMathTransformation2D& transformation);

  // Whether its view looks in another direction than the one that it was computed in last. Between them sizes differ.
  static bool IsSeenFromAnotherSide(const QORIDrwDimDimension_var& dimension);

  // One digit for each thing that was settled once and for all. E_UNEXPECTED: above 9, or no properties.
  enum BuildConfiguration : int { WholeConfiguration = 0, AngleSectorConfiguration = 1 };
  static HRESULT GetBuildConfiguration(QORBaseUnknown* dimension, int type, unsigned* value);
  static HRESULT SetBuildConfiguration(QORBaseUnknown* dimension, int type, unsigned value);

  // Dimensions of versions up to 51599 may have a sector that another one has taken the number of. The first build
  // finds the sector that gives the stored angle.
  static HRESULT UpdateAngleSector(const DimensionParts& parts);
};
