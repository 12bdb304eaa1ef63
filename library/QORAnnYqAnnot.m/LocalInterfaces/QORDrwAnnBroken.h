// An annotation that lost what it was made of and keeps only its drawing: a copy of its legacy element, which is never
// made anew, and a place, angle, scale and mirror to show it under.
#pragma once

#include "interfaces/kinds.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnotationComponent.h"

class QORDrwAnnBroken : public QORDrwAnnotationComponent, public QORImplements<QORIDrwAnnBroken> {
  QOR_CLASS(QORDrwAnnBroken, QORDrwAnnotationComponent, QORDataExtension, "DrwAnnBroken")

 public:
  // A transformation without size changes nothing. Annotations older than version 52002 only follow the explosion of
  // their view.
  void Move(const QORMathTransformation2D& transformation) override;
  void Move(double, double) override {}
  HRESULT EquivMove(const QORMathTransformation2D& transformation) override;
  HRESULT BeforeMove() override { return S_OK; }
  HRESULT AfterMove() override { return S_OK; }
  HRESULT BeforeEquivMove() override { return S_OK; }
  HRESULT AfterEquivMove() override { return S_OK; }

  // It is tied to nothing: E_NOTIMPL.
  HRESULT GetAssociativePosition(QORBaseUnknown*&, QORAssProjectingMode&) override { return E_NOTIMPL; }
  HRESULT GetAssociativePosition(QORIDrwAssociativePosition_var&) override { return E_NOTIMPL; }
  HRESULT GetAssociativeOrientation(QORIDrwAssociativeOrientation_var&) override { return E_NOTIMPL; }
  HRESULT GetAssociativeOrientation(QORBaseUnknown*&, QORAssProjectingMode&) override { return E_NOTIMPL; }
  HRESULT SetAssociativePosition(QORBaseUnknown*, double, unsigned char, QORAssPositioningBehavior,
                                 QORAssProjectingMode) override {
    return RefuseTie();
  }
  HRESULT SetAssociativePosition(QORIDrwAssociativePosition_var&) override { return RefuseTie(); }
  HRESULT SetAssociativeOrientation(QORIDrwAssociativeOrientation_var&) override { return RefuseTie(); }
  HRESULT SetAssociativeOrientation(QORBaseUnknown*, QORAssProjectingMode) override { return RefuseTie(); }

  HRESULT DuplicateYqObjectInContainer() override;
  HRESULT GetAnnBrokenType(int& kind) override;
  HRESULT GetVisualScale(double& scale) override;  // S_FALSE, and 1: it was never moved
  HRESULT IsMirrored(unsigned char& mirrored) override;
  HRESULT GetUseContext(UseContext& context) override;

 private:
  static HRESULT RefuseTie();
  QORMathTransformation2D GetPlacement();  // of the drawing that it has copied
};

// What a broken annotation shows, as "DrwAnnBrokenType" has it; 0: it can't show such an element. 10 more: mirrored.
enum BrokenKind : int { BrokenDimension = 1, BrokenText = 2, BrokenSystem = 3, BrokenMirrored = 10 };
int GetBrokenKind(const QORBaseUnknown_var& element);

// Gives the annotation a copy of the element in its own drawing. E_FAIL, and no change: that can't be made.
HRESULT CopyLegacyElement(const QORBaseUnknown_var& element, const QORBaseUnknown_var& annotation);
