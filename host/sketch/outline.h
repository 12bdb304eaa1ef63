// What the outlines of a plan are, as drawn: the words that all rules about who moves are told in. They are found once,
// before anything moves. For the sources of this folder alone.
//
//   Forms   What curves are to those that they touch: sides of an arc, spokes, vaults, arches, chamfers, levers.
//   Ways    Which lines are parallel or square, and what lies or turns together: rows, ribs, walls, bends, pieces.
//   Nodes   What has a place of its own, and can rest or move: corners, also round ones, and the centres of round ends.
#pragma once

#include <array>
#include <functional>
#include <optional>
#include <vector>

#include "host/sketch/plan.h"

// Which arcs may get another radius although nobody typed it: none, those that go over into others, or any that touch a
// curve, like round ends.
enum class QORBending { Nothing, Curves, Ends };

class QOROutline {
 public:
  static constexpr double Slender = 4, Stubby = 1;  // how many times as long as thick walls are, at least
  explicit QOROutline(const QORPlan& plan, double leastSlenderness = Slender);

  // Curves that touch in a point that they share. One of them at least is an arc.
  struct Tangent {
    int arc, other, end;
  };
  const std::vector<Tangent>& GetTangents() const { return tangents_; }
  // The lines on both sides of an arc. At a half circle they are parallel.
  struct Sides {
    int first, second;
    bool areParallel;
  };
  const std::vector<Sides>& GetSides() const { return sides_; }
  // A line between two arcs about one centre that leads towards it, like the ends of a ring's segment. Its corners may
  // be round.
  struct Spoke {
    int line;
    std::array<int, 2> arcs;
  };
  const std::vector<Spoke>& GetSpokes() const { return spokes_; }
  // An arc that ends squarely on a line, like the scooped corner of a mount. At its other end it does so, too, or
  // touches what is there, like the cove of a moulding.
  struct Cove {
    int arc;
    std::vector<int> feet;  // these lines
  };
  const std::vector<Cove>& GetCoves() const { return coves_; }
  // Those that do neither at their other end, like the arc of one of two shutters, which is level at its top.
  const std::vector<Cove>& GetHalfArches() const { return halfArches_; }
  // Those of the plan that have no length, so that they get longer or shorter with their sides.
  const std::vector<QORPlan::Rung>& GetRungs() const { return rungs_; }
  bool IsRung(int line) const { return isRung_[line]; }
  // Like spokes, but for lines that pass by the centre, as those beside the gap of a clip do.
  const std::vector<Spoke>& GetGapSides() const { return gapSides_; }
  // It gets another angle, by itself or with others in its line, like the side of a curved block of seats.
  bool TurnsPastCentre(int gapSide) const;
  // A bowed edge between round corners whose centre lies in the middle between the lines beyond them.
  struct Vault {
    int arc;
    std::array<int, 2> sides;
    std::array<QORMathVector2D, 2> ways;  // from the centre to them
  };
  const std::vector<Vault>& GetVaults() const { return vaults_; }
  // Arcs that come to a point between two lines, as over a church window, or flat ones that mullions part.
  struct Arch {
    std::vector<int> arcs, points;  // from foot to foot
    bool isPointed;
    int middle;     // its top, or the centre of the arc there
    bool areAlike;  // its halves
  };
  const std::vector<Arch>& GetArches() const { return arches_; }
  // A slanting line between two that are square to each other, or nearly.
  struct Chamfer {
    int line;
    std::array<int, 2> sides;
  };
  const std::vector<Chamfer>& GetChamfers() const { return chamfers_; }
  bool IsChamfer(int line) const;
  bool IsSeam(int line) const;  // between two pieces of a pipe, or the boards of a mitred frame
  // Two slopes that meet squarely, but only by chance, like those of a roof or of the point of an arrow.
  struct SquareRidge {
    std::array<int, 2> slopes;
    int point;
  };
  const std::vector<SquareRidge>& GetSquareRidges() const { return squareRidges_; }
  // An outline of five lines or more that are all equal and meet in one angle, like the head of a bolt, or of two arcs
  // or more, like a quatrefoil.
  struct Polygon {
    std::vector<int> corners;  // in their order
    std::vector<int> sides;    // the first one from the first corner to the second
    QORMathVector2D turn;      // cosine and sine of the angle from each side to the next one
  };
  const std::vector<Polygon>& GetPolygons() const { return polygons_; }  // the smallest first
  // The corners, in their order, of an outline of four equal lines that stands on one of them: a longish pane in a
  // lattice, or a warning sign whose width and height are given.
  const std::vector<std::array<int, 4>>& GetDiamonds() const { return diamonds_; }
  // Two lines from the corners of one side of an outline to the middle of the opposite one: the sign that tells on
  // which side a door or window is hung.
  struct HingeSign {
    int tip;
    std::array<int, 2> corners;  // of the side that it is hung on
  };
  const std::vector<HingeSign>& GetHingeSigns() const { return hingeSigns_; }
  // Two round ends, and the lines or arcs that touch both.
  struct Lever {
    int first, second;
    std::array<int, 2> sides;
  };
  const std::vector<Lever>& GetLevers() const { return levers_; }
  // Round corners of one radius at both ends of a line, whose centres don't go along with them: they are the corners of
  // another outline, like the climbing frame in a safety zone, or of holes that are measured.
  struct EqualCorners {
    int first, second;
    bool areKept;  // neither a new width of their plate nor the distance of its holes changes them
  };
  const std::vector<EqualCorners>& GetEqualCorners() const { return equalCorners_; }
  // Whether all round corners of its outline lie about corners of another one, or about the ends of one that is open.
  bool IsOfZone(int arc) const { return isOfZone_[arc]; }
  // Of a line. Those that are parallel or square to each other have exactly the same, turned by quarters: the noise of
  // short edges would grow from value to value.
  const QORMathDirection2D& GetWay(int line) const { return ways_[line]; }
  static bool AreAlike(const QORMathVector2D& way, const QORMathVector2D& other);  // parallel or square
  static constexpr double OutOfSquare = 0.05;    // radians that the walls of a measured room may be
  bool HasLength(int edge, bool isTyped) const;  // from end to end, among the values
  bool HasDistance(int point, int other, bool isTyped) const;
  bool HasSize(int line) const;  // its length, or both its ends are fixed or have a radius
  // By its outline, on that side.
  bool IsFilledBeside(int edge, const QORMathVector2D& way) const;
  // Whether the sides of a slot, or lines that meet squarely, lie along it or across.
  bool IsAxis(const QORMathVector2D& way) const;
  // Along one of the sides of its outline. A point that has none goes by the longest of all.
  const QORMathDirection2D& GetAxisAt(int point) const { return axisAt_[point]; }
  // And not by chance, as a slanting edge of a plate that lies askew.
  bool IsLevelOrUpright(int line) const { return plan_.IsLevelOrUpright(plan_.curves[line]) && !isByChance_[line]; }
  // Edges of one outline that lie in one line, as on both sides of a notch. The longest comes first.
  const std::vector<std::vector<int>>& GetRows() const { return rows_; }
  std::vector<int> ListAlong(const std::vector<int>& row) const;  // its points, from end to end
  int FindEndOfWay(int line, int end) const;                      // beyond that end, over others in its line
  // A slanting line that others meet on its way, like the ribs of a vault in their boss: its points, from end to end.
  const std::vector<std::vector<int>>& GetRibs() const { return ribs_; }
  // Two edges with a thin wall between them, like the web of a channel, and those that end it squarely.
  struct Wall {
    int first, second;
    std::vector<int> ends;
    std::vector<int> rebates;  // lines between both steps of an end, as in the rim of a housing whose lid lies in it
  };
  const std::vector<Wall>& GetWalls() const { return walls_; }
  bool HasShortWalls() const { return leastSlenderness_ < Slender; }
  // So that they may get as thin as the values want them.
  void ReleaseWalls() {
    walls_.clear();
    for (std::vector<int>& faces : facesOf_) faces.resize(1);
  }
  bool IsOfWall(int face, std::optional<std::size_t> endCount = {}) const;  // with as many ends, or any
  double GetThickness(int face, int other) const;                           // of what is between them
  // Of a short tube or bore that leans on a part, like that for the stick of a broom. None: it is no side of one.
  std::optional<int> FindOtherSideOfSocket(int side) const;
  bool HasTypedSocket() const;  // one that gets another angle
  // How wide the bent pipe is whose width is measured. None: it is no such width.
  std::optional<double> FindPipe(const QORPlan::Value& width) const;
  // Both faces of each piece of the pipe or bent sheet whose width is measured. Empty: it is none.
  using Faces = std::vector<std::array<int, 2>>;
  Faces ListPieces(const QORPlan::Value& width) const;
  bool IsWallEnd(int line, int face) const;
  bool IsWing(int line, int face) const;  // of a wall that ends squarely, beside one that goes on at both ends
  // Both sides of a pipe, strap or track where it is bent: arcs about one centre, and the lines before and behind them,
  // if there are any.
  struct Bend {
    int first, second;
    std::vector<std::array<int, 2>> legs;
  };
  const std::vector<Bend>& GetBends() const { return bends_; }
  // Itself, and those of the walls that it belongs to, also of tracks beyond the next one.
  const std::vector<int>& ListFaces(int line) const { return facesOf_[line]; }
  // Edges that turn together, as a piece that stays as it is. That of an edge that turns alone is empty.
  const std::vector<std::vector<int>>& GetPieces() const { return pieces_; }
  const std::vector<int>& GetPiece(int edge) const { return pieces_[pieceOf_[edge]]; }
  // Along a piece that is much longer than wide, and stands on nothing, unlike a wall, whose face gets another batter.
  bool IsOfPlank(int side) const;
  bool ArePinned(int edge, int other) const;  // their outlines, by a hole in both, like the blades of scissors
  // Some of them hang on others. Where a closed outline would lose its form that way, their edges had better turn
  // alone.
  bool HasHinged() const { return firstHinged_ < pieces_.size(); }
  bool HaveTurnedWhole() const;
  void ReleaseHinged();
  const std::vector<int>& GetLines() const { return lines_; }  // the longest first

