// What the display shows of an object: a tree of representations, which tests can inspect. Nothing is drawn.
#pragma once

#include <optional>

#include "host/features/events.h"
#include "host/math/math2d.h"
#include "host/runtime/list.h"

class QORModelIdentificator;

class QORRep : public QORImplements<> {
  QOR_CLASS(QORRep, QORBaseUnknown, QORImplementation)
 public:
  ~QORRep() override;
  QORListValQORBaseUnknown_var GetParents() const;                  // those that are still there
  QORModelIdentificator* GetModel() const { return model_.get(); }  // null when it stands for no object
  void SetModel(const QORBaseUnknown_var& object);
  bool HasAbove(const QORRep* other) const;  // among its parents, theirs and so on

 private:
  friend class QOR2DBagRep;
  std::vector<QORBaseUnknown_WR> parents_;
  std::unique_ptr<QORModelIdentificator> model_;
};

// Ties a representation to the object that it shows.
class QORModelIdentificator {
 public:
  explicit QORModelIdentificator(const QORBaseUnknown_var& object) : object_(object) {}
  static QORBaseUnknown_var GetId(const QORModelIdentificator* identificator) {
    return identificator ? identificator->object_.Get() : QORBaseUnknown_var();
  }

 private:
  QORBaseUnknown_WR object_;
};

struct QOR2DBoundingBox {
  float xmin = 0, xmax = 0, ymin = 0, ymax = 0;
};

class QOR2DRep : public QORRep {
  QOR_CLASS(QOR2DRep, QORRep, QORImplementation)
 public:
  virtual QOR2DBoundingBox GetBoundingElement() const { return box_; }
  void SetBoundingElement(const QOR2DBoundingBox& box) { box_ = box; }

 private:
  QOR2DBoundingBox box_;
};

// Several representations under one transformation.
class QOR2DBagRep : public QOR2DRep {
  QOR_CLASS(QOR2DBagRep, QOR2DRep, QORImplementation)
 public:
  HRESULT AddChild(QOR2DRep* child);  // E_INVALIDARG: it would contain itself
  int GetChildCount() const { return static_cast<int>(children_.size()); }
  QOR2DRep* GetChild(int i) const {
    return i >= 0 && i < GetChildCount() ? static_cast<QOR2DRep*>(children_[i]) : nullptr;
  }
  QOR2DBoundingBox GetBoundingElement() const override;  // of all children, before its own matrix
  void SetMatrix(const QOR3x3Matrix& matrix) { matrix_ = matrix; }
  QOR3x3Matrix* GetMatrix() { return matrix_ ? &*matrix_ : nullptr; }  // null when none was set

 private:
  std::vector<QORVar<QOR2DRep>> children_;
  std::optional<QOR3x3Matrix> matrix_;
};

// The graphic side of an object. Derive from QORExtIVisu, which keeps one representation and builds it when it is
// needed.
QOR_INTERFACE(QORI2DGeoVisu)
class QORI2DGeoVisu : public QORInterface<QORI2DGeoVisu> {
 public:
  virtual QORRep* BuildNewRep() = 0;  // new; null: nothing to show
  virtual QORRep* GiveRep() = 0;
  virtual QORRep* GiveContextualRep() = 0;
  virtual HRESULT ModifyRep(const QORNotification& notification, QORRep* rep) = 0;
  virtual void UnreferenceRep(QORRep* rep) = 0;
  virtual HRESULT BuildRepPath(void* path) = 0;
  virtual HRESULT BuildHighlightLook(void* look) = 0;
  virtual HRESULT DecodeGraphic(void* pick) = 0;
  virtual QORRep* GetRep() = 0;
  virtual int IsHighlightValid(void* look) = 0;
  virtual void SetVisuRep(QORRep* rep) = 0;
  virtual void SetRepNotUpToDate() = 0;
  virtual int IsRepUpToDate() = 0;
};

// An object that shows another one in its place answers this with its own QORI2DGeoVisu.
inline constexpr IID IID_QORInterfaceOnDelegate = "QORInterfaceOnDelegate";

class QORExtIVisu : public QORImplements<QORI2DGeoVisu> {
  QOR_CLASS(QORExtIVisu, QORBaseUnknown, QORDataExtension, "Feature")
 public:
  QORRep* BuildNewRep() override { return nullptr; }
  QORRep* GiveRep() override;  // built when missing or out of date
  QORRep* GiveContextualRep() override { return GiveRep(); }
  HRESULT ModifyRep(const QORNotification&, QORRep*) override;
  void UnreferenceRep(QORRep* rep) override;
  HRESULT BuildRepPath(void*) override { return E_NOTIMPL; }
  HRESULT BuildHighlightLook(void*) override { return E_NOTIMPL; }
  HRESULT DecodeGraphic(void*) override { return E_NOTIMPL; }
  QORRep* GetRep() override { return rep_; }
  int IsHighlightValid(void*) override { return 0; }
  void SetVisuRep(QORRep* rep) override;
  void SetRepNotUpToDate() override { isUpToDate_ = false; }
  int IsRepUpToDate() override { return isUpToDate_; }

 private:
  QORVar<QORRep> rep_;
  bool isUpToDate_ = false;
};
