/*
 * Binds the test kinds to their interfaces and registers their feature types once, during static
 * initialisation of the program.
 */
#include "tests/annotation_adapters/test_kinds.h"

QOR_BOA(TestTarget, QORIDrwDatumTarget)
QOR_BOA(TestRough, QORIDrwRough)
QOR_BOA(TestFrame, QORIDrwGDT)

static const bool typesAreKnown = [] {
  QORFeatureCatalog::AddType("TestTarget", "DrwDatumTarget", "");
  QORFeatureCatalog::AddType("TestRough", "DrwSimpleText", "");
  QORFeatureCatalog::AddType("TestFrame", "DrwGDT", "");
  return true;
}();
