#include "host/part/tool.h"

#include <algorithm>
#include <map>
#include <set>

#include "host/features/document.h"
#include "host/part/edited_profile.h"
#include "host/runtime/error.h"
#include "host/runtime/system.h"

using part::Step;

// ------------------------------------------------------------------------------------------------ Kinds of features

namespace {

using Values = std::vector<std::vector<double>>;
using Bodies = std::vector<QORBody_var>;

QORMathPlane PlaneOf(const std::vector<double>& v) {
  return {QORMathPoint(&v[0]), QORMathVector(&v[3]), QORMathVector(&v[6])};
}

// Faces are named after the place of their item in the profile. With its length in the name, too, an item that moved up
// is never taken for the one before it.
std::string NameProfile(const std::string& label, int length) { return label + 'x' + std::to_string(length); }

using Sweep = QORBody_var (*)(const QORGeoFactory_var&, const QORMathPlane&, const QORRawColldouble&, double,
                              const std::string&, const std::vector<int>&);
template <Sweep sweep>
Bodies MakeSwept(const QORGeoFactory_var& factory, const Values& values, const std::string& label) {
  if (values[0].size() != 9 || values[2].size() != 1) return {nullptr};
  const std::vector<int> numbers(values[3].begin(), values[3].end());
  QORMathPlane plane = PlaneOf(values[0]);
  double size = values[2][0];
  if (sweep == QORBodyBuilder::MakePad && numbers[0] < 0) {  // as KeepSideNumbers tells it
    plane = QORMathTransformation({}, size * plane.GetNormal()) * plane;
    size = -size;
  }
  return {sweep(factory, plane, part::ListNumbers(values[1]), size, NameProfile(label, std::abs(numbers[0])),
                {numbers.begin() + 1, numbers.end()})};
}

// Of a counterbore to its hole, as cylinder head screws want it.
constexpr double counterboreRatio = 1.75;

Bodies MakeHole(const QORGeoFactory_var& factory, const Values& values, const std::string& label) {
  if (values[0].size() != 3 || values[1].size() != 3 || values[2].size() != 1 || values[3].size() != 1)
    return {nullptr};
  const QORMathDirection along = QORMathVector(values[1].data());
  const QORMathVector across = std::abs(along.x) < 0.9 ? QORMathVector(1, 0, 0) : QORMathVector(0, 1, 0);
  // Made from its other end, a hole has its sides where they were: they count from the upper end, for an up that
  // hardly any hole is square to.
  const QORMathVector up(0.4, 0.14, 1);
  const QORMathVector down = (along * up < 0 ? 1 : -1) * along;
  const QORMathDirection first = Cross(down, across), second = Cross(down, first);
  const QORMathAxis axis{QORMathPoint(values[0].data()), first, second, along};
  const double radius = values[2][0] / 2, depth = values[3][0];
  Bodies bodies{QORBodyBuilder::MakeCylinder(factory, axis, radius, depth, label)};
  const double counterbore = values[4].empty() ? 0 : values[4][0];
  if (counterbore > 0)
    bodies.push_back(QORBodyBuilder::MakeCylinder(factory, axis, counterboreRatio * radius, counterbore, label + "c"));
  return bodies;
}

}  // namespace

struct part::FeatureKind {
  const char* type;
  bool alwaysCuts;
  std::vector<const char*> attributes;  // the first one begins with the place of the feature
  // What the feature adds or cuts; null where its values make nothing.
  Bodies (*make)(const QORGeoFactory_var&, const Values&, const std::string& label);
};

static const std::vector<part::FeatureKind>& FeatureKinds() {
  static const auto& kinds = *new std::vector<part::FeatureKind>{
      {"PrtPad", false, {"Plane", "Profile", "Size"}, MakeSwept<QORBodyBuilder::MakePad>},
      {"PrtShaft", false, {"Plane", "Profile", "Size"}, MakeSwept<QORBodyBuilder::MakeShaft>},
      {"PrtHole", true, {"Origin", "Direction", "Diameter", "Depth", "Counterbore"}, MakeHole},
  };
  return kinds;
}

QORFeature* part::ToolOf(const QORBaseUnknown* feature) {
  QORFeature* found = QORFeature::Of(feature);
  while (found && !found->IsAKindOf("PrtTool")) found = found->GetFather();
  return found && !found->IsNull() ? found : nullptr;
}

// ---------------------------------------------------------------------------------------------------------- Features

static Values ReadValues(const part::FeatureKind& kind, const QORFields& feature) {
  Values values;
  for (const char* name : kind.attributes) values.push_back(feature.GetReals(name));
  return values;
}

QORBody_var part::MakeAlone(const QORFeature& feature, const QORGeoFactory_var& factory) {
  const QORFields fields(&feature);
  for (const FeatureKind& kind : FeatureKinds()) {
    if (!feature.IsAKindOf(kind.type)) continue;
    Values values = ReadValues(kind, fields);
    if (feature.Find("Profile")) values.push_back(GetSideNumbers(feature));
    return kind.make(factory, values, std::to_string(fields.GetInt("Key"))).front();
  }
  return nullptr;
}

