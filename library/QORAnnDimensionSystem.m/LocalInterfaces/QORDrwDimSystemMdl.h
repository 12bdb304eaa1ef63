// The stored settings of a dimension system, and what its members tell a new one.
#pragma once

#include "interfaces/dimension_system.h"

// Gives a DrwDimSystem object its model interface, as a code extension. Settings come in pairs of
// a setter and a getter, where the getter answers through its reference and the HRESULT says
// whether it could. Further methods ask about the dimension type and the line orientation, or act
// on the members: adding, removing, moving, and holding back their update.
class QORDrwDimSystemMdl : public QORImplements<QORIDrwDimSystemMdl> {
  QOR_CLASS(QORDrwDimSystemMdl, QORBaseUnknown, QORCodeExtension, "DrwDimSystem")

 public:
  HRESULT SetSystemType(QORDrwDimSystemType type) override;
  HRESULT GetSystemType(QORDrwDimSystemType& type) override;
  HRESULT SetOffsetMode(int mode) override;
  HRESULT GetOffsetMode(int& mode) override;
  HRESULT SetOffset(double offset) override;
  HRESULT GetOffset(double& offset) override;
  HRESULT SetValueAlignment(int alignment) override;
  HRESULT GetValueAlignment(int& alignment) override;
  HRESULT SetValueOffset(double offset) override;
  HRESULT GetValueOffset(double& offset) override;
  HRESULT SetAddFunnel(unsigned char flag) override;
  HRESULT GetAddFunnel(unsigned char& flag) override;
  HRESULT SetOuterSymbol(int symbol) override;
  HRESULT GetOuterSymbol(int& symbol) override;
  HRESULT SetInnerSymbol(int symbol) override;
  HRESULT GetInnerSymbol(int& symbol) override;
  HRESULT SetDisplayMode(int mode) override;
  HRESULT GetDisplayMode(int& mode) override;

  HRESULT GetDimensionType(QORDrwDimType* type) override;
  HRESULT GetDimLineOrientation(int& measuring, int& representation, QORBaseUnknown_var& element,
                                double& degrees) override;
  // Gives the same four answers as GetDimLineOrientation, and the dimension line besides.
  HRESULT GetDimLineOrientationAndLine(int& measuring, int& representation, QORBaseUnknown_var& element,
                                       double& degrees, QORIDrwDimDimensionLine_var& line) override;
  HRESULT RemoveAllDimensions(unsigned char listOnly) override;
  // Returns nothing, so a caller can't learn of a failure; ReleaseMembersUpdate is the counterpart
  // that ends the hold.
  void HoldMembersUpdate() override;
  void ReleaseMembersUpdate() override;

  // New members: NewMembers.cpp
  HRESULT GetNewDimensionReference(QORBaseUnknown_var& element, QORMathPoint2D* point,
                                   const QORMathPoint2D* position) override;
  // The new dimension comes back through member, a plain interface pointer rather than a _var, so
  // its reference isn't managed by the type.
  HRESULT AddDimensionFromSelection(QORAnnSelection* selection, QORIDrwDimDimension** member,
                                    unsigned char aboveHalfTurn, int associative) override;
  // Moves all of it: SystemPlacement.cpp
  HRESULT OffsetSystem(QORMathVector2D offset, int movedPart, int sectorMode, const QORMathPoint2D* point) override;
};
