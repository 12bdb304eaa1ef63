// Watches what one link of a connector leads to, and puts the connector out of date when that changes.
//
// A change is also noticed when it happened while one of the two documents was closed: the connector stores the update
// stamp that its target had when it was last computed.
#pragma once

#include <vector>

#include "host/features/document.h"

class QORDbiASyncUpdateListener;
class QORDrwConnectorFeat;

class WatchedLink {
 public:
  // The attributes of the link and of the stamp, by names that last.
  WatchedLink(QORDrwConnectorFeat& connector, const char* link, const char* timeStamp);
  WatchedLink(const WatchedLink&) = delete;
  ~WatchedLink() { Forget(); }

  const char* GetLink() const { return link_; }
  const QORISpecAttrKey_var& GetKey() const { return key_; }  // of the link
  // Follows what the link leads to now. S_OK too while it waits for the target's document. E_FAIL: nothing is there.
  HRESULT Activate();
  bool IsUpToDate();    // the target is as it was at the last SetTimeStamp, or in a closed document
  void SetTimeStamp();  // the connector was just computed
  void LinkChanged();   // told by the connector

 private:
  friend QORDbiASyncUpdateListener;

  QORBaseUnknown_var FindTarget();
  bool IsTargetUnloaded();
  void Follow(const QORBaseUnknown_var& target);
  void Forget();  // the target and what was waited for
  void DocumentLoaded();
  int GetTargetStamp();

  QORDrwConnectorFeat& connector_;
  const char* link_;
  QORISpecAttrKey_var key_;
  const char* timeStamp_;
  QORBaseUnknown_var target_;
  std::vector<QORBaseUnknown_var> fathers_;     // of a product: whoever moves them moves it
  QORVar<QORDbiASyncUpdateListener> awaiting_;  // while the target isn't there yet
};

// Whether a link leads into a document of the older generation, which tells nobody of its changes.
bool IsLegacyModelLink(const QORISpecAttrAccess_var& connector, const QORISpecAttrKey_var& key);
