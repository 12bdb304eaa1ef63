// Geometry that a dimension could have been made on, rebuilt from its numbers: the lines of a distance, the sides of an
// angle, the circle of a radius, the edges of a chamfer.
//
// Points are pairs of view coordinates. The first three describe what was measured: the two ends of the dimension line
// (the centre and a point of the circle for a radius), and the vertex of an angle. The last two lie on the measured
// elements. Values are millimetres or radians.
#pragma once

#include <array>

#include "host/drawing/records.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORDftFurtiveGeometry.h"

class QORIDrawItem;
using QORIDrawItem_var = QORVar<QORIDrawItem>;
class QORIDrwConnector;
using QORIDrwConnector_var = QORVar<QORIDrwConnector>;
class QORIUnknownList;
class QORIView;

class QORDftFurtiveGeomFromDim {
 public:
  // The geometry for a dimension of that type, or with connectors 1 a new connector of the view on each piece of it. A
  // new list. E_FAIL: no geometry follows from such a dimension, or an argument is missing that it needs.
  //
  // A code tells about one of the two elements: -1 nothing, 1 an arc at its point is enough, 2 the whole line or
  // circle.
  static HRESULT GetEquivalentGeometry(QORDrwDimType type, const QORDimDefinition* definition, QORIView* view,
                                       const double* value, const double* value2, const double* p1, const double* p2,
                                       const double* p3, const double* p4, const double* p5,
                                       unsigned char withConnectors, QORIUnknownList** list, int code1, int code2);

  // A connector on the line or circle of an item. In a broken view a line counts as it lies in the part. Null when it
  // can't be made.
  static QORIDrwConnector_var CreateConnectorOnFurtiveGeom(const QORIDrawItem_var& item);
  // Whether the view shows no such line or circle any more as a connector like that was made on. Others have none to
  // lose.
  static bool HasLostItem(const QORIDrwConnector_var& connector);

  // Lengthens a line at both ends to infinity; E_FAIL for a circle or a line without length.
  static HRESULT SetAsInfinite(QORDftFurtiveGeometry* geometry);

  // ---- The single constructions. Each fills the places that it has geometry for, and leaves the others null.
  using Geometry = std::array<QORVar<QORDftFurtiveGeometry>, 3>;

  using FromDefinition = HRESULT(const QORDimDefinition* definition, const double* value, const double* p1,
                                 const double* p2, const double* p4, const double* p5, int code1, int code2,
                                 Geometry& result);
  static FromDefinition GetDistanceEquivalentGeometry, GetDiameterCylinderEquivalentGeometry,
      GetRadiusCylinderEquivalentGeometry, GetDiameterEdgeEquivalentGeometry;

  using FromElements = HRESULT(const double* value, const double* p1, const double* p2, const double* p4,
                               const double* p5, int code1, int code2, Geometry& result);
  static FromElements GetRadiusEdgeEquivalentGeometry, GetDiameterEquivalentGeometry;

  using FromPoints = HRESULT(const double* value, const double* p1, const double* p2, const double* p4,
                             const double* p5, Geometry& result);
  static FromPoints GetLengthEquivalentGeometry, GetRadiusEquivalentGeometry, GetDiameterTangentEquivalentGeometry;

  using FromOnePoint = HRESULT(const double* value, const double* p1, const double* p2, const double* p4,
                               Geometry& result);
  static FromOnePoint GetRadiusTangentEquivalentGeometry, GetFilletRadiusEquivalentGeometry;

  static HRESULT GetAngleEquivalentGeometry(const QORDimDefinition* definition, const double* value, const double* p1,
                                            const double* p2, const double* p3, const double* p4, const double* p5,
                                            int code1, int code2, Geometry& result);

  // Chamfers made on one edge and the chamfer (2 parents), or on both edges and the chamfer (3 parents). The letters
  // tell the two values: D a length along an edge, A the angle to the first edge.
  using Chamfer = HRESULT(const double* first, const double* second, const double* p1, const double* p2,
                          const double* p4, const double* p5, Geometry& result);
  static Chamfer GetChamferDistance2ParentsDAEquivalentGeometry, GetChamferDistance2ParentsADEquivalentGeometry,
      GetChamferDistance2ParentsDDEquivalentGeometry, GetChamferDistance3ParentsDAEquivalentGeometry,
      GetChamferDistance3ParentsADEquivalentGeometry, GetChamferDistance3ParentsDDEquivalentGeometry;

  // Neither one length nor a radius says enough about a chamfer: E_FAIL.
  static Chamfer GetUndeterminedChamfer;
  static constexpr Chamfer *GetChamferDistance2ParentsDEquivalentGeometry = GetUndeterminedChamfer,
                           *GetChamferDistance3ParentsDEquivalentGeometry = GetUndeterminedChamfer,
                           *GetChamferRadius2ParentsDEquivalentGeometry = GetUndeterminedChamfer,
                           *GetChamferRadius2ParentsADEquivalentGeometry = GetUndeterminedChamfer,
                           *GetChamferRadius2ParentsDAEquivalentGeometry = GetUndeterminedChamfer,
                           *GetChamferRadius2ParentsDDEquivalentGeometry = GetUndeterminedChamfer,
                           *GetChamferRadius3ParentsDEquivalentGeometry = GetUndeterminedChamfer,
                           *GetChamferRadius3ParentsADEquivalentGeometry = GetUndeterminedChamfer,
                           *GetChamferRadius3ParentsDAEquivalentGeometry = GetUndeterminedChamfer,
                           *GetChamferRadius3ParentsDDEquivalentGeometry = GetUndeterminedChamfer;
};
