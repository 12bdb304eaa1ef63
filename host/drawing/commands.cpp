/*
 * Runs one operation over many drawing objects by asking each for an interface and calling those
 * that answer. The two moves work in phases over the whole list, so that no object moves before
 * each has been told of the start, and the end is told after the last one has moved. Both first
 * drop dimensions whose system is selected too and bring objects up to date with their views.
 * Export makes its copies first and only then links them, because the later passes look things up
 * in the finished table of sources and copies. A failing call doesn't keep the other objects from
 * their turn.
 */
#include "host/drawing/commands.h"

#include <algorithm>
#include <array>
#include <set>

#include "host/drawing/elements_2d.h"
#include "host/drawing/generated.h"
#include "host/drawing/seen_shape.h"
#include "host/drawing/view_data.h"
#include "host/features/copy_paste.h"
#include "host/features/feature.h"
#include "host/features/postponed.h"
#include "host/part/part.h"
#include "interfaces/dimension.h"
#include "interfaces/dimension_system.h"

namespace {

// Calls each object that answers the interface. What several of them call for is done once. The first failure is the
// result.
template <class Itf, class Call>
HRESULT TellEach(const QORListValQORBaseUnknown_var& objects, Call call) {
  // Held until the function returns, so that it spans the calls to all objects and not just one.
  const QORPostponed::Scope once;
  // Success codes are not told apart: S_FALSE, E_FAIL and E_INVALIDARG in this order give E_FAIL,
  // and S_FALSE alone gives S_OK.
  HRESULT result = S_OK;
  for (const QORBaseUnknown_var& object : objects)
    if (const QORVar<Itf> answer = object)
      if (const HRESULT told = call(answer); FAILED(told) && SUCCEEDED(result)) result = told;
  return result;
}

// Dimensions that are moved by a system of the same selection are left to it: they would go twice as far.
QORListValQORBaseUnknown_var LeaveOutMembers(const QORListValQORBaseUnknown_var& objects) {
  QORListValQORBaseUnknown_var members, others;
  for (const QORIDrwDimSystem_var system : objects)
    if (system) system->GetDimensions(members);
  // Without a system in the selection the list goes back as it came.
  if (members.Size() == 0) return objects;
  // Objects are compared by their implementation, not by the handle through which a list happens
  // to hold them.
  std::set<const QORBaseUnknown*> left;
  for (const QORBaseUnknown_var& member : members) left.insert(member->GetImpl());
  // The order is kept, and so are null entries, which TellEach passes over.
  for (const QORBaseUnknown_var& object : objects)
    if (!object || !left.contains(object->GetImpl())) others.Append(object);
  return others;
}

// Drawn lines may be moved together with what stands at them, and an annotation with another one that it hangs on.
bool MayMoveWithItsElement(const QORBaseUnknown_var& object) {
  QORListValQORBaseUnknown_var elements, others;
  // A system counts as soon as one of its dimensions does.
  if (const QORIDrwDimSystem_var system = object) {
    system->GetDimensions(elements);
    return std::ranges::any_of(elements, MayMoveWithItsElement);
  }
  if (const QORIDrwElement_var element = object) element->GetPointedElements(elements, others);
  elements.Append(others);
  // Geometry is looked for behind the resolved reference, an annotation in the element itself.
  return std::ranges::any_of(elements, [](const QORBaseUnknown_var& each) {
    return QORI2DWFGeometry_var(QORResolveElement(each)) || QORIDrwAnnotation_var(each);
  });
}

// What has become of a part or its view since the last update takes an object along before it is moved.
void FollowParts(const QORListValQORBaseUnknown_var& objects) {
  for (const QORISpecObject_var object : objects) {
    const QORIDrwResult_var view = QORViewOf(object);
    const QORISpecObject_var lines = view ? view->GetHlrView() : QORIHlrView_var();
    // Updating such an object here could set it by an element that has yet to move in the same
    // operation.
    if (!lines || MayMoveWithItsElement(object)) continue;
    // The lines come first, since the object is then updated against them.
    lines->Update(nullptr);
    object->Update(nullptr);
  }
}

// What is put down where it was taken up.
bool MovesNothing(const QORMathTransformation2D& transformation) {
  // The comparison is exact: a shift of 1e-9 already counts as a move.
  std::array<double, 6> coefficients;
  transformation.GetCoef(coefficients.data());
  return coefficients == std::array<double, 6>{1, 0, 0, 1, 0, 0};
}

}  // namespace

