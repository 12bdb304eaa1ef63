#include "host/part/brep_access.h"

#include <algorithm>
#include <set>
#include <sstream>
#include <unordered_map>

#include "host/features/link_name.h"
#include "host/features/revisions.h"
#include "host/modeler/cell_name.h"
#include "host/modeler/operators.h"
#include "host/modeler/places.h"
#include "host/modeler/renumbered.h"
#include "host/part/lasting_name.h"
#include "host/part/outline.h"
#include "host/part/same_part.h"
#include "host/part/tool.h"
#include "host/runtime/digest.h"

// ------------------------------------------------------------------------------------------------------- Designations

class QORBRepAccess;

namespace {

// What finds a cell again, in any body that the tool makes.
struct Designation {
  unsigned flags = MfDynamicFeatureSupport;
  std::string context = MfDefault3DView;
  QORCellName cell = std::string();
  // Faces that were merged when it was decoded may be apart again, and then it is unknown to which of them it belonged.
  std::vector<std::string> otherLabels;
  // The corners at both ends of a piece that was picked of an edge. It may be cut again between them.
  std::vector<std::string> ends;

  std::string Write() const;
  bool Read(const std::string& text);  // false when it is none
  const char* GetAccessType() const;
  std::set<int> GetFeatures() const;  // by their numbers: all that it tells
};

std::vector<std::string> ReadFields(const std::string& text) {
  std::vector<std::string> fields;
  std::istringstream rest(text);
  for (std::string field; std::getline(rest, field, '\t');) fields.push_back(field);
  return fields;
}

constexpr char endMark = '<';

std::string Designation::Write() const {
  std::string text = std::to_string(flags) + '\t' + context + '\t' + cell.GetText();
  for (const std::string& label : otherLabels) text += '\t' + label;
  for (const std::string& end : ends) text += '\t' + (endMark + end);
  return text;
}

bool Designation::Read(const std::string& text) {
  const std::vector<std::string> fields = ReadFields(text);
  int number = 0;
  if (fields.size() < 3 || !QORUnicodeString(fields[0]).ConvertToNum(number) || fields[2].empty()) return false;
  flags = number;
  context = fields[1];
  cell = fields[2];
  for (std::size_t i = 3; i < fields.size(); ++i) {
    if (fields[i].starts_with(endMark))
      ends.push_back(fields[i].substr(1));
    else
      otherLabels.push_back(fields[i]);
  }
  return true;
}

const char* Designation::GetAccessType() const {
  const int dimension = cell.GetDimension();
  if (dimension == 1) return cell.GetFaces().size() == 1 ? "QORBorderREdgeImpl" : "QORREdgeImpl";
  return dimension == 2 ? "QORRSurImpl" : "QORRVertexImpl";
}

std::set<int> Designation::GetFeatures() const {
  std::set<int> features = cell.GetFeatures();
  for (const auto* others : {&otherLabels, &ends})
    for (const std::string& other : *others) features.merge(QORCellName(other).GetFeatures());
  return features;
}

// Pieces of one face lie on one surface, those of one edge on one curve, or a free one was cut at the seams of faces.
bool LieTogether(const QORCell_var& a, const QORCell_var& b) {
  if (a->GetFirstPiece() == b->GetFirstPiece()) return true;
  const QORSurface_var surface = a->GetGeometry(), otherSurface = b->GetGeometry();
  if (surface && otherSurface) {
    QORMathTransformation2D map;
    return IsSameSurface(surface, otherSurface, map);
  }
  const QORCurve_var curve = a->GetGeometry(), other = b->GetGeometry();
  if (!curve || !other) return false;
  if (curve == other) return true;
  const double near = QORGetDefaultTolerance().length;
  const auto areNear = [near](const QORMathPoint& p, const QORMathPoint& q) { return p.DistanceTo(q) < near; };
  if (const QORLine_var first = curve, second = other; first && second)
    return first->GetDirection().IsParallel(second->GetDirection()) &&
           QORMathLine(first->GetOrigin(), first->GetDirection()).DistanceTo(second->GetOrigin()) < near;
  const QOREllipse_var first = curve, second = other;
  return first && second && areNear(first->GetCenter(), second->GetCenter()) &&
         std::abs(first->GetMajorRadius() - second->GetMajorRadius()) < near &&
         std::abs(first->GetMinorRadius() - second->GetMinorRadius()) < near &&
         first->GetPlane().GetNormal().IsParallel(second->GetPlane().GetNormal());
}

using Cells = std::vector<QORCell_var>;

// The pieces of the curve on which the first one lies.
struct PiecesOfCurve {
  PiecesOfCurve(const QOREdge_var& first, const QORListValQORBaseUnknown_var& alike) {
    const QORCurve_var whole = QORCreateWholeCurve(first->GetCurve());
    turn = QORGetTurn(whole);
    for (const QOREdge_var edge : alike)
      if (const auto range = edge ? QORFindRange(edge, whole) : std::nullopt) {
        edges.push_back(edge);
        ranges.push_back(*range);
      }
  }
  double turn;
  std::vector<QOREdge_var> edges;
  std::vector<NamedRange<std::string>> ranges;
};

// Of cells that were one piece when it was picked, and have lost one of its corners: those from the other one on.
void TakePiecesFromCorner(const std::vector<std::string>& corners, Cells& cells) {
  QORListValQORBaseUnknown_var own;
  for (const QORCell_var& cell : cells) own.Append(cell);
  const PiecesOfCurve pieces(cells[0], own);
  if (pieces.turn > 0) return;
  const auto isCorner = [&](const std::string& name) { return name == corners[0] || name == corners[1]; };
  std::optional<double> from, to;
  for (const auto& [low, high, start, end] : pieces.ranges) {
    if (isCorner(start)) from = low;
    if (isCorner(end)) to = high;
  }
  if (from.has_value() == to.has_value()) return;
  cells.clear();
  for (std::size_t i = 0; i < pieces.edges.size(); ++i)
    if (from ? pieces.ranges[i].low >= *from : pieces.ranges[i].high <= *to) cells.push_back(pieces.edges[i]);
}

// Everything on the curve between the corners of a piece. None: one of them is gone.
std::optional<Cells> FindBetween(const std::vector<std::string>& corners, const PiecesOfCurve& pieces) {
  const auto reach = FindRangeBetween(pieces.ranges, corners[0], corners[1], pieces.turn);
  if (!reach) return {};
  const auto [low, high] = *reach;
  Cells between;
  for (std::size_t i = 0; i < pieces.edges.size(); ++i) {
    const double middle = (pieces.ranges[i].low + pieces.ranges[i].high) / 2,
                 at = middle < low ? middle + pieces.turn : middle;
    if (at > low && at < high) between.push_back(pieces.edges[i]);
  }
  return between;
}

// What has been left of a piece since it was picked. When both of its corners are gone, the cells stay as they are.
void TakePiecesBetween(const std::vector<std::string>& corners, const QORListValQORBaseUnknown_var& alike,
                       Cells& cells) {
  const QOREdge_var first = cells[0];
  if (corners.size() != 2 || !first) return;
  // Others may lie between corners of the same names.
  if (std::vector own = QORListEndCorners({first}); std::ranges::is_permutation(own, corners)) {
    cells.resize(1);
    return;
  }
  std::optional<Cells> between = FindBetween(corners, PiecesOfCurve(first, alike));
  if (!between) return TakePiecesFromCorner(corners, cells);
  std::ranges::stable_partition(*between,
                                [&](const QORCell_var& cell) { return std::ranges::find(cells, cell) != cells.end(); });
  cells = std::move(*between);
}

// A piece that others have parted, so that its name is gone, lies between its corners. Where one of these is gone, too,
// it goes on to where its line ends now. Empty: something else parts the line there, so that it may be any of several.
Cells FindAtCorners(const std::vector<std::string>& corners, const QORListValQORBaseUnknown_var& alike) {
  const QOREdge_var first = corners.size() == 2 && alike.Size() ? alike[1] : QORBaseUnknown_var();
  if (!first) return {};
  const PiecesOfCurve pieces(first, alike);
  if (static_cast<int>(pieces.edges.size()) < alike.Size()) return {};
  if (const std::optional<Cells> between = FindBetween(corners, pieces)) return *between;
  if (!QORLine_var(first->GetCurve())) return {};
  const auto isCorner = [&](const std::string& name) { return name == corners[0] || name == corners[1]; };
  Cells found;
  for (std::size_t i = 0; i < pieces.edges.size(); ++i) {
    const auto& [low, high, start, end] = pieces.ranges[i];
    const bool startsThere = isCorner(start), endsThere = isCorner(end);
    for (const auto& other : pieces.ranges)
      if ((startsThere && other.low > low) || (endsThere && other.low < low)) return {};
    if (startsThere || endsThere) found.push_back(pieces.edges[i]);
  }
  return found.size() == 1 ? found : Cells();
}

// By its own label: what else belongs to a face that it was merged into is no piece of it.
QORListValQORBaseUnknown_var FindPieces(const QORBody_var& body, const Designation& wanted) {
  QORListValQORBaseUnknown_var pieces;
  body->FindCells(wanted.cell.GetLabel(), pieces);
  return pieces;
}

// The cell, and the other pieces of the face or edge that it was split from. Never another cell: rather none.
Cells FindCells(const QORBody_var& body, const Designation& wanted) {
  QORListValQORBaseUnknown_var own;
  body->FindCells(wanted.cell.GetText(), own);
  Cells cells(own.begin(), own.end());
  if (cells.empty()) return FindAtCorners(wanted.ends, FindPieces(body, wanted));
  for (const std::string& label : wanted.otherLabels) {
    QORListValQORBaseUnknown_var others;
    body->FindCells(label, others);
    if (others.Locate(cells[0])) continue;  // still merged
    for (const QORCell_var other : others)
      if (!LieTogether(cells[0], other)) return {};
  }
  const bool isLabel = wanted.cell.GetKey().empty();  // alone, so that all pieces have been found
  const QORListValQORBaseUnknown_var pieces = isLabel ? own : FindPieces(body, wanted);
  if (wanted.flags & MfSelectingFeatureSupport) {
    TakePiecesBetween(wanted.ends, pieces, cells);
    return cells;
  }
  for (const QORCell_var cell : pieces)
    if (!own.Locate(cell) && LieTogether(cells[0], cell)) cells.push_back(cell);
  return cells;
}

// ----------------------------------------------------------------------------------------------- From another part

// Whether the number of a feature that is gone at home can be trusted: no other one has it, all have kept theirs, and
// none that was made after it there has moved up to its place, as far as anybody can tell.
bool IsFree(const QORFeature& tool, const QORFeature& feature, QORDocument& home) {
  const auto hasKeptNumber = [&](const QORBaseUnknown_var& each) {
    const QORFeature* const there = QORRevisions::FindCounterpart(*QORFeature::Of(each), home);
    return !there || there->GetNumber() == QORFeature::Of(each)->GetNumber();
  };
  const auto mayHaveMovedUp = [&](const QORBaseUnknown_var& each) {
    const QORFeature& there = *QORFeature::Of(each);
    return there.GetNumber() > feature.GetNumber() && there.GetMetaObject() == feature.GetMetaObject() &&
           !QORRevisions::FindCounterpart(there, *tool.GetContainer()->GetDocument());
  };
  return !QORRevisions::FindCounterpart(feature, home) &&
         std::ranges::all_of(QORFields(&tool).GetObjects("Features"), hasKeptNumber) &&
         std::ranges::none_of(QORFields(QORRevisions::FindCounterpart(tool, home)).GetObjects("Features"),
                              mayHaveMovedUp);
}

// What is called so. 0: nothing, or several, so that it is unknown which is meant.
int FindNumber(const QORFeature& tool, const std::string& name, QORDocument& home) {
  int found = 0;
  for (const QORBaseUnknown_var& each : QORFields(&tool).GetObjects("Features")) {
    const QORFeature& feature = *QORFeature::Of(each);
    if (QORLinkName::GetTitle(feature) != name) continue;
    if (QORRevisions::GetGivenName(feature).empty() && !IsFree(tool, feature, home)) continue;
    if (found) return 0;
    found = QORFields(each).GetInt("Key");
  }
  return found;
}

int GetKey(const QORFeature& tool, const QORFeature* feature) {
  return feature && part::ToolOf(feature) == &tool ? QORFields(feature).GetInt("Key") : 0;
}

// What the tool has for a feature of another part. One that is gone there goes on as it was called last.
QORFaceName::Twin FindNumber(const QORFeature& tool, const QORLinkName& foreign, int number) {
  QORDocument* const home = QORDocument::Find(foreign.home);
  if (!home) return 0;
  const QORDocument::Reading reading(*home);
  const QORBaseUnknown_var there = home->FindFeature(foreign.text.substr(0, foreign.text.find('\n')));
  const QORFeature* const toolThere = QORFeature::Of(there);
  if (const QORISpecObject_var feature = toolThere ? part::FindFeature(*toolThere, number) : nullptr) {
    const QORFeature* const counterpart =
        QORRevisions::Follow(*QORFeature::Of(feature), *tool.GetContainer()->GetDocument(), foreign.wasMissed);
    const int key = GetKey(tool, counterpart);
    return key ? part::FindTwin(*QORFeature::Of(feature), *counterpart, key) : 0;
  }
  if (toolThere) {
    const std::string former = toolThere->GetContainer()->GetPlace(part::GetNumber(*toolThere, number));
    const QORFeature* const counterpart =
        QORRevisions::FindCounterpartOfGone(former, *home, *tool.GetContainer()->GetDocument());
    if (const int key = GetKey(tool, counterpart)) return key;
  }
  const auto name = foreign.names.find(number);
  return name == foreign.names.end() ? 0 : FindNumber(tool, name->second, *home);
}

// What a tool has for all features of tools in other parts. These are many, and each cell asks for them.
struct NumbersElsewhere {
  QORFaceName::Numbers numbers;
  std::pair<int, int> changes{-1, -1};  // in both parts, when they were found
};
using NumbersOfTools = std::map<std::pair<int, std::string>, NumbersElsewhere>;  // by the tool here and the one there

const QORFaceName::Numbers& FindAllNumbers(const QORFeature& tool, const QORLinkName& foreign) {
  const std::string place = foreign.text.substr(0, foreign.text.find('\n'));
  QORFeatureContainer& container = *tool.GetContainer();
  auto& [numbers, changes] = container.GetFindings<NumbersOfTools>()[{tool.GetNumber(), foreign.home + '/' + place}];
  QORDocument* const home = QORDocument::Find(foreign.home);
  if (!home) return numbers;
  const QORDocument::Reading reading(*home);
  const QORBaseUnknown_var there = home->FindFeature(place);
  const QORFeature* const toolThere = QORFeature::Of(there);
  if (!toolThere) return numbers;
  const std::pair now(container.GetChangeCount(), toolThere->GetContainer()->GetChangeCount());
  if (std::exchange(changes, now) == now) return numbers;
  numbers = part::ListTwins(*toolThere, tool);
  return numbers;
}

// The cell that another part designates, as this one does.
class Translation {
 public:
  Translation(const QORFeature& tool, const QORBody_var& body, const QORLinkName& foreign) : body_(body) {
    designation.Read(foreign.text.substr(foreign.text.find('\n') + 1));
    if (body && FindInSamePart(tool, foreign)) return;
    for (const int number : designation.GetFeatures()) numbers_[number] = FindNumber(tool, foreign, number);
    const bool areAllThere = std::ranges::none_of(numbers_, [](const auto& each) { return each.second.number == 0; });
    // A key tells how the cell runs as its whole part lies, which shows in the features that were made first.
    if (!designation.cell.GetKey().empty() || !designation.ends.empty()) {
      const QORFaceName::Numbers& all = FindAllNumbers(tool, foreign);
      numbers_.insert(all.begin(), all.end());
    }
    if (std::ranges::all_of(numbers_, [](const auto& each) { return each.second == QORFaceName::Twin(each.first); }))
      return;
    isComplete = areAllThere;
    Renumber();
  }

