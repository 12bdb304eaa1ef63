// Documents that are closed, for whoever needs what several of them tell.
#pragma once

#include <memory>
#include <vector>

#include "host/features/document.h"

// As long as it lives, all of them can be read like open ones.
class QORReadingClosedDocuments {
 public:
  QORReadingClosedDocuments();

 private:
  std::vector<std::unique_ptr<const QORDocument::Reading>> readings_;
};
