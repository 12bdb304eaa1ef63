// The layout of a dimension system: sorts its members, puts their dimension lines in line or one step apart, and aligns
// their values.
//
//   const auto engine = QORDrwSystemEngine::Create(members, DimSystemStacked, layout);
//   engine->LineUp();
//   engine->AlignValues();
//
// The members are read anew for each of these. One that lacks its lines is left out until it has them again.
#pragma once

#include <memory>
#include <optional>

#include "library/QORAnnDimensionSystem.m/LocalInterfaces/SystemMember.h"

// The settings of a layout. Lengths are millimetres on paper.
struct SystemLayout {
  // What is put at the place computed for a value: the middle of its box, or its reference point.
  enum ValuePlacement { BoxMiddle = 1, ReferencePoint = 2 };

  QORDrwSystOffsetMode offsetMode = SystOffsetConstant;
  double offset = 10.0;  // between two lines
  QORDrwSystValueAlignment valueAlignment = SystAlignCenter;
  double valueOffset = 0.0;  // between a value and the end that it is aligned to
  ValuePlacement valuePlacement = BoxMiddle;
};

class QORDrwSystemEngine {
 public:
  // Null: no layout belongs to systems of that type.
  static std::unique_ptr<QORDrwSystemEngine> Create(const SystemMembers& members, QORDrwDimSystemType type,
                                                    const SystemLayout& layout);
  QORDrwSystemEngine(QORDrwDimSystemType type, const SystemMembers& members, const SystemLayout& layout);
  QORDrwSystemEngine(const QORDrwSystemEngine&) = delete;
  virtual ~QORDrwSystemEngine() = default;

  // Whether lines that are too short for their values get funnels, at the next alignment. E_FAIL: this kind has none.
  virtual HRESULT AddFunnel(bool hasFunnels);

  // An angle is turned to measure more than half a turn, or at most that. The new member has its place at once, or when
  // the call ends that takes in many; values make room, and the others close ranks, when the system is lined up next.
  enum AngleSide : unsigned char { UpToHalfTurn = 0, AboveHalfTurn = 1 };
  virtual HRESULT AddDimension(const QORIDrwDimDimension_var& member, AngleSide side);
  virtual HRESULT RemoveDimension(const QORIDrwDimDimension_var& member);

  const SystemMembers& GetMembers() const { return members_; }

  HRESULT LineUp();       // S_OK also where the lines are free, and nothing moves
  HRESULT AlignValues();  // E_FAIL: this kind has no such alignment

  // The member that stands where the first line is to be: the one that had the smallest measure when the lines were
  // laid out. Null: they never were.
  const QORIDrwDimDimension_var& GetLowest() const { return lowest_; }
  void SetLowest(const QORIDrwDimDimension_var& lowest);

  // The first member in the order of the layout, which keeps its place. E_FAIL: there is none.
  HRESULT GetBaseDimension(QORIDrwDimDimension_var& member);
  HRESULT SetOffset(double offset);  // E_FAIL: all lines of this kind are one
  HRESULT SetOffsetMode(QORDrwSystOffsetMode mode);
  HRESULT SetValueAlignmentData(QORDrwSystValueAlignment alignment, double offset,
                                SystemLayout::ValuePlacement placement);

 protected:
  // Each side of a stacked or cumulated system is a staircase of its own, in the order of its lines. Other kinds have
  // but one.
  HRESULT InitData();  // sorts the members and finds the reference. E_FAIL: nothing can be laid out
  void ResetData() { isReady_ = false; }
  // The place of each value of one side by the kind's own rules; the base has none.
  virtual HRESULT SpecificAlignValues(const SystemMembers& side, QORDrwSystValueAlignment alignment);
  // Extension lines that bend to make room are as wide as that takes, now that the members have changed.
  virtual void FitFunnels(const SystemMembers& /*side*/) {}
  HRESULT LineUpMembers();               // also where the lines are free
  HRESULT AlignMemberValues();           // as AlignValues, on the members as they were last read
  virtual HRESULT AlignChangedValues();  // of those that have come or changed since the lines were laid out

