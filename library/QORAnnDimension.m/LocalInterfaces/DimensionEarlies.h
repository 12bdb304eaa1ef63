// The three early objects of a dimension: how they start, and how an instance takes over the values of its reference.
#pragma once

#include "interfaces/lifecycle.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimStyleParameters.h"

// Declares the facets that a new early object has at once.
class QORDrwDimEarlyEmulator : public QOROsmEarlyEmulator {
 public:
  explicit QORDrwDimEarlyEmulator(const char* lateType);
  void OnCreate(QORBaseUnknown* early) override;

 private:
  const char* lateType_;
};

// Copies every value that the reference has, facet by facet; the early objects below follow their own references. What
// the measured constraint is stays with the instance.
class QORDrwDimEarlySynchronizeAdapter : public QORImplements<QORISpecSynchronize> {
  QOR_CLASS(QORDrwDimEarlySynchronizeAdapter, QORISpecSynchronize, QORInterfaceExtension)
 public:
  HRESULT Synchronize() override;  // S_OK without a reference, too

 protected:
  virtual const std::vector<DimFacet>& ListSynchronizedFacets() const = 0;
};

class QORDrwDimensionEarlySynchronize : public QORDrwDimEarlySynchronizeAdapter {
  QOR_CLASS(QORDrwDimensionEarlySynchronize, QORDrwDimEarlySynchronizeAdapter, QORInterfaceExtension,
            "QORDrwDimensionEarly")
  const std::vector<DimFacet>& ListSynchronizedFacets() const override { return GetDimFacets("QORDrwDimensionEarly"); }
};
class QORDrwDimLinesEarlySynchronize : public QORDrwDimEarlySynchronizeAdapter {
  QOR_CLASS(QORDrwDimLinesEarlySynchronize, QORDrwDimEarlySynchronizeAdapter, QORInterfaceExtension,
            "QORDrwDimLinesEarly")
  const std::vector<DimFacet>& ListSynchronizedFacets() const override { return GetDimFacets("QORDrwDimLinesEarly"); }
};
class QORDrwDimValueEarlySynchronize : public QORDrwDimEarlySynchronizeAdapter {
  QOR_CLASS(QORDrwDimValueEarlySynchronize, QORDrwDimEarlySynchronizeAdapter, QORInterfaceExtension,
            "QORDrwDimValueEarly")
  const std::vector<DimFacet>& ListSynchronizedFacets() const override { return GetDimFacets("QORDrwDimValueEarly"); }
};

// Where patterns are kept, outside of all documents.
const QORIContainer_var& GetPatternContainer();

// New early objects of one type start alike. The first one is written value by value and kept;
// the others are copies of it.
class DimEarlyPattern {
 public:
  using Write = HRESULT (*)(const QORIEarlySpec_var& early);
  DimEarlyPattern(const char* type, Write write) : type_(type), write_(write) {}
  QORIEarlySpec_var Copy(const QORIContainer_var& container);  // null, and a report: it can't be made

 private:
  const char* type_;
  Write write_;
  QORISpecObject_var pattern_;
};
