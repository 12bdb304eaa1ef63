/*
 * Helpers for copying and pasting annotations: they tell which formats are accepted, and find the
 * container of an object and the view to paste into.
 */
#include "library/QORAnnBase.m/LocalInterfaces/CopyFormats.h"

#include <algorithm>

#include "host/drawing/view.h"
#include "host/features/path_object.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"

bool CopyFormat::IsOneOf(const QORFormat* format, std::initializer_list<const char*> names) {
  return format && std::ranges::any_of(names, [format](const char* name) { return format->Match(name); });
}

bool CopyFormat::IsAccepted(const QORBaseUnknown* object, const QORFormat* format) {
  // A format that isn't native to the object is still accepted if it is one of these four.
  return QORDbiCCPToolbox::IsFormatNative(object->GetImpl(), format) == S_OK ||
         IsOneOf(format, {LayoutToDrawing, DrawingToLayout, TolerancingToDrawing, LeadersToDrawing});
}

QORIContainer_var CopyFormat::GetContainer(const QORBaseUnknown* object, const QORFormat* format) {
  const QORISpecObject_var feature = object;
  if (AnnMissing(format) || AnnMissing(feature)) return nullptr;
  const QORIContainer_var container = feature->GetFeatContainer();
  // Only a check; a null container goes back to the caller as it is.
  AnnMissing(container);
  return container;
}

QORIView_var CopyFormat::FindTargetView(const QORListValQORBaseUnknown_var* targets) {
  // The list counts from 1; without a target the view stays null.
  const QORISearchObject_var path = targets && targets->Size() ? (*targets)[1] : nullptr;
  QORIView_var view;
  const auto out = view.ReceiveAny();
  if (path) path->Search(out.iid, out.object);
  return view;
}
