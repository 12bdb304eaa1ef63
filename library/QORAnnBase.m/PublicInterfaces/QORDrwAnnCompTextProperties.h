// The text properties of an annotation with text: its font is that of its text style, its frame the one around all of
// it. The kinds of annotation derive from it and add their own.
#pragma once

#include "interfaces/text.h"

class QORDrwAnnCompTextProperties : public QORDrwExtITextProperties {
  QOR_CLASS(QORDrwAnnCompTextProperties, QORIDrwTextProperties, QORInterfaceExtension, "DrwAnnotationComponent")

 public:
  HRESULT SetValue(const QORIDrwTextProperties_var& source) override;
  HRESULT GetFontName(QORUnicodeString& name) override;
  HRESULT SetFontName(const QORUnicodeString& name) override;
  HRESULT GetFontSize(double& size) override;
  HRESULT SetFontSize(const double& size) override;
  HRESULT GetFontColor(unsigned& red, unsigned& green, unsigned& blue, unsigned& alpha) override;
  HRESULT SetFontColor(const unsigned& red, const unsigned& green, const unsigned& blue,
                       const unsigned& alpha) override;
  HRESULT GetColor(unsigned& red, unsigned& green, unsigned& blue, unsigned& alpha) override;
  HRESULT SetColor(const unsigned& red, const unsigned& green, const unsigned& blue, const unsigned& alpha) override;
  HRESULT GetBold(unsigned char& bold) override;
  HRESULT SetBold(const unsigned char& bold) override;
  HRESULT GetItalic(unsigned char& italic) override;
  HRESULT SetItalic(const unsigned char& italic) override;
  HRESULT GetFrameType(QORDrwFrameType& type) override;
  HRESULT SetFrameType(const QORDrwFrameType& type) override;
  HRESULT GetFrameName(QORUnicodeString& name) override;
  HRESULT SetFrameName(const QORUnicodeString& name) override;
  HRESULT GetTextBoxDisplay(QORDftTextBoxDisplay& display) override;
  HRESULT SetTextBoxDisplay(const QORDftTextBoxDisplay& display) override;

 private:
  QORIDrwTextStyle_var GetStyle();  // null: it has none
  QORIDrwAnnFrame_var MakeFrame();  // the frame of the annotation, made when it has none yet
};
