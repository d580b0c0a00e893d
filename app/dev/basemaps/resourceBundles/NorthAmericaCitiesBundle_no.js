// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["northAmerica","cities",{"CRI_SAN_JOSE":[null,"San José"],"GTM_GUATEMALA_CITY":[null,"Guatemala by"],"MEX_MEXICO_CITY":[null,"Mexico by"]}]);
