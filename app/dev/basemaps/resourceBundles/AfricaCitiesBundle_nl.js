// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["africa","cities",{"ETH_ADDIS_ABABA":[null,"Addis Abeba"],"LBY_BANGHAZI":[null,"Benghazi"],"SDN_KHARTOUM_UMM_DURMAN":[null,"Khartoem"],"ZAF_CAPE_TOWN":[null,"Kaapstad"]}]);
