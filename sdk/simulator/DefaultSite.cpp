#include "SiteFile.h"

#include <QJsonDocument>

// A device has "address", "port", "type", "model", "version", "name", "profile", "userName", "password",
// "gateway", "subnetMask", "serial", "mac", "protocolName", "local" and "channels" (a number, or a list in
// which each may set "status", "access", "lapi", "name", "model" and "version"). All but the address may be
// missing. "generate" makes many alike: "count" devices "from" an address on, %n in the name is their number.
//
// "latestVersions" names the newest firmware that the maker's cloud offers, by model; no two models share a
// version text. "packages" gives the "size" of its packages in bytes and the seconds that a download "takes".
//
// "solutions" is what the solution service offers: each has a "type", a "name" and "versions", oldest first,
// with "version", "description" and "models" (model, lowest and highest version). A "fileUrl" replaces the
// address of the matching table. The cloud has a package for each highest version.
//
// Everything else is a trait:
//   loginTakes       seconds
//   neverLogsIn      answers a discovery, but no login
//   keepsLoginPort   a new HTTP port doesn't move the port for logins
//   factoryAddress   where a factory reset leads
//   dhcpAddress      what it gets when it is switched to DHCP; otherwise it keeps its address
//   captureModeRestarts   a new capture mode restarts it
//   restartTakes     seconds
//   fileKeys         false: configuration files can't be protected
//   upgradeEnds      the state that ends every upgrade, such as 5; 0: none ever does. Channels may differ
//   addWithoutSignup false: no such cloud option
//   cloud            "online" (the usual), "offline" or "none"
//   card             storage status, 0 none, 1 unformatted, 3 normal
//   timeZone, daylightSaving, ntp, dhcp, workingMode, storagePolicy   what the settings say at first
//   sceneConditions  what may switch scenes
//   takesAnyValue    doesn't hold picture, encoding and audio settings against its capability
//   capabilityFile   servers that device_cap.xml names; missing file when null
//   offlineAtServer  its management server doesn't accept it, whatever the settings say
//   displayer        what a display controller lets configure: "ManageService", "KVM"
//   alarmOutputs     ids
//   platform         web port and devices of a video-management platform
static const char text[] = R"json({
"devices": [
 {"address": "192.168.61.11", "model": "IPC-R4", "version": "X.5.1.D1", "profile": "rich", "name": "Gate 1",
  "capabilityFile": ["VMServer", "SmartTms"]},
 {"address": "192.168.61.12", "model": "IPC-R4", "version": "X.5.1.D1", "profile": "rich", "name": "Gate 2",
  "capabilityFile": ["VMServer"], "timeZone": 15, "daylightSaving": true, "ntp": true},
 {"address": "192.168.61.13", "model": "IPC-R4", "version": "X.5.3.D9", "profile": "rich", "name": "大门",
  "card": 1},
 {"address": "192.168.61.14", "model": "IPC-R4", "version": "X.5.4.D2", "profile": "rich",
  "name": "Lobby, north", "fileKeys": false, "capabilityFile": ["VMServer", "SmartTms"]},
 {"address": "192.168.61.15", "model": "IPC-P1", "version": "X.5.2.D1", "profile": "poor", "name": "Cellar",
  "gateway": "0.0.0.0", "card": 0, "cloud": "none", "addWithoutSignup": false, "capabilityFile": null},
 {"address": "192.168.61.16", "type": 2, "model": "IPC-Q4@WIDE", "version": "X.5.1.D1", "profile": "rich",
  "name": "Yard", "addWithoutSignup": false, "channels": [{}, {}, {"status": 0}, {}]},
 {"address": "192.168.61.17", "type": 3, "model": "IPC-T2", "version": "X.5.1.D1", "profile": "rich",
  "name": "Loading bay", "dhcp": true, "sceneConditions": [0, 1], "storagePolicy": 2,
  "captureModeRestarts": true, "capabilityFile": ["VMServer", "SmartTms"]},
 {"address": "192.168.61.18", "model": "IPC-R4", "version": "X.5.1.D1", "profile": "rich", "name": "Cash desk",
  "password": "Site#2024"},
 {"address": "192.168.61.19", "model": "IPC-R4", "version": "X.5.1.D1", "profile": "rich", "name": "Roof",
  "neverLogsIn": true},
 {"address": "192.168.61.20", "model": "IPC-P1", "version": "X.5.2.D1", "profile": "poor", "name": "Stairs A"},
 {"address": "192.168.61.20", "port": 8081, "mac": "0600C0A83D14", "model": "IPC-P1", "version": "X.5.2.D1",
  "profile": "poor", "name": "Stairs B"},
 {"address": "192.168.61.21", "model": "IPC-R4", "version": "X.5.1.D1", "profile": "rich", "name": "Archive",
  "upgradeEnds": 5, "cloud": "offline", "capabilityFile": ["VMServer", "SmartTms"], "offlineAtServer": true},
 {"address": "192.168.61.31", "type": 101, "model": "REC-8", "version": "X.5.1.D1", "profile": "recorder",
  "name": "Recorder east", "alarmOutputs": [3, 205], "channels": [
   {"lapi": true, "access": 2}, {"status": 0}, {"lapi": true, "access": 2}, {"access": 1},
   {}, {"status": 2}, {"lapi": true, "access": 2}, {"lapi": true, "access": 2}]},
 {"address": "192.168.61.32", "type": 102, "model": "REC-16", "version": "X.5.1.D1", "profile": "recorder",
  "name": "Recorder west", "channels": [
   {}, {}, {}, {"version": "X.5.3.D9"}, {"version": "X.5.3.D9"}, {"version": "X.5.4.D2"}, {}, {},
   {"model": "IPC-P1", "version": "X.5.2.D1"}, {"model": "IPC-P1", "version": "X.5.2.D1"},
   {"model": "IPC-P1", "version": "X.5.2.D1"}, {"model": "IPC-P1", "version": "X.5.1.D4"}, {}, {}, {}, {}]},
 {"address": "192.168.61.33", "type": 103, "model": "REC-X4", "version": "X.5.2.D1", "profile": "recorder",
  "name": "Recorder shop", "channels": 4},
 {"address": "192.168.61.34", "type": 101, "model": "REC-8", "version": "X.5.4.D5", "profile": "recorder",
  "name": "Recorder spare", "channels": [
   {"status": 0}, {"status": 0}, {"status": 0}, {"status": 0},
   {"status": 0}, {"status": 0}, {"status": 0}, {"status": 0}]},
 {"address": "192.168.61.41", "type": 4, "model": "DOOR-1", "version": "X.5.1.D1", "profile": "door",
  "name": "House door", "capabilityFile": ["VMServer", "SmartTms"]},
 {"address": "192.168.61.42", "type": 5, "model": "DOOR-Z", "version": "X.5.1.D1", "profile": "door",
  "name": "Compound gate"},
 {"address": "192.168.61.43", "type": 6, "model": "ROOM-7", "version": "X.5.1.D1", "profile": "door",
  "name": "Flat 101"},
 {"address": "192.168.61.44", "type": 6, "model": "ROOM-7", "version": "X.5.1.D1", "profile": "door",
  "name": "Flat 102"},
 {"address": "192.168.61.51", "type": 201, "model": "DISP-9", "version": "X.5.1.D1", "profile": "display",
  "name": "Wall north", "displayer": ["ManageService", "KVM"], "workingMode": 5},
 {"address": "192.168.61.52", "type": 202, "model": "DISP-12", "version": "X.5.1.D1", "profile": "display",
  "name": "Wall south", "displayer": ["KVM"], "workingMode": 3},
 {"address": "192.168.61.53", "type": 301, "model": "DISP-E", "version": "X.5.1.D1", "profile": "display",
  "name": "Wall desk", "displayer": ["ManageService", "KVM"], "channels": [{}, {"status": 0}, {}]},
 {"address": "192.168.61.61", "type": 501, "model": "ENC-5", "version": "X.5.1.D1", "profile": "recorder",
  "name": "Encoder"},
 {"address": "192.168.61.70", "port": 8080, "type": 861, "model": "RPX-P", "version": "A.1.2.3.C5.9",
  "profile": "platform", "name": "Platform", "platform": {"webPort": 8443, "devices": [
   {"address": "192.168.61.11"}, {"address": "192.168.61.31"}, {"address": "192.168.61.71", "subtype": 3}]}},
 {"address": "10.61.7.11", "local": false, "model": "IPC-R4", "version": "X.5.1.D1", "profile": "rich",
  "name": "Branch 1"},
 {"address": "10.61.7.12", "local": false, "model": "IPC-R4", "version": "X.5.1.D1", "profile": "rich",
  "name": "Branch 2"},
 {"address": "10.61.7.13", "local": false, "model": "IPC-P1", "version": "X.5.2.D1", "profile": "poor",
  "name": "Branch 3", "loginTakes": 2},
 {"address": "10.61.7.14", "local": false, "model": "IPC-P1", "version": "X.5.2.D1", "profile": "poor",
  "name": "Branch 4", "loginTakes": 2},
 {"address": "10.61.7.31", "local": false, "type": 102, "model": "REC-4", "version": "X.5.1.D1",
  "profile": "recorder", "name": "Branch recorder",
  "channels": [{}, {"status": 0}, {}, {}]}
],
"latestVersions": {
 "IPC-R4": "X.5.4.D2", "IPC-Q4": "X.5.4.D3", "IPC-T2": "X.5.4.D4", "IPC-P1": "X.5.2.D1",
 "REC-8": "X.5.4.D5", "REC-16": "X.5.4.D6", "REC-X4": "X.5.4.D7", "REC-4": "X.5.4.D8",
 "DOOR-1": "X.5.2.D2", "DOOR-Z": "X.5.2.D3", "ROOM-7": "X.5.2.D4",
 "DISP-9": "X.5.2.D5", "DISP-12": "X.5.2.D6", "DISP-E": "X.5.2.D7", "ENC-5": "X.5.2.D8"},
