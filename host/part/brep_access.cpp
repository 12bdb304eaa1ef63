/*
 * Turns cells of a part's body into shared accesses that outlast that body, and writes and reads
 * them as link names. Decoding and link reading both lead to the Get methods, which look in the
 * tool's registry for the written designation and make an object only when none is held. Later
 * queries reach the cells through FindPresentCells, which searches again when the body's tag has
 * changed and otherwise answers from cells_. An access with a foreign name is translated anew for
 * each new body, so its designation must be read only after that search has run.
 */
#include "host/part/brep_access.h"

#include <algorithm>
#include <unordered_map>

#include "host/modeler/operators.h"
#include "host/modeler/places.h"
#include "host/part/covered_faces.h"
#include "host/part/edited_profile.h"
#include "host/part/tool.h"
#include "host/part/translation.h"

using part::Cells;
using part::Designation;
using part::Translation;

class QORBRepAccess;

namespace {

// The accesses that somebody holds, by the text of their designation. Their container has them, by the tool.
using AccessesOfTool = std::unordered_map<std::string, QORBRepAccess*>;
// The pointers hold no reference: the constructor of an access enters it and the destructor takes
// it out again.
struct Accesses {
  std::unordered_map<int, AccessesOfTool> ofTools;
};
AccessesOfTool& GetAccesses(const QORFeature& tool) {
  // Both lookups create what they miss, so a tool without accesses gets an empty map. The
  // reference stays valid while other tools are added, as an unordered_map does not move its
  // elements.
  return tool.GetContainer()->GetFindings<Accesses>().ofTools[tool.GetNumber()];
}

// Of a piece that a groove had left of a side, once that is whole again. Empty: it was none.
Cells FindAtJoinedSides(const QORFeature& tool, Designation designation, const QORBody_var& body) {
  QORFaceName::Numbers numbers;
  for (const int number : designation.cell.GetFeatures())
    if (const QORISpecObject_var feature = part::FindFeature(tool, number))
      numbers[number] = {number, part::FollowJoinedSides(*QORFeature::Of(feature))};
  // Features that are gone have no entry in the numbers, as there is nothing to follow their sides
  // from.
  const QORCellName present = designation.cell.Renumber(numbers);
  // The same label would give nothing new to look for, and FindPresentCells comes here only after
  // its own search has found nothing.
  if (present.GetLabel() == designation.cell.GetLabel()) return {};
  // Only the copy is changed: the access itself goes on with the designation that it was
  // registered under.
  designation.cell = present;
  return designation.FindCells(body);
}

}  // namespace