  // An edge that a distance leads to, and others in one line with it, as on both sides of a notch.
  struct MeasuredRow {
    int line, from;  // the curve that it is measured from
    std::vector<int> others;
    // Where the distance comes from, as seen from the row.
    enum Opposite {
      Part,   // the lower side of a clamp's foot: the other foot has a thickness of its own
      Whole,  // the lower edge of a plate: it is measured from all of them. Or they see each other, as shoulders do
      Inside  // the floor of a notch, also of one that is wider below
    } opposite;
  };
  std::vector<MeasuredRow> ListMeasuredRows(const QORPlan::Value& distance, int side) const;

  // What has a place of its own: a point, the centre of a round end, or the corner that two lines would have if it
  // weren't round. A fillet between other arcs has none.
  struct Node {
    int point;        // itself or the centre
    int corner = -1;  // the arc in it
    std::vector<int> points = {};
  };
  const std::vector<Node>& GetNodes() const { return nodes_; }
  int GetNodeOf(int point) const { return nodeOf_[point]; }  // negative: none
  QORNumbers GetPlace(const Node& node) const;
  bool IsRound(int node) const { return node >= 0 && nodes_[node].corner >= 0; }
  bool IsOfRoundEnd(int point) const;  // its centre, or where a curve touches it
  bool IsOutside(int point) const;     // not the centre
  // Whether it is a corner whose centre is fixed, or an edge where the corner begins.
  bool IsBesideFixed(int arc) const;
  bool IsCorner(int arc) const { return roles_[arc] == Corner; }
  // Less than a half circle between two corners, like the top of a door, or between two arcs that go over into walls,
  // like the crown of a tunnel.
  bool IsArch(int curve) const;
  // But no corner that two lines would have may. The end of a handle is none where it gets another width.
  bool MayBend(int curve, QORBending allowed) const;
  bool IsTop(int curve) const;  // an arc that touches neither curve beside it, also where its centre has a place
  // An edge that isn't straight, as the front of a cushion, the top of an arched panel, or a fillet between other arcs.
  // The centre of such an arc lies where its ends and its radius put it.
  bool IsBowed(int curve) const { return roles_[curve] == Bow || plan_.curves[curve].IsSpline(); }
  bool IsOpen(int edge) const { return plan_.curves[edge].ring < 0; }  // like a kerb that goes on beyond the sheet
  // Whether it is a radius or a length in an open outline whose curves go over into each other.
  bool IsOfTrack(const QORPlan::Value& size) const;
  // Whether it is a side of a slot about its own centre, whose round ends get another radius.
  bool IsBesideTypedEnd(int arc) const;

