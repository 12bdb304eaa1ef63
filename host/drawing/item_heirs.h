// What is tied to the items of a generated view, once these are others. For the sources of this folder alone.
#pragma once

#include "host/drawing/item_renewal.h"

// Lets it go on at the items that show the same of the part now.
void QORFollowItems(const QORRenewedItems& items);
