// A document with one container, and short ways to features in it.
#pragma once

#include <gtest/gtest.h>

#include "host/features/document.h"
#include "host/features/feature.h"
#include "host/features/feature_types.h"
#include "host/features/spec_object.h"

// Gives each test a document with a container of its own, set up in the constructor so that
// members of derived fixtures can already create features in it.
class FeatureTest : public testing::Test {
 protected:
  FeatureTest() : container(AddDocument("QORDrawing", "drawing")) {}

  // Static, so that the constructor can call it to initialise `container`, which is const; tests
  // can also call it for further documents.
  static QORIContainer_var AddDocument(const char* type, const char* storageName) {
    QORDocument* document = QORDocument::Create(type, storageName);
    const auto made = QORIContainer_var::Adopt(new QORFeatureContainer("QORDrwCont", document));
    document->AddContainer(made);
    return made;
  }

  QORISpecObject_var Create(const char* type, const char* name = "") const {
    return QORFeatureCatalog::Create(type, container, name);
  }

  const QORIContainer_var container;
};

inline int UpToDate(const QORISpecObject_var& feature) { return feature->IsUpToDate(nullptr); }