// The tool and text_ make up the identity and stay the same for life. The rest is what was last
// found: bodyTag_ and cells_ belong together, and with a foreign name designation_ and isComplete_
// are replaced along with them, though text_ is not.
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
  // The front face of the designation tells the first feature and the back face the second.
  // Anything but an edge between two faces answers with the first.
  QORISpecObject_var GetSecondFeature() override {
    return IsAKindOf("QORREdgeImpl") ? FeatureOf(GetDesignation().cell.GetFaces().back()) : GetFeature();
  }
  void ListFeatures(QORListValQORBaseUnknown_var& features) override;
  QORBody_var GetBody() override;
  // The call brings cells_ up to date before its front is read, so the order of the two matters.
  QORCell_var GetCell() override { return FindPresentCells().empty() ? nullptr : cells_.front(); }
  QORListValQORBaseUnknown_var ListCells() override;
  QORListValQORBaseUnknown_var ListPieces() override {
    const QORBody_var body = GetBody();
    return body ? GetDesignation().FindPieces(body) : QORListValQORBaseUnknown_var();
  }
  QORListValQORBaseUnknown_var ListParted() override {
    const QORBody_var body = GetBody();
    return body ? GetDesignation().FindParted(body) : QORListValQORBaseUnknown_var();
  }
  QORListValQORBaseUnknown_var ListFaces() override;
  std::vector<std::string> ListGoneFaces() override;
  QORListValQORBaseUnknown_var ListSplitCells(QORRawCollint& counts) override;
  QORListValQORBaseUnknown_var Resolve(const QORISpecObject_var& scope) override;
  bool EndsAtOtherFeature() override;
  bool HasLostCorner() override {
    const QORBody_var body = GetBody();
    return body && GetDesignation().HasLostCorner(body);
  }
  bool IsLike(const QORIBRepAccess_var& other) override;
  HRESULT GetSupporting(unsigned flags, const QORUnicodeString& context, QORIBRepAccess_var& access) override;
  unsigned GetSupportFlags() override { return designation_.flags; }
  // All bits asked for must be set: with flags 2, asking for 3 gives 3 & 2 = 2 and so 0. Asking
  // for 0 gives 0, too.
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
  QORIBRepAccess_var FindAfterMotion(const QORMathTransformation& motion);
  // Compares the names of the faces and not the cells, so two pieces of one split face count as
  // lying on the same surface.
  bool LiesOnSurfaceOf(QORBRepAccess& other) {
    return tool_ == other.tool_ && GetDesignation().cell.GetFaces() == other.GetDesignation().cell.GetFaces();
  }

 private:
  void Forget();
  static int TagOf(const QORBody_var& body) { return body ? body->GetTag() : 0; }
  void Take(const Translation& here, const QORBody_var& body);
  const Cells& FindPresentCells();
  // With a foreign name the designation depends on the present body, so the search has to run
  // first. Without one it does not change after construction.
  const Designation& GetDesignation() {
    if (foreign_) FindPresentCells();
    return designation_;
  }
  // What stands for the cell by its name in this part, once that has it: itself until then.
  QORIBRepAccess_var GetFound() {
    // FindPresentCells must come before isComplete_, which it may set anew. An incomplete
    // translation keeps the foreign access, since the designation alone would lose part of the
    // name.
    return foreign_ && !FindPresentCells().empty() && isComplete_ ? Get(tool_, designation_) : QORIBRepAccess_var(this);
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
  bool isComplete_ = true;  // the designation says all that the foreign name does
  Cells cells_;
};

QORBRepAccess::QORBRepAccess(const QORVar<QORFeature>& tool, const Designation& designation, const std::string& text,
                             const std::optional<QORLinkName>& foreign)
    : type_(QORMetaClass::LateType(designation.GetAccessType())),
      tool_(tool),
      designation_(designation),
      foreign_(foreign),
      text_(text) {
  // An entry that is there already under this text is left as it is by emplace, so this object may
  // stay unregistered.
  GetAccesses(*tool_).emplace(text_, this);
}

QORIBRepAccess_var QORBRepAccess::Get(const QORVar<QORFeature>& tool, const Designation& designation,
                                      const Names& names) {
  const AccessesOfTool& there = GetAccesses(*tool);
  const std::string text = designation.Write();
  const auto found = there.find(text);
  // The constructor enters the new object in this same map, which can invalidate the iterator; it
  // must not be used after this.
  const auto access = found != there.end() ? QORVar<QORBRepAccess>(found->second)
                                           : QORVar<QORBRepAccess>::Adopt(new QORBRepAccess(tool, designation, text));
  // Names that are known already win: if feature 4 is held as Slot, a 4 passed as Groove is
  // dropped.
  access->names_.insert(names.begin(), names.end());
  return access;
}

QORIBRepAccess_var QORBRepAccess::Get(const QORVar<QORFeature>& tool, const QORLinkName& foreign) {
  // Foreign accesses share the registry with the others, but under the place that the foreign name
  // gives instead of a designation.
  const std::string text = foreign.GetPlace();
  const AccessesOfTool& there = GetAccesses(*tool);
  if (const auto found = there.find(text); found != there.end()) return found->second->GetFound();
  const QORBody_var body = QORIGeometricalElement_var(tool)->GetBody();
  const Translation here(*tool, body, foreign);
  // A full translation needs no foreign name any more, so the cell gets the same object as if it
  // had been decoded in this part.
  if (here.isThere && here.isComplete) return Get(tool, here.designation);
  const auto access = QORVar<QORBRepAccess>::Adopt(new QORBRepAccess(tool, here.designation, text, foreign));
  access->Take(here, body);
  return access;
}

