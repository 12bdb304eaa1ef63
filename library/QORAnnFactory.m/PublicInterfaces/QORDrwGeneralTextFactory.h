// Factories of annotations with text. An application makes one for the view that is to hold the annotation:
//
//   QORDrwBalloonFactory factory(view);
//   factory.CreateBalloon(end.x, end.y, place.x, place.y, text);
//
// Places are in the view. Null: it could not be made, and nothing is left of it.
//
// With a default instance of their type (QORFeatureCatalog::SetDefault), new annotations look like that, but for what
// the drawing's standard says about datums, coordinates and roughness symbols.
#pragma once

#include "interfaces/kinds.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGenericFactory.h"

class QORDimSystemDefinition;
class QORIDrwDimSystem;
using QORIDrwDimSystem_var = QORVar<QORIDrwDimSystem>;

class QORDrwGeneralTextFactory : public QORDrwGenericFactory {
 public:
  // Without a type it only makes parts of annotations.
  explicit QORDrwGeneralTextFactory(QORBaseUnknown* context, const char* type = "")
      : QORDrwGenericFactory(context), type_(type) {}

  HRESULT ApplyStyle(QORISpecObject_var feature) override;  // only makes the drawing's standard the current one
  HRESULT Aggregate(QORISpecObject_var feature) override;   // into the view
  void GetInitSUH(QORUnicodeString& type, QORUnicodeString& clientId, QORUnicodeString& catalog) override;

  // Gives a new feature what its kind needs, and takes from a default instance what is particular to it: texts, leaders
  // and ties.
  virtual void PrepareInstance(QORISpecObject_var feature);
  virtual QORIDrwAnnFrame_var CreateFrame();
  virtual QORIDrwSubText_var CreateSubText();
  virtual QORIDrwTextStyle_var CreateTextStyle();
  // The anchor point counts in the list of the frame, as QORAnnLeaderFactory says.
  virtual QORIDrwLeader_var CreateLeader(int anchorPoint, double x, double y, int symbolType);
  QORUnicodeString STDName();  // of the drawing's standard

 protected:
  HRESULT ManageModelEvents(QORISpecObject_var feature) override;
  // Whether what shows the owner is told of the new feature: when there is something to be drawn.
  virtual bool IsAnnounced(const QORISpecObject_var& feature) const;
  // A feature of the kind, not prepared yet.
  template <class Kind>
  QORVar<Kind> Make(unsigned char* isDefault = nullptr) {
    unsigned char ignored;
    QORISpecObject_var feature;
    const HRESULT result = GetInstance(feature, isDefault ? *isDefault : ignored);
    const QORVar<Kind> annotation = feature;
    if (SUCCEEDED(result) && annotation) return annotation;
    Discard(feature);
    return nullptr;
  }
  void AddLeader(const QORISpecObject_var& feature, int anchorPoint, double x, double y);
  // Draws it and puts it into the view.
  void Finish(const QORISpecObject_var& feature);

 private:
  static void Discard(const QORISpecObject_var& feature);
  void PreparePieces(const QORISpecObject_var& feature, int count);

  const char* type_;
  int leaderSymbol_ = -1;  // of the default instance
};

class QORDrwSimpleTextFactory : public QORDrwGeneralTextFactory {  // the place is the lower left corner
 public:
  explicit QORDrwSimpleTextFactory(QORBaseUnknown* context) : QORDrwGeneralTextFactory(context, "DrwSimpleText") {}
  virtual QORIDrwSimpleText_var CreateFeatText(double x, double y, int justification, double height, int count,
                                               QORUnicodeString* const texts, QORIView_var unused);
};

class QORDrwBalloonFactory : public QORDrwGeneralTextFactory {
 public:
  explicit QORDrwBalloonFactory(QORBaseUnknown* context) : QORDrwGeneralTextFactory(context, "DrwBalloon") {}
  QORIDrwBalloon_var CreateBalloon(double leaderX, double leaderY, double x, double y, QORUnicodeString& text);
};

// The place is the upper left corner of the box. After SetAnchor(1, 2) it is the middle of the upper side.
class QORDrwDatumFeatureFactory : public QORDrwGeneralTextFactory {
 public:
  explicit QORDrwDatumFeatureFactory(QORBaseUnknown* context) : QORDrwGeneralTextFactory(context, "DrwDatumFeature") {}
  QORIDrwDatumFeature_var CreateDatumFeature(double leaderX, double leaderY, double x, double y,
                                             QORUnicodeString& text);
};

