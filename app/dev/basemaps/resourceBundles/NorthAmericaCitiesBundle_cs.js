// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["northAmerica","cities",{"GTM_GUATEMALA_CITY":[null,"Guatemala"],"MEX_MEXICO_CITY":[null,"Ciudad de México"],"USA_PHILADELPHIA":[null,"Filadelfie"]}]);