void QORBRepAccess::Forget() {
  // Without a container there is no registry left to leave, and GetAccesses would go through a
  // null pointer.
  if (!tool_->GetContainer()) return;
  AccessesOfTool& accesses = GetAccesses(*tool_);
  // The entry may belong to another object with the same text, which has to stay findable.
  if (const auto found = accesses.find(text_); found != accesses.end() && found->second == this) accesses.erase(found);
}

QORISpecObject_var QORBRepAccess::FeatureOf(const std::string& face) const {
  return part::FindFeature(*tool_, QORFaceName(face).feature);
}

void QORBRepAccess::ListFeatures(QORListValQORBaseUnknown_var& features) {
  // A feature is left out when it is gone or in the list already, be it from another face or from
  // the caller.
  for (const std::string& face : GetDesignation().cell.GetFaces())
    if (const QORISpecObject_var feature = FeatureOf(face); feature && !features.Locate(feature))
      features.Append(feature);
}

QORBody_var QORBRepAccess::GetBody() {
  const QORIGeometricalElement_var element = tool_;
  return element ? element->GetBody() : nullptr;
}

void QORBRepAccess::Take(const Translation& here, const QORBody_var& body) {
  bodyTag_ = TagOf(body);
  designation_ = here.designation;
  isComplete_ = here.isComplete;
  // The designation is kept even when the cell is not there, but the body is searched only when
  // the translation says that it is.
  cells_ = body && here.isThere ? designation_.FindCells(body) : Cells();
}

const Cells& QORBRepAccess::FindPresentCells() {
  const QORBody_var body = GetBody();
  const int tag = TagOf(body);
  // The new tag is stored before the search, so an empty result is remembered as well and not
  // looked for again until the body changes. When the body goes, the tag turns from, say, 7 to 0
  // and the cells are emptied below.
  if (std::exchange(bodyTag_, tag) == tag) return cells_;
  if (foreign_)
    Take(Translation(*tool_, body, *foreign_), body);
  else
    cells_ = body ? designation_.FindCells(body) : Cells();
  // The two fallbacks run in this order and only while nothing is found. They leave designation_
  // alone, so the next body is searched by the original one first.
  if (cells_.empty() && body) cells_ = part::FindAtCoveredFace(*tool_, designation_.cell, body);
  if (cells_.empty() && body) cells_ = FindAtJoinedSides(*tool_, designation_, body);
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
      // One name can stand for several faces, so all that are found are appended. The cell itself
      // is not asked for, which is why this works when it is gone.
      QORListValQORBaseUnknown_var found;
      body->FindCells(name, found);
      for (const QORBaseUnknown_var& face : found) faces.Append(face);
    }
  return faces;
}

std::vector<std::string> QORBRepAccess::ListGoneFaces() {
  const QORBody_var body = GetBody();
  std::vector<std::string> gone = GetDesignation().cell.GetFaces();
  std::erase_if(gone, [&body](const std::string& name) {
    QORListValQORBaseUnknown_var found;
    // Without a body nothing is found, and all names count as gone.
    if (body) body->FindCells(name, found);
    return found.Size() > 0;
  });
  return gone;
}

QORListValQORBaseUnknown_var QORBRepAccess::ListSplitCells(QORRawCollint& counts) {
  const QORListValQORBaseUnknown_var cells = ListCells();
  counts = {cells.Size()};
  return cells;
}

QORListValQORBaseUnknown_var QORBRepAccess::Resolve(const QORISpecObject_var& scope) {
  // A feature of another tool as scope gives an empty list, even when the cell is there.
  const bool isInScope = !scope || part::ToolOf(scope) == tool_;
  if (!isInScope || FindPresentCells().empty()) return {};
  return {QORIBRepAccess_var(this)};
}

// The wall of a hole, behind which the material begins again.
static bool IsHollow(const QORFace_var& face) {
  // The orientation is filled in by GetSurface and read only after the surface has proved to be a
  // cylinder, as the operands run from left to right.
  int orientation = 1;
  return face && QORCylinder_var(face->GetSurface(&orientation)) && orientation < 0;
}

