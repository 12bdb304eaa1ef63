// The dimension wherever a constraint is expected: it answers for the one that it measures. What that one ties may be
// changed only where it belongs to the drawing.
#include "host/drawing/constraints.h"
#include "host/knowledge/parameter.h"
#include "host/runtime/error.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionDriving.h"

// Questions go through Get or Ask and are answered even for a constraint of another document.
// Changes go through GetOwn and quietly do nothing when it gives null, except that SetElement
// reports E_FAIL.
class QORDrwCstForDim : public QORImplements<QORICst> {
  QOR_CLASS(QORDrwCstForDim, QORICst, QORInterfaceExtension, "DrwDimension")

 public:
  QORIBloc_var GetBloc() override { return Ask(&QORICst::GetBloc); }
  int GetCstType() override { return Ask(&QORICst::GetCstType); }
  QORUnicodeString GetAttributeValue(const QORUnicodeString& name) override {
    return Ask(&QORICst::GetAttributeValue, name);
  }
  double GetRealAttributeValue(const QORUnicodeString& name) override;
  QORUnicodeString GetMode() override {
    // Ask isn't used here, since without a constraint it would answer a default-made string;
    // callers get CstMode_ERROR instead.
    const QORICst_var constraint = Get();
    return constraint ? constraint->GetMode() : CstMode_ERROR;
  }
  QORBaseUnknown_var GetElement(int index) override { return Ask(&QORICst::GetElement, index); }
  QORListValQORBaseUnknown_var GetElementList() override { return Ask(&QORICst::GetElementList); }
  void GetElements(QORBaseUnknown_var& first, QORBaseUnknown_var& second, QORBaseUnknown_var& third) override {
    if (const QORICst_var constraint = Get()) constraint->GetElements(first, second, third);
  }
  QORINzkParm_var GetParameter() override { return Ask(&QORICst::GetParameter); }
  int GetSector() override { return Ask(&QORICst::GetSector); }

  void SetAttributeValue(const QORUnicodeString& name, const QORUnicodeString& value, int flag) override {
    if (const QORICst_var constraint = GetOwn()) constraint->SetAttributeValue(name, value, flag);
  }
  void SetRealAttributeValue(const QORUnicodeString& name, double value, int flag) override {
    if (const QORICst_var constraint = GetOwn()) constraint->SetRealAttributeValue(name, value, flag);
  }
  void SetMode(const QORUnicodeString& mode) override {
    const QORICst_var constraint = GetOwn();
    // Setting the mode that it already has does nothing. A real change goes to
    // SwitchDimensionMode, which gets the dimension as well as the constraint, and not straight to
    // the constraint's own SetMode.
    if (constraint && constraint->GetMode() != mode) SwitchDimensionMode(GetImpl(), constraint, mode);
  }
  HRESULT SetElement(int index, QORBaseUnknown_var element) override {
    const QORICst_var constraint = GetOwn();
    return constraint ? constraint->SetElement(index, element) : E_FAIL;
  }
  void SetValue(double value) override {
    const QORICst_var constraint = GetOwn();
    if (!constraint) return;
    constraint->SetValue(value);
    // It shows what was typed at once; the others wait for the update.
    const QORISpecObject_var dimension = GetImpl();
    // The constraint must hold the new value before this, so that Build works with it. A dimension
    // that still counts as up to date isn't built again.
    if (!dimension->IsUpToDate(nullptr)) dimension->Build();
  }
  void SetSector(int sector) override {
    if (const QORICst_var constraint = GetOwn()) constraint->SetSector(sector);
  }

 private:
  QORICst_var Get() {
    const QORIDrwDimDimension_var dim = GetImpl();
    ANN_CHECK(dim);
    return dim->GetDimCst();
  }
  // The constraint is the drawing's own if it lies in the same feature container as the dimension.
  // No constraint, or one without a container, gives null as well, so the setters need a single
  // test.
  QORICst_var GetOwn() {  // null: it belongs to another document
    const QORISpecObject_var constraint = Get(), dimension = GetImpl();
    const QORIContainer_var container = constraint ? constraint->GetFeatContainer() : QORIContainer_var();
    return container && container == dimension->GetFeatContainer() ? QORICst_var(constraint) : QORICst_var();
  }
  // Without a constraint the answer is a default-made one, such as 0 for an int. Given and
  // Arguments are deduced apart: a getter that takes const QORUnicodeString& would otherwise clash
  // with the plain QORUnicodeString deduced from the argument.
  template <class Answer, class... Given, class... Arguments>
  Answer Ask(Answer (QORICst::*question)(Given...), const Arguments&... arguments) {
    const QORICst_var constraint = Get();
    return constraint ? ((*constraint).*question)(arguments...) : Answer();
  }
};
QOR_BOA(QORDrwCstForDim, QORICst)

double QORDrwCstForDim::GetRealAttributeValue(const QORUnicodeString& name) {
  // Stands for a missing constraint and for an error that the constraint throws. Ask would answer
  // 0.0 in the first case, which could pass for a real value, and let the error through in the
  // second.
  constexpr double none = -1.0;
  try {
    const QORICst_var constraint = Get();
    return constraint ? constraint->GetRealAttributeValue(name) : none;
  } catch (const QORError::ThrowSmartPtr&) {
    return none;
  }
}
