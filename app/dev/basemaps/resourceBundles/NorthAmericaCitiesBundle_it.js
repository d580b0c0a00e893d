// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["northAmerica","cities",{"CUB_HAVANA":[null,"L’Avana"],"GTM_GUATEMALA_CITY":[null,"Città del Guatemala"],"MEX_MEXICO_CITY":[null,"Città del Messico"],"USA_PHILADELPHIA":[null,"Filadelfia"]}]);
