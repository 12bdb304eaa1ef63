// Random parts, dimensioned in all kinds of views while both are edited: what a dimension says is what the parameters
// of its part say, unless it is marked as lost.
//
//   DAYS="1 99" ./test truth    plays the days of these numbers
//
// A failure tells all that was done on its day.
#include <map>
#include <set>
#include <sstream>

#include "host/drawing/records.h"
#include "host/features/link_services.h"
#include "host/features/undo.h"
#include "interfaces/dimension_system.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "tests/creation/drawn.h"
#include "tests/creation/part_scene.h"
#include "tests/truth/designer.h"
#include "tests/truth/meaning.h"

namespace {

// Among the texts of the dimension, in millimetres or degrees. Each is rounded to two digits.
bool ShowsOnSheet(const QORIDrwDimDimension_var& dimension, double value) {
  const double shown = dimension->GetDimensionType() == DrwDimAngle ? value * QORRadianToDegree : value;
  return std::ranges::any_of(GetLayout(dimension).texts, [&](const LegacyTextPiece& piece) {
    const std::string text = piece.text.ConvertToChar();
    const std::size_t digit = text.find_first_of("0123456789");
    return digit != std::string::npos && std::abs(std::stod(text.substr(digit)) - shown) < 0.00501;
  });
}

std::string Tell(const auto& numbers) {
  std::ostringstream text;
  for (const double number : numbers) text << ' ' << number;
  return text.str();
}

enum Exchange { Never, Often };

class Day {
 public:
  // Often: the next revision of the part takes its place, or a former one, each made in another order.
  Day(unsigned seed, int components, Exchange exchange) : designer_(seed), exchange_(exchange) {
    now_.places.resize(components);
    if (components == 1) return;
    root_ = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly"));
    for (QORMathTransformation& place : now_.places) {
      components_.push_back(QORProductBuilder::AddInstance(root_, GetRevision().document, place));
      PlaceAnew(static_cast<int>(components_.size()) - 1);
    }
  }

  // Tells how many values were compared.
  int Play() {
    now_.features = designer_.Draw();
    for (const Feature& each : now_.features) Write(each);
    now_.part = Part(now_.features, now_.places);
    EXPECT_TRUE(HasBody());
    ShowViews();
    for (std::size_t i = 0; i < views_.size(); ++i) {
      for (int k = 0; k < 9; ++k) Measure(i);
      MeasureRow(i);
    }
    Update();
    Check();
    for (int step = 0; step < 12; ++step) Edit();
    for (const Revision& each : revisions_) each.document->Close();
    drawing_->Close();
    return compared_;
  }

 private:
  struct Revision {
    QORDocument* document = QORPartBuilder::CreatePart("Part");
    QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    std::map<int, QORISpecObject_var> objects = {};  // of the features
  };
  struct State {
    std::vector<Feature> features;
    std::size_t revision = 0;                                 // that is shown
    std::map<std::size_t, std::vector<Feature>> others = {};  // the features of those before
    Part::Places places;                                      // of its components
    Part part;
    std::vector<View> views;
    std::vector<std::vector<Meaning>> meanings;  // what each dimension may measure, as far as its values have told
  };
  struct ShownView {
    const char* name;
    QORIView_var view;
    std::vector<QORISpecObject_var> cuts;
  };
  struct Dimension {
    std::string name;
    QORIDrwDimDimension_var made;
    std::size_t view;
    std::string values = {};
    bool isWrong = false;
  };
  struct Picked {
    ItemPick pick;
    Seen seen;
    std::vector<Mark> marks;
  };

  // ------------------------------------------------------------------------------------------------------- The part

