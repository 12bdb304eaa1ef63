/*
 * Declares how annotations read and change the standard kept in a legacy container: its name,
 * single parameters, font names and descriptions. Descriptions are grouped by type and can be
 * fetched by index or by name. The operations that would update, reset or clean up have empty
 * bodies, so calling them changes nothing.
 */
#pragma once

#include "interfaces/legacy.h"

class LegacyStandard;

// The legacy standard of a drawing, by which its older annotations are drawn. It lives in the legacy container.
class Extension_AnnotationStandard : public QORImplements<QORIAnnotationStandard> {
  QOR_CLASS(Extension_AnnotationStandard, QORBaseUnknown, QORDataExtension, "YqAnndCont")

 public:
  void SetStandardName(QORUnicodeString name) override;
  QORUnicodeString GetStandardName() override;
  void InitializeStandard() override;
  void UpdateStandard() override {}       // everything is always in step here
  void ResetCurrentContext() override {}  // there is none

  // The memory behind value is untyped, so the caller must provide as much as the parameter holds;
  // for UNMENC2, Draw passes an array of three ints.
  HRESULT GetStandardParameter(const QORDrwYqStdParam& parameter, void* value, int* status, int mode) override;
  // To change one value of several, read them all first and write them back together, as Draw
  // does.
  HRESULT SetStandardParameter(const QORDrwYqStdParam& parameter, const void* value, int flag) override;
  void UpdateMappingTable() override;
  int GenerateYqFontName(const QORUnicodeString& fontName, int kind, double widthRatio, double spacing,
                         char* yqFontName, bool symbol) override;
  void CollectGarbage() override {}

  int GetNbDescriptions(const char* type) override;
  int FindDescription(const char* type, QORUnicodeString name, int* found) override;
  int GetDescriptionName(const char* type, int index, QORUnicodeString* name) override;
  int WriteDescription(QORDrwStdDescription* description) override;
  QORDrwStdDescription* GetDescription(const char* type, int index) override;
  QORDrwStdDescription* GetDescriptionFromName(const char* type, QORUnicodeString name) override;

  HRESULT GetProjectElementData(TrivexEntity* container, double** data1, int* count1, double** data2,
                                int* count2) override;
  bool IsSameProjectElement(double* data1, int count1, double* data2, int count2) override;
  HRESULT CopyProjectElement(double* data1, int count1, double* data2, int count2) override;
  HRESULT CopyStandard(QORIAnnotationStandard* target, QORBaseUnknown* element) override;
  bool IsUpgraded() override;
  void SetUpgraded() override;

 private:
  LegacyStandard* GetStandard();  // null, and a report, when the container is gone
};