bool QORBRepAccess::EndsAtOtherFeature() {
  const Cells& cells = FindPresentCells();
  const std::vector<QOREdge_var> edges(cells.begin(), cells.end());
  if (edges.empty() || !edges[0]) return false;
  const QORBody_var body = GetBody();
  // With the latest feature of the edge's own faces at 5, a corner whose latest is 7 answers true.
  // A corner face of feature 2 does so only as a hollow cylinder, and one of feature 5 does not
  // count. The designation can be read directly here, as FindPresentCells has just run.
  const int last = designation_.cell.GetLatestFeature();
  return std::ranges::any_of(QORListEndCorners(edges), [&](const QORCellName& corner) {
    return corner.GetLatestFeature() > last || std::ranges::any_of(corner.GetFaces(), [&](const std::string& name) {
             return QORFaceName(name).feature < last && IsHollow(body->FindCell(name));
           });
  });
}

bool QORBRepAccess::IsLike(const QORIBRepAccess_var& other) {
  QORBRepAccess* const others = Of(other);
  if (this == others) return true;
  // What can't be told here as it was elsewhere is like nothing else.
  if (!others || foreign_ || others->foreign_ || !(tool_ == others->tool_)) return false;
  // Where they were picked is cleared in copies, since the text of the originals is their key in
  // the registry.
  Designation own = designation_, there = others->designation_;
  own.start.clear();
  there.start.clear();
  return own.Write() == there.Write();
}

HRESULT QORBRepAccess::GetSupporting(unsigned flags, const QORUnicodeString& context, QORIBRepAccess_var& access) {
  // Besides refusing a lost cell, this brings designation_ up to date before it is copied.
  if (FindPresentCells().empty()) return E_FAIL;
  Designation other = designation_;
  other.flags = flags;
  // The ends go with any change of flags. Only a selecting access is then tied to a piece again,
  // by the body as it is now.
  other.ends.clear();
  if (flags & MfSelectingFeatureSupport) other.MeanPiece(GetBody());
  other.context = context.IsNull() ? MfDefault3DView : context.ConvertToChar();
  access = Get(tool_, other);
  return S_OK;
}

QORIBRepAccess_var QORBRepAccess::FindAfterMotion(const QORMathTransformation& motion) {
  if (FindPresentCells().empty()) return nullptr;
  // The moved cell is looked for in the same body of the same tool. Null means that there is none
  // at that place, or that this access has no cell to start from.
  const Translation there(*tool_, GetBody(), designation_, motion);
  return there.isThere ? Get(tool_, there.designation) : nullptr;
}

QORIBRepAccess_var part::FindAfterMotion(const QORIBRepAccess_var& access, const QORMathTransformation& motion) {
  QORBRepAccess* const own = QORBRepAccess::Of(access);
  return own ? own->FindAfterMotion(motion) : nullptr;
}

class QORFaceAccess : public QORImplements<QORIRSur> {
  QOR_CLASS(QORFaceAccess, QORBaseUnknown, QORCodeExtension, "QORRSurImpl")
 public:
  // Anything that is not one of these accesses, null included, counts as different and gives 1.
  int Compare(const QORIRSur_var& other) override {
    QORBRepAccess *own = QORBRepAccess::Of(this), *others = QORBRepAccess::Of(other);
    return own && others && own->LiesOnSurfaceOf(*others) ? 0 : 1;
  }
};
QOR_TIE(QORFaceAccess, QORIRSur)

const QORFeature* part::GetToolOf(const QORIBRepAccess_var& access) {
  const QORBRepAccess* const own = QORBRepAccess::Of(access);
  return own ? &own->GetTool() : nullptr;
}

void part::MarkDependentsOfCells(const QORFeature& tool) {
  if (QORFeatureContainer* container = tool.GetContainer())
    QORFeature::MarkDependentsOnNames(*container->GetDocument());
}

// ------------------------------------------------------------------------------------------------------------ Decoding

