// What a connector is and what it points at.
#pragma once

#include "interfaces/connector.h"

enum QORDrwCntrType {
  DrwCntrTypeUnknown = 0,            // no connector
  DrwCntrTypeNoLinkStack = 1,        // on a cell; also the answer after a failure
  DrwCntrTypeConvertedGeom = 2,      // its geometry is stored as numbers
  DrwCntrTypeLinked = 3,             // by a link to geometry or to a product
  DrwCntrTypeLinkedPointedFeat = 4,  // the geometry is a feature that can be pointed at directly
  DrwCntrTypeTechnoLink = 5,         // by a technological link, made from a selection path
  DrwCntrTypeOnTechResult = 6,
  DrwCntrTypeOnTmpGeomOnFeat = 7
};

class QORCntrUtilities {
 public:
  static QORDrwCntrType GetCntrType(const QORIDrwConnector_var& connector);

  // From the product's own axes into the view. Without a view, or in one that doesn't show it, into those of the
  // assembly that it belongs to. New, the caller deletes it; null when the product has no place.
  static QORMathTransformation* GetTransfo(const QORIProduct_var& product, const QORIView_var& view);
};
