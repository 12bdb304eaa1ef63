// Makes connectors: the small features through which annotations and dimensions point at what they annotate.
//
// A connector belongs to its view; when that is null, to the drawing alone. Null, or E_FAIL: nothing was made.
#pragma once

#include <optional>

#include "host/features/document.h"
#include "host/part/brep_access.h"
#include "interfaces/connector.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrUtilities.h"

class IDMCurve2D;
class QORIBasicTool;
using QORIBasicTool_var = QORVar<QORIBasicTool>;
class QORIDrwTmpGeomOnFeat;
using QORIDrwTmpGeomOnFeat_var = QORVar<QORIDrwTmpGeomOnFeat>;

// What a connector is given beside its target.
struct QORCntrCreation {
  const QORAnnAssociativity* associativity = nullptr;  // which point or line of the target; copied
  QORISpecObject_var sectionData = {};                 // the element of a section profile that cuts it
  int sectionFlag = CntrNoSectionFlag;
  QORIBasicTool_var tool = {};  // that the cell belongs to
  int cellCount = 0;            // of the pieces that are meant, when the face or edge of the cell was split; 0: of all
  std::optional<QORMathLine> sight = {};  // along which the cell was picked, in the axes of its part
  // Whether it may be led to another document that the product stands for meanwhile.
  bool autoRestore = true;
  bool manufInProcess = false, manufExtract = false;  // how manufacturing designates cells
};

class QORDrwConnectorFactory {
 public:
  // On a cell of a body. The product is the instance that shows the part, or the part's own root. Without a view it may
  // be null.
  static QORIConnector_var CreateDrwConnector(const QORIContainer_var& container, const QORISpecObject_var& product,
                                              const QORCell_var& cell, const QORBody_var& body,
                                              const QORIView_var& view, const QORCntrCreation& creation = {});
  static QORIConnector_var CreateDrwConnector(const QORIContainer_var& container, const QORISpecObject_var& product,
                                              const QORCell_var& cell, const QORBody_var& body);

  // On a technological result, or a feature that tells its cells itself.
  static HRESULT CreateDrwConnector(const QORIContainer_var& container, const QORISpecObject_var& product,
                                    const QORISpecObject_var& target, const QORIView_var& view,
                                    QORIConnector_var& connector, const QORCntrCreation& creation = {});

  // On named geometry that a feature offers without having cells. A name with a colon is refused.
  static HRESULT CreateCntrOnFeat4TmpGom(const QORIView_var& view, const QORISpecObject_var& product,
                                         const QORIDrwTmpGeomOnFeat_var& target, const QORUnicodeString& name,
                                         QORIConnector_var& connector, const QORCntrCreation& creation = {});

  // On an element of a drawing that is reached by its path. Without a view: that of the element. The product may be
  // null.
  static QORIConnector_var CreateDrwConnector(const QORIContainer_var& container, const QORIPathObject_var& path,
                                              const QORIView_var& view, const QORISpecObject_var& product);
  static QORIConnector_var CreateDrwConnector(const QORISpecObject_var& element, const QORIView_var& view,
                                              const QORISpecObject_var& product);

  // On a line or circle of the view, which the connector keeps as numbers.
  static HRESULT CreateDrwConnector(const QORIContainer_var& container, QORIView* view, IDMCurve2D* curve,
                                    IUnknown** connector);

  // Without a view the copy belongs to that of the original.
  static HRESULT DuplicateDrwConnector(const QORIConnector_var& connector, QORISpecObject_var& copy,
                                       const QORIView_var& view);
};
