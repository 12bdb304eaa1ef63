// The pieces that a dimension is drawn with, for the display and for those who pick on it.
#pragma once

#include "host/runtime/object.h"

// Answered by dimensions. The legacy element that draws the dimension tells them; one that isn't drawn yet is built
// first. Pieces count from 1. Points are view coordinates; the third is the centre of an arc.
//
// Types: 1 the line that carries the value, 2 its second part, 3 a leader, 4 the second part of a leader, 5 an
// extension line, 6 one of the three parts of a foreshortened line. Subtypes: 1 straight, 2 an arc.
QOR_INTERFACE(QORIDftGraphicDimension)
class QORIDftGraphicDimension : public QORInterface<QORIDftGraphicDimension> {
 public:
  virtual HRESULT GetNbComponents(int& count) = 0;  // of the dimension line. E_FAIL: the dimension can't be drawn
  virtual HRESULT GetComponent(int i, int& type, double p1[2], double p2[2], double p3[2], int& subType) = 0;
  virtual HRESULT GetNbExtensionComponents(int& count) = 0;
  virtual HRESULT GetExtensionComponent(int i, int& type, double p1[2], double p2[2], double p3[2], int& subType) = 0;
};
