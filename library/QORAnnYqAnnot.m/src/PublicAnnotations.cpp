// What balloons, coordinates and datum symbols show to other applications. An object that lacks the piece of text that
// is read or written answers E_UNEXPECTED.
#include "host/drawing/annotation_parts.h"
#include "interfaces/kinds.h"
#include "interfaces/public.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnPKZ.m/PublicInterfaces/QORDftAnnotationAdapter.h"
#include "library/QORAnnPKZ.m/PublicInterfaces/QOREDftAnnEltWithLeaderExt.h"

namespace {

// Pieces count from 1.
HRESULT ReadPiece(const QORIDrwSimpleText_var& text, int piece, QORUnicodeString& value) {
  // A null text and a missing piece end in the same check. On failure the value is left untouched,
  // which HandOut below relies on.
  const QORIDrwSubText_var subText = text ? text->GetSubText(piece) : QORIDrwSubText_var();
  if (AnnMissing(subText)) return E_UNEXPECTED;
  value = subText->GetText(0);
  return S_OK;
}

// Finds the piece in the same way as ReadPiece and replaces its text. A piece that is missing is
// an error; none is created here.
HRESULT WritePiece(const QORIDrwSimpleText_var& text, int piece, const QORUnicodeString& value) {
  const QORIDrwSubText_var subText = text ? text->GetSubText(piece) : QORIDrwSubText_var();
  if (AnnMissing(subText)) return E_UNEXPECTED;
  subText->SetText(value);
  return S_OK;
}

// A new text for the caller, or null for an empty one.
template <class Read>
HRESULT HandOut(char16_t** text, Read read) {
  // The pointer is checked before it is cleared, and it is cleared before the read, so a caller
  // that ignores the result finds null and not an old address.
  if (AnnMissing(text)) return E_UNEXPECTED;
  *text = nullptr;
  QORUnicodeString value;
  const HRESULT result = read(value);
  // An empty text leaves the pointer null while the result is still S_OK, so callers must test
  // both. A failed read has not filled the value, so nothing is allocated for it.
  if (!value.IsNull()) *text = value.ConvertToWideChar();
  return result;
}

}  // namespace

// ---- Balloon

class QOREDrwBalDftBalloon : public QORDftAnnotationAdapter, public QORImplements<QORIDftBalloon> {
  QOR_CLASS(QOREDrwBalDftBalloon, QORBaseUnknown, QORCodeExtension, "DrwBalloon")

 public:
  // The general text calls lead to the same piece 1 as the balloon calls, with the same results
  // for null and empty text.
  HRESULT SetString(const char16_t* text) override { return SetBalloonText(text); }
  HRESULT GetString(char16_t** text) override { return GetBalloonText(text); }

  HRESULT GetBalloonText(char16_t** text) override {
    QORUnicodeString value;
    const HRESULT result = ReadPiece(GetImpl(), 1, value);
    if (FAILED(result)) return result;
    // Unlike HandOut, an empty balloon is a failure here, and on any failure the caller's pointer
    // keeps what it held.
    if (value.IsNull() || !text) return E_FAIL;
    *text = value.ConvertToWideChar();
    return S_OK;
  }
  HRESULT SetBalloonText(const char16_t* text) override { return text ? WritePiece(GetImpl(), 1, text) : E_FAIL; }
  HRESULT GetPartNumber(QORINzkParm** parameter) override {
    const QORIDrwBalloon_var balloon = GetImpl();
    if (AnnMissing(balloon)) return E_UNEXPECTED;
    // The caller must pass the address of a null pointer. One that is already filled is refused,
    // because overwriting it would lose the reference it holds.
    return parameter && !*parameter ? balloon->GetPartNumber(parameter) : E_FAIL;
  }
  HRESULT SetPartNumber(QORINzkParm* parameter) override {
    const QORIDrwBalloon_var balloon = GetImpl();
    // The parameter is passed on as it came, null included; only the balloon itself is checked
    // here.
    return AnnMissing(balloon) ? E_UNEXPECTED : balloon->SetPartNumber(parameter);
  }
};
QOR_TIE(QOREDrwBalDftBalloon, QORIDftBalloon, QORIDftText, QORIDftAnnotation)