  // The nodes that a curve or a distance between points leads to, and those on the other side of a door.
  struct Neighbour {
    int node;
    bool isStraight;  // so that the way between them tells something
    int from, to;     // where that way starts and ends: nodes, or else ~points
  };
  std::vector<Neighbour> ListNeighbours(int node) const;

  // What no value speaks of, and hangs on both ends of a bar: it goes along with that as one piece. So do the holes of
  // a lever or plank that turns.
  struct Rider {
    int node, start, end;  // of the bar
  };
  const std::vector<Rider>& GetRiders() const { return riders_; }
  bool IsRiding(const QORPlan::Curve& curve) const;
  // Whether it is a side of a lever that is pinned to another one between their ends, like the legs of a folding table.
  bool IsOfCrossedLever(int line) const;

 private:
  static constexpr double Same = 1e-7, Near = 1e-6;  // radians, mm
  enum Role : char { End, Corner, Bow };
  struct Partners {  // what touches an arc at its start and end; negative: nothing
    int start = -1, end = -1;

    bool Has(int curve) const { return start == curve || end == curve; }
  };

  std::vector<int> ListEdges(const QORPlan::Curve& measured, const QORMathVector2D& across) const;
  struct Reach {
    double low = HUGE_VAL, high = -HUGE_VAL;

