/*
 * Answers questions about the font, justification, anchor point, frame and symbol of annotation
 * text by reading the style behind the object. The getters read through a StyleReader made from
 * GetImpl(), ask what kind of style it is and pick the parameter path for that kind; a kind that
 * no branch names ends in a failure. The font getters in the class body share ReadFont, which
 * hands tables to ReadTableFont, and the yes/no ones reach it through ReadFlag. GetFrameName
 * builds on GetFrameType, and the GetSymbol that gives a code builds on the one that gives a tag.
 */
#include <string>

#include "interfaces/text.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnSymbols.h"
#include "library/QORAnnBase.m/PublicInterfaces/StandardFrames.h"
#include "library/QORAnnYqStd.m/LocalInterfaces/StyleReader.h"
#include "library/QORAnnYqStd.m/PublicInterfaces/StyleNames.h"

// The text properties that a style gives. They are changed in the style itself.
class QOREDftStyleTextProperties : public QORDrwExtITextProperties {
  QOR_CLASS(QOREDftStyleTextProperties, QORIDrwTextProperties, QORInterfaceExtension, "QORDftStyle")

 public:
  HRESULT GetFontName(QORUnicodeString& name) override { return ReadFont("Name", InAllTexts, name); }
  HRESULT GetFontSize(double& size) override { return ReadFont("Size", InAnnotations, size); }
  HRESULT GetBold(unsigned char& is) override { return ReadFlag("Bold", InAnnotations, is); }
  HRESULT GetItalic(unsigned char& is) override { return ReadFlag("Italic", InAnnotations, is); }
  HRESULT GetUnderline(unsigned char& is) override { return ReadFlag("Underline", InScoredTexts, is); }
  HRESULT GetOverline(unsigned char& is) override { return ReadFlag("Overline", InScoredTexts, is); }
  HRESULT GetStrikeThru(unsigned char& is) override { return ReadFlag("Strikethrough", InScoredTexts, is); }
  HRESULT GetJustification(QORDrwJustification& justification) override;
  HRESULT GetAnchorPoint(QORDrwAnchorPoint& anchor) override;

  // A count of -1 with a null array means that any frame type will do. Otherwise the array has
  // count entries and passes to the caller. The symbol list below follows the same convention.
  HRESULT GetSupportedFrameTypes(int& count, QORDrwFrameType** types) override;
  HRESULT GetFrameType(QORDrwFrameType& type) override;
  HRESULT GetFrameName(QORUnicodeString& name) override;

  HRESULT GetSupportedSymbols(int& count, QORDrwSymbol** symbols) override;
  HRESULT GetSupportedSymbols(QORListValQORUnicodeString& tags) override;
  HRESULT GetSymbol(QORDrwSymbol& symbol) override;
  HRESULT GetSymbol(QORUnicodeString& tag) override;

 private:
  // ReadFont compares these with >=, so a wider scope must stay after the narrower ones. Tables
  // and callouts are answered before the scope is looked at.
  enum Scope { InScoredTexts, InAnnotations, InAllTexts };  // each holds the one before

  // Picks the font path by the kind of style; a kind outside the scope gives E_FAIL, even if its
  // style has the parameter.
  template <class Value>
  HRESULT ReadFont(const char* leaf, Scope scope, Value& value);
  HRESULT ReadFlag(const char* leaf, Scope scope, unsigned char& flag);
};
QOR_BOA(QOREDftStyleTextProperties, QORIDrwTextProperties)

namespace {

// ReadFont takes the font of these kinds from Text.Font. instead of Font., and GetFrameType reads
// their frame from Text.Frame.
constexpr std::initializer_list<const char*> Callouts = {"ProjectionCallout", "SectionCallout", "DetailCallout"};

// The array comes from new[] and nothing here keeps a pointer to it, so whoever receives it must
// release it with delete[].
template <class T, std::size_t size>
T* NewArray(const T (&values)[size]) {
  T* array = new T[size];
  std::copy(std::begin(values), std::end(values), array);
  return array;
}

// A table has a font for each of its regions; S_DEFAULTED: they differ, and this is that of the whole table.
template <class Value>
HRESULT ReadTableFont(const StyleReader& style, const std::string& leaf, Value& value) {
  constexpr int FirstVersionWithRegions = 100;
  // Below version 100 a single path serves all cells, so there are no regions to compare.
  if (style.Style()->GetVersion() < FirstVersionWithRegions) return style.Get(("Cells.Font." + leaf).c_str(), value);
  HRESULT result = style.Get(("CellStyles.WholeTable.Font." + leaf).c_str(), value);
  for (const char* region : {"LeftColumns", "RightColumns", "TopRows", "BottomRows"}) {
    Value other = value;
    const std::string path = std::string("CellStyles.") + region + ".Font." + leaf;
    // A region that cannot be read does not count as different, and if the whole table has no
    // value no region is read. With Size 3.5 for WholeTable and 5 for TopRows the result becomes
    // S_DEFAULTED while value stays 3.5; equal regions after that do not turn it back.
    if (SUCCEEDED(result) && SUCCEEDED(style.Get(path.c_str(), other)) && !(other == value)) result = S_DEFAULTED;
  }
  return result;
}

}  // namespace

