#include "library/QORAnnDimension.m/LocalInterfaces/FaceNames.h"

#include <algorithm>
#include <array>
#include <map>
#include <utility>

#include "host/features/feature.h"
#include "host/features/revisions.h"
#include "host/part/lasting_name.h"
#include "host/part/same_part.h"
#include "host/part/tool.h"
#include "interfaces/connector.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrTopoUtilities.h"
#include "library/QORAnnDimension.m/LocalInterfaces/FacesBeside.h"
#include "library/QORAnnDimension.m/LocalInterfaces/MeasuredElement.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimensionKinds.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/PieceEnds.h"

namespace {

// Of faces, by their numbers in the part. 0: it has none.
using Names = std::map<std::uint32_t, std::uint32_t>;

// Where the dimension was drawn last: it may have been lost in the parts since.
struct DrawnCell {
  QORUnicodeString part;
  std::uint32_t shape = 0;
  friend bool operator==(const DrawnCell&, const DrawnCell&) = default;
};

// Of an element: its part, and the faces there.
struct NamedFaces {
  QORUnicodeString part;  // the identity of its document. Empty: it lies in none
  Names names;
  std::uint32_t shape = 0;  // that its cell had
  DrawnCell drawn = {};
  QORPartAxes axes = {};
  friend bool operator==(const NamedFaces&, const NamedFaces&) = default;
};
using Ends = std::array<NamedFaces, 2>;

QORUnicodeString IdentifyPart(const QORIBRepAccess_var& access) {
  const QORILinkableObject_var cell = access;
  QORDocument* const document = cell ? cell->GetDocument() : nullptr;
  return document ? document->GetIdentifier() : QORUnicodeString();
}

QORIBRepAccess_var GetAccess(const QORIDrwConnector_var& connector) {
  const QORIConnector_var element = FollowsPart(connector) ? connector : QORIDrwConnector_var();
  return element ? element->GiveReferenceObject() : QORILinkableObject_var();
}

// In the part itself: connectors may have copies, whose edges are called otherwise. Where an edge is gone, as at an end
// that has got a chamfer, it is another one of the wall that shows there. Null: nothing does.
QORCell_var FindCell(const QORIDrwConnector_var& connector) {
  if (const QORCell_var cell = GetAccess(connector)->GetCell()) return cell;
  QORListValQORBaseUnknown_var shown;
  QORCntrTopoUtilities::GetCellsFromConnector(connector, shown);
  return shown.Size() ? shown[1] : QORBaseUnknown_var();
}

// Where a length on the element ends.
std::optional<PieceEnds> ReadEnds(const QORIDrwConnector_var& connector, QORAnnAssociativity& record) {
  const bool isStored = connector && connector->GetStoredAssociativity(record) == S_OK && record.RealA > 0;
  return isStored ? std::optional(PieceEnds(record.RealA)) : std::nullopt;
}

// Others may have parted the face since a length on it was made, which ends at the edges of any piece then.
QORListValQORBaseUnknown_var ListPieces(const QORIBRepAccess_var& access, const QORCell_var& cell) {
  QORListValQORBaseUnknown_var pieces = access->ListPieces();
  if (!QORFace_var(cell) || !pieces.Locate(cell)) pieces = {cell};
  return pieces;
}

// What the cells of a part are called; with a revision: as that names them.
class Naming {
 public:
  Naming(const QORIBRepAccess_var& access, QORDocument* revision) : access_(access), revision_(revision) {
    if (revision) same_ = QORSamePart::FindFrom(*revision, access);
  }
  std::uint32_t GetNumber(const QORCell_var& cell, const std::string& label) const {
    const QORCell_var there = same_ ? same_->CarryBack(cell) : nullptr;
    const QORIBRepAccess_var access = there ? QORBRepDecodeCellInBody(there, same_->body) : nullptr;
    return access ? QORNumberCellName(access, there->GetLabel()) : QORNumberCellName(access_, label, revision_);
  }
  // Where it has grown together with others, these too: they may be apart again in another part.
  void Name(const QORFace_var& face, Names& names) const {
    for (const std::string& label : face->GetOtherLabels())
      names[QORCellName(label).GetNumber()] = QORNumberCellName(access_, label, revision_);
    names[::GetNumber(face)] = GetNumber(face, face->GetLabel());
  }

