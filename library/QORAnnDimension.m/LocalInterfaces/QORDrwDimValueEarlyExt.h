// What a dimension shows: the measured number, and whether a text or a false value stands in its place, where it stands
// and how it is turned.
#pragma once

#include "interfaces/dimension.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimStyleParameters.h"

class QORDrwDimValueEarlyExt : public QORImplements<QORIDrwDimValue, QORIDrwDimFakeComponent> {
  QOR_CLASS(QORDrwDimValueEarlyExt, QORBaseUnknown, QORCodeExtension, "QORDrwDimValueEarly")

 public:
  // ---- Where it stands

  void GetPosition(double position[2]) override;
  void SetPosition(const double* position) override;
  // Of its middle, along the line and across it. Where the standard says how far all values stand off their lines, the
  // second is dropped, and read as 0 with S_FALSE.
  int GetOffset(double& dx, double& dy) override;
  int SetOffset(double dx, double dy) override;
  double GetAngle() override;
  void SetAngle(double degrees) override;
  unsigned char GetValueReference() override { return Slots().Get(DimValueStyleBlock.Reference); }
  void SetValueReference(unsigned char reference) override { Slots().Set(DimValueStyleBlock.Reference, reference); }
  unsigned char GetValueOrientation() override { return Slots().Get(DimValueStyleBlock.Orientation); }
  void SetValueOrientation(unsigned char mode) override { Slots().Set(DimValueStyleBlock.Orientation, mode); }

  // ---- What it says

  double GetValue() override;
  void SetValue(double value) override;  // parameters and limits of fits follow
  HRESULT GetStringValue(QORUnicodeString& value) override;
  QORIDrwDimFakeComponent_var GetFakeComponent() override { return GetImpl(); }
  QORIDrwDimValueComponent_var GetMainValueComponent() override;
  QORIDrwDimValueComponent_var GetDualValueComponent() override;
  unsigned char GetDualValueDisplay() override { return Slots().Get(DimValueStyleBlock.DualValueDisplay); }
  void SetDualValueDisplay(int display) override;
  void CreateMainValueComponent(QORIDrwDimValueComponent_var) override {}
  void CreateDualValueComponent(QORIDrwDimValueComponent_var) override;  // looks as the main one does now

  unsigned char GetFakeMode() override { return Slots().Get(DimValueInstanceBlock.FakeMode); }
  QORUnicodeString GetFakeMainValue() override { return Slots().Get(DimValueInstanceBlock.FakeMainValue); }
  QORUnicodeString GetFakeDualValue() override { return Slots().Get(DimValueInstanceBlock.FakeDualValue); }
  void SetFakeMode(unsigned char mode) override;
  void SetFakeMainValue(QORUnicodeString value) override { Slots().Set(DimValueInstanceBlock.FakeMainValue, value); }
  void SetFakeDualValue(QORUnicodeString value) override { Slots().Set(DimValueInstanceBlock.FakeDualValue, value); }

  HRESULT CheckOffsetYAllowed();  // E_FAIL: the standard says how far values stand off their lines

 private:
  DimSlots Slots() const { return DimSlots(QORGetEarlySpec(GetImpl())); }
};
