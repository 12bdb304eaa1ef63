// Base of the copy and paste of data that annotations use, such as the streams of pictures: copies them in the formats
// that annotations accept, and lets the derived class finish each copy.
#pragma once

#include "host/features/copy_paste.h"

class QORAnnBasicCCPAdapter : public ObjectCCP_SPEC {
 public:
  int BoundaryExtract(QORListValQORBaseUnknown_var& boundary, const QORListValQORBaseUnknown_var* objects,
                      const QORFormat* format) const override;
  int Create(QORBaseUnknown_Associations& associations, const QORFormat* format) override;
  int Update(QORBaseUnknown_Associations& associations, const QORFormat* format,
             QORListValQORBaseUnknown_var* targets) override;
  int BoundaryRemove(QORListValQORBaseUnknown_var& boundary, const QORListValQORBaseUnknown_var* objects,
                     const QORFormat* format) const override;

  virtual void DoAfterUpdate(bool inClipboard) = 0;
};
