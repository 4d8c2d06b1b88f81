#include "datacenter/SpreadData.h"

namespace datacenter {

ITLDataInterface* TLDataIntf = nullptr;

}  // namespace datacenter
