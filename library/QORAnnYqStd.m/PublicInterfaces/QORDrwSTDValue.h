// One value of a drafting standard: a number or a short text, which may not be set.
#pragma once

#include <string>

#include "host/runtime/text.h"

class QORDrwSTDValue {
 public:
  enum Type { Untyped = -1, Double = 1, Float, Integer, CharX8, CharX16 };

  void SetType(int type) { type_ = type; }
  int IsSet() const { return isSet_; }

  // 1; 0 when the value has another type or is not set: numbers are then 0, texts stay. CharX8 and CharX16 write 8 or
  // 16 characters, padded with blanks, and a zero.
  int AsDouble(double& value) const { return Get(Double, value); }
  int AsFloat(float& value) const { return Get(Float, value); }
  int AsInteger(int& value) const { return Get(Integer, value); }
  int AsCharX8(char* text) const { return Get(CharX8, 8, text); }
  int AsCharX16(char* text) const { return Get(CharX16, 16, text); }
  int AsString(QORUnicodeString& text) const;  // a text of either length, set or not
  // The text as it was given, also where those above lack room for it, or a letter. See ReadText.
  const QORUnicodeString& GetWholeText() const { return whole_; }
  // For callers that take what is missing for 0.
  double GetDouble() const { return type_ == Double ? number_ : 0.0; }
  int GetInteger() const { return type_ == Integer ? static_cast<int>(number_) : 0; }

  // Nothing happens when the value has another type. Texts are cleaned (see below).
  void SetDouble(double value) { Set(Double, value); }
  void SetFloat(float value) { Set(Float, value); }
  void SetInteger(int value) { Set(Integer, value); }
  void SetCharX8(const char* text) { Set(CharX8, 8, text); }
  void SetCharX16(const char* text) { Set(CharX16, 16, text); }
  void Valuate(const char* text);  // from the text of a standard file, whatever the type

  // Conversions of such texts: 1, or 0 for a null text. Fields have room for 8 or 16 characters and a zero.
  static int ToCharX8(const char* text, char* field);
  static int ToCharX16(const char* text, char* field);
  static int ToInteger(const char* text, int& value);  // "YES" 2, "NO" 1
  static int ToReal(const char* text, double& value);  // also a fraction: 1/4
  // In place: without enclosing quotes and blanks; [DEGREE], [MINUTE] and [SECOND] become their signs (in Latin-1).
  static void CleanString(char* text);
  // The same, but blanks between words stay.
  static QORUnicodeString ReadText(const QORUnicodeString& text);

 private:
  template <class Number>
  int Get(Type type, Number& value) const {
    const bool isThere = type_ == type && isSet_;
    value = isThere ? static_cast<Number>(number_) : Number();
    return isThere;
  }
  int Get(Type type, unsigned length, char* text) const;
  void Set(Type type, double value);
  void Set(Type type, unsigned length, const char* text);

  int type_ = Untyped;
  bool isSet_ = false;
  double number_ = 0.0;
  std::string text_;
  QORUnicodeString whole_;
};
