// The drafting standard of a drawing, and its import from a standard file.
#pragma once

#include "host/features/document.h"
#include "interfaces/standard.h"

// Answered by the containers of drawings and of parts, which have one for their annotations.
QOR_INTERFACE(QORIDftStandardManager)
class QORIDftStandardManager : public QORInterface<QORIDftStandardManager> {
 public:
  // One reference. The standard is made at the first call, empty and named "ANSI".
  virtual HRESULT GetCurrentStandard(QORIDftStandard** standard) = 0;
};

// Work that goes with an import. The drawing's container makes one operation for each of its import factories.
class QORDftStdImportOp {
 public:
  explicit QORDftStdImportOp(QORIContainer* drawing) : drawing_(drawing) {}
  virtual ~QORDftStdImportOp() = default;
  virtual HRESULT BeforeImport() = 0;  // the old content is still in place
  virtual HRESULT AfterImport() = 0;

  QORIContainer_var GetDftContainer() const { return drawing_; }
  QORIDrwStandard_var GetDrwStandard() const;  // null when there is none

 private:
  QORIContainer_var drawing_;
};

// Replaces the standard of a drawing by the content of a file, under a new name. A file that can't be read changes
// nothing. Once it is read, everything is done whatever the operations answer, and the result is their first failure.
// `resetLegacy` 1 puts the legacy standard back to its start.
HRESULT QORImportStandard(QORIContainer* drawing, const QORUnicodeString& xmlPath, const QORUnicodeString& name,
                          const QORUnicodeString& parent, int resetLegacy);

// Finds the line thicknesses and line types that hold for an element. The library makes the object; its creation is
// entered as "QORDrwGraphicStandardAccessInst" (QORNamedCreator).
class QORDrwGraphicStandardAccess {
 public:
  virtual ~QORDrwGraphicStandardAccess() = default;
  // The paths of the two nodes, new[] and the caller's, and the values to read them with, with one reference.
  virtual HRESULT GetAccess(QORBaseUnknown* element, QORIStandardValue** values, char** thicknessNode,
                            char** linetypeNode) = 0;
};
