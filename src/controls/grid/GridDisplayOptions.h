#pragma once

#include "controls/Colors.h"

namespace controls {

/// Room around a cell's text.
struct TCellMargin {
    int Left = 3;
    int Top = 3;
    int Right = 3;
    int Bottom = 3;
    int SignAdjustment = 2;  ///< between an up or down mark and the number behind it
    int BlankWidth = 0;      ///< added to measured widths

    bool operator==(const TCellMargin&) const = default;
};

/// How a grid of prices looks. The fields have the names that settings files use, and the values of a new
/// grid.
struct TGridDisplayOptions {
    bool GDIPlusEnabled = false;  ///< selects the GDI+ cell painter
    bool GDIAntiAliasEnabled =
        false;              ///< GDI+ painter: letters fitted to whole pixels, sharper on flat screens
    int SmoothingMode = 0;  ///< only kept for the settings files, without an effect
    int DrawClipMode = 0;   ///< GDI+ painter, a text too wide: 0 shows its end, 1 leaves out its middle
    bool ShowWarningOnNeedResize = false;
    QColor GridWarningOnNeedResizeColor{Qt::black};
    bool DecimalNeedUnderLine = false;  ///< decimals small, raised and underlined
    int UpDownPriceShowType = 0;        ///< 1: the marks are drawn at the cell's left edge
    TCellMargin CellMargin;
    TColorFont FixedFont;  ///< title row and fixed columns
    TColorFont PriceFont;

    QColor BackGroundColor = systemcolor::Window;
    QColor FixedColor = systemcolor::ButtonFace;
    QColor GridLineColor{Qt::black};
    QColor TitleLineColor{Qt::black};
    int GridLineType = 3;  ///< 0 none, 1 horizontal, 2 vertical, 3 both; any other value changes nothing
    QColor SelectedColor = systemcolor::Navy;
    int SelectedLineWidth = 1;
    int RowSelectedSkinKind = 0;  ///< index of the focus-row painter

    QColor NewPriceColor{Qt::black};  ///< colour of a cell that just changed
    /// Above 1, changed cells fade for 5 seconds, or for 10 if this is 10 or above 25. It is read back as 0,
    /// 5 or 10.
    int FlashStyle = 0;

    bool AutoGrowGridColumnWidth = false;
    int ReAdjustWidthDelay = 10;  ///< seconds until the columns are measured after a text was cut
    bool ScrollBarVertical = true;
    bool Ctl3D = false;         ///< only kept for the settings files
    bool DoubleBuffer = false;  ///< only kept for the settings files: no grid flickers

    bool operator==(const TGridDisplayOptions&) const = default;
};

}  // namespace controls
