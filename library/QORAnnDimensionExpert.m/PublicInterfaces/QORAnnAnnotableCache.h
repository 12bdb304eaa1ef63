// What was analysed last. While a dimension is made or updated, the same element is asked for again and again.
#pragma once

#include <memory>
#include <vector>

#include "host/math/math3d.h"
#include "host/runtime/list.h"
#include "host/runtime/object.h"

class QORAnnParent;
class QORAnnSelection;
class QORBody;
using QORBody_var = QORVar<QORBody>;
class QORGeoFactory;
using QORGeoFactory_var = QORVar<QORGeoFactory>;

// Keeps three selections, three parents and six silhouettes. The oldest makes room for a new one.
class QORAnnAnnotableCache {
 public:
  QORAnnAnnotableCache();
  ~QORAnnAnnotableCache();

  // Fills in what was found for the same pick. E_FAIL, and untouched: nothing is known.
  HRESULT FindSelection(QORAnnSelection& selection) const;
  HRESULT FindParent(QORAnnParent& parent) const;
  // Keeps a copy. E_FAIL: an element that was only recognised as a plane or the like, or one that a profile cuts, which
  // can move without notice, is analysed each time.
  HRESULT StoreSelection(const QORAnnSelection& selection);
  HRESULT StoreParent(const QORAnnParent& parent);

  // The silhouette of the faces, in this order, for a view on that plane, as a body for reading that no container
  // holds. Null when it is known that they have none. E_FAIL, and untouched: nothing is known.
  HRESULT FindProjection(const QORListValQORBaseUnknown_var& faces, const QORMathPlane& plane, QORBody_var& body) const;
  HRESULT StoreProjection(const QORListValQORBaseUnknown_var& faces, const QORMathPlane& plane,
                          const QORBody_var& body);

  void Clear();

 private:
  struct Projection;

  std::vector<std::unique_ptr<QORAnnSelection>> selections_;
  std::vector<std::unique_ptr<QORAnnParent>> parents_;
  std::vector<std::unique_ptr<Projection>> projections_;
};
