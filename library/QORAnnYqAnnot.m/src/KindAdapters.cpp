// What coordinates and datum symbols add to the behaviour that all annotations have: isolation, places where leaders
// start, and parameters for rules. And what a text does when it is pasted.
#include "host/drawing/annotation_parts.h"
#include "host/drawing/view.h"
#include "host/features/feature_types.h"
#include "host/knowledge/parameter.h"
#include "interfaces/connector.h"
#include "interfaces/kinds.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORAnnInstanceAdapter.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORAnnLeadersAnchorAdapt.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORAnnotationAnnIsolateAdapt.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnComponentServices.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnNumericalDescription.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwElementAdapter.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnConfiguration.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"

// ---- Isolation

template <QORDftAnnotationToolBox::TypeAnnot type>
class IsolatedAs : public QORAnnotationAnnIsolateAdapt {
 public:
  // The kind comes from the template argument and the object itself is not consulted, so the
  // answer is the same for every instance and the call cannot fail.
  HRESULT GetTypeAnnot(QORDftAnnotationToolBox::TypeAnnot& kind) override {
    kind = type;
    return S_OK;
  }
};

class QOREDrwCoordDimensionAnnIsolate : public IsolatedAs<QORDftAnnotationToolBox::CoordDimension> {
  QOR_CLASS(QOREDrwCoordDimensionAnnIsolate, QORIAnnIsolate, QORInterfaceExtension, "DrwCoordDimension")
};
class QOREDrwDatumFeatureAnnIsolate : public IsolatedAs<QORDftAnnotationToolBox::DatumFeature> {
  QOR_CLASS(QOREDrwDatumFeatureAnnIsolate, QORIAnnIsolate, QORInterfaceExtension, "DrwDatumFeature")
};
class QOREDrwDatumTargetAnnIsolate : public IsolatedAs<QORDftAnnotationToolBox::DatumTarget> {
  QOR_CLASS(QOREDrwDatumTargetAnnIsolate, QORIAnnIsolate, QORInterfaceExtension, "DrwDatumTarget")
};
QOR_BOA(QOREDrwCoordDimensionAnnIsolate, QORIAnnIsolate)
QOR_BOA(QOREDrwDatumFeatureAnnIsolate, QORIAnnIsolate)
QOR_BOA(QOREDrwDatumTargetAnnIsolate, QORIAnnIsolate)

// ---- Places where leaders start

template <int anchorCount>
class WithAnchors : public QORAnnLeadersAnchorAdapt {
 public:
  // The count is fixed per kind by the template argument: 9 for a datum feature, 1 for a
  // coordinate and for a datum target. No state of the annotation changes it.
  HRESULT GetNbAnchorPoint(int& count) override {
    count = anchorCount;
    return S_OK;
  }
};

class QOREDrwCoordDimAnnLeadersAnchor : public WithAnchors<1> {
  QOR_CLASS(QOREDrwCoordDimAnnLeadersAnchor, QORIAnnLeadersAnchor, QORInterfaceExtension, "DrwCoordDimension")
};
class QOREDrwDatumFeatureAnnLeadersAnchor : public WithAnchors<9> {
  QOR_CLASS(QOREDrwDatumFeatureAnnLeadersAnchor, QORIAnnLeadersAnchor, QORInterfaceExtension, "DrwDatumFeature")
};
class QOREDrwDatumTargetAnnLeadersAnchor : public WithAnchors<1> {
  QOR_CLASS(QOREDrwDatumTargetAnnLeadersAnchor, QORIAnnLeadersAnchor, QORInterfaceExtension, "DrwDatumTarget")
};
QOR_BOA(QOREDrwCoordDimAnnLeadersAnchor, QORIAnnLeadersAnchor)
QOR_BOA(QOREDrwDatumFeatureAnnLeadersAnchor, QORIAnnLeadersAnchor)
QOR_BOA(QOREDrwDatumTargetAnnLeadersAnchor, QORIAnnLeadersAnchor)

// ---- Parameters for rules

