// Each scenario and random family is a case of its own. With TRACE=1 in the environment a case tells what
// happens, minute by minute.
#include <gtest/gtest.h>

#include "Days.h"

namespace {

std::vector<TTrial> AllTrials() {
    std::vector<TTrial> trials = GetDays();
    for (const std::vector<TTrial>& more : {GetSpreadDays(), GetRandomDays()})
        trials.insert(trials.end(), more.begin(), more.end());
    return trials;
}

class TrialsTest : public testing::TestWithParam<TTrial> {};

TEST_P(TrialsTest, GoesRight) {
    TWorld::IsTraced = qEnvironmentVariableIsSet("TRACE");
    EXPECT_EQ(GetParam().Run().toStdString(), "");
}

INSTANTIATE_TEST_SUITE_P(Machine, TrialsTest, testing::ValuesIn(AllTrials()), [](const auto& trial) {
    return QString(trial.param.Name).replace(u'-', u'_').toStdString();
});

}  // namespace

void PrintTo(const TTrial& trial, std::ostream* out) {
    *out << trial.Name.toStdString();
}
