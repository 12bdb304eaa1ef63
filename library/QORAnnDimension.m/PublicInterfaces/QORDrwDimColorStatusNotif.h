// Tells the display that a dimension is to be shown in another colour, because of what became of it: dispatched like
// any modification, through the model events of the dimension.
#pragma once

#include "host/features/events.h"

class QOR_EXPORT QORDrwDimColorStatusNotif : public QORModify {
  QOR_CLASS(QORDrwDimColorStatusNotif, QORModify, QORImplementation)
 public:
  explicit QORDrwDimColorStatusNotif(QORBaseUnknown* dimension) : QORModify(dimension, 1) {}
  QORModelNotification* Clone() override { return new QORDrwDimColorStatusNotif(*this); }
};