// ---- Font

template <class Value>
HRESULT QOREDftStyleTextProperties::ReadFont(const char* leaf, Scope scope, Value& value) {
  const StyleReader style(GetImpl());
  if (!style) return E_FAIL;
  if (style.IsOf({"Table"})) return ReadTableFont(style, leaf, value);
  if (style.IsOf(Callouts)) return style.Get((std::string("Text.Font.") + leaf).c_str(), value);
  // The tests below only add kinds to these. For a WeldingSymbol, GetUnderline therefore fails,
  // while GetBold reads Font.Bold.
  bool isRead = style.IsDimension() || style.IsOf({"Text", "Balloon", "Tolerance"});
  if (scope >= InAnnotations)
    isRead |= style.IsOf(
        {"DatumFeature", "DatumTarget", "RoughnessSymbol", "WeldingSymbol", "CoordinateDimension", "IndicatorEdge"});
  if (scope >= InAllTexts) isRead |= style.IsOf({"TransitionSurface"});
  return isRead ? style.Get((std::string("Font.") + leaf).c_str(), value) : E_FAIL;
}

// Reads the flag as text and converts it with FindCode. On success the result of ReadFont is
// passed on, so S_DEFAULTED from a table still reaches the caller; a failure in either step
// becomes E_FAIL.
HRESULT QOREDftStyleTextProperties::ReadFlag(const char* leaf, Scope scope, unsigned char& flag) {
  QORUnicodeString text;
  const HRESULT result = ReadFont(leaf, scope, text);
  return SUCCEEDED(result) && SUCCEEDED(FindCode(YesUnlessNo, text, flag)) ? result : E_FAIL;
}

HRESULT QOREDftStyleTextProperties::GetJustification(QORDrwJustification& justification) {
  const StyleReader style(GetImpl());
  QORUnicodeString text;
  if (!style || !style.IsOf({"Text"}) || FAILED(style.Get("Text.Justification", text))) return E_FAIL;
  return FindCode({{{"Left", JustifyLeft}, {"Center", JustifyCenter}, {"Right", JustifyRight}}}, text, justification);
}

HRESULT QOREDftStyleTextProperties::GetAnchorPoint(QORDrwAnchorPoint& anchor) {
  const StyleReader style(GetImpl());
  if (!style) return E_FAIL;
  QORUnicodeString text;
  HRESULT result = E_FAIL;
  // RoughnessSymbol stands in both lists: AnchorPoint is tried first, and Text.AnchorPoint only if
  // that fails. As result starts at E_FAIL, a kind in neither list fails as well.
  if (style.IsOf({"Table", "DatumFeature", "DatumTarget", "RoughnessSymbol", "CoordinateDimension", "IndicatorEdge"}))
    result = style.Get("AnchorPoint", text);
  if (style.IsOf({"Text", "Tolerance", "Balloon"}) || (FAILED(result) && style.IsOf({"RoughnessSymbol"})))
    result = style.Get("Text.AnchorPoint", text);
  if (FAILED(result)) return result;
  // A text that is not among AnchorPointNames is a failure, and anchor then keeps the caller's
  // value.
  const auto* found = AnchorPointNames.Find(text);
  if (!found) return E_FAIL;
  anchor = static_cast<QORDrwAnchorPoint>(found->second);
  return S_OK;
}

// ---- Frame

HRESULT QOREDftStyleTextProperties::GetSupportedFrameTypes(int& count, QORDrwFrameType** types) {
  if (!types) return E_INVALIDARG;
  const StyleReader style(GetImpl());
  if (!style || !style.IsOf({"Text", "Balloon"})) return E_FAIL;
  const bool isAny = style.IsOf({"Text"});
  constexpr QORDrwFrameType balloons[] = {FrameNone, FrameCircle,
                                          static_cast<QORDrwFrameType>(FrameCircle + FirstStandardFrame)};
  count = isAny ? -1 : static_cast<int>(std::size(balloons));
  *types = isAny ? nullptr : NewArray(balloons);
  return S_OK;
}

