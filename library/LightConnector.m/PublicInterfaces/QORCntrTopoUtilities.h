// From connectors, and from other elements that stand for cells of a part, to these cells.
#pragma once

#include <vector>

#include "host/part/brep_access.h"
#include "interfaces/connector.h"

class CntrFactTopoSpecXq;

// The cells of each access that an element stands for.
using QORCntrCellLists = std::vector<QORListValQORBaseUnknown_var>;

class QORCntrTopoUtilities {
 public:
  // ---- Of a connector

  // The cells that it was computed for: in the section of a part, what the section cuts. Untouched when there is none.
  static void GetTopology(const QORISpecObject_var& connector, QORListValQORBaseUnknown_var& cells);
  static void GetCellsFromConnector(const QORIConnector_var& connector, QORListValQORBaseUnknown_var& cells);
  // The edge that it leads to is gone, and another one shows as the same line: it may end elsewhere, and lie at another
  // depth. False for what has no connector, as drawn lines.
  static bool IsShownByOther(const QORIConnector_var& connector);
  // Whether the view shows a line on which the edge lies that it leads to, if not the edge itself: that of a wall which
  // is seen edge-on.
  static bool IsOnShownWall(const QORIConnector_var& connector);
  // The body of the part that they belong to.
  static HRESULT GetBodyFromConnector(const QORIConnector_var& connector, QORBody_var& body);

  // ---- Of a connector, an access, an element of a part's sketch or a feature that tells its accesses

  // The context is asked for the cells that an element of a sketch was extruded to.
  static void GetCellsFromElem(const QORBaseUnknown_var& element, QORCntrCellLists& cells,
                               const QORBaseUnknown_var& context = NULL_var);
  // Faces alone. What a face is split into may come in two halves: the second ones are the others.
  static void GetFacesFromElem(const QORBaseUnknown_var& element, QORCntrCellLists& faces, QORCntrCellLists& others,
                               const QORBaseUnknown_var& context = NULL_var);

  // ---- Accesses to cells

  // How a view designates a cell: dynamic, or selecting when it was made by manufacturing.
  static HRESULT CreateBRepAccess(const QORCell_var& cell, const QORBody_var& body, const QORIView_var& view,
                                  unsigned char selecting, QORIBRepAccess_var& access);
  // The cell as a link designates it. Without useBody the part is the one behind the product.
  static HRESULT GetBRepAccess(const QORIProduct_var& product, const QORCell_var& cell, const QORBody_var& body,
                               QORILinkableObject_var& link, const QORIView_var& view, unsigned char useBody);
  // Whatever a link may lead to: an access, a feature that tells its cells, a cell or plain geometry.
  enum Wanted { Faces = 0, Cells = 1 };
  static HRESULT GetCellsFromBRepAccess(const QORILinkableObject_var& object, QORListValQORBaseUnknown_var& cells,
                                        Wanted wanted);
  static unsigned char IsViewExtractedByManuf(const QORIView_var& view);

  // Leads a connector to another cell of the same document.
  static HRESULT RerouteTargetedGeomOnCntr(const QORIDrwConnector_var& connector, const CntrFactTopoSpecXq& target);
};