namespace {

// Turns a handle into a raw pointer that carries its own reference. The handle drops its reference
// when it goes out of scope, so without AddRef the caller could be left with a released object.
// The caller has to release what it gets; null passes through unchanged.
QORIValue* HandOut(const QORIValue_var& value) {
  if (value) value->AddRef();
  return value;
}

// The parameter that a piece of text is kept in.
QORIValue* HandOutPiece(const QORIDrwSimpleText_var& text, int piece) {
  // A null text or a missing piece travels down as an empty handle, so the caller gets null and
  // not an error.
  const QORIDrwSubText_var subText = text ? text->GetSubText(piece) : QORIDrwSubText_var();
  return HandOut(subText ? subText->GetLitteralText() : QORINzkParm_var());
}

// The size of a datum target as a number; null for one that does not begin with a number.
QORIValue* HandOutTargetSize(const QORIDrwDatumTarget_var& target) {
  double size = 0;
  // The target is tested first, so a null one never reaches the conversion. Text that cannot be
  // converted gives null rather than a size of 0, which a rule could take for a real value.
  if (!target || !target->GetFirstText().ConvertToNum(size)) return nullptr;
  // The number goes into a parameter created for this call. Unlike HandOutPiece, this does not
  // hand out the parameter that the text is kept in.
  return HandOut(QORParmDictionary::GetVolatileFactory()->CreateReal("TargetSize", size));
}

}  // namespace

class QOREDrwCoordDimensionInstance : public QORAnnInstanceAdapter {
  QOR_CLASS(QOREDrwCoordDimensionInstance, QORBaseUnknown, QORDataExtension, "DrwCoordDimension")

 protected:
  QORUnicodeString GetKnowledgeTypeName() const override { return "DrwCoordDimension"; }
  // Coordinates add no value of their own, so every name gets null here.
  QORIValue* DoGetSpecificValue(const QORUnicodeString&) override { return nullptr; }
};

class QOREDrwDatumFeatureInstance : public QORAnnInstanceAdapter {
  QOR_CLASS(QOREDrwDatumFeatureInstance, QORBaseUnknown, QORDataExtension, "DrwDatumFeature")

 protected:
  QORUnicodeString GetKnowledgeTypeName() const override { return "DrwDatumFeature"; }
  // Piece 1 is also what the public label of a datum feature reads and writes, so a rule and the
  // public interface see the same text. Any other name gives null.
  QORIValue* DoGetSpecificValue(const QORUnicodeString& name) override {
    return name == "FeatureRefName" ? HandOutPiece(GetImpl(), 1) : nullptr;
  }
};

class QOREDrwDatumTargetInstance : public QORAnnInstanceAdapter {
  QOR_CLASS(QOREDrwDatumTargetInstance, QORBaseUnknown, QORDataExtension, "DrwDatumTarget")

 protected:
  QORUnicodeString GetKnowledgeTypeName() const override { return "DrwDatumTarget"; }
  // The name is read from piece 2, while the size is worked out from the first text on every
  // request. A target can therefore have a name and still give null for its size.
  QORIValue* DoGetSpecificValue(const QORUnicodeString& name) override {
    if (name == "TargetRefName") return HandOutPiece(GetImpl(), 2);
    return name == "TargetSize" ? HandOutTargetSize(GetImpl()) : nullptr;
  }
};
QOR_TIE(QOREDrwCoordDimensionInstance, QORIParmPublisher, QORIInstance, QORIInstanceAttributes)
QOR_TIE(QOREDrwDatumFeatureInstance, QORIParmPublisher, QORIInstance, QORIInstanceAttributes)
QOR_TIE(QOREDrwDatumTargetInstance, QORIParmPublisher, QORIInstance, QORIInstanceAttributes)

// ---- Pasted texts

class QORDrwSimpleTextDrwElement : public QORDrwExtIAnnotationComponentDrwElement {
  QOR_CLASS(QORDrwSimpleTextDrwElement, QORIDrwElement, QORInterfaceExtension, "DrwSimpleText")

 protected:
  HRESULT DoCheckValidityInNewContext(QORIView* view) override;
  HRESULT DoPrivateAjustForPaste() override;
};
QOR_BOA(QORDrwSimpleTextDrwElement, QORIDrwElement)

