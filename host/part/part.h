// Parts: documents whose features make a body.
//
// A part document holds one part, which has tools, each with its features. The features of a tool join and cut its body
// in their order. Changing one of them is all that is needed: whoever asks for the body next gets the new one.
#pragma once

#include "host/features/copy_paste.h"
#include "host/modeler/body_builder.h"
#include "host/part/brep_access.h"
#include "host/runtime/system.h"

// ---------------------------------------------------------------------------------------- What parts answer

QOR_INTERFACE(QORIPrtPart)
class QORIPrtPart : public QORInterface<QORIPrtPart> {};  // the root feature, which is also the part's product
QOR_INTERFACE(QORIPrtContainer)
class QORIPrtContainer : public QORInterface<QORIPrtContainer> {
 public:
  virtual QORIContainer_var GetContainer() = 0;
  virtual QORIPrtPart_var GetPart() = 0;
};

// Answered by tools.
QOR_INTERFACE(QORIMechanicalTool)
class QORIMechanicalTool : public QORInterface<QORIMechanicalTool> {};
QOR_INTERFACE(QORIBasicTool)
class QORIBasicTool : public QORInterface<QORIBasicTool> {};
QOR_INTERFACE(QORIShapeFeatureBody)
class QORIShapeFeatureBody : public QORInterface<QORIShapeFeatureBody> {
 public:
  virtual QORISpecObject_var GetResult() = 0;  // the tool itself
};

// Answered by the features of a tool.
QOR_INTERFACE(QORIMechanicalFeature)
class QORIMechanicalFeature : public QORInterface<QORIMechanicalFeature> {
 public:
  virtual QORIPrtPart_var GetPart() = 0;
};
QOR_INTERFACE(QORIMechanicalProperties)
class QORIMechanicalProperties : public QORInterface<QORIMechanicalProperties> {
 public:
  virtual int IsHidden() = 0;
};

// Answered by tools and their features.
QOR_INTERFACE(QORIGeometricalElement)
class QORIGeometricalElement : public QORInterface<QORIGeometricalElement> {
 public:
  // The finished body of the tool, never out of date. The same object until something changes. Null when the features
  // make none.
  virtual QORBody_var GetBody() = 0;
};
QOR_INTERFACE(QORIMf3DBehavior)
class QORIMf3DBehavior : public QORInterface<QORIMf3DBehavior> {
 public:
  virtual int IsSolid() = 0;  // not 0 = solid
};
QOR_INTERFACE(QORIMf3DBehavior2)
class QORIMf3DBehavior2 : public QORInterface<QORIMf3DBehavior2> {
 public:
  virtual HRESULT IsVolume() = 0;  // S_OK = volume
};

// Features of other makers that tell the accesses to their cells. No feature of this folder does.
QOR_INTERFACE(QORIMfBRep)
class QORIMfBRep : public QORInterface<QORIMfBRep> {
 public:
  virtual QORListValQORBaseUnknown_var ListAccesses(const QORISpecObject_var& scope) = 0;
};
QOR_INTERFACE(QORIMfGeometryAccess)
class QORIMfGeometryAccess : public QORInterface<QORIMfGeometryAccess> {
 public:
  virtual QORListValQORBaseUnknown_var ListAccesses(const char* key, const QORBaseUnknown_var& element2D,
                                                    const QORISpecObject_var& result) = 0;
};
QOR_INTERFACE(QORIMechanicalImportInternal)
class QORIMechanicalImportInternal : public QORInterface<QORIMechanicalImportInternal> {
 public:
  virtual int IsImport() = 0;
  virtual QORISpecObject_var GetImported() = 0;
};

// A dimensional constraint between cells of a part.
QOR_INTERFACE(QORIDimConstraint)
class QORIDimConstraint : public QORInterface<QORIDimConstraint> {};

// ------------------------------------------------------------------------------------------------ Services

struct QORMecModServices {
  // Its tool; null for what belongs to none.
  static QORISpecObject_var GetHighestVisibleMechanicalTool(const QORISpecObject_var& feature);
  // Its tool; E_FAIL for what belongs to none.
  static HRESULT GetLastAbsorbingFeatureForPDF(const QORISpecObject_var& feature, QORISpecObject_var& absorbing);
};
struct QORMmrSwitchModeServices {
  static HRESULT IsItASheetMetalPart(QORDocument* document, int& answer);  // 1 = yes; E_FAIL: no part
};
struct QOREtiquetteServices {  // one number for the process
  static void ForceNumView(int number);
  static int GetForcedNumView();
};

// The commands that make and edit parts. Features can be changed through their attributes, in any order, which are
// named like the parameters below: QORFields(hole).SetReal("Diameter", 8). The height of a pad and the angle of a shaft
// are its "Size". Holes also have a "Counterbore", its depth.
struct QORPartBuilder {
  static QORDocument* CreatePart(const QORUnicodeString& storageName);  // with its root and one tool
  static QORISpecObject_var GetRoot(QORDocument* part);                 // null for other documents
  static QORISpecObject_var GetTool(QORDocument* part);                 // the first one

  // Profiles as QORBodyBuilder reads them. Remove: 1 = cut out of what the features before it made.
  static QORISpecObject_var AddPad(const QORISpecObject_var& tool, const QORMathPlane& plane,
                                   const QORRawColldouble& profile, double height, int remove = 0);
  static QORISpecObject_var AddShaft(const QORISpecObject_var& tool, const QORMathPlane& plane,
                                     const QORRawColldouble& profile, double radians, int remove = 0);
  // From the origin into the material, along the direction. Its attribute "Counterbore" is the depth of a start that is
  // 1.75 times as wide, and "ThreadKey" names its thread: dimensions of that say "M10".
  static QORISpecObject_var AddHole(const QORISpecObject_var& tool, const QORMathPoint& origin,
                                    const QORMathDirection& direction, double diameter, double depth);
  // On a cylinder or cone; it leaves the body as it is.
  static QORISpecObject_var AddThread(const QORISpecObject_var& tool, const QORIBRepAccess_var& face,
                                      const QORMathPoint& origin, const QORMathDirection& direction, double diameter,
                                      double depth);
  // Kind: QORCstKind. The feature holds the constraint.
  static QORISpecObject_var AddConstraint(const QORISpecObject_var& feature, int kind, const QORIBRepAccess_var& first,
                                          const QORIBRepAccess_var& second = NULL_var);

  // Body to body, and each cell to the one of the same label.
  static void AssociateCells(const QORISpecObject_var& oldTool, const QORISpecObject_var& newTool,
                             QORBaseUnknown_Associations& associations);
};
