// What stands behind a line of a generated view: where its part is placed, and what cuts it there.
#pragma once

#include "host/math/math3d.h"
#include "host/runtime/object.h"

class QORBody;
using QORBody_var = QORVar<QORBody>;
class QORFace;
using QORFace_var = QORVar<QORFace>;
class QORIDrawItem;
class QORISpecObject;
using QORISpecObject_var = QORVar<QORISpecObject>;

class QORAnnDrawItemToolbox {
 public:
  // New, the caller deletes them; null when nothing is moved. Where the part stands in its assembly, and how an aligned
  // section turns what it cuts into the plane of the view.
  static QORMathTransformation* GetAssemblyTransfo(QORIDrawItem* item);
  static QORMathTransformation* GetUnfoldTransfo(QORIDrawItem* item);

  // The line of the section's profile, or the breakout, that cuts the part at this item; untouched when there is none.
  // 1 when a cut made the item, else 0. The plane of the cut may be null.
  static int GetGeneratingElement(QORIDrawItem* item, QORISpecObject_var& element, QORMathPlane* plane = nullptr);
  // E_FAIL, and untouched: nothing that cuts.
  static HRESULT GetGeneratingPlane(const QORISpecObject_var& element, QORMathPlane* plane);

  static int HasNoCell(QORIDrawItem* item);  // 1 = it shows no face, edge or vertex
  // Whether the part was given both as one face, which was split since. An edge between them means nothing.
  static bool AreOneFace(const QORFace_var& first, const QORFace_var& second, const QORBody_var& body);
};
