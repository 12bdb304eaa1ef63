/*
 * Builds part documents and the features in them, answers the interfaces by which a host asks
 * features about their part, body and dimensions, and keeps names and cells matched when a tool is
 * copied. A new document gets a container, a root and a first tool in that order, and later
 * features are appended to a tool, with their numbers stored as named attributes. Features hold no
 * geometry here: questions about body or behaviour go through the tool they belong to. Keys tie
 * the parts together, since they are given out when a feature is added and must stay distinct
 * after a copy brings in keys from another container.
 */
#include "host/part/part.h"

#include <map>

#include "host/features/feature_types.h"
#include "host/part/tool.h"
#include "host/sketch/dimsolver.h"

namespace {

constexpr double GeometryTolerance = 1e-3;

// The container of a part's features, with the geometry that they make.
class PartContainer : public QORImplements<QORIPrtContainer>, public QORFeatureContainer {
 public:
  static const char* ClassName() { return "PartContainer"; }
  explicit PartContainer(QORDocument* document)
      : QORFeatureContainer("QORPrtCont", document), factory_(QORCreatePXMContainer(GeometryTolerance)) {
    factory_->SetOwner(GetImpl());
  }
  // Closes the geometry container that the constructor created, so bodies made in it must not be
  // used after this object is gone.
  ~PartContainer() override { QORClosePXMContainer(factory_); }

  QORIContainer_var GetContainer() override { return GetImpl(); }
  // The name is ignored: whichever container is asked for, this one answers.
  QORIContainer_var GetContainer(const char*) override { return GetImpl(); }
  QORIPrtPart_var GetPart() override { return root.Get(); }
  // Always succeeds, and sets the third result to null so that the caller keeps no old value in
  // it.
  HRESULT GetContainers(QORIContainer_var& container, QORBaseUnknown_var& geometricFactory,
                        QORBaseUnknown_var& third) override {
    container = GetImpl();
    geometricFactory = factory_;
    third = nullptr;
    return S_OK;
  }

  // Empty until CreatePart sets it, because the root feature can be created only once its
  // container exists. GetPart reads it.
  QORBaseUnknown_WR root;

 private:
  QORGeoFactory_var factory_;
};

// Common path of all features that are added. Returns null if the target isn't a PrtTool, or if
// the tool doesn't accept the feature. The feature is created in the tool's own container, since
// its key is derived from its number there. Holes and threads leave out the last argument and so
// store 0 for Remove.
QORISpecObject_var AddFeature(const QORISpecObject_var& tool, const char* type,
                              const std::vector<std::pair<const char*, std::vector<double>>>& values, int remove = 0) {
  const QORFeature* owner = QORFeature::Of(tool);
  if (!owner || owner->IsNull() || !owner->IsAKindOf("PrtTool")) return nullptr;
  const QORISpecObject_var feature = QORFeatureCatalog::Create(type, owner->GetContainer());
  const QORFields fields(feature);
  // The key and all values are stored before the feature is appended, so the tool never lists one
  // that is half filled.
  fields.SetInt("Key", part::NewKey(*owner, fields.Record()));
  fields.SetInt("Remove", remove);
  for (const auto& [name, numbers] : values) fields.SetReals(name, numbers);
  if (FAILED(QORFields(tool).Append("Features", feature))) return nullptr;
  return feature;
}

// Nine numbers: the origin, then both directions in the plane. The normal isn't stored, so the
// order of u and v matters. A plane through (0, 0, 5) along x and y gives 0, 0, 5, 1, 0, 0, 0, 1,
// 0.
std::vector<double> NumbersOf(const QORMathPlane& plane) {
  QORMathDirection u, v;
  plane.GetDirections(u, v);
  const QORMathPoint o = plane.GetOrigin();
  return {o.x, o.y, o.z, u.x, u.y, u.z, v.x, v.y, v.z};
}

std::vector<double> NumbersOf(const QORRawColldouble& profile) { return {profile.begin(), profile.end()}; }

}  // namespace

// ------------------------------------------------------------------------------------------------ The host's commands

