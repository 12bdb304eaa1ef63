// What a dimension may measure, and which value the parameters of the part give it.
#pragma once

#include <array>

#include "tests/truth/shown_part.h"

struct Meaning {
  // The distance in a row, the width of a round face, pieces of a line.
  enum Kind { Distance, Row, Angle, Radius, Diameter, Width, Piece, Whole };
  // Where a round element is measured from: its side that is nearer to the other element or farther, or the same one
  // of its feature or component.
  enum Side { Middle, Near, Far, Same };

  // In millimetres or radians. Nothing: it is gone, or can't be told. Not a number: it can be anything. Of several
  // pieces of a line that may be meant, the one that comes nearest to what the dimension reads.
  std::optional<double> Measure(const ShownPart& shown, double read = 0) {
    // The wall in which an edge bends by now may be longer than that.
    if (kind >= Piece && marks[0].kind == Mark::Edge && shown.IsBent(marks[0])) return std::nan("");
    for (Mark& mark : marks) shown.KeepWall(mark);
    if (std::ranges::any_of(marks, [&](const Mark& mark) { return shown.IsUnclear(mark); })) return std::nan("");
    const std::optional<Curve> first = shown.Find(marks[0]);
    if (IsAtBentEnd(shown)) return std::nan("");
    if (!first) return {};
    if (kind == Radius) return first->radius;
    if (kind == Diameter) return 2 * first->radius;
    if (kind == Width) return 2 * shown.GetPart().Find(marks[0].a)->radius;
    if (kind == Piece || kind == Whole) return MeasureLength(shown, *first, read);
    const std::optional<Curve> second = shown.Find(marks[1]);
    if (!second) return {};
    return kind == Angle ? MeasureAngle(shown, {*first, *second}, read)
                         : MeasureDistance(shown, {*first, *second}, read);
  }

  // There is no such line or circle any more.
  bool IsGone(const ShownPart& shown) const {
    if (IsAtBentEnd(shown)) return false;
    return shown.IsGone(marks[0]) || (kind <= Angle && shown.IsGone(marks[1]));
  }

  // The length of the line that is seen. Nothing: the mark tells another one.
  static std::optional<Meaning> TakeLength(const ShownPart& shown, const Mark& mark, const Seen& seen) {
    const std::optional<Curve> line = shown.Find(mark);
    if (!line) return {};
    const double start = FindStart(shown, mark, *line), pick = shown.Locate(mark, *line, seen.pick) - start;
    Meaning length{Piece, {mark}};
    length.low = pick - 0.3;
    length.high = pick + 0.3;
    const double wanted = seen.start.DistanceTo(seen.end);
    const std::optional<double> found = length.Measure(shown, wanted);
    const Point2 low = shown.GetFrame(mark).See(line->at + (start + length.low) * line->along);
    if (!found || std::abs(*found - wanted) > tolerance) return {};
    if (std::min(low.DistanceTo(seen.start), low.DistanceTo(seen.end)) > nearEnd) return {};
    length.ends = {shown.ListEnds(mark, *line, start + length.low), shown.ListEnds(mark, *line, start + length.high)};
    length.wasBetweenFaces =
        !shown.EndsAtStep(mark, *line, start + length.low) && !shown.EndsAtStep(mark, *line, start + length.high);
    return length;
  }
  // The side of a circle, where it was picked. False: it is another one.
  bool TakeSide(const ShownPart& shown, int round, Side side, const Point2& pick) {
    const Frame& frame = shown.GetFrame(marks[round]);
    const Mark& line = marks[1 - round];
    const std::optional<Curve> circle = shown.Find(marks[round]), other = shown.Find(line);
    if (!circle || !other) return false;
    const Point2 centre = frame.See(circle->at);
    const Vector2 along = Unit(shown.GetFrame(line).See(other->along)), across(-along.y, along.x);
    const double aside = (pick - centre) * across, sign = aside > 0 ? 1 : -1;
    sides[round] = side;
    if (std::abs(aside) < 1e-6) return side != Same;  // right between them
    out[round] =
        shown.GetPart().Hold(Part::GetComponent(marks[round].a), sign * (across.x * frame.u + across.y * frame.v));
    // Where the line runs through the middle, either side may turn out to be the near one.
    const double towardsLine = (shown.GetFrame(line).See(other->at) - centre) * across * sign;
    return side == Same || std::abs(towardsLine) < 1e-6 || (towardsLine > 0) == (side == Near);
  }
  // The outlines of cylinders, or the lines in which a section cuts them, as those sides of their axes. False: they are
  // other ones, or none.
  bool TakeOutlines(const ShownPart& shown, const std::array<Side, 2>& wanted) {
    const std::optional<double> before = Measure(shown);
    for (const int i : {0, 1}) {
      if (wanted[i] == Middle) continue;
      Mark& mark = marks[i];
      const std::optional<Curve> outline = shown.Find(mark);
      const bool isOutline = mark.kind == Mark::Outline || mark.kind == Mark::Section;
      if (!isOutline || !outline || outline->side == Vector() || shown.GetPart().Find(mark.a)->slope != 0) return false;
      const Vector& eye = shown.GetFrame(mark).n;
      mark.kind = Mark::Axis;
      sides[i] = wanted[i];
      squareWays[i] = {};
      out[i] = shown.GetPart().Hold(mark.a.feature, QORMathDirection(outline->side - (outline->side * eye) * eye));
    }
    const std::optional<double> now = Measure(shown, before.value_or(0));
    return before && now && std::abs(*now - *before) < 1e-6;
  }

