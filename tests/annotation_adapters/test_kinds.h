// Kinds of annotation whose own library comes later, as far as others ask them: each on a feature type of its own.
#pragma once

#include "host/features/feature_types.h"
#include "interfaces/kinds.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnotationComponent.h"
#include "tests/scene.h"

// What every annotation with text answers, from the annotation itself.
template <class Kind>
class TestComponent : public QORImplements<Kind> {
 public:
  // Like nearly all methods of this template, it hands its arguments unchanged to the component
  // found by Own, so a test kind shares position, style and frame with the rest of the annotation
  // instead of keeping a second copy.
  void InitPosition(double x, double y, double degrees) override { Own()->InitPosition(x, y, degrees); }
  void GetPosition(double& x, double& y) override { Own()->GetPosition(x, y); }
  void SetPosition(double x, double y) override { Own()->SetPosition(x, y); }
  void Move(double dx, double dy) override { Own()->Move(dx, dy); }
  double GetOrientation() override { return Own()->GetOrientation(); }
  void SetOrientation(double degrees) override { Own()->SetOrientation(degrees); }
  void Rotate(double degrees) override { Own()->Rotate(degrees); }
  // The results come back through the caller's references, and the HRESULT is the component's own,
  // so a failure there reaches the caller as it is.
  HRESULT GetAssociativePosition(QORBaseUnknown*& element, QORAssProjectingMode& mode) override {
    return Own()->GetAssociativePosition(element, mode);
  }
  HRESULT GetAssociativePosition(QORIDrwAssociativePosition_var& position) override {
    return Own()->GetAssociativePosition(position);
  }
  HRESULT SetAssociativePosition(QORBaseUnknown* element, double value, unsigned char flag,
                                 QORAssPositioningBehavior behavior, QORAssProjectingMode mode) override {
    return Own()->SetAssociativePosition(element, value, flag, behavior, mode);
  }
  HRESULT SetAssociativePosition(QORIDrwAssociativePosition_var& position) override {
    return Own()->SetAssociativePosition(position);
  }
  HRESULT GetAssociativeOrientation(QORIDrwAssociativeOrientation_var& orientation) override {
    return Own()->GetAssociativeOrientation(orientation);
  }
  HRESULT GetAssociativeOrientation(QORBaseUnknown*& element, QORAssProjectingMode& mode) override {
    return Own()->GetAssociativeOrientation(element, mode);
  }
  HRESULT SetAssociativeOrientation(QORIDrwAssociativeOrientation_var& orientation) override {
    return Own()->SetAssociativeOrientation(orientation);
  }
  HRESULT SetAssociativeOrientation(QORBaseUnknown* element, QORAssProjectingMode mode) override {
    return Own()->SetAssociativeOrientation(element, mode);
  }
  void SetGlobalTextStyle(QORIDrwTextStyle_var style) override { Own()->SetGlobalTextStyle(style); }
  QORIDrwTextStyle_var GetGlobalTextStyle() override { return Own()->GetGlobalTextStyle(); }
  void SetOrientationReference(int code) override { Own()->SetOrientationReference(code); }
  int GetOrientationReference() override { return Own()->GetOrientationReference(); }
  // Runs the build of the general component only; a test kind adds no step of its own.
  int Build() override { return Own()->Build(); }
  // The one answer here that does not come from the component: it reports 0 and does nothing.
  int UpdateLeader() override { return 0; }
  QORIDrwAnnFrame_var GetGlobalFrame() override { return Own()->GetGlobalFrame(); }
  void SetGlobalFrame(QORIDrwAnnFrame_var frame) override { Own()->SetGlobalFrame(frame); }
  void GetTextBox(QORMathPoint2D& lowerLeft, QORMathPoint2D& lowerRight, QORMathPoint2D& upperLeft,
                  QORMathPoint2D& upperRight) override {
    Own()->GetTextBox(lowerLeft, lowerRight, upperLeft, upperRight);
  }
  HRESULT SetTextBoxDisplay(QORDftTextBoxDisplay display) override { return Own()->SetTextBoxDisplay(display); }
  HRESULT GetTextBoxDisplay(QORDftTextBoxDisplay& display) override { return Own()->GetTextBoxDisplay(display); }

 private:
  // Looks the component up anew at each call and keeps no pointer. The result is used at once by
  // the callers above, so the feature type of a test kind must carry a QORDrwAnnotationComponent
  // extension. GetImpl needs the "this->" because it comes from a base that depends on the
  // template parameter.
  QORDrwAnnotationComponent* Own() { return QORExtensionOf<QORDrwAnnotationComponent>(this->GetImpl()); }
};

