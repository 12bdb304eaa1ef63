// Base of objects that answer dimension properties: offers none, and takes over those of others.
#pragma once

#include "interfaces/standard.h"

class QOR_EXPORT QORDrwExtIDimensionProperties : public QORImplements<QORIDrwDimensionProperties> {
  QOR_CLASS(QORDrwExtIDimensionProperties, QORBaseUnknown, QORImplementation)

 public:
  HRESULT Refresh(const QORDrwRefreshContext&) override { return E_NOTIMPL; }
  HRESULT GetDimensionLineRepresentation(QORDrwDimLineRep&) override { return E_NOTIMPL; }
  HRESULT SetDimensionLineRepresentation(QORDrwDimLineRep) override { return E_NOTIMPL; }
  HRESULT GetToleranceFormat(QORUnicodeString&, QORUnicodeString&) override { return E_NOTIMPL; }
  HRESULT SetToleranceFormat(const QORUnicodeString&, const QORUnicodeString&) override { return E_NOTIMPL; }
  HRESULT GetToleranceValue(double&, double&, double&, double&) override { return E_NOTIMPL; }
  HRESULT GetToleranceValue(QORUnicodeString&, QORUnicodeString&, QORUnicodeString&, QORUnicodeString&) override {
    return E_NOTIMPL;
  }
  HRESULT SetToleranceValue(double, double, double, double) override { return E_NOTIMPL; }
  HRESULT SetToleranceValue(const QORUnicodeString&, const QORUnicodeString&, const QORUnicodeString&,
                            const QORUnicodeString&) override {
    return E_NOTIMPL;
  }
  HRESULT GetNumericalDisplayFormat(QORUnicodeString&, QORUnicodeString&) override { return E_NOTIMPL; }
  HRESULT SetNumericalDisplayFormat(const QORUnicodeString&, const QORUnicodeString&) override { return E_NOTIMPL; }
  HRESULT GetPrecision(double&, double&) override { return E_NOTIMPL; }
  HRESULT SetPrecision(double, double) override { return E_NOTIMPL; }
  // Copies each property that the source has. E_FAIL: one could not be read, or not be set; the others were copied.
  HRESULT SetValue(const QORIDrwDimensionProperties_var& source) override;
};
