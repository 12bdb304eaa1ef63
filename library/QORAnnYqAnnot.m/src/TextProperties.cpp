// The text properties of the annotations that legacy elements draw. Most kinds fix what a plain text lets the user
// choose.
#include <algorithm>
#include <initializer_list>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/toolboxes.h"
#include "host/runtime/is_there.h"
#include "interfaces/kinds.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnCompTextProperties.h"

namespace {

// ---- Tables

// The frames that legacy texts have, in the order in which they are offered, with their codes in stored frames.
struct TextFrame {
  QORDrwFrameType type;
  int code;
  const char* name;
};
constexpr TextFrame TextFrames[] = {
    {FrameNone, 0, "NoFrame"},
    {FrameCircle, 4, "Variable_Circle"},
    {FrameScoredCircle, 9, "Variable_ScoredCircle"},
    {FrameDiamond, 21, "Variable_Diamond"},
    {FrameSquare, 7, "Variable_Square"},
    {FrameRectangle, 1, "Variable_Rectangle"},
    {FrameOblong, 3, "Variable_Oblong"},
    {FrameRightFlag, 2, "Variable_RightFlag"},
    {FrameTriangle, 19, "Variable_Triangle"},
};
const TextFrame* FindFrame(QORDrwFrameType type) {  // null: legacy texts don't have it
  const TextFrame* found = std::ranges::find(TextFrames, type, &TextFrame::type);
  return found == std::end(TextFrames) ? nullptr : found;
}
// This initialiser registers the codes while static objects are set up, so no one has to call it.
// TextFrames is constexpr and therefore ready by then. Static initialisers in other source files
// can't count on the codes, because the order between files is not fixed.
const bool codesAreKnown = [] {
  for (const TextFrame& frame : TextFrames) QORDrwFrameTable::SetCode(frame.type, frame.code);
  return true;
}();

// What a kind fixes or refuses.
struct Rules {
  HRESULT read = S_NOTAPPLIED;  // the answer for a value that the user can't change
  // The defaults refuse every change, so a kind names just what it allows. Keep the order of the
  // members: designated initialisers must follow it, and the plain text's GetRules fills them by
  // position.
  bool canBeScored = false, canBeJustified = false, canBeFramed = false;
  // FrameNone says that the kind has no frame of its own. GetFrameType and GetSupportedFrameTypes
  // test this member as a condition, so FrameNone has to be 0.
  QORDrwFrameType ownFrame = FrameNone;  // the only one of the kind
  bool hasAnchorTypes = true;
};

// Allocates the array with new[] and leaves it to the caller to release. What the pointer held
// before is overwritten, which is why some callers first insist that it is null.
template <class Value>
HRESULT HandOut(std::initializer_list<Value> values, int& count, Value** out) {
  count = static_cast<int>(values.size());
  *out = new Value[values.size()];
  std::copy(values.begin(), values.end(), *out);
  return S_NOTAPPLIED;
}

HRESULT HandOutAnchorTypes(int& count, QORDrwAnchorType** types) {
  // A pointer that is already set is refused, so an array that the caller still holds isn't lost.
  // On failure the count is left as it was.
  return types && !*types ? HandOut({AnchorTypeNormal}, count, types) : E_FAIL;
}

// ---- Anchors

template <class Kind>
HRESULT ReadAnchorPoint(QORBaseUnknown* annotation, QORDrwAnchorPoint& point) {
  const auto kind = QORFindLiving<Kind>(annotation);
  if (AnnMissing(kind)) return E_UNEXPECTED;
  int horizontal = 0, vertical = 0;
  kind->GetAnchor(horizontal, vertical);
  // The code is checked before the cast, so that point never receives a value outside the
  // enumeration's anchor points. On failure it keeps its old value.
  const int code = AnchorPointAt(horizontal, vertical);
  if (code < AnchorTopLeft || code > AnchorBottomRight) return E_FAIL;
  point = static_cast<QORDrwAnchorPoint>(code);
  return S_OK;
}

template <class Kind>
HRESULT WriteAnchorPoint(QORBaseUnknown* annotation, QORDrwAnchorPoint point) {
  if (point < AnchorTopLeft || point > AnchorBottomRight) return E_FAIL;
  const auto kind = QORFindLiving<Kind>(annotation);
  if (AnnMissing(kind)) return E_UNEXPECTED;
  // Points run in groups of three that share a horizontal place, and within a group the vertical
  // place falls from 2 to 0. Point 4 gives horizontal 3 / 3 = 1 and vertical 6 - 4 = 2, while
  // point 6 gives 5 / 3 = 1 and 6 - 6 = 0. ReadAnchorPoint relies on AnchorPointAt for the way
  // back.
  const int horizontal = (point - 1) / 3;
  kind->SetAnchor(horizontal, 3 * (horizontal + 1) - point);
  return S_OK;
}

// ---- Settings of one byte

int ReadByte(QORBaseUnknown* annotation, const char* name, int otherwise) {
  const QORISpecObject_var feature = annotation;
  const QORISpecAttribute_var attribute = feature ? feature->GetAttribute(name) : QORISpecAttribute_var();
  // The fallback answers alike for a missing feature, a missing attribute and an attribute without
  // a value. Callers choose it so that features that never stored the setting get the right
  // default.
  return attribute && attribute->IsValued() ? attribute->GetByte() : otherwise;
}

HRESULT WriteByte(QORBaseUnknown* annotation, const char* name, int value) {
  const QORISpecObject_var feature = annotation;
  const QORISpecAttribute_var attribute =
      feature ? feature->AddAttribute(name, tk_boolean, sp_NEUTRAL) : QORISpecAttribute_var();
  // The value is cut to one byte, so it must lie between 0 and 255; 256 would be stored as 0.
  return attribute ? attribute->SetByte(static_cast<unsigned char>(value)) : E_FAIL;
}

HRESULT ReadScaleMode(QORBaseUnknown* annotation, QORDrwScaleMode& mode) {
  // WriteByte stores unsigned bytes, so -1 can't be mistaken for a stored mode.
  constexpr int missing = -1;
  const int stored = ReadByte(annotation, "ScaleMode", missing);
  mode = stored == missing ? ScaledWithView : static_cast<QORDrwScaleMode>(stored);
  // S_FALSE lets the caller tell the default, ScaledWithView, from a mode that was really stored.
  return stored == missing ? S_FALSE : S_OK;
}

}  // namespace