// An object that can't follow says so before it is moved. It has to be told of the end of the move all the same.
HRESULT QORDrawingCommands::Move(const QORListValQORBaseUnknown_var& selection,
                                 const QORMathTransformation2D& transformation) {
  const QORListValQORBaseUnknown_var objects = LeaveOutMembers(selection);
  const auto stays = [](const QORBaseUnknown_var& object) { return !QORIMove2D_var(object); };
  // Settled before anything moves, so a move by nothing also reports objects that would have to
  // stay.
  const HRESULT allMoved = std::ranges::any_of(objects, stays) ? S_FALSE : S_OK;
  // Leaves before the first phase: nothing is updated, and no object hears of a beginning or an
  // end.
  if (MovesNothing(transformation)) return allMoved;
  FollowParts(objects);
  // The result is dropped on purpose of the phases: an object that fails here still gets Move and
  // AfterMove.
  TellEach<QORIMove2D>(objects, [](const auto& object) { return object->BeforeMove(); });
  TellEach<QORIMove2D>(objects, [&](const auto& object) {
    object->Move(transformation);
    return S_OK;
  });
  // TellEach gives S_OK or a failure, so a failure here outranks the S_FALSE for objects that
  // stay.
  const HRESULT ended = TellEach<QORIMove2D>(objects, [](const auto& object) { return object->AfterMove(); });
  return ended == S_OK ? allMoved : ended;
}

// Unlike Move, this runs its phases for an identity too and doesn't report objects without the
// interface. AfterEquivMove is called even when EquivMove failed, and the failure of the move is
// the one returned.
HRESULT QORDrawingCommands::MoveWithView(const QORListValQORBaseUnknown_var& selection,
                                         const QORMathTransformation2D& transformation) {
  const QORListValQORBaseUnknown_var objects = LeaveOutMembers(selection);
  FollowParts(objects);
  using Movable = QORIDftEquivMatrixForExplode;
  TellEach<Movable>(objects, [](const auto& object) { return object->BeforeEquivMove(); });
  const HRESULT moved =
      TellEach<Movable>(objects, [&](const auto& object) { return object->EquivMove(transformation); });
  const HRESULT ended = TellEach<Movable>(objects, [](const auto& object) { return object->AfterEquivMove(); });
  return FAILED(moved) ? moved : ended;
}

QORISpecObject_var QORDrawingCommands::MakeLocal(const QORISpecObject_var& annotation, const QORIView_var& view,
                                                 const QORMathPoint2D& position) {
  const QORISpecObject_var owner = view;
  if (!annotation || !owner) return nullptr;
  // Both views are dealt with before the copy is made, the one that the annotation comes from and
  // the one it goes to.
  for (const QORIView_var& shown : {QORViewOf(annotation), view}) QORShowPresentPart(shown);
  const QORISpecObject_var copy = annotation->InstanciateForCopy("", owner->GetFeatContainer(), nullptr);
  if (!copy) return nullptr;
  const double xy[] = {position.x, position.y};
  const QORIDrwForLocalRef_var local = copy;
  // The copy has to be in the view before it is placed. One that doesn't answer QORIDrwForLocalRef
  // is finished once it is added.
  if (SUCCEEDED(view->AddElement(copy)) && (!local || SUCCEEDED(local->UpdateForLocalRef(xy, annotation)))) return copy;
  // A copy that couldn't be added or placed is removed again, so a null result leaves none behind.
  QORDeleteFeature(copy);
  return nullptr;
}