    double GetLength() const { return high - low; }
    double GetMiddle() const { return (low + high) / 2; }
  };
  Reach GetReach(const std::vector<int>& lines, const QORMathVector2D& along) const;  // as if no corner were cut off
  // Where a row is measured from. Empty: a point where no edge ends.
  struct FarSide {
    std::vector<int> edges;  // in one line
    Reach nearby, all;       // what ends on an edge parts it, as the legs of a table do its top: up to the next gap
  };
  FarSide FindFarSide(const QORPlan::Curve& from, const QORMathVector2D& across) const;
  MeasuredRow::Opposite FindOpposite(const MeasuredRow& row, const FarSide& farSide,
                                     const QORMathVector2D& across) const;
  QORNumbers GetMeeting(int line, int other) const;
  QORNumbers GetSharpCorner(int point) const;  // that there would be without its round or chamfer, else the point
  bool AreJoinedWithin(const std::vector<int>& row, const QORMathPoint2D& origin, const QORMathVector2D& across) const;
  bool IsFree(const std::vector<int>& outline) const;  // nothing of it is fixed or typed
  bool IsHinged(const std::vector<int>& ring) const;
  std::vector<int> ListBoundary(int edge) const;
  bool AreInSight(const std::vector<int>& row, const QORMathVector2D& across) const;
  bool AreOfSheet(const std::vector<int>& crests, const std::vector<int>& troughs) const;
  void FindTangents();
  void FindSpokes();
  void FindCoves();
  void FindRungs();
  void FindVaults();
  void FindArches();
  bool IsBetweenLikes(int arc) const;
  int FindBeside(int line, int end) const;  // the side of a corner there, also a round one. Negative: there is none
  void FindChamfers();
  bool LeadsToWallAlong(int front, int side) const;
  // Whether it is longer than both edges beside it, and one of these is its cut-off corner or a wing. The other one may
  // lead into a groove.
  bool IsFront(const Chamfer& chamfer, const std::function<bool(int)>& isCutOff) const;
  bool AreAlikeSides(int first, int other) const;
  std::optional<Polygon> FindPolygon(int first, int next) const;  // that these two begin
  void FindPolygons();
  void FindDiamonds();
  void FindHingeSigns();
  void FindWays();
  void FindAxes();
  void ForgetAxesOfPockets();
  bool EndsSquarely(int line, int end) const;
  bool IsMeasured(int corner) const;
  bool StandsOnWall(int slope, int ridge) const;
  void FindSquareRidges();
  void FindAxesAtPoints();
  bool LeadFromCornerToCorner(const std::vector<int>& pieces) const;  // of a line
  void FindChance();
  bool AreSquare(int line, int other) const;
  bool MeetsChord(int brace, int joint) const;
  bool IsDiagonal(int line, int crossing) const;
  bool IsPinnedBar(int line) const;
  int FindPartedSide(int line, int end) const;  // of a square corner that it parts; negative: none
  void FindRows();
  void FindWalls();
  void AddWall(int first, int second);  // unless it is known
  void AddWallsAtBends();
  void AddSockets();
  void AddWallsAroundCorners();
  void ForgetFartherTracks();                                              // of several side by side
  std::vector<int> ListAroundCorners(int face) const;                      // lines that go on there squarely
  std::vector<std::array<int, 2>> ListFlanges(int face, int other) const;  // at the ends of a wall: both faces
  QORMathPoint2D GetCornerOfWall(int point) const;
  bool IsTapered(int face, int inside) const;
  std::vector<int> ListBeyond(int line, int end) const;  // those that don't go straight on, or square to it
  std::optional<std::array<int, 2>> FindFaces(const QORPlan::Value& width) const;  // that it lies between
  Faces ListNextPieces(int first, int second) const;
  bool GoesOnAsThick(int first, int second) const;  // beyond a corner
  bool EndsInBevel(int edge, int face) const;
  double GetFlange(int face, int wing) const;
  enum WallLength { Long, AnyLength };
  bool IsWall(int first, int second, WallLength wanted) const;
  // Between two lines, as seen from the first one.
  struct Gap {
    double depth;        // to its left, where they are nearest
    double length;       // along it, where they lie side by side
    bool isBetweenEnds;  // the other line reaches neither end of it
  };
  Gap GetGap(int line, int other) const;
  bool AreEndsMeasured(int line, const QORMathVector2D& way) const;
  bool IsThickerThanEdgeBeside(int first, int second, double thickness) const;
  bool IsSlender(int first, int second, const Gap& gap) const;
  std::vector<int> ListWallEnds(int first, int second) const;
  std::vector<int> ListSquareBeside(int line) const;
  std::vector<int> ListBeside(int line) const;
  void FindRebates();
  std::vector<int> ListRebates(int first, int second) const;
  void FindOpenings();
  bool GetsOtherRadius(int arc, int beside) const;
  bool AreEdgesOfBroadLine(int arc, int other) const;
  bool AreOfPipe(int arc, int other) const;  // with one centre
  void AddBend(int arc, int other);          // if they are its sides
  void FindBends();
  void FindPieces();
  void FindBase();
  void FindWholeTurns();
  Role FindRole(int arc) const;
  int FindBeyond(int arc, int side) const;
  int FindLeverEnd(int arc) const;
  bool IsEye(int arc) const;
  bool HasPlace(int arc) const;
  void FindZones();
  bool IsCornerOfPlate(int arc) const;
  void FindEqualCorners();
  bool IsBetweenCorners(int arc) const;
  bool IsLine(int curve) const { return curve >= 0 && plan_.curves[curve].kind == QORPlan::Curve::Line; }
  void AddNodes();
  void AddNode(int point, int corner, const std::vector<int>& points);
  void AddRiders();
  void AddHoles(int start, int end, const std::function<bool(const QORMathPoint2D&)>& isIn);  // as riders
  void AddHolesOfLevers();
  void AddHolesOfPieces();
  bool IsBare(int node) const;
  bool AreTied(int first, int second) const;
  bool IsHeldBeside(int node, int other) const;
  bool GoesOnBeyond(int node, int joint) const;

