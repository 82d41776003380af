#pragma once

#include <QWidget>

class ElidedLabel;
class IpWidget;
class QLabel;
class QPushButton;

/// One address range of a search, with the outcome of its last check.
struct stIpRangeInfo {
    QString m_strStartIp;
    QString m_strEndIp;
    QString m_strTip; ///< what is wrong; empty when nothing is
    bool m_bRangeTooLarge = false;
    /// Set by the dialog when the ranges up to this one have too many addresses.
    bool m_bOverLimit = false;
    bool m_bInvalid = false;
    bool m_bShowTip = false;
};

/// One row of the list of search ranges: first and last address, buttons to delete this row and to add the
/// next, and a line that tells an error or the number of addresses. The row knows nothing of the others.
class IpRangeWidget : public QWidget
{
    Q_OBJECT

public:
    static constexpr int MaxAddresses = 10000; ///< per row and for all rows together
    static constexpr int MaxRows = 40;

    explicit IpRangeWidget(QWidget* parent = nullptr);

    void setIndex(int index);
    void setStartFocus();
    void setRangeInfo(const stIpRangeInfo& info);
    void getRangeInfo(stIpRangeInfo& info);
    /// Fills in the addresses and what is wrong with them; true for a valid or an empty row.
    bool checkRange(stIpRangeInfo& info);
    /// Whether this row may be followed by another: decides which buttons it has.
    void setLimitReached(bool reached);
    void setEditable(bool editable);
    /// Shows both addresses as they are read, without reporting a change.
    void refreshText();
    void setTipHidden(bool hidden);

signals:
    void sigAddIpRange();
    void sigDelIpRange(int index);
    void sigIPRangeChanged(int index);

private slots:
    void slotDelIpRangeBtnClecked();
    void slotStartChanged(const QString& a, const QString& b, const QString& c, const QString& d);
    void slotEndChanged(const QString& text);

private:
    QString findError(stIpRangeInfo& info) const;
    void showTip(const QString& text, bool error);

    QLabel* m_title;
    IpWidget* m_start;
    IpWidget* m_end;
    QPushButton* m_addButton;
    QPushButton* m_deleteButton;
    ElidedLabel* m_tip;
    int m_nIndex = -1;
    stIpRangeInfo m_stInfo;
};
