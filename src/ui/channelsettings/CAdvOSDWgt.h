#pragma once

#include "configure/OsdRules.h"
#include "model/Codes.h"

#include <QWidget>

#include <memory>
#include <vector>

class CGroupHeading;
class COsdStyleGroup;
class CTableRowData;
class CUIDeviceBean;
class CVideoWidget;
class QCheckBox;
class QComboBox;
class QLineEdit;
class QTableWidget;

/// The on-screen display of one channel: which texts the device lays over its picture, where, and how they
/// look. Every edit is reported at once, to be saved.
class CAdvOSDWgt : public QWidget
{
    Q_OBJECT

public:
    explicit CAdvOSDWgt(QWidget* parent = nullptr);
    ~CAdvOSDWgt() override;

    /// Shows a message box when the stream doesn't start.
    bool startPlay(const CUIDeviceBean& dev);
    bool stopPlay();

    /// Reports no change. False when the channel has no contents to edit.
    bool setOSDInfo(const stOSDInfo& info, qint64 devType);
    /// False when the last records were those of a channel without an on-screen display.
    bool hasStyle() const { return m_hasStyle; }
    /// Writes the whole record anew. Recorders take the name of their channel from it.
    void getOSDContent(KAVRIX_OSD_CONTENT_S& content, const QString& name);
    /// Writes the fields that the page edits.
    void getOSDStyle(KAVRIX_OSD_CONTENT_STYLE_S& style);
    void getPicFilePath(QString& path) const;

    void setOSDEnabled(bool enabled);
    /// Shows or hides the table and the area group. The upload is hidden either way.
    void setOSDVisible(bool visible);
    void hideAlign();
    /// What a recorder keeps in that area; empty from the fourth on.
    static QString defaultContentText(int area);
    /// Tells the live picture where the areas stand, as last loaded or collected.
    void updateAreaInfo();

signals:
    void sigStyleChanged();
    void sigContentChanged();
    void sigPicFileUpload();
    /// Emitted by the page's owner, for the live picture.
    void sigEventTypeChange(ulong type);
    /// Asks for a write without overlay, result or batch.
    void sigNVRInitOSDContent(const KAVRIX_OSD_CONTENT_S& content);

public slots:
    void onAreaPosChanged(ULONG index, QPoint position);
    void onSelectionAreaChanged();
    void onTableHeaderClicked(int section);
    void onCurAreaPosChanged();
    void onSelectRow(int row);
    void onAreaIDChanged(int row);
    void onPicFileBtnClicked();
    void showOSDPicArea(bool show);
    /// The editors beside the table are heard, or not: they are silent while the picture fills the screen.
    void slotConnectAll();
    void slotDisconnectAll();

private:
    void buildTable();
    QWidget* makeAreaGroup();
    QWidget* makeUploadRows();
    bool initAreaTable();
    void updateHeaderBox();
    void showPosition(const QPoint& position);

    stOSDInfo m_info{};
    qint64 m_devType = DT_UNKNOWN;
    bool m_hasStyle = false;
    OsdRules::Positions m_positions;
    int m_currentArea = -1;
    QString m_pictureFolder;
    std::vector<std::unique_ptr<CTableRowData>> m_rows;
    QList<QMetaObject::Connection> m_editorConnections;

    CVideoWidget* const m_video;
    COsdStyleGroup* const m_style;
    QTableWidget* const m_table;
    QCheckBox* const m_headerBox;
    CGroupHeading* const m_areaHeading;
    QLineEdit* const m_x;
    QLineEdit* const m_y;
    QComboBox* const m_align;
    QLineEdit* const m_picturePath;
    QWidget* const m_uploadRows;
    QWidget* const m_areaGroup;
};
