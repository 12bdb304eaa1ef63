// A dimension with its early objects and its constraint, of a type of its own: what the tests of its parts ask of it.
#pragma once

#include "host/sketch/constraints.h"
#include "interfaces/dimension.h"
#include "interfaces/dimension_line.h"
#include "interfaces/dimension_system.h"
#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimension.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimStyleParameters.h"
#include "tests/scene.h"

// Extends the feature type of the same name. What the tests look at is read from the early objects
// or the constraint; the rest are fixed answers and empty bodies that satisfy the interface.
class TestDimension : public QORDrwDimension {
  QOR_CLASS(TestDimension, QORBaseUnknown, QORDataExtension, "TestDimension")

 public:
  // Different interfaces to one small group of objects, so that a test needn't query for each. The
  // members line, extension and lines all lead to the same early object, and a change through one
  // shows in the others.
  struct Made {
    QORIDrwDimDimension_var dimension;
    QORIEarlySpec_var early, lines;
    QORIDrwDimDimensionLine_var line;
    QORIDrwDimExtensionLine_var extension;
    QORIDrwDimValue_var value;
  };
  // linesType names the early type created for the lines, so a test can put another one in place
  // of the default.
  static Made Make(const Scene& scene, QORDrwDimType type, const char* linesType = "QORDrwDimLinesEarly");

  // Kept in this object and not in an attribute of the feature. It stays empty until SetDimCst is
  // called, and GetDimCst then returns it as it is.
  QORIDimCst_var constraint;

  QORIView_var GetView() override { return QORIDrwEltInView_var(GetImpl())->GetParentView(); }
  // Read from the slot at each call, so a type that is changed in the early object shows here at
  // once.
  int GetDimensionType() override { return Early().Get(DimensionInstanceBlock.DimType); }
  QORIDimCst_var GetDimCst() override { return constraint; }
  // Extension line and dimension line come from the same slot, because one lines object answers
  // for both interfaces.
  QORIDrwDimExtensionLine_var GetExtensionLine() override { return Early().Get(DimensionInstanceBlock.DimensionLines); }
  QORIDrwDimDimensionLine_var GetDimensionLine() override { return Early().Get(DimensionInstanceBlock.DimensionLines); }
  // The handle is converted to the constraint interface. The parameter is a non-const reference,
  // so callers need a variable of the base handle type.
  void SetDimCst(QORBaseUnknown_var& measured) override { constraint = measured; }
  // The four clipping methods pass straight on to the clipping interface of the same feature. They
  // hold no state here and hand back its result unchanged.
  HRESULT SetClipping(const double point[2], int mode) override { return Clipping()->SetClipping(point, mode); }
  HRESULT GetClipping(double point[2], int* mode) override { return Clipping()->GetClipping(point, mode); }
  HRESULT RemoveClipping() override { return Clipping()->RemoveClipping(); }
  HRESULT GetClippingMode(int* mode) override { return Clipping()->GetClippingMode(mode); }