// A text that says nothing.
template <class Kind>
class TestText : public TestComponent<Kind> {
 public:
  // Both values are written, so a caller may pass uninitialised integers.
  void GetAnchor(int& horizontal, int& vertical) override { horizontal = vertical = 0; }
  // The setters of this class drop their arguments, so its getters give the same constants
  // whatever was set before.
  void SetAnchor(int, int) override {}
  int GetJustification() override { return 0; }
  void SetJustification(int) override {}
  double GetLineSpacing() override { return 0; }
  void SetLineSpacing(double) override {}
  // There is no list and no subtext at any index; callers get null from here and from GetSubText.
  QORISpecAttribute_var GetSubTextList() override { return nullptr; }
  QORIDrwSubText_var GetSubText(int) override { return nullptr; }
  void AddSubText(int, int, QORIDrwSubText_var) override {}
  void SetSubText(int, int, QORIDrwSubText_var) override {}
  void RemoveSubText(int, int) override {}
  int GetGlobalTextScoring() override { return 0; }
  void SetGlobalTextScoring(int) override {}
};

// Keeps the two texts and the flag it is given, unlike the other test kinds, whose own setters do
// nothing. The type name in QOR_CLASS has to be the one registered in test_kinds.cpp, or features
// of that type would not find this class.
class TestTarget : public TestText<QORIDrwDatumTarget> {  // of the type "TestTarget"
  QOR_CLASS(TestTarget, QORIDrwDatumTarget, QORDataExtension, "TestTarget")
 public:
  // Public, so a test can read or fill them without going through the interface.
  QORUnicodeString first, second;
  int diameter = 0;
  void SetFirstText(const QORUnicodeString& text) override { first = text; }
  void SetSecondText(const QORUnicodeString& text) override { second = text; }
  void SetDiameterFlag(int flag) override { diameter = flag; }
  QORUnicodeString GetFirstText() override { return first; }
  QORUnicodeString GetSecondText() override { return second; }
  int GetDiameterFlag() override { return diameter; }
};

// Answers constants to everything a roughness symbol is asked; the type it is registered on
// derives from "DrwSimpleText", not from a roughness type.
class TestRough : public TestText<QORIDrwRough> {  // of the type "TestRough"
  QOR_CLASS(TestRough, QORIDrwRough, QORDataExtension, "TestRough")
 public:
  void SetFirstText(const QORUnicodeString&) override {}
  void SetRoughType(int) override {}
  int GetRoughType() override { return 0; }
  void SetRoughContactArea(int) override {}
  int GetRoughContactArea() override { return 0; }
  void SetRoughMode(int) override {}
  int GetRoughMode() override { return 0; }
  // Neither this nor GetRoughInvert is supported. The latter leaves the integer behind the pointer
  // unwritten, so a caller has to look at the result first.
  HRESULT InvertRough() override { return E_NOTIMPL; }
  HRESULT GetRoughInvert(int*) override { return E_NOTIMPL; }
};

// A table of rows, each with its tolerance and its datum references. It derives from TestComponent
// directly and so answers the anchor methods itself. Rows and references are counted from 1 in the
// interface and from 0 in the vectors.
class TestFrame : public TestComponent<QORIDrwGDT> {  // of the type "TestFrame"
  QOR_CLASS(TestFrame, QORIDrwGDT, QORDataExtension, "TestFrame")
 public:
  struct Reference {
    QORUnicodeString datum;
    int modifier;
  };
  struct Row {
    int type, valueType;
    QORUnicodeString value;
    int modifier;
    std::vector<Reference> references;
  };
  // Tests fill this directly, since the setters below are empty and no method adds a row.
  std::vector<Row> rows;

  int GetNbRow() override { return static_cast<int>(rows.size()); }
  // Row 1 is rows[0]. With row 0 or a row past the end, at() throws std::out_of_range instead of
  // reading beyond the vector.
  int GetNbDatumReference(int row) override { return static_cast<int>(rows.at(row - 1).references.size()); }
  int GetToleranceType(int row) override { return rows.at(row - 1).type; }
  void GetTolerance(int row, int& valueType, QORUnicodeString& value, int& modifier) override {
    const Row& own = rows.at(row - 1);
    valueType = own.valueType, value = own.value, modifier = own.modifier;
  }
  // Both numbers count from 1: row 2 and index 1 read rows[1].references[0]. An index outside
  // either vector throws before the outputs are written.
  void GetDatumReference(int row, int index, QORUnicodeString& datum, int& modifier) override {
    const Reference& own = rows.at(row - 1).references.at(index - 1);
    datum = own.datum, modifier = own.modifier;
  }
  // The writing methods of the interface are accepted without effect, so what a test put into rows
  // stays as it was.
  void SetToleranceType(int, int) override {}
  void SetTolerance(int, int, QORUnicodeString, int) override {}
  void AddDatumReference(int, QORUnicodeString, int) override {}
  void SetDatumReference(int, int, const QORUnicodeString&, const int&) override {}
  void RemoveDatumReference(int, int) override {}
  // Leaves both integers as the caller had them, whereas TestText writes zeros.
  void GetAnchor(int&, int&) override {}
  void SetAnchor(int, int) override {}
};