  Revision& GetRevision() { return revisions_[now_.revision]; }
  bool HasBody() { return static_cast<bool>(QORIGeometricalElement_var(GetRevision().tool)->GetBody()); }
  void Write(const Feature& feature) {
    const auto& [number, kind, cuts, frame, profile, size, items] = feature;
    story_ << "feature " << number << (cuts ? " cuts" : " joins") << ", kind " << kind << ", plane"
           << Tell(QORMathPlane(frame).GetCoordinates()) << ", profile" << Tell(profile) << ", size " << size << '\n';
    auto& [document, tool, objects] = GetRevision();
    QORISpecObject_var& object = objects[number];
    const auto nameIt = [&] { QORFeature::Of(object)->SetName("Feature " + std::to_string(number)); };
    if (kind == Feature::Hole) {
      if (!object) object = QORPartBuilder::AddHole(tool, frame.origin, frame.n, profile[0], size);
      nameIt();
      const QORFields fields(object);
      fields.SetReals("Origin", {frame.origin.x, frame.origin.y, frame.origin.z});
      fields.SetReals("Direction", {frame.n.x, frame.n.y, frame.n.z});
      fields.SetReal("Diameter", profile[0]);
      fields.SetReal("Counterbore", profile[1]);
      fields.SetReal("Depth", size);
      return;
    }
    const auto add = kind == Feature::Pad ? QORPartBuilder::AddPad : QORPartBuilder::AddShaft;
    if (!object) object = add(tool, frame, {0, 0, 1, 1, 0, 1, 1, 1}, size, cuts);
    nameIt();
    const QORMathPlane::Coordinates plane = QORMathPlane(frame).GetCoordinates();
    const QORFields fields(object);
    fields.SetReals("Plane", {plane.begin(), plane.end()});
    fields.SetReals("Profile", profile);
    fields.SetReal("Size", size);
  }

  // ------------------------------------------------------------------------------------------------------ The views

  void ShowViews() {
    const double tilt = designer_.Between(10, 60) * QORDegreeToRadian, c = std::cos(tilt), s = std::sin(tilt);
    const double middle = designer_.Between(15, 45), side = designer_.Between(15, 85);
    const struct {
      const char* name;
      View view;
    } all[] = {
        {"top", {Sheet::Top()}},
        {"front", {Sheet::Front()}},
        {"side", {Sheet::Side()}},
        {"behind", {{{}, {-1, 0, 0}, {0, 0, 1}}}},
        {"tilted", {{{}, {c, s, 0}, {0, 0, 1}}}},
        {"slanting", {{{}, {c, s, 0}, {-s * c, c * c, s}}}},
        {"section", {Sheet::Front(), {{{-200, middle}, {200, middle}}}}},
        {"cross section", {Sheet::Side(), {{{-200, -side}, {200, -side}}}}},
        {"stepped section", {Sheet::Front(), {{{-20, middle}, {side, middle}}, {{side, 30}, {200, 30}}}}},
        {"aligned section",
         {Sheet::Front(), {{{-20, middle}, {side, middle}}, {{side, middle}, {side + 80 * c, middle + 80 * s}}}}}};
    std::vector<int> wanted;
    while (wanted.size() < 4)
      if (const int each = designer_.Pick(std::size(all)); std::ranges::find(wanted, each) == wanted.end())
        wanted.push_back(each);
    for (const int each : wanted) {
      const auto& [name, view] = all[each];
      ShownView shown{name, sheet_.Show(root_, view.frame), {}};
      if (!view.cuts.empty()) {
        const QORI2DWFFactory_var profile = QORDrawingServices::MakeSection(shown.view);
        for (const auto& [from, to] : view.cuts) shown.cuts.push_back(profile->CreateLine(&from.x, &to.x));
      }
      if (designer_.Chance(0.5)) QORIDftViewMakeUp_var(shown.view)->SetScale(designer_.Pick(2) ? 2 : 0.5);
      views_.push_back(shown);
      now_.views.push_back(view);
      Sheet::Update(shown.view);
    }
  }

  // ------------------------------------------------------------------------------------------------- The dimensions

