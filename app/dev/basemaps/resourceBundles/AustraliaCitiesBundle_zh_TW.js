// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["australia","cities",{"AUS_CANBERRA":[null,"坎培拉"],"NZL_WELLINGTON":[null,"威靈頓"]}]);