  Designation designation;
  bool isThere = true;     // false: the part has no such cell
  bool isComplete = true;  // the designation says all that the other one did

 private:
  bool FindInSamePart(const QORFeature& tool, const QORLinkName& foreign);
  void Renumber();

  QORBody_var body_;
  QORFaceName::Numbers numbers_;
};

bool Translation::FindInSamePart(const QORFeature& tool, const QORLinkName& foreign) {
  QORDocument* const home = QORDocument::Find(foreign.home);
  if (!home) return false;
  const QORDocument::Reading reading(*home);
  const QORBaseUnknown_var there = home->FindFeature(foreign.text.substr(0, foreign.text.find('\n')));
  const QORFeature* const toolThere = QORFeature::Of(there);
  const auto same = toolThere ? QORSamePart::Find(*toolThere, tool) : std::nullopt;
  if (!same) return false;
  Cells cells = FindCells(same->body, designation);
  if (cells.empty()) return false;
  if (designation.ends.empty()) cells.resize(1);
  for (QORCell_var& cell : cells)
    if (!(cell = same->Carry(cell))) return false;
  designation.cell = cells[0]->GetDesignation();
  if (!designation.otherLabels.empty()) designation.otherLabels = cells[0]->GetOtherLabels();
  if (!designation.ends.empty()) designation.ends = QORListEndCorners({cells.begin(), cells.end()});
  return true;
}

void Translation::Renumber() {
  const QORCellName there = designation.cell;
  designation.cell = there.Renumber(numbers_);
  for (std::string& label : designation.otherLabels) label = QORCellName(label).Renumber(numbers_).GetText();
  for (std::string& end : designation.ends) {
    const Cells corners = QORFindRenumbered(body_, end, numbers_);
    end = corners.size() == 1 ? corners[0]->GetDesignation() : QORCellName(end).Renumber({}).GetText();
  }
  Cells found = QORFindRenumbered(body_, there, numbers_);
  if (found.empty() && body_) found = FindAtCorners(designation.ends, FindPieces(body_, designation));
  isThere = !found.empty() && std::all_of(found.begin() + 1, found.end(),
                                          [&](const QORCell_var& piece) { return LieTogether(found[0], piece); });
  if (!isThere || there.GetKey().empty()) return;
  designation.cell = found[0]->GetDesignation();
  isComplete &= found.size() == 1;
}

// ------------------------------------------------------------------------------------------------------------ Accesses

// The accesses that somebody holds, by the text of their designation. Their container has them, by the tool.
using AccessesOfTool = std::unordered_map<std::string, QORBRepAccess*>;
struct Accesses {
  std::unordered_map<int, AccessesOfTool> ofTools;
};
AccessesOfTool& GetAccesses(const QORFeature& tool) {
  return tool.GetContainer()->GetFindings<Accesses>().ofTools[tool.GetNumber()];
}

}  // namespace

