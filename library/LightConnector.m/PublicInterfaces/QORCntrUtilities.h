// What a connector is, what it points at, and what its view shows of that.
//
// Questions about a null connector are reported and answered with E_UNEXPECTED, 0 or null.
#pragma once

#include <cstdint>
#include <list>
#include <utility>

#include "host/features/spec_object.h"
#include "interfaces/connector.h"

class QORAnn2DGeometry;
class QORAnn3DGeometry;
class QORAnnConfiguration;
class QORAnnParent;
class QORGeometry;
using QORListPtrQORGeometry = QORList<QORGeometry*>;
class QORIDrawItem;
using QORListValQORIDrawItem_var = QORList<QORVar<QORIDrawItem>>;

enum QORDrwCntrType {
  DrwCntrTypeUnknown = 0,            // no connector
  DrwCntrTypeNoLinkStack = 1,        // points at nothing now; also the answer after a failure
  DrwCntrTypeConvertedGeom = 2,      // its geometry is stored as numbers
  DrwCntrTypeLinked = 3,             // by a link to a cell or to a product
  DrwCntrTypeLinkedPointedFeat = 4,  // the link leads to a feature that tells its cells itself
  DrwCntrTypeTechnoLink = 5,         // by a technological link, made from a selection path
  DrwCntrTypeOnTechResult = 6,
  DrwCntrTypeOnTmpGeomOnFeat = 7
};

// Which generated items stand for a connector. A mode needs at least one of the three sources; a source is asked only
// while those before it gave nothing.
enum QORCntrItemMode {
  CntrItemsOfCells = 0x1,
  CntrItemsOfConnector = 0x2,
  CntrItemsOfProduct = 0x4,
  CntrItemsNotSmooth = 0x8,         // without the edges between faces that go over into each other
  CntrItemsMatching = 0x10,         // only those that carry the geometry that the connector was made on
  CntrItemsOfSection = 0x20,        // only those that its section data cut
  CntrItemsElseUncut = 0x40,        // with the one before: all of them when none is cut
  CntrItemsWithSectionFlag = 0x80,  // with CntrItemsOfSection: rather those of its section flag
  CntrItemsUsual = 0xF1,
};

// What kind of section cuts the target. A connector without a recorded one has CntrNoSectionFlag.
constexpr int CntrNoSectionFlag = -1;

// Held by whoever changes nothing that connectors lead to, as the build of a dimension: no part, view or link. Each
// connector finds what it leads to once in that time, however many ask it, and each element is analysed once.
class QORCntrReading {
 public:
  QORCntrReading();
  QORCntrReading(const QORCntrReading&) = delete;
  ~QORCntrReading();

  // What was analysed in the present one, behind the record that it was asked for with. Null outside of one.
  using Analysed = std::list<std::pair<QORAnnAssociativity, QORAnnParent>>;
  static Analysed* GetAnalysed();
};

class QORCntrUtilities {
 public:
  // ---- What it is and what it points at

  static QORDrwCntrType GetCntrType(const QORIDrwConnector_var& connector);
  // Also of other elements, which are neither.
  static bool IsOnCell(const QORIDrwConnector_var& connector);
  static bool HasTechnoLink(const QORIDrwConnector_var& connector);
  static int GetTargetState(const QORIDrwConnector_var& connector);  // QORDimParentState

  // The technological result, or the feature that tells its cells itself. An error or S_FALSE: it is on no such thing.
  static HRESULT GetPointedSpecFeat(const QORIDrwConnector_var& connector, QORISpecObject_var& feature);
  static HRESULT AmIPointing(const QORIDrwConnector_var& connector, QORBaseUnknown* object, unsigned char& pointing);
  // Through which the part is reached. Valued: there is a link, whether or not it still leads anywhere.
  static QORISpecObject_var GetProduct(const QORIDrwConnector_var& connector, unsigned char* valued = nullptr);
  // The product through which the view shows what was annotated on the part itself, or on a component of another
  // assembly. Of several the one that stands where that does: there the copy of an annotation lies on what it is about.
  // Null: that may be any of them. A product that the view shows itself, or whose part it doesn't show, is answered as
  // it is.
  static QORIProduct_var FindShownProduct(const QORIView_var& view, const QORIProduct_var& product);
  static bool ShowsOtherParts(const QORIView_var& view, const QORIProduct_var& product);  // and not that of the product
  // The last element of a technological link that paths can be made from.
  static HRESULT GetFeatFromTechnoCntr(const QORIDrwConnector_var& connector, QORISpecObject_var& feature);
  static HRESULT GetRefDocIdFromPrdInstance(const QORIProduct_var& instance, QORIDocId_var& id);
  // Made from its identity: to be kept where it is enough to tell another document from it.
  static std::uint32_t GetNumber(const QORDocument& document);

