#pragma once

#include <QString>
#include <QStringList>

#include "pages/DealRow.h"

/// The texts of the deal lists (User\PriceLabel\AcceptList.xml) and of the trade details (Detail.xml beside
/// it), by their names in the files. Both files are read at the first use, and never written. What they lack
/// is built in.
namespace details {

/// Empty for an unknown name.
QString Text(const char* name);
/// The items of a list; those that the file lacks are the built-in ones.
const QStringList& TextList(const char* name);

const pages::TDealWords& DealWords();
/// The deal-list columns that the short form shows.
const std::vector<int>& ShownDealColumns();

/// For tests: reads the files again.
void ForgetTexts();

}  // namespace details