class QORBRepAccess : public QORImplements<QORIBRepAccess, QORILinkableObject> {
 public:
  static const char* ClassName() { return "QORBRepAccess"; }
  using Names = std::map<int, std::string>;  // of features, by their numbers
  // The one that is there already, else a new one. Of a cell that the part lacks, or can't tell as another one did, the
  // designation there is kept: it may lead to the cell later, here or in the next part. The names are what features
  // were called that may be gone.
  static QORIBRepAccess_var Get(const QORVar<QORFeature>& tool, const Designation& designation,
                                const Names& names = {});
  static QORIBRepAccess_var Get(const QORVar<QORFeature>& tool, const QORLinkName& foreign);
  static QORBRepAccess* Of(const QORBaseUnknown* access) {
    return access ? dynamic_cast<QORBRepAccess*>(access->GetImpl()) : nullptr;
  }

  QORBRepAccess(const QORVar<QORFeature>& tool, const Designation& designation, const std::string& text,
                const std::optional<QORLinkName>& foreign = {});
  ~QORBRepAccess() override { Forget(); }
  QORMetaClass* GetMetaObject() const override { return type_; }
  int IsNull() const override { return tool_->IsNull(); }

  QORISpecObject_var GetFeature() override { return FeatureOf(GetDesignation().cell.GetFaces().front()); }
  QORISpecObject_var GetSecondFeature() override {
    return IsAKindOf("QORREdgeImpl") ? FeatureOf(GetDesignation().cell.GetFaces().back()) : GetFeature();
  }
  void ListFeatures(QORListValQORBaseUnknown_var& features) override;
  QORBody_var GetBody() override;
  QORCell_var GetCell() override { return FindPresentCells().empty() ? nullptr : cells_.front(); }
  QORListValQORBaseUnknown_var ListCells() override;
  QORListValQORBaseUnknown_var ListPieces() override {
    const QORBody_var body = GetBody();
    return body ? FindPieces(body, GetDesignation()) : QORListValQORBaseUnknown_var();
  }
  QORListValQORBaseUnknown_var ListFaces() override;
  QORListValQORBaseUnknown_var ListSplitCells(QORRawCollint& counts) override;
  QORListValQORBaseUnknown_var Resolve(const QORISpecObject_var& scope) override;
  bool EndsAtOtherFeature() override;
  HRESULT GetSupporting(unsigned flags, const QORUnicodeString& context, QORIBRepAccess_var& access) override;
  unsigned GetSupportFlags() override { return designation_.flags; }
  int Supports(unsigned flag) override { return flag && (designation_.flags & flag) == flag; }
  QORUnicodeString GetViewContext() override { return designation_.context; }
  HRESULT GetOrderNumber(int& number) override {
    number = Supports(MfSelectingFeatureSupport);
    return S_OK;
  }

