// What annotations answer: where they stand, their leaders, how they move, and what they are told when the drawing
// around them changes.
#pragma once

#include "interfaces/types.h"

// ---------------------------------------------------------------------------------------------------------------
// Position and orientation

// Answered by every annotation and dimension. The position is in view coordinates. The angle is in DEGREES,
// counter-clockwise; only a broken annotation keeps radians.
//
// An annotation may be tied to an element by an associative position and follow its direction by an associative
// orientation. Dimensions and broken annotations have neither: the eight operations for them answer E_NOTIMPL.
QOR_INTERFACE(QORIDrwAnnotation)
class QORIDrwAnnotation : public QORInterface<QORIDrwAnnotation> {
 public:
  // Stores the values as they are, whatever the annotation is tied to.
  virtual void InitPosition(double x, double y, double degrees) = 0;
  // The point that the associative position gives, else the stored one.
  virtual void GetPosition(double& x, double& y) = 0;
  // With an associative position, the nearest point that it allows is stored.
  virtual void SetPosition(double x, double y) = 0;
  virtual void Move(double dx, double dy) = 0;
  // From the sheet while the orientation reference is 0, else from the view.
  virtual double GetOrientation() = 0;
  virtual void SetOrientation(double degrees) = 0;
  virtual void Rotate(double degrees) = 0;  // by this angle

  // The element it is tied to, with one reference; E_FAIL: none.
  virtual HRESULT GetAssociativePosition(QORBaseUnknown*& element, QORAssProjectingMode& mode) = 0;
  // S_OK with a null handle: none.
  virtual HRESULT GetAssociativePosition(QORIDrwAssociativePosition_var& position) = 0;
  // Ties the annotation to the element, from its current position when the flag is set, else from the point that suits
  // the element. S_FALSE, and nothing changes: it would follow itself. The value has no effect.
  virtual HRESULT SetAssociativePosition(QORBaseUnknown* element, double value, unsigned char flag,
                                         QORAssPositioningBehavior behavior, QORAssProjectingMode mode) = 0;
  // Deletes the old one; null only does that.
  virtual HRESULT SetAssociativePosition(QORIDrwAssociativePosition_var& position) = 0;
  // S_OK with a null handle: none.
  virtual HRESULT GetAssociativeOrientation(QORIDrwAssociativeOrientation_var& orientation) = 0;
  virtual HRESULT GetAssociativeOrientation(QORBaseUnknown*& element, QORAssProjectingMode& mode) = 0;
  // Deletes the old one; null: E_FAIL.
  virtual HRESULT SetAssociativeOrientation(QORIDrwAssociativeOrientation_var& orientation) = 0;
  // The angle follows at the next build.
  virtual HRESULT SetAssociativeOrientation(QORBaseUnknown* element, QORAssProjectingMode mode) = 0;
};

// Answered by the annotations that carry text, and by dimensions.
//
// A style, frame or piece of text belongs to the annotation that got it first, and goes with it: make one for each. Two
// annotations look alike after QORIDrwTextProperties::SetValue.
QOR_INTERFACE(QORIDrwAnnotationComponent)
class QORIDrwAnnotationComponent : public QORInterface<QORIDrwAnnotationComponent, QORIDrwAnnotation> {
 public:
  // Null takes it away, but balloons, tolerance frames and roughness symbols can't be drawn without.
  virtual void SetGlobalTextStyle(QORIDrwTextStyle_var style) = 0;
  virtual QORIDrwTextStyle_var GetGlobalTextStyle() = 0;
  virtual void SetOrientationReference(int code) = 0;  // 0 the sheet, 1 the view
  virtual int GetOrientationReference() = 0;           // 1 while there is an associative orientation
  virtual int Build() = 0;                             // computes the annotation anew; 0 = good
  virtual int UpdateLeader() = 0;                      // 0, does nothing
  virtual QORIDrwAnnFrame_var GetGlobalFrame() = 0;
  virtual void SetGlobalFrame(QORIDrwAnnFrame_var frame) = 0;  // null takes it away
  // The corners of the drawn text; all (0, 0) when it isn't drawn, and for a broken annotation.
  virtual void GetTextBox(QORMathPoint2D& lowerLeft, QORMathPoint2D& lowerRight, QORMathPoint2D& upperLeft,
                          QORMathPoint2D& upperRight) = 0;
  virtual HRESULT SetTextBoxDisplay(QORDftTextBoxDisplay display) = 0;
  virtual HRESULT GetTextBoxDisplay(QORDftTextBoxDisplay& display) = 0;  // TextBoxValue when it was never set
};

// ---------------------------------------------------------------------------------------------------------------
// Leaders