QORRawColldouble part::ListNumbers(const std::vector<double>& profile) {
  QORRawColldouble numbers;
  for (const double number : profile) numbers.Append(number);
  return numbers;
}

const QORFeatureAttribute* part::FindFeatures(const QORFeature& tool) {
  static const QORAttributeKey* const key = QORAttributeKey::Get("Features", tk_list, tk_feature);
  return tool.Find(*key);
}

QORISpecObject_var part::FindFeature(const QORFeature& tool, int key) {
  const QORFeatureAttribute* const features = FindFeatures(tool);
  const std::size_t count = features ? features->values.size() : 0;
  // Keys count up as features are made: most lie where their key says, or a little before.
  const std::size_t first = std::clamp<std::size_t>(key, 1, std::max<std::size_t>(count, 1)) - 1;
  for (std::size_t i = 0; i < count; ++i)
    if (const QORBaseUnknown_var feature = QORFeature::Target(&features->values[(first + count - i) % count]);
        feature && QORFields(feature).GetInt("Key") == key)
      return feature;
  return nullptr;
}

bool QORPartTool::HaveFeaturesChanged() {
  const QORFeature* tool = QORFeature::Of(this);
  if (const QORFeatureContainer* container = tool->GetContainer())
    if (const int all = container->GetChangeCount(); std::exchange(allChanges_, all) == all) return false;
  // The counts only grow, and which features there are is a change of the tool.
  int ofFeatures = 0;
  if (const QORFeatureAttribute* features = part::FindFeatures(*tool))
    for (const QORFeatureValue& value : features->values)
      if (const QORFeature* feature = value.GetFeature()) ofFeatures += feature->GetModificationCount();
  const std::pair changes(tool->GetModificationCount(), ofFeatures);
  return std::exchange(changes_, changes) != changes;
}

std::optional<std::vector<QORPartTool::Stage>> QORPartTool::ReadStages() const {
  std::vector<Stage> stages;
  std::set<int> keys;
  for (const QORBaseUnknown_var& feature : QORFields(this).GetObjects("Features")) {
    const QORFields fields(feature);
    for (const part::FeatureKind& kind : FeatureKinds()) {
      if (!feature->IsAKindOf(kind.type)) continue;
      Step step{&kind, fields.GetInt("Key"), kind.alwaysCuts || fields.GetInt("Remove"), ReadValues(kind, fields)};
      if (!keys.insert(step.key).second) return std::nullopt;
      if (stages.empty() || stages.back().steps[0].remove != step.remove) stages.emplace_back();
      stages.back().steps.push_back(std::move(step));
    }
  }
  NumberSides(stages);
  return stages;
}

namespace {

// The steps by which each tool was made last, by its number. They are remembered while the document is closed: so they
// also tell what an edit has changed that comes right after it was opened, before anybody asks for the body.
struct LastSteps {
  std::map<int, std::vector<Step>> ofTools;
};

std::vector<Step>& FindLastSteps(const QORFeature& tool) {
  return tool.GetContainer()->GetFindings<LastSteps>().ofTools[tool.GetNumber()];
}

std::vector<Step> ListSteps(const auto& stages) {
  std::vector<Step> steps;
  for (const auto& stage : stages) steps.insert(steps.end(), stage.steps.begin(), stage.steps.end());
  return steps;
}

}  // namespace

void QORPartTool::NumberSides(std::vector<Stage>& stages) const {
  const QORFeature& tool = *QORFeature::Of(this);
  part::Edit edit(tool, FindLastSteps(tool), ListSteps(stages));
  for (Stage& stage : stages)
    for (Step& step : stage.steps) {
      const QORISpecObject_var found = part::FindFeature(tool, step.key);
      const QORFeature& feature = *QORFeature::Of(found);
      if (feature.Find("Profile")) step.values.push_back(part::KeepSideNumbers(feature, edit));
    }
}

// -------------------------------------------------------------------------------------------------------------- Body

QORBody_var QORPartTool::GetBody() {
  const QORFeature* tool = QORFeature::Of(this);
  if (!tool || tool->IsNull()) return nullptr;
  if (isDropped_) return QORIGeometricalElement_var(GetImpl())->GetBody();  // its document was loaded again
  if (HaveFeaturesChanged()) {
    std::optional<std::vector<Stage>> wanted = ReadStages();
    HaveFeaturesChanged();  // not since they were read: this may have numbered their sides
    const auto isSame = [](const Stage& a, const Stage& b) { return a.steps == b.steps; };
    if (!wanted || failed_ || !std::equal(stages_.begin(), stages_.end(), wanted->begin(), wanted->end(), isSame)) {
      failed_ = !wanted;
      try {
        BuildStages(wanted ? std::move(*wanted) : std::vector<Stage>());
      } catch (const QORError::ThrowSmartPtr& error) {
        QORSysLogError((std::string(tool->GetName().ConvertToChar()) + ": " + error.what()).c_str());
        stages_.clear();
        failed_ = true;
      }
    }
  }
  return body_;
}

