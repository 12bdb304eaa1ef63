/*
 * Finds or makes the standard of a drawing, and replaces it by the content of a file. An import
 * reads the file into a tree of its own before it touches the drawing. It then lets the import
 * operations act on the old content, swaps the tree, writes name, parent and version on the
 * standard, and lets the operations act again.
 */
#include "host/standard/manager.h"

#include <memory>

#include "host/features/bring_up_to_date.h"
#include "host/features/undo.h"
#include "host/standard/tree.h"
#include "host/standard/values.h"
#include "interfaces/text.h"

class QORDftStandardManagerExt : public QORImplements<QORIDftStandardManager> {
  QOR_CLASS(QORDftStandardManagerExt, QORBaseUnknown, QORCodeExtension, "QORDrwCont", "QORZphCont", "QORPrtCont")

 public:
  HRESULT GetCurrentStandard(QORIDftStandard** standard) override {
    if (!standard) return E_INVALIDARG;
    const QORIContainer_var drawing = GetImpl();
    const QORIDftStandard_var answer = QORGetStandardFeature(drawing, QORIfMissing::Make);
    *standard = answer;
    // A failure leaves null in the caller's pointer, since the assignment comes before this test.
    if (!answer) return E_FAIL;
    // The local pointer drops its own reference at the end, so the caller's is added here.
    answer->AddRef();
    return S_OK;
  }
};
QOR_TIE(QORDftStandardManagerExt, QORIDftStandardManager)

QORIDrwStandard_var QORDftStdImportOp::GetDrwStandard() const {
  return QORGetStandardFeature(drawing_, QORIfMissing::LeaveOut);
}

HRESULT QORImportStandard(QORIContainer* drawing, const QORUnicodeString& xmlPath, const QORUnicodeString& name,
                          const QORUnicodeString& parent, int resetLegacy) {
  auto content = std::make_unique<QORAnnStandardXMLParser>();
  const HRESULT decoded = content->DecodeXML(xmlPath, 1);
  if (FAILED(decoded)) return decoded;
  const QORISpecObject_var standard = QORGetStandardFeature(drawing, QORIfMissing::Make);
  if (!standard) return E_FAIL;

  QORBringUpToDate(drawing);  // or the new look would take over some of what waits, and not the rest
  // Undone in part, with an earlier step, it would give the annotations of that their former look back.
  const QORLaterStep ownStep(drawing);
  std::unique_ptr<QORDftStdImportOp> operations[2];
  if (const QORIAnnYqStdImportOpFactory_var factory = drawing)
    operations[0].reset(factory->CreateOperation(nullptr, resetLegacy));
  if (const QORIDftLegacyStdImportOpFactory_var factory = drawing) operations[1].reset(factory->CreateOperation());
  HRESULT result = S_OK;
  // Both rounds share one result: a failure of BeforeImport stays the answer even if AfterImport
  // fails too. A missing operation counts as done.
  const auto run = [&](HRESULT (QORDftStdImportOp::*step)()) {
    for (const auto& operation : operations) {
      const HRESULT done = operation ? (operation.get()->*step)() : S_OK;
      if (FAILED(done) && SUCCEEDED(result)) result = done;
    }
  };

  run(&QORDftStdImportOp::BeforeImport);
  // Asked for before the next line gives the content away, which leaves the pointer null.
  const int version = content->GetVersion();
  QORSetStandardTree(drawing, std::move(content));
  standard->AddAttribute("StandardName", tk_string, sp_NEUTRAL)->SetString(name);
  standard->AddAttribute("ParentName", tk_string, sp_NEUTRAL)->SetString(parent);
  standard->AddAttribute("Version", tk_integer, sp_NEUTRAL)->SetInt(version);
  QORForgetStandardValues(standard);
  run(&QORDftStdImportOp::AfterImport);
  return result;
}
