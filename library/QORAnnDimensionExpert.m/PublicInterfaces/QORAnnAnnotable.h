// An element to be dimensioned, with everything that is needed to see it in one view of a drawing.
#pragma once

#include <optional>

#include "host/drawing/view.h"
#include "host/modeler/geometry.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn2DGeometry.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn3DGeometry.h"

class QORAnnAnnotableCache;
using QORListPtrQORAnn2DGeometry = QORList<QORAnn2DGeometry*>;
class QORBody;
using QORBody_var = QORVar<QORBody>;
class QORIDrwConnector;
using QORIDrwConnector_var = QORVar<QORIDrwConnector>;

// What the element is, is found when the annotable is made: an element of the drawing (Type2D) has its 2D geometry from
// then on; a cell or geometry of a part (Type3D) gets it from FormatData of a selection or parent; an element of
// another view (Type2D3D) is seen through its place in space. Anything else stays TypeUndef.
//
// An element of a part keeps its own coordinates. Its place in the assembly comes first, then the alignment, which
// turns what an aligned section cuts into the plane of the view.
//
// Copied by value. Whoever has to keep the exact class asks for Copy.
class QORAnnAnnotable {
  QOR_PLAIN_CLASS(QORAnnAnnotable, void)
 public:
  explicit QORAnnAnnotable(const QORAnnConfiguration& configuration) : configuration_(configuration) {}
  QORAnnAnnotable(const QORBaseUnknown_var& view, const QORBaseUnknown_var& element,
                  const QORAnnConfiguration& configuration);
  // Several cells that are one element, such as the pieces of a split face. The first tells what they are.
  QORAnnAnnotable(const QORBaseUnknown_var& view, const QORListValQORBaseUnknown_var& elements,
                  const QORAnnConfiguration& configuration);
  QORAnnAnnotable(const QORAnnAnnotable&) = default;
  QORAnnAnnotable(QORAnnAnnotable&&) = default;
  QORAnnAnnotable& operator=(const QORAnnAnnotable&) = default;
  QORAnnAnnotable& operator=(QORAnnAnnotable&&) = default;
  virtual ~QORAnnAnnotable() = default;

  virtual QORAnnAnnotable* Copy() const { return new QORAnnAnnotable(*this); }  // the caller deletes it

  // ---- What it is

  // Flat: an element of another view counts as one of this view.
  void GetType(QORAnnType& type, unsigned char flat) const { type = flat && type_ == Type2D3D ? Type2D : type_; }
  void Get3DType(QORAnn3DType& type) const { type = type3D_; }
  void GetEdgeType(QORAnnEdgeType& type) const { type = edgeType_; }
  void GetSurfType(QORAnnSurfType& type) const { type = surfaceType_; }
  void Get2DType(QORAnn2DType& type, int index) const { type = Flat(index).GetGeometryType(); }

  // As the view shows it (index 0), or as it measures in the plane of its true size (any other index).
  void Get2DGeometry(QORAnn2DGeometry& geometry, int index) const { geometry = Flat(index); }
  // What was taken from the element of a part: its edge, axis, silhouette and so on.
  void Get3DWFGeometry(QORAnn3DGeometry& geometry) const { geometry = wireframe_; }

  QORListValQORBaseUnknown_var ListElements() const;  // all that are one element; empty for none
  int GetGeomListSize() const;
  void GetGeometry(QORBaseUnknown_var& element, int index = 1) const;  // -1 is the first too; null outside
  // The plane, cylinder and so on that a face is in fact, although the part keeps it as a free-form one. With only = 1
  // null for any other element, else that element itself.
  QORBaseUnknown_var GetCanonicalGeometry(int index, int only) const;
  // Where geometry for the element can be made. With flag 0 that of the element's own generation.
  QORGeoFactory_var GetGeoFactory(int flag) const;

  // The feature by which a link found the element, and the name that it has there: new, the caller deletes it.
  void GetLinkTo3D(QORILinkableObject_var& link, QORUnicodeString*& name) const;
  // Elements known by such a name alone can only be measured by distance and angle.
  unsigned char IsDimTypeAvailable(QORDrwDimType type) const;

  // ---- How it is seen

  QORIView_var GetView() const { return view_; }
  HRESULT GetViewPlane(QORMathPlane& plane) const;
  HRESULT GetViewPlaneAfterTransfo(QORMathPlane& plane) const;  // in the element's own coordinates

  // How a view looks at a face, or at any element in a plane that is given in the element's coordinates.
  void GetOrientation(QORAnnViewing& viewing) const;
  void GetOrientation(const QORMathPlane& plane, QORAnnViewing& viewing) const;

  // E_FAIL, and untouched: there is none.
  HRESULT GetAssemblyTransfo(QORMathTransformation& transformation) const;
  HRESULT GetAlignedTransfo(QORMathTransformation& transformation) const;
  HRESULT GetDittoTransfo(QORMathTransformation& transformation) const;
  HRESULT SetAssemblyTransfo(const QORMathTransformation& transformation);
  HRESULT SetAlignedTransfo(const QORMathTransformation& transformation);
  HRESULT SetDittoTransfo(const QORMathTransformation& transformation);
  HRESULT SetTrueDimPlane(const QORMathPlane& plane);

  // The line of a section profile, or the breakout, that cuts the element. The flag is 1 when it runs along the axis of
  // a round face. A false profile belongs to the pick without making the element one that is cut.
  void GetCuttingProfile(QORISpecObject_var& profile) const { profile = cuttingProfile_; }
  void GetCuttingProfile(QORISpecObject_var& profile, int& flag) const;
  void SetCuttingProfile(const QORISpecObject_var& profile);
  HRESULT GetFalseCuttingProfile(QORISpecObject_var& profile) const;  // S_FALSE: null
  HRESULT SetFalseCuttingProfile(const QORISpecObject_var& profile);

