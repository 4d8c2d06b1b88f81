#include "platform/IniFile.h"

#include "platform/Gbk.h"
#include "platform/Paths.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

using namespace platform;

namespace {

const QString Text = QStringLiteral(
    "; 说明\r\n"
    "[Names]\r\n"
    "82|0101=果品一\r\n"
    "; 保留\r\n"
    "Rate=12\r\n"
    "\r\n"
    "[Other]\r\n"
    "on=yes\r\n");

}  // namespace

TEST(IniFile, ReadsWithoutRegardToCase) {
    const TIniFile file = TIniFile::FromBytes(ToGbk(Text));
    EXPECT_EQ(file.ReadString(QStringLiteral("names"), QStringLiteral("82|0101")), QStringLiteral("果品一"));
    EXPECT_EQ(file.ReadInteger(QStringLiteral("NAMES"), QStringLiteral("rate")), 12);
    EXPECT_EQ(file.ReadInteger(QStringLiteral("Names"), QStringLiteral("82|0101"), 7), 7);
    EXPECT_TRUE(file.ReadBool(QStringLiteral("other"), QStringLiteral("ON")));
    EXPECT_TRUE(file.ReadBool(QStringLiteral("other"), QStringLiteral("missing"), true));
    EXPECT_EQ(file.ReadSections(), QStringList({QStringLiteral("Names"), QStringLiteral("Other")}));
    EXPECT_EQ(file.ReadSection(QStringLiteral("names")),
              QStringList({QStringLiteral("82|0101"), QStringLiteral("Rate")}));
}

TEST(IniFile, WritingKeepsEverythingElse) {
    TIniFile file = TIniFile::FromBytes(ToGbk(Text));
    EXPECT_EQ(file.ToBytes(), ToGbk(Text));

    file.WriteInteger(QStringLiteral("names"), QStringLiteral("RATE"), 13);
    file.WriteString(QStringLiteral("names"), QStringLiteral("New"), QStringLiteral(" a=b\r\n[Other]\n "));
    file.WriteString(QStringLiteral("Third"), QStringLiteral("k"), QStringLiteral("v"));
    EXPECT_EQ(FromGbk(file.ToBytes()),
              QStringLiteral("; 说明\r\n[Names]\r\n82|0101=果品一\r\n; 保留\r\nRate=13\r\n"
                             "New=a=b  [Other]\r\n\r\n[Other]\r\non=yes\r\n[Third]\r\nk=v\r\n"));
    const TIniFile again = TIniFile::FromBytes(file.ToBytes());
    EXPECT_EQ(again.ReadString(QStringLiteral("Names"), QStringLiteral("new")),
              QStringLiteral("a=b  [Other]"));
}

TEST(IniFile, SaveAndMissingFile) {
    const QTemporaryDir folder;
    const QString path = folder.filePath(QStringLiteral("a.ini"));
    TIniFile file(path);
    EXPECT_TRUE(file.ReadSections().isEmpty());
    file.WriteString(QStringLiteral("S"), QStringLiteral("k"), QStringLiteral("值"));
    ASSERT_TRUE(file.Save());
    EXPECT_EQ(ReadWholeFile(path), ToGbk(QStringLiteral("[S]\r\nk=值\r\n")));
}

TEST(IniFile, WhatCouldNotBeReadIsNotWrittenOver) {
    const QTemporaryDir folder;  // a folder in place of the file can't be read even by root
    TIniFile file(folder.path());
    file.WriteString(QStringLiteral("S"), QStringLiteral("k"), QStringLiteral("v"));
    QString error;
    EXPECT_FALSE(file.Save(&error));
    EXPECT_FALSE(error.isEmpty());
}
