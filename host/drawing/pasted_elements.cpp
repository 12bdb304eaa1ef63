// What leaders, associative parts and 2D elements point at, what of a sketch comes along with a part of it, and where
// they, constraints, pictures, welding symbols, views and sheets go when they are pasted.
#include <algorithm>

#include "host/drawing/axis_lines.h"
#include "host/drawing/constraints.h"
#include "host/drawing/edit.h"
#include "host/drawing/elements_2d.h"
#include "host/drawing/toolboxes.h"
#include "host/drawing/view_data.h"
#include "host/drawing/visualization.h"
#include "host/features/copy_paste.h"
#include "host/features/feature_types.h"
#include "host/features/fields.h"
#include "host/runtime/error.h"
#include "interfaces/annotation.h"
#include "interfaces/connector.h"
#include "interfaces/dimension_system.h"

class QORElementOfDrawing : public QORImplements<QORIDrwElement> {
 public:
  HRESULT GetPointedElements(QORListValQORBaseUnknown_var&, QORListValQORBaseUnknown_var&) override { return S_OK; }
  HRESULT SetPointedElements(QORListValQORBaseUnknown_var&, QORListValQORBaseUnknown_var&) override {
    return E_NOTIMPL;
  }

 protected:
  [[noreturn]] static void RefuseOutsideViews() {
    QORError::Throw(new QORError("This can be pasted into a view only."), __FILE__, __LINE__);
  }
};

// ------------------------------------------------------------------------------------- Copies of a part of a sketch
//
// What happens to the original changes nothing in its copy, nor the other way round. So each link of a copy whose
// target wasn't selected is asked whether that comes along, is given up, or may still be measured.

namespace {

#define QOR_SKETCH_CONSTRAINTS "ConstraintDRW", "ConstraintDYS", "ConstraintHYB"

// Nobody selects the points that a curve ends at or is drawn about, nor those that a constraint has on curves, nor the
// connectors that lead a centre line to the part.
std::vector<QORISpecObject_var> ListOwnElements(const QORBaseUnknown_var& element) {
  const QORFields fields(element);
  std::vector<QORISpecObject_var> own;
  for (const char* link : {"StartPoint", "EndPoint", "Center"}) own.emplace_back(fields.GetObject(link));
  for (const QORBaseUnknown_var& tied : fields.GetObjects("elts"))
    if (QORI2DPointOnCurve_var(tied)) own.emplace_back(tied);
  for (const char* link : {"References", "ExtraReference"})
    for (const QORBaseUnknown_var& reference : fields.GetObjects(link))
      if (QORIDrwConnector_var(reference)) own.emplace_back(reference);
  std::erase(own, nullptr);
  return own;
}

// Returns those that were made now, with the points of curves.
std::vector<QORVar<QORFeature>> BringAlong(const QORBaseUnknown_var& element, QORBaseUnknown_Associations& copies,
                                           const QORFormat* format) {
  std::vector<QORVar<QORFeature>> made;
  std::size_t next = copies.GetPairs().size();
  if (const QORICutAndPastable_var source = element) source->Create(copies, format);
  for (; next < copies.GetPairs().size(); ++next) made.emplace_back(QORFeature::Of(copies.GetPairs()[next].copy));
  for (const QORVar<QORFeature>& copy : made) copy->Remap(copies);
  return made;
}

QORIView_var FindTargetView(const QORListValQORBaseUnknown_var* targets) {
  const auto* path = targets && targets->Size() ? QORCast<QORPathElement>((*targets)[1]) : nullptr;
  return path ? QORDftModelToolbox::FindView(path->GetElements()[path->GetElements().Size()]) : QORIView_var();
}

// Every view has the same axes. Null: the element is none of them.
QORBaseUnknown_var FindAxisLike(const QORBaseUnknown_var& element, const QORIView_var& view) {
  if (!element || !element->IsAKindOf("SketchElement") || QORIsDrawnElement(element)) return nullptr;
  QORBaseUnknown_var axes[3];
  view->GetSketch()->GetAxisSystem(axes[0], axes[1], axes[2]);
  for (const QORBaseUnknown_var& axis : axes)
    if (axis && axis->IsAKindOf(element->GetImpl()->IsA())) return axis;
  return nullptr;
}

}  // namespace

