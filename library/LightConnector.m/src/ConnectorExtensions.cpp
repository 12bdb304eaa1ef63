// What else a drawing asks of connectors.
#include <cmath>

#include "host/features/link_services.h"
#include "interfaces/annotation.h"
#include "library/LightConnector.m/LocalInterfaces/QORDrwConnectorFeat.h"
#include "library/LightConnector.m/PublicInterfaces/QORDrwConnectorFactory.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORDftFurtiveGeometry.h"

// -------------------------------------------------------------------------------------------------------------- Pasted

class QOREDrwConnectorDrwElement : public QORIDrwElement {
  // Only AdjustForPaste does work here. The two calls on pointed elements answer S_OK without
  // storing or handing out a link, so S_OK from them does not mean that a link exists.
  QOR_CLASS(QOREDrwConnectorDrwElement, QORIDrwElement, QORInterfaceExtension, "LIGHTCONNECTOR")
 public:
  void AdjustForPaste(QORISpecObject_var& target) override {
    // The target may be the view itself or an element inside one, in which case its parent view is
    // taken. With neither, the view stays null and the method leaves the connector as it was.
    QORIView_var view = target;
    if (const QORIDrwEltInView_var element = target; element && !view) view = element->GetParentView();
    const QORISpecObject_var connector = GetImpl(), owner = view;
    // The view is set first. If that fails, the connector is not added to the view's members
    // either.
    if (!owner || AnnFails(SUCCEEDED(QORDrwCtorModelToolbox::SetCtorView(connector, owner)))) return;
    const QORIDescendants_var members = owner;
    // A connector whose father is already this view is not appended again, which would list it
    // twice.
    if (!AnnMissing(members) && !(connector->GetFather() == owner)) members->Append(connector);
  }
  HRESULT GetPointedElements(QORListValQORBaseUnknown_var& first, QORListValQORBaseUnknown_var& second) override {
    first.RemoveAll();
    second.RemoveAll();
    return S_OK;
  }
  HRESULT SetPointedElements(QORListValQORBaseUnknown_var&, QORListValQORBaseUnknown_var&) override { return S_OK; }
};
QOR_BOA(QOREDrwConnectorDrwElement, QORIDrwElement)

// ------------------------------------------------------------------------------------------------- Moved with its view

// 1 for a connector that keeps its geometry as numbers: only these are moved.
extern "C" QOR_EXPORT int CntrOnFurtGeomPreCond(QORBaseUnknown* object) {
  const QORISpecAttrAccess_var access = object;
  if (AnnMissing(access)) return 0;
  const QORISpecAttrKey_var key = access->GetAttrKey("YqToXqDimGeom");
  // A connector without such a key counts as 0, and the order of the test keeps IsValued from
  // being asked with a null key.
  return key && access->IsValued(key);
}

class QOREDrwConnectorMatrixForExplode : public QORImplements<QORIDftEquivMatrixForExplode> {
  // The precondition is part of the registration, which fits EquivMove: without stored numbers it
  // has nothing to move and returns E_UNEXPECTED.
  QOR_CLASS(QOREDrwConnectorMatrixForExplode, QORBaseUnknown, QORCodeExtension, {"DrwConnector", CntrOnFurtGeomPreCond})
 public:
  HRESULT BeforeEquivMove() override { return S_OK; }
  HRESULT AfterEquivMove() override { return S_OK; }
  // Reads the stored line or circle, moves its numbers with the matching Moved and writes them
  // back under the same kind. The caller gets the result of that write.
  HRESULT EquivMove(const QORMathTransformation2D& move) override {
    QORDrwConnectorFeat* connector = QORDrwConnectorFeat::Of(this);
    const auto geometry = connector ? QORDrwCtorModelToolbox::GetFurtiveGeomAttribute(connector->GetAccess()) : nullptr;
    if (AnnMissing(geometry)) return E_UNEXPECTED;
    using Toolbox = QORDrwCtorModelToolbox;
    // The cast is null for a geometry that is no line, and the circle branch then takes it, so a
    // third kind of geometry would need its own branch here.
    const auto* line = QORCast<QORDftFurtiveLine>(geometry);
    const HRESULT result =
        line ? Toolbox::SetFurtiveGeomAttribute(connector->GetAccess(), Toolbox::Line, Moved(*line, move))
             : Toolbox::SetFurtiveGeomAttribute(connector->GetAccess(), Toolbox::Circle,
                                                Moved(*QORCast<QORDftFurtiveCircle>(geometry), move));
    // Comes after the write, so that the connector is outdated with its new numbers in place. It
    // runs whatever the write returned.
    connector->Outdate();
    return result;
  }

