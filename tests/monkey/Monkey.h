#pragma once

#include <QtWidgets>

#include <random>

/// Random input for all windows of this process. It prefers what it has used least.
class TMonkey {
public:
    /// `file` lists how often each thing was used. It is read at the beginning and written at the end.
    TMonkey(unsigned seed, const QString& file);
    ~TMonkey();

    void Act();

    int Random(int count) { return int(random_() % unsigned(std::max(1, count))); }
    template <typename T>
    auto& OneOf(T& list) {
        return list[size_t(Random(int(std::size(list))))];
    }
    /// Prints the latest actions. Also for signal handlers.
    static void PrintLast();

private:
    /// A widget, or a part of it such as a menu entry, a tab or a cell.
    struct TAim {
        QWidget* Widget;
        QRect Place;
        Qt::MouseButton Button;
        QString Name;
    };
    QWidget* PickWindow();
    TAim AimAt(QWidget& widget);
    TAim PickAim(QWidget& window);
    /// Presses a button at the aim and releases it there or, after moving the mouse, at the target.
    void Click(const TAim& aim, const TAim* target = nullptr);
    void Turn(const TAim& aim);
    void Press(int key, Qt::KeyboardModifiers modifiers, const QString& text);
    void PressAny();
    void ChangeWindow(QWidget& window);

    std::mt19937 random_;
    const QString file_;
    QMap<QString, int> used_;
};
