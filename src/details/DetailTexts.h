#pragma once

#include <QString>
#include <QStringList>

#include "pages/DealRow.h"

/// Fixed texts of the deal lists (User\PriceLabel\AcceptList.xml) and of the trade details (Detail.xml beside
/// it), by their names in the files. Both are read at the first use, over built-in ones; they are never
/// written.
namespace details {

/// Empty for a name that is none.
QString Text(const char* name);
/// The items of a list; those that the file lacks are the built-in ones.
const QStringList& TextList(const char* name);

const pages::TDealWords& DealWords();
/// The deal-list columns that the short form shows.
const std::vector<int>& ShownDealColumns();

/// For tests: reads the files again.
void ForgetTexts();

}  // namespace details
