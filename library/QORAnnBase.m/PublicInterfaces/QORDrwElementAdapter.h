// Bases of everything that answers QORIDrwElement: finds the place of a pasted element, and collects what it points at.
#pragma once

#include "interfaces/annotation.h"

class QORDrwElementAdapter : public QORImplements<QORIDrwElement> {
 public:
  HRESULT SetPointedElements(QORListValQORBaseUnknown_var& elements, QORListValQORBaseUnknown_var& others) override;

 protected:
  // The view that receives what is pasted onto the target; by default the current one of the drawing.
  QORIView_var GetViewFromTarget(const QORISpecObject_var& target);
  // Connects the element to its father, its sheet and the events that it follows.
  HRESULT ReconnectForPaste();
  // Appends what the other element points at, or nothing when it fails.
  HRESULT AddPointedElements(const QORIDrwElement_var& element, QORListValQORBaseUnknown_var& elements,
                             QORListValQORBaseUnknown_var& others);
};

// Puts a pasted annotation into the view.
class QORAnnDrwElementAdapter : public QORDrwElementAdapter {
 public:
  void AdjustForPaste(QORISpecObject_var& target) override;

 protected:
  // Whatever is not 0 refuses the paste: the user is told.
  virtual HRESULT DoCheckValidityInNewContext(QORIView* view) = 0;
  virtual HRESULT DoSpecificAfterActivation(QORBaseUnknown* target) = 0;  // once it is in the view
};

// An annotation with text points at what its place, its angle and its leaders are tied to. Pasted onto an element, it
// is tied to that one.
class QORDrwExtIAnnotationComponentDrwElement : public QORAnnDrwElementAdapter {
 public:
  HRESULT GetPointedElements(QORListValQORBaseUnknown_var& elements, QORListValQORBaseUnknown_var& others) override;

 protected:
  HRESULT DoCheckValidityInNewContext(QORIView*) override { return S_OK; }
  HRESULT DoSpecificAfterActivation(QORBaseUnknown* target) override;
  virtual HRESULT DoPrivateAjustForPaste() { return S_OK; }  // before it is built

 private:
  bool TieLeaderTo(const QORBaseUnknown_var& target);
  HRESULT TieTo(const QORBaseUnknown_var& target);
};
