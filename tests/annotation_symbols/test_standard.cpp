/*
 * Answers a standard's questions from an XML tree that the test fills, and registers the feature
 * type that carries these answers. Paths come without "Root.", which is put in front here. The
 * numeric getters convert what GetStringValue finds, so the three share one way of lookup. Fill
 * sets name and version and, if asked, loads default content and upgrades it.
 */
#include "tests/annotation_symbols/test_standard.h"

#include "library/QORAnnYqStd.m/LocalInterfaces/UpgradeSteps.h"

QOR_TIE(TestStandardContent, QORIDftStandard, QORIDftElementWithStandard)

static const bool theTypeIsKnown = [] {
  QORFeatureCatalog::AddType("TestStandard", "DrwStandard", "");
  return true;
}();

HRESULT TestStandardContent::GetParameterType(const char* path, int* type, int* count) {
  const StandardNode node(tree.GetNodeWithPath(QORUnicodeString("Root.") + path));
  if (!node || node->GetNumOfNode() == 0) return E_FAIL;
  *type = 8;
  if (count) *count = node->GetNumOfNode();
  return S_OK;
}

// Tries a field of a record first, with indices from 1: "Frames.Type" with index 2 is Type in the
// second record of Root.Frames. Otherwise the whole path is read as a single value, whatever the
// index.
HRESULT TestStandardContent::GetStringValue(const char* path, int index, QORUnicodeString& value) {
  const std::string whole = std::string("Root.") + path;
  const std::size_t point = whole.rfind('.');
  const StandardNode list(tree.GetNodeWithPath(whole.substr(0, point)));
  const StandardNode record(list ? list->GetNode(index - 1) : nullptr);
  if (const StandardValue field(record ? record->GetValueByName(whole.substr(point + 1)) : nullptr); field) {
    value = field->GetValue();
    return S_OK;
  }
  value = tree.GetValueWithPath(whole);
  if (!value.IsNull()) return S_OK;
  value = "XXX";
  return E_FAIL;
}
HRESULT TestStandardContent::GetDoubleValue(const char* path, int index, double* value) {
  *value = 0;
  QORUnicodeString text;
  return SUCCEEDED(GetStringValue(path, index, text)) && text.ConvertToNum(*value) ? S_OK : E_FAIL;
}
HRESULT TestStandardContent::GetIntegerValue(const char* path, int index, int* value) {
  *value = 0;
  QORUnicodeString text;
  return SUCCEEDED(GetStringValue(path, index, text)) && text.ConvertToNum(*value) ? S_OK : E_FAIL;
}
HRESULT TestStandardContent::GetThicknessIndex(double millimetres, int* index) {
  *index = static_cast<int>(10 * millimetres);
  return S_OK;
}

void StandardTest::Fill(const char* parentName, int version, int defaultContent) {
  content.parentName = parentName;
  content.version = version;
  QORIDftAnnDataFromStd_var(standard)->ResetCache();
  if (!defaultContent) return;
  content.tree.DecodeXML(QORAnnStandardXMLParser().SaveInText(), 0);
  Add({"Dimension.TXTLeaderGap:float:2.5", "DressUp"});
  // The loop stops at the first later step, so UpgradeSteps must be sorted by version.
  for (const UpgradeStep& step : UpgradeSteps) {
    if (step.version > defaultContent) break;
    StandardEditor editor(content.tree, parentName, true);
    step.upgrade(editor);
  }
}
