<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<!-- The texts in the sources are English. This file only spells some of them right, for the eyes of users: files
     that the program reads again must not change with it. Another language starts as a copy of this file. The
     texts are marked as unfinished so that its translator is shown them; the program uses them all the same. -->
<TS version="2.1" language="en" sourcelanguage="en">
<context>
    <name>CAdvImageWgt</name>
    <message>
        <source>Invalid time setting,The End time must be greater than the start time.</source>
        <translation type="unfinished">Invalid time setting. The end time must be greater than the start time.</translation>
    </message>
    <message>
        <source>Invalid lighting setting,The start value must be less than the end value.</source>
        <translation type="unfinished">Invalid lighting setting. The start value must be less than the end value.</translation>
    </message>
    <message>
        <source>Invalid setting for PTZ elevation,The start value must be less than the end value.</source>
        <translation type="unfinished">Invalid setting for PTZ elevation. The start value must be less than the end value.</translation>
    </message>
    <message>
        <source>Replacing scene template will overwrite current image parameters of the scene.Do you want to continue?</source>
        <translation type="unfinished">Replacing scene template will overwrite current image parameters of the scene. Do you want to continue?</translation>
    </message>
</context>
<context>
    <name>CBasicStorageTableModel</name>
    <message>
        <source>Noraml</source>
        <translation type="unfinished">Normal</translation>
    </message>
</context>
<context>
    <name>CBuildingCommands</name>
    <message>
        <source>Configuration result of related devices: {%1} succeded, {%2} failed; IP change result: {%3} succeeded, {%4} failed.</source>
        <translation type="unfinished">Configuration result of related devices: %1 succeeded, %2 failed; IP change result: %3 succeeded, %4 failed.</translation>
    </message>
    <message>
        <source>Configuration result of related devices: {%1} succeded, {%2} failed.</source>
        <translation type="unfinished">Configuration result of related devices: %1 succeeded, %2 failed.</translation>
    </message>
</context>
<context>
    <name>CCustomUgdTableModel</name>
    <message>
        <source>Waitting for upgrade</source>
        <translation type="unfinished">Waiting for upgrade</translation>
    </message>
    <message>
        <source>Waitting for download</source>
        <translation type="unfinished">Waiting for download</translation>
    </message>
</context>
<context>
    <name>CDeviceUpgrade</name>
    <message>
        <source>Do you want to upgrade the software?</source>
        <translation type="unfinished">Do you want to upgrade the firmware?</translation>
    </message>
</context>
<context>
    <name>CKVMCfgTabelModel</name>
    <message>
        <source>1000M ATUO</source>
        <translation type="unfinished">1000M AUTO</translation>
    </message>
</context>
<context>
    <name>CONVIFCfgWgt</name>
    <message>
        <source>Failed to get onvif configurations.</source>
        <translation type="unfinished">Failed to get ONVIF configurations.</translation>
    </message>
</context>
<context>
    <name>CSolutionDevTableModel</name>
    <message>
        <source>Waitting for upgrade</source>
        <translation type="unfinished">Waiting for upgrade</translation>
    </message>
    <message>
        <source>Waitting for download</source>
        <translation type="unfinished">Waiting for download</translation>
    </message>
</context>
<context>
    <name>CSolutionDevTableView</name>
    <message>
        <source>ReDownload</source>
        <translation type="unfinished">Re-download</translation>
    </message>
    <message>
        <source>ReUpgrade</source>
        <translation type="unfinished">Re-upgrade</translation>
    </message>
</context>
<context>
    <name>CTimeCfgWgt</name>
    <message>
        <source>(UTC-03:00)San Paulo, Buenos Aires</source>
        <translation type="unfinished">(UTC-03:00)Sao Paulo, Buenos Aires</translation>
    </message>
</context>
<context>
    <name>CTitleFrame</name>
    <message>
        <source>You have changed the system language. The change will take effect at your next login.</source>
        <translation type="unfinished">You have changed the system language. The change will take effect at the next start.</translation>
    </message>
</context>
<context>
    <name>CUgdDownload</name>
    <message>
        <source>Download: %1 succeed, %2 failed.</source>
        <translation type="unfinished">Download: %1 succeeded, %2 failed.</translation>
    </message>
</context>
<context>
    <name>CUgdOfflineDlg</name>
    <message>
        <source>Do you want to upgrade the software?</source>
        <translation type="unfinished">Do you want to upgrade the firmware?</translation>
    </message>
</context>
<context>
    <name>IpRangeWidget</name>
    <message>
        <source>Discovered device(s): %1</source>
        <translation type="unfinished">Addresses: %1</translation>
    </message>
</context>
<context>
    <name>ProjectCommands</name>
    <message>
        <source>Save Device (%1 device(s) selected )</source>
        <translation type="unfinished">Save Device (%1 device(s) selected)</translation>
    </message>
</context>
<context>
    <name>QWidget</name>
    <message>
        <source>Manage Device Password (%1 device(s) selected )</source>
        <translation type="unfinished">Manage Device Password (%1 device(s) selected)</translation>
    </message>
    <message>
        <source>Modify IP (%1 device(s) selected )</source>
        <translation type="unfinished">Modify IP (%1 device(s) selected)</translation>
    </message>
    <message>
        <source>{%1} succeeded and {%2} failed.</source>
        <translation type="unfinished">%1 succeeded and %2 failed.</translation>
    </message>
</context>
</TS>
