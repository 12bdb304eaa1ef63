// The text properties and number formats of a dimension system are those of its members.
#include <functional>

#include "interfaces/text.h"
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/MembersTogether.h"

// ------------------------------------------------------------------------------------------------------------------
// Texts

// Each property is read from the first member, S_DEFAULTED when the others don't all have the same, and written to
// every member. E_FAIL: the system has none.
class QORDrwDimSysTextProperties : public QORDrwExtITextProperties {
  QOR_CLASS(QORDrwDimSysTextProperties, QORIDrwTextProperties, QORInterfaceExtension, "DrwDimSystem")
  using Text = QORIDrwTextProperties;

 public:
  // Runs through Tell like the setters, so it reaches the members in the same way and gives E_FAIL
  // when there are none.
  HRESULT Refresh(const QORDrwRefreshContext& context) override {
    return Tell([&](Text& member) { return member.Refresh(context); });
  }

  HRESULT GetFontName(QORUnicodeString& name) override {
    const HRESULT result = Read(&Text::GetFontName, name);
    // Where the members differ no single font is right, so the name is emptied rather than left
    // with whatever the read put there.
    if (result == S_DEFAULTED) name = "";
    return result;
  }
  HRESULT SetFontName(const QORUnicodeString& name) override { return Write(&Text::SetFontName, name); }
  HRESULT GetFontSize(double& size) override { return Read(&Text::GetFontSize, size); }
  HRESULT SetFontSize(const double& size) override { return Write(&Text::SetFontSize, size); }
  HRESULT GetColor(unsigned& red, unsigned& green, unsigned& blue, unsigned& alpha) override {
    return Read(&Text::GetColor, red, green, blue, alpha);
  }
  // The four channels go to a member in one call, so it doesn't pass through a half-changed
  // colour.
  HRESULT SetColor(const unsigned& red, const unsigned& green, const unsigned& blue, const unsigned& alpha) override {
    return Write(&Text::SetColor, red, green, blue, alpha);
  }
  HRESULT GetBold(unsigned char& bold) override { return Read(&Text::GetBold, bold); }
  HRESULT SetBold(const unsigned char& bold) override { return Write(&Text::SetBold, bold); }
  HRESULT GetItalic(unsigned char& italic) override { return Read(&Text::GetItalic, italic); }
  HRESULT SetItalic(const unsigned char& italic) override { return Write(&Text::SetItalic, italic); }
  HRESULT GetUnderline(unsigned char& is) override { return Read(&Text::GetUnderline, is); }
  HRESULT SetUnderline(const unsigned char& is) override { return Write(&Text::SetUnderline, is); }
  HRESULT GetOverline(unsigned char& is) override { return Read(&Text::GetOverline, is); }
  HRESULT SetOverline(const unsigned char& is) override { return Write(&Text::SetOverline, is); }
  HRESULT GetStrikeThru(unsigned char& is) override { return Read(&Text::GetStrikeThru, is); }
  HRESULT SetStrikeThru(const unsigned char& is) override { return Write(&Text::SetStrikeThru, is); }
  HRESULT GetFontRatio(double& ratio) override { return Read(&Text::GetFontRatio, ratio); }
  HRESULT SetFontRatio(const double& ratio) override { return Write(&Text::SetFontRatio, ratio); }
  HRESULT GetCharacterSpacing(double& spacing) override { return Read(&Text::GetCharacterSpacing, spacing); }
  HRESULT SetCharacterSpacing(const double& spacing) override { return Write(&Text::SetCharacterSpacing, spacing); }

  // What the first member supports.
  HRESULT GetSupportedFrameTypes(int& count, QORDrwFrameType** types) override {
    return AskFirst([&](Text& member) { return member.GetSupportedFrameTypes(count, types); });
  }
  // The two versions of this query differ in their arguments only; inside the lambda those
  // arguments pick the right one.
  HRESULT GetSupportedSymbols(int& count, QORDrwSymbol** symbols) override {
    return AskFirst([&](Text& member) { return member.GetSupportedSymbols(count, symbols); });
  }
  HRESULT GetSupportedSymbols(QORListValQORUnicodeString& tags) override {
    return AskFirst([&](Text& member) { return member.GetSupportedSymbols(tags); });
  }

