/*
 * Base for records of a change to a drawing's legacy standard that can be logged and done again.
 * The constructor notes the document's storage name and the element number, Enter saves the
 * record, and Replay finds the standard again by these two and calls Redo on it.
 */
#include "library/QORAnnYqContainer.m/PublicInterfaces/LegacyContainerModif.h"

#include "host/drawing/drawing.h"
#include "host/features/document.h"
#include "host/legacy/model.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORTextBasicServices.h"

LegacyContainerModif::LegacyContainerModif(QORBaseUnknown* legacyContainer) {
  const QORILinkableObject_var linkable = legacyContainer;
  const TrivexEntity* entity = GetTrivexEntity(legacyContainer);
  QORDocument* document = linkable ? linkable->GetDocument() : nullptr;
  if (AnnMissing(entity) || AnnMissing(document)) return;
  // Both are stored or neither, since Replay needs the name and the number together.
  if (AnnFails(!document->StorageName().IsNull() && entity->GetJele() > 0)) return;
  storageName = document->StorageName();
  elementNumber = entity->GetJele();
}

void LegacyContainerModif::Enter(const QORVar<LegacyContainerModif>& record, const char* message) {
  auto* log = QOROmbAutoSaveManager::GetAutoSaveManager();
  // If the record can't be saved the log no longer holds all changes, so automatic saving is
  // switched off with the caller's message.
  if (AnnMissing(log) || SUCCEEDED(log->SaveToLogFile(record, -1))) return;
  AnnReport("Internal error");
  QOROmbAutoSaveManager::DesactivateAutoSave(message, 0);
}

HRESULT LegacyContainerModif::Replay() {
  // Documents without a name can't be told apart.
  QORDocument* document = storageName.IsNull() ? nullptr : QORDocument::FindOpenByStorage(storageName);
  if (AnnMissing(document)) return E_UNEXPECTED;
  QORListValQORBaseUnknown_var members;
  document->GetCompoundContainer()->ListMembers(QORIDrwAccessContainer::ClassName(), members);
  for (const QORIContainer_var drawingContainer : members) {
    const QORIAnnotationStandard_var standard = QORTextBasicServices::GetYqStandardOf(drawingContainer);
    const TrivexEntity* entity = GetTrivexEntity(standard);
    // The number identifies the standard among the document's drawing containers; the first match
    // decides the result.
    if (entity && entity->GetJele() == elementNumber) return Redo(standard, drawingContainer);
  }
  AnnReport("TrivexEntity not found !");
  return E_FAIL;
}
