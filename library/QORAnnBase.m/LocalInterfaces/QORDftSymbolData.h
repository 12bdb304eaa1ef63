// What a drafting standard says about its symbols and frames, one record each, and the dictionaries that hold them.
// Records are made complete and never change.
#pragma once

#include "host/drawing/records.h"
#include "host/runtime/list.h"

class QORDftSymbolData : public QORImplements<> {
 public:
  void GetName(QORUnicodeString& name) const { name = name_; }
  void GetFontAndText(QORUnicodeString& font, QORUnicodeString& text) const {
    font = font_;
    text = text_;
  }
  int GetPosition() const { return position_; }         // in the lists of the standard
  int IsFromStandard() const { return fromStandard_; }  // 0: from the built-in tables

 protected:
  QORDftSymbolData(const QORUnicodeString& name, const QORUnicodeString& font, const QORUnicodeString& text,
                   int position, int fromStandard)
      : name_(name), font_(font), text_(text), position_(position), fromStandard_(fromStandard) {}

 private:
  const QORUnicodeString name_, font_, text_;  // the text is the one character that draws it
  const int position_, fromStandard_;
};

// Where a symbol of texts and geometric tolerances may be used.
struct QORDftSymbolUsage {
  unsigned char inToleranceValues = 0, inDatumReferences = 0, inNotes = 0;
};

class QORDftEngSymbolData : public QORDftSymbolData {
  QOR_CLASS(QORDftEngSymbolData, QORBaseUnknown, QORImplementation)
 public:
  // An icon is a picture in Base64 or the key of a resource.
  QORDftEngSymbolData(const QORUnicodeString& name, const QORUnicodeString& font, const QORUnicodeString& text,
                      int position, const QORUnicodeString& icon16, const QORUnicodeString& icon22,
                      const QORDftSymbolUsage& usage, int fromStandard)
      : QORDftSymbolData(name, font, text, position, fromStandard), icon16_(icon16), icon22_(icon22), usage_(usage) {}

  void GetIcons(QORUnicodeString& icon16, QORUnicodeString& icon22) const {
    icon16 = icon16_;
    icon22 = icon22_;
  }
  const QORDftSymbolUsage& GetFlags() const { return usage_; }

 private:
  const QORUnicodeString icon16_, icon22_;
  const QORDftSymbolUsage usage_;
};

class QORDftRoughSymbolData : public QORDftSymbolData {
  QOR_CLASS(QORDftRoughSymbolData, QORBaseUnknown, QORImplementation)
 public:
  QORDftRoughSymbolData(const QORUnicodeString& name, const QORUnicodeString& font, const QORUnicodeString& text,
                        int position)
      : QORDftSymbolData(name, font, text, position, 0) {}
};

class QORDftWeldSymbolData : public QORDftSymbolData {
  QOR_CLASS(QORDftWeldSymbolData, QORBaseUnknown, QORImplementation)
 public:
  QORDftWeldSymbolData(const QORUnicodeString& name, const QORUnicodeString& font, const QORUnicodeString& text,
                       int position, const QORUnicodeString& icon)
      : QORDftSymbolData(name, font, text, position, 0), icon_(icon) {}

  void GetIcons(QORUnicodeString& icon16, QORUnicodeString& icon22) const { icon16 = icon22 = icon_; }

 private:
  const QORUnicodeString icon_;
};

class QORDftFrameDefData : public QORImplements<> {
  QOR_CLASS(QORDftFrameDefData, QORBaseUnknown, QORImplementation)
 public:
  QORDftFrameDefData(const QORUnicodeString& name, const QORDrwFrameData& values, int order)
      : name_(name), values_(values), order_(order) {}

  void GetName(QORUnicodeString& name) const { name = name_; }
  const QORDrwFrameData& GetValues() const { return values_; }
  int GetPosition() const { return order_; }  // in the list of frame names, from 1

 private:
  const QORUnicodeString name_;
  const QORDrwFrameData values_;
  const int order_;
};

// Records by name. Of two with the same name the first one is found.
template <class Record>
class QORDftDictionary {
 public:
  template <class... Fields>
  void Add(const QORUnicodeString& name, const Fields&... fields) {
    records_.push_back(QORVar<Record>::Adopt(new Record(name, fields...)));
    byName_.Insert(name, records_.back());
  }
  const Record* Find(const QORUnicodeString& name) const { return byName_.Locate(name); }
  int Size() const { return byName_.Size(); }
  auto begin() const { return records_.begin(); }
  auto end() const { return records_.end(); }

 private:
  std::vector<QORVar<Record>> records_;
  QORHashDico<Record*> byName_;
};
