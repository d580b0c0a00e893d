// Written by scripts/basemaps. Cities: GeoNames (geonames.org), CC BY 4.0.
(globalThis.PlxBaseMapManager ??= { _UNPROCESSED_MAPS: [[], [], []] })._UNPROCESSED_MAPS[0].push(["australia","cities",{"AUS_CANBERRA":[null,"Canberra"],"NZL_WELLINGTON":[null,"Wellington"]},{"AUS_CANBERRA":[4380,3205],"NZL_WELLINGTON":[6384,3576]},null,null,4,[110,-1,6720,4452]]);
