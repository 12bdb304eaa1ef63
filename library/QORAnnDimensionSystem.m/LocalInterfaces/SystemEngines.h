// The layout of each kind of dimension system.
#pragma once

#include "library/QORAnnDimensionSystem.m/LocalInterfaces/QORDrwSystemEngine.h"

// End to end on one line. A new member splits the one that it lies in. When one leaves, its neighbour towards the first
// member takes over its stretch. For that the other member is measured at another element; one that can't be stays as
// it was.
class QORDrwChainedSystemEngine : public QORDrwSystemEngine {
 public:
  QORDrwChainedSystemEngine(const SystemMembers& members, const SystemLayout& layout)
      : QORDrwSystemEngine(DimSystemChained, members, layout) {}

  // E_FAIL: it splits none. It is a member all the same.
  HRESULT AddDimension(const QORIDrwDimDimension_var& member, AngleSide side) override;
  // E_FAIL also when it has left, but a gap stays.
  HRESULT RemoveDimension(const QORIDrwDimDimension_var& member) override;

 protected:
  HRESULT AlignChangedValues() override { return AlignValueOnCenter(changed_); }
};

// From a common origin, one line above the other. A line that is too short for its value may get a funnel.
class QORDrwStackedSystemEngine : public QORDrwSystemEngine {
 public:
  QORDrwStackedSystemEngine(const SystemMembers& members, const SystemLayout& layout)
      : QORDrwSystemEngine(DimSystemStacked, members, layout) {}

 protected:
  HRESULT SpecificAlignValues(const SystemMembers& side, QORDrwSystValueAlignment alignment) override;

 private:
  // Also where the value stays, the line gets the funnel that it needs.
  enum class Value { Place, Leave };
  HRESULT AlignStackedLengthValue(const QORIDrwDimDimension_var& member, QORDrwSystValueAlignment alignment,
                                  double funnelHeight, Value value);
  HRESULT AlignStackedAngleValue(const QORIDrwDimDimension_var& member, QORDrwSystValueAlignment alignment);

  double textRoom_ = 0.0;  // that the values of a side need, from the first line to the present one
};

// From a common origin, all on one line. The standard says where values belong: in the stretch between the member's end
// and that of the one before, or at the end itself.
class QORDrwCumulatedSystemEngine : public QORDrwSystemEngine {
 public:
  QORDrwCumulatedSystemEngine(const SystemMembers& members, const SystemLayout& layout)
      : QORDrwSystemEngine(DimSystemCumulated, members, layout) {}

 protected:
  HRESULT SpecificAlignValues(const SystemMembers& side, QORDrwSystValueAlignment alignment) override;
  void FitFunnels(const SystemMembers& side) override;

 private:
  enum ValueReference : int { InStretch = 1, AtEnd = 2 };
  static ValueReference GetValueReference(const SystemMembers& side);
  // Values that were moved may stay, unless their lines bend otherwise than before.
  enum class Moved { Align, Leave };
  void AlignLengths(const SystemMembers& side, QORDrwSystValueAlignment alignment, ValueReference reference,
                    Moved moved = Moved::Align);
  void AlignAngles(const SystemMembers& side, QORDrwSystValueAlignment alignment);

  std::size_t firstPlaced_ = 0;  // of a side: the values before it stay
};

// One line above the other, on one side.
class QORDrwSymmetricSystemEngine : public QORDrwSystemEngine {
 public:
  QORDrwSymmetricSystemEngine(const SystemMembers& members, const SystemLayout& layout)
      : QORDrwSystemEngine(DimSystemSymmetric, members, layout) {}
};
