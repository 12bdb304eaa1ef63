// Watches what one link of a connector leads to, and puts the connector out of date when that changes.
//
// A change is also noticed when it happened while one of the two documents was closed: the connector stores the update
// stamp that its target had when it was last computed.
#pragma once

#include <vector>

#include "host/features/document.h"
#include "host/features/events.h"

class QORDrwConnectorFeat;

class QORDbiASyncUpdateListener : public QORLoadModeListenerAdapter {
  QOR_CLASS(QORDbiASyncUpdateListener, QORLoadModeListenerAdapter, QORImplementation)
 public:
  // The attributes of the link and of the stamp. The connector must live until Detach.
  QORDbiASyncUpdateListener(QORDrwConnectorFeat& connector, const QORUnicodeString& link, const char* timeStamp)
      : connector_(&connector), link_(link), timeStamp_(timeStamp) {}

  const QORUnicodeString& GetLink() const { return link_; }
  // Follows what the link leads to now. S_OK too while it waits for the target's document. E_FAIL: nothing is there.
  HRESULT Activate();
  bool IsUpToDate();    // the target is as it was at the last SetTimeStamp, or in a closed document
  void SetTimeStamp();  // the connector was just computed
  void LinkChanged();   // told by the connector
  void Detach();        // hears no more, and must not be used again

  HRESULT ContainerLoaded(QORDocument* document, QORIContainer* container) override;

 private:
  void OnLoadContainerNotification(const char*, void*, QORNotification* notification, void*, int);

  QORBaseUnknown_var FindTarget();
  bool IsTargetUnloaded();
  void Follow(const QORBaseUnknown_var& target);
  void Forget();  // the target and what was waited for
  void OutdateIfChanged();
  int GetTargetStamp();

  QORDrwConnectorFeat* connector_;
  QORUnicodeString link_;
  const char* timeStamp_;
  QORBaseUnknown_var target_;
  std::vector<QORBaseUnknown_var> inputs_;  // whose changes put the connector out of date
  QORILoadMode_var loading_;                // of a document whose content isn't there yet
  int documentCookie_ = 0;
};

// Whether a link leads into a document of the older generation, which tells nobody of its changes.
bool IsLegacyModelLink(const QORISpecAttrAccess_var& connector, const QORISpecAttrKey_var& key);
