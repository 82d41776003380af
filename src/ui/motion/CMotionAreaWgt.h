#pragma once

#include "KavrixSDK.h"

#include <QWidget>

class CMotionAreaList;
class CSlider;
class CUIDeviceBean;
class CVideoWidget;
class QComboBox;
class QPushButton;

/// The sub-page "Detection Area": up to four rectangles, or the cells of a grid, drawn on the live picture.
/// Recorders have the grid only.
class CMotionAreaWgt : public QWidget
{
    Q_OBJECT

public:
    explicit CMotionAreaWgt(QWidget* parent = nullptr);

    /// Reports nothing.
    void setAreaCfg(qint64 devType, const KAVRIX_MOTION_MODE_S& mode, const KAVRIX_MOTION_AREA_S& areas,
                    const KAVRIX_MOTION_GRID_S& grid);
    /// A click on a single cell changes it without a report.
    const KAVRIX_MOTION_GRID_S& grid() const { return m_grid; }

    /// Shows a message box when the stream doesn't start.
    bool startPlay(const CUIDeviceBean& dev);
    void stopPlay();

public slots:
    void slotEventTypeChange(ulong type) { emit sigEventTypeChange(type); }
    void slotModeChange();
    void slotAddAreaBtnClicked();
    void slotDrawEnableChange();
    void slotClearAllGrid();
    void slotMotionInfoChanged();
    void slotAreaInfoChanged() { slotMotionInfoChanged(); }

signals:
    /// Once for each finished edit, with the editor's own mode, area and grid records.
    void sigMotionCfgChanged(void* mode, void* areas, void* grid);
    void sigEventTypeChange(ulong type);

private:
    QWidget* makeModeGroup();
    QWidget* makeAreaGroup();
    QWidget* makeGridGroup();
    QWidget* makeSliderRow(const QString& label, const QString& low, const QString& high, CSlider* slider);

    void showMode(bool grid);
    void updateAreaBtns();
    void selectArea(int area);
    void deleteArea(int area);
    void changeSelectedArea(uint32_t KAVRIX_MOTION_AREA_ENTRY_S::*field, int value);
    void setDrawing(bool drawing);

    KAVRIX_MOTION_MODE_S m_mode{};
    KAVRIX_MOTION_AREA_S m_areas{};
    KAVRIX_MOTION_GRID_S m_grid{};

    CVideoWidget* const m_video; ///< draws into the records, and knows which area is selected
    QComboBox* const m_modeCombo;
    CMotionAreaList* const m_areaList;
    CSlider* const m_areaSensitivity;
    CSlider* const m_objectSize;
    CSlider* const m_gridSensitivity;
    QPushButton* const m_drawButton;
    QWidget* const m_modeGroup;
    QWidget* const m_areaGroup;
    QWidget* const m_gridGroup;
};
