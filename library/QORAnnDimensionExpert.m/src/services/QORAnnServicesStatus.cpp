// What is to be said about a dimension: what it follows, and whether it still can.
#include <algorithm>
#include <vector>

#include "host/drawing/constraints.h"
#include "host/drawing/elements_2d.h"
#include "host/features/document.h"
#include "host/features/spec_object.h"
#include "host/knowledge/formulas.h"
#include "host/part/part.h"
#include "host/runtime/error.h"
#include "interfaces/connector.h"
#include "interfaces/dimension.h"
#include "interfaces/kinds.h"
#include "interfaces/text.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"

namespace {

constexpr const char* StatusAttribute = "StatusAttr";  // their number, then the types
constexpr const char* MarkAttribute = "UpdateKO";

using Types = std::vector<int>;

bool Has(const Types& types, int type) { return std::find(types.begin(), types.end(), type) != types.end(); }
// Keeps each type once and in the order of its first arrival, on which the comparison in
// WriteTypes relies.
void Add(Types& types, int type) {
  if (!Has(types, type)) types.push_back(type);
}

Types ReadTypes(const QORISpecAttribute_var& status) {
  Types types;
  // The list counts from 1 and its first entry is the number of types. The smaller of the two
  // bounds keeps the reading inside the list: 3, 5, 9 claims three types but holds two, so 5 and 9
  // are read.
  const int count = std::min(status->GetInt(1), status->GetListSize() - 1);
  for (int i = 1; i <= count; ++i) Add(types, status->GetInt(i + 1));
  return types;
}
void WriteTypes(const QORISpecAttribute_var& status, const Types& types) {
  // Two types 5 and 9 are stored as 2, 5, 9, and no types as a single 0.
  Types wanted{static_cast<int>(types.size())};
  wanted.insert(wanted.end(), types.begin(), types.end());
  Types stored;
  for (int i = 1; i <= status->GetListSize(); ++i) stored.push_back(status->GetInt(i));
  // An unchanged list isn't written again, so a mere analysis leaves the attribute untouched.
  if (stored == wanted) return;
  // The old list has to be emptied first, as the numbers are then set one after the other without
  // an index.
  status->Unset();
  for (const int number : wanted) status->SetInt(number);
}

bool IsElsewhere(const QORBaseUnknown_var& dimension, const QORIDimCst_var& constraint) {
  const QORILinkableObject_var own = dimension, measured = constraint;
  // Without both documents to compare, the answer is no, and the dimension isn't taken as
  // drivable.
  if (!own || !measured || !QORISpecObject_var(constraint)) return false;
  const QORDocument *document = own->GetDocument(), *other = measured->GetDocument();
  return document && other && document != other;
}

struct Parents {
  bool areThere = true;  // as far as they were looked at
  bool areNone = true;
  int worst = DimParentUnreadable;  // DimParentItem, DimParentConverted, or this
};

Parents ExamineParents(const QORIDimCst_var& constraint) {
  Parents parents;
  QORBaseUnknown_var elements[3];
  constraint->GetElements(nullptr, &elements[0], &elements[1], &elements[2]);
  const int kind = constraint->GetCstType();
  // A chamfer of this kind is examined with all three elements; for others the expected number
  // counts, cut to the three that the array holds.
  const int count = kind == CstChamfer3 ? 3 : QORAnnServices::GetExpectedNbParents(kind, DrwDimNoType);
  for (int i = 0; i < std::min(count, 3); ++i) {
    // An element that the constraint doesn't return is passed over, not counted as gone: areThere
    // stays true, and if none is returned, areNone does too.
    if (!elements[i]) continue;
    parents.areNone = false;
    const int state = QORDrwDimServices::IsParentAvailable(elements[i]);
    if (state == DimParentGone) parents.areThere = false;
    if (state == DimParentItem || state == DimParentConverted) parents.worst = state;
    // Once an element is gone and another state has been noted, the loop can stop; areNone is
    // already false by then.
    if (!parents.areThere && parents.worst != DimParentUnreadable) break;
  }
  return parents;
}

Types AnalyseDimension(const QORIDrwDimDimension_var& dimension, const QORIDimCst_var& constraint) {
  const QORIDrwDimDimensionMdl_var model = dimension;
  // Without the model interface the dimension counts as one without geometry, and is therefore
  // reported as isolated below.
  const int strength = model ? model->GetCreationType() : DimStrengthNoGeom;
  Types types;
  if (strength == GenStrong && IsElsewhere(dimension, constraint)) Add(types, Dim3DDrivable);
  if (strength == FeatStrong) Add(types, dat3DFeatureDim);

  // Without a constraint the defaults stand: areThere is true, so the lack of one doesn't by
  // itself make the dimension impossible to update.
  const Parents parents = constraint ? ExamineParents(constraint) : Parents();
  if (constraint) {
    constexpr int anyHidden = 1;
    if (QORAnnServices::IsDimOnHideGeometry(dimension, nullptr, nullptr, nullptr, anyHidden) == S_OK)
      Add(types, datDimOnHideGeom);
    if (strength == IntWeak && parents.areNone) Add(types, UnUpdatableDim);
    if (parents.worst == DimParentItem) Add(types, DimOnGenItems);
    if (parents.worst == DimParentConverted)
      Add(types, strength == Furtive3DGeomWeak ? DimOnGenItems
                 : strength == Furtive3DGeomKO ? UnUpdatableDim
                                               : datIsolatedDim);
  }
  if (strength == DimStrengthNoGeom) Add(types, datIsolatedDim);
  // The mark is asked for here as well, because GetAnalysisType replaces the types that it has
  // gathered by those of this analysis.
  if (QORAnnServices::GetUpdateMark(dimension) > 0 || !parents.areThere) Add(types, UnUpdatableDim);

  const QORIDrwDimValue_var value = dimension->GetValue();
  const QORIDrwDimFakeComponent_var fake = value ? value->GetFakeComponent() : QORIDrwDimFakeComponent_var();
  if (fake && fake->GetFakeMode()) Add(types, FakeDim);
  int measuring = DrwDimNoMeasure, representation = DrwDimNoRep;
  if (model) model->GetMeasuringRepresentationModes(&measuring, &representation);
  if (measuring == DrwDimTrueDimMeasure || dimension->GetDimensionType() == DrwDimFillet) Add(types, TrueDim);

  if (QORI2DConstraint_var(constraint) || QORI2DHybConstraint_var(constraint)) {
    const QORIContainer_var own = QORISpecObject_var(dimension)->GetFeatContainer();
    // Driving means that the 2D constraint lives in the same container as the dimension; two
    // missing containers don't count as the same.
    if (own && own == QORISpecObject_var(constraint)->GetFeatContainer()) Add(types, DrivingDim);
  }
  return types;
}

// A constraint whose part can't be asked counts as up to date.
bool IsOutOfDate(const QORISpecObject_var& constraint) {
  if (!constraint) return false;
  try {
    // That of a part is brought up to date with the feature that it belongs to.
    const QORISpecObject_var father =
        QORIDimConstraint_var(constraint) ? constraint->GetFather() : QORISpecObject_var();
    return !(father ? father : constraint)->IsUpToDate(nullptr);
  } catch (const QORError::ThrowSmartPtr&) {
    // With this answer StoreTypes lets go of Dim3DDrived, just as it does when there is no
    // constraint.
    return false;
  }
}

// May add to the types of the caller too, so that what GetAnalysisType returns agrees with what is
// stored.
void StoreTypes(const QORISpecObject_var& feature, const QORIDimCst_var& constraint, Types& types) {
  // The old list must be read before WriteTypes replaces it: AnalyseDimension never yields
  // Dim3DDrived, so the stored list is the one place from which it can be carried over.
  QORISpecAttribute_var status = feature->GetAttribute(StatusAttribute);
  if (!status) {
    status = feature->AddAttribute(StatusAttribute, tk_list, tk_integer, sp_OUT);
    if (!status) return;
  } else if (Has(ReadTypes(status), Dim3DDrived)) {
    // A value that was set in the drawing counts as set until the part has taken it over.
    if (IsOutOfDate(constraint)) Add(types, Dim3DDrived);
  }
  WriteTypes(status, types);
}

// Nobody keeps such a text true: a dimension that it quotes is lost, or gone. It may quote a parameter of a user in
// place of that, which has a formula of its own.
bool QuotesWhatIsLost(const QORIDrwSimpleText_var& text) {
  const QORISpecAttribute_var pieces = text ? text->GetSubTextList() : QORISpecAttribute_var();
  std::vector<QORINzkRelation_var> formulas;
  for (int i = 1; pieces && i <= pieces->GetListSize(); ++i)
    if (const QORIDrwSubText_var piece = text->GetSubText(i))
      if (const QORINzkRelation_var formula = piece->GetLitteralFormula()) formulas.push_back(formula);
  // Goes by index because the list grows inside the loop. If a text quotes a value that formula F
  // computes from B, F is appended while the value is examined, and B is looked at when F has its
  // turn.
  for (std::size_t i = 0; i < formulas.size(); ++i) {
    QORListValQORBaseUnknown_var values;
    formulas[i]->GetParameters(values);
    if (QORNzk_HasLostParameter(formulas[i])) return true;
    for (const QORISpecObject_var value : values) {
      const QORIDrwDimDimension_var dimension = value->GetFather();
      QORRawCollint types;
      // Reads the stored types where there are some; a dimension without them is analysed, and its
      // types are stored on the way.
      if (dimension) QORAnnServices::GetAnalysisType(dimension, types, QORAnnServices::ReadStatus);
      if (types.Locate(UnUpdatableDim)) return true;
      const QORINzkParm_var parameter = value;
      if (parameter && !parameter->IsReadOnly()) continue;  // no formula drives it, and a thousand notes may quote it
      QORListValQORISpecAttribute_var links;
      value->ListPointing(links);
      for (const QORISpecAttribute_var& link : links) {
        const QORINzkRelation_var formula = link->GetOwner();
        // A formula that merely uses the value points to it as well; only the one whose output it
        // is leads on to what the value depends on.
        const bool isDriving = formula && formula->GetOutput() == value;
        // Formulas already in the list aren't added again, which also ends the search when
        // formulas depend on each other in a circle.
        if (isDriving && std::ranges::find(formulas, formula) == formulas.end()) formulas.push_back(formula);
      }
    }
  }
  return false;
}

}  // namespace

