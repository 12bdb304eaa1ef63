/*
 * Puts one test in front of each step of copy and paste: a container must be found for the object,
 * and the format must be accepted. If either fails, the step returns 0 and leaves the caller's
 * lists untouched; otherwise the default of ObjectCCP_SPEC does the work. Only the update adds a
 * step of its own after the default.
 */
#include "library/QORAnnBase.m/PublicInterfaces/QORAnnBasicCCPAdapter.h"

#include "library/QORAnnBase.m/LocalInterfaces/CopyFormats.h"

namespace {

bool CanBeCopied(const QORBaseUnknown* object, const QORFormat* format) {
  return CopyFormat::GetContainer(object, format) && CopyFormat::IsAccepted(object, format);
}

}  // namespace

int QORAnnBasicCCPAdapter::BoundaryExtract(QORListValQORBaseUnknown_var& boundary,
                                           const QORListValQORBaseUnknown_var* objects, const QORFormat* format) const {
  return CanBeCopied(this, format) ? ObjectCCP_SPEC::BoundaryExtract(boundary, objects, format) : 0;
}

int QORAnnBasicCCPAdapter::Create(QORBaseUnknown_Associations& associations, const QORFormat* format) {
  return CanBeCopied(this, format) ? ObjectCCP_SPEC::Create(associations, format) : 0;
}

int QORAnnBasicCCPAdapter::Update(QORBaseUnknown_Associations& associations, const QORFormat* format,
                                  QORListValQORBaseUnknown_var* targets) {
  if (!CanBeCopied(this, format)) return 0;
  const int result = ObjectCCP_SPEC::Update(associations, format, targets);
  // Runs whatever the default update returned, and learns whether the container is a clip source.
  // The result is kept aside so that the caller still gets that of the default.
  DoAfterUpdate(QORSpecIsClipSource(CopyFormat::GetContainer(this, format)));
  return result;
}

int QORAnnBasicCCPAdapter::BoundaryRemove(QORListValQORBaseUnknown_var& boundary,
                                          const QORListValQORBaseUnknown_var* objects, const QORFormat* format) const {
  return CanBeCopied(this, format) ? ObjectCCP_SPEC::BoundaryRemove(boundary, objects, format) : 0;
}
