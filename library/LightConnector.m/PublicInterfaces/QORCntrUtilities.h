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
};
