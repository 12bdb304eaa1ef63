/*
 * Keeps six texts in one slot of the value's component: places 0 to 3 for the plain ones, 4 for
 * the prefix and 5 for the suffix. Reads and writes go through Get and Set, which ask the subset
 * for its component each time, so nothing is cached here. The methods that take a kind treat
 * prefix and suffix as alternatives, and withhold the prefix while a string replaces the value.
 * Those that take both pass them through without these rules.
 */
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimensionSubset.m/PublicInterfaces/QORDrwDimValueSubset.h"

// The texts around one value: four plain ones, and a prefix or a suffix.
class QORDrwDimText : public QORImplements<QORIDrwDimText> {
  QOR_CLASS(QORDrwDimText, QORIDrwDimText, QORInterfaceExtension, "QORDrwDimValueSubset")

 public:
  QORIDrwDimDressUp_var GetDressUp() override { return GetImpl(); }
  void GetTexts(QORUnicodeString& before, QORUnicodeString& after, QORUnicodeString& upper,
                QORUnicodeString& lower) override;
  HRESULT GetPSText(QORUnicodeString& text, int kind) override;
  void GetPSTexts(QORUnicodeString& prefix, QORUnicodeString& suffix) override;
  void SetTexts(QORUnicodeString before, QORUnicodeString after, QORUnicodeString upper,
                QORUnicodeString lower) override;
  HRESULT SetPSText(const QORUnicodeString& text, int kind) override;
  void SetPSTexts(QORUnicodeString prefix, QORUnicodeString suffix) override;

 private:
  enum Kind { Prefix = 1, Suffix = 2 };
  static constexpr int PrefixPlace = 4, SuffixPlace = 5;  // behind the plain ones

  const QORDrwDimValueSubset& Subset() const { return *QORExtensionOf<QORDrwDimValueSubset>(GetImpl()); }
  QORUnicodeString Get(int place) const { return Subset().GetComponent().Get(DimValueComponentBlock.Texts, place); }
  void Set(int place, const QORUnicodeString& text) {
    Subset().GetComponent().Set(DimValueComponentBlock.Texts, text, place);
  }
  // Only a plain S_OK counts: without a dimension or a value, or with any other result, the value
  // stands as measured.
  bool IsValueReplaced() const;
};
QOR_BOA(QORDrwDimText, QORIDrwDimText)

bool QORDrwDimText::IsValueReplaced() const {
  const QORIDrwDimDimension_var dimension = Subset().GetDimension();
  const QORIDrwDimValue_var value = dimension ? dimension->GetValue() : QORIDrwDimValue_var();
  QORUnicodeString text;
  return value && value->GetStringValue(text) == S_OK;
}

void QORDrwDimText::GetTexts(QORUnicodeString& before, QORUnicodeString& after, QORUnicodeString& upper,
                             QORUnicodeString& lower) {
  int place = 0;
  // The order of this list is the stored order, and SetTexts has to use the same: before is place
  // 0, lower is place 3.
  for (QORUnicodeString* text : {&before, &after, &upper, &lower}) *text = Get(place++);
}
void QORDrwDimText::SetTexts(QORUnicodeString before, QORUnicodeString after, QORUnicodeString upper,
                             QORUnicodeString lower) {
  int place = 0;
  for (const QORUnicodeString* text : {&before, &after, &upper, &lower}) Set(place++, *text);
}

HRESULT QORDrwDimText::GetPSText(QORUnicodeString& text, int kind) {
  if (kind == Prefix) {
    const bool isHidden = IsValueReplaced();
    // The stored prefix stays where it is; S_NOTAPPLIED tells a hidden prefix from an absent one.
    text = isHidden ? QORUnicodeString() : Get(PrefixPlace);
    return isHidden ? S_NOTAPPLIED : S_OK;
  }
  if (kind == Suffix) {
    text = Get(SuffixPlace);
    // SetPSTexts can fill both places. The prefix then wins: the caller gets "" for the suffix,
    // while the stored one remains.
    if (!text.IsNull() && AnnFails(Get(PrefixPlace).IsNull(), "Unexpected error in QORDrwDimText::GetPSText"))
      text = "";
  }
  return S_OK;
}

HRESULT QORDrwDimText::SetPSText(const QORUnicodeString& text, int kind) {
  if (AnnFails(kind == Prefix || kind == Suffix)) return E_UNEXPECTED;
  // Comes before the first write, so a refused prefix leaves both places as they were. A suffix is
  // accepted even then.
  if (kind == Prefix && IsValueReplaced()) return E_FAIL;
  Set(kind == Prefix ? PrefixPlace : SuffixPlace, text);
  // A suffix goes to place 5 and then blanks place 4, a prefix the other way round. A null text
  // clears its own place only.
  if (!text.IsNull()) Set(kind == Prefix ? SuffixPlace : PrefixPlace, "");
  return S_OK;
}

void QORDrwDimText::GetPSTexts(QORUnicodeString& prefix, QORUnicodeString& suffix) {
  prefix = Get(PrefixPlace);
  suffix = Get(SuffixPlace);
}
void QORDrwDimText::SetPSTexts(QORUnicodeString prefix, QORUnicodeString suffix) {
  Set(PrefixPlace, prefix);
  Set(SuffixPlace, suffix);
}
