// Base of what annotations do when they are isolated: they stop following the geometry that they are tied to, and look
// the same as before. The lines that join them to that geometry become lines of the view.
#pragma once

#include "interfaces/annotation.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDftAnnotationToolBox.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnToolbox.h"

struct AnnotationTies;

class QORAnnotationAnnIsolateAdapt : public QORImplements<QORIAnnIsolate> {
 public:
  HRESULT Isolate(ModeToIsolate mode) override;
  bool HaveExternalConnector() override;  // also true when that can't be told

  // Tells which symbol a leader without one of its own gets. A failure: leaders keep that they have none.
  virtual HRESULT GetTypeAnnot(QORDftAnnotationToolBox::TypeAnnot& kind) = 0;
  virtual HRESULT DoSpecificIsolate() { return S_OK; }  // what the kind does beside, at the end

 protected:
  virtual HRESULT GetAssocType(QORIDrwLeader_var leader, int& assocType);

 private:
  // Of an annotation or a leader. `made` holds the ends of the lines that were made so far, two for each: none is made
  // twice.
  void IsolateTies(const AnnotationTies& ties, const QORBaseUnknown_var& owner, ModeToIsolate mode,
                   QORListValQORMathPoint2D& made);
  void IsolateAssociativeReferences(const QORIDrwEltWithLeader_var& element, ModeToIsolate mode,
                                    QORListValQORMathPoint2D& made);
  HRESULT IsolateAdditionalLine(const QORBaseUnknown_var& element, QORListValQORMathPoint2D& made);
  void SetLeaderAssociativeSymbol(const QORIDrwLeader_var& leader);
};