// ---- Texts

class QORDrwSimpleTextProperties : public QORDrwAnnCompTextProperties {
  // Serves plain texts and is the base for balloons, coordinates, datums and roughness. Those
  // kinds mostly override GetRules, and the methods here ask it on each call before they answer or
  // write. A new restriction therefore belongs in Rules rather than in another override.
  QOR_CLASS(QORDrwSimpleTextProperties, QORDrwAnnCompTextProperties, QORInterfaceExtension, "DrwSimpleText")

 public:
  HRESULT Refresh(const QORDrwRefreshContext&) override {
    const QORISpecObject_var feature = GetImpl();
    return feature->Build() == 0 ? S_OK : E_FAIL;
  }

  // The three scorings share one stored number, so these six methods differ just in the Scoring
  // value that they pass on.
  HRESULT GetUnderline(unsigned char& value) override { return ReadScoring(Underline, value); }
  HRESULT SetUnderline(const unsigned char& value) override { return WriteScoring(Underline, value); }
  HRESULT GetOverline(unsigned char& value) override { return ReadScoring(Overline, value); }
  HRESULT SetOverline(const unsigned char& value) override { return WriteScoring(Overline, value); }
  HRESULT GetStrikeThru(unsigned char& value) override { return ReadScoring(StrikeThru, value); }
  HRESULT SetStrikeThru(const unsigned char& value) override { return WriteScoring(StrikeThru, value); }
  HRESULT GetJustification(QORDrwJustification& value) override;
  HRESULT SetJustification(const QORDrwJustification& value) override;
  HRESULT GetAnchorPoint(QORDrwAnchorPoint& point) override {
    return ReadAnchorPoint<QORIDrwSimpleText>(GetImpl(), point);
  }
  HRESULT SetAnchorPoint(const QORDrwAnchorPoint& point) override {
    return WriteAnchorPoint<QORIDrwSimpleText>(GetImpl(), point);
  }
  HRESULT GetSupportedFrameTypes(int& count, QORDrwFrameType** types) override;
  HRESULT GetFrameType(QORDrwFrameType& type) override;
  HRESULT SetFrameType(const QORDrwFrameType& type) override;
  HRESULT GetFrameName(QORUnicodeString& name) override;
  HRESULT SetFrameName(const QORUnicodeString& name) override;
  HRESULT GetBlankingMode(QORDrwBlankingMode& mode) override;
  HRESULT SetBlankingMode(const QORDrwBlankingMode& mode) override;
  HRESULT GetSupportedAnchorTypes(int& count, QORDrwAnchorType** types) override {
    // Plain texts and coordinates answer E_NOTIMPL, while the other kinds derived from this class
    // offer AnchorTypeNormal alone.
    return GetRules().hasAnchorTypes ? HandOutAnchorTypes(count, types) : E_NOTIMPL;
  }

