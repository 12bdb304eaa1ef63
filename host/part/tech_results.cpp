/*
 * Answers questions about holes, threads, patterns and technological results by reading the named
 * fields of the features behind them. The extension classes hold no data of their own, so each
 * call sees the present values. The services start from a tool or from the root of a part, go
 * through its results by label, and hand back the first match or a list of them. Results share one
 * feature type and are told apart by the number in their field Kind, while holes and threads that
 * are features have types of their own.
 */
#include "host/part/tech_results.h"

#include <algorithm>

#include "host/part/tool.h"
#include "interfaces/annotation.h"

// --------------------------------------------------------------------------------------------------- Results of a tool

namespace {

// These numbers are compared with the field Kind, so they can't be reordered without changing what
// is written there.
enum ResultKind { HoleResult = 0, ThreadResult = 1, UserFeatureResult = 2 };

// The kind is a template argument so that each kind yields a plain function of one parameter,
// which the class declarations below can name as their condition.
template <ResultKind kind>
int IsOfKind(QORBaseUnknown* object) {
  return QORFields(object).GetInt("Kind") == kind;
}

// Tells a missing field from an empty or zero one: without a value it returns E_FAIL and leaves
// the output untouched. Text is read for QORUnicodeString, a real number for other types.
template <class T>
HRESULT Read(const QORBaseUnknown* object, const char* name, T& value) {
  const QORFields fields(object);
  if (!fields.IsValued(name)) return E_FAIL;
  if constexpr (std::is_same_v<T, QORUnicodeString>)
    value = fields.GetText(name);
  else
    value = fields.GetReal(name);
  return S_OK;
}

}  // namespace

// The label serves as both name and alias. SetAlias therefore changes what FindResults matches,
// and a result is found under its new label from then on. GetName fails where no label is set,
// while GetAlias has no way to report that.
class QORTechResExt : public QORImplements<QORITerTechRes, QORITerTechResBase, QORIAlias> {
  QOR_CLASS(QORTechResExt, QORBaseUnknown, QORCodeExtension, "PrtTechRes")
 public:
  HRESULT GetName(QORUnicodeString& name) override { return Read(this, "Label", name); }
  void SetAlias(const QORUnicodeString& alias) override { QORFields(this).SetText("Label", alias); }
  QORUnicodeString GetAlias() override { return QORFields(this).GetText("Label"); }
  HRESULT GetAxis(const QORUnicodeString& name, QORMathAxis& axis) override {
    const std::vector<double> c = QORFields(this).GetReals("Axis");
    // Twelve numbers are needed: 0 to 2, 3 to 5 and 6 to 8 are the three directions, and 9 to 11
    // the origin. An empty name asks for the axis whatever the label is.
    if (c.size() != 12 || !(name == "" || name == QORFields(this).GetText("Label"))) return E_FAIL;
    axis = {QORMathPoint(&c[9]), QORMathVector(&c[0]), QORMathVector(&c[3]), QORMathVector(&c[6])};
    return S_OK;
  }
};
QOR_TIE(QORTechResExt, QORITerTechRes, QORITerTechResBase, QORIAlias)

class QORTechResThreadExt : public QORImplements<QORIPrtTechResThread> {
  QOR_CLASS(QORTechResThreadExt, QORBaseUnknown, QORCodeExtension, {"PrtTechRes", IsOfKind<ThreadResult>})
 public:
  HRESULT GetDiameter(double& diameter) override { return Read(this, "Diameter", diameter); }
  HRESULT GetDepth(double& depth) override { return Read(this, "Depth", depth); }
  // Unlike the other methods here it doesn't report a missing field; any number but 0 becomes 1.
  HRESULT GetKeyFlag(unsigned char& flag) override {
    flag = QORFields(this).GetInt("KeyFlag") != 0;
    return S_OK;
  }
  HRESULT GetKeyText(QORUnicodeString& text) override { return Read(this, "KeyText", text); }
  HRESULT GetDescription(QORUnicodeString& text) override { return Read(this, "Description", text); }
};
QOR_TIE(QORTechResThreadExt, QORIPrtTechResThread)

class QORTechResHoleExt : public QORImplements<QORIPrtTechResHole> {
  // There is nothing to ask: that a result answers this interface at all tells that its Kind is 0.
  QOR_CLASS(QORTechResHoleExt, QORBaseUnknown, QORCodeExtension, {"PrtTechRes", IsOfKind<HoleResult>})
};
QOR_TIE(QORTechResHoleExt, QORIPrtTechResHole)

class QORTechResUserFeatureExt : public QORImplements<QORIPrtTechResUserFeature> {
  QOR_CLASS(QORTechResUserFeatureExt, QORBaseUnknown, QORCodeExtension, {"PrtTechRes", IsOfKind<UserFeatureResult>})
};
QOR_TIE(QORTechResUserFeatureExt, QORIPrtTechResUserFeature)

// ------------------------------------------------------------------------------------------------------------ Services

