/*
 * Holds the settings that an analysis runs under: a version, a client type and a zero-dimension
 * flag. A negative version stands for the current one, and only then can the environment switch
 * zero dimensions on.
 */
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnConfiguration.h"

#include "host/runtime/system.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnComponentServices.h"

namespace {

bool IsZeroDimensionSwitchedOn() {
  // Read once and kept, so a later change of the environment has no effect. Being local, it is
  // ready even while the static configurations below are built.
  static const bool isSet = QORGetEnv("QOR_ZERODIM");  // first asked for by the configurations below
  return isSet;
}

// Channels of the analysis and the dimension experts.
const QORTrace traces[] = {{"AnnEval", "[AnnEval] ", QORTraceNamed},
                           {"AnnExpert", "[AnnExpert] ", QORTraceNamed},
                           {"AnnWire", "[AnnWire] ", QORTraceNamed},
                           {"CntrSection", "[CntrSection] ", QORTraceNamed},
                           {"CntrChoose", "[CntrChoose] ", QORTraceNamed}};

}  // namespace

const QORAnnConfiguration QORAnnConfiguration::AnnGvqConfig;
const QORAnnConfiguration QORAnnConfiguration::AnnGvqConfigWithZeroDim(-1, 0, 1);
const bool AnnDimOnComplexSurface = QORGetEnv("DIM_ON_COMPLEX_SURFACE");

QORAnnConfiguration::QORAnnConfiguration(int version, int clientType, int zeroDimension)
    : version_(version), clientType_(clientType), zeroDimension_(zeroDimension) {
  if (version < 0) {
    // Resolved before IsEffective is asked, which concerns this same object.
    version_ = QORDrwAnnComponentServices::GetCurrentAnnVersion();
    if (IsEffective(SinceZeroDimensions) && IsZeroDimensionSwitchedOn()) zeroDimension_ = 1;
  }
  software_ = QORVar<QORSoftwareConfiguration>::Adopt(new QORSoftwareConfiguration);
}

// software_ is left out, as the constructor gives each configuration an object of its own.
unsigned char QORAnnConfiguration::IsIdentical(const QORAnnConfiguration& other) const {
  return version_ == other.version_ && clientType_ == other.clientType_ && zeroDimension_ == other.zeroDimension_;
}
