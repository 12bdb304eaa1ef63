// The model of a dimension: what it stores, and how it is built anew. All but the state of a move lies in the early
// objects and attributes of the dimension.
#pragma once

#include <optional>

#include "host/math/math2d.h"
#include "interfaces/connector.h"
#include "interfaces/dimension.h"
#include "interfaces/dimension_line.h"
#include "interfaces/legacy.h"
#include "interfaces/lifecycle.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimStyleParameters.h"

class QORAnnDescription;
class QORIDimCst;
using QORIDimCst_var = QORVar<QORIDimCst>;

// While a dimension is dragged its builds are short, and the update waits for the end.
enum DimensionMoveState : int { NoMove = 0, MoveBegun = 1, MoveNeedsUpdate = 2 };

// When the line of a diameter turns, its second part stays on the side that it had, whichever way the line is read.
void KeepOverrunOfDiameter(const QORIDrwDimDimensionLine_var& line, QORMathVector2D before, QORMathVector2D after);

class QORDrwDimDimensionMdl : public QORImplements<QORIDrwDimDimensionMdl> {
  QOR_CLASS(QORDrwDimDimensionMdl, QORIDrwDimDimensionMdl, QORDataExtension, "DrwDimension")

 public:
  // ---- Build

  int Build() override { return Build(DrwOriginBuild); }
  // 1: it is not available, or measures nothing although it should; -1: its elements can't be told.
  int Build(QORDrwDimBuildOrigin origin) override;
  // For who has asked for their QORDimElementsState already. Only shifted: it looks as it is drawn now.
  int BuildOn(int elements, QORDrwDimBuildOrigin origin, bool isOnlyShifted = false);
  void RelocateDimensionLine(const double* motion, int rebuild) override;
  void RelinkConstraint(QORDrwDimBuildOrigin origin) override;

  // The mark is the attribute "UpdateKO".
  void SetImpossibleUpdateColor(int notice, int mark) override;
  void ResetImpossibleUpdateColor() override;
  unsigned char IsImpossibleUpdateColor(int* value) override;

  HRESULT SetBuildInactiveFlag(int flag) override;  // E_FAIL: a radius, diameter or fillet
  HRESULT GetBuildInactiveFlag(int* flag) override;
  HRESULT GetLegacyDimension(QORIYqDimension_var& element) override;

  // ---- Stored with the early objects

  int GetCreationType() override;
  void SetCreationType(int type) override;
  unsigned char GetValueSide() override;  // outside when nobody has chosen it
  void SetValueSide(unsigned char side) override;
  HRESULT SetExtLinesVisibility(unsigned char left, unsigned char right) override;
  HRESULT GetExtLinesVisibility(unsigned* left, unsigned* right) override;
  HRESULT SetExtLine3DFlag(unsigned char flag) override;
  unsigned char GetExtLine3DFlag() override;
  int GetStyleVersion() override;
  int SetDimensionNullFlag(unsigned char flag) override;
  unsigned char GetDimensionNullFlag() override;

  // ---- Stored with the feature

  HRESULT GetLimitingElements(QORListValQORBaseUnknown_var& elements) override;
  HRESULT SetLimitingElements(const QORListValQORBaseUnknown_var& elements, unsigned char storeCount) override;
  HRESULT PutLimitingElements(const QORListValQORBaseUnknown_var& elements);  // the former ones aren't deleted
  HRESULT SetStringValue(const QORUnicodeString& value) override;
  HRESULT GetStringValue(QORUnicodeString& value) override;
  HRESULT GetGenDimInfo(void** info) override;
  HRESULT SetGenDimInfo(QORBaseUnknown* info) override;
  HRESULT SetAngleSector(int sector) override;
  HRESULT GetAngleSector(int& sector) override;
  // The constraint measures the same angle, unless it belongs to another document. Its own name for that changes when
  // an element passes the other one.
  void ShareAngleSector();
  // Distances only; a driving one has none.
  HRESULT GetAddBreakGap(int* value) override;
  HRESULT SetAddBreakGap(int value) override;
  int GetMultiTolStatus() override;  // computed when it is first asked for
  void SetMultiTolStatus(int status) override { multiTolStatus_ = status; }

  // ---- How it measures

  HRESULT SwapRadiusDiameter() override;
  HRESULT GetTorusMeasuringModes(QORRawCollint& modes) override;
  HRESULT SetTorusMeasuringMode(int mode) override;
  HRESULT SetMeasuringRepresentationModes(int measuring, int representation) override;
  HRESULT GetMeasuringRepresentationModes(int* measuring, int* representation) override;
  HRESULT GetMeasuringModesAndOrientation(int* measuring, int* representation, QORBaseUnknown_var& element,
                                          double* degrees) override;
  HRESULT GetMeasuringModesAndDirection(int* measuring, int* representation, double direction[2]) override;
  HRESULT SetModesAndOrientation(int measuring, int representation, QORBaseUnknown_var element,
                                 double degrees) override;
  HRESULT SetModesAndRecompute(int measuring, int representation, const double* direction) override;

  // Other elements under the dimension. Connectors may be put at some places only; everything else replaces all that it
  // measured. E_FAIL, and it is as it was: it can't measure them.
  HRESULT Reroot(const QORRawCollint& positions, const QORListValQORBaseUnknown_var& elements,
                 double** pickPoints) override;
  HRESULT RerouteElementGeometry(int index, QORBaseUnknown* access) override;

 private:
  int Compute(QORDrwDimBuildOrigin asked, bool isMoving, bool isOnlyShifted, int elements);  // 0 = good
  // What the build does after all. None: nobody knows the elements.
  std::optional<QORDrwDimBuildOrigin> SettleOrigin(QORDrwDimBuildOrigin asked, bool isDrawn, int elements);
  bool SwitchRadiusDiameter(const QORIDimCst_var& constraint);
  void DrawAnew(QORAnnDescription& description, QORDrwDimBuildOrigin origin, bool mayRelink);
  void MarkWhatIsUntrue(const QORIDimCst_var& constraint, QORDrwDimBuildOrigin origin);
  void KeepOverrunOfVerticalLine(const QORIYqDimension_var& drawn, QORAnnDescription& description);
  bool StoreVisibility(const QORAnnDescription& description);  // of the extension lines; true = it was another one
  HRESULT ShowExtensionLines(const QORICst_var& constraint, QORAnnDescription& description);
  void AnchorExtensionLinesOn3D(const QORICst_var& constraint, const QORIDrwDimExtensionLine3D_var& lines);
  void TellModification();
  QORIDrwConnector_var GetTorusConnector();  // null: the dimension measures no torus

  int moveState_ = NoMove;
  int multiTolStatus_ = -1;
};