  int GetViewMode() override { return 0; }
  QORIDrwDimValue_var GetValue() override { return Early().Get(DimensionInstanceBlock.DimensionValue); }
  unsigned char GetSymmetryMode() override { return 0; }
  // The setters from here on ignore what they are given. A test that sets a symmetry or a position
  // and reads it back gets the fixed answer, not its own value.
  void SetSymmetryMode(unsigned char) override {}
  void SetPosition(const double*) override {}
  void SetViewMode(unsigned char) override {}
  void MoveDimensionLine(const QORMathPoint2D&, int) override {}
  // The answer is -1 whatever the point.
  int PositionFromPoint(const QORMathPoint2D&, int, int) override { return -1; }
  void SetOverrunFromPoint(const QORMathPoint2D&) override {}
  HRESULT MoveValue(double, double) override { return E_NOTIMPL; }
  void MoveToView(QORIView_var) override {}
  void Move(const double*) override {}
  // Nothing is written to the out parameters of this method, GetAngleSector and the two geometry
  // queries below. A caller sees the values it put in, so it has to initialise them.
  void GetYqValuePosition(double*, int) override {}
  void RefreshYqPositioning() override {}
  void ShowDualValue() override {}
  void HideDualValue() override {}
  void SetAngleSector(int) override {}
  void GetAngleSector(int&) override {}
  void GetYqGeometry(QORMathPoint2D&, int&, int&, QORMathPoint2D&, int&, int&, int&, QORMathPoint2D&) override {}
  void GetYqGeometryExtended(int&, int&, QORMathPoint2D&, QORMathPoint2D&, int&, int&, QORMathPoint2D&, QORMathPoint2D&,
                             int&, int&) override {}
  void BeginMove() override {}
  void EndMove() override {}
  // E_NOTIMPL tells the caller that there is no answer, and the out parameter stays untouched.
  // Code under test must look at the result before it uses the value.
  HRESULT GetAutoMode(int*) override { return E_NOTIMPL; }
  HRESULT SetAutoMode(int) override { return E_NOTIMPL; }
  HRESULT IsAutoModeAvailable(unsigned char*) override { return E_NOTIMPL; }
  HRESULT GetValueSide(int*) override { return E_NOTIMPL; }
  HRESULT SetValueSide(int) override { return E_NOTIMPL; }
  HRESULT IsValueSideAvailable(unsigned char*) override { return E_NOTIMPL; }
  HRESULT GetConstraint(QORBaseUnknown**) override { return E_NOTIMPL; }
  HRESULT GetAnalysisTypes(QORRawCollint&) override { return E_NOTIMPL; }

 private:
  DimSlots Early() const;
  // Asks the feature for the interface anew at each call, so there is no handle to keep in step.
  QORIDrwDimClipping_var Clipping() const { return GetImpl(); }
};

// The model of the same dimension.
class TestDimensionModel : public QORImplements<QORIDrwDimDimensionMdl> {
  // Attached to the same feature type as the class above, so a query on the dimension for the
  // model interface leads here. The two classes share no fields.
  QOR_CLASS(TestDimensionModel, QORBaseUnknown, QORDataExtension, "TestDimension")

 public:
  // Public, so that a test can set them and read them directly. A new model starts as GenItemWeak,
  // adds no break gap and has counted no builds.
  int creationType = GenItemWeak, addsBreakGap = 0, builds = 0;

  int GetCreationType() override { return creationType; }
  void SetCreationType(int type) override { creationType = type; }
  // Leads to the overload below, so that a build is counted once whichever of the two is called.
  int Build() override { return Build(DrwOriginBuild); }
  int Build(QORDrwDimBuildOrigin) override {
    // Nothing is computed. A test compares this counter before and after an action to learn
    // whether a build was asked for.
    ++builds;
    return 0;
  }
  unsigned char GetValueSide() override { return 1; }
  int GetStyleVersion() override { return 70000; }
  unsigned char GetDimensionNullFlag() override { return 0; }
  // Returns the public field. SetAddBreakGap below refuses, so a test changes the value by writing
  // to addsBreakGap.
  HRESULT GetAddBreakGap(int* value) override {
    *value = addsBreakGap;
    return S_OK;
  }

