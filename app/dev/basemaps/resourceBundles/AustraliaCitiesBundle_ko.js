// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["australia","cities",{"AUS_CANBERRA":[null,"캔버라"],"NZL_WELLINGTON":[null,"웰링턴"]}]);