  QORDocument* GetDocument() override { return IsNull() ? nullptr : tool_->GetContainer()->GetDocument(); }
  QORIContainer_var GetContainer(const char*) override { return IsNull() ? nullptr : tool_->GetContainer(); }
  HRESULT GetLinkName(_SEQUENCE_octet& name, int) override;

  const QORFeature& GetTool() const { return *tool_; }
  bool LiesOnSurfaceOf(QORBRepAccess& other) {
    return tool_ == other.tool_ && GetDesignation().cell.GetFaces() == other.GetDesignation().cell.GetFaces();
  }

 private:
  void Forget();
  const Cells& FindPresentCells();
  const Designation& GetDesignation() {
    if (foreign_) FindPresentCells();
    return designation_;
  }
  QORISpecObject_var FeatureOf(const std::string& face) const;
  const Names& NameFeatures();

  QORMetaClass* type_;
  QORVar<QORFeature> tool_;
  Designation designation_;
  const std::optional<QORLinkName> foreign_;
  const std::string text_;  // the designation as it is written
  Names names_;             // of the features that it tells
  int namedAt_ = -1;        // the changes in the part by then
  int bodyTag_ = 0;         // of the body in which the cells were found
  Cells cells_;
};

QORBRepAccess::QORBRepAccess(const QORVar<QORFeature>& tool, const Designation& designation, const std::string& text,
                             const std::optional<QORLinkName>& foreign)
    : type_(QORMetaClass::LateType(designation.GetAccessType())),
      tool_(tool),
      designation_(designation),
      foreign_(foreign),
      text_(text) {
  GetAccesses(*tool_).emplace(text_, this);
}