// Shared points bind a copied outline as they bind the original.
class QORSketchedElementCCP : public ObjectCCP_SPEC {
  QOR_CLASS(QORSketchedElementCCP, ObjectCCP_SPEC, QORCodeExtension, "SketchElement")
 public:
  int Create(QORBaseUnknown_Associations& copies, const QORFormat* format) override {
    for (const QORICutAndPastable_var own : ListOwnElements(GetImpl())) own->Create(copies, format);
    return ObjectCCP_SPEC::Create(copies, format);
  }
};
QOR_TIE(QORSketchedElementCCP, QORICutAndPastable)

// In another drawing, a copied line is based on the same lines of the part, but on nothing that stayed behind.
class QORCentreLineCCP : public QORSketchedElementCCP {
  QOR_CLASS(QORCentreLineCCP, QORSketchedElementCCP, QORCodeExtension, "DrwAxisLine", "DrwCenterLine")
 public:
  int Update(QORBaseUnknown_Associations& copies, const QORFormat* format,
             QORListValQORBaseUnknown_var* targets) override {
    const int result = QORSketchedElementCCP::Update(copies, format, targets);
    if (QORSpecIsClipSource(copies.GetTargetContainer())) return result;
    const QORFields fields(this);
    const auto stayedBehind = [&copies](const QORISpecObject_var& reference) {
      return reference && !(reference->GetFeatContainer() == copies.GetTargetContainer());
    };
    std::vector<QORBaseUnknown_var> references = fields.GetObjects("References");
    if (std::erase_if(references, stayedBehind)) {
      fields.Unset("References");
      for (const QORBaseUnknown_var& reference : references) fields.Append("References", reference);
    }
    if (stayedBehind(fields.GetObject("ExtraReference"))) fields.SetObject("ExtraReference", nullptr);
    return result;
  }
};
QOR_TIE(QORCentreLineCCP, QORICutAndPastable)

// Without its curve, the copy is a point like any other. One that came with its view stays as it is.
class QORPointOnCurveCCP : public QORSketchedElementCCP {
  QOR_CLASS(QORPointOnCurveCCP, QORSketchedElementCCP, QORCodeExtension, "2DPointOnCurve")
 public:
  int Update(QORBaseUnknown_Associations& copies, const QORFormat* format,
             QORListValQORBaseUnknown_var* targets) override {
    const int result = QORSketchedElementCCP::Update(copies, format, targets);
    const QORISpecObject_var copy = GetImpl();
    if (copy->GetFather() || copies.WasAssociatedTo(QORGetCurveOf(copy))) return result;
    // The clipboard keeps the place, whatever becomes of the curve, but nobody knows there who points at it.
    std::vector<double> place = QORDataOf(copy);
    if (place.empty()) {
      place.resize(2);
      if (FAILED(IDMPoint2D_var(copy)->GetPointData(place.data()))) return result;
    }
    if (QORSpecIsClipSource(copies.GetTargetContainer())) {
      QORFields(copy).SetReals("Data", place);
      return result;
    }
    const QORISpecObject_var point = QORFeatureCatalog::Create("2DPoint", copies.GetTargetContainer());
    QORFields(point).SetReals("Data", place);
    QORBaseUnknown_Associations replaced;
    replaced.AddAssociation(copy, point);
    for (const QORFeature::Pointer& pointer : QORFeature::Pointing(copy)) pointer.holder->Remap(replaced);
    copies.AddAssociation(copies.WasAssociatedTo(copy), point);
    QORDeleteFeature(copy);
    return result;
  }
};
QOR_TIE(QORPointOnCurveCCP, QORICutAndPastable)