  // Only one view shows it as a line or circle.
  static bool IsBend(const QORIDrawItem_var& item) {
    const std::unique_ptr<QORListPtrQOREdge> edges(item->GetEdges());
    if (!edges || !edges->Size()) return false;
    const QORCurve_var curve = (*edges)[1]->GetCurve();
    return !QORLine_var(curve) && !QORCircle_var(curve);
  }
  std::optional<Picked> PickLine(std::size_t view) {
    const QORListValQORIDrawItem_var items = Sheet::ItemsOf(views_[view].view);
    const ShownPart shown(now_.part, now_.views[view]);
    for (int attempt = 0; attempt < 20 && items.Size() > 0; ++attempt) {
      const QORIDrawItem_var item = items[1 + designer_.Pick(items.Size())];
      const QORPCurve_var curve = item->GetGeometry();
      constexpr char smooth = 's';
      if (!curve || item->GetShowMode() == smooth || IsBend(item)) continue;
      const double low = curve->GetLimits().GetLow().GetParam(), high = curve->GetLimits().GetHigh().GetParam();
      const double at = low + designer_.Between(0.1, 0.9) * (high - low);
      Seen seen{curve->EvalUV(low), curve->EvalUV(high), curve->EvalUV(at)};
      if (const QORPCircle_var circle = curve) {
        seen.centre = circle->GetCenter();
        seen.radius = circle->GetRadius();
      } else if (!QORPLine_var(curve) || seen.start.DistanceTo(seen.end) < 0.5) {
        continue;
      }
      if (std::vector<Mark> marks = shown.Explain(seen); !marks.empty())
        return Picked{{item, seen.pick}, seen, std::move(marks)};
    }
    return {};
  }
  // The centre or axis, where the line has one.
  void PickAxis(Picked& picked) const {
    std::vector<Mark> axes;
    for (Mark mark : picked.marks) {
      const bool isRing = mark.kind == Mark::Ring || mark.kind == Mark::RingOfSection;
      const bool isSide = mark.kind == Mark::Outline || mark.kind == Mark::Section;
      if (!picked.seen.IsRound() && (!isSide || now_.part.Find(mark.a)->kind != Face::Cone)) return;
      if (picked.seen.IsRound()) axes.push_back(mark);
      mark.kind = Mark::Axis;  // of a circle, as soon as the view is tilted
      if (isRing || isSide) axes.push_back(mark);
    }
    picked.marks = axes;
    picked.pick.info = AnnPickAxis;
  }

