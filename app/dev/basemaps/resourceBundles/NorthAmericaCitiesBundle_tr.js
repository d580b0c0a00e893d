// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["northAmerica","cities",{"CRI_SAN_JOSE":[null,"San José"],"GTM_GUATEMALA_CITY":[null,"Guatemala"],"USA_PHILADELPHIA":[null,"Filadelfiya"],"USA_WASHINGTON":[null,"Vaşington"]}]);
