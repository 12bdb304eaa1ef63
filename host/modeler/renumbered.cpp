#include "host/modeler/renumbered.h"

#include <algorithm>

#include "host/modeler/shape.h"

namespace kernel {

namespace {

// The number here that a face had before, and its age.
using Making = std::pair<int, int>;

Making Rename(std::string& label, int age, const QORFaceName::Numbers& numbers) {
  const QORFaceName renamed = QORFaceName(label).Renumber(numbers);
  label = renamed.Write();
  return {renamed.feature, age};
}

bool IsOneToOne(const QORFaceName::Numbers& numbers) {
  std::set<int> here;
  return std::ranges::all_of(
      numbers, [&](const auto& each) { return !each.second.number || here.insert(each.second.number).second; });
}

QORFaceName::Numbers Invert(const QORFaceName::Numbers& numbers) {
  QORFaceName::Numbers back;
  for (const auto& [there, here] : numbers) {
    if (!here.number) continue;
    std::vector<int> faces(here.faces.empty() ? 0 : std::ranges::max(here.faces) + 1, QORFaceName::Twin::nowhere);
    for (std::size_t i = 0; i < here.faces.size(); ++i)
      if (here.faces[i] != QORFaceName::Twin::nowhere) faces[here.faces[i]] = static_cast<int>(i);
    back.emplace(here.number, QORFaceName::Twin(there, faces)).first->second.longer = -here.longer;
  }
  return back;
}

// As the other part has them: with its numbers, the ages that they have among these, and the axes that lie as there.
std::vector<FaceMark> RenameMarks(std::vector<FaceMark> marks, const QORFaceName::Numbers& numbers,
                                  const QORFaceName::Numbers& back) {
  std::map<Making, int> ages;
  const auto rename = [&](std::string& label, int age) {
    const Making making = Rename(label, age, back);
    ages.emplace(making, 0);
    return making;
  };
  const auto turn = [&](auto& made, const Making& making) {
    if (const auto twin = numbers.find(making.first); twin != numbers.end())
      made.axes = made.axes * twin->second.GetAxes();
  };
  std::vector<std::pair<int*, Making>> makings;
  for (FaceMark& mark : marks) {
    for (std::string& label : mark.labels) {
      const Making making = rename(label, mark.age);
      if (&label != &mark.labels[0]) continue;
      makings.emplace_back(&mark.age, making);
      turn(mark, making);
    }
    for (FaceMark::Origin& origin : mark.origins) {
      makings.emplace_back(&origin.age, rename(origin.label, origin.age));
      turn(origin, makings.back().second);
    }
  }
  int next = 0;
  for (auto& [making, age] : ages) age = next++;
  for (const auto& [age, making] : makings) *age = ages[making];
  return marks;
}

}  // namespace

Topology& Topology::GetRenumbered(const QORFaceName::Numbers& numbers, const std::optional<Frame>& frame) {
  const auto isKnown = [&](const Renumbered& each) {
    return each.frame == frame && std::ranges::includes(each.numbers, numbers);
  };
  if (const auto known = std::ranges::find_if(renumbered_, isKnown); known != renumbered_.end())
    return *known->topology;
  // Each cell tells a few numbers of its part: one body serves them all.
  QORFaceName::Numbers all = numbers;
  const auto isSamePart = [&](const Renumbered& each) {
    QORFaceName::Numbers both = numbers;
    both.insert(each.numbers.begin(), each.numbers.end());
    if (each.frame != frame || !std::ranges::includes(both, each.numbers) || !IsOneToOne(both)) return false;
    all = std::move(both);
    return true;
  };
  constexpr std::size_t mostParts = 8;
  if (const auto part = std::ranges::find_if(renumbered_, isSamePart); part != renumbered_.end())
    renumbered_.erase(part);
  else if (renumbered_.size() == mostParts)
    renumbered_.erase(renumbered_.begin());
  const QORFaceName::Numbers back = Invert(all);
  const std::shared_ptr<Topology> other = Make(shape, RenameMarks(marks, all, back), home);
  // Which parts of a merged face meet a cell takes long to find out, and is the same there.
  TellAllApart();
  for (const auto& [place, names] : namesAt_)
    for (const std::string& name : names) other->namesAt_[place].push_back(QORFaceName(name).Renumber(back).Write());
  // A tube looks the same however it is turned about its axis: only its bores tell that then, which no axes go by.
  if (const Frame own = other->FindFrame();
      frame && (!own.hand || own.hand != frame->hand || own.tellers != frame->tellers))
    other->frameOfBody = frame;
  TellHowFeaturesRun(*other);
  renumbered_.push_back({all, frame, other});
  return *other;
}

static std::string RunBack(std::string sense) {
  for (char& sign : sense)
    if (sign != '.') sign = sign == '+' ? '-' : '+';
  return sense;
}

// The only edge or corner of its name within one feature was told how it runs in the body that this had alone, in the
// other part too. The whole part may see it run the other way, as that of all that was cut out does: the faces look
// inwards there. On its faces, that goes by the order of their names.
void Topology::TellHowFeaturesRun(Topology& other) {
  GetKey(2, 1);  // now all cells are told apart
  const std::optional<Frame> own = std::exchange(frame_, Frame()), whole = std::exchange(other.frame_, Frame());
  for (const int dimension : {0, 1})
    for (const auto& [label, sharing] : cellsOf_[dimension]) {
      const auto isOther = [&](int i) { return GetFirstPiece(dimension, i) != GetFirstPiece(dimension, sharing[0]); };
      if (QORCellName(label).GetFeatures().size() != 1 || std::ranges::any_of(sharing, isOther)) continue;
      const std::vector<std::string> steps = QORSplitName(GetKeyText(dimension, sharing[0]), QORCellName::keyMark);
      const bool isSense = !steps.empty() && steps[0].find_first_of(":#") == std::string::npos;
      std::string sense = isSense ? steps[0] : "";
      if (isSense && IsOnFaces(dimension, sense)) {
        const bool runsBack = AreOpposed(sense, GetSenseOnFaces(sharing[0]));
        sense = other.GetSenseOnFaces(sharing[0]);
        if (runsBack) sense = RunBack(sense);
      }
      const CellKey way{sense.empty() ? "" : QORCellName::keyMark + sense, {}};
      for (const int i : sharing) other.Inherit(dimension, i, other.GetLabel(dimension, i), way, false);
    }
  frame_ = own;
  other.frame_ = whole;
}

}  // namespace kernel