 private:
  const QORIBRepAccess_var& access_;
  QORDocument* const revision_;
  std::optional<QORSamePart> same_;
};

// What lengths on a cell may end at: an edge ends at its corners, and what a view or section shows of a face at the
// edges of that.
Names NameEnds(const Naming& naming, const QORListValQORBaseUnknown_var& pieces) {
  QORListValQORBaseUnknown_var ends;
  if (const QOREdge_var edge = pieces[1]) {
    QORVertex_var start, end;
    edge->GetVertices(start, end);
    ends = {start, end};
  }
  for (const QORFace_var face : pieces)
    if (face)
      for (const QORBaseUnknown_var& edge : face->ListEdges()) ends.Append(edge);
  Names names;
  for (const QORCell_var end : ends) {
    std::vector<std::string> labels = end->GetOtherLabels();
    labels.push_back(end->GetLabel());
    for (const std::string& label : labels)
      if (const std::uint32_t number = PieceEnds::GetNumber(label))
        names[number] = PieceEnds::Shorten(naming.GetNumber(end, label));
  }
  return names;
}

// All that hang on one face look theirs up at its first piece.
struct KnownEnds {
  Names names;
  int knownAt = -1;  // the changes in the part by then
};

const Names& FindEnds(const QORIBRepAccess_var& access, const QORListValQORBaseUnknown_var& pieces) {
  auto& [names, knownAt] = QORCell_var(pieces[1])->GetFindings<KnownEnds>();
  const QORISpecObject_var owner = access->GetFeature();
  const QORFeature* const feature = QORFeature::Of(owner);
  const int now = feature ? feature->GetContainer()->GetChangeCount() : -1;
  if (std::exchange(knownAt, now) != now || now < 0) names = NameEnds({access, nullptr}, pieces);
  return names;
}

QORListValQORBaseUnknown_var ListFaces(const QORCell_var& cell) {
  QORListValQORBaseUnknown_var faces;
  if (const QOREdge_var edge = cell)
    edge->ListBoundedCells(nullptr, faces);
  else if (cell)
    faces.Append(cell);
  return faces;
}

// Those of the faces that are there.
void ForEachLandmark(MeasuredLine& line, const QORListValQORBaseUnknown_var& faces, const auto& follow) {
  for (const QORFace_var face : faces)
    for (Landmark& landmark : line.beside)
      if (face && GetNumber(face) == landmark.face) follow(landmark.way, face);
}

QORPartAxes FindAxes(const QORListValQORBaseUnknown_var& faces) {
  const QORFace_var any = faces.Size() ? faces[1] : QORBaseUnknown_var();
  return any ? QORPartAxes::Find(any) : QORPartAxes();
}

// Of the ends of lines there, only its own have to be known later: those of a length, and the corner that a distance is
// measured at. With a revision: as that names them, and all, as it looks for them there.
NamedFaces FindFaces(const QORIDrwConnector_var& connector, const EndCorners& corners,
                     QORDocument* revision = nullptr) {
  const QORIBRepAccess_var access = GetAccess(connector);
  NamedFaces found{IdentifyPart(access), {}};
  const QORCell_var cell = found.part.IsNull() ? QORCell_var() : FindCell(connector);
  found.shape = QORNumberShape(cell);
  found.drawn = {found.part, found.shape};
  const QORListValQORBaseUnknown_var faces = ListFaces(cell);
  found.axes = FindAxes(faces);
  const Naming naming(access, revision);
  // Of the pieces that a groove has left there, the revision may know any one.
  const bool mayBeParted = revision && QORFace_var(cell);
  for (const QORFace_var face : mayBeParted ? access->ListCells() : faces)
    if (face) naming.Name(face, found.names);
  QORAnnAssociativity record;
  const std::optional<PieceEnds> own = cell ? ReadEnds(connector, record) : std::nullopt;
  if (!own && !(cell && (corners.own || corners.other))) return found;
  const QORListValQORBaseUnknown_var pieces = ListPieces(access, cell);
  if (revision) {
    found.names.merge(NameEnds(naming, pieces));
    return found;
  }
  const Names& ends = FindEnds(access, pieces);
  const PieceEnds length = own.value_or(PieceEnds());
  for (const std::uint32_t number : {length.start, length.end, corners.own, corners.other})
    if (const auto end = ends.find(number); end != ends.end()) found.names[number] = end->second;
  return found;
}

// The connectors among the elements that are measured.
std::array<QORIDrwConnector_var, 2> GetConnectors(const DimensionParts& parts) {
  const QORICst_var constraint = parts.dimension->GetDimCst();
  if (!constraint) return {};
  return {constraint->GetElement(1), constraint->GetElement(2)};
}

std::array<EndCorners, 2> ReadCorners(const DimensionParts& parts) {
  if (!IsAnyDistance(parts.type)) return {};
  const MeasuredSides sides = MeasuredSides::Read(parts);
  return {sides.corners[0], sides.corners[1]};
}

// For each element its part, its shape, the same of where it was drawn, how many faces follow, and these. Then for each
// the axes of its part, which older dimensions don't tell.
std::optional<Ends> ReadNames(const DimensionParts& parts) {
  _SEQUENCE_CORBAAny stored;
  if (!ReadProperty(parts.properties, FaceNamesProperty, stored)) return {};
  int next = 0;
  const auto read = [&](auto& value) {
    if (next < stored.length()) stored[next++].Get(value);
  };
  const auto takeReal = [&] {
    double number = 0;
    read(number);
    return number;
  };
  const auto take = [&] { return static_cast<std::uint32_t>(takeReal()); };
  Ends ends;
  for (NamedFaces& end : ends) {
    read(end.part);
    end.shape = take();
    read(end.drawn.part);
    end.drawn.shape = take();
    for (std::uint32_t count = take(); count > 0 && next < stored.length(); --count) {
      const std::uint32_t number = take();
      end.names[number] = take();
    }
  }
  for (NamedFaces& end : ends) {
    end.axes.tellers = take();
    for (QORMathVector& axis : end.axes.columns)
      for (double* const coordinate : {&axis.x, &axis.y, &axis.z}) *coordinate = takeReal();
  }
  return ends;
}

void WriteNames(const DimensionParts& parts, const Ends& ends) {
  _SEQUENCE_CORBAAny stored;
  const auto add = [&stored](const auto& value) {
    stored.length(stored.length() + 1);
    stored[stored.length() - 1].Set(value);
  };
  for (const auto& [part, names, shape, drawn, axes] : ends) {
    add(part);
    add(static_cast<double>(shape));
    add(drawn.part);
    add(static_cast<double>(drawn.shape));
    add(static_cast<double>(names.size()));
    for (const auto& [number, name] : names) {
      add(static_cast<double>(number));
      add(static_cast<double>(name));
    }
  }
  for (const NamedFaces& end : ends) {
    add(static_cast<double>(end.axes.tellers));
    for (const QORMathVector& axis : end.axes.columns)
      for (const double coordinate : {axis.x, axis.y, axis.z}) add(coordinate);
  }
  WriteProperty(parts.properties, FaceNamesProperty, stored);
}

// The faces of an element in its former part, as its present one numbers them. One that this lacks goes by its name: it
// may be there again in the next one.
class Renumbering {
 public:
  Renumbering(const NamedFaces& before, const NamedFaces& now, QORDocument& former,
              const QORIDrwConnector_var& connector)
      : before_(before),
        now_(now),
        former_(former),
        access_(GetAccess(connector)),
        cell_(FindCell(connector)),
        same_(QORSamePart::FindFrom(former, access_)) {}