  // A side that has stayed where it was as the elements passed each other is the farther one from then on where it was
  // the nearer one, and the other way round. Of meanings that all fit what the dimension reads.
  static void NameSidesAnew(const ShownPart& shown, double read, std::vector<Meaning>& meanings) {
    for (const int i : {0, 1}) {
      const auto isNamed = [i](const Meaning& each) { return each.sides[i] == Near || each.sides[i] == Far; };
      if (std::ranges::any_of(meanings, isNamed)) continue;
      for (std::size_t k = 0, count = meanings.size(); k < count; ++k)
        for (const Side side : {Near, Far}) {
          Meaning named = meanings[k];
          named.sides[i] = side;
          if (meanings[k].sides[i] == Same && named.Fits(shown, read)) meanings.push_back(named);
        }
    }
  }
  bool Fits(const ShownPart& shown, double read) {
    const std::optional<double> measured = Measure(shown, read);
    return measured && std::abs(*measured - read) < tolerance;
  }

  static constexpr double tolerance = 1e-4;  // the outline of a hole may lie as close to an edge

  Kind kind;
  std::array<Mark, 2> marks;
  std::array<Side, 2> sides = {Middle, Middle};
  std::array<Carried, 2> out = {};  // towards that side
  bool isAtEnd = false;             // of one of two lines that aren't parallel
  // How it runs, squarely to an edge. It goes on that way where the edge is seen on end.
  std::array<Carried, 2> squareWays = {};
  // Of a piece: where it lay on its line, from the origin of its feature, and the faces in which it ends.
  double low = 0, high = 0;
  std::array<std::vector<FaceId>, 2> ends = {};
  bool wasBetweenFaces = false;  // no step of its section ended it

 private:
  using Curves = std::array<Curve, 2>;

  // Where a wall passes into a rounding, its end can't be told more closely, least of all on a line that runs aslant.
  static constexpr double nearEnd = 8e-3;

  // A line that has become a curve since still has that end.
  bool IsAtBentEnd(const ShownPart& shown) const {
    return isAtEnd && std::ranges::any_of(marks, [&](const Mark& mark) { return shown.IsBent(mark); });
  }