// Answered by the annotations that carry text, and by dimensions.
QOR_INTERFACE(QORIDrwEltWithLeader)
class QORIDrwEltWithLeader : public QORInterface<QORIDrwEltWithLeader> {
 public:
  virtual QORIDrwLeader_var GetLeader(int index) = 0;  // null when there is none at this place
  virtual int GetNbLeader() = 0;
  virtual void AddLeader(QORIDrwLeader_var leader) = 0;  // and gives it the annotation's colour and line
  virtual void RemoveLeader(int index) = 0;              // 0 = all. The leaders themselves are not deleted
  virtual void RemoveLeader(QORIDrwLeader_var leader) = 0;
  // Appends the points of the text where leaders may start, which the caller deletes, and a code for each.
  virtual void GetLeaderAnchorPoints(QORListPtrQORMathPoint2D& points, QORRawCollint& codes) = 0;
  virtual QORMathPoint2D GetLeaderAnchorPoint(int index) = 0;  // (0, 0) when there is none at this place
  // Appends a shift for each anchor point. Datum features, datum targets and coordinates have them; else E_UNEXPECTED.
  virtual HRESULT GetAnchorDeltas(QORRawColldouble& deltas) = 0;
  // E_NOTIMPL.
  virtual HRESULT GetAnchorDeltasAndVectors(QORRawColldouble& deltas, QORListPtrQORMathDirection2D& directions) = 0;
  virtual void SetLeadersVisualization(int mode) = 0;
  virtual int GetLeadersVisualization() = 0;  // 1 shown, also when it was never set
  // 1: the box of the text covers leaders that cross it. Only stored.
  virtual HRESULT IsBlankingLeaderOnBBoxActive(unsigned char& active) = 0;
  // S_NOTAPPLIED for an annotation without this choice.
  virtual HRESULT SetBlankingLeaderOnBBoxMode(unsigned char mode) = 0;
};

// Leaders in space, of annotations in 3D views.
QOR_INTERFACE(QORIAnnEltWith3DLeader)
class QORIAnnEltWith3DLeader : public QORInterface<QORIAnnEltWith3DLeader> {
 public:
  virtual QORIAnn3DLeader_var Get3DLeader(int index) = 0;  // null when there is none at this place
  virtual int GetNb3DLeader() = 0;
  // Makes a leader that ends at the point (x, y, z) of the part.
  virtual HRESULT Add3DLeader(int anchorPoint, double x, double y, double z, QORIAnn3DLeader_var& leader,
                              QORSymbolType symbol) = 0;
  virtual void Remove3DLeader(int index) = 0;  // 0 = all
};

// The places on the text where leaders start, a record (QORAnnLeaderAnchor) for each.
QOR_INTERFACE(QORIAnnLeadersAnchor, "{9CF0DCEC-32B9-48C4-9AF7-0EAD3D5A486D}")
class QORIAnnLeadersAnchor : public QORInterface<QORIAnnLeadersAnchor> {
 public:
  virtual HRESULT SetLeaderAnchor(int index, const QORAnnLeaderAnchor* anchor) = 0;  // E_NOTIMPL
  virtual HRESULT GetLeaderAnchor(int index, QORAnnLeaderAnchor*& anchor) = 0;     // a new default record, S_NOTAPPLIED
  virtual HRESULT GetLeaderAnchorList(QORListValQORBaseUnknown_var& anchors) = 0;  // replaces the list
  virtual HRESULT GetNbAnchorPoint(int& count) = 0;
  virtual HRESULT GetAnnVersion(int& version) = 0;  // from 6 on, shifts are stored without the scale of the view
};

// ---------------------------------------------------------------------------------------------------------------
// Moves

// For a set of objects that move together: BeforeMove on all, Move on all, AfterMove on all. QORDrawingCommands::Move
// does that. A system of dimensions moves its members: whoever moves these too moves them twice.
QOR_INTERFACE(QORIMove2D)
class QORIMove2D : public QORInterface<QORIMove2D> {
 public:
  virtual HRESULT BeforeMove() = 0;  // lets go of what the object is tied to
  virtual void Move(const QORMathTransformation2D& transformation) = 0;
  virtual HRESULT AfterMove() = 0;                        // ties it again, at the new place
  virtual QORListValQORBaseUnknown_var GetMovable() = 0;  // always empty
};

// The same three steps when a view is exploded or scaled. A text that is scaled with its view keeps its size, and
// only the anchors of its leaders follow.
QOR_INTERFACE(QORIDftEquivMatrixForExplode)
class QORIDftEquivMatrixForExplode : public QORInterface<QORIDftEquivMatrixForExplode> {
 public:
  virtual HRESULT BeforeEquivMove() = 0;
  virtual HRESULT EquivMove(const QORMathTransformation2D& transformation) = 0;
  virtual HRESULT AfterEquivMove() = 0;
};