namespace {

std::vector<QORBaseUnknown_var> ToolsOf(QORDocument* part) {
  const QORISpecObject_var root = QORPartBuilder::GetRoot(part);
  return QORFields(root).GetObjects("Tools");
}

// The results of a tool that have this label.
std::vector<QORITerTechResBase_var> FindResults(const QORBaseUnknown* tool, const QORUnicodeString& label) {
  std::vector<QORITerTechResBase_var> found;
  // The order of the field is kept, so where labels occur twice, callers that take the first match
  // get the one listed first.
  for (const QORBaseUnknown_var& result : QORFields(tool).GetObjects("Results"))
    if (QORFields(result).GetText("Label") == label) found.emplace_back(result);
  return found;
}

}  // namespace

class QORTerDocumentExt : public QORImplements<QORITerDocument> {
  QOR_CLASS(QORTerDocumentExt, QORBaseUnknown, QORCodeExtension, "QORPart")
 public:
  HRESULT ListBodies(QORIUnknownList** bodies) override {
    if (!bodies) return E_INVALIDARG;
    *bodies = new QORIUnknownListImpl;
    int count = 0;
    // The count goes up after each use, so three tools get the positions 0, 1 and 2 in the order
    // of the field. A part without tools yields an empty list, not a null one.
    for (const QORBaseUnknown_var& tool : ToolsOf(QORCast<QORDocument>(GetImpl()))) (*bodies)->Add(count++, tool);
    return S_OK;
  }
};
QOR_TIE(QORTerDocumentExt, QORITerDocument)

class QORTechResList : public QORImplements<QORIListQORITerTechRes> {
  QOR_CLASS(QORTechResList, QORBaseUnknown, QORImplementation)
 public:
  HRESULT Count(int* count) override {
    if (!count) return E_INVALIDARG;
    *count = static_cast<int>(results_.size());
    return S_OK;
  }
  // With three results the indices 0 to 2 are valid; 3 or -1 gives E_INVALIDARG and leaves the
  // output as it was.
  HRESULT Item(int index0, QORITerTechResBase_var& result) override {
    if (index0 < 0 || index0 >= static_cast<int>(results_.size())) return E_INVALIDARG;
    result = results_[index0];
    return S_OK;
  }
  // Takes what it is given, without a test for null or for duplicates.
  HRESULT Add(const QORITerTechResBase_var& result) override {
    results_.push_back(result);
    return S_OK;
  }

 private:
  std::vector<QORITerTechResBase_var> results_;
};

QORIListQORITerTechRes_var QORCreateQORIListQORITerTechRes() {
  return QORVar<QORTechResList>::Adopt(new QORTechResList);
}

// One class serves both interfaces. It has no fields, so the objects that the two functions below
// create share nothing and can be used in any order.
class QORTechResServices : public QORImplements<QORITerTechnoResultServices, QORIDrwTechnoResultServices> {
  QOR_CLASS(QORTechResServices, QORBaseUnknown, QORImplementation)
 public:
  HRESULT ListByLabel(const QORITerTechResBody_var& body, const char* label,
                      const QORIListQORITerTechRes_var& results) override {
    if (!body || !label || !results) return E_INVALIDARG;
    // A label that isn't found is no error: the list stays as it was and the call still succeeds.
    // A second call with the same list adds the results once more.
    for (const QORITerTechResBase_var& result : FindResults(body, label)) results->Add(result);
    return S_OK;
  }
  // A label alone may stand for several results. If the old one is a thread labelled A, and the
  // new body lists a hole A and then a thread A, the hole is passed over because its Kind is 0 and
  // not 1.
  HRESULT Reconcile(const QORITerTechResBase_var& oldResult, const QORITerTechResBody_var& newBody,
                    const QORISpecObject_var&, QORBaseUnknown_var& newResult) override {
    if (!oldResult || !newBody) return E_INVALIDARG;
    const QORFields old(oldResult);
    for (const QORITerTechResBase_var& result : FindResults(newBody, old.GetText("Label")))
      if (QORFields(result).GetInt("Kind") == old.GetInt("Kind")) {
        newResult = result;
        return S_OK;
      }
    return E_FAIL;
  }
  HRESULT FindByName(const QORUnicodeString& name, const QORIProduct_var& product,
                     QORISpecObject_var& result) override {
    // A missing product and one without a representation end alike, in E_FAIL.
    const QORILinkableObject_var part = product ? product->GetRepresentation() : nullptr;
    if (!part) return E_FAIL;
    // Tools are searched in the order of the part, so the first that has the label wins, whatever
    // the kind of its result.
    for (const QORBaseUnknown_var& tool : ToolsOf(part->GetDocument()))
      for (const QORITerTechResBase_var& found : FindResults(tool, name)) {
        result = found;
        return S_OK;
      }
    return E_FAIL;
  }
};

QORITerTechnoResultServices_var QORCreateQORITerTechnoResultServices() {
  return QORVar<QORTechResServices>::Adopt(new QORTechResServices);
}
QORIDrwTechnoResultServices_var QORCreateQORIDrwTechnoResultServices() {
  return QORVar<QORTechResServices>::Adopt(new QORTechResServices);
}

// --------------------------------------------------------------------------------------------------------------- Holes

