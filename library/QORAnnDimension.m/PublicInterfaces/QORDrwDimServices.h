// Services that everything around dimensions shares.
#pragma once

#include "host/features/early_spec.h"
#include "interfaces/dimension.h"
#include "interfaces/dimension_system.h"

class QORAnn2DGeometry;
class QORAnn3DGeometry;
class QORAnnAssociativity;
class QORAnnConfiguration;
class QORAnnSelection;

class QORDrwDimServices {
 public:
  static QORIEarlySpec_var GetDimensionEarly(const QORIDrwDimDimension_var& dimension);      // null when it has none
  static QORIDrwDimSystem_var DimensionInASystem(const QORIDrwDimDimension_var& dimension);  // null: it stands alone
  static int GetParentsNbr(const QORIDrwDimDimension_var& dimension);  // how many elements its constraint joins: 0 to 2
  // The geometry of an element that a dimension measures, in its view. E_FAIL, and both untouched: it has none there.
  static HRESULT Get2DElem(QORBaseUnknown* element, const QORAnnConfiguration& configuration, QORAnn2DGeometry& flat,
                           QORAnn3DGeometry& inSpace);
  // Prepares the record of a pick in a section: how it tells a round face that is cut. The mode is 0 for a dimension
  // that keeps the raw geometry. Also tells the element of the section's profile, and whether it cuts what was picked
  // or only goes with it. E_FAIL: the record needs no more than it has.
  enum : int { SectionGoesWith = 0, SectionCuts = 1 };
  static HRESULT FormatSelectionForSection(QORAnnSelection* selection, unsigned char mode, QORISpecObject_var& profile,
                                           int& profileKind, QORAnnAssociativity& record);
  // Whether the elements that a dimension measures are there: -1 can't be told, 0 or 1 no, 2 and more yes.
  static int IsDimAvailableForBuild(const QORIDrwDimDimension_var& dimension);
};

// Whether its line ends at the element on one side only: radii, diameters with one symbol, chamfers in one part.
bool IsASingleSidedDim(const QORIDrwDimDimension_var& dimension);

class QORDrwDimCCPServices {
 public:
  // Whether a standard (null: that of the drawing) has every style that the dimension names. S_OK for other objects.
  static HRESULT CheckStylesInStandard(const QORBaseUnknown_var& dimension, QORIAnnotationStandard* standard);
};