  void operator()(std::uint32_t& face) const {
    if (const auto known = before_.names.find(face); known != before_.names.end()) face = known->second;
    const auto isCalledSo = [face](const auto& each) { return face && each.second == face; };
    if (const auto same = std::ranges::find_if(now_.names, isCalledSo); same != now_.names.end()) face = same->first;
  }
  void operator()(MeasuredLine& line) const {
    for (Landmark& landmark : line.beside) (*this)(landmark.face);
    ForEachLandmark(line, ListFaces(cell_), [this](QORLandmark& way, const QORFace_var& face) { TakeOver(way, face); });
  }
  // Where one of them is unknown, a length can't tell which piece it was: it has lost both.
  void operator()(PieceEnds& ends, bool isLength) const {
    bool isUnclear = false;
    for (std::uint32_t* const end : {&ends.start, &ends.end}) {
      if (const auto known = before_.names.find(*end); known != before_.names.end())
        *end = known->second ? known->second : lost;
      isUnclear |= *end == lost;
    }
    if (isUnclear && isLength) return;  // they go by their names, and may be told again in the next one
    (*this)(ends.start);
    (*this)(ends.end);
  }
  // In its own axes, as the other hand of a brace does that was put in at the same place.
  bool LiesOtherwise() const {
    if (same_) return !same_->motion.GetMatrix().IsIdentity();
    const QORFeature* const tool = part::GetToolOf(access_);
    const auto turn = tool ? QORRevisions::FindTurn(*tool, former_) : std::nullopt;
    return turn && !turn->IsIdentity();
  }

 private:
  static constexpr std::uint32_t lost = 2;  // no cell has this number

  // Where the shape has told which face it is, that tells the way, too: the features of a symmetrical pocket may be the
  // same in both hands of a part, and know nothing of the mirror.
  void TakeOver(QORLandmark& way, const QORFace_var& face) const {
    if (const QORFace_var there = same_ ? same_->CarryBack(face) : nullptr)
      way = {face, same_->motion * way.Find(there)};
    else
      way.TakeOver(QORSeeFrom(former_, access_, face), face);
  }