  // The element of a section profile that cuts the target. S_FALSE, and the flag untouched: it has no section data.
  static QORISpecObject_var GetSectionData(const QORIDrwConnector_var& connector);
  static HRESULT GetSectionData(const QORIDrwConnector_var& connector, QORISpecObject_var& sectionData, int& flag);
  // The one that cuts it at present, where several lines of the profile show it alike.
  static QORISpecObject_var GetCuttingLine(const QORIDrwConnector_var& connector);
  static HRESULT SetSectionData(const QORIDrwConnector_var& connector, const QORISpecObject_var& sectionData, int flag);

  // Whether it keeps the 2D geometry that was computed for it.
  static unsigned char IsComputeAnn2DGeomMode(const QORIDrwConnector_var& connector);
  static void SetComputeAnn2DGeometryMode(const QORIDrwConnector_var& connector);

  // Keeps nothing of the part that it can find again.
  static void LetRest(const QORBaseUnknown_var& connector);

  // ---- Where it can be

  static unsigned char HasExternalLink(const QORISpecAttrAccess_var& attributes);  // 1: a link into another document
  // Products and parts: S_OK. Reported when wanted.
  static HRESULT IsAcceptableForPrdLink(QORISpecObject* feature, unsigned char report);
  static unsigned char IsDftGenerativeView(const QORIView_var& view);
  // S_OK for a view of unfolded sheet metal, with the name of its context; else E_FAIL and "UnsetContext".
  static HRESULT IsUnFolded(const QORIView_var& view, QORUnicodeString& context);

  // ---- Its geometry

  // The 2D geometry of what it points at, computed now. E_FAIL: it has none in the view.
  static HRESULT GetReference(const QORIDrwConnector_var& connector, QORAnn2DGeometry& geometry);
  // The same under the given configuration, and as it lies in space. E_FAIL, and both untouched: it has no cells that
  // can be measured.
  static HRESULT Measure(const QORIDrwConnector_var& connector, const QORAnnConfiguration& configuration,
                         QORAnn2DGeometry& flat, QORAnn3DGeometry& inSpace);
  // The one that it keeps: a new copy, the caller deletes it; null when it keeps none.
  static QORAnn2DGeometry* Get2DGeometry(const QORIDrwConnector_var& connector);
  // From the product's own axes into the view. Without a view, or in one that doesn't show it, into those of the
  // assembly that it belongs to. New, the caller deletes it; null when the product has no place.
  static QORMathTransformation* GetTransfo(const QORISpecObject_var& product, const QORIView_var& view);
  static QORMathTransformation* GiveContext(const QORIConnector_var& connector);  // that of its own product and view
  // Cuts its links and keeps the geometry as numbers: a line or a circle. Null: nothing is kept. E_FAIL, and it is as
  // it was: any other geometry.
  static HRESULT Isolate(const QORIDrwConnector_var& connector, const QORAnn2DGeometry* geometry);

  // ---- What its view shows of it

  // The mode is made of QORCntrItemMode. S_FALSE: the view is approximate, whatever was found, or the connector is on
  // temporary geometry. E_FAIL: the view shows nothing of it.
  static HRESULT GetGenItems(const QORIDrwConnector_var& connector, QORListValQORIDrawItem_var& items, int mode);
  // The same mode without CntrItemsMatching, where that never makes a difference to whether there are any items: of the
  // pieces of a round line one always matches.
  static int GetModeForAny(const QORIDrwConnector_var& connector, int mode);
  // The curves of its items, which the connector remembers.
  static HRESULT GetCurvesFromConnector(const QORIDrwConnector_var& connector, QORListPtrQORGeometry& curves);
  // The one element of the view that it stands for: an item, or what its technological link leads to.
  static HRESULT GetIDMxxx2DElt(const QORIDrwConnector_var& connector, QORBaseUnknown_var& element);

  // ---- For traces: a line of text, new, the caller deletes it.

  static QORUnicodeString* DumpGeom(const QORAnn2DGeometry& geometry);
  static QORUnicodeString* DumpGeom(const QORAnn3DGeometry& geometry);
};
