// Threads as they are drawn: an arc around the hole.
#pragma once

#include "host/drawing/view.h"
#include "host/part/product.h"

class QORCell;
using QORCell_var = QORVar<QORCell>;
class QORBody;
using QORBody_var = QORVar<QORBody>;

// Also answers QORIProduct for the product that has the thread, when there is one.
QOR_INTERFACE(QORIDrwThread)
class QORIDrwThread : public QORInterface<QORIDrwThread> {
 public:
  virtual HRESULT GetArc(QORMathCircleArc2D& arc, int& option) = 0;  // in view coordinates; the option is left as it is
  virtual QORBaseUnknown_var GetThreadResult() = 0;                  // the thread of the part; null when it is gone
  // The cylinder of the thread, and the ends of the arc: two new pairs of coordinates, delete[] them. E_FAIL: the cell
  // is gone.
  virtual HRESULT GetGeometry(QORCell_var& cell, QORBody_var& body, double*& first, double*& second) = 0;
};

// Whether something generated still has what it was made from.
QOR_INTERFACE(QORIGenDrwDelete)
class QORIGenDrwDelete : public QORInterface<QORIGenDrwDelete> {
 public:
  virtual int GetStatus() = 0;  // 0 alive, 1 gone
};

struct QORDrawnThreads {
  // A new thread in the view's holder. The result is the feature of the part that has it, a hole or a thread. Equal
  // angles (radians) make a full circle; the product, cell and body may be null. Without its product, the thread of a
  // component stays as it is when that is moved or exchanged. Dimensions are made of it with a QORDimensionDefinition.
  static QORISpecObject_var Add(const QORIView_var& view, const QORMathPoint2D& centre, double radius,
                                double startRadians, double endRadians, const QORBaseUnknown_var& result,
                                const QORIProduct_var& product = NULL_var, const QORCell_var& cell = NULL_var,
                                const QORBody_var& body = NULL_var);
  // They stay around their holes, wherever the view shows these now.
  static void Follow(const QORIView_var& view);
};
