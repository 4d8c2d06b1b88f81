#include "formula/FormulaSlips.h"

#include <gtest/gtest.h>

namespace formula {

TEST(FormulaSlips, WhatCompilesButCantBeMeant) {
    const struct {
        const char16_t* Formula;
        const char* Position;  // empty if the formula is correct
    } cases[]{
        {u"x:c>o and c>ref(c,1);", "1:7"},
        {u"x:20<c<21;", "1:7"},
        {u"x:(c>o) and (c>ref(c,1));\ny:ifthen(c>o,c or o,1)", ""},
        {u"a:c;\nx:count(c>o or a,N)", "2:13"},
        {u"m:d*2;\nD:c-o;", "1:3"},
        {u"x:=ref(X,1);", "1:8"},
        {u"d:c-o; m:d*n; {z} d1:m,colorred; // e\nn:n+1;", ""},
    };
    for (const auto& [formula, position] : cases) {
        const auto slip = FindSlip(QString::fromUtf16(formula), {QStringLiteral("N=3")});
        EXPECT_EQ(slip ? slip->Position.toStdString() : "", position)
            << QString::fromUtf16(formula).toStdString();
    }
}

}  // namespace formula