  const NamedFaces &before_, &now_;
  QORDocument& former_;
  const QORIBRepAccess_var access_;
  const QORCell_var cell_;
  const std::optional<QORSamePart> same_;
};

void RenumberEnds(const QORIDrwConnector_var& connector, const Renumbering& renumber) {
  QORAnnAssociativity record;
  std::optional<PieceEnds> ends = ReadEnds(connector, record);
  if (!ends) return;
  renumber(*ends, record.IsLength);
  record.RealA = ends->Pack();
  connector->SetStoredAssociativity(record);
}

// All that the dimension remembers at that end.
void ForEachLine(const DimensionParts& parts, int end, const auto& follow) {
  if (IsAnyDistance(parts.type)) {
    MeasuredSides sides = MeasuredSides::Read(parts);
    follow(sides.towards[end]);
    follow(sides.towardsEnd[end]);
    follow(sides.outlines[end]);
    sides.Store(parts);
  }
  for (const auto drawing : {MeasuredArms::Last, MeasuredArms::BeforeTurn})
    if (std::optional<MeasuredArms> arms = MeasuredArms::Read(parts, drawing)) {
      follow(arms->arms[end].line);
      follow(arms->arms[end].outline);
      arms->Store(parts, drawing);
    }
  if (end != 0) return;
  for (const char* const name : {OutlineProperty, UpwardsProperty}) {
    MeasuredLine line = ReadLine(parts, name);
    follow(line);
    StoreLine(parts, name, line);
  }
}

// Once the part has other axes, though it may lie as it did, what is remembered in them counts from these. False: it
// has the same.
bool FollowAxes(const DimensionParts& parts, int end, const QORCell_var& cell, QORPartAxes& before) {
  const QORListValQORBaseUnknown_var faces = ListFaces(cell);
  const QORPartAxes now = FindAxes(faces);
  if (!now.tellers || now == before) return false;
  const QORPartAxes former = std::exchange(before, now);
  if (!former.tellers) return true;
  ForEachLine(parts, end, [&](MeasuredLine& line) {
    ForEachLandmark(line, faces, [&](QORLandmark& way, const QORFace_var& face) { way.TakeOver(former, face); });
  });
  return true;
}

// Where a groove has parted the face there, each piece is still that: a section may cut any of them.
void RenumberShape(const DimensionParts& parts, const QORIDrwConnector_var& connector, const Renumbering& renumber) {
  std::optional<MeasuredShape> shape = MeasuredShape::Read(parts);
  if (!shape) return;
  for (std::uint32_t& face : shape->faces) renumber(face);
  std::vector<std::uint32_t> pieces;
  for (const QORFace_var piece : GetAccess(connector)->ListCells())
    if (piece) pieces.push_back(GetNumber(piece));
  if (std::ranges::find_first_of(shape->faces, pieces) != shape->faces.end()) shape->faces = pieces;
  shape->Store(parts);
}

// Whether the former part still has the cell that was drawn. Its name may lead to another piece of an edge here, or the
// kernel has cut that elsewhere: then any cell may be the one.
bool HasShape(const QORSamePart& same, const QORIBRepAccess_var& access, std::uint32_t drawnShape) {
  const auto isIt = [&](const QORCell_var& cell) { return QORNumberShape(cell) == drawnShape; };
  if (std::ranges::any_of(access->ListPieces(), [&](const QORCell_var& piece) { return isIt(same.CarryBack(piece)); }))
    return true;
  QORListValQORBaseUnknown_var cells;
  for (const int dimension : {0, 1, 2}) same.body->ListCells(dimension, cells);
  return std::ranges::any_of(cells, isIt);
}

// Parts of the same shape have the ends of the dimension at the same places, whatever was shown between them. Once one
// end lies in a part of another shape, or its former part has got one, what was drawn tells nothing.
PlacesInShape CarryPlaces(const DimensionParts& parts, const Ends& ends, PlacesInShape places) {
  const auto connectors = GetConnectors(parts);
  const bool hasBothEnds = !QORICst_var(parts.dimension->GetDimCst())->GetElement(2);
  std::ranges::copy(places.drawn, places.ends);
  for (int i : {0, 1}) {
    const auto& [part, shape] = ends[i].drawn;
    if (part.IsNull()) continue;
    const QORIBRepAccess_var access = GetAccess(connectors[i]);
    QORDocument* const former = QORDocument::Find(part);
    const std::optional<QORSamePart> same = access && former ? QORSamePart::FindFrom(*former, access) : std::nullopt;
    if (!same || !HasShape(*same, access, shape)) {
      for (PlacesInShape::End& end : places.ends) end.isCarried = false;
      return places;
    }
    for (int end : {0, 1}) {
      if (end != i && !hasBothEnds) continue;
      auto& [place, sight, along, isCarried, isCut] = places.ends[end];
      place = same->motion * (QORMathPoint() + place) - QORMathPoint();
      sight = same->motion * sight;
      along = same->motion * along;
      isCarried = true;
    }
  }
  return places;
}

// Rather than lost there: what a detail leaves out is drawn, too, and only marked after that.
bool WasDrawnInItsPart(const DimensionParts& parts) {
  const std::optional<Ends> known = ReadNames(parts);
  return known && std::ranges::all_of(*known, [](const NamedFaces& end) { return end.drawn.part == end.part; });
}

}  // namespace

