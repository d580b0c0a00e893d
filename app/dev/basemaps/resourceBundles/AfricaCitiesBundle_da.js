// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["africa","cities",{"CMR_YAOUNDE":[null,"Yaoundé"],"DZA_ALGIERS":[null,"Algier"],"EGY_CAIRO":[null,"Kairo"],"ETH_ADDIS_ABABA":[null,"Addis Abeba"],"LBY_BANGHAZI":[null,"Benghazi"]}]);