// Called on a fresh local copy of an annotation that came from a referenced detail.
QOR_INTERFACE(QORIDrwForLocalRef)
class QORIDrwForLocalRef : public QORInterface<QORIDrwForLocalRef> {
 public:
  virtual HRESULT UpdateForLocalRef(const double* position, QORBaseUnknown* reference) = 0;
};

// ---------------------------------------------------------------------------------------------------------------
// What happens to an annotation

// Called after undo and after redo on every object whose data were put back.
QOR_INTERFACE(QORIDrwUndoRedo)
class QORIDrwUndoRedo : public QORInterface<QORIDrwUndoRedo> {
 public:
  virtual void AfterUndoRedo() = 0;
};

// An object that follows the events of what it depends on: its activity, the geometry it measures.
QOR_INTERFACE(QORIDrwSubscriber)
class QORIDrwSubscriber : public QORInterface<QORIDrwSubscriber> {
 public:
  virtual HRESULT DoConnection() = 0;      // S_FALSE: it was connected
  virtual HRESULT RemoveConnection() = 0;  // S_FALSE: it was not
  virtual int IsConnected() = 0;           // not 0 = connected
  virtual void OnEventCalled(const char* event, void* publisher, QORNotification* notification, void* clientData,
                             int callbackId) = 0;
};

// What leaders, associative parts, 2D elements, annotations, dimensions and connectors have in common.
QOR_INTERFACE(QORIDrwElement)
class QORIDrwElement : public QORInterface<QORIDrwElement> {
 public:
  // Called once on each pasted element, after all copies were updated. Throws a QORDrwError when the element can't live
  // there.
  virtual void AdjustForPaste(QORISpecObject_var& target) = 0;
  // Appends what the element points at: connectors or measured elements, and the constraint or further elements.
  virtual HRESULT GetPointedElements(QORListValQORBaseUnknown_var& elements, QORListValQORBaseUnknown_var& others) = 0;
  // E_NOTIMPL.
  virtual HRESULT SetPointedElements(QORListValQORBaseUnknown_var& elements, QORListValQORBaseUnknown_var& others) = 0;
};

// An inactive annotation is not drawn. One that was made without an activity, as QORTextFactory and QORAnnInstanciate
// do it, is always active: S_OK, and nothing changes.
template <class Itf>
class QORAnnActivation : public QORInterface<Itf> {
 public:
  virtual HRESULT GetInactivationFlag(int* inactive) = 0;  // not 0 = inactive
  virtual HRESULT Activate() = 0;
  virtual HRESULT Deactivate() = 0;
};
QOR_INTERFACE(QORIActivate)
class QORIActivate : public QORAnnActivation<QORIActivate> {};
QOR_INTERFACE(QORIActivateInternal)
class QORIActivateInternal : public QORAnnActivation<QORIActivateInternal> {};

// Connected to a view, it is told when the view was moved, turned or scaled on its sheet.
QOR_INTERFACE(QORIDftViewPositioningObserver)
class QORIDftViewPositioningObserver : public QORInterface<QORIDftViewPositioningObserver> {
 public:
  virtual void AfterViewPositioned() = 0;
  virtual void Reserved2() {}
  virtual void Reserved3() {}
};

QOR_INTERFACE(QORIViewPlaneObserver)
class QORIViewPlaneObserver : public QORInterface<QORIViewPlaneObserver> {
 public:
  virtual void OnViewPlaneModified() = 0;  // the view looks at its part from elsewhere
};
QOR_INTERFACE(QORIViewOperatorsObserver)
class QORIViewOperatorsObserver : public QORInterface<QORIViewOperatorsObserver> {
 public:
  virtual void OnViewOperatorsModified() = 0;  // sections, details or breaks of the view changed
};

// Cuts the object off from the part that it belongs to.
QOR_INTERFACE(QORIIsolate)
class QORIIsolate : public QORInterface<QORIIsolate> {
 public:
  virtual HRESULT Isolate(int unused) = 0;
};

// The same for annotations, leaders and their associative parts, with a choice. Dimensions go on following theirs.
QOR_INTERFACE(QORIAnnIsolate, "{3A87FE53-7D74-4298-A63B-F75FCC110EF8}")
class QORIAnnIsolate : public QORInterface<QORIAnnIsolate> {
 public:
  enum ModeToIsolate {
    DetachLinks = 0,        // the annotation is free afterwards
    IsolateAndRebuild = 1,  // the links stay, what they point at is isolated
    IsolateOnly = 2
  };
  virtual HRESULT Isolate(ModeToIsolate mode) = 0;
  virtual bool HaveExternalConnector() = 0;  // a link reaches geometry through a connector to another document
};

