#pragma once

#include "desktop/review/library/AreaReview.h"

namespace Quillmere {

/// The user's own files in a review: their record lies in the temporary folder, and can be damaged, and listing can
/// take long.
class LocalFilesReview : public AreaReview
{
public:
    LocalFilesReview(const QStringList& arguments, bool isUiTest);

    void Adapt(LibraryWindow::Setup& setup) override;
    void Follow(LibraryWindow& window) override;

    /// How many cells with a file's name the list has made so far.
    int CreatedCells();

protected:
    /// Gets the events of the whole program.
    bool eventFilter(QObject* object, QEvent* event) override;

private:
    const QString m_folder;
    const bool m_isSlow;
    const bool m_isFirst;
    const QWidget* m_list = nullptr;
    std::vector<QPointer<const QWidget>> m_newCells; // of all lists
    int m_createdCells = 0;
};

}
