#include "host/part/translation.h"

#include <algorithm>
#include <map>
#include <sstream>

#include "host/features/revisions.h"
#include "host/modeler/operators.h"
#include "host/part/lands.h"
#include "host/part/outline.h"
#include "host/part/same_part.h"
#include "host/part/tool.h"

namespace part {

ToolElsewhere::ToolElsewhere(const std::string& document, const std::string& place)
    : home_(QORDocument::Find(document)), place_(document + '/' + place) {
  if (!home_) return;
  reading_.emplace(*home_);
  const QORBaseUnknown_var found = home_->FindFeature(place);
  tool_ = QORFeature::Of(found);
}

namespace {

struct NumbersElsewhere {
  QORFaceName::Numbers numbers;
  std::pair<int, int> changes{-1, -1};  // in both parts, when they were found
};
using NumbersOfTools = std::map<std::pair<int, std::string>, NumbersElsewhere>;  // by the tool here and the one there

}  // namespace

const QORFaceName::Numbers& FindAllNumbers(const QORFeature& tool, const ToolElsewhere& other) {
  QORFeatureContainer& container = *tool.GetContainer();
  auto& [numbers, changes] = container.GetFindings<NumbersOfTools>()[{tool.GetNumber(), other.GetFullPlace()}];
  if (!other.Get()) return numbers;
  const std::pair now(container.GetChangeCount(), other.Get()->GetContainer()->GetChangeCount());
  if (std::exchange(changes, now) != now) numbers = ListTwins(*other.Get(), tool);
  return numbers;
}

QORPartThere SeeFromHere(const ToolElsewhere& other, const QORFeature& tool, const QORFaceName::Numbers& numbers) {
  if (!other.Get()) return {numbers, {}, {}};
  const std::optional<QORMath3x3Matrix> turn =
      QORRevisions::FindTurn(*other.Get(), *tool.GetContainer()->GetDocument());
  if (!turn) return {numbers, {}, {}};
  return {numbers, QORIGeometricalElement_var(other.Get())->GetBody(), *turn};
}

// Not where the body is as wide as at home, nor where that alone has changed and all others stand where they stood.
static bool IsOfAnotherSize(const QORFeature& tool, QORDocument& home) {
  const std::vector<QORBaseUnknown_var> features = QORFields(&tool).GetObjects("Features");
  int changed = 0, alike = 0;
  for (const QORBaseUnknown_var& each : features) {
    const QORFeature* const there = QORRevisions::FindCounterpart(*QORFeature::Of(each), home);
    if (!there) continue;
    const bool isAlike = QORRevisions::AreAlikeFromAbove(*QORFeature::Of(each), *there);
    if (isAlike && each == features[0]) return false;
    ++(isAlike ? alike : changed);
  }
  return changed > 1 || alike == 0;
}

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
  const QORFeature* const toolThere = QORRevisions::FindCounterpart(tool, home);
  if (!toolThere || QORRevisions::FindCounterpart(feature, home)) return false;
  if (QORRevisions::IsMadeSince(feature, tool, *toolThere)) return false;
  if (QORSamePart::Find(*toolThere, tool) || !IsOfAnotherSize(tool, home)) return false;
  return std::ranges::all_of(QORFields(&tool).GetObjects("Features"), hasKeptNumber) &&
         std::ranges::none_of(QORFields(toolThere).GetObjects("Features"), mayHaveMovedUp);
}

namespace {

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
  return feature && ToolOf(feature) == &tool ? QORFields(feature).GetInt("Key") : 0;
}

int FindFace(const QORFaceName::Twin& twin, int face) {
  if (twin.faces.empty()) return face;
  return face >= 0 && face < std::ssize(twin.faces) ? twin.faces[face] : QORFaceName::Twin::nowhere;
}

