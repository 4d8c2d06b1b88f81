#include <gtest/gtest.h>

#include <QApplication>
#include <QFile>
#include <QImage>
#include <QPainter>
#include <QScrollBar>
#include <QTemporaryDir>
#include <QTest>

#include "controls/grid/OptionGrid.h"
#include "controls/skin/ColorCheckBox.h"
#include "controls/skin/Pictures.h"
#include "controls/skin/SkinControl2013.h"
#include "platform/Paths.h"

using namespace controls;

namespace {

struct TProgramFolder {
    TProgramFolder() {
        platform::SetAppFolder(Folder.path() + u'/');
        ForgetPictures();
    }
    ~TProgramFolder() { ForgetPictures(); }
    QString Picture(const QString& name) const {
        return Folder.filePath(QStringLiteral("image/%1.png").arg(name));
    }

    QTemporaryDir Folder;
};

struct TGrid : TOptionGrid {
    void FillCellInfo(TCellInfo&) override {}
    void MoveColumn(int, int) override {}
};

QImage Drawn(TPicture picture) {
    QImage image(PictureSize(picture), QImage::Format_ARGB32);
    image.fill(Qt::transparent);
    QPainter painter(&image);
    DrawPicture(painter, picture, QRectF(image.rect()));
    return image;
}

}  // namespace

TEST(Pictures, UsersPictureReplacesTheBuiltInOne) {
    const TProgramFolder program;
    const QImage builtIn = Drawn(TPicture::moverect);
    ExtractBuiltInPictures();
    ForgetPictures();
    const QString path = platform::AppPath(QStringLiteral("Image\\moverect.png"));
    EXPECT_EQ(QImage(path).size(), QSize(40, 19));
    EXPECT_EQ(Drawn(TPicture::moverect), builtIn);

    QImage own(30, 10, QImage::Format_ARGB32);
    own.fill(Qt::red);
    ASSERT_TRUE(own.save(path));
    ASSERT_TRUE(QFile::remove(platform::AppPath(QStringLiteral("Image\\Addtab.png"))));
    ExtractBuiltInPictures();
    ForgetPictures();
    EXPECT_EQ(QImage(path).pixelColor(5, 5), QColor(Qt::red));
    EXPECT_TRUE(QFile::exists(platform::AppPath(QStringLiteral("Image\\Addtab.png"))));
    EXPECT_EQ(PictureSize(TPicture::moverect), QSize(30, 10));
    EXPECT_EQ(Drawn(TPicture::moverect).pixelColor(15, 5), QColor(Qt::red));
}

TEST(Pictures, FolderThatCannotBeMadeLeavesTheBuiltInOnes) {
    const TProgramFolder program;
    QFile blocked(program.Folder.filePath(QStringLiteral("Image")));
    ASSERT_TRUE(blocked.open(QIODevice::WriteOnly));
    ExtractBuiltInPictures();
    EXPECT_EQ(PictureSize(TPicture::leftbefore), QSize(19, 19));
    EXPECT_GT(qAlpha(Drawn(TPicture::leftbefore).pixel(9, 9)), 0);
}

TEST(SkinControl2013, GivesTheOldLookBackWithItsEnd) {
    TGrid grid;
    auto* skin = new TSkinScrollBar2013(&grid);
    skin->AttachScrollBars(&grid);
    const QStyle* plain = QApplication::style();
    EXPECT_NE(grid.verticalScrollBar()->style(), plain);

    skin->SetSkinEnabled(false);
    EXPECT_EQ(grid.verticalScrollBar()->style(), plain);
    skin->SetSkinEnabled(true);
    delete skin;
    EXPECT_EQ(grid.horizontalScrollBar()->style(), plain);

    // The control may also be deleted first, together with its skin.
    auto* other = new TGrid;
    (new TSkinScrollBar2013(other))->AttachScrollBars(other);
    delete other;
}

TEST(SkinControl2013, ScrollBarIsUsedByTheMouse) {
    QScrollBar bar(Qt::Horizontal);
    bar.setRange(1, 10);
    bar.setPageStep(3);
    bar.resize(200, 22);
    (new TSkinScControl2013(&bar))->AttachScrollBar(&bar);
    bar.show();

    QTest::mouseClick(&bar, Qt::LeftButton, {}, {195, 11});
    EXPECT_EQ(bar.value(), 2);
    QTest::mouseClick(&bar, Qt::LeftButton, {}, {150, 11});
    EXPECT_EQ(bar.value(), 5);
    QTest::mouseClick(&bar, Qt::LeftButton, {}, {3, 11});
    EXPECT_EQ(bar.value(), 4);

    // At the end of the range, the thumb has to touch the second arrow.
    bar.setValue(1);
    QTest::mousePress(&bar, Qt::LeftButton, {}, {30, 11});
    QTest::mouseMove(&bar, {30 + 200 - 2 * 17 - 40, 11});
    QTest::mouseRelease(&bar, Qt::LeftButton, {}, {30 + 200 - 2 * 17 - 40, 11});
    EXPECT_EQ(bar.value(), 10);
}

TEST(ColorCheckBox, BoxFollowsTheHeight) {
    for (const auto& [height, top] : {std::pair{16, 2}, {24, 6}, {13, 1}}) {
        TColorCheckBox box;
        box.SetColor(Qt::blue);
        box.resize(60, height);
        const QImage picture = box.grab().toImage();
        EXPECT_EQ(picture.pixelColor(5, top - 1), QColor(Qt::blue)) << height;
        EXPECT_EQ(picture.pixelColor(5, top), QColor(128, 128, 128)) << height;
        EXPECT_EQ(picture.pixelColor(1, top + 1), QColor(Qt::white)) << height;
    }
}

TEST(ColorCheckBox, ClickAnywhereTogglesTheMark) {
    TColorCheckBox box(QStringLiteral("选择"));
    box.resize(100, 16);
    const QImage before = box.grab().toImage();
    QTest::mouseClick(&box, Qt::LeftButton, {}, {95, 8});
    EXPECT_TRUE(box.isChecked());
    EXPECT_NE(box.grab().toImage(), before);
}