  // Puts the member's line at that distance from the reference. One that lies there already is left alone.
  HRESULT AlignDim(const QORIDrwDimDimension_var& member, double offset);
  // How far the line of the next one stands behind the member's: several steps where their values would cover each
  // other, or the line.
  double GetDistanceBetween(const QORIDrwDimDimension_var& member, const QORIDrwDimDimension_var& next) const;
  HRESULT AlignValueOnBase(const SystemMembers& side);
  HRESULT AlignValueOnCenter(const SystemMembers& members);

  // A part of a dimension line, from the end nearer to the origin to the other one.
  struct Stretch {
    double GetLength() const { return start.DistanceTo(end); }

    QORMathPoint2D start, end;
    bool isReversed = false;  // it starts at the second end of the line; an arc then runs clockwise
  };
  Stretch GetStretch(const QORIDrwDimDimension_var& member, LineEnds which) const;
  // Puts the value into the middle of the stretch, or at that distance from one of its ends. Other alignments move
  // nothing.
  HRESULT PlaceLengthValue(const QORIDrwDimDimension_var& member, const Stretch& stretch,
                           QORDrwSystValueAlignment alignment);
  HRESULT PlaceAngleValue(const QORIDrwDimDimension_var& member, const Stretch& arc, const QORMathPoint2D& centre,
                          QORDrwSystValueAlignment alignment, SystemLayout::ValuePlacement placement);

  HRESULT SetAngleSector(const QORIDrwDimDimension_var& member, AngleSide side);
  // From their common origin, where half a turn leads to the same line either way round.
  bool RunsAgainstLowest(const QORIDrwDimDimension_var& member);
  // The end, 1 or 2, of a dimension line that lies on the reference; 0: none does.
  int GetReferenceExtensionLineNumber(const MemberLines& lines) const;

  bool HasOneLine() const { return type_ == DimSystemChained || type_ == DimSystemCumulated; }
  bool HasOrigin() const { return type_ == DimSystemStacked || type_ == DimSystemCumulated; }
  bool IsMember(const QORIDrwDimDimension_var& member) const;
  bool HasChanged(const QORIDrwDimDimension_var& member) const;

  const QORDrwDimSystemType type_;
  SystemLayout layout_;
  SystemMembers members_;   // all, in stored order
  SystemMembers sides_[2];  // those that can be laid out
  bool measuresAngles_ = false;
  bool hasFunnels_ = false;
  double inverseViewScale_ = 1.0;
  double firstOffset_ = 40.0;  // of the first line from the origin, along the reference
  // Have come, or were measured anew, since the lines were laid out: only their values are aligned then.
  SystemMembers changed_;

 private:
  // A member with its lines, which are read once for each layout.
  struct Candidate {
    QORIDrwDimDimension_var member;
    MemberLines lines;
  };
  using Candidates = std::vector<Candidate>;
  void SortDimensions(Candidates& candidates) const;
  double GetSortKey(const Candidate& candidate) const;
  bool IsLeft(const Candidate& candidate) const;  // of the origin
  HRESULT ComputeReferenceLine(const Candidates& candidates);
  void StartFrom(const MemberLines& first, int end);  // the reference runs along the extension line there
  void FindOrigin(const MemberLines& first, const Candidates& candidates);
  bool LeadsInwards(const Candidates& candidates) const;
  double GetOffset(const MemberLines& lines) const;
  void ComputeFirstOffset(const Candidates& candidates);
  void SplitSides(const Candidates& candidates);
  std::optional<MemberLines> FindLowestLines() const;
  bool FindLowest();  // where the lines stand as they were laid out before. False: there is none
  bool PutBehindOthers(const QORIDrwDimDimension_var& member);
  static void PutOnLineOf(const QORIDrwDimDimension_var& first, const QORIDrwDimDimension_var& member);
  HRESULT AlignLengthDim(const QORIDrwDimDimension_var& member, double offset);
  HRESULT AlignAngleDim(const QORIDrwDimDimension_var& member, double offset);

  bool isReady_ = false;          // what follows, the sides and the first offset hold
  QORIDrwDimDimension_var base_;  // the member with the smallest measure
  QORIDrwDimDimension_var lowest_;
  std::optional<MemberLines> lowestLines_;  // where it stood when it left
  QORMathLine2D reference_;
  QORMathPoint2D firstEnd_;  // of the first dimension line, on the reference
};