  HRESULT GetFrameType(QORDrwFrameType& type) override { return Read(&Text::GetFrameType, type); }
  HRESULT SetFrameType(const QORDrwFrameType& type) override { return Write(&Text::SetFrameType, type); }
  HRESULT GetFrameName(QORUnicodeString& name) override { return Read(&Text::GetFrameName, name); }
  HRESULT SetFrameName(const QORUnicodeString& name) override { return Write(&Text::SetFrameName, name); }
  // GetSymbol and SetSymbol exist for a code and for a tag. The type of the argument decides which
  // of them Read or Write receives, so it must match the member function's parameter exactly.
  HRESULT GetSymbol(QORDrwSymbol& symbol) override { return Read(&Text::GetSymbol, symbol); }
  HRESULT SetSymbol(const QORDrwSymbol& symbol) override { return Write(&Text::SetSymbol, symbol); }
  HRESULT GetSymbol(QORUnicodeString& tag) override { return Read(&Text::GetSymbol, tag); }
  HRESULT SetSymbol(const QORUnicodeString& tag) override { return Write(&Text::SetSymbol, tag); }
  HRESULT GetScaleMode(QORDrwScaleMode& mode) override { return Read(&Text::GetScaleMode, mode); }
  HRESULT SetScaleMode(const QORDrwScaleMode& mode) override { return Write(&Text::SetScaleMode, mode); }
  HRESULT GetTextBoxDisplay(QORDftTextBoxDisplay& display) override { return Read(&Text::GetTextBoxDisplay, display); }
  HRESULT SetTextBoxDisplay(const QORDftTextBoxDisplay& display) override {
    return Write(&Text::SetTextBoxDisplay, display);
  }
  // S_OK also without members, and nothing happens.
  HRESULT GetBlankingMode(QORDrwBlankingMode& mode) override {
    // Doesn't use Read, which differs in two ways: it passes Unable::Skip for members that can't
    // answer, and it gives E_FAIL for a system without members.
    return WithMembers(
        [&](auto& members) {
          return ReadCommonValue<Text>(members, Unable::Report, std::mem_fn(&Text::GetBlankingMode), mode);
        },
        S_OK);
  }
  HRESULT SetBlankingMode(const QORDrwBlankingMode& mode) override {
    // Bypasses Write for the same two reasons as the getter.
    return WithMembers(
        [&](auto& members) {
          return TellMembers<Text>(members, Unable::Report, [&](Text& member) { return member.SetBlankingMode(mode); });
        },
        S_OK);
  }

 private:
  template <class Call>
  HRESULT WithMembers(Call call, HRESULT withoutAny = E_FAIL) {
    // The common way in for the text properties. A failed listing is returned as it is, an empty
    // system gives withoutAny, and otherwise the result is that of the call. The calls can thus
    // count on at least one member.
    QORListValQORBaseUnknown_var members;
    const HRESULT listed = ListMembers(GetImpl(), members);
    if (FAILED(listed)) return listed;
    return members.Size() ? call(members) : withoutAny;
  }
  template <class Ask>
  HRESULT AskFirst(Ask ask) {
    // The list counts from 1, so this is the first member; WithMembers has made sure that there is
    // one.
    return WithMembers([&](auto& members) { return ask(*QORIDrwTextProperties_var(members[1])); });
  }
  // Takes one or several values, such as the four of a colour, and passes them on by reference, so
  // that the result lands in the caller's variables.
  template <class... Value>
  HRESULT Read(HRESULT (Text::*get)(Value&...), Value&... values) {
    return WithMembers(
        [&](auto& members) { return ReadCommonValue<Text>(members, Unable::Skip, std::mem_fn(get), values...); });
  }
  template <class... Value>
  HRESULT Write(HRESULT (Text::*set)(const Value&...), const Value&... values) {
    // Each member that is told gets the same values; they are captured by reference, which holds
    // because Tell finishes before Write returns.
    return Tell([&](Text& member) { return (member.*set)(values...); });
  }
  template <class Call>
  HRESULT Tell(Call call) {
    return WithMembers([&](auto& members) { return TellMembers<Text>(members, Unable::Skip, call); });
  }
};
QOR_BOA(QORDrwDimSysTextProperties, QORIDrwTextProperties)

// ------------------------------------------------------------------------------------------------------------------
// Numbers

// A read ends at the first member that has another value, which gives S_DEFAULTED and the value for "none", and at the
// first one that doesn't answer S_OK. A write ends at the first one that refuses: those before it keep the new value.
class QORDrwDimSystemNumProperties : public QORImplements<QORIDrwNumericalProperties> {
  // Unlike the text properties above, these go through the members in loops of their own, Read and
  // Write, since each call also carries the kind of number it is about.
  QOR_CLASS(QORDrwDimSystemNumProperties, QORIDrwNumericalProperties, QORInterfaceExtension, "DrwDimSystem")
  using Numbers = QORIDrwNumericalProperties;