// ---- Coordinates

class QOREDrwCDDftCoordDimension : public QORImplements<QORIDftCoordDimension> {
  QOR_CLASS(QOREDrwCDDftCoordDimension, QORIDftCoordDimension, QORInterfaceExtension, "DrwCoordDimension")

 public:
  HRESULT GetCoordinates(int* is3D, double* x, double* y, double* z) override {
    const QORIDrwCoordDimension_var dimension = GetImpl();
    if (!dimension) return E_FAIL;
    // All four addresses are required, even if the caller wants only x and y. They are checked
    // before the first write, so a refused call changes none of them.
    if (!is3D || !x || !y || !z) return E_INVALIDARG;
    dimension->GetType3D(*is3D);
    dimension->GetCoordinates3D(*x, *y, *z);
    return S_OK;
  }
};
QOR_BOA(QOREDrwCDDftCoordDimension, QORIDftCoordDimension)

// ---- Datum feature

class QOREDrwDFDftDatumFeature : public QORImplements<QORIDftDatumFeature> {
  QOR_CLASS(QOREDrwDFDftDatumFeature, QORIDftDatumFeature, QORInterfaceExtension, "DrwDatumFeature")

 public:
  HRESULT GetLabel(char16_t** label) override {
    // The argument is a QORUnicodeString, which selects the overload below and not this one again.
    return HandOut(label, [this](QORUnicodeString& value) { return GetLabel(value); });
  }
  HRESULT GetLabel(QORUnicodeString& label) override { return ReadPiece(GetImpl(), 1, label); }
  // The explicit conversion selects the overload that checks the label. Passing the raw pointer on
  // would call this same function without end.
  HRESULT SetLabel(const char16_t* label) override { return label ? SetLabel(QORUnicodeString(label)) : E_FAIL; }
  HRESULT SetLabel(const QORUnicodeString& label) override {
    // The check comes before the write, so a refused label leaves the old one in place.
    const HRESULT result = CheckLabel(label);
    return FAILED(result) ? result : WritePiece(GetImpl(), 1, label);
  }
  HRESULT CheckLabel(QORUnicodeString label) override {
    // A label must stay on one line: "A" passes, "A\nB" fails wherever the line feed stands. An
    // empty label passes too.
    return label.View().find(u'\n') == std::u16string_view::npos ? S_OK : E_FAIL;
  }
};
QOR_BOA(QOREDrwDFDftDatumFeature, QORIDftDatumFeature)

// ---- Datum target

class QOREDrwDTDftDatumTarget : public QORImplements<QORIDftDatumTarget> {
  QOR_CLASS(QOREDrwDTDftDatumTarget, QORIDftDatumTarget, QORInterfaceExtension, "DrwDatumTarget")

 public:
  HRESULT GetFirstText(char16_t** text) override {
    return HandOut(text, [this](QORUnicodeString& value) { return GetFirstText(value); });
  }
  HRESULT GetSecondText(char16_t** text) override {
    return HandOut(text, [this](QORUnicodeString& value) { return GetSecondText(value); });
  }
  // Texts are read through the datum target itself but written as pieces 1 and 2, so the reads
  // depend on the target interface and the writes on the pieces being there.
  HRESULT GetFirstText(QORUnicodeString& text) override { return Read(&QORIDrwDatumTarget::GetFirstText, text); }
  HRESULT GetSecondText(QORUnicodeString& text) override { return Read(&QORIDrwDatumTarget::GetSecondText, text); }
  HRESULT SetFirstText(const char16_t* text) override { return text ? WritePiece(GetImpl(), 1, text) : E_FAIL; }
  HRESULT SetFirstText(const QORUnicodeString& text) override { return WritePiece(GetImpl(), 1, text); }
  HRESULT SetSecondText(const char16_t* text) override { return text ? WritePiece(GetImpl(), 2, text) : E_FAIL; }
  HRESULT SetSecondText(const QORUnicodeString& text) override { return WritePiece(GetImpl(), 2, text); }