 private:
  static QORRawColldouble Moved(const QORDftFurtiveLine& line, const QORMathTransformation2D& move) {
    QORMathPoint2D start, end;
    // Each call argument points at x but y is filled through it too, so a point must hold its two
    // coordinates side by side.
    line.GetLinePoints(&start.x, &end.x);
    start = move * start;
    end = move * end;
    return {start.x, start.y, end.x, end.y};
  }
  // An arc runs counter-clockwise, so its ends change places in a mirror.
  static QORRawColldouble Moved(const QORDftFurtiveCircle& circle, const QORMathTransformation2D& move) {
    QORMathPoint2D centre;
    double radius = 0, start = 0, end = 0;
    circle.GetCirclePoints(&centre.x, radius, start, end);
    // An angle is moved as a direction vector, while the centre below is moved as a point.
    const auto turn = [&](double radians) { return move * QORMathVector2D(std::cos(radians), std::sin(radians)); };
    const QORMathVector2D x = turn(0), y = turn(QOR2PI / 4);
    const QORMathPoint2D middle = move * centre;
    // The radius grows by the length of the moved x direction: scaled by 2, a radius of 5 becomes
    // 10. The length of y is not looked at, so the scale is taken to be the same both ways.
    QORRawColldouble values = {middle.x, middle.y, radius * x.Norm()};
    // A full circle is stored as three numbers, an arc as five, with its start and end angle
    // added.
    if (std::abs(end - start) >= QOR2PI - GetDrwTolerance(DrwAngular)) return values;  // a full circle
    // A negative cross product means a mirror. With x turned to -x, an arc from 0 to 90 degrees is
    // swapped to 90 and 0, which move to 90 and 180, so it still runs counter-clockwise.
    if (Cross(x, y) < 0) std::swap(start, end);
    const QORMathVector2D from = turn(start), to = turn(end);
    const double first = std::atan2(from.y, from.x);
    double last = std::atan2(to.y, to.x);
    // atan2 answers between minus and plus half a turn. An arc from 45 to 135 degrees turned by 90
    // gives 135 and -135, and the added turn makes the end 225.
    if (last < first) last += QOR2PI;
    values.Append({first, last});
    return values;
  }
};
QOR_TIE(QOREDrwConnectorMatrixForExplode, QORIDftEquivMatrixForExplode)

// ------------------------------------------------------------------------------------------ Made by the drawing itself

class QOREDrwContCntrFact : public QORIDrwConnectorFactory {
  QOR_CLASS(QOREDrwContCntrFact, QORIDrwConnectorFactory, QORInterfaceExtension, "QORDrwCont")
 public:
  // Checks where the product and the feature live before handing over to the general factory. A
  // missing interface or document gives E_UNEXPECTED, a document that does not fit gives E_FAIL.
  HRESULT CreateConnector(QORBaseUnknown_var& product, QORBaseUnknown_var& feature, QORAnnAssociativity* associativity,
                          QORIConnector_var& connector, unsigned char flag) override {
    const QORIContainer_var container = GetImpl();
    const QORIProduct_var instance = product;
    const QORILinkableObject_var drawing = container, shown = product, target = feature;
    if (AnnMissing(instance) || AnnMissing(drawing) || AnnMissing(shown) || AnnMissing(target)) return E_UNEXPECTED;
    QORDocument* const own = drawing->GetDocument();
    if (AnnMissing(own) || AnnMissing(shown->GetDocument()) || AnnMissing(target->GetDocument())) return E_UNEXPECTED;
    // The product instance must belong to the drawing's own document, and the feature must be one
    // that can be pointed at.
    if (!QORIDrwPointedFeature_var(feature) || shown->GetDocument() != own) return E_FAIL;
    const QORILinkableObject_var reference = instance->GetReferenceProduct();
    // The feature may also live in the document of the product's reference, but in no third one.
    if (target->GetDocument() != own && !(reference && reference->GetDocument() == target->GetDocument()))
      return E_FAIL;
    // The flag is turned round: 0 sets autoRestore, another value clears it.
    return QORDrwConnectorFactory::CreateDrwConnector(container, product, feature, NULL_var, connector,
                                                      {.associativity = associativity, .autoRestore = !flag});
  }
};
QOR_BOA(QOREDrwContCntrFact, QORIDrwConnectorFactory)