// What a revision has lacked since hasn't come back as a side that this had too: the last step of a stair with longer
// treads may look like the one that was lost. What it had went on from there: one more groove and another length, or
// another diameter, tell less together than one after the other.
QORFaceName::Twin FindTwinSince(const std::string& missedBy, const QORFeature& feature, const QORFeature& counterpart,
                                int number) {
  QORFaceName::Twin twin = FindTwin(feature, counterpart, number);
  QORDocument* const revision = QORDocument::Find(missedBy.c_str());
  if (!revision) return twin;
  const QORDocument::Reading reading(*revision);
  const QORFeature* const former = QORRevisions::FindCounterpart(counterpart, *revision);
  if (!former) return twin;
  constexpr int nowhere = QORFaceName::Twin::nowhere;
  const QORFaceName::Twin then = FindTwin(feature, *former, number), since = FindTwin(*former, counterpart, number);
  const bool isAnyParted = !twin.pieces.empty() || !then.pieces.empty() || !since.pieces.empty();
  for (int i = 0; i < std::ssize(twin.faces); ++i) {
    int& face = twin.faces[i];
    const int between = FindFace(then, i);
    if (between == nowhere) {
      if (since.faces.empty() || std::ranges::count(since.faces, face) > 0) face = nowhere;
    } else if (const int now = FindFace(since, between); now != nowhere && (face == nowhere || !isAnyParted)) {
      face = now;
      for (const auto& [side, piece] : then.pieces)
        if (const int there = FindFace(since, piece); side == i && there != nowhere) twin.pieces.emplace_back(i, there);
    }
  }
  return twin;
}

// What the tool has for a feature of the other one. What is gone there goes on as it was called last.
QORFaceName::Twin FindNumber(const QORFeature& tool, const ToolElsewhere& other, const QORLinkName& foreign,
                             int number) {
  if (!other.GetHome()) return 0;
  QORDocument &home = *other.GetHome(), &own = *tool.GetContainer()->GetDocument();
  if (const QORFeature* const toolThere = other.Get()) {
    if (const QORISpecObject_var found = FindFeature(*toolThere, number)) {
      const QORFeature& feature = *QORFeature::Of(found);
      const QORFeature* const counterpart = QORRevisions::Follow(feature, own, foreign.missedBy);
      const int key = GetKey(tool, counterpart);
      return key ? FindTwinSince(foreign.missedBy, feature, *counterpart, key) : 0;
    }
    const std::string former = toolThere->GetContainer()->GetPlace(GetNumber(*toolThere, number));
    if (const int key = GetKey(tool, QORRevisions::FindCounterpartOfGone(former, home, own))) return key;
  }
  const auto name = foreign.names.find(number);
  return name == foreign.names.end() ? 0 : FindNumber(tool, name->second, home);
}

// Whether one of its sides and another one there are a single side here, as where the groove between them is gone.
bool IsJoined(const QORCellName& there, const QORFaceName::Numbers& numbers) {
  return std::ranges::any_of(there.GetFaces(), [&](const std::string& name) {
    const QORFaceName face(name);
    const auto twin = numbers.find(face.feature);
    if (twin == numbers.end() || twin->second.faces.empty()) return false;
    const int here = FindFace(twin->second, face.side);
    return here != QORFaceName::Twin::nowhere && std::ranges::count(twin->second.faces, here) > 1;
  });
}

// Whether one of its sides is gone here, or several.
bool IsParted(const QORCellName& there, const QORFaceName::Numbers& numbers) {
  return std::ranges::any_of(there.GetFaces(), [&](const std::string& name) {
    const QORFaceName face(name);
    const auto twin = numbers.find(face.feature);
    if (twin == numbers.end()) return false;
    const auto isIt = [&](const std::pair<int, int>& piece) { return piece.first == face.side; };
    return FindFace(twin->second, face.side) == QORFaceName::Twin::nowhere ||
           std::ranges::any_of(twin->second.pieces, isIt);
  });
}

}  // namespace

Translation::Translation(const QORFeature& tool, const QORBody_var& body, const QORLinkName& foreign) : body_(body) {
  const std::size_t line = foreign.text.find('\n');
  designation.Read(foreign.text.substr(line + 1));
  if (foreign.IsAtHome()) return;
  if (designation.start.empty()) {
    Designation picked = designation;
    picked.origin.clear();
    designation.start = foreign.home + '\t' + foreign.text.substr(0, line) + '\t' + picked.Write();
  }
  Translate(tool, foreign);
  if (body) ReturnToStart(foreign.document + '\t' + tool.GetPlace() + '\t');
}

