// What others ask about the features of parts without knowing their types.
#include "host/part/part.h"
#include "host/part/tool.h"

QORISpecObject_var QORMecModServices::GetHighestVisibleMechanicalTool(const QORISpecObject_var& feature) {
  return part::ToolOf(feature);
}

// Gives the same tool as the method above, but as a status: without a tool it is E_FAIL, and the
// output stays as it was.
HRESULT QORMecModServices::GetLastAbsorbingFeatureForPDF(const QORISpecObject_var& feature,
                                                         QORISpecObject_var& absorbing) {
  const QORISpecObject_var tool = part::ToolOf(feature);
  if (!tool) return E_FAIL;
  absorbing = tool;
  return S_OK;
}

HRESULT QORMmrSwitchModeServices::IsItASheetMetalPart(QORDocument* document, int& answer) {
  const QORISpecObject_var root = QORPartBuilder::GetRoot(document);
  if (!root) return E_FAIL;
  // Whatever number the field holds, the answer is 0 or 1.
  answer = QORFields(root).GetInt("SheetMetal") != 0;
  return S_OK;
}

// One number for the whole process: it stays until the next ForceNumView, whichever document is
// being worked on, and is 0 before the first.
static int forcedNumView = 0;
void QOREtiquetteServices::ForceNumView(int number) { forcedNumView = number; }
int QOREtiquetteServices::GetForcedNumView() { return forcedNumView; }