  void Add(const char* name, QORDrwDimType kind, std::size_t view, const std::vector<ItemPick>& picks,
           const Point2& place, std::vector<Meaning> meanings) {
    if (const QORIDrwDimDimension_var made = CreateDimension(views_[view].view, kind, picks, place))
      Hold(name, view, picks, made, std::move(meanings));
  }
  void Hold(const char* name, std::size_t view, const std::vector<ItemPick>& picks, const QORIDrwDimDimension_var& made,
            std::vector<Meaning> meanings) {
    std::ostringstream text;
    text << name << " in the view " << views_[view].name << " at";
    for (const ItemPick& each : picks) text << " (" << each.point.x << ' ' << each.point.y << ')';
    dimensions_.push_back({text.str(), made, view});
    now_.meanings.push_back(std::move(meanings));
  }
  void Measure(std::size_t view) {
    const std::optional<Picked> picked = PickLine(view);
    if (!picked) return;
    const Point2 place = picked->seen.pick + Vector2(designer_.Between(-20, 20), designer_.Between(-20, 20));
    if (!designer_.Chance(0.3)) {
      if (const std::optional<Picked> other = PickLine(view); other && other->pick.item != picked->pick.item)
        MeasureBetween(view, *picked, *other, place);
    } else if (picked->seen.IsRound()) {
      MeasureRound(view, *picked, place);
    } else {
      MeasureLine(view, *picked, place);
    }
  }
  void MeasureRound(std::size_t view, const Picked& picked, const Point2& place) {
    const bool isRadius = designer_.Chance(0.5);
    std::vector<Meaning> meanings;
    for (const Mark& mark : picked.marks) meanings.push_back({isRadius ? Meaning::Radius : Meaning::Diameter, {mark}});
    Add(isRadius ? "radius" : "diameter", isRadius ? DrwDimRadius : DrwDimDiameter, view, {picked.pick}, place,
        std::move(meanings));
  }
  void MeasureLine(std::size_t view, const Picked& picked, const Point2& place) {
    const ShownPart shown(now_.part, now_.views[view]);
    const bool isCut = !now_.views[view].cuts.empty();
    std::vector<Meaning> widths, lengths;
    for (const Mark& mark : picked.marks) {
      if (!isCut && (mark.kind == Mark::Trace || mark.kind == Mark::FlatRing)) continue;
      const Face& face = *now_.part.Find(mark.a);
      if (mark.kind != Mark::Edge && face.kind == Face::Cone && face.slope == 0)
        widths.push_back({Meaning::Width, {mark}});
      std::optional<Meaning> length = Meaning::TakeLength(shown, mark, picked.seen);
      if (!length) continue;
      // It may come to where another cut of its section shows it.
      for (std::size_t frame = 0; frame < now_.views[view].ListFrames().size(); ++frame) {
        length->marks[0].frame = frame;
        for (const Meaning::Kind kind : {Meaning::Piece, Meaning::Whole}) {
          length->kind = kind;
          lengths.push_back(*length);
        }
      }
    }
    // The arc of a rim may lie behind the line.
    const bool isRim = std::ranges::find(picked.marks, Mark::FlatRing, &Mark::kind) != picked.marks.end();
    if (!widths.empty() && designer_.Chance(0.5))
      Add("width", DrwDimDiameterCylinder, view, {picked.pick}, place, std::move(widths));
    else if (!lengths.empty() && !isRim)
      Add("length", DrwDimLength, view, {picked.pick}, place, std::move(lengths));
  }
  // Outlines are sides of their axes, too.
  static void AddDistance(const ShownPart& shown, const Meaning& distance, std::vector<Meaning>& meanings) {
    meanings.push_back(distance);
    constexpr Meaning::Side sides[] = {Meaning::Middle, Meaning::Near, Meaning::Far, Meaning::Same};
    for (const Meaning::Side first : sides)
      for (const Meaning::Side second : sides) {
        const bool isOther = first != Meaning::Middle || second != Meaning::Middle;
        if (Meaning outlines = distance; isOther && outlines.TakeOutlines(shown, {first, second}))
          meanings.push_back(outlines);
      }
  }
  static void TurnRound(std::vector<Mark>& marks) {
    for (Mark& mark : marks) {
      mark.arm = -mark.arm;
      mark.armInSpace = -mark.armInSpace;
    }
  }
  void MeasureBetween(std::size_t view, Picked a, Picked b, Point2 place) {
    const ShownPart shown(now_.part, now_.views[view]);
    const Vector2 u = Unit(a.seen.end - a.seen.start), v = Unit(b.seen.end - b.seen.start);
    const Vector2 between = b.seen.pick - a.seen.pick;
    std::vector<Meaning> meanings;
    if (!a.seen.IsRound() && !b.seen.IsRound() && std::abs(Cross(u, v)) > 1e-3) {
      const Point2 vertex = a.seen.pick + Cross(between, v) / Cross(u, v) * u;
      const Vector2 first = a.seen.pick - vertex, second = b.seen.pick - vertex;
      if (first.Norm() < 0.5 || second.Norm() < 0.5) return;
      if (first * u < 0) TurnRound(a.marks);
      if (second * v < 0) TurnRound(b.marks);
      for (const Mark& mark : a.marks)
        for (const Mark& other : b.marks) meanings.push_back({Meaning::Angle, {mark, other}});
      place = vertex + 15 * Unit(Unit(first) + Unit(second));
      Add("angle", DrwDimAngle, view, {a.pick, b.pick}, place, std::move(meanings));
      return;
    }
    if (a.seen.IsRound() && !a.seen.HasSideAlong(v)) PickAxis(a);
    if (b.seen.IsRound() && !b.seen.HasSideAlong(u)) PickAxis(b);
    const bool areBothRound = a.seen.IsRound() && b.seen.IsRound();
    if (areBothRound && a.seen.centre.DistanceTo(b.seen.centre) < 0.1) return;  // that is the gap between them
    for (Picked* each : {&a, &b})
      if (areBothRound || designer_.Chance(0.4)) PickAxis(*each);
    if (!a.seen.IsRound() && !b.seen.IsRound() && std::abs(Cross(u, between)) < 0.01) return;
    const int round = a.seen.IsRound() ? 0 : 1;
    const Picked& circle = round == 0 ? a : b;
    const bool hasSide = circle.seen.IsRound() && circle.pick.info != AnnPickAxis;
    for (const Mark& mark : a.marks)
      for (const Mark& other : b.marks)
        for (const Meaning::Side side : {Meaning::Same, Meaning::Near, Meaning::Far}) {
          Meaning meaning{Meaning::Distance, {mark, other}};
          if (hasSide && !meaning.TakeSide(shown, round, side, circle.seen.pick)) continue;
          AddDistance(shown, meaning, meanings);
          if (!hasSide) break;
        }
    Add("distance", DrwDimDistance, view, {a.pick, b.pick}, place, std::move(meanings));
  }