// Measures what stayed behind, but doesn't move it.
class QORSketchConstraintCCP : public ObjectCCP_SPEC {
  QOR_CLASS(QORSketchConstraintCCP, ObjectCCP_SPEC, QORCodeExtension, QOR_SKETCH_CONSTRAINTS)
 public:
  int Update(QORBaseUnknown_Associations& copies, const QORFormat* format,
             QORListValQORBaseUnknown_var* targets) override {
    const int result = ObjectCCP_SPEC::Update(copies, format, targets);
    const QORICst_var constraint = GetImpl();
    for (const QORISpecObject_var& point : ListOwnElements(constraint))
      if (copies.IsAssociatedTo(QORGetCurveOf(point))) BringAlong(point, copies, format);
    QORFeature::Of(this)->Remap(copies);

    const QORIView_var view = FindTargetView(targets);
    int copied = 0, left = 0, place = 0;
    for (const QORBaseUnknown_var& element : constraint->GetElementList()) {
      ++place;
      const bool isCopied = static_cast<bool>(copies.WasAssociatedTo(element));
      if (QORIsFreeElement(element)) ++(isCopied ? copied : left);
      if (const auto axis = view && !isCopied ? FindAxisLike(element, view) : QORBaseUnknown_var())
        constraint->SetElement(place, axis);
    }
    if (copied && left) constraint->SetMode(QORCstVal_Mode_Measured);
    return result;
  }
};
QOR_TIE(QORSketchConstraintCCP, QORICutAndPastable)

// A copied detail view has the profile that it shows the inside of to itself. Nobody drew that there, so it isn't
// shown.
class QORDetailCCP : public ObjectCCP_SPEC {
  QOR_CLASS(QORDetailCCP, ObjectCCP_SPEC, QORCodeExtension, "Detail")
 public:
  int Update(QORBaseUnknown_Associations& copies, const QORFormat* format,
             QORListValQORBaseUnknown_var* targets) override {
    const int result = ObjectCCP_SPEC::Update(copies, format, targets);
    const QORFields fields(this);
    for (const QORBaseUnknown_var& element : fields.GetObjects("Profile"))
      if (!copies.WasAssociatedTo(element))
        for (const QORVar<QORFeature>& copy : BringAlong(element, copies, format)) {
          fields.Append("_FtrList", copy);
          QORFields(copy).SetInt("ShowMode", 0);
        }
    fields.Record().Remap(copies);
    const QORIView_var view = QORViewOf(GetImpl());
    if (!copies.WasAssociatedTo(fields.GetObject("Reference"))) fields.SetObject("Reference", view);
    return result;
  }
};
QOR_TIE(QORDetailCCP, QORICutAndPastable)

// An instance shows its detail. In another drawing, that comes along with it.
class QORDittoCCP : public ObjectCCP_SPEC {
  QOR_CLASS(QORDittoCCP, ObjectCCP_SPEC, QORCodeExtension, "DrwDitto")
 public:
  int Update(QORBaseUnknown_Associations& copies, const QORFormat* format,
             QORListValQORBaseUnknown_var* targets) override {
    const int result = ObjectCCP_SPEC::Update(copies, format, targets);
    const QORFields fields(this);
    const QORBaseUnknown_var detail = fields.GetObject("Reference");
    if (detail && QORISpecObject_var(detail)->GetFeatContainer() == copies.GetTargetContainer()) {
      fields.Unset("Copied");
      return result;
    }
    const bool isForClipboard = QORSpecIsClipSource(copies.GetTargetContainer());
    const QORBaseUnknown_var source = isForClipboard ? detail : fields.GetObject("Copied");
    if (!copies.LocateSource(source)) {
      const std::vector<QORVar<QORFeature>> made = BringAlong(source, copies, format);
      for (auto copy = made.rbegin(); copy != made.rend(); ++copy)  // parts before their owners
        if (const QORICutAndPastable_var pasted = *copy) pasted->Update(copies, format, targets);
    }
    const QORBaseUnknown_var copied = copies.IsAssociatedTo(source);
    fields.SetObject(isForClipboard ? "Copied" : "Reference", copied);
    if (!isForClipboard) fields.Unset("Copied");
    return result;
  }
};
QOR_TIE(QORDittoCCP, QORICutAndPastable)