  void RelocateDimensionLine(const double*, int) override {}
  void SetImpossibleUpdateColor(int, int) override {}
  void ResetImpossibleUpdateColor() override {}
  unsigned char IsImpossibleUpdateColor(int*) override { return 0; }
  // Does nothing, so the constraint given to the dimension stays as the test set it.
  void RelinkConstraint(QORDrwDimBuildOrigin) override {}
  void SetValueSide(unsigned char) override {}
  HRESULT SetExtLinesVisibility(unsigned char, unsigned char) override { return E_NOTIMPL; }
  HRESULT GetExtLinesVisibility(unsigned*, unsigned*) override { return E_NOTIMPL; }
  HRESULT SetExtLine3DFlag(unsigned char) override { return E_NOTIMPL; }
  unsigned char GetExtLine3DFlag() override { return 0; }
  int SetDimensionNullFlag(unsigned char) override { return 0; }
  HRESULT SwapRadiusDiameter() override { return E_NOTIMPL; }
  HRESULT Reroot(const QORRawCollint&, const QORListValQORBaseUnknown_var&, double**) override { return E_NOTIMPL; }
  HRESULT RerouteElementGeometry(int, QORBaseUnknown*) override { return E_NOTIMPL; }
  HRESULT GetTorusMeasuringModes(QORRawCollint&) override { return E_NOTIMPL; }
  HRESULT SetTorusMeasuringMode(int) override { return E_NOTIMPL; }
  HRESULT SetBuildInactiveFlag(int) override { return E_NOTIMPL; }
  HRESULT GetBuildInactiveFlag(int*) override { return E_NOTIMPL; }
  int GetMultiTolStatus() override { return 0; }
  void SetMultiTolStatus(int) override {}
  HRESULT GetLimitingElements(QORListValQORBaseUnknown_var&) override { return E_NOTIMPL; }
  HRESULT SetLimitingElements(const QORListValQORBaseUnknown_var&, unsigned char) override { return E_NOTIMPL; }
  // The text lives in this object and is handed back unchanged by GetStringValue. Before the first
  // call that is a default-constructed string.
  HRESULT SetStringValue(const QORUnicodeString& value) override {
    stringValue_ = value;
    return S_OK;
  }
  HRESULT GetStringValue(QORUnicodeString& value) override {
    value = stringValue_;
    return S_OK;
  }
  HRESULT GetGenDimInfo(void**) override { return E_NOTIMPL; }
  HRESULT SetGenDimInfo(QORBaseUnknown*) override { return E_NOTIMPL; }
  HRESULT SetAngleSector(int) override { return E_NOTIMPL; }
  HRESULT GetAngleSector(int&) override { return E_NOTIMPL; }
  HRESULT SetAddBreakGap(int) override { return E_NOTIMPL; }
  // Fails with E_FAIL where its neighbours answer E_NOTIMPL, and leaves the handle as it was.
  HRESULT GetLegacyDimension(QORIYqDimension_var&) override { return E_FAIL; }
  HRESULT SetMeasuringRepresentationModes(int, int) override { return E_NOTIMPL; }
  HRESULT GetMeasuringRepresentationModes(int*, int*) override { return E_NOTIMPL; }
  HRESULT GetMeasuringModesAndOrientation(int*, int*, QORBaseUnknown_var&, double*) override { return E_NOTIMPL; }
  HRESULT GetMeasuringModesAndDirection(int*, int*, double*) override { return E_NOTIMPL; }
  HRESULT SetModesAndOrientation(int, int, QORBaseUnknown_var, double) override { return E_NOTIMPL; }
  HRESULT SetModesAndRecompute(int, int, const double*) override { return E_NOTIMPL; }

 private:
  QORUnicodeString stringValue_;
};

// A system that holds dimensions without laying them out.
class TestSystem : public QORImplements<QORIDrwDimSystem> {
  // Members and type are kept in the attributes of the feature, so the object has no fields of its
  // own.
  QOR_CLASS(TestSystem, QORBaseUnknown, QORDataExtension, "TestSystem")

 public:
  // Returns nothing: the system is reached through its members, which Make hangs into its list.
  static void Make(const Scene& scene, QORDrwDimSystemType type, const QORListValQORBaseUnknown_var& members);

  // Appends to the list without emptying it first, so a caller that reuses a list keeps what was
  // in it.
  HRESULT GetDimensions(QORListValQORBaseUnknown_var& members) override;
  HRESULT GetSystemType(QORDrwDimSystemType* type) override;

  // Members come in through Make. Adding, removing and updating through the interface are refused,
  // and a new dimension is never handed out.
  HRESULT AddDimension(QORBaseUnknown*, QORIDrwDimDimension**, QORMathPoint2D*, unsigned char, int) override {
    return E_NOTIMPL;
  }
  HRESULT RemoveDimension(QORIDrwDimDimension*) override { return E_NOTIMPL; }
  HRESULT GetBaseDimension(QORIDrwDimDimension**) override { return E_NOTIMPL; }
  HRESULT Update(int) override { return E_NOTIMPL; }
};