  HRESULT GetDiameterFlag(int* flag) override {
    return flag ? Read(&QORIDrwDatumTarget::GetDiameterFlag, *flag) : E_INVALIDARG;
  }
  bool HasDiameterFlag() override {
    int flag = 0;
    // Only a stored 1 counts as set. A target that cannot be read answers false, the same as one
    // without the flag.
    return SUCCEEDED(GetDiameterFlag(&flag)) && flag == 1;
  }
  HRESULT SetDiameterFlag(int flag) override {
    const QORIDrwDatumTarget_var target = GetTarget();
    if (AnnMissing(target)) return E_UNEXPECTED;
    target->SetDiameterFlag(flag);
    return S_OK;
  }
  // The conversion to 1 or 0 selects the overload for int. Passing the bool on would make this
  // function call itself.
  HRESULT SetDiameterFlag(bool flag) override { return SetDiameterFlag(flag ? 1 : 0); }

  HRESULT GetDiameterSymbol(int* code) override {
    const HRESULT result = GetDiameterFlag(code);
    // A null address has already failed in GetDiameterFlag, so the test of the result also guards
    // the dereference. Any stored flag other than 1 is shown as NoSymbol.
    if (SUCCEEDED(result) && *code != Diameter) *code = NoSymbol;
    return result;
  }
  HRESULT SetDiameterSymbol(int code) override {
    constexpr int square = 2;
    // The comparison yields a bool, so the bool overload stores 1 or 0. Code 1 sets the flag, 0
    // clears it, 7 also clears it, and 2 is refused with the flag unchanged.
    return code == square ? E_INVALIDARG : SetDiameterFlag(code == Diameter);
  }
  HRESULT GetAvailableDiameterSymbols(int* count, int** codes) override {
    // The array is created with new[] and belongs to the caller. An address that already holds an
    // array is refused, since overwriting it would leak that array.
    if (!count || !codes || *codes) return E_FAIL;
    *count = 2;
    *codes = new int[2]{NoSymbol, Diameter};
    return S_OK;
  }

 private:
  // The values match the stored flag, which is why GetDiameterSymbol can return a flag of 1
  // without translating it.
  enum Symbol { NoSymbol = 0, Diameter = 1 };
  // Null: it was deleted, or its drawing is closed.
  QORIDrwDatumTarget_var GetTarget() { return GetImpl()->IsNull() ? nullptr : GetImpl(); }
  // Value is deduced from both the member function and the output, so their types must match
  // exactly: QORUnicodeString for the texts, int for the flag.
  template <class Value>
  HRESULT Read(Value (QORIDrwDatumTarget::*read)(), Value& value) {
    const QORIDrwDatumTarget_var target = GetTarget();
    if (AnnMissing(target)) return E_UNEXPECTED;
    // The handle is turned into a plain pointer first, because a pointer to member is applied to
    // that and not to the handle.
    value = (&*target->*read)();
    return S_OK;
  }
};
QOR_BOA(QOREDrwDTDftDatumTarget, QORIDftDatumTarget)

// The leaders of a datum target start where the caller says.
class QORDrwDatumTargetDftEltWithLeader : public QOREDftAnnEltWithLeaderExt {
  QOR_CLASS(QORDrwDatumTargetDftEltWithLeader, QORBaseUnknown, QORCodeExtension, "DrwDatumTarget")

 public:
  // Both calls refuse instead of using the behaviour of the base class, and the getter leaves its
  // output unwritten.
  HRESULT SetStandardBehavior(unsigned char) override { return E_NOTIMPL; }
  HRESULT GetStandardBehavior(unsigned char*) override { return E_NOTIMPL; }
};
QOR_TIE(QORDrwDatumTargetDftEltWithLeader, QORIDftElementWithLeader)
