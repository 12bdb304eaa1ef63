// Copy and paste of a drafting element whose connectors decide whether it can be copied: all of them carry what they
// measure along (as numbers or a technological link), or none does. An element with some of either kind stays behind.
#pragma once

#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnotationCCPAdapter.h"

class QORDrwElementCCP : public QORDrwAnnotationCCPAdapter {
 public:
  HRESULT DoPostProcessUpdate(QORBaseUnknown_Associations&, const QORFormat*, QORListValQORBaseUnknown_var*,
                              int) override {
    return S_OK;
  }
  HRESULT DoPostProcessBoundaryExtract(QORListValQORBaseUnknown_var& boundary,
                                       const QORListValQORBaseUnknown_var* objects, const QORFormat* format,
                                       int inClipboard) const override;
  HRESULT DoIsolate() override { return S_OK; }
};