QORDocument* QORPartBuilder::CreatePart(const QORUnicodeString& storageName) {
  QORDocument* document = QORDocument::Create("QORPart", storageName);
  const auto container = QORVar<PartContainer>::Adopt(new PartContainer(document));
  document->AddContainer(container->GetContainer());
  document->AddNameResolver('B', part::FindAccess);
  const QORISpecObject_var root = QORFeatureCatalog::Create("PrtPart", container->GetContainer());
  // From here on the container can name its part; GetRoot depends on this.
  container->root = root->GetImpl();
  // The first tool of the list, which is the one that GetTool returns.
  QORFields(root).Make("Tools", "PrtTool");
  return document;
}

// Null if there is no document, or if its root container isn't that of a part.
QORISpecObject_var QORPartBuilder::GetRoot(QORDocument* part) {
  const QORInit_var init = part;
  const QORIPrtContainer_var container = init ? init->GetRootContainer("QORIPrtContainer") : nullptr;
  return container ? QORISpecObject_var(container->GetPart()) : nullptr;
}

QORISpecObject_var QORPartBuilder::GetTool(QORDocument* part) {
  const QORISpecObject_var root = GetRoot(part);
  const auto tools = QORFields(root).GetObjects("Tools");
  return tools.empty() ? nullptr : QORISpecObject_var(tools.front());
}

QORISpecObject_var QORPartBuilder::AddPad(const QORISpecObject_var& tool, const QORMathPlane& plane,
                                          const QORRawColldouble& profile, double height, int remove) {
  return AddFeature(tool, "PrtPad", {{"Plane", NumbersOf(plane)}, {"Profile", NumbersOf(profile)}, {"Size", {height}}},
                    remove);
}

// Stored in the same attributes as a pad, but Size is an angle in radians here, about 6.283 for a
// full turn, and not a length.
QORISpecObject_var QORPartBuilder::AddShaft(const QORISpecObject_var& tool, const QORMathPlane& plane,
                                            const QORRawColldouble& profile, double radians, int remove) {
  return AddFeature(tool, "PrtShaft",
                    {{"Plane", NumbersOf(plane)}, {"Profile", NumbersOf(profile)}, {"Size", {radians}}}, remove);
}

QORISpecObject_var QORPartBuilder::AddHole(const QORISpecObject_var& tool, const QORMathPoint& origin,
                                           const QORMathDirection& direction, double diameter, double depth) {
  return AddFeature(tool, "PrtHole",
                    {{"Origin", {origin.x, origin.y, origin.z}},
                     {"Direction", {direction.x, direction.y, direction.z}},
                     {"Diameter", {diameter}},
                     {"Depth", {depth}}});
}

QORISpecObject_var QORPartBuilder::AddThread(const QORISpecObject_var& tool, const QORIBRepAccess_var& face,
                                             const QORMathPoint& origin, const QORMathDirection& direction,
                                             double diameter, double depth) {
  // Checked before anything is added, so that a call without a face leaves the tool unchanged.
  if (!face) return nullptr;
  const QORISpecObject_var thread = AddFeature(tool, "PrtThread",
                                               {{"Origin", {origin.x, origin.y, origin.z}},
                                                {"Direction", {direction.x, direction.y, direction.z}},
                                                {"Diameter", {diameter}},
                                                {"Depth", {depth}}});
  QORFields(thread).SetObject("Face", face);
  return thread;
}

QORISpecObject_var QORPartBuilder::AddConstraint(const QORISpecObject_var& feature, int kind,
                                                 const QORIBRepAccess_var& first, const QORIBRepAccess_var& second) {
  // The first element is required. The second may be null, and then elts holds one entry.
  if (!feature || !first) return nullptr;
  const QORISpecObject_var constraint = QORFields(feature).Make("Constraints", "PrtConstraint");
  const QORFields fields(constraint);
  fields.SetInt("CstKind", kind);
  for (const QORIBRepAccess_var& access : {first, second})
    if (access) fields.Append("elts", access);
  // The constraint is listed twice, under its feature and in the root's Measured list, so whoever
  // removes one has to think of both. Without a root it stays with the feature alone.
  if (const QORISpecObject_var part = GetRoot(QORILinkableObject_var(feature)->GetDocument()))
    QORFields(part).Append("Measured", constraint);
  return constraint;
}

// ----------------------------------------------------------------------------------------------- What features answer