class QORDrwDatumTargetFactory : public QORDrwGeneralTextFactory {
 public:
  explicit QORDrwDatumTargetFactory(QORBaseUnknown* context) : QORDrwGeneralTextFactory(context, "DrwDatumTarget") {}
  QORIDrwDatumTarget_var CreateDatumTarget(double leaderX, double leaderY, double x, double y, QORUnicodeString& upper,
                                           QORUnicodeString& lower, int withDiameter);
};

// The rows are for the caller to fill; it is drawn by its next build. The leader starts in the middle of the right
// side: for an element on the left, give it another anchor point.
class QORDrwGDTFactory : public QORDrwGeneralTextFactory {
 public:
  explicit QORDrwGDTFactory(QORBaseUnknown* context) : QORDrwGeneralTextFactory(context, "DrwGDT") {}
  QORIDrwGDT_var CreateGDT(double leaderX, double leaderY);
  QORIDrwGDT_var CreateGDT();
};

// With six texts each, around the sign from 0: 0 and 1 stand above each other over its short arm, and a single value is
// 1; 2 to the left of its tip, the allowance; 3 above its line, the treatment; 4 below the line; 5 right of the tip.
class QORDrwRoughnessFactory : public QORDrwGeneralTextFactory {
 public:
  explicit QORDrwRoughnessFactory(QORBaseUnknown* context) : QORDrwGeneralTextFactory(context, "DrwRough") {}
  HRESULT ApplyStyle(QORISpecObject_var) override { return S_OK; }
  virtual QORIDrwRough_var CreateDrwRoughness(double x, double y, double height, const QORUnicodeString* texts,
                                              int type, int contactArea, int mode);
  virtual QORIDrwRough_var CreateDrwRoughness(double x, double y, const QORUnicodeString* texts);

 private:
  void Complete(const QORIDrwRough_var& rough, const QORUnicodeString* texts);
};

class QORDrwCoordDimensionFactory : public QORDrwGeneralTextFactory {
 public:
  explicit QORDrwCoordDimensionFactory(QORBaseUnknown* context)
      : QORDrwGeneralTextFactory(context, "DrwCoordDimension") {}
  HRESULT ApplyStyle(QORISpecObject_var) override { return S_OK; }
  HRESULT Aggregate(QORISpecObject_var) override { return S_OK; }
  // Shows where the element has the point that lies nearest to the pick, and follows that point. Of what a view shows
  // of a part that is a corner, picked itself and not by a line that ends there. Three coordinates, when they are
  // wanted, have only such corners; everything else has two. E_FAIL and null: it has no point. A hole of a part has
  // none: distances to its axis, picked with AnnPickAxis, say where it is.
  virtual HRESULT CreateDrwCoordDimension(double* pickPoint, QORBaseUnknown* element, double* position,
                                          QORIDrwCoordDimension_var& result, unsigned char is3D);
  // Lets the leader of coordinates end on the corner of a part that the view shows of an element: of its own point, or
  // of a connector, which may belong to another view. S_FALSE: it shows none, and the leader stays as it is.
  static HRESULT TieToCorner(const QORIDrwLeader_var& leader, const QORIView_var& view,
                             const QORBaseUnknown_var& element);

 private:
  void AddCoordinates(const QORISpecObject_var& feature, bool isInSpace);
};

// Around a first dimension, which has to be a distance or an angle. Members come in later through QORIDrwDimSystem.
class QORDrwDimSystemFactory : public QORDrwGeneralTextFactory {
 public:
  explicit QORDrwDimSystemFactory(QORBaseUnknown* context) : QORDrwGeneralTextFactory(context, "DrwDimSystem") {}
  // What the definition leaves open is as the standard wants it. Null: no such system can be made of the dimension,
  // which stays as it was.
  QORIDrwDimSystem_var CreateDimSystem(QORIDrwDimDimension* base, QORDimSystemDefinition& definition);

 protected:
  // There is nothing of a system to be drawn, but its members are told through it.
  bool IsAnnounced(const QORISpecObject_var&) const override { return true; }
};
