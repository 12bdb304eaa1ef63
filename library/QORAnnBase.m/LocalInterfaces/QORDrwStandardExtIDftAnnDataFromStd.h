// The symbols and frames that a drafting standard offers: its own lists, completed by the tables of AnnSymbols.h.
//
// What is read from the standard is kept until ResetCache.
#pragma once

#include <memory>

#include "interfaces/text.h"

// Declared ahead so that users of this header needn't include the records. The dictionaries can
// stay incomplete here as long as the constructor and destructor are defined where the records are
// known.
class QORDftEngSymbolData;
class QORDftRoughSymbolData;
class QORDftWeldSymbolData;
class QORDftFrameDefData;
struct QORDftSymbolUsage;
template <class Record>
class QORDftDictionary;

class QORDrwStandardExtIDftAnnDataFromStd : public QORImplements<QORIDftAnnDataFromStd> {
  QOR_CLASS(QORDrwStandardExtIDftAnnDataFromStd, QORIDftAnnDataFromStd, QORDataExtension, "DrwStandard")

 public:
  QORDrwStandardExtIDftAnnDataFromStd();
  // Must not be defaulted in this header: deleting the dictionaries needs their complete type.
  ~QORDrwStandardExtIDftAnnDataFromStd() override;

  QORUnicodeString GetStandardName() override;
  int GetStandardVersion() override;
  HRESULT ResetCache() override;

  // Symbols of texts and geometric tolerances
  HRESULT CheckSymbol(const QORUnicodeString& tag) override;
  HRESULT GetSymbol(const QORUnicodeString& tag, QORUnicodeString& font, QORUnicodeString& text) override;
  HRESULT GetSymbolList(QORListValQORUnicodeString& tags) override;
  HRESULT GetSymbolIcons(const QORUnicodeString& tag, QORUnicodeString& icon16, QORUnicodeString& icon22) override;
  HRESULT GetToleranceValueSymbols(QORListValQORUnicodeString& tags) override;
  HRESULT GetDatumReferenceSymbols(QORListValQORUnicodeString& tags) override;
  HRESULT GetNoteSymbols(QORListValQORUnicodeString& tags) override;

  // Welding
  bool IsWeldSymbol(const QORUnicodeString& name) override;
  HRESULT GetWeldSymbol(const QORUnicodeString& name, QORUnicodeString& font, QORUnicodeString& text) override;
  // A weld record has a single icon, and its GetIcons gives the same one for both sizes.
  HRESULT GetWeldSymbolIcons(const QORUnicodeString& name, QORUnicodeString& icon16, QORUnicodeString& icon22) override;
  HRESULT GetWeldSymbolList(QORListValQORUnicodeString& names) override;
  HRESULT GetWeldComplementaryList(QORListValQORUnicodeString& names) override;
  HRESULT GetWeldFinishList(QORListValQORUnicodeString& names) override;

  // Surface roughness
  bool IsRoughSymbol(const QORUnicodeString& tag) override;
  HRESULT GetRoughSymbol(const QORUnicodeString& tag, QORUnicodeString& font, QORUnicodeString& text) override;
  HRESULT GetRoughSymbolList(QORListValQORUnicodeString& tags) override;
  HRESULT GetRoughDirectionList(QORListValQORUnicodeString& tags) override;
  HRESULT GetRoughWPDirectionList(QORListValQORUnicodeString& tags) override;
  HRESULT GetTypeCodes(QORRawCollint& codes) override;

  // GetFrameTypeByName forwards to this one, so a change here reaches both.
  HRESULT GetFrameType(const QORUnicodeString& name, int& type) override;
  HRESULT GetFrameTypeByName(const QORUnicodeString& name, int& type) override { return GetFrameType(name, type); }
  HRESULT GetFrameName(int type, QORUnicodeString& name) override;
  HRESULT GetFrameValues(const QORUnicodeString& name, int& type, int& behavior, double& length, double& height,
                         double& radius, double& offset, double& verticalMargin, double& horizontalMargin) override;
  HRESULT GetFrameNameList(QORListValQORUnicodeString& names) override;

 private:
  // Made on first use; null when the standard can't be read.
  template <class Record>
  const QORDftDictionary<Record>* Get(std::unique_ptr<QORDftDictionary<Record>>& dictionary);
  // The overload is chosen by the type of the dictionary, so a template such as Get can call Fill
  // without telling the records apart. A new kind of record needs its own overload and its own
  // member below.
  void Fill(QORDftDictionary<QORDftEngSymbolData>& symbols, const QORIDftStandard_var& standard);
  void Fill(QORDftDictionary<QORDftRoughSymbolData>& symbols, const QORIDftStandard_var& standard);
  void Fill(QORDftDictionary<QORDftWeldSymbolData>& symbols, const QORIDftStandard_var& standard);
  void Fill(QORDftDictionary<QORDftFrameDefData>& frames, const QORIDftStandard_var& standard);

  // The result passes SUCCEEDED, so a caller that must tell a substitute from a real symbol has to
  // compare with S_OK.
  HRESULT GetSubstitution(QORUnicodeString& font, QORUnicodeString& text);  // S_FALSE
  // The pointer to member selects the flag to test, so one loop can serve several lists. With
  // &QORDftSymbolUsage::inNotes, for example, the symbols for notes are meant.
  HRESULT ListUsable(unsigned char QORDftSymbolUsage::*where, QORListValQORUnicodeString& tags);

  // Null until first asked for. Each dictionary is separate, so a request for a weld symbol
  // needn't read the frames. They own their records: a pointer that Get or Find returned ends with
  // its dictionary and must not be kept across a reset.
  std::unique_ptr<QORDftDictionary<QORDftEngSymbolData>> symbols_;
  std::unique_ptr<QORDftDictionary<QORDftRoughSymbolData>> roughSymbols_;
  std::unique_ptr<QORDftDictionary<QORDftWeldSymbolData>> weldSymbols_;
  std::unique_ptr<QORDftDictionary<QORDftFrameDefData>> frames_;
};
