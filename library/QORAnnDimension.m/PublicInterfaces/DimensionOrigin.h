// Where a dimension comes from that a part offers, and the dimension as the part has it now.
#pragma once

#include <memory>
#include <optional>

#include "host/drawing/generated_dimension.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORGenDimDescription.h"

struct DimensionOrigin {
  // False: the part no longer shows it.
  bool Read(const QORIDftGenDimInfo_var& info, const QORIView_var& view);
  // The offered object is a constraint of the part, or a dimension of an application. Null: the part has lost it.
  std::unique_ptr<QORGenDimDescription> Describe(QORBaseUnknown_var offered, QORDrwDimType type,
                                                 QORDrwDimStrength strength, const QORIView_var& view) const;

  QORBaseUnknown_var described, second;
  std::unique_ptr<QORMathTransformation> transformation;  // into the view; may be null
  std::optional<QORUnicodeString> identifier;
};
