// What the kinds of annotation share that a legacy element draws: each build makes the element anew, a move shifts it.
// A kind only says how it is drawn.
#pragma once

#include "interfaces/legacy.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnotationComponent.h"

// What draws one annotation: the legacy container of its drawing, and the place of the annotation.
struct LegacyPen {
  QORIAnnotationFactory_var factory;
  QORIAnnotationStandard_var standard;
  QORIDrwMappingTable_var fonts;
  int version = 0;  // of the annotation
  double x = 0, y = 0, radians = 0;

  // The element takes over whatever parameters are in force, so a kind sets all that it depends on.
  void Set(const char* parameter, int value) const;
  void Set(const char* parameter, double value) const;
  // Font and height; in proportions of its own, where the style gives them and they are asked for.
  enum Proportions { OfFont, OfStyle };
  void SetCharacters(const QORIDrwTextStyle_var& style, Proportions proportions = OfFont) const;
};

class DrawnAnnotation : public QORDrwAnnotationComponent {
 public:
  // 0, or 1 when it can't be drawn. The last element then stays.
  int Build() override;
  using QORDrwAnnotation::Move;
  void Move(double dx, double dy) override;

  virtual void GetAnchor(int& horizontal, int& vertical) = 0;

 protected:
  // S_OK also without an element: the last one stays, and gets the leaders. S_FALSE: there is nothing to draw. An error
  // with an element: that shows what was known last.
  virtual HRESULT Draw(const LegacyPen& pen, QORIYqText_var& element) = 0;
  // Whether a move changes more than the place.
  virtual bool IsRedrawnByMove() { return false; }
  virtual void FitLeadersToMove() {}
  bool IsBuiltByMove() override;

  QORBaseUnknown_var GetElementBelow();  // the one that the annotation is placed on; null: none
  int GetValue(const QORISpecAttrKey_var& key, int otherwise = 0);
  void SetValue(const QORISpecAttrKey_var& key, int value);
  void ReadAnchor(int& horizontal, int& vertical);  // what isn't stored keeps its value
  void StoreAnchor(int horizontal, int vertical);   // 0 to 2 each; others are ignored

  // A text that turns round to be read, as its element has turned past the vertical on the sheet, would land on the
  // other side of it: so its anchor point turns with it.
  void DoGetAngleForOrientableImpact(int mode, double& radians) override;
  // What has come to lie on the other side of the element, or further back on it, since the annotation was drawn last.
  struct ChangedSides {
    bool above = false, right = false;  // as the annotation is read
  };
  ChangedSides FindChangedSides(double radiansOfElement, double radians);
  void StayInImage(bool isImageReadBackwards) override { Exchange({!isImageReadBackwards, isImageReadBackwards}); }

 private:
  // The anchor point and the starts of the leaders go to the other end or side of the text.
  void Exchange(const ChangedSides& changed);
  void ExchangeStartsOfLeaders(const ChangedSides& changed);
  HRESULT PreparePen(LegacyPen& pen);
  QORIYqText_var GetElement();
  bool HasTiedLeader();
};
