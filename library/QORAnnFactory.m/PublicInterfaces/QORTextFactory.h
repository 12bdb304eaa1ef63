// Makes annotations with text, and the parts that they hold, in a container. Null, and a report, when it can't be done.
#pragma once

#include "interfaces/kinds.h"
#include "interfaces/text.h"

class QORTextFactory {
 public:
  static QORIDrwAnnFrame_var CreateFrame(const QORIContainer_var& container);       // black
  static QORIDrwSubText_var CreateSubText(const QORIContainer_var& container);      // says "SubText"
  static QORIDrwTextStyle_var CreateTextStyle(const QORIContainer_var& container);  // in the default font
  static QORIDrwLeader_var CreateLeader(const QORIContainer_var& container);        // without symbol
  // Places of the list that hold no point are left out.
  static QORIDrwLeader_var CreateLeader(int anchorPoint, const QORListPtrQORMathPoint2D& points, int symbolType,
                                        const QORIContainer_var& container);
  // With texts to fill in, and the default style of their kind.
  static QORIDrwDatumFeature_var CreateDatumFeature(const QORIContainer_var& container);
  static QORIDrwDatumTarget_var CreateDatumTarget(const QORIContainer_var& container);
  static QORIDrwGDT_var CreateGDT(const QORIContainer_var& container);
};
