#pragma once

#include <QList>
#include <QWidget>

#include <array>

class CustomBaseComboBox;
class CVTLineEdit;
class QLabel;
class QPushButton;

/// Paging bar under a long table. It holds no rows: the owner tells it the total, it tells the owner which
/// slice to show.
class CommonPageWdt : public QWidget
{
    Q_OBJECT

public:
    explicit CommonPageWdt(QWidget* parent = nullptr);
    ~CommonPageWdt() override;

    /// One "%1 per page" entry for each size. Goes to page 1, as every change of the page size does:
    /// connect sigPageChange() after the first fill.
    void setPageSizeList(const QList<int>& sizes);
    void setPageSizeIndex(int index);
    int getPageSize() const;
    int getCurrentPage() const { return m_nCurPage; }
    int getTotalCount() const { return m_nTotalCount; }
    /// Sets the number of rows; a total below 1 hides the bar. The current page stays, even beyond the last
    /// one.
    void setTotalCount(int total);

    void resetCurrentPage();
    void resetPage();
    void setPageSizeVisible(bool visible);
    void hidePageBtnsFrom(int first);
    void emitPageChange();
    /// Which of the twelve arrangements of page buttons fits.
    static int getLayoutType(int pageCount, int curPage);

signals:
    void sigPageChange(int firstRow, int pageSize);

public slots:
    void slotBtn0Clicked() { goToBtn(0); }
    void slotBtn1Clicked() { goToBtn(1); }
    void slotBtn2Clicked() { goToBtn(2); }
    void slotBtn3Clicked() { goToBtn(3); }
    void slotBtn4Clicked() { goToBtn(4); }
    void slotBtn5Clicked() { goToBtn(5); }
    void slotBtn6Clicked() { goToBtn(6); }
    void slotBtn7Clicked() { goToBtn(7); }
    void slotBtn8Clicked() { goToBtn(8); }
    void slotBtnPreClicked();
    void slotBtnNextClicked();
    void slotCurrentPageEdit();

private:
    void buildForm();
    void goToBtn(int btn);
    void goToPage(int page);
    void refreshPageBtns();
    void refreshEnabled();

    QLabel* m_totalLabel;
    QPushButton* m_preBtn;
    QPushButton* m_nextBtn;
    std::array<QPushButton*, 9> m_arrPageBtn;
    CustomBaseComboBox* m_sizeCombo;
    CVTLineEdit* m_pageEdit;

    int m_nLayoutType = 0;
    int m_nCurPage = 1; ///< counted from 1
    int m_nPageCount = 1;
    int m_nTotalCount = 0;
};
