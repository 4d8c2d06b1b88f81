#pragma once

#include <QString>

namespace tradeprog {

/// The requests to the trade server. The number is the first field of the request line.
enum EOperation : int {
    OpLogon = 0,
    OpOrder = 1,
    OpCancel = 2,
    OpPassword = 5,
    OpLogout = 6,
    OpOrders = 11,
    OpFills = 12,
    OpPositions = 13,
    OpFunds = 14,
    OpCodes = 16,
    OpQuote = 17,
    OpBill = 20,
    OpTransfers = 24,
    OpTransfer = 25,
    OpCloses = 62,
    OpHistory = 120,
    OpMaxAmount = 200,
    OpClientInfo = 250,
    OpGuideStamp = 400,
    OpGuide = 401,
    OpServerDate = 500,
};

/// Name of an operation for the day's log. Requests aren't logged, as they contain the password.
QString GetOpCodeName(int operation);

}  // namespace tradeprog
