// One cell of a part may have several lines in a view. These find the ones that carry the geometry that a connector was
// made on.
#pragma once

#include "host/drawing/generated.h"
#include "interfaces/connector.h"

// Leaves the one item that shows the reference of the connector, or none where it lies in a break of the view.
// E_UNEXPECTED: it can't be told, and some are left. E_FAIL: the connector has no reference in the view.
HRESULT ReduceItemsOnReference(const QORIDrwConnector_var& connector, QORListValQORIDrawItem_var& items);

// For older connectors: leaves the items on the same line, circle or ellipse, of the given face when there is one.
// E_FAIL: there were none.
HRESULT RefineItemsOnCell(const QORIDrwConnector_var& connector, QORListValQORIDrawItem_var& items,
                          const QORFace_var& face);
