// A channel of messages for developers, which also appear in the trace dialog while that is open.
#pragma once

#include "host/runtime/system.h"

class MFDebugEditorForDim;

class QORDimTrace : public QORTrace {
 public:
  using QORTrace::QORTrace;

  // Tells why dimensions can't be computed, under the name FeatDimAnl.
  static QORDimTrace& OfDimensions();

  // F writes a real number, LN ends the line. All answer 0.
  int Dump(const char* text);
  int Dump(const char* text, int value);
  int DumpF(const char* text, float value);
  int DumpFLN(const char* text, float value);
  int DumpLN(const char* text);
  int DumpLN(const char* text, int value);

  static MFDebugEditorForDim* MFDebugForDimStaticPanelEditor_;  // the dialog that shows them; null when there is none

 private:
  int Echo(int result, const std::string& text) const;
};
