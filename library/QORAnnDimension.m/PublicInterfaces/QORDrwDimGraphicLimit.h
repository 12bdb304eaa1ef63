// Lets the extension lines of a dimension start at what a generated view shows of the measured elements.
#pragma once

#include "host/drawing/constraints.h"
#include "host/drawing/view.h"

class QORAnnDescription;

//   QORDrwDimGraphicLimit(view, constraint)(description);
//
// What the view doesn't show leaves the description as it is, and so do views without a part. A diameter without a
// constraint starts at the ends of a thread that is drawn there.
class QORDrwDimGraphicLimit {
 public:
  QORDrwDimGraphicLimit(const QORIView_var& view, const QORIDimCst_var& constraint)
      : view_(view), constraint_(constraint) {}
  void operator()(QORAnnDescription& description) const;

 private:
  void LimitOnElements(QORAnnDescription& description) const;
  void LimitOnThread(QORAnnDescription& description) const;

  QORIView_var view_;
  QORIDimCst_var constraint_;
};
