/*
 * Converts the annotations of a container when its drafting standard is replaced. BeforeImport
 * must run while the old standard is still in place: it stores in old_ what can't be read later,
 * such as thicknesses, frames and the text boxes of dimension systems. AfterImport takes that
 * record, converts annotations first, then redraws arrows and threads, and goes on to dimension
 * systems and weldings. Members are handled one by one, so that a thrown QORError costs only the
 * member concerned.
 */
#include "library/QORAnnStyle.m/LocalInterfaces/QORDftLegacyStdImportOp.h"

#include <algorithm>
#include <utility>

#include "host/drawing/axis_lines.h"
#include "host/drawing/thread.h"
#include "host/drawing/toolboxes.h"
#include "host/drawing/visualization.h"
#include "host/features/document.h"
#include "host/features/postponed.h"
#include "host/runtime/error.h"
#include "interfaces/annotation.h"
#include "interfaces/dimension_system.h"
#include "interfaces/kinds.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnConstants.h"

namespace {

// Frames are matched only when this version is crossed: BeforeImport lists them for an older
// standard, and ConvertAnnotations uses them if the new one has reached it.
constexpr int FirstVersionWithNamedFrames = 190;

QORUnicodeString ReadText(const QORIDrwStandard_var& standard, const char* path, const char* otherwise) {
  QORUnicodeString text;
  return standard && SUCCEEDED(standard->GetStringValue(path, 1, text)) ? text : otherwise;
}

// An element of another maker gives way to the one that takes its place.
bool Migrate(const QORBaseUnknown_var& element) {
  // True means that a replacement was made and the old element deleted, so the caller must not
  // build it any more. In all other cases the element is still treated as present.
  const QORIDrwMigrate_var migrating = element;
  void* made = nullptr;
  if (!migrating || FAILED(migrating->Migrate(IID_QORBaseUnknown, &made))) return false;
  // Migrate hands out a raw pointer; adopting it makes sure that its reference is released.
  const auto owner = QORBaseUnknown_var::Adopt(static_cast<QORBaseUnknown*>(made));
  return SUCCEEDED(QORDftModelToolbox::DeleteSpec(element));
}

bool IsTextOfTable(const QORBaseUnknown_var& annotation) {
  const QORISpecObject_var feature = annotation;
  return QORIDrwText_var(annotation) && feature && QORIDftTable_var(feature->GetFather());
}

// One that can't be converted stays as it was, and the others follow.
template <class Convert>
void TryTo(Convert convert) {
  // Only errors of this kind are held back; other exceptions leave the import.
  try {
    convert();
  } catch (const QORError::ThrowSmartPtr&) {
    AnnUnexpectedError("QORDftLegacyStdImportOp::AfterImport");
  }
}
template <class Itf, class Convert>
void ForEach(const QORListValQORBaseUnknown_var& members, Convert convert) {
  // Members without the wanted interface are passed over, and each has its own TryTo.
  for (const QORBaseUnknown_var& member : members)
    TryTo([&] {
      if (const QORVar<Itf> element = member) convert(element);
    });
}

std::vector<QORMathPoint2D> ListValueCorners(const QORIDrwDimSystem_var& system) {
  QORListValQORBaseUnknown_var members;
  system->GetDimensions(members);
  std::vector<QORMathPoint2D> corners;
  for (const QORIDrwAnnotationComponent_var member : members) {
    QORMathPoint2D box[4];
    if (member) member->GetTextBox(box[0], box[1], box[2], box[3]);
    // Four points are added for each dimension, even if it has no text box to give: three
    // dimensions always make twelve points. So the lists from before and after can be compared
    // point by point.
    corners.insert(corners.end(), std::begin(box), std::end(box));
  }
  return corners;
}

// Members fall in line where their values need other room now. Else one that was put aside stays there.
void LineUpForValues(const QORIDrwDimSystem_var& system, const std::vector<QORMathPoint2D>& formerCorners) {
  const auto isNear = [](const QORMathPoint2D& a, const QORMathPoint2D& b) {
    return a.DistanceTo(b) < GetDrwTolerance(DrwLength);
  };
  const QORIDrwDimLineUp_var layout = system;
  // Lists of different length are unequal too, so a system that gained or lost a dimension is also
  // lined up.
  if (layout && !std::ranges::equal(ListValueCorners(system), formerCorners, isNear)) layout->LineUp(nullptr);
}

}  // namespace

QORListValQORBaseUnknown_var QORDftLegacyStdImportOp::ListMembers(const char* interfaceName) const {
  QORListValQORBaseUnknown_var members;
  GetDftContainer()->ListMembers(interfaceName, members);
  return members;
}