void StoreFaceNames(const DimensionParts& parts) {
  const auto [first, second] = GetConnectors(parts);
  const auto [atFirst, atSecond] = ReadCorners(parts);
  const Ends now{FindFaces(first, atFirst), FindFaces(second, atSecond)};
  const bool isOfPart = !now[0].part.IsNull() || !now[1].part.IsNull();
  if (isOfPart && ReadNames(parts) != now) WriteNames(parts, now);
}

FollowedFaces::FollowedFaces(QORDrwDimDimensionMdl& model) : model_(model) {
  const DimensionParts parts(model);
  if (parts.AreThere() && parts.strength != GenStrong) Follow(parts);
}

FollowedFaces::~FollowedFaces() {
  if (!known_) return;
  if (model_.IsImpossibleUpdateColor(nullptr) && !WasDrawnInItsPart(DimensionParts(model_)))
    known_->PutBack();
  else
    records_->LetGo();
}

void FollowedFaces::Follow(const DimensionParts& parts) {
  std::optional<Ends> known = ReadNames(parts);
  if (!known) return;
  const auto connectors = GetConnectors(parts);
  bool hasChanged = false, hasOtherAxes = false;
  for (int i : {0, 1}) {
    NamedFaces& before = (*known)[i];
    const QORIDrwConnector_var& connector = connectors[i];
    const QORUnicodeString part = before.part.IsNull() ? before.part : IdentifyPart(GetAccess(connector));
    if (part == before.part && !part.IsNull()) {
      const QORCell_var cell = FindCell(connector);
      if (QORNumberShape(cell) != before.shape) PlacesInShape::Forget(parts);
      hasOtherAxes |= FollowAxes(parts, i, cell, before.axes);
    }
    QORDocument* const former = QORDocument::Find(before.part);
    if (!former || part.IsNull() || part == before.part) continue;
    const QORDocument::Reading reading(*former);  // it may be closed by now
    const NamedFaces now = FindFaces(connector, ReadCorners(parts)[i], former);
    if (!now.shape) continue;  // it may come back in the next one
    if (!known_) {
      known_.emplace(parts.properties);
      records_.emplace(parts);
    }
    const Renumbering renumber(before, now, *former, connector);
    ForEachLine(parts, i, renumber);
    if (parts.type == DrwDimAngle && renumber.LiesOtherwise()) MeasuredArms::ForgetHand(parts);
    if (IsAnyDistance(parts.type)) {
      MeasuredSides sides = MeasuredSides::Read(parts);
      ReturnToOutline(parts, i + 1, sides.outlines[i]);  // the axis of its face may run the other way here
      renumber(sides.corners[i].own);
      renumber(sides.corners[i].other);
      renumber(sides.walls[i]);
      sides.Store(parts);
    }
    if (i == 0) RenumberShape(parts, connector, renumber);
    RenumberEnds(connector, renumber);
    const DrawnCell drawn = before.drawn;
    before = FindFaces(connector, ReadCorners(parts)[i]);
    before.drawn = drawn;
    hasChanged = true;
  }
  if (hasChanged) {
    CarryPlaces(parts, *known, PlacesInShape::Find(parts)).Store(parts, PlacesInShape::Last);
    if (const auto former = PlacesInShape::Read(parts, PlacesInShape::BeforeTurn))
      CarryPlaces(parts, *known, *former).Store(parts, PlacesInShape::BeforeTurn);
  }
  if (hasChanged || hasOtherAxes) WriteNames(parts, *known);
}

std::optional<PlacesInShape> FindLastPlaces(const DimensionParts& parts) {
  const std::optional<Ends> known = ReadNames(parts);
  return known ? std::optional(CarryPlaces(parts, *known, PlacesInShape::Find(parts))) : std::nullopt;
}
