// Base of everything that answers QORIDrwDimFormat: how a number is written.
//
// A format follows a numerical display of the drawing's legacy standard by its name, and holds what was chosen beside
// it. A derived class stores these fields; the base checks and completes what is set, and derives the rest.
#pragma once

#include <memory>

#include "host/math/units.h"
#include "interfaces/text.h"

class QORDrwNumDispDescr;

class QORDrwDimFormatAdapter : public QORImplements<QORIDrwDimFormat> {
 public:
  HRESULT GetFormatDisplayUnit(int& unit) override;  // 255: no code fits
  HRESULT GetAvailableFormatDisplayFactor(int& count) override;
  // E_INVALIDARG, and nothing stored, for what the standard doesn't know. A new name or unit shows one part again.
  HRESULT SetFormatName(const QORUnicodeString& name) override;
  HRESULT SetFormatUnit(int unit) override;
  HRESULT SetFormatPrecision(double precision) override;  // rounded to millionths, of which it has at least one
  HRESULT SetFormatType(int type) override;
  HRESULT SetFormatDisplayFactor(int factor) override;

  int GetLabel(QORUnicodeString& name) override { return GetFormatName(name) == S_OK; }
  int GetUnit() override;
  int GetDisplayUnit() override;
  double GetPrecision() override;
  int GetType() override;
  int GetDisplayFactor() override;
  void SetLabel(QORUnicodeString name) override { SetFormatName(name); }
  void SetDisplayFactor(int factor) override { SetFormatDisplayFactor(factor); }
  void SetType(int type) override { SetFormatType(type); }
  void SetPrecision(double precision) override { SetFormatPrecision(precision); }
  void SetUnit(int unit) override { SetFormatUnit(unit); }

  static const QORUnitOfValues* FindUnit(int code);   // null: there is none
  static const char* GetDescrNameFromUnit(int unit);  // the description that it has by default; empty: it is unknown

 protected:
  // Null: the standard has none of that name, or can't be reached.
  virtual std::unique_ptr<QORDrwNumDispDescr> DoGetDescriptionFromName(const QORUnicodeString& name);
  virtual std::unique_ptr<QORDrwNumDispDescr> DoGetDescription();               // the one that the format follows
  virtual QORISpecObject_var DoGetFeature();                                    // whose drawing has the standard
  virtual HRESULT GetAnnotationStandard(QORIAnnotationStandard_var& standard);  // E_FAIL in the clipboard

  // Store one field.
  virtual HRESULT DoSetDisplayFactor(const int& factor) = 0;
  virtual HRESULT DoSetName(const QORUnicodeString& name) = 0;
  virtual HRESULT DoSetUnit(const int& unit) = 0;
  virtual HRESULT DoSetPrecision(const double& precision) = 0;
  virtual HRESULT DoSetType(const int& type) = 0;

  static int GetUnitFromDescr(const QORDrwNumDispDescr& description);  // the one that it counts in; 255: no code fits

 private:
  HRESULT SetFormatName(const QORUnicodeString& name, bool adjustUnit);
};