  const QORPlan& plan_;
  const double leastSlenderness_;  // of walls
  // Of the curves.
  std::vector<Partners> partners_;
  std::vector<Role> roles_;
  std::vector<QORMathDirection2D> ways_;
  std::vector<bool> isByChance_;  // level or upright
  std::vector<bool> isOfZone_;
  std::vector<bool> isRung_;
  std::vector<QORMathVector2D> axes_;
  std::vector<QORMathDirection2D> axisAt_;  // of the points
  std::vector<int> lines_;
  std::vector<std::vector<int>> rows_;
  std::vector<std::vector<int>> ribs_;
  std::vector<std::array<QORMathPoint2D, 2>> sharpEnds_;  // of the lines, as if no corner were round
  std::vector<Wall> walls_;
  std::vector<std::vector<int>> facesOf_;                   // of the curves
  std::vector<std::vector<std::array<int, 2>>> rebatesOf_;  // of the curves: another face, and the line between both
  std::vector<int> beyondOpening_;  // of the points: where the wall goes on behind a door; negative: nowhere
  std::vector<Bend> bends_;
  std::vector<std::vector<int>> pieces_ = {{}};
  std::size_t firstHinged_ = 0;  // of the pieces
  std::vector<int> pieceOf_;     // of the curves
  std::vector<Tangent> tangents_;
  std::vector<Sides> sides_;
  std::vector<Spoke> spokes_, gapSides_;
  std::vector<Cove> coves_, halfArches_;
  std::vector<QORPlan::Rung> rungs_;
  std::vector<Vault> vaults_;
  std::vector<double> wholeTurns_;  // of arcs, in radians
  std::vector<Arch> arches_;
  std::vector<Chamfer> chamfers_;
  std::vector<SquareRidge> squareRidges_;
  std::vector<Polygon> polygons_;
  std::vector<std::array<int, 4>> diamonds_;
  std::vector<HingeSign> hingeSigns_;
  std::vector<Lever> levers_;
  std::vector<EqualCorners> equalCorners_;
  std::vector<Node> nodes_;
  std::vector<int> nodeOf_;  // of the points
  std::vector<Rider> riders_;
  std::size_t firstTurned_ = 0;  // of the riders, with a piece that hangs on others
  std::vector<bool> rides_;      // of the nodes
};