  // Of several arms that may be meant, those that come nearest to what the dimension reads. They go on from there.
  std::optional<double> MeasureAngle(const ShownPart& shown, const Curves& curves, double read) {
    std::vector<Vector> arms[2];
    for (const int i : {0, 1}) {
      const Mark& mark = marks[i];
      const Vector& along = curves[i].along;
      if (shown.GetFrame(mark).See(along).Norm() < 1e-3) return {};
      const double cosine = shown.GetPart().GetFeature(mark.a).frame.ToSpace(mark.arm) * along;
      // What has turned far out of its line may lie either way by now, and what is round looks the same turned over.
      const Face& face = *shown.GetPart().Find(mark.a);
      const bool isRoundFace = face.kind == Face::Cone ? face.slope == 0 : shown.GetPart().GetFeature(mark.a).IsRound();
      const bool isRound = mark.kind == Mark::FlatRing || (mark.kind != Mark::Edge && isRoundFace);
      const double inSpace = mark.armInSpace * along;
      const bool isEither = std::abs(cosine) < 0.5 || (isRound && (std::abs(inSpace) < 0.5 || inSpace * cosine < 0));
      arms[i] = {cosine > 0 ? along : -along};
      if (isEither) arms[i].push_back(-arms[i][0]);
    }
    const auto getAngle = [&](const Vector& first, const Vector& second) {
      return std::abs(shown.GetFrame(marks[0]).See(first).GetAngleTo(shown.GetFrame(marks[1]).See(second)));
    };
    const double any = getAngle(arms[0][0], arms[1][0]);
    // On one straight, nothing tells the two arms of a line apart.
    if (std::abs(std::sin(any)) < 1e-6) return read < QORPI / 2 ? 0 : QORPI;
    // Nor does a right angle. What may lie either way by now may go on from there either way.
    if (std::abs(std::cos(any)) < 1e-6) {
      for (const int i : {0, 1})
        if (arms[i].size() > 1) marks[i].PointTo(shown.GetPart(), {});
      return any;
    }
    double best = any;
    for (const Vector& first : arms[0])
      for (const Vector& second : arms[1]) {
        const double angle = getAngle(first, second);
        if (std::abs(angle - read) > std::abs(best - read)) continue;
        best = angle;
        marks[0].PointTo(shown.GetPart(), first);
        marks[1].PointTo(shown.GetPart(), second);
      }
    return best;
  }

  // Of two sides that may be meant, the one that comes nearest to what the dimension reads.
  std::optional<double> MeasureDistance(const ShownPart& shown, const Curves& curves, double read) {
    Point2 at[2];
    Vector2 along[2];
    bool isPoint[2];
    double radii[2] = {};
    for (const int i : {0, 1}) {
      const Frame& frame = shown.GetFrame(marks[i]);
      const Curve& curve = curves[i];
      // An ellipse has other sides.
      if (sides[i] != Middle && curve.radius > 0 && std::abs(curve.along * frame.n) < 1 - 1e-9) return std::nan("");
      at[i] = frame.See(curve.at);
      along[i] = frame.See(curve.along);
      isPoint[i] = curve.radius > 0 || along[i].Norm() < 1e-6;
      if (sides[i] == Middle) continue;
      const std::optional<double> toSide = curve.radius > 0 ? curve.radius : shown.FindHalfWidth(marks[i]);
      if (!toSide) return {};
      radii[i] = *toSide;
    }
    // Between points, the first distance of a row tells along which line.
    if (kind == Row && isPoint[0] && isPoint[1]) return std::nan("");
    Vector2 across = at[1] - at[0];
    if (!isPoint[0] || !isPoint[1]) {
      const Vector2 line = Unit(along[isPoint[0] ? 1 : 0]);
      // Of slanting lines, an end of one is measured squarely to the other, whichever these are.
      isAtEnd = !isPoint[0] && !isPoint[1] && std::abs(Cross(line, Unit(along[1]))) > 1e-6;
      if (isAtEnd) return std::nan("");
      across = {-line.y, line.x};
    } else {
      for (const int i : {0, 1})
        if (squareWays[i].way != Vector()) across = shown.GetFrame(marks[i]).See(shown.GetPart().Find(squareWays[i]));
    }
    across = Unit(across);
    for (const int i : {0, 1}) {
      const bool isEdge = !isPoint[i] && marks[i].kind != Mark::Axis;
      if (!isEdge && squareWays[i].way == Vector()) continue;
      const Frame& frame = shown.GetFrame(marks[i]);
      squareWays[i] = shown.GetPart().Hold(Part::GetComponent(marks[i].a), across.x * frame.u + across.y * frame.v);
    }
    struct Way {
      double length;
      int sides[2] = {};  // 1: towards where the distance leads
    };
    std::vector<Way> ways = {{(at[1] - at[0]) * across}};
    for (const int i : {0, 1}) {
      if (sides[i] != Same) continue;
      const double turn = shown.GetFrame(marks[i]).See(shown.GetPart().Find(out[i])) * across;
      const int side = turn > 0 ? 1 : -1;
      for (std::size_t k = 0, count = ways.size(); k < count; ++k) {
        const double further = (i == 1 ? side : -side) * radii[i];
        if (std::abs(turn) < 0.5) {  // it may be either side by now, and goes on from there
          ways.push_back(ways[k]);
          ways.back().length -= further;
          ways.back().sides[i] = -side;
          ways[k].sides[i] = side;
        }
        ways[k].length += further;
      }
    }
    for (Way& way : ways) {
      way.length = std::abs(way.length);
      for (const int i : {0, 1}) {
        if (sides[i] == Near) way.length -= radii[i];
        if (sides[i] == Far) way.length += radii[i];
      }
      way.length = std::abs(way.length);
    }
    const Way& best = *std::ranges::min_element(ways, {}, [&](const Way& way) { return std::abs(way.length - read); });
    for (const int i : {0, 1}) {
      if (!best.sides[i]) continue;
      const Frame& frame = shown.GetFrame(marks[i]);
      out[i] = shown.GetPart().Hold(out[i].with, best.sides[i] * (across.x * frame.u + across.y * frame.v));
    }
    return best.length;
  }