HRESULT QORAnnServices::GetAnalysisType(const QORBaseUnknown_var& element, QORRawCollint& result, int analysis) {
  const QORISpecObject_var feature = element;
  const QORISpecAttribute_var status = feature ? feature->GetAttribute(StatusAttribute) : QORISpecAttribute_var();
  const QORIDrwDimDimension_var dimension = element;
  Types types;
  if (GetUpdateMark(feature) > 0) Add(types, UnUpdatableDim);
  // Stored types are used only on request and if the attribute exists; in other cases the element
  // is analysed anew and the result stored.
  if (analysis == ReadStatus && status) {
    for (const int type : ReadTypes(status)) Add(types, type);
  } else {
    const QORIDimCst_var constraint = dimension ? dimension->GetDimCst() : QORIDimCst_var();
    if (dimension)
      types = AnalyseDimension(dimension, constraint);
    else
      Add(types, QORIDrwAnnBroken_var(element) ? BrokenDim : Basic);
    if (feature) StoreTypes(feature, constraint, types);
  }
  // Comes after the storing, so this finding isn't kept in the attribute but is worked out at each
  // call, also when the types are merely read.
  if (QuotesWhatIsLost(element)) Add(types, UnUpdatableDim);
  result = {};
  for (const int type : types) result.Append(type);
  return S_OK;
}