class QORPartRoot : public QORImplements<QORIPrtPart> {
  QOR_CLASS(QORPartRoot, QORBaseUnknown, QORCodeExtension, "PrtPart")
};
QOR_TIE(QORPartRoot, QORIPrtPart)

class QORPartFeature : public QORImplements<QORIMechanicalFeature, QORIGeometricalElement, QORIMechanicalProperties> {
  QOR_CLASS(QORPartFeature, QORBaseUnknown, QORCodeExtension, "PrtFeature")
 public:
  QORIPrtPart_var GetPart() override {
    const QORFeature* feature = QORFeature::Of(this);
    const QORIPrtContainer_var container = feature && !feature->IsNull() ? feature->GetContainer() : nullptr;
    return container ? container->GetPart() : nullptr;
  }
  // The body is that of the whole tool, not just what this feature has contributed; null if no
  // tool is found.
  QORBody_var GetBody() override {
    const QORIGeometricalElement_var tool = part::ToolOf(this);
    return tool ? tool->GetBody() : nullptr;
  }
  int IsHidden() override { return QORFields(this).GetInt("Hidden"); }
};
QOR_TIE(QORPartFeature, QORIMechanicalFeature, QORIGeometricalElement, QORIMechanicalProperties)

// The dimensions that a feature offers to a view: its constraints, else what the selected cells give.
class QORPartDimensions : public QORImplements<QORIDimVisualization> {
  QOR_CLASS(QORPartDimensions, QORBaseUnknown, QORCodeExtension, "PrtFeature")
 public:
  HRESULT Fill(QORDimSolution& solution) override {
    const QORDimContextDftDim* wanted = solution.GetContext() ? solution.GetContext()->GetCtxExtension() : nullptr;
    for (const QORBaseUnknown_var& constraint : QORFields(this).GetObjects("Constraints")) {
      const int kind = QORFields(constraint).GetInt("CstKind");
      QORDimMath math;
      // A view that wants one kind gets no others; without such a wish all constraints are tried.
      if (wanted && kind != wanted->GetKind()) continue;
      // A constraint that can't be computed is passed over, and the next ones still count.
      if (SUCCEEDED(QORCstDimType::GetCstDimType(kind, constraint, math))) solution.Add(math, constraint);
    }
    // The selected cells are also used where constraints exist but none was of the wanted kind or
    // could be computed. What counts is whether the solution holds any dimension at this point.
    return solution.GetNumberOfDimMath() ? S_OK : QORFillDimSolution(solution);
  }
};
QOR_TIE(QORPartDimensions, QORIDimVisualization)

class QORPartConstraint : public QORImplements<QORIDimConstraint> {
  QOR_CLASS(QORPartConstraint, QORBaseUnknown, QORCodeExtension, "PrtConstraint")
};
QOR_TIE(QORPartConstraint, QORIDimConstraint)

class QORPartBehavior : public QORImplements<QORIMf3DBehavior, QORIMf3DBehavior2> {
  QOR_CLASS(QORPartBehavior, QORBaseUnknown, QORCodeExtension, "PrtTool", "PrtFeature")
 public:
  int IsSolid() override { return GetBehavior() == Solid; }
  // Both S_OK and S_FALSE pass SUCCEEDED, so a caller has to compare with S_OK, whereas IsSolid
  // gives a plain truth value.
  HRESULT IsVolume() override { return GetBehavior() == Volume ? S_OK : S_FALSE; }

 private:
  // These are the numbers stored in the tool's Behaviour attribute, so they can't be renumbered
  // without changing what existing parts mean. A surface is neither solid nor volume in the
  // answers above.
  enum { Solid = 1, Volume = 2, Surface = 3 };
  int GetBehavior() const { return QORFields(part::ToolOf(this)).GetInt("Behaviour"); }
};
QOR_TIE(QORPartBehavior, QORIMf3DBehavior, QORIMf3DBehavior2)

// ------------------------------------------------------------------------------------------------------------ Copies

