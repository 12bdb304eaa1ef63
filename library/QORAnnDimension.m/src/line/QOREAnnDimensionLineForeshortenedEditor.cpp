// The foreshortened line as the dimension offers it to editors: the dimension follows each change at once.
#include "host/features/spec_object.h"
#include "host/math/math2d.h"
#include "interfaces/dimension.h"
#include "interfaces/dimension_line.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"

// Getters go through Read and leave the dimension alone. Setters of looks go through ChangeStyle,
// which rebuilds the drawing; those that change the beginning point, its reference or the
// foreshortening itself go through Change, which updates the feature. A new setter has to pick the
// one that fits, or the dimension lags behind its line.
class QOREAnnDimensionLineForeshortenedEditor : public QORImplements<QORIAnnDimensionLineForeshortenedEditor> {
  QOR_CLASS(QOREAnnDimensionLineForeshortenedEditor, QORIAnnDimensionLineForeshortenedEditor, QORInterfaceExtension,
            "DrwDimension")

  using Line = QORIAnnDimensionLineForeshortened;

 public:
  HRESULT GetValueLocationMode(int& mode) override { return Read(&Line::GetValueLocationMode, mode); }
  HRESULT GetSegmentOrientationMode(int& mode) override { return Read(&Line::GetSegmentOrientationMode, mode); }
  HRESULT GetForeShortenAngle(double& degrees) override { return Read(&Line::GetForeShortenAngle, degrees); }
  HRESULT GetForeShortenSymbolScale(double& scale) override { return Read(&Line::GetForeShortenSymbolScale, scale); }
  HRESULT GetForeShortenSymbolRatio(double& ratio) override { return Read(&Line::GetForeShortenSymbolRatio, ratio); }
  HRESULT GetCenterPoint(QORMathPoint2D& centre) override {
    // Cleared first, so that a caller who ignores the result gets the default point instead of its
    // former content when there is no line.
    centre = {};
    return Read(&Line::GetCenterPoint, centre);
  }
  HRESULT GetMoveBehavior(int& behavior) override { return Read(&Line::GetMoveBehavior, behavior); }
  HRESULT GetForeshorten(unsigned char& flag) override { return Read(&Line::IsForeshortened, flag); }
  HRESULT HasBeginingPointReference(unsigned char& has) override {
    // The line answers with a bool while the caller passes an unsigned char, so a local one goes
    // between. It starts as true: without a line the caller reads 1 along with E_UNEXPECTED.
    bool answer = true;
    const HRESULT result = Read(&Line::HasBeginingPointReference, answer);
    has = answer;
    return result;
  }

  HRESULT SetValueLocationMode(int mode) override { return ChangeStyle(&Line::SetValueLocationMode, mode); }
  HRESULT SetSegmentOrientationMode(int mode) override { return ChangeStyle(&Line::SetSegmentOrientationMode, mode); }
  HRESULT SetForeShortenAngle(double degrees) override { return ChangeStyle(&Line::SetForeShortenAngle, degrees); }
  HRESULT SetForeShortenSymbolScale(double scale) override {
    return ChangeStyle(&Line::SetForeShortenSymbolScale, scale);
  }
  HRESULT SetForeShortenSymbolRatio(double ratio) override {
    return ChangeStyle(&Line::SetForeShortenSymbolRatio, ratio);
  }
  HRESULT SetMoveBehavior(int behavior) override { return ChangeStyle(&Line::SetMoveBehavior, behavior); }

  HRESULT SetBeginingPointReference(const QORBaseUnknown_var& element) override {
    return Change(&Line::SetBeginingPointReference, element);
  }
  HRESULT SetBeginingPointReferencePosition(const QORMathPoint2D& point) override {
    return Change(&Line::SetBeginingPoint, point);
  }
  HRESULT SetForeshorten(unsigned char flag) override { return Change(&Line::SetForeshortened, flag); }
  // Calls Change with no values at all; the empty pack is why that template is variadic.
  HRESULT Isolate() override { return Change(&Line::RemoveBeginingPointReference); }

 private:
  QORIAnnDimensionLineForeshortened_var GetLine() const {
    const QORIDrwDimDimension_var dimension = GetImpl();
    if (AnnMissing(dimension)) return nullptr;
    const QORIAnnDimensionLineForeshortened_var line = dimension->GetDimensionLine();
    // The result is dropped on purpose here: a null line is returned as it is, and each caller
    // tests for it.
    AnnMissing(line);
    return line;
  }
  template <class Operation, class Value>
  HRESULT Read(Operation get, Value& value) const {
    const QORIAnnDimensionLineForeshortened_var line = GetLine();
    // Codes are flattened: each success becomes S_OK and each failure E_UNEXPECTED, so the line's
    // own code doesn't reach the editor.
    return line && SUCCEEDED(((*line).*get)(value)) ? S_OK : E_UNEXPECTED;
  }
  // What was refused has changed nothing.
  template <class Operation, class Value>
  HRESULT ChangeStyle(Operation set, Value value) {
    const QORIAnnDimensionLineForeshortened_var line = GetLine();
    if (!line) return E_UNEXPECTED;
    const HRESULT result = ((*line).*set)(value);
    // Only E_INVALIDARG counts as a refusal and skips the rebuild. After another failure the
    // dimension is still built, and the caller gets the setter's code.
    if (result == E_INVALIDARG) return result;
    const QORIDrwDimDimensionMdl_var model = GetImpl();
    if (AnnMissing(model)) return E_UNEXPECTED;
    model->Build(DrwOriginProperty);
    return result;
  }
  template <class Operation, class... Values>
  HRESULT Change(Operation set, const Values&... values) {
    const QORIAnnDimensionLineForeshortened_var line = GetLine();
    const QORISpecObject_var feature = GetImpl();
    if (!line || AnnMissing(feature)) return E_UNEXPECTED;
    // Unlike in ChangeStyle, the update follows whatever the setter returned, and the setter's
    // code is handed back, not that of the update.
    const HRESULT result = ((*line).*set)(values...);
    feature->Update(nullptr);
    return result;
  }
};
QOR_BOA(QOREAnnDimensionLineForeshortenedEditor, QORIAnnDimensionLineForeshortenedEditor)
