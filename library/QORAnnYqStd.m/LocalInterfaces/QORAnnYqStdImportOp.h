#pragma once

#include "host/standard/manager.h"

// Brings the legacy standard of a drawing in line with the drafting standard that was imported into it.
class QORAnnYqStdImportOp : public QORDftStdImportOp {
 public:
  enum Mode { Upgrade = 0, ResetFirst = 1 };
  QORAnnYqStdImportOp(QORIContainer* drawing, int mode) : QORDftStdImportOp(drawing), mode_(mode) {}

  HRESULT BeforeImport() override { return S_OK; }
  HRESULT AfterImport() override;

 private:
  int mode_;
};
