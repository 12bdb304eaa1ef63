#pragma once

#include "host/knowledge/instance.h"

// Shows the rules and formulas of a drawing the activity parameter of an annotation.
class QORDrwAnnotationPublisher : public QORDrwForPublisher {
  QOR_CLASS(QORDrwAnnotationPublisher, QORDrwForPublisher, QORDataExtension, "DrwAnnotation")

 public:
  void GetDirectChildren(const char* type, QORListValQORISpecObject_var& children) override;
  void VisitChildren(QORIVisitor* visitor, int mode) override;
};
