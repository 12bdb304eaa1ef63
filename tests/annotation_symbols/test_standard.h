// A drafting standard for tests, with the default content of a version and what a test adds to it. It is an element of
// its own drawing, so it can be asked wherever an element is.
#pragma once

#include "host/features/feature_types.h"
#include "interfaces/public.h"
#include "interfaces/standard.h"
#include "interfaces/text.h"
#include "library/QORAnnYqStd.m/LocalInterfaces/StandardEditor.h"
#include "tests/features/scene.h"

// Answers for the feature type "TestStandard", a kind of "DrwStandard", from a tree.
class TestStandardContent : public QORImplements<QORIDftStandard, QORIDftElementWithStandard> {
  QOR_CLASS(TestStandardContent, QORBaseUnknown, QORDataExtension, "TestStandard")
 public:
  QORAnnStandardXMLParser tree;
  QORUnicodeString parentName;
  int version = 0;

  HRESULT GetStandard(QORIDftStandard** standard) override {
    *standard = this;
    AddRef();
    return S_OK;
  }
  HRESULT SetStandard(QORIDftStandard*) override { return E_NOTIMPL; }

  HRESULT GetStandardName(char16_t** name) override { return GetParentName(name); }
  HRESULT GetParentName(char16_t** name) override {
    *name = parentName.ConvertToWideChar();
    return S_OK;
  }
  int GetVersion() override { return version; }

  // A list of records, or one value.
  HRESULT GetParameterType(const char* path, int* type, int* count) override;
  HRESULT GetStringValue(const char* path, int index, QORUnicodeString& value) override;
  HRESULT GetDoubleValue(const char* path, int index, double* value) override;
  HRESULT GetIntegerValue(const char* path, int index, int* value) override;
  HRESULT GetThicknessIndex(double millimetres, int* index) override;

  HRESULT SetStandardName(const char16_t*) override { return E_NOTIMPL; }
  HRESULT SetParentName(const char16_t*) override { return E_NOTIMPL; }
  HRESULT GetParameterStatus(const char*, int*) override { return E_NOTIMPL; }
  HRESULT GetStringValues(const char*, QORUnicodeString**, int*) override { return E_NOTIMPL; }
  HRESULT GetDoubleValues(const char*, double*, int*) override { return E_NOTIMPL; }
  HRESULT GetIntegerValues(const char*, int*, int*) override { return E_NOTIMPL; }
  HRESULT GetValueAsText(const char*, int, QORUnicodeString&) override { return E_NOTIMPL; }
  HRESULT GetValuesAsTexts(const char*, QORUnicodeString**, int*) override { return E_NOTIMPL; }
  HRESULT ListParameterNames(QORListValQORUnicodeString&) override { return E_NOTIMPL; }
  HRESULT GetRecordTypeName(const char*, QORUnicodeString&) override { return E_NOTIMPL; }
  HRESULT GetRecordFieldPaths(const char*, QORListValQORUnicodeString&) override { return E_NOTIMPL; }
  HRESULT GetDescriptionNames(const char*, QORListValQORUnicodeString&) override { return E_NOTIMPL; }
  HRESULT GetSymbolFontAndChar(const QORUnicodeString&, QORUnicodeString&, QORUnicodeString&) override {
    return E_NOTIMPL;
  }
  HRESULT GetStandardValueAccess(QORIStandardValue**) override { return E_NOTIMPL; }
  HRESULT GetYqAnnotationStandard(QORIAnnotationStandard**) override { return E_NOTIMPL; }
  HRESULT NoOp() override { return S_OK; }
  HRESULT ResetCache() override { return S_OK; }
};

class StandardTest : public FeatureTest {
 protected:
  // Makes it a standard of that version. Default content of a version replaces what is there.
  void Fill(const char* parentName, int version, int defaultContent = 0);
  // Records of a list: {"Name:string:Mine", "Type:int:22"}.
  void AddRecord(const char* list, StandardLines values) {
    StandardEditor(content.tree, content.parentName).AddRecord(std::string("Root.") + list, "Record", values);
  }
  void Add(StandardLines lines) { StandardEditor(content.tree, content.parentName).Add("Root", lines); }

  const QORISpecObject_var standard = Create("TestStandard");
  TestStandardContent& content = *QORExtensionOf<TestStandardContent>(standard);
};