QORIBRepAccess_var QORBRepAccess::Get(const QORVar<QORFeature>& tool, const Designation& designation,
                                      const Names& names) {
  const AccessesOfTool& there = GetAccesses(*tool);
  const std::string text = designation.Write();
  const auto found = there.find(text);
  const auto access = found != there.end() ? QORVar<QORBRepAccess>(found->second)
                                           : QORVar<QORBRepAccess>::Adopt(new QORBRepAccess(tool, designation, text));
  access->names_.insert(names.begin(), names.end());
  return access;
}

QORIBRepAccess_var QORBRepAccess::Get(const QORVar<QORFeature>& tool, const QORLinkName& foreign) {
  const std::string text = foreign.GetPlace();
  const AccessesOfTool& there = GetAccesses(*tool);
  if (const auto found = there.find(text); found != there.end()) return found->second;
  const QORIGeometricalElement_var element = tool;
  const Translation here(*tool, element->GetBody(), foreign);
  if (here.isThere && here.isComplete) return Get(tool, here.designation);
  return QORVar<QORBRepAccess>::Adopt(new QORBRepAccess(tool, here.designation, text, foreign));
}

void QORBRepAccess::Forget() {
  if (!tool_->GetContainer()) return;
  AccessesOfTool& accesses = GetAccesses(*tool_);
  if (const auto found = accesses.find(text_); found != accesses.end() && found->second == this) accesses.erase(found);
}

