// Records of what was done to the legacy standard of a drawing, for the auto-save log. A record names its container, so
// that it can be found again in the drawing as it was last saved. A derived class says what is done again; its
// marshalling class derives from the template below and needs nothing more than QOR_CLASS and QOR_TIE.
#pragma once

#include "host/runtime/autosave.h"
#include "interfaces/legacy.h"
#include "interfaces/lifecycle.h"

class LegacyContainerModif : public QOROmbModification {
 public:
  LegacyContainerModif() = default;
  explicit LegacyContainerModif(QORBaseUnknown* legacyContainer);  // a closed one is reported, and can't be found again
  // Enters a record into the auto-save log, when that runs. A log that lacks one would bring another standard back: it
  // is dropped then, with the message, if any, in the error log.
  template <class Modif>
  static void Log(QORBaseUnknown* legacyContainer, const char* message = "") {
    if (QOROmbAutoSaveManager::QORAutoSaveRunning())
      Enter(QORVar<LegacyContainerModif>::Adopt(new Modif(legacyContainer)), message);
  }
  HRESULT Replay() override;  // E_UNEXPECTED: its document isn't open; E_FAIL: that has no such container

  QORUnicodeString storageName;  // of its document
  int elementNumber = 0;

 private:
  static void Enter(const QORVar<LegacyContainerModif>& record, const char* message);
  virtual HRESULT Redo(QORIAnnotationStandard* standard, const QORIContainer_var& drawingContainer) = 0;
};

template <class Modif>
class LegacyContainerModifMarshal : public QORImplements<QORMarshallableCorba> {
 public:
  int Marshal(int archive, int) override {
    const auto* modif = QORCast<Modif>(GetImpl());
    QORMarshal& items = GetMarshalArchive(archive);
    if (!items.Begin(Modif::ClassName())) return 0;
    items.WriteText(modif->storageName);
    items.WriteInt(modif->elementNumber);
    items.End();
    return 0;
  }
  QORBaseUnknown* Unmarshal(int archive, void*, int) override {
    QORMarshal& items = GetMarshalArchive(archive);
    auto modif = QORVar<Modif>::Adopt(new Modif);
    if (!items.Begin(Modif::ClassName()) || !items.ReadText(modif->storageName) || !items.ReadInt(modif->elementNumber))
      return nullptr;
    items.End();
    modif->AddRef();
    return modif;
  }
};
