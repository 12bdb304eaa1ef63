// Dimensional constraints between the elements of a sketch, or of a part that a view shows.
#pragma once

#include "host/features/document.h"
#include "interfaces/lifecycle.h"

// A constraint answers it beside QORICst. Element numbers count from 1, values are in millimetres and degrees.
QOR_INTERFACE(QORIDimCst)
class QORIDimCst : public QORInterface<QORIDimCst> {
 public:
  virtual int GetCstType() = 0;  // QORCstKind
  // The outputs may be null, and so may the container, which otherwise leaves out elements that lie elsewhere.
  virtual HRESULT GetElements(const QORIContainer_var& container, QORBaseUnknown_var* first, QORBaseUnknown_var* second,
                              QORBaseUnknown_var* third) = 0;
  virtual HRESULT SetElement(int index, QORBaseUnknown_var element) = 0;
  virtual QORUnicodeString GetMode() = 0;
  virtual QORUnicodeString GetTypeText() = 0;
  virtual QORINzkParm_var GetParameter() = 0;
  virtual void GetParameters(QORListValQORBaseUnknown_var& parameters) = 0;  // of a chamfer: length, angle, length
  virtual QORBaseUnknown_var GetMeasuredObject() = 0;
  virtual int IsRadius() = 0;
  virtual int IsDiameter() = 0;
  virtual int GetAngleSector() = 0;
  virtual HRESULT GetFactor(int selector, int& factor) = 0;
  virtual int GetSetting() = 0;
  virtual void SetSetting(int setting) = 0;
};