QORISpecObject_var QORBRepAccess::FeatureOf(const std::string& face) const {
  return part::FindFeature(*tool_, QORFaceName(face).feature);
}

void QORBRepAccess::ListFeatures(QORListValQORBaseUnknown_var& features) {
  for (const std::string& face : GetDesignation().cell.GetFaces())
    if (const QORISpecObject_var feature = FeatureOf(face); feature && !features.Locate(feature))
      features.Append(feature);
}

QORBody_var QORBRepAccess::GetBody() {
  const QORIGeometricalElement_var element = tool_;
  return element ? element->GetBody() : nullptr;
}

const Cells& QORBRepAccess::FindPresentCells() {
  const QORBody_var body = GetBody();
  const int tag = body ? body->GetTag() : 0;
  if (tag != bodyTag_) {
    bodyTag_ = tag;
    bool isThere = true;
    if (foreign_) {
      const Translation here(*tool_, body, *foreign_);
      designation_ = here.designation;
      isThere = here.isThere;
    }
    cells_ = body && isThere ? FindCells(body, designation_) : Cells();
  }
  return cells_;
}

QORListValQORBaseUnknown_var QORBRepAccess::ListCells() {
  QORListValQORBaseUnknown_var cells;
  for (const QORCell_var& cell : FindPresentCells()) cells.Append(cell);
  return cells;
}

QORListValQORBaseUnknown_var QORBRepAccess::ListFaces() {
  QORListValQORBaseUnknown_var faces;
  if (const QORBody_var body = GetBody())
    for (const std::string& name : GetDesignation().cell.GetFaces()) {
      QORListValQORBaseUnknown_var found;
      body->FindCells(name, found);
      for (const QORBaseUnknown_var& face : found) faces.Append(face);
    }
  return faces;
}

QORListValQORBaseUnknown_var QORBRepAccess::ListSplitCells(QORRawCollint& counts) {
  const QORListValQORBaseUnknown_var cells = ListCells();
  counts = {cells.Size()};
  return cells;
}

QORListValQORBaseUnknown_var QORBRepAccess::Resolve(const QORISpecObject_var& scope) {
  const bool isInScope = !scope || part::ToolOf(scope) == tool_;
  if (!isInScope || FindPresentCells().empty()) return {};
  return {QORIBRepAccess_var(this)};
}

// The wall of a hole, behind which the material begins again.
static bool IsHollow(const QORFace_var& face) {
  int orientation = 1;
  return face && QORCylinder_var(face->GetSurface(&orientation)) && orientation < 0;
}

bool QORBRepAccess::EndsAtOtherFeature() {
  const Cells& cells = FindPresentCells();
  const std::vector<QOREdge_var> edges(cells.begin(), cells.end());
  if (edges.empty() || !edges[0]) return false;
  const QORBody_var body = GetBody();
  const int last = designation_.cell.GetLatestFeature();
  return std::ranges::any_of(QORListEndCorners(edges), [&](const QORCellName& corner) {
    return corner.GetLatestFeature() > last || std::ranges::any_of(corner.GetFaces(), [&](const std::string& name) {
             return QORFaceName(name).feature < last && IsHollow(body->FindCell(name));
           });
  });
}

HRESULT QORBRepAccess::GetSupporting(unsigned flags, const QORUnicodeString& context, QORIBRepAccess_var& access) {
  if (FindPresentCells().empty()) return E_FAIL;
  Designation other = designation_;
  other.flags = flags;
  other.ends.clear();
  if (flags & MfSelectingFeatureSupport) {
    // Where a seam meets an edge, that goes on.
    QORListValQORBaseUnknown_var picked;
    GetBody()->FindCells(designation_.cell.GetText(), picked);
    if (QOREdge_var(picked[1])) other.ends = QORListEndCorners({picked.begin(), picked.end()});
  }
  other.context = context.IsNull() ? MfDefault3DView : context.ConvertToChar();
  access = Get(tool_, other);
  return S_OK;
}

