// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["africa","cities",{"CMR_YAOUNDE":[null,"Yaoundé"],"DZA_ALGIERS":[null,"Alger"],"EGY_CAIRO":[null,"Kairo"],"ETH_ADDIS_ABABA":[null,"Addis Abeba"],"LBY_BANGHAZI":[null,"Benghazi"],"TZA_DAR_ES_SALAAM":[null,"Dar es-Salaam"],"ZAF_CAPE_TOWN":[null,"Kapstaden"]}]);