namespace {

QORIBRepAccess_var Decode(const QORCell_var& cell, const QORBody_var& body, const QORMathLine* sight) {
  const QORBaseUnknown_var owner = body ? body->GetOwner() : nullptr;
  const QORVar<QORFeature> tool = QORFeature::Of(owner);
  const QORIGeometricalElement_var element = tool;
  // The body must be the one that its tool has now, and the cell must be of that body's topology.
  // A cell kept from before a change fails here, as its name might no longer fit the part.
  if (!cell || !element || !(element->GetBody() == body) || cell->GetTopology() != body->GetTopology()) return nullptr;
  Designation designation;
  designation.cell = cell->GetDesignation();
  designation.otherLabels = cell->GetOtherLabels();
  // The line matters only for merged cells: without other labels there is nothing to choose
  // between.
  if (sight && !designation.otherLabels.empty()) designation.MeanLabel(QORCellPlace::GetLabelAlong(*sight, cell), body);
  return designation.cell.GetText().empty() ? nullptr : QORBRepAccess::Get(tool, designation);
}

}  // namespace

QORIBRepAccess_var QORBRepDecodeCellInBody(const QORCell_var& cell, const QORBody_var& body) {
  return Decode(cell, body, nullptr);
}

QORIBRepAccess_var QORBRepDecodeCellAlong(const QORMathLine& sight, const QORCell_var& cell, const QORBody_var& body) {
  return Decode(cell, body, &sight);
}

// ---------------------------------------------------------------------------------------------------------- Link names

// That of the tool, and the designation.
HRESULT QORBRepAccess::GetLinkName(_SEQUENCE_octet& name, int) {
  if (IsNull()) return E_FAIL;
  QORDocument* const document = GetDocument();
  document->AddNameResolver('B', part::FindAccess);  // an exported drawing may hold copies of parts
  // A foreign name is passed on with its own text, home and names, so that it can still be
  // translated in a later part. Only the document, storage and type below are those of the present
  // one.
  QORLinkName written = foreign_.value_or(QORLinkName());
  written.document = document->GetIdentifier().ConvertToChar();
  written.storage = document->StorageName().ConvertToChar();
  written.type = document->GetMetaObject()->GetName();
  if (!foreign_) {
    written.scheme = 'B';
    // FindAccess splits at this first line break, so the place of the tool has to come before it
    // and the designation after it.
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
  // The change count spares looking up the titles when nothing in the part has changed. As
  // namedAt_ starts at -1, a count from 0 up makes the first call read them.
  const int now = tool_->GetContainer()->GetChangeCount();
  if (std::exchange(namedAt_, now) != now)
    for (const int number : designation_.GetFeatures())
      if (const QORISpecObject_var feature = part::FindFeature(*tool_, number))
        names_[number] = QORLinkName::GetTitle(*QORFeature::Of(feature));
  return names_;
}

QORBaseUnknown_var part::FindAccess(QORDocument* document, const std::string& text) {
  // In "P\nD\nrest" the breaks are at 1 and 3, so the tool is "P", the designation is the 3 - 1 -
  // 1 = 1 character "D", and the foreign part starts at 4. Without a second break the length is
  // huge and substr takes all that is left.
  const std::size_t line = text.find('\n'), end = text.find('\n', line + 1);
  Designation designation;
  if (line == std::string::npos || !designation.Read(text.substr(line + 1, end - line - 1))) return nullptr;
  const QORBaseUnknown_var found = document->FindFeature(text.substr(0, line));
  QORFeature* const tool = QORFeature::Of(found);
  if (!tool || tool->IsNull() || !tool->IsAKindOf("PrtTool")) return nullptr;
  QORLinkName foreign;
  if (end == std::string::npos || !foreign.ReadText(std::string_view(text).substr(end + 1)))
    return QORBRepAccess::Get(tool, designation);
  // The document must be set before IsAtHome is asked, as it is the one where the name is read
  // now.
  foreign.document = document->GetIdentifier().ConvertToChar();
  // At home the designation holds as it is written, and only the names of features are taken
  // along. Elsewhere the whole foreign name is needed to translate it.
  return foreign.IsAtHome() ? QORBRepAccess::Get(tool, designation, foreign.names) : QORBRepAccess::Get(tool, foreign);
}