class QORFaceAccess : public QORImplements<QORIRSur> {
  QOR_CLASS(QORFaceAccess, QORBaseUnknown, QORCodeExtension, "QORRSurImpl")
 public:
  int Compare(const QORIRSur_var& other) override {
    QORBRepAccess *own = QORBRepAccess::Of(this), *others = QORBRepAccess::Of(other);
    return own && others && own->LiesOnSurfaceOf(*others) ? 0 : 1;
  }
};
QOR_TIE(QORFaceAccess, QORIRSur)

// Unique among all features. With a revision of the part: as that has it, also when it is gone there.
static std::string Identify(const QORFeature& tool, const QORFeature& feature, QORDocument* revision) {
  const QORFeature* const there = revision ? QORRevisions::FindCounterpart(feature, *revision) : nullptr;
  const std::string former = revision && !there ? QORRevisions::FindPlaceOfGone(feature, *revision) : std::string();
  const bool isThere = there || !former.empty() || (revision && IsFree(tool, feature, *revision));
  const QORDocument& document = isThere ? *revision : *feature.GetContainer()->GetDocument();
  return document.GetIdentifier().ConvertToChar() + (former.empty() ? (there ? *there : feature).GetPlace() : former);
}

std::uint32_t QORNumberCellName(const QORIBRepAccess_var& access, const QORCellName& label, QORDocument* revision) {
  const QORBRepAccess* const own = QORBRepAccess::Of(access);
  std::set<std::string> names;  // in another order than the numbers
  for (const std::string& face : label.GetFaces()) {
    const int number = QORFaceName(face).feature;
    const QORISpecObject_var feature = own ? part::FindFeature(own->GetTool(), number) : nullptr;
    if (!feature) return 0;
    const QORFeature* const there =
        revision ? QORRevisions::FindCounterpart(*QORFeature::Of(feature), *revision) : nullptr;
    const QORFaceName::Twin twin = there ? part::FindTwin(*QORFeature::Of(feature), *there, number) : number;
    names.insert(Identify(own->GetTool(), *QORFeature::Of(feature), revision) + '\n' +
                 QORFaceName(face).Renumber({{number, twin}}).Write().substr(std::to_string(number).size()));
  }
  QORDigest digest;
  for (const std::string& name : names) digest.Add(name.c_str(), name.size() + 1);
  return names.empty() ? 0 : static_cast<std::uint32_t>(digest.Get() >> 32);
}

QORCell_var QORSeeFrom(QORDocument& revision, const QORIBRepAccess_var& access, const QORCell_var& cell) {
  const QORBRepAccess* const own = QORBRepAccess::Of(access);
  const QORDocument::Reading reading(revision);
  const QORFeature* const there = own ? QORRevisions::FindCounterpart(own->GetTool(), revision) : nullptr;
  if (!there) return cell;
  QORLinkName foreign;
  foreign.home = revision.GetIdentifier().ConvertToChar();
  foreign.text = there->GetPlace();
  return QORSeeRenumbered(cell, FindAllNumbers(own->GetTool(), foreign));
}

void part::MarkDependentsOfCells(const QORFeature& tool) {
  if (QORFeatureContainer* container = tool.GetContainer())
    QORFeature::MarkDependentsOnNames(*container->GetDocument());
}

// ------------------------------------------------------------------------------------------------------------ Decoding

QORIBRepAccess_var QORBRepDecodeCellInBody(const QORCell_var& cell, const QORBody_var& body) {
  const QORBaseUnknown_var owner = body ? body->GetOwner() : nullptr;
  const QORVar<QORFeature> tool = QORFeature::Of(owner);
  const QORIGeometricalElement_var element = tool;
  if (!cell || !element || !(element->GetBody() == body) || cell->GetTopology() != body->GetTopology()) return nullptr;
  Designation designation;
  designation.cell = cell->GetDesignation();
  designation.otherLabels = cell->GetOtherLabels();
  return designation.cell.GetText().empty() ? nullptr : QORBRepAccess::Get(tool, designation);
}

// ---------------------------------------------------------------------------------------------------------- Link names

// That of the tool, and the designation.
HRESULT QORBRepAccess::GetLinkName(_SEQUENCE_octet& name, int) {
  if (IsNull()) return E_FAIL;
  QORDocument* const document = GetDocument();
  document->AddNameResolver('B', part::FindAccess);  // an exported drawing may hold copies of parts
  QORLinkName written = foreign_.value_or(QORLinkName());
  written.document = document->GetIdentifier().ConvertToChar();
  written.storage = document->StorageName().ConvertToChar();
  written.type = document->GetMetaObject()->GetName();
  if (!foreign_) {
    written.scheme = 'B';
    written.text = tool_->GetPlace() + '\n' + text_;
    written.home = written.document;
    written.calling = tool_->GetCalling();
    written.names = NameFeatures();
  }
  name = written.Write();
  return S_OK;
}