 public:
  HRESULT SetNumericalDescription(NumPropType kind, const QORUnicodeString& name) override {
    return Write(&Numbers::SetNumericalDescription, kind, name);
  }
  HRESULT GetNumericalDescription(NumPropType kind, QORUnicodeString& name) override {
    // The empty string is what the caller gets when the members have different descriptions.
    return Read(&Numbers::GetNumericalDescription, kind, name, QORUnicodeString());
  }
  // Not offered for a system: the list stays as the caller passed it.
  HRESULT GetListOfAvailableDescriptions(NumPropType, QORListValQORUnicodeString&) override { return E_NOTIMPL; }
  HRESULT SetPrecision(NumPropType kind, const double& precision) override {
    return Write(&Numbers::SetPrecision, kind, precision);
  }
  HRESULT GetPrecision(NumPropType kind, double& precision) override {
    // Members with different precisions give 0.0 together with S_DEFAULTED; the result has to be
    // looked at to tell this from a precision they share.
    return Read(&Numbers::GetPrecision, kind, precision, 0.0);
  }
  HRESULT SetNbFactor(NumPropType kind, int count) override { return Write(&Numbers::SetNbFactor, kind, count); }
  HRESULT GetNbFactor(NumPropType kind, int& count) override { return Read(&Numbers::GetNbFactor, kind, count, 0); }
  HRESULT SetRestDisplayType(NumPropType kind, int type) override {
    return Write(&Numbers::SetRestDisplayType, kind, type);
  }
  HRESULT GetRestDisplayType(NumPropType kind, int& type) override {
    // The value for "none" is 1 here, not 0 as for the factor, so members that differ are shown as
    // decimal.
    constexpr int decimal = 1;
    return Read(&Numbers::GetRestDisplayType, kind, type, decimal);
  }

 private:
  // One that has no numbers is reported.
  static QORIDrwNumericalProperties_var GetNumbers(const QORBaseUnknown_var& member) {
    // Returns null after the report; Read and Write turn that into E_FAIL and stop there.
    const QORIDrwNumericalProperties_var numbers = member;
    if (!numbers) AnnReport("This element doesn't adhere to QORIDrwNumericalProperties");
    return numbers;
  }

  // The first member's value goes straight into common, and the others are compared with it. With
  // precisions of 0.01, 0.01, 0.1 and 0.01 the third differs: common becomes 0.0, the result is
  // S_DEFAULTED and the fourth isn't asked. If a later member fails instead, common keeps the
  // first one's value.
  template <class Value>
  HRESULT Read(HRESULT (Numbers::*get)(NumPropType, Value&), NumPropType kind, Value& common, const Value& none) {
    QORListValQORBaseUnknown_var members;
    if (FAILED(ListMembers(GetImpl(), members))) return E_FAIL;
    // A system without members counts as one without a common value, but common isn't touched
    // here: it keeps what the caller put in.
    if (!members.Size()) return S_DEFAULTED;
    HRESULT result = (*QORIDrwNumericalProperties_var(members[1]).*get)(kind, common);
    for (int i = 2; result == S_OK && i <= members.Size(); ++i) {
      const QORIDrwNumericalProperties_var member = GetNumbers(members[i]);
      if (!member) return E_FAIL;
      Value value = none;
      result = (*member.*get)(kind, value);
      // Continuing doesn't always mean another round: the loop condition lets only S_OK go on, so
      // a failure, or another success code with an equal value, ends the loop and is returned.
      if (FAILED(result) || value == common) continue;
      common = none;
      return S_DEFAULTED;
    }
    return result;
  }
  // Set is left open because the setters take their value in different ways, an int by value and a
  // name or precision by reference.
  template <class Set, class Value>
  HRESULT Write(Set set, NumPropType kind, const Value& value) {
    QORListValQORBaseUnknown_var members;
    if (FAILED(ListMembers(GetImpl(), members))) return E_FAIL;
    // Remains the result when there are no members: writing to an empty system succeeds, while
    // reading from it gives S_DEFAULTED.
    HRESULT result = S_OK;
    // If the third of five members refuses, the first two have the new value, the last two keep
    // theirs, and the refusal is returned. Nothing is rolled back, so a caller that gets a failure
    // must expect the members to differ.
    for (int i = 1; SUCCEEDED(result) && i <= members.Size(); ++i) {
      const QORIDrwNumericalProperties_var member = GetNumbers(members[i]);
      result = member ? (*member.*set)(kind, value) : E_FAIL;
    }
    return result;
  }
};
QOR_BOA(QORDrwDimSystemNumProperties, QORIDrwNumericalProperties)
