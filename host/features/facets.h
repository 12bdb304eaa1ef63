// Facets of early objects that come and go.
#pragma once

#include "host/features/early_spec.h"

HRESULT QORRemoveFacet(const QORIEarlySpec_var& early, const QORUnicodeString& facet);  // with all that it holds
