// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["southAmerica","cities",{"BRA_RIO_DE_JANEIRO":[null,"Río de Janeiro"],"BRA_SAO_PAULO":[null,"São Paulo"],"CHL_SANTIAGO":[null,"Santiago de Chile"],"COL_BOGOTA":[null,"Bogotá"],"GUF_CAYENNE":[null,"Cayena"],"TTO_PORT_OF_SPAIN":[null,"Puerto España"]}]);
