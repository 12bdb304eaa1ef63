// Copy and paste.
#pragma once

#include "host/features/associations.h"
#include "host/features/path_object.h"
#include "interfaces/lifecycle.h"

// A clipboard format. Its name can be looked up as long as it lives. The format of a copy inside one kind of container
// is the late type of the container; "QORZphDrwCont" (layout to drawing), "QORDrwZphCont" (drawing to layout) and
// "QORQVDDrwCont" (3D tolerancing to drawing) lead from one kind to another.
class QORFormat {
 public:
  explicit QORFormat(const QORUnicodeString& name);
  QORFormat(const QORFormat&) = delete;
  ~QORFormat();

  bool Match(const QORUnicodeString& name) const { return name == name_; }
  const QORUnicodeString& GetName() const { return name_; }
  static const QORFormat* GetRegisteredFormat(const QORUnicodeString& name);  // null when unknown

 private:
  QORUnicodeString name_;
};

// How features are copied and pasted unless a class of their type says otherwise; base of such classes. Extract, Paste,
// Link, Remove and the lists of formats answer nothing: the containers do that work.
class ObjectCCP_SPEC : public QORImplements<QORICutAndPastable> {
  QOR_CLASS(ObjectCCP_SPEC, QORICutAndPastable, QORCodeExtension, "Feature")
 public:
  QORListPtrQORFormat ListExtractFormats() override { return {}; }
  int BoundaryExtract(QORListValQORBaseUnknown_var& boundary, const QORListValQORBaseUnknown_var* objects,
                      const QORFormat* format) const override;  // the object itself
  QORBaseUnknown_var Extract(QORListValQORBaseUnknown_var&, const QORFormat*) const override { return nullptr; }
  QORListPtrQORFormat ListPasteFormats() override { return {}; }
  QORListValQORBaseUnknown_var Paste(QORListValQORBaseUnknown_var&, QORListValQORBaseUnknown_var*,
                                     const QORFormat*) override {
    return {};
  }
  // On the source: makes its copy with all that it owns, unless it was copied with its owner already.
  int Create(QORBaseUnknown_Associations& associations, const QORFormat* format) override;
  // On the copy, whose links are remapped already: forgets the legacy element of the original.
  int Update(QORBaseUnknown_Associations& associations, const QORFormat* format,
             QORListValQORBaseUnknown_var* targets) override;
  QORListPtrQORFormat ListLinkFormats() override { return {}; }
  QORListValQORBaseUnknown_var Link(QORListValQORBaseUnknown_var&, QORListValQORBaseUnknown_var*,
                                    const QORFormat*) override {
    return {};
  }
  QORListPtrQORFormat ListRemoveFormats() override { return {}; }
  int BoundaryRemove(QORListValQORBaseUnknown_var& boundary, const QORListValQORBaseUnknown_var* objects,
                     const QORFormat* format) const override;
  int Remove(QORListValQORBaseUnknown_var&, const QORFormat*) override { return 0; }
};

// The same for early objects.
class ObjectCCP_EARLYSPEC : public ObjectCCP_SPEC {
  QOR_CLASS(ObjectCCP_EARLYSPEC, ObjectCCP_SPEC, QORCodeExtension, "EarlySpec")
};

struct QORDbiCCPToolbox {
  // S_OK: the format is the one of the object's container; S_FALSE: it is another.
  static HRESULT IsFormatNative(const QORBaseUnknown_var& object, const QORFormat* format);
  static const QORFormat* GetContainerNativeFormat(const QORIContainer_var& container);  // null without a container
};

// What is being done; 3 while duplicating.
struct QORCCP_Actor {
  static int GetCCPType() { return type_; }
  static void SetCCPType(int type) { type_ = type; }

 private:
  inline static int type_ = 0;
};

int QORSpecIsClipSource(const QORIContainer_var& container);                 // 1 for the clipboard
inline int QORSpecIsLightClipSource(const QORIContainer_var&) { return 0; }  // there is no light clipboard

// The host's commands. Copies share with their originals what those point at, but in another view nothing that was
// drawn in the former one. Where that is a connector, it goes with its last user, and comes back for what is pasted.
struct QORClipboard {
  static HRESULT Copy(const QORListValQORBaseUnknown_var& objects);  // E_FAIL: nothing was copied
  static HRESULT Cut(const QORListValQORBaseUnknown_var& objects);
  // Onto a feature (a view, a sheet) or into a container. The pasted top objects, in the order in which they were
  // copied, each before what has to go with it: the connectors and the constraint of a dimension. One that cannot live
  // there is left out, and the reason goes to the log "shown". Nothing where the target is gone, or closed.
  static QORListValQORBaseUnknown_var Paste(const QORBaseUnknown_var& target);

  // Copies in the clipboard, and exported ones, have no father. This is the one of the original; null for other
  // objects.
  static QORISpecObject_var GetFatherOfOriginal(const QORBaseUnknown_var& copy);
};

// Tells each copy that has no father the one of its original, in whose scale an annotation was drawn.
void QORKeepFathers(const QORBaseUnknown_Associations& copies);
