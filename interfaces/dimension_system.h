// Systems of dimensions that are laid out together: chained, stacked, cumulated or symmetric. When a chain loses one in
// its midst, the dimension before that closes the gap: it measures further than it did.
#pragma once

#include "interfaces/dimension.h"

QOR_INTERFACE(QORIDrwDimSystem)
class QORIDrwDimSystem : public QORInterface<QORIDrwDimSystem> {
 public:
  // Takes a dimension in, or measures the element with a new member: only then it needs the position. E_FAIL: that
  // can't be measured in the direction of the first one, such as a height in a row of widths, and stays as it was. The
  // member pointer must be null on entry. 1 turns an angle to measure more than half a turn, 0 at most that. The
  // member's updates are held back until QORIDrwDimSystemMdl::ReleaseMembersUpdate.
  virtual HRESULT AddDimension(QORBaseUnknown* element, QORIDrwDimDimension** member, QORMathPoint2D* position,
                               unsigned char aboveHalfTurn, int associative) = 0;
  virtual HRESULT RemoveDimension(QORIDrwDimDimension* member) = 0;          // the dimension lives on in the view
  virtual HRESULT GetDimensions(QORListValQORBaseUnknown_var& members) = 0;  // appended, in stored order
  virtual HRESULT GetSystemType(QORDrwDimSystemType* type) = 0;
  virtual HRESULT GetBaseDimension(QORIDrwDimDimension** member) = 0;  // the one that the others are laid out from
  virtual HRESULT Update(int flags) = 0;  // 2 places the members, 1 aligns their values, 3 both
};

// The settings of a system and the making of its members.
QOR_INTERFACE(QORIDrwDimSystemMdl, "{2B1D5D95-5EF4-422D-8FA6-DFF4EDD92CF0}")
class QORIDrwDimSystemMdl : public QORInterface<QORIDrwDimSystemMdl> {
 public:
  virtual HRESULT SetSystemType(QORDrwDimSystemType type) = 0;
  virtual HRESULT GetSystemType(QORDrwDimSystemType& type) = 0;
  // What a new member at this position is measured from.
  virtual HRESULT GetNewDimensionReference(QORBaseUnknown_var& element, QORMathPoint2D* point,
                                           const QORMathPoint2D* position) = 0;

  // Only stored: a system that is laid out already goes by them after QORIDrwDimLineUp::Reset, or when it is loaded.
  // The settings by kind, below, lay it out at once. One that an older system lacks reads as 0 with S_FALSE.
  virtual HRESULT SetOffsetMode(int mode) = 0;  // QORDrwSystOffsetMode
  virtual HRESULT GetOffsetMode(int& mode) = 0;
  virtual HRESULT SetOffset(double offset) = 0;  // between two lines, in mm
  virtual HRESULT GetOffset(double& offset) = 0;
  virtual HRESULT SetValueAlignment(int alignment) = 0;  // QORDrwSystValueAlignment
  virtual HRESULT GetValueAlignment(int& alignment) = 0;
  virtual HRESULT SetValueOffset(double offset) = 0;
  virtual HRESULT GetValueOffset(double& offset) = 0;
  virtual HRESULT SetAddFunnel(unsigned char flag) = 0;  // 1: extension lines may get funnels
  virtual HRESULT GetAddFunnel(unsigned char& flag) = 0;
  virtual HRESULT SetOuterSymbol(int symbol) = 0;
  virtual HRESULT GetOuterSymbol(int& symbol) = 0;
  virtual HRESULT SetInnerSymbol(int symbol) = 0;  // where chained members meet
  virtual HRESULT GetInnerSymbol(int& symbol) = 0;
  virtual HRESULT SetDisplayMode(int mode) = 0;
  virtual HRESULT GetDisplayMode(int& mode) = 0;

  // Of the first member, which gives the system its type and direction.
  virtual HRESULT GetDimensionType(QORDrwDimType* type) = 0;
  virtual HRESULT GetDimLineOrientation(int& measuring, int& representation, QORBaseUnknown_var& element,
                                        double& degrees) = 0;

