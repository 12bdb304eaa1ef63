// Lasting designation of the cells of a part.
//
// A cell lives as long as the body that it belongs to, and a part makes a new body at each change. An access stands for
// the cell in all of them: it finds the same cell again, or says that it is gone, and never answers with another one.
#pragma once

#include <string>
#include <vector>

#include "host/features/document.h"
#include "host/modeler/factory.h"

// How an access stands for its cells. An access that was just decoded is dynamic.
enum {
  MfDynamicFeatureSupport = 1,     // all pieces, when its face or edge was split
  MfSelectingFeatureSupport = 2,   // only the piece that was decoded
  MfInSameToolFeatureSupport = 4,  // carried
  MfLastFeatureSupport = 8         // carried
};

inline constexpr const char* MfDefault3DView = "MfDefault3DView";
inline constexpr const char* MfUnfoldedView = "MfUnfoldedView";
inline constexpr const char* MfKeyExtrudedFrom = "MfKeyExtrudedFrom";
struct QORMfViewDefs {
  static HRESULT GetViewName(int kind, QORUnicodeString& name);  // kind 2: the unfolded view, else the default one
};

// One object serves all who designate the same cell in the same way while any of them holds it: equal accesses are one.
// Linkable. IsNull once its tool is deleted or its document closed.
//
// Its late type tells what it designates: QORRSurImpl a face, QORREdgeImpl an edge between two faces,
// QORBorderREdgeImpl an edge of one face, QORWireREdgeImpl an edge without face, QORRVertexImpl a vertex.
QOR_INTERFACE(QORIBRepAccess)
class QORIBRepAccess : public QORInterface<QORIBRepAccess> {
 public:
  // The part feature that made the face; of an edge or vertex, the first of its faces. Null when it was deleted.
  virtual QORISpecObject_var GetFeature() = 0;
  virtual QORISpecObject_var GetSecondFeature() = 0;                      // of an edge's other face; else the same
  virtual void ListFeatures(QORListValQORBaseUnknown_var& features) = 0;  // all of them, once each; appended
  virtual QORBody_var GetBody() = 0;                                      // of its tool, as it is now
  virtual QORCell_var GetCell() = 0;                     // the decoded one, else the first; null when gone
  virtual QORListValQORBaseUnknown_var ListCells() = 0;  // in a lasting order; empty when gone
  // All pieces of the face or edge that it was split from, also when the part no longer tells which of them it is.
  virtual QORListValQORBaseUnknown_var ListPieces() = 0;
  virtual QORListValQORBaseUnknown_var
  ListFaces() = 0;  // at the cell, as far as the part has them, also when it is gone
  virtual std::vector<std::string> ListGoneFaces() = 0;                            // the names of the others
  virtual QORListValQORBaseUnknown_var ListSplitCells(QORRawCollint& counts) = 0;  // the same; the counts hold its size
  // Accesses: itself while it has cells in that scope (null: everywhere).
  virtual QORListValQORBaseUnknown_var Resolve(const QORISpecObject_var& scope = NULL_var) = 0;
  // Of merged faces that are apart again, what has come of each of them. Empty: it is none of these.
  virtual QORListValQORBaseUnknown_var ListParted() = 0;
  // Of an edge: a feature that came after its faces has cut it there, or an older hole, so that there may be more of it
  // beyond.
  virtual bool EndsAtOtherFeature() = 0;
  // Of a piece that was picked of an edge: one of the corners at its ends is gone.
  virtual bool HasLostCorner() = 0;
  // Whether the other one designates the same in the same way, wherever both of them were picked.
  virtual bool IsLike(const QORIBRepAccess_var& other) = 0;
  // The access for the same cell with other support flags. E_FAIL when it has no cell now.
  virtual HRESULT GetSupporting(unsigned flags, const QORUnicodeString& context, QORIBRepAccess_var& access) = 0;
  virtual unsigned GetSupportFlags() = 0;
  virtual int Supports(unsigned flag) = 0;          // 1 = all of these
  virtual QORUnicodeString GetViewContext() = 0;    // at first MfDefault3DView
  virtual HRESULT GetOrderNumber(int& number) = 0;  // selecting 1, others 0
};

// Answered by accesses to faces.
QOR_INTERFACE(QORIRSur)
class QORIRSur : public QORInterface<QORIRSur> {
 public:
  virtual int Compare(const QORIRSur_var& other) = 0;  // 0 = faces of one surface of one feature
};

// Null when the cell does not belong to the present body of a part.
QORIBRepAccess_var QORBRepDecodeCellInBody(const QORCell_var& cell, const QORBody_var& body);
// The same where someone looks along the line, in the axes of the part: of faces that were merged, those that lie there
// are meant, and it goes with them once they are apart again.
QORIBRepAccess_var QORBRepDecodeCellAlong(const QORMathLine& sight, const QORCell_var& cell, const QORBody_var& body);

// Features that tell the cells they stand for themselves. Each list is new, the caller deletes it.
QOR_INTERFACE(QORILinkedGeometryAccess, "{0DB7D528-5C0D-4F0E-A72F-A47E0A958A16}")
class QORILinkedGeometryAccess : public QORInterface<QORILinkedGeometryAccess> {
 public:
  virtual HRESULT GetCells(QORListValQORBaseUnknown_var** cells) = 0;
  virtual HRESULT GetOtherCells(QORListValQORBaseUnknown_var** cells) = 0;
};
using QORIDrwPointedFeature = QORILinkedGeometryAccess;
using QORIDrwPointedFeature_var = QORILinkedGeometryAccess_var;

struct QORMfSymbolicLinkServices {
  // Where the cells of a feature are to be looked for: the tool given, else the feature's own tool, else null.
  static QORISpecObject_var GetFinalScopeAccess(const QORISpecObject_var& feature, const QORUnicodeString& context = "",
                                                const QORBaseUnknown_var& tool = NULL_var);
};

// Finds a cell that no access can name any more by its place.
struct QORGeomRerouteServices {
  // A point inside the cell, the direction of its normal or tangent there, and a code for its kind.
  static HRESULT GetPointAndDirectionFromCell(const QORCell_var& cell, QORMathPoint& point, QORMathDirection& direction,
                                              int& code);
  // The nearest cell, not farther than the tolerance. With the first number of the filter it has to be of that kind,
  // with the third one of that direction; the others are carried. E_FAIL when there is none, or several are equally
  // near.
  static HRESULT GetCellAndDistanceOnBodyByMapping(const QORGeoFactory_var& factory, const QORBody_var& body,
                                                   const int filter[4], double tolerance, int code,
                                                   const QORMathPoint& point, const QORMathDirection& direction,
                                                   QORCell_var& cell, double& distance);
};
int QORFGetType(const QORBaseUnknown_var& element);  // of an access or a cell: 32 on a sphere, 34 on a cone, else 0
