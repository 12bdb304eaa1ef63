#pragma once

#include "interfaces/text.h"

// A piece of the text of an annotation. What it says lies in a parameter. When the text names other parameters,
// "Length <L> mm", a formula drives that one: "Length "+a1+" mm".
class QORDrwSubText : public QORImplements<QORIDrwSubText> {
  QOR_CLASS(QORDrwSubText, QORIDrwSubText, QORInterfaceExtension, "DrwSubText")

 public:
  QORUnicodeString GetText(int mode) override;
  void SetText(const QORUnicodeString& text) override;
  // The text can name only these parameters; without any, all of the drawing.
  void SetTextWithVar(const QORUnicodeString& text, const QORListValQORISpecObject_var& parameters);

  QORINzkParm_var GetLitteralText() override;
  void SetLitteralText(QORINzkParm_var text) override;
  QORINzkRelation_var GetLitteralFormula() override;
  void SetLitteralFormula(QORINzkRelation_var formula) override;
  QORIDrwTextStyle_var GetTextStyle() override;
  void SetTextStyle(QORIDrwTextStyle_var style) override;
  QORIDrwAnnFrame_var GetFrame() override;
  void SetFrame(QORIDrwAnnFrame_var frame) override;
  int GetScoring() override;
  void SetScoring(int scoring) override;
  QORINzkParm_var FindVariable(const QORUnicodeString& name, QORListValQORISpecObject_var& candidates) override;

 private:
  // By a formula with this body, or the plain text where there are no inputs.
  void Say(const QORListValQORBaseUnknown_var& inputs, const QORUnicodeString& body, const QORUnicodeString& text);
  QORINzkParm_var FindVariable(const QORUnicodeString& name);  // of all in the drawing
  QORISpecObject_var GetPart(const char* attribute);
  void SetPart(const char* attribute, const QORISpecObject_var& part);
};