  // Distances between parallel lines, laid out together. Their first values show which lines each of them measures.
  void MeasureRow(std::size_t view) {
    std::vector<Picked> lines;
    for (int attempt = 0; attempt < 25 && lines.size() < 4; ++attempt) {
      const std::optional<Picked> picked = PickLine(view);
      if (!picked || picked->seen.IsRound()) continue;
      const Vector2 way = Unit(picked->seen.end - picked->seen.start);
      if (std::ranges::all_of(lines, [&](const Picked& other) {
            return std::abs(Cross(way, Unit(other.seen.end - other.seen.start))) < 1e-9 &&
                   std::abs(Cross(way, other.seen.pick - picked->seen.pick)) > 1;
          }))
        lines.push_back(*picked);
    }
    if (lines.size() < 3) return;
    constexpr QORDrwDimSystemType types[] = {DimSystemChained, DimSystemStacked, DimSystemCumulated};
    QORDimSystemDefinition definition;
    definition.SystemType = types[designer_.Pick(3)];
    const QORIDrwDimDimension_var first =
        CreateDimension(views_[view].view, DrwDimDistance, {lines[0].pick, lines[1].pick},
                        lines[0].seen.pick + Vector2(3, 3), definition.SystemType == DimSystemCumulated);
    if (!first) return;
    const QORIDrwDimSystem_var row = QORDrwDimSystemFactory(views_[view].view).CreateDimSystem(first, definition);
    const QORIDrwDimSystemMdl_var model = row;
    ASSERT_TRUE(model);
    for (std::size_t i = 2; i < lines.size(); ++i) {
      QORIDrwDimDimension_var next;
      model->AddDimensionFromSelection(Select(views_[view].view, lines[i].pick).get(), next.Receive(), 0,
                                       QORDrwDimFactory::Associative);
    }
    model->ReleaseMembersUpdate();
    constexpr int placeAndAlign = 3;
    row->Update(placeAndAlign);
    const ShownPart shown(now_.part, now_.views[view]);
    std::vector<Meaning> meanings;
    for (const Picked& from : lines)
      for (const Picked* to = &from + 1; to <= &lines.back(); ++to)
        for (const Mark& mark : from.marks)
          for (const Mark& other : to->marks) AddDistance(shown, {Meaning::Row, {mark, other}}, meanings);
    QORListValQORBaseUnknown_var members;
    row->GetDimensions(members);
    for (const QORIDrwDimDimension_var member : members)
      Hold("member of a row", view, {lines[0].pick, lines[1].pick}, member, meanings);
  }

  void Check() {
    std::vector<ShownPart> shown;
    for (const View& view : now_.views) shown.emplace_back(now_.part, view);
    for (std::size_t i = 0; i < dimensions_.size(); ++i) {
      auto& [name, made, view, values, isWrong] = dimensions_[i];
      if (isWrong) continue;
      const double value = made->GetValue()->GetValue();
      const bool isLost = IsMarked(made);
      values += Tell(std::array{value}) + (isLost ? " (lost)" : "");
      std::vector<Meaning> fitting, gone;
      std::set<double> wanted;
      bool isTold = true;
      std::vector<Meaning> meanings = now_.meanings[i];
      for (Meaning& meaning : meanings) {
        const std::optional<double> measured = meaning.Measure(shown[view], value);
        if (measured && std::isnan(*measured)) isTold = false;
        if (measured && isTold) wanted.insert(std::round(*measured * 1e5) / 1e5);
        if (!measured)
          gone.push_back(meaning);
        else if (std::abs(*measured - value) < Meaning::tolerance)
          fitting.push_back(meaning);
      }
      const bool isRight = !fitting.empty();
      if (isLost) continue;
      const bool isShown = ShowsOnSheet(made, value);
      const auto isGone = [&](const Meaning& meaning) { return meaning.IsGone(shown[view]); };
      const bool isCompared =
          isTold && (!wanted.empty() || (!meanings.empty() && std::ranges::all_of(meanings, isGone)));
      if (isCompared) ++compared_;
      if (isCompared && isRight) {
        Meaning::NameSidesAnew(shown[view], value, fitting);
        fitting.insert(fitting.end(), gone.begin(), gone.end());
        meanings = std::move(fitting);
      }
      now_.meanings[i] = std::move(meanings);
      if (isShown && (isRight || !isCompared)) continue;
      isWrong = true;
      ADD_FAILURE() << name << " reads " << value << ", the sheet says " << ReadTexts(made) << ", and the part"
                    << Tell(wanted) << "\nIts values so far:" << values << "\nWhat was done:\n"
                    << story_.str();
    }
  }

