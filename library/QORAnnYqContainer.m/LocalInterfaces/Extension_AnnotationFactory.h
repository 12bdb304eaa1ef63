#pragma once

#include "interfaces/legacy.h"

class LegacyContainer;
class LegacyText;

// Makes the legacy elements that draw annotations. Their characters are those of the parameters in force, which the
// operations change for each text that they write.
class Extension_AnnotationFactory : public QORImplements<QORIAnnotationFactory> {
  QOR_CLASS(Extension_AnnotationFactory, QORIAnnotationFactory, QORInterfaceExtension, "YqAnndCont")

 public:
  QORIYqText* CreateYqDatumFeature(double x, double y, double radians, QORUnicodeString& text) override;
  QORIYqText* CreateYqDatumTarget(double x, double y, double radians, int withDiameter, QORUnicodeString& upper,
                                  QORUnicodeString& lower) override;
  QORIYqText* CreateYqBalloon(double x, double y, double radians, QORUnicodeString& text) override;
  QORIYqText* CreateYqText(double x, double y, double radians, int count, QORISpecAttribute_var subTexts, int kind,
                           int version) override;
  QORIYqText* CreateYqTextGrid(int rows, double x, double y, double radians, int count, QORISpecAttribute_var subTexts,
                               int version) override;
  QORIYqText* CreateYqGeomTolerance(double x, double y, double radians) override;
  QORIYqDimension* CreateYqDimension(QORAnnDescription& description) override;
  void SplitTextAtSymbols(const QORUnicodeString& text, int* count, int* lengths, int* kinds) override;
  QORIYqText* CreateYqRoughness(double x, double y, double radians, int withLeader, int type, int layDirection,
                                QORISpecAttribute_var subTexts, int version) override;

 private:
  LegacyText* AddElement(int kind, double x, double y, double radians);  // null, and a report: the drawing is closed
  QORIYqText* CreateWithText(int kind, double x, double y, double radians, QORUnicodeString& text);
  void SetCharacters(int font, double height);  // a height of 0 leaves the present one
};
