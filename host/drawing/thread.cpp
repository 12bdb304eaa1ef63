/*
 * Keeps the arc that a drawing shows for a thread tied to the thread feature of the part. Add
 * stores the arc in the field "Data" as centre, radius and two angles, the references in "Result",
 * "Product" and "Cell", and in "Seen" where the view showed the part's thread at that time. Follow
 * looks again and shifts "Data" by the change since "Seen", so these two must always be written
 * together. The extensions of DrwThread answer from the same fields, and one of them moves the
 * references when the links are directed to another document.
 */
#include "host/drawing/thread.h"

#include <cmath>
#include <optional>

#include "host/drawing/edit.h"
#include "host/drawing/view_data.h"
#include "host/drawing/view_lines.h"
#include "host/features/feature_types.h"
#include "host/features/fields.h"
#include "host/modeler/topology.h"
#include "host/part/brep_access.h"
#include "host/part/product_links.h"
#include "host/part/tech_results.h"
#include "interfaces/lifecycle.h"

class QORDrawnThread : public QORImplements<QORIDrwThread, QORIGenDrwDelete> {
  QOR_CLASS(QORDrawnThread, QORBaseUnknown, QORCodeExtension, "DrwThread")
 public:
  HRESULT GetArc(QORMathCircleArc2D& arc, int&) override {
    const std::vector<double> data = QORDataOf(this);
    // At reads indices up to 4 without a check, so every caller makes sure of the five values
    // first.
    if (data.size() != 5) return E_FAIL;
    arc = QORMathCircleArc2D(At(data, 0), At(data, 0.5), At(data, 1));
    return S_OK;
  }
  QORBaseUnknown_var GetThreadResult() override { return QORFields(this).GetObject("Result"); }
  HRESULT GetGeometry(QORCell_var& cell, QORBody_var& body, double*& first, double*& second) override {
    const std::vector<double> data = QORDataOf(this);
    const QORIBRepAccess_var access = QORFields(this).GetObject("Cell");
    // Cell and body are set in any case, to null where there is no access. On E_FAIL the two
    // pointers are left as they were and nothing has been allocated.
    cell = access ? access->GetCell() : nullptr;
    body = access ? access->GetBody() : nullptr;
    if (!cell || data.size() != 5) return E_FAIL;
    first = new double[2];
    second = new double[2];
    At(data, 0).GetCoord(first);
    At(data, 1).GetCoord(second);
    return S_OK;
  }
  // The negation turns a result that is there into 0, alive, and a null one into 1, gone.
  int GetStatus() override { return !GetThreadResult(); }

 private:
  static QORMathPoint2D At(const std::vector<double>& data, double part) {
    // Equal angles mean a whole turn: {0, 0, 5, 0, 0} at part 0.5 is the angle pi and the point
    // (-5, 0). An end below the start gives a negative sweep, from 3 to 1 one of -2, so the arc
    // runs the other way round.
    const double sweep = data[3] == data[4] ? QOR2PI : data[4] - data[3], angle = data[3] + part * sweep;
    return {data[0] + data[2] * std::cos(angle), data[1] + data[2] * std::sin(angle)};
  }
};
QOR_TIE(QORDrawnThread, QORIDrwThread, QORIGenDrwDelete)

namespace {

// The product may show another part now.
void FollowPart(const QORBaseUnknown* thread) { QORProductLinks(thread, "Product", {"Result", "Cell"}).Follow(); }

}  // namespace

// Follows the part that it is drawn for.
class QORDrawnThreadLinks : public QORSpecObjectExt, public QORImplements<QORIExternalLinkValuate> {
  QOR_CLASS(QORDrawnThreadLinks, QORSpecObjectExt, QORDataExtension, "DrwThread")
 public:
  int Build() override {
    FollowPart(this);
    return 0;
  }
  HRESULT AcceptText(QORUnicodeString&) override { return S_OK; }
  HRESULT CheckTargetDocument(QORIDocId* target, QORUnicodeString&) override { return target ? S_OK : E_INVALIDARG; }
  HRESULT ValuateLinks(QORIDocId* target) override {
    const HRESULT result = QORProductLinks(this, "Product", {"Result"}).MoveTo(target);
    // Nothing more is done in this case, and the cell keeps its reference too.
    if (result == S_FALSE) return result;
    // The thread may be on another cylinder there, and then it has none.
    const QORIDocId_var part = QORProductLinks::GetDocumentBehind(QORFields(this).GetObject("Product"));
    // The product has been moved by now, so the document behind it is that of the part shown from
    // here on. Without one, the target itself is taken.
    QORProductLinks(this, "", {"Cell"}).MoveTo(part ? part : QORIDocId_var(target));
    return result;
  }
};
QOR_TIE(QORDrawnThreadLinks, QORISpecObject, LifeCycleObject, QORIExternalLinkValuate)

