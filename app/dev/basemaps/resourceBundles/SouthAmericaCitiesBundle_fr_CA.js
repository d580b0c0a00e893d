// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["southAmerica","cities",{"BRA_BRASILIA":[null,"Brasília"],"BRA_SAO_PAULO":[null,"São Paulo"],"COL_MEDELLIN":[null,"Medellín"],"TTO_PORT_OF_SPAIN":[null,"Port-d’Espagne"]}]);