"solutions": [
 {"type": "Campus", "name": "Standard", "versions": [
  {"version": "V2.0", "description": "Recommended versions for sites with fixed cameras and recorders.",
   "models": [
    ["IPC-R4", "X.5.2.D1", "X.5.3.D9"], ["IPC-Q4@WIDE", "X.5.2.D1", "X.5.3.D3"], ["IPC-T2", "X.5.2.D1", "X.5.4.D4"],
    ["REC-8", "X.5.2.D1", "X.5.3.D5"], ["REC-16", "X.5.2.D1", "X.5.4.D6"],
    ["RPX-P", "A.1.2.3.C1.0", "A.1.2.3.C5.9"]]},
  {"version": "V2.1",
   "description": "Recommended versions for sites with fixed cameras and recorders. Tested together for live view, playback and motion alarms.",
   "models": [
    ["IPC-R4", "X.5.3.D9", "X.5.4.D2"], ["IPC-Q4@WIDE", "X.5.2.D1", "X.5.4.D3"], ["IPC-T2", "X.5.2.D1", "X.5.4.D4"],
    ["IPC-P1", "X.5.2.D1", "X.5.2.D1"], ["REC-8", "X.5.2.D1", "X.5.4.D5"], ["REC-16", "X.5.2.D1", "X.5.4.D6"],
    ["REC-X4", "X.5.2.D1", "X.5.4.D7"], ["REC-4", "X.5.2.D1", "X.5.4.D8"],
    ["RPX-P", "A.1.2.3.C5.9", "A.1.2.3.P1.0"]]}]},
 {"type": "Residential", "name": "Intercom", "versions": [
  {"version": "V1.0", "description": "Door and indoor stations with the cameras at the entrances.",
   "models": [
    ["DOOR-1", "X.5.2.D2", "X.5.2.D2"], ["DOOR-Z", "X.5.2.D3", "X.5.2.D3"], ["ROOM-7", "X.5.2.D4", "X.5.2.D4"],
    ["IPC-R4", "X.5.2.D1", "X.5.4.D2"]]}]}],
"packages": {"size": 6000000, "takes": 4}
})json";

QJsonObject defaultSite()
{
    return QJsonDocument::fromJson(QByteArray::fromRawData(text, sizeof text - 1)).object();
}