namespace {

void ReadPlace(const QORBaseUnknown* feature, QORMathPoint& origin, QORMathDirection& direction) {
  const std::vector<double> o = QORFields(feature).GetReals("Origin"), d = QORFields(feature).GetReals("Direction");
  // Both are set or neither: unless each field has exactly three numbers, the caller keeps the
  // values it passed in. Callers that need to notice this must set them beforehand.
  if (o.size() != 3 || d.size() != 3) return;
  origin = QORMathPoint(o.data());
  direction = QORMathVector(d.data());
}

}  // namespace

class QORPartHole : public QORImplements<QORIPrtHole, QORINewHole, QORICounterBoredHole> {
  QOR_CLASS(QORPartHole, QORBaseUnknown, QORCodeExtension, "PrtHole")
 public:
  QORMathTransformation GetTransformation() override { return {}; }
  int GetType() override { return 1; }
  double GetDiameter() override { return QORFields(this).GetReal("Diameter"); }
  // The stored depth includes the counterbore. A depth of 30 with a counterbore of 8 leaves 22; a
  // counterbore deeper than the whole gives 0 and not a negative depth.
  double GetDepth() override { return std::max(0.0, QORFields(this).GetReal("Depth") - GetCounterboreDepth()); }
  void GetPosition(QORMathPoint& origin, QORMathDirection& direction) override { ReadPlace(this, origin, direction); }
  void GetModes(int& first, int& second) override {
    constexpr int counterbored = 2, simple = 0;
    // The depth of the counterbore alone decides the mode, so a field of 0 counts as a simple
    // hole.
    first = GetCounterboreDepth() > 0 ? counterbored : simple;
    second = 0;
  }
  double GetCounterboreDepth() override { return QORFields(this).GetReal("Counterbore"); }
};
QOR_TIE(QORPartHole, QORIPrtHole, QORINewHole, QORICounterBoredHole)

static int HasThread(QORBaseUnknown* hole) {
  const QORFields fields(hole);
  return fields.IsValued("ThreadKey") || fields.IsValued("ThreadText") || fields.IsValued("ThreadParameter");
}

class QORPartThread : public QORImplements<QORIThread, QORIPrtThread> {
  QOR_CLASS(QORPartThread, QORBaseUnknown, QORCodeExtension, "PrtThread")
 public:
  double GetDiameter() override { return QORFields(this).GetReal("Diameter"); }
  double GetDepth() override { return QORFields(this).GetReal("Depth"); }
  QORBaseUnknown_var GetSupport() override {
    // The face is looked up anew at each call, as it may have gone since. Null comes back if the
    // field holds no access, or if that leads to no face.
    const QORIBRepAccess_var access = QORFields(this).GetObject("Face");
    const QORFace_var face = access ? access->GetCell() : QORCell_var();
    return face ? face->GetSurface() : QORSurface_var();
  }
  QORMathPoint GetOrigin() override { return Place().first; }
  QORMathDirection GetDirection() override { return Place().second; }

 private:
  // Reads both fields even though each caller uses one half. Where they aren't complete, the pair
  // keeps its default values.
  std::pair<QORMathPoint, QORMathDirection> Place() const {
    std::pair<QORMathPoint, QORMathDirection> place;
    ReadPlace(this, place.first, place.second);
    return place;
  }
};
QOR_TIE(QORPartThread, QORIThread, QORIPrtThread)

class QORThreadStandard : public QORImplements<QORIPrtThreadStandard> {
  // Threads answer this without a condition, holes subject to HasThread. Both keep key, text and
  // parameter in fields of the same names, so one class does for both.
  QOR_CLASS(QORThreadStandard, QORBaseUnknown, QORCodeExtension, "PrtThread", {"PrtHole", HasThread})
 public:
  int GetDefinitionFlag() override { return 1; }
  HRESULT GetKeyText(QORUnicodeString& text) override { return Read(this, "ThreadKey", text); }
  QORUnicodeString GetDescription() override { return QORFields(this).GetText("ThreadText"); }
  QORBaseUnknown_var GetParameter() override { return QORFields(this).GetObject("ThreadParameter"); }
};
QOR_TIE(QORThreadStandard, QORIPrtThreadStandard)

class QORPartPattern : public QORImplements<QORIPrtPattern> {
  QOR_CLASS(QORPartPattern, QORBaseUnknown, QORCodeExtension, "PrtPattern")
 public:
  QORBaseUnknown_var GetPatterned() override {
    const auto members = QORFields(this).GetObjects("Members");
    // An empty pattern has no first member to take, so it gives null.
    return members.empty() ? nullptr : members.front();
  }
};
QOR_TIE(QORPartPattern, QORIPrtPattern)

class QORPartUserFeature : public QORImplements<QORIUdfFeature> {
  QOR_CLASS(QORPartUserFeature, QORBaseUnknown, QORCodeExtension, "PrtUserFeature")
 public:
  void ListMembers(QORListValQORBaseUnknown_var& members) override {
    // Members are added in the order of the field behind what the list already holds; it is not
    // cleared first.
    for (const QORBaseUnknown_var& member : QORFields(this).GetObjects("Members")) members.Append(member);
  }
};
QOR_TIE(QORPartUserFeature, QORIUdfFeature)