// ---------------------------------------------------------------------------------------------------------------
// Names, colours and other properties

// The name that the user gave, else the name of the feature.
QOR_INTERFACE(QORIAlias)
class QORIAlias : public QORInterface<QORIAlias> {
 public:
  virtual void SetAlias(const QORUnicodeString& alias) = 0;
  virtual QORUnicodeString GetAlias() = 0;
};

// Who made the object. "AnnotFromQVDView" marks copies from views of 3D annotations.
QOR_INTERFACE(QORIOwner)
class QORIOwner : public QORInterface<QORIOwner> {
 public:
  virtual HRESULT SetOwner(const char16_t* owner) = 0;
  virtual HRESULT SetOwner(const QORUnicodeString& owner) = 0;
  virtual HRESULT GetOwner(char16_t*& owner) = 0;  // a new text; failure and null when it was never set
  virtual HRESULT GetOwner(QORUnicodeString& owner) = 0;
};

QOR_INTERFACE(QORI2DSubstituteColor)
class QORI2DSubstituteColor : public QORInterface<QORI2DSubstituteColor> {
 public:
  // Gives the object the new colour where it has the old one; S_FALSE: it has another. Parts from 0 to 255.
  virtual HRESULT SubstituteColor(unsigned oldRed, unsigned oldGreen, unsigned oldBlue, unsigned oldAlpha,
                                  unsigned newRed, unsigned newGreen, unsigned newBlue, unsigned newAlpha) = 0;
};

// Kept as long as the annotation is loaded, not stored.
QOR_INTERFACE(QORIAnnMirrorable)
class QORIAnnMirrorable : public QORInterface<QORIAnnMirrorable> {
 public:
  virtual HRESULT SetMirrorMode(int mode) = 0;  // 0 and 1 none, 2 x, 3 y, 4 both
  virtual HRESULT GetMirrorMode(int& mode) = 0;
};

QOR_INTERFACE(QORIAnnProperties, "{9D3B9117-328E-4AAE-8FEB-5D2154B8FCDA}")
class QORIAnnProperties : public QORInterface<QORIAnnProperties> {
 public:
  // The only key is "UILock", a bool. S_DEFAULTED: it was never set.
  virtual HRESULT GetProperty(const QOROmxKeyString& key, QOROmxAny& value) = 0;
  // E_INVALIDARG: unknown key, or a value of another type.
  virtual HRESULT SetProperty(const QOROmxKeyString& key, const QOROmxAny& value) = 0;
};

// What annotation commands may do inside a 2D detail. The answers are fixed.
QOR_INTERFACE(QORIDrwAnnotationEditor)
class QORIDrwAnnotationEditor : public QORInterface<QORIDrwAnnotationEditor> {
 public:
  virtual bool Reserved1() { return true; }
  virtual bool Reserved2() { return true; }
  virtual HRESULT ListFirstCodes(QORBaseUnknown* unused, QORRawCollint& codes) = 0;   // appends 18 codes
  virtual HRESULT ListSecondCodes(QORBaseUnknown* unused, QORRawCollint& codes) = 0;  // appends 0 to 8
  virtual bool Reserved5() { return false; }
  virtual bool Reserved6() { return false; }
};

// Called once on each dimension when a drawing of an older version is opened.
QOR_INTERFACE(QORIDibUpgrade)
class QORIDibUpgrade : public QORInterface<QORIDibUpgrade> {
 public:
  virtual HRESULT Upgrade() = 0;
};

// A selection that stands for another object. No class of the modeler answers it.
QOR_INTERFACE(QORI2DAssocSelection, "{55D5B3B2-C46E-4112-984E-04B5842E12A9}")
class QORI2DAssocSelection : public QORInterface<QORI2DAssocSelection> {
 public:
  virtual QORBaseUnknown_var GetSelectedObject() = 0;
  virtual HRESULT Reserved2() { return E_NOTIMPL; }
};

// Callouts of other applications.
QOR_INTERFACE(QORIAnnCalloutProperties, "{71333CBA-531E-4CDB-BD38-9634D3EEBEC3}")
class QORIAnnCalloutProperties : public QORInterface<QORIAnnCalloutProperties> {};
QOR_INTERFACE(QORIAnnCalloutTextEditor, "{89DDA907-9D9F-4170-B02D-48BCFC04D74C}")
class QORIAnnCalloutTextEditor : public QORInterface<QORIAnnCalloutTextEditor> {};