HRESULT QORDftLegacyStdImportOp::BeforeImport() {
  const QORIDrwStandard_var standard = GetDrwStandard();
  const QORIDftAnnDataFromStd_var data = standard;
  // Emptied first: if this fails, AfterImport finds no record and refuses, instead of converting
  // with data from an earlier import.
  old_.reset();
  if (AnnMissing(data)) return E_UNEXPECTED;
  ReplacedStandard old;
  old.parent = data->GetStandardName();
  old.version = data->GetStandardVersion();
  if (old.version < FirstVersionWithNamedFrames) old.frames = ListStandardFrames(*data);
  // The standard counts from 1, the array from 0. A thickness that can't be read is kept as 0.
  for (int i = 0; i < ReplacedStandard::ThicknessCount; ++i)
    if (FAILED(standard->GetDoubleValue("LineThickness.mm", i + 1, &old.thicknesses[i]))) old.thicknesses[i] = 0;
  standard->GetIntegerValue("Dimension.CUMLTxtReference", 1, &old.cumulatedTextReference);
  standard->GetDoubleValue("Dimension.CUMLExtLTxtVPos", 1, &old.cumulatedTextPosition);
  old.welding = ReadWeldingStandard(data);
  ForEach<QORIDrwDimSystem>(ListMembers("QORIDrwDimSystem"), [&](const QORIDrwDimSystem_var& system) {
    old.systems.push_back({system, ListValueCorners(system)});
  });
  old_ = std::move(old);
  return S_OK;
}

HRESULT QORDftLegacyStdImportOp::AfterImport() {
  const QORIDrwStandard_var standard = GetDrwStandard();
  const QORIDftAnnDataFromStd_var data = standard;
  if (AnnMissing(data)) return E_UNEXPECTED;
  // Has to come before the first reading below, so that no values cached from the replaced
  // standard are used.
  data->ResetCache();
  // Taking the record out empties old_ whatever follows, so each AfterImport needs a BeforeImport
  // of its own.
  const std::optional<ReplacedStandard> old = std::exchange(old_, std::nullopt);
  if (AnnFails(old.has_value()) || AnnMissing(GetDftContainer())) return E_UNEXPECTED;

  ConvertAnnotations(*old, data);
  const auto redraw = [](const QORBaseUnknown_var& element) { QORDfsVisuEventsToolbox::DispatchModify(element); };
  ForEach<QORIDftArrow>(ListMembers("QORIDftArrow"), redraw);
  ForEach<QORIDrwThread>(ListMembers("QORIDrwThread"), redraw);
  for (const ReplacedStandard::System& each : old->systems)
    TryTo([&] {
      // A failed conversion doesn't keep the system from being lined up. The order matters: the
      // corners are compared after everything that may move the values.
      AnnFails(SUCCEEDED(ConvertCumulatedSystem(*old, standard, each.system)));
      LineUpForValues(each.system, each.valueCorners);
    });
  const WeldingStandard welding = ReadWeldingStandard(data);
  ForEach<QORIDftWelding>(ListMembers("QORIDftWelding"),
                          [&](const QORIDftWelding_var& each) { ConvertWelding(each, old->welding, welding); });
  return S_OK;
}

void QORDftLegacyStdImportOp::ConvertAnnotations(const ReplacedStandard& old, const QORIDftAnnDataFromStd_var& data) {
  // The scope ends with this method, before AfterImport turns to the systems themselves.
  const QORPostponed::Scope once;  // each member would lay out its whole system anew
  const QORIDrwStandard_var standard = data;
  const QORUnicodeString parent = data->GetStandardName();
  const bool doesMigrate = ReadText(standard, "General.StandardUpdateMigration", "No") == "Yes";
  FrameNames frames;
  if (!old.frames.empty() && data->GetStandardVersion() >= FirstVersionWithNamedFrames)
    frames = MatchFrames(old.frames, ListStandardFrames(*data));

  // Listed once for both passes, as the second may delete members and make new ones.
  const QORListValQORBaseUnknown_var annotations = ListMembers("QORIDrwAnnotationComponent");
  // All orientations and frames are settled in a pass of their own, before the first dimension is
  // converted or text is built.
  ForEach<QORIDrwAnnotationComponent>(annotations, [&](const QORIDrwAnnotationComponent_var& annotation) {
    AlignUprightOrientation(annotation);
    RenameFrame(annotation, frames);
  });
  ForEach<QORIDrwAnnotationComponent>(annotations, [&](const QORIDrwAnnotationComponent_var& annotation) {
    // Dimensions are converted and never migrated. Texts in tables are neither migrated nor built
    // here; others are built unless a replacement has taken over.
    if (const QORIDrwDimDimension_var dimension = annotation)
      ConvertDimension(old, standard, parent, dimension);
    else if (!IsTextOfTable(annotation) && !(doesMigrate && Migrate(annotation)))
      annotation->Build();
  });
}

// ---- Its factory on the containers of drawings and annotated parts

class QORExtIDftLegacyStdImportOpFactory : public QORImplements<QORIDftLegacyStdImportOpFactory> {
  QOR_CLASS(QORExtIDftLegacyStdImportOpFactory, QORIDftLegacyStdImportOpFactory, QORInterfaceExtension, "QORDrwCont",
            "QORZphCont", "QORPrtCont")

 public:
  // The new operation passes to the caller; without a container there is none and the result is
  // null.
  QORDftStdImportOp* CreateOperation() override {
    const QORIContainer_var drawing = GetImpl();
    return AnnMissing(drawing) ? nullptr : new QORDftLegacyStdImportOp(drawing);
  }
};
QOR_BOA(QORExtIDftLegacyStdImportOpFactory, QORIDftLegacyStdImportOpFactory)
