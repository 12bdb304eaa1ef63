// The version of annotations, and their links to the legacy elements that draw them.
#pragma once

#include "interfaces/annotation.h"
#include "interfaces/legacy.h"

class QORDrwAnnComponentServices {
 public:
  // ---- Versions: the number of the software that an annotation was built by, which decides how it behaves.

  // What new annotations are built under: 64270. In a development stage the environment variable DM_Force_Annot_Version
  // replaces it by another one from 50001 to 64999; it is read once.
  static int GetCurrentAnnVersion();
  static HRESULT GetVersionNumber(QORBaseUnknown* object, int& version);  // 0: none is stored
  // Only 51304 and the current version can be stored; another one gives E_UNEXPECTED.
  static HRESULT SetVersionNumber(QORBaseUnknown* object, int version);
  static HRESULT SetCurrentVersionNumber(QORBaseUnknown* object);

  // ---- The legacy element: a text, dimension or dimension system in the legacy container of the drawing.

  // E_FAIL: there is none. E_UNEXPECTED: it is of another kind. The output is then untouched.
  static HRESULT GetYqObject(QORIDrwAnnotationComponent_var component, QORILinkableObject_var& element);
  static HRESULT SetYqObject(QORIDrwAnnotationComponent_var component, QORILinkableObject_var element);
  // S_OK when a link was cleared, S_FALSE when there was none. The element itself is left alone.
  static HRESULT UnsetLinkToYqObject(QORIDrwAnnotationComponent_var component);
  // Removes a text or dimension. Flag 0 also clears the link, and then answers E_FAIL all the same.
  static HRESULT DestroyYqObject(QORIDrwAnnotationComponent_var component, int removeFlag);
  // Gives the target (null: the source itself) a copy of the source's text or dimension in its own drawing.
  // unlinkOnFailure clears the target's link when no copy could be made; destroyPrevious removes the element that the
  // copy replaces. The last two draw the target anew, a dimension or another annotation. S_FALSE: the target is in the
  // clipboard, where nothing is copied.
  static HRESULT DuplicateYqObject(QORIDrwAnnotationComponent_var source, QORIDrwAnnotationComponent_var target,
                                   unsigned char destroyPrevious, unsigned char unlinkOnFailure,
                                   unsigned char rebuildDimension, unsigned char buildFeature);
};

// For the application, on each object that a paste made. A dimension that the drawing's standard can't show is deleted;
// any other is drawn anew and connected to its display. E_INVALIDARG: a kind that needs no check.
extern "C" QOR_EXPORT HRESULT QORDrwAnnDynServices_AfterCCPCheck(const QORBaseUnknown_var& object,
                                                                 QORBaseUnknown* visuOwner);