Translation::Translation(const QORFeature& tool, const QORBody_var& body, const Designation& before,
                         const QORMathTransformation& motion)
    : designation(before), body_(body) {
  designation.start.clear();
  designation.origin.clear();
  const std::string document = tool.GetContainer()->GetDocument()->GetIdentifier().ConvertToChar();
  isThere = Carry({body, body, motion}, tool, ToolElsewhere(document, tool.GetPlace()));
}

void Translation::Translate(const QORFeature& tool, const QORLinkName& foreign) {
  const std::string place = foreign.text.substr(0, foreign.text.find('\n'));
  const ToolElsewhere other(foreign.home, place);
  if (body_ && FindInSamePart(tool, other)) return;
  for (const int number : designation.GetFeatures()) numbers_[number] = FindNumber(tool, other, foreign, number);
  if (body_ && GoOnFromOrigin(tool, foreign)) return;
  const bool areAllThere = std::ranges::none_of(numbers_, [](const auto& each) { return each.second.number == 0; });
  // A key tells how the cell runs as its whole part lies, which shows in the features that were made first.
  if (!designation.cell.GetKey().empty() || !designation.ends.empty()) {
    const QORFaceName::Numbers& all = FindAllNumbers(tool, other);
    numbers_.insert(all.begin(), all.end());
  }
  if (std::ranges::all_of(numbers_, [](const auto& each) { return each.second == QORFaceName::Twin(each.first); }))
    return;
  isComplete = areAllThere;
  const Designation there = designation;
  const QORPartThere part = SeeFromHere(other, tool, numbers_);
  Renumber(part);
  if (there.origin.empty() && isThere && HaveJoined(there.cell, part))
    designation.origin = foreign.home + '\t' + place + '\t' + there.Write();
}

bool Translation::HaveJoined(const QORCellName& there, const QORPartThere& part) const {
  if (IsJoined(there, numbers_)) return true;
  if (there.GetDimension() != 1) return false;
  // A groove that came later has left pieces of one name.
  QORListValQORBaseUnknown_var alike, alikeHere;
  if (part.body) part.body->FindCells(there.GetLabel(), alike);
  if (body_) body_->FindCells(designation.cell.GetLabel(), alikeHere);
  return alike.Size() > alikeHere.Size();
}

void Translation::ReturnToStart(const std::string& toolHere) {
  if (!designation.start.starts_with(toolHere)) return;
  Designation there;
  there.Read(designation.start.substr(toolHere.size()));
  designation.start.clear();
  const Cells cells = there.FindCells(body_);
  if (cells.empty()) return;
  // What was lost comes back by its name alone: a key says how it lay among others, which may have changed since.
  if (isThere ? std::ranges::is_permutation(cells, designation.FindCells(body_)) : !there.cell.GetKey().empty()) return;
  designation = there;
  // What was lost may be known better where it has been since: it goes on from there.
  isComplete = isThere;
  isThere = true;
}

bool Translation::GoOnFromOrigin(const QORFeature& tool, const QORLinkName& foreign) {
  if (designation.origin.empty()) return false;
  QORLinkName former = foreign;
  std::istringstream origin(designation.origin);
  std::string text;
  std::getline(origin, former.home, '\t');
  std::getline(origin, former.text, '\t');
  std::getline(origin, text);
  former.text += '\n' + text;
  former.missedBy = foreign.home;
  former.names.clear();
  if (!former.IsAtHome() && !IsParted(designation.cell, numbers_)) return false;
  const Translation there(tool, body_, former);
  if (!there.isThere) return false;
  designation = there.designation;
  isComplete = there.isComplete;
  return true;
}

// Pieces between which only a seam lies are one. 0: they are no edges.
static long CountEdges(const Cells& cells) {
  return std::ranges::count_if(
      cells, [](const QORCell_var& cell) { return QOREdge_var(cell) && cell->GetFirstPiece() == cell; });
}