HRESULT QOREDftStyleTextProperties::GetFrameType(QORDrwFrameType& type) {
  const StyleReader style(GetImpl());
  if (!style) return E_FAIL;
  // Stays null for a kind without a frame path, which gives E_FAIL before anything is read.
  const char* path = nullptr;
  if (style.IsOf({"Text", "WeldingSymbol", "Balloon"}) || style.IsOf(Callouts)) path = "Text.Frame";
  if (style.IsDimension()) path = "Framing.Frame";
  QORUnicodeString read;
  if (!path || FAILED(style.Get(path, read))) return E_FAIL;
  return FindFrameType(read, type) ? S_OK : E_FAIL;
}

HRESULT QOREDftStyleTextProperties::GetFrameName(QORUnicodeString& name) {
  QORDrwFrameType type;
  const HRESULT result = GetFrameType(type);
  if (FAILED(result)) return result;
  // Codes below the size of BuiltInFrames are indexes into it, so the two must keep the same
  // order. For a larger code the name has to come from the style.
  if (type < static_cast<int>(std::size(BuiltInFrames))) {
    name = BuiltInFrames[type];
    return S_OK;
  }
  const StyleReader style(GetImpl());
  QORUnicodeString read;
  // No name is read for a dimension: name stays as the caller passed it, with the result of
  // GetFrameType.
  if (style.IsDimension()) return result;
  const HRESULT found = style.Get("Text.Frame.FrameName", read);
  // A null text leaves name unchanged, though the read itself succeeded.
  if (SUCCEEDED(found) && !read.IsNull()) name = read;
  return found;
}

// ---- Symbol

HRESULT QOREDftStyleTextProperties::GetSupportedSymbols(int& count, QORDrwSymbol** symbols) {
  if (!symbols) return E_INVALIDARG;
  const StyleReader style(GetImpl());
  if (!style) return E_FAIL;
  const bool isAny = style.IsDimension() || style.IsOf({"Text"});
  if (!isAny && !style.IsOf({"DatumTarget"})) return E_FAIL;
  constexpr QORDrwSymbol targets[] = {DrwNoSymbol, DrwSymbolDiameter};
  count = isAny ? -1 : static_cast<int>(std::size(targets));
  *symbols = isAny ? nullptr : NewArray(targets);
  return S_OK;
}

HRESULT QOREDftStyleTextProperties::GetSupportedSymbols(QORListValQORUnicodeString& tags) {
  const StyleReader style(GetImpl());
  QORIDftStyleManager_var manager;
  if (!style || FAILED(style.Style()->GetStyleManager(manager.Receive()))) return E_FAIL;
  const QORIDftAnnDataFromStd_var standard = manager;
  if (AnnMissing(standard)) return E_UNEXPECTED;
  if (style.IsDimension() || style.IsOf({"Text"})) return standard->GetSymbolList(tags);
  // The tags of the standard go into a local list, because a datum target may offer only the
  // diameter, and only if the standard has it. The tag is appended, so earlier entries of tags
  // remain.
  QORListValQORUnicodeString all;
  if (!style.IsOf({"DatumTarget"}) || FAILED(standard->GetSymbolList(all))) return E_FAIL;
  if (!all.Locate(DiameterSymbolStruct.tag)) return E_FAIL;
  tags.Append(DiameterSymbolStruct.tag);
  return S_OK;
}

HRESULT QOREDftStyleTextProperties::GetSymbol(QORUnicodeString& tag) {
  const StyleReader style(GetImpl());
  if (!style) return E_FAIL;
  // A Text style succeeds without tag being written, so the caller's value stands.
  HRESULT result = style.IsOf({"Text"}) ? S_OK : E_FAIL;
  QORUnicodeString hasDiameter;
  if (style.IsOf({"DatumTarget"})) result = style.Get("Diameter", hasDiameter);
  // The outcome of this read does not enter result; for a dimension the prefix below decides that.
  if (style.IsOf({"DiameterDimension"})) style.Get("OneSymbolDiameter", hasDiameter);
  if (style.IsDimension()) result = style.Get("AssociatedTexts.MainValue.Prefix", tag);
  // Must follow the prefix, since a "Yes" replaces the tag that was read there.
  if (SUCCEEDED(result) && hasDiameter == "Yes") tag = DiameterSymbolStruct.tag;
  return result;
}

HRESULT QOREDftStyleTextProperties::GetSymbol(QORDrwSymbol& symbol) {
  QORUnicodeString tag;
  const HRESULT result = GetSymbol(tag);
  if (FAILED(result)) return result;
  symbol = DrwNoSymbol;
  // Runs downwards so that the lowest index wins: with the tag at 3 and 7, symbol ends as 3. A tag
  // that is not in the list leaves DrwNoSymbol and still succeeds.
  for (int i = SymbolListSize - 1; i >= 0; --i)
    if (SymbolList[i].tag == tag) symbol = static_cast<QORDrwSymbol>(i);
  return S_OK;
}
