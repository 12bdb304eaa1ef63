#pragma once

#include <functional>
#include <vector>

#include "host/features/spec_object.h"
#include "interfaces/legacy.h"

class LegacyStandard;

// A font as current annotations name it, with the graphism of the legacy standard that draws it.
struct QORDrwMappingTableCacheEntry {
  QORUnicodeString fontName, yqFontName;  // the second has 8 characters
  int number = 0;                         // of the graphism; negative when it draws symbols
  int kind = 0;                           // 3 or else 2; 0: the standard no longer has this graphism
  double widthRatio = 0, spacing = 0;
};

// The fonts of the legacy standard. They are stored in a feature of the legacy container, so that they are saved with
// the drawing; an entry that answered once is remembered.
class QORDrwMappingTable : public QORImplements<QORIDrwMappingTable> {
  QOR_CLASS(QORDrwMappingTable, QORIDrwMappingTable, QORDataExtension, "YqAnndCont")

 public:
  int ListMissingFonts(QORListValQORUnicodeString& missing, QORUnicodeString& substitute) override;
  HRESULT AddFontMapping(QORUnicodeString fontName, QORUnicodeString yqFontName, int number, int fontIndex, bool flag1,
                         bool flag2) override;
  int GetYqFontNumber(QORUnicodeString& fontName, int version, int kind, double widthRatio, double spacing,
                      bool symbol) override;
  HRESULT ClearFontName(const QORUnicodeString& fontName) override;
  QORISpecAttribute* GetYqFontNameList() override;
  HRESULT GetFontNames(QORListValQORUnicodeString& names) override;
  QORUnicodeString GetFontNameFromNumber(int number) override;
  QORUnicodeString GetFontNameFromYqName(const char* yqFontName) override;
  int GetFontIndexFromNumber(int number) override;
  int GetYqFontNumberFromYqName(char* yqFontName) override;
  HRESULT IsUsable() override;
  HRESULT Update(bool create) override;
  bool IsUnlimited() override { return GetFlags() & Unlimited; }
  void SetUnlimited() override { SetFlags(GetFlags() | Unlimited); }

  QORISpecAttrAccess_var GetMappingFeature();  // null: there is none yet
  // The legacy standard was brought in line with the drafting standard.
  bool IsUpgraded() { return GetFlags() & Upgraded; }
  void SetUpgraded() { SetFlags(GetFlags() | Upgraded); }
  // The entries are those of a standard that was replaced: the next update takes them anew.
  void MarkForReset() { isReset_ = true; }
  // The target's entries become these.
  HRESULT CopyMappingFeature(const QORIDrwMappingTable_var& target);

  void EmptyCache() {
    cache_.clear();
    answers_.clear();
  }
  HRESULT ChangeComponentState(int from, int to, void* context) override;

 private:
  enum Flags { Upgraded = 1, Unlimited = 2 };
  using Entry = QORDrwMappingTableCacheEntry;

  const LegacyStandard& GetStandard();
  Entry Find(const std::function<bool(const Entry&)>& fits);
  void RemoveEntries();
  int GetFlags();
  void SetFlags(int flags);

  // What GetYqFontNumber was asked, and found. Each build of a dimension asks again.
  struct Answer {
    QORUnicodeString fontName;
    bool hasPlainWidths;
    int kind;
    double widthRatio, spacing;
    bool isSymbol;
    int number;
  };

  std::vector<Entry> cache_;
  std::vector<Answer> answers_;
  bool isReset_ = false;
};
