// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["australia","countries",{"AUS":["AUS","오스트레일리아"],"NZL":["NZL","뉴질랜드"]}]);
