#include "library/QORAnnFactory.m/PublicInterfaces/QORAnnLeaderFactory.h"

#include "host/drawing/annotation_parts.h"
#include "host/features/document.h"
#include "host/features/feature_types.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"

QORIAnn3DLeader_var QORAnnLeaderFactory::Create3DLeader(QORIContainer_var container, int anchorPoint, double x,
                                                        double y, double z, int symbolType) {
  QOROsmSUHandler startup("Ann3DLeader", "", "AnnCatalog.feat");
  QORISpecObject_var feature;
  if (AnnFails(SUCCEEDED(startup.IsValid()) && SUCCEEDED(startup.Instanciate(feature, container, "")))) return nullptr;
  const QORIAnn3DLeader_var leader = feature;
  if (AnnMissing(leader)) return nullptr;
  leader->SetAnchorPoint(anchorPoint);
  leader->SetSymbol(static_cast<QORSymbolType>(symbolType));
  leader->SetPoint(0, x, y, z);
  return leader;
}
