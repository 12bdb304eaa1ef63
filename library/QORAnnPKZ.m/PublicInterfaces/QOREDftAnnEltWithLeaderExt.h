// Base of what annotations answer about their leaders to other applications.
#pragma once

#include "interfaces/public.h"

// Indexes of leaders and anchor points start at 1. The coordinates of a point are passed as two
// doubles, x before y.
class QOREDftAnnEltWithLeaderExt : public QORImplements<QORIDftElementWithLeader> {
 public:
  HRESULT GetNbLeader(int* count) override;
  HRESULT GetLeader(int index, QORIDftLeader** leader) override;
  // The pointer must be null on entry, or the call fails without making a leader.
  HRESULT AddLeader(int anchorPoint, const double start[2], QORIDftLeader** leader, QORSymbolType symbol) override;
  HRESULT RemoveLeader(int index) override;
  // The caller owns the three arrays, which are made with new[]: positions has two numbers for
  // each point, the others have one. If there are no points, the count is 0 and the pointers
  // aren't touched.
  HRESULT GetAnchorPoints(int* count, double** positions, int** codes, double** deltas) override;
  HRESULT GetAnchorPoint(int index, double position[2]) override;
  HRESULT SetLeadersVisualization(int mode) override;
  HRESULT GetLeadersVisualization(int* mode) override;
  HRESULT SetStandardBehavior(unsigned char mode) override;
  HRESULT GetStandardBehavior(unsigned char* mode) override;
  HRESULT SetAnchorDelta(int index, double delta) override;
  HRESULT GetAnchorDelta(int index, double* delta) override;
  HRESULT SlideAlongLeader(double dx, double dy) override;
  HRESULT SetAnchorSymbol(DftAnchorSymbol symbol) override;
  HRESULT GetAnchorSymbol(DftAnchorSymbol* symbol) override;
  HRESULT GetLineProperties(IUnknown** properties) override;
  HRESULT GetSubSet(const char16_t* name, const GUID& iid, IUnknown** subSet) override;
  HRESULT IsBlankingLeaderOnBBoxActive(unsigned char& active) override;
  HRESULT SetBlankingLeaderOnBBoxMode(unsigned char mode) override;
};
