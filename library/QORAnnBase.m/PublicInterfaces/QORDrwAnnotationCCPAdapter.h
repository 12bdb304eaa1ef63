// Base of the copy and paste of dimensions, dimension systems and broken annotations. What an annotation points at is
// copied with it, and each copy is finished for the drawing that it comes to: 3D leaders become leaders in the plane,
// and the tag of a copy from a view of 3D annotations goes unless that view was copied too.
//
// Derived classes may change what is copied and how a copy is finished by the five operations at the end.
#pragma once

#include "host/features/copy_paste.h"

class QORDrwAnnotationCCPAdapter : public ObjectCCP_SPEC {
 public:
  int BoundaryExtract(QORListValQORBaseUnknown_var& boundary, const QORListValQORBaseUnknown_var* objects,
                      const QORFormat* format) const override;
  QORListValQORBaseUnknown_var Paste(QORListValQORBaseUnknown_var& objects, QORListValQORBaseUnknown_var* targets,
                                     const QORFormat* format) override;
  int Create(QORBaseUnknown_Associations& associations, const QORFormat* format) override;
  int Update(QORBaseUnknown_Associations& associations, const QORFormat* format,
             QORListValQORBaseUnknown_var* targets) override;
  int BoundaryRemove(QORListValQORBaseUnknown_var& boundary, const QORListValQORBaseUnknown_var* objects,
                     const QORFormat* format) const override;

  // Nobody should call these on an annotation: it is reported.
  QORListPtrQORFormat ListExtractFormats() override;
  QORBaseUnknown_var Extract(QORListValQORBaseUnknown_var& objects, const QORFormat* format) const override;
  QORListPtrQORFormat ListPasteFormats() override;
  QORListPtrQORFormat ListLinkFormats() override;
  QORListValQORBaseUnknown_var Link(QORListValQORBaseUnknown_var& objects, QORListValQORBaseUnknown_var* toLink,
                                    const QORFormat* format) override;
  QORListPtrQORFormat ListRemoveFormats() override;
  int Remove(QORListValQORBaseUnknown_var& objects, const QORFormat* format) override;

  // Finishes a copy: without its legacy element, isolated when it comes from another kind of container, and connected
  // when it has a father already.
  virtual HRESULT DoPostProcessUpdate(QORBaseUnknown_Associations& associations, const QORFormat* format,
                                      QORListValQORBaseUnknown_var* targets, int inClipboard);
  // Not 0: the object itself is copied. 0: the objects put into the list are copied in its place.
  virtual int GetObjectsToExtract(QORListValQORBaseUnknown_var&, const QORFormat*) const { return 1; }
  // Adds what is copied along: the connectors and other elements that the annotation points at.
  virtual HRESULT DoPostProcessBoundaryExtract(QORListValQORBaseUnknown_var& boundary,
                                               const QORListValQORBaseUnknown_var* objects, const QORFormat* format,
                                               int inClipboard) const;
  virtual HRESULT DoIsolate() = 0;                                          // cuts the copy off from its geometry
  virtual unsigned char MayBePastedHere(const QORFormat*) { return true; }  // false: the copy is deleted

 protected:
  HRESULT CheckFormat(const QORFormat* format) const;  // E_FAIL: annotations are not copied in this format
  void RemoveEltFromBoundary(const QORBaseUnknown_var& element, QORListValQORBaseUnknown_var& boundary) const;

 private:
  HRESULT ManageOwner(const QORBaseUnknown_Associations& associations);
};