// Keys that came along from another container may be higher than any number of this one.
static int GetKeyOffset(const QORFeature& tool) {
  const QORFeatureAttribute* offset = tool.Find("KeyOffset");
  return QORValueAs<int>(offset ? offset->At(0) : nullptr);
}
// With an offset of 40, the feature with number 3 gets key 43, and GetNumber turns 43 back into 3.
// Keys that were copied in are at most 40, so they come out as 0 or less and can't be mistaken for
// a number of this container.
int part::NewKey(const QORFeature& tool, const QORFeature& feature) { return GetKeyOffset(tool) + feature.GetNumber(); }
int part::GetNumber(const QORFeature& tool, int key) { return key - GetKeyOffset(tool); }

// A tool is copied with the keys of its features, so that its cells keep their names; a feature that is copied alone
// gets a new one, and with it new names.
class QORPartToolCCP : public ObjectCCP_SPEC {
  QOR_CLASS(QORPartToolCCP, ObjectCCP_SPEC, QORCodeExtension, "PrtTool")
 public:
  int Update(QORBaseUnknown_Associations& copies, const QORFormat* format,
             QORListValQORBaseUnknown_var* targets) override {
    const QORFields tool(this);
    // Starting from 0, a tool without features gets the offset 0. For a copy of a copy, the
    // highest key already includes the former offset: keys up to 43 make the new offset 43, and
    // number 5 then becomes 48.
    int highest = 0;
    for (const QORBaseUnknown_var& feature : tool.GetObjects("Features"))
      highest = std::max(highest, QORFields(feature).GetInt("Key"));
    tool.SetInt("KeyOffset", highest);
    // Done before the base class gets the same associations, so that they already lead from old
    // cells to new ones when it updates references.
    QORPartBuilder::AssociateCells(copies.WasAssociatedTo(GetImpl()), GetImpl(), copies);
    return ObjectCCP_SPEC::Update(copies, format, targets);
  }
};
QOR_TIE(QORPartToolCCP, QORICutAndPastable)

class QORPartFeatureCCP : public ObjectCCP_SPEC {
  QOR_CLASS(QORPartFeatureCCP, ObjectCCP_SPEC, QORCodeExtension, "PrtFeature")
 public:
  int Update(QORBaseUnknown_Associations& copies, const QORFormat* format,
             QORListValQORBaseUnknown_var* targets) override {
    const QORFields fields(this);
    // A feature that has a father keeps the key it was copied with, as the names of its cells
    // depend on it.
    if (!fields.Record().GetFather()) fields.SetInt("Key", fields.Record().GetNumber());
    return ObjectCCP_SPEC::Update(copies, format, targets);
  }
};
QOR_TIE(QORPartFeatureCCP, QORICutAndPastable)

void QORPartBuilder::AssociateCells(const QORISpecObject_var& oldTool, const QORISpecObject_var& newTool,
                                    QORBaseUnknown_Associations& associations) {
  const QORIGeometricalElement_var from = oldTool, to = newTool;
  const QORBody_var oldBody = from ? from->GetBody() : nullptr, newBody = to ? to->GetBody() : nullptr;
  if (!oldBody || !newBody) return;
  associations.AddAssociation(oldBody, newBody);
  // Cells of one label come in the same order in bodies that were made alike.
  using Labelled = std::map<std::string, std::vector<QORCell_var>>;
  // Cells are grouped by label in the order in which the body lists them, which the pairing below
  // relies on.
  const auto listCells = [](const QORBody_var& body, int dimension) {
    QORListValQORBaseUnknown_var cells;
    body->ListCells(dimension, cells);
    Labelled labelled;
    for (const QORCell_var cell : cells) labelled[cell->GetLabel()].push_back(cell);
    return labelled;
  };
  // Vertices, edges and faces, one dimension at a time, so that equal labels of different
  // dimensions never meet.
  for (int dimension = 0; dimension <= 2; ++dimension) {
    const Labelled copies = listCells(newBody, dimension);
    for (const auto& [label, cells] : listCells(oldBody, dimension)) {
      const auto found = copies.find(label);
      // If the counts differ, position says nothing about which cell is which, so the whole label
      // is left out: two old cells against three new ones give no pair, two against two are paired
      // first with first and second with second.
      if (found == copies.end() || found->second.size() != cells.size()) continue;
      for (std::size_t i = 0; i < cells.size(); ++i) associations.AddAssociation(cells[i], found->second[i]);
    }
  }
}