static kernel::Topology& See(kernel::Topology& own, const QORPartThere& there) {
  const auto topology = there.body ? there.body->GetTopology() : nullptr;
  if (!topology) return own.GetRenumbered(there.numbers, {});
  kernel::Topology::Frame frame = topology->GetFrame();
  frame.axes = there.turn * frame.axes;
  if (frame.hand) frame.hand = kernel::GetHand(frame.axes);
  return own.GetRenumbered(there.numbers, frame);
}

QORCell_var QORSeeRenumbered(const QORCell_var& cell, const QORPartThere& there) {
  return kernel::Guard("SeeRenumbered", [&] {
    const auto topology = cell ? cell->GetTopology() : nullptr;
    if (!topology || topology->marks.empty()) return cell;
    return See(*topology, there).GetCell(cell->GetDimension(), cell->GetIndex());
  });
}

std::vector<QORCell_var> QORFindRenumbered(const QORBody_var& body, const QORCellName& designation,
                                           const QORPartThere& there) {
  return kernel::Guard("FindRenumbered", [&] {
    std::vector<QORCell_var> cells;
    const auto topology = body ? body->GetTopology() : nullptr;
    if (!topology) return cells;
    int dimension = 0;
    std::vector<int> found = topology->Find(designation.Renumber(there.numbers).GetLabel(), dimension);
    // Seeing the whole body costs far more than to learn that it has no such cell.
    if (!found.empty() && !designation.GetKey().empty())
      found = See(*topology, there).Find(designation.GetText(), dimension);
    for (const int index : found) cells.push_back(topology->GetCell(dimension, index));
    return cells;
  });
}
