// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["africa","cities",{"DZA_ALGIERS":[null,"Alger"],"EGY_ALEXANDRIA":[null,"Aleksandria"],"EGY_CAIRO":[null,"Kairo"],"LBY_BANGHAZI":[null,"Bengasi"],"SDN_KHARTOUM":[null,"Khartum"],"SDN_KHARTOUM_UMM_DURMAN":[null,"Khartum"],"ZAF_CAPE_TOWN":[null,"Kapkaupunki"]}]);