class QORSketchedElement : public QORElementOfDrawing {
  QOR_CLASS(QORSketchedElement, QORBaseUnknown, QORCodeExtension, "SketchElement", "DrwAxisLine", "DrwCenterLine",
            QOR_SKETCH_CONSTRAINTS)
 public:
  // A constraint may be there already: its dimension takes it along. One without a dimension ties what lies there.
  void AdjustForPaste(QORISpecObject_var& target) override {
    const QORISpecObject_var element = GetImpl();
    const QORIView_var view = QORDftModelToolbox::FindView(target);
    if (QORICst_var(element) && !QORDftModelToolbox::IsUsed(element) && TiesElsewhere(view))
      QORError::Throw(new QORError("This can't be pasted without the elements that it ties."), __FILE__, __LINE__);
    const QORIDescendants_var members = view;
    std::vector<QORISpecObject_var> arriving = ListOwnElements(element);
    arriving.push_back(element);
    for (const QORISpecObject_var& each : arriving)
      if (!each->GetFather() && (!members || FAILED(members->Append(each)))) RefuseOutsideViews();
  }

 private:
  bool TiesElsewhere(const QORIView_var& view) const {
    return std::ranges::any_of(QORFields(this).GetObjects("elts"), [&view](const QORBaseUnknown_var& element) {
      const QORIView_var other = QORViewOf(element);
      return other && !(other == view);
    });
  }
};
QOR_TIE(QORSketchedElement, QORIDrwElement)

// What stands in a view beside its annotations, without being tied to anything.
class QORPastedSymbol : public QORElementOfDrawing {
  QOR_CLASS(QORPastedSymbol, QORBaseUnknown, QORCodeExtension, "AnnRasterImageStream", "AnnVectorImageStream",
            "DrwWelding", "DrwTable", "DrwArrow", "DrwPicture", "DrwAreaFill", "DrwOleSite")
 public:
  void AdjustForPaste(QORISpecObject_var& target) override {
    const QORIView_var view = QORDftModelToolbox::FindView(target);
    if (!view || FAILED(view->AddElement(GetImpl()))) RefuseOutsideViews();
    QORDoVisuConnections(GetImpl());
  }
};
QOR_TIE(QORPastedSymbol, QORIDrwElement)

namespace {

void PlaceDetail(const QORI2DDitto_var& instance, const QORISheet_var& sheet);

// What it shows came with it, so nobody adjusts that. Copies of texts are not drawn yet, and those of dimensions as if
// the view were as large as the part: it has its scale since it stands on the sheet.
void ConnectPastedView(const QORIView_var& view) {
  const QORIDrwAnnotationHolder_var holder = view->GetAnnotationHolder();
  QORListValQORBaseUnknown_var annotations, systems;
  if (holder) {
    holder->ListMembers("QORIDrwSubscriber", annotations);
    holder->ListMembers("QORIDrwDimSystem", systems);
  }
  for (const QORIDrwDimSystem_var system : systems) {
    QORDoVisuConnections(system);
    system->GetDimensions(annotations);
  }
  for (const QORIDrwSubscriber_var annotation : annotations) {
    QORDoVisuConnections(annotation);
    annotation->DoConnection();
  }
  QORTellPlaced(view);
  QORDoVisuConnections(view);
  QORListValQORBaseUnknown_var instances;
  if (holder) holder->ListMembers("QORI2DDitto", instances);
  for (const QORI2DDitto_var instance : instances) PlaceDetail(instance, view->GetSheet());
}

// Onto the sheet of its instance, when it came along with that.
void PlaceDetail(const QORI2DDitto_var& instance, const QORISheet_var& sheet) {
  const QORISpecObject_var detail = instance->GetReference();
  if (!detail || detail->GetFather()) return;
  QORFields(sheet).Append("_FtrList", detail);
  ConnectPastedView(detail);
}

}  // namespace

class QORPastedDitto : public QORPastedSymbol {
  QOR_CLASS(QORPastedDitto, QORPastedSymbol, QORCodeExtension, "DrwDitto")
 public:
  void AdjustForPaste(QORISpecObject_var& target) override {
    const QORIView_var view = QORDftModelToolbox::FindView(target);
    const QORISpecObject_var detail = QORI2DDitto_var(GetImpl())->GetReference();
    if (!view && detail && !detail->GetFather()) QORDeleteFeature(detail);
    QORPastedSymbol::AdjustForPaste(target);
    PlaceDetail(GetImpl(), view->GetSheet());
  }
};
QOR_TIE(QORPastedDitto, QORIDrwElement)