namespace {

// The foot of the point on the axis of the surface, whose third direction runs along it.
QORMathPoint ProjectOnAxis(const QORElementarySurface_var& round, const QORMathPoint& point) {
  const QORMathAxis axis = round->GetAxis();
  return QORMathLine(axis.GetOrigin(), axis.GetThirdDirection()).Project(point);
}

// As the part has it.
struct PartThread {
  QORMathPoint start;
  double diameter = 0;
};

// Tries the kinds of features in turn and gives the place in the coordinates of the part. Patterns
// and groups are read through what they contain; anything unknown gives nothing.
std::optional<PartThread> ReadFeature(const QORBaseUnknown_var& feature) {
  PartThread thread;
  QORMathDirection unused;
  if (const QORINewHole_var hole = feature) {
    hole->GetPosition(thread.start, unused);
    thread.diameter = hole->GetDiameter();
    return thread;
  }
  const QORIThread_var tapped = feature;
  // Both interfaces are needed, since the one tells the diameter and the wall and the other the
  // origin. Without a wall the origin is used as it is, not moved onto the axis.
  if (const QORIPrtThread_var placed = feature; tapped && placed) {
    const QORElementarySurface_var wall = tapped->GetSupport();
    thread.start = placed->GetOrigin();
    if (wall) thread.start = ProjectOnAxis(wall, thread.start);
    thread.diameter = tapped->GetDiameter();
    return thread;
  }
  if (const QORIPrtTechResThread_var result = feature) {
    QORMathAxis axis;
    const QORITerTechResBase_var base = feature;
    // Axis and diameter must both be told, or else a half-filled thread would look like a real
    // one.
    if (!base || FAILED(base->GetAxis("", axis)) || FAILED(result->GetDiameter(thread.diameter))) return {};
    thread.start = axis.GetOrigin();
    return thread;
  }
  // This is the place of the patterned feature itself, not of the instance that is drawn;
  // ReadThread puts that right.
  if (const QORIPrtPattern_var pattern = feature) return ReadFeature(pattern->GetPatterned());
  QORListValQORBaseUnknown_var members;
  if (const QORIUdfFeature_var group = feature) group->ListMembers(members);
  // The list counts from 1. With several members it would be open which of them is drawn, so only
  // a single one is followed.
  return members.Size() == 1 ? ReadFeature(members[1]) : std::nullopt;
}

// A pattern has its thread where the drawn cylinder is.
std::optional<PartThread> ReadThread(const QORFields& drawn) {
  const QORBaseUnknown_var result = drawn.GetObject("Result");
  if (!QORIPrtPattern_var(result)) return ReadFeature(result);
  const QORIBRepAccess_var access = drawn.GetObject("Cell");
  const QORFace_var face = access ? access->GetCell() : QORCell_var();
  // Null for a face that isn't on an elementary surface, as for a missing face: neither has an
  // axis to project on.
  const QORElementarySurface_var wall = face ? face->GetSurface() : QORSurface_var();
  if (!wall) return {};
  const std::optional<PartThread> thread = ReadFeature(result);
  if (!thread) return {};
  // Moves the start over to the drawn instance and keeps its height. The start (0, 0, 10) and an
  // axis along z through (30, 0, 0) give (30, 0, 10).
  return PartThread{ProjectOnAxis(wall, thread->start), thread->diameter};
}

// Where the view shows the start of the part's thread, and its radius. Empty for what tells neither, or was cut out.
std::vector<double> SeeThread(const QORFields& drawn, const QORIView_var& view) {
  const std::optional<PartThread> thread = view ? ReadThread(drawn) : std::nullopt;
  if (!thread) return {};
  const QORIProduct_var product = drawn.GetObject("Product");
  QORMathPoint2D seen;
  // With a product, the start is first brought from the coordinates of the part to where that
  // product is placed.
  QORDrwCoordConverter(view).SpaceToView(product ? QORPositionOf(product) * thread->start : thread->start, seen);
  const std::optional<QORMathPoint2D> shown = QORPassBreaks(view->GetGenerationData(), seen);
  if (!shown) return {};
  return {shown->x, shown->y, thread->diameter / 2};
}

// The condition of the extension below: a thread without a product doesn't answer QORIProduct.
// That is why the methods there use Product() without testing it.
int HasProduct(QORBaseUnknown* thread) { return QORIProduct_var(QORFields(thread).GetObject("Product")) ? 1 : 0; }

}  // namespace

