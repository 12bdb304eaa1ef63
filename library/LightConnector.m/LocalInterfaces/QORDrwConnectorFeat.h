// The connector itself: what it stores, what that leads to in the part as it is now, and when it has to be computed
// anew.
//
// What it leads to is found when it is asked for, and again as soon as the part has another body: nobody is ever given
// a cell of an older one. Whether that is so is looked at with each question, but only once in a QORCntrReading.
#pragma once

#include <memory>
#include <optional>
#include <string_view>
#include <utility>
#include <vector>

#include "host/drawing/generated.h"
#include "host/drawing/view.h"
#include "host/features/events.h"
#include "host/part/brep_access.h"
#include "host/part/product_links.h"
#include "library/LightConnector.m/LocalInterfaces/QORDrwCtorModelToolbox.h"
#include "library/LightConnector.m/LocalInterfaces/WatchedLink.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnParent.h"

class QORDrwConnectorFeat : public QORSpecObjectExt,
                            public QORImplements<QORIDrwConnectorAccess, QORIDrwEltInView, QORIOwnValues> {
  QOR_CLASS(QORDrwConnectorFeat, QORSpecObjectExt, QORDataExtension, "LIGHTCONNECTOR")

 public:
  ~QORDrwConnectorFeat() override;

  // Behind any interface of a connector. Null, and reported, for everything else.
  static QORDrwConnectorFeat* Of(const QORBaseUnknown* connector);

  // ---- What it stores

  QORISpecAttrAccess_var GetAccess() { return this; }
  // Null when it lacks the attribute, and reported for a name that no connector knows.
  QORISpecAttrKey_var GetKey(const char* name);
  bool IsValued(const char* name);
  bool HasTechnoLink() { return IsValued("_LinkStack"); }             // to what is drawn, not to the part
  bool KeepsNumbers() { return GetKey("YqToXqDimGeom") != nullptr; }  // geometry of its own, from a converted drawing

  bool Has(int anyOfTheseBits);
  void SetBits(int bits, bool on = true);
  void SetStackElmDeletedForTchnLk() { SetBits(CntrStackElementDeleted); }
  void SetComputeAnn2DGeomMode() { SetBits(CntrKeepsGeometry); }
  void SetSOResolManufMode(int mode);  // CntrManufInProcess or CntrManufExtract
  void SetAutoRestoreIntegrityMode(bool on) { SetBits(CntrNoAutoRestore, !on); }
  unsigned char IsStackElmDeletedForTchnLk() { return Has(CntrStackElementDeleted); }
  unsigned char IsComputeAnn2DGeomMode() { return Has(CntrKeepsGeometry); }
  unsigned char IsSOResolManufInProcessMode() { return Has(CntrManufInProcess); }
  unsigned char IsOnTR() { return Has(CntrOnTechResult); }
  unsigned char IsOnTmpGeomOnFeat() { return Has(CntrOnTmpGeomOnFeat); }
  unsigned char IsIsoDocInstPrdAndRef() { return Has(CntrOneDocument); }
  unsigned char GetAutoRestoreIntegrityMode();  // whether links are led to what the product stands for now

  // Which point or line of the target it is for. S_FALSE, and the record untouched: nothing is stored.
  HRESULT ReadAssociativity(QORAnnAssociativity& record);
  void WriteAssociativity(const QORAnnAssociativity& record);

  // ---- What that leads to

  QORIView_var GetParentView() override;  // the stored one, else that of what points at the connector
  QORISpecObject_var GetProduct(unsigned char* valued = nullptr);
  // From the product's own axes into the view; null when there is no such place.
  std::shared_ptr<const QORMathTransformation> GetContext();
  // The access, or what else the geometry link leads to. Valued: there is a link.
  HRESULT GetReferenceObject(QORILinkableObject_var& object, unsigned char* valued = nullptr);
  // The technological result, looked for by its name among those of its kind when the link to it is lost. S_FALSE: it
  // is on none.
  HRESULT GetPointedSpecFeat(QORISpecObject_var& feature);
  QORISpecObject_var GetActiveToolFromSpec(const QORISpecObject_var& feature);
  HRESULT GetNamingStability(QORUnicodeString& name);
  HRESULT UpdateTRNameIfSo();                                // links its technological result, and keeps its name
  HRESULT SetNewBRepLink(const QORIBRepAccess_var& access);  // in the same document

  // The curves in the view that stand for it, as they were last recorded.
  HRESULT GetListOfItems(QORListPtrQORGeometry& items);
  HRESULT SetListOfItems(const QORListValQORIDrawItem_var& items);

  // ---- What it was computed to. Empty when it leads to nothing.

  // The cells that the link designates, the picked one first; or one piece of temporary geometry.
  const QORListValQORBaseUnknown_var& GetLocatedCells();
  // Its own edge or cut is gone, and another one shows as the same line.
  bool IsShownByOther() { return GetLocated().sight || GetShown().isOther; }
  // A section shows the other side of the round face only: the view looks from behind, or the face has turned.
  bool ShowsOtherSide();
  QORISpecObject_var GetCuttingLine();
  bool IsOnShownWall();  // an edge of a wall that the view shows as a line
  // The same, or in a section what was cut out of them.
  const QORListValQORBaseUnknown_var& GetTopologyResult();
  const QORListValQORBaseUnknown_var& GetLocatedGeometries();  // of the part, where it stands in the view's space
  const QORAnn2DGeometry* GetCached2DGeometry();               // null unless it keeps its geometry
  // Geometry of the modeler that lives as long as its handle; null when there is none.
  QORGeometry_var MakeGeometry(const QORAnn3DGeometry& geometry, const QORMathTransformation& place = {});

  // Old connectors have fewer integers.
  struct StoredRecord {
    int integerCount = 0;
    bool hasReals = false;
    QORAnnAssociativity values;
  };
  // What was answered already in the present reading, and goes with it. Null outside of one.
  struct Answers {
    // What it stores, until it stores something else.
    struct Stored {
      std::optional<int> bits, type;
      std::vector<std::pair<std::string_view, bool>> areValued;
      std::optional<bool> hasConsistentDocIds;
      std::optional<StoredRecord> record;
      std::optional<std::pair<QORISpecObject_var, unsigned char>> product;
      std::optional<QORIView_var> view;
      std::optional<std::shared_ptr<const QORMathTransformation>> place;
    };
    struct Items {
      int mode;
      QORListValQORIDrawItem_var items;
      HRESULT result;
    };
    struct Geometry {
      QORAnnConfiguration configuration;
      QORAnn2DGeometry flat;
      QORAnn3DGeometry inSpace;
    };
    Stored stored;
    std::optional<QORILinkableObject_var> reference;
    bool isLocated = false, isShown = false;
    std::vector<Items> items;
    std::vector<Geometry> geometries;  // one for each configuration
    std::optional<int> targetState;
  };
  Answers* GetAnswers();
  // Looked for only once in a reading.
  template <class Answer, class Find>
  Answer Recall(std::optional<Answer> Answers::Stored::*answer, const Find& find) {
    if (const Answers* known = GetAnswers(); known && known->stored.*answer) return *(known->stored.*answer);
    const Answer found = find();
    if (Answers* answers = GetAnswers()) answers->stored.*answer = found;
    return found;
  }

  // ---- Update

  // While this lives, the connector writes down what it has found, which doesn't change what it stores else.
  class Noting {
   public:
    explicit Noting(QORDrwConnectorFeat& connector) : connector_(connector) { connector_.isNoting_ = true; }
    Noting(const Noting&) = delete;
    ~Noting() { connector_.isNoting_ = false; }

   private:
    QORDrwConnectorFeat& connector_;
  };

  int Update(QORBaseUnknown_var domain) override;
  int Build() override;        // 0: it leads to something; else 1
  bool HasChanged() override;  // the part's geometry here, or how the view shows it
  unsigned char IsUpToDate(QORBaseUnknown_var domain) override;
  HRESULT BuildBuffers();
  HRESULT ClearBuffer();         // it is computed anew at the next question
  HRESULT InternalDataUpdate();  // after its links have changed
  void Outdate();                // it, and everything that depends on it
  void OutdateCells();           // the same, but its links still lead where they did

  void InitCallBacks();  // hears from now on of changes of what it leads to
  void RemoveCallBacks();
  void ValueChanged(const QORISpecAttrKey_var& key) override;

  QORISpecAttrKey_var GetMainKeyForListenerOnReference();  // of the first link there is: to the tool, a cell, a result
  unsigned char UsePrdLinkForUpdateStatus();               // whether changes of the product count
  HRESULT GetProdTS(const QORIProduct_var& product, int* stamp);
  unsigned char HasCntrConsistentDocIds();  // its links lead to the document that its product stands for
  HRESULT CleanCntrDocIds();                // leads them there
  QORProductLinks GetPartLinks();

  // Refused: connectors are given their view by the factory.
  HRESULT SetViewAttr(QORIView_var view) override;
  HRESULT ChkViewForAgregation(unsigned char flag) override;
  void SpecsHaveBeenChanged() override;

  HRESULT ChangeComponentState(int from, int to, void* context) override;

 private:
  // What was found in the part.
  struct Located {
    QORListValQORBaseUnknown_var cells;
    QORGeoFactory_var owner;  // of temporary geometry that was made for the connector
    int bodyTag = 0;          // of the body that the cells belong to
    // The part has split its face anew, and the link can't tell which of these pieces it is: only what a section cuts
    // out of them may.
    bool isAmbiguous = false;
    // From where other edges show in place of its own, in the axes of the part.
    std::optional<QORMathDirection> sight{};
  };
  // How the view shows it. Found when somebody asks.
  struct Shown {
    QORMathPlane plane;    // of the view
    QORMathPlane product;  // where the product's own axes lay
    QORListValQORBaseUnknown_var topology, geometries;
    std::optional<QORAnn2DGeometry> flat;
    QORISpecObject_var cuttingLine;
    bool isOther = false;
  };

  QORIView_var GetOwnView();  // the stored one
  QORILinkableObject_var FindReference(unsigned char* valued);
  bool IsCompleteWithoutCells();
  bool IsProductGone();
  bool IsProductReplaced(const QORILinkableObject_var& reference);
  bool FindConsistentDocIds();
  bool FindCells();  // false: there are none now
  void StayAtCell(QORILinkableObject_var& reference);
  Located LocateCells(const QORILinkableObject_var& reference);
  bool IsOneLine();  // all cuts of its faces lie in one, whichever is meant
  void LocateInLine(const QORIBRepAccess_var& access, Located& located);
  std::optional<QORMathDirection> GetSight();  // none: the view shows nothing as it lies in the part
  HRESULT FindSectionAgain(const QORListValQORBaseUnknown_var& cells);
  bool IsStale();
  std::uint64_t MakeTrace();
  const Located& GetLocated();
  const Shown& GetShown();
  Shown Show();
  std::vector<QORAnnParent> MakeParents(const QORAnnAssociativity& record, const QORMathPlane& plane,
                                        const QORMathTransformation& place, const QORISpecObject_var& section);
  bool IsCutBy(const QORISpecObject_var& section, const QORAnnAssociativity& record);  // what the record means
  QORISpecObject_var FindCuttingLine(const QORAnnAssociativity& record);
  QORISpecObject_var FindLineThroughAxis(const QORISpecObject_var& own, QORAnnAssociativity record);
  QORGeometry_var Interpret(QORAnnParent& parent, const QORMathTransformation& place, QORCell_var& cell);
  QORMathTransformation GetPlace();
  std::unique_ptr<QORMathTransformation> GetUnfolding();
  void DropResults();
  void DropCells();  // the same, but its links still lead where they did
  const char* GetMainLink();
  bool Watch(std::optional<WatchedLink>& watched, const char* link, const char* timeStamp);

  Answers* answers_ = nullptr;
  unsigned answersIn_ = 0;                  // the reading that these belong to
  std::unique_ptr<const Located> located_;  // null: it has to be built
  std::unique_ptr<const Shown> shown_;
  QORIBRepAccess_var access_;  // that the cells were found by
  std::uint64_t trace_ = 0;    // of what the last update found; 0: none that can be compared
  bool areCallBacksSet_ = false, isNoting_ = false;
  std::optional<WatchedLink> productLink_, referenceLink_;
  QORIHlrView_var lines_;  // of its view, once it hears of their changes
};