// What the corner of a piece is called at the same place of the other part, by the edges that both have there. One that
// is gone leads nowhere there, either.
static std::string CarryCorner(const std::string& corner, const Cells& there, const Cells& here,
                               const QORSamePart& same) {
  for (std::size_t i = 0; i < there.size(); ++i) {
    const QOREdge_var edge = there[i], edgeHere = here[i];
    const std::vector<std::string> names = QORListEndCorners({edge}), namesHere = QORListEndCorners({edgeHere});
    const auto found = std::ranges::find(names, corner);
    if (found == names.end() || namesHere.empty()) continue;
    QORVertex_var start, startHere, unused;
    edge->GetVertices(start, unused);
    edgeHere->GetVertices(startHere, unused);
    const bool runsBack = !(same.Carry(start) == startHere);
    return namesHere[(found - names.begin() + runsBack) % 2];
  }
  return QORCellName(corner).Renumber({}).GetLabel();
}

void Translation::GoOnByLabel(const std::string& label, const QORCell_var& merged) {
  const std::vector<std::string> others = merged->GetOtherLabels();
  if (std::ranges::count(others, label)) designation.MeanLabel(label, body_);
}

bool Translation::FindInSamePart(const QORFeature& tool, const ToolElsewhere& other) {
  const auto same = other.Get() ? QORSamePart::Find(*other.Get(), tool) : std::nullopt;
  return same && Carry(*same, tool, other);
}

bool Translation::Carry(const QORSamePart& same, const QORFeature& tool, const ToolElsewhere& other) {
  Cells cells = designation.FindCells(same.body);
  if (cells.empty()) return false;
  const bool areSeveral = designation.cell.GetKey().empty() && cells.size() > 1;  // for which the label alone stands
  const bool isOneEdge = CountEdges(cells) == 1, hasLostCorner = designation.HasLostCorner(same.body);
  if (designation.ends.empty()) cells.resize(1);
  const Cells there = cells;
  for (QORCell_var& cell : cells)
    if (!(cell = same.Carry(cell))) return false;
  const std::string own = designation.cell.GetLabel();
  designation.cell = areSeveral ? cells[0]->GetLabel() : cells[0]->GetDesignation();
  if (!designation.otherLabels.empty()) designation.otherLabels = cells[0]->GetOtherLabels();
  if (own != there[0]->GetLabel())
    GoOnByLabel(QORCellName(own).Renumber(FindAllNumbers(tool, other)).GetLabel(), cells[0]);
  if (!designation.ends.empty()) {
    const std::vector<std::string> corners = QORListEndCorners({cells.begin(), cells.end()});
    if (corners.empty() || hasLostCorner)  // notches have parted it, or taken its end
      for (std::string& end : designation.ends) end = CarryCorner(end, there, cells, same);
    else
      designation.ends = corners;
  } else if (isOneEdge && CountEdges(designation.FindCells(body_)) > 1) {
    designation.MeanPiece(body_);  // here a groove has cut it out of a longer one
  }
  return true;
}

bool Translation::FindAmongLands(const Designation& there, const QORPartThere& part) {
  QORListValQORBaseUnknown_var alike, alikeHere;
  part.body->FindCells(there.cell.GetLabel(), alike);
  body_->FindCells(designation.cell.GetLabel(), alikeHere);
  if (!alikeHere.Size() || alike.Size() == alikeHere.Size()) return false;
  const Cells own = there.FindCells(part.body);
  const bool isOne = own.size() == 1 || (!own.empty() && !there.cell.GetKey().empty());
  if (!isOne) return false;
  const Cells lands = ListLands(own[0]), landsHere = ListLands(alikeHere[1]);
  // Ribs that cross each other leave many bays of one name, of which only some lie along the same faces.
  const auto areAmong = [](const Cells& cells, const QORListValQORBaseUnknown_var& named) {
    return std::ranges::all_of(cells, [&](const QORCell_var& cell) { return named.Locate(cell) != 0; });
  };
  const bool areAllAlike = areAmong(lands, alike) && areAmong(landsHere, alikeHere);
  if (lands.size() < 2 || landsHere.size() < 2 || areAllAlike) return false;  // their keys tell it

  const QORCell_var land = FindSameLand(own[0], lands, landsHere, part.turn);
  isThere = isComplete = bool(land);
  if (!land) {
    designation.flags = (designation.flags & ~MfDynamicFeatureSupport) | MfSelectingFeatureSupport;
    return true;
  }
  designation.cell = land->GetDesignation();
  designation.otherLabels = land->GetOtherLabels();
  designation.pieces.clear();
  designation.ends.clear();
  if (own.size() == 1 && designation.FindCells(body_).size() > 1) designation.MeanPiece(body_);
  return true;
}

