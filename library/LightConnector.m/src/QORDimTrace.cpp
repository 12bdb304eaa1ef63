/*
 * Writes trace text and repeats it in a debug panel. Each dump method first calls its TraPut
 * counterpart, then hands that result and the same text to Echo, which writes to the panel only if
 * one is set and the trace is active.
 */
#include "library/LightConnector.m/PublicInterfaces/QORDimTrace.h"

#include <cstdio>

#include "library/LightConnector.m/PublicInterfaces/MFDebugEditorForDim.h"

// Shared by all traces; while it is null, nothing is repeated.
MFDebugEditorForDim* QORDimTrace::MFDebugForDimStaticPanelEditor_ = nullptr;

// Passes the trace's own result through unchanged, whether or not the panel got the text.
int QORDimTrace::Echo(int result, const std::string& text) const {
  if (MFDebugForDimStaticPanelEditor_ && IsActive()) MFDebugForDimStaticPanelEditor_->WriteDriver(text.c_str());
  return result;
}

namespace {

std::string Text(float value) {
  char text[32];
  // Six significant digits at most: 0.5 gives "0.5", and 1234567 gives "1.23457e+06".
  std::snprintf(text, sizeof text, "%g", static_cast<double>(value));
  return text;
}

}  // namespace

int QORDimTrace::Dump(const char* text) { return Echo(TraPut(text), text); }
int QORDimTrace::Dump(const char* text, int value) { return Echo(TraPut(text, value), text + std::to_string(value)); }
int QORDimTrace::DumpF(const char* text, float value) { return Echo(TraPutF(text, value), text + Text(value)); }
int QORDimTrace::DumpFLN(const char* text, float value) {
  // The panel receives plain text, so the line end has to be added here.
  return Echo(TraPutFLN(text, value), text + Text(value) + '\n');
}
int QORDimTrace::DumpLN(const char* text) { return Echo(TraPutLN(text), std::string(text) + '\n'); }
int QORDimTrace::DumpLN(const char* text, int value) {
  return Echo(TraPutLN(text, value), text + std::to_string(value) + '\n');
}

namespace {

QORDimTrace channels[] = {{"CntrBuild", "Traces for DrwConnector Build", QORTraceNamed},
                          {"CntrEval", "Traces for DrwConnector Evaluation", QORTraceNamed},
                          {"CntrFactory", "Traces for DrwConnector factory", QORTraceNamed},
                          {"CntrGN", "Traces for DrwConnector GN resolution", QORTraceNamed},
                          {"CntrLinks", "Traces for DrwConnector's links resolution", QORTraceNamed}};

}  // namespace

// Asked for from other modules, perhaps while they load.
QORDimTrace& QORDimTrace::OfDimensions() {
  // Built on the first call, so a module that asks while loading gets a finished trace whatever
  // the order of static initialisation.
  static QORDimTrace trace("FeatDimAnl", "Traces for FeatDim factory", QORTraceNamed);
  return trace;
}
