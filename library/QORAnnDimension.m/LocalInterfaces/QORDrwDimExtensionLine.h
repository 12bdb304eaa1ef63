// The extension lines: side 1 is the left one, which starts at the first element, side 2 the right one.
//
// Each side can be interrupted by up to eight gaps, given by two points each. They are projected on the line as it is
// now, so they stay where they are when the dimension is moved without its elements.
#pragma once

#include <vector>

#include "host/math/math2d.h"
#include "interfaces/dimension_line.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimStyleParameters.h"

class QORDrwDimExtensionLine : public QORImplements<QORIDrwDimExtensionLine3D, QORIDrwDimExtensionLineLinear> {
  QOR_CLASS(QORDrwDimExtensionLine, QORBaseUnknown, QORCodeExtension, "QORDrwDimLinesEarly")

 public:
  void GetColorAndThickness(int& color, double& thickness) override;
  void SetColorAndThickness(int color, double thickness) override;
  void SetExtLineHide(unsigned char left, unsigned char right) override;
  void GetExtLineHide(int& left, int& right) override;

  // The common value, and that of each side. Sides that were never set get the common one for good when they are read.
  double GetGap() override;
  void GetGaps(double& left, double& right) override;
  void Get3DGaps(double& left, double& right) override;
  double GetOverrun() override;
  void GetOverruns(double& left, double& right) override;
  void SetGap(double gap) override;
  void SetGaps(double left, double right) override;
  void Set3DGaps(double left, double right) override;
  void SetOverrun(double overrun) override;  // the sides keep theirs
  void SetOverruns(double left, double right) override;

  void GetExtLinePoints(double p1[2], double p2[2], double* centre) override;
  void SetExtLinePoints(const double p1[2], const double p2[2], const double* centre) override;
  void Get3DExtLinePoints(double p1[3], double p2[3]) override;
  void Set3DExtLinePoints(const double p1[3], const double p2[3]) override;
  void GetExtLineLine3D(unsigned char& left, unsigned char& right) override;
  void SetExtLineLine3D(unsigned char left, unsigned char right) override;

  // Side 0: both, 3: the one nearer to the start. What finds no room (a full list, a line without length) is left out.
  // E_FAIL: the line has a funnel, or belongs to the whole system.
  HRESULT AddGap(const double start[2], const double end[2], int side) override;
  HRESULT RemoveGaps(int mode, const double* point) override;  // S_FALSE: that line had none
  HRESULT GetNbGaps(int* left, int* right) override;
  // What isn't drawn of a side, from its element on: no two overlap. S_FALSE: the line has no length.
  struct Interruption {
    QORMathPoint2D start, end;
  };
  HRESULT GetSideInterruptions(int side, std::vector<Interruption>& interruptions);
  void TransformGaps(const QORMathTransformation2D& transformation);

  QORIDrwDimFunnel_var GetFunnel() override;
  int GetHaveFunnel() override;
  void SetHaveFunnel(int flag) override;
  HRESULT GetSlant(double* degrees) override;
  HRESULT SetSlant(double degrees) override;  // E_UNEXPECTED: the dimension allows none, or not this one
  HRESULT IsSlantAllowed(unsigned char* allowed) override;

 private:
  DimSlots Slots() const { return DimSlots(QORGetEarlySpec(GetImpl())); }
};

// The same for lines of an older form.
class QORDrwDimExtensionLineCircular : public QORImplements<QORIDrwDimExtensionLineCircular>,
                                       public QORDrwDimExtensionLine {
  QOR_CLASS(QORDrwDimExtensionLineCircular, QORBaseUnknown, QORCodeExtension, "CircularExtLine")
};

// The flared end that makes room between extension lines.
class QORDrwDimFunnel : public QORImplements<QORIDrwDimFunnel> {
  QOR_CLASS(QORDrwDimFunnel, QORIDrwDimFunnel, QORInterfaceExtension, "QORDrwDimLinesEarly")

 public:
  double GetAngle() override { return Slots().Get(FunnelBlock.Angle); }
  double GetHeight() override { return Slots().Get(FunnelBlock.Height); }
  double GetWidth() override { return Slots().Get(FunnelBlock.Width); }
  int GetFunnelMode() override { return Slots().Get(FunnelBlock.FunnelMode); }
  int GetFunnelSide() override { return Slots().Get(FunnelBlock.FunnelSide); }
  void SetAngle(double degrees) override { Slots().Set(FunnelBlock.Angle, degrees); }
  void SetHeight(double height) override { Slots().Set(FunnelBlock.Height, height); }
  void SetWidth(double width) override { Slots().Set(FunnelBlock.Width, width); }
  void SetFunnelMode(int mode) override { Slots().Set(FunnelBlock.FunnelMode, mode); }
  void SetFunnelSide(int side) override { Slots().Set(FunnelBlock.FunnelSide, side); }

 private:
  DimSlots Slots() const { return DimSlots(QORGetEarlySpec(GetImpl())); }
};