namespace {

// Where the first feature stands. The values of each begin with the three coordinates of its place.
QORMathVector FindSite(const auto& stages) {
  if (stages.empty()) return {};
  const std::vector<double>& values = stages[0].steps[0].values[0];
  return values.size() < 3 ? QORMathVector() : QORSite::FindFor(QORMathPoint(values.data()));
}

Values BringToOrigin(Values values, const QORMathVector& site) {
  const double away[] = {site.x, site.y, site.z};
  std::ranges::transform(values[0], away, values[0].begin(), std::minus());
  return values;
}

// Bodies on the way to the finished one: they leave the container at the end, whatever happens.
class Scaffold {
 public:
  explicit Scaffold(const QORGeoFactory_var& factory) : factory_(factory) {}
  Scaffold(const Scaffold&) = delete;
  ~Scaffold() {
    for (const QORBody_var& body : bodies_)
      if (body && !(body == finished)) factory_->Remove(body, 1);  // handles keep its shape
  }
  QORBody_var Add(const QORBody_var& body) { return bodies_.emplace_back(body); }
  QORBody_var finished;

 private:
  QORGeoFactory_var factory_;
  Bodies bodies_;
};

QORGeoFactory_var FindFactory(const QORFeature& tool) {
  QORIContainer_var container;
  QORBaseUnknown_var geometry, none;
  const QORIPartContainers_var containers = tool.GetContainer();
  containers->GetContainers(container, geometry, none);
  return geometry;
}

}  // namespace

void QORPartTool::ThrowMakesNothing(const Step& step) const {
  const QORISpecObject_var feature = part::FindFeature(*QORFeature::Of(this), step.key);
  const std::string name = QORFeature::Of(feature)->GetName().ConvertToChar();
  QORError::Throw(new QORErrorGeometry((name + " makes nothing").c_str()), __FILE__, __LINE__);
}

void QORPartTool::BuildStages(std::vector<Stage> wanted) {
  RemoveBody();
  const QORGeoFactory_var factory = FindFactory(*QORFeature::Of(this));
  if (!factory) return stages_.clear();  // a copy in the clipboard

  const QORMathVector site = FindSite(wanted);
  if (!(FindSite(stages_) == site)) stages_.clear();
  // What the first features made is still right, but the last body has to be a new one: the old one is gone.
  std::size_t kept = 0;
  while (kept + 1 < wanted.size() && kept < stages_.size() && stages_[kept].steps == wanted[kept].steps) {
    wanted[kept].body = stages_[kept].body;
    ++kept;
  }
  Scaffold scaffold(factory);
  QORBody_var body = kept ? wanted[kept - 1].body : nullptr;
  for (std::size_t i = kept; i < wanted.size(); ++i) {
    Bodies tools;
    for (const Step& step : wanted[i].steps)
      for (const QORBody_var& made :
           step.kind->make(factory, BringToOrigin(step.values, site), std::to_string(step.key))) {
        if (!made) ThrowMakesNothing(step);
        tools.push_back(scaffold.Add(made));
      }
    const int removes = wanted[i].steps[0].remove;
    if (!body && !removes) {  // the first one is where the others are joined to
      body = tools.front();
      tools.erase(tools.begin());
    }
    if (body && !tools.empty()) body = scaffold.Add(QORBodyBuilder::Combine(factory, body, tools, removes));
    wanted[i].body = body;
  }
  if (body && !(site == QORMathVector())) body = scaffold.Add(QORSite::Move(body, site, factory));
  if (body) body->SetOwner(QORFeature::Of(this));
  scaffold.finished = body_ = body;
  stages_ = std::move(wanted);
  FindLastSteps(*QORFeature::Of(this)) = ListSteps(stages_);
  part::MarkDependentsOfCells(*QORFeature::Of(this));
}

void QORPartTool::RemoveBody() {
  if (const QORGeoFactory_var factory = body_ ? body_->GetFactory() : nullptr) factory->Remove(body_, 1);
  body_ = nullptr;
}

HRESULT QORPartTool::ChangeComponentState(int from, int to, void* context) {
  if (to == 1) {  // deleted, or its document closes
    RemoveBody();
    stages_.clear();
    isDropped_ = true;
  }
  return QORSpecObjectExt::ChangeComponentState(from, to, context);
}

int QORPartTool::Build() {
  if (failed_) {  // try again
    changes_ = {-1, -1};
    allChanges_ = -1;
  }
  GetBody();
  return failed_;
}

HRESULT QORPartTool::ListResults(const char* context, QORListValQORBaseUnknown_var& results) {
  if (!context || std::string_view(context) != MfDefault3DView) return E_FAIL;
  results.Append(QORISpecObject_var(this));
  return S_OK;
}
QOR_TIE(QORPartTool, QORISpecObject, LifeCycleObject, QORIMechanicalTool, QORIBasicTool, QORIGeometricalElement,
        QORIShapeFeatureBody, QORITerTechResBody, QORIBodyRequest)
