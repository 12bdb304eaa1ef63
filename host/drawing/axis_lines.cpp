/*
 * Answers drawing interfaces for lines, dittos, bags and plain markers by reading what the feature
 * itself stores. The classes declare no data members, so each call looks the fields up again and
 * sees their present values. Axis and centre lines share one helper for their references and one
 * adapter for their end points. The list of a ditto's children is reached through the detail that
 * the ditto refers to.
 */
#include "host/drawing/axis_lines.h"

#include "host/drawing/elements_2d.h"
#include "host/drawing/view.h"
#include "host/features/fields.h"

namespace {

// Adds to the end of the list without clearing it or looking for duplicates, so a caller can
// gather from several lines in one list.
void AppendReferences(const QORBaseUnknown* line, QORListValQORBaseUnknown_var& elements) {
  for (const QORBaseUnknown_var& reference : QORFields(line).GetObjects("References")) elements.Append(reference);
}

}  // namespace

class QORAxisLine : public QORImplements<QORIDrwAxisLine> {
  QOR_CLASS(QORAxisLine, QORBaseUnknown, QORCodeExtension, "DrwAxisLine")
 public:
  void GetReferences(QORListValQORBaseUnknown_var& elements) override { AppendReferences(this, elements); }
};
QOR_TIE(QORAxisLine, QORIDrwAxisLine)

class QORCenterLine : public QORImplements<QORIDrwCenterLine> {
  QOR_CLASS(QORCenterLine, QORBaseUnknown, QORCodeExtension, "DrwCenterLine")
 public:
  void GetReferences(QORListValQORBaseUnknown_var& elements) override { AppendReferences(this, elements); }
  QORBaseUnknown_var GetExtraReference() override { return QORFields(this).GetObject("ExtraReference"); }
};
QOR_TIE(QORCenterLine, QORIDrwCenterLine)

bool QORIsAxisOrCentreLine(const QORBaseUnknown_var& element) {
  return QORIDrwAxisLine_var(element) || QORIDrwCenterLine_var(element);
}

class QORExtensionLineSupport : public QORImplements<QORIDrwExtensionLineSupport> {
  QOR_CLASS(QORExtensionLineSupport, QORBaseUnknown, QORCodeExtension, "DrwAxisLine", "DrwCenterLine")
 public:
  HRESULT GetEndPoints(QORMathPoint2D& start, QORMathPoint2D& end) override {
    // The end points come from the line interface of the same element, not from fields. Where it
    // has none, both points stay as the caller passed them.
    const QORI2DLine_var line = GetImpl();
    if (!line) return E_FAIL;
    // Only the address of x is passed for a whole point, so y must directly follow x in
    // QORMathPoint2D.
    line->GetStartPoint(&start.x);
    line->GetEndPoint(&end.x);
    return S_OK;
  }
};
QOR_TIE(QORExtensionLineSupport, QORIDrwExtensionLineSupport)

class QORDitto : public QORImplements<QORI2DDitto> {
  QOR_CLASS(QORDitto, QORBaseUnknown, QORCodeExtension, "DrwDitto")
 public:
  QORIView_var GetReference() override { return QORFields(this).GetObject("Reference"); }
  QORMathTransformation2D GetTransformation() override {
    const std::vector<double> c = QORFields(this).GetReals("Transformation");  // two columns, then the translation
    // With 0, 1, -1, 0, 5, 2 the point (1, 0) turns to (0, 1) and then moves to (5, 3). Any count
    // other than six gives the default transformation.
    return c.size() == 6 ? QORMathTransformation2D({{c[0], c[1]}, {c[2], c[3]}}, {c[4], c[5]})
                         : QORMathTransformation2D();
  }
};
QOR_TIE(QORDitto, QORI2DDitto)

HRESULT QORDfsDittoServices::GetTrueDittoChildrenList(const QORI2DDitto_var& ditto,
                                                      QORListValQORBaseUnknown_var*& children) {
  const QORIView_var detail = ditto ? ditto->GetReference() : QORIView_var();
  // The output is written on failure too, so a caller never keeps an old pointer.
  children = detail ? detail->GetAnnotationHolder()->GetElements() : nullptr;
  return children ? S_OK : E_FAIL;
}

class QORBagOfItems : public QORImplements<QORIDrwBagOfItems> {
  QOR_CLASS(QORBagOfItems, QORBaseUnknown, QORCodeExtension, "QORDrwBagOfItems")
 public:
  int GetCount() override {
    const QORFeatureAttribute* items = Items();
    return items ? static_cast<int>(items->values.size()) : 0;
  }
  QORBaseUnknown_var GetItem(int position) override {
    // The range check comes first because Items() may be null: the count is then 0 and no position
    // passes. Of three items, 1 to 3 reach At, while 0 and 4 give null.
    return position >= 1 && position <= GetCount() ? QORFeature::Target(Items()->At(position)) : QORBaseUnknown_var();
  }

 private:
  const QORFeatureAttribute* Items() const { return QORFields(this).Record().Find("Items"); }
};
QOR_TIE(QORBagOfItems, QORIDrwBagOfItems)

#define QOR_MARKER(Class, Interface, Type)                   \
  class Class : public QORImplements<Interface> {            \
    QOR_CLASS(Class, QORBaseUnknown, QORCodeExtension, Type) \
  };                                                         \
  QOR_TIE(Class, Interface)
QOR_MARKER(QORTableMarker, QORIDftTable, "DrwTable")
QOR_MARKER(QORArrowMarker, QORIDftArrow, "DrwArrow")
QOR_MARKER(QORAreaFillMarker, QORIDrwAreaFill, "DrwAreaFill")
QOR_MARKER(QORPictureMarker, QORIDrwPicture, "DrwPicture")
#undef QOR_MARKER
