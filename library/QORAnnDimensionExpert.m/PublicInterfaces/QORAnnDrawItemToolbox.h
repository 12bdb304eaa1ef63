// What stands behind a line of a generated view: where its part is placed, and what cuts it there.
#pragma once

#include <memory>

#include "host/math/math3d.h"
#include "host/runtime/object.h"
#include "host/runtime/text.h"
#include "host/standard/enums.h"

class QORAnn3DGeometry;
class QORAnnAssociativity;
class QORAnnConfiguration;
enum QORAnnPieces : unsigned char;
class QORAnnSelection;
class QORBody;
using QORBody_var = QORVar<QORBody>;
class QORFace;
using QORFace_var = QORVar<QORFace>;
class QORGeoFactory;
using QORGeoFactory_var = QORVar<QORGeoFactory>;
class QORIDrawItem;
using QORIDrawItem_var = QORVar<QORIDrawItem>;
class QORIDrwTmpGeomOnFeat;
using QORIDrwTmpGeomOnFeat_var = QORVar<QORIDrwTmpGeomOnFeat>;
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

  // The element of a part that a pick on the item means, of all that lie behind it: new, with its place in the
  // assembly; null when there is none. The record and the geometry in space go with it. The planes are in the part's
  // coordinates: the one that the element is analysed in, and that of the view. Wanted and the pieces are as
  // QORAnn3D2DSelection tells.
  static std::unique_ptr<QORAnnSelection> GetBestSelection(const QORAnnSelection& picked, bool isTrueSize,
                                                           QORAnn3DType wanted, const QORMathPlane& analysisPlane,
                                                           const QORMathPlane& viewPlane, QORAnnPieces pieces,
                                                           QORAnnAssociativity& record, QORAnn3DGeometry& geometry);
  // What a dimension on the item would remember, and what the face behind it is. E_FAIL: it can't have one.
  static HRESULT GetDrawItemAssociativity(const QORIDrawItem_var& item, const QORAnnConfiguration& configuration,
                                          QORAnnAssociativity& record, QORAnnSurfType& surfaceType);
  // Of an item that shows a curve of a feature: the feature, the name of the curve under the pick, and the curve, new
  // in the container. E_FAIL: there is none.
  static HRESULT GetTmpGeomOnFeatElement(const QORIDrawItem_var& item, const QORMathPoint2D& pick,
                                         const QORGeoFactory_var& factory, QORIDrwTmpGeomOnFeat_var& feature,
                                         QORBaseUnknown_var& curve, QORUnicodeString& name);

  static int HasNoCell(QORIDrawItem* item);  // 1 = it shows no face, edge or vertex
  // Whether the part was given both as one face, which was split since. An edge between them means nothing.
  static bool AreOneFace(const QORFace_var& first, const QORFace_var& second, const QORBody_var& body);
};
