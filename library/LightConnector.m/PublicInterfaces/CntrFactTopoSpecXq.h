// A cell that a connector shall point at, and how a view designates it. The designation decides how the connector lives
// through changes of the part: a dynamic one follows all pieces of a split face, a selecting one the piece that was
// picked.
#pragma once

#include "host/part/part.h"
#include "interfaces/types.h"

class CntrFactTopoSpecXq {
 public:
  // The tool that the cell belongs to may be null.
  CntrFactTopoSpecXq(const QORCell_var& cell, const QORBody_var& body, const QORIBasicTool_var& tool)
      : cell_(cell), body_(body), tool_(tool) {}
  CntrFactTopoSpecXq(const QORCell_var& cell, const QORBody_var& body, unsigned char manufInProcess)
      : cell_(cell), body_(body), manufInProcess_(manufInProcess) {}

  HRESULT ChkData() const;  // E_UNEXPECTED unless cell, body and tool are there and in one document
  // The handle must be empty.
  HRESULT ComputeLO(QORIBRepAccess_var& access, const QORIView_var& view) const;

  QORCell_var GetInputCell() const { return cell_; }
  QORBody_var GetInputBody() const { return body_; }
  QORIBasicTool_var GetInputBasicTool() const { return tool_; }
  unsigned char IsManufInProcessRequested() const { return manufInProcess_; }

  // The designation of an access that was just decoded, for a link from that view. Dynamic: as the view shows the part,
  // not as manufacturing does.
  static QORIBRepAccess_var ChooseLink(const QORIBRepAccess_var& decoded, const QORIView_var& view,
                                       const QORIBasicTool_var& tool, bool dynamic);

 private:
  QORCell_var cell_;
  QORBody_var body_;
  QORIBasicTool_var tool_;
  unsigned char manufInProcess_ = 0;
};
