#pragma once

#include "CImageGroup.h"
#include "configure/SceneSchedule.h"

#include <QCoreApplication>

class CQTableRowData;
class QTableWidget;

/// The scenes of a camera: one type of scene for all day, or five templates that a schedule switches between.
class CSceneGroup : public CImageGroup
{
    Q_DECLARE_TR_FUNCTIONS(CAdvImageWgt)

public:
    CSceneGroup();

    /// Whether the scene records were read.
    void setSceneSupported(bool supported);
    void setBatch(bool batch) { m_batch = batch; }
    void initSceneCfg(const KAVRIX_IMAGE_CAP_S& capability, const stSceneCfg& scenes);
    void getSceneCfg(stSceneCfg& scenes);
    /// While the schedule is on, the templates decide the picture and no setting of it can be changed.
    bool isScheduleOn() const;

private:
    enum Mode { SingleScene, MultipleScenes };

    void buildTable();
    void initSceneTable(const ImageRules::Choices& types);
    bool isAvailable() const { return m_bSceneAvailable && m_offered; }
    void updateView();
    void markRowInUse();
    /// Tells the user what is wrong with the row, if anything.
    bool checkSceneRow(int row);

    void sceneModeSlot();
    void onSceneChanged();
    void onOperatBtnClicked(int row);
    void onSwitchCbxClicked();
    void onTableHeaderClicked(int section);

    QComboBox* m_mode = makeCombo("oSceModeCbo");
    QComboBox* m_scene = makeCombo("oChooseSceCbo");
    QTableWidget* m_table;
    QCheckBox* m_switch;
    std::array<CQTableRowData*, SceneSchedule::RowCount> m_pRows{};

    stSceneCfg m_scenes{}; ///< as read, but for the schedule switch and the template in use
    SceneSchedule::Conditions m_conditions;
    bool m_bSceneAvailable = false;
    bool m_offered = false; ///< by the channel's capability
    bool m_batch = false;
    int m_nSceneIndex = -1; ///< the entry of m_scene that was last agreed to
    int m_nOperRow = -1;    ///< the row in use
};