  // As QORIDrwDimSystem::AddDimension, of what was picked with a QORAnn3D2DSelection.
  virtual HRESULT AddDimensionFromSelection(QORAnnSelection* selection, QORIDrwDimDimension** member,
                                            unsigned char aboveHalfTurn, int associative) = 0;
  // By the y of the offset. E_INVALIDARG: the moved part isn't the line. See QORIDrwDimDimension::PositionFromPoint.
  virtual HRESULT OffsetSystem(QORMathVector2D offset, int movedPart, int sectorMode, const QORMathPoint2D* point) = 0;
  virtual HRESULT RemoveAllDimensions(unsigned char listOnly) = 0;  // 0: they live on in the view
  virtual void HoldMembersUpdate() = 0;
  virtual void ReleaseMembersUpdate() = 0;
  virtual HRESULT GetDimLineOrientationAndLine(int& measuring, int& representation, QORBaseUnknown_var& element,
                                               double& degrees, QORIDrwDimDimensionLine_var& line) = 0;
};

// The layout of a loaded system.
QOR_INTERFACE(QORIDrwDimLineUp, "{DEF2BF06-D8D5-4337-8F55-7B4648EBDD4E}")
class QORIDrwDimLineUp : public QORInterface<QORIDrwDimLineUp> {
 public:
  virtual HRESULT LineUp(const QORMathPoint2D* point) = 0;  // through the point; null: as the system stands
  virtual HRESULT AlignValues() = 0;
  virtual HRESULT GetBaseValuePosition(QORMathPoint2D& point) = 0;
  virtual HRESULT AddFunnel(unsigned char flag) = 0;
  // Tells it of a new member.
  virtual HRESULT AddDimension(const QORIDrwDimDimension_var& member, unsigned char aboveHalfTurn) = 0;
  virtual HRESULT RemoveDimension(const QORIDrwDimDimension_var& member) = 0;
  virtual HRESULT GetBaseDimension(QORIDrwDimDimension_var& member) = 0;
  virtual HRESULT SetOffset(double offset) = 0;
  virtual HRESULT SetOffsetMode(QORDrwSystOffsetMode mode) = 0;
  virtual HRESULT Reset() = 0;  // after undo and redo, or when all members are gone
  virtual HRESULT SetValueAlignmentData(QORDrwSystValueAlignment mode, double offset) = 0;
};

// ---------------------------------------------------------------------------------------------------------------
// Settings by kind of system: each change lays it out again

template <class Itf>
class QORDimSystemValueSettings : public QORInterface<Itf> {
 public:
  virtual HRESULT SetValueAlignment(QORDrwSystValueAlignment mode) = 0;  // E_FAIL: kept, but not for this kind
  virtual HRESULT GetValueAlignment(QORDrwSystValueAlignment& mode) = 0;
  virtual HRESULT SetValueOffset(double offset) = 0;
  virtual HRESULT GetValueOffset(double& offset) = 0;
  virtual HRESULT SetAddFunnel(unsigned char flag) = 0;   // E_FAIL: kept, but this kind has none
  virtual HRESULT GetAddFunnel(unsigned char& flag) = 0;  // S_FALSE: this kind has none
};
QOR_INTERFACE(QORIDrwDimSystemPro)
class QORIDrwDimSystemPro : public QORDimSystemValueSettings<QORIDrwDimSystemPro> {};
// Answered by every kind of system: ask GetSystemType which one it is.
QOR_INTERFACE(QORIDrwCumulatedDimSystem)
class QORIDrwCumulatedDimSystem : public QORDimSystemValueSettings<QORIDrwCumulatedDimSystem> {};
QOR_INTERFACE(QORIDrwStackedDimSystem)
class QORIDrwStackedDimSystem : public QORDimSystemValueSettings<QORIDrwStackedDimSystem> {
 public:
  virtual HRESULT SetOffset(double offset) = 0;
  virtual HRESULT GetOffset(double& offset) = 0;
  virtual HRESULT SetOffsetMode(QORDrwSystOffsetMode mode) = 0;
  virtual HRESULT GetOffsetMode(QORDrwSystOffsetMode& mode) = 0;
};
QOR_INTERFACE(QORIDrwChainedDimSystem)
class QORIDrwChainedDimSystem : public QORInterface<QORIDrwChainedDimSystem> {
 public:
  virtual HRESULT SetInnerSymbol(int symbol) = 0;
  virtual HRESULT GetInnerSymbol(int& symbol) = 0;
};
