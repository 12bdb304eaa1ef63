/*
 * Turns the body of a formula into terms and back. The reader goes through the text once with a
 * single position that its methods move forward, and hands over each term before it looks for the
 * next "+". Writing puts in the escapes that reading takes out, so with the same input names a
 * written body gives the same terms again.
 */
#include "host/knowledge/formula_body.h"

#include <algorithm>

namespace {

// Reads a body term by term.
class BodyReader {
 public:
  BodyReader(const QORUnicodeString& body, const std::vector<QORUnicodeString>& inputNames)
      : body_(body), inputNames_(inputNames) {}

  bool Read(std::vector<QORFormulaTerm>& terms) {
    do {
      QORFormulaTerm term;
      SkipBlanks();
      if (!ReadTerm(term)) return false;
      terms.push_back(term);
      SkipBlanks();
    } while (Take('+'));
    // Anything left behind the last term fails the whole body: "a1 a2" stops at the second a. An
    // empty body fails sooner, as one term must be there.
    return next_ == body_.GetLength();
  }

 private:
  bool Take(char16_t wanted) {
    if (body_[next_] != wanted || next_ >= body_.GetLength()) return false;
    ++next_;
    return true;
  }
  void SkipBlanks() {
    while (Take(' ')) {
    }
  }
  bool ReadTerm(QORFormulaTerm& term) {
    if (Take('"')) return ReadText(term.text);
    if (Take('`')) return ReadName(term.input);
    return Take('a') && ReadNumber(term.input);
  }
  bool ReadText(QORUnicodeString& text) {
    while (next_ < body_.GetLength()) {
      if (Take('"')) return true;
      // A backslash is an escape only before " or another backslash. In "M\x" it stays part of the
      // text.
      const bool isEscape = body_[next_] == '\\' && (body_[next_ + 1] == '\\' || body_[next_ + 1] == '"');
      if (isEscape) ++next_;
      text += body_[next_++];
    }
    return false;
  }
  bool ReadName(int& input) {
    QORUnicodeString name;
    while (true) {
      if (next_ >= body_.GetLength()) return false;
      // Of two marks in a row the first is taken and the second goes into the name: `A``B` gives
      // A`B.
      if (Take('`') && body_[next_] != '`') break;
      name += body_[next_++];
    }
    const auto found = std::find(inputNames_.begin(), inputNames_.end(), name);
    input = static_cast<int>(found - inputNames_.begin()) + 1;
    return found != inputNames_.end();
  }
  bool ReadNumber(int& input) {
    // Digits are read only until the number is above the count, so a long row of them can't
    // overflow. With 12 inputs, a1234 stops at 123 and fails, as a0 does.
    const int count = static_cast<int>(inputNames_.size());
    while (body_[next_] >= '0' && body_[next_] <= '9' && input <= count) input = 10 * input + (body_[next_++] - '0');
    return input >= 1 && input <= count;
  }

  const QORUnicodeString& body_;
  const std::vector<QORUnicodeString>& inputNames_;
  int next_ = 0;
};

// Text between two marks, in which each character that means something has the escape in front.
QORUnicodeString Quote(const QORUnicodeString& text, char16_t mark, char16_t escape) {
  QORUnicodeString quoted = mark;
  for (const char16_t unit : text.View()) {
    if (unit == mark || unit == escape) quoted += escape;
    quoted += unit;
  }
  return quoted + mark;
}

}  // namespace

bool QORReadFormulaBody(const QORUnicodeString& body, const std::vector<QORUnicodeString>& inputNames,
                        std::vector<QORFormulaTerm>& terms) {
  return BodyReader(body, inputNames).Read(terms);
}

QORUnicodeString QORWriteFormulaBody(const std::vector<QORFormulaTerm>& terms,
                                     const std::vector<QORUnicodeString>* inputNames) {
  QORUnicodeString body;
  for (const QORFormulaTerm& term : terms) {
    // Even an empty text is written as two quotes, so the body is empty only before the first
    // term.
    if (!body.IsNull()) body += "+";
    if (term.input && inputNames) {
      body += Quote((*inputNames)[term.input - 1], '`', '`');
    } else if (term.input) {
      body += "a" + QORUnicodeString::FromNum(term.input);
    } else {
      body += Quote(term.text, '"', '\\');
    }
  }
  return body;
}
