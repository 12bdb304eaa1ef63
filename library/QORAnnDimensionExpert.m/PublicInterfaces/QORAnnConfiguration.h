// Under which version of the library an annotation is computed, and how exactly.
#pragma once

#include "host/drawing/records.h"
#include "host/runtime/object.h"

class QORSoftwareConfiguration;

// An annotation that an older version built is computed the way it was then: where a behaviour changed, ask IsEffective
// with the version of the change.
class QORAnnConfiguration {
 public:
  // A version below 0 stands for the current one. The client type tells who computes: some analyses treat any other
  // than 0 apart. Zero dimension: whether a dimension may measure 0; the environment switch QOR_ZERODIM, read while the
  // library loads, allows it for the current version too.
  explicit QORAnnConfiguration(int version = -1, int clientType = 0, int zeroDimension = 0);

  int GetVersion() const { return version_; }
  int GetClientType() const { return clientType_; }
  int IsNullDimAvailable() const { return zeroDimension_; }
  unsigned char IsEffective(int level) const { return level <= version_; }
  // Of the modeler's operators. Copies share it; not counted.
  QORSoftwareConfiguration* GetPXMConfig() const { return software_; }

  // The software configurations don't count.
  unsigned char IsIdentical(const QORAnnConfiguration& other) const;

  static const QORAnnConfiguration AnnGvqConfig;             // for work on no annotation in particular
  static const QORAnnConfiguration AnnGvqConfigWithZeroDim;  // the same where a dimension may measure 0

 private:
  int version_, clientType_, zeroDimension_;
  QORVar<QORSoftwareConfiguration> software_;
};

enum QORAnnToleranceType : int {
  AnnInfinity = DrwInfinity,
  AnnLength = DrwLength,
  AnnNumeric = DrwNumeric,
  AnnAngular = DrwAngular
};
constexpr double GetAnnTolerance(int kind) { return kind >= 0 && kind <= 5 ? GetDrwTolerance(kind) : 0.0; }

// Whether faces of no known kind may be measured by their projection: the environment switch DIM_ON_COMPLEX_SURFACE.
extern const bool AnnDimOnComplexSurface;
