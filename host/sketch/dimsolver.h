// The dimension solver: the dimensions that part features offer to a view, as points in space.
//
// Whoever wants them makes a context for the kind of dimension and what was selected, and a solution on it, and hands
// that to the selected feature, which fills it (QORIDimVisualization).
#pragma once

#include <memory>
#include <vector>

#include "host/features/document.h"
#include "host/math/math3d.h"
#include "interfaces/types.h"

class QORCell;
using QORCell_var = QORVar<QORCell>;
class QORDimSolution;
class QORDimMath;

// ------------------------------------------------------------------------------------------------ What is asked for

// A kind of constraint between one or two selected elements, for a view.
class QORDimContextDftDim {
 public:
  struct Selection {
    QORBaseUnknown_var element;
    std::shared_ptr<const QORMathPoint> pick;  // null: none
    QORBaseUnknown_var cell;
  };

  QORDimContextDftDim(int kind, const QORIView_var& view);  // QORCstKind
  int GetKind() const { return kind_; }
  QORIView_var GetView() const;
  // The dimension is one that the application has already, and how it is called there.
  HRESULT SetAppDimension(const QORBaseUnknown_var& dimension);
  QORBaseUnknown_var GetAppDimension() const { return appDimension_; }
  HRESULT SetIdentifier(const QORUnicodeString& identifier);
  QORUnicodeString GetIdentifier() const { return identifier_; }
  // How it is to look: in its true size in every view, and in the style of that name.
  HRESULT SetTrueDim(bool isTrueDim);
  bool IsTrueDim() const { return isTrueDim_; }
  HRESULT SetDimensionStyle(const QORUnicodeString& name);
  QORUnicodeString GetDimensionStyle() const { return dimensionStyle_; }  // empty: the default one
  // Number 1 or 2. The three coordinates of the point may be null, and so may the cell.
  HRESULT SetSelection(int number, const QORBaseUnknown_var& element, const double* point = nullptr,
                       const QORCell_var& cell = NULL_var);
  const Selection& GetSelection(int number) const { return selections_[number == 2]; }

 private:
  int kind_;
  QORBaseUnknown_var view_;
  QORBaseUnknown_var appDimension_;
  QORUnicodeString identifier_;
  bool isTrueDim_ = false;
  QORUnicodeString dimensionStyle_;
  Selection selections_[2];
};

class QORDimContext : public QORImplements<> {
  QOR_CLASS(QORDimContext, QORBaseUnknown, QORImplementation)
 public:
  HRESULT SetCtxExtension(const QORDimContextDftDim* extension);  // copies it; null takes it away
  QORDimContextDftDim* GetCtxExtension() const { return extension_.get(); }
  HRESULT SetSupports(int count, const QORMathPlane& plane);  // where the dimensions are to lie
  const QORMathPlane& GetSupport() const { return support_; }

 private:
  std::unique_ptr<QORDimContextDftDim> extension_;
  QORMathPlane support_;
};
using QORDimContext_var = QORVar<QORDimContext>;

// ------------------------------------------------------------------------------------------------ What comes of it

// A dimension that an application has already.
class QORDimMathDftDim {
 public:
  explicit QORDimMathDftDim(const QORDimContextDftDim& context) : context_(context) {}
  static const char* ClassName() { return "QORDimMathDftDim"; }
  QORUnicodeString GetDescription() const;  // of its kind
  QORBaseUnknown_var GetAppDimension() const { return context_.GetAppDimension(); }
  QORUnicodeString GetIdentifier() const { return context_.GetIdentifier(); }
  int IsTrueDim() const { return context_.IsTrueDim(); }
  int HasDimensionStyle() const { return !context_.GetDimensionStyle().IsNull(); }
  HRESULT GetDimensionStyle(QORUnicodeString& name, int = 6) const;  // E_FAIL: it has none

 private:
  QORDimContextDftDim context_;
};

// One dimension in space, in millimetres.
//
//   distance, length   from P1 to P2
//   angle              about C, from P1 to P2; V is the axis
//   radius             of the arc from P1 to P2 about C; V is the axis. Equal points: a whole circle
class QORDimMath {
 public:
  QORMathPoint P1, P2, C;
  QORMathPoint L1, L2;  // ends of the dimension line
  QORMathVector V;

  // The constraint is null when there is none. Throws QORReportConnexityError when an element is lost.
  HRESULT GetElements(QORBaseUnknown_var& constraint, QORBaseUnknown_var& first, QORBaseUnknown_var& second) const;
  QORDimMathDftDim* GetMathExtension() const;  // new, the caller deletes it; null unless it is such a dimension

  double GetValue(int kind) const;  // in millimetres or degrees

  void SetElements(const QORBaseUnknown_var& constraint, const QORBaseUnknown_var& first,
                   const QORBaseUnknown_var& second);
  void SetMathExtension(const QORDimContextDftDim& context);

 private:
  QORBaseUnknown_var constraint_;
  QORBaseUnknown_var elements_[2];
  std::shared_ptr<const QORDimContextDftDim> context_;
};

// Answered by constraints.
QOR_INTERFACE(QORIDimRepresentation)
class QORIDimRepresentation : public QORInterface<QORIDimRepresentation> {
 public:
  virtual HRESULT GetDimMath(int i, QORDimMath& math) = 0;  // the same whatever the index
};

class QORDimSolution {
 public:
  enum { M_ELEMENTS = 1, M_DIMMATH = 2 };
  QORDimSolution(QORDimContext* context, const QORIContainer_var& container, int what = M_ELEMENTS + M_DIMMATH);

  int GetNumberOfDimMath() const { return static_cast<int>(dimensions_.size()); }
  // Indices count from 0. Both belong to the solution; null outside.
  QORDimMath* GetDimMath(int i) const;
  QORIDimRepresentation_var GetDimRepresentation(int i) const;
  HRESULT GetElements(int i, QORBaseUnknown_var& constraint, QORBaseUnknown_var& first, QORBaseUnknown_var& second,
                      QORBaseUnknown_var& third) const;
  QORDimContext* GetContext() const { return context_; }

  // For the one who fills it. Without a representation the solution makes one that gives these points.
  HRESULT Add(const QORDimMath& math, const QORIDimRepresentation_var& representation);

 private:
  struct Dimension {
    std::unique_ptr<QORDimMath> math;
    QORIDimRepresentation_var representation;
  };
  QORDimContext_var context_;
  std::vector<Dimension> dimensions_;
};

// Answered by the features of parts.
QOR_INTERFACE(QORIDimVisualization)
class QORIDimVisualization : public QORInterface<QORIDimVisualization> {
 public:
  virtual HRESULT Fill(QORDimSolution& solution) = 0;
};

// Adds the dimension between the selected cells. E_FAIL when the kind does not fit them.
HRESULT QORFillDimSolution(QORDimSolution& solution);

struct QORCstDimType {
  // The points of a constraint, as if it were of that kind. E_FAIL when that does not fit its elements.
  static HRESULT GetCstDimType(int kind, const QORBaseUnknown_var& constraint, QORDimMath& math);
};