// Its number format must be known in the drawing.
HRESULT QORDrwSimpleTextDrwElement::DoCheckValidityInNewContext(QORIView*) {
  const QORIDrwDimFormat_var format = GetImpl();
  QORUnicodeString name;
  // A text without a format, or whose format name is not returned with exactly S_OK, has nothing
  // to look up and is accepted. S_FALSE counts as having no name too.
  if (!format || format->GetFormatName(name) != S_OK) return S_OK;
  const QORISpecObject_var feature = format;
  // The container is asked of the feature as it is now, so the lookup below is made where the text
  // has arrived.
  const QORIContainer_var container = feature ? feature->GetFeatContainer() : QORIContainer_var();
  if (AnnMissing(container)) return E_UNEXPECTED;
  // The version starts at 0 and the result of the call is not tested; it then selects the
  // configuration in which the format name is looked up.
  int version = 0;
  QORDrwAnnComponentServices::GetVersionNumber(GetImpl(), version);
  QORIAnnNumericalDescription_var description;
  getAnnNumericalDecription(container, name, QORAnnConfiguration(version), description);
  // The description alone decides: if the lookup leaves it null, the text is refused in its new
  // place.
  return description ? S_OK : E_FAIL;
}

// The formulas of its pieces read the parameters of the same names where they are now.
HRESULT QORDrwSimpleTextDrwElement::DoPrivateAjustForPaste() {
  const QORIDrwSimpleText_var text = GetImpl();
  if (AnnMissing(text)) return E_UNEXPECTED;
  const QORISpecAttribute_var pieces = text->GetSubTextList();
  // Pieces count from 1, so the last index equals the list size. Without a list the loop does not
  // run and the call still succeeds.
  for (int i = 1; pieces && i <= pieces->GetListSize(); ++i) {
    const QORIDrwSubText_var piece = text->GetSubText(i);
    // A piece without a formula converts to a null handle and is skipped, so plain text stays as
    // it is.
    if (const QORIParmRestore_var formula = piece ? piece->GetLitteralFormula() : QORINzkRelation_var())
      formula->Restore();
  }
  return S_OK;
}

// Coordinates are measured through a connector. A copy still has the one of the original, which follows the first view,
// or has been tied to a corner alone.
class QORDrwCoordDimensionDrwElement : public QORDrwSimpleTextDrwElement {
  // Deriving from the text class means that the format check and the restoring of formulas above
  // apply to coordinates as well.
  QOR_CLASS(QORDrwCoordDimensionDrwElement, QORDrwSimpleTextDrwElement, QORInterfaceExtension, "DrwCoordDimension")

 protected:
  // Ties the copy to a corner in its own view once the work of the base class is done. If the base
  // fails, its result is returned and the leader is left alone.
  HRESULT DoSpecificAfterActivation(QORBaseUnknown* target) override {
    if (const HRESULT result = QORDrwSimpleTextDrwElement::DoSpecificAfterActivation(target); FAILED(result))
      return result;
    const QORIDrwLeader_var leader = QORIDrwEltWithLeader_var(GetImpl())->GetLeader(1);
    // A copy without a leader, or with a leader that is not associative, ends up with a null
    // corner below and keeps its values.
    const QORIDrwAssociativePosition_var end = leader ? leader->GetAssociativePosition() : nullptr;
    const QORIDrwEltInView_var element = GetImpl(), corner = end ? end->GetReferenceElement() : nullptr;
    const QORIView_var view = element->GetParentView();
    // Both conditions are needed. A connector in another view is the one of the original, and a
    // reference in the right view that is not a connector is a bare corner; either has to be tied
    // again. Only a connector in the view of the copy may stay.
    const bool isMeasuredHere = QORIDrwConnector_var(corner) && corner->GetParentView() == view;
    // The rebuild follows only an exact S_OK from the tie, because only then has the measured
    // reference changed. A tie that fails does not fail the paste: the call still returns S_OK and
    // the coordinates are not rebuilt here.
    if (corner && !isMeasuredHere && QORDrwCoordDimensionFactory::TieToCorner(leader, view, corner) == S_OK)
      QORISpecObject_var(element)->Build();
    return S_OK;
  }
};
QOR_BOA(QORDrwCoordDimensionDrwElement, QORIDrwElement)