// Those that are gone go on as they were called last.
const QORBRepAccess::Names& QORBRepAccess::NameFeatures() {
  const int now = tool_->GetContainer()->GetChangeCount();
  if (std::exchange(namedAt_, now) != now)
    for (const int number : designation_.GetFeatures())
      if (const QORISpecObject_var feature = part::FindFeature(*tool_, number))
        names_[number] = QORLinkName::GetTitle(*QORFeature::Of(feature));
  return names_;
}

QORBaseUnknown_var part::FindAccess(QORDocument* document, const std::string& text) {
  const std::size_t line = text.find('\n'), end = text.find('\n', line + 1);
  Designation designation;
  if (line == std::string::npos || !designation.Read(text.substr(line + 1, end - line - 1))) return nullptr;
  const QORBaseUnknown_var found = document->FindFeature(text.substr(0, line));
  QORFeature* const tool = QORFeature::Of(found);
  if (!tool || tool->IsNull() || !tool->IsAKindOf("PrtTool")) return nullptr;
  QORLinkName foreign;
  if (end == std::string::npos || !foreign.ReadText(std::string_view(text).substr(end + 1)))
    return QORBRepAccess::Get(tool, designation);
  foreign.document = document->GetIdentifier().ConvertToChar();
  return foreign.IsAtHome() ? QORBRepAccess::Get(tool, designation, foreign.names) : QORBRepAccess::Get(tool, foreign);
}

// ------------------------------------------------------------------------------------------------------------ Services

HRESULT QORMfViewDefs::GetViewName(int kind, QORUnicodeString& name) {
  constexpr int unfolded = 2;
  name = kind == unfolded ? MfUnfoldedView : MfDefault3DView;
  return S_OK;
}

QORISpecObject_var QORMfSymbolicLinkServices::GetFinalScopeAccess(const QORISpecObject_var& feature,
                                                                  const QORUnicodeString&,
                                                                  const QORBaseUnknown_var& tool) {
  if (tool) return tool;
  return part::ToolOf(feature);
}

namespace {

// Kinds of cells that a lost one may be replaced by: the same geometry of the same dimension.
constexpr const char* kinds[] = {"QORPoint",    "QORLine", "QORCircle", "QOREllipse", "QORPlane",
                                 "QORCylinder", "QORCone", "QORSphere", "QORTorus"};

int KindOf(const QORCell_var& cell) {
  const QORGeometry_var geometry = cell->GetGeometry();
  for (int i = 0; i < static_cast<int>(std::size(kinds)); ++i)
    if (geometry && geometry->IsAKindOf(kinds[i]) && std::string_view(geometry->IsA()) == kinds[i]) return i + 1;
  return -cell->GetDimension();  // any other curve or surface
}

}  // namespace

HRESULT QORGeomRerouteServices::GetPointAndDirectionFromCell(const QORCell_var& cell, QORMathPoint& point,
                                                             QORMathDirection& direction, int& code) {
  QORCellPlace place;
  if (!cell || !QORCellPlace::Find(cell, place)) return E_FAIL;
  point = place.point;
  direction = place.direction;
  code = KindOf(cell);
  return S_OK;
}

HRESULT QORGeomRerouteServices::GetCellAndDistanceOnBodyByMapping(const QORGeoFactory_var&, const QORBody_var& body,
                                                                  const int filter[4], double tolerance, int code,
                                                                  const QORMathPoint& point,
                                                                  const QORMathDirection& direction, QORCell_var& cell,
                                                                  double& distance) {
  if (!body || !filter) return E_INVALIDARG;
  const bool sameKind = filter[0], sameDirection = filter[2];
  constexpr double same = 1e-9;
  QORCell_var nearest;
  bool isOnly = true;
  double least = tolerance;
  for (int dimension = 0; dimension <= 2; ++dimension) {
    QORListValQORBaseUnknown_var cells;
    body->ListCells(dimension, cells);
    for (const QORCell_var candidate : cells) {
      if (sameKind && KindOf(candidate) != code) continue;
      const double there = QORCellPlace::GetDistance(point, candidate);
      if (there > least + same) continue;
      QORCellPlace place;
      const bool isNear = QORCellPlace::FindNear(point, candidate, place);
      if (sameDirection && (!isNear || !place.direction.IsParallel(direction))) continue;
      isOnly = !nearest || there < least - same;
      nearest = candidate;
      least = std::min(least, there);
    }
  }
  if (!nearest || !isOnly) return E_FAIL;
  cell = nearest;
  distance = least;
  return S_OK;
}

int QORFGetType(const QORBaseUnknown_var& element) {
  constexpr int sphere = 32, cone = 34;
  const QORIBRepAccess_var access = element;
  const QORCell_var cell = access ? access->GetCell() : QORCell_var(element);
  const QORGeometry_var geometry = cell ? cell->GetGeometry() : nullptr;
  return QORSphere_var(geometry) ? sphere : QORCone_var(geometry) ? cone : 0;
}
