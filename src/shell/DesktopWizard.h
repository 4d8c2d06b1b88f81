#pragma once

#include "dialogs/FormVSkin.h"
#include "shell/PanelEdit.h"

class QComboBox;

namespace shell {

/// Lets the user divide a page anew and choose what each cell shows.
class TfrmDesktopWizard : public dialogs::TFormVSkin {
    Q_OBJECT
public:
    /// `classes` are the page classes on offer.
    TfrmDesktopWizard(const QString& pageCaption, const TPanelLayout& layout, const QStringList& classes,
                      QWidget* parent);

    const TPanelLayout& GetLayout() const { return layout_; }

private:
    void Select(const TPanelPath& path);
    void Split(ESplit split);

    TPanelLayout layout_;
    QMap<QString, std::vector<TPlacedClass>> replaced_;  // by class name
    TPanelPath selected_;
    QWidget* preview_;
    QComboBox* classes_;
};

}  // namespace shell