class QORPastedView : public QORElementOfDrawing {
  QOR_CLASS(QORPastedView, QORBaseUnknown, QORCodeExtension, "View", "ViewZph", "DrwDetail")
 public:
  // Onto the sheet, or the one that the target stands on.
  void AdjustForPaste(QORISpecObject_var& target) override {
    QORISheet_var sheet = target;
    if (const QORIDrawing_var drawing = target) sheet = drawing->GetCurrentSheet();
    const QORIView_var view = sheet ? QORIView_var() : QORDftModelToolbox::FindView(target);
    if (view) sheet = view->GetSheet();
    if (!sheet || FAILED(QORFields(sheet).Append("_FtrList", GetImpl())))
      QORError::Throw(new QORError("A view can be pasted onto a sheet only."), __FILE__, __LINE__);
    sheet->SetCurrentView(GetImpl());
    ConnectPastedView(GetImpl());
  }
};
QOR_TIE(QORPastedView, QORIDrwElement)

class QORPastedSheet : public QORElementOfDrawing {
  QOR_CLASS(QORPastedSheet, QORBaseUnknown, QORCodeExtension, "Sheet", "SheetZph")
 public:
  // Into the drawing that the target belongs to.
  void AdjustForPaste(QORISpecObject_var& target) override {
    const QORIDrawing_var drawing = QORDftModelToolbox::FindDrawing(target);
    if (FAILED(QORFields(drawing).Append("_FtrList", GetImpl())))
      QORError::Throw(new QORError("A sheet can be pasted into a drawing only."), __FILE__, __LINE__);
    QORFields(drawing).SetObject("CurrentSheet", GetImpl());
    QORDoVisuConnections(GetImpl());
    for (const QORIView_var view : QORFields(this).GetObjects("_FtrList"))
      if (view) ConnectPastedView(view);
  }
};
QOR_TIE(QORPastedSheet, QORIDrwElement)

// They tell of what their own view shows, so they come with it, never alone.
class QORPartOfView : public QORElementOfDrawing {
  QOR_CLASS(QORPartOfView, QORBaseUnknown, QORCodeExtension, "DrwThread", "DrwProjectionCallout", "DrwSectionCallout",
            "DrwDetailCallout")
 public:
  void AdjustForPaste(QORISpecObject_var&) override {
    QORError::Throw(new QORError("This can't be pasted without its view."), __FILE__, __LINE__);
  }
};
QOR_TIE(QORPartOfView, QORIDrwElement)

// Leaders and associative parts come with their annotation, never alone.
class QORPartOfAnnotation : public QORElementOfDrawing {
 public:
  void AdjustForPaste(QORISpecObject_var&) override {
    QORError::Throw(new QORError("A leader can't be pasted without its annotation."), __FILE__, __LINE__);
  }
};

class QORAssociativePartElement : public QORPartOfAnnotation {
  QOR_CLASS(QORAssociativePartElement, QORBaseUnknown, QORCodeExtension, "DrwAssociativePosition",
            "DrwAssociativeOrientation")
 public:
  HRESULT GetPointedElements(QORListValQORBaseUnknown_var& connectors, QORListValQORBaseUnknown_var& others) override {
    for (const char* link : {"Reference", "Second"}) {
      const QORBaseUnknown_var element = QORFields(this).GetObject(link);
      if (!element || QORIView_var(element)) continue;  // a view is not copied along with its annotations
      (QORIDrwConnector_var(element) ? connectors : others).Append(element);
    }
    return S_OK;
  }
};
QOR_TIE(QORAssociativePartElement, QORIDrwElement)

class QORLeaderElement : public QORPartOfAnnotation {
  QOR_CLASS(QORLeaderElement, QORBaseUnknown, QORCodeExtension, "DrwLeader")
 public:
  HRESULT GetPointedElements(QORListValQORBaseUnknown_var& connectors, QORListValQORBaseUnknown_var& others) override {
    for (const char* part : {"PointAssoc", "OrientAssoc"})
      if (const QORIDrwElement_var element = QORFields(this).GetObject(part))
        element->GetPointedElements(connectors, others);
    return S_OK;
  }
};
QOR_TIE(QORLeaderElement, QORIDrwElement)