HRESULT QORDrawingCommands::Export(const QORListValQORBaseUnknown_var& objects, const QORIContainer_var& target,
                                   ExportKind kind, const QORIZphPDFExportContext_var& context,
                                   QORListValQORBaseUnknown_var& copies) {
  if (!QORFeatureContainer::OpenOf(target)) return E_INVALIDARG;
  QORBaseUnknown_Associations all(target);
  for (const QORISpecObject_var object : objects) {
    if (!object) continue;
    // Copying one object may bring others along. One that is in the table already is not copied
    // twice, yet its copy is still appended below.
    if (!all.LocateSource(object)) object->InstanciateForCopy(object->GetName(), target, nullptr, &all);
    if (const QORBaseUnknown_var copy = all.IsAssociatedTo(object)) copies.Append(copy);
  }
  // Holds every copy in the table, also those that came along unasked, whereas copies gets only
  // those of the listed objects.
  QORListValQORBaseUnknown_var made;
  for (const auto& pair : all.GetPairs()) made.Append(pair.copy);
  for (const QORBaseUnknown_var& copy : made)
    if (QORFeature* feature = QORFeature::Of(copy)) feature->Remap(all);  // to what was copied after it

  // WasAssociatedTo looks from the copy back to its source, the opposite way of IsAssociatedTo
  // above.
  for (const QORBaseUnknown_var& copy : made)
    if (QORIMechanicalTool_var(copy)) QORPartBuilder::AssociateCells(all.WasAssociatedTo(copy), copy, all);

  QORKeepFathers(all);

  // Shared by the two kinds that have no context; only the default branch hands on the one given.
  const auto exportData = [&](const auto& copy) { return copy->ExportData(all, nullptr); };
  switch (kind) {
    case ForGlobalCopy:
      return TellEach<QORIGlobalCopyIdentifierExportData>(made, exportData);
    case ForTolerancing:
      return TellEach<QORISCHTOLExportData>(made, exportData);
    default:
      return TellEach<QORIZphPDFExportData>(made, [&](const auto& copy) { return copy->ExportData(all, context); });
  }
}

HRESULT QORDrawingCommands::Upgrade(const QORIDrawing_var& drawing) {
  const QORISpecObject_var feature = drawing;
  if (!feature) return E_INVALIDARG;
  QORListValQORBaseUnknown_var dimensions;
  // Searches the container of the drawing by interface name; TellEach then asks each member for
  // the typed interface.
  feature->GetFeatContainer()->ListMembers("QORIDibUpgrade", dimensions);
  return TellEach<QORIDibUpgrade>(dimensions, [](const auto& dimension) { return dimension->Upgrade(); });
}

HRESULT QORDrawingCommands::Join(const QORIDrwDimSystem_var& system, const QORListValQORBaseUnknown_var& members) {
  if (!system) return E_INVALIDARG;
  constexpr unsigned char upToHalfTurn = 0;
  constexpr int associative = 1;
  // Asking for the base interface lets every member through that isn't null.
  const HRESULT joined = TellEach<QORBaseUnknown>(members, [&](const QORBaseUnknown_var& member) {
    // AddDimension wants somewhere to put the dimension; the handle is let go after each member.
    QORIDrwDimDimension_var taken;
    return system->AddDimension(member, taken.Receive(), nullptr, upToHalfTurn, associative);
  });
  // Members wait with their updates until all have come.
  if (const QORIDrwDimSystemMdl_var model = system) model->ReleaseMembersUpdate();
  constexpr int placeAndAlign = 3;
  // The layout is done even if a member failed to join, for the sake of the others. That failure
  // still comes before one of the update.
  const HRESULT updated = system->Update(placeAndAlign);
  return FAILED(joined) ? joined : updated;
}