  // ----------------------------------------------------------------------------------------------------- The edits

  void Update() const { QORUpdateContainer(sheet_.GetContainer()); }

  void Edit() {
    if (designer_.Chance(0.15) && !before_.empty()) {
      for (const auto go : {QORUndoManager::Undo, QORUndoManager::Redo}) {
        story_ << (go == QORUndoManager::Undo ? "undone\n" : "redone\n");
        std::swap(now_, before_.back());
        EXPECT_EQ(go(), S_OK);
        Update();
        Check();
      }
      return;
    }
    if (designer_.Chance(0.1)) {
      const bool isDrawing = designer_.Chance(0.5);
      QORDocument* const closed = isDrawing ? drawing_ : GetRevision().document;
      story_ << (isDrawing ? "drawing" : "part") << " closed and loaded\n";
      closed->Close();
      closed->Load();
      Update();
      Check();
      return;
    }
    const State before = now_;
    const bool isExchanged = exchange_ == Often && designer_.Chance(0.4);
    const bool isAlike = isExchanged && Revise();
    const std::ptrdiff_t lost = CountLost();
    QORUndoManager::Begin();
    bool isChanged = !isExchanged || now_.revision != before.revision;  // else there would be nothing to undo
    if (isExchanged)
      ShowRevision();
    else if (designer_.Chance(0.2))
      EditView();
    else if (!components_.empty() && designer_.Chance(0.4))
      isChanged = PlaceAnew(designer_.Pick(static_cast<int>(components_.size())));
    else
      isChanged = EditPart();
    now_.part = Part(now_.features, now_.places);
    if (!isChanged || !HasBody()) {
      story_ << "given up\n";
      QORUndoManager::Abort();
      now_ = before;
      return;
    }
    Update();
    if (isAlike) {
      // Only where joined features share an edge may their order tell what that is called.
      EXPECT_LE(CountLost() - lost, std::ssize(dimensions_) / 10) << "nothing is missing\n" << story_.str();
    }
    QORUndoManager::Commit();
    before_.push_back(before);
    Check();
  }

  std::ptrdiff_t CountLost() const {
    return std::ranges::count_if(dimensions_, [](const Dimension& each) { return IsMarked(each.made); });
  }

  // The part is made anew, as it is, or else is a former one.
  bool Revise() {
    now_.others[now_.revision] = now_.features;
    if (now_.others.size() > 1 && designer_.Chance(0.4)) {
      const std::size_t former = designer_.Pick(static_cast<int>(now_.others.size()));
      now_.revision = std::next(now_.others.begin(), former)->first;
      now_.features = now_.others[now_.revision];
      story_ << "back to revision " << now_.revision << '\n';
      return false;
    }
    now_.revision = revisions_.size();
    revisions_.emplace_back();
    story_ << "revision " << now_.revision << '\n';
    // It makes no difference which of several is cut out first.
    std::vector<Feature>& features = now_.features;
    for (auto first = features.begin(); first != features.end();) {
      const auto last =
          std::find_if(first, features.end(), [&](const Feature& each) { return each.cuts != first->cuts; });
      for (auto each = first; each != last; ++each)
        std::swap(*each, *(first + designer_.Pick(static_cast<int>(last - first))));
      first = last;
    }
    for (const Feature& each : features) {
      if (designer_.Chance(0.3)) QORDeleteFeature(QORPartBuilder::AddHole(GetRevision().tool, {}, {0, 0, 1}, 1, 1));
      Write(each);
    }
    return true;
  }
  void ShowRevision() {
    const QORIProduct_var part = QORPartBuilder::GetRoot(GetRevision().document);
    for (const QORIProduct_var& component : components_) QORFields(component).SetObject("Reference", part);
    if (components_.empty()) {
      EXPECT_EQ(QORMoveLinksToDocument(sheet_.GetContainer(), GetRevision().document->GetDocId()), S_OK);
    }
  }