HRESULT QORAnnServices::Set3DHasBeenDriven(const QORBaseUnknown_var& element) {
  const QORISpecObject_var feature = element;
  const QORISpecAttribute_var status = feature ? feature->GetAttribute(StatusAttribute) : QORISpecAttribute_var();
  Types types = status ? ReadTypes(status) : Types();
  // Goes by the stored types alone, without an analysis: an element whose status was never stored
  // is refused like one that can't be driven.
  if (!Has(types, Dim3DDrivable)) return E_FAIL;
  // StoreTypes keeps this type through later analyses for as long as the constraint is out of
  // date.
  Add(types, Dim3DDrived);
  WriteTypes(status, types);
  if (const QORIDrwDimDimensionMdl_var model = element) model->Build(DrwOriginGenerated);
  return S_OK;
}

int QORAnnServices::GetUpdateMark(const QORISpecObject_var& annotation) {
  const QORISpecAttribute_var mark = annotation ? annotation->GetAttribute(MarkAttribute) : QORISpecAttribute_var();
  // No annotation and no mark both read as 0, which the callers here take as unmarked, since they
  // test for more than 0.
  return mark ? mark->GetInt() : 0;
}

void QORAnnServices::SetUpdateMark(const QORISpecObject_var& annotation, int mark) {
  const QORISpecAttribute_var stored =
      annotation ? annotation->AddAttribute(MarkAttribute, tk_integer, sp_NEUTRAL) : QORISpecAttribute_var();
  if (!AnnMissing(stored)) stored->SetInt(mark);
  QORRawCollint types;
  // The stored types are renewed at once, so that they agree with the new mark.
  GetAnalysisType(annotation, types, Recompute);
}

void QORAnnServices::RemoveUpdateMark(const QORISpecObject_var& annotation) {
  // Without a mark there is nothing to undo, and the analysis is spared.
  if (!annotation || !annotation->GetAttribute(MarkAttribute)) return;
  annotation->RemoveAttribute(MarkAttribute);
  QORRawCollint types;
  // Must follow the removal and must recompute: the stored types may still hold UnUpdatableDim
  // because of the mark, and reading them would only repeat it.
  GetAnalysisType(annotation, types, Recompute);
}