Cells Translation::FindBesideOthers(const QORCellName& there, const QORPartThere& part) const {
  if (there.GetDimension() != 2 || there.GetKey().empty()) return {};
  QORListValQORBaseUnknown_var own, alike;
  part.body->FindCells(there.GetText(), own);
  part.body->FindCells(there.GetLabel(), alike);
  if (own.Size() != 1) return {};
  std::string key;
  for (const QORFace_var beside : ListOwnNeighbours(own[1], alike)) {
    QORListValQORBaseUnknown_var here;
    body_->FindCells(QORCellName(beside->GetLabel()).Renumber(numbers_).GetLabel(), here);
    if (here.Size()) key += (key.empty() ? QORCellName::keyMark : ',') + ("1:" + beside->GetLabel());
  }
  return key.empty() ? Cells() : QORFindRenumbered(body_, there.GetLabel() + key, part);
}

// For each further piece that a groove has left of a side, the numbers with that in its place.
static std::vector<QORFaceName::Numbers> ListNumbersOfPieces(const QORFaceName::Numbers& numbers) {
  std::vector<QORFaceName::Numbers> all;
  for (const auto& [number, twin] : numbers)
    for (const auto& [side, piece] : twin.pieces) {
      all.push_back(numbers);
      all.back()[number].faces[side] = piece;
    }
  return all;
}

void Translation::ListPieces(const QORCellName& there) {
  if (!there.GetKey().empty()) return;  // it is one of several cells already
  for (const QORFaceName::Numbers& numbers : ListNumbersOfPieces(numbers_)) {
    const std::string label = there.Renumber(numbers).GetLabel();
    if (label != designation.cell.GetLabel()) designation.pieces.push_back(label);
  }
  isComplete &= designation.pieces.empty();
}

Cells Translation::FindAtOtherPieces(const QORCellName& there, const QORPartThere& part) const {
  Cells cells;
  for (const QORFaceName::Numbers& numbers : ListNumbersOfPieces(numbers_)) {
    const Cells found = QORFindRenumbered(body_, there, {numbers, part.body, part.turn});
    cells.insert(cells.end(), found.begin(), found.end());
  }
  return cells;
}

void Translation::Renumber(const QORPartThere& part) {
  const Designation former = designation;
  const QORCellName& there = former.cell;
  designation.cell = there.Renumber(numbers_);
  ListPieces(there);
  for (std::string& label : designation.otherLabels) label = QORCellName(label).Renumber(numbers_).GetText();
  for (std::string& end : designation.ends) {
    const Cells corners = QORFindRenumbered(body_, end, part);
    const QORCellName found = corners.size() == 1 ? corners[0]->GetDesignation() : QORCellName(end).Renumber({});
    end = found.GetLabel() + found.GetSense();
  }
  Cells found = QORFindRenumbered(body_, there, part);
  if (found.empty() && body_) found = FindAtOtherPieces(there, part);
  if (found.empty() && body_ && part.body) found = FindBesideOthers(there, part);
  if (found.empty() && body_) found = designation.FindAtCorners(body_);
  if (body_ && part.body && FindAmongLands(former, part)) return;
  isThere = !found.empty() && std::all_of(found.begin() + 1, found.end(),
                                          [&](const QORCell_var& piece) { return LieTogether(found[0], piece); });
  if (!isThere || there.GetKey().empty()) return;
  designation.cell = found[0]->GetDesignation();
  // Several pieces may share it, as those of a rim that the seam of a turned face parts.
  isComplete &= std::ranges::all_of(
      found, [&](const QORCell_var& each) { return each->GetDesignation() == designation.cell.GetText(); });
}

}  // namespace part