  // Holes and grooves part a line, so a piece may reach from the start of one to the end of another. The one with the
  // same faces at its ends counts, and what is left of it at its place; where one of these faces is gone, any that has
  // something in common with the former one.
  std::optional<double> MeasureLength(const ShownPart& shown, const Curve& line, double read) {
    const Mark& mark = marks[0];
    const std::vector<std::pair<double, double>> pieces = shown.ListPieces(mark, line);
    if (pieces.empty()) return {};
    const double scale = shown.GetFrame(mark).See(line.along).Norm();
    const auto endsAtStep = [&](double t) { return shown.EndsAtStep(mark, line, t); };
    // Once the section steps in the midst of it, the rest of it lies behind that.
    const auto isParted = [&](double from, double to) {
      return wasBetweenFaces && (endsAtStep(from) || endsAtStep(to));
    };
    if (kind == Whole) {
      const double from = pieces.front().first, to = pieces.back().second;
      return isParted(from, to) ? std::nan("") : scale * (to - from);
    }
    struct Span {
      double low, high;
      bool isSame, mayBeMeant;
    };
    std::vector<Span> spans;
    const double start = FindStart(shown, mark, line);
    const auto meets = [&](const std::vector<FaceId>& before, double t) {
      return before.empty() || std::ranges::find_first_of(before, shown.ListEnds(mark, line, t)) != before.end();
    };
    for (std::size_t i = 0; i < pieces.size(); ++i)
      for (std::size_t j = i; j < pieces.size(); ++j) {
        const double from = pieces[i].first, to = pieces[j].second;
        const bool isSame =
            (meets(ends[0], from) && meets(ends[1], to)) || (meets(ends[0], to) && meets(ends[1], from));
        const bool hasEnd = meets(ends[0], from) || meets(ends[1], to) || meets(ends[0], to) || meets(ends[1], from);
        const double shared = std::min(to, start + high) - std::max(from, start + low);
        const bool isAtPlace = shared > nearEnd;
        if (isAtPlace || (hasEnd && !ends[0].empty()))
          spans.push_back({from, to, isSame, isSame || (isAtPlace && hasEnd)});
      }
    if (std::ranges::any_of(spans, &Span::isSame))
      std::erase_if(spans, [](const Span& span) { return !span.mayBeMeant; });
    if (spans.empty()) return {};
    const Span& best = *std::ranges::min_element(
        spans, {}, [&](const Span& span) { return std::abs(scale * (span.high - span.low) - read); });
    if (isParted(best.low, best.high)) return std::nan("");
    low = best.low - start;
    high = best.high - start;
    const double length = scale * (best.high - best.low);
    return std::abs(length - read) < nearEnd ? read : length;
  }
  // The line moves with its feature.
  static double FindStart(const ShownPart& shown, const Mark& mark, const Curve& line) {
    return (shown.GetPart().GetFeature(mark.a).frame.origin - line.at) * line.along;
  }
};