  // False: everything is as it was.
  bool EditPart() {
    std::vector<Feature>& features = now_.features;
    if (designer_.Chance(0.2)) {
      features.push_back(designer_.Invent());
      Write(features.back());
      return true;
    }
    const int index = designer_.Pick(static_cast<int>(features.size()));
    Feature& feature = features[index];
    if (index > 0 && designer_.Chance(0.15)) {
      story_ << "feature " << feature.number << " removed\n";
      QORDeleteFeature(GetRevision().objects[feature.number]);
      features.erase(features.begin() + index);
      return true;
    }
    const Feature before = feature;
    designer_.Change(feature);
    if (feature == before) return false;
    Write(feature);
    return true;
  }

  // Somewhere else, turned about its origin, or both. False: it stays.
  bool PlaceAnew(int component) {
    QORMathTransformation& place = now_.places[component];
    const bool isTurned = designer_.Chance(0.7);
    if (isTurned) {
      const QORMathLine axis(place * Point(), designer_.PickDirection());
      place = QORMathTransformation::Rotation(axis, designer_.PickTurn(0.5, 40)) * place;
    }
    const bool isShifted = designer_.Chance(0.7);
    if (isShifted) place = QORMathTransformation({}, designer_.Between(-40, 40) * designer_.PickDirection()) * place;
    QORProductBuilder::Move(components_[component], place);
    double coordinates[12];
    place.GetCoef(coordinates);
    story_ << "component " << component << " placed at" << Tell(coordinates) << '\n';
    return isTurned || isShifted;
  }

  void EditView() {
    const int index = designer_.Pick(static_cast<int>(views_.size()));
    auto& [frame, cuts] = now_.views[index];
    const ShownView& shown = views_[index];
    story_ << "view " << shown.name;
    if (!cuts.empty()) {
      const double way = designer_.Between(1, 8) * (designer_.Chance(0.5) ? 1 : -1);
      for (std::size_t i = 0; i < cuts.size(); ++i) {
        cuts[i].from.y += way;
        cuts[i].to.y += way;
        QORSketchServices::SetLine(shown.cuts[i], &cuts[i].from.x, &cuts[i].to.x);
      }
      story_ << " cut " << way << " farther back\n";
      return;
    }
    const double radians = designer_.PickTurn(0.4, 40);
    const Vector& axis = designer_.Chance(0.5) ? frame.n : designer_.Chance(0.5) ? frame.u : frame.v;
    frame = QORMathTransformation::Rotation({frame.origin, axis}, radians) * QORMathPlane(frame);
    shown.view->GetGenerationData()->SetPlane(frame);
    story_ << " turned into the plane" << Tell(QORMathPlane(frame).GetCoordinates()) << '\n';
  }

  Designer designer_;
  const Exchange exchange_;
  std::vector<Revision> revisions_{1};
  QORIProduct_var root_ = QORPartBuilder::GetRoot(revisions_[0].document);
  std::vector<QORIProduct_var> components_;  // none: the part alone
  const Sheet sheet_;
  QORDocument* const drawing_ = QORILinkableObject_var(sheet_.GetContainer())->GetDocument();
  std::vector<ShownView> views_;
  std::vector<Dimension> dimensions_;
  State now_;
  std::vector<State> before_;
  std::ostringstream story_;
  int compared_ = 0;
};

void PlayDays(int last, int components, Exchange exchange = Never) {
  int first = 1;
  if (const char* days = std::getenv("DAYS")) {
    ASSERT_EQ(std::sscanf(days, "%d %d", &first, &last), 2) << "the first and the last day are wanted";
  }
  int compared = 0;
  for (int day = first; day <= last; ++day) {
    SCOPED_TRACE(testing::Message() << "day " << day);
    compared += Day(day, components, exchange).Play();
  }
  EXPECT_GT(compared, 100 * (last - first + 1));
}

TEST(RandomDrawing, SaysWhatItsPartSays) { PlayDays(2, 1); }
TEST(RandomDrawing, SaysWhatItsComponentsSay) { PlayDays(1, 3); }
TEST(RandomDrawing, SaysWhatTheNextRevisionSays) { PlayDays(2, 1, Often); }
TEST(RandomDrawing, SaysWhatTheNextRevisionOfItsComponentsSays) { PlayDays(1, 3, Often); }

}  // namespace