class QORProductOfThread : public QORImplements<QORIProduct> {
  QOR_CLASS(QORProductOfThread, QORBaseUnknown, QORCodeExtension, {"DrwThread", HasProduct})
 public:
  QORIProduct_var GetFather() override { return Product()->GetFather(); }
  QORIProduct_var GetReferenceProduct() override { return Product()->GetReferenceProduct(); }
  QORILinkableObject_var GetRepresentation() override { return Product()->GetRepresentation(); }
  QORIProduct_var GetOccurrence(const QORIProduct_var& root) override { return Product()->GetOccurrence(root); }
  QORBaseUnknown_var GetGeometryObject() override { return Product()->GetGeometryObject(); }

 private:
  QORIProduct_var Product() const { return QORFields(this).GetObject("Product"); }
};
QOR_TIE(QORProductOfThread, QORIProduct)

QORISpecObject_var QORDrawnThreads::Add(const QORIView_var& view, const QORMathPoint2D& centre, double radius,
                                        double startRadians, double endRadians, const QORBaseUnknown_var& result,
                                        const QORIProduct_var& product, const QORCell_var& cell,
                                        const QORBody_var& body) {
  // Nothing has been created yet at this point, so a refused call leaves the view as it was.
  if (!view || !result || radius <= 0) return nullptr;
  const QORISpecObject_var thread =
      QORFeatureCatalog::Create("DrwThread", QORISpecObject_var(view)->GetFeatContainer());
  const QORFields fields(thread);
  // Follow relies on centre and radius coming first here, in the order of "Seen".
  fields.SetReals("Data", {centre.x, centre.y, radius, startRadians, endRadians});
  fields.SetObject("Result", result);
  fields.SetObject("Product", product);
  // The access is made from the cell within its body. If either is missing, null is stored, and
  // GetGeometry then answers E_FAIL.
  const QORIBRepAccess_var cylinder = cell && body ? QORBRepDecodeCellInBody(cell, body) : nullptr;
  fields.SetObject("Cell", cylinder);
  view->AddElement(thread);
  // Must come after the references are set, because SeeThread reads them from these fields.
  fields.SetReals("Seen", SeeThread(fields, view));
  return thread;
}

void QORDrawnThreads::Follow(const QORIView_var& view) {
  QORListValQORBaseUnknown_var threads;
  view->GetAnnotationHolder()->ListMembers("QORIDrwThread", threads);
  for (const QORBaseUnknown_var& thread : threads) {
    FollowPart(thread);  // its own update comes after that of the view
    const QORFields fields(thread);
    const std::vector<double> before = fields.GetReals("Seen"), now = SeeThread(fields, view);
    std::vector<double> data = fields.GetReals("Data");
    // If the thread can't be read or is cut out, now is empty and the old "Seen" is kept. When it
    // shows up again, the whole shift since then is made up for. A thread whose "Seen" was empty
    // from the start stays where it is.
    if (before == now || before.size() != now.size() || data.size() < now.size()) continue;
    // Adds the change instead of copying the new values, so an arc drawn a little off keeps its
    // offset. "Seen" going from {10, 20, 4} to {15, 20, 5} turns a centre (10, 20) with radius 3.5
    // into (15, 20) with 4.5. The angles stay.
    for (std::size_t i = 0; i < now.size(); ++i) data[i] += now[i] - before[i];
    fields.SetReals("Data", data);
    // Without this the same shift would be added again the next time.
    fields.SetReals("Seen", now);
  }
}