 protected:
  // By position: read, canBeScored, canBeJustified, canBeFramed, ownFrame, hasAnchorTypes.
  virtual Rules GetRules() { return {S_OK, true, true, true, FrameNone, false}; }

 private:
  // These numbers are what the text stores, and Draw adds 1 to them, so their order must not
  // change. As there is one number, a text has at most one scoring: setting an overline on an
  // underlined text replaces 1 by 3.
  enum Scoring { NoScoring, Underline, StrikeThru, Overline };
  HRESULT ReadScoring(Scoring scoring, unsigned char& value);
  HRESULT WriteScoring(Scoring scoring, unsigned char value);
};
QOR_BOA(QORDrwSimpleTextProperties, QORIDrwTextProperties)

HRESULT QORDrwSimpleTextProperties::ReadScoring(Scoring scoring, unsigned char& value) {
  const auto text = QORFindLiving<QORIDrwSimpleText>(GetImpl());
  if (AnnMissing(text)) return E_UNEXPECTED;
  value = text->GetGlobalTextScoring() == scoring;
  // The value is filled in either way; S_NOTAPPLIED just tells the caller that it can't be
  // changed.
  return GetRules().canBeScored ? S_OK : S_NOTAPPLIED;
}

HRESULT QORDrwSimpleTextProperties::WriteScoring(Scoring scoring, unsigned char value) {
  const auto text = QORFindLiving<QORIDrwSimpleText>(GetImpl());
  // The rules are asked before the text is checked, so a kind that can't be scored gets E_FAIL
  // even when its text is missing.
  if (!GetRules().canBeScored) return E_FAIL;
  if (AnnMissing(text)) return E_UNEXPECTED;
  text->SetGlobalTextScoring(value == 1 ? scoring : NoScoring);
  return S_OK;
}

HRESULT QORDrwSimpleTextProperties::GetJustification(QORDrwJustification& value) {
  const auto text = QORFindLiving<QORIDrwSimpleText>(GetImpl());
  if (AnnMissing(text)) return E_UNEXPECTED;
  value = static_cast<QORDrwJustification>(text->GetJustification());
  return GetRules().canBeJustified ? S_OK : S_NOTAPPLIED;
}

HRESULT QORDrwSimpleTextProperties::SetJustification(const QORDrwJustification& value) {
  const auto text = QORFindLiving<QORIDrwSimpleText>(GetImpl());
  if (!GetRules().canBeJustified) return E_FAIL;
  if (AnnMissing(text)) return E_UNEXPECTED;
  text->SetJustification(value);
  return S_OK;
}

HRESULT QORDrwSimpleTextProperties::GetSupportedFrameTypes(int& count, QORDrwFrameType** types) {
  if (!types) return E_INVALIDARG;
  // A kind with its own frame offers that one alone; a balloon gets a count of 1 and FrameCircle.
  // The others get the whole table, nine types in its order.
  if (const QORDrwFrameType own = GetRules().ownFrame) return HandOut({own}, count, types);
  count = static_cast<int>(std::size(TextFrames));
  *types = new QORDrwFrameType[std::size(TextFrames)];
  for (int i = 0; i < count; ++i) (*types)[i] = TextFrames[i].type;
  return S_NOTAPPLIED;
}

HRESULT QORDrwSimpleTextProperties::GetFrameType(QORDrwFrameType& type) {
  const Rules rules = GetRules();
  // A fixed frame is answered without a look at the component, so this works even when the
  // component is missing.
  if (rules.ownFrame) {
    type = rules.ownFrame;
    return S_NOTAPPLIED;
  }
  const QORIDrwAnnotationComponent_var component = GetImpl();
  if (AnnMissing(component)) return E_UNEXPECTED;
  const QORIDrwAnnFrame_var frame = component->GetGlobalFrame();
  // A frame whose code isn't in the table stays FrameUnknown. Code 19 becomes FrameTriangle,
  // whereas code 5 matches no entry.
  type = frame ? FrameUnknown : FrameNone;
  for (const TextFrame& each : TextFrames)
    if (frame && frame->GetFrameCode() == each.code) type = each.type;
  return rules.read;
}