  // ---- What goes with it

  const QORAnnConfiguration& GetAnnConfig() const { return configuration_; }
  virtual HRESULT GetAssociativity(QORAnnAssociativity& record) const;
  virtual HRESULT SetAssociativity(const QORAnnAssociativity& record);
  virtual HRESULT GetBody(QORBody_var& body);  // E_FAIL: not known
  HRESULT SetBody(const QORBody_var& body);
  // Carried for the callers. A planar face takes no value but 1.
  HRESULT GetCompute3DType(int& value) const;
  HRESULT SetCompute3DType(int value);

  // ---- What a dimension finds on it

  // The silhouette of a face for the plane, which is given in the element's coordinates; null for that of the view. The
  // body is for reading, and no container holds it. S_FALSE and null: the face has none; E_FAIL: it is no face.
  HRESULT GetProjection(QORBody_var& body, const QORMathPlane* plane) const;
  // What bounds the element in the view: of a face its edges and silhouette, else its 2D geometry. The new entries
  // belong to the caller. With a flag other than 0, a planar face gives the line that it can be measured on.
  HRESULT GetLimiting2DGeometries(QORListPtrQORAnn2DGeometry& list, int flag) const;
  // Where a dimension of the type may hang, as QORAnn2DGeoObject tells it. The elements are the number of those that
  // the dimension measures. With several, a distance or angle may hang on each line of a round face that is seen from
  // the side; what lies on the line, or on the other geometry, doesn't count then.
  HRESULT GetListOfAnchorPoint(QORDrwDimType type, int elements, const double* direction, int& count, double*& points,
                               QORAnnAssociativity*& records, const QORMathLine2D* line,
                               const QORAnn2DGeometry* other) const;
  // A free-form curve that runs along a circle counts as that circle from now on. E_UNEXPECTED, and nothing changes: it
  // doesn't.
  HRESULT Canonize();

  // Finds the 2D geometry of an element of a part. E_FAIL: this class has no way to.
  virtual HRESULT FormatData() { return E_FAIL; }

  QORMathPlane IntoElement(QORMathPlane plane) const;  // from the view's coordinates

  static QORAnnAnnotableCache _AnnotableCache;  // what was analysed last

 protected:
  // Finds out what the element is. Its places in assembly and alignment, and its profiles, stay.
  HRESULT MainConstruction(const QORMathPlane& plane, const QORBaseUnknown_var& element);
  void Compute2DData();  // of an element of the drawing
  void SetViewPlane(const QORMathPlane& plane) { viewPlane_ = plane; }

  // What another annotable found the element to be, and what cuts it there.
  void TakeElement(const QORAnnAnnotable& other);
  void ForgetPlaces();  // in assembly and alignment
  void ForgetTrueSize() { trueSizePlane_.reset(); }
  void SetLinkTo3D(const QORILinkableObject_var& link, const QORUnicodeString& name);

  void TakeItem(const QORBaseUnknown_var& element);  // a line of a generated view is measured as it is drawn
  // Everything that a connector tells about the geometry it points at, which is one of the cells if it has any. False:
  // it can't be reached from there.
  bool TakeFrom(const QORIDrwConnector_var& connector, const QORListValQORBaseUnknown_var& cells);
  // An element that was drawn in another view is seen by its place in space.
  void SeeFromOtherView();
  // The plane that analyses work in: that of the true size if there is one, else the view's. In element coordinates.
  QORMathPlane GetAnalysisPlane() const { return IntoElement(trueSizePlane_.value_or(viewPlane_)); }
  bool IsGone() const { return !element_ || element_->IsNull(); }  // with its part, or closed
  // What was found for another one that had this record. False, and untouched: that isn't the same element, seen alike.
  bool TakeAnalysis(const QORAnnAssociativity& asked, const QORAnnAnnotable& found);
  HRESULT ProjectWireframe();  // gives the 2D geometries. Without wireframe they are empty: E_FAIL

  bool IsSeenAlike(const QORAnnAnnotable& other) const;         // whatever their records are
  HRESULT IsSameAnnotable(const QORAnnAnnotable& other) const;  // S_OK the same pick, else E_FAIL

  QORBaseUnknown_var view_, element_;
  QORListValQORBaseUnknown_var elements_;  // empty unless there are several
  QORAnnType type_ = TypeUndef;
  QORAnn3DType type3D_ = d3Undef;
  QORAnnEdgeType edgeType_ = etUndef;
  QORAnnSurfType surfaceType_ = stUndef;
  QORAnn2DGeometry flat_, trueSize_;
  QORAnn3DGeometry wireframe_;
  QORAnnAssociativity associativity_;
  QORBody_var body_;

 private:
  const QORAnn2DGeometry& Flat(int index) const { return index == 0 ? flat_ : trueSize_; }
  HRESULT FindElement(const QORBaseUnknown_var& given);
  void Classify();
  void TakePieces(const QORListValQORBaseUnknown_var& pieces);  // the element stands for all of them, if there are more
  HRESULT ListOutlines(QORAnnViewing viewing, QORListValQORBaseUnknown_var& outlines) const;

  QORMathPlane viewPlane_;
  std::optional<QORMathPlane> trueSizePlane_;
  std::optional<QORMathTransformation> assembly_, alignment_, ditto_;
  QORGeometry_var canonical_;  // in no container: it lives with the annotables that hold it
  QORISpecObject_var cuttingProfile_, falseCuttingProfile_;
  int isCutAlongAxis_ = 0, compute3DType_ = 0;
  QORILinkableObject_var link_;
  std::optional<QORUnicodeString> linkName_;
  QORAnnConfiguration configuration_;
};
