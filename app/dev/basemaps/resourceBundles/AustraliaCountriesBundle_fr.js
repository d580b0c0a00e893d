// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["australia","countries",{"AUS":["AUS","Australie"],"NZL":["NZL","Nouvelle-Zélande"]}]);