HRESULT QORDrwSimpleTextProperties::SetFrameType(const QORDrwFrameType& type) {
  if (!GetRules().canBeFramed) return E_FAIL;
  // The base class does the writing. The table is asked first, so that types outside it, such as
  // FrameUnknown, never get there.
  return FindFrame(type) ? QORDrwAnnCompTextProperties::SetFrameType(type) : E_FAIL;
}

HRESULT QORDrwSimpleTextProperties::GetFrameName(QORUnicodeString& name) {
  const QORDrwFrameType own = GetRules().ownFrame;
  if (own == FrameNone) return QORDrwAnnCompTextProperties::GetFrameName(name);
  // The result isn't checked for null, so each ownFrame that a kind declares must have an entry in
  // TextFrames.
  name = FindFrame(own)->name;
  return S_NOTAPPLIED;
}

HRESULT QORDrwSimpleTextProperties::SetFrameName(const QORUnicodeString& name) {
  if (!GetRules().canBeFramed) return E_FAIL;
  // The name must match an entry exactly, with its prefix: "Variable_Circle" is accepted and
  // "Circle" is not.
  for (const TextFrame& each : TextFrames)
    if (name == each.name) return QORDrwAnnCompTextProperties::SetFrameName(name);
  return E_FAIL;
}

// Whether anything below the text is hidden, and whether geometry is.
HRESULT QORDrwSimpleTextProperties::GetBlankingMode(QORDrwBlankingMode& mode) {
  // BlankingMode is read twice with different fallbacks. If it was never stored, it counts as 0
  // here and as 1 in the next line, so such a text gets BlankArea even if BlankingMode2 is set.
  // BlankAreaAndGeometry needs both bytes stored and not 0.
  const bool hidesGeometry = ReadByte(GetImpl(), "BlankingMode2", 0) && ReadByte(GetImpl(), "BlankingMode", 0);
  mode = !ReadByte(GetImpl(), "BlankingMode", 1) ? BlankNone : hidesGeometry ? BlankAreaAndGeometry : BlankArea;
  return S_OK;
}

HRESULT QORDrwSimpleTextProperties::SetBlankingMode(const QORDrwBlankingMode& mode) {
  const HRESULT result = WriteByte(GetImpl(), "BlankingMode", mode != BlankNone);
  // For BlankNone the second byte keeps its old value, which does no harm because GetBlankingMode
  // then looks no further than the first.
  if (FAILED(result) || mode == BlankNone) return result;
  return WriteByte(GetImpl(), "BlankingMode2", mode == BlankAreaAndGeometry);
}

// ---- Balloons

class QORDrwBalloonTextProperties : public QORDrwSimpleTextProperties {
  QOR_CLASS(QORDrwBalloonTextProperties, QORDrwSimpleTextProperties, QORInterfaceExtension, "DrwBalloon")

 private:
  // The scoring can be changed, but the frame is always the circle and a new justification is
  // refused.
  Rules GetRules() override { return {.canBeScored = true, .ownFrame = FrameCircle}; }
};
QOR_BOA(QORDrwBalloonTextProperties, QORIDrwTextProperties)

// ---- Coordinates

class QORDrwCoordDimensionProperties : public QORDrwSimpleTextProperties {
  QOR_CLASS(QORDrwCoordDimensionProperties, QORDrwSimpleTextProperties, QORInterfaceExtension, "DrwCoordDimension")

 public:
  HRESULT GetFrameName(QORUnicodeString& name) override {
    // The name is emptied although the call fails, so a caller that overlooks the result isn't
    // left with an old name.
    name = "";
    return E_FAIL;
  }
  HRESULT GetUnitDisplayMode(QORDrwUnitDisplayMode& mode) override;
  HRESULT SetUnitDisplayMode(const QORDrwUnitDisplayMode& mode) override;
  HRESULT GetScaleMode(QORDrwScaleMode& mode) override { return ReadScaleMode(GetImpl(), mode); }
  HRESULT SetScaleMode(const QORDrwScaleMode& mode) override { return WriteByte(GetImpl(), "ScaleMode", mode); }

 private:
  // Both the stored Suffix value for a shown unit and the meaning of a missing Suffix; the getter
  // and the setter depend on the two being the same.
  static constexpr int Displayed = 1;
  Rules GetRules() override { return {.canBeScored = true, .hasAnchorTypes = false}; }
  HRESULT CheckThatNoFormatDecides();
};
QOR_BOA(QORDrwCoordDimensionProperties, QORIDrwTextProperties)

HRESULT QORDrwCoordDimensionProperties::CheckThatNoFormatDecides() {
  const QORIDrwDimFormat_var format = GetImpl();
  if (AnnMissing(format)) return E_UNEXPECTED;
  QORUnicodeString name;
  // A named format decides on the unit itself, so finding one turns into E_NOTIMPL and the Suffix
  // is neither read nor written. Any answer but S_OK counts as no format.
  return format->GetFormatName(name) == S_OK ? E_NOTIMPL : S_OK;
}

HRESULT QORDrwCoordDimensionProperties::GetUnitDisplayMode(QORDrwUnitDisplayMode& mode) {
  // The mode is set before the check, so the caller gets a usable value even when the call fails.
  mode = Displayed;
  const HRESULT result = CheckThatNoFormatDecides();
  if (SUCCEEDED(result)) mode = ReadByte(GetImpl(), "Suffix", Displayed);
  return result;
}

HRESULT QORDrwCoordDimensionProperties::SetUnitDisplayMode(const QORDrwUnitDisplayMode& mode) {
  const HRESULT result = CheckThatNoFormatDecides();
  if (FAILED(result)) return result;
  const QORISpecObject_var feature = GetImpl();
  // A missing Suffix already reads as Displayed, so the feature isn't given an attribute that
  // would change nothing.
  if (mode == Displayed && !feature->GetAttribute("Suffix")) return S_OK;
  return WriteByte(GetImpl(), "Suffix", mode);
}

// ---- Datums

class QORDrwDatumTextProperties : public QORDrwSimpleTextProperties {
  QOR_CLASS(QORDrwDatumTextProperties, QORDrwSimpleTextProperties, QORInterfaceExtension, "DrwDatumFeature",
            "DrwDatumTarget")

 public:
  HRESULT GetSupportedFrameTypes(int& count, QORDrwFrameType** types) override {
    // Stricter than the base class, which accepts a pointer that is already set.
    return types && !*types ? QORDrwSimpleTextProperties::GetSupportedFrameTypes(count, types) : E_INVALIDARG;
  }
  HRESULT GetSupportedSymbols(int& count, QORDrwSymbol** symbols) override {
    return symbols && !*symbols ? HandOut({DrwNoSymbol, DrwSymbolDiameter}, count, symbols) : E_INVALIDARG;
  }
  HRESULT GetSupportedSymbols(QORListValQORUnicodeString& names) override {
    names.RemoveAll();
    // This list names the diameter alone, whereas the list of numbers above also holds
    // DrwNoSymbol.
    names.Append(Diameter);
    return S_NOTAPPLIED;
  }
  HRESULT GetSymbol(QORDrwSymbol& symbol) override;
  HRESULT SetSymbol(const QORDrwSymbol& symbol) override;
  HRESULT GetSymbol(QORUnicodeString& name) override;
  HRESULT SetSymbol(const QORUnicodeString& name) override;
  HRESULT GetScaleMode(QORDrwScaleMode& mode) override { return ReadScaleMode(GetImpl(), mode); }
  HRESULT SetScaleMode(const QORDrwScaleMode& mode) override { return WriteByte(GetImpl(), "ScaleMode", mode); }

 private:
  static constexpr const char *Diameter = "<DIAMETER>", *NoSymbol = "NoSymbol";
  Rules GetRules() override {
    // One class serves both datum features and datum targets, and whether the object offers
    // QORIDrwDatumTarget tells them apart. The frame therefore has to be worked out for each
    // object: a scored circle for targets, a square for features.
    const QORIDrwDatumTarget_var target = GetImpl();
    return {.ownFrame = target ? FrameScoredCircle : FrameSquare};
  }
};
QOR_BOA(QORDrwDatumTextProperties, QORIDrwTextProperties)

HRESULT QORDrwDatumTextProperties::GetSymbol(QORDrwSymbol& symbol) {
  const QORIDrwDatumTarget_var target = GetImpl();
  // Datum features have no diameter flag. They get DrwNoSymbol together with E_FAIL, so the symbol
  // is set in either case.
  symbol = target && target->GetDiameterFlag() ? DrwSymbolDiameter : DrwNoSymbol;
  return target ? S_OK : E_FAIL;
}

HRESULT QORDrwDatumTextProperties::SetSymbol(const QORDrwSymbol& symbol) {
  const QORIDrwDatumTarget_var target = GetImpl();
  // The target stores a mere flag, so a symbol other than these two couldn't be kept and is
  // refused.
  if (!target || (symbol != DrwNoSymbol && symbol != DrwSymbolDiameter)) return E_FAIL;
  target->SetDiameterFlag(symbol == DrwSymbolDiameter);
  return S_OK;
}

HRESULT QORDrwDatumTextProperties::GetSymbol(QORUnicodeString& name) {
  QORDrwSymbol symbol;
  // The failure for datum features reaches the caller as E_NOTIMPL here, and the name is left
  // alone.
  if (FAILED(GetSymbol(symbol))) return E_NOTIMPL;
  name = symbol == DrwSymbolDiameter ? Diameter : NoSymbol;
  return S_OK;
}

HRESULT QORDrwDatumTextProperties::SetSymbol(const QORUnicodeString& name) {
  if (name != Diameter && name != NoSymbol) return E_FAIL;
  // A known name still fails on a datum feature, because the other SetSymbol needs a target.
  return SetSymbol(name == Diameter ? DrwSymbolDiameter : DrwNoSymbol);
}

// ---- Roughness

class QORDrwRoughTextProperties : public QORDrwSimpleTextProperties {
  QOR_CLASS(QORDrwRoughTextProperties, QORDrwSimpleTextProperties, QORInterfaceExtension, "DrwRough")

 public:
  HRESULT GetSupportedFrameTypes(int& count, QORDrwFrameType** types) override {
    // No frames are offered, so the list is empty and the pointer null. Unlike in the base class,
    // types itself may be null here.
    count = 0;
    if (types) *types = nullptr;
    return S_NOTAPPLIED;
  }
  HRESULT GetFrameName(QORUnicodeString&) override { return E_NOTIMPL; }
  HRESULT SetFrameName(const QORUnicodeString&) override { return E_NOTIMPL; }
  // Its texts are always shown.
  HRESULT GetTextBoxDisplay(QORDftTextBoxDisplay&) override { return E_FAIL; }
  HRESULT SetTextBoxDisplay(const QORDftTextBoxDisplay&) override { return E_FAIL; }

 private:
  // With all the defaults, scoring, justification and frame type can still be read, with
  // S_NOTAPPLIED, but attempts to set them give E_FAIL.
  Rules GetRules() override { return {}; }
};
QOR_BOA(QORDrwRoughTextProperties, QORIDrwTextProperties)

// ---- Tolerance frames

class QORDrwGDTTextProperties : public QORDrwAnnCompTextProperties {
  // Derives directly from the common base and not from the plain text's class, so Rules and
  // GetRules play no part here. The frame is always a rectangle, and the methods say so
  // themselves.
  QOR_CLASS(QORDrwGDTTextProperties, QORDrwAnnCompTextProperties, QORInterfaceExtension, "DrwGDT")

 public:
  HRESULT Refresh(const QORDrwRefreshContext&) override {
    const QORISpecObject_var feature = GetImpl();
    // The change is announced just after a successful build, so listeners aren't told of a frame
    // that couldn't be rebuilt.
    if (feature->Build() != 0) return E_FAIL;
    return QORAnnModelToolbox::DispatchModify(GetImpl());
  }
  HRESULT GetAnchorPoint(QORDrwAnchorPoint& point) override { return ReadAnchorPoint<QORIDrwGDT>(GetImpl(), point); }
  HRESULT SetAnchorPoint(const QORDrwAnchorPoint& point) override {
    return WriteAnchorPoint<QORIDrwGDT>(GetImpl(), point);
  }
  HRESULT GetSupportedFrameTypes(int& count, QORDrwFrameType** types) override {
    return types ? HandOut({FrameRectangle}, count, types) : E_INVALIDARG;
  }
  HRESULT GetFrameType(QORDrwFrameType& type) override {
    type = FrameRectangle;
    return S_NOTAPPLIED;
  }
  HRESULT SetFrameType(const QORDrwFrameType&) override { return E_FAIL; }
  HRESULT GetFrameName(QORUnicodeString& name) override {
    // This name differs from the "Variable_Rectangle" that TextFrames gives to the same type.
    name = "Rectangle";
    return S_NOTAPPLIED;
  }
  HRESULT SetFrameName(const QORUnicodeString&) override { return E_FAIL; }
  HRESULT GetSupportedAnchorTypes(int& count, QORDrwAnchorType** types) override {
    return HandOutAnchorTypes(count, types);
  }
};
QOR_BOA(QORDrwGDTTextProperties, QORIDrwTextProperties)
